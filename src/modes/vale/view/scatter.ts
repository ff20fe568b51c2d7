/*
 * Strews props over a level. `edgePoints` walks the outlines of its shapes; `dressEdges` then
 * steps outward from these points and `floorClutter` inward. Far rocks and floating pieces are
 * thrown at random over the bounds and kept only where the clearance suits, while arenas get a
 * ring of posts. Clearance is positive on the road and negative beside it. What stands on the land
 * goes through `place`, while clutter and floating pieces are added to the batches directly. The
 * placing functions share `site.random`, so their order and number of draws affect what follows.
 */
import { menhirGeometry } from '../../../art/models/buildings/cityprops';
import { coloredMesh, spherePrim } from '../../../art/models/kit';
import { rockClusterGeometry, tuftGeometry } from '../../../art/models/scenery';
import type { WalkShape } from '../../../game/vale/types';
import { clearanceAt } from './fields';
import { type BiomeIndex, biomeIndex } from './looks';
import { besideRoad, landAt, pickFrom, pickProp, place, type SetRole, type Site, viewClearance } from './place';
import { crystalAt, nothing, type PropRecord, propRecord } from './props/parts';
import { skyIslet } from './props/void';

/** What is strewn over the land: along the roads, far off, round the arenas, on the road itself, and in the air. */

/** A point on the edge of the road and the way out from there. */
interface EdgePoint {
  readonly x: number;
  readonly z: number;
  /**
   * Of length 1, so that multiplying by a gap gives a true distance from the edge.
   */
  readonly nx: number;
  readonly nz: number;
}

const STEP = 2.2;

/**
 * Each shape is walked by itself, so where two overlap a point can lie inside the other.
 */
function rimOf(shape: WalkShape): EdgePoint[] {
  if (shape.k === 'circ') {
    // Rounded up, so points are never farther apart than STEP: a radius of 10 gives 29 points
    // about 2.17 apart.
    const count = Math.ceil((2 * Math.PI * shape.r) / STEP);
    return Array.from({ length: count }, (_, i) => {
      const angle = (2 * Math.PI * i) / count;
      const [nx, nz] = [Math.cos(angle), Math.sin(angle)];
      return { x: shape.x + nx * shape.r, z: shape.z + nz * shape.r, nx, nz };
    });
  }
  // A stretch of road with half width `r`. Only its two long sides get points, its ends none.
  const { x1, z1, x2, z2, r } = shape;
  const length = Math.hypot(x2 - x1, z2 - z1);
  const [dx, dz] = [(x2 - x1) / length, (z2 - z1) / length];
  const points: EdgePoint[] = [];
  // A length of 5 is sampled at 0, 2.2 and 4.4, which makes six points. A length of 0 gives none,
  // so the division above does no harm.
  for (let s = 0; s < length; s += STEP) {
    for (const side of [1, -1]) {
      const [nx, nz] = [-dz * side, dx * side];
      points.push({ x: x1 + dx * s + nx * r, z: z1 + dz * s + nz * r, nx, nz });
    }
  }
  return points;
}

export const edgePoints = ({ level }: Site): EdgePoint[] => level.shapes.flatMap(rimOf);

