/*
 * Moves a boss's body through one move, frame by frame. bossMove starts from a neutral shape, lets
 * the routine for brain.move change it according to brain.age, then writes the result to root and
 * body. Place and facing are changed directly on the boss, while halfway and puff in the brain
 * remember one-time and repeated side effects between frames. The landing is dealt elsewhere, but
 * a charge throws the foes in its way at once. goesBack works between moves.
 */
import { tether } from '../../art/combat/attacks';
import { ring, swing as swingFx } from '../../art/combat/blows';
import { GROUND } from '../../art/figures/battleflags';
import { isFighter, isRigBody } from '../../art/figures/fighter';
import { clamp, ease } from '../../core/math';
import { mouth, swingBody, turnTo } from './bossbody';
import { stands, tint } from './fighters';
import { knockOne } from './hits';
import type { BattleShow } from './show';
import type { BossBrain, ShowFighter } from './types';

/** How a boss moves while one of its moves runs: it crouches, leaps, spins, runs, dives. */

/** What a frame of a move does to the body: height, stretch up and sideways, size, and how far it tilts. */
interface Shape {
  lift: number;
  tall: number;
  wide: number;
  size: number;
  tilt: number;
}

interface Frame {
  readonly show: BattleShow;
  readonly boss: ShowFighter;
  readonly brain: BossBrain;
  readonly dt: number;
  readonly shape: Shape;
  /** Bodies with clips act by themselves; others are tilted and squashed. */
  readonly animated: boolean;
}

/**
 * Rises fast and levels off: 0 at 0, about 0.71 at 0.5, and 1 from 1 on.
 */
const wave = (v: number): number => Math.sin((Math.PI / 2) * clamp(v, 0, 1));

/** Lets something happen again and again while the move runs. */
function every({ brain, dt }: Frame, seconds: number, action: () => void): void {
  // One countdown serves the whole move and fires at most once a frame: asked for every 0.05 s in
  // frames of 0.1 s, the action runs once per frame, not twice.
  brain.puff -= dt;
  if (brain.puff > 0) return;
  brain.puff = seconds;
  action();
}

function once({ brain }: Frame, action: () => void): void {
  // There is one flag for the whole move, so a routine has room for only one such event.
  if (brain.halfway) return;
  brain.halfway = true;
  action();
}

/** Carries the boss to a point; walking bodies stride along. */
function carry({ boss }: Pick<Frame, 'boss'>, x: number, z: number): void {
  const { body } = boss;
  if (isRigBody(body) && body.stride !== undefined) {
    body.stride = 1;
    // The distance has to be added before the place changes; afterwards it would be 0.
    body.moved = (body.moved ?? 0) + Math.hypot(x - boss.x, z - boss.z);
  }
  boss.x = x;
  boss.z = z;
}

const along = ({ fromX, fromZ, aimX, aimZ }: BossBrain, n: number): [number, number] => [
  fromX + (aimX - fromX) * n,
  fromZ + (aimZ - fromZ) * n,
];

function swing({ brain, shape, animated }: Frame): void {
  if (animated) return;
  // The wind-up of a throw ends brain.air seconds before the hit: with at 1.5 and air 0.6 the body
  // snaps forward at 0.9.
  const wind = brain.move === 'throw' ? brain.at - brain.air : brain.at;
  const plain = brain.move === 'strike';
  if (brain.age < wind) {
    const e = ease(clamp(brain.age / wind, 0, 1));
    shape.tilt = e * (plain ? 0.3 : 0.18);
    if (!plain) shape.lift = 0.9 * e;
    return;
  }
  // From here the forward lean fades to rest within 0.3 s; after 0.15 s t is 0.5 and the tilt
  // -0.2.
  const t = Math.max(0, 1 - (brain.age - wind) / 0.3);
  shape.tilt = -0.4 * t;
  if (plain) return;
  shape.tall = 1 - 0.2 * t;
  shape.wide = 1 + 0.1 * t;
}

