/*
 * Builds the body of a hooded, masked hero and the dagger that goes with it, as lists of coloured
 * geometries. rogueBody first tones the given colour into an accent and picks a width factor for
 * the slimmer `lash` look, then passes both to the helpers for clothes, gear and face. The loose
 * cloth shares one approach: a plain cone or cylinder is made, and its vertices are then moved by
 * row and column to give pleats and a ragged hem. The hood works alike, with bendHood as the
 * single function that shapes shell, lining, rim and any spot that hoodPoint looks up. The figure
 * looks along +x with y up.
 */
import { type BufferGeometry, CylinderGeometry, TorusGeometry, Vector3 } from 'three';
import { clamp01 } from '../../../core/math';
import {
  boxPrim,
  coloredMesh,
  conePrim,
  cylinderPrim,
  headPoint,
  hexScale,
  lerpPoint,
  type Point3,
  placeParts,
  RIGHT_ANGLE,
  SIDES,
  spherePrim,
  tagLimb,
  tubeBetween,
} from '../kit';
import { blinkMark, swayHanging } from '../vertexkit';
import { LINE } from './body';
import { curveTube, flipWinding, reshape } from './cloth';
import {
  type BodyBuild,
  boxBetween,
  extrudedProfile,
  HEAD_ANCHOR,
  LIMB_LEFT_LEG,
  LIMB_OFF_ARM,
  LIMB_RIGHT_LEG,
  LIMB_ROBE,
  LIMB_WEAPON_ARM,
  lathePart,
  OFF_HAND,
  openCylinderPrim,
  retone,
  sphereZone,
  WEAPON_HAND,
} from './parts';

/** A masked thief in a long ragged coat. Skins find the parts by these colours. */

const DARK = 0x2c2726;
const TORSO = 0x4a4240;
const COAT = 0x6e5874;
const LINING = 0x3e2e46;
const SLEEVE = 0x5a4862;
const STEEL = 0xdce4ee;
const SKIN = 0xe2aa7c;
const BRAID = 0x5e2c1e;

/**
 * Keeps the accent vivid and of middle brightness whatever colour comes in: saturation is raised
 * to at least 0.68, and lightness is held between 0.42 and 0.56, so 0.8 becomes 0.56 and 0.3
 * becomes 0.42.
 */
export function rogueAccent(color: number): number {
  return retone(color, (saturation, lightness) => [
    Math.max(0.68, saturation),
    Math.min(0.56, Math.max(0.42, lightness)),
  ]);
}

// Legs

function bootKnife(): BufferGeometry[] {
  // These coordinates are written for the leg at z = -0.16, which is why legs() adds the knife
  // only where `side` is negative. Moving the legs apart means moving these numbers too.
  return [
    coloredMesh(boxPrim(0.05, 0.15, 0.028), DARK, { x: 0.03, y: 0.32, z: -0.245, rx: 0.06 }),
    coloredMesh(boxPrim(0.07, 0.018, 0.026), STEEL, { x: 0.03, y: 0.405, z: -0.241 }),
    tubeBetween([0.03, 0.413, -0.24], [0.03, 0.46, -0.237], 0.016, 0.016, LINING, 4),
    coloredMesh(spherePrim(0.024, 5, 4), STEEL, { x: 0.03, y: 0.47, z: -0.236 }),
    coloredMesh(openCylinderPrim(0.106, 0.106, 0.03, 7), DARK, { x: 0.006, y: 0.33, z: -0.16 }),
  ];
}

function legs(): BufferGeometry[] {
  return SIDES.flatMap((side) => {
    const z = 0.16 * side;
    // A band whose lower edge is 0.003 wider, to follow the leg. The two calls tilt by 0.22 in
    // opposite directions, so the bands look wound and not stacked.
    const strap = (top: number, x: number, y: number, rx: number): BufferGeometry =>
      coloredMesh(openCylinderPrim(top, top + 0.003, 0.035, 7), 0x8c7c84, { x, y, z, rx });
    return tagLimb(side < 0 ? LIMB_LEFT_LEG : LIMB_RIGHT_LEG, [
      tubeBetween([0.02, 0.22, z], [0, 0.46, 0.9 * z], 0.092, 0.1, 0x4e4252, 7),
      strap(0.1, 0.012, 0.3, 0.22),
      strap(0.104, 0.006, 0.38, -0.22),
      coloredMesh(cylinderPrim(0.105, 0.098, 0.2, 7), DARK, { x: 0.03, y: 0.13, z }),
      coloredMesh(openCylinderPrim(0.122, 0.11, 0.06, 7), TORSO, { x: 0.03, y: 0.23, z }),
      coloredMesh(spherePrim(0.13, 8, 5), DARK, { x: 0.1, y: 0.065, z, sx: 1.6, sy: 0.6 }),
      ...(side < 0 ? bootKnife() : []),
    ]);
  });
}

