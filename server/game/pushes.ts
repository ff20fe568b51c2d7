import { attempt } from './faults';
import { asOf } from './moment';

const PAUSE_MS = 100;
/** After so long the rest of them wait until everybody else has had his answer. */
const SLICE_MS = 4;

/** Collects whose record has changed and tells each of them once, when the transaction that changed it is over. */
export function pushesOf(what: string, tell: (account: number) => void): (...accounts: number[]) => void {
  const changed = new Set<number>();
  function tellSome(): void {
    const start = performance.now();
    for (const account of changed) {
      changed.delete(account);
      attempt(what, () => tell(account));
      if (performance.now() - start > SLICE_MS) break;
    }
    if (changed.size) setImmediate(tellSome);
  }
  return (...accounts) => {
    // Also of what is being made up for they read how it stands now.
    if (!changed.size) asOf(Date.now(), () => setTimeout(tellSome, PAUSE_MS).unref());
    for (const account of accounts) changed.add(account);
  };
}
