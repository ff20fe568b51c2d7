import { MINUTE_MS } from '../../core/spans';
import type { News, NewsDesk } from '../../core/types/news';
import { calls, harms, isHot, isOutcome, type Situation, stands, takesTurns } from './situations';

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
  /** What he has open fills the screen, as on a phone held upright: whoever speaks lies over it, and so waits if he can. */
  readonly full?: boolean;
  /** Monsters are at the city. */
  readonly alarm: boolean;
  /** Somebody is on his way to him, or has only just gone: the outcome is told before anything else. */
  readonly danger: boolean;
  /** Another lord marches on him, or he has yet to see at his gate how that ends: no card stays open. */
  readonly raided: boolean;
  /** Something asks him for an answer. */
  readonly asked: boolean;
  /** The list behind the bell names every situation. */
  readonly listed: boolean;
  /** The card of the castle has the word. */
  readonly castle: boolean;
  /** Something great happens before his eyes, such as the fall of a boss: nothing lies over that. */
  readonly beholds?: boolean;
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
  /** The news that the end of the battle before him will tell: a word of it would give that away. */
  readonly film: string;
}

const isNews = (one: Situation | News): one is News => 'rank' in one;

/**
 * What has been in sight for so long has been read, and so has what he closes by a button of its own. All that has gone sooner
 * comes again, or waits behind the bell.
 */
export const READ_MS = 3000;
/** A flag hangs so long in all; an alarm only interrupts it. */
export const FLAG_MS = 8000;
/** So long before a battle of his own, and until it has begun, nothing small comes between. */
export const OWN_BATTLE_MS = 2 * MINUTE_MS;
/** After this long out of sight a situation is news again. */
const FORGET_MS = 30_000;
/** The page may have slept between two looks. */
export const LONGEST_LOOK_MS = 1000;
/** At flags a slow device looks no more often than that. */
const SLOW_LOOK_MS = 4000;
/** The outcome of an alarm comes first for so long after it. */
const OUTCOME_MS = 30_000;
/** Least time between two flags of good news. */
const JOY_GAP = 20_000;
/** In the city the end of something far away waits so long for a moment in which its card may open; then a slip says it. */
const PATIENCE_MS = 10_000;
/** So long the card of something in his own cities may open by itself; what he hasn't been free for until then a slip says. */
const LATE_MS = 60_000;
/** News waits so long for the slip before it to be read. */
const SLIP_GAP = READ_MS;
const LINK_GAP = 4000;
/** Up to so many pieces of small news come as slips, one by one; more than that come together on a card. */
const HANDFUL = 5;
/**
 * Whoever has just read a card, or a slip that offers him something to do, is left alone with his city before something opens that he
 * could also call up himself.
 */
const REST_MS = 60_000;

/** What this page has told, and is telling. */
export class Turns {
  /** For how long each flag has hung, and when it was last wanted. */
  readonly hung = new Map<string, { ms: number; last: number }>();
  /** The flag that had its turn at the last look, and the name of what stood beside it. */
  flag: Situation | News | null = null;
  stood = '';
  /** The first line is unfolded or about to strike: new things are only named beside it, and read there. */
  keeps = false;
  /** What is named beside the number of others. */
  beside: Situation | News | null = null;
  lookedAt = 0;
  /** The flag in which he has pressed something, and goes on. */
  pressed = '';
  /** When the last alarm was still on. */
  alarmAt = Number.NEGATIVE_INFINITY;
  joyAt = Number.NEGATIVE_INFINITY;
  /** From when on the next slip may be laid down. */
  slipAt = Number.NEGATIVE_INFINITY;
  /** What lies there just now, or is about to be seen as a film. */
  readonly lying = new Set<string>();
  /** Cards that have gone before they were read: he was about to do something else. So long they have been in sight in all. */
  readonly cut = new Map<string, number>();
  /** Reports of an absence to which a slip has led him over the map, where they don't open by themselves. */
  readonly offered = new Set<string>();
  /** What was before that, by his home city's clock, slips have told him there. */
  offeredAt = Number.NEGATIVE_INFINITY;
  /** Since when something has waited for a card, and since when the end of something far away has. */
  waitsFrom = Number.POSITIVE_INFINITY;
  farFrom = Number.POSITIVE_INFINITY;
  /** What waits in his cities for its card, for how long he could have seen that, and the last look at it. */
  readonly own = { k: '', ms: 0, at: 0 };
  /** When a card was last open. */
  cardAt = Number.NEGATIVE_INFINITY;
  /** When a slip with a button was last laid down, or left: it may lie there until he plays on. */
  linkAt = Number.NEGATIVE_INFINITY;
  /** What he looked at while all happened that waits; since when he is back from there, and how much has waited at the last look. */
  where: Whereabouts = '';
  backAt = Number.POSITIVE_INFINITY;
  waiting = 0;
}

