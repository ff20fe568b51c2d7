/*
 * Builds the ground of a keep as two meshes from one outline: a flat textured top at height 0, and
 * a shell of coloured rings that narrows to a point below. Both take the same rim, so the first
 * fold meets the edge of the top without a gap. The work pauses between the two, and neither joins
 * the world's root until both are done.
 */
import { BufferGeometry, Float32BufferAttribute, Mesh, MeshLambertMaterial } from 'three';
import type { Point3 } from '../../art/models/kit';
import type { Rgb } from '../../core/color';
import { KEEP_WORLD_THEMES } from '../../core/tables/keepcolors';
import { boxOf, type GroundBox, rimOf } from './ground';
import { hash01, KeepMeshBuilder, scaleColour, toColour } from './meshbuilder';
import type { KeepWorld } from './world';

/** The floating isle below a keep: its painted top and the rock that hangs from it. */

const SOIL: Rgb = [132, 104, 72];

/** The rim folds over in three exact rings; below them rough rock, at first so steep that it is seen from above. */
const FOLDS = [
  [0, 1],
  [-1.6, 1.012],
  [-4.5, 0.985],
] as const;
/**
 * Heights here are shares of the rock's depth, while those in FOLDS are plain units; the second
 * number scales the rim in both.
 */
const ROCKS = [
  [-0.09, 0.99],
  [-0.2, 0.97],
  [-0.34, 0.84],
  [-0.46, 0.5],
] as const;

const CRAGS = 32;

function topOf(rim: readonly (readonly [number, number])[], { minX, minZ, maxX, maxZ }: GroundBox): BufferGeometry {
  const position: number[] = [];
  const uv: number[] = [];
  const put = (x: number, z: number): void => {
    position.push(x, 0, z);
    uv.push((x - minX) / (maxX - minX), 1 - (z - minZ) / (maxZ - minZ));
  };
  rim.forEach(([x, z], i) => {
    const [nx, nz] = rim[(i + 1) % rim.length] as readonly [number, number];
    // Centre, next, current: on a rim that turns from x toward z this order makes the face look
    // up.
    put(0, 0);
    put(nx, nz);
    put(x, z);
  });
  const top = new BufferGeometry();
  top.setAttribute('position', new Float32BufferAttribute(position, 3));
  top.setAttribute('uv', new Float32BufferAttribute(uv, 2));
  top.computeVertexNormals();
  return top;
}

function rockOf({ k, R }: KeepWorld, rim: readonly (readonly [number, number])[]): BufferGeometry {
  const { grass, rock } = KEEP_WORLD_THEMES[k];
  const depth = 0.62 * R;
  const [turf, stone] = [toColour(grass), toColour(rock)];
  const bands: readonly Rgb[] = [
    scaleColour(turf, 0.85),
    toColour(SOIL),
    ...[1.05, 0.92, 0.8, 0.66].map((share) => scaleColour(stone, share)),
  ];
  const at = ([x, z]: readonly [number, number], y: number, s: number): Point3 => [x * s, y, z * s];
  // Crags as wide as a few points of the rim: one point alone would be a thorn.
  const wide = rim.length / CRAGS;
  // Runs evenly from one crag's chance value to the next. With 128 points a crag is 4 wide, so
  // point 6 lies halfway between crags 1 and 2; the modulo leads the last crag back to the first,
  // which leaves no seam.
  const rough = (i: number, seed: number): number => {
    const crag = Math.floor(i / wide);
    const of = (n: number): number => hash01(7.1 * (n % CRAGS) + seed);
    return of(crag) + (of(crag + 1) - of(crag)) * (i / wide - crag);
  };
  const rings: Point3[][] = [
    ...FOLDS.map(([y, s]) => rim.map((point) => at(point, y, s))),
    ...ROCKS.map(([y, s], j) => {
      const n = j + FOLDS.length;
      return rim.map((point, i) => {
        // The shift is at most 0.025 of the depth either way, and rock rings lie at least 0.11
        // apart, so they can't cross.
        const high = (y + 0.05 * (rough(i, n) - 0.5)) * depth;
        return at(point, high, s * (0.93 + 0.14 * rough(i, 3.3 * n)));
      });
    }),
  ];
  const builder = new KeepMeshBuilder();
  const corner = (ring: number, i: number): Point3 => (rings[ring] as Point3[])[i % rim.length] as Point3;
  // Band b spans rings b and b + 1, so the bands must be one fewer than the rings: here 6 and 7.
  bands.forEach((band, b) => {
    for (let i = 0; i < rim.length; i++) {
      const tone = scaleColour(band, 0.9 + 0.2 * hash01(1.3 * i + 9.1 * b));
      builder.quad(corner(b + 1, i), corner(b, i), corner(b, i + 1), corner(b + 1, i + 1), tone);
    }
  });
  const last = rings.length - 1;
  const tip = scaleColour(stone, 0.66 * 0.85);
  for (let i = 0; i < rim.length; i++) builder.tri(corner(last, i), corner(last, i + 1), [0, -0.62 * depth, 0], tip);
  return builder.build();
}

export function* buildIsle(world: KeepWorld, low: boolean): Generator<void> {
  const rim = rimOf(world, low);
  const top = new Mesh(topOf(rim, boxOf(rim)), world.turf);
  top.receiveShadow = true;
  yield;
  const rock = new Mesh(rockOf(world, rim), new MeshLambertMaterial({ vertexColors: true }));
  // Both stay at the origin; moving one later would need a call of updateMatrix().
  for (const mesh of [top, rock]) mesh.matrixAutoUpdate = false;
  world.root.add(top, rock);
}
