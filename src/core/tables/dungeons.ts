/*
 * Builds the fixed tables of the dungeons once, when the module loads, and offers lookups by id.
 * Small builder functions turn compact rows into full records and fetch their texts by id:
 * creatures first, then dungeons whose rooms name creatures, then keys that name dungeons. These
 * links are plain strings that the compiler does not check, so a renamed id has to change in each
 * row that uses it. In this module only dungeonBoss checks such a link, and only when it is
 * called. Constants for runs and two functions that read the rooms complete it.
 */
import { t } from '../i18n';
import { type Named, named } from '../said';
import { DAY_S, HOUR_S } from '../spans';
import type { HeroTrait, Point } from '../types/hero';

/** The Talisman Dungeons beyond the New Realm: their creatures, camps and dangers, and the keys that open them. */

interface DungeonSlam {
  /** Seconds between two slams, and of wind-up before one lands. */
  readonly every: number;
  readonly wind: number;
  readonly r: number;
  readonly hit: number;
}

/**
 * One kind of creature, not a living one: rooms refer to it by id and give the number of them. The
 * optional marks are either true or absent, so test them for truth and don't compare them with
 * false.
 */
export interface DungeonMob extends Named {
  readonly id: string;
  /** Health and strike, in shares of the reference hero's own. */
  readonly hp: number;
  readonly hit: number;
  /** Seconds between two strikes. */
  readonly cd: number;
  readonly range: number;
  readonly speed: number;
  readonly r: number;
  /** Hunts the weakest hero. */
  readonly prey?: true;
  /**
   * Set by the boss helper together with call. dungeonBoss does not read this mark but goes by the
   * last room, so a new final creature needs both the mark and its place there.
   */
  readonly boss?: true;
  readonly slam?: DungeonSlam;
  /** Below this share of its health it calls others, once. */
  readonly call?: { readonly at: number; readonly mob: string; readonly n: number };
}

/**
 * A danger of the whole dungeon rather than of one room. The first dungeon, avorman, has none, so
 * readers must allow for its absence.
 */
interface DungeonHazard {
  readonly fx: string;
  readonly every: number;
  readonly n: number;
  readonly r: number;
  readonly wind: number;
  readonly hit: number;
}

/**
 * One camp on the way through a dungeon. Rooms are visited in list order, since the way to each
 * begins at the camp before it; moving a room means redrawing its way and that of the room after
 * it.
 */
export interface DungeonRoom {
  readonly id: string;
  readonly name: string;
  readonly x: number;
  readonly z: number;
  readonly r: number;
  /**
   * Pairs of a creature id, which must be a key of DUNGEON_MOBS, and a count. The type allows
   * several pairs, though room() writes exactly one; dungeonMobCount adds up all pairs, while
   * dungeonBoss looks only at the first.
   */
  readonly mobs: readonly (readonly [mob: string, count: number])[];
  /** The way here from the camp before it. */
  readonly via: readonly Point[];
}

export interface Dungeon extends Named {
  /**
   * Also part of the text keys, and what the keys name in their dungeon and run fields. Changing
   * it therefore touches the texts and DUNGEON_KEYS as well.
   */
  readonly id: string;
  readonly desc: string;
  readonly gate: string;
  readonly icon: string;
  readonly kind: 'road' | 'under';
  /** Directions of the gate and of the road to it, in degrees. */
  readonly angle: number;
  /**
   * Equal to angle in four dungeons. It differs for avorman, with 75 and 100, and for zirve, with
   * 280 and 315, so neither value can stand in for the other.
   */
  readonly road: number;
  /**
   * Id of an entry in DUNGEON_KEYS, whose dungeon field points back here. Both ends are written by
   * hand and have to agree.
   */
  readonly key: string;
  readonly minL: number;
  /**
   * Does not rise steadily along the list: selale has 1.22 and buzul after it 1.03. Don't sort by
   * it; minL is the value that climbs, by 10 from one dungeon to the next.
   */
  readonly diff: number;
  readonly map: string;
  readonly start: Point;
  /** The way the team looks at the start, in radians from +x toward +z. */
  readonly face?: number;
  /**
   * A number such as 0x8fe6a8, unlike the color of a key, which is a string such as '#8fe3a8'.
   */
  readonly hue: number;
  readonly pay: number;
  readonly haz?: DungeonHazard;
  /**
   * Order matters: the last room is the one that dungeonBoss reads, so a room added at the end
   * changes the boss.
   */
  readonly rooms: readonly DungeonRoom[];
}

