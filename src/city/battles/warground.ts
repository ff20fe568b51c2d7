/** Where battles away from the city take place, and how the camera looks at them. */

export const WAR_CENTER = { x: 0, z: 8 } as const;
export const WAR_YAW = 0.7;
export const WAR_PITCH = 0.5;

/** Where armies meet in the open, and teams in the arena: seen almost from the side, with one of them left and one right. */
export const FIELD_TIER = 6;
export const FIELD_YAW = 0.3;

const SIEGE_TIERS: readonly number[] = [9, 10];
/** Sieges by day and by night. */
export const isSiegeTier = (tier: number): boolean => SIEGE_TIERS.includes(tier);
