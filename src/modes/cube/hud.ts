/*
 * Draws the text layer over the scene: phase and countdown, points, goal, notices, tower chips and
 * news. hudMarkup gives the HTML, Hud finds its parts by class name, and stepHud refreshes them
 * from the view and the current moment. News and banners come in through feed and banner instead.
 * Each news line has its arrival time at the same index in a separate array, so the two must be
 * changed together.
 */
import { cssColor } from '../../core/color';
import { esc } from '../../core/esc';
import { fmtNum, fmtPct, NUM_LOCALE, t } from '../../core/i18n';
import type { CubeRun } from '../../core/types/cube';
import { GOAL_MEDALS, rareTip } from '../../game/cube/cycle';
import {
  CUBE_DAYS,
  CUBE_PHASES,
  cubeDay,
  cubeGoalLabel,
  cubeHeroesInside,
  cubePhaseAt,
  cubePhaseStart,
} from '../../game/cube/record';
import { cubeSkyTier } from '../../game/cube/round';
import { cubeClock } from '../../net/cubeclock';
import { serverClock } from '../../net/serverclock';
import { isTouchScreen } from '../../settings/uiscale';
import { cubeToWall } from '../../windows/cube/words';
import { textButton, tip } from '../../windows/kit/kit';
import { mergeHtml } from '../../windows/kit/morph';
import { partOf } from '../../windows/kit/part';
import { stepCard } from './ceremony';
import { clockTime, durationText } from './hudtexts';
import { round } from './kit';
import { PHASE_SECONDS } from './marks';
import { TOUR_SPEEDS } from './tour';
import type { PhaseMoment, TowerView } from './types';
import type { CubeRealmView } from './view';
import { teamName } from './viewkit';

/** What lies over the picture: the phase, the points, a chip for each tower, and the news. */

const RARE_ICONS = { gold: '✨', red: '🔴', star: '🌠', caravan: '🐪' } as const;
const FEED_LINES = 4;
const FEED_SECONDS = 26;
/**
 * Seconds until a line is marked old; it then has 3 more before FEED_SECONDS removes it.
 */
const FEED_FADES = 23;
/**
 * How long a chip keeps its storm mark after the strike.
 */
const STORM_SECONDS = 6;
/** From this share of the phase on, a chip tells of the floors lost. */
const LOST_FROM = 0.86;

/** The root with all its layers. */
export function hudMarkup(demo: boolean): string {
  // One button per tour speed, with normal speed marked as chosen at the start.
  const speeds = TOUR_SPEEDS.map((n) => `<button data-sp="${n}"${n === 1 ? ' class="on"' : ''}>${n}×</button>`);
  // Hud looks these elements up by their kupv- classes, so a class renamed here must be renamed
  // there too. Texts pass through esc because they are placed into HTML.
  return `
    <div class="watch-fx kupv-fx"></div>
    <div class="watch-fx kupv-tags"></div>
    <div class="watch-top">
      <b class="kupv-tt">🧊 ${esc(t('kup.name'))}</b>
      <span class="kupv-ph"></span><span class="kupv-cd"></span>
      <span class="kupv-pts" ${tip('kupv.ptsTip')}></span><span class="kupv-goal" hidden></span>
      ${demo ? `<span class="watch-set kupv-sp">${speeds.join('')}</span>` : ''}
      <span class="watch-set kupv-rot">
        <button data-rot="1" ${tip('kupv.rot')}>⟲</button>
        <button data-rot="-1" ${tip('kupv.rot')}>⟳</button>
        <button data-home ${tip('kupv.home')}>🏝\uFE0F</button>
      </span>
      <button data-leave>${esc(t('kupv.exit'))}</button>
    </div>
    <div class="watch-hint">${esc(t(isTouchScreen() ? 'kupv.hintTouch' : 'kupv.hint'))}</div>
    <div class="watch-foe kupv-boss" hidden><span>👑 ${esc(t('kupv.boss'))}</span><i><b></b></i><em></em></div>
    <div class="watch-ban kupv-ban" role="status"></div>
    <div class="kupv-empty" hidden></div>
    ${demo ? '<div class="kupv-empty rel kupv-tale" role="status" hidden></div>' : ''}
    <div class="kupv-cer" hidden></div>
    <div class="watch-feed kupv-feed"></div>
    <div class="watch-row kupv-chips"></div>`;
}

/**
 * Expects an element that already holds the markup of hudMarkup; the parts are looked up once and
 * kept, so replacing that markup later would leave these fields pointing at detached elements.
 */
