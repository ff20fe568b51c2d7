import type { ObjectTable } from './type';

/** Trees, rocks and plants of the forest. */
export const NATURE: ObjectTable = {};
