/*
 * Assembles a brick laboratory with its yard as a list of geometries, growing with the level from
 * 1 to 5. researchLayout fixes the hall's measures and the points that several parts share, and
 * researchGeometry hands these to one builder per part, so walls, roof, cables and pipes meet
 * without measuring each other. Builders work in the building's own space, with the door toward +x
 * and the ridge along x; compound pieces are modelled around the origin and then placed. Parts
 * that shine are marked while being built, and a filter at the end returns either them or the
 * rest.
 */
import { type BufferGeometry, TorusGeometry } from 'three';
import { DETAIL_MAT, stone } from '../detail';
import { coloredMesh, type Point3, placeParts, RIGHT_ANGLE, SIDES } from '../kit';
import { BRASS_COLOR, hashPair, jitterColor } from './kit/color';
import { ballAt, boxAt, coneAt, drumAt } from './kit/forms';
import { doorParts, windowParts } from './kit/openings';
import { markGlow, ofGlow, sideWallPlace } from './kit/place';
import { gableRoof } from './kit/roofs';
import { cylinderAt, prismPart } from './kit/solids';
import { cornerQuoins, ledgeBand, pavedPad, plinthStones } from './kit/walls';
import { barrel, crate, lampPost, lanternParts, pennantPole } from './props';
import { LAB } from './researchcolors';
import {
  chalkBoard,
  clockworkAutomaton,
  cobbledWalk,
  coilFence,
  coneCap,
  hangingCable,
  latticeMast,
  observatoryDome,
  pipeBetween,
  pottedFlower,
  sparkCoil,
  steamBoiler,
  workTable,
  yardJar,
} from './researchparts';
import { ringSet } from './towerdeck';
import { hoop } from './towerkit';

/** A laboratory of brick under a striped roof; its door is at +x. */

const { BRICK, PLANK, SLATE, STONE } = DETAIL_MAT;

/**
 * The brick block that the other parts lean on. Its ridge runs along x at z = zc, and the long
 * walls lie at zc plus and minus D / 2.
 */
interface Hall {
  /**
   * The x of the door wall and of the rear wall; front is the larger, so front - back is the
   * length.
   */
  readonly front: number;
  readonly back: number;
  /** Its axis, and its depth along z. */
  readonly zc: number;
  readonly D: number;
  /** Of the walls, and of the roof above them. */
  readonly hw: number;
  /**
   * Rise from the top of the walls to the ridge, which therefore lies at hw + h.
   */
  readonly h: number;
}

interface ResearchLayout {
  readonly hall: Hall;
  readonly coilBase: Point3;
  /** Where sparks leave, and the rod that some of them reach. */
  readonly coil: Point3;
  readonly rod: Point3;
  /** Where smoke rises. */
  readonly stack: Point3;
  /** Where the dish turns, from level 3. */
  readonly mast: Point3;
  /**
   * Centre of the round tower, which is built from level 2.
   */
  readonly tower: readonly [x: number, z: number];
}

/**
 * Gives the shared points for a level without building anything. Whole levels are expected: 1.5
 * would pick the long hall and the engine's stack, though the engine itself starts at 2.
 */
export function researchLayout(level: number): ResearchLayout {
  const t = Math.min(5, Math.max(1, level));
  // From level 2 the hall grows backward only, from 2.05 to 2.9 long, so door and front yard keep
  // their places. Walls rise by 0.07 a level, to 1.41 at level 3, and what hangs on hw rises with
  // them.
  const hall = { front: 0.95, back: t === 1 ? -1.1 : -1.95, zc: -0.42, D: 2.36, hw: 1.2 + 0.07 * t, h: 1.1 };
  const { back, hw, h, zc } = hall;
  // The stack means the brick chimney on the roof at level 1 and the engine's pipe behind the hall
  // afterwards. The mast gets a point at every level, but it is built only from level 3, where its
  // top is at 2.95.
  return {
    hall,
    coilBase: [1.62, 0.62, 1.62],
    coil: [1.62, 1.65 + 0.32 * t, 1.62],
    rod: [0.83, hw + 0.95, 1.09],
    stack: t === 1 ? [back + 0.35, hw + 0.45 * h + 1.22, zc - 0.55] : [1.08, 1.55, -2.12],
    mast: [0.1, 2.95 + 0.35 * (t - 3), -2.12],
    tower: [-1.5, -1.68],
  };
}

