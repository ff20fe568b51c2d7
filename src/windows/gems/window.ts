import { t } from '../../core/i18n';
import { durationText } from '../../core/timefmt';
import type { City } from '../../core/types/city';
import { type GemItem, hurryQuote, isBagItem } from '../../game/online/gems';
import type { Outcome } from '../../net/calls';
import type { GemRecord } from '../../net/records/gems';
import { revocable } from '../../net/unanswered';
import type { Action } from '../action';
import { refusalText } from '../kit/refusals';
import { protoOn } from '../proto';
import type { ToastKind } from '../uitypes';
import type { OwnMarch } from '../war/war';
import { PanelWindow } from '../window';
import { gemCardsHtml, gemsHtml } from './html';
import { builderNeed, gemItemName, isGemItem, type Spend, spendPrice, targetCity, usesLeft } from './items';

/** Where gems are spent and explained, and where every other window asks before it spends some. */

type GemTab = 'spend' | 'free' | 'log';
export type HurryWay = 'm50' | 'm30' | 'gem';
const isHurryWay = (way: string): way is HurryWay => way === 'gem' || isBagItem(way);

interface GemHost {
  info(): GemRecord | null;
  home(): City;
  now(): number;
  toast(text: string, kind: ToastKind): void;
  /** Asks the server for a fresh record. */
  refresh(): void;
  buy(item: GemItem, options: { w: 0 | 1; arg?: number; max?: number }): Promise<Outcome>;
  /** The player's party of that key; nothing when it is no longer on the road. */
  march(key: string): OwnMarch | null;
  hurry(key: string, how: HurryWay, cost: number): Promise<Outcome>;
}

const gemErrText = (code: string, home: City) =>
  code === 'builderHall' ? builderNeed(home) : refusalText('gems', code);

const hurryOf = (key: string): Spend => ({ item: 'hurry', w: 0, arg: 0, max: 0, key });

export class GemWindow {
  tab: GemTab = 'spend';
  pend: Spend | null = null;
  busy = false;
  /** Purchases that the city has put to use: it may be quicker than the server's answer. */
  used = 0;
  readonly win: PanelWindow;
  /** What he has agreed to and waits for, and how it is taken back. */
  #given: { readonly pend: Spend | null; takeBack(): void } | null = null;

  constructor(readonly host: GemHost) {
    this.win = new PanelWindow({
      id: 'gemwin',
      z: 37,
      key: 'gems',
      at: 'gs',
      cards: () => protoOn('gems'),
      html: (cards) => (cards ? gemCardsHtml(this) : gemsHtml(this)),
      act: (...press) => this.#act(...press),
      tick: () => {
        if (this.#isDone()) this.close();
      },
      closed: () => {
        this.pend = null;
        this.win.el.classList.remove('over');
      },
    });
  }

  get isOpen(): boolean {
    return this.win.isOpen;
  }

  open(tab?: GemTab): void {
    if (tab) this.tab = tab;
    this.host.refresh();
    this.win.open();
  }

  close(): void {
    this.win.close();
  }

  /** Asks whether that may be bought. */
  ask(item: GemItem, w: 0 | 1, arg = 0, max = 0): void {
    this.#show({ item, w, arg, max });
  }

  /** The same for a party on the road; the window lies over the map that it was opened from. */
  askHurry(key: string): void {
    this.win.el.classList.add('over');
    this.#show(hurryOf(key));
  }

  #show(spend: Spend): void {
    this.pend = spend;
    this.tab = 'spend';
    if (this.isOpen) this.win.render();
    else this.open();
  }

  onInfo(): void {
    this.win.render();
  }

  /** Gems owned; nothing until the server has told. */
  n(): number | null {
    return this.host.info()?.n ?? null;
  }

  left(item: string): number {
    return isGemItem(item) ? usesLeft(this.host.info(), item) : 0;
  }

  /** What he was asked to finish has been built meanwhile. */
  #isDone(): boolean {
    const { item, w, arg } = this.pend ?? {};
    const home = this.host.home();
    return item === 'finish' && !this.busy && !(w === 1 ? home.realm : home)?.plots[arg ?? 0]?.build;
  }

  readonly #acts: Readonly<Record<string, Action>> = {
    tab: (tab) => {
      if (tab !== 'spend' && tab !== 'free' && tab !== 'log') return;
      this.tab = tab;
      this.pend = null;
    },
    pick: (item) => {
      if (!isGemItem(item)) return;
      const key = this.pend?.key;
      this.pend = { item, w: targetCity(item, this.host.home()), arg: 0, max: 0, ...(key && { key }) };
    },
    cos: (id) => {
      const look: Spend = { item: 'cos', w: 0, arg: Number(id), max: 0 };
      if (spendPrice(look) > 0) this.pend = look;
    },
    no: () => this.#cancel(),
    yes: () => void this.#buy(),
    hurry: (way) => {
      if (isHurryWay(way)) void this.#hurry(way);
    },
  };

  #act(action: string, value: string, button: Element): void {
    this.#acts[action]?.(value, button);
    this.win.render();
  }

  #cancel(): void {
    const { key, item } = this.pend ?? {};
    if (this.#given?.pend === this.pend) this.#given?.takeBack();
    if (key && item !== 'hurry') this.pend = hurryOf(key);
    else if (this.win.el.classList.contains('over')) this.close();
    else this.pend = null;
  }

  /** One call at a time; true when it went well. */
  async #call(order: () => Promise<Outcome>): Promise<boolean> {
    const [answer, takeBack] = revocable(order);
    this.#given = { pend: this.pend, takeBack };
    this.busy = true;
    this.win.render();
    const { err } = await answer;
    this.busy = false;
    if (err) this.host.toast(gemErrText(err, this.host.home()), 'err');
    this.win.render();
    return !err;
  }

  async #buy(): Promise<void> {
    const { pend, used } = this;
    if (!pend || this.busy) return;
    const { item, w, arg, max, key } = pend;
    const options = { w, ...(arg && { arg }), ...(item === 'finish' && { max }) };
    if (!(await this.#call(() => this.host.buy(item, options)))) return;
    // Whoever has turned to something else meanwhile isn't disturbed.
    const still = this.pend === pend;
    if (isBagItem(item)) {
      this.host.toast(t('gem.toast.bag', { name: gemItemName(item) }), 'ok');
      if (still) this.pend = key ? hurryOf(key) : null;
      this.win.render();
      return;
    }
    if (this.used === used) this.host.toast(t('gem.toast.sent'), 'ok');
    if (still) this.close();
  }

  async #hurry(how: HurryWay): Promise<void> {
    const { pend } = this;
    const march = pend?.key ? this.host.march(pend.key) : null;
    if (!march || this.busy) return;
    const quote = hurryQuote(march.end - this.host.now(), how, march.hostile);
    if (!quote) return this.host.toast(t('gem.err.hurryMin'), 'err');
    if (!(await this.#call(() => this.host.hurry(march.key, how, quote.cost)))) return;
    this.host.toast(t('gem.toast.hurry', { time: durationText(quote.left) }), 'ok');
    if (this.pend === pend) this.close();
  }
}
