import { dayKey } from '../../core/calendar';
import { prizeMinute } from '../../core/formulas/income';
import { fmtNum, t } from '../../core/i18n';
import { durationText } from '../../core/timefmt';
import type { City } from '../../core/types/city';
import { signUpOpen } from '../../game/online/entry';
import { victoryPrize } from '../../game/online/pvp';
import type { FieldEntry, PvpState } from '../../net/records/pvp';
import type { WarMarch } from '../../net/records/war';
import { missing } from './fit';
import { asKnown, oddsText } from './odds';

/** Whether a lord can declare a war, and what it would still bring him. The map asks, too: the window itself comes later. */

export const isOfficer = ({ role }: Pick<PvpState, 'role'>): boolean => role === 'leader' || role === 'officer';

/** Why he can declare no war now, whatever it is for. */
export function noWarText(info: Pick<PvpState, 'role' | 'declareAt'>, now: number): string {
  if (!isOfficer(info)) return t(info.role ? 'pvp.h.role' : 'pvp.f.noAlly');
  return info.declareAt > now ? t('pvp.d.cd', { time: durationText(info.declareAt - now) }) : '';
}

/** What the declared battles of that day have paid him: tomorrow's pays anew. */
export const paidBy = ({ paid }: Pick<PvpState, 'paid'>, at: number, now: number): PvpState['paid'] =>
  dayKey(at) === dayKey(now) ? paid : undefined;

/** So many minutes of his New Realm's income, as a round sum. */
export const minutesGold = (realm: City, mins: number): string =>
  fmtNum(Number((mins * prizeMinute(realm)).toPrecision(2)));

/**
 * What a declared battle to come is to him, in a few words: whoever has given heroes reads whom they will meet, the others what they
 * miss, or who is called up in their place.
 */
export function aheadText(
  field: FieldEntry,
  realm: City,
  paid: PvpState['paid'],
  marches: readonly WarMarch[],
  now: number,
): string {
  const signs = signUpOpen(field.at, now);
  if (field.my.length) return oddsText(asKnown(field, missing(realm, field, marches, now).length), signs, 'note');
  if (field.mine === 'b') return t(signs ? 'pvp.note.giveNone' : 'pvp.note.best');
  if (!signs) return t('pvp.note.noneOfYours');
  const { mins } = victoryPrize(paid);
  return mins ? t('pvp.note.win', { gold: minutesGold(realm, mins) }) : t('pvp.h.unpaid');
}
