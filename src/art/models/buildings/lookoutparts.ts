/*
 * Builds what crowns and hangs from the watchtower, and holds the colours and plot position it
 * shares with the rest of the building. The platform is modelled around the origin, so that one
 * side can be repeated by quarter turns, and is moved to AXIS as its last step. Heights form a
 * chain: the tower's top gives the floor, the floor gives the roof beams, and these give the
 * roof's foot and crown. The turret comes back around its own axis for the caller to place,
 * whereas the bunting already uses plot coordinates.
 */
import type { BufferGeometry } from 'three';
import { DETAIL_MAT } from '../detail';
import { placeParts, RIGHT_ANGLE, SIDES, tubeBetween } from '../kit';
import { BRASS_COLOR, GOLD_COLOR, jitterColor, shadeColor } from './kit/color';
import { ballAt, boxAt, coneAt, drumAt } from './kit/forms';
import { arrowSlit, windowParts } from './kit/openings';
import { mountOnFace } from './kit/place';
import { pyramidRoof, roofFinial } from './kit/roofs';
import { flatNormals, prismPart, taperedBox } from './kit/solids';
import { barrel, crate, lanternParts, pennantPole, torchPost } from './props';
import { barBetween } from './towerdeck';
import { ringPoint } from './towerkit';

/** The watch platform of the lookout tower, and its colours. */

const { CLOTH, LOG, PLANK, PLASTER, SLATE, STONE, THATCH } = DETAIL_MAT;

export const LOOKOUT_TIMBER = 0x6a4526;
export const LOOKOUT_BEAM = 0x9a6c40;
export const LOOKOUT_RAIL = 0xb8844e;
export const LOOKOUT_DECK = 0xb08050;
export const LOOKOUT_LOG = 0x7c5432;
export const LOOKOUT_PLINTH = 0x8e8678;
export const LOOKOUT_TRIM = 0xd2c6ac;
export const LOOKOUT_LOWER = 0xb4a88e;
export const LOOKOUT_UPPER = 0xdccfb0;
export const LOOKOUT_SLATE = 0x3c6c78;
const STRAW = 0xd4ac5c;
export const LOOKOUT_FLAG = 0xc8382c;

/** Where the tower stands on its plot. */
export const AXIS = { x: -0.45, z: -0.35 } as const;

// The platform; built around the tower's axis

function railing(half: number, deck: number, high = 0.62): BufferGeometry[] {
  // The rail runs 0.05 inside the platform's edge. For a half width of 0.92 a side is 1.74 long
  // and is split into 4 parts, giving 3 balusters; short sides keep at least 3 parts.
  const line = half - 0.05;
  const count = Math.max(3, Math.round((2 * line) / 0.42));
  const wood = { m: PLANK };
  const parts: BufferGeometry[] = [];
  for (let side = 0; side < 4; side++) {
    // One side carries a single corner post, at its +z end. The next quarter turn supplies the
    // post at the other end, so four sides give four posts and no doubles.
    const run = [
      boxAt(0.11, 0.09, 2 * line + 0.1, LOOKOUT_RAIL, line, deck + high, 0, wood),
      boxAt(0.05, 0.05, 2 * line, LOOKOUT_BEAM, line, deck + 0.45 * high, 0, wood),
      boxAt(0.13, high + 0.08, 0.13, LOOKOUT_TIMBER, line, deck + (high + 0.08) / 2, line, wood),
      flatNormals(coneAt(0.1, 0.16, 4, LOOKOUT_TIMBER, line, deck + high + 0.16, line, { ry: Math.PI / 4 })),
    ];
    // Starts at 1 and stops before count because both ends of the line belong to the corner posts.
    for (let c = 1; c < count; c++) {
      const z = (c / count - 0.5) * 2 * line;
      run.push(
        boxAt(0.07, high, 0.07, jitterColor(LOOKOUT_TIMBER, 3 * c + side, 0.08), line, deck + high / 2, z, wood),
      );
    }
    parts.push(...placeParts(run, { ry: side * RIGHT_ANGLE }));
  }
  return parts;
}

