import {
  type BufferGeometry,
  type CanvasTexture,
  Color,
  type Frustum,
  Group,
  InstancedMesh,
  type Material,
  type MeshBasicMaterial,
  Object3D,
  type PerspectiveCamera,
  type PointsMaterial,
  type Scene,
  Sphere,
  Vector3,
} from 'three';
import { canvasTexture, radialBlot } from '../../art/drawing/paint';
import type { LandLook } from '../../art/models/landlook';
import type { Point } from '../../core/types/hero';

/** What the builders of the isle share while it is built, and what its pieces get in each frame. */

/** A moment of the isle's life. */
interface IsleMoment {
  readonly dt: number;
  /** Seconds since the isle was built. */
  readonly t: number;
  readonly camera: PerspectiveCamera;
  readonly frustum: Frustum;
  readonly daylight: number;
  /** 0 by day to 1 in deep night. */
  readonly night: number;
}

/** A part of the isle that moves, or that weak devices don't show. */
export interface IslePiece {
  setLow?(low: boolean, ultra: boolean): void;
  update?(now: IsleMoment): void;
  /** Whether something that moves is in view. */
  seen?(frustum: Frustum): boolean;
}

/** Seconds between two steps of what drifts: clouds and islets are so far away that nobody sees one. */
export const DRIFT_STEP = 1 / 15;

/** A part of the isle that only drifts. */
export function drifting(piece: IslePiece): IslePiece {
  // They don't all take their steps in the same frame.
  let at = -DRIFT_STEP * Math.random();
  const update = (now: IsleMoment): void => {
    const dt = now.t - at;
    if (dt < DRIFT_STEP) return;
    at = now.t;
    piece.update?.({ ...now, dt });
  };
  return { ...piece, update };
}

/** Where something stands; without a height, on the ground. */
export interface IsleItem {
  readonly x: number;
  readonly y?: number;
  readonly z: number;
  /** Turn and size. */
  readonly r: number;
  readonly s: number;
  readonly c?: number;
}

/** A floating rock with grass on it. */
export interface Islet {
  readonly geometry: BufferGeometry;
  readonly x: number;
  readonly y: number;
  readonly z: number;
  /** Radius. */
  readonly r: number;
  readonly ph: number;
  readonly ry: number;
  readonly spin: number;
  /** It hides from a camera nearer than this; 0 for never. */
  readonly near: number;
}

const place = new Object3D();
const color = new Color();

export class IsleStage {
  /** Unlit materials that follow the daylight. */
  readonly basics: (MeshBasicMaterial | PointsMaterial)[] = [];
  readonly islets: Islet[] = [];
  readonly spots: Sphere[] = [];
  /** All that lies below the isle's edge: hidden as long as nobody looks over it. */
  readonly deep = new Group();
  /** A soft white dot. */
  readonly dot: CanvasTexture = canvasTexture(64, 64, (pen) =>
    radialBlot(pen, 32, 32, 32, 'rgba(255,255,255,1)', 'rgba(255,255,255,0)'),
  );

  constructor(
    readonly scene: Scene,
    readonly lambert: Material,
    readonly land: LandLook,
    private readonly onInst: (mesh: InstancedMesh) => void,
  ) {
    scene.add(this.deep);
  }

  add<T extends Object3D>(thing: T): T {
    this.scene.add(thing);
    return thing;
  }

  sink<T extends Object3D>(thing: T): T {
    this.deep.add(thing);
    return thing;
  }

  /** Notes what moves along a line, and answers it: spheres of a radius, some metres apart, and one at its end. */
  watch(line: readonly Point[], step: number, y: number, radius: number): readonly Sphere[] {
    const before = this.spots.length;
    const drop = (x: number, z: number): void => {
      this.spots.push(new Sphere(new Vector3(x, y, z), radius));
    };
    let next = 0;
    line.forEach(([x, z], i) => {
      const [px, pz] = line[i - 1] ?? [x, z];
      const length = Math.hypot(x - px, z - pz);
      for (; next < length; next += step) drop(px + ((x - px) * next) / length, pz + ((z - pz) * next) / length);
      next -= length;
      if (i === line.length - 1) drop(x, z);
    });
    return this.spots.slice(before);
  }

  /** One shape whose corners lie where it stands. */
  whole(geometry: BufferGeometry, castShadow: boolean): void {
    this.inst(geometry, [{ x: 0, z: 0, r: 0, s: 1 }], castShadow);
  }

  /** Many of one shape, each in its place; nothing for an empty list. */
  inst(geometry: BufferGeometry, items: readonly IsleItem[], castShadow: boolean): void {
    if (!items.length) return;
    const mesh = new InstancedMesh(geometry, this.lambert, items.length);
    items.forEach(({ x, y = 0, z, r, s, c }, i) => {
      place.position.set(x, y, z);
      place.rotation.set(0, r, 0);
      place.scale.setScalar(s);
      place.updateMatrix();
      mesh.setMatrixAt(i, place.matrix);
      if (c !== undefined) mesh.setColorAt(i, color.set(c));
    });
    mesh.castShadow = castShadow;
    mesh.receiveShadow = true;
    mesh.matrixAutoUpdate = false;
    this.scene.add(mesh);
    this.onInst(mesh);
  }
}
