import { attempt } from './faults';

const PAUSE_MS = 100;

/** Collects whose record has changed and tells each of them once, when the transaction that changed it is over. */
export function pushesOf(what: string, tell: (account: number) => void): (...accounts: number[]) => void {
  const changed = new Set<number>();
  function tellAll(): void {
    const all = [...changed];
    changed.clear();
    for (const account of all) attempt(what, () => tell(account));
  }
  return (...accounts) => {
    if (!changed.size) setTimeout(tellAll, PAUSE_MS).unref();
    for (const account of accounts) changed.add(account);
  };
}
