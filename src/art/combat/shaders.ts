/*
 * Builds the shader materials for ground zones, the mark and the ancient skills, and the geometry
 * of the relic dome. Most fragments go through zoneMaterial and stop short of the closing brace of
 * main, so the end of the shader has to come from there; a brace added here would break them. The
 * relic dome is the exception, with complete shaders and its own colour conversion. Callers
 * animate a material by writing its uniforms: a clock, a strength that starts at zero, and in
 * several a flash that brightens it. Patterns are computed from texture or world coordinates,
 * without any images.
 */
import { BufferAttribute, BufferGeometry, Color, DoubleSide, FrontSide, ShaderMaterial } from 'three';
import { colorOf, UV_VARYING, WORLD_VARYINGS, zoneMaterial } from './combo';

/** What the ground of combos and ancient skills glows with. Every material is invisible until its `uA` or the like rises. */

const GLOW = /* glsl */ `
const float PI = 3.14159265;
const float TAU = 6.28318531;
float glow(float d, float k) { return exp(-(d * k) * (d * k)); }
`;

/**
 * Returns new objects at each call. Materials hold on to these uniforms, so one shared object
 * would make them all rise and flash together. uT is the clock, uA scales the final alpha, and uF
 * strengthens the pattern for a pulse.
 */
const animated = () => ({ uT: { value: 0 }, uA: { value: 0 }, uF: { value: 0 } });
/**
 * Adds two colours to the animated uniforms: the shaders start from uC and blend towards uC2 where
 * the pattern is strong or uF is raised.
 */
const tinted = (light: number, bright: number) => ({
  ...animated(),
  uC: { value: colorOf(light) },
  uC2: { value: colorOf(bright) },
});

// Lightning dome

/** Brightest where the ball faces the eye. */
export const haloMaterial = (): ShaderMaterial =>
  zoneMaterial(
    WORLD_VARYINGS,
    /* glsl */ `
uniform float uA;
uniform vec3 uC;
varying vec3 vNormal;
varying vec3 vWorld;
void main() {
  float facing = max(dot(normalize(vNormal), normalize(cameraPosition - vWorld)), 0.0);
  gl_FragColor = vec4(uC, facing * facing * facing * uA);`,
    { uA: { value: 0 }, uC: { value: colorOf(0x6fd8ff) } },
    FrontSide,
  );

/** Thin veins of light that wander over the dome, thicker and more of them at each pulse. */
export const domeMaterial = (): ShaderMaterial =>
  zoneMaterial(
    WORLD_VARYINGS,
    /* glsl */ `
uniform float uT;
uniform float uA;
uniform float uF;
uniform vec3 uC;
uniform vec3 uC2;
varying vec3 vLocal;
varying vec3 vNormal;
varying vec3 vWorld;
void main() {
  float fr = pow(1.0 - min(1.0, abs(dot(normalize(vNormal), normalize(cameraPosition - vWorld)))), 2.2);
  vec3 q = 3.6 * vLocal;
  float w = sin(1.7 * q.x + 1.6 * sin(2.3 * q.y + 3.1 * uT) + 0.7 * uT)
    + sin(1.9 * q.z + 1.7 * sin(1.6 * q.x - 2.7 * uT)) + 0.6 * sin(3.1 * q.y - 0.9 * q.x + 4.3 * uT);
  float vein = 1.0 - smoothstep(0.015, 0.05 + 0.04 * uF, abs(w));
  float w2 = sin(3.3 * q.x - 5.0 * uT + 2.0 * sin(2.9 * q.z + 3.7 * uT)) + sin(3.7 * q.z + 4.1 * uT);
  float vein2 = (1.0 - smoothstep(0.01, 0.04, abs(w2))) * uF;
  float band = pow(abs(sin(20.0 * vLocal.y - 2.5 * uT)), 48.0) * 0.5;
  float foot = 1.0 - smoothstep(0.0, 0.22, vLocal.y);
  vec3 c = mix(uC, uC2, clamp(0.35 * vein * (1.0 + uF) + 0.8 * vein2 + 0.4 * foot, 0.0, 1.0));
  float a = 0.5 * fr + vein * (0.1 + 0.55 * uF) + 0.9 * vein2 + 0.1 * band + 0.4 * foot + 0.05 * uF;
  gl_FragColor = vec4(c, a * uA);`,
    tinted(0x3aa6ff, 0xdaf6ff),
  );

