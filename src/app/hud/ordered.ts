import { esc } from '../../core/esc';
import { t } from '../../core/i18n';
import type { Outcome } from '../../net/calls';
import { askOn, deeds, silentOrder, type Waiting } from '../../net/deeds';
import { refusalOr } from '../../windows/kit/refusals';
import { awaitAnswer, mayPay } from '../../windows/press';
import type { GameUi } from '../gameui';

/** What the lord has ordered of the server: he hears of it wherever he is by then, and can take it back while it waits. */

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

/** Orders belong to the press in which they are given; others the page gives by itself. */
function notePresses(): void {
  let pressed: { readonly words: string; readonly price: number | undefined } | undefined;
  const note = ({ target }: Event): void => {
    pressed = { words: wordsOn(target), price: priceOn(target) };
    setTimeout(() => {
      pressed = undefined;
    });
  };
  for (const kind of ['click', 'keydown'] as const) addEventListener(kind, note, { capture: true });
  deeds.words = () => pressed?.words;
  deeds.price = () => pressed?.price;
}

export function followOrders(ui: GameUi): void {
  notePresses();
  deeds.mayPay = mayPay;
  deeds.begun = awaitAnswer;
  deeds.silent = () => {
    ui.dirty = true;
  };
  deeds.tooLate = () => ui.toast(t('net.deed.tooLate'));
  const tell = ({ err }: Outcome, order: string): void => {
    if (err === 'silent') ui.toast(t('net.deed.unknown', { order }), 'err');
    else if (err) ui.toast(refusalOr(err, 'net.deed.refused'), 'err');
    else ui.toast(t('net.deed.done'), 'ok');
  };
  for (const { answer, deed } of askOn()) void answer.then((outcome) => tell(outcome, wordsOf(deed)));
}

const wordsOf = ({ words }: Waiting['deed']): string => words || t('net.deed.order');

/** The newest order that has waited for some seconds, with its way back. */
export function orderFlag(): { readonly text: string; readonly button: string } | null {
  const deed = silentOrder()?.deed;
  if (!deed) return null;
  const order = esc(wordsOf(deed));
  if (deed.back) return { text: t('net.deed.backing', { order }), button: '' };
  const button = `<button class="btn sm" data-act="takeBack" data-v="${deed.number}">${t('net.deed.back')}</button>`;
  return { text: t('net.deed.waits', { order }), button };
}
