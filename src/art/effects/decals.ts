/*
 * Draws flat marks whose whole life is worked out on the graphics card from one clock. The vertex
 * shader compares uTime with the start and duration in aTiming, hides a mark outside that span,
 * and otherwise grows, turns and lays it flat in the XZ plane. For a start of 10, a duration of 2
 * and a clock of 11, the age a is 0.5 and the size has gone 1 - 0.5³ = 0.875 of its way. The
 * fragment shader gets the unrotated corner position, so patterns turn with their mark and the rim
 * lies at radius 1 whatever the size.
 */
import { DoubleSide, ShaderMaterial } from 'three';
import { EFFECT_BLEND, type EffectUniforms } from './materials';
import { BLEND, HIDDEN, NOISE, SHAPES } from './shaders';

/** The marks on the ground: twelve patterns in one program, told apart by the number in their record. */

const VERTEX = /* glsl */ `
uniform float uTime;
attribute vec3 aCenter;
attribute vec4 aParams;
attribute vec4 aTiming;
attribute vec4 aColor;
attribute float aAdd;
varying vec2 vAt;
varying vec4 vColor;
varying vec4 vKind;
varying float vAdd;
void main() {
  float t = uTime - aTiming.x;
  if (t < 0.0 || t > aTiming.y) { ${HIDDEN} }
  float a = t / aTiming.y;
  float left = 1.0 - a;
  float size = mix(aParams.x, aParams.y, 1.0 - left * left * left);
  float angle = aTiming.z + aParams.w * t;
  vec2 c = vec2(cos(angle), sin(angle));
  vec2 q = position.xy;
  vec2 flat2 = vec2(q.x * c.x - q.y * c.y, q.x * c.y + q.y * c.x) * size;
  gl_Position = projectionMatrix * modelViewMatrix * vec4(aCenter + vec3(flat2.x, 0.0, -flat2.y), 1.0);
  vAt = q;
  vColor = aColor;
  vKind = vec4(aParams.z, a, t, aTiming.w);
  vAdd = aAdd;
}`;

/**
 * Each pattern returns its strength and, where it takes c as inout, also recolours the mark. Here
 * r runs from 0 to 1, a is the share of life gone, t is seconds of age by the clock and s varies
 * the noise. Turn jumps from 0.5 to -0.5 at the seam, so factors such as 28.0 in aoe are whole:
 * both sides then have the same fract. In crack, reach grows to 1.15 by a = 1/7; less the soft
 * edge of 0.15 that is exactly 1, so the rim is fully uncovered. Frost does the same with 1.2 and
 * 0.2 by a = 1/9.
 */
