import { Mesh } from 'three';
import { armFollows, poseAttackArm, poseSwingArm, STAB_ARM } from '../../art/figures/armrig';
import {
  encodeStride,
  handHeight,
  SWING_REST,
  type SwingPose,
  swingKind,
  swingPose,
  turnPart,
  walkPose,
} from '../../art/models/heroes/poses';
import { clamp, smoothstep } from '../../core/math';
import type { HeroClass } from '../../core/tables/classes';
import type { CityView } from '../city';
import type { HeroFigure } from '../types';

/** How a hero stands in one frame: his walk, his breath and his weapon. */

/** Seconds for which a weapon stays up after a shot. */
const AIM_HOLD = 1.6;
/** How far a heavy head comes down: it lands on the ground, not in it. */
const SLAM_FLOOR: Readonly<Record<string, number>> = { hammer: -0.15, wrench: -0.4 };
/** A dagger is carried point down, and turned forward for the stab. */
const STAB_TURN = 2.45;
/** A horn is carried aside, and turned to whom it calls at. */
const AIM_TURN: Readonly<Record<string, number>> = { megaphone: 0.85 };
/** How far a shot rocks a figure whose hands can't go with the weapon. */
const RECOIL = 0.12;

const scratch: SwingPose = { yaw: 0, roll: 0, off: 0, body: 0 };
const ease = (from: number, to: number, rate: number, dt: number): number =>
  from + (to - from) * Math.min(1, rate * dt);

function poseBody(view: CityView, figure: HeroFigure, moving: boolean, id: number): void {
  const { body, walk, stride } = figure;
  const { time } = view;
  if (figure.body3 !== 'human') turnPart(body, 0, body.rotation.y, 0);
  if (figure.body3 === 'ghost') body.position.y = 0.35 + 0.12 * Math.sin(3 * time + id);
  else if (figure.body3 === 'egg') {
    body.position.y = moving ? 0.28 * Math.abs(Math.sin(0.9 * walk)) : 0;
    body.scale.y = 1 - (moving ? 0.06 * Math.cos(1.8 * walk) : 0.02 * Math.sin(2 * time + id));
  } else {
    walkPose(body, 1.3 * walk, stride);
    body.scale.y = view.heroFx ? 1 + 0.012 * (1 - stride) * Math.sin(2 * time + id) : 1;
  }
}

/** The blow under way; the hero's rest pose without one. */
function currentSwing(figure: HeroFigure, cls: HeroClass, dt: number): Readonly<SwingPose> {
  if (figure.mu === undefined) {
    figure.swing = 0;
    return SWING_REST;
  }
  figure.mu += dt;
  const pose = swingPose(swingKind(cls.weapon), figure.mu, figure.md, figure.mw, scratch);
  if (!pose) {
    figure.mu = undefined;
    figure.swing = 0;
    return SWING_REST;
  }
  figure.swing = Math.max(0.01, 1 - figure.mu / figure.md);
  pose.roll = Math.max(pose.roll, SLAM_FLOOR[cls.weapon] ?? pose.roll);
  return pose;
}

/** Whether the arm is at rest, and was brought there before. */
function restsArm(figure: HeroFigure, rests: boolean): boolean {
  const before = figure.armRests;
  figure.armRests = rests;
  return rests && before;
}

function strike(figure: HeroFigure, cls: HeroClass, dt: number): void {
  const { body, weapon, face } = figure;
  const pose = currentSwing(figure, cls, dt);
  const lunge = 0.16 * pose.body;
  body.position.x = Math.cos(face) * lunge;
  body.position.z = -Math.sin(face) * lunge;
  if (pose.body !== 0) body.rotation.z -= 0.2 * pose.body;
  if (figure.body3 === 'egg' && pose.body > 0.9) body.scale.y *= 1 - 0.3 * (pose.body - 0.9);
  weapon.position.copy(body.position);
  turnPart(weapon, body.rotation.x, face, body.rotation.z);
  const blade = weapon.children[0];
  if (restsArm(figure, pose === SWING_REST) || !(blade instanceof Mesh)) return;
  const stabs = swingKind(cls.weapon) === 'stab';
  blade.rotation.set(0, pose.yaw, pose.roll + (stabs ? STAB_TURN * clamp(pose.body, 0, 1) : 0));
  blade.position.set(0.25 + pose.off, handHeight(figure.body3), 0.45);
  poseSwingArm(body, blade, pose, stabs ? STAB_ARM : undefined);
}

function shoot(view: CityView, figure: HeroFigure, cls: HeroClass, dt: number): void {
  const { body, weapon, face } = figure;
  figure.swing = Math.max(0, figure.swing - 5 * dt);
  const shot = Math.sin(Math.PI * figure.swing);
  const follows = armFollows(body);
  const k = follows ? shot : 0;
  if (!follows) body.rotation.z += RECOIL * shot;
  const aims = view.time - figure.aimT < AIM_HOLD;
  figure.aim = clamp(figure.aim + (aims ? 5 : -1.8) * dt, 0, 1);
  weapon.position.set(0, body.position.y, 0);
  turnPart(weapon, body.rotation.x, face, body.rotation.z);
  const blade = weapon.children[0];
  if (restsArm(figure, k === 0 && figure.aim === 0) || !(blade instanceof Mesh)) return;
  blade.rotation.set(0, (AIM_TURN[cls.weapon] ?? 0) * smoothstep(0, 1, figure.aim), -0.25 * k);
  blade.position.set(0.25 + 0.15 * k, handHeight(figure.body3), 0.45);
  poseAttackArm(body, blade, cls.weapon, cls.attack, figure.aim, k);
}

export function poseHero(
  view: CityView,
  figure: HeroFigure,
  cls: HeroClass,
  moving: boolean,
  dt: number,
  id: number,
): void {
  const { x, z } = figure.body.rotation;
  turnPart(figure.body, x, figure.face, z);
  figure.stride = ease(figure.stride, moving ? 1 : 0, 8, dt);
  poseBody(view, figure, moving, id);
  encodeStride(figure.body, figure.stride, view.heroFx);
  if (cls.attack === 'melee') strike(figure, cls, dt);
  else shoot(view, figure, cls, dt);
}
