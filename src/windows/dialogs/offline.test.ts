import { expect, test, vi } from 'vitest';
import { t } from '../../core/i18n';
import { said } from '../../core/said';
import { newHero } from '../../core/state/hero';
import { line, pushLog } from '../../core/state/log';
import { newCity } from '../../core/state/newcity';
import type { City } from '../../core/types/city';
import type { OfflineReport } from '../../core/types/report';
import { openGains, reportGains } from '../../game/goals/daily';
import { lockSale, transferKept } from '../../game/heroes/transfer';
import { calledUntil } from '../../game/online/entry';
import { applyPvpResult } from '../../game/online/pvp';
import { raidReport } from '../../game/online/war';
import type { PvpResult } from '../../game/orders/args';
import {
  dispatchCommand,
  type GivenArgs,
  type OrderOutcome,
  type PlayerOrderName,
  packOrder,
} from '../../game/orders/commands';
import { offlineReportDaily } from '../../game/step/awaygold';
import { creditAbsence } from '../../net/ticks';
import { stillUi } from '../testui';
import type { Ui } from '../ui';
import { DailyWindow } from './daily';
import { homeNews } from './homenews';
import { InnWindow } from './inn';
import { comeHome, showOffline, tickRedo } from './offline';
import { showGifts } from './reward';

const shown = vi.hoisted(() => [] as string[]);
vi.mock('./frame', () => ({
  openModal: (_: unknown, html: string) => shown.push(html),
  refreshModal: (_: unknown, html: string) => shown.push(html),
  closeModal: ({ pxModal }: Ui) => pxModal?.closed?.(),
}));

test('the second payout comes by itself once its task is done, with no dialog open', () => {
  const city = newCity(3);
  dispatchCommand(city, 0, '_day', ['2024-01-01', false]);
  const absence = (treasury: number): OfflineReport => {
    const rest = { tax: 0, sales: 0, kills: 0, bosses: 0, levels: 0, built: 0, missions: 0, missionsOk: 0, items: 0 };
    const cities = [{ world: 0 as const, treasury, ...rest, upN: 0, ups: [] }];
    const report = { seconds: 7200, away: 7200, capped: false, cities };
    offlineReportDaily(city, report);
    return report;
  };
  absence(500);
  dispatchCommand(city, 0, 'dDouble', []);
  const report = absence(300);
  const ui = stillUi(city);
  // It leads to the day's quests as long as one of them can still be claimed.
  const leads = (got: 0 | 1): boolean => {
    const quests = city.daily?.quests?.map((quest) => ({ ...quest, got }));
    const shownTo = stillUi({ ...city, daily: { ...city.daily, quests } } as City);
    shownTo.pxSet = () => {};
    showOffline(shownTo, report);
    return shown.at(-1)?.includes('redoDaily') ?? false;
  };
  expect([leads(0), leads(1)]).toEqual([true, false]);
  ui.exec = <N extends PlayerOrderName>(w: 0 | 1, name: N, ...args: GivenArgs<N>) =>
    dispatchCommand(city, w, name, packOrder(name, args[0])) as OrderOutcome<N>;
  const { treasury } = city;
  tickRedo(ui);
  expect(city.treasury).toBe(treasury);
  city.missions.lordDone = 1;
  tickRedo(ui);
  tickRedo(ui);
  expect(city.treasury).toBe(treasury + 300);
  expect(ui.desk.list.map(({ text, weight }) => [text, weight])).toEqual([[expect.stringContaining('+300'), 300]]);
});

test.each([
  ['the old city', [300, 0], { hit: 0, text: expect.stringMatching(/\+300 gold\.$/) }],
  ['the new one', [0, 700], { hit: 1, text: expect.stringMatching(/\+700 gold\.$/) }],
  ['both', [300, 700], { text: expect.stringMatching(/\+1,?000 gold\. Old Realm \+300, New Realm \+700\.$/) }],
])('the second payout says whose treasury has it: %s', (_, g, news) => {
  const city = newCity(3);
  city.realm = newCity(4, 1);
  dispatchCommand(city, 0, '_day', ['2024-01-01', false]);
  Object.assign(city.daily ?? {}, { gain: [9, 0] });
  dispatchCommand(city, 0, 'dDouble', []);
  Object.assign(city.daily ?? {}, { redo: { g, n0: 0, until: city.time + 60 } });
  city.missions.lordDone = 1;
  const ui = stillUi(city);
  ui.exec = <N extends PlayerOrderName>(w: 0 | 1, name: N, ...args: GivenArgs<N>) =>
    dispatchCommand(city, w, name, packOrder(name, args[0])) as OrderOutcome<N>;
  tickRedo(ui);
  expect(ui.desk.list).toEqual([expect.objectContaining(news)]);
});

