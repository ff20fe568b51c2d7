/**
 * A phone is held in two hands: while one thumb moves the picture, the other presses buttons. Browsers make a click only of a
 * finger that is alone on the glass.
 */

const PRESSED = 'button:enabled, a, [role=button], [data-act]';

const buttonAt = (target: Element | null): Element | null => target?.closest(PRESSED) ?? null;

export function pressWithOtherHand(): void {
  let down: PointerEvent | null = null;
  const options = { capture: true, passive: true } as const;
  const begin = (event: PointerEvent): void => {
    if (event.pointerType === 'touch' && !event.isPrimary) down = event;
  };
  const end = (event: PointerEvent): void => {
    if (event.pointerId !== down?.pointerId) return;
    const { target, defaultPrevented } = down;
    down = null;
    const button = target instanceof Element ? buttonAt(target) : null;
    const { clientX, clientY } = event;
    // Whoever uses a press at once waits for no click.
    if (!button || defaultPrevented || buttonAt(document.elementFromPoint(clientX, clientY)) !== button) return;
    // With a count it belongs to the press before it, as one by the browser does.
    const click = { bubbles: true, cancelable: true, composed: true, view: window, detail: 1, clientX, clientY };
    target?.dispatchEvent(new MouseEvent('click', click));
  };
  addEventListener('pointerdown', begin, options);
  addEventListener('pointerup', end);
  addEventListener('pointercancel', ({ pointerId }) => {
    if (pointerId === down?.pointerId) down = null;
  });
}
