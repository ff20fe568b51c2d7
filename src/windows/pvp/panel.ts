import { fmtNum, t } from '../../core/i18n';
import { hallLevel } from '../../core/state/city';
import { presentHero } from '../../core/state/hero';
import { durationText } from '../../core/timefmt';
import type { City } from '../../core/types/city';
import { signUpOpen } from '../../game/online/entry';
import {
  ARENA_TEAM,
  ARENA_TICKETS,
  FIELD_OWN,
  isPvpTactic,
  isThroneTitle,
  type PvpTactic,
  SIGN_UP_ENDS_MS,
} from '../../game/online/pvp';
import { REALM_HALL } from '../../game/town/lord';
import type { Outcome } from '../../net/calls';
import type { FieldEntry, PvpOps, PvpPush, PvpState } from '../../net/records/pvp';
import type { WarMarch, WarState } from '../../net/records/war';
import { partsOf } from '../action';
import { battlesAhead } from '../alliance/war';
import { type Asking, cxChip, cxTabs, cxWinTop, splitEmoji } from '../kit/kit';
import { hillName, leagueLabel, leagueOf, pvpErrorText, warErrText } from '../kit/labels';
import { protoOn } from '../proto';
import type { ToastKind } from '../uitypes';
import { openRallies } from '../war/war';
import { PanelWindow } from '../window';
import { arenaHtml, isDoubtful, pickForTeam, rankHtml } from './arena';
import { absent, fieldHtml, signId, strongestFor } from './field';
import { hillsHtml } from './hills';
import { attackText, wantsHeroes, wantsMore } from './odds';
import { muted, prepHours, pvpButton } from './pieces';
import { shopHtml } from './shop';

/** The battles of the New Realm: arena league, fields, hills and throne, keeps, honour shop. */

const PVP_TABS = ['arena', 'field', 'hills', 'keep', 'shop', 'rank'] as const;
type PvpTab = (typeof PVP_TABS)[number];
const TAB_ICONS: Readonly<Record<PvpTab, string>> = {
  arena: '⚔️',
  field: '🏟️',
  hills: '🚩',
  keep: '🏰',
  shop: '🎖️',
  rank: '🏆',
};
/** While the server is carrying something out one may still look around. */
const FREE = new Set(['tab', 'map', 'write', 'chat', 'arena', 'field', 'kmk', 'kmz', 'krefresh']);
/** A war is declared and a rally called off with the second press, the only revenge is used up with it, and a ticket spent on a foe who is stronger. */
const ASKED_TWICE = new Set(['declare', 'hill', 'rev', 'callOff']);

interface PvpHost {
  readonly root: City;
  /** Number of the lord, and of his alliance: 0 without one. */
  me(): number;
  ally(): number;
  /** Members of his alliance who have a city in the New Realm. */
  realms(): number;
  now(): number;
  /** His parties on the road. */
  marches(): readonly WarMarch[];
  /** Where his alliance gathers and marches; null before the server has told. */
  war(): WarState | null;
  info(): PvpState | null;
  /** Orders of the lord to his city in the New Realm; a text is its refusal. */
  setTeam(heroes: readonly number[]): string | null;
  setTactic(tactic: PvpTactic): string | null;
  ask<N extends keyof PvpOps>(name: N, args: PvpOps[N]): Promise<Outcome>;
  toast(text: string, kind: ToastKind): void;
  onArena(fight: number): void;
  onField(battle: number): void;
  onMap(): void;
  /** To the form with which he goes along with a rally. */
  onRally(rally: number): void;
  /** Calls a party home. */
  recall(march: number): Promise<Outcome>;
  /** Writes to another lord. */
  onWrite(lord: number, name: string, line: string): void;
  /** Writes to all of his alliance: a line is ready for him. */
  onChat(line: string): void;
}

/** The war for the Sky Keeps, which has a tab of its own here. */
export interface KeepTab {
  html(): string;
  /** False for a button that isn't its own. */
  act(action: string, value: string): boolean;
  /** `live`: the lord wants to see the war itself. */
  open(live: boolean): void;
  close(): void;
  /** It would probably cost everybody who is sent. */
  asksTwice(action: string): boolean;
  tick(): void;
  /** The window has been drawn anew, or would have been were it open. */
  drawn(): void;
}

export const isPvpTab = (value: string): value is PvpTab => PVP_TABS.some((tab) => tab === value);