test.each([
  ['of the New Realm reads of them, also when the server tells of them late', true, [false, true]],
  ['who has no city there could do nothing about them', false, [false, false]],
])('battles to come stand in the report of the time away: a lord %s', (_, settled, told) => {
  const city = newCity(3);
  if (settled) city.realm = newCity(4, 1);
  const ui = stillUi(city);
  const fields: object[] = [];
  Object.assign(ui.windows, { pvp: { fields: () => fields, about: () => '' } });
  vi.spyOn(ui, 'modalOpen', 'get').mockReturnValue(true);
  Object.assign(ui, { modalBox: { querySelector: () => null } });
  ui.pxSet = (k, re) => void (ui.pxModal = { k, re });
  showOffline(ui, { seconds: 7200, away: 7200, capped: false, cities: [] });
  const names = (): boolean => shown.at(-1)?.includes('data-v="pvp:field:5"') ?? false;
  const before = names();
  const foe = { tag: 'ELM' };
  const at = ui.serverNow() + 3.6e6;
  // What the alliance's chat says of it.
  const go = { label: 'Give heroes', act: 'pvp', v: 'field' };
  ui.tell({ k: 'line 1 5', rank: 'word', text: 'War!', until: calledUntil(at, ui.serverNow()), go });
  fields.push({
    id: 5,
    kind: 'war',
    hill: -1,
    state: 'open',
    mine: 'b',
    a: foe,
    b: foe,
    my: [],
    at,
  });
  const drawn = shown.length;
  for (let i = 0; i < 3; i++) tickRedo(ui);
  expect([before, names()]).toEqual(told);
  expect(shown.at(-1)?.includes('[ELM] declared war on us: battle in')).toBe(settled);
  expect(shown.length - drawn).toBe(settled ? 1 : 0);
  // Whoever has read of it here isn't told again.
  expect(ui.desk.list).toHaveLength(settled ? 0 : 1);
});

test('a finished quest that lies there pays the time away once more, at one press of the report’s golden button', () => {
  const city = newCity(3);
  dispatchCommand(city, 0, '_day', ['2024-01-01', false]);
  const rest = { tax: 0, sales: 0, kills: 0, bosses: 0, levels: 0, built: 0, missions: 0, missionsOk: 0, items: 0 };
  const report: OfflineReport = { seconds: 7200, away: 7200, capped: false, cities: [] };
  report.cities.push({ world: 0, treasury: 300, ...rest, upN: 0, ups: [] });
  offlineReportDaily(city, report);
  dispatchCommand(city, 0, 'dDouble', []);
  offlineReportDaily(city, report);
  const ui = stillUi(city);
  ui.pxSet = () => {};
  ui.exec = <N extends PlayerOrderName>(w: 0 | 1, name: N, ...args: GivenArgs<N>) =>
    dispatchCommand(city, w, name, packOrder(name, args[0])) as OrderOutcome<N>;
  const golden = (): string | undefined => {
    showOffline(ui, report);
    return shown.at(-1)?.match(/class="btn gold" data-act="(\w+)"/)?.[1];
  };
  expect(golden()).not.toBe('dDoubleAll');
  for (const quest of city.daily?.quests ?? []) quest.goal = 0;
  expect(golden()).toBe('dDoubleAll');
  const told = vi.spyOn(ui, 'toast');
  const press = new DailyWindow(ui).actions['dDoubleAll'];
  if (typeof press === 'function') press('', {} as HTMLElement);
  expect(told.mock.lastCall?.[0]).toContain('300');
  expect(city.daily?.redo).toBeUndefined();
});

