import type { Values, Words } from '../said';
import type { BuildingId } from '../tables/buildings';
import type { Fighter, TimelineEntry } from './battle';
import type { Court } from './court';
import type { CubeState } from './cube';
import type { DungeonState } from './dungeon';
import type { Hero, Pace } from './hero';
import type { Monster } from './monster';
import type { NewsDesk } from './news';

/**
 * The whole game is one record: the home city, with the city of the New Realm under `realm`.
 * It is plain JSON: no functions, no classes, no cycles. Optional fields are absent until a feature first needs them.
 * Times are seconds of city time unless a line says otherwise.
 */

export type EdictId = 'recruit' | 'festival' | 'amnesty' | 'war' | 'homeaid' | 'long' | 'grand';
export type LogKind = 'good' | 'bad' | 'info' | 'build' | 'hero' | 'boss' | 'arena';

export interface LogEntry {
  /** City time. */
  t: number;
  kind: LogKind;
  /** The key of its text. */
  k?: string;
  /** The values in it. */
  p?: Values;
  /** What goes on in the same line. */
  more?: Words;
  /**
   * The finished text, in the language that the lord played in then: all that a line of the last release has, and all that its
   * pages read. With the next release new lines come without it.
   */
  msg: string;
}

export interface Plot {
  /** Kind of building; null for an empty site. */
  type: BuildingId | null;
  /** 0 while the first level is being built. */
  level: number;
  /** Gold that it has brought in. */
  revenue: number;
  /** When it was placed. */
  builtAt: number;
  /** Its end, the new level, the seconds it takes, and the allies' help; `x`: the hired builder works on it. */
  build?: { end: number; to: number; dur?: number; a?: string | number; x?: 1 };
  /** Whom a Guild looks for: `melee`, `ranged` or `magic`. */
  focus?: string;
}

export interface ZoneState {
  /** Heroes may hunt there. */
  unlocked: boolean;
  /** Seconds to its boss. */
  bossTimer: number;
  /** Gold that the lord has promised for kills there. */
  bounty: number;
  /** Monsters that have fallen there. */
  kills: number;
  bossKills: number;
  /** Seconds to its next monster. */
  spawnTimer: number;
  /** Seconds to its next lesser boss. */
  miniTimer?: number;
  /** Seconds to its next elite. */
  elT?: number;
  /** The Crimson Moon stands over it. */
  moon?: boolean;
  /** Seconds to its next bolt, which brings creatures. */
  moonT?: number;
  /** Seconds to the Crimson Moon Lord. */
  moonBossT?: number;
  /** Until when the alliance helps there. */
  help?: number;
  /** The monster that it helps against. */
  helpBoss?: number;
  /** Its tension: the higher, the stronger its monsters and the richer their loot. */
  sk?: number;
  /** Seconds of the window in which kills are counted for it. */
  skW?: number;
  /** Kills in that window. */
  skK?: number;
  /** Seconds for which nobody has hunted there. */
  skI?: number;
  /** When heroes have died there lately. */
  skD?: number[];
  /** The most tension that the lord allows. */
  skC?: number;
  /** Seconds to the next party of a rival lord. */
  rivalT?: number;
  /** Kills a minute, for the summary of time away. */
  pace?: Pace;
}

export interface IncomeRecord {
  /** Share of what heroes earn by hunting and digging. */
  tax: number;
  /** What they pay for wares. */
  shop: number;
  /** What they pay for beds, beer and schooling, and all prizes. */
  service: number;
  /** By the lord. */
  spent: number;
  /** Of buildings and guards. */
  upkeep: number;
  /** From missions. */
  mis?: number;
  /** The part of the tax that comes from the Depths. */
  ore?: number;
  /** The part that won't come again: prizes and finds. */
  once?: number;
  /** The part of trade that heroes paid with gold that the lord had given them. */
  back?: number;
  /** Part of `spent` that nobody ordered: bonuses, aid, purchases of the Steward. */
  dues?: number;
  /** Part of `dues` that went to heroes for nothing in return. */
  aid?: number;
  /** What lies in the heroes' purses in the end, without what the lord has given them. */
  purses?: number;
  /** The part of trade that one great purchase has put on top of the usual. */
  great?: number;
  /** The same of the tax on a boss's purse. */
  greatTax?: number;
  /** What the half hour before it had earned a minute. */
  before?: number;
  /** Worth of what heroes sold, before tax. */
  sold?: number;
  /** What its heroes and guests could be expected to spend then. */
  ref?: number;
}

