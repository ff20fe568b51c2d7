/*
 * Builds the sounds of natural dangers out of computed noise, tones and thumps. A function here
 * takes a random source, stacks its layers with mixLayers, often adds an echo, and hands the
 * result to masterStage last. The loudness curves are plain functions of the time in seconds,
 * often shared by several layers so that these swell and fade together. The player seeds the
 * random source by sound and variant, and the layers draw from it in the order they are written,
 * so an added, moved or dropped draw changes what the later ones get. The table at the end ties
 * each id to its settings and its function.
 */
import type { Random } from '../../../core/rand';
import {
  air,
  attackDecay,
  bubbles,
  clickBurst,
  grit,
  impacts,
  masterStage,
  ramp,
  roar,
  saturate,
  subRumble,
  swell,
  thump,
  times,
  tremolo,
  wander,
  windHowl,
} from './blocks';
import {
  applyEnv,
  biquad,
  caveReverb,
  mixInto,
  mixLayers,
  noise,
  osc,
  partials,
  randBetween,
  reverb,
  type Samples,
  silence,
} from './dsp';
import type { SoundRow } from './registry';

/** Volcano, flood, avalanche, ice, storm, cave: the sounds of the dangers that the lands hold. */

function volkanKukreme(r: Random): Samples {
  // Three factors: a rise within 0.04 s, a decay from 1 towards 0.35, and a fade over the last 1.2
  // s. At 1.6 s it gives 0.35 + 0.65 * 0.37, about 0.59. Past 4.6 s the last factor would turn
  // negative, so this number and the length of the layers must change together.
  const loud = (t: number): number =>
    Math.min(1, t / 0.04) * (0.35 + 0.65 * Math.exp(-t / 1.6)) * Math.min(1, (4.6 - t) / 1.2);
  const mix = mixLayers(4.6, [
    [saturate(thump(62, 24, 0.45, 2.2), 3.5)],
    [air(r, 1.6, 'brown', ['lp', ramp(5000, 220, 0.9), 0.8], attackDecay(0.003, 0.5)), 0, 1],
    [applyEnv(roar(r, 4.6, 180, 700), loud), 0, 1.6],
    [
      impacts(r, 4.6, [
        [0.15, 1, 0.3],
        [0.9, 0.8, 0.5],
        [1.8, 0.7, 0.6],
        [2.8, 0.5, 0.7],
        [3.7, 0.3, 0.6],
      ]),
      0,
      1.5,
    ],
    [air(r, 4.6, 'pink', ['bp', wander(r, 2, 500, 1500), 1.2], loud), 0, 0.3],
    [applyEnv(subRumble(r, 4.6, 45), (t) => Math.exp(-t / 1.8)), 0.05, 0.6],
  ]);
  return masterStage(reverb(mix, { size: 0.95, mix: 0.28, tail: 1 }));
}

function selAkisi(r: Random): Samples {
  // One curve drives all four layers, so the deep rush, the splashing and the grit grow and ebb as
  // one body of water.
  const loud = swell(2.6, 0.3, 1.2);
  return masterStage(
    mixLayers(2.6, [
      [air(r, 2.6, 'brown', ['lp', wander(r, 3, 350, 900), 0.8], loud), 0, 1.4],
      [air(r, 2.6, 'pink', ['bp', wander(r, 2.5, 900, 2600), 0.9], loud), 0, 0.8],
      [air(r, 2.6, 'white', ['hp', 4500, 0.7], times(0.5, loud)), 0, 0.25],
      [grit(r, 2.6, 700, ['bp', wander(r, 5, 1800, 4500), 1.2], loud, 0.6), 0, 0.7],
    ]),
  );
}

