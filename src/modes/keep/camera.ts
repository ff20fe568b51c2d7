import { Color, type DirectionalLight, Raycaster, Vector2, Vector3 } from 'three';
import { moveByKeys } from '../../art/drawing/orbit';
import { angleDiff, clamp, lerp } from '../../core/math';
import { touch } from '../../settings/gfx';
import { stands } from '../battles/fighters';
import { INNER_WALL } from '../skymap/townwalls';
import { GATE, type ShownWave, STONE } from './records';
import { OVER_STONE } from './signs';
import { spot, zoneAt } from './spots';
import { type CameraGoal, type KeepLiveView, SUN } from './view';
import { groundY } from './walk';
import { fightSpot, innerGateOf } from './wavespot';

/** The camera circles a point of the island and flies to the zone that is looked at. */

/** `back`: how far behind its spot the middle of the picture lies. */
const VIEWS = {
  gate: { dist: 62, pitch: 0.78, turn: 0.38, back: 4 },
  // Before the hall the stone is in the picture, too.
  hall: { dist: 54, pitch: 1.05, turn: -0.15, back: 13 },
  // The gate stands behind those who fight, in the middle of the picture.
  out: { dist: 43, pitch: 0.56, turn: Math.PI + 0.07, back: -8.5 },
  in: { dist: 64, pitch: 1.08, turn: Math.PI / 2, back: 4 },
} as const;

/** Over the inner wall the camera looks past its towers, from aside. */
const ASIDE = { wide: 0.7, upright: 0.5 } as const;
const SUN_FAR = 114;
/** In the outer court the sun stands low and beside the camera: shadows are long, and the wall behind the fight is lit. */
const COURT_SUN = {
  low: { aside: -1.05, high: 52 },
  // Between two walls it shines along them.
  over: { aside: -1.9, high: 75 },
} as const;
/** There shadows are drawn for the fight alone: half of what lies across the light, and of what lies along it. */
const SHADE = { wide: 34, high: 20, soft: 1.5 } as const;
const LENS = 42;
const halfOf = (lens: number): number => Math.tan((lens * Math.PI) / 360);
/** From farther away one sees the keep by day. */
const EVENING_FAR = 95;
/** Sun, sky, ground and how far shadows keep off what throws them: as a rule, and under the low sun, which makes them blue. */
const DAY = {
  sun: 2.1,
  gold: new Color(0xfff2dc),
  off: 0.6,
  bias: -0.0006,
  sky: 1.25,
  tone: new Color(0xdfeeff),
  ground: new Color(0x6a5a48),
} as const;
const LOW = {
  sun: 6.6,
  gold: new Color(0xffbe72),
  off: 0.3,
  bias: -0.0001,
  sky: 1.45,
  tone: new Color(0x7a9cff),
  ground: new Color(0x6a5a50),
} as const;

/**
 * In the outer court the picture ends above at the gate: it looks so many metres past the fight, and is never nearer than this
 * over the free share of its height, so that the open gate is in it. A wider lens from `low` and near makes those larger
 * who stand before others; where a wall of the upper keep is in its way, it looks from `over` it, through the usual one.
 */
const COURT = {
  low: { lens: 57, pitch: 0.48, past: 1.2, near: 29.5, high: 0.31, upright: 0.98 },
  over: { lens: LENS, pitch: 0.56, past: 1.5, near: 32.2, high: 0.36, upright: 0.85 },
} as const;
export type CourtView = keyof typeof COURT;
/** Nor is it so far that nobody is known, or in a tall picture that the evening ends. */
const COURT_FAR = { usual: 43.5, most: 92 } as const;

const HOUSE = 8;
/** Where squads fight no house is built. */
const OPEN = 4;
const ROOF = 11;
const MOST_RISE = 45;
/** From so near what stands between camera and ground counts, at these shares of the way. */
const CLOSE = 70;
const SIGHT = [0.4, 0.6, 0.8, 1] as const;

const look = new Vector3();
const up = new Vector3(0, 1, 0);
const right = new Vector3();
const above = new Vector3();
const ray = new Raycaster();
const pointer = new Vector2();

