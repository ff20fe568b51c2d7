import { t } from '../../core/i18n';
import { hallLevel, isRealm } from '../../core/state/city';
import type { City } from '../../core/types/city';
import { TURTLE_HALL } from '../../game/hunt/turtle';
import { goodCount } from '../../game/town/goods';
import { eventClock, remindBtn } from '../dialogs/events';
import { cityMark } from '../kit/labels';
import type { Ui } from '../ui';
import { button } from './parts';

/** Where Ley Crystals come from, told wherever the store has too few of them. */

export function crystalWay(home: City) {
  if ((home.turtle?.id ?? -1) >= 0) return t('ui.ley.now');
  const clock = eventClock(home, 'turtle');
  return clock ? t('ui.ley.next', { clock }) : t('ui.turtle.locked', { n: TURTLE_HALL });
}

const carried = ({ heroes }: City): number => heroes.reduce((sum, { goods }) => sum + (goods?.['ley'] ?? 0), 0);

/** With the way to the turtle, and to the Steward, who calls heroes to it and buys what they carry. */
export function crystalSource(ui: Ui, need = 1): string {
  const { home, s, watching } = ui;
  if (watching !== null || hallLevel(home) < TURTLE_HALL || goodCount(home, 'ley') >= need) return '';
  const held = carried(home);
  const out = (home.turtle?.id ?? -1) >= 0;
  const more = held ? ` ${t('ui.ley.held', { n: held })}` : '';
  const line = `<p class="warn">🔮 ${crystalWay(home)}${out ? '' : remindBtn(ui, 'turtle', true)}${more}</p>`;
  const go = out ? button('focusTurtle', '', `${cityMark(s, 0)}🐢 ${t('ui.ley.show')}`, { cls: 'sm' }) : '';
  const steward = isRealm(s) ? '' : button('mtab', 'kahya', t('ui.msub.kahya'), { cls: 'sm' });
  return go || steward ? `${line}<div class="acts">${go}${steward}</div>` : line;
}