/** What shines by itself is asked for apart from the rest. */
export function researchGeometry(level: number, glow = false): BufferGeometry[] {
  // Clamped here too, because the level tests below use it directly: 0 builds level 1 and 9 builds
  // level 5.
  const t = Math.min(5, Math.max(1, level));
  const layout = researchLayout(t);
  const parts = [
    ...pavedPad(4.8, 4.8, 0x8c8472, { tile: 1.2, m: STONE }),
    ...cobbledWalk(0.95, 1.45, 0.95, layout.hall.zc),
    ...hallWalls(layout.hall),
    ...labRoof(layout.hall),
    ...sideWindows(t, layout.hall),
    ...front(t, layout.hall),
    ...lightningRod(layout),
    ...(t === 1 ? brickChimney(layout) : roofLantern(layout.hall)),
    ...roofDetails(layout.hall),
    ...coilYard(t, layout),
    ...yard(t, layout.hall),
    ...(t >= 2 ? [...engine(layout), ...roundTower(t, layout)] : []),
    ...(t >= 3 ? radioMast(layout) : []),
    ...(t >= 4 ? glassHouse(layout.hall) : []),
    ...(t >= 5 ? festive(layout.hall) : []),
  ];
  // All parts are built on either call and then filtered, so the whole laboratory takes one call
  // with `glow` and one without. Choices inside the builders must come out the same both times,
  // which is why they hang on fixed seeds.
  return ofGlow(parts, glow);
}

const middleOf = ({ front: end, back }: Hall): number => (end + back) / 2;

// The hall

function hallWalls(hall: Hall): BufferGeometry[] {
  const { front: end, back, zc, D, hw, h } = hall;
  const length = end - back;
  const x = middleOf(hall);
  // The outline is drawn across x and turned to lie across z. It is symmetric, so the direction of
  // that turn does not matter here, unlike the side panes of the glass house.
  const gable = [[-D / 2, 0], [D / 2, 0], [0, h]] as const; // biome-ignore format: a triangle
  return [
    ...plinthStones(length, D, 0.3, LAB.plinth, { x, z: zc }),
    ...cornerQuoins(length, D, 0.3, hw - 0.3, LAB.trim, { x, z: zc }),
    boxAt(length, hw, D, LAB.brick, x, hw / 2, zc, { m: BRICK }),
    ledgeBand(length, D, hw - 0.03, LAB.trim, { x, z: zc, t: 0.1, out: 0.05 }),
    prismPart(gable, length, LAB.brick, { x, y: hw, z: zc, ry: RIGHT_ANGLE, m: BRICK }),
    // A small round window behind.
    coloredMesh(new TorusGeometry(0.21, 0.05, 6, 16).rotateY(RIGHT_ANGLE), LAB.trim, {
      x: back - 0.01,
      y: hw + 0.4,
      z: zc,
      m: STONE,
    }),
    drumAt(0.2, 0.2, 0.03, 14, 0x6a8494, back, hw + 0.4, zc, { rz: RIGHT_ANGLE }),
    ...[0, 1].map((k) => boxAt(0.04, k ? 0.38 : 0.03, k ? 0.03 : 0.38, LAB.iron, back - 0.02, hw + 0.4, zc)),
  ];
}

/**
 * How far the roof passes the long walls. At the gable ends it passes by 0.6 of this.
 */
const OVER = 0.26;

