import { type BufferGeometry, IcosahedronGeometry } from 'three';
import { DETAIL_MAT } from '../detail';
import { coloredMesh, lerpPoint, type Point3, placeParts, RIGHT_ANGLE, SIDES } from '../kit';
import { roundShield } from './arms';
import { GOLD_COLOR, hashPair, IRON_COLOR, jitterColor, shadeColor } from './kit/color';
import { ballAt, boxAt, coneAt, drumAt } from './kit/forms';
import { pennantPole } from './props';
import { barBetween } from './towerdeck';
import { crossBar, hoop, type LitAndGlow, type Muzzle, ringPoint, squareBeam, wheelRim } from './towerkit';

/** A counterweight catapult, its long arm drawn down toward the city and tied. It throws toward -x. */

const { CLOTH, COBBLE, PLANK } = DETAIL_MAT;

const BASE = 0x8e877a;
const PLATFORM = 0x9c6e42;
const FRAME = 0x7c5030;
const ARM = 0xb07c48;
const WEIGHT_BOX = 0x6c452a;
const STONE = 0x8c8a86;
const ROPE = 0xd8bc86;
const POUCH = 0x7e4e2c;
const CLOTH_A = 0xb83c2c;
const CLOTH_B = 0x2f6296;
const FIRE_POT = 0x3c3438;
const FLAME_OUTER = 0xff7a1e;
const FLAME_MID = 0xffb03a;
const FLAME_CORE = 0xfff0b0;

/** How far the arm hangs below the horizontal on the city's side. */
const ARM_SLOPE = 0.46;

interface CatapultPlan {
  /** Height of the deck, and of the beams' upper side. */
  readonly deck: number;
  readonly beams: number;
  /** Half the distance between the two frames. */
  readonly half: number;
  readonly axle: number;
  readonly long: number;
  readonly short: number;
  /** The arm's middle line, counted from the axle toward its tip. */
  at(along: number): Point3;
}

function catapultPlan(level: number): CatapultPlan {
  const deck = level === 1 ? 0.08 : 0.16 + 0.02 * level;
  const axle = 1.46 + 0.06 * level;
  return {
    deck,
    beams: deck + 0.18,
    half: 0.52,
    axle,
    long: 1.1 + 0.03 * level,
    short: 0.62 + 0.03 * level,
    at: (along) => [along * Math.cos(ARM_SLOPE), axle - along * Math.sin(ARM_SLOPE), 0],
  };
}

/** The stone leaves the sling where the arm stands upright. */
export function catapultMuzzle(level: number): Muzzle {
  const { axle, long } = catapultPlan(level);
  return [axle + 0.9 * long, 0.35];
}

export const catapultGeometry = (level: number): BufferGeometry[] => catapultFrame(level).lit;

export function catapultFrame(level: number): LitAndGlow {
  const plan = catapultPlan(level);
  const pouch = sling(level, plan);
  const fire = level >= 4 ? brazier(level, plan.deck) : { lit: [], glow: [] };
  return {
    lit: [
      ...platform(level, plan),
      ...SIDES.flatMap((side) => sideFrame(level, plan, side)),
      ...axleAndArm(level, plan),
      ...counterweight(level, plan),
      ...pouch.lit,
      ...(level === 1 ? tieRope(plan) : winch(plan)),
      ...ammunition(level, plan.deck),
      ...[0, 1].map((k) => hoop(0.17 - 0.03 * k, 0.04, shadeColor(ROPE, 1 - 0.08 * k), 0, ropeAt(plan.deck, k), 12)),
      ...(level >= 3 ? shieldRack(plan.deck) : []),
      ...fire.lit,
      ...(level >= 5 ? pennantPole(-0.96, plan.deck, -0.62, CLOTH_A, 1.9, 0.48) : []),
    ],
    glow: [...pouch.glow, ...fire.glow],
  };
}

const ropeAt = (deck: number, k: number) => ({ x: 0.48, y: deck + 0.04 + 0.07 * k, z: 0.86, m: CLOTH });

// Platform and frames

function platform(level: number, { deck, half }: CatapultPlan): BufferGeometry[] {
  const parts = [drumAt(1.16, 1.2, 0.08, 18, BASE, 0, 0.04, 0, { m: COBBLE })];
  if (level >= 2) {
    parts.push(
      drumAt(1.08, 1.1, deck - 0.08, 20, PLATFORM, 0, (deck + 0.08) / 2, 0, { m: PLANK }),
      hoop(1.09, 0.035, IRON_COLOR, deck - 0.03),
    );
  }
  for (const side of SIDES) parts.push(boxAt(2.1, 0.18, 0.2, FRAME, 0, deck + 0.09, side * half, { m: PLANK }));
  for (const x of [-0.92, 0.94]) {
    parts.push(boxAt(0.18, 0.14, 2 * half + 0.3, shadeColor(FRAME, 1.2), x, deck + 0.24, 0, { m: PLANK }));
  }
  return parts;
}

