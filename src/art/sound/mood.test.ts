/*
 * Plays scripted sightings through the mood logic on a counted clock, with no timers or audio.
 * Each case starts from a fresh state, while its steps build on one another, so their order and
 * lengths matter.
 */
import { expect, test } from 'vitest';
import { followMood, freshMood, type Mood, type MusicMood } from './mood';

/** Looks at the world ten times a second; each step is what was seen, for how many seconds, and the mood at its end. */
type Step = readonly [seen: MusicMood, seconds: number, mood: Mood, force?: boolean];

/**
 * In the second case the rest starts at the return to calm, about 1 s before the 170 s step.
 * Danger stays in sight throughout, so the boss mood returns as soon as the rest ends, without
 * three more seconds.
 */
const CASES: Readonly<Record<string, readonly Step[]>> = {
  'a scuffle changes nothing': [
    ['tense', 2.9, 'calm'],
    [null, 1, 'calm'],
    ['tense', 2.9, 'calm'],
  ],
  'danger is heard after three seconds, stays for eight and rests for three minutes': [
    ['boss', 4, 'boss'],
    [null, 7, 'boss'],
    [null, 2, 'calm'],
    ['boss', 170, 'calm'],
    ['boss', 15, 'boss'],
  ],
  'a fight that fills the screen is heard at once, also during the rest': [
    ['tense', 4, 'tense'],
    [null, 9, 'calm'],
    ['boss', 0.1, 'boss', true],
  ],
  'no siege keeps the drums going for ever': [
    ['tense', 92, 'tense'],
    ['tense', 2, 'calm'],
    ['tense', 100, 'calm'],
  ],
  'a greater danger takes over, and falls back only when it is gone for good': [
    ['tense', 4, 'tense'],
    ['boss', 0.1, 'boss'],
    ['tense', 7, 'boss'],
    ['tense', 2, 'tense'],
  ],
};

test.each(Object.entries(CASES))('%s', (_name, steps) => {
  const state = freshMood();
  let now = 1000;
  for (const [seen, seconds, mood, force = false] of steps) {
    for (let i = 0; i < Math.round(10 * seconds); i++) followMood(state, seen, false, force, (now += 100));
    expect(state.mood).toBe(mood);
  }
});
