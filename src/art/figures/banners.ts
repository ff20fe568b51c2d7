import { type CanvasTexture, Color } from 'three';
import type { BattleWave } from '../../core/types/battlerecord';
import { BANNER_COLORS } from '../../game/online/pvp';
import { canvasTexture } from '../drawing/paint';

/** The banners of allied lords whose troops attack one after another. */

type Bearer = Pick<BattleWave, 'bn' | 'u'>;

/** Of his alliance's banner, or one that his number gives him. */
export const bannerColor = ({ bn, u = 0 }: Bearer): string =>
  BANNER_COLORS[Number(bn ?? 0)] || `hsl(${(u * 47) % 360}, 55%, 52%)`;

const SIZE = { width: 64, height: 84, notch: 67.2 } as const;
const SIGN = { x: 32, y: 33.6, ring: 17, high: 10, wide: 7 } as const;
const DARK = 'rgba(30,20,12,0.85)';
const LIGHT = 'rgba(255,244,214,0.92)';

function outline(pen: CanvasRenderingContext2D): void {
  const { width, height, notch } = SIZE;
  pen.beginPath();
  pen.moveTo(0, 0);
  pen.lineTo(width, 0);
  pen.lineTo(width, height);
  pen.lineTo(width / 2, notch);
  pen.lineTo(0, height);
  pen.closePath();
}

/** A pennant with a notch below; its sign is dark on light cloth and light on dark cloth. */
export function bannerTexture(wave: Bearer): CanvasTexture {
  const color = bannerColor(wave);
  const { r, g, b } = new Color(color);
  const sign = 0.2126 * r + 0.7152 * g + 0.0722 * b > 0.4 ? DARK : LIGHT;
  return canvasTexture(SIZE.width, SIZE.height, (pen) => {
    outline(pen);
    pen.fillStyle = color;
    pen.fill();
    pen.lineJoin = 'round';
    pen.lineWidth = 6;
    pen.strokeStyle = 'rgba(20,12,6,0.45)';
    pen.stroke();
    const { x, y, ring, high, wide } = SIGN;
    pen.beginPath();
    pen.arc(x, y, ring, 0, 2 * Math.PI);
    pen.lineWidth = 4;
    pen.strokeStyle = sign;
    pen.stroke();
    pen.beginPath();
    pen.moveTo(x, y - high);
    pen.lineTo(x + wide, y);
    pen.lineTo(x, y + high);
    pen.lineTo(x - wide, y);
    pen.fillStyle = sign;
    pen.fill();
  });
}
