import { Group, type Object3D } from 'three';
import { frontIconSpots } from '../../core/zonegeo';
import type { Zone } from '../../core/zones';
import type { CityView } from '../city';
import type { BossModels, CubeGate, DungeonGates, SkyGate, ValeGate } from '../types';

/** Stand-ins for the great places around the city: they can be asked for everything and show nothing yet. */

const nothing = (): void => {};
const no = (): boolean => false;

/** The bodies of the great bosses load after the city; without them plain monsters stand in. */
export async function loadBossModels(): Promise<BossModels | null> {
  try {
    const [models, figures] = await Promise.all([
      import('../../models/bosses/registry'),
      import('../../figures/procboss'),
    ]);
    return { ...models, ...figures };
  } catch (error) {
    console.warn('The great bosses did not load.', error);
    return null;
  }
}

export const makeSkyGate = (_view: CityView, zone: Zone): SkyGate => ({
  gates: [],
  arrive: frontIconSpots(zone)[0] ?? [0, 0],
  update: nothing,
  hideMoon: nothing,
});

export function makeRidgePass(_view: CityView, zone: Zone): Object3D {
  const pass = new Group();
  pass.userData.pick = { kind: 'zone', id: zone.id };
  return pass;
}

export const makeDungeonGates = (): DungeonGates => ({
  built: true,
  group: new Group(),
  gates: [],
  stone: [0, 0],
  build: nothing,
  update: nothing,
});

/** Unseen, so that its name doesn't hang in the air. */
export function makeCubeGate(): CubeGate {
  const group = new Group();
  group.visible = false;
  return { built: true, group, x: 0, z: 0, build: nothing, update: nothing };
}

export const makeValeGate = (_zone: Zone): ValeGate => ({
  build: nothing,
  retarget: nothing,
  setOpen: nothing,
  setLow: nothing,
  bolt: nothing,
  live: no,
  update: () => 0,
  tint: nothing,
});
