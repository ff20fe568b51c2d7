/*
 * Shows the result screen of a passage and sends the recording off as soon as it is up. The
 * summary comes from the local run alone; the answer of the server fills only the status line
 * below it. One state variable steers sending, trying again and leaving, and the buttons are
 * hidden or disabled to match. The exit stays shut while a sending is under way, so nobody leaves
 * before it has succeeded or failed.
 */
import { esc } from '../../../core/esc';
import { t } from '../../../core/i18n';
import { spoken } from '../../../core/said';
import type { PassageVerdict } from '../../../game/vale/passage';
import { isHero } from '../../../game/vale/state';
import type { GuardRecord, TitanState } from '../../../game/vale/types';
import type { KeepVerdict } from '../../../net/records/keep';
import { keepErrorText } from '../../../windows/keep/keeplabels';
import { passageWords } from '../../../windows/keep/passageend';
import { runTimeText } from '../records';
import type { SkinOf } from '../worn';
import { classIcon } from './hudhtml';
import { guardsName } from './names';
import { bossRow, deedRows, healthRow, heroCard, type ResultHooks, resultButton, resultScreen } from './result';

/**
 * How an attempt on a keep's Hidden Passage went: what the lord saw, then what the server found. For the server whoever runs out
 * of time in a pause has left.
 */

export interface KeepSender {
  /** Name of the keep. */
  readonly keep: string;
  /** Sends the recording: the verdict, or the code of a refusal. Rejects while the server can't be reached. */
  send(recording: readonly number[]): Promise<KeepVerdict | string>;
}

type Why = PassageVerdict['why'];

/**
 * The clear endings come first; what remains is time or a wipe. A 'lose' event that names the time
 * settles it, otherwise the clock does. The small margin forgives rounding: with kr.t at 600, a
 * time of 599.9999999 still counts as 'time'. Without kr and such an event it is a wipe.
 */
function whyEnded({ done, ev, kr, time }: TitanState): Why {
  if (done === 1) return 'win';
  if (done === 2) return 'left';
  const late = ev.some((event) => event.k === 'lose' && event.why === 'time');
  return late || (kr !== null && time >= kr.t - 1e-6) ? 'time' : 'wipe';
}

/**
 * A guard without u gets the common translated name instead of one from its spec. Death is asked
 * first, so a fallen guard with an id above 0 shows as felled and not as fighting.
 */
function guardRow({ spec, u, id, dead }: GuardRecord): string {
  const name = u ? esc(spec.name) : t('axk.npc1');
  const state = dead ? t('axk.res.felled') : id > 0 ? '⚔️' : '·';
  return bossRow(dead ? '💀' : classIcon(spec.cls, '🛡️'), name, state, dead === 1);
}

function keepHtml(run: TitanState, keep: string, why: Why, skin: SkinOf): string {
  const title = why === 'win' ? `🏆 ${t('axk.res.win')}` : `☠ ${t(`axk.res.${why}`)}`;
  const felled = run.gs.filter(({ dead }) => dead === 1).length;
  const sum = `<span>🕳️ ${t('axk.title')} · ${esc(keep)}</span><span>⏱ ${runTimeText(run.time)}</span><span>🛡️ ${felled}/${run.gs.length} ${guardsName(run)}</span>`;
  // The index is also the slot under which deedRows looks up the stats, so gaps must stay as empty
  // strings.
  const heroes = run.units.slice(0, 4).map((unit, slot) => {
    if (!isHero(unit)) return '';
    const fell = unit.hero.down || !unit.alive;
    return heroCard(unit, skin, `${healthRow(unit)}${deedRows(run.stats, slot)}`, '', fell ? 'axf-kdn' : '');
  });
  // Both buttons start as send will set them, retry hidden and exit disabled, so neither can be
  // used before the first answer.
  const retry = resultButton('retry', `🔁 ${t('axk.res.retry')}`, '', ' hidden');
  const exit = resultButton('exit', `🏰 ${t('axk.res.exit')}`, 'gold', ' disabled');
  return `<h2>${title}</h2><p class="axf-rsum">${sum}</p><div class="axf-bosses">${run.gs.map(guardRow).join('')}</div><div class="axf-heroes">${heroes.join('')}</div><div class="axf-kst"></div><div class="acts">${retry}${exit}</div>`;
}

export function showKeepResult(
  root: HTMLElement,
  run: TitanState,
  keep: KeepSender,
  recording: readonly number[],
  hooks: Pick<ResultHooks, 'exit' | 'sfx' | 'skin'>,
  timeUp = false,
): HTMLElement {
  // timeUp overrules the run, whose own state need not show that the time ran out.
  const why = timeUp ? 'time' : whyEnded(run);
  const screen = resultScreen(root, keepHtml(run, keep.keep, why, hooks.skin));
  // The cast hides a possible null: these selectors must go on matching the markup of keepHtml.
  const part = (selector: string) => screen.querySelector(selector) as HTMLButtonElement;
  const [status, retry, exit] = [part('.axf-kst'), part('[data-axp="retry"]'), part('[data-axp="exit"]')];
  // Runs from idle to sending to answered, and back to idle only on failure. From 'left' nothing
  // leads back, so exit is called once at most.
  let state: 'idle' | 'sending' | 'answered' | 'left' = 'idle';

  // The lines are set as HTML, so callers must pass text that is ready for markup.
  function say(kind: 'wait' | 'win' | 'lose' | 'err', lines: readonly string[]): void {
    status.dataset.st = kind;
    status.innerHTML = lines.map((line) => `<div>${line}</div>`).join('');
  }

  async function send(): Promise<void> {
    // A second sending can't start beside a running one or after an answer.
    if (state !== 'idle') return;
    state = 'sending';
    retry.hidden = true;
    exit.disabled = true;
    say('wait', [`⏳ ${t('axk.res.sending')}`]);
    try {
      const answer = await keep.send(recording);
      state = 'answered';
      // A refusal is an answer too: the state stays 'answered' and no retry is offered.
      if (typeof answer === 'string') {
        say('lose', [`⚠️ ${answer === 'bad' ? t('axk.res.bad') : keepErrorText(answer)}`]);
      } else {
        say(answer.win ? 'win' : 'lose', passageWords(answer, why).map(spoken));
        hooks.sfx(answer.win ? 'win' : 'click');
      }
    } catch {
      // Must be idle again before the retry button shows, or its press would be turned away above.
      state = 'idle';
      retry.hidden = false;
      say('err', [`📡 ${t('axk.res.net')}`]);
    }
    exit.disabled = false;
  }

  screen.addEventListener('click', ({ target }) => {
    // The click may land on something inside the button, hence closest.
    const pressed = target instanceof Element ? target.closest<HTMLButtonElement>('[data-axp]') : null;
    if (!pressed || pressed.disabled || state === 'left') return;
    hooks.sfx('click');
    if (pressed === retry) void send();
    else {
      state = 'left';
      hooks.exit();
    }
  });
  void send();
  return screen;
}
