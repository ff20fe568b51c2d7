import { percent } from '../../core/math';
import { said, spoken, type Words, words } from '../../core/said';
import { lordsLoot, raidKey } from '../../game/online/war';
import { call } from '../../net/api';
import type { WarMarch, WarRally } from '../../net/records/war';
import { hourWords } from '../../windows/war/war';
import type { GameUi } from '../gameui';

/** What a raid on its way, or a rally, will probably bring a lord: with each ally who joins, his part is another. */

const AGAIN_MS = 30_000;

/** Nothing when nobody can tell, or a shield keeps them out. */
async function outlook(to: number, part: string, which: { rally: number } | { trip: number }): Promise<Words> {
  const est = await call('fetchRaidEstimate', { to, part, ...which, ids: [], w: 0 });
  if (est.err !== undefined || est.no) return '';
  const chance = said('plan.chance', { word: said(`war.riv.win.${est.win}`) });
  // What allies are good for: the word may stay the same with each of them.
  const cost = est.fall > 0 && est.win > 0 ? words`${chance} · ${said('plan.ownFall', { n: est.fall })}` : chance;
  // How many fall then depends on whether he does.
  const odds = est.called === undefined ? cost : words`${chance} · ${said(`plan.mayCall.${est.called}`)}`;
  const [n, p] = [lordsLoot(est.gold), percent(est.mul)];
  const share = said(p < 100 ? 'plan.ownWeak' : 'plan.ownAbout', { n, p });
  return est.gold > 0 ? words`${odds} · ${share}${hourWords(est)}` : odds;
}

/** As it stands now. */
export const rallyOdds = ({ id, to, part = '' }: WarRally): Promise<Words> => outlook(to, part, { rally: id });

/** For its flag on the way, when nobody can join any more: asked once, and again if nobody could tell. */
export function oddsOnTheWay({ outlooks }: GameUi, march: WarMarch, common?: WarRally): string {
  const { id, to, rally } = march;
  const part = common?.part ?? march.part;
  if (!part) return '';
  const key = raidKey(march);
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
