/*
 * Draws a round arena: painted sand, a ring of stone steps and wall, two team gates, a crowd, and
 * trees outside. Almost all radii derive from that of the sand, so the parts keep together when it
 * changes. Steps and spectators are made separately but use the same row measures and the same
 * tests for the open side and the gates; these must stay in step or people will float or sit in
 * the gateways. The build pauses between its stages, and the sand is painted before the first
 * pause.
 */
import type { Pen } from '../../../art/drawing/paint';
import { ballAt, boxAt, coneAt, drumAt } from '../../../art/models/buildings/kit/forms';
import { prismPart } from '../../../art/models/buildings/kit/solids';
import { hexScale, joinParts, type Parts, type Placement } from '../../../art/models/kit';
import type { Random } from '../../../core/rand';
import {
  anyTurn,
  type BackdropParts,
  type BackdropTheme,
  between,
  jitter,
  offView,
  paintBlot,
  paintRing,
  pickOne,
  ringSpot,
} from './kit';

/** The city's arena: sand between a barrier of two colours, and stands full of people. */

const STONE = 0xc9b592;
const STONES = [STONE, hexScale(STONE, 0.94), hexScale(STONE, 1.05)] as const;
const WOOD = 0x7a5632;
/**
 * The end is the sign of x where the team comes in; stands on that half wear its colours.
 */
const SIDES = [
  { end: -1, cloth: 0x3a6ad0, trim: 0xe2e8f2 },
  { end: 1, cloth: 0xd03a3a, trim: 0xf2e4d2 },
] as const;

const SAND = 17.5;
const ROWS = 5;
const ROW = { deep: 1.7, high: 0.95, first: SAND + 1.2 } as const;
/**
 * With five rows of 1.7 from 18.7 on, the stands end at 27.2.
 */
const OUTER = ROW.first + ROWS * ROW.deep;
const SEGMENTS = 44;
const SEGMENT = (2 * Math.PI) / SEGMENTS;
/** Towards the camera there are no stands, and where the teams come in there is a gate. */
const OPEN_HALF = 1.15;
/**
 * Just under one segment of about 0.143 radians, so exactly one segment at each end counts as
 * gate. A larger value would take in its neighbours.
 */
const GATE_HALF = 0.14;
const SHIRTS = [0xd8a23c, 0x5a8a4a, 0x8a5aa0, 0xc86a3a, 0x4a7a9a, 0xd8d0c0] as const;

const isOpen = (angle: number): boolean => offView(angle) < OPEN_HALF;
/**
 * The sine is near zero at both angle 0 and half a turn, so one test covers both gates.
 */
const atGate = (angle: number): boolean => Math.abs(Math.sin(angle)) < Math.sin(GATE_HALF);

interface Arc {
  readonly radius: number;
  readonly deep: number;
  readonly high: number;
  /** Of its middle. */
  readonly y: number;
}

/** A segment of a ring around the middle. */
function arc(angle: number, { radius, deep, high, y }: Arc, color: number): Parts[number] {
  // Measured at the outer edge, where neighbours would otherwise gape; the extra 0.04 makes them
  // overlap.
  const wide = 2 * (radius + deep / 2) * Math.tan(SEGMENT / 2) + 0.04;
  return boxAt(deep, high, wide, color, radius * Math.cos(angle), y, radius * Math.sin(angle), { ry: -angle });
}

function paintSand(pen: Pen, random: Random): void {
  // The darker ground reaches 3 past the stands, and the sand is laid over its middle.
  paintBlot(pen, 0, 0, OUTER + 3, '#8c8268');
  paintBlot(pen, 0, 0, SAND, '#cda868');
  for (let i = 0; i < 420; i++) {
    const tone = pickOne(random, ['rgba(120,84,44,0.12)', 'rgba(240,214,160,0.16)', 'rgba(150,110,62,0.14)']);
    paintBlot(pen, ...ringSpot(random, 0, SAND - 1), between(random, 0.3, 1.7), tone);
  }
  paintRing(pen, SAND - 1.4, 0.18, 'rgba(250,240,214,0.7)');
  paintRing(pen, 3.2, 0.14, 'rgba(250,240,214,0.45)');
}

