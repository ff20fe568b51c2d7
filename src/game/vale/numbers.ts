/** The open numbers of the Vale that several of its files need. */

/** One step of a run, in seconds. */
export const STEP = 1 / 30;
/** Sums of thirds fall just short of whole seconds; times are compared with this much patience. */
export const TIME_EPS = 1e-9;

export const HERO_RADIUS = 0.55;
/** From city speed to metres a second. */
export const HERO_PACE = 1.5;

export const ROLL = { steps: 12, speed: 11, iframe: 0.4, cd: 3.5 } as const;
export const REVIVE = { r: 2.2, t: 3, hp: 0.35 } as const;
export const POTIONS = { start: 2, max: 4, cd: 8, heal: 0.5 } as const;

/** Reach of a chest, seconds to open it by tier, and reach of what lies on the ground. */
export const LOOT_RULES = { r: 2.2, t: [1, 1.4, 1.8, 2.4], pick: 0.9 } as const;

/** Reach of a strike, longest dash and its time, reach of a volley. */
export const SKILL_RULES = { r: 12, dash: 9, dashT: 0.25, volley: 14 } as const;
export const SHOT_SPEEDS = { ranged: 22, magic: 18, rocket: 16, skill: 20 } as const;
/** What support classes do for the others every `t` seconds. */
export const ROLE_PULSE = { t: 5, r: 9, heal: 0.08, rage: 0.15, guard: 0.88, dur: 5.5 } as const;
