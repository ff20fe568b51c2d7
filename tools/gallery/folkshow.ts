/*
 * Makes a small grown city whose director puts `view` and `city` on `globalThis`.
 */
import { grownCity } from '../bench/growncity';
export const city = () => grownCity(12, 2);
export const frames = 2;
export const director = () => (view: unknown, c: unknown) => {
  Object.assign(globalThis, { view, city: c });
  return undefined;
};
