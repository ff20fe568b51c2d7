import type { GameUi } from '../gameui';
import { type Box, FLAG, flagPlace, GAP, slipPlace } from './places';

/** What lies over the city, measured when something has opened, closed or grown, and the places that this leaves to speak. */

/** The boards along the upper edge. */
export const BOARDS = '#hudtl > *, .hxr > *, #hudtc > *, #hudtr > .hmoney';
const HELD = `${BOARDS}, #quest, #hudlc .hb, #hudtr .hb, #hudbl .hb, #hudbr .hb, #chattab .hb, #side.show, #selbar.show > *, #nav.show, #advice.show, #alerts.show, #hxmore.show`;
const CARDS = '#sgslot > *, #evslot > *, #ufkhall.show';
const BUBBLE = '#tutor:not(.tut-off) .tut-bub';
const SPEAKERS = '#bnr > *, #toasts > *, #feed > p';

/** Something that walks over the screen isn't measured at every step. */
const REST_MS = 200;
const GLIDE_MS = 300;
/** Over a window slips lie above the buttons at its foot. */
const WINDOW_FOOT = 78;

export class OnScreen {
  /** Something has changed since the last look. */
  stale = true;
  measuredAt = Number.NEGATIVE_INFINITY;
  /** A window hides the city. */
  covered = false;
  /** Where the advisor's bubble stands; empty while he is silent. */
  bubble = '';
  /** Lower edge of the boards. */
  top = 0;
  held: readonly Box[] = [];
  readonly #sizes = new ResizeObserver(() => {
    this.stale = true;
  });

  watch(...elements: readonly Element[]): void {
    for (const element of elements) this.#sizes.observe(element);
  }

  advise(bubble: string, now: number): void {
    if (bubble === this.bubble) return;
    this.bubble = bubble;
    // It glides to its place.
    if (!this.stale) this.measuredAt = now + GLIDE_MS - REST_MS;
    this.stale = true;
  }

  cover(covered: boolean): void {
    if (covered !== this.covered) this.stale = true;
    this.covered = covered;
  }
}

function boxes(selector: string): Box[] {
  const found: Box[] = [];
  for (const element of document.querySelectorAll(selector)) {
    const box = element.getBoundingClientRect();
    if (box.width > 0 && box.height > 0) found.push(box);
  }
  return found;
}

/** Flags hang from above, slips lie below; both keep off each other and off everything that is open. True when they may have moved. */
export function placeSpeakers(ui: GameUi, now: number): boolean {
  const { onScreen } = ui;
  if (!onScreen.stale || now - onScreen.measuredAt < REST_MS) return false;
  onScreen.stale = false;
  onScreen.measuredAt = now;
  const screen = { w: innerWidth, h: innerHeight };
  const held = boxes(HELD);
  const bubble = boxes(BUBBLE);
  const cards = boxes(CARDS);
  onScreen.top = Math.max(0, ...boxes(BOARDS).map(({ bottom }) => bottom));
  const top = onScreen.top + GAP;
  // The advisor makes room for a flag.
  const flag = flagPlace(held, screen, top);
  const slip = onScreen.covered
    ? slipPlace([], { ...screen, h: screen.h - WINDOW_FOOT }, top)
    : slipPlace(held, screen, top, flag, [...bubble, ...cards]);
  const { style } = ui.root;
  const set = (name: string, value: number): void => style.setProperty(name, `${Math.round(value)}px`);
  set('--flag-x', flag.x);
  set('--flag-y', flag.y);
  set('--flag-w', flag.w);
  set('--slip-x', slip.x);
  set('--slip-b', screen.h - slip.y - FLAG.h);
  set('--slip-w', slip.w);
  onScreen.held = [...held, ...bubble, ...boxes(`${CARDS}, ${SPEAKERS}`)];
  return true;
}
