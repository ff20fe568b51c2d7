import type { RecipeTable } from './types';

/** Songs. */

export const BARD_RECIPES: RecipeTable = {};
