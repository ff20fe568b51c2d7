/*
 * Gives the lord's building and exploring commands to a rich city with a high castle and checks
 * both answers they can give: undefined when the thing is done, or a translated reason when it is
 * refused. Refusals run through `refused`, which also demands that the city stays untouched. Most
 * tests bend a fresh city with `put` and direct assignments until just the rule in question stands
 * in the way, and where two rules are broken at once, the reason shows which is asked first.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import { t } from '../../core/i18n';
import { newHero } from '../../core/state/hero';
import { newCity } from '../../core/state/newcity';
import { type BuildingId, buildingCost } from '../../core/tables/buildings';
import { cityZones } from '../../core/tables/zones';
import type { City } from '../../core/types/city';
import {
  BUILDER_DAY_CAP,
  builderSync,
  builderUsedToday,
  buildOnPlot,
  cancelBuild,
  demolishPlot,
  finishNow,
  fmtDuration,
  grandBounty,
  moveCost,
  movePlot,
  setBounty,
  setFocus,
  unlockZone,
  upgradePlot,
} from './build';
import { finishBuilds } from './builds';

/**
 * The castle stands on plot 0. The treasury is so full that gold is the reason for a refusal only
 * where a test empties it or asks for more.
 */
function cityAt(hall: number, world: 0 | 1 = 0): City {
  const city = newCity(7, world);
  city.treasury = 1e12;
  put(city, 0, 'townhall', hall);
  return city;
}

/**
 * Sets the plot without cost or check and replaces the whole record, so a running build or a focus
 * is gone as well. Level 0 stands for a building not yet finished.
 */
function put(city: City, plot: number, type: BuildingId, level = 1): void {
  city.plots[plot] = { type, level, revenue: 0, builtAt: 0 };
}

/** Runs a command that must say no and leave everything as it was. */
function refused(city: City, command: () => unknown, key: string, params = {}): void {
  // The whole city is compared as text, so a command that takes gold, writes to the log or throws
  // dice before it says no fails here.
  const before = JSON.stringify(city);
  expect(command()).toBe(t(key, params));
  expect(JSON.stringify(city)).toBe(before);
}

let city: City;
beforeEach(() => {
  city = cityAt(10);
});

