/** How weapons move: where the arm is at the start and the end of a blow, and which blow comes next. */

/** Turn, lift and roll of the arm, and how far it reaches forward. */
type ArmPose = readonly [yaw: number, lift: number, roll: number, reach: number];

interface Swing {
  /** Drawn back, and carried through. */
  readonly w: ArmPose;
  readonly e: ArmPose;
  /** Tilt of the arc of light, and the angles between which it opens. */
  readonly arc?: readonly [tilt: number, from: number, to: number];
  /** How far the body turns with the blow and lunges after it. */
  readonly twist: number;
  readonly lunge: number;
  /** The whole body turns once about itself. */
  readonly spin?: true;
}

const FLAT = -Math.PI / 2;

export const SWINGS = {
  rl: {
    w: [-1.75, 0.35, -1.3, -0.05],
    e: [1.4, -0.2, -1.3, 0.12],
    arc: [FLAT - 0.33, -1.75, 1.4],
    twist: 0.5,
    lunge: 0.22,
  },
  lr: {
    w: [1.55, 0.5, 1.3, -0.05],
    e: [-1.55, -0.15, 1.3, 0.12],
    arc: [FLAT + 0.33, 1.55, -1.55],
    twist: -0.5,
    lunge: 0.22,
  },
  chop: { w: [0.2, 2.3, -1.57, -0.12], e: [0, -0.8, -1.57, 0.2], arc: [-0.22, 2.3, -0.8], twist: 0.12, lunge: 0.32 },
  upper: { w: [0.1, -0.9, 0, 0], e: [0, 1.4, 0, 0.22], arc: [-0.22, -0.9, 1.4], twist: 0.15, lunge: 0.2 },
  jab: { w: [0.3, 0.2, 0, -0.15], e: [0, 0.1, 0, 0.5], twist: 0.3, lunge: 0.28 },
  thrust: { w: [0.2, 0.2, 0, -0.25], e: [0, 0.05, 0, 0.55], twist: 0.15, lunge: 0.36 },
  spin: {
    w: [-0.7, 0.15, -1.4, 0.1],
    e: [-0.7, 0.15, -1.4, 0.1],
    arc: [FLAT, -0.7, 2 * Math.PI - 0.7],
    twist: 0,
    lunge: 0.1,
    spin: true,
  },
  slam: { w: [0.15, 2.5, -1.57, -0.15], e: [0, -0.9, -1.57, 0.25], arc: [-0.22, 2.5, -0.9], twist: 0.15, lunge: 0.45 },
  shoot: { w: [0.05, 0.12, 0, 0.1], e: [0.05, 0.3, 0, -0.16], twist: -0.12, lunge: -0.08 },
  cast: { w: [0.1, 1.3, 0, -0.05], e: [0, 0.15, 0, 0.3], twist: 0.1, lunge: 0.08 },
} as const satisfies Readonly<Record<string, Swing>>;

export type SwingName = keyof typeof SWINGS;

const WEAPON_SWINGS: Readonly<Record<string, readonly SwingName[]>> = {
  sword: ['rl', 'lr', 'chop'],
  dagger: ['rl', 'lr'],
  axe: ['chop', 'rl', 'lr'],
  hammer: ['chop', 'rl'],
  wrench: ['rl', 'chop'],
  fist: ['jab', 'jab', 'upper'],
  pitchfork: ['thrust', 'thrust', 'rl'],
};

const SWING_REACH: Readonly<Record<string, number>> = {
  sword: 0.8,
  dagger: 0.45,
  axe: 0.75,
  hammer: 0.8,
  wrench: 0.7,
  fist: 0.3,
  pitchfork: 1,
};

/** The blow of a weapon that follows so many others. */
export function comboSwing(weapon: string, combo: number): SwingName {
  const swings = WEAPON_SWINGS[weapon] ?? WEAPON_SWINGS.sword ?? [];
  return swings[combo % swings.length] ?? 'rl';
}

/** From the hand to the end of the blade. */
export const swingReach = (weapon: string): number => SWING_REACH[weapon] ?? 0.7;

/** At rest, with an enemy in sight, and for those whose weapon points where they look. */
export const ARM_REST: ArmPose = [0.35, 0.25, 0, 0];
export const ARM_GUARD: ArmPose = [0.2, 0.85, -0.5, 0.05];
export const ARM_LEVEL: ArmPose = [0, 0, 0, 0];

/** Shares of a swing: drawn back, struck, and the moment in which the blade lands. */
export const WINDUP_END = 0.22;
const STRIKE_END = 0.5;
export const IMPACT_AT = 0.388;

const easeOut = (x: number): number => 1 - (1 - x) * (1 - x);
const easeInOut = (x: number): number => (x < 0.5 ? 4 * x * x * x : 1 - (2 - 2 * x) ** 3 / 2);

export function blendPose(from: ArmPose, to: ArmPose, k: number, out: number[]): void {
  for (let i = 0; i < 4; i++) out[i] = (from[i] ?? 0) + ((to[i] ?? 0) - (from[i] ?? 0)) * k;
}

export interface SwingMoment {
  /** Where the arm is. */
  readonly arm: [number, number, number, number];
  /** Turn of the body after the blow, that of a whole spin, and the lunge in metres. */
  twist: number;
  spin: number;
  lunge: number;
}

/** A swing at this share of its time, out of and back into a rest pose. */
export function swingAt(swing: Swing, progress: number, rest: ArmPose, out: SwingMoment): void {
  let turn: number;
  let lunge: number;
  if (progress < WINDUP_END) {
    const k = easeOut(progress / WINDUP_END);
    blendPose(rest, swing.w, k, out.arm);
    turn = -0.35 * k;
    lunge = -0.15 * k;
  } else if (progress < STRIKE_END) {
    const k = easeInOut((progress - WINDUP_END) / (STRIKE_END - WINDUP_END));
    blendPose(swing.w, swing.e, k, out.arm);
    turn = -0.35 + 1.35 * k;
    lunge = -0.15 + 1.15 * k;
  } else {
    const k = easeInOut((progress - STRIKE_END) / (1 - STRIKE_END));
    blendPose(swing.e, rest, k, out.arm);
    turn = 1 - k;
    lunge = 1 - k;
  }
  out.twist = turn * swing.twist;
  out.lunge = lunge * swing.lunge;
  out.spin = 0;
  if (swing.spin && progress >= WINDUP_END) {
    out.spin = 2 * Math.PI * easeInOut(Math.min(1, (progress - WINDUP_END) / (STRIKE_END - WINDUP_END)));
  }
}
