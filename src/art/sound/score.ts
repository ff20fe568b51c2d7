/*
 * Composes music one bar at a time as plain data; nothing here makes a sound. `writeBar` hands the
 * shared `Score` to a day or a night writer, which gathers voices timed from the bar's start. The
 * tables hold half tones, and `hertzOf` turns them into pitches. All chance comes from `draw`,
 * which moves the score's seed on, so the number and order of draws belong to the piece: one more
 * or less changes what is random after it.
 */
import type { Mood } from './mood';

/** Writes the music bar by bar: chords, bass, broken chords and melodies. The same bars always sound the same. */

interface At {
  /** Seconds from the start of the bar. */
  readonly at: number;
  /**
   * Seconds as well. A voice may ring past the end of its bar, so whoever plays it mustn't cut it
   * off there.
   */
  readonly lasts: number;
  readonly peak: number;
  /**
   * The pitch of a pad or note; for a drum, the frequency that goes with its filter in `through`.
   */
  readonly hertz: number;
}
export interface Pad extends At {
  readonly kind: 'pad';
}
export interface Note extends At {
  readonly kind: 'note';
  readonly wave: OscillatorType;
}
interface Drum extends At {
  readonly kind: 'drum';
  readonly through: 'lowpass' | 'highpass';
}
export type Voice = Pad | Note | Drum;

interface Score {
  /** Bars written so far, of all moods. */
  bar: number;
  /**
   * Must stay from 1 to 2147483646: from 0, `draw` would give 0 for ever.
   */
  seed: number;
}
export const newScore = (): Score => ({ bar: 0, seed: 1234 });

export interface Bar {
  /**
   * Seconds until the next bar is due, which is four beats and not the end of the longest voice.
   */
  readonly lasts: number;
  readonly voices: Voice[];
}

// Half tones above the C below middle C

type Chord = readonly [number, number, number, number];
/**
 * One chord per bar, in a round of four. The first number of a chord also gives the bass, pads
 * take the first three, and the fourth is heard only in broken chords and the single notes of the
 * night.
 */
type Chords = readonly [Chord, Chord, Chord, Chord];
const CALM_A: Chords = [
  [2, 5, 9, 12],
  [7, 11, 14, 17],
  [9, 12, 16, 19],
  [5, 9, 12, 16],
];
const CALM_B: Chords = [
  [5, 9, 12, 16],
  [0, 4, 7, 11],
  [2, 5, 9, 12],
  [-3, 0, 4, 7],
];
const NIGHT: Chords = [
  [-3, 0, 4, 7],
  [-7, -3, 0, 4],
  [0, 4, 7, 11],
  [-8, -5, -1, 2],
];
const TENSE: Chords = [
  [2, 5, 9, 14],
  [-2, 2, 5, 10],
  [-3, 1, 4, 9],
  [2, 5, 8, 14],
];
/**
 * The scales must rise, because a melody moves by index and takes neighbours for small steps.
 */
const CALM_SCALE = [2, 4, 5, 7, 9, 11, 12, 14, 16, 17, 19] as const;
const NIGHT_SCALE = [-3, -1, 0, 2, 4, 7, 9, 12] as const;
const TENSE_SCALE = [2, 3, 5, 7, 8, 10, 13, 14] as const;

/** Half tone and beats; a rest has no half tone. */
type Phrase = readonly (readonly (readonly [number | null, number])[])[];
/**
 * The beats of each bar add up to 4, as in 1 + 1.5 + 0.5 + 1 here; more would run into the next
 * bar.
 */
const PHRASE_A: Phrase = [
  [
    [9, 1],
    [14, 1.5],
    [16, 0.5],
    [17, 1],
  ],
  [
    [19, 1.5],
    [17, 0.5],
    [16, 1],
    [14, 1],
  ],
  [
    [16, 1],
    [12, 1],
    [14, 1.5],
    [16, 0.5],
  ],
  [
    [14, 2],
    [12, 1],
    [9, 1],
  ],
];
const PHRASE_B: Phrase = [
  [
    [9, 1],
    [12, 1],
    [17, 2],
  ],
  [
    [16, 1],
    [14, 0.5],
    [12, 0.5],
    [7, 2],
  ],
  [
    [17, 1],
    [16, 1],
    [14, 1],
    [9, 1],
  ],
  [
    [12, 1.5],
    [11, 0.5],
    [9, 1.5],
    [null, 0.5],
  ],
];
/** Bars after which the calm music comes round, and where its second part begins. */
const FORM = 24;
/**
 * A multiple of 4, like `FORM`, so that each change of chords falls on the first chord of a round.
 */
const SECOND_PART = 16;

