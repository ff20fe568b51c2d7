/*
 * Builds the wizard's body and his wand as coloured parts in fixed colours. mageBody starts from
 * the shared heroTorso and adds sleeves, hat, hair, glasses and face; `lash` swaps the beard for
 * long hair and softens the face. Sleeves and hem carry limb tags, so they move with the arms and
 * robe in heroMesh. wandMesh is independent of the body and lies along +x.
 */
import { type BufferGeometry, OctahedronGeometry, TorusGeometry } from 'three';
import {
  boxPrim,
  coloredMesh,
  cylinderPrim,
  headPoint,
  lerpPoint,
  type Point3,
  RIGHT_ANGLE,
  spherePrim,
  tagLimb,
  tubeBetween,
} from '../kit';
import { heroFace, heroTorso, moustache, type TorsoOptions, torsoHands } from './body';
import { at } from './egg';
import {
  type BodyBuild,
  HEAD_ANCHOR,
  hairAround,
  hoop,
  LIMB_OFF_ARM,
  LIMB_ROBE,
  LIMB_WEAPON_ARM,
  lathePart,
  lens,
  OFF_HAND,
  type Profile,
  SHOULDER_Z,
  WEAPON_HAND,
} from './parts';

/** A white-haired wizard in a robe of stars, and his wand. */

const GOLD = 0xf0c040;
const ROBE = 0x7a48d8;
const HAT = 0x5a2aa8;
const STAR = 0xffe066;
const WHITE_HAIR = 0xf2f2ee;

/**
 * Feeds both heroTorso and torsoHands, so body and hands are described by the same colours.
 */
const MAGE_TORSO: TorsoOptions = {
  shirt: ROBE,
  belly: null,
  robe: ROBE,
  skin: 0xffdcc4,
  belt: GOLD,
  buckle: 0xd03060,
};

function wizardHat(): BufferGeometry[] {
  // The ball of radius 0.17 fills the bend where the upright cone ends and the drooping tip
  // starts; both have that radius there, so the three must change together. The gold band is
  // slightly wider than the cone behind it, 0.37 against about 0.34 at its top edge.
  return [
    coloredMesh(cylinderPrim(0.64, 0.64, 0.05, 18), HAT, { y: 1.74, rz: -0.06 }),
    tubeBetween([0, 1.74, 0], [-0.04, 2.24, 0], 0.39, 0.17, HAT, 12),
    coloredMesh(spherePrim(0.17, 8, 6), HAT, { x: -0.04, y: 2.24 }),
    tubeBetween([-0.04, 2.24, 0], [-0.42, 2.4, 0.06], 0.17, 0, HAT, 8),
    tubeBetween([0, 1.76, 0], [0, 1.86, 0], 0.39, 0.37, GOLD, 12),
    coloredMesh(new OctahedronGeometry(0.07), STAR, at([0.27, 1.98, 0.1])),
    coloredMesh(new OctahedronGeometry(0.05), STAR, at([0.14, 2.14, -0.15])),
    coloredMesh(new OctahedronGeometry(0.04), STAR, at([0.22, 1.94, -0.2])),
  ];
}

/**
 * Pairs of radius and height, from bottom to top. The radius is 0 at both ends, which closes the
 * shape. Placed at y = 1.06 it runs from about 0.59 to 1.71 before the tilt.
 */
const HAIR_DOWN: Profile = [
  [0, -0.47],
  [0.11, -0.44],
  [0.18, -0.34],
  [0.25, 0],
  [0.32, 0.34],
  [0.28, 0.5],
  [0.16, 0.61],
  [0, 0.65],
];

/** Round at both ends, leaning away from the neck. */
const longWhiteHair = (): BufferGeometry => lathePart(HAIR_DOWN, 12, WHITE_HAIR, { x: -0.36, y: 1.06, rz: -0.175 });

function whiteBeard(): BufferGeometry[] {
  // Position and radius of each curl, from the cheeks down to the chest. The last one is also the
  // start of the pointed tip below, so move both together.
  const curls: readonly (readonly [number, number, number, number])[] = [
    [0.3, 1.2, 0.2, 0.15],
    [0.3, 1.2, -0.2, 0.15],
    [0.36, 1.14, 0, 0.17],
    [0.38, 0.98, 0.1, 0.15],
    [0.38, 0.98, -0.1, 0.15],
    [0.42, 0.83, 0, 0.13],
    [0.45, 0.7, 0.03, 0.09],
  ];
  return [
    ...curls.map(([x, y, z, radius]) => coloredMesh(spherePrim(radius, 8, 6), WHITE_HAIR, { x, y, z })),
    tubeBetween([0.45, 0.7, 0.03], [0.5, 0.56, 0.08], 0.07, 0, WHITE_HAIR, 6),
    ...moustache(HEAD_ANCHOR, -0.2, WHITE_HAIR, 1.2),
  ];
}

