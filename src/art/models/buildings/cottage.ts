/*
 * Turns a plain description of a cottage into a list of coloured parts. Walls, roof, openings and
 * chimney are made around the origin with the street front toward +x, and the whole is moved to
 * its plot at the end. Windows, doors and gable timbers are each modelled facing +x and then
 * mounted on one of the four sides, so they need no knowledge of the house. The roof maker works
 * with its ridge along z; it is turned for houses whose gable faces the street, and used again in
 * small for the dormer.
 */
import type { BufferGeometry } from 'three';
import { DETAIL_MAT } from '../detail';
import { boxPrim, coloredMesh, cylinderPrim, placeParts, RIGHT_ANGLE, spherePrim } from '../kit';
import { GLASS_COLOR, jitterColor, shadeColor } from './kit/color';
import { mountOnFace, type Side } from './kit/place';
import { prismPart } from './kit/solids';
import { chimneySmoke } from './kit/walls';

/** One cottage, built from what it says about itself; a house plot holds up to three. */

type CottageRoofKind = 'tile' | 'thatch' | 'slate';

interface Cottage {
  /** Middle of the footprint. */
  readonly x: number;
  readonly z: number;
  /** Footprint along x and along z. */
  readonly W: number;
  /**
   * With `ridgeX` this becomes the span of the roof and W its length.
   */
  readonly D: number;
  /** Height of the walls, and of the roof above them. */
  readonly h: number;
  readonly rh: number;
  /**
   * Chooses the roof's colours and material, the thickness of its courses and how its ridge and
   * edges are finished.
   */
  readonly kind: CottageRoofKind;
  /** Picks the colours. */
  readonly pal: number;
  /** A stone ground floor under a timber frame. */
  readonly timber?: boolean;
  /**
   * Used only while the ridge runs along z; with `ridgeX` it has no effect.
   */
  readonly dormer?: boolean;
  /** A chimney outside the wall on that side of z; through the roof when 0. */
  readonly chim: -1 | 0 | 1;
  readonly smoke?: boolean;
  /** The gable looks to the street. */
  readonly ridgeX?: boolean;
}

const { FIELD, GLASS, PLANK, PLASTER, SLATE, STONE, THATCH, TILE } = DETAIL_MAT;

/**
 * One `pal` indexes walls, shutters, doors and roofs, and each list wraps by its own length: 6
 * takes the third wall colour but the first roof colour. Lists of equal length move in step, so
 * wall, shutter and door colours come in fixed sets.
 */
const COTTAGE_WALLS = [0xeadcc0, 0xe0cda6, 0xecdcca, 0xd9d0bd] as const;
const COTTAGE_ROOFS: Readonly<Record<CottageRoofKind, readonly [number, number]>> = {
  tile: [0xb2502f, 0x98432f],
  thatch: [0xc29c58, 0xb08a4a],
  slate: [0x5a6478, 0x667084],
};
const COTTAGE_SHUTTERS = [0x3e6c88, 0x8a3c30, 0x4c7a4a, 0x9a6a34] as const;
const COTTAGE_DOORS = [0x7a4426, 0x3e5a72, 0x6a3a2a, 0x4a6a3a] as const;
const COTTAGE_TIMBER = 0x5e4028;
const COTTAGE_PLINTH = 0x8f887a;
const WINDOW_FRAME = 0xf0e6d2;
const FLOWERS = [0xe8384a, 0xffd040, 0xff7ab0, 0xffffff] as const;

const ROOF_MAT: Readonly<Record<CottageRoofKind, number>> = { tile: TILE, thatch: THATCH, slate: SLATE };

/**
 * Wraps round the list, so 6 in a list of four gives entry 2. It expects a whole number from 0 up;
 * anything else finds no entry and yields white.
 */
const pick = (colors: readonly number[], index: number): number => colors[index % colors.length] ?? 0xffffff;