export class PvpPanel implements Asking {
  tab: PvpTab = 'arena';
  busy = false;
  armed = '';
  /** What declaring a war costs, as its lord reads it. */
  price = 0;
  /** The hill to which the map has led him. */
  hill = -1;
  /** The editor of the arena team is open. */
  editTeam = false;
  /**
   * The battle for which heroes are being chosen, who they are, and who were before; the weekly ones share a number, and differ by
   * their time.
   */
  sign: { readonly id: number; readonly week?: number; readonly had: readonly number[]; ids: number[] } | null = null;
  /** A hero is being chosen for Gladiator Armour. */
  gladPick = false;
  /** How the heroes stand from whom he chooses; null until they are drawn. */
  order: readonly number[] | null = null;
  /** When an arena fight was started; 0 when none is under way, or its film has begun. */
  fighting = 0;
  keep: KeepTab | null = null;
  readonly win: PanelWindow;

  constructor(readonly host: PvpHost) {
    const shown = (): PvpTab => this.tab;
    this.win = new PanelWindow({
      id: 'pvpwin',
      z: 35,
      get key() {
        return shown() === 'keep' ? 'keep' : 'pvp';
      },
      at: 'y',
      cards: () => protoOn('pvp'),
      html: (cards) => this.#html(cards),
      act: (action, value) => this.act(action, value),
      tick: () => this.#tick(),
      closed: () => this.#forget(),
    });
    // What is chosen for a hill says which of them can be attacked.
    this.win.el.addEventListener('change', () => this.render(true));
  }

  get isOpen(): boolean {
    return this.win.isOpen;
  }

  get realm(): City | null {
    return this.host.root.realm ?? null;
  }

  open(tab?: PvpTab, live = false): void {
    if (tab) this.tab = tab;
    if (this.tab === 'keep') this.keep?.open(live);
    this.win.open();
    this.keep?.drawn();
  }

  close(): void {
    this.win.close();
  }

  render(anew = false): void {
    this.win.render(anew);
    this.keep?.drawn();
  }

