import { nameKey } from '../names';

/** Checking a password takes a core a tenth of a second, on purpose: nobody may keep the others waiting with it. */

/** So many checks of one address wait at most, for lords and for names that nobody has: made-up ones keep no lord out. */
const WAITING_MAX = { known: 60, unknown: 30 } as const;
/** Checks at the same time: Node has four threads for this, and other work for them, too. */
const AT_ONCE = 3;

interface Visitor {
  /** Address that he comes from. */
  readonly from: string;
  readonly name: string;
  /** There is a lord of that name. */
  readonly known: boolean;
}

interface Waiting extends Visitor {
  readonly key: string;
  begin(): void;
}

const line: Waiting[] = [];
/** Checks of an address, waiting or running, for lords and for others. */
const counts = new Map<string, number>();
/** Names and addresses with a check that runs: one at a time for each. */
const running = new Set<string>();

const crowdOf = ({ from, known }: Visitor): string => `${from} ${known}`;
const countOf = (one: Visitor): number => counts.get(crowdOf(one)) ?? 0;
const isBefore = (one: Waiting, other: Waiting): boolean =>
  one.known === other.known ? countOf(one) < countOf(other) : one.known;

/** Lords who are known come first, then those from quiet addresses, then whoever waits longest. */
function next(): void {
  if (running.size >= AT_ONCE) return;
  let first: Waiting | undefined;
  for (const one of line) if (!running.has(one.key) && (!first || isBefore(one, first))) first = one;
  if (!first) return;
  line.splice(line.indexOf(first), 1);
  running.add(first.key);
  first.begin();
}

/** Comes with what the check finds; null when too many of that address wait already. */
export async function inLine<T>(visitor: Visitor, check: () => Promise<T>): Promise<T | null> {
  const crowd = crowdOf(visitor);
  const count = countOf(visitor);
  if (count >= WAITING_MAX[visitor.known ? 'known' : 'unknown']) return null;
  counts.set(crowd, count + 1);
  const key = `${nameKey(visitor.name)} ${visitor.from}`;
  try {
    await new Promise<void>((begin) => {
      line.push({ ...visitor, key, begin });
      next();
    });
    return await check();
  } finally {
    running.delete(key);
    const left = countOf(visitor) - 1;
    if (left > 0) counts.set(crowd, left);
    else counts.delete(crowd);
    next();
  }
}
