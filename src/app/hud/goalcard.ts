import { esc } from '../../core/esc';
import { fmtNum, t } from '../../core/i18n';
import { PORTAL_PLOT } from '../../core/map/layout';
import { buildingLevel, hallLevel, isRealm } from '../../core/state/city';
import { BUILDINGS, buildingCost } from '../../core/tables/buildings';
import type { City } from '../../core/types/city';
import { type ShownGoal, skyGoalStep, tutorialGoal } from '../../game/goals/citygoals';
import { awayEarnings } from '../../game/step/away';
import { TUTORIAL_QUESTS } from '../../game/step/tick';
import { fmtDuration } from '../../game/town/build';
import { type GoalStatus, goalStatus, idleJobs } from '../../windows/advice/goal';
import { goalWay, type Way } from '../../windows/advice/goalway';
import { type CoachHint, coachHint, introStore } from '../../windows/advice/intro';
import { plainText } from '../../windows/kit/kit';
import type { GameUi } from '../gameui';
import { hxOn } from './hud';
import { revealed } from './reveal';
import { mayOpen, type Scene } from './voice';

/** City seconds before the first word about the time away, and of waiting before the goal opens by itself. */
const LEAVE_HINT_AFTER = 600;
const WAIT_AUTO_AFTER = 45;
const LEAVE_MEMO = 30;
const LEAVE_WORTH = 100;

export class GoalCard {
  /** Unfolded by the player, in the layout with one top bar; folded by him in the other. */
  questOpen = false;
  questMin = false;
  readonly coachIds = new Set<string>();
  /** The step that is waited for, since when, and for which of them the card has opened by itself. */
  waitN = -1;
  waitAt = 0;
  waitAuto = -1;
  waitAutoDone = -1;
  leaveMemo: { k: number; html: string } | null = null;
}

/** The gold that brings the next castle level within reach while the player is away. */
function leaveHall(home: City, gold: number): string {
  const level = hallLevel(home) + 1;
  if (home.plots[0]?.build || level > (BUILDINGS['townhall']?.maxLevel ?? 0)) return '';
  const cost = buildingCost('townhall', level);
  return home.treasury < cost && home.treasury + gold >= cost ? ` ${t('rira.leaveHall', { lv: level })}` : '';
}

/** What the city earns while nobody watches; worked out anew twice a minute. */
function leaveHint(ui: GameUi): string {
  const { goal } = ui;
  const { home } = ui;
  if (home.time < LEAVE_HINT_AFTER || buildingLevel(home, 'inn') < 1) return '';
  const k = Math.floor(home.time / LEAVE_MEMO);
  if (goal.leaveMemo?.k !== k) {
    const { gold, cap } = awayEarnings(home);
    const time = fmtDuration(cap);
    const worth = gold >= LEAVE_WORTH;
    const text = worth
      ? t('rira.leave', { gold: fmtNum(gold), cap: time }) + leaveHall(home, gold)
      : t('rira.leaveNone', { cap: time });
    goal.leaveMemo = { k, html: `<div class="qh">🌙 ${text}</div>` };
  }
  return goal.leaveMemo.html;
}

const progress = ({ prog }: ShownGoal): string => (prog ? ` ${fmtNum(prog[0])}/${fmtNum(prog[1])}` : '');

/** The hint that leads to the goal's next step; reported once each. */
function currentCoach(ui: GameUi, fullGuide: boolean): CoachHint | null {
  if (fullGuide) return null;
  const { selected } = ui.view;
  const plotPicked = selected?.kind === 'plot' && selected.id !== PORTAL_PLOT && !ui.s.plots[selected.id]?.type;
  const hint = isRealm(ui.s) ? null : coachHint(ui.home, plotPicked, revealed(ui, 'adv', false));
  ui.coachMark(hint?.mark ?? '');
  if (hint && !ui.goal.coachIds.has(hint.id)) {
    ui.goal.coachIds.add(hint.id);
    ui.track('coach', { s: hint.id });
  }
  return hint;
}

/** A goal that keeps the player waiting opens its hint by itself, once. */
function openWhileWaiting(ui: GameUi, waits: boolean, hx: boolean, scene: Scene): void {
  const { goal } = ui;
  const step = ui.s.tutorial;
  if (!waits) {
    goal.waitN = -1;
    goal.waitAuto = -1;
    return;
  }
  if (goal.waitN !== step) {
    goal.waitN = step;
    goal.waitAt = ui.s.time;
  }
  if (goal.waitAuto !== step) goal.waitAuto = -1;
  if (!hx || goal.questOpen || ui.home.realm || goal.waitAutoDone === step) return;
  if (ui.s.time - goal.waitAt < WAIT_AUTO_AFTER || ui.tutorTalk || !mayOpen(scene)) return;
  goal.waitAuto = step;
  goal.waitAutoDone = step;
  ui.track('tease', { k: 'wait', a: 'show' });
}

const small = (act: string, label: string, v = '', title = ''): string =>
  `<button class="btn sm" data-act="${act}"${v && ` data-v="${v}"`}${title && ` title="${esc(title)}"`}>${label}</button>`;

