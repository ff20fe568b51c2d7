import type { BufferGeometry } from 'three';
import { nameSeed } from '../../../core/rand';
import { atOnce } from '../../../settings/slices';
import { mergeInSteps, withWind } from '../shapes/merge';
import { makeRng } from '../shapes/noise';
import { CAVE } from './cave';
import { FALLS } from './falls';
import { GLACIER } from './glacier';
import { HUNT } from './hunt';
import { NATURE } from './nature';
import { PROPS } from './props';
import { SUMMIT } from './summit';
import type { ObjectTable, ObjectType } from './type';
import { VOLCANO } from './volcano';

/** Every kind of scenery that a dungeon map can place, and its shapes, built once for all worlds. */

export const CATALOGUES: Readonly<Record<string, ObjectTable>> = {
  nature: NATURE,
  props: PROPS,
  hunt: HUNT,
  volcano: VOLCANO,
  falls: FALLS,
  glacier: GLACIER,
  cave: CAVE,
  summit: SUMMIT,
};

export const OBJECTS = new Map<string, ObjectType>();

/** Adds a type, or puts it in the place of an older one of that name. */
export function registerObject(id: string, type: Partial<ObjectType> & Pick<ObjectType, 'build'>): void {
  OBJECTS.set(id, { variants: 1, radius: 0, blob: 0, scale: [1, 1], ...type });
}
for (const table of Object.values(CATALOGUES)) for (const [id, type] of Object.entries(table)) registerObject(id, type);

const shapes = new Map<string, BufferGeometry>();

/** The type of an id that a map names. */
export function objectType(id: string): ObjectType {
  const type = OBJECTS.get(id);
  if (!type) throw new Error(`Bilinmeyen harita objesi: ${id}`);
  return type;
}

/** Variants wrap around. */
function variantOf(id: string, variant: number): number {
  const { variants } = objectType(id);
  return ((variant % variants) + variants) % variants;
}

/** A shape of its own for whoever asks, who also gives it back. */
export function* buildObject(id: string, variant = 0): Generator<void, BufferGeometry> {
  const v = variantOf(id, variant);
  const parts = objectType(id).build(makeRng(nameSeed(id) + v * 7919), v);
  yield;
  return yield* mergeInSteps(parts);
}

/** Shared by all who place it in a dungeon. */
export function* growObject(id: string, variant = 0): Generator<void, BufferGeometry> {
  const key = `${id}/${variantOf(id, variant)}`;
  const known = shapes.get(key);
  if (known) return known;
  const geometry = withWind(yield* buildObject(id, variant));
  geometry.name = key;
  shapes.set(key, geometry);
  return geometry;
}

export const objectGeometry = (id: string, variant = 0): BufferGeometry => atOnce(growObject(id, variant));

/** Once no world stands any more. */
export function disposeWorldAssets(): void {
  for (const geometry of shapes.values()) geometry.dispose();
  shapes.clear();
}
