import { paintGround } from './ground';
import { paintEarth } from './siegeearth';
import { KeepSpace } from './space';
import { clearSpots } from './spots';

/** The ground of a keep, or the earth of a fight for its court. */
export type KeepPicture = 'earth' | { readonly k: 0 | 1; readonly low: boolean };

export function* paintPicture(wanted: KeepPicture): Generator<void, HTMLCanvasElement> {
  if (wanted === 'earth') return yield* paintEarth();
  const space = new KeepSpace(wanted.k);
  space.clear = clearSpots(space);
  return yield* paintGround(space, wanted.low);
}