/** Inner edge of the ring under the dome, as a share of its outer one. */
export const ZONE_RING_INNER = 0.93 / 1.03;

/** Dashes that run around the foot of the dome. */
export const ringMaterial = (): ShaderMaterial =>
  zoneMaterial(
    UV_VARYING,
    /* glsl */ `
uniform float uT;
uniform float uA;
uniform vec3 uC;
varying vec2 vUv;
void main() {
  vec2 p = vUv * 2.0 - 1.0;
  float across = (length(p) - ${ZONE_RING_INNER.toFixed(4)}) / ${(1 - ZONE_RING_INNER).toFixed(4)};
  float e = max(0.0, 1.0 - 2.0 * abs(across - 0.5));
  float d = 0.65 + 0.35 * sin(48.0 * atan(p.y, p.x) - 9.0 * uT);
  gl_FragColor = vec4(uC, pow(e, 1.5) * d * uA);`,
    { uT: { value: 0 }, uA: { value: 0 }, uC: { value: colorOf(0x8fdcff) } },
  );

// Bastion

/** A curtain of light with rings that climb it. */
export const wardMaterial = (): ShaderMaterial =>
  zoneMaterial(
    UV_VARYING,
    /* glsl */ `
${GLOW}
uniform float uT;
uniform float uA;
uniform float uF;
uniform vec3 uC;
uniform vec3 uC2;
varying vec2 vUv;
void main() {
  float h = vUv.y;
  float rows = pow(abs(sin(18.0 * h - 3.0 * uT)), 30.0) * (1.0 - smoothstep(0.2, 1.0, h));
  float cols = pow(abs(sin(TAU * 40.0 * vUv.x)), 60.0) * 0.4;
  float body = pow(max(0.0, 1.0 - h), 2.2);
  float a = body * (0.35 + 0.9 * uF) + 0.4 * rows * (1.0 - h) + 0.5 * cols * body;
  gl_FragColor = vec4(mix(uC, uC2, clamp(rows + 0.6 * uF, 0.0, 1.0)), a * uA);`,
    tinted(0xffb43a, 0xfff1c0),
  );

// Maelstrom

/** Water that turns around a dark eye; `uO` opens it from the centre. */
export function vortexMaterial(): ShaderMaterial {
  // Everything beyond uO is discarded, and rr is the distance as a share of uO, so the whole
  // picture scales with the opening: at uO 0.5 a point at 0.25 has rr 0.5. Adding the logarithm of
  // rr to the angle bends the foam into spiral arms, four broad ones and seven fine ones. Those
  // counts must stay whole numbers, or a seam would show where atan jumps from π to -π. The lower
  // limits on uO and rr prevent a division by zero and the logarithm of zero at the centre.
  const material = zoneMaterial(
    UV_VARYING,
    /* glsl */ `
uniform float uT;
uniform float uO;
uniform float uF;
uniform float uA;
varying vec2 vUv;
void main() {
  vec2 p = vUv * 2.0 - 1.0;
  float r = length(p);
  if (r > uO) discard;
  float turn = atan(p.y, p.x);
  float rr = r / max(uO, 0.001);
  float deepness = log(max(rr, 0.02));
  float foam = pow(0.5 + 0.5 * sin(4.0 * turn + 5.5 * deepness + 5.5 * uT), 7.0) * smoothstep(0.08, 0.35, rr);
  float fine = 0.6 * pow(0.5 + 0.5 * sin(7.0 * turn + 9.0 * deepness + 8.0 * uT), 12.0);
  float ripple = pow(0.5 + 0.5 * sin(26.0 * rr + 14.0 * uT), 8.0) * uF * (1.0 - smoothstep(0.3, 1.0, rr));
  vec3 c = mix(vec3(0.002, 0.045, 0.06), vec3(0.0, 0.004, 0.008), 1.0 - smoothstep(0.1, 0.7, rr));
  c = mix(c, vec3(0.3, 0.8, 0.72), clamp(0.6 * foam + 0.35 * fine + 0.8 * ripple, 0.0, 1.0));
  float eye = 1.0 - smoothstep(0.05, 0.16, rr);
  c *= 1.0 - 0.9 * eye;
  float rim = (rr - 0.15) * 18.0;
  c += vec3(0.08, 1.0, 0.45) * exp(-rim * rim) * (0.8 + uF);
  gl_FragColor = vec4(c, (1.0 - smoothstep(0.82, 1.0, rr)) * (0.72 + 0.2 * foam + 0.2 * eye) * uA);`,
    { ...animated(), uO: { value: 0 } },
    DoubleSide,
    true,
  );
  // Draws the water as if it were slightly nearer to the camera in the depth test, so it doesn't
  // flicker against ground at almost the same depth. Its real position is unchanged.
  material.polygonOffset = true;
  // Negative values pull towards the camera; the factor acts on slanted surfaces, the units on
  // all.
  material.polygonOffsetFactor = material.polygonOffsetUnits = -2;
  return material;
}

