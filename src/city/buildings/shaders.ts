/*
 * Builds the two materials of a portal: a disc that paints a sky with floating islands behind
 * swirling light, and a wider ring of glow added over what lies behind it. Both factories put the
 * caller's own uniform objects into their material, so one write to the value of uTime or uPulse
 * moves both. The vertex shaders turn uv into a place around the centre, from which the fragment
 * shaders compute the picture without textures. The radii of PORTAL_FRAME are written into the
 * shader text when the module loads.
 */
import { AdditiveBlending, DoubleSide, type IUniform, ShaderMaterial, UniformsLib, UniformsUtils } from 'three';
import { PORTAL_FRAME } from '../../art/models/buildings/portalframe';

/** The other realm as it shows in the portal, and the light around its ring. */

const { r, R } = PORTAL_FRAME;
/**
 * The vertex shader scales by this radius over r, so a distance of 1 in the picture falls on r
 * itself, provided the mesh has this radius and its uv runs from 0 to 1 across it.
 */
export const VORTEX_RADIUS = r + 0.02;
/**
 * The outer glow fades out between R and R + 1, so a mesh of this radius shows no hard edge.
 */
export const RIM_RADIUS = R + 1;

export interface PortalUniforms {
  /**
   * Drives the steady motion. The bird's path, mod(0.07 * t, 2.8), for one, starts anew every 40
   * units.
   */
  readonly uTime: IUniform<number>;
  /** 1 when somebody crosses, then fading. */
  readonly uPulse: IUniform<number>;
}

/**
 * The fog chunk reads a variable named mvPosition, so that name must stay and be set before the
 * include.
 */
const VORTEX_VERTEX = /* glsl */ `
varying vec2 vP;
#include <fog_pars_vertex>
void main() {
  vP = (2.0 * uv - 1.0) * ${(VORTEX_RADIUS / r).toFixed(4)};
  vec4 mvPosition = modelViewMatrix * vec4(position, 1.0);
  gl_Position = projectionMatrix * mvPosition;
  #include <fog_vertex>
}`;

/**
 * The four octaves of fbm weigh 0.5, 0.25, 0.125 and 0.0625, so its sum stays below 0.94; the
 * smoothstep limits that cut clouds and strands out of it depend on that range. seg divides by the
 * squared length of its segment, so its two ends must differ.
 */
const NOISE = /* glsl */ `
float h21(vec2 p) { p = fract(p * vec2(123.34, 456.21)); p += dot(p, p + 45.32); return fract(p.x * p.y); }
float vnoise(vec2 p) {
  vec2 i = floor(p), f = fract(p);
  f = f * f * (3.0 - 2.0 * f);
  return mix(mix(h21(i), h21(i + vec2(1, 0)), f.x), mix(h21(i + vec2(0, 1)), h21(i + vec2(1, 1)), f.x), f.y);
}
float fbm(vec2 p) {
  float sum = 0.0, gain = 0.5;
  for (int i = 0; i < 4; i++) { sum += gain * vnoise(p); p = p * 2.03 + vec2(1.7, 9.2); gain *= 0.5; }
  return sum;
}
mat2 rot(float a) { float c = cos(a), s = sin(a); return mat2(c, -s, s, c); }
float seg(vec2 p, vec2 a, vec2 b) {
  vec2 pa = p - a, ba = b - a;
  return length(pa - ba * clamp(dot(pa, ba) / dot(ba, ba), 0.0, 1.0));
}`;

