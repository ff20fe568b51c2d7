import type { Fighter, TimelineEntry } from './battle';
import type { Court } from './court';
import type { CubeState } from './cube';
import type { DungeonState } from './dungeon';
import type { Hero, Pace } from './hero';
import type { Monster } from './monster';

/**
 * The whole game is one record: the home city, with the city of the New Realm under `realm`.
 * It is plain JSON: no functions, no classes, no cycles. Optional fields are absent until a feature first needs them.
 * Times are seconds of city time unless a line says otherwise.
 */

export type LogKind = 'good' | 'bad' | 'info' | 'build' | 'hero' | 'boss' | 'arena';

interface LogEntry {
  t: number;
  msg: string;
  kind: LogKind;
}

export interface Plot {
  type: string | null;
  /** 0 while the first level is being built. */
  level: number;
  revenue: number;
  builtAt: number;
  /** `x` marks the one that the hired builder works on. */
  build?: { end: number; to: number; dur?: number; a?: string | number; x?: 1 };
  focus?: string;
}

export interface ZoneState {
  unlocked: boolean;
  bossTimer: number;
  bounty: number;
  kills: number;
  bossKills: number;
  spawnTimer: number;
  miniTimer?: number;
  elT?: number;
  moon?: boolean;
  moonT?: number;
  moonBossT?: number;
  help?: number;
  helpBoss?: number;
  sk?: number;
  skW?: number;
  skK?: number;
  skI?: number;
  skD?: number[];
  skC?: number;
  rivalT?: number;
  pace?: Pace;
}

export interface IncomeRecord {
  tax: number;
  shop: number;
  service: number;
  spent: number;
  upkeep: number;
  mis?: number;
  ore?: number;
  once?: number;
}

export interface Party {
  id: number;
  name: number;
  ids: number[];
  made: number;
  kills: number;
  bosses: number;
  elites?: number;
  lord?: boolean;
  z?: number;
  n?: number;
  k?: number;
  t?: number;
  rv?: number;
  ready?: number;
  dw?: number;
  dg?: number;
  ab?: number;
  dung?: number;
  pace?: Pace;
}

interface RaidRecord {
  timer: number;
  active: boolean;
  count: number;
  stolen: number;
  zone: number;
  wave: number;
  k?: number;
  ids?: number[];
  boss?: number;
  sk?: number;
  nb?: number;
  last?: { t: number; g: number; won: boolean };
}

export interface WorldBossRecord {
  timer: number;
  active: boolean;
  id: number;
  contrib: Record<string, number>;
  kills: number;
  kind: number;
  mech: number;
  shield: number;
  enraged: boolean;
  cn?: number;
  ci?: number;
  cast?: { i: number; at: number; ax: number; az: number; p?: number[] } | null;
  hp1?: number;
  lich?: { week: string; st: 0 | 1 | 2 | 3 };
}

interface LairRecord {
  timer: number;
  id: number;
  zone: number;
  grow: number;
  bounty: number;
  guarded?: number;
  destroyed?: number;
}

export interface LordRecord {
  pow?: number;
  heal?: number;
  wins?: number;
  loot?: number;
  losses?: number;
  taken?: number;
  grudge?: number;
  raided?: number;
  sieges?: number;
}

export interface SiegeRecord {
  active: boolean;
  lord: number;
  count: number;
  stolen: number;
  kills: number;
  wave: number;
  timer: number;
  won: number;
  lost: number;
}

export interface ArenaMatch {
  season: number;
  rival: string;
  won: boolean;
  ours: Fighter[];
  theirs: Fighter[];
  timeline: TimelineEntry[];
  reward: number;
  fame: number;
  ratingDelta: number;
  relic?: string | null;
  grand?: boolean;
}

export interface ArenaRecord {
  season: number;
  timer: number;
  rating: number;
  wins: number;
  losses: number;
  rivals: { name: string; rating: number; color: number }[];
  last: ArenaMatch | null;
  pending: boolean;
  picks: number[];
}

