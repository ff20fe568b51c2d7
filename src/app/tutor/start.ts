import { t } from '../../core/i18n';
import { showGuide } from '../../panels/dialogs/pages';
import { introStore } from '../../panels/intro';
import { builtSomething, type Shell } from '../context';
import { TutorialHost } from './host';
import { TutorialRunner } from './runner';
import { answerWelcome, tutorWelcome, tutWelcomeEnd } from './welcome';

/** Brings the advisor into the player's own city. */

/** The buttons behind the coach's hints, as the steps know them; they can be reached by keyboard, too. */
const COACH_ACTS = { adv: 'advice', manage: 'tab', map: 'navMenu' } as const;

function wireAdvisor(shell: Shell, filmSoon: () => boolean): void {
  const { ui, root } = shell;
  const host = new TutorialHost(shell, filmSoon);
  const runner = new TutorialRunner(host, introStore);
  shell.advise = (dt) => {
    runner.update(dt);
    return runner.overlay.visible || host.busy();
  };
  ui.onTutorMark = (mark) => ui.coachMark(mark);
  ui.onWelcome = (mode) => answerWelcome(ui, runner, mode);
  ui.onWelcomeEnd = (replaced) => tutWelcomeEnd(ui, replaced);
  ui.onCoachStep = (step) => runner.note(COACH_ACTS[step]);
  ui.onTutRestart = () => {
    runner.restart();
    ui.toast(t(shell.shownCity === root ? 'tut.set.toast' : 'tut.set.away'), 'ok');
  };
}

/** A lord who has built nothing yet is greeted as a new one. */
function greet({ ui }: Shell, newLord: boolean): void {
  const mode = introStore.mode();
  if (!newLord) {
    if (mode === null) introStore.setMode('short');
  } else if (mode === null) ui.later(() => tutorWelcome(ui));
  else if (mode === 'full') ui.guideFirst = true;
  else ui.later(() => showGuide(ui));
}

export function startTutor(shell: Shell): void {
  wireAdvisor(shell, () => false);
  greet(shell, shell.fresh || !builtSomething(shell));
}
