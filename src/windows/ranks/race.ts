import type { Reward } from '../../core/types/city';
import { isRaceTheme, type RaceTheme } from '../../game/online/race';
import type { RaceBoard, RaceRecord, RaceScope } from '../../net/records/race';
import { pageClock } from '../../net/serverclock';
import { protoOn } from '../proto';
import { PanelWindow } from '../window';
import { raceCardsHtml, raceHtml } from './racehtml';

/** The Realm Race: the lord's own points, what scores now, and who is ahead. */

const ASK_GAP = 20_000;
const ASK_MIN = 1200;

type RaceTab = 'reg' | 'all' | 'ally';

export interface RaceHost {
  now(): number;
  me(): RaceRecord | null;
  /** Asks for a table; false when nothing could be sent. */
  ask(scope: RaceScope, region: number | 'me'): boolean;
  /** Region of the lord's city, -1 without a place on the map. */
  region(): number;
  /** A reward as markup, with the gold that the old city gets for it. */
  reward(reward: Reward): string;
  twoCities(): boolean;
  readonly favourite: { get(): string; set(theme: RaceTheme | ''): void };
  /** Notes about events are switched on. */
  reminders(): boolean;
  /** The device can show notes. */
  readonly notify: boolean;
  ally?(id: number): void;
}

const keyOf = (scope: string, region: number | 'me'): string => `${scope}:${scope === 'ally' ? -1 : region}`;

export class RaceWindow {
  tab: RaceTab = 'reg';
  scope: 'slot' | 'day' = 'slot';
  /** The rules of the rewards are unfolded. */
  info = false;
  readonly win: PanelWindow;
  readonly #boards = new Map<string, RaceBoard>();
  readonly #asked = new Map<string, number>();
  #slot = -1;

  constructor(readonly host: RaceHost) {
    this.win = new PanelWindow({
      id: 'racewin',
      z: 36,
      key: 'race',
      at: 'rc',
      cards: () => protoOn('race'),
      html: (cards) => (cards ? raceCardsHtml(this) : raceHtml(this)),
      act: (action, value) => this.#act(action, value),
      tick: () => this.fetch(),
    });
    this.win.el.addEventListener('change', ({ target }) => {
      if (!(target instanceof HTMLSelectElement) || target.id !== 'rcfav') return;
      host.favourite.set(isRaceTheme(target.value) ? target.value : '');
      this.win.render(true);
    });
  }

  get isOpen(): boolean {
    return this.win.isOpen;
  }

  open(): void {
    this.fetch(true);
    this.win.open();
  }

  close(): void {
    this.win.close();
  }

  get #ask(): { scope: RaceScope; region: number | 'me'; key: string } {
    const scope = this.tab === 'ally' ? 'ally' : this.scope;
    const region = this.tab === 'reg' ? 'me' : -1;
    return { scope, region, key: keyOf(scope, region) };
  }

  get board(): RaceBoard | undefined {
    return this.#boards.get(this.#ask.key);
  }

  fetch(force = false): void {
    const { scope, region, key } = this.#ask;
    const age = pageClock() - (this.#asked.get(key) ?? 0);
    if (age < ASK_MIN || (!force && age < ASK_GAP && this.#boards.has(key))) return;
    this.#asked.set(key, pageClock());
    this.host.ask(scope, region);
  }

  onMe({ n }: RaceRecord): void {
    if (n !== this.#slot) {
      this.#slot = n;
      this.#boards.clear();
      this.#asked.clear();
      if (this.isOpen) this.fetch(true);
    }
    this.win.render();
  }

  onBoard(board: RaceBoard): void {
    this.#boards.set(keyOf(board.sc, board.reg), board);
    this.win.render();
  }

  #act(action: string, value: string): void {
    if (action === 'ally') {
      this.host.ally?.(Number(value));
      return;
    }
    if (action === 'info') this.info = !this.info;
    else if (action === 'tab' && (value === 'reg' || value === 'all' || value === 'ally')) this.tab = value;
    else if (action === 'sc') this.scope = value === 'day' ? 'day' : 'slot';
    if (action !== 'info') this.fetch();
    this.win.render(true);
  }
}
