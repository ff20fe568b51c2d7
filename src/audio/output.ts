import { getMusicVolume, getVolume, isMusicOn, isMuted, onVolume } from './volume';

/** The way out for all that sounds. It opens with the player's first touch: before that, browsers keep pages silent. */

export interface Output {
  readonly context: AudioContext;
  readonly sounds: GainNode;
  readonly music: GainNode;
  /** Two seconds of white noise, the stuff that wind, rain and blows are made of. */
  readonly noise: AudioBuffer;
}

let output: Output | null = null;
export const audioOutput = (): Output | null => output;

const LOUDEST_MUSIC = 0.32;

function whiteNoise(context: AudioContext): AudioBuffer {
  const buffer = context.createBuffer(1, 2 * context.sampleRate, context.sampleRate);
  const samples = buffer.getChannelData(0);
  for (let i = 0; i < samples.length; i++) samples[i] = Math.random() * 2 - 1;
  return buffer;
}

function open(): Output {
  const context = new AudioContext();
  const limiter = new DynamicsCompressorNode(context, { threshold: -14, ratio: 8 });
  limiter.connect(context.destination);
  const bus = (): GainNode => {
    const gain = context.createGain();
    gain.connect(limiter);
    return gain;
  };
  const [sounds, music] = [bus(), bus()];
  onVolume(() => {
    const { currentTime } = context;
    sounds.gain.setTargetAtTime(isMuted() ? 0 : (getVolume() / 100) ** 1.6, currentTime, 0.05);
    const loud = isMusicOn() ? (getMusicVolume() / 100) ** 1.6 : 0;
    music.gain.setTargetAtTime(loud * LOUDEST_MUSIC, currentTime, 0.3);
  });
  return { context, sounds, music, noise: whiteNoise(context) };
}

/** Opens the output, or wakes it. Without one the game is silent and goes on. */
export function initAudio(): void {
  try {
    output ??= open();
    if (output.context.state === 'suspended') void output.context.resume().catch(() => {});
  } catch {
    output = null;
  }
}
