/*
 * Plans a team's chests for a day and plays each by the seconds since it opens. `chestList` draws
 * times, kinds and points from the seed. In each step `stepChests` goes through the chests of
 * every tower: `stepChest` lays the boxes of those near their moment, and `tellChest` gives the
 * news, sparks and sounds. The towers share three layers, which are finished only after the last
 * tower. Places follow from the clock, but a chest on the ground keeps its first spot in the
 * tower's `chestSpots`.
 */
import type { InstancedMesh } from 'three';
import type { Point3 } from '../../art/models/kit';
import { fmtNum, t } from '../../core/i18n';
import { clamp, ease } from '../../core/math';
import type { CubeTeamResult } from '../../core/types/cube';
import { CHEST_POINTS } from '../../game/cube/day';
import { CHEST_CHANCE, CUBE_DEEP_CHEST, cubeSkyTier, ISLE_CHEST_CHANCE } from '../../game/cube/round';
import { JOB, sourceSpot } from './heroaim';
import { feed } from './hud';
import { CUBE_SIZE, cubeHash, round } from './kit';
import { Layer } from './layer';
import { PHASE_SECONDS, passes } from './marks';
import { PILE_CUBES, pileSlot } from './piles';
import type { ChestEntry, Ground, TowerView } from './types';
import type { CubeRealmView } from './view';
import { instances, isSeen, playSpaced, teamName } from './viewkit';

/**
 * The chests of a day. One opens where heroes gather, or on a small isle beside a tower that has reached the clouds;
 * then it flies to the tower's wood.
 */

export class Chests {
  readonly boxes: InstancedMesh;
  readonly glow: InstancedMesh;
  readonly isles: InstancedMesh;

  constructor({ scene, look, shadows }: Ground) {
    // Room for 24 chests of three boxes, and for 8 isles of fourteen. A chest lays at most one box
    // of light, so the 24 of `glow` must grow along with the 72.
    this.boxes = instances(look.box, look.cubes, 72, shadows);
    this.glow = instances(look.box, look.glow, 24);
    this.isles = instances(look.box, look.cubes, 112, shadows);
    scene.add(this.boxes, this.glow, this.isles);
  }
}

const MOST = 12;
const SPREAD = 739_982_445;
/** An isle grows this long before its chest opens, and has shrunk away this long after. */
const ISLE = { before: 40, after: 5, boxes: 14 } as const;
/**
 * `after` has to outlast `LIFT` and `FLIGHT` together, 2.6 seconds, or the chest would vanish
 * before it lands.
 */
const GROUND = { before: 0.7, after: 2.7 } as const;
const LIFT = 1.4;
const FLIGHT = 1.2;
/**
 * Body, band and lid, as `layChest` lays them.
 */
const CHEST_BOXES = 3;

/** The same on every device: one chest in each equal part of the day. */
export function chestList(seed: number, { id, ch, f0 }: CubeTeamResult): ChestEntry[] {
  const count = clamp(round(ch), 0, MOST);
  const clouds = cubeSkyTier(f0) >= 2;
  // The share of isles among the chests of a tower in the clouds, from the two chances.
  const isles = ISLE_CHEST_CHANCE / (ISLE_CHEST_CHANCE + CHEST_CHANCE);
  // Teams with the same seed get different days. The 1 is added because an id of 0 would leave the
  // seed as it is.
  const own = seed ^ Math.imul(id + 1, SPREAD);
  return Array.from({ length: count }, (_, e) => {
    const floats = clouds && cubeHash(own, 3 * e + 1) < isles;
    // The hash moves a chest only within 0.15 to 0.85 of its part, so that neighbours never touch
    // and the list is in order of time. With five chests the first falls between 0.104 and 0.216
    // of the day.
    const at = 0.08 + (0.8 * (e + 0.15 + 0.7 * cubeHash(own, 3 * e + 2))) / count;
    return { at, floats, points: CHEST_POINTS * (floats ? CUBE_DEEP_CHEST : 1) };
  });
}

