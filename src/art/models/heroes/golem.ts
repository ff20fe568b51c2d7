/*
 * Builds a stone golem as lists of coloured geometry, with +x as the front and a `side` of 1 or -1
 * mirroring pieces across z. golemBody gathers what the other builders return into one BodyBuild,
 * and they mostly place their pieces on the egg by elevation, azimuth and offset through eggSpot
 * and eggBox. stoneFist feeds both golemOffFist and fistMesh, so the fist on the body and the
 * weapon share one shape. The lash flag chooses bevels, stone tones, the face and what grows on
 * top. The limb tags set here are read later by heroMesh, which turns them into movement.
 */
import { type BufferGeometry, ExtrudeGeometry, OctahedronGeometry, Shape, TorusGeometry, Vector2 } from 'three';
import {
  boxPrim,
  coloredMesh,
  conePrim,
  cylinderPrim,
  hexLighten,
  hexScale,
  type PartColor,
  type Placement,
  type Point3,
  placeParts,
  RIGHT_ANGLE,
  SIDES,
  spherePrim,
  tagLimb,
  tubeBetween,
} from '../kit';
import { LINE } from './body';
import { alongX, clothTone, eggBlush, eggBox, eggSpot, facingX, GREY, hslOf } from './egg';
import { arcTorus, type BodyBuild, EGG_BODY, LIMB_HANDS, LIMB_ROBE, openCylinderPrim, ultraGlow } from './parts';
import { bodyRadiusAt, heightRamp, roundedBox, seamPlate } from './surfaces';

/** Stone plates on a stone egg, glowing from within, and a daisy that nobody dares to pick. */

export const MOSS = 0x6a9a3a;
export const MOSS_DARK = 0x4a7a2a;

/**
 * Both fists keep this one colour, while the body's stone in golemBody changes with `lash`.
 */
const FIST_STONE = 0xa49c92;
const EMBER = 0xffa62a;

/**
 * Ember colours the cracks, the rune's ring and bars, and the eye sockets; emberLight is for the
 * small cores inside them, the rune's heart and the eyes.
 */
const ember = (): PartColor => ultraGlow(EMBER, 1.7);
const emberLight = (): PartColor => ultraGlow(0xffe08a, 1.4);

/** The sash. */
export function golemTrim(color: number): number {
  // A colour close to grey has no usable hue to build a cloth tone from, so it gets a fixed blue
  // instead.
  return hslOf(color).s < GREY ? 0x2c6e9a : clothTone(color, [0.5, 0.85], [0.32, 0.5]);
}

/**
 * `turn` tilts the box about its own x axis before `place` is applied, so it stays separate from
 * the placement's rotation.
 */
export const stonePlate = (size: Point3, bevel: number, color: PartColor, place: Placement, turn = 0): BufferGeometry =>
  seamPlate(roundedBox(...size, bevel).rotateX(turn), color, place);

/** A flower that faces forward; more lobes make its petals rounder. */
export function petalOutline(radius: number, petals: number, depth: number, lobes = 3): BufferGeometry {
  // With 8 petals and 3 lobes the outline has 24 points, one every 15 degrees.
  const count = petals * lobes;
  const outline = Array.from({ length: count }, (_, k) => {
    const angle = (2 * Math.PI * k) / count;
    // The reach is the full radius at a petal's tip and falls towards 0.55 of it between two
    // petals. Three lobes step over the deepest point: radius 0.17 gives 0.17, 0.132, 0.132, 0.17.
    // Four lobes hit it: radius 0.13 gives 0.13, 0.113, 0.0715, 0.113. Without Math.abs the cosine
    // would be negative on alternate petals and shrink their tips to a tenth of the radius.
    const reach = radius * (0.55 + 0.45 * Math.abs(Math.cos((angle * petals) / 2)));
    return new Vector2(reach * Math.cos(angle), reach * Math.sin(angle));
  });
  // Bevels are on by default in ExtrudeGeometry, so they are switched off to keep the petals flat
  // and the outline at its given radius.
  const solid = new ExtrudeGeometry(new Shape(outline), { depth, bevelEnabled: false, curveSegments: 1 });
  // Extrusion runs from z = 0 to `depth`; shifting it back by half puts the middle of the flower's
  // thickness at the origin before it is turned to face +x.
  return facingX(solid.translate(0, 0, -depth / 2));
}

