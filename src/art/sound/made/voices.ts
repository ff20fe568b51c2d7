/*
 * Synthesises shouts, creature noises and reward sounds, and lists them in one table of rows for
 * the registry. A cry is written once against a throat, then bound to a deep and a high one, so
 * both versions share timing and melody. Creatures and rewards are plain functions of the random
 * source. Whatever the path, layers are mixed first and masterStage comes last, once per sound.
 * The random source is shared down the whole path, so adding, dropping or reordering a draw
 * changes everything drawn after it for the same seed.
 */
import type { Random } from '../../../core/rand';
import {
  air,
  attackDecay,
  chime,
  clickBurst,
  grit,
  masterStage,
  NOTES,
  ramp,
  roar,
  saturate,
  thump,
  type Vowel,
  vowel,
} from './blocks';
import {
  applyEnv,
  biquad,
  formantVoice,
  mixInto,
  mixLayers,
  partials,
  randBetween,
  reverb,
  type Samples,
  silence,
} from './dsp';
import type { SoundRow } from './registry';

/** What heroes shout, what creatures growl, and what rewards sound like. */

/** A throat: how high it speaks and how small it is. */
interface Throat {
  /**
   * A factor, not a frequency: each cry multiplies it by mood and hands the product to vowel.
   */
  readonly pitch: number;
  /**
   * A larger number means a smaller throat. It also shifts the noise bands: the 900 in hup becomes
   * 846 for DEEP and 1062 for HIGH.
   */
  readonly size: number;
}
const DEEP: Throat = { pitch: 0.92, size: 0.94 };
/**
 * With mood the pitch factor runs from about 1.74 to 1.98, while DEEP stays between 0.86 and 0.98,
 * so the two voices never meet.
 */
const HIGH: Throat = { pitch: 1.85, size: 1.18 };

/**
 * Returns the bare cry; say adds the master stage.
 */
type Cry = (r: Random, throat: Throat) => Samples;

/** Nobody shouts twice alike. */
const mood = (r: Random): number => randBetween(r, 0.94, 1.07);

/**
 * The burst starts at 0.185, just before the vowel ends at 0.19, and closes the shout like a
 * consonant. It is over at 0.225, inside the 0.24 of the mix.
 */
const hup: Cry = (r, { pitch, size }) => {
  const pitches = [[0, 185] as const, [0.17, 120] as const];
  return mixLayers(0.24, [
    [vowel(r, pitch * mood(r), size, { d: 0.19, v1: 'a', v2: 'u', pitch: pitches, h: 0.03, tense: 0.5 })],
    [clickBurst(r, 0.04, 'bp', 900 * size, 1, 0.006), 0.185, 0.15],
  ]);
};

const hah: Cry = (r, { pitch, size }) => {
  const pitches = [[0, 200] as const, [0.12, 215] as const, [0.4, 130] as const];
  return vowel(r, pitch * mood(r), size, { d: 0.4, v1: 'a', pitch: pitches, h: 0.07, breathEnd: 0.8, tense: 0.7 });
};

/**
 * The pitch climbs to 300 about halfway and then drops, while the vowel moves from i to a.
 */
const hiya: Cry = (r, { pitch, size }) => {
  const pitches = [[0, 190] as const, [0.16, 285] as const, [0.3, 300] as const, [0.58, 185] as const];
  return vowel(r, pitch * mood(r), size, { d: 0.58, v1: 'i', v2: 'a', pitch: pitches, h: 0.05, tense: 0.9 });
};

