import { esc } from '../../core/esc';
import { t } from '../../core/i18n';
import type { News } from '../../core/types/news';
import { slipText } from '../../game/news/desk';
import { flagLeft, nextFlag, type Scene, type Situation, standing } from '../../game/news/turns';
import { type Overlay, openWindows } from '../../windows/window';
import type { GameUi } from '../gameui';
import { ALL, isListed } from './dangerline';
import { cityNotes, newsHtml } from './notes';
import { orderFlag } from './ordered';
import { onLowScreen } from './places';
import { nearSiege, sceneOf } from './scene';
import { showsOrders } from './siegecard';

/** Draws the flags: above the city, or over the window or room that hides it. The news desk chooses which one hangs. */

const FADE_MS = 800;
const LOOK_EVERY_MS = 250;

export class Flags {
  /** Where they hang over a window, a map or a room. */
  readonly over = document.createElement('div');
  lookedAt = Number.NEGATIVE_INFINITY;
  /** What he looked at then. */
  place: Scene['place'] = 'city';
  window: Overlay | undefined;

  constructor() {
    this.over.id = 'overflag';
    this.over.hidden = true;
  }
}

/** The flag whose turn it is; it fades at the end of its time, however often it is drawn anew. */
function turnHtml(ui: GameUi, scene: Scene, taken: boolean): string {
  const { desk, notes, turns } = ui;
  const flag = nextFlag(turns, desk, notes, scene, taken);
  if (!flag) return '';
  const html = 'html' in flag ? flag.html : newsHtml(ui, flag);
  const left = flagLeft(turns, scene);
  return left > FADE_MS
    ? html
    : `<div style="animation:nfade ${FADE_MS}ms linear ${Math.round(left - FADE_MS)}ms forwards">${html}</div>`;
}

/** In a list the dangers stand in the order in which they strike, whichever of them hangs as a flag. */
export function inList<T extends Pick<Situation, 'at'>>(notes: readonly T[]): T[] {
  const timed = notes.filter(({ at }) => at !== undefined).sort((a, b) => (a.at ?? 0) - (b.at ?? 0));
  return notes.map((note) => (note.at === undefined ? note : (timed.shift() ?? note)));
}

/** Its first words, without its buttons. */
function nameOf(one: Pick<Situation, 'html' | 'name'> | News): string {
  if (!('html' in one)) return esc(slipText(one));
  const [words = ''] = one.html.replace(/<(button|small).*?<\/\1>|<[^>]*>/gs, '').split('\u00a0· ');
  return one.name ?? words;
}

/**
 * The first of what stays on screen, with the number of others, and a name where one of them is new; a press on that shows them
 * all.
 */
function standingHtml({ dangers, turns }: GameUi, stay: readonly Pick<Situation, 'html' | 'at' | 'name'>[]): string {
  const all = isListed(dangers);
  const [first, ...others] = all ? inList(stay) : stay;
  if (!first || others.length === 0) {
    // What comes later is no part of the list that he has asked for, and nothing here would fold it.
    if (all) dangers.picked = { ...dangers.picked, k: dangers.picked.k === ALL ? '' : dangers.picked.k, listed: false };
    return first?.html ?? '';
  }
  // Later at least its sign says what else there is.
  const sign = (html: string): string => /^\s*\p{Extended_Pictographic}\uFE0F?/u.exec(html)?.[0] ?? '';
  const [next] = others;
  const name = turns.beside ? `<em>${nameOf(turns.beside)}</em> ` : next ? sign(nameOf(next)) : '';
  // Whoever is named isn't counted again.
  const unnamed = others.length - (!all && turns.beside ? 1 : 0);
  // A press on a danger's name unfolds that one; what else is named has no more to say than its line.
  const { beside } = turns;
  const named = !all && beside && 'html' in beside && beside.html.includes('data-act="danger"');
  const value = named ? `${beside.k}:1:${ALL}` : `${ALL}:${all ? 0 : 1}`;
  const label = all ? t('war.danger.less') : name + (unnamed > 0 ? `+${unnamed}` : '');
  const more = `<button class="more" data-act="danger" data-v="${value}" title="${esc(t('war.danger.more'))}" aria-expanded="${all}">${label}</button>`;
  // The number belongs to the words, which end there: the buttons may stand on a line of their own. Many words go on below it.
  const html = first.html.includes('danger open')
    ? first.html.replace('</button>', (end) => end + more)
    : first.html.replace(/<\/span>(?=<button|<\/div>)/, (end) => end + more);
  return html + (all ? others.map((one) => one.html).join('') : '');
}

/** What is wrong with the connection, and the order that waits for it; nothing while all is well. */
function lineHtml({ netNote }: GameUi): string {
  const order = orderFlag();
  // The order's own words say that the connection is lost.
  const note = order && netNote === t('net.lost') ? '' : esc(netNote);
  const words = [note, order?.text].filter(Boolean).join('<br>');
  return words && `<div class="banner raid"><span>${words}</span>${order?.button ?? ''}</div>`;
}

/** Draws the flag that the desk has chosen, and those that stay; `strip` is a bar that lies above the city already. */
export function hangFlags(ui: GameUi, scene: Scene, strip = ''): void {
  const { dangers, flags, onScreen, turns } = ui;
  const { over } = flags;
  const inCity = scene.place === 'city';
  // What he has unfolded would cover what he looks at now. Over the city nothing does: there only the chat opens beside it.
  const window = openWindows().at(-1);
  if (scene.place !== flags.place || (!inCity && window !== flags.window)) dangers.picked = { k: '', open: false };
  flags.place = scene.place;
  flags.window = window;
  ui.notes = cityNotes(ui, scene.place);
  const line = lineHtml(ui);
  const stay = standing(ui.notes, scene);
  // An open event card takes the place of the flag, and on a low screen so does all that can be done about a danger.
  const unfolded =
    onLowScreen() && (stay.some(({ html }) => html.includes('danger open')) || (inCity && showsOrders(ui)));
  const turn = turnHtml(ui, scene, line + strip !== '' || ui.eventCard.evOpen !== '' || unfolded);
  // Over a window or room there is room for one flag only; a lost connection is shown in any case.
  const flag = !inCity && turns.flag ? [{ html: turn }] : [];
  const stands = standingHtml(ui, turns.keeps ? [...stay, ...flag] : [...flag, ...stay]);
  ui.set(ui.banners, inCity ? stands + line + strip + turn : line + strip);
  const html = inCity ? '' : line + stands;
  if (html) ui.set(over, html);
  if (html && over.hidden) onScreen.fresh = true;
  // Only on a change: each write would have the browser style the page anew.
  if (over.hidden === (html !== '')) over.hidden = html === '';
}

/** Draws the flags while a room is open, when the rest of the interface rests. */
export function flagsInRoom(ui: GameUi, now: number): void {
  if (now - ui.flags.lookedAt < LOOK_EVERY_MS) return;
  ui.flags.lookedAt = now;
  // Nobody else looks out for raids there.
  ui.siege = nearSiege(ui);
  hangFlags(ui, sceneOf(ui));
}
