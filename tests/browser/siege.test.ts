/*
 * Plays sieges by touch in a real browser and checks that the battle, its recording and its result
 * agree. Both tests share the page opened before them, and both begin by opening a battle on
 * window.siege. The frames come in batches when a test asks, so the helpers draw one more after a
 * tap before anything is read. What the stage notes down, such as truth and evs, is held against
 * what the page shows.
 */
import type { Browser, CDPSession, Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { openBrowser } from './page';
import type {} from './siegestage';
import { openStage } from './stage';

/** A siege of a Stone Court on a phone, with fingers. */

let browser: Browser;
let page: Page;
/**
 * Playwright's touchscreen knows single taps, so the two fingers of a pinch go through this
 * protocol session.
 */
let cdp: CDPSession;

beforeAll(async () => {
  browser = await openBrowser();
  ({ page } = await openStage(browser, 'siegestage', {
    width: 844,
    height: 390,
    touch: true,
    dark: true,
  }));
  cdp = await page.context().newCDPSession(page);
  await page.evaluate(() => window.siege.blind(true));
});
afterAll(() => browser?.close());

const frames = (n: number) => page.evaluate((count) => window.siege.frames(count), n);
const text = (selector: string) => page.locator(selector).first().innerText();
const landed = () => page.locator('.kkvcard.put').count();

async function press(action: string): Promise<void> {
  await page.locator(`[data-a="${action}"]`).first().tap();
  await frames(1);
}

/**
 * The stage works out the spot from the camera as it stands, so it is asked anew for each tap. It
 * throws while no frame has been drawn.
 */
async function tapCell(x: number, z: number): Promise<void> {
  const spot = await page.evaluate(([cx, cz]) => window.siege.spot(cx, cz), [x, z] as const);
  await page.touchscreen.tap(spot.x, spot.y);
  await frames(1);
}

test('a siege is led with fingers, and its recording ends as it did', async () => {
  await page.evaluate(() => window.siege.open());
  await frames(5);
  await press('deploy');
  await frames(60);

  await press('unit:0');
  await tapCell(53.5, 28.5);
  expect(await landed()).toBe(1);
  // Inside the court nobody lands.
  await tapCell(34.5, 33.5);
  expect([await landed(), await text('.kkvmsg.err')]).toEqual([1, expect.stringContaining('outer strip')]);

  const zoom = await page.evaluate(() => window.siege.zoom());
  // The fingers stand on both sides of x = 420: at 40 they are 80 pixels apart, at 80 they are
  // 160. The protocol wants an empty list when a touch ends.
  const pinch = (type: 'touchStart' | 'touchMove' | 'touchEnd', apart: number) =>
    cdp.send('Input.dispatchTouchEvent', {
      type,
      touchPoints: type === 'touchEnd' ? [] : [-1, 1].map((side, id) => ({ x: 420 + side * apart, y: 200, id })),
    });
  await pinch('touchStart', 40);
  await pinch('touchMove', 80);
  await pinch('touchEnd', 0);
  // Twice the distance halves the value. The count after it shows that the pinch wasn't also taken
  // for a tap that lands somebody.
  expect(await page.evaluate(() => window.siege.zoom())).toBeCloseTo(zoom / 2, 1);
  expect(await landed()).toBe(1);

  await press('go');
  await frames(300);
  await press('ult:0');
  await frames(6000);
  // finish() sets outcome last, so once it is there, truth, su and evs belong to this battle too.
  await page.waitForFunction(() => window.siege.outcome !== null);
  await frames(120);
  const [seen, fought, kinds] = await page.evaluate(() => {
    const { truth, evs } = window.siege;
    return [truth, window.siege.again(), evs.map(({ k }) => k)] as const;
  });
  expect(fought).toEqual(seen);
  // Eight heroes and four engines make twelve, though a finger has set down just one of them.
  expect(kinds.filter((kind) => kind === 'drop')).toHaveLength(12);
  expect(kinds).toContain('ult');
  expect(await text('.kkvres h2')).toBe(seen?.stars ? 'Victory' : 'Gold taken');

  await press('home');
  expect(await page.evaluate(() => [window.siege.closed, window.siege.playing])).toEqual(['home', false]);

  // Whoever watches it sees the same, in half the time.
  await page.evaluate(async () => {
    const { siege } = window;
    if (siege.su) await siege.open({ su: siege.su, replay: siege.evs });
    // Otherwise the poll below would be content with the truth of the first battle.
    siege.outcome = siege.truth = null;
  });
  await frames(100);
  await press('speed');
  await frames(3200);
  await expect.poll(() => page.evaluate(() => window.siege.truth)).toEqual(seen);
  await frames(120);
  await press('again');
  expect(await page.evaluate(() => window.siege.closed)).toBe('again');
});

test('while the server is away the result waits, and a battle that breaks is still told of', async () => {
  await page.evaluate(() => {
    // finish() counts down and throws at 3, 2 and 1; the fourth call gets through.
    window.siege.away = 3;
    return window.siege.open();
  });
  await frames(5);
  // The next button stands in its place, and a double tap doesn't start the attack: it shakes for a moment.
  const shakes = await page.evaluate(async () => {
    window.siege.pressTwice('deploy');
    await new Promise((later) => setTimeout(later));
    return document.querySelector('[data-a="go"].refused') !== null;
  });
  expect(shakes).toBe(true);
  expect(await page.locator('[data-a="ai"]').count()).toBe(1);
  await frames(20);
  await press('go');
  await frames(20);
  // One click asks, and the battle goes on.
  await press('end');
  await press('stay');
  await frames(20);
  expect(await page.locator('.kkvres').count()).toBe(0);
  await press('end');
  await press('endok');
  await frames(2);
  // Polling has to push the battle on as well, since its frames come when asked for. A missing
  // element gives an empty text at once, where text() would wait for it.
  const later = async (selector: string): Promise<string> => {
    await frames(3);
    return (await page.locator(selector).count()) ? text(selector) : '';
  };
  await expect.poll(() => later('[data-a="retry"]:enabled')).toBe('↻');
  await press('retry');
  // Without a star, but not with empty hands.
  await expect.poll(() => later('.kkvres h2')).toBe('Gold taken');
  await press('home');

  const told = await page.evaluate(async () => {
    const { siege } = window;
    await siege.open();
    siege.frames(2);
    // A single frame throws. The battle must then close by itself, hand in a recording with
    // nothing but its end, and take #kkv out of the page.
    siege.broken = true;
    siege.frames(1);
    siege.broken = false;
    await Promise.resolve();
    return { closed: siege.closed, evs: siege.evs, left: document.querySelectorAll('#kkv').length };
  });
  expect(told).toEqual({ closed: 'home', evs: [{ k: 'end', t: 0 }], left: 0 });
});
