import { isRecord, type Loose } from '../core/outside';

/**
 * What has changed in a record since it was last told, as JSON that is much shorter than the record. Whoever has the old one
 * makes the new one of it, the same to the last letter.
 *
 * A number, a text and null stand for themselves, `[value]` for a list or record that is new, `{ … }` for one that has changed:
 * a record's fields by name, a list's by place.
 */

/** Among them stands what the new one consists of, when it isn't the same as before: a record's fields, or a list's runs. */
const PARTS = '';

const isTree = (value: unknown): value is object => typeof value === 'object' && value !== null;
const whole = (value: unknown): unknown => (isTree(value) ? [value] : value);
const filled = (changes: Loose): Loose | undefined => (Object.keys(changes).length ? changes : undefined);

// What has changed

/** Heroes, monsters and their like have numbers. */
const numberOf = (one: unknown): unknown => (isRecord(one) ? one['id'] : undefined);

/** Where each one of a list stood in the old one, rising; -1 for what is new. */
function oldPlaces(before: readonly unknown[], after: readonly unknown[]): number[] {
  const known = new Map(before.map((one, place) => [numberOf(one), place]));
  const first = JSON.stringify(after[0]);
  // A log has lost its oldest lines.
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

/** First place and length of each part that has stayed together. */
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

/** Both are JSON that was read; undefined when they are the same. */
export function changesOf(before: unknown, after: unknown): unknown {
  if (Array.isArray(before) && Array.isArray(after)) return listChanges(before, after);
  // One that has such a field itself is told whole.
  if (isRecord(before) && isRecord(after) && !Object.hasOwn(after, PARTS)) return fieldChanges(before, after);
  return before === after ? undefined : whole(after);
}

/** The changes that make exactly this text of an old record; null where there are none that do. */
export function changesTo(text: string, before: unknown): string | null {
  const changes = changesOf(before, JSON.parse(text)) ?? {};
  return JSON.stringify(changed(before, changes)) === text ? JSON.stringify(changes) : null;
}

// What comes of it. It may have come from anywhere: no part of the old one is taken twice, so that nothing grows without end.

const change = (changes: Loose, part: string | number, old: unknown): unknown =>
  Object.hasOwn(changes, part) ? changed(old, changes[part]) : old;

function changedList(before: readonly unknown[], changes: Loose): unknown[] {
  const runs = changes[PARTS] ?? [0, before.length];
  if (!Array.isArray(runs)) throw new Error('changes to no list');
  const after: unknown[] = [];
  let next = 0;
  for (let run = 0; run < runs.length; run += 2) {
    const [place, length] = [Number(runs[run]), Number(runs[run + 1])];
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
  return Object.fromEntries(
    names.map((name) => [name, change(changes, name, Object.hasOwn(before, name) ? before[name] : undefined)]),
  );
}

/** The new record; the old one stays as it is, and shares with it what hasn't changed. */
export function changed(before: unknown, changes: unknown): unknown {
  if (Array.isArray(changes)) return changes[0];
  if (!isRecord(changes)) return changes;
  return Array.isArray(before) ? changedList(before, changes) : changedRecord(isRecord(before) ? before : {}, changes);
}
