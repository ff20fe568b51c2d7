/*
 * Checks the sum that stands in for a time away: catchUp reckons income, lessons, kills, ores and
 * moods at the city's pace, then runs one real step that settles what is due. Most tests set up a
 * small city with build and settle, give it a pace or an income history by hand, call catchUp and
 * read both the report and the changed city. Two clocks matter throughout: the seconds that the
 * city lives through, and the longer time that has really gone by. The rest covers what surrounds
 * the sum, such as the inn's budget, its beds, the peace on coming home and the joining of
 * reports.
 */
import { describe, expect, it } from 'vitest';
import { incomeRates } from '../../core/formulas/income';
import { HOUR_S } from '../../core/spans';
import { newHero } from '../../core/state/hero';
import { newCity } from '../../core/state/newcity';
import type { BuildingId } from '../../core/tables/buildings';
import { firstName } from '../../core/tables/names';
import { LAIR_BURST, STEP_DT } from '../../core/tables/tuning';
import { ZONES } from '../../core/tables/zones';
import type { City } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';
import { foundCourt } from '../court/court';
import { dungeonState } from '../dungeon/talismans';
import { grantXp } from '../heroes/gain';
import { musterHeroes } from '../online/war';
import { taxRateNow } from '../town/economy';
import { innAccept, restOverflow } from '../town/inn';
import { edictReady } from '../town/lord';
import { catchUp, longAbsence, offlineBudget, offlineOre } from './away';
import { countRaid, joinReports } from './awayparts';
import { minuteTick } from './minute';
import { paceRecord, updatePace } from './pace';
import { restBoosts } from './passing';
import { stepWorld } from './step';

function build(city: City, plot: number, type: BuildingId, level: number): void {
  city.plots[plot] = { type, level, revenue: 0, builtAt: 0 };
}

/**
 * Wishes are laid over each new hero before he joins those already in the city. The heroes given
 * back are the very objects that the city holds, so a test can read from them what catchUp has
 * done.
 */
function settle(city: City, n: number, wishes: (i: number) => Partial<Hero> = () => ({})): Hero[] {
  const heroes = Array.from({ length: n }, (_, i) =>
    Object.assign(newHero(city, 10 + i, 'warrior', 'normal'), wishes(i)),
  );
  city.heroes.push(...heroes);
  return heroes;
}

it('lets the inn decide how much of an absence counts', () => {
  const city = newCity(1);
  build(city, 3, 'inn', 10);
  city.ageTree = { offline: 1 };
  expect(offlineBudget(city, HOUR_S)).toEqual({ total: 0.75 * HOUR_S, capped: false, cap: 25 * HOUR_S, rate: 0.75 });
  // Only 25 of the 30 hours count, and three quarters of those are lived through: 18.75 hours.
  expect(offlineBudget(city, 30 * HOUR_S)).toMatchObject({ total: 0.75 * 25 * HOUR_S, capped: true });
  // The better one of both cities.
  const realm = newCity(2, 1);
  // The high inn now stands in the realm and the low one at home. The budget mustn't change,
  // because innLevel takes the higher of the two, while the age's extra hours still come from the
  // root city.
  build(realm, 3, 'inn', 10);
  build(city, 3, 'inn', 1);
  city.realm = realm;
  expect(offlineBudget(city, HOUR_S)).toMatchObject({ cap: 25 * HOUR_S, rate: 0.75 });
});

it('takes kills that were only reckoned for no sign of a faster pace', () => {
  const city = newCity(1);
  const [hunter] = settle(city, 1);
  if (!hunter) return;
  // The first call only sets the mark from which later kills are counted.
  updatePace(city);
  for (let i = 0; i < 30; i++) {
    hunter.kills += 2;
    hunter.xpAcc = 50;
    updatePace(city);
  }
  expect(hunter.pc?.kills).toBeCloseTo(2);
  catchUp(city, HOUR_S, HOUR_S, false, undefined, false);
  // 30 rounds of 2 kills are 60, and an hour at 2 a minute adds 120.
  expect(hunter.kills).toBe(60 + 120);
  // Were the 120 reckoned kills taken for the work of this one minute, the pace would leap far
  // above 2.
  hunter.kills += 2;
  updatePace(city);
  expect(hunter.pc?.kills).toBeCloseTo(2);
});

