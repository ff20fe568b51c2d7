import '../styles/pictures.css';
import '../styles/hud.css';
import '../styles/windows.css';
import '../styles/dialogs.css';
import '../styles/manage.css';
import '../styles/settings.css';
import '../styles/film.css';
import { setSoundTheme } from '../art/sound/ambience';
import { playCue } from '../art/sound/mixer';
import { parveliteFall } from '../city/buildings/castledress';
import { lookGate } from '../city/camera';
import type { CityView } from '../city/city';
import { loadLaterTexts } from '../core/i18n';
import { siteTraits } from '../core/map/sites';
import { said } from '../core/said';
import { isRealm } from '../core/state/city';
import type { SelectionKind } from '../core/types/selection';
import { stepWorld } from '../game/step/step';
import { server } from '../net/address';
import { call } from '../net/api';
import { handOver } from '../net/handover';
import type { TokenState } from '../net/records/token';
import type { WarState } from '../net/records/war';
import { attachPace, lastInputAt } from '../settings/pacer';
import { chosen, isOn } from '../settings/switches';
import { introStore } from '../windows/advice/intro';
import { comeHome } from '../windows/dialogs/offline';
import { armPromise } from '../windows/dialogs/promise';
import { enter } from '../windows/doors';
import { keepTyped } from '../windows/kit/typed';
import { fmtToken } from '../windows/token/format';
import type { Shell } from './context';
import { comeThrough, enterPortal, expectCrossing } from './crossing';
import { offerCityTour } from './doors/citytour';
import { wireSieges } from './doors/courtbattle';
import { askCubeTop, wireCubeRealm } from './doors/cuberealm';
import { wireDungeons } from './doors/dungeons';
import { wirePictures } from './doors/pictures';
import { wireSkyMap } from './doors/skymap';
import { askForPlace, wireWorldMap } from './doors/worldmap';
import { contain } from './errors';
import { frameLoop } from './frame';
import { GameUi } from './gameui';
import { clearOfPanel } from './hud/clearview';
import { listenToKeys } from './hud/keys';
import { reportWaits } from './hud/scene';
import { yieldReport } from './hud/speak';
import { leaveCity, reload } from './leave';
import { watchPicture } from './lostpicture';
import { beginNewAge } from './newage';
import { onAllyLine } from './news/allylines';
import { tellCubeEnd } from './news/cubefx';
import { onKeepLine } from './news/keepnews';
import { lendDesk, openDesk, rejoinDesk, tellMissed, tellShortAbsence } from './news/memory';
import { trackIdle, trackMilestones } from './news/milestones';
import { tellNewAge } from './news/newage';
import { onSys } from './news/serverresults';
import { lossWords, onStatus, onWar } from './news/status';
import { track } from './news/telemetry';
import { hearOfRaids } from './news/visit';
import { notifySettings } from './notify/reminders';
import { cityOnScreen, layer, placeOf } from './picture';
import { type Crossing, reloadInPortal, returnHome, takeOnward, toMainMenu, watchCity } from './restart';
import { Stage } from './stage';
import { wireAccount } from './start/account';
import type { StartResult } from './start/start';

/** Builds everything that lives as long as the page, once the session stands, and sets the city going. */

function makeShell({ net: session, snap, name, watch }: StartResult, view: CityView): Shell {
  const { root } = session;
  const shownCity = cityOnScreen(root);
  setSoundTheme(isRealm(shownCity) ? 'yd' : '');
  const fresh = snap.fresh === true && watch === null;
  track('game_start', { mode: watch === null ? 'mp' : 'watch', fresh });

  const ui = new GameUi(layer('ui'), shownCity, view);
  ui.home = root;
  ui.account = name;
  ui.serverNow = () => session.serverNow();
  ui.track = track;
  ui.notifySettings = notifySettings;
  // The session itself refuses what a watcher orders.
  ui.exec = (city, name, ...args) => session.exec(city, name, ...args);
  if (watch !== null) ui.watching = snap.who ?? '?';
  view.onSfx = (cue, point) => playCue(cue, point && { x: point[0], z: point[1] });
  attachPace(view, () => ui.covered(0));

  return {
    session,
    watchId: watch,
    name,
    root,
    shownCity,
    fresh,
    view,
    ui,
    stage: new Stage({ view, ui, root, shownCity }),
    leaving: false,
    advise: null,
    placed: true,
    placingProbe: () => false,
    fights: null,
    courtViews: {},
    courtReplay: null,
  };
}

