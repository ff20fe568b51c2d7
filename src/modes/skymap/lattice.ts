import type { SkyBody } from '../../core/map/isles';

/** What all brushes of the sky share. */

/** Chance of a place, 0 to 1, the same on every device; the salt keeps its uses apart. */
export function latticeHash(i: number, j: number, salt: number): number {
  let r = (Math.imul(i, 374761393) + Math.imul(j, 668265263) + Math.imul(salt, 1274126177)) | 0;
  r = Math.imul(r ^ (r >>> 13), 1103515245);
  return ((r ^ (r >>> 16)) >>> 0) / 4294967296;
}

/** The body's n-th offset into the noise, so that no two isles look alike. */
export const offset = (body: SkyBody, n: number): number => body.o[n] as number;
