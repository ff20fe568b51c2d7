import { isProtoPanel, type ProtoPanel } from '../proto';
import type { Ui } from '../ui';

/** The management window: which tab is open, and its view. */
export function renderLeft(ui: Ui): void {
  for (const button of ui.left.querySelectorAll<HTMLElement>('.tabs [data-act="tab"]')) {
    button.classList.toggle('on', button.dataset.v === ui.tab);
  }
  ui.set(ui.leftSub, '');
  ui.set(ui.leftBody, '');
}

/** The screen whose layout switch decides how the open tab looks. */
export function pxLeft(ui: Ui): ProtoPanel | undefined {
  const id = ui.tab === 'manage' && ui.mtab !== 'main' ? ui.mtab : ui.tab;
  return isProtoPanel(id) ? id : undefined;
}
