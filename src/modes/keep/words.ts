import { t } from '../../core/i18n';
import { clockText } from '../../core/timefmt';
import type { KeepEvent } from '../../net/records/keep';
import { keepEventKey, keepEventText } from '../../windows/keep/keeplabels';

/** News of the war as a text; names of players come as they are, not as markup. */
export function eventText(event: KeepEvent) {
  const args = { ...event.a };
  keepEventText(args);
  if (typeof args.at === 'number') args.at = clockText(args.at);
  return t(keepEventKey(event), args);
}
