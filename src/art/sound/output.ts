import { masterGain, musicGain, onVolume } from './volume';

/** The way out for all that sounds: everything runs through one volume and one limiter. */

export interface Output {
  readonly context: AudioContext;
  /** Cues, wind and rain. */
  readonly effects: GainNode;
  /** All music; it steps back for the loudest cues. */
  readonly music: GainNode;
  readonly duck: GainNode;
  /** Music that is made here and not played from a track; it has an echo. */
  readonly score: GainNode;
  /** One second of white noise, shared by all bursts and by the rain. */
  readonly noise: AudioBuffer;
}

let output: Output | null = null;
export const audioOutput = (): Output | null => output;
export const getSoundContext = (): AudioContext | null => output?.context ?? null;

const ECHO = { every: 0.32, dull: 2200, again: 0.28 } as const;

function whiteNoise(context: AudioContext): AudioBuffer {
  const buffer = context.createBuffer(1, context.sampleRate, context.sampleRate);
  const samples = buffer.getChannelData(0);
  for (let i = 0; i < samples.length; i++) samples[i] = Math.random() * 2 - 1;
  return buffer;
}

/** Every repeat is duller and softer than the one before. */
function addEcho(context: AudioContext, from: AudioNode, to: AudioNode): void {
  const delay = new DelayNode(context, { delayTime: ECHO.every, maxDelayTime: 1 });
  const dull = new BiquadFilterNode(context, { type: 'lowpass', frequency: ECHO.dull });
  const again = new GainNode(context, { gain: ECHO.again });
  from.connect(delay).connect(dull).connect(again).connect(delay);
  dull.connect(to);
}

function build(context: AudioContext): Output {
  const limiter = new DynamicsCompressorNode(context, {
    threshold: -10,
    knee: 6,
    ratio: 12,
    attack: 0.003,
    release: 0.25,
  });
  const master = new GainNode(context, { gain: masterGain() });
  const effects = new GainNode(context, { gain: 0.8 });
  const duck = new GainNode(context);
  const music = new GainNode(context, { gain: musicGain() });
  const score = new GainNode(context);
  master.connect(limiter).connect(context.destination);
  effects.connect(master);
  score.connect(music).connect(duck).connect(master);
  addEcho(context, score, music);
  onVolume((glide) => {
    master.gain.value = masterGain();
    music.gain.setTargetAtTime(musicGain(), context.currentTime, glide);
  });
  return { context, effects, music, duck, score, noise: whiteNoise(context) };
}

/** Opens the output once; without one the game is silent and goes on. */
export function openOutput(): Output | null {
  try {
    output ??= build(new AudioContext());
  } catch {
    output = null;
  }
  return output;
}