export interface Party {
  id: number;
  /** Stands for its two words: the first in hundreds, the second in what is left. */
  name: number;
  /** Its leader first. */
  ids: number[];
  /** When it was formed. */
  made: number;
  /** Monsters that it has brought down. */
  kills: number;
  bosses: number;
  elites?: number;
  /** The lord has put it together: it stays together. */
  lord?: boolean;
  /** Zone of the trip under way. */
  z?: number;
  /** How many set out on it. */
  n?: number;
  /** Kills on it. */
  k?: number;
  /** When it began. */
  t?: number;
  /** A priest has raised somebody on it. */
  rv?: number;
  /** When a muster no longer waits for the late. */
  ready?: number;
  /** The mission for which it gathers. */
  dw?: number;
  /** The mission that it is on. */
  dg?: number;
  /** Its trip to the Abyss. */
  ab?: number;
  /** Dungeons cleared. */
  dung?: number;
  /** Kills a minute, for the summary of time away. */
  pace?: Pace;
}

interface RaidRecord {
  /** Seconds to the next one. */
  timer: number;
  active: boolean;
  /** Raiders, their boss among them. */
  count: number;
  /** Gold, in this raid. */
  stolen: number;
  /** Where they came from. */
  zone: number;
  /** Raids so far. */
  wave: number;
  /** How far the city has grown into the late game, 0 to 1. */
  k?: number;
  ids?: number[];
  /** The monster that leads them. */
  boss?: number;
  /** What the thief took; absent until he has tried. */
  sk?: number;
  /** Raids since the last with a boss. */
  nb?: number;
  /** The last one that cost gold. */
  last?: { t: number; g: number; won: boolean };
}

export interface WorldBossRecord {
  /** Seconds until he comes, or until he leaves. */
  timer: number;
  active: boolean;
  /** His monster. */
  id: number;
  /** Damage by hero. */
  contrib: Record<string, number>;
  /** World bosses killed so far. */
  kills: number;
  /** Which one comes. */
  kind: number;
  /** Seconds to his next trick. */
  mech: number;
  /** What is left of the one that he has raised. */
  shield: number;
  /** He has less than a third of his health. */
  enraged: boolean;
  /** Seconds to his next cast. */
  cn?: number;
  /** Place of the last one among his casts. */
  ci?: number;
  /** The one that he winds up: when it lands, and where. */
  cast?: { i: number; at: number; ax: number; az: number; p?: number[] } | null;
  /** Health of a middling hero when he came. */
  hp1?: number;
  /** The Black Lich: the Friday that he is called for, and whether he waits, fights or is gone. */
  lich?: { week: string; st: 0 | 1 | 2 | 3 };
}

interface LairRecord {
  /** Seconds to the next one. */
  timer: number;
  /** Its monster; -1 without one. */
  id: number;
  zone: number;
  /** Seconds that it has stood. */
  grow: number;
  /** Gold that the lord has put on it. */
  bounty: number;
  /** Lairs that the town guard has cleared. */
  guarded?: number;
  /** Lairs that heroes have destroyed. */
  destroyed?: number;
}

export interface LordRecord {
  /** His power now. */
  pow?: number;
  /** Until when he is weakened. */
  heal?: number;
  /** Duels that he has won against heroes of the city. */
  wins?: number;
  /** Gold that he has taken, in duels and sieges. */
  loot?: number;
  /** Duels that he has lost. */
  losses?: number;
  /** Gold that heroes have taken from him. */
  taken?: number;
  /** How eager he is for revenge, 0 to 3. */
  grudge?: number;
  /** Assaults on him that went well. */
  raided?: number;
  /** That he has laid to the city. */
  sieges?: number;
}

export interface SiegeRecord {
  active: boolean;
  /** Place of the attacker among the rival lords. */
  lord: number;
  /** His fighters. */
  count: number;
  /** Gold that they have reached. */
  stolen: number;
  /** How many of them have fallen. */
  kills: number;
  /** Sieges so far. */
  wave: number;
  /** Seconds to the next one. */
  timer: number;
  /** Those that cost nothing. */
  won: number;
  /** Those that cost gold. */
  lost: number;
}

