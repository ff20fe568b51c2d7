import { smooth, smoothstep } from '../../core/math';

/** Figures that a blow throws back: a push along the ground, or a flight, a fall, and the way back onto their feet. */

export type BodyKind = 'human' | 'egg' | 'ghost';

export interface KnockRecord {
  /** Off the ground; otherwise only pushed. */
  readonly fly: boolean;
  /** Seconds since the blow. */
  t: number;
  /** Direction, distance and height of the flight. */
  readonly dx: number;
  readonly dz: number;
  readonly d: number;
  readonly h: number;
  /** Offset at the start, taken over from the knock before. */
  readonly o0: number;
  /** The side to which a round body tips. */
  readonly side: 1 | -1;
  /** Falls where it stands, and is soon up again. */
  readonly q?: true;
  /** Seconds until it stands again, for a flight that ends on the body's own spot. */
  readonly s?: number;
  b?: BodyKind;
  dead?: boolean;
}

export interface KnockPose {
  /** Offset from the body's spot, and height over the ground. */
  ox: number;
  oz: number;
  y: number;
  rx: number;
  ry: number;
  rz: number;
  /** Vertical squash. */
  sy: number;
  /** Walks back to its spot. */
  move: boolean;
  /** Can't strike or aim. */
  down: boolean;
}

/** What `knockStep` tells: it runs, the body touched the ground, the body began to get up. */
export const KNOCK = { RUNS: 1, LANDS: 2, RISES: 4 } as const;

const FLY = 0.42;
const BOUNCE = 0.2;
const LANDED = FLY + BOUNCE;
const PUSH = 0.45;
const WALK_BACK = 0.75;
const LIE = { human: 0.55, egg: 0.3, ghost: 0.55 } as const;
const UP = { human: 0.45, egg: 0.95, ghost: 0.3 } as const;
const LYING = 1.42;
/** How far a round body lies on its side, and how high its middle then is. */
const TIPPED = 1.3;
const TIPPED_Y = 0.15;

const scale = (s: number, kind: BodyKind): number => Math.max(0.3, s - LANDED) / (LIE[kind] + UP[kind]);

function lieTime({ q, s }: KnockRecord, kind: BodyKind): number {
  if (q) return 0.12;
  return s === undefined ? LIE[kind] : LIE[kind] * scale(s, kind);
}

function upTime({ q, s }: KnockRecord, kind: BodyKind): number {
  if (q) return 0.7 * UP[kind];
  return s === undefined ? UP[kind] : UP[kind] * scale(s, kind);
}

type Phase = 'fly' | 'bounce' | 'lie' | 'up' | 'back' | 'end';

export function knockPhase(record: KnockRecord, kind: BodyKind = 'human'): Phase {
  const { t, fly, q, s } = record;
  if (!fly) return t < PUSH ? 'back' : 'end';
  if (t < FLY) return 'fly';
  if (t < LANDED) return 'bounce';
  const lain = LANDED + lieTime(record, kind);
  if (t < lain) return 'lie';
  const risen = lain + upTime(record, kind);
  if (t < risen) return 'up';
  return t < risen + (q || s !== undefined ? 0 : WALK_BACK) ? 'back' : 'end';
}

/** How far the body is from its spot, along the direction of the knock. */
function knockOffset(record: KnockRecord, kind: BodyKind): number {
  const { t, d, o0, fly, q, s } = record;
  if (q) return 0;
  if (!fly) {
    const k = t / PUSH;
    return o0 * (1 - k) + d * Math.sin((Math.min(1, 2.2 * k) * Math.PI) / 2) * (1 - smoothstep(0.35, 1, k));
  }
  const flown = 1 - (1 - Math.min(1, t / FLY)) ** 2;
  const slid = smooth((t - FLY) / BOUNCE);
  if (s !== undefined) return t < FLY ? -d * (1 - 0.85 * flown) : -0.15 * d * (1 - slid);
  if (t < FLY) return o0 + (0.85 * d - o0) * flown;
  const risen = LANDED + lieTime(record, kind) + upTime(record, kind);
  return t < risen ? d * (0.85 + 0.15 * slid) : d * (1 - smooth((t - risen) / WALK_BACK));
}

/**
 * A new blow, joined to the one that still works. Strength 0 only pushes. With a flight time the body flies from
 * (dx, dz) behind its spot onto it and stands after that many seconds.
 */
export function knock(
  before: KnockRecord | null | undefined,
  dx: number,
  dz: number,
  strength: number,
  side: number,
  inPlace = false,
  flight = 0,
): KnockRecord {
  const length = Math.hypot(dx, dz);
  const way = {
    t: 0,
    dx: length ? dx / length : dx,
    dz: length ? dz / length : dz,
    side: side < 0 ? -1 : 1,
  } as const;
  if (flight > 0) return { ...way, fly: true, d: length, h: 0.55 + 0.45 * Math.max(1, strength), o0: 0, s: flight };
  const fly = strength > 0;
  const last = before && !before.dead ? before : null;
  if (last?.fly) {
    const phase = knockPhase(last, last.b);
    if (fly ? phase === 'fly' : phase !== 'back' && phase !== 'end') return last;
  }
  return {
    ...way,
    fly,
    d: fly ? 1.6 + 1.1 * strength : 0.32,
    h: fly ? 0.55 + 0.45 * strength : 0,
    o0: last ? knockOffset(last, last.b ?? 'human') : 0,
    ...(inPlace && { q: true as const }),
  };
}

