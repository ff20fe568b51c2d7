/*
 * Builds cities by hand and checks which advice a single circumstance brings up or silences. Most
 * tests start from settled(), change a lair, a raid, heroes or plots, and then look in the result
 * of buildAdvice for an act, an icon or a text. Expected texts mostly come from t() with the same
 * keys and numbers, so a change of wording doesn't break them.
 */
import { expect, test } from 'vitest';
import { t } from '../../core/i18n';
import { newHero } from '../../core/state/hero';
import { newCity } from '../../core/state/newcity';
import { BUILDINGS, type BuildingId } from '../../core/tables/buildings';
import type { City } from '../../core/types/city';
import { seesRaids } from '../../game/defence/raidside';
import { postMission } from '../../game/missions/missions';
import { announceGood } from '../../game/town/goods';
import { buildAdvice } from './advisor';
import { agendaOf } from './agenda';

/**
 * Replaces whatever stands on the plot, so it serves to tear down as well as to build.
 */
const build = (city: City, plot: number, type: BuildingId, level = 1): void => {
  city.plots[plot] = { type, level, revenue: 0, builtAt: 0 };
};

/** Everything a small city needs, so that only what a case adds is worth a word. */
function settled(): City {
  const city = newCity(3);
  // These take plots 1 to 6 and the house takes 7, so tests that need a free plot look beyond 7.
  // The treasury is emptied; tests about spending fill it themselves.
  for (const [i, kind] of (['inn', 'blacksmith', 'alchemist', 'armorer', 'market', 'temple'] as const).entries()) {
    build(city, i + 1, kind);
  }
  build(city, 7, 'house');
  city.treasury = 0;
  return city;
}

/**
 * The high count keeps the cut at the end of the list from hiding a text that is looked for.
 */
const texts = (city: City, count = 99): string[] => buildAdvice(city, count).map(({ text }) => text);

test('a new city is told of the first thing it lacks, and of nothing else of that kind', () => {
  const said = agendaOf(newCity(3)).steps.map(({ why }) => why);
  // Inn and alchemist are both missing, and the filter catches the reasons for either, so a length
  // of 1 shows that the second is held back.
  expect(said.filter((why) => why.includes(t('game.advisor.why.inn')) || /alch/i.test(why))).toHaveLength(1);
});

// The warning sets in between 84 and 85, and further growth brings the minutes down from 3 to 1.
test.each([
  [84, undefined],
  [85, 3],
  [230, 1],
])('a lair that has grown to %i is a matter of %s minutes', (grow, n) => {
  const city = settled();
  Object.assign(city.lair, { id: 5, grow, bounty: 0 });
  // Without minutes the warning is undefined, just as the text is when no such advice is found.
  const warning = n && t('game.advisor.lair', { n });
  expect(buildAdvice(city, 99).find(({ act }) => act === 'focusLair')?.text).toBe(warning);
});

test.each([
  [900, 1],
  [300, 0],
])('with %i seconds to the first raid %i mission lacks volunteers: nobody signs up who would be late', (timer, n) => {
  const city = settled();
  for (let i = 0; i < 4; i++) city.heroes.push(newHero(city, 12));
  Object.assign(city.plots[0] ?? {}, { level: 2 });
  city.raid.timer = timer;
  const mission = postMission(city, 'raid');
  // Started as late as its expiry in 200, a mission of 400 ends at 600, before a raid at 900;
  // before one at 300 it can't end even if it starts at once. If nothing was posted the list is
  // empty, and the first case fails instead of passing by chance.
  city.missions.list = mission ? [Object.assign(mission, { dur: 400, expire: city.time + 200 })] : [];
  expect(texts(city).filter((text) => text === t('mission.advisor.idle', { n: 1 }))).toHaveLength(n);
});

test('the most pressing comes first, and equals keep their order', () => {
  const city = settled();
  for (const hero of city.heroes) hero.state = 'dead';
  Object.assign(city.lair, { id: 5, grow: 100 });
  const said = buildAdvice(city, 99);
  expect(said[0]?.act).toBe('focusLair');
  expect(said.map(({ pri }) => pri)).toEqual(said.map(({ pri }) => pri).sort((a, b) => b - a));
  // A count of 1 has to give the head of the full list, so the cut must come after the sorting.
  expect(buildAdvice(city, 1)).toEqual(said.slice(0, 1));
});

test('a hero who came from another lord can not bring markup in his name', () => {
  const city = settled();
  // With no plot left empty and 60 heroes in the city, advice that names a hero comes up.
  for (const [i, plot] of city.plots.entries()) if (i > 0 && !plot.type) build(city, i, 'tower');
  while (city.heroes.length < 60) city.heroes.push(newHero(city, 45));
  // All bear the markup, so it doesn't matter which of them the advice picks.
  for (const hero of city.heroes) hero.name = '<img src=x>';
  // The castle waits for a boss, so there is no room to be made.
  const hall = city.plots[0];
  if (hall) hall.level = 2;
  for (const plot of city.plots.slice(1)) if (plot.type === 'house') plot.level = 2;
  const retire = buildAdvice(city, 99).find(({ act }) => act === 'selHero');
  expect(retire?.text).toContain('&lt;img');
});

test('a watchtower is worth raising as long as raids pass it', () => {
  const city = settled();
  for (const plot of city.plots) if (plot.type) plot.level = 4;
  city.treasury = 1e6;
  const raised = [true, false].map((sees) => {
    // Takes the first empty plot beyond the settled ones for which seesRaids gives the wanted
    // answer, so the two cases differ in the tower's place alone.
    const plot = city.plots.findIndex(({ type }, i) => i > 7 && !type && seesRaids(city, i, 2) === sees);
    // Each case builds in its own copy, or the first tower would still stand in the second.
    const there = structuredClone(city);
    build(there, plot, 'tower');
    return buildAdvice(there, 99).some(({ act, v }) => act === 'focusPlot' && v === `${plot}`);
  });
  expect(raised).toEqual([true, false]);
});

test('a building for which the castle is too low waits, and its advice says so', () => {
  const city = newCity(3, 1);
  city.treasury = 1e9;
  for (const zone of city.zones.slice(0, 2)) zone.unlocked = true;
  // Raises the castle on the same city and finds the beacon's advice by its icon, since its text
  // is what is being tested.
  const beacon = (hall: number): string | undefined => {
    build(city, 0, 'townhall', hall);
    return buildAdvice(city, 99).find(({ icon }) => icon === BUILDINGS['beacon']?.icon)?.text;
  };
  const need = t('game.err.hallLevel', { n: 5 });
  // The false for level 5 also proves that the advice is still given: without it the value would
  // be undefined and the comparison would fail.
  expect([beacon(4)?.includes(need), beacon(5)?.includes(need)]).toEqual([true, false]);
});

test('while ores are missing for the Space Technology Center a notice can be posted for the scarcer, once and if somebody digs', () => {
  // There is less eter than orik, 3 against 10, so eter is the one to be asked for.
  const city = Object.assign(newCity(3), { world: 1, treasury: 1e9, goods: { orik: 10, eter: 3 } });
  build(city, 0, 'townhall', 8);
  build(city, 7, 'mining');
  const wanted = (): string | undefined => buildAdvice(city, 99).find(({ icon }) => icon === '🚀')?.v;
  expect(wanted()).toBe('eter');
  expect(announceGood(city, 'eter')).toBeUndefined();
  expect(wanted()).toBeUndefined();
  // With the notice gone it no longer silences the advice, so the last undefined is due to the
  // mining plot having become a house.
  city.ads = {};
  build(city, 7, 'house');
  expect(wanted()).toBeUndefined();
});
