import { fastAtan2 } from '../../core/math';

/** Turns a hero or a monster toward a point. A heading of 0 looks along +x, a quarter turn along -z. */
export function facePoint(body: { x: number; z: number; face: number }, x: number, z: number): void {
  body.face = fastAtan2(body.z - z, x - body.x);
}
