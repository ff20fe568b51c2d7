import { t } from '../core/i18n';
import { heroesAfield, newAgeBar } from '../game/town/newage';
import { ageFlag } from '../net/flags';
import type { Shell } from './context';
import { leaveCity, reload } from './leave';
import { keepLastLook } from './news/newage';

/** The way into a New Age: once all heroes are home and the server has the old one. */

/** `saved`: the server has the age that ends. Whoever has set out meanwhile is waited for, as at first. */
export function beginNewAge(shell: Shell, saved = false): string | null {
  const { session, root, watchId } = shell;
  if (watchId !== null) return t('world.watch.readonly');
  const bar = newAgeBar(root, ageFlag());
  if (bar !== null) return bar;
  if (heroesAfield(root) > 0) {
    const refusal = session.exec(0, 'ageWait', { on: true, confirmed: ageFlag() });
    return typeof refusal === 'string' ? refusal : null;
  }
  if (!saved) {
    const called = root.dusk === 1;
    const begin = async (): Promise<void> => {
      await session.flush();
      // He has called it off meanwhile.
      if (called && root.dusk !== 1) return;
      const refusal = beginNewAge(shell, true);
      if (refusal !== null) shell.ui.toast(refusal, 'err');
    };
    // Once he has called it, it comes when it can.
    void leaveCity(shell.ui, begin, called);
    return null;
  }
  keepLastLook(shell);
  const result = session.exec(0, 'newAge', { confirmed: ageFlag() });
  if (typeof result === 'string') return result;
  void reload(shell);
  return null;
}
