/*
 * Turns the state of one foe into the pose of its figure for a frame: place, size, tilt, material,
 * and the bar and blob drawn through the stage. poseFoe first advances the figure's timers, then
 * sets the body's position and rotation afresh; walkOn, driveClip or lean, the stun sway and the
 * topple build on that in this order. What has to last between frames, such as the phase of steps
 * and the progress of a cast, lives in the figure.
 */
import type { Material } from 'three';
import { bossPose, stepPhase } from '../../../art/figures/motion';
import { topAt } from '../../../art/models/bosses/registry';
import { RIGHT_ANGLE } from '../../../art/models/kit';
import { clamp } from '../../../core/math';
import { isBossId, TITAN_BOSSES, TITAN_MOBS } from '../../../game/vale/foes';
import { STEP } from '../../../game/vale/numbers';
import type { FoeUnit } from '../../../game/vale/types';
import type { FoeFigure } from './foefigure';
import type { PoseFrame } from './heropose';

/** How monsters and titans move, frame by frame. */

export interface FoeStage {
  readonly solid: Material;
  /** Just hit, and enraged. */
  readonly flash: Material;
  readonly rage: Material;
  bar(x: number, y: number, z: number, width: number, share: number, colour: number): void;
  blob(x: number, z: number, size: number): void;
}

/** Seconds in which the dead sink away. */
const DEATH = { mob: 1.8, boss: 4.5 } as const;
/** How far above the field those are who left it. */
const ALOFT = 45;
const ELITE_SIZE = 1.15;
/** A cast that got this far was a blow when it ends. */
const STRUCK = 0.6;
const ELITE_BAR = 0xffa030;
const MOB_BAR = 0xe04030;

function sizeOf({ boss, def }: FoeFigure, { foe }: FoeUnit): number {
  if (boss) return isBossId(foe.def) ? TITAN_BOSSES[foe.def].scale : 3;
  // Own entries only, so that a name such as 'constructor' is not taken for one. An elite with r
  // 0.8 and scale 1.5 gets 0.8 × 1.5 × 1.15 = 1.38.
  const scale = Object.hasOwn(TITAN_MOBS, foe.def) ? (TITAN_MOBS[foe.def]?.scale ?? 1) : 1;
  return (def?.r ?? 1) * scale * (foe.elite ? ELITE_SIZE : 1);
}

/** How far the ground has taken a dead body in. */
function sinkOf({ boss, dead, top, clip }: FoeFigure, scale: number): number {
  // With a death clip the body sinks only over the last part, 0.28 × 2.2 = 0.62 of its height at
  // dead 1. A boss without one goes down 0.12 + 0.5 × 2.1 = 1.17 of its height, which is all of
  // it.
  if (clip?.m.atk?.die) return top * Math.max(0, dead - 0.72) * 2.2;
  if (boss) return top * (0.12 * dead + Math.max(0, dead - 0.5) * 2.1);
  return Math.max(0, dead - 0.4) * 1.4 * scale;
}

function walkOn(figure: FoeFigure, moving: boolean, moved: number, size: number, dt: number, time: number): void {
  const { body, motion, clip, def } = figure;
  if (motion) {
    body.scale.setScalar(Math.max(0.001, size));
    figure.st += ((moving ? 1 : 0) - figure.st) * Math.min(1, 5 * dt);
    figure.ph = stepPhase(motion, figure.ph, moved, size, dt, figure.st);
    bossPose(body, motion, figure.ph, figure.st, time, size, clip?.still ?? 0);
    return;
  }
  const wide = size * (1 + 0.08 * figure.hit);
  const breath = 1 + 0.04 * Math.sin(6 * time) + 0.15 * figure.hit;
  body.scale.set(wide, size / breath, wide);
  if (def?.fly && figure.dead === 0) body.position.y += 0.15 * Math.sin(4 * time);
  if (moving) body.rotation.x = 0.06 * Math.sin(9 * time);
}

/** Bodies with attacks of their own play them in time with what the run does. */
function driveClip(figure: FoeFigure, unit: FoeUnit, moving: boolean, size: number, dt: number): void {
  const { clip, x, z } = figure;
  if (!clip) return;
  const { cast } = unit.foe;
  const progress = cast ? cast.t / Math.max(0.01, cast.dur) : 0;
  const now = performance.now() / 1000;
  const { atk } = clip.m;
  if (!unit.alive) {
    if (atk?.die && clip.clip !== atk.die) clip.play(atk.die);
  } else {
    // A cast is gone that stood above 0.6 in the last frame, so its blow falls now; one broken off
    // at 0.4 does not count. castK must be renewed only after this test.
    if (!cast && figure.castK > STRUCK) {
      clip.fire(x, z, true);
      figure.fireT = now;
    } else if (figure.swing === 1 && now - figure.fireT > 0.3) {
      // poseFoe lowers swing after this call, so a value of exactly 1 is a fresh blow. The pause
      // of 0.3 seconds keeps it from firing again right after the blow of a cast.
      clip.fire(x, z, false);
      figure.fireT = now;
    }
    if (cast) clip.prime(cast.dur - cast.t, true, dt, true);
    else clip.prime(unit.atkT, unit.target >= 0 && !moving, dt, false);
  }
  figure.castK = progress;
  clip.step(dt);
  clip.apply(size);
}

