import { t } from '../../core/i18n';
import { call } from '../../net/api';
import type { CallArgs } from '../../net/calls';
import { warErrText } from '../../windows/kit/labels';
import type { WorldMapWindow } from './window';

/** What the server thinks of a raid or a rally before it strikes. */

type Question = CallArgs<'fetchRaidEstimate'>[0];

/**
 * Asks once for each question, and again when others have `joined`; while an answer is on its way the next one waits. None
 * forgets the last answer.
 */
export async function askEstimate(map: WorldMapWindow, question: Question | null, joined = 0): Promise<void> {
  const key = question ? `${JSON.stringify(question)} ${joined}` : '';
  if (key !== map.estKey) {
    map.estKey = key;
    map.est = null;
    map.estErr = '';
  } else if (map.est || map.estErr) return;
  if (!question || map.estBusy) return;
  map.estBusy = true;
  const answer = await call('fetchRaidEstimate', question);
  map.estBusy = false;
  if (map.closed) return;
  if (key === map.estKey) {
    if (answer.err !== undefined) map.estErr = answer.err === 'net' ? t('war.est.err') : warErrText(answer.err);
    else map.est = answer;
  }
  // A changed party is asked for while the card is drawn.
  map.render();
}
