import { said } from '../../core/said';
import { MINUTE_MS } from '../../core/spans';
import { durationWords } from '../../core/timefmt';
import type { FieldEntry, PvpState } from '../../net/records/pvp';
import type { Shell } from '../context';

/** The battles of his alliance call a lord, wherever he is. */

/** How the news of one is called that is fought, or that will begin `at` some time. */
export const fieldName = (id: number, at?: number): string =>
  at === undefined ? `field ${id}` : `field ${id} soon ${at}`;

/** The one that is being fought, or comes next. */
export function nextField(state: PvpState | null): FieldEntry | undefined {
  const fields = state?.fields.filter((field) => field.state !== 'done' && field.signed > 0) ?? [];
  return fields.find((field) => field.state === 'live') ?? fields.sort((a, b) => a.at - b.at)[0];
}

/** It is over soon: he is called a minute before it begins. */
export function callToField({ session, ui }: Shell, field: FieldEntry | undefined): void {
  const { id = 0, at = 0, state } = field ?? {};
  const left = at - session.serverNow();
  if (state !== 'open' || left <= 0 || left > MINUTE_MS) return;
  const go = { label: said('ui.common.go'), act: 'pvp', v: 'field' };
  const text = said('pvp.toast.fieldSoon', { time: durationWords(MINUTE_MS) });
  ui.tell({ k: fieldName(id, at), of: 'field', rank: 'alarm', until: at, text, go });
}

/** Nobody is called to one that is over. */
export function endFieldCalls({ ui }: Shell, state: PvpState | null): void {
  for (const field of state?.fields ?? []) {
    const k = fieldName(field.id);
    if (field.state === 'done' && ui.desk.list.some((news) => news.k === k)) ui.heard(k);
  }
}
