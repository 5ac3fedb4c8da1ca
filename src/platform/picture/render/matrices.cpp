#include "picture/render/matrices.h"

mat4 MatrixOf(const Placement& place) {
  const auto& [pose, scale] = place;
  const auto axis = [&](Vector3 along) { return vec4(AsVec(pose.rotation * along), 0); };
  return {axis(Right * scale.x), axis(Up * scale.y), axis(Forward * scale.z), vec4(AsVec(pose.position), 1)};
}

mat4 MatrixOf(const SceneObject& object) {
  const mat4 own = MatrixOf(Placement{object.local, object.localScale});
  return object.Parent() ? MatrixOf(*object.Parent()) * own : own;
}

mat4 ToScreenOf(const Viewpoint& viewpoint) {
  const float aspect = viewpoint.size.x / viewpoint.size.y, half = viewpoint.flatSize;
  const mat4 lens = half > 0 ? glm::orthoLH_NO(-half * aspect, half * aspect, -half, half, viewpoint.nearest,
                                               viewpoint.farthest)
                             : glm::perspectiveLH_NO(radians(viewpoint.fieldOfView), aspect,
                                                     viewpoint.nearest, viewpoint.farthest);
  return lens * MatrixOf(Placement{Inverse(viewpoint.pose)});
}

Ball BallAround(const Box& box, const mat4& pose) {
  const vec3 scale(length(pose[0]), length(pose[1]), length(pose[2]));
  return {vec3(pose * vec4(AsVec(box.Middle()), 1)), length(AsVec(box.Size()) * scale) * .5f};
}
