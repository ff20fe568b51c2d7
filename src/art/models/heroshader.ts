/*
 * Patches a Phong shader so that vertices can sway or blink and surfaces shine by kind, mirror sky
 * and ground and light up at the edges. addHeroLook links the uniforms and splices the text blocks
 * in beside named chunks. The fragment blocks lean on one another: SURFACE_BODY declares kind and
 * shineTint for LIGHT_BODY, which declares facing for RIM_BODY, so they must stay in that order.
 * The numbers of each kind are written into the text when the module loads.
 */
import type { Color, Vector3, WebGLProgramParametersWithUniforms } from 'three';
import { STRIDE_SCALE_STEP } from './heroes/poses';

/** The shader text of the heroes' material, spliced into that of a Phong material. */

/** Named as in the shader. */
export interface HeroLookUniforms {
  readonly uRimCol: { readonly value: Color };
  readonly uRimSun: { readonly value: Vector3 };
  readonly uEnvSky: { readonly value: Color };
  readonly uEnvGround: { readonly value: Color };
  /** Seconds. */
  readonly uSwayT: { value: number };
  /**
   * At 0 the whole vertex block is skipped, blinking included.
   */
  readonly uSwayA: { value: number };
  readonly uSpecMax: { value: number };
}

/**
 * sway has two meanings. Above 5 it marks a blinking vertex, and its distance from 10 is the
 * height to close: at the shut moment 10.1 drops by 0.09 and 9.9 rises by 0.09. A blink takes
 * about 0.2 s and comes every 4.3 s. Smaller values scale the drift of cloth.
 */
const VERTEX_HEAD = /* glsl */ `
attribute float surf;
attribute float sway;
varying float vSurf;
uniform float uSwayT;
uniform float uSwayA;
`;

// The figure's own matrix tells figures apart, and carries the stride in its length along z.
const VERTEX_BODY = /* glsl */ `
vSurf = surf;
if ( sway != 0.0 && uSwayA > 0.0 ) {
  mat4 figure = modelMatrix;
  #ifdef USE_BATCHING
    figure *= batchingMatrix;
  #endif
  float lx = length( figure[ 0 ].xyz );
  float yaw = ( figure[ 0 ].x + 0.75 * figure[ 0 ].z ) / lx;
  float pos = 0.71 * figure[ 3 ].x + 1.13 * figure[ 3 ].z;
  if ( sway > 5.0 ) {
    float b = abs( fract( 0.23 * uSwayT + 0.31 * yaw + 0.004 * pos ) - 0.5 );
    transformed.y -= ( sway - 10.0 ) * 0.9 * ( 1.0 - smoothstep( 0.008, 0.024, b ) );
  } else {
    float seed = yaw + 0.1 * pos;
    float stride = clamp( ( length( figure[ 2 ].xyz ) / lx - 1.0 ) * ${(1 / STRIDE_SCALE_STEP).toFixed(1)}, 0.0, 1.0 );
    float squash = clamp( ( length( figure[ 1 ].xyz ) / lx - 1.0 ) * 16.7, -1.0, 1.0 );
    float phase = uSwayT + seed - 1.6 * transformed.y;
    vec3 shift = vec3(
      sin( 1.7 * phase ) + 0.35 * sin( 3.1 * phase + 1.3 ),
      0.3 * sin( 2.3 * phase + 0.7 ),
      cos( 1.3 * phase + 0.4 ) + 0.3 * sin( 2.9 * phase )
    );
    float flutter = 8.0 * uSwayT + 3.0 * seed - 5.0 * transformed.y;
    shift += stride * vec3(
      -6.0 + sin( flutter ),
      2.0 + 2.0 * squash + 0.5 * sin( 1.3 * flutter + 1.1 ),
      1.5 * sin( 0.8 * flutter + 0.6 )
    );
    transformed += shift * sway * uSwayA;
  }
}
`;

const FRAGMENT_HEAD = /* glsl */ `
varying float vSurf;
uniform vec3 uRimCol;
uniform vec3 uRimSun;
uniform vec3 uEnvSky;
uniform vec3 uEnvGround;
uniform float uSpecMax;
`;

/** How a kind of surface shines. */
interface SurfaceLook {
  readonly specular: number;
  /** How far the shine takes the part's own colour. */
  readonly tint: number;
  readonly shininess: number;
  readonly diffuse: number;
  /** How much of sky and ground it mirrors. */
  readonly env: number;
}

/** In the order of `SURF_KIND`. */
const SURFACE_LOOKS: readonly SurfaceLook[] = [
  { specular: 0, tint: 0, shininess: 30, diffuse: 1, env: 0 },
  { specular: 0.15, tint: 0.2, shininess: 56, diffuse: 0.72, env: 0.8 },
  { specular: 0.07, tint: 0.3, shininess: 22, diffuse: 0.8, env: 0.35 },
  { specular: 0.17, tint: 0.9, shininess: 42, diffuse: 0.7, env: 0.75 },
  { specular: 0.14, tint: 0.15, shininess: 90, diffuse: 0.95, env: 0.45 },
  { specular: 0.025, tint: 0.4, shininess: 14, diffuse: 1, env: 0.08 },
];

/**
 * GLSL ES won't mix whole numbers with floats in a choice, so 1 must be written as 1.0.
 */
