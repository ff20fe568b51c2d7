/*
 * Checks the view of the cube event in a browser page through `window.kup`, which opens it at a
 * phase and a share of that phase, jumps in time and runs frames. The first test compares the
 * picture with the results of the rules; the others cover late entry, input, the tower keys,
 * shader programs and closing. All of them share one page, so settings such as `blind` last from
 * test to test until changed.
 */
import type { Browser, Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import type {} from './cubestage';
import { openBrowser } from './page';
import { openStage } from './stage';

let browser: Browser;
let page: Page;

beforeAll(async () => {
  browser = await openBrowser();
  ({ page } = await openStage(browser, 'cubestage', { dark: true }));
});
afterAll(() => browser.close());

/** What the towers look like at a share of a phase. */
const teamsAt = (phase: number, share: number) =>
  page.evaluate(
    ([i, f]) => {
      window.kup.at(i, f);
      // The frames let the view take up the new moment before its teams are read.
      window.kup.frames(2);
      return window.kup.teams();
    },
    [phase, share] as const,
  );

test('a whole event shows what the rules made of it, phase by phase', async () => {
  await page.evaluate(async () => {
    await window.kup.open(2);
    window.kup.blind(true);
  });
  let lost = 0;
  let bridges = 0;
  // Phases 2 to 71, each looked at near its start, late in it and just before its end. Odd phases
  // are nights.
  for (let phase = 2; phase < 72; phase++) {
    const night = phase % 2 === 1;
    const start = await teamsAt(phase, 0);
    const peak = await teamsAt(phase, 0.855);
    const end = await teamsAt(phase, 0.998);
    expect(end.length).toBeGreaterThan(0);
    // `k` also finds the same team in `start` and `peak`, so the three lists must keep one order.
    for (const [k, { seen, result, crew, partner, team }] of end.entries()) {
      const label = `phase ${phase}, team ${team}`;
      if (!result) throw new Error(`${label}: the rules say nothing of it`);
      const { f0, p0 = 0, f1, p1 = 0 } = result;
      // The smallest step is a cube, of which a floor of a spiral stair has five.
      expect(Math.abs((start[k]?.seen.top ?? -1) - f0 - p0), label).toBeLessThan(0.25);
      // One step of a stair is a fifth of a floor, 0.2, so the picture may be one cube off but not
      // two.
      expect(Math.abs(seen.top - f1 - p1), label).toBeLessThan(0.25);
      expect(seen.base, label).toBeCloseTo(result.b1, 5);
      // No more than the first five of a crew are shown, in crew order.
      expect(seen.heroes, label).toEqual(crew.slice(0, 5));
      expect(seen.fallen, label).toEqual(night ? crew.filter((id) => result.fall.includes(id)) : []);
      expect(seen.creatures, label).toBe(night ? result.kills : 0);
      // Chests appear by day only and stop at twelve: a `ch` of 20 still shows 12.
      expect(seen.chests, label).toBe(night ? 0 : Math.min(12, result.ch));
      if (result.lost > 0) {
        lost++;
        // With 3 floors lost, the top must have come down by more than 2 since the peak.
        expect((peak[k]?.seen.top ?? 0) - seen.top, label).toBeGreaterThan(result.lost - 1);
      }
      if (partner !== undefined && seen.bridge !== undefined) {
        bridges++;
        expect(Math.abs(seen.bridge - (result.bb ?? 0)), label).toBeLessThan(1 / 16);
      }
    }
  }
  // The checks on losses and bridges run only under conditions; this fails if either kind never
  // came up.
  expect(Math.min(lost, bridges)).toBeGreaterThan(0);
});

test('who comes late sees the same moment', async () => {
  const [lived, late] = await page.evaluate(async () => {
    const moment = () => {
      const { towers } = window.kup.view;
      const { mobs } = window.kup.view.night;
      const { figure } = window.kup.view.king;
      const { seconds } = window.kup.view.clock;
      // Only creatures already there and not yet dead at this moment count. Rounding hides the
      // tiny differences between many small steps and one jump.
      const spots = mobs
        .filter(({ comesAt, diesAt }) => comesAt < seconds && diesAt > seconds)
        .map(({ x, z }) => [x, z].map(Math.round));
      return {
        towers: towers.map(({ cubes, wood, ore }) => [cubes.shown, wood, ore]),
        spots,
        king: figure && [figure.x, figure.z].map(Math.round),
      };
    };
    await window.kup.again();
    await window.kup.open(67, 0.5);
    window.kup.frames(600);
    const seen = moment();
    // A frame is 1/36000 of a phase here: 599 of them are skipped and one is run, which matches
    // the 600 lived through above.
    await window.kup.open(67, 0.5 + 599 / 36_000);
    window.kup.frames(1);
    return [seen, moment()];
  });
  expect(late).toEqual(lived);
  // Two empty lists would be equal too, so some creatures must be about.
  expect(late.spots.length).toBeGreaterThan(0);
});

test('hands move the ground, turn the camera, come nearer and pick a tower', async () => {
  // Copies plain numbers out of the page, so that later movement can't change an earlier reading.
  // A `sel` of -1 means no tower is chosen.
  const camera = () =>
    page.evaluate(() => {
      const { focus, yaw, pitch, dist, chosen } = window.kup.view.cam;
      return { x: focus.x, z: focus.z, yaw, pitch, dist, sel: chosen };
    });
  const drag = async (button: 'left' | 'right'): Promise<void> => {
    await page.mouse.move(400, 300);
    await page.mouse.down({ button });
    await page.mouse.move(460, 330, { steps: 3 });
    await page.mouse.up({ button });
  };
  await page.evaluate(async () => {
    await window.kup.open(20);
    window.kup.frames(1);
  });
  const start = await camera();
  await drag('left');
  const moved = await camera();
  // A drag with the left button shifts the focus alone, and its release must not count as a click
  // on a tower.
  expect(moved).toMatchObject({ yaw: start.yaw, dist: start.dist, sel: -1 });
  expect(Math.hypot(moved.x - start.x, moved.z - start.z)).toBeGreaterThan(5);
  await drag('right');
  const turned = await camera();
  expect(turned).toMatchObject({ x: moved.x, z: moved.z });
  expect(turned.yaw).toBeLessThan(moved.yaw);
  expect(turned.pitch).toBeGreaterThan(moved.pitch);
  await page.mouse.wheel(0, -100);
  // Playwright doesn't wait for the page to handle the wheel, so the distance is polled.
  await expect.poll(async () => (await camera()).dist).toBeLessThan(start.dist);
  const tower = await page.evaluate(() => {
    const { camera: eye, towers, width, height } = window.kup.view;
    const { focus } = window.kup.view.cam;
    window.kup.frames(1);
    const [{ x, z } = { x: 0, z: 0 }] = towers;
    // Cloning the focus gives a vector to work with, without importing three here or moving the
    // camera.
    const at = focus.clone().set(x, 1, z).project(eye);
    // Projection gives -1 to 1 with y upwards, the screen counts pixels downwards: 0, 0 lands in
    // the middle.
    return { x: ((at.x + 1) / 2) * width, y: ((1 - at.y) / 2) * height };
  });
  await page.mouse.click(tower.x, tower.y);
  expect((await camera()).sel).toBeGreaterThanOrEqual(0);
  await page.keyboard.down('d');
  // The key has to be down while the frames run, or the camera would never see it.
  await page.evaluate(() => window.kup.frames(3));
  await page.keyboard.up('d');
  expect(await page.evaluate(() => window.kup.view.cam.goal)).toBeNull();
});

test('the key of a tower stays the same button while its figures run', async () => {
  const [same, figures] = await page.evaluate(async () => {
    const { kup } = window;
    await kup.again();
    const read = () => {
      kup.frames(10);
      return document.querySelector('.kupv-chip');
    };
    await kup.open(20, 0.2);
    const key = read();
    const before = key?.textContent;
    kup.at(20, 0.8);
    // Compared inside the page, since an element loses its identity on the way out. The old text
    // is read before the jump because the same element gets the new one.
    return [read() === key, [before, key?.textContent]];
  });
  expect(same).toBe(true);
  expect(figures[0]).not.toBe(figures[1]);
});

test('the first picture finds its programs made, also those of its shadows', async () => {
  const [made, after] = await page.evaluate(async () => {
    const { kup } = window;
    const programs = () => kup.renderer.info.programs?.map(({ cacheKey }) => cacheKey);
    // The first test has left `blind` on in this shared page.
    kup.blind(false);
    await kup.again();
    await kup.open(20);
    const before = programs();
    kup.frames(1);
    return [before, programs()];
  });
  // Keys beginning with `depth,` belong to the depth material that draws shadows. This also fails
  // if no programs were listed at all.
  expect(made?.some((key) => key.startsWith('depth,'))).toBe(true);
  expect(after).toEqual(made);
});

test('only one is ever open, and Escape gives everything back', async () => {
  const [open, left] = await page.evaluate(async () => {
    const { kup } = window;
    const state = () => [document.querySelectorAll('#kupv').length, kup.playing, kup.held()];
    kup.blind(false);
    await kup.again();
    await kup.open(20);
    // The second opening must not put another `#kupv` beside the first.
    await kup.open(20);
    kup.frames(2);
    const before = state();
    dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape' }));
    // Read right after the key, with no frame between, so closing has to be finished within the
    // event itself.
    return [before, state()];
  });
  expect(open).toEqual([1, true, expect.any(Number)]);
  expect(open?.[2]).toBeGreaterThan(50);
  expect(left).toEqual([0, false, 0]);
});
