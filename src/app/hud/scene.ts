import type { Room } from '../../art/drawing/room';
import { isRealm } from '../../core/state/city';
import type { City } from '../../core/types/city';
import type { Monster } from '../../core/types/monster';
import { SIEGE_DUE } from '../../game/court/court';
import { beforeFirstRaid, FIRST_DEFENDERS } from '../../game/defence/raids';
import { FIRST_SIEGE, SIEGE_HEROES } from '../../game/defence/sieges';
import { stands } from '../../game/news/situations';
import { FLAG_MS, holdsCards, type Scene, type Whereabouts } from '../../game/news/turns';
import { lastInputAt } from '../../settings/pacer';
import { incomingSiege } from '../../windows/selection/siegecard';
import type { SiegeView } from '../../windows/uitypes';
import { openWindows, PanelWindow } from '../../windows/window';
import type { GameUi } from '../gameui';
import { isHit } from '../news/ends';
import { callNotes } from './calls';
import { shows } from './hud';
import { onNarrowScreen, onPhone } from './places';
import { BILL_MS, billKey } from './raidtale';

/** What the lord has before him, for the rule that decides what he is told. */

/** Seconds before a raid in which nothing opens by itself, and in which nobody gives lessons. */
const RAID_NEAR = 20;
const HUSH = 30;
/** Of the first raid the advisor tells beforehand, so that its lord is there when it comes. */
const FIRST_RAID_TOLD = 25;
/** An alarm has the last word, too: its outcome hangs this long. */
const AFTERMATH_MS = FLAG_MS + 1000;
/** Whoever has just pressed something will press again. */
const HANDS_MS = 1500;
/** So long after his last press he is still at work. */
const AT_WORK_MS = 8000;
/** Seconds after the raid. */
const BILL_WAITS = 40;
/**
 * Seconds of calm before the daily rewards open, and for a player who began with the full guide: whoever has just left a window is
 * about to press something.
 */
const NUDGE_CALM = { usual: 8, led: 20 } as const;
/** So near to the middle of his picture, and from no farther away, he watches a fight. */
const WATCHED = { off: 30, dist: 90 } as const;
/** What he has watched ends before his eyes, too: a boss falls, lies there and sinks. */
export const FALL_MS = 5000;
/** A new castle is seen before its card comes. */
export const BEHOLD_MS = 2500;

/** The raid that is minutes away from his own gate. */
export const nearSiege = ({ war, watching, serverNow }: GameUi): SiegeView | null =>
  war && watching === null ? incomingSiege(war, serverNow()) : null;

/** An attack of another lord is on its way, or at the walls until its battle begins. */
export const siegeHold = ({ siege }: GameUi): boolean => siege !== null;

/** Also by a boss, or a siege that has been declared: its line stands on the screen. A battle that calls him is as pressing. */
const threatened = (ui: GameUi): boolean => siegeHold(ui) || ui.notes.some(holdsCards);

/** On a desk the chat stands beside the city. */
const hidesCity = (ui: GameUi): boolean => (ui.overlaid && (!ui.chatOnly || onPhone())) || ui.view.inBattle === true;

/** On a desk the chat may also just stand open beside the city. */
export function chats(): boolean {
  const chat = document.getElementById('chat');
  return chat?.classList.contains('show') === true && (onPhone() || chat.contains(document.activeElement));
}

/** He has folded the goal's card, or the chat lies over it. */
export const hidesGoal = ({ quest }: GameUi): boolean =>
  quest.classList.contains('min') || document.getElementById('chat')?.classList.contains('show') === true;

const comesWithin = ({ heroes, raid }: City, seconds: number): boolean =>
  heroes.length >= FIRST_DEFENDERS && raid.timer < seconds;

function raidNear({ s, home }: GameUi, seconds = RAID_NEAR): boolean {
  const { heroes, siege } = s;
  const besieged = isRealm(s) && heroes.length >= SIEGE_HEROES && (siege?.timer ?? FIRST_SIEGE) < seconds;
  const declared = Math.abs((home.realm?.kk?.an ?? Number.POSITIVE_INFINITY) - SIEGE_DUE) < seconds;
  return besieged || declared || comesWithin(s, seconds);
}

/** Built once, then shown and hidden. */
export const courtOpen = (): boolean => document.getElementById('kkwin')?.classList.contains('show') === true;

/** Monsters are at the city, or one of them still runs with its gold. */
const alarmed = ({ watching, tale, s: { raid, horde, siege } }: GameUi): boolean =>
  watching === null && (raid.active || tale.thief !== null || horde?.on !== undefined || siege?.active === true);

/** From half a minute before an attack until its end the advisor is silent. */
export const hushed = (ui: GameUi): boolean =>
  alarmed(ui) || raidNear(ui, HUSH) || (ui.siege !== null && ui.siege.left < 1000 * HUSH);

/** The first raid on his city is about to come, or fought. */
export const firstRaid = ({ watching, s }: GameUi): boolean =>
  watching === null && beforeFirstRaid(s) && (s.raid.active || comesWithin(s, FIRST_RAID_TOLD));

/** The bill of a raid that he has watched: he has it still before him, or before long. */
function readsBill({ tale: { bill }, turns, s }: GameUi): boolean {
  if (!bill || s.time - bill.at > BILL_WAITS) return false;
  return (turns.hung.get(billKey(s, bill))?.ms ?? 0) < BILL_MS;
}