/** On the slope of the platform's roof. */
const towerDormer = (): BufferGeometry[] => [
  boxAt(0.46, 0.4, 0.4, 0xeee0c0, -0.2, 0.2, 0, { m: PLASTER }),
  ...placeParts(windowParts({ w: 0.2, h: 0.24, frame: LOOKOUT_TIMBER }), { x: 0.03, y: 0.2 }),
  prismPart([[-0.26, 0], [0.26, 0], [0, 0.28]], 0.62, LOOKOUT_SLATE, { x: -0.22, y: 0.38, ry: RIGHT_ANGLE, m: SLATE }), // biome-ignore format: one gable
  ballAt(0.04, BRASS_COLOR, 0.08, 0.68, 0),
];

/** A round board with a map of the winds. */
const windBoard = (size: number): BufferGeometry[] => [
  drumAt(0.26 * size, 0.26 * size, 0.05, 16, LOOKOUT_TIMBER, 0, 0, 0, { rz: -RIGHT_ANGLE, m: PLANK }),
  drumAt(0.22 * size, 0.22 * size, 0.06, 16, 0xf0dfb0, 0, 0, 0, { rz: -RIGHT_ANGLE }),
  ...[0, 1, 2, 3].map((k) =>
    boxAt(0.02, 0.36 * size, 0.04 * size, k % 2 ? 0x2f7a74 : LOOKOUT_FLAG, 0.035, 0, 0, { rx: (k * Math.PI) / 4 }),
  ),
  ballAt(0.045 * size, GOLD_COLOR, 0.04, 0, 0),
];

export function watchPlatform(level: number, top: number, half: number): BufferGeometry[] {
  // The planks are centred at top + 0.07 and 0.1 thick, so this is the surface people and goods
  // stand on. Whatever rests on the platform takes its height from here.
  const deck = top + 0.12;
  const wood = { m: PLANK };
  const parts = [...railing(half, deck), ...platformRoof(level, deck)];
  // Number of joist ends on a side. Stepping k by 2 keeps them even and symmetric: 3 gives -2, 0
  // and 2, while 4, reached with a half width of 1.3, gives -3, -1, 1 and 3.
  const joists = Math.round(half / 0.36);
  for (let side = 0; side < 4; side++) {
    const edge = [boxAt(0.16, 0.2, 2 * half + 0.1, LOOKOUT_TIMBER, half - 0.02, top - 0.1, 0, wood)];
    for (let k = 1 - joists; k < joists; k += 2) {
      edge.push(boxAt(0.1, 0.1, 0.1, jitterColor(LOOKOUT_BEAM, k, 0.08), half + 0.02, top - 0.24, (k * half) / joists));
    }
    parts.push(...placeParts(edge, { ry: side * RIGHT_ANGLE }));
  }
  for (let k = 0; k < 6; k++) {
    // Middle of each of six equal strips across the platform. The planks are cut 0.025 narrower
    // than a strip, which leaves the gaps between them.
    const x = ((k + 0.5) / 6 - 0.5) * (2 * half);
    parts.push(
      boxAt(
        (2 * half) / 6 - 0.025,
        0.1,
        2 * half - 0.06,
        jitterColor(LOOKOUT_DECK, 5 * k, 0.09),
        x,
        top + 0.07,
        0,
        wood,
      ),
    );
  }
  const edge = half - 0.05;
  parts.push(
    ...lanternParts(edge, deck + 0.74, -edge, 0xffd070, 1.25),
    ...lanternParts(-edge, deck + 0.74, edge, 0xffd070, 1.25),
    ...placeParts(telescope(level === 1 ? 0.95 : 1.1), { x: half - 0.62, y: deck, z: -0.2 - AXIS.z }),
  );
  // Subtracting AXIS.z cancels the shift at the end, so the barrel stays at plot z = -0.45 and the
  // telescope at -0.2. The crate is tied to the platform's corner instead and moves with its
  // width.
  if (level >= 2) {
    parts.push(
      ...crate(0.38 - half, 0.4 - half, 0.34, { y: deck, ry: 0.4 }),
      ...barrel(0.36 - half, -0.45 - AXIS.z, { r: 0.17, h: 0.4, y: deck }),
    );
  }
  // The board is modelled facing +x; the turn makes it face +z, just outside the railing.
  if (level >= 4)
    parts.push(...placeParts(windBoard(1.2), { x: 0.2, y: deck + 0.42, z: half + 0.04, ry: -RIGHT_ANGLE }));
  if (level >= 5) parts.push(...placeParts(torchPost(0, 0, 0.75), { x: half - 0.4, y: deck, z: half - 0.4 }));
  // Has to stay last: the quarter turns above go around the origin and would swing the sides away
  // from the tower if the shift came first.
  return placeParts(parts, AXIS);
}

