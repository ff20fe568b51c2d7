import { hillDayWindow } from '../core/calendar';
import { inWords } from '../core/i18n';
import { GUESSES, NAME_LENGTH, PASSWORD_LENGTH } from '../core/lordname';
import { HOUR_MS, MINUTE_MS } from '../core/spans';
import { buildingName } from '../core/tables/buildings';
import {
  CITIES_LEAST,
  DELVE,
  keepWarWindow,
  SQUAD_HEROES,
  SQUADS_LORD,
  TRIES_A_DAY,
  ZONE_GUARDS,
} from '../core/tables/keep';
import { hoursText } from '../core/timefmt';
import { FREEZE_MAX } from '../game/goals/rewards';
import { OFFERS_MAX, TRANSFER_LEVEL_GAP } from '../game/heroes/transfer';
import {
  ABYSS_TRIPS,
  ALLY_FOUND,
  ALLY_NAME,
  ALLY_TAG_LENGTH,
  APPLICATIONS,
  INVITATIONS,
  LEFT_MS,
  LOST_DAYS,
} from '../game/online/alliance';
import { BAG_MAX, BUILDER_HALL } from '../game/online/gems';
import { FIELD_OWN, FIELD_SIDE, HILL_DAY_CALL, JEST_MS, TITLE_REST_MS } from '../game/online/pvp';
import { NEST_LORDS } from '../game/online/season';
import { ABYSS_CREW } from '../game/online/trips';
import {
  CARAVANS_MAX,
  ESCORTS_MAX,
  GUESTS_MAX,
  HOPELESS_RAIDS,
  PAIR_DAYS,
  PARTY_MAX,
  SCOUT_PAUSE_MS,
  SQUADS_MAX,
} from '../game/online/war';
import type { aby } from '../texts/en/aby';
import type { ally } from '../texts/en/ally';
import type { assist } from '../texts/en/assist';
import type { car } from '../texts/en/car';
import type { fb } from '../texts/en/fb';
import type { fr } from '../texts/en/fr';
import type { gem } from '../texts/en/gem';
import type { hunt } from '../texts/en/hunt';
import type { keepmap } from '../texts/en/keepmap';
import type { kk } from '../texts/en/kk';
import type { lv } from '../texts/en/lv';
import type { mural } from '../texts/en/mural';
import type { nest } from '../texts/en/nest';
import type { net } from '../texts/en/net';
import type { pvp } from '../texts/en/pvp';
import type { scout } from '../texts/en/scout';
import type { sky } from '../texts/en/sky';
import type { tok } from '../texts/en/tok';
import type { uiset } from '../texts/en/uiset';
import type { war } from '../texts/en/war';
import type { wb } from '../texts/en/wb';
import type { world } from '../texts/en/world';
import type { xf } from '../texts/en/xf';
import type { CallName, OpCallName } from './calls';
import { FEEDBACK_LENGTH } from './records/feedback';
import { PRESENTS_A_DAY } from './records/friends';
import { DONATION_MIN } from './records/token';

/**
 * Why the server refuses something: a code, which is the end of a text's key. So a code without its text doesn't compile,
 * nor does one whose text has a `{place}` that nothing here fills.
 */

/** Where an area's codes have their texts: the first that knows a code tells it. */
export const REFUSAL_TEXTS = {
  account: ['net.err'],
  password: ['ui.acc.passErr'],
  feedback: ['fb.err'],
  site: ['world.place.err'],
  skySite: ['sky.place.err', 'world.place.err'],
  war: ['war.err', 'war.req'],
  caravan: ['car.err', 'war.err', 'war.req'],
  keep: ['keep.err'],
  court: ['kk.net.err'],
  pvp: ['pvp.err'],
  gems: ['gem.err'],
  token: ['tok.err'],
  wallet: ['tok.w.err', 'tok.err'],
  ally: ['ally.err'],
  hunt: ['hunt.err', 'ally.err'],
  abyss: ['aby.err', 'ally.err'],
  chat: ['ally.chatErr'],
  report: ['ally.report.err'],
  friends: ['fr.err'],
  market: ['xf.ui.err'],
} as const;
export type RefusalArea = keyof typeof REFUSAL_TEXTS;

type AnyCall = CallName | OpCallName;
type EachCall<T extends Readonly<Record<AnyCall, RefusalArea | 'mural' | null>>> = T;

/**
 * In whose words the page tells why a call was refused; `null`: it goes on without an answer, whatever the code.
 */
