import { beforeEach, describe, expect, it } from 'vitest';
import { dayTime } from '../../core/calendar';
import { t } from '../../core/i18n';
import { PORTAL_PLOT } from '../../core/map/layout';
import { HOUR_S, MINUTE_MS } from '../../core/spans';
import { newCity } from '../../core/state/newcity';
import { RELICS } from '../../core/tables/relics';
import type { City, DailyRecord, Reward } from '../../core/types/city';
import type { OfflineReport } from '../../core/types/report';
import { newDesk, putDown } from '../news/desk';
import { dispatchCommand } from '../orders/commands';
import { offlineReportDaily, redoAway, redoOffer } from '../step/awaygold';
import { tellTime } from '../step/clock';
import { minuteTick } from '../step/minute';
import { dailyReadyCount, freezesUsed, SPIN_WHEEL } from './daily';
import {
  dailyQuestProgress,
  discountQuestProgress,
  paceQuestDiscount,
  pickDailyQuests,
  pickWeeklyQuests,
  refreshQuestBases,
} from './quests';
import { grantReward, scaleReward } from './rewards';

/** A Monday. */
const MONDAY = 1;
const day = (n: number): string => `2024-01-${String(n).padStart(2, '0')}`;

let root: City;
const run = (name: string, ...args: unknown[]) => dispatchCommand(root, 0, name, args);
const daily = (): DailyRecord => root.daily ?? {};
const goldOf = (minutes: number) => scaleReward(root, { gold: minutes }).gold ?? 0;
beforeEach(() => {
  root = newCity(3);
  run('_day', day(MONDAY), false);
});

function finishQuests(): void {
  for (const quest of daily().quests ?? []) quest.base -= quest.goal;
}

describe('login streak', () => {
  it.each([
    // days away, freezes, then streak, freezes left, days covered
    [1, 0, 8, 0, 0],
    [2, 0, 8, 0, 0],
    [3, 0, 1, 0, 0],
    [3, 1, 8, 0, 1],
    [4, 2, 8, 0, 2],
    [5, 2, 1, 2, 0],
  ])('after %d days with %d freezes goes on at %d', (away, freeze, streak, left, used) => {
    run('dLogin');
    Object.assign(daily(), { streak: 7, freeze });
    // Every day may pass with nobody there, or all at once.
    const passing = structuredClone(root);
    for (let n = 1; n <= away; n++) dispatchCommand(passing, 0, '_day', [day(MONDAY + n), false]);
    run('_day', day(MONDAY + away), false);
    for (const city of [root, passing]) {
      dispatchCommand(city, 0, 'dLogin', []);
      expect(city.daily).toMatchObject({ streak, freeze: left });
      expect(freezesUsed(city)).toBe(used);
    }
  });

  it('mends with a quest and then goes on where it broke', () => {
    run('dLogin');
    daily().streak = 7;
    run('_day', day(9), false);
    expect(daily()).toMatchObject({ streak: 0, rest: { n: 7 } });
    finishQuests();
    expect(run('dQuest', 0)).toMatchObject({ restored: 7 });
    expect(run('dQuest', 1)).not.toHaveProperty('restored');
    run('dLogin');
    expect(daily().streak).toBe(8);
    run('_day', day(10), false);
    expect(daily().rest).toBeUndefined();
  });

  it('mends just as well after the login of that day, and skips no day of the calendar', () => {
    run('dLogin');
    daily().streak = 13;
    run('_day', day(9), false);
    run('dLogin');
    finishQuests();
    expect(run('dQuest', 0)).toMatchObject({ restored: 13 });
    run('_day', day(10), false);
    expect(run('dLogin')).toMatchObject({ h6: 1, chest: 1 });
    expect(daily().streak).toBe(14);
  });
});

it('opens the second pack after two hours of play or an hour away', () => {
  expect(run('dPack')).toBe(t('daily.err.claimed'));
  expect(run('dPack2')).toBe(t('daily.err.pack2Wait', { min: 120 }));
  root.time += 7200;
  expect(run('dPack2')).toEqual({ h1: 1 });
  run('_day', day(2), false);
  expect(run('dPack2')).toBe(t('daily.err.noPack2'));
  expect(run('dPack')).toEqual({ h6: 1 });
  offlineReportDaily(root, report(0, HOUR_S));
  expect(run('dPack2')).toEqual({ h1: 1 });
});