const PATTERNS = /* glsl */ `
const vec3 WHITE = vec3(1.0);
const float TAU = 6.2831853;

float shockwave(float r, float a, inout vec3 c) {
  float w = mix(0.28, 0.05, a);
  float band = (1.0 - smoothstep(0.965, 1.0, r)) * smoothstep(1.0 - w, 0.985, r);
  c = mix(c, WHITE, 0.5 * smoothstep(0.93, 0.99, r) * (1.0 - a));
  return band * band * pow(1.0 - a, 1.6) * 0.9;
}

float aoe(float r, float turn, float a, float t, float fadeIn) {
  float dashes = step(0.5, fract(28.0 * turn + 0.6 * t)) * line(0.022, r - 0.86);
  float fill = 0.22 * (1.0 - smoothstep(a - 0.03, a, r));
  float front = 0.6 * line(0.03, r - a);
  return (line(0.035, r - 0.955) + 0.7 * dashes + 0.1 + fill + front) * fadeIn * (1.0 - smoothstep(0.9, 1.0, a));
}

float rune(vec2 p, float r, float turn, float t, float s) {
  float rings = line(0.025, r - 0.95) + 0.8 * line(0.018, r - 0.79) + 0.6 * line(0.014, r - 0.4);
  float cell = 30.0 * (turn + 0.5);
  float h = hash12(vec2(floor(cell), 17.0 * s));
  float l = fract(cell);
  float glyph = r >= 0.82 && r <= 0.92 && h >= 0.3 && l >= 0.18 && l <= 0.82 &&
    fract(28.0 * (r - 0.82) + 2.0 * h) >= 0.45 ? 1.0 : 0.0;
  float star = 0.0;
  for (int k = 0; k < 6; k++) {
    float angle = 1.5707963 + float(k) * 1.0471976;
    star += line(0.014, dot(p, vec2(cos(angle), sin(angle))) - 0.395);
  }
  star = r <= 0.79 ? min(star, 1.0) : 0.0;
  return (rings + 0.9 * glyph + 0.75 * star + 0.12 * (1.0 - r)) * (0.8 + 0.2 * sin(9.0 * t));
}

float scorch(vec2 p, float r, float turn, float a, float s, inout vec3 c) {
  float blot = 1.0 - smoothstep(0.35, 1.0, r + 0.6 * (fbm(3.0 * p + 10.0 * s) - 0.5));
  float k = 9.0 * turn + 1.3 * fbm(4.0 * p + 3.0 * s);
  float cracks = (1.0 - smoothstep(0.0, 0.07, abs(fract(k) - 0.5) * (0.4 + r))) * (1.0 - smoothstep(0.25, 0.95, r));
  // Embers in the cracks outlive the flash; what stays is brown earth, not a hole.
  float embers = cracks * (1.0 - smoothstep(0.15, 0.7, a));
  c = mix(mix(vec3(0.16, 0.1, 0.06), vec3(0.07, 0.045, 0.035), cracks), 1.4 * c, embers);
  return max(0.5 * blot, 0.8 * cracks * (1.0 - 0.5 * smoothstep(0.4, 0.8, a))) * smoothstep(0.0, 0.04, a) * (1.0 - smoothstep(0.55, 1.0, a));
}

float vortex(float r, float angle, float t, inout vec3 c) {
  float swirl = 0.5 + 0.5 * sin(3.0 * angle + 10.0 * r - 8.0 * t);
  c = mix(0.08 * c, 1.3 * c, smoothstep(0.55, 0.95, swirl) * smoothstep(0.15, 0.85, r));
  return (1.0 - smoothstep(0.45, 1.0, r)) * (0.6 + 0.4 * swirl);
}

float crack(vec2 p, float r, float turn, float a, float s, inout vec3 c) {
  float n = fbm(3.5 * p + 13.0 * s);
  float k = 11.0 * turn + 2.4 * (n - 0.5);
  float cw = abs(fract(k) - 0.5) * (0.3 + r);
  float radial = 1.0 - smoothstep(0.0, 0.085 - 0.04 * r, cw);
  float rr = r + 0.24 * (fbm(5.0 * p + 5.0 * s) - 0.5);
  float rings = line(0.04, rr - 0.4) * step(0.45, fract(0.5 * k + 0.2));
  rings += line(0.032, rr - 0.7) * step(0.5, fract(0.5 * k + 0.7));
  float reach = 1.15 * clamp(7.0 * a, 0.0, 1.0);
  float mask = (1.0 - smoothstep(reach - 0.15, reach, r)) * (1.0 - smoothstep(0.78, 1.0, r + 0.25 * (n - 0.5)));
  float cr = clamp(radial + 0.85 * rings, 0.0, 1.0) * mask;
  float core = clamp((1.0 - smoothstep(0.0, 0.035, cw)) + 0.5 * rings, 0.0, 1.0) * mask;
  float hot = 1.0 - smoothstep(0.02, 0.55, a);
  float rubble = 0.3 * mask * (1.0 - smoothstep(0.1, 0.75, r + 0.5 * (n - 0.5)));
  c = mix(vec3(0.05, 0.04, 0.035), 1.7 * c, core * hot) + 0.35 * c * cr * hot;
  return max(cr, rubble) * (1.0 - smoothstep(0.65, 1.0, a));
}

float hexes(vec2 p, float r, float t, inout vec3 c) {
  vec2 h = 4.6 * p;
  vec2 size = vec2(1.0, 1.7320508);
  vec2 g1 = mod(h, size) - 0.5 * size;
  vec2 g2 = mod(h - 0.5 * size, size) - 0.5 * size;
  vec2 g = dot(g1, g1) < dot(g2, g2) ? g1 : g2;
  float edge = smoothstep(0.39, 0.47, max(dot(abs(g), vec2(0.5, 0.8660254)), abs(g.x)));
  float blink = 0.5 + 0.5 * sin(3.0 * t + TAU * hash12(floor(8.0 * (h - g) + 0.5)));
  float rim = line(0.03, r - 0.96);
  float wave = line(0.14, r - fract(0.5 * t));
  float inside = 1.0 - smoothstep(0.84, 0.885, r);
  c = mix(c, WHITE, clamp(0.5 * rim + 0.4 * edge * wave, 0.0, 1.0));
  return edge * (0.3 + 0.5 * wave) * inside * (0.35 + 0.65 * r) + 0.09 * blink * inside * (1.0 - edge) * r + rim +
    0.6 * line(0.014, r - 0.885);
}

float frost(vec2 p, float r, float a, float t, float s, inout vec3 c) {
  vec2 q = sixfold(p);
  float spikes = (1.0 - smoothstep(0.0, 0.012 + 0.05 * max(1.0 - q.x, 0.0), q.y)) * (1.0 - smoothstep(0.8, 0.97, q.x));
  float near = min(branch(q, 0.3, 0.27), min(branch(q, 0.5, 0.2), branch(q, 0.7, 0.13)));
  float lines = clamp(spikes + 1.0 - smoothstep(0.0, 0.026, near), 0.0, 1.0);
  float blotch = 1.0 - smoothstep(0.2, 0.92, r + 0.55 * (fbm(4.0 * p + 9.0 * s) - 0.5));
  float reach = 1.2 * clamp(9.0 * a, 0.0, 1.0);
  float sparkle = step(0.94, hash12(floor(13.0 * p) + 3.1 * floor(7.0 * t))) * blotch;
  c = mix(c, WHITE, clamp(0.75 * lines + sparkle, 0.0, 1.0));
  return (0.42 * blotch + 0.85 * lines + 0.6 * sparkle) * (1.0 - smoothstep(reach - 0.2, reach, r)) *
    (1.0 - smoothstep(0.7, 1.0, a));
}

float heal(vec2 p, float r, float angle, float t, inout vec3 c) {
  float outer = line(0.028, r - 0.955);
  float pr = 0.58 + 0.3 * pow(abs(cos(4.0 * angle)), 0.55);
  float petal = r >= 0.56 ? line(0.028, r - pr) : 0.0;
  float fill = 0.2 * (1.0 - smoothstep(pr - 0.03, pr, r)) * smoothstep(0.55, 0.6, r);
  vec2 q = abs(p);
  float d = min(max(q.x - 0.3, q.y - 0.085), max(q.x - 0.085, q.y - 0.3));
  float plus = 1.0 - smoothstep(-0.01, 0.015, d);
  float ripple = 0.3 * line(0.09, r - fract(0.45 * t)) * (1.0 - 0.6 * r);
  c = mix(c, vec3(1.0, 0.93, 0.62), clamp(plus + 0.6 * outer + 0.35 * petal, 0.0, 1.0));
  return (outer + 0.7 * line(0.018, r - 0.56) + 0.85 * petal + fill + 0.9 * plus + 0.5 * line(0.016, r - 0.42) +
    0.2 * (1.0 - r) + ripple) * (0.85 + 0.15 * sin(3.0 * t));
}

float trap(float r, float angle, float turn, float t, inout vec3 c) {
  float tri = 2.0 * abs(fract(14.0 * turn) - 0.5);
  float jaw = 0.9 - 0.34 * (1.0 - tri);
  float teeth = smoothstep(jaw - 0.015, jaw + 0.015, r) * (1.0 - smoothstep(0.95, 0.985, r));
  float plate = 1.0 - smoothstep(0.2, 0.23, r);
  float spokes = r >= 0.23 && r <= 0.6 ? 1.0 - smoothstep(0.0, 0.035, abs(sin(2.0 * angle)) * r) : 0.0;
  c = c * (0.55 + 0.6 * tri * teeth + 0.25 * plate) + 0.5 * teeth * smoothstep(0.86, 1.0, sin(3.0 * angle + 5.0 * t));
  return max(max(teeth, plate), max(line(0.022, r - 0.3), 0.85 * spokes));
}

float aura(float r, float angle, float t, inout vec3 c) {
  float outer = line(0.05, r - 0.9);
  float rays = pow(abs(sin(6.0 * angle)), 10.0);
  float dashes = rays * step(0.45, fract(3.2 * r - 1.6 * t)) * smoothstep(0.2, 0.35, r) *
    (1.0 - smoothstep(0.66, 0.74, r));
  c = mix(c, WHITE, 0.35 * outer);
  return outer + 0.5 * line(0.02, r - 0.74) + 0.8 * dashes + 0.2 * (1.0 - smoothstep(0.0, 0.9, r));
}`;

