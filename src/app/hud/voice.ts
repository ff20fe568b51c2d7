import type { Slip, Whereabouts } from '../../windows/dialogs/result';
import type { Gain, ToastAction, ToastKind } from '../../windows/uitypes';

/**
 * Who speaks, and when: an alarm before an answer, an answer before news, news before small talk. Every voice of the city
 * asks here for its turn; nothing in this file knows the page or the clock.
 */

/** What the player has before him. */
export interface Scene {
  /** Milliseconds of the page's clock. */
  readonly now: number;
  /** Monsters are at the city. */
  readonly alarm: boolean;
  /** They will be within seconds, or have only just gone: the outcome is told before anything else. */
  readonly near: boolean;
  /** A window, a battle, a film or another room hides the city. */
  readonly covered: boolean;
  /** The list behind the bell names every situation. */
  readonly listed: boolean;
  /** The card of the castle has the word. */
  readonly card: boolean;
  /** The player has a list open, or has just pressed something. */
  readonly hands: boolean;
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
  /** A card of its own shows it. */
  readonly box?: boolean;
  /** Its flag hangs until it is over, beside those that take turns. */
  readonly stands?: boolean;
  /** It has cost the lord something: behind the bell it stays until he has read it. */
  readonly cost?: boolean;
  /** Milliseconds for which its flag hangs, when it is another time than usual. */
  readonly hang?: number;
  readonly html: string;
}

/** Something that happened and is told once. */
export interface Word {
  readonly k: string;
  readonly rank: 'alarm' | 'triumph';
  readonly text: string;
  readonly go?: ToastAction | undefined;
}

interface News {
  readonly text: string;
  readonly kind: ToastKind;
  readonly go?: ToastAction | undefined;
  readonly gains?: readonly Gain[] | undefined;
  /** Whether he has learned it himself meanwhile, or it is no news any more. */
  readonly known?: (() => boolean) | undefined;
}

/** A flag hangs so long in all; an alarm only interrupts it. */
export const FLAG_MS = 8000;
/** After this long out of sight a situation is news again. */
const FORGET_MS = 30_000;
/** The page may have slept between two looks. */
const LONGEST_LOOK = 1000;
/** For so long the outcome of an alarm is the latest news. */
const OUTCOME_MS = 30_000;
/** Between two triumphs the city catches its breath. */
const TRIUMPH_GAP = 20_000;
/** News waits so long for the slip before it to be read. */
const SLIP_GAP = 2200;
const LINK_GAP = 4000;
/** So much is told one by one; when more has gathered, a card tells all of it. */
const HANDFUL = 5;

export class Voice {
  /** What wants the flag once, the oldest first. */
  words: Word[] = [];
  /** For how long each flag has hung, and when it was last wanted. */
  readonly hung = new Map<string, { ms: number; last: number }>();
  /** The flag that hung at the last look. */
  flag: Situation | Word | null = null;
  lookedAt = 0;
  /** When the last alarm was still on. */
  alarmAt = Number.NEGATIVE_INFINITY;
  triumphAt = Number.NEGATIVE_INFINITY;

  /** What wants to be told by a slip. */
  news: News[] = [];
  newsAt = Number.NEGATIVE_INFINITY;
  /** Those that he has been shown over the map. */
  readonly slips = new WeakSet<Slip>();
  /** Where the lord was while it gathered; empty for the city itself. */
  where: Whereabouts = '';
}

// The flag

const hungFor = (voice: Voice, k: string): number => voice.hung.get(k)?.ms ?? 0;
const hangs = (flag: Situation | Word): number => ('html' in flag && flag.hang) || FLAG_MS;

function remember(voice: Voice, situations: readonly Situation[], { now, listed }: Scene): void {
  const passed = Math.min(LONGEST_LOOK, now - voice.lookedAt);
  voice.lookedAt = now;
  for (const one of [...situations, ...voice.words]) {
    const { k } = one;
    const flag = voice.hung.get(k);
    // A situation that the player first reads in the list needs no flag.
    if (!flag) voice.hung.set(k, { ms: listed && 'html' in one ? FLAG_MS : 0, last: now });
    else {
      flag.last = now;
      if (k === voice.flag?.k) flag.ms += passed;
    }
  }
  for (const [k, { last }] of voice.hung) if (now - last > FORGET_MS) voice.hung.delete(k);
}

/** Words go when they have been told, and when a situation says the same. */
function clearWords(voice: Voice, situations: readonly Situation[]): void {
  voice.words = voice.words.filter(({ k }) => hungFor(voice, k) < FLAG_MS && !situations.some((one) => one.k === k));
}

function nextTriumph(voice: Voice, now: number): Word | undefined {
  const triumphs = voice.words.filter(({ rank }) => rank === 'triumph');
  const begun = triumphs.find(({ k }) => hungFor(voice, k) > 0 || k === voice.flag?.k);
  if (begun) return begun;
  // The newest: what is older has waited already.
  const next = triumphs.at(-1);
  if (!next || now - voice.triumphAt < TRIUMPH_GAP) return undefined;
  voice.triumphAt = now;
  return next;
}

