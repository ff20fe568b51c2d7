/*
 * Builds the bodies of two farmer skins and exports them as builders under their skin ids. A
 * builder takes a colour and a lash flag, spreads the results of small part helpers into one flat
 * list and returns it with two hand colours. Clothes and face pieces are placed by a direction and
 * a small offset above a curved surface: the egg body through eggPoint and eggSpot, the pumpkin
 * through pumpkinPoint. Where pieces overlap, the larger offset lies in front. Flowers, hat and
 * crow are modelled around their own origin and then moved as a whole.
 */
import { type BufferGeometry, TorusGeometry } from 'three';
import { EGG_OFF_HAND } from '../heroes/body';
import { reshape } from '../heroes/cloth';
import { alongX, cuffedHand, eggFoot, eggPoint, eggShell, eggSpot, finePath } from '../heroes/egg';
import {
  apron,
  chick,
  farmerBraids,
  farmerFace,
  farmerLowerGarment,
  farmerShirt,
  leafBetween,
  overallsBib,
  plaidCells,
  SKIN,
  STRAW,
  strawHat,
} from '../heroes/farmer';
import { type BodyBuild, type BodyBuilder, EGG_HAND, LIMB_HANDS, LIMB_WEAPON_ARM, ultraGlow } from '../heroes/parts';
import { eggOutward, gridSurface, gridSurfaceCellColors, pathStrip } from '../heroes/surfaces';
import {
  boxPrim,
  coloredMesh,
  conePrim,
  cylinderPrim,
  hexLighten,
  hexMix,
  hexScale,
  layBetween,
  lerpPoint,
  linearColor,
  type PartColor,
  type Parts,
  type Point3,
  placeParts,
  RIGHT_ANGLE,
  SIDES,
  spherePrim,
  tagLimb,
  tubeBetween,
} from '../kit';
import { swayHanging } from '../vertexkit';
import { ball, swapColors } from './kit';

/** The farmer at the harvest festival, and as the scarecrow that guards the pumpkins. */

const shifted = ([x, y, z]: Point3, [dx, dy, dz]: Point3, length: number): Point3 => {
  // The direction may have any length, as it is scaled to `length` here. A zero direction divides
  // by 1 instead of 0, so the point comes back unmoved rather than as NaN.
  const k = length / (Math.hypot(dx, dy, dz) || 1);
  return [x + dx * k, y + dy * k, z + dz * k];
};

/** A patch of cloth between two elevations and two azimuths. */
function fabricPatch(
  [up0, up1]: readonly [number, number],
  [from, to]: readonly [number, number],
  offset: number,
  color: (row: number, column: number) => PartColor,
): BufferGeometry {
  // Five steps each way give 25 points and so 4 by 4 cells, which is the range of row and column
  // that `color` has to answer for. Intermediate points let the cloth bend with the egg; the four
  // corners alone would cut through it.
  const steps = [0, 0.25, 0.5, 0.75, 1];
  const rows = steps.map((v) => steps.map((u) => eggPoint(up0 + (up1 - up0) * v, from + (to - from) * u, offset)));
  return gridSurfaceCellColors(rows, color, eggOutward);
}

// Harvest

const RED = 0xd8303a;
const RIBBON = 0xffc83a;

/** It faces up. */
function sunflower(size: number): Parts {
  // Ten petals, 36 degrees apart, with `ry: -a` turning the long axis of each one outward. A petal
  // spans 0.324 to 1.116 times `size` from the centre, so it starts under the disc of radius 0.5
  // and the whole flower is a little wider than `size`.
  const petals = Array.from({ length: 10 }, (_, k) => {
    const a = (Math.PI * k) / 5;
    const out = 0.72 * size;
    return ball(
      0.36 * size,
      k % 2 ? 0xffb81e : 0xffd83a,
      { x: out * Math.cos(a), z: out * Math.sin(a), ry: -a, sx: 1.1, sy: 0.22, sz: 0.6 },
      5,
      3,
    );
  });
  // The disc rises to 0.275 times `size`, well above the petals at about 0.08, and so hides their
  // inner ends.
  return [...petals, ball(0.5 * size, 0x5a3418, { y: 0.05 * size, sx: 1, sy: 0.45, sz: 1 }, 8, 4)];
}

/** Angle on the brim, size and height. */
const HAT_FLOWERS: readonly Point3[] = [
  [-0.62, 0.12, 0.08],
  [-1.22, 0.1, 0.1],
  [-1.75, 0.075, 0.07],
];

