import type { BufferGeometry } from 'three';
import { joinParts } from '../kit';
import { ballistaMuzzle } from './ballista';
import { catapultFrame, catapultMuzzle } from './catapult';
import { flameTowerFrame, flameTowerMuzzle } from './flametower';
import { frostTowerFrame, frostTowerMuzzle } from './frosttower';
import { missileMuzzle, missileTowerGlow } from './missile';
import type { Muzzle } from './towerkit';

/** What the city asks of the weapons on its wall, by kind and level. */

const MUZZLES: Readonly<Record<string, (level: number) => Muzzle>> = {
  ballista: ballistaMuzzle,
  catapult: catapultMuzzle,
  flametower: flameTowerMuzzle,
  frosttower: frostTowerMuzzle,
  missile: missileMuzzle,
};

const GLOWS: Readonly<Record<string, (level: number) => BufferGeometry[]>> = {
  catapult: (level) => catapultFrame(level).glow,
  flametower: (level) => flameTowerFrame(level).glow,
  frosttower: (level) => frostTowerFrame(level).glow,
  missile: missileTowerGlow,
};

/** Where a shot leaves; heroes on a tower shoot from its deck. */
export const towerMuzzle = (kind: string, level: number): Muzzle =>
  Object.hasOwn(MUZZLES, kind) ? (MUZZLES[kind]?.(level) ?? [0, 0]) : [2.1 + 0.07 * level, 0.3];

/** Fire, ice and lamps, for a material that shines by itself; the caller owns the geometry. */
export function defenceGlowGeometry(kind: string, level: number): BufferGeometry | null {
  const parts = Object.hasOwn(GLOWS, kind) ? (GLOWS[kind]?.(level) ?? []) : [];
  return parts.length > 0 ? joinParts(parts) : null;
}
