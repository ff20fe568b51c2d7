import type { ObjectTable } from './type';

/** The glacier valley. */
export const GLACIER: ObjectTable = {};
