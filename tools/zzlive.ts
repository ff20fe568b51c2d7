/*
 * Signs up a new player at a server of its own, closes what lies over the city, opens a menu and
 * clicks on the minimap, all in one page. Three screenshots go to `/tmp`, and what it reads from
 * the page is printed for someone to look at, not compared with anything. Browser and server are
 * closed even when a step throws.
 */
import { openBrowser, openPage } from '../tests/browser/page';
import { startOwnServer } from './ownserver';
const server = await startOwnServer();
const browser = await openBrowser();
try {
  const { page, complaints } = await openPage(browser, `${server.url}/`, { width: 844, height: 390 });
  await page.waitForSelector('#start form');
  await page.fill('[name=name]', 'Ada'); await page.fill('[name=pass]', 'hearthstone'); await page.check('[name=age]');
  await page.click('[data-k=register]');
  // The `undefined` fills the place of the function's argument: the options come third.
  await page.waitForFunction(() => ((globalThis as any).game?.shell?.view.drawn ?? 0) > 0 && !document.querySelector('#gate'), undefined, { timeout: 120000 });
  await page.waitForTimeout(2500);
  console.log(await page.evaluate(() => { const e = document.elementFromPoint(420, 200); return [e?.id, e?.className, document.querySelector('#modal')?.className, document.querySelector('#modal')?.textContent?.slice(0, 200)]; }));
  await page.screenshot({ path: '/tmp/live0.png' });
  await page.evaluate(() => { const { ui } = (globalThis as any).game.shell; ui.act('tutShort'); });
  await page.waitForTimeout(1500);
  // Five rounds, since another dialog may follow the one just closed.
  for (let i = 0; i < 5; i++) { await page.evaluate(() => { const { ui } = (globalThis as any).game.shell; ui.nudge = false; if (ui.modalOpen) ui.escape(); }); await page.waitForTimeout(700); }
  await page.evaluate(() => (globalThis as any).game.shell.ui.act('navMenu'));
  await page.waitForTimeout(1500);
  await page.screenshot({ path: '/tmp/live.png' });
  const box = await page.locator('#minimap').boundingBox();
  const at = () => page.evaluate(() => { const v = (globalThis as any).game.shell.view; return [v.target.x, v.target.z, v.yaw]; });
  const before = await at();
  // The middle of the upper half: a box of 100 by 100 at (10, 20) is clicked at (60, 45).
  if (box) await page.mouse.click(box.x + box.width * 0.5, box.y + box.height * 0.25);
  await page.waitForTimeout(500);
  // Equal numbers before and after mean that the click didn't move the view.
  console.log(before, await at(), box, complaints);
  await page.setViewportSize({ width: 390, height: 844 });
  await page.waitForTimeout(1500);
  await page.screenshot({ path: '/tmp/live2.png' });
} finally { await browser.close(); await server.stop(); }
