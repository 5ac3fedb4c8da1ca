// Where the triangles of one call stand. Each copy of a shape, and each bone, has a pose of its own.
// SKINNED: a corner follows up to four bones.
layout(location = 32) uniform mat3x4 poses[64];  // rows, so that places are multiplied from the left

#ifdef SKINNED
layout(location = 4) in vec4 vertexWeights;
layout(location = 5) in vec4 vertexBones;
mat3x4 Pose() {
  ivec4 bones = ivec4(vertexBones);
  return poses[bones.x] * vertexWeights.x + poses[bones.y] * vertexWeights.y + poses[bones.z] * vertexWeights.z +
         poses[bones.w] * vertexWeights.w;
}
#else
layout(location = 5) in float vertexBone;
mat3x4 Pose() { return poses[gl_InstanceID + int(vertexBone)]; }
#endif
