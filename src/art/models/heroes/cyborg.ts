/*
 * Builds an egg-shaped hero whose +z side is metal and whose -z side is skin, together with a
 * raygun. cyborgBody gathers the parts of the body in one flat list, with the skin shell first.
 * The `lash` flag picks the variant: it shortens the metal shell, changes colours and sizes, and
 * swaps some details. Many parts are modelled around the origin with +x as their outward side, and
 * eggSpot then sets them on the body; the arm, the antenna and the cables are given in body
 * coordinates instead.
 */
import { type BufferGeometry, TorusGeometry } from 'three';
import {
  boxPrim,
  coloredMesh,
  cylinderPrim,
  hexScale,
  layBetween,
  lerpPoint,
  type PartColor,
  type Placement,
  type Point3,
  placeParts,
  RIGHT_ANGLE,
  spherePrim,
  tagLimb,
  tubeBetween,
} from '../kit';
import { EGG_OFF_HAND } from './body';
import {
  alongX,
  at,
  clothTone,
  eggBlush,
  eggBox,
  eggEye,
  eggFoot,
  eggShell,
  eggSpot,
  facingX,
  GREY,
  hslOf,
  type Span,
  shellZone,
} from './egg';
import { arcTorus, type BodyBuild, EGG_BODY, LIMB_HANDS, LIMB_WEAPON_ARM, openCylinderPrim, ultraGlow } from './parts';
import { roundedPlate, steelShade } from './surfaces';

/** Half skin, half machine, split down the middle; the feminine one keeps more of the skin. */

const SKIN = 0xd9b27a;
const DARK_METAL = 0x464e58;
const DARKER = 0x2a3038;
const TRIM = 0x363d46;

/**
 * The chest light, the arm ring, the cylinders on the back and the cable ends take their colour
 * here, so they shine in one tone.
 */
const glow = (): PartColor => ultraGlow(0x38e8ff, 1.7);

/** The painted parts. */
export function cyborgTrim(color: number): number {
  // A grey has no hue worth keeping, so anything below the GREY saturation gets a fixed blue:
  // 0x808080 has saturation 0 and becomes 0x2a8ad0. Pure red keeps its hue and its lightness of
  // 0.5, while its saturation drops from 1 to 0.9.
  return hslOf(color).s < GREY ? 0x2a8ad0 : clothTone(color, [0.55, 0.9], [0.4, 0.55]);
}

/** A screw head that faces outward. */
function boltPart(place: Placement, radius = 0.045): BufferGeometry {
  // The cylinder is laid along +x because that is the axis eggSpot points outward. Six sides make
  // the head a hexagon.
  return coloredMesh(alongX(cylinderPrim(radius, radius, 0.035, 6)), 0x9aa2ac, place);
}

/** Built along +x. */
export function metalFist(color: PartColor): BufferGeometry[] {
  const joint = hexScale(color, 0.82);
  // The fingers are 0.056 wide and 0.065 apart, which leaves a gap of 0.009. The thumb is on the
  // -z side, toward the body, because weaponArm holds this fist at positive z.
  return [
    roundedPlate(0.2, 0.17, 0.2, 0.03, color),
    ...[-0.065, 0, 0.065].map((z) => coloredMesh(boxPrim(0.08, 0.1, 0.056), joint, { x: 0.12, y: -0.015, z })),
    coloredMesh(boxPrim(0.11, 0.065, 0.065), joint, { x: 0.06, y: -0.03, z: -0.12, ry: 0.5 }),
  ];
}

// The machine half

const SHELL_STRETCH = 1.21;
/**
 * The same shift and stretch that eggShell gives the steel, so a ring of radius 0.6 follows its
 * surface exactly.
 */
const onShell: Placement = { y: EGG_BODY.y, sy: SHELL_STRETCH };

/** Where the metal of the feminine one ends, as an angle from the top. */
const LASH_EDGE = 1.62;

/**
 * Radius of the level cut through the shell at a given height, with 0.36 as 0.6 squared. At
 * EGG_BODY.y it is the full 0.6; above or below the shell the clamp gives 0 instead of the root of
 * a negative number.
 */
const shellRadius = (height: number): number =>
  Math.sqrt(Math.max(0, 0.36 - ((height - EGG_BODY.y) / SHELL_STRETCH) ** 2));

/** Half a ring around the weapon side. */
const halfRing = (radius: number, tube: number): BufferGeometry =>
  new TorusGeometry(radius, tube, 5, 14, Math.PI).rotateX(RIGHT_ANGLE);