describe('building', () => {
  const poor = (home: City) => {
    home.treasury = 0;
  };
  // One level short of what the row expects: `low(7)` goes with a demand for 8.
  const low = (hall: number) => (home: City) => put(home, 0, 'townhall', hall);
  const realm = (): City => cityAt(10, 1);

  // Name, plot, kind, reason, its figures, and a change to the city first. The kind is a plain
  // string so that 'constructor' can be asked for: objects inherit that name, and it must not pass
  // for a building. The second bank is refused though the first has only level 0.
  it.each<[string, number, string, string, object?, ((city: City) => void)?]>([
    ['a taken plot', 1, 'inn', 'game.actions.plotTaken', {}, (home) => put(home, 1, 'bank')],
    ['no plot', 99, 'inn', 'game.actions.plotTaken'],
    ['no such kind', 1, 'constructor', 'net.cmd.bad'],
    ['a hero home', 1, 'home', 'game.actions.heroOnly'],
    ['the realm quarter', 19, 'inn', 'game.actions.plotRealmOnly'],
    ['a realm building', 1, 'gym', 'game.actions.realmOnly'],
    ['the portal', 18, 'inn', 'game.actions.plotWarp'],
    ['a warp machine elsewhere', 1, 'warp', 'game.actions.warpGate'],
    ['a home lot', 46, 'inn', 'game.actions.plotHome'],
    ['the Commons', 58, 'inn', 'game.actions.plotCommons'],
    ['a Commons Hearth elsewhere', 1, 'commons', 'game.actions.commonsPlot'],
    ['an early Commons Hearth', 58, 'commons', 'game.err.hallLevel', { n: 8 }, low(7)],
    ['an early warp machine', 18, 'warp', 'game.err.hallLevel', { n: 10 }, low(9)],
    ['too few crystals', 18, 'warp', 'game.actions.leyNeed', { n: 3, have: 2 }, (home) => void (home.goods['ley'] = 2)],
    ['a second one', 1, 'bank', 'game.actions.unique', {}, (home) => put(home, 2, 'bank', 0)],
    ['a cramped arena', 1, 'arena', 'game.actions.arenaOuter'],
    ['an early monument', 1, 'monument', 'game.err.hallLevel', { n: 5 }, low(4)],
    ['an early chapel', 1, 'chapel', 'game.err.hallLevel', { n: 9 }, low(8)],
    ['no gold', 1, 'inn', 'game.err.noGoldCost', { cost: buildingCost('inn', 1) }, poor],
  ])('at home refuses %s', (_, plot, kind, key, params, change) => {
    change?.(city);
    refused(city, () => buildOnPlot(city, plot, kind), key, params);
  });

  // The tower off the wall comes with an empty treasury, so two rules are broken and the place
  // must be asked about first. Plot 59 covers plot 23: an inn on 23 bars the works on 59, and
  // works on 59 bar the inn on 23. Two towers of level 0 already fill the limit of 2.
  it.each<[string, number, string, string, object?, ((city: City) => void)?]>([
    ['a tower off the wall, before it asks for gold', 1, 'ballista', 'def.err.needSlot', {}, poor],
    ['an inn on the wall', 38, 'inn', 'def.err.slotOnly'],
    ['a small works', 22, 'mechworks', 'mech.err.needPair'],
    ['an inn on a double plot', 59, 'inn', 'mech.err.pairOnly'],
    ['half a double plot', 59, 'mechworks', 'mech.err.pairTaken', {}, (there) => put(there, 23, 'inn')],
    ['covered ground', 23, 'inn', 'game.actions.plotTaken', {}, (there) => put(there, 59, 'mechworks')],
    ['works without a laboratory', 59, 'mechworks', 'mech.err.needLab'],
    [
      'a third tower of a kind',
      40,
      'ballista',
      'def.err.max',
      { n: 2 },
      (there) => [38, 39].map((slot) => put(there, slot, 'ballista', 0)),
    ],
    ['another warp machine', 18, 'warp', 'game.actions.warpRealm'],
    ['an arena', 30, 'arena', 'game.actions.arenaOld'],
    ['a chapel', 1, 'chapel', 'wed.err.oldOnly'],
    ['an early lookout', 1, 'lookout', 'game.err.hallLevel', { n: 7 }, low(6)],
    ['a space center without ores', 1, 'spacetech', 'maden.err.spaceMat', { o: 18, e: 12, ho: 0, he: 0 }],
  ])('in the New Realm refuses %s', (_, plot, kind, key, params, change) => {
    // These rows need a city of the other world, so they leave the shared one alone.
    const there = realm();
    change?.(there);
    refused(there, () => buildOnPlot(there, plot, kind), key, params);
  });

  it('takes gold, crystals and time, and gives them back when called off', () => {
    city.goods['ley'] = 5;
    // A deep copy, since the commands change the city in place.
    const before = structuredClone(city);
    expect(buildOnPlot(city, 18, 'warp')).toBeUndefined();
    // Three of the five crystals are gone; the gold is booked as spent.
    expect(city).toMatchObject({ goods: { ley: 2 }, income: { spent: buildingCost('warp', 1) } });
    // The city's clock stands at 0, hence `end` and `dur` are the same.
    expect(city.plots[18]).toMatchObject({ type: 'warp', level: 0, build: { to: 1, end: 900, dur: 900 } });
    expect(cancelBuild(city, 18)).toBeUndefined();
    // Everything must be as before, the booked spending included. Only the log is left out of the
    // comparison.
    expect({ ...city, log: [] }).toEqual({ ...before, log: [] });
  });
});

