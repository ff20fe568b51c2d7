/*
 * Draws sprites, sword arcs, ribbons, domes and flying models with shaders that work from
 * per-instance attributes and `uTime` alone. Each vertex shader subtracts the element's start from
 * `uTime`, runs the HIDDEN snippet outside its lifetime, and otherwise derives place, size and age
 * for the fragment shader. The see-through kinds then compute a coverage and pass colour, coverage
 * and additive share to `blended`, whose result goes through the blend factors of `EFFECT_BLEND`;
 * projectiles are lit and opaque instead. Attribute names and the meaning of their components must
 * agree with the record layouts the pools fill.
 */
import {
  AddEquation,
  CustomBlending,
  DoubleSide,
  type IUniform,
  OneFactor,
  OneMinusSrcAlphaFactor,
  ShaderMaterial,
} from 'three';
import { BLEND, HIDDEN, NOISE, PATH, SHAPES } from './shaders';

/** Each pool has one program. It works out where an element is from its record and the clock; nobody moves it. */

/** Seconds on the effect clock, shared by all programs of a system. */
export interface EffectUniforms {
  /**
   * An interface gets no implicit index signature, so without this line it could not be passed as
   * the `uniforms` of a ShaderMaterial.
   */
  [name: string]: IUniform;
  /**
   * `readonly` protects the holder, not its `value`: advancing that one number moves each program
   * that was given this object.
   */
  readonly uTime: IUniform<number>;
}

/** Light and smoke in one draw: an element adds its colour and covers only what it says. */
export const EFFECT_BLEND = {
  transparent: true,
  depthTest: true,
  depthWrite: false,
  blending: CustomBlending,
  blendEquation: AddEquation,
  blendSrc: OneFactor,
  blendDst: OneMinusSrcAlphaFactor,
  blendSrcAlpha: OneFactor,
  blendDstAlpha: OneMinusSrcAlphaFactor,
} as const;

/**
 * Drag has a closed form: speed falls as exp(-k t), so the way covered is (1 - e) / k times the
 * starting speed. With drag 2, after 0.5 s a speed of 2 has covered 2 * (1 - 0.368) / 2 = 0.63
 * units. Below 0.001 plain `t` is used, as the division would break down at zero. Gravity is added
 * on top and is not slowed by drag. A positive `aShape.y` aligns the sprite with its velocity on
 * screen and lengthens it with speed; otherwise angle and spin turn it. Alpha ramps up over the
 * first twelfth of life.
 */
const PARTICLE_VERTEX = /* glsl */ `
uniform float uTime;
attribute vec3 aPos;
attribute vec3 aVel;
attribute vec4 aTime;
attribute vec4 aCol0;
attribute vec4 aCol1;
attribute vec4 aSize;
attribute vec4 aShape;
varying vec2 vUv;
varying vec4 vColor;
varying vec4 vKind;
void main() {
  float t = uTime - aTime.x;
  float life = aTime.y;
  if (t < 0.0 || t > life) { ${HIDDEN} }
  float a = t / life;
  float k = aTime.z;
  float g = aTime.w;
  float e = exp(-k * t);
  vec3 p = aPos + aVel * (abs(k) < 0.001 ? t : (1.0 - e) / k);
  p.y -= 0.5 * g * t * t;
  vec4 m = modelViewMatrix * vec4(p, 1.0);
  float size = mix(aSize.x, aSize.y, a);
  vec2 c = position.xy;
  vec2 d;
  if (aShape.y > 0.0) {
    vec3 v = aVel * e;
    v.y -= g * t;
    vec2 w = (modelViewMatrix * vec4(v, 0.0)).xy;
    float s = length(w);
    d = s > 0.0001 ? w / s : vec2(1.0, 0.0);
    c.x *= 1.0 + s * aShape.y / max(size, 0.001);
  } else {
    float angle = aSize.z + aSize.w * t;
    d = vec2(cos(angle), sin(angle));
  }
  m.xy += vec2(c.x * d.x - c.y * d.y, c.x * d.y + c.y * d.x) * size;
  // Toward the camera, so that no sprite cuts into the ground or a body behind it.
  m.z += 0.5 * size;
  gl_Position = projectionMatrix * m;
  vUv = uv;
  vColor = mix(aCol0, aCol1, a);
  vColor.a *= clamp(12.0 * a, 0.0, 1.0);
  vKind = vec4(aShape.x, aShape.z, a, aShape.w);
}`;

