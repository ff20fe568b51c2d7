import { t } from '../../core/i18n';
import { MINUTE_MS } from '../../core/spans';
import { call } from '../../net/api';
import type { CallArgs } from '../../net/calls';
import { serverClock } from '../../net/serverclock';
import { warErrText } from '../../windows/kit/labels';
import type { WorldMapWindow } from './window';

/** What the server thinks of a raid or a rally before it strikes. */

type Question = CallArgs<'fetchRaidEstimate'>[0];

/** Where no answer came, or the server has failed, the open card asks again after so long. */
const AGAIN_MS = 10_000;
/** Allies may have come to stand by the city, or its lord has called his heroes: an answer is asked for anew after so long. */
const FRESH_MS = MINUTE_MS;

/**
 * Asks for each question, again when others have `joined`, and once its answer is old; while one is on its way the next one waits.
 * None forgets the last answer. `health` is that of the party: it changes all the time, and is no new question.
 */
export async function askEstimate(
  map: WorldMapWindow,
  question: Question | null,
  joined = 0,
  health?: () => readonly number[],
): Promise<void> {
  const key = question ? `${JSON.stringify(question)} ${joined}` : '';
  if (key !== map.estKey) {
    map.estKey = key;
    map.est = null;
    map.estErr = '';
  } else if ((map.est || map.estErr) && serverClock() < map.estAgain) return;
  if (!question || map.estBusy) return;
  map.estBusy = true;
  const answer = await call('fetchRaidEstimate', { ...question, ...(health && { hp: health() }) });
  map.estBusy = false;
  if (map.closed) return;
  if (key === map.estKey) {
    const { err } = answer;
    const later = err === 'net' || err === 'wait' || err === 'server';
    // What he has read stands until there is a newer answer.
    if (!later || !map.est) {
      map.est = err === undefined ? answer : null;
      map.estErr = err === undefined ? '' : err === 'net' ? t('war.est.err') : warErrText(err);
    }
    map.estAgain = serverClock() + (err === undefined ? FRESH_MS : later ? AGAIN_MS : Number.POSITIVE_INFINITY);
  }
  // A changed party is asked for while the card is drawn.
  map.render();
}
