import { rand } from '../../core/rand';
import type { FoeUnit, GateTest, HeroUnit, RunEvent, TitanState, Unit, UnitStatus } from './types';

/** What every part of a run asks of its record. */

export function pushEvent(run: TitanState, event: RunEvent): void {
  run.ev.push(event);
}

/** An id that nothing else in this run has. */
export function takeId(run: TitanState): number {
  return run.nextId++;
}

export function unitById(run: TitanState, id: number): Unit | undefined {
  const units = run.units;
  for (let i = 0; i < units.length; i++) if (units[i]?.id === id) return units[i];
  return undefined;
}

export const isHero = (unit: Unit): unit is HeroUnit => unit.hero !== null;
export const isFoe = (unit: Unit): unit is FoeUnit => unit.foe !== null;

export function heroAt(run: TitanState, slot: number): HeroUnit | undefined {
  const unit = run.units[slot];
  return unit && isHero(unit) ? unit : undefined;
}

/** On his feet: neither dead nor down. */
export function isActive(unit: Unit | undefined): unit is Unit {
  return unit?.alive === true && !unit.hero?.down;
}

/** May be hit and chosen. */
export function isTargetable(unit: Unit | undefined): unit is Unit {
  return isActive(unit) && !unit.off;
}

export function freshStatus(): UnitStatus {
  return {
    stun: 0,
    slowT: 0,
    slowF: 0,
    guardT: 0,
    guardF: 1,
    rageT: 0,
    rageF: 0,
    hasteT: 0,
    hasteF: 0,
    tauntT: 0,
    tauntBy: -1,
    iframe: 0,
    dotT: 0,
    dotDps: 0,
    dotSrc: -1,
  };
}

/** Always draws, whatever the chance, so that the draws that follow stay in step. */
export function chance(run: TitanState, p: number): boolean {
  return rand(run) < p;
}

/** Room between two bodies. */
export function edgeDistance(a: Unit, b: Unit): number {
  const dx = b.x - a.x;
  const dz = b.z - a.z;
  return Math.sqrt(dx * dx + dz * dz) - a.r - b.r;
}

/** Where the encounter of an arena stands in `encs`: behind those of the packs. */
export function arenaEncounter(run: TitanState, arena: number): number {
  return run.encs.length - run.stats.bossT.length + arena;
}

let gated: TitanState | undefined;
const gateOpen: GateTest = (arena) => gated?.encs[arenaEncounter(gated, arena)]?.st === 3;

/** Tells which ways out are open: those of cleared arenas. Good until the next run asks. */
export function gatesOf(run: TitanState): GateTest {
  gated = run;
  return gateOpen;
}

const ABILITY_COLORS: readonly (readonly [color: number, words: RegExp])[] = [
  [0xff7a1a, /fire|lava|flame|ember|meteor|magma|cinder|ash|burn/],
  [0x5ad8ff, /ice|frost|snow|hail|rime|cold|blizz|glac/],
  [0xb050ff, /void|shadow|rift|dark|abyss|night/],
  [0xd8703a, /rock|slam|boulder|quake|stomp|earth|stone|crush|smash/],
  [0x7ef08a, /heal|holy|light/],
];

/** The colour of a blast or a cast, by the words in its name. */
export function abilityColor(name: string): number {
  const lower = name.toLowerCase();
  return ABILITY_COLORS.find(([, words]) => words.test(lower))?.[0] ?? 0xff3a30;
}
