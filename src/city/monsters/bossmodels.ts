import type { BossModels } from '../types';

/** The bodies of the great bosses load after the city; without them plain monsters stand in. */
export async function loadBossModels(): Promise<BossModels | null> {
  try {
    const [models, raise, figures, giants, clips, parts] = await Promise.all([
      import('../../art/models/bosses/registry'),
      import('../../art/models/bosses/raise'),
      import('../../art/figures/procboss'),
      import('../../art/figures/giants'),
      import('../../art/figures/glbboss'),
      import('../../art/figures/mobboss'),
    ]);
    return { ...models, ...raise, ...figures, ...giants, ...clips, ...parts };
  } catch (error) {
    console.warn('The great bosses did not load.', error);
    return null;
  }
}
