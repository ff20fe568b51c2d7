import { goldUnderWay } from '../../city/monsters/thieves';
import { wallHp, wallLevel, wallMaxHp } from '../../core/formulas/wall';
import { isRealm } from '../../core/state/city';
import { cityAge } from '../../core/tables/ages';
import { MONSTERS } from '../../core/tables/monsters';
import { WALLS } from '../../core/tables/zones';
import type { Fighter } from '../../core/types/battle';
import type { City } from '../../core/types/city';
import { hunts, musterOn } from '../../game/defence/muster';
import { lootOf } from '../../game/defence/raiders';
import type { Shell } from '../context';
import type { GameUi } from '../gameui';

/**
 * What the player sees of a raid or a siege, which the rules settle in moments: when his gold is gone, who fights, and the
 * bill.
 */

const LOOK_EVERY_MS = 250;
/** So long after the alarm the flag counts instead of warning. */
const ALARM_MS = 8000;
/** The view takes up a theft within this time. */
const HAND_OVER_MS = 500;
/** City seconds after a fight in which its bill may still be shown. */
export const BILL_S = 120;
/** Whoever hasn't looked for so long hasn't seen the end: the log tells him. */
const UNSEEN_S = 20;
/** Wages that were paid so shortly before the first look seem to go with the raiders: the first raid comes on a pay day. */
const JUST_PAID_S = 3;
/** A bill hangs for so long: it has more to read than other flags. */
export const BILL_MS = 14_000;

/** Who is at the walls: monsters of a hunting ground, or a lord's heroes. */
type AssaultKind = 'raid' | 'siege';

interface Assault {
  readonly kind: AssaultKind;
  /** Fights of its kind before this one. */
  readonly wave: number;
  /** Attackers at the beginning. */
  readonly count: number;
}

export interface RaidBill extends Assault {
  /** City time at which it was written. */
  readonly at: number;
  /** Gold of the one who climbed the wall, and of those who came as far as the square. */
  readonly thief: number;
  readonly looted: number;
  /** What lay in the treasury before he came. */
  readonly held: number;
  /** What the others would have carried off. */
  readonly safe: number;
  /** Upkeep and wages that fell due meanwhile. */
  readonly wages: number;
  readonly fallen: readonly string[];
  /** Share of the wall's strength. */
  readonly wall: number;
  /** Most heroes who were out hunting while the others fought. */
  readonly out: number;
  readonly called: boolean;
}

/** The same for the bill of a fight at the walls and for the news of its end. Each age counts them anew. */
export const billKey = (city: City, { kind = 'raid', wave }: { kind?: AssaultKind; wave: number }): string =>
  `raidEnd${kind === 'siege' ? 'S' : ''}${wave}.${city.world ?? 0}.${cityAge(city)}`;

/** The fight that goes on, from its first look on. */
interface Running extends Assault {
  readonly since: number;
  /** The gold that its attackers could have carried off together. */
  readonly wanted: number;
  /** Heroes who have defended the city, and those of them who fell. */
  readonly defenders: Set<number>;
  readonly fallen: Map<number, string>;
  /** City time of the last look. */
  seen: number;
  thief: number;
  held: number;
  wages: number;
  /** Seconds to the next pay day at the last look. */
  payday: number;
  out: number;
  called: boolean;
}

