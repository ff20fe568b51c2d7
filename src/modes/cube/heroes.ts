/*
 * Turns the state of the round into what each hero does in a frame: his job, his foe, his way, his
 * bearing and his load. stepHeroes fills one shared task per hero and hands him to stepHero, which
 * picks a foe, aims, moves, lets a leap override the move, and only then chooses action, heading
 * and pose. afterHeroes belongs after that, since the crown and the rings use the positions and
 * the lit flags just set.
 */
import { type InstancedMesh, Matrix4, MeshBasicMaterial, RingGeometry } from 'three';
import { walkPose } from '../../art/models/heroes/poses';
import { RIGHT_ANGLE } from '../../art/models/kit';
import { t } from '../../core/i18n';
import { wrapAngle } from '../../core/math';
import { drawHeroes } from './crowd';
import { aimFor, type HeroTask, JOB } from './heroaim';
import { HERO_HEIGHT, rearm, showLoad, tierOf } from './herofigure';
import { hopFor } from './hop';
import { feed } from './hud';
import { cubeHash } from './kit';
import { PHASE_SECONDS } from './marks';
import { pickParts } from './props/picks';
import { ACT, dropFoe, pickFoe, swingStep } from './strokes';
import type { Ground, HeroFigure, PickThrow, TowerView } from './types';
import type { CubeRealmView } from './view';
import { heroName, instances, isSeen, playSpaced, teamName } from './viewkit';
import { moveHero, stairStop } from './walk';

/** The heroes of every team, frame by frame: what the round says of them, acted out. */

export class People {
  heroes: HeroFigure[] = [];
  readonly throws: PickThrow[] = [];
  readonly thrown: InstancedMesh;
  /** Under those whose job the lord pays for. */
  rings: InstancedMesh;

  constructor({ scene, look, low }: Ground) {
    const light = new MeshBasicMaterial({ color: 0xffe08a, transparent: true, opacity: 0.55, depthWrite: false });
    this.thrown = instances(pickParts(look, '', 1)[0], look.lit, low ? 12 : 32);
    this.rings = instances(new RingGeometry(0.26, 0.5, 20).rotateX(-RIGHT_ANGLE), light, 80);
    // The rings are see-through and write no depth, so their place in the drawing order is set by
    // hand.
    this.rings.renderOrder = 2;
    scene.add(this.thrown, this.rings);
  }
}

/**
 * Seconds that a fallen hero stays on the ground before he counts as out.
 */
const LIE = 4;
/** A guard on a tower throws no farther. */
const THROW_REACH = 26;

/**
 * One object reused for every hero in turn, so nothing in it may be relied on after his step.
 * stepHeroes sets job, down and out, stepHero sets the foe, and aimFor gets the rest to work with.
 */
const task: HeroTask = {
  x: 0,
  z: 0,
  roof: null,
  spot: null,
  foe: null,
  trip: false,
  down: false,
  job: 0,
  out: false,
  works: false,
  load: 0,
};

// What the round says

/** At night one of the team may go on building. */
function buildsOn(view: CubeRealmView, tower: TowerView, j: number): boolean {
  // The last laying time is a fraction of the phase: at 0.5 he builds until 2.9 seconds past the
  // middle. With nothing to lay he is no builder at all.
  const last = tower.plan?.laid.at(-1);
  return j === tower.nightBuilder && last !== undefined && view.clock.seconds < last * PHASE_SECONDS + 2.9;
}

/**
 * The night builder comes first, then the job the round lists at the hero's position in its team.
 * An id that is not listed gives index -1 and so no job, and the fallback applies: guard by night,
 * the place modulo 3 by day, so place 4 gets job 1.
 */
export function jobOf(view: CubeRealmView, { id, place: j, tower }: HeroFigure, night: boolean): number {
  if (night && buildsOn(view, tower, j)) return JOB.build;
  const place = (tower.result?.h ?? tower.team.h).indexOf(id);
  return tower.result?.jobs[place] ?? (night ? JOB.guard : j % 3);
}

function followTier(view: CubeRealmView, fig: HeroFigure): void {
  const tier = tierOf(fig.tower, fig.id);
  if (tier === fig.tier) return;
  // Sparks and sound mark only a rise that is in sight; after a jump in time, or when the tier
  // drops, the pickaxe changes silently.
  if (!view.clock.leapt && tier > fig.tier && isSeen(view, fig.x, fig.z)) {
    view.fx.sparkle(fig.x, fig.z, tier >= 4 ? 0xff9a3a : 0xffe08a, 8, 0.35, fig.y + 0.5);
    playSpaced(view, 'pickHit', 0.2);
  }
  rearm(fig, tier);
}

