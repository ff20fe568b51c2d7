import {
  drawnSky,
  type IsleShape,
  isleField,
  SKY_BIOMES,
  type SkyBiome,
  type SkyBody,
  type SkyLand,
} from '../../core/map/isles';
import { mulberry32 } from '../../core/rand';
import { extentDistance, PAINT_AREA } from './areas';

/**
 * Everything that the pictures of the sky show: the isles of the game, and a ring of nameless ones around them. Whoever
 * paints builds it for itself, so it depends on nothing but one seed.
 */

// The nameless isles

const OUTER_ISLES = 70;
const BIG_ISLES = 6;
/** They keep this near to the isles of the game. */
const OUTER_REACH = 300;
/** Free sky around an isle, and around a rock. */
const ISLE_GAP = 34;
const ROCK_GAP = 6;

/** All draws below come from this one generator: another order makes another sky. */
const draw = mulberry32(91_017);

/** Bounding radius of a shape, or nothing when it isn't below the limit. */
function boundBelow(shape: IsleShape, limit: number): number | null {
  let most = 0;
  for (let k = 0; k < 40; k++) {
    const angle = (k / 40) * 2 * Math.PI;
    let coast = 0.2 * shape.r;
    while (coast < 3 * shape.r && isleField(shape, coast * Math.cos(angle), coast * Math.sin(angle)) > 0)
      coast += shape.r / 16;
    most = Math.max(most, coast);
    if (most + 3 >= limit) return null;
  }
  return most + 3;
}

/** What is known of a body before its coast is drawn: `r` is its radius, `st` how far it is stretched. */
type BodyPlan = Pick<SkyBody, 'x' | 'y' | 'r' | 'st' | 'hang' | 'biome'>;

/** The body, when it fits between the others with that gap. */
function placeBody(others: readonly SkyBody[], gap: number, plan: BodyPlan): SkyBody | null {
  const angle = Math.PI * draw();
  const o = Array.from({ length: 12 }, () => 200 * draw());
  const shape = { ...plan, ca: Math.cos(angle), sa: Math.sin(angle), o, w: 1 };
  let room = Number.POSITIVE_INFINITY;
  for (const { x, y, rho } of others) room = Math.min(room, Math.hypot(x - plan.x, y - plan.y) - rho - gap);
  const rho = boundBelow(shape, room);
  return rho === null ? null : { ...shape, rho, prof: [] };
}

function placeIsle(others: readonly SkyBody[], r: number): SkyLand | null {
  const { x0, y0, x1, y1 } = PAINT_AREA;
  for (let tries = 0; tries < 300; tries++) {
    const x = x0 + draw() * (x1 - x0);
    const y = y0 + draw() * (y1 - y0);
    const away = extentDistance(x, y);
    if (away < 12 + 0.3 * r || away > OUTER_REACH) continue;
    const angle = 2 * Math.PI * draw();
    const peak = 0.15 + 0.3 * draw();
    const st = 1 + 0.35 * draw();
    const hang = 1.6 + 0.6 * draw();
    const biome = SKY_BIOMES[Math.floor(draw() * SKY_BIOMES.length)] as SkyBiome;
    const body = placeBody(others, ISLE_GAP, { x, y, r, st, hang, biome });
    if (body) return { ...body, pu: peak * Math.cos(angle), pv: peak * Math.sin(angle) };
  }
  return null;
}

function isleLayout(): { isles: SkyLand[]; rocks: SkyBody[] } {
  const others = [...drawnSky().bodies];
  const isles: SkyLand[] = [];
  const rocks: SkyBody[] = [];
  const radii = Array.from({ length: OUTER_ISLES }, (_, i) => (i < BIG_ISLES ? 62 + 22 * draw() : 22 + 42 * draw()));
  for (const r of radii.sort((a, b) => b - a)) {
    const isle = placeIsle(others, r);
    if (!isle) continue;
    isles.push(isle);
    others.push(isle);
  }
  for (const isle of isles) {
    for (let left = 1 + Math.floor(3 * draw()); left > 0; left--) {
      const angle = 2 * Math.PI * draw();
      const r = 5 + 10 * draw();
      const away = 0.8 * isle.rho + 12 + 26 * draw() + r;
      const hang = 2.4 + 0.8 * draw();
      const [x, y] = [isle.x + away * Math.cos(angle), isle.y + away * Math.sin(angle)];
      const rock = placeBody(others, ROCK_GAP, { x, y, r, st: 1, hang, biome: isle.biome });
      if (!rock) continue;
      rocks.push(rock);
      others.push(rock);
    }
  }
  return { isles, rocks };
}
const outer = isleLayout();

/** A body's place in this list is its id; those of the game's isles are their own. */
export const PAINT_BODIES: readonly SkyBody[] = [...drawnSky().bodies, ...outer.isles, ...outer.rocks];
/** By id: the land on a body, nothing for bare rocks. */
export const PAINT_LAND: readonly (SkyLand | null)[] = [
  ...drawnSky().isles,
  ...drawnSky()
    .bodies.slice(drawnSky().isles.length)
    .map(() => null),
  ...outer.isles,
  ...outer.rocks.map(() => null),
];

// What is near a point

const CELL = 60;
/** The soft edge of an isle's shadow reaches this far beyond the isle. */
export const SHADOW_EDGE = 12;
const COLUMNS = Math.ceil((PAINT_AREA.x1 - PAINT_AREA.x0) / CELL);
const ROWS = Math.ceil((PAINT_AREA.y1 - PAINT_AREA.y0) / CELL);

function indexBodies(): number[][] {
  const cells: number[][] = Array.from({ length: COLUMNS * ROWS }, () => []);
  PAINT_BODIES.forEach(({ x, y, rho }, id) => {
    const reach = rho + SHADOW_EDGE;
    const column = (v: number): number => Math.floor((v - PAINT_AREA.x0) / CELL);
    const row = (v: number): number => Math.floor((v - PAINT_AREA.y0) / CELL);
    for (let j = Math.max(0, row(y - reach)); j <= Math.min(ROWS - 1, row(y + reach)); j++) {
      for (let i = Math.max(0, column(x - reach)); i <= Math.min(COLUMNS - 1, column(x + reach)); i++) {
        cells[j * COLUMNS + i]?.push(id);
      }
    }
  });
  return cells;
}
const ISLE_CELLS: readonly (readonly number[])[] = indexBodies();
const NOTHING: readonly number[] = [];

/** Ids of all bodies that may lie at a point or throw their shadow's edge on it. */
export function cellBodies(x: number, y: number): readonly number[] {
  const i = Math.floor((x - PAINT_AREA.x0) / CELL);
  const j = Math.floor((y - PAINT_AREA.y0) / CELL);
  return i < 0 || j < 0 || i >= COLUMNS || j >= ROWS ? NOTHING : (ISLE_CELLS[j * COLUMNS + i] ?? NOTHING);
}

/** How far above its first row a picture must look for isles whose rock hangs down into it. */
export function warmMargin(x0: number, x1: number, y: number): number {
  let top = y;
  for (const { x, y: centre, r, rho, hang } of PAINT_BODIES) {
    if (x + rho < x0 || x - rho > x1 || centre - rho >= y || centre + rho + hang * r * 1.6 < y) continue;
    top = Math.min(top, centre - rho);
  }
  return y - top;
}
