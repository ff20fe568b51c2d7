/*
 * Turns hand-written land rows into the zone tables of two worlds and tells which table, sharing
 * rule or boss name applies to a city. When the module loads, `withAxis` translates the texts of
 * each row and works out its axis, and belts of the second world also receive the shared grounds
 * that cut through them. `WORLDS` holds both results and `cityZones` picks one by the city's
 * world; `sharedKind` and `bossCalled` then read it by index. That works only while a row's place
 * equals its `id`, so rows must not be reordered or left out.
 */
import { fmtNum, t } from '../i18n';
import { called, type Named, said, spoken, type Words } from '../said';
import type { City } from '../types/city';
import type { Monster } from '../types/monster';
import type { Whole } from '../types/whole';
import { MONSTERS } from './monsters';

/** The hunting grounds around both cities; a zone's place in its table is its id. */

// Where a hero fights, and where a monster belongs, that is in none of these zones

/** Raiders and those who defend the city against them. A hero who doesn't fight has this number, too. */
export const WALLS = -1;
/** The world boss. */
export const ALTAR = -2;
/** The Crystal Turtle. */
export const TURTLE_GROUND = -3;
/** A horde before a section of the wall. */
export const HORDE_LINE = -4;
/**
 * Like the four above, it is negative so that it can't be the index of a zone: looked up in a
 * table it gives undefined, and `sharedKind` and `bossCalled` take their fallbacks.
 */
export const DEPTHS = -5;

export interface Zone extends Named {
  readonly id: number;
  readonly icon: string;
  /** Direction of a sector's axis; a belt's label and road stand there. */
  readonly angle: number;
  /** Of that angle: asked for every walker in every step. */
  readonly cos: number;
  readonly sin: number;
  /**
   * Where the zone begins and ends along its axis, counted from the axis's origin. It may be
   * negative: the sky front runs from -43 to 267 and so lies on both sides of its origin.
   */
  readonly near: number;
  readonly far: number;
  /** Half widths of a sector at its near and far end. */
  readonly w0: number;
  /**
   * Both are 0 for belts, which have no sides. Zone 0 of the home land is 24 wide at its near end
   * and 132 at its far one.
   */
  readonly w1: number;
  /** The gate road to the sector, when it isn't the one in its own direction. */
  readonly road?: number;
  /**
   * Place of the belt, counted outwards from 0; each begins where the one before it ends. Compare
   * it with undefined, for 0 is a belt too, and don't take it for the `id`: belt 6 has id 8.
   */
  readonly belt?: number;
  /** Open to the rim of the land. */
  readonly edge?: boolean;
  readonly pit?: boolean;
  /** Lies far away, behind a gate: origin of its axis, and the wall gate that leads there. */
  readonly front?: { readonly ox: number; readonly oz: number; readonly gate: number; readonly sky?: boolean };
  readonly minL: number;
  readonly maxL: number;
  /**
   * A type may stand here twice, as `blob` does among the five of zone 0; in an even draw that
   * makes it two in five, so the list is no set.
   */
  readonly monsters: readonly string[];
  /**
   * Compared with a monster's type to tell the boss from the rest. It isn't unique: `elderwyrm`
   * and `frostqueen` each rule two zones of the realm, so the type alone doesn't tell the zone.
   */
  readonly boss: string;
  readonly bossName: string;
  readonly bossKey: string;
  /**
   * Above `maxL`, except in the wild zones: there it is 0 and `wild.boss` gives the boss's power.
   */
  readonly bossLevel: number;
  readonly bossEvery: number;
  /**
   * Where there is one, it is weaker than the boss and has the shorter interval: level 6 and 120
   * against 7 and 150 in zone 0.
   */
  readonly mini?: { readonly type: string; readonly level: number; readonly every: number };
  readonly count: number;
  readonly ground: number;
  readonly deco: string;
  /**
   * Absent in many rows, so check it before looking it up in `ZONE_BORDERS`.
   */
  readonly border?: ZoneBorder;
  readonly unlockCost: number;
  /**
   * This and `hitX` are left out where nothing is to change; a product needs a fallback for them,
   * as undefined times a number is NaN.
   */
  readonly hpX?: number;
  readonly hitX?: number;
  /** The Crimson Moon can rise over it. */
  readonly moon?: boolean;
  /** Rival lords hunt here too, in peace or not. */
  readonly shared?: 'pve' | 'pvp';
  /** Monsters come by power, not by level. */
  readonly wild?: {
    /**
     * Lowest and highest power; the description names both.
     */
    readonly pow: readonly [number, number];
    readonly ref: number;
    readonly need: number;
    /**
     * Lies above the highest power in `pow`: 60 million over 50 million in the wild belt.
     */
    readonly boss: number;
    readonly hp?: number;
    readonly hit?: number;
    readonly skew?: number;
  };
  /** Zones cut out of a belt. */
  readonly holes?: readonly Zone[];
  /**
   * In a land row this is a translation key, in a finished zone the text itself. Both are strings,
   * so the compiler won't notice when one is used for the other.
   */
  readonly desc: string;
}

