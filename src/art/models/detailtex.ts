import {
  DataArrayTexture,
  LinearFilter,
  LinearMipmapLinearFilter,
  RepeatWrapping,
  RGBAFormat,
  type Texture,
  UnsignedByteType,
} from 'three';
import { SideThread } from '../../settings/sidethread';
import { inSlices } from '../../settings/slices';
import { NEUTRAL, paintDetail, SIZE } from './detailpaint';

/** The patterns of all materials on the graphics card, a layer each. */

function arrayTexture(pixels: Uint8Array<ArrayBuffer>, size: number): DataArrayTexture {
  const texture = new DataArrayTexture(pixels, size, size, pixels.length / (4 * size * size));
  texture.format = RGBAFormat;
  texture.type = UnsignedByteType;
  texture.wrapS = RepeatWrapping;
  texture.wrapT = RepeatWrapping;
  texture.magFilter = LinearFilter;
  texture.minFilter = LinearMipmapLinearFilter;
  texture.generateMipmaps = true;
  texture.anisotropy = 4;
  texture.needsUpdate = true;
  return texture;
}

/** What every patched shader reads: first a neutral placeholder, later the painted layers. */
export const uDetailTex: { value: Texture | null } = { value: null };

let calm: Promise<unknown> = Promise.resolve();
let lookAgain = (): void => {};

/** Whoever has more urgent things to show first says when they are done; the painting rests until then. */
export function paintDetailAfter(done: Promise<unknown>): void {
  calm = done;
  lookAgain();
}

/** A view that gives way to another one before it was shown is waited for no longer. */
async function untilCalm(): Promise<void> {
  let waited: Promise<unknown> | null = null;
  while (waited !== calm) {
    waited = calm;
    const replaced = new Promise<void>((done) => {
      lookAgain = done;
    });
    await Promise.race([calm, replaced]);
  }
}

const painter = new SideThread<null, Uint8Array<ArrayBuffer>>(
  () => new Worker(new URL('./detail.worker.ts', import.meta.url), { type: 'module' }),
);

async function paint(): Promise<void> {
  // Whoever asks first may still have to say what is more urgent.
  await new Promise((later) => setTimeout(later));
  await untilCalm();
  const pixels = (await painter.ask(null)) ?? (await inSlices(paintDetail()));
  uDetailTex.value?.dispose();
  uDetailTex.value = arrayTexture(pixels, SIZE);
}

/** The first request orders the painting. */
export function detailTexture(): void {
  if (uDetailTex.value) return;
  uDetailTex.value = arrayTexture(new Uint8Array([NEUTRAL, 0, 0, 255]), 1);
  void paint();
}