/** A hero who falls this night does so at the same moment on every device, and lies a while before he goes. */
function isDown(view: CubeRealmView, fig: HeroFigure, fraction: number, night: boolean): boolean {
  if (!night || !fig.tower.result?.fall.includes(fig.id)) {
    // Resetting to -1 makes the next night's fall choose its moment afresh.
    fig.fallAt = -1;
    return false;
  }
  // Picked once and then kept, from the hero's id and the round's index alone. A hash of 0.5 gives
  // 0.3 + 0.25 = 0.55 of the night.
  if (fig.fallAt < 0) fig.fallAt = 0.3 + 0.5 * cubeHash(fig.id, view.run?.cur?.i ?? 0);
  return fraction >= fig.fallAt && fraction < fig.fallAt + LIE / PHASE_SECONDS;
}

// Bearing

function actionOf(fig: HeroFigure, left: number): number {
  const { foe } = task;
  if (task.down || task.out) return ACT.none;
  if (foe && !fig.ranged && left < 0.45) return ACT.strike;
  // A ranged hero whose foe is beyond reach does not throw, and drops through to his work, if he
  // has any.
  if (foe && fig.ranged && left < 0.4 && Math.hypot(foe.x - fig.x, foe.z - fig.z) <= THROW_REACH) return ACT.throw;
  return task.works ? ACT.work : ACT.none;
}

function headingOf(fig: HeroFigure, act: number, left: number, dx: number, dz: number, speed: number): number {
  const { tower } = fig;
  const { foe, job, spot } = task;
  // The order of these cases is the priority: a fight beats climbing, and climbing beats the
  // direction of travel. Below a speed of 0.4 the step is too small to give a steady direction, so
  // the job decides.
  if (foe && (act === ACT.strike || act === ACT.throw)) return Math.atan2(foe.z - fig.z, foe.x - fig.x);
  if (fig.climbs && tower.route) return tower.route.wall;
  if (speed > 0.4) return Math.atan2(dz, dx);
  if (task.out) return Math.atan2(-fig.z, -fig.x);
  if (job === JOB.build && task.roof === null) return Math.atan2(tower.z - fig.z, tower.x - fig.x);
  if (job === JOB.build && spot && left < 0.3) return spot.face;
  return job === JOB.guard || task.roof !== null ? tower.bearing : fig.face;
}

function lieDown(fig: HeroFigure, dt: number): void {
  // Half a second takes him from upright to flat; after a quarter he leans at 45 degrees.
  fig.toppled = Math.min(1, fig.toppled + 2 * dt);
  fig.rig.rotation.z = (fig.toppled * Math.PI) / 2;
  fig.rig.position.y = 0.12 * fig.toppled;
  fig.rig.scale.y = fig.scale;
  fig.action = ACT.none;
  fig.swing = 0;
}

function pose(view: CubeRealmView, fig: HeroFigure, act: number, speed: number, dt: number): void {
  // Back to 0 while he is up, which is also what lets stepHero notice the start of his next fall.
  fig.toppled = 0;
  const amount = fig.climbs ? 1 : Math.min(1, speed / 2.5);
  if (fig.human) walkPose(fig.body, fig.walk, amount);
  else fig.body.position.y = Math.abs(Math.sin(fig.walk)) * 0.08 * amount;
  swingStep(view, fig, act, dt, task.foe, task.job);
  // A hero who is out sinks a little and is squashed to 82 percent of his height, which makes him
  // look seated.
  fig.rig.position.y = task.out ? -0.18 : 0;
  fig.rig.scale.y = fig.scale * (task.out ? 0.82 : 1);
}

/** A load of what the hero's job brings in. */
function loadMaterial(tower: TowerView): number {
  return task.job === JOB.dig ? (tower.plan?.material ?? 1) : 0;
}

