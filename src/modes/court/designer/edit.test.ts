/*
 * Tests the editing of a court on a plan that is not drawn: placing, painting walls, posting
 * guards, presets, undo and the keeping of drafts. Each test founds a fresh court, acts through
 * the edit functions or the plan's own methods, and compares layouts. A successful edit returns
 * undefined and a refused one returns a reason, so toBeUndefined and toBeTruthy stand for done and
 * refused. Items and guards are known by their position in a list, and many expected numbers
 * follow from the order in which things were placed.
 */
import { expect, test } from 'vitest';
import { newHero } from '../../../core/state/hero';
import { newCity } from '../../../core/state/newcity';
import { T_FLAT } from '../../../core/tables/courtgrid';
import type { CourtLayout } from '../../../core/types/court';
import { courtTerrain, foundCourt, saveLayout } from '../../../game/court/court';
import {
  beginStroke,
  dropGuardPosts,
  erase,
  guardAt,
  layOut,
  moveItem,
  paintTo,
  place,
  removeItem,
  swapGuardPosts,
} from './edit';
import { CourtPlan } from './plan';

/** A court of level 6 on flat ground with nothing but its stone, and three guards. */
function emptyCourt(): CourtPlan {
  const city = newCity(42, 1);
  city.treasury = 1e9;
  for (const [plot, type] of (['townhall', 'ballista', 'bastion'] as const).entries()) {
    city.plots[plot] = { type, level: 8, revenue: 0, builtAt: 0 };
  }
  for (let i = 0; i < 3; i++) city.heroes.push(newHero(city, 100, 'warrior', 'loyal'));
  foundCourt(city);
  const court = city.kk;
  if (!court) throw new Error('The court was not opened');
  courtTerrain(court.terr).fill(T_FLAT);
  court.lv = 6;
  // Guards are listed by hero id, while posts name them by their position here, 0 to 2.
  court.g = city.heroes.map(({ id }) => id);
  // The stone takes index 0, so the first thing a test places has index 1.
  court.L = { lv: 6, items: [{ k: 'hq', x: 26, z: 26, lv: 6 }], posts: [] };
  return new CourtPlan(() => city);
}

/** What the next page finds on its board. */
function nextPage({ city }: CourtPlan): CourtPlan {
  // Receives the same city function, so both plans work on one city and a draft can pass between
  // them.
  const plan = new CourtPlan(city);
  plan.takeUp();
  return plan;
}

/**
 * Corner cells as "x,z" in the order of the items, or an empty list when there is no layout.
 */
const cells = (plan: CourtPlan, kind: string): string[] =>
  (plan.layout?.items ?? []).filter(({ k }) => k === kind).map(({ x, z }) => `${x},${z}`);

test('things stand with their middle under the finger, or the reason is told and nothing changes', () => {
  const plan = emptyCourt();
  expect(place(plan, 'bastion', 10, 10)).toBeUndefined();
  expect(place(plan, 'watch', 20, 10)).toBeUndefined();
  // The finger at 10,10 puts the corner of the larger bastion at 9,9, while the watch keeps the
  // cell that was touched.
  expect([cells(plan, 'bastion'), cells(plan, 'watch')]).toEqual([['9,9'], ['20,10']]);
  // A deep copy, since comparing the layout with itself would prove nothing.
  const before = structuredClone(plan.layout);
  const refused: [string, string | undefined][] = [
    ['on the landing strip', place(plan, 'watch', 1, 20)],
    ['on the stone', place(plan, 'watch', 27, 27)],
    ['beside a tower', place(plan, 'watch', 22, 10)],
    ['a trap of a later level', place(plan, 'lurk', 30, 12)],
    ['a second stone', place(plan, 'hq', 12, 40)],
    ['moved onto the stone', moveItem(plan, 1, 27, 27)],
  ];
  for (const [what, reason] of refused) expect(reason, what).toBeTruthy();
  // Six refusals must give at least four different reasons, so a single catch-all message would
  // fail.
  expect(new Set(refused.map(([, reason]) => reason)).size).toBeGreaterThan(3);
  expect(plan.layout).toEqual(before);
  // Two successes make two steps; the refusals must not add any.
  expect(plan.undo).toHaveLength(2);
  plan.back();
  expect(cells(plan, 'watch')).toEqual([]);
  while (plan.undo.length) plan.back();
  // With every step taken back the draft itself is gone, not merely equal to the start.
  expect(plan.draft).toBeNull();
});

test('a wall follows the finger cell by cell, and is one step back', () => {
  const plan = emptyCourt();
  // Opens one step that takes in all the painting up to the next stroke.
  beginStroke(plan);
  paintTo(plan, 5, 5);
  paintTo(plan, 8, 6);
  // The finger jumped from 5,5 to 8,6, and the gap is filled so that each cell shares a side with
  // the one before: hence 8,5 as well as 8,6.
  expect(cells(plan, 'wall')).toEqual(['5,5', '6,5', '7,5', '8,5', '8,6']);
  // Over the stone there is a gap.
  paintTo(plan, 8, 27);
  paintTo(plan, 32, 27);
  expect(cells(plan, 'wall')).not.toContain('27,27');
  expect(cells(plan, 'wall')).toContain('32,27');
  // One step back removes the cells of all four calls.
  plan.back();
  expect(cells(plan, 'wall')).toEqual([]);
});

