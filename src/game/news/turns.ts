import type { News, NewsDesk } from '../../core/types/news';

/**
 * The one rule that decides what a lord is told next, and how: an alarm before an answer, an answer before news, news before
 * small talk. It knows what lies on his desk and what he has before him, and neither the page nor the clock.
 */

/** What he looked at while things happened; empty for the city itself. */
export type Whereabouts = '' | 'away' | 'court' | 'cube' | 'dungeon' | 'keep' | 'vale';

/** What the player has before him. */
export interface Scene {
  /** Milliseconds of the page's clock. */
  readonly now: number;
  /** What he looks at: his city, the map of the world, a window or a battle over the city, or a room in its place. */
  readonly place: 'city' | 'map' | 'window' | 'room';
  /** He reads a sheet that lies over a room. */
  readonly reads: boolean;
  /** Monsters are at the city. */
  readonly alarm: boolean;
  /** Somebody is on his way to him, or has only just gone: the outcome is told before anything else. */
  readonly danger: boolean;
  /** Something asks him for an answer. */
  readonly asked: boolean;
  /** The list behind the bell names every situation. */
  readonly listed: boolean;
  /** The card of the castle has the word. */
  readonly card: boolean;
  /** The player has a list open, or has just pressed something. */
  readonly hands: boolean;
  /** He was at work a few seconds ago. */
  readonly works: boolean;
  /** He has chosen something in the city, and its panel lies over it. */
  readonly chosen: boolean;
  readonly panel: boolean;
  /** Nobody leads him, and he has nothing open: even what can wait for days may come. */
  readonly idle: boolean;
  /** The advisor speaks. */
  readonly advised: boolean;
  /** He has darkened all but what he means. */
  readonly dimmed: boolean;
  /** A slip lies in its place. */
  readonly slip: boolean;
}

/** A situation of the city; its key changes with its stage. */
export interface Situation {
  readonly k: string;
  /** Wants the player now. */
  readonly hot?: boolean;
  /** The outcome of an alarm: the first word after it. */
  readonly end?: boolean;
  /** Only the list behind the bell names it: it has a card of its own, or needs no word. */
  readonly box?: boolean;
  /** Its flag hangs until it is over, beside those that take turns. */
  readonly stands?: boolean;
  /** It has cost the lord something: whoever has only seen it in passing reads it once more. */
  readonly cost?: boolean;
  /** Milliseconds for which its flag hangs, when it is another time than usual. */
  readonly hang?: number;
  readonly html: string;
}

/**
 * What has been in sight for so long has been read, and so has what he closes by a button of its own. All that has gone sooner
 * comes again, or waits behind the bell.
 */
export const READ_MS = 3000;
/** A flag hangs so long in all; an alarm only interrupts it. */
export const FLAG_MS = 8000;
/** After this long out of sight a situation is news again. */
const FORGET_MS = 30_000;
/** The page may have slept between two looks. */
export const LONGEST_LOOK_MS = 1000;
/** For so long the outcome of an alarm is the latest news. */
const OUTCOME_MS = 30_000;
/** Between two joys the city catches its breath. */
const JOY_GAP = 20_000;
/** News waits so long for the slip before it to be read. */
const SLIP_GAP = READ_MS;
const LINK_GAP = 4000;
/** So much is told one by one; when more has gathered, a card tells all of it. */
const HANDFUL = 5;
/** Whoever has just read a card is left alone with his city before something opens that he could also call up himself. */
const REST_MS = 60_000;

/** What this page has told, and is telling. */
export class Turns {
  /** For how long each flag has hung, when it was last wanted, and whether a situation has it. */
  readonly hung = new Map<string, { ms: number; last: number; own: boolean }>();
  /** The flag that hung at the last look. */
  flag: Situation | News | null = null;
  lookedAt = 0;
  /** When the last alarm was still on. */
  alarmAt = Number.NEGATIVE_INFINITY;
  joyAt = Number.NEGATIVE_INFINITY;
  /** From when on the next slip may be laid down. */
  slipAt = Number.NEGATIVE_INFINITY;
  /** What lies there just now, or is about to be seen as a film. */
  readonly lying = new Set<string>();
  /** Cards that have gone before they were read: he was about to do something else. So long they have been in sight in all. */
  readonly cut = new Map<string, number>();
  /** Since when something has waited for a card. */
  waitsFrom = Number.POSITIVE_INFINITY;
  /** When a card was last open. */
  cardAt = Number.NEGATIVE_INFINITY;
  where: Whereabouts = '';
}

// Flags

/** Milliseconds for which its flag has hung. */
export const hungFor = (turns: Turns, k: string): number => turns.hung.get(k)?.ms ?? 0;
const hangs = (flag: Situation | News): number => ('html' in flag && flag.hang) || FLAG_MS;

