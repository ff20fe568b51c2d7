import { call } from './api';
import { credentials } from './credentials';
import type { GameSession } from './session';

/** Leaves the game on this device. The city is stored first: afterwards the server takes nothing from here. */
export async function signOut(session: GameSession): Promise<void> {
  await session.flush();
  await call('pushToken', { off: true });
  await call('signOut');
  session.close();
  credentials.clear();
}
