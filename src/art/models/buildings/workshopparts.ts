/*
 * Builds the workshop's special pieces: crystals, gear, dormer, cupola, yard tools, kiln, tower
 * and crane. Most are modelled around their own origin, facing +x where they have a front, and
 * then moved; some take a position and place themselves. Round arrangements make one piece
 * pointing along +x and let ringSet turn it to its angle and push it outward. Larger pieces reuse
 * smaller ones, as the kiln does with pipeRun and the crane with crystalHeap. Nothing is kept
 * between calls, and only crystalTower returns more than geometry.
 */
import { type BufferGeometry, TorusGeometry } from 'three';
import { DETAIL_MAT } from '../detail';
import { coloredMesh, domePrim, lerpPoint, type Point3, placeParts, RIGHT_ANGLE, SIDES, tubeBetween } from '../kit';
import { BRASS_COLOR, hashPair, IRON_COLOR, jitterColor, mixColor, shadeColor } from './kit/color';
import { ballAt, boxAt, coneAt, drumAt } from './kit/forms';
import { doorParts, windowParts } from './kit/openings';
import { roofFinial } from './kit/roofs';
import { archRing, flatNormals, halfDisc, prismPart } from './kit/solids';
import { corbelRing } from './kit/walls';
import { crystalShard } from './props';
import { barBetween, ringSet } from './towerdeck';
import { ringPoint } from './towerkit';
import {
  WORKSHOP_BASE,
  WORKSHOP_COPPER,
  WORKSHOP_CORE,
  WORKSHOP_CRYSTAL,
  WORKSHOP_DARK_WOOD,
  WORKSHOP_DOME_TRIM,
  WORKSHOP_GLOW,
  WORKSHOP_OPENING,
  WORKSHOP_PLASTER,
  WORKSHOP_SLATE,
  WORKSHOP_STONE,
  WORKSHOP_TRIM,
  WORKSHOP_WOOD,
} from './workshopcolors';

/** What crystal smiths work with, and the tower that gathers the light for them. */

const { FIELD, LOG, PLANK, SLATE, STONE } = DETAIL_MAT;
/**
 * The order matters: crystalHeap gives its tall middle shard the first colour, and the workbench
 * lays its crystals out by index.
 */
export const CRYSTALS = [WORKSHOP_GLOW, WORKSHOP_CRYSTAL] as const;

/** Shards that lean outward from the middle. */
export function crystalHeap(radius: number, turn: number, colors: readonly number[]): BufferGeometry[] {
  const parts = placeParts(crystalShard(0, 0, 0, 1.15 * radius, 0.24 * radius, colors[0] ?? WORKSHOP_GLOW), {
    ry: turn,
  });
  // Five shards stand 72° apart around the upright one. Each is tilted toward +x first and turned
  // to its angle afterwards; that order is what makes them all lean away from the middle. The list
  // of colours must not be empty, since k % 0 is NaN and the colour would drop to 0.
  for (let k = 0; k < 5; k++) {
    const shard = crystalShard(
      0,
      0,
      0,
      radius * (0.6 + 0.35 * hashPair(k, 5)),
      0.17 * radius,
      colors[k % colors.length] ?? 0,
    );
    parts.push(...ringSet(placeParts(shard, { rz: -0.5 }), turn + (2 * Math.PI * k) / 5, 0.32 * radius, -0.02));
  }
  return parts;
}

/** A pipe through points, round at its bends. */
export function pipeRun(points: readonly Point3[], radius: number): BufferGeometry[] {
  // Dropping the first point makes k the index of the point before to, so each step joins a
  // neighbouring pair. A ball slightly wider than the pipe goes on each inner point and closes the
  // wedge between two straight tubes. Three points give two tubes and one ball; fewer than two
  // give an empty list. The outer ends get no ball.
  return points.slice(1).flatMap((to, k) => {
    const from = points[k] as Point3;
    const pipe = tubeBetween(from, to, radius, radius, WORKSHOP_COPPER, 8);
    return k === 0 ? [pipe] : [pipe, ballAt(1.15 * radius, WORKSHOP_COPPER, ...from)];
  });
}

