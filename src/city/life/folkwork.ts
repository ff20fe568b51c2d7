/*
 * Chooses where and how long someone sweeps, waters or looks at a mural, and poses him while he
 * does it. The start functions settle a spot, a facing and a duration and hand them to `begin`;
 * `perform` calls the pose functions frame by frame once he has arrived. Sweepers move on as they
 * work, while the others stay at their spot. A yaw faces (cos yaw, -sin yaw), hence the negated z
 * in the `atan2` calls.
 */
import { Vector3 } from 'three';
import { polarPoint, RING_ROADS } from '../../core/map/layout';
import { dist } from '../../core/math';
import { type Act, begin, holdTool, type Person, setPose } from './folk';
import { BROOM_TIP, SPOUT_MOUTH } from './folkprops';
import type { TownsFolk } from './townsfolk';

/** Sweepers clean the square and the ring roads; others water the trees. Some just look at the paintings. */

const DUST = 0xb8a078;
const WATER = 0x8ac8f0;
const SWEEP_SPEED = 0.22;
const BROOM_TILT = 0.73;
const NEAR_TREES = 5;

/**
 * Scratch vector for both tools: `pointOf` fills it and the values are used at once, so nothing
 * may keep it.
 */
const tip = new Vector3();

/** A number around zero, up to so much either way. */
const spread = (rng: () => number, reach: number): number => (2 * rng() - 1) * reach;

// Sweeping

export function startSweep({ rng }: TownsFolk, who: Person): void {
  // One roll picks the place: below 0.35 the square, up to 0.75 the first ring road, above that
  // the second.
  const place = rng();
  const road = RING_ROADS[place < 0.75 ? 0 : 1] + spread(rng, 0.6);
  const degrees = 360 * rng();
  const [x, z] = polarPoint(place < 0.35 ? 5.2 + 1.8 * rng() : road, degrees);
  // A unit step at right angles to the radius, so he sweeps along the road and not across it.
  const [dx, dz] = polarPoint(1, degrees + (rng() < 0.5 ? 90 : -90));
  const act = begin(who, 'sweep', { x, z, yaw: Math.atan2(-dz, dx) }, 6 + 6 * rng());
  act.dx = dx;
  act.dz = dz;
}

export function sweepPose({ crowd, specks, rng, t }: TownsFolk, who: Person, act: Act, dt: number): void {
  const i = t + who.phase;
  const stroke = Math.sin(5 * i);
  // The act's spot moves along with him, because `perform` later takes it as the place where he
  // straightens up.
  act.x += act.dx * SWEEP_SPEED * dt;
  act.z += act.dz * SWEEP_SPEED * dt;
  who.x = act.x;
  who.z = act.z;
  setPose(crowd, who, 0, 0.5, 0.5, 0.25 * Math.sin(2.5 * i), 0.05 * stroke, -0.14, act.yaw);
  holdTool(crowd, who, BROOM_TILT, 0.45 * stroke);
  // Dust flies near the ends of a stroke, about 14 specks a second there whatever the frame rate.
  if (Math.abs(stroke) < 0.8 || rng() > 14 * dt) return;
  crowd.pointOf(who.tool, BROOM_TIP, tip);
  specks.emit(tip.x, 0.05, tip.z, spread(rng, 0.3), 0.35 + 0.3 * rng(), spread(rng, 0.3), 0.9, DUST, 0.5);
}

// Watering

export function startWater({ rng, trees }: TownsFolk, who: Person): void {
  // Up to 6 m of chance is added to the distance, so neighbours don't all favour the same trees.
  const near = trees
    .map((tree) => ({ tree, far: dist(tree[0], tree[1], who.x, who.z) + 6 * rng() }))
    .sort((a, b) => a.far - b.far)
    .slice(0, NEAR_TREES);
  const tree = near[Math.floor(rng() * near.length)]?.tree;
  // Without trees no act begins.
  if (!tree) return;
  const [tx, tz] = tree;
  const radius = Math.hypot(tx, tz) || 1;
  // He stands 0.85 m beyond the tree as seen from the centre: at radius 10 the factor is 1.085.
  const out = (radius + 0.85) / radius;
  const [x, z] = [tx * out, tz * out];
  begin(who, 'water', { x, z, yaw: Math.atan2(z - tz, tx - x) }, 5 + 3 * rng());
}

export function waterPose({ crowd, specks, rng, t }: TownsFolk, who: Person, act: Act): void {
  const i = t + who.phase;
  const yaw = act.yaw + 0.08 * Math.sin(0.9 * i);
  // Arm and can match what `blendPose` reaches at its end; change both or they jump.
  setPose(crowd, who, 0, who.carry, who.carry + 0.35, 0, 0, -0.08, yaw);
  holdTool(crowd, who, -0.8 + 0.06 * Math.sin(3 * i));
  crowd.pointOf(who.tool, SPOUT_MOUTH, tip);
  for (let drop = 0; drop < 2; drop++) {
    const j = spread(rng, 0.075);
    specks.emit(tip.x, tip.y, tip.z, 0.7 * Math.cos(yaw) + j, j - 0.3, -0.7 * Math.sin(yaw) - j, 1.2, WATER, 6);
  }
}

// Looking at the murals

const LOOKERS = 3;

export function startLook(town: TownsFolk, who: Person): boolean {
  const { rng, folk } = town;
  const spots = town.murals().filter(({ x, z }) => {
    // Counts by the spots aimed at, so those still on their way take up room too.
    const there = folk.filter(({ act }) => act?.k === 'look' && dist(act.x, act.z, x, z) < 3);
    return there.length < LOOKERS;
  });
  const spot = spots[Math.floor(rng() * spots.length)];
  if (!spot) return false;
  // The spot varies by 1.2 m along the wall and 0.4 m in depth, measured from the radius through
  // the mural.
  const radius = Math.hypot(spot.x, spot.z) || 1;
  const [ux, uz] = [spot.x / radius, spot.z / radius];
  const along = spread(rng, 1.2);
  const out = spread(rng, 0.4);
  const x = spot.x + ux * out - uz * along;
  const z = spot.z + uz * out + ux * along;
  begin(who, 'look', { x, z, yaw: Math.atan2(z - spot.tz, spot.tx - x) }, 8 + 14 * rng());
  return true;
}

/** Now and then one points at something. */
export function lookPose({ crowd, t }: TownsFolk, who: Person, act: Act): void {
  const i = t + who.phase;
  // The arm rises while the sine is above 0.35, scaled to 0..1 and squared for a soft start: a
  // sine of 0.675 gives 0.5, and so 0.1625 of arm.
  const point = Math.max(0, Math.sin(0.55 * i + 3 * who.phase) - 0.35) / 0.65;
  const left = 0.04 * Math.max(0, Math.sin(0.9 * i));
  const yaw = act.yaw + 0.12 * Math.sin(0.37 * i);
  const roll = 0.025 * Math.sin(1.1 * i);
  const pitch = 0.07 + 0.025 * Math.sin(0.8 * i);
  setPose(crowd, who, 0, left, 0.65 * point * point, 0, roll, pitch, yaw);
}
