import { mkdirSync } from 'node:fs';
import { dirname, resolve } from 'node:path';
import { parseArgs } from 'node:util';
import type { Page } from 'playwright-core';
import { openBrowser, openPage } from '../tests/browser/page';
import { startOwnServer } from './ownserver';

const HELP = `npm run shot -- <what> [options]      writes a PNG into shots/

  page [path]                        the running game
  model <file:function> [levels]     levels: 3 · 1,4,9 · 1-6 · all; for kinds: bat,giant+0x886644
  object <ids> [sides]               dungeon scenery, every variant from three sides: kaya,mese:1 · a catalogue: nature
  creature <ids> [moments]           dungeon creatures from three sides; a habitat: orman; moments: poses ·
                                     walk:1.5,atk0:0.4,atk1:0.6,hit:0.8,dead:1
  creature <kinds> [moments]         monsters from model files: mobs · fenyra,kobold · poses ·
                                     stand,walk:0.8,bite:0.5,attack:0.5,combo:0.66,skill:0.62,die:1
  land <map> [views]                 a dungeon's land at each of its hours: ormanAcikligi "0,3,40;-45,-27,16,0.55,0.84"
                                     views are x,z,distance,turn,tilt; --hour gunduz|gunBatimi|gece for one of them
  panel <file:function>              markup of a ...Html function in the game's styles
  scene [hour]                       the city at that hour; --with tools/gallery/realm for one of the New Realm
  ground <tiers>                     battle grounds as their fights are seen: 0;6;7:hall;9+storm/oil
  effect <names> [moments]           a row of moments for each skill, effect or boss move: meteor,ra_fan · wa_* ·
                                     skills · effects · bosses · combos · plain · moments · words ·
                                     boss:nova@frost
  battle <kind> [moments]            a recorded battle at some seconds of its show: raid 1,6,12,end ·
                                     allies · arena · field · a boss by its name; --many on each side
  siege [moments] [levels]           the largest Stone Court, besieged, at some seconds of the battle: 0,12,22,60;
                                     or those of some levels: 1,4,7,10;
                                     --cam x,z,zoom looks at a point of its grid
  list                               what can be shown

  --size 1200x800   --lang en|tr   --out file.png   --wait ms
  --view three|front|side|back|top        models
  --with module                      panel: exports the arguments as <function> or args; scene: exports city
  --in side|left|modal|page          where a panel stands
  --cam x,z,distance,turn,tilt  --rain 0..1  --site x,y      scenes: the look, a shower, a place of the Sky Isles
  --until s  --width m  --night  --lite   effects: the last moment, what fits across, darkness, the plain form`;

const { values, positionals } = parseArgs({
  allowPositionals: true,
  options: {
    size: { type: 'string' },
    lang: { type: 'string', default: 'en' },
    view: { type: 'string', default: 'three' },
    out: { type: 'string' },
    with: { type: 'string', default: '' },
    in: { type: 'string', default: '' },
    wait: { type: 'string', default: '0' },
    cam: { type: 'string', default: '' },
    rain: { type: 'string', default: '' },
    site: { type: 'string', default: '' },
    until: { type: 'string', default: '' },
    many: { type: 'string', default: '' },
    width: { type: 'string', default: '' },
    hour: { type: 'string', default: '' },
    night: { type: 'boolean', default: false },
    lite: { type: 'boolean', default: false },
  },
});
const [kind = '', what = '', more = ''] = positionals;

function address(): string | null {
  const gallery = (query: Record<string, string>): string => `/gallery.html?${new URLSearchParams(query)}`;
  if (kind === 'page') return `/${what.replace(/^\//, '')}`;
  if (kind === 'model' && what) return gallery({ model: what, level: more, view: values.view });
  if (kind === 'object' && what) return gallery({ object: what, how: more });
  if (kind === 'creature' && what) return gallery({ creature: what, how: more });
  if (kind === 'land' && what) return gallery({ land: what, views: more, hour: values.hour });
  if (kind === 'panel' && what) return gallery({ panel: what, with: values.with, in: values.in });
  if (kind === 'scene') {
    const { cam, rain, site } = values;
    return gallery({ scene: what, with: values.with, cam, rain, site });
  }
  if (kind === 'ground' && what) return gallery({ ground: what });
  if (kind === 'effect' && what) {
    const { until, width, night, lite } = values;
    const flags = { ...(night && { night: '' }), ...(lite && { lite: '' }) };
    return gallery({ effect: what, moments: more, until, width, ...flags });
  }
  if (kind === 'battle' && what) return gallery({ battle: what, moments: more, many: values.many });
  if (kind === 'siege') return gallery({ siege: what, levels: more, cam: values.cam });
  if (kind === 'list') return '/gallery.html';
  return null;
}

/** A row for each effect; groups of unknown length share a high page. */
function usualSize(): string {
  if (kind !== 'effect') return '1200x800';
  const rows = /[*]|^(skills|effects|bosses|combos|plain|moments|words)$/.test(what) ? 8 : what.split(',').length;
  return `1760x${Math.min(1700, 210 * rows)}`;
}

/** Waits until the picture stands; answers what went wrong, if anything. */
async function settled(page: Page): Promise<string> {
  try {
    if (kind === 'page') {
      await page.waitForSelector('#boot', { state: 'detached', timeout: 30_000 });
      return '';
    }
    await page.waitForSelector('body[data-shown]', { timeout: 180_000 });
    const shown = await page.evaluate(() => document.body.dataset.shown ?? '');
    return shown === 'yes' ? '' : shown;
  } catch (error) {
    return `The page isn't ready: ${(error as Error).message.split('\n')[0]}`;
  }
}

const path = address();
const [, width, height] = /^(\d+)x(\d+)$/.exec(values.size ?? usualSize()) ?? [];
if (!path || !width || !height) {
  console.log(HELP);
  process.exit(1);
}

const [server, browser] = await Promise.all([startOwnServer(), openBrowser()]).catch((error: Error) => {
  console.error(error.message);
  process.exit(1);
});
try {
  const lang = values.lang === 'tr' ? 'tr' : 'en';
  const size = { width: Number(width), height: Number(height), lang } as const;
  const { page, complaints } = await openPage(browser, server.url + path, size);
  const trouble = await settled(page);
  await page.waitForTimeout(Number(values.wait));
  if (kind === 'list') console.log(await page.innerText('body'));
  else if (kind === 'page' || !trouble) {
    const name = [kind, what, more, kind === 'model' && values.view !== 'three' && values.view, lang === 'tr' && 'tr'];
    const file = resolve(
      values.out ??
        `shots/${name
          .filter(Boolean)
          .join('-')
          .replace(/[^\w.-]+/g, '_')}.png`,
    );
    mkdirSync(dirname(file), { recursive: true });
    await page.screenshot({ path: file, timeout: 60_000 });
    console.log(file);
  }
  for (const line of new Set([trouble, ...complaints])) if (line) console.error(line);
  if (trouble) process.exitCode = 1;
} finally {
  await browser.close();
  await server.stop();
}
