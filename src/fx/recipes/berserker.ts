import type { RecipeTable } from './types';

/** Blood and rage. */

export const BERSERKER_RECIPES: RecipeTable = {};
