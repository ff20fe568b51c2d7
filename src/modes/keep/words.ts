import { t } from '../../core/i18n';
import { clockText } from '../../core/timefmt';
import type { FieldBattleResult } from '../../core/types/battle';
import type { KeepEvent } from '../../net/records/keep';
import { keepEventKey, keepEventText, keepZoneName } from '../../windows/keep/keeplabels';
import type { ShownWave } from './records';

/** News of the war as a text; names of players come as they are, not as markup. */
export function eventText(event: KeepEvent) {
  const args = { ...event.a };
  keepEventText(args);
  if (typeof args.at === 'number') args.at = clockText(args.at);
  return t(keepEventKey(event), args);
}

/** How a battle has ended, in a line: of two rivals before a zone neither has defended it. */
export function endText({ keep: kp, zone: z, input: { a, b }, clash }: ShownWave, { won }: FieldBattleResult): string {
  if (!clash) return t(won ? 'klv.waveWon' : 'klv.waveLost', { zone: keepZoneName(kp, z) });
  const [{ tag = '' }, { tag: foe = '' }] = won ? [a, b] : [b, a];
  return eventText({ t: 0, k: 'clash', a: { kp, z, tag, foe } });
}
