import { expect, test, vi } from 'vitest';
import { housingCap, warpFee } from '../../core/formulas/cityrules';
import { linkRealm, rootOf, xpToNext } from '../../core/formulas/formulas';
import { wallMaxHp } from '../../core/formulas/wall';
import { t } from '../../core/i18n';
import { isBuildPlot, PORTAL_PLOT } from '../../core/map/layout';
import { pickSite } from '../../core/map/sites';
import { hexAt, SITE_HEXES } from '../../core/map/terrain';
import { mulberry32 } from '../../core/rand';
import { HOUR_S } from '../../core/spans';
import { newHero } from '../../core/state/hero';
import { newCity } from '../../core/state/newcity';
import { buildingCost } from '../../core/tables/buildings';
import { RUNE_SMITH, RUNES_MAX, WARP_LEVEL, WARP_LEY } from '../../core/tables/tuning';
import { PROJECTS, WONDERS, wonderCost } from '../../core/tables/wonders';
import { ALTAR, cityZones, WALLS } from '../../core/tables/zones';
import type { City } from '../../core/types/city';
import { seesRaids } from '../../game/defence/raidside';
import { REALM_GOALS, SETTLERS } from '../../game/goals/citygoals';
import { DAILY_FLAGS } from '../../game/goals/daily';
import { learnedTonight, noteScouts } from '../../game/heroes/scouts';
import { sendAll, sendWarp } from '../../game/heroes/warp';
import { bossAhead, noteDare } from '../../game/hunt/bossdare';
import { realmBossChance, spawnMonster } from '../../game/hunt/spawn';
import { sendMission } from '../../game/missions/missioncmd';
import { freeFor, missionTime, postMission } from '../../game/missions/missions';
import { ALLY_FOUND } from '../../game/online/alliance';
import { dispatchCommand } from '../../game/orders/commands';
import { tellTime } from '../../game/step/clock';
import { stepWorld } from '../../game/step/step';
import { checkTutorialQuest, TUTORIAL_QUESTS } from '../../game/step/tick';
import { bountyStep, buildOnPlot, finishNow, SCOUTS, setBounty, unlockZone, upgradePlot } from '../../game/town/build';
import { changeOffer, STEWARD_HALL } from '../../game/town/goods';
import {
  buyProject,
  CALL_TO_ARMS,
  foundRealm,
  issueEdict,
  payGear,
  REALM_HALL,
  REALM_PEOPLE,
} from '../../game/town/lord';
import { trainingCap } from '../../game/town/shopping';
import type { AllianceRecord } from '../../net/records/alliance';
import { creditAbsence } from '../../net/ticks';
import { memoryStorage } from '../../settings/memorystorage';
import { notePassed, noteTaken } from '../../settings/passedsteps';
import { edictsK } from '../manage/projects';
import type { Ui } from '../ui';
import { noteAbyss } from './abyss';
import { buildAdvice } from './advisor';
import { type Agenda, agendaOf, quickAction } from './agenda';
import { bestMission, buyAgain, chores, improve, opened, spoils, strengthen } from './chores';
import {
  castleLine,
  crossers,
  goalPlan,
  missingGold,
  type Plan,
  stepOf,
  toCastle,
  toGrow,
  visitsLeft,
} from './goalplan';
import { ESSENTIALS, POWER_BUILDINGS } from './look';
import { noteHelp } from './pastimes';
import { lessons, remedies } from './remedies';
import { enterRoom, noteHosts, today } from './rooms';
import { cheerUp, isIdle, ordinaryKinds, priced, type Step } from './steps';

function at(goal: string, treasury: number): City {
  const city = newCity(5);
  city.tutorial = TUTORIAL_QUESTS.findIndex(({ id }) => id === goal);
  city.treasury = treasury;
  return city;
}

const keys = (city: City, shown?: Agenda): string[] => agendaOf(city, shown).steps.map(({ key }) => key);

/** The next stage of each project costs more than anything else. */
const finished = Object.fromEntries(PROJECTS.map(({ id }) => [id, 30]));

const said = (city: City, about: string): boolean => buildAdvice(city, 20).some(({ icon }) => icon === about);

/** What the last button of a step does. */
function take(city: City, { key, way }: Step): void {
  const [what, id = ''] = key.split(':');
  const plot = Number.parseInt(way.v, 10);
  if (what === 'build') buildOnPlot(city, plot, id);
  else if (what === 'raise') upgradePlot(city, plot);
  else if (what === 'finish') finishNow(city, plot);
  else if (what === 'boss') setBounty(city, Number(id), bountyStep(city, Number(id)));
  else if (what === 'zone') unlockZone(city, plot);
  else if (what === 'warp') sendAll(rootOf(city), id.split(',').map(Number));
  else if (what === 'gear') payGear(city);
  else if (what === 'see') enterRoom(city, id);
  else if (what === 'projects') buyProject(city, PROJECTS[0]?.id ?? '', 'a');
}

test('a goal that can be reached is the first thing to do', () => {
  const { own, wait, steps } = agendaOf(at('market', 1000));
  expect([own, wait, steps[0]?.way.act, steps[0]?.mark]).toEqual([true, null, 'advShow', 'build']);
});

test('while a goal waits, the best of the advice takes its place', () => {
  const city = at('heroes6', 1000);
  const { own, wait } = agendaOf(city);
  expect([own, wait?.em]).toEqual([false, `👥 ${city.heroes.length}/6`]);
  expect(keys(city)[0]).toBe('build:inn');
});

test('who saves is not sent to spend, but for what a city needs', () => {
  const cost = buildingCost('townhall', 2);
  const city = at('hall2', cost / 2);
  expect(agendaOf(city).wait?.saves).toBe(cost);
  for (const gold of [cost / 2, cost - 1]) {
    city.treasury = gold;
    expect(keys(city)).toContain('build:inn');
  }
  city.treasury = cost / 2;
  for (const [i, type] of (['inn', 'blacksmith', 'alchemist', 'armorer', 'market', 'temple'] as const).entries()) {
    city.plots[i + 1] = { type, level: 1, revenue: 0, builtAt: 0 };
  }
  expect(keys(city).filter((key) => /^(build|raise|zone):/.test(key))).toEqual([]);
});

test('a lord whose gold all goes to what heroes bring is told to spend less on it while he saves', () => {
  const city = at('arena', 100);
  const [hall] = city.plots;
  if (hall) hall.level = STEWARD_HALL;
  ESSENTIALS.forEach((type, i) => {
    city.plots[i + 1] = { type, level: 1, revenue: 0, builtAt: 0 };
  });
  const thrift = (): string[] => keys(city).filter((key) => key.startsWith('offer:'));
  city.incomeHist = [{ ...city.income, shop: 500, spent: 400, dues: 400 }];
  expect(thrift()).toEqual([]);
  // A hundred a minute are left of it, and so old a city hardly grows.
  city.time = 1e7;
  expect(missingGold(city, 4100)).toContain('about 40');
  // Gold for gear is back as soon as heroes have been to the shops.
  const buyer = Object.assign(newHero(city, 5, 'warrior', 'loyal'), { gold: 4100, dole: 4100, outfit: 1 });
  expect(missingGold({ ...city, heroes: [buyer] }, 4100)).toContain('bought their gear');
  // For the rest he waits no longer than if that gold were there already.
  expect(missingGold({ ...city, heroes: [buyer] }, 9100)).toContain('about 60');
  // What the lord gives his heroes is no purchase.
  city.incomeHist = [{ ...city.income, shop: 500, spent: 600, dues: 600, aid: 600 }];
  expect(thrift()).toEqual([]);
  // Nor is the Steward to blame while gold that the lord gave his heroes comes back, and wages rise with it.
  city.incomeHist = [{ ...city.income, shop: 9500, back: 9000, spent: 550, upkeep: 450, dues: 100 }];
  expect(thrift()).toEqual([]);
  city.incomeHist = [{ ...city.income, shop: 500, spent: 600, dues: 600 }];
  // Nobody knows when it will be there.
  expect(missingGold(city, 4100)).not.toContain('about');
  expect(thrift()).toEqual(['offer:sand']);
  changeOffer(city, 'sand', -1);
  // It doesn't show yet, and he would have everything refused before it does.
  expect(thrift()).toEqual([]);
  city.offers['drum'] = 5;
  expect(thrift()).toEqual(['offer:drum']);
  // Nobody can use ores yet, and they cost far more.
  city.plots[20] = { type: 'mining', level: 1, revenue: 0, builtAt: 0 };
  expect(thrift()).toEqual(['offer:orik']);
  // He takes up again what he has stopped in need.
  Object.assign(city, { treasury: 1e8, offers: { sand: 0, orik: 0 }, incomeHist: [{ ...city.income, shop: 500 }] });
  expect(buyAgain(city)?.way.v).toBe('sand:1');
  // A rich New Realm doesn't take back what the old city has just refused.
  const realm = Object.assign(newCity(6, 1), { treasury: 1e8, offers: city.offers });
  city.realm = realm;
  linkRealm(city);
  expect(buyAgain(realm)).not.toBeNull();
  city.incomeHist = [{ ...city.income, shop: 500, spent: 600, dues: 600 }];
  expect(buyAgain(realm)).toBeNull();
});

/** All that heroes need, a castle of the second level and the first boss beaten. */
function grown(goal: string, treasury: number): City {
  const city = at(goal, treasury);
  // Whoever is after runes has smiths who set them.
  const level = goal === 'runes' ? RUNE_SMITH : 2;
  ESSENTIALS.forEach((type, i) => {
    city.plots[i + 1] = { type, level, revenue: 0, builtAt: 0 };
  });
  const [hall] = city.plots;
  const [meadows] = city.zones;
  if (hall) hall.level = 2;
  if (meadows) meadows.bossKills = 1;
  return city;
}

test('the castle is raised as soon as it is paid, and saved for when it nearly is', () => {
  const cost = buildingCost('townhall', 3);
  const city = grown('worldBoss', cost + 400);
  (['tavern', 'tower'] as const).forEach((type, i) => {
    city.plots[20 + i] = { type, level: 2, revenue: 0, builtAt: 0 };
  });
  const paid = agendaOf(city);
  expect(paid.steps[0]?.key).toBe('raise:0');
  city.treasury = 0.9 * cost;
  const keepsIt = (): boolean =>
    agendaOf(city).saving.includes('Castle') && agendaOf(city).steps.every((step) => step.cost <= 0.01 * cost);
  expect(keepsIt()).toBe(true);
  // With all but the last coins nothing is taken any more, and for a minute the button says what is missing.
  city.treasury = 0.98 * cost;
  expect(agendaOf(city, paid).steps[0]).toMatchObject({ key: 'raise:0', adds: expect.stringContaining('more gold') });
  city.time += 60;
  expect(agendaOf(city, paid).steps.filter((step) => step.cost > 0)).toEqual([]);
  // While all builders are busy, too.
  city.treasury = cost + 400;
  for (const site of city.plots.slice(1, 4)) site.build = { end: city.time + 600, to: 3 };
  expect(keepsIt()).toBe(true);
  expect(agendaOf(city).saving).toContain('A builder is free in 10:00');
});

test.each<[string, (city: City, plot: number) => unknown, string]>([
  ['wages take a little of it', () => {}, 'build:arena'],
  [
    'he has built it on another plot',
    (city, plot) => buildOnPlot(Object.assign(city, { treasury: 1e5 }), plot + 1, 'arena'),
    '',
  ],
  ['a New Age has begun', (city) => Object.assign(city, { time: 10 }), ''],
  [
    'the first boss is being fought',
    (city) => {
      Object.assign(city.zones[0] ?? {}, { bossKills: 0 });
      const { id } = Object.assign(spawnMonster(city, 'glutton', 5, 0, 80, 80, true), { hp: 9 });
      city.heroes = Array.from({ length: 6 }, () =>
        Object.assign(newHero(city, 6, 'warrior', 'loyal'), { target: id, state: 'hunting' }),
      );
    },
    'fight',
  ],
])('what could be paid a moment ago stands there for a minute, if %s', (_, change, key) => {
  const city = Object.assign(grown('arena', 1300), { time: 1e6 });
  const shown = agendaOf(city);
  const [step] = shown.steps;
  expect(step?.key).toBe('build:arena');
  change(city, Number.parseInt(step?.way.v ?? '', 10));
  city.treasury = 1150;
  const [now] = keys(city, shown);
  if (key) expect(now).toBe(key);
  else expect(now).not.toBe('build:arena');
});

