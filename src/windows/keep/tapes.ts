/*
 * Builds the HTML for a foldable section of recorded keep fights. tapesHtml is the entry: it reads
 * the panel's tapes, wars and fold flag, and adds the whole wars above the single waves. Nothing
 * is kept here, so each call renders what the panel holds at that moment. The buttons carry only
 * an action name and a value; what a press does is decided elsewhere.
 */
import { esc } from '../../core/esc';
import { t } from '../../core/i18n';
import { DAY_MS } from '../../core/spans';
import { KEEP_IDS, KEEP_TAPES_MS, keepName } from '../../core/tables/keep';
import { keepDateText, pvpDateText } from '../../core/timefmt';
import type { KeepTapeEntry, KeepWarEntry } from '../../net/records/keep';
import { cxHead } from '../kit/kit';
import { muted } from '../pvp/pieces';
import { armyLabel, keepZoneName } from './keeplabels';
import type { KeepWarPanel } from './panel';
import { button, tagText } from './pieces';

/** Waves in which the lord took part, and whole wars, to be seen again. */

function resultHtml({ s, end, won }: KeepTapeEntry, now: number): string {
  // Tested before the outcome, so a tape whose end is still ahead shows as live even if its result
  // is already in the record.
  if (end > now) return `<b class="bad">🔴 ${t('keep.ui.tapeLive')}</b>`;
  if (won === undefined) return '';
  // `won` tells how side 0 fared, so it is turned round for the other side: with s = 1 and won =
  // false, false === false holds and the row reads as a victory.
  return won === (s === 0)
    ? `<span class="good">✅ ${t('keep.ui.tapeWon')}</span>`
    : `<span class="bad">❌ ${t('keep.ui.tapeLost')}</span>`;
}

function tapeRow(war: KeepWarPanel, tape: KeepTapeEntry): string {
  const { id, keep, zone, s, at, a, b } = tape;
  const sides = `${keepDateText(at)} · ${side(a)} ⚔️ ${side(b)}`;
  const text = `${s ? '🛡️' : '⚔️'} <b>${keepName(keep)}</b> · ${keepZoneName(keep, zone)} ${resultHtml(tape, war.now())}`;
  const watch = button(war, 'kwatch', id, `👁️ ${t('keep.ui.watch')}`, { cls: 'red' });
  return `<div class="kp-row kp-tape"><span>${text}<br><small class="muted">${sides}</small></span>${watch}</div>`;
}

const side = (army: string): string => esc(armyLabel(army));

function warRows(war: KeepWarPanel, { week, owners, took, from }: KeepWarEntry): string {
  const rows = KEEP_IDS.map((keep) => {
    const changed = took[keep] ? ` <small class="goldc">${t('keep.ui.took')}</small>` : '';
    const text = `🏰 <b>${keepName(keep)}</b> · ${tagText(owners[keep]?.tag)}${changed} <small class="muted">${pvpDateText(from)}</small>`;
    // Week and keep together name one recording, since each war gives a row for every keep.
    const watch = button(war, 'kfull', `${week}|${keep}`, `🎞️ ${t('keep.ui.fullWatch')}`, { cls: 'red' });
    return `<div class="kp-row"><span>${text}</span>${watch}</div>`;
  });
  return rows.join('');
}

function warsHtml(war: KeepWarPanel): string {
  const { wars } = war;
  if (!war.doors.onReplay || !wars?.length) return '';
  const rows = wars.map((one) => warRows(war, one));
  return `<h4>🎞️ ${t('keep.ui.full')}</h4><div class="wnote muted">${t('keep.ui.fullHint')}</div>${rows.join('')}`;
}

export function tapesHtml(war: KeepWarPanel): string {
  const { tapes, tapesOn } = war;
  const fold = button(war, 'ktapes', 0, t(tapesOn ? 'keep.ui.tapesHide' : 'keep.ui.tapesShow'));
  const head = cxHead(`📼 ${t('keep.ui.tapes')}`, fold);
  if (!tapesOn) return head;
  const hint = `<div class="wnote muted">${t('keep.ui.tapesHint', { n: KEEP_TAPES_MS / DAY_MS })}</div>`;
  // Undefined means still loading, and whole wars needn't wait for it; an empty array passes this
  // line and gets the "none" text below.
  if (!tapes) return head + warsHtml(war) + hint + muted(t('ally.loading'));
  const list = tapes.length
    ? tapes.map((tape) => tapeRow(war, tape)).join('')
    : muted(t('keep.ui.tapesNone', { n: KEEP_TAPES_MS / DAY_MS }));
  return head + warsHtml(war) + hint + list;
}
