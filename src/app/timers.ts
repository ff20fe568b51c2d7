import { said } from '../core/said';
import { WEEK_MS } from '../core/spans';
import { keepWarWindow } from '../core/tables/keep';
import { lichComes, lichError, lichKeyNow } from '../game/defence/lich';
import { LICH_TIME } from '../game/defence/worldbosstick';
import { isRaceTheme, RACE_THEME_ICON, themeSlot } from '../game/online/race';
import { cubeAwaySummary, cubeSeenMark } from '../windows/cube/away';
import { atKeepWar } from '../windows/dialogs/eventmodes';
import type { Shell } from './context';
import { routeDeepLink } from './deeplinks';
import { lichName } from './hud/notes';
import { watchRallies } from './hud/rallyodds';
import { setupLocalNotifications } from './notify/local';
import { notifyPrefs } from './notify/prefs';
import { setupPush } from './notify/push';
import { keepReminders } from './notify/reminders';
import type { NotifyState, RaceSlot } from './notify/schedule';

/** What the shell does by the clock: the Friday siege, a look after his rallies, and notes for the time away. */

const LICH_EVERY_MS = 5000;
const RALLY_EVERY_MS = 5000;
/** News of the Cube Realm waits so long after the start, and after a return to the game. */
const CUBE_FIRST_MS = 6000;
const CUBE_AGAIN_MS = 4000;

/** The Black Lich comes by itself as soon as the city can face him, and its lord is there to see it. */
function callLich(shell: Shell): void {
  const { session, root, ui, leaving } = shell;
  if (leaving || document.hidden || !session.inStep) return;
  const key = lichKeyNow(session.serverNow());
  if (key === null || !lichComes(root) || lichError(root, key)) return;
  if (typeof session.exec(0, 'lich', { day: key }) === 'string') return;
  // His flag would say the same beside it, as soon as he is there.
  const go = { label: said('ui.common.go'), act: 'focusWB' };
  const until = session.serverNow() + 1000 * LICH_TIME;
  ui.tell({ k: lichName(root), w: 0, rank: 'word', text: said('daily.ev.lichToast'), go, until });
}

/** It is held in the home city, whichever its lord looks at. */
function tellCubeNews(shell: Shell): void {
  const { ui, root } = shell;
  const run = root.kup?.run;
  const n = cubeAwaySummary(root, cubeSeenMark(ui.account))?.n;
  if (!n) return;
  const k = `cube away ${run?.e}.${run?.log.at(-1)?.i ?? -1}`;
  const go = { label: said('kup.away.show'), act: 'evKup' };
  // Each page tells of it anew.
  const until = shell.session.serverNow() + WEEK_MS;
  ui.tell({ k, w: 0, rank: 'word', text: said('kup.away.toast', { n }), go, until });
}

function followCube(shell: Shell): void {
  const tell = (): void => tellCubeNews(shell);
  setTimeout(tell, CUBE_FIRST_MS);
  document.addEventListener('visibilitychange', () => {
    if (!document.hidden) setTimeout(tell, CUBE_AGAIN_MS);
  });
}

function nextKeepWar(now: number): number {
  const war = keepWarWindow(now);
  return war.from > now ? war.from : keepWarWindow(war.to).from;
}

/** The next slot of the theme that the lord rides for. */
function nextRace(after: number): RaceSlot | null {
  const theme = notifyPrefs().rf ?? '';
  if (!isRaceTheme(theme)) return null;
  const { start, end } = themeSlot(theme, after);
  return { theme, icon: RACE_THEME_ICON[theme], from: start, to: end };
}

/** What the notes on the phone are written from; other modes add their times once the server has them. */
function notifyState({ root, session, ui, watchId }: Shell): NotifyState | null {
  if (watchId !== null) return null;
  const { war, ally, pvp } = session.news.last;
  const hill = pvp?.state['hillDay'] as { from: number; to: number } | undefined;
  const alliance = ally?.ally;
  return {
    root,
    war: war ?? null,
    hill: (alliance && hill) ?? null,
    serverNow: () => session.serverNow(),
    hunt: alliance?.hunt.next ?? 0,
    rnight: root.realm && alliance?.rnight.ok ? alliance.rnight.next : 0,
    keep: atKeepWar(ui) ? nextKeepWar(session.serverNow()) : 0,
    race: nextRace,
  };
}

export function startTimers(shell: Shell): void {
  const { ui, session } = shell;
  if (shell.watchId === null) {
    setInterval(() => callLich(shell), LICH_EVERY_MS);
    followCube(shell);
  }
  setInterval(() => watchRallies(ui), RALLY_EVERY_MS);
  // Whoever looks in for a moment sees his city as he left it: its clocks haven't caught up yet.
  ui.onReminders = (home) => session.inStep && keepReminders(home);
  setupLocalNotifications(
    () => notifyState(shell),
    (go, c) => {
      ui.track('ntf_tap', { c, push: false });
      if (go === 'daily') ui.later(() => ui.windows.daily.open());
      else if (go === 'race') ui.later(() => ui.act('race'));
    },
  );
  setupPush((tap) => {
    ui.track('ntf_tap', { c: tap.cat ?? tap.go ?? '', push: true });
    routeDeepLink(shell, tap);
  });
}
