/*
 * Builds the HTML for how a lord sets up his wars: tactic buttons, defence moves, the calendar of
 * war events, the wall of spoils and the line on his arch-enemy. warHeadHtml and warPlanHtml put
 * much the same parts together in two layouts, both drawing on one ReportList. No function here
 * stores anything: a choice leaves only through the data attributes of a button, which carry what
 * is needed to act on it. The tactic lookups at the top serve the picker and also the texts of
 * reports.
 */
import { lordHtml } from '../../art/pictures/lord';
import { fieldBattleWindow, hillDayWindow, raidHourWindow } from '../../core/calendar';
import { esc } from '../../core/esc';
import { capital, fmtNum, t } from '../../core/i18n';
import { percent } from '../../core/math';
import { said, type Words } from '../../core/said';
import { DAY_MS } from '../../core/spans';
import { keepWarWindow } from '../../core/tables/keep';
import { nextRnightStart, RNIGHT_WAVE_GAP, RNIGHT_WAVES, rnightSpan } from '../../core/tables/raidnight';
import { agoText, clockText, durationText, hoursText } from '../../core/timefmt';
import { WAR_MOVES } from '../../game/battles/moves';
import { FIELD_SIDE } from '../../game/online/pvp';
import {
  ATTACK_TACTICS,
  type AttackTactic,
  DEFAULT_MOVES,
  DEFENCE_BEATS,
  DEFENCE_MOVES,
  DEFENCE_TACTICS,
  type DefenceTactic,
  MOVE_MINUTES,
  NEMESIS_MS,
  RAID_HOUR_MUL,
  SHOWDOWN_FAME,
  TACTIC_EDGE,
  WAR_TACTIC_BEATS,
  WAR_TACTIC_ICONS,
} from '../../game/online/war';
import type { ReportList } from '../../net/records/reports';
import { changeNote, cxDesc, cxDescState, cxHead, cxInfoButton, cxLine, cxLines, muted } from '../kit/kit';
import { movesLocked, spoilsRules } from '../kit/labels';
import { moveTip, spoilsWallHtml } from './war';

/** How a lord wants his wars to be fought, and when there are any. */

export function tacticLabel(id: string): string {
  // hasOwn keeps an unknown id, or an inherited name such as toString, from fetching something
  // that is no icon. The label is then drawn without one.
  const icon = Object.hasOwn(WAR_TACTIC_ICONS, id) ? WAR_TACTIC_ICONS[id as keyof typeof WAR_TACTIC_ICONS] : '';
  return `${icon} ${t(`war.tac.${id}`)}`;
}

/** The attack that beats a defence. */
export const counterOf = (tactic: string): string | undefined =>
  ATTACK_TACTICS.find((id) => WAR_TACTIC_BEATS[id] === tactic);

/**
 * Tells the two kinds of tactic apart by the keys of DEFENCE_BEATS. The helpers below treat
 * whatever is not a key there as an attack.
 */
const isDefence = (id: string): id is DefenceTactic => Object.hasOwn(DEFENCE_BEATS, id);
/**
 * What this tactic is good against. Each kind has its own table, but the edge is the same
 * TACTIC_EDGE both ways.
 */
const edgeText = (id: AttackTactic | DefenceTactic): string => {
  const beaten = isDefence(id) ? DEFENCE_BEATS[id] : WAR_TACTIC_BEATS[id];
  return t('war.tac.edge', { n: percent(TACTIC_EDGE), tac: t(`war.tac.${beaten}`) });
};

/**
 * Both tables run from winner to loser, so finding the winner means searching backwards. If
 * WAR_TACTIC_BEATS maps attack A to defence D, beaterOf(D) gives A. A tactic that nothing beats
 * gives undefined.
 */
const beaterOf = (id: AttackTactic | DefenceTactic): string | undefined =>
  isDefence(id) ? counterOf(id) : DEFENCE_TACTICS.find((defence) => DEFENCE_BEATS[defence] === id);

/** What would have beaten the others' tactic, and what that is worth. */
export const betterWords = (theirs: AttackTactic | DefenceTactic): Words =>
  said('war.tac.beats', {
    tac: said(`war.tac.${beaterOf(theirs)}`),
    foe: said(`war.tac.${theirs}`),
    n: percent(TACTIC_EDGE),
  });

