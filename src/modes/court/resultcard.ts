/*
 * Builds the result card of a battle as an HTML string, without touching the page. resultHtml
 * first asks whether there is an outcome: without one it offers a retry beside the error or the
 * waiting text, with one it joins stars, gold, gains, spoils and losses. endedWell reads the same
 * outcome from the viewer's side and so picks the card's class and the way home. Buttons carry
 * only a data-a name, so whoever shows the card must handle their clicks.
 */
import { esc } from '../../core/esc';
import { fmtNum, t } from '../../core/i18n';
import { ratingText } from '../../windows/kit/labels';
import type { BattleOutcome, CourtBattle } from './battle';

/** What a siege has brought, or why nobody knows. */

const list = (names: readonly string[]): string => names.join(', ');
/**
 * `stars` must lie between 0 and 3, since repeat throws on a negative count.
 */
export const starsHtml = (stars: number): string =>
  `<span class="kkvstars" aria-label="${stars}/3">${'★'.repeat(stars)}${'<i>★</i>'.repeat(3 - stars)}</span>`;

/** They come one after the other. */
const wonStars = (stars: number): string =>
  `<div class="kkvwon" aria-label="${stars}/3">${[1, 2, 3].map((n) => `<span${n > stars ? ' class="off"' : ''}>★</span>`).join('')}</div>`;

/** Minutes and seconds. */
export function clock(seconds: number): string {
  // Rounded up before it is split, so that 59.2 becomes 60 and shows as 1:00, not as 0:60. A
  // negative time shows as 0:00.
  const all = Math.max(0, Math.ceil(seconds));
  return `${Math.floor(all / 60)}:${String(all % 60).padStart(2, '0')}`;
}

function gains({ pct, t: time, loot, rating }: BattleOutcome): string {
  const chips = [esc(t('kk.ui.pct', { n: Math.round(pct * 100) })), `⏱ ${clock(time)}`];
  if (loot?.chest) chips.push(`🎁 ${esc(t('kk.v.chest'))}`);
  if (loot?.crystal) chips.push(`💎 ${esc(t('kk.v.crystal'))}`);
  // A rating of 0 is still shown; only a missing one is left out.
  if (rating !== undefined) chips.push(`🏆 ${ratingText(rating)}`);
  return chips.map((chip) => `<span>${chip}</span>`).join('');
}

/** The besieged lord may have heroes of the same names. */
function losses({ fallen, back, eng, hurtM, fixM, guards, note, rating }: BattleOutcome, ours = false): string {
  // The lines stay plain text with raw names until the end, where each is escaped once as a whole.
  const lines: string[] = [];
  if (fallen.length && hurtM) lines.push(t('kk.v.fallenFor', { list: list(fallen), m: hurtM }));
  else if (fallen.length) lines.push(t(ours ? 'kk.v.theirFallen' : 'kk.v.fallen', { list: list(fallen) }));
  // In earnest, and not as a trial or a recording.
  else if (rating !== undefined) lines.push(t('kk.v.unhurt'));
  if (back.length) lines.push(t(ours ? 'kk.v.theirBacked' : 'kk.v.backed', { list: list(back) }));
  if (eng.length && fixM) lines.push(t('kk.v.engFix', { list: list(eng), m: fixM }));
  else if (eng.length) lines.push(t('kk.v.engDown', { list: list(eng) }));
  if (guards) lines.push(t('kk.v.guards', { n: guards }));
  if (note) lines.push(note);
  return lines.map((line) => `<p>${esc(line)}</p>`).join('');
}

/** How much of what could be taken. */
function spoilsHtml(gold: number, { pot }: CourtBattle['cfg']): string {
  if (!pot || gold <= 0) return '';
  const most = Math.min(pot.open, pot.max);
  // From 99 percent on it counts as all: with 1000 to be had, 990 is enough.
  const all = gold >= Math.floor(0.99 * most);
  const text = all ? t('kk.v.tookAll') : t('kk.v.tookPart', { gold: fmtNum(gold), max: fmtNum(most) });
  return `<p class="good">${esc(text)}</p>`;
}

/** For the lord who looks at it: what the attackers gain, the besieged loses. */
export const endedWell = ({ outcome, cfg }: CourtBattle): boolean =>
  Boolean(outcome?.stars || outcome?.loot?.gold) !== Boolean(cfg.ours);

export function resultHtml(battle: CourtBattle): string {
  const { outcome, outErr, asking, cfg } = battle;
  /** It leads back to where he came from; there he finds his next target, too. */
  const way = cfg.replay || cfg.trial ? 'kk.v.home' : endedWell(battle) ? 'result.raid.next' : 'kk.v.court';
  // A besieged lord who has lost is sent to mend, whatever `way` says.
  const home = (icon: string, kind = ''): string =>
    `<button class="btn ${kind}" data-a="home">${icon} ${esc(t(cfg.ours && !endedWell(battle) ? 'result.mend' : way))}</button>`;
  if (!outcome) {
    const retry = `<button class="btn gold" data-a="retry"${asking ? ' disabled' : ''}>↻</button>`;
    const text = asking ? t('kk.v.wait') : outErr;
    return `<div class="kkvres panel"><h2>⚠️</h2><p>${esc(text)}</p><div class="kkvbtns">${retry}${home('🏙️')}</div></div>`;
  }
  const { stars, loot } = outcome;
  // Gold without a star gets a title of its own, though endedWell counts it as a success for the
  // attacker.
  const plundered = !stars && Boolean(loot?.gold);
  // A recording is watched by either side.
  const title = cfg.replay ? cfg.title : t(stars ? 'kk.v.win' : plundered ? 'kk.v.plunder' : 'kk.v.lose');
  const again = `<button class="btn" data-a="again">🔁 ${esc(t(cfg.trial ? 'kk.v.again' : 'kk.v.rewatch'))}</button>`;
  const foe = cfg.replay ? '' : `<small>${esc(cfg.title)}</small>`;
  const gold = loot?.gold ? `<div class="kkvgold">💰 ${cfg.ours ? '−' : ''}${fmtNum(loot.gold)}</div>` : '';
  return `<div class="kkvres kkvend panel ${endedWell(battle) ? 'won' : 'lost'}"><h2>${esc(title)}</h2>${foe}
    ${wonStars(stars)}${gold}<div class="kkvsum">${gains(outcome)}</div>${spoilsHtml(loot?.gold ?? 0, cfg)}${losses(outcome, cfg.ours)}
    <div class="kkvbtns">${again}${home('🏯', 'gold')}</div></div>`;
}
