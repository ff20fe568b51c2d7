import { beforeEach, expect, test, vi } from 'vitest';

/** A page with one button, whose title a resting finger reads. */
const heard = new Map<string, ((event: object) => void)[]>();
const slip = { remove: vi.fn(), textContent: '', style: {}, offsetWidth: 80, offsetHeight: 20 };
class Element {
  constructor(readonly grey = false) {}
  closest = (what: string) => (what.includes(':disabled') && !this.grey ? null : this);
  matches = () => false;
  getAttribute = () => 'What it does';
  contains = (other: object) => other === target;
}
vi.stubGlobal('Element', Element);
vi.stubGlobal('Node', Element);
vi.stubGlobal('document', { createElement: () => slip, body: { append: vi.fn() } });
vi.stubGlobal('window', globalThis);
vi.stubGlobal('innerWidth', 844);
vi.stubGlobal('innerHeight', 390);
vi.stubGlobal('addEventListener', (kind: string, listener: (event: object) => void) => {
  heard.set(kind, [...(heard.get(kind) ?? []), listener]);
});
vi.mock('../../windows/press', () => ({ refuse: vi.fn(), spendPress: vi.fn() }));
const { tipsByTouch } = await import('./touchtip');
const answers = vi.fn(() => false);
tipsByTouch(answers);

const target = new Element();
const send = (kind: string, timeStamp: number, more: object = {}): void => {
  for (const listener of heard.get(kind) ?? []) {
    listener({ pointerType: 'touch', target, clientX: 9, clientY: 9, timeStamp, ...more });
  }
};

beforeEach(() => {
  vi.useFakeTimers();
});

test.each([
  ['a tap', 100, 0, true, 'touch'],
  ['a tap that a busy page hears of late', 100, 600, true, 'touch'],
  ['a finger that rests', 700, 700, false, 'touch'],
  ['a pen that rests', 700, 700, false, 'pen'],
  ['a mouse button that is held', 700, 700, true, 'mouse'],
])('%s: it lay there %d ms, the page took %d ms', (_, lay, took, presses, pointerType) => {
  const swallowed = vi.fn();
  send('pointerdown', 5000, { pointerType });
  vi.advanceTimersByTime(took);
  send('pointerup', 5000 + lay);
  send('click', 5000 + lay, { preventDefault: swallowed, stopImmediatePropagation: vi.fn() });
  expect(swallowed.mock.calls.length === 0).toBe(presses);
});

test.each([
  ['swipes', 'pointermove', { clientY: 60 }],
  ['scrolls the list in which it lies', 'scroll', { target: new Element() }],
])('what a slow finger has been told goes again once it %s', (_, kind, more) => {
  send('pointerdown', 5000);
  vi.advanceTimersByTime(600);
  slip.remove.mockClear();
  send(kind, 5700, more);
  expect(slip.remove).toHaveBeenCalled();
});

test.each([
  ['says itself why it is refused', true, 100, {}, 1, false],
  ['has a tip', false, 100, {}, 1, true],
  // The tip has come meanwhile.
  ['is asked by a resting finger', true, 700, {}, 0, true],
  ['lies under a swipe', true, 100, { clientY: 60 }, 0, false],
  ['is pressed with the right button', true, 100, { button: 2 }, 0, false],
])('a grey button that %s', (_, says, lay, more, asked, tip) => {
  const grey = new Element(true);
  answers.mockClear().mockReturnValue(says);
  slip.textContent = '';
  send('pointerdown', 5000, { target: grey, ...more, clientY: 9 });
  vi.advanceTimersByTime(lay);
  send('pointermove', 5000 + lay, { target: grey, ...more });
  send('pointerup', 5000 + lay, { target: grey });
  expect(answers).toHaveBeenCalledTimes(asked);
  expect(slip.textContent !== '').toBe(tip);
  // Once it has been read it goes, whether anybody touches the screen or not.
  slip.remove.mockClear();
  vi.advanceTimersByTime(10_000);
  expect(slip.remove.mock.calls.length > 0).toBe(tip);
});