it('asks for weekly quests from the second day on, fewer late in the week', () => {
  const least: Readonly<Record<string, number>> = { kills: 50, bosses: 2, tax: 300, build: 2, missions: 2, arena: 1 };
  root.plots[0] = { type: 'townhall', level: 10, revenue: 0, builtAt: 0 };
  expect(daily().week).toBeUndefined();
  for (const [date, times] of [
    [6, 2],
    [8, 5],
    [17, 5],
  ] as const) {
    run('_day', day(date), false);
    const quests = daily().week?.quests ?? [];
    expect(quests).toHaveLength(3);
    for (const { id, goal } of quests) expect([id, goal]).toEqual([id, (least[id] ?? 0) * times]);
  }
  expect(daily().week?.key).toBe(day(15));
});

it('gives every lord the same quests, and one more of the hunt where the town has none', () => {
  const other = newCity(99);
  dispatchCommand(other, 0, '_day', [day(MONDAY), false]);
  const ids = (city: City) => city.daily?.quests?.map(({ id }) => id);
  expect(ids(other)).toEqual(ids(root));
  // Heroes raise their homes themselves.
  for (const plot of other.plots.slice(1, 30)) Object.assign(plot, { type: 'home', level: 1 });
  for (const plot of other.plots.slice(30)) Object.assign(plot, { type: 'house', level: 99 });
  dispatchCommand(other, 0, '_day', [day(2), false]);
  for (const id of ids(other)?.slice(0, 2) ?? []) expect(['kills', 'bosses', 'tax']).toContain(id);
});

it('asks for no more buildings than can be finished while the castle waits for a boss', () => {
  for (const plot of root.plots) Object.assign(plot, { type: 'house', level: 3 });
  Object.assign(root.plots[0] ?? {}, { type: 'townhall', level: 3 });
  const asked = (): boolean => {
    const days = Array.from({ length: 12 }, (_, i) => pickDailyQuests(root, day(i + 1)));
    return days.flat().some(({ id }) => id === 'build');
  };
  expect(asked()).toBe(false);
  // The New Realm's gate is never raised.
  root.realm = newCity(4, 1);
  for (const plot of root.realm.plots) Object.assign(plot, { type: 'house', level: 3 });
  Object.assign(root.realm.plots[0] ?? {}, { type: 'townhall', level: 10 });
  Object.assign(root.realm.plots[PORTAL_PLOT] ?? {}, { type: 'warp', level: 1 });
  expect(asked()).toBe(false);
  delete root.realm;
  Object.assign(root.plots[1] ?? {}, { level: 1 });
  expect(asked()).toBe(true);
  const weeks = Array.from({ length: 12 }, (_, i) => pickWeeklyQuests(root, `${i}`, 5));
  expect(weeks.flat().some(({ id }) => id === 'build')).toBe(false);
});

it('pays quests, their chest and the wheel once a day', () => {
  expect(run('dQuest', 0)).toBe(t('daily.err.notDone'));
  expect(run('dQuest', 3)).toBe(t('daily.err.noQuest'));
  expect(run('dChest')).toBe(t('daily.err.notDone'));
  finishQuests();
  const waiting = dailyReadyCount(root);
  const before = root.treasury;
  for (const i of [0, 1, 2]) expect(run('dQuest', i)).toEqual({ gold: goldOf(20) });
  expect(root.treasury).toBe(before + 3 * goldOf(20));
  expect(dailyReadyCount(root)).toBe(waiting - 3 + 1);
  expect(run('dChest')).toMatchObject({ h1: 1, ni: 2, goods: { sand: 2 } });
  expect(run('dSpin')).toMatchObject({ idx: expect.any(Number), got: daily().wr });
  for (const [name, key] of [
    ['dQuest', 'claimed'],
    ['dChest', 'claimed'],
    ['dSpin', 'spun'],
  ]) {
    expect(run(name ?? '', 0)).toBe(t(`daily.err.${key}`));
  }
});

