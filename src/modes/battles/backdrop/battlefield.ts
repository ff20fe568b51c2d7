/*
 * Builds a meadow battlefield: trodden ground, two mirrored camps, a palisade, trees and boulders.
 * `build` paints the flat ground through the pen and pushes geometry into the shared part lists,
 * yielding between stages so that the caller can spread the work. Positions, sizes and tints come
 * from one random stream, so adding, dropping or reordering a draw changes whatever is drawn after
 * it. The tent, fire pit and spear rack are exported and need nothing but a list and a place, plus
 * the random source for the pit.
 */
import type { Pen } from '../../../art/drawing/paint';
import { ballAt, boxAt, coneAt, drumAt } from '../../../art/models/buildings/kit/forms';
import { prismPart } from '../../../art/models/buildings/kit/solids';
import { barrel } from '../../../art/models/buildings/props';
import { cylinderPrim, hexScale, type Parts, rodBetween } from '../../../art/models/kit';
import type { Random } from '../../../core/rand';
import {
  anyTurn,
  axisPoint,
  type BackdropParts,
  type BackdropTheme,
  between,
  inView,
  jitter,
  leaning,
  paintBlot,
  paintStroke,
  pickOne,
  randomWalk,
  ringSpot,
  rock,
} from './kit';

/** A meadow between two camps, trodden bare where they meet. */

const WOOD = 0x7a5632;
const FLOWERS = [
  'rgba(250,220,90,0.9)',
  'rgba(250,250,245,0.9)',
  'rgba(240,150,190,0.9)',
  'rgba(120,150,240,0.9)',
] as const;
/**
 * The crowns of the trees take their colour from here.
 */
const GREENS = [0x4f8a3a, 0x5f9a42, 0x3f7a34] as const;

interface Camp {
  readonly side: -1 | 1;
  readonly cloth: number;
  readonly flag: number;
  readonly dark: number;
}

const CAMPS: readonly Camp[] = [
  { side: -1, cloth: 0xe2e8f2, flag: 0x3a6ad0, dark: 0x2a4a90 },
  { side: 1, cloth: 0xf2e4d2, flag: 0xd03a3a, dark: 0x902a2a },
];

/** A round tent of a size, with a pole and a pennant. */
export function coneTent(
  list: Parts,
  x: number,
  z: number,
  size: number,
  cloth: number,
  dark: number,
  flag: number,
): void {
  // Other measures hang on these two. A size of 2 gives a radius of 2.5 and a height of 3.8, with
  // the pole's top at 4.65.
  const [r, high] = [1.25 * size, 1.9 * size];
  list.push(
    coneAt(r, high, 12, cloth, x, high / 2, z),
    drumAt(0.96 * r, 1.03 * r, 0.4, 12, dark, x, 0.2, z),
    drumAt(0.05, 0.05, 1, 5, WOOD, x, high + 0.35, z),
    prismPart([[0, 0], [0.8, -0.2], [0, -0.42]], 0.04, flag, { x, y: high + 0.85, z }), // biome-ignore format: a pennant
    prismPart([[-0.3, 0], [0.3, 0], [0, 1.2]], 0.08, hexScale(dark, 0.6), { x: x + 0.86 * r, y: 0, z, ry: Math.PI / 2 }), // biome-ignore format: its door
  );
}

/** Stones around three logs; whoever lights it adds the flame. */
export function firePit(list: Parts, random: Random, x: number, z: number, stones = 7): void {
  // The stones stand evenly on a ring of radius 0.8 and differ in their own turn, which takes one
  // draw per stone.
  for (let k = 0; k < stones; k++) {
    const angle = (2 * Math.PI * k) / stones;
    const at = { x: x + 0.8 * Math.cos(angle), y: 0.1, z: z + 0.8 * Math.sin(angle), ry: anyTurn(random) };
    list.push(rock(0.22, 0x7a766e, at));
  }
  // Turns of 0, 1.05 and 2.1 are about 60 degrees apart, so the three logs cross in the middle
  // like a star.
  for (let k = 0; k < 3; k++) list.push(drumAt(0.1, 0.12, 1.3, 6, 0x5a3c22, x, 0.2, z, { rz: 1.35, ry: 1.05 * k }));
}

