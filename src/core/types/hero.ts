import type { Words } from '../said';
import type { Errand } from '../tables/errands';

/** Everything the record keeps of one hero. Times are seconds of city time unless a line says otherwise. */

export type HeroTrait = 'normal' | 'greedy' | 'brave' | 'cautious' | 'loyal';
type HeroState = 'town' | 'moving' | 'busy' | 'hunting' | 'dead' | 'away' | 'gone';
export type Point = [x: number, z: number];

/** What a hero is up to; the fields beside `k` belong to the kind. */
export interface Goal {
  k: Errand;
  /** The building. */
  plot?: number;
  /** What he buys or sells. */
  item?: string;
  /** The stall, by its place. */
  i?: number;
  /** The hunting ground. */
  zone?: number;
  /** The mission, dungeon or party that it belongs to. */
  id?: number;
  /** The team has set out: he is on its way. */
  go?: boolean;
  /** He goes home to have his house enlarged. */
  up?: number;
  /** His place on the porch. */
  seat?: number;
}

export interface StoryLine {
  /** City time. */
  t: number;
  /** What he tells; a line of the last release has only the finished text. */
  s?: Words;
  /** In the language that his lord played in then, for pages of the last release; with the next one new lines come without it. */
  m: string;
  /** 1 a key memory, 2 the hero's one top-damage line. */
  p?: number;
}

/** Rates per minute of two running counters, and the counters at the last look. */
export interface Pace {
  /** The first rate. */
  kills: number;
  /** The second rate. */
  bosses: number;
  /** The first counter at the last look. */
  k0: number;
  /** The second counter at the last look. */
  b0: number;
  /** Minutes averaged so far. */
  n?: number;
  /** Fraction of the first that an absence has left over for the next one. */
  fk?: number;
  /** The same of the second. */
  fb?: number;
  /** What a copy of the city has shown without its lord. */
  calm?: CalmPace;
}

/** The same rates of a city that is left alone. */
export interface CalmPace {
  readonly kills: number;
  readonly bosses: number;
  /** Of a hero: the experience that he gains a minute … */
  xp?: number;
  /** … and where he has hunted last. */
  readonly zone?: number;
}

export interface HeroMech {
  /** What it fights with. */
  k: 'medic' | 'brawler' | 'flamer' | 'gunner';
  /** Mark, 1 to 5. */
  mk: number;
  /** Shield left, 0 to 1. */
  f: number;
  /** It lies wrecked. */
  w?: number;
  /** When it was last hit. */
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
  /** Towards the next level. */
  xp: number;
  hp: number;
  /** His own purse. */
  gold: number;
  /** The part of it that his lord has given him. */
  dole?: number;
  /** His lord has paid for better gear: he buys that first. 1: the cheapest, runes among it; 2: a weapon or armour. */
  outfit?: 1 | 2;
  /** When his lord has paid for gear of his last. */
  armed?: number;
  /** Tier, 0 to 9. */
  weapon: number;
  /** Tier, 0 to 9. */
  armor: number;
  /** In his bag. */
  potions: number;
  /** Lessons at the Academy. */
  training: number;
  x: number;
  z: number;
  /** Where he looks, in radians. */
  face: number;
  /** Way points still to walk: x, z, x, z and so on. */
  path: number[];
  /** `away` is out of the city, `gone` has left it for good. */
  state: HeroState;
  goal: Goal;
  /** Zone index, or a place: -1 town and walls, -2 world boss, -3 turtle, -4 horde, -5 the Depths. */
  zone: number;
  /** The monster that he fights, -1 for none. */
  target: number;
  /** Worth of the loot that he carries home. */
  bag: number;
  /** On this trip. */
  tripKills: number;
  /** Seconds of this trip. */
  tripTime: number;
  /** Seconds that his present task still takes. */
  timer: number;
  /** Seconds to his next blow. */
  atkCd: number;
  /** 0 to 100. */
  happiness: number;
  /** Seconds for which he has been unhappy. */
  unhappyTime: number;
  /** Seconds of good spirits left after a pleasure. */
  funTime: number;
  /** Seconds for which he still mourns. */
  griefTime: number;
  kills: number;
  deaths: number;
  bossKills: number;
  /** Gold that he has earned so far. */
  earned: number;
  taxPaid: number;
  spent: number;
  arenaWins: number;
  /** When he came to the city. */
  joined: number;
  /** What he would tell of himself. */
  story: StoryLine[];

  // Gear, schooling and honours
  /** How often he was promoted, 0 to 2. */
  rank?: number;
  /** Power of the rune on his weapon, 0 to 10. */
  rune?: number;
  /** How far his weapon was enhanced at the anvil. */
  plus?: number;
  /** Master drills that he has done. */
  drill?: number;
  /** Those of them from before they grew harder. */
  drillK?: number;
  /** Steps at the Strength Hall. */
  fs?: number;
  /** Steps on the Endurance Track. */
  fe?: number;
  /** Level of his titan gear, 0 to 10. */
  titan?: number;
  /** Ancient item, by id. */
  art?: string;
  /** Legendary item, by id. */
  leg?: string;
  /** The clothes that he wears, by id. */
  skin?: string;
  /** Tier of his Gladiator Armour, 0 to 5. */
  glad?: number;
  /** Fights won against other lords' heroes. */
  pvpW?: number;
  /** Titles won there, a bit each. */
  pt?: number;
  /** Stamped with the Sovereign Seal of the Sky Keeps. */
  hk?: 1;
  mech?: HeroMech;
  /** Goods found and carried, by id. */
  goods?: Record<string, number>;
  /** What he is and has in the Depths. */
  mine?: HeroMine;

