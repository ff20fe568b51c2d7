/*
 * Fills the ground between the attackers and the wall, in two stages: siegeGround paints the flat
 * picture, and siegeField then adds solid things to the shared part lists, pausing between steps.
 * Places are given as depth and side, with the wall at depth 15 and the road along side 0. Both
 * camps come from the same tables, mirrored by the sign of the side. The steps draw from one
 * random source, so a change in their order or number of draws shifts what follows.
 */
import type { Pen } from '../../../art/drawing/paint';
import { ballAt, boxAt, drumAt } from '../../../art/models/buildings/kit/forms';
import { barrel, crate } from '../../../art/models/buildings/props';
import { stakeBundle } from '../../../art/models/buildings/wallruin';
import { DETAIL_MAT } from '../../../art/models/detail';
import { hexScale, type Parts, type Point3, placeParts, rodBetween } from '../../../art/models/kit';
import type { Random } from '../../../core/rand';
import { coneTent, firePit } from './battlefield';
import {
  anyTurn,
  axisPoint,
  type BackdropParts,
  between,
  fillPolygon,
  jitter,
  paintBlot,
  paintStroke,
  pickOne,
  rock,
} from './kit';
import { siegeParts, siegePlace, WALL_DEPTH, WALL_TURN } from './siegekit';
import { GOLD, siegeBanner, siegeFire } from './siegetown';
import { pineParts } from './woods';

/** The field before a besieged city: the road, what fell on it, and the attackers' camps on both flanks. */

const { LOG } = DETAIL_MAT;
/**
 * The colours from here to IRON also paint the ladders, tower, ram and cauldrons of the tactics.
 */
export const TIMBER = 0x6a4428;
export const TIMBER_DARK = 0x4a3020;
export const ATTACKER_BLUE = 0x2f6ad0;
export const HIDE = 0x8a6a48;
export const IRON = 0x3a3c44;
const EARTH = ['rgba(92,74,50,0.3)', 'rgba(70,60,40,0.25)', 'rgba(110,96,64,0.25)'] as const;
const SHIELDS = [0x9a2a24, 0x2f5aa8, 0x6a4a2c] as const;
/**
 * Depth, distance to the side, and size; each entry stands once in either camp.
 */
const TENTS = [
  [-9, 24, 1.7],
  [-15, 30, 1.9],
  [-5, 34, 1.6],
  [-21, 22, 1.8],
  [-19, 38, 2],
  [-11, 42, 1.7],
] as const;
const STANDARDS = [
  [-4, 13],
  [-12, 19],
  [-24, 14],
  [-2, 30],
] as const;

export function siegeGround(random: Random, pen: Pen): void {
  const spot = (u0: number, u1: number, reach: number): [number, number] =>
    axisPoint(between(random, u0, u1), jitter(random, reach));
  // Later paint covers earlier, so the order matters: earth, road, scorched spots, and last the
  // town.
  for (let i = 0; i < 160; i++) paintBlot(pen, ...spot(-36, 14, 60), between(random, 0.6, 3), pickOne(random, EARTH));
  const road = [axisPoint(15, 0), axisPoint(-6, 0.8), axisPoint(-30, -1.6), axisPoint(-72, 1)];
  // The wide stroke stays visible on both sides of the narrower one as a darker edge.
  paintStroke(pen, road, 6.5, 'rgba(112,88,58,0.85)');
  paintStroke(pen, road, 4, 'rgba(136,108,72,0.7)');
  for (let i = 0; i < 9; i++) {
    // One point for both blots, so the dark core sits in the middle of its scorched patch.
    const at = spot(-10, 13, 42);
    paintBlot(pen, ...at, between(random, 1.3, 2.8), 'rgba(58,46,32,0.38)');
    paintBlot(pen, ...at, between(random, 0.5, 1.1), 'rgba(30,24,18,0.5)');
  }
  // Painted last, from the wall line inward, to cover the road's end and blots that spill over
  // depth 15.
  const town = [axisPoint(15, -95), axisPoint(15, 95), axisPoint(95, 95), axisPoint(95, -95)];
  fillPolygon(pen, town, '#7a7468');
}

