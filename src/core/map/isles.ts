/*
 * Draws a fixed sky from a seeded generator and answers questions about points on it. The drawing
 * runs as a chain of generators, isles first, then rocks, falls and ley lines, and callers either
 * push it on step by step or let `drawnSky` finish it. An isle's outline is a noise field that is
 * positive inside; it is traced once into a table of rim radii, which the later distance tests
 * read instead of the field. Every random draw comes from one shared sequence, so an added,
 * dropped or moved draw changes everything drawn after it. The building functions get the isles
 * handed in and must not call `drawnSky`, since a running generator cannot be resumed from within.
 */
import type { Rgb } from '../color';
import { clamp, dist2, smoothstep, wrapAngle } from '../math';
import { mulberry32 } from '../rand';
import { said, spoken, type Words } from '../said';
import { fbm, gradNoise } from './noise';
import { cutCorners } from './rivers';

/** The isles of the New Realm: two great keeps in the middle, 48 isles for cities, and what a place on them is like. */

export const SKY_MAP = 1500;
export const SKY_AREA = 33_000;
/**
 * The length counts in `drawBiomes`: five biomes fill 50 places for 48 isles and cost 49 draws,
 * while six would fill 48 and cost 47, which would shift all later draws.
 */
export const SKY_BIOMES = ['cloud', 'bloom', 'crystal', 'frost', 'ember'] as const;
export type SkyBiome = (typeof SKY_BIOMES)[number];

/** All draws below come from this one generator, in the order in which `drawnSky` asks for them. */
const skyRand = mulberry32(20261016);

// Shapes

export interface IsleShape {
  /**
   * Left writable because `makeIsleShape` corrects it after measuring the outline.
   */
  r: number;
  /** Stretch, and the cosine and sine of its direction. */
  readonly st: number;
  readonly ca: number;
  readonly sa: number;
  /** Offsets into the noise. */
  readonly o: readonly number[];
  /**
   * Strength of the noise. At 0 the shape is a plain ellipse with half axes `r * st` and `r / st`.
   */
  readonly w: number;
}
interface Outline {
  /** Rim radii, every fifth degree. */
  readonly prof: readonly number[];
  /** No part of it lies farther from its centre. */
  readonly rho: number;
}
export interface SkyBody extends IsleShape, Outline {
  readonly x: number;
  readonly y: number;
  /** Depth of the rock below, in units of `r`. */
  readonly hang: number;
  readonly biome: SkyBiome;
}
/** A body with land on top. */
export interface SkyLand extends SkyBody {
  /** Its peak, from the centre, in units of `r`. */
  readonly pu: number;
  readonly pv: number;
}
export interface SkyIsle extends SkyLand {
  /**
   * Equals its place in the list of isles, and lookups by id rely on that.
   */
  readonly id: number;
  readonly name: string;
  /**
   * Set on the two keeps alone. Compare it with undefined, since 0 is a keep too.
   */
  readonly keep?: 0 | 1;
  readonly area: number;
}

const RAYS = 72;
const RAY = (2 * Math.PI) / RAYS;

function drawShape(r: number, stretch: number, angle: number, wobble: number, offsets: number): IsleShape {
  // One draw for each offset. `isleField` reads the first ten and `isleHeight` the last two of
  // twelve, so rocks, which have no land, get by with ten.
  const o = Array.from({ length: offsets }, () => skyRand() * 200);
  return { r, st: stretch, ca: Math.cos(angle), sa: Math.sin(angle), o, w: wobble };
}

