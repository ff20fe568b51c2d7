/*
 * Builds round and blocky bodies about one unit in radius, looking along +x and standing near y 0,
 * each as a flat list of coloured parts. The face helpers know nothing of the body or of each
 * other: `eyePair`, `scowl` and `mouth` get plain positions, so a change to the body's size or
 * height means moving the face numbers too, and the lids must be given the same place as the eyes.
 * Other parts follow the body's surface by formula or by matching numbers, and these repeat the
 * body's radii and scales.
 */
import { coloredMesh, domePrim, eyePair, hexLighten, hexScale, RIGHT_ANGLE, rodBetween } from '../kit';
import {
  around,
  ball,
  block,
  bothSides,
  boulder,
  crystal,
  drum,
  feet,
  hoop,
  type MonsterBody,
  mouth,
  nugget,
  scowl,
  spike,
} from './shapes';

/** The common horde: round, horned and spiked things that run at the walls. */

const BONE = 0xf2e6c8;

/** Across the runner's back: where, and how far around. */
const STRIPES = [
  [-0.15, 0.84],
  [-0.45, 0.76],
  [-0.72, 0.58],
] as const;

/**
 * The flattened second ball is the melted skirt: it is 1.09 wide at y 0.3, where the body has
 * narrowed to about 0.82, and it dips to -0.08 so no gap shows at the ground. The eyes take the
 * default size of `eyePair` while the lids are given 0.22, so the lids don't follow if that
 * default changes.
 */
const blob: MonsterBody = (color, dark) => {
  const pale = hexLighten(color, 0.5);
  return [
    ball(1, 14, 10, color, { y: 0.75, sy: 0.78 }),
    // It melts toward the ground, and bubbles.
    ball(1.09, 14, 6, hexScale(color, 0.85), { y: 0.3, sy: 0.35 }),
    ball(0.34, 8, 5, pale, { x: 0.05, y: 1.36, z: -0.42, sy: 0.35, rx: -0.5 }),
    ball(0.17, 7, 5, pale, { x: -0.25, y: 1.5, z: 0.3 }),
    ball(0.11, 6, 4, pale, { x: -0.6, y: 1.36, z: 0.05 }),
    ...eyePair(0.72, 0.95, 0.32),
    ...scowl(0.72, 0.95, 0.32, 0.22, dark, 0.3),
    ...mouth(0.94, 0.52, 0.34, 0.3),
  ];
};

/**
 * The stripe radii match the body's outline: at x -0.45 a ball of 0.85 stretched by 1.15 is about
 * 0.75 in radius, and the stripe has 0.76. An arc of half a turn keeps the stripes to the back,
 * and the turn about y sets them across it. Resize the body and STRIPES must change as well.
 */
const runner: MonsterBody = (color, dark) => [
  ball(0.85, 12, 8, color, { y: 0.8, sx: 1.15 }),
  ball(0.6, 10, 7, hexLighten(color, 0.5), { x: 0.43, y: 0.6, sx: 0.92 }),
  ...bothSides((s) => spike(0.25, 0.8, 6, dark, { x: -0.1, y: 1.6, z: 0.38 * s, rx: 0.3 * s, rz: 0.25 })),
  ...STRIPES.map(([x, radius]) => hoop(radius, 0.05, 4, 10, dark, { x, y: 0.8, ry: RIGHT_ANGLE }, Math.PI)),
  spike(0.16, 0.8, 6, dark, { x: -1.15, y: 1.1, rz: 0.9 }),
  ...feet(0.2, 0.42, 0.32, dark),
  ...eyePair(0.7, 0.98, 0.28, 0.2),
  ...scowl(0.7, 0.98, 0.28, 0.2, dark, 0.45),
  ...mouth(0.97, 0.56, 0.28, 0.6),
];

/**
 * The snout's turn about z sends its top end backward, so the wide end, 0.3, faces ahead at x 1.25
 * and the ring at 1.22 closes around it.
 */
