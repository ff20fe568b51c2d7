/*
 * Turns short rows of factors into full monster kinds, and works out how much health a monster has
 * and how hard it strikes at its level. The rows become shared records once, when the module
 * loads, and the row id also makes the text key for the name. The formulas look a kind up by its
 * id, multiply its factor by a base value, then by a steady growth and a compound one. An id
 * without a row counts as a factor of 1 and has no heavy strike. The one thing that changes later
 * is a cache of growth by level, which holds nothing about the kind.
 */
import { type Named, named } from '../said';
import type { Monster } from '../types/monster';
import type { Whole } from '../types/whole';

/** Every kind of monster, in factors of a standard monster of its level; names come from the texts. */

export interface MonsterDef extends Named {
  /**
   * Several kinds can share one model and differ in `color` and `r`: `hawk`, `drake`, `roc` and
   * `gargoyle` all use 'hawk'. It is required even where another body is shown, so a row with
   * `mob` or `proc` still names one.
   */
  readonly model: string;
  /**
   * Written as 0xRRGGBB. It goes with the kind and not with the model, so `brute` and `mossbrute`
   * share a body but not a colour.
   */
  readonly color: number;
  /** Body radius in metres. */
  readonly r: number;
  /**
   * Multiplies BASE_HP in `monsterHp`: 1 gives 80 health at level 1, and the 2.2 of `brute` gives
   * 176.
   */
  readonly hp: number;
  /**
   * Multiplies BASE_HIT in `monsterHit`. A 0, as for `boar` and `lair`, is a real value: `??`
   * replaces only a missing factor, so their blow is 0 at every level.
   */
  readonly dmg: number;
  /**
   * Counted in MONSTER_SPEED_UNIT, so 2.2 means 2.2 metres a second while that unit is 1. `boar`
   * and `lair` have 0.
   */
  readonly speed: number;
  /**
   * Doesn't follow from `hp`: `atkopek` has 6 health and 8 loot, `cavetroll` 9 health and 2.6
   * loot. A row whose health is changed keeps its loot until that is changed too.
   */
  readonly loot: number;
  /** Height of flight; its presence makes a flyer. */
  readonly fly?: number;
  /** Strikes from this far; others from their radius and 0.9. */
  readonly range?: number;
  /**
   * Set by hand and not derived from health or size: `boar` has it with an `hp` of 1, while `lair`
   * and `turtle` go without it at 16 and 14. It doesn't bring a heavy strike either, which takes
   * `slam`: `bloodmoon` is a boss without one.
   */
  readonly boss?: boolean;
  /**
   * Length of the strike cycle that `heavyStrike` tests: with 3, the strike after two counted ones
   * is heavy. A kind without it has no heavy strikes; 1 would make every strike heavy.
   */
  readonly slam?: number;
  /**
   * Kept apart from `boss`: the rows that set this don't set the other, so code that means both
   * has to ask for both. The row with the id `mini` is an ordinary monster and doesn't carry the
   * flag.
   */
  readonly mini?: boolean;
  /** Fights only when it is attacked. */
  readonly calm?: boolean;
  /** How near a hero must come to be attacked, where it isn't the usual distance. */
  readonly aggro?: number;
  /**
   * A factor beside `loot`, and undefined where a row leaves it out, so a reader has to choose
   * what a missing one means. Many rows with multiplied health carry it, but the two numbers
   * needn't agree: `hillgiant` has its health times 6 and a reward of 5.
   */
  readonly reward?: number;
  /** Bodies that are shown rather than `model`: `mob` and `glb` are model files, `proc` is moved by code. */
  readonly mob?: string;
  readonly glb?: string;
  /**
   * Names a body and not a row: the 'lich' of `lichking` has nothing to do with the kind `lich`,
   * which shows its `model`.
   */
  readonly proc?: string;
}

/**
 * The key of a row is the id by which monsters refer to their kind, and part of the text key for
 * its name. Renaming one therefore also means changing the texts and every place that spells the
 * id, such as MOON_CREATURES and MOON_LORD in the moon's table; a monster with an id left behind
 * would fall back to factors of 1. Health is sometimes written as a product to keep the plain
 * factor readable: 2.8 * 6 is 16.8.
 */