test('what could be paid a moment ago takes nothing of the gold that the castle needs by now', () => {
  for (const share of [0.7, 0.98]) {
    const city = grown('worldBoss', 900);
    const shown = agendaOf(city);
    expect(shown.steps[0]?.key).toBe('build:tavern');
    city.treasury = share * buildingCost('townhall', 3);
    expect(keys(city, shown)).not.toContain('build:tavern');
  }
});

test('what he has saved for comes before what only stood there a moment ago', () => {
  const city = Object.assign(grown('tower', 400), { time: 1e6 });
  const shown = agendaOf(city);
  expect(shown.steps[0]?.key).toBe('build:tower');
  Object.assign(city, { tutorial: TUTORIAL_QUESTS.findIndex(({ id }) => id === 'arena'), treasury: 1300 });
  expect(keys(city, shown)[0]).toBe('build:arena');
});

test('a castle that comes before what the goal asks for is told apart from a wait', () => {
  const city = grown('quarry', 5400);
  for (const [z, zone] of city.zones.entries()) Object.assign(zone, { unlocked: z < 2, bossKills: 9 });
  city.heroes = Array.from({ length: SCOUTS }, () => newHero(city, 30));
  const { own, before, wait, steps } = agendaOf(city);
  expect([own, before, wait, steps[0]?.key]).toEqual([false, true, null, 'raise:0']);
  // The castle is the goal itself.
  const { own: isOwn, before: isBefore } = agendaOf(grown('hall4', buildingCost('townhall', 3) + 400));
  expect([isOwn, isBefore]).toEqual([true, false]);
});

test('as the gold for the castle comes and goes, what the goal wants and costs less stays the first thing to do', () => {
  const cost = buildingCost('townhall', 3);
  const first = [cost - 100, cost + 6, cost - 100, cost + 400, 1e5].map((gold) => {
    const { own, steps } = agendaOf(grown('arena', gold));
    return [own, steps[0]?.key];
  });
  expect(first).toEqual(first.map(() => [true, 'build:arena']));
});

test.each([
  [
    'while nobody dares to fight the boss before the next castle',
    3,
    ['build:tavern', 'gear', 'build:tower', 'build:academy', 'build:guild'],
  ],
  ['the castle itself', 2, ['raise:0', 'build:tavern', 'gear']],
])('what a lord is told to save for is the first thing to do once he has that gold: %s', (_, hall, wishes) => {
  const city = grown('arenaWin', 0);
  for (const site of city.plots) if (site.type) site.level = hall;
  (['arena', 'commons'] as const).forEach((type, i) => {
    city.plots[20 + i] = { type, level: 1, revenue: 0, builtAt: 0 };
  });
  for (const [z, zone] of city.zones.entries()) zone.unlocked = z < 2;
  spawnMonster(city, 'queen', 13, 1, 160, 0, true);
  const bought = wishes.map(() => {
    city.treasury = 0;
    const { saving } = agendaOf(city);
    city.treasury = Number(saving.match(/([\d,]+) more gold/)?.[1]?.replace(',', ''));
    const [step] = agendaOf(city).steps;
    expect(saving).toContain(step?.label);
    if (step) take(city, step);
    for (const site of city.plots) if (site.build) Object.assign(site, { level: site.build.to, build: undefined });
    return step?.key;
  });
  expect(bought).toEqual(wishes);
});

test.each([
  ['waits for a builder who is soon free', 60, true],
  ['and not for hours', 7200, false],
])('the gold for the building that is saved for %s', (_, seconds, kept) => {
  const city = grown('arenaWin', 0);
  for (const site of city.plots) if (site.type) site.level = 3;
  city.plots[20] = { type: 'arena', level: 1, revenue: 0, builtAt: 0 };
  for (const [z, zone] of city.zones.entries()) zone.unlocked = z < 2;
  spawnMonster(city, 'queen', 13, 1, 160, 0, true);
  const { saving } = agendaOf(city);
  const [, what = '', gold = ''] = saving.match(/^(.+): ([\d,]+) more gold/) ?? [];
  city.treasury = Number(gold.replace(',', ''));
  expect(agendaOf(city).steps[0]?.label).toBe(what);
  for (const site of city.plots.slice(1, 4)) site.build = { end: city.time + seconds, to: 4 };
  expect(agendaOf(city).saving.startsWith(what)).toBe(kept);
});

test('a lord reads what his treasury lacks for gear, then that it must cover wages, too, and is offered it as soon as it does', () => {
  const city = grown('arenaWin', 300);
  (['arena', 'commons', 'tavern', 'tower', 'academy', 'guild'] as const).forEach((type, i) => {
    city.plots[20 + i] = { type, level: 1, revenue: 0, builtAt: 0 };
  });
  for (const site of city.plots.slice(0, 20)) if (site.type) site.level = 3;
  for (const [z, zone] of city.zones.entries()) zone.unlocked = z < 2;
  city.heroes = Array.from({ length: 2 }, () => newHero(city, 8));
  city.incomeHist = [{ ...city.income, shop: 900, upkeep: 200 }];
  spawnMonster(city, 'queen', 13, 1, 160, 0, true);
  noteScouts(city);
  const { saving } = agendaOf(city);
  expect(saving).toContain('Gold for gear');
  city.treasury += Number(saving.match(/([\d,]+) more gold/)?.[1]?.replace(',', ''));
  expect(agendaOf(city).saving).toMatch(/Gold for gear.*: its gold is there, but must cover wages, too$/);
  city.treasury += 400;
  expect(keys(city)).toContain('gear');
});

test('what the next castle and the next land lack stands behind what can be done, once', () => {
  const city = grown('worldBoss', 200);
  city.heroes = Array.from({ length: SCOUTS }, () => newHero(city, 30));
  const told = (): string[] => {
    const { wait, saving, later } = agendaOf(city);
    return [wait?.line ?? '', saving, ...later.map(({ text }) => text)].filter((text) => text.includes('more gold'));
  };
  expect(told()).toEqual([expect.stringContaining('Castle to 3'), expect.stringContaining('Explore')]);
  city.tutorial = TUTORIAL_QUESTS.findIndex(({ id }) => id === 'forest');
  expect(told()).toEqual([expect.stringMatching(/^[\d,]+ more gold/), expect.stringContaining('Castle to 3')]);
  // "400 more gold" isn't the same as "10,400 more gold".
  const [hall] = city.plots;
  const [, forest] = city.zones;
  if (hall) hall.level = 3;
  Object.assign(forest ?? {}, { unlocked: true, bossKills: 1 });
  Object.assign(city, { tutorial: TUTORIAL_QUESTS.findIndex(({ id }) => id === 'quarry'), treasury: 4700 });
  expect(told()).toEqual([expect.stringMatching(/^[\d]+ more gold/), expect.stringContaining('Castle to 4')]);
});

test('land that only its price closes is offered, though neither goal nor castle asks for it', () => {
  const city = grown('worldBoss', 1500);
  city.heroes = Array.from({ length: SCOUTS }, () => newHero(city, 30));
  expect(keys(city)).toContain('zone:1');
});

test('what has just opened is offered before a hero to watch', () => {
  const city = grown('worldBoss', 200);
  expect(keys(city)[0]).toBe('build:tavern');
});

test('while nobody dares to fight the first boss, a new lord is offered what he can pay', () => {
  const city = grown('forest', 500);
  const [meadows] = city.zones;
  if (meadows) meadows.bossKills = 0;
  spawnMonster(city, 'glutton', 5, 0, 80, 80, true);
  expect(agendaOf(city).wait?.foe?.weak).toBe(true);
  expect(keys(city)).toContain('build:academy');
  // The castle is next once he falls.
  city.heroes = Array.from({ length: 8 }, () => newHero(city, 8, 'warrior', 'loyal'));
  if (meadows) meadows.bounty = 90;
  expect(keys(city)).not.toContain('build:academy');
});

test('the Town Crier calls whoever a goal still lacks, for a lord who can spare his price', () => {
  const city = grown('heroes12', 2000);
  const [house] = city.plots.slice(9);
  if (house) Object.assign(house, { type: 'house', level: 2 });
  expect(keys(city)).toContain('crier');
  city.treasury = 200;
  expect([agendaOf(city).wait?.line, keys(city).includes('crier')]).toEqual([expect.stringContaining('come'), false]);
  issueEdict(city, 'recruit');
  city.treasury = 2000;
  expect(issueEdict(city, 'recruit')).toBeUndefined();
  expect([agendaOf(city).wait?.line, keys(city).includes('crier')]).toEqual([expect.stringContaining('10:00'), false]);
});

test('nothing is offered that would be refused, or that is on its way already', () => {
  const city = grown('worldBoss', 1e5);
  const site = { revenue: 0, builtAt: 0, build: { end: city.time + 900, to: 1 } };
  const [hero] = city.heroes;
  if (hero) city.heroes = Array.from({ length: 40 }, (_, i) => ({ ...hero, id: 900 + i, happiness: 80 }));
  expect(keys(city)).toContain('build:house');
  city.plots[20] = { type: 'house', level: 0, ...site };
  expect(keys(city)).not.toContain('build:house');

  // The sands only help the city's own builders.
  city.goods = { sand: 1 };
  expect(said(city, '⏳')).toBe(true);
  city.plots[20] = { type: 'home', level: 0, ...site };
  expect(said(city, '⏳')).toBe(false);
});

test('unhappy heroes are cheered up by what helps', () => {
  const city = grown('worldBoss', 1e5);
  const cheer = (): string | undefined => cheerUp(city)?.key;
  expect(cheer()).toBe('build:tavern');
  city.plots[20] = { type: 'tavern', level: 1, revenue: 0, builtAt: 0 };
  expect(cheer()).toBe('festival');
  issueEdict(city, 'festival');
  expect(cheer()).toBeUndefined();
  city.taxRate = 0.3;
  expect(cheer()).toBe('mood');
});

test('busy builders are waited for, and the last minute of their work can be waived', () => {
  const city = at('market', 1e5);
  const works = (end: number): void => {
    for (const [i, type] of (['inn', 'blacksmith', 'house'] as const).entries()) {
      city.plots[i + 1] = { type, level: 0, revenue: 0, builtAt: 0, build: { end, to: 1 } };
    }
  };
  works(city.time + 90);
  expect(agendaOf(city).wait?.em).toBe('🔨 1:30');
  city.plots[4] = { type: 'market', level: 0, revenue: 0, builtAt: 0, build: { end: city.time + 30, to: 1 } };
  expect(keys(city)[0]).toBe('finish:4');
});

test('hours in store free a builder for the castle that waits for one', () => {
  const city = grown('hall4', 1e6);
  for (const site of city.plots) if (site.type) site.level = 3;
  for (const zone of city.zones) Object.assign(zone, { unlocked: true, bossKills: 9 });
  for (const [i, site] of city.plots.slice(1, 4).entries()) site.build = { end: city.time + 400 * (i + 1), to: 4 };
  city.daily = { day: '2026-03-07', inv: { h1: 1 } };
  expect(keys(city)).not.toContain('speed');
  city.daily.inv = { h1: 2 };
  const { steps, wait } = agendaOf(city);
  expect([steps[0]?.key, steps[0]?.way.v, wait?.em]).toEqual(['speed', '1', '🔨 6:40']);
});

test('the first boss comes before the goal, as soon as there are heroes for it', () => {
  const city = at('market', 1000);
  spawnMonster(city, 'glutton', 5, 0, 80, 80, true);
  expect(keys(city)[0]).toBe('build:market');
  city.heroes = Array.from({ length: 6 }, () => newHero(city, 6, 'warrior', 'loyal'));
  expect(keys(city)[0]).toBe('boss:0');
  const [meadows] = city.zones;
  if (meadows) meadows.bounty = 90;
  expect(keys(city)[0]).toBe('build:market');
});

test('a handful of heroes may dare before they have all the strength: their lord reads so', () => {
  const sooner = (n: number): boolean | undefined => {
    const city = grown('forest', 1e5);
    if (city.zones[0]) city.zones[0].bossKills = 0;
    spawnMonster(city, 'glutton', 5, 0, 80, 80, true);
    city.heroes = Array.from({ length: n }, () => newHero(city, 5, 'warrior', 'loyal'));
    const line = agendaOf(city).wait?.line ?? '';
    expect(line).toMatch(/of the strength they want/);
    return /sooner/.test(line);
  };
  expect([1, 4].map(sooner)).toEqual([false, true]);
});

