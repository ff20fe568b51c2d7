/*
 * Lays straight hedges between the plots and their nearer ring road, then fills the free stretches
 * of concentric rings with curved flower beds. Both work on one GardenPlan: they ask it what is
 * blocked and write down what they have placed. The hedges must come first, because the search for
 * bed room reads them from the plan. Parts to be drawn at once are returned, while extra plants go
 * into the caller's list. Fixed seeds make the result repeatable for the same plan.
 */
import { RingGeometry } from 'three';
import { DETAIL_MAT } from '../../art/models/detail';
import { boxPrim, coloredMesh, type PartColor, type Point3, RIGHT_ANGLE } from '../../art/models/kit';
import { CITY_RADII, isBuildPlot, isRealmSlot, PLOT_SLOTS, polarPoint, RING_ROADS } from '../../core/map/layout';
import { seededRandom } from '../../core/rand';
import type { Point } from '../../core/types/hero';
import type { Bed, GardenPlan, Hedge } from './gardenplan';
import {
  FLOWER_PALETTES,
  KERB_STONES,
  LEAF_GREENS,
  type Parts,
  PROPS,
  type Prop,
  pick,
  placeProp,
  type Random,
  shade,
  shadeBetween,
} from './gardenprops';

/** Hedges along the plots, and flower beds that follow the rings. */

const { GRASS, SOIL, STONE } = DETAIL_MAT;

/** A plant that only the richest picture shows. */
export interface LaterProp {
  readonly prop: Prop;
  readonly at: Point3;
  readonly yaw: number;
  readonly scale: number | Point3;
  readonly leaf: PartColor;
  /**
   * Left out for plants without flowers, such as shrubs.
   */
  readonly bloom?: PartColor;
}

// Hedges

const HEDGE_STEP = 3.23;
/**
 * Shorter hedges are dropped. Trimming also stops below this length, so it ends even where the
 * whole piece is blocked.
 */
const SHORTEST = 1.1;

/** Shortens a piece from both ends as long as they stand in somebody's way. */
function trimmed(plan: GardenPlan, at: (along: number) => Point, from: number, to: number): [number, number] {
  // The steps are 0.25. A piece of 1.8 that stays stuck shrinks to 1.05 and is then dropped by
  // hedgeRows.
  const stuck = (along: number): boolean => plan.blocked(...at(along), 0.2, 0.25, false);
  while (to - from >= SHORTEST && stuck(from)) from += 0.25;
  while (to - from >= SHORTEST && stuck(to)) to -= 0.25;
  return [from, to];
}

/**
 * Must run before flowerBeds, which keeps clear of the hedges recorded here.
 */
export function hedgeRows(plan: GardenPlan): Parts {
  const random = seededRandom(523);
  const parts: Parts = [];
  PLOT_SLOTS.forEach(({ r, a, big }, plot) => {
    if (big || r > CITY_RADII.coreR || !isBuildPlot(plot) || isRealmSlot(plot)) return;
    const [inner, outer] = RING_ROADS;
    const road = Math.abs(r - inner) <= Math.abs(r - outer) ? inner : outer;
    const [cos, sin] = polarPoint(1, a);
    const radius = r + (road < r ? -HEDGE_STEP : HEDGE_STEP);
    // The unit vector (cos, sin) points outward and (-sin, cos) runs along the ring, so a hedge is
    // a straight line touching its circle, not an arc.
    const at = (along: number): Point => [cos * radius - sin * along, sin * radius + cos * along];
    // The way to the door stays open.
    const pieces: [number, number][] =
      road < r
        ? [
            [-2.8, -1],
            [1, 2.8],
          ]
        : [[-2.8, 2.8]];
    for (const piece of pieces) {
      const [from, to] = trimmed(plan, at, ...piece);
      const len = to - from;
      if (len < SHORTEST) continue;
      const [x, z] = at((from + to) / 2);
      // This turns the piece's own x axis onto (-sin, cos), the direction in which its length was
      // measured.
      const ry = Math.atan2(-cos, -sin);
      const light = 0.92 + 0.12 * random();
      const body = boxPrim(len, 0.44, 0.42);
      parts.push(
        shadeBetween(coloredMesh(body, shade(0x478438, light), { x, y: 0.22, z, ry, m: GRASS }), 0, 0.44, 0.65),
      );
      parts.push(coloredMesh(boxPrim(len - 0.06, 0.1, 0.34), shade(0x5a9a46, light), { x, y: 0.48, z, ry, m: GRASS }));
      // The full box goes to the hedges, which inHedge tests exactly. The obstacle beside it is
      // just a small circle at the middle.
      plan.hedges.push({ x, z, ry, len });
      plan.obst.push({ x, z, r: 0.3 });
    }
  });
  return parts;
}

