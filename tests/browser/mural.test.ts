import type { Browser, Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import type {} from './muralstage';
import { openBrowser } from './page';
import { openStage } from './stage';

let browser: Browser;
let page: Page;
beforeAll(async () => {
  browser = await openBrowser();
  ({ page } = await openStage(browser, 'muralstage', { width: 844, height: 390 }));
});
afterAll(() => browser?.close());

const press = (action: string, value = ''): Promise<void> =>
  page.click(`#murwin [data-m="${action}"][data-v="${value}"]`);
const status = (): Promise<string | null> => page.textContent('.mur-msg');

/** A share of the easel's width and height as a point of the page. */
async function spot(x: number, y: number): Promise<{ x: number; y: number }> {
  const box = await page.locator('#murwin canvas').boundingBox();
  if (!box) throw new Error('The easel is gone');
  return { x: box.x + x * box.width, y: box.y + y * box.height };
}

async function drag(from: [number, number], to: [number, number]): Promise<void> {
  const [a, b] = [await spot(...from), await spot(...to)];
  await page.mouse.move(a.x, a.y);
  await page.mouse.down();
  await page.mouse.move(b.x, b.y, { steps: 4 });
  await page.mouse.up();
}

/** How many cells of a face on the wall have each paint. */
const onWall = (key: number): Promise<Record<number, number>> =>
  page.evaluate(async (face) => {
    await new Promise((done) => requestAnimationFrame(() => requestAnimationFrame(done)));
    const count: Record<number, number> = {};
    for (const paint of window.desk.wall.get(face) ?? []) if (paint) count[paint] = (count[paint] ?? 0) + 1;
    return count;
  }, key);

test('a lord paints both sides of his wall, changes his mind, and saves', async () => {
  // A line across the middle, then the wall above it.
  await drag([0.05, 0.5], [0.95, 0.5]);
  expect(await onWall(0)).toEqual({ 1: 128 });
  await press('tool', 'fill');
  await press('color', '8');
  const above = await spot(0.5, 0.3);
  await page.mouse.click(above.x, above.y);
  const painted = await onWall(0);
  expect(painted[8]).toBeGreaterThan(1000);
  await page.keyboard.press('Control+z');
  expect(await onWall(0)).toEqual({ 1: 128 });
  await page.keyboard.press('Control+y');
  expect(await onWall(0)).toEqual(painted);

  // Two fingers bring the picture nearer, and what the first one has begun to paint goes away.
  await press('tool', 'pen');
  const touch = await page.context().newCDPSession(page);
  const [left, right] = [await spot(0.45, 0.7), await spot(0.55, 0.7)];
  const fingers = (type: 'touchStart' | 'touchMove' | 'touchEnd', ...touchPoints: { x: number; y: number }[]) =>
    touch.send('Input.dispatchTouchEvent', { type, touchPoints: touchPoints.map((at, id) => ({ ...at, id })) });
  await fingers('touchStart', left);
  await fingers('touchStart', left, right);
  await fingers('touchMove', { ...left, x: left.x - 150 }, { ...right, x: right.x + 150 });
  await fingers('touchEnd');
  expect(await onWall(0)).toEqual(painted);
  await drag([0.2, 0.9], [0.8, 0.9]);
  const closer = (await onWall(0))[8] ?? 0;
  expect(closer - (painted[8] ?? 0)).toBeGreaterThan(5);
  expect(closer - (painted[8] ?? 0)).toBeLessThan(50);

  await press('face', '1');
  await press('tool', 'text');
  await page.fill('#murtext', 'ho ~ho!');
  expect(await page.inputValue('#murtext')).toBe('HO HO!');
  // Whoever writes in the middle goes on there.
  await page.press('#murtext', 'Home');
  await page.keyboard.type('oh ');
  expect(await page.inputValue('#murtext')).toBe('OH HO HO!');
  const middle = await spot(0.5, 0.5);
  await page.mouse.click(middle.x, middle.y);
  expect((await onWall(1))[8]).toBeGreaterThan(40);

  // A paint that isn't open yet says what opens it.
  await page.click('[data-m="color"][data-v="33"]', { force: true });
  expect(await status()).toContain('wall Lv 3');

  await page.evaluate(() => window.desk.answers.push(null, 'mural.err.rate'));
  await press('save');
  await page.waitForFunction(() => window.desk.saved.size === 1);
  expect(await status()).toContain('too often');
  // A double tap doesn't throw away what isn't saved.
  await page.evaluate(() => window.desk.pressTwice('#murwin [data-m="close"]'));
  expect(await status()).toContain('press again');
  expect(await page.evaluate(() => window.desk.open)).toBe(true);
  await press('save');
  await page.waitForFunction(() => window.desk.saved.size === 2);
  await press('close');
  expect(await page.evaluate(() => window.desk.open)).toBe(false);
  expect((await onWall(0))[8]).toBe(closer);
});

test('what is not saved lies on the easel again when the phone has thrown the page away, until it is dropped', async () => {
  const anew = async (): Promise<void> => {
    await page.reload();
    await page.evaluate(() => window.stageOf('/tests/browser/muralstage.ts')?.then(() => {}));
  };
  await anew();
  await press('slot', '1');
  await press('face', '1');
  await drag([0.05, 0.5], [0.95, 0.5]);
  const painted = await onWall(3);
  expect(painted).toEqual({ 1: 128 });
  await anew();
  expect([await onWall(3), await status()]).toEqual([painted, '● unsaved']);
  expect(await page.getAttribute('[data-m="slot"].on', 'data-v')).toBe('1');
  // The way back leads to what hangs on the wall.
  await press('undo');
  expect(await onWall(3)).toEqual({});
  await press('redo');
  await press('close');
  await page.waitForTimeout(700);
  await press('close');
  expect(await page.evaluate(() => window.desk.open)).toBe(false);
  await anew();
  expect([await onWall(3), await status()]).toEqual([{}, expect.not.stringContaining('unsaved')]);
});

test('a picture that was saved since hangs on the wall, and what was begun before it is offered', async () => {
  await press('slot', '1');
  await drag([0.05, 0.5], [0.95, 0.5]);
  const begun = await onWall(2);
  // At another device another one is saved; this page hears of it.
  await page.evaluate(() => window.desk.saveElsewhere(2));
  expect([await onWall(2), await status()]).toEqual([{}, expect.stringContaining('Your own draft is still here')]);
  await press('older');
  expect([await onWall(2), await status()]).toEqual([begun, '● unsaved']);
  await press('undo');
  expect(await onWall(2)).toEqual({});
});
