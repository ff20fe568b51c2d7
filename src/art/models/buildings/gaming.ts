/*
 * Builds gaming-themed building parts as arrays of coloured three.js geometries, which callers
 * place or join themselves. The small upright pieces face +x, with their depth along x, so that a
 * placement can turn them to a wall. The larger pieces stand on y, and their heights are stacked
 * by hand, each layer starting where the one below ends. Pieces are reused inside one another: the
 * suit symbols go onto the medallion and the cards, and the wheel goes onto the counter of the
 * booth. The functions share only constant tables, so they can be called in any order.
 */
import { type BufferGeometry, ConeGeometry, SphereGeometry, TorusGeometry } from 'three';
import { DETAIL_MAT } from '../detail';
import { coloredMesh, type Placement, placeParts, RIGHT_ANGLE, SIDES } from '../kit';
import {
  HALL_BLACK,
  HALL_FELT,
  HALL_GOLD,
  HALL_LEAD,
  HALL_MARBLE,
  HALL_PLASTER,
  HALL_RIM,
  HALL_VELVET,
} from './casinocolors';
import { TIMBER_COLOR, WOOD_COLOR } from './kit/color';
import { ballAt, boxAt, coneAt, drumAt } from './kit/forms';
import { roofFinial } from './kit/roofs';
import { ringSet } from './towerdeck';

/** What people play with. */

const { CLOTH, MARBLE, PLANK } = DETAIL_MAT;
const RED = 0xc81e2a;

// Dice

const CORNERS = [[-1, -1], [1, 1], [-1, 1], [1, -1]] as const; // biome-ignore format: four pips
const PIPS: readonly (readonly (readonly [number, number])[])[] = [
  [[0, 0]],
  CORNERS.slice(0, 2),
  [[0, 0], ...CORNERS.slice(0, 2)],
  CORNERS,
  [[0, 0], ...CORNERS],
  [...CORNERS, [-1, 0], [1, 0]],
]; // biome-ignore format: six faces
/** How the face that looks along +x is turned to the six sides, so that opposite ones sum to seven. */
const FACES: readonly Placement[] = [
  { rz: RIGHT_ANGLE }, {}, { ry: -RIGHT_ANGLE }, { ry: RIGHT_ANGLE }, { ry: Math.PI }, { rz: -RIGHT_ANGLE },
]; // biome-ignore format: six faces

/** Centred on the origin, turned about x and then about z. */
export function dieParts(size: number, rx: number, rz: number): BufferGeometry[] {
  const parts = [boxAt(size, size, size, 0xf6f0e2, 0, 0, 0, { m: MARBLE })];
  // The index into PIPS is also the index into FACES, so both lists must keep the same order.
  // Entry 0 (one pip) is turned up to +y and entry 5 (six pips) down to -y; entries 1 and 4 take
  // +x and -x, which makes 2 + 5 = 7.
  for (const [face, pips] of PIPS.entries()) {
    // Pips are laid out once on the +x face and then turned with it. The outermost reach 0.27 +
    // 0.09 = 0.36 of the size from the middle, inside the edge at 0.5, and sx flattens them to low
    // bumps.
    const dots = pips.map(([y, z]) =>
      coloredMesh(new SphereGeometry(0.09 * size, 6, 3), face === 0 ? 0xc8202a : HALL_BLACK, {
        x: size / 2,
        y: 0.27 * size * y,
        z: 0.27 * size * z,
        sx: 0.3,
      }),
    );
    parts.push(...placeParts(dots, FACES[face] ?? {}));
  }
  // Two nested placements fix the order of the turns; swapping them would leave the die lying
  // differently.
  return placeParts(placeParts(parts, { rx }), { rz });
}

// Cards

type Suit = 'heart' | 'diamond' | 'spade' | 'club';