const ROWS: Readonly<Record<string, Omit<MonsterDef, keyof Named>>> = {
  // Hunting monsters of the home zones 0 to 5
  blob: { model: 'blob', color: 0x6ad04a, r: 0.5, hp: 1, dmg: 0.8, speed: 2.2, loot: 1 },
  runner: { model: 'runner', color: 0xff8a2a, r: 0.42, hp: 0.75, dmg: 0.85, speed: 3.6, loot: 0.9 },
  mini: { model: 'mini', color: 0x9af0f5, r: 0.36, hp: 0.55, dmg: 0.6, speed: 3, loot: 0.6 },
  bat: { model: 'bat', color: 0x6a4a8a, r: 0.42, hp: 0.7, dmg: 0.9, speed: 3.8, loot: 0.9, fly: 1.3 },
  spitter: { model: 'spitter', color: 0xb06bff, r: 0.55, hp: 1.1, dmg: 1, speed: 2, loot: 1.2, range: 5 },
  brute: { model: 'brute', color: 0xa0522d, r: 0.85, hp: 2.2, dmg: 1.4, speed: 1.9, loot: 2 },
  mossbrute: { model: 'brute', color: 0x5f7a3a, r: 0.95, hp: 2.2, dmg: 1.4, speed: 1.9, loot: 2 },
  charger: { model: 'charger', color: 0xffd23a, r: 0.62, hp: 1.4, dmg: 1.3, speed: 2.8, loot: 1.4 },
  splitter: { model: 'splitter', color: 0x3ad6e0, r: 0.65, hp: 1.4, dmg: 1.1, speed: 2.3, loot: 1.3 },
  lancer: { model: 'lancer', color: 0xc84a3a, r: 0.6, hp: 1.6, dmg: 1.4, speed: 3, loot: 1.5 },
  gunner: { model: 'gunner', color: 0x4a7ac8, r: 0.6, hp: 1.2, dmg: 1.2, speed: 3, loot: 1.4, range: 6 },
  ember: { model: 'ember', color: 0xff7a20, r: 0.52, hp: 1.1, dmg: 1.25, speed: 2.7, loot: 1.2, fly: 0.35 },
  frost: { model: 'frost', color: 0x7fd8ff, r: 0.52, hp: 1.1, dmg: 1.15, speed: 2.4, loot: 1.2, fly: 0.35, range: 5.5 },
  spark: { model: 'spark', color: 0xffe24a, r: 0.5, hp: 0.95, dmg: 1.3, speed: 3.6, loot: 1.2, fly: 0.35 },
  exploder: { model: 'exploder', color: 0xff3030, r: 0.5, hp: 0.8, dmg: 2, speed: 3.2, loot: 1.1 },
  smasher: { model: 'smasher', color: 0x8a5ac8, r: 0.7, hp: 2.4, dmg: 1.6, speed: 2.8, loot: 2.2 },
  hawk: { model: 'hawk', color: 0xb07a3a, r: 0.55, hp: 1.3, dmg: 1.4, speed: 4, loot: 1.5, fly: 1.8 },
  drake: { model: 'hawk', color: 0xd0402a, r: 0.65, hp: 1.5, dmg: 1.5, speed: 3.6, loot: 1.8, fly: 1.6 },
  obsidian: { model: 'smasher', color: 0x34303f, r: 0.75, hp: 2.6, dmg: 1.6, speed: 2.6, loot: 2.3 },
  magma: { model: 'spitter', color: 0xff5a1a, r: 0.6, hp: 1.2, dmg: 1.4, speed: 2.1, loot: 1.6, range: 5.5 },
  shade: { model: 'spark', color: 0x7a4ad0, r: 0.52, hp: 1, dmg: 1.45, speed: 3.6, loot: 1.4, fly: 0.35 },
  crimson: { model: 'brute', color: 0x8a1a1a, r: 0.95, hp: 2.6, dmg: 1.6, speed: 2, loot: 2.4 },
  revenant: { model: 'smasher', color: 0x2a2a3a, r: 0.75, hp: 2.8, dmg: 1.7, speed: 2.6, loot: 2.5 },
  specter: { model: 'spark', color: 0x9ad0ff, r: 0.52, hp: 1.1, dmg: 1.55, speed: 3.6, loot: 1.5, fly: 0.35 },
  gargoyle: { model: 'hawk', color: 0x6a6a72, r: 0.65, hp: 1.8, dmg: 1.5, speed: 3.4, loot: 1.9, fly: 1.4 },
  necro: { model: 'spitter', color: 0x3a8a4a, r: 0.6, hp: 1.3, dmg: 1.5, speed: 2, loot: 1.8, range: 6 },
  bonebrute: { model: 'brute', color: 0xd8d0b8, r: 1, hp: 3, dmg: 1.7, speed: 1.9, loot: 2.6 },
  // Highland monsters (home zone 6)
  hillgiant: { model: 'giant', color: 0xc8956a, r: 1.4, hp: 2.8 * 6, dmg: 1.7, speed: 2.1, loot: 2.5, reward: 5 },
  roc: { model: 'hawk', color: 0xc08a48, r: 1.25, hp: 1.1 * 6, dmg: 1.55, speed: 3.6, loot: 1.5, fly: 2.2, reward: 5 },
  mammoth: { model: 'mammoth', color: 0x7a5236, r: 1.5, hp: 10.8, dmg: 1.5, speed: 2.4, loot: 1.9, reward: 5 },
  hurler: {
    model: 'golem',
    color: 0x8a8278,
    r: 1.2,
    hp: 1.3 * 6,
    dmg: 1.5,
    speed: 1.8,
    loot: 1.8,
    range: 6.5,
    reward: 5,
  },
  troll: { model: 'giant', color: 0x6f8a52, r: 1.35, hp: 18, dmg: 1.7, speed: 1.9, loot: 2.6, reward: 5 },
  // Front monsters (home zone 7)
  gobspear: {
    model: 'lancer',
    color: 0x7a4a9a,
    r: 0.72,
    hp: 1.6 * 3,
    dmg: 1.55,
    speed: 3,
    loot: 1.6,
    mob: 'thounubel',
    reward: 3,
  },
  gobcut: {
    model: 'lancer',
    color: 0x5a8a3a,
    r: 0.68,
    hp: 1.3 * 3,
    dmg: 1.7,
    speed: 3.4,
    loot: 1.5,
    mob: 'toryluzul',
    reward: 3,
  },
  kobold: {
    model: 'charger',
    color: 0x9a6a3a,
    r: 0.62,
    hp: 1.2 * 3,
    dmg: 1.45,
    speed: 3,
    loot: 1.5,
    mob: 'druonigar',
    reward: 3,
  },
  dwarfrene: {
    model: 'smasher',
    color: 0x8a5a3a,
    r: 0.78,
    hp: 2.2 * 3,
    dmg: 1.6,
    speed: 2.4,
    loot: 2.2,
    mob: 'druonox',
    reward: 3,
  },
  cavetroll: { model: 'giant', color: 0x6a7a6a, r: 1, hp: 9, dmg: 1.7, speed: 2, loot: 2.6, mob: 'moridyk', reward: 3 },
  stoneogre: {
    model: 'giant',
    color: 0x8a8a90,
    r: 1.15,
    hp: 3.2 * 3,
    dmg: 1.8,
    speed: 1.9,
    loot: 2.8,
    mob: 'druipip',
    reward: 3,
  },
  mossogre: {
    model: 'giant',
    color: 0x7a8a4a,
    r: 1.1,
    hp: 2.8 * 3,
    dmg: 1.7,
    speed: 2,
    loot: 2.6,
    mob: 'kiovydor',
    reward: 3,
  },
  // Mini-bosses
  atkopek: {
    model: 'charger',
    color: 0x218e7d,
    r: 1.1,
    hp: 6,
    dmg: 1.6,
    speed: 3.2,
    loot: 8,
    mob: 'atkopek',
    mini: true,
  },
  fenyra: {
    model: 'charger',
    color: 0x5a6470,
    r: 1.15,
    hp: 7,
    dmg: 1.8,
    speed: 3.6,
    loot: 10,
    mob: 'fenyra',
    mini: true,
  },
  ogrechief: {
    model: 'giant',
    color: 0x7a4a8a,
    r: 1.7,
    hp: 30,
    dmg: 2.4,
    speed: 2.4,
    loot: 14,
    mob: 'fenumedor',
    mini: true,
    reward: 3,
  },
  // Home zone bosses
  glutton: { model: 'glutton', color: 0x7a9a2a, r: 1.5, hp: 16, dmg: 2.4, speed: 1.8, loot: 30, boss: true, slam: 3 },
  queen: {
    model: 'queen',
    color: 0x2aa37a,
    r: 1.6,
    hp: 16,
    dmg: 2.5,
    speed: 1.7,
    loot: 30,
    boss: true,
    slam: 3,
    range: 6,
  },
  golem: { model: 'golem', color: 0x7d7d8a, r: 2, hp: 18, dmg: 2.6, speed: 1.6, loot: 32, boss: true, slam: 3 },
  demon: { model: 'demon', color: 0x9a1030, r: 2.2, hp: 20, dmg: 2.8, speed: 2, loot: 36, boss: true, slam: 3 },
  lich: {
    model: 'demon',
    color: 0x1a4a3a,
    r: 2.6,
    hp: 24,
    dmg: 3.2,
    speed: 2,
    loot: 50,
    boss: true,
    slam: 3,
    range: 6,
  },
  broodmother: {
    model: 'hawk',
    color: 0xb8281a,
    r: 2.6,
    hp: 22,
    dmg: 3,
    speed: 2.2,
    loot: 42,
    boss: true,
    slam: 3,
    fly: 2.4,
    range: 5,
  },
  giantking: {
    model: 'giant',
    color: 0x9a8a9e,
    r: 3.2,
    hp: 144,
    dmg: 3.2,
    speed: 1.8,
    loot: 50,
    boss: true,
    slam: 3,
    reward: 5,
  },
  blackhorn: {
    model: 'mammoth',
    color: 0x2a2226,
    r: 2.6,
    hp: 78,
    dmg: 3.3,
    speed: 2,
    loot: 60,
    mob: 'peinira',
    boss: true,
    slam: 3,
    reward: 3,
  },
  // Hunt boar and lair
  boar: { model: 'charger', color: 0x6b4a2e, r: 2, hp: 1, dmg: 0, speed: 0, loot: 0, boss: true },
  lair: { model: 'lair', color: 0x4a3a30, r: 2.2, hp: 16, dmg: 0, speed: 0, loot: 14 },
  // World bosses, map bosses and the summoned wraith
  worldboss: {
    model: 'demon',
    color: 0x3a1418,
    r: 3.2,
    hp: 240,
    dmg: 3.2,
    speed: 1.5,
    loot: 400,
    mob: 'skelourn',
    boss: true,
    slam: 3,
    range: 7,
  },
  death: {
    model: 'stick',
    color: 0xeeeae0,
    r: 4,
    hp: 240,
    dmg: 3.2,
    speed: 1.2,
    loot: 400,
    proc: 'reaper',
    boss: true,
    slam: 3,
  },
  lichking: {
    model: 'demon',
    color: 0x5a2a8a,
    r: 3.6,
    hp: 240,
    dmg: 3.2,
    speed: 1.3,
    loot: 400,
    proc: 'lich',
    boss: true,
    slam: 3,
    range: 7,
  },
  wb_frost: { model: 'golem', color: 0x8fd0ee, r: 3.4, hp: 210, dmg: 3, speed: 1.3, loot: 400, boss: true, slam: 3 },
  wb_reaper: {
    model: 'queen',
    color: 0x3a2a4a,
    r: 3,
    hp: 220,
    dmg: 3,
    speed: 1.6,
    loot: 400,
    boss: true,
    slam: 3,
    range: 7,
  },
  wb_lich: {
    model: 'demon',
    color: 0x1a4a3a,
    r: 3.3,
    hp: 240,
    dmg: 3.2,
    speed: 1.5,
    loot: 400,
    boss: true,
    slam: 3,
    range: 7,
  },
  wraith: { model: 'bat', color: 0x9a8ac8, r: 0.5, hp: 1.2, dmg: 1.1, speed: 3.4, loot: 1.2, fly: 1.1 },
  // Realm belt monsters (realm zones 0 to 5)
  mistling: { model: 'spark', color: 0xc8dce8, r: 0.52, hp: 1.1, dmg: 1.4, speed: 3.6, loot: 1.5, fly: 0.35 },
  tidebrute: { model: 'brute', color: 0x2a8a8a, r: 0.95, hp: 2.7, dmg: 1.6, speed: 2, loot: 2.4 },
  reefcrab: { model: 'charger', color: 0xe8705a, r: 0.65, hp: 1.8, dmg: 1.5, speed: 3, loot: 1.8 },
  brinespitter: { model: 'spitter', color: 0x3a7ac8, r: 0.6, hp: 1.3, dmg: 1.5, speed: 2.1, loot: 1.7, range: 6 },
  stormgull: { model: 'hawk', color: 0xd8dce0, r: 0.6, hp: 1.5, dmg: 1.5, speed: 4, loot: 1.8, fly: 1.6 },
  shardling: { model: 'splitter', color: 0x7ae8f0, r: 0.65, hp: 1.6, dmg: 1.5, speed: 2.5, loot: 1.8 },
  geodebrute: { model: 'brute', color: 0x8a4ac8, r: 1, hp: 2.9, dmg: 1.7, speed: 1.9, loot: 2.6 },
  prismbat: { model: 'bat', color: 0xd890ff, r: 0.5, hp: 1.2, dmg: 1.5, speed: 3.9, loot: 1.6, fly: 1.3 },
  prismgunner: { model: 'gunner', color: 0x5ad0c8, r: 0.6, hp: 1.4, dmg: 1.5, speed: 3, loot: 1.8, range: 6.5 },
  quartzsmasher: { model: 'smasher', color: 0xe0d8f0, r: 0.75, hp: 2.7, dmg: 1.7, speed: 2.6, loot: 2.5 },
  starwisp: { model: 'spark', color: 0xfff0a0, r: 0.5, hp: 1.1, dmg: 1.6, speed: 3.8, loot: 1.6, fly: 0.35 },
  moonstalker: { model: 'runner', color: 0x9ab0e8, r: 0.5, hp: 1.3, dmg: 1.6, speed: 4.2, loot: 1.6 },
  astralspitter: { model: 'spitter', color: 0x6a4ae8, r: 0.6, hp: 1.3, dmg: 1.6, speed: 2.1, loot: 1.8, range: 6 },
  nebulabrute: { model: 'brute', color: 0x3a2a7a, r: 1, hp: 3, dmg: 1.7, speed: 2, loot: 2.7 },
  cometbird: { model: 'hawk', color: 0xffa04a, r: 0.6, hp: 1.6, dmg: 1.6, speed: 4.1, loot: 1.9, fly: 1.8 },
  wyrmling: { model: 'hawk', color: 0xc8501a, r: 0.7, hp: 1.8, dmg: 1.7, speed: 3.6, loot: 2, fly: 1.5 },
  scalebrute: { model: 'brute', color: 0x7a3a1a, r: 1.05, hp: 3.1, dmg: 1.8, speed: 1.9, loot: 2.8 },
  cinderlancer: { model: 'lancer', color: 0xff7a3a, r: 0.6, hp: 1.8, dmg: 1.7, speed: 3.1, loot: 1.9 },
  ashspitter: { model: 'spitter', color: 0x5a4a44, r: 0.6, hp: 1.4, dmg: 1.7, speed: 2.1, loot: 1.9, range: 6 },
  flamewisp: { model: 'ember', color: 0xffc040, r: 0.55, hp: 1.2, dmg: 1.7, speed: 3, loot: 1.7, fly: 0.35 },
  rimewraith: {
    model: 'frost',
    color: 0xbfe8ff,
    r: 0.55,
    hp: 1.3,
    dmg: 1.7,
    speed: 2.6,
    loot: 1.8,
    fly: 0.35,
    range: 6,
  },
  yeti: { model: 'brute', color: 0xeef4f8, r: 1.05, hp: 3.2, dmg: 1.8, speed: 2, loot: 2.9 },
  snowhawk: { model: 'hawk', color: 0xf0f4ff, r: 0.6, hp: 1.6, dmg: 1.7, speed: 4.2, loot: 1.9, fly: 1.8 },
  glacierlancer: { model: 'lancer', color: 0x7ab8e0, r: 0.6, hp: 1.9, dmg: 1.7, speed: 3, loot: 2 },
  frostsmasher: { model: 'smasher', color: 0x9ad0f0, r: 0.75, hp: 2.9, dmg: 1.8, speed: 2.6, loot: 2.7 },
  voidspawn: { model: 'spark', color: 0x5a1a8a, r: 0.55, hp: 1.3, dmg: 1.8, speed: 3.8, loot: 1.8, fly: 0.35 },
  voidbrute: { model: 'brute', color: 0x1a0a2a, r: 1.1, hp: 3.3, dmg: 1.9, speed: 2, loot: 3 },
  riftgunner: { model: 'gunner', color: 0x8a3ad0, r: 0.6, hp: 1.6, dmg: 1.8, speed: 3, loot: 2, range: 6.5 },
  abyssbat: { model: 'bat', color: 0x3a1a4a, r: 0.55, hp: 1.4, dmg: 1.8, speed: 4, loot: 1.8, fly: 1.3 },
  voidsmasher: { model: 'smasher', color: 0x4a2a6a, r: 0.8, hp: 3, dmg: 1.9, speed: 2.6, loot: 2.8 },
  // Blood-moon creatures and the blood-moon boss
  bloodcrawler: {
    model: 'mooncrawler',
    color: 0xa01428,
    r: 0.9,
    hp: 2.4,
    dmg: 1.9,
    speed: 4.2,
    loot: 2.4,
    reward: 1.8,
  },
  crimsonwraith: {
    model: 'moonwraith',
    color: 0x8a1838,
    r: 0.85,
    hp: 2,
    dmg: 2,
    speed: 3.4,
    loot: 2.3,
    fly: 0.9,
    reward: 1.8,
  },
  moonhorror: { model: 'moonhorror', color: 0x6a0c20, r: 1.35, hp: 4.6, dmg: 2.2, speed: 2.2, loot: 3.6, reward: 1.8 },
  moonseer: {
    model: 'moonseer',
    color: 0xc02040,
    r: 0.8,
    hp: 1.7,
    dmg: 2.1,
    speed: 2.6,
    loot: 2.4,
    fly: 1.5,
    range: 7,
    reward: 1.8,
  },
  bloodmoon: {
    model: 'demon',
    color: 0xc01830,
    r: 2.9,
    hp: 18,
    dmg: 3.2,
    speed: 2.4,
    loot: 70,
    boss: true,
    range: 5,
    reward: 1.8,
  },
  // Giant turtle and rival fighter
  turtle: { model: 'turtle', color: 0x3a8a7a, r: 1.9, hp: 14, dmg: 1.5, speed: 1.2, loot: 25 },
  rival: { model: 'rival', color: 0xffffff, r: 1, hp: 5, dmg: 3.2, speed: 4.6, loot: 5 },
  // Realm zone bosses
  leviathan: {
    model: 'queen',
    color: 0x4a8aa8,
    r: 2.6,
    hp: 13,
    dmg: 3,
    speed: 1.8,
    loot: 55,
    boss: true,
    slam: 3,
    range: 6,
  },
  crystalcolossus: {
    model: 'golem',
    color: 0x9ae0f0,
    r: 2.6,
    hp: 14,
    dmg: 3,
    speed: 1.6,
    loot: 58,
    boss: true,
    slam: 3,
  },
  starstag: { model: 'glutton', color: 0xe8e0ff, r: 2.4, hp: 14, dmg: 3.1, speed: 2.2, loot: 60, boss: true, slam: 3 },
  elderwyrm: {
    model: 'hawk',
    color: 0xd03a10,
    r: 2.8,
    hp: 15,
    dmg: 3.1,
    speed: 2.2,
    loot: 64,
    boss: true,
    slam: 3,
    fly: 2.4,
    range: 5,
  },
  frostqueen: {
    model: 'queen',
    color: 0xcfeeff,
    r: 2.6,
    hp: 15,
    dmg: 3.2,
    speed: 1.8,
    loot: 66,
    boss: true,
    slam: 3,
    range: 6,
  },
  voidlord: {
    model: 'demon',
    color: 0x2a0a4a,
    r: 2.9,
    hp: 17,
    dmg: 3.3,
    speed: 2,
    loot: 75,
    boss: true,
    slam: 3,
    range: 6,
  },
  // Age zone herd and boss (realm zone 8)
  agemammoth: { model: 'mammoth', color: 0x8a6446, r: 1.7, hp: 4.2, dmg: 1.8, speed: 2.2, loot: 3.2, calm: true },
  mastodon: { model: 'mammoth', color: 0x5a4a40, r: 1.55, hp: 3.6, dmg: 2, speed: 2.3, loot: 3, calm: true },
  woollyrhino: { model: 'charger', color: 0x9a7a58, r: 1.3, hp: 3, dmg: 2.3, speed: 3, loot: 2.8 },
  sabretooth: { model: 'runner', color: 0xc8a070, r: 1, hp: 1.9, dmg: 2.6, speed: 4.2, loot: 2.6 },
  glyptodon: { model: 'turtle', color: 0x7a6a58, r: 1.25, hp: 5, dmg: 1.4, speed: 1.7, loot: 3, calm: true },
  ageelder: { model: 'mammoth', color: 0xd8ccb4, r: 3.4, hp: 30, dmg: 3.4, speed: 1.8, loot: 90, boss: true, slam: 3 },
  // Sky-front herd and boss (realm zone 9)
  skymammoth: {
    model: 'mammoth',
    color: 0xc9d4e2,
    r: 3.4,
    hp: 42,
    dmg: 18,
    speed: 2.2,
    loot: 3.2,
    calm: true,
    reward: 3.2,
  },
  skymastodon: {
    model: 'mammoth',
    color: 0x7c8aa4,
    r: 3.1,
    hp: 36,
    dmg: 20,
    speed: 2.3,
    loot: 3,
    aggro: 8,
    reward: 3.2,
  },
  skyrhino: { model: 'charger', color: 0x8a96b8, r: 2.6, hp: 30, dmg: 23, speed: 3, loot: 2.8, aggro: 9, reward: 3.2 },
  skysabre: { model: 'runner', color: 0xe8e4f2, r: 2, hp: 19, dmg: 26, speed: 4.2, loot: 2.6, aggro: 10, reward: 3.2 },
  skyglypto: {
    model: 'turtle',
    color: 0x6a7c9a,
    r: 2.5,
    hp: 50,
    dmg: 14,
    speed: 1.7,
    loot: 3,
    calm: true,
    reward: 3.2,
  },
  skyelder: {
    model: 'mammoth',
    color: 0xf4f0ff,
    r: 6.8,
    hp: 300,
    dmg: 34,
    speed: 1.8,
    loot: 90,
    boss: true,
    slam: 3,
    reward: 3.2,
  },
  // Depths ambushers
  deepbat: { model: 'bat', color: 0x3c3450, r: 0.45, hp: 0.8, dmg: 0.9, speed: 3.8, loot: 0.9, fly: 1.1 },
  deepcrawler: { model: 'mooncrawler', color: 0x5a4a3a, r: 0.85, hp: 1.7, dmg: 1.3, speed: 3.2, loot: 1.6 },
  deepgolem: { model: 'golem', color: 0x6a6258, r: 1.1, hp: 3.4, dmg: 1.8, speed: 1.6, loot: 3 },
};