// Places

function gatherSpot(view: CubeRealmView, tower: TowerView, i: number): readonly [x: number, z: number] {
  const { result, team, x, z, trees, pit } = tower;
  // Jobs are looked up by a hero's place in this list, so the result's own list goes before the
  // team's.
  const ids = result?.h ?? team.h;
  const gather = view.people.heroes.filter(
    (fig) => fig.tower === tower && fig.toppled === 0 && result?.jobs[ids.indexOf(fig.id)] === JOB.gather,
  );
  // With nobody gathering, the remainder is not a number and finds no hero; the same happens below
  // when there are no trees, and the pit is taken.
  const fig = gather[i % gather.length];
  if (!fig) {
    const [tx, tz] = trees[i % trees.length] ?? pit;
    // The angle grows with `i`, so that chests at the same tree stand apart.
    return [tx + 1.6 * Math.cos(2.1 * i), tz + 1.6 * Math.sin(2.1 * i)];
  }
  const [sx, sz] = sourceSpot(view, fig, JOB.gather);
  // On the tower's side of the source, and to the left and right of the straight line in turn.
  const angle = Math.atan2(z - sz, x - sx) + (i % 2 ? 0.6 : -0.6);
  return [sx + 0.8 * Math.cos(angle), sz + 0.8 * Math.sin(angle)];
}

function chestSpot(view: CubeRealmView, tower: TowerView, i: number): Point3 {
  // The first answer holds: otherwise a chest would jump whenever the gathering heroes change.
  // Both the drawing and the news ask here and so get the same place.
  const known = tower.chestSpots[i];
  if (known) return known;
  const [x, z] = gatherSpot(view, tower, i);
  const spot: Point3 = [x, view.heightAt(x, z), z];
  tower.chestSpots[i] = spot;
  return spot;
}

const isleAngle = ({ bearing }: TowerView, i: number): number => bearing + (i % 2 ? 0.75 : -0.75);

function isleAt({ time }: CubeRealmView, tower: TowerView, i: number): Point3 {
  const far = tower.cubes.half + 3.8;
  const angle = isleAngle(tower, i);
  // The isle rises with the tower by whole cubes, never resting lower than 2.6, and bobs by 0.12
  // around that height.
  const y = Math.max(2.6, Math.floor(Math.max(0, tower.top)) * CUBE_SIZE + 0.7) + 0.12 * Math.sin(0.9 * time + i);
  return [tower.x + Math.cos(angle) * far, y, tower.z + Math.sin(angle) * far];
}

/** A place on a chest's isle: side 1 is the far end from the tower, where the chest stands, and -1 the near one. */
export function onIsle(view: CubeRealmView, tower: TowerView, i: number, side: number): Point3 {
  const [x, y, z] = isleAt(view, tower, i);
  const angle = isleAngle(tower, i);
  return [x + 0.34 * side * Math.cos(angle), y, z + 0.34 * side * Math.sin(angle)];
}

// Laying

interface Layers {
  readonly chests: Layer;
  readonly glow: Layer;
  readonly isles: Layer;
}

/** `p` are the seconds since its chest opened. */
function layIsle(isles: Layer, [x, y, z]: Point3, p: number): void {
  // Grows in the first two seconds and shrinks from 2.6 seconds after the opening, just when the
  // chest has landed, until nothing is left at 5.
  const c = 0.58 * clamp((p + ISLE.before) / 2, 0, 1) * clamp((ISLE.after - p) / 2.4, 0, 1);
  const cube = [c, c, c] as const;
  for (let a = -1; a <= 1; a++) {
    for (let b = -1; b <= 1; b++) {
      const grass = cubeHash(a + 3, b + 7) < 0.5 ? 0x7e9a58 : 0x6f8a4a;
      isles.box(x + a * c, y - c / 2, z + b * c, cube, grass);
    }
  }
  for (const a of [-0.5, 0.5]) {
    for (const b of [-0.5, 0.5]) isles.box(x + a * c, y - 1.5 * c, z + b * c, cube, 0x8a6a4a);
  }
  // Nine boxes of grass, four of earth and this one make the fourteen that `ISLE.boxes` promises;
  // the room is checked against that number.
  isles.box(x, y - 2.3 * c, z, [0.8 * c, 0.8 * c, 0.8 * c], 0x8a8f96);
}