/** Above 0 inside the shape; the offset is that from its centre. */
export function isleField(shape: IsleShape, dx: number, dy: number): number {
  const { r, st, ca, sa, w, o } = shape;
  const u = dx / r;
  const v = dy / r;
  // Turns the point into the shape's own axes; dividing one axis by the stretch and multiplying
  // the other leaves the area of the ellipse as it was.
  const a = (u * ca + v * sa) / st;
  const b = (v * ca - u * sa) * st;
  // Both shifts read the unshifted `a` and `b`, so neither depends on the other.
  const wa = a + 0.2 * w * gradNoise(1.6 * a + (o[6] as number), 1.6 * b + (o[7] as number));
  const wb = b + 0.2 * w * gradNoise(1.6 * a + (o[8] as number), 1.6 * b + (o[9] as number));
  const angle = Math.atan2(wb, wa);
  // Noise is read along a circle rather than by the angle itself, so the rim closes without a jump
  // where the angle passes from pi to -pi.
  const c = Math.cos(angle);
  const s = Math.sin(angle);
  const bays = 0.28 * gradNoise(1.1 * c + (o[0] as number), 1.1 * s + (o[1] as number));
  const coves = 0.13 * gradNoise(2.7 * c + (o[2] as number), 2.7 * s + (o[3] as number));
  const rocks = 0.045 * gradNoise(6.5 * c + (o[4] as number), 6.5 * s + (o[5] as number));
  // The floor of 0.4 keeps the divisor positive and the rim from pinching in to the centre where
  // the noise is deeply negative.
  return 1 - Math.sqrt(wa * wa + wb * wb) / Math.max(0.4, 1 + w * (bays + coves + rocks));
}

function rayRadius(shape: IsleShape, angle: number): number {
  const c = Math.cos(angle);
  const s = Math.sin(angle);
  // Walks outward until the field is no longer positive, then halves the bracket. With `r` 177 the
  // step is about 14.8, and nine halvings bring it to 0.03; a small rock has a step of 2 and needs
  // only six. The first crossing counts, so land beyond a gap on the same ray is ignored.
  const step = Math.max(2, shape.r / 12);
  let inner = 0;
  let outer = 3 * shape.r;
  for (let d = step; d < 3 * shape.r; d += step) {
    if (isleField(shape, d * c, d * s) <= 0) {
      outer = d;
      break;
    }
    inner = d;
  }
  for (let n = step > 2 ? 9 : 6; n > 0; n--) {
    const mid = (inner + outer) / 2;
    if (isleField(shape, mid * c, mid * s) > 0) inner = mid;
    else outer = mid;
  }
  // The inner end of the bracket, so the radius errs toward land.
  return inner;
}

const isleProfile = (shape: IsleShape): number[] => Array.from({ length: RAYS }, (_, k) => rayRadius(shape, k * RAY));
/**
 * Rays stand five degrees apart, and a bulge between two of them may pass the longest; the extra 2
 * leave room for it.
 */
const boundOf = (prof: readonly number[]): number => Math.max(...prof) + 2;

/** An isle's shape, brought to exactly that area. */
function makeIsleShape(area: number, stretch: number, angle: number, wobble: number): { shape: IsleShape } & Outline {
  const shape = drawShape(Math.sqrt(area / Math.PI), stretch, angle, wobble, 12);
  const rough = isleProfile(shape);
  // The sum of half r² times the ray angle is the outline's area. If 12 000 is wanted and the
  // rough outline holds 10 800, `k` is the root of 1.111, about 1.054.
  const k = Math.sqrt(area / (rough.reduce((sum, r) => sum + r * r, 0) * (Math.PI / RAYS)));
  shape.r *= k;
  // The field depends on offsets divided by `r` alone, so scaling `r` scales every radius alike
  // and the rim need not be traced again.
  const prof = rough.map((r) => r * k);
  return { shape, prof, rho: boundOf(prof) };
}

function rimAt(prof: readonly number[], angle: number): number {
  // The second remainder lifts negative angles: -7.5 degrees is ray -1.5 and becomes 70.5, halfway
  // between rays 70 and 71.
  const ray = (((angle / RAY) % RAYS) + RAYS) % RAYS;
  const k = Math.floor(ray);
  const from = prof[k % RAYS] as number;
  return from + ((prof[(k + 1) % RAYS] as number) - from) * (ray - k);
}

