import { chooseLanguage, loadStartTexts } from '../core/language';
import { moveLegacyKeys } from './start/legacykeys';

// What reads the device's storage while it loads comes after the move.
moveLegacyKeys();
// At once with the code that shows them; it tells of a failure.
loadStartTexts(chooseLanguage()).catch(() => {});
import('./startup').then(
  ({ startUp }) => startUp(),
  () => {
    // Without its texts the page has no words: the splash offers to try again.
    const boot = document.getElementById('boot');
    boot?.classList.add('failed');
    boot?.addEventListener('click', () => location.reload());
  },
);
