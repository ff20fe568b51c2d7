/*
 * Turns one frame of a siege's state into the place, bend and material of a figure. poseFighter
 * clears the body, then lets the walk or fall, the throw, the hop and the blow shape it in turn,
 * before the weapon copies the result and the root is placed. poseEngine leaves most motion to the
 * engine's own model and adds fire, smoke and sinking. Timers kept in the view advance by dt,
 * while the siege's deadlines are compared with its clock t.
 */
import type { Material } from 'three';
import { type KnockPose, knockStep } from '../../art/figures/knock';
import { SWING_REST, type SwingPose, swingPose, walkPose } from '../../art/models/heroes/poses';
import { clamp, ease } from '../../core/math';
import { SIEGE_DOCK_TIME } from '../../core/tables/courtgrid';
import type { CourtState, CourtUnit } from '../../game/court/siege/types';
import { touch } from '../../settings/gfx';
import { type EngineFigure, type FighterFigure, holdWeapon, type UnitView } from './figure';
import type { CourtUnits } from './figures';

/** How a court's figures walk, strike, are thrown about and fall. Runs for every figure in every frame. */

const { PI, sin, cos, abs, min, max } = Math;
const EMBER = 0xff7a1a;

/**
 * One scratch pose serves all figures: knockStep fills it, and tumble and the root's offset read
 * it within the same poseFighter call. Its values mean nothing once the next figure is posed.
 */
const knocked: KnockPose = { ox: 0, oz: 0, y: 0, rx: 0, ry: 0, rz: 0, sy: 1, move: false, down: false };
const swung: SwingPose = { yaw: 0, roll: 0, off: 0, body: 0 };

/** Figures look along their own +x. */
const turned = (face: number): number => face - PI / 2;

/** How far a fallen one has sunk into the ground. */
const sunk = (down: number, from: number, speed: number, most: number): number =>
  down > from ? min(most, (down - from) * speed) : 0;

export function wear(view: UnitView, mat: Material): void {
  if (view.mat === mat) return;
  view.mat = mat;
  if (view.er) {
    view.er.setMat(mat);
    return;
  }
  view.body.material = mat;
  if (view.harness) view.harness.material = mat;
}

// Heroes and soldiers

/** `amount` is how much of a walk shows; `live` is false for who only waits. */
export function poseFighter(
  units: CourtUnits,
  { t }: CourtState,
  unit: CourtUnit,
  view: FighterFigure,
  dt: number,
  amount: number,
  live: boolean,
): void {
  const { shop, time } = units;
  const { root, rig, body, wpn, inner, bubble, stars } = view;
  rig.rotation.y = turned(view.face);
  // Back to neutral first: the steps below mostly add to these values, and last frame's lean or
  // hop would pile up.
  body.position.set(0, 0, 0);
  body.rotation.set(0, 0, 0);
  body.scale.set(1, 1, 1);
  inner.visible = true;
  const standing = view.down <= 0;
  if (standing) {
    walk(view, dt, amount, time);
    if (live && unit.stun > t) body.rotation.x += 0.12 * sin(14 * time);
  } else {
    view.down += dt;
    view.gone ||= view.down > 3.4;
  }
  const thrown = view.kn !== null && knockStep(view.kn, view.kb, dt, !standing, knocked) > 0;
  if (thrown) tumble(view);
  else if (standing) view.kn = null;
  if (standing) {
    const lift = view.ult > 0 ? leap(view, dt) : 0;
    body.position.y += lift;
    if (view.isMelee) swing(view, dt);
    else recoil(view, dt);
  }
  // Only now has every step had its say on the body. Copied earlier, the weapon would miss the hop
  // or the lunge; the scale is not copied.
  wpn.position.copy(body.position);
  wpn.rotation.copy(body.rotation);
  const s = shop.unit;
  // The sinking starts at 2.2 s and is full after 0.6 / 0.5 = 1.2 s more, at 3.4 s, just when
  // `gone` is set.
  const low = sunk(view.down, 2.2, 0.5, 0.6);
  const [ox, oz, up] = thrown ? [knocked.ox * s, knocked.oz * s, knocked.y * s] : [0, 0, 0];
  root.position.set(units.worldX(view.rx) + ox, view.y + up - low, units.worldX(view.rz) + oz);

  bubble.visible = live && standing && unit.shield > t;
  stars.visible = live && standing && unit.stun > t;
  if (stars.visible) stars.rotation.y = 5 * time;
  if (!standing) {
    wear(view, shop.grey);
    inner.visible = false;
    return;
  }
  view.flash -= live ? dt : 0;
  wear(view, look(units, t, unit, view, live));
  inner.material = view.ghost ? shop.ghost : shop.mat;
}

function look({ shop }: CourtUnits, now: number, unit: CourtUnit, view: UnitView, live: boolean): Material {
  // The first match wins: being a ghost hides all else, a hit's flash hides rage, and rage hides
  // frost. An engine never shows rage.
  if (view.ghost) return shop.ghost;
  if (!live) return shop.mat;
  if (view.flash > 0) return shop.flash;
  if (!view.er && unit.rage > now) return shop.rage;
  return unit.slow > now ? shop.frost : shop.mat;
}