function sunflowerHat(color: number): Parts {
  // The slice below counts back from the end of this list: five brim straws plus as many parts as
  // chick() returns. It depends on strawHat putting exactly those parts last, so a change to the
  // tail of that hat must be matched here.
  const hat = strawHat();
  const brimStraws = 5;
  // Angle on the brim, tone and length, packed in a Point3. The angles lie around PI, which is the
  // back, because the face looks along +x. A box is centred on its position, so `-0.05 - length /
  // 2` hangs the ribbons from the same height whatever their length: 0.3 is centred at -0.2 and
  // 0.36 at -0.23.
  const ribbons: readonly Point3[] = [
    [Math.PI - 0.1, RED, 0.3],
    [Math.PI, RIBBON, 0.36],
    [Math.PI + 0.1, color, 0.32],
  ];
  // A flower takes two placements because the order matters: it is first tipped from facing up
  // towards +z, and then `RIGHT_ANGLE - a` turns +z to the direction of `a` on the brim. This way
  // each flower leans outward at its own angle.
  const parts = [
    ...hat.slice(0, hat.length - brimStraws - chick().length),
    ...HAT_FLOWERS.flatMap(([a, size, y]) =>
      placeParts(placeParts(sunflower(size), { rx: 0.95 }), {
        x: 0.46 * Math.cos(a),
        y,
        z: 0.46 * Math.sin(a),
        ry: RIGHT_ANGLE - a,
      }),
    ),
    ball(0.045, RED, { x: -0.8, y: -0.03, sy: 0.7 }),
    ...swayHanging(
      ribbons.map(([a, tone, length]) =>
        coloredMesh(boxPrim(0.014, length, 0.06), tone, {
          x: 0.8 * Math.cos(a),
          y: -0.05 - length / 2,
          z: 0.8 * Math.sin(a),
          ry: -a,
          rz: 0.15,
        }),
      ),
    ),
  ];
  return placeParts(parts, { x: -0.07, y: 1.31, rz: 0.22, rx: 0.04 });
}

/** Carried on the back, over the off shoulder. */
function wheatSheaf(): Parts {
  const [root, top]: readonly [Point3, Point3] = [
    [0.2, 0.5, -0.68],
    [-0.2, 1.4, -0.88],
  ];
  // Two directions across the stalks.
  const v: Point3 = [0, -0.217, -0.976];
  // Together with `v` and the line from root to top this makes three perpendicular directions, `v`
  // and `w` with length 1. Check for `v`: top minus root is (-0.4, 0.9, -0.2), and the products
  // -0.195 and 0.195 cancel. The numbers are written out, so moving root or top calls for new
  // ones.
  const w: Point3 = [-0.917, -0.389, 0.087];
  // Coordinates of the sheaf itself: `t` runs from 0 at the root to 1 at the top, `dv` and `dw`
  // are distances to the side. The axis is about 1.005 long, so `t` is nearly a distance too.
  const point = (t: number, dv: number, dw: number): Point3 => {
    const [x, y, z] = lerpPoint(root, top, t);
    return [x + dv * v[0] + dw * w[0], y + dv * v[1] + dw * w[1], z + dv * v[2] + dw * w[2]];
  };
  // One stalk in the middle and four around it. The outer ones open like a fan: 0.02 from the axis
  // at the root, 0.06 where the stalk ends and 0.1 at the tip of the ear. The ear begins at the
  // same `end` point, which leaves no gap. Index 0, the middle one, gets the lighter ear.
  const stalks = [
    [0, 0],
    [1, 0],
    [-1, 0],
    [0, 1],
    [0, -1],
  ].flatMap(([dv = 0, dw = 0], k) => {
    const end = point(0.74, 0.06 * dv, 0.06 * dw);
    return [
      tubeBetween(point(0, 0.02 * dv, 0.02 * dw), end, 0.014, 0.012, 0xd8b45a, 3),
      leafBetween(end, point(0.98, 0.1 * dv, 0.1 * dw), 0.05, k ? 0xf0c050 : 0xffd860, 5, 4),
    ];
  });
  // The middle of the binding, which is laid from 0.3 to 0.42 along the axis. The bow is placed
  // from here, so the three values of `t` have to move together.
  const [x, y, z] = point(0.36, 0, 0);
  const binding = new TorusGeometry(0.05, 0.016, 3, 8).rotateX(RIGHT_ANGLE);
  const bow = SIDES.map((s) =>
    coloredMesh(conePrim(0.04, 0.08, 4), RED, {
      x: x + 0.05,
      y: y + 0.04 * s,
      z: z + 0.02,
      rz: s > 0 ? 0.3 : Math.PI - 0.3,
      sx: 1,
      sy: 1,
      sz: 0.5,
    }),
  );
  // One tag covers stalks, binding and bow, so that the sheaf belongs to a single limb and does
  // not come apart.
  return tagLimb(LIMB_WEAPON_ARM, [
    ...stalks,
    coloredMesh(layBetween(binding, point(0.3, 0, 0), point(0.42, 0, 0)), RED),
    ...bow,
  ]);
}