export interface Mission {
  id: number;
  kind: string;
  ti: number;
  level: number;
  dur: number;
  pay: number;
  prize: number;
  expire: number;
  heroes: number[];
  out: boolean;
  foe?: number;
  pw?: number;
  hold?: number;
  ready?: number;
  end?: number;
  lord?: boolean;
}

export interface MissionResult {
  t: number;
  kind: string;
  ti: number;
  ok: boolean;
  gold: number;
  share: number;
  names: string[];
  dead: string[];
  good?: string;
  foe?: number;
  ni?: number;
  rz?: string;
}

interface MissionBoard {
  list: Mission[];
  timer: number;
  done: number;
  failed: number;
  deaths: number;
  gold: number;
  lordDone?: number;
  last: MissionResult[];
}

interface CollectionRecord {
  kills: Record<string, number>;
  cls: Record<string, number>;
  tt: string[];
  rocket?: boolean;
  /** The title shown beside the city's name. */
  show?: string;
}

export interface CosmeticsRecord {
  own: string[];
  sel: Record<string, string>;
  skins?: string[];
  new?: string[];
}

export interface Legend {
  name: string;
  cls: string;
  level: number;
  rank: number;
  kills: number;
  bossKills: number;
  arenaWins: number;
  joined: number;
  retired: number;
}

export interface HomeRecord {
  o: number;
  r: number[];
  t: number;
  f?: number;
  e?: number;
  ct?: number;
}

export interface WeddingRecord {
  t: number;
  pairs: { a: number; b: number; p: number; e?: 1; c?: number }[];
  couples: { id: number; a: number; b: number; t: number; kids: number; next?: number; grow?: number }[];
  n: number;
  kids: number;
  fest?: number;
}

export interface ComboRun {
  k: string;
  x: number;
  z: number;
  zone: number;
  t0: number;
  n: number;
  a: number;
  b: number;
  p?: number;
  m?: number;
}

export interface CasinoRecord {
  /** Entry fee and jackpot that the lord set; absent while they follow the heroes' purses. */
  f?: number;
  j?: number;
  /** The automatic fee. */
  af?: number;
  /** What the treasury took of the fees. */
  house?: number;
  n: number;
  in: number;
  pot: number;
  big: number;
  bigWins: number;
  wins: number;
  topUp: number;
  paid: number;
  last?: { n: string; a: number; t: number; b?: 1 };
}

export interface HordeRecord {
  next: number;
  wave: number;
  /** The horde at the walls: the section it is after, its raiders, and what they did. */
  on?: { sec: number; ids: number[]; n: number; kills: number; stole: number; t0: number; fell?: number[] };
}

export interface WallRecord {
  lv: number;
  hp: number;
  sec?: number[];
  shut?: boolean;
  moat?: number;
  spike?: number;
  /** A gate has fallen. */
  broke?: number;
  /** Bit n is set while wall section n lies in ruins. */
  gap?: number;
  [extra: string]: unknown;
}

export interface MoonRecord {
  hi: number;
  p: number;
  kills: number;
  boss: number;
  seal: number;
  cos: string[];
  pn: number;
  pk: number;
}

export interface Reward {
  gold?: number;
  h1?: number;
  h6?: number;
  chest?: number;
  relic?: number | string;
  freeze?: number;
  ni?: number;
  sh?: number;
  goods?: Record<string, number>;
  coin?: number;
}

/** Gold for each minute that a reward counts, at home and in the New Realm. */
export type Worth = [home: number, realm: number];

export interface QuestRecord {
  id: string;
  goal: number;
  base: number;
  got?: 1;
  /** Noted when it was done. */
  worth?: Worth;
}

