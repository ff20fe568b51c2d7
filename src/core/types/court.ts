/** The Stone Court of the realm city. */

export interface CourtItem {
  /** Kind of tower, wall, trap or store. */
  k: string;
  /** Column of its first cell in the court grid. */
  x: number;
  /** Row of it. */
  z: number;
  /** Level of a tower. */
  lv?: number;
  /** Whom a tower aims at first. */
  pri?: string;
}

/** Where guard hero `u` of the court's list waits; `hide` 1 and 3 name the item `b` he hides in. */
export interface CourtPost {
  /** Which guard, by his place in the court's list. */
  u: number;
  /** Column of his cell. */
  x: number;
  /** Row of it. */
  z: number;
  /** 0 in the open, 1 in a tower, 2 behind a wall, 3 in it. */
  hide: number;
  /** The item that he hides in, by its place in the layout. */
  b?: number;
}

export interface CourtLayout {
  /** Level of the stone that it was drawn for. */
  lv: number;
  items: CourtItem[];
  posts: CourtPost[];
}

/** The attack team: its heroes, those of them who leave their robots at home, its siege engines. */
export interface CourtTeam {
  /** Heroes. */
  h: number[];
  /** Those of them who go on foot. */
  w: number[];
  /** Siege engines. */
  e: string[];
}

/** What a period of the Stone Siege brought: its number, the league, the rank, the gold. */
interface CourtPrize {
  /** Number of the period. */
  per: number;
  /** League. */
  lg: number;
  /** Rank. */
  rk: number;
  gold: number;
}

export interface Court {
  /** Level of the City Stone. */
  lv: number;
  /** Court levels of the tower kinds, 1 when absent. */
  tl?: Record<string, number>;
  /** The court as it stands. */
  L: CourtLayout;
  /** Three plan slots. */
  P: (CourtLayout | null)[];
  /** Guard heroes; a post's `u` counts in this list. */
  g: number[];
  /** Gold in the stone. */
  st: number;
  /** Percent of the steady income that flows into the stone. */
  ak: number;
  /** Seed of the terrain. */
  terr: number;
  /** Version of its grid. */
  gv: number;
  /** Level of the Siege Workshop. */
  ws?: number;
  /** Absent while it is left to the game. */
  tm?: CourtTeam;
  /** Server ms until which an engine kind is under repair. */
  fix?: Record<string, number>;
  /** Seconds that a siege still locks the stone. */
  lk?: number;
  /** Who lays that siege. */
  lkBy?: string;
  /** Its number, for whoever watches it. */
  lkId?: number;
  /** Seconds until a declared siege, and `SIEGE_DUE` more. */
  an?: number;
  /** Who declared it. */
  anBy?: string;
  /** Server ms until which the stone is spared. */
  sc?: number;
  /** Stone looks that it owns, a bit each. */
  so?: number;
  /** Place of the stone look that is worn. */
  sk?: number;
  // Totals
  /** Gold drawn from the stone so far. */
  got?: number;
  /** Gold that it has grown by itself. */
  gr?: number;
  /** Gold that heroes have given to it. */
  ad?: number;
  /** What the last period brought. */
  last?: CourtPrize;
}
