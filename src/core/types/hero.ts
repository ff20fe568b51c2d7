/** Everything the record keeps of one hero. Times are seconds of city time unless a line says otherwise. */

export type HeroTrait = 'normal' | 'greedy' | 'brave' | 'cautious' | 'loyal';
type HeroState = 'town' | 'moving' | 'busy' | 'hunting' | 'dead' | 'away' | 'gone';
export type Point = [x: number, z: number];

/** What a hero is up to; the fields beside `k` belong to the kind. */
export interface Goal {
  k: string;
  plot?: number;
  item?: string;
  i?: number;
  zone?: number;
  id?: number;
  go?: boolean;
  up?: number;
  seat?: number;
  [extra: string]: unknown;
}

export interface StoryLine {
  t: number;
  m: string;
  /** 1 a key memory, 2 the hero's one top-damage line. */
  p?: number;
}

/** Rates per minute of two running counters, and the counters at the last look. */
export interface Pace {
  kills: number;
  bosses: number;
  k0: number;
  b0: number;
  /** Minutes averaged so far. */
  n?: number;
  fk?: number;
  fb?: number;
}

export interface HeroMech {
  k: 'medic' | 'brawler' | 'flamer' | 'gunner';
  mk: number;
  /** Shield left, 0 to 1. */
  f: number;
  w?: number;
  hz?: number;
  /** Attacks since a brawler's last stomp. */
  n?: number;
}

export interface Hero {
  id: number;
  name: string;
  cls: string;
  trait: HeroTrait;
  level: number;
  xp: number;
  hp: number;
  gold: number;
  weapon: number;
  armor: number;
  potions: number;
  training: number;
  x: number;
  z: number;
  face: number;
  /** Way points still to walk: x, z, x, z and so on. */
  path: number[];
  state: HeroState;
  goal: Goal;
  /** Zone index, or a place: -1 town and walls, -2 world boss, -3 turtle, -4 horde, -5 the Depths. */
  zone: number;
  target: number;
  bag: number;
  tripKills: number;
  tripTime: number;
  timer: number;
  atkCd: number;
  happiness: number;
  unhappyTime: number;
  funTime: number;
  griefTime: number;
  kills: number;
  deaths: number;
  bossKills: number;
  earned: number;
  taxPaid: number;
  spent: number;
  arenaWins: number;
  joined: number;
  story: StoryLine[];

  // Gear, schooling and honours
  rank?: number;
  rune?: number;
  plus?: number;
  drill?: number;
  drillK?: number;
  fs?: number;
  fe?: number;
  titan?: number;
  /** Ancient item, legendary item, and the skin he wears, by id. */
  art?: string;
  leg?: string;
  skin?: string;
  glad?: number;
  pvpW?: number;
  pt?: number;
  /** Stamped with the Sovereign Seal of the Sky Keeps. */
  hk?: 1;
  mech?: HeroMech;
  /** Goods found and carried, by id. */
  goods?: Record<string, number>;
  mine?: HeroMine;

  // Skills: ids in the order learned, and when each is ready again
  sk?: string[];
  skT?: number[];
  /** The one ancient skill, and when it is ready again. */
  an?: string;
  anT?: number;
  /** A wind-up: the skill's place in `sk` (9 the ancient one), when it lands, and on which monster. */
  skW?: number;
  skA?: number;
  skM?: number;
  /** Guard: share of damage that gets through, and until when. Rage: extra share of damage, and until when. */
  gF?: number;
  gU?: number;
  rA?: number;
  rU?: number;
  cbT?: number;
  cbA?: number;
  /** Seconds of stun left. */
  stun?: number;

  // Body and mind
  st?: number;
  slT?: number;
  rs?: number;
  rb?: number;
  gb?: number;
  shun?: [zone: number, until: number];
  /** He came to a boss's call for help and goes for that boss first. */
  ft?: 1;
  /** A breather after a kill: until when, and the health it began with. */
  lull?: [until: number, hp: number];
  /** Server ms until which a hero who fell abroad can't be raised. */
  lock?: number;
  /** Server ms until which the hero is wounded; -1 until healed. */
  hurt?: number;
  reviveAt?: number;

  // Company
  /** A hired sword: share of his hero's attack that he adds to each hit, his health, and when he leaves; `d` a drone. */
  merc?: HeroMerc;
  party?: number;
  kin?: number;
  kx?: number;
  kg?: number;
  wed?: number;
  sp?: string;

  // Errands
  /** The monster that he fends off while he walks. */
  fend?: number;
  mis?: number;
  raid?: number;
  help?: string;
  dig?: { k: number; u: number };
  sale?: HeroSale;
  xc?: number;
  skyAsk?: number;
  warpNow?: number;
  stay?: number;
  /** Blessed by the City Stone until then; no new gift before. */
  tb?: number;

  // Rates for the summary of time away
  xpAcc?: number;
  xpRate?: number;
  xpN?: number;
  xz?: number;
  pc?: Pace;
}

interface HeroMerc {
  p: number;
  end: number;
  hp: number;
  max: number;
  d?: 1;
}

/** A digger's gear, what he found in the Depths, and why he goes there. */
export interface HeroMine {
  [field: string]: unknown;
  pace?: Pace;
  kit?: number;
  rig?: number;
  /** On his way to buy a kit before he digs; the place of his reason in `MINE_MOTIVES`. */
  go?: 1;
  why?: number;
  /** He doesn't think of digging before. */
  cd?: number;
  /** When he last lay dead in the Depths. */
  dd?: number;
  /** His last trip was a lucky one. */
  lk?: 1;
  /** The vein that he works on. */
  v?: number;
  /** What a kill would bring him, worked out at the mouth. */
  r?: number;
  /** Trips, and what they brought. */
  n?: number;
  veins?: number;
  gold?: number;
  ant?: number;
  mat?: number;
  /** Value of the ore in his bag. */
  ore?: number;
}

interface HeroSale {
  /** What he asks for himself, and the city time at which he stops waiting for a buyer. */
  ask?: number;
  until?: number;
  /** The number of the offer under way, 1 once he is free to leave, and who bids. */
  o?: number;
  go?: 1;
  b?: string;
  [field: string]: unknown;
}