export class Hud {
  readonly texts: HTMLElement;
  readonly phase: HTMLElement;
  readonly countdown: HTMLElement;
  readonly points: HTMLElement;
  readonly goal: HTMLElement;
  /** The King's health: the whole, its fill and its text. */
  readonly king: HTMLElement;
  readonly kingFill: HTMLElement;
  readonly kingText: HTMLElement;
  readonly banner: HTMLElement;
  readonly notice: HTMLElement;
  readonly card: HTMLElement;
  readonly chips: HTMLElement;
  readonly tags: HTMLElement;
  /**
   * Oldest line first; child number i belongs to entry i of newsAt.
   */
  readonly news: HTMLElement;
  /** What the tour tells. */
  readonly tale: HTMLElement | null;
  /** Seconds to the next look at it, and for which the banner still hangs. */
  wait = 0;
  bannerLeft = 0;
  /** When each line of news came. */
  readonly newsAt: number[] = [];

  constructor(el: HTMLElement) {
    const one = (selector: string): HTMLElement => partOf(el, selector);
    this.texts = one('.kupv-fx');
    this.phase = one('.kupv-ph');
    this.countdown = one('.kupv-cd');
    this.points = one('.kupv-pts');
    this.goal = one('.kupv-goal');
    this.king = one('.kupv-boss');
    this.kingFill = one('.kupv-boss b');
    this.kingText = one('.kupv-boss em');
    this.banner = one('.kupv-ban');
    this.notice = one('.kupv-empty');
    this.card = one('.kupv-cer');
    this.chips = one('.kupv-chips');
    this.tags = one('.kupv-tags');
    this.news = one('.kupv-feed');
    // Looked up directly because only the demo markup has it; elsewhere it stays null.
    this.tale = el.querySelector<HTMLElement>('.kupv-tale');
  }
}

// News

export function banner(view: CubeRealmView, text: string, style: string, seconds: number): void {
  // Sets the whole class list, so the style of an earlier banner goes; trim removes the space left
  // by an empty style.
  view.hud.banner.className = `watch-ban kupv-ban on ${style}`.trim();
  view.hud.banner.textContent = text;
  view.hud.bannerLeft = seconds;
}

/** A line of news; `k` is the tower that it leads to, or -1. What is only true `now` goes with its day or night. */
export function feed(view: CubeRealmView, text: string, k: number, now = false): void {
  const { news: list } = view.hud;
  const line = document.createElement('div');
  line.className = now ? 'kupv-fl now' : 'kupv-fl';
  // Set as plain text, so names in the news need no escaping.
  line.textContent = text;
  // An index of -1 finds no tower, and the line stays without link, colour and hint.
  const tower = view.towers[k];
  if (tower) {
    line.dataset.tw = String(k);
    line.style.setProperty('--c', cssColor(tower.color));
    line.title = t('kupv.feedTip');
  }
  list.append(line);
  // Stamped with the view's time, the same clock that ageFeed compares with.
  view.hud.newsAt.push(view.time);
  // A fifth line pushes out the oldest at once, whatever its age.
  while (view.hud.newsAt.length > FEED_LINES) dropLine(view);
}

/**
 * Takes the oldest line and its time together; removing just one would shift the age of every line
 * after it.
 */
function dropLine({ hud }: CubeRealmView): void {
  hud.news.firstElementChild?.remove();
  hud.newsAt.shift();
}

/** Another phase begins. */
export function dropPassing({ hud }: CubeRealmView): void {
  // Runs backwards because children is a live list: a removal shifts only the lines already looked
  // at, and the index still fits newsAt for the splice.
  for (let i = hud.newsAt.length - 1; i >= 0; i--) {
    const line = hud.news.children[i];
    if (!line?.classList.contains('now')) continue;
    line.remove();
    hud.newsAt.splice(i, 1);
  }
}

function ageFeed(view: CubeRealmView): void {
  // With no news left the fallback makes the age 0, which ends the loop.
  while (view.time - (view.hud.newsAt[0] ?? view.time) > FEED_SECONDS) dropLine(view);
  for (const [i, since] of view.hud.newsAt.entries()) {
    view.hud.news.children[i]?.classList.toggle('old', view.time - since > FEED_FADES);
  }
  // Keeps the news 8 pixels above the chips, whose height depends on how many there are and how
  // they wrap.
  view.hud.news.style.bottom = `${view.hud.chips.offsetHeight + 8}px`;
}

// The top bar

