import { WALL_ADDON_MAX } from '../../core/formulas/wall';
import { COURT_MAX_LV } from '../../core/tables/courtgrid';
import { RELICS } from '../../core/tables/relics';
import { HERO_LEVEL_MAX, RUNES_MAX } from '../../core/tables/tuning';
import { WONDER_MAX } from '../../core/tables/wonders';
import type { City, Plot } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';
import type { Monster } from '../../core/types/monster';
import { WORKSHOP_MAX } from '../court/court';
import type { Example, Most } from './clean';

/** The kinds of fields that a new city, a founder and a fresh monster lack: a saved one holds them so or not at all. */

type MayLack<T> = { [K in keyof T]-?: Record<never, never> extends Pick<T, K> ? K : never }[keyof T];
/** Complete for the fields that may be missing, but for those with a check of their own in `./mend` or `./migrate`. */
type Examples<T, Own extends keyof T = never> = {
  readonly [K in Exclude<MayLack<T>, Own>]: KindOf<T[K]>;
} & { readonly [K in keyof T]?: KindOf<T[K]> };
type KindOf<V> = V extends undefined
  ? never
  : V extends string
    ? string
    : V extends number
      ? number
      : V extends boolean
        ? boolean
        : V extends readonly unknown[]
          ? readonly Example[]
          : { readonly [name: string]: Example };
type OwnCheck = 'realm' | 'world' | 'inbox' | 'innQ' | 'innRest' | 'kup' | 'zin' | 'terr' | 'rq' | 'gifts';

const COUNTS = { '*': 0 };
const PACE = { '*': 0, calm: COUNTS };
const PARENT = { id: 0, name: '', cls: '', level: 0 };

export const HERO_MORE = {
  rank: 0,
  rune: 0,
  plus: 0,
  drill: 0,
  drillK: 0,
  fs: 0,
  fe: 0,
  titan: 0,
  glad: 0,
  pvpW: 0,
  pt: 0,
  hk: 0,
  art: '',
  leg: '',
  skin: '',
  an: '',
  sp: '',
  help: '',
  skW: 0,
  skA: 0,
  skM: 0,
  anT: 0,
  gF: 0,
  gU: 0,
  rA: 0,
  rU: 0,
  cbT: 0,
  cbA: 0,
  stun: 0,
  st: 0,
  slT: 0,
  rs: 0,
  rb: 0,
  gb: 0,
  ft: 0,
  lock: 0,
  hurt: 0,
  reviveAt: 0,
  party: 0,
  solo: 0,
  kin: 0,
  kx: 0,
  kg: 0,
  wed: 0,
  fend: 0,
  mis: 0,
  raid: 0,
  xc: 0,
  skyAsk: 0,
  warpNow: 0,
  stay: 0,
  tb: 0,
  hall: 0,
  xpAcc: 0,
  xpRate: 0,
  xpN: 0,
  xz: 0,
  dole: 0,
  outfit: 0,
  armed: 0,
  mech: { k: '', mk: 0, f: 0, w: 0, hz: 0, n: 0 },
  goods: COUNTS,
  mine: {},
  sk: [''],
  skT: [0],
  path: [0],
  shun: [0],
  lull: [0],
  merc: COUNTS,
  dig: COUNTS,
  sale: {},
  story: [{ t: 0, m: '', p: 0 }],
  pc: PACE,
} satisfies Examples<Hero>;

/** No hero has more than this, whatever his lord's client says. */
export const HERO_MOST = {
  level: HERO_LEVEL_MAX,
  training: 100,
  weapon: 9,
  armor: 9,
  rank: 9,
  rune: RUNES_MAX,
  plus: 30,
  drill: 1000,
  drillK: 1000,
  fs: 40,
  fe: 40,
  glad: 20,
} satisfies Partial<Record<keyof Hero, number>>;

/** Stages of a project that no treasury could pay any more. */
const PROJECT_MAX = 30;

/** The same for what makes a city's heroes strong or brings fame and prizes. */
export const CITY_MOST = {
  fameBonus: 1_000_000,
  arena: { rating: 3000 },
  relics: Object.fromEntries(RELICS.map(({ id, max }) => [id, max])),
  wonders: { '*': WONDER_MAX },
  projects: { '*': PROJECT_MAX },
  projB: { '*': PROJECT_MAX },
  wall: { moat: WALL_ADDON_MAX, spike: WALL_ADDON_MAX },
  kk: { lv: COURT_MAX_LV, ws: WORKSHOP_MAX },
  evz: { pk: 1_000_000 },
} satisfies Partial<Record<keyof City, number | Most>>;

export const MONSTER_MORE = {
  type: '',
  cls: '',
  nm: '',
  peace: false,
  dmgBy: COUNTS,
  moon: 0,
  life: 0,
  wx: 0,
  rx: 0,
  sk: 0,
  ag: 0,
  ax: 0,
  el: 0,
  ttl: 0,
  pots: 0,
  lord: 0,
  purse: 0,
  prey: 0,
  stun: 0,
  hv: 0,
  sl: 0,
  slk: 0,
  zh: 0,
  zf: 0,
  vU: 0,
  vF: 0,
  sec: 0,
  bn: COUNTS,
  path: [0],
} satisfies Examples<Monster>;