type AreaOf = EachCall<{
  passwordSignIn: 'account';
  externalSignIn: 'account';
  changePassword: 'password';
  signOut: null;
  deleteAccount: null;
  takeBack: null;
  myData: null;
  pushToken: null;
  usageEvents: null;
  forgetDevice: null;
  errorReport: null;
  feedback: 'feedback';

  fetchWorld: null;
  fetchRivals: null;
  foundCity: 'site';
  claimSkySite: 'skySite';
  moonBoard: null;
  wonderRank: null;

  fetchRaidEstimate: 'war';
  sendRaid: 'war';
  sendBossAttack: 'war';
  openRally: 'war';
  openNestRally: 'war';
  joinRally: 'war';
  sendHelp: 'war';
  sendCaravanSquad: 'caravan';
  recallMarch: 'war';
  sendScout: 'war';
  requestShield: 'war';
  setTactic: null;
  setDefTactic: null;
  setDefMoves: null;
  fetchWarReports: null;
  fetchWarReport: null;

  fetchKeepInfo: null;
  keepStateFetch: null;
  loadKeepFight: null;
  keepTapeFetch: null;
  fetchKeepTapes: null;
  fetchKeepWars: null;
  setDigLimit: 'keep';
  keepOp: 'keep';

  courtInfo: null;
  courtReplay: 'court';
  courtOp: 'court';

  pvpArenaFight: 'pvp';
  pvpFieldSign: 'pvp';
  pvpFieldTactic: 'pvp';
  pvpDeclare: 'pvp';
  pvpGiveTitle: 'pvp';
  pvpAskTitle: 'pvp';
  pvpShopBuy: 'pvp';
  loadArenaFight: null;
  loadFieldFight: null;

  gemInfo: null;
  gemSpend: 'gems';
  gemHurry: 'gems';
  tokBuyOp: 'token';
  tokOp: 'token';
  tokWalletOp: 'wallet';

  allyList: null;
  allyProfile: null;
  allyOp: 'ally';
  akceOp: 'hunt';
  huntTimesSave: 'hunt';
  abyssOp: 'abyss';
  chatHistory: null;
  blockUser: 'ally';
  reportUser: 'report';
  friendsList: null;
  friendsOp: 'friends';
  xferInfo: null;
  xferOp: 'market';

  fetchMurals: null;
  saveMural: 'mural';
  muralReport: 'mural';
  muralLike: 'mural';
  muralTop: 'mural';
}>;

type Texts = typeof aby &
  typeof ally &
  typeof assist &
  typeof car &
  typeof fb &
  typeof fr &
  typeof gem &
  typeof hunt &
  typeof keepmap &
  typeof kk &
  typeof lv &
  typeof mural &
  typeof nest &
  typeof net &
  typeof pvp &
  typeof scout &
  typeof sky &
  typeof tok &
  typeof uiset &
  typeof war &
  typeof wb &
  typeof world &
  typeof xf;

type Places<Text> = Text extends `${string}{${infer Place}}${infer Rest}`
  ? (Place extends `${infer Name}#${string}` ? Name : Place) | Places<Rest>
  : never;
type Values<Text> = Readonly<Record<Places<Text>, string | number>>;