/**
 * All four arguments are numbers, so the compiler can't notice two that are swapped. For example
 * slam(9, 1, 2.6, 0.108) comes every 9 seconds after a wind-up of 1 second.
 */
const slam = (every: number, wind: number, r: number, hit: number): DungeonSlam => ({ every, wind, r, hit });
/**
 * Gives both fields at once, to be spread into the extras of a creature. With boss('caliKurdu', 3)
 * on uluGeyik, whose health is 3100 shares, the call comes when it falls below 1550.
 */
const boss = (mob: string, n: number): Pick<DungeonMob, 'boss' | 'call'> => ({ boss: true, call: { at: 0.5, mob, n } });

/**
 * Turns one row of the table into a full record and fetches its texts under tz.mob and the id, so
 * a new creature needs texts under that key too.
 */
function mob(
  id: string,
  hp: number,
  hit: number,
  cd: number,
  range: number,
  speed: number,
  r: number,
  more: Pick<DungeonMob, 'prey' | 'boss' | 'slam' | 'call'> = {},
): DungeonMob {
  // The extras come last, but their type admits only prey, boss, slam and call, so a row can't
  // replace its own id or numbers through them.
  return { id, ...named(`tz.mob.${id}`), hp, hit, cd, range, speed, r, ...more };
}

/**
 * Grouped by dungeon in the order of DUNGEONS, five creatures each with the boss last. The order
 * serves readers only, since lookups go by id. Health is not comparable at a glance between
 * groups: the first boss has 3100 and the later ones 620 to 680.
 */
