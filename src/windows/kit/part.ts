/** A piece of markup that was just written; none is a slip of the pen. */
export function partOf(root: ParentNode, selector: string): HTMLElement {
  const part = root.querySelector<HTMLElement>(selector);
  if (!part) throw new Error(`The markup has no ${selector}.`);
  return part;
}
