import { spoken, type Words } from '../../core/said';
import { MINUTE_MS } from '../../core/spans';
import { raidKey } from '../../game/online/war';
import { call } from '../../net/api';
import type { WarMarch, WarRally } from '../../net/records/war';
import { outlookWords } from '../../windows/war/war';
import type { GameUi } from '../gameui';

/** What a raid on its way, or a rally, will probably bring a lord: with each ally who joins, his part is another. */

/** Its lord calls his heroes, allies come to stand by him: what was asked so long ago is asked anew; sooner where nobody could tell. */
const FRESH_MS = MINUTE_MS;
const AGAIN_MS = 30_000;

/** Nothing when a shield keeps them out; when nobody can tell, what was known `before`. */
async function outlook(
  to: number,
  part: string,
  which: { rally: number } | { trip: number },
  before: Words = '',
): Promise<Words> {
  const est = await call('fetchRaidEstimate', { to, part, ...which, ids: [], w: 0 });
  if (est.err !== undefined) return before;
  return est.no ? '' : outlookWords(est);
}

/** As it stands now. */
export const rallyOdds = ({ id, to, part = '' }: WarRally): Promise<Words> => outlook(to, part, { rally: id });

/** For its flag: what he has read stands until a newer answer is there. */
export function flagOdds({ outlooks }: GameUi, march: WarMarch, common?: WarRally): string {
  const { id, to, rally, state } = march;
  const part = common?.part ?? march.part;
  if (!part) return '';
  const key = `${raidKey(march)} ${state} ${common?.squads ?? ''}`;
  const { odds = '', at = 0 } = outlooks.get(key) ?? {};
  const now = Date.now();
  if (now - at >= (odds ? FRESH_MS : AGAIN_MS)) {
    outlooks.set(key, { odds, at: now });
    void outlook(to, part, rally === undefined ? { trip: id } : { rally }, odds).then((words) =>
      outlooks.set(key, { odds: spoken(words), at: now }),
    );
  }
  return odds;
}
