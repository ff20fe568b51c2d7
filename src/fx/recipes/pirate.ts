import type { RecipeTable } from './types';

/** Kegs, anchors, chains and a ship. */

export const PIRATE_RECIPES: RecipeTable = {};
