import { killGoldRef } from '../../core/formulas/formulas';
import { said } from '../../core/said';
import { heroNote, line, pushLog } from '../../core/state/log';
import { departs } from '../../core/tables/errands';
import type { City } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';
import { pushEvent } from '../step/events';

/** An unhappy hero offers himself to other lords before he simply walks away. */

/** Seconds of bad mood after which he thinks of it; a little later he would leave. */
const LIST_AFTER = 60;
const LIST_BEFORE = 120;
const LIST_TIME = 1800;
const CHEERED_UP = 40;
/** He asks for what an hour of hunting brings, for his purse, and for a part of what he has put into himself. */
const ASK_KILLS = 240;
const ASK_SPENT = 0.1;

export function askingPrice({ level, rank = 0, gold, spent }: Hero): number {
  const hunting = ASK_KILLS * killGoldRef('blob', level) * (1 + 0.25 * rank);
  return Math.max(100, 10 * Math.ceil((hunting + gold + ASK_SPENT * spent) / 10));
}

/** A deal with another lord is being made, or has been. */
const underOffer = ({ sale }: Hero): boolean => Boolean(sale?.['o'] || sale?.['go']);

/** He puts up his notice while he is sulking, and not again soon after he was talked into staying. */
export function considerSale(city: City, hero: Hero): void {
  if (hero.sale || hero.unhappyTime < LIST_AFTER || hero.unhappyTime >= LIST_BEFORE) return;
  if ((hero.xc ?? 0) > city.time || hero.sp !== undefined || departs(hero.goal)) return;
  const ask = askingPrice(hero);
  hero.sale = { ask, until: city.time + LIST_TIME };
  pushLog(city, line('xf.log.listed', { name: hero.name, n: ask }), 'info');
  heroNote(city, hero, said('xf.note.listed'));
  pushEvent({ t: 'bark', id: hero.id, k: 'tax' });
}

/** While he waits for a buyer he stays. */
export const emigrationHold = (city: City, hero: Hero): boolean =>
  hero.sale !== undefined && (underOffer(hero) || (hero.sale.until ?? 0) > city.time);

export function saleStep(city: City, hero: Hero, _dt: number): void {
  const { sale } = hero;
  if (!sale || underOffer(hero)) return;
  const cheered = hero.happiness >= CHEERED_UP;
  // A notice that ran out comes down too, unless he is about to leave.
  if (!cheered && ((sale.until ?? 0) > city.time || hero.unhappyTime > 0)) return;
  hero.sale = undefined;
  pushLog(city, line(cheered ? 'xf.log.unlisted' : 'xf.log.unsold', { name: hero.name }), cheered ? 'good' : 'info');
}
