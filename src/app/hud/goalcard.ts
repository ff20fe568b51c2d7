import { esc } from '../../core/esc';
import { nextZone } from '../../core/formulas/cityrules';
import { capital, fmtNum, fmtPct, t } from '../../core/i18n';
import { PORTAL_PLOT } from '../../core/map/layout';
import { buildingLevel, hallLevel, isRealm } from '../../core/state/city';
import { BUILDINGS, buildingCost } from '../../core/tables/buildings';
import { cityZones } from '../../core/tables/zones';
import { durationText } from '../../core/timefmt';
import type { City } from '../../core/types/city';
import { type ShownGoal, skyGoalStep } from '../../game/goals/citygoals';
import { lastScout, learnedFor, learnedTonight, usualAbsence } from '../../game/heroes/scouts';
import type { Scene } from '../../game/news/turns';
import { awayEarnings } from '../../game/step/away';
import { hallUpgradeBlock } from '../../game/town/build';
import { goodCount } from '../../game/town/goods';
import type { Agenda } from '../../windows/advice/agenda';
import { idleJobs } from '../../windows/advice/goal';
import type { Way } from '../../windows/advice/goalway';
import { type CoachHint, coachHint, introStore } from '../../windows/advice/intro';
import { soon } from '../../windows/advice/soon';
import { isPleasure, priced, type Step, stepTo, withGain } from '../../windows/advice/steps';
import { plainText, textButton } from '../../windows/kit/kit';
import { cityMark } from '../../windows/kit/labels';
import { crystalWay } from '../../windows/selection/crystals';
import { oldPays } from '../../windows/selection/warp';
import type { GameUi } from '../gameui';
import { agendaNow, stepAt } from './agenda';
import { onLowScreen, onNarrowScreen, onPhone } from './places';
import { revealed } from './reveal';

/**
 * One gold button, the thing to do now, and below it the goal and what that waits for. All else unfolds by ▾. The button is the
 * card's first line, so that it stands in the same place whatever is said below it.
 */

/** City seconds before the first word about the time away. */
const LEAVE_HINT_AFTER = 600;
/** Seconds for which that word is kept. */
const LEAVE_MEMO = 30;
/** Less gold for a time away isn't named. */
const LEAVE_WORTH = 100;

/** More letters than that need smaller ones to be whole: on a phone held sideways, and everywhere. */
const LONG = 26;
const LONGEST = 41;

/** Between two sentences of somebody else the card stays folded. */
const QUIET_MS = 2500;

export class GoalCard {
  /** Unfolded by the player, in the layout with one top bar; folded by him in the other. */
  questOpen = false;
  questMin = false;
  /** Somebody else speaks on a low screen: only the button stays, unless the player unfolds the card. */
  quiet = false;
  quietAt = Number.NEGATIVE_INFINITY;
  peek = false;
  readonly coachIds = new Set<string>();
  leaveMemo: { k: string; html: string } | null = null;
  soonMemo: { k: string; html: string } | null = null;
}

/** The gold that brings the next castle level within reach while the player is away. */
function leaveHall(city: City, gold: number): string {
  const level = hallLevel(city) + 1;
  if (city.plots[0]?.build || level > (BUILDINGS['townhall']?.maxLevel ?? 0)) return '';
  // Gold alone won't raise it.
  if (hallUpgradeBlock(city, level)) return '';
  const cost = buildingCost('townhall', level);
  return city.treasury < cost && city.treasury + gold >= cost ? ` ${t('rira.leaveHall', { lv: level })}` : '';
}

/** How far heroes will have come for the next land: what they learn while he is here, they learn all night. */
function leaveLevels(city: City): string {
  const zone = cityZones(city)[nextZone(city)];
  const last = lastScout(city);
  if (!zone || zone.wild || !last || last.level >= zone.minL) return '';
  const now = learnedFor(city, zone.minL, last);
  const then = Math.floor(learnedTonight(city, zone.minL));
  if (then <= now) return '';
  return ` ${t(then < 100 ? 'rira.leaveLearn' : 'rira.leaveReady', { zone: zone.name, now: fmtPct(now), pct: fmtPct(then) })}`;
}

