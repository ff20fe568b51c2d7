/*
 * Shows the two pages about sieges between lords: attackHtml for finding and attacking a rival,
 * rankHtml for the league, its rewards and the ranking. On the attack page the team line is worked
 * out once, and its ids and its reason against going feed the search or the rival found, while its
 * markup stands below them. Rivals, runs and ranks come from net records; their names are escaped
 * and many of their figures pass through Number before they enter the markup. While info hasn't
 * arrived, the ranking shows only an hourglass, and the attack page can still search.
 */
import { dayKey, dayTime } from '../../../core/calendar';
import { esc } from '../../../core/esc';
import { inWords, t } from '../../../core/i18n';
import { DAY_MINUTES, DAY_MS, HOUR_MS, WEEK_MS } from '../../../core/spans';
import { SIEGE_PLAN_SECONDS, SIEGE_TIME } from '../../../core/tables/courtgrid';
import { agoText, durationText, fmtLeft } from '../../../core/timefmt';
import type { City } from '../../../core/types/city';
import type { Court } from '../../../core/types/court';
import {
  COURT_LEAGUES,
  COURT_PERIOD_MS,
  COURT_RATING,
  incomePerMinute,
  SIEGE_HURT_MS,
  siegeLoot,
} from '../../../game/court/court';
import { PRIZED_SIEGERS, topRewardGems } from '../../../game/online/gems';
import type { CourtFind, CourtInfo, CourtRun } from '../../../net/records/court';
import { cxDesc, cxHead, cxLine, cxLines, cxRankLine } from '../../../windows/kit/kit';
import { missedText } from '../../../windows/kit/missed';
import { type Plan, planColour, planHtml } from '../../../windows/kit/plancard';
import type { CourtDesigner } from './designer';
import { unsavedHtml } from './layouttab';
import { goldText, key, levelText, para, row, warning } from './pieces';
import { type TeamLine, teamLine } from './teamtabs';
import { starsHtml } from './trialtab';

/** Sieges of other lords' stones, and what they are worth. */

const leagueOf = (lg: number) => COURT_LEAGUES[lg] ?? COURT_LEAGUES[0];

function leagueLabel(lg: number): string {
  const { id, icon } = leagueOf(lg);
  return `${icon} ${t(`kk.lg.${id}`)}`;
}

const reloadKey = (): string => key('reload', '', '↻');

/**
 * The stars are forced into 0 to 3 whole ones: 2.7 gives 2, 5 gives 3, and what isn't a number
 * gives 0.
 */
const spoilsHtml = (stars: number, gold: number): string =>
  `${starsHtml(Math.min(3, Math.max(0, Math.trunc(Number(stars)) || 0)))} · 💰${goldText(gold)}`;

/** The stars are the attacker's: whoever was besieged reads whether his court held, and what it has cost him. */
function lossHtml(stars: number, gold: number): string {
  // A single star of the attacker means that the court fell.
  const [tone, end] = stars > 0 ? ['bad', 'kk.net.fell'] : ['good', 'kk.net.held'];
  return `<span class="${tone}">${t(end)}${gold > 0 ? ` · −${goldText(gold)} 💰` : ''}</span>`;
}

export function runHtml(run: CourtRun, now: number): string {
  // atk tells whether the reader was the attacker. It decides whose name is shown, whether spoils
  // or losses are read, and the sign in front.
  const { atk, defName, attName, bot, sg, stars, gold, d, at, rev } = run;
  const name = `${esc(atk ? defName : attName)}${bot ? ' 🏴' : ''}${sg ? ` <span title="${esc(t('kk.net.sg'))}">📯</span>` : ''}`;
  // A rating change of 0 is left out. The sign is set by hand, so the amount itself has to be
  // without one: -12 becomes −12 with the longer dash.
  const rating = d ? ` · 🏆${d > 0 ? '+' : '−'}${Math.abs(Number(d))}` : '';
  const note = `${atk ? spoilsHtml(stars, gold) : lossHtml(stars, gold)}${rating} · ${agoText(now - at)}`;
  const watch = key('watch', Number(run.id), '▶', { title: t('kk.net.watch') });
  // The key carries the attacker of this run, the one to be paid back.
  const revenge = rev ? key('rev', Number(run.att), `🔥 ${t('kk.net.rev')}`, { cls: 'red' }) : '';
  return cxLine(atk ? '⚔' : '🛡', name, note, `${watch}${revenge}`);
}

