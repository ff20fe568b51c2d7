/*
 * Paints one square tile each for water and lava and puts it on an unlit material. The seeds are
 * fixed, so a tile comes out the same each time; adding or moving a draw from rng changes every
 * mark after it. All marks go through tiled, which leaves no seam where the picture repeats.
 */
import { type CanvasTexture, MeshBasicMaterial } from 'three';
import { canvasTexture, glowBlot, type Pen } from '../../../art/drawing/paint';
import { seededRandom } from '../../../core/rand';

/** Water and lava: unlit pictures that run over whatever is drawn with them. */

const SIZE = 128;
const SHIFTS = [-SIZE, 0, SIZE] as const;

/** Draws a mark nine times, so that it goes on at the other side of the tile. */
function tiled(x: number, y: number, draw: (x: number, y: number) => void): void {
  // A mark at x = 125 with radius 8 reaches 133; its copy at -3 paints the 5 pixels that belong at
  // the left edge.
  for (const dx of SHIFTS) for (const dy of SHIFTS) draw(x + dx, y + dy);
}

function paintWater(pen: Pen): void {
  const rng = seededRandom(31);
  pen.fillStyle = 'rgb(46,120,142)';
  pen.fillRect(0, 0, SIZE, SIZE);
  for (let i = 0; i < 26; i++) {
    const [x, y, radius] = [SIZE * rng(), SIZE * rng(), 8 + 18 * rng()];
    const rgb = rng() < 0.5 ? '24,82,108' : '70,160,176';
    tiled(x, y, (cx, cy) => glowBlot(pen, cx, cy, radius, rgb, 0.5));
  }
  pen.lineCap = 'round';
  for (let i = 0; i < 46; i++) {
    // Drawn outside the callback, because all nine copies must be alike to meet at the edges.
    const [x, y, width] = [SIZE * rng(), SIZE * rng(), 6 + 16 * rng()];
    pen.lineWidth = 0.8 + 1.6 * rng();
    pen.strokeStyle = `rgba(214,244,255,${0.25 + 0.45 * rng()})`;
    tiled(x, y, (cx, cy) => {
      pen.beginPath();
      pen.moveTo(cx - width / 2, cy);
      pen.quadraticCurveTo(cx, cy - 2.5, cx + width / 2, cy);
      pen.stroke();
    });
  }
}

function paintLava(pen: Pen): void {
  const rng = seededRandom(37);
  pen.fillStyle = 'rgb(168,36,8)';
  pen.fillRect(0, 0, SIZE, SIZE);
  for (let i = 0; i < 34; i++) {
    const [x, y, radius] = [SIZE * rng(), SIZE * rng(), 6 + 16 * rng()];
    const rgb = rng() < 0.6 ? '255,120,24' : '255,214,96';
    tiled(x, y, (cx, cy) => glowBlot(pen, cx, cy, radius, rgb, 0.75));
  }
  // The dark plates come after the glowing blots and so lie on top of them.
  pen.fillStyle = 'rgba(46,14,8,0.82)';
  for (let i = 0; i < 16; i++) {
    const [x, y, radius] = [SIZE * rng(), SIZE * rng(), 4 + 9 * rng()];
    const corners = 5 + Math.floor(3 * rng());
    const plate = Array.from({ length: corners }, (_, k) => {
      const angle = (2 * Math.PI * k) / corners;
      const away = radius * (0.6 + 0.5 * rng());
      return [away * Math.cos(angle), 1.6 * away * Math.sin(angle)] as const;
    });
    tiled(x, y, (cx, cy) => {
      pen.beginPath();
      // On an empty path the first lineTo only sets the starting point, and fill closes the
      // outline by itself.
      for (const [dx, dy] of plate) pen.lineTo(cx + dx, cy + dy);
      pen.fill();
    });
  }
}

const liquidTexture = (kind: 'water' | 'lava'): CanvasTexture =>
  canvasTexture(SIZE, SIZE, kind === 'water' ? paintWater : paintLava);

/**
 * Each call paints a new picture and makes a new material, so whoever shifts its map moves no
 * other liquid.
 */
export const liquidMaterial = (kind: 'water' | 'lava'): MeshBasicMaterial =>
  new MeshBasicMaterial({ map: liquidTexture(kind) });
