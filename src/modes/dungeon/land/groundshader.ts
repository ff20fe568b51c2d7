/*
 * Holds the GLSL that colours a pixel of the ground, in pieces that are joined at the end.
 * `groundColor` passes one colour through the layers, and each of them mixes its paint over what
 * it is given; where there is lava, some also add to `glow`, which is lit apart from the colour.
 * Plazas and zones are worked out per pixel from uniforms, while paths, water and channels come as
 * interpolated distances in `vDist`. Noise is added to many distances before they are compared, so
 * that edges look uneven while the shapes stay where the field has them.
 */
import { SHADER_NOISE } from './shadernoise';

/** Ground as painted by hand: a base, patches, paths, paving, shores and beds, one over the other. */

const INPUTS = `
uniform float uTime;
uniform float uCloud;
uniform vec2 uHalf;
uniform float uMargin;
uniform int uPlazaN;
uniform vec4 uPlazaA[8];
uniform vec4 uPlazaB[8];
uniform int uZoneN;
uniform vec4 uZoneA[8];
uniform vec4 uZoneB[8];
uniform vec4 uZoneC[8];
uniform int uStyle;
uniform float uLava;
uniform float uGlow;
uniform vec3 uGrassA;
uniform vec3 uGrassB;
uniform vec3 uGrassC;
uniform vec3 uGrassDry;
uniform vec3 uDirtA;
uniform vec3 uDirtB;
uniform vec3 uStoneA;
uniform vec3 uStoneB;
uniform vec3 uMortar;
uniform vec3 uSand;
uniform vec3 uBed;
uniform vec3 uEdge;
varying vec3 vDist;
varying vec2 vAt;
const vec3 HOT = vec3(1.0, 0.34, 0.05);

// Metres that a pixel spans here.
float gPixel;
// A crack that is thinner than a pixel dims instead of breaking up into sparks.
float gCrack(float edge, float width, float scale) {
  float seen = max(width, gPixel * scale);
  return (1.0 - smoothstep(0.0, seen, edge)) * width / seen;
}
`;

/**
 * Base coats, one for each `uStyle`. The medium noise splits grass into tones: above 0.56 it
 * starts to turn lighter, below 0.42 darker, and between the two the blend it was given stays. The
 * order of the mixes counts: ash drifts come after the cracks between plates and so cover them.
 * Snow glitters in cells of an eighth of a metre, where only hashes from 0.988 up light up, each
 * with a phase of its own.
 */
const BASE = `
vec3 grassBase(vec2 p, vec3 col, float nMid, float nFine) {
  col = mix(col, uGrassC, smoothstep(0.56, 0.62, nMid) * 0.42);
  col = mix(col, uGrassA * 0.82, (1.0 - smoothstep(0.36, 0.42, nMid)) * 0.4);
  col = mix(col, uGrassC, gDash(p, vec2(2.3, 1.5), vec2(0.11, 0.32), 0.5) * 0.4);
  col = mix(col, uGrassA * 0.75, gDash(p + 13.7, vec2(1.9, 1.3), vec2(0.10, 0.30), 0.4) * 0.35);
  return col * (0.95 + 0.1 * nFine);
}

// Plates of basalt under drifts of ash.
vec3 ashBase(vec2 p, vec3 col, float nMid, float nFine) {
  Cell v = gVoro(p * 0.5 + (nMid - 0.5) * 0.5);
  col *= 0.86 + 0.3 * fract(v.rnd * 5.7);
  col *= mix(0.6, 1.0, smoothstep(0.015, 0.09, v.edge));
  col = mix(col, uGrassC, smoothstep(0.52, 0.7, gFbm(p * 0.55 + 7.0)) * 0.5);
  col = mix(col, uGrassA * 0.55, gDash(p + 13.7, vec2(1.9, 1.7), vec2(0.13, 0.15), 0.3) * 0.55);
  col = mix(col, uGrassDry, gDash(p, vec2(2.3, 2.1), vec2(0.08, 0.10), 0.22) * 0.5);
  return col * (0.94 + 0.12 * nFine);
}

// Drifts along the wind, blue hollows between them, and a glitter.
vec3 snowBase(vec2 p, vec3 col) {
  float d = gFbm(vec2(p.x * 0.11 + p.y * 0.05, p.y * 0.36) + 3.0);
  col = mix(col, uGrassC, smoothstep(0.42, 0.6, d) * 0.75);
  col = mix(col, uGrassA * 0.93, (1.0 - smoothstep(0.28, 0.42, d)) * 0.55);
  col = mix(col, uGrassC, gDash(p, vec2(0.8, 2.6), vec2(0.42, 0.07), 0.35) * 0.4);
  col = mix(col, uGrassA * 0.9, gDash(p + 9.3, vec2(0.7, 2.2), vec2(0.40, 0.06), 0.3) * 0.3);
  vec2 cell = floor(p * 8.0);
  if (gHash(cell) >= 0.988) col += 0.3 * (0.5 + 0.5 * sin(uTime * 2.3 + gHash(cell + 1.3) * 40.0));
  return col;
}
`;

