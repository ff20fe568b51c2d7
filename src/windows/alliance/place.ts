import { t } from '../../core/i18n';
import type { AllianceState } from '../../net/records/alliance';
import type { ToastKind } from '../uitypes';

/** Others decide about a lord's place in an alliance, too, and he may be anywhere in the game when they do. */
export function placeNews(
  { ally: old, applied }: AllianceState,
  { ally }: AllianceState,
): readonly [text: string, kind: ToastKind] | null {
  if (!ally) return old ? [t('ally.toast.out', { name: old.name }), ''] : null;
  const { id, name, role } = ally;
  // Whoever founds one or accepts a call is told by what he has pressed.
  if (!old) return applied.includes(id) ? [t('news.call.joined', { name }), 'ok'] : null;
  if (old.id !== id || old.role === role) return null;
  return [t(`ally.toast.${role}`, { name }), role === 'member' ? '' : 'ok'];
}
