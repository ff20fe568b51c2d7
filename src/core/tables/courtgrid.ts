import { NUM_LOCALE } from '../i18n';
import { clamp } from '../math';
/** The yard around the City Stone: its grid and terrain, what may stand on it, and the numbers of its sieges. */

export const COURT_SIDE = 56;
export const COURT_CELLS = COURT_SIDE * COURT_SIDE;
export const COURT_MIDDLE = COURT_SIDE / 2;
/** Width of the strip on which attackers land. */
export const COURT_EDGE = 4;

export const T_FLAT = 0;
export const T_HILL = 1;
export const T_BOG = 2;
export const T_ROCK = 3;

// A siege in steps and seconds
export const SIEGE_HZ = 30;
export const SIEGE_DT = 1 / SIEGE_HZ;
export const SIEGE_TIME = 180;
export const SIEGE_GROUPS = 4;
/** Seconds to look at a court and to plan before a siege begins. */
export const SIEGE_PLAN_SECONDS = 120;
export const SIEGE_FLAGS_MAX = 2;
export const SIEGE_DOCK_TIME = 3;
export const SIEGE_AIMS = ['tower', 'wall', 'hq', 'near'] as const;

/** What each stone bond adds to the stone in a siege; four bonds count. */
export const BOND_HP = 0.05;
export const BOND_PULSE = 0.05;

// What can be built

export const COURT_ITEM_SIZE: Readonly<Record<string, number>> = {
  hq: 4,
  store: 3,
  barracks: 3,
  wall: 1,
  gate: 1,
  moat: 1,
  watch: 2,
  ballista: 2,
  frost: 2,
  flame: 2,
  catapult: 3,
  missile: 3,
  bastion: 3,
  spike: 1,
  barrel: 1,
  icetrap: 1,
  tar: 1,
  net: 1,
  bomb: 1,
  lurk: 1,
};

export type CourtTowerKind = 'watch' | 'bastion' | 'ballista' | 'flame' | 'frost' | 'catapult' | 'missile';

interface CourtTower {
  readonly hp: number;
  readonly r: number;
  /** Nothing nearer than this can be hit. */
  readonly min?: number;
  readonly dmg: number;
  readonly cd: number;
  readonly pri: 'near' | 'strong' | 'mech';
  readonly delay?: number;
  readonly aoe?: number;
  readonly chain?: number;
  readonly slow?: number;
  readonly burn?: number;
  readonly salvo?: true;
}

export const COURT_TOWER_STATS: Readonly<Record<CourtTowerKind, CourtTower>> = {
  watch: { hp: 1, r: 8, dmg: 0.05, cd: 1, pri: 'near' },
  bastion: { hp: 1.6, r: 5, dmg: 0.1, cd: 1.4, pri: 'strong' },
  ballista: { hp: 1, r: 11, dmg: 0.14, cd: 2.5, pri: 'strong' },
  flame: { hp: 1.2, r: 4.5, dmg: 0.03, cd: 0.8, pri: 'near', aoe: 1.5, burn: 0.03 },
  frost: { hp: 1, r: 7, dmg: 0.03, cd: 1.2, pri: 'near', chain: 3, slow: 0.6 },
  catapult: { hp: 1, r: 14, min: 4, dmg: 0.12, cd: 4, pri: 'near', delay: 1.2, aoe: 1.8 },
  missile: { hp: 1.1, r: 10, dmg: 0.05, cd: 3, pri: 'mech', aoe: 1, salvo: true },
};
/** Towers on a hill reach farther. */
export const HILL_RANGE = 1.25;

export const COURT_TOWER_KINDS = Object.keys(COURT_TOWER_STATS) as readonly CourtTowerKind[];
/** In the order in which a generated layout takes them. */
export const COURT_TOWER_ORDER = ['watch', 'ballista', 'frost', 'flame', 'catapult', 'missile', 'bastion'] as const;

/** Whom a tower can be told to shoot at first. */
export const COURT_PRIORITIES = ['near', 'strong', 'heal', 'mech'] as const;

export interface CourtTrap {
  /** Stone level that opens it. */
  readonly lv: number;
  readonly r: number;
  readonly dmg?: number;
  /** Factors against engines: of its damage, of its stun. */
  readonly eng?: number;
  readonly estun?: number;
  readonly stun?: number;
  readonly slow?: number;
  readonly fire?: number;
  readonly fireT?: number;
  readonly near?: number;
  readonly fuse?: number;
  /** Health and attack of the lurkers it lets out. */
  readonly ghp?: number;
  readonly gatk?: number;
}