/** The slope's angle, and how high it stands at a distance from the ridge. */
const pitchOf = ({ h, D }: Hall): number => Math.atan2(h, D / 2);
/**
 * Takes z as the distance from the ridge, not as a place in the yard, so callers add zc
 * themselves. The sign does not matter. With hw 1.41, a distance of 0.72 gives about 1.84. It
 * describes the brick slope; the boards lie above it.
 */
const roofAt = ({ hw, h, D }: Hall, z: number): number => hw + h * (1 - Math.abs(z) / (D / 2));

/** Boards from ridge to eave in two colours, side by side. */
function labRoof(hall: Hall): BufferGeometry[] {
  const { front: end, back, zc, D, hw, h } = hall;
  const pitch = pitchOf(hall);
  const span = D / 2 + OVER;
  // The length along the tilted board, from the flat distance of 1.44: at a pitch of about 43
  // degrees it is 1.97.
  const slope = span / Math.cos(pitch);
  const length = end - back + 1.2 * OVER;
  const x = middleOf(hall);
  // The width is fitted to the length so that no cut stripe is left over: 3.212 gives 9 stripes of
  // 0.357, and the short hall's 2.362 gives 7 of 0.337.
  const count = Math.max(3, Math.round(length / 0.34));
  const stripe = length / count;
  const metal = LAB.metal;
  const parts = [drumAt(0.09, 0.09, length + 0.1, 8, metal, x, hw + h + 0.06, zc, { rz: RIGHT_ANGLE })];
  for (const side of SIDES) {
    // Each side is laid out flat around z = 0 and tilted as a whole afterwards. The stripes leave
    // gaps of 0.05 through which the underlay shows as dividing lines.
    const boards = [
      boxAt(length, 0.07, slope, LAB.underlay, x, 0, 0),
      ...Array.from({ length: count }, (_, k) =>
        boxAt(
          stripe - 0.05,
          0.07,
          slope - 0.02,
          k % 2 ? LAB.slateA : jitterColor(LAB.slateB, 7 * k + side, 0.05),
          back - 0.6 * OVER + (k + 0.5) * stripe,
          0.035,
          0,
          { m: SLATE },
        ),
      ),
      ...SIDES.map((edge) => boxAt(0.07, 0.12, slope + 0.04, metal, x + edge * (length / 2 + 0.035), 0.01, 0)),
      boxAt(length + 0.06, 0.08, 0.08, metal, x, -0.01, (side * slope) / 2),
    ];
    // The flat boards turn about their middle, so that middle goes halfway down the slope: 0.72
    // out from the ridge and 0.67 below it. The sign of the pitch sends the outer edge down on
    // both sides.
    parts.push(
      ...placeParts(boards, {
        y: hw + h + 0.035 - (span / 2) * Math.tan(pitch),
        z: zc + (side * span) / 2,
        rx: side * pitch,
      }),
    );
  }
  return parts;
}

function sideWindows(level: number, hall: Hall): BufferGeometry[] {
  const { front: end, back, zc, D, hw } = hall;
  const count = level === 1 ? 2 : 3;
  // Each window sits in the middle of an equal share of the wall, and the pilasters stand on the
  // borders between shares.
  const share = (end - back) / count;
  const parts: BufferGeometry[] = [];
  for (const side of SIDES) {
    // A house of glass stands before that wall.
    if (side > 0 && level >= 4) continue;
    const wall = zc + (side * D) / 2;
    for (let k = 0; k < count; k++) {
      // The hash of window and side decides between a lamp-coloured and a dull pane, so the
      // pattern stays the same from build to build.
      const glass = hashPair(k, side) > 0.35 ? LAB.lamp : 0x6a8494;
      const frame = { w: 0.4, h: 0.46, arch: true, cross: true, frame: LAB.trim, sill: LAB.trim, glass };
      parts.push(...placeParts(windowParts(frame), sideWallPlace(side, back + (k + 0.5) * share, wall, 0.76)));
      // The first share has no border before it within the wall; three windows therefore get two
      // pilasters.
      if (k === 0) continue;
      // Fills the height from the plinth's top at 0.3 to the wall's top: with hw 1.34 it is 1.04
      // high around 0.82.
      parts.push(boxAt(0.18, hw - 0.3, 0.1, LAB.pilaster, back + k * share, 0.3 + (hw - 0.3) / 2, wall, { m: BRICK }));
    }
  }
  return parts;
}