export const PLOT_MORE = { build: { end: 0, to: 0, dur: 0, x: 0 }, focus: '' } satisfies Examples<Plot>;
/** The castle's highest level, with room to spare. */
export const PLOT_LEVEL_MAX = 20;

export const CITY_MORE = {
  warpReady: 0,
  warped: 0,
  visits: 0,
  unpaidUntil: 0,
  retireAt: 0,
  xbu: 0,
  skyV: 0,
  assaultReady: 0,
  innF: 0,
  clock: 0,
  dusk: 0,
  muster: 0,
  bless: 0,
  live: 0,
  age: 0,
  agePts: 0,
  ageTot: 0,
  minePrim: 0,
  digN: 0,
  xb: 0,
  usual: 0,
  usualTax: 0,
  prizeMinute: 0,
  priceMinute: 0,
  great: 0,
  wonderDay: 0,
  allyPrice: 0,
  dare: { boss: 0, share: 0 },
  scouts: { zone: 0, learned: 0, share: 0 },
  moonFree: false,
  musterHunt: false,
  lastEvent: '',
  taught: '',
  foes: [''],
  seasonAw: [''],
  income: COUNTS,
  incomeHist: [COUNTS],
  calm: [COUNTS],
  takings: { s: 0, g: 0, days: [0] },
  mats: COUNTS,
  forged: COUNTS,
  relics: COUNTS,
  goods: COUNTS,
  wonders: COUNTS,
  buffs: COUNTS,
  evPick: COUNTS,
  goals: COUNTS,
  ageTree: COUNTS,
  achievements: COUNTS,
  projects: COUNTS,
  projB: COUNTS,
  offers: COUNTS,
  edicts: { '*': { until: 0, readyAt: 0 } },
  cd: COUNTS,
  ads: COUNTS,
  sync: { ev: 0, pg: '', k: 0, was: COUNTS, seen: COUNTS, lost: [''] },
  desk: {
    list: [{ k: '', rank: '', text: '' }],
    told: COUNTS,
    slips: COUNTS,
    losses: [{ k: '', w: 0, msg: '' }],
    heard: [0],
    lang: '',
  },
  daily: { worth: [0], quests: [{ worth: [0] }], week: { worth: [0], quests: [{ worth: [0] }] } },
  wall: { lv: 0, hp: 0, sec: [0], shut: false, moat: 0, spike: 0, broke: 0, gap: 0 },
  parties: [{ id: 0, name: 0, ids: [0], made: 0, kills: 0, bosses: 0 }],
  homes: { '*': { o: 0, r: [0], t: 0 } },
  wed: { t: 0, pairs: [{}], couples: [{}], cradles: [{ a: PARENT, b: PARENT }], n: 0, kids: 0 },
  combos: [{}],
  turtle: COUNTS,
  guests: { list: [{ id: 0, end: 0 }], timer: 0, next: 0, total: 0, spent: 0 },
  guard: { end: 0, n: 0, cd: 0, kills: 0 },
  lords: [COUNTS],
  siege: { lord: 0, count: 0, stolen: 0, kills: 0, wave: 0, timer: 0, won: 0, lost: 0 },
  horde: { next: 0, wave: 0, on: {} },
  missions: { list: [{}], last: [{}] },
  kk: { lv: 0, tl: COUNTS, L: { items: [{}], posts: [{}] }, P: [], g: [0], ws: 0, tm: { h: [0], w: [0], e: [''] } },
  kkWas: { so: 0, sk: 0 },
  sky: { x: 0, y: 0 },
  site: { x: 0, y: 0, spot: '' },
  throne: { id: '', end: 0, until: 0 },
  tes: [{ i: 0, id: '', lv: 0, g: 0 }],
  bazaar: { stalls: [0], opened: 0, sales: 0, tax: 0 },
  aby: [{ id: 0, k: 0, end: 0, pid: 0, need: 0, ids: [0] }],
  evz: { hi: 0, p: 0, kills: 0, boss: 0, seal: 0, cos: [''], pn: 0, pk: 0 },
  cas: { f: 0, j: 0, af: 0, house: 0, n: 0, in: 0, pot: 0, big: 0, bigWins: 0, wins: 0, topUp: 0, paid: 0 },
  mine: { veins: [{}], id: 0, q: [0], kits: 0, rigs: 0, ant: 0, gold: 0, n: 0, amb: 0, orik: 0, eter: 0 },
  col: { kills: COUNTS, cls: COUNTS, tt: [''], show: '' },
  cosm: { own: [''], sel: { '*': '' }, skins: [''], new: [''] },
  log: [{ t: 0, msg: '', kind: '', k: '' }],
  legends: [{ name: '', cls: '', level: 0 }],
  active: 0,
  ageFrom: COUNTS,
  ageHist: [COUNTS],
  ocak: COUNTS,
  fab: COUNTS,
  pace: PACE,
  xbd: { day: '', s: 0 },
  pvp: { team: [0], tac: '', hill: 0, keep: { t: [0], b: 0, d: [0] }, night: 0, due: COUNTS },
  visitor: { end: 0, zone: 0, x: 0, z: 0, cd: 0, kills: 0, tgt: 0 },
  rnight: { wk: '', w: 0, f: 0, t: 0 },
  zr: { '*': { m: 0, cap: 0, ids: [0] } },
  xfr: { '*': '' },
  xfo: { '*': {} },
} satisfies Examples<City, OwnCheck>;
