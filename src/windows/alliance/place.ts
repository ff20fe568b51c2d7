import { t } from '../../core/i18n';
import type { AllianceRecord, AllianceState } from '../../net/records/alliance';
import { readSetting, writeSetting } from '../../settings/store';
import type { ToastKind } from '../uitypes';

/** Where a lord stands: in an alliance, or waiting at the doors of some. */
interface Place extends Pick<AllianceState, 'applied'> {
  readonly ally?: Pick<AllianceRecord, 'id' | 'name' | 'role'> | null;
}

const STORE = 'vd_allyplace';

/** His place when he was last here; null if that was on another device. */
export function lastPlace(me: number): Place | null {
  try {
    const [lord, place] = JSON.parse(readSetting(STORE) ?? '[]') as [number?, Place?];
    return lord === me && place ? place : null;
  } catch {
    return null;
  }
}

export function keepPlace(me: number, { ally, applied }: Place): void {
  const own = ally && { id: ally.id, name: ally.name, role: ally.role };
  writeSetting(STORE, JSON.stringify([me, { ally: own, applied }]));
}

/** Others decide about a lord's place in an alliance, too, and he may be anywhere in the game when they do. */
export function placeNews(
  { ally: old, applied }: Place,
  { ally }: Place,
): readonly [text: string, kind: ToastKind] | null {
  if (!ally) return old ? [t('ally.toast.out', { name: old.name }), ''] : null;
  const { id, name, role } = ally;
  // Whoever founds one or accepts a call is told by what he has pressed.
  if (!old) return applied.includes(id) ? [t('news.call.joined', { name }), 'ok'] : null;
  if (old.id !== id || old.role === role) return null;
  return [t(`ally.toast.${role}`, { name }), role === 'member' ? '' : 'ok'];
}