function front(level: number, { front: x, zc, hw, h }: Hall): BufferGeometry[] {
  const door = { w: 0.86, h: 1.0, arch: true, double: true, color: LAB.door, frame: LAB.trim, step: false };
  const ornament = level >= 5 ? 0.36 : 0.3;
  // The round window is modelled flat in the y-z plane and set into the gable below. Only its disc
  // is marked as shining; the ring, bars and studs go with the ordinary parts.
  const rose = [
    coloredMesh(new TorusGeometry(0.32, 0.06, 6, 20).rotateY(RIGHT_ANGLE), LAB.trim, stone),
    markGlow(drumAt(0.27, 0.27, 0.05, 18, LAB.lamp, 0, 0, 0, { rz: -RIGHT_ANGLE })),
    coloredMesh(new TorusGeometry(0.27, 0.02, 5, 20).rotateY(RIGHT_ANGLE), BRASS_COLOR, { x: 0.04 }),
    ...[0, 1, 2, 3].map((k) => boxAt(0.03, 0.52, 0.02, BRASS_COLOR, 0.035, 0, 0, { rx: (k * Math.PI) / 4 })),
    ...Array.from({ length: 10 }, (_, k) => {
      // Turning the stud by the same angle as its place keeps it pointing away from the centre;
      // 0.39 puts it at the outer edge of the stone ring, which ends at 0.38.
      const angle = (k * Math.PI) / 5;
      return boxAt(0.07, 0.09, 0.09, BRASS_COLOR, 0.02, 0.39 * Math.cos(angle), 0.39 * Math.sin(angle), { rx: angle });
    }),
  ];
  // The lanterns hang from iron arms at 1.2: lanternParts counts from the foot, so 0.84 plus the
  // height of about 0.36 at scale 0.9 brings the ring up to the arm.
  return [
    ...placeParts(doorParts(door), { x, y: 0.09, z: zc }),
    ...SIDES.flatMap((side) => [
      boxAt(0.24, 0.03, 0.03, LAB.iron, x + 0.12, 1.2, zc + 0.7 * side),
      ...lanternParts(x + 0.2, 0.84, zc + 0.7 * side, LAB.lamp, 0.9),
    ]),
    ...placeParts(rose, { x: x + 0.02, y: hw + 0.42, z: zc }),
    boxAt(0.03, 0.11, 0.62, BRASS_COLOR, x + 0.06, hw - 0.03, zc),
    ...gableOrnament(x + 0.1, hw + h + 0.1, zc, ornament),
  ];
}

/** A cogwheel on a short pole. */
const gableOrnament = (x: number, y: number, z: number, size: number): BufferGeometry[] => [
  drumAt(0.025, 0.03, 1.3 * size, 6, LAB.iron, x, y + 0.5 * size, z),
  ...placeParts(
    [
      drumAt(0.5 * size, 0.5 * size, 0.05, 14, BRASS_COLOR, 0, 0, 0, { rz: RIGHT_ANGLE }),
      drumAt(0.26 * size, 0.26 * size, 0.06, 10, LAB.metal, 0, 0, 0, { rz: RIGHT_ANGLE }),
      ...Array.from({ length: 8 }, (_, k) => {
        // Eight teeth sit at 0.54 of the size, half sunk into the wheel of 0.5, each turned
        // outward.
        const angle = (k * Math.PI) / 4;
        return boxAt(
          0.05,
          0.18 * size,
          0.18 * size,
          BRASS_COLOR,
          0,
          0.54 * size * Math.cos(angle),
          0.54 * size * Math.sin(angle),
          { rx: angle },
        );
      }),
    ],
    { x, y: y + 1.3 * size, z },
  ),
];

