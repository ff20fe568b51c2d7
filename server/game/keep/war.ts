import { KEEP_ZONES, type KeepFocus, type KeepId, type KeepZoneKind } from '../../../src/core/tables/keep';
import type { FieldBattleInput, Fighter } from '../../../src/core/types/battle';
import type { PvpTactic } from '../../../src/game/online/pvp';
import type { KeepEvent, KeepWarState, SquadState } from '../../../src/net/records/keep';

/** The War of Dominion as it stands: both keeps, who holds them, and who is on the way. It is stored as it is here. */

export type Pair = [hp: number, max: number];

/** `f` has his full health, `hp` is what is left of it. */
export interface Soldier {
  readonly id: number;
  f: Fighter;
  hp: number;
  /** He stands where he was when the keep was taken: though it is war, his lord may post him once. */
  free?: true;
}

export interface Stance {
  tac: PvpTactic;
  focus: KeepFocus;
}

/** Heroes of one lord who stand together. */
export interface Band {
  readonly id: number;
  readonly lord: number;
  readonly name: string;
  readonly ally: number;
  readonly keep: KeepId;
  zone: number;
  heroes: Soldier[];
}

/** Guards of a keep. The zone behind the last one is the Hidden Passage. */
type Post = Band;

export interface Squad extends Band, Stance {
  /** The gate that it came by. */
  gate: number;
  st: SquadState;
  /** Its way or its rest, from and to. */
  t0: number;
  arr: number;
  /** Until when it can't raid a camp. */
  rest: number;
  /** It came through the Hidden Passage, and counts for none of the lord's two. */
  deep?: true;
}

export interface Zone {
  gate: Pair | null;
  /** Inner gates by their direction. */
  ig: Pair[];
  /** The keep's own people. */
  own: Soldier[];
  oil: number;
  fix: number;
  /** The battle that goes on in it, 0 for none, and when the next may begin. */
  wave: number;
  next: number;
}

interface Room {
  hp: number;
  max: number;
}

export interface Keep {
  /** Its alliance, 0 for the Keep Guards. */
  owner: number;
  since: number;
  /** Wars that it has been held through. */
  weeks: number;
  treasury: number;
  lv: number[];
  stone: Pair;
  seal: number;
  zones: Zone[];
  nick: string;
  decree: string;
  /** Whose blow broke its stone when it last changed hands. */
  broke?: string;
  /** The weeks in which these were given. */
  nickWeek: string;
  decreeWeek: string;
  rooms: Room[];
  /** Who has struck at the room's bosses this week, and his heroes of the last time. */
  hunters: { lord: number; name: string; room: number; dmg: number; n: number; heroes: number[] }[];
}

/** Who fought in a wave: his band, and his number in it. */
export type Ref = readonly [band: number, id: number];
/** Bands that are none: the keep's people, and its gates or its stone. */
export const OWN = 0;
export const STRUCTURE = -1;

export type WaveKind = 'siege' | 'clash' | 'raid';

/** A battle that has been fought out and is being watched: what it changes is done when it ends. */
export interface Wave {
  readonly id: number;
  readonly kind: WaveKind;
  readonly keep: KeepId;
  readonly zone: number;
  readonly entry: number;
  readonly at: number;
  readonly end: number;
  /** Alliances of both sides, 0 for the Keep Guards. */
  readonly ally: number;
  readonly foe: number;
  readonly refs: readonly [readonly Ref[], readonly Ref[]];
  readonly hp: readonly [readonly number[], readonly number[]];
  readonly kills: readonly [readonly number[], readonly number[]];
  readonly won: boolean;
  /** Damage of each attacker to the stone, and who struck last. */
  readonly stone: readonly number[];
  readonly last: number;
  /** What the structure lost. */
  readonly lost: number;
}

export interface Plans {
  atk: (({ gate: number; at: number } & Stance) | null)[];
  def: (Stance | null)[][];
  joined: { lord: number; keep: KeepId; heroes: readonly number[]; gone?: true }[];
}

export interface Pact {
  from: number;
  to: number;
  ok: boolean;
  /** Broken: both have had theirs. */
  off?: true;
}

/** Four heroes below a keep, and the guards whom they may meet. */
export interface Delving {
  readonly id: number;
  readonly lord: number;
  readonly name: string;
  readonly ally: number;
  readonly keep: KeepId;
  /** The keep's owner then. */
  readonly owner: number;
  readonly heroes: Soldier[];
  readonly guards: readonly Ref[];
  readonly dl: number;
}

