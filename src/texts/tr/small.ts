import { common } from './common';

/** All that a painter's worker needs. */
export const TR: Readonly<Record<string, string>> = common;
