import { Matrix4 } from 'three';
import { walkPose } from '../../art/models/heroes/poses';
import { t } from '../../core/i18n';
import { wrapAngle } from '../../core/math';
import { PHASE_MS } from '../../game/cube/record';
import { drawHeroes } from './crowd';
import { aimFor, type HeroTask, JOB } from './heroaim';
import { HERO_HEIGHT, rearm, showLoad, tierOf } from './herofigure';
import { hopFor } from './hop';
import { feed } from './hud';
import { cubeHash } from './kit';
import { ACT, dropFoe, pickFoe, swingStep } from './strokes';
import type { CubeRealmView, HeroFigure, TowerView } from './types';
import { fxOk, heroName, sfxR, tn } from './viewkit';
import { moveHero, stairStop } from './walk';

/** The heroes of every team, frame by frame: what the round says of them, acted out. */

const SECONDS = PHASE_MS / 1000;
const LIE = 4;
/** A guard on a tower throws no farther. */
const THROW_REACH = 26;

const task: HeroTask = {
  ...{ x: 0, z: 0, roof: null, spot: null, foe: null, trip: false, down: false },
  ...{ job: 0, out: false, works: false, load: 0 },
};

// What the round says

/** At night one of the team may go on building. */
function buildsOn(view: CubeRealmView, tv: TowerView, j: number): boolean {
  const last = tv.plan?.put.at(-1);
  return j === tv.nb && last !== undefined && view.T < last * SECONDS + 2.9;
}

export function jobOf(view: CubeRealmView, { id, j, tv }: HeroFigure, night: boolean): number {
  if (night && buildsOn(view, tv, j)) return JOB.build;
  const place = (tv.ph?.h ?? tv.team.h).indexOf(id);
  return tv.ph?.jobs[place] ?? (night ? JOB.guard : j % 3);
}

function followTier(view: CubeRealmView, fig: HeroFigure): void {
  const tier = tierOf(fig.tv, fig.id);
  if (tier === fig.tier) return;
  if (!view.jump && tier > fig.tier && fxOk(view, fig.x, fig.z)) {
    view.fx.sparkle(fig.x, fig.z, tier >= 4 ? 0xff9a3a : 0xffe08a, 8, 0.35, fig.y + 0.5);
    sfxR(view, 'pickHit', 0.2);
  }
  rearm(fig, tier);
}

/** A hero who falls this night does so at the same moment on every device, and lies a while before he goes. */
function isDown(view: CubeRealmView, fig: HeroFigure, fraction: number, night: boolean): boolean {
  if (!night || !fig.tv.ph?.fall.includes(fig.id)) {
    fig.fallU = -1;
    return false;
  }
  if (fig.fallU < 0) fig.fallU = 0.3 + 0.5 * cubeHash(fig.id, view.run?.cur?.i ?? 0);
  return fraction >= fig.fallU && fraction < fig.fallU + LIE / SECONDS;
}

// Bearing

function actionOf(fig: HeroFigure, left: number): number {
  const { foe } = task;
  if (task.down || task.out) return ACT.none;
  if (foe && !fig.ranged && left < 0.45) return ACT.strike;
  if (foe && fig.ranged && left < 0.4 && Math.hypot(foe.cx - fig.x, foe.cz - fig.z) <= THROW_REACH) return ACT.throw;
  return task.works ? ACT.work : ACT.none;
}

function headingOf(fig: HeroFigure, act: number, left: number, dx: number, dz: number, speed: number): number {
  const { tv } = fig;
  const { foe, job, spot } = task;
  if (foe && (act === ACT.strike || act === ACT.throw)) return Math.atan2(foe.cz - fig.z, foe.cx - fig.x);
  if (fig.clb && tv.rt) return tv.rt.wall;
  if (speed > 0.4) return Math.atan2(dz, dx);
  if (task.out) return Math.atan2(-fig.z, -fig.x);
  if (job === JOB.build && task.roof === null) return Math.atan2(tv.z - fig.z, tv.x - fig.x);
  if (job === JOB.build && spot && left < 0.3) return spot.f;
  return job === JOB.guard || task.roof !== null ? tv.a : fig.face;
}

function lieDown(fig: HeroFigure, dt: number): void {
  fig.downT = Math.min(1, fig.downT + 2 * dt);
  fig.rig.rotation.z = (fig.downT * Math.PI) / 2;
  fig.rig.position.y = 0.12 * fig.downT;
  fig.rig.scale.y = fig.s;
  fig.act = ACT.none;
  fig.cyc = 0;
}

function pose(view: CubeRealmView, fig: HeroFigure, act: number, speed: number, dt: number): void {
  fig.downT = 0;
  const amount = fig.clb ? 1 : Math.min(1, speed / 2.5);
  if (fig.human) walkPose(fig.body, fig.walk, amount);
  else fig.body.position.y = Math.abs(Math.sin(fig.walk)) * 0.08 * amount;
  swingStep(view, fig, act, dt, task.foe, task.job);
  fig.rig.position.y = task.out ? -0.18 : 0;
  fig.rig.scale.y = fig.s * (task.out ? 0.82 : 1);
}

