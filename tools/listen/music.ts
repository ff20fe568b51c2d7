import { BED_NAMES, renderBed } from '../../src/art/sound/beds';
import {
  applyEnv,
  biquad,
  mixInto,
  noise,
  osc,
  type Samples,
  silence,
  soundRandom,
} from '../../src/art/sound/made/dsp';
import { variantSeed } from '../../src/art/sound/made/registry';
import { MOODS, type Mood } from '../../src/art/sound/mood';
import { newScore, type Voice, writeBar } from '../../src/art/sound/score';
import type { Random } from '../../src/core/rand';
import { type Heard, hear } from './ear';

const BARS = 24;
const WAVES = { sine: 'sine', triangle: 'tri', square: 'square', sawtooth: 'saw', custom: 'sine' } as const;

/** What the browser makes of one voice of a bar. */
function voiceOf(voice: Voice, r: Random): Samples {
  const { lasts, hertz, peak } = voice;
  if (voice.kind === 'pad') {
    const saws = mixInto(
      osc(lasts, { type: 'saw', freq: hertz * 0.9965 }),
      osc(lasts, { type: 'saw', freq: hertz * 1.0035 }),
    );
    const open = biquad(saws, 'lp', (t) => 500 + 600 * (1 - Math.abs(1 - (2 * t) / lasts)), 0.9);
    return applyEnv(open, (t) => peak * Math.min(1, t / (0.3 * lasts), (lasts - t) / (0.7 * lasts)));
  }
  const fading = (t: number): number =>
    t < 0.015 ? (peak * t) / 0.015 : peak * (0.0001 / peak) ** ((t - 0.015) / (lasts - 0.015));
  if (voice.kind === 'note') return osc(lasts, { type: WAVES[voice.wave], freq: hertz, amp: fading });
  return applyEnv(biquad(noise(lasts, { r }), voice.through === 'lowpass' ? 'lp' : 'hp', hertz, 0.9), fading);
}

/** A whole round of a mood, without its echo. */
function renderMood(mood: Mood): Samples {
  const score = newScore();
  const r = soundRandom(1);
  const written = Array.from({ length: BARS }, () => writeBar(score, mood));
  const out = silence(written.reduce((sum, { lasts }) => sum + lasts, 1));
  let start = 0;
  for (const { lasts, voices } of written) {
    for (const voice of voices) mixInto(out, voiceOf(voice, r), start + voice.at);
    start += lasts;
  }
  return out;
}

export const music = (word: string): Heard[] =>
  MOODS.filter((mood) => mood.includes(word)).map((mood) => hear(mood, renderMood(mood)));

export const beds = (word: string): Heard[] =>
  BED_NAMES.filter((name) => name.includes(word)).map((name) =>
    hear(name, renderBed(name, soundRandom(variantSeed(name, 1, 0)))),
  );
