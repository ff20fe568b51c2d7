import { fieldBattleWindow, HEARTH_BONUS, HEARTH_KINDS } from '../../core/calendar';
import { esc } from '../../core/esc';
import { fmtNum, hasText, t } from '../../core/i18n';
import { mapBoss } from '../../core/map/land';
import { percent } from '../../core/math';
import { MECH_MARK_NAMES } from '../../core/tables/tuning';
import { dayTimeText, hoursText } from '../../core/timefmt';
import { ARMY_TAG } from '../../game/online/alliance';
import { foeName } from '../../game/online/foes';
import { NEST_LORDS, nestName } from '../../game/online/season';
import type { AllianceState } from '../../net/records/alliance';
import type { ChatMessage } from '../../net/records/chat';
import type { WarState } from '../../net/records/war';
import { keepEventText } from '../keep/keeplabels';
import { pvpLogText } from '../pvp/log';

/** The server's own lines in the chat: their words, and the places that they lead to. */

type Args = Readonly<Record<string, unknown>>;
type Words = Record<string, string | number>;

export const CHAT_CATEGORIES = ['talk', 'ally', 'war', 'boss'] as const;
export type ChatCategory = (typeof CHAT_CATEGORIES)[number];

/** Kinds of lines that the server writes, by the beginning of their keys. */
const FAMILIES: Readonly<Record<string, Exclude<ChatCategory, 'talk'>>> = {
  ally: 'ally',
  aq: 'ally',
  hearth: 'ally',
  wch: 'ally',
  bn: 'ally',
  av: 'ally',
  news: 'ally',
  season: 'ally',
  race: 'ally',
  feud: 'war',
  pvp: 'war',
  keep: 'war',
  rnight: 'war',
  hunt: 'boss',
  aboss: 'boss',
  aby: 'boss',
  nest: 'boss',
  wb: 'boss',
  evz: 'boss',
};
/** Of the alliance's lines those that are about fights. */
const RAID_LINE = /^ally\.sys\.(rally|helpLeave|incoming|held|fell|rivalPlan|kkSiege)/;

const familyOf = (key: string): string => key.slice(0, key.indexOf('.'));
/** Nothing else is ever shown as a text of the game. */
const isSysKey = (key: string): boolean =>
  Object.hasOwn(FAMILIES, familyOf(key)) && key.includes('.sys.') && hasText(key);

export function chatCategory({ sys }: Pick<ChatMessage, 'sys'>): ChatCategory {
  if (!sys) return 'talk';
  return RAID_LINE.test(sys) ? 'war' : (FAMILIES[familyOf(sys)] ?? 'ally');
}

/** Worth telling a newcomer who doesn't read the chat. */
export const isNewsKey = (key: string): boolean => /^(news|season|race|evz)\.sys\.|\.sys\.world\./.test(key);

const isNumber = (value: unknown): value is number => typeof value === 'number' && Number.isFinite(value);

// Words that each reader gets in his own language

const WORDS: Readonly<Record<string, (args: Args, words: Words) => void>> = {
  pvp: (_, words) => pvpLogText(words),
  keep: (_, words) => keepEventText(words),
  feud({ day, tag }, words) {
    if (tag === ARMY_TAG) words['foe'] = t('feud.botFoe');
    if (isNumber(day)) words['day'] = t(`feud.day.${day}`);
    else Object.assign(words, hoursText(fieldBattleWindow(Date.now())));
  },
  hunt({ times }, words) {
    // The server names them in the game's own time.
    const local = (_: string, h: string, m: string): string => dayTimeText(60 * Number(h) + Number(m), Date.now());
    if (typeof times === 'string') words['times'] = times.replace(/(\d\d):(\d\d)/g, local);
  },
  news({ mk }, words) {
    if (isNumber(mk)) words['mk'] = MECH_MARK_NAMES[mk] ?? `Mk ${mk}`;
  },
};

/** How a battle has ended: the same words for a field and for a hill, whose name stands before them. */
const ENDS = ['pvp.sys.won', 'pvp.sys.lost'];
/** The same after a battle that has paid nobody there, for an earlier one of the day had. */
const unpaid = (sys: string): string => sys.replace('.sys.', '.end.');

/** The line as markup; as plain text without `safe`. Empty for one that this version doesn't know. */
export function sysText({ sys = '', args = {} }: Pick<ChatMessage, 'sys' | 'args'>, safe = esc) {
  if (!isSysKey(sys)) return '';
  const words: Words = {};
  for (const [key, value] of Object.entries(args)) words[key] = isNumber(value) ? value : foeName(String(value ?? ''));
  WORDS[familyOf(sys)]?.(args, words);
  const hearth = HEARTH_KINDS.find((kind) => sys === `hearth.sys.${kind}`);
  if (hearth) words['n'] = percent(HEARTH_BONUS[hearth]);
  const { wb, big, nest } = args;
  if (isNumber(wb)) {
    const { icon, name } = mapBoss(wb);
    words['boss'] = `${icon} ${name}`;
  }
  if (isNumber(big)) words['big'] = fmtNum(big);
  if (sys === 'ally.sys.rally' && isNumber(nest)) {
    const rally = { by: safe(words['by'] ?? '?'), foe: nestName(nest), min: safe(words['min'] ?? '?'), n: NEST_LORDS };
    return t('nest.sys.rally', rally);
  }
  for (const [key, value] of Object.entries(words)) {
    if (typeof value === 'string') words[key] = safe(value);
    else if (value >= 1000) words[key] = fmtNum(value);
  }
  const text = t(args['unpaid'] ? unpaid(sys) : sys, words);
  return words['hill'] && ENDS.includes(sys) ? `🚩 ${words['hill']}: ${text}` : text;
}

// Places

export interface MapTarget {
  readonly city: number;
  readonly boss?: number;
  readonly nest?: number;
}

/** What a rally or a hunt is after. */
export function rallyTarget({ args = {} }: Pick<ChatMessage, 'args'>, war: WarState | null): MapTarget | null {
  const { nid, wb, to, id } = args;
  if (isNumber(nid)) return { city: 0, nest: nid };
  if (isNumber(wb)) return { city: 0, boss: wb };
  if (isNumber(to)) return { city: to };
  const rally = war?.rallies?.find((one) => one.id === id);
  if (!rally) return null;
  if (rally.nest !== undefined) return { city: 0, nest: rally.nest };
  return rally.boss !== undefined ? { city: 0, boss: rally.boss } : { city: rally.to };
}

const CALLS_FOR_HELP = ['ally.sys.incoming', 'ally.sys.rivalPlan', 'wb.sys.incoming'];

/** The ally's city that a line asks to reinforce, until the raid is there; 0 for none. */
export function helpTarget(
  { sys = '', args = {}, time }: Pick<ChatMessage, 'sys' | 'args' | 'time'>,
  { ally }: AllianceState,
  me: number,
  now: number,
): number {
  const { to, min } = args;
  if (!CALLS_FOR_HELP.includes(sys) || !isNumber(to) || to === me) return 0;
  const over = now > time + (isNumber(min) ? min : 0) * 60_000;
  return !over && ally?.members.some(({ id }) => id === to) ? to : 0;
}