/**
 * Joins a row with the name for its id: `blob` gets its name by the key `data.monster.blob.name`.
 * The fields are copied one by one, so a new field of MonsterDef has to be added here as well, or
 * its value in a row won't reach MONSTERS.
 */
function monsterKind(id: string, row: Omit<MonsterDef, keyof Named>): MonsterDef {
  // Optional fields are written even when the row lacks them, so each key exists in every kind,
  // with undefined as its value. Ask for `kind.fly !== undefined` and not for `'fly' in kind`,
  // which is true for walkers too.
  const kind: Whole<MonsterDef> = {
    ...named(`data.monster.${id}.name`),
    model: row.model,
    color: row.color,
    r: row.r,
    hp: row.hp,
    dmg: row.dmg,
    speed: row.speed,
    loot: row.loot,
    fly: row.fly,
    range: row.range,
    boss: row.boss,
    slam: row.slam,
    mini: row.mini,
    calm: row.calm,
    aggro: row.aggro,
    reward: row.reward,
    mob: row.mob,
    glb: row.glb,
    proc: row.proc,
  };
  return kind;
}

/**
 * Keeps the ids and the order of ROWS. Every monster of a kind reads the same record, so whatever
 * belongs to one monster, such as its present health, has to be kept on that monster. The type
 * promises a kind for any string, but an unknown id gives undefined, hence the `?.` in the lookups
 * below.
 */
