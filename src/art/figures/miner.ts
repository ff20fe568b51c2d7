/*
 * Builds a pickaxe with hands and, for bodies that have them, arms, and poses them for a moment of
 * a repeating stroke. A pose works backward from the rock: it finds the grip that brings the
 * pick's point there, moves the grip through the stroke, hangs the pick on it, and then bends the
 * arms to reach the handle. The kit has to be set once before the pick can be seen. Poses go
 * through vectors shared by all figures in this module, so one pose must finish before the next
 * begins.
 */
import { type BufferGeometry, CylinderGeometry, Group, type Material, Mesh, SphereGeometry, Vector3 } from 'three';
import { clamp, smoothstep } from '../../core/math';
import type { HandColors } from '../models/heroes/parts';
import {
  boxPrim,
  coloredMesh,
  conePrim,
  cylinderPrim,
  hexLighten,
  hexScale,
  joinParts,
  meshCache,
} from '../models/kit';
import type { BodyKind } from './knock';

/** A digging hero's arms and pickaxe: they take the place of his own arms and of his weapon. */

/** Share of a stroke at which the pick strikes. */
export const DIG_STRIKE = 0.72;

// The pickaxe, gripped at the origin, its head up the y axis

const WOOD = 0x8a5a33;
const IRON = 0x6a7078;
const HEAD_Y = 0.72;
const ARC = { r: 0.75, sweep: 0.5, pieces: 5 } as const;
/** Where a blade ends, from the grip. */
const TIP = {
  x: (ARC.r + 0.03) * Math.sin(ARC.sweep) + 0.08,
  y: HEAD_Y - 0.03 - ARC.r * (1 - Math.cos(ARC.sweep)) - 0.05,
} as const;

/**
 * Half of the curved head: five boxes along an arc that falls away from the middle, thinning from
 * 0.085 to 0.03, and a cone as the point. Side -1 mirrors it.
 */
function blade(color: number, side: 1 | -1): BufferGeometry[] {
  const step = ARC.sweep / ARC.pieces;
  const at = (angle: number) => ({
    x: side * ARC.r * Math.sin(angle),
    y: HEAD_Y - 0.03 - ARC.r * (1 - Math.cos(angle)),
  });
  const parts = Array.from({ length: ARC.pieces }, (_, i) => {
    const share = i / (ARC.pieces - 1);
    const angle = (i + 0.5) * step;
    // The boxes are 1.15 times as long as their share of the arc, so they overlap and leave no
    // gaps at the bends.
    const box = boxPrim(1.15 * step * ARC.r, 0.085 - 0.055 * share, 0.075 - 0.04 * share);
    return coloredMesh(box, share === 1 ? hexLighten(color, 0.28) : color, { ...at(angle), rz: -side * angle });
  });
  const end = ARC.sweep + 0.06;
  const point = coloredMesh(conePrim(0.026, 0.12, 6), hexLighten(color, 0.28), {
    ...at(end),
    rz: -side * (Math.PI / 2 + end),
  });
  return [...parts, point];
}

function pickaxeGeometry(color: number): BufferGeometry {
  const ring = (y: number, r: number, height: number, shade: number) =>
    coloredMesh(cylinderPrim(r, r, height, 8), shade, { y });
  return joinParts([
    coloredMesh(cylinderPrim(0.034, 0.042, 0.92, 8), WOOD, { y: 0.34 }),
    coloredMesh(new SphereGeometry(0.05, 8, 6), WOOD, { y: -0.13, sy: 0.8 }),
    ...[-0.06, 0.04, 0.14].map((y) => ring(y, 0.046, 0.025, hexScale(WOOD, 0.6))),
    coloredMesh(boxPrim(0.12, 0.15, 0.1), hexScale(color, 0.75), { y: HEAD_Y }),
    ring(0.81, 0.045, 0.04, IRON),
    ring(0.62, 0.05, 0.035, IRON),
    ...blade(color, 1),
    ...blade(color, -1),
  ]);
}