/**
 * The rod stands free at z 1.09, outside the roof that reaches to about 1.02, so brackets have to
 * bridge the 0.33 back to the wall at 0.76. The copper strip carries the line from the rod's foot
 * down to the ground.
 */
function lightningRod({ rod, hall }: ResearchLayout): BufferGeometry[] {
  const [x, top, z] = rod;
  const wall = hall.zc + hall.D / 2;
  const foot = hall.hw - 0.3;
  return [
    pipeBetween([x, foot, z], [x, top, z], 0.018, LAB.iron, 5),
    markGlow(ballAt(0.07, 0xffd8a0, x, top, z)),
    ...[foot + 0.05, foot + 0.2].map((y) => boxAt(0.03, 0.03, z - wall, LAB.iron, x, y, (z + wall) / 2)),
    boxAt(0.04, foot, 0.03, LAB.copper, x, foot / 2, wall + 0.045),
  ];
}

// On the roof

function brickChimney({ stack: [x, top, z] }: ResearchLayout): BufferGeometry[] {
  // The 1.22 repeats the one in researchLayout, where it was added to a point on the roof. The pot
  // ends at base + 1.22, exactly where the smoke starts, so the two numbers have to change
  // together.
  const base = top - 1.22;
  return [
    boxAt(0.38, 1, 0.38, LAB.pilaster, x, base + 0.5, z, { m: BRICK }),
    boxAt(0.42, 0.08, 0.42, 0x4a3430, x, base + 0.78, z),
    boxAt(0.48, 0.08, 0.48, LAB.trim, x, base + 0.98, z, stone),
    boxAt(0.42, 0.05, 0.42, LAB.plinth, x, base + 1.04, z, stone),
    drumAt(0.1, 0.12, 0.18, 9, 0xa85a36, x, base + 1.13, z),
    hoop(0.105, 0.02, 0x8a4628, base + 1.21, { x, z }, 12),
  ];
}

/**
 * A raised strip of windows astride the ridge, with its own small roof. It stops short of both
 * gables, running from -1.4 to 0.2.
 */
function roofLantern(hall: Hall): BufferGeometry[] {
  const { front: end, back, zc } = hall;
  const [from, to] = [back + 0.55, end - 0.75];
  const length = to - from;
  const x = (from + to) / 2;
  // Taken where the side walls at 0.25 from the ridge meet the slope, then sunk by 0.04 so that no
  // gap opens beneath them.
  const foot = roofAt(hall, 0.25) - 0.04;
  const high = 0.52;
  const panes = Math.max(2, Math.round(length / 0.32));
  return [
    boxAt(length, high, 0.5, LAB.trim, x, foot + high / 2, zc, { m: PLANK }),
    ...SIDES.flatMap((side) =>
      Array.from({ length: panes }, (_, k) => {
        // The shining pane is smaller than its metal backing but thicker, so it stands out in
        // front and leaves a frame around it.
        const at = from + ((k + 0.5) * length) / panes;
        const z = zc + 0.25 * side;
        return [
          boxAt(0.26, 0.24, 0.02, LAB.metal, at, foot + 0.34, z),
          markGlow(boxAt(0.2, 0.18, 0.04, LAB.lamp, at, foot + 0.34, z)),
        ];
      }).flat(),
    ),
    ...gableRoof(0.5, length, 0.22, foot + high, LAB.slateA, {
      x,
      z: zc,
      ridgeX: true,
      kind: 'slate',
      over: 0.1,
      fill: LAB.trim,
      ridge: LAB.metal,
    }),
  ];
}

