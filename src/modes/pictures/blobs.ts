/** Connected groups of marked pixels, each with its pixels' places; neighbours touch at a side. */
export function groupsOf(marks: Uint8Array, w: number): number[][] {
  const left = marks.slice();
  const groups: number[][] = [];
  for (let i = 0; i < left.length; i++) {
    if (!left[i]) continue;
    const group = [i];
    left[i] = 0;
    for (let k = 0; k < group.length; k++) {
      const at = group[k] ?? 0;
      const x = at % w;
      for (const next of [x > 0 ? at - 1 : -1, x < w - 1 ? at + 1 : -1, at - w, at + w]) {
        if (next < 0 || !left[next]) continue;
        left[next] = 0;
        group.push(next);
      }
    }
    groups.push(group);
  }
  return groups;
}

/** The first of the largest. */
export const largestBlob = (groups: readonly number[][]): number[] =>
  groups.reduce((best, group) => (group.length > best.length ? group : best), []);
