/** Nobody moves away under a finger: whoever stands in a list keeps his place as long as it is open, and others come after him. */
export function inPlace<T extends { readonly id: number }>(places: Map<number, number>, sorted: readonly T[]): T[] {
  for (const { id } of sorted) if (!places.has(id)) places.set(id, places.size);
  return [...sorted].sort((a, b) => (places.get(a.id) ?? 0) - (places.get(b.id) ?? 0));
}
