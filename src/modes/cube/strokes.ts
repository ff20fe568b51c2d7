import { Euler, Matrix4, Quaternion, Vector3 } from 'three';
import { CREATURE_COLORS, cubeHash } from './kit';
import type { CubeRealmView, HeroFigure, Mob, TowerView } from './types';
import { fxOk, sfxR } from './viewkit';

/** How heroes swing and throw their pickaxes, and what their blows do to eye and ear. The creatures' deaths are planned elsewhere. */

export const ACT = { none: 0, strike: 1, work: 2, throw: 3 } as const;

/** Roll of the pickaxe, lean of the body, lift and reach of the hand. */
type PickPose = readonly [roll: number, lean: number, lift: number, reach: number];

const REST: PickPose = [-0.35, 0, 0, 0];

const ease = (x: number): number => {
  const u = Math.min(1, Math.max(0, x));
  return u * u * (3 - 2 * u);
};

function swingCurve(f: number): PickPose {
  if (f < 0.42) {
    const up = 1 - (1 - f / 0.42) ** 2;
    return [-0.35 + 1.4 * up, 0.07 * up, up, -0.04 * up];
  }
  if (f < 0.58) {
    const down = ((f - 0.42) / 0.16) ** 2;
    return [1.05 - 3 * down, 0.07 - 0.25 * down, 1 - 1.15 * down, -0.04 + 0.18 * down];
  }
  if (f < 0.74) return [-1.95 + 0.2 * Math.sin(((f - 0.58) / 0.16) * Math.PI), -0.18, -0.15, 0.14];
  const back = ease((f - 0.74) / 0.26);
  return [-1.95 + 1.6 * back, -0.18 * (1 - back), -0.15 * (1 - back), 0.14 * (1 - back)];
}

function throwCurve(f: number): PickPose {
  if (f < 0.45) {
    const wind = ease(f / 0.45);
    return [-0.35 + 1.7 * wind, 0.1 * wind, wind, -0.06 * wind];
  }
  if (f < 0.7) {
    const loose = ease((f - 0.45) / 0.25);
    return [1.35 - 2.4 * loose, 0.1 - 0.24 * loose, 1 - 0.6 * loose, -0.06 + 0.22 * loose];
  }
  const back = ease((f - 0.7) / 0.3);
  return [-1.05 + 0.7 * back, -0.14 * (1 - back), 0.4 * (1 - back), 0.16 * (1 - back)];
}

// Whom a guard takes on

export function dropFoe(fig: HeroFigure): void {
  if (fig.foe) fig.foe.n = Math.max(0, fig.foe.n - 1);
  fig.foe = null;
}

/** Each claim on a creature sends the next guard to another one. */
export function pickFoe(view: CubeRealmView, fig: HeroFigure, tv: TowerView): Mob | null {
  const own = fig.foe;
  if (own && own.seen === view.frameNo && view.T < own.t2 && (fig.ranged || !own.fly)) return own;
  dropFoe(fig);
  let best: Mob | null = null;
  let least = Number.POSITIVE_INFINITY;
  for (const mob of tv.foes) {
    if (mob.fly && !fig.ranged) continue;
    const away = Math.hypot(mob.cx - fig.x, mob.cz - fig.z);
    const score = away + 3 * mob.n + (view.T < mob.t1 ? 4 : 0) - (fig.ranged && mob.fly ? 3 : 0);
    if (score >= least) continue;
    least = score;
    best = mob;
  }
  if (best) best.n++;
  fig.foe = best;
  return best;
}

// Blows

/** How high above its feet a creature is hit, by kind. */
const HEART = [0.45, 0.45, 0.1, 0.95] as const;
export const mobHeart = (mob: Mob): number => mob.cy + (HEART[mob.type] ?? 0.45);

/** A blow lands on a creature, from (x, z); tier -1 is a turret's bolt. */
export function strike(view: CubeRealmView, mob: Mob, tier: number, x: number, z: number): void {
  mob.hit = view.time;
  if (view.time - mob.ht > 0.5) {
    mob.hx = x;
    mob.hz = z;
  }
  if (view.jump || !fxOk(view, mob.cx, mob.cz)) return;
  const { fx } = view;
  const { cx, cz } = mob;
  const y = mobHeart(mob);
  fx.burst(cx, cz, CREATURE_COLORS[mob.type] ?? 0xffffff, view.lo ? 3 : 5, 2.8, 0.1, y);
  if (tier === 4) fx.burst(cx, cz, 0xff8a2a, 5, 3.2, 0.09, y);
  else if (tier === 5) fx.sparkle(cx, cz, 0x9ff8f0, 4, 0.45, y);
  else fx.burst(cx, cz, 0xfff0c8, 2, 3.5, 0.07, y);
  sfxR(view, 'melee', 0.09);
}

const CHIP_COLORS = [0xa8743f, 0x9a8a6a] as const;