it('the Sky Keeps’ share of a whole absence leaves the usual minute as it was', () => {
  const city = newCity(1);
  city.incomeHist = [{ tax: 100, shop: 0, service: 0, spent: 0, upkeep: 0 }];
  city.pvp = { team: [], tac: 'charge', keep: { t: [0.1, 0], b: 0 } };
  catchUp(city, HOUR_S, HOUR_S, false, undefined, false);
  // An hour at 100 a minute brings 6,000 in tax, and a tenth of that is 600.
  expect(city.pvp.keep?.d?.[0]).toBeCloseTo(600);
  // The running minute becomes the whole history, so a share booked there by mistake would show as
  // a net rate other than 0.
  city.incomeHist = [city.income];
  expect(incomeRates(city).net).toBe(0);
});

describe('the summary of time away', () => {
  it('credits what the last minutes earned, and nothing without them', () => {
    const idle = newCity(1);
    expect(catchUp(idle, HOUR_S, HOUR_S, false, undefined, false).cities[0]).toMatchObject({
      treasury: 0,
      tax: 0,
      sales: 0,
    });

    const city = newCity(1);
    city.incomeHist = [{ tax: 10, shop: 4, service: 2, spent: 0, upkeep: 6 }];
    const report = catchUp(city, HOUR_S, 2 * HOUR_S, true, { cap: 5, rate: 0.5 }, false);
    expect(report).toMatchObject({ seconds: HOUR_S, away: 2 * HOUR_S, capped: true, cap: 5, rate: 0.5 });
    // Sixty minutes give 600 tax, (4 + 2) × 60 = 360 sales and 6 × 60 = 360 upkeep, which leaves
    // 600 for the treasury.
    expect(report.cities[0]).toMatchObject({ world: 0, tax: 600, sales: 360, upkeep: 360, treasury: 600 });
    // City time moves by the hour lived through, not by the two that went by, and then by the one
    // step of 0.05 s after the sum.
    expect(city.time).toBeCloseTo(HOUR_S + 0.05);
  });

  it('lets no more bosses fall than could have come', () => {
    const city = newCity(1);
    const zone = city.zones[0];
    if (!zone) return;
    zone.pace = { ...paceRecord(undefined, 0, 0), kills: 3, bosses: 1 };
    // The report counts from the city's pace and the zone from its own, so both need the same
    // numbers here. At one boss a minute 60 would be expected; huntAway cuts that to what the
    // boss's timer allows, and countAway applies the same share to the report.
    city.pace = { ...paceRecord(undefined, 0, 0), kills: 3, bosses: 1 };
    const [report] = catchUp(city, HOUR_S, HOUR_S, false, undefined, false).cities;
    expect(zone.kills).toBe(180);
    expect(zone.bossKills).toBeLessThan(60);
    expect(report).toMatchObject({ kills: 180, bosses: zone.bossKills });
    expect(city.col.kills).toEqual({ [ZONES[0]?.boss ?? '']: zone.bossKills });
  });

  it('counts builds that are due', () => {
    const city = newCity(1);
    city.plots[4] = { type: 'house', level: 0, revenue: 0, builtAt: 0, build: { end: 100, to: 1 } };
    city.plots[5] = { type: 'house', level: 0, revenue: 0, builtAt: 0, build: { end: 1e6, to: 1 } };
    // summarise counts the build that ends at 100 once the hour has passed, and leaves out the one
    // that ends at 1e6. The level itself is raised only afterwards, in the later part of catchUp.
    expect(catchUp(city, HOUR_S, HOUR_S, false, undefined, false).cities[0]?.built).toBe(1);
    expect([city.plots[4]?.level, city.plots[5]?.level]).toEqual([1, 0]);
  });
});

