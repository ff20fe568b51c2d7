/*
 * Recipes for the sounds of magic. Each one layers pieces with their start in seconds and their
 * gain, sends the mix through a room in most cases, and ends in `masterStage`, which must come
 * last because echoes change the loudness. Chance comes from the Random handed in, so equal seeds
 * give equal sounds. The table at the end ties each recipe to its id, label and options, and the
 * catalogue takes its rows from there.
 */
import type { Random } from '../../../core/rand';
import {
  air,
  attackDecay,
  bubbles,
  chime,
  clickBurst,
  crackle,
  grit,
  impacts,
  masterStage,
  NOTES,
  ramp,
  roar,
  saturate,
  sweep,
  thump,
  tremolo,
  wander,
} from './blocks';
import {
  applyEnv,
  biquad,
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

/** Runes, shadows and chimes; fire, lightning, ice and poison. */

const SPARKLE = [NOTES.C6, NOTES.D6, NOTES.E6, NOTES.G6, NOTES.A6, NOTES.C7] as const;

// Runes and light

function runAktif(r: Random): Samples {
  // Rises for 0.12 seconds; until then the second factor stays at 1, and after that a third is
  // left every 0.2 seconds.
  const hum = (t: number): number => Math.min(1, t / 0.12) * Math.exp(-Math.max(0, t - 0.12) / 0.2);
  const mix = mixLayers(0.85, [
    [osc(0.8, { freq: 293.7, amp: hum }), 0, 0.6],
    [osc(0.8, { type: 'tri', freq: 440.5, amp: hum }), 0, 0.4],
    [chime(r, NOTES.A5, 0.7, 0.5), 0.1, 0.7],
    [air(r, 0.3, 'white', ['bp', ramp(1500, 5200, 0.25), 3], (t) => Math.sin((Math.PI * t) / 0.3)), 0, 0.4],
  ]);
  return masterStage(reverb(mix, { size: 0.7, mix: 0.25, tail: 0.5 }));
}

function buyuParilti(r: Random): Samples {
  const mix = silence(0.95);
  for (let n = 0; n < 11; n++) {
    // A draw is below 1, so the index stays within the list.
    const note = SPARKLE[Math.floor(r() * SPARKLE.length)] ?? NOTES.C7;
    // The notes are 55 ms apart and shifted by less than 30, so they keep their order. The last
    // one begins before 0.58 and, at 0.3 seconds long, ends within the 0.95. For C7 doubled,
    // `partials` leaves out the highest tone, which would lie above its limit.
    mixInto(mix, chime(r, 2 * note, 0.3, 0.5), 0.055 * n + 0.03 * r(), randBetween(r, 0.3, 1));
  }
  return masterStage(reverb(mix, { size: 0.75, mix: 0.3, tail: 0.5 }));
}

function buyuIsabet(r: Random): Samples {
  // The starting pitch is drawn anew for each rendering, so variants differ in the height of the
  // fall and not just in their noise.
  const f = randBetween(r, 1250, 1500);
  const mix = mixLayers(0.5, [
    [osc(0.3, { type: 'tri', freq: ramp(f, 170, 0.16), amp: attackDecay(0.001, 0.06) }), 0, 0.9],
    [air(r, 0.25, 'white', ['bp', ramp(4200, 1100, 0.15), 1.5], attackDecay(0.001, 0.045)), 0, 1],
    [chime(r, NOTES.E6, 0.45, 0.5), 0.01, 0.5],
  ]);
  return masterStage(reverb(mix, { size: 0.6, mix: 0.2, tail: 0.35 }));
}

function sifaCani(r: Random): Samples {
  // Rise and fall are multiplied, so the tone never quite reaches 1.
  const breath = (t: number): number => Math.min(1, t / 0.05) * Math.exp(-t / 0.25);
  const mix = mixLayers(0.9, [
    [chime(r, NOTES.C6, 0.9, 0.6), 0, 1],
    [chime(r, NOTES.G5, 0.9, 0.5), 0.012, 0.6],
    [osc(0.8, { freq: NOTES.C5, amp: breath }), 0, 0.35],
  ]);
  return masterStage(reverb(mix, { size: 0.8, mix: 0.3, tail: 0.6 }));
}

function olumCani(r: Random): Samples {
  // Ratios, decays and amps belong together by index; a new partial needs an entry in all three.
  // The first one hums an octave below `f0` and lasts longest.
  const ratios = [0.5, 1, 1.19, 1.5, 2, 2.52, 2.67, 4.1];
  const decays = [1.1, 0.95, 0.6, 0.5, 0.5, 0.25, 0.22, 0.1];
  const mix = mixLayers(2.6, [
    [
      partials(2.6, { f0: 174.6, ratios, decays, amps: [0.7, 1, 0.7, 0.4, 0.6, 0.25, 0.3, 0.15], r, detune: 0.002 }),
      0,
      1,
    ],
    [clickBurst(r, 0.1, 'bp', 1100, 1, 0.02), 0, 0.7],
  ]);
  return masterStage(reverb(mix, { size: 0.95, mix: 0.3, tail: 0.9 }));
}

function kubbeAcilis(r: Random): Samples {
  const deep = (t: number): number => Math.min(1, t / 0.05) * Math.exp(-t / 0.45);
  // The sine takes radians, so 50 means about 8 beats a second, swinging between 0.4 and 1.
  const hum = (t: number): number => Math.min(1, t / 0.08) * Math.exp(-t / 0.5) * (0.7 + 0.3 * Math.sin(50 * t));
  // Pitch, sweep and chimes meet at about 0.35 seconds: the tones arrive at their upper octave,
  // the sweep is loudest at 0.7 of 0.5, and the chimes have just been struck.
  const mix = mixLayers(1.3, [
    [osc(1.3, { freq: ramp(70, 140, 0.35), amp: deep }), 0, 0.9],
    [osc(1.3, { type: 'tri', freq: ramp(220, 440, 0.4), amp: hum }), 0, 0.35],
    [sweep(r, 0.5, 300, 3000, { q: 0.9, peak: 0.7 }), 0, 0.5],
    [chime(r, NOTES.A5, 1, 0.6), 0.3, 0.25],
    [chime(r, NOTES.E6, 0.95, 0.5), 0.33, 0.2],
  ]);
  return masterStage(reverb(mix, { size: 0.8, mix: 0.3, tail: 0.7 }));
}

function bugleNote(f: number, d: number): Samples {
  // A vibrato of 0.4 percent, nearly 6 times a second.
  const note = osc(d, { type: 'saw', freq: (t) => f * (1 + 0.004 * Math.sin(36 * t)) });
  // The second saw is half a percent higher and drifts against the first, about one beat a second
  // at 196 Hertz, which sounds like more than one player.
  mixInto(note, osc(d, { type: 'saw', freq: 1.005 * f }), 0, 0.6);
  // The filter opens within 80 ms and closes slowly, so a note is brightest near its start; a
  // longer note closes more slowly.
  const brass = (t: number): number => 500 + 2300 * Math.min(1, t / 0.08) * Math.exp(-t / (1.5 * d));
  // Falls to zero at `d`, so notes set end to end don't click where they meet.
  const lips = (t: number): number =>
    Math.min(1, t / 0.03) * Math.min(1, (d - t) / 0.06) * (0.85 + 0.15 * Math.sin(34 * t));
  return applyEnv(biquad(note, 'lp', brass, 1.2), lips);
}

function marsBorusu(): Samples {
  // Three short notes follow each other without a gap; the long one comes at 0.6 with a lower note
  // under it. Nothing is drawn by chance, so every rendering is the same.
  const call = mixLayers(1.7, [
    [bugleNote(196, 0.2), 0, 0.8],
    [bugleNote(261.63, 0.2), 0.2, 0.85],
    [bugleNote(329.63, 0.2), 0.4, 0.9],
    [bugleNote(392, 0.75), 0.6, 1],
    [bugleNote(261.63, 0.75), 0.6, 0.5],
  ]);
  return masterStage(reverb(call, { size: 0.7, mix: 0.25, tail: 0.7 }));
}

// Shadow

function golgeGecis(r: Random): Samples {
  // Swells with the square of the time and breaks off within the last 30 ms: the sound is sucked
  // away. It passes 1 slightly, to about 1.07 at 0.57 seconds.
  const gone = (t: number): number => (t / 0.55) ** 2 * Math.min(1, (0.6 - t) / 0.03);
  const mix = mixLayers(0.65, [
    [air(r, 0.6, 'pink', ['bp', ramp(420, 2900, 0.55), 2], gone), 0, 1.7],
    [osc(0.6, { freq: ramp(90, 340, 0.55), amp: gone }), 0, 0.5],
  ]);
  return masterStage(reverb(mix, { size: 0.85, mix: 0.3, tail: 0.4 }));
}

function golgeBelirme(r: Random): Samples {
  // The reverse of the way into the shadow: loud at once, then fading while the band of air sinks.
  const here = attackDecay(0.008, 0.16);
  // The two low tones are a semitone apart and rub against each other, about 9 beats a second.
  const mix = mixLayers(0.8, [
    [air(r, 0.7, 'pink', ['bp', ramp(2300, 240, 0.4), 2.2], here), 0, 1.8],
    [osc(0.8, { freq: 155.6, amp: attackDecay(0.02, 0.22) }), 0, 0.45],
    [osc(0.8, { freq: 164.8, amp: attackDecay(0.02, 0.22) }), 0, 0.45],
    [thump(120, 45, 0.07), 0, 0.5],
  ]);
  return masterStage(reverb(mix, { size: 0.85, mix: 0.35, tail: 0.6 }));
}

function olumSarj(r: Random): Samples {
  const pitch = ramp(55, 110, 0.95);
  // Both branches give 1 at 0.93, so there is no jump; after that it falls to zero at 1 second,
  // the length of the voices.
  const rise = (t: number): number => (t < 0.93 ? (t / 0.93) ** 1.3 : Math.max(0, 1 - (t - 0.93) / 0.07));
  // One saw is 1.2 percent higher, for slow beats that quicken as the pitch climbs; the square
  // lies a fifth above.
  const voices = mixLayers(1, [
    [osc(1, { type: 'saw', freq: pitch }), 0, 1],
    [osc(1, { type: 'saw', freq: (t) => 1.012 * pitch(t) }), 0, 1],
    [osc(1, { type: 'square', pw: 0.3, freq: (t) => 1.5 * pitch(t) }), 0, 0.3],
  ]);
  const dark = biquad(voices, 'lp', ramp(300, 2400, 0.95), 3);
  // The swell comes after `saturate`, so the tone is equally rough when soft and when loud. The
  // tremolo quickens from 4 to 18 beats a second as the power gathers.
  const tone = applyEnv(saturate(tremolo(dark, ramp(4, 18, 1), 0.6), 1.8), rise);
  const hiss = biquad(noise(1, { r }), 'bp', ramp(700, 1600, 1), 3);
  mixInto(tone, applyEnv(tremolo(hiss, 9, 0.7), rise), 0, 0.5);
  return masterStage(reverb(tone, { size: 0.7, mix: 0.25, tail: 0.6 }));
}

// Fire

function atesTopu(r: Random): Samples {
  const burn = (t: number): number => Math.min(1, t / 0.03) * Math.exp(-t / 0.26);
  // The flutter is laid on the noise before it is filtered, so the band rounds off its edges.
  const flames = applyEnv(noise(0.85, { color: 'brown', r }), wander(r, 22, 0.3, 1.3));
  return masterStage(
    mixLayers(0.85, [
      [thump(150, 58, 0.08), 0, 0.8],
      [applyEnv(biquad(flames, 'bp', ramp(380, 900, 0.6), 0.7), burn), 0, 2.4],
      [air(r, 0.8, 'pink', ['bp', ramp(900, 2600, 0.5), 1.2], burn), 0, 0.5],
    ]),
  );
}

function atesPatlama(r: Random): Samples {
  const burn = (t: number): number => Math.min(1, t / 0.02) * Math.exp(-t / 0.42);
  // The blow and the burst of air are over soon, while roar and sparks share the slower `burn`.
  // The sparks start 0.1 later and end with the mix at 1.5 seconds.
  const mix = mixLayers(1.5, [
    [thump(120, 42, 0.12), 0, 0.6],
    [applyEnv(roar(r, 1.5, 320, 1400), burn), 0, 1.8],
    [air(r, 0.6, 'pink', ['lp', ramp(5200, 500, 0.3), 0.8], attackDecay(0.002, 0.12)), 0, 1],
    [grit(r, 1.4, 260, ['bp', wander(r, 6, 1800, 4200), 1.2], burn), 0.1, 0.9],
  ]);
  return masterStage(reverb(mix, { size: 0.75, mix: 0.2, tail: 0.5 }));
}

function atesTutusma(r: Random): Samples {
  // Squared, so the fire hesitates first: a quarter of the strength at 0.07 seconds, all of it at
  // 0.14. The sparks set in at 0.12, just before the flames are highest.
  const catches = (t: number): number => Math.min(1, (t / 0.14) ** 2) * Math.exp(-Math.max(0, t - 0.14) / 0.13);
  return masterStage(
    mixLayers(0.7, [
      [air(r, 0.7, 'pink', ['bp', ramp(350, 2100, 0.25), 0.9], catches), 0, 1.6],
      [air(r, 0.7, 'brown', ['lp', 500, 0.8], catches), 0, 1],
      [grit(r, 0.55, 240, ['hp', 2400, 0.8], (t) => Math.exp(-t / 0.2)), 0.12, 0.8],
    ]),
  );
}

/**
 * Dense clicks, 500 in half a second, run together into a sizzle. No room is added, so the sound
 * stays short and close.
 */
const yanmaHasar = (r: Random): Samples =>
  masterStage(
    mixLayers(0.55, [
      [air(r, 0.55, 'white', ['hp', 4300, 0.8], (t) => Math.min(1, t / 0.02) * Math.exp(-t / 0.15)), 0, 0.5],
      [grit(r, 0.5, 1000, ['bp', 3400, 1.1], (t) => Math.exp(-t / 0.16)), 0, 1.4],
    ]),
  );

function meteorDusus(r: Random): Samples {
  // Comes nearer slowly at first: about 0.29 at half of the 1.35 seconds. It holds at 1 and drops
  // within the last 80 ms, which leaves the blow itself to another sound.
  const near = (t: number): number => Math.min(1, (t / 1.35) ** 1.8) * Math.min(1, (1.5 - t) / 0.08);
  return masterStage(
    mixLayers(1.5, [
      [osc(1.5, { type: 'tri', freq: ramp(1350, 300, 1.5), amp: (t) => 0.4 * near(t) }), 0, 0.6],
      [applyEnv(roar(r, 1.5, 220, 620), near), 0, 1],
      [air(r, 1.5, 'pink', ['bp', ramp(3000, 700, 1.5), 1.4], near), 0, 0.8],
    ]),
  );
}

// Lightning

const crack = (r: Random, decay: number): Samples => saturate(clickBurst(r, 0.2, 'hp', 1500, 0.8, decay), 4);

function simsek(r: Random): Samples {
  // The pitch finds about 60 new places a second, too quick to be heard as a melody; it buzzes.
  const arc = osc(0.4, { type: 'saw', freq: wander(r, 60, 70, 190) });
  // The loudness may go below zero. There it turns the wave upside down, and each crossing is a
  // moment of silence, so the arc sounds torn.
  const torn = applyEnv(biquad(arc, 'bp', wander(r, 30, 1400, 3600), 1.2), wander(r, 45, -0.4, 1.2));
  const mix = mixLayers(0.75, [
    [crack(r, 0.014), 0, 1],
    [applyEnv(torn, attackDecay(0.001, 0.12)), 0.004, 1.3],
    [air(r, 0.5, 'brown', ['lp', ramp(1800, 200, 0.3), 0.8], attackDecay(0.003, 0.13)), 0.01, 1.4],
    [thump(110, 40, 0.1), 0, 0.7],
  ]);
  return masterStage(reverb(mix, { size: 0.8, mix: 0.2, tail: 0.5 }));
}

function simsekCat(r: Random): Samples {
  const mix = silence(0.3);
  for (const [at, gain] of [
    [0, 1],
    [0.035, 0.7],
    [0.06, 0.9],
    [0.11, 0.4],
  ] as const) {
    // The shift of up to 8 ms is smaller than the shortest gap of 25, so the four cracks keep
    // their order. The last buffer reaches past the end of the mix, but its crack has long died
    // away by then.
    mixInto(mix, crack(r, randBetween(r, 0.004, 0.009)), at + 0.008 * r(), gain);
  }
  return masterStage(reverb(mix, { size: 0.5, mix: 0.15, tail: 0.25 }));
}

function gokGurultusu(r: Random): Samples {
  // Start, gain and decay of each blow. Later ones decay more slowly and so roll into each other;
  // the last is cut by the end at 3 seconds, where `reverb` fades the edge.
  const rolls = [
    [0.02, 1, 0.28],
    [0.42, 0.8, 0.4],
    [0.95, 0.9, 0.45],
    [1.7, 0.5, 0.5],
  ] as const;
  // Besides the slow decay, a straight fall over the last 0.8 seconds reaches zero at 3.
  const fading = (t: number): number => Math.exp(-t / 0.9) * Math.min(1, (3 - t) / 0.8);
  const mix = mixLayers(3, [
    [air(r, 0.5, 'pink', ['lp', ramp(4200, 500, 0.3), 0.8], attackDecay(0.004, 0.09)), 0, 1.2],
    [biquad(crackle(0.5, { density: 420, r }), 'bp', 1500, 0.7), 0, 2],
    [impacts(r, 3, rolls), 0, 2],
    [air(r, 3, 'brown', ['lp', wander(r, 4, 130, 480), 0.9], fading), 0.05, 1.8],
  ]);
  return masterStage(reverb(mix, { size: 0.98, mix: 0.35, tail: 1 }));
}

// Ice and poison

function buzOlusum(r: Random): Samples {
  const grow = (t: number): number => Math.min(1, t / 0.5) * Math.min(1, (0.95 - t) / 0.1);
  const mix = mixLayers(1, [[grit(r, 0.95, 420, ['hp', ramp(2400, 6200, 0.9), 1], grow), 0, 0.8]]);
  for (let n = 0; n < 12; n++) {
    // Each splinter is 9 percent higher than the one before, from 1500 to about 3870 Hertz. The
    // spread of 4 percent is small enough that the row still climbs from step to step.
    const f0 = 1500 * 1.09 ** n * randBetween(r, 0.96, 1.04);
    const splinter = partials(0.22, { f0, ratios: [1, 1.52, 2.31], decays: 0.05, r });
    // The starts also keep their order, 60 ms apart with up to 40 of chance, and the splinters
    // grow louder from 0.2 to 0.53.
    mixInto(mix, splinter, 0.06 * n + 0.04 * r(), 0.2 + 0.03 * n);
  }
  return masterStage(reverb(mix, { size: 0.6, mix: 0.25, tail: 0.4 }));
}

function buzKirilma(r: Random): Samples {
  const mix = mixLayers(0.9, [
    [clickBurst(r, 0.12, 'hp', 3200, 0.8, 0.02), 0, 0.9],
    [thump(randBetween(r, 190, 230), 80, 0.035), 0, 0.6],
    [grit(r, 0.5, 1400, ['hp', 3500, 0.8], attackDecay(0.001, 0.12)), 0.005, 1.2],
  ]);
  // The shards fall at random within the first 0.3 seconds, most densely mixed with the grit of
  // the break; at 0.35 seconds each they end well before the mix does.
  for (let n = 0; n < 9; n++) {
    const f0 = randBetween(r, 2400, 6500);
    // Only the decay of the lowest tone varies, so some shards ring on while others just tick.
    const splinter = partials(0.35, {
      f0,
      ratios: [1, 1.52, 2.31],
      decays: [randBetween(r, 0.04, 0.12), 0.04, 0.02],
      r,
    });
    mixInto(mix, splinter, randBetween(r, 0, 0.3), randBetween(r, 0.25, 0.6));
  }
  // The filter stands before the room, so the echoes lose the sharpest highs too.
  return masterStage(reverb(biquad(mix, 'lp', 9500, 0.7), { size: 0.45, mix: 0.18, tail: 0.35 }));
}

const zehirFokurtu = (r: Random): Samples =>
  masterStage(
    mixLayers(0.95, [
      [bubbles(r, 0.95, 13, 260, 620), 0, 1],
      [air(r, 0.9, 'brown', ['lp', wander(r, 9, 200, 500), 1], (t) => Math.sin((Math.PI * t) / 0.9)), 0, 0.8],
    ]),
  );

/**
 * The keys become part of `SoundId` in the catalogue, so renaming one changes the id by which a
 * sound is asked for. `satisfies` checks every row but keeps the exact keys; a type annotation of
 * Record<string, SoundRow> would widen them to any string, and a wrong id would compile.
 */
export const MAGIC_SOUNDS = {
  olumSarj: ['buyu', 'Deadly power gathers', { gain: 0.7, limit: 1, priority: 2 }, olumSarj],
  olumCani: ['buyu', 'Death bell', { gain: 0.9, limit: 1, priority: 2, rate: 0.02 }, olumCani],
  runAktif: ['buyu', 'Burning rune', { gain: 0.6, limit: 2 }, runAktif],
  buyuParilti: ['buyu', 'Glimmer of magic', { gain: 0.5, limit: 2 }, buyuParilti],
  buyuIsabet: ['buyu', 'Spell hits', { gain: 0.75, rate: 0.08 }, buyuIsabet],
  golgeGecis: ['buyu', 'Into the shadow', { gain: 0.65, limit: 2 }, golgeGecis],
  golgeBelirme: ['buyu', 'Out of the shadow', { gain: 0.7, limit: 2 }, golgeBelirme],
  sifaCani: ['buyu', 'Healing bell', { gain: 0.55, rate: 0.01 }, sifaCani],
  buzKirilma: ['buyu', 'Ice breaks', { gain: 0.8, rate: 0.08 }, buzKirilma],
  marsBorusu: ['buyu', 'Marching horn', { gain: 0.8, limit: 1, priority: 2, rate: 0.01 }, marsBorusu],
  kubbeAcilis: ['buyu', 'Dome opens', { gain: 0.8, limit: 1, priority: 2, rate: 0.03 }, kubbeAcilis],
  atesTopu: ['buyu', 'Fireball', { gain: 0.75, rate: 0.08 }, atesTopu],
  atesPatlama: ['buyu', 'Fire explodes', { gain: 1, limit: 2, priority: 2, rate: 0.07 }, atesPatlama],
  atesTutusma: ['buyu', 'Something catches fire', { gain: 0.65, limit: 2, rate: 0.08 }, atesTutusma],
  yanmaHasar: ['buyu', 'Sizzling burn', { gain: 0.45, limit: 2, rate: 0.1 }, yanmaHasar],
  meteorDusus: ['buyu', 'Falling meteor', { gain: 0.85, limit: 2, priority: 1 }, meteorDusus],
  simsek: ['buyu', 'Lightning', { gain: 0.95, limit: 2, priority: 2, rate: 0.07 }, simsek],
  simsekCat: ['buyu', 'Crackle of lightning', { gain: 0.7, rate: 0.1 }, simsekCat],
  gokGurultusu: ['buyu', 'Thunder', { gain: 0.9, limit: 1, priority: 2, rate: 0.06 }, gokGurultusu],
  buzOlusum: ['buyu', 'Ice forms', { gain: 0.6, limit: 2 }, buzOlusum],
  zehirFokurtu: ['buyu', 'Bubbling poison', { gain: 0.6, limit: 2, rate: 0.08 }, zehirFokurtu],
} satisfies Record<string, SoundRow>;
