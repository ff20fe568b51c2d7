/*
 * Synthesises the sounds of weapons, movement, impacts and explosions, and lists them in one table
 * of rows for the registry. A typical recipe draws its pitches from the random source, builds
 * short noises, thumps and ringing partials, and mixes them as layers of sound, start time and
 * gain. Layers that share a start time are heard as one hit, and small offsets tell what follows
 * from what. Reverb, where used, goes over the finished mix, and masterStage is the last step of
 * every recipe. Envelopes are functions of time within their own layer, so their constants must
 * agree with that layer's length.
 */
import type { Random } from '../../../core/rand';
import {
  air,
  attackDecay,
  clickBurst,
  crackle,
  grit,
  impacts,
  masterStage,
  ramp,
  saturate,
  subRumble,
  sweep,
  thump,
  tremolo,
  wander,
} from './blocks';
import { applyEnv, biquad, mixInto, mixLayers, osc, partials, randBetween, reverb, type Samples } from './dsp';
import type { SoundRow } from './registry';

/** Bows, blades, shields, blows and what bursts: all that hits something. */

/** A struck blade rings with tones that no string has. */
const BLADE = [1, 1.47, 2.09, 2.56, 3.39, 4.18] as const;
/**
 * Factors on the base pitch, for broad metal: shield, trap and clashing metal. At a base of 600
 * the first three tones are 600, 846 and 1158, which fit no harmonic series.
 */
const PLATE = [1, 1.41, 1.93, 2.51, 3.3, 4.1, 5.2] as const;

/**
 * One decay serves all the tones, and the slight detune keeps two strikes from ringing exactly
 * alike.
 */
const ring = (r: Random, length: number, f0: number, decays: number, ratios: readonly number[] = BLADE): Samples =>
  partials(length, { f0, ratios, decays, r, detune: 0.012 });

/** How a stuck shaft or blade shivers until it rests. */
const shiver = (sound: Samples, rate: number): Samples => tremolo(sound, ramp(rate, 0.7 * rate, 0.3), 0.8);

// Bows

function okAtis(r: Random): Samples {
  // The ratios lie close to whole numbers, so this sounds like a string and not like metal. The
  // band it is filtered through falls from 900 to 380 as the string calms down.
  const string = partials(0.3, { f0: randBetween(r, 150, 175), ratios: [1, 2.02, 3.05, 4.1, 6.2], decays: 0.07, r });
  return masterStage(
    mixLayers(0.36, [
      [clickBurst(r, 0.05, 'bp', 2400, 0.9, 0.008), 0, 0.9],
      [biquad(string, 'bp', ramp(900, 380, 0.15), 0.8), 0.002, 1.5],
      [sweep(r, 0.3, 900, 3600, { q: 1.4, peak: 0.25 }), 0.01, 0.45],
    ]),
  );
}

function okUcus(r: Random): Samples {
  // Drawn once so that the band always falls by the same proportion: 2800 sinks to 1456.
  const f = randBetween(r, 2500, 3100);
  // Silent at both ends and loudest at 0.25, as the arrow passes. The clamp matters: beyond 0.5
  // the sine would turn negative, and a negative number to the power 1.5 is NaN.
  const path = (t: number): number => Math.sin(Math.PI * Math.min(1, t / 0.5)) ** 1.5;
  return masterStage(tremolo(air(r, 0.5, 'white', ['bp', ramp(f, 0.52 * f, 0.5), 7], path), 38, 0.5));
}

/**
 * The partials die with a decay of 0.022, so they read as a knock, not as a tone. Compare
 * okSaplanma, where 0.13 lets the shaft sing.
 */
function okIsabet(r: Random): Samples {
  return masterStage(
    mixLayers(0.25, [
      [clickBurst(r, 0.06, 'bp', 1700, 1.2, 0.006), 0, 1],
      [partials(0.2, { f0: randBetween(r, 430, 520), ratios: [1, 1.9, 3.2], decays: 0.022, r }), 0, 0.7],
      [thump(240, 90, 0.03), 0, 0.7],
    ]),
  );
}