function* camp(
  { solid, glow, vents }: BackdropParts,
  random: Random,
  { side, cloth, flag, dark }: Camp,
): Generator<void> {
  // `side` mirrors the distance, so both camps share the same ranges on opposite sides of x = 0.
  const spot = (near: number, far: number, reach: number): [number, number] => [
    side * between(random, near, far),
    jitter(random, reach),
  ];
  const tents: [x: number, z: number, size: number][] = [];
  // Tents are placed by trial. The cap of 40 tries ends the loop even when no room is left, so a
  // camp may get fewer than eight.
  for (let tries = 0; tries < 40 && tents.length < 8; tries++) {
    const [x, z] = spot(21, 34, 19);
    const size = between(random, 1.5, 2.4);
    // Two tents of size 2 must stand 1.35 * 4 = 5.4 apart. Their base bands reach 2.575 each, so
    // about 0.25 stays free between them.
    if (inView(x, z) || tents.some(([tx, tz, other]) => Math.hypot(tx - x, tz - z) < 1.35 * (size + other))) continue;
    tents.push([x, z, size]);
    coneTent(solid, x, z, size, cloth, dark, flag);
    yield;
  }
  // Five banners in a row along z. One that would be in view is left out, after its two draws have
  // been made.
  for (const row of [-14, -7, 0, 7, 14]) {
    const [x, z] = [side * between(random, 15.5, 17), row + jitter(random, 0.5)];
    if (inView(x, z)) continue;
    solid.push(
      drumAt(0.07, 0.09, 6.2, 6, WOOD, x, 3.1, z),
      ballAt(0.16, 0xe8b83a, x, 6.3, z),
      boxAt(0.06, 2.4, 1.3, flag, x, 4.7, z + 0.7),
      boxAt(0.08, 0.22, 1.3, dark, x, 3.6, z + 0.7),
    );
  }
  yield;
  for (let i = 0; i < 3; i++) {
    const [x, z] = spot(19, 28, 15);
    firePit(solid, random, x, z);
    // The cone is the flame that `firePit` leaves to its caller; it goes into `glow`, not `solid`.
    glow.push(coneAt(0.36, 1.05, 7, 0xffa040, x, 0.75, z));
    vents.push([x, z]);
  }
  yield;
  for (let i = 0; i < 3; i++) {
    const [x, z] = spot(17, 21, 17);
    // The rack stands nearest to the fight and is dropped when in view. The barrel further out is
    // not tested.
    if (!inView(x, z)) spearRack(solid, x, z);
    const [bx, bz] = spot(24, 32, 17);
    solid.push(...barrel(bx, bz, { r: 0.42, h: 1, lying: true, ry: anyTurn(random) }));
  }
}

export function spearRack(list: Parts, x: number, z: number): void {
  for (const end of [-0.9, 0.9]) list.push(boxAt(0.12, 1.2, 0.12, WOOD, x, 0.6, z + end));
  list.push(boxAt(0.1, 0.1, 2, WOOD, x, 1.15, z));
  for (let k = 0; k < 5; k++) {
    const along = z - 0.7 + 0.35 * k;
    // Each spear leans from x - 0.5 at the ground to x + 0.12 at 2.5, a slope of about 0.24
    // radians. The tip is turned by the same angle; change both together or the head will sit
    // askew on its shaft.
    list.push(
      rodBetween([x - 0.5, 0, along], [x + 0.12, 2.5, along], 0.035, 0x8a6a42),
      coneAt(0.07, 0.3, 5, 0xc8ccd4, x + 0.15, 2.62, along, { rz: -0.24 }),
    );
  }
}

