import { CITY } from './citytexts';
import { LATER } from './latetexts';

/** All texts. */
export const TR: Readonly<Record<string, string>> = { ...CITY, ...LATER };