function platformRoof(level: number, deck: number): BufferGeometry[] {
  const [out, posts] = level === 1 ? [0.62, 1.15] : [0.74, 1.3];
  const beam = deck + posts;
  const foot = beam + 0.07;
  // Level 2 gets 2.66 and level 5 gets 3.2. The level is not capped here, so the roof and the
  // pennant keep growing above 5 although the tower's own size does not.
  const high = level === 1 ? 1.15 : 2.3 + 0.18 * level;
  const wood = { m: PLANK };
  // The sign a serves twice: as x for the posts and their braces, and as z or x for the pair of
  // beams, so two rounds close the whole frame.
  const parts = [-1, 1].flatMap((a) => [
    ...SIDES.flatMap((b) => [
      boxAt(0.13, posts, 0.13, LOOKOUT_TIMBER, out * a, deck + posts / 2, out * b, wood),
      barBetween(
        [out * a, beam - 0.42, out * b],
        [(out - 0.32) * a, beam - 0.06, out * b],
        0.035,
        LOOKOUT_TIMBER,
        4,
        0,
      ),
    ]),
    boxAt(2 * out + 0.2, 0.15, 0.14, LOOKOUT_BEAM, 0, beam, out * a, wood),
    boxAt(0.14, 0.15, 2 * out + 0.2, LOOKOUT_BEAM, out * a, beam, 0, wood),
  ]);
  // Slightly below the roof's peak, so that the finial and the pole are rooted in the roof rather
  // than floating on its tip.
  const crown = foot + (level === 1 ? 0.95 : 0.98) * high;
  const grand = level >= 5;
  parts.push(
    ...placeParts(roofFinial(0, 0, 0, grand ? GOLD_COLOR : BRASS_COLOR, grand ? 1.25 : 1), { y: crown - 0.08 }),
    ...pennantPole(0, crown + 0.34, 0, LOOKOUT_FLAG, 0.75 + 0.06 * level, 0.5 + 0.03 * level),
  );
  // The straw roof ends here; dormers, timber eaves and gold bands belong to the slate roof.
  if (level === 1)
    return [...parts, ...pyramidRoof(2 * out, 2 * out, high, foot, STRAW, { over: 0.18, rows: 3, m: THATCH })];
  const wide = 2 * out + 0.36;
  parts.push(
    ...pyramidRoof(2 * out, 2 * out, high, foot, LOOKOUT_SLATE, { over: 0.18, rows: 6, m: SLATE }),
    taperedBox(2 * out + 0.44, 2 * out + 0.44, 2 * out + 0.34, 2 * out + 0.34, 0.08, LOOKOUT_TIMBER, {
      y: foot,
      m: PLANK,
    }),
  );
  for (const side of level === 2 ? (['f', 'r'] as const) : (['f', 'r', 'b', 'l'] as const)) {
    // A fifth of the way up, a pyramid is still 0.8 as wide as at its eaves, which lie at out +
    // 0.18. The dormer is set 0.1 further out so that its front shows.
    parts.push(...mountOnFace(towerDormer(), side, 0.8 * (out + 0.18) + 0.1, 0, foot + 0.2 * high - 0.12));
  }
  for (const share of grand ? [0.36, 0.62] : []) {
    // Follows the same slope: at a share of 0.36 the roof is 1.84 * 0.64 = 1.18 wide, and the
    // extra 0.05 lets the band stand out on all sides.
    const w = wide * (1 - share) + 0.05;
    parts.push(taperedBox(w, w, w - 0.04, w - 0.04, 0.07, GOLD_COLOR, { y: foot + share * high }));
  }
  return parts;
}

