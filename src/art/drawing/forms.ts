import { BufferAttribute, BufferGeometry, type TypedArray } from 'three';
import type { Looks } from './seen';
import type { SeenJob } from './seen.worker';

/** Lighter forms of the shapes that the city is built of, made once for each, one after the other beside the page. */

/** Pixel sizes, in units of the city, that the forms for the eye are made for. */
const FORM_CELLS = [0.05, 0.1, 0.16, 0.25, 0.5, 0.9] as const;
/** A form is good enough when it was made for pixels of at most this many of the screen's. */
const FORM_PX = 1.75;
/** The form that throws shadows comes after those for the eye; 0 is the shape itself. */
export const SHADOW_FORM = FORM_CELLS.length + 1;

/** The lightest form that looks right from a distance; `focal` is how many pixels a unit covers at a distance of one. */
export function formAt(distance: number, focal: number): number {
  const pixel = (FORM_PX * distance) / focal;
  let form = 0;
  while (form < FORM_CELLS.length && (FORM_CELLS[form] as number) <= pixel) form++;
  return form;
}

const FROM_ABOVE = [0.45, 0.8, 1.15] as const;
/** Light ends where it leaves a shape, so a shadow needs what is seen from below. */
const SHADOW_LOOK: Looks = { cell: 0.12, pitches: [-0.4, -0.75, -1.1] };
const LOOKS: readonly Looks[] = [...FORM_CELLS.map((cell) => ({ cell, pitches: FROM_ABOVE })), SHADOW_LOOK];
/** Smaller shapes are drawn as they are. */
const LEAST_TRIANGLES = 100;

/** One for each cell, and last the one that throws the shadow. */
export type LightForms = readonly BufferGeometry[];
type Taker = (forms: LightForms) => void;

interface Wish {
  readonly geometry: BufferGeometry;
  readonly take: Taker;
  /** Corners of all that is drawn with it. */
  readonly weight: number;
}

const made = new WeakMap<BufferGeometry, LightForms>();
/** The first is being made. */
const waiting: Wish[] = [];
let worker: Worker | null = null;
let broken = typeof Worker === 'undefined';

/** The shape with these triangles only. */
function partOf(geometry: BufferGeometry, triangles: Uint32Array): BufferGeometry {
  const part = new BufferGeometry();
  for (const name in geometry.attributes) {
    const { array, itemSize, normalized } = geometry.getAttribute(name) as BufferAttribute;
    const width = 3 * itemSize;
    const taken = array.slice(0, triangles.length * width) as TypedArray;
    triangles.forEach((triangle, place) => {
      for (let k = 0; k < width; k++) taken[place * width + k] = array[triangle * width + k] as number;
    });
    part.setAttribute(name, new BufferAttribute(taken, itemSize, normalized));
  }
  return part;
}

function finish(forms: LightForms): void {
  const done = waiting.shift();
  if (done) {
    made.set(done.geometry, forms);
    done.take(forms);
  }
  next();
}

function fail(): void {
  broken = true;
  worker?.terminate();
  worker = null;
  waiting.length = 0;
}

function hire(): Worker {
  const hired = new Worker(new URL('./seen.worker.ts', import.meta.url), { type: 'module' });
  hired.onmessage = ({ data }: MessageEvent<Uint32Array[]>) => {
    const [first] = waiting;
    if (first) finish(data.map((triangles) => partOf(first.geometry, triangles)));
  };
  hired.onerror = hired.onmessageerror = fail;
  return hired;
}

/** What weighs most comes first: a wood before a hut. */
function next(): void {
  if (!waiting.length) return;
  const first = waiting.reduce((most, wish) => (wish.weight > most.weight ? wish : most));
  waiting.splice(waiting.indexOf(first), 1);
  waiting.unshift(first);
  const known = made.get(first.geometry);
  if (known) {
    finish(known);
    return;
  }
  const points = new Float32Array(first.geometry.getAttribute('position').array);
  try {
    worker ??= hire();
    const job: SeenJob = { points, looks: LOOKS };
    worker.postMessage(job, [points.buffer]);
  } catch {
    fail();
  }
}

/**
 * Hands over the lighter forms of a shape of loose triangles, of which so many copies are drawn, once they are there; never
 * for one that needs none.
 */
export function askForms(geometry: BufferGeometry, take: Taker, copies = 1): void {
  const corners = geometry.getAttribute('position')?.count ?? 0;
  if (broken || geometry.index || corners < 3 * LEAST_TRIANGLES) return;
  if (waiting.push({ geometry, take, weight: corners * copies }) === 1) next();
}