/** Built along +x. */
function stoneFist(stone: PartColor, accent: PartColor): BufferGeometry[] {
  const knuckle = (x: number, z: number): BufferGeometry =>
    stonePlate([0.11, 0.13, 0.085], 0.022, hexLighten(stone, 0.06), { x, y: 0.02, z });
  // The accent band has radius 0.128 around a wrist of at most 0.12, so it stands clear of the
  // stone. The diamond is a thin square turned by 45 degrees and laid flat; centred at y = 0.112
  // it straddles the top of the main plate, which is at 0.11. The middle knuckle sits 0.015
  // further forward than its neighbours.
  return [
    stonePlate([0.28, 0.22, 0.27], 0.035, stone, { x: 0.02 }),
    coloredMesh(alongX(cylinderPrim(0.11, 0.12, 0.12, 10)), hexScale(stone, 0.78), { x: -0.16 }),
    coloredMesh(alongX(openCylinderPrim(0.128, 0.128, 0.07, 10)), accent, { x: -0.15 }),
    coloredMesh(boxPrim(0.012, 0.075, 0.075).rotateX(Math.PI / 4), accent, { x: 0.03, y: 0.112, rz: RIGHT_ANGLE }),
    knuckle(0.165, -0.085),
    knuckle(0.18, 0),
    knuckle(0.165, 0.085),
    stonePlate([0.15, 0.085, 0.085], 0.022, stone, { x: 0.09, y: -0.04, z: -0.15, ry: 0.5 }),
  ];
}

/** It matches the fist that is the weapon; `grown` lies on it. */
export function golemOffFist(grown: readonly BufferGeometry[] = []): BufferGeometry[] {
  // Pieces in `grown` use the fist's own coordinates, because they are added before placeParts
  // moves the whole list. The LIMB_HANDS tag then covers them too: heroMesh leaves them still in a
  // step or a sit and pulls them into the body in a tuck.
  const fist = [...stoneFist(FIST_STONE, ember()), ...grown];
  return tagLimb(LIMB_HANDS, placeParts(fist, { x: 0.16, y: 0.56, z: -0.72, ry: 0.25, rx: -0.15 }));
}

// Body

function shoulder(side: number, stone: number, bevel: number): BufferGeometry[] {
  // Plates and moss are stacked with some overlap: before tilting, the lower plate ends at 1.165
  // and the upper one starts at 1.145. Multiplying the tilt by `side` mirrors it, so the outer
  // edge is the raised one on both shoulders, by about 0.04 on the lower plate.
  return [
    stonePlate([0.52, 0.19, 0.44], bevel, stone, { x: -0.04, y: 1.07, z: 0.6 * side, rx: -0.18 * side }),
    stonePlate([0.38, 0.13, 0.3], 0.85 * bevel, hexLighten(stone, 0.08), {
      x: -0.06,
      y: 1.21,
      z: 0.55 * side,
      rx: -0.2 * side,
    }),
    coloredMesh(spherePrim(0.17, 9, 5), side > 0 ? MOSS : MOSS_DARK, {
      x: -0.1,
      y: 1.285,
      z: 0.56 * side,
      sx: 1,
      sy: 0.3,
      sz: 0.8,
      rx: -0.2 * side,
    }),
  ];
}

/**
 * The plate is 0.1 thick and centred at -0.012, so its front lies at 0.038; the ring, heart and
 * bars are centred at 0.042 and look half sunk into the stone.
 */
function bellyRune(stone: number, bevel: number): BufferGeometry[] {
  const up = -0.36;
  // Bars stand at 45, 135, 225 and 315 degrees around the ring. Turning by -t points a bar's long
  // side along the same direction as its offset, so it is radial. It reaches from 0.127 to 0.187,
  // which starts inside the ring's tube (outer edge 0.146) and leaves a short ray outside. They
  // are built around the origin because placeParts moves them to the belly as a group.
  const bars = [1, 3, 5, 7].map((eighth) => {
    const t = (eighth * Math.PI) / 4;
    const bar = boxPrim(0.016, 0.06, 0.026).rotateX(-t);
    return coloredMesh(bar, ember(), { y: 0.157 * Math.cos(t), z: -0.157 * Math.sin(t) });
  });
  return [
    stonePlate([0.1, 0.36, 0.48], bevel, stone, eggSpot(up, 0, -0.012)),
    coloredMesh(facingX(new TorusGeometry(0.12, 0.026, 5, 18)), ember(), eggSpot(up, 0, 0.042)),
    coloredMesh(new OctahedronGeometry(0.06), emberLight(), { ...eggSpot(up, 0, 0.042), sx: 0.4, sy: 1.3 }),
    ...placeParts(bars, eggSpot(up, 0, 0.042)),
  ];
}