/** What beats it, and brings the others as much. */
const riskText = (id: AttackTactic | DefenceTactic): string => {
  // With no beater there is no risk to name, and the empty text adds nothing to the button.
  const strong = beaterOf(id);
  return strong ? t('war.tac.risk', { tac: t(`war.tac.${strong}`) }) : '';
};

/**
 * The lord's standing tactics, one for each side. They light a button only while nothing has been
 * chosen for the march itself.
 */
interface TacticDefaults {
  readonly att: string;
  readonly def: string;
}

/** Buttons that choose the tactic of a march, or with the key `def` the one for all to come; `at`: the attribute of their action. */
export function tacticPicker(
  side: 'att' | 'def',
  current: string | undefined,
  key: string,
  defaults?: TacticDefaults,
  scouted?: readonly [tactic: string, at: number],
  now = Date.now(),
  at = 'act',
  /** Stands above them. */
  words = '',
): string {
  // A choice for this march goes before the standing one. With neither, no button is lit.
  const chosen = current ?? defaults?.[side];
  const counter = side === 'att' && scouted ? counterOf(scouted[0]) : undefined;
  const buttons = (side === 'att' ? ATTACK_TACTICS : DEFENCE_TACTICS).map((id) => {
    // Holds the scouted pair on the one button that beats what the scout saw, and a falsy value on
    // the others. For a defender counter is undefined, so no button matches.
    const seen = id === counter && scouted;
    const tip = seen
      ? ` ${t('war.tac.scoutT', { ago: agoText(now - scouted[1]), tac: t(`war.tac.${scouted[0]}`), n: percent(TACTIC_EDGE) })}`
      : '';
    // Two payloads: a standing choice sends side|id and uses data-act whatever `at` says, while a
    // march sends key|side|id, so that the choice reaches the right one.
    const action =
      key === 'def'
        ? `data-act="tacticDef" data-v="${side}|${id}"`
        : `data-${at}="tactic" data-v="${key}|${side}|${id}"`;
    // The scout's finding is joined on before escaping, because both end up inside the title
    // attribute.
    const title = esc(t(`war.tac.${id}T`) + tip);
    // Nobody knows what the others will choose: he reads what each choice is good for.
    const good = key === 'def' ? '' : changeNote(edgeText(id)) + changeNote(seen ? t('war.tac.seen') : riskText(id));
    return `<button class="btn sm${id === chosen ? ' on' : ''}" ${action} title="${title}">${seen ? '🔭 ' : ''}${tacticLabel(id)}${good}</button>`;
  });
  // What he has chosen against one raid doesn't count for the next.
  const line = current ? 'war.tac.guess' : 'war.tac.guessNew';
  // Only a defence against one particular raid gets the line about guessing; otherwise the
  // caller's words stand here, and empty ones leave no tag behind.
  const above = side === 'def' && key !== 'def' ? t(line) : words;
  const guess = above && `<small>${above}</small>`;
  return `<span class="wtac">${guess}${buttons.join('')}</span>`;
}

const inLine = (title: string, note: string): string => `<b>${title}</b> <span class="muted">${note}</span>`;
const above = (title: string, note: string): string => cxHead(title, `<small>${note}</small>`);

/**
 * `gold` is what each move costs. With the key of a raid they are for that one alone; on its card the title stands in line with
 * the text.
 */
