/** Notes the values that these fields have now; calling the answer puts them back. */
export function borrow<T extends object>(owner: T, ...names: readonly (keyof T)[]): () => void {
  const before = names.map((name) => [name, owner[name]] as const);
  return () => {
    for (const [name, value] of before) owner[name] = value;
  };
}
