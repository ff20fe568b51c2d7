import { BufferAttribute, BufferGeometry, type Camera, type TypedArray, Vector2, type WebGLRenderer } from 'three';
import { SideThread } from '../../settings/sidethread';
import type { SeenJob } from './seen.worker';

/**
 * Lighter forms of the shapes that the city is built of, made beside the page: for all shapes first those that are seen from
 * afar, which are made in no time and spare the most, then those for a nearer eye.
 */

const screen = new Vector2();

/** Pixel sizes, in units of the city, that the forms for the eye are made for. */
const FORM_CELLS = [0.05, 0.1, 0.16, 0.25, 0.5, 0.8] as const;
/** A form is good enough when it was made for pixels of at most this many of the screen's. */
const FORM_PX = 1.75;
/** The forms that throw shadows come after those for the eye; 0 is the shape itself. */
const NEAR_SHADOW = FORM_CELLS.length + 1;
const FAR_SHADOW = NEAR_SHADOW + 1;
/** What the eye sees in this one or a lighter one throws a coarse shadow. */
const COARSE = 5;

/** The lightest form that looks right from a distance. */
export function formAt(distance: number, focal: number): number {
  const pixel = (FORM_PX * distance) / focal;
  let form = 0;
  while (form < FORM_CELLS.length && (FORM_CELLS[form] as number) <= pixel) form++;
  return form;
}

/** How many pixels a unit covers at a distance of one. */
export function focalOf(renderer: WebGLRenderer, camera: Camera): number {
  return (renderer.getDrawingBufferSize(screen).y / 2) * (camera.projectionMatrix.elements[5] as number);
}

/** The form that throws the shadow of what the eye sees in this one. */
export const shadowOf = (form: number): number => (form >= COARSE ? FAR_SHADOW : NEAR_SHADOW);

/** About as wide as a pixel of the shadow that a phone casts from its usual height. */
const SHADOW_CELLS = [0.12, 0.4] as const;
/** Which forms are made together. Those of the first round come for all shapes first: a phone's usual view needs no other. */
const ROUNDS = [
  { forms: [3, 4, 5, 6, NEAR_SHADOW, FAR_SHADOW], looks: { eye: FORM_CELLS.slice(2), light: SHADOW_CELLS } },
  { forms: [1, 2], looks: { eye: FORM_CELLS.slice(0, 2), light: [] } },
] as const;
/** Smaller shapes are drawn as they are. */
const LEAST_TRIANGLES = 100;
/** Metres from the middle of a shape to its ends: what is wider has near and far parts, and looking at it would take minutes. */
const WIDEST = 40;

/** Bodies from files may be packed: their corners are whole numbers in units of their own, and no pixel has a size there. */
function isLightenable(geometry: BufferGeometry): boolean {
  const { position } = geometry.attributes;
  const corners = geometry.index?.count ?? position?.count ?? 0;
  const plain = position instanceof BufferAttribute && position.array instanceof Float32Array;
  if (seer.broken || !plain || corners < 3 * LEAST_TRIANGLES) return false;
  if (!geometry.boundingSphere) geometry.computeBoundingSphere();
  return (geometry.boundingSphere?.radius ?? 0) <= WIDEST;
}

/** By their number less one; nothing where one is still to be made. */
export type LightForms = readonly (BufferGeometry | undefined)[];
type Taker = (forms: LightForms) => void;

interface Wish {
  readonly geometry: BufferGeometry;
  readonly take: Taker;
  readonly copies: () => number;
  /** The next one of those that it needs. */
  round: number;
  readonly rounds: number;
}

/** After each round. */
const made = new WeakMap<BufferGeometry, LightForms[]>();
const waiting: Wish[] = [];
/** Jobs that the worker has before it, and the most that it gets: the next ones are chosen late. */
let ordered = 0;
const AHEAD = 4;
const seer = new SideThread<SeenJob, Uint32Array[]>(
  () => new Worker(new URL('./seen.worker.ts', import.meta.url), { type: 'module' }),
  AHEAD,
  // The shapes themselves serve until then.
  null,
);

