/** The attackers or those whom they meet. */
export type Side = 0 | 1;

/** A fighter as battles, recordings and the server hand it around. */
export interface Fighter {
  name: string;
  cls: string;
  level: number;
  hp: number;
  /** Full health; the starting health when absent. */
  max?: number;
  atk: number;
  /** Seconds between two actions. */
  cd: number;
  /** How many enemies one blow strikes, 1 when absent. */
  cleave?: number;
  /** Mark of the fighter's robot. */
  mk?: number;
  /** Rides a robot that can merge into a Colossus. */
  ko?: number;
  /** Set for monsters, defences and merged Colossi. */
  mon?: string;
  /** A merged Colossus: its pilots' places in the same list. */
  kp?: number[];
  heroId?: number;
  u?: string | number;
}

/** A fighter of a field battle, which knows a gate, a stone and a back row. */
export interface FieldFighter extends Fighter {
  /** 1 the gate, 2 the Dominion Stone. */
  st?: number;
  /** Waits in the back row until the gate falls. */
  bh?: number;
}

export interface FieldSide {
  f: FieldFighter[];
  tac: string;
  focus?: string;
  boost?: number;
  name?: string;
  tag?: string;
  banner?: string | number;
}

export interface FieldBattleInput {
  /** Version of the rules that this battle was fought under, 1 to 4. */
  v?: number;
  seed: number;
  maxT?: number;
  a: FieldSide;
  b: FieldSide;
}

/** One blow, heal, merge, break, lord's move or siege engine, in order of time. */
export interface TimelineEntry {
  t: number;
  side: 0 | 1;
  a: number;
  b: number;
  dmg: number;
  crit: boolean;
  heal?: 1;
  /** 1 a Colossus forms, 2 it breaks. */
  ko?: 1 | 2;
  p?: number[];
  h?: number[];
  mv?: string;
  en?: string;
}

export interface FieldBattleResult {
  timeline: TimelineEntry[];
  won: boolean;
  hp: [number[], number[]];
  kills: [number[], number[]];
  dealt: [number[], number[]];
  /** When each side's front row was broken; 0 without one, null when it held. */
  broke: [number | null, number | null];
  end: number;
}
