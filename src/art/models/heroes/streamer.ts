/*
 * Builds an egg-shaped character and its megaphone as lists of coloured three.js geometries.
 * `streamerBody` turns one colour into a cloth colour through `streamerTrim`, then joins the
 * arrays returned by small builders, some of which switch style on `lash`. The front is +x, up is
 * y, and `side` is the sign that mirrors a part across z. Layers on the body are kept apart only
 * by small differences in radius or offset, so a part that moves usually takes its neighbours with
 * it. The builders keep no state between calls.
 */
import { type BufferGeometry, CircleGeometry, OctahedronGeometry, TorusGeometry } from 'three';
import { clamp } from '../../../core/math';
import {
  boxPrim,
  coloredMesh,
  conePrim,
  cylinderPrim,
  hexLighten,
  hexScale,
  type PartColor,
  type Point3,
  placeParts,
  RIGHT_ANGLE,
  SIDES,
  spherePrim,
  tagLimb,
  tubeBetween,
} from '../kit';
import { EGG_OFF_HAND } from './body';
import {
  alongX,
  at,
  cuffedHand,
  eggBlush,
  eggBox,
  eggEye,
  eggFoot,
  eggGrin,
  eggPoint,
  eggShell,
  eggSpot,
  facingX,
  hslColor,
  hslOf,
  shellZone,
} from './egg';
import { type BodyBuild, EGG_BODY, EGG_HAND, LIMB_FEET, ultraGlow } from './parts';
import { bodyRadiusAt, flatPolygon } from './surfaces';

/** A hoodie, headphones, and a small winged camera that never looks away. */

export const SKIN = 0xe4b97e;
export const MAGENTA = 0xff3fb4;
const BRASS = 0xe0b04a;
const DARK_BRASS = 0xa8782a;
const PENNANT = 0xc8303c;

/**
 * A torus starts upright around the z axis; the quarter turn about x lays it flat around y.
 */
const flatRing = (radius: number, tube: number, steps = 20): BufferGeometry =>
  new TorusGeometry(radius, tube, 5, steps).rotateX(RIGHT_ANGLE);

/** Orange and brown hoodies would vanish against the skin: they turn blue-violet. */
export function streamerTrim(color: number): number {
  const { h, s, l } = hslOf(color);
  // Only muted hues count as skin-like: at saturation 0.8 or more an orange keeps its hue. A hue
  // of 0.1 becomes 0.75.
  const skinLike = h > 0.05 && h < 0.17 && s < 0.8;
  // Lightness is squeezed into a narrow band, so a very dark or very pale colour still gives
  // readable cloth: 0.6 becomes 0.432, and 1 is cut from 0.72 to 0.5.
  return hslColor(skinLike ? (h + 0.65) % 1 : h, clamp(s, 0.5, 0.72), clamp(0.72 * l, 0.4, 0.5));
}

// Clothes

/** The neckline dips toward the front. */
const NECK_TILT = -0.35;
/**
 * The cut lies just above the middle of the sphere, at 0.6 * 0.075 = 0.045. That is the height the
 * collar is lifted to in `hoodie`, so the two numbers must change together.
 */
const NECK_POLAR = Math.acos(0.075);