const MOBS: readonly DungeonMob[] = [
  mob('mantarbas', 35, 0.039, 1.2, 1.3, 2.3, 0.5),
  mob('caliKurdu', 75, 0.057, 1, 1.9, 4.6, 0.75, { prey: true }),
  mob('golKurbagasi', 160, 0.069, 1.5, 3.6, 2.6, 1, { slam: slam(9, 1, 2.6, 0.108) }),
  mob('yosunGolemi', 750, 0.09, 1.8, 2.9, 1.7, 1.35, { slam: slam(8, 1.2, 3.4, 0.144) }),
  mob('uluGeyik', 3100, 0.1275, 1.9, 3.4, 3, 1.8, { slam: slam(11, 1.5, 5, 0.21), ...boss('caliKurdu', 3) }),
  mob('korBocegi', 7, 0.028, 1.1, 1.3, 2.6, 0.5),
  mob('lavSemenderi', 16, 0.04, 1, 1.9, 4.2, 0.8, { prey: true }),
  mob('obsidyenAkrep', 34, 0.05, 1.3, 2.1, 2.8, 1, { slam: slam(9, 1, 2.6, 0.075) }),
  mob('magmaDevi', 160, 0.062, 1.8, 3, 1.6, 1.4, { slam: slam(8, 1.2, 3.6, 0.1) }),
  mob('volkanKaplumbagasi', 660, 0.088, 2, 3.4, 2.4, 1.9, {
    slam: slam(11, 1.5, 5.2, 0.145),
    ...boss('lavSemenderi', 3),
  }),
  mob('damlacik', 7, 0.027, 1.2, 1.3, 2.5, 0.45),
  mob('kayaYengeci', 22, 0.036, 1.1, 2.1, 3, 1),
  mob('sazBalikcili', 30, 0.048, 1.4, 3.2, 3, 0.8, { slam: slam(9, 0.9, 2.4, 0.07) }),
  mob('caglayanYilani', 150, 0.066, 1.6, 3.2, 2.2, 1.3, { slam: slam(8, 1.1, 3.2, 0.095) }),
  mob('selaleDevi', 640, 0.09, 1.9, 3.4, 2.6, 1.8, { slam: slam(10, 1.4, 5, 0.14), ...boss('damlacik', 5) }),
  mob('kartopak', 8, 0.027, 1.2, 1.3, 2.4, 0.45),
  mob('buzTilkisi', 15, 0.04, 0.95, 1.9, 4.8, 0.7, { prey: true }),
  mob('buzdisiMors', 38, 0.05, 1.5, 2.3, 2.2, 1.1, { slam: slam(9, 1, 2.8, 0.075) }),
  mob('karAdami', 165, 0.062, 1.7, 3.2, 1.7, 1.4, { slam: slam(8, 1.2, 3.4, 0.1) }),
  mob('buzulMamutu', 620, 0.085, 2, 3.6, 2.4, 2, { slam: slam(11, 1.5, 5, 0.14), ...boss('buzTilkisi', 3) }),
  mob('magaraYarasasi', 6, 0.026, 1, 1.4, 3.6, 0.55),
  mob('isikYem', 34, 0.05, 1.4, 2.4, 2, 1.05, { slam: slam(9, 1, 2.6, 0.075) }),
  mob('kristalOrumcek', 17, 0.042, 0.9, 1.9, 4.4, 0.95, { prey: true }),
  mob('sarkitGolemi', 170, 0.064, 1.8, 3, 1.6, 1.4, { slam: slam(8, 1.2, 3.6, 0.1) }),
  mob('kayaYutan', 680, 0.09, 2, 4, 2.2, 2.3, { slam: slam(10, 1.5, 5.2, 0.145), ...boss('magaraYarasasi', 5) }),
  mob('ayazMuhafizi', 20, 0.044, 1.4, 2.6, 2.7, 0.75, { slam: slam(10, 1, 2.6, 0.068) }),
  mob('kiragiGargoyli', 30, 0.05, 1.2, 2.4, 4.4, 1.3, { prey: true, slam: slam(10, 1.2, 3, 0.08) }),
  mob('ayazDevi', 160, 0.068, 2.2, 4.4, 1.8, 2.6, { slam: slam(8, 1.4, 4.6, 0.11) }),
  mob('kiragiEjderi', 230, 0.074, 2, 5, 2.4, 3.6, { slam: slam(9, 1.6, 5.6, 0.12) }),
  mob('satoBekcisi', 640, 0.095, 2.2, 4.6, 2, 3, { slam: slam(10, 1.6, 5.6, 0.15), ...boss('ayazMuhafizi', 3) }),
];
/**
 * If two rows had the same id, the later one would silently replace the earlier. The type promises
 * a creature for any string, but an unknown id yields undefined, so check the result as
 * dungeonBoss does.
 */
export const DUNGEON_MOBS: Readonly<Record<string, DungeonMob>> = Object.fromEntries(MOBS.map((m) => [m.id, m]));

/** Way points stand as x, z, x, z and so on. */
function room(
  id: string,
  x: number,
  z: number,
  r: number,
  kind: string,
  n: number,
  way: readonly number[],
): DungeonRoom {
  const via: Point[] = [];
  // Takes the numbers two at a time: [-36, 3, -38, -4] becomes the points [-36, 3] and [-38, -4].
  // A leftover number at the end is dropped without notice, and an empty list gives no points. The
  // loop condition ensures that both numbers exist, so the zeros merely satisfy the type.
  for (let i = 0; i + 1 < way.length; i += 2) via.push([way[i] ?? 0, way[i + 1] ?? 0]);
  // The text key holds the room id without its dungeon, so room ids must differ across all
  // dungeons, or two rooms share a name. That is why buzul has grove2 beside the grove of avorman.
  return { id, name: t(`tz.r.${id}`), x, z, r, mobs: [[kind, n]], via };
}

/**
 * The row type leaves out the name, desc and gate texts, so a dungeon can't bring its own. They
 * are looked up from the id: avorman reads tz.d.avorman.desc and tz.d.avorman.gate.
 */
function dungeon(row: Omit<Dungeon, keyof Named | 'desc' | 'gate'>): Dungeon {
  const text = (part: string) => t(`tz.d.${row.id}.${part}`);
  return { ...named(`tz.d.${row.id}.name`), desc: text('desc'), gate: text('gate'), ...row };
}

