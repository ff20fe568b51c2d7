import type { NeighRow, NeighTable } from '../../net/records/ranks';

/** The lords who live near the player, by the measures that they are compared with. */

export const NEIGH_MEASURES = ['power', 'fame', 'raid', 'def'] as const;
export type NeighMeasure = (typeof NEIGH_MEASURES)[number];
export const NEIGH_MEASURE_ICON: Readonly<Record<NeighMeasure, string>> = {
  power: '💪',
  fame: '⭐',
  raid: '⚔️',
  def: '🛡️',
};

/** The best first; among equals the nearer one. */
export const neighOrder = ({ rows }: NeighTable, by: NeighMeasure): NeighRow[] =>
  [...rows].sort((a, b) => b[by] - a[by] || a.d - b.d);

/** The own place by one measure, and how many are compared. */
export function neighbourRank(table: NeighTable, by: NeighMeasure): { rank: number; n: number } | null {
  const place = neighOrder(table, by).findIndex(({ id }) => id === table.me);
  return place < 0 ? null : { rank: place + 1, n: table.rows.length };
}
