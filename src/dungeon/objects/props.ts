import type { ObjectTable } from './type';

/** Ruins, camps and what people left in the forest. */
export const PROPS: ObjectTable = {};