it('carries the fraction of an ore to the next absence', () => {
  const city = newCity(1);
  build(city, 5, 'mining', 1);
  settle(city, 1, () => ({ zone: -5, state: 'hunting' }));
  const pace = { ...paceRecord(undefined, 0, 0), kills: 0.1 };
  city.mine = { veins: [], id: 1, q: [], kits: 0, rigs: 0, ant: 0, gold: 0, n: 0, amb: 0, orik: 0, eter: 0, pace };
  // The pace gives at least one and a half ores an hour, but fewer than two. With 1.5, for
  // example, the first hour yields 1 and carries 0.5, and the second yields 1.5 + 0.5 = 2.
  expect([offlineOre(city, 60), offlineOre(city, 60)]).toEqual([1, 2]);
  expect(city.goods).toEqual({ orik: 3 });
  // Without a hero in the depths nothing is dug, whatever the pace says.
  city.heroes = [];
  expect(offlineOre(city, 60)).toBe(0);
});

it('leaves whoever comes home the time to read and to look round', () => {
  const city = newCity(1);
  Object.assign(city.raid, { active: false, timer: 3 });
  Object.assign(city.lair, { id: 5, grow: LAIR_BURST - 2 });
  // keepPeace lifts the raid's timer to 180 s and takes the lair back to 180 s before it bursts.
  // It runs after catchUp, so the sum can't use up that time again.
  longAbsence(city, catchUp(city, 600, HOUR_S, false), 0);
  expect(city.raid.timer).toBeGreaterThan(120);
  expect(LAIR_BURST - city.lair.grow).toBeGreaterThan(120);
});

describe('the inn', () => {
  it.each([
    ['the weakest couple', {}, [11, 10]],
    ['the next one when one of the two has grown up here', { kin: 7 }, [13, 12]],
  ])('takes in %s when all of a crowded city are married', (_, husband, levels) => {
    const city = newCity(1);
    city.heroes = [];
    const couples = Array.from({ length: 76 }, (_, i) => ({ id: 1000 + i, a: 2 * i, b: 2 * i + 1, t: 0, kids: 0 }));
    city.wed = { t: 0, pairs: [], couples, n: 76, kids: 0 };
    // Levels rise from 10 with the index and neighbours are married, so the weakest couple has
    // levels 10 and 11, the next 12 and 13. One hero is too many for 150 beds, but a couple leaves
    // together, hence 149. The wish on index 1 makes one of the first couple a child of the city,
    // which spares both.
    settle(city, 151, (i) => ({ wed: 1000 + Math.floor(i / 2), sp: 'somebody', ...(i === 1 && husband) }));
    restOverflow(city);
    expect(city.heroes).toHaveLength(149);
    expect(city.innRest?.map(({ level, wed }) => [level, wed])).toEqual(levels.map((level) => [level, undefined]));
    expect(city.wed.couples).toHaveLength(75);
  });

  it('leaves a grown child its bed, and names who has gone', () => {
    const city = newCity(1);
    city.heroes = [];
    settle(city, 151);
    const [child, next] = city.heroes;
    // The child is the weakest of all and would have to go first; with kin set, the turn passes to
    // the next.
    if (child) child.kin = 7;
    restOverflow(city);
    expect(city.heroes).toContain(child);
    expect(city.innRest).toEqual([next]);
    expect(city.log.at(-1)?.msg).toContain(firstName(next?.name ?? '?'));
  });

  it('keeps a traveller waiting whose gift the lord can’t pay', () => {
    const city = newCity(1);
    const guest = newHero(city, 50, 'mage', 'normal');
    city.innQ = [guest];
    // innAccept gives back the reason when it refuses and undefined when it succeeds. A refusal
    // must leave the queue as it was.
    expect(innAccept(city, guest.id, true)).toContain('550');
    expect(city.innQ).toEqual([guest]);
    expect(innAccept(city, guest.id, false)).toBeUndefined();
    expect(city.innQ).toBeUndefined();
    expect(city.heroes).toContain(guest);
    expect(innAccept(city, guest.id, false)).toBe('This traveler is no longer at the Inn.');
  });
});