test('no gold is asked for a boss whom nobody will fight, be he too strong or too weak', () => {
  const city = grown('forest', 1e5);
  const [meadows, woods] = city.zones;
  if (meadows) meadows.bossKills = 0;
  const toad = spawnMonster(city, 'glutton', 5, 0, 80, 80, true);
  const line = (): string | undefined => agendaOf(city).wait?.line;
  const tooStrong = [expect.stringContaining('of the strength they want'), false];
  expect([line(), keys(city).includes('boss:0')]).toEqual(tooStrong);
  // One who only wards off his blows in passing begins no fight.
  const passing = city.heroes[0] ?? newHero(city, 4, 'warrior', 'loyal');
  city.heroes = [passing];
  passing.target = toad.id;
  toad.hp = 0.99 * toad.maxHp;
  expect([line(), keys(city).includes('boss:0')]).toEqual(tooStrong);
  toad.hp = toad.maxHp;
  city.heroes = Array.from({ length: 8 }, () => newHero(city, 8, 'warrior', 'loyal'));
  expect(keys(city)).toContain('boss:0');
  // Nobody would come in time.
  toad.hp = 0.03 * toad.maxHp;
  expect(keys(city)).not.toContain('boss:0');
  toad.hp = toad.maxHp;

  // Great heroes hunt farther out, and any boss will do.
  Object.assign(city, { tutorial: TUTORIAL_QUESTS.length, goals: { n: 1 } });
  city.heroes = Array.from({ length: 8 }, () =>
    Object.assign(newHero(city, 30, 'warrior', 'loyal'), { weapon: 5, armor: 5 }),
  );
  if (woods) woods.unlocked = true;
  expect([toad.hp > 0, keys(city).join().includes('boss')]).toEqual([true, false]);
  spawnMonster(city, 'queen', 13, 1, 160, 0, true);
  expect(keys(city)).toContain('boss:1');
});

/** A castle that waits for the Demon Lord, heroes of that level, and a drum in store. */
function barred(level: number): City {
  const city = grown('demonLord', 3e5);
  for (const site of city.plots) if (site.type) site.level = 5;
  for (const [z, zone] of city.zones.entries()) Object.assign(zone, { unlocked: z < 4, bossKills: z < 3 ? 9 : 0 });
  city.heroes = Array.from({ length: 12 }, (_, i) =>
    Object.assign(newHero(city, level, 'warrior', 'normal'), { weapon: 4 + (i % 2), armor: 4 }),
  );
  spawnMonster(city, 'demon', 38, 3, 80, 80, true);
  city.goods.drum = 1;
  return city;
}

test('who waits for a boss reads how near his heroes are, and what of it is new since his last visit', () => {
  const city = barred(28);
  noteDare(city);
  const { em, line } = agendaOf(city).wait ?? {};
  for (const hero of city.heroes) hero.level += 6;
  const later = agendaOf(city).wait;
  expect(later?.em).not.toBe(em);
  expect([line, later?.line].map((one) => one?.includes('since your last visit'))).toEqual([false, true]);
  noteDare(city);
  // He has let the best go.
  city.heroes.splice(0, 4);
  expect(agendaOf(city).wait?.line).toContain('less than at your last visit');
  // Or the moon has risen over the boss.
  expect(agendaOf(city).wait?.line).not.toContain('Crimson Moon');
  for (const boss of city.monsters) boss.moon = 1;
  expect(agendaOf(city).wait?.line).toContain('under the Crimson Moon it has 60% more health');
});

test('what would let heroes dare comes first, and only where it would; then what makes them stronger for good', () => {
  const strong = barred(34);
  // It would be over before anybody is there.
  expect([keys(strong).includes('use:drum'), agendaOf(strong).wait?.line]).toEqual([
    false,
    expect.stringContaining('tip the scale'),
  ]);
  for (const hero of strong.heroes) Object.assign(hero, { state: 'hunting', zone: 3 });
  expect(keys(strong)[0]).toBe('use:drum');
  const city = barred(20);
  expect(keys(city)).not.toContain('use:drum');
  // Nobody halves his prices for a trifle.
  expect(keys(city)).not.toContain('price');
  for (const hero of city.heroes) Object.assign(hero, { weapon: 4, armor: 3 });
  expect(keys(city)).toContain('price');
  city.priceMul = 0.5;
  expect(keys(city)).not.toContain('price');
});

test('the castle is next once its boss is being fought: nothing takes its gold, and whoever waits for a giant reads so', () => {
  const city = barred(34);
  city.tutorial = TUTORIAL_QUESTS.findIndex(({ id }) => id === 'worldBoss');
  city.worldBoss.timer = 900;
  city.treasury = buildingCost('townhall', 6) + 7000;
  const boss = city.monsters.at(-1);
  if (boss) boss.hp = 0.8 * boss.maxHp;
  for (const hero of city.heroes) hero.target = boss?.id ?? -1;
  for (const { id } of PROJECTS) city.projects[id] = 3;
  expect(keys(city)).not.toContain('projects');
  const { wait, castle } = agendaOf(city);
  expect([wait?.em, castle]).toEqual(['🐉 15:00', expect.stringContaining('Castle 6: Demon Lord is being fought')]);
});

test('so is the land on the way to it: while the boss before that is fought its gold stays, as it does until he comes', () => {
  const city = grown('worldBoss', 0);
  for (const site of city.plots) if (site.type) site.level = 6;
  for (const [z, zone] of city.zones.entries())
    Object.assign(zone, { unlocked: z < 4, bossKills: [9, 9, 9, 1][z] ?? 0 });
  const [, , , before, land] = cityZones(city);
  city.heroes = Array.from({ length: SCOUTS }, () => newHero(city, land?.minL ?? 1));
  city.treasury = (land?.unlockCost ?? 0) + 5000;
  for (const { id } of PROJECTS) city.projects[id] = 3;
  expect(keys(city)).not.toContain('projects');
  const boss = spawnMonster(city, before?.boss ?? '', 30, 3, 80, 80, true);
  boss.hp = 0.8 * boss.maxHp;
  for (const hero of city.heroes) hero.target = boss.id;
  expect(toCastle(city)?.wait?.line).toContain('is being fought');
  expect(keys(city)).not.toContain('projects');
});

test('whoever wonders why nobody fights the boss reads that they are at the altar', () => {
  const city = barred(60);
  const line = (): string => agendaOf(city).wait?.line ?? '';
  expect(line()).not.toContain('world boss');
  for (const hero of city.heroes.slice(0, 5)) Object.assign(hero, { state: 'hunting', zone: ALTAR });
  expect(line()).toContain(t('rira.now.whereAltar', { n: 5 }));
  // The edict that would be spent there says so before it is given.
  expect(edictsK({ s: city } as Ui)).toContain(t('rira.now.whereAltar', { n: 5 }));
});

test('what helps for minutes only doesn’t move the number that he reads, wherever his heroes are', () => {
  const city = barred(34);
  const near = (): string | undefined => agendaOf(city).wait?.em;
  const before = near();
  expect(dispatchCommand(city, 0, 'useGood', ['drum'])).toBeNull();
  expect(near()).toBe(before);
  for (const hero of city.heroes) Object.assign(hero, { state: 'hunting', zone: 3 });
  expect(near()).toBe(before);
});

test.each([
  ['whose level the next land waits for', [34, 33, 30, 28], 2],
  ['who is the greatest once all have it', [63, 62, 61, 60], 0],
  ['who is the greatest of those whom it still teaches', [260, 200, 199, 198], 2],
])('while a boss bars the castle a tome is for the hero %s', (_, levels, pupil) => {
  const city = barred(28);
  Object.assign(city, { treasury: 0, goods: { tome: 1 } });
  city.heroes.length = levels.length;
  for (const [i, hero] of city.heroes.entries()) hero.level = levels[i] ?? 0;
  const tome = agendaOf(city).steps.find(({ key }) => key === 'use:tome');
  expect(tome?.way.v).toBe(`tome:${city.heroes[pupil]?.id}`);
});

test('no gold is asked for a Call to Arms while a drum lies in store', () => {
  const first = (level: number, drum: number): string | undefined => {
    const city = barred(level);
    city.goods.drum = drum;
    for (const hero of city.heroes) Object.assign(hero, { state: 'hunting', zone: 3 });
    return keys(city).find((key) => key === 'war' || key === 'use:drum');
  };
  const levels = [28, 30, 32, 34, 36];
  expect(levels.map((level) => first(level, 1))).not.toContain('war');
  expect(levels.map((level) => first(level, 0))).toContain('war');
});

test('a drum that does it only together with a Call to Arms says so, and the call still stands there after it', () => {
  const city = barred(27);
  for (const hero of city.heroes) Object.assign(hero, { state: 'hunting', zone: 3 });
  const [drum] = agendaOf(city).steps;
  expect([drum?.key, drum?.adds]).toEqual(['use:drum', t('rira.now.tipsBoth', { edict: CALL_TO_ARMS.name })]);
  dispatchCommand(city, 0, 'useGood', ['drum']);
  city.time += 30;
  // Some have gone to rest meanwhile.
  for (const hero of city.heroes.slice(3)) Object.assign(hero, { state: 'resting' });
  expect(keys(city)[0]).toBe('war');
  // It was beaten for a giant: all of them are at the altar.
  for (const hero of city.heroes) Object.assign(hero, { state: 'hunting', zone: ALTAR });
  expect(keys(city)).not.toContain('war');
});

test('a boss of the New Realm who may stay away has his chance told, and a greater beacon raises it', () => {
  const home = newCity(5);
  const realm = Object.assign(grown('runes', 3e7), { world: 1 });
  Object.assign(home, { realm });
  linkRealm(home);
  for (const [z, zone] of realm.zones.entries()) Object.assign(zone, { unlocked: z < 2, bossKills: z < 1 ? 1 : 0 });
  realm.heroes = Array.from({ length: SETTLERS }, () => newHero(realm, 90));
  realm.monsters = [];
  const [hall] = realm.plots;
  if (hall) hall.level = 3;
  realm.plots[9] = { type: 'beacon', level: 1, revenue: 0, builtAt: 0 };
  const chance = Math.round(100 * realmBossChance(realm, 1));
  expect(toCastle(realm)?.wait?.line).toContain(`(${chance}% chance)`);
  const beacon = agendaOf(realm).steps.find(({ key }) => key === 'raise:9');
  expect(beacon?.adds).toContain('+8% chance');
});

test('whatever brings a fight nearer says by how much before it is paid, and what hardly does isn’t advised', () => {
  const city = barred(28);
  city.priceMul = 0.5;
  stepWorld(city, 0.05);
  const cures = (): Step[] => agendaOf(city).steps.filter(({ gain }) => gain !== undefined);
  const drill = cures().find(({ key }) => key === 'drill');
  expect(drill && priced(drill)).toMatch(/💰.* · \+\d+%/);
  const now = (): number => Number(agendaOf(city).wait?.em.match(/[\d.]+/)?.[0]);
  const before = now();
  dispatchCommand(city, 0, 'project', ['drill', 'b']);
  stepWorld(city, 0.05);
  expect(Math.abs(now() - before - (drill?.gain ?? 0))).toBeLessThan(1);
  // Dear by now, and of little use.
  city.projects['drill'] = 30;
  expect([cures().some(({ key }) => key === 'drill'), keys(city)[0] === 'projects']).toEqual([false, false]);
});

test('gold for gear comes back: against a boss who bars the castle it is offered out of what that will cost', () => {
  const city = barred(40);
  Object.assign(city, { priceMul: 0.5, treasury: 200_000 });
  for (const hero of city.heroes) Object.assign(hero, { weapon: 3, armor: 3 });
  const first = (): string | undefined => keys(city)[0];
  // Some things do far more for their price.
  expect(first()).not.toBe('gear');
  for (const [i, type] of (['academy', 'guild', 'monument', 'tavern'] as const).entries())
    city.plots[20 + i] = { type, level: 5, revenue: 0, builtAt: 0 };
  expect(first()).toBe('gear');
});

