import { type PlainShape, plainShape } from '../../../art/models/plainshape';
import { levelOf, setLevel } from '../../../game/vale/layout';
import { BANDS, BATCH_KINDS, type BatchKind } from './batches';
import { dressLand } from './dress';
import { buildGates, type GateShape } from './gates';
import { type GroundPictures, paintGround } from './groundpaint';
import { newSite } from './place';
import { biomePropSets } from './propsets';

/** The land of a level in plain values: a phone grows it for seconds, so a thread beside the page does. */

export interface LandJob {
  readonly map: string;
  /** With fewer things beside the road. */
  readonly low: boolean;
  /** Pixels of the ground's pictures from end to end. */
  readonly height: number;
}

export interface GrownLand<Picture = HTMLCanvasElement | ImageBitmap> {
  readonly ground: GroundPictures<Picture>;
  /** All that stands still, by kind and stretch of land. */
  readonly still: readonly (readonly [BatchKind, PlainShape])[];
  /** What hangs in the air over the last stretch of the Vale. */
  readonly floating: PlainShape | null;
  readonly gates: readonly GateShape[];
}

export function* growLand({ map, low, height }: LandJob): Generator<void, GrownLand<HTMLCanvasElement>> {
  setLevel(levelOf({ map }));
  const site = newSite(low, yield* biomePropSets());
  const ground = yield* paintGround(height);
  yield* dressLand(site, low);
  const gates = buildGates(site);
  yield;
  const { batches } = site;
  const still: [BatchKind, PlainShape][] = [];
  for (let band = 0; band < BANDS; band++) {
    for (const kind of BATCH_KINDS) {
      const shape = yield* batches.bake(kind, band);
      if (!shape) continue;
      still.push([kind, plainShape(shape)]);
      yield;
    }
  }
  const floating = yield* batches.bakeFloat();
  return { ground, still, floating: floating ? plainShape(floating) : null, gates };
}
