/*
 * Builds two costume bodies for the bard as lists of coloured geometries, with x to the front, y
 * up and z to the sides. A builder takes a colour and a `lash` flag, sets shared bard parts next
 * to its own ornaments and returns the list with the hands. Groups such as the cap or a feather
 * are modelled around their own origin and then moved as one. Flames are painted by height, so a
 * part that gets moved is painted first. The exported table gives the builders by skin name.
 */
import { type BufferGeometry, OctahedronGeometry, TorusGeometry, Vector3 } from 'three';
import { curveTube } from '../heroes/cloth';
import {
  BARD_HANDS,
  type BardCloth,
  bardBeret,
  bardDress,
  bardFace,
  bardHair,
  bardSash,
  musicNote,
  pointedToes,
  sashKnot,
  vestLoop,
} from '../heroes/composed';
import { at, eggSpot } from '../heroes/egg';
import {
  type BodyBuild,
  type BodyBuilder,
  LIMB_FEET,
  lathePart,
  type Profile,
  sphereZone,
  ultraGlow,
} from '../heroes/parts';
import { shamanTrim } from '../heroes/shaman';
import { beadRing, bodyRadiusAt, gridSurface } from '../heroes/surfaces';
import {
  boxPrim,
  coloredMesh,
  layBetween,
  lerpPoint,
  linearColor,
  type PartColor,
  type Parts,
  type Placement,
  type Point3,
  placeParts,
  RIGHT_ANGLE,
  SIDES,
  spherePrim,
  tagLimb,
  tubeBetween,
} from '../kit';
import { cellColors, paintPlaces } from './kit';

/** The bard as a court jester full of bells, and as a singer in a cloak of flames. */

const FEET_Z = [-0.25, 0.25] as const;

const gem = (radius: number, color: PartColor, place: Placement): BufferGeometry =>
  coloredMesh(new OctahedronGeometry(radius), color, place);

/**
 * The radius changes evenly along the curve: from 0.13 to 0.035 in 6 steps, step 3 gives 0.0825.
 * `steps` is both the divisor and the tube's own count, so the last step meets `to` exactly.
 */
const tapered = (points: readonly Point3[], from: number, to: number, color: number, steps = 6): BufferGeometry =>
  curveTube(points, (step) => from + ((to - from) * step) / steps, color, { steps, sides: 5 });

// Court

const COURT_GOLD = 0xf2b630;
const BELL = 0xffd65a;
const COURT_SHOES = 0x5a2a7a;
const COURT_PURPLE = 0x7a34a0;
const WHITE_CHECK = 0xfbe9c0;

/** Rows and columns of the vest, which is checkered. */
const CHECKS = [14, 4] as const;

/** With a slit below, and a knob to hang on. */
const jingleBell = ([x, y, z]: Point3, size: number): Parts => [
  coloredMesh(spherePrim(size, 7, 5), BELL, { x, y, z }),
  coloredMesh(boxPrim(1.7 * size, 0.35 * size, 0.3 * size), 0x5a3a10, { x, y: y - 0.75 * size, z }),
];

/**
 * Buckle and bell stand farther out than the sash, at 0.08 and 0.09 against 0.045. The bell's top,
 * 0.235 + 0.036 = 0.271, reaches above the buckle's lower edge at 0.265, so it seems to hang from
 * it.
 */
function courtBelt(): Parts {
  return [
    ...bardSash(0.045, 0x2a1838, COURT_GOLD),
    coloredMesh(boxPrim(0.04, 0.09, 0.11), COURT_GOLD, { x: bodyRadiusAt(0.31, 0.08), y: 0.31 }),
    ...jingleBell([bodyRadiusAt(0.31, 0.09), 0.235, 0], 0.036),
  ];
}

const curledToes = (): Parts =>
  tagLimb(
    LIMB_FEET,
    FEET_Z.flatMap((z) => {
      const curl: Point3[] = [
        [0.24, 0.1, z],
        [0.4, 0.12, z],
        [0.48, 0.2, z],
        [0.44, 0.28, z],
      ];
      return [tapered(curl, 0.075, 0.02, COURT_SHOES, 4), ...jingleBell([0.42, 0.31, z], 0.032)];
    }),
  );

