import { isHuntBoss } from '../../core/calendar';
import { esc } from '../../core/esc';
import { TITLE_BY_ID } from '../../core/formulas/collection';
import { fmtNum, t } from '../../core/i18n';
import { percent } from '../../core/math';
import { said, spoken, type Words } from '../../core/said';
import { HOUR_MS, MINUTE_MS } from '../../core/spans';
import type { LogLine } from '../../core/state/log';
import { isAllianceBossTier, mapBossModel } from '../../core/tables/mapboss';
import { stakeTierIcon } from '../../core/tables/tuning';
import { keepDateText } from '../../core/timefmt';
import type { City } from '../../core/types/city';
import { PRIZED_SIEGERS } from '../../game/online/gems';
import {
  BANNER_COLORS,
  GLADIATOR_WINS,
  hillBonus,
  PVP_LEAGUES,
  PVP_TACTIC_ICONS,
  type PvpTactic,
  type PvpTitle,
} from '../../game/online/pvp';
import { MOVE_SLOT_HALLS, SPOILS } from '../../game/online/war';
import type { LeftTab } from '../uitypes';
import { refusalText } from './refusals';

/** Short names and marks that several windows share. */

/** The tabs of the management window, in their order. */
export const LEFT_TABS: Readonly<Record<LeftTab, string>> = {
  manage: 'ui.tab.manage',
  heroes: 'ui.tab.heroes',
  missions: 'mission.ui.tab',
  arena: 'ui.tab.arena',
  log: 'ui.tab.log',
};

/** Whatever speaks of one of a lord's cities begins with its name while he looks at the other: 1 is that of the New Realm. */
export const cityMark = ({ world = 0 }: Pick<City, 'world'>, w: number): string =>
  w === world ? '' : `${t(w === 1 ? 'ui.top.toRealm' : 'ui.top.toOldCity')}: `;
/** The name of either of his cities, for a place from which he sees none of them; `home` is the old one. */
export const cityNamed = ({ realm }: Pick<City, 'realm'>, w: number): string =>
  realm ? cityMark({ world: w === 1 ? 0 : 1 }, w) : `${t('ui.top.ownCity')}: `;

/** A price in minutes of the usual income, and how much that is: the top of the page counts the last few, less upkeep. */
export const inMinutes = (price: number, minutes: number, told: number | string = minutes) =>
  t('ui.common.income', { n: told, gold: fmtNum(price / minutes) });

/**
 * Beside a price that follows the city's income: else a lord who looks twice thinks that his doubts have made it dearer.
 * Nothing as long as the least price holds. `told` are the minutes of several prices that stand there.
 */
export const incomeNote = (price: number, minutes: number, least = 0, told?: string): string =>
  price > least ? `<small class="muted">${inMinutes(price, minutes, told)}</small>` : '';

/** Beside a price that the old city pays: a lord of two may have the other one's gold before him. */
export const oldCityPays = ({ realm, treasury }: Pick<City, 'realm' | 'treasury'>): string =>
  realm ? t('ui.common.oldPays', { gold: fmtNum(treasury) }) : '';

export const raidPartLabel = (part: string) => t(`war.part.${part}`);
/** How long a looted city's banner hangs on the winner's wall. */
export const spoilsRules = () => t('rev.wallT', { n: SPOILS.most, h: SPOILS.ms / HOUR_MS });
/** From which castles on a lord has moves in battle. */
export function movesLocked() {
  const [a, b, c] = MOVE_SLOT_HALLS;
  return t('war.mv.locked', { a, b, c });
}
export const hillName = (id: number) => t(`pvp.hill.${id}`);
/** What a hill brings the members of the alliance that holds it. */
export const hillGain = (tier: number) => t('pvp.h.gain', { bonus: t('pvp.h.bonus', { n: percent(hillBonus(tier)) }) });

/** When a lost hill can be taken back; nothing once it can be. */
export const regainWords = (regain = 0, now: number): Words | null =>
  regain > now ? said('pvp.h.regain', { when: keepDateText(MINUTE_MS * Math.ceil(regain / MINUTE_MS)) }) : null;
/** The same after the line of a city's log that tells of the loss. */
export function regainText({ p }: LogLine, now: number): string {
  const regain = regainWords(Number(p?.['regain'] ?? 0), now);
  return regain ? ` ${spoken(regain)}` : '';
}

export const pvpTacticLabel = (tactic: PvpTactic): string => `${PVP_TACTIC_ICONS[tactic]} ${t(`pvp.tac.${tactic}`)}`;

/** What has earned a hero that title. */
export const pvpTitleText = (title: PvpTitle) =>
  t(`pvp.titleDesc.${title}`, { n: GLADIATOR_WINS, siegers: PRIZED_SIEGERS });

/** What a fight has changed in a lord's rating. */
export const ratingText = (d: number) => t('pvp.rep.d', { d: `${d > 0 ? '+' : d < 0 ? '−' : ''}${Math.abs(d)}` });

export const leagueOf = (index = 0): (typeof PVP_LEAGUES)[number] => PVP_LEAGUES[index] ?? PVP_LEAGUES[0];
export function leagueLabel(index: number): string {
  const { icon, id } = leagueOf(index);
  return `${icon} ${t(`pvp.lg.${id}`)}`;
}

/** Colour of an alliance's banner; one that has chosen none gets one by its number. */
export const allyBannerColor = (banner: number, ally: number): string =>
  BANNER_COLORS[banner] || (BANNER_COLORS[1 + (ally % (BANNER_COLORS.length - 1))] as string);

/** How strong a boss of the map is; the boar of a hunt has no such word. */
export function bossTierLabel(tier: number) {
  if (isHuntBoss(tier)) return '';
  return t(`wb.tier.${isAllianceBossTier(tier) ? mapBossModel(tier) : tier}`);
}

/** The title beside a city's name; nothing for one that doesn't exist. */
export const titleName = (id: string): string => {
  const icon = TITLE_BY_ID[id]?.icon;
  return icon ? `${icon} ${t(`col.title.${id}`)}` : '';
};

/** The sign of a lord's stake; nothing without one. */
export function stakeBadge(tier = 0): string {
  const icon = stakeTierIcon(tier);
  return icon ? `<span class="gsb" title="${esc(t(`tok.st.${tier}`))}">${icon}</span>` : '';
}

// Refusals of the server

export const warErrText = (code: string) => refusalText('war', code);
export const caravanErrText = (code: string) => refusalText('caravan', code);
export const pvpErrorText = (code: string) => refusalText('pvp', code);

/** Why something between friends came to nothing. */
export const friendsErrText = (code: string) => refusalText('friends', code);

/** From this part of his gold on a loss is more to its lord than a line. */
const FELT = 0.02;
export const hurts = ({ treasury }: Pick<City, 'treasury'>, lost: number): boolean => lost >= FELT * (treasury + lost);
