import type { ObjectTable } from './type';

/** The great waterfall and its overgrown banks. */
export const FALLS: ObjectTable = {};
