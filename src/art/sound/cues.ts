/** Every sound that the game itself makes, as a recipe: how loud it is, and what it is put together from. */

/** `brass` is a horn: a saw that opens with the breath and trembles a little. */
export type Wave = 'sine' | 'triangle' | 'square' | 'sawtooth' | 'brass';
/**
 * Spelled as Web Audio spells its filter types. The recipes of the beds use short forms such as
 * 'bp' instead.
 */
export type Through = 'lowpass' | 'highpass' | 'bandpass';

/**
 * What all three kinds of layer share. Both fields are optional and reach a layer through the
 * `more` argument of its helper. Times count from the start of the cue, so layers may overlap: in
 * `raid` the blows start 0.3 s apart while each horn note lasts 0.45 s.
 */
interface Timing {
  /** Seconds before it starts, and until it is loudest. */
  readonly at?: number;
  /**
   * Lies within `lasts`, and every recipe keeps it shorter: the slowest swell, in `summon`, takes
   * 0.5 s of 0.9. Recipes set it on tones and noises, not on rings, which are struck.
   */
  readonly rise?: number;
}
/** A note that dies away, or glides while it does. */
interface Tone extends Timing {
  /**
   * The tag that tells the three layers apart; checking it narrows a Layer to its own fields.
   */
  readonly kind: 'tone';
  /**
   * The pitch at the start. Where there is a sweep the note ends at `hertz + sweep`: in `zap` 1700
   * - 1450 leaves 250. A falling sweep must stay smaller than the pitch, or the note would pass
   * through zero.
   */
  readonly hertz: number;
  /**
   * Seconds, counted from the layer's own start, so a layer is over at `at + lasts`. The cue has
   * to be long enough for the latest of these.
   */
  readonly lasts: number;
  /**
   * The first four are also names of Web Audio oscillators; 'brass' is not, and has to be built by
   * whoever renders the tone.
   */
  readonly wave: Wave;
  /**
   * A plain factor, not decibels. The finished cue is held to its `level` by the tests, so gains
   * set the balance between layers rather than the final loudness.
   */
  readonly gain: number;
  /** Hertz that it has gained or lost at its end. */
  readonly sweep?: number;
  /** Up to so many Hertz are added by chance. */
  readonly stray?: number;
}
/** A burst of noise through a filter. */
interface Noise extends Timing {
  readonly kind: 'noise';
  /**
   * Seconds. Very short bursts serve as the blow at the front of a sound, such as 0.012 in
   * `click`; long ones carry wind, fire or a crowd, up to 2.2 in `kupDusk`.
   */
  readonly lasts: number;
  readonly gain: number;
  /**
   * Where the filter sits, not a pitch: the corner of a lowpass or highpass, the middle of a
   * bandpass.
   */
  readonly hertz: number;
  /**
   * The recipes name a filter only by way of `high` and `band`; where neither is given, the choice
   * is left to the renderer.
   */
  readonly through?: Through;
}
/** Struck metal, glass or wood: partials that ring on after the blow. */
interface Ring extends Timing {
  readonly kind: 'ring';
  /**
   * The pitch that each ratio multiplies. The highest partial is this times the largest ratio: the
   * last ring of `kupRare` reaches 2637 * 5.4, about 14240 Hz, so there is little room above it.
   */
  readonly hertz: number;
  readonly lasts: number;
  readonly gain: number;
  /**
   * Factors of `hertz`, not pitches. Read-only, because the constant lists below are shared by
   * many recipes and wouldn't fit a mutable array.
   */
  readonly ratios: readonly number[];
  /**
   * In hertz, like that of a tone, not a share of the pitch: 300 is a tenth of a ring at 3000 but
   * would be most of one at 440.
   */
  readonly stray?: number;
}
/**
 * A new kind needs its own tag here, a helper below, and a branch wherever layers are rendered.
 */
export type Layer = Tone | Noise | Ring;

/**
 * The finished form of a recipe, as `cue` returns it. The tests want the rendered sound within 2
 * decibels of `level`, with no sample beyond 0.9, so a spiky recipe with a high level can fail on
 * its peak alone.
 */
interface Cue {
  /** Decibels of its loudest moment; 0 would be as loud as can be. */
  readonly level: number;
  /**
   * Flat and in the order written. When a layer sounds is decided by its `at`, not by its place in
   * the list.
   */
  readonly layers: readonly Layer[];
  /** How much of a hall is heard around it, 0 to 1. */
  readonly hall: number;
}