function harvestOveralls(color: number): Parts {
  // The sunflower is built facing up. The inner placement turns it to face +x before eggSpot sets
  // it on the bib; merged into one placement, the two rotations would collide.
  const badge = placeParts(placeParts(sunflower(0.07), { rz: -RIGHT_ANGLE }), eggSpot(-0.31, -0.36, 0.065));
  return [
    ...farmerLowerGarment(color, hexScale(color, 0.7)),
    ...overallsBib(color),
    fabricPatch([-0.56, -0.74], [0.18, 0.42], 0.045, plaidCells(0x4a8a2a, 0x8ac04a, 0xf0f0c0)),
    fabricPatch([-0.5, -0.64], [-0.52, -0.34], 0.045, () => hexLighten(color, 0.3)),
    ...badge,
  ];
}

function harvestFestival(color: number, lash = false): BodyBuild {
  const cuff = lash ? 0xfff0d0 : 0xe0701a;
  // With lashes the farmer wears the lower garment and an apron in place of the overalls. The
  // colour pairs run from a tone in apron() to its festival tone, so the left numbers have to
  // follow that helper if its palette changes.
  const clothes = lash
    ? [
        ...farmerLowerGarment(color, 0xfff8f0),
        ...swapColors(apron(), [
          [0xc02a30, 0xd8641a],
          [0xe08080, 0xf4b040],
          [0xfbf2ea, 0xfff4d8],
        ]),
      ]
    : harvestOveralls(color);
  const p = [
    eggShell(0.58, [13, 6], SKIN, [0.35, 1.87]),
    farmerShirt(lash ? () => 0xfff0d0 : plaidCells(0xd0601a, 0xf09a3a, 0xfff0d8)),
    ...clothes,
    ...SIDES.map((s) => eggFoot(s, 0x6a4426)),
    ...cuffedHand(EGG_HAND, SKIN, cuff),
    ...cuffedHand(EGG_OFF_HAND, SKIN, cuff),
    ...farmerFace(lash),
    // The hat covers the fringe.
    ...(lash ? farmerBraids().slice(0, -2) : []),
    ...sunflowerHat(color),
    ...wheatSheaf(),
  ];
  // The same two colours that cuffedHand received above, which keeps hands drawn from this result
  // in step with the ones in the list.
  return { p, hands: { c: SKIN, s: cuff } };
}

// Scarecrow

const STRAW_DARK = 0xc99838;
const BURLAP = 0x9a6e3c;
const SHIRT = 0xb8904e;
const CLOAK = 0x3c2a58;
const ROPE = 0xc8a868;

/**
 * A straight strand that thins to three quarters of its radius. `along` gives the direction alone;
 * the reach comes from `length`.
 */
const cord = (from: Point3, along: Point3, length: number, radius: number, color: PartColor, sides = 3) =>
  tubeBetween(from, shifted(from, along, length), radius, 0.75 * radius, color, sides);

/** Straws that spread from one point. */
const strawTuft = (point: Point3, [dx, dy, dz]: Point3, length: number): Parts =>
  [-2, -1, 0, 1, 2].map((k) => {
    // The sideways part is the horizontal direction turned by a right angle, so the straws fan out
    // level with the ground and the outer ones droop. For direction (1, -0.2, 0) and k = 2 this
    // gives (1, -0.44, 0.8), at 0.76 of the length. A vertical direction has no horizontal part
    // and would not fan at all.
    const along: Point3 = [dx - 0.4 * k * dz, dy - 0.12 * Math.abs(k), dz + 0.4 * k * dx];
    const end = shifted(point, along, (1 - 0.12 * Math.abs(k)) * length);
    // In JavaScript -1 % 2 is -1, which counts as true, so the straws at -1 and 1 both come out
    // dark.
    return tubeBetween(point, end, 0.024, 0.012, k % 2 ? STRAW_DARK : STRAW, 3);
  });

