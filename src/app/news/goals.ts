import { said, words } from '../../core/said';
import { isRealm } from '../../core/state/city';
import type { TickNews } from '../../game/step/tick';
import type { Shell } from '../context';

/** Goals that were reached while he looked elsewhere have paid all the same: one word names them, and the gold of all. */
export function tellGoal({ root, ui }: Shell, { city, text, reward }: NonNullable<TickNews['quest']>): void {
  if (reward <= 0) return;
  const w = isRealm(city) ? 1 : 0;
  const of = `goals ${w}`;
  const before = ui.desk.list.find((news) => news.of === of && !ui.turns.lying.has(news.k));
  const rows = [...(before?.said?.rows ?? before?.rows ?? []), [text, words`+${reward}`] as const];
  const gold = reward + (before?.weight ?? 0);
  ui.tell({
    k: `goal ${w} ${root.time.toFixed(1)}`,
    of,
    w,
    rank: 'word',
    rows,
    weight: gold,
    text: rows.length > 1 ? said('result.goals', { n: rows.length }) : said('result.goal', { text }),
    gains: [{ icon: '💰', text: words`+${gold}` }],
  });
}
