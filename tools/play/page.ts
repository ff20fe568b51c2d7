import { vi } from 'vitest';
import type { GameUi } from '../../src/app/gameui';
import { NowBoard } from '../../src/app/hud/agenda';
import { selectThing } from '../../src/app/hud/selection';
import { buttonNamed, routeAction } from '../../src/app/router';
import { linkRealm } from '../../src/core/formulas/formulas';
import { citiesOf } from '../../src/core/state/city';
import type { City } from '../../src/core/types/city';
import type { Selection } from '../../src/core/types/selection';
import {
  dispatchCommand,
  type GivenArgs,
  type OrderOutcome,
  type PlayerOrderName,
  packOrder,
} from '../../src/game/orders/commands';
import { isMeant } from '../../src/net/sync';
import { pageHooks } from '../../src/net/unanswered';
import { LATER_WINDOWS } from '../../src/windows/laterwindows';
import { renderLeft } from '../../src/windows/manage/frame';
import { SECTIONS } from '../../src/windows/manage/manage';
import { lookAtButtons, mayPay, noteClick, notePress, onPress, refusal } from '../../src/windows/press';
import { renderSide } from '../../src/windows/selection/frame';
import { Ui } from '../../src/windows/ui';
import { addWindows } from '../../src/windows/windows';

/**
 * The panels of a city without a browser: drawn from its record, with buttons that are pressed as a finger does and give their
 * orders to a copy of it.
 */

const box = (place: number): DOMRect => ({ left: 0, right: 100, top: 50 * place, bottom: 50 * place + 40 }) as DOMRect;

/** As much of an element as panels and the rule for presses ask for. */
class PlainElement {
  innerHTML = '';
  className = '';
  scrollTop = 0;
  readonly style = {};
  readonly dataset: Record<string, string> = {};
  readonly childNodes: readonly [] = [];
  readonly #classes = new Set<string>();
  readonly classList = {
    add: (name: string): void => void this.#classes.add(name),
    remove: (name: string): void => void this.#classes.delete(name),
    contains: (name: string): boolean => this.#classes.has(name),
    toggle: (name: string, on = !this.#classes.has(name)): boolean => {
      if (on) this.#classes.add(name);
      else this.#classes.delete(name);
      return on;
    },
  };
  closest(_selector: string): PlainElement | null {
    return null;
  }
  contains(other: unknown): boolean {
    return other === this;
  }
  querySelector(): null {
    return null;
  }
  querySelectorAll(): [] {
    return [];
  }
  getBoundingClientRect(): DOMRect {
    return { ...box(-1), width: 100 };
  }
  addEventListener(): void {}
  append(): void {}
  /** Whatever is written anew takes the place of all that was there. */
  insertBefore({ html }: { readonly html: string }): void {
    this.innerHTML = html;
  }
  scrollTo(): void {}
  scrollIntoView(): void {}
}

/** Markup on its way to the page. */
class PlainSheet {
  html = '';
  set innerHTML(html: string) {
    this.html = html;
  }
  get content(): object {
    return { childNodes: [this], children: [] };
  }
  getContext(): null {
    return null;
  }
}

const ENTITIES: Readonly<Record<string, string>> = { amp: '&', lt: '<', gt: '>', quot: '"', '#39': "'" };
const plainText = (html: string): string =>
  html.replace(/<[^>]*>/g, '').replace(/&(#?\w+);/g, (all, name: string) => ENTITIES[name] ?? all);

/** A button that stands on the page, one below the other. */
export class PageButton extends PlainElement {
  readonly attributes: readonly { readonly name: string; readonly value: string }[];
  readonly textContent: string;

  constructor(
    tag: string,
    html: string,
    readonly place: number,
  ) {
    super();
    this.textContent = plainText(html);
    this.attributes = [...tag.matchAll(/([\w-]+)(?:="([^"]*)")?/g)].map(([, name = '', value = '']) => ({
      name,
      value: plainText(value),
    }));
    for (const { name, value } of this.attributes) if (name.startsWith('data-')) this.dataset[name.slice(5)] = value;
  }

  get action(): string {
    return this.dataset['act'] ?? '';
  }
  get value(): string {
    return this.dataset['v'] ?? '';
  }
  get tip(): string {
    return this.getAttribute('title') ?? '';
  }
  get grey(): boolean {
    return this.hasAttribute('disabled');
  }

  /** It looks as if it couldn't be pressed, and says why when it is. */
  get dim(): boolean {
    return /\boff\b/.test(this.getAttribute('class') ?? '');
  }

  getAttribute(name: string): string | null {
    return this.attributes.find((one) => one.name === name)?.value ?? null;
  }
  hasAttribute(name: string): boolean {
    return this.getAttribute(name) !== null;
  }
  removeAttribute(): void {}
  setAttribute(): void {}
  override closest(selector: string): PlainElement | null {
    return selector.includes('button') || selector.split(', ').includes(`.${this.getAttribute('class')}`) ? this : null;
  }
  override getBoundingClientRect(): DOMRect {
    return { ...box(this.place), width: 100 };
  }
}

