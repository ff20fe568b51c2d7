/*
 * Builds two complete golem bodies, one of mossy stone and one of dark rock with glowing seams,
 * each as a flat list of coloured meshes. The two builders settle stone shades, bevel and glow
 * colours first, then hand them to small helpers and spread the returned parts into that list.
 * Things on the egg's surface are placed by elevation, azimuth and distance outward, while feet,
 * shoulders and crowns use body coordinates. Both bodies share the foot and shoulder placements,
 * and GOLEM_SKINS offers the builders by key.
 */
import { type BufferGeometry, OctahedronGeometry, TorusGeometry } from 'three';
import { eggBox, eggPoint, eggSpot, facingX, shellZone } from '../heroes/egg';
import {
  golemFace,
  golemOffFist,
  golemSash,
  golemTrim,
  MOSS,
  MOSS_DARK,
  petalOutline,
  stonePlate,
} from '../heroes/golem';
import { type BodyBuild, type BodyBuilder, colorTriangles, EGG_BODY, LIMB_ROBE, ultraGlow } from '../heroes/parts';
import { heightRamp, roundedBox, seamPlate } from '../heroes/surfaces';
import {
  coloredMesh,
  hexLighten,
  hexScale,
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
import { ball } from './kit';

/** The golem overgrown by a forest, and fresh from the volcano. */

const facingRing = (radius: number, tube: number, steps: number, color: PartColor, place: Placement): BufferGeometry =>
  coloredMesh(facingX(new TorusGeometry(radius, tube, 4, steps)), color, place);

/**
 * The moss cap in mossyCrown uses the same centre and the same 1.2 stretch; change both together,
 * or the cap no longer follows the stone.
 */
const stoneEgg = (color: number, low: number, high: number): BufferGeometry =>
  heightRamp(coloredMesh(spherePrim(EGG_BODY.r, 16, 12), color, { y: EGG_BODY.y, sy: 1.2 }), 0.15, 1.45, low, high);

const footBlock = (lash: boolean): BufferGeometry => roundedBox(0.26, 0.12, 0.19, lash ? 0.04 : 0.032);
/**
 * `s` is the sign of the side: it flips z here, and in the shoulder placements the tilt as well,
 * so left and right mirror each other.
 */
const footSpot = (s: number): Placement => ({ x: 0.12, y: 0.07, z: 0.22 * s });
/**
 * The lower slab is 0.19 high and the upper 0.13, so before tilting one ends at 1.165 and the
 * other starts at 1.145. That overlap of 0.02 keeps a gap from opening between them.
 */
const lowerShoulder = (s: number): Placement => ({ x: -0.04, y: 1.07, z: 0.6 * s, rx: -0.18 * s });
const upperShoulder = (s: number): Placement => ({ x: -0.06, y: 1.21, z: 0.55 * s, rx: -0.2 * s });

// Moss

const LEAF = 0x4f9a34;
const LEAF_LIGHT = 0x86c84a;
const LEAF_BRIGHT = 0x9ad64e;
const WOOD = 0x7a5232;

/**
 * The trunk starts 0.03 below the origin, so it is rooted in what it stands on. Its second piece
 * takes over the end point and radius of the first, and the branch starts inside the trunk; move
 * these points together or the joints show.
 */
function sapling(place: Placement): Parts {
  const parts = [
    tubeBetween([0, -0.03, 0], [0.02, 0.3, 0], 0.035, 0.024, WOOD, 5),
    tubeBetween([0.02, 0.3, 0], [-0.03, 0.54, 0.02], 0.024, 0.014, WOOD, 5),
    tubeBetween([0.02, 0.26, 0], [0.12, 0.41, 0.09], 0.015, 0.01, WOOD, 4),
    ball(0.13, LEAF, { x: -0.03, y: 0.6, z: 0.02, sy: 0.85 }, 7, 5),
    ball(0.095, LEAF_LIGHT, { x: 0.13, y: 0.46, z: 0.11, s: 0.8 }, 6, 4),
    ball(0.085, hexScale(LEAF, 0.82), { x: -0.11, y: 0.5, z: -0.09, s: 0.9 }, 6, 4),
    ball(0.05, LEAF_LIGHT, { x: 0.08, y: 0.68, z: -0.05 }, 5, 3),
  ];
  return placeParts(parts, place);
}

/** It stands on its origin. */
function mushroom(cap: number, height: number, color: number, spotted: boolean): Parts {
  // Elevation on the cap, angle around it, and size as a fraction of the cap's radius, so the
  // spots grow with the mushroom.
  const spots: readonly Point3[] = [
    [0.5, 0.3, 0.24],
    [0.6, 2.3, 0.2],
    [0.45, 4.2, 0.22],
    [1.4, 0, 0.26],
  ];
  return [
    tubeBetween([0, -0.02, 0], [0, height, 0], 0.38 * cap, 0.3 * cap, 0xf2e8d0, 6),
    coloredMesh(shellZone(cap, [9, 3], [0, RIGHT_ANGLE]), color, { y: height, sy: 0.75 }),
    ball(0.97 * cap, 0xe0cfae, { y: height, sx: 1, sy: 0.12, sz: 1 }, 9, 3),
    ...(spotted ? spots : []).map(([up, around, size]) => {
      // The 0.75 below repeats the cap's `sy` and keeps the spots on the flattened dome. With cap
      // 0.13 and height 0.085 the first spot lies 0.114 from the axis at height 0.132.
      const out = cap * Math.cos(up);
      return ball(
        size * cap,
        0xfff8ec,
        { x: out * Math.cos(around), y: height + 0.75 * cap * Math.sin(up), z: out * Math.sin(around), sy: 0.7 },
        5,
        3,
      );
    }),
  ];
}

/**
 * Thin along x, which points away from the egg at such a spot. The scales follow the spread, so
 * they win over those a spot might bring.
 */
const mossPatch = (radius: number, color: number, up: number, around: number): BufferGeometry =>
  ball(radius, color, { ...eggSpot(up, around, 0), sx: 0.2, sy: 1, sz: 1.2 }, 7, 4);

const flower = (size: number, petals: number, color: PartColor, [up, around, out]: Point3): BufferGeometry => {
  const spot = eggSpot(up, around, out);
  return coloredMesh(petalOutline(size, petals, 0.022), color, { ...spot, rz: spot.rz + 0.5 });
};

/**
 * The heart lies 0.013 farther out than the petals, so they don't swallow it. Yellow petals get an
 * orange heart, as the usual yellow one would hardly show on them.
 */
const wildflower = (up: number, around: number, color: number): Parts => [
  coloredMesh(petalOutline(0.075, 5, 0.02), color, eggSpot(up, around, 0.035)),
  ball(0.024, color === 0xffe040 ? 0xd87a1a : 0xffc81e, eggSpot(up, around, 0.048), 5, 3),
];

/** Elevation, azimuth and size. */
const PATCHES: readonly (readonly [number, number, number, number])[] = [
  [0.1, 2.55, 0.2, MOSS],
  [-0.35, -2, 0.18, MOSS_DARK],
  [0.45, -2.55, 0.15, LEAF_BRIGHT],
  [-0.25, 1.85, 0.16, MOSS],
  [-0.6, 3.1, 0.15, MOSS_DARK],
];

/**
 * Point3 is just a triple of numbers here: elevation, azimuth and petal colour.
 */
const WILDFLOWERS: readonly Point3[] = [
  [1.12, 0.6, 0xffffff],
  [1.05, -1.3, 0xffe040],
  [1, 2.3, 0xff8ac0],
  [0.14, 2.6, 0x8ac8ff],
  [0.45, -2.5, 0xffe040],
  [0.95, -2.6, 0x8ac8ff],
];

/**
 * Paths of elevation and azimuth, from low to high. Neighbouring points are joined, so four points
 * give three stems and a single point would give none.
 */
const VINES: readonly (readonly (readonly [number, number])[])[] = [
  [
    [-0.62, -1.3],
    [-0.32, -1.55],
    [-0.02, -1.4],
    [0.22, -1.7],
  ],
  [
    [-0.6, 2.25],
    [-0.25, 2.05],
    [0.05, 2.35],
    [0.32, 2.15],
  ],
  [
    [-0.55, -2.8],
    [-0.2, -3],
    [0.15, -2.85],
  ],
];

function vines(): Parts {
  return VINES.flatMap((path) =>
    path.slice(1).flatMap(([up, around], k) => {
      // Leaving out the first point shifts the index by one, so path[k] is the point before the
      // current one: at k = 0 the stem runs from path[0] to path[1]. The fallback is never
      // reached.
      const [fromUp, fromAround] = path[k] ?? [up, around];
      const stem = tubeBetween(
        eggPoint(fromUp, fromAround, 0.008),
        eggPoint(up, around, 0.008),
        0.022,
        0.018,
        0x3a6a2a,
        3,
      );
      const leaf = spherePrim(0.055, 5, 3).scale(0.3, 1, 0.6).rotateX(0.6);
      // Even stems bear a leaf: a vine of three stems gets two, at k = 0 and k = 2, and the vine
      // of two stems gets one.
      return k % 2 ? [stem] : [stem, coloredMesh(leaf, LEAF, eggSpot(up + 0.05, around + 0.12, 0.012))];
    }),
  );
}

function mossyCrown(): Parts {
  // Six tufts, 60 degrees apart. Sizes alternate while colours repeat after three, so opposite
  // tufts share a colour but not a size: k = 0 is large, k = 3 small, both MOSS_DARK.
  const tufts = [0, 1, 2, 3, 4, 5].map((k) => {
    const odd = k % 2;
    const tuft = spherePrim(odd ? 0.12 : 0.15, 6, 4).scale(0.45, 1, 1);
    const color = [MOSS_DARK, LEAF_BRIGHT, MOSS][k % 3] ?? MOSS;
    return coloredMesh(tuft.rotateX(0.4), color, eggSpot(odd ? 0.95 : 0.88, (Math.PI * k) / 3 + 0.2, 0));
  });
  return [coloredMesh(shellZone(0.6, [12, 3], [0, 0.6]), MOSS, { y: EGG_BODY.y, sy: 1.2 }), ...tufts];
}

function mossyShoulder(s: number, stone: number, bevel: number): Parts {
  // The small mushroom is first moved beside the large one, then the pair is placed as one group.
  // It stands at 1.3, inside the moss cushion that reaches up to 1.285 + 0.2 * 0.3 = 1.345, so the
  // stalks look rooted.
  const caps = [
    ...mushroom(0.13, 0.085, 0xd8402a, true),
    ...placeParts(mushroom(0.08, 0.055, 0xb07a42, false), { x: 0.1, z: 0.08 * s, rx: 0.25 * s }),
  ];
  return [
    stonePlate([0.52, 0.19, 0.44], bevel, stone, lowerShoulder(s)),
    stonePlate([0.38, 0.13, 0.3], 0.85 * bevel, hexLighten(stone, 0.08), upperShoulder(s)),
    ball(0.2, s > 0 ? MOSS : MOSS_DARK, { x: -0.08, y: 1.285, z: 0.56 * s, sx: 1, sy: 0.3, sz: 0.85 }, 8, 4),
    ...placeParts(caps, { x: -0.14, y: 1.3, z: 0.6 * s, rx: -0.3 * s }),
  ];
}

function flowerCrown(): Parts {
  const up = 0.88;
  // At elevation `up` the egg's horizontal section has radius r * cos(up) and lies ry * sin(up)
  // above the centre: for 0.88 about 0.64 of r and 0.77 of ry. The extra 0.012 lifts the wreath
  // off the stone.
  const wreath = new TorusGeometry(EGG_BODY.r * Math.cos(up) + 0.012, 0.028, 4, 14);
  const flowers: readonly Point3[] = [
    [-0.5, 0.13, 0xff8ab8],
    [0.35, 0.13, 0xc08aff],
    [1.3, 0.1, 0xffffff],
  ];
  return [
    coloredMesh(wreath, 0x4a8a3a, { y: EGG_BODY.y + EGG_BODY.ry * Math.sin(up), rx: RIGHT_ANGLE }),
    ...flowers.flatMap(([around, size, color]) => [
      flower(size, 5, color, [up, around, 0.03]),
      ball(0.035, 0xffc81e, eggSpot(0.89, around, 0.05), 5, 3),
    ]),
    ...sapling({ x: -0.16, y: 1.38, rz: 0.35, s: 0.85 }),
  ];
}

/**
 * `color` reaches only the sash. With `lash` the stone is paler, the bevel wider and the brows
 * flatter, and flowerCrown, which brings its own sapling, replaces the lone one.
 */
function mossWarden(color: number, lash = false): BodyBuild {
  const stone = lash ? 0xb0a49a : 0x8c9288;
  const dark = hexScale(stone, 0.72);
  const bevel = lash ? 0.055 : 0.035;
  const [socket, eye] = [ultraGlow(0x8aff5a, 1.5), ultraGlow(0xe8ffc0, 1.3)];
  const feet = SIDES.flatMap((s) => [
    seamPlate(footBlock(lash), dark, footSpot(s)),
    ball(0.07, MOSS, { x: 0.06, y: 0.13, z: 0.231 * s, sx: 1.3, sy: 0.35, sz: 1 }),
  ]);
  const brows = SIDES.map((s) => {
    const leaf = spherePrim(0.08, 6, 4).scale(0.3, 1, 1.6);
    return coloredMesh(leaf.rotateX((lash ? -0.12 : -0.32) * s), LEAF_BRIGHT, eggSpot(0.56, 0.24 * s, 0.05));
  });
  // The chest emblem is stacked outward at one spot: the plate, 0.1 thick and centred at -0.012,
  // has its face at 0.038, the ring follows at 0.042 and the petals at 0.05. Keep that order, or
  // the plate covers the glow.
  const p = [
    stoneEgg(lash ? 0xbeb2a8 : 0x9ca296, 0.72, 1.08),
    ...tagLimb(LIMB_ROBE, feet),
    ...SIDES.flatMap((s) => mossyShoulder(s, stone, bevel)),
    ...mossyCrown(),
    ...PATCHES.map(([up, around, size, tone]) => mossPatch(size, tone, up, around)),
    ...WILDFLOWERS.flatMap(([up, around, tone]) => wildflower(up, around, tone)),
    ...vines(),
    stonePlate([0.1, 0.36, 0.48], bevel, stone, eggSpot(-0.36, 0, -0.012)),
    ball(0.11, MOSS, { ...eggSpot(-0.2, 0.12, 0.02), sx: 0.4, sy: 1, sz: 1.4 }),
    facingRing(0.12, 0.026, 12, socket, eggSpot(-0.36, 0, 0.042)),
    coloredMesh(petalOutline(0.08, 4, 0.022), eye, eggSpot(-0.36, 0, 0.05)),
    ...golemSash(golemTrim(color)),
    ...golemFace(lash, { brow: (block, place) => seamPlate(block, dark, place), socket, eye }),
    ...brows,
    ...golemOffFist([ball(0.12, MOSS, { y: 0.11, sx: 1, sy: 0.3, sz: 1 })]),
    ...(lash ? flowerCrown() : sapling({ y: 1.42, rz: -0.08 })),
  ];
  return { p, hands: { c: stone } };
}

// Magma

/** A stone whose seams still glow. */
function lavaPlate(block: BufferGeometry, color: PartColor, place: Placement, lava: PartColor): BufferGeometry {
  // One flag per triangle, in the block's own order, which coloredMesh has to keep for the glow to
  // land on the seams. A block without flags falls back to an empty list and gets the stone colour
  // throughout.
  const seam: readonly boolean[] = block.userData.seam ?? [];
  return colorTriangles(coloredMesh(block, color, place), (triangle) => (seam[triangle] ? lava : color));
}

interface Heat {
  readonly lava: PartColor;
  readonly light: PartColor;
  readonly white: PartColor;
}

function lavaShoulder(s: number, stone: number, bevel: number, { lava, light }: Heat): Parts {
  // Both pools share this turn and their centre line. The lava ends at 1.282 + 0.15 * 0.22 = 1.315
  // and the light at 1.3 + 0.07 * 0.25 = 1.3175, so a slight change of height or scale buries the
  // bright one.
  const turn = -0.2 * s;
  return [
    seamPlate(roundedBox(0.52, 0.19, 0.44, bevel), stone, lowerShoulder(s), 0.55),
    lavaPlate(roundedBox(0.38, 0.13, 0.3, 0.85 * bevel), hexLighten(stone, 0.06), upperShoulder(s), lava),
    ball(0.15, lava, { x: -0.1, y: 1.282, z: 0.56 * s, rx: turn, sx: 1, sy: 0.22, sz: 0.8 }, 8, 4),
    ball(0.07, light, { x: -0.1, y: 1.3, z: 0.56 * s, rx: turn, sx: 1, sy: 0.25, sz: 1 }),
  ];
}

function moltenCore(stone: number, bevel: number, { lava, light, white }: Heat): Parts {
  const up = -0.36;
  return [
    seamPlate(roundedBox(0.1, 0.38, 0.5, bevel), stone, eggSpot(up, 0, -0.012), 0.55),
    facingRing(0.13, 0.04, 10, hexScale(stone, 0.6), eggSpot(up, 0, 0.045)),
    facingRing(0.17, 0.018, 12, lava, eggSpot(up, 0, 0.05)),
    ball(0.1, white, { ...eggSpot(up, 0, 0.02), sx: 0.7 }, 7, 5),
    ball(0.06, light, { ...eggSpot(up + 0.03, 0.03, 0.07), sx: 0.5 }),
    ...[0, 1, 2, 3].map((k) => {
      // The bars sit on the diagonals around the core. For k = 0 the shift is 0.297 up and 0.327
      // around, and the turn by -a points the long side away from the centre.
      const a = RIGHT_ANGLE * k + Math.PI / 4;
      return eggBox([0.03, 0.12, 0.05], lava, [up + 0.42 * Math.cos(a), 0.462 * Math.sin(a), -0.012], -a);
    }),
  ];
}

const CRACKS: readonly (readonly [elevation: number, azimuth: number, length: number, tilt: number])[] = [
  [0.02, -1.05, 0.2, 0.5],
  [0.15, 1.75, 0.17, -0.4],
  [0.05, Math.PI, 0.22, 0.35],
  [0.6, 2.7, 0.15, -0.6],
  [-0.45, -2.2, 0.17, 0.3],
  [0.62, -2.5, 0.16, 0.5],
  [-0.35, 2.35, 0.18, -0.3],
  [-0.6, -1.2, 0.15, -0.4],
];

const lavaCracks = ({ lava, light }: Heat): Parts =>
  CRACKS.flatMap(([up, around, length, tilt]) => {
    // Arc length over radius gives radians. The branch's centre lies 0.62 of the length below the
    // crack's centre and its half length is 0.375, so it overlaps the crack's lower end at 0.5.
    // The sine moves it sideways with the lean, and the opposite tilt makes the kink.
    const angle = length / EGG_BODY.r;
    const branch: Point3 = [up - 0.62 * angle, around + 0.45 * Math.sin(tilt) * angle, -0.005];
    return [
      eggBox([0.03, length, 0.07], lava, [up, around, -0.005], tilt),
      eggBox([0.034, 0.6 * length, 0.03], light, [up, around, -0.002], tilt),
      eggBox([0.03, 0.75 * length, 0.06], lava, branch, -1.4 * tilt),
    ];
  });

const SPARKS: readonly (readonly [size: number, point: Point3])[] = [
  [0.035, [0.16, 1.98, 0.1]],
  [0.03, [-0.12, 2.1, -0.1]],
  [0.025, [0.05, 2.28, -0.16]],
  [0.028, [-0.22, 1.86, 0.22]],
];

function emberCrown(stone: number, lash: boolean, { lava, light, white }: Heat): Parts {
  const gem = (size: number, color: PartColor, place: Placement): BufferGeometry =>
    coloredMesh(new OctahedronGeometry(size), color, place);
  const flames = lash ? 5 : 7;
  const tones = lash ? [light, ultraGlow(0xff8a6a, 1.7)] : [lava, light];
  return [
    coloredMesh(new TorusGeometry(0.19, 0.04, 4, 12), hexScale(stone, 0.7), { y: 1.44, rx: RIGHT_ANGLE }),
    ...Array.from({ length: flames }, (_, k) => {
      // The turns below lean the flame away from the axis: at a = 0 only `rz` acts and tips it
      // toward +x, a quarter turn later only `rx`, toward +z.
      const a = (2 * Math.PI * k) / flames + 0.25;
      // Odd flames are 0.5 taller. The centre rises with the height too, so before leaning the
      // lower tip stays near the ring: 1.404 for 1.8 and 1.394 for 2.3.
      const high = (lash ? 1.4 : 1.8) + (k % 2 ? 0.5 : 0);
      return gem(0.1, tones[k % 2] ?? lava, {
        x: 0.17 * Math.cos(a),
        y: 1.44 + 0.08 * high,
        z: 0.17 * Math.sin(a),
        rx: 0.45 * Math.sin(a),
        rz: -0.45 * Math.cos(a),
        sx: 0.42,
        sy: high,
        sz: 0.42,
      });
    }),
    gem(0.1, white, { y: 1.66, sx: 0.5, sy: lash ? 2 : 2.7, sz: 0.5 }),
    ...SPARKS.map(([size, [x, y, z]]) => gem(size, light, { x, y, z, sx: 1, sy: 1.4, sz: 1 })),
  ];
}

const emberFlowers = (white: PartColor): Parts =>
  [-0.6, 0.6].flatMap((around) => [
    flower(0.12, 5, ultraGlow(0xff8a3a, 1.6), [0.86, around, 0.03]),
    ball(0.035, white, eggSpot(0.86, around, 0.05), 5, 3),
  ]);

function magmaCore(color: number, lash = false): BodyBuild {
  const stone = lash ? 0x3c3046 : 0x2c2832;
  const dark = hexScale(stone, 0.8);
  const bevel = lash ? 0.055 : 0.035;
  // Made once and handed down, so that shoulders, core, cracks and crown glow in the same tones.
  const heat: Heat = {
    lava: ultraGlow(0xff6a10, 1.9),
    light: ultraGlow(0xffd040, 1.7),
    white: ultraGlow(0xfff0b0, 2.3),
  };
  const { lava, light, white } = heat;
  const feet = SIDES.map((s) => lavaPlate(footBlock(lash), dark, footSpot(s), lava));
  const p = [
    stoneEgg(lash ? 0x4a3c56 : 0x36323e, 0.62, 1.3),
    ...tagLimb(LIMB_ROBE, feet),
    ...SIDES.flatMap((s) => lavaShoulder(s, stone, bevel, heat)),
    ...moltenCore(stone, bevel, heat),
    ...lavaCracks(heat),
    ...golemSash(golemTrim(color)),
    ...golemFace(lash, {
      brow: (block, place) => lavaPlate(block, dark, place, lava),
      socket: ultraGlow(0xffb020, 1.9),
      eye: white,
      lash: light,
      blush: ultraGlow(0xff6a5a, 1.3),
      smile: 0xffb030,
      mouth: 0xff7a1a,
      tooth: 0x1c1820,
    }),
    ...golemOffFist(),
    ...emberCrown(stone, lash, heat),
    ...(lash ? emberFlowers(white) : []),
  ];
  return { p, hands: { c: stone } };
}

export const GOLEM_SKINS: Readonly<Record<string, BodyBuilder>> = {
  'golem.moss': mossWarden,
  'golem.magma': magmaCore,
};
