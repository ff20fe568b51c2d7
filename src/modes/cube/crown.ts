/*
 * Keeps the crown's place in the world up to date, even while it is closed, and once it is open
 * turns the king's health into broken gems, splinters and a common pulse of gems and halo.
 * king.broken remembers the gems lost up to the last step; -1 means closed, so the first open step
 * records losses without a burst.
 */
import { MeshBasicMaterial } from 'three';
import { clamp } from '../../core/math';
import type { SquareKing } from './types';
import type { CubeRealmView } from './view';
import { isSeen, playSpaced } from './viewkit';

/** The crown of the Square King: open at the end of the fight, and poorer by a gem for every twelfth of his health. */

const GEMS = [0xff6a4a, 0x8ff4ec] as const;
const SPLINTERS = [0xff5a4a, 0x7ff0e8] as const;

export function stepCrown(view: CubeRealmView, king: SquareKing, open: boolean, health: number, jump: boolean): void {
  const { crown, torso, gems, halo } = king;
  torso.updateWorldMatrix(true, false);
  torso.localToWorld(view.king.crownAt.set(0, 4.25, 0));
  crown.visible = open;
  if (!open) {
    king.broken = -1;
    return;
  }
  // Health 0.25 gives one broken gem and 0 gives four. The tiny addend keeps an exact twelfth from
  // being rounded down to the gem before.
  const broken = clamp(Math.floor((1 / 3 - health) * 12 + 1e-9), 0, 4);
  const { x, y, z } = view.king.crownAt;
  if (king.broken >= 0 && broken > king.broken && !jump && isSeen(view, x, z)) {
    for (let i = king.broken; i < broken; i++) view.fx.burst(x, z, SPLINTERS[i % 2] ?? 0xffffff, 12, 5, 0.25, y);
    view.fx.sparkle(x, z, 0xffd84a, 10, 2, y);
    playSpaced(view, 'pickHit', 0.2);
  }
  king.broken = broken;
  const pulse = 0.5 + 0.5 * Math.sin(6 * view.time);
  for (const [i, gem] of gems.entries()) {
    const { material } = gem;
    if (!(material instanceof MeshBasicMaterial)) continue;
    // The fifth gem never breaks, since the count ends at 4.
    if (i === 4) {
      material.color.setRGB(0.6 + 0.4 * pulse, 0.95, 1);
      gem.scale.set(0.5 + 0.06 * pulse, 0.92 + 0.1 * pulse, 0.5 + 0.06 * pulse);
    } else {
      material.color.setHex(i < broken ? 0x2a2224 : (GEMS[i % 2] ?? 0xffffff));
      gem.scale.setScalar(i < broken ? 0.2 : 0.44);
    }
  }
  halo.material.opacity = 0.35 + 0.3 * pulse;
  halo.scale.setScalar(5.5 + 1.2 * pulse);
}
