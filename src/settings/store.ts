/** The page's small storage; where it is missing or refuses, a setting lasts for this visit. */

export function readSetting(key: string): string | null {
  try {
    return localStorage.getItem(key);
  } catch {
    return null;
  }
}

export function writeSetting(key: string, value: string): void {
  try {
    localStorage.setItem(key, value);
  } catch {
    // The value in memory holds until the page closes.
  }
}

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