// Arms

function solveTwoBoneElbow(
  shoulder: Vector3,
  hand: Vector3,
  upper: number,
  lower: number,
  pole: Vector3,
  out: Vector3,
): Vector3 {
  // The law of cosines gives the elbow's distance along the line from shoulder to hand, and how
  // far it stands off it. Two halves of 0.36 with the hand 0.6 away give 0.3 along and about 0.2
  // off.
  out.subVectors(hand, shoulder);
  const d = out.length();
  // Out of reach, or with the hand on the shoulder, there is no triangle to solve, so the elbow
  // goes on the straight line. A hand too far away then makes the arm longer, since stretch() fits
  // the cylinders to the gaps.
  if (d >= 0.999 * (upper + lower) || d < 0.0001) return out.multiplyScalar(upper / (upper + lower)).add(shoulder);
  out.divideScalar(d);
  const along = (upper * upper - lower * lower + d * d) / (2 * d);
  const away = Math.sqrt(Math.max(0, upper * upper - along * along));
  // Keeps just the part of the pole that is square to the arm's line, so the elbow swings toward
  // it without changing the lengths.
  bend.copy(pole).addScaledVector(out, -pole.dot(out)).normalize();
  return out.multiplyScalar(along).addScaledVector(bend, away).add(shoulder);
}

const bend = new Vector3();
const UP = new Vector3(0, 1, 0);
const ray = new Vector3();

/** Lays a cylinder of height 1 from one point to another. */
function stretch(mesh: Mesh, from: Vector3, to: Vector3): void {
  ray.subVectors(to, from);
  const length = ray.length();
  mesh.position.addVectors(from, to).multiplyScalar(0.5);
  // A scale of zero would leave a matrix that can't be inverted.
  mesh.scale.set(1, Math.max(0.001, length), 1);
  mesh.quaternion.setFromUnitVectors(UP, ray.divideScalar(length || 1));
}

interface DigBody {
  /** Radius of a hand. */
  readonly hr: number;
  /** The weapon-side shoulder, the arm's radius, and the length of its two halves; round bodies only have hands. */
  readonly sh?: readonly [number, number, number];
  readonly ar?: number;
  readonly seg?: number;
  /** The hand before the swing. */
  readonly up: readonly [number, number, number];
}

const BODIES: Readonly<Record<BodyKind, DigBody>> = {
  human: { hr: 0.105, sh: [0, 1, 0.33], ar: 0.09, seg: 0.36, up: [0.42, 1.12, 0.36] },
  egg: { hr: 0.12, up: [0.52, 1.02, 0.42] },
  ghost: { hr: 0.1, sh: [0.08, 0.98, 0.4], ar: 0.085, seg: 0.36, up: [0.52, 1.12, 0.4] },
};

interface Arm {
  readonly upper: Mesh;
  readonly fore: Mesh;
  readonly joints: readonly [shoulder: Mesh, elbow: Mesh];
}

// The stroke: how the pick is turned, and when

const ROLL = { strike: -2.05, top: 0.3 } as const;
/**
 * The roll turns the pick in the plane of the stroke: -2.05 brings its head forward and down, 0.3
 * leans it back. The pitch then tips it sideways about x.
 */
const PITCH = { strike: 0.24, top: 0.55 } as const;
/** Where the second hand holds the handle. */
const SECOND_GRIP = 0.24;
const DEFAULT_HANDS: HandColors = { c: 0xf0c090 };

const hit = new Vector3();
const top = new Vector3();
const grip = new Vector3();
const second = new Vector3();
const shoulder = new Vector3();
const elbow = new Vector3();
const pole = new Vector3();
const tip = new Vector3();

export interface Stroke {
  /** Roll of the body. */
  lean: number;
  /** How hard the blow shakes him, 0 to 1. */
  shock: number;
}

