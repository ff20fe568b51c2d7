import { loadStartTexts } from '../core/language';
import { beginWith } from '../core/pagetexts';
import { moveLegacyKeys } from './start/legacykeys';

/** Milliseconds after which nobody believes any more that something comes. */
const SILENCE_MS = 20_000;

/** Without its texts the page has no words: the splash offers to try again. */
function offerAgain(offered = true): void {
  const boot = document.getElementById('boot');
  boot?.classList.toggle('failed', offered);
  if (boot) boot.onclick = offered ? () => location.reload() : null;
}

// What reads the device's storage while it loads comes after the move.
moveLegacyKeys();
const silence = setTimeout(offerAgain, SILENCE_MS);
beginWith(loadStartTexts)
  .then(() => import('./startup'))
  .then(
    ({ startUp }) => {
      clearTimeout(silence);
      offerAgain(false);
      return startUp();
    },
    () => offerAgain(),
  );
