import { Group } from 'three';
import type { BossModels, DungeonGates } from '../types';

/** Stand-ins for the great places around the city: they can be asked for everything and show nothing yet. */

const nothing = (): void => {};

/** The bodies of the great bosses load after the city; without them plain monsters stand in. */
export async function loadBossModels(): Promise<BossModels | null> {
  try {
    const [models, figures, giants] = await Promise.all([
      import('../../models/bosses/registry'),
      import('../../figures/procboss'),
      import('../../figures/giants'),
    ]);
    return { ...models, ...figures, ...giants };
  } catch (error) {
    console.warn('The great bosses did not load.', error);
    return null;
  }
}

export const makeDungeonGates = (): DungeonGates => ({
  built: true,
  group: new Group(),
  gates: [],
  stone: [0, 0],
  build: nothing,
  update: nothing,
});