/**
 * Two sets of stripes run around the funnel, three broad streaks and seven thin wisps. Their
 * height terms have opposite signs, so they lean against each other and cross. The factors of
 * vUv.x are whole turns, which lets the pattern close where 1 meets 0. fade brings both the lower
 * and the upper edge to zero, so the open ends of the mesh don't show as hard lines. At uF 1 the
 * alpha doubles and the colour moves at least halfway to uC2.
 */
export const funnelMaterial = (): ShaderMaterial =>
  zoneMaterial(
    UV_VARYING,
    /* glsl */ `
${GLOW}
uniform float uT;
uniform float uA;
uniform float uF;
uniform vec3 uC;
uniform vec3 uC2;
varying vec2 vUv;
void main() {
  float h = vUv.y;
  float streak = pow(0.5 + 0.5 * sin(TAU * 3.0 * vUv.x + 9.0 * h - 9.0 * uT), 6.0);
  float wisp = pow(0.5 + 0.5 * sin(TAU * 7.0 * vUv.x - 14.0 * h - 13.0 * uT), 14.0);
  float fade = smoothstep(0.0, 0.12, h) * (1.0 - smoothstep(0.55, 1.0, h));
  gl_FragColor = vec4(mix(uC, uC2, clamp(wisp + 0.5 * uF, 0.0, 1.0)),
    (0.55 * streak + 0.6 * wisp + 0.08) * fade * (1.0 + uF) * uA);`,
    tinted(0x2fd0b0, 0xd8fff4),
  );

// Mark

/** A ring with four gaps, six dashes that turn, four spikes and a dot. */
export const reticleMaterial = (): ShaderMaterial =>
  zoneMaterial(
    UV_VARYING,
    /* glsl */ `
${GLOW}
uniform float uA;
uniform float uF;
uniform float uSpin;
uniform vec3 uC;
uniform vec3 uC2;
varying vec2 vUv;
void main() {
  vec2 p = vUv * 2.0 - 1.0;
  float r = length(p);
  float turn = atan(p.y, p.x);
  float soft = 1.5 * fwidth(r);
  float outer = 1.0 - smoothstep(0.0, soft, abs(r - 0.86) - 0.045);
  outer *= smoothstep(0.08, 0.16, abs(sin(2.0 * turn + 0.25 * PI)));
  float dashes = (1.0 - smoothstep(0.0, soft, abs(r - 0.55) - 0.025)) * step(0.0, sin(6.0 * (turn + uSpin)));
  float g = mod(turn + 0.25 * PI, 0.5 * PI) - 0.25 * PI;
  float spike = step(0.62, r) * step(r, 0.84) * step(6.0 * abs(g), 0.9 - r);
  float middle = 1.0 - smoothstep(0.05, 0.09, r);
  float m = max(max(outer, dashes), max(spike, middle));
  gl_FragColor = vec4(mix(uC, uC2, uF) * (1.0 + 0.6 * uF), (0.95 * m + 0.35 * glow(r - 0.86, 6.0)) * uA);`,
    { ...tinted(0xff2a1a, 0xffc830), uSpin: { value: 0 } },
    DoubleSide,
    true,
  );

