import {
  DoubleSide,
  type IUniform,
  MeshDepthMaterial,
  MeshLambertMaterial,
  type MeshLambertMaterialParameters,
  type WebGLProgramParametersWithUniforms,
} from 'three';

/** How merged parts are drawn: lit and flat, with a light of their own and a sway in the wind. */

export type Uniforms = Record<string, IUniform>;

export interface LowPolyUniforms extends Uniforms {
  /** Seconds; the owner advances it every frame. */
  readonly uTime: IUniform<number>;
  readonly uWind: IUniform<number>;
  readonly uGlow: IUniform<number>;
}

export type ShaderPatch = (shader: WebGLProgramParametersWithUniforms) => void;

interface LowPolyOptions {
  readonly params?: MeshLambertMaterialParameters;
  readonly uniforms?: Uniforms;
  readonly windStrength?: number;
  readonly wind?: boolean;
  /** Tells programs apart: a material with a patch has a key of its own. */
  readonly key?: string;
  readonly patch?: ShaderPatch;
}

/** Lines of the patched shaders, each on its own, that a further patch can write after. */
export const SHADER_LINES = {
  declareGlow: 'varying float vGlow;',
  passGlow: 'vGlow = glow;',
  addGlow: 'totalEmissiveRadiance += diffuseColor.rgb * vGlow * uGlow;',
} as const;

const WIND_DECLARED = `attribute float wind;
uniform float uTime;
uniform float uWind;`;

/** Neighbours sway out of step: a slow swing that carries a faster flutter. */
const SWAY = `
#ifdef USE_INSTANCING
  vec2 standing = instanceMatrix[3].xz;
#else
  vec2 standing = modelMatrix[3].xz;
#endif
  float swayPhase = standing.x * 0.35 + standing.y * 0.27;
  float sway = wind * uWind;
  transformed.x += sway * (sin(uTime * 1.3 + swayPhase + transformed.y * 0.5) * 0.11
    + sin(uTime * 3.1 + swayPhase * 2.3 + transformed.z * 2.0) * 0.035);
  transformed.z += sway * (cos(uTime * 1.1 + swayPhase * 1.4 + transformed.y * 0.4) * 0.08
    + sin(uTime * 2.7 + swayPhase * 1.7 + transformed.x * 2.0) * 0.03);`;

/** Writes lines after one that the shader has. */
export function writeAfter(source: string, line: string, more: string): string {
  if (!source.includes(line)) throw new Error(`the shader has no line "${line}"`);
  return source.replace(line, `${line}\n${more}\n`);
}

export class LowPolyMaterial extends MeshLambertMaterial {
  declare userData: { uniforms: LowPolyUniforms };
}

export function lowPolyMaterial(options: LowPolyOptions = {}): LowPolyMaterial {
  const { params, uniforms: more, windStrength = 1, wind = false, key = '', patch } = options;
  const uniforms: LowPolyUniforms = {
    uTime: { value: 0 },
    uWind: { value: windStrength },
    uGlow: { value: 1.15 },
    ...more,
  };
  const material = new LowPolyMaterial({ vertexColors: true, flatShading: true, side: DoubleSide, ...params });
  material.userData = { uniforms };
  material.onBeforeCompile = (shader) => {
    Object.assign(shader.uniforms, uniforms);
    const { declareGlow, passGlow, addGlow } = SHADER_LINES;
    const declared = `attribute float glow;\n${declareGlow}${wind ? `\n${WIND_DECLARED}` : ''}`;
    shader.vertexShader = writeAfter(shader.vertexShader, '#include <common>', declared);
    shader.vertexShader = writeAfter(shader.vertexShader, '#include <begin_vertex>', passGlow + (wind ? SWAY : ''));
    const light = `${declareGlow}\nuniform float uGlow;`;
    shader.fragmentShader = writeAfter(shader.fragmentShader, '#include <common>', light);
    shader.fragmentShader = writeAfter(shader.fragmentShader, '#include <emissivemap_fragment>', addGlow);
    patch?.(shader);
  };
  material.customProgramCacheKey = () => `lowpoly-glow${wind ? '-wind' : ''}${key}`;
  return material;
}

/** For the shadows of meshes that sway: shares the material's uniforms. */
export function windDepthMaterial(material: LowPolyMaterial): MeshDepthMaterial {
  const depth = new MeshDepthMaterial();
  depth.onBeforeCompile = (shader) => {
    Object.assign(shader.uniforms, material.userData.uniforms);
    shader.vertexShader = writeAfter(shader.vertexShader, '#include <common>', WIND_DECLARED);
    shader.vertexShader = writeAfter(shader.vertexShader, '#include <begin_vertex>', SWAY);
  };
  depth.customProgramCacheKey = () => 'lowpoly-depth-wind';
  return depth;
}
