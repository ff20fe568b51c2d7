import type { ObjectTable } from './type';

/** The deep cave. */
export const CAVE: ObjectTable = {};
