import type { RecipeTable } from './types';

/** Totems and spirits. */

export const SHAMAN_RECIPES: RecipeTable = {};
