import { listed, spoken, type Words, words } from '../../core/said';
import { DAY_MS, HOUR_MS, MINUTE_MS } from '../../core/spans';
import type { Gain, Loss, News, NewsDesk, NewsWords, Told } from '../../core/types/news';
import type { OfflineReport } from '../../core/types/report';
import { joinReports, withGold } from '../step/awayparts';
import { spokenNews, wordsOf } from './spokennews';

/** The desk on which all lies that a lord has yet to be told, and the memory of what he has been. */

/** For longer than the server could tell it again, or a device that he has put away still had it to tell. */
const MEMORY_MS = 14 * DAY_MS;
/** After so long a joy is one for the log alone. */
const JOY_MS = HOUR_MS;
/** What he hasn't taken is offered again at a later start. */
const OFFER_MS = HOUR_MS;
/** An alarm is news for so long, then its end is. A gate may fall twice in an hour, and he must hear of it each time. */
const ALARM_MS = MINUTE_MS;
const MEMORY_MAX = 500;
/** What nobody has read until then is told by the log. Friends who give each day push out no other news. */
const LIST_MAX = { gifts: 300, others: 60 } as const;
/** The log has the others. */
const LOSSES_MAX = 5;

export const newDesk = (): NewsDesk => ({ list: [], told: {}, slips: {}, losses: [], heard: [] });

/** He has been told of it. */
export const knows = ({ told, slips }: NewsDesk, k: string, clock: number): boolean =>
  (told[k] ?? slips[k] ?? 0) > clock;

/** For so long it waits to be told. */
const WAITS_FOR: Readonly<Partial<Record<News['rank'], number>>> = { alarm: ALARM_MS, joy: JOY_MS };

/** Puts it on the desk; false when he has been told already, it lies there or is no news any more. */
export function putDown(desk: NewsDesk, news: News, clock: number): boolean {
  const { k, of, until = clock } = news;
  if (until < clock || knows(desk, k, clock) || desk.list.some((one) => one.k === k)) return false;
  // What was said of it before is old from now on, also where another record still has it.
  for (const one of desk.list) if (of && one.of === of) noteHeard(desk, one.k, clock);
  const lasts = WAITS_FOR[news.rank];
  const list = [...desk.list, lasts ? { until: clock + lasts, ...news } : news];
  // Gold that he has lost is told whatever else there is.
  const kin = list.filter(({ gift }) => !gift === !news.gift);
  const small = kin.filter(({ loss, rank }) => !loss && rank !== 'home');
  const least = small.find(({ rank }) => rank === 'word') ?? small[0] ?? kin[0];
  desk.list = kin.length > LIST_MAX[news.gift ? 'gifts' : 'others'] ? list.filter((one) => one !== least) : list;
  return true;
}

/** What belongs to an end and comes a moment after it; false when no word of that end waits. */
export function addGains(desk: NewsDesk, of: string, gains: readonly Gain<Words>[]): boolean {
  const waits = desk.list.some((news) => news.of === of);
  const add = (news: News): News => {
    const words = wordsOf(news);
    return news.of === of
      ? spokenNews({ ...news, said: { ...words, gains: [...(words.gains ?? []), ...gains] } })
      : news;
  };
  if (waits) desk.list = desk.list.map(add);
  return waits;
}

function withName(names: NewsDesk['told'], k: string, clock: number, ms = MEMORY_MS): NewsDesk['told'] {
  const known = Object.entries({ ...names, [k]: clock + ms }).filter(([, until]) => until > clock);
  // What lapses within the hour needs no room: the last save may still have it as news.
  const soon = known.filter(([, until]) => until <= clock + OFFER_MS);
  const lasting = known.filter(([, until]) => until > clock + OFFER_MS).sort(([, a], [, b]) => a - b);
  return Object.fromEntries([...soon, ...lasting.slice(-MEMORY_MAX)]);
}

/** For so long he is known to have been told, where that is shorter than usual. */
const KNOWN_FOR: Readonly<Partial<Record<News['rank'], number>>> = { alarm: ALARM_MS, day: OFFER_MS };

/** Small news that nobody tells anew once it has been said. All day long there is more of it, and no card is forgotten for it. */
const isSmall = ({ rank, until }: News): boolean => rank === 'joy' || (rank === 'word' && until === undefined);

/** The lord has read this piece of news, here or elsewhere. */
export function noteHeard(desk: NewsDesk, k: string, clock: number): void {
  const news = desk.list.find((one) => one.k === k);
  if (!news && knows(desk, k, clock)) return;
  if (news && isSmall(news)) desk.slips = withName(desk.slips, k, clock);
  else desk.told = withName(desk.told, k, clock, news && KNOWN_FOR[news.rank]);
  if (!news) return;
  desk.list = desk.list.filter((one) => one !== news);
  // What it has cost him he also reads at home.
  if (!news.loss || news.abroad) return;
  const said = lossWords(wordsOf(news));
  const { w, hit = w } = news;
  noteLoss(desk, { k, ...(hit !== undefined && { w: hit }), msg: spoken(said), said }, clock);
}

/**
 * He was there when it happened in his cities, and it is small: after a time away it is no news any more. Of the last seconds
 * before he left it may not even be true, if no save of them came.
 */
export function forgetPassing(desk: NewsDesk): void {
  desk.list = desk.list.filter((news) => news.w === undefined || news.loss || news.weight || !isSmall(news));
}

const asRead = (k: string): string => `read ${k}`;

