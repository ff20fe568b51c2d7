/*
 * Builds the shapes of a catapult, a ram, a ballista and a siege tower, along with the stone,
 * bolt, string and bridge that go with them. Small helpers make coloured boxes, rods, cones and
 * drums, and joinParts merges them into one geometry for each piece. Pieces that are set apart
 * from a frame have functions of their own and are built around the point where they hang or turn.
 * Nothing is cached: each call builds anew, and equal arguments give equal shapes, since even the
 * shades come from sineHash.
 */
import { type BufferGeometry, TorusGeometry } from 'three';
import { shadeColor } from '../../../art/models/buildings/kit/color';
import { boxAt, coneAt, drumAt } from '../../../art/models/buildings/kit/forms';
import { ball } from '../../../art/models/courtpieces';
import {
  boxPrim,
  coloredMesh,
  distanceBetween,
  joinParts,
  layBetween,
  type Point3,
  RIGHT_ANGLE,
  rodBetween,
  SIDES,
  spherePrim,
  tubeBetween,
} from '../../../art/models/kit';
import { sineHash } from './chance';

/** The pieces of the siege engines. They look along +x and stand on the ground; wheels sit at both sides, along z. */

const WOOD = 0x8a5a32;
const WOOD_DARK = 0x5e3d22;
const WOOD_LIGHT = 0xa8743e;
const IRON = 0x3a3a40;
const STEEL = 0x6a6a72;
const ROPE = 0xc8b080;
const HIDE = 0x7a5236;
const BOARD = 0x5a3a24;
const STONE = 0x7d786e;
const STRING = 0xe8dcc0;
const FLETCHING = 0xe8e0d0;
const FLAG = 0x2f6fd0;
const EMBLEM = 0xd8b048;

/**
 * With the usual amount of 0.07 the factor runs from 0.93 to just under 1.07, and the same seed
 * gives the same shade.
 */
const tint = (color: number, seed: number, amount = 0.07): number =>
  shadeColor(color, 1 + (sineHash(seed, 3.3) - 0.5) * 2 * amount);

/**
 * The box is made as long as the gap between both points and then laid into it, so moving an end
 * needs no other change.
 */
const board = (a: Point3, b: Point3, width: number, depth: number, color: number): BufferGeometry =>
  coloredMesh(layBetween(boxPrim(width, distanceBetween(a, b), depth), a, b), color);

/** A cylinder that lies across the engine. */
const axle = (r: number, length: number, sides: number, color: number, x: number, y: number, z = 0): BufferGeometry =>
  drumAt(r, r, length, sides, color, x, y, z, { rx: RIGHT_ANGLE });

/** Points forward. */
const spike = (r: number, length: number, sides: number, x: number, y: number, z: number): BufferGeometry =>
  coneAt(r, length, sides, STEEL, x, y, z, { rz: -RIGHT_ANGLE });

const four = [0, 1, 2, 3] as const;

/**
 * w is roughly the radius: the wooden rim reaches 0.99 w and the iron tyre 1.04 w. Three bars
 * through the hub make six spokes, each bar 1.72 w long so that it ends in the middle of the rim
 * at 0.86 w.
 */
export function wheelGeometry(w: number): BufferGeometry {
  const spokes = [0, 1, 2].map((k) => boxAt(1.72 * w, 0.13 * w, 0.1 * w, WOOD, 0, 0, 0, { rz: (k * Math.PI) / 3 }));
  return joinParts([
    coloredMesh(new TorusGeometry(0.86 * w, 0.13 * w, 6, 16), WOOD_DARK),
    coloredMesh(new TorusGeometry(0.98 * w, 0.06 * w, 4, 18), IRON),
    axle(0.22 * w, 0.5 * w, 8, IRON, 0, 0),
    ...spokes,
  ]);
}

export const stoneGeometry = (): BufferGeometry => ball(0.13, 8, 6, STONE, 0, 0, 0);

// The catapult

