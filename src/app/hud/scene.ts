import type { Room } from '../../art/drawing/room';
import { playCue } from '../../art/sound/mixer';
import { goldIn } from '../../core/i18n';
import { isRealm } from '../../core/state/city';
import { SIEGE_DUE } from '../../game/court/court';
import { FIRST_DEFENDERS } from '../../game/defence/raids';
import { FIRST_SIEGE, SIEGE_HEROES } from '../../game/defence/sieges';
import { lastInputAt } from '../../settings/pacer';
import type { Whereabouts } from '../../windows/dialogs/result';
import type { AutoDialog, ToastAction, ToastKind } from '../../windows/uitypes';
import { openWindows, PanelWindow } from '../../windows/window';
import type { GameUi } from '../gameui';
import { shows } from './hud';
import { onPhone } from './places';
import { BILL_MS, billKey } from './raidtale';
import { showToast } from './toast';
import { FLAG_MS, flagTold, gathered, nextNews, type Scene, takeAlarm, wantFlag } from './voice';

/** What the voice of the city has to know of the page, and what is told through it. */

/** Seconds before a raid in which nothing opens by itself, and in which nobody gives lessons. */
const RAID_NEAR = 20;
const HUSH = 30;
/** An alarm has the last word, too: its outcome hangs this long. */
const AFTERMATH_MS = FLAG_MS + 1000;
/** Whoever has just pressed something will press again. */
const HANDS_MS = 1500;
/** For so many seconds lesser news waits for the card of a greater castle. */
const CARD_FIRST = 8;
/** Seconds after the raid. */
const BILL_WAITS = 40;

/** An attack of another lord is on its way, or at the walls until its battle begins. */
export const siegeHold = ({ siege }: GameUi): boolean => siege !== null;

/** On a desk the chat stands beside the city. */
const hidesCity = (ui: GameUi): boolean => (ui.overlaid && (!ui.chatOnly || onPhone())) || ui.view.inBattle === true;

const chats = (): boolean => document.getElementById('chat')?.classList.contains('show') === true;

function raidNear({ s, home }: GameUi, seconds = RAID_NEAR): boolean {
  const { heroes, raid, siege } = s;
  const besieged = isRealm(s) && heroes.length >= SIEGE_HEROES && (siege?.timer ?? FIRST_SIEGE) < seconds;
  const declared = Math.abs((home.realm?.kk?.an ?? Number.POSITIVE_INFINITY) - SIEGE_DUE) < seconds;
  return besieged || declared || (heroes.length >= FIRST_DEFENDERS && raid.timer < seconds);
}

/** Monsters are at the city, or one of them still runs with its gold. */
const alarmed = ({ watching, tale, s: { raid, horde, siege } }: GameUi): boolean =>
  watching === null && (raid.active || tale.thief !== null || horde?.on !== undefined || siege?.active === true);

/** From half a minute before an attack until its end the advisor is silent. */
export const hushed = (ui: GameUi): boolean =>
  alarmed(ui) || raidNear(ui, HUSH) || (ui.siege !== null && ui.siege.left < 1000 * HUSH);

/** The bill of a raid that he has watched: he has it still before him, or before long. */
function readsBill({ tale: { bill }, voice, s }: GameUi): boolean {
  if (!bill || s.time - bill.at > BILL_WAITS) return false;
  return (voice.hung.get(billKey(bill))?.ms ?? 0) < BILL_MS;
}

/** How an alarm has ended is being read: not even the card of a greater castle cuts into it. */
export const tellsOutcome = (ui: GameUi): boolean =>
  readsBill(ui) || performance.now() - ui.voice.alarmAt < AFTERMATH_MS;

/** What has happened in his absence; one that he has read comes back for its gold alone, and takes its time. */
export const isReport = ({ k, patient }: AutoDialog): boolean => k === 'offline' && !patient;

/** The report of a time away comes before all else, also before the card of a greater castle. */
export const reportWaits = ({ autoQ }: GameUi): boolean => autoQ.some(isReport);