test('a fight at the altar is helped by what lies in store', () => {
  const city = grown('worldBoss', 0);
  city.goods.drum = 1;
  expect(keys(city)).not.toContain('use:drum');
  const { id } = spawnMonster(city, 'demon', 38, -2, 80, 80, true);
  Object.assign(city.worldBoss, { active: true, id });
  // Whoever is too weak for it isn't waited for.
  for (const [i, hero] of city.heroes.entries()) hero.level = i < 3 ? 38 : 1;
  // Most are still on their way.
  for (const hero of city.heroes.slice(0, 1)) hero.target = id;
  expect(keys(city)).not.toContain('use:drum');
  for (const hero of city.heroes.slice(0, 2)) hero.target = id;
  expect([keys(city)[0], agendaOf(city).wait?.em]).toEqual(['use:drum', '🐉 100%']);
});

test('nobody is told to watch for a boss who stands there already', () => {
  const city = Object.assign(barred(20), { tutorial: TUTORIAL_QUESTS.findIndex(({ id }) => id === 'worldBoss') });
  const { castle, later } = agendaOf(city);
  expect(castle).toMatch(/^Castle 6 waits until Demon Lord is beaten\. ⚔️\s\d+%$/);
  expect(later.filter(({ text }) => text.includes('Demon Lord'))).toEqual([]);
});

test('a goal that waits for a boss leads to him', () => {
  const city = at('forest', 100);
  const [meadows] = city.zones;
  if (meadows) meadows.bounty = 90;
  const place = agendaOf(city).look;
  const { id } = spawnMonster(city, 'glutton', 5, 0, 80, 80, true);
  expect([place.act, agendaOf(city).look]).toEqual(['focusZone', { act: 'focusMon', v: String(id) }]);
});

test('on the eve of a New Age the lord is told who is still out, and to buy nothing', () => {
  const city = grown('worldBoss', 1e5);
  const [hero] = city.heroes;
  if (hero) hero.state = 'away';
  city.dusk = 1;
  const { goal, steps } = agendaOf(city);
  expect([goal?.text, steps.map(({ way }) => way.v)]).toEqual([expect.stringContaining('Still out: 1'), ['age']]);
});

test('who waits for higher levels reads how near they are, and is led to what teaches his heroes', () => {
  const city = grown('phoenixNest', 2e6);
  // The castle waits for the Phoenix, too.
  for (const site of city.plots) if (site.type) site.level = 6;
  for (const [z, zone] of city.zones.entries()) Object.assign(zone, { unlocked: z < 4, bossKills: z < 4 ? 9 : 0 });
  const third = newHero(city, 34);
  city.heroes = [newHero(city, 38), newHero(city, 37), third, newHero(city, 30)];
  const near = (): number => Number(agendaOf(city).wait?.em.match(/(\d+)%/)?.[1]);
  const was = near();
  noteScouts(city);
  expect(agendaOf(city).wait?.line).not.toContain('since your last visit');
  third.xp = 0.9 * xpToNext(34);
  expect([was > 50, near() > was, near() < 100]).toEqual([true, true, true]);
  expect(agendaOf(city).wait?.line).toContain(`+${near() - was}% since your last visit`);
  Object.assign(city.scouts ?? {}, { learned: 50 });
  expect(agendaOf(city).wait?.line).toContain('about 1 more visit at this pace');

  // A night brings the others, too, a good part of the way.
  third.xp = 0;
  for (const hero of city.heroes) hero.xpRate = 200;
  city.time += 100;
  const tonight = (): number => learnedTonight(city, 36);
  const [now, before] = [near(), tonight()];
  expect(before).toBeGreaterThan(now + 5);
  // What a night can't bring isn't promised for the next visit.
  expect(before).toBeLessThan(100);
  expect(agendaOf(city).wait?.line).toMatch(/about [2-9] more visits/);
  // Nor is that of a night told as the next visit to whoever looks in each hour.
  Object.assign(city.scouts ?? {}, { learned: now - 1 });
  expect(agendaOf(city).wait?.line).not.toContain('more visit');
  Object.assign(city.scouts ?? {}, { learned: 50 });
  const [first, second] = city.heroes;
  if (!first || !second) throw new Error('no heroes');
  const overtaken = [first, { ...second, level: 35, xp: 0, xpRate: 0 }, { ...third, xpRate: 1e4 }];
  expect(agendaOf({ ...city, heroes: overtaken }).wait?.line).toContain('about 2 more visits');
  // A night that brings all of it needs no reading hall.
  const reads = (xpRate: number): boolean => {
    const heroes = city.heroes.map((hero) => ({ ...hero, xpRate }));
    return lessons({ ...city, heroes }).some(({ key }) => key === 'library');
  };
  expect([500, 1e4].map(reads)).toEqual([true, false]);
  const watch = lessons(city).find(({ key }) => key === 'long');
  expect(watch && priced(watch)).toMatch(/💰.* · \+[\d.]+% of the way to Phoenix Nest a night/);
  expect(issueEdict(city, 'long')).toBeUndefined();
  expect(tonight() - before).toBeCloseTo(watch?.gain ?? 0, 5);
  expect(lessons(city).map(({ key }) => key)).not.toContain('long');
  // It comes as it was said.
  const said = Math.floor(tonight());
  creditAbsence(city, 10 * 3600);
  expect(near()).toBe(said);
  const saving = (treasury: number, tome: number): string => agendaOf({ ...city, treasury, goods: { tome } }).saving;
  expect(saving(100, 0)).toContain('Phoenix Nest');
  // A book to give away hides neither what is missing nor that nothing is.
  expect([100, 2e6].map((gold) => saving(gold, 3))).toEqual([
    expect.stringContaining('more gold'),
    expect.stringMatching(/Phoenix Nest.*lies ready/),
  ]);
});

test('visits to come are counted as heroes learn: faster, the higher they are', () => {
  // What lords have read at a visit, and how many more it took them.
  const lived = [
    [40, 7, 5],
    [49, 9, 4],
    [76, 14, 2],
    [89, 8, 2],
    [28, 6, 5],
    [38, 9, 4],
    [56, 13, 3],
  ] as const;
  for (const [pct, gain, took] of lived) expect(Math.abs(visitsLeft(pct, gain) - took)).toBeLessThanOrEqual(1);
});

test('while heroes learn for a land, gold brings them nearer to whoever waits there', () => {
  const city = grown('phoenixNest', 2e6);
  // What a city of that size has besides.
  for (const type of ['academy', 'guild', 'tavern', 'house', 'house', 'house'] as const)
    Object.assign(city.plots.find((site, i) => i > 8 && !site.type) ?? {}, { type });
  for (const site of city.plots) if (site.type) site.level = site.type === 'academy' ? 4 : 6;
  for (const [z, zone] of city.zones.entries()) Object.assign(zone, { unlocked: z < 4, bossKills: z < 4 ? 9 : 0 });
  city.priceMul = 0.5;
  city.heroes = Array.from({ length: 40 }, () =>
    Object.assign(newHero(city, 35, 'warrior', 'normal'), { weapon: 4, armor: 5, rune: 3 }),
  );
  expect(agendaOf(city).wait?.nearer).toBeUndefined();
  spawnMonster(city, 'broodmother', 56, 4, 80, 80, true);
  noteScouts(city);
  const near = (): number => Number(agendaOf(city).wait?.nearer?.match(/([\d.]+)%/)?.[1]);
  const had = near();
  const drill = agendaOf(city).steps.find(({ key }) => key === 'drill');
  expect(drill && priced(drill)).toMatch(/💰.* · \+\d+% against Crimson Phoenix/);
  dispatchCommand(city, 0, 'project', ['drill', 'b']);
  stepWorld(city, 0.05);
  expect(Math.abs(near() - had - (drill?.gain ?? 0))).toBeLessThan(1);
  expect(agendaOf(city).wait?.nearer).toContain(`(+${Math.round(near() - had)}% since your last visit)`);

  // What is dear and helps little comes after all that he could do besides.
  const named = (treasury: number): boolean => keys(Object.assign(city, { treasury })).includes('drill');
  expect([named(1e5), named(1e6)]).toEqual([false, true]);

  // A higher academy helps those who have had all its lessons.
  const plot = city.plots.findIndex(({ type }) => type === 'academy');
  const school = (training: number): Step | undefined => {
    const heroes = city.heroes.map((hero) => ({ ...hero, training }));
    const taught = { ...city, heroes };
    const foe = bossAhead(taught, 4);
    return foe && remedies(taught, foe).find(({ key }) => key === `raise:${plot}`);
  };
  expect([school(0), school(trainingCap(city))?.gain]).toEqual([undefined, expect.any(Number)]);

  // Gold for gear shows at once, before anybody has been to the smith.
  const [unarmed, gear] = [near(), agendaOf(city).steps.find(({ key }) => key === 'gear')];
  expect(gear?.gain).toBeGreaterThan(0);
  // What stood there until now doesn't keep its place before what does far more for its price.
  const rich = { ...city, treasury: 3e6 };
  const now = agendaOf(rich);
  const [cheap, dear] = ['gear', 'drill'].map((one) => now.steps.findIndex(({ key }) => key === one));
  expect(cheap).toBeLessThan(dear ?? 0);
  expect(agendaOf(rich, { ...now, steps: now.steps.slice(dear) }).steps).toEqual(now.steps);
  expect(dispatchCommand(city, 0, 'gear', [])).toBeFalsy();
  expect(Math.abs(near() - unarmed - (gear?.gain ?? 0))).toBeLessThan(1);
});

/** Its heroes learn for the next land, and a tome lies in store. */
function learning(castle: number, treasury: number): City {
  const city = grown('phoenixNest', treasury);
  for (const site of city.plots) if (site.type) site.level = castle;
  for (const [z, zone] of city.zones.entries()) Object.assign(zone, { unlocked: z < 4, bossKills: z < 4 ? 9 : 0 });
  city.heroes = [38, 37, 30, 20].map((level) => newHero(city, level));
  city.goods = { tome: 1 };
  return city;
}

test('a castle that can be paid comes before a tome out of the store', () => {
  expect(keys(learning(5, 1e7)).slice(0, 2)).toEqual(['raise:0', 'use:tome']);
});

test('who can pay for more hours of each night without feeling it does so before he buys what he has saved for', () => {
  const city = learning(6, 5e6);
  const inn = city.plots.findIndex(({ type }) => type === 'inn');
  Object.assign(city.plots[inn] ?? {}, { level: 5 });
  city.incomeHist = [{ ...city.income, tax: 5000 }];
  const steps = keys(city);
  expect(steps.indexOf(`raise:${inn}`)).toBe(steps.indexOf('build:tavern') - 1);
});

test('a tome says what it brings nearer, and the waiting is never empty', () => {
  const city = learning(6, 1e4);
  city.goods = {};
  const last = city.heroes[2];
  const near = (): number => Number(agendaOf(city).wait?.em.match(/(\d+)%/)?.[1]);
  const had = near();
  noteHosts(true);
  city.goods = { tome: 1, charm: 1 };
  const [tome] = agendaOf(city).steps;
  expect([tome?.key, tome?.way.v]).toEqual(['use:tome', `tome:${last?.id}`]);
  expect(dispatchCommand(city, 0, 'useGood', ['tome', last?.id])).toBeNull();
  expect(Math.abs(near() - had - (tome?.gain ?? 0))).toBeLessThanOrEqual(1);

  // What lies in store, and a room that he has never seen: each until it is had.
  Object.assign(city, { treasury: 0, priceMul: 0.5 });
  const taken = Object.values(DAILY_FLAGS).reduce((all, flag) => all | flag, 0);
  city.daily = { day: '2026-03-07', got: taken, inv: { chest: 1 } };
  city.ocak = { n: 8, got: 8 };
  const lodge = city.plots.findIndex(({ type }, i) => i > 0 && !type);
  city.plots[lodge] = { type: 'lodge', level: 1, revenue: 0, builtAt: 0 };
  const left = (): string[] => keys(city).filter((key) => /^(chest|medals|see:)/.test(key));
  // To found an alliance, without which nobody goes there, takes gold.
  expect(left()).toEqual(['chest', 'medals', 'see:city']);
  city.treasury = ALLY_FOUND.least;
  expect(left()).toEqual(['chest', 'medals', 'see:abyss']);
  expect(dispatchCommand(city, 0, 'openChest', [city.heroes[0]?.id])).toBeNull();
  expect(dispatchCommand(city, 0, 'ptUp', ['ra'])).toBeNull();
  expect(enterRoom(city, 'abyss')).toEqual({ act: 'ally', v: 'abyss' });
  expect(left()).toEqual([]);
  city.daily.day = '2026-03-08';
  expect(left()).toEqual(['see:city']);
  city.treasury = 1e6;
  expect(agendaOf(city).steps.map(priced)).toContainEqual(expect.stringContaining('party size up to 4'));
});