export interface ArenaMatch {
  /** Number of the match. */
  season: number;
  rival: string;
  won: boolean;
  ours: Fighter[];
  theirs: Fighter[];
  /** Blow by blow. */
  timeline: TimelineEntry[];
  /** Gold that it brought. */
  reward: number;
  fame: number;
  ratingDelta: number;
  /** The relic that was won. */
  relic?: string | null;
  /** The great tournament, which comes every few seasons. */
  grand?: boolean;
}

export interface ArenaRecord {
  /** Number of the next match. */
  season: number;
  /** Seconds until then. */
  timer: number;
  rating: number;
  wins: number;
  losses: number;
  rivals: { name: string; rating: number; color: number }[];
  /** The lord may watch it again. */
  last: ArenaMatch | null;
  /** He hasn't seen it yet. */
  pending: boolean;
  /** Heroes whom he has made champions. */
  picks: number[];
}

export interface Mission {
  id: number;
  kind: string;
  /** Place of its title among those of its kind. */
  ti: number;
  level: number;
  /** Seconds abroad. */
  dur: number;
  /** Gold for the treasury and the team. */
  pay: number;
  /** Gold that the lord has added. */
  prize: number;
  /** City time at which it leaves the board. */
  expire: number;
  /** Volunteers, and later the team. */
  heroes: number[];
  /** The team is abroad. */
  out: boolean;
  /** The rival lord whom an assault is for. */
  foe?: number;
  /** What a middling hero could do when a dungeon was found. */
  pw?: number;
  /** Nobody volunteers before. */
  hold?: number;
  /** Since when there are enough. */
  ready?: number;
  /** When the team comes home. */
  end?: number;
  /** He has sent it himself. */
  lord?: boolean;
}

export interface MissionResult {
  t: number;
  /** The same by the server's clock, where the city knows it: its own stands still for much of the night. */
  at?: number;
  kind: string;
  /** As in the mission. */
  ti: number;
  ok: boolean;
  /** For the treasury. */
  gold: number;
  /** For the team. */
  share: number;
  names: string[];
  /** Who didn't come home. */
  dead: string[];
  /** What they found. */
  good?: string;
  /** The rival lord whom an assault was for. */
  foe?: number;
  /** Fellowship Medals. */
  ni?: number;
  /** Whom the priest has raised. */
  rz?: string;
}

interface MissionBoard {
  list: Mission[];
  /** Seconds to the next one. */
  timer: number;
  done: number;
  failed: number;
  deaths: number;
  /** What the treasury has earned by them. */
  gold: number;
  /** Successes of teams that the lord has sent. */
  lordDone?: number;
  /** The newest first. */
  last: MissionResult[];
}

interface CollectionRecord {
  /** By kind of monster. */
  kills: Record<string, number>;
  /** The highest level that each class has reached. */
  cls: Record<string, number>;
  /** Titles that the city has earned, by id. */
  tt: string[];
  /** Rocketeers may arrive. */
  rocket?: boolean;
  /** The title shown beside the city's name. */
  show?: string;
}

export interface CosmeticsRecord {
  /** Looks that the city has. */
  own: string[];
  /** The one that each thing wears. */
  sel: Record<string, string>;
  /** Skins of classes. */
  skins?: string[];
  /** Not looked at yet. */
  new?: string[];
}

export interface Legend {
  name: string;
  cls: string;
  level: number;
  /** How often he was promoted. */
  rank: number;
  kills: number;
  bossKills: number;
  arenaWins: number;
  /** When he came to the city. */
  joined: number;
  /** When he retired. */
  retired: number;
}

export interface HomeRecord {
  /** The owner. */
  o: number;
  /** All who live there. */
  r: number[];
  /** City time at which it was begun. */
  t: number;
  /** Gold put aside for its next level. */
  f?: number;
  /** Since when it stands empty. */
  e?: number;
  /** When somebody last told of a talk on its porch. */
  ct?: number;
}

/** What a child takes from a hero. */
export type Parent = Pick<Hero, 'id' | 'name' | 'cls' | 'level'>;

