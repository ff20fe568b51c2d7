/** The Stone Court of the realm city. */

export interface CourtItem {
  /** Kind of tower, wall, trap or store. */
  k: string;
  /** Cell of the court grid. */
  x: number;
  z: number;
  /** Level of a tower. */
  lv?: number;
  /** Whom a tower aims at first. */
  pri?: string;
}

/** Where guard hero `u` of the court's list waits; `hide` 1 and 3 name the item `b` he hides in. */
export interface CourtPost {
  /** His place in the list. */
  u: number;
  x: number;
  z: number;
  /** 0 in the open, 1 in a tower, 2 behind a wall, 3 in it. */
  hide: number;
  /** The place of the item in the layout. */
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
  /** Its number. */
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
  /** Seed of the terrain, and version of the grid. */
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
  /** Seconds until a declared siege, and who declared it. */
  an?: number;
  /** Who declared it. */
  anBy?: string;
  /** Server ms until which the stone is spared. */
  sc?: number;
  /** Stone looks: the owned ones as bits, and the one worn. */
  so?: number;
  /** The one that is worn. */
  sk?: number;
  // Totals: gold drawn, grown by itself, given by heroes
  /** Gold drawn from the stone so far. */
  got?: number;
  /** Gold that it has grown by itself. */
  gr?: number;
  /** Gold that heroes have given. */
  ad?: number;
  /** Of the last period. */
  last?: CourtPrize;
}