function stands(solid: Parts, random: Random): void {
  for (let k = 0; k < SEGMENTS; k++) {
    const angle = k * SEGMENT;
    const cloth = SIDES[Math.cos(angle) < 0 ? 0 : 1];
    if (isOpen(angle)) continue;
    if (!atGate(angle)) {
      solid.push(
        arc(angle, { radius: SAND + 0.2, deep: 0.24, high: 1.2, y: 0.6 }, k % 2 ? cloth.cloth : cloth.trim),
        arc(angle, { radius: SAND + 0.2, deep: 0.4, high: 0.14, y: 1.26 }, WOOD),
      );
      for (let row = 0; row < ROWS; row++) {
        // Each step is a full block from the ground up, hence the centre at half its height: 0.8
        // for the first row, 4.6 for the fifth.
        const high = 0.8 + row * ROW.high;
        const radius = ROW.first + (row + 0.5) * ROW.deep;
        solid.push(arc(angle, { radius, deep: ROW.deep, high, y: high / 2 }, pickOne(random, STONES)));
      }
    }
    // Over a gate the wall starts at 3 and still ends at 7.6, which leaves the passage open below;
    // elsewhere it stands on the ground.
    const top = atGate(angle) ? 3 : 0;
    const wall = { radius: OUTER + 0.5, deep: 1, high: 7.6 - top, y: (7.6 + top) / 2 };
    solid.push(arc(angle, wall, pickOne(random, STONES)));
    // Battlements take odd segments and poles every fourth, so the two never meet.
    if (k % 2) solid.push(arc(angle, { radius: OUTER + 0.5, deep: 1.1, high: 0.8, y: 8 }, STONE));
    if (k % 4 === 0) pole(solid, angle, cloth.cloth, cloth.trim);
  }
}

function pole(solid: Parts, angle: number, cloth: number, trim: number): void {
  // The pole stands in the middle of the wall, its foot at 7.6 on the top. The factor 0.965 below
  // brings the hanging cloth in to about 26.7, just before the wall's inner face at 27.2.
  const [x, z] = [(OUTER + 0.5) * Math.cos(angle), (OUTER + 0.5) * Math.sin(angle)];
  solid.push(
    drumAt(0.07, 0.09, 4, 6, WOOD, x, 9.6, z),
    ballAt(0.17, 0xe8b83a, x, 11.7, z),
    prismPart([[0, 0], [2.1, -0.5], [0, -1]], 0.05, cloth, { x, y: 11.4, z, ry: 0.5 }), // biome-ignore format: a pennant
    boxAt(0.08, 2.8, 1.5, cloth, x * 0.965, 5.6, z * 0.965, { ry: -angle }),
    boxAt(0.1, 0.3, 1.54, trim, x * 0.965, 4.3, z * 0.965, { ry: -angle }),
  );
}

/** Each team comes out of the dark under its own colour. */
function gates(solid: Parts): void {
  for (const { end, cloth, trim } of SIDES) {
    const x = end * (SAND + 1.4);
    for (const z of [-2.7, 2.7]) {
      solid.push(
        boxAt(OUTER - SAND - 0.6, 6, 0.7, STONE, end * ((OUTER + SAND) / 2 + 0.4), 3, z),
        drumAt(0.8, 0.95, 6.4, 8, STONE, x, 3.2, z),
        coneAt(1.1, 1.8, 8, cloth, x, 7.3, z),
      );
    }
    // The cloth is 0.7 toward the sand from the middle of a lintel 1.2 deep, so it hangs free of
    // the stone. The dark slab near the outer wall closes the passage to the eye.
    solid.push(
      boxAt(1.2, 1.4, 5.4, STONE, x, 5.2, 0),
      boxAt(0.1, 2.2, 2.6, cloth, x - 0.7 * end, 4.9, 0),
      boxAt(0.12, 0.25, 2.64, trim, x - 0.7 * end, 3.9, 0),
      boxAt(0.6, 5, 5, 0x2a2018, end * (OUTER - 0.4), 2.5, 0),
    );
  }
}

