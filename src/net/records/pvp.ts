import type { KeepId } from '../../core/tables/keep';
import type { FieldBattleInput } from '../../core/types/battle';
import type { Absence, FIELD_PRIZES, PvpTactic } from '../../game/online/pvp';
import type { RefusalIn } from '../refusals';

/** Battles between the lords of the New Realm: arena, fields, hills, throne. Times are server ms. */

export interface ArenaFoe {
  readonly id: number;
  /** League. */
  readonly lg: number;
  /** A Shadow Lord, led by the server. */
  readonly ai: boolean;
  readonly name: string;
  /** Of his alliance. */
  readonly tag?: string;
  /** Colour of his banner, 0 for none. */
  readonly banner: number;
  readonly power: number;
  readonly rating: number;
  /** Heroes. */
  readonly n: number;
  readonly face?: string;
}

export interface ArenaFight {
  readonly id: number;
  /** The player attacked. */
  readonly mine: boolean;
  /** By the attacker. */
  readonly won: boolean;
  /** Change of the attacker's rating. */
  readonly d: number;
  /** Account of the attacker. */
  readonly att: number;
  readonly attName: string;
  /** Account of the defender, 0 for a Shadow Lord. */
  readonly def: number;
  readonly defName: string;
  /** The player may take revenge for it. */
  readonly canRev: boolean;
  /** How strong the attacker's team was, if so. */
  readonly power?: number;
  /** It was for revenge. */
  readonly rev: boolean;
  readonly time: number;
}

/** Heroes of one lord who have been named for a battle and won't be there. */
interface AbsentHeroes {
  /** The lord, by number and name. */
  readonly id: number;
  readonly by: string;
  readonly n: number;
  readonly why: Absence;
}

interface Army {
  /** Alliance. */
  readonly id: number;
  readonly name: string;
  readonly tag?: string;
}

export interface FieldEntry {
  readonly id: number;
  /** The battle of the week, or one that was declared on an alliance or a hill. */
  readonly kind: 'week' | 'war' | 'hill';
  /** -1 for a battle that is about no hill. */
  readonly hill: number;
  readonly a: Army;
  /** Missing until an opponent is found. */
  readonly b?: Army;
  /** The player's side. */
  readonly mine: 'a' | 'b';
  /** When it begins. */
  readonly at: number;
  readonly state: 'open' | 'live' | 'done';
  /** Our side's tactic. */
  readonly tac: PvpTactic;
  /** Heroes who have signed up on our side. */
  readonly signed: number;
  /** The player's heroes among them. */
  readonly my: readonly number[];
  /** 1 by side `a`, 2 by side `b`; missing from one that is over because side `a` had declared it and didn't come. */
  readonly won?: 1 | 2;
  readonly end?: number;
  /** Who declared it. */
  readonly by?: string;
  /** How strong their lords are beside ours, or a hill's guards beside the best of those who attack them. */
  readonly k?: number;
  /**
   * If it began as things stand: how many would fight on our side, and how strong the others would be beside them; whom of the
   * allies' heroes it would miss, and how many of the player's own, whom his city knows better.
   */
  readonly come?: {
    readonly n: number;
    readonly k?: number;
    /** Those who have declared it can still name others: `k` goes by the best whom they can bring. */
    readonly could?: true;
    readonly out?: readonly AbsentHeroes[];
    readonly mine?: number;
    /** Whose they are. */
    readonly lords?: readonly (readonly [name: string, heroes: number])[];
    /** The best of some lords are among them, who were called up and not named. */
    readonly called?: true;
  };
  /** Others want the same hill at the same hour: whoever of them comes is met first. */
  readonly rivals?: true;
  /** The enemy is the rival of the week's Blood Feud: the points that victory would bring either side there; 0 while nobody knows. */
  readonly feud?: { readonly us: number; readonly them: number };
}

export interface HillState {
  readonly id: number;
  /** Who holds it; guards do while it is absent. */
  readonly ally?: Army;
  /** For how long they hold it. */
  readonly until: number;
  /** Until when nobody can declare war on it. */
  readonly safe: number;
  /** Number of the battle for it that is to come. */
  readonly fight?: number;
}

type ThroneTitle = 'builder' | 'hunter' | 'trader' | 'jester';

export interface ThroneState {
  /** The Lord of the Realm. */
  readonly lord?: { readonly name: string; readonly ally: { readonly tag: string } };
  /** It is the player. */
  readonly me: boolean;
  /** `user` is 0 while nobody holds it; `next`: when it may be given on. */
  readonly titles: readonly {
    readonly id: ThroneTitle;
    readonly user: number;
    readonly name: string;
    readonly until: number;
    readonly next: number;
  }[];
  /** Titles that others ask the player for. */
  readonly reqs: readonly { readonly title: ThroneTitle; readonly user: number; readonly name: string }[];
  /** The title that the player has asked for today. */
  readonly asked?: ThroneTitle;
}

