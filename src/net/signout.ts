import { call } from './api';
import { credentials } from './credentials';
import type { GameSession } from './session';

/**
 * Leaves the game on this device. The city is stored first: afterwards the server takes nothing from here. Without a
 * connection the lord stays, and the answer is false.
 */
export async function signOut(session: GameSession): Promise<boolean> {
  await session.flush();
  await call('pushToken', { off: true });
  // The answer may be lost, and the farewell have come all the same.
  if ((await call('signOut')).err === 'net' && session.status !== 'auth') return false;
  session.close();
  credentials.clear();
  return true;
}