function scarecrowShirt(): Parts {
  // The arc covers 1.5 radians from angle 0. Turning it by -0.75 centres it on the front while it
  // still stands upright, and the second rotation lays it flat. Swapping the two would tilt the
  // rope.
  const rope = new TorusGeometry(0.59, 0.026, 3, 10, 1.5).rotateZ(-0.75).rotateX(RIGHT_ANGLE);
  const seam = finePath(
    [
      [0.05, 0.02],
      [-0.25, -0.02],
      [-0.6, 0.03],
    ],
    8,
  );
  // The knot sits at azimuth -0.3, inside the rope's arc of 0.75 to either side. Both loose ends
  // start just below it and point in slightly different directions, so they don't merge into one
  // strand.
  return [
    eggShell(0.605, [14, 6], SHIRT, [1.05, Math.PI], [-Math.PI, Math.PI], 1.1917),
    pathStrip(seam, 0.007, 0.035, BURLAP),
    fabricPatch([-0.42, -0.58], [0.12, 0.3], 0.035, plaidCells(0x5a7a3a, 0x7a9a4a, 0x9aba6a)),
    coloredMesh(rope, ROPE, { y: 0.5669 }),
    ball(0.04, ROPE, eggSpot(-0.3, -0.3, 0.035), 5),
    cord(eggPoint(-0.33, -0.3, 0.04), [0.3, -1, -0.1], 0.14, 0.02, ROPE),
    cord(eggPoint(-0.33, -0.27, 0.04), [0.4, -1, 0.15], 0.12, 0.02, ROPE),
  ];
}

/** How much lower the torn hem hangs at each column. */
const HEM = [0, 0.1, 0.03, 0.12, 0, 0.08, 0.14, 0.02, 0.1, 0, 0.12, 0.05, 0.1, 0, 0.06];
/** Patches by row and column. */
const CLOAK_PATCHES: Readonly<Record<string, number>> = { '1,3': 0x5a4a2a, '2,10': 0x2a4a3a, '3,6': 0x6a5a7a };

/**
 * The cloth runs from azimuth 0.62 round the back to 2 PI - 0.62, which leaves the front open. HEM
 * sets the number of columns: 15 points, 14 cells. The offset grows from 0.05 at the top row to
 * 0.098 at the hem, so the cloak flares, and the last row alone takes the torn drops.
 */
function raggedCloak(): Parts {
  const open = 0.62;
  const rows = [0.34, 0.06, -0.24, -0.54, -0.8].map((up, row) =>
    HEM.map((drop, k) => {
      const azimuth = open + ((2 * Math.PI - 2 * open) * k) / (HEM.length - 1);
      return eggPoint(row === 4 ? up - drop : up, azimuth, 0.05 + 0.012 * row);
    }),
  );
  // A narrow darker strip along each front edge gives the cloth some thickness. `side` is 1 at the
  // first column, where z is positive, and -1 at the last, so both folds lead away from the
  // opening. The zero point merely satisfies the index type: the rows have a point at both
  // columns.
  const edges = [0, HEM.length - 1].map((column) => {
    const side = column ? -1 : 1;
    const edge = rows.map((row) => row[column] ?? ([0, 0, 0] as const));
    const folded = edge.map(([x, y, z]): Point3 => [x - 0.02, y, z + 0.02 * side]);
    return gridSurface([edge, folded], hexScale(CLOAK, 0.7), () => [1, 0, 0.3 * side]);
  });
  // The tufts start at offset 0.08, a little inside the cloth, which is near 0.097 at this height,
  // so their roots are hidden and the tips show under the hem. Their azimuths stay within the
  // cloth and leave the front free.
  const straw = [1.15, 1.9, 2.6, Math.PI, 3.7, 4.4, 5.15].flatMap((a) =>
    strawTuft(eggPoint(-0.78, a, 0.08), [0.3 * Math.cos(a), -1, 0.3 * Math.sin(a)], 0.18),
  );
  const cloth = gridSurfaceCellColors(rows, (row, column) => CLOAK_PATCHES[`${row},${column}`] ?? CLOAK, eggOutward);
  return [cloth, ...edges, ...straw];
}

/**
 * The knot lies on the ring: 0.51 and -0.37 are 0.63 from the axis, which is the ring's radius.
 * Both hanging ends reach up into the knot. Change the radius and these three parts need new
 * positions. The straw skips the front, where it would cover the face.
 */