/** What the city on screen earns while nobody watches; worked out anew twice a minute. */
function leaveHint({ goal, home, s }: GameUi): string {
  if (home.time < LEAVE_HINT_AFTER || buildingLevel(home, 'inn') < 1) return '';
  const k = `${isRealm(s)} ${Math.floor(home.time / LEAVE_MEMO)}`;
  if (goal.leaveMemo?.k !== k) {
    const longest = awayEarnings(s);
    const part = usualAbsence(s);
    const gold = part * longest.gold;
    const [time, cap] = [part * longest.cap, longest.cap].map((seconds) => durationText(1000 * seconds));
    const told = t(part < 1 ? 'rira.leaveNight' : 'rira.leave', { gold: fmtNum(gold), time, cap });
    const text = gold >= LEAVE_WORTH ? told + leaveHall(s, gold) : t('rira.leaveNone', { cap });
    goal.leaveMemo = { k, html: `<div class="qh">🌙 ${text}${leaveLevels(s)}</div>` };
  }
  return goal.leaveMemo.html;
}

/** While the goal takes days, and in an old city that has reached all: what comes next. */
function soonLine({ goal, home, s, war }: GameUi, { wait }: Agenda): string {
  if (!wait?.land && !wait?.behind && !s.realm) return '';
  const k = `${isRealm(s)} ${Math.floor(home.time / LEAVE_MEMO)} ${war?.now ?? 0} ${home.aby?.length ?? 0}`;
  if (goal.soonMemo?.k !== k) {
    const text = soon(s, war);
    goal.soonMemo = { k, html: text && `⭐ ${text}` };
  }
  return goal.soonMemo.html;
}

const progress = ({ prog }: ShownGoal): string => (prog ? ` ${fmtNum(prog[0])}/${fmtNum(prog[1])}` : '');

/** The hint that leads to the goal's next step; reported once each. Only one that belongs to the goal rings its control. */
function currentCoach(ui: GameUi, fullGuide: boolean): CoachHint | null {
  if (fullGuide) return null;
  const { selected } = ui.view;
  const plotPicked = selected?.kind === 'plot' && selected.id !== PORTAL_PLOT && !ui.s.plots[selected.id]?.type;
  const hint = isRealm(ui.s) ? null : coachHint(ui.home, plotPicked, revealed(ui, 'adv', false));
  ui.coachMark(hint && !hint.once ? hint.mark : '');
  if (hint && !ui.goal.coachIds.has(hint.id)) {
    ui.goal.coachIds.add(hint.id);
    ui.track('coach', { s: hint.id });
  }
  return hint;
}

const small = (act: string, label: string, v = '', title = ''): string =>
  textButton('act', act, v, label, { cls: 'sm', title });

function skyLine(ui: GameUi): string {
  const step = isRealm(ui.s) ? skyGoalStep(ui.s) : null;
  if (!step) return '';
  return `<div class="qh">${t('goals.sky.step', { pow: fmtNum(step.pow), have: step.have, n: step.n })}</div>`;
}

/** The button that a hint speaks of. */
const COACH_WAYS: Readonly<Record<string, Way>> = {
  adv: { act: 'advice', v: '' },
  manage: { act: 'tab', v: 'manage' },
  map: { act: 'navMenu', v: '' },
};

function hintLine(hint: CoachHint | null): string {
  const way = hint?.once && COACH_WAYS[hint.id];
  if (!way) return '';
  return `<div class="qh qcoach" role="button" tabindex="0" data-act="${way.act}" data-v="${way.v}">👉 ${hint.text}</div>`;
}

/** What of the agenda the player has before him. */
interface Shown {
  readonly agenda: Agenda;
  readonly goal: ShownGoal;
  readonly hint: CoachHint | null;
  /** The step before whose last button he stands. */
  readonly at: Step | undefined;
  readonly open: boolean;
}

