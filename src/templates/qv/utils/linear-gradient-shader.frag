precision mediump float;

uniform sampler2D uSampler;
uniform vec2 offset;
uniform vec2 size;
uniform float landscape;
uniform mat4 colors;
uniform vec3 stopValues;

void main() {
  bool alongX = landscape == 1.0;
  float place = alongX ? gl_FragCoord.x - offset.x : gl_FragCoord.y - offset.y;
  vec3 stops = stopValues * (alongX ? size.x : size.y);

  // A segment without length is skipped, so the colour before it holds.
  vec4 color = mix(colors[0], colors[1], clamp(place / max(stops.x, 1.0), 0.0, 1.0));
  if (stops.y > stops.x) color = mix(color, colors[2], clamp((place - stops.x) / (stops.y - stops.x), 0.0, 1.0));
  if (stops.z > stops.y) color = mix(color, colors[3], clamp((place - stops.y) / (stops.z - stops.y), 0.0, 1.0));

  gl_FragColor = vec4(color.rgb, 1.0);
}
