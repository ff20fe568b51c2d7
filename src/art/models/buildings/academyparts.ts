/*
 * Builds the pieces the academy is put together from, each returned as a list of coloured
 * geometries for the caller to place. Wall pieces are modelled around the origin, looking along +x
 * from a wall face at x = 0, and small depth offsets keep their layers in order. Larger pieces
 * reuse smaller ones: dormers take a window and a gable roof, the observatory takes windows, a
 * dome and a lantern. Some builders finish in local coordinates and are then moved as a whole,
 * others work straight at the position given. Nothing is kept between calls.
 */
import { type BufferGeometry, SphereGeometry, TorusGeometry } from 'three';
import { DETAIL_MAT } from '../detail';
import { coloredMesh, domePrim, placeParts, RIGHT_ANGLE, spherePrim } from '../kit';
import {
  ACADEMY_CLOCK_HANDS,
  ACADEMY_DOME_RIB,
  ACADEMY_FOOTING,
  ACADEMY_GILT,
  ACADEMY_GLASS,
  ACADEMY_HERALD,
  ACADEMY_PAGE,
  ACADEMY_RIDGE,
  ACADEMY_ROSE_GLASS,
  ACADEMY_SLATE,
  ACADEMY_TIMBER,
  ACADEMY_TRIM,
  ACADEMY_WALL,
} from './academycolors';
import { BRASS_COLOR, GOLD_COLOR, IRON_COLOR, jitterColor, shadeColor } from './kit/color';
import { ballAt, boxAt, coneAt, drumAt } from './kit/forms';
import { pyramidRoof, roofFinial } from './kit/roofs';
import { flatNormals, type Outline, prismPart } from './kit/solids';
import { telescopeTube } from './telescope';

/** What the academy is built of: windows, crests, little roofs and towers. Pieces for a wall face +x. */

const { GLASS, PLANK, SLATE, STONE } = DETAIL_MAT;
/**
 * Half the angle of one octagon side, 22.5 degrees: the turn that brings a flat side, not a
 * corner, to +x.
 */
const EIGHTH = Math.PI / 8;

// On the walls

/** Centred; round at the top. */
function archedOutline(w: number, h: number): [number, number][] {
  const half = w / 2;
  const spring = h / 2 - half;
  const arc = Array.from({ length: 7 }, (_, k): [number, number] => {
    const angle = (k * Math.PI) / 6;
    return [half * Math.cos(angle), spring + half * Math.sin(angle)];
  });
  return [[-half, -h / 2], [half, -h / 2], ...arc]; // biome-ignore format: the foot, then the arch
}

/** A tall arched window; small ones go without sill and crossbar. */
export function academyWindow(w: number, h: number, full = true): BufferGeometry[] {
  const glass = archedOutline(w, h);
  const parts = [
    prismPart(glass, 0.03, ACADEMY_GLASS, { x: 0.015, ry: RIGHT_ANGLE, m: GLASS }),
    prismPart(archedOutline(w + 0.12, h + 0.12), 0.07, ACADEMY_TRIM, { x: 0.03, ry: RIGHT_ANGLE, m: STONE }, [glass]),
    boxAt(0.03, h - 0.02, 0.03, ACADEMY_TIMBER, 0.035, 0, 0),
  ];
  if (full) {
    parts.push(
      boxAt(0.03, 0.03, w, ACADEMY_TIMBER, 0.035, h / 2 - w / 2, 0),
      boxAt(0.14, 0.06, w + 0.2, ACADEMY_TRIM, 0.06, -h / 2 - 0.05, 0, { m: STONE }),
    );
  }
  return parts;
}

/** Two narrow windows side by side. */
export function endWallWindow(w: number, h: number): BufferGeometry[] {
  return [-1, 1].flatMap((side) => placeParts(academyWindow(w, h), { z: side * (w / 2 + 0.08) }));
}

/**
 * A torus is created facing z, so it is turned to face x like the other wall pieces. Three radial
 * segments keep the tube cheap.
 */
const wheel = (radius: number, tube: number, segments: number) =>
  new TorusGeometry(radius, tube, 3, segments).rotateY(RIGHT_ANGLE);

