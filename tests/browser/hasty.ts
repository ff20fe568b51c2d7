import { lookAtButtons, noteClick, notePress } from '../../src/windows/press';

/** Runs in the page: two presses in a row in one place, of which the second meets what lies there by then. */
export function pressTwice(selector: string, settle = (): void => {}): void {
  const { x = 0, y = 0, width = 0, height = 0 } = document.querySelector(selector)?.getBoundingClientRect() ?? {};
  const at = { bubbles: true, cancelable: true, clientX: x + width / 2, clientY: y + height / 2, detail: 1 };
  const look = (ago = 0): void => {
    const now = performance.now() - ago;
    lookAtButtons(now, now);
  };
  look(200);
  for (const _ of [1, 2]) {
    const down = new PointerEvent('pointerdown', at);
    const target = document.elementFromPoint(at.clientX, at.clientY);
    target?.dispatchEvent(down);
    notePress(down);
    target?.dispatchEvent(new MouseEvent('click', at));
    settle();
    look();
  }
  // The presses that follow are only clicks here.
  noteClick(new MouseEvent('click'));
}