function okSaplanma(r: Random): Samples {
  // Starts 0.012 after the thump, so the shaft answers the impact. Its shiver slows from 31 to
  // 21.7.
  const shaft = partials(0.45, { f0: randBetween(r, 205, 240), ratios: [1, 2.7, 4.9], decays: 0.13, r });
  return masterStage(
    mixLayers(0.5, [
      [thump(150, 62, 0.045), 0, 0.9],
      [air(r, 0.12, 'brown', ['lp', 900, 0.8], attackDecay(0.001, 0.03)), 0, 1],
      [shiver(shaft, 31), 0.012, 0.6],
    ]),
  );
}

function yayGerme(r: Random): Samples {
  // Full from 0.15 to 0.67, then down to zero at 0.75. Both layers last exactly 0.75; a longer one
  // would run into negative gain.
  const tension = (t: number): number => Math.min(1, t / 0.15) * Math.min(1, (0.75 - t) / 0.08);
  // A low saw with an unsteady frequency gives separate creaks. The band it passes through climbs
  // from 620 to 1250, so the bow seems to tighten.
  const creak = osc(0.75, { type: 'saw', freq: wander(r, 11, 34, 74) });
  return masterStage(
    mixLayers(0.78, [
      [applyEnv(biquad(creak, 'bp', ramp(620, 1250, 0.75), 5), tension), 0, 1.2],
      [grit(r, 0.75, 160, ['bp', ramp(800, 1900, 0.75), 2.2], tension), 0, 0.9],
    ]),
  );
}

function sekme(r: Random): Samples {
  const f = randBetween(r, 1900, 2300);
  // Starts at 1.3 times f and sinks toward 0.55 times f: a draw of 2000 begins at 2600, passes
  // 1652 at 0.11 and nears 1100. The overtone calls the same curve, so it stays at 2.4 times the
  // main tone all the way down.
  const away = (t: number): number => f * (0.55 + 0.75 * Math.exp(-t / 0.11));
  return masterStage(
    mixLayers(0.55, [
      [clickBurst(r, 0.04, 'hp', 3000, 0.8, 0.005), 0, 0.8],
      [osc(0.5, { freq: away, amp: attackDecay(0.002, 0.12) }), 0, 0.7],
      [osc(0.5, { type: 'tri', freq: (t) => 2.4 * away(t), amp: attackDecay(0.001, 0.05) }), 0, 0.25],
    ]),
  );
}

// Bodies in motion

function takla(r: Random): Samples {
  // Two swells of 0.26, peaking at 0.6 and then at 1, one for each half of the roll. Squaring
  // keeps the second swell positive, and after 0.52 nothing is left. The thumps at 0.2 and 0.44
  // fall as each swell fades.
  const cloth = (t: number): number => Math.sin((Math.PI * t) / 0.26) ** 2 * (t < 0.26 ? 0.6 : t < 0.52 ? 1 : 0);
  return masterStage(
    mixLayers(0.6, [
      [air(r, 0.55, 'pink', ['bp', wander(r, 14, 500, 1300), 0.9], cloth), 0, 1.3],
      [thump(95, 55, 0.05), 0.2, 0.6],
      [thump(110, 60, 0.04), 0.44, 0.5],
    ]),
  );
}

/**
 * Two thumps 0.045 apart sound like two feet; the second is softer. The grit waits until 0.05,
 * after both have landed.
 */
function inis(r: Random): Samples {
  return masterStage(
    mixLayers(0.5, [
      [thump(105, 52, 0.05), 0, 0.55],
      [thump(95, 50, 0.05), 0.045, 0.45],
      [air(r, 0.45, 'pink', ['bp', ramp(1300, 420, 0.3), 0.7], attackDecay(0.02, 0.1)), 0.01, 1.6],
      [grit(r, 0.35, 260, ['bp', 2300, 1], (t) => Math.exp(-t / 0.1)), 0.05, 0.8],
    ]),
  );
}