/** So long after his return he still hears what he has missed. */
const BACK_MS = 10_000;

/** He looks at something else than his city. */
export function lookAway(turns: Turns, where: Whereabouts): void {
  turns.where = where;
  turns.backAt = Number.POSITIVE_INFINITY;
}

/** He looks at the page: what comes from then on he hasn't missed. */
export function lookBack(turns: Turns, { list }: NewsDesk, now: number): void {
  turns.backAt = Math.min(turns.backAt, now);
  if (list.length > turns.waiting && now - turns.backAt > BACK_MS) turns.where = '';
  turns.waiting = list.length;
}

// Flags

/** Milliseconds for which its flag has hung. */
const hungFor = (turns: Turns, k: string): number => turns.hung.get(k)?.ms ?? 0;
/** A situation's flag has hung for its time; news is read sooner, see `isNewsRead`. */
export const isRead = (turns: Turns, k: string): boolean => hungFor(turns, k) >= FLAG_MS;
/** Nothing takes its place: he has unfolded it himself, or it is about to strike. */
const keepsPlace = ({ open, when }: Pick<Situation, 'open' | 'when'>): boolean => open === true || when === 'now';
/**
 * Which flag stands first, wherever he is: the one that he has unfolded himself; else whoever strikes within a minute, then what is
 * new, for as long as it takes to read, then the heaviest, which is the first of the list. A danger that he is just reading stays
 * before one that is newer.
 */
export function byUrgency<T extends Pick<Situation, 'k' | 'open' | 'when' | 'at' | 'spot' | 'follows'>>(
  turns: Turns,
  list: readonly T[],
): T[] {
  // What only the list names never hangs, and so is never new.
  const unread = ({ k, at, spot, follows }: T): number =>
    spot === 'bell' || follows || isRead(turns, k) ? 0 : at !== undefined && hungFor(turns, k) > 0 ? 2 : 1;
  const rank = (one: T): number => (one.open ? 4 : one.when === 'now' ? 3 : unread(one));
  return [...list].sort((a, b) => rank(b) - rank(a));
}
/** It calls him before long, or will be closed to him: over the city its flag keeps its place until then. */
const isAwaited = (one: Situation): boolean => one.when === 'soon' && calls(one);
/** No card opens by itself before it is over. */
export const holdsCards = (one: Situation): boolean => (stands(one) && one.when !== 'far') || isAwaited(one);
/** Nobody chooses among several answers in less. */
const CHOICE_MS = 20_000;
function hangs(flag: Situation | News, place: Scene['place'] = 'city'): number {
  if (place !== 'city' || isNews(flag)) return FLAG_MS;
  return isAwaited(flag) ? Number.POSITIVE_INFINITY : (flag.hang ?? (flag.asks ? CHOICE_MS : FLAG_MS));
}

/** Of what calls him that which is over first. */
const soonest = <T extends Situation>(hot: readonly T[]): T | undefined =>
  hot.reduce(
    (first, one) => ((one.ends ?? Number.POSITIVE_INFINITY) < (first?.ends ?? Number.POSITIVE_INFINITY) ? one : first),
    hot[0],
  );

const isFlag = ({ rank }: News): boolean => rank === 'alarm' || rank === 'joy';

function remember(turns: Turns, wanted: readonly (Situation | News)[], { now, listed }: Scene): void {
  const passed = Math.min(SLOW_LOOK_MS, now - turns.lookedAt);
  turns.lookedAt = now;
  for (const one of wanted) {
    const { k } = one;
    const flag = turns.hung.get(k);
    if (!flag) turns.hung.set(k, { ms: 0, last: now });
    else {
      flag.last = now;
      const follows = !isNews(one) && one.follows;
      const named = k === turns.stood || ((turns.keeps || follows) && k === turns.beside?.k);
      // What he has read in the open list of dangers needs no turn of its own.
      if (k === turns.flag?.k || named || (!isNews(one) && one.open)) flag.ms += passed;
      // What he has read in the list needs no flag.
      else if (listed && !isNews(one)) flag.ms += (passed * FLAG_MS) / READ_MS;
    }
  }
  for (const [k, { last }] of turns.hung) if (now - last > FORGET_MS) turns.hung.delete(k);
}