/** Everything beside the road, denser and lower the closer it stands. */
export function dressEdges(site: Site, edges: readonly EdgePoint[]): void {
  const { random, density } = site;
  const put = (role: SetRole, x: number, z: number, scale: number): void => {
    // The land is looked up where the prop will stand, which may differ from that at the edge.
    const biome = landAt(site, x, z);
    place(site, pickProp(site, biome, role), x, z, scale, biome);
  };
  // Five separate chances for each point, so one point may get a wall, a tree and more, or nothing
  // at all.
  for (const { x, z, nx, nz } of edges) {
    if (random() < 0.8 * density) {
      const gap = 2.5 + 6 * random();
      const scale = 1.6 + 2.2 * random();
      // The scale is added to the gap so that larger props stand back: between 4.1 and 12.3 from
      // the edge.
      put('wall', x + nx * (gap + scale), z + nz * (gap + scale), scale);
    }
    if (random() < 0.55 * density) {
      const gap = 10 + 16 * random();
      const scale = 3 + 4.5 * random();
      // Behind the walls for the most part, 13 to 33.5 from the edge.
      put('big', x + nx * (gap + scale), z + nz * (gap + scale), scale);
    }
    if (random() < 0.5 * density) {
      const gap = 1.3 + 3 * random();
      const [sx, sz] = [(random() - 0.5) * 2, (random() - 0.5) * 2];
      put('small', x + nx * gap + sx, z + nz * gap + sz, 0.6 + 0.9 * random());
    }
    if (random() < 0.25 * density) {
      const gap = 3 + 9 * random();
      put('trees', x + nx * gap, z + nz * gap, 0.8 + 0.6 * random());
    }
    if (random() < 0.05 * density) {
      const gap = 4 + 12 * random();
      // The distance depends on the prop, and the prop on the land, so the land is read at a rough
      // distance first.
      const biome = landAt(site, x + nx * (gap + 2), z + nz * (gap + 2));
      const prop = pickProp(site, biome, 'spot');
      // Wide props are shrunk and the others enlarged: ruin walls of radius 8 end up between 4.4
      // and 6.8.
      const scale = prop.r > 4 ? 0.55 + 0.3 * random() : 1 + 0.5 * random();
      place(site, prop, x + nx * (gap + prop.r), z + nz * (gap + prop.r), scale, biome);
    }
  }
}

export function farRocks(site: Site): void {
  const { random, density } = site;
  const { x0, x1, z0, z1 } = site.level.bounds;
  // A number of tries, not of rocks: those that miss the band below aren't replaced.
  for (let i = Math.round(900 * density); i > 0; i--) {
    const x = x0 - 30 + random() * (x1 - x0 + 60);
    const z = z0 - 30 + random() * (z1 - z0 + 60);
    const c = clearanceAt(x, z);
    // Keeps only what lies between 22 and 90 away from the road.
    if (c < -90 || c > -22) continue;
    const biome = landAt(site, x, z);
    place(site, pickProp(site, biome, 'big'), x, z, 5 + 6 * random(), biome);
  }
}

/** Standing stones round each arena, but none before its gates. */
export function arenaRims(site: Site): void {
  const { random, sets, level } = site;
  const menhir = propRecord(menhirGeometry(), 0.6, 2.9);
  for (const { x, z, r, bi, inX, inZ, outX, outZ } of level.arenas) {
    const biome = biomeIndex(bi);
    // In land 4 the last wall prop, the rune gate, takes the place of the menhir, which also
    // serves if that list is empty.
    const post = (biome === 4 ? sets[4].wall.at(-1) : undefined) ?? menhir;
    const count = Math.round(r / 2.6);
    // Twice the radius, because posts are scaled up to almost 2 below. They stand at least 3.2
    // outside the arena.
    const away = r + Math.max(3.2, besideRoad(2 * post.r));
    for (let i = 0; i < count; i++) {
      const angle = (2 * Math.PI * i) / count;
      const [px, pz] = [x + away * Math.cos(angle), z + away * Math.sin(angle)];
      // Leaves out posts within 16 of the way in or the way out. The others keep their angles, so
      // the ring simply has gaps.
      if (Math.min(Math.hypot(px - inX, pz - inZ), Math.hypot(px - outX, pz - outZ)) < 16) continue;
      place(site, post, px, pz, 1.6 + 0.4 * random(), biome);
    }
  }
}

const rock = (color: number): PropRecord => propRecord(rockClusterGeometry(color), 1, 0.65);
const tuft = (color: number): PropRecord => propRecord(tuftGeometry(color), 0.3, 0.5);