// Cloth

/** A strip of a cone around the back, open in front; `hem` shapes it by row and column. */
function backCone(
  [top, bottom, height]: Point3,
  [columns, rows]: readonly [number, number],
  sweep: number,
  hem: (vertex: Vector3, row: number, column: number) => void,
): BufferGeometry {
  // A cylinder's angle starts at +z and passes +x at 90 degrees, so 270 degrees is -x, the back.
  // Taking off half the sweep centres the strip there and leaves the gap in front.
  const start = 3 * RIGHT_ANGLE - sweep / 2;
  const cone = new CylinderGeometry(top, bottom, height, columns, rows, true, start, sweep);
  // The vertices come row by row from the top, with columns + 1 in each row because both borders
  // have their own. With 12 columns, vertex 15 is row 1, column 2. The strip is open-ended, so no
  // cap vertices upset this count.
  return reshape(cone, (vertex, i) => hem(vertex, Math.floor(i / (columns + 1)), i % (columns + 1)));
}

function lined(cloth: BufferGeometry, shrink: number, colors: readonly [number, number], y: number): BufferGeometry[] {
  // The inner layer is a copy drawn in toward the axis, with its faces turned round so that it
  // shows from inside. Height is not scaled, so both hems keep the same jagged line. The copy is
  // taken from the shaped cloth; shaping must come before this call.
  const lining = flipWinding(cloth.clone().scale(shrink, 1, shrink));
  return [coloredMesh(cloth, colors[0], { y }), coloredMesh(lining, colors[1], { y })];
}

/** Pleated, with a ragged hem. */
function coat(w: number): BufferGeometry[] {
  // The top row stays in place so that the coat fits the shoulders. Below it, odd columns move out
  // by 7 percent to form pleats, and even columns of the last row drop by 0.07, 0.13 or 0.10:
  // column 2 gives 14 % 3 = 2 and thus 0.13. The pattern is fixed, so the coat comes out the same
  // each time. The hem starts at 0.66 - 0.43 = 0.23, and its lowest points reach 0.10 above the
  // ground.
  const cloth = backCone([0.39 * w, 0.56 * w, 0.86], [12, 2], 2.76, (vertex, row, column) => {
    if (row === 0) return;
    if (column % 2) {
      vertex.x *= 1.07;
      vertex.z *= 1.07;
    } else if (row === 2) vertex.y -= 0.07 + 0.03 * ((7 * column) % 3);
  });
  return swayHanging(tagLimb(LIMB_ROBE, lined(cloth, 0.965, [COAT, LINING], 0.66)));
}

function capelet(w: number, accent: number): BufferGeometry[] {
  // With ten columns, the odd ones of the lower row become five points, and both front borders
  // stay short. The points hang to 0.93 - 0.18 - 0.07 = 0.68.
  const cloth = backCone([0.4 * w, 0.66 * w, 0.36], [10, 1], 3.44, (vertex, row, column) => {
    if (row === 1 && column % 2) vertex.y -= 0.07;
  });
  return swayHanging(lined(cloth, 0.96, [accent, hexScale(accent, 0.72)], 0.93), 0.5);
}

function hipSkirt(w: number): BufferGeometry {
  const around = 12;
  const skirt = reshape(openCylinderPrim(0.31 * w, 0.37 * w, 0.2, around), (vertex, i) => {
    // Vertices 0 to 12 are the upper row, so i - 13 is the column in the lower one. The first and
    // last column lie on the same spot where the cylinder closes; both are even and drop together.
    // An odd `around` would tear the hem open there.
    if (i > around && (i - around - 1) % 2 === 0) vertex.y -= 0.07;
  });
  return coloredMesh(skirt, COAT, { y: 0.39 });
}

