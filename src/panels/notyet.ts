import type { Ui } from './ui';

/** Stands in for a window that isn't built yet: its name, on a slip of paper. */
export function notYet(ui: Ui, name: string): void {
  ui.toast(`🚧 ${name}`);
}