/** Two legs that meet at the axle, tied halfway. */
function sideFrame(level: number, { beams, half, axle }: CatapultPlan, side: number): BufferGeometry[] {
  const z = side * half;
  const outside = z + side * 0.085;
  const tie = beams + 0.38 * (axle - beams);
  const parts = [
    boxAt(1.6 * 0.62 + 0.22, 0.1, 0.1, shadeColor(FRAME, 1.25), 0, tie, z, { m: PLANK }),
    boxAt(0.36, 0.24, 0.24, shadeColor(FRAME, 0.85), 0, axle, z, { m: PLANK }),
    boxAt(0.26, 0.26, 0.03, IRON_COLOR, 0, axle - 0.06, z + side * 0.125, { rz: Math.PI / 4 }),
  ];
  for (const way of SIDES) {
    const foot: Point3 = [0.8 * way, beams - 0.02, z];
    const apex: Point3 = [0, axle - 0.04, z];
    parts.push(squareBeam(foot, apex, 0.15, 0.14, FRAME));
    if (level >= 3) {
      parts.push(
        lashing(foot, apex, 0.62, 0.15, 0.14),
        boxAt(0.24, 0.14, 0.03, IRON_COLOR, 0.76 * way, beams + 0.05, outside),
      );
    }
    if (level >= 4) {
      const prop: Point3 = [0.4 * way, beams + 0.5 * (axle - beams), z];
      parts.push(squareBeam([1.02 * way, beams - 0.02, z], prop, 0.1, 0.1, shadeColor(FRAME, 1.2)));
    }
  }
  return parts;
}

/** Rope wound around a beam at a share of its length. */
function lashing(a: Point3, b: Point3, share: number, width: number, depth: number): BufferGeometry {
  const middle = lerpPoint(a, b, share);
  const length = Math.hypot(b[0] - a[0], b[1] - a[1], b[2] - a[2]);
  const end = lerpPoint(a, b, share + 0.1 / length);
  return squareBeam(middle, end, width + 0.03, depth + 0.03, ROPE, CLOTH);
}

function axleAndArm(level: number, plan: CatapultPlan): BufferGeometry[] {
  const { half, axle, long, short, at } = plan;
  const grand = level >= 5;
  const parts = [
    crossBar(0.075, 2 * half + 0.44, IRON_COLOR, { y: axle }),
    squareBeam(at(-short - 0.1), at(0.45), 0.25, 0.22, ARM),
    squareBeam(at(0.4), at(long), 0.17, 0.16, ARM),
    squareBeam(at(long - 0.07), at(long + 0.05), 0.21, 0.2, IRON_COLOR, 0),
  ];
  for (const side of SIDES) {
    const z = side * (half + 0.17);
    parts.push(crossBar(0.13, 0.07, grand ? GOLD_COLOR : IRON_COLOR, { y: axle, z }, 10));
    if (grand) parts.push(coneAt(0.07, 0.14, 8, GOLD_COLOR, 0, axle, z + side * 0.1, { rx: side * RIGHT_ANGLE }));
  }
  for (const along of level >= 3 ? [-0.3, 0.22, 0.75, 0.72 * long] : [-0.3, 0.22]) {
    const [width, depth] = along < 0.4 ? [0.25, 0.22] : [0.17, 0.16];
    parts.push(lashing(at(along), at(along + 0.5), 0, width, depth));
  }
  return parts;
}

// What the arm carries

/** An uneven ball of stone. */
function rubbleStone(size: number, color: number, x: number, y: number, z: number, seed: number): BufferGeometry {
  const wide = (k: number) => 0.9 + 0.2 * hashPair(seed, k);
  return coloredMesh(new IcosahedronGeometry(size, 1), color, {
    x,
    y,
    z,
    sx: wide(1),
    sy: wide(2),
    sz: wide(3),
    ry: seed,
  });
}