/** Looks along `yaw`; its lid opens by `lid` on a hinge at the back. */
function layChest(chests: Layer, [x, y, z]: Point3, yaw: number, scale: number, lid: number): void {
  const [cos, sin] = [Math.cos(yaw), Math.sin(yaw)];
  const box = (up: number, out: number, size: Point3, color: number, tilt = 0): void => {
    const far = out * scale;
    const sized = [size[0] * scale, size[1] * scale, size[2] * scale] as const;
    chests.box(x + far * sin, y + up * scale, z + far * cos, sized, color, yaw, tilt);
  };
  box(0.17, 0, [0.56, 0.34, 0.38], 0x7a4a22);
  box(0.2, 0, [0.58, 0.07, 0.4], 0xe8b830);
  const [up, back] = [Math.sin(lid), Math.cos(lid)];
  // The middle of the lid turns about the hinge at height 0.34, 0.19 behind the centre. Closed, it
  // lies 0.41 up and right above the body; at 1.9 it is about 0.5 up and 0.32 behind.
  box(0.34 + 0.07 * back + 0.19 * up, -0.19 - 0.07 * up + 0.19 * back, [0.58, 0.14, 0.4], 0x8a5428, -lid);
}

/** Light out of an open chest, or a beacon over one that waits on its isle. */
function layLight(
  view: CubeRealmView,
  glow: Layer,
  at: Point3,
  yaw: number,
  scale: number,
  chest: ChestEntry,
  p: number,
  i: number,
): void {
  const [x, y, z] = at;
  if (p >= 0 && p < 1.6) {
    const k = Math.sin((Math.PI * p) / 1.6);
    // The middle rises by half of what the height gains, so that the lower end stays in the chest
    // while the light grows and sinks again.
    glow.box(x, y + 0.36 + 0.55 * k, z, [0.34 * scale, 0.1 + 1.1 * k, 0.26 * scale], 0xffe27a, yaw);
  } else if (chest.floats && p < 0) {
    // The beacon pulses between 0.3 and 1 of its full height; `i` keeps the isles out of step.
    const high = 3.8 * (0.65 + 0.35 * Math.sin(4 * view.time + i)) * scale;
    glow.box(x, y + 2.3, z, [0.1, high, 0.1], 0xffe8a0);
  }
}

// One chest

function tellOpening(view: CubeRealmView, tower: TowerView, { floats, points }: ChestEntry, [x, y, z]: Point3): void {
  const p = fmtNum(points);
  feed(view, t(floats ? 'kupv.f.isle' : 'kupv.f.chest', { team: teamName(tower), p }), tower.place);
  // The news above is told for every tower, sparks and sound only where the player can see the
  // place.
  if (!isSeen(view, x, z)) return;
  view.fx.sparkle(x, z, 0xffd84a, 12, 0.5, y + 0.3);
  view.fx.burst(x, z, 0xfff0a0, 8, 2.6, 0.08, y + 0.4);
  view.fx.text(x, y + 1.1, z, `+${p} ✨`, 'gold', 1.6, 1.8);
  playSpaced(view, 'coin', 0.2);
}

