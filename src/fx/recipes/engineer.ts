import type { RecipeTable } from './types';

/** Mines, coils, rockets and a beam from the sky. */

export const ENGINEER_RECIPES: RecipeTable = {};
