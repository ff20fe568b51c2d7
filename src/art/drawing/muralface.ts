import type { Rgb } from '../../core/color';
import { clamp } from '../../core/math';
import { MURAL_COLUMNS, MURAL_PALETTE_RGB, MURAL_ROWS } from '../../core/mural';
import type { Random } from '../../core/rand';

/** The picture of a face as it hangs on the wall: its cells, the frame around them, and what sieges leave of both. */

export const BORDER = 4;
export const FACE_WIDTH = MURAL_COLUMNS + 2 * BORDER;
export const FACE_HEIGHT = MURAL_ROWS + 2 * BORDER;

/** Red, green, blue and opacity of each pixel, row by row from the top. */
export type FaceImage = Uint8ClampedArray<ArrayBuffer>;
export const newFaceImage = (): FaceImage => new Uint8ClampedArray(4 * FACE_WIDTH * FACE_HEIGHT);

/** A fixed number from 0 to 96 for each pair: grain, blocks and dirt look the same each time. */
function texelHash(a: number, b: number): number {
  let h = Math.imul(a + 1, 0x9e3779b1) ^ Math.imul(b + 1, 0x85ebca6b);
  h = Math.imul(h ^ (h >>> 15), 0x2c1b3c6d);
  return ((h ^ (h >>> 13)) >>> 0) % 97;
}

/** 0 at the image's rim, 3 beside the picture. */
const ringOf = (x: number, y: number): number => Math.min(x, y, FACE_WIDTH - 1 - x, FACE_HEIGHT - 1 - y);

// Frames

/** A pixel of a frame: which ring, how far along the rail, and whether it is one of the corners. */
interface FrameSpot {
  readonly ring: number;
  readonly along: number;
  readonly upright: boolean;
  readonly corner: boolean;
  readonly rivet: boolean;
}

function frameSpot(x: number, y: number): FrameSpot {
  const upright = x < BORDER || x >= FACE_WIDTH - BORDER;
  const corner = upright && (y < BORDER || y >= FACE_HEIGHT - BORDER);
  const fromSide = Math.min(x, FACE_WIDTH - 1 - x);
  const fromEnd = Math.min(y, FACE_HEIGHT - 1 - y);
  const inner = (d: number): boolean => d === 1 || d === 2;
  return {
    ring: ringOf(x, y),
    along: upright && !corner ? y : x,
    upright,
    corner,
    rivet: corner && inner(fromSide) && inner(fromEnd),
  };
}

const FRAME_PAINTERS: Readonly<Record<string, (spot: FrameSpot) => number | null>> = {
  wood({ ring, along, rivet }) {
    if (rivet) return 0xb8b2a6;
    if (ring === 0) return 0x3a2010;
    if (ring === 3) return 0x4a2a12;
    return texelHash(along >> 1, ring) < 18 ? 0x925a2c : 0x7a4a24;
  },
  stone({ ring, along, upright }) {
    if (ring === 0 || ring === 3) return 0x5a564f;
    const joint = along + (ring === 1 ? 0 : 4);
    if (joint % 8 === 0) return 0x6a655c;
    return texelHash(joint >> 3, upright ? 1 : 2) < 40 ? 0x9a948a : 0x8d877c;
  },
  iron({ ring, along, corner, rivet }) {
    if (ring === 0 || ring === 3) return 0x23252a;
    return rivet || (ring === 1 && !corner && along % 10 === 5) ? 0xa6abb3 : 0x3c3f45;
  },
  gold({ ring, along, corner }) {
    if (ring === 0) return 0x6b4c0e;
    if (ring === 3) return 0x8a6514;
    if (ring === 1) return along % 6 === 0 ? 0xfff2b0 : 0xf7dc7a;
    return corner ? 0xb3122e : 0xd4a531;
  },
  vine({ ring, along, corner }) {
    const stem = 1 + Math.round(Math.sin(0.55 * along));
    if (ring === stem) return 0x3f7a2a;
    if (along % 7 === 3 && ring === 3 - stem) return 0x6fbf3f;
    return corner && (ring === 1 || ring === 2) ? 0xe0503c : null;
  },
  royal({ ring, along, corner }) {
    if (ring === 0 || ring === 3) return 0xd4a531;
    return ring === 1 && !corner && along % 6 === 3 ? 0xf7dc7a : 0x4a1f6e;
  },
};

/** The colour of a frame's pixel; null where the wall shows. */
function frameTexel(frame: string, x: number, y: number): Rgb | null {
  const color = FRAME_PAINTERS[frame]?.(frameSpot(x, y)) ?? null;
  return color === null ? null : [color >> 16, (color >> 8) & 255, color & 255];
}

/** The face being painted shows where its border runs, as long as no frame does. */
const GUIDE: Rgb = [245, 245, 245];
const guideTexel = (x: number, y: number): Rgb | null =>
  ringOf(x, y) === BORDER - 1 && ((x + y) >> 1) % 2 === 0 ? GUIDE : null;

