import type { RecipeTable } from './types';

/** A step through the shadows. */

export const ROGUE_RECIPES: RecipeTable = {};
