import type { RecipeTable } from './types';

/** Lasers and shields. */

export const CYBORG_RECIPES: RecipeTable = {};