const isFlag = ({ rank }: News): boolean => rank === 'alarm' || rank === 'joy';

/** A situation's own flag has hung for so long that it needs no other word. Nobody is called to an alarm that is over. */
const hasSeen = ({ rank }: News, ms: number): boolean => (rank === 'alarm' ? ms > 0 : ms >= READ_MS);

function remember(turns: Turns, wanted: readonly (Situation | News)[], { now, listed }: Scene): void {
  const passed = Math.min(LONGEST_LOOK_MS, now - turns.lookedAt);
  turns.lookedAt = now;
  for (const one of wanted) {
    const { k } = one;
    const own = 'html' in one;
    const flag = turns.hung.get(k);
    if (!flag) turns.hung.set(k, { ms: 0, last: now, own });
    else {
      flag.last = now;
      // The word of something that is over by now is read for itself.
      flag.own = 'html' in one || (flag.own && hasSeen(one, flag.ms));
      if (k === turns.flag?.k) flag.ms += passed;
      // What he has read in the list needs no flag.
      else if (listed && own) flag.ms += (passed * FLAG_MS) / READ_MS;
    }
  }
  for (const [k, { last }] of turns.hung) if (now - last > FORGET_MS) turns.hung.delete(k);
}

function nextJoy(turns: Turns, joys: readonly News[], now: number): News | undefined {
  const begun = joys.find(({ k }) => hungFor(turns, k) > 0 || k === turns.flag?.k);
  if (begun) return begun;
  // The newest: what is older has waited already.
  const next = joys.at(-1);
  if (!next || now - turns.joyAt < JOY_GAP) return undefined;
  turns.joyAt = now;
  return next;
}

/**
 * The one flag that hangs now; asked at every look at the HUD. Where a situation has the name of a piece of news, its own flag
 * says it. A place that is `taken` is given up to an alarm alone.
 */
export function nextFlag(
  turns: Turns,
  { list }: NewsDesk,
  situations: readonly Situation[],
  scene: Scene,
  taken = false,
): Situation | News | null {
  const words = list.filter((news) => isFlag(news) && !situations.some(({ k }) => k === news.k));
  remember(turns, [...situations, ...words], scene);
  // A slip that still lies there says it.
  const unread = (one: Situation | News): boolean => hungFor(turns, one.k) < FLAG_MS && !turns.lying.has(one.k);
  if (scene.alarm) turns.alarmAt = scene.now;
  const open = situations.filter((one) => !one.box && hungFor(turns, one.k) < hangs(one) && !turns.lying.has(one.k));
  const hot = open.filter((one) => one.hot);
  // One that stays lets the others have their say once it has been read.
  const first = hot.find(unread) ?? hot[0];
  const alarm = words.find((news) => news.rank === 'alarm' && unread(news)) ?? first;
  // How an alarm has ended comes first, but not long after it.
  const fresh = scene.now - turns.alarmAt < OUTCOME_MS;
  const joys = words.filter((news) => news.rank === 'joy' && unread(news));
  const calm = (): Situation | News | undefined =>
    open.find(({ end }) => end && fresh) ?? nextJoy(turns, joys, scene.now) ?? open[0];
  const silent = scene.place !== 'city' || scene.listed;
  // Nothing begins to speak while the player has his hands full.
  const held = scene.alarm || scene.card || scene.dimmed || taken || (scene.hands && !turns.flag);
  turns.flag = silent ? null : (alarm ?? (held ? null : (calm() ?? null)));
  return turns.flag;
}

/** Milliseconds for which the flag still hangs. */
export const flagLeft = (turns: Turns): number => (turns.flag ? hangs(turns.flag) - hungFor(turns, turns.flag.k) : 0);

/** What he has read on a flag by now, be it that of a situation with the same name, which has gone. */
export const flagsRead = (turns: Turns, { list }: NewsDesk, situations: readonly Situation[]): News[] =>
  list.filter((news) => {
    const { ms = 0, own = false } = turns.hung.get(news.k) ?? {};
    return ms >= FLAG_MS || (own && hasSeen(news, ms) && !situations.some(({ k }) => k === news.k));
  });

/** The player was told of it in another way: as much as a flag tells in that time, or all. */
export function flagTold(turns: Turns, k: string, now: number, ms = Number.POSITIVE_INFINITY): void {
  turns.hung.set(k, { ms, last: now, own: true });
}

// Slips and cards

/** A slip was laid down, whoever wrote it: the next one lets it be read, and what it counts be counted. */
export function slipLaid(turns: Turns, now: number, link: boolean, counts = 0): void {
  turns.slipAt = now + (link ? LINK_GAP : SLIP_GAP) + counts;
}

