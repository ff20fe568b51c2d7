/** What a page has as `localStorage`, for those who run without one: the server's threads, and tests. */
export const memoryStorage = (stored = new Map<string, string>()): Storage => ({
  getItem: (key) => stored.get(key) ?? null,
  setItem: (key, value) => void stored.set(key, value),
  removeItem: (key) => void stored.delete(key),
  clear: () => stored.clear(),
  key: (i) => [...stored.keys()][i] ?? null,
  get length() {
    return stored.size;
  },
});
