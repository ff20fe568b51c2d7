/*
 * Judges points on the isles that drawnSky returns: which tags a point earns, which geometry the
 * land around it is built from, and whether a city may stand there. skySiteTags carries the first
 * half, since skySiteFx turns its tags into effects and skySite measures more for the tags it
 * finds. skySiteCheck carries the second: pickSkySite and relocateSkySite propose points and
 * return those it passes, apart from one last fallback. The only state kept here is the lords'
 * seats, filled on first use.
 */
import { t } from '../i18n';
import { clamp, segT } from '../math';
import { mulberry32 } from '../rand';
import type { SkyBiome, SkyBody, SkyIsle } from './isles';
import { angleTo, between, drawnSky, isleAt, isleHeight, isleRadius, nearestRim, outside, SKY_MAP } from './isles';
import { type SiteFx, type SiteTrait, siteEffect } from './sites';

/** Where cities may stand on the isles, what a site brings, and how they are founded and moved. */

// Sites of cities

const trait = (
  id: string,
  icon: string,
  soil: boolean,
  plus: SiteTrait['plus'],
  minus: SiteTrait['minus'],
): SiteTrait => ({ id, icon, soil, plus, minus });
export const SKY_SITE_TRAITS: Readonly<Record<string, SiteTrait>> = Object.fromEntries(
  [
    trait('rim', '🪂', false, ['siegeN', 0.8], ['build', 1.1]),
    trait('falls', '💧', false, ['tax', 1.08], ['upkeep', 1.1]),
    trait('ley', '✨', false, ['warp', 0.75], ['siegeT', 0.85]),
    trait('peak', '⛰️', false, ['steal', 0.75], ['tax', 0.94]),
    trait('wind', '🌬️', false, ['tax', 1.1], ['siegeN', 1.2]),
    trait('keepward', '🏯', false, ['out', 0.7], ['siegeN', 1.15]),
    trait('cloud', '☁️', true, ['xp', 1.08], ['siegeN', 1.25]),
    trait('bloom', '🌸', true, ['happy', 5], ['steal', 1.2]),
    trait('crystal', '💎', true, ['warp', 0.8], ['upkeep', 1.15]),
    trait('frost', '❄️', true, ['siegeT', 1.3], ['build', 1.15]),
    trait('ember', '🌋', true, ['boss', 1.3], ['happy', -6]),
  ].map((row) => [row.id, row]),
);
export const skyTraitName = (id: string) => t(`sky.trait.${id}`);

/** How near a place must be to have the trait. */
const RIM_LIMIT = 12;
const FALLS_LIMIT = 11;
const LEY_LIMIT = 12;
const PEAK_HEIGHT = 0.58;
const WIND_LIMIT = 52;
const KEEPWARD_LIMIT = 150;

interface Nearest {
  d: number;
  /** Direction of the line, and its signed distance from the point. */
  a: number;
  off: number;
  /** What is left of the line behind the nearest segment. */
  left: number;
}

/**
 * Walks a polyline stored as x and y in turn; of equally near segments the first wins. With fewer
 * than two points the loop never runs and d stays infinite, which fails any distance limit.
 */
function nearestOnLine(pts: readonly number[], x: number, y: number): Nearest {
  const near: Nearest = { d: Number.POSITIVE_INFINITY, a: 0, off: 0, left: 0 };
  for (let i = 0; i + 3 < pts.length; i += 2) {
    const [x0, y0, x1, y1] = pts.slice(i, i + 4) as [number, number, number, number];
    const length = Math.hypot(x1 - x0, y1 - y0);
    near.left += length;
    const u = segT(x, y, x0, y0, x1, y1);
    const d = Math.hypot(x0 + (x1 - x0) * u - x, y0 + (y1 - y0) * u - y);
    if (d >= near.d) continue;
    near.d = d;
    near.a = Math.atan2(y1 - y0, x1 - x0);
    // Cross product over length, so the sign tells the side: for a line from (0, 0) to (10, 0) the
    // point (3, 4) gives 4 and (3, -4) gives -4. A segment without length gets 0 instead of a
    // division by zero.
    near.off = length ? ((x0 - x) * (y1 - y0) - (y0 - y) * (x1 - x0)) / length : 0;
    // The segment's own length was added above, so the reset leaves just the segments after it.
    // For lengths of 10, 5 and 4 with the first one nearest, left ends as 9.
    near.left = 0;
  }
  return near;
}

const closer = (best: Nearest | null, next: Nearest): Nearest => (best && best.d <= next.d ? best : next);

const nearestFall = (isle: number, x: number, y: number): Nearest | null =>
  drawnSky()
    .falls.filter((fall) => fall.isle === isle)
    .map((fall) => nearestOnLine(fall.pts, x, y))
    .reduce<Nearest | null>(closer, null);