test('whoever is offered more than this time away has brought reads for which one that is', () => {
  const city = newCity(3);
  dispatchCommand(city, 0, '_day', ['2024-01-01', false]);
  const ui = stillUi(city);
  ui.pxSet = () => {};
  const rest = { tax: 0, sales: 0, kills: 0, bosses: 0, levels: 0, built: 0, missions: 0, missionsOk: 0, items: 0 };
  const asksFor = (treasury: number, day = '2024-01-01'): boolean => {
    dispatchCommand(city, 0, '_day', [day, false]);
    const report: OfflineReport = { seconds: 7200, away: 7200, capped: false, cities: [] };
    report.cities.push({ world: 0, treasury, ...rest, upN: 0, ups: [] });
    offlineReportDaily(city, report);
    showOffline(ui, report);
    return shown.at(-1)?.includes('an earlier time away') ?? false;
  };
  // What he hasn't taken is still there on the next day.
  expect([asksFor(300.4), asksFor(20), asksFor(20, '2024-01-02')]).toEqual([false, true, true]);
});

test('one slip says what all rewards and the doubled gold have brought, and how much of it lies in his other city', () => {
  const city = newCity(3);
  city.realm = newCity(4, 1);
  dispatchCommand(city, 0, '_day', ['2024-01-01', false]);
  Object.assign(city.daily ?? {}, { gain: [200, 7000] });
  const ui = stillUi(city);
  ui.exec = <N extends PlayerOrderName>(w: 0 | 1, name: N, ...args: GivenArgs<N>) =>
    dispatchCommand(city, w, name, packOrder(name, args[0])) as OrderOutcome<N>;
  const told = vi.spyOn(ui, 'toast');
  const press = new DailyWindow(ui).actions['dDoubleAll'];
  if (typeof press === 'function') press('', {} as HTMLElement);
  expect(told.mock.calls.map(([text]) => text)).toEqual([
    expect.stringMatching(/Doubled: \+7,?200 gold\. .*New Realm: \+7,?000\. .*rewards? claimed:$/),
  ]);
});

test('a night that he hasn’t read yet is told, and its gold offered, with the next time away', () => {
  const city = newCity(3);
  Object.assign(city.plots[1] ?? {}, { type: 'inn', level: 2 });
  dispatchCommand(city, 0, '_day', ['2024-01-01', false]);
  city.incomeHist = [{ ...city.income, tax: 1000 }];
  const ui = stillUi(city);
  city.desk = ui.desk;
  const gains = [8 * 3600, 600].map((seconds) => {
    const report = creditAbsence(city, seconds);
    comeHome(ui, report);
    city.time += 30;
    return reportGains(report)[0];
  });
  const [night, later] = gains as [number, number];
  expect(ui.desk.list.map(({ report }) => report?.away)).toEqual([8 * 3600 + 600]);
  expect([night > 0, openGains(city, null)[0]]).toEqual([true, night + later]);
});

test('small things that he saw happen in his cities before he left are no news of the night', () => {
  const city = newCity(3);
  Object.assign(city.plots[1] ?? {}, { type: 'inn', level: 2 });
  const ui = stillUi(city);
  ui.tell({ k: 'mission Ada 3', rank: 'word', w: 0, bad: true, text: 'Mission failed' });
  ui.tell({ k: 'thief', rank: 'word', w: 0, loss: true, text: 'A thief got away' });
  ui.tell({ k: 'spy 1', rank: 'word', text: 'Spy' });
  comeHome(ui, creditAbsence(city, 3600));
  expect(ui.desk.list.map(({ k }) => k)).toEqual(['thief', 'spy 1', expect.stringMatching('report')]);
});

test('raids by monsters are one line of the report for each city, with the gold of all', () => {
  const city = newCity(3);
  const ui = stillUi(city);
  ui.pxSet = () => {};
  const raid = (w: 0 | 1, weight: number) =>
    ({ k: `${w} ${weight}`, rank: 'word', w, raid: true, text: 'Raid', weight }) as const;
  const raids = [raid(0, 40), raid(1, 5), raid(0, 2), raid(1, 6), raid(1, 7)];
  showOffline(ui, creditAbsence(city, 60), false, [...raids, { k: 'inn', rank: 'word', text: 'Inn' }]);
  expect(shown.at(-1)).toMatch(/Inn.*>2<.*>42<.*New Realm: .*>3<.*>18</);
  expect(shown.at(-1)).not.toContain('>Raid<');
});