/** A hoop that faces +x. */
const hoopFront = (radius: number, tube: number, color: number, x = 0): BufferGeometry =>
  coloredMesh(new TorusGeometry(radius, tube, 5, 16).rotateY(RIGHT_ANGLE), color, { x });
/**
 * A drum stands along y; the quarter turn lays its axis along x, so the flat side looks forward
 * and x moves it toward the viewer.
 */
const discFront = (radius: number, thick: number, color: number, x: number, sides = 14): BufferGeometry =>
  drumAt(radius, radius, thick, sides, color, x, 0, 0, { rz: -RIGHT_ANGLE });

// On and in the house

export function gearEmblem(r: number, teeth = 12): BufferGeometry[] {
  // Three bars, each across the whole hoop and 60° apart, make six spokes. The hub discs get
  // smaller and reach further forward, to 0.055, 0.07 and 0.085, so each shows as a ring around
  // the next.
  const parts = [
    hoopFront(r, 0.16 * r, BRASS_COLOR),
    ...[0, 1, 2].map((k) =>
      boxAt(0.06, 1.9 * r, 0.12 * r, shadeColor(BRASS_COLOR, 0.8), 0, 0, 0, { rx: (k * Math.PI) / 3 }),
    ),
    discFront(0.36 * r, 0.09, shadeColor(BRASS_COLOR, 0.7), 0.01),
    discFront(0.26 * r, 0.1, WORKSHOP_GLOW, 0.02),
    discFront(0.12 * r, 0.11, WORKSHOP_CORE, 0.03, 8),
  ];
  for (let k = 0; k < teeth; k++) {
    const angle = (2 * Math.PI * k) / teeth;
    // The angle runs from +z toward +y. Turning the box by a right angle less this angle points
    // its long side outward from the hub: the tooth at angle 0 sits at z = 1.2 r and is turned by
    // 90°. Teeth reach from 1.06 r to 1.34 r, and the hoop's edge at 1.16 r hides their roots.
    const [y, z] = [1.2 * r * Math.sin(angle), 1.2 * r * Math.cos(angle)];
    parts.push(boxAt(0.1, 0.28 * r, 0.26 * r, jitterColor(BRASS_COLOR, k, 0.08), 0, y, z, { rx: RIGHT_ANGLE - angle }));
  }
  return parts;
}

export const workshopDormer = (): BufferGeometry[] => {
  // The pitch of the two roof plates, about 35°. Their centres are 0.2 out at height 0.64 and they
  // are 0.5 wide, so their inner edges meet near the middle at about 0.78, under the copper ridge.
  // The dormer's origin is the foot of its front; the body reaches back to x = -0.8, into the
  // roof.
  const slope = Math.atan2(0.28, 0.4);
  return [
    boxAt(0.8, 0.5, 0.62, WORKSHOP_PLASTER, -0.4, 0.25, 0, { m: DETAIL_MAT.PLASTER }),
    ...SIDES.flatMap((side) => [
      boxAt(0.07, 0.5, 0.07, WORKSHOP_DARK_WOOD, 0, 0.25, 0.28 * side, { m: PLANK }),
      boxAt(1, 0.05, 0.5, WORKSHOP_SLATE, -0.35, 0.64, 0.2 * side, { rx: side * slope, m: SLATE }),
    ]),
    prismPart([[-0.34, 0], [0.34, 0], [0, 0.27]], 0.78, WORKSHOP_PLASTER, { x: -0.4, y: 0.5, ry: RIGHT_ANGLE }), // biome-ignore format: one gable
    boxAt(1.02, 0.05, 0.08, WORKSHOP_COPPER, -0.35, 0.8, 0),
    ...placeParts(windowParts({ w: 0.3, h: 0.3 }), { x: 0.01, y: 0.27 }),
  ];
};