/**
 * The sweep falls from 1900 to 320, the reverse of the weapon swings, whose sweeps rise.
 */
function atilma(r: Random): Samples {
  return masterStage(
    mixLayers(0.42, [
      [thump(130, 70, 0.035), 0, 0.7],
      [sweep(r, 0.4, 1900, 320, { q: 0.8, peak: 0.2 }), 0, 1.1],
    ]),
  );
}

/**
 * Both ends are drawn before sweep uses the random source itself. The ranges do not overlap, so
 * the sweep rises with every draw.
 */
const savurma = (r: Random): Samples =>
  masterStage(sweep(r, 0.26, randBetween(r, 800, 1000), randBetween(r, 2900, 3400), { q: 1.6, peak: 0.6 }));

function savurmaAgir(r: Random): Samples {
  const blade = sweep(r, 0.5, 190, 950, { q: 1.3, peak: 0.6 });
  // mixInto adds to its first argument in place and returns it, so blade itself becomes the mix.
  // The higher sweep only gives an edge to the low one.
  return masterStage(mixInto(blade, sweep(r, 0.5, 700, 2000, { q: 2, peak: 0.65 }), 0, 0.35));
}

// Blades

function kilicVurus(r: Random): Samples {
  const mix = mixLayers(0.5, [
    [clickBurst(r, 0.06, 'hp', 2600, 0.8, 0.008), 0, 1],
    [ring(r, 0.5, randBetween(r, 1080, 1280), 0.12), 0.001, 0.35],
    [thump(210, 80, 0.04), 0, 0.6],
  ]);
  return masterStage(reverb(mix, { size: 0.4, mix: 0.12, tail: 0.2 }));
}

function kesikFinal(r: Random): Samples {
  // The cut lands at 0.17, while the sweep of 0.22 is still sounding. Burst, ring and thump share
  // that start; shifting one alone would split the blow.
  const mix = mixLayers(0.95, [
    [sweep(r, 0.22, 1400, 7000, { q: 1.6, peak: 0.85 }), 0, 0.9],
    [clickBurst(r, 0.08, 'hp', 3800, 0.8, 0.012), 0.17, 1],
    [ring(r, 0.75, randBetween(r, 2150, 2350), 0.3), 0.17, 0.3],
    [thump(140, 46, 0.09), 0.17, 0.8],
  ]);
  return masterStage(reverb(mix, { size: 0.7, mix: 0.25, tail: 0.5 }));
}

/**
 * No thump lies under this one: the ring fills the whole 0.9, and its slow decay makes it a clang
 * where kalkanBlok stays a thud.
 */
function metalCarpma(r: Random): Samples {
  const mix = mixLayers(0.9, [
    [clickBurst(r, 0.05, 'bp', 3200, 0.7, 0.006), 0, 0.9],
    [ring(r, 0.9, randBetween(r, 560, 680), 0.3, PLATE), 0, 0.4],
  ]);
  return masterStage(reverb(mix, { size: 0.5, mix: 0.15, tail: 0.3 }));
}

/**
 * The same plate tones as metalCarpma, but about half as high and with a decay of 0.085 instead of
 * 0.3, so thump and burst carry the sound.
 */
function kalkanBlok(r: Random): Samples {
  return masterStage(
    mixLayers(0.45, [
      [thump(170, 78, 0.06), 0, 1],
      [clickBurst(r, 0.08, 'bp', 950, 1, 0.014), 0, 1],
      [ring(r, 0.4, randBetween(r, 300, 350), 0.085, PLATE), 0, 0.45],
    ]),
  );
}

function hancerFirlat(r: Random): Samples {
  const spin = partials(0.3, { f0: randBetween(r, 3100, 3500), ratios: [1, 1.5], decays: 0.12, r });
  // The spin is mixed in before the tremolo, so tone and air are chopped by the same turns of the
  // dagger.
  const flight = mixInto(sweep(r, 0.3, 2600, 5600, { q: 2.4, peak: 0.35 }), spin, 0, 0.12);
  return masterStage(tremolo(flight, 34, 0.9));
}