/** Stands on its tripod and looks up toward +x. */
function telescope(s: number): BufferGeometry[] {
  const head = 0.82 * s;
  const tilt = { rz: 0.26 - RIGHT_ANGLE };
  // Sections are given as stretches along the tube's own upright axis, with 0 at the pivot and the
  // eyepiece on the negative side; the size s scales lengths and radii alike.
  const piece = (from: number, to: number, start: number, end: number, color: number, sides = 10) =>
    drumAt(end * s, start * s, (to - from) * s, sides, color, 0, ((from + to) / 2) * s, 0);
  const band = (at: number, r: number) => piece(at - 0.04, at + 0.02, r + 0.025, r + 0.025, 0xf0cc6a);
  const tube = [
    piece(-0.62, -0.2, 0.065, 0.065, BRASS_COLOR),
    piece(-0.2, 0.38, 0.09, 0.09, 0x8a5a2a),
    piece(0.38, 1.05, 0.125, 0.125, BRASS_COLOR),
    band(-0.2, 0.065),
    band(0.38, 0.09),
    band(1.05, 0.125),
    piece(-0.74, -0.62, 0.04, 0.05, shadeColor(BRASS_COLOR, 0.6)),
    piece(1, 1.12, 0.15, 0.155, 0xf4d47a, 12),
    piece(1.105, 1.125, 0.11, 0.11, 0x9fd8ff, 12),
  ];
  return [
    ...[0, 1, 2].map((k) => {
      const foot = ringPoint(0.5 + (2 * Math.PI * k) / 3, 0.32 * s, 0);
      return tubeBetween(foot, [0, head - 0.08 * s, 0], 0.035 * s, 0.03 * s, LOOKOUT_TIMBER, 5);
    }),
    drumAt(0.07 * s, 0.09 * s, 0.1 * s, 8, shadeColor(BRASS_COLOR, 0.7), 0, head - 0.05 * s, 0),
    ...placeParts(placeParts(tube, tilt), { y: head }),
  ];
}

// On the tower's corners, and from its top

/** Hangs on a corner, its slit facing the angle. */
export function cornerTurret(angle: number): BufferGeometry[] {
  const stone = { m: STONE };
  // Pushed out from the turret's axis here and turned around that axis below; the negated angle
  // makes a positive one swing toward +z.
  const slit = placeParts(arrowSlit(0.32), { x: 0.29 });
  return [
    flatNormals(coneAt(0.3, 0.42, 8, LOOKOUT_UPPER, 0, -0.21, 0, { rx: Math.PI, m: STONE })),
    drumAt(0.3, 0.3, 0.72, 8, LOOKOUT_UPPER, 0, 0.36, 0, stone),
    drumAt(0.34, 0.34, 0.08, 8, LOOKOUT_TRIM, 0, 0.74, 0, stone),
    ...placeParts(slit, { y: 0.38, ry: -angle }),
    ...pyramidRoof(0.66, 0.66, 0.85, 0.78, LOOKOUT_SLATE, { sides: 8, rows: 3, over: 0.04, m: SLATE }),
    ballAt(0.05, BRASS_COLOR, 0, 1.68, 0),
  ];
}

/** Lines of pennants from the platform to poles at the front corners. */
export function towerBunting(start: number): BufferGeometry[] {
  const colors = [LOOKOUT_FLAG, 0xf0c040, 0x2c8a86, 0xf4ede0] as const;
  return SIDES.flatMap((side) => {
    const [dx, dz] = [2.25 - AXIS.x, 2.25 * side - AXIS.z];
    // A straight fall from the tower to the pole's top at 1.7, with a sine sag that is zero at
    // both ends. With a start of 5.52 the midpoint would be 3.61 and hangs at 3.11.
    const at = (f: number) =>
      [AXIS.x + f * dx, start + f * (1.7 - start) - 0.5 * Math.sin(Math.PI * f), AXIS.z + f * dz] as const;
    const parts = [
      drumAt(0.04, 0.05, 1.7, 6, LOOKOUT_TIMBER, 2.25, 0.85, 2.25 * side, { m: LOG }),
      ballAt(0.06, GOLD_COLOR, 2.25, 1.74, 2.25 * side),
      ...Array.from({ length: 6 }, (_, k) => tubeBetween(at(k / 6), at((k + 1) / 6), 0.012, 0.012, 0x3a3030, 3)),
    ];
    // Ten pennants, leaving out the first two places near the axis and the one at the pole. Each
    // is a flattened cone turned tip down, lowered by half its length so that its broad end meets
    // the line.
    for (let k = 2; k <= 11; k++) {
      const [x, y, z] = at(k / 12);
      const pennant = coneAt(0.15, 0.36, 3, colors[k % 4] ?? LOOKOUT_FLAG, 0, 0, 0, {
        rx: Math.PI,
        sz: 0.12,
        m: CLOTH,
      });
      parts.push(...placeParts([pennant], { x, y: y - 0.18, z, ry: -Math.atan2(dz, dx) }));
    }
    return parts;
  });
}
