import { CITIES_LEAST, type KeepId, keepMarchTime, SQUAD_HEROES } from '../../../src/core/tables/keep';
import type { Fighter } from '../../../src/core/types/battle';
import type { KeepOps } from '../../../src/net/records/keep';
import type { PvpPush } from '../../../src/net/records/pvp';
import type { RefusalIn } from '../../../src/net/refusals';
import type { Coins } from '../ally/coins';
import type { Feuds } from '../ally/feuds';
import type { Funds } from '../ally/funds';
import type { Member, Members } from '../ally/members';
import type { Chat } from '../chat';
import type { Dues } from '../dues';
import type { Gems } from '../gems/gems';
import type { Gifts } from '../gifts';
import type { Acts } from '../ops';
import type { Play } from '../play';
import type { Race } from '../ranks/race';
import type { Neighbour } from '../towns';
import { friends, lordIn, type Siege, type Soldier, type Squad, type Stance, type War } from './war';

/** What all parts of the War of Dominion work with, and what a lord may do in it. */

/** Parvelite, for a server that has it. Amounts are thousandths of a PVN. */
interface KeepTokens {
  row(account: number): { readonly n: number };
  book(account: number, change: number, kind: string, info?: string): void;
  /** Shares out a week's sum by what each has done for it; `key` names the event, which is paid once. */
  payDeeds(source: 'mine' | 'war' | 'kboss', deeds: ReadonlyMap<number, number>, key: string): void;
  dig(account: number, ore: number): void;
  /** Whether a lord may earn any. */
  gate(account: number): { readonly ok: boolean };
  /** `emit`: whole PVN of this week; `cap`: what keeps and bosses bring a lord at most. */
  week(account: number): { readonly emit: number; readonly cap: number };
}

export interface KeepNeeds {
  readonly members: Members;
  readonly chat: Pick<Chat, 'say' | 'peace'>;
  readonly gifts: Gifts;
  readonly gems: Pick<Gems, 'earn'>;
  readonly coins: Pick<Coins, 'earn' | 'spend' | 'record'>;
  readonly dues: Pick<Dues, 'ask' | 'onAnswer'>;
  readonly chest: Funds['chest'];
  readonly feuds: Pick<Feuds, 'keepWon'>;
  readonly race: Pick<Race, 'score'>;
  readonly honour?: (account: number, kind: string, n: number) => void;
  /** Something has just happened to a lord. */
  readonly push?: (account: number, event: PvpPush) => void;
  /** Colour of a lord's banner, 0 for none. */
  readonly banner?: (account: number) => number;
  readonly tokens?: KeepTokens;
}

/** A city of the New Realm, and the alliance of its lord. */
export interface RealmLord {
  readonly id: number;
  readonly ally: number;
  readonly joined: number;
  readonly card: Neighbour;
}

export interface KeepDesk extends KeepNeeds {
  readonly play: Play;
  /** As it stands; only `change` may touch it. */
  war(): War;
  /** One step of the war: all of it is stored and told, or nothing. */
  change<T>(work: (siege: Siege) => T): T;
  realm(): readonly RealmLord[];
  /** Heroes whom a lord leads through a Hidden Passage now. */
  below(account: number): readonly number[];
}

// Who asks

export interface KeepLord extends Member {
  /** His city in the New Realm. */
  readonly card: Neighbour;
}
export type KeepRefusal = RefusalIn<'keep'>;
export type KeepActs = Acts<KeepLord, KeepOps, KeepRefusal>;

export const citiesOf = (desk: Pick<KeepDesk, 'realm'>, ally: number): number =>
  desk.realm().filter((lord) => lord.ally === ally).length;

/** He has fought for another alliance in this war. */
export function isSworn({ state, lords }: War, { id, ally }: KeepLord): boolean {
  const fights = lords[id]?.ally;
  return state !== 'idle' && Boolean(fights) && fights !== ally;
}

/** Why he may not attack a keep; nothing when he may. */
export function attackFault(desk: KeepDesk, me: KeepLord, keep: KeepId): KeepRefusal | undefined {
  const war = desk.war();
  const { ally } = me;
  const { owner } = war.keeps[keep];
  if (war.state !== 'muster' && war.state !== 'war') return 'closed';
  if (isSworn(war, me)) return 'sworn';
  if (owner === ally) return 'own';
  if (owner && friends(war, owner, ally)) return 'pact';
  return citiesOf(desk, ally) < CITIES_LEAST ? 'few' : undefined;
}

// His heroes

/** A hero who sets out from home, with the wounds that he has from this war. */
export function soldierOf({ lords }: War, account: number, f: Fighter): Soldier {
  const id = f.heroId ?? 0;
  return { id, f, hp: Math.max(1, Math.round(f.hp * (lords[account]?.worn?.[id] ?? 1))) };
}

/** Those who have something to do at a keep; `but` is one whose guards don't count. */
export function busyHeroes(desk: KeepDesk, account: number, but?: KeepId): Set<number> {
  const { squads, posts } = desk.war();
  const bands = [...squads, ...posts.filter(({ keep }) => keep !== but)].filter((band) => band.lord === account);
  return new Set([...bands.flatMap(({ heroes }) => heroes.map(({ id }) => id)), ...desk.below(account)]);
}

export function isSore({ lords }: War, account: number, hero: number, now: number): boolean {
  const { fallen = [], sore = {} } = lords[account] ?? {};
  return fallen.includes(hero) || (sore[hero] ?? 0) > now;
}

/** Heroes as strong as their stored city knows them, or why they can't go. */
export async function callHeroes(
  desk: KeepDesk,
  account: number,
  ids: readonly number[],
  but?: KeepId,
): Promise<Soldier[] | KeepRefusal> {
  if (!ids.length) return 'bad';
  if (ids.length > SQUAD_HEROES) return 'many';
  const busy = (): boolean => {
    const taken = busyHeroes(desk, account, but);
    return ids.some((id) => taken.has(id));
  };
  if (busy()) return 'busy';
  const now = Date.now();
  const found = await desk.play.look(account, { about: 'champions', ids, now });
  if (!found || found.known.length < ids.length) return 'bad';
  // Meanwhile he may have sent them elsewhere.
  if (busy()) return 'busy';
  const ready = found.free.length === ids.length && !ids.some((id) => isSore(desk.war(), account, id, now));
  return ready ? found.free.map((f) => soldierOf(desk.war(), account, f)) : 'hurt';
}

export const marchTime = ({ card: { sky } }: Pick<KeepLord, 'card'>, keep: KeepId): number =>
  keepMarchTime(sky ? { sky: { x: sky[0], y: sky[1] } } : {}, keep);

/** A new squad on its way. */
export function sendSquad(
  { war, now }: Siege,
  me: KeepLord,
  heroes: Soldier[],
  order: Stance & { readonly keep: KeepId; readonly gate: number },
): Squad {
  const { keep, gate, tac, focus } = order;
  const { id: lord, name, ally } = me;
  const squad: Squad = {
    id: ++war.count,
    lord,
    name,
    ally,
    keep,
    zone: gate,
    heroes,
    gate,
    tac,
    focus,
    st: 'march',
    t0: now,
    arr: now + Math.round(marchTime(me, keep)),
    rest: 0,
  };
  lordIn(war, lord).ally = ally;
  war.squads.push(squad);
  return squad;
}
