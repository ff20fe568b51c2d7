import { walkPose } from '../../art/models/heroes/poses';
import { clamp } from '../../core/math';
import { DUNGEON_STEP } from '../../core/tables/dungeons';
import { SPIRIT_COLOR } from './looks';
import { snd } from './sound';
import type { DungeonView, HealthBar, HeroView, MobView } from './types';

/** Moves the figures: between the run's steps, out of the portal, into blows and to the ground. */

/** Heroes come through the portal so many seconds apart, each in so many. */
const GATE_STAGGER = 0.35;
const EMERGE_TIME = 0.5;
/** Whoever should have come longer ago is simply there. */
const LATE = 1;
export const SWING_TIME = 0.32;
const FALL_TIME = 0.5;
const STEPS = 3.2;
const STROLL = 1.1;
/** Metres a second at which anybody is drawn on his way, also around what the run lets him pass through. */
export const FASTEST = 9;
/** The same once the fight is over, and how the team stands around the boss's chest: how far from it and from each other. */
const AT_EASE = 4;
const ROUND = { far: 2.6, turn: 0.55 } as const;
/** Whoever has fallen behind so far no longer looks for a way around. */
const BEHIND = 3;
/** Nobody is drawn deeper in a pit. */
const DEEPEST = { hero: -0.45, mob: -0.6 } as const;

const spot = { x: 0, z: 0 };

/** Where a unit is between two steps, out of what is solid. Who has won comes to see what is in the chest. */
function between({ run, tour, land, T, chest, heroes }: DungeonView, one: HeroView | MobView): void {
  const { u, px, pz, r } = one;
  if (chest && u.hero && !u.down) {
    const turn = chest.group.rotation.y + ROUND.turn * (u.i - (heroes.length - 1) / 2);
    spot.x = chest.x + ROUND.far * Math.sin(turn);
    spot.z = chest.z + ROUND.far * Math.cos(turn);
  } else {
    const k = run.done || tour ? 1 : clamp((T - run.t) / DUNGEON_STEP, 0, 1);
    spot.x = px + (u.x - px) * k;
    spot.z = pz + (u.z - pz) * k;
  }
  if (land) [spot.x, spot.z] = land.resolve(spot.x, spot.z, r);
}

/** The spot may have leapt to the other side of a hut: the figure walks there, and along its wall if it can. */
function walkOn(
  { land, live, speed, snapCam, ended }: DungeonView,
  { vx, vz, r }: HeroView | MobView,
  dt: number,
): void {
  const [dx, dz] = [spot.x - vx, spot.z - vz];
  const d = Math.hypot(dx, dz);
  const most = dt * (ended ? AT_EASE : FASTEST * (live ? 1 : speed));
  if (snapCam || d <= most) return;
  const [x, z] = [vx + (dx / d) * most, vz + (dz / d) * most];
  const [ax, az] = (d < BEHIND && land?.resolve(x, z, r)) || [x, z];
  const around = Math.hypot(ax - vx, az - vz) <= most;
  spot.x = around ? ax : x;
  spot.z = around ? az : z;
}

/** Takes it towards the spot; answers its speed. */
function glide(view: DungeonView, one: HeroView | MobView, dt: number): number {
  walkOn(view, one, dt);
  const { x, z } = spot;
  const { u, root } = one;
  const [dx, dz] = [x - one.vx, z - one.vz];
  const d = Math.hypot(dx, dz);
  const speed = Math.min(12, d / Math.max(0.001, dt));
  one.vx = x;
  one.vz = z;
  let face = u.face;
  const foe = u.tgt >= 0 ? (u.hero ? view.run.mobs : view.run.heroes)[u.tgt] : undefined;
  if (speed > 0.6 && d > 0.0001) face = Math.atan2(dz, dx);
  else if (u.hero && view.chest) face = Math.atan2(view.chest.z - z, view.chest.x - x);
  else if (foe && !foe.down) face = Math.atan2(foe.z - z, foe.x - x);
  const turn = face - one.face;
  one.face += (turn - 2 * Math.PI * Math.round(turn / (2 * Math.PI))) * Math.min(1, 8 * dt);
  root.position.set(x, Math.max(view.land?.heightAt(x, z) ?? 0, u.hero ? DEEPEST.hero : DEEPEST.mob), z);
  return speed;
}

function showBar({ camera }: DungeonView, bar: HealthBar | null, seen: boolean, share: number): void {
  if (!bar) return;
  bar.group.visible = seen;
  if (!seen) return;
  bar.group.quaternion.copy(camera.quaternion);
  bar.fill.scale.x = Math.max(0.001, share * bar.width);
}

// Heroes

