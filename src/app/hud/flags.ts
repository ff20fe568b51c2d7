import { esc } from '../../core/esc';
import { t } from '../../core/i18n';
import { slipText } from '../../game/news/desk';
import { flagLeft, nextFlag, type Scene, standing } from '../../game/news/turns';
import { type Flag, flagHtml, type Note } from '../../windows/kit/flag';
import { splitEmoji } from '../../windows/kit/kit';
import { type Overlay, openWindows } from '../../windows/window';
import type { GameUi } from '../gameui';
import { ALL, isListed } from './dangerline';
import { cityNotes, newsFlag } from './notes';
import { callFlag } from './ordered';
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

/** What hangs somewhere: a flag whose turn is over before long fades then, however often it is drawn anew. */
interface Hung extends Flag, Pick<Note, 'at' | 'name'> {
  readonly fades?: number;
}

function hungHtml(flag: Hung, more?: string): string {
  const html = flagHtml(flag, more);
  return flag.fades === undefined
    ? html
    : `<div style="animation:nfade ${FADE_MS}ms linear ${flag.fades}ms forwards">${html}</div>`;
}

/** The flag whose turn it is. */
function flagInTurn(ui: GameUi, scene: Scene, taken: boolean): Hung | null {
  const { desk, notes, turns } = ui;
  const flag = nextFlag(turns, desk, notes, scene, taken);
  if (!flag) return null;
  const left = flagLeft(turns, scene);
  const fades = left > FADE_MS ? undefined : Math.round(left - FADE_MS);
  return { ...('rank' in flag ? newsFlag(ui, flag) : flag), fades };
}

/** In a list the dangers stand in the order in which they strike, whichever of them hangs as a flag. */
export function inList<T extends Pick<Note, 'at'>>(notes: readonly T[]): T[] {
  const timed = notes.filter(({ at }) => at !== undefined).sort((a, b) => (a.at ?? 0) - (b.at ?? 0));
  return notes.map((note) => (note.at === undefined ? note : (timed.shift() ?? note)));
}

/** In few words. */
const nameOf = ({ name, text }: Pick<Hung, 'name' | 'text'>): string => name ?? text;

/**
 * The first of what stays on screen, with the number of others, and a name where one of them is new; a press on that shows them
 * all.
 */
function standingHtml({ dangers, notes, turns }: GameUi, stay: readonly Hung[]): string {
  const all = isListed(dangers);
  const [first, ...others] = all ? inList(stay) : stay;
  const [next] = others;
  if (!first || !next) {
    // What comes later is no part of the list that he has asked for, and nothing here would fold it.
    if (all) dangers.picked = { ...dangers.picked, k: dangers.picked.k === ALL ? '' : dangers.picked.k, listed: false };
    return first ? hungHtml(first) : '';
  }
  const { beside } = turns;
  const fresh = beside && ('rank' in beside ? { text: esc(slipText(beside)) } : notes.find(({ k }) => k === beside.k));
  // Later at least its sign says what else there is.
  const name = fresh ? `<em>${nameOf(fresh)}</em> ` : splitEmoji(nameOf(next))[0];
  // Whoever is named isn't counted again.
  const unnamed = others.length - (!all && fresh ? 1 : 0);
  // A press on a danger's name unfolds that one; what else is named has no more to say than its line.
  const named = !all && fresh && 'fold' in fresh ? fresh.fold : undefined;
  const value = named ? `${named.k}:1:${ALL}` : `${ALL}:${all ? 0 : 1}`;
  const label = all ? t('war.danger.less') : name + (unnamed > 0 ? `+${unnamed}` : '');
  const more = `<button class="more" data-act="danger" data-v="${value}" title="${esc(t('war.danger.more'))}" aria-expanded="${all}">${label}</button>`;
  return hungHtml(first, more) + (all ? others.map((one) => hungHtml(one)).join('') : '');
}

/** What is wrong with the connection, and the call that waits for it; nothing while all is well. */
function lineHtml({ netNote }: GameUi): string {
  const call = callFlag();
  // The call's own words say that the connection is lost.
  const note = call && netNote === t('net.lost') ? '' : esc(netNote);
  const words = [note, call?.text].filter(Boolean).join('<br>');
  return words && `<div class="banner raid"><span>${words}</span>${call?.button ?? ''}</div>`;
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
  const stay = standing(ui.notes, scene, turns);
  // An open event card takes the place of the flag, and on a low screen so does all that can be done about a danger.
  const unfolded = onLowScreen() && (stay.some(({ fold }) => fold?.open) || (inCity && showsOrders(ui)));
  const turn = flagInTurn(ui, scene, line + strip !== '' || ui.eventCard.evOpen !== '' || unfolded);
  // Over a window or room there is room for one flag only; a lost connection is shown in any case.
  const flag = !inCity && turn ? [turn] : [];
  const stands = standingHtml(ui, turns.keeps ? [...stay, ...flag] : [...flag, ...stay]);
  ui.set(ui.banners, inCity ? stands + line + strip + (turn ? hungHtml(turn) : '') : line + strip);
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
