/*
 * Builds the land in small steps and then shows it. raiseLand shapes the terrain, grows things on
 * it and cuts both into square chunks, each with a fine and a coarse geometry. VoxelIsland wraps
 * these in meshes, and its update picks one of the two for each chunk by the distance of the
 * camera. Heights are read from the terrain and not from the meshes, so they do not depend on what
 * is drawn.
 */
import { BoxGeometry, type BufferGeometry, Group, type InstancedMesh, type Material, Mesh } from 'three';
import type { Spot } from '../../art/models/kit';
import { chunkGeometry } from './chunks';
import { type GlowCube, type Growth, growIsland, type PropBox, shadeGround, shadeSteps } from './growth';
import { GATE_Z, groundAt, shapeTerrain, type Terrain } from './terrain';
import type { Island } from './types';
import { commit, instances, putBox } from './viewkit';

/** The floating island of cubes: the same on every device and at every visit. */

/** A square of the land, as it is drawn near by and from afar, and its middle. */
interface Chunk<Part> {
  /**
   * Exactly one of the two is visible at a time once the meshes exist.
   */
  readonly fine: Part;
  readonly coarse: Part;
  readonly x: number;
  readonly z: number;
}

/** The island's shape, before anything of it is drawn. */
interface Land {
  readonly terrain: Terrain;
  readonly growth: Growth;
  readonly chunks: readonly Chunk<BufferGeometry>[];
  /** Distance from which a chunk is drawn coarsely. */
  readonly far: number;
}

/** Cells across a chunk. */
const CHUNK = { fine: { side: 48, far: 110 }, low: { side: 32, far: 70 } } as const;
/**
 * Passed as the step of the coarse geometry, where the fine one has 1.
 */
const COARSE_STEP = 4;

/** Shapes the land piece by piece: as a whole it would hold up the page. `shaded` paints the shadows that nothing casts. */
export function* raiseLand(low: boolean, shaded = false): Generator<void, Land> {
  const { side, far } = low ? CHUNK.low : CHUNK.fine;
  const terrain = yield* shapeTerrain(low);
  const growth = growIsland(terrain, low);
  if (shaded) {
    shadeGround(terrain, growth);
    yield* shadeSteps(terrain);
  }
  yield;
  const { g, n } = terrain;
  // The land is 2n cells wide; rounding up keeps a last, partly filled row. With n 120 and side 48
  // that makes 5 chunks across.
  const across = Math.ceil((2 * n) / side);
  const props: PropBox[][] = Array.from({ length: across * across }, () => []);
  for (const box of growth.boxes) {
    // From world position to cell to chunk: with g 1, n 120 and side 48, x = 0 is cell 120 and
    // falls in chunk 2.
    const [i, j] = [Math.floor((box.x / g + n) / side), Math.floor((box.z / g + n) / side)];
    // A box whose index lies outside the list is dropped.
    props[i * across + j]?.push(box);
  }
  const chunks: Chunk<BufferGeometry>[] = [];
  for (const [k, own] of props.entries()) {
    // The reverse of the index above: with 5 across and side 48, k = 7 starts at cells 48 and 96,
    // and with g 1 and n 120 its middle is at -48, 0.
    const [i0, j0] = [Math.floor(k / across) * side, (k % across) * side];
    const [x, z] = [(i0 + side / 2 - n) * g, (j0 + side / 2 - n) * g];
    // Half the diagonal of a chunk is about 0.71 of its side, so 0.75 keeps each chunk that
    // reaches within 114 of the centre, even by a corner.
    if (Math.hypot(x, z) > 114 + 0.75 * side * g) continue;
    const fine = chunkGeometry(terrain, { i0, j0, side, props: own, step: 1 });
    // Pausing after each geometry lets the caller spread the work over several frames.
    yield;
    const coarse = chunkGeometry(terrain, { i0, j0, side, props: own, step: COARSE_STEP });
    yield;
    if (fine && coarse) chunks.push({ fine, coarse, x, z });
  }
  return { terrain, growth, chunks, far };
}

export class VoxelIsland implements Island {
  readonly group = new Group();
  readonly gateZ = GATE_Z;
  readonly pits: readonly Spot[];
  readonly trees: readonly Spot[];
  private readonly chunks: readonly Chunk<Mesh>[];
  private readonly glow: InstancedMesh;

  constructor(
    private readonly land: Land,
    ground: Material,
    glow: Material,
    casts: boolean,
  ) {
    this.pits = land.terrain.pits;
    this.trees = land.growth.trees;
    const mesh = (geometry: BufferGeometry): Mesh => {
      const part = new Mesh(geometry, ground);
      part.castShadow = part.receiveShadow = casts;
      // The meshes stay at the origin and their matrices are not recomputed, so moving one later
      // would need an explicit updateMatrix.
      part.matrixAutoUpdate = false;
      this.group.add(part);
      return part;
    };
    this.chunks = land.chunks.map(({ fine, coarse, x, z }) => ({ fine: mesh(fine), coarse: mesh(coarse), x, z }));
    // Until the first update the whole island is shown in its fine form.
    for (const { coarse } of this.chunks) coarse.visible = false;
    this.glow = glowCubes(land.growth.glows, glow);
    this.group.add(this.glow);
  }

  heightAt(x: number, z: number): number {
    return groundAt(this.land.terrain, x, z);
  }

  update(camera: { readonly x: number; readonly y: number; readonly z: number }): void {
    for (const { fine, coarse, x, z } of this.chunks) {
      // Height counts by half: 100 away over the ground and 20 up gives about 100.5, still within
      // 110 and so fine.
      fine.visible = Math.hypot(x - camera.x, z - camera.z, camera.y * 0.5) < this.land.far;
      coarse.visible = !fine.visible;
    }
  }

  /**
   * Frees the geometries and the instanced mesh; the materials were handed in and stay with
   * whoever made them.
   */
  dispose(): void {
    for (const { fine, coarse } of this.chunks) {
      fine.geometry.dispose();
      coarse.geometry.dispose();
    }
    this.glow.geometry.dispose();
    this.glow.dispose();
  }
}

function glowCubes(cubes: readonly GlowCube[], material: Material): InstancedMesh {
  const mesh = instances(new BoxGeometry(1, 1, 1), material, cubes.length);
  for (const [slot, [x, y, z, size, color]] of cubes.entries()) putBox(mesh, slot, x, y, z, size, size, size, color);
  commit(mesh, cubes.length);
  return mesh;
}
