import { introStore, welcomeCardHtml } from '../../windows/advice/intro';
import { closeModal, openModal } from '../../windows/dialogs/frame';
import type { GameUi } from '../gameui';
import type { TutorialRunner } from './runner';

/** The advisor's first words: the card that asks a new lord whether he wants to be led. */

let cardUp = false;

export function tutorWelcome(ui: GameUi): void {
  // Whoever presses beside it hasn't said that he wants to be alone: only its two answers close it.
  openModal(ui, welcomeCardHtml(), true);
  cardUp = true;
}

/** The answer decides who leads the player: the advisor, or the hints beside the goals. */
export function answerWelcome(ui: GameUi, runner: TutorialRunner, mode: 'full' | 'short'): void {
  cardUp = false;
  if (mode === 'full') {
    runner.begin();
    ui.calm.led = true;
  } else introStore.setMode('short');
  closeModal(ui);
}

/** The card went without an answer: closed by the player, or replaced by another dialog, after which it returns. */
export function tutWelcomeEnd(ui: GameUi, replaced = false): void {
  if (!cardUp) return;
  cardUp = false;
  if (replaced) ui.later(() => tutorWelcome(ui));
  else introStore.setMode('short');
}