it('what chance has shown stays, however far the city’s own has gone when the order is lived again', () => {
  finishQuests();
  const shown = (rng: number, site: City['site']): unknown[] => {
    const city = { ...structuredClone(root), rng, ...(site && { site }) };
    const turn = (name: string, ...args: unknown[]) => dispatchCommand(city, 0, name, args);
    const paid = (kind: string, cost: number) => turn('_gem', 1, kind, 0, cost);
    return [turn('dChest'), turn('dSpin'), paid('spin', 20), paid('spin', 20), paid('reroll', 10), city.daily?.quests];
  };
  const site = { x: 412, y: 300 };
  const first = shown(1, site);
  for (const rng of [2, 77, -5e8]) expect(shown(rng, site)).toEqual(first);
  // Every lord has a luck of his own, and by and by all that the wheel can give.
  const wheels = Array.from({ length: 200 }, (_, x) => (shown(1, { x, y: 300 })[1] as { idx: number }).idx);
  expect(new Set(wheels).size).toBe(SPIN_WHEEL.length);
});

it('pays for a quest what it was worth when it was done, however late it is claimed', () => {
  const earning = (tax: number): void => {
    root.incomeHist = [{ tax, shop: 0, service: 0, spent: 0, upkeep: 0 }];
  };
  root.time = 7200;
  earning(100);
  finishQuests();
  minuteTick(root, 60);
  const [worth] = daily().quests?.[0]?.worth ?? [0];
  expect(worth).toBeGreaterThan(6);
  earning(9000);
  minuteTick(root, 60);
  expect(run('dQuest', 0)).toEqual({ gold: Math.round(20 * worth) });
});

it('pays the login where it was worth more in the morning, whichever city earns more by now', () => {
  const realm = newCity(4, 1);
  root.realm = realm;
  daily().worth = [900, 1000];
  root.incomeHist = [{ tax: 9000, shop: 0, service: 0, spent: 0, upkeep: 0 }];
  root.time = 7200;
  const { treasury } = realm;
  expect(run('dLogin')).toEqual({ gold: 20_000 });
  expect(realm.treasury).toBe(treasury + 20_000);
});

it('keeps what a quest was worth that is claimed within the minute in which it was done', () => {
  finishQuests();
  const paid = run('dQuest', 0);
  const [worth = 0] = daily().quests?.[0]?.worth ?? [];
  expect(paid).toEqual({ gold: 20 * worth });
});

it.each([
  ['the first minutes of a city to one that has nothing', 0, 0, 0, 1350],
  ['a few minutes of its income to a city of a quarter of an hour', 0, 900, 600, 3375],
  ['all of it to one that has found its feet', 0, 7200, 600, 27_000],
  ['all of it to a New Realm from the first', 1, 0, 600, 27_000],
] as const)('of three quarters of an hour gives %s', (_, world, time, tax, gold) => {
  const city = newCity(3, world);
  city.time = time;
  city.incomeHist = [{ tax, shop: 0, service: 0, spent: 0, upkeep: 0 }];
  expect(scaleReward(city, { gold: 45 })).toEqual({ gold });
});

it('counts only what was built while nobody played', () => {
  daily().quests = ['kills', 'build'].map((id) => ({ id, goal: 9, base: 0 }));
  root.totals.kills = 5;
  const discount = discountQuestProgress(root);
  root.totals.kills = 50;
  discount();
  expect(daily().quests?.map(({ base }) => base)).toEqual([45, 0]);
});

it('keeps what was built for a quest when a building is torn down', () => {
  Object.assign(root.plots[1] ?? {}, { type: 'tavern', level: 7 });
  daily().quests = [{ id: 'build', goal: 2, base: 6 }];
  const before = dailyQuestProgress(root, 0);
  run('demolish', 1);
  expect(root.plots[1]?.type).toBeNull();
  expect([before, dailyQuestProgress(root, 0)]).toEqual([2, 2]);
});

it('counts a fast game in real minutes, and a new week once from where it stands', () => {
  daily().quests = ['kills', 'build'].map((id) => ({ id, goal: 9, base: 0 }));
  daily().week = { key: '2026-01-05', quests: [{ id: 'kills', goal: 9, base: 0 }], fresh: 1 };
  root.totals.kills = 0;
  const discount = paceQuestDiscount(root, 4);
  root.totals.kills = 40;
  discount?.();
  expect(daily().quests?.[0]?.base).toBe(30);
  expect([refreshQuestBases(root, false), refreshQuestBases(root, false)]).toEqual([true, false]);
  expect([daily().quests?.[0]?.base, daily().week?.quests[0]?.base]).toEqual([30, 40]);
});