/** A loss stays in the list behind the bell until he has read it there. */
function noteLoss(desk: NewsDesk, loss: Loss, clock: number): void {
  if (knows(desk, asRead(loss.k), clock) || desk.losses.some(({ k }) => loss.k === k)) return;
  desk.losses = [...desk.losses, loss].slice(-LOSSES_MAX);
}

export function forgetLosses(desk: NewsDesk, clock: number, which: (loss: Loss) => boolean = () => true): void {
  for (const { k } of desk.losses.filter(which)) desk.told = withName(desk.told, asRead(k), clock);
  desk.losses = desk.losses.filter((loss) => !which(loss));
}

/** Removes what is no news any more. */
export function clearDesk(desk: NewsDesk, clock: number): void {
  if (desk.list.some(({ until = clock }) => until < clock)) {
    desk.list = desk.list.filter(({ until = clock }) => until >= clock);
  }
}

const sinceOf = ({ cities }: OfflineReport): number => cities[0]?.since ?? 0;

/** The spans of the home city's time that a report covers; what happened between them was told at once. */
export const timesOf = ({ times, cities, end }: OfflineReport, now: number): NonNullable<OfflineReport['times']> =>
  times ?? [[cities.find(({ world }) => world === 0)?.since ?? 0, end ?? now]];

/** The report of an absence that ends now, joined with an earlier one that he hasn't read. */
export function withUnread(desk: NewsDesk | undefined, report: OfflineReport, now: number): OfflineReport {
  const unread = desk?.list.find(({ rank, read }) => rank === 'home' && !read)?.report;
  const times = timesOf(report, now);
  // A later part of the same time away tells of all of it.
  if (!unread || sinceOf(unread) >= sinceOf(report)) return { ...report, times };
  return { ...joinReports(unread, report), times: [...timesOf(unread, now), ...times] };
}

/** He has read it, and hasn't closed it yet. */
export function markRead(desk: NewsDesk, k: string): void {
  if (desk.list.some((news) => news.k === k && !news.read))
    desk.list = desk.list.map((news) => (news.k === k ? { ...news, read: true } : news));
}

/** He has read the report of his time away, and can look at it again. */
export function keepReport(desk: NewsDesk): void {
  desk.list = desk.list.map((news) => (news.rank === 'home' ? { ...news, rank: 'kept' } : news));
}

/** The unread report covers this span of the home city's time, too, and the `gold` that it has brought each city. */
export function extendReport(desk: NewsDesk, from: number, to = from, gold: readonly number[] = []): void {
  desk.list = desk.list.map((news) =>
    news.rank === 'home' && news.report
      ? { ...news, report: { ...withGold(news.report, gold), times: [...timesOf(news.report, to), [from, to]] } }
      : news,
  );
}

/** Title and text as one sentence. */
const slipWords = ({ title, text, slip = text }: Pick<Told, 'title' | 'text' | 'slip'>): Words =>
  title ? words`${title}${/[.!?]$/.test(spoken(title)) ? '' : ':'} ${slip}` : slip;
/** The same with what it has cost him. */
function lossWords(news: NewsWords): Words {
  const cost = news.gains?.filter(({ lost }) => lost).map(({ icon, text }) => words`${text} ${icon}`) ?? [];
  return cost.length ? words`${slipWords(news)} ${listed(cost, ' · ')}` : slipWords(news);
}
export const slipText = (news: Pick<Told, 'title' | 'text' | 'slip'>) => spoken(slipWords(news));

/** Joins the desks of two devices of the same lord: what he has read on one counts as read on both. */
export function joinDesks(one: NewsDesk, other: NewsDesk, clock: number): NewsDesk {
  const [old, late] = (one.heard[0] ?? -1) < (other.heard[0] ?? -1) ? [one, other] : [other, one];
  const told = { ...old.told, ...late.told };
  const joined: NewsDesk = { ...late, told, slips: { ...old.slips, ...late.slips }, list: [], losses: [] };
  const since = new Set(late.list.map(({ k }) => k));
  // Small news that only the older desk has was read on the other device, even if that has forgotten its name.
  const putAway = (old.heard[0] ?? 0) < (late.heard[0] ?? 0);
  const isNews = (news: News): boolean => !since.has(news.k) && !(putAway && !news.loss && isSmall(news));
  for (const news of [...old.list.filter(isNews), ...late.list]) putDown(joined, news, clock);
  for (const loss of [...old.losses, ...late.losses]) noteLoss(joined, loss, clock);
  joined.heard = [0, 1].map((w) => Math.max(old.heard[w] ?? -1, late.heard[w] ?? -1)).filter((t) => t >= 0);
  const chat = { ...old.chat };
  for (const [ch, time] of Object.entries(late.chat ?? {})) chat[ch] = Math.max(time, chat[ch] ?? 0);
  return old.chat || late.chat ? { ...joined, chat } : joined;
}

/** What the server has ordered, by the number of its order: `_gift 9`, and for a raid `hit 9`. */
const ORDER = /^(?:_\w+|hit) (\d+)$/;

/**
 * What a device remembers of a life that the server doesn't know, since an older copy of its store has been put back, has never
 * happened: the same numbers stand for other things by now. `orders` is how many the city has carried out. Of its last minutes
 * a page may know more than its last save.
 */
export function forgetUndone(desk: NewsDesk, orders: number, clock: number): NewsDesk {
  const isLate = (until: number): boolean => until > clock + MEMORY_MS - HOUR_MS;
  const told = Object.entries({ ...desk.slips, ...desk.told });
  const undone = told.some(([k, until]) => !isLate(until) && Number(ORDER.exec(k)?.[1] ?? 0) > orders);
  return undone ? { ...newDesk(), told: Object.fromEntries(told.filter(([, until]) => isLate(until))) } : desk;
}
