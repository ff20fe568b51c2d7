import { type Color, type Material, type Texture, Vector2, type WebGLProgramParametersWithUniforms } from 'three';
import { detailTexture, uDetailTex } from './detailtex';
import { LAND_CRACKS, LAND_GROUND, LAND_HEAD, LAND_MESH, type LandLook, WILD_NOISE } from './landlook';

/** Surface structure without geometry: a pattern by material id, laid on by world position. */

/** What a part is made of (`m` of its placement); 0 is plain. */
export const DETAIL_MAT = {
  GRASS: 1,
  SOIL: 2,
  COBBLE: 3,
  PLASTER: 4,
  BRICK: 5,
  STONE: 6,
  FIELD: 7,
  PLANK: 8,
  LOG: 9,
  TILE: 10,
  SLATE: 11,
  THATCH: 12,
  MARBLE: 13,
  CLOTH: 14,
  ADOBE: 15,
  /** No pattern, but light behind it once the lamps burn. */
  GLASS: 16,
} as const;

// The commonest of them, as parts of a placement
export const stone = { m: DETAIL_MAT.STONE };
export const plank = { m: DETAIL_MAT.PLANK };
export const marble = { m: DETAIL_MAT.MARBLE };
export const log = { m: DETAIL_MAT.LOG };
export const clay = { m: DETAIL_MAT.ADOBE };

/** By layer: metres that one repeat covers, and how strongly it shows. */
const DETAIL_PARAMS: readonly (readonly [size: number, strength: number])[] = [
  [3, 1],
  [4, 1],
  [2.6, 0.75],
  [3, 0.55],
  [1.5, 0.85],
  [2.6, 0.8],
  [2.4, 0.85],
  [2, 0.75],
  [2, 0.75],
  [1.8, 0.85],
  [1.8, 0.8],
  [2.2, 0.8],
  [4, 0.45],
  [1.2, 0.5],
  [3, 0.6],
  [3.1, 0.85],
  [3.5, 0.7],
];

const uDetailParam = { value: Float32Array.from(DETAIL_PARAMS.flat()) };
const uDetailOn = { value: 1 };
const uDetailSun = { value: new Vector2(0.6, 0.8) };
const uDetailNight = { value: 0 };

/** Where the ground's relief is lit from; (0, 0) leaves it flat. */
export function setDetailSun(x: number, z: number): void {
  uDetailSun.value.set(x, z).divideScalar(Math.hypot(x, z) || 1);
}

/** How brightly the windows shine, 0 to 1. */
export function setWindowLight(share: number): void {
  uDetailNight.value = share;
}

const VERTEX_HEAD = /* glsl */ `
varying vec3 vDetailPos;
`;

const VERTEX_BODY = /* glsl */ `
vec4 detailPos = vec4( position, 1.0 );
#ifdef USE_BATCHING
  detailPos = batchingMatrix * detailPos;
#endif
#ifdef USE_INSTANCING
  detailPos = instanceMatrix * detailPos;
#endif
vDetailPos = ( modelMatrix * detailPos ).xyz;
`;

const MESH_VARYINGS = /* glsl */ `
varying float vDetailMat;
varying float vDetailLifeless;
`;

const MESH_VERTEX = /* glsl */ `
vDetailMat = mat;
#if defined( USE_SKINNING ) || defined( USE_MORPHTARGETS )
  // It has limbs.
  vDetailLifeless = 0.0;
#else
  vDetailLifeless = 1.0;
#endif
`;

