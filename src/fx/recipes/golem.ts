import type { RecipeTable } from './types';

/** Boulders, plates, a cage and a titan. */

export const GOLEM_RECIPES: RecipeTable = {};
