/*
 * Models a tower roof as a list of small coloured geometries strung along one curved axis.
 * twistedSpire defines that axis as a function from a height fraction to a point, a radius and a
 * tilt. The slate courses, the sash and the curl at the end read it, and it is returned with the
 * parts so that a caller can place more on the slope; crystalRing takes one such spot, while
 * spireDormer takes plain coordinates. Pieces are shaped and tilted about the origin first and
 * moved last, because a tilt after the move would swing them out of place.
 */
import { type BufferGeometry, Matrix4, TorusGeometry, Vector3 } from 'three';
import { DETAIL_MAT } from '../detail';
import { boxPrim, coloredMesh, cylinderPrim, type Point3, placeParts, RIGHT_ANGLE, spherePrim } from '../kit';
import {
  ALCHEMIST_GLASS,
  ALCHEMIST_GLOW,
  ALCHEMIST_PLASTER,
  ALCHEMIST_SASH,
  ALCHEMIST_SLATE,
  ALCHEMIST_TIMBER,
  CRYSTAL_BLUE,
  CRYSTAL_VIOLET,
} from './alchemistcolors';
import { BRASS_COLOR, GOLD_COLOR, jitterColor, shadeColor } from './kit/color';
import { boxAt, drumAt } from './kit/forms';
import { prismPart } from './kit/solids';
import { crystalShard } from './props';

/** The witch's hat on the tower: it leans, curls over at its tip and wears a sash. */

const { CLOTH, GLASS, PLANK, PLASTER, SLATE } = DETAIL_MAT;

/** Leans what stands along y toward the direction. */
function tiltToward(geometry: BufferGeometry, angle: number, dirX: number, dirZ: number): BufferGeometry {
  // The axis lies flat, at right angles to the direction: for (1, 0) it is -z, and the turn
  // carries +y toward +x. makeRotationAxis expects a unit axis, so (dirX, dirZ) must have length
  // 1. The geometry is changed in place and handed back.
  return geometry.applyMatrix4(new Matrix4().makeRotationAxis(new Vector3(dirZ, 0, -dirX), angle));
}

/** Sets parts that face +x around an upright axis, looking outward; angles run from +x toward +z. */
export function aroundAxis<T extends BufferGeometry[]>(
  parts: T,
  angle: number,
  radius: number,
  height: number,
  cx: number,
  cz: number,
): T {
  // The turn is negated because a positive ry carries +x toward -z. At a quarter turn and radius 2
  // the parts stand at cz + 2 and face +z.
  return placeParts(parts, {
    x: cx + radius * Math.cos(angle),
    y: height,
    z: cz + radius * Math.sin(angle),
    ry: -angle,
  });
}

/** A porthole that faces +x. */
export function roundPane(r: number, ring = ALCHEMIST_TIMBER, glass = ALCHEMIST_GLASS): BufferGeometry[] {
  // The ring's inner edge lies at r + 0.025 - 0.035 = r - 0.01, so it laps over the rim of the
  // glass and hides the edge.
  return [
    drumAt(r, r, 0.04, 8, glass, 0.01, 0, 0, { rz: RIGHT_ANGLE, m: GLASS }),
    coloredMesh(new TorusGeometry(r + 0.025, 0.035, 3, 8).rotateY(RIGHT_ANGLE), ring, { x: 0.03 }),
  ];
}

interface SpireSpot {
  readonly at: Point3;
  readonly radius: number;
  /** How far the axis leans there. */
  readonly tilt: number;
}

export interface Spire {
  readonly parts: BufferGeometry[];
  /** The spot on the axis at a fraction of the height. */
  readonly spot: (fraction: number) => SpireSpot;
  /**
   * The highest joint of the curl, which is not its end once the curl bends down.
   */
  readonly tip: Point3;
}

/**
 * Height of the flared band at the eaves. It is taken off the total height, so fraction 0 of the
 * axis lies on top of it.
 */
const EAVE_BAND = 0.26;
/** Where the cone ends and the curl begins. */
const CONE_SHARE = 0.9;