export function aim(view: KeepLiveView, zone: number, wave: ShownWave | null): void {
  const { world } = view;
  const at = wave ? fightSpot(view, wave) : spot(world, zone, 0);
  const kind = world.zones[zone]?.kind ?? 'gate';
  const { dist, pitch, turn }: Record<'dist' | 'pitch' | 'turn', number> =
    VIEWS[wave && innerGateOf(view, wave) ? 'gate' : kind];
  const { back } = VIEWS[kind];
  const { x, y, z, nx, nz } = at;
  // A tall picture is narrow: what it shows must be farther away.
  const far = dist * Math.max(1, (0.62 * view.height) / view.width);
  const goal = {
    x: x - back * nx,
    y,
    z: z - back * nz,
    dist: far,
    pitch,
    yaw: Math.atan2(nx, -nz) + turn,
  };
  if (kind === 'out') {
    const low = { ...goal, pitch: COURT.low.pitch };
    view.court = hiddenFrom(view, low) ? 'over' : 'low';
    if (view.court === 'low') goal.pitch = low.pitch;
    else goal.yaw += ASIDE[view.width > view.height ? 'wide' : 'upright'];
  }
  const { yaw } = goal;
  view.goal = goal;
  // Close behind the outer wall everybody would stand in its shadow.
  const { aside, high } = COURT_SUN[view.court];
  view.sunGoal = kind === 'out' ? { yaw: yaw + aside, high } : SUN;
}

/** Pixels that the board above and the zones below take from the keep. */
const BARS = 98;
const freeHigh = ({ height, beside }: KeepLiveView): number => 1 - BARS / (height - beside.cover[1]);

/** How much of a fight's spread the picture holds, from how near and how far, and the shares of it that are free. */
const FIT = {
  spread: 1.9,
  tall: 1.2,
  least: 5,
  near: 27,
  far: 48,
  /** With the stone in the picture, too. */
  stone: 62,
  high: 0.36,
  wide: 0.55,
  toward: 0.14,
  upright: 0.75,
} as const;
const STONE_WEIGHT = 4;
/** Whoever stands farther back waits on the pier or the stair until there is room for him. */
const IN_FIGHT = 12;
/** Metres that the fight may move, and the share by which it may grow, before the camera goes after it. */
const SLACK = { move: 2.2, grow: 0.12 } as const;

/** Those who still fight stay in the picture, as large as they can be, until the player looks around himself or rockets rise. */
export function followFight(view: KeepLiveView): void {
  const { show, free, focus } = view;
  const { zone, wave } = view.fight;
  if (free || view.triumph.rockets > 0 || !show.active || zone !== wave?.zone) return;
  const { yaw = view.yaw, pitch = view.pitch } = view.goal ?? {};
  const [sin, cos] = [Math.sin(yaw), Math.cos(yaw)];
  let [n, x, y, z, across, along, across2, along2, y2] = [0, 0, 0, 0, 0, 0, 0, 0, 0];
  for (const side of show.sides) {
    for (const fighter of side) {
      if (!stands(fighter) || fighter.structure === GATE) continue;
      if ((show.front.places.get(fighter)?.out ?? 0) > IN_FIGHT) continue;
      // What they all fight for counts as much as a few of them.
      const weight = fighter.structure === STONE ? STONE_WEIGHT : 1;
      const [a, b] = [fighter.x * cos + fighter.z * sin, fighter.z * cos - fighter.x * sin];
      n += weight;
      x += weight * fighter.x;
      y += weight * fighter.groundY;
      z += weight * fighter.z;
      across += weight * a;
      along += weight * b;
      across2 += weight * a * a;
      y2 += weight * fighter.groundY ** 2;
      along2 += weight * b * b;
    }
  }
  if (!n) return;
  const deviation = (sum: number, squares: number): number => Math.sqrt(Math.max(0, squares / n - (sum / n) ** 2));
  const spread = (sum: number, squares: number): number => Math.max(FIT.least, FIT.spread * deviation(sum, squares));
  const deep = spread(along, along2);
  const shape = (view.width - view.beside.cover[0]) / (view.height - view.beside.cover[1]);
  // Some stand on walls.
  const tall = FIT.tall * deviation(y, y2);
  const court = view.world.zones[zone]?.kind === 'out' ? COURT[view.court] : null;
  const high = (2 * (deep * Math.sin(pitch) + tall * Math.cos(pitch))) / (court ?? FIT).high;
  const wide = (2 * spread(across, across2)) / (FIT.wide * shape);
  // A tall picture holds a row only from farther away.
  const taller = Math.max(1, (court ?? FIT).upright / shape);
  const far = court ? Math.min(COURT_FAR.most, COURT_FAR.usual * taller) : FIT.far * taller;
  const dist = clamp(Math.max(high, wide), court ? court.near / freeHigh(view) : FIT.near, far);
  // What is near takes more of the picture than what is far.
  const toward = court ? -court.past : FIT.toward * deep;
  const to = { x: x / n + toward * sin, y: y / n, z: z / n - toward * cos, dist, pitch, yaw };
  let past = view.world.stone.struck ? pastFront(view, to) : 0;
  if (past > 0) {
    // Looking past the front would push those who attack under the zones.
    to.dist = Math.min((far * FIT.stone) / FIT.far, dist + (2 * past * Math.sin(pitch)) / FIT.high);
    past = pastFront(view, to);
  }
  to.x -= past * sin;
  to.z += past * cos;
  const at = view.goal ?? { x: focus.x, z: focus.z, dist: view.dist };
  const moved = Math.hypot(at.x - to.x, at.z - to.z) > SLACK.move;
  if (moved || Math.abs(at.dist / to.dist - 1) > SLACK.grow) view.goal = to;
}