export interface Shift {
  readonly lord: number;
  readonly name: string;
  readonly hero: number;
  readonly heroName: string;
  readonly level: number;
  readonly gallery: number;
  readonly from: number;
  readonly until: number;
}

/** The mine below a keep: who digs, and what each lord has had from it this week. */
export interface Mine {
  shifts: Shift[];
  ore: Record<number, number>;
  limits: Record<number, number>;
  /** Weeks for which the keep had been held when the horn called; the week is paid by them, whoever has it then. */
  held?: number | undefined;
}

/** A hero's deeds in this war. */
interface Deed {
  readonly lord: number;
  readonly ally: number;
  readonly keep: KeepId;
  readonly hero: number;
  readonly name: string;
  stone: number;
  kills: number;
  won: number;
}

interface LordWar {
  /** Whom he fights for in this war. */
  ally: number;
  fallen: number[];
  /** Until when his wounded heroes lie in bed. */
  sore: Record<number, number>;
  /** Share of their health that heroes had left when they came home; nobody heals there before the war is over. */
  worn?: Record<number, number>;
  /** He has had part in the war for a keep. */
  part: [boolean, boolean];
  seals: number;
  /** The order that asked for its dues, 0 for none, and when they came last. */
  due: number;
  dueAt: number;
  tries: { day: string; n: number };
  delveAt: number;
}

interface Tally {
  readonly ally: number;
  readonly keep: KeepId;
  stone: number;
  kills: number;
  waves: number;
}

export interface Called {
  readonly tag: string;
  readonly name: string;
}

export interface War {
  week: string;
  state: KeepWarState;
  muster: number;
  from: number;
  to: number;
  /** The rewards of this war are paid. */
  paid: boolean;
  /** Number of the last band, soldier or wave. */
  count: number;
  /** An average good hero of the realm, and the size of the largest alliance: the keeps' people grow with them. */
  might: { hp: number; dps: number; cities: number };
  /** What a city of the realm earns in a minute. */
  income: number;
  owners: [number, number];
  keeps: [Keep, Keep];
  posts: Post[];
  squads: Squad[];
  waves: Wave[];
  delves: Delving[];
  mines: [Mine, Mine];
  /** Blows of this week at the bosses of keeps that have fallen since: they are paid with the others. */
  hunted?: Keep['hunters'];
  plans: Record<number, Plans>;
  pacts: Pact[];
  lords: Record<number, LordWar>;
  deeds: Deed[];
  tally: Tally[];
  /** Alliances that have had to do with it. */
  names: Record<number, Called>;
  log: KeepEvent[];
  last: { owners: [number, number]; took: [boolean, boolean] } | null;
}

/** One moment of the war, and whoever must hear of what happens in it. */
export interface Siege {
  readonly war: War;
  readonly now: number;
  seed(): number;
  /** What an alliance has put into its War Chest adds this share to its heroes' health and attack. */
  chest(ally: number): number;
  say(ally: number, key: string, args?: Readonly<Record<string, string | number>>): void;
  event(event: KeepEvent): void;
  /** Heroes who come home wounded. */
  hurt(account: number, keep: KeepId, heroes: readonly number[]): void;
  /** What counts in the Realm Race. */
  deed(account: number, kind: 'keep' | 'keepHit'): void;
  fought(wave: Wave, input: FieldBattleInput): void;
  /** `null`: broken off, since there was nothing left to fight for. */
  over(wave: Wave, won: boolean | null): void;
}

/** How much stronger than at home an alliance's heroes fight: its chest is for the war alone. */
export const mightOf = ({ war, chest }: Siege, ally: number): number => 1 + (war.state === 'idle' ? 0 : chest(ally));

const LOG = 30;

export function note(siege: Siege, k: KeepEvent['k'], a?: KeepEvent['a']): void {
  const event: KeepEvent = { t: siege.now, k, ...(a && { a }) };
  siege.war.log = [...siege.war.log, event].slice(-LOG);
  siege.event(event);
}

// Who is who

export const zoneKind = (keep: KeepId, zone: number): KeepZoneKind | 'pass' => KEEP_ZONES[keep]?.[zone]?.kind ?? 'pass';
export const hallOf = (keep: KeepId): number => (KEEP_ZONES[keep]?.length ?? 1) - 1;
export const calledIn = (war: War, ally: number): Called => war.names[ally] ?? { tag: '', name: '' };