/** Three syllables with a hiss before the second and the third. */
const yasasin: Cry = (r, { pitch, size }) => {
  // Drawn once for the whole word; a draw per syllable would make the speaker change between them.
  const scale = pitch * mood(r);
  const out = silence(1);
  // The half sine is zero at both ends and full at 0.05, so the noise joins the vowels without a
  // click.
  const hiss = (at: number, hertz: number): void => {
    mixInto(
      out,
      air(r, 0.1, 'white', ['bp', hertz * size, 1.6], (t) => Math.sin((Math.PI * t) / 0.1)),
      at,
      0.3,
    );
  };
  // Pitch times count from the start of the syllable, not of the word. Within this cry the name
  // hides the outer say, which does something else.
  const say = (at: number, d: number, v1: Vowel, v2: Vowel, from: number, to: number, nasal = false): void => {
    const pitches = [[0, from] as const, [d, to] as const];
    mixInto(out, vowel(r, scale, size, { d, v1, v2, pitch: pitches, tense: 0.5, nasal }), at, 1);
  };
  // Neighbours overlap by 0.02 so that no gap opens: the first vowel ends at 0.2 and its hiss
  // starts at 0.18. The closing m overlaps by 0.06 and ends at 0.96, inside the buffer of 1.
  // Moving one start means moving those after it.
  say(0, 0.2, 'i', 'a', 185, 215);
  hiss(0.18, 2700);
  say(0.26, 0.24, 'a', 'a', 235, 270);
  hiss(0.48, 5200);
  say(0.56, 0.26, 'e', 'i', 255, 235);
  say(0.76, 0.2, 'm', 'm', 230, 180, true);
  return out;
};

/**
 * The only cry with an echo of its own, added before the master stage.
 */
const ooh: Cry = (r, { pitch, size }) => {
  const pitches = [[0, 130] as const, [0.35, 185] as const, [0.95, 105] as const];
  const moan = vowel(r, pitch * mood(r), size, { d: 0.95, v1: 'u', v2: 'o', pitch: pitches, h: 0.04, breathEnd: 0.6 });
  return reverb(moan, { size: 0.9, mix: 0.45, tail: 0.8 });
};

const hmm: Cry = (r, { pitch, size }) => {
  const pitches = [[0, 125] as const, [0.25, 145] as const, [0.6, 112] as const];
  return vowel(r, pitch * mood(r), size, { d: 0.6, v1: 'm', pitch: pitches, nasal: true });
};

const haha: Cry = (r, { pitch, size }) => {
  const scale = pitch * mood(r);
  const out = silence(0.95);
  for (let n = 0; n < 4; n++) {
    // Each laugh starts lower and softer: 215, 197, 179, 161 at gains 1, 0.88, 0.76, 0.64. Starts
    // lie 0.2 apart and a laugh lasts 0.18, which leaves a short breath between them.
    const top = 215 - 18 * n;
    const pitches = [[0, top] as const, [0.17, 0.8 * top] as const];
    const laugh = vowel(r, scale, size, { d: 0.18, v1: 'a', pitch: pitches, h: 0.06, breathEnd: 0.5, tense: 0.4 });
    mixInto(out, laugh, 0.2 * n, 1 - 0.12 * n);
  }
  return out;
};

const ah: Cry = (r, { pitch, size }) => {
  const pitches = [[0, 165] as const, [0.7, 98] as const];
  return vowel(r, pitch * mood(r), size, { d: 0.7, v1: 'a', v2: 'e', pitch: pitches, h: 0.12, breathEnd: 1 });
};

/**
 * Binds cry and throat when the table is built; nothing is rendered until the returned function
 * gets its random source.
 */
const say =
  (cry: Cry, throat: Throat) =>
  (r: Random): Samples =>
    masterStage(cry(r, throat));

const CRY = { gain: 0.7, limit: 1, priority: 1, rate: 0.04 } as const;
/**
 * Names no priority, so registerSound fills in the default of 0 and these rank below CRY.
 */
const SOFT = { gain: 0.5, limit: 1, rate: 0.04 } as const;

// Creatures

function yaratikDogus(r: Random): Samples {
  // Swells to full at 0.6, holds until 0.85 and reaches zero at 1.1, just where the growl ends. At
  // 0.3 it stands at about 0.38.
  const rise = (t: number): number => Math.min(1, (t / 0.6) ** 1.4) * Math.min(1, (1.1 - t) / 0.25);
  const growl = formantVoice(1.1, { pitch: ramp(48, 105, 0.9), vibrato: 0.12, vibratoRate: 17, breath: 0.3, r });
  // The growl is saturated before it is shaped, so it stays equally rough while it swells; the
  // other way round the quiet start would come out cleaner.
  return masterStage(
    mixLayers(1.1, [
      [applyEnv(saturate(growl, 2.4), rise), 0, 1],
      [grit(r, 0.9, 190, ['bp', 1000, 1], (t) => Math.exp(-t / 0.35)), 0, 1.2],
      [air(r, 0.8, 'brown', ['lp', 500, 0.8], attackDecay(0.05, 0.25)), 0, 1.1],
    ]),
  );
}

