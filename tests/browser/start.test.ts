/*
 * Goes through the start of the game in a real browser, from the first file to the drawn city,
 * against the server whose address vitest injects. The tests share one browser but open pages of
 * their own, and those that found a city use different names because the server keeps the
 * accounts. Helpers fill the form, found a city and wait for its first picture. The later tests
 * take something away, such as files, storage or graphics, and check what the player is told and
 * how he gets on from there.
 */
import { type Browser, chromium, type Page, type Route } from 'playwright-core';
import type { MeshLambertMaterial, Object3D } from 'three';
import { afterAll, beforeAll, expect, inject, test } from 'vitest';
import type { Shell } from '../../src/app/context';
import { findChromium, openBrowser, openPage } from './page';

/** The handle that the page gives to whoever works on the game. */
declare const game: { shell?: Shell };

const SCREEN = { width: 844, height: 390 };
const DARK = { width: 480, height: 270, dark: true };

let browser: Browser;
beforeAll(async () => {
  browser = await openBrowser();
});
afterAll(() => browser?.close());

async function fill(page: Page, name: string, pass: string): Promise<void> {
  await page.waitForSelector('#start form');
  await page.fill('[name=name]', name);
  await page.fill('[name=pass]', pass);
}

/**
 * Ticking the box leaves the focus on it, so Enter submits the form from there without a click on
 * any button.
 */
async function found(page: Page, name: string): Promise<void> {
  await fill(page, name, 'hearthstone');
  // From top to bottom, and then Enter.
  await page.check('[name=age]');
  await page.keyboard.press('Enter');
}

/**
 * Runs in the page, where game is a global. Until the shell exists the count is 0, and a drawn
 * city still doesn't count while the gate stands before it.
 */
const inCity = (page: Page) =>
  page.waitForFunction(() => (game.shell?.view.drawing.drawn ?? 0) > 0 && !document.querySelector('#gate'));

/** Whether the browser has kept both pictures of the home city's ground. */
const keptGround = (): Promise<boolean> =>
  new Promise((done) => {
    const opened = indexedDB.open('vd-cache', 1);
    // If the database doesn't exist yet, this look creates it. Without the store,
    // transaction('img') would throw instead of finding no keys.
    opened.onupgradeneeded = () => opened.result.createObjectStore('img');
    opened.onsuccess = () => {
      const keys = opened.result.transaction('img').objectStore('img').getAllKeys();
      keys.onsuccess = () => done(keys.result.filter((key) => String(key).startsWith('land-')).length > 1);
    };
  });

/** How much of the ground wasn't painted but taken from the browser's store. */
function keptPictures(): number {
  let kept = 0;
  game.shell?.view.scene.traverse((thing: Object3D & { material?: MeshLambertMaterial }) => {
    // A picture from the store arrives as an ImageBitmap, and that is how it is told from one
    // painted on the spot.
    if (thing.material?.map?.image instanceof ImageBitmap) kept++;
  });
  return kept;
}

test.each(['en', 'tr'] as const)('a new visitor gets the game without an error (%s)', async (lang) => {
  const { page, complaints } = await openPage(browser, `${inject('url')}/`, { ...SCREEN, lang });
  // The splash goes when the start screen stands, and the picture of the city follows.
  await page.waitForSelector('#boot', { state: 'detached' });
  await page.waitForSelector('#start[data-cap]');
  expect(complaints).toEqual([]);
  await page.context().close();
});

test('a browser that knows no map of the files gets the game, too', async () => {
  const context = await browser.newContext();
  const page = await context.newPage();
  await page.route(`${inject('url')}/`, async (route) => {
    const response = await route.fetch();
    // Cutting out the import map leaves two pieces. If the page had none, there is a single piece,
    // and the sentence put in for the other makes the check below fail, so the test can't pass
    // without having removed anything.
    const [before, after] = (await response.text()).split(/<script type="importmap">.*?<\/script>/s);
    await route.fulfill({ response, body: `${before}${after ?? 'There was none.'}` });
  });
  await page.goto(`${inject('url')}/`);
  await page.waitForSelector('#start form');
  expect(await page.innerText('body')).not.toContain('There was none.');
  await context.close();
});

