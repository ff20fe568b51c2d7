import { common } from './common';

/** All that a painter's worker needs. */
export const EN: Readonly<Record<string, string>> = common;
