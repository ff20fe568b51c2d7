import { KEEP_ZONES, type KeepId } from '../../../src/core/tables/keep';
import {
  barrier,
  bringHome,
  calledIn,
  friends,
  isHeld,
  lineAt,
  type Siege,
  type Squad,
  type War,
  zoneKind,
} from './war';

/** The way of a squad: its march, its place in line, its rest, and home. */

/** From one zone into the next. */
const STEP_MS = 10_000;
const CAMP_MS = 120_000;
const REST_HEAL = 0.25;

/** Back to the camp before its gate, where the wounded are tended until the next try. */
export function toCamp(squad: Squad, now: number): void {
  Object.assign(squad, { st: 'camp', zone: squad.gate, t0: now, arr: now + CAMP_MS });
}

/** Through a zone that nobody holds any more. */
export function onward(squad: Squad, now: number): void {
  const next = KEEP_ZONES[squad.keep]?.[squad.zone]?.next ?? -1;
  Object.assign(squad, { st: 'q', t0: now, arr: now + STEP_MS, ...(next >= 0 && { zone: next }) });
}

export function goHome(war: War, squads: readonly Squad[]): void {
  for (const squad of squads) bringHome(war, squad);
  war.squads = war.squads.filter((squad) => !squads.includes(squad));
}

/** A squad becomes the guard of the zone in which it stands; its lord may have others there. */
export function standGuard(war: War, squad: Squad): void {
  const { id, lord, name, ally, keep } = squad;
  const heroes = squad.heroes.map((hero) => ({ ...hero, free: true as const }));
  const zone = squad.st === 'camp' || squad.st === 'march' ? squad.gate : squad.zone;
  goHome(war, [squad]);
  const own = war.posts.find((post) => post.lord === lord && post.keep === keep && post.zone === zone);
  if (own) own.heroes.push(...heroes);
  else war.posts.push({ id, lord, name, ally, keep, zone, heroes });
}

function arrive(siege: Siege, squad: Squad): void {
  const { war, now } = siege;
  const { owner } = war.keeps[squad.keep];
  if (owner === squad.ally) standGuard(war, squad);
  else if (owner && friends(war, owner, squad.ally)) {
    goHome(war, [squad]);
    siege.say(squad.ally, 'keep.sys.pactHome', { kp: squad.keep, tag: calledIn(war, owner).tag });
  } else Object.assign(squad, { st: 'q', t0: squad.arr, arr: Math.min(now, squad.arr) });
}

function endRest(squad: Squad): void {
  for (const hero of squad.heroes) hero.hp = Math.min(hero.f.hp, Math.round(hero.hp + REST_HEAL * hero.f.hp));
  Object.assign(squad, { st: 'q', t0: squad.arr });
}

/** Nobody and nothing stands in the way of the first in line, nor of his friends behind him. */
function walkOn({ war, now }: Siege, keep: KeepId, zone: number): void {
  if (zoneKind(keep, zone) === 'hall' || war.keeps[keep].zones[zone]?.wave || isHeld(war, keep, zone)) return;
  const line = lineAt(war, keep, zone, now);
  const [first] = line;
  for (const squad of line) {
    const wall = barrier(war.keeps[keep], keep, zone, squad.gate);
    if ((wall && wall[0] > 0) || !first || !friends(war, first.ally, squad.ally)) return;
    onward(squad, now);
  }
}

export function move(siege: Siege): void {
  const { war, now } = siege;
  for (const squad of war.squads.filter(({ st, arr }) => arr <= now && (st === 'march' || st === 'camp'))) {
    if (squad.st === 'march') arrive(siege, squad);
    else endRest(squad);
  }
  if (war.state !== 'war') return;
  war.keeps.forEach(({ zones }, k) => {
    // From within, so that nobody goes two ways at once.
    for (let zone = zones.length - 1; zone >= 0; zone--) walkOn(siege, k === 1 ? 1 : 0, zone);
  });
}
