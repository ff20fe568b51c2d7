import { esc } from '../../core/esc';
import { fmtNum, t } from '../../core/i18n';

/** Some of it may come back: these buttons have a sentence of their own. */
const RETURNS: Readonly<Record<string, string>> = { lairBounty: 'ui.giving.lair' };

/** Asks before much of the treasury is given away: `act` and `value` are those of the button that was pressed. */
export function givingHtml(gold: number, treasury: number, act: string, value: string): string {
  const text = t(RETURNS[act] ?? 'ui.giving.text', { n: fmtNum(gold), all: fmtNum(Math.floor(treasury)) });
  const give = `<button class="btn gold" data-act="${act}" data-v="${esc(value)}" data-sure>${t('ui.giving.confirm', { n: fmtNum(gold) })}</button>`;
  return `<h2>${t('ui.giving.title')}</h2><p>${text}</p><div class="acts"><button class="btn" data-act="closeModal">${t('ui.move.cancel')}</button>${give}</div>`;
}
