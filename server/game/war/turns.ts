import { Stopped } from '../faults';

/** What concerns the same lord is done one after the other, in the order in which it was asked for. */
export type Turns = <T>(account: number, work: () => Promise<T>) => Promise<T>;

export function openTurns(): Turns {
  const turns = new Map<number, Promise<unknown>>();
  return (account, work) => {
    const turn = (turns.get(account) ?? Promise.resolve()).then(work);
    const over: Promise<unknown> = turn.catch((error) => {
      if (!(error instanceof Stopped)) return;
      // What waits behind it is stopped unbegun, and all is taken up again: at the next start, or once the rules are back.
      if (turns.get(account) === over) turns.delete(account);
      throw error;
    });
    over.catch(() => {});
    turns.set(account, over);
    return turn;
  };
}
