import type { MuralLikes, MuralTop, SavedFace } from '../core/mural';
import type { AbyssOps, AllianceCoinOps, AllianceOps, AllianceProfile, AllianceSummary } from './records/alliance';
import type { ChatHistory, ChatOps } from './records/chat';
import type { CourtInfo, CourtOps, CourtReplay } from './records/court';
import type { FeedbackAnswer } from './records/feedback';
import type { FriendsInfo, FriendsOps } from './records/friends';
import type { GemOps, GemRecord } from './records/gems';
import type {
  KeepOps,
  KeepOverview,
  KeepState,
  KeepTape,
  KeepTapeEntry,
  KeepWarEntry,
  KeepWave,
  SameKeepState,
} from './records/keep';
import type { MarketInfo, MarketOps } from './records/market';
import type { ArenaRecord, FieldRecord, PvpOps } from './records/pvp';
import type { MoonBoard, WonderBoard } from './records/ranks';
import type { ReportList, WarReport } from './records/reports';
import type { TokenOps, TokenWalletOps } from './records/token';
import type { RaidEstimate, RivalList, WorldSnapshot } from './records/world';

/**
 * All that the page can ask the server: what each call takes and what it answers. The server must answer every row, so a
 * new one comes together with its operation.
 */

/** Nothing is needed, or nothing is to be told. */
type None = Readonly<Record<never, never>>;

/** It changes something: the page gives each a number, and the server acts on a number once. */
export interface Call<Args = None, Answer = None> {
  readonly args: Args;
  readonly answer: Answer;
}
/** To ask twice does no more than to ask once, as with all that only reads: it needs no number, and has a row in `LIGHT`. */
export interface Light<Args = None, Answer = None> extends Call<Args, Answer>, IsLight {}
interface IsLight {
  readonly light: true;
}

interface Party {
  readonly ids: readonly number[];
  readonly w: 0 | 1;
}
/** `hp`: how well each of the party is just now, which his last save doesn't know yet. */
interface Chosen extends Party {
  readonly moves?: readonly string[];
  readonly hp?: readonly number[];
}
interface Rally extends Party {
  /** Minutes. */
  readonly wait: number;
}
type World = { readonly world: number };
type Side = { readonly side: 'att' | 'def'; readonly tac: string };
type Token = { readonly token: string };

export interface Calls {
  // Accounts
  passwordSignIn: Call<
    { readonly mode: 'login' | 'register'; readonly name: string; readonly pass: string } & {
      readonly age?: number;
      readonly steam?: string;
      readonly google?: string;
      readonly device?: string;
    },
    Token
  >;
  externalSignIn: Call<
    { readonly via: 'steam' | 'google'; readonly credential: string; readonly name?: string | undefined } & {
      readonly device?: string;
    },
    Token & { readonly name?: string }
  >;
  signOut: Light;
  changePassword: Call<{ readonly old: string; readonly pass: string }>;
  deleteAccount: Call<{ readonly name: string }>;
  /** Takes back what was asked under that number, and answers what has come of it: `back` if nothing has. */
  takeBack: Light<{ readonly number: string }>;
  myData: Light<None, { readonly account: unknown; readonly city: unknown; readonly records: unknown }>;
  pushToken: Light<
    { readonly off: true } | { readonly token: string; readonly prefs: object },
    { readonly ok?: boolean }
  >;

  // Notes that nobody waits for
  usageEvents: Light<{ readonly tid: string; readonly list: readonly unknown[] }>;
  forgetDevice: Light<{ readonly tid: string; readonly forget: true }>;
  /** Kind, message, stack, and the script with line and column. */
  errorReport: Light<{ readonly k: string; readonly m: string; readonly s: string; readonly f?: string }>;

  // The world
  fetchWorld: Light<None, WorldSnapshot>;
  foundCity: Call<{ readonly x: number; readonly y: number }, { readonly x: number; readonly y: number }>;
  /** Keeps a point of the Sky Isles for the city that the lord founds there now. */
  claimSkySite: Light<{ readonly x: number; readonly y: number }>;
  /** With the party that the plan of a raid begins with. */
  fetchRivals: Light<Partial<Chosen>, RivalList>;
  chatHistory: Light<None, ChatHistory>;
  moonBoard: Light<None, MoonBoard>;
  wonderRank: Light<None, WonderBoard>;

