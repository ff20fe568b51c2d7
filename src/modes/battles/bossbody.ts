/*
 * Sets up the state a boss's moves run on and hides what its body is made of. makeBrain gives the
 * blank brain that the motion and landing code fill in and read. swingBody and castBody aim and
 * strike through a rig body or a plain fighter, whichever the boss has, and leave any other body
 * alone.
 */
import { thunder } from '../../art/combat/beams';
import { ring } from '../../art/combat/blows';
import { bossMoveKit } from '../../art/combat/bosskits';
import { rage } from '../../art/combat/gore';
import { isFighter, isRigBody } from '../../art/figures/fighter';
import type { Point3 } from '../../art/models/kit';
import type { BattleShow } from './show';
import type { BossBrain, ShowFighter } from './types';

/** What the body of a boss can do, whatever it is made of. */

const GAP = 0.12;

/** Without the great effects a boss fights with plain moves, in the colours of its element. */
export function makeBrain({ monsterFx }: BattleShow, { index, side, of }: ShowFighter): BossBrain {
  const own = bossMoveKit(of.mon);
  // The arrays are made anew for each brain, so what one boss gathers, crushes or pulls never
  // shows up in another.
  return {
    index,
    side,
    kit: monsterFx ? own : bossMoveKit(),
    element: own.el,
    move: null,
    age: 0,
    at: 0,
    end: 0,
    hit: false,
    halfway: false,
    wait: [],
    gathered: [],
    step: 0,
    strikes: 0,
    gapMoves: 0,
    rage: false,
    aimX: 0,
    aimZ: 0,
    reach: 0,
    fromX: 0,
    fromZ: 0,
    air: 0,
    heavy: false,
    crushed: [],
    pulled: [],
    stop: null,
    spin: 1,
    puff: 0,
    points: [],
    heading: 0,
    halfAngle: 0,
    length: 0,
    toX: 0,
    toZ: 0,
  };
}

export const top = ({ barY }: ShowFighter): number => Math.max(2, barY);

export function mouth(fighter: ShowFighter): Point3 {
  const { x, z, face, radius, groundY } = fighter;
  // With face 0, radius 2 and barY 5 the mouth is 1.5 ahead of the centre and 3.5 above groundY.
  return [x + 0.75 * radius * Math.cos(face), groundY + 0.7 * top(fighter), z - 0.75 * radius * Math.sin(face)];
}

export function turnTo(fighter: ShowFighter, x: number, z: number): void {
  // This close to the point the direction means little and the boss could jerk round, so it keeps
  // its facing.
  if (Math.hypot(x - fighter.x, z - fighter.z) <= 0.05) return;
  fighter.face = Math.atan2(fighter.z - z, x - fighter.x);
  fighter.body.rotation.y = fighter.face;
}

/** Strikes towards a point; tells in how many seconds the blow lands. */
export function swingBody({ body }: ShowFighter, x: number, z: number, heavy: boolean, fallback: number): number {
  if (isRigBody(body)) {
    // Has to be read before strike, which may change it. A body that was busy already, or has no
    // blow, answers with the fallback; a blow at 0.05 s is put off to GAP.
    const { busy } = body;
    body.aim(x, z);
    body.strike(heavy);
    return busy || !body.blow ? fallback : Math.max(GAP, body.blow.at);
  }
  if (isFighter(body)) {
    body.aim?.(x, z);
    body.strike();
  }
  return fallback;
}

export function castBody({ body }: ShowFighter, x: number, z: number): void {
  if (isRigBody(body)) {
    body.aim(x, z);
    body.roar();
  } else if (isFighter(body)) {
    body.aim?.(x, z);
    body.strike();
  }
}

/** The ground trembles while a boss roars. */
export function bossRoar(show: BattleShow, fighter: ShowFighter): void {
  const { x, z, body, radius, brain } = fighter;
  const { fx, monsterFx } = show;
  // A body that is no fighter yields false here, which ?? would let through; with || a colour of 0
  // falls back as well.
  ring(fx, x, z, (isFighter(body) && body.skillFx?.[0]) || 0xffd070, 6, 0.9);
  fx.dust(x, z, 1.6);
  thunder(fx, x, z);
  if (brain && monsterFx) rage(monsterFx, x, z, radius, brain.element, top(fighter));
  show.shake(0.35);
  show.sfx('roar', fighter);
}
