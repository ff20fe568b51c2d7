/** What the music feels. It follows danger, but not every scuffle, and it lets go of it again. */

export const MOODS = ['calm', 'night', 'tense', 'boss'] as const;
export type Mood = (typeof MOODS)[number];
/** What is seen: a great enemy, a fight, or nothing of the kind. */
export type MusicMood = 'boss' | 'tense' | null;

/** Milliseconds: how long danger must last, how long its music stays, and how long it rests afterwards. */
const ENTER = 3000;
const HOLD = 8000;
const LONGEST = 90_000;
const REST = 180_000;
const RANK: Readonly<Record<Mood, number>> = { calm: 0, night: 0, tense: 1, boss: 2 };

interface MoodState {
  mood: Mood;
  /** When each mood was asked for last. */
  asked: Record<Mood, number>;
  /** Since when danger has been in sight, and since when it has been heard. */
  danger: number | null;
  tense: number | null;
  restsUntil: number;
}

const NEVER = Number.NEGATIVE_INFINITY;
export const freshMood = (): MoodState => ({
  mood: 'calm',
  asked: { calm: 0, night: 0, tense: NEVER, boss: NEVER },
  danger: null,
  tense: null,
  restsUntil: 0,
});

export const isTense = (mood: Mood): boolean => RANK[mood] > 0;

/** One look at the world; `force` is for fights that fill the screen. */
export function followMood(state: MoodState, seen: MusicMood, night: boolean, force: boolean, now: number): void {
  const base = night ? 'night' : 'calm';
  if (!seen) state.danger = null;
  else state.danger ??= now;
  const convinced = now >= state.restsUntil && now - (state.danger ?? now) >= ENTER;
  const wanted = seen && (force || convinced) ? seen : base;
  state.asked[wanted] = now;
  if (RANK[wanted] >= RANK[state.mood] || now - state.asked[state.mood] >= HOLD) state.mood = wanted;

  if (isTense(state.mood)) {
    state.tense ??= now;
    if (force || now - state.tense < LONGEST) return;
    state.mood = base;
    state.asked.tense = state.asked.boss = NEVER;
  } else if (state.tense === null) return;
  state.tense = null;
  state.restsUntil = now + REST;
}