export interface WeddingRecord {
  /** Seconds until heroes next grow fond of each other. */
  t: number;
  /** Who like each other, how much, whether they are engaged, and when they are next called to the chapel. */
  pairs: { a: number; b: number; p: number; e?: 1; c?: number }[];
  /** Since when they are married, their children, when the next one comes and when the one at home is grown. */
  couples: { id: number; a: number; b: number; t: number; kids: number; next?: number; grow?: number }[];
  /** Children at home whose parents' marriage has ended: its number, when they are grown, and who the parents were. */
  cradles?: { id: number; grow: number; a: Parent; b: Parent }[];
  /** Weddings so far. */
  n: number;
  /** Children so far. */
  kids: number;
  /** Until when the city celebrates. */
  fest?: number;
}

export interface ComboRun {
  /** Which combo, by id. */
  k: string;
  /** Where it takes place. */
  x: number;
  z: number;
  zone: number;
  /** When it began. */
  t0: number;
  /** Pulses so far. */
  n: number;
  /** The hero who began it. */
  a: number;
  /** The one who joined. */
  b: number;
  /** Strength of a pulse. */
  p?: number;
  /** The monster that it marks. */
  m?: number;
}

export interface CasinoRecord {
  /** Entry fee that the lord set; absent while it follows the heroes' purses. */
  f?: number;
  /** The most that the jackpot may hold, as the lord set it; absent while it follows the fee. */
  j?: number;
  /** The fee that follows the heroes' purses. */
  af?: number;
  /** What the treasury took of the fees. */
  house?: number;
  /** Plays so far. */
  n: number;
  /** Gold that heroes have put in. */
  in: number;
  /** The jackpot. */
  pot: number;
  /** The Grand Prize, which the lord fills. */
  big: number;
  /** How often it was won. */
  bigWins: number;
  /** How often anything was won. */
  wins: number;
  /** Gold that the treasury once paid where the jackpot fell short. */
  topUp: number;
  /** Gold paid out. */
  paid: number;
  /** Who won last, how much, when; `b` the Grand Prize. */
  last?: { n: string; a: number; t: number; b?: 1 };
}

export interface HordeRecord {
  /** City time at which one comes. */
  next: number;
  /** Hordes so far. */
  wave: number;
  /** The horde at the walls: the section it is after, its raiders, and what they did. */
  on?: { sec: number; ids: number[]; n: number; kills: number; stole: number; t0: number; fell?: number[] };
}

export interface WallRecord {
  /** Level, 1 to 5. */
  lv: number;
  /** Health that it has left. */
  hp: number;
  /** Health of each section. */
  sec?: number[];
  /** The lord has shut the gates. */
  shut?: boolean;
  /** Level of the moat. */
  moat?: number;
  /** Level of the spikes. */
  spike?: number;
  /** Set once a gate has fallen, until it is mended. */
  broke?: number;
  /** Bit n is set while wall section n lies in ruins. */
  gap?: number;
  [extra: string]: unknown;
}

export interface MoonRecord {
  /** The last part of the event that was handled. */
  hi: number;
  /** The period that runs, -1 for none. */
  p: number;
  /** Creatures of the moon that have fallen. */
  kills: number;
  /** Crimson Moon Lords that have fallen. */
  boss: number;
  /** Those of them that count for the seal. */
  seal: number;
  /** Looks won by it. */
  cos: string[];
  /** The period that `pk` counts for. */
  pn: number;
  /** Kills in it. */
  pk: number;
}

export interface Reward {
  /** Measured by what the city earns. */
  gold?: number;
  /** Speed-ups of an hour. */
  h1?: number;
  /** Speed-ups of six hours. */
  h6?: number;
  /** Master Weapon Chests. */
  chest?: number;
  /** How many, or which one it became. */
  relic?: number | string;
  /** Streak freezes. */
  freeze?: number;
  /** Fellowship Medals. */
  ni?: number;
  /** Shards of relics. */
  sh?: number;
  goods?: Record<string, number>;
  /** Gold as it is. */
  coin?: number;
}

/** Gold for each minute that a reward counts, at home and in the New Realm if there was one. */
export type Worth = [home: number, realm?: number];

