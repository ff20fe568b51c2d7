/*
 * Draws a frame's health bars and ground shadows as three instanced batches of quads. A frame runs
 * begin, then the bar and blob calls, then end, which hands the counts to the meshes and flags
 * their buffers for upload. Two counters hold the next free slots, and a bar takes the same slot
 * in backs and fronts. Set the lean before a frame's bars, as it goes into each matrix when that
 * is written.
 */
import {
  type BufferGeometry,
  Color,
  DynamicDrawUsage,
  Euler,
  type Group,
  InstancedMesh,
  type Material,
  Matrix4,
  MeshBasicMaterial,
  PlaneGeometry,
  Quaternion,
  Vector3,
} from 'three';
import { clamp } from '../../../core/math';
import { blobShadowTexture } from './util';

/** Health bars above the figures and soft shadows below them, each kind drawn at once. Filled anew every frame. */

const BARS = 64;
const BLOBS = 96;
const HERO_BAR = 0x58d860;
const HURT_BAR = 0xe8b030;

/**
 * Scratch values shared by the calls below; setMatrixAt and setColorAt copy the numbers into their
 * buffers, so they can be reused at once.
 */
const matrix = new Matrix4();
const at = new Vector3();
const size = new Vector3();
const colour = new Color();
const level = new Quaternion();

function batch(geometry: BufferGeometry, material: Material, count: number, order: number): InstancedMesh {
  const mesh = new InstancedMesh(geometry, material, count);
  mesh.instanceMatrix.setUsage(DynamicDrawUsage);
  mesh.frustumCulled = false;
  mesh.renderOrder = order;
  mesh.count = 0;
  return mesh;
}

/**
 * Without a depth test, render orders 20 and 21 are what puts the fill over its back.
 */
const overAll = { depthTest: false, depthWrite: false, fog: false, transparent: true } as const;

export class UnitMarks {
  private readonly tilt = new Quaternion();
  private readonly backs = batch(
    new PlaneGeometry(1, 1),
    new MeshBasicMaterial({ color: 0x140c0c, opacity: 0.75, ...overAll }),
    BARS,
    20,
  );
  private readonly fronts = batch(new PlaneGeometry(1, 1), new MeshBasicMaterial(overAll), BARS, 21);
  private readonly blobs = batch(
    new PlaneGeometry(1, 1).rotateX(-Math.PI / 2),
    new MeshBasicMaterial({
      map: blobShadowTexture('rgba(0,0,0,0.5)'),
      transparent: true,
      depthWrite: false,
      polygonOffset: true,
      polygonOffsetFactor: -1,
      polygonOffsetUnits: -1,
    }),
    BLOBS,
    1,
  );
  private bars = 0;
  private spots = 0;

  constructor(group: Group) {
    group.add(this.backs, this.fronts, this.blobs);
    // The first setColorAt creates the colour buffer, which must exist before its usage can be
    // set.
    this.fronts.setColorAt(0, colour.set(HERO_BAR));
    this.fronts.instanceColor?.setUsage(DynamicDrawUsage);
  }

  /** Bars lean back by the camera's elevation, so that they face it. */
  lean(pitch: number): void {
    this.tilt.setFromEuler(new Euler(-pitch, 0, 0));
  }

  begin(): void {
    this.bars = this.spots = 0;
  }

  bar(x: number, y: number, z: number, width: number, share: number, tone: number): void {
    // Bars beyond the 64th in a frame are dropped.
    if (this.bars === BARS) return;
    const i = this.bars++;
    const full = clamp(share, 0, 1);
    this.backs.setMatrixAt(i, matrix.compose(at.set(x, y, z), this.tilt, size.set(width + 0.08, 0.21, 1)));
    // The fill shrinks towards its left end: with width 2 and share 0.25 it is 0.5 wide and its
    // middle moves 0.75 left, so its left edge stays at x - 1.
    at.set(x - (width * (1 - full)) / 2, y, z + 0.01);
    // The minimum keeps an empty bar from scaling its matrix to zero.
    this.fronts.setMatrixAt(i, matrix.compose(at, this.tilt, size.set(Math.max(0.001, width * full), 0.14, 1)));
    this.fronts.setColorAt(i, colour.set(tone === HERO_BAR && full < 0.3 ? HURT_BAR : tone));
  }

  blob(x: number, z: number, width: number): void {
    if (this.spots === BLOBS) return;
    this.blobs.setMatrixAt(this.spots++, matrix.compose(at.set(x, 0.035, z), level, size.set(width, 1, width)));
  }

  end(): void {
    this.backs.count = this.fronts.count = this.bars;
    this.blobs.count = this.spots;
    for (const { instanceMatrix, instanceColor } of [this.backs, this.fronts, this.blobs]) {
      instanceMatrix.needsUpdate = true;
      if (instanceColor) instanceColor.needsUpdate = true;
    }
  }

  dispose(): void {
    for (const mesh of [this.backs, this.fronts, this.blobs]) {
      mesh.geometry.dispose();
      const { map } = mesh.material as MeshBasicMaterial;
      map?.dispose();
      (mesh.material as Material).dispose();
      mesh.dispose();
      mesh.removeFromParent();
    }
  }
}
