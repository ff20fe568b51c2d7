/*
 * Puts an event's record into words and colours: the day it began, the heroes of a team, and the
 * name and colour of the tier its floors reach.
 */
import { cssColor } from '../../core/color';
import { NUM_LOCALE, t } from '../../core/i18n';
import type { CubeEventRecord, CubeTeamSummary } from '../../core/types/cube';
import { CUBE_WEEK_PHASES, cubePhaseStart } from '../../game/cube/record';
import { cubeSkyTier } from '../../game/cube/round';
import { SKY_TIER_COLORS } from './kit';

/** What the ceremony's card and its picture both say. */

const NAMES = 4;

/** Day on which an event began. */
export const eventStart = (e: number): Date => new Date(cubePhaseStart(CUBE_WEEK_PHASES * e));

export const eventDateText = ({ e }: Pick<CubeEventRecord, 'e'>): string =>
  eventStart(e).toLocaleDateString(NUM_LOCALE, { day: 'numeric', month: 'long' });

/**
 * Four names are listed whole; of five, the first four are followed by an ellipsis.
 */
export const teamHeroes = ({ names }: CubeTeamSummary): string =>
  names.slice(0, NAMES).join(', ') + (names.length > NAMES ? ' …' : '');
export const tierOf = ({ fl }: CubeTeamSummary): { name: string; color: string } => {
  // A tier with no colour in the list takes the first one.
  const tier = cubeSkyTier(fl);
  return { name: t(`kup.tier.${tier}`), color: cssColor(SKY_TIER_COLORS[tier] ?? SKY_TIER_COLORS[0]) };
};
