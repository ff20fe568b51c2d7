/** Whoever changes for a while what belongs to others notes it here first; the answer gives it back as it was. */
export function borrow<T extends object>(owner: T, ...names: readonly (keyof T)[]): () => void {
  const before = names.map((name) => [name, owner[name]] as const);
  return () => {
    for (const [name, value] of before) owner[name] = value;
  };
}
