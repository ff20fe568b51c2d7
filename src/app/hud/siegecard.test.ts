import { expect, test, vi } from 'vitest';
import { MINUTE_MS } from '../../core/spans';
import { newCity } from '../../core/state/newcity';
import type { WarState } from '../../net/records/war';
import { buttonOf } from '../../windows/action';
import { incomingSiege } from '../../windows/selection/siegecard';
import { frameActions } from '../actions/frame';
import type { GameUi } from '../gameui';
import { Dangers } from './dangers';
import { EventCard } from './eventcard';
import { cityNotes } from './notes';
import { renderSiegeCard, SiegeCard } from './siegecard';
import { lord, NOW, raid } from './testhome';

test.each([
  ['nobody knows how strong they are', undefined, true],
  ['he holds without it', 0.1, false],
  ['it may save him', 1, true],
  ['he is beaten all the same', 9, false],
])('the folded card of a raid has a button that calls to the wall where that helps: %s', (_, times, helps) => {
  const home = newCity(7);
  const march = { ...raid(1, 90_000), n: 8 };
  const read = (pw?: number) => {
    const war: WarState = { me: 1, now: NOW, marches: [{ ...march, ...(pw && { pw }) }] };
    const siegeCard = Object.assign(new SiegeCard(), { sgMet: 'm1', sgShut: new Set(['m1']) });
    let shown = '';
    const more = { siegeCard, sgSlot: {}, set: (__: unknown, html: string) => void (shown = html) };
    const ui = { ...lord(home), war, siege: incomingSiege(war, NOW), ...more } as unknown as GameUi;
    cityNotes(ui);
    renderSiegeCard(ui, 'city');
    return { shown, call: ui.dangers.odds.get('m1')?.call };
  };
  const equal = 1e6 / (read(1e6).call?.called ?? 1);
  expect(read(times && times * equal).shown.includes('data-act="sgMuster"')).toBe(helps);
});

test('the card of a raid hangs over the city alone, offers a shield, and a call to the wall where only the bell has rung', () => {
  const home = newCity(7);
  const war: WarState = { me: 1, now: NOW, marches: [raid(1, 50_000)] };
  // He has met it already: it comes unfolded.
  const siegeCard = Object.assign(new SiegeCard(), { sgMet: 'm1' });
  let shown = '';
  const more = { siegeCard, sgSlot: {}, set: (_: unknown, html: string) => void (shown = html) };
  const ui = { ...lord(home), war, siege: incomingSiege(war, NOW), ...more } as unknown as GameUi;
  cityNotes(ui);
  const reads = (): boolean[] => ['shieldUp', 'muster', 'musterOff'].map((act) => shown.includes(`data-act="${act}"`));
  renderSiegeCard(ui, 'city');
  expect(reads()).toEqual([true, true, false]);
  home.muster = home.time + 60;
  home.log = [{ t: 0, k: 'war.log.bell', msg: '', kind: 'info' }];
  renderSiegeCard(ui, 'city');
  expect(reads()).toEqual([true, true, false]);
  home.log.push({ t: 1, k: 'war.log.muster', msg: '', kind: 'info' });
  renderSiegeCard(ui, 'city');
  expect(reads()).toEqual([true, false, true]);
  // Those who have been called for an earlier raid go before this one comes.
  home.muster = home.time + 40;
  renderSiegeCard(ui, 'city');
  expect(reads()).toEqual([true, true, false]);
  // A boss strikes before it, and ends the call that still lasts.
  home.muster = home.time + 60;
  ui.war = { ...war, bossIn: { tier: 1, arrive: NOW + 20_000 } };
  renderSiegeCard(ui, 'city');
  expect([...reads(), shown.includes('call again then')]).toEqual([true, false, true, true]);
  renderSiegeCard(ui, 'window');
  expect(shown).toBe('');
});

test.each([
  ['stand open where those for the one before it did', false],
  ['stay folded where he had folded those', true],
])('on a phone the orders for the next raid %s', (_, folded) => {
  vi.stubGlobal('innerWidth', 844);
  vi.stubGlobal('innerHeight', 390);
  const siegeCard = Object.assign(new SiegeCard(), { sgMet: 'm1' });
  if (folded) siegeCard.sgShut.add('m1');
  const slot = { siegeCard, sgSlot: {}, set() {} };
  for (const i of [1, 2]) {
    const war: WarState = { me: 1, now: NOW, marches: [raid(i, 50_000)] };
    const ui = { ...lord(newCity(7)), war, siege: incomingSiege(war, NOW), ...slot } as unknown as GameUi;
    renderSiegeCard(ui, 'city');
  }
  expect(siegeCard.sgShut.has('m2')).toBe(folded);
  vi.unstubAllGlobals();
});

test('who folds the card of a raid whose flag he had unfolded has that of the next one folded, too', () => {
  const ui = { ...lord(newCity(7)), siege: { id: 'm1' }, siegeCard: new SiegeCard() } as unknown as GameUi;
  ui.dangers.picked = { k: 'inm1', open: true };
  buttonOf(frameActions['sgOpen'] ?? (() => {})).run(ui, '', {} as Element);
  Object.assign(ui, { siege: null, war: { me: 1, now: NOW, marches: [raid(2, 4 * MINUTE_MS)] } });
  cityNotes(ui, 'city');
  expect(ui.dangers.picked.open).toBe(false);
});

test('on a phone the orders for the defence, those for another danger and the choices of an event are never unfolded together', () => {
  vi.stubGlobal('innerWidth', 844);
  vi.stubGlobal('innerHeight', 390);
  const [siegeCard, eventCard] = [new SiegeCard(), new EventCard()];
  const dangers = new Dangers();
  const more = { siegeCard, eventCard, dangers, flags: {}, onScreen: {} };
  const ui = { siege: { id: 'm1' }, s: { cityEvent: { id: 'plague' } }, select() {}, ...more };
  const unfolded = ['evOpen', 'sgOpen', 'danger inm2:1', 'sgOpen', 'sgLook', 'evOpen', 'danger inm2:1', 'evOpen'].map(
    (press) => {
      const [act = '', value = ''] = press.split(' ');
      buttonOf(frameActions[act] ?? (() => {})).run(ui as unknown as GameUi, value, {} as Element);
      return [!siegeCard.sgShut.has('m1') && 'raid', dangers.picked.open && 'danger', eventCard.evOpen].filter(Boolean);
    },
  );
  expect(unfolded).toEqual([['plague'], ['raid'], ['danger'], ['raid'], [], ['plague'], ['danger'], ['plague']]);
  vi.unstubAllGlobals();
});
