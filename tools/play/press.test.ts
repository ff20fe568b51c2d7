import { beforeAll, expect, test, vi } from 'vitest';
import { linkRealm } from '../../src/core/formulas/formulas';
import { t } from '../../src/core/i18n';
import { citiesOf } from '../../src/core/state/city';
import { newHero } from '../../src/core/state/hero';
import { TOWER_TYPES } from '../../src/core/tables/tuning';
import type { City } from '../../src/core/types/city';
import { blankCube } from '../../src/game/cube/record';
import { refreshMissionBoard } from '../../src/game/missions/missions';
import { orderManner } from '../../src/game/orders/commands';
import { upgradeBlock } from '../../src/game/town/build';
import { call, callOp } from '../../src/net/api';
import type { Outcome } from '../../src/net/calls';
import { costly } from '../../src/windows/action';
import { agendaOf } from '../../src/windows/advice/agenda';
import { greaterWall } from '../../src/windows/advice/chores';
import { buildHere, ordinaryKinds, priced, raise, type Step, spotFor } from '../../src/windows/advice/steps';
import { closeModal, openModal } from '../../src/windows/dialogs/frame';
import { selTile } from '../../src/windows/kit/kit';
import { awaitAnswer, mayDropTyped, mayPay, notePress, onPress, stepInside } from '../../src/windows/press';
import { Page, panelsOf } from './page';
import { builtPair } from './pair';

/** Two taps of a finger that shakes, or is in a hurry. */
const TWICE_MS = 170;
/** What lies there has long been seen. */
const SEEN_MS = 2500;

/** A lord who can pay for everything, and more than once. */
let root: City;
beforeAll(() => {
  root = builtPair('911.5,1421.1');
  root.kup = { ...blankCube(1), pool: 9999, nis: 9999, best: 30, n: 9 };
  for (const city of citiesOf(root)) {
    const goods = Object.fromEntries(['tome', 'drum', 'ley', 'chest', 'orik', 'eter'].map((id) => [id, 500]));
    Object.assign(city, { treasury: 1e13, ocak: { n: 999, got: 999 }, goods });
    city.wall = { lv: 2, hp: 1e9, sec: [1] };
    refreshMissionBoard(city);
    if (city.plots[0]) city.plots[0].level = 10;
  }
});

test('what the advisor has on a button as its price is paid by that press, and no other takes gold', () => {
  const taken = [0, 1].flatMap((w) =>
    [...agendaOf(citiesOf(root)[w] ?? root).steps, greaterWall(citiesOf(root)[w] ?? root)].map((step) => {
      const { ui } = new Page(root, w === 0 ? 0 : 1);
      const { treasury } = ui.s;
      if (step) ui.act(step.way.act, step.way.v);
      return { key: step?.key, priced: step && /💰/.test(priced(step)), pays: ui.s.treasury < treasury };
    }),
  );
  expect(taken.filter((one) => one.priced !== one.pays)).toEqual([]);
  expect(new Set(taken.filter(({ pays }) => pays).map(({ key }) => key))).toEqual(new Set(['wallUp']));
});

test('where the way to a new building or a higher one ends, that is on offer, and can be pressed', () => {
  const missing: string[] = [];
  const offers = (w: 0 | 1, base: City, { way, label }: Step, action: string, value: string): void => {
    const page = new Page(base, w);
    page.ui.act(way.act, way.v);
    page.ui.windows.side.sideFull = true;
    page.draw();
    const found = page.buttons().find((one) => one.action === action && one.value === value);
    if (!found || found.grey) missing.push(`${w} ${label}`);
  };
  for (const w of [0, 1] as const) {
    const base = structuredClone(root);
    linkRealm(base);
    const city = citiesOf(base)[w] ?? base;
    for (const zone of city.zones) Object.assign(zone, { unlocked: true, bossKills: 9 });
    const kinds = [...ordinaryKinds(city), ...(w === 0 ? (['commons', 'warp'] as const) : TOWER_TYPES)];
    for (const [plot, { type }] of city.plots.entries())
      if (type && type !== 'home' && !upgradeBlock(city, plot))
        offers(w, base, raise(city, plot), 'upgrade', `${plot}`);
    for (const kind of kinds) {
      const bare = structuredClone(base);
      linkRealm(bare);
      const emptied = citiesOf(bare)[w] ?? bare;
      for (const site of emptied.plots) if (site.type === kind) Object.assign(site, { type: null, level: 0 });
      const plot = spotFor(emptied, kind);
      if (plot < 0) missing.push(`${w} ${kind}: nowhere`);
      else offers(w, bare, buildHere(emptied, plot, kind), 'build', `${plot}:${kind}`);
    }
  }
  expect(missing).toEqual([]);
});