// Attack

const priceText = (gold: number): string => (gold ? ` · 💰${goldText(gold)}` : '');
/**
 * An empty text means he can pay, so the result can serve directly as the reason for a grey key.
 */
const poorText = ({ treasury }: City, price: number) => (treasury < price ? t('kk.net.err.gold') : '');

/**
 * Nobody can foretell how well he will lead them: only how they fare by the AI's plan. Who has gone hunting since is replaced
 * by his equal, so that holds until their lord chooses others, or fewer can go.
 */
function oddsOf(
  { trial, foe: { est } }: CourtFind,
  { ids, full }: TeamLine,
  { tm }: Court,
): Pick<Plan, 'odds' | 'fall' | 'wait' | 'notes'> {
  // Compared as text, so order counts as well: the same values in another order are no longer the
  // team that was tried.
  const same = JSON.stringify(trial?.tm) === JSON.stringify(tm);
  // The odds are held back if there was no trial, if the team was changed since, or if fewer can
  // go than were tried and the team isn't full.
  if (!trial || !same || (ids.length < trial.squad.length && !full)) return { wait: t('plan.lead') };
  const { odds, fall, drained = 0 } = trial;
  // The chance is that of a star, and says nothing of the gold where it is low.
  const gold = odds < 2 ? Math.min(est.st, siegeLoot(Math.floor(est.open * drained))) : 0;
  // Less than one gold would be printed as 0, so it isn't mentioned.
  const brings = gold >= 1 ? t('kk.net.drains', { gold: goldText(gold) }) : '';
  return { odds, fall, notes: [brings, t('kk.net.trial')] };
}

const SIEGE_MINUTES = { plan: SIEGE_PLAN_SECONDS / 60, fight: SIEGE_TIME / 60 } as const;

/** What can be taken there. */
function spoilsText({ foe: { bot, est } }: CourtFind, now: number) {
  // An empty stock is told in words. For bandits the time until the end of the day is added.
  if (est.st > 0) return t('kk.net.est', { open: goldText(est.open), gold: goldText(est.st) });
  return bot ? t('kk.net.bareBandits', { t: fmtLeft(dayTime(dayKey(now), DAY_MINUTES) - now) }) : t('kk.net.bare');
}

/** The scouts' report on a rival holds for a while; who has read it for longer looks again. */
function againKey({ found, info, busy }: CourtDesigner, no: string): string {
  // For a rival found by way of revenge, the run he attacked in is looked up by name. If it is no
  // longer among the runs, the plain search takes over.
  const wrong = found?.foe.rev && info?.runs.find(({ rev, attName }) => rev && attName === found.foe.name);
  if (wrong) return key('rev', Number(wrong.att), `🔥 ${t('kk.net.rev')}`, { cls: 'red', dis: busy });
  // The cost is given as 0 because looking again after the report has run out takes no gold.
  return key('find', '', `🔍 ${t('kk.net.find')}`, { cls: 'gold', dis: busy || no, cost: 0 });
}