function palisade(solid: Parts, random: Random): void {
  // Steps of 1.05 give 84 posts. The sine bends their line by up to 2.5 either way, so the wall
  // isn't ruler-straight.
  for (let v = -44; v <= 44; v += 1.05) {
    const [x, z] = axisPoint(36 + 2.5 * Math.sin(0.1 * v), v);
    const high = between(random, 2, 2.7);
    const color = hexScale(WOOD, between(random, 0.8, 1.15));
    solid.push(
      drumAt(0.3, 0.33, high, 6, color, x, high / 2, z),
      coneAt(0.3, 0.6, 6, hexScale(color, 1.25), x, high + 0.3, z),
    );
  }
}

function ground(random: Random, pen: Pen): void {
  for (let i = 0; i < 320; i++) {
    const angle = anyTurn(random);
    // The root spreads the blots evenly over the area; a plain random radius would crowd them in
    // the middle. The patch is an oval, 17 by 12.
    const far = Math.sqrt(random());
    const alpha = between(random, 0.18, 0.22).toFixed(3);
    paintBlot(
      pen,
      17 * far * Math.cos(angle),
      12 * far * Math.sin(angle),
      between(random, 0.8, 2.6),
      `rgba(112,86,52,${alpha})`,
    );
  }
  for (let i = 0; i < 3; i++)
    paintStroke(pen, randomWalk(random, ...ringSpot(random, 12, 22), 10, 4), 0.3, 'rgba(96,76,48,0.4)');
  for (let i = 0; i < 500; i++)
    paintBlot(pen, ...ringSpot(random, 15, 64), between(random, 0.1, 0.24), pickOne(random, FLOWERS));
}

/**
 * Takes no glow pen, in keeping with `glow: false` below. The ground is painted before the first
 * yield.
 */
function* build(parts: BackdropParts, random: Random, pen: Pen): Generator<void> {
  const { solid } = parts;
  ground(random, pen);
  for (const side of CAMPS) {
    yield;
    yield* camp(parts, random, side);
  }
  yield;
  palisade(solid, random);
  yield;
  for (let i = 0; i < 22; i++) {
    const [x, z] = ringSpot(random, 32, 64, true);
    const high = between(random, 2.2, 3.8);
    const crown = between(random, 1.6, 2.8);
    const color = pickOne(random, GREENS);
    // The second crown is two thirds as big, a little lighter, and set half a crown aside and
    // higher, which breaks the round outline.
    solid.push(
      leaning(cylinderPrim(0.22, 0.36, high, 6), high, 0x6a4a2c, { x, z }),
      rock(crown, color, { x, y: high + 0.6 * crown, z, ry: anyTurn(random) }),
      rock(0.66 * crown, hexScale(color, 1.12), { x: x + 0.5 * crown, y: high + 1.1 * crown, z, ry: anyTurn(random) }),
    );
  }
  for (let i = 0; i < 12; i++) {
    const [x, z] = ringSpot(random, 16, 50, true);
    const r = between(random, 0.5, 1.3);
    solid.push(
      rock(r, hexScale(0x8e8a80, between(random, 0.85, 1.1)), { x, y: 0.3 * r, z, ry: anyTurn(random), sy: 0.7 }),
    );
  }
}

export const BATTLEFIELD: BackdropTheme = {
  sky: 0x9cc4e8,
  fog: [55, 150],
  hemi: [0xeaf4ff, 0x5a6a3a, 1.45],
  sun: [0xfff2d8, 2],
  ground: '#5f8a3c',
  spots: ['rgba(80,120,50,0.35)', 'rgba(116,152,62,0.3)', 'rgba(58,88,38,0.3)', 'rgba(150,168,80,0.2)'],
  arena: 'rgba(122,98,62,0.45)',
  glow: false,
  build,
  // Somewhat more than half the calls give a grey puff, the rest a warm spark.
  ambient(fx, x, z, random) {
    if (random() < 0.55) fx.burst(x + jitter(random, 0.2), z + jitter(random, 0.2), 0x9a9690, 2, 0.6, 0.35, 1.2);
    else fx.sparkle(x, z, 0xffb050, 2, 0.5);
  },
};