describe('raising a building', () => {
  // The second row has a building at its highest level above a castle of 3: both limits apply, and
  // the highest level must be the one named. The inn of level 3 needs a castle of 4, since a
  // building can't outgrow the castle.
  it.each<[string, BuildingId, number, string, object?, ((city: City) => void)?]>([
    ['a hero home', 'home', 1, 'game.actions.heroHome'],
    ['the highest level, whatever the castle', 'merc', 5, 'game.actions.maxLevel', {}, (c) => put(c, 0, 'townhall', 3)],
    ['more than the castle', 'inn', 3, 'game.actions.hallFirst', { n: 4 }, (c) => put(c, 0, 'townhall', 3)],
    ['a machine without crystals', 'warp', 1, 'game.actions.leyNeed', { n: 5, have: 0 }],
    [
      'too dear a level',
      'inn',
      1,
      'game.err.noGoldCost',
      { cost: buildingCost('inn', 2) },
      (c) => void (c.treasury = 0),
    ],
  ])('refuses %s', (_, type, level, key, params, change) => {
    // The plot is filled before the row's change, which then alters the castle or the purse around
    // it.
    put(city, 5, type, level);
    change?.(city);
    refused(city, () => upgradePlot(city, 5), key, params);
  });

  // From castle 8 to 9 the boss of zone 5 must have fallen twice: one kill is refused with `n` 2
  // and `have` 1, the second opens the way.
  it('asks for bosses before the castle grows', () => {
    put(city, 0, 'townhall', 8);
    const zone = city.zones[5];
    if (!zone) throw new Error('no zone');
    zone.bossKills = 1;
    const boss = cityZones(city)[5]?.bossName;
    refused(city, () => upgradePlot(city, 0), 'game.actions.hallBossN', { level: 9, boss, n: 2, have: 1 });
    zone.bossKills = 2;
    expect(upgradePlot(city, 0)).toBeUndefined();
    // The castle is now under work, and a plot takes one build at a time.
    refused(city, () => upgradePlot(city, 0), 'game.actions.building');
  });

  it('can be called off, or waived in the last minute', () => {
    put(city, 5, 'inn', 4);
    const { treasury } = city;
    upgradePlot(city, 5);
    // The inn's way from 4 to 5 takes longer than the one minute that may be waived.
    refused(city, () => finishNow(city, 5), 'daily.err.tooLong', { n: 1 });
    cancelBuild(city, 5);
    expect(city).toMatchObject({ treasury, plots: { 5: { type: 'inn', level: 4 } } });
    upgradePlot(city, 5);
    // Exactly 60 seconds are left, which still counts as the last minute.
    city.time = (city.plots[5]?.build?.end ?? 0) - 60;
    expect(finishNow(city, 5)).toBeUndefined();
    finishBuilds(city);
    expect(city.plots[5]).toMatchObject({ level: 5 });
    // The build is finished, so there is nothing left to call off.
    refused(city, () => cancelBuild(city, 5), 'game.actions.noBuild');
  });
});

describe('builders', () => {
  const [one, two, three, four, five] = [1, 2, 3, 4, 5] as const;
  // Runs after the outer `beforeEach`, on its fresh city. Inns of level 9 under a castle of 10 can
  // rise just once more, and all take equally long. The three upgrades leave no builder of the
  // city's own free.
  beforeEach(() => {
    city.daily = { day: '2026-01-05' };
    for (const plot of [one, two, three, four, five]) put(city, plot, 'inn', 9);
    put(city, 6, 'inn', 1);
    for (const plot of [one, two, three]) expect(upgradePlot(city, plot)).toBeUndefined();
  });

  it('are three', () => {
    refused(city, () => upgradePlot(city, four), 'game.actions.buildersBusy', { busy: 3, max: 3 });
  });

  it('get help from a hired one, for so many hours a day', () => {
    // With the hired builder the city can work on four plots at once.
    city.xb = 1;
    const long = city.plots[one]?.build?.dur ?? 0;
    expect(upgradePlot(city, four)).toBeUndefined();
    // The whole duration is booked on the day as soon as the work is given to him.
    expect(builderUsedToday(city)).toBe(long);
    city.time = long / 2;
    // Called off half way, the work gives back the half that wasn't done, so long / 2 stays used.
    cancelBuild(city, four);
    expect(builderUsedToday(city)).toBe(long / 2);
    // What is left of the day is shorter than one such upgrade, so it is refused whole rather than
    // begun.
    const left = fmtDuration(BUILDER_DAY_CAP - long / 2);
    refused(city, () => upgradePlot(city, four), 'gem.err.builderCap', { left, dur: fmtDuration(long) });
    // The hours are counted by day; a new date gives him all of them again.
    city.daily = { day: '2026-01-06' };
    expect(upgradePlot(city, four)).toBeUndefined();
    // Now the number of builders is the limit, three and the hired one, and no longer his hours.
    refused(city, () => upgradePlot(city, five), 'game.actions.buildersBusy', { busy: 4, max: 4 });
  });

  it('take over from the hired one as soon as they can', () => {
    city.xb = 1;
    // With the other three busy, this fourth work falls to the hired one.
    upgradePlot(city, 6);
    expect(city.xbu).toBe(1);
    const build = city.plots[one]?.build;
    // An end of 0 is already reached, so finishBuilds completes plot one and a builder of the
    // city's own becomes free for plot 6.
    if (build) build.end = 0;
    finishBuilds(city);
    expect(city.xbu).toBeUndefined();
    // No time has passed on the city's clock, so nothing of his day is used up once the work is
    // handed over.
    expect(builderUsedToday(city)).toBe(0);
    // Once more, with nothing to hand over: the build on plot 6 must go on undisturbed.
    builderSync(city);
    expect(city.plots[6]?.build).toMatchObject({ to: 2 });
  });
});