const spitter: MonsterBody = (color, dark) => {
  const pale = hexLighten(color, 0.5);
  return [
    crystal(1, color, { y: 1, sy: 1.1 }),
    drum(0.22, 0.3, 0.8, 8, dark, { x: 0.85, y: 0.95, rz: RIGHT_ANGLE }),
    hoop(0.27, 0.08, 5, 10, color, { x: 1.22, y: 0.95, ry: RIGHT_ANGLE }),
    ball(0.22, 8, 5, pale, { x: 1.24, y: 0.95, sx: 0.5 }),
    ball(0.1, 6, 4, pale, { x: 1.3, y: 0.62, sy: 1.4 }),
    ...bothSides((s) => [
      rodBetween([0, 0.7, 0.3 * s], [0.1, 0.12, 0.58 * s], 0.11, dark),
      crystal(0.28, pale, { x: -0.42, y: 1.6, z: 0.3 * s, sy: 1.7, rz: 0.7, rx: 0.3 * s }),
    ]),
    ...feet(0.16, 0.6, 0.26, dark),
    ...eyePair(0.55, 1.35, 0.3, 0.2),
    ...scowl(0.55, 1.35, 0.3, 0.2, dark),
  ];
};

/**
 * The horns' rx carries s, which leans their tips apart. The lids are sized for 0.2 over eyes of
 * 0.18, so they come out slightly larger and higher than the eyes alone would ask for.
 */
const brute: MonsterBody = (color, dark) => [
  boulder(1, color, { y: 0.95, sx: 1.05, sy: 0.9 }),
  ...bothSides((s) => [
    spike(0.2, 0.75, 6, BONE, { x: 0.25, y: 1.8, z: 0.5 * s, rx: 0.45 * s }),
    boulder(0.4, color, { x: -0.02, y: 1.2, z: 0.98 * s }),
    boulder(0.42, dark, { x: 0.3, y: 0.52, z: 1.12 * s }),
    spike(0.11, 0.42, 5, BONE, { x: 0.92, y: 0.82, z: 0.42 * s }),
    block([0.6, 0.24, 0.42], dark, { x: 0.05, y: 0.12, z: 0.42 * s }),
  ]),
  block([0.5, 0.35, 1.1], dark, { x: 0.65, y: 0.5 }),
  ...eyePair(0.8, 1.2, 0.3, 0.18, 0xffe0e0, 0x660000),
  ...scowl(0.8, 1.2, 0.3, 0.2, dark),
];

/**
 * The plates ride on the body's oval, 1.2 long and 0.85 high to each side of its centre. Their
 * centres lie 0.1 above the surface, so with a height of 0.5 the lowest 0.15 is sunk in: at x 0.45
 * that gives y 1.74, at -0.75 it gives 1.61. They lean further back toward the tail, and an x
 * beyond 1.2 would give NaN.
 */
const charger: MonsterBody = (color, dark) => [
  ball(1, 12, 8, color, { y: 0.85, sx: 1.2, sy: 0.85 }),
  ball(0.5, 10, 7, hexLighten(color, 0.35), { x: 0.92, y: 0.68, sx: 0.85, sy: 0.8 }),
  spike(0.24, 1, 8, 0xf5f0e0, { x: 1.5, y: 0.98, rz: 0.35 - RIGHT_ANGLE }),
  spike(0.15, 0.45, 7, 0xf5f0e0, { x: 1.02, y: 1.42, rz: -0.7 }),
  // Plates along its back, and legs that carry all that weight.
  ...[0.45, 0.05, -0.35, -0.75].map((x) =>
    spike(0.26, 0.5, 4, dark, { x, y: 0.95 + 0.85 * Math.sqrt(1 - (x / 1.2) ** 2), sz: 0.45, rz: 0.35 - 0.5 * x }),
  ),
  ...[0.55, -0.6].flatMap((x) => bothSides((s) => drum(0.2, 0.25, 0.5, 7, dark, { x, y: 0.2, z: 0.52 * s }))),
  spike(0.1, 0.7, 5, dark, { x: -1.35, y: 1.05, rz: 1.1 }),
  ...eyePair(0.85, 1.15, 0.38, 0.17),
  ...scowl(0.85, 1.15, 0.38, 0.17, dark, 0.5),
];

/**
 * `mouth` has no z of its own, so each half's mouth is built in the middle and then shifted by
 * 0.2. With a half width of 0.17 they end 0.03 short of the middle, which leaves the seam free
 * between them. The shift changes the geometry in place, which works because each call makes new
 * parts.
 */