function foundHtml(designer: CourtDesigner, found: CourtFind, city: City, court: Court, squad: TeamLine): string {
  const { host, busy, info } = designer;
  const { foe, next, until } = found;
  const { ids, no } = squad;
  // Read once, so that the report, the shield and the period are measured from the same moment.
  const now = host.now();
  const late = until <= now;
  // Attacking bandits doesn't cost the shield, so its warning is limited to other lords.
  const shield = foe.bot ? 0 : host.shield() - now;
  // In seconds, like the lengths of plan and fight it is compared with below. Without info it is
  // infinite, and the note about the period's end stays away.
  const period = ((info?.perEnd ?? Number.POSITIVE_INFINITY) - now) / 1000;
  const sign = foe.bot ? '🏴' : foe.rev ? '🔥' : '🪨';
  const rating = foe.bot ? '' : ` · 🏆${Number(foe.r)}`;
  const left = late ? '' : ` · ⏳ ${fmtLeft(until - now)}`;
  // The notes are taken out first, because the spread of the rest would not merge two lists.
  const { notes = [], ...end } = oddsOf(found, squad, court);
  // A report that has run out outweighs the team's own reason. The time a hero would miss covers
  // plan, fight and the recovery after it, all in milliseconds.
  const plan = planHtml({
    n: ids.length,
    no: late ? t('kk.net.err.late') : no,
    ...end,
    notes: [
      ...notes,
      spoilsText(found, now),
      period < SIEGE_PLAN_SECONDS + SIEGE_TIME ? t('kk.net.period', { t: fmtLeft(1000 * period) }) : '',
      shield > 0 ? `🛡️ ${t('war.map.dropAsk', { time: durationText(shield) })}` : '',
      missedText(city, ids, now, 1000 * (SIEGE_PLAN_SECONDS + SIEGE_TIME) + SIEGE_HURT_MS),
      `${t('kk.net.scoutHint', { ...SIEGE_MINUTES, hurt: durationText(SIEGE_HURT_MS) })} ${t('plan.leave')}`,
    ].filter(Boolean),
  });
  // These keys replace the usual ones once the report has run out, so an old report offers no
  // attack.
  const again = row(againKey(designer, no), key('kcancel', '', '✕'));
  const keys = row(
    key('kgo', '', `⚔ ${t('kk.net.attack')}`, { cls: planColour(end), dis: no }),
    key('find', 'next', `⏭ ${t('kk.net.next')}${priceText(next)}`, { dis: busy || poorText(city, next), cost: next }),
    key('kcancel', '', '✕'),
  );
  return `<div class="kkdraft"><div class="kkrow"><b>${sign} ${esc(foe.name)}</b><span class="muted">${levelText(Number(foe.lv))}${rating}${left}</span></div>${plan}${late ? again : keys}</div>`;
}

function searchHtml({ info, busy, due }: CourtDesigner, city: City, { no }: TeamLine): string {
  // The price follows the lord's income but doesn't fall below due. With search at 10, an income
  // of 7.26 a minute and due at 50 it is 73; with due at 100 it is 100. Without info due alone
  // counts.
  const price = Math.max(due, Math.round((info?.search ?? 0) * incomePerMinute(city)));
  const label = `${busy ? '⏳' : '🔍'} ${t('kk.net.find')}${priceText(price)}`;
  // A team that can't go is named before a lack of gold.
  const block = no || poorText(city, price);
  const find = key('find', '', label, { cls: 'gold', dis: busy || block, cost: price });
  return `${row(find)}${para(t('kk.net.hint'))}`;
}

function ratingHtml(info: CourtInfo | null): string {
  if (!info) return cxHead('⏳', reloadKey());
  const { lg, r, w, l, dw, dl } = info;
  return `${cxHead(`${leagueOf(lg).icon} ${Number(r)}`, reloadKey())}${para(t('kk.net.wl', { w, l, dw, dl }))}`;
}

