import { isTouchDevice } from '../../settings/gfx';
import { playBank, soundingVoices } from './banks';
import type { CueName } from './cues';
import { madeCue, makeCue } from './madecues';
import { audioOutput, type Output } from './output';
import { recordedCue } from './samples';
import { isMuted } from './volume';

/** Plays the game's cues. Everybody says what happens; here it is decided whether and how it is heard. */

/** Seconds until the same cue may start again: twenty swords are not twenty times as loud. */
const GAPS: Partial<Record<CueName, number>> = {
  shoot: 0.08,
  hit: 0.06,
  kill: 0.05,
  coin: 0.09,
  melee: 0.09,
  zap: 0.12,
  skill: 0.12,
  explode: 0.1,
  heal: 0.15,
  death: 0.3,
  level: 0.2,
  buy: 0.15,
  whoosh: 0.1,
  reap: 0.15,
  slam: 0.15,
  thud: 0.08,
  bite: 0.1,
  roar: 0.8,
  warDrum: 0.15,
  warDrumLo: 0.12,
  warCry: 2,
  clang: 0.1,
  bell: 3,
  mechGun: 0.28,
  mechFlame: 0.45,
  mechPunch: 0.12,
  mechSlash: 0.12,
  mechJet: 0.6,
  mechStomp: 0.3,
  mechBoom: 0.4,
  mechSteam: 0.4,
  mechStart: 0.6,
  pickHit: 0.07,
  mechDrill: 0.42,
  missile: 0.1,
};

/** How far the music steps back for a cue, and for how many seconds. */
const DUCKS: Partial<Record<CueName, readonly [level: number, seconds: number]>> = {
  boss: [0.35, 2.5],
  raid: [0.4, 2],
  horn: [0.55, 1.2],
  keepHorn: [0.4, 2.8],
  roar: [0.6, 1.4],
  win: [0.6, 1.4],
  lose: [0.5, 1.5],
  keepGate: [0.5, 1.2],
  keepStone: [0.45, 1.8],
  bell: [0.5, 2.5],
};

/** More than so many at once are a mush; what happens somewhere in the city then stays unheard. */
const MOST_VOICES = { touch: 14, desk: 24 } as const;
/** From this many voices on, each further one is softer. */
const CROWD = 6;
/** A cue that had to be made first comes at most this late. */
const LATE_MS = 150;
const SIDE = 0.75;

interface Place {
  readonly x?: number;
  readonly z?: number;
}

const ears = { x: 0, z: 0, dist: 62, rx: 1, rz: 0 };
const startedAt = new Map<CueName, number>();
const duck = { level: 1, end: 0 };

/** Where the player listens: the camera's target, its distance and its direction. */
export function setListener(x: number, z: number, dist: number, yaw: number): void {
  ears.x = x;
  ears.z = z;
  ears.dist = Math.max(10, dist);
  ears.rx = Math.cos(yaw);
  ears.rz = -Math.sin(yaw);
}

/** Lowers the music for a while. A deeper step takes over at once, a shallower one only makes it last. */
export function duckMusic(level: number, seconds: number): void {
  const output = audioOutput();
  if (!output) return;
  const now = output.context.currentTime;
  if (now < duck.end && level >= duck.level) duck.end = Math.max(duck.end, now + seconds);
  else Object.assign(duck, { level, end: now + seconds });
  const { gain } = output.duck;
  gain.cancelScheduledValues(now);
  gain.setTargetAtTime(duck.level, now, 0.05);
  gain.setTargetAtTime(1, duck.end, 0.6);
}

/** How loud and from which side something at a place is heard. */
function heardAt(x: number, z: number): { loud: number; side: number } {
  const [dx, dz] = [x - ears.x, z - ears.z];
  const near = Math.max(0.3, 1 - (0.8 * Math.hypot(dx, dz)) / ears.dist);
  const low = Math.max(0.5, Math.min(1, 1.25 - ears.dist / 240));
  const side = (dx * ears.rx + dz * ears.rz) / (0.6 * ears.dist);
  return { loud: near * low, side: Math.max(-SIDE, Math.min(SIDE, side)) };
}

function wayFrom({ context, effects }: Output, x: number, z: number): AudioNode {
  const { loud, side } = heardAt(x, z);
  const crowd = Math.sqrt(CROWD / Math.max(CROWD, soundingVoices()));
  const gain = new GainNode(context, { gain: loud * crowd });
  if (typeof context.createStereoPanner === 'function') {
    gain.connect(new StereoPannerNode(context, { pan: side })).connect(effects);
  } else gain.connect(effects);
  return gain;
}

function start({ context }: Output, name: CueName, into: AudioNode): void {
  const bank = recordedCue(name) ?? madeCue(name);
  if (bank) {
    playBank(context, bank, into);
    return;
  }
  const asked = performance.now();
  void makeCue(context, name).then((made) => {
    if (performance.now() - asked < LATE_MS) playBank(context, made, into);
  });
}

/** Plays the sound of something that happened, at its place when it has one. */
export function playCue(name: CueName, at?: Place): void {
  const output = audioOutput();
  // A stopped clock would keep everything and play it at once when the page comes back.
  if (output?.context.state !== 'running' || isMuted()) return;
  const now = output.context.currentTime;
  const before = startedAt.get(name);
  if (before !== undefined && now - before < (GAPS[name] ?? 0)) return;
  const placed = at?.x !== undefined && at.z !== undefined;
  if (placed && soundingVoices() >= MOST_VOICES[isTouchDevice() ? 'touch' : 'desk']) return;
  startedAt.set(name, now);
  const step = DUCKS[name];
  if (step) duckMusic(...step);
  start(output, name, placed ? wayFrom(output, at.x ?? 0, at.z ?? 0) : output.effects);
}
