import { playCue } from '../../art/sound/mixer';
import { t } from '../../core/i18n';
import type { Gain, News, NewsDesk } from '../../core/types/news';
import { DAILY_FLAGS, dailyDone, doubleOffer, freezeCount, freezesUsed } from '../../game/goals/daily';
import { clearDesk, markRead, slipText } from '../../game/news/desk';
import {
  flagsRead,
  flagTold,
  gathered,
  isCard,
  LONGEST_LOOK_MS,
  lookBack,
  mayOpen,
  nextTurn,
  READ_MS,
  slipLaid,
  type Turn,
} from '../../game/news/turns';
import { closeModal } from '../../windows/dialogs/frame';
import { warNews } from '../../windows/dialogs/homenews';
import { showNews, wayAction } from '../../windows/dialogs/newscard';
import { showOffline } from '../../windows/dialogs/offline';
import { showPromise } from '../../windows/dialogs/promise';
import { showGifts } from '../../windows/dialogs/reward';
import { cityMark, cityNamed } from '../../windows/kit/labels';
import { refuse } from '../../windows/press';
import { fromNowhere } from '../../windows/stepback';
import { openPanels } from '../../windows/window';
import { contain } from '../errors';
import type { GameUi } from '../gameui';
import { isHit } from '../news/ends';
import { showHallCard } from './hallcard';
import { courtOpen, FALL_MS, placeNow, readsMap, sceneOf, siegeHold, watchesBoss } from './scene';
import { showToast } from './toast';

/** Says what the rule of turns finds next on the lord's desk, and notes what he has had before his eyes. */

/** Something begins in a calm moment once it has lasted for so long: what he has just ordered may still be on its way. */
const PEACE_MS = 5000;
/** A press that was on its way when a dialog opened by itself was meant for something else. */
const ARM_MS = 400;

/** A card on screen that tells of news. */
interface OpenCard {
  readonly news: readonly News[];
  /** Milliseconds for which it has been in sight, and the last look at it. */
  seen: number;
  at: number;
  /** He has pressed one of its own buttons. */
  answered: boolean;
  /** He has asked for it, or is reading it: no attack takes it out of his hands. */
  held: boolean;
}

export class CalmMoments {
  /** When the player last pressed something. */
  playedAt = Number.NEGATIVE_INFINITY;
  /** For how long it has been calm. */
  nudgeCalm = 0;
  /** A new lord takes the lessons: what can wait leaves him alone for longer. */
  led = false;
  /** Since when nothing would have been interrupted, and the last look at that. */
  readonly peace = { from: 0, at: Number.NEGATIVE_INFINITY };
  /** Until when something great happens before his eyes. */
  beholdsTo = Number.NEGATIVE_INFINITY;
  /** Operations that the daily rewards wait for. */
  holds = 0;
  /** Everything waits for the advisor, who speaks first. */
  unadvised = false;
  card: OpenCard | null = null;
}

/** A calm that lasts; asked in every frame by whoever waits for it. */
export function peaceLasts(ui: GameUi): boolean {
  const { peace } = ui.calm;
  const now = performance.now();
  if (!mayOpen(sceneOf(ui)) || now - peace.at > LONGEST_LOOK_MS) peace.from = now;
  peace.at = now;
  return now - peace.from >= PEACE_MS;
}

export const CITY_WINDOWS = '#intro, #start, [data-window].show, #murwin.show';
const BUSY_PAGE = ['axon', 'to-room', 'cine', 'mur-on'] as const;
const SCREENS = ['world', 'intro', 'start'] as const;

/**
 * Something lies over the city that a dialog must not cut into. It is asked in every frame, in which a search through the
 * page would take too long.
 */
export function overlayBusy(ui: GameUi): boolean {
  const page = document.body.classList;
  return (
    ui.halted ||
    ui.modalOpen ||
    ui.view.inBattle === true ||
    BUSY_PAGE.some((name) => page.contains(name)) ||
    SCREENS.some((id) => document.getElementById(id) !== null) ||
    courtOpen() ||
    openPanels().length > 0
  );
}

/** The dialog that opened by itself is still the one on screen. */
const autoOn = ({ modalOpen, autoModal, pxModal }: GameUi): boolean =>
  modalOpen && autoModal !== null && pxModal?.k === autoModal.k;

// Windows of their own

export function autoDaily(ui: GameUi): void {
  const used = freezesUsed(ui.home);
  ui.windows.daily.open();
  ui.track('daily_open', { auto: true });
  playCue('horn');
  if (used) ui.toast(t('daily.ui.frozeUsed', { n: used, left: freezeCount(ui.home) }), 'ok');
}