  // War
  /**
   * With a rally: for all who have joined it, and this party. Whoever calls one sets out after a `wait` of so many minutes. `trip`: for
   * a raid of his that is on its way.
   */
  fetchRaidEstimate: Light<
    Chosen & {
      readonly to: number;
      readonly part: string;
      readonly rally?: number;
      readonly wait?: number;
      readonly trip?: number;
      /** The raid on an ally whom they shall help: how it ends for him with them. */
      readonly help?: number;
    },
    RaidEstimate
  >;
  sendRaid: Call<Party & { readonly to: number; readonly part: string; readonly moves?: readonly string[] }>;
  sendBossAttack: Call<Party & { readonly tier: number }>;
  /** Against a city, or against the boss of a tier: then `to` is 0. */
  openRally: Call<
    Rally & { readonly to: number; readonly part: string; readonly moves?: readonly string[]; readonly tier?: number }
  >;
  openNestRally: Call<Rally & { readonly nest: number }>;
  joinRally: Call<Party & { readonly rally: number }>;
  sendHelp: Call<Party & { readonly to: number }>;
  sendCaravanSquad: Call<Party & { readonly mode: 'attack' | 'escort'; readonly caravan: number }>;
  recallMarch: Call<{ readonly march: number }>;
  sendScout: Call<{ readonly to: number }>;
  requestShield: Call<{ readonly kind: string }>;
  /** `key`: `m` and the march. */
  setTactic: Call<Side & { readonly key: string }>;
  setDefTactic: Call<Side>;
  /** With the key of a raid on its way for that one alone. */
  setDefMoves: Call<{ readonly def: readonly string[] | 'auto'; readonly raid?: string }>;
  fetchWarReports: Light<None, ReportList>;
  fetchWarReport: Light<{ readonly id: number }, WarReport>;

  // The War of Dominion; `keepOp` does what is done in it
  fetchKeepInfo: Light<None, KeepOverview>;
  /** `v`: the version that the page has, 0 at first. */
  keepStateFetch: Light<{ readonly keep: number; readonly v: number }, KeepState | SameKeepState>;
  loadKeepFight: Light<{ readonly id: number }, KeepWave>;
  /** `live` as long as that war goes on. */
  keepTapeFetch: Light<{ readonly week: string; readonly keep: number }, KeepTape>;
  fetchKeepTapes: Light<None, { readonly list: readonly KeepTapeEntry[] }>;
  fetchKeepWars: Light<None, { readonly list: readonly KeepWarEntry[] }>;
  /** How many diggers a member may have in a keep's mine. */
  setDigLimit: Call<{ readonly keep: number; readonly user: number; readonly n: number }>;

  // Gems
  gemInfo: Light<None, GemRecord>;
  gemSpend: Call<GemOps['gemSpend']>;
  gemHurry: Call<GemOps['gemHurry']>;

  // Alliances, and whom a lord wants to hear
  allyList: Light<None, { readonly list: readonly AllianceSummary[] }>;
  allyProfile: Light<{ readonly id: number }, AllianceProfile>;
  /** Minutes of the day at which the Boar Hunt begins. */
  huntTimesSave: Call<{ readonly times: readonly number[] }>;
  blockUser: Call<ChatOps['blockUser']>;
  reportUser: Call<ChatOps['reportUser']>;

  friendsList: Light<None, FriendsInfo>;
  xferInfo: Light<None, MarketInfo>;

  // Stone Sieges
  courtInfo: Light<None, CourtInfo>;
  courtReplay: Light<{ readonly id: number }, CourtReplay>;
  // Battles between the lords of the New Realm
  pvpArenaFight: Call<PvpOps['pvpArenaFight']>;
  pvpFieldSign: Call<PvpOps['pvpFieldSign']>;
  pvpFieldTactic: Call<PvpOps['pvpFieldTactic']>;
  pvpDeclare: Call<PvpOps['pvpDeclare']>;
  pvpGiveTitle: Call<PvpOps['pvpGiveTitle']>;
  pvpAskTitle: Call<PvpOps['pvpAskTitle']>;
  pvpShopBuy: Call<PvpOps['pvpShopBuy']>;
  loadArenaFight: Light<{ readonly id: number }, ArenaRecord>;
  loadFieldFight: Light<{ readonly id: number }, FieldRecord>;

  /** A look for tokens. */
  tokBuyOp: Call<{ readonly id: string }>;

