/*
 * Turns a court's terrain bytes into smooth ground: a corner of the grid takes the mean height of
 * the four cells around it, and those corner heights serve both the point lookup and the mesh.
 * They are worked out once for each terrain array and kept under that array, so terrain changed in
 * place after its first use keeps its old heights; new terrain needs a new array.
 */
import { BufferGeometry, Float32BufferAttribute } from 'three';
import { clamp } from '../../../core/math';
import { COURT_SIDE, T_FLAT } from '../../../core/tables/courtgrid';
import { worldOf } from '../engines/wallplan';

/** How high the court's ground lies: hills swell and bogs sink softly from cell to cell. */

/** By kind of terrain: flat, hill, bog, rock. */
const TERRAIN_HEIGHTS = [0.2, 0.75, 0.08, 0.2] as const;
const CORNERS = COURT_SIDE + 1;

const reliefs = new WeakMap<Uint8Array, Float32Array>();

/** Heights of the cells' corners, row by row. */
function reliefOf(terr: Uint8Array): Float32Array {
  const known = reliefs.get(terr);
  if (known) return known;
  const heights = new Float32Array(CORNERS * CORNERS);
  // Beyond the border the nearest cell is repeated, so corners on the edge also average four
  // values.
  const cell = (x: number, z: number): number =>
    TERRAIN_HEIGHTS[terr[clamp(z, 0, COURT_SIDE - 1) * COURT_SIDE + clamp(x, 0, COURT_SIDE - 1)] ?? T_FLAT] ??
    TERRAIN_HEIGHTS[T_FLAT];
  for (let z = 0; z < CORNERS; z++) {
    for (let x = 0; x < CORNERS; x++) {
      // Two hills and two flat cells around a corner give (0.75 + 0.75 + 0.2 + 0.2) / 4 = 0.475.
      heights[z * CORNERS + x] = (cell(x - 1, z - 1) + cell(x, z - 1) + cell(x - 1, z) + cell(x, z)) / 4;
    }
  }
  reliefs.set(terr, heights);
  return heights;
}

/** At a point of the grid. */
export function landHeight(terr: Uint8Array, x: number, z: number): number {
  const heights = reliefOf(terr);
  // The far edge counts to the last cell with a share of 1; points beyond the grid carry on that
  // border cell's slope.
  const cx = clamp(Math.floor(x), 0, COURT_SIDE - 1);
  const cz = clamp(Math.floor(z), 0, COURT_SIDE - 1);
  const [u, v] = [x - cx, z - cz];
  const at = cz * CORNERS + cx;
  const near = (heights[at] ?? 0) * (1 - u) + (heights[at + 1] ?? 0) * u;
  const far = (heights[at + CORNERS] ?? 0) * (1 - u) + (heights[at + CORNERS + 1] ?? 0) * u;
  return near * (1 - v) + far * v;
}

export function landGeometry(terr: Uint8Array): BufferGeometry {
  const positions: number[] = [];
  const uvs: number[] = [];
  const faces: number[] = [];
  reliefOf(terr).forEach((height, i) => {
    const x = i % CORNERS;
    const z = (i - x) / CORNERS;
    positions.push(worldOf(x), height, worldOf(z));
    uvs.push(x / COURT_SIDE, 1 - z / COURT_SIDE);
    // The last row and column of corners start no cell, so they add no triangles.
    if (x < COURT_SIDE && z < COURT_SIDE) faces.push(i, i + CORNERS, i + 1, i + 1, i + CORNERS, i + CORNERS + 1);
  });
  const geometry = new BufferGeometry()
    .setAttribute('position', new Float32BufferAttribute(positions, 3))
    .setAttribute('uv', new Float32BufferAttribute(uvs, 2))
    .setIndex(faces);
  geometry.computeVertexNormals();
  return geometry;
}