/** Opens what tells of the news; whoever has nothing to show any more opens nothing. */
function open(ui: GameUi, news: readonly News[]): void {
  const [first, ...others] = news;
  switch (first?.window) {
    case 'away':
      if (first.report) showOffline(ui, first.report, false, others);
      break;
    case 'castle':
      showHallCard(ui, first);
      break;
    case 'daily':
      if (!dailyDone(ui.home, DAILY_FLAGS.login)) autoDaily(ui);
      break;
    case 'promise':
      showPromise(ui);
      break;
    default: {
      const gifts = news.flatMap(({ gift }) => gift ?? []);
      if (gifts.length === news.length) showGifts(ui, gifts);
      else showNews(ui, news, ui.turns.where);
      // What comes after it he has missed at home.
      if (news.length > 1) ui.turns.where = '';
    }
  }
}

/**
 * His other city, if the news speaks of that. On a visit neither of them is his, and where none is in sight an alarm names either: it
 * might be from a city on the map, or a Sky Keep.
 */
export function otherCity(ui: GameUi, { rank, w, hit = w }: News): string {
  if (hit === undefined || ui.watching !== null) return '';
  if (w === undefined || rank !== 'alarm' || placeNow(ui) === 'city') return cityMark(ui.s, hit);
  return cityNamed(ui.home, w);
}

/** It leads nowhere any more once that is too late. */
export function stillLeads(ui: GameUi, news: News): News {
  const { go, ...rest } = news;
  return go?.until !== undefined && go.until <= ui.serverNow() ? rest : news;
}

/** Of another city the news names it, and leads there unless it came from beyond both. */
export function atItsPlace(ui: GameUi, told: News): News {
  const news = stillLeads(ui, told);
  const { w, title, text } = news;
  const city = otherCity(ui, news);
  if (!city) return news;
  const named = title ? { ...news, title: city + title } : { ...news, text: city + text };
  const there = w === undefined || w === (ui.s.world ?? 0);
  return there ? named : { ...named, go: { label: t('ui.common.go'), act: 'city', v: String(w) } };
}

/** The same where only what it has brought is read, as at the end of a battle that he has watched. */
export function gainsAtTheirPlace(ui: GameUi, news: News): News {
  const [first, ...others] = news.gains ?? [];
  const city = otherCity(ui, news);
  return city && first ? { ...news, gains: [{ ...first, icon: city + first.icon }, ...others] } : news;
}

/** A card that can't be drawn holds up nothing: slips say what it had to tell. */
function sayPlainly(ui: GameUi, told: readonly News[]): void {
  if (ui.modalOpen) closeModal(ui);
  for (const { k, text } of told) if (!text) ui.heard(k);
  const plain = (news: News): News => {
    const { k, w, bad, loss } = news;
    return { k, rank: 'word', text: slipText(news), ...(w !== undefined && { w }), bad, loss };
  };
  ui.desk.list = ui.desk.list.map((news) => (told.some(({ k }) => k === news.k) ? plain(news) : news));
}

function openCard(ui: GameUi, told: readonly News[], asked = false): void {
  const news = told.map((one) => atItsPlace(ui, one));
  try {
    open(ui, news);
  } catch (error) {
    contain(error);
    sayPlainly(ui, told);
    return;
  }
  // He reads on where he was.
  const seen = Math.min(...told.map(({ k }) => ui.turns.cut.get(k) ?? 0));
  const card = { news, seen, at: performance.now(), answered: false, held: asked };
  if (news[0]?.window === 'castle') return;
  if (!ui.modalOpen) {
    for (const { k } of news) ui.heard(k);
    return;
  }
  // What lay there before is closed by it.
  followCard(ui);
  const re = (): void => open(ui, news);
  if (!ui.pxModal) ui.pxSet('news', re);
  ui.autoModal = { k: ui.pxModal?.k ?? 'news', re };
  ui.calm.card = card;
}

/** It takes no press before it has been seen for a moment, however long its first picture takes. */
function openByItself(ui: GameUi, show: () => void): void {
  fromNowhere();
  const { modal } = ui;
  const arm = (): void => {
    modal.inert = false;
  };
  requestAnimationFrame(() => requestAnimationFrame(() => setTimeout(arm, ARM_MS)));
  show();
  if (!ui.modalOpen) return;
  // Beside a locked one no press closes it, and of its own buttons each knows whether it was meant.
  modal.inert = modal.dataset.lock === undefined || ui.autoModal !== null;
}

