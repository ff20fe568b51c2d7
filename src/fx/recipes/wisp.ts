import type { RecipeTable } from './types';

/** Living light. */

export const WISP_RECIPES: RecipeTable = {};
