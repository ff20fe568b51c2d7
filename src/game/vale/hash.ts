/*
 * Folds chosen parts of a run's state into one 32-bit number without changing the run. Each value
 * is mixed into the result of those before it, so the order of the folds is part of the outcome.
 */
import { itemCode } from './items';
import { heroAt } from './state';
import type { TitanState } from './types';

/** The fingerprint of a run: equal runs have equal ones at every step. */

function hashMix(h: number, value: number): number {
  // `value | 0` cuts off fractions, which is why positions, health and chest progress are scaled
  // and rounded before they are folded.
  const mixed = Math.imul(h ^ (value | 0), 16777619);
  return mixed ^ (mixed >>> 15);
}

export function stateHash(run: TitanState): number {
  let h = 2166136261 | 0;
  const fold = (value: number): void => {
    h = hashMix(h, value);
  };
  fold(run.tick);
  fold(run.rng);
  fold(run.nextId);
  for (const { id, x, z, hp, alive, hero } of run.units) {
    fold(id);
    fold(Math.round(x * 1000));
    fold(Math.round(z * 1000));
    fold(Math.round(hp * 100));
    // Packs two flags into one number: 1 for alive, 2 for down, 3 for both.
    fold((alive ? 1 : 0) + (hero?.down ? 2 : 0));
  }
  for (const { st } of run.encs) fold(st);
  for (const value of [run.cp, run.wipes, run.done, run.seal]) fold(value);
  for (const list of [run.tele, run.haz, run.shots]) fold(list.length);
  for (const progress of run.chests) fold(Math.round(progress * 100));
  for (const { id, it, x, z } of run.drops) {
    fold(id);
    fold(itemCode(it));
    fold(Math.round(x * 1000));
    fold(Math.round(z * 1000));
  }
  fold(run.pots);
  for (let slot = 0; slot < 4; slot++) for (const it of heroAt(run, slot)?.hero.eq ?? []) fold(itemCode(it));
  for (const { dead, k } of run.gs) {
    fold(dead);
    fold(k);
  }
  // Makes the result unsigned, so that `hashText` never shows a minus sign.
  return h >>> 0;
}

/** As the result screen shows it. */
export const hashText = (hash: number): string => hash.toString(16).padStart(8, '0');
