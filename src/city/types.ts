import type { BufferGeometry, Group, InstancedMesh, Material, Mesh, MeshLambertMaterial, Object3D, Scene } from 'three';
import type { HeroEffects } from '../art/combat/hero';
import type { MonsterEffects } from '../art/combat/monster';
import type { FxElement } from '../art/combat/tables';
import type { ClipPlayer } from '../art/figures/clipplayer';
import type { KnockRecord } from '../art/figures/knock';
import type { MinerHeadLamp } from '../art/figures/minelamp';
import type { MinerFigure } from '../art/figures/miner';
import type { RingWall } from '../art/figures/ringwall';
import type { MuralFrame } from '../core/mural';
import type { HeroClass } from '../core/tables/classes';
import type { MonsterDef } from '../core/tables/monsters';
import type { BattleRecord, EpicRecord } from '../core/types/battlerecord';
import type { City, MineRecord } from '../core/types/city';
import type { Point } from '../core/types/hero';
import type { Monster } from '../core/types/monster';
import type { Selection } from '../core/types/selection';
import type { Vein } from '../game/hunt/veins';
import type { QualityRecord } from '../settings/gfx';

/** The records that the city on screen is made of, and what it asks of the things that other areas hang into it. */

/** What a clickable object carries in `userData.pick`. */
export type Pick = Selection;

/** One placement of an instanced decoration; `c` multiplies the colours of its shape. */
export interface DecoItem {
  x: number;
  z: number;
  /** Size. */
  s: number;
  /** Turn about the vertical axis. */
  r: number;
  c?: number;
}

/** Turns a list of placements into one instanced mesh of the scene. */
export type InstancedDeco = (
  geometry: BufferGeometry,
  items: readonly DecoItem[],
  castShadow?: boolean,
) => InstancedMesh;

/** What moves in view this frame: it decides whether the frame is drawn, and how many frames a second are. */
export interface ActivityRecord {
  anim: boolean;
  movers: number;
  fight: number;
  /** Large scenes under way; the picture doesn't idle while there are any. */
  big: number;
  still: boolean;
}

/** What a label last showed, so that the page is touched only where something changed. */
export interface ScreenBox {
  readonly left: number;
  readonly top: number;
  readonly right: number;
  readonly bottom: number;
}

export interface LabelState {
  vis: boolean;
  nx: number;
  ny: number;
  wpx: number;
  wpy: number;
  /** Label pass that last showed it. */
  gen: number;
  /** Place last written into the page. */
  px: number;
  py: number;
  /** Markup last written into it, and in which round of spelling it was looked up. */
  html: string;
  spelt: number;
  hp: number;
  sel: boolean;
  dead: boolean;
  raid: boolean;
  lock: boolean;
  pvp: boolean;
  /** Only its health is shown: its name would lie over another. */
  tight: boolean;
  /** Bar of the hero's mech, made on first need, and its width; -1 while hidden. */
  mkb?: HTMLElement;
  mkw: number;
}

/** An element of the label layer; its first child holds the text. */
export interface Label extends HTMLElement {
  lc: LabelState;
}

/** Where a label's thing stands in the world, and where the label hangs on the screen. */
export interface LabelBox {
  wx: number;
  wz: number;
  vis: boolean;
  x: number;
  y: number;
  w: number;
  h: number;
}

// Buildings, wall, street

export interface PlotView {
  group: Group;
  /** The model last built; empty forces a new one. */
  key: string;
  label: Label;
  /** Height of the model's top. */
  top: number;
}

export interface Stall {
  awning: Mesh;
  mat: MeshLambertMaterial;
  label: Label;
  owner: number;
}

export interface WallSegment extends DecoItem {
  /** Wall section, and whether the piece opens when that section is breached. */
  k: number;
  gap: boolean;
  /** Length factor, and the degrees between which the piece stands. */
  sx: number;
  a0: number;
  a1: number;
}

export interface CityGate {
  g: Group;
  leaves: [left: Group, right: Group];
  rubble: Mesh;
  /** 0 shut, 1 open. */
  open: number;
}

