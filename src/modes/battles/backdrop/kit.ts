import { type BufferGeometry, CircleGeometry, DodecahedronGeometry, OctahedronGeometry } from 'three';
import type { EffectsEngine } from '../../../art/combat/engine';
import type { Pen } from '../../../art/drawing/paint';
import { boxPrim, coloredMesh, type Parts, type Placement, type Spot } from '../../../art/models/kit';
import { WAR_YAW } from '../../../city/battles/warground';
import type { Random } from '../../../core/rand';
import type { BattleRecord } from '../../../core/types/battlerecord';
import { touch } from '../../../settings/gfx';

/** What a battle ground is made of, and the pens and measures that all grounds share. */

/** Tactics and engines of a siege; empty elsewhere. */
export type SiegeLook = Partial<NonNullable<BattleRecord['siege']>>;

/** Bobs up and down and turns. */
export interface Floating {
  readonly geo: BufferGeometry;
  readonly x: number;
  readonly y: number;
  readonly z: number;
  readonly speed: number;
  readonly phase: number;
  /** Radians a second. */
  readonly spin: number;
}

/** Stands in the background, in one place or several: no shadow of it matters, and a lighter form of it will do. */
export interface Distant {
  readonly geo: BufferGeometry;
  readonly at: Placement[];
}

/** All coordinates are relative to the middle of the battle. */
export interface BackdropParts {
  readonly solid: Parts;
  readonly far: Distant[];
  /** Unlit, at full brightness. */
  readonly glow: Parts;
  readonly water: Parts;
  /** Faint light in the theme's own colour. */
  readonly veil: Parts;
  readonly float: Floating[];
  /** Where small effects rise. */
  readonly vents: (readonly [x: number, z: number, y?: number])[];
  /** Columns of smoke. */
  readonly plume: (readonly [x: number, z: number, y: number])[];
  readonly fire: (readonly [x: number, y: number, z: number, size: number])[];
}

export const emptyParts = (): BackdropParts => ({
  solid: [],
  far: [],
  glow: [],
  water: [],
  veil: [],
  float: [],
  vents: [],
  plume: [],
  fire: [],
});

export interface BackdropTheme {
  readonly sky: number;
  readonly fog: readonly [near: number, far: number];
  readonly hemi: readonly [sky: number, ground: number, intensity: number];
  readonly sun: readonly [color: number, intensity: number];
  readonly ground: string;
  /** The ground is dappled with these. */
  readonly spots: readonly string[];
  readonly arena: string;
  /** The ground shines where the glow pen has drawn. */
  readonly glow: boolean;
  /** Surfaces show what they are made of. */
  readonly detail?: boolean;
  readonly veil?: number;
  readonly siege?: boolean;
  /** Piece by piece. */
  build(parts: BackdropParts, random: Random, pen: Pen, glow: Pen | null): Generator<void>;
  /** What the tactics of a siege add, anew at each start. */
  dress?(parts: BackdropParts, random: Random, look: SiegeLook): void;
  /** One small effect at a vent. */
  ambient(fx: EffectsEngine, x: number, z: number, random: Random, height?: number): void;
  event?(fx: EffectsEngine, random: Random, x: number, z: number, look: SiegeLook): void;
}

// Measures

export const GROUND_RADIUS = 70;
/** Thin lines of light need more than a phone likes to hold. */
export const GROUND_PIXELS = touch ? 1024 : 2048;
const UNIT = GROUND_PIXELS / (2 * GROUND_RADIUS);
const groundPx = (metres: number): number => (metres + GROUND_RADIUS) * UNIT;

const SIN = Math.sin(WAR_YAW);
const COS = Math.cos(WAR_YAW);

/** `u` metres away from the camera, `v` to the right. */
export const axisPoint = (u: number, v: number): [x: number, z: number] => [-SIN * u + COS * v, -COS * u - SIN * v];

/** From the middle toward the camera; what stood there would hide the battle. */
export const VIEW_ANGLE = Math.atan2(COS, SIN);
const VIEW_HALF = 0.75;
const VIEW_REACH = 30;

export const offView = (angle: number): number => {
  const turn = angle - VIEW_ANGLE;
  return Math.abs(Math.atan2(Math.sin(turn), Math.cos(turn)));
};
export const inView = (x: number, z: number): boolean =>
  Math.hypot(x, z) < VIEW_REACH && offView(Math.atan2(z, x)) < VIEW_HALF;

// Chance

export const between = (random: Random, low: number, high: number): number => low + (high - low) * random();
/** At most `reach` to either side. */
export const jitter = (random: Random, reach: number): number => (random() - 0.5) * 2 * reach;
export const anyTurn = (random: Random): number => 2 * Math.PI * random();
export const countOf = (random: Random, low: number, high: number): number =>
  low + Math.floor(random() * (high - low + 1));
export const pickOne = <T>(random: Random, list: readonly T[]): T => list[Math.floor(random() * list.length)] as T;

export function ringSpot(random: Random, inner: number, outer: number, clear = false): [x: number, z: number] {
  for (;;) {
    const angle = anyTurn(random);
    const radius = between(random, inner, outer);
    const [x, z] = [radius * Math.cos(angle), radius * Math.sin(angle)];
    if (!clear || !inView(x, z)) return [x, z];
  }
}

