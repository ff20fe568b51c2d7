import { fmtNum, t } from '../../core/i18n';
import { FRIEND_GOLD_CAP } from '../../game/town/newage';
import type { OpArgs, Outcome } from '../../net/calls';
import { type Friend, type FriendsInfo, type FriendsOps, GOODS_A_DAY } from '../../net/records/friends';
import { pageClock } from '../../net/serverclock';
import type { Action } from '../action';
import { friendsErrText } from '../kit/labels';
import { protoOn } from '../proto';
import type { ToastKind } from '../uitypes';
import { PanelWindow } from '../window';
import { friendCardsHtml, friendsHtml } from './friendshtml';

/** The lord's friends: who they are, who wants to be one, and what they send each other. */

const RELOAD_MS = 15_000;

/** A present that is being put together. */
export interface SendForm {
  readonly id: number;
  readonly name: string;
  /** To a member of the alliance, by caravan. */
  readonly ally: boolean;
  w: 0 | 1;
  /** As it was typed. */
  gold: string;
  readonly goods: Record<string, string>;
}

type OpName = keyof FriendsOps;

export interface FriendsHost {
  now(): number;
  toast(text: string, kind: ToastKind): void;
  list(): Promise<FriendsInfo | null>;
  op<N extends OpName>(op: N, args: OpArgs<FriendsOps[N]>): Promise<Outcome>;
  visit(id: number): void;
  /** The treasuries at home and in the New Realm, null without one; the storehouse is one for both. */
  own(): {
    readonly cash: readonly [home: number, realm: number | null];
    readonly goods: Readonly<Record<string, number>>;
  };
  dm(id: number, name: string): void;
  map(id: number): void;
}

/** What has been typed into the form, as numbers. */
function loadOf(form: SendForm): { readonly gold: number; readonly goods: Readonly<Record<string, number>> } {
  const amounts = Object.entries(form.goods).map(([id, typed]) => [id, typedAmount(typed)] as const);
  return { gold: typedAmount(form.gold), goods: Object.fromEntries(amounts.filter(([, n]) => n > 0)) };
}

/** A whole number as people write it: 1.500, 1,500 or 1 500. */
function typedAmount(text: string): number {
  const digits = text.replace(/[\s.,]/g, '');
  return /^\d+$/.test(digits) ? Number(digits) : 0;
}

export class FriendsWindow {
  info: FriendsInfo | null = null;
  failed = false;
  /** An operation is under way. */
  busy = false;
  /** A button that waits for its second press. */
  armed = '';
  form: SendForm | null = null;
  /** The friend of whom more is shown, 0 for none. */
  opened = 0;
  /** Where each friend stands in the list. */
  readonly places = new Map<number, number>();
  readonly win: PanelWindow;
  #req: number;
  #loaded = 0;

