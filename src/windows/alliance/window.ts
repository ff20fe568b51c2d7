import { t } from '../../core/i18n';
import type { City, Plot } from '../../core/types/city';
import type { OpArgs, Outcome } from '../../net/calls';
import type {
  AbyssOps,
  AllianceCoinOps,
  AllianceOps,
  AllianceProfile,
  AllianceState,
  AllianceSummary,
  HelpRequest,
} from '../../net/records/alliance';
import type { WarState } from '../../net/records/war';
import { helpWanted } from '../advice/pastimes';
import { cxWinTop } from '../kit/kit';
import { protoOn } from '../proto';
import type { ToastKind } from '../uitypes';
import { openRallies } from '../war/war';
import { PanelWindow } from '../window';
import { actAlly } from './acts';
import { allyErrText } from './errors';
import { memberHtml } from './frame';
import { offersFounding, outsideHtml } from './outside';
import { keepPlace, lastPlace, type PlaceNews, placeNews } from './place';
import { profileHtml } from './profile';
import { ALLY_TABS, type AllianceChoices, type AllianceView, isStaff, LOADING, type ShownProfile } from './view';
import { raidsOnAllies } from './war';
import { hearthWaits } from './weekly';

/** The window of the alliance, and the card that everybody can read of any other. */

interface AllianceHost {
  readonly home: City;
  now(): number;
  war(): WarState | null;
  /** Nothing before the server has told. */
  ally(): AllianceState | null;
  /** The player's own id. */
  me(): number;
  toast(text: string, kind?: ToastKind): void;
  /** Waits for a calm moment. `at`: when it happened, if that is known. */
  news(news: PlaceNews, at?: number): void;
  op<N extends keyof AllianceOps>(op: N, args: OpArgs<AllianceOps[N]>): Promise<Outcome>;
  coins<N extends keyof AllianceCoinOps>(op: N, args: OpArgs<AllianceCoinOps[N]>): Promise<Outcome>;
  abyss(args: AbyssOps['go']): Promise<Outcome>;
  huntTimes(times: readonly number[]): Promise<Outcome>;
  unblock(user: number): Promise<Outcome>;
  recall(march: number): Promise<Outcome>;
  list(): Promise<readonly AllianceSummary[] | null>;
  profile(id: number): Promise<AllianceProfile | null>;
  /** Ways out of the window. */
  map(city: number, mode?: 'help'): void;
  joinRally(id: number): void;
  /** Where a boss of the map can be fought. */
  boss(tier: number): void;
  pvp(): void;
  /** Where he puts one together himself. */
  party(): void;
  dm(id: number, name: string): void;
  caravan?(id: number, name: string): void;
  /** What the buttons of the interface show has changed. */
  changed(): void;
}

export const NOBODY: AllianceState = { invites: [], applied: [], cd: 0, blocked: [] };

export class AllianceWindow {
  readonly chosen: AllianceChoices = {
    tab: 'info',
    huntView: 'hunt',
    abyPick: false,
    editing: null,
    list: null,
    listErr: false,
    busy: false,
    armed: '',
    open: 0,
    offered: false,
    places: new Map(),
  };
  readonly win: PanelWindow;
  readonly card: PanelWindow;
  #profile: { readonly id: number; shown: ShownProfile } | null = null;
  /** As the server last told it. */
  #told: AllianceState | null = null;

  constructor(readonly host: AllianceHost) {
    const shared = { key: 'ally', at: 'y', cards: () => protoOn('ally'), tick: () => {} } as const;
    this.win = new PanelWindow({
      ...shared,
      id: 'allywin',
      z: 35,
      html: (cards) => this.#html(cards),
      act: (action, value, button) => void actAlly(this, action, value, button),
      closed: () => {
        this.chosen.armed = '';
        this.chosen.editing = null;
        this.chosen.places.clear();
      },
    });
    this.card = new PanelWindow({
      ...shared,
      id: 'allyprof',
      z: 46,
      html: (cards) => profileHtml(this.#view(cards), this.#profile?.shown ?? 'loading'),
      act: (action, value, button) => void actAlly(this, action, value, button),
    });
    this.#greet();
  }

  get state(): AllianceState {
    return this.host.ally() ?? NOBODY;
  }

  // Drawing

  #view(cards: boolean): AllianceView {
    const { host, chosen } = this;
    return {
      ...chosen,
      cards,
      now: host.now(),
      me: host.me(),
      home: host.home,
      state: this.state,
      war: host.war(),
      caravans: host.caravan !== undefined && host.home.realm !== undefined,
      helps: this.helpCount(),
      alarms: this.alarms(),
    };
  }

