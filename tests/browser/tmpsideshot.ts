/*
 * Takes screenshots of the interface from a list of jobs and prints what the jobs return. It
 * starts its own server and browser, opens one page for each group of like jobs, loads the city
 * page into it and runs the jobs there one after the other. Jobs of a group share that page, so a
 * later one finds what an earlier one has left behind.
 */
import { openBrowser, openPage } from './page';
import { startOwnServer } from '../../tools/ownserver';
import { mkdirSync, readFileSync } from 'node:fs';
const jobs = JSON.parse(readFileSync('/tmp/sidejobs.json', 'utf8')) as { name: string; query?: string; size: string; lang?: 'en'|'tr'; run: string }[];
mkdirSync('/tmp/side', { recursive: true });
const server = await startOwnServer();
const browser = await openBrowser();
try {
  const groups = new Map<string, typeof jobs>();
  // A job of size 844x390 without query or language gets the key "|844x390|en".
  for (const j of jobs) { const k = `${j.query ?? ''}|${j.size}|${j.lang ?? 'en'}`; groups.set(k, [...(groups.get(k) ?? []), j]); }
  for (const [, list] of groups) {
    const [{ size, lang = 'en', query = '' }] = list as [typeof jobs[0]];
    const [width, height] = size.split('x').map(Number);
    const { page, complaints } = await openPage(browser, `${server.url}/gallery.html?${query}`, { width, height, lang });
    await page.waitForSelector('body[data-shown]', { timeout: 60000 });
    await page.evaluate("import('/tests/browser/tmpside.ts')");
    for (const j of list) {
      // The inner function lets a job use return, and the update draws its effect before the
      // picture is taken.
      const out = await page.evaluate(`(() => { const { ui, city } = window; const r = (() => { ${j.run} })(); ui.dirty = true; ui.update(0.05); return r === undefined ? '' : String(r); })()`);
      if (out) console.log(j.name, out);
      await page.waitForTimeout(350);
      await page.screenshot({ path: `/tmp/side/${j.name}.png` });
    }
    for (const c of new Set(complaints)) console.log(c);
    await page.context().close();
  }
} finally { await browser.close(); await server.stop(); }
