import type { BufferGeometry } from 'three';
import { SideThread } from '../../../settings/sidethread';
import { inSlices } from '../../../settings/slices';
import { type PlainShape, shapeFrom } from '../plainshape';
import type { BodyJob } from './body.worker';
import { measureBody, monsterGeometry } from './registry';

/** A great body takes several frames to build: whoever expects one has it built beside the page. */

const builder = new SideThread<BodyJob, PlainShape>(
  () => new Worker(new URL('./body.worker.ts', import.meta.url), { type: 'module' }),
);

/** Nobody may answer several who wait: each body takes a step of its own, so that the page isn't held up by all of them. */
function* buildHere(type: string, model: string, color: number): Generator<void, BufferGeometry> {
  yield;
  return monsterGeometry(type, model, color);
}

/** What `monsterGeometry` builds at once, a moment later. */
export async function raiseBody(type: string, model: string, color: number): Promise<BufferGeometry> {
  const body = await builder.ask({ type, model, color });
  return body ? measureBody(type, shapeFrom(body)) : inSlices(buildHere(type, model, color));
}