/** Two bright stripes up into the sky. */
export const beamMaterial = (): ShaderMaterial =>
  zoneMaterial(
    UV_VARYING,
    /* glsl */ `
uniform float uA;
uniform vec3 uC;
varying vec2 vUv;
void main() {
  float e = pow(max(0.0, 1.0 - 2.0 * abs(fract(2.0 * vUv.x) - 0.5)), 0.6);
  gl_FragColor = vec4(uC, e * (1.0 - smoothstep(0.0, 1.0, vUv.y)) * uA);`,
    { uA: { value: 0 }, uC: { value: colorOf(0xff5a3a) } },
  );

// Ancient skills

const SIGIL_FRAGMENT = /* glsl */ `
${GLOW}
uniform float uTime;
uniform float uIntensity;
uniform float uStyle;
uniform float uSpinDir;
uniform vec3 uCoreColor;
uniform vec3 uPrimaryColor;
uniform vec3 uSecondaryColor;
varying vec2 vUv;

vec2 turned(vec2 p, float a) {
  return vec2(p.x * cos(a) - p.y * sin(a), p.x * sin(a) + p.y * cos(a));
}
float angleOf(vec2 p) { return atan(p.y, p.x); }
/** Distance to a polygon of n equal sides. */
float poly(vec2 p, float size, float n) {
  float side = TAU / n;
  float a = angleOf(p);
  return cos(floor(0.5 + a / side) * side - a) * length(p) - size;
}
float between(float a, float b, float c, float d, float x) {
  return smoothstep(a, b, x) * (1.0 - smoothstep(c, d, x));
}

void main() {
  vec2 p = vUv * 2.0 - 1.0;
  float r = length(p);
  if (uIntensity <= 0.001 || r > 1.02) discard;
  float a0 = angleOf(p);
  vec2 p1 = turned(p, 2.0 * uTime * uSpinDir);
  vec2 p2 = turned(p, -2.9 * uTime * uSpinDir);
  int style = int(floor(uStyle + 0.5));
  float line;
  float accent;
  if (style == 0) {
    line = 1.1 * glow(poly(p1, 0.72, 6.0), 26.0) + 0.85 * glow(poly(p2, 0.48, 6.0), 30.0) + 0.7 * glow(r - 0.88, 28.0);
    accent = 1.2 * smoothstep(0.92, 0.99, cos(6.0 * angleOf(p1))) * between(0.46, 0.52, 0.84, 0.92, r);
  } else if (style == 1) {
    float teeth = smoothstep(0.45, 0.75, cos(12.0 * angleOf(p1))) * between(0.78, 0.82, 0.9, 0.94, r);
    line = glow(r - 0.82, 32.0) + 0.85 * glow(r - 0.6, 34.0) + 0.95 * teeth;
    accent = (exp(-38.0 * abs(p2.x)) + exp(-38.0 * abs(p2.y))) * (1.0 - smoothstep(0.42, 0.58, r));
  } else if (style == 2) {
    line = 0.95 * (glow(poly(p1, 0.42, 3.0), 28.0) + glow(poly(-p1, 0.42, 3.0), 28.0)) + 0.9 * glow(r - 0.86, 30.0);
    float b = angleOf(p2);
    accent = 1.15 * smoothstep(0.7, 0.95, sin(16.0 * b) * cos(5.0 * b)) * between(0.68, 0.74, 0.8, 0.85, r);
  } else if (style == 3) {
    float wave = 0.68 + 0.1 * sin(8.0 * a0 + 8.0 * uTime * uSpinDir);
    line = 1.2 * glow(r - wave, 28.0) + 0.65 * glow(r - 0.88, 30.0);
    accent = glow(r - 0.36, 26.0) * (0.5 + 0.5 * cos(12.0 * a0 - 10.0 * uTime));
  } else if (style == 4) {
    line = 1.25 * glow(r - 0.64, 18.0) * (0.75 + 0.35 * sin(5.0 * a0 + 5.0 * uTime)) + 0.6 * glow(r - 0.88, 24.0);
    accent = 1.1 * glow(r - 0.52, 26.0);
  } else {
    float b = max(abs(p.x), abs(p.y));
    line = glow(b - 0.78, 30.0) * (0.35 + 0.85 * step(0.45, min(abs(p.x), abs(p.y)))) + 0.7 * glow(b - 0.44, 32.0);
    accent = (exp(-42.0 * abs(p.x)) + exp(-42.0 * abs(p.y))) * between(0.24, 0.3, 0.82, 0.83, r);
  }
  float a = clamp((line + accent) * (1.0 - smoothstep(0.92, 1.0, r)) * uIntensity, 0.0, 1.0);
  if (a < 0.01) discard;
  vec3 c = 1.2 * line * uPrimaryColor + 1.3 * accent * uSecondaryColor + 0.45 * max(line, accent) * uCoreColor;
  // Brighter than bright would only turn white.
  c /= max(1.0, max(c.r, max(c.g, c.b)));
  gl_FragColor = vec4(0.75 * c * min(uIntensity, 1.0), a);`;

