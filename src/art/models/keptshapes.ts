import { BufferGeometry, type TypedArray } from 'three';
import { imgCacheForget, imgCacheGet, imgCachePut } from '../../net/imgcache';
import { EDITION } from '../../settings/edition';
import { inSlices } from '../../settings/slices';
import { arraysOf, type PlainShape, plainShape, shapeFrom } from './plainshape';

/** Shapes that a phone builds for long. The browser keeps what a page has needed first, so that the next one copies it. */

const PREFIX = 'shapes-';
/** Bytes of all arrays; what is needed first counts most. */
const ROOM = 24 * 1024 * 1024;

const ARRAYS = { Float32Array, Uint32Array, Uint16Array, Uint8Array, Int8Array } as const;
type ArrayName = keyof typeof ARRAYS;

const known = new Map<string, PlainShape>();
/** In the order in which this page has needed them. */
const used = new Map<string, PlainShape>();
/** Where they will be stored, once the store was read. */
let place = '';
/** Nothing more is noted without any. */
let room = 0;

const isPlain = (value: unknown): boolean =>
  typeof value !== 'function' &&
  (typeof value !== 'object' ||
    value === null ||
    ArrayBuffer.isView(value) ||
    ((Array.isArray(value) || Object.getPrototypeOf(value) === Object.prototype) &&
      Object.values(value).every(isPlain)));

const copyOf = (geometry: BufferGeometry): BufferGeometry => new BufferGeometry().copy(geometry);

/** Null for what can't be told in values alone. */
const toldOf = (geometry: BufferGeometry): PlainShape | null =>
  geometry.groups.length || !isPlain(geometry.userData) ? null : plainShape(copyOf(geometry));

function note(name: string, shape: PlainShape): void {
  const arrays = arraysOf(shape);
  if (used.has(name) || !arrays.every((array) => array.constructor.name in ARRAYS)) return;
  for (const { byteLength } of arrays) room -= byteLength;
  if (room > 0) used.set(name, shape);
}

/** What `build` makes, or made on an earlier page. The name says all that it depends on; the geometry is the caller's own. */
export function keptShape(name: string, build: () => BufferGeometry): BufferGeometry {
  const before = known.get(name) ?? used.get(name);
  if (before) {
    note(name, before);
    return copyOf(shapeFrom(before));
  }
  const geometry = build();
  const shape = room > 0 ? toldOf(geometry) : null;
  if (shape) note(name, shape);
  return geometry;
}

// The store: a list of all shapes as text, and behind it their arrays

/** Arrays begin where any kind of them may. */
const STEP = 8;
const padded = (bytes: number): number => STEP * Math.ceil(bytes / STEP);
/** Bytes that the browser takes over at a time: all of them at once would hold up the page. */
const PARCEL = 2 ** 20;

interface Place {
  readonly array: ArrayName;
  readonly at: number;
  readonly length: number;
}

function* pack(shapes: readonly (readonly [string, PlainShape])[]): Generator<void, Blob> {
  const arrays: TypedArray[] = [];
  let size = 0;
  const put = (_: string, value: unknown): unknown => {
    if (!ArrayBuffer.isView(value)) return value;
    const values = value as TypedArray;
    const found: Place = { array: values.constructor.name as ArrayName, at: size, length: values.length };
    arrays.push(values);
    size += padded(values.byteLength);
    return found;
  };
  const list = new TextEncoder().encode(JSON.stringify(shapes, put));
  const gap = (bytes: number): Uint8Array<ArrayBuffer> => new Uint8Array(padded(bytes) - bytes);
  let parcel: BlobPart[] = [new Float64Array([list.length]), list, gap(list.length)];
  const parcels: Blob[] = [];
  let bytes = 0;
  for (const values of arrays) {
    parcel.push(values as Uint8Array<ArrayBuffer>, gap(values.byteLength));
    bytes += values.byteLength;
    if (bytes < PARCEL) continue;
    parcels.push(new Blob(parcel));
    parcel = [];
    bytes = 0;
    yield;
  }
  return new Blob([...parcels, ...parcel]);
}

function unpack(store: ArrayBuffer): [string, PlainShape][] {
  const [length = 0] = new Float64Array(store, 0, 1);
  const list = new TextDecoder().decode(new Uint8Array(store, STEP, length));
  const from = STEP + padded(length);
  return JSON.parse(list, (_, value: unknown) => {
    if (typeof value !== 'object' || value === null || !('array' in value)) return value;
    const { array, at, length } = value as Place;
    return new ARRAYS[array](store, from + at, length);
  });
}

/** Before anything is built. A lord's two cities need different shapes; for the first look at one the other's are better than none. */
export async function recallShapes(realm: boolean, edition = EDITION): Promise<void> {
  if (!edition || place) return;
  const [own, other] = [realm, !realm].map((one) => `${PREFIX}${edition}-${one ? 'realm' : 'home'}`) as [
    string,
    string,
  ];
  try {
    const store = await ((await imgCacheGet(own)) ?? (await imgCacheGet(other)))?.arrayBuffer();
    for (const [name, shape] of store ? unpack(store) : []) known.set(name, shape);
  } catch {
    // They are built again.
  }
  place = own;
  room = ROOM;
}

/** Once the first pictures have been seen. */
export async function keepShapes(): Promise<void> {
  if (!place) return;
  const [own, shapes] = [place, [...used]];
  const changed = shapes.some(([name]) => !known.has(name));
  place = '';
  room = 0;
  known.clear();
  used.clear();
  if (changed) await imgCachePut(own, await inSlices(pack(shapes)));
  const edition = own.slice(0, own.lastIndexOf('-'));
  await imgCacheForget((key) => key.startsWith(PREFIX) && !key.startsWith(edition));
}
