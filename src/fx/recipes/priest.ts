import type { RecipeTable } from './types';

/** Prayers and light from above. */

export const PRIEST_RECIPES: RecipeTable = {};