/** Distance from an isle's centre to its rim; with a spread the farthest to both sides of the angle. */
export function isleRadius({ prof }: Pick<Outline, 'prof'>, angle: number, spread = 0): number {
  if (spread <= 0) return rimAt(prof, angle);
  let most = 0;
  // Nine looks, from one end of the spread to the other.
  for (let k = -4; k <= 4; k++) most = Math.max(most, rimAt(prof, angle + (k * spread) / 4));
  return most;
}

// The isles

/** Where the isles drift, the largest first. */
// biome-ignore format: eight places to a line
const SKY_ISLE_SPOTS: readonly (readonly [x: number, y: number])[] = [
  [812, 493], [968, 1039], [703, 1019], [906, 349], [702, 1201], [482, 1005], [1018, 470], [425, 489],
  [668, 379], [520, 1214], [1247, 843], [976, 1206], [1207, 479], [305, 969], [1150, 1070], [1254, 651],
  [496, 308], [286, 394], [766, 229], [1168, 324], [258, 608], [368, 1123], [780, 1344], [1344, 358],
  [231, 786], [963, 156], [918, 1400], [512, 153], [1126, 1234], [1391, 858], [1381, 567], [142, 918],
  [103, 665], [1290, 1029], [91, 1052], [204, 263], [685, 104], [1278, 1180], [153, 501], [624, 1355],
  [190, 1149], [346, 228], [1426, 723], [1202, 188], [518, 1408], [293, 1242], [396, 1360], [826, 1110],
];
const OPENINGS =
  'Ael Bry Cael Dra Eli Fyr Gal Hel Ily Kael Lir Myr Nim Ori Pyr Sel Tha Ura Vel Zeph Aer Sky Nev Ost'.split(' ');
const ENDINGS = 'ion ara eth os wyn dell mere ys ora une ith ar iel oth'.split(' ');
const ISLE_NAME_PARTS = [OPENINGS, ENDINGS] as const;

const hundreds = (area: number): number => Math.round(area / 100) * 100;

function keepIsles(): SkyIsle[] {
  const great = makeIsleShape(3 * SKY_AREA, 1.3, 0.06, 0.35);
  const sister = makeIsleShape(2 * SKY_AREA, 1.04, 1.3, 0.35);
  const gap = isleRadius(great, 0) + 64 + isleRadius(sister, Math.PI);
  const west = isleRadius(great, Math.PI);
  // Centres the pair on the map's width. With 200 west of the great keep's centre, a gap of 420
  // and 150 east of the sister's, the width is 770 and `left` is 750 - 385 + 200 = 565, so the
  // pair spans 365 to 1135.
  const left = SKY_MAP / 2 - (west + gap + isleRadius(sister, 0)) / 2 + west;
  const keep = (made: typeof great, id: 0 | 1, x: number, y: number, area: number, biome: SkyBiome): SkyIsle => ({
    ...made.shape,
    prof: made.prof,
    rho: made.rho,
    x: Math.round(x),
    y,
    hang: 1.5,
    biome,
    id,
    name: '',
    keep: id,
    area: hundreds(area),
    pu: 0,
    pv: 0,
  });
  return [keep(great, 0, left, 744, 3 * SKY_AREA, 'cloud'), keep(sister, 1, left + gap, 774, 2 * SKY_AREA, 'crystal')];
}

function drawBiomes(count: number): SkyBiome[] {
  const biomes: SkyBiome[] = [];
  // Whole rounds of all biomes, shuffled afterwards. Of the 50 places the last two go unused, so
  // each biome gets eight to ten isles.
  while (biomes.length < count) biomes.push(...SKY_BIOMES);
  for (let i = biomes.length - 1; i > 0; i--) {
    const j = Math.floor(skyRand() * (i + 1));
    [biomes[i], biomes[j]] = [biomes[j] as SkyBiome, biomes[i] as SkyBiome];
  }
  return biomes;
}

