import { insist } from '../../settings/patience';
import type { BossModels } from '../types';

/** The bodies of the great bosses load after the city; until then plain monsters stand in. */
export const loadBossModels = (): Promise<BossModels> =>
  insist(async () => {
    const [models, raise, figures, giants, clips, parts] = await Promise.all([
      import('../../art/models/bosses/registry'),
      import('../../art/models/bosses/raise'),
      import('../../art/figures/procboss'),
      import('../../art/figures/giants'),
      import('../../art/figures/glbboss'),
      import('../../art/figures/mobboss'),
    ]);
    return { ...models, ...raise, ...figures, ...giants, ...clips, ...parts };
  });