export function roseWindow(r: number): BufferGeometry[] {
  const parts = [
    drumAt(r, r, 0.04, 12, ACADEMY_ROSE_GLASS, 0.03, 0, 0, { rz: RIGHT_ANGLE, m: GLASS }),
    coloredMesh(wheel(r, 0.07, 12), ACADEMY_TRIM, { x: 0.05, m: STONE }),
    coloredMesh(wheel(0.42 * r, 0.03, 8), ACADEMY_TRIM, { x: 0.06, m: STONE }),
    drumAt(0.16 * r, 0.16 * r, 0.06, 8, GOLD_COLOR, 0.07, 0, 0, { rz: RIGHT_ANGLE }),
  ];
  // Each spoke is 0.58r long and centred at 0.71r, so it runs from the inner ring at 0.42r to the
  // rim at r. Turning it about x by the same angle that places it makes it point outward.
  for (let k = 0; k < 6; k++) {
    const angle = (k * Math.PI) / 3;
    const [y, z] = [0.71 * r * Math.cos(angle), 0.71 * r * Math.sin(angle)];
    parts.push(boxAt(0.03, 0.58 * r, 0.035, ACADEMY_TRIM, 0.065, y, z, { rx: angle }));
  }
  return parts;
}

/** Three o'clock, near enough. */
export function clockFace(r: number): BufferGeometry[] {
  // Layers go outward in x: the dial's front is at 0.075, just where the upright hand begins. Both
  // hands reach slightly past the centre; the upright one runs from -0.03r to 0.59r.
  const parts = [
    drumAt(r + 0.1, r + 0.1, 0.05, 12, ACADEMY_TRIM, 0.02, 0, 0, { rz: RIGHT_ANGLE, m: STONE }),
    drumAt(r, r, 0.05, 12, 0xf4ecd8, 0.05, 0, 0, { rz: RIGHT_ANGLE }),
    coloredMesh(wheel(r, 0.035, 12), GOLD_COLOR, { x: 0.08 }),
    boxAt(0.03, 0.62 * r, 0.045, ACADEMY_CLOCK_HANDS, 0.09, 0.28 * r, 0),
    boxAt(0.03, 0.045, 0.5 * r, ACADEMY_CLOCK_HANDS, 0.095, 0, 0.23 * r),
  ];
  for (let k = 0; k < 4; k++) {
    const [y, z] = [0.8 * r * Math.cos(k * RIGHT_ANGLE), 0.8 * r * Math.sin(k * RIGHT_ANGLE)];
    parts.push(boxAt(0.03, 0.06, 0.06, ACADEMY_CLOCK_HANDS, 0.085, y, z));
  }
  return parts;
}

/** A shield with an open book under a star. */
export function academyCrest(s: number, dark: boolean): BufferGeometry[] {
  // One outline serves twice: at 1.18 times the size it becomes the border behind the blue shield.
  // The pages tilt opposite ways so that both outer edges droop, and two squares an eighth turn
  // apart make the star.
  const shield = (scale: number): Outline =>
    [[-0.3, 0.26], [-0.3, -0.05], [0, -0.32], [0.3, -0.05], [0.3, 0.26]].map(([x = 0, y = 0]) => [x * scale, y * scale]); // biome-ignore format: a shield
  const back = dark ? GOLD_COLOR : ACADEMY_TRIM;
  const star = dark ? ACADEMY_GILT : GOLD_COLOR;
  return [
    prismPart(shield(1.18 * s), 0.05, back, { x: 0.025, ry: RIGHT_ANGLE, m: dark ? 0 : STONE }),
    prismPart(shield(s), 0.04, ACADEMY_HERALD, { x: 0.06, ry: RIGHT_ANGLE }),
    ...[-1, 1].map((side) =>
      boxAt(0.03, 0.2 * s, 0.22 * s, ACADEMY_PAGE, 0.1, 0.02 * s, 0.11 * s * side, { rx: 0.18 * side }),
    ),
    boxAt(0.035, 0.22 * s, 0.025, shadeColor(GOLD_COLOR, 0.8), 0.11, 0.02 * s, 0),
    boxAt(0.03, 0.12 * s, 0.03 * s, 0xc03a3a, 0.11, -0.12 * s, 0.04 * s),
    ...[0, Math.PI / 4].map((rx) => boxAt(0.03, 0.09 * s, 0.09 * s, star, 0.1, 0.2 * s, 0, { rx })),
  ];
}

