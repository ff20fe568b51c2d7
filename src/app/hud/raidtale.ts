import { wallHp, wallLevel, wallMaxHp } from '../../core/formulas/wall';
import { isRealm } from '../../core/state/city';
import type { City } from '../../core/types/city';
import { raidSteal } from '../../game/defence/raiders';

/** What the player sees of a raid, which the rules settle in a moment: when his gold is gone, who fights, and the bill. */

/** So long after the alarm the flag counts instead of warning. */
const ALARM_MS = 8000;
/** The view takes up what the rules have told within this time. */
const HAND_OVER_MS = 500;
/** A bill is read in the first moments after the raid. */
export const BILL_S = 120;
/** It has more to read than a flag. */
export const BILL_MS = 14_000;

export interface RaidBill {
  /** Raids fought when it was written. */
  readonly wave: number;
  readonly at: number;
  readonly raiders: number;
  /** Gold of the one who climbed the wall, and of those who came as far as the square. */
  readonly thief: number;
  /** What lay in the treasury before he came. */
  readonly held: number;
  readonly looted: number;
  /** What the others would have carried off. */
  readonly safe: number;
  readonly fallen: readonly string[];
  /** Shares of the wall's strength. */
  readonly wall: number;
  /** Most heroes who were out hunting while the others fought. */
  readonly out: number;
  readonly called: boolean;
}

export const billKey = ({ wave }: Pick<RaidBill, 'wave'>): string => `raidEnd${wave}`;

/** The raid that runs, from its first look on. */
interface Running {
  readonly wave: number;
  readonly since: number;
  readonly raiders: number;
  /** The gold that its raiders could have carried off together. */
  readonly wanted: number;
  readonly dead: ReadonlySet<number>;
  readonly fallen: Map<number, string>;
  stolen: number;
  thief: number;
  held: number;
  out: number;
  called: boolean;
}

export class RaidTale {
  /** Gold that the record has given up and no thief has yet. */
  due = 0;
  /** What the rules have just told of, until the view leads the thief. */
  told = { gold: 0, at: Number.NEGATIVE_INFINITY };
  /** He sneaks or climbs, he has it, or there is none to be seen; his name, and how many they are with how much. */
  thief: 'comes' | 'goes' | null = null;
  name = '';
  gold = 0;
  thieves = 0;
  /** The camera stays with the fight. */
  watched = false;
  /** The alarm has been read: from now on the flag counts. */
  counts = false;
  running: Running | null = null;
  bill: RaidBill | null = null;
}

export const wallShare = (city: City): number => wallHp(city) / wallMaxHp(wallLevel(city), isRealm(city));

export const isDefending = ({ goal, state }: City['heroes'][number]): boolean =>
  state === 'hunting' && goal.k === 'defend';

/** Heroes who would come if they were called. */
export function huntersOut({ heroes }: City): number {
  let n = 0;
  for (const { state, zone, goal } of heroes) if (state === 'hunting' && zone >= 0 && goal.k !== 'defend') n++;
  return n;
}

/** The rules have taken the gold; on screen it is still there until the thief has it. */
export function stealTold({ told }: RaidTale, gold: number, now: number): void {
  told.gold = gold;
  told.at = now;
}

/** Each frame, before anything of the interface is written: `underWay` is what the thieves on screen are still after. */
export function goldDue(tale: RaidTale, underWay: number, now: number): void {
  const { told } = tale;
  if (underWay > 0) told.gold = 0;
  tale.due = underWay || (now - told.at < HAND_OVER_MS ? told.gold : 0);
}

function begin(city: City, now: number): Running {
  const raiders = city.monsters.filter(({ zone, hp }) => zone === -1 && hp > 0);
  const loads = raiders.reduce((sum, { level }) => sum + raidSteal(city, level), 0);
  return {
    ...{ wave: city.raid.wave, since: now, raiders: city.raid.count, wanted: Math.min(city.treasury, loads) },
    dead: new Set(city.heroes.filter(({ state }) => state === 'dead').map(({ id }) => id)),
    ...{ fallen: new Map(), stolen: 0, thief: 0, held: city.treasury, out: 0, called: false },
  };
}

function write(city: City, raid: Running): RaidBill {
  const { wave, raiders, wanted, stolen, thief, held, fallen, out, called } = raid;
  return {
    ...{ wave: wave + 1, at: city.time, raiders, thief, held, looted: stolen - thief, out, called },
    ...{ safe: Math.max(0, Math.round(wanted - stolen)), fallen: [...fallen.values()], wall: wallShare(city) },
  };
}

/** A few times a second: what becomes of the raid, and the bill once it is over. */
export function followRaid(tale: RaidTale, city: City, now: number): void {
  const { raid } = city;
  if (!raid.active) {
    const { running } = tale;
    if (running) {
      // The last of it may have happened since the last look.
      running.stolen = Math.round(raid.stolen);
      if (raid.last?.won !== false) running.thief = running.stolen;
      if (raid.wave === running.wave + 1) tale.bill = write(city, running);
    }
    tale.running = null;
    tale.counts = false;
    return;
  }
  tale.bill = null;
  if (tale.running?.wave !== raid.wave) tale.running = begin(city, now);
  const { running } = tale;
  running.stolen = Math.round(raid.stolen);
  if (!raid.sk) running.held = city.treasury;
  running.thief = Math.round(raid.sk ?? 0);
  running.out = Math.max(running.out, huntersOut(city));
  running.called ||= (city.muster ?? 0) > city.time;
  for (const { id, state, name } of city.heroes) {
    if (state === 'dead' && !running.dead.has(id)) running.fallen.set(id, name);
  }
  tale.counts = now - running.since > ALARM_MS;
}