/**
 * PATTERNS must follow the shared chunks, since GLSL wants a function declared before its use, and
 * main in turn needs TAU from PATTERNS. Adding 0.5 before int rounds the type: an interpolated
 * 4.9999 would otherwise be cut to 4. The numbers must agree with DECAL in ids.ts, and 11 or more
 * falls through to aura. Fade rises over the first 12% of life and sinks over the last 25%; types
 * 0, 1, 3, 6 and 8 go without it because they end themselves through a. The final clamp matters
 * because layers add up: in heal, plus and centre glow alone can reach 0.9 + 0.2 = 1.1.
 */
const FRAGMENT = /* glsl */ `
varying vec2 vAt;
varying vec4 vColor;
varying vec4 vKind;
varying float vAdd;
${NOISE}
${SHAPES}
${BLEND}
${PATTERNS}
void main() {
  vec2 p = vAt;
  float r = length(p);
  if (r > 1.0) discard;
  float angle = atan(p.y, p.x);
  float turn = angle / TAU;
  vec3 c = vColor.rgb;
  int type = int(vKind.x + 0.5);
  float a = vKind.y;
  float t = vKind.z;
  float s = vKind.w;
  float fadeIn = smoothstep(0.0, 0.12, a);
  float fade = fadeIn * (1.0 - smoothstep(0.75, 1.0, a));
  float f;
  if (type == 0) f = shockwave(r, a, c);
  else if (type == 1) f = aoe(r, turn, a, t, fadeIn);
  else if (type == 2) f = rune(p, r, turn, t, s) * fade;
  else if (type == 3) f = scorch(p, r, turn, a, s, c);
  else if (type == 4) f = (1.0 - smoothstep(0.15, 1.0, r + 0.55 * (fbm(2.4 * p + 7.0 * s + 0.12 * t) - 0.5))) * fade;
  else if (type == 5) f = vortex(r, angle, t, c) * fade;
  else if (type == 6) f = crack(p, r, turn, a, s, c);
  else if (type == 7) f = hexes(p, r, t, c) * fade;
  else if (type == 8) f = frost(p, r, a, t, s, c);
  else if (type == 9) f = heal(p, r, angle, t, c) * fade;
  else if (type == 10) f = trap(r, angle, turn, t, c) * fade;
  else f = aura(r, angle, t, c) * fade;
  gl_FragColor = blended(c, clamp(f, 0.0, 1.0) * vColor.a, vAdd);
}`;

/**
 * The negative polygon offset pulls the marks towards the viewer in the depth test only, so that
 * one lying level with the ground does not flicker against it; its position stays as it is. The
 * uniforms object is kept by reference, not cloned, so a caller that advances the value of uTime
 * moves all marks drawn with this material, and materials given the same object share one clock.
 * Without that advance the marks stand still and never run out. EFFECT_BLEND is spread first, so
 * the settings written below it win over any of the same name. Each call builds a new material.
 */
export const decalMaterial = (uniforms: EffectUniforms): ShaderMaterial =>
  new ShaderMaterial({
    ...EFFECT_BLEND,
    side: DoubleSide,
    polygonOffset: true,
    polygonOffsetFactor: -2,
    polygonOffsetUnits: -2,
    uniforms,
    vertexShader: VERTEX,
    fragmentShader: FRAGMENT,
  });
