import { fmtNum, t } from '../../core/i18n';
import { said } from '../../core/said';
import { INN_FAST } from '../../core/tables/tuning';
import { durationText } from '../../core/timefmt';
import type { OfflineReport } from '../../core/types/report';
import { awayEarnings, innLevel } from '../../game/step/away';
import { lastInputAt } from '../../settings/pacer';
import { readSetting, writeSetting } from '../../settings/store';
import type { Ui } from '../ui';
import { openModal } from './frame';

/** The note that tells a new lord beforehand that the city goes on without him; his next report shows that it did. */

const PROMISE_STORE = 'vd_promise';

interface PromiseState {
  shown: boolean;
  kept: boolean;
}

function promiseState(): PromiseState {
  const stored = readSetting(PROMISE_STORE);
  return { shown: stored !== null, kept: stored === 'kept' };
}

const storePromise = (state: 'shown' | 'kept'): void => writeSetting(PROMISE_STORE, state);

/** Whether this report is the one that was promised. */
export function keepPromise(ui: Ui, report: OfflineReport, gold: number): boolean {
  const { offline } = ui.windows;
  const { shown, kept } = promiseState();
  if (report === offline.offPromise) return true;
  if (shown && !kept) {
    ui.track('promise', { k: 'back', g: gold > 0 });
    offline.offPromise = report;
    storePromise('kept');
    return true;
  }
  offline.offPromise = null;
  if (!shown) {
    // Who has seen a report needs no promise any more.
    storePromise('kept');
    offline.promiseT = -1;
  }
  return false;
}

/** Completion notices will reach the player. */
function willNotify(ui: Ui): boolean {
  const settings = ui.notifySettings?.();
  if (!settings?.can || !settings.on || !settings.granted) return false;
  return !settings.off.includes('build');
}

/** Tells a new lord that the city goes on without him. */
export function showPromise(ui: Ui): void {
  const { offline } = ui.windows;
  const away = awayEarnings(ui.home);
  const gold = Math.round(away.gold);
  offline.promiseT = -1;
  storePromise('shown');
  const ntf = willNotify(ui);
  ui.track('promise', { k: 'show', g: gold > 0, ntf });
  const inn = innLevel(ui.home);
  const cap = t(inn + 1 < INN_FAST ? 'ui.promise.capTime' : 'ui.promise.cap', {
    cap: durationText(1000 * away.cap),
    lvl: INN_FAST,
  });
  const text = gold > 0 ? t('ui.promise.text', { gold: fmtNum(gold) }) : t('ui.promise.textNone');
  const notify = ntf ? `<p class="muted">${t('ui.promise.notify')}</p>` : '';
  openModal(
    ui,
    `<h2>🌙 ${t('ui.promise.title')}</h2><p>${text}</p><p class="muted">${cap}</p>${notify}<div class="acts"><button class="btn gold" data-act="closeModal">${t('ui.common.ok')}</button></div>`,
  );
  ui.modalBox.classList.add('promisebox');
}

// The note comes in a calm moment, once the inn keeps the books

const PROMISE_WAIT = 20;
/** Silence of the advisor that the note waits for: longer than his pause between two steps, shorter than between two tips. */
const PROMISE_CALM = 5;
/** Whoever plays on isn't about to leave, nor who watches a raid to its end with his hands in his lap. */
const PROMISE_REST_MS = 180_000;

/** At the start of a session and whenever a building is finished. */
export function armPromise(ui: Ui): void {
  const { offline } = ui.windows;
  if (ui.watching || offline.promiseT >= 0 || promiseState().shown || innLevel(ui.home) === 0) return;
  offline.promiseT = PROMISE_WAIT;
}

export function tickPromise(ui: Ui, dt: number): void {
  const { offline } = ui.windows;
  offline.promiseT -= dt;
  const plays = performance.now() - lastInputAt() < PROMISE_REST_MS;
  if (plays || ui.tutorTalk || ui.modalOpen || ui.leftOpen || ui.hasSel)
    offline.promiseT = Math.max(offline.promiseT, PROMISE_CALM);
  if (offline.promiseT >= 0) return;
  offline.promiseT = -1;
  ui.tell({ k: 'promise', rank: 'note', window: 'promise', text: said('ui.promise.title') });
}