/** A horn of the cap, with a bell that hangs from its end. */
function capHorn(points: readonly Point3[], color: number): Parts {
  const [before, end] = points.slice(-2) as [Point3, Point3];
  // A factor of 1.5 goes half a segment past the end, in the direction the horn already has. For
  // the back horn that is x = -0.62 - 0.18 = -0.8 and y = 0.3 - 0.27 = 0.03. The slice above needs
  // at least two points.
  const [x, y, z] = lerpPoint(before, end, 1.5);
  return [tapered(points, 0.13, 0.035, color), ...jingleBell([x, y - 0.02, z], 0.055)];
}

function jesterCap(deep: number): Parts {
  const half = (side: number): BufferGeometry =>
    sphereZone(0.44, 6, 4, 0, RIGHT_ANGLE, side > 0 ? 0 : Math.PI, Math.PI);
  const sideHorn = (side: number): Point3[] => [
    [0.02, 0.16, 0.22 * side],
    [-0.02, 0.36, 0.42 * side],
    [-0.06, 0.38, 0.64 * side],
    [-0.08, 0.22, 0.78 * side],
  ];
  const backHorn: Point3[] = [
    [-0.2, 0.18, 0],
    [-0.42, 0.34, 0],
    [-0.62, 0.3, 0],
    [-0.74, 0.12, 0],
  ];
  const colorOf = (side: number): number => (side > 0 ? COURT_GOLD : deep);
  const parts = [
    ...SIDES.map((side) => coloredMesh(half(side), colorOf(side), { sy: 0.62 })),
    coloredMesh(new TorusGeometry(0.44, 0.048, 4, 16), COURT_PURPLE, { rx: RIGHT_ANGLE }),
    ...[-2, -1, 0, 1, 2].map((k) =>
      gem(0.024, COURT_GOLD, { x: 0.47 * Math.cos(0.4 * k), z: 0.47 * Math.sin(0.4 * k) }),
    ),
    gem(0.045, ultraGlow(0xd02040, 1.2), { x: 0.49, sx: 0.5, sy: 1.3 }),
    ...SIDES.flatMap((side) => capHorn(sideHorn(side), colorOf(side))),
    ...capHorn(backHorn, deep),
  ];
  // The cap is modelled with its brim at y = 0, so this one placement lifts and tilts dome, horns,
  // gems and bells together.
  return placeParts(parts, { x: -0.02, y: 1.27, rz: 0.1 });
}

function courtJester(color: number, lash = false): BodyBuild {
  const deep = shamanTrim(color);
  const cloth: BardCloth = {
    shirt: 0xf6f1e6,
    vest: deep,
    trousers: COURT_PURPLE,
    shoes: COURT_SHOES,
    gold: COURT_GOLD,
  };
  const { p: dress, vest } = bardDress(cloth, CHECKS);
  // Has to come from the same grid that bardDress got, or the cells would be split into the wrong
  // rows. The vest is painted in place: the result is dropped, and the list below takes only
  // `dress`.
  const [around] = CHECKS;
  // Its cells lie row by row.
  cellColors(vest, around, (row, column) => ((row + column) % 2 ? WHITE_CHECK : deep));
  const note = ultraGlow(COURT_GOLD, 1.2);
  const p = [
    ...dress,
    beadRing(0.6, 0.075, 0.565, 9, 0xffffff, 0xc8c4d4, { sides: 4, steps: 36, squash: 0.55 }),
    ...courtBelt(),
    ...curledToes(),
    ...jesterCap(deep),
    ...musicNote(1, false, [0.08, 1.62, -0.7], note),
    ...musicNote(0.75, false, [-0.05, 1.88, -0.55], note),
    ...bardFace(lash, 0x5a3418),
    gem(0.04, deep, { ...eggSpot(0.08, 0.4, 0.004), sx: 0.3, sy: 1.5 }),
    ...bardHair(lash, 0x6a3a1a, 0x5a3418),
  ];
  return { p, hands: BARD_HANDS };
}