/** Whoever taps on wants one more. */
const MORE = ['bounty', 'gift', 'useGood'];

test('whatever costs something: two quick taps pay once, but where each of them is counted', () => {
  const bought = new Set<string>();
  const twice = new Set<string>();
  const dearer: string[] = [];
  for (const { name, ordering, show } of panelsOf(root)) {
    for (const { action, place, textContent } of ordering) {
      const page = show();
      const { ui, orders } = page;
      const tap = (): number => {
        const before = ui.s.treasury;
        page.tap(place);
        return before - ui.s.treasury;
      };
      page.wait(SEEN_MS);
      const first = tap();
      const { length } = orders;
      page.wait(TWICE_MS);
      const second = tap();
      if (length > 0) bought.add(action);
      if (orders.slice(length).some((order) => orderManner(order.name).costs)) twice.add(action);
      if (second > Math.max(0, first)) dearer.push(`${name}: ${textContent}, then ${second}`);
    }
  }
  expect(dearer).toEqual([]);
  expect([...twice].sort()).toEqual(MORE);
  expect([...bought]).toEqual(expect.arrayContaining(['project', 'wonder', 'wallUp', 'moatUp', 'spikeUp', 'ptUp']));
});

test('whatever is pressed in passing takes nothing from the treasury, and gives no order that costs something', () => {
  const faults: string[] = [];
  new Page(root).wait(SEEN_MS);
  for (const { name, ordering, others, show } of panelsOf(root)) {
    for (const { action, place } of [...ordering, ...others]) {
      const page = show();
      const gold = citiesOf(page.home).map(({ treasury }) => treasury);
      page.tap(place);
      const poorer = citiesOf(page.home).some(({ treasury }, i) => treasury < (gold[i] ?? 0));
      const paid = page.orders.filter((order) => orderManner(order.name).costs).map((order) => order.name);
      if (poorer || paid.length > 0) faults.push(`${name}: ${action} ${paid}`);
    }
  }
  expect(faults).toEqual([]);
});

/** The walls as the lord sees them, and where their upgrade stands. */
function walls(): { page: Page; up: number } {
  const page = new Page(root);
  page.ui.select({ kind: 'wall', id: 0 });
  page.draw();
  page.wait(SEEN_MS);
  return { page, up: page.buttons().findIndex(({ action }) => action === 'wallUp') };
}

test.each([
  ['taps on without a pause', 400, 'tap', 1],
  ['reads each price', 650, 'tap', 3],
  ['presses Enter twice', TWICE_MS, 'enter', 1],
  ['presses Enter and reads', 650, 'enter', 3],
] as const)('whoever %s, every %i ms', (_, pause, way, levels) => {
  const { page, up } = walls();
  for (let n = 0; n < 3; n++) {
    page[way](up);
    page.wait(pause);
  }
  expect(page.home.wall?.lv).toBe(2 + levels);
});

test.each([
  [350, 20, [true, false, true]],
  [500, 20, [true, false, true]],
  [580, 20, [true, false, true]],
  // One picture a second.
  [2500, 1000, [true, true]],
])('whoever presses on every %i ms is heard once he could read the question, with a picture each %i ms', (...row) => {
  const [pause, frame, counted] = row;
  const page = new Page(root);
  page.frame = frame;
  const id = page.home.plots.findIndex(({ type }) => type === 'blacksmith');
  page.ui.select({ kind: 'plot', id });
  page.draw();
  page.wait(SEEN_MS);
  const place = page.buttons().findIndex(({ action }) => action === 'demolish');
  const presses = counted.map(() => {
    const heard = page.tap(place);
    page.wait(pause);
    return heard;
  });
  expect([presses, page.home.plots[id]?.type]).toEqual([counted, null]);
});

