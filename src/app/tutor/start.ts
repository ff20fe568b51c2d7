import { cameraPose } from '../../city/flight';
import { t } from '../../core/i18n';
import { LONGEST_LOOK_MS } from '../../game/news/turns';
import { readSetting, writeSetting } from '../../settings/store';
import { introStore } from '../../windows/advice/intro';
import { builtSomething, type Shell } from '../context';
import { contain } from '../errors';
import { chats, sceneOf } from '../hud/scene';
import { track } from '../news/telemetry';
import { TutorialHost } from './host';
import { TutorialRunner } from './runner';
import { LAST_LESSON } from './steps';
import { answerWelcome, tutorWelcome, tutWelcomeEnd } from './welcome';

/** Brings the advisor and the opening film into the player's own city. */

// The film

/** The new lord who hasn't seen it yet, as the hints know him. */
const FILM_STORE = 'vd_film';
const POLL_MS = 500;
/** The first building may be admired for a moment. */
const FILM_DELAY_MS = 2500;
/** For this long after it the advisor leaves the stage to the film. */
const FILM_SOON_MS = 8000;
/** Seconds before a raid in which no film begins. */
const RAID_NEAR = 120;

function filmDue(): boolean {
  const lord = readSetting(FILM_STORE);
  return lord !== null && lord === introStore.owner();
}

const storeFilm = (state: string): void => writeSetting(FILM_STORE, state);

const loadFilm = () => Promise.all([import('./film'), import('./filmshots')]);

async function prepareFilm({ view, shownCity }: Shell): Promise<void> {
  const [{ raiseCast }] = await loadFilm();
  await raiseCast(view, shownCity);
}

/** Tells whether it was seen. */
async function playFilm({ view, shownCity, stage }: Shell, replay: boolean): Promise<boolean> {
  const [{ playIntro }, { introScript }] = await loadFilm();
  // The film ends above the ground, also for whoever looks at the Depths.
  const home = cameraPose({ cam: view.cam.deepSave ?? view.cam });
  track('intro_show', { replay });
  const result = await playIntro(view, shownCity, introScript(shownCity, home, !replay), () => stage.free);
  if (result) track('intro_end', { ...result, replay });
  return result !== null;
}

/** The first building is finished. */
const hearthStands = ({ plots }: Shell['root']): boolean =>
  plots.some(({ type, level }, plot) => plot > 0 && type !== null && level > 0);

const raidNear = ({ raid }: Shell['root']): boolean => raid.active || raid.timer < RAID_NEAR;

/** Plays the film once the first building stands; answers whether it is about to. */
function awaitFilm(shell: Shell): () => boolean {
  storeFilm(introStore.owner() ?? '');
  let pending = true;
  let builtAt = 0;
  let begun = false;
  const poll = setInterval(() => {
    if (!builtSomething(shell)) return;
    // While the first building is still being built.
    if (!begun) void prepareFilm(shell).catch(contain);
    begun = true;
    if (!hearthStands(shell.root)) return;
    const now = performance.now();
    builtAt ||= now;
    // It waits for a lord who is reading something or has to choose his city's site, and for the end of a raid and its bill.
    const busy = shell.ui.leftOpen || chats() || !shell.placed || raidNear(shell.root) || sceneOf(shell.ui).danger;
    if (now - builtAt < FILM_DELAY_MS || busy) return;
    clearInterval(poll);
    const play = async (): Promise<void> => {
      shell.ui.closeLeft();
      const seen = await playFilm(shell, false).catch(contain);
      // Whoever has gone into a room meanwhile sees it once he is back.
      if (seen === false) return shell.ui.later(play);
      pending = false;
      // What could not be shown comes on his next visit.
      if (seen) storeFilm('done');
    };
    shell.ui.later(play);
  }, POLL_MS);
  return () => pending && builtAt > 0 && performance.now() - builtAt < FILM_SOON_MS;
}

// The advisor

function wireAdvisor(shell: Shell, filmSoon: () => boolean): void {
  const { ui, root } = shell;
  const host = new TutorialHost(shell, filmSoon);
  const runner = new TutorialRunner(host, introStore);
  let last = performance.now();
  // By the clock: on a slow device his pauses would be three times as long by the city's time.
  shell.advise = () => {
    const now = performance.now();
    runner.update(Math.min(LONGEST_LOOK_MS, now - last) / 1000);
    last = now;
    ui.onScreen.advise(runner.overlay.place, runner.overlay.dims);
    return runner.overlay.visible || host.busy();
  };
  ui.onTutorMark = (mark) => ui.coachMark(mark);
  ui.onWelcome = (mode) => answerWelcome(ui, runner, mode);
  ui.onWelcomeEnd = (replaced) => tutWelcomeEnd(ui, replaced);
  // Keys and other buttons lead to the advice, too.
  ui.onCoachStep = (step) => step === 'adv' && runner.note('advice');
  ui.onTutRestart = () => {
    runner.restart();
    ui.toast(t(shell.shownCity === root ? 'tut.set.toast' : 'tut.set.away'), 'ok');
  };
}

/** A lord who has built nothing yet is greeted as a new one; whoever left in the middle of his lessons goes on with them. */
function greet({ ui }: Shell, newLord: boolean): void {
  const mode = introStore.mode();
  if (mode === 'full' && (newLord || !introStore.seen(LAST_LESSON))) ui.calm.led = true;
  else if (!newLord) {
    if (mode === null) introStore.setMode('short');
  } else if (mode === null) ui.later(() => tutorWelcome(ui));
  else {
    ui.later(() => {
      ui.windows.guide.guideFirst = true;
      ui.windows.guide.open();
    });
  }
}

/** The city remembers what he has been taught. */
function keepLessons({ session, root }: Shell): void {
  const keep = (): void => {
    const lessons = introStore.taught;
    if (lessons !== root.taught) session.exec(0, 'taught', { lessons });
  };
  keep();
  introStore.changed = keep;
}

/** Who looks at another lord's city can see the film there; the lessons wait until he is back in his own. */
export function tutorAbroad(shell: Shell): void {
  const { ui } = shell;
  ui.onIntro = () => void playFilm(shell, true).catch(contain);
  ui.onTutRestart = () => {
    introStore.beginAtHome();
    ui.toast(t('tut.set.away'), 'ok');
  };
}

export function startTutor(shell: Shell): void {
  keepLessons(shell);
  const undecided = introStore.mode() === null;
  const newLord = shell.fresh || ((undecided || filmDue()) && !builtSomething(shell));
  const wantsFilm = newLord || filmDue();
  wireAdvisor(shell, wantsFilm ? awaitFilm(shell) : () => false);
  greet(shell, newLord);
  shell.ui.onIntro = () => void playFilm(shell, true).catch(contain);
}
