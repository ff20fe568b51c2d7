import { esc } from '../../core/esc';
import { t } from '../../core/i18n';
import { durationText } from '../../core/timefmt';
import type { City } from '../../core/types/city';
import { type Call, dueAt, wantedBy } from '../../game/heroes/wanted';
import { firstName } from './kit';

/**
 * Which of the heroes whom a lord is about to send into danger will be missed in a battle for which he has named them: it begins before
 * they are home and well again, `free` ms from now. He reads it in the same words everywhere; empty if it is nobody.
 */
export function missedText(city: City, ids: readonly number[], now: number, free: number): string {
  const given = city.heroes
    .map((hero) => ({ hero, at: dueAt(city, hero) }))
    .filter(({ hero, at }) => ids.includes(hero.id) && at > now && at < now + free)
    .sort((a, b) => a.at - b.at);
  const hours = new Set(given.map(({ at }) => durationText(at - now)));
  const names = esc(given.map(({ hero }) => firstName(hero)).join(', '));
  return given.length ? t('plan.promised', { n: given.length, names, time: [...hours].join(', ') }) : '';
}

const WHY: Readonly<Record<Call, string>> = {
  age: 'age.err.eve',
  altar: 'plan.call.altar',
  night: 'plan.call.night',
  // For a battle only those stay who have been named.
  battle: '',
  raid: 'plan.call.raid',
  wall: 'plan.call.wall',
};

/** Why none of the heroes sets out by himself just now; empty if nothing calls them. */
export const calledText = (city: City, call = wantedBy(city)): string => (call && WHY[call] ? t(WHY[call]) : '');
