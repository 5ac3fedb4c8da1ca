#include "picture/render/shape_calls.h"

#include "picture/render/view.h"

void ShapeCalls::Clear() {
  copies.clear();
  calls.clear();
  poses.clear();
}

void ShapeCalls::AddCopy(const Look& look, const mat4& pose, float away) {
  copies.push_back({look, away, CardPose(pose)});
}

void ShapeCalls::AddBones(const Look& look, std::span<const CardPose> bones, float away) {
  calls.push_back({look, away, poses.size(), bones.size(), 1});
  poses.insert(poses.end(), bones.begin(), bones.end());
}

void ShapeCalls::Finish() {
  // Enough of a look to bring equal ones together; a mistake would only cost a call.
  std::ranges::sort(copies, {}, [](const Copy& copy) {
    return std::tie(copy.triangles.array, copy.isMirrored, copy.variant, copy.uniforms.manner.x,
                    copy.uniforms.paint[0].r, copy.away);
  });
  const Look* open = nullptr;
  for (const Copy& copy : copies) {
    if (!open || *open != copy || calls.back().copies == MostPoses)
      calls.push_back({copy, copy.away, poses.size(), 0, 0});
    open = &copy;
    poses.push_back(copy.pose);
    calls.back().poseCount = ++calls.back().copies;
  }
  // Few changes of program, and then front to back: what lies behind something is not worked out.
  std::ranges::sort(calls, {}, [](const Call& call) { return std::pair(~call.variant, call.away); });
}

void ShapeCalls::Draw(const Call& call, CardTriangles::Stretch stretch) const {
  HandPoses(std::span(poses).subspan(call.firstPose, call.poseCount));
  glBindVertexArray(call.triangles.array);
  if (call.isMirrored) glFrontFace(GL_CCW);
  DrawTriangles(stretch.first, stretch.count, call.copies);
  if (call.isMirrored) glFrontFace(GL_CW);
}

void ShapeCalls::DrawSolids() const {
  for (const Call& call : calls) Draw(call, call.triangles.solid);
}
