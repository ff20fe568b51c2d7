import { Vector3 } from 'three';
import { clamp, wrapAngle } from '../../core/math';
import { SHAPE } from './blueprint';
import { ladderRoute, ladderSegments, sampleRoute, stairRoute, standSpots } from './climb';
import type { HeroFigure, Mob, StandSpot, TowerView } from './types';
import type { CubeRealmView } from './view';

/** How heroes get about: around a tower's foot, up and down its ladders or its stair, and over its top. */

/** Where a hero is to be in this frame, and what for. */
export interface HeroAim {
  x: number;
  z: number;
  /** Height of the tower's top there; null for a place on the ground. */
  roof: number | null;
  spot: StandSpot | null;
  foe: Mob | null;
  /** On a planned way between source and pile: no detours, and he may hurry. */
  trip: boolean;
  down: boolean;
}

const FAR = 45;
/** Answered while a hero is still on his way up or down. */
const UNDER_WAY = 99;

// Steps

const squareRadius = (dx: number, dz: number): number => Math.max(Math.abs(dx), Math.abs(dz));

function straightStep(fig: HeroFigure, tx: number, tz: number, step: number): void {
  const way = Math.hypot(tx - fig.x, tz - fig.z);
  const k = way > step ? step / way : 1;
  fig.x += (tx - fig.x) * k;
  fig.z += (tz - fig.z) * k;
}

/** Over the top of a tower, around its edge instead of across the hollow middle. */
function roofStep(fig: HeroFigure, tower: TowerView, tx: number, tz: number, step: number): void {
  const [ox, oz, gx, gz] = [fig.x - tower.x, fig.z - tower.z, tx - tower.x, tz - tower.z];
  const way = Math.hypot(gx - ox, gz - oz);
  const from = squareRadius(ox, oz);
  const to = squareRadius(gx, gz);
  if (way <= step || way < 0.45 || from < 0.1 || to < 0.1) {
    straightStep(fig, tx, tz, step);
    return;
  }
  const angle = Math.atan2(oz, ox);
  const turn = wrapAngle(Math.atan2(gz, gx) - angle);
  const length = Math.hypot(Math.abs(turn) * Math.max(from, to) * 1.15, to - from);
  const share = Math.min(1, step / Math.max(0.0001, length));
  const cos = Math.cos(angle + turn * share);
  const sin = Math.sin(angle + turn * share);
  const k = (from + (to - from) * share) / squareRadius(cos, sin);
  fig.x = tower.x + cos * k;
  fig.z = tower.z + sin * k;
}

/** Over the ground, around the foot of the tower. */
function groundStep(fig: HeroFigure, tower: TowerView, tx: number, tz: number, step: number): void {
  const clear = tower.cubes.half + 0.85;
  const [ox, oz, gx, gz] = [fig.x - tower.x, fig.z - tower.z, tx - tower.x, tz - tower.z];
  const [dx, dz] = [gx - ox, gz - oz];
  const p = clamp(-(ox * dx + oz * dz) / Math.max(0.000001, dx * dx + dz * dz), 0, 1);
  const [nx, nz] = [ox + dx * p, oz + dz * p];
  const blocked = Math.hypot(nx, nz) < clear && Math.hypot(gx, gz) > clear - 0.2 && p > 0 && p < 1;
  if (!blocked) {
    straightStep(fig, tx, tz, step);
    return;
  }
  const own = Math.atan2(oz, ox);
  const turn = clamp(wrapAngle(Math.atan2(gz, gx) - own), -0.6, 0.6);
  // So far out that the straight way there leaves the corners alone.
  const radius = Math.max(clear, Math.min(Math.hypot(ox, oz), clear + 1)) / Math.cos(turn);
  straightStep(fig, tower.x + radius * Math.cos(own + turn), tower.z + radius * Math.sin(own + turn), step);
}

function settle(fig: HeroFigure, y: number, dt: number): void {
  const gap = y - fig.y;
  fig.y = Math.abs(gap) > 3 ? y : fig.y + gap * Math.min(1, 10 * dt);
}

const cellKey = (x: number, z: number): number => (x + 32) * 64 + z + 32;

/** Height of the tower's top at a point, if it has any cubes there. */
function roofAt(tower: TowerView, x: number, z: number): number | undefined {
  return tower.roof.get(cellKey(Math.floor((x - tower.x) / 0.5 + 0.5), Math.floor((z - tower.z) / 0.5 + 0.5)));
}

// The way

const groundSpeed = (aim: HeroAim, away: number): number => {
  if (aim.foe) return 4.2;
  return aim.trip && away > 1 ? Math.min(9, 3.4 + 1.5 * away) : 3.4;
};

const reached = new Vector3();

/** Along the ladders or the stair; answers what is left of the way. */
function climb(fig: HeroFigure, tower: TowerView, aim: HeroAim, stop: number, dt: number): number {
  const { route } = tower;
  if (!route) return UNDER_WAY;
  const spiral = tower.cubes.blueprint.shape === SHAPE.spiral;
  const goal = aim.roof === null ? 0 : spiral ? stop : route.length;
  const speed = route.ladder[sampleRoute(route, fig.climbed, reached)] ? 1.3 : spiral ? 2 : 1.6;
  const before = fig.climbed;
  fig.climbed = clamp(before + clamp(goal - before, -speed * dt, speed * dt), 0, route.length);
  const leg = sampleRoute(route, fig.climbed, reached);
  fig.x = tower.x + reached.x;
  fig.y = reached.y;
  fig.z = tower.z + reached.z;
  fig.climbs = route.ladder[leg] === 1 && Math.abs(fig.climbed - before) > 0.00001;
  if (Math.abs(fig.climbed - goal) > 0.001) return UNDER_WAY;
  fig.level = aim.roof === null ? 0 : 1;
  if (aim.roof !== null && spiral) return 0;
  fig.climbed = -1;
  return Math.hypot(aim.x - fig.x, aim.z - fig.z);
}

