import { esc } from '../../core/esc';
import { t } from '../../core/i18n';
import { NAME_LENGTH, PASSWORD_LENGTH } from '../../core/lordname';
import { revocable } from '../../net/unanswered';
import type { Actions } from '../action';
import { refusalOr, refusalText } from '../kit/refusals';
import type { Ui } from '../ui';
import type { UiWindow } from '../uitypes';
import { closeModal, declineModal, openModal } from './frame';

/** The player's data, password and farewell. */

async function downloadData(ui: Ui): Promise<void> {
  const data = await ui.windows.account.onMyData?.();
  if (!data) {
    ui.toast(t('ui.acc.dataErr'), 'err');
    return;
  }
  const link = document.createElement('a');
  link.href = URL.createObjectURL(new Blob([data], { type: 'application/json' }));
  link.download = `vandrith-${ui.account}.json`;
  link.click();
  // The download has begun by then.
  setTimeout(() => URL.revokeObjectURL(link.href), 60_000);
  ui.toast(t('ui.acc.dataOk'), 'ok');
}

const buttons = (act: string, label: string, color: string): string =>
  `<p class="err" hidden></p><div class="acts"><button type="button" class="btn" data-act="accNo">${t('ui.acc.cancel')}</button><button class="btn ${color}" data-act="${act}">${t(label)}</button></div>`;

const field = (name: string, label: string, complete: string): string =>
  `<label>${label}<input type="password" name="${name}" autocomplete="${complete}" maxlength="${PASSWORD_LENGTH.most}"></label>`;

/** Takes back what the open form waits for. */
let takeBack = (): void => {};

function openForm(ui: Ui, html: string): void {
  takeBack = () => {};
  openModal(ui, html);
  // What pays out meanwhile redraws what is open, and would empty it.
  ui.pxSet('account', () => {});
  Object.assign(ui.pxModal ?? {}, { dismissed: () => takeBack() });
}

function askPassword(ui: Ui): void {
  const fields = [
    field('old', t('ui.acc.passOld'), 'current-password'),
    field('fresh', t('ui.acc.passNew', { n: PASSWORD_LENGTH.least }), 'new-password'),
    field('again', t('ui.acc.passNew2'), 'new-password'),
  ];
  openForm(
    ui,
    `<h2>${t('ui.acc.passTitle')}</h2><p>${t('ui.acc.passText')}</p><div class="form">${fields.join('')}</div>${buttons('passGo', 'ui.acc.passGo', 'gold')}`,
  );
}

function askDelete(ui: Ui): void {
  const type = t('ui.acc.delType', { name: esc(ui.account) });
  openForm(
    ui,
    `<h2>${t('ui.acc.delTitle')}</h2><p>${t('ui.acc.delText')}</p><div class="form"><label>${type}<input name="name" autocomplete="off" maxlength="${NAME_LENGTH.most}"></label></div>${buttons('delGo', 'ui.acc.delGo', 'red')}`,
  );
}

const typed = (ui: Ui, name: string): string =>
  ui.modalBox.querySelector<HTMLInputElement>(`input[name=${name}]`)?.value ?? '';

/** Where the form says what is wrong. On a bad line he may have closed it before the answer comes. */
const errorLine = (ui: Ui): HTMLElement | null => (ui.modalOpen ? ui.modalBox.querySelector('.form ~ .err') : null);

function complain(ui: Ui, text: string): void {
  const line = errorLine(ui);
  if (!line) {
    ui.toast(text, 'err');
    return;
  }
  line.textContent = text;
  line.hidden = false;
  // On a low phone it lies below what is seen of the form.
  line.scrollIntoView({ block: 'center' });
}

/** Runs one request at a time: a second press while the first is on its way does nothing. */
async function submit(ui: Ui, act: string, ask: () => Promise<string | null> | undefined): Promise<string | null> {
  const button = ui.modalBox.querySelector<HTMLButtonElement>(`[data-act=${act}]`);
  if (button) button.disabled = true;
  const [answer, back] = revocable(ask);
  takeBack = back;
  const err = (await answer) ?? null;
  if (button) button.disabled = false;
  return err;
}

async function changePassword(ui: Ui): Promise<void> {
  const fresh = typed(ui, 'fresh');
  if (fresh !== typed(ui, 'again')) {
    complain(ui, t('ui.acc.passErr.twice'));
    return;
  }
  const err = await submit(ui, 'passGo', () => ui.windows.account.onPass?.(typed(ui, 'old'), fresh));
  if (err) {
    complain(ui, refusalText('password', err));
    return;
  }
  if (errorLine(ui)) closeModal(ui);
  ui.toast(t('ui.acc.passOk'), 'ok');
}

async function deleteAccount(ui: Ui): Promise<void> {
  const name = typed(ui, 'name');
  if (name !== ui.account) {
    complain(ui, t('ui.acc.delMismatch'));
    return;
  }
  const err = await submit(ui, 'delGo', () => ui.windows.account.onDeleteAccount?.(name));
  if (err) complain(ui, refusalOr(err, 'ui.acc.delErr'));
}

export class AccountWindow implements UiWindow {
  // What the server does with the account; each answers why it didn't
  onMyData?: () => Promise<string | null>;
  onPass?: (old: string, fresh: string) => Promise<string | null>;
  onDeleteAccount?: (typed: string) => Promise<string | null>;
  onLogout?: () => void;
  readonly actions: Actions;

  constructor(readonly ui: Ui) {
    this.actions = {
      logout: () => this.onLogout?.(),
      myData: () => void downloadData(ui),
      passAsk: () => askPassword(ui),
      passGo: () => void changePassword(ui),
      delAsk: () => askDelete(ui),
      accNo: () => declineModal(ui),
      delGo: () => void deleteAccount(ui),
    };
  }
}