/** Dressed stone up the upright edges of a box; of a mere wall only the outer pair. */
export function cornerStrips(
  width: number,
  depth: number,
  foot: number,
  height: number,
  x: number,
  z = 0,
): BufferGeometry[] {
  // Strips stand 0.03 proud of the box. A width of 1.2 puts their centres at ±0.55 and their outer
  // edges at ±0.63. A box no wider than one strip would have both pairs overlapping, so it gets
  // the +x pair only; the wing passes 0.01 for that.
  const wide = 0.16;
  return (width > wide ? [-1, 1] : [1]).flatMap((sx) =>
    [-1, 1].map((sz) =>
      boxAt(
        wide,
        height,
        wide,
        ACADEMY_TRIM,
        x + sx * (width / 2 + 0.03 - wide / 2),
        foot + height / 2,
        z + sz * (depth / 2 + 0.03 - wide / 2),
        { m: STONE },
      ),
    ),
  );
}

// Little roofs

/** Its ridge runs along z. */
export function smallGableRoof(
  width: number,
  depth: number,
  rise: number,
  eave: number,
  fill: number,
): BufferGeometry[] {
  // For width 1 and rise 0.28 the half is 0.5, the pitch about 29 degrees and the slope 0.573 +
  // 0.06 = 0.633. The extra length carries the slabs past ridge and eave.
  const half = width / 2;
  const pitch = Math.atan2(rise, half);
  const slope = Math.hypot(rise, half) + 0.06;
  const parts = [
    prismPart([[0.04 - half, 0], [half - 0.04, 0], [0, rise - 0.03]], depth - 0.04, fill, { y: eave, m: STONE }), // biome-ignore format: a gable
    boxAt(0.08, 0.08, depth + 0.04, ACADEMY_RIDGE, 0, eave + rise + 0.01, 0, { rz: Math.PI / 4 }),
  ];
  for (const side of [-1, 1]) {
    // Each slab is centred halfway up its slope and lifted by 0.03, half its thickness, so that it
    // lies on the gable and does not sink into it. The sign of `rz` makes both sides fall away
    // from the ridge.
    const [x, y, rz] = [(side * half) / 2, eave + rise / 2 + 0.03, -side * pitch];
    parts.push(boxAt(slope, 0.06, depth, jitterColor(ACADEMY_SLATE, side, 0.06), x, y, 0, { rz, m: SLATE }));
    for (const end of [-1, 1])
      parts.push(boxAt(slope, 0.08, 0.04, ACADEMY_TIMBER, x, y, end * (depth / 2 + 0.01), { rz, m: PLANK }));
  }
  return parts;
}

/** Looks out of a roof along +x; the body reaches back into it. */
export function roofDormer(x: number, z: number, y: number): BufferGeometry[] {
  return placeParts(
    [
      boxAt(0.5, 0.5, 0.46, ACADEMY_WALL, -0.25, 0.25, 0, { m: STONE }),
      ...placeParts(academyWindow(0.18, 0.24, false), { y: 0.36 }),
      ...placeParts(smallGableRoof(0.6, 0.64, 0.24, 0.5, ACADEMY_TRIM), { x: -0.24, ry: RIGHT_ANGLE }),
    ],
    { x, y, z },
  );
}

/** Rides on a ridge that runs along x. */
export function bellCote(x: number, y0: number): BufferGeometry[] {
  // Heights stack from the base: a block to 0.16, posts to 0.68, where the little roof has its
  // eave, and the finial at 1. The axle lies along z, from post to post.
  const bell = 0xc8963a;
  return placeParts(
    [
      boxAt(0.34, 0.16, 0.66, ACADEMY_TRIM, 0, 0.08, 0, { m: STONE }),
      ...[-0.24, 0.24].map((z) => boxAt(0.24, 0.52, 0.13, ACADEMY_WALL, 0, 0.42, z, { m: STONE })),
      drumAt(0.012, 0.012, 0.4, 4, IRON_COLOR, 0, 0.62, 0, { rx: RIGHT_ANGLE }),
      coneAt(0.14, 0.24, 8, bell, 0, 0.45, 0),
      coloredMesh(domePrim(0.06), bell, { y: 0.53 }),
      ...smallGableRoof(0.46, 0.76, 0.3, 0.68, ACADEMY_TRIM),
      ...roofFinial(0, 1, 0, ACADEMY_TIMBER, 0.7),
    ],
    { x, y: y0 },
  );
}

// Towers

/** Eight sides, one of them toward +x. */
const octagon = (top: number, bottom: number, tall: number, color: number, x: number, y: number, z: number) =>
  flatNormals(drumAt(top, bottom, tall, 8, color, x, y, z, { ry: EIGHTH, m: STONE }));