function hancerSaplanma(r: Random): Samples {
  // The ring has only two tones in place of the full blade set, and it shivers from 44 down to
  // 30.8. It enters 0.006 after the hit.
  return masterStage(
    mixLayers(0.42, [
      [clickBurst(r, 0.04, 'bp', 2600, 1, 0.005), 0, 1],
      [thump(220, 95, 0.03), 0, 0.8],
      [shiver(ring(r, 0.4, randBetween(r, 1500, 1750), 0.1, [1, 2.7]), 44), 0.006, 0.4],
    ]),
  );
}

// Blows

const vurusHafif = (r: Random): Samples =>
  masterStage(
    mixLayers(0.14, [
      [clickBurst(r, 0.1, 'bp', randBetween(r, 1500, 1900), 0.8, 0.012), 0, 1],
      [thump(290, 140, 0.02), 0, 0.5],
    ]),
  );

/**
 * The same two layers as vurusHafif, but lower and longer: the band sits at 750 to 950 instead of
 * 1500 to 1900, and the thump ends at 72 instead of 140.
 */
const vurusOrta = (r: Random): Samples =>
  masterStage(
    mixLayers(0.26, [
      [clickBurst(r, 0.15, 'bp', randBetween(r, 750, 950), 0.8, 0.024, 'pink'), 0, 1.4],
      [thump(190, 72, 0.05), 0, 0.9],
    ]),
  );

function vurusAgir(r: Random): Samples {
  // Thump and burst are saturated separately. Saturating their mix would let the loud thump
  // distort the burst as well.
  return masterStage(
    mixLayers(0.6, [
      [saturate(thump(randBetween(r, 130, 150), 42, 0.11), 2.6), 0, 0.7],
      [saturate(clickBurst(r, 0.2, 'bp', randBetween(r, 620, 760), 0.9, 0.035, 'pink'), 3), 0, 0.9],
      [air(r, 0.35, 'brown', ['lp', ramp(3200, 280, 0.15), 0.9], attackDecay(0.001, 0.06)), 0, 1.6],
      [grit(r, 0.25, 420, ['bp', 1100, 1], (t) => Math.exp(-t / 0.05)), 0.004, 0.7],
    ]),
  );
}

function kritikVurus(r: Random): Samples {
  // The ring uses nearly pure intervals, 1, 1.5, 2.01 and 3.02, so it chimes above the blow
  // instead of clanging. It starts at 0.03 to leave the impact itself clear.
  const mix = mixLayers(0.85, [
    [saturate(thump(150, 42, 0.11), 2.4), 0, 0.8],
    [clickBurst(r, 0.08, 'hp', 2200, 0.8, 0.012), 0, 1.2],
    [ring(r, 0.8, randBetween(r, 1650, 1750), 0.26, [1, 1.5, 2.01, 3.02]), 0.03, 0.35],
    [sweep(r, 0.4, 5000, 900, { q: 1.2, peak: 0.1 }), 0.02, 0.5],
  ]);
  return masterStage(reverb(mix, { size: 0.6, mix: 0.2, tail: 0.4 }));
}

function hucum(r: Random): Samples {
  const mix = mixLayers(1.15, [[sweep(r, 1.1, 260, 1500, { q: 0.8, peak: 0.8 }), 0, 0.8]]);
  for (let n = 0; n < 9; n++) {
    // Every third beat comes 0.03 late, which makes a gallop: 0.02, 0.135, 0.28, then 0.365. The
    // last one falls at 0.97, and its burst ends at 1.05, inside the 1.15 of the mix.
    const at = 0.02 + 0.115 * n + (n % 3 === 2 ? 0.03 : 0);
    // Grows from 0.5 to 0.98 over the nine beats, so the charge comes nearer.
    const loud = 0.5 + 0.06 * n;
    mixInto(mix, thump(randBetween(r, 120, 150), 58, 0.035), at, loud);
    mixInto(mix, clickBurst(r, 0.08, 'bp', 700, 0.9, 0.016, 'pink'), at, loud);
  }
  return masterStage(mix);
}

