import type { ObjectTable } from './type';

/** Landmarks of the hunting forest. */
export const HUNT: ObjectTable = {};