/** A point of a thing that is turned about the vertical. */
export const turned = ([x, z]: Spot, yaw: number, dx: number, dz: number): [x: number, z: number] => [
  x + dx * Math.cos(yaw) + dz * Math.sin(yaw),
  z - dx * Math.sin(yaw) + dz * Math.cos(yaw),
];

// Shapes

/** Lies on the ground; `notch` radians of it are missing. */
export const groundDisc = (radius: number, segments = 20, notch = 0): BufferGeometry =>
  new CircleGeometry(radius, segments, 0, 2 * Math.PI - notch).rotateX(-Math.PI / 2);
const rockGeo = (radius: number): BufferGeometry => new DodecahedronGeometry(radius);
export const gemGeo = (radius: number): BufferGeometry => new OctahedronGeometry(radius);

export const rock = (radius: number, color: number, at: Placement): BufferGeometry =>
  coloredMesh(rockGeo(radius), color, at);

/** A shaft that leans from its foot. */
export const leaning = (geometry: BufferGeometry, height: number, color: number, at: Placement): BufferGeometry =>
  coloredMesh(geometry.translate(0, height / 2, 0), color, at);

// The ground

export function paintBlot(pen: Pen, x: number, z: number, radius: number, color: string | CanvasGradient): void {
  pen.fillStyle = color;
  pen.beginPath();
  pen.arc(groundPx(x), groundPx(z), radius * UNIT, 0, 2 * Math.PI);
  pen.fill();
}

/** Fades from the middle to the rim; the colours stand for shares of the radius. */
export function paintGlow(
  pen: Pen,
  x: number,
  z: number,
  radius: number,
  ...stops: [at: number, color: string][]
): void {
  const [px, pz] = [groundPx(x), groundPx(z)];
  const fade = pen.createRadialGradient(px, pz, 0, px, pz, radius * UNIT);
  for (const [at, color] of stops) fade.addColorStop(at, color);
  paintBlot(pen, x, z, radius, fade);
}

export function paintStroke(pen: Pen, points: readonly Spot[], width: number, color: string): void {
  pen.strokeStyle = color;
  pen.lineWidth = width * UNIT;
  pen.lineCap = pen.lineJoin = 'round';
  pen.beginPath();
  for (const [x, z] of points) pen.lineTo(groundPx(x), groundPx(z));
  pen.stroke();
}

export function paintRing(pen: Pen, radius: number, width: number, color: string, x = 0, z = 0): void {
  pen.strokeStyle = color;
  pen.lineWidth = width * UNIT;
  pen.beginPath();
  pen.arc(groundPx(x), groundPx(z), radius * UNIT, 0, 2 * Math.PI);
  pen.stroke();
}

/** A slab one pixel smaller than its place, so that a joint shows. */
export function paintSlab(pen: Pen, x: number, z: number, width: number, depth: number, color: string): void {
  pen.fillStyle = color;
  pen.fillRect(groundPx(x) + 1, groundPx(z) + 1, width * UNIT - 2, depth * UNIT - 2);
}

export function fillPolygon(pen: Pen, points: readonly Spot[], color: string): void {
  pen.fillStyle = color;
  pen.beginPath();
  for (const [x, z] of points) pen.lineTo(groundPx(x), groundPx(z));
  pen.closePath();
  pen.fill();
}

export function randomWalk(random: Random, x: number, z: number, steps: number, step: number): Spot[] {
  const way: Spot[] = [[x, z]];
  let heading = anyTurn(random);
  for (let i = 0; i < steps; i++) {
    heading += (random() - 0.5) * 1.4;
    x += step * Math.cos(heading);
    z += step * Math.sin(heading);
    way.push([x, z]);
  }
  return way;
}

/** Flat boxes along a way. */
export function pathStrip(list: Parts, points: readonly Spot[], width: number, color: number, height: number): void {
  eachLeg(points, ([x0, z0], [x1, z1], length, ry) => {
    list.push(
      coloredMesh(boxPrim(width, 0.04, length + 0.6 * width), color, {
        x: (x0 + x1) / 2,
        y: height,
        z: (z0 + z1) / 2,
        ry,
      }),
    );
  });
}

/** The turn lays the z axis along the leg. */
export function eachLeg(
  points: readonly Spot[],
  visit: (from: Spot, to: Spot, length: number, ry: number, index: number) => void,
): void {
  for (let i = 1; i < points.length; i++) {
    const from = points[i - 1] as Spot;
    const to = points[i] as Spot;
    const [dx, dz] = [to[0] - from[0], to[1] - from[1]];
    visit(from, to, Math.hypot(dx, dz), Math.atan2(dx, dz), i - 1);
  }
}

/** Crosses the whole ground behind the arena. */
export function wavyRow(random: Random, depth: number, amplitude: number): Spot[] {
  const row: Spot[] = [];
  for (let v = -44; v <= 44; v += 4)
    row.push(axisPoint(depth + amplitude * Math.sin(0.12 * v) + (random() - 0.5) * 1.2, v));
  return row;
}