export function golemSash(color: number): BufferGeometry[] {
  const [y, azimuth] = [0.29, -0.9];
  // Ring, knot and hanging ends share this radius, taken from the body at the sash's height, so a
  // change of `y` keeps them together on the surface.
  const radius = bodyRadiusAt(y, 0.035);
  // A point on the sash's circle: angle 0 is the front, and growing angles go towards +z.
  const spot = (out: number, a: number): { x: number; z: number } => ({
    x: (radius + out) * Math.cos(a),
    z: (radius + out) * Math.sin(a),
  });
  // Angle beside the knot, sideways tilt, and length. The centre height of 0.25 - 0.45 * length
  // puts the top of an end near 0.25, above the sash's lower edge at 0.23, so it seems to come out
  // from under the cloth. The negative `ry` turns the thin side of the box outwards.
  const ends: readonly Point3[] = [
    [-0.07, -0.55, 0.13],
    [0.07, 0.5, 0.11],
  ];
  return [
    coloredMesh(new TorusGeometry(radius, 0.06, 6, 22), color, { y, rx: RIGHT_ANGLE }),
    coloredMesh(spherePrim(0.08, 8, 6), hexScale(color, 0.72), { ...spot(0.05, azimuth), y, sy: 0.85 }),
    ...ends.map(([da, rx, length]) =>
      coloredMesh(boxPrim(0.03, length, 0.15), color, {
        ...spot(0.03, azimuth + da),
        y: 0.25 - 0.45 * length,
        rx,
        ry: -(azimuth + da),
      }),
    ),
  ];
}

/** Each is two glowing strokes that meet at an angle. */
const CRACKS: readonly (readonly [elevation: number, azimuth: number, length: number, tilt: number])[] = [
  [0.02, -1.05, 0.18, 0.5],
  [0.15, 1.75, 0.15, -0.4],
  [0.05, Math.PI, 0.2, 0.35],
  [0.6, 2.7, 0.14, -0.6],
  [-0.45, -2.2, 0.15, 0.3],
];

function cracks(): BufferGeometry[] {
  return CRACKS.flatMap(([up, around, length, tilt]) => {
    // Turns a length on the surface into an angle, so the second stroke can be placed in the
    // elevation and azimuth that eggBox takes.
    const angle = length / EGG_BODY.r;
    // The second stroke is centred lower by 0.62 of the first one's length and shifted around in
    // the direction of its tilt. Two strokes in a straight line would have centres 0.875 of a
    // length apart, so at 0.62 they overlap at the bend. A length of 0.18 with tilt 0.5 goes 0.112
    // down and 0.039 around, and the second stroke tilts by -0.7.
    const next: Point3 = [up - 0.62 * angle, around + 0.45 * angle * Math.sin(tilt), -0.008];
    return [
      eggBox([0.03, length, 0.065], ember(), [up, around, -0.008], tilt),
      eggBox([0.03, 0.75 * length, 0.06], ember(), next, -1.4 * tilt),
    ];
  });
}

// Face

interface GolemFace {
  /**
   * Receives the brow block already shaped and tilted, plus its place on the egg, and decides on
   * material and colour; golemBody uses seamPlate in dark stone.
   */
  readonly brow: (block: BufferGeometry, place: Placement) => BufferGeometry;
  readonly socket: PartColor;
  readonly eye: PartColor;
  /**
   * `lash`, `blush` and `smile` matter only when golemFace is called with lash true, `mouth` and
   * `tooth` only when it is false. A colour left out falls back to the default at the place of
   * use.
   */
  readonly lash?: PartColor;
  readonly blush?: PartColor;
  readonly smile?: PartColor;
  readonly mouth?: PartColor;
  readonly tooth?: PartColor;
}

export function golemFace(lash: boolean, look: GolemFace): BufferGeometry[] {
  const eyes = SIDES.flatMap((side) => {
    // Both tilts lower the inner end of the brow, which gives a frown; 0.32 drops it by about
    // 0.047 and 0.12 by only 0.018, for a softer look.
    const block = lash
      ? roundedBox(0.13, 0.09, 0.3, 0.035).rotateX(-0.12 * side)
      : roundedBox(0.13, 0.11, 0.3, 0.028).rotateX(-0.32 * side);
    // The socket is sunk by 0.012 and flattened, so its front is near 0.031. The eye's front
    // reaches about 0.038 and shows as a small bulge in it.
    return [
      look.brow(block, eggSpot(0.5, 0.24 * side, 0.02)),
      coloredMesh(spherePrim(0.095, 9, 6), look.socket, { ...eggSpot(0.3, 0.27 * side, -0.012), sx: 0.45 }),
      coloredMesh(spherePrim(0.04, 7, 5), look.eye, { ...eggSpot(0.31, 0.27 * side, 0.018), sx: 0.5 }),
    ];
  });
  if (!lash) {
    return [
      ...eyes,
      eggBox([0.05, 0.06, 0.26], look.mouth ?? 0x2a2420, [0.04, 0, -0.005]),
      ...SIDES.map((side) =>
        coloredMesh(conePrim(0.03, 0.08, 5), look.tooth ?? 0xe6dccb, eggSpot(0.015, 0.12 * side, 0.02)),
      ),
    ];
  }
  return [
    ...eyes,
    ...SIDES.flatMap((side) => [
      eggBox([0.018, 0.065, 0.028], look.lash ?? LINE, [0.37, 0.44 * side, 0.008], 1.3 * side),
      eggBlush(0.08, 0.44 * side, 0.07, look.blush ?? 0xff8a8a),
    ]),
    arcTorus(0.09, 0.022, look.smile ?? LINE, eggSpot(0.08, 0, 0.004), true, 0.8 * Math.PI),
  ];
}