export function twistedSpire(
  x: number,
  y: number,
  z: number,
  baseRadius: number,
  height: number,
  lean: number,
  dirX: number,
  dirZ: number,
  segments: number,
): Spire {
  const foot = 0.72 * baseRadius;
  const rise = height - EAVE_BAND;
  // The sideways offset grows with q to the power 2.2, so the foot stands upright and the bend
  // gathers near the top: halfway up it is about 0.22 of the lean, with the radius at 0.42 of the
  // foot. The tilt is the arctangent of the offset's slope, 2.2 * lean * q^1.2 over the rise; a
  // change to the exponent must be made in both places or the courses no longer follow the axis.
  const spot = (q: number): SpireSpot => {
    const aside = lean * q ** 2.2;
    return {
      at: [x + dirX * aside, y + EAVE_BAND + q * rise, z + dirZ * aside],
      radius: foot * (1 - q) ** 1.25,
      tilt: Math.atan((2.2 * lean * q ** 1.2) / rise),
    };
  };

  const middle = (baseRadius + foot) / 2;
  // The centres 0.275 and 0.725 with a thickness of 0.55 let the two bands span 0 to 0.55 and 0.45
  // to 1 of the eave height. They overlap by a tenth, and the upper one's wider bottom hangs over
  // the lower like a row of slates.
  const band = (top: number, bottom: number, up: number, seed: number) =>
    drumAt(top, bottom, 0.55 * EAVE_BAND, 22, jitterColor(ALCHEMIST_SLATE, seed, 0.05), x, y + up * EAVE_BAND, z, {
      m: SLATE,
    });
  const parts = [
    band(middle, baseRadius + 0.04, 0.275, 1),
    band(foot + 0.03, middle + 0.04, 0.725, 2),
    drumAt(baseRadius + 0.05, baseRadius + 0.05, 0.05, 22, shadeColor(ALCHEMIST_SLATE, 0.5), x, y + 0.01, z),
  ];

  for (let k = 0; k < segments; k++) {
    const from = (k * CONE_SHARE) / segments;
    // A course runs a fifth of a step into the next one, which closes the gaps that the bend would
    // open. With nine segments the first spans 0 to 0.12 and the second starts at 0.1; the last is
    // held at CONE_SHARE, where the curl takes over.
    const to = Math.min(CONE_SHARE, ((k + 1.2) * CONE_SHARE) / segments);
    const { at, tilt } = spot((from + to) / 2);
    const sides = k < segments / 2 ? 18 : 10;
    const open = k < segments - 1;
    const course = cylinderPrim(spot(to).radius, spot(from).radius + 0.035, (to - from) * rise, sides, open);
    parts.push(
      coloredMesh(tiltToward(course, tilt, dirX, dirZ), jitterColor(ALCHEMIST_SLATE, 7 * k + 3, 0.07), {
        x: at[0],
        y: at[1],
        z: at[2],
        m: SLATE,
      }),
    );
  }
  parts.push(...sash(spot, 0.1 * rise));

  const { parts: curl, tip } = spireCurl(spot(CONE_SHARE), dirX, dirZ);
  return { parts: [...parts, ...curl], spot, tip };
}

/** A band of cloth near the foot, closed by a buckle in front. */
function sash(spot: Spire['spot'], width: number): BufferGeometry[] {
  const { at, radius } = spot(0.07);
  const [x, y, z] = at;
  // The fractions 0.02 and 0.12 lie 0.1 apart, matching the width of 0.1 * rise that the caller
  // passes. The cloth is left upright, since at 0.07 the axis has moved aside by just 0.3 percent
  // of the lean.
  const [low, high] = [spot(0.02).radius, spot(0.12).radius];
  // Slope of the cone across the band; turned by it, the buckle lies flat against the cloth with
  // its top nearer the axis.
  const lean = Math.atan((low - high) / width);
  const front = x + radius + 0.085;
  return [
    coloredMesh(cylinderPrim(high + 0.07, low + 0.07, width, 18, true), ALCHEMIST_SASH, { x, y, z, m: CLOTH }),
    boxAt(0.05, width + 0.06, 0.26, GOLD_COLOR, front, y, z, { rz: lean }),
    boxAt(0.06, width - 0.06, 0.13, shadeColor(ALCHEMIST_SLATE, 0.6), front + 0.01, y, z, { rz: lean }),
  ];
}