/** Whether he has read it, on its own flag or on a situation's of the same name. A flag that still hangs stays to its end. */
function isNewsRead(turns: Turns, { k }: News): boolean {
  const still = turns.flag !== null && isNews(turns.flag) && turns.flag.k === k;
  return hungFor(turns, k) >= (still ? FLAG_MS : READ_MS);
}

function nextJoy(turns: Turns, joys: readonly News[], now: number): News | undefined {
  const begun = joys.find(({ k }) => hungFor(turns, k) > 0 || k === turns.flag?.k);
  if (begun) return begun;
  // The newest first: older ones are no longer news.
  const next = joys.at(-1);
  if (!next || now - turns.joyAt < JOY_GAP) return undefined;
  turns.joyAt = now;
  return next;
}

/**
 * The situations that stay on screen until they are over, the most pressing first; a card speaks for itself. Where there is no room
 * beside what he has open, one that he has read comes back as it strikes.
 */
export function standing<T extends Situation>(
  situations: readonly T[],
  { reads, full }: Scene,
  turns = new Turns(),
): T[] {
  const waits = (one: T): boolean => full === true && isRead(turns, one.k) && !keepsPlace(one);
  return reads ? [] : situations.filter((one) => one.spot === 'line' && !waits(one));
}

/** A battle that calls him, a danger that he hasn't read yet, or a raid that is about to strike: small news waits beside it. */
const urges = (turns: Turns, situations: readonly Situation[]): boolean =>
  situations.some(
    (one) => (calls(one) && holdsCards(one)) || one.spot === 'card' || (one.spot === 'line' && !isRead(turns, one.k)),
  );

/** What hangs where nothing presses: `open` are the situations whose turn may come, and `lasting` that which hangs on when all is read. */
function calmFlag<T extends Situation>(
  turns: Turns,
  joys: readonly News[],
  open: readonly T[],
  lasting: T | undefined,
  urged: boolean,
): T | News | undefined {
  const now = turns.lookedAt;
  // The outcome of an alarm comes first, but only right after it.
  const outcome = now - turns.alarmAt < OUTCOME_MS ? open.find(isOutcome) : undefined;
  if (outcome) return outcome;
  // He can choose something there, for as long as that takes, or is still at it.
  const chosen = open.find(({ k, asks }) =>
    k === turns.pressed ? !isRead(turns, k) : asks && hungFor(turns, k) < CHOICE_MS,
  );
  if (chosen) return chosen;
  // What hangs already can be read: he needn't see it come again and again. What calls him may be over before the rest is.
  if (urged) return joys.find(({ k }) => k === turns.flag?.k && hungFor(turns, k) < READ_MS) ?? lasting;
  return nextJoy(turns, joys, now) ?? open.find(({ k }) => !isRead(turns, k)) ?? lasting ?? open[0];
}

/**
 * The flag whose turn it is; asked at every look. In the city it hangs beside what stands. Behind a window, on a map and in a
 * room there is one place for both, and only what wants him now is said: a name `beside` what keeps that place. If a situation and
 * a piece of news share a name, the situation's flag says it. A place that is `taken` is given up to an alarm alone.
 */
