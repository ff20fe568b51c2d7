import { fastCos, fastSin } from '../../core/math';
import { sealedArenaOf } from './areas';
import { dangerAt } from './danger';
import { levelOf } from './layout';
import { chestReady, wantsItem } from './loot';
import { LOOT_RULES } from './numbers';
import { lowestHealth, type PartyContext } from './party';
import { gatesOf, heroAt, isActive, unitById } from './state';
import type { HeroUnit, TitanLayout, TitanState, TitanStepInput, Unit } from './types';
import { clampToWalkable, nextWaypoint, spineParam, spurAt, walkableLine } from './walk';

/** Where heroes go when nothing forces them: after their leader, to what lies about, and on along the Vale. */

/** Sets the way toward a point, easing off within `ease` of it. */
export function steerTo(out: TitanStepInput, hero: Unit, x: number, z: number, ease: number): void {
  const dx = x - hero.x;
  const dz = z - hero.z;
  const d = Math.sqrt(dx * dx + dz * dz);
  if (d < 0.05) {
    out.mx = 0;
    out.mz = 0;
    return;
  }
  const pace = ease > 0 ? Math.min(1, Math.max(0.25, d / ease)) : 1;
  out.mx = (dx / d) * pace;
  out.mz = (dz / d) * pace;
}

/** The same along the path, round its corners. */
export function walkTo(run: TitanState, hero: Unit, x: number, z: number, out: TitanStepInput, ease: number): void {
  const next = nextWaypoint(levelOf(run), gatesOf(run), hero.x, hero.z, x, z);
  const last = next.x === x && next.z === z;
  steerTo(out, hero, next.x, next.z, last ? ease : 0);
}

/** Turns tried when the next steps lead onto warned ground: a little aside first, then across. */
const ASIDE = [0.6, -0.6, 1.2, -1.2, 1.8, -1.8] as const;
const FORESIGHT = 1.6;

const blocked = (run: TitanState, hero: HeroUnit, x: number, z: number): boolean =>
  clampToWalkable(levelOf(run), gatesOf(run), sealedArenaOf(run, hero), x, z, hero.r).hit;

/** Nobody walks into what he sees coming: he goes round it, or waits at its edge. */
export function settleIntent(run: TitanState, hero: HeroUnit, out: TitanStepInput): void {
  const { mx, mz } = out;
  if (mx * mx + mz * mz < 0.0025 || (run.tele.length === 0 && run.haz.length === 0)) return;
  const pad = hero.r + 0.25;
  if (dangerAt(run, hero.id, hero.x + mx * FORESIGHT, hero.z + mz * FORESIGHT, pad, 2.5) === 0) return;
  for (const turn of ASIDE) {
    const sin = fastSin(turn);
    const cos = fastCos(turn);
    const dx = mx * cos + mz * sin;
    const dz = mz * cos - mx * sin;
    const x = hero.x + dx * FORESIGHT;
    const z = hero.z + dz * FORESIGHT;
    if (dangerAt(run, hero.id, x, z, pad, 2.5) > 0 || blocked(run, hero, x, z)) continue;
    out.mx = dx;
    out.mz = dz;
    return;
  }
  out.mx = 0;
  out.mz = 0;
  // He strikes what comes within reach, but does not go after it.
  out.atk = false;
}

/** The followers string out behind their leader, each a little farther back. */
export function followLeader(
  run: TitanState,
  context: PartyContext,
  hero: HeroUnit,
  leader: HeroUnit,
  out: TitanStepInput,
): void {
  const gap = 2.4 + 0.9 * Math.max(0, context.rank[hero.hero.slot] ?? 0);
  const dx = leader.x - hero.x;
  const dz = leader.z - hero.z;
  const d = Math.sqrt(dx * dx + dz * dz);
  // Who walks keeps walking until he is close, who stands waits until the leader is well ahead.
  const walking = hero.mx * hero.mx + hero.mz * hero.mz > 0.01;
  if (d <= gap + (walking ? 0 : 1.2)) return;
  walkTo(run, hero, leader.x, leader.z, out, 0);
  const pace = Math.min(1, Math.max(0.3, (d - gap) / 1.5));
  out.mx *= pace;
  out.mz *= pace;
}

interface Goal {
  x: number;
  z: number;
  /** Its arena, or -1 for a pack and the way out. */
  arena: number;
}

const objective: Goal = { x: 0, z: 0, arena: -1 };

interface Milestones {
  readonly packs: readonly number[];
  readonly arenas: readonly number[];
}
const milestones = new WeakMap<TitanLayout, Milestones>();

/** How far along the Vale each fight lies. */
function milestonesOf(level: TitanLayout): Milestones {
  const known = milestones.get(level);
  if (known) return known;
  const found = {
    packs: level.packs.map(({ x, z }) => spineParam(level, x, z)),
    arenas: level.arenas.map(({ x, z }) => spineParam(level, x, z)),
  };
  milestones.set(level, found);
  return found;
}

function packStands(run: TitanState, index: number): boolean {
  const encounter = run.encs[index];
  if (!encounter || encounter.st === 3) return false;
  return encounter.ids.length === 0 || encounter.ids.some((id) => unitById(run, id)?.alive);
}