// Flame

const FLAME = [0xffe066, 0xff7a1c, 0xb01c12] as const;
const EMBER_GOLD = 0xf0a830;

const FLAME_CLOTH: BardCloth = {
  shirt: 0x3a2428,
  vest: 0x8a1c1c,
  trousers: 0x2a2228,
  shoes: 0x3a1414,
  gold: EMBER_GOLD,
};

/** From the root of a flame, 0, to its tip, 1. */
function flameColor(f: number, [root, middle, tip]: readonly [PartColor, PartColor, PartColor] = FLAME): Point3 {
  // Doubled so that the whole part picks a half: f = 0.25 gives 0.5, halfway from root to middle,
  // and f = 0.75 gives 1.5, halfway from middle to tip. Clamping lets callers run past the ends.
  const t = 2 * Math.min(1, Math.max(0, f));
  return t < 1
    ? lerpPoint(linearColor(root), linearColor(middle), t)
    : lerpPoint(linearColor(middle), linearColor(tip), t - 1);
}

/** The cloak leaves this much open around the back, to each side. */
const CLOAK_HALF = 1.75;

function flameCloak(): Parts {
  const columns = Array.from({ length: 15 }, (_, i) => i);
  // Centred on π, straight behind: column 0 is at π - 1.75, column 7 at π, column 14 at π + 1.75.
  // The front stays open.
  const azimuth = (i: number): number => Math.PI - CLOAK_HALF + (2 * CLOAK_HALF * i) / 14;
  const point = (i: number, radius: number, y: number): Point3 => [
    radius * Math.cos(azimuth(i)),
    y,
    radius * Math.sin(azimuth(i)),
  ];
  const rows = [0.68, 0.52, 0.36, 0.22].map((y, j) =>
    columns.map((i) => point(i, bodyRadiusAt(y, 0.045 + 0.035 * j), y)),
  );
  const tongues = columns.map((i) => {
    // Odd columns end high at 0.17, even ones hang down as points. Toward the open edges the
    // points get shorter: 0.13 in column 0, about 0.063 in column 2, 0.03 from column 4 to 10.
    // With 15 columns both edges end in a point.
    const tip = 0.03 + 0.1 * Math.max(0, 1 - Math.min(i, 14 - i) / 3);
    return point(i, bodyRadiusAt(0.22, 0.17), i % 2 ? 0.17 : tip);
  });
  const cloak = gridSurface([...rows, tongues], FLAME[0], ([x, , z]) => [x, 0, z]);
  const clasps = SIDES.flatMap((side) => {
    const [x, y, z] = point(side < 0 ? 0 : 14, bodyRadiusAt(0.68, 0.06), 0.68);
    return [
      coloredMesh(spherePrim(0.05, 6, 4), EMBER_GOLD, { x, y, z }),
      gem(0.03, ultraGlow(0xff7a20, 1.5), { x: x + 0.04, y, z }),
    ];
  });
  // The colour runs from 0 at the collar, y = 0.68, downward; the lowest points at 0.03 give 1.08,
  // which flameColor clamps to the tip's colour.
  return [paintPlaces(cloak, (_x, y) => flameColor((0.68 - y) / 0.6)), ...clasps];
}

const SHOULDER_FLAMES = [
  [Math.PI, 0.78, 0.15],
  [Math.PI - 0.62, 0.62, 0.13],
  [Math.PI + 0.62, 0.62, 0.13],
  [Math.PI - 1.2, 0.46, 0.11],
  [Math.PI + 1.2, 0.46, 0.11],
] as const;

/** A flame of height 1 around its middle: a belly that runs out into a tip. */
const TONGUE: Profile = [
  [0.5, -0.5],
  [1, -0.28],
  [0.85, -0.05],
  [0.4, 0.22],
  [0, 0.5],
];