function drawIsleName(taken: ReadonlySet<string>): string {
  let name = '';
  // Draws again while the name is taken, but gives up after 30 tries and then returns the last one
  // even if it is a duplicate. There are 24 by 14 pairs to draw from, such as Aer and ys.
  for (let n = 0; n < 30; n++) {
    name = ISLE_NAME_PARTS.map((parts) => parts[Math.floor(skyRand() * parts.length)]).join('');
    if (!taken.has(name)) break;
  }
  return name;
}

function* buildIsles(): Generator<void, SkyIsle[]> {
  const isles = keepIsles();
  yield;
  const count = SKY_ISLE_SPOTS.length;
  // Each isle draws within its own slice of the range from 0.12 to 0.45 of `SKY_AREA`, so sizes
  // are spread evenly from 3960 to 14 850. Sorting puts the largest first, to match the order of
  // the spots.
  const areas = SKY_ISLE_SPOTS.map((_, k) => SKY_AREA * (0.12 + (0.33 * (k + skyRand())) / count)).sort(
    (a, b) => b - a,
  );
  const biomes = drawBiomes(count);
  const shapes: ReturnType<typeof makeIsleShape>[] = [];
  for (const area of areas) {
    const stretch = 1 + skyRand() * 0.35;
    // Half a turn covers every direction of an axis. This angle is drawn before the noise offsets,
    // as arguments are evaluated before the call.
    shapes.push(makeIsleShape(area, stretch, skyRand() * Math.PI, 1));
    yield;
  }
  const names = new Set<string>();
  SKY_ISLE_SPOTS.forEach(([x, y], k) => {
    const { shape, prof, rho } = shapes[k] as (typeof shapes)[number];
    const name = drawIsleName(names);
    names.add(name);
    const angle = skyRand() * 2 * Math.PI;
    const away = 0.15 + skyRand() * 0.3;
    isles.push({
      ...shape,
      prof,
      rho,
      x,
      y,
      hang: 1.7 + skyRand() * 0.5,
      biome: biomes[k] as SkyBiome,
      id: isles.length,
      name,
      area: hundreds(areas[k] as number),
      pu: away * Math.cos(angle),
      pv: away * Math.sin(angle),
    });
  });
  return isles;
}

export const angleTo = (x: number, y: number, tx: number, ty: number): number => Math.atan2(ty - y, tx - x);

export const between = (a: SkyBody, x: number, y: number): number => Math.hypot(a.x - x, a.y - y);

function* buildRocks(isles: readonly SkyIsle[]): Generator<void, SkyBody[]> {
  const rocks: SkyBody[] = [];
  for (const isle of isles) {
    yield;
    // Two to four tries for each isle; a rock without room is dropped, not tried elsewhere.
    for (let n = 2 + Math.floor(skyRand() * 3); n > 0; n--) {
      const angle = skyRand() * 2 * Math.PI;
      const r = 5 + skyRand() * 10;
      // Measured from the farthest rim within 0.3 radians to both sides, so that a headland beside
      // the angle does not run into the rock.
      const away = isleRadius(isle, angle, 0.3) + 12 + skyRand() * 26 + r;
      const shape = drawShape(r, 1, 0, 1, 10);
      const prof = isleProfile(shape);
      const rho = boundOf(prof);
      const hang = 2.4 + skyRand() * 0.8;
      const x = isle.x + away * Math.cos(angle);
      const y = isle.y + away * Math.sin(angle);
      // The home isle is left out because its bounding circle may reach past the rim where the
      // rock floats. All draws of a try come before this test, so its outcome does not shift the
      // sequence.
      const clear =
        isles.every((other) => other === isle || between(other, x, y) > other.rho + rho + 8) &&
        rocks.every((rock) => between(rock, x, y) > rock.rho + rho + 4);
      if (clear) rocks.push({ ...shape, prof, rho, x, y, hang, biome: isle.biome });
    }
  }
  return rocks;
}

// Falls and ley lines

export interface SkyFall {
  /** Flat list x, y, from the spring to the edge. */
  readonly pts: readonly number[];
  readonly isle: number;
  readonly fx: number;
  readonly fy: number;
  /** Falls toward the viewer. */
  readonly south: boolean;
}

