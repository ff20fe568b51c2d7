import { t } from '../../core/i18n';
import { mapBoss } from '../../core/map/land';
import { isTowerType, type TowerType } from '../../core/tables/tuning';
import { nestName } from './season';

/**
 * Bosses, nests, guards and towers have a name in each language, and whoever tells of them doesn't know the reader's: in
 * the place of a name he sends a sign, and the reader names them. No lord can be called like one.
 */

export const bossSign = (tier: number): string => `#wb:${tier}`;
export const nestSign = (star: number): string => `#nest:${star}`;
export const guardSign = (n: number): string => `#watch:${n}`;
export const towerSign = (type: TowerType | 'tower', n: number): string => `#${type}:${n}`;

const SIGN = /^#([a-z]{1,12}):(\d{1,9})$/;

/** The name behind a sign; any other text is a name already. */
export function foeName(text: string): string {
  const [, kind, n] = SIGN.exec(text) ?? [];
  if (kind === 'wb') return mapBoss(Number(n)).name;
  if (kind === 'nest') return nestName(Number(n));
  if (kind === 'watch' || kind === 'tower') return t(`war.${kind}`, { n });
  return isTowerType(kind) ? `${t(`def.bld.${kind}.name`)} ${n}` : text;
}

/** The weapon behind a sign. */
export function signedWeapon(text: string): TowerType | undefined {
  const kind = SIGN.exec(text)?.[1];
  return isTowerType(kind) ? kind : undefined;
}