/** How an alarm has ended is being read: not even the card of a greater castle cuts into it. */
const tellsOutcome = (ui: GameUi): boolean => readsBill(ui) || performance.now() - ui.turns.alarmAt < AFTERMATH_MS;

/** The report of a time away is yet to be drawn: what happens until then is told in it. */
export const reportWaits = ({ calm, desk }: GameUi): boolean =>
  calm.card?.news[0]?.window !== 'away' && desk.list.some(({ rank }) => rank === 'home');

/** The castle has grown, and its lord hasn't seen yet what that has opened. */
export const castleWaits = ({ desk }: GameUi): boolean => desk.list.some(({ window }) => window === 'castle');

/** A watcher has no rewards of his own to take here. */
export function nudgeWaits(ui: GameUi): boolean {
  const busy = ui.leftOpen || ui.hasSel || ui.moveFrom >= 0 || ui.menu.classList.contains('show');
  return ui.watching !== null || ui.tutorTalk || busy;
}

/** Nothing that could wait for days is in his way. */
const isIdle = (ui: GameUi): boolean =>
  !nudgeWaits(ui) && ui.calm.holds === 0 && ui.calm.nudgeCalm >= NUDGE_CALM[ui.calm.led ? 'led' : 'usual'];

const inMiddle = ({ cam }: GameUi['view'], { x, z }: { x: number; z: number }): boolean =>
  cam !== undefined && cam.dist <= WATCHED.dist && Math.hypot(x - cam.target.x, z - cam.target.z) < WATCHED.off;

/** Bosses, a lair, the turtle: such a fight is worth watching. */
const isGreat = ({ boss, type }: Monster): boolean => boss || type === 'lair' || type === 'turtle';

/** His heroes fight one of them in the middle of his picture. */
export const watchesBoss = ({ s, view }: GameUi): boolean =>
  s.monsters.some(
    (one) =>
      isGreat(one) &&
      inMiddle(view, one) &&
      s.heroes.some(({ target, state }) => target === one.id && state === 'hunting'),
  );

/** He looks at the raid on his city, or waits for it where it will come. */
export const watchesRaid = ({ tale, fightMark: { fight }, view }: GameUi): boolean =>
  tale.watched || (fight !== null && inMiddle(view, fight));

export function placeNow(ui: GameUi): Scene['place'] {
  if (document.body.classList.contains('axon')) return 'room';
  if (readsMap(ui)) return 'map';
  return hidesCity(ui) ? 'window' : 'city';
}

/** A list that a HUD button has unfolded over the city. */
export const unfolded = ({ more, nav, advice }: GameUi): boolean => [more, nav, advice].some(shows);

/** The film of a battle begins by itself only where he has nothing else before him, and nothing calls him to another. */
export function mayShowFilm(ui: GameUi): boolean {
  const { place, alarm, asked, castle, listed } = sceneOf(ui);
  return place === 'city' && !(alarm || asked || castle || listed) && !callNotes(ui).some(stands);
}

/** What he has ordered there is being built: nothing is left to choose. */
const watchesWork = ({ s, view: { selected } }: GameUi): boolean =>
  selected?.kind === 'plot' && Boolean(s.plots[selected.id]?.build);

export function sceneOf(ui: GameUi): Scene {
  const now = performance.now();
  const { calm } = ui;
  const place = placeNow(ui);
  const pressed = now - lastInputAt() < HANDS_MS;
  return {
    now,
    place,
    reads: ui.onScreen.reads,
    // Beside the card of a map there is room.
    full: onNarrowScreen() && (place === 'window' || place === 'room' || shows(ui.more)),
    alarm: alarmed(ui),
    danger: ui.watching === null && (threatened(ui) || raidNear(ui) || tellsOutcome(ui)),
    raided: siegeHold(ui) || isHit(ui.view.battleNews || ui.dangers.film),
    asked: ui.eventCard.evOpen !== '',
    listed: shows(ui.alerts),
    castle: shows(ui.hallCard),
    beholds: now < calm.beholdsTo,
    hands: pressed || calm.unadvised || unfolded(ui) || chats(),
    works: ui.moveFrom >= 0 || now - calm.playedAt < AT_WORK_MS,
    chosen: ui.hasSel && !watchesWork(ui),
    // The castle's card lets go of whatever is chosen, and so of a building that he is about to set down.
    panel: shows(ui.side) || ui.moveFrom >= 0,
    idle: isIdle(ui),
    advised: ui.onScreen.bubble !== '',
    dimmed: ui.onScreen.dimmed,
    slip: ui.toasts.childElementCount > 0,
    film: ui.view.battleNews || ui.windows.pvp?.news || '',
  };
}

const ROOMS: Readonly<Record<string, Whereabouts>> = {
  kkv: 'court',
  kkved: 'court',
  kupv: 'cube',
  tzv: 'dungeon',
  klv: 'keep',
  axw: 'vale',
};

export const placeOf = (room: Pick<Room, 'el'> | null): Whereabouts => ROOMS[room?.el.id ?? ''] ?? '';

/** He has the map of the world before him; a panel that he came from still lies under it. */
export const readsMap = ({ modalOpen }: GameUi): boolean =>
  document.getElementById('world') !== null && !modalOpen && !(openWindows().at(-1) instanceof PanelWindow);
