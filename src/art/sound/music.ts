import { soundTheme } from './ambience';
import { followMood, freshMood, isTense, type Mood, type MusicMood } from './mood';
import { audioOutput, type Output } from './output';
import { type Bar, type Note, newScore, type Pad, writeBar } from './score';
import { noiseBurst } from './synth';
import { musicTrack, type Track } from './tracks';
import { isMusicOn, isMuted } from './volume';

/** Plays the music of the moment: a recorded track, or what is written here bar by bar. */

const TICK_MS = 250;
/** Seconds of music that are always laid ahead; a busy page must not make a gap. */
const AHEAD = 1.2;
/** A bar whose time has passed while the page was busy begins now, and not in the past. */
const SOONEST = 0.05;

const state = freshMood();
const score = newScore();
let nextBar = 0;
let track: Track | null = null;
let timer: ReturnType<typeof setInterval> | undefined;

/** What is in sight; `force` is for fights that fill the screen. */
export function setMusicMood(seen: MusicMood, night: boolean, force = false): void {
  followMood(state, seen, night, force, performance.now());
}

// The voices of the written music

/** Two saws a little apart, opening and closing slowly. */
function synthPad({ context, score: into }: Output, start: number, { hertz, lasts, peak }: Pad): void {
  const end = start + lasts;
  const filter = new BiquadFilterNode(context, { type: 'lowpass', frequency: 500 });
  filter.frequency.setValueAtTime(500, start);
  filter.frequency.linearRampToValueAtTime(1100, start + lasts / 2);
  filter.frequency.linearRampToValueAtTime(500, end);
  const loud = new GainNode(context, { gain: 0 });
  loud.gain.setValueAtTime(0.0001, start);
  loud.gain.linearRampToValueAtTime(peak, start + 0.3 * lasts);
  loud.gain.linearRampToValueAtTime(0.0001, end);
  filter.connect(loud).connect(into);
  for (const detune of [-6, 6]) {
    const saw = new OscillatorNode(context, { type: 'sawtooth', frequency: hertz, detune });
    saw.connect(filter);
    saw.start(start);
    saw.stop(end + 0.05);
  }
}

function playNote({ context, score: into }: Output, start: number, { hertz, lasts, peak, wave }: Note): void {
  const voice = new OscillatorNode(context, { type: wave, frequency: hertz });
  const loud = new GainNode(context, { gain: 0 });
  loud.gain.setValueAtTime(0.0001, start);
  loud.gain.exponentialRampToValueAtTime(peak, start + 0.015);
  loud.gain.exponentialRampToValueAtTime(0.0001, start + lasts);
  voice.connect(loud).connect(into);
  voice.start(start);
  voice.stop(start + lasts + 0.05);
}

/** Lays out one bar; gives its length. */
export function playBar(output: Output, { lasts, voices }: Bar, start: number): number {
  for (const voice of voices) {
    const at = start + voice.at;
    if (voice.kind === 'pad') synthPad(output, at, voice);
    else if (voice.kind === 'note') playNote(output, at, voice);
    else {
      const { peak: gain, ...burst } = voice;
      noiseBurst({ ...burst, gain, delay: at - output.context.currentTime }, output.score);
    }
  }
  return lasts;
}

const musicBar = (output: Output, start: number): number => playBar(output, writeBar(score, state.mood), start);

// Recorded tracks

const FITTING: Readonly<Record<Mood, readonly Mood[]>> = {
  night: ['night', 'calm'],
  boss: ['boss', 'tense'],
  calm: ['calm'],
  tense: ['tense'],
};

/** The New Realm's own music comes first: for the night all of it, for a boss mood by mood. */
function candidates(mood: Mood): string[] {
  const theme = soundTheme();
  const moods = FITTING[mood];
  if (!theme) return [...moods];
  if (mood === 'night') return [...moods.map((one) => `${theme}.${one}`), ...moods];
  return moods.flatMap((one) => [`${theme}.${one}`, one]);
}

/** The track for the current mood; while it loads, what plays goes on. */
function wantedTrack(): Track | null {
  for (const key of candidates(state.mood)) {
    const found = musicTrack(key);
    if (found && found.state !== 'failed') return found.state === 'ready' ? found : track;
  }
  return null;
}

function switchMusicTrack(next: Track | null): void {
  const output = audioOutput();
  if (!output) return;
  const { context, score: written } = output;
  const now = context.currentTime;
  const glide = isTense(state.mood) ? 0.4 : 1;
  const before = track;
  track = next;
  (before ? before.gain : written).gain.setTargetAtTime(0, now, glide);
  if (before) {
    const rest = (): void => {
      if (track !== before) before.element.pause();
    };
    setTimeout(rest, 1000 * (3 * glide + 0.3));
  }
  if (!next) {
    written.gain.setTargetAtTime(1, now, glide);
    nextBar = Math.max(nextBar, now + 0.1);
    return;
  }
  if (isTense(state.mood)) next.element.currentTime = 0;
  next.gain.gain.setTargetAtTime(next.loud, now, glide);
  void next.element.play().catch(({ name }: Error) => {
    // It was paused before it began, with the page or for another one: next time it plays.
    if (name === 'AbortError') return;
    next.state = 'failed';
    if (track === next) switchMusicTrack(null);
  });
}

// The clock

const musicOn = (): boolean => isMusicOn() && !isMuted();

function tick(): void {
  const output = audioOutput();
  if (output?.context.state !== 'running') return;
  const on = musicOn();
  const wanted = on ? wantedTrack() : null;
  if (wanted !== track) switchMusicTrack(wanted);
  const now = output.context.currentTime;
  if (track || !on) {
    nextBar = Math.max(nextBar, now + 0.2);
    return;
  }
  nextBar = Math.max(nextBar, now + SOONEST);
  while (nextBar < now + AHEAD) nextBar += musicBar(output, nextBar);
}

export function startMusic(): void {
  const output = audioOutput();
  if (!output) return;
  // A call may have paused it.
  if (track && musicOn()) void track.element.play().catch(() => {});
  if (timer !== undefined) return;
  nextBar = Math.max(nextBar, output.context.currentTime + 0.3);
  timer = setInterval(tick, TICK_MS);
}

export function stopMusic(): void {
  clearInterval(timer);
  timer = undefined;
  track?.element.pause();
}
