import { clamp, DEGREE } from '../../core/math';
import type { CityView } from '../city';
import type { ShownBattle } from '../types';

/** Where the camera stands while a battle leads it. */

/** Which way it looks, and how far it sees to the sides, up and down: tangents of the angles from its middle. */
interface Sight {
  readonly yaw: number;
  readonly pitch: number;
  readonly side: number;
  readonly up: number;
  readonly down: number;
}

/** A point on the ground that it looks at, and its distance from there. */
export interface Eye {
  x: number;
  z: number;
  dist: number;
}

/** Finds the place from which everything that it is told of fills the picture. */
export class Frame {
  private readonly sinYaw: number;
  private readonly cosYaw: number;
  private readonly sinPitch: number;
  private readonly cosPitch: number;
  // The outermost of all points so far, as seen from the camera's own place
  private right = Number.NEGATIVE_INFINITY;
  private left = Number.NEGATIVE_INFINITY;
  private top = Number.NEGATIVE_INFINITY;
  private foot = Number.NEGATIVE_INFINITY;

  constructor(private readonly sight: Sight) {
    this.sinYaw = Math.sin(sight.yaw);
    this.cosYaw = Math.cos(sight.yaw);
    this.sinPitch = Math.sin(sight.pitch);
    this.cosPitch = Math.cos(sight.pitch);
  }

  add(x: number, y: number, z: number): void {
    const { sinYaw, cosYaw, sinPitch, cosPitch, sight } = this;
    const near = x * sinYaw + z * cosYaw;
    const across = x * cosYaw - z * sinYaw;
    const high = y * cosPitch - near * sinPitch;
    const deep = -(near * cosPitch + y * sinPitch);
    this.right = Math.max(this.right, across - sight.side * deep);
    this.left = Math.max(this.left, -across - sight.side * deep);
    this.top = Math.max(this.top, high - sight.up * deep);
    this.foot = Math.max(this.foot, -high - sight.down * deep);
  }

  /** Null when there was nothing to show; `zoom` above 1 leaves room around it. */
  look(least: number, most: number, zoom = 1): Eye | null {
    const { right, left, top, foot, sight, sinYaw, cosYaw, sinPitch, cosPitch } = this;
    if (right === Number.NEGATIVE_INFINITY) return null;
    const need = Math.max((right + left) / (2 * sight.side), (top + foot) / (sight.up + sight.down));
    // What lies between the middle of the free part of the picture and the picture's own.
    const tilt = cosPitch / sinPitch;
    const rise = (tilt * (top - foot)) / 2;
    const slope = 1 + (tilt * (sight.down - sight.up)) / 2;
    const dist = clamp(zoom * (rise + slope * need), least, most);
    const back = (dist - rise) / slope;
    const across = (right - left) / 2;
    const high = (top - foot + back * (sight.down - sight.up)) / 2;
    const near = back * cosPitch - high * sinPitch - dist * cosPitch;
    return { x: across * cosYaw + near * sinYaw, z: near * cosYaw - across * sinYaw, dist };
  }
}

// A battle that leads the camera

const NEAREST = 12;
const FARTHEST = 60;
/** Upright a picture is narrow: both squads fill it only from farther away. */
const NARROWEST = 0.45;
/**
 * Shares of the picture that stay free beside and below a battle, and the pixels that its bar takes above; upright that has two
 * lines, and there is height for the numbers that rise from a giant's head.
 */
const FREE = { side: 0.1, down: 0.1, bar: 76, tall: 150 } as const;
/** The picture grows nearer only when the fight has shrunk by this much: it doesn't breathe with every step. */
const SHRUNK = 0.9;
const ROOM = 1.04;

/** As far away as a battle takes the camera, and its lord may go. */
export const farthestLook = ({ camera: { aspect } }: CityView): number => FARTHEST / clamp(aspect, NARROWEST, 1);

function sightOf({ camera, cam, h }: CityView): Sight {
  const up = Math.tan((camera.fov * DEGREE) / 2);
  const bar = Math.min(0.5, (2 * FREE[camera.aspect < 1 ? 'tall' : 'bar']) / Math.max(1, h));
  return {
    yaw: cam.yaw,
    pitch: cam.pitch,
    // A figure is as wide in a narrow picture.
    side: up * camera.aspect * (1 - FREE.side / clamp(camera.aspect, NARROWEST, 1)),
    up: up * (1 - bar),
    down: up * (1 - FREE.down),
  };
}

/** Where a battle wants the camera now: all who fight fill the picture, or it stays with a moment of them. */
export function lookAtShow(view: CityView, show: ShownBattle): Readonly<Eye> {
  const { eye } = view.shows;
  const { zoom = 1, min = 0, close = false } = show.cam ?? {};
  const most = farthestLook(view);
  const frame = new Frame(sightOf(view));
  show.eachSeen((x, y, z) => frame.add(x, y, z));
  if (close) return frame.look(Math.max(NEAREST, zoom * eye.dist, min), most) ?? eye;
  const wanted = frame.look(NEAREST, most, zoom);
  if (!wanted) return eye;
  eye.x = wanted.x;
  eye.z = wanted.z;
  if (wanted.dist > eye.dist || wanted.dist < SHRUNK * eye.dist) eye.dist = ROOM * wanted.dist;
  return eye;
}