const splitter: MonsterBody = (color, dark) => {
  const pale = hexLighten(color, 0.5);
  return [
    nugget(1, color, { y: 1 }),
    // The seam along which it breaks in two.
    hoop(0.9, 0.07, 4, 20, dark, { y: 1 }),
    nugget(0.45, dark, { x: -0.3, y: 1.7 }),
    ...bothSides((s) => [
      nugget(0.34, color, { x: -0.1, y: 0.3, z: 0.8 * s }),
      crystal(0.24, pale, { x: -0.35, y: 1.5, z: 0.75 * s, sy: 1.6, rx: 0.7 * s }),
    ]),
    ...eyePair(0.78, 1.15, 0.32, 0.2),
    ...scowl(0.78, 1.15, 0.32, 0.2, dark),
    ...bothSides((s) => mouth(0.82, 0.72, 0.17, 0.5).map((part) => part.translate(0, 0, 0.2 * s))).flat(),
  ];
};

/**
 * A fang of 0 makes `mouth` return the dark opening alone. The stalk starts at y 1.5, just under
 * the top of the body, so its foot stays hidden.
 */
const mini: MonsterBody = (color, dark) => {
  const pale = hexLighten(color, 0.6);
  return [
    ball(1, 10, 7, color, { y: 0.8, sy: 0.8 }),
    ball(0.3, 7, 5, pale, { x: 0, y: 1.42, z: -0.4, sy: 0.35, rx: -0.5 }),
    rodBetween([-0.1, 1.5, 0.1], [-0.3, 1.95, 0.15], 0.06, dark),
    ball(0.17, 7, 5, pale, { x: -0.32, y: 2.02, z: 0.16 }),
    ...feet(0.2, 0.42, 0.3, dark),
    ...eyePair(0.7, 0.95, 0.35, 0.28),
    ...mouth(0.94, 0.5, 0.22, 0),
  ];
};

/**
 * The two fuse rods share the point (-0.12, 2.36, 0), which makes the bend. The grin is three
 * layers whose fronts lie at x 0.99, 1.02 and 1.03: dark frame, pale teeth, dark gaps. Keep that
 * order, or a layer vanishes behind the next.
 */
const exploder: MonsterBody = (color, dark) => [
  ball(1, 14, 10, color, { y: 1 }),
  drum(0.34, 0.42, 0.2, 10, 0x333333, { y: 1.98 }),
  rodBetween([0, 2, 0], [-0.12, 2.36, 0], 0.08, 0xc8a070),
  rodBetween([-0.12, 2.36, 0], [0.02, 2.55, 0], 0.08, 0xc8a070),
  // The fuse burns already.
  crystal(0.3, 0xff8a20, { x: 0.05, y: 2.66, sy: 1.3 }),
  ball(0.18, 8, 6, 0xffe066, { x: 0.05, y: 2.62 }),
  hoop(1, 0.07, 4, 20, 0x333333, { y: 1, ry: RIGHT_ANGLE }),
  ...feet(0.2, 0.45, 0.34, 0x333333),
  ...eyePair(0.8, 1.25, 0.32, 0.2, 0xffffff, 0xaa0000),
  ...scowl(0.8, 1.25, 0.32, 0.2, 0x2a1414, 0.5),
  block([0.12, 0.24, 0.8], dark, { x: 0.93, y: 0.72 }),
  block([0.1, 0.16, 0.7], 0xfff8e6, { x: 0.97, y: 0.72 }),
  ...[-0.18, 0, 0.18].map((z) => block([0.04, 0.17, 0.03], dark, { x: 1.01, y: 0.72, z })),
];

/**
 * The body's top is at 1.8 and its sides at 0.9. The upper spikes start at y 1.7 and the side ones
 * at z 0.7, so their flat bases are buried.
 */
const crusher: MonsterBody = (color, dark) => [
  block([1.8, 1.6, 1.8], color, { y: 1 }),
  block([0.9, 0.7, 1.2], dark, { x: 0.8, y: 0.55 }),
  ...[-0.7, 0, 0.7].map((z) => spike(0.25, 0.8, 6, 0xdddddd, { y: 2.1, z })),
  ...bothSides((s) => spike(0.25, 0.8, 6, 0xdddddd, { y: 1.3, z: 1.1 * s, rx: RIGHT_ANGLE * s })),
  ...eyePair(0.92, 1.35, 0.4, 0.2, 0xffee55, 0xff2200),
];

/** The crystals on the shell: where, how far they lean, how large. */
const SHELL_CRYSTALS = [
  [0.1, 0, 0, 1],
  [-0.45, 0.35, 0.5, 0.75],
  [-0.4, -0.4, -0.45, 0.7],
  [0.45, 0.4, -0.3, 0.65],
  [0.4, -0.45, 0.35, 0.6],
  [-0.85, 0, 0.1, 0.5],
] as const;

