import { chats } from '../hud/scene';
import { CITY_WINDOWS } from '../hud/speak';
import type { StepAnchor, TargetRect, TargetState } from './types';

/** Questions to the page. They make the browser lay it out, so each is asked only now and then. */

const BUSY_EVERY = 250;
const HERE_EVERY = 300;
const ELEMENT_EVERY = 400;
const COVER_EVERY = 200;

/** An answer that holds for some milliseconds. */
export class Remembered<T> {
  private at = Number.NEGATIVE_INFINITY;
  private key = '';
  private value: T | undefined;

  constructor(
    private readonly period: number,
    private readonly ask: () => T,
  ) {}

  get(now: number, key = ''): T {
    if (this.value === undefined || key !== this.key || now - this.at >= this.period) {
      this.value = this.ask();
      this.at = now;
      this.key = key;
    }
    return this.value;
  }
}

const topAt = (x: number, y: number): Element | undefined =>
  document.elementsFromPoint(x, y).find((element) => !element.closest('#tutor'));

/** Whether a point of the city can be seen: not under the HUD, from where the camera can move it, nor under a window. */
export function cityPointState(x: number, y: number): TargetState {
  const top = topAt(x, y);
  if (!top || top.id === 'game') return 'on';
  return top.closest('#ui') && !top.closest('#left, #modal, #menu, #hxmore') ? 'off' : 'hid';
}

// Controls of the interface

const inWindow = (x: number, y: number): boolean => x >= 0 && y >= 0 && x < innerWidth && y < innerHeight;

/** Nothing lies over the middle of the element. */
function clearAtCentre(element: Element, box: DOMRect): boolean {
  const top = topAt(box.x + box.width / 2, box.y + box.height / 2);
  if (!top || top === document.body || top === document.documentElement) return false;
  return top.id === 'game' || element.contains(top) || top.contains(element);
}

function findControl(selectors: readonly string[]): Element | null {
  let first: Element | null = null;
  for (const selector of selectors) {
    const element = document.querySelector(selector);
    const box = element?.getBoundingClientRect();
    if (!element || !box || box.width < 1 || box.height < 1) continue;
    first ??= element;
    if (selectors.length === 1) return element;
    if (inWindow(box.x + box.width / 2, box.y + box.height / 2) && clearAtCentre(element, box)) return element;
  }
  return first;
}

/** The reader of a panel has scrolled on: the row lies beyond its edge, or under its head. */
function scrolledAway(element: Element, { top, bottom, height }: DOMRect): boolean {
  const body = element.closest('#side .body');
  if (!body) return false;
  const seen = body.getBoundingClientRect();
  const head = body.querySelector('.head')?.getBoundingClientRect().bottom ?? seen.top;
  return Math.max(head - top, bottom - seen.bottom) > height / 2;
}

export class ControlProbe {
  private key = '';
  private element: Element | null = null;
  private foundAt = Number.NEGATIVE_INFINITY;
  private state: TargetState = 'hid';
  private stateAt = Number.NEGATIVE_INFINITY;

  rect({ sel }: Extract<StepAnchor, { k: 'dom' }>, now: number): TargetRect | null {
    const selectors = typeof sel === 'string' ? [sel] : sel;
    const key = selectors.join('|');
    if (key !== this.key || !this.element?.isConnected || now - this.foundAt >= ELEMENT_EVERY) {
      const found = findControl(selectors);
      if (found !== this.element || key !== this.key) this.stateAt = Number.NEGATIVE_INFINITY;
      this.element = found;
      this.key = key;
      this.foundAt = now;
    }
    const box = this.element?.getBoundingClientRect();
    if (!this.element || !box || box.width < 1 || box.height < 1) return null;
    const { x, y, width: w, height: h } = box;
    if (now - this.stateAt >= COVER_EVERY) {
      const clear = inWindow(x + w / 2, y + h / 2) && clearAtCentre(this.element, box);
      this.state = scrolledAway(this.element, box) ? 'off' : clear ? 'on' : 'hid';
      this.stateAt = now;
    }
    return { x, y, w, h, state: this.state };
  }

  /** Into sight again. */
  scrollBack(): void {
    this.element?.scrollIntoView({ block: 'center' });
    this.stateAt = Number.NEGATIVE_INFINITY;
  }
}

// What keeps the advisor silent

const turnNotice = matchMedia('(orientation: portrait) and (max-width: 600px)');

function pageBlocked(): boolean {
  const page = document.body.classList;
  if (page.contains('axon') || page.contains('cine')) return true;
  if (turnNotice.matches && !page.contains('free-orient')) return true;
  return chats() || document.querySelector(CITY_WINDOWS) !== null;
}

export const blockedProbe = (): Remembered<boolean> => new Remembered(BUSY_EVERY, pageBlocked);

export const worldProbe = (): Remembered<boolean> =>
  new Remembered(BUSY_EVERY, () => document.querySelector('#world') !== null);

/** The world map offers to found the city on the picked site; while it waits for the server, its last offer holds. */
export function foundHereProbe(): Remembered<boolean> {
  let offered = false;
  return new Remembered(HERE_EVERY, () => {
    const answers = document.querySelector('#world [data-w="random"]:enabled') !== null;
    if (answers) offered = document.querySelector('#world [data-w="here"]:enabled') !== null;
    return offered;
  });
}