/** A box of stones that hangs under the arm's short end, low enough to swing clear of it. */
function counterweight(level: number, { short, at }: CatapultPlan): BufferGeometry[] {
  const grown = level >= 4 ? 1 : 0;
  const width = 0.64 + 0.02 * level + 0.12 * grown;
  const height = 0.48 + 0.02 * level + 0.1 * grown;
  const depth = 0.6 + 0.02 * level + 0.08 * grown;
  const [x, pin] = at(-short);
  const top = pin - 0.36;
  const middle = top - height / 2;
  const parts = [
    crossBar(0.05, 0.6, IRON_COLOR, { x, y: pin }),
    ...SIDES.map((side) => barBetween([x, pin, 0.22 * side], [x, top, 0.22 * side], 0.035, IRON_COLOR, 6, 0)),
    boxAt(width, height, depth, WEIGHT_BOX, x, middle, 0, { m: PLANK }),
    boxAt(width + 0.07, 0.08, depth + 0.07, FRAME, x, top - 0.03, 0, { m: PLANK }),
    boxAt(width + 0.05, 0.07, depth + 0.05, FRAME, x, top - height + 0.035, 0, { m: PLANK }),
  ];
  const post = level >= 3 ? IRON_COLOR : FRAME;
  for (const a of SIDES) {
    for (const b of SIDES) {
      const corner = [x + (a * width) / 2, middle, (b * depth) / 2] as const;
      parts.push(boxAt(0.06, height, 0.06, post, ...corner, { m: PLANK }));
    }
  }
  if (level >= 3) parts.push(boxAt(width + 0.04, 0.06, depth + 0.04, IRON_COLOR, x, middle - 0.1 * height, 0));
  for (const side of SIDES) {
    const face = x + side * (width / 2 + 0.02);
    if (level >= 4) parts.push(boxAt(0.02, 0.62 * height, 0.78 * depth, CLOTH_A, face, middle, 0, { m: CLOTH }));
    if (level >= 5) {
      const turn = side > 0 ? 0 : Math.PI;
      parts.push(...placeParts(roundShield(0.15, CLOTH_B, GOLD_COLOR), { x: face, y: middle, ry: turn }));
    }
  }
  const count = level >= 4 ? 6 : 5;
  for (let i = 0; i < count; i++) {
    const last = i === count - 1;
    const angle = (2 * Math.PI * i) / count + 0.3;
    const reach = last ? 0 : 0.18;
    const [dx, dz] = [reach * Math.cos(angle) * (width / depth), 1.1 * reach * Math.sin(angle)];
    const size = 0.12 + 0.04 * hashPair(i, 4);
    const up = last ? 0.08 : 0;
    parts.push(rubbleStone(size, jitterColor(STONE, 3 * i, 0.12), x + dx, top + 0.05 + up, dz, i + 40));
  }
  return parts;
}

/** Hangs from the arm's tip; from level 5 it holds a pot of fire. */
function sling(level: number, { long, at }: CatapultPlan): LitAndGlow {
  const tip = at(long);
  const [x, y] = [tip[0] + 0.05, tip[1] - 0.58];
  const size = 0.19 + 0.01 * level;
  const lit = SIDES.map((side) =>
    barBetween([tip[0], tip[1], 0.06 * side], [x, y, 0.168 * side], 0.022, ROPE, 4, CLOTH),
  );
  lit.push(ballAt(0.2 + 0.01 * level, POUCH, x, y, 0, { sy: 0.5 }));
  if (level < 5) return { lit: [...lit, rubbleStone(size, 0x9a958a, x, y + 0.72 * size, 0, 77)], glow: [] };
  const fire = y + 1.5 * size;
  return {
    lit: [...lit, coloredMesh(new IcosahedronGeometry(size, 1), FIRE_POT, { x, y: y + 0.75 * size })],
    glow: [
      coneAt(0.95 * size, 0.46, 7, FLAME_OUTER, x, fire + 0.14, 0),
      coneAt(0.6 * size, 0.32, 6, FLAME_MID, x + 0.02, fire + 0.08, 0, { ry: 0.5 }),
      coneAt(0.32 * size, 0.2, 5, FLAME_CORE, x, fire + 0.03, 0),
    ],
  };
}

// What holds the arm down

function tieRope({ beams, long, at }: CatapultPlan): BufferGeometry[] {
  return [
    barBetween([0.94, beams + 0.14, 0], at(0.5 * long), 0.026, ROPE, 6, CLOTH),
    wheelRim(0.07, 0.02, IRON_COLOR, { x: 0.94, y: beams + 0.16 }),
  ];
}