/**
 * Each branch sets a coverage `f` over a square from -1 to 1 and may repaint `c`; `skull` and
 * `bat` do both, through their `inout` colour. The shape number arrives as an interpolated float,
 * so 0.5 is added before truncating, or 2.9999 would become 2. Number 12, and whatever else has no
 * branch, ends in the last `else`, so a new shape needs its own branch before that. `s` is fixed
 * per particle and varies noise and wing beat between neighbours; `a` is the age, which takes the
 * ring of shape 2 from 0.3 down to 0.08 in its first `line` argument.
 */
const PARTICLE_FRAGMENT = /* glsl */ `
varying vec2 vUv;
varying vec4 vColor;
varying vec4 vKind;
${NOISE}
${SHAPES}
${BLEND}
const vec3 WHITE = vec3(1.0);

float skull(vec2 p, inout vec3 c) {
  vec2 q = 1.18 * p;
  float head = length(q - vec2(0.0, 0.17)) - 0.6;
  float jaw = sdBox(q - vec2(0.0, -0.42), vec2(0.3, 0.17)) - 0.08;
  float eyes = min(length(q - vec2(-0.24, 0.1)), length(q - vec2(0.24, 0.1))) - 0.165;
  float nose = sdBox(q - vec2(0.0, -0.13), vec2(0.035, 0.06)) - 0.02;
  float gap = abs(mod(q.x + 0.085, 0.17) - 0.085) - 0.016;
  float teeth = max(gap, abs(q.y + 0.48) - 0.12);
  float d = max(min(head, jaw), -min(eyes, min(nose, teeth)));
  float fill = 1.0 - smoothstep(-0.02, 0.02, d);
  float inEye = 1.0 - smoothstep(-0.02, 0.02, eyes);
  float glow = 0.55 * exp(-9.0 * max(d, 0.0));
  vec3 bone = mix(vec3(1.0, 0.97, 0.92), c, 0.18) * (0.85 + 0.25 * (q.y + 0.5));
  vec3 face = mix(1.3 * c, bone, fill);
  c = mix(face, 0.2 * face + 1.6 * c, inEye);
  return max(fill, max(inEye, glow)) * (1.0 - smoothstep(0.9, 1.0, length(p)));
}

float bat(vec2 p, float a, float s, inout vec3 c) {
  float flap = sin(46.0 * a + 50.0 * s);
  vec2 q = vec2(abs(p.x), p.y + 0.1);
  float t = clamp((q.x - 0.1) / 0.85, 0.0, 1.0);
  float top = 0.1 + t * (0.12 + 0.42 * flap) - 0.08 * t * t;
  float scallop = abs(fract(3.0 * t) * 2.0 - 1.0);
  float bottom = top - mix(0.42, 0.06, t) + (t >= 0.04 ? 0.13 * (1.0 - scallop) : 0.0);
  float wing = smoothstep(-0.03, 0.03, q.y - bottom) * smoothstep(-0.03, 0.03, top - q.y);
  wing *= 1.0 - smoothstep(0.92, 0.97, q.x);
  float body = 1.0 - smoothstep(0.9, 1.15, length((q - vec2(0.0, -0.02)) / vec2(0.15, 0.3)));
  float head = 1.0 - smoothstep(0.1, 0.13, length(q - vec2(0.0, 0.3)));
  float ears = q.y >= 0.36 && q.y <= 0.52 && abs(q.x - 0.075) <= 0.045 * (0.52 - q.y) / 0.14 ? 1.0 : 0.0;
  float eye = 1.0 - smoothstep(0.02, 0.045, length(q - vec2(0.05, 0.31)));
  c = mix(c * (0.8 + 0.4 * (q.y - bottom)), vec3(2.0, 0.4, 0.2), eye);
  return max(max(wing, body), max(head, ears));
}

void main() {
  vec2 p = vUv * 2.0 - 1.0;
  float r = length(p);
  vec3 c = vColor.rgb;
  int shape = int(vKind.x + 0.5);
  float s = vKind.y;
  float a = vKind.z;
  float f;
  if (shape == 0) {
    f = exp(-5.0 * r * r) * (1.0 - smoothstep(0.7, 1.0, r));
    c = mix(c, WHITE, 0.6 * exp(-28.0 * r * r));
  } else if (shape == 1) {
    f = (1.0 - smoothstep(0.0, 1.0, abs(p.y))) * (1.0 - smoothstep(0.35, 1.0, abs(p.x)));
    c = mix(c, WHITE, 0.7 * (1.0 - smoothstep(0.0, 0.5, abs(p.y))));
  } else if (shape == 2) {
    f = line(0.08 + 0.22 * (1.0 - a), r - 0.82);
  } else if (shape == 3) {
    float n = fbm(1.7 * p + 37.0 * s + vec2(0.6 * a, -0.4 * a));
    f = 1.0 - smoothstep(0.3, 0.95, r + 0.75 * (n - 0.5));
    c *= clamp(0.9 + 0.45 * dot(p, vec2(-0.45, 0.6)) * (1.0 - r) + 0.45 * (n - 0.5), 0.55, 1.3);
  } else if (shape == 4) {
    float rays = exp(-14.0 * abs(p.x)) * (1.0 - smoothstep(0.0, 1.0, abs(p.y)));
    rays += exp(-14.0 * abs(p.y)) * (1.0 - smoothstep(0.0, 1.0, abs(p.x)));
    f = clamp(rays + exp(-14.0 * r * r), 0.0, 1.0);
    c = mix(c, WHITE, exp(-30.0 * r * r));
  } else if (shape == 5) {
    f = skull(p, c);
  } else if (shape == 6) {
    f = 1.0 - smoothstep(0.85, 0.95, abs(p.x) + 2.2 * abs(p.y));
    c *= p.x > 0.0 ? 0.7 : 1.15;
  } else if (shape == 7) {
    f = 1.0 - smoothstep(0.75, 0.95, r);
    c *= 1.0 + 0.35 * dot(p, vec2(-0.5, 0.5));
  } else if (shape == 8) {
    float d = min(sdBox(p, vec2(0.6, 0.17)), sdBox(p, vec2(0.17, 0.6))) - 0.07;
    float fill = 1.0 - smoothstep(-0.03, 0.03, d);
    f = max(fill, 0.45 * exp(-7.0 * max(d, 0.0))) * (1.0 - smoothstep(0.85, 1.0, r));
    c = mix(c, WHITE, 0.55 * fill);
  } else if (shape == 9) {
    vec2 q = abs(p);
    float h = max(0.8660254 * q.x + 0.5 * q.y, q.y);
    float outline = line(0.085, h - 0.76);
    f = clamp(outline + 0.35 * line(0.05, h - 0.5) + 0.14 * (1.0 - smoothstep(0.7, 0.78, h)), 0.0, 1.0);
    c = mix(c, WHITE, 0.5 * outline);
  } else if (shape == 10) {
    vec2 q = sixfold(p);
    float d = length(q - vec2(clamp(q.x, 0.0, 0.86), 0.0));
    d = min(d, min(branch(q, 0.38, 0.26), branch(q, 0.62, 0.16)));
    float fill = 1.0 - smoothstep(0.03, 0.075, d);
    f = max(fill, 0.6 * exp(-9.0 * r * r));
    c = mix(c, WHITE, 0.6 * fill);
  } else if (shape == 11) {
    float x = abs(p.x);
    float d = 0.743 * min(abs(p.y - 0.62 + 0.9 * x), abs(p.y - 0.12 + 0.9 * x));
    d = min(d, 0.743 * abs(p.y + 0.38 + 0.9 * x) + 0.03);
    float fill = (1.0 - smoothstep(0.07, 0.115, d)) * (1.0 - smoothstep(0.52, 0.6, x));
    float fade = smoothstep(-0.95, 0.2, p.y);
    f = fill * fade;
    c = mix(c, WHITE, 0.45 * fill * fade);
  } else if (shape == 13) {
    f = bat(p, a, s, c);
  } else {
    vec2 q = p - vec2(-0.3, 0.34);
    float h = exp(-32.0 * dot(q, q));
    f = clamp(0.9 * line(0.1, r - 0.78) + h + 0.2 * (1.0 - smoothstep(0.7, 0.82, r)), 0.0, 1.0);
    c = mix(c, WHITE, 0.8 * h);
  }
  gl_FragColor = blended(c, vColor.a * f, vKind.w);
}`;