function roofDetails(hall: Hall): BufferGeometry[] {
  const { front: end, back, zc } = hall;
  const pitch = pitchOf(hall);
  // Lays parts on the slope, with z counted from the ridge and 0.12 added to clear the boards. The
  // tilt has one sign, so it fits the +z slope only.
  const slopeAt = (x: number, z: number, parts: BufferGeometry[]) =>
    placeParts(parts, { x, y: roofAt(hall, z) + 0.12, z: zc + z, rx: pitch });
  return [
    ...[0.3, 0.7].flatMap((share) =>
      slopeAt(back + share * (end - back), 0.72, [
        boxAt(0.56, 0.1, 0.5, LAB.metal, 0, 0, 0),
        markGlow(boxAt(0.46, 0.1, 0.4, LAB.lamp, 0, 0.012, 0)),
        boxAt(0.03, 0.12, 0.42, LAB.metal, 0, 0.01, 0),
      ]),
    ),
    ...[
      { x: end - 0.5, r: 0.07 },
      { x: end - 0.95, r: 0.055 },
    ].flatMap(({ x, r }) => {
      // These pipes stand on the -z slope. roofAt ignores the sign, so 0.7 serves here although
      // the pipes go to zc - 0.7.
      const y = roofAt(hall, 0.7);
      const z = zc - 0.7;
      return [
        drumAt(r, r, 0.62, 8, LAB.metal, x, y + 0.31, z),
        drumAt(1.5 * r, 1.8 * r, 0.08, 8, 0x8a4a24, x, y + 0.16, z),
        drumAt(1.15 * r, 1.15 * r, 0.05, 8, LAB.accent, x, y + 0.45, z),
        ...coneCap(x, z, y + 0.62, r),
      ];
    }),
  ];
}

// The yard

const coilYard = (level: number, { coilBase, coil, hall }: ResearchLayout): BufferGeometry[] => [
  ...placeParts([...sparkCoil(level, coilBase[1], coil[1]), ...coilFence()], { x: coil[0], z: coil[2] }),
  ...hangingCable(
    [coil[0], coilBase[1], coil[2]],
    [hall.front + 0.02, hall.hw - 0.12, hall.zc + hall.D / 2 - 0.05],
    0.15,
  ),
];

/**
 * The crates move after level 1 because the longer hall then covers their first spot: it reaches
 * back to x -1.95, and they stood near -1.6. The lamps keep to both sides of the hall's axis, in
 * line with the door.
 */
const yard = (level: number, hall: Hall): BufferGeometry[] => [
  ...placeParts(chalkBoard(), { x: 1.45, y: 0.06, z: -1.15, ry: 0.35 }),
  ...SIDES.flatMap((side) => lampPost(2.28, hall.zc + 0.62 * side, 1.7, LAB.lamp)),
  ...yardJar(0.55, 1.95, 0.19, 0x4a7a8a, 0.4),
  ...yardJar(0.95, 2.24, 0.15, 0xa83226, 1.2),
  ...(level === 1
    ? [...crate(-1.6, -0.9, 0.42, { ry: 0.2 }), ...crate(-1.65, -0.35, 0.34, { ry: -0.3 })]
    : [...crate(-0.35, 2.1, 0.38, { ry: 0.2 }), ...crate(0.08, 2.2, 0.3, { ry: -0.4 })]),
  ...placeParts(workTable(), { x: -1.3, y: 0.06, z: 2.02 }),
  ...barrel(-2.05, 2.05, { r: 0.2, h: 0.5, color: 0x3a4a5a }),
];

/**
 * Only fits the layout from level 2, where the stack is the pipe beside the boiler and runs from
 * 0.5 up to 1.55.
 */