function gayzerFiskirma(r: Random): Samples {
  // The burst is loudest at about 0.06 s, near 0.95, then sinks towards a steady 0.55 while the
  // jet stands. From 2 s on it fades, reaching zero at 2.7 s.
  const loud = (t: number): number =>
    Math.min(1, t / 0.06) * (0.55 + 0.45 * Math.exp(-t / 0.5)) * Math.min(1, (2.7 - t) / 0.7);
  // The drops come later than the jet: they need 0.5 s to reach full strength, hold it until 2.3
  // s, and are gone at 2.7 s.
  const spray = (t: number): number => Math.min(1, t / 0.5) * Math.min(1, (2.7 - t) / 0.4);
  return masterStage(
    mixLayers(2.7, [
      [thump(110, 42, 0.12), 0, 0.9],
      [air(r, 0.5, 'pink', ['lp', ramp(4000, 600, 0.3), 1], attackDecay(0.003, 0.14)), 0, 0.9],
      [air(r, 2.7, 'white', ['bp', wander(r, 4, 2200, 5200), 0.8], loud), 0, 0.9],
      [air(r, 2.7, 'pink', ['hp', ramp(900, 2600, 0.5), 0.7], loud), 0, 0.6],
      [air(r, 2.7, 'brown', ['lp', wander(r, 5, 250, 600), 0.9], loud), 0, 0.9],
      [grit(r, 2.7, 500, ['bp', wander(r, 5, 2000, 5000), 1.3], spray, 0.6), 0.2, 0.6],
    ]),
  );
}

function cigGurultu(r: Random): Samples {
  // The exponent 1.6 holds the start back, as if the snow were still far off: at 0.75 s the curve
  // is at 0.5 ** 1.6, about 0.33, where a straight rise would give 0.5. It is full from 1.5 s to
  // 2.8 s.
  const loud = (t: number): number => Math.min(1, (t / 1.5) ** 1.6) * Math.min(1, (4.4 - t) / 1.6);
  const mix = mixLayers(4.4, [
    [air(r, 4.4, 'brown', ['lp', wander(r, 5, 110, 420), 0.8], loud), 0, 2.2],
    [applyEnv(roar(r, 4.4, 250, 800), loud), 0, 1],
    [air(r, 4.4, 'pink', ['bp', wander(r, 2, 900, 2400), 0.8], times(0.6, loud)), 0, 0.45],
    [grit(r, 4.4, 160, ['bp', wander(r, 3, 500, 1500), 1.5], loud), 0, 1.3],
    [osc(4.4, { freq: wander(r, 6, 34, 52), amp: times(0.7, loud) }), 0, 0.8],
  ]);
  return masterStage(reverb(mix, { size: 0.85, mix: 0.2, tail: 0.8 }));
}

function buzCatlama(r: Random): Samples {
  // Drawn once, so that the falling tone keeps its proportion whatever the pitch: 2000 Hz goes
  // down to 700 Hz, 1500 Hz to 525 Hz.
  const f = randBetween(r, 1500, 2100);
  const mix = mixLayers(0.7, [
    [saturate(air(r, 0.04, 'white', ['hp', 1800, 0.7], attackDecay(0.0004, 0.006)), 4), 0, 1],
    [osc(0.5, { freq: ramp(f, 0.35 * f, 0.22), amp: attackDecay(0.001, 0.07) }), 0.002, 0.5],
    [thump(randBetween(r, 150, 190), 60, 0.05), 0, 0.6],
    [grit(r, 0.35, 1200, ['hp', 3000, 0.8], attackDecay(0.001, 0.07)), 0.004, 0.9],
    [
      partials(0.3, { f0: randBetween(r, 3200, 4600), ratios: [1, 1.52, 2.31], decays: [0.08, 0.04, 0.02], r }),
      0.01,
      0.3,
    ],
  ]);
  return masterStage(reverb(biquad(mix, 'lp', 9500, 0.7), { size: 0.6, mix: 0.22, tail: 0.5 }));
}