export interface Turn {
  readonly form: 'slip' | 'card';
  /** A slip has one piece of news; a card all that has gathered, the heaviest first. */
  readonly news: readonly News[];
}

const slip = (news: News | undefined): Turn | null => (news ? { form: 'slip', news: [news] } : null);

/** In this order a card tells of them. */
const CARDS: readonly News['rank'][] = ['home', 'moment', 'end', 'joy', 'word'];
const isCard = ({ rank }: News): boolean => rank === 'home' || rank === 'moment' || rank === 'end';

const heaviestFirst = (list: readonly News[]): News[] =>
  [...list].sort((a, b) => CARDS.indexOf(a.rank) - CARDS.indexOf(b.rank) || (b.weight ?? 0) - (a.weight ?? 0));

/** All that a card would tell now; also for whoever asks for it himself. The castle's needs the place of an open panel. */
export function gathered(turns: Turns, desk: NewsDesk, panel = false): News[] {
  const list = desk.list.filter(({ k }) => !turns.lying.has(k));
  const small = list.filter(({ k, rank }) => (rank === 'joy' && !hungFor(turns, k)) || rank === 'word');
  const many = small.length > HANDFUL;
  const all = list.filter((news) => isCard(news) || (many && small.includes(news)));
  // The castle's card shows what its new level has opened, and stands alone.
  const castle = all.find(({ window }) => window === 'castle');
  const home = all.some(({ rank }) => rank === 'home');
  return castle && !home && !panel ? [castle] : heaviestFirst(all.filter((news) => news !== castle));
}

/** The city on screen, nothing in the player's hands and no slip to read: the moment for a card that nobody asked for. */
export const mayOpen = (scene: Scene): boolean =>
  scene.place === 'city' &&
  !(scene.alarm || scene.danger || scene.asked || scene.listed) &&
  !(scene.card || scene.hands || scene.slip);

/** What he can also call up himself, once nothing else waits. */
function lastOfAll(turns: Turns, { list }: NewsDesk, { idle, advised, works, now }: Scene): News | undefined {
  if (!idle || advised || works || now - turns.cardAt < REST_MS) return undefined;
  if (list.some(({ rank }) => rank !== 'note' && rank !== 'day' && rank !== 'kept')) return undefined;
  return list.find(({ rank }) => rank === 'note') ?? list.find(({ rank }) => rank === 'day');
}

function nextCard(turns: Turns, desk: NewsDesk, scene: Scene): Turn | null {
  if (!mayOpen(scene)) return null;
  const { works, chosen, panel } = scene;
  const news = gathered(turns, desk, panel);
  const [first] = news;
  if (!first) {
    const last = lastOfAll(turns, desk, scene);
    return last ? { form: 'card', news: [last] } : null;
  }
  // Whoever has chosen the castle, or the ground of a boss, waits there for the moment; all else lets him work, and so does what
  // he has put aside to go on with it.
  const waits = first.rank === 'end' || turns.cut.has(first.k);
  const free = waits ? !works && !chosen : first.window === 'castle' || !works;
  return free ? { form: 'card', news } : null;
}

/** What comes next by a slip or a card; nothing as long as it has to wait behind the bell. */
export function nextTurn(turns: Turns, desk: NewsDesk, situations: readonly Situation[], scene: Scene): Turn | null {
  const { place, now } = scene;
  const waiting = desk.list.filter(({ k }) => !turns.lying.has(k));
  // What has a flag of its own just now says it there.
  const list = waiting.filter(({ k }) => !situations.some((one) => one.k === k));
  if (place !== 'city') {
    // No flag is seen here, unless it has hung before.
    const alarm = scene.reads ? undefined : waiting.find(({ k, rank }) => rank === 'alarm' && !hungFor(turns, k));
    if (alarm) return slip(alarm);
    // Whoever has the map before him waits there for what happens beyond his cities.
    return place === 'map' && now >= turns.slipAt
      ? slip(list.find((news) => news.w === undefined && (isCard(news) || news.rank === 'word') && !news.window))
      : null;
  }
  const card = nextCard(turns, { ...desk, list }, scene);
  if (card) return card;
  // Where only the last slip holds up a card, that comes first.
  const waits = nextCard(turns, { ...desk, list }, { ...scene, slip: false }) !== null;
  if (scene.alarm || scene.card || scene.dimmed || now < turns.slipAt || waits) return null;
  return slip(list.find(({ rank }) => rank === 'word'));
}

/** The lines that only the log knows fill a silence. */
export const mayChat = ({ alarm, place, card, advised, slip: lies }: Scene): boolean =>
  !alarm && place === 'city' && !card && !advised && !lies;
