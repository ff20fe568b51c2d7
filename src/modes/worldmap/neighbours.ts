/*
 * Builds the button with the player's power rank among his neighbours and the places won or lost.
 * The last two different ranks are kept in the settings, one entry for each player.
 */
import { t } from '../../core/i18n';
import type { NeighTable } from '../../net/records/ranks';
import { readSetting, writeSetting } from '../../settings/store';
import { neighbourRank } from '../../windows/ranks/neighbours';

/** The player's place among the lords who live near him. */

interface PowerRank {
  readonly rank: number;
  readonly n: number;
  /** Places won since the rank last changed. */
  readonly delta: number;
}

interface Stored {
  readonly cur?: number;
  readonly prev?: number;
}

/**
 * A missing, broken or null entry counts as no history.
 */
function knownRanks(key: string): Stored {
  try {
    return (JSON.parse(readSetting(key) ?? '{}') as Stored | null) ?? {};
  } catch {
    return {};
  }
}

let last: { record: NeighTable; rank: PowerRank | null } | null = null;

function powerRank(record: NeighTable): PowerRank | null {
  // The same record object is worked out and stored only once, however often the badge is built.
  if (last?.record === record) return last.rank;
  const place = neighbourRank(record, 'power');
  let rank: PowerRank | null = null;
  if (place && place.n > 1) {
    const key = `vd_neigh_${record.me}`;
    const { cur, prev } = knownRanks(key);
    const known = Number.isInteger(cur);
    // With 8 stored and 5 now, 8 becomes the earlier rank and delta is 3. If 5 comes again, the
    // stored earlier rank is used, so the badge still shows 3.
    const before = known && cur !== place.rank ? cur : prev;
    rank = { ...place, delta: known && Number.isInteger(before) ? (before as number) - place.rank : 0 };
    writeSetting(key, JSON.stringify({ cur: place.rank, ...(known && before !== undefined && { prev: before }) }));
  }
  last = { record, rank };
  return rank;
}

export function neighbourBadgeHtml(record: NeighTable | null): string {
  const place = record && powerRank(record);
  if (!place) return '';
  const { rank, n, delta } = place;
  const change = delta
    ? ` <i class="${delta > 0 ? 'good' : 'bad'}">${t(delta > 0 ? 'neigh.up' : 'neigh.down', { n: Math.abs(delta) })}</i>`
    : '';
  return `<button class="btn sm" data-w="neigh" title="${t('neigh.badgeT', { n: n - 1 })}">${t('neigh.badge', { rank })}${change}</button>`;
}
