/*
 * Finds chimneys by building a model's parts and taking the centre of each one marked with
 * "smokes". The geometry is made only for this search and thrown away; the points are kept by kind
 * and level.
 */
import { type BufferGeometry, Vector3 } from 'three';
import { armorerGeometry } from '../../art/models/buildings/armorer';
import { blacksmithGeometry } from '../../art/models/buildings/blacksmith';
import { houseGeometry } from '../../art/models/buildings/house';
import { innGeometry } from '../../art/models/buildings/inn';
import { tavernGeometry } from '../../art/models/buildings/tavern';
import { warhallGeometry } from '../../art/models/buildings/warhall';
import type { Point3 } from '../../art/models/kit';
import { clamp } from '../../core/math';
import { BUILDINGS } from '../../core/tables/buildings';

/** Where a building's chimneys smoke: its model says so. */

const BUILDERS: Readonly<Record<string, (level: number) => BufferGeometry[]>> = {
  house: houseGeometry,
  tavern: tavernGeometry,
  inn: innGeometry,
  armorer: armorerGeometry,
  blacksmith: blacksmithGeometry,
  warhall: warhallGeometry,
};

export const hasChimney = (kind: string | null): boolean => kind !== null && Object.hasOwn(BUILDERS, kind);

const known = new Map<string, readonly Point3[]>();

/** Its lowest puff marks each chimney, in the model's own frame; a building is searched once for each of its levels. */
export function findChimneys(kind: string, level: number): readonly Point3[] {
  // Levels outside the range share the nearest valid one's entry: level 0 is searched as level 1.
  const grown = clamp(level, 1, BUILDINGS[kind]?.maxLevel ?? 1);
  const key = `${kind}:${grown}`;
  const before = known.get(key);
  // An empty list counts as an answer too, so a building without chimneys isn't searched again.
  if (before) return before;
  const parts = BUILDERS[kind]?.(grown) ?? [];
  const middle = new Vector3();
  const found = parts.flatMap((part): Point3[] => {
    if (!part.userData['smokes']) return [];
    part.computeBoundingBox();
    part.boundingBox?.getCenter(middle);
    // Copies the numbers out, as the next part overwrites the same vector.
    return [[middle.x, middle.y, middle.z]];
  });
  for (const part of parts) part.dispose();
  known.set(key, found);
  return found;
}
