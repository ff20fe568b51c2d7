/*
 * Lists what the lord can do next: choose more guards, build on free places, and reach the next
 * rank. nextHtml collects the lines and openPlaces works out the free places from the saved
 * layout, not from a draft. Without any line the whole block, heading included, is left out.
 */
import { t } from '../../../core/i18n';
import { COURT_RANKS, COURT_TRAP_KINDS, courtAllowance, courtRank, trapOpen } from '../../../core/tables/courtgrid';
import type { City } from '../../../core/types/city';
import type { Court } from '../../../core/types/court';
import { courtTowerKinds, presentHeroes } from '../../../game/court/court';
import { cxHead, cxLine, cxLines } from '../../../windows/kit/kit';
import { ITEM_ICONS } from './icons';
import { key, levelText } from './pieces';
import { layoutCounts } from './plan';

/** What a lord can do for his court at once and without paying, and what the next levels promise. */

/** How many of each thing could still be built, as signs with numbers. */
function openPlaces(city: City, { lv, L }: Court): string {
  const allowed = courtAllowance(lv);
  const built = layoutCounts(L);
  let kinds = 0;
  // A kind above its limit counts as 0, so that it doesn't eat up the free places of another.
  for (const kind of courtTowerKinds(city)) kinds += Math.max(0, allowed.per - (built.per[kind] ?? 0));
  // Traps count only once at least one kind of them is open at this level.
  const traps = COURT_TRAP_KINDS.some((kind) => trapOpen(kind, lv)) ? allowed.trap - built.trap : 0;
  // Towers are bound by both limits. With 2 allowed per kind and three kinds built 2, 1 and 0
  // times, the kinds leave 3 places; if 4 towers are allowed in all, only 1 is left.
  const places = [
    [ITEM_ICONS.watch, Math.min(kinds, allowed.tow - built.tow)],
    ['🧱', allowed.wall - built.wall],
    [ITEM_ICONS.store, allowed.store - built.store],
    [ITEM_ICONS.barracks, allowed.barr - built.barracks],
    [ITEM_ICONS.spike, traps],
  ] as const;
  return places.flatMap(([icon, n]) => (n > 0 ? `${icon} ${n}` : [])).join(' · ');
}

export function nextHtml(city: City, court: Court): string {
  const steps: string[] = [];
  // A lord with fewer heroes than guard places is asked only for as many as he has.
  const guards = Math.min(courtAllowance(court.lv).guard, city.heroes.length) - presentHeroes(city, court.g).length;
  const go = (tab: string): string => key('tab', tab, '▶', { cls: 'green', title: t(`kk.tab.${tab}`) });
  if (guards > 0) steps.push(cxLine('🛡️', t('kk.next.guards', { n: guards }), '', go('guards')));
  const places = openPlaces(city, court);
  if (places) steps.push(cxLine('🏗️', t('kk.next.build'), places, go('edit')));
  const rank = courtRank(court.lv) + 1;
  // Past the highest rank there is no entry, and so no line.
  const from = COURT_RANKS[rank];
  if (from) steps.push(cxLine('🏰', t(`kk.next.rank${rank}`), '', levelText(from)));
  return steps.length ? `${cxHead(t('kk.next.title'))}${cxLines(steps)}` : '';
}
