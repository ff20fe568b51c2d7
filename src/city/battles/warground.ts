/** Where battles away from the city take place, and how the camera looks at them. */

export const WAR_CENTER = { x: 0, z: 8 } as const;
export const WAR_YAW = 0.7;
export const WAR_PITCH = 0.5;

/** Where armies meet in the open, and teams in the arena. */
export const FIELD_TIER = 6;
/** Seen over the own side's shoulders the front fills a wide screen; seen along it, with one side left, a high one. */
export const FIELD_YAW = -1.2;
export const FIELD_SIDE_YAW = 0.3;
/** Where many stand in rows one looks down on them: nobody is hidden by those before him. */
export const FIELD_PITCH = 0.72;

const SIEGE_TIERS: readonly number[] = [9, 10];
/** Sieges by day and by night. */
export const isSiegeTier = (tier: number): boolean => SIEGE_TIERS.includes(tier);
