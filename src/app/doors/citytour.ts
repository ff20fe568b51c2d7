import { t } from '../../core/i18n';
import { call } from '../../net/api';
import type { WorldCity, WorldSnapshot } from '../../net/records/world';
import { noteHosts } from '../../windows/advice/rooms';
import type { Shell } from '../context';
import { visitCity } from './kindness';
import type { WorldDoor } from './worldmap';

/** A look at how others live in the New Realm. */

const STRONGEST = 5;

const hosts = ({ cities = [], me }: Partial<WorldSnapshot>): WorldCity[] =>
  cities.filter(({ id, realm = 0 }) => id !== me && realm > 0);

/** Offers the tour once somebody lives there. */
export async function offerCityTour(shell: Shell, { snapshot }: WorldDoor): Promise<void> {
  const world = await snapshot();
  // Who couldn't ask finds out when he wants to go.
  const some = world !== null && hosts(world).length > 0;
  noteHosts(some);
  if (!world || some) shell.ui.windows.tours.cityTour = () => void cityTour(shell);
}

async function cityTour(shell: Shell): Promise<void> {
  const others = hosts(await call('fetchWorld'))
    .sort((a, b) => (b.pw ?? 0) - (a.pw ?? 0))
    .slice(0, STRONGEST);
  const goal = others[Math.floor(Math.random() * others.length)];
  if (!goal) {
    shell.ui.toast(t('rira.ct.none'), 'err');
    return;
  }
  await visitCity(shell, goal.id, 1);
}
