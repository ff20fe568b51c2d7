/*
 * Builds the terraced mining pits with ore in their walls, and sets how the towers look from afar.
 * The pits are redrawn only when a key made of their places and depths changes, and their
 * instanced meshes are kept until more room is needed. The far view is worked out on its own each
 * time it is called: it scales the towers, then lays roofs, light columns, coloured ground and
 * flat shadows from the camera distance and the daylight.
 */
import type { InstancedMesh } from 'three';
import type { Spot } from '../../art/models/kit';
import { clamp } from '../../core/math';
import { PIT_DEPTHS } from '../../game/cube/record';
import { cubeHash, MATERIAL_COLORS, round, shade } from './kit';
import { Layer } from './layer';
import { topOf } from './storm';
import { PIT_FLOOR, PIT_RADIUS } from './terrain';
import { LOOM, loom } from './tower';

import type { CubeRealmView } from './view';
import { instances } from './viewkit';

/** The mining pits: the deeper a team digs, the more terraces ring the pit, and the rarer the ore in its walls. */

export class Pits {
  /**
   * Places and halved depths of the pits last drawn; an equal key means that the meshes still fit.
   */
  key = '';
  mesh: InstancedMesh | null = null;
  glow: InstancedMesh | null = null;
}

/**
 * Slots set aside for each pit in the solid mesh; the glowing mesh has its own number below.
 */
const BOXES = 146;
const GLOWS = 12;
/**
 * Both the width of a terrace and the edge of its stones, so neighbouring rings touch.
 */
const STEP = 0.55;
const TERRACES = [
  { from: 1, color: 0x8a7a66 },
  { from: 4, color: 0x786a58 },
  { from: 8, color: 0x6a5e50 },
] as const;
/** The two rarest ores shine. */
const SHINING = 3;

/** A pit that several teams dig in is as deep as the deepest of them. */
function depths(view: CubeRealmView, fraction: number): Map<Spot, number> {
  // Keyed by the array itself, so towers share a pit only when they hold the same `Spot` object,
  // not merely equal coordinates.
  const pits = new Map<Spot, number>();
  for (const tower of view.towers) {
    const start = tower.lastResult?.dep ?? tower.team.dep;
    // Digging ends at 0.92 of the phase. From 4 to 6, a fraction of 0.46 gives a depth of 5.
    tower.depth = tower.result ? start + (tower.result.dep - start) * clamp(fraction / 0.92, 0, 1) : start;
    pits.set(tower.pit, Math.max(tower.depth, pits.get(tower.pit) ?? 0));
  }
  return pits;
}

function layTerraces([x, z]: Spot, depth: number, most: number, solid: Layer): number {
  let count = 0;
  for (const { from, color } of TERRACES) {
    // The thresholds rise, so the first one not reached ends the search: depth 5 gives two rings,
    // depth 8 three, unless `most` stops it sooner.
    if (depth < from || count === most) break;
    const radius = PIT_RADIUS - (count + 0.5) * STEP;
    const stones = round((2 * Math.PI * radius) / STEP);
    // Stones stand on the pit's floor, and each ring further in ends 0.6 lower: tops at -0.7, -1.3
    // and -1.9.
    const high = -0.7 - 0.6 * count - PIT_FLOOR;
    for (let n = 0; n < stones; n++) {
      const angle = (n / stones) * 2 * Math.PI;
      const tone = shade(color, 0.9 + 0.2 * cubeHash(n, count));
      const at = [x + radius * Math.cos(angle), z + radius * Math.sin(angle)] as const;
      solid.box(at[0], PIT_FLOOR + high / 2, at[1], [STEP, high, STEP], tone, -angle);
    }
    count++;
  }
  return count;
}

function layPit(view: CubeRealmView, pit: Spot, depth: number, solid: Layer, glow: Layer): void {
  const [x, z] = pit;
  const terraces = layTerraces(pit, depth, view.low ? 2 : TERRACES.length, solid);
  // The hole widens with depth from 0.9 to 2.4, which it reaches at 12.5.
  const wide = 0.9 + Math.min(1.5, 0.12 * depth);
  solid.box(x, PIT_FLOOR + 0.03, z, [wide + 0.5, 0.06, wide + 0.5], 0x3a3028);
  // Its top is 0.02 above that of the wider slab, so the dark middle stays visible inside a rim.
  solid.box(x, PIT_FLOOR + 0.05, z, [wide, 0.06, wide], 0x0e0b0a);
  // The inner face of the innermost ring, where the ore sits; without terraces it is the pit's own
  // wall.
  const wall = PIT_RADIUS - terraces * STEP;
  const high = terraces > 0 ? -0.7 - 0.6 * (terraces - 1) - PIT_FLOOR : -PIT_FLOOR;
  for (let ore = 1; ore < PIT_DEPTHS.length; ore++) {
    if (depth < (PIT_DEPTHS[ore] ?? 0)) continue;
    const color = MATERIAL_COLORS[ore] ?? MATERIAL_COLORS[1];
    for (let n = 0; n < (view.low ? 3 : 6); n++) {
      // The hash takes the ore, the number and the pit's position, so a redraw does not shuffle
      // the cubes around the wall.
      const angle = 2 * Math.PI * cubeHash(10 * ore + n, round(2 * x));
      const y = PIT_FLOOR + 0.25 + (high - 0.5) * cubeHash(10 * ore + n, round(2 * z) + 77);
      const [ox, oz] = [x + wall * Math.cos(angle), z + wall * Math.sin(angle)];
      if (ore < SHINING) solid.box(ox, y, oz, [0.32, 0.32, 0.32], color, -angle);
      else glow.box(ox, y, oz, [0.3, 0.3, 0.3], color, -angle);
    }
  }
}

