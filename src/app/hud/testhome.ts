import type { City } from '../../core/types/city';
import { newDesk } from '../../game/news/desk';
import { type Scene, Turns } from '../../game/news/turns';
import type { WarMarch } from '../../net/records/war';
import { flagHtml, type Note } from '../../windows/kit/flag';
import type { GameUi } from '../gameui';
import { Dangers } from './dangers';
import { EventCard } from './eventcard';
import { cityNotes } from './notes';
import { RaidTale } from './raidtale';

/** For tests: a lord at home, without his page, and a raid on its way to him. */

export const NOW = 1_000_000;

export const raid = (id: number, left: number): WarMarch => ({
  id,
  kind: 'raid',
  state: 'out',
  from: 2,
  fromName: 'Kara',
  to: 1,
  toName: 'Home',
  part: 'treasury',
  n: 3,
  depart: NOW - 60_000,
  arrive: NOW + left,
});

/** What waits has waited for a while. */
const waiting = (): Turns => Object.assign(new Turns(), { waitsFrom: Number.NEGATIVE_INFINITY });

export const lord = (home: City) => ({
  s: home,
  home,
  siege: null,
  keepAttacks: new Map(),
  watching: null,
  view: {},
  onScreen: {},
  fightMark: { cam: { stays: false } },
  serverNow: () => NOW,
  alerts: { classList: { contains: () => false } },
  windows: {},
  eventCard: new EventCard(),
  dangers: new Dangers(),
  desk: newDesk(),
  turns: waiting(),
  tale: new RaidTale(),
  outlooks: new Map(),
});

export const CITY = { place: 'city', now: 0 } as Scene;
export const WINDOW = { place: 'window', now: 0 } as Scene;

/** What goes on, as he would read each of it. */
export const drawn = <T extends Note>(note: T) => ({ ...note, html: flagHtml(note) });
export const drawnNotes = (ui: GameUi, place?: Scene['place']) => cityNotes(ui, place).map(drawn);
