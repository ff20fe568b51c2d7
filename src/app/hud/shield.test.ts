import { expect, test } from 'vitest';
import { MINUTE_MS } from '../../core/spans';
import { newHero } from '../../core/state/hero';
import { newCity } from '../../core/state/newcity';
import type { WarState } from '../../net/records/war';
import { incomingSiege } from '../../windows/selection/siegecard';
import type { GameUi } from '../gameui';
import { raiseShield, shieldButton, shutOut } from './shield';
import { renderSiegeCard, SiegeCard } from './siegecard';
import { drawnNotes, lord, NOW, raid } from './testhome';

test.each([
  ['of two the first takes more', [2000, 1e9], true],
  ['the second would take more, but finds the shield that the first one leaves', [1e9, 2000], false],
  ['both are much stronger', [1e9, 1e9], false],
  ['it will be beaten off', [100], false],
])(
  'a shield shines on a raid’s line and on its card where it saves more than it costs, or says that it doesn’t: %s',
  (_, powers, shines) => {
    const home = Object.assign(newCity(7), { treasury: 1e6 });
    home.incomeHist = [{ ...home.income, tax: 3000 }];
    for (let i = 0; i < 20; i++) home.heroes.push(newHero(home, 20));
    const marches = powers.map((pw, i) => ({ ...raid(i + 1, (i + 1) * 50_000), pw }));
    const war: WarState = { me: 1, now: NOW, marches };
    let card = '';
    const shown = { siegeCard: Object.assign(new SiegeCard(), { sgMet: 'm1' }), sgSlot: {} };
    const more = {
      ...shown,
      siege: incomingSiege(war, NOW),
      set: (_slot: unknown, html: string) => void (card = html),
    };
    const ui = { ...lord(home), war, ...more } as unknown as GameUi;
    ui.dangers.picked = { k: 'inm1', open: true };
    const line = drawnNotes(ui)[0]?.html ?? '';
    renderSiegeCard(ui, 'city');
    const gold = /class="btn sm gold" data-act="shieldUp"/;
    expect([line, card].map((html) => gold.test(html))).toEqual([shines, shines]);
    expect([line, card].map((html) => html.includes('costs more gold than it saves'))).toEqual([!shines, !shines]);
  },
);

test.each<[string, Partial<WarState>]>([
  [
    'a greater raid on another part of the city',
    { marches: [{ ...raid(2, 2 * MINUTE_MS), fromName: 'Bilal', pw: 2000 }] },
  ],
  ['a boss', { bossIn: { tier: 3, arrive: NOW + 2 * MINUTE_MS } }],
])('no shield is called dear on a small raid’s line that also turns away %s', (_, more) => {
  const home = Object.assign(newCity(7), { treasury: 1e6 });
  home.incomeHist = [{ ...home.income, tax: 3000 }];
  for (let i = 0; i < 20; i++) home.heroes.push(newHero(home, 20));
  const dear = [{}, more].map(({ marches = [], ...others }: Partial<WarState>) => {
    const small = { ...raid(1, MINUTE_MS), part: 'store', pw: 100 } as const;
    const ui = {
      ...lord(home),
      war: { me: 1, now: NOW, marches: [small, ...marches], ...others },
    } as unknown as GameUi;
    ui.dangers.picked = { k: 'inm1', open: true };
    const line = drawnNotes(ui, 'map').find(({ k }) => k === 'inm1');
    return line?.html.includes('costs more gold than it saves');
  });
  expect(dear).toEqual([true, false]);
});

test('the price of a shield stands while its button asks whether the press was meant', async () => {
  const home = Object.assign(newCity(7), { treasury: 1e6 });
  const war: WarState = { me: 1, now: NOW, marches: [raid(1, 50_000)] };
  const ui = { ...lord(home), war, flags: {} } as unknown as GameUi;
  const price = () => /data-cost="(\d+)"/.exec(shieldButton(ui, NOW, 0))?.[1];
  const read = price();
  await raiseShield(ui, '');
  home.incomeHist = [{ ...home.income, tax: 3000 }];
  expect(price()).toBe(read);
  ui.dangers.askedAt = Number.NEGATIVE_INFINITY;
  expect(Number(price())).toBeGreaterThan(Number(read));
});

test('in Raid Hour the shield’s button says so and names no price; after it, it asks and sells again', async () => {
  const home = Object.assign(newCity(7), { treasury: 1e6 });
  const war: WarState = { me: 1, now: NOW, marches: [raid(1, 50_000)], hour: { on: true, to: NOW + MINUTE_MS } };
  const ui = { ...lord(home), war, flags: {}, serverNow: () => NOW + MINUTE_MS } as unknown as GameUi;
  const [during, after] = [NOW, NOW + MINUTE_MS].map((now) => shieldButton(ui, now, 0));
  // The server may not have said yet that the hour is over.
  await raiseShield(ui, '');
  expect(shieldButton(ui, NOW + MINUTE_MS, 0)).toContain('class="sure"');
  expect(during).toMatch(/disabled.*Raid Hour/);
  expect(during).not.toContain('💰');
  expect(after).toContain('💰');
});

test('whoever besieges the lord whom he visits isn’t turned away by his own shield', () => {
  const [home, realm] = [newCity(7), newCity(8, 1)];
  home.realm = Object.assign(realm, { kk: { ...realm.kk, an: 1000, anBy: 'Zed' } });
  const shut = [null, 'Finn'].map((watching) =>
    shutOut({ ...lord(home), watching } as unknown as GameUi, NOW + 60 * MINUTE_MS, NOW, false),
  );
  expect(shut).toEqual([['Zed'], []]);
});