/**
 * The record below needs an entry for each of these, so a new kind of border doesn't compile until
 * it has its measures.
 */
export type ZoneBorder = 'stones' | 'ridge' | 'river' | 'wall' | 'menhir';

/** Metres from a zone's outline to its border line, and the width of the border. */
export const ZONE_BORDERS: Readonly<Record<ZoneBorder, { readonly d: number; readonly band: number }>> = {
  stones: { d: 2.4, band: 5 },
  ridge: { d: 4.8, band: 9.5 },
  river: { d: 5.5, band: 9.5 },
  wall: { d: 2.6, band: 5.5 },
  menhir: { d: 2.8, band: 6 },
};

/**
 * What a row has to write down. The four fields left out follow from `angle`, `nameKey` and
 * `bossKey`, so they can't disagree with them.
 */
type Land = Omit<Zone, 'cos' | 'sin' | 'name' | 'bossName'>;

/**
 * Makes a zone of a row: works out its axis once and replaces keys by texts. The description gets
 * the levels as `lv` and `top`, and `pow` and `most` only in a wild zone, as spreading an
 * undefined `wild` adds nothing.
 */
function withAxis(land: Land): Zone {
  // The tables count in degrees, the Math functions in radians: 45 becomes about 0.785, with
  // cosine and sine both near 0.707.
  const axis = (land.angle * Math.PI) / 180;
  // Copied field by field, which gives all zones the same keys in the same order; what a row
  // leaves out is there as undefined. So ask for the value of `belt` or `front`, not whether the
  // key exists, and add any new field here too, or it is lost on the way.
  const zone: Whole<Zone> = {
    id: land.id,
    name: t(land.nameKey),
    nameKey: land.nameKey,
    icon: land.icon,
    angle: land.angle,
    cos: Math.cos(axis),
    sin: Math.sin(axis),
    near: land.near,
    far: land.far,
    w0: land.w0,
    w1: land.w1,
    road: land.road,
    belt: land.belt,
    edge: land.edge,
    pit: land.pit,
    front: land.front,
    minL: land.minL,
    maxL: land.maxL,
    monsters: land.monsters,
    boss: land.boss,
    bossName: t(land.bossKey),
    bossKey: land.bossKey,
    bossLevel: land.bossLevel,
    bossEvery: land.bossEvery,
    mini: land.mini,
    count: land.count,
    ground: land.ground,
    deco: land.deco,
    border: land.border,
    unlockCost: land.unlockCost,
    hpX: land.hpX,
    hitX: land.hitX,
    moon: land.moon,
    shared: land.shared,
    wild: land.wild,
    holes: land.holes,
    desc: t(land.desc, {
      lv: land.minL,
      top: land.maxL,
      ...(land.wild && { pow: fmtNum(land.wild.pow[0]), most: fmtNum(land.wild.pow[1]) }),
    }),
  };
  return zone;
}

/**
 * Zones 0 and 6 share the direction of 45 degrees but not the ground: one ends at 145, the other
 * begins at 155. The origin of zone 7's front lies 1650 out in its own direction, `ox` being 1650
 * times the cosine of 280 degrees and `oz` 1650 times the sine, so a new angle needs a new origin.
 */