test.each([
  ['none', 0, 120, false],
  ['one, and the hour is used', 1, 61, true],
  ['one, and most of the hour would be lost', 1, 20, false],
  ['plenty', 12, 20, true],
  ['plenty, for a building that is nearly ready', 12, 2, false],
])('speed-ups in store are named where they help: %s', (_, h1, minutes, named) => {
  const city = grown('worldBoss', 0);
  city.daily = { day: '2026-03-07', inv: { h1 } };
  Object.assign(city.plots[1] ?? {}, { build: { end: city.time + 60 * minutes, to: 3 } });
  expect(spoils(city).map(({ key }) => key)).toEqual(named ? ['speed'] : []);
});

test('while the castle is built and the boss before the next land is still to come, gold goes to what helps there', () => {
  const city = grown('phoenixNest', 2e6);
  for (const site of city.plots) if (site.type) site.level = 5;
  for (const [z, zone] of city.zones.entries()) Object.assign(zone, { unlocked: z < 4, bossKills: z < 3 ? 9 : 1 });
  city.heroes = [34, 33, 30, 28].map((level) => newHero(city, level));
  Object.assign(city.plots[0] ?? {}, { build: { end: city.time + 3600, to: 6 } });
  expect(agendaOf(city).wait?.line).toContain('1 win so far, 1 more to go');
  spawnMonster(city, 'broodmother', 56, 4, 80, 80, true);
  expect(keys(city)).toEqual(expect.arrayContaining(['price', 'gear']));
  expect(keys(city)).not.toContain('projects');
});

test('land is only improved where the lord reads what it brings, and its button leads to that place', () => {
  const random = mulberry32(11);
  const steps = Array.from({ length: 12 }, () => {
    const city = newCity(1);
    Object.assign(city.plots[0] ?? {}, { level: 5 });
    const place = pickSite([], random) ?? { x: 0, y: 0 };
    city.terr = { own: SITE_HEXES.map((_, i) => i), ...hexAt(place.x, place.y) };
    return improve(Object.assign(city, { treasury: 1e9 }));
  }).filter((step) => step !== null);
  expect(steps.length).toBeGreaterThan(0);
  for (const { way, adds } of steps) expect([way.v, adds]).toEqual(['grove', expect.stringMatching(/\+\d/)]);
});

test('gold that a task soon brings once more is the first thing to do, until somebody is at it', () => {
  const city = grown('market', 1e6);
  const [hero] = city.heroes;
  if (hero) city.heroes = [1, 2, 3, 4].map((id) => ({ ...hero, id, level: 9 }));
  const mission = postMission(city, 'raid');
  if (!mission) throw new Error('no mission');
  city.missions.list = [Object.assign(mission, { level: 1, pw: 0, dur: 200 })];
  const first = (): string => agendaOf(city).steps.map(priced)[0] ?? '';
  expect(first()).not.toContain('568K');
  const offer = { g: [568_000, 0] as [number, number], n0: 0, until: city.time + 1800 };
  city.daily = { day: '2026-03-07', got: DAILY_FLAGS.double, redo: offer };
  expect(first()).toMatch(/Bring a team home.*\+568K gold within 30.min/);
  // What is done already is surer than a team.
  city.daily.quests = [{ id: 'edict', goal: 1, base: -1 }];
  expect(first()).toMatch(/Collect your rewards.*\+568K gold/);
  city.daily.quests = [];
  // No team would be back in time, once its lord has chosen it.
  city.daily.redo = { ...offer, until: city.time + missionTime(mission) + 20 };
  expect(first()).not.toContain('568K');
  city.daily.redo = offer;
  expect(sendMission(city, mission.id, [1, 2, 3])).toBeUndefined();
  expect(first()).not.toContain('568K');
});

test.each([
  [6, 0],
  [12, 1],
])('a small city sends out one team after the other: while one of %i heroes is out', (n, offered) => {
  const city = grown('market', 0);
  city.heroes = Array.from({ length: n }, () => newHero(city, 9));
  const mission = postMission(city, 'raid');
  if (!mission) throw new Error('no mission');
  Object.assign(mission, { level: 1, pw: 0 });
  city.missions.list = [mission];
  expect(bestMission(city)).toBe(mission);
  city.missions.list.push({ ...mission, id: 99, out: true });
  expect([bestMission(city)].filter(Boolean)).toHaveLength(offered);
});

test('no mission is worth a team that would be called away from a boss', () => {
  const city = grown('market', 0);
  const [hero] = city.heroes;
  if (hero) city.heroes = [1, 2, 3, 4].map((id) => ({ ...hero, id, level: 9 }));
  const mission = postMission(city, 'raid');
  city.missions.list = mission ? [Object.assign(mission, { level: 1, pw: 0 })] : [];
  expect(bestMission(city)).toBe(mission);
  const { id } = spawnMonster(city, 'glutton', 5, 0, 80, 80, true);
  // He may stand there for hours before anybody dares.
  expect(bestMission(city)).toBe(mission);
  for (const one of city.heroes) Object.assign(one, { state: 'hunting', target: id });
  expect(bestMission(city)).toBeUndefined();
});

/** A party could go into the Abyss, and a team on a mission: whether either is offered. */
function outings(city: City): () => boolean[] {
  Object.assign(city.plots[1] ?? {}, { type: 'lodge' });
  city.parties = [{ id: 1, ids: city.heroes.slice(0, 4).map(({ id }) => id) }] as City['parties'];
  const floors = { cur: 1, floors: [], trips: [], rows: [], log: [], top: [] };
  noteAbyss({ ...floors, myDay: 0, myWeek: 0, need: 1, ends: Number.MAX_SAFE_INTEGER });
  const mission = postMission(city, 'raid');
  city.missions.list = mission ? [Object.assign(mission, { level: 1, pw: 0 })] : [];
  return () => ['abyss', 'tab:missions'].map((key) => keys(city).includes(key));
}

test('nobody sets out for long while all nearly dare to fight the boss who bars the castle, nor in a raid', () => {
  const sent = (level: number, raided = false): boolean[] => {
    const city = Object.assign(barred(level), { treasury: 0, goods: {} });
    const offered = outings(city);
    if (raided) spawnMonster(city, 'glutton', 5, WALLS, 20, 20, false);
    return offered();
  };
  expect([sent(20), sent(20, true), sent(36)]).toEqual([
    [true, true],
    [false, false],
    [false, false],
  ]);
  noteAbyss();
});

test('the strongest are sent nowhere while the boss before the next land is about to come, or is being fought', () => {
  const city = grown('phoenixNest', 0);
  for (const site of city.plots) if (site.type) site.level = 5;
  city.heroes = [34, 33, 30, 28].map((level) => newHero(city, level));
  const offered = outings(city);
  const sent = (fallen: number): boolean[] => {
    for (const [z, zone] of city.zones.entries())
      Object.assign(zone, { unlocked: z < 4, bossKills: z < 3 ? 9 : fallen });
    return offered();
  };
  expect([sent(1), sent(9)]).toEqual([
    [false, false],
    [true, true],
  ]);
  // He can help others meanwhile, and isn't led to a tour.
  const list = [{ id: 7, mine: false, helped: false, n: 0 }];
  noteHelp({ assist: { given: 0, list } } as unknown as AllianceRecord);
  Object.assign(city, { takings: { s: 0, g: 0, days: [100] } });
  expect([sent(1), keys(city)]).toEqual([
    [false, false],
    ['pastime:help:7', 'watch'],
  ]);
  noteHelp();
  // Whoever is in town for a potion goes back to him.
  for (let i = 0; i < 8; i++) city.heroes.push(newHero(city, 28));
  const boss = spawnMonster(city, cityZones(city)[3]?.boss ?? '', 38, 3, 80, 80, true);
  boss.hp = 0.5 * boss.maxHp;
  expect(sent(1)).toEqual([false, false]);
  noteAbyss();
});

test('the gold button alone leads a new lord into the woods', () => {
  const city = newCity(7);
  const seen = new Set<string>();
  for (let i = 0; i < 60 * 60 && city.tutorial < 9; i++) {
    for (let j = 0; j < 20; j++) stepWorld(city, 0.05);
    checkTutorialQuest(city);
    const [step] = agendaOf(city).steps;
    expect(step).toBeDefined();
    if (step?.key.startsWith('see:')) seen.add(step.key);
    if (step && i % 5 === 0) take(city, step);
  }
  expect(TUTORIAL_QUESTS[city.tutorial]?.id).toBe('arena');
  // What lies far off is for those who have seen what is near.
  expect([...seen].slice(0, 2)).toEqual(['see:people', 'see:map']);
});

test('the way to the New Realm is a step like others, and saved for', () => {
  const city = grown('runes', 2e6);
  const [hall] = city.plots;
  if (hall) hall.level = REALM_HALL;
  city.goods = { ley: 3 };
  expect(keys(city)[0]).toBe('build:warp');
  city.treasury = 1e6;
  expect(agendaOf(city).steps.filter(({ cost }) => cost > 0.1 * buildingCost('warp', 1))).toEqual([]);
});

test('a second city is founded once somebody can settle there, and grows by more than its first settlers', () => {
  const home = grown('runes', 1e9);
  const [hall] = home.plots;
  if (hall) hall.level = REALM_HALL;
  home.plots[PORTAL_PLOT] = { type: 'warp', level: 1, revenue: 0, builtAt: 0 };
  home.heroes = Array.from({ length: REALM_PEOPLE }, () => newHero(home, WARP_LEVEL - 1));
  expect(keys(home)).not.toContain('found');
  // The one who is to have all his runes stays where he is.
  for (const hero of home.heroes.slice(0, 1)) hero.level = WARP_LEVEL;
  expect(keys(home)).not.toContain('found');
  for (const hero of home.heroes.slice(SETTLERS)) hero.level = WARP_LEVEL;
  // Nobody would be sent there as long as they are wanted against a boss.
  const foe = spawnMonster(home, 'glutton', 5, 0, 80, 80, true);
  Object.assign(home.zones[0] ?? {}, { bossKills: 0 });
  expect(keys(home)).not.toContain('found');
  Object.assign(home.zones[0] ?? {}, { bossKills: 1 });
  foe.hp = 0;
  // Nor while all who could settle there are on the road: the city would lie empty, and its gold waits for them.
  const settlers = home.heroes.filter(({ level }) => level >= WARP_LEVEL);
  for (const hero of settlers) hero.state = 'away';
  expect(keys(home)).not.toContain('found');
  for (const hero of settlers) Object.assign(hero, { state: 'town', stay: 1 });
  expect(keys(home)).not.toContain('found');
  for (const hero of settlers) hero.stay = undefined;
  expect(keys(home)).toContain('found');
  expect(foundRealm(home, 'coast')).toBeUndefined();
  const { realm } = home;
  if (!realm) throw new Error('no New Realm');
  const siege = REALM_GOALS.findIndex(({ id }) => id === 'siege');
  Object.assign(realm, { rq: siege, heroes: home.heroes.splice(0, SETTLERS), treasury: 0 });
  realm.totals.arrived = SETTLERS;
  realm.plots[5] = { type: 'house', level: 5, revenue: 0, builtAt: 0 };
  expect(keys(realm)[0]).toMatch('warp:');
  // The lord at its gates comes by a clock of his own.
  expect(agendaOf(realm).wait?.line).toContain('besiege');
  // Nobody is called away from a boss whom the old city is about to fight.
  const [meadows] = home.zones;
  if (meadows) meadows.bossKills = 0;
  spawnMonster(home, 'glutton', 5, 0, 80, 80, true);
  expect(keys(realm).join()).not.toContain('warp:');
  home.monsters = [];
  expect(keys(realm).join()).toContain('warp:');
  home.treasury = 1e6;
  expect(keys(realm).join()).not.toContain('warp:');
});