function swell(frame: Frame): void {
  const { show, boss, brain, shape, animated } = frame;
  // Only a nova swells right up to its hit; rain and breath peak at 0.75 s, which is also when the
  // breath starts to sweep.
  const peak = brain.move === 'nova' ? brain.at : 0.75;
  if (brain.age < peak) {
    const e = ease(brain.age / peak);
    Object.assign(shape, { tall: 1 + 0.08 * e, lift: 0.35 * e, tilt: animated ? 0 : 0.2 * e });
  } else {
    const t = Math.max(0, 1 - (brain.age - peak) / 0.35);
    Object.assign(shape, { tall: 1 - 0.1 * t, wide: 1 + 0.05 * t, lift: 0.35 * t, tilt: animated ? 0 : -0.25 * t });
  }
  if (brain.move !== 'breath' || brain.age < 0.75 || brain.age > 1.75) return;
  // One full sine in the second from 0.75 to 1.75, 0.4 of halfAngle to either side. Only the body
  // turns; face stays as the middle of the sweep.
  boss.body.rotation.y = boss.face + Math.sin(2 * Math.PI * (brain.age - 0.75)) * 0.4 * brain.halfAngle;
  once(frame, () => show.shake(0.25));
  every(frame, 0.12, () => show.shake(0.12));
}

function leap(frame: Frame): void {
  const { show, boss, brain, shape } = frame;
  const { age, at, air } = brain;
  if (age < 0.32) {
    const e = wave(age / 0.32);
    Object.assign(shape, { tall: 1 - 0.2 * e, wide: 1 + 0.1 * e });
  } else if (age < at) {
    once(frame, () => {
      show.fx.dust(boss.x, boss.z, 1.6);
      ring(show.fx, boss.x, boss.z, 0xffffff, boss.radius + 1, 0.4);
      if (isRigBody(boss.body)) boss.body.roar();
      show.sfx('whoosh', boss);
    });
    const n = clamp((age - 0.32) / air, 0, 1);
    const far = Math.hypot(brain.aimX - brain.fromX, brain.aimZ - brain.fromZ);
    carry(frame, ...along(brain, ease(n)));
    // 4n(1 - n) is 0 at both ends and 1 in the middle, so the boss leaves and meets the ground at
    // height 0. With radius 2 and a leap of 10 the peak is 1.6 + 1 + 1.5 = 4.1.
    Object.assign(shape, {
      lift: (1.6 + 0.5 * boss.radius + 0.15 * far) * 4 * n * (1 - n),
      tall: 1.1 - 0.12 * n,
      wide: 0.95,
    });
  } else {
    // Squared, so that the squash springs back quickly at first: only a quarter of it is left
    // after 0.25 s.
    const q = Math.max(0, 1 - (age - at) / 0.5) ** 2;
    Object.assign(shape, { tall: 1 - 0.25 * q, wide: 1 + 0.12 * q });
  }
}

function spin(frame: Frame): void {
  const { show, boss, brain } = frame;
  const turn = brain.spin * 2 * Math.PI * ease(Math.min(1, brain.age / 0.85));
  // Turns the root and not the body, so face and the body's own rotation are still right after the
  // spin.
  boss.root.rotation.y = turn;
  if (brain.age < 0.12 || brain.age > 0.75) return;
  every(frame, 0.09, () => {
    const a = boss.face + turn;
    const [tone] = tint(show, boss);
    swingFx(show.fx, boss.x, boss.z, a, boss.radius + 1.8, tone, Math.max(0.8, 0.7 * boss.hitY));
    const d = boss.radius + 1;
    show.fx.dust(boss.x + d * Math.cos(a), boss.z - d * Math.sin(a), 0.5, undefined, 5);
  });
}

/** Whoever is in the way of a charge is thrown aside. */
function runOver({ show, boss, brain }: Frame): void {
  const [fx, fz] = [Math.cos(brain.heading), -Math.sin(brain.heading)];
  for (const foe of show.sides[brain.side === 0 ? 1 : 0]) {
    if (!stands(foe) || foe.structure || foe.dodging || brain.crushed.includes(foe)) continue;
    const [dx, dz] = [foe.x - boss.x, foe.z - boss.z];
    if (Math.hypot(dx, dz) >= boss.radius + foe.radius + 0.35) continue;
    // Noted so that nobody is thrown twice in one charge, and so that reaches in bossland lets the
    // foe's blow land however far it has flown.
    brain.crushed.push(foe);
    // The sign tells on which side of the run the foe stands, and it is pushed out that way and
    // 0.6 onwards. Running along +x, a foe at dz 1 gets side 1 and a push of (0.6, 1); one dead
    // ahead goes to side 1 too.
    const side = dz * fx - dx * fz < 0 ? -1 : 1;
    knockOne(foe, -fz * side + 0.6 * fx, fx * side + 0.6 * fz, 1);
    show.fx.burst(foe.x, foe.z, 0xfff4d0, 6, 4, 0.1, 1);
    show.sfx('thud', foe);
  }
}

