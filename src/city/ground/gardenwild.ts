import type { PartColor } from '../../art/models/kit';
import { DISTRICT_RING_R, polarPoint, RING_ROADS } from '../../core/map/layout';
import { seededRandom } from '../../core/rand';
import type { Point } from '../../core/types/hero';
import type { LaterProp } from './gardenbeds';
import {
  besideRoad,
  DISTRICT_HALF,
  GARDEN_EDGE,
  GARDEN_ROADS,
  type GardenPlan,
  PLAZA_EDGE,
  RING_HALF,
} from './gardenplan';
import { FLOWER_COLORS, KERB_STONES, LEAF_GREENS, type Parts, PROPS, pick, placeProp, shade } from './gardenprops';

/** What grows by itself: tufts along every verge, meadow flowers, mushrooms under the trees. */

const { white, butter, lav, rose, sky } = FLOWER_COLORS;
const MEADOW = [white, butter, lav, rose, white, sky] as const;
const PATCHES = 95;
const TRIES = 1400;

export function wildGarden(plan: GardenPlan, trees: readonly Point[], later: readonly LaterProp[]): Parts {
  const random = seededRandom(4049);
  const parts: Parts = [];
  const between = (lo: number, hi: number): number => lo + (hi - lo) * random();
  const yaw = (): number => 2 * Math.PI * random();
  const leaf = (k: number): PartColor => shade(pick(LEAF_GREENS, random), 1.12 * k);
  const grass = (x: number, z: number, scale: number, k: number): void =>
    placeProp(parts, PROPS.grassTuft, x, 0, z, yaw(), scale, leaf(k));
  const flowers = (x: number, z: number, scale: number, color: PartColor): void =>
    placeProp(parts, PROPS.flowerTuft, x, 0, z, yaw(), scale, leaf(1), color);

  for (const { prop, at, yaw: turn, scale, leaf: green, bloom } of later) {
    placeProp(parts, prop, ...at, turn, scale, green, bloom);
  }

  const verge = (x: number, z: number): void => {
    if (random() < 0.42 || plan.blocked(x, z, 0.08, 0.36)) return;
    grass(x, z, between(0.8, 1.4), between(0.95, 1.15));
    if (random() < 0.12) flowers(x + 0.15, z + 0.1, 0.9, white);
  };
  const vergeRing = (radius: number, out: 1 | -1): void => {
    for (let along = 0; along < 2 * Math.PI * radius; along += between(0.45, 1.35)) {
      verge(...polarPoint(radius + out * between(0.45, 0.8), (along / radius) * (180 / Math.PI)));
    }
  };
  vergeRing(PLAZA_EDGE, 1);
  for (const radius of RING_ROADS) {
    vergeRing(radius - RING_HALF, -1);
    vergeRing(radius + RING_HALF, 1);
  }
  vergeRing(DISTRICT_RING_R - DISTRICT_HALF, -1);
  vergeRing(DISTRICT_RING_R + DISTRICT_HALF, 1);
  for (const road of GARDEN_ROADS) {
    for (const side of [-1, 1]) {
      for (let radius = 10.2; radius < GARDEN_EDGE; radius += between(0.45, 1.35)) {
        verge(...besideRoad(road, radius, side * (road.half + between(0.45, 0.8))));
      }
    }
  }

  for (const { R, a0, a1, w } of plan.tarhs) {
    for (const side of [-1, 1]) {
      const radius = R + side * (w / 2 + 0.36);
      for (let along = 0; along < R * (a1 - a0); along += between(0.5, 1.1)) {
        const angle = a0 + along / R;
        const [x, z] = [radius * Math.cos(angle), radius * Math.sin(angle)];
        if (plan.blocked(x, z, 0.05, 0.36, false)) continue;
        if (random() < 0.6) grass(x, z, between(0.7, 1.1), 1);
        else flowers(x, z, between(0.85, 1.15), pick([white, butter, lav], random));
      }
    }
  }

  for (const { x, z, ry, len } of plan.hedges) {
    const [cos, sin] = [Math.cos(ry), Math.sin(ry)];
    for (const side of [-0.38, 0.38]) {
      for (let along = -len / 2; along < len / 2; along += between(0.4, 0.9)) {
        if (random() < 0.65) grass(x + along * cos + side * sin, z - along * sin + side * cos, between(0.6, 1), 0.9);
      }
    }
  }

  for (let made = 0, tries = 0; made < PATCHES && tries < TRIES; tries++) {
    const [x, z] = polarPoint(between(10, GARDEN_EDGE), 360 * random());
    if (plan.blocked(x, z, 0.9)) continue;
    made++;
    const color = pick(MEADOW, random);
    for (let n = Math.floor(between(3, 8)); n > 0; n--) {
      const [dx, dz] = polarPoint(0.9 * random(), 360 * random());
      flowers(x + dx, z + dz, between(0.8, 1.3), shade(color, between(0.92, 1.04)));
    }
    if (random() < 0.5) grass(x + 0.5, z - 0.3, 0.9, 1);
  }

  for (const [tx, tz] of trees) {
    for (let n = Math.floor(4 * random()); n > 0; n--) {
      const [dx, dz] = polarPoint(between(0.45, 0.85), 360 * random());
      if (random() < 0.55) {
        const cap = random() < 0.6 ? 0xc0503a : 0xa8784a;
        placeProp(parts, PROPS.mushroom, tx + dx, 0, tz + dz, yaw(), between(0.8, 1.4), undefined, cap);
      } else {
        const size = [between(0.8, 1.6), between(0.8, 1.4), between(0.8, 1.6)] as const;
        placeProp(parts, PROPS.pebble, tx + dx, 0, tz + dz, yaw(), size, pick(KERB_STONES, random));
      }
    }
    if (random() < 0.6) grass(tx + 0.3, tz + 0.35, 1, 0.9);
  }

  for (const { x: ox, z: oz, r: radius } of plan.obst) {
    for (let n = 0; n < 2; n++) {
      const [dx, dz] = polarPoint(radius + 0.15, 360 * random());
      if (plan.blocked(ox + dx, oz + dz, 0.05, 0.36, false)) continue;
      const size = [between(0.7, 1.3), 0.8, between(0.7, 1.3)] as const;
      placeProp(parts, PROPS.pebble, ox + dx, 0, oz + dz, yaw(), size, pick(KERB_STONES, random));
    }
  }
  return parts;
}
