import { spoken, type Words } from '../../core/said';
import { raidKey } from '../../game/online/war';
import { call } from '../../net/api';
import type { WarMarch, WarRally } from '../../net/records/war';
import { outlookWords } from '../../windows/war/war';
import type { GameUi } from '../gameui';

/** What a raid on its way, or a rally, will probably bring a lord: with each ally who joins, his part is another. */

const AGAIN_MS = 30_000;

/** Nothing when nobody can tell, or a shield keeps them out. */
async function outlook(to: number, part: string, which: { rally: number } | { trip: number }): Promise<Words> {
  const est = await call('fetchRaidEstimate', { to, part, ...which, ids: [], w: 0 });
  return est.err !== undefined || est.no ? '' : outlookWords(est);
}

/** As it stands now. */
export const rallyOdds = ({ id, to, part = '' }: WarRally): Promise<Words> => outlook(to, part, { rally: id });

/** For its flag: asked once, then when others have joined or left or they set out, and again if nobody could tell. */
export function flagOdds({ outlooks }: GameUi, march: WarMarch, common?: WarRally): string {
  const { id, to, rally, state } = march;
  const part = common?.part ?? march.part;
  if (!part) return '';
  const key = `${raidKey(march)} ${state} ${common?.squads ?? ''}`;
  const known = outlooks.get(key);
  if (known === undefined) {
    outlooks.set(key, '');
    void outlook(to, part, rally === undefined ? { trip: id } : { rally }).then((odds) => {
      if (odds) outlooks.set(key, spoken(odds));
      else setTimeout(() => outlooks.delete(key), AGAIN_MS);
    });
  }
  return known ?? '';
}
