import { clamp } from '../../core/math';
import { isRecord } from '../../core/outside';

/** What comes from outside is any JSON. Here it loses all that could do harm wherever it is read or shown later. */

/** No gold, no time and no count of the game comes near this. */
const NUMBER_MAX = 1e15;
const TEXT_MAX = 2000;
const DEPTH_MAX = 24;
/** The city's log and the heroes' stories quote names; elsewhere a quotation mark could end an attribute. */
const PROSE: readonly string[] = ['msg', 'm'];

const bound = (n: number): number => (Number.isNaN(n) ? 0 : Math.min(NUMBER_MAX, Math.max(-NUMBER_MAX, n)));

function cleanText(text: string, key: string): string {
  const short = text.length > TEXT_MAX ? text.slice(0, TEXT_MAX) : text;
  if (!/[<>"]/.test(short)) return short;
  const plain = short.replaceAll('<', '‹').replaceAll('>', '›');
  return PROSE.includes(key) ? plain : plain.replaceAll('"', '”');
}

/** A copy without markup, endless numbers and endless depth; what is in order stays as it is. */
export function cleanCopy(value: unknown, key = '', depth = 0): unknown {
  if (typeof value === 'number') return bound(value);
  if (typeof value === 'string') return cleanText(value, key);
  if (typeof value !== 'object' || value === null) return value;
  if (depth >= DEPTH_MAX) return null;
  if (Array.isArray(value)) return value.map((one) => cleanCopy(one, key, depth + 1));
  const copy: Record<string, unknown> = {};
  for (const name of Object.keys(value)) {
    if (name === '__proto__' || /[<>"]/.test(name)) continue;
    copy[name] = cleanCopy((value as Record<string, unknown>)[name], name, depth + 1);
  }
  return copy;
}

/**
 * A value as an example shows it: `0` a number, `''` a text, `[0]` numbers, `[{…}]` records, `{ '*': 0 }` a table of
 * numbers, `{ lv: 0 }` a record whose `lv`, if it has one, is a number. `{}` and `[]` leave open what is in them.
 */
export type Example = number | string | boolean | readonly Example[] | { readonly [key: string]: Example };

/** More than any of a city's lists has; its heroes and monsters have limits of their own. */
const LIST_MAX = 5000;

function fitList(all: unknown[], like: Example | undefined): unknown[] {
  const list = all.length > LIST_MAX ? all.slice(0, LIST_MAX) : all;
  if (like === undefined) return list;
  // Numbers keep their places: other lists count by them.
  if (typeof like === 'number') return list.map((one) => (typeof one === 'number' ? one : 0));
  return list.filter((one) => sound(one, like) !== undefined);
}

/** The value in its kind, changed in place; nothing when it is of another. */
function sound(value: unknown, like: Example): unknown {
  if (typeof like !== 'object') return typeof value === typeof like ? value : undefined;
  if (Array.isArray(like)) return Array.isArray(value) ? fitList(value, like[0]) : undefined;
  if (!isRecord(value)) return undefined;
  fitFields(value, like as Readonly<Record<string, Example>>);
  return value;
}

/** Empties the fields of a record that are of another kind than its example's. */
export function fitFields(record: object, like: Readonly<Record<string, Example>>): void {
  const fields = record as Record<string, unknown>;
  const any = like['*'];
  for (const key of Object.keys(fields)) {
    const example = Object.hasOwn(like, key) ? like[key] : any;
    const value = fields[key];
    if (example === undefined || value === undefined) continue;
    const kept = sound(value, example);
    // Set and not deleted: records that have lost a field are slow ever after.
    if (kept !== value) fields[key] = kept;
  }
}

/** The highest numbers of a record by name, `*` for those without a row of their own. */
export type Most = { readonly [key: string]: number | Most };

/** Keeps the numbers of a record between 0 and the highest that they may be. */
export function holdBack(record: object, most: Most): void {
  const fields = record as Record<string, unknown>;
  const any = most['*'];
  for (const key of Object.keys(any === undefined ? most : fields)) {
    const limit = Object.hasOwn(most, key) ? most[key] : any;
    const value = fields[key];
    if (typeof limit === 'object') {
      if (isRecord(value)) holdBack(value, limit);
    } else if (limit !== undefined && typeof value === 'number' && !(value >= 0 && value <= limit)) {
      fields[key] = clamp(value, 0, limit);
    }
  }
}
