import type { Ui } from './ui';

/**
 * Where he goes who leaves something: to what he had opened it from. Whoever opens it says nothing for that: it is known where
 * he has pressed last.
 */

/** Something that lies over the city, or takes its place. */
export interface Place {
  /** What opens under the same name is the same place. */
  readonly name: string;
  readonly isOpen: boolean;
  /** Shows it again as it was. Without it the way back leads past it. */
  open?(): void;
}

/** Parts of the page, and what they show now. */
const parts = new WeakMap<Element, () => Place | undefined>();
/** From where each place was opened; nothing for one that was opened from the city, or by itself. */
const origins = new Map<string, Place>();
/** Where he has pressed last. */
let from: Place | undefined;

export function placeIn(root: Element, shown: () => Place | undefined): void {
  parts.set(root, shown);
}

/** The dialog on screen. All without a name are one place, to which nothing leads back. */
export function dialogPlace(ui: Pick<Ui, 'modalOpen' | 'pxModal'>): Place {
  const dialog = ui.pxModal;
  const nameNow = (): string => `dialog ${ui.pxModal?.k ?? ''}`;
  const name = nameNow();
  return {
    name,
    get isOpen() {
      return ui.modalOpen && nameNow() === name;
    },
    ...(dialog?.open && { open: () => dialog.open?.() }),
  };
}

/** He presses something: what opens now he has opened from there. */
export function notePlace(target: EventTarget | null): void {
  let part = target instanceof Element ? target : null;
  while (part && !parts.has(part)) part = part.parentElement;
  from = part ? parts.get(part)?.() : undefined;
}

/** What opens now does so by itself. */
export function fromNowhere(): void {
  from = undefined;
}

function leadsTo(place: Place | undefined, name: string): boolean {
  for (let at = place; at; at = origins.get(at.name)) if (at.name === name) return true;
  return false;
}

/** The nearest place on the way there that is open, or can be shown again. */
function stillThere(place: Place | undefined): Place | undefined {
  let at = place;
  while (at && !at.isOpen && !at.open) at = origins.get(at.name);
  return at;
}

/** Each place, as it opens. Who comes round to it in a circle, or is led back to it, leaves it to where he first came from. */
export function entered(place: Place): void {
  if (leadsTo(from, place.name)) return;
  const back = stillThere(from);
  if (back) origins.set(place.name, back);
  else origins.delete(place.name);
}

/** Brings a place back, with the way that had led to it. */
export function showAgain(place: Place): void {
  from = place;
  place.open?.();
}

/** He has closed it himself: he is back where he had opened it. */
export function leftBehind(place: Place): void {
  const back = stillThere(origins.get(place.name));
  if (back && !back.isOpen) showAgain(back);
  // What opens there without a press of his doesn't lead back to what he has just left.
  else from = back;
}