/** Those who wait inside stroll about; once the run begins they take their places. */
function stroll(view: DungeonView, one: HeroView, dt: number): void {
  one.po ??= { x: 0, z: 0, tx: 0, tz: 0, wait: 0.5 + 2 * Math.random() };
  const { po } = one;
  if (view.wait <= 0) {
    const left = 1 - Math.min(1, 3 * dt);
    po.x *= left;
    po.z *= left;
  } else if (po.wait > 0) po.wait -= dt;
  else {
    const [dx, dz] = [po.tx - po.x, po.tz - po.z];
    const d = Math.hypot(dx, dz);
    const step = Math.min(d, STROLL * dt);
    if (d > 0) {
      po.x += (dx / d) * step;
      po.z += (dz / d) * step;
    }
    if (d - step < 0.05) {
      const turn = 2 * Math.PI * Math.random();
      const far = 0.6 + 1.8 * Math.random();
      po.wait = 1.5 + 3.5 * Math.random();
      po.tx = far * Math.cos(turn);
      po.tz = far * Math.sin(turn);
    }
  }
  spot.x += po.x;
  spot.z += po.z;
}

/** Seconds past a hero's turn to come in; below 0 he isn't there yet. */
function sinceTurn({ wait, inSet, T, run }: DungeonView, { u }: HeroView): number {
  if (wait > 0) return inSet.has(u.i) ? 0 : -1;
  return Math.max(T, run.t) - u.i * GATE_STAGGER;
}

function emerge(view: DungeonView, one: HeroView, late: number, dt: number): void {
  const { gate, fx, wait, inPre } = view;
  const comes = one.em < 0;
  if (comes) {
    const there = wait > 0 ? inPre?.has(one.u.i) === true : late >= LATE;
    one.em = there ? EMERGE_TIME : 0;
    if (!there) {
      fx.sparkle(gate.x, gate.z, SPIRIT_COLOR, 16, 1.1, 0.4);
      fx.burst(gate.x, gate.z, SPIRIT_COLOR, 8, 3, 0.16, 1);
      snd(view, 'warp', 0.25, gate);
    }
  }
  if (one.em >= EMERGE_TIME) return;
  one.em += dt;
  const e = 1 - (1 - Math.min(1, one.em / EMERGE_TIME)) ** 2;
  spot.x = gate.x + (spot.x - gate.x) * e;
  spot.z = gate.z + (spot.z - gate.z) * e;
  if (comes) [one.vx, one.vz] = [spot.x, spot.z];
}

function lieDown({ rig, s }: HeroView, downT: number): void {
  const q = Math.min(1, downT / FALL_TIME);
  rig.rotation.x = (q * Math.PI) / 2;
  rig.position.set(0, 0.15 * q, 0);
  rig.scale.setScalar(s);
}

function standUp(one: HeroView, speed: number, dt: number): void {
  const { rig, body, wpn, human, s, face } = one;
  const amount = Math.min(1, speed / 2.5);
  one.walk += speed * dt * STEPS;
  if (human) walkPose(body, one.walk, amount);
  else body.position.y = 0.08 * Math.abs(Math.sin(one.walk)) * amount;
  one.swing = Math.max(0, one.swing - dt);
  const n = one.swing > 0 ? Math.sin((1 - one.swing / SWING_TIME) * Math.PI) : 0;
  wpn.rotation.z = -1.3 * n;
  rig.rotation.x = 0;
  rig.position.set(0.12 * n * Math.cos(face), 0, 0.12 * n * Math.sin(face));
  one.hitT = Math.max(0, one.hitT - dt);
  const grown = 0.4 + 0.6 * Math.min(1, Math.max(0, one.em) / EMERGE_TIME);
  rig.scale.setScalar(s * (1 + 0.4 * one.hitT) * grown);
}

function animateHero(view: DungeonView, one: HeroView, dt: number): void {
  const { u, root, rig, bar } = one;
  between(view, one);
  const late = sinceTurn(view, one);
  root.visible = view.land !== null && (one.em >= 0 || late >= 0);
  if (!root.visible) {
    one.vx = spot.x;
    one.vz = spot.z;
    return;
  }
  stroll(view, one, dt);
  emerge(view, one, late, dt);
  const speed = glide(view, one, dt);
  rig.rotation.y = -one.face;
  if (u.down) {
    one.downT += dt;
    lieDown(one, one.downT);
  } else standUp(one, speed, dt);
  showBar(view, bar, !u.down, u.hp / u.max);
}

// Creatures

function animateMob(view: DungeonView, one: MobView, dt: number): void {
  const { u, c, bar } = one;
  between(view, one);
  const speed = glide(view, one, dt);
  c.object.rotation.y = Math.PI / 2 - one.face;
  if (u.down) {
    if (!one.died) c.die();
    one.died = true;
    c.update(dt);
    showBar(view, bar, false, 0);
    return;
  }
  if (one.atkAt > 0 && view.time >= one.atkAt) strikeNow(one);
  c.update(dt, { moving: speed > 0.3, speed: Math.max(0.6, speed), alert: u.awake ? 1 : 0 });
  showBar(view, bar, u.awake && u.hp < u.max, u.hp / u.max);
}

/** Starts the attack that it has wound up for. */
export function strikeNow(one: MobView): void {
  one.c.attack(one.atkKind);
  one.atkAt = 0;
}

export function animate(view: DungeonView, dt: number): void {
  for (const one of view.heroes) animateHero(view, one, dt);
  for (const one of view.mobs) animateMob(view, one, dt);
}
