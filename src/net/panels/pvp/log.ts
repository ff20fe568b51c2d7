import { esc } from '../../../core/esc';
import { t } from '../../../core/i18n';
import type { FieldSide } from '../../../core/types/battle';
import type { BattleRecord } from '../../../core/types/battlerecord';
import { armyLabel } from '../../../panels/keeplabels';
import { hillName, pvpTacticLabel } from '../../../panels/labels';
import { pvpDateText } from '../../../panels/timefmt';
import { seenFrom } from '../../../rules/field/replay';
import { resolveField } from '../../../rules/field/resolve';
import { isPvpTactic, isThroneTitle, TITLE_ICONS } from '../../../rules/pvp';
import type { ArenaRecord, FieldRecord } from '../../records/pvp';

/** Battles between lords as other windows tell of them: lines in the alliance's chat, and recorded fights. */

/** Gives the arguments of a chat line about a battle their words; names of players stay as they are, not as markup. */
export function pvpLogText(args: Record<string, unknown>): void {
  const hill = typeof args['hl'] === 'number' ? args['hl'] : -1;
  for (const [key, value] of Object.entries(args)) if (typeof value === 'string') args[key] = armyLabel(value, hill);
  if (hill >= 0) args['hill'] = hillName(hill);
  const { us, ta, tb, ti, at } = args;
  if (typeof us === 'number') args['side'] = t(us ? 'pvp.us' : 'pvp.them');
  if (isPvpTactic(ta)) args['ours'] = pvpTacticLabel(ta);
  if (isPvpTactic(tb)) args['theirs'] = pvpTacticLabel(tb);
  if (isThroneTitle(ti)) args['ti'] = `${TITLE_ICONS[ti]} ${t(`pvp.th.${ti}`)}`;
  if (typeof at === 'number') args['when'] = pvpDateText(at);
}

const tacticOf = ({ tac, boost }: FieldSide): string =>
  `${isPvpTactic(tac) ? pvpTacticLabel(tac) : ''}${boost ? ' 🥁' : ''}`;

const resultHtml = (won: boolean, text: string, more: string): string =>
  `<div class="${won ? 'good' : 'bad'}">${text}</div>${more}`;

/** A fight of the arena as its viewer saw it: his side is always the first. */
export function pvpFightView({ input, att, def, d, ai }: ArenaRecord, me: number): BattleRecord {
  const { a, b } = input;
  const side = def === me && att !== me ? 1 : 0;
  const { timeline, won } = resolveField(input);
  const seen = seenFrom(side, [a.f, b.f], timeline, won);
  const change = (side ? -d : d) || 0;
  const foe = ai ? t('pvp.ai', { name: b.name ?? '' }) : (b.name ?? '');
  const rating = t('pvp.rep.d', { d: `${change > 0 ? '+' : ''}${change}` });
  const tactics = `<small>${tacticOf(a)} ⚔️ ${tacticOf(b)}</small>`;
  return {
    title: `🏟️ ${a.name ?? ''} ⚔️ ${foe}`,
    ...seen,
    result: resultHtml(seen.won, t(seen.won ? 'pvp.rep.won' : 'pvp.rep.lost'), `<div>${rating}</div>${tactics}`),
    show: true,
  };
}

const FIELD_LAIR = 6;

/** The side on which a lord fought in a field battle; whoever only watches stands with the first. */
export const sideIn = ({ own }: FieldRecord, me: number): 0 | 1 => own[String(me)]?.s ?? 0;

/** A battle between two alliances, seen from one of them. */
export function fieldFightView(record: FieldRecord, side: 0 | 1): BattleRecord {
  const { input, own, hill } = record;
  const { timeline, won, kills } = resolveField(input);
  const seen = seenFrom(side, [input.a.f, input.b.f], timeline, won);
  const nameOf = ({ tag, name = '' }: FieldSide): string => `${tag ? `[${tag}] ` : ''}${armyLabel(name, hill)}`;
  const names = [nameOf(input.a), nameOf(input.b)] as const;
  const winner = won ? 0 : 1;
  const felled = kills[winner];
  const most = Math.max(0, ...felled);
  const best = felled.indexOf(most);
  const hero = [input.a, input.b][winner]?.f[best];
  const owner = Object.values(own).find(({ s, i }) => s === winner && i.includes(best))?.n ?? names[winner];
  const words = { name: esc(hero?.name ?? ''), owner: esc(owner), n: most };
  const mvp = most > 0 ? `<div>🎖️ ${t('pvp.w.mvp', words)}</div>` : '';
  const [ours, theirs] = [names[side], names[1 - side] ?? ''];
  return {
    title: `${ours} ⚔️ ${theirs}`,
    ...seen,
    result: resultHtml(seen.won, t(seen.won ? 'pvp.w.won' : 'pvp.w.lost'), mvp),
    lair: FIELD_LAIR,
    formation: true,
    show: true,
    watchTitle: t('pvp.w.3dTitle'),
    epic: { kind: 'field', names: [ours, theirs], gold: 0 },
  };
}
