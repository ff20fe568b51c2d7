import { EN } from '../texts/en/index';
import { TR } from '../texts/tr/index';
import { chooseLanguage, type Texts } from './language';

/** Without a page both languages are at hand from the start. */
export const FIRST_TEXTS: Texts = chooseLanguage() === 'en' ? EN : TR;
