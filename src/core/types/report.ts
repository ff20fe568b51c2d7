/** The story of the time away, one part for each city. */
export interface CityReport {
  world: 0 | 1;
  /** The city's time when its lord left. */
  since?: number;
  /** What was in the treasury then. */
  had?: number;
  /** Gold that the treasury has more, or less. */
  treasury: number;
  /** The part of it that the city has earned by itself: without raids, their defence and prizes. */
  earned?: number;
  /** Gold from taxes. */
  tax: number;
  /** Gold from wares and services. */
  sales: number;
  /** Gold paid for wages and the care of houses. */
  upkeep?: number;
  /** Gold that missions have brought the treasury. */
  pay?: number;
  /** Gold paid for heroes who crossed to the New Realm. */
  fares?: number;
  /** Monsters killed. */
  kills: number;
  bosses: number;
  /** Levels that heroes have gained. */
  levels: number;
  /** Buildings finished. */
  built: number;
  /** Teams that came home. */
  missions: number;
  /** Those of them that won. */
  missionsOk: number;
  /** Things that heroes have found. */
  items: number;
  /** Heroes who have gained levels. */
  upN: number;
  /** The first of them; a report of an older release knows only their names. */
  ups: { id?: number; name: string; from: number; to: number }[];
  /** How often the city was plundered, and the gold that it lost by it. */
  raids?: number;
  lost?: number;
  /** Gold that flowed into the City Stone. */
  stone?: number;
  /** Gold that the stone has grown by itself. */
  stoneG?: number;
  /** Ores from the Depths. */
  dig?: number;
  /** The Crystal Turtle is there. */
  turtle?: true;
  /** A world boss is there. */
  wb?: true;
  /** Missions that wait on the board. */
  board?: number;
  /** An event asks for an answer. */
  card?: true;
  /** Travellers who wait at the inn. */
  inn?: number;
  /** Heroes who have retired as legends. */
  legendN?: number;
  /** Their names. */
  legends?: string[];
}

export interface OfflineReport {
  /** Seconds that the city has lived meanwhile. */
  seconds: number;
  /** Seconds for which the lord was away. */
  away: number;
  /** He was away for longer than the inn keeps the books. */
  capped: boolean;
  /** Seconds for which the inn keeps them. */
  cap?: number;
  /** Share of the usual income. */
  rate?: number;
  /** The times of the home city that it tells of, each from when to when. */
  times?: readonly (readonly [from: number, to: number])[];
  /** Seconds until the world boss and the Crystal Turtle when the lord left. */
  due?: { readonly boss?: number; readonly turtle?: number };
  /** The end of the only one, in a report of an older release. */
  end?: number;
  cities: CityReport[];
}
