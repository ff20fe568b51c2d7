import { type Material, Vector3 } from 'three';
import { KNOCK, type KnockPose, knock, knockStep } from '../../../art/figures/knock';
import { handHeight, walkPose } from '../../../art/models/heroes/poses';
import { RIGHT_ANGLE } from '../../../art/models/kit';
import { clamp, TAU } from '../../../core/math';
import { REVIVE, ROLL, STEP } from '../../../game/vale/numbers';
import type { Unit } from '../../../game/vale/types';
import type { SlashArcs } from './arcs';
import { HAND, HERO_SCALE, type HeroFigure, REVIVE_SEGMENTS } from './herofigure';
import {
  ARM_GUARD,
  ARM_LEVEL,
  ARM_REST,
  blendPose,
  comboSwing,
  IMPACT_AT,
  SWINGS,
  type SwingMoment,
  swingAt,
  swingReach,
  WINDUP_END,
} from './swings';

/** How heroes move in the Vale, frame by frame. The run only says that they struck; what that looks like is told here. */

/** What the poses need of the view that draws the figures. */
export interface PoseStage {
  readonly slashes: SlashArcs;
  readonly solid: Material;
  readonly down: Material;
  bar(x: number, y: number, z: number, width: number, share: number, colour: number): void;
  blob(x: number, z: number, size: number): void;
}

export interface PoseFrame {
  readonly dt: number;
  /** Seconds of the view's own clock. */
  readonly time: number;
  /** Share of the running step that has passed. */
  readonly alpha: number;
}

/** Height about which a body rolls. */
const MIDDLE = 0.7;
const HERO_BAR = 0x58d860;
const GUARD_BAR = 0xe04848;
/** A pause longer than this begins the row of blows anew. */
const COMBO_PAUSE = 1.4;
/** A knock has thrown the body down by then, and from then on walking away cuts it short. */
const KNOCKED_DOWN = 0.62;

/** `pace`: seconds between plain blows; for a skill those until it may land at the earliest. */
export function startSwing(
  figure: HeroFigure,
  kind: 'basic' | 'nova' | 'strike',
  pace: number,
  colour: number,
  time: number,
): void {
  const { attack, weapon } = figure.cls;
  if (attack !== 'melee') {
    const shoots = kind === 'basic' && attack !== 'magic' && attack !== 'bolt';
    figure.aS = shoots ? 'shoot' : 'cast';
    figure.aD = kind === 'basic' ? 0.26 : 0.4;
  } else if (kind === 'basic') {
    // It lands together with the one that is still on its way, which may be a greater.
    if (impactIn(figure) > 0) return;
    if (time - figure.aLast > COMBO_PAUSE) figure.combo = 0;
    figure.aS = comboSwing(weapon, figure.combo++);
    figure.aD = clamp(0.62 * pace, 0.26, 0.44);
  } else {
    figure.aS = kind === 'nova' ? 'spin' : 'slam';
    figure.aD = Math.max(kind === 'nova' ? 0.5 : 0.46, pace / IMPACT_AT);
  }
  figure.aT = 0;
  figure.aLast = time;
  figure.arced = false;
  figure.aCol = colour;
}

/** Seconds until the blade lands; 0 when none is on its way. */
export const impactIn = ({ aT, aD }: HeroFigure): number => (aT < 0 ? 0 : Math.max(0, IMPACT_AT * aD - aT));

const approach = (from: number, to: number, step: number): number =>
  from < to ? Math.min(to, from + step) : Math.max(to, from - step);

const fallen: KnockPose = { ox: 0, oz: 0, y: 0, rx: 0, ry: 0, rz: 0, sy: 1, move: false, down: false };

/** Runs the knock-back; true while the body lies or flies. `fallen` holds its pose. */
function stepKnock(figure: HeroFigure, unit: Unit, down: boolean, rolling: boolean, dt: number): boolean {
  const speed = Math.sqrt(unit.kx * unit.kx + unit.kz * unit.kz);
  if (speed > figure.kk + 2 && speed > 4 && !rolling && !down) {
    const strength = speed < 8 ? 0 : Math.min(1.5, speed / 8);
    figure.kn = knock(figure.kn, unit.kx, unit.kz, strength, unit.id % 2 === 1 ? 1 : -1, true);
  }
  figure.kk = speed;
  const record = figure.kn;
  if (!record) return false;
  if (down && !(record.fly && record.t < KNOCKED_DOWN)) {
    figure.kn = null;
    figure.dead = Math.max(figure.dead, 0.75);
    return false;
  }
  const hurries = (unit.mx !== 0 || unit.mz !== 0) && record.t > KNOCKED_DOWN;
  if ((knockStep(record, figure.kb, hurries ? 2.5 * dt : dt, false, fallen) & KNOCK.RUNS) === 0) {
    figure.kn = null;
    return false;
  }
  return fallen.down;
}