/** Machinery that turns in a laboratory or a mech works. */
export interface LiveMachinery {
  readonly group: Group;
  readonly type: string;
  busy: boolean;
  update(dt: number, low: boolean): void;
  dispose(): void;
}

export interface MuralSpot {
  x: number;
  z: number;
  tx: number;
  tz: number;
}

/** The painted panels of the city wall. */
export interface MuralWallView {
  readonly mesh: Object3D;
  /** One for each panel that is painted on the inside. */
  readonly lookSpots: readonly MuralSpot[];
  /** A bit for each panel that shows something on the outside. */
  readonly outside: number;
  /** Hangs a picture on a face; the one that is being painted is marked by `guide`. */
  setFace(key: number, cells: Uint8Array | null, frame: MuralFrame, guide?: boolean): void;
  show(on: boolean): void;
  build(
    segments: readonly WallSegment[],
    level: number,
    height: number,
    states: readonly number[],
    fractions: readonly number[],
    share: number,
  ): void;
}

export interface CityStone {
  sync(city: City, time: number, low: boolean, scene: Scene): void;
}

// Heroes

/** A sword or a drone for hire: beside its hero, or on guard in the town. */
export interface HiredFigure {
  m: Mesh;
  x: number;
  z: number;
  face: number;
  walk: number;
  swing: number;
  /** It is a drone. */
  d: boolean;
  y: number;
}

interface SlamHold {
  readonly t: number;
  readonly st: number;
  readonly x: number;
  readonly z: number;
  /** Where the blast throws him, and for how long it takes his breath. */
  readonly tx: number;
  readonly tz: number;
  readonly stun: number;
}

/** A place on the bench before a house. */
export interface PorchSeat {
  readonly x: number;
  readonly z: number;
  /** Where the figure stands to sit at the right height, and the floor under its feet. */
  readonly y: number;
  readonly fy: number;
  readonly face: number;
  /** On the balcony: nobody is seen on the stairs. */
  readonly up: boolean;
}

export interface HeroFigure {
  id: number;
  cls: string;
  fem: boolean;
  body3: 'human' | 'egg' | 'ghost';
  group: Group;
  body: Mesh;
  /** Holder of the weapon mesh. */
  weapon: Group;
  tomb: Mesh;
  /** A ring glows at his feet. */
  aura: boolean;
  badge: Mesh | null;
  merc: HiredFigure | null;
  label: Label;
  hpBar: HTMLElement;
  x: number;
  z: number;
  face: number;
  /** Walk phase, and how much of the walk shows. */
  walk: number;
  stride: number;
  /** Strength of the attack under way, 0 to 1. */
  swing: number;
  lastHp: number;
  pal: string;
  skin: string | undefined;
  /** His body glows for the ultra look. */
  ultra: boolean;
  away: boolean;
  inside: boolean;
  /** Hidden by a battle that is shown at his place. */
  veil: boolean;
  dead: boolean;
  /** Where the game has him sit, or dig. */
  seat: PorchSeat | null;
  vein: Vein | undefined;
  /** An upper porch seat, and until when he climbs to it or down. */
  up: boolean;
  upT: number;
  /** How far he sits, whether the pose was on last frame, his height while he sits, and the floor under his feet. */
  sk: number;
  sit: boolean;
  sy: number;
  fy: number;
  /** Height in the sky isles, the side of the ring he is on, and whether he came from above. */
  lift: number;
  far: boolean | undefined;
  skyT: boolean;
  /** Held where a blast struck him: until when, in which step of the game, and where. */
  slamHold: SlamHold | undefined;
  kn: KnockRecord | null;
  kx: number;
  kz: number;
  /** Melee swing: clock (nothing without one), duration, wind-up, and whether the body still leans. */
  mu: number | undefined;
  md: number;
  mw: number;
  aim: number;
  aimT: number;
  /** The weapon arm hangs as it does in peace. */
  armRests: boolean;
  /** Next sleep mark. */
  zz: number;
  /** Hurt flash. */
  hf: number;
  /** Digging: was at it last frame, until when he carries the sack, the sack, phase, rig and the body it fits. */
  dg: boolean;
  sackT: number;
  sack: Group | null;
  digF: number | undefined;
  dig: MinerFigure | null;
  digG: BufferGeometry | null;
  headLamp: MinerHeadLamp | null;
  /** The body's own material while a painted doll stands for it. */
  spr: Material | undefined;
}