function ayakSesi(r: Random): Samples {
  // With no layers this is just an empty buffer for the loop to mix into.
  const mix = mixLayers(1.3, []);
  for (let n = 0; n < 4; n++) {
    // Even steps at 0.01, 0.32, 0.63 and 0.94. Only the burst and the grit differ from step to
    // step; the thump is the same each time.
    const at = 0.01 + 0.31 * n;
    mixInto(mix, thump(105, 58, 0.04), at, 0.8);
    mixInto(mix, clickBurst(r, 0.1, 'bp', randBetween(r, 420, 560), 0.9, 0.02, 'pink'), at, 1.3);
    // The grit follows the heel by 0.035, like a sole that rolls off the ground.
    mixInto(
      mix,
      grit(r, 0.1, 300, ['hp', 2400, 0.8], (t) => Math.exp(-t / 0.025)),
      at + 0.035,
      0.4,
    );
  }
  return masterStage(mix);
}

function tuzakKapan(r: Random): Samples {
  // Rendered once and mixed in at 0.05 and again, softer, at 0.082, so the same jaws rattle. The
  // short ring at 0 is heard first, as the catch that gives way.
  const jaws = ring(r, 0.5, randBetween(r, 430, 500), 0.11, PLATE);
  return masterStage(
    mixLayers(0.55, [
      [ring(r, 0.08, 2400, 0.02), 0, 0.5],
      [clickBurst(r, 0.05, 'hp', 1700, 0.8, 0.006), 0.05, 1.3],
      [jaws, 0.05, 0.4],
      [jaws, 0.082, 0.3],
      [thump(180, 90, 0.03), 0.05, 0.8],
    ]),
  );
}

// What shakes the ground, and what bursts

function sokDalgasi(r: Random): Samples {
  // The thump falls to 29, where small speakers give little; saturation adds overtones that can
  // still be heard there.
  const mix = mixLayers(1, [
    [saturate(thump(98, 29, 0.22, 0.9), 2.2), 0, 1],
    [air(r, 0.8, 'pink', ['bp', ramp(2600, 170, 0.45), 0.8], attackDecay(0.012, 0.16)), 0, 1.8],
  ]);
  return masterStage(reverb(mix, { size: 0.8, mix: 0.24, tail: 0.6 }));
}

function yerSarsinti(r: Random): Samples {
  // Quick rise to 0.08, long decay, and a straight fade from 1.5 to 1.9. The decay alone would
  // still stand at about 0.08 at the end and stop with a click.
  const loud = (t: number): number => Math.min(1, t / 0.08) * Math.exp(-t / 0.75) * Math.min(1, (1.9 - t) / 0.4);
  const shake = tremolo(air(r, 1.9, 'brown', ['lp', wander(r, 8, 160, 520), 0.9], loud), 13, 0.7);
  const stones = [
    [0.05, 0.8, 0.18],
    [0.35, 0.5, 0.16],
    [0.7, 0.4, 0.2],
  ] as const;
  // Shake, rumble and grit follow the same loudness curve and so swell as one; the stones keep
  // their own timing.
  const mix = mixLayers(1.9, [
    [shake, 0, 2],
    [applyEnv(subRumble(r, 1.9, 52), loud), 0, 0.6],
    [impacts(r, 1.8, stones), 0, 1],
    [grit(r, 1.6, 150, ['bp', wander(r, 6, 700, 1600), 1.3], loud), 0.03, 0.9],
  ]);
  return masterStage(reverb(mix, { size: 0.7, mix: 0.15, tail: 0.4 }));
}

/**
 * The grit starts at 0.05 and decays with 0.18, far slower than the burst at 0.022, so crumbs keep
 * falling after the crack.
 */
