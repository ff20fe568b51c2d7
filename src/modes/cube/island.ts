import { BoxGeometry, Group, type InstancedMesh, type Material, Mesh } from 'three';
import { type ChunkPlan, chunkGeometry } from './chunks';
import { type GlowCube, type Growth, growIsland, type PropBox } from './growth';
import { GATE_Z, groundAt, shapeTerrain, type Terrain } from './terrain';
import type { Island, Xz } from './types';
import { commit, instances, putBox } from './viewkit';

/** The floating island of cubes: the same on every device and at every visit. */

interface Chunk {
  readonly fine: Mesh;
  readonly coarse: Mesh;
  readonly x: number;
  readonly z: number;
}

/** Cells across a chunk, and the distance from which it is drawn coarsely. */
const CHUNK = { fine: { side: 48, lod: 110 }, low: { side: 32, lod: 70 } } as const;
const COARSE_STEP = 4;

export class VoxelIsland implements Island {
  readonly group = new Group();
  readonly gateZ = GATE_Z;
  readonly pits: readonly Xz[];
  readonly trees: readonly Xz[];
  private readonly land: Terrain;
  private readonly chunks: Chunk[] = [];
  private readonly lodD: number;
  private readonly glow: InstancedMesh;

  constructor(
    low: boolean,
    private readonly ground: Material,
    glow: Material,
    private readonly cast: boolean,
  ) {
    const { side, lod } = low ? CHUNK.low : CHUNK.fine;
    this.lodD = lod;
    this.land = shapeTerrain(low);
    this.pits = this.land.pits;
    const growth = growIsland(this.land, low);
    this.trees = growth.trees;
    this.makeChunks(side, growth);
    this.glow = glowCubes(growth.glows, glow);
    this.group.add(this.glow);
  }

  heightAt(x: number, z: number): number {
    return groundAt(this.land, x, z);
  }

  update(camera: { readonly x: number; readonly y: number; readonly z: number }): void {
    for (const { fine, coarse, x, z } of this.chunks) {
      fine.visible = Math.hypot(x - camera.x, z - camera.z, camera.y * 0.5) < this.lodD;
      coarse.visible = !fine.visible;
    }
  }

  dispose(): void {
    for (const { fine, coarse } of this.chunks) {
      fine.geometry.dispose();
      coarse.geometry.dispose();
    }
    this.glow.geometry.dispose();
    this.glow.dispose();
  }

  private makeChunks(side: number, { boxes }: Growth): void {
    const { g, n } = this.land;
    const across = Math.ceil((2 * n) / side);
    const props: PropBox[][] = Array.from({ length: across * across }, () => []);
    for (const box of boxes) {
      const [i, j] = [Math.floor((box.x / g + n) / side), Math.floor((box.z / g + n) / side)];
      props[i * across + j]?.push(box);
    }
    for (const [k, own] of props.entries()) {
      const [i0, j0] = [Math.floor(k / across) * side, (k % across) * side];
      const [x, z] = [(i0 + side / 2 - n) * g, (j0 + side / 2 - n) * g];
      if (Math.hypot(x, z) > 114 + 0.75 * side * g) continue;
      const plan = { i0, j0, side, props: own };
      const fine = this.makeMesh({ ...plan, step: 1 });
      const coarse = this.makeMesh({ ...plan, step: COARSE_STEP });
      if (!fine || !coarse) continue;
      coarse.visible = false;
      this.group.add(fine, coarse);
      this.chunks.push({ fine, coarse, x, z });
    }
  }

  private makeMesh(plan: ChunkPlan): Mesh | null {
    const geometry = chunkGeometry(this.land, plan);
    if (!geometry) return null;
    const mesh = new Mesh(geometry, this.ground);
    mesh.castShadow = mesh.receiveShadow = this.cast;
    mesh.matrixAutoUpdate = false;
    return mesh;
  }
}

function glowCubes(cubes: readonly GlowCube[], material: Material): InstancedMesh {
  const mesh = instances(new BoxGeometry(1, 1, 1), material, cubes.length);
  for (const [slot, [x, y, z, size, color]] of cubes.entries()) putBox(mesh, slot, x, y, z, size, size, size, color);
  commit(mesh, cubes.length);
  return mesh;
}