/** They rise from the collar of the cloak, leaning away from the head. */
function shoulderFlames(): Parts {
  const radius = bodyRadiusAt(0.64, 0.07);
  return SHOULDER_FLAMES.map(([azimuth, height, wide]) => {
    const [c, s] = [Math.cos(azimuth), Math.sin(azimuth)];
    const tongue = lathePart(TONGUE, 6, FLAME[0], { sx: wide, sy: height, sz: wide });
    // Must come before layBetween: here y still runs from -height / 2 to height / 2, which becomes
    // 0 to 1 from root to tip.
    paintPlaces(tongue, (_x, y) => flameColor(y / height + 0.5));
    const root: Point3 = [radius * c, 0.6, radius * s];
    const way = new Vector3(0.32 * c, 1, 0.32 * s).setLength(height);
    return layBetween(tongue, root, [root[0] + way.x, root[1] + way.y, root[2] + way.z]);
  });
}

const EMBER_FEATHERS = [
  [-0.75, 1, 0.35],
  [-1.05, 1.15, 0.45],
  [-1.35, 0.85, 0.6],
] as const;

function emberFeather(size: number): Parts {
  // Spans y = 0.06 to 0.06 + 0.6 * size, for size 1 up to 0.66. The painting below divides by the
  // same span, so both change together.
  const vane = coloredMesh(spherePrim(1, 6, 5), FLAME[0], {
    y: 0.06 + 0.3 * size,
    sx: 0.016,
    sy: 0.3 * size,
    sz: 0.085,
  });
  const glowing = [ultraGlow(FLAME[0], 1.3), FLAME[1], FLAME[2]] as const;
  return [
    tubeBetween([0, -0.04, 0], [0, 0.3 * size, 0], 0.012, 0.006, 0x3a1a10, 4),
    paintPlaces(vane, (_x, y) => flameColor((y - 0.06) / (0.6 * size), glowing)),
  ];
}

const emberBeret = (): Parts =>
  bardBeret(
    0x5a1420,
    0x2a0a10,
    EMBER_GOLD,
    EMBER_FEATHERS.flatMap(([rx, size, rz]) => placeParts(emberFeather(size), { x: -0.3, y: 0.05, z: -0.22, rx, rz })),
  );

/**
 * The spot also sets the gem's turn: x = 0.2 and z = -0.42 give rx = 0.6 and rz = -0.84, so the
 * sparks differ without any chance involved.
 */
const SPARKS: readonly (readonly [spot: Point3, radius: number])[] = [
  [[0.2, 1.78, -0.42], 0.035],
  [[-0.2, 2.02, -0.32], 0.028],
  [[0.05, 1.5, -0.86], 0.03],
  [[-0.3, 1.7, 0.5], 0.032],
  [[-0.1, 1.95, 0.3], 0.025],
];

/**
 * Here `color` reaches only the sash and its knot; clothes and flames keep fixed colours, so the
 * cloth can be a constant. `lash` goes on to face and hair.
 */
function flameSinger(color: number, lash = false): BodyBuild {
  const deep = shamanTrim(color);
  const p = [
    ...bardDress(FLAME_CLOTH).p,
    ...SIDES.map((side) => vestLoop(-0.42, side, EMBER_GOLD)),
    ...bardSash(0.055, deep),
    ...sashKnot(deep, EMBER_GOLD),
    ...pointedToes(FLAME_CLOTH.shoes, ultraGlow(0xff9a20, 1.6)),
    ...flameCloak(),
    ...shoulderFlames(),
    ...emberBeret(),
    ...musicNote(1, false, [0.08, 1.6, -0.68], ultraGlow(0xff8a20, 1.35)),
    ...musicNote(0.75, false, [-0.05, 1.88, -0.5], ultraGlow(0xffc040, 1.4)),
    ...SPARKS.map(([spot, radius]) =>
      gem(radius, ultraGlow(0xffd040, 1.5), at(spot, { rx: 3 * spot[0], rz: 2 * spot[2] })),
    ),
    ...bardFace(lash, 0x8a2a10),
    ...bardHair(lash, 0xc84a18, 0xa8300e, ultraGlow(0xffa030, 1.3)),
  ];
  return { p, hands: BARD_HANDS };
}

export const BARD_SKINS: Readonly<Record<string, BodyBuilder>> = {
  'bard.court': courtJester,
  'bard.flame': flameSinger,
};
