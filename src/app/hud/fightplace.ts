import { CITY_RADII, polarPoint } from '../../core/map/layout';
import { clamp } from '../../core/math';
import { WALLS } from '../../core/tables/zones';
import type { City } from '../../core/types/city';
import type { Monster } from '../../core/types/monster';
import { raidGround, raidSide } from '../../game/defence/raidside';
import type { Look } from './fightcam';
import { isDefending } from './raidtale';

/** Where the city is attacked. */

const { wallR } = CITY_RADII;
/** Raiders this near to each other fight the same fight. */
const CROWD = 16;
/** How far the camera stands from a fight, from one with a boss, from raiders on their way, and how far it draws back at most. */
const FIGHT_DIST = 28;
const BOSS_DIST = 40;
const LOOK_DIST = 40;
const FARTHEST_LOOK = 60;
/** A hero this near to the raiders fights them. */
const MELEE = 9;
/** Raiders and defenders meet so far outside the gate. */
const BEFORE_GATE = 12;
/** How far from the raiders toward the gate it looks. */
const TO_GATE = 0.15;

export interface Fight extends Look {
  /** Attackers who are left. */
  readonly n: number;
}

const fromSquare = ({ x, z }: { x: number; z: number }): number => Math.hypot(x, z);

/** Where the raider who is nearest to the treasury fights, and who stands with him. */
export function fightOf({ monsters, heroes }: City): Fight | null {
  let lead: Monster | undefined;
  let n = 0;
  for (const one of monsters) {
    if (one.zone !== WALLS || one.hp <= 0) continue;
    n++;
    if (!lead || fromSquare(one) < fromSquare(lead)) lead = one;
  }
  if (!lead) return null;
  const { x: lx, z: lz } = lead;
  const crowd = monsters.filter(({ zone, hp, x, z }) => zone === WALLS && hp > 0 && Math.hypot(x - lx, z - lz) < CROWD);
  const x = crowd.reduce((sum, one) => sum + one.x, 0) / crowd.length;
  const z = crowd.reduce((sum, one) => sum + one.z, 0) / crowd.length;
  const inMelee = heroes.some((hero) => isDefending(hero) && Math.hypot(hero.x - x, hero.z - z) < MELEE);
  if (inMelee) return { x, z, dist: crowd.some(({ boss }) => boss) ? BOSS_DIST : FIGHT_DIST, n };
  // Far outside there is only grass: the look takes in the gate, where the defenders come from.
  const outside = Math.max(0, fromSquare({ x, z }) - wallR);
  const pull = 1 - (TO_GATE * outside) / (wallR + outside);
  return { x: x * pull, z: z * pull, dist: clamp(1.35 * outside, LOOK_DIST, FARTHEST_LOOK), n };
}

/** The fight, or the gate where the next raid will come. */
export function raidLook(city: City): Look {
  const ground = raidGround(city);
  const [x, z] = polarPoint(wallR + BEFORE_GATE, ground ? raidSide(ground) : 0);
  return fightOf(city) ?? { x, z, dist: LOOK_DIST };
}
