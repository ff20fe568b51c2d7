/*
 * Strews plants and rocks over a ring around the city and sets mountains behind it. Both builders
 * throw random places, drop those that the isle forbids, and gather the rest in one list per
 * shape, which the stage gets as one batch. Each has its own random source, so new draws in one
 * leave the other as it was.
 */
import type { BufferGeometry } from 'three';
import { colorHex, mixRgb } from '../../art/drawing/paint';
import { crystalCluster } from '../../art/models/buildings/cityprops';
import {
  deadTreeGeometry,
  peakGeometry,
  pineGeometry,
  rockClusterGeometry,
  roundTreeGeometry,
  tuftGeometry,
} from '../../art/models/scenery';
import { RIM_HALF } from '../../core/map/zonegeo';
import { smoothstep } from '../../core/math';
import { seededRandom } from '../../core/rand';
import type { Point } from '../../core/types/hero';
import { inPit } from '../../game/land/isleterrain';
import { BIOME_FLORA, type FloraKind } from './biomes';
import { nearEdgeZone } from './bounds';
import { isleRock } from './cliff';
import type { RealmIsle } from './isle';
import type { IsleItem, IsleStage } from './stage';

/** What grows on the isle around the city's land, and the mountains behind it. */

const [INNER, OUTER] = [310, 520];
const TRIES = 8000;

/** Pale, so that each instance shows its own colour. */
const SHAPES: Readonly<Record<FloraKind, () => BufferGeometry>> = {
  pine: () => pineGeometry(0xd8d8d8),
  round: () => roundTreeGeometry(0xd8d8d8),
  rock: () => rockClusterGeometry(0xd0d0d0),
  crystal: () => crystalCluster(0xd0d0d0),
  dead: () => deadTreeGeometry(),
  tuft: () => tuftGeometry(0xd0d0d0),
};

/** Woods and clearings: how densely a place is grown. */
function density(x: number, z: number, seed: number): number {
  const waves = 0.28 * Math.sin(0.023 * x + 2.2 * Math.sin(0.017 * z) + seed);
  return 0.5 + waves + 0.22 * Math.sin(0.029 * z - 0.012 * x + 1.7);
}

function wild(isle: RealmIsle, x: number, z: number): boolean {
  return Math.max(Math.abs(x), Math.abs(z)) >= RIM_HALF && isle.clear(x, z, 7) && !inPit(x, z);
}

export function buildFlora(isle: RealmIsle, stage: IsleStage): void {
  const random = seededRandom(isle.seed + 13);
  const { keep, mix } = BIOME_FLORA[isle.biome];
  const total = mix.reduce((sum, [, weight]) => sum + weight, 0);
  const lists = mix.map((): IsleItem[] => []);
  for (let i = 0; i < TRIES; i++) {
    const angle = 2 * Math.PI * random();
    // The root spreads the places evenly over the area; without it they would crowd towards the
    // inner edge. A draw of 0.5 gives 428 m, not 415.
    const radius = Math.sqrt(INNER ** 2 + random() * (OUTER ** 2 - INNER ** 2));
    // All draws are made before a place can be dropped, so dropping one does not shift those after
    // it.
    const [kept, pick, hue, size, r] = [random(), random() * total, random(), random(), 6 * random()];
    const [x, z] = [radius * Math.cos(angle), radius * Math.sin(angle)];
    // A density of 0.47 gives a factor of 0.675; with a keep of 0.72 about 49 % of such places
    // pass. Below 0.22 the ground stays bare.
    if (kept > keep * Math.min(1.25, 1.35 * smoothstep(0.22, 0.72, density(x, z, isle.seed)))) continue;
    if (!wild(isle, x, z)) continue;
    // Takes the weights off the draw until nothing is left: in the mix of none, 60 less 45 leaves
    // 15, and less 35 falls below zero, so it is round. Should rounding leave a rest, the first
    // kind steps in.
    let left = pick;
    const kind = Math.max(
      0,
      mix.findIndex(([, weight]) => (left -= weight) <= 0),
    );
    const [, , colors = [], least = 1, most = 1] = mix[kind] ?? [];
    const c = colors[Math.floor(hue * colors.length)] ?? 0xffffff;
    lists[kind]?.push({ x, z, r, s: least + size * (most - least), c });
  }
  mix.forEach(([kind], i) => {
    stage.inst(SHAPES[kind](), lists[i] ?? [], false);
  });
}

/** A city on the summit has low peaks all around; others see the mountains on one side. */
const SUMMIT = 10;

function freeForPeak(isle: RealmIsle, x: number, z: number, size: number): boolean {
  if (isle.edge(x, z) < 1.4 * size + 4 || nearEdgeZone(x, z, 1.2 * size) || inPit(x, z)) return false;
  // The foot must be free and not only the middle, so four points around it are tested too, 8 m
  // out for a size of 10.
  const foot = 0.8 * size;
  const around: readonly Point[] = [[0, 0], [foot, 0], [-foot, 0], [0, foot], [0, -foot]]; // biome-ignore format: a cross
  return around.every(([dx, dz]) => isle.bits(x + dx, z + dz) === 0);
}

export function buildPeaks(isle: RealmIsle, stage: IsleStage, { a, d }: { a: number; d: number }): void {
  const random = seededRandom(isle.seed + 89);
  const ring = d < SUMMIT;
  const wanted = ring ? 30 : 38;
  const lists: readonly IsleItem[][] = [[], [], []];
  // A dropped place does not count, but 600 tries are the end, so a crowded isle gets fewer peaks.
  for (let tries = 0, count = 0; tries < 600 && count < wanted; tries++) {
    const angle = ring ? 2 * Math.PI * random() : a + (random() - 0.5) * (0.7 + 0.8 * random());
    const away = 262 + random() * (ring ? 170 : 220);
    // Away from a summit the farther peaks are bigger: 9 to 15 at 262 m, 21 to 27 at 482 m.
    const size = ring ? 5 + 7 * random() : 9 + ((away - 262) / 220) * 12 + 6 * random();
    const [x, z] = [away * Math.cos(angle), away * Math.sin(angle)];
    if (!freeForPeak(isle, x, z, size)) continue;
    count++;
    lists[Math.floor(3 * random())]?.push({ x, z, r: 6 * random(), s: size });
  }
  const { mid } = isleRock(isle.biome);
  const rock = colorHex(isle.biome === 'frost' ? mixRgb(mid, [230, 236, 244], 0.3) : mid);
  const cap = ring ? colorHex(mixRgb(mid, [255, 255, 255], 0.35)) : 0xf2f6fa;
  lists.forEach((list, i) => {
    stage.inst(peakGeometry(i / 2, rock, cap), list, true);
  });
}