// Where beds lie

const WIDTH = 0.9;
/**
 * Limit for all beds together, measured along their middle line.
 */
const MOST_METRES = 120;
const SAMPLE = 0.3;
const TRIM = 0.3;
const SHORTEST_RUN = 1.8;

/** By band: from and to which radius, the longest bed, and the gap between two. */
const [R1, R2] = RING_ROADS;
const { coreR } = CITY_RADII;
const BANDS = [
  [10.24, R1 - 2.34, 4.5, 1.4],
  [R1 + 2.34, R2 - 2.34, 5, 1.6],
  [R2 + 2.34, coreR - 3.44, 5, 1.8],
  [coreR + 1.15, coreR + 1.15, 3.4, 7.5],
] as const;

/**
 * Both edges of a band come before the rings inside it, so the edges get first call on the metres.
 * From 10 to 14 this gives 10, 14 and 11.74. Equal ends give a single ring.
 */
function bandRadii(from: number, to: number): number[] {
  const radii = from === to ? [from] : [from, to];
  for (let radius = from + 1.74; radius < to - 1.3; radius += 1.74) radii.push(radius);
  return radii;
}

/**
 * Turns the point into the hedge's own axes and tests it against the box with a margin around it.
 */
function inHedge(hedges: readonly Hedge[], x: number, z: number): boolean {
  for (const hedge of hedges) {
    const [cos, sin] = [Math.cos(hedge.ry), Math.sin(hedge.ry)];
    const along = (x - hedge.x) * cos - (z - hedge.z) * sin;
    const across = (x - hedge.x) * sin + (z - hedge.z) * cos;
    if (Math.abs(along) < hedge.len / 2 + 0.3 && Math.abs(across) < 0.51) return true;
  }
  return false;
}

/** For each step around a ring, whether a bed may lie there. */
function freeSteps(plan: GardenPlan, radius: number): boolean[] {
  // Rounded so that whole steps close the circle. At radius 20 there are 419 steps of about 0.3.
  const count = Math.round((2 * Math.PI * radius) / SAMPLE);
  const hedges = plan.hedges.filter(({ x, z, len }) => Math.abs(Math.hypot(x, z) - radius) < len / 2 + 0.8 + 1.12);
  // All sampling of this ring belongs between narrow and widen, so leave no way out of the
  // function in between.
  plan.narrow(radius);
  const free = Array.from({ length: count }, (_, i) => {
    const [cos, sin] = polarPoint(1, (360 * i) / count);
    // Tests the middle line and both outer edges. 0.62 is half the bed's width plus the kerb: 0.45
    // + 0.07 + 0.1.
    for (let side = -0.62; side < 1; side += 0.62) {
      const x = cos * (radius + side);
      const z = sin * (radius + side);
      if (plan.blocked(x, z, 0.08, 0.3, 0.25) || plan.inTarh(x, z, 0.4) || inHedge(hedges, x, z)) return false;
    }
    return true;
  });
  plan.widen();
  return free;
}

/** The free stretches of a ring: first step and number of steps. */
function freeRuns(free: readonly boolean[]): [first: number, steps: number][] {
  // Starting at a blocked step keeps a run across index 0 in one piece, and the last round comes
  // back to that step and closes an open run. Free, blocked, blocked, free, free gives one run
  // from 3 with 3 steps. A ring with no blocked step gives no runs.
  const start = free.indexOf(false);
  const runs: [number, number][] = [];
  if (start < 0) return runs;
  let steps = 0;
  for (let k = 1; k <= free.length; k++) {
    if (free[(start + k) % free.length]) steps++;
    else if (steps > 0) {
      runs.push([start + k - steps, steps]);
      steps = 0;
    }
  }
  return runs;
}

export function flowerBeds(plan: GardenPlan, later: LaterProp[]): Parts {
  const random = seededRandom(1777);
  const parts: Parts = [];
  let metres = 0;
  let beds = 0;
  for (const [from, to, longest, gap] of BANDS) {
    for (const R of bandRadii(from, to)) {
      // Asked anew for each ring, so beds just laid on a neighbouring ring count as taken.
      const free = freeSteps(plan, R);
      const step = (2 * Math.PI) / free.length;
      for (const [first, steps] of freeRuns(free)) {
        // A run of steps is a row of points, so it spans one interval less than it has points.
        const room = (steps - 1) * step * R - 2 * TRIM;
        if (room < SHORTEST_RUN) continue;
        // Solves n beds plus n - 1 gaps for the room, then rounds. The longest length is therefore
        // a target, not a limit: room 12 with 4.5 and 1.4 gives 2 beds of 5.3.
        const n = Math.max(1, Math.round((room + gap) / (longest + gap)));
        const length = (room - gap * (n - 1)) / n;
        // A bed that would pass the limit ends this run, yet a shorter one further on may still
        // fit.
        for (let k = 0; k < n && metres + length <= MOST_METRES; k++) {
          const a0 = first * step + (TRIM + k * (length + gap)) / R;
          const palette = FLOWER_PALETTES[beds++ % FLOWER_PALETTES.length] ?? [];
          parts.push(...flowerBed(plan, { R, a0, a1: a0 + length / R, w: WIDTH }, palette, random, later));
          metres += length;
        }
      }
    }
  }
  return parts;
}