function stepHero(view: CubeRealmView, fig: HeroFigure, dt: number, night: boolean): void {
  const { tower } = fig;
  followTier(view, fig);
  task.foe = !task.out && !task.down && night && task.job === JOB.guard ? pickFoe(view, fig, tower) : null;
  // Runs whenever there is no target, so a hero who falls, goes out or changes jobs does not hold
  // on to his old foe.
  if (!task.foe) dropFoe(fig);
  aimFor(view, fig, task, dt);
  const [x0, z0] = [fig.x, fig.z];
  let left = moveHero(view, fig, tower, task, dt);
  // Speed comes from the distance really covered, so moveHero must run between the two readings.
  // The floor of 0.001 keeps a frame without time from dividing by zero.
  let speed = fig.climbs ? 0 : Math.hypot(fig.x - x0, fig.z - z0) / Math.max(0.001, dt);
  // Someone bound for a roof does no work until he is within 0.3 of his spot.
  if (task.roof !== null && left > 0.3) task.works = false;
  const home = [task.x, task.roof ?? view.heightAt(task.x, task.z), task.z] as const;
  // Needs the aim as the place to land on, hence after aimFor. A leap then replaces the walked
  // position and counts as standing still.
  const hop = task.out || task.down || tower.hoppers.length === 0 ? null : hopFor(view, fig, home);
  if (hop) {
    [fig.x, fig.y, fig.z] = hop;
    fig.level = task.roof === null ? 0 : 1;
    fig.climbed = stairStop(tower, task);
    fig.climbs = false;
    task.works = false;
    speed = 0;
    left = 0;
  }
  // Climbing has a speed of 0 above, so the legs get a fixed pace there.
  fig.walk += (fig.climbs ? 3.2 : speed) * dt * 3.2;
  const act = actionOf(fig, left);
  if (act === ACT.strike && task.foe) {
    task.foe.foeX = fig.x;
    task.foe.foeZ = fig.z;
    task.foe.foughtAt = view.time;
  }
  const heading = headingOf(fig, act, left, fig.x - x0, fig.z - z0, speed);
  const pace = act === ACT.strike || act === ACT.throw ? 14 : 8;
  // Wrapping the difference turns him the short way round. At pace 8 a frame of 0.05 seconds
  // closes 0.4 of the gap, and the cap of 1 keeps a long frame from overshooting.
  fig.face = wrapAngle(fig.face + wrapAngle(heading - fig.face) * Math.min(1, pace * dt));
  showLoad(view, fig, task.load, loadMaterial(tower));
  fig.root.position.set(fig.x, fig.y, fig.z);
  // Headings are measured from x towards z, while a positive turn about y in three.js goes from x
  // towards -z.
  fig.rig.rotation.y = -fig.face;
  if (task.down) {
    // Must come before lieDown, which raises toppled and would hide the first frame of the fall.
    // After a jump in time nothing is told.
    if (fig.toppled === 0 && !view.clock.leapt) tellFall(view, fig);
    lieDown(fig, dt);
  } else pose(view, fig, act, speed, dt);
}

function tellFall(view: CubeRealmView, { id, tower }: HeroFigure): void {
  const name = heroName(view, id);
  if (name) feed(view, t('kupv.f.down', { team: teamName(tower), name }), tower.place);
}

/** `active`: the event runs and the city has heroes in it. */
export function stepHeroes(view: CubeRealmView, dt: number, fraction: number, night: boolean, active: boolean): void {
  const wait = view.run?.wait;
  for (const fig of view.people.heroes) {
    task.job = jobOf(view, fig, night);
    task.down = isDown(view, fig, fraction, night);
    // fallAt is kept all night, so once the lying is over he stays out until the phase changes.
    const fallen = fig.fallAt >= 0 && fraction >= fig.fallAt && !task.down;
    task.out = !active || fallen || fig.tower.team.rest.includes(fig.id) || wait?.includes(fig.id) === true;
    // Being out wins over lying down, as for a resting hero whose fall is listed too.
    if (task.out) task.down = false;
    fig.lit = view.favour.job >= 0 && task.job === view.favour.job && !task.out && !task.down;
    stepHero(view, fig, dt, night);
  }
}

// After them

function showCrown(view: CubeRealmView): void {
  const { crown } = view.star;
  const { time } = view;
  // A hero id of 0 or less means no star, and the crown is hidden.
  const star = view.star.hero > 0 ? view.people.heroes.find(({ id }) => id === view.star.hero) : undefined;
  crown.visible = star !== undefined;
  if (!star) return;
  crown.position.set(star.x, star.y + HERO_HEIGHT + 0.22 + 0.05 * Math.sin(3 * time), star.z);
  crown.rotation.y = 1.2 * time;
}

const ring = new Matrix4();

/** Under the heroes who do the job that the lord pays for. */
function layRings(view: CubeRealmView): void {
  const { rings } = view.people;
  // The mesh has a fixed number of instances; lit heroes beyond it go without a ring.
  const room = rings.instanceMatrix.count;
  let slot = 0;
  if (view.favour.job >= 0) {
    for (const fig of view.people.heroes) {
      if (!fig.lit || slot >= room) continue;
      // Swells between 0.9 and 1.1, shifted by the id so that the rings do not pulse in step.
      const s = 1 + 0.1 * Math.sin(3 * view.time + fig.id);
      rings.setMatrixAt(slot++, ring.makeScale(s, 1, s).setPosition(fig.x, fig.y + 0.04, fig.z));
    }
  }
  // Instances past the count are not drawn, so old matrices can stay in the buffer.
  rings.count = slot;
  if (slot > 0) rings.instanceMatrix.needsUpdate = true;
}

export function afterHeroes(view: CubeRealmView): void {
  showCrown(view);
  layRings(view);
  drawHeroes(view);
}