function tipi(r: Random): Samples {
  const loud = (t: number): number => Math.min(1, t / 0.7) * Math.min(1, (4.6 - t) / 1.1);
  // The squared sine swings between 0 and 1, so a gust never drops below half of the steady curve.
  // Peaks come every π / 2.4, about 1.3 s, the first near 0.65 s. Multiplying by loud keeps the
  // gusts inside the same opening and closing fade.
  const gust = (t: number): number => loud(t) * (0.5 + 0.5 * Math.sin(2.4 * t) ** 2);
  return masterStage(
    mixLayers(4.6, [
      [applyEnv(windHowl(r, 4.6), loud), 0, 1.2],
      [air(r, 4.6, 'pink', ['bp', wander(r, 1.3, 500, 1700), 3], gust), 0, 0.8],
      [air(r, 4.6, 'white', ['hp', 5500, 0.7], times(0.5, loud)), 0, 0.12],
    ]),
  );
}

function kuleTopu(r: Random): Samples {
  const mix = mixLayers(2.4, [
    [saturate(thump(70, 32, 0.28, 1.4), 2.5), 0, 1],
    [air(r, 0.9, 'brown', ['lp', ramp(2600, 200, 0.5), 0.8], attackDecay(0.004, 0.3)), 0, 0.9],
    [
      impacts(r, 2.3, [
        [0.15, 0.8, 0.25],
        [0.7, 0.45, 0.4],
        [1.4, 0.25, 0.5],
      ]),
      0.02,
      1,
    ],
  ]);
  // The low-pass comes before the reverb, so the echo too is made from the dulled shot. The other
  // way round, the filter would work on the echo as well.
  return masterStage(reverb(biquad(mix, 'lp', 4200, 0.7), { size: 0.95, mix: 0.4, tail: 1 }));
}

function gulleIslik(r: Random): Samples {
  // Tone and noise band both hang on this one draw and therefore sink together: with 2000 Hz the
  // tone goes from 2000 to 1100 Hz and the band from 2600 to 1200 Hz.
  const f = randBetween(r, 1700, 2200);
  // It grows faster and faster, as something does that comes near: about 0.57 at half time, full
  // at roughly 0.84 s. The last 0.05 s bring it down to zero, since a cut at full loudness would
  // click.
  const loud = (t: number): number => Math.min(1, 1.6 * (t / 1.15) ** 1.5) * Math.min(1, (1.15 - t) / 0.05);
  return masterStage(
    mixLayers(1.15, [
      [osc(1.15, { freq: ramp(f, 0.55 * f, 1.15), amp: times(0.35, loud) }), 0, 1],
      [air(r, 1.15, 'white', ['bp', ramp(1.3 * f, 0.6 * f, 1.15), 6], loud), 0, 0.9],
      [air(r, 1.15, 'pink', ['hp', 4000, 0.7], times(0.4, loud)), 0, 0.3],
    ]),
  );
}

function buzPatlamasi(r: Random): Samples {
  // The dust peaks at 0.15 s with about 0.74, because the decay already runs during the rise.
  // There is no closing fade: after 1.6 s about 0.04 is left.
  const dust = (t: number): number => Math.min(1, t / 0.15) * Math.exp(-t / 0.5);
  const mix = mixLayers(2, [
    [saturate(thump(95, 34, 0.24, 1.4), 3), 0, 1],
    [air(r, 1.2, 'pink', ['lp', ramp(7000, 500, 0.5), 0.8], attackDecay(0.002, 0.3)), 0, 0.9],
    [grit(r, 0.9, 1400, ['hp', 2600, 0.8], (t) => Math.exp(-t / 0.25)), 0.01, 1.1],
    [
      partials(1.2, {
        f0: randBetween(r, 2400, 3300),
        ratios: [1, 1.41, 2.13, 2.87],
        decays: [0.35, 0.22, 0.14, 0.09],
        r,
      }),
      0.02,
      0.35,
    ],
    [air(r, 1.6, 'white', ['hp', ramp(1500, 5000, 1.2), 0.7], dust), 0.1, 0.35],
  ]);
  return masterStage(reverb(mix, { size: 0.85, mix: 0.25, tail: 0.7 }));
}