  #tick(): void {
    if (this.tab === 'keep') this.keep?.tick();
  }

  /** What waits in it: battles that are being fought or want his heroes, rallies that he can join, and lords who have earned a revenge. */
  dot(): number {
    const info = this.host.info();
    return info ? this.#fields(info) + this.#revenges(info) : 0;
  }

  /** Where that is: a battle waits less long than a revenge. */
  calledTo(): PvpTab | undefined {
    const info = this.host.info();
    if (info && this.#fields(info)) return 'field';
    return info && this.#revenges(info) ? 'arena' : undefined;
  }

  /** Without a New Realm there is nobody to take it. */
  #revenges({ fights }: PvpState): number {
    return this.realm ? fights.filter(({ canRev }) => canRev).length : 0;
  }

  #fields({ fields }: PvpState): number {
    const now = this.host.now();
    const wants = (field: FieldEntry): boolean =>
      wantsHeroes(field, now) || (signUpOpen(field.at, now) && absent(this, field).length > 0);
    const war = this.host.war();
    const rallies = war ? openRallies(war, now).length : 0;
    return rallies + fields.filter((field) => field.state === 'live' || (this.realm && wants(field))).length;
  }

  onPvp(event: PvpPush | undefined): void {
    if (event?.k === 'err') {
      this.fighting = 0;
      // The city itself has told why it couldn't pay.
      if (event.err !== 'gold') this.host.toast(pvpErrorText(event.err ?? ''), 'err');
    }
    this.render();
  }

  #field(name: string): HTMLInputElement | HTMLSelectElement | null {
    return this.win.box.querySelector(`[name="${name}"]`);
  }

  /** What is chosen or typed in a field of the window. */
  chosen(name: string): string {
    return this.#field(name)?.value.trim() ?? '';
  }

  /** It was left empty: there he goes on. */
  ask(name: string): void {
    this.#field(name)?.focus();
  }

  clear(name: string): void {
    const field = this.#field(name);
    if (field) field.value = '';
  }

  #forget(): void {
    this.armed = '';
    this.sign = null;
    this.gladPick = false;
    this.editTeam = false;
    this.order = null;
    this.hill = -1;
    this.keep?.close();
  }

  // What it shows

  #tabs({ cards }: { readonly cards: boolean }, info: PvpState | null): string {
    const badges: Partial<Record<PvpTab, number>> = info
      ? { arena: this.#revenges(info), field: this.#fields(info) }
      : {};
    const tabs = PVP_TABS.filter((tab) => tab !== 'keep' || this.keep).map((tab) => {
      const text = t(`pvp.tab.${tab}`);
      const label = !cards || splitEmoji(text)[0] ? text : `${TAB_ICONS[tab]} ${text}`;
      return [tab, label, badges[tab] ?? 0] as const;
    });
    return cxTabs('y', 'tab', this.tab, tabs);
  }

  #content(info: PvpState, cards: boolean): string {
    if (this.tab === 'arena') return arenaHtml(this, info, cards);
    if (this.tab === 'field') return fieldHtml(this, info, cards);
    if (this.tab === 'hills') return hillsHtml(this, info, cards);
    if (this.tab === 'shop') return shopHtml(this, info, cards);
    if (this.tab === 'keep') return this.keep?.html() ?? '';
    return rankHtml(this, info, cards);
  }

  /** The war for the Sky Keeps needs all the room. */
  #ahead(cards: boolean): string {
    const { host, busy, armed } = this;
    const war = this.tab === 'keep' ? null : host.war();
    return war ? battlesAhead({ cards, busy, armed, now: host.now(), me: host.me() }, war) : '';
  }

  #html(cards: boolean): string {
    const info = this.host.info();
    const title = `⚔️ ${t('pvp.title')}`;
    const tabs = this.#tabs({ cards }, info);
    const body = this.#ahead(cards) + (info ? this.#content(info, cards) : muted(t('ally.loading')));
    const noRealm =
      this.realm || !info
        ? ''
        : `<p class="warn">${t('pvp.noRealm')} ${t('pvp.realmFrom', { lv: REALM_HALL, n: hallLevel(this.host.root) })}</p>`;
    if (cards) return cxWinTop(title, info ? chips(info) : '', 'y', { tabs }) + noRealm + body;
    const map = pvpButton(this, 'map', '', `🧭 ${t('pvp.h.map')}`);
    const close = pvpButton(this, 'close', '', t('ui.common.close'));
    const foot = `<div class="acts">${map}${close}</div>`;
    return info
      ? `<h2>${title}</h2><p>${summary(info)}</p>${noRealm}${tabs}${body}${foot}`
      : `<h2>${title}</h2>${body}${foot}`;
  }

  // What its buttons do

  /** The window waits for an answer of the server and tells how it came out; a refusal comes back as null. */
  async settle<A extends Outcome>(asked: Promise<A>, done = '', refusal = pvpErrorText): Promise<A | null> {
    this.busy = true;
    this.render();
    const answer = await asked;
    this.busy = false;
    const { err } = answer;
    if (err) this.host.toast(refusal(err), 'err');
    else if (done) this.host.toast(done, 'ok');
    this.render();
    return err ? null : answer;
  }

  async run<N extends keyof PvpOps>(name: N, args: PvpOps[N], done = ''): Promise<boolean> {
    return (await this.settle(this.host.ask(name, args), done)) !== null;
  }

  async recall(march: number, done = 'ally.toast.recalled'): Promise<void> {
    await this.settle(this.host.recall(march), t(done), warErrText);
  }

  #ordered(refusal: string | null): void {
    if (refusal) this.host.toast(refusal, 'err');
  }

  act(action: string, value: string): void {
    if (this.busy && !FREE.has(action)) return;
    const key = `${action}:${value}`;
    const sure = this.armed === key;
    const doubtful = action === 'fight' ? isDoubtful(this, Number(value)) : this.keep?.asksTwice(action);
    const asks = ASKED_TWICE.has(action) || doubtful;
    this.armed = asks && !sure ? key : '';
    const open = this.#heroes() !== null;
    const own = !this.armed && !this.keep?.act(action, value);
    if (own) this.#do(action, value);
    this.render();
    if (own && !open) this.#showHeroes();
    if ((action === 'sign' || action === 'signOff') && !this.sign) this.#showBattle(Number(value));
  }

  #heroes(): Element | null {
    return this.win.box.querySelector('.cxpick');
  }

  /** On a phone the heroes to choose from open below the screen's edge: he reads on from the heading above them. */
  #showHeroes(): void {
    const head = this.win.box.querySelector('[data-y=signOff]')?.closest('.cxh');
    if (head) head.scrollIntoView({ block: 'start' });
    else this.#heroes()?.scrollIntoView({ block: 'nearest' });
  }

  /** Where heroes were chosen the page has become shorter: he goes on at the battle that they are for. */
  #showBattle(id: number): void {
    this.win.box.querySelector(`[data-y="sign"][data-v="${id}"]`)?.scrollIntoView({ block: 'center' });
  }

  #do(action: string, value: string): void {
    ACTIONS[action]?.(this, value);
  }

  turnTo(value: string): void {
    if (!isPvpTab(value)) return;
    this.tab = value;
    this.#forget();
    if (value === 'keep') this.keep?.open(false);
    this.render();
    this.win.box.scrollTop = 0;
  }

  async fight(foe: number, rev: number): Promise<void> {
    this.fighting = this.host.now();
    if (!(await this.run('pvpArenaFight', { foe, rev }))) this.fighting = 0;
    this.render();
  }

  pick(hero: number): void {
    if (!this.realm) return;
    const team = pickForTeam(this.realm, hero);
    if (team) this.#ordered(this.host.setTeam(team));
    else this.host.toast(t('pvp.a.full', { n: ARENA_TEAM }), 'err');
  }

  setTeam(heroes: readonly number[]): void {
    this.#ordered(this.host.setTeam(heroes));
  }

  setTactic(tactic: string): void {
    if (isPvpTactic(tactic)) this.#ordered(this.host.setTactic(tactic));
  }

  signFor(id: number): void {
    const info = this.host.info();
    const open = info?.fields.filter(({ state }) => state === 'open');
    const { realm } = this;
    const named = open?.find((field) => signId(field) === id)?.my ?? [];
    // Whoever has left the city since takes no place: he isn't in the list, and nobody could take him back.
    const my = named.filter((hero) => realm && presentHero(realm, hero));
    const next = { id, ...(!id && info && { week: info.weekly }), had: my, ids: [...my] };
    const same = this.sign?.id === id && this.sign.week === next.week;
    this.sign = same ? null : next;
    this.order = null;
  }

  /** Opens the choice of heroes for a battle to whoever is called to it. */
  choose(battle: number): void {
    const field = this.host.info()?.fields.find(({ id }) => id === battle);
    this.sign = null;
    this.signFor(field ? signId(field) : battle);
    this.render(true);
    this.#showHeroes();
  }

  /** He asks all of his alliance to give heroes to a battle. */
  callAllies(battle: number): void {
    const field = this.host.info()?.fields.find(({ id }) => id === battle);
    // Where more of them change nothing they are welcome all the same.
    if (field) this.host.onChat(t(wantsMore(field) ? 'pvp.f.callText' : 'pvp.f.callRoom', this.#about(field)));
  }

  /** He asks an ally whose heroes can't come to send others. */
  write(battle: number, lord: number): void {
    const field = this.host.info()?.fields.find(({ id }) => id === battle);
    const out = field?.come?.out?.filter(({ id }) => id === lord) ?? [];
    const [first] = out;
    if (!field || !first) return;
    const n = out.reduce((sum, one) => sum + one.n, 0);
    this.host.onWrite(lord, first.by, t('pvp.f.writeText', { ...this.#about(field), n }));
  }

  /** What he writes of a battle to his allies: what it is for, and how long they have. */
  #about(field: FieldEntry): { readonly what: string; readonly time: string } {
    const { hill, mine, a, b, at } = field;
    const what = attackText(field) || (hill >= 0 ? hillName(hill) : `[${(mine === 'a' ? b : a)?.tag ?? ''}]`);
    return { what, time: durationText(at - SIGN_UP_ENDS_MS - this.host.now()) };
  }

  /** Whoever comes from a hill on the map finds it in the list, which is longer than a phone's screen. */
  showHill(hill: number): void {
    this.hill = hill;
    this.render();
    this.win.box.querySelector(`[data-hill="${hill}"]`)?.scrollIntoView({ block: 'center' });
  }

  signPick(hero: number): void {
    const { sign } = this;
    if (!sign) return;
    if (sign.ids.includes(hero)) sign.ids = sign.ids.filter((id) => id !== hero);
    else if (sign.ids.length >= FIELD_OWN) this.host.toast(pvpErrorText('many'), 'err');
    else sign.ids = [...sign.ids, hero];
  }

  signBest(): void {
    const { sign, realm } = this;
    if (!sign || !realm) return;
    this.order = null;
    sign.ids = strongestFor(this, realm);
  }

  async signSave(): Promise<void> {
    const { sign } = this;
    if (!sign) return;
    const done = t(sign.ids.length ? 'pvp.toast.signed' : 'pvp.toast.unsigned');
    if (!(await this.run('pvpFieldSign', { id: sign.id, heroes: sign.ids }, done))) return;
    this.sign = null;
    this.render();
    this.#showBattle(sign.id);
  }

  async declare(to: number): Promise<void> {
    const done = await this.run('pvpDeclare', { to, hours: prepHours(this.chosen('dh')), hd: false });
    // There stands the battle to come.
    if (done) this.win.box.scrollTop = 0;
  }

  /** The hill stays before him: there he gives heroes next. */
  async declareHill(hill: number): Promise<void> {
    const when = this.chosen('hh');
    const done = await this.run('pvpDeclare', { hill, hours: prepHours(when), hd: when === 'hd' });
    if (done && this.isOpen) this.showHill(hill);
  }

  async buy(item: string): Promise<void> {
    if (item === 'glad') {
      this.gladPick = !this.gladPick;
      this.order = null;
    } else await this.run('pvpShopBuy', { item }, t(item === 'salve' ? 'pvp.toast.salve' : 'pvp.toast.bought'));
  }

  async armour(hero: number): Promise<void> {
    if (await this.run('pvpShopBuy', { item: 'glad', hero })) this.gladPick = false;
    this.render();
  }
}

function chips({ lg, rating, tickets, honor, drum }: PvpState): string {
  return [
    cxChip(leagueOf(lg).icon, rating, `${leagueLabel(lg)} · ${t('pvp.a.rating', { n: rating })}`),
    cxChip('🎟️', tickets, t('pvp.a.tickets', { n: tickets, max: ARENA_TICKETS }), tickets > 0 ? '' : 'bad'),
    cxChip('🎖️', fmtNum(honor), t('pvp.s.honor', { n: fmtNum(honor) })),
    drum ? cxChip('🥁', '', t('pvp.shop.drum')) : '',
    `<button class="cxdc" data-y="map" title="${t('pvp.h.map')}">🧭</button>`,
  ].join('');
}

const summary = ({ lg, rating, tickets, honor, drum }: PvpState): string =>
  [
    leagueLabel(lg),
    t('pvp.a.rating', { n: rating }),
    `🎟️ ${tickets}`,
    `🎖️ ${fmtNum(honor)}`,
    ...(drum ? ['🥁'] : []),
  ].join(' · ');

type PvpAction = (win: PvpPanel, value: string) => void;

const ACTIONS: Readonly<Record<string, PvpAction>> = {
  tab: (win, value) => win.turnTo(value),
  map(win) {
    win.close();
    win.host.onMap();
  },
  joinRally(win, id) {
    win.close();
    win.host.onRally(Number(id));
  },
  recall: (win, march) => void win.recall(Number(march)),
  callOff: (win, march) => void win.recall(Number(march), 'ally.toast.off'),
  write(win, value) {
    const [battle, lord] = partsOf(value);
    win.write(Number(battle), Number(lord));
  },
  chat: (win, id) => win.callAllies(Number(id)),
  arena: (win, id) => win.host.onArena(Number(id)),
  field: (win, id) => win.host.onField(Number(id)),

  edit(win) {
    win.editTeam = !win.editTeam;
    win.order = null;
  },
  auto: (win) => win.setTeam([]),
  pick: (win, hero) => win.pick(Number(hero)),
  tac: (win, tactic) => win.setTactic(tactic),
  fight: (win, foe) => void win.fight(Number(foe), 0),
  rev: (win, value) => {
    const [foe, fight] = value.split(':').map(Number);
    void win.fight(foe ?? 0, fight ?? 0);
  },

  sign: (win, id) => win.signFor(Number(id)),
  signHill(win, id) {
    win.turnTo('field');
    win.signFor(Number(id));
  },
  signOff(win) {
    win.sign = null;
  },
  signPick: (win, hero) => win.signPick(Number(hero)),
  signBest: (win) => win.signBest(),
  signSave: (win) => void win.signSave(),
  ftac: (win, value) => {
    const [id, tac] = value.split(':');
    if (isPvpTactic(tac)) void win.run('pvpFieldTactic', { id: Number(id), tac });
  },
  declare: (win, ally) => void win.declare(Number(ally)),
  hill: (win, id) => {
    void win.declareHill(Number(id));
  },

  tgive: (win, title) => {
    const name = win.chosen('tn');
    if (!name) win.ask('tn');
    else if (isThroneTitle(title)) void win.run('pvpGiveTitle', { title, name }, t('pvp.t.given'));
  },
  treq: (win, value) => {
    const [user, title] = value.split(':');
    if (isThroneTitle(title)) void win.run('pvpGiveTitle', { title, user: Number(user) }, t('pvp.t.given'));
  },
  task: (win) => {
    const title = win.chosen('tq');
    if (isThroneTitle(title)) void win.run('pvpAskTitle', { title }, t('pvp.t.askedOk'));
  },

  buy: (win, item) => void win.buy(item),
  gladOff(win) {
    win.gladPick = false;
  },
  glad: (win, hero) => void win.armour(Number(hero)),
  banner: (win, color) => void win.run('pvpShopBuy', { item: 'banner', color: Number(color) }),
};
