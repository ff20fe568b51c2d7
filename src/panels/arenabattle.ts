import { t } from '../core/i18n';
import { RELIC_BY_ID } from '../core/relics';
import type { BattleRecord } from '../core/types/battlerecord';
import type { ArenaMatch } from '../core/types/city';

/** A match of the arena as a battle that can be watched. */
export function arenaBattle(match: ArenaMatch): BattleRecord {
  const { season, rival, won, reward, fame, relic, grand, ours, theirs, timeline } = match;
  const trophy = relic ? RELIC_BY_ID[relic] : undefined;
  const prize = `<b class="goldc">${t('ui.replay.winReward', { gold: reward, fame })}</b>`;
  const find = trophy ? ` ${t('ui.replay.relic', { icon: trophy.icon, name: trophy.name })}` : '';
  const result = won
    ? `<b class="good">${t('ui.replay.win')}</b> ${prize}${find}`
    : `<b class="bad">${t('ui.arena.defeat')}</b> <span class="muted">${t('ui.replay.consolation', { gold: reward })}</span>`;
  const names = t('ui.replay.title', { n: season, ours: t('ui.arena.ourCity'), rival });
  const title = `🏟️ ${grand ? `${t('ui.arena.grandIcon')} · ` : ''}${names}`;
  return { title, ours, theirs, timeline, won, result };
}
