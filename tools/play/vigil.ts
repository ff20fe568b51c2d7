import { dist2 } from '../../src/core/math';
import type { City } from '../../src/core/types/city';
import type { Hero } from '../../src/core/types/hero';

/** Watches over a city: whatever begins in it ends, whoever lives in it moves, and every number stays one. */

/** The first number that isn't one, in the words of a path; null when the record is sound. */
export function firstWrong(value: unknown, path = 'city'): string | null {
  if (typeof value === 'number') return Number.isFinite(value) ? null : `${path} is ${value}`;
  if (typeof value !== 'object' || value === null) return null;
  for (const [key, field] of Object.entries(value)) {
    const wrong = firstWrong(field, `${path}.${key}`);
    if (wrong) return wrong;
  }
  return null;
}

/** Seconds after which something stands still: an alarm, the hunt of a whole city, one hunter, who is bound by what is over. */
const LIMITS = { alarm: 240, hunt: 900, hunter: 180, bound: 60 } as const;

interface Post {
  x: number;
  z: number;
  xp: number;
  since: number;
}

export interface Vigil {
  /** Alarms that ended. */
  ended: number;
  /** The longest time of each kind in seconds. */
  readonly longest: Record<keyof typeof LIMITS, number>;
  seen: number;
  /** When the raid or the siege began that is on, and how many there had been before. */
  readonly alarm: { since: number; before: number };
  huntSeen: number;
  readonly posts: WeakMap<Hero, Post>;
  /** Since when a hero has been bound by something that is over. */
  readonly bound: WeakMap<Hero, number>;
}

const alarmsBefore = ({ raid, siege }: City): number => raid.wave + (siege?.wave ?? 0);

export const openVigil = (city: City): Vigil => ({
  ended: 0,
  longest: { alarm: 0, hunt: 0, hunter: 0, bound: 0 },
  seen: city.time,
  alarm: { since: city.time, before: alarmsBefore(city) },
  huntSeen: city.time,
  posts: new WeakMap(),
  bound: new WeakMap(),
});

function watchAlarm({ alarm, longest }: Vigil, city: City): number {
  const before = alarmsBefore(city);
  const ended = before - alarm.before;
  if (ended > 0 || !(city.raid.active || city.siege?.active)) alarm.since = city.time;
  alarm.before = before;
  longest.alarm = Math.max(longest.alarm, city.time - alarm.since);
  return ended;
}

const FEW = 3;

function watchHunt(vigil: Vigil, { time, heroes }: City): void {
  const hunts = heroes.some(({ state, zone }) => state === 'hunting' && zone >= 0);
  if (hunts || heroes.length < FEW) vigil.huntSeen = time;
  vigil.longest.hunt = Math.max(vigil.longest.hunt, time - vigil.huntSeen);
}

/** Nobody turns round on so little ground for long without learning something. */
const SPOT_R = 12;

/** Bosses and lairs take their time. */
const fightsLong = ({ monsters }: City, { target, zone }: Hero): boolean =>
  zone >= 0 && monsters.some(({ id, boss, type }) => id === target && (boss || type === 'lair'));

function watchHunter(vigil: Vigil, city: City, hero: Hero): void {
  const { time } = city;
  const { x, z, state, zone } = hero;
  const xp = (hero.xpAcc ?? 0) + hero.level;
  const post = vigil.posts.get(hero);
  if (state !== 'hunting' || zone < -1 || !post || post.xp !== xp || dist2(post.x, post.z, x, z) > SPOT_R * SPOT_R) {
    vigil.posts.set(hero, { x, z, xp, since: time });
    return;
  }
  if (time - post.since <= vigil.longest.hunter || fightsLong(city, hero)) return;
  vigil.longest.hunter = time - post.since;
}

/** A mission, a run or a trip holds him back from all else, and there is none, or it has left without him. */
function isBoundInVain({ missions, zin, kup }: City, { id, mis, raid, dig, state, goal }: Hero): boolean {
  if (state === 'dead' || state === 'gone') return false;
  if (mis === -1) return !zin?.run && !zin?.gate?.heroes.includes(id);
  if (mis === -2) return !kup?.run;
  if (mis !== undefined) return !missions.list.some((mission) => mission.id === mis);
  if (state === 'away') return raid === undefined && !dig;
  return dig ? goal.k !== 'dig' : raid !== undefined && goal.k !== 'raid';
}

function watchBonds({ bound, longest }: Vigil, city: City, hero: Hero): void {
  if (!isBoundInVain(city, hero)) {
    bound.delete(hero);
    return;
  }
  const since = bound.get(hero) ?? city.time;
  bound.set(hero, since);
  longest.bound = Math.max(longest.bound, city.time - since);
}

/** Whoever was away for longer than that begins anew: what went on without him isn't counted. */
const AWAY = 60;

function resume(vigil: Vigil, { time, heroes }: City): void {
  vigil.alarm.since = time;
  vigil.huntSeen = time;
  for (const hero of heroes) {
    vigil.posts.delete(hero);
    vigil.bound.delete(hero);
  }
}

/** To be asked every few seconds of play. */
export function watch(vigil: Vigil, city: City): void {
  if (city.time - vigil.seen > AWAY) resume(vigil, city);
  vigil.seen = city.time;
  vigil.ended += watchAlarm(vigil, city);
  watchHunt(vigil, city);
  for (const hero of city.heroes) {
    watchHunter(vigil, city, hero);
    watchBonds(vigil, city, hero);
  }
}

/** What stands still, null when all is well. */
export function standstill({ longest }: Vigil): string | null {
  const still = (Object.keys(LIMITS) as (keyof typeof LIMITS)[]).filter((kind) => longest[kind] > LIMITS[kind]);
  return still.length > 0 ? still.map((kind) => `${kind} ${Math.round(longest[kind])} s`).join(', ') : null;
}
