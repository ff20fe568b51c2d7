import { build as viteBuild } from 'vite';

/** Vitest fails to read the trace of a build that ends in an error, and would hide what is wrong with the code. */
export const build: typeof viteBuild = (config) => {
  Reflect.deleteProperty(Error, 'prepareStackTrace');
  return viteBuild(config);
};