/** Round stairs under a tall spire. */
export function stairTower(x: number, z: number, r: number, height: number, dark: boolean): BufferGeometry[] {
  // The roof gets the same eighth turn as the shaft; without it the eight roof faces would sit
  // askew over the walls.
  const parts = [
    octagon(r + 0.08, r + 0.1, 0.4, ACADEMY_FOOTING, x, 0.2, z),
    octagon(r, r, height, jitterColor(ACADEMY_WALL, 13, 0.03), x, height / 2, z),
    octagon(r + 0.06, r + 0.06, 0.1, ACADEMY_TRIM, x, 0.55 * height, z),
    octagon(r + 0.12, r + 0.04, 0.18, ACADEMY_TRIM, x, height + 0.02, z),
    ...pyramidRoof(2 * r, 2 * r, 2, height + 0.08, ACADEMY_SLATE, {
      x,
      z,
      sides: 8,
      rows: 5,
      m: SLATE,
      over: 0.1,
      ry: EIGHTH,
    }),
    ...roofFinial(x, height + 2, z, dark ? GOLD_COLOR : ACADEMY_TIMBER, 1.2),
  ];
  // Turned from the front toward the left.
  for (const [turn, share, size] of [
    [0, 0.32, 0.6],
    [-RIGHT_ANGLE, 0.32, 0.6],
    [Math.PI / 4, 0.78, 0.5],
    [-Math.PI / 4, 0.78, 0.5],
  ] as const) {
    // biome-ignore format: the windows
    const at = { x: x + 0.93 * r * Math.cos(turn), y: share * height, z: z - 0.93 * r * Math.sin(turn), ry: turn };
    parts.push(...placeParts(academyWindow(0.2, size, false), at));
  }
  // The windows placed above stand at 0.93r, just outside the flat sides at 0.924r, and their
  // turns are multiples of 45 degrees so that each meets a side squarely. The minus on sine
  // matches a positive turn about y, which swings +x toward -z.
  return parts;
}

/** A drum under a slit dome; the telescope looks out of it toward the azimuth, from +x toward +z. */
export function observatoryTop(
  x: number,
  z: number,
  y0: number,
  azimuth: number,
  lantern: boolean,
  dark: boolean,
): BufferGeometry[] {
  // Built around the origin and moved at the end. Heights are chained: gallery floor to 0.18, drum
  // wall to 0.95, trim to 1.07, a timber ring to 1.12, and the dome set at 1.11.
  const parts = [
    octagon(0.88, 0.74, 0.18, ACADEMY_TRIM, 0, 0.09, 0),
    coloredMesh(new TorusGeometry(0.84, 0.024, 3, 8).rotateX(RIGHT_ANGLE), BRASS_COLOR, { y: 0.5, ry: EIGHTH }),
    octagon(0.62, 0.62, 0.95, ACADEMY_WALL, 0, 0.475, 0),
    octagon(0.72, 0.66, 0.12, ACADEMY_TRIM, 0, 1.01, 0),
    drumAt(0.68, 0.7, 0.06, 16, ACADEMY_TIMBER, 0, 1.09, 0),
  ];
  for (let k = 0; k < 8; k++) {
    // Rail posts and wall strips stand on the octagon's corners, an eighth off the axes; the posts
    // run from the floor at 0.18 up to the rail at 0.5.
    const angle = EIGHTH + (k * Math.PI) / 4;
    const [cos, sin] = [Math.cos(angle), Math.sin(angle)];
    parts.push(
      boxAt(0.035, 0.32, 0.035, BRASS_COLOR, 0.83 * cos, 0.34, 0.83 * sin, { ry: -angle }),
      boxAt(0.09, 0.95, 0.09, ACADEMY_TRIM, 0.6 * cos, 0.475, 0.6 * sin, { ry: -angle, m: STONE }),
    );
  }
  for (let k = 0; k < 4; k++) {
    const angle = k * RIGHT_ANGLE;
    const at = { x: 0.57 * Math.cos(angle), y: 0.52, z: 0.57 * Math.sin(angle), ry: -angle };
    parts.push(...placeParts(academyWindow(0.2, 0.44, false), at));
  }
  // The angle is negated because a positive turn about y would carry the slit toward -z. The dome
  // tops out at 1.11 + 0.64 = 1.75, so lantern or finial at 1.72 starts a little inside it.
  parts.push(
    ...placeParts(slitDome(dark), { y: 1.11, ry: -azimuth }),
    ...placeParts(lantern ? domeLantern(dark) : roofFinial(0, 0.01, 0, ACADEMY_TIMBER, 1), { y: 1.72 }),
  );
  return placeParts(parts, { x, y: y0, z });
}