export function defenceMovesPicker({ slots, def }: NonNullable<ReportList['mv']>, gold = 0, raid = ''): string {
  // Both heads take a title and a note, so the code below need not know which layout it fills.
  const head = raid ? inLine : above;
  // Without a slot there is nothing to choose, so the note stands alone without buttons.
  if (!slots) return head(t('war.mv.def'), movesLocked());
  // null means the moves are chosen automatically, while an empty list means the lord wants none.
  // The two must stay distinct, as they light different buttons.
  const auto = def === null;
  // In automatic mode the default moves that fit the slots are lit too: with 2 slots, the first
  // two of DEFAULT_MOVES.
  const list: readonly string[] = def ?? DEFAULT_MOVES.slice(0, slots);
  // The payload is raid|value|slots|list, so a click carries the state the button was drawn from.
  // With no raid, 2 slots and moves a and b, clicking c sends "|c|2|a,b".
  const button = (value: string, text: string, on: boolean, title: string): string =>
    `<button class="btn sm${on ? ' on' : ''}" data-act="movesDef" data-v="${raid}|${value}|${slots}|${list.join()}" title="${esc(title)}">${text}</button>`;
  const moves = DEFENCE_MOVES.map((id) =>
    button(id, `${WAR_MOVES[id]?.icon ?? ''} ${t(`war.mv.${id}`)}`, list.includes(id), moveTip(id)),
  );
  // "Off" is lit only for an empty list of his own, never in automatic mode.
  const modes =
    button('auto', t('war.mv.auto'), auto, t('war.mv.autoT')) +
    button('off', t('war.mv.off'), !auto && !list.length, t('war.mv.offT'));
  // A price of 0 leaves the note out, and automatic mode words the price differently.
  const pays = gold ? ` · ${t(auto ? 'war.mv.autoPay' : 'war.mv.pay', { gold: fmtNum(gold) })}` : '';
  const title = head(t('war.mv.def'), t('war.mv.slots', { n: list.length, max: slots }) + pays);
  return `${title}<div class="wparts">${modes}</div><div class="wparts">${moves.join('')}</div>`;
}

// The calendar

interface CalendarRow {
  readonly icon: string;
  /**
   * Stem of the text keys: war.cal.<key> is the name, and the same with a T added is the hover
   * text.
   */
  readonly key: string;
  /**
   * Start in milliseconds; the event is on from this very moment.
   */
  readonly from: number;
  /**
   * End in milliseconds, no longer part of the event.
   */
  readonly to: number;
  /**
   * Numbers for the hover text. They are spread after the hours, so they win if a name occurs
   * twice.
   */
  readonly tip?: Readonly<Record<string, number>>;
  /**
   * Action of the button that leads to the event; without it the row never has a button.
   */
  readonly act?: string;
  /**
   * Shows the hours alone, since a weekday would say nothing about an event of every day.
   */
  readonly daily?: boolean;
}

/**
 * For a window from 18:00 to 19:00, 18:30 reads as running with 30 minutes left, and 19:00 sharp
 * no longer does. Outside the window the text counts down to `from`, so callers must pass a window
 * that is not yet over.
 */
function whenText({ from, to, daily }: CalendarRow, now: number): string {
  if (now >= from && now < to) return `<span class="good">${t('war.cal.on', { time: durationText(to - now) })}</span>`;
  const left = durationText(from - now);
  if (daily) return t('war.cal.daily', { time: `${clockText(from)}–${clockText(to)}`, left });
  return t('war.cal.at', { time: `${t(`war.cal.d${new Date(from).getDay()}`)} ${clockText(from)}`, left });
}

export function warCalendarHtml(now: number): string {
  // Only the start is looked up for this event; its row ends after rnightSpan plus one more
  // RNIGHT_WAVE_GAP.
  const night = nextRnightStart(now);
  const rows: CalendarRow[] = [
    {
      icon: '⚔️',
      key: 'hour',
      ...raidHourWindow(now),
      tip: { n: percent(RAID_HOUR_MUL - 1) },
      act: 'rivals',
      daily: true,
    },
    { icon: '⛰️', key: 'hills', ...hillDayWindow(now), act: 'calHills' },
    { icon: '🏯', key: 'keep', ...keepWarWindow(now), act: 'evKeep' },
    { icon: '🏳️', key: 'field', ...fieldBattleWindow(now), tip: { n: FIELD_SIDE }, act: 'evAlly' },
    { icon: '🌑', key: 'rnight', from: night, to: night + rnightSpan() + RNIGHT_WAVE_GAP, tip: { n: RNIGHT_WAVES } },
  ];
  const lines = rows.map((row) => {
    const { icon, key, from, to, tip, act } = row;
    // The same test as in whenText, so the button and the "running" text appear and vanish
    // together.
    const go =
      act && now >= from && now < to ? `<button class="btn sm gold" data-act="${act}">${t('war.cal.go')}</button>` : '';
    const about = `title="${esc(capital(t(`war.cal.${key}T`, { ...hoursText(row), ...tip })))}"`;
    return cxLine(icon, t(`war.cal.${key}`), whenText(row, now), go, '', about);
  });
  return cxHead(t('war.cal.title')) + cxLines(lines);
}

