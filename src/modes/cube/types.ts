import type { BufferGeometry, Group, InstancedMesh, Mesh, Scene, Sprite, Vector3 } from 'three';
import type { RoomHost } from '../../art/drawing/room';
import type { Point3, Spot } from '../../art/models/kit';
import type { City } from '../../core/types/city';
import type { CubeRoundResult, CubeTeam, CubeTeamResult } from '../../core/types/cube';
import type { CUBE_RARES } from '../../game/cube/record';
import type { BuiltIsland } from './ground';
import type { Look } from './look';

/**
 * What the view of the Cube Realm is made of. It only watches: the rules have resolved each phase when it starts, and
 * everything here is staged from their record and the event clock, so that every device shows the same moment.
 */

/** What the light falls on, and what shines by itself. */
export type SolidGlow = readonly [solid: BufferGeometry, glow: BufferGeometry];

// Towers

/** Every cube a tower of a shape can ever have, in the order in which they are laid. */
export interface TowerBlueprint {
  readonly shape: number;
  /** Cubes across, without the foundation. */
  readonly width: number;
  readonly count: number;
  readonly x: Int8Array;
  readonly y: Int8Array;
  readonly z: Int8Array;
  readonly colors: Uint32Array;
  /** 1 for ornaments, which nobody stands on. */
  readonly ornament: Uint8Array;
  /** Number of a stair's step, -1 for other cubes. */
  readonly step: Int16Array;
  /** The first cube that will cover this one, -1 for none. */
  readonly cover: Int32Array;
  /** Cubes laid below each floor. */
  readonly floorStart: Int32Array;
  /** The square that the stair winds along. */
  readonly path: readonly Spot[];
}

/** A line of cubes on one side of a tower, where ladders may lean. */
export interface LadderLane {
  /** The side looks along x; and to which end. */
  readonly onX: boolean;
  readonly side: 1 | -1;
  /** Place of the line across the side: -1, 0 or 1. */
  readonly line: number;
  /** The cubes on it, their rows, and how far out they are. */
  readonly cubes: Int32Array;
  readonly rows: Int8Array;
  readonly out: Int8Array;
  /** The foundation ring. */
  readonly footOut: number;
}

/** One climb up the face of column `m`, from row to row. */
export interface LadderPiece {
  readonly out: number;
  readonly from: number;
  readonly to: number;
}

/** The way up a tower, from its middle. */
export interface ClimbRoute {
  readonly x: Float32Array;
  readonly y: Float32Array;
  readonly z: Float32Array;
  /** Way behind each point. */
  readonly way: Float32Array;
  /** 1 where a ladder leads to the next point. */
  readonly ladder: Uint8Array;
  readonly length: number;
  readonly pieces: readonly LadderPiece[];
  /** Changes with the ladders. */
  readonly key: string;
  /** Where a climber looks. */
  readonly wall: number;
  /** How far along the way each step of a stair is. */
  readonly stepWay: ReadonlyMap<number, number> | null;
}

/** A place to stand on top of a tower, from its middle: `f` is where one looks there, `p` the stair's step or -1. */
export interface StandSpot {
  readonly x: number;
  readonly y: number;
  readonly z: number;
  readonly face: number;
  readonly step: number;
}

export interface Trip {
  /** Share of the phase at which the load reaches the pile. */
  readonly at: number;
  readonly cubes: number;
}

/** A phase's work on a tower, the same on every device. Times are shares of the phase, a unit is what one cube takes. */
export interface BuildPlan {
  /** Cubes shown at the start and at the end. */
  from: number;
  to: number;
  /** When each new cube leaves the pile. */
  laid: number[];
  /** Units in the piles of wood and ore at the start; their arrivals and their uses. */
  wood: number;
  ore: number;
  woodIn: number[];
  oreIn: number[];
  woodOut: number[];
  oreOut: number[];
  /** By carrier. */
  trips: Trip[][];
  /** The ore in its pile, a place in the rules' materials. */
  material: number;
  /** When wood goes into defences. */
  defenceOut: number[];
  woodUnit: number;
}

export interface ChestEntry {
  /** Share of the phase at which it opens. */
  readonly at: number;
  /** It waits on an isle beside the tower. */
  readonly floats: boolean;
  readonly points: number;
}

export interface Turret {
  readonly group: Group;
  readonly head: Group;
  level: number;
  aim: number;
  /** Seconds to the next shot, and to the next at the King. */
  shotIn: number;
  kingShotIn: number;
  /** The creature that it is about to bring down. */
  target: Mob | null;
}

