/**
 * Flags take turns in one place, and so do the steps on the golden button and in the advisor's list. There a press that costs nothing
 * is for the one that he has had before him, also where the next flag has no button.
 */

export type Box = Pick<DOMRect, 'left' | 'right' | 'top' | 'bottom'>;
export type Point = readonly [x: number, y: number];

export const holds = ({ left, right, top, bottom }: Box, [x, y]: Point): boolean =>
  x >= left && x <= right && y >= top && y <= bottom;

const TURNS = '.banner, .qn, .step';
export const takesTurns = (element: Element): boolean => element.closest(TURNS) !== null;

/** A button, as it stands or has stood there. */
export interface Turn {
  /** Its name, and what it does. */
  readonly key: string;
  readonly does: Readonly<DOMStringMap>;
  /** Others take its place by themselves. */
  readonly turns: boolean;
  readonly box: Box;
}

export const turnOf = (button: HTMLElement, key: string, box: Box): Turn => ({
  key,
  box,
  turns: takesTurns(button),
  does: { ...button.dataset },
});

/** Whose turn it had been in that place, if it was another one's. */
export const turnBefore = (buttons: readonly Turn[], key: string, place: Point): Turn | undefined =>
  buttons.find((one) => one.turns && one.key !== key && holds(one.box, place));
