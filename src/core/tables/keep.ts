import { weeklyWindow } from '../calendar';
import { drawnSky } from '../map/isles';
import { skySiteTags } from '../map/skysites';
import { clamp, dist } from '../math';
import { said, spoken, type Words } from '../said';
import { DAY_MS, HOUR_MS, MINUTE_MS } from '../spans';
import type { City } from '../types/city';

/** The War of Dominion: the two Sky Keeps, the week's hour of war, and what the keeps cost and give. */

export type KeepId = 0 | 1;
export const KEEP_IDS = [0, 1] as const;

export const keepCalled = (keep: number): Words => said(`sky.keep.${keep}`);
export const keepName = (keep: number) => spoken(keepCalled(keep));

// The ground

/** Radians in which the outer gates look. */
export const KEEP_GATE_DIRS: readonly (readonly number[])[] = [
  [-Math.PI / 2, 0, Math.PI / 2, Math.PI],
  [-Math.PI / 2, 0, Math.PI / 2],
];

export type KeepZoneKind = 'gate' | 'out' | 'in' | 'hall';

export interface KeepZone {
  readonly id: number;
  readonly kind: KeepZoneKind;
  readonly gate?: number;
  /** The zone behind it, -1 behind the hall. */
  readonly next: number;
}

export const KEEP_ZONES: readonly (readonly KeepZone[])[] = [
  [
    { id: 0, kind: 'gate', gate: 0, next: 4 },
    { id: 1, kind: 'gate', gate: 1, next: 4 },
    { id: 2, kind: 'gate', gate: 2, next: 4 },
    { id: 3, kind: 'gate', gate: 3, next: 4 },
    { id: 4, kind: 'out', next: 5 },
    { id: 5, kind: 'in', next: 6 },
    { id: 6, kind: 'hall', next: -1 },
  ],
  [
    { id: 0, kind: 'gate', gate: 0, next: 3 },
    { id: 1, kind: 'gate', gate: 1, next: 3 },
    { id: 2, kind: 'gate', gate: 2, next: 3 },
    { id: 3, kind: 'out', next: 4 },
    { id: 4, kind: 'hall', next: -1 },
  ],
];

export const keepGateCount = (keep: number): number => KEEP_GATE_DIRS[keep]?.length ?? 0;
export const keepZoneCount = (keep: number): number => KEEP_ZONES[keep]?.length ?? 0;

/** Battles are also fought in the camps before the gates and in the rooms below: those count from here on. */
export const KEEP_CAMPS = 80;
export const KEEP_ROOMS = 90;

export const KEEP_ZONE_ICONS: Readonly<Record<KeepZoneKind, string>> = { gate: '🚪', out: '🏕️', in: '🏯', hall: '💠' };
export const KEEP_PASS_ICON = '🕳️';

// The hour of war

/** So long before it the horn calls the squads. */
export const KEEP_MUSTER_MS = 900_000;
/** Thursday evening in game time. */
const KEEP_WINDOW = { day: 4, from: 1260, to: 1320 } as const;

interface KeepWarWindow {
  muster: number;
  from: number;
  to: number;
}

/** Minutes after the start of the war at which a planned attack may arrive. */
export const KEEP_PLAN_MINUTES = [0, 5, 10, 15, 20, 30, 40, 50] as const;

/** The war that runs at a moment, or else the next one. */
export function keepWarWindow(ms: number, minutes = KEEP_WINDOW.to - KEEP_WINDOW.from): KeepWarWindow {
  const { from, to } = weeklyWindow(ms, KEEP_WINDOW.day, KEEP_WINDOW.from, KEEP_WINDOW.from + minutes);
  return { muster: from - KEEP_MUSTER_MS, from, to };
}

export const KEEP_FOCI = ['weak', 'strong', 'healer', 'snatch', 'stone', 'hold'] as const;
export type KeepFocus = (typeof KEEP_FOCI)[number];
export const isKeepFocus = (value: unknown): value is KeepFocus => KEEP_FOCI.some((focus) => focus === value);
export const KEEP_FOCUS_ICONS: Readonly<Record<KeepFocus, string>> = {
  weak: '🩸',
  strong: '🎯',
  healer: '🔇',
  snatch: '🪝',
  stone: '🔨',
  hold: '🧱',
};

/** Fighters who are no player's hero; whoever shows them puts a text in place of the tag. */
export const KEEP_NAME_TAGS = { warden: '#w', npc: '#n', gate: '#gate', stone: '#stone', side: '#kg' } as const;

/** New Realm cities that an alliance needs to attack. */
export const CITIES_LEAST = 3;
/** Heroes in a squad; as many of a lord guard one keep. */
export const SQUAD_HEROES = 8;
/** Squads of a lord that may be out at a time. */
export const SQUADS_LORD = 2;
/** Heroes who stand guard in a zone. */
export const ZONE_GUARDS = 50;
/** Heroes of an alliance who fight as one wave. */
export const WAVE_HEROES = 50;
/** How long the fallen are wounded, and how long a stone that was just taken can't be struck. */
export const KEEP_WOUND_MS = HOUR_MS;
export const KEEP_SEAL_MS = 2 * MINUTE_MS;
/** The part of a keep's treasury that its members get every week. */
export const KEEP_SHARE = 0.6;
/** How long the recording of a wave is kept for those who fought in it. */
export const KEEP_TAPES_MS = 8 * DAY_MS;
/** Levels of a warden with each upgrade. */
export const WARDEN_LEVELS = 3;
/** Tries of a lord at the boss rooms. */
export const TRIES_A_DAY = 3;
export const UPGRADE_TOP = 3;

