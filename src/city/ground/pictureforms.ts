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

/** In WebKit a thread's picture is black once the thread has ended: there it hands over the bare pixels. */
const NEEDS_PIXELS = /AppleWebKit\/6/.test(globalThis.navigator?.userAgent ?? '');

/** A thread's picture on its way to the page. */
export type Sent = ImageBitmap | ImageData;

export async function send(picture: HTMLCanvasElement | OffscreenCanvas): Promise<Sent> {
  // Beside the page every canvas is of this kind.
  const pen = NEEDS_PIXELS && (picture as OffscreenCanvas).getContext('2d');
  return pen ? pen.getImageData(0, 0, picture.width, picture.height) : createImageBitmap(picture, AS_TEXTURE);
}

const isBare = (picture: object): picture is ImageData => 'data' in picture;

/** What the page gets for good instead of a copy. */
export const giftOf = (sent: Sent): Transferable => (isBare(sent) ? sent.data.buffer : sent);

export const receive = async <T extends object>(picture: T | ImageData): Promise<T | ImageBitmap> =>
  isBare(picture) ? createImageBitmap(picture, AS_TEXTURE) : picture;
