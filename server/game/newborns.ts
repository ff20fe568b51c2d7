import { DAY_MS, WEEK_MS } from '../../src/core/spans';
import type { Database } from '../database';
import { statements } from '../statements';
import { shared } from './shared';
import { SEEN } from './war/lords';
import type { World } from './world';

/** Cities that were founded and left on one day: a handful of them would take the land around anybody. */

const KNOWN_MS = 30_000;

/** Marks them on the map after a week. The `war_lords` must be there already. */
export function markNewborns(db: Database, { marks }: Pick<World, 'marks'>): void {
  const left = statements(db).numbers(
    `SELECT id FROM accounts LEFT JOIN war_lords ON account = id WHERE made < ? AND ${SEEN} < made + ${DAY_MS}`,
  );
  const newborns = shared(KNOWN_MS, () => new Set(left(Date.now() - WEEK_MS)));
  marks.push(({ id }) => (newborns().has(id) ? { bare: true } : {}));
}