/** A dungeon's place in this list is its number in every record. */
export const DUNGEONS: readonly Dungeon[] = [
  dungeon({
    id: 'avorman',
    icon: '🦌',
    kind: 'road',
    angle: 75,
    road: 100,
    key: 'antler',
    minL: 95,
    diff: 1,
    map: 'ormanAcikligi',
    start: [-57, 3.5],
    hue: 0x8fe6a8,
    pay: 1,
    rooms: [
      room('shroom', -22, -2.5, 3, 'mantarbas', 3, [-48, 4.5, -37, 5, -30, 6.3, -26, 7]),
      room('grove', -45, -25.5, 4.5, 'mantarbas', 6, [-30, 6.3, -35.5, -3, -39, -12, -42.5, -19.5]),
      room(
        'pack',
        12,
        -24,
        3.5,
        'caliKurdu',
        3,
        [-39, -12, -35.5, -3, -30, 6.3, -26, 7, -15, 3, -5.5, 0.5, 0, -6, 1.5, -14, 0.5, -15.5],
      ),
      room(
        'den',
        44,
        -31,
        5,
        'caliKurdu',
        4,
        [1.5, -14, 0, -6, 5.5, 0, 13, -2, 20, -3, 28, -3, 30.5, -4, 35, -11, 38.5, -19, 41.5, -25],
      ),
      room('ruins', 47.6, 2.6, 0, 'yosunGolemi', 1, [38.5, -19, 35, -11, 34, -4.5, 40.5, -2]),
      room(
        'marsh',
        30.5,
        25.5,
        4,
        'golKurbagasi',
        3,
        [40.5, -2, 34, -4.5, 28, -3, 20, -3, 13, -2, 5.5, 0, 3.2, 6, 6.5, 13.5, 8.2, 22, 14, 29.5, 22, 31.5],
      ),
      room(
        'glade',
        0,
        -38,
        0,
        'uluGeyik',
        1,
        [14, 29.5, 8.2, 22, 6.5, 13.5, 3.2, 6, 0, -6, 1.5, -14, -3, -21, -2, -28],
      ),
    ],
  }),
  dungeon({
    id: 'volkan',
    icon: '🌋',
    kind: 'road',
    angle: 315,
    road: 315,
    key: 'ember',
    minL: 105,
    diff: 1.02,
    map: 'volkanEtekleri',
    start: [-1, 44],
    face: -Math.PI / 2,
    hue: 0xff9a4a,
    pay: 1.25,
    haz: { fx: 'atesTopu', every: 13, n: 2, r: 3, wind: 1.4, hit: 0.07 },
    rooms: [
      room('embers', 14, 12, 3, 'korBocegi', 3, [0.5, 30, 0, 13, 4.5, 11, 8, 11]),
      room('nest', -40, 28, 4.5, 'korBocegi', 6, [4.5, 11, 0, 13, -6.5, 8, -14, 9, -24, 13, -33, 21]),
      room('newts', -33, -22.5, 4.5, 'lavSemenderi', 4, [-36, 22, -40, 13, -40, 4, -38, -8, -35, -17]),
      room('roam', -14, -24, 3, 'lavSemenderi', 2, [-31, -21.5, -26, -19, -18, -16]),
      room(
        'obsid',
        46,
        -21,
        5,
        'obsidyenAkrep',
        3,
        [-9, -15, -1, -12, 1.5, -8, 0, -1, 6, 4, 14, -2, 22, -7, 28, -8, 36, -12],
      ),
      room('mine', 40, 31, 0, 'magmaDevi', 1, [28, -8, 22, -7, 14, -2, 6, 4, 4.5, 11, 12, 18, 24, 24, 34, 29]),
      room(
        'crater',
        1,
        -34,
        0,
        'volkanKaplumbagasi',
        1,
        [24, 24, 12, 18, 4.5, 11, 0, 6, 0, -1, 1.5, -8, 0, -15, 0.5, -22],
      ),
    ],
  }),
  dungeon({
    id: 'selale',
    icon: '🌊',
    kind: 'road',
    angle: 240,
    road: 240,
    key: 'pearl',
    minL: 115,
    diff: 1.22,
    map: 'buyukSelale',
    start: [-9, 44],
    face: -Math.PI / 2,
    hue: 0x6fd8e8,
    pay: 1.5,
    haz: { fx: 'gayzer', every: 12, n: 2, r: 2.6, wind: 1.1, hit: 0.07 },
    rooms: [
      room('drops', 12, 3, 3, 'damlacik', 3, [-8, 31, -8, 17, -8, 10, -1, 9, 8, 7.5]),
      room('reeds', -38, 24, 4.5, 'damlacik', 6, [-1, 9, -8, 10, -14, 13, -24, 17, -32.5, 21.5]),
      room('crabs', -27, -3, 2.6, 'kayaYengeci', 2, [-24, 17, -14, 13, -15, 9, -20, 2]),
      room('beach', -21, -24, 4.5, 'kayaYengeci', 4, [-21, -8, -20.5, -16]),
      room(
        'heron',
        46,
        24,
        4.5,
        'sazBalikcili',
        3,
        [-21, -8, -20, 2, -15, 9, -8, 10, -1, 9, 8, 7.5, 15, 8.5, 20.3, 9.5, 27, 10, 36, 14, 42, 19.5],
      ),
      room('hollow', 48, -18, 0, 'caglayanYilani', 1, [36, 14, 34, 13, 41, 6, 45.5, -3, 47.5, -10]),
      room(
        'falls',
        -4,
        -17,
        0,
        'selaleDevi',
        1,
        [45.5, -3, 41, 6, 34, 13, 27, 10, 20.3, 9.5, 15, 8.5, 8, 7.5, -1, 9, -8, 10, -8, 3, -7, -3, -5.5, -8],
      ),
    ],
  }),
  dungeon({
    id: 'buzul',
    icon: '🏔️',
    kind: 'road',
    angle: 45,
    road: 45,
    key: 'frost',
    minL: 125,
    diff: 1.03,
    map: 'buzulVadisi',
    start: [-1, 44],
    face: -Math.PI / 2,
    hue: 0xbfe4ff,
    pay: 1.8,
    haz: { fx: 'buzSarkiti', every: 12, n: 2, r: 2.6, wind: 1.2, hit: 0.07 },
    rooms: [
      room('snowballs', 13, 14, 3, 'kartopak', 3, [0, 31, 0, 17, 5, 13, 8, 12]),
      room('slope', -38, 26, 4.5, 'kartopak', 6, [5, 13, 0, 10, -6, 12, -16, 16, -27, 21]),
      room('foxes', -16, -6, 3, 'buzTilkisi', 2, [-16, 16, -6, 12, -5, 5, -14, -2]),
      room('cove', -36, -22, 4.5, 'buzdisiMors', 3, [-22, -10, -30, -18]),
      room(
        'grove2',
        46,
        -8,
        4.5,
        'buzTilkisi',
        4,
        [-22, -10, -14, -2, -5, 5, 0, 3, 6, 8, 16, 4, 24, 1, 29, 0.3, 36, -2],
      ),
      room('cave', 40, 29, 0, 'karAdami', 1, [29, 0.3, 24, 1, 16, 4, 6, 8, 5, 13, 16, 18, 27, 23, 34.5, 26.5]),
      room('lake', 3, -26, 0, 'buzulMamutu', 1, [27, 23, 16, 18, 5, 13, 0, 10, 0, 3, 1, -4, 2, -9.5]),
    ],
  }),
  dungeon({
    id: 'magara',
    icon: '🦇',
    kind: 'under',
    angle: 165,
    road: 165,
    key: 'lumen',
    minL: 135,
    diff: 1.14,
    map: 'derinMagara',
    start: [0.5, 46],
    face: -Math.PI / 2,
    hue: 0xb48cff,
    pay: 2.1,
    haz: { fx: 'tasSarkit', every: 12, n: 2, r: 2.6, wind: 1.2, hit: 0.072 },
    rooms: [
      room('lures', -32, 31, 3, 'isikYem', 3, [0.5, 38, -6, 33, -16, 34.5, -24, 34.5]),
      room('bats', -38, 12, 3, 'magaraYarasasi', 3, [-25, 35, -16, 34.5, -9, 27, -14, 21, -22, 16, -30, 10]),
      room('roost', -45, 4, 4.5, 'magaraYarasasi', 6, [-34, 7]),
      room('hall', -40, -27, 0, 'sarkitGolemi', 1, [-36, 3, -38, -4, -38, -12, -40, -19]),
      room(
        'web1',
        34,
        -20,
        3,
        'kristalOrumcek',
        2,
        [
          -38, -12, -38, -4, -36, 3, -30, 10, -22, 16, -14, 21, -6, 22, 0, 23, 8, 19, 15.5, 11, 17, 2, 15, -5, 24, -6,
          32, -5, 38, -8, 40, -13,
        ],
      ),
      room('web2', 43, -28, 4, 'kristalOrumcek', 4, [41, -14, 42, -21]),
      room('pit', 0, -28, 0, 'kayaYutan', 1, [41, -14, 38, -8, 32, -5, 24, -6, 15, -5, 8, -10, 0, -13, 0, -20]),
    ],
  }),
  dungeon({
    id: 'zirve',
    icon: '🏰',
    kind: 'road',
    angle: 280,
    road: 315,
    key: 'castlekey',
    minL: 145,
    diff: 1.28,
    map: 'ayazZirvesi',
    start: [0, 84],
    face: -Math.PI / 2,
    hue: 0xd8ecff,
    pay: 2.5,
    haz: { fx: 'ayazGullesi', every: 12, n: 2, r: 3, wind: 1.6, hit: 0.075 },
    rooms: [
      room('siege', -24, 61, 2.5, 'ayazMuhafizi', 3, [0, 78, -6, 72, -14, 69]),
      room('avenue', 0, 27, 0, 'ayazDevi', 1, [-14, 66, -6, 60, 0, 55, 0, 51, 0, 41, 0, 36]),
      room('pillars', -31, 27, 3, 'ayazMuhafizi', 3, [-10, 31, -21, 31]),
      room('garg', -28, -12, 3, 'kiragiGargoyli', 2, [-26, 22, -24, 17, -24, 7, -29, 1]),
      room('bridge', 6, 1, 2, 'ayazMuhafizi', 3, [-26, 2, -16, 3, -7, 2.5]),
      room('dragon', -12, -33, 0, 'kiragiEjderi', 1, [0, -3, 0, -14, 6, -16, 12, -16.5, 14, -19, 14, -27, 8, -31]),
      room('sato', 0, -71, 0, 'satoBekcisi', 1, [5, -38, 1, -44, 0, -49, 0, -59, 0, -63]),
    ],
  }),
];
/**
 * For links that hold an id, such as the dungeon of a key. Records hold the place in DUNGEONS
 * instead, so don't look those numbers up here.
 */
