import type { Group, Object3D } from 'three';
import type { BossKit, BossMove } from '../../art/combat/bosskits';
import type { FxElement } from '../../art/combat/tables';
import type { BodyKind, KnockRecord } from '../../art/figures/knock';
import type { Point3 } from '../../art/models/kit';
import type { AttackStyle } from '../../core/tables/classes';
import type { FieldFighter, Side } from '../../core/types/battle';
import type { DeathFinale } from './finale';

/** Everybody and everything in a battle that is shown. */

/** A blow lands; silent ones bring their own impact. */
export type Landing = (silent?: boolean) => void;

/** The way an army comes to a city. */
export interface SiegeFormation {
  /** From the middle of the land through the battle. */
  readonly px: number;
  readonly pz: number;
  readonly att: Side;
  /** How far back the attackers start. */
  readonly walk: number;
  /** How far the wall is from the battle; the defenders come out to it when they make a sally. */
  readonly wall?: number;
  readonly sally?: boolean;
  /** Fires an engine; tells where its shot starts. */
  fire?(kind: string): Point3 | null | undefined;
}

/** How a building of the defence shoots. */
export interface ShooterLook {
  /** Height of its muzzle. */
  readonly y: number;
  readonly c: number;
  readonly s: number;
  readonly v: number;
  readonly arc: number;
  readonly len: number;
  /** Radius of the blast where it lands. */
  readonly boom?: number;
}

/** A blow that the record gives to a fighter, and against whom. */
interface PlannedBlow {
  readonly at: number;
  readonly foe: number;
}

export interface ShowFighter {
  /** The record it was made from, and its place in that list. */
  readonly of: FieldFighter;
  readonly index: number;
  readonly side: Side;
  /** Root on the ground; the body is turned and moves; `stand` carries both on ground that isn't flat. */
  root: Group;
  body: Object3D;
  readonly stand: Group | null;
  // Where it is, where it belongs, and its heading: forward is (cos, -sin)
  x: number;
  z: number;
  homeX: number;
  homeZ: number;
  face: number;
  /** His heading between two blows where he has a place of his own, and in which row that is. */
  guard: number;
  row: number;
  readonly kind: AttackStyle;
  radius: number;
  /** Never walks. */
  readonly fixed: boolean;
  readonly max: number;
  /** Its ring's size, 0 without one; whether its bar shows, how full it is, how large (0 without one) and how high up. */
  ring: number;
  bar: boolean;
  share: number;
  barWide: number;
  readonly barHigh: number;
  barY: number;
  /** In a crowd a simple shape throws his shadow. */
  readonly shade: boolean;
  /** 1 a gate, 2 the stone of a keep, 3 a building that shoots. */
  readonly structure: number;
  readonly shooter: ShooterLook | null;
  /** Last health of a structure that the stage was told. */
  toldHp: number;
  bodyKind: BodyKind;
  /** Height at which it is hit. */
  hitY: number;
  /** Rides a mech, or is a Colossus. */
  mech: boolean;
  readonly cls: string;
  /** How fast it walks, by its place. */
  readonly pace: number;
  walk: number;
  stride: number;
  readonly plan: PlannedBlow[];
  next: number;
  // Its lunge, what a blow did to it, and the kick of a gun: each 1 at first, then less; and seconds it is frozen
  lunge: number;
  lungeX: number;
  lungeZ: number;
  recoil: number;
  recoilX: number;
  recoilZ: number;
  kick: number;
  frozenFor: number;
  /** 0 stands, above it falls, 1 has fallen. */
  fall: number;
  /** Lies after a knock. */
  down: boolean;
  /** Height of the ground under it. */
  groundY: number;
  /** Stays where it is until that time of the battle, at that height. */
  pinnedUntil: number;
  pinnedY: number;
  /** Resting height of a mech's body, and its last stomp. */
  bodyY: number;
  footfall: number;
  /** Counts its deeds; starts at its place in the list. */
  deeds: number;
  /** Who may talk has a name. */
  readonly speaker: string;
  /** Its wave, -1 without one, and when that starts. */
  readonly wave: number;
  startsAt: number;
  hidden: boolean;
  /** A Colossus that has just formed, 0 to 1. */
  grow: number;
  brain: BossBrain | null;
  thrown: KnockRecord | null;
  nextThrow: QueuedKnock | null;
  dodging: Dodge | null;
  dragged: Pulled | null;
  /** What a mech's arms do. */
  armClip: object | null;
  ending: DeathFinale | null;
  /** The death of an animated figure has been played. */
  died: boolean;
}

