import { loadStartTexts } from '../core/language';
import { beginWith } from '../core/pagetexts';
import { moveLegacyKeys } from './start/legacykeys';

/** Milliseconds after which nobody believes any more that something comes. */
const SILENCE_MS = 20_000;
/** The browser shows nothing at all as long as it waits for a style sheet: one that hangs is given up sooner. */
const SHEETS_MS = 8000;
const LOOK_MS = 30;

/** Without its texts the page has no words: the splash offers to try again, as it does by itself when nothing of this runs. */
const offerAgain = (): void => document.getElementById('boot')?.classList.add('failed');

function withdrawOffer(): void {
  const boot = document.getElementById('boot');
  boot?.classList.remove('failed');
  boot?.querySelector('a')?.remove();
}

/** The last rule of the page's own sheets holds. */
const isDressed = (): boolean => getComputedStyle(document.documentElement).getPropertyValue('--whole') !== '';

/** Asks once more for a sheet, under an address that no cache has half a file for. */
function fetchAnew(sheet: HTMLLinkElement): Promise<unknown> {
  const copy = document.createElement('link');
  const come = new Promise((done, failed) => Object.assign(copy, { onload: done, onerror: failed }));
  sheet.replaceWith(Object.assign(copy, { rel: 'stylesheet', href: `${sheet.href}?again` }));
  return come;
}

/** Style sheets may fail, come cut in half or hang like any other file, but nobody else notices. */
async function dress(): Promise<void> {
  const late = performance.now() + SHEETS_MS;
  while (!isDressed() && document.readyState !== 'complete' && performance.now() < late)
    await new Promise((done) => setTimeout(done, LOOK_MS));
  if (isDressed()) return;
  await Promise.all([...document.querySelectorAll<HTMLLinkElement>('link[rel=stylesheet]')].map(fetchAnew));
  if (!isDressed()) throw new Error('The page has no styles.');
}

// What reads the device's storage while it loads comes after the move.
moveLegacyKeys();
// Earlier releases left the sign-in there where nothing may be stored; other sites could read it.
if (window.name.includes('vandrith_')) window.name = '';
const silence = setTimeout(offerAgain, SILENCE_MS);
const startup = beginWith(loadStartTexts).then(() => import('./startup'));
Promise.all([startup, dress()]).then(([{ startUp }]) => {
  clearTimeout(silence);
  withdrawOffer();
  return startUp();
}, offerAgain);