function steelShell(steel: number, lash: boolean): BufferGeometry[] {
  // Azimuths from 0 to pi are the +z half. The short shell ends at LASH_EDGE, just below the
  // widest level, and needs fewer rows.
  const shell = eggShell(0.6, [12, lash ? 8 : 14], steel, [0, lash ? LASH_EDGE : Math.PI], [0, Math.PI], SHELL_STRETCH);
  // The full shell needs one upright ring where the halves meet. The short one gets an arc of 2 *
  // LASH_EDGE, turned so that its middle is on top and both ends stop at the metal's edge, plus a
  // level half ring along that edge. Both follow LASH_EDGE, so moving it moves the seam too.
  const seam = lash
    ? [
        coloredMesh(new TorusGeometry(0.6, 0.03, 5, 20, 2 * LASH_EDGE).rotateZ(RIGHT_ANGLE - LASH_EDGE), TRIM, onShell),
        coloredMesh(halfRing(0.6 * Math.sin(LASH_EDGE), 0.03), TRIM, {
          y: EGG_BODY.y + 0.6 * SHELL_STRETCH * Math.cos(LASH_EDGE),
        }),
      ]
    : [coloredMesh(new TorusGeometry(0.6, 0.032, 5, 32), TRIM, onShell)];
  // The two lower ribs are left out with `lash`, where the metal does not reach down to them. The
  // extra 0.004 lifts a rib off the shell.
  const ribs = (lash ? [1.22] : [0.34, 0.6, 1.22]).map((y) =>
    coloredMesh(halfRing(shellRadius(y) + 0.004, 0.018), DARK_METAL, { y }),
  );
  return [steelShade(shell, 0.1, 1.5, 0.45), ...seam, ...ribs];
}

function visor(steel: number, lash: boolean): BufferGeometry[] {
  const end = lash ? 1.3 : 1.55;
  // The bands are stacked by radius: dark at 0.614, glowing at 0.626, steel at 0.632, over a shell
  // of 0.6. The dark one is 0.07 taller than the glowing one at top and bottom and so frames it.
  // Equal radii would make overlapping bands flicker.
  const band = (radius: number, color: PartColor, polar: Span, azimuth: Span): BufferGeometry =>
    eggShell(radius, [12, 2], color, polar, azimuth, SHELL_STRETCH);
  const lens = ultraGlow(lash ? 0x38e8ff : 0xff5a3a, 1.9);
  const glint = ultraGlow(lash ? 0xc8faff : 0xffd0c8, 1.5);
  return [
    band(0.614, DARKER, [1.09, 1.49], [0.07, end + 0.06]),
    band(0.626, ultraGlow(lash ? 0xe83a98 : 0xd8182a, 1.5), [1.16, 1.42], [0.1, end]),
    band(0.632, steel, [1.055, 1.125], [0.07, end + 0.06]),
    coloredMesh(spherePrim(0.115, 10, 7), DARKER, { ...eggSpot(0.3, 0.45, 0.03), sx: 0.3 }),
    coloredMesh(spherePrim(0.085, 10, 7), lens, { ...eggSpot(0.3, 0.45, 0.05), sx: 0.3 }),
    coloredMesh(spherePrim(0.036, 6, 4), glint, { ...eggSpot(0.33, 0.42, 0.07), sx: 0.5 }),
  ];
}

function chestLight(accent: number, lash: boolean): BufferGeometry[] {
  // Clear of the edge of the short shell.
  const up = lash ? -0.26 : -0.15;
  // Ring and light share this spot; only the small glint is moved outward, to stay in front of the
  // light.
  const spot = eggSpot(up, 0.3);
  return [
    coloredMesh(facingX(new TorusGeometry(0.085, 0.035, 5, 14)), accent, spot),
    coloredMesh(spherePrim(0.07, 8, 6), glow(), { ...spot, sx: 0.4 }),
    coloredMesh(spherePrim(0.03, 5, 3), ultraGlow(0xc8faff, 1.4), { ...eggSpot(up + 0.01, 0.29, 0.028), sx: 0.5 }),
  ];
}

function shoulderPad(steel: number, accent: number, lash: boolean): BufferGeometry[] {
  // Just the upper half of a sphere. The accent dome is slightly larger than the steel one but
  // squeezed to 0.58 in z, so it shows as a stripe over the middle and sinks into the steel at the
  // sides.
  const dome = (radius: number): BufferGeometry => shellZone(radius, [24, 6], [0, RIGHT_ANGLE]);
  const parts = [
    steelShade(coloredMesh(dome(0.26), steel, { sy: 0.72 }), 0, 0.19, 0.35),
    coloredMesh(dome(0.272), accent, { sx: 1, sy: 0.74, sz: 0.58 }),
    coloredMesh(new TorusGeometry(0.255, 0.035, 5, 16).rotateX(RIGHT_ANGLE), DARK_METAL),
    coloredMesh(spherePrim(0.03, 6, 4), hexScale(accent, 0.7), { x: 0.25, y: 0.03 }),
  ];
  const place: Placement = lash ? { x: -0.03, y: 1, z: 0.5, s: 0.82 } : { x: -0.03, y: 1.03, z: 0.52 };
  // The pad is tilted as a whole, its top leaning outward to +z.
  return placeParts(parts, { ...place, rx: 0.55 });
}

