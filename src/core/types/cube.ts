/** The weekly Cube Realm event, as the city keeps it. Job, material, defence and shape are places in the tables of `game/cube/record`. */

export interface CubeTeam {
  id: number;
  /** Name, banner pattern and tower shape. */
  nm?: number;
  pat?: number;
  sh: number;
  /** The heroes; the next five lists run beside it. */
  h: number[];
  /** Cube Points to spend. */
  kp: number[];
  /** Pickaxe tier. */
  w: number[];
  /** Points earned in the event. */
  ke: number[];
  /** Rating that his pay goes by. */
  xr: number[];
  /** Phases served. */
  ph: number[];
  /** Who fell in the last phase rests in this one. */
  rest: number[];
  /** Floors, progress of the next one, and the highest ever. */
  fl: number;
  pr: number;
  best: number;
  /** What is left of the tower's base, 0 to 1. */
  base: number;
  /** Depth of the pit, and the materials in store. */
  dep: number;
  m: number[];
  pts: number;
  kills: number;
  /** Damage dealt to the Square King. */
  bd: number;
  /** Defences built and ordered by kind, and who ordered each last (-1 nobody). */
  df: number[];
  od: number[];
  ob: number[];
  /** Spike trap charges. */
  dk: number;
  /** The bridge's other team, and how much of this team's half stands. */
  br?: number;
  bb?: number;
}

export interface CubeGoal {
  /** Day from 0, kind, and the amount to reach. */
  d: number;
  k: number;
  n: number;
  v?: number;
  ok?: 0 | 1;
}

/** What one phase did to a team. Fields that would be 0 are absent. */
export interface CubeTeamLog {
  id: number;
  sh: number;
  /** Floors, progress and base at the start and at the end. */
  f0: number;
  f1: number;
  p0?: number;
  p1?: number;
  b0: number;
  b1: number;
  pts: number;
  kills: number;
  /** Floors lost, and the heroes who fell. */
  lost: number;
  fall: number[];
  /** By hero: -1 rest, 0 gather, 1 dig, 2 build, 3 guard. */
  jobs: number[];
  got: number[];
  /** Chests found. */
  ch: number;
  bd: number;
  /** A clean night, a storm, the falling star, the King held off. */
  cl?: 1;
  st?: 1;
  sr?: 1;
  hd?: 1;
  /** Creatures caught by spikes and shot by the turret. */
  ab?: number;
  tk?: number;
  /** Base lost to the King, and damage to him through his guards and his crown. */
  ks?: number;
  gk?: number;
  cr?: number;
  /** The half bridge, points for help across it, and a night that the whole bridge stood. */
  bb?: number;
  bh?: number;
  bn?: 1;
}

/** The same with what the next phase starts from. */
export interface CubeTeamResult extends CubeTeamLog {
  h: number[];
  /** Points of each hero after the city's cut. */
  hp: number[];
  m: number[];
  dep: number;
  df?: number[];
  dk?: number;
  /** Floor work by torchlight, and wood from caught creatures. */
  nw?: number;
  dw?: number;
  /** Material from the turret's kills, and which. */
  to?: number;
  toi?: number;
}

/** The Square King's night: his targets' team ids (-1 none), his phase at dusk, and the share of the night in each. */
export interface KingRoute {
  t: number;
  t2: number;
  p0: number;
  d: number[];
}

interface CubeRoundBase {
  i: number;
  night: boolean;
  seed: number;
  /** Strongest wave. */
  wave: number;
  foc: number;
  /** Points for the city's pool. */
  cut: number;
  /** The King's health afterwards, and whether he died. */
  boss?: number;
  bk?: 1;
  rare?: number;
  kt?: number;
  kr?: KingRoute;
}

/** One phase of the event, resolved when it starts and applied when it ends. */
export interface CubeRoundResult extends CubeRoundBase {
  t: CubeTeamResult[];
}

export interface CubeRoundLog extends CubeRoundBase {
  t: CubeTeamLog[];
}

export interface CubeRun {
  e: number;
  /** The phase last started. */
  i: number;
  t: CubeTeam[];
  /** Heroes on their way to the gate, or without a team yet. */
  wait: number[];
  /** Heroes inside, the newest last. */
  ord: number[];
  /** Pay ratings of the waiting. */
  xq?: Record<string, number>;
  log: CubeRoundLog[];
  cur?: CubeRoundResult;
  pts: number;
  kills: number;
  nid: number;
  /** Power of the event's ordinary hero. */
  ref: number;
  boss?: { hp: number; max: number };
  kt?: number;
  gl?: CubeGoal;
  gb?: number;
  gw?: number;
  paid?: { gold: number; xp: number; n: number };
}

export interface CubeTeamSummary {
  names: string[];
  fl: number;
  pts: number;
  id: number;
  f: number;
  sh?: number;
  nm?: number;
  pat?: number;
  pr?: number;
  b?: number;
  df?: number[];
  dk?: number;
  dep?: number;
  br?: number;
}

export interface CubeEventRecord {
  e: number;
  pts: number;
  kills: number;
  best: number;
  boss: number;
  bp: number;
  nis: number;
  gold: number;
  xp: number;
  heroes: number;
  teams: CubeTeamSummary[];
  gb?: number;
  gw?: number;
}

export interface CubeState {
  rng: number;
  /** The last global phase handled. */
  hi: number;
  /** Heroes allowed inside; -1 leaves it to them. */
  q: number;
  foc: number;
  wt: number;
  ward: number;
  pool: number;
  /** Cube Medals. */
  nis: number;
  best: number;
  n: number;
  last: CubeEventRecord[];
  gq?: number;
  own?: string[];
  pal?: string;
  pk?: string;
  sc?: number[];
  bs?: 1;
  run?: CubeRun;
}
