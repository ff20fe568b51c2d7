import { mapBoss } from '../../core/map/land';
import { nestName } from './season';

/**
 * Bosses and nests have a name in each language, and the server knows nobody's: in the place of a name it sends a sign,
 * and whoever reads that names them. No lord can be called like one.
 */

export const bossSign = (tier: number): string => `#wb:${tier}`;
export const nestSign = (star: number): string => `#nest:${star}`;

const SIGN = /^#(wb|nest):(\d{1,9})$/;

/** The name behind a sign; any other text is a name already. */
export function foeName(text: string): string {
  const [, kind, n] = SIGN.exec(text) ?? [];
  if (kind === 'wb') return mapBoss(Number(n)).name;
  return kind === 'nest' ? nestName(Number(n)) : text;
}
