/** The page's small storage; where the device has none, the tab's name keeps all for this visit: it outlives a reload. */

export type StorageArea = 'localStorage' | 'sessionStorage';

/** Null where nothing may be stored. */
function storageOf(area: StorageArea): Storage | null {
  try {
    return globalThis[area] ?? null;
  } catch {
    return null;
  }
}

function keptByTab(): Readonly<Record<string, string>> {
  try {
    return { ...JSON.parse(window.name) };
  } catch {
    return {};
  }
}

export function readStored(area: StorageArea, key: string): string | null {
  const storage = storageOf(area);
  return storage ? storage.getItem(key) : (keptByTab()[`${area}.${key}`] ?? null);
}

/** Null forgets it. */
export function writeStored(area: StorageArea, key: string, value: string | null): void {
  const storage = storageOf(area);
  try {
    if (!storage) window.name = JSON.stringify({ ...keptByTab(), [`${area}.${key}`]: value ?? undefined });
    else if (value === null) storage.removeItem(key);
    else storage.setItem(key, value);
  } catch {
    // It is full, or there is no tab: the value in memory holds until the page closes.
  }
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