/** Isles above this area have two streams. */
const TWO_STREAMS = 11_880;
const STREAM_STEP = 3;

function drawFall(isle: SkyIsle, first: boolean): SkyFall | null {
  let x = isle.x + (isle.pu + (skyRand() - 0.5) * 0.12) * isle.r;
  let y = isle.y + (isle.pv + (skyRand() - 0.5) * 0.12) * isle.r;
  // The first stream sets out within 0.8 radians of the direction of growing y, toward the viewer;
  // a second one may take any. Either way it costs one draw.
  let heading = first ? Math.PI / 2 + (skyRand() - 0.5) * 1.6 : skyRand() * 2 * Math.PI;
  const s = skyRand() * 100;
  const line = [x, y];
  let left = false;
  for (let i = 0; i < 220 && !left; i++) {
    const outward = wrapAngle(Math.atan2(y - isle.y, x - isle.x) - heading);
    // Noise makes the stream wind, while the small pull away from the centre leads it toward the
    // rim.
    heading += 0.42 * gradNoise(0.13 * i + s, s) + 0.06 * outward;
    x += STREAM_STEP * Math.cos(heading);
    y += STREAM_STEP * Math.sin(heading);
    left = isleField(isle, x - isle.x, y - isle.y) <= 0;
    // The point past the rim is not kept, so the raw line ends on land, at most one step short of
    // the edge.
    if (!left) line.push(x, y);
  }
  // No fall if the stream is still on land after 220 steps, or if it has fewer than eight points.
  if (!left || line.length < 16) return null;
  const pts = cutCorners(cutCorners(line));
  const [fx, fy] = pts.slice(-2) as [number, number];
  // True when the fall lies more than about 17 degrees to the viewer's side of the line through
  // the centre.
  return { pts, isle: isle.id, fx, fy, south: (fy - isle.y) / between(isle, fx, fy) > 0.3 };
}

function buildFalls(isles: readonly SkyIsle[]): SkyFall[] {
  const falls: SkyFall[] = [];
  for (const isle of isles) {
    if (isle.keep !== undefined) continue;
    // The area compared is the rounded one: 11 850 counts as 11 900 and gets two streams.
    for (let j = 0; j < (isle.area > TWO_STREAMS ? 2 : 1); j++) {
      const fall = drawFall(isle, j === 0);
      if (fall) falls.push(fall);
    }
  }
  return falls;
}

interface LeyLink {
  readonly a: number;
  readonly b: number;
  readonly ax: number;
  readonly ay: number;
  readonly bx: number;
  readonly by: number;
}
const LEY_REACH = 150;

function leyLink(a: SkyIsle, b: SkyIsle): LeyLink {
  const angle = Math.atan2(b.y - a.y, b.x - a.x);
  // Each end lies at 60 percent of the way to the rim, so the link starts and ends over land.
  const from = 0.6 * isleRadius(a, angle);
  const to = 0.6 * isleRadius(b, angle + Math.PI);
  return {
    a: a.id,
    b: b.id,
    ax: a.x + from * Math.cos(angle),
    ay: a.y + from * Math.sin(angle),
    bx: b.x - to * Math.cos(angle),
    by: b.y - to * Math.sin(angle),
  };
}

function buildLeyLinks(isles: readonly SkyIsle[]): LeyLink[] {
  const links: LeyLink[] = [];
  const linked = new Set<string>();
  for (const isle of isles) {
    const isKeep = isle.keep !== undefined;
    // Isles never look for a keep; a keep's links come from its own turn. The gap is between
    // bounding circles and can be negative.
    const others = isles
      .filter((other) => other !== isle && (isKeep || other.keep === undefined))
      .map((other) => ({
        other,
        far: other.keep === undefined,
        gap: between(other, isle.x, isle.y) - other.rho - isle.rho,
      }))
      .sort((a, b) => Number(a.far) - Number(b.far) || a.gap - b.gap);
    // A skipped candidate still uses up its place. The great keep takes its sister and four isles;
    // the sister finds that pair linked already and adds four, nine in all. Isles look at two
    // neighbours and drop those beyond `LEY_REACH`.
    for (const { other, gap } of others.slice(0, isKeep ? 5 : 2)) {
      const pair = `${Math.min(isle.id, other.id)}:${Math.max(isle.id, other.id)}`;
      if ((gap > LEY_REACH && !isKeep) || linked.has(pair)) continue;
      linked.add(pair);
      links.push(leyLink(isle, other));
    }
  }
  return links;
}

