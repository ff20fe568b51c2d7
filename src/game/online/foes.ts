import { mapBoss } from '../../core/map/land';
import { called, said, spoken, type Words, words } from '../../core/said';
import { isTowerType, type TowerType } from '../../core/tables/tuning';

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
export function foeCalled(text: string): Words {
  const [, kind, n] = SIGN.exec(text) ?? [];
  if (kind === 'wb') return called(mapBoss(Number(n)));
  if (kind === 'nest') return said('nest.name', { n: Number(n) });
  if (kind === 'watch' || kind === 'tower') return said(`war.${kind}`, { n: Number(n) });
  return isTowerType(kind) ? words`${said(`def.bld.${kind}.name`)} ${Number(n)}` : text;
}
export const foeName = (text: string) => spoken(foeCalled(text));

/** The weapon behind a sign. */
export function signedWeapon(text: string): TowerType | undefined {
  const kind = SIGN.exec(text)?.[1];
  return isTowerType(kind) ? kind : undefined;
}
