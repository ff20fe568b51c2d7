import { KEEP_PICTURES } from '../../art/pictures/keeps';
import { bossFigure, trophyPicture } from '../../art/pictures/lord';
import { oldCityPicture } from '../../art/pictures/oldcity';
import { playCue } from '../../art/sound/mixer';
import { esc } from '../../core/esc';
import { capital, t } from '../../core/i18n';
import { spoken } from '../../core/said';
import type { City } from '../../core/types/city';
import type { News, NewsRow, ToldWay, Way } from '../../core/types/news';
import type { Whereabouts } from '../../game/news/turns';
import { textButton } from '../kit/kit';
import type { Ui } from '../ui';
import type { ToastAction } from '../uitypes';
import { openModal } from './frame';

/**
 * The card of what the lord is told, in the look of a battle's end: what happened and who did it, what it brought or cost, the
 * film of it, and the next step. When several things have gathered it has a line for each, the heaviest first.
 */

/** What a piece of news shows by the name of its picture, and the numbers after it. */
const PICTURES: Readonly<Record<string, (city: City, ...what: readonly string[]) => string>> = {
  keep: (_, keep) => `<img class="eppic" src="${esc(KEEP_PICTURES[keep === '1' ? 1 : 0])}" alt="">`,
  boss: (_, tier) => `<div class="eppic">${bossFigure(Number(tier))}</div>`,
  /** A fallen beast, and those who felled it. */
  trophy: ({ heroes }, beast = '', ...victors) =>
    trophyPicture(
      beast,
      heroes.filter(({ id }) => victors.includes(String(id))),
    ),
  oldcity(_, at) {
    const picture = oldCityPicture(Number(at));
    return picture && `<img class="eppic" src="${esc(picture)}" alt="">`;
  },
};

function pictureHtml({ home }: Ui, { picture = '', w }: News): string {
  const [name = '', ...what] = picture.split(' ');
  // Each city counts its heroes anew: in the one on screen the same numbers may be others.
  const city = (w === 1 && home.realm) || home;
  return (Object.hasOwn(PICTURES, name) && PICTURES[name]?.(city, ...what)) || '';
}

const row = ([label, value, own]: NewsRow): string =>
  `<div class="eprow${own ? ' own' : ''}"><span class="epk">${esc(label)}</span><span class="epv">${esc(value)}</span></div>`;
const rowsHtml = ({ rows = [] }: News): string =>
  rows.length ? `<div class="eprows">${rows.map(row).join('')}</div>` : '';

const gainsHtml = ({ gains = [] }: News): string =>
  gains.length
    ? `<div class="epgains">${gains.map(({ icon, text, lost }) => `<span class="epgain ${lost ? 'bad' : 'good'}">${esc(`${icon} ${text}`)}</span>`).join('')}</div>`
    : '';

/** What a fight has brought, for whoever reads there how it ended. */
export const broughtHtml = (news: News): string => `<p><small>${esc(news.text)}</small></p>${gainsHtml(news)}`;

/** It closes the card and leads on. On a slip its label goes on in small letters. */
const wayButton = ({ label, act, v = '' }: Way, tone = ''): string =>
  textButton('act', 'onward', `${act}:${v}`, esc(capital(label)), { cls: `sm${tone}` });

/** The same where a slip offers it. */
export const wayAction = (ui: Ui, { label, act, v }: ToldWay): ToastAction => ({
  label: spoken(label),
  run: () => ui.act(act, v),
});

/** What leads on shines; where nothing else does, the film. */
const steps = ({ watch, go }: News, tone = ''): string =>
  (watch ? wayButton(watch, go ? '' : tone) : '') + (go ? wayButton(go, tone) : '');

/** Gold is what leads on; only where nothing does, it closes the card. */
const closeButton = (tone = ' gold'): string =>
  textButton('act', 'closeModal', '', t('ui.common.close'), { cls: `sm${tone}` });

function head({ title = '', text }: News): string {
  return `<div class="ephd">${title && `<b>${esc(title)}</b>`}<small>${esc(text)}</small></div>`;
}

function card(ui: Ui, news: News): string {
  const close = closeButton((news.go ?? news.watch) && '');
  return `${pictureHtml(ui, news)}${head(news)}${gainsHtml(news)}${rowsHtml(news)}<div class="epbtn">${close}${steps(news, ' gold')}</div>`;
}

/** One of several: what else there is to say of it stands in the log. */
const newsLine = (news: News): string =>
  `<div class="epline ${news.bad ? 'lost' : 'won'}">${news.title ? `<b>${esc(news.title)}</b>` : ''}<small>${esc(news.text)}</small>${gainsHtml(news)}${steps(news)}</div>`;

/** As many as a phone held sideways shows without scrolling; the others come when they are asked for. */
const IN_SIGHT = 3;
/** So many lines are read; after a night there may be hundreds. What matters most comes first, and the log still has the last. */
const MOST = 30;
const moreHtml = (n: number): string =>
  n > 0 ? `<button class="btn sm" data-act="tab" data-v="log">${t('result.more', { n })}</button>` : '';

function several(ui: Ui, news: readonly News[], where: Whereabouts): string {
  const lines = news.slice(0, MOST).map(newsLine);
  const rest = lines.splice(IN_SIGHT).join('') + moreHtml(news.length - MOST);
  const unfold = rest && `<button class="btn sm" data-rest>${t('result.rest', { n: news.length - IN_SIGHT })}</button>`;
  const picture = news[0] ? pictureHtml(ui, news[0]) : '';
  return `${picture}<div class="ephd"><b>${t(where ? `result.while.${where}` : 'result.several')}</b></div><div class="eprows">${lines.join('')}<div hidden>${rest}</div></div><div class="epbtn">${unfold}${closeButton()}</div>`;
}

function unfoldRest(box: HTMLElement, button: Element): void {
  const rest = box.querySelector<HTMLElement>('.eprows > [hidden]');
  button.remove();
  if (!rest) return;
  rest.hidden = false;
  rest.scrollIntoView();
}

/** `where`: what he looked at while it gathered. */
export function showNews(ui: Ui, news: readonly News[], where: Whereabouts = ''): void {
  const [first] = news;
  if (!first) return;
  openModal(ui, news.length > 1 ? several(ui, news, where) : card(ui, first));
  const won = !news.every(({ bad }) => bad);
  playCue(won ? 'win' : 'lose');
  ui.modalBox.classList.add('epres', won ? 'won' : 'lost');
  const unfold = ui.modalBox.querySelector('[data-rest]');
  unfold?.addEventListener('click', () => unfoldRest(ui.modalBox, unfold));
}