const HOME_LAND: readonly Land[] = [
  {
    id: 0,
    nameKey: 'data.zone.0.name',
    icon: '🌾',
    angle: 45,
    near: 64,
    far: 145,
    w0: 12,
    w1: 66,
    minL: 1,
    maxL: 5,
    monsters: ['blob', 'blob', 'runner', 'mini', 'bat'],
    boss: 'glutton',
    bossKey: 'data.zone.0.boss',
    bossLevel: 7,
    bossEvery: 150,
    mini: { type: 'atkopek', level: 6, every: 120 },
    count: 78,
    unlockCost: 0,
    ground: 0x6fae4a,
    deco: 'meadow',
    desc: 'data.zone.0.desc',
  },
  {
    id: 1,
    nameKey: 'data.zone.1.name',
    icon: '🌲',
    angle: 176,
    near: 66,
    far: 191,
    w0: 13,
    w1: 77,
    road: 165,
    minL: 5,
    maxL: 12,
    monsters: ['spitter', 'brute', 'mossbrute', 'bat', 'charger', 'runner'],
    boss: 'queen',
    bossKey: 'data.zone.1.boss',
    bossLevel: 15,
    bossEvery: 210,
    mini: { type: 'fenyra', level: 10, every: 140 },
    count: 87,
    unlockCost: 700,
    ground: 0x3f7a3a,
    deco: 'forest',
    desc: 'data.zone.1.desc',
  },
  {
    id: 2,
    nameKey: 'data.zone.2.name',
    icon: '⛰️',
    angle: 240,
    near: 72,
    far: 223,
    w0: 14,
    w1: 93,
    border: 'stones',
    minL: 12,
    maxL: 22,
    monsters: ['splitter', 'lancer', 'gunner', 'brute', 'charger'],
    boss: 'golem',
    bossKey: 'data.zone.2.boss',
    bossLevel: 26,
    bossEvery: 270,
    count: 96,
    unlockCost: 5_000,
    ground: 0x9a8a72,
    deco: 'rocks',
    desc: 'data.zone.2.desc',
  },
  {
    id: 3,
    nameKey: 'data.zone.3.name',
    icon: '🌋',
    angle: 315,
    near: 86,
    far: 262,
    w0: 16,
    w1: 105,
    border: 'ridge',
    minL: 22,
    maxL: 36,
    monsters: ['ember', 'frost', 'spark', 'exploder', 'smasher', 'hawk'],
    boss: 'demon',
    bossKey: 'data.zone.3.boss',
    bossLevel: 40,
    bossEvery: 330,
    count: 105,
    unlockCost: 30_000,
    hitX: 2,
    ground: 0x5a3a36,
    deco: 'lava',
    desc: 'data.zone.3.desc',
  },
  {
    id: 4,
    nameKey: 'data.zone.4.name',
    icon: '🦅',
    angle: 127,
    near: 92,
    far: 281,
    w0: 16,
    w1: 88,
    road: 100,
    border: 'river',
    minL: 36,
    maxL: 55,
    monsters: ['drake', 'obsidian', 'magma', 'shade', 'crimson', 'drake'],
    boss: 'broodmother',
    bossKey: 'data.zone.4.boss',
    bossLevel: 58,
    bossEvery: 390,
    count: 105,
    unlockCost: 250_000,
    hitX: 3,
    ground: 0x5a3446,
    deco: 'crystal',
    desc: 'data.zone.4.desc',
  },
  {
    id: 5,
    nameKey: 'data.zone.5.name',
    icon: '🏚️',
    angle: 2,
    near: 100,
    far: 268,
    w0: 16,
    w1: 99,
    road: 45,
    border: 'wall',
    minL: 55,
    maxL: 75,
    monsters: ['revenant', 'specter', 'gargoyle', 'necro', 'bonebrute', 'revenant'],
    boss: 'lich',
    bossKey: 'data.zone.5.boss',
    bossLevel: 80,
    bossEvery: 450,
    count: 105,
    unlockCost: 1_000_000,
    hitX: 4,
    ground: 0x3a3a4a,
    deco: 'ruins',
    desc: 'data.zone.5.desc',
  },
  {
    id: 6,
    nameKey: 'data.zone.6.name',
    icon: '🗿',
    angle: 45,
    near: 155,
    far: 320,
    w0: 75,
    w1: 95,
    border: 'menhir',
    minL: 70,
    maxL: 90,
    monsters: ['hillgiant', 'roc', 'mammoth', 'hurler', 'troll', 'hillgiant'],
    boss: 'giantking',
    bossKey: 'data.zone.6.boss',
    bossLevel: 95,
    bossEvery: 510,
    count: 72,
    unlockCost: 3_000_000,
    hpX: 6,
    hitX: 2,
    moon: true,
    ground: 0x8a8a5c,
    deco: 'highland',
    desc: 'data.zone.6.desc',
  },
  {
    id: 7,
    nameKey: 'data.zone.7.name',
    icon: '🐂',
    angle: 280,
    near: 10,
    far: 280,
    w0: 24,
    w1: 108,
    road: 280,
    border: 'ridge',
    front: { ox: 286.519, oz: -1624.933, gate: 280 },
    minL: 85,
    maxL: 130,
    monsters: ['gobspear', 'gobcut', 'kobold', 'dwarfrene', 'cavetroll', 'stoneogre', 'mossogre', 'gobspear'],
    boss: 'blackhorn',
    bossKey: 'data.zone.7.boss',
    bossLevel: 135,
    bossEvery: 600,
    mini: { type: 'ogrechief', level: 118, every: 300 },
    count: 90,
    unlockCost: 8_000_000,
    hpX: 3,
    ground: 0x7a7258,
    deco: 'rocks',
    desc: 'data.zone.7.desc',
  },
];