/**
 * Patches are laid in the order of their slots, so a later one covers an earlier one, as `zoneAt`
 * in the field has it too. `a` holds middle, radius and soft rim, `b` colour and strength, `c`
 * style and stretch. With radius 6, soft 3 and strength 0.7, and leaving noise aside, the cover is
 * 0.7 up to 3 m out and 0 from 6 m on. Ice sets its own cover and ignores the strength: whole up
 * to 4.65 m. Styles are floats here, hence the comparisons halfway between the numbers.
 */
const PATCHES = `
vec3 soilPatch(vec2 p, vec3 z, float nMid, float nFine) {
  vec3 c = z * (0.84 + 0.32 * nMid);
  c = mix(c, z * 1.28, gDash(p + 5.0, vec2(2.1, 1.4), vec2(0.11, 0.30), 0.45) * 0.4);
  c = mix(c, z * 0.7, gDash(p + 21.0, vec2(1.7, 1.2), vec2(0.10, 0.28), 0.35) * 0.35);
  return c * (0.95 + 0.1 * nFine);
}

vec3 icePatch(vec2 p, vec3 z, float nMid) {
  Cell a = gVoro(p * 0.42 + (nMid - 0.5) * 0.7);
  Cell b = gVoro(p * 1.5 + 11.0);
  vec3 c = mix(z * 0.78, z * 1.1, smoothstep(0.3, 0.7, gFbm(p * 0.2 + 50.0)));
  c = mix(c, vec3(0.93, 0.97, 1.0), smoothstep(0.55, 0.78, gFbm(p * 0.5 + 9.0)) * 0.55);
  c = mix(c, z * 1.25, gDash(p, vec2(0.6, 2.4), vec2(0.45, 0.05), 0.3) * 0.35);
  float cracks = (1.0 - smoothstep(0.0, 0.04, a.edge)) * 0.9
    + (1.0 - smoothstep(0.0, 0.035, b.edge)) * step(0.6, fract(a.rnd * 9.0)) * 0.45;
  return mix(c, vec3(0.96, 0.99, 1.0), min(1.0, cracks));
}

// Cooled lava whose cracks pulse.
vec3 lavaPatch(vec2 p, vec3 z, float nMid, float nFine, float k, inout vec3 glow) {
  Cell v = gVoro(p * 0.62 + (nMid - 0.5) * 0.9);
  vec3 c = z * (0.7 + 0.55 * fract(v.rnd * 7.3)) * (0.9 + 0.2 * nFine);
  float crack = gCrack(v.edge, 0.07, 0.62);
  glow += HOT * crack * crack * k * (0.5 + 0.5 * sin(uTime * 0.9 + v.rnd * 23.0))
    * smoothstep(0.25, 0.6, gFbm(p * 0.21 + 31.0 + uTime * 0.01)) * 1.5;
  return mix(c, z * 0.35, crack);
}

vec3 rockPatch(vec2 p, vec3 z, float nMid, float nFine) {
  Cell v = gVoro(p * 0.85 + (nMid - 0.5) * 0.5);
  return z * (0.78 + 0.4 * fract(v.rnd * 7.3)) * mix(0.68, 1.0, smoothstep(0.015, 0.1, v.edge)) * (0.93 + 0.14 * nFine);
}

vec3 patches(vec2 p, vec3 col, float nMid, float nFine, inout vec3 glow) {
  for (int i = 0; i < 8; i++) {
    if (i >= uZoneN) break;
    vec4 a = uZoneA[i];
    vec4 b = uZoneB[i];
    vec4 c = uZoneC[i];
    float d = length((p - a.xy) / c.yz) + (gFbm(p * 0.33 + float(i) * 9.1) - 0.5) * a.w * 1.8;
    float k = (1.0 - smoothstep(a.z - a.w, a.z, d)) * b.w;
    if (k <= 0.0) continue;
    vec3 paint;
    if (c.x < 0.5) paint = soilPatch(p, b.rgb, nMid, nFine);
    else if (c.x < 1.5) {
      paint = icePatch(p, b.rgb, nMid);
      k = 1.0 - smoothstep(a.z - a.w * 0.45, a.z, d);
    } else if (c.x < 2.5) paint = lavaPatch(p, b.rgb, nMid, nFine, k, glow);
    else paint = rockPatch(p, b.rgb, nMid, nFine);
    col = mix(col, paint, k);
  }
  return col;
}
`;