function walk(view: FighterFigure, dt: number, amount: number, time: number): void {
  const { body, kb, seed } = view;
  view.walk += dt * 9 * max(0.25, amount);
  if (kb === 'ghost') {
    body.position.y = 0.3 + 0.1 * sin(3 * time + seed);
    if (amount > 0.3) body.rotation.z = -0.12;
  } else if (kb === 'human') {
    // Closes 8 * dt of the gap to the wanted stride; the min keeps a frame longer than 0.125 s
    // from overshooting.
    view.stride += (amount - view.stride) * min(1, 8 * dt);
    walkPose(body, 1.3 * view.walk, view.stride);
  } else if (amount > 0.2) {
    body.position.y = 0.28 * abs(sin(0.9 * view.walk));
    // Twice the phase of the hop, so that both meet: on the ground the cosine is 1 and presses the
    // body to 0.94, at the top it is -1 and stretches it to 1.06.
    body.scale.y = 1 - 0.06 * cos(1.8 * view.walk);
    body.rotation.z = -0.08;
  } else body.scale.y = 1 - 0.02 * sin(2 * time + seed);
}

/** Whoever lies looks toward the blow that felled him. */
function tumble(view: FighterFigure): void {
  const { body, rig, kb, kn, inner } = view;
  const { rx, ry, rz, sy, down } = knocked;
  if (down && kn) rig.rotation.y = turned(Math.atan2(-kn.dx, -kn.dz));
  body.rotation.y += ry;
  if (kb === 'human') {
    body.rotation.x += rx;
    body.rotation.z += rz;
  } else {
    // Set, not added: the walk's lean and the stun's sway are dropped during the throw, while a
    // human keeps them beneath it.
    body.rotation.x = rx;
    body.rotation.z = rz;
  }
  if (kb === 'egg') body.scale.y *= sy;
  if (down) inner.visible = false;
}

/** The big skill's hop; fighters turn once around. */
function leap(view: FighterFigure, dt: number): number {
  // From 1 it takes 1 / 1.8 = 0.56 s to reach 0; the sine below starts and ends the hop on the
  // ground.
  view.ult = max(0, view.ult - 1.8 * dt);
  const p = 1 - view.ult;
  if (view.ultSpin) view.body.rotation.y += 2 * PI * ease(p);
  return sin(PI * p) * (view.ultSpin ? 0.25 : 0.45);
}

function swing(view: FighterFigure, dt: number): void {
  let pose: Readonly<SwingPose> = SWING_REST;
  // Below 0 no blow is under way. Once swingPose has nothing more to give, `mu` goes back to -1,
  // and the rest pose still reaches holdWeapon, so the weapon does not stay where the blow ended.
  if (view.mu >= 0) {
    view.mu += dt;
    const now = swingPose(view.style, view.mu, view.md, view.mw, swung);
    if (now) pose = now;
    else view.mu = -1;
  }
  const { body, kb } = view;
  body.position.x += 0.3 * pose.body;
  body.rotation.z -= 0.2 * pose.body;
  if (kb === 'egg' && pose.body > 0.9) body.scale.y *= 1 - (pose.body - 0.9) * 0.3;
  holdWeapon(view, pose.off, pose.yaw, pose.roll);
}

function recoil(view: FighterFigure, dt: number): void {
  view.rec = max(0, view.rec - 5 * dt);
  const k = sin(PI * view.rec);
  view.body.position.x -= 0.06 * k;
  holdWeapon(view, -0.08 * k, 0, -0.3 * k);
}

// Engines

/** How far a siege tower's bridge is down: it leans over while the tower docks. */
function bridgeOf({ t }: CourtState, { dkS, dkT }: CourtUnit): number {
  if (dkS >= 0) return 1;
  // `dkT` is when the docking ends: halfway there the bridge is at 0.85 * 0.5 = 0.425. The last
  // 0.15 comes only with `dkS`.
  return dkT < 0 ? 0 : 0.85 * clamp(1 - (dkT - t) / SIEGE_DOCK_TIME, 0, 1);
}

export function poseEngine(
  units: CourtUnits,
  state: CourtState,
  unit: CourtUnit,
  view: EngineFigure,
  dt: number,
  speed: number,
  live: boolean,
): void {
  const { er, root, rig } = view;
  const x = units.worldX(view.rx);
  const z = units.worldX(view.rz);
  rig.rotation.y = turned(view.face);
  if (view.down > 0) {
    view.down += dt;
    view.gone ||= view.down > 6.5;
    er.wreck(view.down);
    wear(view, units.shop.grey);
    if (view.down < 4) burnDown(units, view, dt, x, z);
  } else {
    er.step(dt, live ? speed : 0, bridgeOf(state, unit));
    if (live && unit.out === 0 && unit.hp < 0.5 * unit.mx) smoke(units, unit, view, dt, x, z);
    view.flash -= live ? dt : 0;
    wear(view, look(units, state.t, unit, view, live));
  }
  root.position.set(x, view.y - sunk(view.down, 4.5, 0.45, 0.9), z);
}

function burnDown({ fx }: CourtUnits, view: EngineFigure, dt: number, x: number, z: number): void {
  view.burnT -= dt;
  if (view.burnT > 0) return;
  view.burnT = touch ? 0.5 : 0.28;
  fx.burst(x, z, EMBER, 2, 1.4, 0.1, view.y + 0.4 * view.er.h);
  if (!touch || view.down <= 1.5) fx.plume(x, view.y + 0.3, z, 0.3, 0x4a4440);
}

function smoke({ fx }: CourtUnits, { hp, mx }: CourtUnit, view: EngineFigure, dt: number, x: number, z: number): void {
  // For engines `rec` is the wait until the next puff, not a recoil as for fighters.
  view.rec -= dt;
  if (view.rec > 0) return;
  view.rec = touch ? 1.2 : 0.7;
  fx.plume(x, view.y + 0.6 * view.er.h, z, 0.25, 0x5a524a);
  if (hp < 0.25 * mx) fx.burst(x, z, 0xff8a2a, 3, 1.2, 0.09, view.y + 0.6 * view.er.h);
}
