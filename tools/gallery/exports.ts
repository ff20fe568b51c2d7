/** What the sources offer to show, read from their text: a module that fails to load doesn't hide the others. */

export interface Param {
  readonly name: string;
  readonly optional: boolean;
}

/**
 * What `paramsAt` and `showablesIn` read from a source text; `loadFunction` later turns it into
 * the real function by `file` and `name`.
 */
export interface Showable {
  /** Path below `src/` without its ending. */
  readonly file: string;
  /** An exported function, or `TABLE.entry`. */
  readonly name: string;
  readonly params: readonly Param[];
}

type Modules = Record<string, () => Promise<Record<string, unknown>>>;
type Texts = Record<string, () => Promise<string>>;

/**
 * Both tables are keyed by the same `/src/….ts` paths and hold loaders, not contents, so listing
 * reads texts without running a module. `modules` reaches further than `texts`, so a file can be
 * loaded without being listed.
 */
export interface Shelf {
  readonly modules: Modules;
  readonly texts: Texts;
  readonly ending: RegExp;
}

export const MODELS: Shelf = {
  modules: import.meta.glob(['/src/**/*.ts', '!/src/**/*.test.ts', '!/src/app/**', '!/src/texts/**']) as Modules,
  texts: import.meta.glob(['/src/art/models/**/*.ts', '!/src/**/*.test.ts'], {
    query: '?raw',
    import: 'default',
  }) as Texts,
  ending: /(Geometry|Mesh|Parts|Body|Model|Group)$/,
};

export const PANELS: Shelf = {
  modules: MODELS.modules,
  texts: import.meta.glob(['/src/**/*.ts', '!/src/**/*.test.ts', '!/src/{core,texts,game,art}/**'], {
    query: '?raw',
    import: 'default',
  }) as Texts,
  ending: /Html$/,
};

const fileOf = (path: string): string => path.replace(/^\/src\//, '').replace(/\.ts$/, '');

/** The parameters that start after an opening bracket; brackets inside of types and defaults are skipped. */
function paramsAt(text: string, start: number): Param[] {
  const found: string[] = [];
  // Counts the brackets opened since `start`. Only a comma at depth 0 parts two parameters: `a:
  // Map<string, number>, b = 1` gives two parts, not three.
  let depth = 0;
  let part = '';
  for (let i = start; i < text.length; i++) {
    const sign = text[i] as string;
    if ('([{<'.includes(sign)) depth++;
    // The `>` of an arrow `=>` closes nothing and must not lower the depth.
    if (')]}'.includes(sign) || (sign === '>' && text[i - 1] !== '=')) depth--;
    // Below zero means that the bracket closing the parameter list itself was reached.
    if (depth < 0) break;
    if (sign === ',' && depth === 0) {
      found.push(part);
      part = '';
    } else part += sign;
  }
  // The empty part left by `()` or by a trailing comma is dropped. A parameter counts as optional
  // with `?` after its name or with a default, where the `=` of `=>` is no default; a destructured
  // one gets an empty name.
  return [...found, part]
    .map((param) => param.trim())
    .filter(Boolean)
    .map((param) => ({
      name: /^\w+/.exec(param)?.[0] ?? '',
      optional: /^\w+\?/.test(param) || /[^=]=(?![>=])/.test(param),
    }));
}

function showablesIn(path: string, text: string, wanted: RegExp): Showable[] {
  const found: Showable[] = [];
  // `m` ties the match to the start of a line, so only exports that are not indented count. The
  // match ends just after the opening bracket, which is where `paramsAt` has to start.
  for (const match of text.matchAll(/^export (?:async )?(?:function (\w+)\s*(?:<[^(]*>)?\(|const (\w+) = \()/gm)) {
    const name = match[1] ?? match[2] ?? '';
    if (wanted.test(name))
      found.push({ file: fileOf(path), name, params: paramsAt(text, match.index + match[0].length) });
  }
  return found;
}

export async function listShowables(shelf: Shelf): Promise<Showable[]> {
  // The texts load side by side, but `Promise.all` keeps the order of the shelf.
  const all = Object.entries(shelf.texts).map(async ([path, load]) => showablesIn(path, await load(), shelf.ending));
  return (await Promise.all(all)).flat();
}

/** Finds `file:name`, a file's only showable by `file`, or a name that only one file has. */
export async function findShowable(shelf: Shelf, wish: string): Promise<Showable> {
  // `src/art/models/tree.ts:oakMesh` becomes file `art/models/tree` and name `oakMesh`; without a
  // colon `name` is undefined.
  const [file, name] = wish
    .replace(/^src\//, '')
    .replace(/\.ts/, '')
    .split(':') as [string, string | undefined];
  // The bare path is tried first, then the shorter forms, and the first that exists wins.
  const places = ['', 'art/models/', 'windows/', 'net/'].map((folder) => `/src/${folder}${file}.ts`);
  const found = places.find((each) => each in shelf.modules);
  // With both parts given, the shelf's `ending` is not asked for, so other functions can be shown
  // too. A name not found in the text gets no parameters here; whether it exists shows only in
  // `loadFunction`.
  if (found && name) {
    const load = shelf.texts[found];
    const params = load ? showablesIn(found, await load(), new RegExp(`^${name}$`))[0]?.params : undefined;
    return { file: fileOf(found), name, params: params ?? [] };
  }
  const all = await listShowables(shelf);
  const fits = found ? all.filter((each) => each.file === fileOf(found)) : all.filter((each) => each.name === wish);
  const [only] = fits;
  if (only && fits.length === 1) return only;
  // Several exact fits are offered as they are; only without one does a search for part of
  // `file:name`, in any case, make the suggestions.
  const near = fits.length
    ? fits
    : all.filter((each) => `${each.file}:${each.name}`.toLowerCase().includes(wish.toLowerCase()));
  const choice = near.slice(0, 40).map((each) => `  ${each.file}:${each.name}`);
  throw new Error(choice.length ? `"${wish}" could be:\n${choice.join('\n')}` : `Nothing is called "${wish}".`);
}

export async function loadFunction(shelf: Shelf, what: Showable): Promise<(...args: unknown[]) => unknown> {
  const module = await shelf.modules[`/src/${what.file}.ts`]?.();
  let value: unknown = module;
  // Walks `TABLE.entry` one step at a time. A missing module or step gives undefined, so it ends
  // in the error below and not in a failed property access.
  for (const step of what.name.split('.')) value = (value as Record<string, unknown> | undefined)?.[step];
  if (typeof value !== 'function') throw new Error(`${what.file} exports no function ${what.name}.`);
  return value as (...args: unknown[]) => unknown;
}

/** The first exported list of ids, for models that are asked for by kind. */
export async function kindsOf(shelf: Shelf, what: Showable): Promise<string[]> {
  const module = (await shelf.modules[`/src/${what.file}.ts`]?.()) ?? {};
  // Empty and mixed arrays don't count. A module namespace lists its exports sorted by name, so
  // the first list is not the first in the source.
  const lists = Object.values(module).filter(
    (value): value is string[] =>
      Array.isArray(value) && value.length > 0 && value.every((id) => typeof id === 'string'),
  );
  return lists[0] ?? [];
}
