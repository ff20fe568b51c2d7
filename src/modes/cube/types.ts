import type {
  AmbientLight,
  BufferGeometry,
  DirectionalLight,
  Group,
  HemisphereLight,
  InstancedMesh,
  Mesh,
  MeshBasicMaterial,
  MeshLambertMaterial,
  PerspectiveCamera,
  Points,
  PointsMaterial,
  Scene,
  ShaderMaterial,
  Sprite,
  SpriteMaterial,
  Texture,
  Vector3,
  WebGLRenderer,
} from 'three';
import type { EffectsEngine } from '../../art/combat/engine';
import type { Orbit } from '../../art/drawing/orbit';
import type { RoomHost } from '../../art/drawing/room';
import type { CueName } from '../../art/sound/cues';
import type { City } from '../../core/types/city';
import type { CubeRoundResult, CubeRun, CubeTeam, CubeTeamResult } from '../../core/types/cube';
import type { CUBE_RARES } from '../../game/cube/record';

/**
 * What the view of the Cube Realm is made of. It only watches: the rules have resolved each phase when it starts, and
 * everything here is staged from their record and the event clock, so that every device shows the same moment.
 */

export type Xz = readonly [x: number, z: number];
export type Xyz = readonly [x: number, y: number, z: number];
/** What the light falls on, and what shines by itself. */
export type SolidGlow = readonly [solid: BufferGeometry, glow: BufferGeometry];

// Towers

/** Every cube a tower of a shape can ever have, in the order in which they are laid. */
export interface TowerBlueprint {
  readonly sh: number;
  /** Cubes across, without the foundation. */
  readonly w: number;
  readonly n: number;
  readonly x: Int8Array;
  readonly y: Int8Array;
  readonly z: Int8Array;
  readonly col: Uint32Array;
  /** 1 for ornaments, which nobody stands on. */
  readonly orn: Uint8Array;
  /** Number of a stair's step, -1 for other cubes. */
  readonly step: Int16Array;
  /** The first cube that will cover this one, -1 for none. */
  readonly up: Int32Array;
  /** Cubes laid below each floor. */
  readonly off: Int32Array;
  /** The square that the stair winds along. */
  readonly perim: readonly Xz[];
}

/** A line of cubes on one side of a tower, where ladders may lean. */
export interface LadderLane {
  /** The side looks along x; and to which end. */
  readonly ax: boolean;
  readonly sg: 1 | -1;
  /** Place of the line across the side: -1, 0 or 1. */
  readonly t: number;
  /** The cubes on it, their rows, and how far out they are. */
  readonly i: Int32Array;
  readonly y: Int8Array;
  readonly m: Int8Array;
  /** The foundation ring. */
  readonly fm: number;
}

/** One climb up the face of column `m`, from row to row. */
export interface LadderPiece {
  readonly m: number;
  readonly y0: number;
  readonly y1: number;
}

/** The way up a tower, from its middle. */
export interface ClimbRoute {
  readonly x: Float32Array;
  readonly y: Float32Array;
  readonly z: Float32Array;
  /** Way behind each point. */
  readonly s: Float32Array;
  /** 1 where a ladder leads to the next point. */
  readonly lad: Uint8Array;
  readonly len: number;
  readonly segs: readonly LadderPiece[];
  /** Changes with the ladders. */
  readonly key: string;
  /** Where a climber looks. */
  readonly wall: number;
  /** How far along the way each step of a stair is. */
  readonly stepS: ReadonlyMap<number, number> | null;
}

/** A place to stand on top of a tower, from its middle: `f` is where one looks there, `p` the stair's step or -1. */
export interface StandSpot {
  readonly x: number;
  readonly y: number;
  readonly z: number;
  readonly f: number;
  readonly p: number;
}

export interface Trip {
  /** Share of the phase at which the load reaches the pile. */
  readonly at: number;
  readonly n: number;
}

/** A phase's work on a tower, the same on every device. Times are shares of the phase, a unit is what one cube takes. */
export interface BuildPlan {
  /** Cubes shown at the start and at the end. */
  c0: number;
  c1: number;
  /** When each new cube leaves the pile. */
  put: number[];
  /** Units in the piles of wood and ore at the start; their arrivals and their uses. */
  w0: number;
  o0: number;
  wIn: number[];
  oIn: number[];
  wOut: number[];
  oOut: number[];
  /** By carrier. */
  trips: Trip[][];
  /** The ore in its pile, a place in the rules' materials. */
  oreT: number;
  /** When wood goes into defences. */
  dOut: number[];
  unitW: number;
}