/** Classes that see traps before they step on them. */
export const TRAP_SCOUTS: readonly string[] = ['rogue', 'ghost'];
/** Guards that hide in a trap, and more of them from a level of the court on. */
const LURKERS = { n: 2, more: 3, from: 8 } as const;

export const COURT_TRAPS = {
  spike: { lv: 1, r: 1.2, dmg: 0.3 },
  icetrap: { lv: 3, r: 1.5, dmg: 0.1, stun: 1.5, slow: 0.5 },
  barrel: { lv: 2, r: 2, dmg: 0.25 },
  tar: { lv: 4, r: 1.5, fire: 0.06, fireT: 6 },
  net: { lv: 5, r: 1.5, stun: 3, estun: 0.5 },
  bomb: { lv: 6, r: 2.2, dmg: 0.35, eng: 2, near: 1, fuse: 0.8 },
  lurk: { lv: 7, r: 1.5, near: 1.5, ghp: 1, gatk: 0.6 },
} as const satisfies Readonly<Record<string, CourtTrap>>;
export type CourtTrapKind = keyof typeof COURT_TRAPS;
/** What a trap does, as its text tells it. */
export function trapFigures(kind: CourtTrapKind): Readonly<Record<string, string>> {
  const { stun = 0, estun = 1, fireT = 0, fuse = 0, eng = 1 }: CourtTrap = COURT_TRAPS[kind];
  const said = (n: number): string => n.toLocaleString(NUM_LOCALE);
  return {
    stun: said(stun),
    estun: said(stun * estun),
    fire: said(fireT),
    fuse: said(fuse),
    eng: said(eng),
    ram: said(COURT_TUNING.fireRam),
    n: said(LURKERS.n),
    more: said(LURKERS.more),
    from: said(LURKERS.from),
  };
}
/** The same for towers and engines. */
export const towerFigures = (kind: CourtTowerKind): Readonly<Record<string, string>> => ({
  n: String(COURT_TOWER_STATS[kind].chain ?? 1),
  mech: COURT_TUNING.missileMech.toLocaleString(NUM_LOCALE),
});
export const engineFigures = (): Readonly<Record<string, string>> => ({
  top: COURT_TUNING.topBal.toLocaleString(NUM_LOCALE),
});
export const COURT_TRAP_KINDS = Object.keys(COURT_TRAPS) as readonly CourtTrapKind[];

interface CourtEngine {
  /** Health in good heroes, and cells a second. */
  readonly hp: number;
  readonly speed: number;
  readonly r: number;
  readonly min?: number;
  readonly delay?: number;
  /** Damage to units and to buildings. */
  readonly ud: number;
  readonly bd: number;
  readonly aoe?: number;
  readonly cd: number;
}

export const COURT_ENGINES = {
  cat: { hp: 3, speed: 1.6, r: 12, min: 4, delay: 1.4, ud: 0.6, bd: 3, aoe: 1.6, cd: 5 },
  ram: { hp: 7, speed: 2, r: 0, ud: 0, bd: 5, cd: 2 },
  bal: { hp: 3, speed: 1.8, r: 11, ud: 3, bd: 1.2, cd: 3 },
  tower: { hp: 9, speed: 1.6, r: 0, ud: 0, bd: 0, cd: 3 },
} as const satisfies Readonly<Record<string, CourtEngine>>;
export type CourtEngineKind = keyof typeof COURT_ENGINES;
export const ENGINE_KINDS = Object.keys(COURT_ENGINES) as readonly CourtEngineKind[];

/** What a court has beyond one for each of its levels. */
const FIRST_TOWERS = 2;