  // Skills
  /** Skills that he has learned, by id, in that order. */
  sk?: string[];
  /** When each of them is ready again. */
  skT?: number[];
  /** His one ancient skill, by id. */
  an?: string;
  /** When the ancient skill is ready again. */
  anT?: number;
  /** The skill that he winds up: its place in `sk`, 9 for the ancient one. */
  skW?: number;
  /** When that skill lands. */
  skA?: number;
  /** The monster that it is meant for. */
  skM?: number;
  /** Guard: share of damage that gets through. */
  gF?: number;
  /** Until when he guards. */
  gU?: number;
  /** Rage: extra share of damage. */
  rA?: number;
  /** Until when he rages. */
  rU?: number;
  /** He joins no combo before. */
  cbT?: number;
  /** Until when a combo binds him. */
  cbA?: number;
  /** Seconds of stun left. */
  stun?: number;

  // Body and mind
  /** Stamina, 0 to 100; full when absent. */
  st?: number;
  /** He doesn't get sleepy before. */
  slT?: number;
  /** Until when he is well rested. */
  rs?: number;
  /** What a night in his own home adds to that. */
  rb?: number;
  /** He doesn't gamble before. */
  gb?: number;
  /** A hunting ground that he avoids: he has fallen there, or was lonely and comes back only with others. */
  shun?: [zone: number, until: number, lonely?: 1];
  /** He came to a boss's call for help and goes for that boss first. */
  ft?: 1;
  /** A breather after a kill: until when, and the health it began with. */
  lull?: [until: number, hp: number];
  /** Server ms until which he, fallen abroad, can't be raised. */
  lock?: number;
  /** Server ms until which he is wounded; -1 until healed. */
  hurt?: number;
  /** When he can be raised. */
  reviveAt?: number;

  // Company
  /** A hired sword at his side. */
  merc?: HeroMerc;
  /** His party, by its id. */
  party?: number;
  /** Until then he looks for no party. */
  solo?: number;
  /** The couple whose grown child he is. */
  kin?: number;
  /** What he has from his parents: more experience, in percent. */
  kx?: number;
  /** Better prices for his loot, in percent. */
  kg?: number;
  /** The couple that he is half of. */
  wed?: number;
  /** Name of whom he is married to. */
  sp?: string;

  // Errands
  /** The monster that he fends off while he walks. */
  fend?: number;
  /** The mission that he has volunteered for or is on. */
  mis?: number;
  /** The march that he is on; below zero a trip to the Abyss. */
  raid?: number;
  /** The allied city that he defends. */
  help?: string;
  /** He digs in a Sky Keep: which, and until when. */
  dig?: { k: number; u: number };
  /** He wants to leave for another lord. */
  sale?: HeroSale;
  /** He can't be sold again before. */
  xc?: number;
  /** He found himself alone at the sky front: until then he asks others to fly there with him. */
  skyAsk?: number;
  /** His lord has asked him to cross to the New Realm. */
  warpNow?: number;
  /** His lord has asked him not to. */
  stay?: number;
  /** Until when the City Stone's blessing lasts; he makes it no new gift before. */
  tb?: number;
  /** His lord has read that he enters the Hall of Legends with the New Age that is awaited. */
  hall?: 1;

  // Rates for the summary of time away
  /** Experience of this minute. */
  xpAcc?: number;
  /** Experience a minute, on average. */
  xpRate?: number;
  /** Minutes averaged so far. */
  xpN?: number;
  /** Where he has hunted last. */
  xz?: number;
  /** His kills a minute. */
  pc?: Pace;
}

interface HeroMerc {
  /** Share of his hero's attack. */
  p: number;
  /** When he leaves. */
  end: number;
  hp: number;
  /** Full health. */
  max: number;
  /** It is a drone. */
  d?: 1;
}

/** A digger's gear, what he found in the Depths, and why he goes there. */
export interface HeroMine {
  [field: string]: unknown;
  /** Ores a minute. */
  pace?: Pace;
  /** Level of his kit, 0 to 5. */
  kit?: number;
  /** Level of his drill rig, 0 to 3. */
  rig?: number;
  /** He is on his way to buy a kit before he digs. */
  go?: 1;
  /** Place of his reason in `MINE_MOTIVES`. */
  why?: number;
  /** He doesn't think of digging before. */
  cd?: number;
  /** When he last lay dead in the Depths. */
  dd?: number;
  /** His last trip was a lucky one. */
  lk?: 1;
  /** The vein that he works on. */
  v?: number;
  /** Worth of a kill by him, which his ore is measured by. */
  r?: number;
  /** Trips so far. */
  n?: number;
  /** Dug so far. */
  veins?: number;
  /** Worth of the ore dug so far. */
  gold?: number;
  /** Antiques found. */
  ant?: number;
  /** Rare ores found. */
  mat?: number;
  /** Value of the ore in his bag. */
  ore?: number;
}

interface HeroSale {
  /** Gold that he asks for himself. */
  ask?: number;
  /** When he stops waiting for a buyer. */
  until?: number;
  /** Number of the deal under way. */
  o?: number;
  /** He is free to leave. */
  go?: 1;
  /** The lord who bids for him. */
  b?: string;
  [field: string]: unknown;
}