describe('tearing down and moving', () => {
  it('pays scrap and returns part of the ores', () => {
    const there = cityAt(10, 1);
    put(there, 5, 'spacetech', 2);
    const { treasury } = there;
    expect(demolishPlot(there, 5)).toBeUndefined();
    // The scrap is 0.3 of the price of the level that stands, here the second. That nobody ever
    // paid for it makes no difference.
    expect(there.treasury - treasury).toBe(Math.round(0.3 * buildingCost('spacetech', 2)));
    expect(there).toMatchObject({ goods: { orik: 90, eter: 66 }, plots: { 5: { type: null, level: 0 } } });
    // The castle, the plot just emptied and one that doesn't exist all get the same answer.
    for (const plot of [0, 5, 99]) refused(there, () => demolishPlot(there, plot), 'game.actions.noDemolish');
  });

  // Plot 5 has an inn, 6 a bank under work, 12 an arena, and 9 is empty. In the last row the inn
  // itself could go to 12, but the swap would bring the arena to 5, so both directions have to be
  // tested.
  it.each<[string, number, number, string, object?]>([
    ['nothing', 9, 5, 'game.actions.emptyPlot'],
    ['to nowhere', 5, 99, 'game.actions.emptyPlot'],
    ['to where it stands', 5, 5, 'game.move.same'],
    ['the castle', 0, 9, 'game.move.fixed'],
    ['a building under work', 6, 9, 'game.move.building'],
    ['to the realm quarter', 5, 19, 'game.actions.plotRealmOnly'],
    ['an arena inward', 12, 5, 'game.actions.arenaOuter'],
    ['an arena inward, by a swap', 5, 12, 'game.actions.arenaOuter'],
  ])('refuses to move %s', (_, from, to, key, params) => {
    put(city, 5, 'inn');
    put(city, 6, 'bank');
    put(city, 12, 'arena');
    upgradePlot(city, 6);
    refused(city, () => movePlot(city, from, to), key, params);
  });

  it('swaps whole buildings; visitors follow', () => {
    // Every field has a value of its own, so the comparison after the move shows whether the whole
    // record went along.
    city.plots[5] = { type: 'guild', level: 3, revenue: 77, builtAt: 4, focus: 'magic' };
    put(city, 9, 'inn', 2);
    const [hero] = city.heroes;
    // He rests at the inn on 9. When it moves to 5 his goal has to follow, or he would walk to the
    // guild.
    if (hero) hero.goal = { k: 'rest', plot: 9 };
    // Reckoned before the move, while both buildings still stand on their old plots; a swap costs
    // the sum of the two.
    const cost = moveCost(city, 5) + moveCost(city, 9);
    expect(movePlot(city, 5, 9)).toBeUndefined();
    expect(city.income.spent).toBe(cost);
    expect(city.plots[9]).toEqual({ type: 'guild', level: 3, revenue: 77, builtAt: 4, focus: 'magic' });
    expect(city.plots[5]).toMatchObject({ type: 'inn', level: 2 });
    expect(hero?.goal.plot).toBe(5);
    // Plot 10 is empty, so this is a plain move that leaves 9 without a building.
    expect(movePlot(city, 9, 10)).toBeUndefined();
    expect(city.plots[9]?.type).toBeNull();
  });
});

it('lets the guild change its focus, but not at once again', () => {
  refused(city, () => setFocus(city, 5, 'magic'), 'game.actions.noGuild');
  put(city, 5, 'guild');
  expect(setFocus(city, 5, 'magic')).toBeUndefined();
  // No time has passed since the change, so the full wait of 120 is named.
  refused(city, () => setFocus(city, 5, 'ranged'), 'game.actions.guildCd', { n: 120 });
});

