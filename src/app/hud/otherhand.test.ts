import { expect, test, vi } from 'vitest';
import { pressWithOtherHand } from './otherhand';

class Button extends EventTarget {
  closest = () => this;
}
const page = new EventTarget();
vi.stubGlobal('Element', Button);
vi.stubGlobal('MouseEvent', Event);
vi.stubGlobal('window', globalThis);
vi.stubGlobal('addEventListener', page.addEventListener.bind(page));
pressWithOtherHand();

test.each([
  ['while another rests on the picture, a finger presses', {}, true],
  ['a lone finger is left to the browser', { isPrimary: true }, false],
  ['a press that something has used at once is none', { defaultPrevented: true }, false],
  ['whoever slips off the button doesn’t mean it', { end: new Button() }, false],
])('%s', (_, { end, ...how }: { end?: Button; isPrimary?: boolean; defaultPrevented?: boolean }, presses) => {
  const button = new Button();
  const clicked = vi.fn();
  button.addEventListener('click', clicked);
  vi.stubGlobal('document', { elementFromPoint: () => end ?? button });
  for (const type of ['pointerdown', 'pointerup']) {
    const event = new Event(type);
    const touch = { pointerId: 2, pointerType: 'touch', isPrimary: false, target: button, ...how };
    for (const [name, value] of Object.entries(touch)) Object.defineProperty(event, name, { value });
    page.dispatchEvent(event);
  }
  expect(clicked).toHaveBeenCalledTimes(presses ? 1 : 0);
});
