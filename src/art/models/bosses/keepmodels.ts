import type { BufferGeometry } from 'three';
import { guardianEagle } from './guardians/eagle';
import { guardianGolem } from './guardians/golem';
import { guardianKing } from './guardians/king';
import { guardianMist } from './guardians/mist';
import { guardianSerpent } from './guardians/serpent';
import { dominionStoneModel, keepGateModel } from './keepgate';

/** Whatever stands or fights in a Sky Keep, by its key; each is built when it is first asked for, and then shared. */

const KEEP_MODEL_BUILDERS: Readonly<Record<string, () => BufferGeometry>> = {
  gate0: () => keepGateModel(0),
  gate1: () => keepGateModel(1),
  stone0: () => dominionStoneModel(0),
  stone1: () => dominionStoneModel(1),
  warden: () => guardianGolem(0.85, false),
  bronze: () => guardianGolem(1.12, true),
  serpent: guardianSerpent,
  king: guardianKing,
  mist: guardianMist,
  eagle: guardianEagle,
};

const built = new Map<string, BufferGeometry>();

export function keepModel(key: string): BufferGeometry | null {
  const known = built.get(key);
  if (known) return known;
  const model = Object.hasOwn(KEEP_MODEL_BUILDERS, key) ? KEEP_MODEL_BUILDERS[key]?.() : undefined;
  if (!model) return null;
  model.computeBoundingBox();
  built.set(key, model);
  return model;
}

/** Turns a bone about an axis: [bone, axis, radians, times a second, place in the row]. */
type BoneWobble = readonly [bone: string, axis: 'x' | 'y' | 'z', amount: number, hz: number, phase?: number];

export interface GuardianLook {
  readonly scale: number;
  readonly light: number;
  readonly mote: number;
  /** Radius of its footprint. */
  readonly rad: number;
  readonly idle: readonly BoneWobble[];
  /** A bone that turns steadily, in radians a second. */
  readonly spin?: readonly [bone: string, speed: number];
}

// biome-ignore format: one guardian a block, one wobble a line
export const GUARDIAN_LOOK: Readonly<Partial<Record<string, GuardianLook>>> = {
  warden: {
    scale: 1.45, light: 0x9ae8ff, mote: 0xffc070, rad: 1.6,
    idle: [
      ['govde', 'z', 0.03, 0.3],
      ['bas', 'y', 0.12, 0.13],
      ['kolL', 'z', 0.04, 0.3, 1],
    ],
  },
  bronze: {
    scale: 1.6, light: 0xffd08a, mote: 0xffb040, rad: 2.1,
    idle: [
      ['govde', 'z', 0.035, 0.28],
      ['bas', 'y', 0.15, 0.12],
      ['kolL', 'z', 0.05, 0.28, 1],
      ['sap', 'z', 0.04, 0.28, 2],
    ],
  },
  serpent: {
    scale: 1.7, light: 0xbfe8ff, mote: 0xe8f6ff, rad: 2.2,
    idle: [
      ['govde', 'y', 0.12, 0.2],
      ['boyun', 'y', 0.2, 0.17, 1],
      ['boyun', 'z', 0.08, 0.25],
      ['bas', 'z', 0.1, 0.33, 2],
    ],
  },
  king: {
    scale: 1.7, light: 0xfff0a0, mote: 0xffe080, rad: 2,
    idle: [
      ['govde', 'z', 0.03, 0.25],
      ['bas', 'y', 0.12, 0.11],
      ['kanatR', 'x', 0.12, 0.3],
      ['kanatL', 'x', -0.12, 0.3],
      ['asa', 'z', 0.04, 0.25, 1],
    ],
  },
  mist: {
    scale: 1.7, light: 0xd890ff, mote: 0xc890ff, rad: 2,
    idle: [
      ['govde', 'y', 0.1, 0.19],
      ['kolL', 'z', 0.1, 0.3],
      ['kolR', 'z', 0.08, 0.27, 2],
      ['bas', 'z', 0.08, 0.21, 1],
    ],
    spin: ['taslar', 0.5],
  },
  eagle: {
    scale: 1.6, light: 0x9ae8ff, mote: 0xbfe8ff, rad: 2.3,
    idle: [
      ['kanatR', 'x', -0.14, 0.42],
      ['kanatL', 'x', 0.14, 0.42],
      ['bas', 'y', 0.25, 0.15],
      ['kuyruk', 'y', 0.12, 0.3],
      ['govde', 'z', 0.03, 0.42],
    ],
  },
};
