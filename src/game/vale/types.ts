import type { AreaKind } from '../../core/math';
import type { AttackStyle, HeroRole } from '../../core/tables/classes';

/**
 * Everything a run through the Vale is made of. Positions are metres on the ground plane, times are seconds of the run,
 * and a heading h points along (sin h, cos h) in (x, z).
 */

// ---- What a run starts with

export interface TitanSkill {
  readonly id: string;
  readonly name: string;
  readonly icon: string;
  readonly color: number;
  readonly cd: number;
  readonly k: 'strike' | 'nova' | 'volley' | 'none';
  readonly mul?: number;
  readonly r?: number;
  readonly n?: number;
  readonly stun?: number;
  readonly heal?: number;
  /** Share of damage that still gets through, for `gt` seconds. */
  readonly guard?: number;
  readonly gt?: number;
  readonly rage?: number;
  readonly rt?: number;
  /** How far friends feel it; the user alone when absent. */
  readonly ally?: number;
  readonly luck?: boolean;
  readonly taunt?: boolean;
}

interface Splash {
  readonly r: number;
  readonly f: number;
  readonly n: number;
}

/** A hero as he was in his city when the run began. */
export interface TitanHeroSpec {
  readonly id: number;
  readonly city: 0 | 1;
  readonly name: string;
  readonly cls: string;
  readonly sex: 'f' | 'm';
  readonly level: number;
  readonly hp: number;
  readonly atk: number;
  /** Share of damage that gets through to him. */
  readonly guard: number;
  readonly cd: number;
  readonly range: number;
  readonly crit: number;
  readonly regen: number;
  readonly speed: number;
  readonly attack: AttackStyle;
  readonly body?: 'egg' | 'ghost';
  readonly role?: HeroRole;
  readonly splash?: Splash;
  readonly kit: readonly string[];
  readonly sk: readonly TitanSkill[];
  /** Skill power from the school of his city. */
  readonly skp: number;
  readonly trait: string;
  readonly power: number;
  readonly weapon: number;
  readonly armor: number;
  readonly rank: number;
}

export type Difficulty = 0 | 1 | 2 | 3;

export interface GuardSetup {
  readonly spec: TitanHeroSpec;
  /** True for another player's hero, false for a warden of the keep. */
  readonly u: boolean;
  /** Share of health he brings. */
  readonly hpf: number;
}

/** What only a run through a keep's Hidden Passage has. */
export interface KeepOptions {
  readonly map?: string;
  readonly guards?: readonly GuardSetup[];
  readonly kr?: { readonly t: number };
  /** Share of health that each of the party brings. */
  readonly hpf?: readonly number[];
}

export interface RunSetup extends KeepOptions {
  readonly seed: number;
  readonly diff: number;
  readonly party: readonly TitanHeroSpec[];
}

// ---- What the lord does in one step

export interface TitanStepInput {
  mx: number;
  mz: number;
  atk: boolean;
  tgt: number;
  sk: number;
  aim: boolean;
  ax: number;
  az: number;
  dodge: boolean;
  pot: boolean;
  ctl: number;
  cmd: number;
  auto: boolean;
}

// ---- Who stands on the field

export interface UnitStatus {
  stun: number;
  slowT: number;
  /** Fraction of speed lost. */
  slowF: number;
  guardT: number;
  /** Share of damage that gets through; 1 when nothing guards. */
  guardF: number;
  rageT: number;
  rageF: number;
  hasteT: number;
  hasteF: number;
  tauntT: number;
  tauntBy: number;
  iframe: number;
  dotT: number;
  dotDps: number;
  dotSrc: number;
}

export interface GearMods {
  atk: number;
  hp: number;
  crit: number;
  spd: number;
  haste: number;
  cdr: number;
  ls: number;
  dr: number;
  regen: number;
  /** Bits of `ITEM_FX`. */
  fx: number;
}

/** A strike that lands when the hero's dash ends. */
interface PendingStrike {
  id: string;
  tgt: number;
  x: number;
  z: number;
  dmg: number;
}

