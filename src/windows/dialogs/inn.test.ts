import { expect, test, vi } from 'vitest';
import { newHero } from '../../core/state/hero';
import { newCity } from '../../core/state/newcity';
import { innGiftPrice } from '../../game/town/inn';
import { stillUi } from '../testui';
import { addWindow } from '../windows';
import { InnWindow } from './inn';

const page = vi.hoisted(() => ({ html: '' }));
vi.mock('./frame', () => ({
  openModal() {},
  refreshModal(_: unknown, html: string) {
    page.html = html;
    return html;
  },
  closeModal() {},
}));

test('the open inn follows the treasury, and who travels on', () => {
  const city = newCity(5);
  const [guest, other] = [newHero(city, 1), newHero(city, 1)];
  Object.assign(city, { heroes: [], innQ: [guest, other], treasury: 0 });
  const ui = stillUi(city);
  addWindow(ui, 'inn', new InnWindow(ui));
  Object.defineProperty(ui, 'modalOpen', { value: true });
  Object.assign(ui, { modalBox: {} });
  const offers = (): number => {
    for (const window of ui.clocked) window.update?.(1.1);
    return [...page.html.matchAll(/<button[^>]*data-act="innGift"[^>]*>/g)].filter(([tag]) => !tag.includes('disabled'))
      .length;
  };
  ui.actions.get('innOpen')?.run('', {} as Element);
  const seen = [offers()];
  city.treasury = innGiftPrice(city, guest);
  seen.push(offers());
  city.innQ = [other];
  seen.push(offers());
  expect(seen).toEqual([0, 2, 1]);
});