/** A load of what the hero's job brings in. */
function loadMaterial(tv: TowerView): number {
  return task.job === JOB.dig ? (tv.plan?.oreT ?? 1) : 0;
}

function stepHero(view: CubeRealmView, fig: HeroFigure, dt: number, night: boolean): void {
  const { tv } = fig;
  followTier(view, fig);
  task.foe = !task.out && !task.down && night && task.job === JOB.guard ? pickFoe(view, fig, tv) : null;
  if (!task.foe) dropFoe(fig);
  aimFor(view, fig, task, dt);
  const [x0, z0] = [fig.x, fig.z];
  let left = moveHero(view, fig, tv, task, dt);
  let speed = fig.clb ? 0 : Math.hypot(fig.x - x0, fig.z - z0) / Math.max(0.001, dt);
  if (task.roof !== null && left > 0.3) task.works = false;
  const home = [task.x, task.roof ?? view.heightAt(task.x, task.z), task.z] as const;
  const hop = task.out || task.down || tv.hop.length === 0 ? null : hopFor(view, fig, home);
  if (hop) {
    [fig.x, fig.y, fig.z] = hop;
    fig.lv = task.roof === null ? 0 : 1;
    fig.rt = stairStop(tv, task);
    fig.clb = false;
    task.works = false;
    speed = 0;
    left = 0;
  }
  fig.walk += (fig.clb ? 3.2 : speed) * dt * 3.2;
  const act = actionOf(fig, left);
  if (act === ACT.strike && task.foe) {
    task.foe.hx = fig.x;
    task.foe.hz = fig.z;
    task.foe.ht = view.time;
  }
  const heading = headingOf(fig, act, left, fig.x - x0, fig.z - z0, speed);
  const pace = act === ACT.strike || act === ACT.throw ? 14 : 8;
  fig.face = wrapAngle(fig.face + wrapAngle(heading - fig.face) * Math.min(1, pace * dt));
  showLoad(view, fig, task.load, loadMaterial(tv));
  fig.root.position.set(fig.x, fig.y, fig.z);
  fig.rig.rotation.y = -fig.face;
  if (task.down) {
    if (fig.downT === 0 && !view.jump) tellFall(view, fig);
    lieDown(fig, dt);
  } else pose(view, fig, act, speed, dt);
}

function tellFall(view: CubeRealmView, { id, tv }: HeroFigure): void {
  const name = heroName(view, id);
  if (name) feed(view, t('kupv.f.down', { team: tn(tv), name }), tv.k);
}

/** `active`: the event runs and the city has heroes in it. */
export function stepHeroes(view: CubeRealmView, dt: number, fraction: number, night: boolean, active: boolean): void {
  const wait = view.run?.wait;
  for (const fig of view.heroes) {
    task.job = jobOf(view, fig, night);
    task.down = isDown(view, fig, fraction, night);
    const fallen = fig.fallU >= 0 && fraction >= fig.fallU && !task.down;
    task.out = !active || fallen || fig.tv.team.rest.includes(fig.id) || wait?.includes(fig.id) === true;
    if (task.out) task.down = false;
    fig.lit = view.foc >= 0 && task.job === view.foc && !task.out && !task.down;
    stepHero(view, fig, dt, night);
  }
}

// After them

function showCrown(view: CubeRealmView): void {
  const { starCrown, time } = view;
  const star = view.starId > 0 ? view.heroes.find(({ id }) => id === view.starId) : undefined;
  starCrown.visible = star !== undefined;
  if (!star) return;
  starCrown.position.set(star.x, star.y + HERO_HEIGHT + 0.22 + 0.05 * Math.sin(3 * time), star.z);
  starCrown.rotation.y = 1.2 * time;
}

const ring = new Matrix4();

/** Under the heroes who do the job that the lord pays for. */
function layRings(view: CubeRealmView): void {
  const { footMesh } = view;
  const room = footMesh.instanceMatrix.count;
  let slot = 0;
  if (view.foc >= 0) {
    for (const fig of view.heroes) {
      if (!fig.lit || slot >= room) continue;
      const s = 1 + 0.1 * Math.sin(3 * view.time + fig.id);
      footMesh.setMatrixAt(slot++, ring.makeScale(s, 1, s).setPosition(fig.x, fig.y + 0.04, fig.z));
    }
  }
  footMesh.count = slot;
  if (slot > 0) footMesh.instanceMatrix.needsUpdate = true;
}

export function afterHeroes(view: CubeRealmView): void {
  showCrown(view);
  layRings(view);
  drawHeroes(view);
}