test('every icon that the page and its manifest name is there', async () => {
  const { page } = await openPage(browser, `${inject('url')}/`, DARK);
  const types = await page.evaluate(async () => {
    const links = [...document.querySelectorAll<HTMLLinkElement>('[rel=icon], [rel=apple-touch-icon]')];
    const { href } = document.querySelector('[rel=manifest]') as HTMLLinkElement;
    const { icons } = (await (await fetch(href)).json()) as { icons: { src: string }[] };
    // Addresses in a manifest are relative to the manifest, not to the page, so its own address is
    // the base here.
    const files = [href, ...links.map((link) => link.href), ...icons.map(({ src }) => new URL(src, href).href)];
    const answers = await Promise.all(files.map((file) => fetch(file)));
    return answers.map(({ headers }) => headers.get('content-type'));
  });
  // The order is that of the list above: the manifest, the page's links, then the manifest's
  // icons. Comparing types also catches an answer that is a page of text instead of a picture.
  expect(types).toEqual(['application/manifest+json', 'image/png', 'image/png', 'image/webp', 'image/webp']);
  await page.context().close();
});

test('a lord founds his city, comes back to it without a password, and leaves', async () => {
  const { page, complaints } = await openPage(browser, `${inject('url')}/`, DARK);
  const calls: string[] = [];
  // Keeps the body of each sign-in request, so that an empty list proves that the form was refused
  // before anything was sent.
  page.on('request', (request) => {
    if (request.url().endsWith('/passwordSignIn')) calls.push(request.postData() ?? '');
  });
  await fill(page, 'Ottokar', 'hearthstone');
  // The age box is still empty, so the form has to name the age of 13 and send nothing.
  await page.click('[data-k=register]');
  expect(await page.innerText('.serr')).toContain('13');
  expect(calls).toEqual([]);

  await found(page, 'Ottokar');
  await inCity(page);
  expect(await page.evaluate(() => game.shell?.fresh)).toBe(true);
  // Nothing opens before the advisor's welcome.
  await page.waitForFunction(() => game.shell?.ui.modalOpen || document.querySelector('#world'));
  expect(await page.locator('.tut-wel').count()).toBe(1);
  // Both pictures must be in the store before the page is loaded again; the count of two after the
  // return rests on that.
  await expect.poll(() => page.evaluate(keptGround), { timeout: 60_000 }).toBe(true);
  // Whoever wants no lessons is asked for his city's site before the day's gifts come.
  await page.evaluate(() => game.shell?.ui.act('tutShort'));
  await page.waitForSelector('#world');
  expect(await page.evaluate(() => game.shell?.ui.modalOpen)).toBe(false);
  // Another device takes over: he reads it over the map, whatever he presses.
  await page.evaluate(async () => {
    await game.shell?.session.flush();
    game.shell?.session.setStatus('elsewhere');
  });
  await page.keyboard.press('Escape');
  // Asks what really lies on top in the middle of the screen. An element that is merely present,
  // but covered by the map, wouldn't do.
  const onTop = (): boolean => !!document.elementFromPoint(innerWidth / 2, innerHeight / 2)?.closest('.lastword');
  await page.waitForFunction(onTop);
  // Behind it the city stands still.
  const lived = (): Promise<number | undefined> => page.evaluate(() => game.shell?.root.time);
  // The city's clock has to show the same value after a full second of real time.
  const stopped = await lived();
  await page.waitForTimeout(1000);
  expect(await lived()).toBe(stopped);
  // As if from his other city: all he sees of the new page is the light of the portal, and any key ends the flight.
  await page.evaluate(() => {
    // The session's storage and the hash both survive a reload, and replaceState changes the
    // address without loading anything.
    sessionStorage.setItem('vd_crossing', '{}');
    history.replaceState(null, '', '#boot');
  });
  await page.reload();
  // Waiting for an attached element matters here: by default the wait is for a visible one, and
  // this one has to stay hidden.
  await page.waitForSelector('.swait', { state: 'attached' });
  expect(await page.isVisible('.swait')).toBe(false);
  await inCity(page);
  await page.keyboard.press('Enter');
  await page.waitForFunction(() => !document.querySelector('#boot, #intro, .cine'));
  // A click ends it too: its screen lies over the city.
  const over = await page.evaluate(() => {
    // An empty element with this id shows what the style sheet alone does with it: it must cover
    // the middle of the screen. It is removed at once, so the page goes on without it.
    const screen = document.body.appendChild(Object.assign(document.createElement('div'), { id: 'intro' }));
    const found = document.elementFromPoint(innerWidth / 2, innerHeight / 2);
    screen.remove();
    return found === screen;
  });
  expect(over).toBe(true);
  expect(new URL(page.url()).hash).toBe('');
  // The same name, no longer fresh, and a clock above zero: he has come back to a city that lives.
  const back = await page.evaluate(() => [game.shell?.name, game.shell?.fresh, (game.shell?.root.time ?? 0) > 0]);
  expect(back).toEqual(['Ottokar', false, true]);
  expect(await page.evaluate(keptPictures)).toBe(2);

  // The device takes the graphics away, and gives them back late.
  await page.evaluate(() => game.shell?.view.renderer.forceContextLoss());
  const again = page.getByText('Load again');
  await again.waitFor();
  // A renderer whose context is lost draws no frame.
  const frames = await page.evaluate(() => {
    // The count is read in the same step as the restoring, before a new frame can come between
    // them. A higher count afterwards proves that drawing has begun again.
    const renderer = game.shell?.view.renderer;
    renderer?.forceContextRestore();
    return renderer?.info.render.frame ?? 0;
  });
  await page.waitForFunction((old) => (game.shell?.view.renderer.info.render.frame ?? 0) > old, frames);
  await again.waitFor({ state: 'hidden' });

  await page.evaluate(() => game.shell?.ui.act('logout'));
  await fill(page, 'Ottokar', 'wrong guess');
  await page.click('[data-k=login]');
  await page.waitForSelector('.serr:not(:empty)');
  // The refused form still knows who tried.
  expect(await page.inputValue('[name=name]')).toBe('Ottokar');
  // The eye turns the field into readable text and back into nothing else: what was typed must
  // still be in it.
  expect(await page.getAttribute('[name=pass]', 'type')).toBe('password');
  await page.click('[data-a=eye]');
  expect(await page.getAttribute('[name=pass]', 'type')).toBe('text');
  expect(await page.inputValue('[name=pass]')).toBe('wrong guess');
  // Holds for the whole way of this page, the reload and the lost graphics included.
  expect(complaints).toEqual([]);
  await page.context().close();
});

