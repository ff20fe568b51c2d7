import { type IUniform, MeshLambertMaterial, type MeshLambertMaterialParameters } from 'three';

/** The faint grid on every cube of the island: each has its own shade, and thin lines run between them. */

const VERTEX_HEAD = /* glsl */ `
varying vec3 vCubeAt;
varying vec3 vCubeNormal;
void main() {`;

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
  // In sunlight the ground is warm, and grass and leaves are fresh; in the light of the moon they are blue.
  float leafy = smoothstep(0.02, 0.08, diffuseColor.g - max(diffuseColor.r, diffuseColor.b));
  diffuseColor.rgb *= mix(vec3(1.0), mix(vec3(1.16, 1.1, 1.0), vec3(1.0, 1.38, 0.6), leafy), cubeSunlight);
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
    program.vertexShader = program.vertexShader
      .replace('void main() {', VERTEX_HEAD)
      .replace('#include <project_vertex>', VERTEX);
    program.fragmentShader = program.fragmentShader
      .replace('void main() {', FRAGMENT_HEAD)
      .replace('#include <color_fragment>', FRAGMENT);
  };
  material.customProgramCacheKey = () => 'kupvox';
  return material;
}
