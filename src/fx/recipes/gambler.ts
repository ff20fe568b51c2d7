import type { RecipeTable } from './types';

/** Cards, dice, the wheel and the machine. */

export const GAMBLER_RECIPES: RecipeTable = {};