test('a fault that keeps coming is shown to the player and stops nothing else', async () => {
  const { page } = await openPage(browser, `${inject('url')}/`, DARK);
  await found(page, 'Wolfram');
  await inCity(page);
  // As a text, so that nobody but the page resolves it.
  await page.evaluate(`import('/events.js').then(({ pushEvent }) => {
    const broken = { t: 'built', get type() { throw new Error('broken'); } };
    setInterval(() => {
      for (let i = 0; i < 25; i++) pushEvent(broken);
      pushEvent({ t: 'breach' });
    }, 500);
  })`);
  await page.waitForSelector('.errbar');
  // What came after the broken news is on the desk all the same; its flag waits while the advisor welcomes a new lord.
  await page.waitForFunction(() => game.shell?.ui.desk.list.some(({ rank }) => rank === 'alarm'));
  const before = await page.evaluate(() => game.shell?.root.time ?? 0);
  // The city's clock must move on by more than 0.5 while the broken events keep coming.
  await page.waitForFunction((time) => (game.shell?.root.time ?? 0) > time + 0.5, before);
  // In a tunnel a new page would never come.
  await page.context().setOffline(true);
  // Without a connection the button has to leave the page standing and say why.
  await page.click('.errbar .btn');
  await page.locator('.errbar', { hasText: 'No connection' }).waitFor();
  await page.context().close();
});

test.each([
  ['lacks what it needs', (page: Page) => page.addInitScript(() => Reflect.deleteProperty(AbortSignal, 'timeout'))],
  [
    'can’t read its files',
    (page: Page) =>
      page.route(/\/three-/, (route) => route.fulfill({ body: 'class {', contentType: 'text/javascript' })),
  ],
])('a browser that %s is told to be too old', async (_, age) => {
  const { page } = await openPage(browser, `${inject('url')}/`, DARK);
  // Init scripts and routes act on what is loaded after them, so the page is opened whole first
  // and grows old with the reload.
  await age(page);
  await page.evaluate(() => localStorage.setItem('vandrith_token', 'old'));
  await page.reload();
  await page.getByText('too old').waitFor();
  await page.context().close();
});

test('a page whose files are gone while the server answers offers to load again', async () => {
  const { page } = await openPage(browser, `${inject('url')}/`, DARK);
  // Here the files are missing, whereas above they arrive and can't be parsed. The player is told
  // something different in each case.
  await page.route(/\/three-/, (route) => route.fulfill({ status: 404 }));
  await page.evaluate(() => localStorage.setItem('vandrith_token', 'old'));
  await page.reload();
  await page.getByText('Part of the game has not loaded').waitFor();
  // The route must be gone before the click, or the new page would lack the same files again.
  await page.unroute(/\/three-/);
  await page.click('[data-a=reload]');
  // The server doesn't know who he is.
  await page.waitForSelector('#start form');
  await page.context().close();
});