/** A crescent: a bright outer edge, thin at both ends, swept from its start to its end and gone from behind. */
const SLASH_VERTEX = /* glsl */ `
uniform float uTime;
attribute vec3 aCenter;
attribute vec3 aAxisX;
attribute vec3 aAxisY;
attribute vec4 aParams;
attribute vec4 aTiming;
attribute vec4 aColor;
varying vec2 vAt;
varying float vAge;
varying vec4 vColor;
varying float vAdd;
void main() {
  float t = uTime - aTiming.x;
  if (t < 0.0 || t > aTiming.y) { ${HIDDEN} }
  vAge = t / aTiming.y;
  float theta = aParams.w + aParams.y * position.x;
  float outer = aParams.x * (1.0 + aTiming.w * (1.0 - (1.0 - vAge) * (1.0 - vAge))) + 0.5 * aParams.z;
  // A closed ring has no ends to taper.
  float taper = mix(pow(max(sin(3.14159265 * position.x), 0.0), 0.7), 1.0, smoothstep(5.2, 5.9, abs(aParams.y)));
  float reach = outer - aParams.z * taper * (1.0 - position.y);
  vec3 p = aCenter + (aAxisX * cos(theta) + aAxisY * sin(theta)) * reach;
  gl_Position = projectionMatrix * modelViewMatrix * vec4(p, 1.0);
  vAt = position.xy;
  vColor = aColor;
  vAdd = aTiming.z;
}`;