function tasCarpma(r: Random): Samples {
  return masterStage(
    mixLayers(0.6, [
      [thump(randBetween(r, 150, 175), 70, 0.035), 0, 0.6],
      [clickBurst(r, 0.2, 'bp', randBetween(r, 1050, 1250), 1.2, 0.022, 'pink'), 0, 2.4],
      [partials(0.1, { f0: randBetween(r, 1250, 1500), ratios: [1, 1.7, 2.6], decays: 0.016, r }), 0, 0.6],
      [grit(r, 0.5, 90, ['bp', 2400, 1.6], (t) => Math.exp(-t / 0.18)), 0.05, 2.2],
    ]),
  );
}

function fitil(r: Random): Samples {
  // Full from 0.05 to 0.85 and zero at 0.95, the length of both layers. The fuse therefore begins
  // and ends in silence.
  const burn = (t: number): number => Math.min(1, t / 0.05) * Math.min(1, (0.95 - t) / 0.1);
  return masterStage(
    mixLayers(0.95, [
      [air(r, 0.95, 'white', ['bp', wander(r, 18, 4200, 7800), 1.8], burn), 0, 0.6],
      [grit(r, 0.95, 130, ['hp', 2200, 0.8], burn), 0, 1.4],
    ]),
  );
}

function patlama(r: Random): Samples {
  // Everything but the debris starts at once. The low-pass closes from 6500 to 300 within 0.3,
  // which turns the bang into a rumble. The crackle enters at 0.12 and lasts 1.1, so it ends at
  // 1.22, before the mix does.
  const mix = mixLayers(1.4, [
    [saturate(thump(88, 27, 0.22, 1.2), 3.4), 0, 0.8],
    [saturate(air(r, 0.9, 'brown', ['lp', ramp(6500, 300, 0.3), 0.8], attackDecay(0.001, 0.14)), 2.4), 0, 1.5],
    [air(r, 0.4, 'pink', ['bp', ramp(2400, 700, 0.2), 0.7], attackDecay(0.001, 0.07)), 0, 1.6],
    [clickBurst(r, 0.05, 'hp', 1400, 0.8, 0.01), 0, 1],
    [
      biquad(
        applyEnv(crackle(1.1, { density: 110, r }), (t) => Math.exp(-t / 0.3)),
        'bp',
        1300,
        1,
      ),
      0.12,
      1,
    ],
  ]);
  return masterStage(reverb(mix, { size: 0.9, mix: 0.25, tail: 0.8 }));
}

/**
 * The attack of 0.035 is what makes this a puff; the explosion's noise opens in 0.001.
 */
const dumanPuf = (r: Random): Samples =>
  masterStage(
    mixLayers(0.55, [
      [air(r, 0.55, 'pink', ['lp', ramp(2000, 260, 0.35), 0.7], attackDecay(0.035, 0.11)), 0, 1.4],
      [thump(150, 75, 0.05), 0.01, 0.4],
    ]),
  );

function sarj(r: Random): Samples {
  // Climbs to full at 0.85 and drops to zero at 0.93. The layers last until 0.95, where the line
  // would reach -0.25, so the maximum with 0 keeps the tail silent.
  const rise = (t: number): number => (t < 0.85 ? (t / 0.85) ** 1.2 : Math.max(0, 1 - (t - 0.85) / 0.08));
  // The second tone stays at about three times the first all the way up. All ramps end at 0.85,
  // the moment rise peaks; change them together. The noise takes a constant 1 because rise shapes
  // the whole mix later.
  const tone = mixLayers(0.95, [
    [osc(0.95, { type: 'tri', freq: ramp(220, 880, 0.85) })],
    [osc(0.95, { freq: ramp(664, 2650, 0.85) }), 0, 0.4],
    [air(r, 0.95, 'white', ['bp', ramp(1200, 6400, 0.85), 4], 1), 0, 0.5],
  ]);
  // The flutter quickens from 7 to 32 while the pitch climbs, which adds to the strain.
  return masterStage(applyEnv(tremolo(tone, ramp(7, 32, 0.9), 0.6), rise));
}

/**
 * Rows work as in VOICE_SOUNDS: the key is the id, and missing options take the registry's
 * defaults. Okatis, for one, gets limit 3 and priority 0. Ids share one map there, so a key that
 * also occurs in another table would replace that sound.
 */
