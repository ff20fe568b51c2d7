import { isRecord, type Loose } from '../core/outside';

/**
 * The difference between two versions of a JSON record. Whoever has the old version and the difference makes the new one of
 * them, the same to the last letter.
 *
 * In it a number, a text or null is the new value itself, `[value]` a list or record that is new, and `{ … }` one that has
 * changed: only the changed fields of a record by their names, only the changed entries of a list by their places.
 */

/** Under this name stand all fields of the new record in their order, or the runs of the new list, if these have changed. */
const PARTS = '';

const isTree = (value: unknown): value is object => typeof value === 'object' && value !== null;
const whole = (value: unknown): unknown => (isTree(value) ? [value] : value);
const filled = (changes: Loose): Loose | undefined => (Object.keys(changes).length ? changes : undefined);

// What has changed

/** Heroes, monsters and their like are known by their ids. */
const numberOf = (one: unknown): unknown => (isRecord(one) ? one['id'] : undefined);

/** The old place of each entry of the new list, in rising order; -1 for a new entry. */
function oldPlaces(before: readonly unknown[], after: readonly unknown[]): number[] {
  const known = new Map(before.map((one, place) => [numberOf(one), place]));
  const first = JSON.stringify(after[0]);
  // Entries without ids, such as lines of a log, of which the oldest may have gone.
  const lost = known.has(undefined)
    ? Math.max(
        0,
        before.findIndex((one) => JSON.stringify(one) === first),
      )
    : 0;
  let next = 0;
  return after.map((one, i) => {
    const number = numberOf(one);
    const place = number === undefined ? i + lost : (known.get(number) ?? -1);
    if (place < next || place >= before.length) return -1;
    next = place + 1;
    return place;
  });
}

/** Runs of neighbours that are still neighbours: the first one's old place and their number, in turn. */
function runsOf(places: readonly number[]): number[] {
  const runs: number[] = [];
  let next = Number.NaN;
  for (const place of places) {
    if (place === next) runs.push((runs.pop() ?? 0) + 1);
    else runs.push(place, 1);
    next = place < 0 ? place : place + 1;
  }
  return runs;
}

function listChanges(before: readonly unknown[], after: readonly unknown[]): Loose | undefined {
  const places = oldPlaces(before, after);
  const same = before.length === after.length && places.every((place, i) => place === i);
  const changes: Loose = same ? {} : { [PARTS]: runsOf(places) };
  places.forEach((place, i) => {
    const change = place < 0 ? whole(after[i]) : changesOf(before[place], after[i]);
    if (change !== undefined) changes[i] = change;
  });
  return filled(changes);
}

function fieldChanges(before: Loose, after: Loose): Loose | undefined {
  const [known, names] = [Object.keys(before), Object.keys(after)];
  const same = known.length === names.length && names.every((name, i) => name === known[i]);
  const changes: Loose = same ? {} : { [PARTS]: names };
  for (const name of names) {
    const change = Object.hasOwn(before, name) ? changesOf(before[name], after[name]) : whole(after[name]);
    if (change !== undefined) changes[name] = change;
  }
  return filled(changes);
}

/** The difference between two parsed JSON values; undefined if they are the same. */
export function changesOf(before: unknown, after: unknown): unknown {
  if (Array.isArray(before) && Array.isArray(after)) return listChanges(before, after);
  // A record with a field named '' is sent whole: `PARTS` needs that name.
  if (isRecord(before) && isRecord(after) && !Object.hasOwn(after, PARTS)) return fieldChanges(before, after);
  return before === after ? undefined : whole(after);
}

/** The difference as JSON; null if it wouldn't make exactly this text again. */
export function changesText(text: string, before: unknown): string | null {
  const changes = changesOf(before, JSON.parse(text)) ?? {};
  return JSON.stringify(applyChanges(before, changes)) === text ? JSON.stringify(changes) : null;
}

// Making the new version. The difference may come from a stranger: no old entry is used twice, so a list can't grow without end.

const change = (changes: Loose, part: string | number, old: unknown): unknown =>
  Object.hasOwn(changes, part) ? applyChanges(old, changes[part]) : old;

function changedList(before: readonly unknown[], changes: Loose): unknown[] {
  const runs = changes[PARTS] ?? [0, before.length];
  if (!Array.isArray(runs)) throw new Error('changes to no list');
  const after: unknown[] = [];
  let next = 0;
  for (let run = 0; run < runs.length; run += 2) {
    const [place, length] = [Number(runs[run]), Number(runs[run + 1])];
    if (!Number.isInteger(place) || !Number.isInteger(length)) throw new Error('a list with a part of an entry');
    const stays = length > 0 && place >= next && place + length <= before.length;
    for (let i = 0; i < length; i++) {
      if (!stays && !Object.hasOwn(changes, after.length)) throw new Error('a list with a part that is nowhere');
      after.push(change(changes, after.length, stays ? before[place + i] : undefined));
    }
    if (stays) next = place + length;
  }
  return after;
}

function changedRecord(before: Loose, changes: Loose): Loose {
  const names = changes[PARTS] ?? Object.keys(before);
  if (!Array.isArray(names)) throw new Error('changes to no record');
  // Each field is made once, however often it is named.
  return Object.fromEntries(
    [...new Set(names.map(String))].map((name) => [
      name,
      change(changes, name, Object.hasOwn(before, name) ? before[name] : undefined),
    ]),
  );
}

/** The new version. The old one isn't changed; what is the same in both is shared, not copied. */
export function applyChanges(before: unknown, changes: unknown): unknown {
  if (Array.isArray(changes)) return changes[0];
  if (!isRecord(changes)) return changes;
  return Array.isArray(before) ? changedList(before, changes) : changedRecord(isRecord(before) ? before : {}, changes);
}
