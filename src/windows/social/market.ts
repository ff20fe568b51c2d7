import { t } from '../../core/i18n';
import type { Hero } from '../../core/types/hero';
import type { OpArgs, Outcome } from '../../net/calls';
import type { MarketDeal, MarketInfo, MarketOps } from '../../net/records/market';
import { pageClock } from '../../net/serverclock';
import { refusalText } from '../kit/refusals';
import type { ToastKind } from '../uitypes';
import { PanelWindow } from '../window';
import { marketHtml } from './markethtml';

/** The market for heroes: who wants another lord, who has bid for whom, and what the own heroes ask. */

const RELOAD_MS = 15_000;

type MarketTab = 'market' | 'offers' | 'mine';

interface MarketHost {
  now(): number;
  toast(text: string, kind: ToastKind): void;
  info(): Promise<MarketInfo | null>;
  op<N extends keyof MarketOps>(op: N, args: OpArgs<MarketOps[N]>): Promise<Outcome>;
  /** Treasuries at home and in the New Realm, null without one. */
  gold(): readonly [number, number | null];
  /** Why nobody can move into that city; empty while a bed is free. */
  full(w: 0 | 1): string;
  hero(w: 0 | 1, id: number): Pick<Hero, 'trait' | 'happiness'> | undefined;
  /** Own heroes with an offer that nobody has answered. */
  waiting(): number;
}

const errText = (code: string) => refusalText('market', code);

type Deal = 'bid' | 'ctr' | 'let';
const isDeal = (action: string): action is Deal => action === 'bid' || action === 'ctr' || action === 'let';

export class TransferMarketWindow {
  info: MarketInfo | null = null;
  failed = false;
  busy = false;
  tab: MarketTab = 'market';
  realm: 0 | 1 = 0;
  /** The button that waits for its second press: its action and value. */
  armed = '';
  readonly win: PanelWindow;
  #loaded = 0;

  constructor(readonly host: MarketHost) {
    this.win = new PanelWindow({
      id: 'xfwin',
      z: 35,
      key: null,
      at: 'x',
      cards: () => true,
      html: () => marketHtml(this),
      act: (action, value) => void this.#act(action, value),
      tick: () => {
        if (pageClock() - this.#loaded >= RELOAD_MS) void this.load();
      },
    });
  }

  get isOpen(): boolean {
    return this.win.isOpen;
  }

  open(tab?: MarketTab): void {
    this.armed = '';
    this.tab = tab ?? (this.host.waiting() > 0 ? 'offers' : 'market');
    this.win.open();
    void this.load();
  }

  close(): void {
    this.win.close();
  }

  dot(): number {
    return this.isOpen && this.info ? this.incoming().length : this.host.waiting();
  }

  /** Offers for own heroes that wait for an answer. */
  incoming(): MarketDeal[] {
    return this.info?.offers.filter(({ mine, state }) => mine && state === 'open') ?? [];
  }

  async load(): Promise<void> {
    this.#loaded = pageClock();
    const info = await this.host.info();
    this.failed = info === null;
    this.info = info ?? this.info;
    this.win.render();
  }

  async #run<N extends keyof MarketOps>(op: N, args: OpArgs<MarketOps[N]>, done: string): Promise<void> {
    this.busy = true;
    this.win.render(true);
    const { err } = await this.host.op(op, args);
    this.busy = false;
    this.host.toast(err ? errText(err) : done, err ? 'err' : 'ok');
    this.win.render();
    void this.load();
  }

  /** True at the second press on the same button. */
  #sure(button: string): boolean {
    const sure = this.armed === button;
    this.armed = sure ? '' : button;
    return sure;
  }

  async #act(action: string, value: string): Promise<void> {
    if (this.busy && isDeal(action)) return;
    if (isDeal(action)) {
      if (this.#sure(`${action}:${value}`)) await this.#deal(action, value.split(':').map(Number));
    } else {
      this.armed = '';
      if (action === 'tab' && (value === 'market' || value === 'offers' || value === 'mine')) {
        this.tab = value;
        this.win.box.scrollTop = 0;
      } else if (action === 'realm') this.realm = value === '1' ? 1 : 0;
    }
    this.win.render(true);
  }

  async #deal(action: Deal, [first = 0, second = 0, hid = 0, x = 0]: number[]): Promise<void> {
    if (action === 'bid') {
      const name = this.info?.list.find((one) => one.u === first && one.w === second && one.hid === hid)?.name ?? '';
      await this.#run('offer', { u: first, w: second === 1 ? 1 : 0, hid, x }, t('xf.ui.toast.bid', { name }));
    } else if (action === 'ctr') await this.#run('answer', { id: first, k: second }, t('xf.ui.toast.counter'));
    else await this.#run('answer', { id: first, k: 'go' }, t('xf.ui.toast.let'));
  }
}