function kanatCirpma(r: Random): Samples {
  // The strokes are added into this one buffer by mixInto, whose result isn't used; the mix below
  // then treats them as a single layer.
  const beats = silence(3.2);
  // The beats lie 0.8 to 0.85 s apart and weaken by 0.25 each: 1.6, 1.35, 1.1, 0.85.
  [0.1, 0.95, 1.8, 2.6].forEach((at, k) => {
    // One smooth hump: zero at the start, 1 at 0.35 s, zero again at 0.7 s. Math.min holds it
    // there, or a second hump would begin in the remaining 0.05 s of the noise.
    const stroke = (t: number): number => Math.sin(Math.PI * Math.min(1, t / 0.7)) ** 2;
    mixInto(beats, air(r, 0.75, 'brown', ['lp', ramp(180, 900, 0.5), 1.1], stroke), at, 1.6 - 0.25 * k);
  });
  const gust = (t: number): number => 0.5 * Math.min(1, t / 0.5) * Math.min(1, (3.2 - t) / 0.8);
  const mix = mixLayers(3.2, [
    [beats, 0, 1],
    [applyEnv(windHowl(r, 3.2), gust), 0, 0.6],
  ]);
  return masterStage(reverb(mix, { size: 0.9, mix: 0.3, tail: 0.8 }));
}

function ejderNefesi(r: Random): Samples {
  // The long breath: up within 0.25 s, sinking towards 0.6, then fading from 2.6 s to 3.6 s. The
  // bark and chest curves below are much shorter, so the growl opens the sound and the hiss
  // carries it on.
  const loud = (t: number): number =>
    Math.min(1, t / 0.25) * (0.6 + 0.4 * Math.exp(-t / 1.2)) * Math.min(1, (3.6 - t) / 1);
  const bark = (t: number): number => Math.min(1, t / 0.08) * Math.exp(-t / 0.5);
  const chest = (t: number): number => 0.6 * Math.min(1, t / 0.05) * Math.exp(-t / 0.45);
  const mix = mixLayers(3.6, [
    [applyEnv(roar(r, 1.4, 160, 520), bark), 0, 1.6],
    [osc(1.2, { freq: wander(r, 9, 70, 110), amp: chest }), 0, 0.9],
    [air(r, 3.6, 'pink', ['bp', wander(r, 2, 1200, 3400), 0.9], loud), 0.15, 1],
    [air(r, 3.6, 'white', ['hp', 5200, 0.7], loud), 0.15, 0.35],
    [grit(r, 3.6, 900, ['hp', 3000, 0.8], times(0.8, loud)), 0.3, 0.7],
  ]);
  return masterStage(reverb(mix, { size: 0.85, mix: 0.25, tail: 0.8 }));
}

function gocukGurultu(r: Random): Samples {
  const loud = (t: number): number => Math.min(1, t / 0.25) * Math.min(1, (3.8 - t) / 1.2);
  // The impacts don't go through loud; their own table makes them weaker, from 1 down to 0.35. The
  // three layers below them follow the curve, which is full from 0.25 s to 2.6 s.
  const mix = mixLayers(3.8, [
    [
      impacts(r, 3.8, [
        [0.2, 1, 0.3],
        [0.8, 0.8, 0.4],
        [1.6, 0.6, 0.5],
        [2.6, 0.35, 0.6],
      ]),
      0,
      1.8,
    ],
    [osc(3.8, { freq: wander(r, 5, 30, 46), amp: times(0.7, loud) }), 0, 0.8],
    [grit(r, 3.8, 120, ['bp', wander(r, 3, 600, 1800), 1.4], loud), 0, 1.1],
    [air(r, 3.8, 'pink', ['bp', wander(r, 2, 1500, 3500), 1], times(0.35, loud)), 0.4, 0.35],
  ]);
  return masterStage(caveReverb(mix, 0.32));
}

