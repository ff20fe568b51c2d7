import { chooseLanguage, loadAllTexts, type Texts } from './language';

// Without a page both languages are at hand from the start.
const [en, tr] = await Promise.all([loadAllTexts('en'), loadAllTexts('tr')]);

export const FIRST_TEXTS: Texts = chooseLanguage() === 'en' ? en : tr;
