import type { HeroClass } from '../core/classes';
import { encodeStride, walkPose } from '../models/heroes/poses';
import type { CityView } from './city';
import type { HeroFigure } from './types';

/** Poses a hero's figure for one frame: as much of a walk as he moves. */
export function poseHero(
  view: CityView,
  figure: HeroFigure,
  _cls: HeroClass,
  moving: boolean,
  dt: number,
  _id: number,
): void {
  figure.stride += ((moving ? 1 : 0) - figure.stride) * Math.min(1, 8 * dt);
  figure.group.rotation.y = figure.face;
  walkPose(figure.body, figure.walk, figure.stride);
  encodeStride(figure.body, figure.stride, view.heroFx);
}
