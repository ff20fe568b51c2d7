/** What the New Realm's City Stone can hold, in minutes of the city's income. */
export const stoneCapFactor = (level: number): number => 360 + 120 * level;