function catapultSide(side: number): BufferGeometry[] {
  const z = 0.36 * side;
  // The upper parts stand a little further in than the base beam, at 0.30 instead of 0.36, so the
  // braces lean inward.
  const top = 0.84 * z;
  // The signed z serves as a seed, so the two beams are shaded separately. The bars at the end
  // cross on the windlass at x -0.68 and y 0.52, and have to move with it.
  return [
    boxAt(1.8, 0.13, 0.13, tint(WOOD, 10 * z), 0, 0.32, z),
    boxAt(0.62, 0.07, 0.07, WOOD_DARK, 0, 0.88, top),
    ...SIDES.flatMap((way) => [
      rodBetween([0.45 * way, 0.36, top], [0, 1.47, top], 0.055, WOOD_LIGHT),
      rodBetween([-0.85 * way, 0.36, z], [-0.25 * way, 1.15, top], 0.035, WOOD_DARK),
    ]),
    boxAt(0.14, 0.14, 0.06, IRON, 0, 1.45, 0.33 * side),
    ...four.map((k) => boxAt(0.03, 0.26, 0.03, WOOD_DARK, -0.68, 0.52, 0.34 * side, { rz: (k * Math.PI) / 4 })),
  ];
}

export function catapultFrameGeometry(): BufferGeometry {
  // Two stones lie below and two on top. The last one, k 3, comes to x -1.12, y 0.42 and z 0.39,
  // over the small board that the frame adds behind.
  const stones = four.map((k) => {
    const high = k > 1 ? 1 : 0;
    const z = 0.45 + (k % 2 ? -0.08 : 0.1) + 0.02 * high;
    const r = 0.1 + 0.04 * sineHash(k, 1);
    return ball(r, 7, 5, tint(STONE, k, 0.12), -1.28 + 0.16 * (k % 2), 0.3 + 0.12 * high, z);
  });
  return joinParts([
    ...SIDES.flatMap(catapultSide),
    ...[-0.8, -0.2, 0.3, 0.8].map((x) => boxAt(0.11, 0.09, 0.84, WOOD_DARK, x, 0.33, 0)),
    ...[-0.55, 0.55].map((x) => axle(0.04, 1.02, 6, IRON, x, 0.22)),
    axle(0.05, 0.78, 8, IRON, 0, 1.45),
    axle(0.08, 0.6, 8, WOOD_LIGHT, -0.68, 0.52),
    axle(0.083, 0.3, 8, ROPE, -0.68, 0.52),
    boxAt(0.5, 0.04, 0.46, WOOD, -1.2, 0.2, 0.45),
    ...stones,
  ]);
}

/** Its pivot is the origin, its long end lies behind. */
export function catapultArmGeometry(): BufferGeometry {
  // The pole is 1.98 long with its middle at -0.52, so it runs from -1.51 to 0.47: the long end
  // carries the bowl, the short end is left for the counterweight.
  return joinParts([
    boxAt(1.98, 0.1, 0.1, WOOD_LIGHT, -0.52, 0, 0),
    boxAt(0.6, 0.13, 0.13, WOOD, 0.12, 0, 0),
    axle(0.065, 0.16, 8, IRON, 0, 0),
    ...[-0.3, -0.9, -1.35].map((x) => boxAt(0.04, 0.115, 0.115, IRON, x, 0, 0)),
    coloredMesh(spherePrim(0.15, 8, 5), WOOD_DARK, { x: -1.53, y: 0.06, sx: 1, sy: 0.55, sz: 1 }),
    boxAt(0.06, 0.14, 0.06, IRON, -1.5, -0.02, 0),
  ]);
}

export function counterweightGeometry(): BufferGeometry {
  // Hangs from the origin. The rods end at y -0.2, just inside the box, whose top is at -0.19, so
  // no gap shows between them.
  return joinParts([
    boxAt(0.38, 0.34, 0.42, tint(WOOD_DARK, 7), 0, -0.36, 0),
    ...[-0.24, -0.48].map((y) => boxAt(0.4, 0.04, 0.44, IRON, 0, y, 0)),
    ...SIDES.map((side) => rodBetween([0, 0, 0.12 * side], [0, -0.2, 0.15 * side], 0.02, IRON)),
    boxAt(0.3, 0.06, 0.34, STONE, 0, -0.16, 0),
  ]);
}