/** The ridge runs along z; few, broad courses, since a city has many cottages. */
function cottageRoof(
  span: number,
  length: number,
  rise: number,
  eave: number,
  color: number,
  kind: CottageRoofKind,
  gable: number,
  over = 0.22,
): BufferGeometry[] {
  // Works in the cross-section: x across the ridge, y up. For span 2 and rise 1 the pitch is 45
  // degrees and the slope, with the overhang of 0.22, about 1.73 long. Tiles then get three
  // courses of about 0.58 each.
  const half = span / 2;
  const pitch = Math.atan2(rise, half);
  const slope = (half + over) / Math.cos(pitch);
  const full = length + 1.2 * over;
  const thatch = kind === 'thatch';
  // The length of a course is fitted to the slope, not the other way round, so the courses always
  // end at the eave. Two is the least, or a small roof such as the dormer's would show no step.
  const courses = Math.max(2, Math.round(slope / (thatch ? 0.55 : 0.5)));
  const course = slope / courses;
  const thick = thatch ? 0.2 : 0.08;
  const m = ROOF_MAT[kind];
  const parts = [prismPart([[-half, 0], [half, 0], [0, rise]], length, gable, { y: eave, m: PLASTER })]; // biome-ignore format: a triangle
  for (const e of [-1, 1]) {
    // Gives a point `down` the slope from the ridge and `off` its surface at a right angle; `e`
    // mirrors it to the other side. Courses, eave rolls and barge boards are all set with it, so
    // they follow any pitch.
    const on = (down: number, off: number) => ({
      x: e * (Math.cos(pitch) * down + Math.sin(pitch) * off),
      y: eave + rise - Math.sin(pitch) * down + Math.cos(pitch) * off,
    });
    // Each board is 1.3 courses long and lies slightly flatter than the roof, so its lower edge
    // lifts over the next one and casts a step.
    for (let n = 0; n < courses; n++) {
      const shade = jitterColor(color, 13 * n + 5 * e + 7 * length, 0.08);
      const rz = -e * (pitch - (thatch ? 0.05 : 0.07));
      parts.push(
        coloredMesh(boxPrim(1.3 * course, thick, full), shade, { ...on((n + 0.55) * course, thick / 2), rz, m }),
      );
    }
    if (thatch) {
      // Cylinders stand along y; the quarter turn lays this one along the eave, where it rounds
      // off the thick edge of the thatch.
      const roll = cylinderPrim(0.14, 0.14, full + 0.04, 6).rotateX(RIGHT_ANGLE);
      parts.push(coloredMesh(roll, shadeColor(color, 0.9), { ...on(slope + 0.02, 0.06), m }));
    } else {
      for (const end of [-1, 1]) {
        const barge = boxPrim(slope + 0.06, 0.13, 0.07);
        const at = { ...on(slope / 2, 0.06), z: end * (full / 2 + 0.02), rz: -e * pitch, m: PLANK };
        parts.push(coloredMesh(barge, COTTAGE_TIMBER, at));
      }
    }
  }
  // The cap covers the gap where the two slopes meet: a wide flattened roll on thatch, a thin one
  // on tile, and on slate a square bar turned 45 degrees so that one edge points up.
  const top = eave + rise;
  const roll = (radius: number, long: number, sides: number) =>
    cylinderPrim(radius, radius, long, sides).rotateX(RIGHT_ANGLE);
  if (thatch) parts.push(coloredMesh(roll(0.19, full + 0.1, 8), shadeColor(color, 0.78), { y: top + 0.1, sx: 1.3, m }));
  else if (kind === 'tile')
    parts.push(coloredMesh(roll(0.09, full + 0.08, 6), shadeColor(color, 0.8), { y: top + 0.06, m }));
  else
    parts.push(
      coloredMesh(boxPrim(0.2, 0.2, full + 0.06), shadeColor(color, 0.78), { y: top - 0.01, rz: Math.PI / 4, m }),
    );
  return parts;
}