/**
 * The names are translated here, once, while the module loads; a later change of language wouldn't
 * reach them.
 */
export const ZONES: readonly Zone[] = HOME_LAND.map(withAxis);

/**
 * Seven belts around the city, two shared sectors that cross them and a front in the sky. The
 * front's origin is worked out like that of the home land, with 1700 at 100 degrees; its ground is
 * 310 long and 310 wide.
 */
const REALM_LAND: readonly Land[] = [
  {
    id: 0,
    nameKey: 'data.rzone.0.name',
    icon: '🌫️',
    belt: 0,
    angle: 45,
    near: 70,
    far: 92,
    w0: 0,
    w1: 0,
    minL: 85,
    maxL: 92,
    monsters: ['mistling', 'tidebrute', 'reefcrab', 'brinespitter', 'stormgull'],
    boss: 'leviathan',
    bossKey: 'data.rzone.0.boss',
    bossLevel: 96,
    bossEvery: 420,
    count: 40,
    unlockCost: 0,
    ground: 0x7a9aa0,
    deco: 'shore',
    desc: 'data.rzone.0.desc',
  },
  {
    id: 1,
    nameKey: 'data.rzone.1.name',
    icon: '💎',
    belt: 1,
    angle: 165,
    near: 92,
    far: 116,
    w0: 0,
    w1: 0,
    minL: 92,
    maxL: 100,
    monsters: ['shardling', 'geodebrute', 'prismbat', 'prismgunner', 'quartzsmasher'],
    boss: 'crystalcolossus',
    bossKey: 'data.rzone.1.boss',
    bossLevel: 104,
    bossEvery: 450,
    count: 40,
    unlockCost: 400_000,
    ground: 0x6a5a8a,
    deco: 'crystal',
    desc: 'data.rzone.1.desc',
  },
  {
    id: 2,
    nameKey: 'data.rzone.2.name',
    icon: '🌌',
    belt: 2,
    angle: 240,
    near: 116,
    far: 142,
    w0: 0,
    w1: 0,
    minL: 100,
    maxL: 108,
    monsters: ['starwisp', 'moonstalker', 'astralspitter', 'nebulabrute', 'cometbird'],
    boss: 'starstag',
    bossKey: 'data.rzone.2.boss',
    bossLevel: 112,
    bossEvery: 480,
    count: 40,
    unlockCost: 1_500_000,
    ground: 0x2a4a5a,
    deco: 'forest',
    desc: 'data.rzone.2.desc',
  },
  {
    id: 3,
    nameKey: 'data.rzone.3.name',
    icon: '🐲',
    belt: 3,
    angle: 315,
    near: 142,
    far: 170,
    w0: 0,
    w1: 0,
    minL: 108,
    maxL: 116,
    monsters: ['wyrmling', 'scalebrute', 'cinderlancer', 'ashspitter', 'flamewisp'],
    boss: 'elderwyrm',
    bossKey: 'data.rzone.3.boss',
    bossLevel: 120,
    bossEvery: 540,
    count: 40,
    unlockCost: 5_000_000,
    ground: 0x6a3a2a,
    deco: 'lava',
    desc: 'data.rzone.3.desc',
  },
  {
    id: 4,
    nameKey: 'data.rzone.4.name',
    icon: '❄️',
    belt: 4,
    angle: 45,
    near: 170,
    far: 200,
    w0: 0,
    w1: 0,
    minL: 116,
    maxL: 124,
    monsters: ['rimewraith', 'yeti', 'snowhawk', 'glacierlancer', 'frostsmasher'],
    boss: 'frostqueen',
    bossKey: 'data.rzone.4.boss',
    bossLevel: 128,
    bossEvery: 600,
    count: 40,
    unlockCost: 15_000_000,
    ground: 0xb8cede,
    deco: 'ice',
    desc: 'data.rzone.4.desc',
  },
  {
    id: 5,
    nameKey: 'data.rzone.5.name',
    icon: '🌀',
    belt: 5,
    angle: 165,
    near: 200,
    far: 236,
    w0: 0,
    w1: 0,
    minL: 124,
    maxL: 135,
    monsters: ['voidspawn', 'voidbrute', 'riftgunner', 'abyssbat', 'voidsmasher'],
    boss: 'voidlord',
    bossKey: 'data.rzone.5.boss',
    bossLevel: 140,
    bossEvery: 660,
    count: 40,
    unlockCost: 40_000_000,
    moon: true,
    ground: 0x2a1a3a,
    deco: 'ruins',
    desc: 'data.rzone.5.desc',
  },
  {
    id: 6,
    nameKey: 'data.rzone.6.name',
    icon: '🤝',
    angle: 75,
    near: 128,
    far: 246,
    w0: 13,
    w1: 66,
    road: 100,
    edge: true,
    minL: 95,
    maxL: 108,
    monsters: ['moonstalker', 'geodebrute', 'tidebrute', 'starwisp', 'prismbat'],
    boss: 'elderwyrm',
    bossKey: 'data.rzone.6.boss',
    bossLevel: 112,
    bossEvery: 600,
    count: 50,
    unlockCost: 1,
    shared: 'pve',
    ground: 0x4a7a52,
    deco: 'forest',
    desc: 'data.rzone.6.desc',
  },
  {
    id: 7,
    nameKey: 'data.rzone.7.name',
    icon: '⚔️',
    angle: 200,
    near: 128,
    far: 246,
    w0: 13,
    w1: 66,
    road: 165,
    edge: true,
    pit: true,
    minL: 100,
    maxL: 115,
    monsters: ['cinderlancer', 'scalebrute', 'nebulabrute', 'wyrmling'],
    boss: 'frostqueen',
    bossKey: 'data.rzone.7.boss',
    bossLevel: 120,
    bossEvery: 720,
    count: 34,
    unlockCost: 1,
    shared: 'pvp',
    ground: 0x84382e,
    deco: 'rocks',
    desc: 'data.rzone.7.desc',
  },
  {
    id: 8,
    nameKey: 'data.rzone.8.name',
    icon: '⏳',
    belt: 6,
    angle: 135,
    near: 236,
    far: 300,
    w0: 0,
    w1: 0,
    edge: true,
    minL: 124,
    maxL: 135,
    monsters: ['agemammoth', 'mastodon', 'woollyrhino', 'sabretooth', 'glyptodon', 'agemammoth'],
    boss: 'ageelder',
    bossKey: 'data.rzone.8.boss',
    bossLevel: 0,
    bossEvery: 780,
    count: 60,
    unlockCost: 100_000_000,
    wild: { pow: [1_000_000, 50_000_000], ref: 1_000_000, need: 2_000_000, boss: 60_000_000, hp: 1.6, hit: 0.4 },
    ground: 0xe2e0d8,
    deco: 'timeless',
    desc: 'data.rzone.8.desc',
  },
  {
    id: 9,
    nameKey: 'data.rzone.9.name',
    icon: '☁️',
    angle: 100,
    near: -43,
    far: 267,
    w0: 155,
    w1: 155,
    front: { ox: -295.202, oz: 1674.173, gate: 100, sky: true },
    minL: 124,
    maxL: 135,
    monsters: ['skymammoth', 'skymastodon', 'skyrhino', 'skysabre', 'skyglypto', 'skymammoth'],
    boss: 'skyelder',
    bossKey: 'data.rzone.9.boss',
    bossLevel: 0,
    bossEvery: 900,
    count: 6,
    unlockCost: 500_000_000,
    wild: { pow: [5_000_000, 500_000_000], ref: 5_000_000, need: 10_000_000, boss: 600_000_000, skew: 0.75 },
    ground: 0xe8eef6,
    deco: 'timeless',
    desc: 'data.rzone.9.desc',
  },
];