/** A tower's cubes; draws the first so many of its blueprint. */
export interface CubeTower {
  readonly x: number;
  readonly z: number;
  readonly blueprint: TowerBlueprint;
  readonly mesh: InstancedMesh;
  /** Cubes shown; -1 before the first. */
  shown: number;
  /** Half the tower's width. */
  readonly half: number;
  /** Where a cube of the blueprint is in the world. */
  at(i: number): Point3;
  /** Shows so many cubes; gives some of the places from which cubes fell. */
  setCount(count: number): Point3[];
  setTop(top: number): Point3[];
}

export interface TowerView {
  readonly id: number;
  readonly place: number;
  readonly x: number;
  readonly z: number;
  /** Its bearing from the middle of the island. */
  readonly bearing: number;
  readonly color: number;
  team: CubeTeam;
  /** What this phase does to the team; and how the last phase of all left it, once the event is over. */
  result: CubeTeamResult | null;
  lastResult: CubeTeamResult | null;
  /** Floors shown, with the share of the next one; whole floors, -1 before the first frame. */
  top: number;
  floors: number;
  /** Base shown, 0 to 1, and in twentieths. */
  base: number;
  baseStep: number;
  readonly cubes: CubeTower;
  readonly tag: HTMLElement;
  tagKey: string;
  /** The three nearest trees, and the nearest pit. */
  readonly trees: readonly Spot[];
  readonly pit: Spot;
  plan: BuildPlan | null;
  planKey: string;
  /** Wood, then ore; and how many cubes of each are shown, -1 before the first frame. */
  readonly piles: readonly [Point3, Point3];
  wood: number;
  ore: number;
  /** Place in the team of who builds on at night, -1 for nobody. */
  nightBuilder: number;
  /** Share of the phase from which each defence shows its new level (2 never), and what each unit of `defenceOut` goes into. */
  defenceAt: number[];
  defenceWork: number[];
  readonly lane: LadderLane | null;
  route: ClimbRoute | null;
  /** Shown cubes that the way up was made for. */
  routeCubes: number;
  stands: StandSpot[];
  readonly roof: Map<number, number>;
  readonly defences: [number, number, number];
  turret: Turret | null;
  turretSpot: Point3;
  turretFloor: number;
  readonly spikes: readonly Point3[];
  readonly spikeHeights: number[];
  readonly spikeTimes: number[];
  /** The creatures at the tower in this frame. */
  readonly foes: Mob[];
  dustIn: number;
  scheduleKey: string;
  chests: ChestEntry[];
  chestSpots: (Point3 | null)[];
  hoppers: number[];
  /** Share of the phase at which lightning strikes, -1 for never. */
  strikeAt: number;
  /** Its flag carries the star of a clean night, or the crown of a stand against the King. */
  star: boolean;
  held: boolean;
  depth: number;
  /** 0 for a running event; 1 and 2 tell how much an old record knows. */
  readonly relic: 0 | 1 | 2;
}

export interface DebrisCube {
  x: number;
  y: number;
  z: number;
  vx: number;
  vy: number;
  vz: number;
  turn: number;
  life: number;
  readonly color: number;
}

/** The towers of the last event, shown while the gate is closed. */
export interface RelicTeams {
  readonly event: number;
  readonly count: number;
  readonly teams: CubeTeam[];
  readonly known: 1 | 2;
}

// Those who live there

export interface HeroFigure {
  readonly id: number;
  readonly tower: TowerView;
  /** Place in the team. */
  readonly place: number;
  readonly root: Group;
  readonly rig: Group;
  readonly body: Mesh;
  pick: Group;
  otherPick: Group | null;
  tier: number;
  readonly hand: Vector3;
  /** Scale that makes him as tall as all others. */
  scale: number;
  readonly human: boolean;
  readonly ranged: boolean;
  readonly color: number;
  x: number;
  y: number;
  z: number;
  face: number;
  walk: number;
  /** How far he has toppled, 0 to 1. */
  toppled: number;
  swing: number;
  action: number;
  foe: Mob | null;
  /** Of the plain loop between source and pile: the end he is bound for, and seconds spent there. */
  leg: number;
  worked: number;
  readonly seat: number;
  /** Share of the night at which he falls, -1 for never. */
  fallAt: number;
  readonly load: Mesh;
  /** Place among the plan's carriers, -1 for none; his source, his place at the pile, the way between and its seconds. */
  carrier: number;
  source: Spot;
  drop: Spot;
  path: readonly Spot[];
  walkSeconds: number;
  hopFrom: Point3 | null;
  lit: boolean;
  /** 0 on the ground, 1 on the tower. */
  level: number;
  /** How far up the way he is, -1 off it. */
  climbed: number;
  climbs: boolean;
}

