import { openBrowser, openPage } from '../tests/browser/page';
import { startOwnServer } from './ownserver';
const [server, browser] = await Promise.all([startOwnServer(), openBrowser()]);
const sizes = (process.argv[2] ?? '844x390,1440x900,390x844').split(',');
const langs = (process.argv[3] ?? 'en,tr').split(',') as ('en'|'tr')[];
const T = Date.now(); const log = (...a: unknown[]) => console.log(((Date.now() - T) / 1000).toFixed(1), ...a);
try {
  let n = 0;
  for (const lang of langs) for (const size of sizes) {
    const [width, height] = size.split('x').map(Number);
    await new Promise(r => setTimeout(r, 10)); const { page, complaints } = await openPage(browser, `${server.url}/`, { width, height, lang });
    const tag = `${lang}-${width}`;
    const shot = async (name: string) => { await page.screenshot({ path: `/tmp/sh/${tag}-${name}.png`, timeout: 60000 }); log(tag, name); };
    page.setDefaultTimeout(90000); const upright = () => page.evaluate(() => document.body.classList.add('free-orient'));
    try {
      await page.waitForSelector('#start form'); await upright();
      await page.waitForSelector('#start.ufk-shots'); await shot('1login'); if (n === 0) { await page.route('**/startup.ts*', async (r) => { await new Promise((d) => setTimeout(d, 3000)); await r.continue().catch(() => {}); }); await page.reload({ waitUntil: 'commit' }); await page.waitForTimeout(1200); await shot('0boot'); await page.waitForSelector('#start form'); await upright(); }
      const name = `Lord_${++n}`;
      await page.fill('[name=name]', name); await page.fill('[name=pass]', 'secret77');
      await page.click('[data-k=register]'); await shot('2age');
      await page.check('[name=age]'); await page.click('[data-k=register]');
      await page.waitForSelector('#gate', { timeout: 60000 }); await shot('3gate');
      await page.waitForSelector('#gate', { state: 'detached', timeout: 90000 }); 
      await page.waitForTimeout(1500); await shot('4city');
      log(await page.evaluate(() => JSON.stringify({ t: game.root.time, d: game.view.drawn, st: game.net.status })));
      await page.reload(); await page.waitForSelector('#gate'); await upright();
      await page.waitForSelector('#gate', { state: 'detached', timeout: 90000 }); await shot('5again');
      await page.evaluate(() => localStorage.setItem('vd_orient','free')); await page.click('[data-act=hxMore]'); await page.click('#hxmore [data-act=menu]'); await page.waitForTimeout(400); await page.click('#menu [data-act=logout]');
      await page.waitForSelector('#start form', { timeout: 30000 }); await upright(); await shot('6out');
      await page.fill('[name=pass]', 'wrongpass'); await page.click('[data-k=login]'); await page.waitForSelector('.serr:not(:empty)'); await shot('7wrong');
      await page.fill('[name=pass]', 'secret77'); await page.click('[data-k=login]');
      await page.waitForSelector('#gate', { timeout: 60000 }); await page.waitForSelector('#gate', { state: 'detached', timeout: 90000 });
      log(tag, 'back in', await page.evaluate(() => game.ui.account + ' ' + game.root.time));
    } catch (e) { log('FAILED', String(e).slice(0, 600)); await shot('x').catch(() => {}); }
    log(tag, 'complaints', complaints.slice(0, 8));
    await page.context().close();
  }
} finally { await browser.close(); await server.stop(); }
