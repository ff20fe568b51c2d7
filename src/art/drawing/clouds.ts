import type { CanvasTexture } from 'three';
import type { Random } from '../../core/rand';
import { canvasPen, canvasTexture, radialBlot, tileTexture } from './paint';

/** Clouds seen from above, painted once for whoever stands over them. */

const CLEAR = 'rgba(255,255,255,0)';

/** A closed layer, painted cloud by cloud; it can be laid as tiles, like the veil. */
export function* seaTexture(random: Random): Generator<void, CanvasTexture> {
  const spot = (): number => 512 * random();
  const pen = canvasPen(512);
  pen.fillStyle = '#93acd6';
  pen.fillRect(0, 0, 512, 512);
  for (let i = 0; i < 60; i++) {
    yield;
    radialBlot(pen, spot(), spot(), 30 + 60 * random(), 'rgba(104,124,176,0.28)', 'rgba(104,124,176,0)', 512);
  }
  for (let i = 0; i < 150; i++) {
    yield;
    const [x, y, size] = [spot(), spot(), 18 + 34 * random()];
    const shade = [x + 0.15 * size, y + 0.32 * size, 1.05 * size] as const;
    radialBlot(pen, ...shade, 'rgba(126,144,194,0.4)', 'rgba(126,144,194,0)', 512);
    radialBlot(pen, x, y, size, `rgba(250,252,255,${0.5 + 0.3 * random()})`, 'rgba(250,252,255,0)', 512);
    radialBlot(pen, x - 0.15 * size, y - 0.25 * size, 0.55 * size, 'rgba(255,255,255,0.45)', CLEAR, 512);
  }
  return tileTexture(pen);
}

/** Shreds that drift over the layer below. */
export function veilTexture(random: Random): CanvasTexture {
  return canvasTexture(512, 512, (pen) => {
    for (let i = 0; i < 70; i++) {
      const [x, y, radius] = [512 * random(), 512 * random(), 24 + 60 * random()];
      radialBlot(pen, x, y, radius, `rgba(255,255,255,${0.25 + 0.3 * random()})`, CLEAR, 512);
    }
  });
}

/** One cloud that stands out of the sea. */
export function puffSprite(random: Random): CanvasTexture {
  return canvasTexture(128, 128, (pen) => {
    for (let i = 0; i < 9; i++) {
      const a = (random() - 0.5) * 70;
      const b = (random() - 0.5) * 30 - 0.2 * Math.abs(a);
      const size = 22 + 16 * random();
      radialBlot(pen, 68 + a, 80 + b, size, 'rgba(150,166,210,0.55)', 'rgba(150,166,210,0)');
      radialBlot(pen, 64 + a, 66 + b, 0.92 * size, 'rgba(255,255,255,0.8)', CLEAR);
    }
  });
}