  /** `waiting`: requests that came before there was a window. */
  constructor(
    readonly host: FriendsHost,
    waiting = 0,
  ) {
    this.#req = waiting;
    this.win = new PanelWindow({
      id: 'frwin',
      z: 35,
      key: 'friends',
      at: 'f',
      cards: () => protoOn('friends'),
      html: (cards) => (cards ? friendCardsHtml(this) : friendsHtml(this)),
      act: (...press) => this.#act(...press),
      tick: () => {
        if (pageClock() - this.#loaded >= RELOAD_MS) void this.load();
      },
    });
    this.win.el.addEventListener('input', ({ target }) => this.#typed(target as HTMLInputElement));
    this.win.el.addEventListener('keydown', (event) => this.#key(event));
  }

  get isOpen(): boolean {
    return this.win.isOpen;
  }

  /** `over` lays it over the world map. */
  open(over = false): void {
    this.win.el.classList.toggle('over', over);
    this.armed = '';
    this.form = null;
    this.win.open();
    // The last list may be hours old: who is here now stands first.
    void this.load(true);
  }

  /** Puts a caravan together for a member of the alliance. */
  openAlly(id: number, name: string): void {
    this.open();
    this.form = { id, name, ally: true, w: 1, gold: '', goods: {} };
    this.win.render();
  }

  close(): void {
    this.win.close();
  }

  /** Requests that wait for an answer. */
  dot(): number {
    return this.#req;
  }

  onPush(requests: number): void {
    const more = requests > this.#req;
    this.#req = requests;
    if (more) void this.load().then(() => this.#tellRequest());
    else if (this.isOpen) void this.load();
  }

  #tellRequest(): void {
    // An older list doesn't know who it is.
    const [latest] = this.failed ? [] : [...(this.info?.inc ?? [])].sort((a, b) => b.time - a.time);
    const text = latest ? t('fr.toast.asks', { name: latest.name }) : t('fr.toast.incoming');
    this.host.toast(text, 'ok');
  }

  async load(anew = false): Promise<void> {
    this.#loaded = pageClock();
    const info = await this.host.list();
    this.failed = info === null;
    if (info) {
      if (anew) this.places.clear();
      this.info = info;
      this.#req = info.inc.length;
      if (this.form && !this.form.ally && !this.friend(this.form.id)) this.form = null;
    }
    this.win.render();
  }

  friend(id: number): Friend | undefined {
    return this.info?.friends.find((friend) => friend.id === id);
  }

  /** The present can go to the New Realm: both have a city there. */
  realmOpen(form: SendForm): boolean {
    return form.ally || (this.host.own().cash[1] !== null && this.friend(form.id)?.rl === true);
  }

  /** The realm that it leaves, whatever was chosen before. */
  realmOf = (form: SendForm): 0 | 1 => (form.w === 1 && this.realmOpen(form) ? 1 : 0);

  goldLeft = (w: 0 | 1): number => Math.max(0, FRIEND_GOLD_CAP[w] - (this.info?.sent[w] ?? 0));

  goldMax(w: 0 | 1): number {
    return Math.max(0, Math.min(Math.floor(this.host.own().cash[w] ?? 0), this.goldLeft(w)));
  }

  /** There is nothing to send yet. */
  isEmpty(form: SendForm): boolean {
    const { gold, goods } = loadOf(form);
    return !gold && !Object.keys(goods).length;
  }

  async #run<N extends OpName>(op: N, args: OpArgs<FriendsOps[N]>, done = ''): Promise<boolean> {
    if (this.busy) return false;
    this.busy = true;
    this.win.render();
    const { err } = await this.host.op(op, args);
    this.busy = false;
    if (err) this.host.toast(friendsErrText(err), 'err');
    else if (done) this.host.toast(done, 'ok');
    this.win.render();
    void this.load();
    return !err;
  }

  #input = (id: string): HTMLInputElement | null => this.win.box.querySelector(`#${id}`);

  async #add(): Promise<void> {
    const input = this.#input('frname');
    const name = input?.value.trim();
    if (!name) input?.focus();
    if (!input || !name) return;
    // Whoever has asked him first is his friend with that.
    const asked = this.info?.inc.some((one) => one.name.toLowerCase() === name.toLowerCase());
    const done = asked ? t('fr.toast.accepted') : t('fr.toast.sent', { name });
    if (await this.#run('add', { name }, done)) input.value = '';
  }

  async #send(): Promise<void> {
    const { form } = this;
    if (!form) return;
    if (this.isEmpty(form)) return this.host.toast(friendsErrText('empty'), 'err');
    const w = this.realmOf(form);
    const load = loadOf(form);
    const left = this.goldLeft(w);
    if (left > 0 && load.gold > left) return this.host.toast(t('fr.err.sendmore', { n: fmtNum(left) }), 'err');
    if (Object.values(load.goods).some((n) => n > GOODS_A_DAY))
      return this.host.toast(t('fr.send.each', { n: GOODS_A_DAY }), 'err');
    const sent = { to: form.id, w, ...load, ...(form.ally && { ally: 1 as const }) };
    if (!(await this.#run('send', sent)) || this.form !== form) return;
    this.form = null;
    if (form.ally) this.close();
    else this.win.render();
  }

  readonly #acts: Readonly<Record<string, Action>> = {
    add: () => void this.#add(),
    cancel: (user) => void this.#run('cancel', { user: Number(user) }, t('fr.toast.cancelled')),
    accept: (user) => void this.#run('accept', { user: Number(user) }, t('fr.toast.accepted')),
    decline: (user) => void this.#run('decline', { user: Number(user) }, t('fr.toast.declined')),
    remove: (user) => void this.#run('remove', { user: Number(user) }, t('fr.toast.removed')),
    gift: (user) => void this.#run('gift', { user: Number(user) }, t('fr.toast.gift', { name: this.#named(user) })),
    dosend: () => void this.#send(),
    visit: (user) => this.#leave(() => this.host.visit(Number(user))),
    map: (user) => this.#leave(() => this.host.map(Number(user))),
    dm: (user) => this.#leave(() => this.host.dm(Number(user), this.#named(user))),
    more: (user) => {
      this.opened = this.opened === Number(user) ? 0 : Number(user);
    },
    sendform: (user) => {
      this.form = { id: Number(user), name: this.#named(user), ally: false, w: 0, gold: '', goods: {} };
      this.win.box.scrollTop = 0;
    },
    sendback: () => {
      // Whoever sends a caravan has come from his alliance.
      if (this.form?.ally) this.win.leave();
      this.form = null;
    },
    frw: (w) => {
      if (this.form) this.form.w = w === '1' ? 1 : 0;
    },
    frall: () => {
      if (this.form) this.form.gold = String(this.goldMax(this.realmOf(this.form)));
    },
  };

  #named = (user: string): string => this.friend(Number(user))?.name ?? '';

  #leave(go: () => void): void {
    this.close();
    go();
  }

  #act(action: string, value: string, button: Element): void {
    // The first press only arms it.
    const arms = action === 'remove' && this.armed !== value;
    this.armed = arms ? value : '';
    if (!arms) this.#acts[action]?.(value, button);
    this.win.render();
  }

  #typed({ id, value }: HTMLInputElement): void {
    if (!this.form) return;
    if (id === 'frgold') this.form.gold = value;
    else if (id.startsWith('frg-')) this.form.goods[id.slice('frg-'.length)] = value;
    this.win.render();
  }

  #key(event: KeyboardEvent): void {
    // Where a word is put together from several keys, Enter only ends it.
    if (event.key !== 'Enter' || event.isComposing || !(event.target instanceof HTMLInputElement)) return;
    event.preventDefault();
    this.#act(this.form ? 'dosend' : 'add', '', event.target);
  }
}