interface HeroPart {
  slot: number;
  spec: TitanHeroSpec;
  skT: [number, number, number, number];
  down: boolean;
  downT: number;
  /** Revive progress, 0 to 1. */
  rev: number;
  rollT: number;
  rollX: number;
  rollZ: number;
  dodgeCd: number;
  /** Seconds since he last dealt or took damage. */
  calmT: number;
  /** Seconds to the next pulse of a support class. */
  auraT: number;
  ai: { mode: number; t: number; x: number; z: number; tgt: number };
  pend: PendingStrike | null;
  /** Ready for heroes who remember the way that they follow: for how long, and which of its points is next. */
  wpT: number;
  wpX: number;
  wpZ: number;
  wpId: number;
  /** Weapon, armour and charm; empty texts for empty slots. */
  eq: [string, string, string];
  gm: GearMods;
  /** Seconds until the shield of an item can fire again. */
  icd: number;
  /** The phoenix has risen once. */
  phx: boolean;
}

export interface FoeCast {
  ab: string;
  t: number;
  dur: number;
  x: number;
  z: number;
  face: number;
  tgt: number;
  /** Ids of the warnings it placed. */
  tele: number[];
}

export interface FoePart {
  /** A monster, a boss, or `guard`. */
  def: string;
  /** Its encounter, -1 for none. */
  enc: number;
  hx: number;
  hz: number;
  /** 0 idle, otherwise engaged. */
  aggro: number;
  /** Threat of each hero slot. */
  thr: [number, number, number, number];
  stg: number;
  stgMax: number;
  elite: boolean;
  t: number;
  mode: number;
  a: number;
  b: number;
  phase: number;
  enraged: boolean;
  fightT: number;
  cds: number[];
  cast: FoeCast | null;
  /** Index of the passage guard in `gs`; -1 for everybody else. */
  g: number;
}

export type Side = 0 | 1;
type UnitKind = 'hero' | 'mob' | 'boss';

export interface Unit {
  id: number;
  /** 0 the party, 1 the foes. */
  side: Side;
  kind: UnitKind;
  /** Class of heroes and guards, model of monsters. */
  look: string;
  x: number;
  z: number;
  y: number;
  face: number;
  vx: number;
  vz: number;
  /** Where it wants to go in this step, at most 1 long. */
  mx: number;
  mz: number;
  /** Knock-back. */
  kx: number;
  kz: number;
  dashT: number;
  dashX: number;
  dashZ: number;
  r: number;
  hp: number;
  maxHp: number;
  atk: number;
  cd: number;
  atkT: number;
  range: number;
  speed: number;
  /** Heroes are never dead, only down. */
  alive: boolean;
  /** Out of the field for now: nobody can hit or push it. */
  off: boolean;
  deadT: number;
  target: number;
  st: UnitStatus;
  /** Kind of the last attack: 1 melee, 2 shot or bolt, 3 skill. */
  swing: 0 | 1 | 2 | 3;
  hero: HeroPart | null;
  foe: FoePart | null;
}

export type HeroUnit = Unit & { hero: HeroPart };
export type FoeUnit = Unit & { foe: FoePart };

// ---- What lies on the ground and flies above it

export interface AreaShape {
  shape: AreaKind;
  x: number;
  z: number;
  r: number;
  /** Inner radius of a donut. */
  r0: number;
  /** Half the width of a line. */
  w: number;
  /** Half the angle of a cone. */
  ang: number;
  face: number;
}

interface LeftHazard {
  dur: number;
  dps: number;
  slow: number;
  kind: string;
}

/** A warning on the ground that strikes when its time is up. */
export interface Telegraph extends AreaShape {
  id: number;
  t: number;
  dur: number;
  dmg: number;
  src: number;
  hits: Side;
  kind: string;
  stun: number;
  knock: number;
  slow: number;
  slowT: number;
  /** Heroes that must share the hit; 0 for an ordinary one. */
  soak: number;
  /** Unit that it follows, -1 for none. */
  follow: number;
  /** It stops following when this much time is left. */
  lock: number;
  leave: LeftHazard | null;
}

export interface Hazard extends AreaShape {
  id: number;
  t: number;
  /** Age from which it hurts. */
  arm: number;
  dur: number;
  dps: number;
  slow: number;
  kind: string;
  src: number;
  hits: Side;
  vx: number;
  vz: number;
  /** Radians a second. */
  spin: number;
}

