import type { RecipeTable } from './types';

/** The six ancient skills, the strongest of all. */

export const ANCIENT_RECIPES: RecipeTable = {};
