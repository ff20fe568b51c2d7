/** Moves what earlier releases stored on this device to the names of today. */

const LEGACY_KEY_PREFIXES = [
  ['kelmorant_', 'vandrith_'],
  ['kq_', 'vd_'],
] as const;

function moveKey(storage: Storage, key: string): void {
  for (const [legacy, current] of LEGACY_KEY_PREFIXES) {
    if (!key.startsWith(legacy)) continue;
    const name = current + key.slice(legacy.length);
    const value = storage.getItem(key);
    if (value !== null && storage.getItem(name) === null) storage.setItem(name, value);
    storage.removeItem(key);
  }
}

/** A value stored under its present name wins over an old one. */
export function moveLegacyKeys(): void {
  try {
    const keys = Array.from({ length: localStorage.length }, (_, i) => localStorage.key(i));
    for (const key of keys) if (key !== null) moveKey(localStorage, key);
  } catch {
    // Without a storage there is nothing to move.
  }
}
