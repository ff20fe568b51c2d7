import { cssColor } from '../../core/csscolor';
import { esc } from '../../core/esc';
import { fmtNum, fmtPct, NUM_LOCALE, t } from '../../core/i18n';
import type { CubeRun } from '../../core/types/cube';
import { GOAL_MEDALS } from '../../game/cube/cycle';
import { CUBE_DAYS, CUBE_PHASES, cubeDay, cubeGoalLabel, cubePhaseAt, cubePhaseStart } from '../../game/cube/record';
import { cubeSkyTier } from '../../game/cube/round';
import { cubeToWall } from '../../windows/cube/words';
import { cerStep } from './ceremony';
import { clockTime, durationText } from './hudtexts';
import { round } from './kit';
import { PHASE_SECONDS } from './marks';
import type { CubeRealmView, HudParts, PhaseMoment, TowerView } from './types';
import { tn } from './viewkit';

/** What lies over the picture: the phase, the points, a chip for each tower, and the news. */

const RARE_ICONS = { gold: '✨', red: '🔴', star: '🌠', caravan: '🐪' } as const;
const TOUR_SPEEDS = [1, 20, 120] as const;
/** A day or a night in a minute. */
export const TOUR_SPEED = 20;
const FEED_LINES = 4;
const FEED_SECONDS = 26;
const FEED_FADES = 23;
const STORM_SECONDS = 6;
/** From this share of the phase on, a chip tells of the floors lost. */
const LOST_FROM = 0.86;

const tip = (key: string): string => `title="${esc(t(key))}"`;