/** Faces +x around its middle. */
function cottageWindow(w: number, h: number, shutter?: number, flowers = false): BufferGeometry[] {
  // The layers step outward, frame to 0.045, glass to 0.06 and bar to 0.08, so none shares a front
  // plane with another. The frame's back sinks 0.005 into the wall.
  const parts = [
    coloredMesh(boxPrim(0.05, h + 0.1, w + 0.1), WINDOW_FRAME, { x: 0.02, m: PLANK }),
    coloredMesh(boxPrim(0.04, h, w), GLASS_COLOR, { x: 0.04, m: GLASS }),
    coloredMesh(boxPrim(0.03, h, 0.035), WINDOW_FRAME, { x: 0.065 }),
    coloredMesh(boxPrim(0.12, 0.05, w + 0.18), 0xb8ae9a, { x: 0.06, y: -h / 2 - 0.06, m: STONE }),
  ];
  if (shutter !== undefined) {
    for (const side of [-1, 1]) {
      // Each shutter is nearly half the window's width and starts 0.06 beyond the opening, just
      // clear of the frame.
      const at = { x: 0.03, z: side * (w / 2 + 0.06 + 0.24 * w), m: PLANK };
      parts.push(coloredMesh(boxPrim(0.035, h + 0.04, 0.48 * w), jitterColor(shutter, 3 * side, 0.06), at));
    }
  }
  if (flowers) {
    // 0.18 is the width of the ball before stretching, so the greenery becomes as long as its box:
    // a window 0.42 wide gives 0.54 / 0.18 = 3.
    const green = { x: 0.13, y: -h / 2 - 0.06, sy: 0.8, sz: (w + 0.12) / 0.18 };
    parts.push(
      coloredMesh(boxPrim(0.15, 0.12, w + 0.12), 0x7a4a2a, { x: 0.12, y: -h / 2 - 0.15, m: PLANK }),
      coloredMesh(spherePrim(0.09, 8, 5), 0x4e8e3c, green),
      ...[0, 1, 2].map((i) =>
        coloredMesh(spherePrim(0.045, 5, 4), pick(FLOWERS, i + Math.round(10 * w)), {
          x: 0.19,
          y: -h / 2 - 0.02,
          z: (i - 1) * 0.34 * w,
        }),
      ),
    );
  }
  return parts;
}

/** Stands on the ground facing +x. */
function cottageDoor(w: number, h: number, color: number, canopy?: number): BufferGeometry[] {
  // Like the window it is layered outward from the wall, but its origin is at the ground, so it is
  // mounted at height 0.
  const parts = [
    coloredMesh(boxPrim(0.07, h + 0.1, w + 0.16), COTTAGE_TIMBER, { x: 0.02, y: (h + 0.1) / 2, m: PLANK }),
    coloredMesh(boxPrim(0.08, h, w), color, { x: 0.05, y: h / 2, m: PLANK }),
    coloredMesh(boxPrim(0.09, 0.05, 0.9 * w), shadeColor(color, 0.55), { x: 0.05, y: 0.72 * h }),
    coloredMesh(boxPrim(0.05, 0.06, 0.06), 0xc8a040, { x: 0.1, y: 0.48 * h, z: 0.3 * w }),
    coloredMesh(boxPrim(0.34, 0.1, w + 0.3), 0x8e887c, { x: 0.17, y: 0.05, m: STONE }),
  ];
  if (canopy !== undefined) {
    parts.push(coloredMesh(boxPrim(0.46, 0.06, w + 0.46), canopy, { x: 0.2, y: h + 0.3, rz: -0.32, m: TILE }));
    for (const side of [-1, 1]) {
      const at = { x: 0.14, y: h + 0.13, z: side * (w / 2 + 0.14), rz: 0.6, m: PLANK };
      parts.push(coloredMesh(boxPrim(0.32, 0.06, 0.06), COTTAGE_TIMBER, at));
    }
  }
  return parts;
}

function gableFrame(span: number, eave: number, rise: number, braced: boolean): BufferGeometry[] {
  // The post stops at 0.82 of the rise, because the gable becomes too narrow for it near the
  // ridge.
  const parts = [
    coloredMesh(boxPrim(0.05, 0.82 * rise, 0.09), COTTAGE_TIMBER, { x: 0.025, y: eave + 0.41 * rise, m: PLANK }),
  ];
  if (braced) {
    for (const side of [-1, 1]) {
      const at = { x: 0.025, y: eave + 0.3 * rise, z: side * 0.17 * span, rx: -0.95 * side, m: PLANK };
      parts.push(coloredMesh(boxPrim(0.05, 0.42 * span, 0.08), COTTAGE_TIMBER, at));
    }
  }
  return parts;
}