export function sceneOf(ui: GameUi): Scene {
  const now = performance.now();
  const outcome = tellsOutcome(ui);
  const { hallCardLv, hallCardWait } = ui.castleCard;
  return {
    now,
    alarm: alarmed(ui),
    near: ui.watching === null && (siegeHold(ui) || raidNear(ui) || outcome),
    covered: hidesCity(ui),
    listed: shows(ui.alerts),
    card: shows(ui.hallCard) || (!outcome && hallCardLv > 0 && hallCardWait < CARD_FIRST && !reportWaits(ui)),
    hands:
      now - lastInputAt() < HANDS_MS || [ui.more, ui.nav, ui.advice, ui.alerts].some(shows) || (chats() && onPhone()),
    advised: ui.onScreen.bubble !== '',
    dimmed: ui.onScreen.dimmed,
    slip: ui.toasts.childElementCount > 0,
  };
}

const ROOMS: Readonly<Record<string, Whereabouts>> = {
  ...{ kkv: 'court', kkved: 'court', kupv: 'cube', tzv: 'dungeon', klv: 'keep', axw: 'vale' },
};

export const placeOf = (room: Pick<Room, 'el'> | null): Whereabouts => ROOMS[room?.el.id ?? ''] ?? '';

/** He has the map of the world before him; a panel that he came from still lies under it. */
export const readsMap = ({ modalOpen }: GameUi): boolean =>
  document.getElementById('world') !== null && !modalOpen && !(openWindows().at(-1) instanceof PanelWindow);

/** Whoever waits over the map hears there how it has ended, also after a window that he had open meanwhile. */
function tellOverMap(ui: GameUi): void {
  const { voice, moments, results } = ui;
  if (performance.now() < voice.newsAt || !readsMap(ui)) return;
  const waiting = [...moments, results];
  const end = waiting.flat().find(({ slip, known }) => slip && !voice.slips.has(slip) && !known?.());
  if (!end?.slip) return;
  const { slip, won, watch, go } = end;
  voice.slips.add(slip);
  playCue(won ? 'win' : 'lose');
  const step = watch ?? go;
  const look = (): void => {
    // Whoever goes to see it needs no card, unless it is a great moment.
    for (const ends of waiting) ends.splice(0, ends.length, ...ends.filter((one) => one.slip !== slip || one.picture));
    step?.run();
  };
  showToast(ui, slip.text, won ? 'ok' : 'err', step && { ...step, run: look }, slip.gains, true);
}

/** Lays down the news whose turn has come. What has gathered behind a window or a room is told together. */
export function tellNews(ui: GameUi): void {
  const { voice, results } = ui;
  tellOverMap(ui);
  if (voice.news.length + voice.words.length === 0) {
    if (results.length === 0) voice.where = '';
    return;
  }
  const scene = sceneOf(ui);
  if (scene.covered) return;
  for (const { text, go, ...one } of gathered(voice)) {
    ui.result({
      won: !('kind' in one && one.kind === 'err'),
      title: '',
      text,
      go,
      gains: 'gains' in one ? one.gains : [],
      weight: goldIn(text),
    });
  }
  const news = nextNews(voice, scene);
  if (news) ui.toast(news.text, news.kind, news.go, news.gains);
}

/**
 * An alarm reaches the player everywhere: by a flag over the city, by a slip over whatever hides it, once he has read the
 * sheet of a room. `k` is the key of the situation that begins with it, if there is one: its own flag then says it.
 */
export function tellAlarm(ui: GameUi, text: string, go?: ToastAction, k = text): void {
  if (hidesCity(ui) && !ui.onScreen.reads) {
    flagTold(ui.voice, k, performance.now());
    ui.toast(text, 'err', go);
  } else wantFlag(ui.voice, { k, rank: 'alarm', text, go });
}

/** In a room: what came while he was reading there. */
export function tellLateAlarm(ui: GameUi): void {
  const alarm = ui.onScreen.reads ? undefined : takeAlarm(ui.voice);
  if (alarm) tellAlarm(ui, alarm.text, alarm.go, alarm.k);
}

/** Something to be proud of: a flag of gold, as soon as there is peace. */
export function tellTriumph(ui: GameUi, text: string, go?: ToastAction): void {
  wantFlag(ui.voice, { k: text, rank: 'triumph', text, go });
}

/** News from beyond the city: whoever has the map before him waits there for it, and hears it at once. */
export function tellFromAbroad(ui: GameUi, text: string, kind: ToastKind, go?: ToastAction): void {
  if (readsMap(ui)) ui.toast(text, kind, go);
  else ui.news(text, kind, go);
}
