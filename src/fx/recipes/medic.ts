import type { RecipeTable } from './types';

/** Bombs, shots and swarms that heal. */

export const MEDIC_RECIPES: RecipeTable = {};
