/*
 * Builds a figure out of small coloured primitives and prepares it to be bent without a skeleton.
 * The parts for legs, waist, arms, head and hat are chosen from the look, and those that move are
 * tagged with a limb. When they are joined, the tag and the height of each vertex become two
 * attributes, which say how far a step or a seat moves it and which limb it belongs to. Tags must
 * be set before joining, since untagged parts count as body and stay rigid.
 */
import { BufferAttribute, type BufferGeometry, SphereGeometry, TorusGeometry } from 'three';
import {
  boxPrim,
  coloredMesh,
  conePrim,
  cylinderPrim,
  joinParts,
  type PartColor,
  type Placement,
  RIGHT_ANGLE,
  spherePrim,
  tagLimb,
} from '../../art/models/kit';
import { weld } from '../../art/models/weld';
import { clamp } from '../../core/math';
import { lighten, PANTS_COLORS, type VillagerLook } from './villagerlooks';

/**
 * The people of the city. They have no bones: each vertex knows how far a step, a raised
 * limb and a seat move it. A figure looks along +x, its left side is -z.
 */

const LIMB = { BODY: 0, LEFT_LEG: 1, RIGHT_LEG: 2, LEFT_ARM: 3, RIGHT_ARM: 4, SKIRT: 5 } as const;

const SHOE = 0x3a281a;
const BELT = 0x5a3a20;
const EYE = 0x221812;
const STRAW = 0xe0c070;
/** Divisible by four: then spheres and cylinders meet corner on corner. */
const TORSO_SIDES = 12;

type Parts = BufferGeometry[];

/** Small round things need few corners. */
const ball = (radius: number, color: PartColor, at: Placement): BufferGeometry =>
  coloredMesh(radius < 0.1 ? spherePrim(radius, 6, 4) : spherePrim(radius, 10, 7), color, at);

/** The part of a sphere around its top, open below. */
const skullcap = (radius: number, reach: number): BufferGeometry =>
  new SphereGeometry(radius, 12, 6, 0, Math.PI * 2, 0, reach * Math.PI);

/**
 * An arc of half a turn, so the handle is the upper half of a ring.
 */
const ringHandle = (radius: number, color: PartColor, at: Placement): BufferGeometry =>
  coloredMesh(new TorusGeometry(radius, 0.012, 4, 8, Math.PI), color, at);

// Below the belt

function legParts({ pants, skirt }: VillagerLook): Parts {
  const trousers = pants ?? PANTS_COLORS[0];
  // Side -1 is the left, which puts it at negative z, in keeping with the limb tags.
  return [-1, 1].flatMap((side) => {
    const z = 0.09 * side;
    const leg = [
      ball(0.075, SHOE, { x: skirt === undefined ? 0.03 : 0.07, y: 0.05, z, sx: 1.6, sy: 0.65 }),
      ...(skirt === undefined ? [coloredMesh(cylinderPrim(0.065, 0.06, 0.36, 6), trousers, { y: 0.25, z })] : []),
    ];
    return tagLimb(side < 0 ? LIMB.LEFT_LEG : LIMB.RIGHT_LEG, leg);
  });
}

function waistParts({ skirt, belt, apron }: VillagerLook): Parts {
  const parts: Parts = [];
  if (skirt !== undefined) {
    // The skirt reaches from 0.08 to 0.64 above the ground. Its own tag lets a seat spread it,
    // while a step leaves it still.
    parts.push(...tagLimb(LIMB.SKIRT, [coloredMesh(cylinderPrim(0.18, 0.3, 0.56, TORSO_SIDES), skirt, { y: 0.36 })]));
    // A belt of undefined or null both mean none here; with trousers, undefined gives the usual
    // brown one and null alone leaves it out.
    if (belt) parts.push(coloredMesh(cylinderPrim(0.19, 0.19, 0.06, TORSO_SIDES), belt, { y: 0.5 }));
  } else if (belt !== null) {
    parts.push(coloredMesh(cylinderPrim(0.208, 0.208, 0.05, TORSO_SIDES), belt ?? BELT, { y: 0.47 }));
  }
  if (apron !== undefined) {
    // The apron leans with what is behind it. A skirt widens from 0.18 to 0.3 over a height of
    // 0.56, a slope of about 0.21, and at the apron's middle its radius is about 0.227. Change the
    // skirt and these numbers must follow, or the apron sinks in or stands off.
    const at = skirt === undefined ? { x: 0.205, rz: 0.06 } : { x: 0.232, rz: 0.21 };
    parts.push(...tagLimb(LIMB.SKIRT, [coloredMesh(boxPrim(0.02, 0.42, 0.22), apron, { ...at, y: 0.42 })]));
  }
  return parts;
}