function layDown(stage: PoseStage, figure: HeroFigure, dt: number): void {
  const { body, weapon } = figure;
  body.material = stage.down;
  weapon.visible = false;
  body.morphTargetInfluences?.fill(0);
  if (figure.kn) return;
  figure.dead = Math.min(1, figure.dead + 4 * dt);
  body.rotation.z = RIGHT_ANGLE * figure.dead;
  body.position.y = 0.32 * figure.dead;
}

function stand(stage: PoseStage, figure: HeroFigure, moving: boolean, { dt, time }: PoseFrame): void {
  const { body } = figure;
  if (figure.dead > 0 || body.material === stage.down) {
    figure.dead = 0;
    body.material = stage.solid;
  }
  if (figure.kb === 'ghost') {
    body.position.y = 0.35 + 0.12 * Math.sin(3 * time + figure.t0);
    if (moving) body.rotation.z = -0.12;
  } else if (figure.kb === 'egg') {
    body.scale.y = moving ? 1 - 0.06 * Math.cos(1.8 * figure.walk) : 1 - 0.02 * Math.sin(2 * time + figure.t0);
    if (!moving) return;
    body.position.y = 0.28 * Math.abs(Math.sin(0.9 * figure.walk));
    body.rotation.z = -0.08;
  } else {
    figure.stride = approach(figure.stride, moving ? 1 : 0, 8 * dt);
    walkPose(body, 1.3 * figure.walk, figure.stride);
  }
}

/** Adds the pose of a knock; gives how much higher it lifts the body. */
function poseKnock(figure: HeroFigure): number {
  const { body, kn } = figure;
  if (!kn) return 0;
  if (fallen.down) body.rotation.y = Math.atan2(-kn.dx, -kn.dz) - RIGHT_ANGLE;
  body.rotation.y += fallen.ry;
  if (figure.kb === 'human') {
    body.rotation.x += fallen.rx;
    body.rotation.z += fallen.rz;
  } else {
    body.rotation.x = fallen.rx;
    body.rotation.z = fallen.rz;
  }
  body.position.y += fallen.y;
  if (figure.kb === 'egg') body.scale.y *= fallen.sy;
  return fallen.y;
}

const rest: [number, number, number, number] = [0, 0, 0, 0];
const moment: SwingMoment = { arm: [0, 0, 0, 0], twist: 0, spin: 0, lunge: 0 };

/** Moves the swing on and leaves arm, turn and lunge in `moment`; gives its progress, or -1. */
function stepSwing(figure: HeroFigure, unit: Unit, down: boolean, free: boolean, dt: number): number {
  const melee = figure.cls.attack === 'melee';
  figure.guard = approach(figure.guard, melee && !down && unit.target >= 0 ? 1 : 0, 6 * dt);
  if (melee) blendPose(ARM_REST, ARM_GUARD, figure.guard, rest);
  else blendPose(ARM_LEVEL, ARM_LEVEL, 0, rest);
  moment.twist = 0;
  moment.spin = 0;
  moment.lunge = 0;
  if (!free) figure.aT = -1;
  if (figure.aT >= 0) {
    figure.aT += dt;
    const progress = figure.aT / figure.aD;
    if (progress < 1 && figure.aS !== '') {
      swingAt(SWINGS[figure.aS], progress, rest, moment);
      return progress;
    }
    figure.aT = -1;
  }
  blendPose(rest, rest, 0, moment.arm);
  return -1;
}

function follow(figure: HeroFigure, upright: boolean): void {
  const { root, body, f, kb } = figure;
  const { twist, spin, lunge } = moment;
  if (twist !== 0 || spin !== 0) body.rotation.y = f - RIGHT_ANGLE + twist + spin;
  if (lunge === 0 || !upright) return;
  root.position.x += Math.sin(f) * lunge;
  root.position.z += Math.cos(f) * lunge;
  if (lunge <= 0) return;
  body.rotation.z -= 0.35 * lunge;
  if (kb === 'egg') body.scale.set(1 + 0.12 * lunge, body.scale.y * (1 - 0.18 * lunge), 1 + 0.12 * lunge);
}

function poseArm(figure: HeroFigure): void {
  const { weapon, arm, body, cls } = figure;
  const [yaw, lift, roll, reach] = moment.arm;
  weapon.position.y = body.position.y;
  weapon.rotation.copy(body.rotation);
  arm.rotation.set(roll, yaw, lift);
  arm.position.set(HAND.x + reach, handHeight(cls.body) + HAND.y, HAND.z);
}

const tip = new Vector3();
const base = new Vector3();