/** Islands that float in the sky, the greatest with a castle and a waterfall. */
const LANDS = /* glsl */ `
vec2 bobbing(vec2 c) { return c + vec2(0.0, 0.018 * sin(0.7 * uTime + 9.0 * c.x)); }
vec3 island(vec3 col, vec2 v, vec2 centre, float w, float haze) {
  vec2 c = bobbing(centre);
  vec2 q = (v - c) / w;
  float e = 0.1 * (vnoise(5.0 * q + 17.0 * centre) - 0.5);
  float inside = pow(max(1.0 + q.y / 1.5, 0.0), 0.7) * 0.95 - e;
  float rock = (1.0 - smoothstep(-0.04, 0.02, abs(q.x) - inside)) * step(-1.5, q.y) * step(q.y, 0.06);
  vec3 far = vec3(0.82, 0.74, 0.98);
  col = mix(col, mix(mix(vec3(0.27, 0.21, 0.4), vec3(0.58, 0.47, 0.66), clamp(q.y + 1.1, 0.0, 1.0)), far, haze), rock);
  float grass = 1.0 - smoothstep(0.9, 1.0, length(vec2(q.x, 4.2 * (q.y - 0.03))) + e);
  return mix(col, mix(mix(vec3(0.26, 0.52, 0.3), vec3(0.58, 0.86, 0.46), clamp(4.0 * q.y + 0.4, 0.0, 1.0)), far, haze), grass);
}
float tower(vec2 q, float x, float hw, float h) {
  float wide = abs(q.x - x);
  float body = step(wide, hw) * step(0.0, q.y) * step(q.y, h);
  float up = (q.y - h) / (3.0 * hw);
  return max(body, step(0.0, up) * step(wide, 1.2 * hw * (1.0 - up)));
}
vec3 castle(vec3 col, vec2 v, vec2 c) {
  vec2 q = (v - c - vec2(0.0, 0.035)) / 0.3;
  float wall = step(abs(q.x + 0.02), 0.62) * step(0.0, q.y) * step(q.y, 0.3);
  float solid = max(wall, max(tower(q, -0.5, 0.08, 0.5), max(tower(q, -0.22, 0.11, 0.85),
    max(tower(q, 0.08, 0.14, 1.25), max(tower(q, 0.38, 0.09, 0.68), tower(q, 0.62, 0.07, 0.42))))));
  float lit = step(0.8, h21(floor(q * vec2(28.0, 18.0)))) * step(0.05, q.y) * step(q.y, 1.1);
  vec3 stone = mix(vec3(0.8, 0.74, 0.96), vec3(1.0, 0.86, 0.55), lit * (0.7 + 0.3 * sin(2.0 * uTime)));
  return mix(col, stone, solid);
}
vec3 skyLands(vec3 col, vec2 v) {
  col = island(col, v, vec2(-0.58, -0.08), 0.1, 0.55);
  col = island(col, v, vec2(0.08, 0.52), 0.09, 0.6);
  col = island(col, v, vec2(0.62, -0.42), 0.14, 0.35);
  col = island(col, v, vec2(-0.42, 0.32), 0.17, 0.3);
  vec2 c = bobbing(vec2(0.22, 0.02));
  float stream = step(abs(v.x - (c.x + 0.12)), 0.012 + 0.006 * sin(40.0 * v.y)) * step(v.y, c.y - 0.06) * step(c.y - 0.75, v.y);
  col = mix(col, vec3(0.9, 0.95, 1.0) * (0.75 + 0.25 * fract(26.0 * v.y + 2.5 * uTime)), 0.85 * stream);
  col = island(col, v, vec2(0.22, 0.02), 0.36, 0.08);
  col = castle(col, v, c);
  return island(col, v, vec2(-0.3, -0.42), 0.22, 0.12);
}`;

/**
 * NOISE must precede LANDS, which calls it, and both follow the uniforms, as GLSL wants names
 * declared before use. Layers are painted from back to front: sky, islands, bird, swirl, rim,
 * pulse. The pulse's ring lies at 1 - u, so it runs outward while it fades: at u = 0.25 it stands
 * at 0.75 with a quarter of its strength. Light added up may pass 1, hence the clamp before the
 * conversion to linear.
 */
