import { audioOutput } from './output';

/** Single notes and bursts of noise that are made while they play: birds, crickets and the music's drums. */

/** A step would click. */
export const SOFTEST = 0.002;
const GONE = 0.001;

interface Sounding {
  readonly lasts: number;
  readonly gain: number;
  /** Seconds from now. */
  readonly delay?: number;
}
interface ToneOptions extends Sounding {
  readonly hertz: number;
  readonly wave?: OscillatorType;
  /** Hertz that the note has gained or lost at its end. */
  readonly sweep?: number;
}
interface BurstOptions extends Sounding {
  readonly hertz: number;
  readonly through?: BiquadFilterType;
}

/** Up at once, then dying away until nobody hears it. */
function fading(context: AudioContext, start: number, { lasts, gain }: Sounding): GainNode {
  const loud = new GainNode(context, { gain: 0 });
  loud.gain.setValueAtTime(0, start);
  loud.gain.linearRampToValueAtTime(gain, start + SOFTEST);
  loud.gain.exponentialRampToValueAtTime(GONE, start + lasts);
  loud.gain.linearRampToValueAtTime(0, start + lasts + 0.015);
  return loud;
}

export function synthTone(tone: ToneOptions, into?: AudioNode): void {
  const output = audioOutput();
  if (!output) return;
  const { context } = output;
  const { hertz, lasts, wave = 'square', sweep = 0, delay = 0 } = tone;
  const start = context.currentTime + delay;
  const voice = new OscillatorNode(context, { type: wave, frequency: hertz });
  if (sweep) {
    voice.frequency.setValueAtTime(hertz, start);
    voice.frequency.exponentialRampToValueAtTime(Math.max(20, hertz + sweep), start + lasts);
  }
  voice.connect(fading(context, start, tone)).connect(into ?? output.effects);
  voice.start(start);
  voice.stop(start + lasts + 0.02);
}

export function noiseBurst(burst: BurstOptions, into?: AudioNode): void {
  const output = audioOutput();
  if (!output) return;
  const { context, noise } = output;
  const { hertz, lasts, through = 'lowpass', delay = 0 } = burst;
  const start = context.currentTime + delay;
  const source = new AudioBufferSourceNode(context, { buffer: noise, loop: true });
  const filter = new BiquadFilterNode(context, { type: through, frequency: hertz });
  source
    .connect(filter)
    .connect(fading(context, start, burst))
    .connect(into ?? output.effects);
  source.start(start, 0.5 * Math.random());
  source.stop(start + lasts + 0.02);
}