/** Faces +x, centred on the origin. */
export function suitSymbol(suit: Suit, t: number, red = RED, dark = HALL_BLACK): BufferGeometry[] {
  // Radii and offsets are shares of t, so the symbol grows evenly with it; sx halves the depth to
  // keep it flat against its backing.
  const ball = (r: number, y: number, z: number, color: number) => ballAt(r * t, color, 0, y * t, z * t, { sx: 0.5 });
  const cone = (r: number, h: number, y: number, color: number, sides: number, down = false) =>
    coneAt(r * t, h * t, sides, color, 0, y * t, 0, { sx: 0.5, ...(down && { rx: Math.PI }) });
  if (suit === 'heart')
    return [...SIDES.map((z) => ball(0.1, 0.05, 0.07 * z, red)), cone(0.142, 0.22, -0.08, red, 8, true)];
  // A square turned by 45 degrees: its corners reach 0.1 * t * √2, about 0.141 * t. The thickness
  // of 0.04 does not grow with t.
  if (suit === 'diamond') return [boxAt(0.04, 0.2 * t, 0.2 * t, red, 0, 0, 0, { rx: Math.PI / 4 })];
  if (suit === 'spade') {
    return [
      ...SIDES.map((z) => ball(0.1, -0.03, 0.07 * z, dark)),
      cone(0.142, 0.22, 0.1, dark, 8),
      cone(0.06, 0.12, -0.14, dark, 6),
    ];
  }
  return [
    ball(0.085, 0.08, 0, dark),
    ...SIDES.map((z) => ball(0.085, -0.03, 0.09 * z, dark)),
    cone(0.06, 0.14, -0.13, dark, 6),
  ];
}

/**
 * A cylinder stands along y, so the turn about z lays its axis along x and its top looks toward
 * +x; x is the middle of the thickness.
 */
const disc = (r: number, thick: number, color: number, x: number, m = 0): BufferGeometry =>
  drumAt(r, r, thick, 20, color, x, 0, 0, { rz: -RIGHT_ANGLE, m });
const rim = (r: number, tube: number, color: number, x: number): BufferGeometry =>
  coloredMesh(new TorusGeometry(r, tube, 5, 20).rotateY(RIGHT_ANGLE), color, { x });

export function spadeMedallion(r: number): BufferGeometry[] {
  // The layers rise along x from a flat back at 0: plaster up to 0.08, marble from 0.07 to 0.11,
  // then the spade around 0.12. These depths are fixed, and only the radii follow r.
  return [
    disc(r, 0.08, HALL_PLASTER, 0.04),
    rim(r, 0.03, HALL_GOLD, 0.05),
    disc(0.62 * r, 0.04, HALL_MARBLE, 0.09, MARBLE),
    rim(0.62 * r, 0.018, HALL_VELVET, 0.11),
    ...placeParts(suitSymbol('spade', 2.1 * r), { x: 0.12 }),
    ...[0, 1, 2, 3, 4, 5].map((k) => {
      const angle = (k * Math.PI) / 3;
      const [y, z] = [0.82 * r * Math.sin(angle), 0.82 * r * Math.cos(angle)];
      // The turn of RIGHT_ANGLE - angle points each block's 0.2 * r side outward. Centred at 0.82
      // * r it covers 0.72 to 0.92 of the radius, between the marble disc and the outer edge.
      return boxAt(0.04, 0.2 * r, 0.26 * r, HALL_MARBLE, 0.085, y, z, { rx: RIGHT_ANGLE - angle });
    }),
  ];
}

/** Three cards that stand fanned out. */
export function cardFan(s: number): BufferGeometry[] {
  const card = (suit: Suit, tilt: number, x: number) => {
    const mark = suit === 'spade' ? HALL_BLACK : RED;
    const corner = (y: number, z: number) =>
      boxAt(0.034, 0.07 * s, 0.07 * s, mark, 0, y * s, z * s, { rx: Math.PI / 4 });
    // A card stands with its lower edge on the origin, so the tilt swings it about that edge and
    // the three fan out from one point. The different x offsets keep them from lying in the same
    // plane.
    return placeParts(
      [
        boxAt(0.03, 0.72 * s, 0.5 * s, HALL_LEAD, 0, 0.36 * s, 0),
        boxAt(0.032, 0.64 * s, 0.42 * s, 0xe8dcc0, 0, 0.36 * s, 0),
        ...placeParts(suitSymbol(suit, 0.95 * s), { x: 0.025, y: 0.38 * s }),
        corner(0.64, -0.17),
        corner(0.08, 0.17),
      ],
      { rx: tilt, x },
    );
  };
  return [...card('heart', 0.45, 0), ...card('diamond', -0.45, 0.02), ...card('spade', 0, 0.05)];
}

// Wheels and tables