interface GivenOrder {
  readonly name: PlayerOrderName;
  readonly args: unknown;
  /** Why the city didn't carry it out. */
  readonly refusal: string | undefined;
}

class PlainUi extends Ui {
  readonly told: string[] = [];
  toast(text: string): void {
    this.told.push(text);
  }
  atPeace(): boolean {
    return true;
  }
  noteEvents(): void {}
  openLeft(): void {
    this.leftOpen = true;
  }
  closeLeft(): void {
    this.leftOpen = false;
  }
  act(name: string, value = '', element?: Element): void {
    routeAction(this as unknown as GameUi, name, value, element ?? this.root);
  }
  select(selection: Selection | null, focus = false): void {
    selectThing(this as unknown as GameUi, selection, focus);
  }
}

const ELEMENTS = [
  ...['side', 'selbar', 'left', 'leftSub', 'leftBody', 'modal', 'modalBox', 'menu', 'nav', 'advice', 'alerts', 'more'],
  ...['quest', 'banners', 'sgSlot', 'evSlot', 'feed', 'hallCard', 'toasts', 'mapSlot', 'pxEl', 'keysEl'],
] as const;

/** Milliseconds. A page begins long after the one before, so that nothing of that one is known any more. */
let clock = 0;

/** The page goes on by itself only in `wait`. */
export class Page {
  /** Milliseconds from one picture to the next: those of a quick phone. */
  frame = 20;
  readonly ui: PlainUi;
  /** The home of the copy. */
  readonly home: City;
  readonly orders: GivenOrder[] = [];

  /** `w`: 0 for the home city, 1 for that of the New Realm. */
  constructor(root: City, w: 0 | 1 = 0) {
    clock += 60_000;
    this.#stubPage();
    this.home = structuredClone(root);
    linkRealm(this.home);
    const view = { selected: null, follow: null, inputLocked: false, focus() {}, invalidate() {} };
    this.ui = new PlainUi(new PlainElement() as never, citiesOf(this.home)[w] ?? this.home, view);
    for (const name of ELEMENTS) Object.assign(this.ui, { [name]: new PlainElement() });
    Object.assign(this.ui, {
      home: this.home,
      eventCard: { evOpen: '' },
      dangers: {},
      goal: {},
      turns: {},
      now: new NowBoard(),
    });
    addWindows(this.ui, LATER_WINDOWS);
    refusal.tell = (why) => this.ui.toast(why);
    pageHooks.mayPay = mayPay;
    // They would fill the screen with a room of its own.
    this.ui.windows.cube.watch = () => {};
    this.ui.windows.tours.tzWatch = () => {};
    this.ui.exec = <N extends PlayerOrderName>(city: 0 | 1, name: N, ...args: GivenArgs<N>): OrderOutcome<N> => {
      if (!isMeant(name)) return '';
      const outcome = dispatchCommand(this.home, city, name, packOrder(name, args[0]));
      this.orders.push({ name, args: args[0], refusal: typeof outcome === 'string' ? outcome : undefined });
      return outcome as OrderOutcome<N>;
    };
  }

  #named = (action: string): ReturnType<typeof buttonNamed> => buttonNamed(this.ui as unknown as GameUi, action);

  #press = (button: HTMLElement): boolean => {
    const act = (action: string, value: string): void => {
      this.ui.act(action, value, button);
      this.draw();
    };
    return onPress(this.ui.root, 'act', act)(button);
  };

  #stubPage(): void {
    for (const name of ['Element', 'HTMLElement']) vi.stubGlobal(name, PlainElement);
    for (const name of ['HTMLCanvasElement', 'HTMLOptionElement']) vi.stubGlobal(name, class {});
    vi.stubGlobal('innerWidth', 844);
    vi.stubGlobal('innerHeight', 390);
    vi.stubGlobal('matchMedia', () => ({ matches: true }));
    vi.spyOn(performance, 'now').mockImplementation(() => clock);
    vi.stubGlobal('document', {
      body: new PlainElement(),
      createElement: () => new PlainSheet(),
      getElementById: () => null,
      querySelectorAll: () => this.buttons(),
      elementFromPoint: (_: number, y: number) => this.buttons()[Math.floor(y / 50)] ?? null,
    });
  }

  /** What he has before him: a dialog covers all else. */
  get html(): string {
    const { ui } = this;
    const shown = ui.modalOpen ? [ui.modalBox] : [ui.selbar, ui.side, ...(ui.leftOpen ? [ui.leftBody] : [])];
    return shown.map(({ innerHTML }) => innerHTML).join('');
  }

  #html = '';
  #buttons: readonly PageButton[] = [];
  buttons(): readonly PageButton[] {
    const { html } = this;
    if (html === this.#html) return this.#buttons;
    this.#html = html;
    this.#buttons = [...html.matchAll(/<button([^>]*)>([\s\S]*?)<\/button>/g)].map(
      ([, tag = '', text = ''], place) => new PageButton(tag, text, place),
    );
    return this.#buttons;
  }

  draw(): void {
    const { ui } = this;
    if (ui.leftOpen) renderLeft(ui);
    renderSide(ui);
    ui.pxModal?.re?.();
  }

  wait(ms: number): void {
    for (const end = clock + ms; clock < end; ) {
      const began = clock;
      clock = Math.min(end, clock + this.frame);
      lookAtButtons(began, clock);
    }
  }

  /** A tap on what stands in this place by now; false when it didn't count. `down`: what happens while the finger is down. */
  tap(place: number, down?: () => void): boolean {
    const on = (): PlainElement => this.buttons()[place] ?? new PlainElement();
    const at = { clientX: 50, clientY: 50 * place + 20, timeStamp: clock, target: on() };
    notePress(at as unknown as PointerEvent);
    down?.();
    return this.#click({ ...at, target: on(), detail: 1, isTrusted: true });
  }

  /** Enter on the button that has the focus. */
  enter(place: number): boolean {
    return this.#click({
      target: this.buttons()[place] ?? new PlainElement(),
      timeStamp: clock,
      detail: 0,
      isTrusted: true,
    });
  }

  #click(
    event: Pick<MouseEvent, 'timeStamp' | 'detail'> & { readonly target: PlainElement; readonly isTrusted: true },
  ): boolean {
    const { target: button } = event;
    noteClick(event as unknown as MouseEvent);
    if (!(button instanceof PageButton)) return false;
    return (
      (!button.grey || this.#named(button.action)?.tells === true) && this.#press(button as unknown as HTMLElement)
    );
  }
}