export const DUNGEON_BY_ID: Readonly<Record<string, Dungeon>> = Object.fromEntries(DUNGEONS.map((d) => [d.id, d]));

/**
 * The item that opens one dungeon, with the chances of finding it.
 */
interface DungeonKey extends Named {
  readonly id: string;
  readonly icon: string;
  readonly color: string;
  /**
   * Id of the dungeon that it opens, not of the one where it is found; that one stands in run.
   */
  readonly dungeon: string;
  /** Chances by what was slain, and in the chest of another dungeon's boss. */
  readonly from: {
    /**
     * Chances are shares of 1, not percent: 1 / 25_000 means one find in 25,000 on average.
     */
    readonly mon: number;
    readonly boss: number;
    readonly lair: number;
    /**
     * Id of the dungeon whose boss chest can hold this key, with runP as the chance. Nothing in
     * the type ties the two together, so give both or neither.
     */
    readonly run?: string;
    readonly runP?: number;
    /** Only these monsters drop it. */
    readonly bosses?: readonly string[];
  };
}

/**
 * The opens argument ends up in the dungeon field. It and id are both strings, so swapped
 * arguments would compile.
 */
const talisman = (id: string, icon: string, color: string, opens: string, from: DungeonKey['from']): DungeonKey => ({
  id,
  ...named(`tz.k.${id}`),
  icon,
  color,
  dungeon: opens,
  from,
});

