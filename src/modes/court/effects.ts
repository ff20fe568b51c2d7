/*
 * Turns one event of the siege into sights in the scene. Shots, blows, nets and pulses go straight
 * to their own functions, while events about a building or a unit are first looked up by index in
 * the state. Small unit effects are made right here. Nothing is kept between calls.
 */
import type { CourtFx, CourtState, CourtUnit } from '../../game/court/siege/types';
import { ambush, struck, unleashed } from './blows';
import { bodyOf, chestOf, pointOf } from './fxkit';
import type { CourtScene } from './scene';
import { docked, engineShot, landed, ramBlow, towerShell, towerShot } from './shots';
import { felled, fuseLit, pulsed, sprung } from './traps';

/** Shows what a step of the siege has told. Whatever speaks of something that isn't there shows nothing. */
export function onFx(scene: CourtScene, state: CourtState, event: CourtFx): void {
  switch (event.k) {
    case 'shot':
      towerShot(scene, state, event);
      break;
    case 'shell':
      towerShell(scene, state, event);
      break;
    case 'boom':
      landed(scene, state, event);
      break;
    case 'fire':
      engineShot(scene, state, event);
      break;
    case 'ram':
      ramBlow(scene, state, event);
      break;
    case 'dock':
      docked(scene, state, event);
      break;
    case 'hit':
      struck(scene, state, event);
      break;
    case 'net':
      scene.traps.cover(event.us);
      break;
    case 'pulse':
      pulsed(scene, state, event);
      break;
    case 'trap':
    case 'fuse':
    case 'down': {
      // Three kinds share this lookup, so a missing building is dealt with once for all of them.
      const b = state.b[event.b];
      if (!b) break;
      if (event.k === 'trap') sprung(scene, state, b);
      else if (event.k === 'fuse') fuseLit(scene, b);
      else felled(scene, b);
      break;
    }
    // Has its own empty case because it shows nothing and must not reach the unit lookup below.
    case 'sec':
      break;
    default: {
      // A heal is shown on unit v; the other kinds left over name their unit in u. A new kind of
      // event that is not in UnitFx fails the type check here.
      const unit = state.u[event.k === 'heal' ? event.v : event.u];
      if (unit) onUnit(scene, state, event.k, unit);
    }
  }
}

type UnitFx = 'heal' | 'spawn' | 'die' | 'ult' | 'ambush' | 'out' | 'fall';

function onUnit(scene: CourtScene, state: CourtState, what: UnitFx, unit: CourtUnit): void {
  const { fx, units } = scene;
  const { x, z } = pointOf(unit);
  if (what === 'ult') unleashed(scene, state, unit);
  else if (what === 'ambush') ambush(scene, state, unit);
  else if (what === 'heal') fx.sparkle(x, z, 0x7dff8a, 6, 0.4, chestOf(scene, state, unit));
  else if (what === 'spawn') fx.smoke(x, z, 0.5, 0x6a5a4a, 6);
  else if (what === 'out') fx.sparkle(x, z, 0xffffff, 8, 0.5, 0.4);
  else if (what === 'die') fx.dust(x, z, 0.5);
  else {
    // The dust rises where the body is drawn, read before the blow is passed on.
    const at = bodyOf(scene, unit);
    // Thrown off the wall, toward +x.
    units.hurt(unit.i, (units.get(unit.i)?.x ?? unit.x) - 0.3, units.get(unit.i)?.z ?? unit.z, 1);
    fx.dust(at.x, at.z, 0.5);
  }
}
