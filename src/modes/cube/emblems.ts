/*
 * Draws its pictures on canvases in code and hands them out as textures. A drawing callback gets
 * the 2D context of a new canvas, which is then wrapped as a texture. Nothing is cached, so a
 * caller that needs a picture again should keep the one it has. The pennants go one step further
 * and come back as sprite materials, in the order of their table.
 */
import { CanvasTexture, SpriteMaterial, SRGBColorSpace } from 'three';
import { cubeRng } from './kit';

/** Pictures for the island by day and night: the moon, rifts in the ground, and the pennants of the lord's favour. */

function paint(width: number, height: number, draw: (pen: CanvasRenderingContext2D) => void): CanvasTexture {
  const canvas = document.createElement('canvas');
  canvas.width = width;
  canvas.height = height;
  const pen = canvas.getContext('2d');
  // Without a 2D context the drawing is skipped, and the caller still gets a texture of the right
  // size, only blank.
  if (pen) draw(pen);
  const texture = new CanvasTexture(canvas);
  // Canvas colours are sRGB; without this mark three would take them as linear and show them too
  // pale.
  texture.colorSpace = SRGBColorSpace;
  return texture;
}

function disc(pen: CanvasRenderingContext2D, x: number, y: number, r: number, fill: string | CanvasGradient): void {
  pen.fillStyle = fill;
  pen.beginPath();
  pen.arc(x, y, r, 0, 2 * Math.PI);
  pen.fill();
}

/**
 * Centre x, centre y and radius in canvas pixels. Each must stay inside the disc of radius 24
 * around (64, 64): the first lies about 9.2 from the centre and reaches 15.2.
 */
const CRATERS = [
  [58, 57, 6],
  [71, 68, 4],
  [60, 74, 3.2],
  [70, 53, 2.6],
] as const;

export const moonTexture = (): CanvasTexture =>
  paint(128, 128, (pen) => {
    // The glow starts at radius 22, just under the rim of the disc, and is gone at 64, the edge of
    // the canvas, so no square outline shows.
    const glow = pen.createRadialGradient(64, 64, 22, 64, 64, 64);
    glow.addColorStop(0, 'rgba(255,250,230,0.5)');
    glow.addColorStop(1, 'rgba(255,250,230,0)');
    disc(pen, 64, 64, 64, glow);
    disc(pen, 64, 64, 24, '#f6f0d8');
    for (const [x, y, r] of CRATERS) disc(pen, x, y, r, 'rgba(170,160,140,0.5)');
  });

const RIFT_PASSES = [
  [12, 0.22],
  [6, 0.45],
  [2.5, 1],
] as const;

/** The same cracks three times over, each thinner and brighter. */
export const riftTexture = (): CanvasTexture =>
  paint(128, 128, (pen) => {
    pen.lineCap = pen.lineJoin = 'round';
    for (const [width, alpha] of RIFT_PASSES) {
      // The generator starts again from the same seed on each pass, so the passes trace the same
      // paths. One shared generator would scatter three different sets of cracks.
      const draw = cubeRng(20_983);
      pen.lineWidth = width;
      pen.strokeStyle = `rgba(255,255,255,${alpha})`;
      for (let k = 0; k < 5; k++) {
        let [x, y, angle] = [64, 64, (k / 5) * 2 * Math.PI + 0.6 * draw()];
        pen.beginPath();
        pen.moveTo(x, y);
        // Six steps of 9 reach at most 54 from the centre, and half of the widest line adds 6, so
        // a crack ends within the 64 that the canvas has.
        for (let n = 0; n < 6; n++) {
          angle += (draw() - 0.5) * 0.9;
          x += 9 * Math.cos(angle);
          y += 9 * Math.sin(angle);
          pen.lineTo(x, y);
        }
        pen.stroke();
      }
    }
  });

/** By job. */
const PENNANTS = [
  ['#4f8a3a', '🧺'],
  ['#5a6a80', '⛏\uFE0F'],
  ['#b8682a', '🧱'],
  ['#a8363a', '🛡\uFE0F'],
] as const;

const pennant = (color: string, icon: string): CanvasTexture =>
  paint(96, 128, (pen) => {
    pen.beginPath();
    pen.moveTo(6, 4);
    for (const [x, y] of [
      [90, 4],
      [90, 112],
      [48, 92],
      [6, 112],
    ] as const) {
      // The point at (48, 92) cuts the notch into the lower edge; closePath adds the left side.
      pen.lineTo(x, y);
    }
    pen.closePath();
    pen.fillStyle = color;
    pen.fill();
    pen.lineWidth = 5;
    pen.strokeStyle = '#f2d080';
    pen.stroke();
    pen.font = '54px "Noto Color Emoji", "Apple Color Emoji", "Segoe UI Emoji", sans-serif';
    pen.textAlign = 'center';
    pen.textBaseline = 'middle';
    pen.fillStyle = '#fff';
    pen.fillText(icon, 48, 50);
  });

/** Markers of the job that the lord pays for. */
export const favourMaterials = (): SpriteMaterial[] =>
  PENNANTS.map(([color, icon]) => new SpriteMaterial({ map: pennant(color, icon), fog: false }));