test('what friends have given and allies have helped is a line each, however often', () => {
  const city = newCity(3);
  const ui = stillUi(city);
  ui.pxSet = () => {};
  const sand = (n: number) => {
    const gift = { from: 'Ece', msg: '', relics: [], goods: { sand: 1 } };
    return { k: `gift ${n}`, rank: 'end', window: 'gifts', text: '', gift } as const;
  };
  const help = (n: number) => ({ k: `help ${n}`, rank: 'word', text: 'Bo helped', help: 90 }) as const;
  showOffline(ui, creditAbsence(city, 60), false, [sand(1), help(1), sand(2), help(2), sand(3)]);
  const [, story = ''] = shown.at(-1)?.split('class="story">').slice(-2) ?? [];
  expect(story.match(/<p>/g)).toHaveLength(2);
  expect(story).toMatch(/Ece: .*×3.*>2<.*3 min/);
});

test('in the New Realm the report, the Inn and a gift name the old city', () => {
  const home = newCity(3);
  home.innQ = [newHero(home, 12)];
  home.realm = newCity(4, 1);
  const report = creditAbsence(home, 60);
  const cities = report.cities.map((city) => ({ ...city, ...(city.world === 0 && { inn: 1, raids: 2, board: 3 }) }));
  const place = t('ui.top.toOldCity');
  const said = [home, home.realm].map((s) => {
    const ui = Object.assign(stillUi(home), { s, pxSet() {}, modalBox: {} });
    showOffline(ui, { ...report, cities });
    const tales = [
      t('ui.offline.taleInn', { n: 1 }),
      t('ui.offline.taleRaids', { n: 2, gold: 0 }),
      t('ui.offline.taleBoard', { n: 3 }),
    ].map((tale) => shown.at(-1)?.includes(`${place}: ${tale}`));
    new InnWindow(ui).win.open();
    const inn = shown.at(-1)?.includes(`<h2>${place}`);
    showGifts(ui, [{ w: 0, from: 'Ece', msg: '', relics: [], gold: 7 }]);
    return [...tales, inn, shown.at(-1)?.includes(`${place}: ${t('fr.gift.from', { name: 'Ece' })}`)];
  });
  expect(said).toEqual([Array(5).fill(false), Array(5).fill(true)]);
});

test('the report of two times away says nothing of what he did himself between them', () => {
  const city = newCity(3);
  Object.assign(city.plots[1] ?? {}, { type: 'inn', level: 2 });
  dispatchCommand(city, 0, '_day', ['2024-01-01', false]);
  const ui = stillUi(city);
  city.desk = ui.desk;
  const raid = (foe: string): void => pushLog(city, line('war.log.won', { foe }), 'good');
  for (const foe of ['Kara', 'Bo']) {
    const report = creditAbsence(city, 3600);
    raid(foe);
    comeHome(ui, report);
    city.time += 30;
    raid(`${foe} himself`);
    city.time += 30;
  }
  const [{ report } = {}] = ui.desk.list;
  const raids = report && homeNews(ui, report).flatMap(({ text }) => (text.includes('raid') ? text : []));
  expect(raids).toEqual(['Bo', 'Kara'].map((foe) => expect.stringMatching(new RegExp(`${foe}(?! himself)`))));
});

test('of many raids in a night he reads the dearest, and those first, and how his own one has ended', () => {
  const city = newCity(3);
  const report = creditAbsence(city, 3600);
  pushLog(city, line('war.log.lost', { foe: 'Kara' }), 'bad');
  for (const gold of [300, 900, 100, 500]) pushLog(city, line('war.log.raided', { foe: 'Bo', gold }), 'bad');
  const told = homeNews(stillUi(city), report);
  expect(told.map(({ gold }) => gold)).toEqual([900, 500, 300, 0]);
  expect(told.map(({ text }) => /1 more/.test(text))).toEqual([false, false, true, false]);
  expect(told.at(-1)?.text).toMatch(/Kara/);
});

test('he is asked for an answer only as long as somebody bids for his hero', () => {
  const city = newCity(3);
  const hero = newHero(city, 9);
  city.heroes.push(hero);
  const report = creditAbsence(city, 3600);
  hero.sale = { ask: 1, until: 2 };
  lockSale(city, hero.id, 7, 'Bo');
  const told = (): number => homeNews(stillUi(city), report).length;
  expect(told()).toBe(1);
  transferKept(city, hero.id, 7, 0);
  expect(told()).toBe(0);
});