function hoodie(cloth: number): BufferGeometry[] {
  const trim = hexScale(cloth, 0.7);
  const onEgg = { y: EGG_BODY.y, sy: 1.2 };
  // sin(NECK_POLAR) gives the radius of the cut edge, about 0.598; the extra 0.01 lets the collar
  // sit just outside it.
  const collar = flatRing(0.6 * Math.sin(NECK_POLAR) + 0.01, 0.045, 24);
  // Cloth and collar are tilted while still centred on the origin and then share `onEgg`, so the
  // collar stays on the rim. The pouch is two shells: the lighter one lies 0.01 farther out and
  // covers a smaller range, which leaves the trim showing as a border.
  return [
    coloredMesh(shellZone(0.6, [18, 8], [NECK_POLAR, Math.PI]).rotateZ(NECK_TILT), cloth, onEgg),
    coloredMesh(collar.translate(0, 0.045, 0).rotateZ(NECK_TILT), trim, onEgg),
    coloredMesh(flatRing(bodyRadiusAt(0.2) + 0.03, 0.045), trim, { y: 0.2 }),
    eggShell(0.616, [10, 4], trim, [RIGHT_ANGLE + 0.36, RIGHT_ANGLE + 0.96], [-0.66, 0.66]),
    eggShell(0.626, [10, 4], hexLighten(cloth, 0.08), [RIGHT_ANGLE + 0.41, RIGHT_ANGLE + 0.91], [-0.58, 0.58]),
    ...SIDES.flatMap((side) => {
      const [seamTop, seamEnd] = [eggPoint(-0.45, 0.54 * side, 0.04), eggPoint(-0.82, 0.6 * side, 0.035)];
      // Shared by the cord and its tip. The tip is 0.06 high and centred 0.025 lower, so it
      // overlaps the cord end by 0.005.
      const end = eggPoint(-0.5, 0.24 * side, 0.05);
      return [
        tubeBetween(seamTop, seamEnd, 0.016, 0.016, hexScale(cloth, 0.5), 4, true),
        tubeBetween(eggPoint(-0.22, 0.2 * side, 0.05), end, 0.018, 0.018, hexLighten(cloth, 0.8), 6),
        coloredMesh(boxPrim(0.035, 0.06, 0.035), 0xd8d8e0, { x: end[0], y: end[1] - 0.025, z: end[2] }),
      ];
    }),
    ...playButton(0xe8303e, 0xffffff),
    ...foldedHood(cloth, trim),
  ];
}

/** On the pouch of the hoodie. */
export function playButton(button: PartColor, sign: PartColor): BufferGeometry[] {
  // The sign points toward -z, which is to the right for someone facing the front of the body.
  const triangle = flatPolygon(
    [
      [0, 0.045, 0.035],
      [0, -0.045, 0.035],
      [0, 0, -0.05],
    ],
    sign,
  );
  // The plate is 0.03 thick and centred at 0.055, so its face lies at 0.07. The sign at 0.072
  // clears it by 0.002; at equal depth the two would flicker.
  return [
    coloredMesh(boxPrim(0.03, 0.15, 0.2), button, eggSpot(-0.66, 0, 0.055)),
    ...placeParts([triangle], eggSpot(-0.66, 0, 0.072)),
  ];
}

/** The bag comes first. */
export function foldedHood(cloth: number, trim: number): BufferGeometry[] {
  // The dark, flattened ball fills the hole of the ring. Its top, at 0.05 - 0.012 = 0.038, stays
  // below the top of the rim at 0.05, so the opening looks hollow.
  const opening = [
    coloredMesh(flatRing(0.2, 0.05, 16), trim, { sz: 1.2 }),
    coloredMesh(spherePrim(0.2, 12, 4), hexScale(cloth, 0.42), { y: -0.012, sy: 0.25, sz: 1.2 }),
  ];
  return [
    coloredMesh(spherePrim(0.3, 12, 8), cloth, { x: -0.5, y: 0.82, sx: 0.62, sy: 0.72, sz: 1 }),
    ...placeParts(opening, { x: -0.57, y: 1, rz: 0.5 }),
  ];
}

function sneaker(side: number): BufferGeometry[] {
  // Stretching takes the radius from 0.12 to 0.222, so the sole runs from x = -0.112 to 0.332.
  const sole = coloredMesh(cylinderPrim(0.12, 0.12, 0.05, 14), 0xf4f0ea, {
    x: 0.11,
    y: 0.03,
    z: 0.25 * side,
    sx: 1.85,
  });
  return [eggFoot(side, 0x3a3448), ...tagLimb(LIMB_FEET, [sole])];
}

// Head

export function streamerMouth(lash: boolean): BufferGeometry[] {
  return [
    ...eggGrin(0, 0.15, lash ? 0x8a2a3a : 0x5a1e1e),
    coloredMesh(spherePrim(0.0675, 7, 5), 0xff6f80, { ...eggSpot(-0.093 / EGG_BODY.r, 0, 0.018), sx: 0.4, sz: 1.3 }),
  ];
}