// What the rogue carries

/** From the right shoulder to the left hip, close to the chest. */
const STRAP: readonly Point3[] = [
  [0.129, 1.03, 0.243],
  [0.237, 0.95, 0.237],
  [0.326, 0.86, 0.132],
  [0.358, 0.77, 0],
  [0.324, 0.68, -0.118],
  [0.253, 0.58, -0.212],
];

function bandolier(w: number): BufferGeometry[] {
  // The width factor pulls the strap toward the body's axis but leaves its heights alone, in step
  // with the torso, which is scaled the same way.
  const path = STRAP.map(([x, y, z]): Point3 => [w * x, y, w * z]);
  const knives = [1, 1.6, 2.2, 2.8].flatMap((f) => {
    // The whole part of `f` picks a stretch of the strap and the rest the place on it: 1.6 lies 60
    // percent of the way from point 1 to point 2. Values must stay below 5, the last point; beyond
    // it the fallback would put the knife at the body's origin.
    const k = Math.floor(f);
    const [x, y, z] = lerpPoint(path[k] ?? [0, 0, 0], path[k + 1] ?? [0, 0, 0], f - k);
    // Moved up by half its height, the cone has its base at the origin, so the later tilt turns it
    // about the base and the blade stays in its sheath.
    const blade = conePrim(0.026, 0.085, 4).translate(0, 0.0425, 0);
    return [
      coloredMesh(boxPrim(0.022, 0.07, 0.03), DARK, { x: x + 0.024, y: y - 0.03, z: z + 0.017, rx: -0.55 }),
      coloredMesh(blade, 0xa8b0bc, { x: x + 0.021, y, z, rx: -0.55, sz: 0.4 }),
    ];
  });
  return [...path.slice(1).map((to, k) => boxBetween(path[k] ?? to, to, 0.03, 0.07, DARK)), ...knives];
}

function belt(w: number, accent: number): BufferGeometry[] {
  const z = -0.3 * w;
  return [
    coloredMesh(openCylinderPrim(0.325 * w, 0.325 * w, 0.065, 12), DARK, { y: 0.5 }),
    coloredMesh(boxPrim(0.04, 0.085, 0.1), STEEL, { x: 0.33 * w, y: 0.5 }),
    coloredMesh(spherePrim(0.1, 8, 6), 0x7a5232, { x: 0.16, y: 0.39, z, sy: 1.05 }),
    coloredMesh(cylinderPrim(0.05, 0.065, 0.04, 7), accent, { x: 0.16, y: 0.48, z }),
    coloredMesh(cylinderPrim(0.045, 0.045, 0.014, 8), 0xe6b640, { x: 0.215, y: 0.53, z, rz: 0.5 }),
  ];
}

function arms(lash: boolean): BufferGeometry[] {
  const arm = (side: number, hand: Point3): BufferGeometry[] => {
    const shoulder: Point3 = [0, 0.98, side * (lash ? 0.29 : 0.31)];
    const [x, y, z] = hand;
    // The dark guard runs from 55 to 86 percent of the arm. There the sleeve has narrowed to about
    // 0.084 and 0.080, so radii of 0.094 and 0.09 keep the guard some 0.01 outside it.
    return [
      tubeBetween(shoulder, hand, 0.092, 0.078, SLEEVE, 7),
      tubeBetween(lerpPoint(shoulder, hand, 0.55), lerpPoint(shoulder, hand, 0.86), 0.094, 0.09, DARK, 7),
      coloredMesh(spherePrim(0.098, 7, 5), DARK, { x, y, z }),
    ];
  };
  return [...tagLimb(LIMB_WEAPON_ARM, arm(1, WEAPON_HAND)), ...tagLimb(LIMB_OFF_ARM, arm(-1, OFF_HAND))];
}

// Head

