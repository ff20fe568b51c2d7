/** Every sound of the game as a recipe: tones and noise that rise or fall while they fade. */

export interface Layer {
  /** A tone's form, or noise through a filter. */
  readonly kind: OscillatorType | 'noise';
  /** Hertz at the beginning and at the end. */
  readonly from: number;
  /**
   * Left out, the pitch stays at `from`. The mixer glides there exponentially, so it has to be
   * above zero, and the glide takes the whole of `rise` and `fade`.
   */
  readonly to?: number;
  /**
   * The peak, before the mixer lowers it for distance. Layers that sound together add up: `slam`
   * starts with peaks of 0.6, 0.3 and 0.4.
   */
  readonly gain: number;
  /** Seconds: before it starts, until it is loudest, until it is gone. */
  readonly after?: number;
  /**
   * Left out, the mixer takes 0.004 seconds, which is heard as a stroke; the long rises make a
   * sound swell, like the 0.3 of `breath`.
   */
  readonly rise?: number;
  /**
   * Counted from the loudest moment, not from the start: a layer is gone after `after` + `rise` +
   * `fade`. The second call of `raid` ends at 0.7 + 0.06 + 0.8 = 1.56 seconds.
   */
  readonly fade: number;
}

/**
 * `more` is spread last, so it can replace the triangle too, as `bell` does with a sine.
 */
const tone = (from: number, fade: number, gain: number, more: Partial<Layer> = {}): Layer => ({
  kind: 'triangle',
  from,
  fade,
  gain,
  ...more,
});
/**
 * Here `from` and `to` move the middle of a band-pass filter, so they set how dark or bright the
 * noise is rather than a note.
 */
const noise = (from: number, fade: number, gain: number, more: Partial<Layer> = {}): Layer => ({
  kind: 'noise',
  from,
  fade,
  gain,
  ...more,
});

/** Notes one after the other. */
const tune = (notes: readonly number[], step: number, fade: number, gain: number): Layer[] =>
  notes.flatMap((hertz, i) => [
    tone(hertz, fade, gain, { after: i * step }),
    tone(2 * hertz, fade * 0.6, gain * 0.35, { after: i * step, kind: 'sine' }),
  ]);

/**
 * A low sine that falls an octave, under a short knock of noise two octaves above it. `drum(90,
 * 0.6)` falls from 90 to 45 Hz in about half a second, with noise around 360 Hz at half the gain.
 */
const drum = (hertz: number, gain: number): Layer[] => [
  tone(hertz, 0.5, gain, { kind: 'sine', to: hertz * 0.5 }),
  noise(hertz * 4, 0.12, gain * 0.5),
];

/**
 * The keys are the names that `playCue` looks up; a name without a recipe stays silent and raises
 * no error. The layers of a recipe start together unless `after` holds them back. Repeats belong
 * inside one recipe, like the four shots of `mechGun`, because the mixer drops a cue that comes
 * again within 70 milliseconds. In `win` the fifth note starts at 0.4 seconds and fades for 0.7,
 * so the whole takes about 1.1 seconds.
 */