// Arms and what they carry

const sackParts = (): Parts => [
  coloredMesh(spherePrim(0.15, 9, 6), 0xd8b040, { x: -0.02, y: 0.36, z: -0.3, sy: 1.15 }),
  coloredMesh(cylinderPrim(0.05, 0.07, 0.07, 7), 0x8a6a2a, { x: -0.02, y: 0.53, z: -0.3 }),
];

const basketParts = (): Parts => [
  coloredMesh(cylinderPrim(0.12, 0.09, 0.12, 9), 0xa07a42, { x: 0.02, y: 0.42, z: 0.34 }),
  ringHandle(0.09, 0x8a6434, { x: 0.02, y: 0.47, z: 0.34 }),
  ball(0.05, 0xd84a3a, { x: 0.05, y: 0.49, z: 0.32 }),
  ball(0.045, 0x8ac04a, { x: -0.03, y: 0.49, z: 0.37 }),
];

function armParts({ cloth, skin, sack, basket }: VillagerLook): Parts {
  return [-1, 1].flatMap((side) => {
    const arm = [
      coloredMesh(cylinderPrim(0.05, 0.045, 0.34, 6), cloth, { y: 0.64, z: 0.22 * side, rx: -0.12 * side }),
      ball(0.055, skin, { y: 0.47, z: 0.245 * side }),
    ];
    // What is carried gets the tag of its arm, so it turns with the arm and does not hang in the
    // air. The sack belongs to the left, at negative z, and the basket to the right.
    if (side < 0) return tagLimb(LIMB.LEFT_ARM, sack ? [...arm, ...sackParts()] : arm);
    return tagLimb(LIMB.RIGHT_ARM, basket ? [...arm, ...basketParts()] : arm);
  });
}

// Head

function headParts({ skin, hair, hat, beard, bun }: VillagerLook): Parts {
  const parts = [
    coloredMesh(spherePrim(0.24, 12, 9), skin, { y: 1.06 }),
    ball(0.045, skin, { x: 0.235, y: 1.03 }),
    ...[-1, 1].flatMap((side) => [
      ball(0.032, EYE, { x: 0.212, y: 1.1, z: 0.085 * side }),
      ball(0.045, 0xf09a8a, { x: 0.19, y: 1, z: 0.135 * side, sx: 0.35 }),
    ]),
  ];
  if (beard !== undefined) parts.push(ball(0.15, beard, { x: 0.14, y: 0.94, sx: 0.6, sy: 0.85 }));
  // Turban and scarf bring their own cover for the head, so the hair is left out under them. The
  // cap of hair reaches 0.55 of the way from top to bottom and is tilted backward, which keeps the
  // face at +x free.
  if (hat !== 'turban' && hat !== 'scarf') parts.push(coloredMesh(skullcap(0.255, 0.55), hair, { y: 1.06, rz: 0.6 }));
  if (bun) parts.push(ball(0.1, hair, { x: -0.19, y: 1.2 }));
  return parts;
}

/**
 * The trimmings of the hats have fixed colours; hatC changes the main cloth and, lightened, the
 * bobble of the cap.
 */
