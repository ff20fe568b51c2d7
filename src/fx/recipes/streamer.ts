import type { RecipeTable } from './types';

/** Followers, gifts and raids. */

export const STREAMER_RECIPES: RecipeTable = {};
