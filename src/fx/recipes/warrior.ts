import type { RecipeTable } from './types';

/** A lunge, a whirl, a banner and a verdict. */

export const WARRIOR_RECIPES: RecipeTable = {};