  // The pictures of the city walls
  fetchMurals: Light<
    World & { readonly city?: number; readonly scope?: 'ally' },
    { readonly faces: readonly unknown[]; readonly lk: MuralLikes }
  >;
  saveMural: Light<
    World & {
      readonly panel: number;
      readonly face: number;
      readonly d: string;
      readonly fr: string;
      /** When it was painted, if it had to wait: what hangs there since then stays. */
      readonly t?: number;
    },
    /** Nobody else sees it: that very picture was taken down before. */
    Pick<SavedFace, 'hide'>
  >;
  muralReport: Call<
    World & { readonly city: number; readonly panel: number; readonly face: number; readonly reason: string } & {
      /** When the picture that he means was painted. */
      readonly t?: number | undefined;
    },
    { readonly hidden: boolean }
  >;
  muralLike: Call<World & { readonly city: number }, { readonly lk: MuralLikes }>;
  muralTop: Light<World, MuralTop>;
}

/** Calls of many kinds: what each `op` takes. One that answers something is a `Call` itself. */
export interface OpCalls {
  allyOp: AllianceOps;
  akceOp: AllianceCoinOps;
  abyssOp: AbyssOps;
  courtOp: CourtOps;
  friendsOp: FriendsOps;
  xferOp: MarketOps;
  keepOp: KeepOps;
  tokOp: TokenOps;
  tokWalletOp: TokenWalletOps;
  feedback: {
    list: Light<{ readonly dev: string }, FeedbackAnswer>;
    send: Call<
      { readonly cat: string; readonly text: string; readonly dev: string; readonly ctx: string },
      FeedbackAnswer
    >;
  };
}

type LightCall = { [N in CallName]: Calls[N] extends IsLight ? N : never }[CallName];
type LightOp = {
  [N in OpCallName]: { [O in OpOf<N>]: OpCalls[N][O] extends IsLight ? `${N}.${O}` : never }[OpOf<N>];
}[OpCallName];

export const LIGHT: Readonly<Record<LightCall | LightOp, true>> = {
  signOut: true,
  takeBack: true,
  myData: true,
  pushToken: true,
  usageEvents: true,
  forgetDevice: true,
  errorReport: true,
  fetchWorld: true,
  claimSkySite: true,
  fetchRivals: true,
  chatHistory: true,
  moonBoard: true,
  wonderRank: true,
  fetchRaidEstimate: true,
  fetchWarReports: true,
  fetchWarReport: true,
  fetchKeepInfo: true,
  keepStateFetch: true,
  loadKeepFight: true,
  keepTapeFetch: true,
  fetchKeepTapes: true,
  fetchKeepWars: true,
  gemInfo: true,
  allyList: true,
  allyProfile: true,
  friendsList: true,
  xferInfo: true,
  courtInfo: true,
  courtReplay: true,
  loadArenaFight: true,
  loadFieldFight: true,
  fetchMurals: true,
  saveMural: true,
  muralTop: true,
  'feedback.list': true,
  'courtOp.go': true,
  'courtOp.end': true,
  'courtOp.hold': true,
  'keepOp.delveEnd': true,
  'keepOp.delveHold': true,
  'tokWalletOp.portal': true,
};

type OpKind = { [N in OpCallName]: `${N}.${OpOf<N>}` }[OpCallName];

/**
 * What can be taken back or chosen anew at once, or asks for nothing but help. Whatever else changes something is taken to cost, and
 * only a press that was meant for it has the server do it.
 */
export const FREE: Readonly<Partial<Record<CallName | OpKind, true>>> = {
  setTactic: true,
  setDefTactic: true,
  setDefMoves: true,
  setDigLimit: true,
  pvpFieldTactic: true,
  'allyOp.assist': true,
  'friendsOp.add': true,
  'friendsOp.cancel': true,
};

export type CallName = keyof Calls;
/** Arguments that may be left out when the call needs none. */
export type CallArgs<N extends CallName> = None extends Calls[N]['args']
  ? [args?: Calls[N]['args']]
  : [args: Calls[N]['args']];

export type OpCallName = keyof OpCalls;
export type OpOf<N extends OpCallName> = keyof OpCalls[N] & string;
export type OpArgs<T> = T extends Call<infer Args, unknown> ? Args : T;
export type OpAnswer<T> = T extends Call<unknown, infer Answer> ? Answer : None;

type Refused<T> = { readonly err: string } & { readonly [K in keyof T]?: undefined };
/** An answer, or the code of a refusal; `net` means that the server couldn't be reached. */
export type Answered<T> = (T & { readonly err?: undefined }) | Refused<T>;
/** What a window needs to know of any answer. */
export interface Outcome {
  readonly err?: string | undefined;
}
