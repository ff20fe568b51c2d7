import type { City } from '../../core/types/city';
import type { PlayerOrderName } from './commands';

/** Which of its lord's orders a city contains. An order's own name is the page that gave it and its number there. */

/** Earlier pages whose last orders are remembered. */
const PAGES_MAX = 30;

/** Orders that count as a mere look: a page gives them by itself, or they matter only for the moment. */
const GLANCES: readonly string[] = [
  'arenaSeen',
  'cosmSeen',
  'evWait',
  'lich',
  'meet',
  'muster',
  'setActive',
  'taught',
] satisfies PlayerOrderName[];

export const isGlance = (order: string): boolean => GLANCES.includes(order);

type Numbers = Readonly<Record<string, number>>;

/** The newest stands last. */
function withLast(numbers: Numbers, page: string, k: number): Record<string, number> {
  const { [page]: _, ...others } = numbers;
  return Object.fromEntries([...Object.entries(others), [page, k]].slice(-PAGES_MAX));
}

/** A text as `answer` is a refusal: his page took the order, and its lord believes it done. */
export function noteOrder(root: City, page: string, { k, c }: { k: number; c: string }, answer?: unknown): void {
  const sync = root.sync ?? { ev: 0, ep: 0 };
  if (isGlance(c)) {
    root.sync = { ...sync, seen: withLast(sync.seen ?? {}, page, k) };
    return;
  }
  const { pg = page, k: last = 0 } = sync;
  const { [page]: _, ...others } = sync.was ?? {};
  const was = pg === page ? others : withLast(others, pg, last);
  const lost = typeof answer === 'string' && answer && { lost: [...new Set([...(sync.lost ?? []), answer])] };
  root.sync = { ...sync, pg: page, k, ...(Object.keys(was).length > 0 && { was }), ...lost };
}

/** Why orders of the lord were refused after his page had gone. He is told once. */
export function takeLost({ sync }: City): readonly string[] {
  const { lost = [] } = sync ?? {};
  delete sync?.lost;
  return lost;
}

/** The last order of any page but these that the city contains. It changes when its lord has played elsewhere, not when he looked. */
export function lastOfOthers({ sync }: City, ...pages: readonly string[]): string {
  const { pg = '', k = 0, was = {} } = sync ?? {};
  const known = [...Object.entries(was), [pg, k] as const];
  const last = known.filter(([page]) => page && !pages.includes(page)).at(-1);
  return last ? last.join(' ') : '';
}

const lastPlayed = ({ sync }: City, page: string): number => (sync?.pg === page ? sync.k : sync?.was?.[page]) ?? 0;

/** The number of a page's last order that the city contains, 0 for none. */
export const lastOrder = (root: City, page: string): number =>
  Math.max(lastPlayed(root, page), root.sync?.seen?.[page] ?? 0);

/**
 * True if the city may have had this page's orders and forgotten it: it remembers only thirty pages. If it still knows the page of
 * `others`, the last order before them, it has forgotten nothing since.
 */
export const hasForgotten = (root: City, page: string, others = ''): boolean =>
  [page, others.split(' ')[0] ?? ''].every((one) => lastPlayed(root, one) === 0) &&
  Object.keys(root.sync?.was ?? {}).length >= PAGES_MAX;
