import { MINUTE_MS } from '../../../src/core/spans';
import { allowed } from '../attempts';
import type { WarDesk } from './desk';
import type { StoredTrip } from './trips';

/** So often the chat of an alliance tells that a lord has called heroes back. */
const LEAVES = { most: 5, within: 10 * MINUTE_MS } as const;

/** Heroes on whom others relied are called back: their alliance hears of it, as it has heard that they came. */
export function tellLeft(
  { allied, nameOf }: Pick<WarDesk, 'allied' | 'nameOf'>,
  { account, n }: StoredTrip,
  line: 'ally.sys.rallyLeave' | 'ally.sys.helpLeave',
  whom: Readonly<Record<string, string | number>>,
  ally = allied.of(account),
): void {
  if (ally && allowed(`leaves ${account}`, LEAVES)) allied.say(ally, line, { name: nameOf(account), n, ...whom });
}
