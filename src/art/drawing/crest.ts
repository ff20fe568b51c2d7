import { cssColor } from '../../core/color';
import type { Crest } from '../../core/formulas/cosmrules';

/** A lord's crest: a shield in two colours with a sign on it. */

const EMOJI_FONT = '"Apple Color Emoji", "Segoe UI Emoji", "Noto Color Emoji", sans-serif';
/** How far down the sign stands, so that it sits in the widest part of the shield. */
const SIGN_HEIGHT: Readonly<Record<string, number>> = { kite: 0.42, heater: 0.47 };

/** Lays the outline of a shield into a square of side `n`; an unknown shape is a heater. */
function crestPath(g: CanvasRenderingContext2D, shape: string, n: number, inset: number): void {
  const c = n / 2;
  const far = n - inset;
  g.beginPath();
  if (shape === 'round') g.arc(c, c, c - inset, 0, 2 * Math.PI);
  else if (shape === 'hex') {
    for (let i = 0; i < 6; i++) {
      const a = (i * Math.PI) / 3 - Math.PI / 2;
      g.lineTo(c + (c - inset) * Math.cos(a), c + (c - inset) * Math.sin(a));
    }
  } else if (shape === 'kite') {
    g.moveTo(c, inset);
    g.lineTo(far, 0.36 * n);
    g.lineTo(c, far);
    g.lineTo(inset, 0.36 * n);
  } else {
    g.moveTo(inset, inset + 0.04 * n);
    g.lineTo(far, inset + 0.04 * n);
    g.lineTo(far, 0.52 * n);
    g.quadraticCurveTo(far - 0.04 * n, 0.84 * n, c, far);
    g.quadraticCurveTo(inset + 0.04 * n, 0.84 * n, inset, 0.52 * n);
  }
  g.closePath();
}

export function paintCrest(g: CanvasRenderingContext2D, n: number, { shape, field, edge, icon }: Crest): void {
  g.clearRect(0, 0, n, n);
  crestPath(g, shape, n, 0.05 * n);
  g.fillStyle = cssColor(field);
  g.fill();
  g.lineJoin = 'round';
  g.lineWidth = 0.07 * n;
  g.strokeStyle = cssColor(edge);
  g.stroke();
  crestPath(g, shape, n, 0.15 * n);
  g.globalAlpha = 0.55;
  g.lineWidth = 0.02 * n;
  g.stroke();
  g.globalAlpha = 1;
  g.fillStyle = '#fff';
  g.font = `${Math.round(0.46 * n)}px ${EMOJI_FONT}`;
  g.textAlign = 'center';
  g.textBaseline = 'middle';
  g.fillText(icon, n / 2, (SIGN_HEIGHT[shape] ?? 0.5) * n);
}