export interface Shot {
  id: number;
  x: number;
  z: number;
  y: number;
  /** Unit it homes on, -1 for a point. */
  tgt: number;
  tx: number;
  tz: number;
  spd: number;
  dmg: number;
  crit: boolean;
  /** Splash: radius, share of the damage, number of units. */
  aoe: number;
  aoeF: number;
  aoeN: number;
  stun: number;
  src: number;
  hits: Side;
  kind: string;
  life: number;
}

export interface Drop {
  id: number;
  x: number;
  z: number;
  /** An item, or `pot`. */
  it: string;
  t: number;
  /** Where it flew from. */
  fx: number;
  fz: number;
}

// ---- What happened in the last step

export type BuffKind = 'guard' | 'rage' | 'haste' | 'taunt' | 'stun' | 'slow';
export type ProcKind = 'burn' | 'frost' | 'cleave' | 'chain' | 'thorns' | 'shield' | 'nova' | 'phoenix';

export type RunEvent =
  | { k: 'spawn' | 'down' | 'die' | 'roll' | 'revive' | 'interrupt' | 'enrage'; id: number }
  | { k: 'hit'; src: number; dst: number; dmg: number; crit: boolean; how: string }
  | { k: 'miss'; dst: number }
  | { k: 'proc'; src: number; dst: number; fx: ProcKind }
  | { k: 'swing'; src: number; dst: number }
  | { k: 'shot'; src: number; id: number }
  | { k: 'skill'; src: number; skill: string; x: number; z: number; r: number }
  | { k: 'heal'; dst: number; amt: number }
  | { k: 'buff'; dst: number; what: BuffKind }
  | ({ k: 'boom'; kind: string } & AreaShape)
  | { k: 'cast'; id: number; ab: string; dur: number }
  | { k: 'phase'; id: number; phase: number }
  | { k: 'say'; id: number; key: string }
  | { k: 'engage' | 'bossdead'; id: number; arena: number }
  | { k: 'reset'; arena: number }
  | { k: 'wipe' | 'respawn' | 'win' | 'cp' }
  | { k: 'lose'; why: 'wipe' | 'time' }
  | { k: 'ctl'; slot: number }
  | { k: 'cmd'; cmd: number }
  | { k: 'chest'; i: number; tier: number }
  | { k: 'loot'; id: number; it: string }
  | { k: 'pickup'; id: number; slot: number; it: string; old: string }
  | { k: 'pot'; id: number; amt: number };

export type RunEventOf<K extends RunEvent['k']> = Extract<RunEvent, { k: K }>;

// ---- The run

/** How foes are scaled to the party and the difficulty. */
export interface FoeScale {
  /** Damage per second of the whole party. */
  dps: number;
  hp: number;
  /** Health of a hero, as damage must wear it down. */
  ref: number;
  dmg: number;
  tele: number;
}

/** 0 dormant, 1 awake, 2 fighting, 3 cleared. */
type EncounterState = 0 | 1 | 2 | 3;

export interface Encounter {
  st: EncounterState;
  ids: number[];
}

export interface GuardRecord {
  spec: TitanHeroSpec;
  u: boolean;
  hpf: number;
  id: number;
  dead: 0 | 1;
  /** Heroes that he downed. */
  k: number;
}

export interface RunStats {
  dmg: number[];
  heal: number[];
  taken: number[];
  downs: number[];
  kills: number;
  /** Run time at which each arena was cleared, -1 before. */
  bossT: number[];
  chests: number;
  items: number;
  pots: number;
}

/** 0 running, 1 won, 2 withdrawn, 3 lost. */
type RunEnd = 0 | 1 | 2 | 3;

export interface TitanState {
  v: 2;
  seed: number;
  rng: number;
  tick: number;
  time: number;
  diff: Difficulty;
  map: string;
  sc: FoeScale;
  /** The four heroes in slot order, then the foes in order of creation. */
  units: Unit[];
  nextId: number;
  /** Slot of the hero whom the lord leads. */
  ctl: number;
  /** 0 follow me, 1 hold position, 2 attack my target. */
  cmd: number;
  cmdX: number;
  cmdZ: number;
  tele: Telegraph[];
  haz: Hazard[];
  shots: Shot[];
  ev: RunEvent[];
  /** The last campfire that was lit. */
  cp: number;
  /** The packs of the level, then its arenas. */
  encs: Encounter[];
  /** The arena that is closed for its fight, or -1. */
  seal: number;
  wipeT: number;
  wipes: number;
  done: RunEnd;
  endT: number;
  fight: boolean;
  stats: RunStats;
  /** 0 shut, up to 1 while it opens, 2 opened. */
  chests: number[];
  drops: Drop[];
  pots: number;
  potCd: number;
  gs: GuardRecord[];
  kr: { t: number } | null;
}