test('loot that came home while he was away is told of, and nobody who came without', () => {
  const city = newCity(3);
  const report = creditAbsence(city, 3600);
  for (const [foe, gold] of Object.entries({ Bo: 0, Kara: 700 }))
    pushLog(city, line('war.log.back', { names: 'Ada', foe, gold }), 'info');
  const told = (): string[] => homeNews(stillUi(city), report).map(({ text }) => text);
  expect(told()).toEqual([expect.stringMatching(/Ada.*Kara.*700/)]);
  // Where the raid has ended in the same time, its end has named the gold.
  const raid = { trip: 1, fallen: [], lock: 0, won: true, foe: 'Kara', gold: 700, home: Date.now() };
  raidReport(city, { ...raid, bounced: false, sleep: false, moves: [] });
  expect(told()).toEqual([expect.stringMatching(/raid on Kara.*700.*lost$/)]);
  // What isn't home by the end of the report isn't in its account.
  raidReport(city, { ...raid, foe: 'Bo', gold: 900, bounced: false, sleep: false, moves: [] });
  expect(told()[0]).toMatch(/raid on Bo.*900.* · home at \d/);
});

test('a squad that has struck a boss of the map is told of, also when nobody of it came home', () => {
  const city = newCity(3);
  const report = creditAbsence(city, 3600);
  pushLog(city, line('wb.log.left', { foe: 'Toad', left: 45 }), 'info');
  pushLog(city, line('wb.log.fought', { foe: 'Toad', dmg: 420 }), 'info');
  pushLog(city, line('wb.log.left', { foe: 'Toad', left: 1 }), 'info');
  pushLog(city, line('wb.log.dead', { names: 'Ada' }), 'bad');
  pushLog(city, line('war.log.loot', { foe: 'Toad', gold: 380 }), 'good');
  const told = (): string[] => homeNews(stillUi(city), report).map(({ text }) => text);
  const blows = [expect.stringMatching(/Toad.*380/), expect.stringMatching(/420 damage to Toad/)];
  expect(told()).toEqual([expect.stringMatching(/Toad.* 1% of its health\.$/), ...blows]);
  // His second squad has felled it.
  pushLog(city, line('wb.log.killed', { foe: 'Toad', dmg: 9 }), 'good');
  expect(told()).toEqual([expect.stringMatching(/Toad has fallen/), ...blows]);
});

test('a raid night that took his gold and a dungeon’s end are told to whoever was away', () => {
  const city = newCity(3);
  city.realm = newCity(4, 1);
  const report = creditAbsence(city, 3600);
  pushLog(city.realm, line('rnight.log.fell', { k: 3, n: 20, gold: 700 }), 'bad');
  pushLog(city.realm, line('tz.log.fail', { icon: '', names: 'Ada', name: 'Forest', room: 7 }), 'bad');
  const told = homeNews(stillUi(city), report).map(({ text }) => text);
  expect(told).toEqual([expect.stringMatching(/wave 3.*700/), expect.stringMatching(/Forest.*camp 7/)]);
});

test('whose heroes have fought without him reads which city that has paid, and who is still wounded', () => {
  const city = newCity(3);
  city.realm = newCity(4, 1);
  const hero = newHero(city.realm, 5);
  city.realm.heroes.push(hero);
  const report = creditAbsence(city, 3600);
  const result = {
    k: 'hill',
    won: true,
    foe: 'Bo',
    hl: 1,
    mins: 60,
    fame: 20,
    honor: 40,
    win: [],
    ttl: [],
    hurt: [hero.id],
    until: Date.now() + 3_600_000,
    fight: 8,
  };
  applyPvpResult(city.realm, result as unknown as PvpResult);
  const told = (): string[] => homeNews(stillUi(city), report).map(({ text }) => text);
  expect(told()).toEqual([
    expect.stringMatching(/New Realm: .*is ours.*\+20 fame\. \+40 honor\./),
    expect.stringMatching(/New Realm: .*Wounded.*⏳.*(1h|59m)/),
  ]);
  // The battle itself can be watched.
  expect(homeNews(stillUi(city), report).map(({ go }) => go?.v)).toEqual(['8', undefined]);
  hero.hurt = undefined;
  // Another battle has wounded somebody else since.
  city.realm.heroes.push({ ...newHero(city.realm, 5), name: 'Zed', hurt: 9e12 });
  expect(told()).toHaveLength(1);
});