const spectator = (shirt: number, skin: number) =>
  joinParts([
    drumAt(0.24, 0.34, 0.8, 6, shirt, 0, 0.4, 0),
    ballAt(0.25, skin, 0, 1.02, 0),
    boxAt(0.5, 0.14, 0.16, shirt, 0.22, 0.66, 0.22, { rz: 0.9 }),
  ]);

function people({ far }: BackdropParts, random: Random): void {
  // One list for each shirt, in the order of SHIRTS; the index ties them together when the meshes
  // are made.
  const places = SHIRTS.map((): Placement[] => []);
  for (let row = 0; row < ROWS; row++) {
    const radius = ROW.first + (row + 0.5) * ROW.deep;
    // Dividing by the radius keeps seats 0.95 apart in every row, so outer rows hold more people:
    // about 130 places in a full first row.
    for (let angle = 0; angle < 2 * Math.PI; angle += 0.95 / radius) {
      const at = angle + jitter(random, 0.2 / radius);
      // Tests the shifted angle, not the seat's own, so nobody is nudged into a gap. Of the
      // remaining seats roughly 18 in 100 stay empty.
      if (isOpen(at) || atGate(at) || random() < 0.18) continue;
      const size = between(random, 0.9, 1.12);
      // Picking a list at random is what chooses the shirt. The height equals the top of the step
      // in the same row, and the turn points the figure's +x at the middle.
      pickOne(random, places).push({
        x: radius * Math.cos(at),
        y: 0.8 + row * ROW.high,
        z: radius * Math.sin(at),
        ry: Math.PI - at + jitter(random, 0.4),
        sx: size,
        sy: size,
        sz: size,
      });
    }
  }
  SHIRTS.forEach((shirt, i) => {
    far.push({ geo: spectator(shirt, i % 3 ? 0xe0b48c : 0x9a6a48), at: places[i] ?? [] });
  });
}

function trees(solid: Parts, random: Random): void {
  // They begin 6 beyond the stands, and the crown's centre lies 1.4 above the trunk's top so that
  // it follows the height.
  for (let i = 0; i < 26; i++) {
    const [x, z] = ringSpot(random, OUTER + 6, 64, true);
    const high = between(random, 3, 5);
    solid.push(
      drumAt(0.25, 0.4, high, 6, WOOD, x, high / 2, z),
      ballAt(between(random, 2, 3.2), pickOne(random, [0x4f8a3a, 0x5f9a42, 0x3f7a34]), x, high + 1.4, z, {
        ry: anyTurn(random),
      }),
    );
  }
}

export const STADIUM: BackdropTheme = {
  sky: 0xa9d0ee,
  fog: [60, 160],
  hemi: [0xf2f6ff, 0x8a7450, 1.45],
  sun: [0xfff2d8, 2.1],
  ground: '#6a9044',
  spots: ['rgba(80,120,50,0.35)', 'rgba(116,152,62,0.3)', 'rgba(58,88,38,0.3)'],
  arena: 'rgba(196,160,100,0)',
  glow: false,
  *build(parts, random, pen) {
    paintSand(pen, random);
    yield;
    stands(parts.solid, random);
    yield;
    gates(parts.solid);
    yield;
    people(parts, random);
    yield;
    trees(parts.solid, random);
    // Four vents on the sand, 13 toward either end and 12 to each side.
    for (const { end } of SIDES) for (const z of [-12, 12]) parts.vents.push([end * 13, z]);
  },
  /** Petals and paper from the stands. */
  ambient(fx, x, z, random) {
    // About half the scraps take the colour of a random team, the others a pale yellow.
    const [cloth] = [pickOne(random, SIDES).cloth];
    fx.sparkle(x + jitter(random, 3), z + jitter(random, 3), random() < 0.5 ? cloth : 0xffe9a0, 2, 2, 2.5);
  },
};
