/** Modules that make arguments for a picture, named by their path: `tools/gallery/grown`. */
const modules = import.meta.glob(['/tools/**/*.ts', '/src/**/*.ts', '!/src/texts/**', '!/tools/*.ts'], {}) as Record<
  string,
  () => Promise<Record<string, unknown>>
>;

/** The export of that name, called when it is a function; undefined when there is none. */
export async function fromFixture(path: string, name: string): Promise<unknown> {
  const load = modules[`/${path.replace(/^\.?\//, '').replace(/\.ts$/, '')}.ts`];
  if (!load) throw new Error(`There is no fixture module ${path}.`);
  const value = (await load())[name];
  return typeof value === 'function' ? await value() : value;
}