export class RaidTale {
  followedAt = Number.NEGATIVE_INFINITY;
  /** Gold that the record has given up and no thief has yet. */
  due = 0;
  /** The thief's take in the record, and when it was first seen there. */
  taken = 0;
  takenAt = Number.NEGATIVE_INFINITY;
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

/** Heroes who would come at once if hunters were called. */
export const huntersOut = (city: City): number => city.heroes.filter((hero) => hunts(city, hero)).length;

/** A lord at the gates counts for more than the raiders of a lair who come with him. */
function assaultOf({ raid, siege }: City): Assault | null {
  if (siege?.active) return { kind: 'siege', wave: siege.wave, count: siege.count };
  return raid.active ? { kind: 'raid', wave: raid.wave, count: raid.count } : null;
}

/** Each frame, before anything of the interface is written: `underWay` is what the thieves on screen are still after. */
export function goldDue(tale: RaidTale, { raid }: City, underWay: number, now: number): void {
  const taken = raid.active ? (raid.sk ?? 0) : 0;
  if (taken > tale.taken) tale.takenAt = now;
  tale.taken = taken;
  tale.due = underWay || (now - tale.takenAt < HAND_OVER_MS ? taken : 0);
}

function begin(city: City, assault: Assault, now: number): Running {
  let wanted = 0;
  for (const monster of city.monsters) if (monster.zone === WALLS && monster.hp > 0) wanted += lootOf(city, monster);
  const paid = city.minuteTimer > 60 - JUST_PAID_S ? (city.incomeHist.at(-1)?.upkeep ?? 0) : 0;
  return {
    ...assault,
    since: now,
    wanted,
    defenders: new Set(),
    fallen: new Map(),
    seen: city.time,
    called: false,
    thief: 0,
    held: city.treasury + (city.raid.sk ?? 0),
    wages: paid,
    payday: city.minuteTimer,
    out: 0,
  };
}

function look(city: City, running: Running): void {
  const { raid, minuteTimer, incomeHist } = city;
  running.seen = city.time;
  if (raid.active && !raid.sk) running.held = city.treasury;
  if (minuteTimer > running.payday) running.wages += incomeHist.at(-1)?.upkeep ?? 0;
  running.payday = minuteTimer;
  running.out = Math.max(running.out, huntersOut(city));
  running.called ||= musterOn(city);
  for (const hero of city.heroes) {
    if (isDefending(hero)) running.defenders.add(hero.id);
    else if (hero.state === 'dead' && running.defenders.has(hero.id)) running.fallen.set(hero.id, hero.name);
  }
}

/**
 * Another lord's raiders have met them meanwhile: whoever fell there stands in that battle's report. Whoever had fallen to the
 * monsters before, and was up again, stays in their bill.
 */
export function metRaiders({ running }: RaidTale, defence: readonly Fighter[]): void {
  for (const { heroId, u } of defence) {
    // Guests have the numbers of their own cities.
    if (!running || heroId === undefined || u !== undefined) continue;
    running.defenders.delete(heroId);
  }
}

/** Nothing when the record has been replaced meanwhile, and with it the fight. */
function write(city: City, running: Running): RaidBill | null {
  const { kind, wave, count, wanted, held, wages, fallen, out, called } = running;
  const record = kind === 'siege' ? city.siege : city.raid;
  if (record?.wave !== wave + 1) return null;
  const stolen = Math.round(record.stolen);
  // Of a raid that was lost the record doesn't say whose gold was whose.
  const thief = kind === 'siege' ? 0 : city.raid.last?.won === false ? running.thief : stolen;
  const looted = stolen - thief;
  const others = thief > 0 ? (wanted * (count - 1)) / count : wanted;
  return {
    kind,
    wave: wave + 1,
    count,
    at: city.time,
    thief,
    looted,
    held,
    wages: Math.round(wages),
    safe: Math.max(0, Math.round(Math.min(held - thief, others) - looted)),
    fallen: [...fallen.values()],
    wall: wallShare(city),
    out,
    called,
  };
}

/** A few times a second: what becomes of the fight, and the bill once it is over. */
export function followRaid(tale: RaidTale, city: City, now: number): void {
  const assault = assaultOf(city);
  const before = tale.running;
  if (before && (before.kind !== assault?.kind || before.wave !== assault.wave)) {
    // It ended before the lord's eyes, and no other fight drowns its bill.
    const settled = !assault && city.time - before.seen < UNSEEN_S;
    look(city, before);
    tale.bill = settled ? write(city, before) : null;
    tale.running = null;
  }
  if (assault) {
    tale.running ??= begin(city, assault, now);
    look(city, tale.running);
    tale.running.thief = Math.round(city.raid.sk ?? 0);
  }
  tale.counts = tale.running !== null && now - tale.running.since > ALARM_MS;
}

/** After the raid hunters go back to their own business. The page may have begun anew since the call, as on the way to the other city. */
export function letHuntersGo(ui: GameUi): void {
  const { home, siege } = ui;
  if (!home.musterHunt || !musterOn(home) || home.raid.active || siege) return;
  // Not as an order of his: that would end what he is about, such as moving a building.
  ui.exec(0, 'muster', { seconds: 0 });
}

/** Who is on his way to the treasury or away from it; in a room nobody leads him. */
function tellThief({ ui, view, stage, watchId }: Shell, now: number): void {
  const { tale } = ui;
  const thieves = watchId === null && !stage.room ? view.beasts.thieves : [];
  goldDue(tale, ui.s, thieves.length ? goldUnderWay(view) : 0, now);
  const [thief] = thieves;
  const does = thief ? (thief.laden ? 'goes' : 'comes') : null;
  if (does !== tale.thief) ui.dirty = true;
  tale.thief = does;
  if (!thief) return;
  const { nm, type } = thief.monster;
  const laden = thieves.filter((one) => one.laden);
  tale.name = nm ?? MONSTERS[type]?.name ?? '';
  tale.gold = laden.reduce((sum, { amount }) => sum + amount, 0);
  tale.thieves = laden.length;
}

/** Before the interface is written, and in a room instead of it. */
export function tellRaid(shell: Shell, now: number): void {
  const { ui, shownCity, stage, watchId } = shell;
  const { tale, fightMark } = ui;
  tellThief(shell, now);
  if (watchId !== null || now - tale.followedAt < LOOK_EVERY_MS) return;
  tale.followedAt = now;
  followRaid(tale, shownCity, now);
  letHuntersGo(ui);
  // In a room nobody leads the mark to the fight.
  if (stage.room !== null && !fightMark.el.hidden) fightMark.el.hidden = true;
}
