import { fmtPct, t } from '../../core/i18n';
import { MAP_H, MAP_UNIT, MAP_W } from '../../core/map/terrain';
import { clamp } from '../../core/math';
import { MINUTE_MS } from '../../core/spans';
import type { City } from '../../core/types/city';
import { call } from '../../net/api';
import type { FieldEntry, PvpState } from '../../net/records/pvp';
import type { RaceRecord } from '../../net/records/race';
import type { NeighTable } from '../../net/records/ranks';
import type { WarMarch, WarRally, WarState } from '../../net/records/war';
import type { RaidEstimate, RivalList, RivalRow, WorldCity, WorldSnapshot } from '../../net/records/world';
import { pageClock, serverClock } from '../../net/serverclock';
import { inSlices } from '../../settings/slices';
import { splitEmoji } from '../../windows/kit/kit';
import type { MapFocus } from '../../windows/uitypes';
import type { Point } from '../mapkit/gestures';
import { MapWindow, mapButton } from '../mapkit/mapwindow';
import type { ImprovementMark } from '../mapkit/symbols';
import { act, settled, showOpenTile } from './actions';
import { baseProgress, type MapView, watchBase } from './base';
import { renderCard } from './card';
import { dropBusy, keepBest, type MarchCompose, type MarchTarget, readyParty, startCompose } from './compose';
import { focusCity, zoomAt } from './focus';
import { drawMap, riversRun } from './frame';
import { LENS_ICONS, type Lens, readLens } from './lens';
import { tap } from './navigate';
import { neighbourBadgeHtml } from './neighbours';
import { bossPos, caravanPos } from './places';
import { TerritoryLayer } from './territory';

type Toast = (text: string, kind?: 'ok' | 'err') => void;

interface WarOptions {
  /** The home city, with that of the New Realm under `realm`. */
  readonly home: City;
  now(): number;
  info(): WarState | null;
  /** What the rally that he is in will probably bring him; null when nobody could tell, and nothing before there is an answer. */
  outlook(march: WarMarch, rally: WarRally): RaidEstimate | null | undefined;
  /** How he stands in the Realm Race. */
  race(): RaceRecord | null;
  onReports(): void;
  /** Shows the lord's last fight against a boss. */
  onBossFight(tier: number): void;
  toast: Toast;
  onHurry(key: string): void;
  onTactic(choice: string): void;
  /** Builds an improvement on a tile of the own land; without a kind it tears down what stands there. */
  tes(tile: number, id: string | null): string | undefined;
}

export interface WorldMapOptions {
  /** The lord has no site yet and chooses one. */
  readonly place?: boolean;
  readonly watching: number | null;
  onWatch(id: number): void;
  onHome(): void;
  readonly focus?: MapFocus;
  readonly friends?: {
    /** True once he has been asked. */
    add(id: number, name: string): Promise<boolean>;
    like(id: number): void;
    open?(): void;
    dot?(): number;
  };
  onPlaced?(region: string, site: string): void;
  onSky?(): void;
  readonly realm?: { readonly cur: 0 | 1; go(w: 0 | 1): void };
  readonly war?: WarOptions;
  readonly ally?: {
    id(): number;
    /** How many they are, the lord among them. */
    members(): number;
    staff(): boolean;
    /** What it adds to the speed of marches. */
    march(): number;
    /** The start of the Black Raid Night that is next, or under way; 0 when none comes for it. */
    night(): number;
    onDm(id: number, name: string): void;
    onProfile(id: number): void;
  };
  readonly pvp?: {
    onTab(tab: 'field' | `hills:${string}`): void;
    fields(): readonly FieldEntry[];
    /** Shows a battle that is being fought. */
    watch(battle: number): void;
    /** What the declared battles on the day of that moment have paid him: another one brings less, or nothing. */
    paid(at: number): PvpState['paid'];
    /** He is one of those who declare wars for his alliance. */
    declares(): boolean;
    /** Why he can declare no war now. */
    noWar(): string;
    /** From when his alliance can declare one again. */
    warFrom(): number;
    /** How strong the lords of an alliance are beside ours; 0 while nobody knows. */
    beside(ally: number): number;
  };
  readonly neigh?: { get(): NeighTable | null; ask(): void; open(): void };
  track(event: string, fields?: Readonly<Record<string, string | number | boolean>>): void;
}