/** What fills the places of their texts. */
export const REFUSAL_VALUES = {
  'net.err.name': NAME_LENGTH,
  'net.err.pass': PASSWORD_LENGTH,
  'net.err.locked': { n: GUESSES.minutes },
  'ui.acc.passErr.pass': PASSWORD_LENGTH,
  'ui.acc.passErr.wrong': { n: GUESSES.minutes },
  'ui.acc.passErr.limit': { n: GUESSES.minutes },
  'fb.err.short': { n: FEEDBACK_LENGTH.least },
  'war.err.many': { n: PARTY_MAX },
  'war.req.pair': { n: PAIR_DAYS },
  'war.req.hopeless': { n: HOPELESS_RAIDS },
  'war.req.max': { n: SQUADS_MAX },
  'war.req.few': { n: NEST_LORDS },
  'war.req.helpMax': { n: SQUADS_MAX },
  'war.req.helpFull': { n: GUESTS_MAX },
  'war.req.scoutCd': { n: SCOUT_PAUSE_MS / MINUTE_MS },
  'car.err.carEscMax': { n: SQUADS_MAX },
  'car.err.carFull': { n: ESCORTS_MAX },
  'fr.err.pair': { n: PRESENTS_A_DAY },
  'fr.err.carmax': { n: CARAVANS_MAX },
  'keep.err.closed': () => hoursText({ from: keepWarWindow(Date.now()).muster }),
  'ally.err.few': { n: CITIES_LEAST },
  'keep.err.few': { n: CITIES_LEAST },
  'keep.err.squads': { n: SQUADS_LORD },
  'keep.err.many': { max: SQUAD_HEROES },
  'keep.err.full': { n: ZONE_GUARDS },
  'keep.err.tries': { day: TRIES_A_DAY },
  'keep.err.four': () => ({ n: inWords(DELVE.n) }),
  'keep.err.passFull': { cap: DELVE.cap },
  'pvp.err.full': { n: FIELD_SIDE },
  'pvp.err.many': { n: FIELD_OWN },
  'pvp.err.hd': () => ({
    ...hoursText(hillDayWindow(Date.now())),
    least: HILL_DAY_CALL.to / HOUR_MS,
    most: HILL_DAY_CALL.from / HOUR_MS,
  }),
  'pvp.err.jest': { h: JEST_MS / HOUR_MS },
  'pvp.err.thcd': { h: TITLE_REST_MS / HOUR_MS },
  'gem.err.freezeFull': { n: FREEZE_MAX },
  'gem.err.builderHall': () => ({ name: buildingName('townhall'), n: BUILDER_HALL }),
  'gem.err.bagFull': { n: BAG_MAX },
  'tok.err.least': { n: DONATION_MIN },
  'ally.err.cd': { h: LEFT_MS / HOUR_MS },
  'ally.err.name': ALLY_NAME,
  'ally.err.tag': { n: ALLY_TAG_LENGTH },
  'ally.err.hall': { n: ALLY_FOUND.hall },
  'ally.err.apps': { n: APPLICATIONS },
  'ally.err.invs': { n: INVITATIONS },
  'ally.err.asleep': { n: LOST_DAYS },
  'aby.err.week': { n: ABYSS_TRIPS.week },
  'aby.err.day': { n: ABYSS_TRIPS.day },
  'aby.err.crew': { n: ABYSS_CREW },
  'xf.ui.err.many': { n: OFFERS_MAX },
  'xf.ui.err.level': { gap: TRANSFER_LEVEL_GAP },
} satisfies { readonly [K in keyof Texts]?: Values<Texts[K]> | (() => Values<Texts[K]>) };

/** It has grown dearer since its lord read the price; the code brings the new one. */
export type Dearer = `dearer ${number}`;
/** `told`: his own city has refused the order, and has said why. */
type Anywhere = Dearer | 'told';

/** Codes that are told where an area has no text of its own for them. */
const REFUSALS_OF_ALL = { auth: 'net.err.expired', rate: 'net.err.limit', wait: 'net.err.limit' } as const;
/** The same for what is no refusal: how a call has fared on its way. */
export const REFUSALS_ANYWHERE = {
  ...REFUSALS_OF_ALL,
  net: 'net.err.net',
  server: 'net.err.server',
  silent: 'net.err.silent',
  begun: 'net.err.begun',
  back: 'net.err.back',
} as const;

/** Texts without places, and those that have their values. */
type Tellable = {
  [K in keyof Texts]: [Places<Texts[K]>] extends [never] ? K : K & keyof typeof REFUSAL_VALUES;
}[keyof Texts];
type CodeOf<Area extends RefusalArea> = Tellable extends infer Key
  ? Key extends `${(typeof REFUSAL_TEXTS)[Area][number]}.${infer Code}`
    ? Code
    : never
  : never;

/** The codes that an area's texts know. */
export type RefusalIn<Area extends RefusalArea> = CodeOf<Area> | keyof typeof REFUSALS_OF_ALL | Anywhere;
/** Why not, or an empty text when it is done. */
export type DoneOr<Area extends RefusalArea> = RefusalIn<Area> | '';
/** What an operation gives that answers nothing but why not. */
export type Verdict<Area extends RefusalArea> = { readonly err: RefusalIn<Area> } | { readonly err?: undefined };
/** The codes that the server may refuse a call with. Two of a sign-in lead to another form. */
export type RefusalOf<N extends AnyCall> = AreaOf[N] extends infer Area
  ? Area extends RefusalArea
    ? RefusalIn<Area> | (Area extends 'account' ? 'off' | 'new' : never)
    : Area extends 'mural'
      ? Extract<Tellable, `mural.err.${string}`> | 'auth'
      : string
  : never;
