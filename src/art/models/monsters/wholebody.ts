import type { MonsterDef } from '../../../core/tables/monsters';
import type { Clip, ClipSet, MotionRecord } from '../motion';

/** Bosses without a body of their own walk, strike and fall as a whole; so do all until their bodies have loaded. */

const LIGHT: Clip = {
  dur: 0.9,
  hit: 0.46,
  body: {
    // Rears back, throws itself forward, and settles.
    // biome-ignore format: one track a line
    fx: [[0, 0], [0.3, -0.3], [0.46, 0.6], [0.62, 0.45], [1, 0]],
    // biome-ignore format: one track a line
    rz: [[0, 0], [0.3, 0.3], [0.46, -0.34], [0.62, -0.2], [1, 0]],
  },
  fx: { k: 'claw', bone: '', p: [1.2, 1.1, 0] },
};

const HEAVY: Clip = {
  dur: 1.4,
  hit: 0.55,
  body: {
    // biome-ignore format: one track a line
    fy: [[0, 0], [0.2, -0.1], [0.42, 0.9], [0.55, 0], [1, 0]],
    // biome-ignore format: one track a line
    fx: [[0, 0], [0.25, -0.3], [0.55, 0.5], [0.7, 0.4], [1, 0]],
    // biome-ignore format: one track a line
    rz: [[0, 0], [0.35, 0.5], [0.55, -0.3], [0.72, -0.16], [1, 0]],
  },
  fx: { k: 'slam', bone: '', p: [1, 0.1, 0] },
};

const DIE: Clip = {
  dur: 1.6,
  hit: 1,
  hold: true,
  body: {
    // biome-ignore format: one track a line
    rx: [[0, 0], [0.2, -0.15], [0.35, 0.12], [0.8, 1.5], [0.88, 1.38], [1, 1.46]],
    // The body lies on its side, not half in the ground.
    fy: [
      [0, 0],
      [0.35, 0],
      [0.8, 0.75],
      [1, 0.7],
    ],
  },
};

const ROAR: Clip = {
  dur: 1.9,
  hit: 1,
  body: {
    // biome-ignore format: one track a line
    rz: [[0, 0], [0.25, 0.42], [0.75, 0.36], [1, 0]],
    // biome-ignore format: one track a line
    rx: [[0, 0], [0.3, 0.06], [0.4, -0.06], [0.5, 0.06], [0.6, -0.06], [0.7, 0.04], [1, 0]],
  },
};

const SHOT: Clip = { ...LIGHT, fx: { k: 'cast', bone: '', p: [0.9, 1.4, 0] } };

const MELEE_SET: ClipSet = { every: 4, light: LIGHT, heavy: HEAVY, die: DIE, roar: ROAR };
const RANGED_SET: ClipSet = { ...MELEE_SET, light: SHOT };

const HOPPERS: readonly string[] = ['blob', 'glutton', 'queen', 'mini', 'splitter'];
const FLOATERS: readonly string[] = ['ember', 'frost', 'spark', 'moonwraith', 'moonseer'];

/** How a body without bones moves as a boss; ordinary monsters only breathe and turn. */
export function wholeBodyMotion({ model, fly, boss, mini, range }: MonsterDef): MotionRecord | undefined {
  if (!boss && !mini) return undefined;
  const atk = range ? RANGED_SET : MELEE_SET;
  const body = { ch: [], s: 1, atk } as const;
  if (fly) return { ...body, kind: 'fly', cycle: 1, bob: 0.3, flapHz: 0.8 };
  if (FLOATERS.includes(model)) return { ...body, kind: 'hover', cycle: 1, bob: 0.12 };
  if (HOPPERS.includes(model)) return { ...body, kind: 'hop', cycle: 2.4, bob: 0.5 };
  return { ...body, kind: 'walk', cycle: 1.8, bob: 0.07, roll: 0.09, pitch: 0.05 };
}
