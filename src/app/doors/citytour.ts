import { t } from '../../core/i18n';
import { call } from '../../net/api';
import type { Shell } from '../context';
import { watchCity } from '../restart';

/** A look at how others live in the New Realm. */

const STRONGEST = 5;

export async function cityTour(shell: Shell): Promise<void> {
  const world = await call('fetchWorld');
  const others = [...(world.cities ?? [])]
    .filter(({ id, realm = 0 }) => id !== world.me && realm > 0)
    .sort((a, b) => (b.pw ?? 0) - (a.pw ?? 0))
    .slice(0, STRONGEST);
  const goal = others[Math.floor(Math.random() * others.length)];
  if (!goal) {
    shell.ui.toast(t('rira.ct.none'), 'err');
    return;
  }
  shell.leaving = true;
  await shell.session.flush();
  watchCity(goal.id, 1);
}