function scarf(color: number): Parts {
  const dark = hexScale(color, 0.85);
  return [
    coloredMesh(new TorusGeometry(0.63, 0.055, 5, 18), color, { y: 0.8, rx: RIGHT_ANGLE }),
    ball(0.07, dark, { x: 0.51, y: 0.77, z: -0.37 }, 6, 4),
    coloredMesh(boxPrim(0.04, 0.24, 0.1), color, { x: 0.54, y: 0.64, z: -0.41, rx: 0.25, rz: 0.15 }),
    coloredMesh(boxPrim(0.04, 0.2, 0.09), dark, { x: 0.52, y: 0.65, z: -0.31, rx: -0.15, rz: 0.2 }),
    ...[1.3, 1.85, 2.45, 3, 3.55, 4.1, 4.7, 5.2].flatMap((a) =>
      strawTuft([0.6 * Math.cos(a), 0.86, 0.6 * Math.sin(a)], [Math.cos(a), -0.2, Math.sin(a)], 0.2),
    ),
  ];
}

/**
 * Modelled looking along +x with its feet near y = 0, so the caller can set it down by its feet.
 * The leg cones are turned over to taper downward and reach slightly below 0, which sinks them
 * into whatever it stands on.
 */
function crow(): Parts {
  const [black, wing, horn] = [0x1c1a24, 0x2c2a3a, 0x5a5a4a];
  return [
    ball(0.085, black, { y: 0.09, sx: 1.35, sy: 0.9, sz: 1 }, 7, 5),
    ball(0.06, black, { x: 0.09, y: 0.18 }, 7, 5),
    coloredMesh(alongX(conePrim(0.024, 0.08, 4)), horn, { x: 0.18, y: 0.17, rz: -0.15 }),
    coloredMesh(boxPrim(0.14, 0.012, 0.07), wing, { x: -0.15, y: 0.07, rz: 0.35 }),
    ...SIDES.flatMap((s) => [
      ball(0.015, ultraGlow(0xff8a1a, 1.8), { x: 0.13, y: 0.2, z: 0.04 * s }, 4, 2),
      ball(0.07, wing, { x: -0.02, y: 0.11, z: 0.07 * s, rx: -0.3 * s, sx: 1.5, sy: 0.4, sz: 0.5 }, 5, 3),
      coloredMesh(conePrim(0.012, 0.06, 3).rotateZ(Math.PI), horn, { x: 0.02, y: 0.02, z: 0.03 * s }),
    ]),
  ];
}

/**
 * The sign of z tells which side the hand is on, and mirrors the straws with it, so one function
 * serves both hands. The straws are made outside cuffedHand and therefore get the hands tag here.
 */
function scarecrowHand(hand: Point3): Parts {
  const [x, y, z] = hand;
  const s = Math.sign(z);
  return [
    ...cuffedHand(hand, BURLAP, CLOAK),
    ...tagLimb(LIMB_HANDS, [
      cord([x - 0.06, y + 0.06, z - 0.1 * s], [-0.3, 1, -0.3 * s], 0.11, 0.025, STRAW),
      cord([x - 0.04, y + 0.03, z - 0.12 * s], [-0.6, 0.5, -0.5 * s], 0.1, 0.025, STRAW_DARK),
    ]),
  ];
}

// Pumpkin

const PUMPKIN = 0xf5841a;
const PUMPKIN_RIB = 0xb84e0c;
const PUMPKIN_TOP = 0x8a7a20;
const VINE = 0x4a8a2a;
const CARVED = 0x3a1606;
const CANDLE = 0xffb62a;
const CANDLE_CORE = 0xfff2a8;

/** Its top is sunk in, so that it ends lower than `high` says. */
const GOURD = { y: 1.15, wide: 0.63, high: 0.56 };

/** From 0 on a ridge to 1 in a groove. */
const groove = (azimuth: number): number => (1 - Math.cos(8 * azimuth)) / 2;

