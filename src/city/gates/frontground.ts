import { CanvasTexture, type DataTexture, RGBAFormat, SRGBColorSpace } from 'three';
import { canvasPen, glowBlot, type Pen, parseRgb, pixelTexture, rgbaText } from '../../art/drawing/paint';
import { sectorPoint, zoneOutline } from '../../core/map/zonegeo';
import type { Zone } from '../../core/tables/zones';
import type { Point } from '../../core/types/hero';

/** The picture on the ground of a far front; its painters draw in metres of the world. */

type Random = () => number;

const PIXELS = 1536;

export interface GroundPatch {
  readonly pen: Pen;
  readonly centre: Point;
  /** Half its side, in metres. */
  readonly half: number;
}

export function groundPatch(centre: Point, half: number): GroundPatch {
  const pen = canvasPen(PIXELS);
  const k = PIXELS / (2 * half);
  pen.scale(k, k);
  pen.translate(half - centre[0], half - centre[1]);
  pen.lineCap = pen.lineJoin = 'round';
  return { pen, centre, half };
}

export function patchTexture({ pen }: GroundPatch): CanvasTexture {
  const texture = new CanvasTexture(pen.canvas);
  texture.colorSpace = SRGBColorSpace;
  texture.anisotropy = 8;
  return texture;
}

/** Rows of a picture that a slice reads. */
const SLICE_ROWS = 64;

/** The same, read a little at a time. */
export function* patchPixels({ pen }: GroundPatch): Generator<void, DataTexture> {
  const row = 4 * PIXELS;
  const pixels = new Uint8Array(row * PIXELS);
  for (let y = 0; y < PIXELS; y += SLICE_ROWS) {
    yield;
    const { data } = pen.getImageData(0, y, PIXELS, SLICE_ROWS);
    // The card begins at the bottom.
    for (let i = 0; i < SLICE_ROWS; i++) pixels.set(data.subarray(i * row, (i + 1) * row), (PIXELS - 1 - y - i) * row);
  }
  const texture = pixelTexture(pixels, RGBAFormat);
  texture.colorSpace = SRGBColorSpace;
  texture.anisotropy = 8;
  return texture;
}

/** A point somewhere on the patch. */
export const anywhere = ({ centre, half }: GroundPatch, random: Random): Point => [
  centre[0] + half * (2 * random() - 1),
  centre[1] + half * (2 * random() - 1),
];

/** A point somewhere in the hunting ground. */
export const inZone = (zone: Zone, random: Random): Point =>
  sectorPoint(zone, 0.5 + 1.05 * (random() - 0.5), 1.05 * (2 * random() - 1));

/** Speckles all of it in colours close to its own. */
export function primeGround(patch: GroundPatch, base: string, dots: readonly string[], random: Random): void {
  const { pen, centre, half } = patch;
  pen.fillStyle = base;
  pen.fillRect(centre[0] - half, centre[1] - half, 2 * half, 2 * half);
  const pixel = (2 * half) / PIXELS;
  for (let i = 0; i < 9000; i++) {
    pen.fillStyle = dots[Math.floor(dots.length * random())] ?? base;
    pen.beginPath();
    pen.arc(...anywhere(patch, random), (2 + 7 * random()) * pixel, 0, 2 * Math.PI);
    pen.fill();
  }
}

/** Small lights and shadows. */
export function mottle(
  { pen }: GroundPatch,
  count: number,
  spot: () => Point,
  sizes: readonly [least: number, most: number],
  alpha: number,
  random: Random,
): void {
  for (let i = 0; i < count; i++) {
    const size = sizes[0] + (sizes[1] - sizes[0]) * random();
    glowBlot(pen, ...spot(), size, random() < 0.5 ? '0,0,0' : '255,255,255', alpha);
  }
}

function tracePoints(pen: Pen, line: readonly Point[]): void {
  pen.beginPath();
  for (const point of line) pen.lineTo(...point);
}

export function strokeLine(pen: Pen, line: readonly Point[], width: number, style: string): void {
  tracePoints(pen, line);
  pen.lineWidth = width;
  pen.strokeStyle = style;
  pen.stroke();
}

/** The ground's own colour, which fades in over its border: metres outside, and how opaque. */
export function floodZone(pen: Pen, zone: Zone, steps: readonly (readonly [pad: number, alpha: number])[]): void {
  for (const [pad, alpha] of steps) {
    tracePoints(pen, zoneOutline(zone, pad, 40));
    pen.fillStyle = rgbaText(parseRgb(zone.ground), alpha);
    pen.fill();
  }
}