/** The grounds shared with other lords reach out across the belts, from their near end to the rim. */
const SHARED_GROUNDS = REALM_LAND.filter((zone) => zone.shared).map(withAxis);

/**
 * Gives the shared grounds as holes to every belt that reaches beyond their near end at 128. The
 * belts that end at 92 and 116 stay whole; the one from 116 to 142 is the first to be cut.
 */
export const REALM_ZONES: readonly Zone[] = REALM_LAND.map((land) => {
  // Only the near end is compared, which is enough while the outermost belt begins at 236, before
  // the grounds end at 246.
  const cut = land.belt !== undefined && SHARED_GROUNDS.some((ground) => ground.near < land.far);
  // The spread leaves the row itself unchanged. All cut belts share one list, and its zones are
  // other objects than entries 6 and 7 of this table, so compare them by `id`, not by identity.
  return withAxis(cut ? { ...land, holes: SHARED_GROUNDS } : land);
});

/**
 * A world's place in `WORLDS` is its `id`, too.
 */
export interface World {
  readonly id: number;
  readonly zones: readonly Zone[];
  readonly sky: number;
  readonly grass: number;
  readonly city: number;
  readonly outer: number;
}

/** The home land and the New Realm. */
export const WORLDS: readonly [World, World] = [
  { id: 0, zones: ZONES, sky: 0x9cc8e8, grass: 0x6fae4a, city: 0x8cb66c, outer: 0x5e8e44 },
  { id: 1, zones: REALM_ZONES, sky: 0xa8b8e8, grass: 0x6a9a7a, city: 0x8cb08a, outer: 0x4e6e6a },
];

