import { loadStartTexts } from '../core/language';
import { beginWith } from '../core/pagetexts';
import { moveLegacyKeys } from './start/legacykeys';

// What reads the device's storage while it loads comes after the move.
moveLegacyKeys();
beginWith(loadStartTexts)
  .then(() => import('./startup'))
  .then(
    ({ startUp }) => startUp(),
    () => {
      // Without its texts the page has no words: the splash offers to try again.
      const boot = document.getElementById('boot');
      boot?.classList.add('failed');
      boot?.addEventListener('click', () => location.reload());
    },
  );