export function attackHtml(designer: CourtDesigner, city: City, court: Court): string {
  const { info, found, host } = designer;
  // Ends the page only if info is there and says off; missing info isn't taken for that.
  if (info && !info.on) return warning(t('kk.net.err.off'));
  const squad = teamLine(designer, city, court);
  const now = host.now();
  const rival = found ? foundHtml(designer, found, city, court, squad) : searchHtml(designer, city, squad);
  const runs = info?.runs.length
    ? `${cxHead(t('kk.net.runs'))}${cxLines(info.runs.map((run) => runHtml(run, now)))}`
    : '';
  return `${unsavedHtml(designer.plan, city, court)}${rival}${squad.html}${ratingHtml(info)}${runs}`;
}

// Ranking

const BOARD = 20;

function leftText(ms: number) {
  // Below two days the finer countdown is used. 50 hours are shown as 2 days and 2 hours.
  if (ms < 2 * DAY_MS) return fmtLeft(ms);
  return t('kk.rank.dh', { d: Math.floor(ms / DAY_MS), h: Math.floor((ms % DAY_MS) / HOUR_MS) });
}

function ladderHtml({ lg, cuts }: CourtInfo, city: City): string {
  const steps = COURT_LEAGUES.map(({ id, icon, color, min, mins }, i) => {
    // The lowest league has no threshold. For the others the current cut counts, or else the fixed
    // minimum if none was sent.
    const from = i > 0 ? `🏆${Number(cuts[i] ?? min)}+` : '';
    const pay = `💰 ~${goldText(Math.round(mins * incomePerMinute(city)))}`;
    return cxLine(icon, `<span style="color:${color}">${t(`kk.lg.${id}`)}</span>`, from, pay, i === lg ? 'on' : '');
  });
  return `${cxHead(t('kk.rank.ladder'))}${cxLines(steps)}`;
}

function boardHtml({ top, rank }: CourtInfo): string {
  if (top.length === 0) return para(t('kk.rank.empty'));
  const rows = top.map(({ lg, tag, name, w, l, dw, dl, r }, i) => {
    const lord = `${leagueOf(lg).icon} ${tag ? `[${esc(tag)}] ` : ''}${esc(name)}`;
    // Wins and losses each add up attack and defence: 12 and 3 against 4 and 1 reads 15–5. Number
    // has to come before the plus, as two texts would be joined to 123.
    const score = `${Number(w) + Number(dw)}–${Number(l) + Number(dl)}${i < PRIZED_SIEGERS ? ' · 💎' : ''}`;
    // Ranks start at 1 and the index at 0, hence the shift when the lord's own row is marked.
    return cxRankLine(i, lord, score, `${Number(r)}`, i + 1 === rank);
  });
  return cxLines(rows);
}

export function rankHtml({ info, host }: CourtDesigner, city: City): string {
  if (!info) return '⏳';
  const { lg, r, rank, per, perEnd, last } = info;
  const place = rank ? t('kk.rank.me', { n: rank }) : t('kk.rank.none');
  const title = `<span style="color:${leagueOf(lg).color}">${leagueLabel(lg)} · ${Number(r)}</span>`;
  // The last period is mentioned only if there was one, and his place in it only if he had one.
  const before = last
    ? ` · ${t('kk.rank.last', { lg: leagueLabel(last.lg) })}${last.rk ? ` · ${t('kk.rank.me', { n: last.rk })}` : ''}`
    : '';
  // A period that is already over shows no time left rather than a negative one.
  const left = t('kk.rank.left', { n: per, t: leftText(Math.max(0, perEnd - host.now())) });
  const gems = { n: PRIZED_SIEGERS, a: topRewardGems(1), b: topRewardGems(3), c: topRewardGems(10) };
  // BOARD stands only in the heading; the number of rows is that of the list received.
  return `${cxHead(title, reloadKey())}${para(place, '')}${para(`${left}${before}`)}${ladderHtml(info, city)}${para(t('kk.rank.top', gems))}${cxHead(t('kk.rank.board', { n: BOARD }))}${boardHtml(info)}${cxDesc(t('kk.rank.hint', { w: inWords(COURT_PERIOD_MS / WEEK_MS), r: COURT_RATING }))}`;
}
