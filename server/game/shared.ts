/** What everybody asks for is worked out once and serves all who ask within that time. */
export function shared<T>(ms: number, work: () => T): { (): T; renew(): void } {
  let last: { readonly at: number; readonly value: T } | null = null;
  const get = (): T => {
    const now = Date.now();
    if (!last || now < last.at || now - last.at >= ms) last = { at: now, value: work() };
    return last.value;
  };
  return Object.assign(get, {
    renew() {
      last = null;
    },
  });
}