function stepChest(view: CubeRealmView, tower: TowerView, i: number, p: number, layers: Layers): void {
  const chest = tower.chests[i];
  const { before, after } = chest?.floats ? ISLE : GROUND;
  // The wait is longer for isles, so the kind of chest must be known before the time is tested.
  if (!chest || p < -before || p > after) return;
  const { chests, glow, isles } = layers;
  // An isle is laid whole or not at all; without room for it the chest is still drawn.
  if (chest.floats && isles.room >= ISLE.boxes) layIsle(isles, isleAt(view, tower, i), p);
  const from = chest.floats ? onIsle(view, tower, i, 1) : chestSpot(view, tower, i);
  // The goal is the next place on the wood pile, and stays on the last one when the pile is full.
  const goal = pileSlot(tower, 0, clamp(tower.wood, 0, PILE_CUBES - 1));
  const g = clamp((p - LIFT) / FLIGHT, 0, 1);
  const e = ease(g);
  const far = Math.hypot(goal[0] - from[0], goal[2] - from[2]);
  const x = from[0] + (goal[0] - from[0]) * e;
  const z = from[2] + (goal[2] - from[2]) * e;
  // The arc is nothing at both ends and highest halfway, and higher for a longer way: 2.4 over a
  // distance of 8.
  let y = from[1] + (goal[1] + 0.3 - from[1]) * e + Math.sin(Math.PI * g) * (1.2 + 0.15 * far);
  let scale = 1 - 0.4 * g;
  if (chest.floats) scale *= clamp((p + ISLE.before) / 2, 0, 1);
  else if (p < 0) {
    // Comes out of the ground: at 0.35 seconds before opening it is half risen, 0.175 too low and
    // at 0.65 of its size.
    const risen = (p + GROUND.before) / GROUND.before;
    y -= 0.35 * (1 - risen);
    scale *= 0.3 + 0.7 * risen;
  }
  // A chest that has arrived is no longer drawn; it has gone into the pile.
  if (g < 1 && chests.room >= CHEST_BOXES) {
    const yaw = Math.atan2(tower.x - x, tower.z - z);
    // Opens within 0.45 seconds, then closes gradually during the flight.
    layChest(chests, [x, y, z], yaw, scale, 1.9 * clamp(p / 0.45, 0, 1) * (1 - g));
    layLight(view, glow, [x, y, z], yaw, scale, chest, p, i);
  }
  // One glint in 45 frames for each waiting isle, moved by 7 frames from chest to chest, and none
  // when the clock has leapt.
  const glints = chest.floats && p < 0 && !view.clock.leapt && (view.clock.frame + 7 * i) % 45 === 0;
  if (glints && isSeen(view, x, z)) view.fx.sparkle(x, z, 0xffe8a0, 2, 0.6, y + 0.4);
}

/** What is seen and heard at its moments, even when there was no room to draw it. */
function tellChest(
  view: CubeRealmView,
  tower: TowerView,
  i: number,
  chest: ChestEntry,
  s: number,
  jump: boolean,
): void {
  const opens = chest.at * PHASE_SECONDS;
  if (passes(view, s, jump, opens)) {
    tellOpening(view, tower, chest, chest.floats ? onIsle(view, tower, i, 1) : chestSpot(view, tower, i));
  }
  // The same moment at which `g` reaches 1 in `stepChest`, so the sound meets the landing.
  if (!passes(view, s, jump, opens + LIFT + FLIGHT)) return;
  const [x, y, z] = pileSlot(tower, 0, clamp(tower.wood, 0, PILE_CUBES - 1));
  if (!isSeen(view, x, z)) return;
  view.fx.sparkle(x, z, 0xffd84a, 6, 0.4, y + 0.3);
  playSpaced(view, 'click', 0.25);
}

export function stepChests(view: CubeRealmView, s: number, jump: boolean): void {
  const layers: Layers = {
    chests: new Layer(view.chests.boxes),
    glow: new Layer(view.chests.glow),
    isles: new Layer(view.chests.isles),
  };
  for (const tower of view.towers) {
    for (const [i, chest] of tower.chests.entries()) {
      // `at` is a share of the day; this makes it seconds, negative before the opening.
      stepChest(view, tower, i, s - chest.at * PHASE_SECONDS, layers);
      tellChest(view, tower, i, chest, s, jump);
    }
  }
  for (const layer of Object.values(layers)) layer.done();
}
