import { hashNoise2 } from '../../../art/drawing/lawn';
import { clamp, dist, segDist } from '../../../core/math';
import { currentLevel } from '../../../game/vale/layout';
import type { CapsuleGround, TitanLayout } from '../../../game/vale/types';
import { shapeDepth } from '../../../game/vale/walk';
import { BIOMES, type BiomeIndex, biomeIndex } from './looks';

/** What the view knows of any point of the ground: how far it is from the road, and whose land it is. */

/** Metres inside the walkable ground; negative outside. */
export function clearanceAt(x: number, z: number): number {
  let depth = Number.NEGATIVE_INFINITY;
  const shapes = currentLevel().shapes;
  for (let i = 0; i < shapes.length; i++) {
    const shape = shapes[i];
    if (!shape) continue;
    const found = shapeDepth(shape, x, z).depth;
    if (found > depth) depth = found;
  }
  return depth;
}

export type RoadSegment = Pick<CapsuleGround, 'x1' | 'z1' | 'x2' | 'z2' | 'r' | 'bi'>;

/** Looked up for every pixel of the ground, so each carries its land's place in the tables. */
type Of<T> = T & { readonly land: BiomeIndex };

interface Land {
  readonly roads: readonly RoadSegment[];
  /** The same without the part that leads through the camp. */
  readonly lines: readonly Of<RoadSegment>[];
  readonly discs: readonly Of<{ readonly x: number; readonly z: number; readonly r: number }>[];
}

const lands = new WeakMap<TitanLayout, Land>();

function landOf(level: TitanLayout): Land {
  const known = lands.get(level);
  if (known) return known;
  const camp = level.shapes.find((shape) => shape.k === 'circ');
  const roads: RoadSegment[] = [];
  const lines: Of<RoadSegment>[] = [];
  level.spine.forEach(([x2, z2], i) => {
    const [x1, z1] = level.spine[i - 1] ?? [x2, z2];
    const stretch = level.shapes.find(
      (shape): shape is CapsuleGround => shape.k === 'cap' && shape.gate < 0 && shape.x2 === x2 && shape.z2 === z2,
    );
    if (i === 0 || !stretch) return;
    const { r, bi } = stretch;
    const from = (start: number): RoadSegment => {
      const share = Math.min(1, start / Math.hypot(x2 - x1, z2 - z1));
      return { x1: x1 + (x2 - x1) * share, z1: z1 + (z2 - z1) * share, x2, z2, r, bi };
    };
    // The next land begins where the arena ends.
    const arena = level.arenas[level.spineArena[i - 1] ?? -1]?.r ?? 0;
    roads.push(from(arena));
    lines.push({ ...from(i === 1 && camp ? camp.r : arena), land: biomeIndex(bi) });
  });
  const discs = [...(camp ? [camp] : []), ...level.arenas].map(({ x, z, r, bi }) => ({
    x,
    z,
    r,
    land: biomeIndex(bi),
  }));
  const land = { roads, lines, discs };
  lands.set(level, land);
  return land;
}

/** The paved way, from point to point. */
export const roadSegments = (): readonly RoadSegment[] => landOf(currentLevel()).roads;

/** Two lands and how much of the second there is: 0 in the first, 1 in the second. */
interface BiomeMix {
  a: BiomeIndex;
  b: BiomeIndex;
  t: number;
}

/** Half the length of road on which one land turns into the next. */
const BLEND = 18;

const away = new Float64Array(BIOMES.length);
const mix: BiomeMix = { a: 0, b: 0, t: 0 };

function meet(land: BiomeIndex, distance: number): void {
  if (distance < (away[land] as number)) away[land] = distance;
}

/** The lands at a point. One shared record: read it before the next call. */
export function biomeMix(x: number, z: number): Readonly<BiomeMix> {
  const { lines, discs } = landOf(currentLevel());
  away.fill(Number.POSITIVE_INFINITY);
  for (const { x1, z1, x2, z2, land } of lines) meet(land, segDist(x, z, x1, z1, x2, z2));
  for (const disc of discs) meet(disc.land, dist(x, z, disc.x, disc.z) - disc.r);
  let first = 0;
  for (let i = 1; i < away.length; i++) if ((away[i] as number) < (away[first] as number)) first = i;
  let second = first === 0 ? 1 : 0;
  for (let i = 0; i < away.length; i++) {
    if (i !== first && (away[i] as number) < (away[second] as number)) second = i;
  }
  const share = clamp(0.5 - ((away[second] as number) - (away[first] as number)) / (2 * BLEND), 0, 0.5);
  // In the order of the lands, so that nothing swaps where both are equally near.
  const ahead = first > second && share > 0;
  mix.a = (ahead ? second : first) as BiomeIndex;
  mix.b = (ahead ? first : second) as BiomeIndex;
  mix.t = ahead ? 1 - share : share;
  return mix;
}

/** The land that a thing at this point belongs to: near a border either may be drawn. */
export function pickBiome(x: number, z: number, draw: number): BiomeIndex {
  const { a, b, t } = biomeMix(x, z);
  return draw < clamp((t - 0.5) * 4 + 0.5, 0, 1) ? b : a;
}

/** Smooth light and dark over the ground, 0 up to 1. */
export const groundNoise = hashNoise2(27);
