import { call } from './api';
import { credentials } from './credentials';
import type { GameSession } from './session';
import { onItsWay, waitWhile } from './waiting';

/** So long a slow line may take to carry the city. */
const STORING_MS = 10_000;
/** A sign of life may take so long: only then is it known whether the city has arrived. */
const ECHO_MS = 2000;

/** All that was ordered has arrived, though the server may not be able to store it now, or can't be brought there any more. */
const isSettled = (session: GameSession): boolean =>
  session.halted || session.watching || (session.live && !onItsWay(session));

/**
 * Leaves the game on this device. The city is stored first: afterwards the server takes nothing from here. Without a
 * connection the lord stays, and the answer is false.
 */
export async function signOut(session: GameSession): Promise<boolean> {
  await session.flush(STORING_MS);
  await waitWhile(session, performance.now() + ECHO_MS, () => onItsWay(session));
  // Asked without a line, it would arrive once there is one, and throw him out while he plays on.
  if (!isSettled(session)) return false;
  await call('pushToken', { off: true });
  // The answer may be lost, and the farewell have come all the same.
  if ((await call('signOut')).err === 'net' && session.status !== 'auth') return false;
  session.close();
  credentials.clear();
  return true;
}