export interface QuestRecord {
  id: string;
  /** How much is to be done. */
  goal: number;
  /** Where its counter stood at the beginning. */
  base: number;
  /** Its reward was taken. */
  got?: 1;
  /** Noted when it was done. */
  worth?: Worth;
}

export interface DailyRecord {
  /** The day that runs. */
  day?: string;
  /** Days on which the lord has played. */
  dn?: number;
  /** What was taken today, a bit each (`DAILY_FLAGS`). */
  got?: number;
  /** Days claimed in a row. */
  streak?: number;
  /** What the day's gift is worth; noted when the day began. */
  worth?: Worth;
  /** The day of the last gift. */
  last?: string;
  /** Streak freezes in hand. */
  freeze?: number;
  /** Days of this absence that streak freezes cover. */
  fz?: number;
  /** The same once the day's gift was taken. */
  used?: number;
  /** A broken streak that can be had back. */
  rest?: { n: number; day: string; ok?: 1 };
  /** When the second pack opens. */
  pk?: number;
  /** Speed-ups and chests in store. */
  inv?: { h1?: number; h6?: number; chest?: number };
  /** Shards of relics in hand. */
  sh?: number;
  /** Today's quests. */
  quests?: QuestRecord[];
  /** Daily quests claimed so far. */
  qn?: number;
  /** Edicts issued so far. */
  ce?: number;
  /** Rewards that he has decided on so far. */
  cb?: number;
  /** The week's quests; `fresh` until they have been looked through. */
  week?: { key: string; quests: QuestRecord[]; chest?: 1; fresh?: 1; worth?: Worth };
  /** The first day, on which there is no pace yet that weekly quests could measure. */
  w0?: string;
  /** What the wheel gave today. */
  wr?: Reward;
  /** How often chance has decided for him today. */
  turn?: number;
  /** Gold that the home city and the New Realm made in the last absence, as long as nobody doubled it. */
  gain?: [home: number, realm: number];
  /** The offer to have the gold of an absence once more: how much, tasks done at its beginning, and its end. */
  redo?: { g: [number, number]; n0: number; until: number };
  /** Such offers paid today. */
  rn?: number;
  [extra: string]: unknown;
}

export interface CityEvent {
  id: string;
  /** City time at which its card goes. */
  until: number;
  /** Whom it is about. */
  heroes?: number[];
  /** What the answer that costs something costs. */
  cost?: number;
  level?: number;
  cls?: string;
  zone?: number;
  /** The chance that decides how an answer turns out. */
  rng?: number;
  [extra: string]: unknown;
}

export interface VisitorRecord {
  /** When he leaves. */
  end: number;
  /** The hunting ground that he visits. */
  zone: number;
  x: number;
  z: number;
  /** Seconds to his next blow. */
  cd: number;
  kills: number;
  /** The monster that he is after. */
  tgt?: number;
}

/** The Depths below the Miners' Guild: the open veins, and what they have given so far. */
export interface MineRecord {
  /** Kind, work left, and who digs there. */
  veins: { id: number; x: number; z: number; k: number; w: number; by?: number }[];
  /** Number of the next vein. */
  id: number;
  /** When dug veins are replaced. */
  q: number[];
  /** Sold to diggers. */
  kits: number;
  /** Sold to diggers in mechs. */
  rigs: number;
  /** Antiques found. */
  ant: number;
  /** Who found the last antique, which, and when. */
  last?: { n: string; a: string; t: number };
  /** Worth of the ore dug. */
  gold: number;
  /** Veins dug. */
  n: number;
  /** Trips of diggers. */
  trips?: number;
  /** Ambushes on them. */
  amb: number;
  /** Orichalcum found. */
  orik: number;
  /** Aetherite found. */
  eter: number;
  /** Mining Bonus paid so far. */
  prim?: number;
  /** Ores a minute: Orichalcum as `kills`, Aetherite as `bosses`. */
  pace?: Pace;
}

export interface BazaarRecord {
  /** Who has each of them, -1 for nobody. */
  stalls: number[];
  /** Stalls rented so far. */
  opened: number;
  /** Gold that they took. */
  sales: number;
  /** What the treasury had of it. */
  tax: number;
}

export interface ZoneRule {
  /** 1 for picked heroes only, 2 closed; 0 stays open under the Crimson Moon, too. */
  m?: 0 | 1 | 2;
  /** The most heroes at once. */
  cap?: number;
  /** The picked ones. */
  ids?: number[];
}