/** Where the pick's point is, seen from the hand that swings it. */
function tipOff(roll: number, pitch: number, out: Vector3): Vector3 {
  // Roll first, then pitch, just as the pick's own XYZ rotation applies them; another order would
  // make the point miss. At the strike the point lies about 0.28 ahead of the hand, 0.64 below it
  // and 0.16 to the side.
  const x = TIP.x * Math.cos(roll) - TIP.y * Math.sin(roll);
  const y = TIP.x * Math.sin(roll) + TIP.y * Math.cos(roll);
  return out.set(x, y * Math.cos(pitch), y * Math.sin(pitch));
}

export class MinerFigure {
  readonly group = new Group();
  private readonly pick: Mesh;
  private readonly hands: readonly [Mesh, Mesh];
  private readonly arms: readonly Arm[];
  private readonly cfg: DigBody;
  /**
   * Matches no hex colour, so the first kit() builds the head.
   */
  private head = -1;
  private roll = 0;
  private pitch = 0;

  constructor(material: Material, body: BodyKind, colors: HandColors = DEFAULT_HANDS, castShadow = false) {
    this.cfg = BODIES[body];
    const { hr, ar = 0, sh } = this.cfg;
    const part = (geometry?: BufferGeometry): Mesh => {
      const mesh = new Mesh(geometry, material);
      mesh.castShadow = castShadow;
      mesh.userData.noBatch = true;
      this.group.add(mesh);
      return mesh;
    };
    // Shapes are shared by key: the letter tells the kinds apart, and whatever else a shape
    // depends on has to be in the key as well.
    const shape = (letter: string, color: number, radius: number, build: () => BufferGeometry): Mesh =>
      part(meshCache(`${letter}${color}:${radius}`, () => coloredMesh(build(), color)));
    const hand = () => shape('h', colors.c, hr, () => new SphereGeometry(hr, 8, 6));
    this.pick = part();
    this.hands = [hand(), hand()];
    const { s } = colors;
    const arm = (sleeve: number): Arm => {
      const joint = () => shape('j', sleeve, ar, () => new SphereGeometry(ar, 8, 6));
      return {
        upper: shape('u', sleeve, ar, () => new CylinderGeometry(0.95 * ar, ar, 1, 8)),
        fore: shape('f', sleeve, ar, () => new CylinderGeometry(0.85 * ar, 0.95 * ar, 1, 8)),
        joints: [joint(), joint()],
      };
    };
    // Arms need a sleeve colour, a shoulder and a radius; otherwise the hands float. The colour is
    // compared with undefined because black is 0.
    this.arms = s !== undefined && sh && ar ? [arm(s), arm(s)] : [];
  }

  /** The colour of the pick's head. */
  kit(color: number): void {
    if (color === this.head) return;
    this.head = color;
    this.pick.geometry = meshCache(`pickaxe:${color}`, () => pickaxeGeometry(color));
  }

  /** Reach and height of the point that the pick strikes, from the figure's feet. */
  pose(phase: number, reach: number, height: number, out: Stroke): void {
    tipOff(ROLL.strike, PITCH.strike, tip);
    // The grip is the struck point less the pick's offset, kept where the arms can work. A rock at
    // 0.8 and 0.4 asks for a hand at 0.52 and 1.04, and the height is cut to 1. Beyond these
    // limits the point no longer meets the rock.
    hit.set(clamp(reach - tip.x, 0.28, 0.95), clamp(height - tip.y, 0.3, 1), -tip.z);
    top.fromArray(this.cfg.up);
    // Shifts the phase so that the strike is 0. The added 1 keeps the remainder from going
    // negative: phase 0.5 becomes 0.78, just before the blow.
    this.swing((phase - DIG_STRIKE + 1) % 1, out);
    this.pick.position.copy(grip);
    this.pick.rotation.set(this.pitch, 0, this.roll);
    // The second hand is a fixed point of the handle, turned with the pick, so it can't slide
    // along the wood.
    second.set(0, SECOND_GRIP, 0).applyEuler(this.pick.rotation).add(grip);
    this.hands[0].position.copy(grip);
    this.hands[1].position.copy(second);
    const [right, left] = this.arms;
    if (right) this.reachOut(right, 1, grip);
    if (left) this.reachOut(left, -1, second);
  }

