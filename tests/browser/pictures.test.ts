import type { Browser, Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { openBrowser } from './page';
import { openStage } from './stage';
import type {} from './uistage';

let browser: Browser;
let page: Page;
let complaints: string[];
beforeAll(async () => {
  browser = await openBrowser();
  ({ page, complaints } = await openStage(browser, 'uistage', { width: 844, height: 390 }));
});
afterAll(() => browser?.close());

test('models are drawn beside the page, for whoever can see them, and stay for the next time', async () => {
  await page.evaluate(() => window.ui.act('skins'));
  const first = await page.waitForFunction(() => document.querySelector<HTMLImageElement>('#modal img[data-pic][src]'));
  const shown = await first.evaluate(async (img) => {
    if (!img) return 0;
    await img.decode();
    const pen = new OffscreenCanvas(64, 64).getContext('2d');
    pen?.drawImage(img, 0, 0, 64, 64);
    const { data = [] } = pen?.getImageData(0, 0, 64, 64) ?? {};
    return data.filter((value, i) => i % 4 === 3 && value > 0).length / (64 * 64);
  });
  // A hero with nothing behind him.
  expect(shown).toBeGreaterThan(0.1);
  expect(shown).toBeLessThan(0.9);

  await page.waitForFunction(() => {
    const pictures = [...document.querySelectorAll<HTMLImageElement>('#modal img[data-pic]')];
    return pictures.slice(0, 3).every((img) => img.src) && !pictures.at(-1)?.src;
  });
  await page.evaluate(() => {
    window.ui.act('closeModal');
    window.ui.act('skins');
  });
  const again = await page.$$eval('#modal img[data-pic]', (all) =>
    all.slice(0, 3).every((img) => img.hasAttribute('src')),
  );
  expect(again).toBe(true);
  expect(complaints).toEqual([]);
});

test('whom an artist has made has a model file, which the painter fetches by itself', async () => {
  await page.evaluate(() => window.parts.openModal(window.ui, '<span><img alt="" data-pic="beast|cavetroll"></span>'));
  const image = await page.waitForSelector('#modal img[src]');
  expect(await image.evaluate((img) => (img as HTMLImageElement).src)).toMatch(/^blob:/);
  expect(complaints).toEqual([]);
});