/**
 * `vAt.x` runs along the arc and `vAt.y` from the inner edge to the outer. Two fronts travel along
 * x: at age 0 `head` is 0 and nothing shows, by 0.45 it is 1.15 and has passed the far end, and at
 * age 1 `tail` is 1, so the last piece has gone just as the lifetime ends. The factors above 1 and
 * the -0.25 make room for the soft borders of both fronts. Alpha multiplies the colour, not the
 * coverage, so an intensity above 1 brightens.
 */
const SLASH_FRAGMENT = /* glsl */ `
varying vec2 vAt;
varying float vAge;
varying vec4 vColor;
varying float vAdd;
${BLEND}
void main() {
  float head = 1.15 * smoothstep(0.0, 0.45, vAge);
  float tail = 1.25 * smoothstep(0.3, 1.0, vAge) - 0.25;
  float swept = (1.0 - smoothstep(head - 0.12, head, vAt.x)) * smoothstep(tail, tail + 0.45, vAt.x);
  float band = smoothstep(0.0, 0.85, vAt.y) * (1.0 - smoothstep(0.93, 1.0, vAt.y));
  float edge = smoothstep(0.62, 0.86, vAt.y) * (1.0 - smoothstep(0.93, 1.0, vAt.y));
  vec3 c = mix(vColor.rgb, vec3(1.0), 0.75 * edge) * vColor.a;
  float f = clamp((0.65 * band * band + 0.6 * edge) * swept * (1.0 - 0.6 * vAge * vAge), 0.0, 1.0);
  gl_FragColor = blended(c, f, vAdd);
}`;

