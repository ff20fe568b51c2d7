import { nameKey } from './names';

/** Checking a password takes a core a tenth of a second, on purpose: nobody may keep the others waiting with it. */

/** So many checks of one address wait at most. */
const WAITING_MAX = 30;

const waiting = new Map<string, number>();
const turns = new Map<string, Promise<unknown>>();

/** One at a time for each name and address; null when too many of that address wait already. */
export async function inLine<T>(from: string, name: string, check: () => Promise<T>): Promise<T | null> {
  const count = waiting.get(from) ?? 0;
  if (count >= WAITING_MAX) return null;
  waiting.set(from, count + 1);
  const key = `${nameKey(name)} ${from}`;
  const turn = (turns.get(key) ?? Promise.resolve()).catch(() => {}).then(check);
  turns.set(key, turn);
  try {
    return await turn;
  } finally {
    if (turns.get(key) === turn) turns.delete(key);
    const left = (waiting.get(from) ?? 1) - 1;
    if (left > 0) waiting.set(from, left);
    else waiting.delete(from);
  }
}