export const MONSTERS: Readonly<Record<string, MonsterDef>> = Object.fromEntries(
  Object.entries(ROWS).map(([id, row]) => [id, monsterKind(id, row)]),
);

/** Metres a second for a `speed` of 1, and seconds between two strikes before chance has its say. */
export const MONSTER_SPEED_UNIT = 1;
/**
 * One gap for all kinds, as no row has its own: harm over time differs through `dmg` alone. A
 * factor of 1 at level 1 strikes for 4.5 every 1.5 seconds, about 3 a second.
 */
export const MONSTER_STRIKE_GAP = 1.5;

/**
 * Health for a factor of 1 at level 1, where both growth terms are 1. Changing it moves every kind
 * at every level in the same proportion.
 */
const BASE_HP = 80;
/**
 * The blow for a factor of 1 at level 1: `demon` with 2.8 strikes for 12.6 there. Heavy strikes
 * are not counted in.
 */
const BASE_HIT = 4.5;

/** Health of a kind at a level, before a zone, a moon or a boss makes it more. */
export function monsterHp(type: string, level: number): number {
  // Steady growth of 15% of the base for each level is multiplied by compound growth of 4.5%. At
  // level 11 that is 2.5 times about 1.553, so `blob` has about 310.6 health and `brute` about
  // 683.3. Levels count from 1, which is why 1 is taken off in both places. The result isn't
  // rounded.
  return (MONSTERS[type]?.hp ?? 1) * BASE_HP * (1 + 0.15 * (level - 1)) * 1.045 ** (level - 1);
}

