/** Pieces that the programs of all effect pools are made of. */

/** Leaves out a vertex whose element isn't there yet or is over. */
export const HIDDEN = 'gl_Position = vec4(0.0, 0.0, 2.0, 1.0); return;';

export const NOISE = /* glsl */ `
float hash12(vec2 p) {
  vec3 q = fract(vec3(p.xyx) * 0.1031);
  q += dot(q, q.yzx + 33.33);
  return fract((q.x + q.y) * q.z);
}
float vnoise(vec2 p) {
  vec2 i = floor(p);
  vec2 f = fract(p);
  vec2 u = f * f * (3.0 - 2.0 * f);
  float near = mix(hash12(i), hash12(i + vec2(1.0, 0.0)), u.x);
  float far = mix(hash12(i + vec2(0.0, 1.0)), hash12(i + vec2(1.0, 1.0)), u.x);
  return mix(near, far, u.y);
}
float fbm(vec2 p) {
  float sum = 0.0;
  float a = 0.5;
  for (int i = 0; i < 3; i++) {
    sum += a * vnoise(p);
    p = p * 2.03 + 17.1;
    a *= 0.5;
  }
  return sum / 0.875;
}`;

/** The arched way of projectiles and trails. */
export const PATH = /* glsl */ `
vec3 pathPos(vec3 a, vec3 b, float arc, float u) {
  return mix(a, b, u) + vec3(0.0, arc * 4.0 * u * (1.0 - u), 0.0);
}
vec3 pathTan(vec3 a, vec3 b, float arc, float u) {
  return (b - a) + vec3(0.0, arc * 4.0 * (1.0 - 2.0 * u), 0.0);
}`;

export const SHAPES = /* glsl */ `
float sdBox(vec2 p, vec2 b) {
  vec2 d = abs(p) - b;
  return length(max(d, 0.0)) + min(max(d.x, d.y), 0.0);
}
/** 1 at the edge falling to 0 at the width. */
float line(float w, float d) {
  return 1.0 - smoothstep(0.0, w, abs(d));
}
/** Folds the plane into one of six equal sectors around +x. */
vec2 sixfold(vec2 p) {
  float a = mod(atan(p.y, p.x) + 0.5235988, 1.0471976) - 0.5235988;
  return length(p) * vec2(cos(a), abs(sin(a)));
}
/** Distance to a side branch that leaves the +x axis at 60 degrees. */
float branch(vec2 q, float root, float len) {
  vec2 e = vec2(0.5, 0.8660254);
  vec2 b = q - vec2(root, 0.0);
  return length(b - e * clamp(dot(b, e), 0.0, len));
}`;

/**
 * How every glowing element ends: colour times coverage, and only as much cover as it doesn't add light. The colours are
 * meant for the screen, so a linear target gets them decoded.
 */
export const BLEND = /* glsl */ `
vec3 onScreen(vec3 c) {
  return linearToOutputTexel(sRGBTransferEOTF(vec4(max(c, 0.0), 1.0))).rgb;
}
vec4 blended(vec3 c, float a, float additive) {
  return vec4(onScreen(c) * a, a * (1.0 - additive));
}`;