/** A glass lantern on the ridge with a crystal inside. */
export function glassCupola(x: number, y: number, z: number): BufferGeometry[] {
  // Six sides with flat shading, so the panes keep hard edges.
  const hexagon = (top: number, bottom: number, high: number, color: number, at: number) =>
    flatNormals(drumAt(top, bottom, high, 6, color, 0, at, 0));
  // The layers overlap slightly from the bottom up: glass from 0.2 to 0.8, the brass plate around
  // 0.82, the copper spire from 0.84 to 1.18, and the finial at 1.16, sunk into the spire's point.
  // The added right angle puts the brass bars on the corners of the hexagon, not on its panes.
  return [
    ...placeParts(
      [
        boxAt(0.7, 0.2, 0.7, shadeColor(WORKSHOP_SLATE, 0.85), 0, 0.06, 0, { m: SLATE }),
        hexagon(0.38, 0.4, 0.06, WORKSHOP_COPPER, 0.19),
        hexagon(0.29, 0.29, 0.6, mixColor(WORKSHOP_GLOW, 0xffffff, 0.25), 0.5),
        ...placeParts(crystalShard(0, 0, 0, 0.5, 0.11, WORKSHOP_CORE), { y: 0.24 }),
        ...[0, 1, 2, 3, 4, 5].flatMap((k) =>
          ringSet([boxAt(0.05, 0.6, 0.05, BRASS_COLOR, 0, 0.5, 0)], (k * Math.PI) / 3 + RIGHT_ANGLE, 0.3, 0),
        ),
        hexagon(0.36, 0.36, 0.05, BRASS_COLOR, 0.82),
        hexagon(0.02, 0.4, 0.34, WORKSHOP_COPPER, 1.01),
      ],
      { x, y, z },
    ),
    ...roofFinial(x, y + 1.16, z, BRASS_COLOR, 0.7),
  ];
}

// In the yard

export const workshopAnvil = (x: number, z: number, turn: number, scale = 1): BufferGeometry[] =>
  placeParts(
    [
      drumAt(0.22, 0.26, 0.4, 10, 0x6a4a2a, 0, 0.2, 0, { m: LOG }),
      boxAt(0.26, 0.08, 0.34, IRON_COLOR, 0, 0.44, 0),
      boxAt(0.16, 0.18, 0.24, 0x3a3a42, 0, 0.55, 0),
      boxAt(0.3, 0.12, 0.52, 0x44464e, 0, 0.69, 0),
      boxAt(0.28, 0.02, 0.5, 0x9aa0aa, 0, 0.76, 0),
      coneAt(0.09, 0.26, 8, 0x44464e, 0, 0.7, 0.38, { rx: RIGHT_ANGLE }),
      ...placeParts(crystalShard(0, 0, 0, 0.32, 0.07, WORKSHOP_GLOW), { y: 0.82, z: -0.2, rx: RIGHT_ANGLE }),
      drumAt(0.018, 0.018, 0.3, 5, 0x6a4a2a, 0.2, 0.62, 0.1, { rz: 0.5 }),
      boxAt(0.08, 0.08, 0.14, IRON_COLOR, 0.13, 0.78, 0.1),
    ],
    { x, z, ry: turn, s: scale },
  );