export function stepPits(view: CubeRealmView, fraction: number): void {
  // Comes before the key check because it also updates `tower.depth`, which must move on even when
  // nothing is redrawn.
  const pits = depths(view, fraction);
  let key = '';
  // Half steps are enough: 4.2 and 4.4 both give 8, and 4.5 gives 9 and a redraw.
  for (const [[x, z], depth] of pits) key += `${x},${z}:${Math.floor(2 * depth)};`;
  if (key === view.pits.key) return;
  view.pits.key = key;
  const room = (mesh: InstancedMesh | null, material: InstancedMesh['material'], each: number): InstancedMesh => {
    // A mesh with enough slots is used again. Otherwise it leaves the scene and frees its instance
    // buffers before a larger one takes its place; the box and material are shared and stay.
    if (mesh && mesh.instanceMatrix.count >= pits.size * each) return mesh;
    mesh?.removeFromParent();
    mesh?.dispose();
    const larger = instances(view.look.box, material, Math.max(1, pits.size) * each);
    larger.receiveShadow = view.shadows;
    view.scene.add(larger);
    return larger;
  };
  view.pits.mesh = room(view.pits.mesh, view.look.cubes, BOXES);
  view.pits.glow = room(view.pits.glow, view.look.glow, GLOWS);
  const solid = new Layer(view.pits.mesh);
  const glow = new Layer(view.pits.glow);
  for (const [pit, depth] of pits) layPit(view, pit, depth, solid, glow);
  solid.done();
  glow.done();
}

/** Metres of ground in a team's colour. */
const GROUND = 12;
/** And of its tower's shadow at most, which lies on the road. */
const SHADOW = 14;
const SHADE = 0x1c2450;
/** A stepped roof in that colour, each step so wide and higher than its tower: shares of the tower's width, and metres. */
const ROOF = [1.3, 0.98, 0.66, 0.34] as const;
const ROOF_STEP = 1.1;

/** From afar a thin column of light stands over each tower, and by day it has ground and a roof in the colour of its team. */
export function stepPillars(view: CubeRealmView): void {
  const { pillarMat, pillars } = view.site;
  const { dist } = view.cam;
  const size = loom(view);
  for (const { x, z, cubes } of view.towers) {
    cubes.mesh.scale.setScalar(size);
    // Scaling also moves a tower away from the origin, and this brings it back. With x = 20 and
    // size 1.5, 30 - 10 is 20 again.
    cubes.mesh.position.set(x * (1 - size), 0, z * (1 - size));
  }
  // Has to come before the early return below, since roofs depend on the size and not on whether
  // columns show.
  layRoofs(view, size);
  // Nothing up to a distance of 50, half strength (0.225) at 95, and the full 0.45 from 140 on.
  pillarMat.opacity = 0.45 * clamp((dist - 50) / 90, 0, 1);
  pillars.visible = pillarMat.opacity > 0;
  if (!pillars.visible) return;
  const columns = new Layer(pillars);
  // Grows with the distance, so a column looks about equally thin from everywhere.
  const wide = 0.004 * dist;
  const day = 1 - view.light.dark;
  for (const tower of view.towers) {
    const { x, z, color, cubes } = tower;
    // With a height of 40 and its centre 22.6 above the top, the column begins 2.6 above the
    // tower.
    columns.box(x, size * topOf(tower) + 22.6, z, [wide, 40, wide], color);
    if (day <= 0) continue;
    columns.box(x, 0.1, z, [GROUND * day, 0.06, GROUND * day], color);
    if (view.shadows) continue;
    const across = 2 * size * cubes.half;
    const long = Math.min(SHADOW, size * topOf(tower)) * day;
    // Shifted by half of both widths, so the strip begins exactly at the tower's side and runs
    // towards -x.
    columns.box(x - (across + long) / 2, 0.2, z, [long, 0.06, across], SHADE);
  }
  columns.done();
}

function layRoofs(view: CubeRealmView, size: number): void {
  view.site.roofs.visible = size > 1;
  if (size <= 1) return;
  const roofs = new Layer(view.site.roofs);
  // Scales both the width and the height of the steps, so the roof grows out of nothing as the
  // size leaves 1.
  const grown = (size - 1) / LOOM;
  for (const tower of view.towers) {
    const wide = 2 * size * tower.cubes.half;
    for (const [i, share] of ROOF.entries()) {
      const y = size * topOf(tower) + (i + 0.5) * ROOF_STEP * grown;
      roofs.box(tower.x, y, tower.z, [share * wide * grown, ROOF_STEP * grown, share * wide * grown], tower.color);
    }
  }
  roofs.done();
}
