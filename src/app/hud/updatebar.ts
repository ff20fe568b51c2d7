import { t } from '../../core/i18n';
import { server } from '../../net/address';
import { onMissed, PATIENCE_MS } from '../../settings/patience';
import { readSetting, writeSetting } from '../../settings/store';
import { leaveCity } from '../leave';
import { DOWNLOAD_URL } from '../start/buildsettings';

/**
 * Tells of a newer build while the game runs, once for each build and never again after a no; and once a visit of a file that
 * only a new page can have.
 */

const DISMISSED = 'vd_upd';
const LOOK_EVERY_MS = 20 * 60_000;
/** The page carries its build's name; one from before builds had names is known by its canvas. */
const BUILD = /<meta name="build" content="([\w-]+)">/;
const NAMELESS = /<canvas id="(game)"/;

let shown = '';

const reload = (): void => location.reload();

function showBar(text: string, way: string, refuse = (): void => {}): void {
  document.getElementById('upd-bar')?.remove();
  const bar = document.createElement('div');
  bar.id = 'upd-bar';
  bar.innerHTML = `<span>${text}</span>${way}<button class="upd-x" data-upd="x" title="${t('net.upd.later')}">✕</button>`;
  bar.addEventListener('click', ({ target }) => {
    const choice = target instanceof Element && target.closest<HTMLElement>('[data-upd]')?.dataset.upd;
    if (choice === 'go') void leaveCity({ toast: (word) => bar.querySelector('span')?.replaceChildren(word) }, reload);
    else if (choice === 'x') {
      refuse();
      bar.remove();
    }
  });
  document.body.append(bar);
}

const reloadButton = (): string => `<button class="btn gold" data-upd="go">${t('net.upd.reload')}</button>`;

function showUpdateBar(build: string): void {
  if (build === shown || build === readSetting(DISMISSED)) return;
  shown = build;
  const refuse = (): void => writeSetting(DISMISSED, build);
  if (DOWNLOAD_URL)
    showBar(t('net.upd.apk'), `<a class="btn gold" href="${DOWNLOAD_URL}">${t('net.upd.get')}</a>`, refuse);
  else showBar(t('net.upd.web'), reloadButton(), refuse);
}

/** The build that can be had now, a page's from its own place, a package's from its server; nothing without a connection. */
export async function newestBuild(): Promise<string | undefined> {
  try {
    const signal = AbortSignal.timeout(PATIENCE_MS);
    const page = await fetch(`${DOWNLOAD_URL ? server.base : ''}/`, { cache: 'no-store', signal });
    if (!page.ok) return undefined;
    const markup = await page.text();
    return (BUILD.exec(markup) ?? NAMELESS.exec(markup))?.[1];
  } catch {
    return undefined;
  }
}

/** Looks whether the server hands out another page than this one. */
export async function lookForUpdate(): Promise<void> {
  const own = runningBuild();
  const build = own && (await newestBuild());
  if (build && build !== own) showUpdateBar(build);
}

let toldMissing = false;

/** Some browsers never ask again for a file that has failed once, and an older build's may be gone. */
async function tellMissing(): Promise<void> {
  if (toldMissing || !(await newestBuild()) || toldMissing) return;
  toldMissing = true;
  showBar(t('net.upd.missing'), reloadButton());
}

/** The build that runs; empty while developing. */
export const runningBuild = (): string => document.querySelector<HTMLMetaElement>('meta[name=build]')?.content ?? '';

export function watchForUpdates(): void {
  onMissed(() => void tellMissing());
  setInterval(() => {
    if (!document.hidden) void lookForUpdate();
  }, LOOK_EVERY_MS);
}
