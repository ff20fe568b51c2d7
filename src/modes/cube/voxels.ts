/*
 * Patches three's Lambert shader so that faces get a grid worked out from world position. The
 * vertex part hands world position and normal to the fragment part, which shades cells half a unit
 * wide, draws lines between them and tints the colour by three light uniforms. Callers keep those
 * uniform objects, so a new value takes effect without another compile.
 */
import { type IUniform, MeshLambertMaterial, type MeshLambertMaterialParameters } from 'three';

/** The faint grid on every cube of the island: each has its own shade, and thin lines run between them. */

const VERTEX_HEAD = /* glsl */ `
varying vec3 vCubeAt;
varying vec3 vCubeNormal;
void main() {`;

/**
 * The include leaves transformed in the mesh's own space, so instanceMatrix is applied here once
 * more; without it the instances would share one piece of the grid.
 */
const VERTEX = /* glsl */ `
#include <project_vertex>
vec4 cubeAt = vec4(transformed, 1.0);
vec3 cubeNormal = objectNormal;
#ifdef USE_INSTANCING
  cubeAt = instanceMatrix * cubeAt;
  cubeNormal = mat3(instanceMatrix) * cubeNormal;
#endif
vCubeAt = (modelMatrix * cubeAt).xyz;
vCubeNormal = normalize(mat3(modelMatrix) * cubeNormal);`;

const FRAGMENT_HEAD = /* glsl */ `
uniform float cubeTorchlight;
uniform float cubeMoonlight;
uniform float cubeSunlight;
varying vec3 vCubeAt;
varying vec3 vCubeNormal;
void main() {`;

/**
 * The quarter step against the normal keeps cells off their boundary: on a top face at height 1,
 * p.y is 2 and floor(1.75) gives 1, where floor(2) could flip with rounding. Lines fade as a pixel
 * covers more of a cell, from fw 0.27 to nothing near 0.73.
 */
const FRAGMENT = /* glsl */ `
#include <color_fragment>
{
  vec3 p = vCubeAt * 2.0;
  vec3 n = normalize(vCubeNormal);
  vec3 cell = floor(p - 0.25 * n);
  float hash = fract(sin(dot(cell, vec3(12.9898, 78.233, 37.719))) * 43758.5453);
  // Lines of the face's own axis are pushed out of reach.
  vec3 gap = abs(fract(p + 0.5) - 0.5) + 2.0 * abs(n);
  float edge = min(gap.x, min(gap.y, gap.z));
  float fw = length(fwidth(p));
  float line = (1.0 - smoothstep(0.02, 0.02 + 1.2 * fw, edge)) * clamp(1.6 - 2.2 * fw, 0.0, 1.0);
  diffuseColor.rgb *= (0.955 + 0.09 * hash) * (1.0 - 0.2 * line);
  // In sunlight the ground is warm, and all that is green has one of three tones; in the light of the moon it is blue.
  float leafy = smoothstep(0.02, 0.08, diffuseColor.g - max(diffuseColor.r, diffuseColor.b));
  diffuseColor.rgb *= mix(vec3(1.0), vec3(1.12, 1.08, 1.0), cubeSunlight);
  float tone = dot(diffuseColor.rgb, vec3(0.3, 0.59, 0.11));
  vec3 green = mix(vec3(0.07, 0.22, 0.06), vec3(0.2, 0.48, 0.075), smoothstep(0.16, 0.2, tone));
  green = mix(green, vec3(0.38, 0.67, 0.12), smoothstep(0.31, 0.35, tone));
  // Bare earth is dry grass by day: all that is brown belongs to the towers.
  float dry = (diffuseColor.r - diffuseColor.b) / max(diffuseColor.r, 0.01);
  dry = smoothstep(0.64, 0.7, dry) * (1.0 - smoothstep(0.82, 0.88, dry)) * (1.0 - leafy);
  diffuseColor.rgb = mix(diffuseColor.rgb, mix(green, vec3(0.46, 0.52, 0.17), 0.7 * dry), max(leafy, 0.75 * dry) * cubeSunlight);
  diffuseColor.b += cubeMoonlight * max(0.0, diffuseColor.g - diffuseColor.b);
  // Lanterns light a wall up to its top, and torches its foot; a shadow painted on the ground stays dark.
  float torches = exp(-0.32 * max(0.0, vCubeAt.y - 1.2));
  float lit = (1.2 + 0.7 * torches) * smoothstep(0.05, 0.3, abs(vCubeAt.y));
  totalEmissiveRadiance += diffuseColor.rgb * vec3(1.0, 0.62, 0.3) * cubeTorchlight * lit;
}`;

interface Program {
  vertexShader: string;
  fragmentShader: string;
  uniforms: Record<string, IUniform>;
}

export function voxelMaterial(
  look: MeshLambertMaterialParameters,
  torchlight: IUniform<number> = { value: 0 },
  moonlight: IUniform<number> = { value: 0 },
  sunlight: IUniform<number> = { value: 0 },
): MeshLambertMaterial {
  const material = new MeshLambertMaterial(look);
  material.onBeforeCompile = (program: Program) => {
    program.uniforms.cubeTorchlight = torchlight;
    program.uniforms.cubeMoonlight = moonlight;
    program.uniforms.cubeSunlight = sunlight;
    // A replace that finds no match changes nothing and raises no error, so these marks must match
    // three's own text.
    program.vertexShader = program.vertexShader
      .replace('void main() {', VERTEX_HEAD)
      .replace('#include <project_vertex>', VERTEX);
    program.fragmentShader = program.fragmentShader
      .replace('void main() {', FRAGMENT_HEAD)
      .replace('#include <color_fragment>', FRAGMENT);
  };
  // One fixed key lets these materials share programs. That holds while the patched text doesn't
  // depend on the arguments; if it ever does, the key must differ too.
  material.customProgramCacheKey = () => 'kupvox';
  return material;
}
