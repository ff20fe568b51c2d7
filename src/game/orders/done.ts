import type { City } from '../../core/types/city';

/** Which of its lord's orders a city contains. An order's own name is the page that gave it and its number there. */

/** Earlier pages whose last orders are remembered. */
const PAGES_MAX = 30;

/** A text as `answer` is a refusal: his page took the order, and its lord believes it done. */
export function noteOrder(root: City, page: string, k: number, answer?: unknown): void {
  const sync = root.sync ?? { ev: 0, ep: 0 };
  const { pg = page, k: last = 0 } = sync;
  const { [page]: _, ...others } = sync.was ?? {};
  const was = pg === page ? others : Object.fromEntries([...Object.entries(others), [pg, last]].slice(-PAGES_MAX));
  const lost = typeof answer === 'string' && answer && { lost: [...new Set([...(sync.lost ?? []), answer])] };
  root.sync = { ...sync, pg: page, k, ...(Object.keys(was).length > 0 && { was }), ...lost };
}

/** Why orders of the lord were refused after his page had gone. He is told once. */
export function takeLost({ sync }: City): readonly string[] {
  const { lost = [] } = sync ?? {};
  delete sync?.lost;
  return lost;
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

/**
 * So much was ordered elsewhere since that it can't be said whether the city has had the orders of that page. `others` was the
 * last order before them: as long as it is remembered, theirs would be, too.
 */
export const hasForgotten = (root: City, page: string, others = ''): boolean =>
  [page, others.split(' ')[0] ?? ''].every((one) => lastOrder(root, one) === 0) &&
  Object.keys(root.sync?.was ?? {}).length >= PAGES_MAX;
