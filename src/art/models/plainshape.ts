/*
 * Takes a geometry apart into arrays, numbers and plain records, and puts it together again.
 * Vertex arrays are passed along without copying in both directions, so a geometry, its plain form
 * and what is rebuilt from it on the same thread share their data.
 */
import { Box3, BufferAttribute, BufferGeometry, Sphere, type TypedArray } from 'three';

/** Geometries as plain values, which can go to another thread or stay on the device. */

type Values = readonly [values: TypedArray, size: number, normalized: boolean];

export interface PlainShape {
  readonly attributes: Readonly<Record<string, Values>>;
  readonly morphs: Readonly<Record<string, readonly Values[]>>;
  readonly relative: boolean;
  readonly index: Values | null;
  readonly sphere: Sphere | null;
  readonly box: Box3 | null;
  readonly told: BufferGeometry['userData'];
}

const mapped = <A, B>(record: Readonly<Record<string, A>>, change: (value: A) => B): Record<string, B> =>
  Object.fromEntries(Object.entries(record).map(([name, value]) => [name, change(value)]));

/**
 * These three values are in the order of the BufferAttribute constructor, which lets attributeOf
 * spread them.
 */
const valuesOf = ({ array, itemSize, normalized }: BufferAttribute): Values => [array, itemSize, normalized];
const attributeOf = (values: Values): BufferAttribute => new BufferAttribute(...values);

/** The arrays stay the geometry's own. */
export function plainShape(geometry: BufferGeometry): PlainShape {
  // The sphere and box are null if nobody has computed them, and stay so. User data is cloned, so
  // it must hold only what structuredClone accepts, no functions for example.
  const { attributes, morphAttributes, index, boundingSphere, boundingBox, userData } = geometry;
  return {
    attributes: mapped(attributes as Record<string, BufferAttribute>, valuesOf),
    morphs: mapped(morphAttributes as Record<string, BufferAttribute[]>, (targets) => targets.map(valuesOf)),
    relative: geometry.morphTargetsRelative,
    index: index && valuesOf(index),
    sphere: boundingSphere,
    box: boundingBox,
    told: structuredClone(userData),
  };
}

export function shapeFrom({ attributes, morphs, relative, index, sphere, box, told }: PlainShape): BufferGeometry {
  const geometry = new BufferGeometry();
  Object.assign(geometry.attributes, mapped(attributes, attributeOf));
  Object.assign(
    geometry.morphAttributes,
    mapped(morphs, (targets) => targets.map(attributeOf)),
  );
  geometry.morphTargetsRelative = relative;
  geometry.setIndex(index && attributeOf(index));
  // They arrive as plain records.
  geometry.boundingSphere = sphere && new Sphere().copy(sphere);
  geometry.boundingBox = box && new Box3().copy(box);
  // Cloned once more, so that several geometries built from one shape do not share their user
  // data.
  geometry.userData = structuredClone(told);
  return geometry;
}

/**
 * Gathers attributes, morph targets and the index, if there is one. An array used by two
 * attributes appears twice.
 */
export const arraysOf = ({ attributes, morphs, index }: PlainShape): TypedArray[] =>
  [...Object.values(attributes), ...Object.values(morphs).flat(), ...(index ? [index] : [])].map(([values]) => values);