function stakes(solid: Parts, random: Random): void {
  const bundle = stakeBundle();
  for (const side of [-1, 1]) {
    for (let v = 5.5; v <= 64; v += 1.5) {
      // All three draws come before the skip, so the random sequence does not depend on where the
      // gap lies.
      const at = { ry: WALL_TURN + jitter(random, 0.15), sc: 1.4 };
      const u = 12.3 + jitter(random, 0.3);
      const missing = random() < 0.15;
      // Open between 8 and 37 on each side, which is where ladders and tower go. What stays is 5.5
      // and 7 beside the gate, then 37 to 64.
      if (missing || (v > 8 && v < 37)) continue;
      solid.push(siegePlace(bundle, u, side * v, at));
    }
  }
  // Every placed bundle is a clone, since siegePlace was not told it may move the original; the
  // pattern can be freed here.
  bundle.dispose();
}

/** An arrow that missed, slanted by an angle. */
export function strayArrow(list: Parts, random: Random, x: number, z: number, slant: number): void {
  // The shaft reaches from -0.08 to 0.92, so its lower end is in the ground and the slant turns it
  // about that point.
  const arrow = [
    drumAt(0.022, 0.022, 1, 4, 0x8a6a42, 0, 0.42, 0),
    boxAt(0.16, 0.2, 0.015, 0xf0ece0, 0, 0.84, 0),
    boxAt(0.015, 0.2, 0.16, 0xf0ece0, 0, 0.84, 0),
  ];
  // First the lean, then the turn, which lets arrows lean in any direction.
  list.push(...placeParts(placeParts(arrow, { rz: slant }), { x, z, ry: anyTurn(random) }));
}

function litter(solid: Parts, random: Random): void {
  const spot = (u0: number, u1: number, reach: number): [number, number] =>
    axisPoint(between(random, u0, u1), jitter(random, reach));
  for (let i = 0; i < 70; i++) strayArrow(solid, random, ...spot(-12, 13, 35), between(random, 0.25, 0.7));
  for (let i = 0; i < 14; i++) {
    const [x, z] = spot(-8, 12, 38);
    const r = between(random, 0.35, 0.65);
    solid.push(rock(r, 0x8a8478, { x, y: 0.55 * r, z, ry: anyTurn(random) }));
  }
  for (let i = 0; i < 8; i++) {
    const [x, z] = spot(-6, 11, 25);
    const lie = { rx: jitter(random, 0.12), rz: jitter(random, 0.12) };
    const color = pickOne(random, SHIELDS);
    solid.push(drumAt(0.5, 0.5, 0.07, 12, color, x, 0.07, z, lie), ballAt(0.14, GOLD, x, 0.12, z, { sy: 0.6 }));
  }
}

/** Its arm rests; +x is where it throws. */
export function trebuchet(): Parts {
  const parts: Parts = [
    boxAt(4.4, 0.3, 0.3, TIMBER_DARK, 0, 0.3, -1.1),
    boxAt(4.4, 0.3, 0.3, TIMBER_DARK, 0, 0.3, 1.1),
    boxAt(0.3, 0.3, 2.5, TIMBER_DARK, -1.9, 0.3, 0),
    boxAt(0.3, 0.3, 2.5, TIMBER_DARK, 1.9, 0.3, 0),
    drumAt(0.14, 0.14, 2.5, 8, IRON, 0, 4.6, 0, { rx: Math.PI / 2 }),
  ];
  for (const z of [-1.1, 1.1])
    for (const x of [-1.7, 1.7]) parts.push(rodBetween([x, 0.3, z], [0, 4.75, 0.8 * z], 0.15, TIMBER));
  // The line between these ends passes x = 0 at a height of 4.6, exactly on the axle. Moving one
  // end alone lifts the arm off its bearing.
  const [long, short]: [Point3, Point3] = [
    [-4, 1, 0],
    [1.55, 6, 0],
  ];
  parts.push(
    rodBetween(long, short, 0.13, hexScale(TIMBER, 1.2), 0.2),
    boxAt(1.2, 1.1, 1.2, TIMBER_DARK, 1.6, 5.1, 0),
    boxAt(1.24, 0.14, 1.24, IRON, 1.6, 5.3, 0),
    rodBetween(long, [-2.6, 0.4, 0], 0.04, 0xc8b080),
    ballAt(0.34, 0x7d786e, -2.5, 0.4, 0),
  );
  return parts;
}