test('what his press has made dearer beside it is read before he pays, and he hears why he has to wait', () => {
  const page = new Page(root);
  Object.assign(page.ui, { leftOpen: true });
  page.ui.windows.manage.mtab = 'projects';
  page.draw();
  page.wait(SEEN_MS);
  const branch = (name: string): number => page.buttons().findIndex(({ value }) => value === `roads:${name}`);
  const presses = [page.tap(branch('a'))];
  for (const pause of [170, 300, 200]) {
    page.wait(pause);
    presses.push(page.tap(branch('b')));
  }
  expect(presses).toEqual([true, false, false, true]);
  expect(page.ui.told).toContain(t('ui.press.read'));
});

test('a price that comes with the answer of the server is read before it is paid, however late that is', async () => {
  const page = new Page(root);
  const { ui } = page;
  let level = 1;
  let answer = (): void => {};
  const run = (): void => awaitAnswer(new Promise<void>((come) => (answer = come)));
  ui.actions.set('keepUp', { run: costly(run) });
  const draw = (): void => openModal(ui, `<button data-act="keepUp">Level ${level}</button>`);
  const place = 1;
  draw();
  page.wait(SEEN_MS);
  // One at a time: the next press belongs to the next button.
  const first = page.tap(place);
  await new Promise((later) => setTimeout(later));
  page.wait(5000);
  const waits = page.tap(place);
  page.wait(3000);
  answer();
  await Promise.resolve();
  level++;
  draw();
  page.wait(100);
  const unread = page.tap(place);
  page.wait(700);
  expect([first, waits, unread, page.tap(place)]).toEqual([true, false, false, true]);
});

test('what is asked of the server leaves only with a press that was meant for it, and what is free with any', async () => {
  const page = new Page(root);
  const { ui } = page;
  const sent: (string | undefined)[] = [];
  vi.stubGlobal('fetch', async (url: string) => {
    sent.push(/\w+(?=\?n=)/.exec(url)?.[0]);
    return new Response('{}');
  });
  const answers: Promise<Outcome>[] = [];
  ui.actions.set('buy', { run: () => answers.push(call('gemSpend', { item: 'm50', w: 0 })) });
  ui.actions.set('add', { run: () => answers.push(callOp('friendsOp', 'add', { name: 'Ada' })) });
  page.wait(SEEN_MS);
  openModal(ui, '<button data-act="buy">Buy</button><button data-act="add">Add</button>');
  const early = [page.tap(1), page.tap(2)];
  expect(await Promise.all(answers)).toEqual([{ err: 'told' }, {}]);
  page.wait(SEEN_MS);
  const late = page.tap(1);
  await Promise.all(answers);
  expect([early, late, sent]).toEqual([[false, true], true, ['friendsOp', 'gemSpend']]);
});

test('one step back takes the way that is marked, but for one by which something would be paid', () => {
  const { ui } = new Page(root);
  let paid = 0;
  const steps = [() => {}, () => mayPay() && paid++].map((act) => {
    const press = onPress(ui.root, 'act', act);
    const way = Object.assign(new HTMLElement(), { getClientRects: () => [{}], click: () => press(way) });
    const box = { querySelectorAll: (of: string) => (of === '[data-back]' ? [way] : []) };
    return stepInside(box as unknown as HTMLElement);
  });
  expect([steps, paid]).toEqual([[true, false], 0]);
});

test.each([
  ['a name', { value: 'Bora', defaultValue: '', dataset: {} }, 2],
  ['a sum that the form has written back', { value: '4500', defaultValue: '4500', dataset: { typed: '' } }, 2],
  ['an empty form', { value: '', defaultValue: '', dataset: { typed: '' } }, 1],
  ['a price that was there before him', { value: '70', defaultValue: '70', dataset: {} }, 1],
  ['what is kept as a draft', { value: 'Rules', defaultValue: '', dataset: { draft: 'rules1' } }, 1],
])('%s: whoever leaves is asked once if it would be lost', (_, field, presses) => {
  const shown = { ...field, getClientRects: () => [{}] };
  const form = { querySelectorAll: () => [shown] } as unknown as HTMLElement;
  expect([mayDropTyped(form), mayDropTyped(form)]).toEqual([presses === 1, true]);
  // What he has gone on writing since is asked about anew.
  Object.assign(shown, { value: `${shown.value}0` });
  expect(mayDropTyped(form)).toBe('draft' in shown.dataset);
});

