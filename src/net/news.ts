import { foeName } from '../game/online/foes';
import type { AllianceState } from './records/alliance';
import type { ChatMessage } from './records/chat';
import type { GemRecord } from './records/gems';
import type { PvpPush, PvpState } from './records/pvp';
import type { RaceBoard, RaceRecord } from './records/race';
import type { NeighTable, RankTable, SeasonInfo } from './records/ranks';
import type { TokenState } from './records/token';
import type { WarState } from './records/war';

/** Bosses and nests by their names. */
function inOwnWords(war: WarState): WarState {
  const named = <T extends { readonly toName: string }>(one: T): T => ({ ...one, toName: foeName(one.toName) });
  return { ...war, marches: war.marches.map(named), ...(war.rallies && { rallies: war.rallies.map(named) }) };
}

/**
 * What the server tells of its own accord, by kind: the message that carries it, and what listeners hear of it. A record
 * is always whole, never a change to the last one.
 */
const NEWS = {
  war: ({ w }: { readonly w: WarState }) => inOwnWords(w),
  ally: ({ a }: { readonly a: AllianceState }) => a,
  /** `event` is what has just happened, if the record came because of it. */
  pvp: ({ p, ev }: { readonly p: PvpState; readonly ev?: PvpPush }) => ({ state: p, event: ev }),
  season: ({ i }: { readonly i: SeasonInfo }) => i,
  rank: ({ r }: { readonly r: RankTable }) => r,
  neigh: ({ r }: { readonly r: NeighTable }) => r,
  raceMe: ({ m }: { readonly m: RaceRecord }) => m,
  race: ({ r }: { readonly r: RaceBoard }) => r,
  /** Open requests for friendship. */
  friends: ({ req }: { readonly req: number }) => req,
  gems: ({ g }: { readonly g: GemRecord }) => g,
  tok: ({ k }: { readonly k: TokenState }) => k,
  chat: ({ m }: { readonly m: ChatMessage }) => m,
  /** `ref`: of the line that was refused. */
  chatErr: ({ err, until, ref }: { readonly err: string; readonly until?: number; readonly ref?: string }) => ({
    err,
    until,
    ref,
  }),
};

type Table = typeof NEWS;
export type NewsKind = keyof Table;
export type News<K extends NewsKind> = ReturnType<Table[K]>;
export type NewsMessage = { [K in NewsKind]: { readonly t: K } & Parameters<Table[K]>[0] }[NewsKind];

type Listener = (news: never) => void;

/** Keeps the last news of each kind, and passes them on to all who listen. */
export class NewsFeed {
  readonly last: { [K in NewsKind]?: News<K> } = {};
  readonly #listeners = new Map<string, Set<Listener>>();

  /** Gives the function that ends it. */
  listen<K extends NewsKind>(kind: K, hear: (news: News<K>) => void): () => void {
    const all = this.#listeners.get(kind) ?? new Set();
    this.#listeners.set(kind, all);
    // The same function may listen twice, and each ending counts for one.
    const own: Listener = (news) => hear(news);
    all.add(own);
    return () => void all.delete(own);
  }

  take(message: NewsMessage): void {
    if (!Object.hasOwn(NEWS, message.t)) return;
    const news = (NEWS[message.t] as (message: unknown) => unknown)(message) as never;
    Object.assign(this.last, { [message.t]: news });
    for (const hear of [...(this.#listeners.get(message.t) ?? [])]) hear(news);
  }
}
