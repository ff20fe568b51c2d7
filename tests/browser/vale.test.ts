import { expect, test } from 'vitest';
import { openBrowser } from './page';
import { openStage } from './stage';
import { playedHashes } from './valerun';

test('a run through the Vale goes the same way in the page and on the server', async () => {
  const browser = await openBrowser();
  try {
    const { page } = await openStage(browser, 'valerun');
    const inPage = await page.evaluate("window.stageOf('/tests/browser/valerun.ts').then((run) => run.playedHashes())");
    expect(inPage).toEqual(playedHashes());
  } finally {
    await browser.close();
  }
});