const engine = ({ stack: [x, top, z], hall }: ResearchLayout): BufferGeometry[] => {
  // The z of the hall's rear long wall, where the two copper pipes end. The outer pipe bends 0.12
  // lower than the inner one, so they run apart, and a ball covers the joint at each bend.
  const corner = hall.zc - hall.D / 2;
  return [
    ...placeParts(steamBoiler(), { x: 1.62, y: 0.5, z: -1.92 }),
    drumAt(0.07, 0.08, top - 0.5, 8, LAB.metal, x, (top + 0.5) / 2, z),
    pipeBetween([x, 0.5, z], [1.25, 0.5, -1.95], 0.08, LAB.metal, 8),
    drumAt(0.1, 0.1, 0.06, 8, LAB.accent, x, top - 0.06, z),
    ...[0, 0.12].flatMap((aside) => [
      pipeBetween([1.4 + aside, 0.7, -1.9], [1.4 + aside, 1.3 - aside, -1.9], 0.045, LAB.copper),
      ballAt(0.055, LAB.accent, 1.4 + aside, 1.3 - aside, -1.9),
      pipeBetween([1.4 + aside, 1.3 - aside, -1.9], [hall.front - 0.1, 1.3 - aside, corner], 0.045, LAB.copper),
    ]),
    ...placeParts(clockworkAutomaton(), { x: 2.08, y: 0.07, z: -1.42, ry: 0.5 }),
  ];
};

function roundTower(level: number, { tower: [x, z], hall }: ResearchLayout): BufferGeometry[] {
  // Height of the brickwork: 2.15 under the cone, then 2.75, 2.97 and 3.19 under the dome. The
  // upper band and the windows are measured down from it and rise along.
  const high = level === 2 ? 2.15 : 2.75 + 0.22 * (level - 3);
  const frame = { w: 0.24, h: 0.42, arch: true, frame: LAB.trim, sill: LAB.trim, glass: LAB.lamp };
  // The pointed roof of level 2; from level 3 the observatory dome takes its place.
  const cone = [
    coneAt(0.8, 1, 14, LAB.slateA, 0, high + 0.5, 0, { m: SLATE }),
    drumAt(0.82, 0.82, 0.05, 14, LAB.metal, 0, high + 0.01, 0),
    drumAt(0.02, 0.03, 0.3, 6, LAB.iron, 0, high + 1.1, 0),
    ballAt(0.07, BRASS_COLOR, 0, high + 1.28, 0),
  ];
  // Modelled around the origin, so that the windows can be set by angle and radius; the whole
  // tower is moved to its spot at the end.
  const parts = [
    drumAt(0.7, 0.74, 0.3, 14, LAB.plinth, 0, 0.15, 0, stone),
    drumAt(0.6, 0.6, high, 16, LAB.brick, 0, high / 2, 0, { m: BRICK }),
    cylinderAt(0.5, 0.65, 0.1, LAB.trim, { y: hall.hw - 0.08, seg: 16, m: STONE }),
    cylinderAt(0.5, 0.7, 0.12, LAB.trim, { y: high - 0.1, seg: 16, m: STONE }),
    // Toward the back and the sides, where the hall leaves it free.
    ...[Math.PI + 0.15, Math.PI + 1.1, 5].flatMap((angle) => ringSet(windowParts(frame), angle, 0.59, high - 0.62)),
    ...(level === 2 ? cone : placeParts(observatoryDome(0.64, level), { y: high, ry: -0.7 })),
  ];
  return placeParts(parts, { x, z });
}

/**
 * The cable leaves the mast at 0.72 of its height, 2.12 at level 3, and sags down to the hall's
 * nearest long wall, just below the eave.
 */
const radioMast = ({ mast: [x, top, z], hall }: ResearchLayout): BufferGeometry[] => [
  ...placeParts(latticeMast(top), { x, z }),
  ...hangingCable([x, 0.72 * top, z + 0.1], [x - 0.3, hall.hw - 0.1, hall.zc - hall.D / 2], 0.12),
];