function yaratikSaldiri(r: Random): Samples {
  // One draw scales all three pitch points, which keeps the shape of the snarl: 130 gives 130, 195
  // and 78.
  const pitch = randBetween(r, 125, 150);
  const snarl = formantVoice(0.5, {
    pitch: [
      [0, pitch],
      [0.12, 1.5 * pitch],
      [0.5, 0.6 * pitch],
    ],
    formants: [
      [620, 4, 1],
      [1450, 6, 0.9],
      [3000, 6, 0.6],
    ],
    vibrato: 0.2,
    vibratoRate: 31,
    breath: 0.5,
    r,
  });
  return masterStage(applyEnv(saturate(snarl, 3), attackDecay(0.025, 0.16)));
}

function yaratikAci(r: Random): Samples {
  const pitch = randBetween(r, 380, 460);
  const yelp = formantVoice(0.4, {
    pitch: [
      [0, 0.8 * pitch],
      [0.06, 1.5 * pitch],
      [0.38, 0.7 * pitch],
    ],
    vibrato: 0.05,
    vibratoRate: 24,
    breath: 0.15,
    r,
  });
  // Full from 0.015 to 0.2, then a straight fade to zero at 0.4. Unlike the other creature voices,
  // the yelp is not saturated.
  return masterStage(applyEnv(yelp, (t) => Math.min(1, t / 0.015) * Math.min(1, (0.4 - t) / 0.2)));
}

function yaratikOlum(r: Random): Samples {
  const groan = formantVoice(0.95, {
    pitch: ramp(randBetween(r, 190, 230), 52, 0.9),
    vibrato: 0.1,
    vibratoRate: 13,
    breath: 0.35,
    r,
  });
  // The fall comes at 0.86, when the groan has faded to 0.18 and is nearly gone. Thump and burst
  // share that time and must move together.
  return masterStage(
    mixLayers(1.2, [
      [applyEnv(saturate(groan, 2), (t) => Math.min(1, t / 0.03) * Math.min(1, (0.95 - t) / 0.5)), 0, 1],
      [applyEnv(roar(r, 0.8, 180, 500), attackDecay(0.03, 0.25)), 0, 0.5],
      [thump(100, 42, 0.08), 0.86, 0.9],
      [clickBurst(r, 0.2, 'lp', 700, 0.8, 0.05, 'brown'), 0.86, 1.3],
    ]),
  );
}

// Rewards

/** A coin rings high and twice: it lands on its edge, then flat. */
function coin(r: Random): Samples {
  const f0 = randBetween(r, 2950, 3450);
  const ratios = [1, 1.42, 2.06, 2.61];
  // Rendered once and mixed in twice, so both landings ring at the same pitch. Ratios, decays and
  // amps pair up by position.
  const tap = partials(0.35, { f0, ratios, decays: [0.1, 0.08, 0.05, 0.03], amps: [1, 0.8, 0.5, 0.4], r });
  return mixLayers(0.42, [
    [tap, 0, 0.6],
    [tap, 0.055, 1],
    [clickBurst(r, 0.03, 'hp', 5000, 0.8, 0.003), 0.055, 0.5],
  ]);
}

function altinlar(r: Random): Samples {
  const shower = silence(1);
  // With r between 0 and 1 the power crowds the coins toward the start: 0.5 gives 0.21 instead of
  // 0.26. The latest start, 0.52, plus a coin's 0.42 still fits in 1.
  for (let n = 0; n < 12; n++) mixInto(shower, coin(r), 0.52 * r() ** 1.3, randBetween(r, 0.3, 1));
  return masterStage(reverb(shower, { size: 0.3, mix: 0.1, tail: 0.1 }));
}