const nearestLey = (x: number, y: number): Nearest | null =>
  drawnSky()
    .leyLinks.map(({ ax, ay, bx, by }) => nearestOnLine([ax, ay, bx, by], x, y))
    .reduce<Nearest | null>(closer, null);

function inWind(isle: SkyIsle, x: number, y: number): boolean {
  return drawnSky().bodies.some((body) => {
    const reach = body.rho + WIND_LIMIT;
    // The box around the body is a cheap test made before outside is called. The isle itself is
    // left out by identity, else the ground under the point could count as its own neighbour.
    if (body === isle || Math.abs(body.x - x) > reach || Math.abs(body.y - y) > reach) return false;
    return outside(body, x, y) <= WIND_LIMIT;
  });
}

/** What a place on an isle is like; its soil comes last. */
export function skySiteTags(x: number, y: number): string[] {
  const { i, edge, f } = isleAt(x, y);
  const isle = drawnSky().isles[i];
  if (!isle) return [];
  const tags: string[] = [];
  if (edge <= RIM_LIMIT) tags.push('rim');
  if ((nearestFall(i, x, y)?.d ?? Number.POSITIVE_INFINITY) <= FALLS_LIMIT) tags.push('falls');
  if ((nearestLey(x, y)?.d ?? Number.POSITIVE_INFINITY) <= LEY_LIMIT) tags.push('ley');
  if (isleHeight(isle, x, y, f) >= PEAK_HEIGHT) tags.push('peak');
  if (inWind(isle, x, y)) tags.push('wind');
  if (drawnSky().keeps.some((keep) => outside(keep, x, y) <= KEEPWARD_LIMIT)) tags.push('keepward');
  tags.push(isle.biome);
  return tags;
}

/** What a place on the isles does for its city. */
export const skySiteFx = (x: number, y: number): SiteFx => siteEffect(skySiteTags(x, y), SKY_SITE_TRAITS);

export interface SkySite {
  isle: number;
  biome: SkyBiome;
  seed: number;
  rim?: { a: number; d: number };
  river?: { a: number; off: number; left: number };
  ley?: { a: number; off: number };
  peak?: { a: number; d: number };
  wind?: { a: number };
  keep: { k: number; a: number; d: number };
}

const seedOf = (x: number, y: number): number => Math.abs(Math.round(7919 * x + 104_729 * y));

/**
 * Ties go to the earlier body. The reduce has no start value, so an empty list throws.
 */
function nearestBody<T extends SkyBody>(bodies: readonly T[], distance: (body: T) => number): T {
  return bodies.reduce((best, body) => (distance(body) < distance(best) ? body : best));
}

/** Everything from which the land around a city of the New Realm is made; null in open sky. */
export function skySite(x: number, y: number): SkySite | null {
  const isle = drawnSky().isles[isleAt(x, y).i];
  if (!isle) return null;
  const tags = skySiteTags(x, y);
  const keep = nearestBody(drawnSky().keeps, (body) => between(body, x, y));
  const site: SkySite = {
    isle: isle.id,
    biome: isle.biome,
    seed: 1 + (seedOf(x, y) % 2_147_483_000),
    keep: { k: keep.keep ?? 0, a: angleTo(x, y, keep.x, keep.y), d: Math.round(between(keep, x, y)) },
  };
  if (tags.includes('rim')) site.rim = nearestRim(isle, x, y);
  // Falls are looked up by isle.id here but by array index in skySiteTags, so an isle's id has to
  // equal its index, or the tag and the river would speak of different isles.
  const fall = tags.includes('falls') ? nearestFall(isle.id, x, y) : null;
  if (fall) site.river = { a: fall.a, off: fall.off, left: fall.left };
  const ley = tags.includes('ley') ? nearestLey(x, y) : null;
  if (ley) site.ley = { a: ley.a, off: ley.off };
  if (tags.includes('peak')) {
    const [px, py] = [isle.x + isle.pu * isle.r, isle.y + isle.pv * isle.r];
    site.peak = { a: angleTo(x, y, px, py), d: Math.hypot(px - x, py - y) };
  }
  if (tags.includes('wind')) {
    const others = drawnSky().isles.filter((other) => other !== isle);
    const other = nearestBody(others, (body) => outside(body, x, y));
    site.wind = { a: angleTo(x, y, other.x, other.y) };
  }
  return site;
}

// Founding and moving

type Point = { readonly x: number; readonly y: number };

/** Where the neighbour lords want to sit, in their order. */
const LORD_WISHES = [
  [720, 180],
  [120, 1320],
  [1350, 720],
  [660, 1380],
] as const;
const LORD_AREA = 9900;

interface LordSeat {
  readonly isle: number;
  readonly x: number;
  readonly y: number;
}