export const WEAPON_SOUNDS = {
  okAtis: ['silah', 'Arrow shot (bowstring)', { gain: 0.7, rate: 0.07 }, okAtis],
  okUcus: ['silah', 'Arrow in the air', { gain: 0.45, rate: 0.08 }, okUcus],
  okIsabet: ['darbe', 'Arrow hits', { gain: 0.7, rate: 0.08 }, okIsabet],
  okSaplanma: ['darbe', 'Arrow sticks in the ground', { gain: 0.6, rate: 0.1 }, okSaplanma],
  yayGerme: ['silah', 'Bow is drawn', { gain: 0.5, limit: 2 }, yayGerme],
  sekme: ['darbe', 'Arrow bounces off', { gain: 0.6 }, sekme],
  takla: ['silah', 'Somersault', { gain: 0.55, limit: 2 }, takla],
  inis: ['darbe', 'Landing', { gain: 0.8, limit: 2, rate: 0.07 }, inis],
  atilma: ['silah', 'Lunge', { gain: 0.7, limit: 2, rate: 0.08 }, atilma],
  savurma: ['silah', 'Weapon swings', { gain: 0.6, rate: 0.1 }, savurma],
  savurmaAgir: ['silah', 'Heavy weapon swings', { gain: 0.75, limit: 2, rate: 0.08 }, savurmaAgir],
  kilicVurus: ['silah', 'Sword strikes', { gain: 0.8, rate: 0.08 }, kilicVurus],
  kesikFinal: ['silah', 'Finishing cut', { gain: 1, limit: 2, priority: 2 }, kesikFinal],
  metalCarpma: ['darbe', 'Metal on metal', { gain: 0.75, limit: 2, rate: 0.08 }, metalCarpma],
  kalkanBlok: ['darbe', 'Shield blocks', { gain: 0.85, limit: 2, rate: 0.06 }, kalkanBlok],
  hancerFirlat: ['silah', 'Dagger is thrown', { gain: 0.55, rate: 0.1 }, hancerFirlat],
  hancerSaplanma: ['darbe', 'Dagger sticks', { gain: 0.65, rate: 0.09 }, hancerSaplanma],
  vurusHafif: ['darbe', 'Light blow', { gain: 0.6, rate: 0.1 }, vurusHafif],
  vurusOrta: ['darbe', 'Middling blow', { gain: 0.75, rate: 0.09 }, vurusOrta],
  vurusAgir: ['darbe', 'Heavy blow', { gain: 0.95, priority: 1, rate: 0.08 }, vurusAgir],
  kritikVurus: ['darbe', 'Critical blow', { gain: 1, limit: 2, priority: 2 }, kritikVurus],
  hucum: ['silah', 'Charge', { gain: 0.85, limit: 1, priority: 1 }, hucum],
  ayakSesi: ['silah', 'Footsteps', { gain: 0.6, limit: 1 }, ayakSesi],
  tuzakKapan: ['silah', 'Trap snaps shut', { gain: 0.9, limit: 2, priority: 1 }, tuzakKapan],
  sokDalgasi: ['darbe', 'Shock wave', { gain: 1, limit: 2, priority: 2 }, sokDalgasi],
  yerSarsinti: ['darbe', 'Earthquake', { gain: 0.95, limit: 1, priority: 2, rate: 0.06 }, yerSarsinti],
  tasCarpma: ['darbe', 'Stone on stone', { gain: 0.8, rate: 0.1 }, tasCarpma],
  fitil: ['silah', 'Burning fuse', { gain: 0.45, limit: 2 }, fitil],
  patlama: ['darbe', 'Explosion', { gain: 1, limit: 2, priority: 2, rate: 0.07 }, patlama],
  dumanPuf: ['silah', 'Puff of smoke', { gain: 0.55, rate: 0.1 }, dumanPuf],
  sarj: ['buyu', 'Power gathers', { gain: 0.6, limit: 2, priority: 1 }, sarj],
} satisfies Record<string, SoundRow>;