const REFRESH_MS = 20_000;
const NEIGH_MS = 30_000;
const RIVALS_MS = MINUTE_MS;
/** Moving things are drawn about ten times a second. */
const MOVING_MS = 100;

/** An icon and its word: on a low screen that one stands below it. `count` names the number at its corner. */
function label(text: string, count = ''): string {
  const [icon, word] = splitEmoji(text);
  return `<i>${icon}</i> <em>${word}</em>${count && `<span class="dot ${count}"></span>`}`;
}

function frameHtml({ place, war, realm, onSky, friends }: WorldMapOptions): string {
  const close = place ? '' : '<button class="mclose" data-w="close" title="✕">✕</button>';
  const buttons = [mapButton('in', '+', 'world.zoomIn'), mapButton('out', '−', 'world.zoomOut')];
  // Whoever still looks for his first site has no city, no parties and no reports.
  if (!place) {
    buttons.push(mapButton('mine', label(t('world.mine'))), mapButton('lens', '', 'world.lens.t', '', 'wlens'));
  }
  if (war && !place) {
    buttons.push(mapButton('army', label(t('world.army.btn'), 'wacnt'), 'world.army.btnT'));
    buttons.push(mapButton('reports', label(t('world.card.reports'), 'wrcnt'), 'world.card.reportsT'));
  }
  if (realm) {
    // The map is that of the old realm, wherever the player's eyes are: only the way to his other city is offered.
    const name = t(realm.cur ? 'ui.top.toOldCity' : 'world.realm.new');
    buttons.push(mapButton('realm', label(name), 'world.realm.goT', String(1 - realm.cur)));
  }
  if (onSky) buttons.push(mapButton('sky', label(t('sky.btn'))));
  if (friends?.open && !place) buttons.push(mapButton('friends', label(`👥 ${t('fr.btn')}`, 'wfcnt'), 'fr.desc'));
  return `<canvas></canvas>
    <div class="wtop panel"><b>${t(place ? 'world.place.title' : 'world.title')}</b><span class="muted wcount"></span><span class="wneigh"></span>${close}</div>
    <div class="wzoom">${buttons.join('')}</div>
    <div class="wcard panel"></div>
    <div class="wload muted">${t('world.loading')} <span></span></div>`;
}

/** The world as a map: whose cities, land and marches are where. */
export class WorldMapWindow extends MapWindow {
  readonly opts: WorldMapOptions;
  data: WorldSnapshot | null = null;
  /** The first load got no answer. */
  failed = false;
  /** The server is carrying out an order of this window. */
  busy = false;

  // Selection: at most one of these
  sel: WorldCity | null = null;
  selBoss: number | null = null;
  /** The boss whose last fall is told. */
  selFin: number | null = null;
  selHill: number | null = null;
  selNest: number | null = null;
  selCar: number | null = null;
  selHex: readonly [q: number, r: number] | null = null;

  // Choosing a site
  cand: { readonly x: number; readonly y: number } | null = null;
  /** It was suggested, and has to be seen before the city can be founded there. */
  suggested = false;
  errMsg = '';

  // View
  /** The scale at which a city's surroundings fill the window, and the one that shows the whole map. */
  fit = 1;
  home = 1;
  lens: Lens;
  readonly terr = new TerritoryLayer();
  terrDirty = true;
  /** Draws the territory sharply once the player has stopped zooming. */
  terrT = 0;
  readonly labelW = new Map<string, number>();

  // Card
  compose: MarchCompose | null = null;
  tesAsk = -1;
  /** The improvement for which he was led to his land: it is offered first. */
  ledFor = '';
  tesM: { readonly from: readonly unknown[]; readonly list: readonly ImprovementMark[] } | null = null;
  siteFor = -1;
  siteOpen = false;
  rivals: RivalList | null = null;
  rivalsSeen = false;
  est: RaidEstimate | null = null;
  estKey = '';
  estErr = '';
  /** When it is asked for again, by the server's clock. */
  estAgain = Number.POSITIVE_INFINITY;
  estBusy = false;
  /** Lords whom he has just asked to be his friends. */
  readonly befriended = new Set<number>();