test('whoever goes on tapping where a question was answered buys once', () => {
  const page = new Page(root);
  const { ui } = page;
  let bought = 0;
  const tile = (): void =>
    void (ui.selbar.innerHTML = '<button data-act="x"></button><button data-act="writ">Writ</button>');
  ui.actions.set('writ', { run: () => openModal(ui, '<button data-act="spend" data-sure>Spend 50</button>') });
  ui.actions.set('spend', {
    run: costly(() => {
      bought++;
      closeModal(ui);
    }),
  });
  tile();
  page.wait(SEEN_MS);
  page.tap(1);
  page.wait(SEEN_MS);
  for (let n = 0; n < 14; n++) {
    page.tap(1);
    page.wait(500);
  }
  expect(bought).toBe(1);
});

test('of two applicants a double tap turns away only the one whose name he has read', () => {
  const page = new Page(root);
  const { ui } = page;
  const waiting = [11, 12];
  const draw = (): void =>
    openModal(ui, waiting.map((id) => `<button data-act="reject" data-v="${id}">✖</button>`).join(''));
  ui.actions.set('reject', {
    run: costly((id) => {
      waiting.splice(waiting.indexOf(Number(id)), 1);
      draw();
    }),
  });
  draw();
  page.wait(SEEN_MS);
  page.tap(1);
  page.wait(TWICE_MS);
  page.tap(1);
  expect(waiting).toEqual([12]);
});

test('a refusal is no purchase: whoever goes on pressing hears each time what he lacks', () => {
  const { page, up } = walls();
  page.home.treasury = 0;
  for (let n = 0; n < 4; n++) {
    page.tap(up);
    page.wait(400);
  }
  expect(page.ui.told).not.toContain(t('ui.press.paid'));
  expect(page.ui.told.length).toBeGreaterThan(2);
});

test('what is grey says at the first press what it lacks, also where it has only just come under the finger', () => {
  const page = new Page(root);
  const { ui } = page;
  const pressed = [true, false].map((off) => {
    let heard = 0;
    ui.actions.set('raise', { run: costly(() => heard++) });
    openModal(ui, '');
    page.wait(SEEN_MS);
    openModal(ui, selTile('raise', 7, '⬆️', 'Raise', 'gold', { off }));
    page.wait(TWICE_MS);
    page.tap(1);
    return heard;
  });
  expect(pressed).toEqual([1, 0]);
});

test('the other half of a double tap opens nothing that has come under the finger', () => {
  const page = new Page(root);
  const { ui } = page;
  const opened: string[] = [];
  const draw = (name: string): void => openModal(ui, `<button data-act="${name}">${name}</button>`);
  ui.actions.set('save', { run: costly(() => draw('choose')) });
  ui.actions.set('choose', { run: () => opened.push('choose') });
  draw('save');
  page.wait(SEEN_MS);
  page.tap(1);
  page.wait(TWICE_MS);
  page.tap(1);
  expect(opened).toEqual([]);
  page.wait(400);
  page.tap(1);
  expect(opened).toEqual(['choose']);
});

test('a price that has just risen isn’t paid, and whoever has taken his time for the press hears why', () => {
  const page = new Page(root);
  const { ui } = page;
  const told: string[] = [];
  ui.toast = (text) => void told.push(text);
  let built = 0;
  ui.actions.set('build', { run: costly(() => built++) });
  openModal(ui, '<button data-act="build">Build · 384K</button>');
  page.wait(SEEN_MS);
  openModal(ui, '<button data-act="build">Build · 420K</button>');
  page.wait(TWICE_MS);
  page.tap(1);
  expect([built, told]).toEqual([0, [t('ui.press.read')]]);
  page.wait(SEEN_MS);
  page.tap(1);
  expect(built).toBe(1);
});