export interface ChestEntry {
  /** Share of the phase at which it opens. */
  readonly u: number;
  /** It waits on an isle beside the tower. */
  readonly fl: boolean;
  readonly pts: number;
}

export interface Turret {
  readonly g: Group;
  readonly head: Group;
  lv: number;
  aim: number;
  /** Seconds to the next shot, and to the next at the King. */
  shot: number;
  boss: number;
  /** The creature that it is about to bring down. */
  lk: Mob | null;
}

/** A tower's cubes; draws the first so many of its blueprint. */
export interface CubeTower {
  readonly x: number;
  readonly z: number;
  readonly d: TowerBlueprint;
  readonly mesh: InstancedMesh;
  /** Cubes shown; -1 before the first. */
  shown: number;
  /** Half the tower's width. */
  readonly half: number;
  /** Where a cube of the blueprint is in the world. */
  at(i: number): Xyz;
  /** Shows so many cubes; gives some of the places from which cubes fell. */
  setCount(count: number): Xyz[];
  setTop(top: number): Xyz[];
}

export interface TowerView {
  readonly id: number;
  readonly k: number;
  readonly x: number;
  readonly z: number;
  /** Its bearing from the middle of the island. */
  readonly a: number;
  readonly col: number;
  team: CubeTeam;
  /** What this phase does to the team; and how the last phase of all left it, once the event is over. */
  ph: CubeTeamResult | null;
  ep: CubeTeamResult | null;
  /** Floors shown, with the share of the next one; whole floors, -1 before the first frame. */
  top: number;
  fl: number;
  /** Base shown, 0 to 1, and in twentieths. */
  b: number;
  bq: number;
  readonly bd: CubeTower;
  readonly tag: HTMLElement;
  tagKey: string;
  /** The three nearest trees, and the nearest pit. */
  readonly trees: readonly Xz[];
  readonly pit: Xz;
  plan: BuildPlan | null;
  planKey: string;
  /** Wood, then ore; and how many cubes of each are shown, -1 before the first frame. */
  readonly pile: readonly [Xyz, Xyz];
  pw: number;
  po: number;
  /** Place in the team of who builds on at night, -1 for nobody. */
  nb: number;
  /** Share of the phase from which each defence shows its new level (2 never), and what each unit of `dOut` goes into. */
  dIn: number[];
  dTo: number[];
  readonly lad: LadderLane | null;
  rt: ClimbRoute | null;
  /** Shown cubes that the way up was made for. */
  rtN: number;
  stand: StandSpot[];
  readonly roof: Map<number, number>;
  readonly dLv: [number, number, number];
  tur: Turret | null;
  turP: Xyz;
  turF: number;
  readonly spk: readonly Xyz[];
  readonly spH: number[];
  readonly blkT: number[];
  /** The creatures at the tower in this frame. */
  readonly foes: Mob[];
  dustT: number;
  evKey: string;
  ch: ChestEntry[];
  chPos: (Xyz | null)[];
  hop: number[];
  /** Share of the phase at which lightning strikes, -1 for never. */
  stU: number;
  /** Its flag carries the star of a clean night, or the crown of a stand against the King. */
  star: boolean;
  hold: boolean;
  dep: number;
  /** 0 for a running event; 1 and 2 tell how much an old record knows. */
  readonly rel: 0 | 1 | 2;
}

export interface DebrisCube {
  x: number;
  y: number;
  z: number;
  vx: number;
  vy: number;
  vz: number;
  r: number;
  life: number;
  readonly c: number;
}

/** The towers of the last event, shown while the gate is closed. */
export interface RelicTeams {
  readonly e: number;
  readonly n: number;
  readonly t: CubeTeam[];
  readonly rel: 1 | 2;
}

// Those who live there