/** Along z. */
export function workbench(length: number): BufferGeometry[] {
  // Distance from the middle to the legs' centres, which sets them in from the ends; for a length
  // of 0.95 it is 0.405. The vice stands over one pair of legs and the crystals start over the
  // other, so both follow the length. The board's top is at 0.84, and the loose tools lie just
  // above it.
  const half = length / 2 - 0.07;
  return [
    boxAt(0.46, 0.08, length, WORKSHOP_WOOD, 0, 0.8, 0, { m: PLANK }),
    boxAt(0.38, 0.04, length - 0.1, shadeColor(WORKSHOP_WOOD, 0.8), 0, 0.28, 0, { m: PLANK }),
    ...SIDES.flatMap((a) =>
      SIDES.map((b) => boxAt(0.07, 0.78, 0.07, WORKSHOP_DARK_WOOD, 0.18 * a, 0.39, half * b, { m: PLANK })),
    ),
    boxAt(0.14, 0.12, 0.1, IRON_COLOR, 0.14, 0.9, half),
    drumAt(0.012, 0.012, 0.2, 4, IRON_COLOR, 0.24, 0.9, half, { rz: RIGHT_ANGLE }),
    boxAt(0.04, 0.012, 0.3, 0xb8bcc0, -0.08, 0.846, 0.05, { ry: 0.2 }),
    drumAt(0.018, 0.018, 0.2, 5, 0x6a4a2a, 0.1, 0.86, -0.02, { rx: RIGHT_ANGLE, rz: 0.3 }),
    ...CRYSTALS.flatMap((color, k) =>
      placeParts(crystalShard(0, 0, 0, 0.18, 0.045, color), {
        x: 0.04 - 0.12 * k,
        y: 0.88,
        z: -half + 0.12 * k,
        rx: 1.5,
        ry: k,
      }),
    ),
  ];
}

export function crystalCart(x: number, z: number): BufferGeometry[] {
  // The index fans the load out: from first to last the shards sit at x -0.18, 0 and 0.18, lean by
  // 0.3, 0 and -0.3, each away from the middle, and grow by 0.05. The fan is centred for exactly
  // three colours.
  const colors = [WORKSHOP_GLOW, WORKSHOP_CRYSTAL, 0x7ff4e0] as const;
  return placeParts(
    [
      boxAt(0.62, 0.05, 0.44, WORKSHOP_WOOD, 0, 0.32, 0, { m: PLANK }),
      ...SIDES.flatMap((side) => [
        boxAt(0.62, 0.14, 0.04, shadeColor(WORKSHOP_WOOD, 0.9), 0, 0.41, 0.2 * side, { m: PLANK }),
        boxAt(0.04, 0.14, 0.44, shadeColor(WORKSHOP_WOOD, 0.9), 0.29 * side, 0.41, 0, { m: PLANK }),
        coloredMesh(new TorusGeometry(0.17, 0.03, 5, 12), 0x5a3a20, { y: 0.2, z: 0.27 * side }),
        ...[0, RIGHT_ANGLE].map((rz) => boxAt(0.32, 0.03, 0.03, 0x6a4a2a, 0, 0.2, 0.27 * side, { rz })),
        barBetween([-0.28, 0.32, 0.16 * side], [-0.72, 0.2, 0.16 * side], 0.022, WORKSHOP_WOOD, 5, PLANK),
      ]),
      drumAt(0.02, 0.02, 0.56, 5, IRON_COLOR, 0, 0.2, 0, { rx: RIGHT_ANGLE }),
      boxAt(0.08, 0.12, 0.3, WORKSHOP_DARK_WOOD, 0, 0.26, 0, { m: PLANK }),
      ...colors.flatMap((color, k) =>
        placeParts(crystalShard(0, 0, 0, 0.34 + 0.05 * k, 0.08, color), {
          x: 0.18 * (k - 1),
          y: 0.33,
          z: 0.05 * (k - 1),
          rz: 0.3 * (1 - k),
        }),
      ),
    ],
    { x, z },
  );
}

// The kiln

function crystalPlinth(x: number, z: number, high: number, size: number, count: number): BufferGeometry[] {
  // The copper bands and the cap are wider than the shaft so that they stand out from its faces.
  // The cap ends at high + 0.14, which is where the glowing plate begins and the shards are set; a
  // thicker cap needs both raised.
  const parts = [
    boxAt(size, high, size, WORKSHOP_STONE, 0, high / 2, 0, { m: FIELD }),
    ...[0.45, 0.78].map((share) => boxAt(size + 0.05, 0.06, size + 0.05, WORKSHOP_COPPER, 0, share * high, 0)),
    boxAt(size + 0.14, 0.14, size + 0.14, WORKSHOP_TRIM, 0, high + 0.07, 0, { m: STONE }),
    boxAt(0.7 * size, 0.03, 0.7 * size, WORKSHOP_GLOW, 0, high + 0.155, 0),
  ];
  for (let k = 0; k < count; k++) {
    const shard = crystalShard(0, 0, 0, k % 2 ? 0.4 : 0.3, 0.06, k % 2 ? WORKSHOP_CRYSTAL : WORKSHOP_GLOW);
    parts.push(...ringSet(placeParts(shard, { rz: -0.4 }), (2 * Math.PI * k) / count + 0.4, 0.22 * size, high + 0.14));
  }
  return placeParts(parts, { x, z });
}

