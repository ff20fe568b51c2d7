import { BORDER, FACE_HEIGHT, FACE_WIDTH, type FaceImage, paintMuralImage } from '../../art/drawing/muralface';
import type { Rgb } from '../../core/color';
import { decodeFace } from '../../core/mural';

/** Pictures of painted faces on the page. Where a face is bare, a checkerboard stands for the wall. */

type Squares = readonly [Rgb, Rgb];
const CHECKER_IN: Squares = [
  [154, 148, 138],
  [141, 135, 124],
];
/** Under the frame. */
const CHECKER_OUT: Squares = [
  [125, 120, 111],
  [116, 111, 102],
];

const inBorder = (x: number, y: number): boolean => Math.min(x, y, FACE_WIDTH - 1 - x, FACE_HEIGHT - 1 - y) < BORDER;

export function layUnder(image: FaceImage, border: Squares = CHECKER_OUT): FaceImage {
  for (let y = 0; y < FACE_HEIGHT; y++) {
    for (let x = 0; x < FACE_WIDTH; x++) {
      const at = 4 * (y * FACE_WIDTH + x);
      if (image[at + 3]) continue;
      const squares = inBorder(x, y) ? border : CHECKER_IN;
      image.set(squares[((x >> 3) + (y >> 3)) % 2 ? 1 : 0], at);
      image[at + 3] = 255;
    }
  }
  return image;
}

/** A face as the address of an image; empty when the browser can't draw one. */
export function muralThumb(d: string, frame: string): string {
  const canvas = document.createElement('canvas');
  canvas.width = FACE_WIDTH;
  canvas.height = FACE_HEIGHT;
  const context = canvas.getContext('2d');
  if (!context) return '';
  const image = layUnder(paintMuralImage(decodeFace(d), frame), CHECKER_IN);
  context.putImageData(new ImageData(image, FACE_WIDTH), 0, 0);
  return canvas.toDataURL();
}
