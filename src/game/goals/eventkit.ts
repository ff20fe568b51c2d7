import { steadyIn } from '../../core/formulas/income';
import { clamp } from '../../core/math';
import { randPick } from '../../core/rand';
import { said, spoken, type Values, type Words } from '../../core/said';
import { presentHero } from '../../core/state/hero';
import { firstName } from '../../core/tables/names';
import type { City, CityEvent } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';

/** What the stories of the city events are made of: their form, their prices, and the heroes in them. */

/** What came of an answer; what only did harm is told as bad news. */
type Outcome = Words | { readonly bad: Words };

interface EventChoice {
  readonly label: (city: City, event: CityEvent) => string;
  /** The label in the list of standing answers, where no event gives its numbers. */
  readonly pick?: () => string;
  readonly cost?: (city: City, event: CityEvent) => number;
  /** Carries the answer out and tells what came of it. */
  readonly apply: (city: City, event: CityEvent) => Outcome;
}

export interface CityEventKind {
  readonly id: string;
  readonly icon: string;
  readonly title: string;
  /** May be hidden for good. */
  readonly hide?: true;
  /** How likely it is, beside the others; 0 when it can't happen now. */
  readonly weight: (city: City) => number;
  /** Fills the event; false when nobody fits it. */
  readonly setup?: (city: City, event: CityEvent) => boolean;
  readonly text: (city: City, event: CityEvent) => string;
  readonly choices: readonly EventChoice[];
}

// Prices

const INCOME_MINUTES = 5;
const POOR_INCOME = 60;
/** Part of the treasury that a rich city pays for each minute of income that others pay. */
const WEALTH_SHARE = 0.005;
export const tens = (gold: number): number => Math.round(gold / 10) * 10;

/** Loot and prizes came once: a story of the city doesn't multiply them. */
function recentIncome({ incomeHist }: City): number {
  const minutes = incomeHist.slice(-INCOME_MINUTES);
  if (minutes.length === 0) return POOR_INCOME;
  return minutes.reduce((sum, minute) => sum + steadyIn(minute), 0) / minutes.length;
}

export const eventPrice = (city: City, factor: number, least: number): number =>
  tens(Math.max(least, recentIncome(city) * factor));
export const eventCost = (city: City, factor: number, least: number): number =>
  Math.max(eventPrice(city, factor, least), tens(city.treasury * factor * WEALTH_SHARE));

// Heroes

export const GEAR_MAX = 5;

const isPresent = ({ state }: Hero): boolean => state !== 'gone' && state !== 'dead' && state !== 'away';
export const presentHeroes = (city: City): Hero[] => city.heroes.filter(isPresent);
export const settled = (city: City): Hero[] => city.heroes.filter(({ state }) => state !== 'gone');

export function cheer(hero: Hero | undefined, points: number): void {
  if (hero) hero.happiness = clamp(hero.happiness + points, 0, 100);
}
export const cheerAll = (heroes: readonly Hero[], points: number): void => {
  for (const hero of heroes) cheer(hero, points);
};

export function topLevel(city: City): number {
  const levels = settled(city).map(({ level }) => level);
  levels.sort((a, b) => b - a);
  const best = levels.slice(0, 5);
  return best.length > 0 ? best.reduce((sum, level) => sum + level, 0) / best.length : 1;
}

/** The hero in that place of the event, as long as he lives here. */
export function heroAt(city: City, event: CityEvent, place = 0): Hero | undefined {
  const id = event.heroes?.[place];
  return presentHero(city, id);
}
export const fullNameAt = (city: City, event: CityEvent, place: number): string =>
  heroAt(city, event, place)?.name ?? '?';
export const nameAt = (city: City, event: CityEvent, place: number): string =>
  firstName(fullNameAt(city, event, place));

export function drawTwo(city: City, event: CityEvent, heroes: readonly Hero[]): boolean {
  if (heroes.length < 2) return false;
  const a = randPick(city, heroes);
  const b = randPick(
    city,
    heroes.filter((hero) => hero !== a),
  );
  event.heroes = [a.id, b.id];
  return true;
}

// Gold

export const storedCost = (_city: City, event: CityEvent): number => event.cost ?? 0;

/** An event whose first answer costs what its set-up found. */
export const costs = (factor: number, least: number) => (city: City, event: CityEvent) => {
  event.cost = eventCost(city, factor, least);
  return true;
};

// A story's frame

type Telling = (city: City, event: CityEvent) => Words;
export type ChoiceRow = Omit<EventChoice, 'label' | 'pick'> & { readonly label: Telling; readonly pick?: () => Words };
type Row = Omit<CityEventKind, 'id' | 'icon' | 'title' | 'text' | 'choices'> & {
  readonly text?: Telling;
  readonly choices: readonly ChoiceRow[];
};
type Say = (key: string, values?: Values) => Words;

export function story(id: string, icon: string, row: (say: Say) => Row): CityEventKind {
  const say: Say = (key, values) => said(`game.events.${id}.${key}`, values);
  const { text = () => say('text'), choices, ...rules } = row(say);
  return {
    id,
    icon,
    title: spoken(say('title')),
    text: (city, event) => spoken(text(city, event)),
    choices: choices.map(({ label, pick, ...choice }) => ({
      ...choice,
      label: (city, event) => spoken(label(city, event)),
      ...(pick && { pick: () => spoken(pick()) }),
    })),
    ...rules,
  };
}