/** The skin of the pumpkin in a direction, and `out` above it. */
function pumpkinPoint(elevation: number, azimuth: number, out = 0): Point3 {
  // Grooves cut up to 8 percent deep: at the equator a ridge is 0.63 from the axis and a groove
  // 0.58. The extra `flat` lets them fade towards the poles. The sixth power keeps the sinking to
  // the very top: at `up` 0.5 it takes 0.004, at 1 it takes 0.28. The skin therefore peaks near
  // 0.75 of `high` and dips to 0.72 in the centre, where the stalk stands.
  const [flat, up] = [Math.cos(elevation), Math.sin(elevation)];
  const reach = GOURD.wide * flat * (1 - 0.08 * groove(azimuth) * flat) + out * flat;
  const sunk = up > 0 ? 0.28 * up ** 6 : 0;
  return [reach * Math.cos(azimuth), GOURD.y + GOURD.high * (up - sunk) + out * up, reach * Math.sin(azimuth)];
}

/**
 * The sphere has 16 segments around, one vertex per 22.5 degrees, and the eight grooves make those
 * vertices fall on ridge and groove in turn. Another segment count would blur the ribs or lose
 * them.
 */
function pumpkinShell(): BufferGeometry {
  const shell = reshape(spherePrim(1, 16, 10), (vertex) => {
    // Rounding can leave y a hair beyond 1, and asin would then give NaN and break the vertex; the
    // clamp prevents that.
    const elevation = Math.asin(Math.max(-1, Math.min(1, vertex.y)));
    vertex.set(...pumpkinPoint(elevation, Math.atan2(vertex.z, vertex.x)));
  });
  const part = coloredMesh(shell, PUMPKIN);
  const points = part.getAttribute('position');
  const colors = part.getAttribute('color');
  // Colours follow the finished shape. `rib` darkens the grooves and adds up to 0.36 towards the
  // underside. The greenish top begins at height 0.55 and reaches a mix of about 0.3 at the rim.
  for (let i = 0; i < points.count; i++) {
    const high = (points.getY(i) - GOURD.y) / GOURD.high;
    const rib = 0.9 * groove(Math.atan2(points.getZ(i), points.getX(i))) + 0.6 * Math.max(0, -high - 0.4);
    const side = hexMix(PUMPKIN, PUMPKIN_RIB, rib);
    colors.setXYZ(i, ...linearColor(hexMix(side, PUMPKIN_TOP, 1.6 * (high - 0.55))));
  }
  return part;
}

/** A spot on the face: to the side, and up. */
type Spot = readonly [around: number, up: number];

/** The face is drawn small and cut large. */
const FACE_SCALE = 1.3;
const CUTS = 4;

/**
 * A Spot names the side first while pumpkinPoint wants elevation first, so the two swap here. The
 * eye corner (0.5, 0.19) lands at azimuth 0.65 and elevation 0.247.
 */
const onFace = ([around, up]: Spot, depth: number): Point3 => pumpkinPoint(FACE_SCALE * up, FACE_SCALE * around, depth);

/**
 * `t` is not limited to 0 to 1; carvedPolygon goes past 1 to push corners outward from the middle.
 */
const between = (a: Spot, b: Spot, t: number): Spot => [a[0] + (b[0] - a[0]) * t, a[1] + (b[1] - a[1]) * t];

/** Stripes that bend with the skin, each between an upper and a lower spot; all in one part. */
function carvedBand(upper: readonly Spot[], lower: readonly Spot[], depth: number, color: PartColor): BufferGeometry {
  // Both lines should have the same number of spots, since they are paired by index; an upper spot
  // without a partner would shrink to a point. The cuts between them make the stripe follow the
  // curve instead of passing through the skin.
  const rows = Array.from({ length: CUTS + 1 }, (_, cut) =>
    upper.map((spot, k) => onFace(between(spot, lower[k] ?? spot, cut / CUTS), depth)),
  );
  return gridSurface(rows, color, ([x, y, z]) => [x, y - GOURD.y, z]);
}

/** A triangle or a tooth: its first two corners are one edge, the others the opposite one. */
function carvedPolygon(corners: readonly Spot[], depth: number, color: PartColor, scale = 1): BufferGeometry {
  const middle: Spot = [
    corners.reduce((sum, [x]) => sum + x, 0) / corners.length,
    corners.reduce((sum, [, y]) => sum + y, 0) / corners.length,
  ];
  // A scale above 1 grows the shape around its middle, below 1 shrinks it. A triangle has no
  // fourth corner, so `d` takes the place of `c` and the opposite edge shrinks to the tip. Four
  // corners must go round the outline, or the band would twist.
  const [a, b, c, d = c] = corners.map((corner) => between(middle, corner, scale));
  if (!a || !b || !c || !d) throw new Error('a carved shape has three or four corners');
  const line = (from: Spot, to: Spot): Spot[] =>
    Array.from({ length: CUTS + 1 }, (_, k) => between(from, to, k / CUTS));
  return carvedBand(line(a, b), line(d, c), depth, color);
}

