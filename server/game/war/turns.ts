import { Stopped } from '../faults';

/** What concerns the same lord is done one after the other, in the order in which it was asked for. */
export type Turns = <T>(account: number, work: () => Promise<T>) => Promise<T>;

/** Once the server has stopped, nobody's turn comes any more: the next start takes it up. */
const next = (error: unknown): unknown => (error instanceof Stopped ? new Promise(() => {}) : undefined);

export function openTurns(): Turns {
  const turns = new Map<number, Promise<unknown>>();
  return (account, work) => {
    const turn = (turns.get(account) ?? Promise.resolve()).then(work);
    turns.set(account, turn.catch(next));
    return turn;
  };
}
