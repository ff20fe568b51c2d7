import { scaleReward } from '../../game/goals/rewards';
import { rewardHtml } from '../../windows/dialogs/reward';
import type { Behind } from '../../windows/doors';
import { RaceWindow } from '../../windows/ranks/race';
import { raceEntry } from '../../windows/ranks/racehtml';
import { closeWindows } from '../../windows/window';
import type { Shell } from '../context';
import { canNotify } from '../notify/plugin';
import { changePrefs, notifyPrefs } from '../notify/prefs';

/** The Realm Race, with what this device remembers of it. */
export function realmRace({ session, ui, watchId }: Shell): Behind<'race'> | undefined {
  if (watchId !== null) return;
  const me = () => session.news.last.raceMe ?? null;
  const now = (): number => session.serverNow();
  const twoCities = (): boolean => ui.home.realm !== undefined;
  const race: RaceWindow = new RaceWindow({
    now,
    me,
    ask: (scope, region) => session.raceAsk(scope, region),
    region: () => session.news.last.season?.reg ?? -1,
    reward: (reward) => rewardHtml(ui, scaleReward(ui.home, reward)),
    twoCities,
    favourite: { get: () => notifyPrefs().rf ?? '', set: (theme) => changePrefs({ rf: theme }) },
    reminders: () => notifyPrefs().on && notifyPrefs().ev,
    notify: canNotify(),
    ally: (id) => ui.windows.social?.openProfile(id),
  });
  session.listen('raceMe', (record) => race.onMe(record));
  session.listen('race', (board) => race.onBoard(board));
  return {
    open() {
      closeWindows();
      race.open();
    },
    entry: () => raceEntry({ me, now, twoCities }),
  };
}
