import type { OfflineReport } from '../../core/types/report';
import type { Ui } from '../ui';

/** What the city did while its lord was away. */
export function showOffline(ui: Ui, report: OfflineReport): void {
  ui.offRep = report;
}

/** The note that the city works on without its lord. */
export function tickPromise(ui: Ui, _dt: number): void {
  ui.promiseT = -1;
}

/** Refreshes the offer of a second payout. */
export function tickRedo(_ui: Ui): void {}