/** The root with all its layers. */
export function hudMarkup(demo: boolean): string {
  const speeds = TOUR_SPEEDS.map(
    (n) => `<button data-sp="${n}"${n === TOUR_SPEED ? ' class="on"' : ''}>${n}×</button>`,
  );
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
    <div class="watch-hint">${esc(t('kupv.hint'))}</div>
    <div class="watch-foe kupv-boss" hidden><span>👑 ${esc(t('kupv.boss'))}</span><i><b></b></i><em></em></div>
    <div class="watch-ban kupv-ban" role="status"></div>
    <div class="kupv-empty" hidden></div>
    <div class="kupv-cer" hidden></div>
    <div class="watch-feed kupv-feed"></div>
    <div class="watch-row kupv-chips"></div>`;
}

export function hudParts(el: HTMLElement): HudParts {
  const one = (selector: string): HTMLElement => {
    const part = el.querySelector<HTMLElement>(selector);
    if (!part) throw new Error(`The view has no ${selector}.`);
    return part;
  };
  return {
    ...{ ph: one('.kupv-ph'), cd: one('.kupv-cd'), pts: one('.kupv-pts'), goal: one('.kupv-goal') },
    ...{ boss: one('.kupv-boss'), bossFill: one('.kupv-boss b'), bossText: one('.kupv-boss em') },
    ...{ ban: one('.kupv-ban'), empty: one('.kupv-empty'), cer: one('.kupv-cer') },
    ...{ chips: one('.kupv-chips'), tags: one('.kupv-tags'), feed: one('.kupv-feed') },
  };
}

/** Writes markup only when it has changed, so that a button under the finger stays. */
function write(element: HTMLElement, html: string): void {
  if (written.get(element) === html) return;
  written.set(element, html);
  element.innerHTML = html;
}
const written = new WeakMap<HTMLElement, string>();

// News

export function banner(view: CubeRealmView, text: string, style: string, seconds: number): void {
  view.hud.ban.className = `watch-ban kupv-ban on ${style}`.trim();
  view.hud.ban.textContent = text;
  view.banT = seconds;
}

/** A line of news; `k` is the tower that it leads to, or -1. */
export function feed(view: CubeRealmView, text: string, k: number): void {
  const { feed: list } = view.hud;
  const line = document.createElement('div');
  line.className = 'kupv-fl';
  line.textContent = text;
  const tv = view.towers[k];
  if (tv) {
    line.dataset.tw = String(k);
    line.style.setProperty('--c', cssColor(tv.col));
    line.title = t('kupv.feedTip');
  }
  list.append(line);
  view.feedT.push(view.time);
  while (view.feedT.length > FEED_LINES) dropLine(view);
}

function dropLine({ hud, feedT }: CubeRealmView): void {
  hud.feed.firstElementChild?.remove();
  feedT.shift();
}

function ageFeed(view: CubeRealmView): void {
  while (view.time - (view.feedT[0] ?? view.time) > FEED_SECONDS) dropLine(view);
  for (const [i, since] of view.feedT.entries()) {
    view.hud.feed.children[i]?.classList.toggle('old', view.time - since > FEED_FADES);
  }
  view.hud.feed.style.bottom = `${view.hud.chips.offsetHeight + 8}px`;
}

// The top bar

function showPhase({ hud, vt }: CubeRealmView, { n, i, running, night, boss, rare }: PhaseMoment): void {
  if (!running) {
    hud.ph.className = 'kupv-ph shut';
    hud.ph.textContent = t('kupv.phShut');
    hud.ph.title = '';
    hud.cd.textContent = '';
    return;
  }
  const [kind, key] = boss ? ['boss', 'kupv.phBoss'] : night ? ['night', 'kupv.phNight'] : ['day', 'kupv.phDay'];
  const icon = rare ? ` · ${RARE_ICONS[rare]}` : '';
  hud.ph.className = `kupv-ph ${kind}`;
  hud.ph.textContent = t(key, { n: cubeDay(i) + 1, m: CUBE_DAYS }) + icon;
  hud.ph.title = rare ? t(`kup.rare.${rare}Tip`) : '';
  const time = clockTime((cubePhaseStart(n + 1) - vt) / 1000);
  const next = i === CUBE_PHASES - 1 ? 'kupv.cdEnd' : night ? 'kupv.cdDay' : 'kupv.cdNight';
  hud.cd.textContent = t(next, { time });
}

function showGoal({ hud, run }: CubeRealmView, { i, running }: PhaseMoment): void {
  const goal = run?.gl;
  const since = goal ? i - 2 * goal.d : -1;
  hud.goal.hidden = !goal || !running || since < 0 || since > 2;
  if (!goal || hud.goal.hidden) return;
  const text = `🎯 ${cubeGoalLabel(goal.k, goal.n)}${goal.ok === 1 ? ' ✓' : goal.ok === 0 ? ' ✗' : ''}`;
  if (hud.goal.textContent === text) return;
  hud.goal.textContent = text;
  hud.goal.className = `kupv-goal${goal.ok === 1 ? ' ok' : goal.ok === 0 ? ' no' : ''}`;
  hud.goal.title = t('kupv.goalTip', { nis: GOAL_MEDALS });
}

// When there is nothing to watch

function closedNotice({ vt, relic, s }: CubeRealmView, showsRelic: boolean): string {
  const start = cubePhaseAt(vt).start ?? vt;
  const when = new Date(cubeToWall(start)).toLocaleString(NUM_LOCALE, {
    ...{ weekday: 'long', hour: '2-digit', minute: '2-digit', hourCycle: 'h23' },
  });
  const old = showsRelic ? `<small>${esc(t(relic?.rel === 1 ? 'kupv.relicOld' : 'kupv.relic'))}</small>` : '';
  const again = s.kup?.last[0]?.teams.length
    ? `<button class="btn sm" data-cer="open">${esc(t('kupv.cer.again'))}</button>`
    : '';
  const next = t('kupv.next', { when, time: durationText(start - vt) });
  return `<b>${esc(t('kupv.closed'))}</b><span>${esc(next)}</span>${old}${again}`;
}

function showNotice(view: CubeRealmView, running: boolean, card: boolean): void {
  const { hud, run, towers, vt } = view;
  const relic = !running && !run && towers.length > 0;
  hud.empty.hidden = card || (running && run !== undefined && run.t.length > 0);
  hud.empty.classList.toggle('rel', relic);
  view.el.classList.toggle('kupv-relic', relic);
  if (hud.empty.hidden) return;
  if (!running) {
    write(hud.empty, closedNotice(view, relic));
    return;
  }
  const [head, more] = run
    ? [t('kupv.forming'), t('kupv.waiting', { n: run.wait.length })]
    : [t('kupv.noRun'), t('kupv.ends', { time: durationText((cubePhaseAt(vt).end ?? vt) - vt) })];
  write(hud.empty, `<b>${esc(head)}</b><span>${esc(more)}</span>`);
}

// Chips

function chip(view: CubeRealmView, tv: TowerView, { o, s }: PhaseMoment): string {
  const strike = tv.stU * PHASE_SECONDS;
  const storm = tv.stU >= 0 && strike <= s && s < strike + STORM_SECONDS;
  const tier = cubeSkyTier(tv.fl);
  const marks = [view.sel === tv.k && 'on', tv.b < 0.35 && 'weak', storm && 'storm'].filter(Boolean);
  const name = `${view.eyeK === tv.k ? '👁\uFE0F ' : ''}${tv.hold ? '👑 ' : ''}${esc(tn(tv))}`;
  const lost = tv.ph && tv.ph.lost > 0 && o >= LOST_FROM ? `<span class="kupv-lost">−${tv.ph.lost}</span>` : '';
  const star = view.starK === tv.k && view.starName ? `<span class="kupv-star">⭐ ${esc(view.starName)}</span>` : '';
  const base = tv.rel === 1 ? '' : `<span ${tip('kupv.baseTip')}>🛡\uFE0F ${esc(fmtPct(Math.round(tv.b * 100)))}</span>`;
  const points = fmtNum(Math.round(tv.team.pts + (tv.ph?.pts ?? 0) * o));
  return `<button class="watch-key kupv-chip ${marks.join(' ')}" data-tw="${tv.k}" style="--c:${cssColor(tv.col)}">
    <b>${name}</b><span>🧱 ${Math.max(0, tv.fl)}${lost}</span>
    <span class="kupv-tier t${tier}">${esc(t(`kup.tier.${tier}`))}</span>${star}${base}<span>✨ ${points}</span></button>`;
}

const pointsSoFar = (run: CubeRun, { c, o }: PhaseMoment): number =>
  run.pts + o * (c?.t.reduce((sum, { pts }) => sum + pts, 0) ?? 0);

export function hudStep(view: CubeRealmView, moment: PhaseMoment): void {
  const { hud, run } = view;
  showPhase(view, moment);
  hud.pts.textContent = run ? `🏆 ${fmtNum(round(pointsSoFar(run, moment)))}` : '';
  showGoal(view, moment);
  showNotice(view, moment.running, cerStep(view, moment.running));
  write(hud.chips, view.towers.map((tv) => chip(view, tv, moment)).join(''));
  ageFeed(view);
}