// The plan

function tacticsHtml({ tac }: ReportList): string {
  if (!tac) return '';
  // The key `def` makes these buttons set the standing tactics. They are passed as the current
  // choice, so no defaults are needed.
  const row = (key: string, side: 'att' | 'def'): string =>
    `<div>${t(key)} ${tacticPicker(side, tac[side], 'def')}</div>`;
  const hint = esc(t('war.tac.hint', { n: percent(TACTIC_EDGE) }));
  return `${cxHead(t('war.tac.def'))}<div title="${hint}">${muted(t('war.tac.defT'))}${row('war.tac.att', 'att')}${row('war.tac.defn', 'def')}</div>`;
}

function wallHtml({ wall = [] }: ReportList, now: number): string {
  // An empty wall text gives way to a muted note, so the heading never stands over nothing.
  const flags = spoilsWallHtml(wall, now) || muted(t('rev.wallNone'));
  return `${cxHead(t('rev.wall'))}<div title="${esc(spoilsRules())}">${flags}</div>`;
}

/** The lord's arch-enemy and the battles won against him. */
export function nemesisHtml({ nem, sd = 0, list }: ReportList): string {
  const showdowns = t('rev.sd', { n: sd });
  // Without an arch-enemy the count of showdowns can still stand alone, but a count of 0 shows
  // nothing.
  if (!nem) return sd > 0 ? `<div class="muted">${showdowns}</div>` : '';
  const text = t('rev.nem', { name: `<b>${esc(nem.name)}</b>`, n: nem.n });
  // The arch-enemy's record is not asked for a face; it comes from the first listed report whose
  // foe bears the same name. The raw names are compared, and escaping happens only for display.
  const face = lordHtml(list.find(({ foe }) => foe === nem.name)?.face);
  return `<div class="nemesis" title="${esc(t('rev.nemT', { n: SHOWDOWN_FAME, days: NEMESIS_MS / DAY_MS }))}">${face}<span>⚔️ ${text}${sd > 0 ? ` <small>${showdowns}</small>` : ''}</span></div>`;
}

/** The plan above the reports of the classic layout. */
export function warHeadHtml(data: ReportList, now: number, gold = 0): string {
  // Reports without move data leave the whole block out, which differs from having 0 slots, where
  // the locked note is shown.
  const moves = data.mv ? `<div>${defenceMovesPicker(data.mv, gold)}</div>` : '';
  return nemesisHtml(data) + wallHtml(data, now) + tacticsHtml(data) + moves + warCalendarHtml(now);
}

export function warPlanHtml(data: ReportList | null, now: number, gold = 0): string {
  // Title and way back are built before the data is checked, so a failed load still shows both
  // around the error.
  const head = `<h2>${t('war.plan.title')} ${cxInfoButton(cxDescState.on, t('ui.sel.descShow'))}</h2>`;
  const back = `<div class="acts"><button class="btn" data-act="reports" data-back>${t('war.plan.back')}</button></div>`;
  if (!data) return `${head}<div class="bad">${t('war.rep.err')}</div>${back}`;
  // The left column. Rules that the classic layout keeps in hover texts are written out here as
  // descriptions beside their parts.
  const left = [
    tacticsHtml(data) + cxDesc(t('war.tac.hint', { n: percent(TACTIC_EDGE) })),
    data.mv ? `<div>${defenceMovesPicker(data.mv, gold)}</div>${cxDesc(t('war.mv.defT', { mins: MOVE_MINUTES }))}` : '',
    wallHtml(data, now) + cxDesc(spoilsRules()),
  ];
  return `${head}<div class="cx2"><div>${left.join('')}</div><div>${warCalendarHtml(now)}</div></div>${back}`;
}
