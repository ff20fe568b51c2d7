import { seededRandom } from '../../../core/rand';
import { currentLevel } from '../../../game/vale/layout';
import type { TitanLayout } from '../../../game/vale/types';
import { atOnce } from '../../../settings/slices';
import { LevelBatches } from './batches';
import { clearanceAt, pickBiome } from './fields';
import type { BiomeIndex } from './looks';
import type { PropRecord, Random } from './props/parts';
import { biomePropSets, type PropSet, type PropSets } from './propsets';

/** Room for props: none on the road, none inside another, none so tall that it hides the road from the camera. */

/** Metres of ground between the road and a prop. */
const OFF_ROAD = 1;

/** What the building of a level works with; it is gone when the level stands. */
export interface Site {
  readonly level: TitanLayout;
  readonly batches: LevelBatches;
  readonly sets: PropSets;
  /** Where things go, and what the props themselves look like. */
  readonly random: Random;
  readonly shape: Random;
  /** Share of the scattered things that is kept. */
  readonly density: number;
  readonly taken: { readonly x: number; readonly z: number; readonly r: number }[];
}

export function newSite(low: boolean, sets = atOnce(biomePropSets())): Site {
  const level = currentLevel();
  return {
    level,
    batches: new LevelBatches(level.bounds),
    sets,
    random: seededRandom(1777),
    shape: seededRandom(5150),
    density: low ? 0.45 : 1,
    taken: [],
  };
}

export function pickFrom<T>(list: readonly T[], random: Random): T {
  // Every list of props holds something.
  return list[Math.floor(random() * list.length)] as T;
}

export const occupy = ({ taken }: Site, x: number, z: number, r: number): void => void taken.push({ x, z, r });

export function isFree({ taken }: Site, x: number, z: number, r: number): boolean {
  return taken.every((one) => {
    const room = one.r + r;
    return (one.x - x) * (one.x - x) + (one.z - z) * (one.z - z) >= room * room;
  });
}

export function withinLevel({ level: { bounds } }: Site, x: number, z: number, margin: number): boolean {
  return x >= bounds.x0 - margin && x <= bounds.x1 + margin && z >= bounds.z0 - margin && z <= bounds.z1 + margin;
}

/** How far behind a point, away from the camera, the road begins; 99 for never. */
export function viewClearance(x: number, z: number): number {
  for (let n = 1.5; n <= 42; n += 1.5) if (clearanceAt(x, z - n) > -0.5) return n;
  return 99;
}

/** How tall a thing may be there without hiding the road. */
export const allowedHeight = (x: number, z: number): number => 1.05 * viewClearance(x, z);

/** Lists of a set that are scattered over the land. */
export type SetRole = keyof PropSet;

export const pickProp = ({ sets, random }: Site, biome: BiomeIndex, role: SetRole): PropRecord =>
  pickFrom(sets[biome][role], random);

export const landAt = ({ random }: Site, x: number, z: number): BiomeIndex => pickBiome(x, z, random());

/** How far from the edge of the road the middle of a prop stands, so that `place` finds room for it. */
export const besideRoad = (r: number): number => r + OFF_ROAD + 0.1;

/** Sets a prop down if there is room; too tall a one is pressed flatter or gives way to something small. */
export function place(
  site: Site,
  prop: PropRecord,
  x: number,
  z: number,
  scale: number,
  biome: BiomeIndex,
  yaw = 6 * site.random(),
): void {
  const r = prop.r * scale;
  if (!withinLevel(site, x, z, 30) || clearanceAt(x, z) > -(r + OFF_ROAD) || !isFree(site, x, z, 0.8 * r)) return;
  const height = prop.h * scale;
  const allowed = allowedHeight(x, z);
  if (height <= allowed) {
    site.batches.add(prop, x, z, scale, 1, yaw);
    return;
  }
  if (allowed < 1.2) return;
  if (allowed >= 0.45 * height) {
    site.batches.add(prop, x, z, scale, allowed / height, yaw);
    return;
  }
  const small = site.sets[biome].small[0];
  if (small) site.batches.add(small, x, z, Math.min(1.2, allowed / small.h), 1, 6 * site.random());
}