/** The hat's tip bends over further with every joint and ends in a ball. */
function spireCurl(start: SpireSpot, dirX: number, dirZ: number): { parts: BufferGeometry[]; tip: Point3 } {
  const parts: BufferGeometry[] = [];
  let { at, radius, tilt } = start;
  let tip = at;
  for (let k = 0; k < 5; k++) {
    // The added bends are 0.3, 0.42, 0.54, 0.66 and 0.78, together 2.7 radians, so the later
    // joints point downward.
    tilt += 0.3 + 0.12 * k;
    const next = Math.max(0.016, 0.76 * radius);
    const [x, y, z] = at;
    const along = (far: number): Point3 => [
      x + dirX * Math.sin(tilt) * far,
      y + Math.cos(tilt) * far,
      z + dirZ * Math.sin(tilt) * far,
    ];
    // A tube of 0.23 centred at 0.105 reaches 0.01 past both ends of the 0.21 step, and the ball
    // at its start covers the wedge between two tilts.
    const [mx, my, mz] = along(0.105);
    parts.push(
      coloredMesh(spherePrim(radius, 5, 3), jitterColor(ALCHEMIST_SLATE, k + 30, 0.06), { x, y, z, m: SLATE }),
      coloredMesh(
        tiltToward(cylinderPrim(next, radius, 0.23, 8, true), tilt, dirX, dirZ),
        jitterColor(ALCHEMIST_SLATE, k + 40, 0.06),
        { x: mx, y: my, z: mz, m: SLATE },
      ),
    );
    at = along(0.21);
    radius = next;
    if (at[1] > tip[1]) tip = at;
  }
  parts.push(coloredMesh(spherePrim(0.075, 8, 6), GOLD_COLOR, { x: at[0], y: at[1] - 0.03, z: at[2] }));
  return { parts, tip };
}

/** Its window faces +x at `x0`; the body reaches back into the roof. */
export function spireDormer(x0: number, y0: number): BufferGeometry[] {
  const [half, rise] = [0.29, 0.3];
  // About 46 degrees. The roof slabs turn by it to either side and are 0.1 longer than the slope,
  // so they cross at the ridge and overhang the walls.
  const pitch = Math.atan2(rise, half);
  const gable = [[-half, 0], [half, 0], [0, rise]] as const; // biome-ignore format: a triangle
  const parts = [
    boxAt(0.8, 0.5, 0.46, ALCHEMIST_PLASTER, x0 - 0.4, y0 + 0.25, 0, { m: PLASTER }),
    prismPart(gable, 0.03, ALCHEMIST_PLASTER, { x: x0 - 0.01, y: y0 + 0.5, ry: RIGHT_ANGLE, m: PLASTER }),
    boxAt(0.98, 0.06, 0.06, ALCHEMIST_TIMBER, x0 - 0.42, y0 + 0.82, 0, { m: PLANK }),
    ...placeParts(roundPane(0.13), { x: x0, y: y0 + 0.26 }),
  ];
  for (const side of [-1, 1]) {
    parts.push(
      boxAt(0.06, 0.5, 0.06, ALCHEMIST_TIMBER, x0, y0 + 0.25, 0.23 * side, { m: PLANK }),
      boxAt(0.98, 0.05, Math.hypot(half, rise) + 0.1, ALCHEMIST_SLATE, x0 - 0.42, y0 + 0.67, 0.16 * side, {
        rx: side * pitch,
        m: SLATE,
      }),
    );
  }
  return parts;
}

/** A brass hoop around the spire that carries four glowing crystals. */
export function crystalRing({ at: [x, y, z], radius }: SpireSpot): BufferGeometry[] {
  // The spot's tilt is not read, so the hoop lies level even where the axis leans.
  const hoop = radius + 0.46;
  const parts = [coloredMesh(new TorusGeometry(hoop, 0.04, 3, 14).rotateX(RIGHT_ANGLE), BRASS_COLOR, { x, y, z })];
  for (let k = 0; k < 3; k++) {
    // Centred 0.23 out, a spoke runs from 0.03 inside the cone to 0.03 beyond the hoop's centre
    // line, which joins the two.
    const spoke = coloredMesh(boxPrim(0.52, 0.05, 0.05), BRASS_COLOR);
    parts.push(...aroundAxis([spoke], (k * Math.PI * 2) / 3 + 0.6, radius + 0.23, y, x, z));
  }
  [ALCHEMIST_GLOW, CRYSTAL_BLUE, CRYSTAL_VIOLET, ALCHEMIST_GLOW].forEach((color, k) => {
    const angle = k * RIGHT_ANGLE + 0.1;
    const [cx, cz] = [x + hoop * Math.cos(angle), z + hoop * Math.sin(angle)];
    parts.push(drumAt(0.09, 0.05, 0.08, 6, BRASS_COLOR, cx, y + 0.04, cz));
    parts.push(...crystalShard(cx, y + 0.06, cz, 0.42, 0.085, color));
  });
  return parts;
}
