/** What pictures there are of a city's ground, and the forms that they take. */

export type RoadLook = 'light' | 'stone';
/** The ground inside the wall, by the look of its roads, and with or without the outer district. */
export type CityPart = RoadLook | `${RoadLook}Wide`;
/** The land, the great isle in the sky, or the city. */
export type Part = 'land' | 'isle' | CityPart;
export type Pictures<T> = ReadonlyMap<Part, T>;

export const cityPart = (road: RoadLook, district: boolean): CityPart => (district ? `${road}Wide` : road);

/** As the graphics card wants it, so that it only has to be copied there. */
export const AS_TEXTURE = {
  imageOrientation: 'flipY',
  premultiplyAlpha: 'none',
  colorSpaceConversion: 'none',
} as const;
export const AS_FILE = { type: 'image/webp', quality: 0.92 } as const;

/** WebKit can't hand what a thread has painted to the graphics card: there the page copies it first. */
const NEEDS_COPY = /AppleWebKit\/6/.test(globalThis.navigator?.userAgent ?? '');

export async function fromThread<T extends HTMLCanvasElement | ImageBitmap>(picture: T): Promise<T | ImageBitmap> {
  if (!NEEDS_COPY || !(picture instanceof ImageBitmap)) return picture;
  const copy = await createImageBitmap(picture, { premultiplyAlpha: 'none', colorSpaceConversion: 'none' });
  picture.close();
  return copy;
}