function workHit(view: CubeRealmView, fig: HeroFigure, job: number): void {
  if (view.jump || view.dist > 70 || !fxOk(view, fig.x, fig.z)) return;
  const x = fig.x + 0.55 * Math.cos(fig.face);
  const z = fig.z + 0.55 * Math.sin(fig.face);
  view.fx.burst(x, z, CHIP_COLORS[job] ?? 0xd8d0c0, 3, 1.8, 0.07, fig.y + 0.1);
}

// The cycle

const crossed = (before: number, after: number, mark: number): boolean =>
  after < before ? before < mark || after >= mark : before < mark && mark <= after;

function period(act: number, id: number): number {
  if (act === ACT.strike) return 0.72;
  return act === ACT.throw ? 1.2 : 0.95 * (0.9 + 0.25 * cubeHash(id, 5));
}

function holdPick(fig: HeroFigure, pick: HeroFigure['wpn'], pose: PickPose, side: number): void {
  pick.rotation.z = pose[0];
  pick.position.set(fig.hand.x + pose[3] / fig.s, fig.hand.y + (0.42 * pose[2]) / fig.s, side * fig.hand.z);
}

/** Moves a hero's pickaxes through a step of time and lets happen what their strokes do. */
export function swingStep(
  view: CubeRealmView,
  fig: HeroFigure,
  act: number,
  dt: number,
  mob: Mob | null,
  job: number,
): void {
  if (act !== fig.act) {
    fig.act = act;
    fig.cyc = act === ACT.none ? 0 : 0.3 * cubeHash(fig.id, view.frameNo);
  }
  let right = REST;
  let left = REST;
  let hidden = false;
  if (act !== ACT.none) {
    const before = fig.cyc;
    const turns = before + dt / period(act, fig.id);
    const whole = turns - before >= 1;
    fig.cyc = turns % 1;
    const hits = (mark: number): boolean => whole || crossed(before, fig.cyc, mark);
    if (act === ACT.throw) {
      right = throwCurve(fig.cyc);
      hidden = fig.cyc >= 0.6 && fig.cyc < 0.92;
      if (mob && hits(0.6)) throwPick(view, fig, mob);
    } else {
      right = swingCurve(fig.cyc);
      if (fig.wpn2) left = swingCurve((fig.cyc + 0.5) % 1);
      const land = (): void => {
        if (act === ACT.work) workHit(view, fig, job);
        else if (mob) strike(view, mob, fig.tier, fig.x, fig.z);
      };
      if (hits(0.58)) land();
      if (fig.wpn2 && hits(0.08)) land();
    }
  }
  holdPick(fig, fig.wpn, right, 1);
  fig.wpn.visible = !hidden;
  if (fig.wpn2) holdPick(fig, fig.wpn2, left, -1);
  fig.rig.rotation.z = fig.wpn2 && act !== ACT.throw ? (right[1] + left[1]) / 2 : right[1];
}

// Pickaxes in the air

const THROW_SPEED = 15;

function throwPick(view: CubeRealmView, fig: HeroFigure, mob: Mob): void {
  if (view.jump || view.throws.length >= (view.lo ? 12 : 32)) return;
  const [x0, y0, z0] = [fig.x, fig.y + 0.825, fig.z];
  const [x1, y1, z1] = [mob.cx, mobHeart(mob), mob.cz];
  const way = Math.hypot(x1 - x0, y1 - y0, z1 - z0);
  const dur = Math.max(0.2, way / THROW_SPEED);
  const arc = Math.min(2.2, 0.4 + 0.08 * way);
  view.throws.push({ x0, y0, z0, x1, y1, z1, t: 0, dur, arc, m: mob, tier: fig.tier });
  if (fxOk(view, fig.x, fig.z)) sfxR(view, 'shoot', 0.12);
}

const matrix = new Matrix4();
const place = new Vector3();
const turn = new Quaternion();
const euler = new Euler(0, 0, 0, 'YXZ');
const size = new Vector3(1.2, 1.2, 1.2);

export function stepThrows(view: CubeRealmView, dt: number): void {
  const { throws, throwMesh } = view;
  let slot = 0;
  for (let i = throws.length - 1; i >= 0; i--) {
    const pick = throws[i];
    if (!pick) continue;
    pick.t += dt;
    if (pick.m.seen >= view.frameNo - 1) {
      pick.x1 = pick.m.cx;
      pick.z1 = pick.m.cz;
    }
    const k = Math.min(1, pick.t / pick.dur);
    if (k >= 1) {
      throws.splice(i, 1);
      strike(view, pick.m, pick.tier, pick.x0, pick.z0);
      continue;
    }
    const [dx, dy, dz] = [pick.x1 - pick.x0, pick.y1 - pick.y0, pick.z1 - pick.z0];
    place.set(pick.x0 + dx * k, pick.y0 + dy * k + Math.sin(Math.PI * k) * pick.arc, pick.z0 + dz * k);
    turn.setFromEuler(euler.set(0, -Math.atan2(dz, dx), -17 * pick.t));
    throwMesh.setMatrixAt(slot++, matrix.compose(place, turn, size));
  }
  throwMesh.count = slot;
  if (slot > 0) throwMesh.instanceMatrix.needsUpdate = true;
}