describe('exploring', () => {
  // Replaces all heroes of the city, so that only these can count as scouts.
  const scouts = (level: number, count: number) => {
    city.heroes = Array.from({ length: count }, () => newHero(city, level, 'warrior', 'brave'));
  };

  // Everything is missing at the start and is then mended piece by piece, so each refusal names
  // the next thing asked for.
  it('asks for the way, the boss, the scouts and the gold, in that order', () => {
    const [, forest] = cityZones(city);
    const first = city.zones[0];
    if (!forest || !first) throw new Error('no zones');
    // Three are enough in number, but at level 1 none reaches the level of the forest: `have` is
    // 0.
    scouts(1, 3);
    city.treasury = 0;
    refused(city, () => unlockZone(city, 0), 'game.actions.zoneOpen');
    // Zone 1 is still closed, and no zone opens before the one ahead of it.
    refused(city, () => unlockZone(city, 2), 'game.actions.zonePrev');
    const boss = cityZones(city)[0]?.bossName;
    refused(city, () => unlockZone(city, 1), 'game.actions.zoneBoss', { boss, need: 1, kills: 0 });
    first.bossKills = 1;
    refused(city, () => unlockZone(city, 1), 'game.actions.zoneHeroes', { level: forest.minL, need: 3, have: 0 });
    scouts(forest.minL, 3);
    refused(city, () => unlockZone(city, 1), 'game.err.noGoldCost', { cost: forest.unlockCost });
    city.treasury = forest.unlockCost;
    expect(unlockZone(city, 1)).toBeUndefined();
    // Gold to the exact sum is enough, and all of it is taken.
    expect(city).toMatchObject({ treasury: 0, zones: { 1: { unlocked: true } } });
  });

  it('tells that nobody goes to the far grounds under the moon', () => {
    const text = (): string => city.log.map(({ msg }) => msg).join();
    for (const zone of city.zones) zone.bossKills = 5;
    scouts(400, 3);
    // In rising order, since each zone needs the one before; zone 0 is open from the start.
    for (let i = 1; i < 7; i++) unlockZone(city, i);
    // The moon is set by hand on the last zone opened, before zone 7 is explored and the log is
    // read.
    Object.assign(city.zones[6] ?? {}, { moon: true });
    unlockZone(city, 7);
    expect(text()).toContain('only heroes you pick hunt there');
  });

  it.each([0, 1] as const)('leads through all land of world %i', (world) => {
    city = cityAt(10, world);
    scouts(400, 3);
    for (const hero of city.heroes) {
      // Together with level 400 and five kills of each boss, this should satisfy whatever the
      // zones of either world ask, so a refusal that remains means land nobody can reach.
      Object.assign(hero, { weapon: 9, armor: 9, rank: 3, drill: 3000, mech: { k: 'brawler', mk: 5, f: 1 } });
    }
    for (const zone of city.zones) zone.bossKills = 5;
    // Goes by rising index, so each zone finds the one before it already opened. Open and shared
    // zones are passed over.
    const reasons = cityZones(city).map((zone, i) =>
      city.zones[i]?.unlocked || zone.shared ? null : unlockZone(city, i),
    );
    // Success gives undefined, which is dropped with the nulls; what remains are the reasons, and
    // a failure prints them.
    expect(reasons.filter(Boolean)).toEqual([]);
  });
});

it('puts gold on a boss, half of a Grand Bounty', () => {
  refused(city, () => setBounty(city, 1, 100), 'game.actions.zoneClosed');
  // Twice what the treasury holds.
  refused(city, () => setBounty(city, 0, 2e12), 'game.err.noGoldCost', { cost: 2e12 });
  setBounty(city, 0, 100);
  // The Grand Bounty is measured by past income. With 1000 it costs 240,000, of which 120,000 go
  // on the boss: with the 100 from before that makes 120,100 on him and 240,100 spent.
  city.incomeHist = [{ tax: 1000, shop: 0, service: 0, spent: 0, upkeep: 0 }];
  expect(grandBounty(city, 0)).toBeUndefined();
  expect(city.zones[0]?.bounty).toBe(120_100);
  expect(city.income.spent).toBe(240_100);
  // One level below the castle that a Grand Bounty asks for.
  put(city, 0, 'townhall', 9);
  refused(city, () => grandBounty(city, 0), 'game.err.hallLevel', { n: 10 });
});