/** Where its triangles have their corners. */
function cornersOf({ index, attributes }: BufferGeometry): Float32Array<ArrayBuffer> {
  const { array } = attributes.position as BufferAttribute;
  if (!index) return new Float32Array(array);
  const points = new Float32Array(3 * index.count);
  for (let i = 0; i < index.count; i++) {
    const from = 3 * (index.array[i] as number);
    for (let k = 0; k < 3; k++) points[3 * i + k] = array[from + k] as number;
  }
  return points;
}

/** The shape with these triangles only; of one with an index no more than that. */
function partOf(geometry: BufferGeometry, triangles: Uint32Array): BufferGeometry {
  const part = new BufferGeometry();
  const { index } = geometry;
  if (index) {
    const corners = new Uint32Array(3 * triangles.length);
    triangles.forEach((triangle, place) => {
      for (let k = 0; k < 3; k++) corners[3 * place + k] = index.array[3 * triangle + k] as number;
    });
    return part.setIndex(new BufferAttribute(corners, 1));
  }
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

/** Hands over what a round has made; the wish goes on waiting for the next one. */
function grant(wish: Wish, forms: LightForms): void {
  wish.take(forms);
  if (++wish.round < wish.rounds) waiting.push(wish);
}

function finish(wish: Wish, seen: readonly Uint32Array[]): void {
  const { geometry, round } = wish;
  const rounds = made.get(geometry) ?? [];
  const forms = [...(rounds[round - 1] ?? [])];
  ROUNDS[round]?.forms.forEach((form, i) => {
    const triangles = seen[i];
    if (triangles?.length) forms[form - 1] = partOf(geometry, triangles);
  });
  // Somebody else may have wished for the same.
  made.set(geometry, [...rounds.slice(0, round), forms, ...rounds.slice(round + 1)]);
  grant(wish, forms);
}

/** Corners of all that is drawn with the shape. */
const weightOf = ({ geometry, copies }: Wish): number => geometry.getAttribute('position').count * copies();

/** In a round what weighs most comes first: a wood before a hut. */
const isSooner = (one: Wish, other: Wish): boolean =>
  one.round === other.round ? weightOf(one) > weightOf(other) : one.round < other.round;

function next(): void {
  while (ordered < AHEAD && waiting.length) {
    const first = waiting.reduce((soonest, wish) => (isSooner(wish, soonest) ? wish : soonest));
    waiting.splice(waiting.indexOf(first), 1);
    const known = made.get(first.geometry)?.[first.round];
    if (known) grant(first, known);
    else void order(first);
  }
}

async function order(wish: Wish): Promise<void> {
  const points = cornersOf(wish.geometry);
  const { looks } = ROUNDS[wish.round] ?? ROUNDS[0];
  ordered++;
  const seen = await seer.ask({ points, looks }, false, [points.buffer]);
  ordered--;
  if (seen) finish(wish, seen);
  else waiting.length = 0;
  next();
}

/**
 * Hands over the lighter forms of a shape of loose triangles, of which so many copies are drawn, after each round in which
 * some are made; never for one that needs none.
 */
export function askForms(geometry: BufferGeometry, take: Taker, copies = () => 1): void {
  if (geometry.index || !isLightenable(geometry)) return;
  waiting.push({ geometry, take, copies, round: 0, rounds: ROUNDS.length });
  next();
}

/** The same for a shape with an index, each form as another index over the same corners; after so many rounds it is done. */
export function askIndexForms(
  geometry: BufferGeometry,
  take: Taker,
  copies = () => 1,
  rounds: number = ROUNDS.length,
): void {
  if (!geometry.index || !isLightenable(geometry)) return;
  waiting.push({ geometry, take, copies, round: 0, rounds });
  next();
}

/** Only those for a far eye. */
export const askFarForms = (geometry: BufferGeometry, take: Taker): void => askIndexForms(geometry, take, undefined, 1);