function charge(frame: Frame): void {
  const { show, boss, brain, shape, dt } = frame;
  if (brain.age < 0.45) {
    const e = wave(brain.age / 0.45);
    Object.assign(shape, { tall: 1 - 0.12 * e, wide: 1 + 0.06 * e });
    every(frame, 0.14, () => show.fx.dust(boss.x, boss.z, 0.8, undefined, 6));
  } else if (!brain.hit) {
    once(frame, () => show.sfx('roar', boss));
    // The run fills the time between 0.45 s and the hit. The floor of 0.01 keeps a hit at 0.45 or
    // earlier from dividing by zero or running backwards.
    carry(frame, ...along(brain, clamp((brain.age - 0.45) / Math.max(0.01, brain.at - 0.45), 0, 1)));
    shape.lift = 0.12 * Math.abs(Math.sin(22 * brain.age));
    every(frame, 0.05, () => show.fx.dust(boss.x, boss.z, 0.7, undefined, 5));
    runOver(frame);
  } else if (isRigBody(boss.body) && boss.body.stride !== undefined) {
    // After the hit the legs wind down, from a stride of 1 to 0 in 0.2 s.
    boss.body.stride = Math.max(0, boss.body.stride - 5 * dt);
  }
}

function roar({ brain, shape }: Frame): void {
  const e = brain.age < brain.at ? ease(brain.age / brain.at) : Math.max(0, 1 - (brain.age - brain.at) / 0.6);
  Object.assign(shape, { tall: 1 + 0.06 * e, wide: 1 + 0.04 * e, lift: Math.abs(0.03 * e * Math.sin(60 * brain.age)) });
}

function blink(frame: Frame): void {
  const { show, boss, brain, shape } = frame;
  if (brain.age < 0.32) {
    const e = ease(brain.age / 0.32);
    Object.assign(shape, { size: 1 - 0.96 * e, lift: 0.6 * e });
    return;
  }
  // The boss changes place while it is shrunk to about 4 percent of its size, so the jump hardly
  // shows.
  once(frame, () => {
    boss.x = brain.toX;
    boss.z = brain.toZ;
    // Foes may have moved or fallen since the move began, so the aim goes to the first gathered
    // one still standing. With none left the old aim stays.
    const target = brain.gathered.find(({ foe }) => stands(foe))?.foe;
    if (target) {
      brain.aimX = target.x;
      brain.aimZ = target.z;
    }
    turnTo(boss, brain.aimX, brain.aimZ);
    const blow = swingBody(boss, brain.aimX, brain.aimZ, true, 0.36);
    // The moment of the hit is settled only now, by the body's own swing. The least wait of 0.21 s
    // is longer than the 0.16 s of growing back, so the boss has its full size when it strikes.
    brain.at = Math.max(brain.age + 0.21, brain.age + blow);
    brain.end = brain.at + 0.4;
    show.sfx('whoosh', boss);
  });
  const e = ease(clamp((brain.age - 0.32) / 0.16, 0, 1));
  Object.assign(shape, { size: 0.04 + 0.96 * e, lift: 0.6 * (1 - e) });
}

function swoop(frame: Frame): void {
  const { show, boss, brain, shape } = frame;
  const high = 2.4 + 0.5 * boss.radius;
  if (brain.age < 0.4) {
    const e = ease(brain.age / 0.4);
    Object.assign(shape, { lift: high * e, tall: 1 - 0.1 * Math.sin(Math.PI * e) });
    return;
  }
  const a = (brain.age - 0.4) / brain.air;
  if (a < 1) {
    carry(frame, brain.fromX + (brain.toX - brain.fromX) * a, brain.fromZ + (brain.toZ - brain.fromZ) * a);
    // Over the last 40 percent of the flight this falls from 1 to 0 and brings the boss down.
    // Halfway the dip leaves 0.4 of high, which is 1.36 for a radius of 2.
    const down = a > 0.6 ? 1 - ease((a - 0.6) / 0.4) : 1;
    shape.lift = high * (1 - 0.6 * Math.sin(Math.PI * a)) * down;
    every(frame, 0.06, () => show.fx.dust(boss.x, boss.z, 0.6, undefined, 4));
    return;
  }
  const t = Math.max(0, 1 - (brain.age - 0.4 - brain.air) / 0.4);
  Object.assign(shape, { tall: 1 - 0.15 * t, wide: 1 + 0.08 * t });
}