/**
 * Three layers make the glow: a dark rim enlarged to 1.28 at depth 0.024, the candle light at
 * 0.032 and a small bright core at 0.038. The lashes at 0.034 lie over the light, and walk down
 * the outer edge of the eye.
 */
function pumpkinEyes(lash: boolean): Parts {
  return SIDES.flatMap((s) => {
    const eye: Spot[] = [
      [0.16 * s, 0.15],
      [0.5 * s, 0.19],
      [0.36 * s, 0.44],
    ];
    const lashes = [0, 1, 2].map((k) => {
      const [x, y] = [(0.4 + 0.05 * k) * s, 0.3 - 0.05 * k];
      const strand: Spot[] = [
        [x, y],
        [x + 0.035 * s, y - 0.03],
        [x + 0.1 * s, y + 0.05],
      ];
      return carvedPolygon(strand, 0.034, CARVED);
    });
    return [
      carvedPolygon(eye, 0.024, CARVED, 1.28),
      carvedPolygon(eye, 0.032, ultraGlow(CANDLE, 1.6)),
      carvedPolygon(eye, 0.038, ultraGlow(CANDLE_CORE, 1.9), 0.45),
      ...(lash ? lashes : []),
    ];
  });
}

/**
 * Eleven stations run from -0.58 to 0.58. `bend` is 0 in the middle and 1 at the corners, so the
 * lips rise from -0.09 and -0.27 to 0.06 and -0.035, a grin. Odd stations dip the upper lip and
 * even ones lift the lower, which makes the edge jagged. The teeth lie above the core in the
 * skin's colour and look uncut.
 */
function pumpkinMouth(): Parts {
  const stations = Array.from({ length: 11 }, (_, k) => {
    const x = -0.58 + 0.116 * k;
    const bend = (x / 0.58) ** 2;
    return { x, top: -0.06 + 0.12 * bend - (k % 2 ? 0.03 : 0), low: -0.27 + 0.21 * bend + (k % 2 ? 0 : 0.025) };
  });
  const line = (spot: (station: { x: number; top: number; low: number }) => Spot): Spot[] => stations.map(spot);
  const teeth: readonly Spot[][] = [
    [
      [-0.2, -0.03],
      [-0.08, -0.03],
      [-0.08, -0.12],
      [-0.2, -0.12],
    ],
    [
      [0.12, -0.24],
      [0.24, -0.21],
      [0.24, -0.13],
      [0.12, -0.15],
    ],
  ];
  return [
    carvedBand(
      line(({ x, top }) => [1.06 * x, top + 0.035]),
      line(({ x, low }) => [1.06 * x, low - 0.035]),
      0.024,
      CARVED,
    ),
    carvedBand(
      line(({ x, top }) => [x, top]),
      line(({ x, low }) => [x, low]),
      0.032,
      ultraGlow(CANDLE, 1.6),
    ),
    carvedBand(
      line(({ x, top, low }) => [0.9 * x, (top + low) / 2 + 0.18 * (top - low)]),
      line(({ x, top, low }) => [0.9 * x, (top + low) / 2 - 0.18 * (top - low)]),
      0.038,
      ultraGlow(CANDLE_CORE, 1.9),
    ),
    ...teeth.map((tooth) => carvedPolygon(tooth, 0.044, PUMPKIN)),
  ];
}

/**
 * `top` is 1.542, just below the centre of the dip at about 1.553, so what stands there is rooted
 * in the skin. The disc that ends the stalk shares its tilt, and is shifted to x = -0.05 to meet
 * the leaning end.
 */
