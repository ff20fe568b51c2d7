import { CITY } from './citytexts';
import { LATER } from './latetexts';

/** All texts. */
export const EN: Readonly<Record<string, string>> = { ...CITY, ...LATER };
