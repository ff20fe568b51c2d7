import type { Database } from '../../database';
import { openReports, type WarReports } from './reports';

/** The reports of a store for tests, in which no lord has a face, a right to revenge or anything to pay. */
export const testReports = (db: Database): WarReports =>
  openReports(db, { head: () => ({}), rights: () => new Set(), read: () => {}, face: () => '', paid: () => 0 });