  #html(cards: boolean): string {
    const state = this.host.ally();
    if (!state) return (cards ? cxWinTop(`🤝 ${t('ally.title')}`, '', 'y') : '') + LOADING();
    const view = this.#view(cards);
    if (state.ally) return memberHtml(view, state.ally);
    this.chosen.offered ||= offersFounding(view);
    return outsideHtml(view);
  }

  render(): void {
    this.card.render();
    this.win.render();
  }

  // Coming and going

  open(tab = ''): void {
    const toAbyss = tab === 'abyss';
    const known = ALLY_TABS.find((id) => id === (toAbyss ? 'quests' : tab));
    if (known) this.chosen.tab = known;
    if (!this.state.ally) void this.loadList();
    this.win.open();
    if (toAbyss) this.#showAbyss();
  }

  /** It lies below the goals of the day. */
  #showAbyss(): void {
    this.win.box.querySelector('[data-y=abyPick]')?.scrollIntoView({ block: 'center' });
  }

  openProfile(id: number): void {
    if (!id) return;
    const asked = { id, shown: 'loading' as ShownProfile };
    this.#profile = asked;
    this.card.open();
    void this.host.profile(id).then((profile) => {
      asked.shown = profile ?? 'err';
      this.card.render();
    });
  }

  async loadList(): Promise<void> {
    const list = await this.host.list();
    this.chosen.listErr = list === null;
    if (list) this.chosen.list = [...list].sort((a, b) => b.level - a.level || b.n - a.n);
    this.render();
  }

  // News

  onAlly(state: AllianceState): void {
    if (state.err) this.host.toast(allyErrText(state.err), 'err');
    const had = Boolean(this.#told?.ally);
    this.#tellPlace(state);
    if (had && !state.ally) void this.loadList();
    this.render();
    // Whoever was led here for the Abyss has founded or joined one for that.
    if (!had && state.ally && this.chosen.tab === 'quests') this.#showAbyss();
  }

  /** The first look at his place, once the server has told it and who he is. */
  #greet(): void {
    const state = this.host.ally();
    if (state && !this.#told) this.#tellPlace(state);
  }

  /** Also what others have decided while he was away. */
  #tellPlace(state: AllianceState): void {
    const me = this.host.me();
    if (!me) return;
    const was = this.#told ?? lastPlace(me);
    this.#told = state;
    keepPlace(me, state, this.host.now());
    const news = was && placeNews(was, state, this.host.now());
    if (news) this.host.news(news, state.out?.at);
  }

  onWar(): void {
    this.#greet();
    if (this.chosen.tab === 'war') this.win.render();
  }

  // What calls the player

  helpCount(): number {
    const { ally } = this.state;
    return ally ? helpWanted(ally).length : 0;
  }

  /** Rallies that he could join, and raids on those whom he could help. */
  alarms(): number {
    const war = this.host.war();
    if (!war) return 0;
    return openRallies(war, this.host.now()).length + raidsOnAllies(war).length;
  }

  dot(): number {
    const { ally, invites } = this.state;
    if (!ally) return invites.length;
    return (isStaff(ally.role) ? ally.apps.length : 0) + this.helpCount() + Number(hearthWaits(ally)) + this.alarms();
  }

  // Orders

  /** One operation at a time: until it is answered the buttons rest. True when the server has agreed. */
  async run(request: () => Promise<Outcome>, done = '', errText = allyErrText): Promise<boolean> {
    const { chosen, host } = this;
    if (chosen.busy) return false;
    chosen.busy = true;
    this.render();
    const { err } = await request();
    chosen.busy = false;
    if (err) host.toast(errText(err), 'err');
    else if (done) host.toast(done, 'ok');
    this.render();
    return !err;
  }

  /** Asks the members to help with a build; `quiet` when nobody has pressed a button for it. */
  async ask(w: 0 | 1, plot: number, quiet = false): Promise<void> {
    const { err } = await this.host.op('assist', { w, plot });
    if (quiet) return;
    if (err) this.host.toast(allyErrText(err), 'err');
    else this.host.toast(t('assist.toast.asked'), 'ok');
  }

  /** The request that a build bears. */
  requestOf({ a }: NonNullable<Plot['build']>): HelpRequest | undefined {
    return this.state.ally?.assist.list.find(({ id }) => id === a);
  }
}