export interface PvpState {
  /** League. */
  readonly lg: number;
  readonly rating: number;
  /** Fights in the arena that are left today. */
  readonly tickets: number;
  /** To be spent in the shop. */
  readonly honor: number;
  /** A War Drum strengthens his next battle. */
  readonly drum: boolean;
  /** Ratings at which the leagues begin, where they differ from their own. */
  readonly cuts?: readonly number[];
  /** Its number; one lasts a week. */
  readonly season: number;
  readonly seasonEnd: number;
  /** Fights won in it. */
  readonly w: number;
  /** Fights lost in it. */
  readonly l: number;
  /** Highest rating in it. */
  readonly best: number;
  /** League of the last season, -1 without one. */
  readonly lastLg: number;
  /** Whom he can fight. */
  readonly foes: readonly ArenaFoe[];
  /** His last ones. */
  readonly fights: readonly ArenaFight[];
  /** The best of the season. */
  readonly rank: readonly {
    readonly id: number;
    readonly lg: number;
    readonly tag?: string;
    readonly name: string;
    readonly w: number;
    readonly l: number;
    readonly rating: number;
    readonly face?: string;
  }[];
  /** His own place among all who have fought this season, if he has. */
  readonly place?: number;
  /** In the alliance; empty without one. */
  readonly role: string;
  /** How the best of the declared battles ended that have paid him today: another one brings only what it would bring more. */
  readonly paid?: keyof typeof FIELD_PRIZES;
  /** Gold for each minute of income that a battle brings: for a visit, on which he hasn't his city of the New Realm at hand. */
  readonly income?: number;
  /** Battles of his alliance. */
  readonly fields: readonly FieldEntry[];
  /** When the battle of the week begins. */
  readonly weekly: number;
  /** When his alliance may declare war again. */
  readonly declareAt: number;
  /** Those that it can declare war on, how many members they have, and how strong their lords are beside ours. */
  readonly allies: readonly (Army & { readonly n: number; readonly k?: number })[];
  readonly hills: readonly HillState[];
  /** The one that runs or comes next. */
  readonly hillDay: { readonly from: number; readonly to: number };
  readonly throne: ThroneState;
  /** Tickets bought today. */
  readonly bought: number;
  /** Colours that he owns. */
  readonly banners: readonly number[];
  /** The colour that flies, 0 for none. */
  readonly banner: number;
}

/** What has just happened; `err` says why it failed. */
export interface PvpPush {
  /** His fight is over, he was attacked, a battle of his alliance begins, his squad has fought for a keep, or something failed. */
  readonly k: 'fought' | 'defended' | 'field' | 'keep' | 'err';
  /** Number of the fight or battle. */
  readonly id?: number;
  /** By the player. */
  readonly won?: boolean;
  /** Who attacked him. */
  readonly name?: string;
  readonly keep?: KeepId;
  readonly err?: RefusalIn<'pvp'>;
}

// Recorded battles

export interface ArenaRecord {
  readonly input: FieldBattleInput;
  /** Account of the attacker. */
  readonly att: number;
  /** Account of the defender, 0 for a Shadow Lord. */
  readonly def: number;
  /** By the attacker. */
  readonly won: boolean;
  /** Change of the attacker's rating. */
  readonly d: number;
  /** The defender is a Shadow Lord. */
  readonly ai: boolean;
}

export interface FieldRecord {
  readonly input: FieldBattleInput;
  /** By account: its side, the places of its fighters, its name. */
  readonly own: Readonly<Record<string, { readonly s: 0 | 1; readonly i: readonly number[]; readonly n: string }>>;
  readonly state: string;
  /** When it began. */
  readonly at: number;
  /** Server time for each second of the battle. */
  readonly ms: number;
  readonly kind: FieldEntry['kind'];
  /** -1 for a battle that is about no hill. */
  readonly hill: number;
}

/** Calls of the panel, each with what it takes. */
export interface PvpOps {
  /** `rev`: the fight to take revenge for, 0 for none. */
  pvpArenaFight: { readonly foe: number; readonly rev: number };
  /** Id 0 is this week's battle; no heroes withdraw the player's. */
  pvpFieldSign: { readonly id: number; readonly heroes: readonly number[] };
  pvpFieldTactic: { readonly id: number; readonly tac: PvpTactic };
  /** On an alliance or a hill, so many hours ahead; `hd`: on Hill Day. */
  pvpDeclare: ({ readonly to: number } | { readonly hill: number }) & { readonly hours: number; readonly hd: boolean };
  pvpGiveTitle: { readonly title: ThroneTitle } & ({ readonly name: string } | { readonly user: number });
  pvpAskTitle: { readonly title: ThroneTitle };
  pvpShopBuy: { readonly item: string; readonly hero?: number; readonly color?: number };
}