  /** Recoil, pulling free, lifting, a moment's rest, and the blow; 0 is the strike. */
  private swing(a: number, out: Stroke): void {
    // Apart from the small jolt at the strike, a stage starts where the one before it ended, in
    // roll, pitch, grip and lean. Change an end value and its neighbour has to follow, or the pick
    // jumps.
    out.shock = 0;
    this.pitch = PITCH.strike;
    if (a < 0.16) {
      // The jolt falls from 1 to about 0.08 by the end of this stage, so dropping the rest of it
      // can't be seen.
      const jolt = Math.exp(-16 * a);
      this.roll = ROLL.strike + 0.08 * Math.sin(70 * a) * jolt;
      grip.copy(hit).setY(hit.y - 0.035 * jolt);
      out.shock = jolt;
      out.lean = -0.2 + 0.03 * jolt;
    } else if (a < 0.3) {
      const e = smoothstep(0.16, 0.3, a);
      this.roll = ROLL.strike + 0.45 * e;
      grip.set(hit.x - 0.05 * e, hit.y + 0.1 * e, hit.z);
      out.lean = -0.2 + 0.08 * e;
    } else if (a < 0.74) {
      const e = smoothstep(0.3, 0.74, a);
      // -1.6 is where pulling free ended: -2.05 + 0.45.
      this.roll = -1.6 + (ROLL.top + 1.6) * e;
      this.pitch += (PITCH.top - PITCH.strike) * e;
      grip.set(hit.x - 0.05, hit.y + 0.1, hit.z).lerp(top, e);
      // The extra lift is zero at both ends, so it bends the path without moving the joins.
      grip.y += 0.06 * Math.sin(Math.PI * e);
      out.lean = -0.12 + 0.19 * e;
    } else if (a < 0.8) {
      const s = (a - 0.74) / 0.06;
      this.roll = ROLL.top + 0.08 * Math.sin((Math.PI / 2) * s);
      this.pitch = PITCH.top;
      grip.set(top.x - 0.02 * s, top.y + 0.02 * s, top.z);
      out.lean = 0.07 + 0.02 * s;
    } else {
      // Squared, so the blow gathers speed: halfway through its time the pick has gone a quarter
      // of the way, and it is fastest as it lands.
      const q = ((a - 0.8) / 0.2) ** 2;
      const bow = Math.sin(Math.PI * q);
      this.roll = ROLL.top + 0.08 + (ROLL.strike - ROLL.top - 0.08) * q;
      this.pitch = PITCH.top + (PITCH.strike - PITCH.top) * q;
      grip.set(top.x - 0.02, top.y + 0.02, top.z).lerp(hit, q);
      grip.x += 0.1 * bow;
      grip.y += 0.08 * bow;
      out.lean = 0.09 - 0.29 * q;
    }
  }

  private reachOut({ upper, fore, joints }: Arm, side: 1 | -1, hand: Vector3): void {
    const { sh = [0, 1, 0], seg = 0.36 } = this.cfg;
    shoulder.set(sh[0], sh[1], sh[2] * side);
    // The pole draws the elbows down, a little back and outward; its z follows the side, so the
    // two arms mirror each other.
    solveTwoBoneElbow(shoulder, hand, seg, seg, pole.set(-0.25, -1, 0.75 * side), elbow);
    stretch(upper, shoulder, elbow);
    stretch(fore, elbow, hand);
    joints[0].position.copy(shoulder);
    joints[1].position.copy(elbow);
  }
}