test('who can only look on in one city is led to the other as long as that could grow', () => {
  const home = grown('runes', 0);
  const realm = Object.assign(newCity(6), { world: 1, treasury: 1e5, heroes: [newHero(home, WARP_LEVEL)] });
  home.realm = realm;
  linkRealm(home);
  const first = (): string => agendaOf(home).steps.map(priced)[0] ?? '';
  expect(first()).toMatch(/New Realm: .*Castle/);
  Object.assign(realm, { treasury: 0, time: realm.time + 60 });
  expect(first()).not.toContain('New Realm');
  // The turtle, whose crystals bring settlers, doesn't stay for long.
  home.treasury = 1e8;
  const there = () => agendaOf(realm).steps[0];
  expect(there()).toMatchObject({ way: { act: 'city' }, from: expect.stringMatching(/^otherCity: \w/) });
  // To try on a new look is no reason to stay.
  home.cosm = { ...home.cosm, own: ['pat.stripe'], new: ['pat.stripe'] };
  expect(there()?.way.act).toBe('city');
  Object.assign(home, { goods: {}, turtle: { timer: 300, id: 1, kills: 0, gone: 0 } });
  expect(there()).toMatchObject({ label: expect.stringContaining('Old Realm: '), way: { act: 'focusTurtle' } });
});

test('a wall under attack isn’t mended after each blow', () => {
  const city = grown('runes', 1e9);
  const isMended = (share: number): boolean => {
    city.wall = { lv: 1, hp: share * wallMaxHp(1, false) };
    return chores(city).some(({ key }) => key === 'wall');
  };
  expect(isMended(0.8)).toBe(true);
  const raider = spawnMonster(city, 'blob', 5, 0, 40, 0, false);
  raider.zone = WALLS;
  expect([isMended(0.8), isMended(0.4)]).toEqual([false, true]);
});

test('the old city keeps the fare of all settlers who are still missing', () => {
  const home = grown('runes', 1e7);
  // The goal asks for a city project, and none is cheap any more.
  const projects = Object.fromEntries(PROJECTS.map(({ id }) => [id, 5]));
  Object.assign(home, { tutorial: TUTORIAL_QUESTS.length, goals: { n: 2 }, projects });
  const [hall] = home.plots;
  if (hall) hall.level = REALM_HALL;
  home.plots[PORTAL_PLOT] = { type: 'warp', level: 1, revenue: 0, builtAt: 0 };
  home.heroes = Array.from({ length: REALM_PEOPLE }, (_, i) => newHero(home, i < 12 ? WARP_LEVEL : 40));
  expect(foundRealm(home, 'coast')).toBeUndefined();
  home.treasury = SETTLERS * warpFee(home, newHero(home, WARP_LEVEL));
  const [first, ...others] = keys(home);
  expect([first?.split(':')[0], others.includes('projects')]).toEqual(['warp', false]);
  // Without a crystal nobody can go, and the lord is told what he sits on.
  expect(agendaOf({ ...home, treasury: 50, goods: {} }).saving).toContain(`${SETTLERS} more heroes`);
  Object.assign(home.realm ?? {}, {
    totals: { ...home.totals, arrived: SETTLERS },
    heroes: home.heroes.slice(-SETTLERS),
  });
  for (const zone of home.zones) zone.unlocked = true;
  expect(keys(home)[0]).toBe('projects');
});

test('crystals for the way to the New Realm are gathered before the last one is gone, and nobody is sent to wait for them', () => {
  const home = grown('runes', 1e8);
  const [hall] = home.plots;
  if (hall) hall.level = REALM_HALL;
  home.plots[PORTAL_PLOT] = { type: 'warp', level: 1, revenue: 0, builtAt: 0 };
  home.heroes = Array.from({ length: REALM_PEOPLE }, () => newHero(home, WARP_LEVEL));
  expect(foundRealm(home, 'coast')).toBeUndefined();
  const turtle = { timer: 300, id: -1, kills: 0, gone: 0 };
  Object.assign(home, { turtle, goods: { ley: 0 } });
  expect(buildAdvice(home, 20).find(({ icon }) => icon === '🔮')?.text).toContain('5:00');
  expect(keys(home)).not.toContain('mtab:kahya');
  turtle.id = spawnMonster(home, 'turtle', 20, 0, 80, 80, false).id;
  const called = [59, 60].map((ley) => keys({ ...home, goods: { ley } }).includes('ad:ley'));
  expect(called).toEqual([true, false]);
});

test('an old city that has reached all names its next land, and saves for what counts in both cities', () => {
  const home = grown('runes', 1e6);
  Object.assign(home, { tutorial: TUTORIAL_QUESTS.length, goals: { n: 3 }, realm: newCity(6, 1) });
  const settlers = Array.from({ length: SETTLERS }, () => newHero(home, WARP_LEVEL));
  Object.assign(home.realm ?? {}, { totals: { ...home.totals, arrived: SETTLERS }, heroes: settlers });
  for (const [i, site] of home.plots.entries())
    Object.assign(site, { type: site.type ?? ordinaryKinds(home)[i % 20], level: 10 });
  const far = home.zones.length - 1;
  for (const [z, zone] of home.zones.entries()) Object.assign(zone, { unlocked: z < far, bossKills: 9 });
  home.heroes = [WARP_LEVEL, WARP_LEVEL, 60].map((level) => newHero(home, level));
  const barred = (): string => agendaOf(home).castle;
  expect(barred()).toMatch(/Bonebreaker Peaks: .*3 heroes/);
  // The card tells of it already.
  expect(agendaOf(home).later.filter(({ text }) => text.includes('Bonebreaker'))).toEqual([]);
  const [before] = home.zones.slice(far - 1);
  Object.assign(before ?? {}, { bossKills: 1 });
  const king = spawnMonster(home, 'giantking', 90, far - 1, 80, 80, true);
  expect(barred()).toMatch(/Bonebreaker Peaks: .*\d% of the strength they want for Ancient Giant King/);
  // Beside a goal that asks for his next fall only the rest is said.
  const { wait = null } = toGrow(home) ?? {};
  expect(castleLine(home, wait, wait && { ...wait, line: '' })).toMatch(/Bonebreaker Peaks: 1 win so far/);
  expect(dispatchCommand(home, 0, 'zRule', [far - 1, 2, 0])).toBeFalsy();
  expect(barred()).toMatch(/ is closed: nobody fights Ancient Giant King/);
  expect(keys(home)).toContain(`rule:${far - 1}`);
  dispatchCommand(home, 0, 'zRule', [far - 1, 0, 0]);
  Object.assign(before ?? {}, { bossKills: 9 });
  king.hp = 0;
  home.heroes.push(...[90, 90, 90, 90].map((level) => newHero(home, level)));
  Object.assign(home.zones[far] ?? {}, { moon: 1 });
  expect(barred()).toMatch(/Crimson Moon.*Bonebreaker Peaks/);
  // A day after it has risen.
  tellTime(home, Date.UTC(1970, 0, 5, 21));
  expect(barred()).toMatch(/Bonebreaker Peaks · it sets in 13d; .*Zones/);
  Object.assign(home, { treasury: 100, projects: finished });
  expect(agendaOf(home).saving).toMatch(/Explore Bonebreaker Peaks.*you pick who goes.* more gold/);
  // To whom its price is little it needn't wait for the moon to set.
  const [land] = agendaOf({ ...home, treasury: 4e7 }).steps;
  expect(land && priced(land)).toMatch(/Explore Bonebreaker Peaks.*you pick who goes/);
});

test('a city of the New Realm that everybody has left is settled again, and says whom it waits for', () => {
  const home = grown('runes', 1e7);
  const [hall] = home.plots;
  if (hall) hall.level = REALM_HALL;
  home.plots[PORTAL_PLOT] = { type: 'warp', level: 1, revenue: 0, builtAt: 0 };
  home.heroes = Array.from({ length: REALM_PEOPLE }, () => newHero(home, WARP_LEVEL));
  expect(foundRealm(home, 'coast')).toBeUndefined();
  const { realm } = home;
  if (!realm) throw new Error('no New Realm');
  // Its goals have gone on since its first settlers came.
  Object.assign(realm, { rq: 3, treasury: 0 });
  realm.totals.arrived = SETTLERS;
  const ways = [home, realm].map((city) => keys(city)[0]?.split(':')[0]);
  expect([...ways, crossers(home).length > 1]).toEqual(['warp', 'warp', true]);
  // Whom the old city needs for a fight nobody sends over, neither one by one nor together.
  const boss = spawnMonster(home, 'glutton', 5, 0, 80, 80, true);
  Object.assign(home.zones[0] ?? {}, { bossKills: 0 });
  expect([agendaOf(realm).wait?.line, crossers(home)]).toEqual([expect.stringMatching(/fight .* before/), []]);
  boss.hp = 0;
  // Nobody is needed for one whose ground is closed, however near they are to a fight with him.
  for (const [z, zone] of home.zones.entries()) Object.assign(zone, { unlocked: z < 5, bossKills: 0 });
  home.heroes = home.heroes.map((hero) => ({ ...hero, weapon: 7, armor: 7 }));
  const cross = (m: 0 | 2): boolean => {
    home.zr = { 4: { m } };
    home.monsters = [];
    spawnMonster(home, cityZones(home)[4]?.boss ?? '', cityZones(home)[4]?.maxL ?? 1, 4, 80, 80, true);
    return crossers(home).length > 0;
  };
  expect([cross(0), cross(2)]).toEqual([false, true]);
  home.monsters = [];
  home.goods = {};
  expect(agendaOf(realm).wait?.line).toBe(t('game.rules.warpNoLey', { n: WARP_LEY }));
  for (const hero of home.heroes) hero.level = 40;
  Object.assign(home.heroes[5] ?? {}, { name: 'Ada Bright', level: 80 });
  expect(agendaOf(realm).wait?.line).toMatch(/85.*Ada.*80/);
});

test('a city full of houses is told what its goal waits for, once the gold for it is there', () => {
  const city = grown('arena', 1e5);
  city.plots = city.plots.map((site, i) =>
    site.type || !isBuildPlot(i) ? site : { type: 'house', level: i === 30 ? 1 : 2, revenue: 0, builtAt: 0 },
  );
  const { wait, steps } = agendaOf(city);
  expect([wait?.line, steps.find(({ key }) => key.startsWith('room'))?.way]).toEqual([
    expect.stringContaining('Arena'),
    { act: 'focusPlot', v: '30' },
  ]);
  // Nobody loses his bed by it.
  for (const site of city.plots) if (site.type === 'house') site.level = 1;
  while (city.heroes.length < housingCap(city)) city.heroes.push(newHero(city, 5));
  expect(keys(city)).toContain('raise:8');
  city.treasury = 100;
  expect(agendaOf(city).wait?.saves).toBe(buildingCost('arena', 1));
  // Nothing else has to go.
  city.treasury = 1e5;
  city.plots = city.plots.map((site) => (site.type === 'house' ? { ...site, type: 'tower' } : site));
  expect(keys(city).join()).not.toContain('room');
});

test('where idle houses fill the city one goes for what is missing, and none of them is raised', () => {
  const city = grown('worldBoss', 1e5);
  city.plots = city.plots.map((site, i) =>
    site.type || !isBuildPlot(i) ? site : { type: 'house', level: i === 30 ? 1 : 2, revenue: 0, builtAt: 0 },
  );
  const raised = (): boolean => keys(city).some((key) => city.plots[Number(key.split('raise:')[1])]?.type === 'house');
  expect([keys(city).includes('room:30'), raised()]).toEqual([true, false]);
  Object.assign(city.plots[30] ?? {}, { type: null, level: 0 });
  expect(keys(city).join()).not.toContain('room');
  expect(keys(city)).toContain('build:tavern');
});