function showPhase(
  { hud, clock: { now } }: CubeRealmView,
  { phase, index, running, night, king, rare }: PhaseMoment,
): void {
  // While the event is shut there is no day to count, so the title and countdown are emptied as
  // well, or the last phase's would remain.
  if (!running) {
    hud.phase.className = 'kupv-ph shut';
    hud.phase.textContent = t('kupv.phShut');
    hud.phase.title = '';
    hud.countdown.textContent = '';
    return;
  }
  // The King's phase takes precedence over night, so it gets its own style and text.
  const [kind, key] = king ? ['boss', 'kupv.phBoss'] : night ? ['night', 'kupv.phNight'] : ['day', 'kupv.phDay'];
  const icon = rare ? ` · ${RARE_ICONS[rare]}` : '';
  hud.phase.className = `kupv-ph ${kind}`;
  // Days count from 0 in the code and from 1 on screen.
  hud.phase.textContent = t(key, { n: cubeDay(index) + 1, m: CUBE_DAYS }) + icon;
  hud.phase.title = rare ? rareTip(rare) : '';
  // Phase starts and the clock are in milliseconds, the countdown in seconds.
  const time = clockTime((cubePhaseStart(phase + 1) - now) / 1000);
  // The last phase counts down to the end of the event, any other to the change of day or night.
  const next = index === CUBE_PHASES - 1 ? 'kupv.cdEnd' : night ? 'kupv.cdDay' : 'kupv.cdNight';
  hud.countdown.textContent = t(next, { time });
}

function showGoal({ hud, run }: CubeRealmView, { index, running }: PhaseMoment): void {
  const goal = run?.gl;
  // Phases since the goal's day began, at two phases a day. A goal of day 5 starts at index 10 and
  // shows during 10, 11 and 12, so its outcome can still be seen one phase after its day.
  const since = goal ? index - 2 * goal.d : -1;
  hud.goal.hidden = !goal || !running || since < 0 || since > 2;
  if (!goal || hud.goal.hidden) return;
  // An ok of 1 is reached and 0 is missed; anything else is still open and gets no mark.
  const text = `🎯 ${cubeGoalLabel(goal.k, goal.n)}${goal.ok === 1 ? ' ✓' : goal.ok === 0 ? ' ✗' : ''}`;
  // The text already contains the outcome mark, so an unchanged text means that the class is right
  // too.
  if (hud.goal.textContent === text) return;
  hud.goal.textContent = text;
  hud.goal.className = `kupv-goal${goal.ok === 1 ? ' ok' : goal.ok === 0 ? ' no' : ''}`;
  hud.goal.title = t('kupv.goalTip', { nis: GOAL_MEDALS });
}

// When there is nothing to watch

/** The next opening after a moment of the event's clock, as a text that knows day and distance. */
function nextOpening(key: string, now: number) {
  // Falls back to the present when no start is known, which makes the remaining time 0. The date
  // is converted to wall time for display, while the distance is taken on the event's clock.
  const start = cubePhaseAt(now).start ?? now;
  const when = new Date(cubeToWall(start)).toLocaleString(NUM_LOCALE, {
    weekday: 'long',
    hour: '2-digit',
    minute: '2-digit',
    hourCycle: 'h23',
  });
  return t(key, { when, time: durationText(start - now) });
}

const noticeButton = (action: string, key: string, cls = ''): string =>
  textButton('cer', action, '', esc(t(key)), { cls: `sm${cls}` });

function closedNotice({ clock: { now }, site: { relic }, city }: CubeRealmView, showsRelic: boolean): string {
  const old = showsRelic ? `<small>${esc(t(relic?.known === 1 ? 'kupv.relicOld' : 'kupv.relic'))}</small>` : '';
  // The ceremony can be shown again only if the latest finished event had teams.
  const again = city.kup?.last[0]?.teams.length ? noticeButton('open', 'kupv.cer.again') : '';
  return `<b>${esc(t('kupv.closed'))}</b><span>${esc(nextOpening('kupv.next', now))}</span>${old}${again}`;
}

/** The tour's own calendar means nothing to the player: he hears of his own gate. */
function tourNotice(): string {
  // Reads the real event clock, not the view's, which follows the tour.
  const now = cubeClock(serverClock());
  const own = cubePhaseAt(now).open ? t('kupv.tour.open') : nextOpening('kupv.tour.next', now);
  const buttons = noticeButton('again', 'kupv.tour.again', ' gold') + noticeButton('open', 'kupv.cer.again');
  return `<b>${esc(t('kupv.tour.over'))}</b><span>${esc(own)}</span><div class="acts">${buttons}</div>`;
}