// One bed

function kerb({ R, a0, a1, w }: Bed): Parts {
  const parts: Parts = [];
  const stone = (radius: number, angle: number, length: number, ry: number): void => {
    const color = KERB_STONES[parts.length % KERB_STONES.length] ?? 0;
    const at = { x: radius * Math.cos(angle), y: 0.1, z: radius * Math.sin(angle), ry, m: STONE };
    parts.push(shadeBetween(coloredMesh(boxPrim(length, 0.2, 0.2), color, at), 0, 0.2, 0.78));
  };
  for (const side of [-1, 1]) {
    const radius = R + side * (w / 2 + 0.07);
    const length = radius * (a1 - a0);
    const n = Math.max(2, Math.round(length));
    for (let i = 0; i < n; i++) {
      const angle = a0 + ((i + 0.5) * (a1 - a0)) / n;
      // Turns the stone's length along the ring. The 0.05 taken off leaves a joint.
      stone(radius, angle, length / n - 0.05, -angle - RIGHT_ANGLE);
    }
  }
  // The end stones point outward, and w + 0.34 makes them reach the outer faces of both side rows.
  for (const angle of [a0 - 0.08 / R, a1 + 0.08 / R]) stone(R, angle, w + 0.34, -angle);
  return parts;
}

function flowerBed(plan: GardenPlan, bed: Bed, palette: readonly number[], random: Random, later: LaterProp[]): Parts {
  const { R, a0, a1, w } = bed;
  plan.tarhs.push(bed);
  const length = R * (a1 - a0);
  const segments = Math.max(3, Math.ceil(length / 0.8));
  // The ring is made upright and then tipped flat, which flips the sign of its angles. So it
  // starts at -a1 to end up between a0 and a1.
  const soil = new RingGeometry(R - w / 2, R + w / 2, segments, 1, -a1, a1 - a0);
  const parts = [coloredMesh(soil, 0x5a4230, { y: 0.1, rx: -RIGHT_ANGLE, m: SOIL }), ...kerb(bed)];
  const plants = Math.max(3, Math.round(length / 0.55));
  const wobble = (reach: number): number => (2 * random() - 1) * reach;
  const flower = (i: number): number => palette[i % palette.length] ?? 0;
  let color = Math.floor(random() * palette.length);
  let run = 1 + Math.ceil(3 * random());
  for (let i = 0; i < plants; i++) {
    const angle = a0 + ((i + 0.5) * (a1 - a0)) / plants;
    // Plants alternate between the inner and outer half of the bed, 0.18 from the middle line at
    // width 0.9.
    const radius = R + (i % 2 ? 0.2 : -0.2) * w + wobble(0.04);
    const [x, z] = [radius * Math.cos(angle), radius * Math.sin(angle)];
    const leaf = shade(pick(LEAF_GREENS, random), 0.92 + 0.16 * random());
    const yaw = 6 * random();
    // Plants 2, 7, 12 and so on are tall and take the next colour, if the palette has more than
    // two.
    if (i % 5 === 2 && palette.length > 2) {
      placeProp(parts, PROPS.tallFlower, x, 0.08, z, yaw, 0.9 + 0.3 * random(), leaf, flower(color + 1));
    } else {
      const bloom = shade(flower(color), 0.94 + 0.12 * random());
      placeProp(parts, PROPS.flowerBush, x, 0.06, z, yaw, 0.95 + 0.3 * random(), leaf, bloom);
    }
    // The extra bushes fill the spaces between neighbours. They are drawn from the same random row
    // whatever the picture quality, so the other plants don't shift.
    if (i + 1 < plants) {
      const between = angle + (a1 - a0) / plants / 2;
      const beside = R + wobble(0.05);
      later.push({
        prop: PROPS.roundFlowerBush,
        at: [beside * Math.cos(between), 0.05, beside * Math.sin(between)],
        yaw: 6 * random(),
        scale: 0.7 + 0.15 * random(),
        leaf: pick(LEAF_GREENS, random),
        bloom: shade(flower(color), 0.94 + 0.12 * random()),
      });
    }
    // A colour usually lasts two to four plants before the next one follows.
    if (--run > 0) continue;
    color++;
    run = 1 + Math.ceil(3 * random());
  }
  return parts;
}
