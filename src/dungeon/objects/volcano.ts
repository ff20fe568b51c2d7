import type { ObjectTable } from './type';

/** The slopes of the volcano. */
export const VOLCANO: ObjectTable = {};