/** How far past the front the camera must look on a low screen, so that the stone stands below its sign and the board. */
function pastFront(
  { world, camera, signs, height, beside: { cover } }: KeepLiveView,
  { x, y, z, dist, pitch, yaw }: Required<CameraGoal>,
): number {
  const { door } = world.stone;
  const [sin, cos] = [Math.sin(pitch), Math.cos(pitch)];
  const ahead = (door.z - z) * Math.cos(yaw) - (door.x - x) * Math.sin(yaw);
  const up = door.y + OVER_STONE - y;
  // The slope at which the camera sees the lower edge of the sign.
  const edge = Math.tan((camera.fov * Math.PI) / 360) * (1 - (2 * signs.board + cover[1]) / height);
  const most = (edge * (dist - up * sin) - up * cos) / (sin - edge * cos);
  return Math.max(0, ahead - most);
}

/** Times the distance to which the first flight comes. */
const FIRST = 3;

export function focusHome(view: KeepLiveView): void {
  view.free = false;
  view.sunGoal = SUN;
  // A narrow picture holds the island only from farther away.
  const narrow = Math.min(1, 0.3 + (0.5 * (view.width - view.beside.cover[0])) / (view.height - view.beside.cover[1]));
  const far = (view.world.R * 2.1) / narrow / freeHigh(view);
  // The long side of the island lies across the picture.
  view.goal = { x: 0, y: 0, z: 0, dist: clamp(far, 220, view.reach.far), pitch: 0.95, yaw: Math.PI };
}

/** The first flight only comes nearer: the fight stands in the middle from its first moment on. */
export function approach(view: KeepLiveView): void {
  const { goal } = view;
  if (!goal) return;
  view.focus.set(goal.x, goal.y, goal.z);
  view.yaw = goal.yaw ?? view.yaw;
  Object.assign(view.sunAt, view.sunGoal);
  view.dist = Math.min(view.dist, FIRST * goal.dist);
}

/** Ends a flight where it leads. */
export function arrive(view: KeepLiveView): void {
  const { goal } = view;
  if (!goal) return;
  view.focus.set(goal.x, goal.y, goal.z);
  view.dist = goal.dist;
  view.pitch = goal.pitch ?? view.pitch;
  view.yaw = goal.yaw ?? view.yaw;
  view.goal = null;
}

/** Shares of the way that is left, a second. */
const FLIGHT = 2.6;

function fly(view: KeepLiveView, dt: number): void {
  const { goal, focus } = view;
  if (!goal) return;
  const k = Math.min(1, FLIGHT * dt);
  focus.lerp(look.set(goal.x, goal.y, goal.z), k);
  view.dist += (goal.dist - view.dist) * k;
  if (goal.pitch !== undefined) view.pitch += (goal.pitch - view.pitch) * k;
  if (goal.yaw !== undefined) view.yaw += angleDiff(view.yaw, goal.yaw) * k;
  const there = Math.hypot(goal.x - focus.x, goal.z - focus.z) < 0.05 && Math.abs(goal.dist - view.dist) < 0.2;
  if (there) view.goal = null;
}

