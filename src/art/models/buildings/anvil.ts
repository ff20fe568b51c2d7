/*
 * Assembles the whole anvil building for one level as a flat list of geometries. forgeOf turns the
 * level into the measures of house and hearth, and anvilGeometry passes them on, so walls, smoke
 * stacks, bellows and signs follow the same numbers. Level 3 is the main break, where the shed and
 * brick chimney give way to the stone smithy and its stacks; other levels add or enlarge pieces.
 * The ground lies around the origin, the forge toward -x and the great anvil on SPOT toward +x.
 */
import type { BufferGeometry } from 'three';
import { DETAIL_MAT, stone } from '../detail';
import { type Placement, placeParts, SIDES } from '../kit';
import { ANVIL } from './anvilcolors';
import { type ForgeHouse, forgeShed, stoneSmithy } from './anvilhouses';
import {
  anvilBlock,
  anvilStation,
  anvilWorkpiece,
  anvilYardPiece,
  bellowsParts,
  forgeHearth,
  type Hearth,
  runeObelisk,
  smithyStack,
  smokePuffs,
  steamTrough,
  swordRack,
  wheelGrindstone,
} from './anvilparts';
import { shadeColor } from './kit/color';
import { boxAt, drumAt } from './kit/forms';
import { taperedBox } from './kit/solids';
import { pavedPad, signBoard, wallLamp } from './kit/walls';
import { barrel, crate, logPile, torchPost } from './props';
import { shopSign } from './shopsign';
import { ringSet } from './towerdeck';
import { octPrism } from './towerkit';

/** Where master smiths enhance weapons: a forge at the back, the great anvil in front of it, toward +x. */

const { BRICK, COBBLE, GLASS, LOG, PLANK, STONE } = DETAIL_MAT;

interface Forge {
  /**
   * The level is left out here and added in anvilGeometry, so it is kept in one place.
   */
  readonly house: Omit<ForgeHouse, 'level'>;
  readonly hearth: Hearth;
  /** Of the hearth along z. */
  readonly s: number;
}

function forgeOf(level: number): Forge {
  // Grows evenly with the level, from 0.86 at level 1 to 1.5 at level 5.
  const flame = 0.7 + 0.16 * level;
  if (level >= 3) {
    // From level 3 on the footprint stays fixed and the height alone grows, 2.3 at level 3 and 2.6
    // at level 5. The great anvil and the yard pieces stand at fixed places, so a larger footprint
    // here would have to be checked against them.
    return {
      house: { x0: -2.2, x1: 0.3, D: 3.1, H: 2.3 + 0.15 * (level - 3) },
      hearth: { w: 1.45, d: 1.5, h: 0.85, flame, magic: true },
      s: -0.2,
    };
  }
  const shed = level === 1 ? { x0: -1.95, x1: -0.15, D: 2.4, H: 1.8 } : { x0: -2.05, x1: 0.05, D: 2.8, H: 2 };
  return { house: shed, hearth: { w: level === 1 ? 1 : 1.2, d: 1.2, h: 0.72, flame, magic: false }, s: -0.1 };
}

export function anvilGeometry(level: number): BufferGeometry[] {
  const forge = forgeOf(level);
  // The level goes in before the spread, which has no level of its own to overwrite it.
  const house = { level, ...forge.house };
  return [
    ...ground(),
    ...(level >= 3 ? stoneSmithy(house) : forgeShed(house)),
    ...placeParts(forgeHearth(forge.hearth), { x: -0.75, y: 0.05, z: forge.s }),
    ...(level >= 3 ? stoneStacks(level, forge) : brickChimney(level, forge)),
    ...forgeProps(level, forge),
    ...yardProps(level),
    ...greatAnvil(level),
    ...signs(level, forge),
    ...(level >= 5 ? runeCircle() : []),
  ];
}

/**
 * The two pairs of kerbs cross at the corners and end at different heights, 0.14 and 0.13, so
 * their tops do not flicker against each other. The inner pad is raised by 0.02 for the same
 * reason.
 */
