/*
 * Turns a short body description into a complete unit record. The foe path builds on the plain
 * one: it takes an id from the run, joins the foe part to a fresh unit, then enters the result in
 * the run's units, events and encounter.
 */
import { freshStatus, pushEvent, takeId } from './state';
import type { FoePart, FoeUnit, TitanState, Unit } from './types';

/** How heroes and foes come onto the field. */

/** What everybody brings along. */
type Body = Pick<Unit, 'kind' | 'look' | 'x' | 'z' | 'r' | 'hp' | 'atk' | 'cd' | 'range' | 'speed'> &
  Partial<Pick<Unit, 'y' | 'face'>>;

export function newUnit(
  id: number,
  side: Unit['side'],
  { kind, look, x, z, r, hp, atk, cd, range, speed, y = 0, face = 0 }: Body,
): Unit {
  // Full health is whatever `hp` comes in, and the first attack waits half a cooldown: a `cd` of 2
  // starts `atkT` at 1.
  return {
    id,
    side,
    kind,
    look,
    x,
    z,
    y,
    face,
    vx: 0,
    vz: 0,
    mx: 0,
    mz: 0,
    kx: 0,
    kz: 0,
    dashT: 0,
    dashX: 0,
    dashZ: 0,
    r,
    hp,
    maxHp: hp,
    atk,
    cd,
    atkT: cd / 2,
    range,
    speed,
    alive: true,
    off: false,
    deadT: 0,
    target: -1,
    st: freshStatus(),
    swing: 0,
    hero: null,
    foe: null,
  };
}

/** A foe of an encounter; `own` is what sets it apart from the plainest one. */
export function spawnFoe(
  run: TitanState,
  body: Body,
  own: Pick<FoePart, 'def' | 'enc' | 'elite' | 'cds'> & Partial<FoePart>,
): FoeUnit {
  const foe: FoePart = {
    def: own.def,
    enc: own.enc,
    hx: body.x,
    hz: body.z,
    aggro: 0,
    thr: [0, 0, 0, 0],
    stg: 0,
    stgMax: 0,
    elite: own.elite,
    t: 0,
    mode: 0,
    a: 0,
    b: 0,
    phase: 0,
    enraged: false,
    fightT: 0,
    cds: own.cds,
    cast: null,
    g: -1,
  };
  // `own` is laid over the defaults last, so any optional field it carries, such as `g` or
  // `stgMax`, wins.
  const unit = Object.assign(newUnit(takeId(run), 1, body), { foe: Object.assign(foe, own) });
  run.units.push(unit);
  pushEvent(run, { k: 'spawn', id: unit.id });
  // An `enc` that matches no encounter is skipped, yet the foe still stands in the field.
  run.encs[own.enc]?.ids.push(unit.id);
  return unit;
}