function seatLords(): LordSeat[] {
  const free = new Set(drawnSky().isles.filter((isle) => isle.keep === undefined && isle.area >= LORD_AREA));
  return LORD_WISHES.map(([x, y]) => {
    const isle = nearestBody([...free], (body) => between(body, x, y));
    // Removing the isle keeps two lords off the same one, so earlier wishes go first. A free isle
    // must be left for each wish, or nearestBody throws.
    free.delete(isle);
    return { isle: isle.id, x: isle.x, y: isle.y };
  });
}

let seats: readonly LordSeat[] | null = null;

export function lordSeats(): readonly LordSeat[] {
  // Worked out once, at the first call and not at import; a later change in the sky would not move
  // the seats.
  seats ??= seatLords();
  return seats;
}

const EDGE_ROOM = 6;
/** Around a lord's castle nobody settles. */
export const LORD_ROOM = 48;
const CITY_ROOM = 12;
type SkyRefusal = 'bounds' | 'sky' | 'edge' | 'lord' | 'near' | 'keep';

/** Nothing for a good place, else what is wrong with it. */
export function skySiteCheck(x: number, y: number, taken: readonly Point[] = []): SkyRefusal | null {
  // A negated range test, so that NaN, which fails every comparison, is refused too.
  if (!(x >= 0 && y >= 0 && x <= SKY_MAP && y <= SKY_MAP)) return 'bounds';
  const { i, edge } = isleAt(x, y);
  if (i < 0) return 'sky';
  // The first failing test names the reason: a place 3 from the rim and close to a lord is 'edge',
  // not 'lord'.
  if (edge < EDGE_ROOM) return 'edge';
  const within = (room: number) => (p: Point) => Math.hypot(p.x - x, p.y - y) < room;
  if (lordSeats().some(within(LORD_ROOM))) return 'lord';
  if (taken.some(within(CITY_ROOM))) return 'near';
  return drawnSky().isles[i]?.keep === undefined ? null : 'keep';
}

const tenth = (v: number): number => Math.round(clamp(v, 0, SKY_MAP) * 10) / 10;

/** A free place for a city, with as much room around it as a few tries find. */
export function pickSkySite(taken: readonly Point[], random: () => number): { x: number; y: number } | null {
  // Skips the isles with keeps, which relies on them standing first in the list.
  const isles = drawnSky().isles.slice(drawnSky().keeps.length);
  let best: { x: number; y: number; room: number } | null = null;
  for (let n = 0, good = 0; n < 600 && good < 10; n++) {
    const isle = isles[Math.floor(random() * isles.length)] as SkyIsle;
    const angle = random() * 2 * Math.PI;
    // The square root spreads places over the isle's area; without it they would crowd around the
    // centre. A random 0.25 lands at half the radius.
    const away = Math.sqrt(random()) * isleRadius(isle, angle);
    const x = tenth(isle.x + away * Math.cos(angle));
    const y = tenth(isle.y + away * Math.sin(angle));
    // Checked after rounding, so the place returned is exactly the one that passed.
    if (skySiteCheck(x, y, taken)) continue;
    good++;
    // Starts from SKY_MAP, so with no cities taken all places tie and the first good one stays.
    const room = taken.reduce((least, p) => Math.min(least, Math.hypot(p.x - x, p.y - y)), SKY_MAP);
    if (!best || room > best.room) best = { x, y, room };
  }
  return best && { x: best.x, y: best.y };
}

/** The nearest good place to one that the isles have drifted away from. */
export function relocateSkySite({ x, y }: Point): { x: number; y: number } {
  // Derived from the old position, so the same place in the same sky leads to the same result. It
  // is used as radians, where any whole number is a valid direction.
  const turn = seedOf(x, y) % 3600;
  const start = { x: tenth(x + 12 * Math.cos(turn)), y: tenth(y + 12 * Math.sin(turn)) };
  // No taken cities are passed, here or below, so this search does not rule out a place close to
  // another city.
  if (!skySiteCheck(start.x, start.y)) return start;
  for (let away = 3; away < SKY_MAP; away += 3) {
    // Keeps points on a ring about 3 apart, like the rings themselves: 30 away gives 63 points,
    // while the innermost rings get at least 12.
    const n = Math.max(12, Math.round((2 * Math.PI * away) / 3));
    for (let i = 0; i < n; i++) {
      const angle = (i / n) * 2 * Math.PI + turn;
      const place = { x: tenth(start.x + away * Math.cos(angle)), y: tenth(start.y + away * Math.sin(angle)) };
      if (!skySiteCheck(place.x, place.y)) return place;
    }
  }
  const { x: cx, y: cy } = drawnSky().isles[0] as SkyIsle;
  return pickSkySite([], mulberry32(turn + 1)) ?? { x: cx, y: cy };
}