export interface DailyRecord {
  day?: string;
  dn?: number;
  got?: number;
  streak?: number;
  /** What the day's gift is worth; noted when the day began. */
  worth?: Worth;
  last?: string;
  freeze?: number;
  fz?: number;
  used?: number;
  rest?: { n: number; day: string; ok?: 1 };
  pk?: number;
  inv?: { h1?: number; h6?: number; chest?: number };
  sh?: number;
  quests?: QuestRecord[];
  qn?: number;
  ce?: number;
  cb?: number;
  week?: { key: string; quests: QuestRecord[]; chest?: 1; fresh?: 1; worth?: Worth };
  w0?: string;
  wr?: Reward;
  /** Gold that the home city and the New Realm made in the last absence, as long as nobody doubled it. */
  gain?: [home: number, realm: number];
  redo?: { g: [number, number]; n0: number; until: number };
  rn?: number;
  [extra: string]: unknown;
}

export interface CityEvent {
  id: string;
  until: number;
  heroes?: number[];
  cost?: number;
  level?: number;
  cls?: string;
  zone?: number;
  [extra: string]: unknown;
}

export interface VisitorRecord {
  end: number;
  zone: number;
  x: number;
  z: number;
  cd: number;
  kills: number;
  tgt?: number;
}

/** The Depths below the Miners' Guild: the open veins, and what they have given so far. */
export interface MineRecord {
  veins: { id: number; x: number; z: number; k: number; w: number; by?: number }[];
  id: number;
  /** When dug veins are replaced. */
  q: number[];
  kits: number;
  rigs: number;
  ant: number;
  last?: { n: string; a: string; t: number };
  gold: number;
  n: number;
  trips?: number;
  amb: number;
  orik: number;
  eter: number;
  /** Mining Bonus paid so far. */
  prim?: number;
  /** Ores a minute: Orichalcum as `kills`, Aetherite as `bosses`. */
  pace?: Pace;
}

export interface BazaarRecord {
  stalls: number[];
  opened: number;
  sales: number;
  tax: number;
}

export interface ZoneRule {
  m?: 1 | 2;
  cap?: number;
  ids?: number[];
}

export interface MechWorks {
  n: number;
  up: number;
  wreck: number;
  renew: number;
  gold: number;
  paid: number;
  sub?: number;
  off?: 1;
}

interface AbyssTrip {
  id: number;
  k: number;
  end: number;
  pid: number;
  need: number;
  ids: number[];
}

export interface PvpRecord {
  team: number[];
  tac: string;
  hill?: number;
  keep?: { t: [number, number]; b: number; d?: [number, number] };
  [extra: string]: unknown;
}

export interface Territory {
  own: number[];
  con?: number[];
  q?: number;
  r?: number;
  [extra: string]: unknown;
}

export interface City {
  v: number;
  /** 1 for the city of the New Realm; absent at home. */
  world?: number;
  rng: number;
  bell: boolean;
  bellSet: boolean;
  time: number;
  treasury: number;
  taxRate: number;
  priceMul: number;
  plots: Plot[];
  zones: ZoneState[];
  heroes: Hero[];
  monsters: Monster[];
  /** One counter for heroes, monsters and all else that has an id. */
  nextId: number;
  immigrateTimer: number;
  income: IncomeRecord;
  incomeHist: IncomeRecord[];
  minuteTimer: number;
  totals: {
    tax: number;
    shop: number;
    service: number;
    kills: number;
    bosses: number;
    deaths: number;
    arrived: number;
    left: number;
    lv?: number;
    selfRetired?: number;
    [extra: string]: number | undefined;
  };
  fameBonus: number;
  log: LogEntry[];
  edicts: Record<string, { until: number; readyAt: number }>;
  cd: Record<string, number>;
  arena: ArenaRecord;
  raid: RaidRecord;
  worldBoss: WorldBossRecord;
  lastSave: number;
  tutorial: number;
  relics: Record<string, number>;
  goods: Record<string, number>;
  /** Boss materials of the New Realm, by id. */
  mats?: Record<string, number>;
  /** Forgings done so far, by kind and tier. */
  forged?: Record<string, number>;
  offers: Record<string, number>;
  ads: Record<string, number>;
  missions: MissionBoard;
  achievements: Record<string, number>;
  col: CollectionRecord;
  cosm: CosmeticsRecord;
  projects: Record<string, number>;
  projB: Record<string, number>;
  legends: Legend[];
  lair: LairRecord;
  questV: number;
  geoV: number;
  ecoV: number;
  drillV: number;
  cityEvent: CityEvent | null;
  eventTimer: number;