describe('a night', () => {
  /** Minutes in which one hero learns, kills and sells so much, and leaves a part of it in the shops. */
  const live = (city: City, count: number, worth: number, trade = worth / 2): void => {
    const [hero] = city.heroes;
    if (!hero) throw new Error('nobody lives here');
    for (let i = 0; i < count; i++) {
      hero.xpAcc = worth;
      hero.kills += worth / 100;
      Object.assign(city.income, { tax: worth * taxRateNow(city), sold: worth, shop: trade });
      city.time += 60;
      // With the timer at zero, a tick of no length closes the minute and puts its income into the
      // history. Time is moved by hand because no step runs here.
      city.minuteTimer = 0;
      minuteTick(city, 0);
    }
  };
  it('brings the tax that holds when he leaves, and heroes spend so much less', () => {
    const night = (then: number, now: number, trade?: number, purse = 0): number[] => {
      const city = newCity(1);
      city.heroes = [];
      settle(city, 1);
      city.treasury = 1e5;
      city.taxRate = then;
      live(city, 50, 1000, trade);
      // One minute with a huge purse, followed by nine usual ones, so it lies inside the recent
      // history and not at its end.
      if (purse) live(city, 1, purse, trade);
      live(city, 9, 1000, trade);
      city.taxRate = now;
      const { treasury } = city;
      const [report] = catchUp(city, HOUR_S, HOUR_S, false).cities;
      expect(city.treasury).toBeGreaterThanOrEqual(treasury);
      return [report?.tax ?? 0, report?.sales ?? 0].map(Math.round);
    };
    const [tax = 0, sales = 0] = night(0.1, 0.1);
    expect(night(0.3, 0.1)[0]).toBeCloseTo(tax, -1);
    // Three times the rate brings three times the tax, and the heroes lack the difference in the
    // shops. If 0.1 gave 6,000 tax and 30,000 sales, 0.3 would have to give 18,000 of each.
    expect(night(0.1, 0.3)).toEqual([3 * tax, sales - 2 * tax]);
    // Before the first shop stands, and after a boss's purse.
    expect(night(0.1, 0.05, 0)).toEqual([tax / 2, 0]);
    expect(night(0.5, 0, 0)).toEqual([0, 0]);
    expect(night(0.3, 0.1, 500, 1e6)[0]).toBeCloseTo(tax, -1);
  });

  it('gives the stone a share of what it has earned, however much heroes have just spent of their savings', () => {
    const city = newCity(1, 1);
    build(city, 0, 'townhall', 3);
    city.treasury = 2e6;
    expect(foundCourt(city)).toBeUndefined();
    city.heroes = [];
    settle(city, 1);
    live(city, 60, 1000, 1e6);
    const [report] = catchUp(city, HOUR_S, HOUR_S, false).cities;
    const { tax = 0, sales = 0, stone = 0, stoneG = 0 } = report ?? {};
    // stoneG is what the stone has grown by itself, so the difference is the gold that went in
    // from the treasury. It must follow tax and sales as reported, not the 1e6 a minute that
    // heroes spent in the shops.
    expect((stone - stoneG) / (tax + sales)).toBeCloseTo(0.1);
  });

  it('calms whoever was angry about a tax', () => {
    const city = newCity(1);
    const [hero] = settle(city, 1, () => ({ happiness: 5, unhappyTime: 100 }));
    catchUp(city, HOUR_S, HOUR_S, false);
    expect(hero?.happiness).toBeGreaterThan(40);
    expect(hero?.unhappyTime).toBe(0);
  });
});

