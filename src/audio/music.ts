/*
 * Composes endless music while it plays: playMusic writes the beats that fall into the next 0.4
 * seconds of the audio clock and leaves later ones to later calls. One shared state holds scale,
 * mood, time of the next beat and last melody step; the setters only change that state, so beats
 * already written keep their sound. For each beat, playBeat picks steps of the scale, hertz turns
 * them into pitches, and note builds an oscillator that stops by itself.
 */
import { audioOutput } from './output';

/** A quiet tune that never repeats itself quite: a plucked string over long notes, slower and lower at night. */

export type MusicMood = 'boss' | 'tense' | null;

const HOME = [0, 2, 3, 5, 7, 9, 10] as const;
const REALM = [0, 2, 4, 6, 7, 9, 11] as const;
/** Steps of the scale under which each bar lies. */
const BARS = [0, 3, 4, 0, 5, 3, 4, 4] as const;
const LOOK_AHEAD = 0.4;

const state = { realm: false, mood: null as MusicMood, night: false, next: 0, beat: 0, step: 4 };

/**
 * Steps beyond the scale wrap into other octaves: step 9 at octave 0 on HOME is one turn and index
 * 2, so 3 + 12 = 15 half tones, about 349 Hz. The double remainder keeps the index valid for
 * negative steps too.
 */
const hertz = (step: number, octave: number): number => {
  const scale = state.realm ? REALM : HOME;
  const turns = Math.floor(step / scale.length);
  const half = (scale[((step % scale.length) + scale.length) % scale.length] ?? 0) + 12 * (turns + octave);
  return 146.8 * 2 ** (half / 12);
};

function note(at: number, pitch: number, length: number, gain: number, kind: OscillatorType): void {
  const output = audioOutput();
  if (!output) return;
  const { context, music } = output;
  const voice = new OscillatorNode(context, { type: kind, frequency: pitch });
  const loud = context.createGain();
  const dark = new BiquadFilterNode(context, { type: 'lowpass', frequency: Math.min(2600, pitch * 4) });
  loud.gain.setValueAtTime(0, at);
  loud.gain.linearRampToValueAtTime(gain, at + (kind === 'sine' ? length * 0.3 : 0.012));
  // An exponential ramp can't reach zero, so it ends just above it.
  loud.gain.exponentialRampToValueAtTime(0.0001, at + length);
  voice.connect(dark).connect(loud).connect(music);
  voice.start(at);
  voice.stop(at + length + 0.05);
}

function playBeat(at: number, length: number): void {
  const { beat, mood, night } = state;
  const root = BARS[Math.floor(beat / 8) % BARS.length] ?? 0;
  if (beat % 8 === 0) {
    note(at, hertz(root, -1), length * 8, 0.32, 'sine');
    note(at, hertz(root + 4, -1), length * 8, 0.16, 'sine');
  }
  if (mood) {
    if (beat % (mood === 'boss' ? 2 : 4) === 0) note(at, 58, 0.3, 0.9, 'sine');
    note(at, hertz(root + (beat % 2 ? 7 : 0), -1), length * 0.9, 0.22, 'sawtooth');
    return;
  }
  // Rests make the melody: more of them at night.
  if (Math.random() < (night ? 0.62 : 0.42) && beat % 8 !== 0) return;
  // Even beats land on root, root + 2 or root + 4; odd beats start from the last step. Either then
  // moves by at most one step.
  const wish = beat % 2 === 0 ? root + 2 * Math.floor(Math.random() * 3) : state.step;
  state.step = Math.max(0, Math.min(11, wish + Math.floor(Math.random() * 3) - 1));
  note(at, hertz(state.step, 1 - (night ? 1 : 0)), 1.6, 0.3, 'triangle');
}

/** Writes the notes of the next moments; called in every frame. */
export function playMusic(): void {
  const output = audioOutput();
  if (output?.context.state !== 'running') return;
  const now = output.context.currentTime;
  // After a pause the planned time lies in the past. Jumping ahead keeps the missed beats from
  // sounding all at once.
  if (state.next < now) state.next = now + 0.05;
  while (state.next < now + LOOK_AHEAD) {
    const length = state.mood === 'boss' ? 0.19 : state.mood ? 0.25 : state.night ? 0.46 : 0.36;
    playBeat(state.next, length);
    state.next += length;
    state.beat++;
  }
}

export function setMusicTheme(realm: boolean): void {
  state.realm = realm;
}

export function setMood(mood: MusicMood, night: boolean): void {
  state.mood = mood;
  state.night = night;
}
