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
  if ((await call('signOut')).err === 'net') return false;
  session.close();
  credentials.clear();
  return true;
}