/** A ribbon that faces the camera. Lightning jags between a dozen corners and jumps to others while it lasts. */
const TRAIL_VERTEX = /* glsl */ `
uniform float uTime;
attribute vec3 aStart;
attribute vec3 aEnd;
attribute vec4 aTiming;
attribute vec4 aStyle;
attribute vec4 aColor;
varying vec2 vAt;
varying vec4 vColor;
varying float vAdd;
varying float vBolt;
${NOISE}
${PATH}
const float CORNERS = 12.0;
float jag(float u, float seed) {
  float x = u * CORNERS;
  float i = floor(x);
  return mix(hash12(vec2(i, seed)), hash12(vec2(i + 1.0, seed)), x - i) - 0.5;
}
vec3 along(float u, vec3 a, vec3 b) {
  vec3 p = pathPos(aStart, aEnd, aTiming.z, u);
  if (aStyle.w <= 0.0) return p;
  float seed = fract(aTiming.x * 7.13) * 90.0 + floor((uTime - aTiming.x) * 22.0) * 3.7;
  float loose = min(1.0, 7.0 * min(u, 1.0 - u));
  return p + (a * jag(u, seed) + b * jag(u, seed + 41.0)) * 2.0 * aStyle.w * loose;
}
void main() {
  float t = uTime - aTiming.x;
  float travel = max(aTiming.y, 0.0001);
  if (t < 0.0 || t > travel + aTiming.w) { ${HIDDEN} }
  float head = clamp(t / travel, 0.0, 1.0);
  float tail = clamp((t - aTiming.w) / travel, 0.0, 1.0);
  float u = mix(tail, head, position.x);
  vec3 way = aEnd - aStart;
  way = length(way) > 0.00001 ? normalize(way) : vec3(0.0, 1.0, 0.0);
  vec3 a = normalize(cross(way, abs(way.y) > 0.9 ? vec3(1.0, 0.0, 0.0) : vec3(0.0, 1.0, 0.0)));
  vec3 b = cross(way, a);
  vec3 p = along(u, a, b);
  float near = 0.5 / 36.0;
  vec3 tangent = aStyle.w > 0.0
    ? along(min(1.0, u + near), a, b) - along(max(0.0, u - near), a, b)
    : pathTan(aStart, aEnd, aTiming.z, u);
  vec3 side = cross(tangent, cameraPosition - p);
  float l = length(side);
  side = l > 0.00001 ? side / l : a;
  // Thin at its tail and round at its head.
  float taper = aStyle.w > 0.0 ? 1.0 : sqrt(max(position.x * (1.0 - pow(position.x, 9.0)), 0.0));
  p += side * position.y * 0.5 * aStyle.x * taper;
  gl_Position = projectionMatrix * modelViewMatrix * vec4(p, 1.0);
  vAt = position.xy;
  vBolt = aStyle.w > 0.0 ? 1.0 : 0.0;
  vColor = vec4(aColor.rgb, aStyle.y);
  // What is left of a bolt flickers out.
  if (vBolt > 0.5) vColor.a *= 1.0 - 0.7 * smoothstep(0.3, 1.0, t / (travel + aTiming.w));
  vAdd = aStyle.z;
}`;

/**
 * `vAt.y` is 0 on the centre line and 1 or -1 at the edges. A plain ribbon fades toward its tail
 * and over the last 6% before its head. For a bolt `vBolt` is 1, which turns `fade` into a
 * constant 1, so both ends stay lit, and the core goes 90% white instead of 55%.
 */
const TRAIL_FRAGMENT = /* glsl */ `
varying vec2 vAt;
varying vec4 vColor;
varying float vAdd;
varying float vBolt;
${BLEND}
void main() {
  float y = abs(vAt.y);
  float soft = 1.0 - y;
  float core = 1.0 - smoothstep(0.0, 0.45, y);
  float fade = mix(pow(vAt.x, 1.3) * (1.0 - smoothstep(0.94, 1.0, vAt.x)), 1.0, vBolt);
  vec3 c = mix(vColor.rgb, vec3(1.0), (0.55 + 0.35 * vBolt) * core * fade) * vColor.a;
  gl_FragColor = blended(c, clamp((soft * soft + 0.5 * core) * fade, 0.0, 1.0), vAdd);
}`;

/**
 * The model is rolled around its own z, then pitched, then turned so that +z follows the path;
 * another order would make the spin swing the flight direction. When the path is nearly vertical,
 * x replaces up in the cross product, which would otherwise shrink to nothing. `flown` stops at
 * the flight time, so a landed model keeps its last pose. During the final 0.25 s of sticking, or
 * all of it if shorter, it shrinks to zero; with no sticking time `left` is 1, which also avoids
 * dividing by zero.
 */
