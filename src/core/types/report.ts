/** The story of the time away, one part for each city. */
export interface CityReport {
  world: 0 | 1;
  /** The city's time when its lord left. */
  since?: number;
  treasury: number;
  tax: number;
  sales: number;
  kills: number;
  bosses: number;
  levels: number;
  built: number;
  missions: number;
  missionsOk: number;
  items: number;
  upN: number;
  ups: { name: string; from: number; to: number }[];
  stone?: number;
  stoneG?: number;
  dig?: number;
  turtle?: true;
  wb?: true;
  /** Missions that wait on the board, and whether an event asks for an answer. */
  board?: number;
  card?: true;
  inn?: number;
  legendN?: number;
  legends?: string[];
}

export interface OfflineReport {
  seconds: number;
  away: number;
  capped: boolean;
  cap?: number;
  rate?: number;
  cities: CityReport[];
}