function statusHtml(ui: GameUi, status: GoalStatus, look: string): string {
  let html = `<div class="qs">${status.line}</div>`;
  if (!status.wait || ui.home.realm) return html + (look && `<div class="qb">${look}</div>`);
  const idle = t('rira.w.idle');
  const roads = small('riraTours', t('rira.w.tour'), '', idle) + small('rira', t('rira.btn'), 'goal', idle);
  const jobs = idleJobs(ui.s, status.gold).map(({ label, act, v }) => small(act, label, v ?? ''));
  const also = jobs.length ? `<span class="qh">${t('rira.w.also')}</span>${jobs.join('')}` : '';
  html += `<div class="qb">${look}${roads}${also}</div>`;
  return html + leaveHint(ui);
}

function skyLine(ui: GameUi): string {
  const step = isRealm(ui.s) ? skyGoalStep(ui.s) : null;
  if (!step) return '';
  return `<div class="qh">${t('goals.sky.step', { pow: fmtNum(step.pow), have: step.have, n: step.n })}</div>`;
}

/** The button that a hint speaks of; any other leads to where the goal is worked on. */
const COACH_WAYS: Readonly<Record<string, Way>> = {
  adv: { act: 'advice', v: '' },
  manage: { act: 'tab', v: 'manage' },
  map: { act: 'navMenu', v: '' },
};

const tapTo = ({ act, v }: Way): string =>
  `role="button" tabindex="0" data-act="${act}" data-v="${v}" title="${esc(t('rira.w.look'))}"`;

function hintLines(goal: ShownGoal, hint: CoachHint | null, way: Way): string {
  const coach = hint ? `<div class="qh qcoach" ${tapTo(COACH_WAYS[hint.id] ?? way)}>👉 ${hint.text}</div>` : '';
  if (hint && !hint.once) return coach;
  return (goal.hint && `<div class="qh">${goal.hint}</div>`) + coach;
}

function closedPill(goal: ShownGoal, status: GoalStatus | null): string {
  const tip = [
    t('hud.goal'),
    plainText(goal.text) + progress(goal),
    status ? plainText(status.line) : '',
    t('hud.x.goalOpen'),
  ];
  const tail = `${status ? ` <em>${status.em}</em>` : ''}${goal.prog ? ` <b>${progress(goal)}</b>` : ''}`;
  return `<button class="hxq" data-act="quest" title="${esc(tip.filter(Boolean).join('\n'))}"><i>🎯</i> <span>${goal.text}</span>${tail}</button>`;
}

function compactButton(goal: ShownGoal, coach: boolean): string {
  const tip = [t('hud.goal'), plainText(goal.text), t('hud.goalOpen')].join('\n');
  return `<button class="hb${coach ? ' qcoach' : ''}" data-act="quest" title="${esc(tip)}"><i>🎯</i><em>${progress(goal)}</em></button>`;
}

function fullCard(ui: GameUi, goal: ShownGoal, hint: CoachHint | null, status: GoalStatus | null): string {
  const reward = goal.reward > 0 ? ` <span class="goldc">+${fmtNum(goal.reward)}&nbsp;💰</span>` : '';
  const way = status?.zone === undefined ? goalWay(ui.s, goal.id) : { act: 'focusZone', v: String(status.zone) };
  // A hint keeps the card open: instead of closing it, a tap leads to where the goal is worked on.
  const held = hint !== null && hxOn();
  const tap = held ? tapTo(way) : `role="button" tabindex="0" data-act="quest" title="${esc(t('hud.goalMin'))}"`;
  const head = `<div class="qt" ${tap}><i>🎯</i> ${goal.text}<b>${progress(goal)}</b>${reward}</div>`;
  const look = held ? '' : small(way.act, t('rira.w.look'), way.v);
  const state = status ? statusHtml(ui, status, look) : look && `<div class="qb">${look}</div>`;
  return head + hintLines(goal, hint, way) + state + skyLine(ui);
}

/** The next goal of the city, closed to one line or opened with its hints. */
export function renderQuest(ui: GameUi, scene: Scene): void {
  const goal = ui.watching === null ? tutorialGoal(ui.s, TUTORIAL_QUESTS) : null;
  const fullGuide = introStore.mode() === 'full';
  if (!goal) {
    ui.quest.style.display = 'none';
    if (!fullGuide) ui.coachMark('');
    return;
  }
  ui.quest.style.display = '';
  const hx = ui.root.classList.contains('hx');
  const hint = currentCoach(ui, fullGuide);
  const status = hint ? null : goalStatus(ui.s);
  openWhileWaiting(ui, status?.wait === true, hx, scene);
  // What has opened by itself leaves the stage to a fight.
  const open = ui.goal.questOpen || (ui.goal.waitAuto >= 0 && !scene.alarm) || hint !== null;
  const compact = !hx && ui.goal.questMin;
  ui.quest.classList.toggle('hxp', hx && !open);
  ui.quest.classList.toggle('hxo', hx && open && !hint);
  ui.quest.classList.toggle('min', compact);
  if (hx && !open) ui.set(ui.quest, closedPill(goal, status));
  else if (compact) ui.set(ui.quest, compactButton(goal, hint !== null));
  else ui.set(ui.quest, fullCard(ui, goal, hint, status));
}
