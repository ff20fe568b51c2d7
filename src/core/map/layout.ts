import type { City } from '../types/city';
import type { Point } from '../types/hero';

/** Where everything stands in a city: metres from the centre and degrees from +x toward +z. */

export function polarPoint(radius: number, degrees: number): Point {
  const a = (degrees * Math.PI) / 180;
  return [radius * Math.cos(a), radius * Math.sin(a)];
}

/** Plots farther out than this lie in the outer ring. */
export const OUTER_RING = 20;

export const CITY_RADII = {
  plazaR: 7.5,
  innerR: 11.5,
  ringR: 16.5,
  outerR: 22,
  ring2R: 28,
  outer2R: 33.5,
  coreR: 39,
  wallR: 53,
} as const;

export const RING_ROADS = [CITY_RADII.ringR, CITY_RADII.ring2R] as const;
export const DISTRICT_RING_R = 42.5;
/** The straight roads outward; the path at 280 is no road. */
export const SPOKE_ANGLES = [45, 100, 165, 240, 315] as const;
export const REALM_OPEN_SPOT = [47, 280] as const;

interface PlotSlot {
  readonly r: number;
  readonly a: number;
  readonly big?: true;
  readonly home?: true;
  readonly pair?: readonly [number, number];
}

const ring = (r: number, angles: readonly number[]): PlotSlot[] => angles.map((a) => ({ r, a }));

const CORE_SLOTS: readonly PlotSlot[] = [
  { r: 0, a: 0, big: true },
  ...ring(CITY_RADII.innerR, [0, 72, 132, 200, 278]),
  ...ring(CITY_RADII.outerR, [336, 12, 64, 82, 120, 146, 186, 214, 260, 290, 28, 275]),
  { r: 47, a: 200, big: true },
  ...ring(47, [262, 280, 298]),
  ...ring(CITY_RADII.outer2R, [330, 345, 0, 15, 30, 58, 72, 86, 112, 126, 140, 154, 252, 266, 292, 304]),
  ...ring(CITY_RADII.wallR, [15, 72, 122, 145, 190, 215, 260, 345]),
  ...[325, 340, 355, 10, 25, 60, 75, 115, 130, 150, 215, 230].map((a) => ({ r: 46, a, home: true as const })),
  { r: 46, a: 175 },
];

/** Each pair plot takes the ground of two neighbours. */
const PAIRS = [
  [22, 23],
  [23, 24],
  [24, 25],
  [25, 26],
  [27, 28],
  [28, 29],
  [30, 31],
  [31, 32],
  [32, 33],
  [34, 35],
  [36, 37],
] as const;

function middleAngle(a: number, b: number): number {
  const turn = ((b - a + 540) % 360) - 180;
  return (a + turn / 2 + 360) % 360;
}

export const PLOT_SLOTS: readonly PlotSlot[] = [
  ...CORE_SLOTS,
  ...PAIRS.map((pair) => ({
    r: CITY_RADII.outer2R,
    a: middleAngle(CORE_SLOTS[pair[0]]?.a ?? 0, CORE_SLOTS[pair[1]]?.a ?? 0),
    pair,
  })),
];

export const PORTAL_PLOT = 18;
export const COMMONS_PLOT = 58;

export const isWallSlot = (plot: number): boolean => plot >= 38 && plot <= 45;
export const isDistrictSlot = (plot: number): boolean => plot >= 46 && plot <= 58;
export const isHomeLot = (plot: number): boolean => plot >= 46 && plot <= 57;
export const isFencedSlot = isHomeLot;
export const isDoublePlot = (plot: number): boolean => plot >= 59 && plot <= 69;
export const isRealmSlot = (plot: number): boolean => (plot >= 19 && plot <= 21) || isDoublePlot(plot);
export const isBuildPlot = (plot: number): boolean => (plot >= 1 && plot <= 17) || (plot >= 19 && plot <= 37);
/** Nothing moves to these plots or away from them. */
export const isFixedPlot = (plot: number): boolean => plot === 0 || plot === PORTAL_PLOT || (plot >= 46 && plot <= 69);

/** The two single plots under a pair plot. */
export function siteNeighbours(plot: number): readonly number[] {
  return PLOT_SLOTS[plot]?.pair ?? [];
}

/** The pair plots that would take a single plot's ground. */
export function pairPlots(plot: number): number[] {
  const found: number[] = [];
  for (let i = 0; i < PAIRS.length; i++) {
    const pair = PAIRS[i];
    if (pair && (pair[0] === plot || pair[1] === plot)) found.push(59 + i);
  }
  return found;
}

