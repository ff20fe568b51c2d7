/** The server's time, for pictures that know of no session. */

let ahead = 0;

export const serverClock = (): number => Date.now() + ahead;

/** By how much the server is ahead of this device. */
export function setServerClock(offset: number): void {
  ahead = offset;
}
