import { mkdirSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import type { City } from '../../src/core/types/city';
import { arenaFight } from '../../src/game/battles/arena';
import { dispatchCommand } from '../../src/game/orders/commands';
import { grownCity } from '../bench/growncity';
import { bringTogether, settleLords, tokenOf } from '../bench/lordstore';
import { startOwnServer } from '../ownserver';
import { WebKit } from './browser';

/**
 * `npm run webkit`: the built game in the engine of Safari and of every browser on an iPhone. A new lord's first visit, then
 * every room of a lord with two cities, and the way between them. Each picture is looked at: something must be drawn, and the
 * ground painted. All of it takes half an hour in software: words after it choose some of the steps.
 */

const SHOTS = 'shots/webkit';
const CROSSINGS = 10;
/** As a share of a picture. */
const TOO_EMPTY = 0.1;
/** Milliseconds after which the page is loaded anew while it still loads. */
const BREAKS = [300, 1000, 2500, 5000] as const;

/** He is known here, and his rooms are drawn plainly: in software that is several times faster. */
const LORD = { vandrith_token: tokenOf(1), vandrith_user: 'Lord1', vandrith_lang: 'en', vd_gfxq: 'low' } as const;

const IN_CITY = `window.game?.shell?.view.drawing.drawn > 5 && !document.querySelector('#gate, #intro, .portal')`;
const ON_MAP = `document.querySelector('#world') && !document.querySelector('.wload')`;
const IN_ROOM = `game.shell.stage.room && !game.shell.stage.room.within && !document.querySelector('.loading, .axf-wait')`;

/** Lets the game choose four heroes, and goes. */
const SET_OUT = `(game.shell.stage.room ||
  ['auto', 'go'].forEach((step) => document.querySelector('[data-axp=' + step + ']:enabled')?.click()), ${IN_ROOM})`;

/** From the first look to the fight. A press too soon after the one before is dropped, so each is tried again. */
const ATTACK = `(['deploy', 'go'].forEach((step) => document.querySelector('#kkv [data-a=' + step + ']')?.click()),
  document.querySelector('#kkv [data-a=end]'))`;

/** How a lord goes into each room, and what is there once he has arrived. */
const ROOMS: readonly (readonly [name: string, go: string, there: string])[] = [
  ['world map', 'game.ui.windows.world.open()', ON_MAP],
  ['sky map', 'game.ui.windows.sky.open()', ON_MAP],
  ['Stone Court', 'game.ui.windows.kk.open()', `document.querySelector('.kkmap canvas')`],
  ['siege of the court', 'game.ui.windows.kk.fullTrial()', ATTACK],
  ['Cube Realm', 'game.ui.windows.cube.watch(true)', IN_ROOM],
  ['dungeon', 'game.ui.windows.tours.tzTour(0)', IN_ROOM],
  ['Vale', 'game.ui.windows.ax.open()', SET_OUT],
  ['battle in the arena', "game.ui.act('watchArena')", 'game.shell.view.inLair && !game.shell.view.shows.unready'],
];

const FOUND_CITY = `
  const form = document.querySelector('#start form');
  form.elements.name.value = 'Ottokar';
  form.elements.pass.value = 'hearthstone';
  form.elements.age.click();
  form.querySelector('[data-k=register]').click();
`;

/**
 * The share of a picture in which nothing is drawn. Unpainted ground is black, not just dark as a cave or a night is, and
 * through an empty view one sees the page behind it.
 */
const EMPTY = `
  const bytes = Uint8Array.from(atob(arguments[0]), (sign) => sign.charCodeAt(0));
  return createImageBitmap(new Blob([bytes])).then((picture) => {
    const { width, height } = picture;
    const pen = Object.assign(document.createElement('canvas'), { width, height }).getContext('2d');
    pen.drawImage(picture, 0, 0);
    const { data } = pen.getImageData(0, 0, width, height);
    const page = getComputedStyle(document.body).backgroundColor.match(/\\d+/g).map(Number);
    let empty = 0;
    for (let i = 0; i < data.length; i += 4) {
      const isBlack = Math.max(data[i], data[i + 1], data[i + 2]) < 6;
      if (isBlack || page.every((part, j) => data[i + j] === part)) empty++;
    }
    return empty / (width * height);
  });
`;

/** What lies over the city goes, a step at a time. */
const IS_FREE = `(() => {
  // The city lives through the time that he was away.
  if (document.querySelector('#catchveil:not(.off, .out)')) return false;
  const { ui, stage, view } = game.shell;
  const free = !ui.overlaid && !stage.room && !view.inBattle;
  if (stage.room) stage.leave();
  else if (!free) document.body.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true }));
  return free;
})()`;

/** While a room is on its way the city isn't drawn: in software that would leave no time for the way. */
const REST = `
  const { renderer } = game.shell.view;
  const { render } = renderer;
  renderer.render = (...scene) => document.body.matches('.to-room') || render.apply(renderer, scene);
`;

const wanted = process.argv.slice(2);
const isWanted = (name: string): boolean => wanted.length === 0 || wanted.some((part) => name.includes(part));
const right: string[] = [];
const wrong: string[] = [];

/** Keeps a picture of what is there at noon, once it can be seen; answers how much of it is empty. */
async function look(browser: WebKit, name: string, seen: string): Promise<number> {
  await browser.run('if (window.game?.shell) game.shell.view.light.dayPhase = 0.25');
  // The small things come last.
  await pause(2000);
  await browser.until(`an open view of the ${name}`, seen);
  const picture = await browser.picture();
  writeFileSync(join(SHOTS, `${name.replaceAll(' ', '-')}.png`), picture, 'base64');
  return browser.run<number>(EMPTY, picture);
}

/** Takes a way and looks at where it has led to. */
async function step(browser: WebKit, name: string, go: () => Promise<void>, seen = 'true'): Promise<void> {
  const start = performance.now();
  const trouble: string[] = [];
  const note = ({ message }: Error): void => void trouble.push(message);
  await go().catch(note);
  const empty = await look(browser, name, seen).catch(note);
  if (empty && empty > TOO_EMPTY) trouble.push(`${Math.round(100 * empty)}% of the picture is empty.`);
  const seconds = Math.round((performance.now() - start) / 1000);
  console.log([trouble.length ? '✗' : '✓', `${name}, ${seconds} s.`, ...trouble].join(' '));
  (trouble.length ? wrong : right).push(name);
}

async function firstVisit(url: string): Promise<void> {
  const browser = await WebKit.open();
  try {
    await step(browser, 'first visit', async () => {
      await browser.go(url);
      await browser.until('the start screen', `document.querySelector('#start form')`);
      await browser.run(FOUND_CITY);
      await browser.until('his city', `${IN_CITY} && ${IS_FREE}`);
    });
  } finally {
    await browser.close();
  }
}

/** The page before this one doesn't count. */
async function newCity(browser: WebKit, leave: string): Promise<void> {
  await browser.run(`window.old = true; ${leave}`);
  await browser.until('the city', `!window.old && ${IN_CITY}`);
  // What he has missed is told a moment later.
  await pause(3000);
  await browser.run(REST);
}

interface Step {
  readonly name: string;
  readonly go: (browser: WebKit) => Promise<void>;
  readonly seen?: string;
}

const STEPS: readonly Step[] = [
  ...ROOMS.map(([name, enter, there]) => ({
    name,
    async go(browser: WebKit) {
      await browser.until('the city', IS_FREE);
      await browser.run(enter);
      await browser.until(`the ${name}`, there);
    },
  })),
  ...BREAKS.map((ms) => ({
    name: `reload after ${ms} ms`,
    async go(browser: WebKit) {
      await browser.run('location.reload()');
      await pause(ms);
      await newCity(browser, 'location.reload()');
    },
    seen: IS_FREE,
  })),
  ...Array.from({ length: 2 * CROSSINGS }, (_, i) => ({
    name: `crossing ${i + 1}`,
    go: (browser: WebKit) => newCity(browser, `game.ui.act('city', game.ui.w ? '0' : '1')`),
    seen: IS_FREE,
  })),
];

async function oldLord(url: string, steps: readonly Step[]): Promise<void> {
  const browser = await WebKit.open();
  try {
    await browser.go(url);
    await browser.run(`Object.assign(localStorage, ${JSON.stringify(LORD)})`);
    await step(browser, 'city', () => newCity(browser, 'location.reload()'), IS_FREE);
    for (const { name, go, seen } of steps) await step(browser, name, () => go(browser), seen);
  } finally {
    await browser.close();
  }
}

/** Two grown cities: one has fought in its arena, the other has a Stone Court. */
function cities(): City {
  const root: City = { ...grownCity(20, 1), realm: grownCity(8, 0.1, { x: 168, y: 525 }) };
  arenaFight(root);
  dispatchCommand(root, 1, 'kkOpen', []);
  return root;
}

mkdirSync(SHOTS, { recursive: true });
const store = settleLords(JSON.stringify(cities()), 1, (db) => bringTogether(db, 1));
// What goes wrong in the page is written down by the server.
const server = await startOwnServer({ VANDRITH_DATA: store.own }, 'dist-server');
try {
  if (isWanted('first visit')) await firstVisit(`${server.url}/`);
  const steps = STEPS.filter(({ name }) => isWanted(name));
  if (steps.length || isWanted('city')) await oldLord(`${server.url}/`, steps);
} catch (error) {
  wrong.push((error as Error).message);
} finally {
  await server.stop();
  rmSync(store.folder, { recursive: true });
}
if (!right.length && !wrong.length) wrong.push(`no step is called "${wanted.join(' ')}"`);
console.log(`Right: ${right.join(', ') || 'nothing'}. Pictures are in ${SHOTS}/.`);
if (wrong.length) {
  console.error(`Not right: ${wrong.join(', ')}.`);
  process.exitCode = 1;
}
