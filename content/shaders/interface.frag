// Colours are multiplied with their alpha. Software GL has a fast way for no more than a product with a picture.
layout(binding = 0) uniform sampler2D picture;
layout(location = 0) in vec4 color;  // must be first, or that way takes the other input for it
layout(location = 1) in vec2 source;
out vec4 seen;

void main() {
#if defined(ATLAS)
  seen = color * texture(picture, source);
#elif defined(PICTURE)
  vec4 own = texture(picture, source);
  seen = color * vec4(own.rgb * own.a, own.a);
#elif defined(OPAQUE_PICTURE)
  seen = color * vec4(texture(picture, source).rgb, 1);
#elif defined(LAYER)
  seen = texture(picture, source);
#else
  seen = color;
#endif
}