function showNotice(view: CubeRealmView, running: boolean, card: boolean): void {
  const { hud, run, towers } = view;
  const { now } = view.clock;
  // Towers without a run, outside the event, are shown as a relic, and both the notice and the
  // root get a class for it.
  const relic = !running && !run && towers.length > 0;
  // The ceremony card always displaces the notice; otherwise it hides only when a running event
  // has at least one team.
  hud.notice.hidden = card || (running && run !== undefined && run.t.length > 0);
  hud.notice.classList.toggle('rel', relic);
  view.el.classList.toggle('kupv-relic', relic);
  if (hud.notice.hidden) return;
  if (!running) {
    mergeHtml(hud.notice, view.tour ? tourNotice() : closedNotice(view, relic));
    return;
  }
  // Heroes inside are counted only when there is a run. Without one, or with nobody waiting, the
  // text tells how long the event still lasts.
  const waiting = run ? cubeHeroesInside(view.city).length : 0;
  const [head, more] = waiting
    ? [t('kupv.forming'), t('kupv.waiting', { n: waiting })]
    : [t('kupv.noRun'), t('kupv.ends', { time: durationText((cubePhaseAt(now).end ?? now) - now) })];
  mergeHtml(hud.notice, `<b>${esc(head)}</b><span>${esc(more)}</span>`);
}

// Chips

function chip(view: CubeRealmView, tower: TowerView, { share, seconds }: PhaseMoment): string {
  const strike = tower.strikeAt * PHASE_SECONDS;
  // strikeAt is a fraction of the phase and negative when there is no strike. A strike at second
  // 50 marks the chip from 50 up to, but not including, 56.
  const storm = tower.strikeAt >= 0 && strike <= seconds && seconds < strike + STORM_SECONDS;
  const tier = cubeSkyTier(tower.floors);
  // Conditions that fail leave false in the list, and the filter drops them before the names are
  // joined into classes.
  const marks = [view.cam.chosen === tower.place && 'on', tower.base < 0.35 && 'weak', storm && 'storm'].filter(
    Boolean,
  );
  // The team's name goes into an HTML string, so it has to be escaped here.
  const name = `${view.eye.tower === tower.place ? '👁\uFE0F ' : ''}${tower.held ? '👑 ' : ''}${esc(teamName(tower))}`;
  const lost =
    tower.result && tower.result.lost > 0 && share >= LOST_FROM
      ? `<span class="kupv-lost">−${tower.result.lost}</span>`
      : '';
  const star =
    view.star.tower === tower.place && view.star.name ? `<span class="kupv-star">⭐ ${esc(view.star.name)}</span>` : '';
  const base =
    tower.relic === 1 ? '' : `<span ${tip('kupv.baseTip')}>🛡\uFE0F ${esc(fmtPct(Math.round(tower.base * 100)))}</span>`;
  // The round's gain is spread over the phase: 100 points and a gain of 40 show as 120 halfway
  // through.
  const points = fmtNum(Math.round(tower.team.pts + (tower.result?.pts ?? 0) * share));
  return `<button class="watch-key kupv-chip ${marks.join(' ')}" data-tw="${tower.place}" style="--c:${cssColor(tower.color)}">
    <b>${name}</b><span>🧱 ${Math.max(0, tower.floors)}${lost}</span>
    <span class="kupv-tier t${tier}">${esc(t(`kup.tier.${tier}`))}</span>${star}${base}<span>✨ ${points}</span></button>`;
}

/**
 * The round in here is the moment's, hiding the imported rounding function of the same name. With
 * 1000 points so far and teams gaining 30 and 50, a quarter of the phase gives 1020; without a
 * round the sum is 0.
 */
const pointsSoFar = (run: CubeRun, { round, share }: PhaseMoment): number =>
  run.pts + share * (round?.t.reduce((sum, { pts }) => sum + pts, 0) ?? 0);

export function stepHud(view: CubeRealmView, moment: PhaseMoment): void {
  const { hud, run } = view;
  showPhase(view, moment);
  hud.points.textContent = run ? `🏆 ${fmtNum(round(pointsSoFar(run, moment)))}` : '';
  showGoal(view, moment);
  // stepCard runs first, as an argument, and its answer decides whether the notice must give way.
  showNotice(view, moment.running, stepCard(view, moment.running));
  mergeHtml(hud.chips, view.towers.map((tower) => chip(view, tower, moment)).join(''));
  // Comes after the chips are merged, because it measures their height to place the news.
  ageFeed(view);
}
