import { t } from '../../core/i18n';
import { firstName } from '../../core/tables/names';
import type { CourtSetup } from '../../core/types/siege';
import { siegeOutcome } from '../../game/court/siege/outcome';
import type { CourtState } from '../../game/court/siege/types';
import type { BattleOutcome } from './battle';

/** The result of a trial or a recording, as this device has seen it; only the server knows of gold. */
export function localOutcome(state: CourtState, su: CourtSetup, note: string, gold = 0): BattleOutcome {
  const { stars, pct, hq, t: time, fallen, back, guardsDown, engDown } = siegeOutcome(state, su);
  const name = (unit: number): string => firstName(su.att[unit]?.name ?? '?');
  return {
    stars,
    pct,
    hq,
    t: time,
    note,
    fallen: fallen.map(name),
    back: back.map(name),
    guards: guardsDown.length,
    eng: engDown.map((kind) => t(`kk.eng.${kind}`)),
    ...(gold > 0 && { loot: { gold } }),
  };
}
