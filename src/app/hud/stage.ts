import type { GameUi } from '../gameui';

/** Where the city may speak: the free places between what the player has open, looked for again with the HUD. */

interface Box {
  readonly left: number;
  readonly top: number;
  readonly right: number;
  readonly bottom: number;
}

interface Place {
  x: number;
  y: number;
  w: number;
}

interface Wish {
  /** Width that it likes, that it needs, and its height. */
  readonly w: number;
  readonly least: number;
  readonly h: number;
}

const EDGE = 8;
const GAP = 6;
const FLAG: Wish = { w: 380, least: 250, h: 50 };
const SLIP: Wish = { w: 420, least: 250, h: 50 };
/** Where there is height to spare a slip rather goes up than grows narrow. */
const SLIP_HIGH: Wish = { ...SLIP, least: 320 };
const LOW = 560;

/** What nobody may speak over. */
const HELD =
  '.hxl, .hxm, .hxr, #quest, #hudbl .hb, #hudbr .hb, #chattab .hb, #side.show, #selbar.show > *, #nav.show, #advice.show, #alerts.show, #hxmore.show, #ufkhall.show';

function boxes(selector: string): Box[] {
  const found: Box[] = [];
  for (const element of document.querySelectorAll(selector)) {
    const box = element.getBoundingClientRect();
    if (box.width > 0 && box.height > 0) found.push(box);
  }
  return found;
}

/** The widest free stretch of a band of the screen, and the wish as near to the middle of it as it goes. */
function within(held: readonly Box[], y: number, { w, least, h }: Wish): Place | null {
  const inBand = held.filter(({ top, bottom }) => top < y + h + GAP && bottom > y - GAP);
  let from = EDGE;
  let best = { from: 0, to: 0 };
  for (const { left, right } of [...inBand].sort((a, b) => a.left - b.left)) {
    if (left - GAP - from > best.to - best.from) best = { from, to: left - GAP };
    from = Math.max(from, right + GAP);
  }
  if (innerWidth - EDGE - from > best.to - best.from) best = { from, to: innerWidth - EDGE };
  const room = best.to - best.from;
  if (room < least) return null;
  const width = Math.min(w, room);
  return { x: Math.max(best.from, Math.min((innerWidth - width) / 2, best.to - width)), y, w: width };
}

/** The first band from an edge inward that has room. */
function find(held: readonly Box[], wish: Wish, top: number, below: boolean): Place {
  const { h } = wish;
  const bands = below
    ? [innerHeight - EDGE - h, ...held.map(({ top }) => top - GAP - h)].sort((a, b) => b - a)
    : [top, ...held.map(({ bottom }) => bottom + GAP)].sort((a, b) => a - b);
  for (const y of bands) {
    const place = y >= top && y + h <= innerHeight - EDGE ? within(held, y, wish) : null;
    if (place) return place;
  }
  return { x: EDGE, y: below ? innerHeight - EDGE - h : top, w: Math.min(wish.w, innerWidth - 2 * EDGE) };
}

/** Flags hang from above, slips lie below; both keep off each other and off everything that is open. */
export function setStage(ui: GameUi): void {
  const held = boxes(HELD);
  const top = Math.max(EDGE, ...boxes('.hxl, .hxm, .hxr').map(({ bottom }) => bottom + GAP));
  const flag = find(held, FLAG, top, false);
  const flagBox = { left: flag.x, top: flag.y, right: flag.x + flag.w, bottom: flag.y + 2 * FLAG.h };
  const wish = innerHeight > LOW ? SLIP_HIGH : SLIP;
  const slip = find([...held, flagBox, ...boxes('#tutor:not(.tut-off) .tut-bub')], wish, top, true);
  const { style } = ui.root;
  const set = (name: string, value: number): void => {
    const px = `${Math.round(value)}px`;
    if (style.getPropertyValue(name) !== px) style.setProperty(name, px);
  };
  set('--flag-x', flag.x);
  set('--flag-y', flag.y);
  set('--flag-w', flag.w);
  set('--slip-x', slip.x);
  set('--slip-b', innerHeight - slip.y - SLIP.h);
  set('--slip-w', slip.w);
}