// ---- The land

export type Biome = 'camp' | 'canyon' | 'ice' | 'fire' | 'void';
type ArenaBoss = 'giant' | 'frost' | 'wyrm' | 'void' | 'guards';

export interface LevelBounds {
  readonly x0: number;
  readonly x1: number;
  readonly z0: number;
  readonly z1: number;
}

/** A level as it is drawn up: everything else follows from it. */
export interface TitanMapTemplate {
  readonly id: string;
  /** x, z, half the width of the path that leads there (0: as before), land. */
  readonly spine: readonly (readonly [x: number, z: number, r: number, bi: Biome])[];
  readonly arenas: readonly (readonly [k: number, radius: number, boss: ArenaBoss])[];
  /** Section, path from point k to the next, share of the way, steps to the side, monsters. */
  readonly packs: readonly (readonly [sec: number, k: number, t: number, side: number, mobs: readonly string[]])[];
  /** Section, path from point k to the next, share of the way, side (1 or -1), tier; tier 2 lies in a nook. */
  readonly chests: readonly (readonly [sec: number, k: number, t: number, side: number, tier: 0 | 1 | 2])[];
  readonly bounds: LevelBounds;
}

interface GroundShape {
  readonly r: number;
  readonly bi: Biome;
  /** The arena whose way out this is, or -1. */
  readonly gate: number;
}

interface CircleGround extends GroundShape {
  readonly k: 'circ';
  readonly x: number;
  readonly z: number;
}

export interface CapsuleGround extends GroundShape {
  readonly k: 'cap';
  readonly x1: number;
  readonly z1: number;
  readonly x2: number;
  readonly z2: number;
}

export type WalkShape = CircleGround | CapsuleGround;

export interface LevelArena {
  readonly x: number;
  readonly z: number;
  readonly r: number;
  readonly boss: ArenaBoss;
  readonly bi: Biome;
  readonly inX: number;
  readonly inZ: number;
  readonly outX: number;
  readonly outZ: number;
}

export interface Checkpoint {
  readonly x: number;
  readonly z: number;
  readonly bi: Biome;
  /** The arena in whose middle it stands, or -1. */
  readonly arena: number;
}

export interface LevelPack {
  readonly x: number;
  readonly z: number;
  readonly aggro: number;
  readonly sec: number;
  readonly mobs: readonly { readonly def: string; readonly dx: number; readonly dz: number }[];
}

export interface LevelChest {
  readonly x: number;
  readonly z: number;
  readonly tier: 0 | 1 | 2 | 3;
  readonly sec: number;
  /** The arena whose fight must end first, or -1. */
  readonly arena: number;
  readonly face: number;
  /** The nook it lies in, or -1. */
  readonly spur: number;
}

/** A nook beside the path. */
export interface LevelSpur {
  readonly mx: number;
  readonly mz: number;
  readonly cx: number;
  readonly cz: number;
  readonly r: number;
  readonly cr: number;
  readonly sec: number;
  readonly bi: Biome;
  /** Half the width of the path that it leaves. */
  readonly R: number;
}

export interface TitanLayout {
  readonly id: string;
  readonly shapes: readonly WalkShape[];
  readonly arenas: readonly LevelArena[];
  readonly cps: readonly Checkpoint[];
  readonly packs: readonly LevelPack[];
  readonly portal: { readonly x: number; readonly z: number };
  readonly bounds: LevelBounds;
  readonly spine: readonly (readonly [x: number, z: number])[];
  readonly spineArena: readonly number[];
  readonly chests: readonly LevelChest[];
  readonly spurs: readonly LevelSpur[];
}

/** Whether the way out of an arena is open. */
export type GateTest = (arena: number) => boolean;
