import { boxesMeet } from './townshape';
import type { DrawnBox } from './towntypes';

type Place = readonly [x: number, y: number];

const around = ([x, y]: Place, halfW: number, halfH: number): DrawnBox => [x - halfW, y - halfH, x + halfW, y + halfH];

/** What one picture of the map already shows where, in pixels: no label covers a marker or another label. */
export class LabelRoom {
  readonly #taken: DrawnBox[] = [];

  take(at: Place, halfW: number, halfH = halfW): void {
    this.#taken.push(around(at, halfW, halfH));
  }

  /** The first of some places with room for a label, which has it from then on; one that must be seen takes any. */
  find(places: readonly Place[], halfW: number, halfH: number, must = false): Place | null {
    const free = places.find((place) => {
      const box = around(place, halfW, halfH);
      return !this.#taken.some((other) => boxesMeet(box, other));
    });
    const place = free ?? (must ? places[0] : undefined);
    if (!place) return null;
    this.take(place, halfW, halfH);
    return place;
  }
}