export interface MechWorks {
  /** Mechs sold. */
  n: number;
  /** Raised to a higher mark. */
  up: number;
  /** Lost in fights. */
  wreck: number;
  /** Built anew. */
  renew: number;
  /** What heroes paid. */
  gold: number;
  /** What the city added. */
  paid: number;
  /** The city's share of the price, in percent. */
  sub?: number;
  /** Nobody new may buy one. */
  off?: 1;
}

interface AbyssTrip {
  id: number;
  /** Floor of the Abyss, 1 to 5. */
  k: number;
  /** When the party comes home. */
  end: number;
  /** The party, by its id. */
  pid: number;
  /** Strength that the floor asks for. */
  need: number;
  /** The heroes who went. */
  ids: number[];
}

export interface PvpRecord {
  /** Heroes for the arena. */
  team: number[];
  /** Their tactic. */
  tac: string;
  /** What hills of the alliance add to the city's taxes. */
  hill?: number;
  /** Sky Keeps: share of taxes to each (`t`), bonus of own ones (`b`), and gold due to each (`d`). */
  keep?: { t: [number, number]; b: number; d?: [number, number] };
  /** When the next Black Raid Night comes for the city, in server ms. */
  night?: number;
  /** Whom their lord has named for a battle, by id, and when it is, in server ms. */
  due?: Readonly<Record<string, number>>;
  [extra: string]: unknown;
}

export interface Territory {
  /** Hexes around the city by their place, its own first. */
  own: number[];
  /** Those that a neighbour claims, too. */
  con?: number[];
  /** Those of its own that a raid has won for a time. */
  won?: number[];
  /** Column of the city's own hex on the world map. */
  q?: number;
  /** Row of it. */
  r?: number;
  [extra: string]: unknown;
}

