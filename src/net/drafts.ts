import { isRecord } from '../core/outside';
import { nameSeed } from '../core/rand';
import { readSetting, writeStored } from '../settings/store';
import { credentials } from './credentials';

/**
 * What the lord is still making, such as a picture or a long text, until it is saved, sent or dropped: a phone may throw the
 * page away at any moment. Each lord of the device has his own.
 */

/** Which there are, the one changed last at the end. */
const LIST = 'vd_drafts';
/** Letters of all drafts on this device: the oldest make room for new ones. */
const ROOM = 800_000;

interface Entry {
  readonly lord: string;
  readonly place: string;
  readonly size: number;
}

/** No subject has a `_` in its name: no two lords share a place. */
const placeOf = (subject: string): string => `vd_draft_${subject}_${credentials.name}`;

function parse(place: string): unknown {
  try {
    return JSON.parse(readSetting(place) ?? 'null');
  } catch {
    return null;
  }
}

const write = (place: string, text: string | null): void => writeStored('localStorage', place, text);

const isEntry = (v: unknown): v is Entry =>
  isRecord(v) && typeof v['lord'] === 'string' && typeof v['place'] === 'string' && Number.isFinite(v['size']);

function entries(): Entry[] {
  const list = parse(LIST);
  return Array.isArray(list) ? list.filter(isEntry) : [];
}

/** Forgets all others. */
function keepOnly(list: readonly Entry[], all: readonly Entry[]): void {
  for (const entry of all) if (!list.includes(entry)) write(entry.place, null);
  write(LIST, list.length ? JSON.stringify(list) : null);
}

/**
 * A number that stands for something saved. A draft keeps it in `was`: if another version has been saved since the draft was
 * begun, the lord sees that one, and is offered his draft.
 */
export const basisOf = (saved: unknown): number => nameSeed(JSON.stringify(saved) ?? '');

/** Null when there is none; whoever reads it looks whether it is sound. */
export const readDraft = (subject: string): unknown => parse(placeOf(subject));

/** Null forgets it. */
export function writeDraft(subject: string, draft: unknown): void {
  const place = placeOf(subject);
  const all = entries();
  const others = all.filter((entry) => entry.place !== place);
  if (draft === null) {
    if (others.length < all.length) keepOnly(others, all);
    return;
  }
  const text = JSON.stringify(draft);
  let free = ROOM - text.length;
  // From the newest on, as far as there is room.
  const kept = others.reverse().filter(({ size }) => (free -= size) >= 0);
  keepOnly([...kept.reverse(), { lord: credentials.name, place, size: text.length }], all);
  write(place, text);
}

/** An earlier lord of this name has left them. */
export function forgetDrafts(): void {
  const all = entries();
  keepOnly(
    all.filter(({ lord }) => lord !== credentials.name),
    all,
  );
}
