/**
 * What everybody asks for is worked out once and serves all who ask the same within that time, counted from when it was
 * ready.
 */
export function shared<T, K extends readonly (string | number)[]>(ms: number, work: (...what: K) => T) {
  const known = new Map<string, { readonly at: number; readonly value: T }>();
  const get = (...what: K): T => {
    const key = what.join();
    const now = Date.now();
    const last = known.get(key);
    if (last && now >= last.at && now - last.at < ms) return last.value;
    for (const [old, { at }] of known) if (now < at || now - at >= ms) known.delete(old);
    const value = work(...what);
    known.set(key, { at: Date.now(), value });
    return value;
  };
  return Object.assign(get, { renew: () => known.clear() });
}