interface QueuedKnock {
  left: number;
  readonly dx: number;
  readonly dz: number;
  readonly strength: number;
}

/** A leap out of harm's way. */
interface Dodge {
  /** Below 0 it still waits. */
  t: number;
  readonly ex: number;
  readonly ez: number;
  readonly need: number;
  x0: number;
  z0: number;
}

/** Dragged towards a boss: from where, and how high it hangs. */
interface Pulled {
  readonly x0: number;
  readonly z0: number;
  y: number;
}

// Bosses

export type BossAct = BossMove | 'roar';

/** A blow that waits for the boss's next move. */
export interface GatheredBlow {
  readonly foe: ShowFighter;
  readonly land: Landing;
}

export interface ImpactPoint {
  readonly x: number;
  readonly z: number;
  readonly t: number;
  readonly b?: ShowFighter;
}

/** What a boss is about to do with the blows that the record gives it. */
export interface BossBrain {
  readonly index: number;
  readonly side: Side;
  readonly kit: BossKit;
  readonly element: FxElement;
  /** The move under way, its seconds so far, when it strikes and when it is over. */
  move: BossAct | null;
  age: number;
  at: number;
  end: number;
  hit: boolean;
  /** What happens half way has happened. */
  halfway: boolean;
  wait: GatheredBlow[];
  gathered: GatheredBlow[];
  // Steps of its plan, strikes, and ways to close in that it has used
  step: number;
  strikes: number;
  gapMoves: number;
  rage: boolean;
  aimX: number;
  aimZ: number;
  reach: number;
  fromX: number;
  fromZ: number;
  /** Seconds in the air. */
  air: number;
  heavy: boolean;
  /** Whom a charge ran over, and whom it drags along. */
  crushed: ShowFighter[];
  pulled: ShowFighter[];
  /** Takes back the marks on the ground. */
  stop: (() => void) | null;
  spin: 1 | -1;
  puff: number;
  points: ImpactPoint[];
  heading: number;
  halfAngle: number;
  length: number;
  toX: number;
  toZ: number;
}

// Camera

/** A moment that the camera stays with. */
export interface CameraShot {
  readonly of: ShowFighter;
  readonly beside: ShowFighter | undefined;
  readonly zoom: number;
  readonly seconds: number;
  /** Only another locked one takes its place. */
  readonly lock: boolean;
  readonly min: number;
}

export interface NameCard {
  readonly icon: string;
  readonly name: string;
  readonly lv: number;
  readonly side: Side;
}

export interface Duel {
  readonly a: ShowFighter;
  readonly b: ShowFighter;
  readonly t: number;
  readonly ca: NameCard;
  readonly cb: NameCard;
}

// What others bring

/** One blow on its way: `a` strikes `b`, as in the battle's record. */
export interface Blow<Show> {
  readonly show: Show;
  readonly a: ShowFighter;
  readonly b: ShowFighter;
  readonly crit: boolean;
  readonly loud: boolean;
  readonly land: Landing;
  /** He throws something, because his hands don't reach. */
  readonly toss: boolean;
}

/** How mechs fight; without it they fight like everybody else. */
export interface MechMoves<Show> {
  /** Plays a blow and lands it; his next one comes after `gap` seconds of battle. False leaves both to the caller. */
  go(blow: Blow<Show>, melee: boolean, gap: number): boolean;
  shot(blow: Blow<Show>): boolean;
  step(show: Show, fighter: ShowFighter, dt: number, held: boolean): void;
  stomp(show: Show, fighter: ShowFighter): void;
  end(show: Show, fighter: ShowFighter): void;
}
