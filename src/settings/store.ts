/**
 * The page's small storage. What the device has no room for, or forbids, its tab keeps for this visit in the state of the
 * history: that outlives a reload, and no other site can read it.
 */

export type StorageArea = 'localStorage' | 'sessionStorage';

type Kept = Readonly<Record<string, string | undefined>>;

function keptByTab(): Kept {
  try {
    return (history.state as { readonly kept?: Kept } | null)?.kept ?? {};
  } catch {
    return {};
  }
}

function keepInTab(place: string, value: string | undefined): void {
  const kept = keptByTab();
  if (kept[place] === value) return;
  try {
    history.replaceState({ ...history.state, kept: { ...kept, [place]: value } }, '');
  } catch {
    // The value in memory holds until the page closes.
  }
}

export function readStored(area: StorageArea, key: string): string | null {
  const kept = keptByTab()[`${area}.${key}`];
  if (kept !== undefined) return kept;
  try {
    return globalThis[area].getItem(key);
  } catch {
    return null;
  }
}

/** Null forgets it. */
export function writeStored(area: StorageArea, key: string, value: string | null): void {
  let left = value ?? undefined;
  try {
    if (value === null) globalThis[area].removeItem(key);
    else globalThis[area].setItem(key, value);
    left = undefined;
  } catch {
    // It is full or forbidden.
  }
  keepInTab(`${area}.${key}`, left);
}

export const readSetting = (key: string): string | null => readStored('localStorage', key);
export const writeSetting = (key: string, value: string): void => writeStored('localStorage', key, value);

export function readFlag(key: string, fallback: boolean): boolean {
  const stored = readSetting(key);
  return stored === '1' ? true : stored === '0' ? false : fallback;
}

export function writeFlag(key: string, on: boolean): void {
  writeSetting(key, on ? '1' : '0');
}

/** A switch that the page's address sets for this device, with `?name=1` or `?name=0`. */
export function addressFlag(name: string, fallback: boolean): boolean {
  const asked = new URLSearchParams(location.search).get(name);
  if (asked === '0' || asked === '1') writeSetting(`vd_${name}`, asked);
  return readFlag(`vd_${name}`, fallback);
}

/** The stored value when it is one of the choices. */
export function readChoice<T extends string | number>(key: string, choices: readonly T[]): T | null {
  const stored = readSetting(key);
  return choices.find((choice) => String(choice) === stored) ?? null;
}