/**
 * The keys form a chain: from the second on, run names the dungeon just before the one that the
 * key opens. The antler starts it and has no run, so it comes only from the other sources. Chances
 * outside the chests shrink with each key, while runP stays at 0.35.
 */
export const DUNGEON_KEYS: readonly DungeonKey[] = [
  talisman('antler', '🧿', '#8fe3a8', 'avorman', { mon: 1 / 25_000, boss: 0.06, lair: 0.15 }),
  talisman('ember', '🔥', '#ffa860', 'volkan', {
    mon: 1 / 80_000,
    boss: 0.015,
    lair: 0.05,
    run: 'avorman',
    runP: 0.35,
  }),
  talisman('pearl', '💧', '#7fdcec', 'selale', {
    mon: 1 / 120_000,
    boss: 0.01,
    lair: 0.035,
    run: 'volkan',
    runP: 0.35,
  }),
  talisman('frost', '❄️', '#c8e8ff', 'buzul', { mon: 1 / 160_000, boss: 0.007, lair: 0.025, run: 'selale', runP: 0.35 }),
  talisman('lumen', '🔮', '#c49cff', 'magara', {
    mon: 1 / 200_000,
    boss: 0.005,
    lair: 0.018,
    run: 'buzul',
    runP: 0.35,
  }),
  talisman('castlekey', '🗝️', '#d8ecff', 'zirve', {
    mon: 1 / 250_000,
    boss: 0.0035,
    lair: 0.012,
    run: 'magara',
    runP: 0.35,
  }),
];
/**
 * Resolves the key field of a dungeon. As with the other tables, an unknown id gives undefined in
 * spite of the type.
 */