const PROJECTILE_VERTEX = /* glsl */ `
uniform float uTime;
attribute vec3 aStart;
attribute vec3 aEnd;
attribute vec4 aTiming;
attribute vec4 aStyle;
attribute vec4 aTint;
varying vec3 vColor;
${PATH}
const vec3 SUN = vec3(0.45, 0.8, 0.4);
void main() {
  float t = uTime - aTiming.x;
  float over = aTiming.y + aTiming.w;
  if (t < 0.0 || t > over) { ${HIDDEN} }
  float flown = min(t, aTiming.y);
  float u = clamp(flown / max(aTiming.y, 0.0001), 0.0, 1.0);
  vec3 ahead = pathTan(aStart, aEnd, aTiming.z, u);
  ahead = length(ahead) > 0.00001 ? normalize(ahead) : vec3(0.0, 0.0, 1.0);
  vec3 side = cross(abs(ahead.y) > 0.999 ? vec3(1.0, 0.0, 0.0) : vec3(0.0, 1.0, 0.0), ahead);
  side = normalize(side);
  mat3 turned = mat3(side, cross(ahead, side), ahead);
  float pitch = aStyle.y * flown;
  float roll = aStyle.z * flown;
  mat3 tumble = mat3(1.0, 0.0, 0.0, 0.0, cos(pitch), sin(pitch), 0.0, -sin(pitch), cos(pitch));
  mat3 screw = mat3(cos(roll), sin(roll), 0.0, -sin(roll), cos(roll), 0.0, 0.0, 0.0, 1.0);
  mat3 m = turned * tumble * screw;
  // What stuck in the ground sinks away instead of vanishing at once.
  float left = aTiming.w > 0.0 ? clamp((over - t) / min(0.25, aTiming.w), 0.0, 1.0) : 1.0;
  vec3 p = pathPos(aStart, aEnd, aTiming.z, u) + m * position * aStyle.x * left;
  gl_Position = projectionMatrix * modelViewMatrix * vec4(p, 1.0);
  float lit = 0.55 + 0.6 * max(dot(m * normal, normalize(SUN)), 0.0);
  vColor = mix(color, aTint.rgb, aTint.a) * lit + aTint.rgb * aStyle.w;
}`;

/**
 * Colours are computed in linear space, and a ShaderMaterial does not convert its output by
 * itself, hence the call to three's `linearToOutputTexel`.
 */
const PROJECTILE_FRAGMENT = /* glsl */ `
varying vec3 vColor;
void main() {
  gl_FragColor = linearToOutputTexel(vec4(vColor, 1.0));
}`;

/** Rises within a quarter of a second; brightest at its foot and where the eye grazes it. */
const DOME_VERTEX = /* glsl */ `
uniform float uTime;
attribute vec3 aCenter;
attribute vec4 aParams;
attribute vec4 aColor;
varying vec3 vAt;
varying vec3 vEye;
varying vec4 vColor;
varying vec2 vTime;
void main() {
  float t = uTime - aParams.y;
  if (t < 0.0 || t > aParams.z) { ${HIDDEN} }
  float rise = clamp(t / min(0.28, 0.4 * aParams.z), 0.0, 1.0);
  float back = rise - 1.0;
  float grown = 1.0 + 2.2 * back * back * back + 1.2 * back * back;
  vec3 p = aCenter + position * aParams.x * grown;
  gl_Position = projectionMatrix * modelViewMatrix * vec4(p, 1.0);
  vAt = position;
  vEye = cameraPosition - p;
  vColor = aColor;
  vColor.a *= rise * clamp((aParams.z - t) / min(0.4, 0.4 * aParams.z), 0.0, 1.0);
  vTime = vec2(t, aParams.w);
}`;

/**
 * The hexagons are laid out by angle from the crown rather than by x and z, which would squeeze
 * them toward the foot. The tiny offset keeps `normalize` from meeting a zero vector at the very
 * top. Two shifted grids are compared and the nearer cell centre wins; `h - g` is that centre,
 * rounded so that all pixels of a cell hash to the same blink phase. The bright wave sinks from
 * height 1 to -0.1, just past the foot, and starts again every 1 / 0.6 = 1.67 s.
 */