test('the New Realm says that its machine recharges, and whoever was sent sets out on nothing else', () => {
  const home = grown('runes', 1e7);
  const [hall] = home.plots;
  if (hall) hall.level = REALM_HALL;
  home.plots[PORTAL_PLOT] = { type: 'warp', level: 1, revenue: 0, builtAt: 0 };
  home.heroes = Array.from({ length: REALM_PEOPLE }, () => newHero(home, WARP_LEVEL));
  expect(foundRealm(home, 'coast')).toBeUndefined();
  const [sent] = home.heroes;
  const { realm } = home;
  if (!sent || !realm) throw new Error('nobody to send');
  sendWarp(home, sent.id);
  home.warpReady = home.time + 600;
  expect(agendaOf(realm).wait?.line).toBe(t('game.rules.warpRecharge', { n: 10 }));
  home.warpReady = 0;
  // She may be hunting or asleep.
  expect(agendaOf(realm).wait?.line).toContain('then sets out');
  sent.goal = { k: 'warp' };
  expect(agendaOf(realm).wait?.line).toContain('on the way');
  postMission(home);
  const [mission] = home.missions.list;
  expect(mission && freeFor(home, mission)).toHaveLength(REALM_PEOPLE - 1);
});

test('the gold button alone, pressed in both cities, settles the New Realm', () => {
  const home = grown('runes', 1e7);
  const [hall] = home.plots;
  if (hall) hall.level = REALM_HALL;
  home.plots[PORTAL_PLOT] = { type: 'warp', level: 1, revenue: 0, builtAt: 0 };
  const folk = Array.from({ length: REALM_PEOPLE }, (_, i) => newHero(home, i < 3 ? WARP_LEVEL : 40));
  home.heroes = folk;
  expect(foundRealm(home, 'coast')).toBeUndefined();
  const { realm } = home;
  if (!realm) return;
  // The rest would only take time.
  home.heroes = folk.slice(0, 6);
  home.treasury = 250_000;
  // Its castle comes first, and pays for the shops.
  realm.treasury = buildingCost('townhall', 2);
  for (let second = 0; second < 5 * 60; second++) {
    for (let i = 0; i < 20; i++) stepWorld(home, 0.05);
    if (second % 20 > 0) continue;
    for (const city of [home, realm]) {
      const [step] = agendaOf(city).steps;
      if (step) take(city, step);
    }
  }
  expect([realm.totals.arrived > 0, realm.plots[0]?.level]).toEqual([true, 2]);
  realm.treasury = 1000;
  for (let press = 0; press < 3; press++) {
    const [step] = agendaOf(realm).steps;
    if (step) take(realm, step);
  }
  expect(realm.plots.map(({ type }) => type)).toEqual(expect.arrayContaining(['inn', 'blacksmith', 'alchemist']));
});

test.each([
  ['waits for the last coins of its castle', 0.9, []],
  ['builds its first shops while those are far', 0.5, ['build:inn']],
])('the New Realm, whose first hero has been there for a while, %s', (_, part, wanted) => {
  const realm = newCity(5, 1);
  const home = Object.assign(newCity(6), { realm });
  linkRealm(home);
  realm.heroes = [newHero(realm, WARP_LEVEL)];
  Object.assign(realm, { time: 1000, treasury: part * buildingCost('townhall', 2) });
  expect(keys(realm).filter((key) => key === 'build:inn')).toEqual(wanted);
});

test.each([
  ['a young city earns more from minute to minute', 1800, 0, 100, /about 15.min/],
  ['prizes come again', 1e7, 100, 100, /about 20.min/],
  ['what is due to the heroes by now is missing though it lies there', 1e7, 0, 4100, /wages/],
])('the gold that is missing is foretold as it comes: %s', (_, time, once, treasury, line) => {
  const city = at('arena', treasury);
  city.incomeHist = Array.from({ length: 30 }, () => ({ ...city.income, shop: 100, service: once, once }));
  Object.assign(city, { time, minuteTimer: 1 });
  expect(missingGold(city, 4100)).toMatch(line);
});

test('no lord is too rich for a goal that asks for runes: he pays for one hero after the other', () => {
  const city = grown('runes', 1e12);
  city.heroes = [newHero(city, 60), Object.assign(newHero(city, 60), { weapon: 5, armor: 5, rune: 9 })];
  Object.assign(city, { tutorial: TUTORIAL_QUESTS.length, goals: { n: 0 } });
  expect(goalPlan(city, { k: 'runes' }, null)).toMatchObject({ step: { key: `gear:${city.heroes[1]?.id}` } });
  // Those who are paid go to the shops before the next are.
  city.heroes = Array.from({ length: 12 }, () =>
    Object.assign(newHero(city, 60), { weapon: 5, armor: 5, rune: 9, state: 'hunting' }),
  );
  const named = (): Step | null => stepOf(goalPlan(city, { k: 'runes' }, null));
  let paid = 0;
  for (let step = named(); step && paid < 12; step = named(), paid++) payGear(city, Number(step.way.v));
  expect(paid).toBe(6);
});

test('a lord who is after runes pays for those who lack some, and not for what is forged for all the others', () => {
  const city = grown('runes', 1e8);
  const spot = city.plots.findIndex(({ type }, plot) => plot > 0 && type === null);
  city.plots[spot] = { type: 'workshop', level: 1, revenue: 0, builtAt: 0 };
  city.mats = { frost: 2 };
  const fine = { weapon: 5, armor: 5 };
  const last = Object.assign(newHero(city, 20), fine);
  city.heroes = Array.from({ length: 24 }, () => Object.assign(newHero(city, 60), fine, { rune: RUNES_MAX }));
  city.heroes.push(last);
  expect(goalPlan(city, { k: 'runes' }, null)).toMatchObject({ step: { key: `gear:${last.id}` } });
});

test('a forging is paid for one hero, and for nobody else until he has been to the shop', () => {
  const city = grown('runes', 1e8);
  city.plots[20] = { type: 'workshop', level: 1, revenue: 0, builtAt: 0 };
  city.mats = { scale: 9 };
  city.heroes = [60, 50].map((level) => Object.assign(newHero(city, level), { weapon: 5, armor: 5, rune: RUNES_MAX }));
  const [first, second] = city.heroes;
  const plan = (): Plan => goalPlan(city, { k: 'forge' }, null);
  expect(plan()).toMatchObject({ step: { key: `gear:${first?.id}` } });
  payGear(city, first?.id);
  expect([stepOf(plan()), plan()?.wait?.line]).toEqual([null, expect.stringContaining('goes shopping soon')]);
  // He has spent it on something else.
  Object.assign(first ?? {}, { gold: 0, outfit: undefined, state: 'away' });
  expect(plan()).toMatchObject({ step: { key: `gear:${second?.id}` } });
});

test('what takes hours is told as it comes while its lord is away, but on his first evening', () => {
  const city = grown('worldBoss', 0);
  Object.assign(city, { time: 1e7, incomeHist: [{ ...city.income, shop: 500 }] });
  const told = (level: number): string => {
    Object.assign(city.plots[0] ?? {}, { level });
    return missingGold(city, 30_000);
  };
  expect([told(3), told(4)]).toEqual([expect.stringMatching(/about 60.min/), expect.stringMatching(/about 2.h/)]);
  creditAbsence(city, 2 * HOUR_S);
  expect(city.treasury / 30_000).toBeCloseTo(1, 1);
});

test('the lord of the Black Keep is told from the Lich who comes to the altar', () => {
  const city = grown('phoenixNest', 2e6);
  for (const site of city.plots) if (site.type) site.level = 7;
  for (const [z, zone] of city.zones.entries()) Object.assign(zone, { unlocked: z < 5, bossKills: z < 5 ? 9 : 0 });
  city.heroes = Array.from({ length: 5 }, () => newHero(city, 40));
  spawnMonster(city, 'lich', 56, 5, 80, 80, true);
  expect(toCastle(city)?.wait?.nearer).toContain('Black Lich (Black Keep) waits there');
});

/** An old city of the last castle with all its buildings and lands, beside a New Realm that has its first settlers. */
function rich(treasury: number): City {
  const home = grown('runes', treasury);
  Object.assign(home, { tutorial: TUTORIAL_QUESTS.length, goals: { n: 3 }, realm: newCity(6, 1) });
  const settlers = Array.from({ length: SETTLERS }, () => newHero(home, WARP_LEVEL));
  Object.assign(home.realm ?? {}, { totals: { ...home.totals, arrived: SETTLERS }, heroes: settlers });
  linkRealm(home);
  for (const [i, site] of home.plots.entries())
    Object.assign(site, { type: site.type ?? ordinaryKinds(home)[i % 20], level: 10 });
  for (const zone of home.zones) Object.assign(zone, { unlocked: true, bossKills: 9 });
  home.heroes = Array.from({ length: 6 }, () => newHero(home, 60));
  return home;
}

test('whoever has more gold than he can use is shown a wonder, and before it a project as long as that costs less', () => {
  const home = rich(0);
  const price = wonderCost(home, 'colossus');
  const offered = (treasury: number): string[] =>
    keys(Object.assign(home, { treasury })).filter((key) => ['wonder', 'projects'].includes(key));
  expect([offered(3 * price), offered(0.9 * price)]).toEqual([['projects', 'wonder'], ['projects']]);
  home.projects = finished;
  expect([offered(3 * price), offered(0.9 * price)]).toEqual([['wonder'], []]);
  expect(agendaOf(home).saving).toMatch(/both cities.* more gold/);
});

test('who has gold for both reads of the wonder before the dozens of small works', () => {
  const home = rich(0);
  home.projects = finished;
  for (const site of home.plots.slice(3, 9)) site.level = 3;
  home.treasury = 3 * wonderCost(home, 'colossus');
  expect(keys(home)[0]).toBe('wonder');
});

test('a project for which the goal waits is named once, though its gold is hours away', () => {
  const home = rich(1e5);
  const projects = Object.fromEntries(PROJECTS.map(({ id }) => [id, 9]));
  Object.assign(home, { time: 1e7, goals: { n: 2 }, projects, incomeHist: [{ ...home.income, shop: 4e4 }] });
  const { wait, saving } = agendaOf(home);
  expect([wait?.line, saving]).toEqual([expect.stringContaining('more gold'), '']);
});

test('in the New Realm, too, a project comes first as long as it costs less than a wonder, and none takes the gold that lies ready', () => {
  const home = rich(0);
  const { realm } = home;
  if (!realm) throw new Error('no New Realm');
  for (const [i, site] of realm.plots.entries())
    Object.assign(site, { type: site.type ?? ordinaryKinds(realm)[i % 20], level: 10 });
  for (const zone of realm.zones) Object.assign(zone, { unlocked: true, bossKills: 9 });
  home.wonders = Object.fromEntries(WONDERS.map(({ id }) => [id, 2]));
  const price = wonderCost(home, 'colossus');
  const first = (treasury: number): string | undefined => keys(Object.assign(realm, { treasury }))[0];
  expect(first(1.01 * price)).toBe('projects');
  realm.projects = Object.fromEntries(
    PROJECTS.map(({ id, base, mul }) => [id, Math.ceil(Math.log(price / base) / Math.log(mul))]),
  );
  expect([first(1.01 * price), first(3 * price)]).toEqual(['wonder', 'wonder']);
});

test('while he saves for something great his builders have what he doesn’t feel beside it', () => {
  const home = rich(0);
  Object.assign(home, { projects: finished, incomeHist: [{ ...home.income, shop: 1e5 }] });
  const spot = home.plots.findIndex(({ type }) => type === 'market');
  Object.assign(home.plots[spot] ?? {}, { level: 3 });
  home.treasury = 0.8 * wonderCost(home, 'colossus');
  expect(agendaOf(home).steps.map(({ key }) => key)).toContain(`raise:${spot}`);
});

test.each([
  ['nobody hunts any more', 0],
  ['only a few hunt who are too weak', 2],
])('a goal for which %s asks who does, and then leaves the button to what he can buy', (_, few) => {
  vi.stubGlobal('localStorage', memoryStorage());
  const { realm } = rich(0);
  if (!realm) throw new Error('no New Realm');
  Object.assign(realm, { rq: REALM_GOALS.findIndex(({ id }) => id === 'forge'), treasury: 1e9 });
  for (const [i, site] of realm.plots.entries())
    Object.assign(site, { type: site.type ?? ordinaryKinds(realm)[i % 20], level: 10 });
  realm.plots[20] = { type: 'workshop', level: 1, revenue: 0, builtAt: 0 };
  for (const zone of realm.zones) Object.assign(zone, { unlocked: true, bossKills: 9 });
  realm.forged = { weapon6: 3, armor6: 3 };
  realm.mats = { frost: 99, void: 1 };
  realm.heroes = Array.from({ length: 20 }, (_, i) =>
    Object.assign(newHero(realm, i < few ? 330 : 1500, 'warrior', 'normal'), { weapon: 7, armor: 7 }),
  );
  spawnMonster(realm, 'elderwyrm', 116, 3, 160, 0, true);
  const { steps, saving } = agendaOf(Object.assign(realm, { treasury: 1000 }));
  const [rule] = steps;
  // It costs nothing: he reads what he saves for, too.
  expect([rule?.key, saving]).toEqual(['left:3', expect.stringContaining('more gold')]);
  realm.treasury = 1e9;
  notePassed(`realm ${rule?.key}`, today(realm));
  expect(agendaOf(realm).steps[0]?.cost).toBeGreaterThan(0);
  vi.unstubAllGlobals();
});

