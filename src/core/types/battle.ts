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
  /** The hero that he is in his city. */
  heroId?: number;
  /** The lord whose fighter he is. */
  u?: string | number;
}

/** A fighter of a field battle, which knows a gate, a stone and a back row. */
export interface FieldFighter extends Fighter {
  /** 1 the gate, 2 the Dominion Stone. */
  st?: number;
  /** Waits in the back row until the gate falls. */
  bh?: number;
  /** A hero of whoever watches. */
  mine?: true;
}

export interface FieldSide {
  /** Its fighters, the front row first. */
  f: FieldFighter[];
  /** How they fight: `charge`, `wall` or `flank`. */
  tac: string;
  /** Whom they go for first. */
  focus?: string;
  /** Extra share of their strength. */
  boost?: number;
  name?: string;
  /** Tag of their alliance. */
  tag?: string;
  /** Colour of their banner. */
  banner?: string | number;
}

export interface FieldBattleInput {
  /** Version of the rules that this battle was fought under, 1 to 4. */
  v?: number;
  /** Seed of the battle's chance. */
  seed: number;
  /** Seconds after which it ends undecided. */
  maxT?: number;
  /** The attackers. */
  a: FieldSide;
  /** The defenders. */
  b: FieldSide;
}

/** One blow, heal, merge, break, lord's move or siege engine, in order of time. */
export interface TimelineEntry {
  /** Seconds since the beginning. */
  t: number;
  /** Who acts. */
  side: 0 | 1;
  /** Place of the one who acts. */
  a: number;
  /** Place of the one whom he strikes or heals. */
  b: number;
  dmg: number;
  crit: boolean;
  /** `dmg` is health given. */
  heal?: 1;
  /** 1 a Colossus forms, 2 it breaks. */
  ko?: 1 | 2;
  /** Those concerned: pilots, or whom a move or an engine reaches. */
  p?: number[];
  /** Their health afterwards, or the change of it. */
  h?: number[];
  /** A lord's move. */
  mv?: string;
  /** A siege engine. */
  en?: string;
}

export interface FieldBattleResult {
  timeline: TimelineEntry[];
  /** By the attackers. */
  won: boolean;
  /** Health that each has left. */
  hp: [number[], number[]];
  /** How many each has killed. */
  kills: [number[], number[]];
  /** Damage that each has dealt. */
  dealt: [number[], number[]];
  /** When each side's front row was broken; 0 without one, null when it held. */
  broke: [number | null, number | null];
  /** Seconds that it took. */
  end: number;
  /** The attackers' blows were multiplied by it, those of their foes divided. */
  luck: number;
}