function hatParts({ hat, hatC = STRAW }: VillagerLook): Parts {
  switch (hat) {
    case 'straw':
      return [
        coloredMesh(cylinderPrim(0.38, 0.38, 0.025, 14), hatC, { y: 1.22 }),
        coloredMesh(conePrim(0.2, 0.2), hatC, { y: 1.33 }),
        coloredMesh(cylinderPrim(0.2, 0.2, 0.04), 0xa83a2a, { y: 1.25 }),
      ];
    case 'cap':
      return [
        coloredMesh(conePrim(0.27, 0.36, 10), hatC, { x: -0.07, y: 1.29, rz: 0.55 }),
        ball(0.05, lighten(hatC), { x: -0.17, y: 1.45 }),
      ];
    case 'scarf':
      return [
        coloredMesh(skullcap(0.265, 0.62), hatC, { y: 1.06, rz: 0.8 }),
        ball(0.07, hatC, { x: -0.12, y: 0.88, z: -0.12 }),
      ];
    case 'top':
      return [
        coloredMesh(cylinderPrim(0.3, 0.3, 0.025, 12), hatC, { y: 1.24 }),
        coloredMesh(cylinderPrim(0.16, 0.18, 0.26), hatC, { y: 1.38 }),
        coloredMesh(cylinderPrim(0.185, 0.185, 0.05), 0xc8a030, { y: 1.29 }),
      ];
    case 'turban':
      return [
        coloredMesh(spherePrim(0.27, 10, 7), hatC, { y: 1.17, sy: 0.62 }),
        ball(0.05, 0xe0b030, { x: 0.25, y: 1.2 }),
      ];
    default:
      return [];
  }
}

function villagerParts(look: VillagerLook): Parts {
  const { cloth, pack } = look;
  return [
    ...legParts(look),
    coloredMesh(cylinderPrim(0.17, 0.2, 0.4, TORSO_SIDES), cloth, { y: 0.62 }),
    coloredMesh(spherePrim(0.19, TORSO_SIDES, 6), cloth, { y: 0.8, sy: 0.55 }),
    ...waistParts(look),
    ...armParts(look),
    ...(pack === undefined
      ? []
      : [
          coloredMesh(boxPrim(0.2, 0.32, 0.28), pack, { x: -0.25, y: 0.68 }),
          coloredMesh(cylinderPrim(0.06, 0.06, 0.3, 8), 0xc8b088, { x: -0.25, y: 0.88, rx: RIGHT_ANGLE }),
        ]),
    ...headParts(look),
    ...hatParts(look),
  ];
}

// Movement

const KNEE = 0.42;
/**
 * The seat's shift grows over this much height below the knee line and then stays the same, so the
 * lower leg moves as one piece.
 */
const THIGH = 0.2;

/**
 * Joins parts that are tagged with their limbs. `aBend` tells how far a full step moves a vertex forward
 * and a lifted leg moves it up, then how far forward and up a seat moves it. Arms turn as a whole.
 */
export function bendable(parts: Parts): BufferGeometry {
  // Rigid parts get both attributes too, filled with zeros for the bends, so that the parts enter
  // the join with the same set.
  for (const part of parts) {
    const limb = Number(part.userData.limb ?? LIMB.BODY);
    const isLeg = limb === LIMB.LEFT_LEG || limb === LIMB.RIGHT_LEG;
    const position = part.getAttribute('position');
    const bends = new Float32Array(position.count * 4);
    // For body and arms the loop does not run at all, which leaves their bends at zero.
    for (let i = 0; i < position.count && (isLeg || limb === LIMB.SKIRT); i++) {
      // Measured downward from 0.42, so whatever lies higher gets 0 and stays joined to the body.
      // A vertex at 0.3 has below 0.12, sat 0.12 and swing 0.375; a shoe at 0.05 has below 0.37,
      // and both values stop at their limits of 0.2 and 1.
      const below = KNEE - position.getY(i);
      const sat = clamp(below, 0, THIGH);
      const swing = clamp(below / 0.32, 0, 1);
      // The legs swing in opposite directions: the left shoe gets 0.13 forward and the right one
      // -0.13, both with a lift of 0.06. At the hem of a skirt a seat moves the front by 0.2 and
      // the back by 0.07, both up by 0.18, so that the cloth opens over the knees.
      if (isLeg) bends.set([(limb === LIMB.LEFT_LEG ? 0.13 : -0.13) * swing, 0.06 * swing, sat, sat], i * 4);
      else bends.set([0, 0, position.getX(i) > 0 ? sat : 0.35 * sat, 0.9 * sat], i * 4);
    }
    part.setAttribute('aBend', new BufferAttribute(bends, 4));
    part.setAttribute('aLimb', new BufferAttribute(new Float32Array(position.count).fill(limb), 1));
  }
  // The attributes must be complete by now, because they are set part by part, while each part
  // still has its own limb.
  return weld(joinParts(parts));
}

/**
 * Each call builds new geometry, so keep the result for a person instead of asking for it again in
 * each frame.
 */
export const villagerGeometry = (look: VillagerLook): BufferGeometry => bendable(villagerParts(look));