/** The seal under an ancient skill; `uStyle` picks one of six patterns. */
export const relicSigilMaterial = (): ShaderMaterial =>
  zoneMaterial(UV_VARYING, SIGIL_FRAGMENT, {
    uTime: { value: 0 },
    uIntensity: { value: 0 },
    uStyle: { value: 0 },
    uSpinDir: { value: 1 },
    uCoreColor: { value: new Color(0xfff6dc) },
    uPrimaryColor: { value: new Color(0x24e8d0) },
    uSecondaryColor: { value: new Color(0x6898ff) },
  });

/**
 * Passes on the normal and the way to the camera, both in world space, because the fragment shader
 * compares them. The normal goes through the plain model matrix, which is right for rotation and
 * even scaling; stretching the dome along one axis would tilt its light and call for a proper
 * normal matrix. vEye isn't normalised here, since interpolating between vertices would change its
 * length again.
 */
const RELIC_DOME_VERTEX = /* glsl */ `
varying vec2 vUv;
varying vec3 vNormal;
varying vec3 vEye;
void main() {
  vUv = uv;
  vNormal = normalize(mat3(modelMatrix) * normal);
  vec4 world = modelMatrix * vec4(position, 1.0);
  vEye = cameraPosition - world.xyz;
  gl_Position = projectionMatrix * viewMatrix * world;
}`;

/**
 * The rim glows through fresnel: seen face on it adds nothing, and at facing 0.5 with power 2.4 it
 * is about 0.19. abs treats the inside like the outside. Two layers of noise drift against each
 * other, and their weights add up to 1, so the caustics thresholds fit a range from 0 to 1. cell
 * wraps its column with mod, and the second argument of noise must equal the factor of vUv.x (12
 * and 24), otherwise a seam appears where the dome closes. seam lights the lowest 12 percent of
 * the height coordinate.
 */
const RELIC_DOME_FRAGMENT = /* glsl */ `
uniform float uTime;
uniform float uOpacity;
uniform float uFresnelPower;
uniform float uHdrBoost;
uniform vec3 uColorBase;
uniform vec3 uColorRim;
uniform vec3 uColorHot;
varying vec2 vUv;
varying vec3 vNormal;
varying vec3 vEye;

float cell(vec2 k, float around) {
  k = fract(vec2(mod(k.x, around), k.y) * vec2(123.34, 456.21));
  k += dot(k, k + 45.32);
  return fract(k.x * k.y);
}
/** Closes around the dome after so many cells. */
float noise(vec2 q, float around) {
  vec2 i = floor(q);
  vec2 f = fract(q);
  f = f * f * (3.0 - 2.0 * f);
  return mix(mix(cell(i, around), cell(i + vec2(1.0, 0.0), around), f.x),
    mix(cell(i + vec2(0.0, 1.0), around), cell(i + vec2(1.0, 1.0), around), f.x), f.y);
}

void main() {
  if (uOpacity <= 0.001) discard;
  float facing = clamp(abs(dot(normalize(vNormal), normalize(vEye))), 0.0, 1.0);
  float fresnel = pow(max(0.0001, 1.0 - facing), uFresnelPower);
  float n = 0.65 * noise(vec2(12.0 * vUv.x - uTime, 6.0 * vUv.y + 0.55 * uTime), 12.0)
    + 0.35 * noise(vec2(24.0 * vUv.x + 0.7 * uTime, 11.0 * vUv.y - 0.4 * uTime), 24.0);
  float caustics = smoothstep(0.5, 0.86, n);
  float seam = 0.55 * (1.0 - smoothstep(0.0, 0.12, vUv.y));
  vec3 c = mix(uColorBase, 1.25 * uColorRim, clamp(fresnel + 0.45 * caustics, 0.0, 1.0));
  c += uColorHot * (1.35 * seam + 0.65 * fresnel * caustics) * uHdrBoost;
  float a = clamp((0.1 + 0.62 * fresnel + 0.2 * caustics + 0.7 * seam) * uOpacity, 0.0, 1.0);
  if (a < 0.01) discard;
  gl_FragColor = linearToOutputTexel(vec4(c, a));
}`;