const ground = (): BufferGeometry[] => [
  ...pavedPad(4.6, 4.6, ANVIL.paving, { tile: 0.66 }),
  ...pavedPad(1.6, 2.2, 0x6e665e, { x: -0.1, y: 0.02, z: -0.2, tile: 0.55 }),
  ...SIDES.flatMap((side) => [
    boxAt(4.7, 0.14, 0.14, ANVIL.base, 0, 0.07, 2.33 * side, stone),
    boxAt(0.14, 0.13, 4.7, ANVIL.base, 2.33 * side, 0.065, 0, stone),
  ]),
];

// Smoke and fire

function stoneStacks(level: number, { house: { H }, s }: Forge): BufferGeometry[] {
  // The hood hangs from H, 0.75 tall around H - 0.5, and the darker band closes its lower edge.
  // The main stack rises with both H and the level, so its height value goes from 5.1 at level 3
  // to 5.9 at level 5, where a second, thinner stack joins it.
  return [
    taperedBox(1.55, 1.6, 0.6, 0.7, 0.75, ANVIL.hood, { x: -1.1, y: H - 0.5, z: s }),
    boxAt(1.61, 0.08, 1.66, shadeColor(ANVIL.hood, 0.75), -1.1, H - 0.9, s),
    ...smithyStack(-1.78, s, H + 2.8 + 0.25 * (level - 3), 0.9, 1.05),
    ...(level >= 5 ? smithyStack(-1.82, 1.05, H + 2, 0.6, 0.62) : []),
  ];
}

function brickChimney(level: number, { house: { x0, H }, hearth, s }: Forge): BufferGeometry[] {
  // Measured from the ground: 3.3 at level 1 and 3.9 at level 2. The shaft is centred on half of
  // it and so stands on the ground.
  const top = H + (level === 1 ? 1.5 : 1.9);
  const x = x0 + 0.35;
  // Cap, soot and flame end 0.01, 0.04 and 0.055 above the top, each smaller than the one below,
  // so they show as nested rectangles from above. The low brick block bridges the gap of 0.07
  // between shaft and hearth: at level 1 it spans -1.44 to -1.18, the shaft ends at -1.32 and the
  // hearth begins at -1.25.
  return [
    boxAt(0.56, top, 0.62, 0x8a5040, x, top / 2, s, { m: BRICK }),
    boxAt(0.68, 0.12, 0.74, ANVIL.dressed, x, top - 0.05, s, stone),
    boxAt(0.4, 0.04, 0.46, ANVIL.soot, x, top + 0.02, s),
    boxAt(0.2, 0.05, 0.24, ANVIL.flame, x, top + 0.03, s, { m: GLASS }),
    boxAt(0.26, 0.61, 0.5, 0x8a5040, -0.75 - hearth.w / 2 - 0.06, 0.31, s, { m: BRICK }),
    ...smokePuffs(3, 0.18, 0x9a9692, [x0 + 0.42, top + 0.25, s], [0.13, 0.22, 0.05]),
  ];
}

// Props

const forgeProps = (level: number, { hearth: { w, d, h }, s }: Forge): BufferGeometry[] => [
  ...(level >= 2
    ? [
        ...placeParts(bellowsParts(), { x: -0.85, y: 0.05, z: s + d / 2 + 0.36 }),
        ...placeParts(logPile(0, 0, 0.8, 3, 2), { x: -0.35, y: 0.06, z: -2.05, ry: Math.PI / 2 }),
      ]
    : []),
  boxAt(0.5, 0.03, 0.04, 0x3a3a40, -0.75 + w / 2 - 0.05, h + 0.21, s - 0.35, { ry: 0.3 }),
  ...anvilYardPiece(-1.25, -2, level >= 3 ? 1.1 : 0.9),
];

