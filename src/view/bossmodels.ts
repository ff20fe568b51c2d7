import type { BossModels } from './types';

/** The bodies of the great bosses load after the city; without them plain monsters stand in. */
export async function loadBossModels(): Promise<BossModels | null> {
  try {
    const [models, figures, giants] = await Promise.all([
      import('../models/bosses/registry'),
      import('../figures/procboss'),
      import('../figures/giants'),
    ]);
    return { ...models, ...figures, ...giants };
  } catch (error) {
    console.warn('The great bosses did not load.', error);
    return null;
  }
}
