import { SEASON_CATS } from '../../game/online/season';
import type { RankTable } from '../../net/records/ranks';
import { protoOn } from '../proto';
import { PanelWindow } from '../window';
import { NEIGH_MEASURES, type NeighMeasure } from './neighbours';
import { mpHtml, mpHtmlK, offlineHtml, type RankingsHost, type RankTab, type RankView } from './rankingshtml';
import { RANK_ASK_GAP, RANK_ASK_MIN, SeasonTables } from './tables';

/** The season's tables, and the player's place among his neighbours. */

/** After another table was chosen the window is scrolled no further than its head. */
const HEAD_SCROLL = 40;

export class RankingsWindow implements RankView {
  readonly win: PanelWindow;
  cat: RankTab = 'power';
  sub: NeighMeasure = 'power';
  /** Region of the tables, -1 for the whole world. */
  reg = -1;
  /** Shows the season before this one. */
  prev = false;
  /** The rules of the awards are unfolded (classic layout). */
  info = false;
  readonly #tables = new SeasonTables();
  #neighAsked = 0;

  constructor(readonly host: RankingsHost) {
    this.win = new PanelWindow({
      id: 'rankwin',
      z: 36,
      key: 'rank',
      at: 'r',
      cards: () => protoOn('rank'),
      html: (cards) => (host.mp ? (cards ? mpHtmlK(this) : mpHtml(this)) : offlineHtml()),
      act: (action, value) => this.#act(action, value),
      tick: () => this.fetch(),
    });
    this.win.box.addEventListener('change', ({ target }) => {
      if (target instanceof HTMLSelectElement) this.#act('scope', target.value);
    });
  }

  get isOpen(): boolean {
    return this.win.isOpen;
  }

  /** `over` lays it over the world map. */
  open(tab?: RankTab, over = false): void {
    this.win.el.classList.toggle('over', over);
    if (tab === 'neigh' && this.host.neigh) this.#toNeighbours();
    else if (tab && tab !== 'neigh') this.cat = tab;
    else if (this.cat === 'neigh' && !this.host.neigh) this.cat = 'power';
    if (this.reg >= 0 && (this.host.season()?.reg ?? -1) < 0) this.reg = -1;
    this.fetch(true);
    this.win.open();
  }

  close(): void {
    this.win.close();
  }

  // What the session brings

  onRank(table: RankTable): void {
    this.#tables.put(table);
    this.win.render();
  }

  onNeigh(): void {
    this.win.render();
  }

  onSeason(): void {
    this.#tables.clear();
    this.prev = false;
    if (!this.isOpen) return;
    this.fetch(true);
    this.win.render();
  }

  // Asking

  /** The season whose tables are shown; 0 before the server has told. */
  seasonNo(): number {
    const s = this.host.season()?.s ?? 0;
    return this.prev ? s - 1 : s;
  }

  /** The table on show, once it has come. */
  table(): RankTable | undefined {
    return this.cat === 'neigh' ? undefined : this.#tables.get(this.seasonNo(), this.cat, this.reg);
  }

  get lost(): boolean {
    return this.#tables.lost;
  }

  fetch(force = false): void {
    const { host } = this;
    const season = this.seasonNo();
    if (!host.mp || season < 1) return;
    const now = host.now();
    if (this.cat === 'neigh') {
      const age = now - this.#neighAsked;
      if (age < RANK_ASK_MIN || (!force && age < RANK_ASK_GAP)) return;
      this.#neighAsked = now;
      host.neigh?.ask();
      return;
    }
    const { cat, reg } = this;
    this.#tables.ask(season, cat, reg, now, force, () => host.request(cat, reg, this.prev ? season : undefined));
  }

  // Buttons

  #toNeighbours(): void {
    this.cat = 'neigh';
    this.prev = false;
  }

  #act(action: string, value: string): void {
    const { host } = this;
    if (action === 'ally') host.onAlly?.(Number(value));
    else if (action === 'go') host.neigh?.go(Number(value));
    else if (action === 'info') this.info = !this.info;
    else if (action === 'nsub') this.sub = NEIGH_MEASURES.find((measure) => measure === value) ?? this.sub;
    else this.#turnTo(action, value);
    this.win.render();
  }

  /** Another table. */
  #turnTo(action: string, value: string): void {
    if (action === 'cat' && value === 'neigh') {
      this.#toNeighbours();
      this.fetch(true);
    } else if (action === 'cat') this.cat = SEASON_CATS.find((cat) => cat === value) ?? this.cat;
    else if (action === 'scope') this.reg = Number(value);
    else if (action === 'prev') this.prev = value === '1';
    if (this.cat !== 'neigh') this.fetch();
    this.win.render();
    this.win.box.scrollTop = Math.min(this.win.box.scrollTop, HEAD_SCROLL);
  }
}
