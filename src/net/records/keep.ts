import type { KeepFocus, KeepUpgrade } from '../../core/tables/keep';
import type { FieldBattleInput } from '../../core/types/battle';
import type { PvpTactic } from '../../game/online/pvp';
import type { PassageVerdict } from '../../game/vale/passage';
import type { RunSetup } from '../../game/vale/types';
import type { Call } from '../calls';

/** The war for the Sky Keeps. Keeps are 0 and 1, zones as in `KEEP_ZONES`, times server ms. */

export type KeepIndex = 0 | 1;
export type KeepWarState = 'idle' | 'muster' | 'war' | 'settle';
export type SquadState = 'march' | 'camp' | 'q' | 'fight' | 'home';
/** Health and its full measure. */
export type Health = readonly [hp: number, max: number];
/** The same of the City Stone, and until when it is sealed. */
export type StoneHealth = readonly [hp: number, max: number, seal: number];

interface KeepAlly {
  readonly id: number;
  readonly tag: string;
  readonly name: string;
}
interface Stance {
  readonly tac: PvpTactic;
  readonly focus: KeepFocus;
}

export interface KeepEvent {
  readonly t: number;
  readonly k:
    | 'muster'
    | 'gate'
    | 'zone'
    | 'held'
    | 'take'
    | 'end'
    | 'plan'
    | 'oil'
    | 'repair'
    | 'clash'
    | 'raid'
    | 'delveIn'
    | 'delve'
    | 'delveHeld';
  /** Without `kp` it concerns both keeps. */
  readonly a?: Readonly<Record<string, string | number>>;
}

export interface KeepZone {
  /** Defenders who stand, and their health. */
  readonly n: number;
  readonly hp: number;
  readonly max: number;
  /** Attackers in line, and the tag of the first. */
  readonly q: number;
  readonly qa?: string;
  /** The wave that is being fought. */
  readonly w?: number;
  readonly gate?: Health;
  /** Inner gates by their direction, and who waits there. */
  readonly ig?: readonly Health[];
  readonly iq?: readonly number[];
  /** When oil and repair are ready again. */
  readonly oil?: number;
  readonly fix?: number;
}

export interface KeepRecord {
  readonly id: KeepIndex;
  /** None while the Keep Guards hold it. */
  readonly owner: (KeepAlly & { readonly banner: number }) | null;
  readonly since: number;
  readonly lord?: string;
  readonly decree?: string;
  readonly nick?: string;
  readonly treasury: number;
  /** By `KEEP_UPGRADES`. */
  readonly lv: readonly number[];
  readonly stone: StoneHealth;
  /** Only outside of `idle`. */
  readonly zones?: readonly KeepZone[];
  readonly pass?: { readonly n: number; readonly hp: number; readonly max: number; readonly in: number };
  /** Fighters of the player's alliance in each zone, the passage last. */
  readonly our?: readonly number[];
}

export interface KeepSquad extends Stance {
  readonly id: number;
  readonly keep: KeepIndex;
  readonly zone: number;
  readonly st: SquadState;
  /** End of a march or a rest. */
  readonly at: number;
  readonly heroes: readonly number[];
  readonly n: number;
  readonly hp: number;
  readonly max: number;
  /** It came through the Hidden Passage, and counts for none of the lord's two. */
  readonly deep?: true;
}

export interface KeepLife {
  readonly keep: KeepIndex;
  readonly rooms: readonly {
    readonly i: number;
    readonly st: 'open' | 'down' | 'shut';
    readonly hp: number;
    readonly max: number;
  }[];
  readonly rows: readonly { readonly name: string; readonly dmg: number; readonly n: number }[];
  readonly cost: readonly number[];
  readonly decreed: boolean;
  readonly nicked: boolean;
}

export interface KeepMine {
  readonly keep: KeepIndex;
  readonly open: boolean;
  readonly gal: readonly (readonly [used: number, slots: number])[];
  readonly mine: readonly { readonly name: string; readonly until: number; readonly g: number }[];
  readonly max: number;
  readonly ore: number;
  readonly total: number;
  /** Thousandths of a PVN. */
  readonly est: number;
  readonly mul: number;
  /** Weeks of holding. */
  readonly hold: number;
  /** For officers. */
  readonly rows?: readonly {
    readonly name: string;
    readonly n: number;
    readonly ore: number;
    /** His account, for `setDigLimit`. */
    readonly u: number;
    readonly max: number;
  }[];
}

/** One answer for panel, map and live view. */
export interface KeepOverview {
  readonly now: number;
  readonly state: KeepWarState;
  readonly win: { readonly from: number; readonly to: number };
  readonly keeps: readonly KeepRecord[];
  readonly ally?: KeepAlly;
  readonly role?: string;
  /** The alliance has cities enough to attack. */
  readonly can: boolean;
  readonly cities: number;
  readonly bonus: number;
  readonly tax: readonly [number, number];
  readonly akce: number;
  readonly seals: number;
  readonly guards: readonly { readonly keep: KeepIndex; readonly zone: number; readonly heroes: readonly number[] }[];
  readonly squads: readonly KeepSquad[];
  readonly atk: readonly ((Stance & { readonly gate: number; readonly at: number }) | null)[];
  readonly join?: { readonly keep: KeepIndex; readonly heroes: readonly number[] };
  readonly joined: readonly number[];
  readonly def: readonly (readonly (Stance | null)[])[];
  readonly fallen: readonly number[];
  readonly life: readonly KeepLife[];
  readonly tries: number;
  readonly digOn: boolean;
  readonly dig: readonly KeepMine[];
  readonly pacts: readonly { readonly ally: KeepAlly; readonly ok: boolean; readonly mine: boolean }[];
  readonly foes?: readonly KeepAlly[];
  /** The player's way through the Hidden Passage, and when it must be handed in. */
  readonly delve?: { readonly keep: KeepIndex; readonly id: number; readonly dl: number };
  readonly delveAt?: number;
  readonly log: readonly KeepEvent[];
  readonly last?: { readonly owners: readonly (KeepAlly | null)[]; readonly took: readonly boolean[] };
  readonly rank: readonly {
    readonly tag: string;
    readonly name: string;
    readonly kp: KeepIndex;
    readonly stone: number;
    readonly kills: number;
    readonly waves: number;
  }[];
}