function pull(frame: Frame): void {
  const { show, boss, brain, shape } = frame;
  const r = clamp((brain.age - 0.2) / 0.6, 0, 1);
  shape.tall = 1 + 0.05 * Math.sin(Math.PI * r);
  for (const foe of brain.pulled) {
    if (!foe.dragged || !stands(foe)) continue;
    const { x0, z0 } = foe.dragged;
    // The 1 covers a foe exactly at the boss's centre, where the direction would be 0 / 0.
    const d = Math.hypot(x0 - boss.x, z0 - boss.z) || 1;
    const stop = boss.radius + foe.radius + 0.6;
    const e = ease(r);
    // Worked out from the starting point each frame, so nothing adds up over time. From 10 away,
    // with radii 2 and 0.5, the foe ends 3.1 from the boss on the side it came from; one that
    // began nearer is moved outwards.
    foe.x = x0 + (boss.x + ((x0 - boss.x) / d) * stop - x0) * e;
    foe.z = z0 + (boss.z + ((z0 - boss.z) / d) * stop - z0) * e;
    foe.dragged.y = 0.6 * Math.sin(Math.PI * r);
    foe.face = Math.atan2(foe.z - boss.z, boss.x - foe.x);
  }
  const { monsterFx } = show;
  if (monsterFx && !brain.hit) {
    every(frame, 0.05, () => {
      for (const foe of brain.pulled) {
        if (stands(foe)) tether(monsterFx, brain.element, mouth(boss), [foe.x, foe.groundY + foe.hitY, foe.z]);
      }
    });
  }
  // The swing starts 0.42 s ahead of the hit. The time it reports is dropped, because brain.at is
  // already fixed.
  if (brain.age >= brain.at - 0.42) once(frame, () => void swingBody(boss, brain.aimX, brain.aimZ, true, 0));
}

/**
 * bossMove looks the move up without a fallback, so a new move needs its entry here.
 */
const MOTIONS = {
  strike: swing,
  slam: swing,
  spikes: swing,
  throw: swing,
  nova: swell,
  rain: swell,
  breath: swell,
  leap,
  spin,
  charge,
  roar,
  blink,
  swoop,
  pull,
} as const;

/** One frame of the move under way. */
export function bossMove(show: BattleShow, boss: ShowFighter, brain: BossBrain, dt: number): void {
  if (!brain.move) return;
  const { root, body } = boss;
  // Made anew each frame: whatever a routine leaves alone goes back to rest and nothing builds up.
  const shape: Shape = { lift: 0, tall: 1, wide: 1, size: 1, tilt: 0 };
  const animated = isFighter(body);
  MOTIONS[brain.move]({ show, boss, brain, dt, shape, animated });
  const { lift, tall, wide, size, tilt } = shape;
  root.position.y = GROUND + lift;
  root.scale.set(wide * size, tall * size, wide * size);
  if (!animated) body.rotation.z = tilt;
}

/** Metres a second on the way back from a leap. */
const BACK = 9;

/** Where everybody has a place, a boss returns to its own before the next move; true while it is on its way. */
export function goesBack(show: BattleShow, boss: ShowFighter, dt: number): boolean {
  const { x, z, homeX, homeZ, body } = boss;
  const away = Math.hypot(homeX - x, homeZ - z);
  if (!show.front.rows || away === 0) return false;
  // Capped at 1 so the boss doesn't run past its place; a frame of 1/60 s covers 0.15 m. The check
  // above keeps away from being 0 here.
  const step = Math.min(1, (BACK * dt) / away);
  turnTo(boss, homeX, homeZ);
  carry({ boss }, x + step * (homeX - x), z + step * (homeZ - z));
  if (step < 1) return true;
  // On arrival it takes up its guard direction, stops striding and reports false in the same
  // frame.
  boss.face = body.rotation.y = boss.guard;
  if (isRigBody(body) && body.stride !== undefined) body.stride = 0;
  return false;
}