/** Opens a panel. */
type Way = (page: Page) => void;

/** All that has something to press and needs no server, by what it is. */
function waysIn(city: City): Map<string, Way> {
  const ways = new Map<string, Way>();
  const pick = (name: string, selection: Selection): void =>
    void ways.set(name, ({ ui }) => {
      ui.select(selection);
      if (ui.view.selected) ui.windows.side.sideFull = true;
    });
  for (const [id, plot] of city.plots.entries()) {
    const name = plot.type ?? 'an empty plot';
    if (!ways.has(name)) pick(name, { kind: 'plot', id });
  }
  for (const { cls, id } of city.heroes) if (!ways.has(cls)) pick(cls, { kind: 'hero', id });
  for (const { type, id } of city.monsters) if (!ways.has(type)) pick(type, { kind: 'monster', id });
  for (const id of city.zones.keys()) pick(`hunting ground ${id}`, { kind: 'zone', id });
  for (const kind of ['wall', 'bazaar', 'tz', 'kup'] as const) pick(kind, { kind, id: 0 });
  for (const section of Object.keys(SECTIONS)) {
    ways.set(section, ({ ui }) => {
      ui.leftOpen = true;
      ui.windows.manage.mtab = section;
    });
  }
  ways.set('missions', ({ ui }) => Object.assign(ui, { leftOpen: true, tab: 'missions' }));
  for (const dialog of ['bag', 'party', 'inn'] as const) ways.set(dialog, ({ ui }) => ui.act(dialog));
  return ways;
}

interface Panel {
  readonly w: 0 | 1;
  readonly name: string;
  readonly html: string;
  /** The first of each kind that gives an order or answers a question, and can be pressed. */
  readonly ordering: readonly PageButton[];
  /** The same of all others. */
  readonly others: readonly PageButton[];
  /** Those that give an order and are grey, again the first of each kind. */
  readonly grey: readonly PageButton[];
  /** The same panel over another copy of the cities. */
  show(): Page;
}

/** All panels of both cities, one after the other, and the dialogs to which they lead. */
export function* panelsOf(root: City): Generator<Panel> {
  for (const [i, city] of citiesOf(root).entries()) {
    const w = i === 0 ? 0 : 1;
    const ways = waysIn(city);
    const leading = new Set<string>();
    for (const [name, open] of ways) {
      const show = (): Page => {
        const page = new Page(root, w);
        open(page);
        page.draw();
        return page;
      };
      const look = show();
      const orders = ({ action, dataset }: PageButton): boolean =>
        dataset['sure'] !== undefined || buttonNamed(look.ui as unknown as GameUi, action)?.tells === true;
      const firstOfEach = (wanted: (button: PageButton) => boolean): readonly PageButton[] => {
        const all = look.buttons().filter(wanted);
        return all.filter(({ action }, i) => all.findIndex((one) => one.action === action) === i);
      };
      const ordering = firstOfEach((button) => !button.grey && orders(button));
      const others = firstOfEach((button) => !button.grey && !orders(button));
      const grey = firstOfEach((button) => button.grey && orders(button));
      yield { w, name, html: look.html, ordering, others, grey, show };
      for (const { action, place } of others) {
        if (leading.has(action)) continue;
        const lead: Way = (page) => {
          open(page);
          page.draw();
          page.tap(place);
        };
        const page = new Page(root, w);
        lead(page);
        if (!page.ui.modalOpen || page.html === look.html) continue;
        leading.add(action);
        ways.set(`${name}, ${action}`, lead);
      }
    }
  }
}
