import {
  AdditiveBlending,
  type BufferGeometry,
  type Camera,
  CanvasTexture,
  Euler,
  type Group,
  type InstancedMesh,
  Matrix4,
  Mesh,
  MeshBasicMaterial,
  PlaneGeometry,
  type PointLight,
  Quaternion,
  type Texture,
  Vector3,
} from 'three';
import { RIGHT_ANGLE } from '../models/kit';

/** What bosses bring with them: the mist and the shadow under them, things that circle them, and their light. */

const SIZE = 128;
const RADII = { core: 8, edge: 64 } as const;

let texture: Texture | null = null;

function mistTexture(): Texture {
  if (texture) return texture;
  // A painter beside the page has no document.
  const canvas = typeof document === 'undefined' ? new OffscreenCanvas(SIZE, SIZE) : document.createElement('canvas');
  canvas.width = canvas.height = SIZE;
  const pen = canvas.getContext('2d') as CanvasRenderingContext2D | OffscreenCanvasRenderingContext2D | null;
  if (pen) {
    const middle = SIZE / 2;
    const ring = pen.createRadialGradient(middle, middle, RADII.core, middle, middle, RADII.edge);
    const stops = [
      [0, 0.15],
      [0.55, 0.75],
      [0.7, 0.45],
      [1, 0],
    ] as const;
    for (const [at, alpha] of stops) ring.addColorStop(at, `rgba(255,255,255,${alpha})`);
    pen.fillStyle = ring;
    pen.fillRect(0, 0, SIZE, SIZE);
    for (let i = 0; i < 40; i++) {
      const a = 2 * Math.PI * Math.random();
      const far = 30 + 28 * Math.random();
      pen.fillStyle = `rgba(255,255,255,${0.1 + 0.2 * Math.random()})`;
      pen.beginPath();
      pen.arc(middle + far * Math.cos(a), middle + far * Math.sin(a), 4 + 8 * Math.random(), 0, 2 * Math.PI);
      pen.fill();
    }
  }
  texture = new CanvasTexture(canvas);
  return texture;
}

type GlowMesh = Mesh<BufferGeometry, MeshBasicMaterial>;

const square = new PlaneGeometry(1, 1).rotateX(-RIGHT_ANGLE);

export function mistMesh(color: number, opacity: number, size: number): GlowMesh {
  const look = { map: mistTexture(), color, opacity, transparent: true, blending: AdditiveBlending, depthWrite: false };
  const mist = new Mesh(square, new MeshBasicMaterial(look));
  mist.scale.setScalar(size);
  mist.position.y = 0.08;
  return mist;
}

export function shadowDisc(geometry: BufferGeometry, size: number): GlowMesh {
  const look = { color: 0, opacity: 0.4, transparent: true, depthWrite: false };
  const disc = new Mesh(geometry, new MeshBasicMaterial(look));
  disc.scale.setScalar(size);
  disc.position.y = 0.03;
  return disc;
}

const matrix = new Matrix4();
const at = new Vector3();
const turn = new Quaternion();
const size = new Vector3();
const euler = new Euler();

/** Puts one of many in its place. */
export function placeOne(
  all: InstancedMesh,
  i: number,
  x: number,
  y: number,
  z: number,
  turns: readonly number[],
  s: number,
  sy = s,
) {
  const [rx = 0, ry = 0, rz = 0] = turns;
  turn.setFromEuler(euler.set(rx, ry, rz, 'YXZ'));
  all.setMatrixAt(i, matrix.compose(at.set(x, y, z), turn, size.set(s, sy, s)));
  all.instanceMatrix.needsUpdate = true;
}

/** Where each of many is. */
export function placesOf(all: InstancedMesh): { x: number; y: number; z: number }[] {
  return Array.from({ length: all.count }, (_, i) => {
    all.getMatrixAt(i, matrix);
    const { x, y, z } = at.setFromMatrixPosition(matrix);
    return { x, y, z };
  });
}

const world = new Vector3();

/** Keeps a boss's light between it and who looks at it. */
export function lightFromViewer(boss: Group, lamp: PointLight, camera: Camera, height: number): void {
  boss.getWorldPosition(world);
  at.setFromMatrixPosition(camera.matrixWorld).sub(world).setY(0).normalize().multiplyScalar(3);
  lamp.position.copy(boss.worldToLocal(at.add(world).setY(world.y + height)));
}