function light(view: KeepLiveView, dt: number): void {
  const { sun, sky, sunAt, focus, dist, cast } = view;
  const sunGoal = dist < EVENING_FAR ? view.sunGoal : SUN;
  const k = Math.min(1, FLIGHT * dt);
  sunAt.yaw += angleDiff(sunAt.yaw, sunGoal.yaw) * k;
  sunAt.high += (sunGoal.high - sunAt.high) * k;
  sun.position.set(focus.x + SUN_FAR * Math.sin(sunAt.yaw), sunAt.high, focus.z - SUN_FAR * Math.cos(sunAt.yaw));
  sun.target.position.set(focus.x, 0, focus.z);
  const low = (SUN.high - sunAt.high) / (SUN.high - COURT_SUN.low.high);
  view.dusk = low;
  sun.intensity = lerp(DAY.sun, LOW.sun, low);
  sun.color.lerpColors(DAY.gold, LOW.gold, low);
  sky.intensity = lerp(DAY.sky, LOW.sky, low);
  sky.color.lerpColors(DAY.tone, LOW.tone, low);
  sky.groundColor.lerpColors(DAY.ground, LOW.ground, low);
  if (!cast) return;
  sun.shadow.normalBias = lerp(DAY.off, LOW.off, low);
  sun.shadow.bias = lerp(DAY.bias, LOW.bias, low);
  const half = clamp(0.55 * dist, 50, 190);
  const { wide, high, soft } = low > 0.5 ? SHADE : { wide: half, high: half, soft: 1 };
  const { camera } = sun.shadow;
  sun.shadow.radius = soft;
  if (low > 0.5) steady(sun);
  if (Math.abs(camera.right - wide) <= 4 && Math.abs(camera.top - high) <= 4) return;
  Object.assign(camera, { left: -wide, right: wide, top: high, bottom: -high });
  camera.updateProjectionMatrix();
}

/** The shadows' map moves by whole points, or their edges would crawl when the camera follows the fight. */
function steady({ position, target, shadow: { mapSize } }: DirectionalLight): void {
  look.subVectors(target.position, position).normalize();
  right.crossVectors(look, up).normalize();
  above.crossVectors(right, look);
  for (const [axis, half] of [
    [right, SHADE.wide],
    [above, SHADE.high],
  ] as const) {
    const point = (2 * half) / mapSize.x;
    const at = target.position.dot(axis);
    const off = Math.round(at / point) * point - at;
    position.addScaledVector(axis, off);
    target.position.addScaledVector(axis, off);
  }
}

/** How high the camera must be at a place, so that it looks over houses and walls and not into them. */
function clearance({ world }: KeepLiveView, x: number, z: number, y: number): number {
  const hall = Math.hypot(x, z) < world.hallR + 2;
  const over = world.near(x, z) ? OPEN : HOUSE;
  let least = hall ? world.P.hallTop + ROOF : groundY(world, x, z, ROOF) + over;
  // The roofs of towers aren't part of what stands in a walker's way.
  for (let high = Math.max(y, least); world.post(x, z, 2, high) || world.post(x, z, 2, high - ROOF); high++) {
    least = high + 1;
  }
  return least;
}

/** How high a camera must be to see a point over all that stands between. */
function leastHigh(view: KeepLiveView, to: Pick<CameraGoal, 'x' | 'y' | 'z'>, x: number, y: number, z: number): number {
  let least = y;
  for (const share of SIGHT) {
    const along = (from: number, end: number): number => from + (end - from) * share;
    const over = clearance(view, along(to.x, x), along(to.z, z), along(to.y, y));
    least = Math.max(least, to.y + (over - to.y) / share);
  }
  return least;
}

/** How far to both sides of its middle a fight must be seen. */
const FLANK = 10;

/** Metres that a low camera keeps from the inner wall, where its towers stand out. */
const CLEAR = 14;
/** What may be higher than the line of sight. */
const BEFORE = 1;