export function nextFlag<T extends Situation>(
  turns: Turns,
  { list }: NewsDesk,
  situations: readonly T[],
  scene: Scene,
  taken = false,
): T | News | null {
  const { place, now, alarm, listed, reads } = scene;
  const words = list.filter(
    (news) => isFlag(news) && !turns.lying.has(news.k) && !situations.some(({ k }) => k === news.k),
  );
  remember(turns, [...situations, ...words], scene);
  if (alarm) turns.alarmAt = now;
  // No flag for what a slip on the screen says already.
  const open = situations.filter(
    (one) => takesTurns(one) && hungFor(turns, one.k) < hangs(one, place) && !turns.lying.has(one.k),
  );
  const hot = open.filter(isHot);
  const unheard = words.filter((news) => !isNewsRead(turns, news));
  // What he hasn't read yet comes before what he has.
  const alert = unheard.find(({ rank }) => rank === 'alarm');
  const pressing = alert ?? hot.find(({ k }) => !isRead(turns, k));
  // It hangs on after it has been read, as long as nothing else has to be said: a danger, then his next battle, then what is over first.
  const lasting = scene.full ? undefined : (hot.find(harms) ?? soonest(hot.filter(isAwaited)) ?? soonest(hot));
  const [first, ...others] = standing(situations, scene, turns);
  const keeps = first !== undefined && keepsPlace(first);
  const unread = others.find(({ k }) => !isRead(turns, k));
  const alone = place !== 'city';
  // Nothing begins to speak while the player has his hands full.
  const speaks = turns.flag !== null && turns.flag.k !== lasting?.k;
  const held = alone || alarm || scene.castle || scene.dimmed || taken || (scene.hands && !speaks);
  // Who means him harm is named to the end before monsters in his other city are.
  const named = keeps ? unread : first;
  const naming = named !== undefined && !isRead(turns, named.k) && !(alert && calls(named));
  const joys = unheard.filter(({ rank }) => rank === 'joy');
  const calm = (): T | News | undefined => calmFlag(turns, joys, open, lasting, urges(turns, situations));
  const flag = reads || listed || (alone && naming) ? null : (pressing ?? (held ? lasting : calm()) ?? null);
  turns.flag = flag;
  // The first line is unfolded or about to strike: new things are only named beside it.
  turns.keeps = keeps;
  turns.beside = (keeps ? (alone && flag) || unread || others.find(({ when }) => when === 'now') : unread) ?? null;
  turns.stood = alone && flag && !keeps ? '' : (first?.k ?? '');
  return flag;
}

/** Milliseconds for which the flag still hangs. */
export const flagLeft = (turns: Turns, { place }: Scene): number =>
  turns.flag ? hangs(turns.flag, place) - hungFor(turns, turns.flag.k) : 0;

/** He has pressed something in the flag before him, and goes on there: it has its time anew. */
export function flagPressed(turns: Turns): void {
  turns.pressed = turns.flag?.k ?? '';
  const flag = turns.hung.get(turns.pressed);
  if (flag) flag.ms = 0;
}

/** What he has read on a flag by now. */
export const flagsRead = (turns: Turns, { list }: NewsDesk, situations: readonly Situation[]): News[] =>
  list.filter(
    (news) =>
      hungFor(turns, news.k) >= FLAG_MS ||
      (news.flag !== undefined && hungFor(turns, news.flag) >= READ_MS) ||
      (isNewsRead(turns, news) && !situations.some(({ k }) => k === news.k)),
  );

/** A slip has told him of it. */
export function flagTold(turns: Turns, k: string, now: number): void {
  turns.hung.set(k, { ms: Number.POSITIVE_INFINITY, last: now });
}

// Slips and cards

/** A slip was laid down, whoever wrote it: the next one lets it be read, however long that takes. */
export function slipLaid(turns: Turns, now: number, link: boolean, reads = 0): void {
  if (link) turns.linkAt = now;
  turns.slipAt = now + Math.max(link ? LINK_GAP : SLIP_GAP, reads);
}

export interface Turn {
  readonly form: 'slip' | 'card';
  /** A slip has one piece of news; a card all that has gathered, the heaviest first. */
  readonly news: readonly News[];
}

const slip = (news: News | undefined): Turn | null => (news ? { form: 'slip', news: [news] } : null);

/** The order of news on a card. */
const CARDS: readonly News['rank'][] = ['home', 'moment', 'end'];
export const isCard = ({ rank }: News): boolean => CARDS.includes(rank);
/** News from beyond his cities: what he has done there, or others have done to him. */
const isFar = ({ w, window }: News): boolean => w === undefined && window === undefined;

/** Of small news first what has cost him gold, and what others do to him: that asks something of him, or is soon over. */
const presses = (news: News): boolean =>
  news.loss === true ? (news.weight ?? 0) > 0 : isFar(news) && Boolean(news.bad ?? news.go ?? news.until);