export function rouletteWheel(r: number, base: number, small = false): BufferGeometry[] {
  // The base is the underside of the wheel. The small form has a thinner bowl and a lower cone,
  // and gets an extra ring around its edge.
  const thick = small ? 0.045 : 0.07;
  const cone = small ? 0.26 : 0.45;
  const parts = [
    drumAt(r, 1.06 * r, thick, 16, 0x4a2418, 0, base + thick / 2, 0),
    drumAt(0.9 * r, 0.9 * r, 0.02, 16, HALL_GOLD, 0, base + 0.07, 0),
    coneAt(0.26 * r, cone * r, 8, HALL_GOLD, 0, base + (small ? 0.13 : 0.18), 0),
    ballAt(0.09 * r, 0xffffff, 0.75 * r, base + 0.11, 0.2 * r),
  ];
  if (small)
    parts.push(
      coloredMesh(new TorusGeometry(1.05 * r, 0.026, 5, 20).rotateX(RIGHT_ANGLE), HALL_RIM, { y: base + 0.05 }),
    );
  // Twelve pockets stand 30 degrees apart. The count must stay even, or the first and last would
  // share a colour.
  for (let k = 0; k < 12; k++) {
    const pocket = boxAt(0.5 * r, 0.014, 0.24 * r, k % 2 ? 0xc8202a : HALL_BLACK, 0, 0, 0);
    parts.push(...ringSet([pocket], (k * Math.PI) / 6, 0.58 * r, base + 0.085));
  }
  return parts;
}

const CHIPS = [0xd0202a, 0x2a4ac8, 0xf0f0e8] as const;

export function cardTable(): BufferGeometry[] {
  const parts = [
    drumAt(0.06, 0.12, 0.55, 8, TIMBER_COLOR, 0, 0.28, 0),
    drumAt(0.4, 0.4, 0.04, 14, WOOD_COLOR, 0, 0.55, 0, { m: PLANK }),
    drumAt(0.37, 0.37, 0.05, 14, HALL_FELT, 0, 0.58, 0, { m: CLOTH }),
  ];
  for (let k = 0; k < 4; k++) {
    const angle = Math.PI / 4 + k * RIGHT_ANGLE;
    parts.push(
      ...ringSet([boxAt(0.24, 0.06, 0.24, HALL_PLASTER, 0, 0, 0, { m: CLOTH })], angle, 0.56, 0.32),
      ...ringSet([boxAt(0.05, 0.3, 0.22, HALL_PLASTER, 0, 0, 0, { m: CLOTH })], angle, 0.68, 0.48),
      ...ringSet([drumAt(0.025, 0.025, 0.3, 5, HALL_BLACK, 0, 0, 0)], angle, 0.56, 0.15),
      ...ringSet([boxAt(0.1, 0.008, 0.07, 0xf4ecd8, 0, 0, 0)], angle, 0.22, 0.612),
    );
    // Stacks hold 2, 3, 4 and again 2 chips for k from 0 to 3. A step of 0.022 for chips 0.02
    // thick leaves a thin line between them.
    const chips = Array.from({ length: 2 + (k % 3) }, (_, j) =>
      drumAt(0.035, 0.035, 0.02, 7, CHIPS[k % 3] ?? CHIPS[0], 0, 0.022 * j, 0),
    );
    // The lowest chip is centred at 0.615, so its underside meets the top of the felt at 0.605.
    parts.push(...ringSet(chips, angle + 0.5, 0.27, 0.615));
  }
  return parts;
}

/** A wheel of fortune under a striped tent. */
export function fortuneBooth(): BufferGeometry[] {
  // One radial segment makes each wedge a single flat side of an eighth of a turn. Eight close the
  // cone, and separate meshes let the stripes alternate.
  const wedge = (k: number) =>
    coloredMesh(
      new ConeGeometry(0.84, 0.42, 1, 1, false, (k * Math.PI) / 4 + RIGHT_ANGLE, Math.PI / 4),
      k % 2 ? HALL_MARBLE : HALL_VELVET,
      { y: 1.72, m: CLOTH },
    );
  // The posts end at about 1.505, inside the cloth band from 1.44 to 1.52, which also covers the
  // foot of the cone at 1.51.
  return [
    boxAt(0.7, 0.5, 0.56, 0x4a2418, 0, 0.3, 0, { m: PLANK }),
    boxAt(0.78, 0.05, 0.64, HALL_FELT, 0, 0.57, 0, { m: CLOTH }),
    ...rouletteWheel(0.26, 0.6),
    ...SIDES.flatMap((a) => SIDES.map((b) => drumAt(0.03, 0.035, 1.45, 6, HALL_BLACK, 0.5 * a, 0.78, 0.45 * b))),
    ...[0, 1, 2, 3, 4, 5, 6, 7].map(wedge),
    drumAt(0.84, 0.84, 0.08, 8, HALL_VELVET, 0, 1.48, 0, { m: CLOTH }),
    ...roofFinial(0, 1.9, 0, HALL_GOLD, 0.45),
  ];
}
