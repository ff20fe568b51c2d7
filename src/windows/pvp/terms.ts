import { dayKey } from '../../core/calendar';
import { t } from '../../core/i18n';
import { durationText } from '../../core/timefmt';
import type { PvpState } from '../../net/records/pvp';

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
