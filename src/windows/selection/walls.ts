/*
 * Gives the texts and buttons for walls under attack, as flags for the wall and for a horde at one
 * section. A flag is null when there is nothing to report, and its repair button is left out when
 * the rules forbid the repair. The gate text, the oil button and its waiting time are shared with
 * the wall panel, so both places say the same.
 */
import {
  EMBATTLED_PRICE,
  gateBroken,
  sectionHp,
  sectionMaxHp,
  sectionRepairCost,
  sectionRepairError,
  sectorOpen,
  wallHp,
  wallLevel,
  wallMaxHp,
  wallRepairCost,
  wallRepairError,
  wallUnderAttack,
} from '../../core/formulas/wall';
import { fmtNum, fmtPct, t, timesInWords } from '../../core/i18n';
import { isRealm } from '../../core/state/city';
import type { City } from '../../core/types/city';
import { OIL_SHARE, oilBlock, oilCost } from '../../game/defence/walltowers';
import type { Flag } from '../kit/flag';
import { textButton } from '../kit/kit';

/** What the city says of its walls while somebody storms them. */

const smallBtn = (act: string, label: string, title = '', v = '', off = false): string =>
  textButton('act', act, v, label, { cls: 'sm', title, dis: off });

const lookButton = (): string => smallBtn('wall', t('ui.common.go'));

export function gateText(city: City) {
  // The order decides: a broken gate is reported even if it was shut by hand, and shut by hand
  // comes before shut by the attack.
  if (gateBroken(city)) return t('wall.gate.broken');
  if (city.wall?.shut) return t('wall.gate.shutHand');
  return t(wallUnderAttack(city) ? 'wall.gate.shutAuto' : 'wall.gate.open');
}

/** Seconds until the cauldrons are hot again. */
export const oilWait = ({ cd, time }: City): number => Math.max(0, Math.ceil((cd.oil ?? 0) - time));

export function oilButton(city: City): string {
  const wait = oilWait(city);
  // The label shows the wait or the price, but only oilBlock decides whether the button is
  // disabled, and its reason then replaces the tooltip.
  const label =
    wait > 0 ? t('wall.btn.oilCd', { n: wait }) : t('wall.btn.oil', { cost: fmtNum(oilCost(isRealm(city))) });
  const block = oilBlock(city);
  const title = block ?? t('wall.btn.oilTitle', { pct: fmtPct(Math.round(100 * OIL_SHARE)) });
  return smallBtn('oil', label, title, '', block !== null);
}

/** The wall's flag: gates, strength, oil and repairs; nothing while nobody attacks it. `whose` names the city where that isn't clear. */
export function wallFlag(city: City, whose = ''): Flag | null {
  if (!wallUnderAttack(city)) return null;
  const pct = Math.round((100 * wallHp(city)) / wallMaxHp(wallLevel(city), isRealm(city)));
  const fix = wallRepairError(city)
    ? ''
    : smallBtn(
        'wallFix',
        `🔧 ${fmtNum(wallRepairCost(city))}`,
        t('wall.btn.fixTitle', { times: timesInWords(EMBATTLED_PRICE) }),
      );
  const text = whose + t('wall.banner', { gate: gateText(city), pct });
  return { look: 'wall', text, buttons: oilButton(city) + fix + lookButton() };
}

/** The flag of a horde of raging beasts at one section of the wall. */
export function hordeFlag(city: City): Flag | null {
  const horde = city.horde?.on;
  // Covers both a missing horde and one with no beasts left.
  if (!horde?.ids.length) return null;
  const { sec, ids } = horde;
  const gap = sectorOpen(city.wall, sec);
  const pct = Math.round((100 * sectionHp(city, sec)) / sectionMaxHp(wallLevel(city)));
  const text = gap
    ? t('def.horde.bannerGap', { n: ids.length })
    : t('def.horde.banner', { n: ids.length, sec: sec + 1, pct });
  // The button carries the section as it is stored, counted from 0, while the text above shows sec
  // + 1. Mixing them up would repair the neighbouring section.
  const fix = sectionRepairError(city, sec)
    ? ''
    : smallBtn(
        'secFix',
        t('def.sec.fix', { cost: fmtNum(sectionRepairCost(city, sec)) }),
        t('def.sec.fixTitle', { times: timesInWords(EMBATTLED_PRICE) }),
        String(sec),
      );
  return { look: 'wall', text, buttons: fix + lookButton() };
}
