import {
  DoubleSide,
  type Material,
  Mesh,
  MeshBasicMaterial,
  MeshLambertMaterial,
  type Object3D,
  type Vector3,
} from 'three';
import { withDetail } from '../../art/models/detail';
import type { Rgb } from '../../core/color';
import { type KeepTheme, WOOD_COLOR } from '../../core/tables/keepcolors';
import { touch } from '../../settings/gfx';
import { KeepMeshBuilder, scaleColour, toColour } from './meshbuilder';
import { softlyShaded } from './softshade';
import type { KeepSpace } from './space';
import { courtSpots, type KeepSpot } from './spots';

/** What the ornament of a keep is made of, and where it goes: to the walls, into the light, to the banners or nearby. */

const DARK: Rgb = [34, 28, 26];
const IRON: Rgb = [58, 54, 52];
const FLAME: Rgb = [255, 150, 52];
const CORE: Rgb = [255, 236, 150];
/** Banners take their colour from the owner. */
export const CLOTH: Rgb = [1, 1, 1];

/** A keep is built of larger blocks than a house: each of their rows is a metre high. */
const ROWS = 0.65;
export const stoneMaterial = (): MeshLambertMaterial =>
  softlyShaded(withDetail(new MeshLambertMaterial({ vertexColors: true }), ROWS));

/** Lighter and warmer than on the map, as joints and shade take some of it: the walls look sunlit. */
export const stoneOf = ({ stone: [r, g, b] }: KeepTheme): Rgb => toColour([1.22 * r, 1.21 * g, 1.17 * b]);

/** Small ornament is hidden from farther away. */
const NEAR = touch ? 85 : 120;
const SECTORS = 12;
/** So far around its fight the outer court is seen from near. */
const COURT = 44;

interface NearChunk {
  readonly m: Mesh;
  readonly c: Vector3;
  readonly r: number;
}
export interface KeepDeco {
  /** Flames and lit windows; null when there are none. */
  readonly glowMat: MeshBasicMaterial | null;
  readonly near: readonly NearChunk[];
}

/** A point so far along a length and across it. */
export type Frame = (u: number, v: number) => [x: number, z: number];
export const frameAt =
  (x: number, z: number, ca: number, sa: number): Frame =>
  (u, v) => [x + u * ca - v * sa, z + u * sa + v * ca];

export class KeepPieceBuilder {
  readonly glow = new KeepMeshBuilder();
  readonly cloth = new KeepMeshBuilder();
  readonly stone: Rgb;
  readonly top: Rgb;
  readonly trim: Rgb;
  readonly glowC: Rgb;
  readonly wood = toColour(WOOD_COLOR);
  readonly dark = toColour(DARK);
  readonly iron = toColour(IRON);
  private readonly flame = toColour(FLAME);
  private readonly core = toColour(CORE);
  private readonly chunks = new Map<number, KeepMeshBuilder>();
  private readonly courts: readonly KeepSpot[];

  constructor(
    readonly H: KeepSpace,
    readonly T: KeepTheme,
    readonly base: KeepMeshBuilder,
  ) {
    this.courts = courtSpots(H);
    this.stone = stoneOf(T);
    this.top = toColour(T.top);
    this.trim = toColour(T.trim);
    this.glowC = toColour(T.glow);
  }

  /** For what only those see who stand there: one piece around the hall, and two rings of twelve. */
  near(x: number, z: number): KeepMeshBuilder {
    const { f, a } = this.H.frac(x, z);
    const turn = a / (2 * Math.PI);
    const sector = Math.floor(SECTORS * (turn - Math.floor(turn))) % SECTORS;
    const key = f < 0.3 ? 0 : (f < 0.62 ? 1 : 2) * SECTORS + sector;
    const known = this.chunks.get(key);
    if (known) return known;
    const chunk = new KeepMeshBuilder();
    this.chunks.set(key, chunk);
    return chunk;
  }

  /** Whether something stands at the edge of the outer court's fight, where it is looked at the longest. */
  beside(x: number, z: number): boolean {
    return this.courts.some((at) => Math.hypot(at.x - x, at.z - z) < COURT);
  }

  fire(x: number, y: number, z: number, s = 1): void {
    this.glow.gem(x, y + 0.25 * s, z, 0.32 * s, 0.6 * s, this.flame, 4, 0.22 * s, 0.4);
    this.glow.gem(x, y + 0.2 * s, z, 0.17 * s, 0.38 * s, this.core, 4, 0.14 * s, 0.4);
  }

  brazier(x: number, z: number, y: number): void {
    const { base, iron } = this;
    base.cyl(x, z, 0.5, y, 0.5, scaleColour(this.stone, 0.9), 6, this.top);
    base.cyl(x, z, 0.18, y + 0.5, 0.9, iron, 5);
    base.frustum(x, z, 0.3, 0.75, y + 1.35, 0.45, iron, 8);
    this.fire(x, y + 1.75, z, 1.25);
  }

  finial(x: number, y: number, z: number, s = 1): void {
    this.base.gem(x, y + 0.35 * s, z, 0.32 * s, 0.35 * s, this.trim, 6, 0.3 * s);
    this.base.cone(x, z, 0.1 * s, y + 0.7 * s, 1.1 * s, this.trim, 4);
  }

  /** Puts into the scene what isn't part of the walls, piece by piece. */
  *finish(root: Object3D, clothMaterial: Material): Generator<void, KeepDeco> {
    function* add(builder: KeepMeshBuilder, material: Material, lit: boolean): Generator<void, Mesh | null> {
      if (builder.empty) return null;
      const mesh = new Mesh(yield* builder.raise(), material);
      mesh.matrixAutoUpdate = false;
      mesh.receiveShadow = lit;
      root.add(mesh);
      return mesh;
    }
    const glowMat = new MeshBasicMaterial({ vertexColors: true, side: DoubleSide });
    const glowing = yield* add(this.glow, glowMat, false);
    yield* add(this.cloth, clothMaterial, true);
    const solid = new MeshLambertMaterial({ vertexColors: true });
    const near: NearChunk[] = [];
    for (const chunk of this.chunks.values()) {
      const m = yield* add(chunk, solid, true);
      const sphere = m?.geometry.boundingSphere;
      if (m && sphere) near.push({ m, c: sphere.center, r: sphere.radius });
    }
    return { glowMat: glowing && glowMat, near };
  }
}

/** Shows the small ornament around the camera and hides the rest. */
export function showNear(near: readonly NearChunk[], camera: Vector3): void {
  for (const { m, c, r } of near) m.visible = camera.distanceTo(c) - r < NEAR;
}
