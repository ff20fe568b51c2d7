import type { SkyIsle } from '../../core/map/isles';

/**
 * The plan of a keep's town. The map, the picture in the keep's panel and the island of the live war all build the same
 * town from it. Everything is in map units; a point at height z is drawn z higher up the page.
 */

/** What something covers when it is drawn, with its height and its shadow: x0, y0, x1, y1. */
export type DrawnBox = [x0: number, y0: number, x1: number, y1: number];

export interface TownPoint {
  readonly x: number;
  readonly y: number;
  readonly z: number;
}

interface Standing {
  /** Depth: larger is nearer to the viewer. */
  readonly key: number;
  readonly bb: DrawnBox;
  /** Where its foot stands. */
  readonly z: number;
  readonly h: number;
}
/** A piece of a ring wall between two towers. */
export interface TownWall extends Standing {
  readonly t: 'wall';
  /** Flat lists: its middle line, and for each point the outward normal. */
  readonly pts: readonly number[];
  readonly nrm: readonly number[];
  readonly th: number;
}
export type TowerRoof = 'cone' | 'spire' | 'obel' | 'flat';
export interface TownTower extends Standing {
  readonly t: 'tower';
  readonly x: number;
  readonly y: number;
  readonly r: number;
  readonly roof: TowerRoof;
  readonly rh: number;
  /** A pennant flies on it. */
  readonly ban: boolean;
}
export type BoxKind = 'gate' | 'house' | 'barn' | 'hall' | 'stall' | 'dock' | 'step';
export interface TownBox extends Standing {
  readonly t: 'box';
  readonly x: number;
  readonly y: number;
  /** Length along its axis, depth across it, and the axis. */
  readonly w: number;
  readonly d: number;
  readonly ca: number;
  readonly sa: number;
  /** Height of the gable roof, 0 for a flat top. */
  readonly rh: number;
  /** -2 is the keep's roof colour, -1 its wall tops', from 0 on one of the roofs' or of the stalls' colours. */
  readonly roof: number;
  readonly kind: BoxKind;
}
export interface TownSlab extends Standing {
  readonly t: 'slab';
  readonly pts: readonly number[];
  readonly top: 'pave' | 'hall';
  /** With battlements. */
  readonly cren: boolean;
  readonly kids: TownItem[];
}
export interface TownDome extends Standing {
  readonly t: 'dome';
  readonly x: number;
  readonly y: number;
  readonly r: number;
}
export interface TownCrystal extends Standing {
  readonly t: 'crys';
  readonly x: number;
  readonly y: number;
  readonly r: number;
  readonly c: number;
  readonly glow?: boolean;
}
export type TownItem = TownWall | TownTower | TownBox | TownSlab | TownDome | TownCrystal;

interface Lying {
  readonly bb: DrawnBox;
}
interface Patch extends Lying {
  readonly x: number;
  readonly y: number;
  readonly w: number;
  readonly d: number;
  readonly ca: number;
  readonly sa: number;
}
export interface TownPaving extends Lying {
  readonly g: 'pave';
  readonly f0: number;
  readonly f1: number;
}
export interface TownWater extends Lying {
  readonly g: 'water';
  readonly f0: number;
  readonly f1: number;
  readonly glow: boolean;
}
export interface TownRoad extends Lying {
  readonly g: 'road';
  readonly pts: readonly number[];
  readonly w: number;
  readonly closed: boolean;
}
export interface TownDisc extends Lying {
  readonly g: 'disc';
  readonly x: number;
  readonly y: number;
  readonly r: number;
  readonly c: 'plaza' | 'fount';
}
export interface TownField extends Patch {
  readonly g: 'field';
  /** Its crop. */
  readonly v: number;
}
export interface TownGarden extends Patch {
  readonly g: 'garden';
}
export interface TownBridge extends Lying {
  readonly g: 'bridge';
  readonly x0: number;
  readonly y0: number;
  readonly x1: number;
  readonly y1: number;
  readonly w: number;
}
export type TownGround = TownPaving | TownWater | TownRoad | TownDisc | TownField | TownGarden | TownBridge;

/** The outer end of a pier, the way out (n) and the way across (t). */
export interface TownDock extends TownPoint {
  readonly nx: number;
  readonly ny: number;
  readonly tx: number;
  readonly ty: number;
}

export interface KeepTown {
  readonly k: 0 | 1;
  readonly K: SkyIsle;
  /** Back to front. */
  readonly items: TownItem[];
  /** In the order in which they are painted. */
  readonly ground: TownGround[];
  bb: DrawnBox;
  /** Where the keep's stone hovers. */
  stone: TownPoint;
  hallTop: number;
  /** Top of the highest spire. */
  flag: TownPoint;
  /** Tops of the towers with pennants, fire baskets, outer gatehouses, piers, and glowing crystals. */
  readonly banners: TownPoint[];
  readonly braziers: TownPoint[];
  readonly gates: TownPoint[];
  readonly docks: TownDock[];
  readonly pylons: TownPoint[];
}
