/** How spoils fall, bounce, lie, and fly to whoever earned them. */

export const LOOT_SCALE = 1.15;
const GRAVITY = 17;
/** Below that speed nothing bounces. */
const BOUNCE_FROM = 3;
/** The point of a sword goes this deep into the ground. */
const SWORD_DEPTH = 0.16 * LOOT_SCALE;
/** A hero this near needn't wait for his things. */
const AT_HAND = 1.5;

type LootPhase = 'fall' | 'rest' | 'fly' | 'fade';

export interface LootBody {
  x: number;
  y: number;
  z: number;
  vx: number;
  vy: number;
  vz: number;
  /** Height of the ground under it. */
  readonly g: number;
  ph: LootPhase;
  /** Seconds in this phase. */
  t: number;
  rx: number;
  ry: number;
  rz: number;
  wx: number;
  wz: number;
  /** The hero it belongs to, or -1. */
  to: number;
  /** It rests that long at least, and leaves then at the latest. */
  min: number;
  wait: number;
  s: number;
  bounced: boolean;
  // Its flight: from where, how long, and where the hero was last seen
  fx: number;
  fy: number;
  fz: number;
  fd: number;
  hx: number;
  hy: number;
  hz: number;
}

const rand = Math.random;

/** Thrown up from a point, in any direction. */
export function launch(
  [x, y, z]: readonly [number, number, number],
  ground: number,
  to: number,
  speed: number,
  up: number,
  [min, wait]: readonly [number, number],
): LootBody {
  const angle = 2 * Math.PI * rand();
  const flat = speed * (0.6 + 0.6 * rand());
  return {
    x,
    y,
    z,
    g: ground,
    ph: 'fall',
    t: 0,
    to,
    min,
    wait,
    s: 1,
    bounced: false,
    vx: flat * Math.cos(angle),
    vy: up * (0.85 + 0.3 * rand()),
    vz: flat * Math.sin(angle),
    rx: 0,
    ry: 2 * Math.PI * rand(),
    rz: 0,
    wx: 16 * rand() - 8,
    wz: 16 * rand() - 8,
    fx: x,
    fy: y,
    fz: z,
    fd: 0.4,
    hx: x,
    hy: y,
    hz: z,
  };
}

function enter(body: LootBody, phase: LootPhase): void {
  body.ph = phase;
  body.t = 0;
}

/** True once it has come to rest. */
export function fallOn(body: LootBody, dt: number, kind: string | null): boolean {
  const heavy = kind === 'chest' || kind === 'sword';
  body.vy -= GRAVITY * dt * (kind === 'chest' ? 1.4 : 1);
  body.x += body.vx * dt;
  body.y += body.vy * dt;
  body.z += body.vz * dt;
  body.rx += body.wx * dt;
  body.rz += body.wz * dt;
  if (!kind) body.ry += 9 * dt;
  const floor = kind === 'sword' ? body.g - SWORD_DEPTH : body.g;
  if (body.y > floor || body.vy > 0) return false;
  body.y = floor;
  if (!heavy && !body.bounced && body.vy < -BOUNCE_FROM) {
    body.bounced = true;
    body.vy *= -0.32;
    body.vx *= 0.4;
    body.vz *= 0.4;
    body.wx *= 0.5;
    body.wz *= 0.5;
    return false;
  }
  body.vx = body.vy = body.vz = 0;
  enter(body, 'rest');
  return true;
}

/** Leaves the ground for its hero, or for good when nobody comes. `seen` tells where he is. */
export function leaveOn(body: LootBody, seen: (body: LootBody) => boolean): void {
  if (body.t < body.min) return;
  const over = body.t >= body.wait;
  if (body.to < 0 || !seen(body)) {
    if (over) enter(body, 'fade');
    return;
  }
  const away = Math.hypot(body.hx - body.x, body.hz - body.z);
  if (!over && away > AT_HAND) return;
  enter(body, 'fly');
  [body.fx, body.fy, body.fz] = [body.x, body.y, body.z];
  body.fd = Math.min(0.75, 0.32 + 0.03 * away);
}

/** In an arc that ends in the hero's hands; true when it has arrived. */
export function flyOn(body: LootBody, dt: number): boolean {
  const { fx, fy, fz, hx, hy, hz } = body;
  const u = Math.min(1, body.t / body.fd);
  const q = u * u;
  const top = Math.max(fy, hy) + 0.9 + 0.08 * Math.hypot(hx - fx, hz - fz);
  const [a, b, c] = [(1 - q) ** 2, 2 * q * (1 - q), q * q];
  body.x = a * fx + (b * (fx + hx)) / 2 + c * hx;
  body.y = a * fy + b * top + c * hy;
  body.z = a * fz + (b * (fz + hz)) / 2 + c * hz;
  body.ry += 10 * dt;
  body.s = 1 - 0.55 * q;
  return u >= 1;
}

/** Chests sink into the ground, all else shrinks; true when it is gone. */
export function fadeOn(body: LootBody, kind: string | null): boolean {
  const chest = kind === 'chest';
  const v = Math.min(1, body.t / (chest ? 1.4 : 0.6));
  if (chest) {
    body.y = body.g - 1.3 * LOOT_SCALE * v * v;
    body.s = Math.min(1, (1 - v) / 0.4);
  } else body.s = 1 - v;
  return v >= 1;
}
