/*
 * Checks how a siege squad is picked and how a court stands when its heroes or buildings have
 * changed. Each case starts from a fresh city with four warriors, a level 3 town hall and gold
 * enough to found a court. The cases then change heroes, squad or court directly and read the
 * result back through the picking and defence functions.
 */
import { beforeEach, expect, it } from 'vitest';
import { heroAtk, newHero } from '../../core/state/hero';
import { newCity } from '../../core/state/newcity';
import { courtAllowance, isTower } from '../../core/tables/courtgrid';
import type { City } from '../../core/types/city';
import { courtTerrain, foundCourt, layoutSaveError, saveLayout, setGuards } from './court';
import { courtArmyPick, courtDefence, courtTeam, heroFighter, squadSlots } from './courtarmy';
import { courtLayout, guardPosts } from './courtgen';

let city: City;
const mechs = (...ids: number[]): void => {
  for (const hero of city.heroes)
    if (ids.includes(hero.id)) hero.mech = { mk: 1, f: 1 } as NonNullable<typeof hero.mech>;
};

beforeEach(() => {
  city = newCity(42, 1);
  city.treasury = 1e9;
  // Level 3 just opens the court, and gives a squad 4 + 3 = 7 slots.
  city.plots[0] = { type: 'townhall', level: 3, revenue: 0, builtAt: 0 };
  city.heroes = [];
  for (let i = 0; i < 4; i++) city.heroes.push(newHero(city, 40 - i, 'warrior', 'loyal'));
});

it('robots fill a squad three slots at a time, and somebody always walks', () => {
  const [a = 0, b = 0, c = 0] = city.heroes.map(({ id }) => id);
  mechs(a, b, c);
  const pick = (first: number[], fill = true, walk: number[] = []) =>
    courtArmyPick(city, 0, first, fill, walk).map(({ h, mech }) => [h.id, mech]);
  // Two robots take 6 of the 7 slots; a third would need 9, so b walks in the last one.
  expect(pick([c])).toEqual([
    [c, true],
    [a, true],
    [b, false],
  ]);
  // The unknown id and the repeat drop out, and a lone robot owner has to walk.
  expect(pick([b, 99, b], false)).toEqual([[b, false]]);
  expect(pick([a, b], false, [a])).toEqual([
    [a, false],
    [b, true],
  ]);
  expect(squadSlots(courtArmyPick(city, 0))).toBe(7);
  expect(courtArmyPick(city, 0, [], true, [], () => false)).toEqual([]);
});

it('once all whom its lord has chosen have left the city, it chooses the squad again', () => {
  foundCourt(city);
  const [a, b] = city.heroes;
  if (!a || !b || !city.kk) throw new Error('nobody is here');
  city.kk.tm = { h: [99, b.id], w: [], e: [] };
  expect(courtTeam(city, 0).map(({ h }) => h)).toEqual([b]);
  // Hurt until 1, b can't fight at 0, but he is still with the city, so his lord's choice stands
  // and nobody fills in.
  b.hurt = 1;
  expect(courtTeam(city, 0)).toEqual([]);
  b.state = 'gone';
  expect(courtTeam(city, 0)).toHaveLength(3);
});

it('a hero on foot leaves his robot’s strength behind; the dead don’t fight at all', () => {
  const [hero] = city.heroes;
  if (!hero) throw new Error('no hero');
  // Taken before he gets the robot, since on foot heroFighter divides the robot's factor out
  // again.
  const before = heroAtk(city, hero);
  mechs(hero.id);
  expect(heroFighter(city, hero, true)).toMatchObject({ atk: before, mech: false, role: 'melee' });
  expect(heroFighter(city, hero)?.atk).toBeGreaterThan(1.5 * before);
  hero.state = 'dead';
  expect(heroFighter(city, hero)).toBeNull();
});

it('the posts of guards who can’t come stay empty, and the others keep theirs', () => {
  expect(foundCourt(city)).toBeUndefined();
  const court = city.kk;
  if (!court) throw new Error('no court');
  expect(courtAllowance(1).guard).toBe(2);
  const [a, b] = city.heroes;
  setGuards(city, [a?.id ?? 0, b?.id ?? 0]);
  expect(saveLayout(city, { ...court.L, posts: guardPosts(court.L, courtTerrain(court.terr), 2) })).toBeUndefined();
  if (a) a.hurt = 500;
  // A mission is no excuse.
  if (b) Object.assign(b, { state: 'away', mis: 4 });
  // A wound ends at its own time: at 500 a is ready, at 499 he isn't.
  const later = courtDefence(city, 500);
  const now = courtDefence(city, 499);
  expect(later?.guards.map(({ id }) => id)).toEqual([a?.id, b?.id]);
  expect(now?.guards.map(({ id }) => id)).toEqual([b?.id]);
  // Posts point to guards by index, so b's post goes from 1 to 0 when a drops out.
  expect(now?.layout.posts).toEqual([{ ...later?.layout.posts[1], u: 0 }]);
});

it('where a tower’s building was torn down another layout is besieged and tried, with towers no better than his', () => {
  foundCourt(city);
  const court = city.kk;
  if (!court) throw new Error('no court');
  court.lv = 3;
  // No ballista stands in the city, so this layout fails the check and courtDefence draws a new
  // one.
  court.L = courtLayout('ring', 3, courtTerrain(court.terr), ['ballista']);
  const { layout } = courtDefence(city, 0) ?? {};
  const towers = layout?.items.filter(({ k }) => isTower(k)) ?? [];
  // The court is level 3, but its towers were never raised, so they stay at 1.
  expect(towers.map(({ k, lv }) => `${k} ${lv}`)).toEqual(['watch 1', 'watch 1']);
  expect(layout && layoutSaveError(city, court, layout)).toBe('');
});