describe('what was begun waits for the lord', () => {
  const gate = { d: 0, end: 240, prize: 0, heroes: [] };

  it.each<[string, Partial<City>, (city: City) => number | undefined]>([
    ['drums', { buffs: { drum: 240 } }, ({ buffs }) => buffs?.['drum']],
    ['a festival', { edicts: { festival: { until: 240, readyAt: 0 } } }, ({ edicts }) => edicts.festival?.until],
    ['a notice', { ads: { tome: 240 } }, ({ ads }) => ads['tome']],
    ['a guard company', { guard: { end: 240, n: 3, cd: 0, kills: 0 } }, ({ guard }) => guard?.end],
    ['a dungeon’s gate', { zin: { ...dungeonState(newCity(1, 1)), gate } }, ({ zin }) => zin?.gate?.end],
  ])('%s', (_, begun, end) => {
    // The clone keeps the table's nested objects out of reach of what catchUp writes.
    const city = Object.assign(newCity(1), structuredClone(begun));
    for (let i = 0; i < 2; i++) catchUp(city, HOUR_S, 2 * HOUR_S, false);
    // Each end has to move along with the city's time: after two hours lived through it lies near
    // 7,440, still 240 s ahead.
    expect((end(city) ?? 0) - city.time).toBeCloseTo(240, 0);
  });

  it('but drums make nobody stronger who fights after they would have fallen silent', () => {
    const city = Object.assign(newCity(1), { buffs: { drum: 240 } });
    const beaten = (): boolean => city.buffs.drum > city.time;
    catchUp(city, HOUR_S, HOUR_S, false);
    for (const [away, heard] of [
      [60, true],
      [HOUR_S, false],
    ] as const) {
      // restBoosts silences what would have ended within the time away: 240 s of drums outlast 60
      // s but not an hour. The function it gives back must be called to restore them.
      const back = restBoosts(city, away);
      expect(beaten()).toBe(heard);
      back();
      expect(beaten()).toBe(true);
    }
  });

  it('a Grand Decree gives its hour of lessons while he is there, and none of them to the night', () => {
    const learned = (decree: boolean): [levels: number, left: number] => {
      const city = newCity(1);
      const [hero] = settle(city, 1);
      if (!hero) return [0, 0];
      city.incomeHist = [{ tax: 10, shop: 0, service: 0, spent: 0, upkeep: 0 }];
      if (decree) city.edicts['grand'] = { until: city.time + HOUR_S, readyAt: 0 };
      grantXp(city, hero, 100);
      updatePace(city);
      catchUp(city, 4 * HOUR_S, 8 * HOUR_S, false);
      expect(edictReady(city, 'grand')).toBe(!decree);
      return [hero.xpRate ?? 0, (city.edicts['grand']?.until ?? 0) - city.time];
    };
    const [[usual], [rate, left]] = [learned(false), learned(true)];
    // The stored rate must leave out the decree's bonus, because learnedAway multiplies it by the
    // minutes of the night.
    expect(rate).toBe(usual);
    expect(left).toBeCloseTo(HOUR_S, 0);
  });

  it('a horde comes no sooner for it', () => {
    const realm = newCity(2, 1);
    realm.horde = { next: realm.time + 300, wave: 4 };
    const root = newCity(1);
    root.realm = realm;
    catchUp(root, HOUR_S, 2 * HOUR_S, false);
    expect(realm.horde).toMatchObject({ wave: 4 });
    expect(realm.horde.next - realm.time).toBeCloseTo(300, 0);
  });

  it.each([
    ['lasts as long as was promised', [300, 300], 300],
    ['holds for a raid that is fought late', [HOUR_S], 60],
    ['is over then, however often others wake the city', [HOUR_S, 300], 0],
  ])('a call to the wall doesn’t: it %s', (_, absences, left) => {
    const city = newCity(1);
    musterHeroes(city, 900);
    // The city lives only half of each absence, yet the call runs by the clock there: 900 − 300 −
    // 300 = 300. After an hour it would be long over, but passTime leaves 60 s for a raid that
    // waited. The step after the sum takes a little of these, so the next absence no longer grants
    // them.
    for (const away of absences) catchUp(city, away / 2, away, false);
    expect(Math.max(0, (city.muster ?? 0) - city.time)).toBeCloseTo(left, 0);
  });

  it('a world boss does, but his time goes on while those who fight him get well', () => {
    const city = newCity(1);
    Object.assign(city.plots[0] ?? {}, { level: 2 });
    const heroes = settle(city, 8);
    city.worldBoss.timer = 0;
    stepWorld(city, STEP_DT);
    const { worldBoss } = city;
    const lost = (): number => {
      const { timer } = worldBoss;
      catchUp(city, 200, 400, false);
      return timer - worldBoss.timer;
    };
    // At a stamina of 20 a hero costs 180 × (1 − 0.2 / 0.9) = 140 s. The boss loses the average
    // over all heroes present, and at most half of what he has left. The sum then refreshes
    // stamina, so a second absence costs next to nothing.
    for (const hero of heroes) hero.st = 20;
    const first = lost();
    expect(worldBoss.active).toBe(true);
    expect(first).toBeGreaterThan(60);
    // However often others wake the city.
    expect(lost()).toBeLessThan(first / 10);
    // In so short a time nobody gets well.
    for (const hero of heroes) hero.hp = 1;
    const { timer } = worldBoss;
    catchUp(city, 60, 180, false);
    // Below 300 s wounds count for nothing in missed, since nobody would have healed in that time.
    expect(worldBoss.timer).toBeCloseTo(timer, 0);
  });
});