/** A dome in which crystals are fired; its firebox looks along +x before the turn. */
export function crystalKiln(x: number, z: number, scale: number, plinth: number, count: number, turn: number) {
  // All sizes grow with scale, and heights on the dome are shares of its radius counted from base.
  // The dome is stretched by 1.15, so the collar around 1.2 sits over its crown and the glowing
  // disc at 1.36 fills the collar's top.
  const dome = 0.5 * scale;
  const base = 0.3 * scale;
  const box = 0.3 * scale;
  // Reference for the layers of the firebox front. At scale 1 the stone face is at 0.43 + 0.2 =
  // 0.63, and the dark opening, the glow and the bright core are centred at 0.635, 0.645 and
  // 0.655. These small steps keep each layer visible in front of the last.
  const mouth = dome + 0.05 * scale;
  const kiln = [
    boxAt(2.15 * dome, base, 2.15 * dome, WORKSHOP_BASE, 0, base / 2, 0, { m: STONE }),
    boxAt(2.25 * dome, 0.05, 2.25 * dome, WORKSHOP_TRIM, 0, base, 0, { m: STONE }),
    coloredMesh(domePrim(dome), WORKSHOP_STONE, { y: base, sy: 1.15, m: FIELD }),
    coloredMesh(new TorusGeometry(0.94 * dome, 0.05 * scale, 5, 18).rotateX(RIGHT_ANGLE), WORKSHOP_COPPER, {
      y: base + 0.42 * dome,
    }),
    drumAt(0.34 * dome, 0.4 * dome, 0.3 * dome, 10, WORKSHOP_TRIM, 0, base + 1.2 * dome, 0, { m: STONE }),
    drumAt(0.27 * dome, 0.27 * dome, 0.02, 10, WORKSHOP_GLOW, 0, base + 1.36 * dome, 0),
    drumAt(0.14 * dome, 0.14 * dome, 0.03, 8, WORKSHOP_CORE, 0, base + 1.36 * dome, 0),
    // The firebox, and the vent on the side.
    boxAt(0.4 * scale, box, 0.5 * scale, WORKSHOP_STONE, 0.86 * dome, base + box / 2, 0, { m: FIELD }),
    halfDisc(0.25 * scale, 0.4 * scale, WORKSHOP_STONE, { x: 0.86 * dome, y: base + box, m: FIELD }),
    boxAt(0.02, box, 0.3 * scale, WORKSHOP_OPENING, mouth + 0.085 * scale, base + box / 2, 0),
    halfDisc(0.15 * scale, 0.02, WORKSHOP_OPENING, { x: mouth + 0.085 * scale, y: base + box }),
    boxAt(0.02, 0.62 * box, 0.24 * scale, WORKSHOP_GLOW, mouth + 0.095 * scale, base + 0.33 * box, 0),
    boxAt(0.02, 0.34 * box, 0.14 * scale, WORKSHOP_CORE, mouth + 0.105 * scale, base + 0.2 * box, 0),
    archRing(0.2 * scale, 0.04 * scale, WORKSHOP_TRIM, { x: mouth + 0.09 * scale, y: base + box }),
    boxAt(0.24 * scale, 0.18 * scale, 0.06, WORKSHOP_OPENING, 0, base + 0.5 * dome, 0.93 * dome),
    boxAt(0.18 * scale, 0.05 * scale, 0.07, WORKSHOP_GLOW, 0, base + 0.5 * dome, 0.94 * dome),
  ];
  // The plinth stands on the -x side of the dome. It and the pipe get their places directly,
  // outside the kiln's turn, so turning the firebox leaves them where they are. The pipe can start
  // on the dome at any turn, because the dome is round.
  const behind = x - dome - 0.14 * scale;
  const pipe = pipeRun(
    [
      [x - 0.3 * dome, base + 0.95 * dome, z],
      [x - 0.62 * dome, base + 1.25 * dome, z],
      [behind + 0.2 * scale + 0.02, base + 1.25 * dome, z],
    ],
    0.06 * scale,
  );
  return [...placeParts(kiln, { x, z, ry: turn }), ...crystalPlinth(behind, z, plinth, 0.4 * scale, count), ...pipe];
}

