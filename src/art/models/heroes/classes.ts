/*
 * Turns a class id into the body that its hero wears. classBody picks a builder, from the table of
 * special bodies first and from the three plain shapes otherwise, and calls it with the class
 * colour and the lash flag. All builders share one signature and return the parts together with
 * the hand colours, so a caller need not know which kind it got.
 */
import { CLASS_BY_ID } from '../../../core/tables/classes';
import { coloredMesh, hexScale, spherePrim, tagLimb, tubeBetween } from '../kit';
import { swayHanging } from '../vertexkit';
import { berserkerBody } from './berserker';
import { eggBody, heroFace, heroTorso, torsoHands } from './body';
import { bardBody, engineerBody, gamblerBody } from './composed';
import { cyborgBody } from './cyborg';
import { farmerBody } from './farmer';
import { ghostBody } from './ghost';
import { golemBody } from './golem';
import { mageBody } from './mage';
import { medicBody } from './medic';
import {
  type BodyBuild,
  type BodyBuilder,
  EGG_BODY,
  GHOST_BODY,
  HEAD_ANCHOR,
  LIMB_OFF_ARM,
  LIMB_WEAPON_ARM,
  lathePart,
  WEAPON_HAND,
} from './parts';
import { pirateBody } from './pirate';
import { priestBody } from './priest';
import { rangerBody } from './ranger';
import { rocketBody } from './rocket';
import { rogueBody } from './rogue';
import { shamanBody } from './shaman';
import { streamerBody } from './streamer';
import { tankBody } from './tank';
import { warriorBody } from './warrior';
import { wispBody } from './wisp';

/** Which class wears which body. */

const BODIES: Readonly<Record<string, BodyBuilder>> = {
  wisp: wispBody,
  ghost: ghostBody,
  medic: medicBody,
  rogue: rogueBody,
  rocket: rocketBody,
  warrior: warriorBody,
  ranger: rangerBody,
  tank: tankBody,
  mage: mageBody,
  engineer: engineerBody,
  gambler: gamblerBody,
  bard: bardBody,
  farmer: farmerBody,
  pirate: pirateBody,
  cyborg: cyborgBody,
  golem: golemBody,
  shaman: shamanBody,
  berserker: berserkerBody,
  priest: priestBody,
  streamer: streamerBody,
};

/**
 * The torso and the hand colours are made from the same shirt, so that the hands match the arms.
 */
function plainHuman(color: number, lash = false): BodyBuild {
  return {
    p: [...heroTorso({ shirt: color }), ...heroFace(HEAD_ANCHOR, { lash })],
    hands: torsoHands({ shirt: color }),
  };
}

/**
 * The face angles count from the middle of the whole egg, not of a head, so mouth and nose sit
 * higher than on a human: the mouth at 0, where a human has -0.32.
 */
function plainEgg(color: number, lash = false): BodyBuild {
  const face = heroFace(EGG_BODY, {
    eye: 0.13,
    up: 0.3,
    side: 0.36,
    nose: hexScale(color, 0.9),
    noseUp: 0.14,
    mouthUp: 0,
    mouthW: 0.12,
    lash,
  });
  return { p: [...eggBody(color), ...face], hands: { c: color } };
}

function plainGhost(color: number, lash = false): BodyBuild {
  // Pairs of radius and height from the hem upwards; the last radius of 0 closes the top.
  const sheet = lathePart(
    [
      [0.3, 0.14],
      [0.5, 0.3],
      [0.55, 0.7],
      [0.55, 1.05],
      [0.44, 1.4],
      [0.24, 1.58],
      [0, 1.63],
    ],
    16,
    color,
  );
  // Both arms use the height and reach of the weapon hand and differ in the sign of z, so the
  // ghost is symmetrical.
  const arm = (z: number) => [
    tubeBetween([0.1, 0.95, z * 0.9], [WEAPON_HAND[0], WEAPON_HAND[1], z], 0.1, 0.08, color),
    coloredMesh(spherePrim(0.1, 7, 5), color, { x: WEAPON_HAND[0], y: WEAPON_HAND[1], z }),
  ];
  const face = heroFace(GHOST_BODY, { up: 0.15, side: 0.3, nose: null, mouthUp: -0.12, lash });
  // The sheet alone goes through swayHanging; arms and face are left out of it.
  return {
    p: [
      swayHanging(sheet),
      ...tagLimb(LIMB_WEAPON_ARM, arm(WEAPON_HAND[2])),
      ...tagLimb(LIMB_OFF_ARM, arm(-WEAPON_HAND[2])),
      ...face,
    ],
    hands: { c: color },
  };
}

/** For classes without a body of their own. */
const PLAIN = { human: plainHuman, egg: plainEgg, ghost: plainGhost } as const;

export function classBody(classId: string, color: number, lash = false): BodyBuild {
  // An id that neither table knows ends up as a plain human.
  const build = BODIES[classId] ?? PLAIN[CLASS_BY_ID[classId]?.body ?? 'human'];
  return build(color, lash);
}
