import { esc } from '../../core/esc';
import { t } from '../../core/i18n';
import { pvpDateText } from '../../core/timefmt';
import type { FieldSide } from '../../core/types/battle';
import type { BattleRecord } from '../../core/types/battlerecord';
import type { News } from '../../core/types/news';
import { seenFrom } from '../../game/battles/replay';
import { resolveField } from '../../game/battles/resolve';
import { isPvpTactic, isThroneTitle, TITLE_ICONS } from '../../game/online/pvp';
import type { ArenaRecord } from '../../net/records/pvp';
import { arenaShow, arenaSide } from '../battles/show';
import { armyLabel } from '../keep/keeplabels';
import { hillName, pvpTacticLabel } from '../kit/labels';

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
export function pvpFightView(fight: ArenaRecord, me: number, news?: News): BattleRecord {
  const { a, b } = fight.input;
  const { timeline, won } = resolveField(fight.input);
  const seen = seenFrom(arenaSide(fight, me), [a.f, b.f], timeline, won);
  const show = arenaShow(fight, seen, me, news);
  const tactics = `<small>${tacticOf(a)} ⚔️ ${tacticOf(b)}</small>`;
  const result = t(seen.won ? 'pvp.rep.won' : 'pvp.rep.lost');
  const { gain, hurt } = show.epic.sum;
  const wounded = hurt ? `<div>🩹 ${t('war.ep.hurt', { time: hurt[0] })}: ${esc(hurt[1])}</div>` : '';
  return { ...seen, ...show, result: resultHtml(seen.won, result, `<div>${gain}</div>${wounded}${tactics}`) };
}
