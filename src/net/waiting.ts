import type { GameSession } from './session';

/** What is on its way to the server. The start screen loads this before the texts of the rules, so it imports no rules. */

const POLL_MS = 30;

/** True while the last save is on its way: a ping that was sent after it is answered only once the save has arrived. */
export const onItsWay = ({ awaited, pings }: GameSession): boolean => awaited > 0 && pings.size > 0;

/** Whoever is no longer let in waits for nothing. */
export async function waitWhile(session: GameSession, until: number, busy: () => boolean): Promise<void> {
  while (!session.halted && busy() && performance.now() < until) await new Promise((done) => setTimeout(done, POLL_MS));
}
