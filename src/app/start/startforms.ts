import { esc } from '../../core/esc';
import { LANGUAGES, t, UI_LANG } from '../../core/i18n';
import { NAME_LENGTH, PASSWORD_LENGTH } from '../../core/lordname';
import type { Provider } from '../../net/signin';
import { PRIVACY_URL, TERMS_URL } from './buildsettings';
import { updateNotice } from './notices';

/** The start screen's boxes as markup. Buttons carry their action in `data-a`. */

const box = (content: string): string =>
  `<div class="sbox panel"><div class="slogo" data-a="shot">${t('net.title')}</div>${content}</div>`;

const button = (action: string, label: string, cls = 'btn'): string =>
  `<button type="button" class="${cls}" data-a="${action}">${label}</button>`;

export const waitBox = (text: string): string =>
  box(
    `<p class="swait" role="status">${text}</p><div class="sbar"><i></i></div><div class="slate">${button('reload', t('net.retry'))}</div>`,
  );

/** Something stands in the way: what it is, as markup, and the ways on. */
const noticeBox = (message: string, ...buttons: string[]): string =>
  box(`<p class="bad" role="alert">${message}</p><div class="sacts">${buttons.join('')}</div>`);

const menuButton = (): string => button('menu', t('net.mainMenu'));

export const updateBox = (): string => {
  const { message, action } = updateNotice('data-a="reload"');
  return noticeBox(message, action, menuButton());
};
/** Only another browser helps, or a newer one. */
export const oldBox = (): string => noticeBox(t('shell.oldBrowser'), button('reload', t('net.retry'), 'btn gold'));
/** This device can't draw the city. */
export const blindBox = (): string => noticeBox(t('shell.noGraphics'), button('reload', t('net.retry'), 'btn gold'));
/** A newer build has taken the place of this page's files. */
export const missingBox = (): string =>
  noticeBox(t('net.upd.missing'), button('reload', t('net.upd.reload'), 'btn gold'));
export const noWatchBox = (): string =>
  noticeBox(t('world.watch.gone'), button('home', t('world.card.home'), 'btn gold'));
export const offlineBox = (message: string): string =>
  noticeBox(message, button('retry', t('net.retry'), 'btn gold'), menuButton());

/** The city can't be opened on this device. */
export const failBox = (message: string): string =>
  noticeBox(message, button('reload', t('net.retry'), 'btn gold'), button('logout', t('net.logout')));

export const menuBox = (): string =>
  box(
    `<p class="muted">${t('net.pick')}</p><button type="button" class="smode" data-a="mp"><i>🌍</i><span><b>${t('net.mp')}</b><small>${t('net.mpDesc')}</small></span></button>${button('quit', t('net.quit'), 'btn sm squit')}`,
  );

// Forms

export interface FormState {
  name: string;
  /** As markup-free text. */
  error?: string;
  aged?: boolean;
}

const nameField = (name: string): string =>
  `<input name="name" autocomplete="username" autocapitalize="none" spellcheck="false" maxlength="${NAME_LENGTH.most}" required placeholder="${t('net.user')}" aria-label="${t('net.user')}" value="${esc(name)}">`;

/** A new password is typed once and can't be sent by mail: the player may look at it. */
const passwordField = (): string =>
  `<span class="spass"><input name="pass" type="password" autocomplete="current-password" maxlength="${PASSWORD_LENGTH.most}" required placeholder="${t('net.pass')}" aria-label="${t('net.pass')}"><button type="button" data-a="eye" aria-pressed="false" title="${t('net.showPass')}" aria-label="${t('net.showPass')}">👁️</button></span>`;

const link = (address: string, text: string): string =>
  address ? `<a href="${esc(address)}" target="_blank" rel="noopener">${text}</a>` : text;

function ageBox(ticked = false): string {
  const text = t('net.age', {
    terms: link(TERMS_URL, t('net.terms')),
    privacy: link(PRIVACY_URL, t('ui.set.privacyPolicy')),
  });
  return `<label class="srem sage"><input type="checkbox" name="age"${ticked ? ' checked' : ''}><span>${text}</span></label>`;
}

const errorLine = (error = ''): string => `<p class="serr bad" role="alert">${esc(error)}</p>`;
const hint = (text: string): string => `<p class="muted shint">${text}</p>`;

interface LoginLook extends FormState {
  remember: boolean;
  /** The outside account that is being joined to an existing one. */
  linking: Provider | null;
  google: boolean;
}

/** Whoever reads another language finds it by the name that it has there. */
const languageButtons = (): string =>
  LANGUAGES.filter(({ id }) => id !== UI_LANG)
    .map(
      ({ id, label }) => `<button type="button" class="btn sm slang" data-a="${id}" lang="${id}">🌐 ${label}</button>`,
    )
    .join('');

export function loginBox({ name, error, aged, remember, linking, google }: LoginLook): string {
  const password = passwordField();
  const keep = `<label class="srem"><input type="checkbox" name="remember"${remember ? ' checked' : ''}>${t('net.remember')}</label>`;
  const submit = `<button class="btn gold" data-k="login">${t('net.login')}</button>`;
  if (linking) {
    const form = `<form class="sform" autocomplete="on">${nameField(name)}${password}${keep}${errorLine(error)}<div class="sacts">${submit}</div></form>`;
    return box(form + hint(t(`net.${linking}.linkHint`)) + button('extNew', `← ${t('net.back')}`, 'btn sm'));
  }
  const register = `<button class="btn" data-k="register">${t('net.register')}</button>`;
  const form = `<form class="sform" autocomplete="on">${nameField(name)}${password}${keep}${ageBox(aged)}${errorLine(error)}<div class="sacts">${submit}${register}</div></form>`;
  const outside = google ? `<div class="sor muted">${t('net.or')}</div><div class="sgoogle"></div>` : '';
  const way = box(
    `<p class="muted spitch">${t('net.mpDesc')}</p>${form}${hint(t('net.passHint', { ...NAME_LENGTH, pass: PASSWORD_LENGTH.least }))}${outside}`,
  );
  return way + languageButtons();
}

/** For an outside account that has no city yet. */
export function newAccountBox(provider: Provider, { name, error, aged }: FormState, menu: boolean): string {
  const submit = `<button class="btn gold">${t('net.ext.create')}</button>`;
  const form = `<form class="sform" autocomplete="on">${nameField(name)}${ageBox(aged)}${errorLine(error)}<div class="sacts">${submit}</div></form>`;
  const back = menu
    ? button('menu', `← ${t('net.mainMenu')}`, 'btn sm')
    : button('form', `← ${t('net.back')}`, 'btn sm');
  const other = `<div class="sacts">${button('link', t('net.ext.link'), 'btn sm')}${back}</div>`;
  return box(`<p class="muted">${t(`net.${provider}.new`)}</p>${form}${hint(t(`net.${provider}.had`))}${other}`);
}
