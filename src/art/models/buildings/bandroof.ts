/*
 * Turns a closed outline into a hipped roof: tiled slopes, a fascia and a soffit, and bars for the
 * ridges, hips, valleys and rolls of tile. edgesOf first finds which way is inward, then bandRoof
 * goes edge by edge and lifts a slope from the eave to a ridge half the width in. Triangles are
 * gathered without care for their winding, and facing turns them at the end. Corners have to be
 * right angles, since ridge points are found by shifting half the width along the edge.
 */
import { BufferAttribute, BufferGeometry, ShapeUtils, Vector2 } from 'three';
import { DETAIL_MAT } from '../detail';
import { coloredMesh, type Point3 } from '../kit';
import { jitterColor, shadeColor } from './kit/color';
import { flatNormals } from './kit/solids';
import { barBetween } from './towerdeck';

/** A hipped roof of tiles over a range of rooms of constant width that may turn corners. */

type Corner = readonly [x: number, z: number];

interface BandRoof {
  /** Closed, along the eaves. */
  readonly outline: readonly Corner[];
  readonly width: number;
  readonly eave: number;
  readonly rise: number;
}

interface BandRoofColors {
  readonly tile: number;
  readonly ridge: number;
  readonly fascia: number;
  readonly soffit: number;
}

interface Edge {
  readonly from: Corner;
  readonly to: Corner;
  readonly length: number;
  /** Along the edge, and inward. */
  readonly along: Corner;
  readonly inward: Corner;
}

/**
 * Casts a ray toward +x and flips at each edge it crosses, so an odd count means inside. Edges of
 * constant z fail the first test, which keeps the division from meeting bz - az = 0.
 */
function inside([x, z]: Corner, outline: readonly Corner[]): boolean {
  let within = false;
  for (const [k, [ax, az]] of outline.entries()) {
    const [bx, bz] = outline[(k + 1) % outline.length] as Corner;
    if (az > z !== bz > z && x < ((bx - ax) * (z - az)) / (bz - az) + ax) within = !within;
  }
  return within;
}

function edgesOf(outline: readonly Corner[]): Edge[] {
  return outline.map((from, k) => {
    // The last corner joins back to the first, so the outline must not repeat it: an edge of no
    // length would divide by zero below.
    const to = outline[(k + 1) % outline.length] as Corner;
    const length = Math.hypot(to[0] - from[0], to[1] - from[1]);
    const along: Corner = [(to[0] - from[0]) / length, (to[1] - from[1]) / length];
    const normal: Corner = [-along[1], along[0]];
    // Steps 0.02 off the middle of the edge to see whether that side is inside, so the outline may
    // run either way round. From (0, 0) to (4, 0) the probe is (2, 0.02).
    const probe: Corner = [(from[0] + to[0]) / 2 + 0.02 * normal[0], (from[1] + to[1]) / 2 + 0.02 * normal[1]];
    const inward: Corner = inside(probe, outline) ? normal : [-normal[0], -normal[1]];
    return { from, to, length, along, inward };
  });
}

/** Triangles, each turned so that it faces the direction. */
function facing(triangles: readonly (readonly [Point3, Point3, Point3, Point3])[], color: number, m: number) {
  const corners = triangles.flatMap(([a, b, c, toward]) => {
    const [ux, uy, uz] = [b[0] - a[0], b[1] - a[1], b[2] - a[2]];
    const [vx, vy, vz] = [c[0] - a[0], c[1] - a[1], c[2] - a[2]];
    // The cross product of two sides against the wanted direction. When it is negative the
    // triangle faces away, and swapping b and c turns it over.
    const side = (uy * vz - uz * vy) * toward[0] + (uz * vx - ux * vz) * toward[1] + (ux * vy - uy * vx) * toward[2];
    return side >= 0 ? [a, b, c] : [a, c, b];
  });
  const raw = new BufferGeometry();
  raw.setAttribute('position', new BufferAttribute(new Float32Array(corners.flat()), 3));
  return coloredMesh(flatNormals(raw), color, { m });
}