test('a lord is led to what the Paragon weapon lacks while other goals go on, and reads how to get it', () => {
  const { realm } = rich(1e9);
  if (!realm) throw new Error('no New Realm');
  Object.assign(realm, { rq: REALM_GOALS.findIndex(({ id }) => id === 'epic'), treasury: 1e9, mats: {} });
  for (const [i, site] of realm.plots.entries())
    Object.assign(site, { type: site.type ?? ordinaryKinds(realm)[i % 20], level: 10 });
  realm.plots[20] = { type: 'workshop', level: 5, revenue: 0, builtAt: 0 };
  realm.plots[21] = { type: 'epic', level: 1, revenue: 0, builtAt: 0 };
  for (const zone of realm.zones) Object.assign(zone, { unlocked: true, bossKills: 9 });
  realm.heroes = Array.from({ length: 20 }, () =>
    Object.assign(newHero(realm, 1500, 'warrior', 'normal'), { weapon: 7, armor: 7 }),
  );
  const { goal, steps } = agendaOf(realm);
  const way = steps.find(({ key }) => key === 'left:3');
  expect([goal?.endless, way?.why]).toEqual([true, expect.stringMatching(/Ancient Dragon leaves.*if you pick them/)]);
});

test('nobody is sent away for whose runes the goal has just been paid, and the others go together', () => {
  const home = rich(1e9);
  home.tutorial = TUTORIAL_QUESTS.findIndex(({ id }) => id === 'runes');
  Object.assign(home, { goods: { ley: 9 } });
  home.plots[PORTAL_PLOT] = { type: 'warp', level: 1, revenue: 0, builtAt: 0 };
  Object.assign(home.realm?.plots[5] ?? {}, { type: 'house', level: 5 });
  const [champion, ...others] = home.heroes.slice(0, 4);
  for (const hero of home.heroes.slice(0, 4)) hero.level = WARP_LEVEL;
  Object.assign(champion ?? {}, { rune: 7, level: WARP_LEVEL + 5 });
  const way = (): string | undefined => keys(home).find((key) => key.startsWith('warp:'));
  expect(way()?.split(':')[1]?.split(',').map(Number).sort()).toEqual(others.map(({ id }) => id).sort());
  Object.assign(champion ?? {}, { rune: 10 });
  home.tutorial = TUTORIAL_QUESTS.length;
  expect(way()).toContain(`${champion?.id}`);
});

test('who has shut his gates reads why nobody comes, and opens them by the gold button', () => {
  const city = grown('heroes12', 200);
  const [house] = city.plots.slice(9);
  if (house) Object.assign(house, { type: 'house', level: 2 });
  dispatchCommand(city, 0, 'gates', []);
  const { steps, wait } = agendaOf(city);
  expect([steps[0]?.way.act, wait?.line]).toEqual(['gates', expect.stringContaining('Shut')]);
  dispatchCommand(city, 0, 'gates', []);
  expect(keys(city)).not.toContain('gates');
});

test('a New Realm behind shut gates is told that no guest comes to its Caravanserai', () => {
  const home = rich(0);
  const { realm } = home;
  if (!realm) throw new Error('no New Realm');
  const told = (): boolean => buildAdvice(realm, 20).some(({ text }) => text === t('wall.shut.1'));
  dispatchCommand(home, 1, 'gates', []);
  expect(told()).toBe(false);
  realm.plots[6] = { type: 'motel', level: 1, revenue: 0, builtAt: 0 };
  expect(told()).toBe(true);
});

test('what a New Age waits for is named, and no notice sold for it: ore for the Space Center, and who could explore an isle', () => {
  const { realm } = rich(0);
  if (!realm) throw new Error('no New Realm');
  Object.assign(realm.plots[0] ?? {}, { level: 8 });
  for (const [z, zone] of realm.zones.entries())
    Object.assign(zone, { unlocked: !cityZones(realm)[z]?.front?.sky, bossKills: 9 });
  const told = buildAdvice(realm, 30);
  expect(told.find(({ icon }) => icon === '🚀')).toMatchObject({ text: expect.stringMatching(/storehouse: 0 \/ 0/) });
  expect(told.filter(({ act }) => act === 'announce')).toEqual([]);
  expect(told.map(({ text }) => text).join()).toMatch(/To explore .*Isle/);
});

test('once raids come from another side than his watchtowers see, he is offered one where they pass', () => {
  const city = grown('worldBoss', 1e4);
  const blind = city.plots.findIndex(({ type }, i) => i > 8 && !type && isBuildPlot(i) && !seesRaids(city, i, 3));
  city.plots[blind] = { type: 'tower', level: 3, revenue: 0, builtAt: 0 };
  city.plots[20] = { type: 'tavern', level: 1, revenue: 0, builtAt: 0 };
  const [step] = opened(city);
  expect(step?.key).toBe('build:tower');
  const plot = Number.parseInt(step?.way.v ?? '', 10);
  expect(seesRaids(city, plot)).toBe(true);
  expect(buildOnPlot(city, plot, 'tower')).toBeFalsy();
  expect(opened(city).map(({ key }) => key)).not.toContain('build:tower');
});

test('what drives heroes away comes before the goal, however often their lord has passed it over', () => {
  vi.stubGlobal('localStorage', memoryStorage());
  const city = grown('arena', 1e5);
  city.plots[20] = { type: 'tavern', level: 1, revenue: 0, builtAt: 0 };
  city.heroes = Array.from({ length: 6 }, () => Object.assign(newHero(city, 9), { happiness: 10 }));
  Object.assign(city, { taxRate: 0.5, daily: { day: 'b' } });
  for (const day of ['a', 'b']) notePassed('mood', day);
  expect(keys(city)[0]).toBe('build:arena');
  for (const hero of city.heroes.slice(0, 2)) hero.unhappyTime = 5;
  // Whoever asks why it stands there is told the row, and the advisor's thought.
  expect(agendaOf(city).steps[0]).toMatchObject({ key: 'mood', from: 'urgent: mood' });
  vi.unstubAllGlobals();
});

test.each([
  ['an edict', 'edict', 'ce', 'festival'],
  ['a bounty', 'bounty', 'cb', 'boss:0'],
] as const)(
  'the quest of the day that asks for %s is paid out of savings, and named, as long as it isn’t done',
  (_, id, done, key) => {
    const city = grown('worldBoss', 0.9 * buildingCost('townhall', 3));
    spawnMonster(city, 'glutton', 5, 0, 80, 80, true);
    expect(agendaOf(city).saving).toMatch('Castle');
    city.daily = { day: 'a', quests: [{ id, goal: 1, base: 0 }] };
    expect(agendaOf(city).steps.find((one) => one.key === key)?.why).toMatch('Daily quests');
    city.daily[done] = 1;
    expect(keys(city)).not.toContain(key);
  },
);

test('who has torn down his houses is told of beds, not of a feast', () => {
  const city = grown('worldBoss', 1e5);
  city.plots[20] = { type: 'tavern', level: 1, revenue: 0, builtAt: 0 };
  const [hero] = city.heroes;
  if (hero) city.heroes = Array.from({ length: 60 }, (_, i) => ({ ...hero, id: 900 + i }));
  expect(keys(city)).toContain('build:house');
  expect(keys(city)).not.toContain('festival');
});

test('what he has passed over on two days gives way, until he presses it', () => {
  vi.stubGlobal('localStorage', memoryStorage());
  const city = grown('worldBoss', 200);
  city.daily = { day: 'a' };
  const [first, second] = agendaOf(city).steps;
  const leads = (day: string): string | undefined => {
    city.daily = { day };
    const [lead] = agendaOf(city).steps;
    notePassed(first?.key ?? '', day);
    return lead?.key;
  };
  expect([leads('a'), leads('a'), leads('b'), leads('b'), leads('c')]).toEqual(
    [first, first, first, second, first].map((step) => step?.key),
  );
  noteTaken(first?.key ?? '');
  expect([leads('d'), leads('d')]).toEqual([first?.key, first?.key]);
  // Who wants nothing of it still isn't told to look on.
  for (const day of ['e', 'f']) for (const { key } of agendaOf(city).steps) notePassed(key, day);
  city.daily = { day: 'f' };
  expect(agendaOf(city).steps.map(isIdle)[0]).toBe(false);
  vi.unstubAllGlobals();
});

test('of the houses that make heroes stronger a lord is offered the greatest whose price he doesn’t feel', () => {
  const { realm } = rich(0);
  if (!realm) throw new Error('no New Realm');
  Object.assign(realm.plots[0] ?? {}, { level: 10 });
  for (const [i, kind] of POWER_BUILDINGS.entries())
    realm.plots[i + 1] = { type: kind, level: kind === 'warhall' ? 1 : 2, revenue: 0, builtAt: 0 };
  const next = (treasury: number): string | undefined => {
    const [step] = strengthen(Object.assign(realm, { treasury }));
    return realm.plots[Number(step?.key.split(':')[1])]?.type ?? undefined;
  };
  expect([next(1e4), next(3e7)]).toEqual(['blacksmith', 'warhall']);
});

test('a new look that he doesn’t care for gives way to what he hasn’t seen, and on the next day to his heroes', () => {
  vi.stubGlobal('localStorage', memoryStorage());
  const city = Object.assign(grown('runes', 0), { cosm: { own: ['pat.stripe'], new: ['pat.stripe'], sel: {} } });
  const first = (): string | undefined => keys(city)[0];
  expect(first()).toBe('wear');
  city.worldBoss.active = true;
  expect(first()).toBe('giant');
  city.worldBoss.active = false;
  notePassed('wear', today(city));
  expect(first()).toBe('see:people');
  enterRoom(city, 'people');
  expect(first()).toBe('wear');
  noteTaken('wear');
  for (const day of ['a', today(city)]) notePassed('wear', day);
  expect(first()).toBe('watch');
  vi.unstubAllGlobals();
});

test('who would only look on has something to do for its own sake, behind each task, and not while others fight', () => {
  vi.stubGlobal('localStorage', memoryStorage());
  const day = '2026-03-03';
  const city = Object.assign(grown('runes', 0), { takings: { s: 0, g: 0, days: [100] }, daily: { day } });
  city.raid.timer = 400;
  // The next room comes in a few minutes.
  enterRoom(city, 'people');
  const all = ['daily', 'pastime:tour', 'watch'];
  expect(keys(city)).toEqual(all);
  // Nor does a task that he has passed over give way to it.
  for (const one of ['2026-03-02', day]) notePassed('daily', one);
  expect(keys(city)).toEqual(all);
  // A lair is gone before long, or raids the city.
  city.lair.id = 7;
  expect(keys(city)).toEqual(['daily', 'watch']);
  city.lair.id = -1;
  city.raid.active = true;
  expect(keys(city)).toEqual(['daily', 'watch']);
  vi.unstubAllGlobals();
});

test('who comes home reads of a new room first, and is led to what he can do', () => {
  vi.stubGlobal('localStorage', memoryStorage());
  const home = Object.assign(grown('runes', 1200), { takings: { s: 0, g: 0, days: [100] }, realm: newCity(6, 1) });
  home.realm.heroes = Array.from({ length: 20 }, () => newHero(home.realm, WARP_LEVEL));
  linkRealm(home);
  const [room, next] = agendaOf(home).steps;
  expect([room?.key, quickAction(home)?.v]).toEqual(['see:league', `${next?.way.act}:${next?.way.v}`]);
  // A giant doesn't stay for long.
  home.worldBoss.active = true;
  expect([home, home.realm].flatMap((city) => keys(city)).filter((key) => key.startsWith('see:'))).toEqual([]);
  vi.unstubAllGlobals();
});