export interface HeroFigure {
  readonly id: number;
  readonly tv: TowerView;
  /** Place in the team. */
  readonly j: number;
  readonly root: Group;
  readonly rig: Group;
  readonly body: Mesh;
  wpn: Group;
  wpn2: Group | null;
  tier: number;
  readonly hand: Vector3;
  /** Scale that makes him as tall as all others. */
  s: number;
  readonly human: boolean;
  readonly ranged: boolean;
  readonly col: number;
  x: number;
  y: number;
  z: number;
  face: number;
  walk: number;
  /** How far he has toppled, 0 to 1. */
  downT: number;
  cyc: number;
  act: number;
  foe: Mob | null;
  /** Of the plain loop between source and pile: the end he is bound for, and seconds spent there. */
  leg: number;
  workT: number;
  readonly seat: number;
  /** Share of the night at which he falls, -1 for never. */
  fallU: number;
  readonly carry: Mesh;
  /** Place among the plan's carriers, -1 for none; his source, his place at the pile, the way between and its seconds. */
  ci: number;
  rs: Xz;
  ps: Xz;
  path: readonly Xz[];
  wd: number;
  hop0: Xyz | null;
  lit: boolean;
  /** 0 on the ground, 1 on the tower. */
  lv: number;
  /** How far up the way he is, -1 off it. */
  rt: number;
  clb: boolean;
}

export interface Mob {
  readonly k: number;
  readonly type: number;
  /** Seconds of the phase at which it comes, arrives and dies. */
  readonly t0: number;
  t1: number;
  t2: number;
  readonly sx: number;
  readonly sz: number;
  ex: number;
  ez: number;
  readonly fly: boolean;
  readonly ph: number;
  cx: number;
  cy: number;
  cz: number;
  /** Frame in which it was last drawn. */
  seen: number;
  hit: number;
  hx: number;
  hz: number;
  ht: number;
  /** Heroes who are after it. */
  n: number;
  /** 0 heroes slay it, 1 a spike catches it, 2 the turret brings it down. */
  role: number;
  blk: number;
  len: number;
  /** Share of the way at which it comes into the light, when that is, and how fast it walks there. */
  kin: number;
  tin: number;
  slow: number;
}

interface PickThrow {
  readonly x0: number;
  readonly y0: number;
  readonly z0: number;
  x1: number;
  readonly y1: number;
  z1: number;
  t: number;
  readonly dur: number;
  readonly arc: number;
  readonly m: Mob;
  readonly tier: number;
}

/** Flies from a slain creature to a pile. */
interface KillShard {
  readonly x: number;
  readonly y: number;
  readonly z: number;
  readonly tv: TowerView;
  readonly ore: boolean;
  t: number;
}

export interface SquareKing {
  readonly g: Group;
  readonly torso: Group;
  readonly arms: readonly [Group, Group];
  readonly legs: readonly [Group, Group];
  readonly cape: Group;
  readonly parts: readonly Mesh[];
  /** What glows while he is calm, and while he rages. */
  readonly gN: readonly Mesh[];
  readonly gR: readonly Mesh[];
  face: number;
  /** Seconds to the next shot at him. */
  dead: number;
  stage: number;
  foot: number;
  shed: number;
  gone: boolean;
  x: number;
  z: number;
  readonly crown: Group;
  readonly gems: readonly Mesh[];
  readonly halo: Sprite;
  broke: number;
}

export interface TurretKit {
  readonly base: SolidGlow;
  readonly head: SolidGlow;
  /** Height of the head. */
  readonly hy: number;
}

/** Fireworks over a tower that has reached a higher sky tier. */
export interface TierRise {
  readonly tv: TowerView;
  t: number;
  readonly ti: number;
  n: number;
}

// The island

/** The ground and what grows on it. */
export interface Island {
  readonly group: Group;
  readonly pits: readonly Xz[];
  readonly trees: readonly Xz[];
  readonly gateZ: number;
  heightAt(x: number, z: number): number;
  /** Chooses how finely each part is drawn. */
  update(camera: { readonly x: number; readonly y: number; readonly z: number }): void;
  dispose(): void;
}

/** What `buildSky` makes. */
export interface SkyParts {
  /** Clouds and isles, which turn slowly. */
  readonly skyG: Group;
  /** Rings at the sky tiers' heights. */
  readonly ringMat: MeshBasicMaterial;
  readonly stars: Points<BufferGeometry, PointsMaterial>;
}

/** What `buildGate` makes. */
export interface GateParts {
  readonly curtain: ShaderMaterial;
  readonly rune: MeshBasicMaterial;
}

