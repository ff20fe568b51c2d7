import { type BufferGeometry, CapsuleGeometry, LatheGeometry, TorusGeometry, Vector2 } from 'three';
import { coloredMesh, joinParts, type Placement, placeParts, RIGHT_ANGLE, SIDES, spherePrim } from '../../models/kit';
import type { MechKind } from '../../models/mech/colors';
import { MECH_HIP_HEIGHT, MECH_TORSO_LIFT, type Pair } from '../../models/mech/rig';
import { SHOULDER_HEIGHT, SHOULDER_SPREAD } from '../../models/mech/torso';
import { armMoves, armWorks, type MechArm, type MechShapes } from './statue';

/** A war machine as it is seen from afar in a crowd: a few large, round, closed shapes on the joints of the real one. */

const STEEL = 0xa8bacd;
const DARK = 0x5c6675;
const BRASS = 0xe0ad59;
const TRUNK = MECH_HIP_HEIGHT + MECH_TORSO_LIFT;
const ELBOW = -0.6;

type Profile = readonly (readonly [radius: number, height: number])[];

function turned(profile: Profile, color: number, at?: Placement): BufferGeometry {
  const line = profile.map(([r, y]) => new Vector2(r, y));
  return coloredMesh(new LatheGeometry(line, 18), color, at);
}

const ball = (color: number, at: Placement): BufferGeometry => coloredMesh(spherePrim(1, 14, 10), color, at);
const hoop = (r: number, thick: number, color: number, y: number): BufferGeometry =>
  coloredMesh(new TorusGeometry(r, thick, 7, 20).rotateX(RIGHT_ANGLE), color, { y });

/** Legs under a skirt of cloth, from the ground up. */
const lower = (cloth: number): BufferGeometry[] => [
  ...SIDES.flatMap((side) => [
    // biome-ignore format: one line from sole to hip
    turned([[0.25, 0.1], [0.31, 0.34], [0.27, 0.72], [0.3, 0.9], [0.27, 1.5]], STEEL, { z: 0.37 * side }),
    ball(DARK, { x: 0.12, y: 0.14, z: 0.39 * side, sx: 0.46, sy: 0.21, sz: 0.31 }),
  ]),
  // biome-ignore format: one line from hem to belt
  turned([[0, 1.16], [0.7, 1.1], [0.74, 1.14], [0.71, 1.3], [0.64, 1.55], [0.6, 1.82]], cloth),
];

/** The trunk, with its joint at the origin; its rider looks out of the collar. */
const trunk = (cloth: number): BufferGeometry[] => [
  // biome-ignore format: one line from belt to collar
  turned([[0.58, -0.06], [0.68, 0.12], [0.76, 0.4], [0.74, 0.68], [0.62, 0.92], [0.5, 1.02], [0, 1.03]], cloth),
  hoop(0.62, 0.075, BRASS, 0),
  hoop(0.52, 0.1, STEEL, 1),
  ball(DARK, { x: -0.66, y: 0.5, sx: 0.32, sy: 0.4, sz: 0.44 }),
];

const upperArm = (): BufferGeometry[] => [
  ball(STEEL, { y: 0.02, sx: 0.37, sy: 0.33, sz: 0.32 }),
  coloredMesh(new CapsuleGeometry(0.17, 0.4, 4, 12), DARK, { y: -0.36 }),
];

/** A gauntlet, and what it holds: as long as the real arm's. */
function forearm(kind: MechKind, armed: boolean, tip: number): BufferGeometry[] {
  const parts = [
    // biome-ignore format: one line from wrist to elbow
    turned([[0, -0.56], [0.2, -0.54], [0.27, -0.4], [0.23, -0.1], [0.15, 0.08], [0, 0.1]], STEEL),
    ball(DARK, { y: -0.64, s: 0.21 }),
  ];
  if (!armed) return parts;
  if (kind === 'brawler') {
    const long = -tip - 0.7;
    return [...parts, ball(STEEL, { y: -0.7 - long / 2, sx: 0.15, sy: long / 2, sz: 0.06 })];
  }
  // biome-ignore format: one line from mouth to fist
  return [...parts, turned([[0, tip], [0.15, tip], [0.16, tip + 0.14], [0.12, tip + 0.2], [0.13, -0.6]], BRASS)];
}

/** `tips` are its arms' ends below the elbows; all is as large as a machine of scale 1. */
export function plainMech(kind: MechKind, cloth: number, tips: Pair<number>): MechShapes {
  const join = (parts: BufferGeometry[]): BufferGeometry => {
    const whole = joinParts(parts);
    for (const part of parts) part.dispose();
    return whole;
  };
  const bends = kind === 'brawler';
  const fore = (i: 0 | 1) => forearm(kind, kind === 'gunner' || i === 1, tips[i]);
  const arm = (i: 0 | 1) => [...upperArm(), ...placeParts(fore(i), { y: ELBOW })];
  const hung = (i: 0 | 1) => placeParts(arm(i), { y: SHOULDER_HEIGHT, z: SHOULDER_SPREAD * SIDES[i] });
  const both = <T>(make: (i: 0 | 1) => T): Pair<T> => [make(0), make(1)];
  /** The trunk with the arm that rests, for an arm that ever works. */
  const upper = (arm: MechArm): BufferGeometry | null =>
    armWorks(kind, arm) ? join([...trunk(cloth), ...(arm === 2 ? [] : hung(arm === 0 ? 1 : 0))]) : null;
  return {
    full: join([...lower(cloth), ...placeParts([...trunk(cloth), ...hung(0), ...hung(1)], { y: TRUNK })]),
    lower: join(lower(cloth)),
    upper: [upper(0), upper(1), upper(2)],
    up: both(() => (bends ? join(upperArm()) : null)),
    fo: both((i) => (bends ? join(fore(i)) : null)),
    arm: both((i) => (!bends && armMoves(kind, i) ? join(arm(i)) : null)),
  };
}