/** The next fight ahead, or the portal when all are won. */
function nextObjective(run: TitanState, hero: HeroUnit): Readonly<Goal> {
  const level = levelOf(run);
  const { packs, arenas } = milestonesOf(level);
  const here = spineParam(level, hero.x, hero.z);
  let nearest = Number.POSITIVE_INFINITY;
  objective.x = level.portal.x;
  objective.z = level.portal.z;
  objective.arena = -1;
  level.packs.forEach((pack, i) => {
    const at = packs[i] ?? 0;
    if (at >= nearest || at < here - 1.2 || !packStands(run, i)) return;
    nearest = at;
    objective.x = pack.x;
    objective.z = pack.z;
  });
  level.arenas.forEach((arena, i) => {
    const at = arenas[i] ?? 0;
    if (at >= nearest || run.encs[level.packs.length + i]?.st === 3) return;
    nearest = at;
    objective.x = arena.x;
    objective.z = arena.z;
    objective.arena = i;
  });
  return objective;
}

/** How far behind the others may be before the one in front waits for them. */
const WAIT_FOR = 12;

function stragglers(run: TitanState, hero: HeroUnit): boolean {
  for (let slot = 0; slot < 4; slot++) {
    const other = heroAt(run, slot);
    if (!isActive(other) || other === hero || other.vx * other.vx + other.vz * other.vz <= 0.25) continue;
    const dx = other.x - hero.x;
    const dz = other.z - hero.z;
    if (dx * dx + dz * dz > WAIT_FOR * WAIT_FOR) return true;
  }
  return false;
}

/** The led hero on his own: on to the next fight, but not before the party is fit for it. */
export function advanceToObjective(run: TitanState, hero: HeroUnit, out: TitanStepInput): void {
  const { x, z, arena } = nextObjective(run, hero);
  const dx = x - hero.x;
  const dz = z - hero.z;
  const d2 = dx * dx + dz * dz;
  const health = lowestHealth(run, hero.x, hero.z, Number.POSITIVE_INFINITY);
  let fallen = false;
  for (let slot = 0; slot < 4; slot++) if (heroAt(run, slot)?.hero.down) fallen = true;
  const fit = !fallen && health >= (arena >= 0 ? 0.9 : 0.6);
  // In a passage wounds stay, and only the time runs out.
  if (!fit && d2 < 3600 && !run.fight && !run.kr) return;
  if (run.cmd === 0 && run.seal < 0 && stragglers(run, hero)) return;
  if (arena < 0 && d2 < 1.5 * 1.5) return;
  walkTo(run, hero, x, z, out, 0);
}

const AUTO_LOOT = 18;
const FOLLOWER_LOOT = 10;
const FROM_LEADER = 16;

function seekDrop(run: TitanState, hero: HeroUnit, leader: HeroUnit, auto: boolean): Readonly<Goal> | undefined {
  const level = levelOf(run);
  const reach = auto ? AUTO_LOOT : FOLLOWER_LOOT;
  let nearest = reach * reach;
  let found = false;
  for (const drop of run.drops) {
    const d = (drop.x - hero.x) * (drop.x - hero.x) + (drop.z - hero.z) * (drop.z - hero.z);
    if (drop.t < 0.5 || d >= nearest || !wantsItem(run, hero, drop.it)) continue;
    const far = (drop.x - leader.x) * (drop.x - leader.x) + (drop.z - leader.z) * (drop.z - leader.z);
    if (!auto && far > FROM_LEADER * FROM_LEADER) continue;
    if (!walkableLine(level, gatesOf(run), hero.x, hero.z, drop.x, drop.z)) continue;
    nearest = d;
    found = true;
    objective.x = drop.x;
    objective.z = drop.z;
  }
  return found ? objective : undefined;
}

function seekChest(run: TitanState, hero: HeroUnit): Readonly<Goal> | undefined {
  const level = levelOf(run);
  const inSpur = spurAt(level, hero.x, hero.z);
  let nearest = AUTO_LOOT;
  let found = false;
  level.chests.forEach((chest, i) => {
    if (!chestReady(run, i)) return;
    const spur = level.spurs[chest.spur];
    const x = spur ? spur.mx : chest.x;
    const z = spur ? spur.mz : chest.z;
    const there = chest.spur >= 0 && chest.spur === inSpur;
    const d = there ? 0 : Math.sqrt((x - hero.x) * (x - hero.x) + (z - hero.z) * (z - hero.z));
    if (d >= nearest) return;
    if (!spur && !walkableLine(level, gatesOf(run), hero.x, hero.z, x, z)) return;
    nearest = d;
    found = true;
    objective.x = chest.x;
    objective.z = chest.z;
  });
  return found ? objective : undefined;
}

/** True when there is something to fetch; the hero then walks there or stands by the chest that opens. */
export function seekLoot(
  run: TitanState,
  hero: HeroUnit,
  leader: HeroUnit,
  out: TitanStepInput,
  auto: boolean,
): boolean {
  const drop = seekDrop(run, hero, leader, auto);
  if (drop) {
    walkTo(run, hero, drop.x, drop.z, out, 0);
    return true;
  }
  const chest = auto ? seekChest(run, hero) : undefined;
  if (!chest) return false;
  const reach = LOOT_RULES.r - 0.6;
  const dx = chest.x - hero.x;
  const dz = chest.z - hero.z;
  if (dx * dx + dz * dz > reach * reach) walkTo(run, hero, chest.x, chest.z, out, 1);
  return true;
}