const firstOf = (small: readonly News[]): News | undefined => small.find(presses) ?? small[0];
const lineOf = (news: News): number =>
  isCard(news) ? CARDS.indexOf(news.rank) : CARDS.length + (presses(news) ? 0 : news.rank === 'joy' ? 1 : 2);
const heaviestFirst = (list: readonly News[]): News[] =>
  [...list].sort((a, b) => lineOf(a) - lineOf(b) || (b.weight ?? 0) - (a.weight ?? 0));

/** The end of an attack that he has seen coming: what it has cost him mustn't lie among what he missed before it. */
const struck = (list: readonly News[]): News[] =>
  list.filter((news) => isCard(news) && news.rank !== 'home' && news.hit !== undefined && news.loss);

/** All that a card would tell now; also for whoever asks for it himself. The castle's needs the place of an open panel. */
export function gathered(turns: Turns, desk: NewsDesk, panel = false): News[] {
  const list = desk.list.filter(({ k }) => !turns.lying.has(k));
  const small = list.filter(({ k, rank }) => (rank === 'joy' && !hungFor(turns, k)) || rank === 'word');
  const many = small.length > HANDFUL;
  const all = list.filter((news) => isCard(news) || (many && small.includes(news)));
  // The castle's card shows what its new level has opened, and stands alone.
  const castle = all.find(({ window }) => window === 'castle');
  const home = all.some(({ rank }) => rank === 'home');
  if (home && struck(all).length > 0) return heaviestFirst(struck(all));
  return castle && !home && !panel ? [castle] : heaviestFirst(all.filter((news) => news !== castle));
}

/** The city on screen, nothing in the player's hands and no slip to read: the moment for a card that nobody asked for. */
export const mayOpen = (scene: Scene): boolean =>
  scene.place === 'city' &&
  !(scene.alarm || scene.danger || scene.asked || scene.listed || scene.beholds) &&
  !(scene.castle || scene.hands || scene.slip);

/** The report of his absence comes first of all: neither monsters at the walls nor a slip hold it up, unless he has put it off. */
const greets = (turns: Turns, { list }: NewsDesk, { place, raided, asked, listed, castle, hands }: Scene): boolean =>
  place === 'city' &&
  !(raided || asked || listed || castle || hands) &&
  struck(list).length === 0 &&
  list.some(({ k, rank }) => rank === 'home' && !turns.cut.has(k));

/** What he can also call up himself, once nothing else waits. */
function lastOfAll(
  turns: Turns,
  { list }: NewsDesk,
  situations: readonly Situation[],
  { idle, advised, works, now }: Scene,
): News | undefined {
  const rests = now - Math.max(turns.cardAt, turns.linkAt) < REST_MS;
  if (!idle || advised || works || rests || situations.some(({ when }) => when === 'soon')) return undefined;
  if (list.some(({ rank }) => rank !== 'note' && rank !== 'day' && rank !== 'kept')) return undefined;
  return list.find(({ rank }) => rank === 'note') ?? list.find(({ rank }) => rank === 'day');
}

/** A card would lie over a warning or a choice that he hasn't read yet, and that will be gone after it. */
const warned = (turns: Turns, situations: readonly Situation[]): boolean =>
  situations.some((one) => (isHot(one) || one.asks) && takesTurns(one) && !isRead(turns, one.k));

function nextCard(turns: Turns, desk: NewsDesk, situations: readonly Situation[], scene: Scene): Turn | null {
  const opens = mayOpen(scene) || greets(turns, desk, scene);
  if (!opens && !mayOpen({ ...scene, slip: false })) return null;
  const { works, chosen, panel, dimmed } = scene;
  // He closed the castle's card and has something selected: show the other news.
  const aside = chosen && desk.list.some(({ k, window }) => window === 'castle' && turns.cut.has(k));
  const news = gathered(turns, desk, panel || aside);
  const [first] = news;
  // The castle's card has room beside a slip: one after the other would hold it up for minutes.
  if (!opens && first?.window !== 'castle') return null;
  // The report of his absence is the first thing he reads, whatever else there is.
  if (first?.rank !== 'home' && warned(turns, situations)) return null;
  if (!first) {
    const last = lastOfAll(turns, desk, situations, scene);
    return last ? { form: 'card', news: [last] } : null;
  }
  // Results, a heap of small news, and cards he has closed before wait until he is idle and has nothing selected. The castle's card
  // never waits, nor does the report of his absence: what he does next depends on it; nor does what is soon no news any more. A great
  // moment of his cities comes between two presses, unless he has something selected. All others wait while he is pressing things.
  const waits = (first.rank !== 'home' && first.rank !== 'moment') || turns.cut.has(first.k);
  const passes = first.rank === 'moment' && first.until !== undefined;
  const urgent = first.window === 'castle' || first.rank === 'home' || passes;
  const great = first.rank === 'moment' && !isFar(first) && !chosen && !dimmed;
  const free = waits ? !works && !chosen : urgent || great || !works;
  return free ? { form: 'card', news } : null;
}