/** How it stands to the goal, when it isn't the goal's own. */
function leadOf({ own, before, steps }: Agenda, { key, mark }: Step) {
  if ((own && key === steps[0]?.key) || key === 'look') return '';
  if (mark === 'bounty') return t('rira.now.first');
  return t(before ? 'rira.now.before' : 'rira.now.while');
}

/** The one thing to do now, or the last word to a player who already stands before it. */
function nowButton({ agenda, hint, at }: Shown): string {
  if (at) {
    if (hint && !hint.once && hint.mark === 'bopt') return `<div class="qcoach">👉 ${hint.text}</div>`;
    // The goal below may be about something else: the card names what wears the ring.
    const lead = leadOf(agenda, at) || t('rira.now.press');
    return `<div class="qcoach">👉 <span><small>${lead}</small>${at.label}</span></div>`;
  }
  const { steps, look } = agenda;
  const step = steps[0] ?? stepTo('look', t('rira.w.look'), look.act, look.v);
  // Gold is for what he should do.
  const cls = isPleasure(step) ? 'btn' : 'btn gold';
  const lead = leadOf(agenda, step);
  // There is little room: what a gain is good for stands behind 💡.
  const said = step.gain ? { ...step, adds: '' } : step;
  const text = `${lead && `<small>${lead}</small> `}${step.mark ? withGain(said) : priced(said)}`;
  const letters = plainText(text).length;
  const size = letters > LONGEST ? ' class="long longest"' : letters > LONG ? ' class="long"' : '';
  const label = `<span${size}>${text}</span>`;
  return `<button class="${cls}" data-act="${step.way.act}" data-v="${esc(step.way.v)}" title="${esc(plainText(step.why))}">${label}</button>`;
}

function nowRow(shown: Shown, goal: ShownGoal): string {
  const { open, agenda } = shown;
  const tip = [
    t('hud.goal'),
    plainText(goal.text) + progress(goal),
    capital(agenda.wait?.line ?? ''),
    t('hud.x.goalOpen'),
  ];
  const title = open ? t('hud.goalMin') : tip.filter(Boolean).join('\n');
  const more = `<button class="qmore" data-act="quest" title="${esc(title)}" aria-expanded="${open}">${open ? '▴' : '▾'}</button>`;
  return `<div class="qn"><i>🎯</i>${nowButton(shown)}${more}</div>`;
}

/** All that the card leads to besides: the place of the goal, small jobs, and what lies ahead. */
function meanwhile(ui: GameUi, { wait, look, steps }: Agenda): string {
  const shown = steps[0]?.way;
  const jobs = idleJobs(ui.s, wait?.saves !== undefined)
    .filter(({ act, v = '' }) => act !== shown?.act || v !== shown.v)
    .map(({ label, act, v }) => small(act, label, v ?? ''));
  const road = ui.home.realm ? '' : small('rira', t('rira.btn'), 'goal', t('rira.w.idle'));
  const there = look.act === shown?.act && look.v === shown.v ? '' : small(look.act, t('rira.w.look'), look.v);
  return `<div class="qb">${there}${jobs.join('')}${road}</div>${leaveHint(ui)}`;
}

function compactButton(goal: ShownGoal): string {
  const tip = [t('hud.goal'), plainText(goal.text), t('hud.goalOpen')].join('\n');
  return `<button class="hb" data-act="quest" title="${esc(tip)}"><i>🎯</i><em>${progress(goal)}</em></button>`;
}

/** It doesn't stay for long, and the gold button below is about something else. */
function toTurtle({ home, s }: GameUi, { steps }: Agenda): string {
  const out = (home.turtle?.id ?? -1) >= 0 && steps[0]?.way.act !== 'focusTurtle';
  return out ? ` ${small('focusTurtle', `${cityMark(s, 0)}🐢 ${t('ui.ley.show')}`)}` : '';
}

/** Held upright a phone has room for the goal itself, held sideways for what its lord has to know, and a desk for the first fact. */
function firstWords(lines: readonly string[], brief: boolean): readonly string[] {
  if (brief) return onNarrowScreen() ? [] : lines;
  return lines.slice(0, 1).flatMap((line) => line.split(' · ')[0] ?? []);
}