export interface Mob {
  readonly tower: number;
  readonly kind: number;
  /** Seconds of the phase at which it comes, arrives and dies. */
  readonly comesAt: number;
  arrivesAt: number;
  diesAt: number;
  readonly fromX: number;
  readonly fromZ: number;
  toX: number;
  toZ: number;
  readonly flies: boolean;
  readonly beat: number;
  x: number;
  y: number;
  z: number;
  /** Frame in which it was last drawn. */
  seen: number;
  hitAt: number;
  foeX: number;
  foeZ: number;
  foughtAt: number;
  /** Heroes who are after it. */
  hunters: number;
  /** 0 heroes slay it, 1 a spike catches it, 2 the turret brings it down. */
  end: number;
  spike: number;
  length: number;
  /** Share of the way at which it comes into the light, when that is, and how fast it walks there. */
  litShare: number;
  litAt: number;
  slow: number;
}

export interface PickThrow {
  readonly fromX: number;
  readonly fromY: number;
  readonly fromZ: number;
  toX: number;
  readonly toY: number;
  toZ: number;
  t: number;
  readonly seconds: number;
  readonly arc: number;
  readonly mob: Mob;
  readonly tier: number;
}

/** Flies from a slain creature to a pile. */
export interface KillShard {
  readonly x: number;
  readonly y: number;
  readonly z: number;
  readonly tower: TowerView;
  readonly ore: boolean;
  t: number;
}

export interface SquareKing {
  readonly group: Group;
  readonly torso: Group;
  readonly arms: readonly [Group, Group];
  readonly legs: readonly [Group, Group];
  readonly cape: Group;
  readonly parts: readonly Mesh[];
  /** What glows while he is calm, and while he rages. */
  readonly calm: readonly Mesh[];
  readonly raging: readonly Mesh[];
  face: number;
  /** Seconds to the next shot at him. */
  shotIn: number;
  rage: number;
  foot: number;
  shedIn: number;
  gone: boolean;
  x: number;
  z: number;
  readonly crown: Group;
  readonly gems: readonly Mesh[];
  readonly halo: Sprite;
  broken: number;
}

export interface TurretKit {
  readonly base: SolidGlow;
  readonly head: SolidGlow;
  /** Height of the head. */
  readonly headHeight: number;
}

/** Fireworks over a tower that has reached a higher sky tier. */
export interface TierRise {
  readonly tower: TowerView;
  t: number;
  readonly tier: number;
  burst: number;
}

// The island

/** The ground and what grows on it. */
export interface Island {
  readonly group: Group;
  readonly pits: readonly Spot[];
  readonly trees: readonly Spot[];
  readonly gateZ: number;
  heightAt(x: number, z: number): number;
  /** Chooses how finely each part is drawn. */
  update(camera: { readonly x: number; readonly y: number; readonly z: number }): void;
  dispose(): void;
}

// The view

export interface CubeRealmOptions {
  /** The city on show; in the tour it depends on the time. */
  readonly s: (time: number) => City;
  /** The event clock. */
  readonly now: () => number;
  /** A whole event in a few minutes: the clock can run fast, and nothing is remembered. */
  readonly demo?: boolean;
  /** Another lord's event: its card is no matter of this device. */
  readonly visit?: boolean;
  /** Takes the tour back to where it began. */
  readonly rewind?: () => Promise<void>;
  readonly host: RoomHost;
  /** Built beforehand, for this one visit. */
  readonly built: BuiltIsland;
}

/** What stands before anything is built on the island. */
export interface Ground {
  readonly scene: Scene;
  readonly look: Look;
  readonly island: Island;
  /** Plain graphics. */
  readonly low: boolean;
  readonly shadows: boolean;
}

/** A phase as one frame sees it. */
export interface PhaseMoment {
  /** The phase's number since the first event, and in its week. */
  readonly phase: number;
  readonly index: number;
  /** Share of it that has passed, and seconds. */
  readonly share: number;
  readonly seconds: number;
  readonly running: boolean;
  readonly night: boolean;
  readonly king: boolean;
  /** What the rules made of this phase; and as long as that isn't known, of the last one that they told of. */
  readonly round: CubeRoundResult | null;
  readonly lastRound: CubeRoundResult | null;
  readonly rare: (typeof CUBE_RARES)[number] | null;
  /** The phase's seconds leapt since the last frame, so that nothing in between is shown. */
  leapt: boolean;
}
