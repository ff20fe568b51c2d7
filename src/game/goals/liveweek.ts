/*
 * Fills the text of a weekly live event with figures taken from the constants that the hunt and
 * town code exports, so the wording follows a changed number by itself.
 */
import type { LiveEventId } from '../../core/calendar';
import { t } from '../../core/i18n';
import { percent } from '../../core/math';
import { LAIR_BURST } from '../../core/tables/tuning';
import { WEEK_FACTOR } from '../hunt/lairs';
import { BAZAAR_MARKUP, FAIR_MARKUP, FAIR_RENT_CUT } from '../town/bazaar';
import { BAZAAR_HALL } from '../town/opened';
import { HARVEST_TAX } from '../town/purse';

/**
 * Typed over every LiveEventId, so a new event doesn't compile until it has an entry. Long and
 * short texts get the same figures.
 */
const FIGURES: Readonly<Record<LiveEventId, Readonly<Record<string, number>>>> = {
  blood: { n: WEEK_FACTOR },
  harvest: { n: percent(HARVEST_TAX) },
  nests: { n: WEEK_FACTOR, min: LAIR_BURST / 60 },
  fair: {
    markup: percent(BAZAAR_MARKUP + FAIR_MARKUP),
    usual: percent(BAZAAR_MARKUP),
    fee: percent(FAIR_RENT_CUT),
    hall: BAZAAR_HALL,
  },
};

/** What the event of a week does, in a sentence or in a few words. */
export const liveEventText = (id: LiveEventId, length: 'desc' | 'short') => t(`live.${id}.${length}`, FIGURES[id]);