test.each([
  ['never arrives', (route: Route) => route.abort()],
  ['comes cut in half', (route: Route) => route.fulfill({ body: 'html { color: red', contentType: 'text/css' })],
])('a style sheet that %s is asked for once more', async (_, fate) => {
  // Starts on a blank page so that the route is in place before the game's first request.
  const { page } = await openPage(browser, 'about:blank', DARK);
  await page.route(/\/index-[^/]*\.css$/, fate);
  await page.goto(`${inject('url')}/`);
  await page.waitForSelector('#start form');
  // The route stays, and its pattern ends with .css, so the sheet can only have come by an address
  // that goes on after that. The half sheet is the harder case: CSS closes an open block at the
  // end of the file, so the browser reports no error.
  expect(await page.locator('#start').evaluate((start) => getComputedStyle(start).position)).toBe('fixed');
  await page.context().close();
});

test.each(['', '#boot'])('a page whose first files never come offers to load again (%s)', async (light) => {
  const { page } = await openPage(browser, 'about:blank', DARK);
  // The clock has to be replaced before the game loads, so that its timers run on this one and
  // half a minute can pass at once.
  await page.clock.install();
  let silent = true;
  // A handler that does nothing leaves the request hanging: it neither fails nor is answered, so
  // time alone can tell the page that something is wrong.
  await page.route(/\/startscreen-/, (route) => (silent ? undefined : route.continue()));
  // The load event would wait for the hanging file, so the test goes on as soon as the answer has
  // begun to arrive.
  await page.goto(`${inject('url')}/${light}`, { waitUntil: 'commit' });
  await page.waitForSelector('#boot');
  await page.clock.fastForward(30_000);
  await page.waitForSelector('#boot.failed .slogo');
  // From here on files come through, so the page loaded by the click can start.
  silent = false;
  await page.click('#boot');
  await page.waitForSelector('#start form');
  await page.context().close();
});

test('a page whose first script never comes offers to load again', async () => {
  const { page } = await openPage(browser, 'about:blank', DARK);
  let silent = true;
  await page.route(/\/index\.js/, (route) => (silent ? undefined : route.continue()));
  await page.goto(`${inject('url')}/`, { waitUntil: 'commit' });
  await page.locator('#boot a').evaluate((again) => {
    // Without the first script no code of the game runs, and the link waits in an animation of the
    // page's styles. Finishing it spares the test that time.
    for (const wait of again.getAnimations()) wait.finish();
  });
  silent = false;
  await page.click('#boot a');
  await page.waitForSelector('#start form');
  await page.context().close();
});

test('whoever blocks all storage plays in the language of his browser', async () => {
  const { page } = await openPage(browser, 'about:blank', DARK);
  await page.addInitScript(() => {
    // Merely reading the property throws, as in a browser that blocks storage, so even a test for
    // its presence has to be guarded.
    const refuse = (): never => {
      throw new DOMException('', 'SecurityError');
    };
    for (const name of ['localStorage', 'sessionStorage']) Object.defineProperty(window, name, { get: refuse });
  });
  await page.goto(`${inject('url')}/`);
  await page.getByText('Create account').waitFor();
  await page.context().close();
});

test('a device without 3D graphics says so before a city is founded, and lets a lord out of his account', async () => {
  const able = await openPage(browser, `${inject('url')}/`, DARK);
  await found(able.page, 'Isolde');
  await inCity(able.page);
  // A copy of all that the browser has kept for this lord, his token included, to be carried over
  // into the browser without graphics.
  const kept = await able.page.evaluate(() => ({ ...localStorage }));
  await able.page.context().close();

  // Graphics are switched off by launch arguments, which hold for a whole browser, so this needs
  // one beside the shared one.
  const blind = await chromium.launch({
    executablePath: findChromium(),
    args: ['--no-sandbox', '--disable-gpu', '--disable-3d-apis'],
  });
  const { page } = await openPage(blind, `${inject('url')}/`, SCREEN);
  await page.locator('#start', { hasText: 'WebGL' }).waitFor();
  expect(await page.$('#start form')).toBeNull();
  // With the copied token he is a lord who returns: after the reload the gate tells him about
  // WebGL where the start screen did before.
  await page.evaluate((all) => Object.assign(localStorage, all), kept);
  await page.reload();
  expect(await page.innerText('#gate .bad')).toContain('WebGL');
  await page.click('[data-a=logout]');
  await page.waitForSelector('#start form');
  // Logging out must remove the token, or the next load would lead him to the same gate.
  expect(await page.evaluate(() => localStorage.getItem('vandrith_token'))).toBeNull();
  await blind.close();
});
