import type { KeepFocus, KeepUpgrade } from '../../core/tables/keep';
import type { FieldBattleInput, Fighter } from '../../core/types/battle';
import type { PvpTactic } from '../../game/online/pvp';
import type { PassageVerdict } from '../../game/vale/passage';
import type { RunSetup } from '../../game/vale/types';
import type { Call, Light } from '../calls';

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
  /** How they fight. */
  readonly tac: PvpTactic;
  /** Whom or what they go for first. */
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
    /** On a camp; `won` says for whom it ended well. */
    | 'raid'
    | 'delveIn'
    | 'delve'
    | 'delveHeld';
  /** What its line is filled with. Without `kp` it concerns both keeps. */
  readonly a?: Readonly<Record<string, string | number>>;
}

export interface KeepZone {
  /** Defenders who stand. */
  readonly n: number;
  /** Health of them all. */
  readonly hp: number;
  readonly max: number;
  /** Power of them all. */
  readonly pw: number;
  /** Attackers in line. */
  readonly q: number;
  /** Tag of the first alliance in line. */
  readonly qa?: string;
  /** Number of the battle that goes on there. */
  readonly w?: number;
  readonly gate?: Health;
  /** Inner gates by their direction. */
  readonly ig?: readonly Health[];
  /** Attackers in line at each inner gate. */
  readonly iq?: readonly number[];
  /** When boiling oil is ready again. */
  readonly oil?: number;
  /** When a repair is ready again. */
  readonly fix?: number;
}

export interface KeepRecord {
  readonly id: KeepIndex;
  /** None while the Keep Guards hold it. */
  readonly owner: (KeepAlly & { readonly banner: number }) | null;
  /** When they took it. */
  readonly since: number;
  /** Its Sovereign: the leader of that alliance. */
  readonly lord?: string;
  /** What he has proclaimed. */
  readonly decree?: string;
  /** The epithet that he gave it. */
  readonly nick?: string;
  readonly treasury: number;
  /** Levels of its upgrades, by `KEEP_UPGRADES`. */
  readonly lv: readonly number[];
  /** The City Stone. */
  readonly stone: StoneHealth;
  /** Only outside of `idle`. */
  readonly zones?: readonly KeepZone[];
  /** The Hidden Passage: its guards, and how many teams are in it. */
  readonly pass?: { readonly n: number; readonly hp: number; readonly max: number; readonly in: number };
  /** Fighters of the player's alliance in each zone, the passage last. */
  readonly our?: readonly number[];
  /** Its squads that march on a gate, and when they are there. */
  readonly way?: readonly { readonly gate: number; readonly n: number; readonly at: number }[];
  /** Gold that an hour brings into its treasury from the cities of others; only its owners know. */
  readonly dues?: number;
}

export interface KeepSquad extends Stance {
  readonly id: number;
  readonly keep: KeepIndex;
  readonly zone: number;
  readonly st: SquadState;
  /** When its march or its rest ends. */
  readonly at: number;
  readonly heroes: readonly number[];
  /** Heroes who stand. */
  readonly n: number;
  /** Health of them all. */
  readonly hp: number;
  readonly max: number;
  /** It came through the Hidden Passage, and counts for none of the lord's two. */
  readonly deep?: true;
}

export interface KeepLife {
  readonly keep: KeepIndex;
  /** Rooms of the keep's bosses, from the first to the last. */
  readonly rooms: readonly {
    readonly i: number;
    readonly st: 'open' | 'down' | 'shut';
    readonly hp: number;
    readonly max: number;
    /** Who awaits a squad in the open one: its boss first. */
    readonly foes?: readonly Fighter[];
  }[];
  /** Who has struck the bosses this week: damage and tries. */
  readonly rows: readonly { readonly name: string; readonly dmg: number; readonly n: number }[];
  /** Gold for the next level of each upgrade. */
  readonly cost: readonly number[];
  /** This week's decree has been given. */
  readonly decreed: boolean;
  /** This week's epithet has been given. */
  readonly nicked: boolean;
}