  #sized = false;
  #framed = false;
  #neighAt = 0;
  /** Questions for the world, and the newest one that was answered. */
  #asked = 0;
  #answered = 0;
  #rivalsAt = 0;
  #reload: ReturnType<typeof setInterval> | undefined;
  #tick: ReturnType<typeof setInterval> | undefined;
  readonly #unwatch: () => void;

  constructor(opts: WorldMapOptions) {
    super('world', frameHtml(opts));
    this.opts = opts;
    this.cx = MAP_W / 2;
    this.cy = MAP_H / 2;
    this.lens = opts.place ? 'pol' : readLens();
    this.showLens();
    if (opts.place) this.el.classList.add('founding');
    this.start();
    this.#unwatch = watchBase(this.#sharper);
    this.#sharper();
    this.load();
    if (!opts.place) this.#reload = setInterval(() => this.load(), REFRESH_MS);
    if (opts.war) this.#tick = setInterval(() => this.render(), 1000);
  }

  get placing(): boolean {
    return !this.closed && Boolean(this.opts.place);
  }
  /** A lord without a city has nowhere to go back to. */
  get canLeave(): boolean {
    return !this.opts.place;
  }
  /** The player's own city. */
  get mine(): WorldCity | null {
    const me = this.data?.me;
    return (me && this.cityOf(me)) || null;
  }
  get view(): MapView {
    return this;
  }

  cityOf(id: number): WorldCity | null {
    return this.data?.cities.find((city) => city.id === id) ?? null;
  }
  rivalOf(id: number): RivalRow | null {
    return this.rivals?.rows.find((rival) => rival.id === id) ?? null;
  }
  now(): number {
    return this.opts.war?.now() ?? serverClock();
  }
  info(): WarState | null {
    return this.opts.war?.info() ?? null;
  }
  mate(city: WorldCity): boolean {
    const ally = this.opts.ally?.id() ?? 0;
    return ally !== 0 && city.ally === ally;
  }
  /** End of a city's shield; 0 without one. The war record knows that of the own city first. */
  shieldOf(city: WorldCity, now = this.now()): number {
    const info = city.id === this.data?.me ? this.info() : null;
    const end = (info ? info.shield : city.shield) ?? 0;
    return end > now ? end : 0;
  }
  asleep(city: WorldCity): boolean {
    const info = city.id === this.data?.me ? this.info() : null;
    return Boolean(info ? info.sleep : city.sleep);
  }
  marches(): readonly WarMarch[] {
    const own = this.info()?.marches ?? [];
    const seen = this.data?.marches ?? [];
    return [...own, ...seen.filter(({ id }) => !own.some((march) => march.id === id))];
  }

  // View

  clampView(): void {
    this.cx = clamp(this.cx, 0, MAP_W);
    this.cy = clamp(this.cy, 0, MAP_H);
    this.dirty = true;
  }
  zoomAt(at: Point, scale: number): void {
    zoomAt(this, at, scale);
  }
  get middle(): Point {
    const { left, height } = this.#free;
    const [top, bottom] = this.#between(height);
    return [(this.w + left) / 2, (top + bottom) / 2];
  }
  /** Goes to a place, in the middle of what its card leaves free; `closer` keeps a view that is nearer already. */
  lookAt({ x, y }: { readonly x: number; readonly y: number }, zoom = 3, closer = true): void {
    this.render();
    this.scale = closer ? Math.max(this.scale, this.fit * zoom) : this.fit * zoom;
    const [sx, sy] = this.middle;
    this.cx = x - (sx - this.w / 2) / this.scale;
    this.cy = y - (sy - this.h / 2) / this.scale;
    this.clampView();
  }
  clearSelection(): void {
    // The next card begins at its top.
    this.card.scrollTop = 0;
    this.sel = null;
    this.selBoss = null;
    this.selFin = null;
    this.selHill = null;
    this.selNest = null;
    this.selCar = null;
    this.selHex = null;
    this.tesAsk = -1;
  }
  /** The card of his own city was there when he came. */
  protected override putAway(): boolean {
    if (!this.selected || this.opts.place || this.sel?.id === this.data?.me) return false;
    this.press('unselect', '');
    return true;
  }
  get selected(): boolean {
    const { sel, selBoss, selFin, selHill, selNest, selCar } = this;
    return [sel, selBoss, selFin, selHill, selNest, selCar].some((one) => one !== null);
  }