// The live view and the replay

export type KeepDefender = readonly [cls: string, hp: number, max: number, player: number, warden: 0 | 1];

export interface KeepState {
  readonly v: number;
  readonly now: number;
  readonly k: KeepIndex;
  /** How long a squad walks from its pier. */
  readonly gw: number;
  readonly war: { readonly state: KeepWarState; readonly from: number; readonly to: number };
  /** Place in `als`, -1 for none. */
  readonly owner: number;
  readonly als: readonly KeepAlly[];
  readonly pn: readonly string[];
  readonly stone: StoneHealth;
  /** Defenders stand in `d`, or as counts of heroes and wardens behind the fog. */
  readonly zones: readonly {
    readonly gate?: Health;
    readonly ig?: readonly Health[];
    readonly w?: number;
    readonly oil?: number;
    readonly fix?: number;
    readonly d?: readonly KeepDefender[];
    readonly fog?: 1;
    readonly n?: number;
    readonly wn?: number;
  }[];
  readonly squads: readonly {
    readonly id: number;
    readonly al: number;
    readonly gate: number;
    readonly zone: number;
    readonly st: SquadState;
    readonly t0: number;
    readonly arr: number;
    readonly n: number;
    readonly p?: string;
    readonly h?: readonly (readonly [cls: string, hp: number, max: number, mark?: number])[];
  }[];
  readonly waves: readonly (readonly [
    id: number,
    zone: number,
    start: number,
    end: number,
    entry: number,
    attacker: number,
  ])[];
  readonly log: readonly KeepEvent[];
  readonly my: readonly number[];
}

/** Nothing has changed since the version that was asked about. */
export interface SameKeepState {
  readonly same: 1;
  readonly now: number;
  readonly my: readonly number[];
}

export interface KeepWave {
  readonly id: number;
  readonly keep: KeepIndex;
  readonly zone: number;
  readonly entry: number;
  readonly at: number;
  /** Time of the war for each second of the battle. */
  readonly ms: number;
  readonly input: FieldBattleInput;
  /** By account: its side, the places of its fighters, its name. */
  readonly own?: Readonly<Record<string, { readonly s: 0 | 1; readonly i: readonly number[]; readonly n: string }>>;
  readonly state: 'live' | 'done';
}

export interface KeepTape {
  readonly k: KeepIndex;
  readonly from: number;
  readonly to: number;
  readonly end: number;
  readonly gw: number;
  readonly als: readonly KeepAlly[];
  readonly my: readonly number[];
  /** As `readRow` reads them. */
  readonly rows: readonly (readonly [t: number, row: readonly unknown[]])[];
}

export interface KeepTapeEntry {
  readonly id: number;
  readonly keep: KeepIndex;
  readonly zone: number;
  readonly s: 0 | 1;
  readonly at: number;
  readonly end: number;
  readonly won?: boolean;
  readonly a: string;
  readonly b: string;
}

export interface KeepWarEntry {
  readonly week: string;
  readonly owners: readonly (KeepAlly | null)[];
  readonly took: readonly boolean[];
  readonly from: number;
}

interface KeepTarget {
  readonly keep: KeepIndex;
}

type Wave = { readonly ok: true; readonly id: number };

/** What the server has found when it played a recording again; `sab` is what the City Stone has lost. */
export type KeepVerdict = Omit<PassageVerdict, 'guards'> & { readonly sab: number };

/** `keepOp` by its `op`. */
export interface KeepOps {
  go: KeepTarget & Stance & { readonly gate: number; readonly heroes: readonly number[] };
  guard: KeepTarget & { readonly zone: number; readonly heroes: readonly number[] };
  unguard: KeepTarget & { readonly zone?: number };
  recall: { readonly id: number };
  atk: KeepTarget & Stance & { readonly gate: number; readonly at: number };
  atkOff: KeepTarget;
  join: KeepTarget & { readonly heroes: readonly number[] };
  unjoin: object;
  order: KeepTarget & Stance;
  sq: Stance & { readonly id: number };
  def: KeepTarget & Stance & { readonly zone: number };
  oil: KeepTarget & { readonly zone: number; readonly g?: number };
  repair: KeepTarget & { readonly zone: number; readonly g?: number };
  pact: { readonly ally: number };
  pactOk: { readonly ally: number };
  pactNo: { readonly ally: number };
  upg: KeepTarget & { readonly kind: KeepUpgrade };
  decree: KeepTarget & { readonly text: string };
  nick: KeepTarget & { readonly text: string };
  raid: Call<{ readonly id: number }, Wave>;
  boss: Call<KeepTarget & Stance & { readonly heroes: readonly number[] }, Wave>;
  stamp: { readonly hero: number };
  delve: Call<KeepTarget & { readonly heroes: readonly number[] }, { readonly id: number; readonly run: RunSetup }>;
  /** The recording of an attempt; an empty one gives up. */
  delveEnd: Call<{ readonly id: number; readonly inp: readonly number[] }, { readonly res: KeepVerdict }>;
}
