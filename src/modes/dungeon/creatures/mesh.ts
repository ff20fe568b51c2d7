import { type BufferGeometry, Color, type IUniform, Vector2 } from 'three';
import {
  type LowPolyMaterial,
  type LowPolyUniforms,
  lowPolyMaterial,
  SHADER_LINES,
  writeAfter,
} from '../../../art/models/shapes/material';
import { mergeInSteps, withWind } from '../../../art/models/shapes/merge';
import { atOnce } from '../../../settings/slices';
import { bindParts } from './bind';
import { creatureDef } from './catalog';
import type { CreatureDef } from './def';

/** One geometry for each kind of creature, and a material that can dissolve. */

const shapes = new Map<string, BufferGeometry>();

/** Shared by all of its kind. */
export function* growCreature(id: string): Generator<void, BufferGeometry> {
  const { build, bones } = creatureDef(id);
  const known = shapes.get(id);
  if (known) return known;
  const parts = bindParts(build(), bones);
  yield;
  const geometry = withWind(yield* mergeInSteps(parts));
  geometry.name = `yaratik/${id}`;
  // Stretched limbs and wings stay inside.
  if (geometry.boundingSphere) geometry.boundingSphere.radius *= 1.6;
  shapes.set(id, geometry);
  return geometry;
}

export const creatureGeometry = (id: string): BufferGeometry => atOnce(growCreature(id));

/** Once no creature stands any more. */
export function disposeCreatures(): void {
  for (const geometry of shapes.values()) geometry.dispose();
  shapes.clear();
}

export interface CreatureUniforms extends LowPolyUniforms {
  /** How much of it is gone, and how fine the pattern is. */
  readonly uDissolve: IUniform<Vector2>;
  readonly uEdge: IUniform<Color>;
}

const NOISE = `varying vec3 vBind;
uniform vec2 uDissolve;
uniform vec3 uEdge;
float cHash(vec3 p) {
  p = fract(p * 0.3183099 + 0.1) * 17.0;
  return fract(p.x * p.y * p.z * (p.x + p.y + p.z));
}
float cNoise(vec3 x) {
  vec3 i = floor(x);
  vec3 f = fract(x);
  f = f * f * (3.0 - 2.0 * f);
  return mix(
    mix(mix(cHash(i), cHash(i + vec3(1, 0, 0)), f.x), mix(cHash(i + vec3(0, 1, 0)), cHash(i + vec3(1, 1, 0)), f.x), f.y),
    mix(mix(cHash(i + vec3(0, 0, 1)), cHash(i + vec3(1, 0, 1)), f.x), mix(cHash(i + vec3(0, 1, 1)), cHash(i + vec3(1)), f.x), f.y),
    f.z);
}`;

const DISSOLVE = `float rim = 1.0;
if (uDissolve.x > 0.0) {
  vec3 grain = vBind * uDissolve.y;
  rim = 0.7 * cNoise(grain) + 0.3 * cNoise(grain * 2.9) - 1.2 * uDissolve.x + 0.1;
  if (rim < 0.0) discard;
}`;

/** One for each creature; all share a program. */
export function creatureMaterial(def: CreatureDef): { material: LowPolyMaterial; uniforms: CreatureUniforms } {
  const own = {
    uDissolve: { value: new Vector2(0, def.dissolveScale ?? 3.2) },
    uEdge: { value: new Color(def.edge ?? 0xffe0a0) },
  };
  const material = lowPolyMaterial({
    wind: true,
    key: '-yaratik',
    params: { emissive: 0xfff2e2, emissiveIntensity: 0 },
    uniforms: own,
    patch: (shader) => {
      const { declareGlow, passGlow, addGlow } = SHADER_LINES;
      // The pattern is fixed to the body at rest, so it doesn't slide when bones move.
      let vertex = writeAfter(shader.vertexShader, declareGlow, 'varying vec3 vBind;');
      vertex = writeAfter(vertex, passGlow, 'vBind = position;');
      let fragment = writeAfter(shader.fragmentShader, declareGlow, NOISE);
      fragment = writeAfter(fragment, '#include <color_fragment>', DISSOLVE);
      fragment = writeAfter(
        fragment,
        addGlow,
        'totalEmissiveRadiance += uEdge * (1.0 - smoothstep(0.0, 0.1, rim)) * 2.2;',
      );
      shader.vertexShader = vertex;
      shader.fragmentShader = fragment;
    },
  });
  return { material, uniforms: { ...material.userData.uniforms, ...own } };
}