function weaponArm(steel: number, lash: boolean): BufferGeometry[] {
  const size = lash ? 0.85 : 1;
  const shoulder: Point3 = [-0.04, 0.92, lash ? 0.57 : 0.6];
  const elbow: Point3 = [-0.02, 0.66, lash ? 0.7 : 0.76];
  const wrist: Point3 = [0.16, 0.52, 0.56];
  // Past 64 percent of the forearm its radius is at most 0.11 - 0.02 * 0.64 = 0.0972, so a ring of
  // 0.098 stays outside. Both are multiplied by `size`, which keeps that true for the thinner arm.
  const ring = layBetween(
    openCylinderPrim(0.098 * size, 0.098 * size, 0.045, 10),
    lerpPoint(elbow, wrist, 0.64),
    wrist,
  );
  // Tagged with the hands and not with the arm, like the bare hand on the other side.
  const fist = placeParts(metalFist(steel), { x: 0.24, y: 0.5, z: 0.5, ry: 0.2, rz: -0.25, s: lash ? 0.88 : 1 });
  return [
    ...tagLimb(LIMB_WEAPON_ARM, [
      tubeBetween(shoulder, elbow, 0.085 * size, 0.072 * size, DARK_METAL, 8),
      steelShade(coloredMesh(spherePrim(0.095 * size, 9, 6), steel, at(elbow)), elbow[1] - 0.1, elbow[1] + 0.1),
      steelShade(tubeBetween(elbow, wrist, 0.11 * size, 0.09 * size, steel, 9), 0.45, 0.75),
      coloredMesh(ring, glow()),
    ]),
    ...tagLimb(LIMB_HANDS, fist),
  ];
}

function backPack(accent: number): BufferGeometry[] {
  const parts = [
    roundedPlate(0.14, 0.42, 0.36, 0.03, DARK_METAL, { x: 0.02 }),
    coloredMesh(boxPrim(0.02, 0.3, 0.05), accent, { x: 0.09 }),
    coloredMesh(boxPrim(0.06, 0.06, 0.34), DARKER, { x: 0.04, y: 0.22 }),
    ...[-0.11, 0.11].flatMap((z) => [
      coloredMesh(cylinderPrim(0.036, 0.036, 0.34, 8), glow(), { x: 0.12, z }),
      coloredMesh(cylinderPrim(0.035, 0.042, 0.11, 8), DARKER, { y: 0.3, z }),
    ]),
  ];
  // Built with +x as the side away from the body; azimuth pi turns that side to the back.
  return placeParts(parts, eggSpot(-0.05, Math.PI, 0.02));
}

function antenna(lash: boolean): BufferGeometry[] {
  // Only the position is taken, not the rotation, so the base stands upright instead of leaning
  // with the shell.
  const { x, y, z } = eggSpot(1.05, 1.5, -0.02);
  const tip: Point3 = [x - 0.05, y + (lash ? 0.3 : 0.44), z + 0.06];
  return [
    coloredMesh(cylinderPrim(0.08, 0.08, 0.05, 8), DARKER, { x, y: y + 0.01, z }),
    tubeBetween([x, y, z], tip, 0.035, 0.022, DARK_METAL, 6),
    coloredMesh(spherePrim(0.07, 9, 6), ultraGlow(0xff2a36, 1.8), { x: tip[0], y: tip[1] + 0.03, z: tip[2] }),
  ];
}

function cableTail(accent: number): BufferGeometry[] {
  const cables: readonly (readonly [dz: number, color: number])[] = [
    [0, DARKER],
    [0.07, 0x3a4450],
    [-0.07, DARKER],
  ];
  const port = cylinderPrim(0.075, 0.06, 0.08, 8).rotateZ(1.2);
  return [
    coloredMesh(port, accent, { x: -0.57, y: 1, z: 0.16 }),
    ...cables.flatMap(([dz, color], i) => {
      // The cables fan out: `dz` counts once at the port, 1.5 times at the bend and twice at the
      // end, so 0.07 grows to 0.14. The index gives them different lengths, with ends at heights
      // 0.6, 0.65 and 0.7.
      const bend: Point3 = [-0.62, 0.9 - 0.03 * i, 0.19 + 1.5 * dz];
      const end: Point3 = [-0.64, 0.6 + 0.05 * i, 0.22 + 2 * dz];
      return [
        tubeBetween([-0.6, 0.99, 0.16 + dz], bend, 0.035, 0.032, color, 6),
        tubeBetween(bend, end, 0.032, 0.026, color, 6),
        coloredMesh(spherePrim(0.04, 6, 4), glow(), { x: end[0], y: end[1] - 0.02, z: end[2] }),
      ];
    }),
  ];
}

