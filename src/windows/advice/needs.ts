import { t } from '../../core/i18n';
import { isBuildPlot } from '../../core/map/layout';
import { buildingCost } from '../../core/tables/buildings';
import { GOOD_BY_ID } from '../../core/tables/goods';
import type { City } from '../../core/types/city';
import { plotBuildBlock, upgradeBlock } from '../../game/town/build';
import { adPrice, announceBlock } from '../../game/town/goods';
import { freePlot } from './goal';
import { idleBeds } from './goalplan';
import type { Look } from './look';
import { buildHere, raise, type Step, stepTo } from './steps';

/** What a city needs. Each need is said once: its sentence, how urgent it is, what its lord can do, and where he finds it. */

/** The way to where it can be looked at, and what can be done there. */
export interface Link {
  readonly act?: string;
  readonly v?: string;
  readonly btn?: string;
  /** What can be done now; without it the need waits. */
  readonly step?: Step | null;
  /** Before his goal: it costs him heroes, or doesn't stay for long. */
  readonly first?: boolean;
  /** It counts among what presses, but he needn't read it. */
  readonly quiet?: boolean;
  /** It is about the castle, or the land after its last level: the goal's card may say more of that. */
  readonly growth?: boolean;
  /** The price of what he would build there, where he reads what is missing. */
  readonly cost?: number;
}

export interface Advice extends Link {
  readonly icon: string;
  /** Markup: names that players wrote are escaped. */
  readonly text: string;
  /** Of all that could be said, the lord hears what has most. */
  readonly pri: number;
}

/** From here on a need comes before idle gold, and before what would only help the goal. */
export const PRESSING = 70;

export function say(
  { said, thought }: Look,
  pri: number,
  icon: string,
  text: string,
  { step, ...link }: Link = {},
): void {
  said.push({ icon, text, pri, ...link, ...(step && { step: { ...step, why: text, from: thought } }) });
}

export const show = (act: string, v: string | number): Link => ({
  act,
  v: String(v),
  btn: t('game.advisor.btnShow'),
});

export function raising(city: City, plot: number): Link {
  const step = upgradeBlock(city, plot) ? null : raise(city, plot);
  // A higher house is of no use while others are empty.
  const quiet = city.plots[plot]?.type === 'house' && idleBeds(city);
  return { ...show('focusPlot', plot), step, quiet, growth: plot === 0 };
}

/** Wherever there is room for it. */
export function building(city: City, kind: string): Link {
  const plot = freePlot(city, kind, isBuildPlot);
  if (plot <= 0) return {};
  const step = plotBuildBlock(city, plot, kind) ? null : buildHere(city, plot, kind);
  return { ...show('advShow', `${plot}:${kind}`), step, cost: buildingCost(kind, 1) };
}

export function announce(city: City, good: string): Link {
  const btn = t('game.advisor.btnAnnounce');
  const label = `${btn}: ${GOOD_BY_ID[good]?.name}`;
  const step = announceBlock(city, good)
    ? null
    : stepTo(`ad:${good}`, label, 'announce', good, { cost: adPrice(city, good) });
  return { act: 'announce', v: good, btn, step };
}