/**
 * Both sides are drawn, as the camera can look at the inner wall through the near one. Without
 * depth writes the dome doesn't hide transparent things drawn after it. It starts at opacity 0,
 * where the shader discards every pixel, so it shows only once uOpacity is raised. The colours are
 * starting values that a caller may overwrite in place; each call makes new ones.
 */
export const relicDomeMaterial = (): ShaderMaterial =>
  new ShaderMaterial({
    vertexShader: RELIC_DOME_VERTEX,
    fragmentShader: RELIC_DOME_FRAGMENT,
    side: DoubleSide,
    transparent: true,
    depthWrite: false,
    toneMapped: false,
    uniforms: {
      uTime: { value: 0 },
      uOpacity: { value: 0 },
      uFresnelPower: { value: 2.4 },
      uHdrBoost: { value: 1 },
      uColorBase: { value: new Color(0x0b4a68) },
      uColorRim: { value: new Color(0x24e8d4) },
      uColorHot: { value: new Color(0xf0fff8) },
    },
  });

/** A dome whose foot flares out a little. */
export function relicDomeGeometry(radius = 3.5, segments = 64, rings = 32): BufferGeometry {
  // Rows run from the foot to the top, each with segments + 1 points. The last point of a row
  // repeats the first in place but has u = 1 instead of 0, without which the texture would run
  // backwards across the final strip. With 48 segments and 20 rings that makes 21 * 49 = 1029
  // points.
  const points: number[] = [];
  const normals: number[] = [];
  const uvs: number[] = [];
  const index: number[] = [];
  for (let i = 0; i <= rings; i++) {
    const s = i / rings;
    // Angle from the top: 0 there, and a little under a quarter turn at the foot, which leaves the
    // lowest row just above the ground, at about 0.015 of the radius.
    const phi = (1 - s) * 0.495 * Math.PI;
    // The foot is 5 percent wider, and the cube makes that vanish quickly: halfway up it is only
    // 0.6 percent.
    const wide = radius * Math.sin(phi) * (1 + 0.05 * (1 - s) ** 3);
    for (let j = 0; j <= segments; j++) {
      const turn = (2 * Math.PI * j) / segments;
      const [cos, sin] = [Math.cos(turn), Math.sin(turn)];
      points.push(cos * wide, 0.98 * radius * Math.cos(phi), sin * wide);
      // Normals of a plain sphere, already of length 1; they leave out the slight flare and the
      // flattening to 0.98, too small to matter for the glow.
      normals.push(cos * Math.sin(phi), Math.cos(phi), sin * Math.sin(phi));
      // v is 0 at the foot and 1 at the top, and the dome's shader relies on that for its bright
      // lower edge.
      uvs.push(j / segments, s);
      // The last row and the last column only supply points; a cell starting there would reach
      // beyond the grid.
      if (i === rings || j === segments) continue;
      // a is this point and b the one directly above it. With 48 segments, i = 1 and j = 2 give 51
      // and 100.
      const a = i * (segments + 1) + j;
      const b = a + segments + 1;
      // Two triangles per cell, wound so that their front faces outwards. In the top row b and b +
      // 1 coincide, so the second triangle there has no area and draws nothing.
      index.push(a, b, a + 1, b, b + 1, a + 1);
    }
  }
  const dome = new BufferGeometry();
  dome.setAttribute('position', new BufferAttribute(new Float32Array(points), 3));
  dome.setAttribute('normal', new BufferAttribute(new Float32Array(normals), 3));
  dome.setAttribute('uv', new BufferAttribute(new Float32Array(uvs), 2));
  dome.setIndex(index);
  return dome;
}