test.each([
  [['54.9K', '55.4K', '55.1K', '55.3K', '55.6K'], 1],
  [['1M', '999K', '1M'], 1],
  [['9,990', '10K'], 1],
  [['999K', '1.2M'], 0],
])('a price that goes up and down by a little refuses no press, whatever its unit: %j', (prices, presses) => {
  const page = new Page(root);
  const { ui } = page;
  let paid = 0;
  ui.actions.set('arm', { run: costly(() => paid++) });
  for (const [i, price] of prices.entries()) {
    page.wait(i === prices.length - 1 ? SEEN_MS : 0);
    openModal(ui, `<button data-act="arm">Gold for gear · ${price}</button>`);
    page.wait(TWICE_MS);
  }
  page.tap(1);
  expect(paid).toBe(presses);
});

test('a question amid quick gifts is read before it is answered', () => {
  const page = new Page(root);
  const { ui } = page;
  let given = 0;
  const ask = (): void => openModal(ui, '<button data-act="give" data-sure>Give 900?</button>');
  ui.actions.set('give', {
    run: (_, button) => mayPay(true) && ((button as HTMLElement).dataset.sure === undefined ? ask() : given++),
  });
  openModal(ui, '<button data-act="give">Give 300</button>');
  page.wait(SEEN_MS);
  page.tap(1);
  page.wait(400);
  page.tap(1);
  expect(given).toBe(0);
  page.wait(700);
  page.tap(1);
  expect(given).toBe(1);
});

test.each([
  ['a flag has hung there for a while', 'banner', 2500, 'ash'],
  ['a flag has only just taken the place of another', 'banner', 120, 'elm'],
  ['a flag comes while the finger is down', 'banner', -1, 'elm'],
  ['the golden button has only just changed', 'qn', 120, 'elm'],
  ['the advisor’s list has only just changed', 'step', 120, 'elm'],
])('where buttons take turns a press is for the one that he has had before him: %s', (_, cls, ms, seen) => {
  const page = new Page(root);
  const { ui } = page;
  const watched: string[] = [];
  ui.actions.set('look', { run: (name) => watched.push(String(name)) });
  const hang = (name: string): void =>
    openModal(ui, `<button class="${cls}" data-act="look" data-v="${name}">👁️</button>`);
  hang('elm');
  page.wait(SEEN_MS);
  if (ms >= 0) hang('ash');
  page.wait(Math.max(0, ms));
  page.tap(1, () => ms < 0 && hang('ash'));
  expect(watched).toEqual([seen]);
});

test('a press for a flag counts, too, when one without a button has just taken its place', () => {
  const page = new Page(root);
  const watched: string[] = [];
  let hear = (_: object): void => {};
  const board = { addEventListener: (_: string, listener: typeof hear) => (hear = listener) };
  let answer = (): void => {};
  onPress(board as unknown as HTMLElement, 'act', (_, name) => {
    watched.push(name);
    awaitAnswer(new Promise<void>((settle) => (answer = settle)));
  });
  const words = Object.assign(new Element(), { closest: (of: string) => (of === '.banner' ? words : null) });
  const press = (): void => {
    const timeStamp = performance.now();
    notePress({ target: words, clientX: 50, clientY: 70, timeStamp } as unknown as PointerEvent);
    hear({ target: words });
  };
  // The third one comes while the server hasn't answered the first.
  for (const ms of [120, 2500, 120]) {
    openModal(page.ui, '<button class="banner" data-act="look" data-v="elm">👁️</button>');
    page.wait(SEEN_MS);
    openModal(page.ui, '<p>The elm is old.</p>');
    page.wait(ms);
    press();
  }
  answer();
  expect(watched).toEqual(['elm']);
});

test('who opens the list of heroes again finds those who have come since, each in his place', () => {
  const page = new Page(root);
  const { ui } = page;
  const open = (): string | undefined => {
    ui.act('tab', 'heroes');
    page.draw();
    return page.buttons().find(({ action }) => action === 'heroPick')?.value;
  };
  open();
  ui.closeLeft();
  const strongest = newHero(ui.s, 200);
  ui.s.heroes.push(strongest);
  expect(open()).toBe(String(strongest.id));
});