/**
 * The rim drum is a little wider than the dome, 1.36 against 1.3 along the body, and covers the
 * dome's lower edge.
 */
const turtle: MonsterBody = (color, dark) => [
  coloredMesh(domePrim(1), color, { y: 0.4, sx: 1.3, sy: 0.72, sz: 1.15 }),
  drum(1.32, 1.36, 0.16, 16, dark, { y: 0.42, sz: 0.88 }),
  ...[0.75, -0.7].flatMap((x) => bothSides((s) => drum(0.2, 0.26, 0.5, 8, dark, { x, y: 0.22, z: 0.72 * s }))),
  ball(0.36, 10, 8, dark, { x: 1.5, y: 0.6, sx: 1.25, sy: 0.9 }),
  spike(0.12, 0.4, 6, dark, { x: -1.45, y: 0.38, rz: RIGHT_ANGLE }),
  ...SHELL_CRYSTALS.map(([x, z, tilt, k]) => {
    // Height of the shell under the crystal, from the dome's own scales; 0.7 instead of the dome's
    // 0.72 puts it just below the surface. The clamp at 0 keeps a crystal placed past the rim at
    // height 0.4 instead of NaN. The largest, at x 0.1, gets about 1.1.
    const shell = 0.4 + 0.7 * Math.sqrt(Math.max(0, 1 - (x / 1.3) ** 2 - (z / 1.15) ** 2));
    // A larger k makes a crystal taller, not thicker. Its half height is 0.32 + 0.28k and its rise
    // 0.3k, so about 0.3 stays rooted in the shell at each size, before the tilt.
    return crystal(0.2, 0xb58cff, { x, y: shell + 0.3 * k, z, sy: 1.6 + 1.4 * k, rz: tilt, rx: 0.4 * tilt });
  }),
  ...eyePair(1.82, 0.7, 0.18, 0.09),
];

/**
 * The crown's points stand on a circle of 0.35 inside the band of 0.4. Their bases lie at 1.725,
 * below the band's upper edge at 1.795, so they grow out of it. Both are centred on x 0.1 and must
 * move together.
 */
const queen: MonsterBody = (color, dark) => [
  ball(1, 14, 10, color, { y: 0.95, sx: 1.25, sy: 0.9 }),
  ball(0.55, 10, 8, dark, { x: -1.05, y: 0.8, sx: 1.2 }),
  ...around(5, (a) => spike(0.14, 0.45, 5, 0xffd23a, { x: 0.1 + 0.35 * Math.cos(a), y: 1.95, z: 0.35 * Math.sin(a) })),
  drum(0.4, 0.4, 0.15, 10, 0xffd23a, { x: 0.1, y: 1.72 }),
  ...eyePair(0.95, 1.2, 0.35, 0.2, 0xffffff, 0x113322),
];

/**
 * The maw is a plain dark ball that bulges to x 1.10, past the body's 1.05. It takes a row of four
 * teeth where `mouth` would give two fangs; half a turn about z points them down, from 1.26 to
 * 1.04, within the opening's 1.31 to 0.73.
 */
const glutton: MonsterBody = (color, dark) => [
  ball(1, 16, 12, color, { y: 1, sx: 1.05, sy: 0.95 }),
  ball(0.7, 12, 8, 0xc8d890, { x: 0.35, y: 0.8, sx: 0.8, sy: 0.9 }),
  ball(0.58, 12, 7, 0x3a0a0a, { x: 0.86, y: 1.02, sx: 0.42, sy: 0.5 }),
  ...[-0.33, -0.11, 0.11, 0.33].map((z) => spike(0.08, 0.22, 4, 0xffffff, { x: 1.02, y: 1.15, z, rz: Math.PI })),
  ...scowl(0.75, 1.6, 0.35, 0.18, dark, 0.3),
  ...eyePair(0.75, 1.6, 0.35, 0.18, 0xffffff, 0x223300),
  ...bothSides((s) => ball(0.28, 8, 6, dark, { x: 0.1, y: 0.15, z: 0.55 * s, sx: 1.4, sy: 0.6 })),
];

/**
 * The keys are the kind names that monsters.ts looks up, and they come first in its list of kinds.
 * A later group there with the same key would replace the entry here.
 */
export const HORDE = {
  blob,
  runner,
  spitter,
  brute,
  charger,
  splitter,
  mini,
  exploder,
  crusher,
  turtle,
  queen,
  glutton,
};