export interface KeepMine {
  readonly keep: KeepIndex;
  /** It is being dug now. */
  readonly open: boolean;
  /** Its galleries. */
  readonly gal: readonly (readonly [used: number, slots: number])[];
  /** The player's diggers: until when they dig, and in which gallery. */
  readonly mine: readonly { readonly name: string; readonly until: number; readonly g: number }[];
  /** Diggers that he may have there. */
  readonly max: number;
  /** Dug by them this week. */
  readonly ore: number;
  /** Dug by all this week. */
  readonly total: number;
  /** What the player's ore is worth so far, in thousandths of a PVN. */
  readonly est: number;
  /** The part that is left to the holders; those who attack the keep get the rest. */
  readonly mul: number;
  /** Weeks for which they have held it. */
  readonly hold: number;
  /** Diggers and ore of each member, for officers. */
  readonly rows?: readonly {
    readonly name: string;
    /** Diggers at work. */
    readonly n: number;
    readonly ore: number;
    /** His account, for `setDigLimit`. */
    readonly u: number;
    /** Diggers that he may have there. */
    readonly max: number;
  }[];
}

/** One answer for panel, map and live view. */
export interface KeepOverview {
  readonly now: number;
  readonly state: KeepWarState;
  /** The war that runs or comes next. */
  readonly win: { readonly from: number; readonly to: number };
  readonly keeps: readonly KeepRecord[];
  readonly ally?: KeepAlly;
  /** The player's role in it. */
  readonly role?: string;
  /** The alliance has cities enough to attack. */
  readonly can: boolean;
  /** Its cities in the New Realm. */
  readonly cities: number;
  /** Share that its keeps add to the taxes of its members. */
  readonly bonus: number;
  /** Share of the player's taxes that goes to each keep. */
  readonly tax: readonly [number, number];
  /** The player's Alliance Coins. */
  readonly akce: number;
  /** Sovereign Seals in hand. */
  readonly seals: number;
  /** Heroes of the player who guard a keep. */
  readonly guards: readonly {
    readonly keep: KeepIndex;
    readonly zone: number;
    readonly heroes: readonly number[];
    /** Those of them who may still be posted elsewhere, though it is war: they have just taken the keep. */
    readonly free?: readonly number[];
  }[];
  /** The player's own. */
  readonly squads: readonly KeepSquad[];
  /** Plan of attack for each keep; `at` is minutes after the war begins. */
  readonly atk: readonly ((Stance & { readonly gate: number; readonly at: number }) | null)[];
  /** The plan that the player has joined, and with whom. */
  readonly join?: { readonly keep: KeepIndex; readonly heroes: readonly number[] };
  /** Members who have joined the plan for each keep. */
  readonly joined: readonly number[];
  /** Orders for the guards, by keep and zone. */
  readonly def: readonly (readonly (Stance | null)[])[];
  /** The player's heroes who have fallen in this war. */
  readonly fallen: readonly number[];
  /** Of the keeps that the alliance holds. */
  readonly life: readonly KeepLife[];
  /** The player's tries at keep bosses today. */
  readonly tries: number;
  /** There is a mine below the keeps. */
  readonly digOn: boolean;
  readonly dig: readonly KeepMine[];
  /** Agreed ones and offers; `mine` were offered by us. */
  readonly pacts: readonly { readonly ally: KeepAlly; readonly ok: boolean; readonly mine: boolean }[];
  /** Alliances that a pact could be offered to. */
  readonly foes?: readonly KeepAlly[];
  /** Others have a pact already. */
  readonly sworn?: true;
  /** The player's way through the Hidden Passage; it must be handed in by `dl`. */
  readonly delve?: {
    readonly keep: KeepIndex;
    readonly id: number;
    readonly dl: number;
    readonly heroes: readonly number[];
  };
  /** When he may go there again. */
  readonly delveAt?: number;
  /** Events of this war, or the last one. */
  readonly log: readonly KeepEvent[];
  /** The last war: who held each keep at its end, and whether it had changed hands. */
  readonly last?: { readonly owners: readonly (KeepAlly | null)[]; readonly took: readonly boolean[] };
  /** Alliances by what they did in it. */
  readonly rank: readonly {
    readonly tag: string;
    readonly name: string;
    /** The keep that they fought for. */
    readonly kp: KeepIndex;
    /** Damage to the City Stone. */
    readonly stone: number;
    readonly kills: number;
    /** Battles fought. */
    readonly waves: number;
  }[];
}

