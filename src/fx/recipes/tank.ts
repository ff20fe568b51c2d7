import type { RecipeTable } from './types';

/** A charge, a challenge, a wave of rock and a dome. */

export const TANK_RECIPES: RecipeTable = {};
