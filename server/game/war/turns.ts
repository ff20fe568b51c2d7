import { Stopped } from '../faults';

/** What concerns the same lord is done one after the other, in the order in which it was asked for. */
export interface Turns {
  <T>(account: number, work: () => Promise<T>): Promise<T>;
  /** Something is being done for him, or waits for its turn. */
  busy(account: number): boolean;
}

export function openTurns(): Turns {
  const turns = new Map<number, Promise<unknown>>();
  const inTurn = <T>(account: number, work: () => Promise<T>): Promise<T> => {
    const turn = (turns.get(account) ?? Promise.resolve()).then(work);
    const end = (): void => {
      if (turns.get(account) === over) turns.delete(account);
    };
    const over: Promise<unknown> = turn.then(end, (error) => {
      end();
      // What waits behind it is stopped unbegun, and all is taken up again: at the next start, or once the rules are back.
      if (error instanceof Stopped) throw error;
    });
    over.catch(() => {});
    turns.set(account, over);
    return turn;
  };
  return Object.assign(inTurn, { busy: (account: number) => turns.has(account) });
}