/** The pair plot whose Mech Works, standing or being built, covers this plot, else -1. */
export function coveringPlot(city: City, plot: number): number {
  for (const pair of pairPlots(plot)) if (city.plots[pair]?.type === 'mechworks') return pair;
  return -1;
}

export function plotUsable(city: City, plot: number): boolean {
  return city.world === 1 || !(isRealmSlot(plot) || isWallSlot(plot));
}

export function plotFree(city: City, plot: number): boolean {
  const site = city.plots[plot];
  if (!site || site.type || site.build || !isBuildPlot(plot)) return false;
  return plotUsable(city, plot) && coveringPlot(city, plot) < 0;
}

export function doublePlotFree(city: City, plot: number): boolean {
  const site = city.plots[plot];
  if (!isDoublePlot(plot) || !site || site.type || site.build) return false;
  return siteNeighbours(plot).every((single) => plotFree(city, single));
}

/** Where a Mech Works chosen on this plot would stand: -1 on a single one that has no neighbour to take. */
export function pairAnchor(city: City, plot: number): number {
  if (isDoublePlot(plot)) return plot;
  const pairs = pairPlots(plot);
  return pairs.find((pair) => doublePlotFree(city, pair)) ?? pairs[0] ?? -1;
}

const SPOTS = PLOT_SLOTS.map(({ r, a }) => polarPoint(r, a));

export const buildingSpot = (plot: number): Readonly<Point> => SPOTS[plot] ?? [0, 0];

/** Every door looks to the centre; the castle's looks to the square. */
export function plotDoor(plot: number): Point {
  const slot = PLOT_SLOTS[plot];
  return slot && slot.r > 0 ? polarPoint(slot.r - 3.2, slot.a) : [0, 3.2];
}

export const BAZAAR_SECTOR = { r0: 29.3, r1: 37.7, a0: 178, a1: 226 } as const;

export const BAZAAR_STALLS: readonly { readonly a: number; readonly r: number; readonly f: number }[] = [
  ...[182, 190, 198, 206, 214, 222].map((a) => ({ a, r: 35.6, f: 34.2 })),
  ...[186, 194, 202, 210, 218].map((a) => ({ a, r: 31, f: 29.6 })),
];

/** In front of a stall, where its customers stand. */
export function stallPos(stall: number): Point {
  const row = BAZAAR_STALLS[stall];
  return row ? polarPoint(row.f, row.a) : [0, 0];
}

export const GATE_ANGLES = [45, 100, 165, 240, 280, 315] as const;
/** Half the opening at a gate, in degrees. */
export const GATE_GAP = 6;
/** Where each wall section breaks open; section n runs from gate n to gate n + 1. */
export const SECTOR_ANGLES = [86, 133, 227, 251, 298, 0] as const;
export const WALL_SECTIONS = SECTOR_ANGLES.length;

export function sectorOfAngle(degrees: number): number {
  const a = ((degrees % 360) + 360) % 360;
  for (let i = WALL_SECTIONS - 1; i >= 0; i--) if (a >= (GATE_ANGLES[i] ?? 0)) return i;
  return WALL_SECTIONS - 1;
}

export function wallSectionSpan(section: number): [from: number, to: number] {
  const from = GATE_ANGLES[section] ?? 0;
  return [from, GATE_ANGLES[section + 1] ?? (GATE_ANGLES[0] ?? 0) + 360];
}

const MOATS = [
  [55, 56.4],
  [55, 57],
  [55, 57.6],
] as const;

export function moatRadii(level: number): readonly [inner: number, outer: number] {
  return MOATS[Math.max(0, Math.min(MOATS.length, level) - 1)] ?? MOATS[0];
}

/** Soldier i of n keeps watch here, inside the wall. */
export function guardPost(i: number, n: number): Point {
  return polarPoint(50.5, ((i + 0.5) * 360) / n);
}

/** Whoever attacks the city comes to this gate, and is fought on the open field before it. */
export const ATTACKED_GATE = 100;
export const BATTLEFIELD = { centre: polarPoint(CITY_RADII.wallR + 16, ATTACKED_GATE), room: 22 } as const;

/** Open ground between the hunting grounds of the home land, for whatever is too large to stand among trees. */
export const GLADES = {
  // biome-ignore format: a list
  centres: [[-160, -98], [-100, -54], [46, -144], [60, -180], [76, -6], [132, -48], [22, 102], [4, 154], [-134, 82], [-164, 100]],
  room: 15,
} as const;

export const WORLD_BOSS_SPOT: Point = polarPoint(100, 280);
/** The boss marches in from here. */
export const WB_SPAWN_POINT: Point = polarPoint(170, 280);