/** Powers by level, worked out once: whoever looks for prey weighs the blows of everything around him. */
const hitGrowth: number[] = [];

/**
 * Strength of an ordinary blow, built like `monsterHp` but with slightly steeper growth: by level
 * 11 the blow is about 4.39 times that of level 1, health about 3.88 times. Fights therefore get
 * more dangerous with level even when both sides' health keeps pace.
 */
export function monsterHit(type: string, level: number): number {
  // The power is worked out on the first call for a level and read from the array afterwards. All
  // kinds share the entry, so only what depends on the level alone may go in; with `dmg` inside,
  // the first kind asked for would set the blow of all the others.
  const growth = (hitGrowth[level] ??= 1.046 ** (level - 1));
  // For `brute` at level 11: 1.4 * 4.5 * 2.8 * about 1.568 gives about 27.7. The fraction is kept.
  return (MONSTERS[type]?.dmg ?? 1) * BASE_HIT * (1 + 0.18 * (level - 1)) * growth;
}

/** Whether its next strike is a heavy one. */
export function heavyStrike({ type, hv = 0 }: Pick<Monster, 'type' | 'hv'>): boolean {
  // Undefined both for an unknown id and for a kind without heavy strikes, so one test below
  // covers the two.
  const slam = MONSTERS[type]?.slam;
  // `hv` is the count so far, and a monster without one counts as 0. With a `slam` of 3, counts of
  // 0 and 1 give false and 2 gives true; `>=` keeps it true if the count has run past that. The
  // count is only read here, so raising it and starting it again is up to the caller.
  return slam !== undefined && hv >= slam - 1;
}
