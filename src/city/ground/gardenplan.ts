import {
  BAZAAR_SECTOR,
  CITY_RADII,
  DISTRICT_RING_R,
  PLOT_SLOTS,
  PORTAL_PLOT,
  polarPoint,
  REALM_OPEN_SPOT,
  RING_ROADS,
  SPOKE_ANGLES,
} from '../../core/map/layout';
import { dist2 } from '../../core/math';
import type { Point } from '../../core/types/hero';

/** Where in the city core a garden has room: off the roads and the plots, clear of trees, lamps and benches. */

interface Circle {
  readonly x: number;
  readonly z: number;
  readonly r: number;
}

export interface Bed {
  readonly R: number;
  readonly a0: number;
  readonly a1: number;
  readonly w: number;
}

export interface Hedge {
  readonly x: number;
  readonly z: number;
  readonly ry: number;
  readonly len: number;
}

interface Plot {
  readonly r: number;
  readonly cos: number;
  readonly sin: number;
  readonly half: number;
}

export const PLAZA_EDGE = 9.2;
export const GARDEN_EDGE = 49;
export const RING_HALF = 1.3;
export const DISTRICT_HALF = 1.1;
const MAIN_ROAD = 100;
export const FOOTPATH = 280;

export interface GardenRoad {
  readonly a: number;
  readonly cos: number;
  readonly sin: number;
  readonly half: number;
}

const gardenRoad = (a: number, half: number): GardenRoad => {
  const [cos, sin] = polarPoint(1, a);
  return { a, cos, sin, half };
};

/** The straight roads that have crossings, and with them the footpath to the river. */
export const RADIAL_ROADS = SPOKE_ANGLES.map((a) => gardenRoad(a, a === MAIN_ROAD ? 1.6 : 1.4));
export const GARDEN_ROADS = [...RADIAL_ROADS, gardenRoad(FOOTPATH, 0.8)];

/** A point beside a road: so far out, and so far to the side. */
export const besideRoad = ({ cos, sin }: GardenRoad, radius: number, side: number): Point => [
  cos * radius - sin * side,
  sin * radius + cos * side,
];

const LAMP_ROWS = [
  [8.4, 2],
  [13.5, 2.6],
  [25, 2.6],
  [36.5, 2.6],
] as const;
export const DISTRICT_LAMPS = [2.5, 17.5, 42.5, 67.5, 95, 122.5, 140, 162.5, 197.5, 222.5, 252, 332.5, 347.5] as const;

const LAMP_SPOTS: readonly Point[] = [
  ...RADIAL_ROADS.flatMap((road) =>
    LAMP_ROWS.flatMap(([radius, side]) => [besideRoad(road, radius, side), besideRoad(road, radius, -side)]),
  ),
  ...DISTRICT_LAMPS.map((a) => polarPoint(DISTRICT_RING_R + 1.9, a)),
];
const OUTER_BENCHES: readonly Point[] = [86, 258, 22, 182].map((a) => polarPoint(14.4, a));

const PLOTS: readonly Plot[] = PLOT_SLOTS.slice(1).map(({ r, a, big }) => {
  const [cos, sin] = polarPoint(1, a);
  return { r, cos, sin, half: big ? 6 : 2.9 };
});

export class GardenPlan {
  readonly obst: Circle[] = [];
  readonly tarhs: Bed[] = [];
  readonly hedges: Hedge[] = [];
  private readonly fixed: readonly Circle[];
  /** What lies near the ring that is being planted: its every step is tested. */
  private only: { circ: readonly Circle[]; plots: readonly Plot[] } | null = null;

  constructor(trees: readonly Point[]) {
    const portal = PLOT_SLOTS[PORTAL_PLOT];
    const around = (spots: readonly Point[], radius: number): Circle[] => spots.map(([x, z]) => ({ x, z, r: radius }));
    this.fixed = [
      ...around(trees, 1.5),
      ...around(LAMP_SPOTS, 0.75),
      ...around(OUTER_BENCHES, 1.2),
      ...around([polarPoint(portal?.r ?? 0, portal?.a ?? 0)], 7),
      ...around([polarPoint(...REALM_OPEN_SPOT)], 14),
    ];
  }

  circles(): Circle[] {
    return [...this.fixed, ...this.obst];
  }

  /** Until `widen`, only what is near a ring around the centre counts. */
  narrow(radius: number): void {
    this.only = {
      circ: this.circles().filter(({ x, z, r }) => Math.abs(Math.hypot(x, z) - radius) < r + 1.12),
      plots: PLOTS.filter(({ r, half }) => Math.abs(r - radius) < half + 0.25 + 4 + 1.12),
    };
  }

  widen(): void {
    this.only = null;
  }

  inTarh(x: number, z: number, n: number): boolean {
    const d = Math.sqrt(x * x + z * z);
    for (const { R, a0, a1, w } of this.tarhs) {
      if (Math.abs(d - R) >= w / 2 + 0.17 + n) continue;
      const reach = (0.12 + n) / R;
      let angle = Math.atan2(z, x);
      while (angle < a0 - reach) angle += 2 * Math.PI;
      if (angle <= a1 + reach) return true;
    }
    return false;
  }

  /** Whether a thing of this radius may not stand there; `plotMargin` false allows it on plots. */
  blocked(x: number, z: number, n: number, margin = 0.4, plotMargin: number | false = 0.6): boolean {
    const d = Math.sqrt(x * x + z * z);
    const room = margin + n;
    return (
      d < PLAZA_EDGE + room ||
      d > GARDEN_EDGE ||
      onRoad(x, z, d, room) ||
      Math.abs(d - DISTRICT_RING_R) < DISTRICT_HALF + 0.6 * margin + n ||
      inBazaar(x, z, d, room + 0.3) ||
      Math.abs(d - (CITY_RADII.coreR - 1.8)) < 0.9 + n ||
      (this.only ? inCircle(this.only.circ, x, z, n) : inCircle(this.fixed, x, z, n) || inCircle(this.obst, x, z, n)) ||
      (plotMargin !== false && onPlot(this.only?.plots ?? PLOTS, x, z, plotMargin + n)) ||
      this.inTarh(x, z, n)
    );
  }
}

function onRoad(x: number, z: number, d: number, room: number): boolean {
  for (const ring of RING_ROADS) if (Math.abs(d - ring) < RING_HALF + room) return true;
  for (const { cos, sin, half } of GARDEN_ROADS) {
    if (x * cos + z * sin > 0 && Math.abs(z * cos - x * sin) < half + room) return true;
  }
  return false;
}

function inCircle(circles: readonly Circle[], x: number, z: number, n: number): boolean {
  for (const circle of circles) if (dist2(circle.x, circle.z, x, z) < (circle.r + n) ** 2) return true;
  return false;
}

function onPlot(plots: readonly Plot[], x: number, z: number, room: number): boolean {
  for (const { r, cos, sin, half } of plots) {
    if (Math.abs(x * cos + z * sin - r) < half + room && Math.abs(z * cos - x * sin) < half + room) return true;
  }
  return false;
}

function inBazaar(x: number, z: number, d: number, room: number): boolean {
  const { r0, r1, a0, a1 } = BAZAAR_SECTOR;
  if (d < r0 - room || d > r1 + room) return false;
  const degrees = ((Math.atan2(z, x) * 180) / Math.PI + 360) % 360;
  const reach = ((room / d) * 180) / Math.PI;
  return degrees > a0 - reach && degrees < a1 + reach;
}