// The tower

export function crystalTower(x: number, z: number, high: number): { parts: BufferGeometry[]; tip: number } {
  const stone = { m: STONE };
  // The top of the stone ledge, which is centred at high + 0.1 and 0.2 thick. Everything above is
  // measured from here: the copper drum up to 0.36, the dome of radius 0.58 on it, then the finial
  // and the crystal.
  const drum = high + 0.2;
  const parts = [
    drumAt(0.72, 0.8, 0.42, 16, WORKSHOP_BASE, 0, 0.21, 0, stone),
    drumAt(0.56, 0.6, high, 16, WORKSHOP_STONE, 0, high / 2, 0, { m: FIELD }),
    ...[1.4, high - 0.8].map((y) => drumAt(0.62, 0.62, 0.08, 16, WORKSHOP_TRIM, 0, y, 0, stone)),
    ...placeParts(
      doorParts({ w: 0.48, h: 0.95, arch: true, color: WORKSHOP_DARK_WOOD, frame: WORKSHOP_TRIM, step: false }),
      { x: 0.72, y: 0.02 },
    ),
    ...corbelRing(0.64, high - 0.12, WORKSHOP_BASE, 10),
    drumAt(0.82, 0.74, 0.2, 16, WORKSHOP_TRIM, 0, high + 0.1, 0, stone),
    drumAt(0.5, 0.5, 0.36, 16, WORKSHOP_COPPER, 0, drum + 0.18, 0),
    drumAt(0.62, 0.62, 0.05, 16, WORKSHOP_DOME_TRIM, 0, drum + 0.36, 0),
    coloredMesh(domePrim(0.58), WORKSHOP_COPPER, { y: drum + 0.36 }),
    drumAt(0.07, 0.14, 0.16, 8, WORKSHOP_DOME_TRIM, 0, drum + 1, 0),
    ...placeParts(crystalShard(0, 0, 0, 0.42, 0.08, WORKSHOP_GLOW), { y: drum + 1.06 }),
  ];
  // Pairs of angle and height. Two heights are fixed, and two hang 1.25 below the top, so they
  // rise with the tower: 2.45 for a height of 3.7.
  const portholes = [[0.9, 2], [-0.55, 2.35], [0.25, high - 1.25], [1.6, high - 1.25]] as const; // biome-ignore format: four windows
  for (const [angle, y] of portholes) {
    const pane = [discFront(0.15, 0.05, WORKSHOP_GLOW, 0), hoopFront(0.16, 0.03, BRASS_COLOR, 0.02)];
    // The shaft narrows from 0.6 at the foot to 0.56 at the top, and the window follows it: at y =
    // 2 of 3.7 the distance is 0.6 - 0.08 / 3.7 = 0.578. A fixed distance would sink low windows
    // or leave high ones floating.
    parts.push(...ringSet(pane, angle, 0.6 - (0.04 * y) / high, y));
  }
  // Eight lit panes at 45° steps, centred on the copper drum's surface so that half their
  // thickness shows, at half its height.
  for (let k = 0; k < 8; k++) {
    parts.push(...ringSet([boxAt(0.03, 0.26, 0.26, WORKSHOP_GLOW, 0, 0, 0)], (k * Math.PI) / 4, 0.5, drum + 0.18));
  }
  for (let k = 0; k < 6; k++) {
    // A quarter of a torus is an arc from the rim at +x up to the crown. Its radius equals the
    // dome's, so half the rib's thickness stands out of the copper. Six of them turned by 60° meet
    // at the top.
    const rib = coloredMesh(new TorusGeometry(0.58, 0.03, 4, 6, RIGHT_ANGLE), shadeColor(WORKSHOP_COPPER, 0.82));
    parts.push(...placeParts([rib], { y: drum + 0.36, ry: (k * Math.PI) / 3 }));
  }
  // The tip is a height above the ground, drum + 1.58, so a tower of 3.7 gives 5.48. Callers hang
  // the extra crystal and the sparks from it; it has to be kept in step with the stack above.
  return { parts: placeParts(parts, { x, z }), tip: drum + 0.36 + 0.58 + 0.64 };
}