/**
 * Builds new geometries with each call, so it is called once, ahead of the loop over the edges.
 */
function clutterSets(): Readonly<Record<BiomeIndex, readonly PropRecord[]>> {
  const snow = coloredMesh(spherePrim(0.5, 6, 4), 0xf4f8ff, { sy: 0.32 });
  const ember = coloredMesh(spherePrim(0.16, 4, 3), 0xff7a20, { y: 0.02, sy: 0.35 });
  const shard = crystalAt(0.16, 0xb060ff, 0, 0.1, 0, { sy: 1.6 });
  return {
    0: [rock(0x8a8478), tuft(0x5a8a3a)],
    1: [rock(0xa0603a), rock(0xc08a5a), tuft(0xa89050)],
    2: [rock(0xd8e4f0), propRecord(snow, 0.5, 0.2)],
    3: [rock(0x3a302c), propRecord(nothing(), 0.2, 0.1, ember)],
    4: [rock(0x3a2a4a), propRecord(nothing(), 0.2, 0.3, shard)],
  };
}

/** Small things on the road itself, along its sides; nobody stumbles over them. */
export function floorClutter(site: Site, edges: readonly EdgePoint[]): void {
  const { random, level, batches } = site;
  const sets = clutterSets();
  for (const { x, z, nx, nz } of edges) {
    // Density plays no part here: about seven points in ten try to place something.
    if (random() > 0.7) continue;
    const inward = 0.25 + 2 * random();
    const px = x - nx * inward + (random() - 0.5) * 1.5;
    const pz = z - nz * inward + (random() - 0.5) * 1.5;
    const c = clearanceAt(px, pz);
    // The jitter can carry a piece off the road or too far towards its middle, so the spot is
    // tested again. Arenas are kept free with a margin of 1.
    if (c < 0.2 || c > 2.4 || level.arenas.some((arena) => Math.hypot(px - arena.x, pz - arena.z) < arena.r + 1))
      continue;
    const prop = pickFrom(sets[landAt(site, px, pz)], random);
    // Among the clutter only the rocks, 0.65 high, count as tall. Scaled by 0.18 to 0.34 they end
    // up about 0.12 to 0.22 high.
    const tall = prop.h > 0.6;
    const scale = tall ? 0.18 + 0.16 * random() : 0.6 + 0.6 * random();
    batches.add(prop, px, pz, scale, tall ? 0.6 : 1, 6 * random());
  }
}

/** Over the last stretch of the Vale the land has come apart. */
export function floatingPieces(site: Site): void {
  const { random, shape, density, batches, level } = site;
  if (level.id !== 'titan') return;
  const { x0, x1 } = level.bounds;
  for (let i = Math.round(40 * density); i > 0; i--) {
    const x = x0 + random() * (x1 - x0);
    const z = -690 - 210 * random();
    const y = 8 + 6 * random();
    const c = clearanceAt(x, z);
    // The view clearance must exceed the height by 2: an islet at y = 10 needs at least 12 there.
    if (c < -50 || c > -7 || viewClearance(x, z) < y + 2) continue;
    batches.addFloat(skyIslet(shape), x, y, z, 0.8 + 0.5 * random(), 6 * random(), 0.08);
  }
  // The rocks share two geometries, whereas each islet above gets one of its own.
  const rocks = [rockClusterGeometry(0x3a2a4a), rockClusterGeometry(0x4a3a6a)];
  for (let i = Math.round(100 * density); i > 0; i--) {
    const x = x0 + random() * (x1 - x0);
    const z = -680 - 230 * random();
    const c = clearanceAt(x, z);
    // The height is drawn only after this test, so the bound is a fixed one.
    if (c < -60 || c > -9 || viewClearance(x, z) < 14) continue;
    const rocky = pickFrom(rocks, random);
    batches.addFloat(rocky, x, 6 + 9 * random(), z, 0.8 + 2.2 * random(), 6 * random());
  }
}
