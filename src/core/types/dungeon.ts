/** Talisman Dungeons: the vault, the open gate, the run under way and the last ones. */

export type RunRole = 'tank' | 'heal' | 'buff' | 'ward' | 'range' | 'melee';

/** A hero as he enters a dungeon. */
export interface RunMember {
  id: number;
  /** Name. */
  n: string;
  /** Class. */
  c: string;
  /** Level. */
  L: number;
  hp: number;
  /** Seconds between two blows. */
  cd: number;
  /** Damage a second. */
  dps: number;
  /** Reach of his blows. */
  rg: number;
  /** How fast he walks. */
  sp: number;
  /** Potions that he carries. */
  pot: number;
  role: RunRole;
  /** Share of his health that he wins back each second beyond what everybody does. */
  rgn: number;
}

/** All that a run's result follows from; the viewers replay it. */
export interface RunSetup {
  /** Number of the dungeon. */
  d: number;
  /** Seed of the run's chance. */
  seed: number;
  /** The city's typical hero, by whom the creatures are measured. */
  ref: { dps: number; hp: number };
  team: RunMember[];
  /** Power level of the dungeon, absent for 1. */
  lv?: number;
}

/** Who still stood in the way when a team's time was up. */
export interface RunLate {
  /** Kind of the greatest creature. */
  mob: string;
  /** Percent of its health. */
  left: number;
}

export interface RunResult {
  /** Seconds until its end. */
  t: number;
  ok: boolean;
  kills: number;
  /** Ids of the heroes who fell. */
  fallen: number[];
  /** The camp that they reached. */
  room: number;
  /** The boss left the dungeon's own talisman. */
  key: boolean;
  /** It was lost to the clock, and to nobody's strength. */
  late?: RunLate;
}

export interface DungeonRunRecord {
  /** When it ended. */
  t: number;
  /** Number of the dungeon. */
  d: number;
  ok: boolean;
  names: string[];
  /** How many fell. */
  fallen: number;
  /** The camp that they reached. */
  room: number;
  /** Gold for the team. */
  gold: number;
  /** Gold for the treasury. */
  cut: number;
  /** Experience for each hero. */
  xp: number;
  /** What it began with, for whoever watches it again. */
  set: RunSetup;
  /** Seconds until its end. */
  dur: number;
  /** Time was up. */
  late?: RunLate;
  /** The best time so far. */
  rec?: 1;
  /** An artifact, by id. */
  art?: string;
  /** What the treasury got for it: the team's best had one as good. */
  sold?: number;
  /** A material, by id. */
  mat?: string;
  /** How much of it. */
  mn?: number;
  /** A find, by id. */
  good?: string;
  /** The dungeon's own talisman once more. */
  key?: 1;
  /** The next dungeon's talisman, by id. */
  nk?: string;
  /** An ancient skill, by id. */
  an?: string;
}

export interface DungeonGate {
  /** Number of the dungeon. */
  d: number;
  /** When it closes. */
  end: number;
  /** Gold that the lord adds. */
  prize: number;
  /** Volunteers. */
  heroes: number[];
  /** Since when there are enough volunteers. */
  ready?: number;
}

export interface DungeonRun {
  id: number;
  /** Number of the dungeon. */
  d: number;
  /** What it begins with. */
  set: RunSetup;
  /** Its end is known from the beginning. */
  res: RunResult;
  /** Gold that the lord adds. */
  prize: number;
  heroes: number[];
  /** When they enter. */
  t0: number;
  /** When they are done. */
  end: number;
}

export interface DungeonState {
  /** State of its own chance. */
  rng: number;
  /** Talismans in the vault, by id. */
  keys: Record<string, number>;
  gate?: DungeonGate;
  run?: DungeonRun;
  /** The newest first. */
  last: DungeonRunRecord[];
  /** Runs so far. */
  n: number;
  /** Those that were won. */
  ok: number;
  /** Talismans found. */
  got: number;
  // By dungeon
  /** Runs of each dungeon. */
  dn: number[];
  /** Runs of each that were won. */
  dw: number[];
  /** Best time in each, in seconds. */
  bt: number[];
  /** Kills of late: a dungeon grows harder by them. */
  kl: [time: number, dungeon: number, kills: number][];
}