/** The choice between tour and hints belongs to one player: another one's isn't his, and his own comes with the city. */
function greetOwner({ name, fresh, root }: Shell): void {
  const owner = `mp:${name}`;
  const before = introStore.owner();
  if (fresh || (before !== undefined && before !== owner)) introStore.reset();
  introStore.setOwner(owner);
  if (root.taught !== undefined) introStore.goOn(root.taught);
}

// Leaving the city for another one

function showOtherCity(shell: Shell, city: 0 | 1, event?: string): void {
  const { session, root, watchId } = shell;
  if (city === 1 && !root.realm) return;
  shell.leaving = true;
  if (watchId !== null) {
    watchCity(watchId, city);
    return;
  }
  session.exec(0, 'setActive', { city });
  const { site } = root;
  const stored = handOver(session) ? null : session.flush();
  void Promise.all([stored, enterPortal(shell)]).then(() => {
    const known = site && { site: { ...site, traits: siteTraits(site.x, site.y) } };
    reloadInPortal({ ...placeOf(cityOnScreen(root)), ...known, ...(event && { event }) });
  });
}

/** Brings the view in line with what the player chose. */
function followSettings({ view }: Shell): void {
  view.labels.showLabels = isOn('labels');
  view.labels.showHeroLabels = isOn('heroLabels');
  view.cam.twist = chosen('twist');
  if (view.town.roadLook !== chosen('road')) {
    view.town.roadLook = chosen('road');
    view.town.roadRepaint();
  }
  view.invalidate(500);
}

/** Places of the city that have a page in place of a panel. */
const PAGES: Readonly<Partial<Record<SelectionKind, readonly [act: string, v: string]>>> = {
  steward: ['mtab', 'kahya'],
  board: ['tab', 'missions'],
};

function wireWays(shell: Shell): void {
  const { ui, session, view } = shell;
  view.onPick = (pick) => {
    expectCrossing(shell, pick);
    const page = pick && PAGES[pick.kind];
    ui.select(page ? null : pick);
    if (page) ui.act(...page);
  };
  ui.onSave = () => void session.save();
  ui.onFlush = () => session.flush();
  ui.onSettings = () => followSettings(shell);
  followSettings(shell);
  ui.onWonderRank = () => call('wonderRank');
  ui.onLookGate = () => lookGate(view);
  ui.onPanelUp = () => clearOfPanel(view, ui.side, ui.selbar);
  ui.onAge = () => beginNewAge(shell);
  ui.onCity = (...way) => void leaveCity(ui, () => showOtherCity(shell, ...way));
  ui.onHome = (onward) => void leaveCity(ui, () => returnHome(onward));
  ui.onMainMenu = () =>
    void leaveCity(ui, () => {
      shell.leaving = true;
      void session.flush().then(toMainMenu);
    });
  wireCubeRealm(shell);
  wireDungeons(shell);
  wireSieges(shell);
  if (shell.watchId === null) ui.windows.cube.top = askCubeTop;
  wirePictures(shell);
  wireAccount(shell);
}

// The session

function wireSession(shell: Shell): void {
  const { session, ui, view, root, shownCity, watchId } = shell;
  let war: WarState | null = session.news.last.war ?? null;
  ui.war = war;
  session.onStatus = (status) => onStatus(shell, status);
  session.onSys = (...order) => onSys(shell, ...order);
  session.listen('war', (now) => {
    onWar(shell, now, war);
    if (watchId !== null) void hearOfRaids(shell, now, war);
    war = now;
  });
  session.onResync = () => {
    if (watchId === null) rejoinDesk(shell);
    // The city on screen may be gone, or its lord has moved to the other one.
    if (watchId === null && cityOnScreen(root) !== shownCity) void reload(shell);
    else {
      ui.redraw();
      view.invalidate(1000);
      if (watchId === null) enter(ui, 'mural', (walls) => walls.show());
    }
  };
  session.onLoss = (reasons) => {
    const at = Math.round(root.time);
    const text = lossWords(session);
    // Behind the loading screen half of its time would be over before he can read it.
    void view.shown.then(() => {
      // Whoever has just come reads it with all else that happened meanwhile.
      const rank = reportWaits(ui) ? 'end' : 'word';
      for (const why of reasons)
        ui.tell({ k: `lost ${at} ${why}`, rank, bad: true, text: said('net.orderLost', { why }) });
      if (text) ui.tell({ k: `undone ${at}`, rank, bad: true, text });
    });
  };
  // On a visit only those lines come that he mustn't miss.
  session.listen('chat', (line) => onAllyLine(shell, line));
  if (watchId === null) {
    session.onOffline = (report) => {
      yieldReport(ui);
      comeHome(ui, report);
    };
    session.onMissed = (lines) => tellMissed(shell, lines);
    session.listen('chat', (line) => onKeepLine(shell, line));
  }
  // What happened while the city was being built up around the player.
  if (session.status !== 'ok') onStatus(shell, session.status);
}