function pumpkinTop(lash: boolean, color: number): Parts {
  const top = GOURD.y + 0.7 * GOURD.high;
  const curl = new TorusGeometry(0.075, 0.012, 3, 12, 1.5 * Math.PI).rotateX(RIGHT_ANGLE);
  const stalk = [
    coloredMesh(cylinderPrim(0.045, 0.07, 0.2, 6), 0x5a5a22, { x: -0.02, y: top + 0.08, rz: 0.28 }),
    coloredMesh(cylinderPrim(0.046, 0.046, 0.01, 6), 0x3a3a14, { x: -0.05, y: top + 0.18, rz: 0.28 }),
    coloredMesh(curl, VINE, { x: 0.02, y: top + 0.05, z: -0.12 }),
    leafBetween([0, top + 0.03, 0.05], [0.08, top + 0.08, 0.24], 0.07, VINE, 6, 4),
  ];
  if (!lash) return stalk;
  const petals = [0, 1, 2, 3, 4].map((k) => {
    const a = (2 * Math.PI * k) / 5;
    return ball(0.035, 0xff7ab0, {
      x: 0.06 + 0.04 * Math.cos(a),
      y: top + 0.1,
      z: -0.06 + 0.04 * Math.sin(a),
      sy: 0.5,
    });
  });
  const bow = SIDES.map((s) =>
    coloredMesh(conePrim(0.04, 0.08, 4), color, {
      x: -0.1 + 0.04 * s,
      y: top + 0.06,
      z: 0.12,
      ry: 0.4,
      rz: RIGHT_ANGLE * s,
      sx: 1,
      sy: 1,
      sz: 0.5,
    }),
  );
  return [...stalk, ...petals, ball(0.025, 0xffe060, { x: 0.06, y: top + 0.112, z: -0.06 }, 4, 2), ...bow];
}

/**
 * This is the whole head: pumpkinLord adds no farmerFace. The nose has the same rim and light as
 * the eyes, without a core.
 */
function pumpkinHelm(lash: boolean, color: number): Parts {
  const nose: Spot[] = [
    [-0.07, 0.04],
    [0.07, 0.04],
    [0, 0.13],
  ];
  return [
    pumpkinShell(),
    ...pumpkinEyes(lash),
    carvedPolygon(nose, 0.024, CARVED, 1.35),
    carvedPolygon(nose, 0.032, ultraGlow(CANDLE, 1.6)),
    ...pumpkinMouth(),
    ...pumpkinTop(lash, color),
  ];
}

/** Pigtails of straw that look out under the pumpkin. */
function strawPigtails(color: number): Parts {
  return SIDES.flatMap((s) => {
    // Knot, bow and loose end share this point. The two straw balls sit above it at elevations
    // 0.05 and -0.15, so the pigtail reads downward to the bow.
    const [x, y, z] = eggPoint(-0.3, 1.42 * s, 0.14);
    const bow = SIDES.map((k) =>
      coloredMesh(conePrim(0.05, 0.1, 5), color, {
        x: x + 0.05 * k,
        y: y + 0.01,
        z,
        rz: -RIGHT_ANGLE * k + 0.25 * k,
        sx: 1,
        sy: 1,
        sz: 0.5,
      }),
    );
    return [
      ball(0.08, STRAW, { ...eggSpot(0.05, 1.42 * s, 0.1), sx: 0.9, sy: 1.45, sz: 0.9 }, 6, 4),
      ball(0.08, STRAW, { ...eggSpot(-0.15, 1.42 * s, 0.13), sx: 0.9, sy: 1.45, sz: 0.9 }, 6, 4),
      ball(0.032, hexScale(color, 0.85), { x, y, z }, 5),
      ...bow,
      cord([x, y - 0.02, z], [0, -1, 0.15 * s], 0.13, 0.055, STRAW_DARK, 5),
    ];
  });
}

/**
 * The flattened burlap ball tops out near y = 0.963 and the crow's origin is at 0.93, so its feet
 * are buried in the pad. Move one and the other has to follow.
 */
function pumpkinLord(color: number, lash = false): BodyBuild {
  const p = [
    ...scarecrowShirt(),
    ...raggedCloak(),
    ...scarf(color),
    ball(0.14, BURLAP, { x: -0.04, y: 0.9, z: -0.62, sx: 1, sy: 0.45, sz: 1 }, 7, 4),
    ...placeParts(crow(), { x: -0.04, y: 0.93, z: -0.66, ry: 0.35 }),
    ...scarecrowHand(EGG_HAND),
    ...scarecrowHand(EGG_OFF_HAND),
    ...SIDES.map((s) => eggFoot(s, 0x3a2a1c)),
    ...pumpkinHelm(lash, color),
    ...(lash ? strawPigtails(color) : []),
  ];
  return { p, hands: { c: BURLAP, s: CLOAK } };
}

/**
 * Since `lash` defaults to false, both builders can be called with just a colour. An id that is
 * not listed yields undefined.
 */
export const FARMER_SKINS: Readonly<Record<string, BodyBuilder>> = {
  'farmer.harvest': harvestFestival,
  'farmer.pumpkin': pumpkinLord,
};
