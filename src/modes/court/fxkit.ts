import type { CourtBuilding, CourtState, CourtUnit } from '../../game/court/siege/types';
import { touch } from '../../settings/gfx';
import { worldOf } from './engines/wallplan';
import type { CourtScene } from './scene';
import { groupColor } from './types';

/** What the effects of a siege share: how much of them a device gets, and where things are in the world. */

export const DUST = 0xa89a80;
/** Seconds between two numbers over the same building. */
export const NUMBER_GAP = touch ? 0.35 * 1.6 : 0.35;

/** Touch devices get the first number. */
export const few = (onTouch: number, elsewhere: number): number => (touch ? onTouch : elsewhere);

export interface Place {
  readonly x: number;
  readonly z: number;
}

export const placeOf = ({ cx, cz }: CourtBuilding): Place => ({ x: worldOf(cx), z: worldOf(cz) });
export const pointOf = ({ x, z }: Place): Place => ({ x: worldOf(x), z: worldOf(z) });

export const topAt = (scene: CourtScene, id: number): number => scene.tops[id] ?? 1.5;

export const chestOf = ({ gy }: CourtScene, state: CourtState, unit: CourtUnit): number =>
  gy(state, unit.x, unit.z, unit) + 0.55;

/** Where a unit is drawn, and where its body is hit. */
export function bodyOf(scene: CourtScene, { i, x, z }: CourtUnit): Place & { readonly y: number; readonly h: number } {
  const view = scene.units.get(i);
  const at = pointOf(view ? { x: view.rx, z: view.rz } : { x, z });
  const foot = view?.y ?? 0.2;
  const top = view?.top ?? 1.25;
  return { ...at, y: foot + top, h: foot + 0.6 * top };
}

export const sideColor = ({ side, grp }: CourtUnit): number => (side ? 0xff4a3a : groupColor(grp));

export function jolt(scene: CourtScene, strength: number): void {
  scene.eye.shake = Math.max(scene.eye.shake, strength);
}

/** A blow on a structure, from a point of the world. */
export function hitB(scene: CourtScene, b: CourtBuilding, x: number, z: number, heavy: 0 | 1): void {
  if (b.sec >= 0) {
    scene.walls.hit(b.sec, x, z, heavy);
    return;
  }
  shake(scene, b, heavy ? 0.8 : 0.3);
  scene.fx.burst(x, z, 0xd8c8a8, heavy ? 6 : 3, 2.4, 0.1, 0.8);
}

/** It flashes and trembles. */
export function shake({ bv }: CourtScene, { id }: CourtBuilding, strength: number): void {
  const view = bv[id];
  if (!view || view.dead) return;
  view.hit = 0.08;
  view.wob = Math.max(view.wob, strength);
}
