import { type PerspectiveCamera, Vector3 } from 'three';

/** A rectangle of ground. */
export interface RainBox {
  x0: number;
  x1: number;
  z0: number;
  z1: number;
}

/** Corners of the screen, and the middles of its sides, where a view cut off at a distance bulges. */
const SAMPLES = [[-1, -1], [1, -1], [-1, 1], [1, 1], [0, 1], [0, -1], [-1, 0], [1, 0]] as const; // biome-ignore format: points
const LEAST_HALF = 12;

const ray = new Vector3();

function include(box: RainBox, x: number, z: number): void {
  box.x0 = Math.min(box.x0, x);
  box.x1 = Math.max(box.x1, x);
  box.z0 = Math.min(box.z0, z);
  box.z1 = Math.max(box.z1, z);
}

/** The ground under what the camera sees of a layer of rain that high, up to a distance. */
export function rainFootprint(
  camera: PerspectiveCamera,
  maxDistance: number,
  height: number,
  scale: number,
  box: RainBox,
): void {
  box.x0 = box.z0 = Number.POSITIVE_INFINITY;
  box.x1 = box.z1 = Number.NEGATIVE_INFINITY;
  const { x, y, z } = camera.position;
  for (const [sx, sy] of SAMPLES) {
    ray.set(sx, sy, 0.5).unproject(camera).sub(camera.position).normalize();
    const most = maxDistance / (Math.hypot(ray.x, ray.z) || 1e-6);
    for (let plane = 0; plane <= height; plane += height || 1) {
      const way = y <= plane ? 0 : Math.min(most, ray.y < -1e-4 ? (plane - y) / ray.y : Number.POSITIVE_INFINITY);
      include(box, x + ray.x * way, z + ray.z * way);
    }
  }
  const least = LEAST_HALF * scale;
  const [cx, cz] = [(box.x0 + box.x1) / 2, (box.z0 + box.z1) / 2];
  if (box.x1 - box.x0 < 2 * least) [box.x0, box.x1] = [cx - least, cx + least];
  if (box.z1 - box.z0 < 2 * least) [box.z0, box.z1] = [cz - least, cz + least];
}