// The live view and the replay

export type KeepDefender = readonly [cls: string, hp: number, max: number, player: number, warden: 0 | 1];

export interface KeepState {
  /** Its version: whoever has it already is only told so. */
  readonly v: number;
  readonly now: number;
  /** Which keep. */
  readonly k: KeepIndex;
  /** Ms for which a squad walks from its pier to the gate. */
  readonly gw: number;
  readonly war: { readonly state: KeepWarState; readonly from: number; readonly to: number };
  /** Place in `als`, -1 for none. */
  readonly owner: number;
  /** Alliances, which other fields name by their place here. */
  readonly als: readonly KeepAlly[];
  /** Names of players, which defenders name by their place here. */
  readonly pn: readonly string[];
  readonly stone: StoneHealth;
  /** Defenders stand in `d`, or as counts behind the fog. */
  readonly zones: readonly {
    readonly gate?: Health;
    /** Inner gates by their direction. */
    readonly ig?: readonly Health[];
    /** Number of the battle that goes on there. */
    readonly w?: number;
    /** When boiling oil is ready again. */
    readonly oil?: number;
    /** When a repair is ready again. */
    readonly fix?: number;
    /** Defenders. */
    readonly d?: readonly KeepDefender[];
    readonly fog?: 1;
    /** Heroes behind the fog. */
    readonly n?: number;
    /** Wardens behind the fog. */
    readonly wn?: number;
  }[];
  readonly squads: readonly {
    readonly id: number;
    /** Place in `als`. */
    readonly al: number;
    /** The gate that it came by. */
    readonly gate: number;
    readonly zone: number;
    readonly st: SquadState;
    /** Beginning of its march or rest. */
    readonly t0: number;
    /** End of it. */
    readonly arr: number;
    /** Heroes who stand. */
    readonly n: number;
    /** Its lord; only friends know him. */
    readonly p?: string;
    /** Its heroes; only friends know them. */
    readonly h?: readonly (readonly [cls: string, hp: number, max: number, mark?: number])[];
  }[];
  /** Battles that go on; `entry` is the gate that the attackers came by, `attacker` a place in `als`. */
  readonly waves: readonly (readonly [
    id: number,
    zone: number,
    start: number,
    end: number,
    entry: number,
    attacker: number,
  ])[];
  readonly log: readonly KeepEvent[];
  /** The player's own squads. */
  readonly my: readonly number[];
}

/** Nothing has changed since the version that was asked about. */
export interface SameKeepState {
  readonly same: 1;
  readonly now: number;
  /** The player's own squads. */
  readonly my: readonly number[];
}

export interface KeepWave {
  readonly id: number;
  readonly keep: KeepIndex;
  readonly zone: number;
  /** The gate that the attackers came by. */
  readonly entry: number;
  /** When it begins. */
  readonly at: number;
  /** Time of the war for each second of the battle. */
  readonly ms: number;
  readonly input: FieldBattleInput;
  /** Two rivals have met before the zone, and its defenders took no part. */
  readonly clash?: true;
  /** Whether the first side wins it, as the server has judged; unknown once it has been broken off. */
  readonly won?: boolean;
  /** By account: its side, the places of its fighters, its name. */
  readonly own?: Readonly<Record<string, { readonly s: 0 | 1; readonly i: readonly number[]; readonly n: string }>>;
  readonly state: 'live' | 'done';
}