/**
 * Seconds per beat, from beats per minute: a calm bar of four beats lasts 4 * 60 / 84, about 2.86
 * seconds.
 */
const BEAT = { calm: 60 / 84, tense: 60 / 104, night: 60 / 68 } as const;

/**
 * Half tone 9 is the A of 220 Hz, and 12 more double it: 21 gives 440 Hz, 0 about 130.8 Hz.
 */
const hertzOf = (half: number): number => 220 * 2 ** ((half - 9) / 12);

function draw(score: Score): number {
  // The product stays below 2 ** 53, so it is exact and the row of numbers is the same everywhere.
  // From 1234 the next seed is 20739838, which gives about 0.0097.
  score.seed = (score.seed * 16807) % 2147483647;
  // From 0 up to but never 1, so `Math.floor(n * draw(score))` is always a valid index below n.
  return (score.seed - 1) / 2147483646;
}

const pad = (half: number, lasts: number, peak: number): Pad => ({
  kind: 'pad',
  hertz: hertzOf(half),
  at: 0,
  lasts,
  peak,
});
const note = (hertz: number, at: number, lasts: number, peak: number, wave: OscillatorType = 'triangle'): Note => ({
  kind: 'note',
  hertz,
  at,
  lasts,
  peak,
  wave,
});
const drum = (at: number, lasts: number, peak: number, hertz: number, through: Drum['through'] = 'lowpass'): Drum => ({
  kind: 'drum',
  hertz,
  at,
  lasts,
  peak,
  through,
});

const chordOf = (chords: Chords, bar: number): Chord => chords[bar % 4] ?? chords[0];
/**
 * Holds a walk at the ends of its scale: two steps down from index 1 end at 0.
 */
const stepIn = (scale: readonly number[], index: number): number => Math.max(0, Math.min(scale.length - 1, index));

function tenseGround(bass: number, beat: number): Voice[] {
  // Eight notes half a beat apart, each a little shorter than that, so they stay separate. The
  // fourth and eighth jump to 1.5 times the bass, a fifth above it.
  const eighths = Array.from({ length: 8 }, (_, i) =>
    note(i % 4 === 3 ? 1.5 * bass : bass, (i * beat) / 2, 0.45 * beat, 0.07, 'sawtooth'),
  );
  const drums = [0, 1, 2, 3].map((i) =>
    i % 2 === 0 ? drum(i * beat, 0.12, 0.08, 180) : drum(i * beat, 0.12, 0.05, 2400),
  );
  return [...eighths, ...drums];
}

/** What a great enemy adds: his steps, and a low note that doesn't let go. */
const bossGround = (bass: number, beat: number): Voice[] => [
  note(bass / 2, 0, 4 * beat, 0.06, 'sawtooth'),
  ...[0, 1.5, 2, 3.5].map((at) => note(52, at * beat, 0.32, 0.16, 'sine')),
  ...[0, 1.5, 2, 3.5].map((at) => drum(at * beat, 0.16, 0.09, 420)),
];

const calmGround = (bass: number, beat: number): Voice[] => [
  note(bass, 0, 1.8 * beat, 0.09, 'sine'),
  note(1.5 * bass, 2 * beat, 1.6 * beat, 0.06, 'sine'),
  drum(beat, 0.05, 0.015, 6000, 'highpass'),
  drum(3 * beat, 0.05, 0.015, 6000, 'highpass'),
];

function brokenChord(score: Score, chord: Chord, lasts: number, tense: boolean): Voice[] {
  const steps = tense ? 8 : 6;
  const step = lasts / steps;
  const voices: Voice[] = [];
  for (let k = 0; k < steps; k++) {
    // Leaves out about one calm step in five. Tense music stops at the first test and draws
    // nothing here.
    if (!tense && draw(score) < 0.2) continue;
    // Tense steps run through all four notes twice; calm ones alternate between the first and
    // third, as 2 * k % 4 is 0 or 2. The second half of the bar lies an octave higher.
    const half = (chord[(tense ? k : 2 * k) % 4] ?? 0) + (k >= steps / 2 ? 24 : 12);
    voices.push(note(hertzOf(half), k * step, 1.6 * step, tense ? 0.03 : 0.035, tense ? 'square' : 'triangle'));
  }
  return voices;
}

function sing(phrase: Phrase[number], beat: number): Voice[] {
  let at = 0;
  return phrase.flatMap(([half, beats]) => {
    const start = at * beat;
    // Moves on before the test for a rest, so that a rest takes up its time too.
    at += beats;
    if (half === null) return [];
    return [
      note(hertzOf(half + 12), start, 1.1 * beats * beat + 0.15, 0.05),
      note(hertzOf(half + 24), start, 0.8 * beats * beat, 0.012, 'sine'),
    ];
  });
}

