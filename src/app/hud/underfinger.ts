/**
 * A press is meant for what lay under the finger a moment ago. Whatever has moved, grown or opened there since takes none:
 * else a tap on a cross that has just given way would pay for what came after it.
 */

/** So long a button is seen in its place before it takes a press. */
const MOMENT_MS = 350;
const LOOK_EVERY_MS = 100;
/** A busy page hears of a press late. */
const KEPT_MS = 1500;
/** A button that gives way a little is still the same. */
const SLACK = 12;
const BUTTONS = 'button, a, [data-act], .toast.act';

interface Standing {
  readonly deed: string;
  readonly box: DOMRect;
}

interface Look {
  /** On screen since then; it is known at the frame after it was taken. */
  since: number;
  readonly buttons: readonly Standing[];
}

export class UnderFinger {
  readonly looks: Look[] = [];
  lookedAt = Number.NEGATIVE_INFINITY;
  /** The last button that was pressed. */
  last: Standing | null = null;
  lastAt = Number.NEGATIVE_INFINITY;
  /** When the player last scrolled. */
  scrolledAt = Number.NEGATIVE_INFINITY;
}

/** He moves the buttons himself, and so does the list that rolls on after his finger: where they stood says nothing any more. */
export function noteScroll(under: UnderFinger, { type, timeStamp }: Event): void {
  if (type === 'scroll') {
    if (timeStamp - under.scrolledAt > MOMENT_MS) return;
    under.looks.length = 0;
  }
  under.scrolledAt = timeStamp;
}

const holds = ({ left, right, top, bottom }: DOMRect, x: number, y: number, slack = 0): boolean =>
  x > left - slack && x < right + slack && y > top - slack && y < bottom + slack;

/** Of three parts of a value the last is what a switch goes on to: `city:ground:mode`. */
const SWITCH = /^([^:]+:[^:]+):[^:]+$/;

/**
 * What it does. The value of a plus or a minus goes on with each press: those are known by their sign, and a switch by all but
 * its last part.
 */
function deedOf({ attributes, textContent }: Element): string {
  const text = textContent ?? '';
  let deed = '';
  for (const { name, value } of attributes) {
    if (name.startsWith('data-')) deed += `${name}=${text.length === 1 ? text : value.replace(SWITCH, '$1')} `;
  }
  // Only a count or a clock on it may change.
  return deed || text.replace(/\d+/g, '');
}

/** At the beginning of a frame, when the page is laid out as it is seen. In a room the buttons stay where they are. */
export function lookAtButtons(under: UnderFinger, now: number): void {
  const { looks } = under;
  const latest = looks.at(-1);
  if (latest) latest.since = Math.min(latest.since, now);
  if (document.body.classList.contains('axon')) looks.length = 0;
  else if (now - under.lookedAt >= LOOK_EVERY_MS) {
    under.lookedAt = now;
    const buttons: Standing[] = [];
    for (const button of document.querySelectorAll(BUTTONS)) {
      const box = button.getBoundingClientRect();
      if (box.width > 0) buttons.push({ deed: deedOf(button), box });
    }
    looks.push({ since: Number.POSITIVE_INFINITY, buttons });
    while ((looks[1]?.since ?? now) < now - KEPT_MS) looks.shift();
  }
}

/** The button under the finger has come there only just now: the press was meant for something else. */
export function cameUnder(under: UnderFinger, { target, clientX: x, clientY: y, timeStamp }: PointerEvent): boolean {
  const button = target instanceof Element && target.closest(BUTTONS);
  if (!button) return false;
  const { last, lastAt, looks } = under;
  const seenBy = timeStamp - MOMENT_MS;
  const deed = deedOf(button);
  const before = looks.filter(({ since }) => since <= seenBy).at(-1);
  const stood = !before || before.buttons.some((one) => one.deed === deed && holds(one.box, x, y, SLACK));
  // What lay below a panel stood there, too, but the second tap was for the panel.
  const uncovered = last !== null && lastAt > seenBy && last.deed !== deed && holds(last.box, x, y);
  under.last = { deed, box: button.getBoundingClientRect() };
  under.lastAt = timeStamp;
  return !stood || uncovered;
}