export function bandRoof({ outline, width, eave, rise }: BandRoof, colors: BandRoofColors): BufferGeometry[] {
  const { TILE } = DETAIL_MAT;
  const half = width / 2;
  const edges = edgesOf(outline);
  const before = (k: number) => edges[(k + edges.length - 1) % edges.length] as Edge;
  /** Hips at these corners, valleys at the others. */
  const convex = edges.map(({ along }, k) => along[0] * before(k).inward[0] + along[1] * before(k).inward[1] >= 0);
  const up: Point3 = [0, 1, 0];
  const slopes: [Point3, Point3, Point3, Point3][] = [];
  const fascia: [Point3, Point3, Point3, Point3][] = [];
  const parts: BufferGeometry[] = [];
  const ridges = new Set<string>();
  for (const [k, { from, to, length, along, inward }] of edges.entries()) {
    const next = (k + 1) % edges.length;
    const ridgePoint = (at: Corner, shift: number): Point3 => [
      at[0] + half * inward[0] + shift * along[0],
      eave + rise,
      at[1] + half * inward[1] + shift * along[1],
    ];
    // A hip pulls the ridge's end in by half the width, a valley pushes it out as far. On a 6 by 2
    // outline of width 2, the edge from (0, 0) to (6, 0) gets a ridge from (1, 1) to (5, 1); on
    // the short edges both ends fall on one point, and the slope is a triangle.
    const start = ridgePoint(from, convex[k] ? half : -half);
    const end = ridgePoint(to, convex[next] ? -half : half);
    const [a, b]: Point3[] = [[from[0], eave, from[1]], [to[0], eave, to[1]]] as Point3[]; // biome-ignore format: two eaves
    const [low, high]: Point3[] = [[from[0], eave - 0.1, from[1]], [to[0], eave - 0.1, to[1]]] as Point3[]; // biome-ignore format: two eaves
    const outward: Point3 = [-inward[0], 0, -inward[1]];
    slopes.push([a as Point3, b as Point3, end, up], [a as Point3, end, start, up]);
    fascia.push(
      [a as Point3, b as Point3, high as Point3, outward],
      [a as Point3, high as Point3, low as Point3, outward],
    );
    // The edges on both sides of a range find the same ridge, so its rounded and sorted ends make
    // a key and the bar is laid once. Ridges of no length are skipped.
    const name = [start, end].map((p) => `${p[0].toFixed(2)} ${p[2].toFixed(2)}`).sort().join(); // biome-ignore format: one name
    if (Math.hypot(end[0] - start[0], end[2] - start[2]) > 0.001 && !ridges.has(name)) {
      ridges.add(name);
      parts.push(barBetween(start, end, 0.08, colors.ridge, 6, TILE));
    }
    const hip = convex[k] ? ([0.06, colors.ridge] as const) : ([0.045, shadeColor(colors.ridge, 0.8)] as const);
    // Lays the bar at the edge's first corner only; the next edge adds its own.
    parts.push(barBetween([from[0], eave + 0.01, from[1]], start, hip[0], hip[1], 5, TILE));
    const rolls = Math.max(2, Math.round(length / 0.36));
    // Lifts a roll 0.014 off the tiles, at right angles to the slope. With a rise of 0.6 and a
    // half width of 0.8 that is 0.0084 outward and 0.0112 up.
    const lift = 0.014 / Math.hypot(rise, half);
    for (let j = 0; j < rolls; j++) {
      const s = ((j + 0.5) * length) / rolls;
      // Beside a hip the slope is only as deep as the distance to that corner, so the rolls
      // shorten toward it; a valley does not shorten them. Stubs under 0.096 are dropped.
      const reach = 0.96 * Math.min(half, convex[k] ? s : half, convex[next] ? length - s : half);
      if (reach < 0.096) continue;
      const at = (deep: number): Point3 => [
        from[0] + s * along[0] + deep * inward[0] - lift * rise * inward[0],
        eave + (rise * deep) / half + lift * half,
        from[1] + s * along[1] + deep * inward[1] - lift * rise * inward[1],
      ];
      const color = jitterColor(shadeColor(colors.tile, 1.05), 13 * k + 7 * j, 0.1);
      parts.push(barBetween(at(0), at(reach), 0.034, color, 4, TILE));
    }
  }
  const flat = outline.map(([x, z]) => new Vector2(x, z));
  // Triangulating copes with outlines that bend inward. The soffit lies at eave - 0.1, the lower
  // edge of the fascia, and so closes the roof from below.
  const under = ShapeUtils.triangulateShape(flat, []).map((triangle): [Point3, Point3, Point3, Point3] => {
    const [a, b, c] = triangle.map((i): Point3 => [outline[i]?.[0] ?? 0, eave - 0.1, outline[i]?.[1] ?? 0]);
    return [a as Point3, b as Point3, c as Point3, [0, -1, 0]];
  });
  return [
    facing(slopes, colors.tile, TILE),
    facing(fascia, colors.fascia, 0),
    facing(under, colors.soffit, 0),
    ...parts,
  ];
}
