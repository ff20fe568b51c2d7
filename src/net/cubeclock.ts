/** The clock that the Cube Realm's phases go by. */

let cubeOffset = 0;

export const cubeClock = (serverMs: number): number => serverMs + cubeOffset;

/** The server tells how far it is ahead. */
export function setCubeClock(offset: number): void {
  cubeOffset = Number.isFinite(offset) ? offset : 0;
}