/** To the end of the route that lies on the hero's own level. */
function approachRoute(view: CubeRealmView, fig: HeroFigure, tower: TowerView, dt: number): void {
  const { route } = tower;
  if (!route) return;
  const top = fig.level === 1;
  const end = top ? route.x.length - 1 : 0;
  const x = tower.x + (route.x[end] ?? 0);
  const z = tower.z + (route.z[end] ?? 0);
  if (top) roofStep(fig, tower, x, z, 1.4 * dt);
  else groundStep(fig, tower, x, z, 3.4 * dt);
  if (Math.hypot(x - fig.x, z - fig.z) <= 0.06) {
    fig.x = x;
    fig.z = z;
    fig.climbed = top ? route.length : 0;
  }
  settle(fig, top ? (roofAt(tower, fig.x, fig.z) ?? fig.y) : view.heightAt(fig.x, fig.z), dt);
}

/** No time for the way: he is where he has to be. */
function hurry(view: CubeRealmView, fig: HeroFigure, aim: HeroAim, stop: number, away: number, dt: number): number {
  const level = aim.roof === null ? 0 : 1;
  let left = away;
  if (fig.level !== level || fig.climbed >= 0 || away > FAR) {
    fig.x = aim.x;
    fig.z = aim.z;
    left = 0;
  } else if (away > 0.05) {
    straightStep(fig, aim.x, aim.z, (level === 1 ? 1.4 : groundSpeed(aim, away)) * dt);
  }
  fig.level = level;
  fig.climbed = stop;
  settle(fig, aim.roof ?? view.heightAt(fig.x, fig.z), dt);
  return left;
}

/** Distance along the Spiral Stair at which a spot's step lies; -1 for every other place. */
export function stairStop(tower: TowerView, aim: HeroAim): number {
  const { route } = tower;
  if (aim.roof === null || !route || tower.cubes.blueprint.shape !== SHAPE.spiral) return -1;
  return route.stepWay?.get(aim.spot?.step ?? -1) ?? route.length;
}

/** Moves a hero toward his aim; answers how far he still is from it. */
export function moveHero(view: CubeRealmView, fig: HeroFigure, tower: TowerView, aim: HeroAim, dt: number): number {
  const away = Math.hypot(aim.x - fig.x, aim.z - fig.z);
  const stop = stairStop(tower, aim);
  fig.climbs = false;
  if (aim.down) {
    if (fig.level === 0 && fig.climbed < 0) fig.y = view.heightAt(fig.x, fig.z);
    return away;
  }
  if (!tower.route || view.clock.leapt || view.clock.speed !== 1 || away > FAR)
    return hurry(view, fig, aim, stop, away, dt);
  if (fig.climbed >= 0) return climb(fig, tower, aim, stop, dt);
  if (fig.level !== (aim.roof === null ? 0 : 1)) {
    approachRoute(view, fig, tower, dt);
    return UNDER_WAY;
  }
  if (aim.roof !== null) {
    if (away > 0.05) roofStep(fig, tower, aim.x, aim.z, 1.4 * dt);
    settle(fig, roofAt(tower, fig.x, fig.z) ?? aim.roof, dt);
    return away;
  }
  if (away > 0.05) {
    const step = groundSpeed(aim, away) * dt;
    if (aim.foe || aim.trip) straightStep(fig, aim.x, aim.z, step);
    else groundStep(fig, tower, aim.x, aim.z, step);
  }
  settle(fig, view.heightAt(fig.x, fig.z), dt);
  return away;
}

// What there is to climb

/** Renews what can be climbed on a tower that shows `count` cubes. */
export function climbFor(view: CubeRealmView, tower: TowerView, count: number): void {
  const { blueprint } = tower.cubes;
  const before = tower.route?.key ?? '';
  tower.routeCubes = count;
  if (blueprint.shape === SHAPE.spiral) tower.route = stairRoute(blueprint, count);
  else tower.route = tower.lane ? ladderRoute(tower.lane, ladderSegments(tower.lane, count)) : null;
  tower.stands = standSpots(blueprint, count);
  tower.roof.clear();
  for (let i = 0; i < count; i++) {
    if (blueprint.ornament[i]) continue;
    const key = cellKey(blueprint.x[i] ?? 0, blueprint.z[i] ?? 0);
    const top = ((blueprint.y[i] ?? 0) + 1) * 0.5;
    if (top > (tower.roof.get(key) ?? 0)) tower.roof.set(key, top);
  }
  if ((tower.route?.key ?? '') !== before) view.site.laddersStale = true;
  for (const fig of view.people.heroes) {
    if (fig.tower === tower && fig.climbed >= 0)
      fig.climbed = tower.route ? Math.min(fig.climbed, tower.route.length) : -1;
  }
}