/** What `buildExtras` makes. Meshes with instances start empty; who fills them may replace them by larger ones. */
export interface PlazaParts {
  chestMesh: InstancedMesh;
  chestGlow: InstancedMesh;
  isleMesh: InstancedMesh;
  cloudMesh: InstancedMesh;
  pillarMesh: InstancedMesh;
  readonly pillarMat: MeshBasicMaterial;
  /** Rings under the heroes whose job the lord pays for. */
  footMesh: InstancedMesh;
  dflyMesh: InstancedMesh;
  oblMesh: InstancedMesh;
  haloMesh: InstancedMesh;
  readonly haloMat: MeshBasicMaterial;
  readonly haloFix: readonly (readonly [x: number, z: number, size: number, color: number])[];
  riftMesh: InstancedMesh;
  readonly riftMat: MeshBasicMaterial;
  /** Floats over the star of the phase. */
  readonly starCrown: Group;
  readonly anvilG: Group;
  /** Markers of the job that the lord pays for, by job. */
  readonly focMats: readonly SpriteMaterial[];
  readonly throneG: Group;
  readonly throneGem: MeshBasicMaterial;
  readonly moon: Sprite;
  readonly flies: Points<BufferGeometry, PointsMaterial>;
  readonly flyBase: readonly (readonly [x: number, y: number, z: number, phase: number])[];
  readonly eyes: Points<BufferGeometry, PointsMaterial>;
}

// The view

export interface KupOptions {
  /** The city on show; in the tour it depends on the time. */
  readonly s: (time: number) => City;
  /** The event clock. */
  readonly now: () => number;
  /** A whole event in a few minutes: the clock can run fast, and nothing is remembered. */
  readonly demo?: boolean;
  readonly host: RoomHost;
}

export interface HudParts {
  readonly ph: HTMLElement;
  readonly cd: HTMLElement;
  readonly pts: HTMLElement;
  readonly goal: HTMLElement;
  /** The King's health: the whole, its fill and its text. */
  readonly boss: HTMLElement;
  readonly bossFill: HTMLElement;
  readonly bossText: HTMLElement;
  readonly ban: HTMLElement;
  readonly empty: HTMLElement;
  readonly cer: HTMLElement;
  readonly chips: HTMLElement;
  readonly tags: HTMLElement;
  readonly feed: HTMLElement;
}

/** What stands before anything is built on the island. */
export interface KupStage {
  readonly cfg: KupOptions;
  readonly R: WebGLRenderer;
  readonly scene: Scene;
  readonly camera: PerspectiveCamera;
  readonly fx: EffectsEngine;
  readonly el: HTMLElement;
  readonly hud: HudParts;
  /** Plain graphics, shadows, and creatures of a kind at once. */
  readonly lo: boolean;
  readonly cast: boolean;
  readonly cap: number;
  /** Shared geometries by key; freed when the view closes. */
  readonly geoCache: Map<string, BufferGeometry>;
  /** The box that all instanced boxes share. */
  readonly unit: BufferGeometry;
  readonly mat: MeshLambertMaterial;
  readonly voxGround: MeshLambertMaterial;
  readonly boxMat: MeshLambertMaterial;
  readonly glowMat: MeshBasicMaterial;
  readonly glowVC: MeshBasicMaterial;
  readonly kingMat: MeshLambertMaterial;
  /** By material of the rules. */
  readonly carryMat: readonly MeshLambertMaterial[];
  readonly hemi: HemisphereLight;
  readonly sun: DirectionalLight;
  readonly amb: AmbientLight;
  readonly isle: Island;
  heightAt(x: number, z: number): number;
}

/** A phase as one frame sees it. */
export interface PhaseMoment {
  /** The phase's number since the first event, and in its week. */
  readonly n: number;
  readonly i: number;
  /** Share of it that has passed, and seconds. */
  readonly o: number;
  readonly s: number;
  readonly running: boolean;
  readonly night: boolean;
  readonly boss: boolean;
  /** What the rules made of this phase; and of the event's last, once that is over. */
  readonly c: CubeRoundResult | null;
  readonly last: CubeRoundResult | null;
  readonly rare: (typeof CUBE_RARES)[number] | null;
  /** The phase's seconds leapt since the last frame, so that nothing in between is shown. */
  jump: boolean;
}

