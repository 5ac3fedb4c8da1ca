// Writes which tile shows each cell of the ground. Each worker fills a square.
layout(local_size_x = 64) in;
struct Square {
  int IndirectionIndex, Width;
  ivec2 Origin;
};
layout(std430, binding = 1) readonly buffer UpdateParamsBuffer { Square squares[]; };
layout(r16ui, binding = 0) writeonly uniform uimage2D IndirectionTex;
layout(location = 0) uniform int UpdateParamsBufferCount;

void main() {
  if (int(gl_GlobalInvocationID.x) >= UpdateParamsBufferCount) return;
  Square square = squares[gl_GlobalInvocationID.x];
  for (int y = 0; y < square.Width; y++)
    for (int x = 0; x < square.Width; x++)
      imageStore(IndirectionTex, square.Origin + ivec2(x, y), uvec4(square.IndirectionIndex));
}