function winch({ deck, beams, half, long, at }: CatapultPlan): BufferGeometry[] {
  const [x, y] = [0.68, deck + 0.5];
  const parts = [
    crossBar(0.05, 2 * half + 0.52, IRON_COLOR, { x, y }),
    crossBar(0.13, 0.6, ROPE, { x, y, m: CLOTH }, 10),
    barBetween([x, y + 0.12, 0], at(0.5 * long), 0.026, ROPE, 6, CLOTH),
  ];
  for (const side of SIDES) {
    const z = side * (half + 0.18);
    parts.push(
      boxAt(0.12, y - beams, 0.12, FRAME, x, (y + beams) / 2, side * half, { m: PLANK }),
      wheelRim(0.32, 0.045, ARM, { x, y, z }, PLANK),
      crossBar(0.08, 0.1, IRON_COLOR, { x, y, z }),
      ...[0, 1, 2].map((k) =>
        boxAt(0.76, 0.045, 0.045, shadeColor(ARM, 0.85), x, y, z, { rz: (k * Math.PI) / 3 + 0.3, m: PLANK }),
      ),
    );
  }
  return parts;
}

// On the deck

function ammunition(level: number, deck: number): BufferGeometry[] {
  const [x, z] = [-0.42, 0.84];
  const parts: BufferGeometry[] = [];
  if (level >= 3) {
    parts.push(boxAt(0.7, 0.1, 0.42, PLATFORM, x, deck + 0.05, z, { m: PLANK }));
    for (const side of SIDES) {
      parts.push(boxAt(0.72, 0.16, 0.05, shadeColor(FRAME, 1.2), x, deck + 0.08, z + 0.21 * side, { m: PLANK }));
    }
  }
  const floor = deck + (level >= 3 ? 0.1 : 0) + 0.112;
  const heap = [[-0.17, -0.06, 0], [0.15, -0.08, 0], [-0.02, 0.1, 0], [0, -0.01, 1], [0.24, 0.1, 0], [-0.26, 0.12, 0]] as const; // biome-ignore format: one heap
  for (const [i, [dx, dz, layer]] of heap.slice(0, level >= 2 ? 6 : 4).entries()) {
    const size = 0.14 + 0.03 * hashPair(i, 9);
    const color = jitterColor(STONE, 7 * i, 0.12);
    parts.push(rubbleStone(size, color, x + dx, floor + 0.182 * layer, z + dz, i + 10));
  }
  return parts;
}

function shieldRack(deck: number): BufferGeometry[] {
  const wood = shadeColor(FRAME, 1.2);
  return [
    ...[-0.65, 0.01].map((x) => boxAt(0.07, 0.62, 0.07, wood, x, deck + 0.31, -0.84, { m: PLANK })),
    boxAt(0.76, 0.06, 0.06, wood, -0.32, deck + 0.56, -0.84, { m: PLANK }),
    ...[CLOTH_A, CLOTH_B, CLOTH_A].flatMap((field, k) =>
      placeParts(roundShield(0.16, field, 0xc8c0b0), {
        x: -0.54 + 0.22 * k,
        y: deck + 0.36,
        // They overlap.
        z: k === 1 ? -0.885 : -0.86,
        ry: RIGHT_ANGLE,
      }),
    ),
  ];
}

function brazier(level: number, deck: number): LitAndGlow {
  const [x, z] = [0.28, -0.92];
  const leg = (k: number) => {
    const angle = (2 * Math.PI * k) / 3 + 0.4;
    return barBetween(ringPoint(angle, 0.22, deck), ringPoint(angle, 0.13, deck + 0.24), 0.025, IRON_COLOR, 6, 0);
  };
  const lit = placeParts(
    [
      ...[0, 1, 2].map(leg),
      drumAt(0.19, 0.13, 0.24, 10, FIRE_POT, 0, deck + 0.32, 0),
      hoop(0.19, 0.03, level >= 5 ? GOLD_COLOR : IRON_COLOR, deck + 0.44, {}, 12),
    ],
    { x, z },
  );
  if (level >= 5) {
    const spare = [[0.3, 0.04, 0], [0.4, -0.1, 0], [0.34, -0.03, 0.15]] as const; // biome-ignore format: one heap
    for (const [dx, dz, up] of spare) lit.push(ballAt(0.1, FIRE_POT, x + dx, deck + 0.1 + up, z + dz));
  }
  return {
    lit,
    glow: [coneAt(0.15, 0.34, 7, FLAME_OUTER, x, deck + 0.61, z), coneAt(0.08, 0.22, 6, FLAME_CORE, x, deck + 0.56, z)],
  };
}
