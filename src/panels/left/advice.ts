import type { Ui } from '../ui';

/** What the advisor has to say, empty when he is content. */
export function adviceHtml(_ui: Ui): string {
  return '';
}
