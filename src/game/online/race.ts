import { DAY_OFFSET_MS } from '../../core/calendar';
import { t } from '../../core/i18n';
import type { Reward } from '../../core/types/city';

/** The Realm Race: six slots a day, and in each only the work of its theme counts. Client and server share the schedule. */

const SLOT_MS = 14_400_000;
export const SLOTS_A_DAY = 6;

export const RACE_THEMES = ['build', 'hero', 'trade', 'hunt', 'war', 'ally'] as const;
export type RaceTheme = (typeof RACE_THEMES)[number];
export const RACE_THEME_ICON: Readonly<Record<RaceTheme, string>> = {
  build: '🏗️',
  hero: '🦸',
  trade: '💰',
  hunt: '🏹',
  war: '⚔️',
  ally: '🤝',
};
export const isRaceTheme = (id: string): id is RaceTheme => (RACE_THEMES as readonly string[]).includes(id);
export const themeName = (theme: RaceTheme) => t(`race.theme.${theme}`);

export interface RaceSlot {
  readonly n: number;
  readonly start: number;
  readonly end: number;
  readonly day: number;
  readonly theme: RaceTheme;
}

/** A slot by its number; days and slots are counted from the first of the game's calendar. */
export function slotOf(n: number): RaceSlot {
  const day = Math.floor(n / SLOTS_A_DAY);
  const start = n * SLOT_MS - DAY_OFFSET_MS;
  // The schedule moves on by one every day.
  const theme = RACE_THEMES[(day + (n % SLOTS_A_DAY)) % RACE_THEMES.length] ?? 'build';
  return { n, start, end: start + SLOT_MS, day, theme };
}
export const raceSlot = (ms: number): RaceSlot => slotOf(Math.floor((ms + DAY_OFFSET_MS) / SLOT_MS));
export const slotsOfDay = (day: number): RaceSlot[] =>
  Array.from({ length: SLOTS_A_DAY }, (_, i) => slotOf(day * SLOTS_A_DAY + i));

/** The next slot of a theme that begins after that moment. */
export function themeSlot(theme: RaceTheme, after: number): RaceSlot {
  let slot = slotOf(raceSlot(after).n + 1);
  while (slot.theme !== theme) slot = slotOf(slot.n + 1);
  return slot;
}

// What scores

/** What the points are for: each time, each level, each minute of income, each point of the alliance, or a raid's worth. */
type Per = 'lv' | 'min' | 'pt' | 'raid' | '';
interface RaceKind {
  readonly icon: string;
  readonly points: number;
  /** The most in a slot. */
  readonly cap: number;
  readonly per: Per;
  readonly themes: readonly RaceTheme[];
}
const kind = (icon: string, points: number, cap: number, themes: readonly RaceTheme[], per: Per = ''): RaceKind => ({
  icon,
  points,
  cap,
  per,
  themes,
});

/**
 * In every theme a lord who plays through his slot can come to the last chest. Who has built all that his castle allows has
 * little left to build for hours: he helps his alliance build.
 */
export const RACE_KINDS = {
  bld: kind('🏗️', 25, 1000, ['build'], 'lv'),
  lv: kind('⭐', 5, 400, ['hero']),
  rune: kind('🔯', 40, 400, ['hero']),
  gear: kind('🗡️', 25, 400, ['hero']),
  mission: kind('📜', 60, 960, ['trade']),
  bazaar: kind('🏪', 100, 300, ['trade'], 'min'),
  caravan: kind('🐫', 100, 200, ['trade']),
  kill: kind('🐾', 0.1, 300, ['hunt']),
  moon: kind('🌕', 0.1, 100, ['hunt']),
  boss: kind('👑', 10, 300, ['hunt']),
  lair: kind('🕳️', 20, 200, ['hunt']),
  wboss: kind('🐉', 80, 320, ['hunt']),
  hunt: kind('🐗', 60, 240, ['hunt']),
  nest: kind('🪺', 100, 200, ['hunt']),
  abyss: kind('🌀', 80, 160, ['hunt']),
  raid: kind('⚔️', 200, 1000, ['war'], 'raid'),
  revenge: kind('🩸', 50, 100, ['war']),
  arena: kind('🏟️', 100, 500, ['war']),
  scout: kind('🔭', 30, 120, ['war']),
  field: kind('🏳️', 150, 300, ['war']),
  keep: kind('🏯', 60, 360, ['war']),
  keepHit: kind('🪨', 40, 200, ['war']),
  rally: kind('📯', 80, 320, ['war', 'ally']),
  help: kind('🛡️', 60, 180, ['war', 'ally']),
  assist: kind('🔨', 15, 300, ['build', 'ally']),
  donate: kind('🎁', 4, 480, ['build', 'ally'], 'pt'),
} as const satisfies Readonly<Record<string, RaceKind>>;
export type RaceKindId = keyof typeof RACE_KINDS;
const KIND_IDS = Object.keys(RACE_KINDS) as RaceKindId[];

export const raceKinds = (theme: RaceTheme): RaceKindId[] =>
  KIND_IDS.filter((id) => (RACE_KINDS[id].themes as readonly RaceTheme[]).includes(theme));
export const kindName = (id: RaceKindId) => t(`race.k.${id}`);

const PER_TEXTS = { lv: 'race.perLv', min: 'race.perMin', pt: 'race.perPt', raid: 'race.perRaid' } as const;
export function kindPoints(id: RaceKindId): string {
  const { points, per } = RACE_KINDS[id];
  return per ? t(PER_TEXTS[per], { n: points }) : `+${points}`;
}

// What can be won

export const RACE_CHEST_POINTS = [100, 300, 600, 1000] as const;
export const RACE_CHEST_ICONS = ['🥉', '🥈', '🥇', '💎'] as const;
export const RACE_CHEST_REWARDS: readonly Reward[] = [
  { gold: 10 },
  { gold: 20, h1: 1 },
  { gold: 40, h1: 1 },
  { gold: 60, chest: 1 },
];
/** For the first of each region at the end of a slot. */
export const RACE_SLOT_REWARDS: readonly Reward[] = [{ gold: 30, h1: 1 }, { gold: 20 }, { gold: 10 }];
export const RACE_DAY_PLACES = 10;
/** Points that a day needs for its reward. */
export const RACE_DAY_LEAST = 600;
export function raceDayReward(place: number): Reward {
  if (place === 1) return { gold: 60, chest: 1 };
  return place <= 3 ? { gold: 40, h1: 1 } : { gold: 20 };
}
export const RACE_CHAMP_REWARD: Reward = { gold: 240, chest: 2, relic: 1 };

/** How full the way to the next chest is, and where it stands; nothing when all are open. */
export function nextChest(points: number): { fill: number; at: number } | null {
  const at = RACE_CHEST_POINTS.find((least) => points < least);
  return at === undefined ? null : { fill: points / at, at };
}