function kayaDusmesi(r: Random): Samples {
  // The random pitches of thump and click keep the variants of this rock from sounding alike.
  const mix = mixLayers(2.4, [
    [saturate(thump(randBetween(r, 70, 85), 26, 0.22, 1.3), 3.2), 0, 1],
    [air(r, 0.7, 'brown', ['lp', ramp(3000, 180, 0.4), 0.8], attackDecay(0.002, 0.22)), 0, 1],
    [grit(r, 1.2, 380, ['bp', wander(r, 4, 700, 2000), 1.3], (t) => Math.exp(-t / 0.35)), 0.01, 1.4],
    [clickBurst(r, 0.3, 'bp', randBetween(r, 500, 700), 1, 0.07, 'pink'), 0, 0.8],
    [
      impacts(r, 2.2, [
        [0.1, 0.8, 0.2],
        [0.6, 0.4, 0.4],
      ]),
      0.02,
      1,
    ],
  ]);
  return masterStage(caveReverb(mix, 0.38));
}

function sarkitKopma(r: Random): Samples {
  const f = randBetween(r, 900, 1300);
  // Full from 0.2 s to 0.52 s and zero at 0.6 s, exactly the length of the whistle that uses it.
  const fall = (t: number): number => Math.min(1, t / 0.2) * Math.min(1, (0.6 - t) / 0.08);
  const mix = mixLayers(0.9, [
    [saturate(air(r, 0.05, 'white', ['bp', 1400, 0.8], attackDecay(0.0005, 0.01)), 3), 0, 1],
    [grit(r, 0.3, 900, ['bp', 2200, 1.2], attackDecay(0.001, 0.08)), 0.005, 0.9],
    [air(r, 0.6, 'white', ['bp', ramp(2.2 * f, f, 0.5), 5], fall), 0.1, 0.7],
  ]);
  return masterStage(caveReverb(biquad(mix, 'lp', 8000, 0.7), 0.3));
}

function gazSizinti(r: Random): Samples {
  const loud = (t: number): number => Math.min(1, t / 0.4) * Math.min(1, (2.8 - t) / 0.9);
  // Made ahead of the mix, so the bubbles draw from r before the two noise layers do. They get a
  // low-pass, but not the loud curve.
  const rising = bubbles(r, 2.8, 16, 120, 320);
  const mix = mixLayers(2.8, [
    [air(r, 2.8, 'white', ['bp', wander(r, 3, 2500, 5000), 1.4], loud), 0, 0.8],
    [air(r, 2.8, 'brown', ['lp', wander(r, 2, 150, 400), 0.8], loud), 0, 0.9],
    [biquad(rising, 'lp', 1800, 0.7), 0, 0.9],
  ]);
  return masterStage(caveReverb(mix, 0.3));
}

function yarasaSurusu(r: Random): Samples {
  const loud = (t: number): number => Math.min(1, t / 0.3) * Math.min(1, (2.2 - t) / 0.6);
  const squeaks = silence(2.2);
  // A squeak starts at 2.1 s at the latest and lasts 0.06 s at most, so even the last one ends by
  // 2.16 s, inside the 2.2 s buffer.
  for (let n = 0; n < 22; n++) {
    const f = randBetween(r, 3800, 7200);
    const d = randBetween(r, 0.025, 0.06);
    // Glide and decay are scaled to the squeak: with f = 5000 and d = 0.05 it falls from 6250 to
    // 4000 Hz over its whole length, with a decay time of 0.02 s.
    const squeak = osc(d, { freq: ramp(1.25 * f, 0.8 * f, d), amp: attackDecay(0.003, 0.4 * d) });
    mixInto(squeaks, squeak, randBetween(r, 0.05, 2.1), randBetween(r, 0.25, 0.8));
  }
  // The tremolo works on the filtered noise before loud is applied below, so the fade shapes the
  // finished flutter.
  const wings = tremolo(biquad(noise(2.2, { color: 'pink', r }), 'bp', wander(r, 3, 500, 1300), 1), 22, 0.8);
  const mix = mixLayers(2.2, [
    [applyEnv(wings, loud), 0, 1.2],
    [air(r, 2.2, 'white', ['bp', wander(r, 2, 1800, 3200), 1.5], times(0.5, loud)), 0, 0.5],
    [squeaks, 0, 0.5],
  ]);
  return masterStage(caveReverb(mix, 0.3));
}