/** A melody that finds its own way along the scale. */
function stroll(score: Score, lasts: number, beat: number, tense: boolean): Voice[] {
  const scale = tense ? TENSE_SCALE : CALM_SCALE;
  // Only where the walk sets out: the loop takes a step before its first note.
  let index = Math.floor(draw(score) * scale.length);
  const count = tense ? 4 : 3 + Math.floor(3 * draw(score));
  const voices: Voice[] = [];
  for (let i = 0; i < count; i++) {
    // From two steps down to two up: a draw of 0.1 gives -2, one of 0.9 gives 2.
    index = stepIn(scale, index + Math.floor(5 * draw(score)) - 2);
    const at = (i * lasts) / count + (draw(score) < 0.3 ? beat / 4 : 0);
    const hertz = hertzOf((scale[index] ?? 0) + 24);
    voices.push(tense ? note(hertz, at, 0.6 * beat, 0.035, 'sawtooth') : note(hertz, at, 1.4 * beat, 0.045, 'sine'));
  }
  return voices;
}

function melody(score: Score, lasts: number, beat: number, tense: boolean): Voice[] {
  const place = score.bar % FORM;
  // Bars 4 to 7 of the form take the first phrase and 20 to 23 the second. Other places, negative
  // indexes included, find nothing.
  const phrase = tense ? undefined : (PHRASE_A[place - 4] ?? PHRASE_B[place - 20]);
  if (phrase) return sing(phrase, beat);
  // For calm music this leaves bars 12 to 15 to stroll, since 4 to 7 have their phrase. Bars 0 to
  // 3, 8 to 11 and 16 to 19 stay without a melody.
  const walks = tense || (score.bar % 8 >= 4 && place < SECOND_PART);
  return walks ? stroll(score, lasts, beat, tense) : [];
}

function dayBar(score: Score, mood: Mood): Bar {
  const tense = mood !== 'calm';
  const beat = tense ? BEAT.tense : BEAT.calm;
  const lasts = 4 * beat;
  const chords = tense ? TENSE : score.bar % FORM >= SECOND_PART ? CALM_B : CALM_A;
  const chord = chordOf(chords, score.bar);
  const bass = hertzOf(chord[0] - 12);
  // The extra 0.2 seconds let the pads overlap those of the next bar, so there is no gap at the
  // change of chords.
  const pads = chord.slice(0, 3).map((half) => pad(half, lasts + 0.2, tense ? 0.018 : 0.022));
  const ground = tense ? tenseGround(bass, beat) : calmGround(bass, beat);
  // `brokenChord` has to draw before `melody`; the other way round both would come out
  // differently.
  const voices = [...pads, ...ground, ...brokenChord(score, chord, lasts, tense), ...melody(score, lasts, beat, tense)];
  if (mood === 'boss') voices.push(...bossGround(bass, beat));
  return { lasts, voices };
}

function nightBar(score: Score): Bar {
  const beat = BEAT.night;
  const lasts = 4 * beat;
  const chord = chordOf(NIGHT, score.bar);
  const voices: Voice[] = chord.slice(0, 3).map((half) => pad(half, lasts + 0.4, 0.016));
  voices.push(note(hertzOf(chord[0] - 12), 0, 0.9 * lasts, 0.07, 'sine'));
  for (let i = 0; i < 4; i++) {
    // A beat left out uses one draw, a beat with a note three.
    if (draw(score) < 0.45) continue;
    const half = (chord[Math.floor(4 * draw(score))] ?? 0) + 24;
    const at = i * beat + (draw(score) < 0.3 ? beat / 2 : 0);
    voices.push(note(hertzOf(half), at, 2.5 * beat, 0.025, 'sine'));
  }
  // Only the third bar of each round goes on to a small melody of three notes.
  if (score.bar % 4 !== 2) return { lasts, voices };
  // The 8 is the length of `NIGHT_SCALE` and has to change with it.
  let index = Math.floor(8 * draw(score));
  for (let i = 0; i < 3; i++) {
    index = stepIn(NIGHT_SCALE, index + Math.floor(3 * draw(score)) - 1);
    voices.push(note(hertzOf((NIGHT_SCALE[index] ?? 0) + 24), 1.2 * i * beat, 2 * beat, 0.03));
  }
  return { lasts, voices };
}

export function writeBar(score: Score, mood: Mood): Bar {
  const bar = mood === 'night' ? nightBar(score) : dayBar(score, mood);
  // Counted only after writing, as the writers read `bar` as the place of the current one. A
  // change of mood doesn't reset it, so the chords go on from the same place in their round.
  score.bar++;
  return bar;
}