const FRAGMENT_HEAD = /* glsl */ `
varying vec3 vDetailPos;
uniform sampler2DArray uDetailTex;
uniform vec2 uDetailParam[ ${DETAIL_PARAMS.length} ];
uniform float uDetailOn;
uniform float uDetailNight;
uniform vec2 uDetailSun;

float detailFade() {
  return uDetailOn * ( 1.0 - smoothstep( 150.0, 330.0, distance( cameraPosition, vDetailPos ) ) );
}

// x brightens, y washes out toward the grey of a joint.
vec2 detailSample( vec2 uv, int layer, float weight ) {
  vec2 param = uDetailParam[ layer ];
  vec4 texel = texture( uDetailTex, vec3( uv / param.x, float( layer ) ) );
  float k = param.y * weight;
  return vec2( mix( 1.0, 2.0 * texel.r, k ), texel.g * k );
}

void detailApply( inout vec3 color, vec2 detail ) {
  color *= detail.x;
  color = mix( color, vec3( 1.05 * dot( color, vec3( 0.3, 0.59, 0.11 ) ) ), detail.y );
}
`;

// Walls carry the pattern upright, floors and roofs along their slope.
const MESH_BODY = /* glsl */ `
{
  float id = floor( vDetailMat + 0.5 );
  vec3 n = normalize( cross( dFdx( vDetailPos ), dFdy( vDetailPos ) ) );
  float h = length( n.xz );
  vec3 along = h > 0.08 ? vec3( - n.z, 0.0, n.x ) / h : vec3( 1.0, 0.0, 0.0 );
  vec3 up = cross( n, along );
  if ( up.y < 0.0 ) up = - up;
  vec2 uv = vec2( dot( vDetailPos, along ), dot( vDetailPos, up ) ) * DETAIL_SCALE;
  float weight = id > 0.5 && id < 15.5 ? detailFade() : 0.0;
  detailApply( diffuseColor.rgb, detailSample( uv, int( max( id - 1.0, 0.0 ) ), weight ) );
  #if defined( LAMBERT ) || defined( PHONG ) || defined( STANDARD )
    // Some rooms are brighter than others.
    float room = 0.75 + 0.25 * sin( 1.7 * vDetailPos.x + 2.3 * vDetailPos.y + 1.1 * vDetailPos.z );
    // One after the other is lit as it grows dark.
    float turn = 0.6 * abs( 2.0 * fract( 0.23 * vDetailPos.x + 0.31 * vDetailPos.y + 0.17 * vDetailPos.z ) - 1.0 );
    float lit = smoothstep( turn, turn + 0.4, uDetailNight );
    if ( id > 15.5 ) totalEmissiveRadiance += diffuseColor.rgb * room * lit;
  #endif
  ${LAND_MESH}
}
`;

const GROUND_HEAD = /* glsl */ `
#if defined( DETAIL_WILD ) || defined( DETAIL_LAND )
  ${WILD_NOISE}
  ${LAND_CRACKS}
#endif
#ifdef DETAIL_MASK
  uniform sampler2D uDetailMask;
#endif
#ifdef DETAIL_RAIN
  uniform float uDetailWet;
  uniform vec3 uDetailSky;
#endif
`;