// The living half

function livingFace(lash: boolean): BufferGeometry[] {
  // eggEye multiplies its shifts by this same ratio, so dividing by it here gives them directly as
  // angles on the egg. The 0.13 must match `eye` below.
  const unit = 0.13 / EGG_BODY.r;
  const parts = [
    ...eggEye({
      up: 0.3,
      around: -0.36,
      eye: 0.13,
      iris: 0x1a1a1a,
      gaze: [-0.01 / unit, 0.03 / unit],
      glint: [0.03 / unit, 0],
    }),
    eggBox([0.05, 0.045, 0.2], lash ? 0x6a4020 : 0x5a3a1a, [0.6, -0.38, 0.01], lash ? 0.2 : -0.15),
    // A crooked smile, on its own half.
    arcTorus(0.09, 0.022, 0x7a3a2a, eggSpot(0, -0.16, 0.004), true, 0.6 * Math.PI, { pitch: 0.35 }),
  ];
  if (!lash) return parts;
  // The outer lash sits lower and turns further: k = 0.55 gives an elevation of about 0.5 and a
  // turn of -0.73, k = 0.95 about 0.47 and -0.97.
  const lashes = [0.55, 0.95].map((k) =>
    eggBox([0.014, 0.055, 0.022], 0x2a1a14, [0.3 + 0.22 * (1.1 - 0.35 * k), -0.36 - 0.19 * k, 0.026], -(0.4 + 0.6 * k)),
  );
  const blush = eggBlush(0.02, -0.55, 0.08, 0xff8a8a);
  return [...parts, ...lashes, blush];
}

export function cyborgBody(color: number, lash = false): BodyBuild {
  const steel = lash ? 0xe2e8ee : 0xc8d0da;
  const accent = cyborgTrim(color);
  // The skin has to stay first, as egg.test.ts reads it from there. Without `lash` it is only the
  // -z half, since steel covers the other; with `lash` it goes all the way round, because it shows
  // below the short shell. Its radius of 0.58 keeps it under the steel.
  const p = [
    lash ? eggShell(0.58, [16, 12], SKIN) : eggShell(0.58, [9, 12], SKIN, undefined, [-Math.PI, 0]),
    eggFoot(-1, hexScale(SKIN, 0.62)),
    eggFoot(1, DARK_METAL),
    ...steelShell(steel, lash),
    ...visor(steel, lash),
    ...chestLight(accent, lash),
    boltPart(eggSpot(0.36, 1.85, 0.01)),
    ...(lash ? [] : [boltPart(eggSpot(-0.05, 0.9, 0.012), 0.04)]),
    ...shoulderPad(steel, accent, lash),
    ...weaponArm(steel, lash),
    ...tagLimb(LIMB_HANDS, [coloredMesh(spherePrim(0.12, 8, 5), SKIN, at(EGG_OFF_HAND))]),
    ...backPack(accent),
    ...antenna(lash),
    ...livingFace(lash),
    ...(lash ? cableTail(accent) : []),
  ];
  return { p, hands: { c: steel, s: DARK_METAL } };
}

// Weapon

export function raygunMesh(): BufferGeometry[] {
  // The rings shrink toward the muzzle, with radii 0.085, 0.073 and 0.061 at x 0.22, 0.31 and 0.4,
  // following the barrel as it narrows.
  const ring = (k: number): BufferGeometry =>
    coloredMesh(facingX(new TorusGeometry(0.085 - 0.012 * k, 0.02, 5, 12)), ultraGlow(0x40f0ff, 1.6), {
      x: 0.22 + 0.09 * k,
    });
  return [
    coloredMesh(spherePrim(0.11, 10, 8), 0xd84040, { x: 0.05, sx: 1.55 }),
    coloredMesh(alongX(cylinderPrim(0.035, 0.052, 0.34, 8)), 0xc0c8d0, { x: 0.3 }),
    ring(0),
    ring(1),
    ring(2),
    coloredMesh(spherePrim(0.05, 8, 6), ultraGlow(0x9ff8ff, 1.5), { x: 0.48 }),
    coloredMesh(boxPrim(0.14, 0.12, 0.02), 0xd84040, { x: -0.08, y: 0.12, rz: 0.4 }),
    coloredMesh(boxPrim(0.07, 0.17, 0.06), 0x3a3f48, { x: -0.02, y: -0.14, rz: 0.3 }),
  ];
}