function streamerFace(lash: boolean): BufferGeometry[] {
  const [eye, up] = [0.145, 0.3];
  // Turns a length on the face into an angle on the egg: 0.145 / 0.58 = 0.25 radians. Lashes,
  // brows and blush are placed in this unit, so they keep their distance from the eye when its
  // size changes.
  const unit = eye / EGG_BODY.r;
  return [
    ...SIDES.flatMap((side) => {
      const around = 0.36 * side;
      // `around` already carries the sign of the side, so offsets added to it need `side` as well.
      // The blush repeats the 0.36 instead of using `around`; change both together.
      return [
        ...eggEye({
          up,
          around,
          eye,
          iris: 0x2a1640,
          irisSize: 0.6,
          gaze: [-0.08, -0.04 * side],
          glint: [0.18, -0.16],
          glintSize: 0.25,
        }),
        lash
          ? eggBox(
              [0.02, 0.5 * eye, 0.03],
              0x2a1a14,
              [up + 0.62 * unit, around + 0.95 * unit * side, 0.1 * eye],
              1.05 * side,
            )
          : eggBox([0.4 * eye, 0.32 * eye, 1.6 * eye], 0x5a3a1a, [up + 1.9 * unit, around, 0.05 * eye], 0.25 * side),
        eggBlush(up - 1.6 * unit, side * (0.36 + 1.45 * unit), 0.62 * eye),
      ];
    }),
    ...streamerMouth(lash),
  ];
}

function hair(lash: boolean): BufferGeometry[] {
  const color = lash ? 0xffbcd8 : 0x6a3a1e;
  const light = 0x8a4e28;
  // With `lash`, four locks form a fringe whose outer ones sit slightly lower: 0.835 at 0.45
  // against 0.865 at 0.15. Otherwise it is a swept tuft, whose cone is moved up by half its height
  // before turning so that it pivots at its base.
  const front = lash
    ? [-0.45, -0.15, 0.15, 0.45].map((around) =>
        coloredMesh(spherePrim(0.12, 7, 5), color, {
          ...eggSpot(0.88 - 0.1 * Math.abs(around), around, -0.005),
          sx: 0.38,
          sy: 1.15,
          sz: 1.1,
        }),
      )
    : [
        coloredMesh(spherePrim(0.19, 9, 6), light, { ...eggSpot(0.8, -0.1, -0.02), sx: 0.55, sy: 0.75, sz: 1.5 }),
        coloredMesh(conePrim(0.08, 0.2, 6).translate(0, 0.1, 0).rotateZ(-0.9), light, eggSpot(0.76, 0.3, 0.02)),
      ];
  // The first shell leaves the face open for 1.15 radians to either side of the front. The second
  // caps the crown, and the overlap from 0.7 to 0.74 hides the join.
  return [
    eggShell(0.6, [14, 3], color, [0.7, 1.25], [1.15, 2 * Math.PI - 1.15]),
    eggShell(0.6, [16, 3], color, [0, 0.74]),
    ...front,
  ];
}

export function catEar(side: number, color: PartColor, lining: PartColor): BufferGeometry[] {
  // The lining leans from x = 0.046 at its base to 0.021 at its tip, following the narrowing cone.
  const inner = flatPolygon(
    [
      [0.046, -0.08, -0.045],
      [0.046, -0.08, 0.045],
      [0.021, 0.03, 0],
    ],
    lining,
  );
  const ear = coloredMesh(conePrim(0.11, 0.2, 4), color, { ry: Math.PI / 4, sx: 0.55 });
  // Ear and lining are placed as one group, so the lining stays on its face; the signed tilt leans
  // either ear outward.
  return placeParts([ear, inner], at(eggPoint(1, side * RIGHT_ANGLE, 0.12), { rx: 0.55 * side }));
}

/** Half of the band over the head. */
export function headphoneBand(side: number, out: number, color: PartColor): BufferGeometry[] {
  // Four points climb from 0.42 to the crown, where the halves for both sides meet. The middle two
  // are raised by 0.012, because straight tubes between points cut inside the curve.
  const band = [0, 1, 2, 3].map((r) =>
    eggPoint(0.42 + ((RIGHT_ANGLE - 0.42) * r) / 3, side * RIGHT_ANGLE, out + (r === 1 || r === 2 ? 0.012 : 0)),
  );
  // After `slice(1)` the index `r` refers to the point before `point`, so each tube runs from the
  // previous point to this one. The balls round off the joints.
  return band
    .slice(1)
    .flatMap((point, r) => [
      tubeBetween(band[r] as Point3, point, 0.04, 0.04, color, 8, true),
      coloredMesh(spherePrim(0.04, 8, 6), color, at(point)),
    ]);
}

