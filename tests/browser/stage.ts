import type { Browser } from 'playwright-core';
import { inject } from 'vitest';
import { type OpenPage, openPage, type Screen } from './page';
import type {} from './stages';

/** An empty page in which one of the files beside this one runs. */
export async function openStage(browser: Browser, file: string, screen?: Screen): Promise<OpenPage> {
  const opened = await openPage(browser, `${inject('url')}/tests/browser/blank.html`, screen);
  await opened.page.evaluate((name) => window.stageOf(`/tests/browser/${name}.ts`)?.then(() => {}), file);
  return opened;
}