function odul(r: Random): Samples {
  const mix = silence(1.2);
  // Four rising notes, 0.085 apart and each a little louder. The soft G6 below enters at 0.34, the
  // next beat of the same step.
  [NOTES.C5, NOTES.E5, NOTES.G5, NOTES.C6].forEach((note, k) => {
    mixInto(mix, chime(r, note, 0.9, 0.6), 0.085 * k, 0.8 + 0.1 * k);
  });
  mixInto(mix, chime(r, NOTES.G6, 0.8, 0.4), 0.34, 0.4);
  return masterStage(reverb(mix, { size: 0.7, mix: 0.22, tail: 0.5 }));
}

const buton = (r: Random): Samples =>
  masterStage(
    mixLayers(0.09, [
      [partials(0.08, { f0: 1050, ratios: [1, 2.4], decays: 0.011, r }), 0, 1],
      [biquad(clickBurst(r, 0.03, 'bp', 2600, 1, 0.003), 'lp', 6000, 0.7), 0, 0.5],
    ]),
  );

/**
 * The keys serve as sound ids, and each row follows the parameters of registerSound after the id.
 * Options left out fall back to its defaults: altin names no limit and gets 3. The satisfies check
 * rejects an unknown category yet keeps the exact keys.
 */
export const VOICE_SOUNDS = {
  hupKalin: ['ses', 'Short shout of effort (deep)', CRY, say(hup, DEEP)],
  hupInce: ['ses', 'Short shout of effort (high)', CRY, say(hup, HIGH)],
  hahKalin: ['ses', 'Strained shout (deep)', CRY, say(hah, DEEP)],
  hahInce: ['ses', 'Strained shout (high)', CRY, say(hah, HIGH)],
  hiyaKalin: ['ses', 'War cry (deep)', CRY, say(hiya, DEEP)],
  hiyaInce: ['ses', 'War cry (high)', CRY, say(hiya, HIGH)],
  yasasinKalin: ['ses', 'Hurray (deep)', CRY, say(yasasin, DEEP)],
  yasasinInce: ['ses', 'Hurray (high)', CRY, say(yasasin, HIGH)],
  oohKalin: ['ses', 'Groan (deep)', SOFT, say(ooh, DEEP)],
  oohInce: ['ses', 'Groan (high)', SOFT, say(ooh, HIGH)],
  hmmKalin: ['ses', 'Hum (deep)', SOFT, say(hmm, DEEP)],
  hmmInce: ['ses', 'Hum (high)', SOFT, say(hmm, HIGH)],
  hahaKalin: ['ses', 'Laughter (deep)', CRY, say(haha, DEEP)],
  hahaInce: ['ses', 'Laughter (high)', CRY, say(haha, HIGH)],
  ahKalin: ['ses', 'Sigh (deep)', SOFT, say(ah, DEEP)],
  ahInce: ['ses', 'Sigh (high)', SOFT, say(ah, HIGH)],
  yaratikDogus: ['yaratik', 'Creature appears', { gain: 0.8, limit: 1, priority: 1 }, yaratikDogus],
  yaratikSaldiri: ['yaratik', 'Creature attacks', { gain: 0.75, limit: 2, rate: 0.1 }, yaratikSaldiri],
  yaratikAci: ['yaratik', 'Creature in pain', { gain: 0.6, limit: 2, rate: 0.12 }, yaratikAci],
  yaratikOlum: ['yaratik', 'Creature dies', { gain: 0.8, limit: 2, priority: 1, rate: 0.1 }, yaratikOlum],
  odul: ['odul', 'Reward', { gain: 0.7, limit: 1, priority: 1, rate: 0.01 }, odul],
  altin: ['odul', 'One coin', { gain: 0.5, rate: 0.06 }, (r) => masterStage(coin(r))],
  altinlar: ['odul', 'Shower of coins', { gain: 0.6, limit: 2, rate: 0.05 }, altinlar],
  buton: ['odul', 'Button', { gain: 0.5, limit: 2, rate: 0.02 }, buton],
} satisfies Record<string, SoundRow>;