/** Its card has had its time to open: while he looked at his city, and no alarm kept him. */
function isLate({ own }: Turns, news: News | undefined, { now, place, alarm }: Scene): boolean {
  if (news?.k !== own.k || alarm) own.ms = 0;
  else if (place === 'city') own.ms += Math.min(LONGEST_LOOK_MS, now - own.at);
  own.k = news?.k ?? '';
  own.at = now;
  return own.ms >= LATE_MS;
}

/**
 * The next slip or card; null as long as all has to wait behind the bell. What happened in his cities waits until
 * he is there. What happened beyond them is told at once: by a slip where its card may not open.
 */
export function nextTurn(turns: Turns, desk: NewsDesk, situations: readonly Situation[], scene: Scene): Turn | null {
  const { place, now } = scene;
  // What has a flag of its own just now says it there.
  const isTold = (k: string): boolean => turns.lying.has(k) || situations.some((one) => one.k === k);
  // Its situation's flag tells it, unless something else hangs there.
  const isFlagged = ({ flag }: News): boolean =>
    flag !== undefined && (turns.flag?.k === flag || !situations.some(({ k }) => k === flag));
  // Over what fills his screen only what has cost him something is said, and what will soon be over.
  const waits = ({ bad, loss, until }: News): boolean => scene.full === true && !(bad || loss || until !== undefined);
  const list = desk.list.filter((news) => news.k !== scene.film && !isTold(news.k) && !isFlagged(news) && !waits(news));
  // What has cost him something lies there until he plays on: nothing lighter takes its place.
  const hurt = desk.list.some((news) => news.loss && isCard(news) && turns.lying.has(news.k));
  // Nor does the report of his absence open over it before he could read it.
  const card = hurt && now < turns.slipAt ? null : nextCard(turns, { ...desk, list }, situations, scene);
  if (card) return card;
  const [far] = heaviestFirst(list.filter((news) => isFar(news) && isCard(news)));
  turns.farFrom = far ? Math.min(now, turns.farFrom) : Number.POSITIVE_INFINITY;
  const [own] = heaviestFirst(list.filter((news) => isCard(news) && !isFar(news) && !news.window));
  const late = isLate(turns, own, scene);
  if (scene.reads || scene.castle || scene.dimmed || now < turns.slipAt) return null;
  // Smaller news waits with it.
  if (far) return place !== 'city' || now - turns.farFrom >= PATIENCE_MS ? slip(far) : null;
  // Over the map he waits to hear how his raid has ended: if that was while he was away, the report tells it.
  const away = place === 'map' && list.find(({ k, rank }) => rank === 'home' && !turns.offered.has(k));
  if (away) return slip(away);
  const urged = urges(turns, situations);
  // Between a strike and the word of how it has ended nothing lighter takes its place, either.
  const busy = urged || hurt || scene.raided;
  const small = list.filter((news) => news.rank === 'word' && (!busy || presses(news)));
  // In a room he has his hands full.
  if (place !== 'city') return place === 'room' ? null : slip(firstOf(small.filter(isFar)));
  // Of monsters at the city a flag speaks: what that keeps from its own one is said beside it.
  if (scene.alarm) return slip(small.find(({ flag }) => flag !== undefined));
  // Where only the last slip holds up a card, that comes first.
  if (nextCard(turns, { ...desk, list }, situations, { ...scene, slip: false })) return null;
  return slip(late && !urged && !hurt ? own : firstOf(small));
}

/** The lines that only the log knows fill a silence. */
export const mayChat = ({ alarm, place, castle, advised, slip: lies }: Scene): boolean =>
  !alarm && place === 'city' && !castle && !advised && !lies;