interface Sky {
  readonly isles: readonly SkyIsle[];
  /** By keep index. */
  readonly keeps: readonly SkyIsle[];
  readonly rocks: readonly SkyBody[];
  /** Isles, then rocks. */
  readonly bodies: readonly SkyBody[];
  readonly falls: readonly SkyFall[];
  readonly leyLinks: readonly LeyLink[];
}

/**
 * Isles, rocks and falls draw random numbers and must keep this order; ley links draw none. Each
 * yield is a point where the caller may pause.
 */
function* drawSky(): Generator<void, Sky> {
  const isles = yield* buildIsles();
  const rocks = yield* buildRocks(isles);
  yield;
  const falls = buildFalls(isles);
  yield;
  return {
    isles,
    keeps: isles.slice(0, 2),
    rocks,
    bodies: [...isles, ...rocks],
    falls,
    leyLinks: buildLeyLinks(isles),
  };
}

const drawing = drawSky();
let sky: Sky | null = null;

/** One step of the drawing, which takes a phone half a second; nothing is left to do when it answers true. */
export function drawSkyOn(): boolean {
  // A finished generator answers with an undefined value, so asking it again would overwrite the
  // sky.
  if (sky) return true;
  const { done, value } = drawing.next();
  if (done) sky = value;
  return done === true;
}

/** All that drifts in the sky, drawn when somebody first asks. */
export function drawnSky(): Sky {
  // Runs whatever steps are left in one go, so a caller who has not used `drawSkyOn` beforehand
  // waits for the whole drawing.
  while (!drawSkyOn());
  return sky as Sky;
}

// Points of the map

/** The isle under a point: its place in the list (-1 in open sky), metres to its rim, and the shape's value there. */
export function isleAt(x: number, y: number): { i: number; edge: number; f: number } {
  for (const isle of drawnSky().isles) {
    const dx = x - isle.x;
    const dy = y - isle.y;
    // The circle test is cheap and spares the noise for nearly all isles.
    if (dx * dx + dy * dy > isle.rho * isle.rho) continue;
    const f = isleField(isle, dx, dy);
    if (f > 0) return { i: isle.id, edge: nearestRim(isle, x, y).d, f };
  }
  return { i: -1, edge: 0, f: 0 };
}

const RIM_LOOKS = 720;
/**
 * Keyed by the body object itself, so a copy gets its own points, and a body must not change once
 * it has been looked up.
 */
const rimCache = new WeakMap<SkyBody, Float64Array>();

/** Points along a body's rim, a flat list x, y. */
function rimPoints(body: SkyBody): Float64Array {
  let points = rimCache.get(body);
  if (points) return points;
  points = new Float64Array(2 * RIM_LOOKS);
  for (let k = 0; k < RIM_LOOKS; k++) {
    const angle = (k / RIM_LOOKS) * 2 * Math.PI;
    const radius = rimAt(body.prof, angle);
    points[2 * k] = body.x + radius * Math.cos(angle);
    points[2 * k + 1] = body.y + radius * Math.sin(angle);
  }
  rimCache.set(body, points);
  return points;
}