const glslNumber = (n: number): string => (Number.isInteger(n) ? `${n}.0` : String(n));

/** Nested choices: a table that the shader indexes costs more on phones. */
function chooseByKind(pick: (look: SurfaceLook) => readonly number[]): string {
  const vector = (look: SurfaceLook): string => `vec4( ${pick(look).map(glslNumber).join(', ')} )`;
  // Built from the back, so that kind 0 is tested first, against 0.5, then kind 1 against 1.5. The
  // last look has no test and takes whatever is left from 4.5 up.
  return SURFACE_LOOKS.slice(0, -1).reduceRight(
    (rest, look, kind) => `kind < ${kind}.5 ? ${vector(look)} : ${rest}`,
    vector(SURFACE_LOOKS.at(-1) as SurfaceLook),
  );
}

/**
 * The varying is interpolated, so it is rounded to a whole kind. baseTint keeps the hue at full
 * brightness: 0.4, 0.2, 0.1 becomes 1, 0.5, 0.25.
 */
const SURFACE_BODY = /* glsl */ `
float kind = floor( vSurf + 0.5 );
vec4 look = ${chooseByKind(({ specular, tint, shininess, diffuse }) => [specular, tint, shininess, diffuse])};
vec3 baseTint = clamp( diffuseColor.rgb / max( 0.001, max( diffuseColor.r, max( diffuseColor.g, diffuseColor.b ) ) ), 0.0, 1.0 );
vec3 shineTint = mix( vec3( 1.0 ), baseTint, look.y );
material.specularColor = shineTint * look.x;
material.specularShininess = look.z;
material.specularStrength = kind < 0.5 ? 0.0 : 1.0;
material.diffuseColor *= look.w;
`;

/**
 * Direct highlights are capped before the mirrored light is added, so the cap doesn't touch the
 * latter. A surface seen head-on mirrors 55% of its share, one seen edge-on all of it.
 */
const LIGHT_BODY = /* glsl */ `
reflectedLight.directSpecular = min( reflectedLight.directSpecular, vec3( uSpecMax ) );
vec3 viewDir = normalize( vViewPosition );
float facing = clamp( dot( normal, viewDir ), 0.0, 1.0 );
float mirror = ${SURFACE_LOOKS.slice(0, -1).reduceRight(
  (rest, { env }, kind) => `kind < ${kind}.5 ? ${glslNumber(env)} : ${rest}`,
  glslNumber(SURFACE_LOOKS.at(-1)?.env ?? 0),
)};
if ( mirror > 0.0 ) {
  vec3 ray = inverseTransformDirection( reflect( - viewDir, normal ), viewMatrix );
  float up = smoothstep( -0.55, 0.2, ray.y );
  vec3 env = mix( uEnvGround, uEnvSky, up ) + uEnvSky * 0.45 * ( 1.0 - abs( ray.y ) ) * up;
  reflectedLight.indirectSpecular += env * shineTint * mirror * ( 0.55 + 0.45 * pow( 1.0 - facing, 4.0 ) );
}
`;

/**
 * The cube keeps the light to the outline: a facing of 0.5 leaves 0.125. Sides turned to the sun
 * get 0.4 of what sides turned away get.
 */
const RIM_BODY = /* glsl */ `
{
  float edge = pow( 1.0 - facing, 3.0 );
  vec3 sunDir = normalize( ( viewMatrix * vec4( uRimSun, 0.0 ) ).xyz );
  vec3 upDir = ( viewMatrix * vec4( 0.0, 1.0, 0.0, 0.0 ) ).xyz;
  float back = 0.4 + 0.6 * clamp( 0.5 - 0.5 * dot( normal, sunDir ), 0.0, 1.0 );
  // Chins and hems stay dark.
  float top = smoothstep( -0.35, 0.45, dot( normal, upDir ) );
  vec3 rimTint = mix( vec3( 1.0 ), clamp( 1.6 * diffuseColor.rgb, 0.0, 1.0 ), 0.45 );
  outgoingLight += uRimCol * rimTint * edge * back * top;
}
`;

function splice(source: string, chunk: string, text: string, before = false): string {
  const mark = `#include <${chunk}>`;
  // Without this check, replace would leave the text out silently when a chunk isn't there.
  if (!source.includes(mark)) throw new Error(`this material's shader has no ${chunk}`);
  // A function as the replacement keeps any $ in the text from being read as a pattern.
  return source.replace(mark, () => (before ? `${text}\n${mark}` : `${mark}\n${text}`));
}

export function addHeroLook(shader: WebGLProgramParametersWithUniforms, uniforms: HeroLookUniforms): void {
  // The uniform objects themselves are handed over, so values set later reach the compiled shader.
  Object.assign(shader.uniforms, uniforms);
  shader.vertexShader = VERTEX_HEAD + splice(shader.vertexShader, 'morphtarget_vertex', VERTEX_BODY);
  let fragment = splice(shader.fragmentShader, 'lights_phong_fragment', SURFACE_BODY);
  fragment = splice(fragment, 'lights_fragment_end', LIGHT_BODY);
  // The rim goes in before opaque_fragment, because that chunk writes outgoingLight to the output
  // colour.
  shader.fragmentShader = FRAGMENT_HEAD + splice(fragment, 'opaque_fragment', RIM_BODY, true);
}