export interface ShadowBlobs {
  begin(grow?: number, shiftX?: number, shiftZ?: number): void;
  put(x: number, y: number, z: number, radius: number, strength: number): void;
  cast(x: number, z: number, radius: number, dx: number, dz: number): void;
  end(strength: number): void;
}

/** A hero on his way through the warp portal. */
export interface PortalWalker {
  v: HeroFigure;
  cls: HeroClass;
  id: number;
  /** 1 leaves, -1 arrives. */
  dir: 1 | -1;
  t: number;
  x0: number;
  z0: number;
  crossed: boolean;
}

export interface PortalStep {
  x: number;
  z: number;
  y: number;
  face: number;
  moving: boolean;
  /** Distance along the portal's axis. */
  lx: number;
  done: boolean;
}

export interface GuestFigure {
  group: Group;
  body: Mesh;
  weapon: Group;
  x: number;
  z: number;
  face: number;
  label: Label;
}

/** A speech bubble over a hero: its size on the page, and how far others push it up. */
export interface Bark {
  readonly id: number;
  readonly el: Label;
  until: number;
  readonly w: number;
  readonly h: number;
  up: number;
}

// Monsters

/** A boss made of code that moves by itself. */
interface ProcBoss extends Object3D {
  /** Where its name hangs. */
  readonly barY: number;
  readonly busy: boolean;
  readonly blow: { readonly at: number; readonly heavy: boolean } | null;
  readonly skillFx: readonly [light: number, dark: number];
  strike(heavy?: boolean): boolean;
  play(act: 'attack' | 'combo' | 'skill' | 'die'): void;
  hurt(): void;
}

export interface MonsterFigure {
  /** The record that it shows. */
  who: Monster;
  readonly def: MonsterDef | undefined;
  mesh: Object3D;
  /** The last frame in which it was compared with the record. */
  lookedAt: number;
  /** How far away it is: near enough to be seen breathing, farther, and twice too far for every step to be seen. */
  afar: 0 | 1 | 2 | 3;
  /** What it adds to the frame's activity, in bits. */
  does: number;
  x: number;
  z: number;
  face: number;
  hit: number;
  label: Label | null;
  hpBar: HTMLElement | null;
  agl: boolean;
  ring: 'elite' | 'fury' | null;
  fire: Mesh | null;
  /** Height of the body at size 1. */
  fy: number | undefined;
  born: number;
  tu: number;
  hv: boolean;
  clip: ClipPlayer | null;
  pb: ProcBoss | null;
  col: number;
  /** Tint: 0 plain, 1 aggressive, 2 slowed by frost. */
  mt: 0 | 1 | 2;
  st: number;
  ph: number;
  sc: number;
  by: number;
  wb: FxElement | undefined;
  cw: { left: number; go: boolean } | null;
  roared: boolean;
  /** Takes back what marks the ground under its next great blow. */
  unwarn: (() => void) | null;
  /** Seconds since it began to die; 0 in the frame of the blow. */
  ph0: number | undefined;
}

export interface BossSeen {
  x: number;
  z: number;
  type: string;
  lv: number;
  zone: number;
  lich: boolean;
  t: number;
}

/** One combatant as a battle shows him: the group is moved, the body moves itself. */
export interface Fighter3D {
  g: Group;
  body: Object3D;
}
export type FighterFactory = (id: string | undefined, kind?: string, extra?: number) => Fighter3D;