export const CUES: Readonly<Record<string, readonly Layer[]>> = {
  click: [tone(620, 0.05, 0.12, { to: 420 })],
  error: tune([220, 174], 0.1, 0.22, 0.22),
  coin: tune([1318, 1760], 0.07, 0.28, 0.14),
  gold: tune([1318, 1568, 2093], 0.06, 0.3, 0.14),
  buy: tune([988, 1318], 0.06, 0.2, 0.14),
  build: [noise(900, 0.08, 0.4), noise(1100, 0.08, 0.35, { after: 0.16 }), tone(240, 0.2, 0.2, { after: 0.16 })],
  grown: tune([523, 659, 784, 1046], 0.09, 0.5, 0.16),
  level: tune([659, 784, 1046], 0.08, 0.45, 0.15),
  win: tune([523, 659, 784, 1046, 1318], 0.1, 0.7, 0.17),
  lose: tune([392, 349, 294], 0.18, 0.6, 0.2),
  open: tune([440, 587], 0.08, 0.3, 0.12),
  heal: tune([784, 988, 1175], 0.07, 0.5, 0.09),
  bell: [tone(880, 1.6, 0.22, { kind: 'sine' }), tone(1318, 1.1, 0.1, { kind: 'sine' }), tone(2217, 0.5, 0.06)],
  melee: [noise(2600, 0.09, 0.22), tone(300, 0.07, 0.12, { to: 130 })],
  shoot: [noise(3200, 0.12, 0.18, { to: 900 }), tone(540, 0.06, 0.06, { to: 260 })],
  zap: [tone(1400, 0.2, 0.12, { kind: 'sawtooth', to: 260 }), noise(4200, 0.14, 0.1)],
  skill: [tone(420, 0.35, 0.12, { to: 1100 }), noise(2400, 0.3, 0.07, { rise: 0.1 })],
  whoosh: [noise(700, 0.4, 0.2, { to: 2600, rise: 0.14 })],
  slam: [...drum(90, 0.6), noise(420, 0.3, 0.4)],
  thud: [noise(500, 0.16, 0.16), tone(95, 0.14, 0.12, { kind: 'sine', to: 55 })],
  explode: [noise(620, 0.7, 0.6, { to: 90 }), tone(110, 0.5, 0.4, { kind: 'sine', to: 38 })],
  missile: [noise(900, 0.6, 0.3, { to: 2600, rise: 0.05 })],
  mechBoom: [noise(400, 0.9, 0.6, { to: 70 }), tone(80, 0.7, 0.5, { kind: 'sine', to: 30 })],
  mechStart: [noise(220, 0.9, 0.3, { to: 900, rise: 0.3 }), ...tune([220, 330, 440], 0.12, 0.35, 0.12)],
  mechSteam: [noise(3800, 0.6, 0.2, { to: 1600, rise: 0.04 })],
  mechJet: [noise(500, 1.1, 0.4, { to: 2200, rise: 0.2 })],
  mechPunch: [...drum(120, 0.35), noise(1400, 0.12, 0.25)],
  mechSlash: [noise(4200, 0.22, 0.22, { to: 1200 }), tone(1900, 0.25, 0.06, { to: 900 })],
  mechStomp: [...drum(60, 0.7), noise(300, 0.5, 0.4, { to: 90 })],
  mechGun: [0, 0.07, 0.14, 0.21].map((after) => noise(2200, 0.06, 0.26, { to: 700, after })),
  mechFlame: [noise(420, 0.9, 0.34, { to: 1100, rise: 0.1 })],
  flametower: [noise(520, 0.6, 0.3, { to: 1200, rise: 0.12 })],
  breath: [noise(380, 1.3, 0.5, { to: 1400, rise: 0.3 })],
  kill: [noise(800, 0.14, 0.2, { to: 240 }), tone(210, 0.16, 0.12, { to: 90 })],
  death: [tone(330, 0.7, 0.16, { to: 150 }), tone(247, 0.9, 0.12, { to: 110, after: 0.12 })],
  roar: [tone(130, 1, 0.34, { kind: 'sawtooth', to: 58, rise: 0.08 }), noise(420, 1, 0.4, { to: 160, rise: 0.08 })],
  enrage: [tone(160, 1.1, 0.36, { kind: 'sawtooth', to: 70, rise: 0.05 }), noise(600, 1, 0.4, { to: 200 })],
  boss: [...drum(70, 0.6), tone(110, 1.2, 0.2, { kind: 'sawtooth', to: 82, rise: 0.2 })],
  horn: [
    tone(196, 1.1, 0.22, { kind: 'sawtooth', rise: 0.12 }),
    tone(294, 1.1, 0.14, { kind: 'sawtooth', rise: 0.16, after: 0.25 }),
  ],
  raid: [
    tone(233, 0.8, 0.24, { kind: 'sawtooth', rise: 0.06 }),
    tone(233, 0.8, 0.24, { kind: 'sawtooth', rise: 0.06, after: 0.7 }),
    ...drum(75, 0.5),
  ],
  warDrum: drum(82, 0.6),
  warDrumLo: drum(58, 0.6),
  warp: [tone(220, 1.1, 0.16, { to: 1200, rise: 0.4 }), tone(330, 1.1, 0.1, { kind: 'sine', to: 1760, rise: 0.4 })],
  pickHit: [noise(3600, 0.06, 0.3), tone(1500, 0.08, 0.07, { to: 1100 })],
};
