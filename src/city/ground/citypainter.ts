import { growLawn } from '../../art/drawing/lawn';
import { canvasPen } from '../../art/drawing/paint';
import { CITY_RADII, isDistrictSlot, isRealmSlot, isWallSlot } from '../../core/map/layout';
import type { World } from '../../core/tables/zones';
import { paintCityGround, paintGroundMask } from './groundpaint';
import type { RoadLook } from './pictureforms';
import type { GroundPen } from './roads';

/** The picture of the ground inside the wall, and the mask that tells its shader what is road and what is paved. */

/** Half the side of both, in metres. */
export const CITY_HALF = CITY_RADII.wallR + 4;
const CITY_PIXELS = 2048;
const MASK_PIXELS = 1024;
/** Half the side of a plot's paved square. */
const PLOT_PAD = 2.8;

/** A square canvas over the city, and how to draw onto it. */
function cityPen(pixels: number): GroundPen {
  const k = pixels / (2 * CITY_HALF);
  return { g: canvasPen(pixels), k, px: (metres) => (metres + CITY_HALF) * k };
}

export class CityPainter {
  readonly ground = cityPen(CITY_PIXELS);
  private readonly job;
  private lawn: HTMLCanvasElement | null = null;

  constructor(
    private readonly city: World['city'],
    realm: boolean,
  ) {
    this.job = {
      out: CITY_RADII.wallR + 1,
      realm,
      plotPad: PLOT_PAD,
      paved: (slot: number): boolean =>
        slot !== 0 && !isWallSlot(slot) && !isDistrictSlot(slot) && (realm || !isRealmSlot(slot)),
    };
  }

  /** `district`: the outer one is open. */
  *paint(road: RoadLook, district: boolean): Generator<void> {
    const { city, ground, job } = this;
    this.lawn ??= yield* growLawn(city, CITY_HALF, 512, job.realm ? 31 : 13);
    yield* paintCityGround({ ...ground, ...job, city, lawn: this.lawn, half: CITY_HALF, district, road });
  }

  /** Paints over the last one, if there is any. */
  mask(road: RoadLook, pen = cityPen(MASK_PIXELS)): GroundPen {
    paintGroundMask({ ...pen, ...this.job, road });
    return pen;
  }
}
