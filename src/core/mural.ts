/** Pictures on the city wall: every panel has an inner and an outer face of 128 x 32 cells, each cell a paint or bare. */

import type { Rgb } from './color';
import { WEEK_MS } from './spans';

export const MURAL_COLUMNS = 128;
export const MURAL_ROWS = 32;
const CELLS = MURAL_COLUMNS * MURAL_ROWS;

/** Likes count so long for the Walls of the Week. */
export const MURAL_WEEK_MS = WEEK_MS;

/** The wall level that opens each panel. */
export const PANEL_LEVELS = [1, 1, 2, 2, 3, 3, 4, 5] as const;
export const MURAL_PANELS = PANEL_LEVELS.length;
export const openPanels = (level: number): number => PANEL_LEVELS.filter((least) => level >= least).length;

/** Face 0 looks into the city, face 1 out over the land. */
export const faceKey = (panel: number, face: number): number => 2 * panel + face;

export const MURAL_FRAMES = ['', 'wood', 'stone', 'iron', 'gold', 'vine', 'royal'] as const;
export type MuralFrame = (typeof MURAL_FRAMES)[number];
export const isMuralFrame = (id: unknown): id is MuralFrame => MURAL_FRAMES.some((frame) => frame === id);

/** Paint 0 is none at all. The paints from `RARE_PAINT` on have to be earned. */
export const RARE_PAINT = 32;
export const MURAL_PALETTE_RGB: readonly Rgb[] = [
  0x000000, 0x1a1a1e, 0x4a4a52, 0x84848c, 0xbebec4, 0xf8f6f0, 0x4a1a1e, 0x8a1c22, 0xd8302e, 0xf07a6a, 0x6a3e20,
  0xc89a66, 0xf08428, 0xf8b070, 0xe8b030, 0xffe24a, 0x1e5a2e, 0x3a9a3e, 0x8ad04a, 0x5a6a2a, 0x1a6a62, 0x2aafa0,
  0x8ae4dc, 0x1e2e7a, 0x2e6ad8, 0x7ab8f4, 0x3a2a6a, 0x5a3aa8, 0x8a4ac8, 0xc08ae8, 0xc82a7a, 0xf8a0c4, 0xf6cc52,
  0xd2dae4, 0xc8103a, 0x0f52ba, 0x10a860, 0x6fe8ff, 0xe0903c, 0x2a1248,
].map((color) => [color >> 16, (color >> 8) & 255, color & 255]);

/** A face as it is stored and sent. */
export interface SavedFace {
  /** The cells as text. */
  readonly d: string;
  readonly fr: MuralFrame;
  /** When it was saved, in ms. */
  readonly t: number;
  /** Still has to be sent to the server. */
  readonly p?: 1;
  /** Taken from everybody's sight: 1 after reports, 2 by the moderators. */
  readonly hide?: 1 | 2;
}

/** What others think of a city's walls. */
export interface MuralLikes {
  /** The asking player liked them this week. */
  readonly me: boolean;
  readonly n: number;
  /** In the last seven days. */
  readonly wk: number;
}

export interface MuralTopEntry {
  readonly u: number;
  readonly name: string;
  readonly tag: string;
  readonly n: number;
  readonly wk: number;
  readonly faces: readonly { readonly k: number; readonly d: string; readonly fr: string }[];
}

export interface MuralTop {
  readonly list: readonly MuralTopEntry[];
  /** The asking player. */
  readonly id: number;
  readonly me: { readonly n: number; readonly wk: number };
}

export const emptyFace = (): Uint8Array => new Uint8Array(CELLS);
export const isEmptyFace = (cells: Uint8Array): boolean => cells.every((paint) => paint === 0);

const RUN_MAX = 255;

/** Runs of equal cells, row by row: a byte for the length, a byte for the paint, and all of it in base64. */
export function encodeFace(cells: Uint8Array): string {
  let bytes = '';
  for (let at = 0; at < cells.length; ) {
    const paint = cells[at] ?? 0;
    let run = 1;
    while (run < RUN_MAX && at + run < cells.length && cells[at + run] === paint) run++;
    bytes += String.fromCharCode(run, paint);
    at += run;
  }
  return btoa(bytes);
}

/** Null unless the text gives every cell of a face a known paint, and nothing more. */
export function decodeFace(text: string): Uint8Array | null {
  // No face is longer, even if each cell were a run of its own.
  if (text.length > 3 * CELLS) return null;
  let bytes: string;
  try {
    bytes = atob(text);
  } catch {
    return null;
  }
  const cells = emptyFace();
  let at = 0;
  for (let i = 0; i < bytes.length; i += 2) {
    const run = bytes.charCodeAt(i);
    const paint = bytes.charCodeAt(i + 1);
    if (run === 0 || at + run > CELLS || !(paint < MURAL_PALETTE_RGB.length)) return null;
    cells.fill(paint, at, at + run);
    at += run;
  }
  return at === CELLS ? cells : null;
}
