import { fastAtan2, fastCos, fastSin, turnToward } from '../../core/math';
import { addTelegraph, type TelegraphFields } from './areas';
import { SECTION_GROWTH } from './foes';
import { levelOf } from './layout';
import { STEP } from './numbers';
import { gatesOf, pushEvent } from './state';
import type { FoeUnit, Telegraph, TitanState, Unit } from './types';
import { nextWaypoint } from './walk';

/** What all foes share: how they stand, walk, turn, scale, warn of a blow, and lose a cast. */

export function stand(unit: Unit): void {
  unit.mx = 0;
  unit.mz = 0;
}

export const headingTo = (unit: Unit, x: number, z: number): number => fastAtan2(x - unit.x, z - unit.z);

/** Walks toward a point with this share of full speed; a negative one backs away from it. */
export function walkToward(unit: Unit, x: number, z: number, factor: number): void {
  const dx = x - unit.x;
  const dz = z - unit.z;
  const d = Math.sqrt(dx * dx + dz * dz);
  unit.mx = d > 1e-4 ? (dx / d) * factor : 0;
  unit.mz = d > 1e-4 ? (dz / d) * factor : 0;
}

/** Radians a second of a foe on its feet. */
const TURN_RATE = 7;

export function faceToward(unit: Unit, target: Unit): void {
  unit.face = turnToward(unit.face, headingTo(unit, target.x, target.z), TURN_RATE * STEP);
}

function growth(run: TitanState, foe: FoeUnit, perSection: number): number {
  const level = levelOf(run);
  const pack = level.packs[foe.foe.enc];
  return 1 + perSection * (pack ? pack.sec : Math.max(0, foe.foe.enc - level.packs.length));
}

/** A share of a hero's health, as hard as this part of the Vale and the difficulty make it. */
export const abilityDamage = (run: TitanState, foe: FoeUnit, share: number): number =>
  share * run.sc.ref * run.sc.dmg * growth(run, foe, SECTION_GROWTH.dmg);

export const hitDamage = (foe: FoeUnit, factor = 1): number => foe.atk * factor;

/** Seconds that the party gets to read a warning. */
export const windUp = (run: TitanState, seconds: number): number => seconds * run.sc.tele;

/** Paints a warning that strikes the heroes; it goes when its maker falls during the cast. */
export function warn(
  run: TitanState,
  foe: FoeUnit,
  fields: Omit<TelegraphFields, 'src' | 'hits'> & { src?: number },
): Telegraph {
  const warning = addTelegraph(run, { ...fields, src: foe.id, hits: 0 });
  foe.foe.cast?.tele.push(warning.id);
  return warning;
}

export function startCast(
  run: TitanState,
  foe: FoeUnit,
  ab: string,
  dur: number,
  x: number,
  z: number,
  tgt: number,
): void {
  const face = x === foe.x && z === foe.z ? foe.face : headingTo(foe, x, z);
  foe.foe.cast = { ab, t: 0, dur, x, z, face, tgt, tele: [] };
  stand(foe);
  pushEvent(run, { k: 'cast', id: foe.id, ab, dur });
}

/** A stunned foe loses its cast, and what the cast had warned of never comes. */
export function breakCast(run: TitanState, foe: FoeUnit): void {
  const cast = foe.foe.cast;
  if (!cast) return;
  run.tele = run.tele.filter((warning) => !cast.tele.includes(warning.id));
  foe.foe.cast = null;
  pushEvent(run, { k: 'interrupt', id: foe.id });
}

/** Where a point ahead of a unit lies. */
export const aheadX = (unit: Unit, distance: number): number => unit.x + fastSin(unit.face) * distance;
export const aheadZ = (unit: Unit, distance: number): number => unit.z + fastCos(unit.face) * distance;

/** Whether a foe came with an arena; such a one never gives up. */
export const ofArena = (run: TitanState, foe: FoeUnit): boolean => foe.foe.enc >= levelOf(run).packs.length;

/** Walks along the path where the straight way would leave it. */
export function walkPath(run: TitanState, unit: Unit, x: number, z: number, factor: number): void {
  const next = nextWaypoint(levelOf(run), gatesOf(run), unit.x, unit.z, x, z);
  walkToward(unit, next.x, next.z, factor);
}

/** From here on a foe looks where the path leads instead of straight at its prey. */
const LONG_WAY = 12;

export function hunt(run: TitanState, foe: FoeUnit, target: Unit, factor = 1): void {
  const dx = target.x - foe.x;
  const dz = target.z - foe.z;
  if (run.seal < 0 && dx * dx + dz * dz > LONG_WAY * LONG_WAY) walkPath(run, foe, target.x, target.z, factor);
  else walkToward(foe, target.x, target.z, factor);
}