/** It leans on the +z wall. */
function glassHouse(hall: Hall): BufferGeometry[] {
  const { front: end, back, zc, D, hw } = hall;
  const [from, to] = [back + 0.35, end - 0.3];
  const wall = zc + D / 2;
  const deep = 0.72;
  // Heights of the stone base, the outer edge and the line on the wall. The last follows hw, so
  // the glass roof grows steeper from level 4 to level 5.
  const [sill, eave, top] = [0.3, 0.83, hw - 0.17];
  // Bays are fitted to the length: 2.25 gives 5 bays of 0.45.
  const count = Math.round((to - from) / 0.42);
  const bay = (to - from) / count;
  // Measured outward from the wall and upward from the base. The negative turn sends the outward
  // side toward +z; the opposite sign would push the panes into the hall.
  const outline = [[0, 0], [deep, 0], [deep, eave - sill], [0, top - sill]] as const; // biome-ignore format: a side
  const slope = Math.atan2(top - eave, deep);
  // Length of the sloping bars, which share one tilt with the roof panes: at level 4 a rise of
  // 0.48 over 0.72 gives about 0.87.
  const long = Math.hypot(top - eave, deep);
  const x = (from + to) / 2;
  const metal = LAB.metal;
  const parts = [
    boxAt(to - from + 0.1, sill, deep + 0.05, LAB.trim, x, sill / 2, wall + deep / 2, stone),
    ...[from, to].map((at) => prismPart(outline, 0.03, LAB.glass, { x: at, y: sill, z: wall, ry: -RIGHT_ANGLE })),
    boxAt(to - from + 0.08, 0.05, 0.05, metal, x, eave, wall + deep),
    boxAt(to - from + 0.08, 0.05, 0.05, metal, x, sill + 0.02, wall + deep),
  ];
  // Runs once more than there are bays, because a bar closes the last one.
  for (let k = 0; k <= count; k++) {
    const at = from + k * bay;
    parts.push(
      boxAt(0.04, eave - sill, 0.05, metal, at, (eave + sill) / 2, wall + deep),
      boxAt(0.04, 0.05, long, metal, at, (top + eave) / 2, wall + deep / 2, { rx: slope }),
    );
    // The final bar has no pane after it.
    if (k === count) continue;
    // Wall and roof panes use different second numbers for the hash, so a green pane below does
    // not settle the colour above it.
    const pane = hashPair(k, 3) > 0.45 ? 0x4f8a4a : LAB.glass;
    const light = hashPair(k, 7) > 0.5 ? 0xbfe8dc : LAB.glass;
    parts.push(
      boxAt(bay - 0.03, eave - sill - 0.04, 0.02, pane, at + bay / 2, (eave + sill) / 2, wall + deep),
      boxAt(bay - 0.03, 0.02, long - 0.02, light, at + bay / 2, (top + eave) / 2, wall + deep / 2, { rx: slope }),
    );
  }
  const flowers = [[0x4a8a3a, 0xff7ab0], [0x5a9a44, 0xffd040], [0x4a8a3a, 0xe8384a]] as const; // biome-ignore format: three pots
  const pots = flowers.flatMap(([leaf, blossom], k) =>
    pottedFlower(from + 0.3 + 0.55 * k, wall + deep + 0.2, leaf, blossom),
  );
  // The pots are laid out at height 0 and lifted by 0.06, the height that the yard's table and
  // board also stand on.
  return [...parts, ...placeParts(pots, { y: 0.06 })];
}

/**
 * Adds a brass bar along the front above the walls and two flags. Both poles are tall enough for
 * the full drop of 0.5 in pennantPole, and the flags blow toward +z, along the front.
 */
const festive = ({ front: x, zc, D, hw }: Hall): BufferGeometry[] => [
  boxAt(0.05, 0.05, D + 0.2, BRASS_COLOR, x + 0.12, hw + 0.06, zc),
  ...pennantPole(x + 0.2, 0.06, zc - D / 2 - 0.1, 0x2a5aa0, 1.85, 0.42),
  ...pennantPole(2.32, 0.06, -0.72, 0x2a5aa0, 2.1, 0.46),
];
