/** The server's time, for pictures that know of no session. */

let ahead = 0;

/**
 * The clock that a page counts by: whoever sets that of his device doesn't move it. While the device sleeps it may stand still,
 * and only the server knows for how long.
 */
export const pageClock = (): number => performance.timeOrigin + performance.now();

export const serverClock = (): number => pageClock() + ahead;

/** By how much the server is ahead of this page. */
export function setServerClock(offset: number): void {
  ahead = offset;
}
