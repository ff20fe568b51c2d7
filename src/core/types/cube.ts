/** The weekly Cube Realm event, as the city keeps it. Job, material, defence and shape are places in the tables of `game/cube/record`. */

export interface CubeTeam {
  id: number;
  /** Its name, a place in the list of team names. */
  nm?: number;
  /** Pattern of its banner. */
  pat?: number;
  /** Shape of its tower. */
  sh: number;
  /** The heroes; the next five lists run beside it. */
  h: number[];
  /** Cube Points that each hero has to spend. */
  kp: number[];
  /** Each hero's pickaxe tier. */
  w: number[];
  /** Points that each hero has earned in the event. */
  ke: number[];
  /** Rating by which each hero's pay is reckoned. */
  xr: number[];
  /** Phases that each hero has served. */
  ph: number[];
  /** Who fell in the last phase rests in this one. */
  rest: number[];
  /** Floors of its tower. */
  fl: number;
  /** Progress of the next floor, 0 to 1. */
  pr: number;
  /** The most floors so far. */
  best: number;
  /** What is left of the tower's base, 0 to 1. */
  base: number;
  /** Depth of its pit. */
  dep: number;
  /** Materials in store, wood first. */
  m: number[];
  /** Cube Points earned. */
  pts: number;
  kills: number;
  /** Damage dealt to the Square King. */
  bd: number;
  /** Level of each defence that stands. */
  df: number[];
  /** Level of each defence that was ordered. */
  od: number[];
  /** Who ordered each defence last, -1 for nobody. */
  ob: number[];
  /** Spike trap charges. */
  dk: number;
  /** The team at the other end of its bridge. */
  br?: number;
  /** Share of this team's half that stands. */
  bb?: number;
}

export interface CubeGoal {
  /** Day of the event, from 0. */
  d: number;
  /** Kind, a place in the table of goals. */
  k: number;
  /** The amount to reach. */
  n: number;
  /** What was reached. */
  v?: number;
  /** Whether it was enough. */
  ok?: 0 | 1;
}

/** What one phase did to a team. Fields that would be 0 are absent. */
export interface CubeTeamLog {
  id: number;
  /** Shape of its tower. */
  sh: number;
  /** Floors at the start. */
  f0: number;
  /** Floors at the end. */
  f1: number;
  /** Progress of the next floor at the start. */
  p0?: number;
  /** Progress of the next floor at the end. */
  p1?: number;
  /** What stood of the base at the start, 0 to 1. */
  b0: number;
  /** What stood of it at the end. */
  b1: number;
  /** Cube Points that it made. */
  pts: number;
  kills: number;
  /** Floors lost. */
  lost: number;
  /** Heroes who fell. */
  fall: number[];
  /** By hero: -1 rest, 0 gather, 1 dig, 2 build, 3 guard. */
  jobs: number[];
  /** Materials gathered. */
  got: number[];
  /** Chests found. */
  ch: number;
  /** Damage to the Square King. */
  bd: number;
  /** It has had a clean night. */
  cl?: 1;
  /** A storm came over it. */
  st?: 1;
  /** It has found the falling star. */
  sr?: 1;
  /** It has held off the King. */
  hd?: 1;
  /** Creatures caught by its spikes. */
  ab?: number;
  /** Creatures that its turret shot. */
  tk?: number;
  /** What the King broke of its base. */
  ks?: number;
  /** Damage to him through his guards. */
  gk?: number;
  /** Damage to him through his crown. */
  cr?: number;
  /** Share of its half of the bridge that stands. */
  bb?: number;
  /** Points for help across the bridge. */
  bh?: number;
  /** The whole bridge stood all night. */
  bn?: 1;
}

/** The same with what the next phase starts from. */
export interface CubeTeamResult extends CubeTeamLog {
  /** Its heroes. */
  h: number[];
  /** Points of each hero after the city's cut. */
  hp: number[];
  /** Materials in store. */
  m: number[];
  /** Depth of the pit. */
  dep: number;
  /** Level of each defence that stands. */
  df?: number[];
  /** Spike trap charges. */
  dk?: number;
  /** Floor work done by torchlight. */
  nw?: number;
  /** Wood from caught creatures. */
  dw?: number;
  /** Material from the turret's kills. */
  to?: number;
  /** Which material that was. */
  toi?: number;
}

/** The Square King's night: his targets' team ids (-1 none), his phase at dusk, and the share of the night in each. */
export interface KingRoute {
  /** The team that he goes for first, -1 for none. */
  t: number;
  /** The one after that, -1 for none. */
  t2: number;
  /** His phase at dusk. */
  p0: number;
  /** Share of the night in each phase. */
  d: number[];
}

