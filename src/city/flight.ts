import type { Stand } from './camera';
import type { CityView } from './city';

/** Flights of the camera from one view of the land to another. */

export interface CameraPose {
  readonly x: number;
  readonly z: number;
  readonly dist: number;
  readonly yaw: number;
  readonly pitch: number;
}

export interface CameraMove {
  readonly from: CameraPose;
  readonly to: CameraPose;
  /** The flight bends toward it. */
  readonly via?: CameraPose;
  /** Fast at first, then slower. */
  readonly ease?: 'out';
}

type Camera = Pick<Stand, 'target' | 'dist' | 'yaw' | 'pitch'>;

export const cameraPose = ({ cam: { target, dist, yaw, pitch } }: { readonly cam: Camera }): CameraPose => ({
  x: target.x,
  z: target.z,
  dist,
  yaw,
  pitch,
});

export function setCamera(view: CityView, { x, z, dist, yaw, pitch }: CameraPose): void {
  const { cam } = view;
  cam.target.x = x;
  cam.target.z = z;
  cam.dist = dist;
  cam.yaw = yaw;
  cam.pitch = pitch;
}

/** Where the camera is after a part of the flight. */
export function poseAt({ from, via, to, ease }: CameraMove, f: number): CameraPose {
  if (via) return poseAt({ from: poseAt({ from, to: via }, f), to: poseAt({ from: via, to }, f) }, f);
  const k = ease === 'out' ? 1 - (1 - f) ** 2.2 : f * f * (3 - 2 * f);
  const mix = (a: number, b: number): number => a + (b - a) * k;
  return {
    x: mix(from.x, to.x),
    z: mix(from.z, to.z),
    dist: mix(from.dist, to.dist),
    yaw: mix(from.yaw, to.yaw),
    pitch: mix(from.pitch, to.pitch),
  };
}