interface FrameState {
  /** Of the picture, in pixels of the page. */
  width: number;
  height: number;
  /** The city and its event, as of this frame. */
  s: City;
  run: CubeRun | undefined;
  /** Time on the event clock, and how fast it runs. */
  vt: number;
  speed: number;
  /** Seconds that the view has been looked at. */
  time: number;
  /** Seconds of the phase now and in the frame before, and whether they leapt. */
  T: number;
  prevT: number;
  jump: boolean;
  frameNo: number;
  phKey: string;
  flash: number;
  relic: RelicTeams | null;
  readonly sfxAt: Map<CueName, number>;
}

interface CameraState extends Orbit {
  /** The height that the camera looks at. */
  fy: number;
  goal: Vector3 | null;
  pitchGoal: number | null;
  distGoal: number;
  /** The chosen tower, -1 for none. */
  sel: number;
  shake: number;
  /** Glow of dusk and dawn, which lowers the sun. */
  dusk: number;
}

interface HudState {
  hudT: number;
  banT: number;
  feedT: number[];
  /** The ceremony's card: its event (-1 none), since when, whether it has counted up, and the ones put away. */
  cerE: number;
  cerT0: number;
  cerDone: boolean;
  cerHide: Set<number>;
}

interface TowersState {
  towers: TowerView[];
  /** Changes when the towers are built anew. */
  towerKey: string;
  /** The tower in the lead, -1 before one is known. */
  leadK: number;
  /** The pickaxes' look, '' for the plain one. */
  pickLook: string;
  decoDirty: boolean;
  pileDirty: boolean;
  ladDirty: boolean;
  pileMesh: InstancedMesh;
  /** Foundations, flags and what glows on them. */
  baseMesh: InstancedMesh;
  flagMesh: InstancedMesh;
  lampMesh: InstancedMesh;
  spikeMesh: InstancedMesh;
  ladMesh: InstancedMesh;
  readonly flyMesh: InstancedMesh;
  readonly debrisMesh: InstancedMesh;
  readonly debris: DebrisCube[];
  /** Markers of the job that the lord pays for, by tower; and the job (-1 none, -2 to be looked at again). */
  focSp: Sprite[];
  foc: number;
}

interface HeroesState {
  heroes: HeroFigure[];
  readonly throws: PickThrow[];
  readonly throwMesh: InstancedMesh;
  /** Point found on a way up. */
  readonly rp: Vector3;
}

interface NightState {
  mobs: Mob[];
  mobKey: string;
  mobGen: number;
  mobLife: number;
  readonly mobMesh: readonly InstancedMesh[];
  readonly mobGlow: readonly InstancedMesh[];
  growlT: number;
  dShards: KillShard[];
  readonly turKits: Map<number, TurretKit>;
  /** Cells taken by a shape's cubes. */
  readonly occ: Map<number, ReadonlySet<number>>;
}

/** The Square King and what comes with him, each made when it is first needed. */
interface KingState {
  boss: SquareKing | null;
  /** His phase while he stands, else -1; the phase last announced. */
  kph: number;
  kphBan: string;
  readonly kCrown: Vector3;
  bossStomp: number;
  crackSp: Sprite | null;
  crackMat: SpriteMaterial | null;
  goldRain: { t: number; readonly x: number; readonly z: number } | null;
  eyeK: number;
  eyeSp: Sprite | null;
  eyeMat: SpriteMaterial | null;
  eyeBeam: Mesh | null;
  eyePil: Mesh | null;
  throneA: number;
  guardMesh: InstancedMesh | null;
  guardGlow: InstancedMesh | null;
  glowTx: Texture | null;
}

interface EventsState {
  readonly brShow: Map<number, number>;
  brKey: string;
  brMesh: InstancedMesh | null;
  brGlow: InstancedMesh | null;
  /** By team, the clean night that was seen. */
  readonly cleanAt: Map<number, number>;
  starId: number;
  starK: number;
  starName: string;
  cere: TierRise[];
  anvilPick: Group | null;
  anvilWt: number;
  anvilT: number;
  wardLv: number;
  pitMesh: InstancedMesh | null;
  pitGlow: InstancedMesh | null;
  pitKey: string;
  /** The fallen star's crater and streak. */
  starG: { readonly crater: Group; readonly streak: Group } | null;
  kvG: Group | null;
  kvTag: HTMLElement | null;
  kvA: number;
}

export interface CubeRealmView
  extends KupStage,
    SkyParts,
    GateParts,
    PlazaParts,
    FrameState,
    CameraState,
    HudState,
    TowersState,
    HeroesState,
    NightState,
    KingState,
    EventsState {}