interface CubeRoundBase {
  /** Its number in the event. */
  i: number;
  night: boolean;
  seed: number;
  /** Strongest wave. */
  wave: number;
  /** The job that the lord pays more for, -1 for none. */
  foc: number;
  /** Points for the city's pool. */
  cut: number;
  /** The King's health afterwards. */
  boss?: number;
  /** The King has died. */
  bk?: 1;
  /** Rare sight of this phase, a place in the table of them. */
  rare?: number;
  /** The team that the King's eye is on. */
  kt?: number;
  /** Where he walks. */
  kr?: KingRoute;
}

/** One phase of the event, resolved when it starts and applied when it ends. */
export interface CubeRoundResult extends CubeRoundBase {
  /** What it did to each team. */
  t: CubeTeamResult[];
}

export interface CubeRoundLog extends CubeRoundBase {
  /** What it did to each team. */
  t: CubeTeamLog[];
}

export interface CubeRun {
  /** Number of the event. */
  e: number;
  /** The phase last started. */
  i: number;
  /** Teams, in the order in which they were formed. */
  t: CubeTeam[];
  /** Heroes on their way to the gate, or without a team yet. */
  wait: number[];
  /** Heroes inside, the newest last. */
  ord: number[];
  /** Pay ratings of the waiting. */
  xq?: Record<string, number>;
  /** Phases that are over. */
  log: CubeRoundLog[];
  /** The phase that runs. */
  cur?: CubeRoundResult;
  /** Cube Points of all. */
  pts: number;
  kills: number;
  /** Number of the next team. */
  nid: number;
  /** Power of the event's ordinary hero. */
  ref: number;
  /** The Square King, once he has come. */
  boss?: { hp: number; max: number };
  /** The team that his eye is on. */
  kt?: number;
  /** Goal of the day. */
  gl?: CubeGoal;
  /** Cube Medals won by goals. */
  gb?: number;
  /** Goals reached. */
  gw?: number;
  /** The most floors of teams that have gone. */
  top?: number;
  /** Gold and experience of those who left before the end, and how many they were. */
  paid?: { gold: number; xp: number; n: number };
}

export interface CubeTeamSummary {
  /** Names of its heroes. */
  names: string[];
  /** The most floors. */
  fl: number;
  /** Cube Points that it made. */
  pts: number;
  id: number;
  /** Floors at the end. */
  f: number;
  /** Shape of its tower. */
  sh?: number;
  /** Its name, a place in the list of team names. */
  nm?: number;
  /** Pattern of its banner. */
  pat?: number;
  /** Progress of the next floor. */
  pr?: number;
  /** What was left of the base. */
  b?: number;
  /** Level of each defence that stood. */
  df?: number[];
  /** Spike trap charges. */
  dk?: number;
  /** Depth of the pit. */
  dep?: number;
  /** The team at the other end of its bridge. */
  br?: number;
}

export interface CubeEventRecord {
  /** Number of the event. */
  e: number;
  /** Cube Points. */
  pts: number;
  kills: number;
  /** The highest tower. */
  best: number;
  /** How far the King was beaten, as a tier of the prize. */
  boss: number;
  /** The same as a share of his health. */
  bp: number;
  /** Cube Medals. */
  nis: number;
  /** Gold paid to heroes. */
  gold: number;
  /** Experience given to heroes. */
  xp: number;
  /** How many were paid. */
  heroes: number;
  /** The highest first. */
  teams: CubeTeamSummary[];
  /** Cube Medals won by goals. */
  gb?: number;
  /** Goals reached. */
  gw?: number;
}

export interface CubeState {
  /** State of its own chance. */
  rng: number;
  /** The last global phase handled. */
  hi: number;
  /** Heroes allowed inside; -1 leaves it to them. */
  q: number;
  /** The job that the lord pays more for, -1 for none. */
  foc: number;
  /** The best pickaxe that the Cube Smith makes. */
  wt: number;
  /** Level of the Foundation Stone. */
  ward: number;
  /** The city's own Cube Points. */
  pool: number;
  /** Cube Medals. */
  nis: number;
  /** The most floors ever. */
  best: number;
  /** Events that are over. */
  n: number;
  /** The newest first. */
  last: CubeEventRecord[];
  /** The goal that the lord wants next, and how much it asked for when he chose it. */
  gq?: number;
  gn?: number;
  /** Looks that the city has. */
  own?: string[];
  /** The colours that its towers have, by id. */
  pal?: string;
  /** The look of its pickaxes. */
  pk?: string;
  /** Levels of the defences' plans. */
  sc?: number[];
  /** Teams may build bridges. */
  bs?: 1;
  /** The event that runs. */
  run?: CubeRun;
}