/** Its gold is still on offer: from now on it waits behind the bell. */
const isOffered = ({ home, windows }: GameUi, { window }: News): boolean =>
  window === 'away' && windows.offline.offRep !== null && doubleOffer(home, windows.offline.offRep);

/** What has left the desk meanwhile is over, or known already: under its name the next time is news again. */
function heardIfWaiting(ui: GameUi, k: string): void {
  if (ui.desk.list.some((news) => news.k === k)) ui.heard(k);
}

/** He presses a button: if it is one of the card's own, he has read that. */
export function noteAnswer({ calm, modalBox }: GameUi, button: Element): void {
  if (calm.card && modalBox.contains(button)) calm.card.answered = true;
}

/** A card that he has read has been told. */
function followCard(ui: GameUi): void {
  const { calm, desk, turns } = ui;
  const { card } = calm;
  if (!card) return;
  const now = performance.now();
  turns.cardAt = now;
  card.seen += Math.min(LONGEST_LOOK_MS, now - card.at);
  card.at = now;
  const closed = !autoOn(ui);
  if (closed) calm.card = null;
  const read = card.answered || card.seen >= READ_MS;
  // What has a window of its own is there for its buttons, too.
  const told = read && (closed || !card.news[0]?.window);
  card.held ||= told;
  for (const one of card.news) {
    if (closed && !read) turns.cut.set(one.k, card.seen);
    else if (closed && isOffered(ui, one))
      desk.list = desk.list.map((n) => (n.k === one.k ? { ...n, rank: 'kept' } : n));
    else if (told) heardIfWaiting(ui, one.k);
    // As long as he can still double its gold, the next report offers all of it.
    else if (read && one.window === 'away' && !isOffered(ui, one)) markRead(desk, one.k);
  }
}

/**
 * He was away again while the report of the time before lay open: the next one takes its place, and tells with its own what he
 * hasn't read of that.
 */
export function yieldReport(ui: GameUi): void {
  const { calm } = ui;
  const { news = [], seen = 0, answered = false } = calm.card ?? {};
  const [first, ...others] = news;
  if (first?.window !== 'away' || !autoOn(ui)) return;
  calm.card = null;
  closeModal(ui);
  if (answered || seen >= READ_MS) for (const { k } of others) heardIfWaiting(ui, k);
}

/** It closes, and comes back with all that it had to tell, once he has done what he was about to do. */
function putBack(ui: GameUi): void {
  const { calm, turns } = ui;
  for (const { k } of calm.card?.news ?? []) turns.cut.set(k, calm.card?.seen ?? 0);
  calm.playedAt = performance.now();
  calm.card = null;
  closeModal(ui);
}

/**
 * The player has begun something while a dialog was only just opening by itself: it returns in a calmer moment. What he has
 * asked for himself stays, and the press is lost to it: then the answer is false.
 */
export function giveWay(ui: GameUi): boolean {
  const { modal, autoModal } = ui;
  if (!modal.inert) return true;
  if (!autoModal) {
    refuse(ui.modalBox);
    return false;
  }
  putBack(ui);
  return true;
}

/** He asks for what waits behind the bell. */
export function openWaiting(ui: GameUi): void {
  const news = waitingNews(ui);
  if (news.length > 0) openCard(ui, news, true);
}

/** All that a card would tell him now; else the report that was kept for him, as long as its gold is on offer. */
export function waitingNews({ turns, desk, home }: GameUi): readonly News[] {
  const news = gathered(turns, desk);
  const isKept = ({ rank, report }: News): boolean =>
    rank === 'kept' && report !== undefined && doubleOffer(home, report);
  return news.length > 0 ? news : desk.list.filter(isKept).slice(-1);
}

const SLIP_ROWS = 3;
/** One more than these would take as much room as the word that there are more. */
const SLIP_GAINS = SLIP_ROWS + 1;
/** A plundering, a lost hill, or how a raid on him has ended, lies there for so long before other news takes its place. */
const LOSS_MS = 12_000;

/** What a slip has gathered has no card to be read on: it names the first few. */
function gatheredText(ui: GameUi, news: News): string {
  const { rows = [], report } = news;
  const war = report && warNews(ui, report, ui.turns.offeredAt);
  // Over the map he waits to hear how his raid has ended.
  if (war) return `${slipText(news)}: ${war}`;
  if (isCard(news) || rows.length < 2) return slipText(news);
  const names = rows.slice(0, SLIP_ROWS).map(([label]) => label);
  const rest = rows.length - names.length;
  return `${slipText(news)}: ${names.join(', ')}${rest > 0 ? ` +${rest}` : ''}`;
}