describe('a reward', () => {
  const fullRelics = () => {
    for (const { id, max } of RELICS) root.relics[id] = max;
  };
  const armed = () => {
    for (const hero of root.heroes) hero.weapon = 5;
  };
  it.each<[string, Reward, () => void, () => Reward]>([
    ['relic becomes gold', { relic: 1 }, fullRelics, () => ({ gold: goldOf(120) })],
    ['freeze becomes gold', { freeze: 2 }, () => (daily().freeze = 1), () => ({ freeze: 1, gold: goldOf(30) })],
    ['chest becomes goods', { chest: 1 }, armed, () => ({ ni: 2, sh: 5, goods: { ley: 2 } })],
    ['speed-up too many becomes a shard', { h1: 3 }, () => (daily().inv = { h1: 19 }), () => ({ h1: 1, sh: 2 })],
    [
      'row of shards becomes a crystal',
      { sh: 4 },
      () => {
        fullRelics();
        daily().sh = 7;
      },
      () => ({ sh: 4, goods: { ley: 1 } }),
    ],
  ])('that nobody can use: a %s', (_, reward, prepare, granted) => {
    prepare();
    const { treasury } = root;
    const got = grantReward(root, root, reward, 'why');
    expect(got).toEqual(granted());
    expect(root.treasury).toBe(treasury + (got.gold ?? 0));
    expect(root.goods['ley'] ?? 0).toBe(got.goods?.['ley'] ?? 0);
  });

  it('of a relic raises one that is not complete', () => {
    fullRelics();
    root.relics['tome'] = 2;
    expect(grantReward(root, root, { relic: 1 }, 'why')).toEqual({ relic: 'tome' });
    expect(root.relics['tome']).toBe(3);
  });

  it('of a relic brings trophies, too, once all else is complete, but the last of each only its boss leaves', () => {
    const trophies = RELICS.filter(({ trophy }) => trophy);
    while (trophies.every(({ id }) => !root.relics[id]))
      expect(grantReward(root, root, { relic: 1 }, 'why').relic).toBeDefined();
    for (const { id, max, trophy } of RELICS) if (!trophy) expect(root.relics[id]).toBe(max);
    while (grantReward(root, root, { relic: 1 }, 'why').relic);
    for (const { id, max } of trophies) expect(root.relics[id]).toBe(max - 1);
  });
});

function report(treasury: number, away = 7200): OfflineReport {
  const rest = { tax: 0, sales: 0, kills: 0, bosses: 0, levels: 0, built: 0, missions: 0, missionsOk: 0, items: 0 };
  return { seconds: away, away, capped: false, cities: [{ world: 0, treasury, ...rest, upN: 0, ups: [] }] };
}

it('doubles the gold of an absence once, on whatever device and day', () => {
  const first = report(500);
  offlineReportDaily(root, first);
  // Ten minutes away take no night's gold from him.
  offlineReportDaily(root, report(20, 600));
  const { treasury } = root;
  // The other device has no report of its own, or an older one.
  expect(dispatchCommand(root, 0, 'dDouble', [], report(9_000))).toBe(500);
  expect(root.treasury).toBe(treasury + 500);
  expect(dispatchCommand(root, 0, 'dDouble', [], first)).toBe(t('daily.err.doubled'));
  run('_day', day(2), false);
  expect(dispatchCommand(root, 0, 'dDouble', [], first)).toBe(t('daily.err.doubled'));
});

it('pays an absence once more for a task done in time', () => {
  offlineReportDaily(root, report(500));
  run('dDouble');
  expect(run('dRedo')).toBe(t('daily.err.noRedo'));
  for (const [wait, answer] of [
    [0, 300],
    [1801, t('daily.err.redoLate')],
    [0, 300],
    [0, t('daily.err.noRedo')],
  ] as const) {
    offlineReportDaily(root, report(300));
    // He has been promised half an hour, also if his phone sleeps for ten minutes of it.
    offlineReportDaily(root, report(20, 600));
    if (typeof answer === 'number') expect(run('dRedo')).toBe(t('daily.err.redoTask'));
    root.missions.lordDone = (root.missions.lordDone ?? 0) + 1;
    root.time += wait;
    expect(run('dRedo')).toBe(answer);
  }
});