/** The same for bodies that only lean into their blows. */
function lean(figure: FoeFigure, unit: FoeUnit, dt: number): void {
  const { body, boss } = figure;
  if (figure.swing > 0 && unit.alive) body.rotation.z -= Math.sin(figure.swing * Math.PI) * (boss ? 0.18 : 0.35);
  if (!boss) return;
  const { cast } = unit.foe;
  const progress = cast ? cast.t / Math.max(0.01, cast.dur) : 0;
  if (!cast && figure.castK > STRUCK) figure.slam = 1;
  figure.castK = progress;
  // Full tilt is reached at 1 / 1.4, about 0.71 of the cast, and held until the blow, when slam
  // throws the body the other way.
  body.rotation.z += 0.16 * Math.sin(Math.min(1, 1.4 * progress) * RIGHT_ANGLE);
  figure.slam = Math.max(0, figure.slam - 3.5 * dt);
  body.rotation.z -= 0.28 * Math.sin(figure.slam * Math.PI);
}

/** One frame of a foe at its drawn place; `moved` is how far that lies from the last. */
export function poseFoe(stage: FoeStage, unit: FoeUnit, figure: FoeFigure, frame: PoseFrame, moved: number): void {
  const { dt, alpha } = frame;
  const { root, body, boss, elite } = figure;
  const time = frame.time + figure.t0;
  const scale = sizeOf(figure, unit);
  figure.born = boss ? 1 : Math.min(1, figure.born + 3 * dt);
  figure.sc = scale;
  figure.r = unit.r;
  figure.top = topAt(figure.look) * scale * (boss ? 1 : 0.85);
  figure.hit = Math.max(0, figure.hit - 6 * dt);
  const last = boss ? DEATH.boss : DEATH.mob;
  // alpha adds the part of a step that the run has not counted yet, so dying goes on smoothly
  // between steps. A mob 0.9 seconds dead is at 0.5.
  figure.dead = unit.alive ? 0 : Math.min(1, (unit.deadT + alpha * STEP) / last);
  figure.offK = clamp(figure.offK + (unit.off ? 1.2 : -2.5) * dt, 0, 1);
  const shrink = boss ? 1 : 1 - Math.max(0, figure.dead - 0.6) * 2.2;
  const size = scale * figure.born * shrink;
  const moving = unit.alive && moved / Math.max(dt, 0.001) > 0.3;

  root.position.set(figure.x, 0, figure.z);
  figure.kick = Math.max(0, figure.kick - 7 * dt);
  if (figure.kick > 0 && unit.alive) {
    const push = Math.sin(figure.kick * RIGHT_ANGLE) * 0.3;
    root.position.x += figure.kx * push;
    root.position.z += figure.kz * push;
  }
  // Decided anew each frame, because showBeast turns the body off when it puts a model file in its
  // place.
  body.visible = figure.offK < 0.97 && size > 0.02 && figure.dead < 1;
  body.position.set(0, figure.y + ALOFT * figure.offK - sinkOf(figure, scale), 0);
  // At this turn the body's own x axis points along (sin f, cos f) on the ground, so a negative
  // turn about z leans it forward.
  body.rotation.set(0, figure.f - RIGHT_ANGLE, 0);
  walkOn(figure, moving, moved, size, dt, time);
  if (figure.clip) driveClip(figure, unit, moving, size, dt);
  else lean(figure, unit, dt);
  figure.swing = Math.max(0, figure.swing - 4 * dt);
  if (unit.alive && unit.st.stun > 0) {
    body.rotation.x += 0.08 * Math.sin(9 * time);
    body.rotation.y += 0.08 * Math.sin(5.3 * time);
  }
  const topple = figure.clip?.m.atk?.die ? 0 : Math.min(1, 3 * figure.dead) * (boss ? 0.5 : 1.2);
  body.rotation.x += unit.id % 2 === 1 ? topple : -topple;
  // The flash wins over the rage; hit falls by 6 a second, so from 1 it lasts 0.05 seconds.
  body.material =
    unit.alive && figure.hit > 0.7 ? stage.flash : unit.alive && unit.foe.enraged ? stage.rage : stage.solid;

  if (elite) {
    elite.visible = unit.foe.elite && unit.alive;
    elite.scale.setScalar(unit.r * 1.4 * (1 + 0.06 * Math.sin(3 * time)));
    elite.rotation.y = 0.6 * time;
  }
  if (!boss && unit.alive && unit.hp < unit.maxHp && figure.offK < 0.5) {
    const colour = unit.foe.elite ? ELITE_BAR : MOB_BAR;
    const y = figure.top + figure.y + 0.35;
    stage.bar(figure.x, y, figure.z, clamp(1.8 * unit.r, 0.9, 2.2), unit.hp / unit.maxHp, colour);
  }
  if (figure.dead < 0.8) stage.blob(figure.x, figure.z, unit.r * (boss ? 2.3 : 2.6) * (1 - 0.3 * figure.offK));
}