export function microphoneBoom(color: PartColor, ball: PartColor): BufferGeometry[] {
  // Both points keep clear of the egg, whose widest radius is 0.58: they lie about 0.656 and 0.628
  // from its axis.
  const [bend, mouth]: readonly [Point3, Point3] = [
    [0.4, 0.72, 0.52],
    [0.54, 0.72, 0.32],
  ];
  return [
    tubeBetween([0.05, 0.9, 0.64], bend, 0.02, 0.02, color, 5, true),
    tubeBetween(bend, mouth, 0.02, 0.02, color, 5, true),
    coloredMesh(spherePrim(0.055, 7, 5), ball, at(mouth)),
  ];
}

function headphones(lash: boolean): BufferGeometry[] {
  const color = lash ? 0xf4eef6 : 0x2a2a34;
  const out = lash ? 0.075 : 0.045;
  const rings = lash ? [MAGENTA, 0xb07aff] : [0x2ee8ff, MAGENTA];
  // The pad uses the same `out` as the band, so it stays on the crown where the halves meet.
  const parts = [
    coloredMesh(boxPrim(0.13, 0.05, 0.32), lash ? 0xd8cce0 : 0x4a4a58, {
      y: EGG_BODY.y + EGG_BODY.ry + out + 0.01,
    }),
  ];
  SIDES.forEach((side, i) => {
    parts.push(...headphoneBand(side, out, color));
    const cup = [
      coloredMesh(spherePrim(0.18, 10, 8).rotateZ(RIGHT_ANGLE), color, { sx: 0.55 }),
      coloredMesh(facingX(new TorusGeometry(0.115, 0.032, 5, 14)), ultraGlow(rings[i] ?? MAGENTA, 1.8), { x: 0.085 }),
    ];
    parts.push(...placeParts(cup, eggSpot(0.3, side * RIGHT_ANGLE, 0.07)));
    if (lash) parts.push(...catEar(side, color, ultraGlow(MAGENTA, 1.5)));
  });
  return [...parts, ...microphoneBoom(color, 0x3a3a46)];
}

// The camera that follows, on a stick over the shoulder

function wingedCamera(): BufferGeometry[] {
  // Modelled around its own origin, looking along +x. Mirroring a wing reverses its winding, which
  // does no harm because `flatPolygon` draws both sides.
  return [
    coloredMesh(new OctahedronGeometry(0.14), ultraGlow(0x9a6cff, 1.4), { sy: 1.25, sz: 0.85 }),
    coloredMesh(facingX(new TorusGeometry(0.068, 0.022, 5, 12)), BRASS, { x: 0.09 }),
    coloredMesh(alongX(cylinderPrim(0.055, 0.055, 0.03, 10)), 0x1a2a4a, { x: 0.095 }),
    coloredMesh(cylinderPrim(0.022, 0.03, 0.04, 6), DARK_BRASS, { y: 0.17 }),
    coloredMesh(spherePrim(0.04, 6, 4), ultraGlow(0xff2a3a, 2.2), { y: 0.21 }),
    ...SIDES.map((side) =>
      flatPolygon(
        [
          [-0.02, 0.02, 0.06 * side],
          [-0.04, 0.2, 0.36 * side],
          [-0.03, 0.04, 0.32 * side],
          [-0.03, 0.03, 0.22 * side],
          [-0.02, -0.04, 0.14 * side],
        ],
        0x3a2a4a,
      ),
    ),
  ];
}