// The ram

function ramSide(side: number): BufferGeometry[] {
  const z = 0.38 * side;
  // The opposite tilt of the two sides makes the gabled roof: near z 0 each half rises to about
  // 1.24, right under the ridge beam at 1.25, and it falls to about 0.9 outside.
  const slope = { rx: 0.6 * side };
  return [
    boxAt(1.72, 0.12, 0.12, tint(WOOD, 10 * z), 0, 0.27, z),
    ...[-0.7, 0, 0.7].map((x) => boxAt(0.09, 0.74, 0.09, WOOD_DARK, x, 0.62, z)),
    boxAt(1.72, 0.08, 0.08, WOOD, 0, 0.98, z),
    boxAt(1.74, 0.16, 0.03, BOARD, 0, 0.88, 1.06 * z),
    boxAt(1.86, 0.05, 0.6, HIDE, 0, 1.07, 0.24 * side, slope),
    ...[-0.6, 0, 0.6].map((x) => boxAt(0.05, 0.055, 0.6, BOARD, x, 1.075, 0.24 * side, slope)),
  ];
}

export function ramFrameGeometry(): BufferGeometry {
  // The frame has axles at x 0.5 and -0.5 but no wheels; those come from wheelGeometry.
  return joinParts([
    ...SIDES.flatMap(ramSide),
    ...SIDES.flatMap((way) => [
      boxAt(0.1, 0.1, 0.86, WOOD_DARK, 0.75 * way, 0.28, 0),
      boxAt(0.08, 0.08, 0.86, WOOD_DARK, 0.75 * way, 1, 0),
      axle(0.035, 1, 6, IRON, 0.5 * way, 0.17),
    ]),
    boxAt(1.9, 0.08, 0.08, WOOD_DARK, 0, 1.25, 0),
    boxAt(0.04, 0.22, 0.8, BOARD, 0.88, 1.08, 0),
    boxAt(0.045, 0.04, 0.82, IRON, 0.89, 0.98, 0),
  ]);
}

export function ramLogGeometry(): BufferGeometry {
  // The parts follow one another along x: the log ends at 0.95 inside the iron head, which runs
  // from 0.83 to 1.03, and there the point begins and reaches 1.25. Four small spikes sit around
  // the head a quarter turn apart.
  return joinParts([
    drumAt(0.1, 0.11, 1.9, 9, WOOD_LIGHT, 0, 0, 0, { rz: RIGHT_ANGLE }),
    drumAt(0.135, 0.12, 0.2, 9, IRON, 0.93, 0, 0, { rz: -RIGHT_ANGLE }),
    spike(0.135, 0.22, 9, 1.14, 0, 0),
    ...[-0.85, -0.2, 0.45].map((x) => drumAt(0.118, 0.118, 0.05, 9, IRON, x, 0, 0, { rz: RIGHT_ANGLE })),
    ...four.map((k) => spike(0.03, 0.09, 5, 1, 0.13 * Math.cos(k * RIGHT_ANGLE), 0.13 * Math.sin(k * RIGHT_ANGLE))),
  ]);
}

/**
 * The link hangs from the origin down to y -0.48, so it can be placed by its upper end.
 */
export const chainGeometry = (): BufferGeometry =>
  joinParts([tubeBetween([0, 0, 0], [0, -0.48, 0], 0.016, 0.016, STEEL, 4), ball(0.03, 5, 4, IRON, 0, 0, 0)]);

// The ballista

function ballistaSide(side: number): BufferGeometry[] {
  // The end of the bow arm, swept back from x 0.42 to 0.2. The rod and its iron knob share the
  // point, so they stay together when it moves.
  const tip: Point3 = [0.2, 0.8, 0.62 * side];
  return [
    drumAt(0.07, 0.07, 0.38, 8, ROPE, 0.42, 0.8, 0.18 * side),
    rodBetween([0.42, 0.8, 0.22 * side], tip, 0.035, WOOD_DARK),
    ball(0.035, 6, 4, IRON, ...tip),
    ...four.map((k) => boxAt(0.025, 0.2, 0.025, WOOD_DARK, -0.55, 0.8, 0.2 * side, { rx: (k * Math.PI) / 4 })),
  ];
}

