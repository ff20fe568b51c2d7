import { Box3, BufferAttribute, BufferGeometry, Sphere, type TypedArray } from 'three';

/** A great body on its way from the worker that has built it to the page that shows it. */

type Part = readonly [name: string, values: TypedArray, size: number];

export interface Parcel {
  readonly parts: readonly Part[];
  readonly index: TypedArray | null;
  /** One for each way in which it moves. */
  readonly morphs: readonly TypedArray[];
  readonly box: Box3 | null;
  readonly sphere: Sphere | null;
  readonly told: BufferGeometry['userData'];
}

export function pack(body: BufferGeometry): Parcel {
  const { index, morphAttributes, boundingBox: box, boundingSphere: sphere, userData: told } = body;
  const parts = Object.entries(body.attributes).map(([name, { array, itemSize }]): Part => [name, array, itemSize]);
  const morphs = (morphAttributes.position ?? []).map(({ array }) => array);
  return { parts, index: index?.array ?? null, morphs, box, sphere, told };
}

/** What needn't be copied. */
export const cargoOf = ({ parts, index, morphs }: Parcel): Transferable[] =>
  [...parts.map(([, values]) => values), ...morphs, ...(index ? [index] : [])].map(
    ({ buffer }) => buffer as ArrayBuffer,
  );

export function unpack({ parts, index, morphs, box, sphere, told }: Parcel): BufferGeometry {
  const body = new BufferGeometry();
  for (const [name, values, size] of parts) body.setAttribute(name, new BufferAttribute(values, size));
  if (index) body.setIndex(new BufferAttribute(index, 1));
  if (morphs.length) {
    body.morphAttributes.position = morphs.map((values) => new BufferAttribute(values, 3));
    body.morphTargetsRelative = true;
  }
  // They arrive as plain records.
  body.boundingBox = box && new Box3().copy(box);
  body.boundingSphere = sphere && new Sphere().copy(sphere);
  body.userData = told;
  return body;
}