it('lets whoever was on his way home come in', () => {
  const city = newCity(1);
  // The path is a flat list of x and z, so its last two numbers, 5 and 3, are where he ends up.
  const [hero] = settle(city, 1, () => ({ x: 80, z: 0, state: 'moving', path: [60, 0, 5, 3] }));
  catchUp(city, HOUR_S, 2 * HOUR_S, false);
  expect(Math.hypot(hero?.x ?? 99, hero?.z ?? 99)).toBeLessThan(10);
});

it('is worth as much to families and veterans in one piece as in parts', () => {
  const lived = (parts: number) => {
    const city = newCity(1);
    city.heroes = [];
    Object.assign(city.plots[0] ?? {}, { level: 9 });
    build(city, 3, 'hearth', 1);
    const spouses = settle(city, 2, () => ({ wed: 1000, sp: 'somebody' }));
    const [a = 0, b = 0] = spouses.map(({ id }) => id);
    city.wed = { t: 2, pairs: [], couples: [{ id: 1000, a, b, t: 0, kids: 0, next: HOUR_S }], n: 1, kids: 0 };
    settle(city, 30, () => ({ level: 45, joined: -1e6 }));
    // Both runs live through 20 of 40 hours; five parts are 4 hours each. A limit that held only
    // within one call would let the parts bring more children or send off more veterans.
    for (let i = 0; i < parts; i++) catchUp(city, (20 * HOUR_S) / parts, (40 * HOUR_S) / parts, false);
    return [city.heroes.filter(({ kin }) => kin === 1000).length, city.totals.selfRetired];
  };
  expect([lived(1), lived(5)]).toEqual([
    [2, 3],
    [2, 3],
  ]);
});

it('reads as one absence, however often the city had to answer meanwhile', () => {
  const city = newCity(1);
  city.incomeHist = [{ tax: 10, shop: 0, service: 0, spent: 0, upkeep: 0 }];
  // Two of one name are two heroes.
  const heroes = settle(city, 2, (i) => ({ name: `Ada ${i}`, xpRate: 5000 }));
  const { time, treasury } = city;
  const before = heroes.map(({ level }) => level);
  const away = () => catchUp(city, HOUR_S, 2 * HOUR_S, false, undefined, false);
  const parts = [away(), away()] as const;
  const plunder = { won: true, loot: { gold: 700, goods: {}, mats: {} } };
  for (const part of parts) countRaid(part, plunder);
  countRaid(parts[1], { ...plunder, won: false });
  const whole = joinReports(...parts);
  expect(whole).toMatchObject({ seconds: 2 * HOUR_S, away: 4 * HOUR_S });
  // Each hero gets one line, from his level before the first part to that after the last. Both are
  // called Ada in the report, so only the id can tell them apart.
  const risen = heroes.map(({ id, level: to }, i) => ({ id, name: 'Ada', from: before[i], to }));
  expect(whole.cities[0]).toMatchObject({ since: time, tax: 1200, ups: expect.arrayContaining(risen), upN: 2 });
  // The raid with won set to false adds nothing, which leaves two raids and 700 + 700 = 1,400
  // lost.
  expect(whole.cities[0]).toMatchObject({ raids: 2, lost: 1400 });
  expect(whole.cities[0]?.treasury).toBeCloseTo(city.treasury - treasury);
});