export function ballistaFrameGeometry(): BufferGeometry {
  // The bow stands at x 0.42 with the shield just ahead at 0.56, while the trail runs back to x
  // -0.98 and almost down to the ground. The winch drum at x -0.55 and y 0.8 has to stay where
  // ballistaSide crosses its handles.
  return joinParts([
    ...SIDES.flatMap(ballistaSide),
    rodBetween([-0.1, 0.28, 0], [-0.98, 0.06, 0], 0.055, WOOD_DARK),
    axle(0.04, 0.95, 6, IRON, -0.1, 0.28),
    rodBetween([-0.08, 0.28, 0], [0, 0.72, 0], 0.07, WOOD),
    boxAt(1.42, 0.1, 0.12, WOOD_LIGHT, 0.05, 0.78, 0),
    boxAt(1.3, 0.03, 0.04, WOOD_DARK, 0.08, 0.84, 0),
    boxAt(0.15, 0.36, 0.52, WOOD, 0.42, 0.8, 0),
    ...[0.99, 0.61].map((y) => boxAt(0.17, 0.05, 0.56, IRON, 0.42, y, 0)),
    axle(0.06, 0.36, 8, WOOD_DARK, -0.55, 0.8),
    boxAt(0.06, 0.14, 0.04, IRON, -0.38, 0.72, 0),
    boxAt(0.06, 0.5, 0.82, tint(WOOD, 3), 0.56, 0.42, 0),
    ...[0.6, 0.26].map((y) => boxAt(0.065, 0.05, 0.84, IRON, 0.56, y, 0)),
  ]);
}

export function boltGeometry(): BufferGeometry {
  // The shaft runs from x -0.3 to 0.8 and the point from 0.79 to 0.95; the small overlap closes
  // the joint. Two thin crossed plates make the feathers.
  return joinParts([
    drumAt(0.024, 0.024, 1.1, 6, WOOD_LIGHT, 0.25, 0, 0, { rz: RIGHT_ANGLE }),
    spike(0.045, 0.16, 6, 0.87, 0, 0),
    boxAt(0.18, 0.06, 0.005, FLETCHING, -0.22, 0.03, 0),
    boxAt(0.18, 0.005, 0.06, FLETCHING, -0.22, 0.03, 0),
  ]);
}

/** One metre, to be stretched along x. */
export const stringGeometry = (): BufferGeometry => boxAt(1, 0.018, 0.018, STRING, 0, 0, 0);

// The siege tower

/** The floor from which its crew steps onto a wall, and the platform above. */
export const DECK_H = 1.95;
/**
 * 2.57, from which the planks, posts, parapet, roof and flag take their height; a change of DECK_H
 * carries them along.
 */
const TOP = DECK_H + 0.62;

function towerSide(side: number): BufferGeometry[] {
  // About 0.188 for each of eleven planks. They are 0.012 lower than that, which leaves a seam
  // between them.
  const step = (TOP - 0.5) / 11;
  const planks = Array.from({ length: 11 }, (_, k) => {
    const wood = tint(k % 2 ? WOOD : WOOD_LIGHT, k + 20 * side, 0.06);
    // The wall tapers as it rises: from the lowest plank to the highest the length drops from 1.12
    // to 1.07 and the distance from the middle from 0.55 to 0.505. The corner posts lean in to
    // match.
    return boxAt(1.12 - 0.005 * k, step - 0.012, 0.035, wood, 0, 0.42 + k * step, side * (0.55 - 0.0045 * k));
  });
  return [
    ...planks,
    board([-0.52, 0.42, 0.575 * side], [0.52, DECK_H, 0.555 * side], 0.06, 0.03, WOOD_DARK),
    ...SIDES.map((way) => rodBetween([0.56 * way, 0.3, 0.56 * side], [0.5 * way, TOP, 0.5 * side], 0.06, WOOD)),
    boxAt(0.04, TOP - 0.3, 0.05, WOOD_DARK, -0.6, 0.3 + (TOP - 0.3) / 2, 0.22 * side),
    boxAt(1.1, 0.26, 0.05, WOOD_DARK, 0, TOP + 0.13, 0.52 * side),
    ...SIDES.map((way) => boxAt(0.05, 0.34, 0.05, WOOD_DARK, 0.5 * way, TOP + 0.42, 0.5 * side)),
    boxAt(1.16, 0.04, 0.62, HIDE, 0, TOP + 0.68, 0.27 * side, { rx: 0.42 * side }),
  ];
}

