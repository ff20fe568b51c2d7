import { loadStartTexts } from '../core/language';
import { beginWith } from '../core/pagetexts';
import { moveLegacyKeys } from './start/legacykeys';

/** Milliseconds after which nobody believes any more that something comes. */
const SILENCE_MS = 20_000;

/** Without its texts the page has no words: the splash offers to try again, as it does by itself when nothing of this runs. */
const offerAgain = (): void => document.getElementById('boot')?.classList.add('failed');

function withdrawOffer(): void {
  const boot = document.getElementById('boot');
  boot?.classList.remove('failed');
  boot?.querySelector('a')?.remove();
}

// What reads the device's storage while it loads comes after the move.
moveLegacyKeys();
const silence = setTimeout(offerAgain, SILENCE_MS);
beginWith(loadStartTexts)
  .then(() => import('./startup'))
  .then(({ startUp }) => {
    clearTimeout(silence);
    withdrawOffer();
    return startUp();
  }, offerAgain);
