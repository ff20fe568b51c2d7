import { fastCos, fastSin, TAU } from '../../core/math';
import { rand } from '../../core/rand';
import { levelOf } from './layout';
import { spawnMob } from './mobs';
import { TIME_EPS } from './numbers';
import { edgeDistance, heroAt, isTargetable } from './state';
import type { FoeCast, FoeUnit, HeroUnit, LevelArena, TitanState, Unit } from './types';

/** What a titan can do, and what its moves have in common. */

export interface BossAbility {
  readonly id: string;
  /** The first phase in which it may be chosen. */
  readonly ph?: number;
  /** Cooldown at the start of its phase, and after each use. */
  readonly first: number;
  readonly cd: number;
  readonly cast: number;
  /** The cast takes this long on every difficulty. */
  readonly fix?: boolean;
  /** Comes only when a phase calls for it. */
  readonly forced?: boolean;
  /** Share of full speed while it casts; without it the boss stands still. */
  readonly move?: number;
  readonly ok?: (run: TitanState, boss: FoeUnit, target: Unit) => boolean;
  readonly start?: (run: TitanState, boss: FoeUnit, target: Unit, cast: FoeCast) => void;
  readonly tick?: (run: TitanState, boss: FoeUnit, cast: FoeCast) => void;
  readonly end?: (run: TitanState, boss: FoeUnit, cast: FoeCast) => void;
}

/** What a boss keeps behind the cooldowns of its abilities, counted from their number. */
export const SLOT = { pause: 0, beats: 1, queue: 2, queued: 3, rest: 4, engaged: 5, count: 6 } as const;

/** The boss's arena; a boss always stands in one. */
export function arenaOf(run: TitanState, boss: FoeUnit): LevelArena | undefined {
  const level = levelOf(run);
  return level.arenas[boss.foe.enc - level.packs.length];
}

/** True once for each beat of a cast: the first at `from` seconds, the next every `every`. */
export function onBeat(boss: FoeUnit, cast: FoeCast, from: number, every: number, beats: number): boolean {
  const slot = boss.foe.cds.length - SLOT.count + SLOT.beats;
  const made = boss.foe.cds[slot] ?? 0;
  if (made >= beats || cast.t < from + made * every - TIME_EPS) return false;
  boss.foe.cds[slot] = made + 1;
  return true;
}

/** The heroes who can be hit, in slot order. For the moment in which a move begins, not for every step. */
export function standing(run: TitanState): HeroUnit[] {
  const heroes: HeroUnit[] = [];
  for (let slot = 0; slot < 4; slot++) {
    const hero = heroAt(run, slot);
    if (isTargetable(hero)) heroes.push(hero);
  }
  return heroes;
}

export function anyoneWithin(run: TitanState, boss: Unit, distance: number): boolean {
  for (let slot = 0; slot < 4; slot++) {
    const hero = heroAt(run, slot);
    if (isTargetable(hero) && edgeDistance(boss, hero) < distance) return true;
  }
  return false;
}

/** Calls monsters to the rim of the arena, spread evenly and ready to fight. */
export function callHelp(run: TitanState, boss: FoeUnit, mobs: readonly string[]): void {
  const arena = arenaOf(run, boss);
  if (!arena) return;
  const from = rand(run) * TAU;
  mobs.forEach((id, i) => {
    const heading = from + (i * TAU) / mobs.length;
    const reach = arena.r - 4;
    const mob = spawnMob(run, id, arena.x + fastSin(heading) * reach, arena.z + fastCos(heading) * reach, boss.foe.enc);
    mob.foe.aggro = 1;
  });
}
