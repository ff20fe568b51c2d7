import { t } from '../../core/i18n';
import { server } from '../../net/address';
import { readSetting, writeSetting } from '../../settings/store';
import { DOWNLOAD_URL } from '../start/buildsettings';

/** Tells of a newer build while the game runs: once for each build, and never again after a no. */

const DISMISSED = 'vd_upd';
const LOOK_EVERY_MS = 20 * 60_000;
/** The page's own script carries the build in its name. */
const PAGE_SCRIPT = /\/assets\/index-([\w-]+)\.js/;

let shown = '';

function showUpdateBar(build: string): void {
  if (build === shown || build === readSetting(DISMISSED)) return;
  shown = build;
  document.getElementById('upd-bar')?.remove();
  const bar = document.createElement('div');
  bar.id = 'upd-bar';
  const go = DOWNLOAD_URL
    ? `<a class="btn gold" href="${DOWNLOAD_URL}">${t('net.upd.get')}</a>`
    : `<button class="btn gold" data-upd="go">${t('net.upd.reload')}</button>`;
  bar.innerHTML = `<span>${t(DOWNLOAD_URL ? 'net.upd.apk' : 'net.upd.web')}</span>${go}<button class="upd-x" data-upd="x" title="${t('net.upd.later')}">✕</button>`;
  bar.addEventListener('click', ({ target }) => {
    const choice = target instanceof Element && target.closest<HTMLElement>('[data-upd]')?.dataset.upd;
    if (choice === 'go') location.reload();
    else if (choice === 'x') {
      writeSetting(DISMISSED, build);
      bar.remove();
    }
  });
  document.body.append(bar);
}

/** Looks whether the server hands out another page than this one. */
export async function lookForUpdate(): Promise<void> {
  const own = runningBuild();
  if (!own) return;
  try {
    const page = await fetch(`${server.base}/`, { cache: 'no-store' });
    const build = page.ok && PAGE_SCRIPT.exec(await page.text())?.[1];
    if (build && build !== own) showUpdateBar(build);
  } catch {
    // Without a connection there is no news.
  }
}

/** The build that runs; empty while developing. */
export function runningBuild(): string {
  const script = document.querySelector<HTMLScriptElement>('script[type=module][src]')?.src ?? '';
  return PAGE_SCRIPT.exec(script)?.[1] ?? '';
}

export function watchForUpdates(): void {
  setInterval(() => {
    if (!document.hidden) void lookForUpdate();
  }, LOOK_EVERY_MS);
}
