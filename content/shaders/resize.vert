// Two triangles that cover the picture. Software GL knows them for a rectangle, and has a fast way to fill it.
out vec2 uv;
void main() {
  int corner = int[](0, 1, 2, 2, 1, 3)[gl_VertexID];
  uv = vec2(corner & 1, corner >> 1);
  gl_Position = vec4(uv * 2. - 1., 0, 1);
}
