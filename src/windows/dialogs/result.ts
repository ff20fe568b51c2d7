import { playCue } from '../../art/sound/mixer';
import { esc } from '../../core/esc';
import { capital, t } from '../../core/i18n';
import type { Ui } from '../ui';
import type { Gain, ToastAction } from '../uitypes';
import { closeModal, openModal } from './frame';

/**
 * The card at the end of something that the lord has waited for, in the look of a battle's: what happened and who did it, what
 * it brought or cost, the film of it, and the next step.
 */

/** `own`: among several lords the one who reads it. */
export type ResultRow = readonly [label: string, value: string, own?: boolean];

export interface Result {
  readonly won: boolean;
  /** Markup, for a moment that comes only once. */
  readonly picture?: string;
  readonly title: string;
  /** What happened, in a sentence. */
  readonly text: string;
  /** What it brought, or cost. */
  readonly gains?: readonly Gain[];
  /** Figures and names, a line each. */
  readonly rows?: readonly ResultRow[];
  /** Shows how it came to pass. */
  readonly watch?: ToastAction | undefined;
  /** What can be done about it. */
  readonly go?: ToastAction | undefined;
  /** The gold that was won or lost: of several ends the heaviest is told first. */
  readonly weight?: number;
  /** What has ended: a part of its gains that comes a moment later is told with it. */
  readonly of?: string;
  /** It has ended beyond the city: whoever is over the map hears of it there, and reads its card after that. */
  readonly slip?: Slip | undefined;
  /** It has a card to itself, however much else has ended. */
  readonly alone?: true;
  /** He has seen for himself by now how it ended. */
  readonly known?: () => boolean;
}

/** How an end is told to a lord who reads the map of the world. */
export interface Slip {
  readonly text: string;
  /** What the text doesn't say itself. */
  readonly gains?: readonly Gain[] | undefined;
}

/** Puts what belongs to an end on its card; false when none waits to be shown. */
export function addToEnd(waiting: readonly Result[][], of: string, { gains = [] }: Pick<Result, 'gains'>): boolean {
  for (const results of waiting) {
    const at = results.findIndex((result) => result.of === of);
    const end = results[at];
    if (!end) continue;
    results[at] = { ...end, gains: [...(end.gains ?? []), ...gains] };
    return true;
  }
  return false;
}

/** Where a lord was while several things ended. */
export type Whereabouts = '' | 'away' | 'court' | 'cube' | 'dungeon' | 'keep' | 'vale';

const row = ([label, value, own]: ResultRow): string =>
  `<div class="eprow${own ? ' own' : ''}"><span class="epk">${esc(label)}</span><span class="epv">${esc(value)}</span></div>`;

const gainsHtml = ({ gains = [] }: Result): string =>
  gains.length
    ? `<div class="epgains">${gains.map(({ icon, text, lost }) => `<span class="epgain ${lost ? 'bad' : 'good'}">${icon} ${esc(text)}</span>`).join('')}</div>`
    : '';

/** On a slip its link goes on in small letters. */
const stepButton = (step: ToastAction | undefined, at: 'go' | 'watch', i: number, tone = ''): string =>
  step ? `<button class="btn sm${tone}" data-${at}="${i}">${esc(capital(step.label))}</button>` : '';

/** What leads on shines; where nothing else does, the film. */
const steps = ({ watch, go }: Result, i: number, tone = ''): string =>
  stepButton(watch, 'watch', i, go ? '' : tone) + stepButton(go, 'go', i, tone);

/** Gold is what leads on; only where nothing does, it closes the card. */
const closeButton = (tone = ' gold'): string =>
  `<button class="btn sm${tone}" data-act="closeModal">${t('ui.common.close')}</button>`;

function card(result: Result): string {
  const { picture = '', title, text, rows = [] } = result;
  const list = rows.length ? `<div class="eprows">${rows.map(row).join('')}</div>` : '';
  return `${picture}<div class="ephd"><b>${esc(title)}</b><small>${esc(text)}</small></div>${gainsHtml(result)}${list}<div class="epbtn">${closeButton((result.go ?? result.watch) && '')}${steps(result, 0, ' gold')}</div>`;
}

/** One of several: what else there is to say of it stands in the log. */
const line = (result: Result, i: number): string =>
  `<div class="epline ${result.won ? 'won' : 'lost'}">${result.title && `<b>${esc(result.title)}</b>`}<small>${esc(result.text)}</small>${gainsHtml(result)}${steps(result, i)}</div>`;

/** As many as a phone held sideways shows without scrolling; the others come when they are asked for. */
const IN_SIGHT = 3;
/** So many lines are read; after a night there may be hundreds. What matters most comes first, and the log still has the last. */
const MOST = 30;
const moreHtml = (n: number): string =>
  n > 0 ? `<button class="btn sm" data-act="tab" data-v="log">${t('result.more', { n })}</button>` : '';

function several(results: readonly Result[], where: Whereabouts): string {
  const lines = results.slice(0, MOST).map(line);
  const rest = lines.splice(IN_SIGHT).join('') + moreHtml(results.length - MOST);
  const unfold =
    rest && `<button class="btn sm" data-rest>${t('result.rest', { n: results.length - IN_SIGHT })}</button>`;
  return `<div class="ephd"><b>${t(where ? `result.while.${where}` : 'result.several')}</b></div><div class="eprows">${lines.join('')}<div hidden>${rest}</div></div><div class="epbtn">${unfold}${closeButton()}</div>`;
}

function unfoldRest(box: HTMLElement, button: Element): void {
  const rest = box.querySelector<HTMLElement>('.eprows > [hidden]');
  button.remove();
  if (!rest) return;
  rest.hidden = false;
  rest.scrollIntoView();
}

/** All that has ended since the lord last had time for it. */
export function showResults(ui: Ui, ended: readonly Result[], where: Whereabouts = ''): void {
  const news = ended.filter(({ known }) => !known?.());
  const results = news.sort((a, b) => (b.weight ?? 0) - (a.weight ?? 0));
  const [first] = results;
  if (!first) return;
  openModal(ui, results.length > 1 ? several(results, where) : card(first));
  const won = results.some((result) => result.won);
  playCue(won ? 'win' : 'lose');
  ui.modalBox.classList.add('epres', won ? 'won' : 'lost');
  const unfold = ui.modalBox.querySelector('[data-rest]');
  unfold?.addEventListener('click', () => unfoldRest(ui.modalBox, unfold));
  for (const at of ['go', 'watch'] as const) {
    for (const button of ui.modalBox.querySelectorAll<HTMLElement>(`[data-${at}]`)) {
      button.addEventListener('click', () => {
        closeModal(ui);
        results[Number(button.dataset[at])]?.[at]?.run();
      });
    }
  }
}