const pactOf = (war: War, ally: number): number => {
  const pact = war.pacts.find(({ ok, off, from, to }) => ok && !off && (from === ally || to === ally));
  return pact ? pact.from + pact.to - ally : 0;
};
/** They fight on the same side. Whoever has no alliance has no friends either. */
export const friends = (war: War, a: number, b: number): boolean =>
  a === b || (a !== 0 && b !== 0 && pactOf(war, a) === b);

/** Bands that fight just now. */
export const inBattle = ({ waves }: War): ReadonlySet<number> =>
  new Set(waves.flatMap(({ refs }) => refs.flat().map(([band]) => band)));

export function lordIn(war: War, account: number): LordWar {
  const known = war.lords[account];
  if (known) return known;
  const fresh = {
    ally: 0,
    fallen: [],
    sore: {},
    part: [false, false] as LordWar['part'],
    seals: 0,
    due: 0,
    dueAt: 0,
    tries: { day: '', n: 0 },
    delveAt: 0,
  };
  war.lords[account] = fresh;
  return fresh;
}

export function plansOf(war: War, ally: number): Plans {
  return (war.plans[ally] ??= { atk: [null, null], def: [[], []], joined: [] });
}

export function deedOf(war: War, { lord, ally, keep }: Band, { id, f }: Soldier): Deed {
  const known = war.deeds.find((one) => one.lord === lord && one.hero === id && one.keep === keep);
  if (known) return known;
  const deed = { lord, ally, keep, hero: id, name: f.name, stone: 0, kills: 0, won: 0 };
  war.deeds.push(deed);
  return deed;
}

export function tallyOf(war: War, ally: number, keep: KeepId): Tally {
  const known = war.tally.find((one) => one.ally === ally && one.keep === keep);
  if (known) return known;
  const tally = { ally, keep, stone: 0, kills: 0, waves: 0 };
  war.tally.push(tally);
  return tally;
}

/** Those who guard a zone. */
export const postsAt = (war: War, keep: KeepId, zone: number): Post[] =>
  war.posts.filter((post) => post.keep === keep && post.zone === zone);
/** Squads that stand before a zone, the first in line first. */
export const lineAt = (war: War, keep: KeepId, zone: number, now: number): Squad[] =>
  war.squads
    .filter((squad) => squad.keep === keep && squad.zone === zone && squad.st === 'q' && squad.arr <= now)
    .sort((a, b) => a.arr - b.arr || a.id - b.id);

/** What has to be broken before a squad that came by that gate gets through. */
export function barrier({ zones, stone }: Keep, keep: KeepId, zone: number, entry: number): Pair | null {
  const kind = zoneKind(keep, zone);
  if (kind === 'hall') return stone;
  return (kind === 'in' ? zones[zone]?.ig[entry] : zones[zone]?.gate) ?? null;
}

export const isHeld = (war: War, keep: KeepId, zone: number): boolean =>
  (war.keeps[keep].zones[zone]?.own.length ?? 0) > 0 || postsAt(war, keep, zone).length > 0;

/** Remembers how heroes come home: they set out again as they are. */
export function bringHome(war: War, { lord, heroes }: Pick<Band, 'lord' | 'heroes'>): void {
  const worn = (lordIn(war, lord).worn ??= {});
  for (const { id, f, hp } of heroes) worn[id] = hp / f.hp;
}

/** Takes the fallen from their bands, tells their lords, and forgets bands without heroes. */
export function buryFallen(siege: Siege, keep: KeepId): void {
  const { war } = siege;
  for (const band of [...war.squads, ...war.posts]) {
    const dead = band.heroes.filter(({ hp }) => hp <= 0).map(({ id }) => id);
    if (band.keep !== keep || !dead.length) continue;
    band.heroes = band.heroes.filter(({ hp }) => hp > 0);
    const lord = lordIn(war, band.lord);
    lord.fallen = [...new Set([...lord.fallen, ...dead])];
    siege.hurt(band.lord, keep, dead);
  }
  war.squads = war.squads.filter(({ heroes }) => heroes.length > 0);
  war.posts = war.posts.filter(({ heroes }) => heroes.length > 0);
  for (const zone of war.keeps[keep].zones) zone.own = zone.own.filter(({ hp }) => hp > 0);
}
