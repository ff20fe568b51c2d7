/** What may come in by each door. It is counted in the text itself, before anything is made of it or anybody is asked. */

export interface Size {
  readonly bytes: number;
  /** Lists and records. */
  readonly lists: number;
}

export interface Bounds extends Size {
  /** All that stands in them, too. */
  readonly values: number;
  /** Lists within lists. */
  readonly depth: number;
}

const KB = 1024;
const MB = 1024 * KB;

/** The longest calls and messages hold whole battles, or the recording of a passage with its 91,500 numbers. */
const WORD: Bounds = { bytes: 2 * MB, lists: 50_000, values: 250_000, depth: 64 };

export const BOUNDS = {
  /** Whoever isn't signed in: his name and password, a note by Google, or what a page tells without saying whose it is. */
  stranger: { bytes: 32 * KB, lists: 1000, values: 5000, depth: 8 },
  call: WORD,
  message: WORD,
  /** A city, packed or not. A grown pair has a quarter of a megabyte and 40,000 values. */
  save: { bytes: 8 * MB, lists: 250_000, values: 250_000, depth: 64 },
  /** The layout of a whole court has a quarter of this. */
  order: { bytes: 64 * KB, lists: 5000, values: 20_000, depth: 24 },
} as const satisfies Readonly<Record<string, Bounds>>;

/** All orders of a city together that no save contains yet. */
export const UNSAVED: Size = { bytes: 512 * KB, lists: 20_000 };

const [QUOTE, ESCAPE, COMMA, LIST, RECORD, LIST_END, RECORD_END] = Buffer.from('"\\,[{]}');

/** How large a JSON text is; null as soon as there is more in it than may be. */
export function measure(text: Uint8Array, most: Bounds): Size | null {
  const { length } = text;
  if (length > most.bytes) return null;
  let [lists, values, depth] = [0, 0, 0];
  let quoted = false;
  for (let i = 0; i < length; i++) {
    const sign = text[i];
    if (quoted) {
      if (sign === ESCAPE) i++;
      else quoted = sign !== QUOTE;
    } else if (sign === QUOTE) quoted = true;
    else if (sign === COMMA) values++;
    else if (sign === LIST || sign === RECORD) {
      lists++;
      values++;
      depth++;
      if (lists > most.lists || depth > most.depth) return null;
    } else if (sign === LIST_END || sign === RECORD_END) depth--;
  }
  return values > most.values ? null : { bytes: length, lists };
}

/** JSON from outside; `weigh` hears how much there is to read. */
export function readJson(text: Uint8Array, most: Bounds, weigh: (size: Size) => void = () => {}): unknown {
  const size = measure(text, most);
  if (!size) throw new Error(`${text.length} bytes, in which there is more than may be`);
  weigh(size);
  return JSON.parse(Buffer.from(text.buffer, text.byteOffset, text.length).toString('utf8'));
}
