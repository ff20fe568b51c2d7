import { CUES, type Layer } from './cues';
import { type MusicMood, playMusic, setMood, setMusicTheme } from './music';
import { audioOutput, type Output } from './output';

/** What the game sounds like. Everybody says what happens; here it is decided whether and how it is heard. */

export type { MusicMood } from './music';

const HEARING = 1.6;
/** The same sound is heard again only after this many milliseconds: twenty swords are not twenty times as loud. */
const GAP_MS = 70;
const ears = { x: 0, z: 0, dist: 60, yaw: 0 };
const heardAt = new Map<string, number>();

function playLayer({ context, noise }: Output, into: AudioNode, layer: Layer): void {
  const { kind, from, to = from, gain, after = 0, rise = 0.004, fade } = layer;
  const at = context.currentTime + after;
  const loud = context.createGain();
  loud.gain.setValueAtTime(0.0001, at);
  loud.gain.linearRampToValueAtTime(gain, at + rise);
  loud.gain.exponentialRampToValueAtTime(0.0001, at + rise + fade);
  loud.connect(into);
  const pitch = kind === 'noise' ? new BiquadFilterNode(context, { type: 'bandpass', Q: 0.9 }) : null;
  const voice =
    kind === 'noise'
      ? new AudioBufferSourceNode(context, { buffer: noise, loop: true })
      : new OscillatorNode(context, { type: kind });
  const frequency = pitch?.frequency ?? (voice as OscillatorNode).frequency;
  frequency.setValueAtTime(from, at);
  frequency.exponentialRampToValueAtTime(to, at + rise + fade);
  if (pitch) voice.connect(pitch).connect(loud);
  else voice.connect(loud);
  voice.start(at);
  voice.stop(at + rise + fade + 0.05);
}

/** Plays the sound of something that happened, at its place when it has one. */
export function playCue(name: string, at?: { readonly x?: number; readonly z?: number }): void {
  const output = audioOutput();
  const layers = CUES[name];
  if (!output || !layers || output.context.state !== 'running') return;
  const now = performance.now();
  if (now - (heardAt.get(name) ?? Number.NEGATIVE_INFINITY) < GAP_MS) return;
  const gain = output.context.createGain();
  let into: AudioNode = gain;
  if (at?.x !== undefined && at.z !== undefined) {
    const [dx, dz] = [at.x - ears.x, at.z - ears.z];
    const near = 1 - Math.hypot(dx, dz) / (HEARING * ears.dist);
    if (near <= 0.03) return;
    gain.gain.value = near * Math.min(1, 34 / ears.dist);
    const side = (dx * Math.cos(ears.yaw) - dz * Math.sin(ears.yaw)) / ears.dist;
    into = new StereoPannerNode(output.context, { pan: Math.max(-0.8, Math.min(0.8, side)) });
    gain.connect(into);
  }
  heardAt.set(name, now);
  into.connect(output.sounds);
  for (const layer of layers) playLayer(output, gain, layer);
}

/** The New Realm has its own land and music: `yd`, or nothing for the home city. */
export const setSoundTheme = (prefix: '' | 'yd'): void => setMusicTheme(prefix === 'yd');

/** Where the player listens: the camera's target, its distance and its direction. */
export function setListener(x: number, z: number, dist: number, yaw: number): void {
  Object.assign(ears, { x, z, dist, yaw });
}

// Wind and rain

interface Loop {
  readonly gain: GainNode;
  readonly filter: BiquadFilterNode;
}
let wind: Loop | null = null;
let shower: Loop | null = null;
let rainLevel = 0;

function makeLoop({ context, noise, sounds }: Output, type: BiquadFilterType, frequency: number): Loop {
  const source = new AudioBufferSourceNode(context, { buffer: noise, loop: true });
  const filter = new BiquadFilterNode(context, { type, frequency, Q: 0.6 });
  const gain = new GainNode(context, { gain: 0 });
  source.connect(filter).connect(gain).connect(sounds);
  source.start();
  return { gain, filter };
}

export function setRainLevel(level: number): void {
  rainLevel = level;
}

export function updateAmbience(
  _dt: number,
  daylight: number,
  rain: number,
  zone: { readonly key: string; readonly w: number },
): void {
  const output = audioOutput();
  if (output?.context.state !== 'running') return;
  wind ??= makeLoop(output, 'bandpass', 320);
  shower ??= makeLoop(output, 'highpass', 1800);
  const now = output.context.currentTime;
  const gust = 0.5 + 0.5 * Math.sin(now * 0.21) * Math.sin(now * 0.083);
  wind.filter.frequency.setTargetAtTime(240 + 260 * gust + 120 * zone.w, now, 0.8);
  wind.gain.gain.setTargetAtTime(0.012 + 0.02 * gust + 0.012 * (1 - daylight) + 0.02 * zone.w, now, 0.8);
  shower.gain.gain.setTargetAtTime(0.09 * Math.max(rain, rainLevel), now, 0.5);
}

/** Wind and rain fall silent: another place than the city is on screen. */
export function ambienceIdle(): void {
  for (const loop of [wind, shower]) loop?.gain.gain.setTargetAtTime(0, loop.gain.context.currentTime, 0.5);
}

export function setMusicMood(mood: MusicMood, night: boolean, _force = false): void {
  setMood(mood, night);
  playMusic();
}
