import type { Object3D } from 'three';
import type { ClipImpact } from './clipplayer';

/** What every animated figure offers to the battles and cities that show it: one test tells them, `strike`. */

export interface BlowInfo {
  /** Seconds from now until the blow under way lands. */
  readonly at: number;
  readonly heavy: boolean;
}

export interface Fighter extends Object3D {
  /** Starts one attack; true when it is the figure's great one. */
  strike(heavy?: boolean): boolean;
  /** `die` ends it for good. */
  play(name: string): void;
  hurt(): void;
  readonly busy?: boolean;
  readonly blow?: BlowInfo | null;
  readonly dead?: boolean;
  readonly barY?: number;
  readonly skillFx?: readonly [light: number, dark: number];
  aim?(x: number, z: number): void;
  /** Figures without it move by themselves whenever they are drawn. */
  advance?(dt: number): void;
}

/** A figure with bones and clips: it tells when its blows land, and can roar and rage. */
export interface RigFighter extends Fighter {
  readonly blow: BlowInfo | null;
  readonly busy: boolean;
  readonly skillFx: readonly [light: number, dark: number];
  aim(x: number, z: number): void;
  /** Seconds until the loudest moment; -1 when it can't. */
  roar(): number;
  rage(): void;
  advance(dt: number): void;
  onImpact: ((impact: ClipImpact, tx: number, tz: number) => void) | null;
  onRoar: (() => void) | null;
  /** How much of its walk shows, and how far it has come since the last frame; only of those that can walk. */
  stride?: number;
  moved?: number;
}

export const isFighter = (body: Object3D): body is Fighter => 'strike' in body;
export const isRigBody = (body: Object3D): body is RigFighter => isFighter(body) && 'rage' in body;