/**
 * `path` relies on `vDist.x`, which is exact only near an edge: the mesh may use large squares
 * from 2 m on, so a wider verge needs a larger `BARE` in the grid as well. `plazaSdf` repeats
 * `plazaDist` of the field, with the same turn and the same 8 as farthest value; change both
 * together. In `paving` the middle of a cobble is divided by 1.45 to get back to metres, and the
 * whole stone takes its place by that one point, so none is cut at the edge.
 */
const WAYS = `
vec3 path(vec2 p, vec3 col, float nFine) {
  float d = vDist.x + (gFbm(p * 0.8 + 3.0) - 0.5) + (nFine - 0.5) * 0.2;
  if (d >= 1.2) return col;
  col = mix(col, uGrassDry, (1.0 - smoothstep(0.0, 1.0, d)) * 0.55);
  vec3 dirt = mix(uDirtA, uDirtB, gFbm(p * 0.55 + 40.0));
  Cell v = gVoro(p * 3.1);
  dirt = mix(dirt, uDirtB * 1.22, (1.0 - smoothstep(0.10, 0.15, v.near)) * step(0.74, v.rnd));
  dirt = mix(dirt, uDirtA * 0.72, (1.0 - smoothstep(0.07, 0.12, v.near)) * step(v.rnd, 0.14));
  dirt *= 0.93 + 0.14 * nFine;
  dirt *= mix(1.0, 0.84, smoothstep(-0.5, -0.05, d));
  return mix(col, dirt, 1.0 - smoothstep(-0.10, 0.08, d));
}

float plazaSdf(vec2 p) {
  float d = 8.0;
  for (int i = 0; i < 8; i++) {
    if (i >= uPlazaN) break;
    vec4 a = uPlazaA[i];
    vec4 b = uPlazaB[i];
    vec2 o = p - a.xy;
    vec2 q = abs(vec2(o.x * b.x + o.y * b.y, o.y * b.x - o.x * b.y)) - a.zw;
    d = min(d, length(max(q, 0.0)) + min(max(q.x, q.y), 0.0) - b.z);
  }
  return d;
}

// Whole cobbles: each lies in or out by its own middle.
vec3 paving(vec2 p, vec3 col, float nMid) {
  if (uPlazaN == 0) return col;
  float d = plazaSdf(p);
  if (d >= 1.6) return col;
  Cell v = gVoro(p * 1.45);
  float own = plazaSdf(v.at / 1.45) + (v.rnd - 0.5) * 1.3;
  float stone = step(own, 0.0) * smoothstep(0.035, 0.085, v.edge);
  float inner = 1.0 - smoothstep(-2.2, 0.0, d);
  float gaps = 1.0 - smoothstep(-0.3, 0.5, d + (nMid - 0.5) * 1.2);
  col = mix(col, mix(uDirtA * 0.8, uMortar, inner), gaps * mix(0.55, 0.95, inner));
  vec3 cobble = mix(uStoneA, uStoneB, fract(v.rnd * 7.31)) * (0.9 + 0.2 * gNoise(p * 4.3 + v.rnd * 50.0));
  cobble *= mix(0.78, 1.0, smoothstep(0.035, 0.2, v.edge));
  cobble = mix(cobble, uGrassB * 0.85, smoothstep(0.58, 0.72, gFbm(p * 0.45 + 80.0)) * 0.4);
  return mix(col, cobble, stone);
}
`;

/**
 * `shore` follows still water in `vDist.y`, `channelBed` the surge channels in `vDist.z`. Both
 * return early from 1.0 on, which is only invisible because their fades end before that, at 0.85
 * and 0.8; a wider fade needs a later exit. The bed colour sets in 0.25 m inside the shore and is
 * complete at 1.7 m, so 1 m in it is about half mixed. With lava the cracks of a channel glow, and
 * `cover` fades that light along with the paint.
 */