function rogueEye(side: number, lash: boolean): BufferGeometry[] {
  const eye = lash ? 0.108 : 0.1;
  // `unit` is the eye's radius as an angle on the head. Brow and lash are placed in multiples of
  // it, so they keep their distance from the eye when its size changes.
  const [up, azimuth, unit] = [0.05, 0.33 * side, eye / HEAD_ANCHOR.r];
  // The first two values of `at` are angles added to the eye's place, the third is a distance
  // outward in eye radii. The sideways angle is not mirrored by `side`, so both eyes glance the
  // same way.
  const ball = (size: number, color: number, at: readonly [number, number, number], press = {}): BufferGeometry =>
    coloredMesh(spherePrim(size * eye, 7, 5), color, {
      ...headPoint(HEAD_ANCHOR, up + at[0], azimuth + at[1], at[2] * eye),
      ...press,
    });
  const brow = boxPrim(0.32 * eye, 0.26 * eye, 1.6 * eye).rotateX(-0.32 * side);
  // Each layer has to stand out further than the one beneath it. In eye radii the white reaches
  // -0.35 + 0.7 = 0.35, the iris 0.28 + 0.27 = 0.55, the pupil about 0.61 and the highlight 0.78.
  // Brow and lash stay outside blinkMark.
  const parts = [
    ...blinkMark([
      ball(1, 0xfffaf0, [0, 0, -0.35], { sx: 0.7, sy: 0.82 }),
      ball(0.6, lash ? 0xf0b020 : 0xe89a18, [-0.014, 0.06, 0.28], { sx: 0.45 }),
      ball(0.28, 0x1a1210, [-0.014, 0.07, 0.48], { sx: 0.45 }),
      ball(0.18, 0xffffff, [0.038, 0.03, 0.6]),
    ]),
    coloredMesh(brow, LINE, headPoint(HEAD_ANCHOR, up + 1.35 * unit, azimuth, 0.05 * eye)),
  ];
  if (!lash) return parts;
  const strip = boxPrim(0.014, 0.45 * eye, 0.022).rotateX(0.9 * side);
  const corner = headPoint(HEAD_ANCHOR, up + 0.85 * unit, azimuth + 0.85 * unit * side, 0.2 * eye);
  return [...parts, coloredMesh(strip, LINE, corner)];
}

function rogueFace(lash: boolean): BufferGeometry[] {
  const { y } = HEAD_ANCHOR;
  // Turning a cap by -90 degrees about z makes its pole look forward. The dark one is smaller but
  // reaches further round (1.45 against 0.86), so it fills the space between face and hood. The
  // mask is not turned; its angles are centred on pi, the front of a sphere, and its radius of
  // 0.438 keeps it outside the skin.
  return [
    coloredMesh(sphereZone(0.408, 12, 6, 0, 1.45).rotateZ(-RIGHT_ANGLE), 0x1c1620, { y }),
    coloredMesh(sphereZone(0.42, 14, 6, 0, 0.86).rotateZ(-RIGHT_ANGLE), SKIN, { y }),
    ...SIDES.flatMap((side) => rogueEye(side, lash)),
    coloredMesh(sphereZone(0.438, 12, 5, RIGHT_ANGLE + 0.15, 0.9, Math.PI - 1.15, 2.3), DARK, { y }),
  ];
}

const HOOD: Point3 = [-0.02, 1.47, 0];
const HOOD_RADIUS = 0.48;
const HOOD_OPENING = 0.98;
const PEAK = new Vector3(-0.78, 0.62, 0).normalize();

/** Draws a ball out to a peak at the back, a brim over the brow and a flare over the shoulders. */
function bendHood(vertex: Vector3): void {
  // The direction is read once, before anything moves. The peak, brim and flare below are all
  // measured by it, so shifting the vertex for one does not alter how strongly the next applies.
  const { x, y, z } = vertex.clone().normalize();
  // Zero until the direction comes within 60 degrees of PEAK, then rising as a square to 1 at the
  // peak itself. A cosine of 0.75 gives 0.25, which moves the vertex by 0.05 and narrows it
  // sideways by about 14 percent.
  const pull = Math.max(0, (x * PEAK.x + y * PEAK.y + z * PEAK.z - 0.5) / 0.5) ** 2;
  vertex.addScaledVector(PEAK, 0.2 * pull);
  vertex.z *= 1 - 0.55 * pull;
  // Needs a direction that is both forward and upward: nothing happens for x up to 0.3 or y up to
  // 0, and the full effect comes from x = 0.58 and y = 0.75.
  const brim = clamp01((x - 0.3) / 0.28) * clamp01(y / 0.75) ** 1.5;
  vertex.x += 0.14 * brim;
  vertex.y -= 0.08 * brim;
  const flare = Math.max(0, (-0.3 - y) / 0.7);
  vertex.x *= 1 + 0.14 * flare;
  vertex.z *= 1 + 0.16 * flare;
}