export interface City {
  /** Version of the record. */
  v: number;
  /** 1 for the city of the New Realm; absent at home. */
  world?: number;
  /** State of its chance. */
  rng: number;
  /** The alarm bell calls hunters home when a raid nears. */
  bell: boolean;
  /** The bell has had its first setting. */
  bellSet: boolean;
  /** Seconds since it was founded. */
  time: number;
  treasury: number;
  /** Share of what heroes earn. */
  taxRate: number;
  /** Factor on the prices of its services. */
  priceMul: number;
  /** Building sites, by their place. */
  plots: Plot[];
  zones: ZoneState[];
  heroes: Hero[];
  monsters: Monster[];
  /** One counter for heroes, monsters and all else that has an id. */
  nextId: number;
  /** Seconds until somebody may arrive. */
  immigrateTimer: number;
  /** Of the minute that runs. */
  income: IncomeRecord;
  /** Closed minutes, at most half an hour, the oldest first. */
  incomeHist: IncomeRecord[];
  /** Minutes that a copy of the city has lived without its lord: a time away goes on at their pace. */
  calm?: IncomeRecord[];
  /** Gold that the city has earned in the last `s` seconds, and in each of its lord's last days. */
  takings?: { s: number; g: number; days: number[] };
  /** Gold a minute that the city is used to. */
  usual?: number;
  /** The same of taxes alone, without what hills add to them. */
  usualTax?: number;
  /** Gold for each minute of income that a battle between lords brings. */
  prizeMinute?: number;
  /** The same that prices counted in minutes ask. */
  priceMinute?: number;
  /** Gold a minute that great purchases and bosses' purses bring, one now and then. */
  great?: number;
  /** Seconds left of the minute. */
  minuteTimer: number;
  /** Since it was founded. */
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
    gear?: number;
    runes?: number;
    selfRetired?: number;
    [extra: string]: number | undefined;
  };
  /** Fame earned by deeds. */
  fameBonus: number;
  log: LogEntry[];
  edicts: { [id in EdictId]?: { until: number; readyAt: number } };
  /** When deeds such as pouring oil are ready again. */
  cd: Record<string, number>;
  arena: ArenaRecord;
  raid: RaidRecord;
  worldBoss: WorldBossRecord;
  lastSave: number;
  /** Place in the chain of first goals; 999 and above at its end. */
  tutorial: number;
  /** How many of each. */
  relics: Record<string, number>;
  goods: Record<string, number>;
  /** Boss materials of the New Realm, by id. */
  mats?: Record<string, number>;
  /** Forgings done so far, by kind and tier. */
  forged?: Record<string, number>;
  /** What the Steward pays for each good, as a multiple of its value. */
  offers: Record<string, number>;
  /** Until when a good is advertised. */
  ads: Record<string, number>;
  missions: MissionBoard;
  /** Tier that each has reached. */
  achievements: Record<string, number>;
  /** What it has collected: kills, classes and titles. */
  col: CollectionRecord;
  /** Looks of its buildings and heroes. */
  cosm: CosmeticsRecord;
  /** Levels, by project. */
  projects: Record<string, number>;
  /** Those of them that went to the second branch. */
  projB: Record<string, number>;
  legends: Legend[];
  lair: LairRecord;
  /** Version of the chain of goals that it knows; an older one is brought up to date. */
  questV: number;
  /** The same of where its hunting grounds lie. */
  geoV: number;
  /** The same of its prices. */
  ecoV: number;
  /** The same of its drills. */
  drillV: number;
  cityEvent: CityEvent | null;
  /** Seconds to the next one. */
  eventTimer: number;

  // Only on the home city
  /** Server time at the beginning of its own clock, in ms. */
  clock?: number;
  /** Its lord has asked for a New Age: nobody sets out any more, and it begins once all are home. */
  dusk?: 1;
  /** The city of the New Realm. */
  realm?: City;
  /** Set while its lord looks at the New Realm. */
  active?: 1;
  /**
   * The server's last order and its lord's last order that it contains. `pg` is the page that gave the order; `was` has
   * the last ones of earlier pages, and `seen` the last of pages that he only looked at. `lost`: why orders that came without a save
   * could not be carried out, until he reads it.
   */
  sync?: {
    ev: number;
    ep: number | string;
    pg?: string;
    k?: number;
    was?: Record<string, number>;
    seen?: Record<string, number>;
    lost?: readonly string[];
  };

  /** Heroes on their way into this city. */
  inbox?: Hero[];
  /** When the Warp Machine is ready again. */
  warpReady?: number;
  /** How many have passed it. */
  warped?: number;
  parties?: Party[];
  /** Houses of heroes, by plot. */
  homes?: Record<string, HomeRecord>;
  /** Courting, couples and children. */
  wed?: WeddingRecord;
  combos?: ComboRun[];
  visitor?: VisitorRecord | null;
  /** How often a visitor came. */
  visits?: number;
  /** Kills a minute, for the summary of time away. */
  pace?: Pace;
  /** The Crystal Turtle: seconds to the next, its monster, those killed and those that got away. */
  turtle?: { timer: number; id: number; kills: number; gone: number };
  /** Guests of the inn or the motel, and the gold that they have left. */
  guests?: { list: { id: number; end: number }[]; timer: number; next: number; total: number; spent: number };
  /** Heroes are less content until then: the treasury couldn't pay the upkeep. */
  unpaidUntil?: number;
  /** When the next hero may retire by himself. */
  retireAt?: number;
  /** Set while the hired builder is at work. */
  xbu?: number;
  /** Seconds booked on the hired builder, and the day they count for. */
  xbd?: { day: string; s: number };
  /** The hired town guard. */
  guard?: { end: number; n: number; d?: boolean; cd: number; kills: number };
  /** The rival lords, by their place. */
  lords?: LordRecord[];
  siege?: SiegeRecord;
  /** Hordes that come for the wall. */
  horde?: HordeRecord;
  wall?: WallRecord;
  /** Stages, by id. */
  wonders?: Record<string, number>;
  /** Gold of a day by which the next stage is priced: that of when the last one was built. */
  wonderDay?: number;
  /** What an alliance cost when the castle was high enough to found one: so it stays in his first day. */
  allyPrice?: number;
  /** The Stone Court. */
  kk?: Court;
  /** What the next Stone Court takes over from that of an earlier age. */
  kkWas?: Partial<Court>;
  /** Arena team, and what hills and Sky Keeps bring. */
  pvp?: PvpRecord;
  /** Talisman Dungeons. */
  zin?: DungeonState;
  /** The Cube Realm. */
  kup?: CubeState;
  /** The New Realm city's place on the Sky Isles map. */
  sky?: { x: number; y: number };
  /** Version of that map. */
  skyV?: number;
  /** Its place on the world map; `spot` names a founding place of the New Realm. */
  site?: { x: number; y: number; spot?: string };
  /** A title that the Realm Lord lent, until `end`; `until` is the same moment as the server told it. */
  throne?: { id: string; end: number; until?: number };
  /** Land on the world map. */
  terr?: Territory;
  /** Improvements there: hex, kind, level, and the gold spent. */
  tes?: { i: number; id: string; lv: number; g: number }[];
  /** What became of heroes who changed their city, by the number of the deal. */
  xfr?: Record<string, 'ok' | 'gone' | 'bad'>;
  /** Heroes who have left, as the buyer gets them. */
  xfo?: Record<string, Partial<Hero>>;
  /** The Mech Works. */
  fab?: MechWorks;
  /** Who may hunt where, by zone. */
  zr?: Record<string, ZoneRule>;
  /** The Crimson Moon closes no hunting ground. */
  moonFree?: boolean;
  /** The Fellowship Hearth: medals in hand, medals earned, and levels of its upgrades. */
  ocak?: { n: number; got: number; sz?: number; au?: number; ra?: number };
  /** When the lord may attack a rival again. */
  assaultReady?: number;
  /** Never comes twice in a row. */
  lastEvent?: string;
  /** Travellers who wait at the inn. */
  innQ?: Hero[];
  /** Heroes who rest there. */
  innRest?: Hero[];
  /** The part of the next traveller who is on his way. */
  innF?: number;
  /** Stalls that heroes rent. */
  bazaar?: BazaarRecord;
  /** Trips to the Abyss. */
  aby?: AbyssTrip[];
  /** Until when heroes are called to the wall. */
  muster?: number;
  /** Only those who hunt are called, against monsters: nobody leaves a giant for them. */
  musterHunt?: boolean;
  /** Gifts, quests and streak of the lord's days. */
  daily?: DailyRecord;
  /** Presents of friends. */
  gifts?: Record<string, unknown> | unknown[];
  /** The weekend's blessing. */
  bless?: number;
  /** Until when goods do their work, by id. */
  buffs?: Record<string, number>;
  /** Standing answers to events; -1 for one that isn't shown. */
  evPick?: Record<string, number>;
  /** The Crimson Moon. */
  evz?: MoonRecord;
  /** The event of the week. */
  live?: number;
  /** The endless goals, and those of the New Realm that were reached ahead of their turn. */
  goals?: Record<string, number>;
  /** Place in the goals of the New Realm. */
  rq?: number;
  /** The Gambling Hall. */
  cas?: CasinoRecord;
  /** The New Age that runs. */
  age?: number;
  /** Points to spend. */
  agePts?: number;
  /** Points earned so far. */
  ageTot?: number;
  /** Levels, by node. */
  ageTree?: Record<string, number>;
  /** Bosses, world bosses and legends when it began. */
  ageFrom?: { b: number; w: number; l: number };
  /** Ages that have ended. */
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
  /** Awards of seasons that it has had. */
  seasonAw?: string[];
  /** Ready for talk in the streets: lords whom its people speak of. */
  foes?: string[];
  /** The Depths. */
  mine?: MineRecord;
  /** Mining Bonus on sold ore, as a share. */
  minePrim?: number;
  /** The last wave of the Black Raid Night: its week and number, the wave at which the city fell or 0, and when. */
  rnight?: { wk: string; w: number; f: number; t: number };
  /** Offered wage for diggers. */
  digN?: number;
  /** Until when a second builder is hired. */
  xb?: number;
  /** How near its heroes were to a fight with the boss who bars the way, in percent, when its lord left; no rule reads it. */
  dare?: { boss: number; share: number };
  /**
   * What its heroes had of the experience that this land asks for, and of the strength for the boss who waits there, in percent,
   * when its lord left; no rule reads it.
   */
  scouts?: { zone: number; learned: number; share?: number };
  /** The advisor's lessons that its lord has had, a word each, or `-` when he needs none: so it goes on on any device. */
  taught?: string;
  /** What its lord has yet to be told, and what he has been; no rule reads it. */
  desk?: NewsDesk;
}