test('guards take their posts, and posts follow what happens to buildings and guards', () => {
  const plan = emptyCourt();
  place(plan, 'watch', 20, 10);
  place(plan, 'store', 40, 40);
  // The indexes are now 0 for the stone, 1 for the watch, 2 for the store and 3 for the ballista.
  place(plan, 'ballista', 14, 20);
  expect(guardAt(plan, 14, 20)).toBeUndefined();
  expect(guardAt(plan, 20, 10)).toBeUndefined();
  expect(guardAt(plan, 40, 40)).toBeTruthy();
  // The same open cell is refused while `amb` is set and accepted without it.
  plan.amb = true;
  expect(guardAt(plan, 12, 12)).toBeTruthy();
  plan.amb = false;
  expect(guardAt(plan, 12, 12)).toBeUndefined();
  // A function, so that each check reads the layout afresh. A row is guard, hide and building
  // index, with -1 for a post without a building.
  const posts = () => plan.layout?.posts.map(({ u, hide, b = -1 }) => [u, hide, b]);
  expect(posts()).toEqual([
    [0, 1, 3],
    [1, 1, 1],
    [2, 0, -1],
  ]);
  const { court } = plan;
  if (!court) throw new Error('No court');
  // The vein between the towers goes, and with it the second tower moves up.
  removeItem(plan, plan.edit(court), 2);
  // Index 2 was taken out, so the ballista moved from 3 to 2 and its post must follow.
  expect(posts()?.[0]).toEqual([0, 1, 2]);
  // The first tap on a tower calls off its guard, the second takes it down; the stone stays.
  erase(plan, 20, 10);
  expect(posts()).toHaveLength(2);
  erase(plan, 20, 10);
  expect(cells(plan, 'watch')).toEqual([]);
  // With the watch gone as well, the ballista is down to index 1.
  expect(posts()?.[0]).toEqual([0, 1, 1]);
  expect(erase(plan, 27, 27)).toBeTruthy();
  const layout = plan.edit(court);
  swapGuardPosts(layout, 0, 2);
  dropGuardPosts(layout, 0);
  // After the swap guard 2 holds the ballista and guard 0 stands in the open. Dropping guard 0
  // removes that post and lowers the later numbers by one, so the former guard 2 appears as 1.
  expect(posts()).toEqual([[1, 1, 1]]);
});

test('every preset can be saved, and more than forty steps leave the last forty', () => {
  const plan = emptyCourt();
  const city = plan.city();
  if (!city) throw new Error('No city');
  const variants = new Set<string>();
  for (let press = 0; press < 45; press++) {
    layOut(plan, ['ring', 'core', 'open'][press % 3] ?? '');
    // Saves a copy, so the plan and the city do not share one layout object.
    expect(saveLayout(city, structuredClone(plan.layout) as CourtLayout)).toBeUndefined();
    if (press >= 40) variants.add(JSON.stringify(plan.layout));
  }
  expect(plan.undo).toHaveLength(40);
  // Presses 40 to 44 are core, open, ring, core, open. Five different results mean that pressing a
  // preset again gives another variant.
  expect(variants.size).toBe(5);
  layOut(plan, 'best');
  expect(saveLayout(city, structuredClone(plan.layout) as CourtLayout)).toBeUndefined();
});

test('a layout that is not saved lies on the board again after its page has gone, with its last steps', () => {
  const plan = emptyCourt();
  expect(place(plan, 'watch', 10, 10)).toBeUndefined();
  // Nine moves, from 11 to 19, and the placing before them make the ten steps expected below.
  for (let x = 11; x < 20; x++) expect(moveItem(plan, 1, x, 10)).toBeUndefined();
  plan.keep();
  const next = nextPage(plan);
  expect([next.layout, next.steps]).toEqual([plan.layout, 10]);
  next.back();
  // The step back was made on the new page, which shows that the history came along and not just
  // the last layout.
  expect(cells(next, 'watch')).toEqual(['18,10']);
  next.keep();
  expect(nextPage(next).layout).toEqual(next.layout);

  // A layout that was saved at another device counts, and the draft is offered.
  const { court } = next;
  if (!court) throw new Error('no court');
  const drafted = next.layout;
  const before = court.L;
  // Replaces the saved layout instead of changing it, so `before` can be put back later.
  court.L = { ...before, items: [...before.items, { k: 'watch', x: 33, z: 33, lv: 1 }] };
  const other = nextPage(next);
  // Keeping at this point must not lose the older draft, which is taken up two lines below.
  other.keep();
  expect(cells(other, 'watch')).toEqual(['33,33']);
  other.takeOlder();
  expect(other.layout).toEqual(drafted);
  // Taking the older draft is itself a step, so going back returns to the saved layout.
  other.back();
  expect(cells(other, 'watch')).toEqual(['33,33']);
  court.L = before;

  // Another age has another court, and nothing is left of what was dropped.
  court.terr++;
  // Checked with a different `terr` and then restored, so the draft is still there to be dropped.
  expect(nextPage(next).draft).toBeNull();
  court.terr--;
  next.drop();
  // Keeping after a drop must not bring the dropped draft back.
  next.keep();
  expect(nextPage(next).draft).toBeNull();
});
