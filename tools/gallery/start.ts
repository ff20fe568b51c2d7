/*
 * Imports main only after the start with all texts has resolved.
 */
import { loadAllTexts } from '../../src/core/language';
import { beginWith } from '../../src/core/pagetexts';

beginWith(loadAllTexts).then(() => import('./main'));
