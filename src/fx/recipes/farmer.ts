import type { RecipeTable } from './types';

/** Seeds, harvest and machines. */

export const FARMER_RECIPES: RecipeTable = {};
