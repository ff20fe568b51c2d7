import type { MechArm, MechStatue } from '../../art/figures/mech/statue';
import { clamp, smooth } from '../../core/math';
import type { ShowFighter } from './types';

/** What a mech's body and arms do during a blow: keyframes, and the pose between them. */

export type MechClipKind = 'punch' | 'slash' | 'gun' | 'rocket' | 'flame' | 'steam';

/** Seconds until it strikes, until the pose is let go, and until it is over. */
export const MECH_CLIP_TIMES: Readonly<
  Record<MechClipKind, { readonly at: number; readonly hold: number; readonly end: number }>
> = {
  punch: { at: 0.3, hold: 0.4, end: 0.74 },
  slash: { at: 0.36, hold: 0.48, end: 0.84 },
  gun: { at: 0.13, hold: 0.45, end: 0.72 },
  rocket: { at: 0.17, hold: 0.3, end: 0.74 },
  flame: { at: 0.13, hold: 0.55, end: 0.8 },
  steam: { at: 0.12, hold: 0.3, end: 0.6 },
};

/** Arms that take part; rockets leave from the shoulders. */
export const CLIP_ARM: Readonly<Record<MechClipKind, MechArm | -1>> = {
  punch: 1,
  slash: 0,
  gun: 2,
  rocket: -1,
  flame: 1,
  steam: 1,
};

type Pose = readonly [roll: number, pitch: number, fore: number, yaw: number, push: number, lean: number, dip: number];
const REST: Pose = [0, 0, 0, 0, 0, 0, 0];

interface Swing {
  /** When the arm is drawn back, and when it has struck. */
  readonly wound: number;
  readonly struck: number;
  readonly back: Pose;
  readonly blow: Pose;
}

export const SWINGS = {
  punch: {
    wound: 0.22,
    struck: 0.3,
    back: [-0.6, 0, 1.45, -0.38, -0.1, 0.07, -0.05],
    blow: [1.58, 0, -0.05, 0.48, 0.34, -0.13, -0.09],
  },
  slash: {
    wound: 0.26,
    struck: 0.36,
    back: [2.55, 0.55, 0.95, 0.45, -0.08, 0.08, -0.04],
    blow: [0.72, -0.75, 0.1, -0.55, 0.26, -0.16, -0.11],
  },
} as const satisfies Readonly<Record<'punch' | 'slash', Swing>>;

export const isSwing = (kind: MechClipKind): kind is 'punch' | 'slash' => kind === 'punch' || kind === 'slash';

const blend = (from: Pose, to: Pose, w: number): Pose =>
  from.map((v, i) => v + ((to[i] ?? 0) - v) * w) as unknown as Pose;

export class MechClip {
  /** Seconds so far, without its scale. */
  age = 0;
  hit = false;
  swung = false;
  vented = false;
  /** Seconds that the flame still burns, and the puffs it owes. */
  jet = 0;
  owed = 0;
  // What the body does
  push = 0;
  twist = 0;
  lean = 0;
  dip = 0;
  private readonly from: Pose;

  constructor(
    readonly kind: MechClipKind,
    /** Stretches the clip's times. */
    readonly stretch: number,
    public foe: ShowFighter,
    /** How high the arm points; 0 is straight down. */
    public aim: number,
    readonly arm: MechArm | -1,
    readonly art: MechStatue | null,
    before: MechClip | null,
  ) {
    const { push = 0, twist = 0, lean = 0, dip = 0 } = before ?? {};
    const side = arm === 0 ? 0 : 1;
    const sh = art?.sh[side].rotation;
    const fore = art?.fo[side].rotation.z ?? 0;
    this.from = [sh?.z ?? 0, sh?.x ?? 0, fore, art ? art.up.rotation.y : twist / 0.7, push, lean, dip];
  }

  /** Seconds of the show until it strikes. */
  get left(): number {
    return Math.max(0, MECH_CLIP_TIMES[this.kind].at * this.stretch - this.age);
  }

  private swing({ wound, struck, back, blow }: Swing, a: number): Pose {
    const { hold, end } = MECH_CLIP_TIMES[this.kind];
    if (a < wound) return blend(this.from, back, smooth(a / wound));
    if (a < struck) return blend(back, blow, ((a - wound) / (struck - wound)) ** 2);
    return a < hold ? blow : blend(blow, REST, smooth((a - hold) / (end - hold)));
  }

  private shoot(a: number, kick: number, time: number): Pose {
    const { kind, aim, jet, from } = this;
    const { at, hold, end } = MECH_CLIP_TIMES[kind];
    const until = kind === 'rocket' ? at : hold;
    const w = a < at ? smooth(a / at) : 1 - smooth((a - until) / (end - until));
    if (kind === 'rocket') return [0, 0, 0, 0, -0.12 * kick, -0.06 * w + 0.14 * kick, -0.09 * w];
    const recoil = (kind === 'gun' ? 0.12 : 0.18) * kick * w;
    const shake = jet > 0 ? 0.035 * Math.sin(31 * time) : 0;
    const roll = (a < at ? from[0] + (aim - from[0]) * w : aim * w) + recoil + shake;
    const fore = a < at ? from[2] * (1 - w) : 0;
    return [roll, 0, fore, 0, -0.07 * kick, 0.05 * kick - (kind === 'flame' ? 0.04 * w : 0), 0];
  }

  /** Poses the arms, and says what the body does. */
  pose(a: number, kick: number, time: number): void {
    const { art, arm, kind } = this;
    const pose = isSwing(kind) ? this.swing(SWINGS[kind], a) : this.shoot(a, kick, time);
    const [roll, pitch, fore, yaw, push, lean, dip] = pose;
    this.push = push;
    this.twist = art ? 0 : 0.7 * yaw;
    this.lean = art ? 0.5 * lean : lean;
    this.dip = art ? 0.6 * dip : dip;
    if (!art) return;
    for (const side of [0, 1] as const) {
      if (arm !== 2 && arm !== side) continue;
      art.sh[side].rotation.set(arm === 2 ? 0 : pitch, 0, roll + (arm === 2 && side === 0 ? 0.04 * kick : 0));
      art.fo[side].rotation.z = fore;
    }
    art.up.rotation.y = yaw;
    art.up.rotation.z = 0.6 * lean;
    art.up.position.y = art.pivot + 0.4 * dip;
  }
}

/** The clip must end before the next blow. */
export const clipScale = (kind: MechClipKind, gap: number): number =>
  clamp((gap - 0.09) / MECH_CLIP_TIMES[kind].end, 0.45, 1);
