layout(binding = 0) uniform sampler2D picture;
in vec2 source;
in vec4 color;
out vec4 seen;

void main() {
#if defined(ATLAS)
  seen = vec4(color.rgb, color.a * texture(picture, source).r);
#elif defined(PICTURE)
  seen = color * texture(picture, source);
#elif defined(OPAQUE_PICTURE)
  seen = vec4(color.rgb * texture(picture, source).rgb, color.a);
#elif defined(LAYER)
  seen = texelFetch(picture, ivec2(gl_FragCoord.xy), 0);
#else
  seen = color;
#endif
}
