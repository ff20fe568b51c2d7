import { said, spoken, type Words, words } from '../../core/said';
import { lordsLoot } from '../../game/online/war';
import { call } from '../../net/api';
import type { WarRally } from '../../net/records/war';
import { hourWords } from '../../windows/war/war';
import type { GameUi } from '../gameui';

/** What a rally against a city will probably bring a lord who is in it: with each ally who joins, his part is another. */

const AGAIN_MS = 30_000;

/** As it stands now; nothing when nobody can tell, or a shield keeps them out. */
export async function rallyOdds({ id, to, part = '' }: WarRally): Promise<Words> {
  const est = await call('fetchRaidEstimate', { to, part, rally: id, ids: [], w: 0 });
  if (est.err !== undefined || est.no) return '';
  const odds = said('plan.chance', { word: said(`war.riv.win.${est.win}`) });
  return est.gold > 0 ? words`${odds} · ${said('plan.ownAbout', { n: lordsLoot(est.gold) })}${hourWords(est)}` : odds;
}

/** For its flag on the way, when nobody can join any more: asked once, and again if nobody could tell. */
export function oddsOnTheWay({ rallies }: GameUi, rally: WarRally): string {
  const { id, mine, part } = rally;
  if (!mine || !part) return '';
  const known = rallies.get(id);
  if (known === undefined) {
    rallies.set(id, '');
    void rallyOdds(rally).then((odds) => {
      if (odds) rallies.set(id, spoken(odds));
      else setTimeout(() => rallies.delete(id), AGAIN_MS);
    });
  }
  return known ?? '';
}