function card(ui: GameUi, shown: Shown): string {
  const { agenda, goal, hint, open } = shown;
  const { wait, castle, saving } = agenda;
  const reward = goal.reward > 0 ? ` <span class="goldc">+${fmtNum(goal.reward)}&nbsp;💰</span>` : '';
  const title = t(open ? 'hud.goalMin' : 'hud.goalOpen');
  // Where there is no room for the whole line, its mark says what the goal waits for.
  const brief = onPhone() && !open;
  const mark = wait && !onNarrowScreen() ? ` <em>${wait.em}</em>` : '';
  const count = brief && mark && wait?.em.endsWith(progress(goal)) ? '' : progress(goal);
  const tail = `<b>${count}</b>${brief && wait ? mark : reward}`;
  const head = `<div class="qt" data-act="quest" title="${esc(title)}">${goal.text}${tail}</div>`;
  const why = open && goal.hint ? `<div class="qh">${goal.hint}</div>` : '';
  // Nobody crosses to the New Realm without a crystal.
  const ley = isRealm(ui.s) && goal.id === 'heroes' && goodCount(ui.home, 'ley') < 1;
  const fare = isRealm(ui.s) && agenda.steps[0]?.key.startsWith('warp:') && oldPays(ui.home);
  const line = ley
    ? `🔮 ${crystalWay(ui.home)}${toTurtle(ui, agenda)}`
    : fare || (!brief && wait && `⏳ ${capital(wait.line)}`);
  const lines = [
    soonLine(ui, agenda),
    line,
    wait?.nearer && !brief && `⚔️ ${wait.nearer}`,
    castle && !brief && `🏰 ${castle}`,
    saving && !brief && `💰 ${saving}`,
  ].flatMap((one) => one || []);
  const waits = (open ? lines : firstWords(lines, brief)).map((one) => `<div class="qs">${one}</div>`).join('');
  const more = open ? skyLine(ui) + hintLine(hint) + meanwhile(ui, agenda) : '';
  return `${nowRow(shown, goal)}<div class="qr">${head}${why}${waits}${more}</div>`;
}

/**
 * On a low screen it leaves the city to a fight, to what is said of it, and to whoever else speaks; opened, not under busy
 * hands.
 */
function givesWay({ goal, turns: { flag }, coachOn }: GameUi, { now, alarm, advised, castle, hands }: Scene): boolean {
  if (alarm || advised || castle || flag) goal.quietAt = now;
  // The lesson about the card itself needs it whole.
  if (coachOn === 'goal' || !onLowScreen()) return false;
  return hands && goal.questOpen ? goal.quiet : now - goal.quietAt < QUIET_MS;
}

/** The next goal of the city and the step that leads to it. */
export function renderQuest(ui: GameUi, scene: Scene): void {
  const { goal: state, quest, root } = ui;
  const agenda = ui.watching === null ? agendaNow(ui) : null;
  const goal = agenda?.goal;
  const fullGuide = introStore.mode() === 'full';
  const at = stepAt(ui, agenda?.steps ?? []);
  // Wherever the way has led, its last button wears a ring.
  root.dataset.step = at?.mark ?? '';
  quest.style.display = goal ? '' : 'none';
  if (!agenda || !goal) {
    if (!fullGuide) ui.coachMark('');
    return;
  }
  const hx = root.classList.contains('hx');
  const hint = currentCoach(ui, fullGuide);
  state.quiet = hx && givesWay(ui, scene);
  if (!state.quiet && state.peek) {
    // What he has opened meanwhile stays open.
    state.peek = false;
    state.questOpen = true;
  }
  const folded = state.quiet && !state.peek;
  const open = hx ? (state.quiet ? state.peek : state.questOpen) : !state.questMin;
  const compact = !hx && state.questMin;
  quest.classList.toggle('hxp', folded);
  quest.classList.toggle('hxo', hx && open);
  quest.classList.toggle('min', compact);
  if (compact) ui.set(quest, compactButton(goal));
  else ui.set(quest, card(ui, { agenda, goal, hint, at, open }));
}