export const COURT_TUNING = {
  /** What a level adds to traps, towers and barracks. */
  levelMul: (lv: number): number => 1 + 0.022 * (lv - 1),
  /**
   * What the number of towers, as the court level that allows so many, does to their damage and to the health of all. From the
   * eighth level on one more adds little to what all of them do together: as much as it takes from their health.
   */
  tdm: (lv: number): number =>
    lv > 8 ? (6.2 + 0.3 * (lv - 8)) / (FIRST_TOWERS + lv) : 0.85 - 0.0047 * (lv - 1) * (lv - 1),
  shp: (lv: number): number => 74 - 1.8 * (lv - 1),
  /** What a workshop level adds to engines. */
  engineMul: (lv: number): number => 0.9 + 0.05 * (lv - 1),
  /** The share of that health that each kind has; what has none can't fall. */
  hp: { hq: 4, store: 1.2, barracks: 1.2, wall: 0.045, gate: 0.04, moat: 0 },
  /** Share of health at which a hero retreats. */
  retreat: 0.2,
  heal: 1.5,
  /** What a bounty flag on a building adds to the attackers' damage to it. */
  flag: 0.1,
  ambush: 2,
  /** Defenders on a wall: reach of a fighter, range of a marksman, and what engines do to them. */
  topReach: 2,
  topRange: 1.3,
  topCat: 1.25,
  topBal: 1.5,
  /** Seconds until a bomb set off by another goes up. */
  chainFuse: 0.3,
  missileMech: 1.5,
  fireRam: 1.5,
  salvo: (lv: number): number => (lv >= 9 ? 5 : lv >= 5 ? 4 : 3),
  soldiers: (lv: number): number => (lv >= 5 ? 4 : 3),
  soldierAtk: 0.6,
  lurkers: (lv: number): number => (lv >= LURKERS.from ? LURKERS.more : LURKERS.n),
  /** Cells from his post that a guard goes after somebody. */
  leash: 8,
  /** Defenders on a wall are covered; a fall from it takes this share of their health, and stuns for seconds. */
  topCover: 0.75,
  topFall: 0.25,
  fallStun: 1,
  /** What hammers do to buildings, and what arrows and spells do. */
  breakClose: 1.9,
  breakFar: 0.62,
  /** Arrows and fire against the ram. */
  arrowRam: 0.4,
  /** Engines against walls, and against everything else. */
  engineWall: 1,
  engineHouse: 0.7,
  /** The City Stone strikes back: seconds between pulses, cells around it, share of a hero's health, from empty to full. */
  pulse: { cd: 5, r: [2.5, 5], dmg: [0.03, 0.08] },
} as const;

export const isTower = (kind: string): kind is CourtTowerKind => Object.hasOwn(COURT_TOWER_STATS, kind);
export const isTrap = (kind: string): kind is CourtTrapKind => Object.hasOwn(COURT_TRAPS, kind);
export const isWallPiece = (kind: string): boolean => kind === 'wall' || kind === 'gate' || kind === 'moat';
/** Thin things may touch others, and attackers get past them. */
export const isThin = (kind: string): boolean => isWallPiece(kind) || isTrap(kind);
/** Counts for the destroyed share of a court. */
export const isScored = (kind: string): boolean =>
  kind === 'hq' || kind === 'store' || kind === 'barracks' || isTower(kind);

export const sizeOf = (kind: string): number => COURT_ITEM_SIZE[kind] ?? 1;

// What a stone level allows

export const COURT_MAX_LV = 12;

/** Levels at which its walls are built anew: of wood, of a town's stone, as a fortress, as a king's. */
export const COURT_RANKS = [1, 4, 7, 10] as const;
export const courtRank = (lv: number): 0 | 1 | 2 | 3 =>
  lv >= COURT_RANKS[3] ? 3 : lv >= COURT_RANKS[2] ? 2 : lv >= COURT_RANKS[1] ? 1 : 0;

interface CourtAllowance {
  readonly tow: number;
  /** Towers of one kind. */
  readonly per: number;
  readonly wall: number;
  readonly trap: number;
  readonly store: number;
  readonly barr: number;
  readonly guard: number;
}

/** The court level that as many towers belong to; a court that has just been raised is no weaker until they stand. */
export const levelByTowers = (towers: number, lv: number): number => clamp(towers - FIRST_TOWERS, 1, lv);

export const courtAllowance = (lv: number): CourtAllowance => ({
  tow: FIRST_TOWERS + lv,
  per: 1 + Math.ceil(lv / 4),
  wall: 20 + 8 * lv,
  trap: 2 * lv,
  store: 1 + Math.floor(lv / 3),
  barr: 1 + Math.floor(lv / 5),
  guard: Math.min(8, 1 + lv),
});

export const trapOpen = (kind: string, lv: number): boolean => isTrap(kind) && lv >= COURT_TRAPS[kind].lv;
export const lurkMax = (lv: number): number => (lv >= 8 ? 2 : 1);
/** Minutes of income that the stone holds. */
export const stoneCapFactor = (lv: number): number => 240 + 60 * lv;