export function mageBody(_color: number, lash = false): BodyBuild {
  const robeStars: Point3[] = [
    [0.43, 0.28, 0.2],
    [0.4, 0.44, -0.18],
    [0.45, 0.16, -0.05],
  ];
  // Covers the stretch from 55 to 88 percent of the line from shoulder to hand and widens from
  // 0.11 to 0.16, which leaves the hand free. Both ends are computed from the hand, so the sleeve
  // follows if WEAPON_HAND or OFF_HAND changes.
  const bellSleeve = (side: number, hand: Point3): BufferGeometry => {
    const shoulder: Point3 = [0, 1, side * SHOULDER_Z];
    return tubeBetween(lerpPoint(shoulder, hand, 0.55), lerpPoint(shoulder, hand, 0.88), 0.11, 0.16, ROBE, 8);
  };
  // The gold hem lies at y = 0.07 and is tagged as robe, so it shifts with the cloth when the hero
  // sits. Each sleeve needs the tag of its own arm, or it would stay behind when that arm is
  // tucked away.
  const p = [
    ...heroTorso(MAGE_TORSO),
    ...tagLimb(LIMB_ROBE, [coloredMesh(hoop(0.5, 0.035, 4, 18), GOLD, { y: 0.07, rx: RIGHT_ANGLE })]),
    ...robeStars.map((point) => coloredMesh(new OctahedronGeometry(0.055), STAR, at(point, { sx: 0.5 }))),
    ...tagLimb(LIMB_WEAPON_ARM, [bellSleeve(1, WEAPON_HAND)]),
    ...tagLimb(LIMB_OFF_ARM, [bellSleeve(-1, OFF_HAND)]),
    ...wizardHat(),
    hairAround(0.445, 0.6, 2.3, 1.05, WHITE_HAIR),
    ...(lash ? [longWhiteHair()] : whiteBeard()),
    ...[-0.34, 0.34].map((side) => coloredMesh(lens(0.12, 0.016), GOLD, headPoint(HEAD_ANCHOR, 0.1, side, 0.04))),
    coloredMesh(boxPrim(0.02, 0.02, 0.06), GOLD, headPoint(HEAD_ANCHOR, 0.12, 0, 0.05)),
    ...heroFace(HEAD_ANCHOR, {
      skin: 0xffdcc4,
      lash,
      brow: -0.25,
      browC: WHITE_HAIR,
      browW: lash ? 1 : 1.4,
      nose: 0xf0a090,
      noseR: lash ? 0.06 : 0.085,
      mouth: lash ? 'smile' : 'none',
      cheek: true,
    }),
  ];
  return { p, hands: torsoHands(MAGE_TORSO) };
}

export function wandMesh(): BufferGeometry[] {
  // This gold and the crystal's 0xd070ff are both listed in SURF_PALETTE, which is how weaponMesh
  // can give them a metal and a gem surface; another shade would turn matte.
  const gold = 0xe0b030;
  const spark = 0xffe070;
  // Turning by -RIGHT_ANGLE sends the cylinder's narrow top to +x, so the wand thins towards the
  // crystal. The shaft runs from -0.16 to 0.4, the collar closes its end, and the stretched
  // crystal starts at 0.326, with its rear point hidden in the collar.
  return [
    coloredMesh(cylinderPrim(0.022, 0.035, 0.56, 6), 0x5a3018, { x: 0.12, rz: -RIGHT_ANGLE }),
    coloredMesh(cylinderPrim(0.045, 0.045, 0.04, 6), gold, { x: 0.38, rz: RIGHT_ANGLE }),
    coloredMesh(new TorusGeometry(0.035, 0.012, 4, 8), gold, { x: -0.05, ry: RIGHT_ANGLE }),
    coloredMesh(new OctahedronGeometry(0.09), 0xd070ff, { x: 0.47, sx: 1.6 }),
    coloredMesh(new OctahedronGeometry(0.03), spark, { x: 0.46, y: 0.15, z: 0.06 }),
    coloredMesh(new OctahedronGeometry(0.025), spark, { x: 0.52, y: -0.06, z: -0.13 }),
    coloredMesh(new OctahedronGeometry(0.02), 0xffffff, { x: 0.6, y: 0.08, z: 0.1 }),
  ];
}
