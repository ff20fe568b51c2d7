import { dayKey } from '../../../src/core/calendar';
import { MINUTE_MS } from '../../../src/core/spans';
import { KEEP_IDS, keepWarWindow } from '../../../src/core/tables/keep';
import { rebuild, refillRooms } from './garrison';
import { move } from './road';
import { disband, markOwners } from './taking';
import { note, type Siege, type War } from './war';
import { endWaves, startWaves } from './waves';

/** The week of the war: peace, muster, the hour itself, and what follows it. */

export const TICK_MS = 1000;
/** After the last bell the battles that still go on count, but no longer than this. */
export const SETTLE_MS = 300_000;
/** A server that was away no longer than this does what it has missed. */
const SOON_MS = MINUTE_MS;
/** After a longer pause the war goes on where it stood, and only after an even longer one it is over. */
const LATE_MS = 1_800_000;

export function setWindow(war: War, now: number): void {
  const next = keepWarWindow(now);
  const { muster, from, to } = now > next.muster + LATE_MS ? keepWarWindow(next.to) : next;
  Object.assign(war, { muster, from, to, week: dayKey(from) });
}

/** Moves what is still to come. */
function delay(war: War, by: number): void {
  for (const time of ['muster', 'from', 'to'] as const) war[time] += by;
  for (const squad of war.squads) {
    squad.arr += by;
    squad.t0 += by;
    squad.rest += by;
  }
  for (const keep of war.keeps) {
    keep.seal += by;
    for (const zone of keep.zones) for (const time of ['oil', 'fix', 'next'] as const) zone[time] += by;
  }
}

/** The moments that have to be lived through after a pause since `last`. */
export function missed(siege: Siege, last: number): number[] {
  const { war, now } = siege;
  const gap = now - last;
  if (war.state === 'idle') {
    if (now > war.muster + LATE_MS) setWindow(war, now);
    else if (now > war.muster + SOON_MS) delay(war, now - war.muster);
    return [now];
  }
  if (gap <= SOON_MS) {
    const steps = Math.max(1, Math.floor(gap / TICK_MS));
    return Array.from({ length: steps }, (_, i) => now - (steps - 1 - i) * TICK_MS);
  }
  if (gap <= LATE_MS) delay(war, gap);
  else if (war.state === 'muster') {
    // The pause was too long, and the war hadn't begun yet: there is none this week.
    Object.assign(war, { state: 'settle', paid: true, to: last });
  } else {
    for (const wave of war.waves) siege.over(wave, null);
    war.waves = [];
    war.to = last;
  }
  return [now];
}

export function callMuster(siege: Siege, might: War['might']): void {
  const { war, now } = siege;
  Object.assign(war, { state: 'muster', might, log: [], deeds: [], tally: [], paid: false });
  for (const lord of Object.values(war.lords)) Object.assign(lord, { ally: 0, part: [false, false], fallen: [] });
  for (const k of KEEP_IDS) rebuild(war, k);
  note(siege, 'muster', { at: war.from });
  const min = Math.max(1, Math.round((war.from - now) / MINUTE_MS));
  siege.say(0, 'keep.sys.world.muster', { min });
}

export function openWar(war: War): void {
  war.state = 'war';
  markOwners(war);
}

/** One step of the war itself. */
export function fightOn(siege: Siege): void {
  endWaves(siege);
  move(siege);
  if (siege.war.state === 'war') startWaves(siege);
}

/** The last battle is over, or its time is. */
export const isOver = ({ war, now }: Siege): boolean =>
  war.state === 'settle' && !war.paid && (war.waves.length === 0 || now >= war.to + SETTLE_MS);

export function endWar(siege: Siege): void {
  const { war } = siege;
  for (const wave of war.waves) siege.over(wave, null);
  war.waves = [];
  for (const zone of war.keeps.flatMap(({ zones }) => zones)) zone.wave = 0;
  disband(war);
  war.paid = true;
  const took = [0, 1].map((k) => war.keeps[k === 1 ? 1 : 0].owner !== war.owners[k === 1 ? 1 : 0]);
  war.last = { owners: [war.keeps[0].owner, war.keeps[1].owner], took: [took[0] === true, took[1] === true] };
  note(siege, 'end');
}

/** Plans, pacts and wounds of the war are forgotten, and all walls whole again. */
export function beginWeek(war: War, now: number): void {
  Object.assign(war, { state: 'idle', plans: {}, pacts: [], squads: [] });
  for (const lord of Object.values(war.lords))
    Object.assign(lord, { ally: 0, fallen: [], sore: {}, worn: {}, delveAt: 0 });
  for (const hero of war.posts.flatMap(({ heroes }) => heroes)) hero.hp = hero.f.hp;
  for (const k of KEEP_IDS) {
    if (war.keeps[k].owner) war.keeps[k].weeks++;
    rebuild(war, k);
    refillRooms(war, k);
  }
  setWindow(war, now);
}
