/*
 * Looks a name up among cues and beds; for a cue it synthesises each layer by kind, adds them into
 * one buffer, and applies reverb and level to the sum. One random source runs through all layers
 * in turn, so their order affects the result.
 */
import type { Random } from '../../core/rand';
import { isBed, renderBed } from './beds';
import { CUES, type CueName, isCue, type Layer, type Through, type Wave } from './cues';
import { attackDecay, ramp } from './made/blocks';
import {
  applyEnv,
  biquad,
  type Course,
  mixInto,
  noise,
  osc,
  partials,
  reverb,
  type Samples,
  silence,
} from './made/dsp';
import { masterAt } from './made/loudness';
import { SOFTEST } from './synth';

/** Makes the samples of a cue from its recipe, away from the page's own thread. */

const FILTERS = { lowpass: 'lp', highpass: 'hp', bandpass: 'bp' } as const satisfies Record<Through, string>;
const WAVES = {
  sine: 'sine',
  triangle: 'tri',
  square: 'square',
  sawtooth: 'saw',
  brass: 'saw',
} as const satisfies Record<Wave, string>;

/** Up within the rise, then evenly down to a thousandth. */
const dying =
  (gain: number, rise: number, lasts: number): Course =>
  (t) =>
    t < rise ? (gain * t) / rise : gain * 0.001 ** ((t - rise) / (lasts - rise));

/** A blown note stands until the player's breath ends. */
const blown =
  (gain: number, rise: number, lasts: number): Course =>
  (t) =>
    gain * Math.min(1, t / rise) * Math.min(1, Math.max(0, (lasts - t) / (0.35 * lasts))) ** 1.5;

function sound(layer: Layer, r: Random): Samples {
  const { lasts, gain, rise = SOFTEST } = layer;
  if (layer.kind === 'noise') {
    const through = biquad(noise(lasts, { r }), FILTERS[layer.through ?? 'lowpass'], layer.hertz, 0.9);
    return applyEnv(through, dying(gain, rise, lasts));
  }
  // The draw happens even without stray; skipping it would shift the random numbers of later
  // layers.
  const hertz = layer.hertz + (layer.stray ?? 0) * r();
  if (layer.kind === 'ring') {
    // Higher partials die sooner: at ratio 4 the decay is half that at ratio 1, and ratios below 1
    // count as 1.
    const decays = layer.ratios.map((ratio) => (0.3 * lasts) / Math.sqrt(Math.max(1, ratio)));
    return applyEnv(
      partials(lasts, { f0: hertz, ratios: layer.ratios, decays, r }),
      (t) => gain * Math.min(1, t / rise),
    );
  }
  // A downward sweep stops at 20: 100 with a sweep of -150 would otherwise go negative.
  const to = Math.max(20, hertz + (layer.sweep ?? 0));
  const glide = ramp(hertz, to, lasts);
  if (layer.wave !== 'brass') {
    return osc(lasts, { type: WAVES[layer.wave], freq: glide, amp: dying(gain, rise, lasts) });
  }
  // A slight vibrato, and below it a second saw 0.4% sharper, keep the tone from standing still.
  const lips = osc(lasts, { type: 'saw', freq: (t) => glide(t) * (1 + 0.005 * Math.sin(34 * t)) });
  mixInto(lips, osc(lasts, { type: 'saw', freq: (t) => 1.004 * glide(t) }), 0, 0.6);
  const breath = attackDecay(Math.max(0.05, rise), 1.2 * lasts);
  // The filter opens with the breath: for 200 hertz the cutoff is 280 at breath 0 and 1280 at
  // breath 1.
  return applyEnv(
    biquad(lips, 'lp', (t) => 1.4 * hertz + 5 * hertz * breath(t), 1.1),
    blown(gain, rise, lasts),
  );
}

export function renderCue(name: CueName, r: Random): Samples {
  const { level, layers, hall } = CUES[name];
  // The latest end counts, not the sum: a layer at 0.2 lasting 0.5 gives 0.72 in all.
  const out = silence(Math.max(...layers.map(({ at = 0, lasts }) => at + lasts)) + 0.02);
  for (const layer of layers) mixInto(out, sound(layer, r), layer.at);
  return masterAt(hall ? reverb(out, { size: 0.5 + 0.5 * hall, mix: hall, tail: 0.3 + hall }) : out, level);
}

/** Whatever the mixer may ask for by name. */
export function renderAny(name: string, r: Random): Samples {
  if (isCue(name)) return renderCue(name, r);
  // An unknown name yields silence of zero length instead of an error.
  return isBed(name) ? renderBed(name, r) : silence(0);
}
