import { DAY_MS, MINUTE_MS } from '../../core/spans';
import type { Gain, News, NewsDesk } from '../../core/types/news';

/** The desk on which all lies that a lord has yet to be told, and the memory of what he has been. */

/** What the server has told of is remembered for longer than it could tell it again. */
const MEMORY_MS = 14 * DAY_MS;
/** What has happened in a city is told again by its log at most, or by a page that lives through the same minutes. */
const CITY_MEMORY_MS = 60 * MINUTE_MS;
const MEMORY_MAX = 300;
/** What nobody has read until then is told by the log. */
const LIST_MAX = 60;
/** The log has the others. */
const LOSSES_MAX = 5;

export const newDesk = (): NewsDesk => ({ list: [], told: {}, losses: [], heard: [] });

const knows = ({ told }: NewsDesk, k: string): boolean => Object.hasOwn(told, k);

/** Puts it on the desk, unless he has been told already or it lies there. */
export function putDown(desk: NewsDesk, news: News): void {
  const { list } = desk;
  if (knows(desk, news.k) || list.some(({ k }) => k === news.k)) return;
  desk.list = [...list.filter(({ of }) => !of || of !== news.of), news].slice(-LIST_MAX);
}

/** What belongs to an end and comes a moment after it; false when no word of that end waits. */
export function addGains(desk: NewsDesk, of: string, gains: readonly Gain[]): boolean {
  const at = desk.list.findIndex((news) => news.of === of);
  const end = desk.list[at];
  if (end) desk.list[at] = { ...end, gains: [...(end.gains ?? []), ...gains] };
  return end !== undefined;
}

function remember(desk: NewsDesk, k: string, clock: number, ms = MEMORY_MS): void {
  const { [k]: _, ...before } = desk.told;
  const fresh = Object.entries({ ...before, [k]: clock + ms }).filter(([, until]) => until > clock);
  desk.told = Object.fromEntries(fresh.slice(-MEMORY_MAX));
}

/** He has had it before his eyes, whoever has told him. */
export function noteHeard(desk: NewsDesk, k: string, clock: number): void {
  const news = desk.list.find((one) => one.k === k);
  // A gate may fall twice in an hour, and he must hear of it each time.
  if (news?.rank !== 'alarm') remember(desk, k, clock, news?.w === undefined ? MEMORY_MS : CITY_MEMORY_MS);
  if (!news) return;
  desk.list = desk.list.filter((one) => one !== news);
  if (news.loss) noteLoss(desk, k, slipText(news));
}

const asRead = (k: string): string => `read ${k}`;

/** Behind the bell it waits until he has read it there. */
export function noteLoss(desk: NewsDesk, k: string, msg: string): void {
  if (knows(desk, asRead(k)) || desk.losses.some((loss) => loss.k === k)) return;
  desk.losses = [...desk.losses, { k, msg }].slice(-LOSSES_MAX);
}

export function forgetLosses(desk: NewsDesk, clock: number): void {
  for (const { k } of desk.losses) remember(desk, asRead(k), clock);
  desk.losses = [];
}

/** What is no news any more. */
export function clearDesk(desk: NewsDesk, clock: number): void {
  if (desk.list.some(({ until = clock }) => until < clock)) {
    desk.list = desk.list.filter(({ until = clock }) => until >= clock);
  }
}

/** How it is said in one sentence. */
export const slipText = ({ title, text }: News): string => (title ? `${title}: ${text}` : text);

/** Two records of the same lord: of what he has been told by either he knows. */
export function joinDesks(one: NewsDesk, other: NewsDesk): NewsDesk {
  const told = { ...other.told, ...one.told };
  const joined: NewsDesk = { ...one, told, list: one.list.filter(({ k }) => !Object.hasOwn(told, k)), losses: [] };
  for (const news of other.list) putDown(joined, news);
  for (const { k, msg } of [...one.losses, ...other.losses]) noteLoss(joined, k, msg);
  joined.heard = one.heard.map((t, i) => Math.max(t, other.heard[i] ?? 0));
  return joined;
}

/** The same in another language; `word` says a text anew. */
export function rewordDesk(desk: NewsDesk, lang: string, word: (said: string) => string): void {
  const ways = ({ watch, go }: News): Partial<News> => ({
    ...(watch && { watch: { ...watch, label: word(watch.label) } }),
    ...(go && { go: { ...go, label: word(go.label) } }),
  });
  desk.lang = lang;
  desk.losses = desk.losses.map(({ k, msg }) => ({ k, msg: word(msg) }));
  desk.list = desk.list.map((news) => {
    const { title, text, gains, rows } = news;
    return {
      ...{ ...news, text: word(text), ...ways(news) },
      ...(title && { title: word(title) }),
      ...(gains && { gains: gains.map((gain) => ({ ...gain, text: word(gain.text) })) }),
      ...(rows && { rows: rows.map(([label, value, own]) => [word(label), word(value), own] as const) }),
    };
  });
}
