import { esc } from '../../core/esc';
import { t } from '../../core/i18n';
import type { Ui } from '../ui';
import type { ToastAction } from '../uitypes';
import { closeModal, openModal } from './frame';

/** The card at the end of something that the lord has waited for, in the look of a battle's. */

export interface Result {
  readonly won: boolean;
  readonly title: string;
  /** What happened, in a sentence. */
  readonly text: string;
  /** What it brought, or cost. */
  readonly gain?: string;
  /** Figures and names, a line each. */
  readonly rows?: readonly (readonly [label: string, value: string])[];
  /** What can be done about it. */
  readonly go?: ToastAction;
}

const row = ([label, value]: readonly [string, string]): string =>
  `<div class="eprow"><span class="epk">${esc(label)}</span><span class="epv">${esc(value)}</span></div>`;

export function showResult(ui: Ui, { won, title, text, gain, rows = [], go }: Result): void {
  const close = `<button class="btn sm gold" data-act="closeModal">${t('ui.common.close')}</button>`;
  openModal(
    ui,
    [
      `<div class="ephd"><b>${esc(title)}</b><small>${esc(text)}</small></div>`,
      gain && `<div class="epgain ${won ? 'good' : 'bad'}">${esc(gain)}</div>`,
      rows.length && `<div class="eprows">${rows.map(row).join('')}</div>`,
      `<div class="epbtn">${go ? `<button class="btn sm" data-go>${esc(go.label)}</button>` : ''}${close}</div>`,
    ]
      .filter(Boolean)
      .join(''),
  );
  ui.modalBox.classList.add('epres', won ? 'won' : 'lost');
  ui.modalBox.querySelector('[data-go]')?.addEventListener('click', () => {
    closeModal(ui);
    go?.run();
  });
}