const DOME_FRAGMENT = /* glsl */ `
varying vec3 vAt;
varying vec3 vEye;
varying vec4 vColor;
varying vec2 vTime;
${NOISE}
${BLEND}
void main() {
  vec3 n = normalize(vAt);
  float down = acos(clamp(n.y, -1.0, 1.0));
  vec2 h = normalize(n.xz + vec2(0.00001)) * down * 5.2;
  vec2 size = vec2(1.0, 1.7320508);
  vec2 g1 = mod(h, size) - 0.5 * size;
  vec2 g2 = mod(h - 0.5 * size, size) - 0.5 * size;
  vec2 g = dot(g1, g1) < dot(g2, g2) ? g1 : g2;
  float edge = smoothstep(0.4, 0.48, max(dot(abs(g), vec2(0.5, 0.8660254)), abs(g.x)));
  float blink = 0.5 + 0.5 * sin(3.0 * vTime.x + 6.2831853 * hash12(floor((h - g) * 3.0 + 0.5) + 17.0 * vTime.y));
  float graze = pow(1.0 - abs(dot(n, normalize(vEye))), 2.0);
  float foot = 1.0 - smoothstep(0.0, 0.16, n.y);
  float wave = 1.0 - smoothstep(0.0, 0.12, abs(n.y - 1.0 + fract(0.6 * vTime.x + vTime.y) * 1.1));
  float f = edge * (0.28 + 0.5 * wave + 0.3 * graze) + 0.1 * blink + 0.4 * graze + 0.5 * foot + 0.14 * wave;
  vec3 c = mix(vColor.rgb, vec3(1.0), clamp(0.35 * foot + 0.3 * edge * wave, 0.0, 1.0));
  gl_FragColor = blended(c, clamp(f, 0.0, 1.0) * vColor.a, 0.8);
}`;

/**
 * Both sides are drawn because strips and domes can be seen from behind or within. The uniforms
 * object is handed on rather than cloned, which keeps the clock shared.
 */
const glowing = (uniforms: EffectUniforms, vertexShader: string, fragmentShader: string): ShaderMaterial =>
  new ShaderMaterial({ ...EFFECT_BLEND, side: DoubleSide, uniforms, vertexShader, fragmentShader });

/**
 * One side is enough here: the corners are spread in view space, so the quad faces the camera.
 */
export const particleMaterial = (uniforms: EffectUniforms): ShaderMaterial =>
  new ShaderMaterial({
    ...EFFECT_BLEND,
    uniforms,
    vertexShader: PARTICLE_VERTEX,
    fragmentShader: PARTICLE_FRAGMENT,
  });
/**
 * The arc widens quickly and then slows: half-way through its life it has 75% of its growth. With
 * radius 2, growth 0.5 and width 0.4 the outer edge goes from 2.2 to 2.95 at half time and 3.2 at
 * the end. Arcs beyond about 5.2 radians gradually lose their tapered ends.
 */
export const slashMaterial = (uniforms: EffectUniforms): ShaderMaterial =>
  glowing(uniforms, SLASH_VERTEX, SLASH_FRAGMENT);
/**
 * Head and tail run the same path, the tail `aTiming.w` seconds later. With a travel of 0.4 s and
 * a lag of 0.2 s, at 0.3 s the strip spans 0.25 to 0.75 of the way; at 0.6 s the tail arrives and
 * the ribbon is done. Bolts take a new jag seed 22 times a second, and `loose` pins them to both
 * end points.
 */
export const trailMaterial = (uniforms: EffectUniforms): ShaderMaterial =>
  glowing(uniforms, TRAIL_VERTEX, TRAIL_FRAGMENT);
/**
 * The growth curve starts at 0, overshoots to about 1.05 and settles at 1. Short domes scale their
 * phases: one of 0.5 s rises in 0.2 s and fades over its last 0.2 s.
 */
export const domeMaterial = (uniforms: EffectUniforms): ShaderMaterial => glowing(uniforms, DOME_VERTEX, DOME_FRAGMENT);
/**
 * Without `EFFECT_BLEND` these stay opaque and write depth, so they hide what is behind them.
 * `vertexColors` makes three declare the `color` attribute, which the vertex shader reads without
 * declaring it.
 */
export const projectileMaterial = (uniforms: EffectUniforms): ShaderMaterial =>
  new ShaderMaterial({
    vertexColors: true,
    uniforms,
    vertexShader: PROJECTILE_VERTEX,
    fragmentShader: PROJECTILE_FRAGMENT,
  });