/** A fire burns where smoke rises; a cold chimney has a clay pot. */
function chimneyTop(x: number, z: number, base: number, height: number, smoke: boolean): BufferGeometry[] {
  // `base` may lie hidden in the roof or on top of an outside stack. The pot is set with or
  // without smoke, and smoke starts at its mouth.
  const top = base + height;
  const stone = 0x8e887c;
  return [
    coloredMesh(boxPrim(0.34, height, 0.34), stone, { x, y: base + height / 2, z, m: FIELD }),
    coloredMesh(boxPrim(0.44, 0.09, 0.44), shadeColor(stone, 0.82), { x, y: top - 0.05, z, m: STONE }),
    coloredMesh(cylinderPrim(0.085, 0.105, 0.2, 7), 0xa8603a, { x, y: top + 0.09, z }),
    ...(smoke ? chimneySmoke(x, top + 0.18, z) : []),
  ];
}

export function cottageParts(cottage: Cottage): BufferGeometry[] {
  const { W, D, h, rh, kind, pal, chim, x, z } = cottage;
  const { timber = false, dormer = false, smoke = false, ridgeX = false } = cottage;
  const [l, u] = [W / 2, D / 2];
  const wall = pick(COTTAGE_WALLS, pal);
  const roof = pick(COTTAGE_ROOFS[kind], pal);
  const shutter = pick(COTTAGE_SHUTTERS, pal);
  // Where the plaster begins: above the stone ground floor or right on the plinth. `h` must be
  // greater than this. With h = 2 and timber, the plaster is 1.15 tall and centred at 1.425.
  const foot = timber ? 0.85 : 0.2;
  const parts = [
    coloredMesh(boxPrim(W + 0.16, 0.2, D + 0.16), COTTAGE_PLINTH, { y: 0.1, m: FIELD }),
    coloredMesh(boxPrim(W, h - foot, D), wall, { y: (h + foot) / 2, m: PLASTER }),
    coloredMesh(boxPrim(W + 0.1, 0.1, D + 0.1), COTTAGE_TIMBER, { y: h - 0.04, m: PLANK }),
  ];
  for (const px of [-l, l]) {
    for (const pz of [-u, u]) {
      const at = { x: px, y: (h + foot) / 2, z: pz, m: PLANK };
      parts.push(coloredMesh(boxPrim(0.12, h - foot, 0.12), COTTAGE_TIMBER, at));
    }
  }
  if (timber) {
    const storey = boxPrim(W + 0.05, foot - 0.2, D + 0.05);
    parts.push(
      coloredMesh(storey, jitterColor(0xaaa292, pal, 0.06), { y: (foot + 0.2) / 2, m: STONE }),
      coloredMesh(boxPrim(W + 0.1, 0.1, D + 0.1), COTTAGE_TIMBER, { y: foot + 0.04, m: PLANK }),
    );
  }
  // The roof is always made with its ridge along z, so for a gable on the street the sides are
  // swapped first and the result is turned by a quarter.
  const [span, length] = ridgeX ? [D, W] : [W, D];
  parts.push(...placeParts(cottageRoof(span, length, rh, h, roof, kind, wall), { ry: ridgeX ? RIGHT_ANGLE : 0 }));

  // Doors and windows.
  const canopy = kind === 'tile' ? roof : shadeColor(COTTAGE_ROOFS.tile[0], 0.9);
  // Door and frame are made by functions, so the two gables of a cottage each get geometry of
  // their own.
  const door = () => cottageDoor(0.56, 1.12, pick(COTTAGE_DOORS, pal), canopy);
  // Height of the middle of a window, not of its lower edge, since windows are modelled around
  // their middle.
  const sill = timber ? 1.3 : 1.05;
  const frame = () => gableFrame(span, h, rh, timber);
  // Front and back lie half of W from the middle, the other two sides half of D.
  const face = (thing: BufferGeometry[], side: Side, offset = 0, height = 0) => {
    parts.push(...mountOnFace(thing, side, side === 'f' || side === 'b' ? l : u, offset, height));
  };
  if (ridgeX) {
    // A front of at least 1.9 has room for a window beside the door, which moves over for it. On a
    // narrower one the door stays central, and the 0 also leaves out that window.
    const aside = D >= 1.9 ? -0.32 : 0;
    face(door(), 'f', aside);
    if (aside) face(cottageWindow(0.4, 0.46, shutter, true), 'f', 0.5, sill);
    face(cottageWindow(0.3, 0.32, shutter), 'f', 0, h + 0.34 * rh);
    face(frame(), 'b');
    // The stack outside a wall leaves the window the half toward the street.
    face(cottageWindow(0.4, 0.44, shutter, true), 'r', chim > 0 ? -0.3 : 0, sill);
    face(cottageWindow(0.38, 0.42), 'l', chim < 0 ? 0.3 : 0, sill);
  } else {
    // The front windows keep the same distance on both sides of the door: 0.6 for D = 2, and never
    // more than 0.85.
    const aside = Math.min(0.85, 0.3 * D);
    face(door(), 'f');
    face(cottageWindow(0.42, 0.48, shutter, true), 'f', aside, sill);
    face(cottageWindow(0.42, 0.48, shutter), 'f', -aside, sill);
    if (timber) {
      for (const pz of [-0.43, 0.43]) {
        const at = { x: l + 0.025, y: (h + foot) / 2, z: pz, m: PLANK };
        parts.push(coloredMesh(boxPrim(0.05, h - foot - 0.1, 0.09), COTTAGE_TIMBER, at));
      }
    }
    face(frame(), 'l');
    face(frame(), 'r');
    face(cottageWindow(0.38, 0.42, shutter), 'r', 0, sill);
    face(cottageWindow(0.38, 0.42, undefined, true), 'b', 0, sill);
    // At l / 2 the slope is half its rise above the walls; the extra 0.12 sinks the dormer's foot
    // into the roof.
    if (dormer) parts.push(...dormerParts(l / 2, h + rh / 2 - 0.12, roof, kind, wall));
  }

  if (chim) {
    const at = { x: ridgeX ? -0.4 * l : -0.1, z: chim * (u + 0.2) };
    // The wide stack ends at 0.35 of the roof's rise and the narrower top adds 0.65 of it plus
    // 0.45, so the masonry ends 0.45 above the ridge at any pitch.
    const stack = h + 0.35 * rh;
    parts.push(
      coloredMesh(boxPrim(0.46, stack, 0.36), 0x8e887c, { ...at, y: stack / 2, m: FIELD }),
      ...chimneyTop(at.x, at.z, stack, 0.65 * rh + 0.45, smoke),
    );
  } else {
    // This chimney starts halfway up the rise, inside the roof, and ends 0.55 above the ridge. It
    // stands a little off the ridge line.
    const [cx, cz] = ridgeX ? [-0.3 * l, 0.25] : [-0.25, 0.45 * u];
    parts.push(...chimneyTop(cx, cz, h + 0.5 * rh, 0.5 * rh + 0.55, smoke));
  }
  return placeParts(parts, { x, z });
}

/** On the front slope: its front at `x`, its foot at `base`, just under the roof there. */
function dormerParts(x: number, base: number, roof: number, kind: CottageRoofKind, wall: number): BufferGeometry[] {
  // The cap's eave is the top of the dormer's 0.45 high wall, and the smaller overhang suits its
  // size. The quarter turn points its gable to the street; the back of the box disappears into the
  // slope.
  const cap = cottageRoof(0.72, 0.7, 0.28, base + 0.45, roof, kind, wall, 0.1);
  return [
    coloredMesh(boxPrim(0.75, 0.45, 0.72), wall, { x: x - 0.375, y: base + 0.225, m: PLASTER }),
    ...placeParts(cap, { x: x - 0.3, ry: RIGHT_ANGLE }),
    ...placeParts(cottageWindow(0.3, 0.28), { x, y: base + 0.25 }),
  ];
}