test('whoever has lost a hill while he was away reads when it can be taken back, as long as it can’t', () => {
  const city = newCity(3);
  city.realm = newCity(4, 1);
  const report = creditAbsence(city, 3600);
  const result = { k: 'hill', won: false, lost: true, foe: 'Bo', hl: 1, mins: 20, fame: 5, win: [], ttl: [], hurt: [] };
  const regain = 3_600_000;
  applyPvpResult(city.realm, { ...result, until: 0, regain } as PvpResult);
  const told = (now: number): string | undefined =>
    homeNews(Object.assign(stillUi(city), { serverNow: () => now }), report)[0]?.text;
  expect(told(0)).toMatch(/Bo took Eagle Hill from us\. Your reward: .*\+5 fame\. Protected until .* take it back\.$/);
  expect(told(regain)).toMatch(/\+5 fame\.$/);
});

test('a goal that was reached without him is named, with its city', () => {
  const city = newCity(3);
  city.realm = newCity(4, 1);
  Object.assign(city.realm.plots[0] ?? {}, { level: 2 });
  const report = creditAbsence(city, 3600);
  const [{ text } = {}] = homeNews(stillUi(city), report);
  expect(text).toMatch(/New Realm: .*Raise the Castle to level 2 .*300/);
});

test('no dearer prize takes the moon’s place, and all that a notice has paid stands in one line', () => {
  const city = newCity(3);
  city.realm = newCity(4, 1);
  const report = creditAbsence(city, 3600);
  for (const [why, gold] of Object.entries({ raceday: 9000, raceslot: 8000, racenight: 7000, moon: 0 })) {
    pushLog(
      city,
      line('prize.log', { icon: '', prize: '', why: said(`prize.${why}`, { n: 2 }), list: '', gold }),
      'good',
    );
  }
  pushLog(city, line('sim.log.wbLeft', { icon: '', boss: 'Bo', mood: 8 }), 'bad');
  for (const gold of [300, 500]) pushLog(city.realm, line('dig.log.go', { names: 'Ada', keep: '', gold }), 'hero');
  const told = homeNews(stillUi(city), report).map(({ text }) => text);
  expect(told).toEqual(
    [/moon/, /ranked #2/, /ranked #2/, /Bo left/, /2 times.*800/].map((text) => expect.stringMatching(text)),
  );
});

test.each([
  ['that he has doubled with the card still open', (city: City) => dispatchCommand(city, 0, 'dDouble', [])],
  ['of an age that ended before he read of it', (city: City) => dispatchCommand(city, 0, 'newAge', [true])],
])('gold %s isn’t on offer after the next time away', (_, then) => {
  const city = newCity(3);
  city.realm = newCity(4, 1);
  Object.assign(city.realm.plots[1] ?? {}, { type: 'spacetech', level: 3 });
  const ui = stillUi(city);
  city.desk = ui.desk;
  const goAway = (day: string): number => {
    Object.assign(city.plots[1] ?? {}, { type: 'inn', level: 2 });
    city.incomeHist = [{ ...city.income, tax: 1000 }];
    dispatchCommand(city, 0, '_day', [day, false]);
    const report = creditAbsence(city, 3600);
    comeHome(ui, report);
    city.time += 30;
    return reportGains(report)[0];
  };
  goAway('2024-01-01');
  expect(typeof then(city)).not.toBe('string');
  const later = goAway('2024-01-02');
  expect([later > 0, openGains(city, null)[0]]).toEqual([true, later]);
});

test('an inn that counted less than the time away is told, and what its next level would do', () => {
  const city = newCity(3);
  Object.assign(city.plots[1] ?? {}, { type: 'inn', level: 2 });
  city.time = 5000;
  dispatchCommand(city, 0, '_day', ['2024-01-01', false]);
  const report = creditAbsence(city, 4 * 3600);
  const ui = stillUi(city);
  ui.pxSet = () => {};
  showOffline(ui, report);
  expect(shown.at(-1)?.replaceAll('\u00a0', ' ')).toContain(
    'Without you the city works for at most 3 h 48 min, at 50% speed',
  );
  // No button leads to what the castle doesn't allow yet.
  expect(shown.at(-1)).not.toContain('data-v="focusPlot:1"');
  Object.assign(city.plots[0] ?? {}, { level: 3 });
  showOffline(ui, report);
  expect(shown.at(-1)).toContain('data-v="focusPlot:1"');
});