export interface KeepTape {
  /** Which keep. */
  readonly k: KeepIndex;
  /** The war's beginning. */
  readonly from: number;
  /** The war's end. */
  readonly to: number;
  /** The last moment that it holds. */
  readonly end: number;
  /** Ms for which a squad walks from its pier to the gate. */
  readonly gw: number;
  /** Alliances that took part. */
  readonly als: readonly KeepAlly[];
  /** The player's own squads. */
  readonly my: readonly number[];
  /** As `readRow` reads them. */
  readonly rows: readonly (readonly [t: number, row: readonly unknown[]])[];
}

export interface KeepTapeEntry {
  readonly id: number;
  readonly keep: KeepIndex;
  readonly zone: number;
  /** The player's side: 0 the attackers, 1 the defenders. */
  readonly s: 0 | 1;
  readonly at: number;
  readonly end: number;
  /** By the attackers; absent while it runs. */
  readonly won?: boolean;
  /** The attackers, as they are called. */
  readonly a: string;
  /** The defenders. */
  readonly b: string;
}

export interface KeepWarEntry {
  /** Day of the war, which names it. */
  readonly week: string;
  /** Who held each keep at its end. */
  readonly owners: readonly (KeepAlly | null)[];
  /** Whether it had changed hands. */
  readonly took: readonly boolean[];
  /** Its beginning. */
  readonly from: number;
}

interface KeepTarget {
  readonly keep: KeepIndex;
}

type Wave = { readonly ok: true; readonly id: number };

/**
 * What the server has found when it played a recording again; `sab` is what the stone has lost. `late`: he has won, but the war
 * was over by then, or the keep had changed hands, and his heroes are home.
 */
export type KeepVerdict = Omit<PassageVerdict, 'guards'> & { readonly sab: number; readonly late?: true };

export interface DelveRecording {
  readonly id: number;
  readonly inp: readonly number[];
}

/** `keepOp` by its `op`. */
export interface KeepOps {
  /** Sends a squad. */
  go: KeepTarget & Stance & { readonly gate: number; readonly heroes: readonly number[] };
  guard: KeepTarget & { readonly zone: number; readonly heroes: readonly number[] };
  unguard: KeepTarget & { readonly zone?: number };
  /** Calls a squad back. */
  recall: { readonly id: number };
  /** Plans an attack; `at` is minutes after the war begins. */
  atk: KeepTarget & Stance & { readonly gate: number; readonly at: number };
  /** Drops the plan. */
  atkOff: KeepTarget;
  /** Goes along with the plan. */
  join: KeepTarget & { readonly heroes: readonly number[] };
  unjoin: object;
  /** For all squads of the alliance there. */
  order: KeepTarget & Stance;
  /** For one squad. */
  sq: Stance & { readonly id: number };
  /** For the guards of a zone. */
  def: KeepTarget & Stance & { readonly zone: number };
  /** `g` is an inner gate. */
  oil: KeepTarget & { readonly zone: number; readonly g?: number };
  /** `g` is an inner gate. */
  repair: KeepTarget & { readonly zone: number; readonly g?: number };
  pact: { readonly ally: number };
  pactOk: { readonly ally: number };
  pactNo: { readonly ally: number };
  upg: KeepTarget & { readonly kind: KeepUpgrade };
  decree: KeepTarget & { readonly text: string };
  /** Gives the keep an epithet. */
  nick: KeepTarget & { readonly text: string };
  /** A squad strikes at the first rival in line at its gate. */
  raid: Call<{ readonly id: number }, Wave>;
  /** Strikes at the boss of the open room. */
  boss: Call<KeepTarget & Stance & { readonly heroes: readonly number[] }, Wave>;
  /** Marks a hero with a Sovereign Seal. */
  stamp: { readonly hero: number };
  /** Into the Hidden Passage. */
  delve: Call<KeepTarget & { readonly heroes: readonly number[] }, { readonly id: number; readonly run: RunSetup }>;
  /** The recording of an attempt; an empty one gives up. */
  delveEnd: Light<DelveRecording, { readonly res: KeepVerdict }>;
  /** What was played so far: should its lord never come back, he has left there. */
  delveHold: Light<DelveRecording>;
}
