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

/** Where a building's chimneys end. The models mark the place with a few grey balls of still smoke. */

const BUILDERS: Readonly<Record<string, (level: number) => BufferGeometry[]>> = {
  house: houseGeometry,
  tavern: tavernGeometry,
  inn: innGeometry,
  armorer: armorerGeometry,
  blacksmith: blacksmithGeometry,
  warhall: warhallGeometry,
};

export const hasChimney = (kind: string | null): boolean => kind !== null && Object.hasOwn(BUILDERS, kind);

const SMALLEST = 0.12;
const LARGEST = 0.62;
/** Balls nearer than this belong to one chimney. */
const APART = 0.9;

const size = new Vector3();
const middle = new Vector3();

function isSmokeGrey(part: BufferGeometry): boolean {
  const color = part.getAttribute('color');
  if (!color) return false;
  const [r, g, b] = [color.getX(0), color.getY(0), color.getZ(0)];
  return Math.max(r, g, b) - Math.min(r, g, b) <= 0.1 && b - r <= 0.03 && (r + g + b) / 3 >= 0.2;
}

function isBoxLike(part: BufferGeometry): boolean {
  const { boundingBox: box } = part;
  const places = part.getAttribute('position');
  if (!box) return true;
  const atEdge = (v: number, lo: number, hi: number): boolean => v - lo < 1e-3 || hi - v < 1e-3;
  let corners = 0;
  for (let i = 0; i < places.count; i++) {
    const { min, max } = box;
    if (
      atEdge(places.getX(i), min.x, max.x) &&
      atEdge(places.getY(i), min.y, max.y) &&
      atEdge(places.getZ(i), min.z, max.z)
    )
      corners++;
  }
  return corners > 0.3 * places.count;
}

function puffCentre(part: BufferGeometry, lowest: number): Point3 | null {
  if (part.getAttribute('position').count < 12 || !isSmokeGrey(part) || !part.boundingBox) return null;
  part.boundingBox.getCenter(middle);
  part.boundingBox.getSize(size);
  const largest = Math.max(size.x, size.y, size.z);
  const smallest = Math.min(size.x, size.y, size.z);
  if (middle.y < lowest || largest < SMALLEST || largest > LARGEST || smallest < largest / 2) return null;
  return isBoxLike(part) ? null : [middle.x, middle.y, middle.z];
}

const known = new Map<string, readonly Point3[]>();

/** In the model's own frame; a building is searched once for each of its levels. */
export function findChimneys(kind: string, level: number): readonly Point3[] {
  const grown = clamp(level, 1, BUILDINGS[kind]?.maxLevel ?? 1);
  const key = `${kind}:${grown}`;
  const before = known.get(key);
  if (before) return before;
  const parts = BUILDERS[kind]?.(grown) ?? [];
  let top = 0;
  for (const part of parts) {
    part.computeBoundingBox();
    top = Math.max(top, part.boundingBox?.max.y ?? 0);
  }
  const lowest = Math.max(2.5, 0.45 * top);
  const puffs = parts.map((part) => puffCentre(part, lowest)).filter((spot) => spot !== null);
  for (const part of parts) part.dispose();
  const found: Point3[] = [];
  for (const [x, y, z] of puffs.sort((a, b) => a[1] - b[1])) {
    if (found.every((one) => Math.hypot(one[0] - x, one[2] - z) >= APART || y < one[1] - 0.1)) found.push([x, y, z]);
  }
  known.set(key, found);
  return found;
}
