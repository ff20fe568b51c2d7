import { fmtNum, t } from '../../core/i18n';
import { RELIC_BY_ID } from '../../core/tables/relics';
import type { BattleRecord } from '../../core/types/battlerecord';
import type { ArenaMatch } from '../../core/types/city';
import { fightSummary } from './tally';

/** A match of the arena as a battle that can be watched. */
export function arenaBattle(match: ArenaMatch): BattleRecord {
  const { season, rival, won, reward, fame, relic, grand, ours, theirs, timeline } = match;
  const trophy = relic ? RELIC_BY_ID[relic] : undefined;
  const prizes = { gold: fmtNum(reward), fame };
  const prize = `<b class="goldc">${t('ui.replay.winReward', prizes)}</b>`;
  const find = trophy ? ` ${t('ui.replay.relic', { icon: trophy.icon, name: trophy.name })}` : '';
  const result = won
    ? `<b class="good">${t('ui.replay.win')}</b> ${prize}${find}`
    : `<b class="bad">${t('ui.arena.defeat')}</b> <span class="muted">${t('ui.replay.consolation', prizes)}</span>`;
  const names = t('ui.replay.title', { n: season, ours: t('ui.arena.ourCity'), rival });
  const title = `🏟️ ${grand ? `${t('ui.arena.grandIcon')} · ` : ''}${names}`;
  const gain = won ? t('ui.replay.winReward', prizes) : t('ui.replay.consolation', prizes);
  const { sum } = fightSummary([ours, theirs], timeline, gain, won);
  const sub = t(won ? 'war.ep.subArenaWon' : 'war.ep.subArenaLost', { foe: rival });
  const epic = { kind: 'field', names: [t('ui.arena.ourCity'), rival], gold: 0, sum: { ...sum, sub } } as const;
  const ground = { lair: 6, place: 'arena', formation: true } as const;
  return { title, ours, theirs, timeline, won, result, epic, show: true, ...ground };
}
