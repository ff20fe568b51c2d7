import type { RecipeTable } from './types';

/** Hauntings. */

export const GHOST_RECIPES: RecipeTable = {};