// Grass where the ground is green, soil elsewhere; roads and paving where the mask says so.
const GROUND_BODY = /* glsl */ `
{
  float w = detailFade();
  vec2 p = vDetailPos.xz * DETAIL_SCALE;
  float green = smoothstep( 0.0, 0.07, diffuseColor.g - max( diffuseColor.r, diffuseColor.b ) );
  vec3 mask = vec3( 0.0 );
  #ifdef DETAIL_MASK
    mask = texture2D( uDetailMask, vMapUv ).rgb;
  #endif
  float natural = max( 0.0, 1.0 - mask.r - mask.g - mask.b );
  vec2 grass = detailSample( p, 0, w );
  vec2 soil = detailSample( p, 1, w );
  vec2 cobble = detailSample( p, 15, w );
  vec2 field = detailSample( p, 16, w );
  grass.x *= detailSample( 0.19 * p + 7.3, 0, w ).x;
  #ifdef DETAIL_ULTRA
    float grassHeight = grass.x;
    float soilHeight = soil.x;
  #endif
  grass.x *= mix( 1.0, detailSample( 0.43 * p + 2.9, 0, w ).x, 0.75 );
  #ifdef DETAIL_ULTRA
    grass.x *= detailSample( 2.3 * p + 0.7, 0, 0.6 * w ).x;
    soil.x *= detailSample( 2.1 * p + 1.3, 1, 0.5 * w ).x;
    vec2 q = p + 0.05 * uDetailSun;
    float grassBeside = detailSample( q, 0, w ).x * detailSample( 0.19 * q + 7.3, 0, w ).x;
    float here = mix( soilHeight, grassHeight, green ) * natural + cobble.x * mask.r + field.x * mask.g + mask.b;
    float beside = mix( detailSample( q, 1, w ).x, grassBeside, green ) * natural
      + detailSample( q, 15, w ).x * mask.r + detailSample( q, 16, w ).x * mask.g + mask.b;
    diffuseColor.rgb *= 1.0 + clamp( 1.4 * ( beside - here ), -0.22, 0.22 ) * w;
  #endif
  vec2 path = vec2( mix( 1.0, soil.x, 0.25 ), 0.0 );
  detailApply( diffuseColor.rgb, mix( soil, grass, green ) * natural + cobble * mask.r + field * mask.g + path * mask.b );
  #ifdef DETAIL_WILD
    // Clearings and shady stretches with a clear outline, like cut paper.
    float tone = 0.66 * wildNoise( vDetailPos.xz / 13.0 ) + 0.24 * wildNoise( vDetailPos.xz / 5.1 + 7.0 )
      + 0.1 * wildNoise( vDetailPos.xz / 1.7 );
    float soft = 0.6 * fwidth( tone ) + 0.004;
    float lit = smoothstep( 0.555 - soft, 0.555 + soft, tone );
    float bright = smoothstep( 0.655 - soft, 0.655 + soft, tone );
    float dim = 1.0 - smoothstep( 0.37 - soft, 0.37 + soft, tone );
    vec3 shade = vec3( 0.36, 0.2, 0.04 ) * lit + vec3( 0.24, 0.14, 0.0 ) * bright - vec3( 0.3, 0.19, 0.14 ) * dim;
    // Bare ground shows it less than grass.
    diffuseColor.rgb *= 1.0 + mix( 0.7, 1.0, green ) * shade;
  #endif
  // Broad light and dark stretches, so that the repeats don't show from afar.
  diffuseColor.rgb *= mix( 1.0, detailSample( 0.044 * p + 1.7, 1, uDetailOn ).x, 0.5 * natural );
  ${LAND_GROUND}
  #if defined( DETAIL_RAIN ) && defined( LAMBERT )
    // Wet stone is darker, and the sky stands in its puddles.
    if ( uDetailWet > 0.0 ) {
      float wet = uDetailWet * ( 1.0 - natural );
      float puddle = smoothstep( 1.0, 1.14, detailSample( 0.13 * p + 3.1, 1, 1.0 ).x );
      float flatness = 1.0 - normalize( cameraPosition - vDetailPos ).y;
      diffuseColor.rgb *= 1.0 - 0.35 * wet;
      totalEmissiveRadiance += uDetailSky * wet * ( 0.06 + 0.5 * puddle ) * ( 0.4 + flatness );
    }
  #endif
}
`;

const lands = new WeakMap<Material, LandLook>();

function bindDetail(shader: WebGLProgramParametersWithUniforms, material: Material): void {
  detailTexture();
  Object.assign(shader.uniforms, { uDetailTex, uDetailParam, uDetailOn, uDetailSun, uDetailNight });
  Object.assign(shader.uniforms, lands.get(material)?.uniforms);
}

/** Puts text before the shader's main function and after one of its chunks. */
function splice(source: string, head: string, chunk: string, body: string): string {
  const mark = `#include <${chunk}>`;
  if (!source.includes(mark)) throw new Error(`this material's shader has no ${chunk}`);
  return head + source.replace(mark, () => `${mark}\n${body}`);
}