it('pays two times away that he reads of together once more as one, and not again tomorrow', () => {
  const since = (from: number, { cities, ...rest }: OfflineReport): OfflineReport => ({
    ...rest,
    cities: cities.map((city) => ({ ...city, since: from })),
  });
  offlineReportDaily(root, report(500));
  run('dDouble');
  const night = since(0, report(300));
  offlineReportDaily(root, night);
  root.desk = newDesk();
  putDown(root.desk, { k: 'home', rank: 'home', text: '', report: night }, 0);
  offlineReportDaily(root, since(7200, report(20, 600)));
  root.missions.lordDone = (root.missions.lordDone ?? 0) + 1;
  expect(run('dRedo')).toBe(320);
  run('_day', day(2), false);
  expect(run('dDouble')).toBe(t('daily.err.doubled'));
});

it('pays it also when the lord has left before his team was home', () => {
  const mission = {
    id: 1,
    kind: 'bounty',
    ti: 0,
    zone: 0,
    level: 1,
    dur: 60,
    prize: 0,
    pay: 0,
    expire: 0,
    heroes: [],
  };
  for (const [end, paid] of [
    [100, 300],
    [1900, 0],
  ] as const) {
    run('_day', day(2 + end / 100), false);
    offlineReportDaily(root, report(500));
    run('dDouble');
    offlineReportDaily(root, report(300));
    root.missions.list = [{ ...mission, out: true, lord: true, end: root.time + end }];
    const pay = redoAway(root);
    root.time += 5000;
    root.missions.list = [];
    root.missions.lordDone = (root.missions.lordDone ?? 0) + 1;
    const { treasury } = root;
    pay();
    expect(root.treasury - treasury).toBe(paid);
  }
});

it('offers it for no longer than the day lasts', () => {
  const midnight = dayTime(day(MONDAY + 1), 0);
  tellTime(root, midnight - 10 * MINUTE_MS);
  offlineReportDaily(root, report(500));
  run('dDouble');
  offlineReportDaily(root, report(300));
  expect(redoOffer(root)?.until).toBeCloseTo(root.time + 600);
});

it('shortens the longest build, in whichever city it is', () => {
  root.realm = newCity(4, 1);
  const job = (city: City, plot: number, end: number) => {
    city.plots[plot] = { type: 'inn', level: 1, revenue: 0, builtAt: 0, build: { end, to: 2 } };
  };
  expect(run('dSkip', 'h1')).toBe(t('daily.err.noSkip'));
  expect(run('dSkip', 'toString')).toBe(t('net.cmd.bad'));
  daily().inv = { h1: 3 };
  expect(run('dSkip', 'h1')).toBe(t('game.actions.noBuild'));
  job(root, 2, 60);
  job(root.realm, 3, 9000);
  expect(run('dSkip', 'h1')).toBeNull();
  expect(root.realm.plots[3]?.build?.end).toBe(5400);
  expect(run('dSkip', 'h1', 2)).toBeNull();
  expect(root.plots[2]?.build?.end).toBe(60 - HOUR_S);
  expect(daily().inv).toEqual({ h1: 1 });
});

it('gives a gift once, with its relics, and tells who sent it', () => {
  const reward = { gold: 10, coin: 7, relic: 2, ni: 3, goods: { sand: 1, constructor: 5 } };
  const before = root.treasury;
  const gift = run('_gift', 8, reward, 'tr', 'en', 'Ece');
  expect(gift).toMatchObject({ gold: goldOf(10) + 7, ni: 3, goods: { sand: 1 }, msg: 'en', from: 'Ece' });
  expect((gift as { relics: string[] }).relics).toHaveLength(2);
  expect(root.treasury).toBe(before + goldOf(10) + 7);
  const after = JSON.stringify(root);
  expect(run('_gift', 8, reward, 'tr', 'en', 'Ece')).toBe('dup');
  expect(JSON.stringify(root)).toBe(after);
});

it('takes nothing for a day that is none', () => {
  const before = JSON.stringify(root);
  for (const bad of ['', 'tomorrow', '2024-02-31x', 5]) expect(run('_day', bad, true)).toBe(t('net.cmd.bad'));
  expect(JSON.stringify(root)).toBe(before);
});
