import { expect, inject, test } from 'vitest';
import { openBrowser, openPage } from './page';
import { playedHashes } from './valerun';

test('a run through the Vale goes the same way in the page and on the server', async () => {
  const browser = await openBrowser();
  try {
    const { page } = await openPage(browser, `${inject('url')}/gallery.html`);
    // As a text, so that nobody but the page resolves it.
    const inPage = await page.evaluate("import('/tests/browser/valerun.ts').then((run) => run.playedHashes())");
    expect(inPage).toEqual(playedHashes());
  } finally {
    await browser.close();
  }
});