const VORTEX_FRAGMENT = /* glsl */ `
uniform float uTime;
uniform float uPulse;
varying vec2 vP;
#include <common>
#include <fog_pars_fragment>
${NOISE}
${LANDS}
vec3 sky(vec2 v) {
  vec3 col = mix(vec3(1.0, 0.8, 0.92), vec3(0.64, 0.46, 0.93), smoothstep(-0.55, 0.2, v.y));
  col = mix(col, vec3(0.19, 0.14, 0.5), smoothstep(0.2, 0.98, v.y));
  vec2 cell = floor(v * 22.0);
  float h = h21(cell);
  float dot1 = step(0.93, h) * step(length(fract(v * 22.0) - 0.5), 0.14);
  col += vec3(1.0, 0.95, 1.0) * dot1 * (0.55 + 0.45 * sin(3.0 * uTime + 40.0 * h)) * smoothstep(0.0, 0.5, v.y);
  float cloud = fbm(vec2(3.0 * v.x + 0.03 * uTime, 7.0 * v.y));
  return mix(col, vec3(0.96, 0.89, 1.0), smoothstep(0.5, 0.78, cloud) * (1.0 - smoothstep(-0.65, 0.0, v.y)) * 0.85);
}
void main() {
  float t = uTime, u = uPulse;
  vec2 p = vP;
  float d = length(p);
  // Clear in the middle, twisted toward the edge.
  float w = smoothstep(0.45, 1.0, d);
  vec2 v = rot(w * w * (1.3 + 0.25 * sin(0.6 * t))) * p * (1.0 + 0.012 * sin(18.0 * d - 2.4 * t));
  vec3 col = skyLands(sky(v), v);
  vec2 bird = vec2(mod(0.07 * t, 2.8) - 1.4, 0.36 + 0.05 * sin(0.9 * t));
  float wing = 0.02 + 0.025 * sin(7.0 * t);
  float body = min(seg(v, bird, bird + vec2(-0.055, wing)), seg(v, bird, bird + vec2(0.055, wing)));
  col = mix(col, vec3(0.28, 0.2, 0.38), 1.0 - smoothstep(0.004, 0.01, body));

  float g = smoothstep(0.5, 1.0, d);
  float e1 = fbm(rot(0.5 * t - 4.0 * d) * p * 3.4 + vec2(0.0, 0.15 * t));
  float e2 = fbm(rot(-0.35 * t + 5.0 * d) * p * 6.0);
  vec3 strand = mix(vec3(0.58, 0.28, 1.0), vec3(0.86, 0.93, 1.0), smoothstep(0.55, 0.85, e2));
  col = mix(col, 0.55 * col + vec3(0.32, 0.12, 0.58), 0.6 * g);
  col += strand * (smoothstep(0.5, 0.8, e1) + 0.7 * smoothstep(0.6, 0.85, e2)) * g * 1.1;
  float rim = smoothstep(0.8, 1.0, d);
  col += vec3(0.75, 0.52, 1.0) * rim * rim * 1.3 + vec3(0.9 * pow(rim, 7.0));
  float ring = 8.0 * (d - (1.0 - u));
  col += vec3(0.85, 0.72, 1.0) * exp(-ring * ring) * u * 1.3 + vec3(0.42, 0.3, 0.72) * 0.35 * u;
  col *= 0.96 + 0.04 * sin(2.2 * t);

  // Chosen as they look on a screen; the renderer wants linear light.
  col = min(col, vec3(1.0));
  col = mix(pow((col + 0.055) / 1.055, vec3(2.4)), col / 12.92, vec3(lessThanEqual(col, vec3(0.04045))));
  gl_FragColor = vec4(col, 1.0);
  #include <tonemapping_fragment>
  #include <colorspace_fragment>
  #include <fog_fragment>
}`;

/**
 * The renderer writes the scene's fog into these uniforms, so the fog ones are cloned for this
 * material. uTime and uPulse are added after the clone and stay the caller's objects; cloned as
 * well, they would stand still.
 */
export const vortexMaterial = ({ uTime, uPulse }: PortalUniforms): ShaderMaterial =>
  new ShaderMaterial({
    uniforms: Object.assign(UniformsUtils.clone(UniformsLib.fog), { uTime, uPulse }),
    vertexShader: VORTEX_VERTEX,
    fragmentShader: VORTEX_FRAGMENT,
    side: DoubleSide,
    fog: true,
  });

/**
 * Here vP is in the mesh's own units, not in shares of r, so the fragment shader compares it with
 * r and R directly. toFixed keeps a decimal point even in whole numbers, which GLSL needs to read
 * them as floats.
 */
const RIM_VERTEX = /* glsl */ `
varying vec2 vP;
void main() {
  vP = (2.0 * uv - 1.0) * ${RIM_RADIUS.toFixed(4)};
  gl_Position = projectionMatrix * modelViewMatrix * vec4(position, 1.0);
}`;

/** Brightest on the ring's inner edge, with slow flares that wander around it. */
const RIM_FRAGMENT = /* glsl */ `
uniform float uTime;
uniform float uPulse;
varying vec2 vP;
void main() {
  float d = length(vP);
  float angle = atan(vP.x, vP.y);
  float inner = exp(-pow((d - ${r.toFixed(2)}) / 0.22, 2.0));
  float outer = (1.0 - smoothstep(${R.toFixed(2)}, ${(R + 1).toFixed(2)}, d)) * smoothstep(${(r - 0.3).toFixed(2)}, ${r.toFixed(2)}, d);
  float flare = 0.7 + 0.3 * sin(3.0 * angle + 0.8 * uTime) * sin(5.0 * angle - 1.3 * uTime);
  float light = (0.3 * inner + 0.2 * outer * outer) * flare * (0.85 + 0.15 * sin(2.1 * uTime)) * (1.0 + 1.8 * uPulse);
  gl_FragColor = vec4(vec3(0.5, 0.26, 1.0) * light, 1.0);
}`;

/**
 * Black adds nothing, so the mesh vanishes where the light is 0. The flares multiply the angle by
 * whole numbers, 3 and 5, so they meet without a seam where atan jumps by a full turn.
 */
export const rimMaterial = ({ uTime, uPulse }: PortalUniforms): ShaderMaterial =>
  new ShaderMaterial({
    uniforms: { uTime, uPulse },
    vertexShader: RIM_VERTEX,
    fragmentShader: RIM_FRAGMENT,
    transparent: true,
    blending: AdditiveBlending,
    depthWrite: false,
    side: DoubleSide,
  });