/** The models of the great bosses, a module that loads after the city. */
export interface BossModels {
  hasBossModel(type: string): boolean;
  monsterKey(type: string, model: string, color: number): string;
  monsterGeometry(type: string, model: string, color: number): BufferGeometry;
  /** The same, built beside the page. */
  raiseBody(type: string, model: string, color: number): Promise<BufferGeometry>;
  /** Height of a body at size 1, with room for its name. */
  topAt(type: string): number;
  makeProcBoss(proc: string, light: boolean): ProcBoss;
  /** Bosses from model files; nothing where there is none. */
  makeGlbBoss(id: string | undefined): Object3D | null;
  makeMobBoss(id: string | undefined): Object3D | null;
  /** A guardian, gate or stone of a keep. */
  keepFigure(key: string, material: Material): Object3D | null;
  colossusFigure(mark: number, material: Material, shadow: boolean): Object3D;
  /** A boss with bones, which walks and strikes by itself. */
  rigFigure(geometry: BufferGeometry, scale: number, lift: number, color: number): Object3D;
}

export interface SiegeModel {
  geo: BufferGeometry;
  glow: BufferGeometry | null;
  top: number;
}

// What other areas hang into the city

interface Adaptive {
  setQuality(quality: QualityRecord, low: boolean): void;
}

export interface Ally {
  x: number;
  y: number;
  z: number;
  /** Distance from the caster. */
  d: number;
}

export interface EpicStat {
  n: [number, number];
  hp: [number, number];
  mo: [number, number];
  loot: number;
}

/** A great battle while it is shown. */
export interface ShownEpic extends EpicRecord {
  readonly att: 0 | 1;
  readonly won: boolean;
}

export interface DuelCard {
  icon: string;
  name: string;
  lv: number;
}

/** A battle as its host sees it. */
export interface ShownBattle {
  readonly active: boolean;
  readonly frozen: boolean;
  readonly epic: ShownEpic | null;
  readonly duelCards: readonly DuelCard[] | null;
  /** Seconds since the end; -1 before it. */
  readonly endAge: number;
  readonly ax: number;
  readonly az: number;
  /** How near the battle wants the camera, and how eagerly. */
  readonly cam: Readonly<CameraWish> | null;
  /** Feet and heads of those whom the camera is to show. */
  eachSeen(visit: (x: number, y: number, z: number) => void): void;
  stop(): void;
  update(dt: number): void;
  skip(): void;
  keep(on: boolean): void;
  epicStat(out: EpicStat): void;
}

interface GateMarch {
  readonly px: number;
  readonly pz: number;
  readonly att: 0 | 1;
  readonly walk: number;
}

/** The battles before the city's own gate. */
export interface GateBattle extends ShownBattle {
  /** 1 is the usual pace, slow motion is less. */
  readonly rate: number;
  monsterFx: MonsterEffects | null;
  heroFx: HeroEffects | null;
  /** `siege` true: side 1 comes to the gate; otherwise who comes, from where, and how far he walks. */
  start(result: BattleRecord, x: number, z: number, siege: boolean | GateMarch, ring?: RingWall): void;
  dispose(): void;
}

/** What a battle asks of its host's camera. */
export interface CameraWish {
  /** 1 is the usual distance, less is nearer. */
  zoom: number;
  /** Share of the way that it goes in a second. */
  k: number;
  /** No nearer than this. */
  min: number;
  /** It stays with a moment, and not with the whole fight. */
  close: boolean;
}

/** A battle ground of its own, drawn in place of the city. */
export interface LairScene extends Adaptive {
  readonly show: ShownBattle;
  readonly scene: Scene;
  readonly title: string;
  readonly yaw: number;
  visible: boolean;
  /** Its first picture is on the way. */
  loading: boolean;
  setShadows(on: boolean): void;
  setShadowVis(share: number): void;
  start(result: BattleRecord): void;
  stop(): void;
  update(dt: number, width: number, height: number): void;
  /** Gives back all that it holds. */
  dispose(): void;
}

export interface CubeGate {
  readonly pick: Selection;
  readonly built: boolean;
  /** How far it has opened, 0 to 1. */
  readonly open: number;
  readonly group: Group;
  readonly x: number;
  readonly z: number;
  build(scene: Scene, city: City): void;
  update(city: City, time: number, dt: number): void;
}

export interface DepthsCave {
  readonly group: Group;
  setMouths(mouths: readonly Point[]): void;
  update(veins: MineRecord['veins'], time: number, rich: boolean): void;
}