function drawBlade(stage: PoseStage, figure: HeroFigure, progress: number): void {
  const { cls, wm, arm, trail, aS, aD, aCol, f } = figure;
  if (cls.attack !== 'melee' || progress < 0 || aS === '') return;
  const reach = swingReach(cls.weapon);
  if (progress >= 0.132 && progress <= 0.62) {
    wm.updateWorldMatrix(true, false);
    // The reach is measured on the figure, the weapon is drawn larger than it was built.
    const edge = reach / wm.scale.x;
    tip.set(edge, 0, 0).applyMatrix4(wm.matrixWorld);
    base.set(0.3 * edge, 0, 0).applyMatrix4(wm.matrixWorld);
    trail.push(tip.x, tip.y, tip.z, base.x, base.y, base.z, aCol);
  }
  const swing = SWINGS[aS];
  if (figure.arced || progress < WINDUP_END || !('arc' in swing)) return;
  figure.arced = true;
  const [tilt, from, to] = swing.arc;
  const radius = (0.17 + reach + 0.12) * HERO_SCALE;
  const sweep = 0.28 * aD;
  arm.getWorldPosition(base);
  const inner = aS === 'spin' ? 0.38 : 0.55;
  const yaw = f + 0.3 * moment.twist;
  stage.slashes.arc(base.x, base.y, base.z, yaw, tilt, from, to, radius, aCol, sweep, sweep + 0.16, inner);
}

function drawRings(figure: HeroFigure, unit: Unit, down: boolean, led: boolean, time: number): void {
  const { ring, rev, revBase, kind } = figure;
  ring.visible = !down;
  ring.scale.setScalar(led ? 1.25 + 0.05 * Math.sin(5 * time) : kind === 3 ? 1.1 : 0.95);
  ring.material.opacity = led ? 0.95 : kind === 3 ? 0.8 : 0.45;
  const helped = down && unit.hero ? Math.floor(clamp(unit.hero.rev, 0, 1) * REVIVE_SEGMENTS) : 0;
  revBase.visible = down && unit.hero !== null;
  revBase.scale.setScalar((REVIVE.r / HERO_SCALE) * (0.98 + 0.02 * Math.sin(4 * time)));
  rev.visible = helped > 0;
  rev.geometry.setDrawRange(0, 6 * helped);
}

/** One frame of a hero or a guard, at its drawn place; `moved` is how far that lies from the last. */
export function poseHero(
  stage: PoseStage,
  unit: Unit,
  figure: HeroFigure,
  frame: PoseFrame,
  moved: number,
  led: boolean,
): void {
  const { dt, time, alpha } = frame;
  const { root, body, weapon } = figure;
  root.position.set(figure.x, 0, figure.z);
  const down = unit.hero?.down === true || !unit.alive;
  const rollT = unit.hero?.rollT ?? 0;
  const lying = stepKnock(figure, unit, down, rollT > 0, dt);
  const moving = !lying && moved / Math.max(dt, 0.001) > 0.6;
  figure.walk += (moved * 2.2) / HERO_SCALE;
  body.rotation.set(0, figure.f - RIGHT_ANGLE, 0);
  body.scale.setScalar(1);
  body.position.set(0, 0, 0);
  let lift = 0;
  if (down) layDown(stage, figure, dt);
  else {
    stand(stage, figure, moving, frame);
    weapon.visible = rollT <= 0 && !lying;
    if (rollT > 0) {
      const k = 1 - Math.max(0, rollT - alpha * STEP) / (ROLL.steps * STEP);
      body.rotation.z = -k * TAU;
      lift = 0.55 * Math.sin(k * Math.PI);
      // Over its middle, not over its feet: otherwise it would dive into the ground.
      body.position.y += lift + MIDDLE * (1 - Math.cos(k * TAU));
      const ahead = -MIDDLE * Math.sin(k * TAU);
      body.position.x = Math.sin(figure.f) * ahead;
      body.position.z = Math.cos(figure.f) * ahead;
    }
    if (unit.st.stun > 0) body.rotation.x += 0.12 * Math.sin(14 * time);
  }
  lift += poseKnock(figure);
  figure.swing = Math.max(0, figure.swing - 5 * dt);
  const progress = stepSwing(figure, unit, down, !down && !lying && rollT <= 0, dt);
  follow(figure, !down && !lying);
  poseArm(figure);
  drawBlade(stage, figure, progress);
  figure.trail.update(dt);
  drawRings(figure, unit, down, led, time);
  if (!led && !down) {
    const colour = figure.kind === 3 ? GUARD_BAR : HERO_BAR;
    stage.bar(figure.x, (2.15 + lift) * HERO_SCALE, figure.z, 1.1, unit.hp / unit.maxHp, colour);
  }
  stage.blob(figure.x, figure.z, 1.5);
}