/** A spot on the hood in a direction from its middle; `n` is that direction. */
export function hoodPoint(direction: Point3, offset = 0.01): { at: Point3; n: Point3 } {
  // The offset is applied along the straight direction before the bend, so a spot follows the bent
  // shape. `n` stays the unbent direction, which near peak and brim is not square to the surface.
  const n = new Vector3(...direction).normalize();
  const spot = n.clone().multiplyScalar(HOOD_RADIUS + offset);
  bendHood(spot);
  return { at: [HOOD[0] + spot.x, HOOD[1] + spot.y, HOOD[2] + spot.z], n: [n.x, n.y, n.z] };
}

function hoodShell(radius: number, rows: number, depth: number): BufferGeometry {
  // The turn has to come before the bend: it points the opening along +x, and bendHood takes +x
  // for the front.
  return reshape(sphereZone(radius, 16, rows, HOOD_OPENING, depth).rotateZ(-RIGHT_ANGLE), bendHood);
}

function rogueHood(shell: number, rim: number): [BufferGeometry, BufferGeometry] {
  // Ten spots at the very angle where the shell begins, sent through the same bend, so the rim
  // lies on the edge of the hood. The first spot is not repeated at the end, because the tube is
  // closed by its own option.
  const opening = Array.from({ length: 10 }, (_, k): Point3 => {
    const a = (2 * Math.PI * k) / 10;
    const out = Math.sin(HOOD_OPENING);
    return hoodPoint([Math.cos(HOOD_OPENING), out * Math.cos(a), out * Math.sin(a)], 0).at;
  });
  return [
    coloredMesh(hoodShell(HOOD_RADIUS, 9, Math.PI - HOOD_OPENING), shell, { x: HOOD[0], y: HOOD[1] }),
    curveTube(opening, 0.045, rim, { steps: 20, sides: 5, closed: true }),
  ];
}

/** Over the left shoulder, with the clasp of the coat. */
function braidAndClasp(w: number, accent: number): BufferGeometry[] {
  const path: Point3[] = [
    [0.3, 1.28, -0.21],
    [0.37, 1.12, -0.2],
    [0.36, 0.98, -0.16],
    [0.345, 0.86, -0.13],
  ];
  // Odd steps are thin and even ones thick, which makes the tube look plaited, while the whole
  // narrows to 55 percent: 0.063 at step 0, about 0.044 at step 1 and 0.035 at step 8. The 8 here
  // must match `steps` below, and the tie of radius 0.036 just covers that end.
  const thickness = (step: number): number => 0.06 * (1 - (0.45 * step) / 8) * (step % 2 ? 0.78 : 1.05);
  return [
    coloredMesh(cylinderPrim(0.065, 0.065, 0.025, 8), 0xe6b640, { x: 0.36 * w, y: 1.08, rz: RIGHT_ANGLE }),
    coloredMesh(spherePrim(0.045, 6, 4), accent, { x: 0.375 * w, y: 1.08, sx: 0.6 }),
    curveTube(path, thickness, BRAID, { steps: 8, sides: 6 }),
    coloredMesh(openCylinderPrim(0.036, 0.036, 0.04, 6), accent, { x: 0.343, y: 0.84, z: -0.125, rx: -0.25 }),
    coloredMesh(conePrim(0.04, 0.09, 6), BRAID, { x: 0.34, y: 0.78, z: -0.115, rx: Math.PI - 0.25 }),
  ];
}