/** A fire that goes out under water: a hiss that sinks and a last few sparks. */
function sonme(r: Random): Samples {
  // The hiss has no closing fade; its decay alone brings it down to about 0.02 at 1.1 s.
  const mix = mixLayers(1.1, [
    [air(r, 1.1, 'white', ['bp', ramp(5200, 900, 0.9), 1.1], (t) => Math.min(1, t / 0.03) * Math.exp(-t / 0.28)), 0, 1],
    [air(r, 0.8, 'brown', ['lp', ramp(700, 120, 0.6), 0.8], attackDecay(0.02, 0.2)), 0, 1.1],
    [grit(r, 1, 90, ['bp', 2600, 1.4], (t) => Math.exp(-t / 0.35)), 0.05, 0.9],
  ]);
  return masterStage(reverb(mix, { size: 0.5, mix: 0.15, tail: 0.3 }));
}

/**
 * The key is the id by which a sound is played. In the player, gain scales the loudness, limit
 * caps the starts within one burst, priority decides who gives way, and a rate of 0.04 varies the
 * speed between 0.96 and 1.04. With satisfies the rows are checked while the exact keys stay known
 * to the type.
 */
export const NATURE_SOUNDS = {
  volkanKukreme: ['doga', 'Roaring volcano', { gain: 1, limit: 1, priority: 2, rate: 0.04 }, volkanKukreme],
  selAkisi: ['doga', 'Flood or wave (running water)', { gain: 0.75, limit: 2, priority: 1, rate: 0.06 }, selAkisi],
  gayzerFiskirma: ['doga', 'Geyser erupts', { gain: 0.8, limit: 2, priority: 1, rate: 0.05 }, gayzerFiskirma],
  cigGurultu: ['doga', 'Rumbling avalanche', { gain: 1, limit: 1, priority: 2, rate: 0.04 }, cigGurultu],
  buzCatlama: ['doga', 'Ice cracks (sharp)', { gain: 0.8, limit: 2, rate: 0.1 }, buzCatlama],
  tipi: ['doga', 'Blizzard (howling)', { gain: 0.7, limit: 1, priority: 1, rate: 0.05 }, tipi],
  kuleTopu: ['doga', 'Cannon of a tower (far shot)', { gain: 0.8, limit: 2, priority: 1, rate: 0.06 }, kuleTopu],
  gulleIslik: ['doga', 'Whistle of an ice ball that comes near', { gain: 0.7, limit: 3, rate: 0.08 }, gulleIslik],
  buzPatlamasi: [
    'doga',
    'Ice explodes (an ice ball hits)',
    { gain: 1, limit: 2, priority: 2, rate: 0.06 },
    buzPatlamasi,
  ],
  kanatCirpma: [
    'doga',
    'Great wings beat (a dragon’s shadow)',
    { gain: 0.85, limit: 1, priority: 1, rate: 0.05 },
    kanatCirpma,
  ],
  ejderNefesi: ['doga', 'Dragon’s breath (wave of frost)', { gain: 1, limit: 1, priority: 2, rate: 0.04 }, ejderNefesi],
  gocukGurultu: ['doga', 'Rumbling cave-in', { gain: 1, limit: 1, priority: 2, rate: 0.04 }, gocukGurultu],
  kayaDusmesi: ['doga', 'Large rock falls', { gain: 1, limit: 2, priority: 2, rate: 0.07 }, kayaDusmesi],
  sarkitKopma: [
    'doga',
    'Stalactite breaks off (cracking stone, whistle)',
    { gain: 0.85, limit: 2, rate: 0.1 },
    sarkitKopma,
  ],
  gazSizinti: [
    'doga',
    'Poison gas leaks (hissing, bubbling)',
    { gain: 0.75, limit: 2, priority: 1, rate: 0.06 },
    gazSizinti,
  ],
  yarasaSurusu: [
    'doga',
    'Swarm of bats (wings, shrieks)',
    { gain: 0.8, limit: 2, priority: 1, rate: 0.06 },
    yarasaSurusu,
  ],
  sonme: ['doga', 'Fire or light goes out', { gain: 0.6, limit: 2, rate: 0.08 }, sonme],
} satisfies Record<string, SoundRow>;