/**
 * Hardly any whole multiples, which is what makes a sound metallic instead of a clear note. A ring
 * at 3050 has partials at 3050, 4331, 6283 and about 7960 Hz.
 */
const COIN = [1, 1.42, 2.06, 2.61] as const;
/**
 * Five uneven partials, closer together than those of BELL, for a harsher clash. Changing them
 * alters every cue that strikes a blade, from `melee` to `mechBoom`.
 */
const BLADE = [1, 1.47, 2.09, 2.56, 3.4] as const;
/**
 * The octave at 2 supports the pitch, so melodies can be played on it, as in `level` and
 * `keepStone`; 2.76 and 5.4 add the metal.
 */
const BELL = [1, 2, 2.76, 5.4] as const;
/**
 * Few partials, set wide apart. The rings that use it last 0.3 s or less, since wood doesn't sing
 * on.
 */
const WOOD = [1, 2.3, 3.9] as const;
/** The great bell: its hum, its strike note and what beats against it. */
const TOWER = [0.5, 1, 1.19, 1.5, 2, 2.76, 5.4] as const;

/**
 * Takes single layers and the lists that `each` returns side by side, and flattens them by one
 * step: the single `each` in `build` gives three layers for each of three notes, so nine in a row.
 * One step is enough, because `each` has already flattened its own. Without `hall` a cue stays
 * dry.
 */
const cue = (level: number, layers: readonly (Layer | readonly Layer[])[], hall = 0): Cue => ({
  level,
  layers: layers.flat() as Layer[],
  hall,
});
/**
 * `more` is spread last, so it adds timing, sweep or stray and would also win over the arguments
 * before it. It can't turn the layer into another kind, since its `kind` may only be 'tone'.
 */
const tone = (hertz: number, lasts: number, wave: Wave, gain: number, more: Partial<Tone> = {}): Tone => ({
  kind: 'tone',
  hertz,
  lasts,
  wave,
  gain,
  ...more,
});
/**
 * Mind the order: length, gain, then hertz, while `tone` and `ring` begin with hertz. All three
 * are numbers, so a mix-up compiles: noise(0.03, 0.06, 1800) is 30 ms at gain 0.06 around 1800 Hz.
 */
const noise = (lasts: number, gain: number, hertz: number, more: Partial<Noise> = {}): Noise => ({
  kind: 'noise',
  lasts,
  gain,
  hertz,
  ...more,
});
/**
 * Hertz, length, gain, then the ratios. The list is required, as it decides what the thing struck
 * is made of; one-off materials are written in place, like the six partials of `clang`.
 */
const ring = (
  hertz: number,
  lasts: number,
  gain: number,
  ratios: readonly number[],
  more: Partial<Ring> = {},
): Ring => ({ kind: 'ring', hertz, lasts, gain, ratios, ...more });

/** The same kind of layer again and again, one step later each time. */
const each = <T>(list: readonly T[], step: number, make: (one: T, at: number, i: number) => Layer | Layer[]): Layer[] =>
  list.flatMap((one, i) => make(one, i * step, i));
/**
 * Passed as it stands when nothing else is set, or spread next to timing, as in { ...high, at: 0.6
 * }. Without `as const` the value would widen to string and no longer fit Through.
 */
const high = { through: 'highpass' } as const;
/**
 * Used in the same two ways as `high`. Spreading makes a new object, so the timing of one layer
 * never ends up in another.
 */
const band = { through: 'bandpass' } as const;

/**
 * A short tap at a given pitch with its octave 10 ms behind: tick(523) sounds 523 and then 1046
 * Hz, and all is over after 0.09 s. Level and noise are the same for every pitch, so the eight
 * steps that use it differ in nothing but their note.
 */
const tick = (hertz: number): Cue =>
  cue(-24, [
    tone(hertz, 0.09, 'triangle', 0.035),
    tone(2 * hertz, 0.05, 'sine', 0.012, { at: 0.01 }),
    noise(0.03, 0.03, 3200),
  ]);

