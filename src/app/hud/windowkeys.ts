import { pressByEnter } from '../../windows/press';
import type { GameUi } from '../gameui';

/** Keys stay with the window that lies on top: Tab goes round in it, and Enter gives the answer that it suggests. */

const WINDOWS =
  '#left.show > .win, #menu.show > .mwin, #modal.show > .box, [data-window].show > .box, #world, #chat.show';
const PRESSED = 'button, a, [role=button]';
const STOPS = ':is(button, input, select, textarea):enabled, a[href], [tabindex="0"]';
/** The advisor's word and the question of a dialog or of the map; what a window sells takes a press of its own. */
const ANSWERS =
  '#tutor:not(.tut-off) .tut-ok, :is(#modal, .lastword).show .btn.gold:enabled, #world .wask ~ .acts .btn.gold:enabled';

/** Nothing lies over its middle, and that is on the screen. */
function isOnTop(element: Element): boolean {
  const { x, y, width, height } = element.getBoundingClientRect();
  return width > 0 && element.contains(document.elementFromPoint(x + width / 2, y + height / 2));
}

const topWindow = (): HTMLElement | undefined => [...document.querySelectorAll<HTMLElement>(WINDOWS)].find(isOnTop);

/** What keys have pressed, the latest last. */
const pressed: HTMLElement[] = [];
const KEPT = 8;

/** A window that has closed leaves the focus nowhere: he goes on at the button that had opened it. */
function goBack(): boolean {
  if (document.activeElement !== document.body) return false;
  let last = pressed.pop();
  while (last && !isOnTop(last)) last = pressed.pop();
  last?.focus();
  return last !== undefined;
}

function goRound(event: KeyboardEvent): void {
  if (goBack()) {
    event.preventDefault();
    return;
  }
  const window = topWindow();
  const all = [...(window?.querySelectorAll<HTMLElement>(STOPS) ?? [])];
  const stops = all.filter((stop) => stop.getClientRects().length > 0);
  if (stops.length === 0) return;
  const at = stops.indexOf(document.activeElement as HTMLElement);
  const [end, start] = event.shiftKey ? [0, stops.length - 1] : [stops.length - 1, 0];
  // Between its ends the browser knows the way.
  if (at >= 0 && at !== end) return;
  event.preventDefault();
  stops[start]?.focus();
}

/** The golden button of whatever asks something; where several shine, none is the answer. */
function answer(): HTMLElement | undefined {
  const [first, ...others] = [...document.querySelectorAll<HTMLElement>(ANSWERS)].filter(isOnTop);
  return others.length === 0 ? first : undefined;
}

/** `inRoom`: another view has the screen, with keys of its own. */
export function listenInWindows(ui: GameUi, inRoom: () => boolean): void {
  /** The focus was brought by Tab, and is not only where the mouse has clicked last. */
  let tabbed = false;
  const forget = (): void => {
    tabbed = false;
  };
  /**
   * The mouse leaves the focus on what it has pressed: a key would press that once more. One that is held down would press the
   * chosen button again, and so answer what it has just asked.
   */
  function holdKey(event: KeyboardEvent): void {
    const { key, target, repeat } = event;
    if ((key !== 'Enter' && key !== ' ') || !(target instanceof Element) || !target.matches(PRESSED)) return;
    if (repeat || !tabbed) event.preventDefault();
    else if (event.type === 'keydown' && target instanceof HTMLElement) {
      pressed.push(target);
      if (pressed.length > KEPT) pressed.shift();
    }
  }
  function enter(event: KeyboardEvent): void {
    const { target } = event;
    const typing = target instanceof Element && target.matches('input, textarea, select');
    const chosen = tabbed && document.activeElement !== document.body;
    if (typing || chosen || event.repeat || ui.modal.inert) return;
    const golden = answer();
    if (golden) pressByEnter(golden, event);
    else if (inRoom() || ui.watching !== null || ui.overlaid || topWindow()) return;
    else ui.act('chat');
    event.preventDefault();
    event.stopImmediatePropagation();
  }
  addEventListener('pointerdown', forget, { capture: true, passive: true });
  // Some browsers press by Space only as it comes up.
  addEventListener('keyup', holdKey, { capture: true });
  addEventListener(
    'keydown',
    (event) => {
      holdKey(event);
      if (event.key === 'Tab') {
        tabbed = true;
        goRound(event);
      } else if (event.key === 'Enter') enter(event);
    },
    { capture: true },
  );
}