/** The nearest point of an isle's rim: its direction and distance. */
export function nearestRim(isle: SkyBody, x: number, y: number): { a: number; d: number } {
  const points = rimPoints(isle);
  let least = Number.POSITIVE_INFINITY;
  let at = 0;
  for (let i = 0; i < points.length; i += 2) {
    // Compares squares and takes one root at the end. Distances go to the sampled points, half a
    // degree apart: at a radius of 180 those are 1.6 apart, so a point on the rim between two can
    // read 0.8 instead of 0.
    const d = dist2(x, y, points[i] as number, points[i + 1] as number);
    if (d >= least) continue;
    least = d;
    at = i;
  }
  return { a: angleTo(x, y, points[at] as number, points[at + 1] as number), d: Math.sqrt(least) };
}

/** How far a point lies outside a body's rim, seen from the body's centre. */
export const outside = (body: SkyBody, x: number, y: number): number =>
  between(body, x, y) - rimAt(body.prof, Math.atan2(y - body.y, x - body.x));

/** Height of the ground, 0 to 1; v is the shape's value at the point. */
export function isleHeight(isle: SkyLand, x: number, y: number, v: number): number {
  const u = (x - isle.x) / isle.r;
  const w = (y - isle.y) / isle.r;
  // Rises from 0 at the rim to 1 where the shape's value reaches 0.3, which keeps the coast low
  // even if the peak is near.
  const inland = smoothstep(0, 0.3, v);
  const hills = 0.2 * fbm(2.2 * u + (isle.o[10] ?? 0), 2.2 * w + (isle.o[11] ?? 0), 3);
  // A bell around the peak that falls to about a third at 0.32 of `r`. Without hills the ground
  // runs from 0.12 at the rim to 0.86 at an inland peak.
  const peak = 0.48 * inland * Math.exp(-((u - isle.pu) ** 2 + (w - isle.pv) ** 2) / 0.1);
  return clamp(0.12 + 0.26 * inland + hills + peak, 0, 1);
}

function isleCalled(id: number): Words {
  const isle = drawnSky().isles[id];
  // An id of -1, as `isleAt` gives for open sky, finds no isle and ends in the empty text below.
  if (isle?.keep !== undefined) return said(`sky.keep.${isle.keep}`);
  return isle ? said('sky.isle', { name: isle.name }) : '';
}
export const isleName = (id: number) => spoken(isleCalled(id));

/** The name of the isle that a point lies on. */
export const placeCalled = (x: number, y: number): Words => isleCalled(isleAt(x, y).i);
export const placeName = (x: number, y: number) => spoken(placeCalled(x, y));

// Colours of the ground and of the rock, red, green and blue up to 255

export const BIOME_GROUND: Readonly<Record<SkyBiome, { lo: Rgb; hi: Rgb; dot: Rgb; dot2: Rgb }>> = {
  cloud: { lo: [78, 132, 72], hi: [48, 92, 58], dot: [214, 228, 222], dot2: [36, 74, 46] },
  bloom: { lo: [124, 164, 86], hi: [100, 140, 76], dot: [238, 150, 190], dot2: [246, 222, 112] },
  crystal: { lo: [102, 160, 142], hi: [80, 128, 132], dot: [182, 152, 255], dot2: [140, 232, 240] },
  frost: { lo: [178, 198, 210], hi: [240, 245, 250], dot: [140, 152, 168], dot2: [210, 230, 246] },
  ember: { lo: [112, 96, 84], hi: [72, 62, 62], dot: [255, 118, 44], dot2: [40, 32, 32] },
};
/**
 * Typed over every biome, so a new one does not compile until it has colours both here and in
 * `BIOME_GROUND`.
 */
export const BIOME_ROCK: Readonly<Record<SkyBiome, { top: Rgb; mid: Rgb; deep: Rgb }>> = {
  cloud: { top: [112, 82, 54], mid: [124, 110, 96], deep: [62, 56, 56] },
  bloom: { top: [122, 88, 56], mid: [134, 118, 100], deep: [66, 58, 56] },
  crystal: { top: [100, 84, 70], mid: [114, 104, 122], deep: [58, 50, 76] },
  frost: { top: [120, 128, 140], mid: [150, 162, 180], deep: [86, 98, 122] },
  ember: { top: [70, 52, 44], mid: [76, 60, 56], deep: [34, 28, 30] },
};
