/** Talisman Dungeons: the vault, the open gate, the run under way and the last ones. */

export type RunRole = 'tank' | 'heal' | 'buff' | 'ward' | 'range' | 'melee';

/** A hero as he enters a dungeon. */
export interface RunMember {
  id: number;
  /** Name, class and level. */
  n: string;
  c: string;
  L: number;
  hp: number;
  /** Seconds between two blows. */
  cd: number;
  dps: number;
  /** Reach and speed. */
  rg: number;
  sp: number;
  pot: number;
  role: RunRole;
  /** Share of his health that he wins back each second beyond what everybody does. */
  rgn: number;
}

/** All that a run's result follows from; the viewers replay it. */
export interface RunSetup {
  d: number;
  seed: number;
  /** The city's typical hero, by whom the creatures are measured. */
  ref: { dps: number; hp: number };
  team: RunMember[];
  /** Power level of the dungeon, absent for 1. */
  lv?: number;
}

export interface RunResult {
  t: number;
  ok: boolean;
  kills: number;
  /** Ids of the heroes who fell. */
  fallen: number[];
  room: number;
  /** The boss left the dungeon's own talisman. */
  key: boolean;
}

export interface DungeonRunRecord {
  t: number;
  d: number;
  ok: boolean;
  names: string[];
  fallen: number;
  room: number;
  gold: number;
  cut: number;
  xp: number;
  set: RunSetup;
  dur: number;
  rec?: 1;
  art?: string;
  mat?: string;
  mn?: number;
  good?: string;
  key?: 1;
  nk?: string;
  an?: string;
}

export interface DungeonGate {
  d: number;
  end: number;
  prize: number;
  heroes: number[];
  /** Since when there are enough volunteers. */
  ready?: number;
}

export interface DungeonRun {
  id: number;
  d: number;
  set: RunSetup;
  res: RunResult;
  prize: number;
  heroes: number[];
  t0: number;
  end: number;
}

export interface DungeonState {
  rng: number;
  keys: Record<string, number>;
  gate?: DungeonGate;
  run?: DungeonRun;
  last: DungeonRunRecord[];
  n: number;
  ok: number;
  got: number;
  // By dungeon: runs, wins, best time
  dn: number[];
  dw: number[];
  bt: number[];
  kl: [time: number, dungeon: number, kills: number][];
}