/** Open toward +x. */
function slitDome(dark: boolean): BufferGeometry[] {
  const slit = 0.25;
  // The sphere's angle of pi points to +x, so starting at pi + slit and stopping short by twice
  // the slit leaves 0.5 radians open there. The smaller dark dome inside closes the view through
  // the gap.
  const shell = new SphereGeometry(0.64, 16, 6, Math.PI + slit, Math.PI * 2 - 2 * slit, 0, RIGHT_ANGLE);
  // A quarter torus rises from +x to the top, and the negated turn brings it to the wanted angle
  // toward +z.
  const rib = (radius: number, tube: number, color: number, angle: number) =>
    coloredMesh(new TorusGeometry(radius, tube, 3, 8, RIGHT_ANGLE), color, { ry: -angle });
  const parts = [
    coloredMesh(shell, ACADEMY_RIDGE),
    coloredMesh(new SphereGeometry(0.58, 10, 4, 0, Math.PI * 2, 0, RIGHT_ANGLE), 0x1e2430),
    ...[-slit, slit].map((angle) => rib(0.65, 0.03, ACADEMY_TIMBER, angle)),
    ...placeParts(telescopeTube(), { y: 0.12, rz: 0.62 - RIGHT_ANGLE }),
    boxAt(0.2, 0.22, 0.16, IRON_COLOR, 0, 0.02, 0),
  ];
  const sector = (Math.PI * 2 - 2 * slit) / 6;
  // Six equal sectors fill the closed part. Ribs 0 and 6 would fall on the slit's edges, where
  // timber ribs already stand, so only the five between are made.
  for (let k = 1; k < 6; k++)
    parts.push(rib(0.645, dark ? 0.026 : 0.02, dark ? GOLD_COLOR : ACADEMY_DOME_RIB, slit + k * sector));
  return parts;
}

function domeLantern(dark: boolean): BufferGeometry[] {
  // The posts stand on the base at 0.06 and end at 0.32, exactly where the cap begins.
  const parts = [
    drumAt(0.16, 0.2, 0.06, 8, ACADEMY_TIMBER, 0, 0.03, 0),
    drumAt(0.1, 0.1, 0.24, 8, 0xffe48a, 0, 0.18, 0, { m: GLASS }),
    coneAt(0.2, 0.24, 8, ACADEMY_RIDGE, 0, 0.44, 0),
    ...roofFinial(0, 0.52, 0, GOLD_COLOR, 0.8),
  ];
  for (let k = 0; k < 6; k++) {
    const angle = (k * Math.PI) / 3;
    const post = dark ? GOLD_COLOR : BRASS_COLOR;
    parts.push(boxAt(0.035, 0.26, 0.035, post, 0.13 * Math.cos(angle), 0.19, 0.13 * Math.sin(angle)));
  }
  return parts;
}

/** Spikes with a ball, along a ridge over z. */
export function ridgePinnacles(x: number, y: number, dark: boolean): BufferGeometry[] {
  // The positions suit a ridge centred on z = 0 and longer than 3.4. Each ball spans 0.08 to 0.16
  // above the spike's centre and so hides the tip at 0.1.
  return [-1.7, -1.13, 1.13, 1.7].flatMap((z) => [
    coneAt(0.05, 0.2, 4, dark ? GOLD_COLOR : ACADEMY_TIMBER, x, y, z, { ry: Math.PI / 4 }),
    coloredMesh(spherePrim(0.04, 5, 4), dark ? ACADEMY_GILT : ACADEMY_RIDGE, { x, y: y + 0.12, z }),
  ]);
}

/**
 * `y` is the centre of the globe. Foot and cap each reach 0.03 into its radius of 0.13, so the
 * three pieces hold together.
 */
export const lampGlobe = (y: number): BufferGeometry[] => [
  drumAt(0.05, 0.08, 0.12, 6, IRON_COLOR, 0, y - 0.16, 0),
  ballAt(0.13, 0xffd878, 0, y, 0, { m: GLASS }),
  coneAt(0.1, 0.12, 6, IRON_COLOR, 0, y + 0.16, 0),
];