/** Whether a camera would stand in the upper keep's inner wall, or behind it. */
function withinWall({ world }: KeepLiveView, x: number, z: number): boolean {
  const { f, s } = world.frac(x, z);
  return world.U && (f - INNER_WALL.f) * s < INNER_WALL.th / 2 + CLEAR;
}

/** Whether more than that would stand before a low camera that has arrived. */
function hiddenFrom(view: KeepLiveView, goal: Required<CameraGoal>): boolean {
  const { x, y, z, dist, pitch, yaw } = goal;
  const away = (dist * halfOf(LENS)) / halfOf(COURT.low.lens);
  const flat = away * Math.cos(pitch);
  const high = y + away * Math.sin(pitch);
  const [cos, sin] = [Math.cos(yaw), Math.sin(yaw)];
  if (withinWall(view, x + sin * flat, z - cos * flat)) return true;
  return [-FLANK, 0, FLANK].some((aside) => {
    const to = { x: x + aside * cos, y, z: z + aside * sin };
    return leastHigh(view, to, x + sin * flat, high, z - cos * flat) - high > BEFORE;
  });
}

/** A flight that isn't over when its end is nearer than this passes over walls and towers. */
const LANDED = 14;

/** Whoever comes near by himself, or flies somewhere, is lifted over what would fill the picture. */
function riseOver(view: KeepLiveView, x: number, y: number, z: number, dt: number): number {
  const { focus, free, dist, goal } = view;
  const flies = goal !== null && Math.hypot(goal.x - focus.x, goal.z - focus.z) + Math.abs(goal.dist - dist) > LANDED;
  const least = flies || (free && dist < CLOSE) ? leastHigh(view, focus, x, y, z) : y;
  view.rise += (Math.min(MOST_RISE, least - y) - view.rise) * Math.min(1, 5 * dt);
  return y + view.rise;
}

/** Changes the lens; answers how much nearer the camera comes for it, so that what is looked at stays as large. */
function through({ camera, dusk, court }: KeepLiveView): number {
  const lens = lerp(LENS, COURT[court].lens, dusk);
  if (Math.abs(camera.fov - lens) > 0.01) {
    camera.fov = lens;
    camera.updateProjectionMatrix();
  }
  return halfOf(LENS) / halfOf(lens);
}

export function camStep(view: KeepLiveView, dt: number): void {
  moveByKeys(view, dt);
  fly(view, dt);
  const { focus, yaw, pitch, dist, camera, world } = view;
  const out = Math.hypot(focus.x, focus.z);
  const most = world.R + 40;
  if (out > most) {
    focus.x *= most / out;
    focus.z *= most / out;
  }
  const wide = view.shake * clamp(dist / 40, 0.6, 2.5);
  const off = (): number => (wide > 0 ? (Math.random() - 0.5) * wide : 0);
  view.shake = Math.max(0, view.shake - 2.4 * dt);
  light(view, dt);
  const away = dist * through(view);
  const flat = away * Math.cos(pitch);
  const [x, z] = [focus.x + Math.sin(yaw) * flat, focus.z - Math.cos(yaw) * flat];
  const y = riseOver(view, x, focus.y + away * Math.sin(pitch), z, dt);
  camera.position.set(x + off(), y + off(), z + off());
  camera.lookAt(focus);
  camera.updateMatrixWorld();
}

// Choosing

export function squadUnder(view: KeepLiveView, x: number, y: number): number | null {
  return view.tokens.squadAt(view.camera, x, y, view.width, view.height, touch ? 26 : 16);
}

/** The zone under a point of the picture; none in the sky. */
export function zoneUnder(view: KeepLiveView, x: number, y: number): number | null {
  const { world, camera, width, height } = view;
  ray.setFromCamera(pointer.set((2 * x) / width - 1, 1 - (2 * y) / height), camera);
  const { origin, direction } = ray.ray;
  if (direction.y > -0.02) return null;
  let ground = 0;
  const at = (): [number, number] => {
    const far = (ground - origin.y) / direction.y;
    return [origin.x + direction.x * far, origin.z + direction.z * far];
  };
  for (let i = 0; i < 2; i++) ground = groundY(world, ...at(), ground);
  return zoneAt(world, ...at());
}
