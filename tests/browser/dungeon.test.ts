/*
 * Plays dungeon runs in a browser page and holds what the view shows against what the rules work
 * out for the same setup. One page serves the tests in turn, so a test opens a view of its own
 * through window.tz before it looks at anything. Inside page.evaluate it waits for ready, moves
 * time on with frames and reads texts; plain data comes back to be compared out here.
 */
import type { Browser, Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import type {} from './dungeonstage';
import { openBrowser } from './page';
import { openStage } from './stage';

let browser: Browser;
let page: Page;

beforeAll(async () => {
  browser = await openBrowser();
  ({ page } = await openStage(browser, 'dungeonstage', { dark: true }));
  await page.evaluate(() => window.tz.blind(true));
});
afterAll(() => browser.close());

test('a run is seen as the rules have played it, to its chest', async () => {
  const seen = await page.evaluate(async () => {
    const { tz } = window;
    const set = tz.setup(1, 2, 4);
    const gone: string[] = [];
    // go notes whether the room still plays when it is called. A single 'next' in gone shows that
    // the view had ended by then and that the press led on once.
    const next = { icon: '🔥', gate: 'Ember Gate', go: () => void gone.push(tz.playing ? 'too early' : 'next') };
    tz.open(set, { loot: () => tz.record(set), next: () => next });
    await tz.ready();
    tz.press('[data-sp="4"]');
    for (let i = 0; i < 9000 && !tz.text('.tzvloot'); i++) tz.frames(1, 0.1);
    const told = { time: tz.text('.tzvtime'), loot: tz.text('.tzvloot'), result: tz.result(set), heard: [...tz.heard] };
    tz.press('[data-next]');
    return { ...told, gone };
  });
  const { t, ok } = seen.result;
  expect(ok).toBe(true);
  // A run of 125.7 seconds must read 2:05, as both parts are rounded down.
  expect(seen.time).toBe(`⏳ ${Math.floor(t / 60)}:${String(Math.floor(t % 60)).padStart(2, '0')} / 12:00`);
  expect(seen.loot).toContain('1,234');
  expect(seen.gone).toEqual(['next']);
  expect(seen.heard).toEqual(expect.arrayContaining(['warp', 'melee', 'boss', 'roar', 'slam', 'win', 'coin']));
});

test('a live run waits for the heroes, follows the city and leaps after it', async () => {
  const seen = await page.evaluate(async () => {
    const { tz } = window;
    const set = tz.setup(0, 2, 4);
    // The view gets these values through the two functions below, so changing them here moves the
    // city. The team's ids run from 1 to 6: inside 0 means that nobody has come, 2 that the first
    // two have.
    const walk = { now: -30, inside: 0 };
    tz.open(set, { clock: () => walk.now, inside: (id) => id <= walk.inside });
    await tz.ready();
    const look = (): string[] => {
      tz.frames(20, 0.05);
      return [tz.text('.tzvban').split('\n')[0] ?? '', tz.text('.tzvtime'), tz.text('.tzvroom')];
    };
    const outside = look();
    walk.inside = 2;
    const some = look();
    walk.now = 90;
    const late = look();
    walk.now = Number.POSITIVE_INFINITY;
    return { outside, some, late, over: look(), result: tz.result(set) };
  });
  expect(seen.outside).toEqual(['The team is on the way to the gate', expect.stringContaining('0:30'), 'Camp 1/7']);
  expect(seen.some[0]).toBe('The team is getting ready');
  expect(seen.late[1]).toMatch(/^⏳ 1:3/);
  expect(seen.late[2]).not.toBe('Camp 1/7');
  expect(seen.over[0]).toBe(seen.result.ok ? 'Victory! The dungeon is cleared.' : 'The team retreated.');
});

test('a team that turned back tells how far it came', async () => {
  const loot = await page.evaluate(async () => {
    const { tz } = window;
    // At a strength of 0.2 a hero has 200 hp and 20 dps, the tank 320 hp, against a measure of
    // 1000 and 100, so this run is meant to be lost.
    const set = tz.setup(1, 2, 0.2);
    tz.open(set, { loot: () => tz.record(set) });
    await tz.ready();
    for (let i = 0; i < 9000 && !tz.text('.tzvloot'); i++) tz.frames(1, 0.1);
    return tz.text('.tzvloot');
  });
  expect(loot).toMatch(/^The team retreated\..*Camp \d of 7/);
});

test('a visit flies to camps, and closing gives everything back', async () => {
  const seen = await page.evaluate(async () => {
    const { tz } = window;
    const visit = async (dungeon: number): Promise<number> => {
      tz.tour(dungeon);
      await tz.ready();
      tz.blind(false);
      tz.frames(1);
      tz.blind(true);
      tz.press('[data-cam="6"]');
      tz.press('.tzvhaz');
      tz.frames(10);
      // A finger on the land stops the flight.
      const finger = { pointerId: 1, pointerType: 'touch', bubbles: true };
      document.querySelector('#tzv canvas, #tzv .tzvfx')?.dispatchEvent(new PointerEvent('pointerdown', finger));
      // The numbers are copied out because the stage writes into one and the same seen object;
      // kept whole, it would be compared with itself.
      const { x, z } = tz.seen;
      tz.frames(80);
      if (tz.seen.x !== x || tz.seen.z !== z) throw new Error('It flies on.');
      const banner = tz.text('.tzvban');
      dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape' }));
      if (tz.playing || document.querySelector('#tzv') || !banner) throw new Error('It is still open.');
      return tz.held();
    };
    // The first one leaves what the renderer keeps for itself.
    return [await visit(99), await visit(1), await visit(1)];
  });
  // Both visits go to the same dungeon, so a higher count after the later one would mean that
  // closing had left something behind.
  expect(seen[2]).toBe(seen[1]);
});