/** Gains that were the lord's own before, or that nobody earned. */
const QUIET_GAINS: readonly (string | undefined)[] = [undefined, 'refund', 'deposit', 'admin'];
/** Thousandths of a PVN for which a star falls. */
const STAR_GAIN = 1000;

/** The castle wears the stone of its lord's stake, and a star falls for what he gains. */
function wearStake({ session, view, watchId }: Shell): void {
  if (watchId !== null) return;
  let balance: number | undefined;
  const show = (tokens: TokenState | undefined): void => {
    view.town.stakeTier = tokens?.st ?? 0;
    view.invalidate();
    const gain = tokens && balance !== undefined ? tokens.n - balance : 0;
    if (gain >= STAR_GAIN && !QUIET_GAINS.includes(tokens?.log?.[0]?.k)) {
      parveliteFall(view, `+${fmtToken(gain)} PVN`);
    }
    balance = tokens?.n;
  };
  show(session.news.last.tok);
  session.listen('tok', show);
}

/** A handle for whoever works on the game, on his own machine only. */
function exposeGame(shell: Shell): void {
  if (server.base || !/^(localhost|127\.\d+\.\d+\.\d+|\[::1\])$/.test(location.hostname)) return;
  const { shownCity: s, root, view, ui, session: net } = shell;
  Object.assign(globalThis, {
    game: { s, root, view, ui, net, stepWorld: (dt = 0.05) => stepWorld(root, dt, false), shell },
  });
}

const RETRY_MS = 5000;

/** What nobody sees or presses in the first moment comes right after it. */
function completeLater(shell: Shell): void {
  const rest = loadLaterTexts().then(() => import('./complete'));
  rest.then(
    ({ complete }) => complete(shell),
    () => setTimeout(completeLater, RETRY_MS, shell),
  );
}

/** What there is to tell can't keep a lord out of his city. */
function tryTo(tell: () => void): void {
  try {
    tell();
  } catch (error) {
    contain(error);
  }
}

/** `crossing`: its lord comes through the portal. `shown` is called once the city stands on the screen. */
export function enterCity(result: StartResult, view: CityView, crossing: Crossing | null, shown: () => void): void {
  const shell = makeShell(result, view);
  const { ui, root, fresh, watchId, session } = shell;
  wireWays(shell);
  wireSession(shell);
  ui.calm.unadvised = true;
  void view.shown.then(() => completeLater(shell));
  const world = wireWorldMap(shell);
  wireSkyMap(shell, world);
  wearStake(shell);
  if (watchId === null) {
    greetOwner(shell);
    askForPlace(shell, world);
    // Other bosses may stand on the map of the world by now.
    const { onOffline } = session;
    session.onOffline = (report) => {
      onOffline(report);
      void world.snapshot();
    };
    void offerCityTour(shell, world);
    trackMilestones(() => root, fresh);
    trackIdle(() => root, lastInputAt);
    tryTo(() => openDesk(shell));
    void tellCubeEnd(shell);
    tryTo(() => tellNewAge(shell));
    for (const order of session.early.splice(0)) onSys(shell, ...order);
    session.onLoss(session.refused);
  } else {
    tryTo(() => lendDesk(shell));
    if (ui.war) void hearOfRaids(shell, ui.war, null);
  }
  // Whoever only changes between his cities hasn't just come.
  if (!crossing) ui.dailyNudge();
  armPromise(ui);
  exposeGame(shell);
  watchPicture(shell, () => void reload(shell));
  listenToKeys(shell);
  addEventListener('input', keepTyped);
  const land = crossing ? comeThrough(shell, () => void (crossing.event && ui.act('evGo', crossing.event))) : null;
  const { off } = result.snap;
  // It has come before anybody could tell of it; whoever only changes between his cities has heard it.
  const untoldWar = watchId === null && !crossing && ui.war !== null;
  const onward = watchId === null ? takeOnward() : null;
  const first = (): void => {
    shown();
    land?.();
    if (untoldWar && ui.war) onWar(shell, ui.war, null);
    if (onward) ui.act('onward', onward);
    // A slip doesn't lie there for long: it comes once the city can be seen.
    if (watchId === null && off && session.offRep !== off) tellShortAbsence(shell, off);
  };
  frameLoop(shell, first, result.wait);
}