// What it costs and gives

/** By keep: its owners' extra tax and experience in the New Realm, and the share of everybody's tax it takes. */
export const KEEP_OWN_BONUS = [0.1, 0.05] as const;
export const KEEP_TAX = [0.03, 0.015] as const;

export const KEEP_REWARDS = {
  take: { mins: 90, honor: 40, akce: 20, chest: 1 },
  hold: { mins: 60, honor: 30, akce: 15, chest: 0 },
  try: { mins: 20, honor: 10, akce: 5, chest: 0 },
} as const;

/** Milliseconds for each unit of the Sky Isles map, and the shortest and longest march. */
const KEEP_MARCH = { per: 1000, min: 90_000, max: 360_000 } as const;
const KEEP_MARCH_EXTRA = 30_000;
const MARCH_UNKNOWN = 300;
const KEEPWARD_MARCH = 0.7;

/** How long a squad of this New Realm city marches to a keep. */
export function keepMarchTime(realm: Pick<City, 'sky'>, keep: number): number {
  const isle = drawnSky().keeps[keep];
  const { sky } = realm;
  const way = isle && sky ? dist(sky.x, sky.y, isle.x, isle.y) : MARCH_UNKNOWN;
  const pace = sky && skySiteTags(sky.x, sky.y).includes('keepward') ? KEEPWARD_MARCH : 1;
  return clamp(way * KEEP_MARCH.per, KEEP_MARCH.min, KEEP_MARCH.max) * pace + KEEP_MARCH_EXTRA;
}

/** Boiling oil takes a share of the health of those who wait at a gate; it kills nobody. */
export const KEEP_OIL = { dmg: 0.3, cd: 180_000, akce: 20 } as const;
export const KEEP_REPAIR = { pct: 0.25, cd: 120_000, akce: 30 } as const;
/** Milliseconds that a squad rests after raiding a rival's camp at its gate. */
export const KEEP_RAID_REST = 180_000;
/** PVN for a keep's epithet. */
export const KEEP_NICK_PRICE = 100;

interface KeepRoomBoss {
  readonly id: string;
  readonly icon: string;
  readonly cls: string;
  readonly lv: number;
  readonly hp: number;
  readonly dps: number;
  /** His followers, and their class. */
  readonly adds: number;
  readonly addCls: string;
}

/** The owners open these rooms one after another. */
export const KEEP_ROOM_BOSSES: readonly (readonly KeepRoomBoss[])[] = [
  [
    { id: 'bronze', icon: '🗿', cls: 'warrior', lv: 110, hp: 15, dps: 0.7, adds: 2, addCls: 'ranger' },
    { id: 'serpent', icon: '🐍', cls: 'mage', lv: 115, hp: 28, dps: 0.9, adds: 0, addCls: 'mage' },
    { id: 'king', icon: '👑', cls: 'warrior', lv: 120, hp: 45, dps: 1.1, adds: 4, addCls: 'warrior' },
  ],
  [
    { id: 'mist', icon: '🔮', cls: 'mage', lv: 105, hp: 12, dps: 0.7, adds: 2, addCls: 'mage' },
    { id: 'eagle', icon: '🦅', cls: 'ranger', lv: 112, hp: 24, dps: 0.9, adds: 0, addCls: 'ranger' },
  ],
];

export const KEEP_UPGRADES = ['gate', 'archer', 'warden', 'stone', 'depth'] as const;
export type KeepUpgrade = (typeof KEEP_UPGRADES)[number];
export const isKeepUpgrade = (value: unknown): value is KeepUpgrade => KEEP_UPGRADES.some((id) => id === value);
export const KEEP_UPGRADE_ICONS: Readonly<Record<KeepUpgrade, string>> = {
  gate: '🚪',
  archer: '🏹',
  warden: '🗿',
  stone: '💠',
  depth: '⛏️',
};
/** Diggers who find room in the mine, and how many more for each level of its galleries. */
export const GALLERY_SLOTS = { first: 10, perLevel: 10 } as const;
/** What each level adds: shares, but whole archers at every gate. */
export const KEEP_UPGRADE_STEP: Readonly<Record<KeepUpgrade, number>> = {
  gate: 0.15,
  archer: 1,
  warden: 0.1,
  stone: 0.1,
  depth: 0.05,
};

/** The Sovereign Seal: a stamped hero's health and attack against other players. */
export const KEEP_SEAL_BONUS = 0.02;
export const KEEP_SEAL_ICON = '⚜️';

/** The Hidden Passage: heroes, seconds, and the share of the stone that a raid through it breaks. */
export const DELVE = { n: 4, t: 300, ms: 540_000, npc: 0.9, sab: 0.03, cap: 4, cd: 120_000, diff: 1 } as const;
