import { esc } from '../../core/esc';
import { t } from '../../core/i18n';
import { MINUTE_MS } from '../../core/spans';
import { durationText } from '../../core/timefmt';
import { HOSTILE_HURRY_FLOOR_MS } from '../../game/online/gems';
import type { WarMarch } from '../../net/records/war';
import { hurryButton, ownMarch } from '../../windows/war/war';
import type { WorldMapWindow } from './window';

/** The player's parties as rows of a card: where they go, and when they are there. */

interface ArmyRow {
  readonly icon: string;
  readonly status: string;
  readonly buttons?: string;
}

const recallButton = (id: number, text: string, title = ''): string =>
  `<button class="btn sm" data-w="recall" data-v="${id}"${title && ` title="${title}"`}>↩️${text && ` ${text}`}</button>`;

/** Parties of allies that stand in the player's city or come to it. */
function guestRow({ id, state, arrive }: WarMarch, now: number): ArmyRow {
  const status = state === 'station' ? t('world.army.guest') : `🐎 ${durationText(arrive - now)}`;
  return { icon: '🛡️', status, buttons: recallButton(id, t('ally.sendBack')) };
}

function ownRow(map: WorldMapWindow, march: WarMarch, me: number, now: number): ArmyRow | null {
  const { id, kind, state, n, arrive, back = 0, rally, boss, nest } = march;
  const help = kind === 'help';
  const hurry = hurryButton(march, me, now, 'w');
  if (state === 'back') {
    return back > now && n > 0 ? { icon: '↩️', status: `🏠 ${durationText(back - now)}`, buttons: hurry } : null;
  }
  if (state === 'station') {
    const recall = recallButton(id, t('ally.recall'), t('world.army.recallT'));
    return { icon: '🤝', status: t('world.army.station'), buttons: recall };
  }
  if (state === 'gather') {
    const end = map.info()?.rallies?.find((one) => one.id === rally)?.end ?? 0;
    return { icon: '📯', status: t('world.army.gather', { time: durationText(Math.max(arrive, end) - now) }) };
  }
  if (arrive <= now) return null;
  const own = ownMarch(march, me);
  let why = '';
  if (!hurry && rally && !own) why = ` · <span title="${t('world.army.rallyT')}">${t('world.army.rally')}</span>`;
  else if (!hurry && own?.hostile) {
    const tip = t('world.army.lateT', { n: HOSTILE_HURRY_FLOOR_MS / MINUTE_MS });
    why = ` · <span title="${esc(tip)}">${t('world.army.late')}</span>`;
  }
  return {
    icon: help ? '🤝' : boss !== undefined || nest !== undefined ? '🐉' : '⚔️',
    status: `🐎 ${durationText(arrive - now)}${why}`,
    buttons: hurry + (help ? recallButton(id, '', t('world.army.recallT')) : ''),
  };
}

export function armyRows(map: WorldMapWindow, wanted?: (march: WarMarch) => boolean): string[] {
  const info = map.info();
  if (!info || map.opts.place) return [];
  const now = map.now();
  return info.marches.flatMap((march) => {
    const { id, kind, state, from, fromName, to, toName, n, rally } = march;
    if (kind === 'car' || kind === 'esc' || (wanted && !wanted(march))) return [];
    const own = from === info.me;
    const guest = !own && kind === 'help' && to === info.me && state !== 'back';
    if (!own && !guest) return [];
    const row = guest ? guestRow(march, now) : ownRow(map, march, info.me, now);
    if (!row) return [];
    const name = guest ? `${esc(fromName)} → ${t('world.card.you')}` : esc(toName);
    const together = rally ? ' <span class="muted">👥</span>' : '';
    return `<div class="wrep" role="button" tabindex="0" data-w="armyGo" data-v="${id}"><span class="wico">${row.icon}</span><div><b>${name}</b>${together}<small class="muted">${row.status} · ${n} ⚔</small></div>${row.buttons ?? ''}</div>`;
  });
}

/** All of them under a title, or only those that are wanted. */
export function armySection(map: WorldMapWindow, wanted?: (march: WarMarch) => boolean): string {
  const rows = armyRows(map, wanted);
  const head = wanted ? '' : `<b>${t('world.card.marches')}</b>`;
  return rows.length ? `<div class="wsec">${head}<div class="wreps">${rows.join('')}</div></div>` : '';
}
