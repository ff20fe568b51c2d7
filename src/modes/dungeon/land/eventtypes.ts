import type { LaneDef, MapPoint, Range, WeatherKind } from './def';

/** The disasters that a dungeon's land knows, as they are where a map says nothing else. */

export interface EventType {
  readonly name: string;
  /** Of each blow, and of a surge where it differs. */
  readonly damage: number;
  readonly flowDamage?: number;
  readonly duration: number;
  /** The effect of its blows. */
  readonly fx?: string;
  /** Scenery that it comes from: the name of the place, and on which things. */
  readonly anchor?: string;
  readonly from?: readonly string[];
  /** Places farther away are left out while there are nearer ones. */
  readonly range?: number;
  readonly count?: number | Range;
  /** Blows fall this far around the middle, this far apart in time, and warn this long. */
  readonly spread?: number;
  readonly gap?: Range;
  readonly warn?: number;
  readonly radius?: number;
  readonly delay?: number;
  /** How long a spout, a cloud or burning ground lasts. */
  readonly time?: number;
  readonly burn?: number;
  readonly linger?: number;
  readonly height?: number;
  readonly shards?: number;
  readonly bombs?: number;
  readonly power?: number;
  /** Weather and darkness; ash and dust hang in the air for so many seconds. */
  readonly weather?: WeatherKind;
  readonly gloom?: number;
  readonly ash?: number;
  readonly dust?: number;
  /** Metres a second, and seconds that a channel stays full. */
  readonly speed?: number;
  readonly hold?: number;
  readonly flowDelay?: number;
  readonly width?: number;
  readonly length?: number;
  /** How far its heading strays, in radians. */
  readonly angle?: number;
  readonly at?: MapPoint;
  readonly lanes?: readonly LaneDef[];
  readonly channels?: readonly string[];
}

export const EVENT_TYPES = {
  patlama: {
    name: 'Volkan Patlaması',
    damage: 55,
    duration: 16,
    anchor: 'krater',
    bombs: 6,
    spread: 15,
    radius: 2.6,
    ash: 16,
    flowDelay: 2.5,
  },
  atesYagmuru: {
    name: 'Ateş Yağmuru',
    damage: 45,
    duration: 9,
    count: [5, 8],
    spread: 13,
    radius: 3,
    warn: 1.4,
    burn: 2.5,
    gap: [0.5, 1.1],
  },
  lavAkisi: { name: 'Lav Akışı', damage: 30, duration: 20, speed: 5, hold: 7 },
  puskurme: {
    name: 'Lav Püskürmesi',
    damage: 26,
    duration: 5,
    fx: 'lavPuskurmesi',
    anchor: 'agiz',
    count: [2, 3],
    range: 34,
    radius: 2.6,
    warn: 1,
    time: 2.5,
    height: 5,
  },
  sel: { name: 'Sel', damage: 26, duration: 18, speed: 9, hold: 6 },
  gayzer: {
    name: 'Gayzerler',
    damage: 24,
    duration: 5,
    fx: 'gayzer',
    anchor: 'agiz',
    count: [2, 4],
    range: 34,
    radius: 2.4,
    warn: 1.1,
    time: 2.2,
    height: 7,
  },
  dalga: { name: 'Dev Dalga', damage: 34, duration: 4, radius: 9, warn: 0.8 },
  firtina: {
    name: 'Sağanak Fırtına',
    damage: 42,
    duration: 14,
    weather: 'yagmur',
    gloom: 0.6,
    fx: 'saganakSimsek',
    spread: 12,
    radius: 2.2,
    warn: 0.9,
    gap: [1, 2.2],
  },
  cig: { name: 'Çığ', damage: 48, duration: 7, warn: 1.5, speed: 14, width: 7 },
  sarkit: {
    name: 'Buz Sarkıtları',
    damage: 40,
    duration: 6,
    fx: 'buzSarkiti',
    count: [4, 6],
    spread: 12,
    radius: 2.5,
    warn: 1.2,
    shards: 5,
    gap: [0.4, 0.9],
  },
  buzCatlagi: {
    name: 'Buz Çatlıyor',
    damage: 44,
    duration: 5,
    count: [2, 3],
    spread: 9,
    radius: 3.5,
    warn: 1.4,
    gap: [0.5, 1],
  },
  tipi: {
    name: 'Tipi',
    damage: 12,
    duration: 14,
    weather: 'tipi',
    gloom: 0.35,
    fx: 'karFirtinasi',
    spread: 10,
    radius: 5,
    time: 4,
    gap: [2, 3.2],
  },
  gocuk: {
    name: 'Göçük',
    damage: 50,
    duration: 9,
    weather: 'toz',
    gloom: 0.3,
    dust: 9,
    count: [4, 6],
    spread: 11,
    radius: 2.8,
    warn: 1.7,
    gap: [0.45, 0.9],
    delay: 1.2,
  },
  sarkitYagmuru: {
    name: 'Sarkıt Yağmuru',
    damage: 34,
    duration: 6,
    fx: 'tasSarkit',
    count: [5, 8],
    spread: 12,
    radius: 2,
    warn: 1.1,
    shards: 4,
    gap: [0.25, 0.6],
  },
  gazSizintisi: {
    name: 'Zehirli Gaz',
    damage: 12,
    duration: 9,
    fx: 'zehirBulutu',
    anchor: 'agiz',
    from: ['gazBacasi'],
    count: [2, 3],
    range: 30,
    radius: 4,
    warn: 1.3,
    time: 6,
    spread: 9,
  },
  yarasaAkini: { name: 'Yarasa Akını', damage: 30, duration: 6, warn: 1.4, speed: 16, width: 6 },
  kuleAtesi: {
    name: 'Şato Ateşi',
    damage: 62,
    duration: 10,
    fx: 'ayazGullesi',
    anchor: 'kule',
    count: [4, 6],
    spread: 11,
    radius: 3,
    warn: 1.9,
    linger: 3,
    gap: [0.5, 1],
  },
  ejderGecisi: {
    name: 'Ejder Geçişi',
    damage: 66,
    duration: 9,
    fx: 'ayazNefesi',
    width: 7,
    length: 64,
    warn: 1.8,
    speed: 16,
    angle: 0.35,
  },
} as const satisfies Readonly<Record<string, EventType>>;

export type EventTypeId = keyof typeof EVENT_TYPES;
