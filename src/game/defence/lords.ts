import { type Named, named } from '../../core/said';
import type { City, LordRecord } from '../../core/types/city';

/** The neighbour lords and how strong they are. */

interface RivalLord extends Named {
  /** Place on the neighbourhood's map, 0 to 100; our city is in the middle. */
  readonly x: number;
  readonly y: number;
  readonly color: string;
  readonly pow: number;
}

const lord = (i: number, x: number, y: number, color: string, pow: number): RivalLord => ({
  ...named(`data.lord.${i}.name`),
  x,
  y,
  color,
  pow,
});

export const RIVAL_LORDS: readonly [RivalLord, ...RivalLord[]] = [
  lord(0, 48, 12, '#d05040', 1.1),
  lord(1, 8, 88, '#4080d0', 0.9),
  lord(2, 90, 48, '#60b070', 1.25),
  lord(3, 44, 92, '#d0a040', 0.8),
];

export const lordOf = (index: number): RivalLord => RIVAL_LORDS[index] ?? RIVAL_LORDS[0];
export const lordName = (_city: City, index: number) => lordOf(index).name;

export const lordPower = (city: City, index: number): number =>
  city.lords?.[index]?.pow ?? RIVAL_LORDS[index]?.pow ?? 1;

export function lordRecords(city: City): LordRecord[] {
  city.lords ??= [];
  while (city.lords.length < RIVAL_LORDS.length) city.lords.push({});
  return city.lords;
}
