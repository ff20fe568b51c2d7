import { t } from '../../core/i18n';
import type { City } from '../../core/types/city';
import { cityMark } from '../kit/labels';
import { button } from '../selection/parts';

/** One event of the city or the world, as the events dialog lists it. All texts are markup. */
export interface EventEntry {
  readonly id: string;
  readonly icon: string;
  readonly name: string;
  /** Happening, on the calendar, or still out of reach. */
  readonly group: 'on' | 'cal' | 'far';
  readonly status: string;
  readonly about: readonly string[];
  readonly control?: string;
  /** Whom one meets there, by their kinds. */
  readonly beasts?: readonly string[];
}

/** What a small city is promised; the tooltip tells what it takes. */
export const teaser = (key: string, need: string, words?: Readonly<Record<string, string>>): string =>
  `<span title="${need}">${t(key, words)}</span>`;

/** `shown`: the city on screen, for what takes place in the old one. Whoever would be led there from the other reads so before. */
export const goButton = (target: string, shown: Pick<City, 'world'> = {}): string =>
  button('evGo', target, cityMark(shown, 0) + t('ui.common.go'), { cls: 'sm gold' });
