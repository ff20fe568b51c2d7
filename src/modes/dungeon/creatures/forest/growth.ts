/*
 * Small plants as lists of shapes, each placed by the point where it leaves the ground. Grass
 * varies through the caller's random generator, so it advances that sequence; flowers and
 * mushrooms follow from their arguments alone.
 */
import type { Point3 } from '../../../../art/models/kit';
import { ballGeo, bladeGeometry, domeGeo, petalFan } from '../../../../art/models/shapes/geo';
import type { PartList } from '../../../../art/models/shapes/merge';
import type { Rng } from '../../../../art/models/shapes/noise';
import { cylSpan, times } from '../../../../art/models/shapes/parts';

/** What grows on the great creatures of the forest. */

export function grassTuft(rng: Rng, [x, y, z]: Point3, size = 1): PartList {
  return times(5, (i) => {
    // Five steps of 1.26 make about a full turn; 7 * x turns tufts at different x differently.
    const angle = 1.26 * i + 7 * x;
    // Gives 0.24 to 0.36 at size 1.
    const height = 0.3 * size * (0.8 + 0.4 * rng.range(0, 1));
    return {
      geo: bladeGeometry(height, 0.07 * size, 0.12 * size),
      color: 0xb8d86a,
      to: 0x4f8f3a,
      pos: [x + 0.05 * Math.cos(angle), y, z + 0.05 * Math.sin(angle)] as const,
      rot: [0, angle, 0] as const,
      wind: [0, 0.9] as const,
    };
  });
}

export interface Stalk {
  readonly height: number;
  readonly radius: number;
}

/**
 * The head has the same wind, 0.5, as the top of the stalk, so that they sway together.
 */
export function flower([x, y, z]: Point3, color: number, size: number, { height, radius }: Stalk): PartList {
  return [
    cylSpan([x, y, z], [x, y + height, z], radius, 0x5fa648, { seg: 4, wind: [0, 0.5] }),
    { geo: petalFan(size, 5, 0.35), color, pos: [x, y + height + 0.005, z], rot: [0, 9 * x, 0], wind: 0.5 },
    { geo: ballGeo(0.32 * size, 0), color: 0xffd84a, pos: [x, y + height + 0.02, z], wind: 0.5, glow: 0.3 },
  ];
}

export interface MushroomShape extends Stalk {
  readonly cap: number;
  readonly glow: number;
}

/**
 * Size leaves the lean and the glow unchanged. At height 0.14 and size 0.7 the stalk ends at 0.098
 * and the cap sits at 0.091, covering its end.
 */
export function glowMushroom([x, y, z]: Point3, size: number, shape: MushroomShape): PartList {
  const { height, radius, cap, glow } = shape;
  return [
    cylSpan([x, y, z], [x + 0.02, y + height * size, z], radius * size, 0xf2ead8, { seg: 5 }),
    {
      geo: domeGeo(cap * size, 7, 2),
      color: 0x4fe6d8,
      to: 0x1f9fb8,
      pos: [x + 0.02, y + (height - 0.01) * size, z],
      rot: [0.1, 0, 0.1],
      scale: [1, 0.78, 1],
      glow,
    },
  ];
}
