import type { ObjectTable } from './type';

/** The frozen castle on the summit. */
export const SUMMIT: ObjectTable = {};
