import { t } from '../../core/i18n';
import { percent } from '../../core/math';
import { WEEK_FACTOR } from '../hunt/lairs';
import { FAIR_MARKUP, FAIR_RENT_CUT } from '../town/bazaar';
import { BAZAAR_HALL } from '../town/opened';

const FIGURES = {
  n: WEEK_FACTOR,
  markup: percent(FAIR_MARKUP),
  fee: percent(FAIR_RENT_CUT),
  hall: BAZAAR_HALL,
} as const;

/** What the event of a week does, in a sentence or in a few words. */
export const liveEventText = (id: string, length: 'desc' | 'short'): string => t(`live.${id}.${length}`, FIGURES);
