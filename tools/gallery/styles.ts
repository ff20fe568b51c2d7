const styles = import.meta.glob('/src/styles/*.css');

/** The game's own style sheets. */
export async function loadStyles(): Promise<void> {
  // In this order, so that variables and shared components stand before what refines them.
  const order = (path: string): number => ['theme', 'components'].findIndex((name) => path.includes(name)) >>> 0;
  const paths = Object.keys(styles).sort((a, b) => order(a) - order(b) || a.localeCompare(b));
  for (const path of paths) await styles[path]?.();
}