function camp(parts: BackdropParts, random: Random, side: -1 | 1): void {
  const { solid } = parts;
  for (const [u, v, size] of TENTS) coneTent(solid, ...axisPoint(u, side * v), size, 0xe2e8f2, 0x2a4a90, ATTACKER_BLUE);
  for (const [u, v] of STANDARDS) {
    const pole = [drumAt(0.08, 0.1, 6.4, 6, TIMBER, 0, 3.2, 0), ballAt(0.17, GOLD, 0, 6.5, 0)];
    // The cloth is 1.3 wide and centred, so a shift of 0.74 puts its edge at the pole instead of
    // its middle.
    const cloth = placeParts(siegeBanner(ATTACKER_BLUE, 2.3, 6.1), { z: 0.74 });
    solid.push(...siegeParts([...pole, ...cloth], u, side * v));
  }
  // siegeParts turns +x toward the attackers; the half turn makes the engine throw at the city.
  // Depth and side match the start of the stones in the battle's events.
  solid.push(...siegeParts(trebuchet(), -3, side * 23, { ry: Math.PI }));
  const [x, z] = axisPoint(-12, side * 30.5);
  firePit(solid, random, x, z);
  siegeFire(parts, x, z, 0.1, 0.45);
  for (let i = 0; i < 4; i++) {
    const [sx, sz] = axisPoint(between(random, -19, -7), side * between(random, 20, 26));
    solid.push(...(i % 2 ? barrel(sx, sz, { r: 0.42, h: 1 }) : crate(sx, sz, 0.95, { ry: anyTurn(random) })));
  }
}

function torches(parts: BackdropParts, night: boolean): void {
  // By night 21 places from -62 to 62, of which the middle one falls on the gate and is skipped
  // below, leaving 20. By day only the pair beside the gate.
  const spots = night ? Array.from({ length: 21 }, (_, i) => -62 + 6.2 * i) : [-7, 7];
  for (const v of spots) {
    if (Math.abs(v) < 3) continue;
    const [x, z] = axisPoint(WALL_DEPTH - 0.6, v);
    parts.solid.push(drumAt(0.08, 0.05, 0.8, 6, TIMBER_DARK, x, 5.9, z, { m: LOG }));
    // The shaft is centred at 5.9 and 0.8 long, so the flame at 6.3 sits on its tip.
    siegeFire(parts, x, z, 6.3, 0.32);
  }
}

export function* siegeField(parts: BackdropParts, random: Random, night: boolean): Generator<void> {
  const { solid } = parts;
  yield;
  stakes(solid, random);
  yield;
  litter(solid, random);
  for (const side of [-1, 1] as const) {
    yield;
    camp(parts, random, side);
  }
  yield;
  torches(parts, night);
  yield;
  // Pines keep 50 to 66 off the road, outside the camps, and end at depth 12 before the wall.
  for (let i = 0; i < 26; i++) {
    const side = random() < 0.5 ? -1 : 1;
    const [x, z] = axisPoint(between(random, -34, 12), side * between(random, 50, 66));
    solid.push(...placeParts(pineParts(between(random, 3, 6) / 4), { x, z, ry: anyTurn(random) }));
  }
}