function scaleLiteral(scale: number): string {
  return Number.isInteger(scale) ? `${scale}.0` : String(scale);
}

/** Patches a material for meshes made of parts; `scale` 3 makes the pattern three times finer. */
export function withDetail<T extends Material>(material: T, scale = 1): T {
  const head = `#define DETAIL_SCALE ${scaleLiteral(scale)}\n${MESH_VARYINGS}`;
  material.onBeforeCompile = (shader) => {
    bindDetail(shader, material);
    shader.vertexShader = splice(
      shader.vertexShader,
      `attribute float mat;\n${MESH_VARYINGS}${VERTEX_HEAD}`,
      'project_vertex',
      `${VERTEX_BODY}${MESH_VERTEX}`,
    );
    shader.fragmentShader = splice(
      shader.fragmentShader,
      head + FRAGMENT_HEAD + LAND_HEAD,
      'color_fragment',
      MESH_BODY,
    );
  };
  const key = scale === 1 ? 'detail-mesh' : `detail-mesh-${scale}`;
  material.customProgramCacheKey = () => key;
  return material;
}

const groundMaterials: Material[] = [];
let ultra = false;

function setDefine(material: Material, name: string, on: boolean): void {
  const { [name]: _old, ...defines } = material.defines ?? {};
  material.defines = on ? { ...defines, [name]: '' } : defines;
}

/** A patched material that shows what its land does to all that is in it; what is `alive` keeps its colours. */
export function inLand<T extends Material>(material: T, land: LandLook, { alive = false } = {}): T {
  lands.set(material, land);
  setDefine(material, alive ? 'DETAIL_ALIVE' : 'DETAIL_LAND', true);
  return material;
}

interface GroundDetail {
  /** Shares the colour map's layout: red is cobbled road, green paving, blue a calm path. */
  readonly mask?: Texture;
  readonly scale?: number;
  /** Clearings and shady stretches, as no gardener would leave them. */
  readonly wild?: boolean;
  /** What rain makes of its paving: how wet it is, 0 to 1, and the colour of the sky in its puddles. */
  readonly rain?: { readonly uDetailWet: { value: number }; readonly uDetailSky: { value: Color } };
}

/** Patches a material for open ground. */
export function withGroundDetail<T extends Material>(material: T, detail: GroundDetail = {}): T {
  const { mask, scale = 1, wild = false, rain } = detail;
  const head = `#define DETAIL_SCALE ${scaleLiteral(scale)}\n`;
  material.onBeforeCompile = (shader) => {
    bindDetail(shader, material);
    if (mask) shader.uniforms.uDetailMask = { value: mask };
    Object.assign(shader.uniforms, rain);
    shader.vertexShader = splice(shader.vertexShader, VERTEX_HEAD, 'project_vertex', VERTEX_BODY);
    shader.fragmentShader = splice(
      shader.fragmentShader,
      head + FRAGMENT_HEAD + GROUND_HEAD + LAND_HEAD,
      'color_fragment',
      GROUND_BODY,
    );
  };
  const key = `detail-ground${wild ? '-wild' : ''}${mask ? '-mask' : ''}${scale === 1 ? '' : `-${scale}`}`;
  material.customProgramCacheKey = () => key;
  if (mask) setDefine(material, 'DETAIL_MASK', true);
  if (wild) setDefine(material, 'DETAIL_WILD', true);
  if (rain) setDefine(material, 'DETAIL_RAIN', true);
  if (ultra) setDefine(material, 'DETAIL_ULTRA', true);
  groundMaterials.push(material);
  return material;
}

/** Finer layers and a relief on all ground, for the ultra quality level. */
export function setDetailUltra(on: boolean): void {
  if (on === ultra) return;
  ultra = on;
  for (const material of groundMaterials) {
    setDefine(material, 'DETAIL_ULTRA', on);
    material.needsUpdate = true;
  }
}