export function paintMuralImage(
  cells: Uint8Array | null,
  frame: string,
  guide = false,
  image: FaceImage = newFaceImage(),
): FaceImage {
  image.fill(0);
  for (let y = 0; y < FACE_HEIGHT; y++) {
    for (let x = 0; x < FACE_WIDTH; x++) {
      let color: Rgb | null | undefined;
      if (ringOf(x, y) >= BORDER) {
        const paint = cells?.[(y - BORDER) * MURAL_COLUMNS + x - BORDER];
        color = paint ? MURAL_PALETTE_RGB[paint] : null;
      } else color = frame ? frameTexel(frame, x, y) : guide ? guideTexel(x, y) : null;
      if (!color) continue;
      const at = 4 * (y * FACE_WIDTH + x);
      image.set(color, at);
      image[at + 3] = 255;
    }
  }
  return image;
}

// Weather and war

/** Each face weathers in its own way, and always in the same. */
function faceRng(key: number): Random {
  let s = (Math.imul(key + 1, 2654435761) ^ 1540483477) >>> 0;
  return () => {
    s = (Math.imul(s, 1664525) + 1013904223) >>> 0;
    return s / 2 ** 32;
  };
}

/** Smooth spots of about `cell` pixels. */
function spots(rng: Random, cell: number): (x: number, y: number) => number {
  const columns = Math.ceil(FACE_WIDTH / cell) + 2;
  const grid = Float32Array.from({ length: columns * (Math.ceil(FACE_HEIGHT / cell) + 2) }, rng);
  return (x, y) => {
    const [i, j] = [Math.floor(x / cell), Math.floor(y / cell)];
    const [u, v] = [x / cell - i, y / cell - j];
    const at = j * columns + i;
    const row = (from: number): number => (grid[from] ?? 0) * (1 - u) + (grid[from + 1] ?? 0) * u;
    return row(at) * (1 - v) + row(at + columns) * v;
  };
}

const DIRT: Rgb = [38, 30, 24];
const CRACK: Rgb = [26, 22, 20];
/** The broken lower lip of a crack catches the light. */
const LIP: Rgb = [40, 36, 30];
const CRACKS_MAX = 24;

function blend(image: FaceImage, at: number, color: Rgb, part: number): void {
  for (let c = 0; c < 3; c++) image[at + c] = (image[at + c] ?? 0) * (1 - part) + (color[c] ?? 0) * part;
}

function soil(image: FaceImage, rng: Random, wear: number): void {
  const coarse = spots(rng, 9);
  const fine = spots(rng, 3);
  const chipping = (wear - 0.4) / 0.6;
  const reach = 2 + 9 * chipping;
  for (let y = 0; y < FACE_HEIGHT; y++) {
    for (let x = 0; x < FACE_WIDTH; x++) {
      const at = 4 * (y * FACE_WIDTH + x);
      if (!image[at + 3]) continue;
      const clean = 0.75 * coarse(x, y) + (0.25 * texelHash(x, y)) / 97;
      const dirt = clamp((0.95 * wear - clean) * 2.2, 0, 1) * 0.62;
      if (dirt > 0) blend(image, at, DIRT, dirt);
      const ring = ringOf(x, y);
      if (chipping <= 0 || ring >= reach) continue;
      if (fine(x, y) < 0.85 * chipping * (1 - ring / reach) + 0.04 * chipping) image[at + 3] = 0;
    }
  }
}

interface Crack {
  x: number;
  y: number;
  heading: number;
  length: number;
}

function newCrack(rng: Random, wear: number): Crack {
  const edge = rng() < 0.6;
  const x = edge ? FACE_WIDTH * rng() : 6 + 124 * rng();
  const y = edge ? (rng() < 0.5 ? 0 : FACE_HEIGHT - 1) : 4 + 32 * rng();
  const inward = y > 0 ? -Math.PI / 2 : Math.PI / 2;
  const heading = edge ? inward + (rng() - 0.5) * 1.6 : 2 * Math.PI * rng();
  return { x, y, heading, length: (12 + 26 * rng()) * (0.5 + wear) };
}

function crack(image: FaceImage, rng: Random, wear: number): void {
  const cracks = Array.from({ length: Math.round(8 * wear) }, () => newCrack(rng, wear));
  // Branches join the end of the list while it is walked.
  for (const { x: fromX, y: fromY, heading: from, length } of cracks) {
    let [x, y, heading] = [fromX, fromY, from];
    for (let left = length; left > 0; left--) {
      const [px, py] = [Math.round(x), Math.round(y)];
      if (px < 0 || py < 0 || px >= FACE_WIDTH || py >= FACE_HEIGHT) break;
      const at = 4 * (py * FACE_WIDTH + px);
      if (image[at + 3]) image.set(CRACK, at);
      const below = at + 4 * FACE_WIDTH;
      if (image[below + 3] && rng() < 0.5)
        for (let c = 0; c < 3; c++) image[below + c] = (image[below + c] ?? 0) + (LIP[c] ?? 0);
      heading += (rng() - 0.5) * 0.9;
      x += Math.cos(heading);
      y += 0.8 * Math.sin(heading);
      if (rng() < 0.05 && cracks.length < CRACKS_MAX) {
        cracks.push({ x, y, heading: heading + (rng() < 0.5 ? 0.9 : -0.9), length: left / 2 });
      }
    }
  }
}

/** Ages a painted face in place: `wear` is 0 on a whole wall and 1 on one that is all but gone. */
export function muralWear(image: FaceImage, key: number, wear: number): FaceImage {
  if (wear <= 0) return image;
  const rng = faceRng(key);
  soil(image, rng, wear);
  crack(image, rng, wear);
  return image;
}
