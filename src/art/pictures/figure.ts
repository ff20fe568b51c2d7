import {
  type BufferGeometry,
  DirectionalLight,
  Group,
  HemisphereLight,
  Mesh,
  type Object3D,
  PerspectiveCamera,
  Scene,
  Vector3,
} from 'three';
import { CLASS_BY_ID } from '../../core/tables/classes';
import { buildHeroGeometry } from '../models/heroes/assembly';
import { handHeight, SHEET_YAW, weaponReach } from '../models/heroes/poses';
import { weaponGeometry } from '../models/heroes/weapons';
import { figureMaterial } from '../models/herolook';

/**
 * A hero outside the city, as he stands on his sheet. The painter draws him at rest, the page while he turns under the
 * finger, and both see the same.
 */

const SUN_COLOR = 0xfff0d8;
const SUN = new Vector3(2.5, 4, 3);
const SKY_COLOR = 0xcfe0ff;
const GROUND_COLOR = 0x6a5238;

let shared: ReturnType<typeof figureMaterial> | undefined;
const material = (): ReturnType<typeof figureMaterial> =>
  (shared ??= figureMaterial(SUN_COLOR, GROUND_COLOR, 1, SUN.clone().normalize()));

/** His body with the weapon in his hand; nothing for a class that doesn't exist. */
export function armedBody(cls: string, skin: string, sex: string): Mesh | null {
  const kind = CLASS_BY_ID[cls];
  if (!kind) return null;
  const { weapon, attack, color, body: shape } = kind;
  const body = new Mesh(buildHeroGeometry(cls, color, shape, sex === 'f', skin || null), material());
  const held = new Mesh(weaponGeometry(weapon), material());
  held.position.set(0.25, handHeight(shape), 0.45);
  held.scale.setScalar(weaponReach(weapon, attack));
  if (attack === 'melee') held.rotation.set(0, 0.4, 0.2);
  body.add(held);
  return body;
}

// Framing

/** All corners of an object in the world, a flat list x, y, z. */
function cornersOf(object: Object3D): Float32Array {
  const meshes: Mesh[] = [];
  object.traverse((part) => {
    if (part instanceof Mesh) meshes.push(part);
  });
  const count = meshes.reduce((sum, { geometry }) => sum + geometry.getAttribute('position').count, 0);
  const corners = new Float32Array(3 * count);
  const corner = new Vector3();
  let at = 0;
  for (const { geometry, matrixWorld } of meshes) {
    const positions = geometry.getAttribute('position');
    for (let i = 0; i < positions.count; i++, at += 3) {
      corner.fromBufferAttribute(positions, i).applyMatrix4(matrixWorld).toArray(corners, at);
    }
  }
  return corners;
}

const CENTRE_STEPS = 48;

/** The middle of the smallest circle around the corners, seen from above: each step goes towards the farthest one. */
function turningAxis(corners: Float32Array): [x: number, z: number] {
  const count = corners.length / 3;
  let [x, z] = [0, 0];
  for (let i = 0; i < corners.length; i += 3) {
    x += (corners[i] as number) / count;
    z += (corners[i + 2] as number) / count;
  }
  for (let step = 1; step <= CENTRE_STEPS; step++) {
    let far = 0;
    let most = -1;
    for (let i = 0; i < corners.length; i += 3) {
      const distance = ((corners[i] as number) - x) ** 2 + ((corners[i + 2] as number) - z) ** 2;
      if (distance > most) [far, most] = [i, distance];
    }
    x += ((corners[far] as number) - x) / (step + 1);
    z += ((corners[far + 2] as number) - z) / (step + 1);
  }
  return [x, z];
}

const BANDS = 40;
const BAND_POINTS = 24;

/** How far the figure reaches from its axis at each height. */
function radiusProfile(corners: Float32Array, [x, z]: readonly [number, number], low: number, high: number): number[] {
  const radii = new Array<number>(BANDS + 1).fill(0);
  for (let i = 0; i < corners.length; i += 3) {
    const band = Math.floor((((corners[i + 1] as number) - low) / (high - low)) * BANDS);
    const radius = Math.hypot((corners[i] as number) - x, (corners[i + 2] as number) - z);
    for (const near of [band, Math.min(BANDS, band + 1)]) radii[near] = Math.max(radii[near] ?? 0, radius);
  }
  return radii;
}

/** Puts an object on its own axis and lets it fill the camera's picture, however it is turned. */
function frameFigure(camera: PerspectiveCamera, object: Object3D): void {
  object.position.set(0, 0, 0);
  camera.updateMatrixWorld(true);
  object.updateMatrixWorld(true);
  const corners = cornersOf(object);
  let [low, high] = [Number.POSITIVE_INFINITY, Number.NEGATIVE_INFINITY];
  for (let i = 1; i < corners.length; i += 3) {
    low = Math.min(low, corners[i] as number);
    high = Math.max(high, corners[i] as number);
  }
  if (!(high > low)) return;
  const axis = turningAxis(corners);
  object.position.set(-axis[0], 0, -axis[1]);

  const point = new Vector3();
  let [side, bottom, top] = [0, Number.POSITIVE_INFINITY, Number.NEGATIVE_INFINITY];
  radiusProfile(corners, axis, low, high).forEach((radius, band) => {
    const y = low + ((high - low) * band) / BANDS;
    for (let i = 0; i < BAND_POINTS; i++) {
      const angle = (2 * Math.PI * i) / BAND_POINTS;
      point.set(radius * Math.cos(angle), y, radius * Math.sin(angle)).project(camera);
      side = Math.max(side, Math.abs(point.x));
      bottom = Math.min(bottom, point.y);
      top = Math.max(top, point.y);
    }
  });
  const size = Math.max(2 * side, top - bottom) * 1.04;
  const upper = bottom - 0.02 * size + size;
  const half = size / 2;
  camera.setViewOffset(1000, 1000, ((1 - half) / 2) * 1000, ((1 - upper) / 2) * 1000, half * 1000, half * 1000);
}

// The figure

export interface Figure {
  readonly scene: Scene;
  readonly camera: PerspectiveCamera;
  readonly turntable: Group;
}

export function makeFigure(cls = '', skin = '', sex = ''): Figure | null {
  const body = armedBody(cls, skin, sex);
  if (!body) return null;
  const sun = new DirectionalLight(SUN_COLOR, 2.4);
  sun.position.copy(SUN);
  const camera = new PerspectiveCamera(24, 1, 0.1, 30);
  camera.position.set(0, 1.7, 6.4);
  camera.lookAt(0, 0.95, 0);
  frameFigure(camera, body);
  const turntable = new Group().add(body);
  turntable.rotation.y = SHEET_YAW;
  const scene = new Scene().add(new HemisphereLight(SKY_COLOR, GROUND_COLOR, 1.7), sun, turntable);
  return { scene, camera, turntable };
}

/** Gives back what its shapes took. */
export function dispose(model: Object3D): void {
  model.traverse((part) => {
    if (part instanceof Mesh) (part.geometry as BufferGeometry).dispose();
  });
}
