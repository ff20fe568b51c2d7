import { killGoldRef } from '../../core/formulas/formulas';
import { polarPoint } from '../../core/map/layout';
import { clamp, dist2, fastCos, fastSin, TAU } from '../../core/math';
import { rand, randInt, randRange } from '../../core/rand';
import { buildingLevel, isRealm } from '../../core/state/city';
import {
  DEPTHS_CENTER,
  DEPTHS_MOUTHS,
  depthsMouthCount,
  depthsPos,
  VEIN_KIND_CHANCE,
  VEIN_KIND_MUL,
} from '../../core/tables/depths';
import { DEPTHS } from '../../core/tables/zones';
import type { City, MineRecord } from '../../core/types/city';
import type { Hero, HeroMine, Point } from '../../core/types/hero';
import { hasMech } from '../heroes/mechstate';
import { heroById } from '../step/stepcache';

/** The veins of the Depths: where they lie, how deep, and which of them a digger goes for. */

export type Vein = MineRecord['veins'][number];

/** Veins and ambushers keep this near to the field's centre, on each axis. */
const FIELD_REACH = 296;
const VEIN_WORK = 30;
/** The kind that only good gear breaks. */
export const DEEP_VEIN = 3;
const DEEP_VEIN_CHANCE = 0.1;
const DEEP_VEIN_WORK = 4;
const DEEP_VEIN_DEPTH = 0.4;
const LEAST_DEPTH = 0.03;
const PLACE_TRIES = 6;
/** Half of the common veins lie in reach of a ladder. */
const NEAR_MOUTH_CHANCE = 0.5;
const NEAR_MOUTH = [12, 108] as const;

// Records

export const mineOf = (city: City): MineRecord =>
  (city.mine ??= { veins: [], id: 1, q: [], kits: 0, rigs: 0, ant: 0, gold: 0, n: 0, amb: 0, orik: 0, eter: 0 });
export const heroMine = (hero: Hero): HeroMine => (hero.mine ??= {});

/** What a kill brings a hero of that level: the measure of all that is paid in the Depths. */
export const killWorth = (level: number): number => killGoldRef('blob', level);

/** Rigs are bolted to robots that walk, in the New Realm. */
export const rigAtWork = (city: City, hero: Hero): number =>
  hero.mine?.rig && isRealm(city) && hasMech(city, hero) ? hero.mine.rig : 0;

// The field

const LANDINGS: readonly Point[] = DEPTHS_MOUTHS.map(([r, a]) => depthsPos(...polarPoint(r, a)));
/** Metres from the last rock that a ladder's light reaches to the deepest there is. */
const DEEPEST = 240;

/** How deep a spot lies: 0 around the ladders, 1 in the farthest galleries. */
export function veinDepth(x: number, z: number): number {
  let least = Number.POSITIVE_INFINITY;
  for (const [lx, lz] of LANDINGS) least = Math.min(least, dist2(x, z, lx, lz));
  return clamp((Math.sqrt(least) - NEAR_MOUTH[0]) / DEEPEST, 0, 1);
}

export function holdInField(x: number, z: number): Point {
  const [cx, cz] = DEPTHS_CENTER;
  return [clamp(x, cx - FIELD_REACH, cx + FIELD_REACH), clamp(z, cz - FIELD_REACH, cz + FIELD_REACH)];
}

function veinKind(draw: number): number {
  const [, silver, gold] = VEIN_KIND_CHANCE;
  const common = 1 - DEEP_VEIN_CHANCE;
  if (draw < DEEP_VEIN_CHANCE) return DEEP_VEIN;
  if (draw < DEEP_VEIN_CHANCE + common * gold) return 2;
  return draw < DEEP_VEIN_CHANCE + common * (gold + silver) ? 1 : 0;
}

export function spawnVein(city: City, mine: MineRecord): void {
  const k = veinKind(rand(city));
  const mouths = depthsMouthCount(buildingLevel(city, 'mining'));
  if (k !== DEEP_VEIN && mouths > 0 && rand(city) < NEAR_MOUTH_CHANCE) {
    const [mx, mz] = LANDINGS[randInt(city, 0, mouths - 1)] ?? DEPTHS_CENTER;
    const angle = rand(city) * TAU;
    const r = randRange(city, ...NEAR_MOUTH);
    const [x, z] = holdInField(mx + r * fastCos(angle), mz + r * fastSin(angle));
    mine.veins.push({ id: mine.id++, x, z, k, w: VEIN_WORK });
    return;
  }
  const least = k === DEEP_VEIN ? DEEP_VEIN_DEPTH : LEAST_DEPTH;
  let x = 0;
  let z = 0;
  for (let n = 0; n < PLACE_TRIES; n++) {
    x = DEPTHS_CENTER[0] + randRange(city, -FIELD_REACH, FIELD_REACH);
    z = DEPTHS_CENTER[1] + randRange(city, -FIELD_REACH, FIELD_REACH);
    const depth = veinDepth(x, z);
    if (depth > LEAST_DEPTH && depth >= least) break;
  }
  mine.veins.push({ id: mine.id++, x, z, k, w: k === DEEP_VEIN ? VEIN_WORK * DEEP_VEIN_WORK : VEIN_WORK });
}

// Choosing one

const DEEP_KIT = 2;
const DEEP_VEIN_KIT = 4;
const COMPASS_KIT = 5;
const SHALLOW = 0.4;
/** Metres that a hero goes farther for a deep vein, or for a shallow one. */
const DEPTH_TASTE = 40;

/** A hero is at work on it, or on his way there. */
export function isWorked(vein: Vein): boolean {
  const hero = vein.by === undefined ? undefined : heroById.get(vein.by);
  return hero?.state === 'hunting' && hero.zone === DEPTHS && hero.mine?.v === vein.id;
}

export function pickVein(city: City, hero: Hero): Vein | undefined {
  const { kit = 0 } = heroMine(hero);
  const deepVeins = kit >= DEEP_VEIN_KIT || rigAtWork(city, hero) > 0;
  const bold = hero.trait === 'brave' || hero.trait === 'greedy';
  const bias = bold ? -DEPTH_TASTE : hero.trait === 'cautious' ? DEPTH_TASTE : 0;
  let best: Vein | undefined;
  let least = Number.POSITIVE_INFINITY;
  for (const vein of mineOf(city).veins) {
    if (vein.w <= 0 || (vein.k === DEEP_VEIN && !deepVeins)) continue;
    if (vein.by !== hero.id && isWorked(vein)) continue;
    const depth = veinDepth(vein.x, vein.z);
    if (kit < DEEP_KIT && depth > SHALLOW) continue;
    const away = Math.sqrt(dist2(hero.x, hero.z, vein.x, vein.z));
    const score = kit >= COMPASS_KIT ? (away + 20) / (VEIN_KIND_MUL[vein.k] ?? 1) : away + bias * depth;
    if (score >= least) continue;
    least = score;
    best = vein;
  }
  return best;
}