/** Hides stretched over battens keep arrows off. */
function towerScreen(): BufferGeometry[] {
  // The screen spans y 0.36 to DECK_H and no further, so the front stays open above the deck where
  // the crew steps out.
  return [
    boxAt(0.04, DECK_H - 0.36, 1.1, HIDE, 0.565, 0.36 + (DECK_H - 0.36) / 2, 0),
    ...[-0.36, 0, 0.36].map((z) => boxAt(0.045, DECK_H - 0.4, 0.035, BOARD, 0.57, 0.36 + (DECK_H - 0.36) / 2, z)),
    ...[0.7, 1.3].map((y) => boxAt(0.045, 0.04, 1.12, BOARD, 0.57, y, 0)),
  ];
}

export function towerFrameGeometry(): BufferGeometry {
  // Nine rungs climb the back from y 0.45 to 2.45, just short of the platform. The floor at DECK_H
  // is the one that has to agree with the bridge and the open front.
  return joinParts([
    ...SIDES.flatMap(towerSide),
    ...towerScreen(),
    boxAt(1.24, 0.16, 1.24, WOOD_DARK, 0, 0.24, 0),
    ...SIDES.map((way) => axle(0.04, 1.36, 6, IRON, 0.42 * way, 0.2)),
    ...[0.36, 1.08, DECK_H].map((y) => boxAt(1.12, 0.06, 1.12, WOOD_LIGHT, 0, y, 0)),
    ...Array.from({ length: 9 }, (_, k) => boxAt(0.04, 0.04, 0.44, WOOD, -0.61, 0.45 + 0.25 * k, 0)),
    boxAt(1.1, 0.06, 1.1, WOOD, 0, TOP, 0),
    boxAt(0.05, 0.26, 1.1, WOOD_DARK, -0.52, TOP + 0.13, 0),
    boxAt(1.2, 0.06, 0.06, WOOD_DARK, 0, TOP + 0.8, 0),
    drumAt(0.022, 0.025, 0.95, 5, WOOD_DARK, -0.5, TOP + 1.1, -0.5),
    boxAt(0.36, 0.24, 0.02, FLAG, -0.32, TOP + 1.42, -0.5),
    boxAt(0.1, 0.1, 0.025, EMBLEM, -0.32, TOP + 1.42, -0.5),
  ]);
}

/** Hinged at the origin, it runs forward. */
export function bridgeGeometry(): BufferGeometry {
  // Five planks of 0.15 at steps of 0.16 cover 0 to 0.8 with narrow gaps. The spikes at the far
  // end are turned 0.6 beyond level, so they point forward and down.
  return joinParts([
    ...Array.from({ length: 5 }, (_, k) => boxAt(0.15, 0.055, 0.66, tint(WOOD_LIGHT, k, 0.08), (k + 0.5) * 0.16, 0, 0)),
    ...SIDES.map((side) => boxAt(0.8, 0.08, 0.06, WOOD_DARK, 0.4, -0.05, 0.3 * side)),
    ...[0.2, 0.6].map((x) => boxAt(0.04, 0.07, 0.68, IRON, x, 0.03, 0)),
    ...four.map((k) => coneAt(0.03, 0.14, 5, STEEL, 0.84, -0.06, -0.24 + 0.16 * k, { rz: -RIGHT_ANGLE - 0.6 })),
    ...SIDES.map((side) => tubeBetween([0, 0.02, 0.33 * side], [0.72, 0.02, 0.33 * side], 0.012, 0.012, ROPE, 4)),
  ]);
}