/** The one flag that hangs now; asked at every look at the HUD. A place that is `taken` is given up to an alarm alone. */
export function nextFlag(
  voice: Voice,
  situations: readonly Situation[],
  scene: Scene,
  taken = false,
): Situation | Word | null {
  remember(voice, situations, scene);
  if (scene.alarm) voice.alarmAt = scene.now;
  clearWords(voice, situations);
  const open = situations.filter((one) => !one.box && hungFor(voice, one.k) < hangs(one));
  const hot = open.filter((one) => one.hot);
  // One that stays lets the others have their say once it has been read.
  const unread = hot.find(({ k }) => hungFor(voice, k) < FLAG_MS) ?? hot[0];
  const alarm = voice.words.find(({ rank }) => rank === 'alarm') ?? unread;
  // How an alarm has ended comes first, but not long after it.
  const fresh = scene.now - voice.alarmAt < OUTCOME_MS;
  const calm = (): Situation | Word | undefined =>
    open.find(({ end }) => end && fresh) ?? nextTriumph(voice, scene.now) ?? open[0];
  const silent = scene.covered || scene.listed;
  // Nothing begins to speak while the player has his hands full.
  const held = scene.alarm || scene.card || scene.dimmed || taken || (scene.hands && !voice.flag);
  voice.flag = silent ? null : (alarm ?? (held ? null : (calm() ?? null)));
  return voice.flag;
}

/** Milliseconds for which the flag still hangs. */
export const flagLeft = (voice: Voice): number => (voice.flag ? hangs(voice.flag) - hungFor(voice, voice.flag.k) : 0);

/** The player was told of it in another way: as much as a flag tells in that time, or all. */
export function flagTold(voice: Voice, k: string, now: number, ms = Number.POSITIVE_INFINITY): void {
  voice.hung.set(k, { ms, last: now });
}

export function wantFlag(voice: Voice, word: Word): void {
  if (!voice.words.some(({ k }) => k === word.k)) voice.words.push(word);
}

/** An alarm that nobody has seen yet; whoever takes it tells it. */
export function takeAlarm(voice: Voice): Word | undefined {
  const alarm = voice.words.find(({ k, rank }) => rank === 'alarm' && hungFor(voice, k) === 0);
  if (alarm) voice.words = voice.words.filter((word) => word !== alarm);
  return alarm;
}

// The slip

export function wantSlip(voice: Voice, news: News): void {
  if (news.gains || !voice.news.some(({ text }) => text === news.text)) voice.news.push(news);
}

/** The player has seen for himself what waited to be told. */
export function dropSlip(voice: Voice, text: string): void {
  voice.news = voice.news.filter((news) => news.text !== text);
}

/** A slip was laid down, whoever wrote it: the next one lets it be read, and what it counts be counted. */
export function slipLaid(voice: Voice, now: number, link: boolean, counts = 0): void {
  voice.newsAt = now + (link ? LINK_GAP : SLIP_GAP) + counts;
}

/**
 * The news whose turn has come: never in an alarm or over a window, and not before the last slip has been read. Until then it
 * waits, however long.
 */
export function nextNews(voice: Voice, { now, alarm, covered, card, dimmed }: Scene): News | undefined {
  if (alarm || covered || card || dimmed || now < voice.newsAt) return undefined;
  voice.news = voice.news.filter(({ known }) => !known?.());
  return voice.news.shift();
}

/** From here on texts shorten a sum by a letter. */
const SMALL_CHANGE = 10_000;
/** The gold that it names, if that is small change; anything else is worth more. */
function worth({ text }: News): number {
  const [, sum] = /\+([\d.,]+) /.exec(text) ?? [];
  return sum ? Number(sum.replace(/\D/g, '')) : SMALL_CHANGE;
}

/**
 * More than a handful has gathered behind something else: all of it at once, triumphs first and small change last. Nothing as
 * long as it is less.
 */
export function gathered(voice: Voice): (News | Word)[] {
  const waits = ({ k, rank }: Word): boolean => rank === 'triumph' && hungFor(voice, k) === 0 && k !== voice.flag?.k;
  const words = voice.words.filter(waits);
  if (words.length + voice.news.length <= HANDFUL) return [];
  const news = voice.news.filter(({ known }) => !known?.());
  if (words.length + news.length <= HANDFUL) return [];
  voice.words = voice.words.filter((word) => !words.includes(word));
  voice.news = [];
  return [...words, ...news.sort((a, b) => worth(b) - worth(a))];
}

// The others

/** The lines that only the log knows fill a silence. */
export const mayChat = ({ alarm, covered, card, advised, slip }: Scene): boolean =>
  !alarm && !covered && !card && !advised && !slip;

/** The city on screen, nothing in the player's hands and no slip to read: the moment for a window that nobody asked for. */
export const mayOpen = ({ alarm, near, covered, card, hands, slip }: Scene): boolean =>
  !alarm && !near && !covered && !card && !hands && !slip;
