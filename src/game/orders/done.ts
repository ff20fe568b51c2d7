import type { City } from '../../core/types/city';

/** Which of its lord's orders a city contains. An order's own name is the page that gave it and its number there. */

/** Earlier pages whose last orders are remembered; none of them keeps an order for longer than a day. */
const PAGES_MAX = 30;

export function noteOrder(root: City, page: string, k: number): void {
  const sync = root.sync ?? { ev: 0, ep: 0 };
  const { pg = page, k: last = 0 } = sync;
  const { [page]: _, ...others } = sync.was ?? {};
  const was = pg === page ? others : Object.fromEntries([...Object.entries(others), [pg, last]].slice(-PAGES_MAX));
  root.sync = { ...sync, pg: page, k, ...(Object.keys(was).length > 0 && { was }) };
}

/** The last order of any page but these that the city contains. It changes when its lord has played elsewhere. */
export function lastOfOthers({ sync }: City, ...pages: readonly string[]): string {
  const { pg = '', k = 0, was = {} } = sync ?? {};
  const known = [...Object.entries(was), [pg, k] as const];
  const last = known.filter(([page]) => page && !pages.includes(page)).at(-1);
  return last ? last.join(' ') : '';
}

/** The number of a page's last order that the city contains, 0 for none. */
export function lastOrder({ sync }: City, page: string): number {
  return (sync?.pg === page ? sync.k : sync?.was?.[page]) ?? 0;
}