/** So much of what it has brought stands on a slip whose card names all. */
function firstGains(gains: readonly Gain[]): readonly Gain[] {
  if (gains.length <= SLIP_GAINS) return gains;
  const rest = gains.length - SLIP_ROWS;
  return [...gains.slice(0, SLIP_ROWS), { icon: '', text: t('ui.toast.more', { n: rest }) }];
}

function layDown(ui: GameUi, news: News): void {
  const shown = atItsPlace(ui, news);
  const { k, of, flag, bad, gains = [], watch, go } = shown;
  const way = go ?? watch;
  const { turns } = ui;
  // It says no more than its card begins with: who wants to know more asks for that.
  const show = (): void => {
    ui.onAside?.();
    // More may have come to it since the slip was laid down, or it is part of a later one by now.
    const now = ui.desk.list.find((one) => one.k === k || (of !== undefined && one.of === of));
    openCard(ui, [now ?? news], true);
  };
  const card = isCard(news) && { label: t('view.main.show'), run: show };
  turns.lying.add(k);
  const report = news.rank === 'home';
  const text = gatheredText(ui, shown);
  if (report) {
    turns.offered.add(k);
    turns.offeredAt = ui.home.time;
  }
  const leave = (seen: boolean): void => {
    turns.lying.delete(k);
    if (card || way) turns.linkAt = performance.now();
    // The slip has only led to it.
    if (!seen || report) return;
    heardIfWaiting(ui, k);
    // The situation that has begun with it needs no flag any more.
    flagTold(turns, k, performance.now());
    // One in which he can choose something comes all the same.
    if (flag && !ui.notes.some((one) => one.k === flag && one.asks)) flagTold(turns, flag, performance.now());
  };
  // He may have put his phone down meanwhile: what has a card, and what he waits for over the map, lies there until he plays on.
  const stays = card !== false || readsMap(ui);
  const chips = card ? firstGains(gains) : gains;
  const action = card && go?.until === undefined ? card : way && wayAction(ui, way);
  showToast(ui, text, bad ? 'err' : 'ok', action, chips, { leave, stays });
  // Of what others have taken from all his alliance there is no card.
  const taken = news.loss && (card || news.w === undefined);
  if (taken || (card && isHit(k))) slipLaid(turns, performance.now(), true, LOSS_MS);
}

function take(ui: GameUi, { form, news }: Turn): void {
  if (form === 'card') openByItself(ui, () => openCard(ui, news));
  else for (const one of news) layDown(ui, one);
}

/**
 * Over a card that tells of news nothing else is said but how the next raid on him has ended, and over the report of his absence
 * not even that. The day's rewards are a window like others.
 */
function tellable({ calm: { card }, desk }: GameUi): NewsDesk {
  const [first] = card?.news ?? [];
  if (!first || first.rank === 'day') return desk;
  const isNext = ({ k }: News): boolean => isHit(k) && !card?.news.some((one) => one.k === k);
  return { ...desk, list: first.window ? [] : desk.list.filter(isNext) };
}

/** Each frame, whatever he looks at: at most one thing. */
export function speak(ui: GameUi, dt: number): void {
  const { calm, desk, notes, queued, turns } = ui;
  followCard(ui);
  if (watchesBoss(ui)) calm.beholdsTo = performance.now() + FALL_MS;
  clearDesk(desk, ui.serverNow());
  for (const { k } of flagsRead(turns, desk, notes)) ui.heard(k);
  // Nobody reads on a page out of sight.
  if (document.hidden) return;
  lookBack(turns, desk, performance.now());
  if (calm.card && !calm.card.held && siegeHold(ui) && autoOn(ui) && !ui.windows.daily.spinning) putBack(ui);
  if (queued.length > 0 && !calm.unadvised && !overlayBusy(ui)) {
    // Out of the queue first: one that fails must not block the others for good.
    const step = queued.shift();
    if (step) openByItself(ui, step);
    return;
  }
  // What was kept for him waits until he asks for it.
  if (desk.list.every(({ rank }) => rank === 'kept')) {
    turns.where = '';
    calm.nudgeCalm = 0;
    return;
  }
  const scene = sceneOf(ui);
  calm.nudgeCalm = mayOpen({ ...scene, hands: false, slip: false }) ? calm.nudgeCalm + dt : 0;
  const open = tellable(ui);
  const turn = open.list.length > 0 ? nextTurn(turns, open, notes, scene) : null;
  if (turn) take(ui, turn);
}