function yardProps(level: number): BufferGeometry[] {
  // Crate and ingots move toward +x from level 3 on, as the barrel does, by about the same amount.
  const x = level >= 3 ? -0.9 : -1.2;
  const ingot = (dx: number, y: number, dz: number, ry: number) =>
    boxAt(0.24, 0.07, 0.12, 0xb8bcc0, x + dx, y, 2.05 + dz, { ry });
  // The ingots are 0.07 thick and their centres 0.07 apart, 0.51 and 0.58, so the second lies on
  // the first, and the first on the crate, whose top is at 0.05 + 0.42 = 0.47.
  const parts = [
    ...barrel(level >= 3 ? -1.38 : -1.85, 2.02, { color: 0x6a4a2a, y: 0.05 }),
    ...placeParts(crate(0, 0, 0.42, { ry: 0.25 }), { x, y: 0.05, z: 2.05 }),
    ingot(0, 0.51, 0, 0.25),
    ingot(0.05, 0.58, -0.03, 0.4),
  ];
  // Level 1 has a plain tub instead of the trough. Its water is narrower than the tub and ends
  // 0.005 above the rim, which keeps the two surfaces apart.
  if (level === 1) {
    return [
      ...parts,
      drumAt(0.22, 0.18, 0.34, 8, ANVIL.wood, 0.35, 0.22, 1.4, { m: PLANK }),
      drumAt(0.19, 0.19, 0.02, 8, ANVIL.water, 0.35, 0.385, 1.4),
    ];
  }
  return [
    ...parts,
    ...placeParts(steamTrough(1.15), { x: 1, y: 0.05, z: 2 }),
    ...placeParts(swordRack(1.35, level >= 4), { x: 1, y: 0.05, z: -2.05 }),
    ...(level >= 3 ? placeParts(wheelGrindstone(), { x: -0.2, y: 0.05, z: 2.05 }) : []),
  ];
}

// The great anvil

const SPOT = { x: 1.2, z: 0.1 } as const;

function greatAnvil(level: number): BufferGeometry[] {
  // Height of the stand, which has to equal what the stand builders below add up to: 0.2 + 0.22 +
  // 0.04 for the plinth, 0.18 twice for the slabs, 0.42 for the stump. Otherwise the anvil floats
  // or sinks.
  const top = level >= 3 ? 0.46 : level === 2 ? 0.36 : 0.42;
  const s = level >= 5 ? 1.5 : level >= 3 ? 1.38 : level === 2 ? 1.15 : 0.85;
  // Height of the striking face, 0.77 of the anvil's scale above the stand: about 1.07 at level 1
  // and 1.62 at level 5. Workpiece and glowing bar are set by it, so they follow a change of stand
  // or scale.
  const face = top + 0.77 * s;
  const tools = level >= 3 ? [0.2, 0.88, 0.72, 0.46, 0.6] : level === 2 ? [0.18, 0.72, 0.597, 0.36, 0.6] : [0.09, 0.62, 0.44, 0.43, 0.55]; // biome-ignore format: by stand
  const parts = [
    ...(level >= 3 ? runePlinth() : level === 2 ? slabs() : stump()),
    ...placeParts(anvilBlock(level >= 4), { y: top, s }),
    ...placeParts(anvilWorkpiece(level >= 4), { y: face, z: -0.12 }),
    ...placeParts(anvilStation(-0.4, tools), { s: 1 }),
  ];
  if (level >= 2) {
    parts.push(
      boxAt(0.26, 0.07, 0.13, ANVIL.flame, -0.05, face + 0.04, 0.38, { m: GLASS }),
      boxAt(0.16, 0.05, 0.09, ANVIL.core, -0.05, face + 0.07, 0.38, { m: GLASS }),
    );
  }
  // The group is built around the origin and moved once, which keeps it centred on the spot that
  // the rune circle also uses; 0.05 lifts it onto the paving.
  return placeParts(parts, { ...SPOT, y: 0.05 });
}

/**
 * The rune slabs stand at half the height of the middle tier, 0.2 + 0.11 = 0.31, where its corner
 * radius is 0.77. A flat side of an octagon lies 0.77 * cos(22.5 degrees), about 0.711 out, so the
 * 0.7164 puts them just proud of the stone. Change the tier's radii and this number must be worked
 * out again.
 */
