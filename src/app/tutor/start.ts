import { t } from '../../core/i18n';
import { introStore } from '../../panels/intro';
import type { Shell } from '../context';
import { TutorialHost } from './host';
import { TutorialRunner } from './runner';
import { answerWelcome, tutorWelcome, tutWelcomeEnd } from './welcome';

/** Brings the advisor into the city. */

/** The buttons behind the coach's hints, as the steps know them; they can be reached by keyboard, too. */
const COACH_ACTS = { adv: 'advice', manage: 'tab', map: 'navMenu' } as const;

export function startTutor(shell: Shell): void {
  const { ui, fresh, root, watchId } = shell;
  const runner = new TutorialRunner(new TutorialHost(shell, () => false), introStore);
  shell.advisor = runner;
  ui.onTutorMark = (mark) => ui.coachMark(mark);
  if (watchId !== null) return;
  ui.onWelcome = (mode) => answerWelcome(ui, runner, mode);
  ui.onWelcomeEnd = (replaced) => tutWelcomeEnd(ui, replaced);
  ui.onCoachStep = (step) => runner.note(COACH_ACTS[step]);
  ui.onTutRestart = () => {
    runner.restart();
    ui.toast(t(shell.shownCity === root ? 'tut.set.toast' : 'tut.set.away'), 'ok');
  };
}