export const DUNGEON_KEY_BY_ID: Readonly<Record<string, DungeonKey>> = Object.fromEntries(
  DUNGEON_KEYS.map((key) => [key.id, key]),
);

/** Seconds that an opened gate waits for volunteers. */
export const DUNGEON_GATE_TIME = HOUR_S;
/** Seconds of one step of a run. */
export const DUNGEON_STEP = 0.25;
export const DUNGEON_JOIN_CHANCE = 0.22;
/**
 * Typed over HeroTrait, so a new trait won't compile until it gets a value here. Even normal
 * differs from 1.
 */
export const DUNGEON_JOIN_TRAIT: Readonly<Record<HeroTrait, number>> = {
  brave: 1.4,
  greedy: 1.25,
  loyal: 1.1,
  normal: 0.9,
  cautious: 0.5,
};
/** Largest share of the treasury that can be offered as an extra reward. */
export const DUNGEON_PRIZE_SHARE = 0.25;
/** What the treasury takes of the gold that a hero brings back. */
export const DUNGEON_CITY_CUT = 0.2;
export const DUNGEON_FAIL_XP = 0.25;
export const DUNGEON_FALLEN_FACTOR = 0.5;
export const DUNGEON_MAT_RANGE = [2, 4] as const;
/** Seconds for which slain creatures make a dungeon stronger. */
export const DUNGEON_KILL_LOG_WINDOW = DAY_S;
/** What each power level above the first adds to health, strikes and rewards. */
export const DUNGEON_LV_HP = 0.08;
export const DUNGEON_LV_HIT = 0.05;
/**
 * Rewards grow more slowly than the danger: ten levels above the first add 0.8 to health and 0.5
 * to strikes, but 0.4 to rewards.
 */
export const DUNGEON_LV_PAY = 0.04;

/** The creature that waits in the last camp. */
export function dungeonBoss(dungeon: Dungeon): DungeonMob {
  const last = dungeon.rooms[dungeon.rooms.length - 1];
  // Takes the creature id from the first pair of the last room; for zirve that is satoBekcisi in
  // the room sato. The optional steps carry a missing room or an empty camp on to the lookup
  // instead of failing here with a TypeError.
  const found = DUNGEON_MOBS[last?.mobs[0]?.[0] ?? ''];
  // A misspelt creature id in a last room shows up here, with the dungeon named, so callers never
  // receive undefined. Ids in earlier rooms are not checked this way.
  if (!found) throw new Error(`The dungeon ${dungeon.id} has no boss`);
  return found;
}

/** Ready for whoever tells how full it is: all creatures that wait in its rooms, without those that bosses call. */
export function dungeonMobCount({ rooms }: Dungeon): number {
  let count = 0;
  // Adds the counts of all pairs and skips the ids. For avorman this is 3 + 6 + 3 + 4 + 1 + 3 + 1
  // = 21; the three that its boss calls would come on top. A dungeon without rooms gives 0.
  for (const { mobs } of rooms) for (const [, n] of mobs) count += n;
  return count;
}