/** The zone table of the city's world. */
export function cityZones(city: Pick<City, 'world'>): readonly Zone[] {
  // Any `world` but 1, a missing one included, means the home land, so there is always a table.
  return WORLDS[city.world === 1 ? 1 : 0].zones;
}

/** How the neighbour lords' heroes meet ours there. A front on the ground is the city's own, but they come there too. */
export function sharedKind(city: Pick<City, 'world'>, zone: number): 'pve' | 'pvp' | undefined {
  // Undefined for the negative places outside the zones, hence the optional chaining below.
  const ground = cityZones(city)[zone];
  // A zone's own `shared` comes first. Of the two fronts, zone 7 of the home land gives `pvp`,
  // while the one in the sky gives undefined.
  return ground?.shared ?? (ground?.front && !ground.front.sky ? 'pvp' : undefined);
}

/** A zone's boss has a name of its own; everything else is called by its kind. */
export function bossCalled(city: Pick<City, 'world'>, monster: Pick<Monster, 'zone' | 'type'>): Words {
  // Zone numbers repeat in both worlds, so the monster's number means something only together with
  // its city.
  const zone = cityZones(city)[monster.zone];
  // Both zone and type must fit: an `elderwyrm` has one name as boss of realm zone 3 and another
  // in zone 6, and anywhere else it goes by its kind.
  return zone && zone.boss === monster.type ? said(zone.bossKey) : called(MONSTERS[monster.type]);
}
/**
 * The type itself stands in when the words come out empty, so that a label is never blank.
 */
export const bossDisplayName = (city: Pick<City, 'world'>, monster: Monster): string =>
  spoken(bossCalled(city, monster)) || monster.type;
