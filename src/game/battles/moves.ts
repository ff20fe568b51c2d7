/** What lords can play in a raid, and what their siege engines do. Each move fires at most once in a battle. */

export interface WarMove {
  readonly icon: string;
  /** `open` at the first blow, `fall` once an own fighter fell, `half` below half of the side's health. */
  readonly trig: 'open' | 'fall' | 'half';
  readonly fx: 'hurt' | 'heal' | 'atk' | 'guard';
  readonly v: number;
  /** `hurt` strikes only the n most dangerous. */
  readonly n?: number;
  readonly dur?: number;
}

export const WAR_MOVES: Readonly<Record<string, WarMove>> = {
  volley: { icon: '🏹', trig: 'open', fx: 'hurt', v: 0.06 },
  catapult: { icon: '🪨', trig: 'open', fx: 'hurt', v: 0.2, n: 4 },
  horn: { icon: '📯', trig: 'fall', fx: 'atk', v: 0.15, dur: 15 },
  banner: { icon: '🚩', trig: 'half', fx: 'heal', v: 0.1 },
  wallbows: { icon: '🎯', trig: 'open', fx: 'hurt', v: 0.06 },
  shieldwall: { icon: '🛡️', trig: 'open', fx: 'guard', v: 0.2, dur: 15 },
  prayer: { icon: '🙏', trig: 'half', fx: 'heal', v: 0.1 },
  laststand: { icon: '⚔️', trig: 'fall', fx: 'atk', v: 0.2, dur: 15 },
};

interface SiegeEngine {
  readonly icon: string;
  readonly fx: 'hurt' | 'breach' | 'cover';
  /** The only tactic under which the engine is of use. */
  readonly tac?: 'gate' | 'storm';
  readonly n?: number;
  readonly dur?: number;
  /** Strength by engine level. */
  readonly v: (level: number) => number;
}

export const SIEGE_ENGINES: Readonly<Record<string, SiegeEngine>> = {
  cat: { icon: '🪨', fx: 'hurt', v: (lv) => 0.05 + 0.01 * lv },
  bal: { icon: '🏹', fx: 'hurt', n: 3, v: (lv) => 0.15 + 0.02 * lv },
  ram: { icon: '🐏', fx: 'breach', tac: 'gate', dur: 15, v: (lv) => 0.1 + 0.02 * lv },
  tower: { icon: '🗼', fx: 'cover', tac: 'storm', dur: 15, v: (lv) => 0.1 + 0.02 * lv },
};