export function rogueBody(color: number, lash = false): BodyBuild {
  const accent = rogueAccent(color);
  // Scales widths of clothes and belt but no heights, so both looks share the same levels. Legs,
  // hood and head do not use it.
  const w = lash ? 0.88 : 1;
  const collar = new TorusGeometry(0.29 * w, 0.075, 6, 14);
  const clasp = coloredMesh(spherePrim(0.075, 7, 5), hexScale(accent, 0.72), {
    x: 0.33 * w,
    y: 1.06,
    z: 0.08,
    sx: 0.7,
  });
  const p = [
    ...legs(),
    lathePart(
      [
        [0.29 * w, 0.42],
        [0.31 * w, 0.58],
        [0.34 * w, 0.76],
        [0.33 * w, 0.93],
        [0.2, 1.08],
        [0, 1.12],
      ],
      12,
      TORSO,
    ),
    hipSkirt(w),
    ...belt(w, accent),
    ...bandolier(w),
    ...arms(lash),
    ...coat(w),
    ...capelet(w, accent),
    coloredMesh(collar, accent, { y: 1.1, rx: RIGHT_ANGLE, sz: 1.35 }),
    ...(lash ? braidAndClasp(w, accent) : [clasp]),
    ...rogueFace(lash),
    // What one sees of the hood's inside, around the face.
    coloredMesh(flipWinding(hoodShell(0.97 * HOOD_RADIUS, 4, 1)), LINING, { x: HOOD[0], y: HOOD[1] }),
    ...rogueHood(COAT, accent),
  ];
  return { p, hands: { c: DARK, s: SLEEVE } };
}

// Dagger

const BLADE = [
  [0.08, -0.03],
  [0.44, -0.03],
  [0.51, -0.015],
  [0.555, 0.004],
  [0.5, 0.034],
  [0.38, 0.05],
  [0.2, 0.047],
  [0.08, 0.036],
] as const;

/**
 * Runs out along the inner side of the cutting edge to the tip and back along the outer side. The
 * outer side lies 0.002 beyond BLADE (0.052 against 0.05 at x = 0.38) and the piece is thicker, so
 * the bright edge is not buried in the blade.
 */
const EDGE = [
  [0.12, 0.024],
  [0.2, 0.034],
  [0.38, 0.037],
  [0.5, 0.022],
  [0.555, 0.004],
  [0.5, 0.036],
  [0.38, 0.052],
  [0.2, 0.049],
  [0.12, 0.038],
] as const;

/** Held point down and backward; otherwise it lies along +x. */
export function daggerMesh(held = true): BufferGeometry[] {
  const guard = 0x4a4652;
  // The turn by +90 degrees puts a cylinder's top at -x, so the first radius belongs to the pommel
  // end and `back` to the end at the guard: the handle widens from 0.03 to 0.034.
  const rod = (radius: number, length: number, x: number, color: number, back = radius): BufferGeometry =>
    coloredMesh(cylinderPrim(radius, back, length, 7), color, { x, rz: RIGHT_ANGLE });
  const parts = [
    extrudedProfile(BLADE, 0.024, 0xc6ceda),
    extrudedProfile(EDGE, 0.03, 0xf8fbff),
    coloredMesh(boxPrim(0.26, 0.012, 0.028), 0x5a6070, { x: 0.25, y: -0.008 }),
    coloredMesh(boxPrim(0.035, 0.17, 0.04), guard, { x: 0.07 }),
    ...SIDES.map((side) => coloredMesh(spherePrim(0.026, 6, 4), guard, { x: 0.07, y: 0.09 * side })),
    rod(0.03, 0.16, -0.01, 0x3a2630, 0.034),
    rod(0.037, 0.018, -0.06, guard),
    rod(0.037, 0.018, 0.04, guard),
    coloredMesh(spherePrim(0.045, 7, 5), 0xc6ceda, { x: -0.11 }),
    coloredMesh(spherePrim(0.026, 6, 4), 0x9b30ff, { x: -0.148 }),
  ];
  // The roll of 0.8 happens while the blade still lies along x, so it turns the dagger about its
  // own length. The second turn then swings +x toward (-0.75, -0.66). In the other order the roll
  // would swing the point out sideways. The handle surrounds the origin, so the dagger stays in
  // the hand.
  return held ? placeParts(placeParts(parts, { rx: 0.8 }), { rz: Math.atan2(-0.66, -0.75) }) : parts;
}
