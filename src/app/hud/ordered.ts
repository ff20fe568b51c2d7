import { esc } from '../../core/esc';
import { t } from '../../core/i18n';
import type { Outcome } from '../../net/calls';
import { askOn, pageHooks, silentCall, type UnansweredCall } from '../../net/unanswered';
import { refusalOr } from '../../windows/kit/refusals';
import { awaitAnswer, mayPay } from '../../windows/press';
import type { GameUi } from '../gameui';

/** Calls to the server that wait for an answer: their lord hears of them wherever he is by then, and can take them back. */

const LETTERS = 36;

/** What stands on a button, for a line that speaks of it. */
function wordsOn(target: EventTarget | null): string {
  const button = target instanceof Element ? target.closest<HTMLElement>('button, [role=button], .toast') : null;
  const words = (button?.textContent || button?.title || '').replace(/\s+/g, ' ').trim();
  return words.length > LETTERS ? `${words.slice(0, LETTERS - 1).trim()}…` : words;
}

/** The price that he has read there. */
function priceOn(target: EventTarget | null): number | undefined {
  const cost = target instanceof Element ? target.closest<HTMLElement>('[data-cost]')?.dataset['cost'] : undefined;
  return cost === undefined ? undefined : Number(cost);
}

/** A call belongs to the press in which it is made; others the page makes by itself. */
function notePresses(): void {
  let pressed: { readonly words: string; readonly price: number | undefined } | undefined;
  const note = ({ target }: Event): void => {
    pressed = { words: wordsOn(target), price: priceOn(target) };
    setTimeout(() => {
      pressed = undefined;
    });
  };
  for (const kind of ['click', 'keydown'] as const) addEventListener(kind, note, { capture: true });
  pageHooks.words = () => pressed?.words;
  pageHooks.price = () => pressed?.price;
}

export function followCalls(ui: GameUi): void {
  notePresses();
  pageHooks.mayPay = mayPay;
  pageHooks.begun = awaitAnswer;
  pageHooks.silent = () => {
    ui.dirty = true;
  };
  pageHooks.tooLate = () => ui.toast(t('net.deed.tooLate'));
  const tell = ({ err }: Outcome, order: string): void => {
    if (err === 'silent') ui.toast(t('net.deed.unknown', { order }), 'err');
    else if (err) ui.toast(refusalOr(err, 'net.deed.refused'), 'err');
    else ui.toast(t('net.deed.done'), 'ok');
  };
  for (const { answer, call } of askOn()) void answer.then((outcome) => tell(outcome, wordsOf(call)));
}

const wordsOf = ({ words }: UnansweredCall['call']): string => words || t('net.deed.order');

/** The newest call that has waited for some seconds, with its way back. */
export function callFlag(): { readonly text: string; readonly button: string } | null {
  const call = silentCall()?.call;
  if (!call) return null;
  const order = esc(wordsOf(call));
  if (call.back) return { text: t('net.deed.backing', { order }), button: '' };
  const button = `<button class="btn sm" data-act="takeBack" data-v="${call.number}">${t('net.deed.back')}</button>`;
  return { text: t('net.deed.waits', { order }), button };
}
