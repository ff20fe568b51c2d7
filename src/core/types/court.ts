/** The Stone Court of the realm city. */

export interface CourtItem {
  k: string;
  /** Cell of the court grid. */
  x: number;
  z: number;
  lv?: number;
  pri?: string;
}

/** Where guard hero `u` of the court's list waits; `hide` 1 and 3 name the item `b` he hides in. */
export interface CourtPost {
  u: number;
  x: number;
  z: number;
  hide: number;
  b?: number;
}

export interface CourtLayout {
  lv: number;
  items: CourtItem[];
  posts: CourtPost[];
}

/** The attack team: its heroes, those of them who leave their robots at home, its siege engines. */
export interface CourtTeam {
  h: number[];
  w: number[];
  e: string[];
}

/** What a period of the Stone Siege brought: its number, the league, the rank, the gold. */
interface CourtPrize {
  per: number;
  lg: number;
  rk: number;
  gold: number;
}

export interface Court {
  /** Level of the City Stone. */
  lv: number;
  /** Court levels of the tower kinds, 1 when absent. */
  tl?: Record<string, number>;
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
  gv: number;
  /** Level of the Siege Workshop. */
  ws?: number;
  tm?: CourtTeam;
  /** Server ms until which an engine kind is under repair. */
  fix?: Record<string, number>;
  /** Seconds that a siege still locks the stone. */
  lk?: number;
  /** Seconds until a declared siege, and who declared it. */
  an?: number;
  anBy?: string;
  /** Server ms until which the stone is spared. */
  sc?: number;
  /** Stone looks: the owned ones as bits, and the one worn. */
  so?: number;
  sk?: number;
  // Totals: gold drawn, grown by itself, given by heroes
  got?: number;
  gr?: number;
  ad?: number;
  last?: CourtPrize;
}