function posePushed(pose: KnockPose, t: number, kind: BodyKind): void {
  const k = t / PUSH;
  const w = Math.sin(Math.min(1, 1.6 * k) * Math.PI) * (1 - 0.4 * k);
  if (kind === 'ghost') pose.ry = 0.5 * w;
  else pose.rz = (kind === 'egg' ? 0.42 : 0.36) * w;
  if (kind === 'egg') pose.sy = 1 - 0.08 * w;
}

function poseFlying(pose: KnockPose, { t, h, side }: KnockRecord, kind: BodyKind): void {
  const n = t / FLY;
  const arc = Math.sin(n * Math.PI);
  pose.y = arc * h;
  if (kind === 'human') pose.rz = LYING * smoothstep(0, 0.9, n);
  else if (kind === 'egg') {
    pose.rz = 2 * Math.PI * smooth(n);
    pose.rx = side * TIPPED * smoothstep(0.4, 1, n);
    pose.y += TIPPED_Y * n;
  } else {
    pose.ry = 4 * Math.PI * (1 - (1 - n) ** 2);
    pose.rz = 0.5 * arc;
    pose.y = 0.25 + 0.6 * h * arc;
  }
}

function poseBouncing(pose: KnockPose, { t, side }: KnockRecord, kind: BodyKind): void {
  const n = (t - FLY) / BOUNCE;
  const r = Math.sin(n * Math.PI);
  if (kind === 'human') {
    pose.rz = LYING - 0.12 * r;
    pose.y = 0.08 + 0.1 * r;
  } else if (kind === 'egg') {
    pose.rx = side * TIPPED;
    pose.y = TIPPED_Y + 0.12 * r;
    pose.sy = 1 - 0.22 * r;
  } else {
    pose.ry = 0.25 * r;
    pose.y = 0.25 * (1 - n);
  }
}

function poseLying(pose: KnockPose, record: KnockRecord, kind: BodyKind): void {
  const n = (record.t - LANDED) / lieTime(record, kind);
  if (kind === 'human') {
    pose.rz = LYING;
    pose.y = 0.08;
  } else if (kind === 'egg') {
    pose.rx = record.side * (TIPPED + 0.05 * Math.sin(3 * Math.PI * n));
    pose.y = TIPPED_Y;
  } else {
    pose.ry = 0.35 * Math.sin(4 * Math.PI * n);
    pose.rz = 0.15 * Math.sin(3 * Math.PI * n);
  }
}

function poseRising(pose: KnockPose, record: KnockRecord, kind: BodyKind): void {
  const time = upTime(record, kind);
  const n = (record.t - LANDED - lieTime(record, kind)) / time;
  if (kind === 'human') {
    // Swings past upright, and settles.
    pose.rz =
      n < 0.65
        ? LYING * (1 - smooth(n / 0.65)) - 0.22 * smoothstep(0.3, 0.65, n)
        : -0.22 * (1 - smoothstep(0.65, 1, n));
    pose.y = 0.08 * (1 - n);
  } else if (kind === 'egg') {
    const rocked = n * (record.s === undefined ? time : UP.egg);
    pose.rx = record.side * TIPPED * Math.exp(-4.2 * rocked) * Math.cos(9.5 * rocked);
    pose.y = TIPPED_Y * Math.max(0, 1 - 3 * n);
  }
}

/** Moves the clock on; false once the knock is over. */
function advance(record: KnockRecord, lain: number, dt: number, dead: boolean): boolean {
  if (dead) {
    if (!record.fly) return false;
    record.dead = true;
    // Falls to the end, and stays lying.
    if (record.t < lain) record.t = Math.min(lain - 0.001, record.t + dt);
    return true;
  }
  if (record.dead) {
    record.dead = false;
    record.t = Math.max(record.t, lain);
  }
  record.t += dt;
  return true;
}

/** One frame of a knock: 0 once it is over, else bits of `KNOCK`, with the body's pose in `pose`. */
export function knockStep(record: KnockRecord, kind: BodyKind, dt: number, dead: boolean, pose: KnockPose): number {
  const before = record.t;
  const lain = LANDED + lieTime(record, kind);
  record.b = kind;
  if (!advance(record, lain, dt, dead)) return 0;
  const phase = knockPhase(record, kind);
  if (phase === 'end') return 0;

  const { fly, t } = record;
  const offset = knockOffset(record, kind);
  pose.ox = record.dx * offset;
  pose.oz = record.dz * offset;
  pose.y = pose.rx = pose.ry = pose.rz = 0;
  pose.sy = 1;
  pose.move = fly && phase === 'back';
  pose.down = fly && phase !== 'back';
  if (!fly) posePushed(pose, t, kind);
  else if (phase === 'fly') poseFlying(pose, record, kind);
  else if (phase === 'bounce') poseBouncing(pose, record, kind);
  else if (phase === 'lie') poseLying(pose, record, kind);
  else if (phase === 'up') poseRising(pose, record, kind);

  if (!fly) return KNOCK.RUNS;
  const lands = before < FLY && t >= FLY ? KNOCK.LANDS : 0;
  const rises = !dead && before < lain && t >= lain ? KNOCK.RISES : 0;
  return KNOCK.RUNS | lands | rises;
}