// What grows on it

function daisy(): BufferGeometry[] {
  // The petals face along +x until `rz` turns them, and the yellow centre is flattened along its
  // own y. Turning the first by RIGHT_ANGLE - 0.5 and the second by -0.5 gives both the same axis,
  // up and leaning forward; change one angle and the other must follow.
  const parts = [
    tubeBetween([0, 0, 0], [0.03, 0.4, 0], 0.024, 0.02, 0x4a9a3a, 6),
    coloredMesh(spherePrim(0.11, 8, 5), 0x4a9a3a, { x: 0.09, y: 0.14, sx: 1.5, sy: 0.3, sz: 1, rz: 0.45 }),
    coloredMesh(petalOutline(0.17, 8, 0.025), 0xffffff, { x: 0.03, y: 0.42, rz: RIGHT_ANGLE - 0.5 }),
    coloredMesh(spherePrim(0.065, 9, 6), 0xffc81e, { x: 0.05, y: 0.435, sy: 0.55, rz: -0.5 }),
  ];
  return placeParts(parts, { x: 0.02, y: 1.42, z: 0.1, rz: -0.15, rx: 0.12 });
}

function vineCrown(): BufferGeometry[] {
  const up = 0.88;
  // Radius and height of the ring both come from the ellipse at elevation `up`, so the vine rests
  // on the egg, with 0.012 added to keep it from sinking in.
  const vine = new TorusGeometry(EGG_BODY.r * Math.cos(up) + 0.012, 0.028, 5, 20);
  const flower = (around: number, color: number): BufferGeometry => {
    // `rz` comes after the spread and so replaces any tilt from eggSpot; the blossoms lean up by
    // 0.5 wherever they sit on the vine.
    return coloredMesh(petalOutline(0.13, 5, 0.022, 4), color, { ...eggSpot(up, around, 0.03), rz: 0.5 });
  };
  return [
    coloredMesh(vine, 0x4a8a3a, { y: EGG_BODY.y + EGG_BODY.ry * Math.sin(up), rx: RIGHT_ANGLE }),
    flower(-0.5, 0xff8ab8),
    flower(0.35, 0xc08aff),
  ];
}

export function golemBody(color: number, lash = false): BodyBuild {
  const stone = lash ? 0xb8a49c : 0x9a948a;
  const dark = hexScale(stone, 0.72);
  const bevel = lash ? 0.055 : 0.035;
  const egg = coloredMesh(spherePrim(EGG_BODY.r, 22, 16), lash ? 0xc6b4ac : 0xaaa498, { y: EGG_BODY.y, sy: 1.2 });
  // Tagged as robe and not as legs, so the feet don't stride when the hero walks. They still shift
  // forward and up in a sit, nearly by the full amount, as they lie close to the ground.
  const feet = SIDES.map((side) =>
    stonePlate([0.26, 0.12, 0.19], lash ? 0.04 : 0.032, dark, { x: 0.12, y: 0.07, z: 0.22 * side }),
  );
  // The hero's colour reaches the sash alone, through golemTrim; stone and glow stay the same for
  // any colour.
  const p = [
    heightRamp(egg, 0.15, 1.45, 0.72, 1.08),
    ...tagLimb(LIMB_ROBE, feet),
    ...SIDES.flatMap((side) => shoulder(side, stone, bevel)),
    ...bellyRune(stone, bevel),
    ...golemSash(golemTrim(color)),
    ...cracks(),
    ...golemFace(lash, {
      brow: (block, place) => seamPlate(block, dark, place),
      socket: ember(),
      eye: emberLight(),
    }),
    ...golemOffFist(),
    ...(lash ? vineCrown() : daisy()),
  ];
  return { p, hands: { c: stone } };
}

// Weapon

export function fistMesh(): BufferGeometry[] {
  // The weapon is the off fist's shape made 8 percent larger, so the main plate's 0.28 becomes
  // about 0.30, and moved a little along +x.
  return placeParts(stoneFist(FIST_STONE, ember()), { x: 0.08, s: 1.08 });
}