const runePlinth = (): BufferGeometry[] => [
  octPrism(1, 1.06, 0.2, ANVIL.base, 0, STONE, true),
  octPrism(0.74, 0.8, 0.22, ANVIL.field, 0.2, STONE, true),
  octPrism(0.72, 0.72, 0.04, ANVIL.dressed, 0.42, STONE, true),
  ...Array.from({ length: 8 }, (_, k) =>
    ringSet(
      [boxAt(0.02, 0.08, 0.24, k % 2 ? ANVIL.rune : ANVIL.runeBright, 0, 0, 0, { m: GLASS })],
      (k * Math.PI) / 4,
      0.7164,
      0.31,
    ),
  ).flat(),
];

const slabs = (): BufferGeometry[] => [
  boxAt(1.5, 0.18, 1.8, ANVIL.base, 0, 0.09, 0, stone),
  boxAt(1.1, 0.18, 1.4, ANVIL.field, 0, 0.27, 0, stone),
];

/**
 * The pale disc is the sawn top, a little narrower than the log, so a rim of bark remains.
 */
const stump = (): BufferGeometry[] => [
  drumAt(0.44, 0.5, 0.42, 9, 0x6a4a2a, 0, 0.21, 0, { m: LOG }),
  drumAt(0.42, 0.42, 0.02, 9, 0xc09a6a, 0, 0.42, 0),
];

// Signs and lights

function signs(level: number, { house: { x1, D, H } }: Forge): BufferGeometry[] {
  // The stone house keeps its front at x = 0.3, so that sign has fixed coordinates; the sheds
  // differ in size and derive it from x1 and D.
  const sign: Placement = level >= 3 ? { x: 0.3, y: H + 0.05, z: 0.75 } : { x: x1 - 0.05, y: H - 0.25, z: D / 2 - 0.2 };
  const flame = level >= 5 ? ANVIL.rune : ANVIL.glow;
  // Takes a function, not a list, so that both sides get geometries of their own. At x = 0.36 they
  // sit on the front of the piers; lamps hang there at level 3 and sign boards replace them from
  // level 4.
  const piers = (z: number, y: number, parts: () => BufferGeometry[]) =>
    SIDES.flatMap((side) => placeParts(parts(), { x: 0.36, y, z: z * side }));
  return [
    ...placeParts(shopSign(ANVIL.glow, 'anvil'), sign),
    ...(level >= 2 ? placeParts(torchPost(0.75, 1.35, 0.8, flame), { y: 0.05 }) : []),
    ...(level >= 4 ? placeParts(torchPost(0.75, -1.3, 0.8, flame), { y: 0.05 }) : []),
    ...(level === 3 ? piers(1.35, 1.3, wallLamp) : []),
    ...(level >= 4 ? piers(1.35, H - 0.75, () => signBoard(1, 0.38, 0x8a2a22, ANVIL.rune)) : []),
  ];
}

/** Level 5. */
const runeCircle = (): BufferGeometry[] => [
  ...placeParts(
    [
      drumAt(1.26, 1.26, 0.02, 24, ANVIL.rune, 0, 0.075, 0, { m: GLASS }),
      drumAt(1.15, 1.15, 0.02, 24, ANVIL.paving, 0, 0.085, 0, { m: COBBLE }),
      ...Array.from({ length: 10 }, (_, k) =>
        ringSet(
          [boxAt(0.12, 0.02, 0.05, ANVIL.runeBright, 0, 0, 0, { ry: k % 2 ? 0.6 : 0, m: GLASS })],
          (k * Math.PI) / 5 + 0.15,
          1.2,
          0.1,
        ),
      ).flat(),
    ],
    SPOT,
  ),
  ...SIDES.flatMap((side) => placeParts(runeObelisk(1.65, 0.44), { x: 2.08, y: 0.05, z: 1.6 * side })),
];