  showLens(): void {
    const shown = this.el.querySelector('.wlens');
    const name = t('world.lens.now', { name: t(`world.lens.${this.lens}`) });
    if (shown) shown.innerHTML = label(`${LENS_ICONS[this.lens]} ${name}`);
  }

  render(): void {
    const isOther = dropBusy(this);
    // It was about another party, or its goal is gone.
    if (this.question?.act === 'send' && (isOther || !this.compose?.ids.size)) this.question = null;
    keepBest(this);
    renderCard(this);
  }
  press(action: string, value: string): void {
    act(this, action, value);
  }
  tap(at: Point): void {
    tap(this, at);
  }

  // What the server tells

  /** Renders the card and asks for news; the shell calls it when the alliance changes. */
  refresh(): void {
    if (this.closed) return;
    this.render();
    this.dirty = true;
    this.load();
  }

  showCity(id: number, shields = false): void {
    if (this.data && !this.cityOf(id)) this.opts.war?.toast(t('world.gone'), 'err');
    focusCity(this, id);
    if (shields) this.#showShields();
    else this.#showChoice();
  }
  /** Whoever is led to his own march finds there how it may attack, however far down he had read. */
  #showChoice(): void {
    this.card.scrollTop = 0;
    this.card.querySelector('.wtac')?.scrollIntoView({ block: 'nearest' });
  }
  /** On a phone they lie below the card's edge. */
  #showShields(): void {
    this.card.querySelector('[data-w="shield"]')?.scrollIntoView({ block: 'center' });
  }

  neighChanged(): void {
    if (this.closed) return;
    this.#showNeighbours();
    this.render();
  }

  #showNeighbours(): void {
    const badge = this.el.querySelector('.wneigh');
    const { neigh } = this.opts;
    if (badge) badge.innerHTML = neigh ? neighbourBadgeHtml(neigh.get()) : '';
  }

  async load(): Promise<void> {
    const { place, neigh, war } = this.opts;
    const now = pageClock();
    if (!place && neigh && now - this.#neighAt > NEIGH_MS) {
      this.#neighAt = now;
      neigh.ask();
    }
    if (!place && war && now - this.#rivalsAt > RIVALS_MS) {
      this.#rivalsAt = now;
      this.#loadRivals();
    }
    this.#asked += 1;
    const asked = this.#asked;
    // The card tells of rivers.
    const [answer] = await Promise.all([call('fetchWorld'), riversRun(), inSlices(this.terr.prepare(this.view))]);
    // A slow answer doesn't replace that of a later question.
    if (this.closed || asked < this.#answered) return;
    this.#answered = asked;
    if (answer.err !== undefined) {
      // A world that is known stays on screen.
      this.failed ||= !this.data;
      this.render();
      return;
    }
    this.#take(answer);
  }

  #take(data: WorldSnapshot): void {
    this.failed = false;
    this.data = data;
    // The server's answer to the founding may have been lost on its way.
    if (this.placing && this.mine) {
      settled(this, this.mine);
      return;
    }
    if (this.sel) this.sel = this.cityOf(this.sel.id);
    if (!this.#framed) {
      this.#framed = true;
      this.#showFocus(data);
    }
    if (this.selBoss !== null && !data.bosses?.some(({ tier }) => tier === this.selBoss)) {
      // It has fallen under our eyes: its card goes on with how.
      this.selFin = this.selBoss;
      this.selBoss = null;
      this.compose = null;
    }
    if (this.selNest !== null && !data.nests?.some(({ id }) => id === this.selNest)) {
      this.selNest = null;
      this.compose = null;
    }
    if (this.selCar !== null && !data.caravans?.some(({ id }) => id === this.selCar)) {
      this.selCar = null;
      this.compose = null;
    }
    this.terrDirty = true;
    const count = this.el.querySelector('.wcount');
    if (count) count.textContent = t('world.count', { n: data.cities.length });
    this.#showNeighbours();
    this.render();
    this.dirty = true;
  }

  #showFocus(data: WorldSnapshot): void {
    const { focus, watching, place, war } = this.opts;
    const nest = data.nests?.find(({ id }) => id === focus?.nest);
    const boss = data.bosses?.find(({ tier }) => tier === focus?.boss);
    const fallen = data.bossDead?.find(({ tier, fin }) => tier === focus?.boss && fin);
    const caravan = data.caravans?.find(({ id }) => id === focus?.caravan);
    const city = this.cityOf(focus?.city ?? watching ?? data.me ?? 0);
    const compose = (target: Pick<MarchTarget, 'to' | 'boss' | 'nest'>): void => {
      const { mode, rally } = focus ?? {};
      if (mode && war) startCompose(this, { ...target, mode, ...(rally && { rally }) });
    };
    if (nest) {
      this.selNest = nest.id;
      this.lookAt(nest, 3, false);
      if (focus?.mode === 'join') compose({ to: 0, nest: nest.id });
    } else if (boss) {
      this.selBoss = boss.tier;
      this.lookAt(bossPos(boss, data.now), 3, false);
      if (focus?.mode === 'join') compose({ to: 0, boss: boss.tier });
    } else if (fallen) {
      this.selFin = fallen.tier;
      if (this.mine) this.lookAt(this.mine, 3, false);
    } else if (caravan) {
      this.selCar = caravan.id;
      this.lookAt(caravanPos(caravan, data.now), 3, false);
    } else if (focus?.rivals) {
      if (this.mine) this.lookAt(this.mine, 2, false);
    } else if (city && !place) {
      this.sel = city;
      this.lookAt(city, 3, false);
      if (focus?.mode !== 'raid' || !this.shieldOf(city, data.now)) compose({ to: city.id });
      if (focus?.shields) this.#showShields();
      else if (focus?.city && !focus.mode) this.#showChoice();
    } else if (focus?.city) {
      if (this.mine) this.lookAt(this.mine, 2, false);
      war?.toast(t('world.gone'), 'err');
    }
    if (focus?.land) showOpenTile(this, focus.land);
  }

  async #loadRivals(): Promise<void> {
    const answer = await call('fetchRivals', readyParty(this));
    if (this.closed || answer.err !== undefined) return;
    this.rivals = answer;
    if (!this.selected) this.render();
  }

  // Frames

  #sharper = (): void => {
    const note = this.el.querySelector('.wload');
    const share = baseProgress();
    if (share >= 1) note?.remove();
    else if (note?.lastElementChild) note.lastElementChild.textContent = fmtPct(Math.round(share * 100));
    this.dirty = true;
  };

  readonly idleMs = MOVING_MS;
  draw(): void {
    drawMap(this);
  }
  moving(): boolean {
    const { bosses, caravans } = this.data ?? {};
    return Boolean(bosses?.length || caravans?.length || this.marches().some(({ state }) => state !== 'station'));
  }

  fitView(): void {
    const fit = (Math.min(this.w, this.h) / MAP_UNIT) * 1.05;
    this.home = Math.min(fit, Math.min(this.w / MAP_W, this.h / MAP_H) * 0.97);
    if (this.#sized) this.scale *= fit / this.fit;
    else this.#fillWithLand();
    this.fit = fit;
    this.#sized = true;
  }

  /** What the card leaves free of the map: it lies at its left, or below it. */
  get #free(): { readonly left: number; readonly height: number } {
    const { offsetTop, offsetLeft, offsetWidth } = this.card;
    if (offsetTop > this.h / 3) return { left: 0, height: offsetTop };
    return { left: offsetWidth && offsetLeft + offsetWidth, height: this.h };
  }

  /** Of so much height, what lies between title and buttons: on a low screen those fill several rows. */
  #between(height: number): readonly [top: number, bottom: number] {
    const title = this.el.querySelector<HTMLElement>('.wtop');
    const rows = this.el.querySelector<HTMLElement>('.wzoom');
    const top = title ? title.offsetTop + title.offsetHeight : 0;
    if (!rows?.offsetHeight) return [top, height];
    const end = rows.offsetTop + rows.offsetHeight;
    return rows.offsetTop > this.h / 3 ? [top, rows.offsetTop] : [end, height];
  }

  /** At first there is land from edge to edge. */
  #fillWithLand(): void {
    const { height } = this.#free;
    this.scale = Math.max(this.w / MAP_W, height / MAP_H);
    this.cy = MAP_H / 2 + (this.h - height) / 2 / this.scale;
  }

  override close(): void {
    if (this.closed) return;
    super.close();
    clearInterval(this.#reload);
    clearInterval(this.#tick);
    clearTimeout(this.terrT);
    this.#unwatch();
  }
}