  // Only on the home city
  realm?: City;
  active?: 1;
  /**
   * The last server event and the last order of its lord that it contains. `pg` is the page that gave the order; `was` has
   * the last ones of earlier pages.
   */
  sync?: { ev: number; ep: number | string; pg?: string; k?: number; was?: Record<string, number> };
  foes?: string[];

  inbox?: Hero[];
  warpReady?: number;
  warped?: number;
  parties?: Party[];
  homes?: Record<string, HomeRecord>;
  wed?: WeddingRecord;
  combos?: ComboRun[];
  visitor?: VisitorRecord | null;
  visits?: number;
  pace?: Pace;
  turtle?: { timer: number; id: number; kills: number; gone: number };
  guests?: { list: { id: number; end: number }[]; timer: number; next: number; total: number; spent: number };
  unpaidUntil?: number;
  retireAt?: number;
  /** Set while the hired builder is at work; the seconds booked on him, and the day they count for. */
  xbu?: number;
  xbd?: { day: string; s: number };
  guard?: { end: number; n: number; d?: boolean; cd: number; kills: number };
  lords?: LordRecord[];
  siege?: SiegeRecord;
  horde?: HordeRecord;
  wall?: WallRecord;
  wonders?: Record<string, number>;
  kk?: Court;
  pvp?: PvpRecord;
  zin?: DungeonState;
  kup?: CubeState;
  /** The New Realm city's place on the Sky Isles map. */
  sky?: { x: number; y: number };
  skyV?: number;
  /** Its place on the world map; `spot` names a founding place of the New Realm. */
  site?: { x: number; y: number; spot?: string };
  /** A title that the Realm Lord lent, until `end`. */
  throne?: { id: string; end: number };
  terr?: Territory;
  tes?: { i: number; id: string; lv: number; g: number }[];
  xfr?: Record<string, 'ok' | 'gone' | 'bad'>;
  xfo?: Record<string, Partial<Hero>>;
  fab?: MechWorks;
  zr?: Record<string, ZoneRule>;
  moonFree?: boolean;
  ocak?: { n: number; got: number; sz?: number; au?: number; ra?: number };
  assaultReady?: number;
  lastEvent?: string;
  innQ?: Hero[];
  innRest?: Hero[];
  innF?: number;
  bazaar?: BazaarRecord;
  aby?: AbyssTrip[];
  muster?: number;
  daily?: DailyRecord;
  gifts?: Record<string, unknown> | unknown[];
  bless?: number;
  buffs?: Record<string, number>;
  evPick?: Record<string, number>;
  evz?: MoonRecord;
  live?: number;
  goals?: Record<string, number>;
  rq?: number;
  cas?: CasinoRecord;
  age?: number;
  agePts?: number;
  ageTot?: number;
  ageTree?: Record<string, number>;
  ageFrom?: { b: number; w: number; l: number };
  ageHist?: {
    n: number;
    pts: number;
    hall: number;
    realm: number;
    heroes: number;
    top: number;
    legends: number;
    time: number;
  }[];
  seasonAw?: string[];
  mine?: MineRecord;
  /** Mining Bonus on sold ore, as a share. */
  minePrim?: number;
  rnight?: { wk: string; w: number; f: number; t: number };
  digN?: number;
  xb?: number;
  /** The advisor's lessons that its lord has had, a word each, or `-` when he needs none: so it goes on on any device. */
  taught?: string;
}
