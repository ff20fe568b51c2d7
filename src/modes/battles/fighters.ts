import type { Gore } from '../../art/combat/bosskits';
import { FX_ELEMENT_COLORS } from '../../art/combat/tables';
import { isFighter } from '../../art/figures/fighter';
import { clamp } from '../../core/math';
import type { Side } from '../../core/types/battle';
import type { BattleShow } from './show';
import type { ShowFighter } from './types';

/** How it stands with a fighter, and what he is made of. */

/** A fighter begins to fall with this, and has fallen at 1. */
const FALLING = 0.001;

/** Radius of a hero on his own feet, and how far he reaches. */
export const ORDINARY = 0.38;
export const ARM = 1.75;

/** How far from its middle one stands to strike it. */
export const reachOf = ({ radius, structure }: ShowFighter): number => ARM + (structure ? 1.4 : 1) * radius - ORDINARY;

export const other = (side: Side): Side => (side === 0 ? 1 : 0);
export const stands = ({ fall, hidden }: ShowFighter): boolean => fall === 0 && !hidden;

/** The standing fighters of the other side that a boss or a hero can be after. */
export const foes = (show: BattleShow, side: Side): ShowFighter[] =>
  show.sides[other(side)].filter((fighter) => stands(fighter) && !fighter.structure);

export function gore({ brain, structure, mech }: ShowFighter): Gore {
  if (brain) return brain.kit.gore ?? 'blood';
  if (structure) return 'stone';
  return mech ? 'metal' : 'blood';
}

/** The two colours of a fighter's effects. */
export function tint(show: BattleShow, { brain, body }: ShowFighter): readonly [number, number] {
  if (brain && show.monsterFx) {
    const [bright, main] = FX_ELEMENT_COLORS[brain.element];
    return [main, bright];
  }
  return (isFighter(body) && body.skillFx) || [0xffb060, 0xff8040];
}

export function hide(fighter: ShowFighter, on: boolean): void {
  fighter.hidden = on;
  fighter.root.visible = !on;
}

export function setBar(fighter: ShowFighter, hp: number): void {
  fighter.share = clamp(hp / (fighter.max || 1), 0, 1);
  fighter.bar = fighter.share > 0 && fighter.fall === 0;
}

/** Begins to fall; how it looks is the frame's business. */
export function drop(fighter: ShowFighter): void {
  fighter.fall = FALLING;
  fighter.bar = false;
}