/**
 * `satisfies` checks each recipe against Cue yet keeps the exact keys, from which CueName is
 * drawn. Levels run from -27 for `click` to -10 for `boss` and `mechBoom`. Layers made by `each`
 * are often timed against single ones: in `win` the sixth note starts at 5 * 0.12 = 0.6 s, just
 * when the noise comes in, and rings until 1.5 s. A step of 0 means that the list holds the times
 * itself, as in `gold`, or that everything sounds at once, as in `mechSlash`.
 */
export const CUES = {
  // The interface and the market
  click: cue(-27, [tone(800, 0.035, 'triangle', 0.05), noise(0.012, 0.04, 2600, band)]),
  error: cue(-19, [
    tone(160, 0.15, 'square', 0.08, { sweep: -40 }),
    tone(121, 0.2, 'square', 0.07, { at: 0.1, sweep: -30 }),
  ]),
  build: cue(-17, [
    each([400, 600, 900], 0.13, (hertz, at) => [
      noise(0.09, 0.16, 900, { at }),
      ring(hertz, 0.12, 0.12, WOOD, { at }),
      tone(130, 0.08, 'sine', 0.12, { at, sweep: -50 }),
    ]),
  ]),
  buy: cue(-19, [
    noise(0.03, 0.06, 1800, band),
    ring(1000, 0.1, 0.06, BELL, { at: 0.02 }),
    ring(1500, 0.4, 0.08, BELL, { at: 0.09 }),
  ]),
  coin: cue(-21, [ring(3050, 0.12, 0.05, COIN, { stray: 300 }), ring(3900, 0.3, 0.06, COIN, { at: 0.055 })]),
  gold: cue(-18, [
    each([0, 0.05, 0.09, 0.16, 0.2, 0.27, 0.36], 0, (at, _, i) =>
      ring(2900 + 170 * (i % 4), 0.24, 0.05, COIN, { at, stray: 900 }),
    ),
  ]),
  level: cue(
    -15,
    [
      each([523, 659, 784, 1046], 0.07, (hertz, at, i) => [
        tone(hertz, i === 3 ? 0.5 : 0.16, 'triangle', 0.08, { at }),
        ring(2 * hertz, 0.5, 0.03, BELL, { at }),
      ]),
    ],
    0.25,
  ),
  win: cue(
    -13,
    [
      each([523, 659, 784, 1046, 784, 1046], 0.12, (hertz, at, i) => [
        tone(hertz, i === 5 ? 0.9 : 0.24, 'brass', 0.08, { at, rise: 0.02 }),
        tone(hertz / 2, i === 5 ? 0.9 : 0.24, 'triangle', 0.05, { at }),
      ]),
      noise(0.5, 0.03, 6000, { ...high, at: 0.6 }),
    ],
    0.3,
  ),
  lose: cue(
    -15,
    [
      each([392, 349, 311, 262], 0.15, (hertz, at, i) =>
        tone(hertz, i === 3 ? 0.9 : 0.3, 'triangle', 0.1, { at, rise: 0.015 }),
      ),
      tone(131, 1.1, 'sine', 0.09, { at: 0.45, rise: 0.03 }),
    ],
    0.35,
  ),

  // Fights
  shoot: cue(-22, [
    noise(0.035, 0.09, 2400, band),
    ring(330, 0.1, 0.06, [1, 2.02, 3.05], { stray: 60 }),
    tone(900, 0.07, 'triangle', 0.03, { sweep: -500, stray: 300 }),
  ]),
  melee: cue(-21, [
    noise(0.06, 0.1, 2500),
    ring(1750, 0.16, 0.04, BLADE, { stray: 350 }),
    tone(190, 0.06, 'sine', 0.06, { sweep: -80 }),
  ]),
  hit: cue(-20, [tone(300, 0.06, 'triangle', 0.09, { sweep: -150, stray: 100 }), noise(0.05, 0.12, 1100)]),
  kill: cue(-18, [
    noise(0.12, 0.1, 1000),
    each([0, 1, 2], 0.028, (_, at) => noise(0.02, 0.24, 2700, { ...band, at })),
    tone(500, 0.1, 'triangle', 0.06, { sweep: 400, stray: 200 }),
    tone(170, 0.1, 'sine', 0.08, { sweep: -80 }),
  ]),
  heal: cue(
    -19,
    [
      tone(600, 0.22, 'sine', 0.1, { sweep: 200, rise: 0.03 }),
      tone(900, 0.3, 'sine', 0.08, { sweep: 200, at: 0.08, rise: 0.03 }),
      ring(1800, 0.4, 0.015, BELL, { at: 0.16 }),
    ],
    0.3,
  ),
  skill: cue(
    -18,
    [
      tone(420, 0.24, 'triangle', 0.07, { sweep: 520, rise: 0.02 }),
      noise(0.2, 0.07, 2600, { ...band, at: 0.03, rise: 0.05 }),
      ring(1880, 0.3, 0.02, BELL, { at: 0.18 }),
    ],
    0.15,
  ),
  explode: cue(-13, [noise(0.05, 0.2, 5000), noise(0.5, 0.4, 600), tone(90, 0.35, 'sine', 0.25, { sweep: -50 })], 0.25),
  zap: cue(-18, [
    noise(0.08, 0.09, 5000, high),
    tone(1700, 0.13, 'sawtooth', 0.05, { sweep: -1450 }),
    each([0, 0.03, 0.05, 0.09], 0, (at) => noise(0.012, 0.12, 3200, { ...band, at })),
  ]),
  warp: cue(
    -15,
    [
      noise(0.7, 0.06, 1800, { ...band, rise: 0.25 }),
      tone(240, 0.75, 'sine', 0.07, { sweep: 720, rise: 0.2 }),
      tone(360, 0.65, 'triangle', 0.03, { sweep: 1080, at: 0.06, rise: 0.2 }),
      each([1568, 1976, 2349], 0.07, (hertz, at) => ring(hertz, 0.5, 0.025, BELL, { at: 0.28 + at })),
    ],
    0.4,
  ),
  death: cue(
    -17,
    [
      each([400, 300, 200], 0.12, (hertz, at) =>
        tone(hertz, 0.28, 'triangle', 0.1, { sweep: -0.2 * hertz, at, rise: 0.02 }),
      ),
      noise(0.2, 0.14, 400, { at: 0.42 }),
      tone(80, 0.2, 'sine', 0.14, { at: 0.42, sweep: -30 }),
    ],
    0.2,
  ),
  whoosh: cue(-21, [
    noise(0.28, 0.12, 900, { ...band, rise: 0.1 }),
    noise(0.2, 0.08, 2400, { ...band, at: 0.05, rise: 0.08 }),
  ]),
  reap: cue(
    -17,
    [
      noise(0.35, 0.12, 1400, { ...band, rise: 0.06 }),
      tone(880, 0.4, 'sine', 0.035, { sweep: -500, at: 0.05 }),
      tone(1320, 0.3, 'sine', 0.02, { sweep: -700, at: 0.08 }),
      ring(2100, 0.35, 0.03, BLADE, { at: 0.07 }),
    ],
    0.2,
  ),
  slam: cue(
    -12,
    [
      noise(0.6, 0.38, 300),
      noise(0.3, 0.34, 1100),
      tone(60, 0.6, 'sine', 0.22, { sweep: -30 }),
      noise(0.15, 0.16, 1800, { at: 0.01 }),
    ],
    0.2,
  ),
  thud: cue(-20, [noise(0.16, 0.2, 500), noise(0.07, 0.12, 900, band), tone(120, 0.14, 'sine', 0.09, { sweep: -50 })]),
  bite: cue(-18, [
    noise(0.05, 0.16, 1600, band),
    noise(0.07, 0.2, 2600, { ...band, at: 0.055 }),
    tone(180, 0.12, 'square', 0.05, { sweep: -90, at: 0.05 }),
  ]),
  clang: cue(
    -18,
    [
      ring(620, 0.5, 0.05, [1, 1.41, 1.93, 2.51, 3.3, 4.1], { stray: 130 }),
      tone(2350, 0.22, 'triangle', 0.03, { sweep: -260, stray: 500 }),
      noise(0.03, 0.12, 3600, high),
    ],
    0.1,
  ),
  crowd: cue(
    -17,
    [
      noise(1.8, 0.1, 900, { ...band, rise: 0.4 }),
      noise(1.4, 0.07, 2200, { ...band, at: 0.15, rise: 0.3 }),
      each([0, 1, 2, 3, 4, 5], 0.17, (_, at) =>
        tone(310, 0.5, 'sawtooth', 0.012, { at, rise: 0.12, sweep: 60, stray: 260 }),
      ),
      each([0, 1, 2], 0.3, (_, at) =>
        tone(1700, 0.25, 'sine', 0.02, { sweep: 500, at: 0.2 + at, stray: 500, rise: 0.04 }),
      ),
    ],
    0.3,
  ),
  warCry: cue(
    -14,
    [
      noise(1.5, 0.13, 480, { ...band, rise: 0.15 }),
      noise(1.2, 0.07, 1150, { ...band, at: 0.1, rise: 0.15 }),
      each([196, 208, 233, 262, 147, 156], 0.05, (hertz, at) =>
        tone(hertz, 1.3, 'sawtooth', 0.03, { sweep: 45, at, rise: 0.12 }),
      ),
    ],
    0.3,
  ),
  breath: cue(
    -13,
    [
      noise(0.9, 0.28, 900, { rise: 0.12 }),
      noise(0.7, 0.15, 3000, { at: 0.1, rise: 0.15 }),
      tone(110, 0.8, 'sawtooth', 0.1, { sweep: -60, rise: 0.08 }),
    ],
    0.15,
  ),
  shield: cue(
    -16,
    [
      each([1318, 1568, 1976], 0.06, (hertz, at) => tone(hertz, 0.5, 'sine', 0.05, { sweep: 200, at })),
      ring(440, 0.3, 0.06, BLADE),
      noise(0.3, 0.04, 6000, high),
    ],
    0.25,
  ),
  summon: cue(
    -15,
    [
      tone(300, 0.9, 'sine', 0.08, { sweep: -220, rise: 0.1 }),
      tone(450, 0.9, 'sine', 0.05, { sweep: -330, at: 0.15, rise: 0.1 }),
      tone(155, 1, 'sawtooth', 0.02, { at: 0.2, rise: 0.4 }),
      noise(0.9, 0.05, 700, { ...band, rise: 0.5 }),
    ],
    0.45,
  ),
  roar: cue(
    -11,
    [
      tone(70, 1.2, 'sawtooth', 0.25, { sweep: 40, rise: 0.08 }),
      tone(104, 1.1, 'sawtooth', 0.12, { sweep: -30, rise: 0.1 }),
      noise(1, 0.3, 640, { ...band, rise: 0.08 }),
      noise(0.7, 0.1, 1900, { ...band, at: 0.05, rise: 0.1 }),
    ],
    0.3,
  ),
  missile: cue(-17, [
    noise(0.35, 0.1, 1800, { ...band, rise: 0.03 }),
    noise(0.45, 0.07, 600, { at: 0.04 }),
    tone(320, 0.45, 'sawtooth', 0.022, { sweep: 900, at: 0.02, rise: 0.05 }),
  ]),

  // Alarms, and what the whole city hears
  raid: cue(
    -11,
    [
      each([392, 330, 392, 330], 0.3, (hertz, at) => [
        tone(hertz, 0.45, 'brass', 0.09, { at, rise: 0.03 }),
        tone(hertz / 2, 0.45, 'brass', 0.06, { at, rise: 0.03 }),
        tone(75, 0.3, 'sine', 0.12, { at, sweep: -25 }),
      ]),
    ],
    0.3,
  ),
  boss: cue(
    -10,
    [
      tone(80, 1.4, 'sawtooth', 0.22, { sweep: -30, rise: 0.12 }),
      tone(120, 1.3, 'square', 0.08, { sweep: -40, at: 0.1, rise: 0.1 }),
      tone(56, 0.9, 'sine', 0.3, { sweep: -22 }),
      noise(0.5, 0.22, 380),
      tone(170, 1.2, 'brass', 0.08, { at: 0.25, rise: 0.3, sweep: -50 }),
    ],
    0.4,
  ),
  horn: cue(
    -13,
    [tone(220, 1, 'brass', 0.1, { rise: 0.07 }), tone(330, 0.95, 'brass', 0.07, { at: 0.05, rise: 0.09 })],
    0.35,
  ),
  bell: cue(
    -13,
    [
      each([392, 392, 392], 0.75, (hertz, at) => [
        ring(hertz, 2.6, 0.08, TOWER, { at }),
        noise(0.04, 0.05, 2600, { ...high, at }),
      ]),
    ],
    0.25,
  ),
  warDrum: cue(
    -13,
    [
      tone(70, 0.42, 'sine', 0.13, { sweep: -22 }),
      tone(140, 0.18, 'triangle', 0.07, { sweep: -50 }),
      noise(0.09, 0.14, 700),
    ],
    0.2,
  ),
  warDrumLo: cue(
    -18,
    [
      tone(88, 0.26, 'sine', 0.07, { sweep: -24 }),
      tone(176, 0.1, 'triangle', 0.03, { sweep: -60 }),
      noise(0.05, 0.05, 380),
    ],
    0.2,
  ),

  // Machines and mines
  mechGun: cue(-17, [
    each([0, 1, 2, 3, 4], 0.055, (_, at) => [
      noise(0.045, 0.1, 2600, { ...band, at }),
      tone(180, 0.04, 'square', 0.025, { sweep: -60, at }),
    ]),
  ]),
  mechFlame: cue(-16, [
    noise(0.6, 0.14, 700, { rise: 0.05 }),
    noise(0.5, 0.07, 2400, { ...band, at: 0.05, rise: 0.08 }),
  ]),
  mechPunch: cue(-14, [
    noise(0.12, 0.2, 700),
    tone(70, 0.22, 'sine', 0.22, { sweep: -30 }),
    tone(140, 0.14, 'square', 0.06, { sweep: -60 }),
    ring(480, 0.3, 0.06, [1, 1.41, 1.93, 2.51], { at: 0.01 }),
  ]),
  mechSlash: cue(
    -15,
    [
      noise(0.08, 0.14, 3200, high),
      noise(0.1, 0.16, 900, { at: 0.01 }),
      tone(95, 0.18, 'sine', 0.16, { sweep: -30 }),
      each([2350, 3120, 4180], 0, (hertz) => tone(hertz, 0.4, 'triangle', 0.035, { sweep: -40, at: 0.01 })),
    ],
    0.1,
  ),
  mechJet: cue(-15, [
    noise(1.1, 0.16, 500, { rise: 0.15 }),
    noise(0.9, 0.07, 2600, { ...band, at: 0.05, rise: 0.15 }),
    tone(48, 1.1, 'sawtooth', 0.06, { sweep: 30, rise: 0.1 }),
  ]),
  mechStomp: cue(
    -13,
    [
      noise(0.45, 0.32, 400),
      tone(52, 0.5, 'sine', 0.2, { sweep: -20 }),
      ring(300, 0.35, 0.16, [1, 1.41, 1.93, 2.51]),
      tone(2200, 0.2, 'triangle', 0.02, { sweep: -900, at: 0.02 }),
    ],
    0.1,
  ),
  mechBoom: cue(
    -10,
    [
      noise(0.05, 0.35, 4500),
      noise(0.9, 0.4, 500),
      tone(55, 0.9, 'sine', 0.32, { sweep: -30 }),
      noise(0.5, 0.1, 3000, { ...high, at: 0.08 }),
      each([700, 520, 380], 0.12, (hertz, at) => ring(hertz, 0.3, 0.05, BLADE, { at: 0.25 + at })),
    ],
    0.35,
  ),
  mechSteam: cue(-20, [
    noise(0.55, 0.07, 5200, { ...high, rise: 0.02 }),
    tone(520, 0.3, 'sine', 0.02, { sweep: 260, at: 0.05, rise: 0.05 }),
  ]),
  mechStart: cue(-15, [
    tone(60, 0.9, 'sawtooth', 0.08, { sweep: 50, rise: 0.2 }),
    noise(0.6, 0.12, 400, { at: 0.15 }),
    each([0, 1, 2], 0.2, (_, at) => [
      noise(0.08, 0.14, 1200, { at: 0.35 + at }),
      ring(420, 0.12, 0.05, [1, 1.41, 1.93], { at: 0.35 + at }),
    ]),
    noise(0.6, 0.06, 5200, { ...high, at: 0.6 }),
  ]),
  mechDrill: cue(-18, [
    noise(0.5, 0.06, 1700, { ...band, rise: 0.04 }),
    noise(0.45, 0.05, 420),
    tone(92, 0.5, 'sawtooth', 0.05, { sweep: 8, stray: 10, rise: 0.04 }),
    tone(1380, 0.5, 'sawtooth', 0.008, { sweep: 120, rise: 0.05 }),
  ]),
  pickHit: cue(
    -21,
    [
      ring(2300, 0.12, 0.05, [1, 1.7, 2.6], { stray: 500 }),
      noise(0.05, 0.12, 1500),
      tone(160, 0.07, 'sine', 0.05, { sweep: -60 }),
    ],
    0.15,
  ),

  // The war for the keeps
  keepGate: cue(
    -11,
    [
      noise(0.9, 0.35, 380),
      tone(55, 0.9, 'sine', 0.3, { sweep: -25 }),
      noise(0.35, 0.14, 2400, { at: 0.12 }),
      each([95, 140, 210], 0.06, (hertz, at) => ring(hertz, 0.3, 0.12, WOOD, { at })),
    ],
    0.3,
  ),
  keepStone: cue(
    -11,
    [
      each([2093, 1568, 1319, 1047, 784], 0.07, (hertz, at) => ring(hertz, 0.9, 0.06, BELL, { at })),
      noise(0.6, 0.06, 5000, high),
      tone(65, 1, 'sine', 0.2, { sweep: -20 }),
    ],
    0.4,
  ),
  keepHorn: cue(
    -11,
    [
      tone(147, 1.15, 'brass', 0.1, { rise: 0.1 }),
      tone(110, 1.15, 'brass', 0.08, { rise: 0.1 }),
      tone(196, 1.7, 'brass', 0.1, { sweep: 8, at: 1.15, rise: 0.12 }),
      tone(147, 1.7, 'brass', 0.07, { sweep: 6, at: 1.15, rise: 0.12 }),
    ],
    0.45,
  ),

  // The Cube Realm
  kupTick0: tick(523),
  kupTick1: tick(587),
  kupTick2: tick(659),
  kupTick3: tick(784),
  kupTick4: tick(880),
  kupTick5: tick(1047),
  kupTick6: tick(1175),
  kupTick7: tick(1319),
  kupFloor: cue(
    -16,
    [
      each([784, 988, 1175, 1568], 0.09, (hertz, at, i) =>
        tone(hertz, i === 3 ? 0.45 : 0.16, 'triangle', 0.05, { at }),
      ),
    ],
    0.2,
  ),
  kupDawn: cue(
    -15,
    [
      tone(660, 0.18, 'square', 0.035, { sweep: 220, rise: 0.02 }),
      tone(880, 0.22, 'square', 0.04, { sweep: 260, at: 0.2, rise: 0.02 }),
      tone(1100, 0.55, 'square', 0.035, { sweep: -180, at: 0.45, rise: 0.02 }),
      each([523, 659, 784], 0.12, (hertz, at) => tone(hertz, 0.9, 'sine', 0.03, { at: 0.3 + at, rise: 0.05 })),
    ],
    0.25,
  ),
  kupDusk: cue(
    -14,
    [
      noise(2.2, 0.12, 220, { rise: 0.3 }),
      tone(55, 2.4, 'sine', 0.14, { sweep: -12, rise: 0.2 }),
      tone(82, 2, 'sawtooth', 0.04, { sweep: -20, at: 0.3, rise: 0.3 }),
      ring(196, 2, 0.03, TOWER, { at: 0.4 }),
    ],
    0.4,
  ),
  kupGrowl: cue(-18, [
    noise(0.9, 0.06, 260, { rise: 0.1 }),
    tone(62, 0.9, 'sawtooth', 0.05, { sweep: -22, stray: 14, rise: 0.1 }),
    noise(0.7, 0.05, 520, { ...band, rise: 0.15 }),
  ]),
  kupRare: cue(
    -16,
    [
      each([1046, 1318, 1568, 2093, 2637], 0.07, (hertz, at) => ring(hertz, 0.6, 0.035, BELL, { at })),
      noise(0.6, 0.01, 3000, high),
    ],
    0.35,
  ),
} satisfies Record<string, Cue>;

/** A name without a recipe doesn't compile. */
export type CueName = keyof typeof CUES;
/**
 * Object.keys is typed as plain strings, hence the cast. The names come in the order written
 * above, and a new recipe is listed, and so tested, without further work.
 */
export const CUE_NAMES = Object.keys(CUES) as CueName[];
/**
 * Narrows a loose string before it is used to look up a recipe. Only own keys count, so
 * 'constructor' is refused although every object inherits it.
 */
export const isCue = (name: string): name is CueName => Object.hasOwn(CUES, name);