const BEDS = `
vec3 shore(vec2 p, vec3 col, float nMid, float nFine, inout vec3 glow) {
  float d = vDist.y + (gFbm(p * 1.1 + 60.0) - 0.5) * 0.45;
  if (d >= 1.0) return col;
  vec3 sand = uSand * (0.93 + 0.14 * nFine);
  Cell v = gVoro(p * 4.0);
  sand = mix(sand, uSand * 0.78, (1.0 - smoothstep(0.08, 0.13, v.near)) * step(0.8, v.rnd));
  sand = mix(sand, uSand * 0.68, 1.0 - smoothstep(-0.30, 0.02, vDist.y + (nFine - 0.5) * 0.12));
  sand = mix(sand, uBed, smoothstep(0.25, 1.7, -vDist.y));
  glow += HOT * uLava * (1.0 - smoothstep(-0.3, 0.75, d)) * (0.45 + 0.25 * nMid);
  return mix(col, sand, 1.0 - smoothstep(0.30, 0.85, d));
}

// A dry bed: gravel, or a cooled crust over what still glows.
vec3 channelBed(vec2 p, vec3 col, float nFine, inout vec3 glow) {
  float d = vDist.z + (gFbm(p * 1.3 + 25.0) - 0.5) * 0.35;
  if (d >= 1.0) return col;
  Cell v = gVoro(p * 1.5);
  float cover = 1.0 - smoothstep(0.1, 0.8, d);
  vec3 bed;
  if (uLava > 0.5) {
    float crack = gCrack(v.edge, 0.06, 1.5);
    bed = mix(uSand, uBed, 1.0 - smoothstep(-0.5, 0.3, d)) * (0.8 + 0.7 * fract(v.rnd * 5.3));
    bed = mix(bed, uBed * 0.5, crack);
    glow += HOT * crack * cover * (1.0 - smoothstep(-1.2, 0.2, d) * 0.6)
      * (0.35 + 0.3 * sin(uTime * 1.1 + v.rnd * 17.0));
  } else {
    bed = mix(uSand * 0.6, uSand * 0.92, fract(v.rnd * 5.3)) * mix(0.66, 1.0, smoothstep(0.02, 0.12, v.edge));
    bed = mix(bed, uBed, (1.0 - smoothstep(-0.9, 0.2, d)) * 0.45);
  }
  return mix(col, bed * (0.93 + 0.14 * nFine), cover);
}
`;

/**
 * `beyond` is negative on the land and positive past its rim: with halves of 30, the point (34,
 * 10) gives max(4, -20) = 4. The fog code of the ground material calls it too. `gPixel` has to be
 * set before the layers run, as `gCrack` reads it, and it is taken outside of any branch because
 * derivatives are undefined in branches that differ between pixels. Cloud shade comes after the
 * layers so that it falls on them all, and leaves `glow` alone.
 */
const WHOLE = `
float beyond(vec2 p) {
  vec2 out2 = abs(p) - uHalf;
  return max(out2.x, out2.y);
}

vec3 groundColor(vec2 p, out vec3 glow) {
  glow = vec3(0.0);
  gPixel = length(fwidth(p));
  float nBig = gFbm(p * 0.07);
  float nMid = gFbm(p * 0.31 + 17.0);
  float nFine = gNoise(p * 2.7);
  vec3 col = mix(uGrassA, uGrassB, smoothstep(0.30, 0.66, nBig));
  if (uStyle == 0) col = grassBase(p, col, nMid, nFine);
  else if (uStyle == 1) col = ashBase(p, col, nMid, nFine);
  else col = snowBase(p, col);
  col = patches(p, col, nMid, nFine, glow);
  col = path(p, col, nFine);
  col = paving(p, col, nMid);
  col = shore(p, col, nMid, nFine, glow);
  col = channelBed(p, col, nFine, glow);
  col *= 1.0 - uCloud * smoothstep(0.42, 0.68, gFbm((p + uTime * vec2(0.7, 0.3)) * 0.04));
  return mix(col, uEdge, smoothstep(0.0, 13.0, beyond(p) + (nBig - 0.5) * 7.0) * 0.82);
}
`;

/**
 * The varyings must match those in `INPUTS` by name and type. They are filled by lines that the
 * material adds to the vertex shader; `aDist` comes from the grid.
 */
export const GROUND_VERTEX = `
attribute vec3 aDist;
varying vec3 vDist;
varying vec2 vAt;
`;

/**
 * The order matters, since GLSL wants things declared before use: uniforms first, then the noise
 * that the layers call, and last `groundColor`, which calls the layers.
 */
export const GROUND_PIXEL = INPUTS + SHADER_NOISE + BASE + PATCHES + WAYS + BEDS + WHOLE;