function cameraStick(): BufferGeometry[] {
  // Both tubes and the brass ball share this point. The second tube ends inside the camera body,
  // so moving the camera means moving that end too.
  const joint: Point3 = [-0.56, 1.26, -0.76];
  return [
    tubeBetween([-0.6, 0.98, -0.3], joint, 0.026, 0.024, DARK_BRASS, 6, true),
    tubeBetween(joint, [-0.32, 1.34, -0.9], 0.024, 0.02, DARK_BRASS, 6, true),
    coloredMesh(spherePrim(0.04, 6, 4), BRASS, at(joint)),
    ...placeParts(wingedCamera(), { x: -0.27, y: 1.42, z: -0.9, ry: -0.3 }),
  ];
}

export function streamerBody(color: number, lash = false): BodyBuild {
  const cloth = streamerTrim(color);
  // The same factor as the trim in `hoodie`, so that cuffs and collar match.
  const cuff = hexScale(cloth, 0.7);
  // The skin shell reaches under its neighbours: it starts at 0.6, below the hair cap that ends at
  // 0.74, and runs to 1.95, past the dipped front of the neckline at about 1.85.
  const p = [
    eggShell(0.58, [16, 6], SKIN, [0.6, 1.95]),
    ...SIDES.flatMap(sneaker),
    ...hoodie(cloth),
    ...cuffedHand(EGG_HAND, SKIN, cuff, [0.11, 0.09]),
    ...cuffedHand(EGG_OFF_HAND, SKIN, cuff, [0.11, 0.09]),
    ...streamerFace(lash),
    ...hair(lash),
    ...headphones(lash),
    ...cameraStick(),
  ];
  return { p, hands: { c: SKIN } };
}

// Weapon

function pennant(): BufferGeometry[] {
  // The tails start at the lower edge of the cloth, -0.1 - 0.065 = -0.165, and leave a notch
  // between them.
  const tails: readonly Point3[][] = [
    [
      [0.11, -0.165, 0],
      [0.11, -0.25, 0],
      [0.165, -0.165, 0],
    ],
    [
      [0.235, -0.165, 0],
      [0.29, -0.25, 0],
      [0.29, -0.165, 0],
    ],
  ];
  return [
    coloredMesh(boxPrim(0.18, 0.13, 0.012), PENNANT, { x: 0.2, y: -0.1 }),
    coloredMesh(boxPrim(0.18, 0.022, 0.016), 0xf0c040, { x: 0.2, y: -0.035 }),
    coloredMesh(new OctahedronGeometry(0.034), 0xf0c040, { x: 0.2, y: -0.1, sz: 0.5 }),
    ...tails.map((tail) => flatPolygon(tail, PENNANT)),
  ];
}

export function megaphoneMesh(): BufferGeometry[] {
  const tube = (top: number, bottom: number, length: number, x: number, color: number, sides = 8): BufferGeometry =>
    coloredMesh(alongX(cylinderPrim(top, bottom, length, sides)), color, { x });
  const ring = (radius: number, thick: number, x: number, color: number): BufferGeometry =>
    coloredMesh(facingX(new TorusGeometry(radius, thick, 5, 16)), color, { x });
  // The barrel ends at x = 0.2, exactly where the horn begins (0.38 - 0.18). The dark disc of 0.14
  // reaches just under the rim, whose inner edge is at 0.136.
  const parts = [
    tube(0.036, 0.036, 0.3, 0.05, BRASS),
    tube(0.05, 0.03, 0.06, -0.12, DARK_BRASS),
    tube(0.048, 0.048, 0.03, 0.12, DARK_BRASS),
    tube(0.16, 0.042, 0.36, 0.38, BRASS, 14),
    ring(0.16, 0.024, 0.56, 0xf6d880),
    coloredMesh(facingX(new CircleGeometry(0.14, 14)), 0x3a2410, { x: 0.565 }),
    ring(0.06, 0.016, 0.567, DARK_BRASS),
    coloredMesh(boxPrim(0.07, 0.17, 0.06), 0x5a3020, { y: -0.1, rz: -0.18 }),
    coloredMesh(boxPrim(0.03, 0.05, 0.03), 0xf0c040, { x: 0.07, y: -0.06 }),
    ...pennant(),
  ];
  // The tilt comes last and turns everything together, so the parts above can be laid out along a
  // straight x axis.
  return placeParts(parts, { rz: 0.28, ry: -0.92 });
}