/** Sparks of light that float around the tower's tip. */
export const tipGlow = (x: number, y: number, z: number): BufferGeometry[] =>
  [0, 1, 2, 3, 4].flatMap((k) => {
    // Odd sparks circle at 0.31 and even ones at 0.26, and the sine scatters their heights within
    // 0.12 of y: spark 1 is about 0.11 above, spark 2 about 0.09 below.
    const at = ringPoint((2 * Math.PI * k) / 5, 0.26 + 0.05 * (k % 2), 0.12 * Math.sin(2 * k));
    return placeParts(crystalShard(0, 0, 0, 0.13, 0.03, k % 2 ? WORKSHOP_CORE : WORKSHOP_GLOW), {
      x: x + at[0],
      y: y + at[1],
      z: z + at[2],
      rz: 0.3 * (k - 2),
    });
  });

/** A jib from a tower's side that holds crystals over the yard. */
export function liftingCrane(from: Point3, to: readonly [x: number, z: number], hook: number): BufferGeometry[] {
  const [x, y, z] = from;
  // The jib's far end gets its ground position from the caller and its height from the start, 0.3
  // higher, so the jib always rises outward.
  const end: Point3 = [to[0], y + 0.3, to[1]];
  const rope = (a: Point3, b: Point3) => barBetween(a, b, 0.014, 0x3a3030, 4, 0);
  // Everything hanging below is measured from hook, a height above the ground, not a rope length.
  // With hook at 1.6 the heap stands at 0.92 on a tray centred at 0.9. The hook must stay below
  // the jib's end, and above 0.73 or the tray goes into the ground. The strut starts 0.95 lower on
  // the tower and meets the jib at its middle.
  return [
    barBetween(from, end, 0.075, WORKSHOP_WOOD, 8, LOG),
    barBetween([x, y - 0.95, z], lerpPoint(from, end, 0.5), 0.05, WORKSHOP_DARK_WOOD, 6, LOG),
    boxAt(0.2, 0.2, 0.2, WORKSHOP_COPPER, x, y, z),
    coloredMesh(new TorusGeometry(0.09, 0.03, 5, 12), BRASS_COLOR, { x: end[0], y: end[1] - 0.08, z: end[2] }),
    rope([end[0], end[1] - 0.1, end[2]], [end[0], hook + 0.06, end[2]]),
    coloredMesh(new TorusGeometry(0.06, 0.016, 4, 10), IRON_COLOR, { x: end[0], y: hook, z: end[2] }),
    ...SIDES.map((side) => rope([end[0], hook - 0.05, end[2]], [end[0], hook - 0.34, end[2] + 0.16 * side])),
    ...placeParts(crystalHeap(0.36, 0.3, CRYSTALS), { x: end[0], y: hook - 0.68, z: end[2] }),
    drumAt(0.22, 0.16, 0.06, 9, WORKSHOP_DARK_WOOD, end[0], hook - 0.7, end[2], { m: PLANK }),
  ];
}
