/*
 * Builds the page of towers, traps and workshop. For each entry the code first settles what stands
 * in the way, if anything, and offers an upgrade just where nothing does. The levels of the court
 * and the workshop decide most of this, and the treasury is handed to the upgrade keys along with
 * the price.
 */
import { capital, hoursInWords, inWords, t } from '../../../core/i18n';
import { buildingName } from '../../../core/tables/buildings';
import {
  COURT_MAX_LV,
  COURT_TOWER_KINDS,
  COURT_TRAP_KINDS,
  COURT_TRAPS,
  courtAllowance,
  ENGINE_KINDS,
  engineFigures,
  TRAP_SCOUTS,
  towerFigures,
  trapFigures,
  trapOpen,
} from '../../../core/tables/courtgrid';
import { fmtLeft } from '../../../core/timefmt';
import type { City } from '../../../core/types/city';
import type { Court } from '../../../core/types/court';
import {
  courtTowerKinds,
  courtTowerLevel,
  courtTowerPrice,
  ENGINE_REPAIR_MS,
  engineUnderRepair,
  TOWER_UNLOCK_BUILDING,
  WORKSHOP_MAX,
  WORKSHOP_PRICE,
  WORKSHOP_STONE,
  workshopCap,
  workshopSlots,
} from '../../../game/court/court';
import { cxDesc, cxHead, cxLines } from '../../../windows/kit/kit';
import type { CourtDesigner } from './designer';
import { kindName } from './edit';
import { ENGINE_ICONS } from './icons';
import { dimLine, engineName, kindPicture, levelText, para, row, upgradeKey } from './pieces';

/** What the court's towers can do, what traps there are, and the workshop that builds engines against others. */

function towerRows(city: City, court: Court): string[] {
  const known = courtTowerKinds(city);
  return COURT_TOWER_KINDS.map((kind) => {
    const lv = courtTowerLevel(court, kind);
    const locked = !known.includes(kind);
    const building = TOWER_UNLOCK_BUILDING[kind];
    // The first obstacle wins: a kind still locked, then a tower that has reached the court's
    // level. A level 4 tower in a level 4 court shows either the highest level or the court's
    // limit, depending on COURT_MAX_LV.
    const right = locked
      ? `🔒 ${t('kk.ui.unlock', { b: building ? buildingName(building, true) : '' })}`
      : lv >= court.lv
        ? t(lv >= COURT_MAX_LV ? 'kk.ui.maxLv' : 'kk.err.tcap')
        : '';
    // An empty obstacle is what permits the upgrade. Price and label are those of the next level,
    // so a tower of level 3 shows 4.
    const up = right ? '' : upgradeKey('tup', kind, `⬆ ${lv + 1}`, courtTowerPrice(kind, lv + 1), city.treasury);
    const note = `${t(`kk.td.${kind}`, towerFigures(kind))}${right && `<br><em>${right}</em>`}`;
    return dimLine(locked, kindPicture(kind, lv), `${kindName(kind)} · ${levelText(lv)}`, note, up);
  });
}

function trapRows({ lv }: Court): string[] {
  return COURT_TRAP_KINDS.map((kind) => {
    const early = !trapOpen(kind, lv);
    const right = early ? t('kk.ui.trapAt', { n: COURT_TRAPS[kind].lv }) : '';
    return dimLine(early, kindPicture(kind, lv), kindName(kind), t(`kk.trd.${kind}`, trapFigures(kind)), right);
  });
}

/**
 * Gives one line in each case: finished, court too low for any workshop, court too low for the
 * next step, or the key to build.
 */
function workshopStep(city: City, { lv, ws = 0 }: Court): string {
  if (ws >= WORKSHOP_MAX) return para(t('kk.ui.maxLv'));
  if (lv < WORKSHOP_STONE) return para(`🔒 ${t('kk.err.wsAt', { n: WORKSHOP_STONE })}`);
  // The level named is ws + 2, for example 4 at ws = 2, and has to be kept in step with
  // workshopCap.
  if (ws >= workshopCap(lv)) return para(`🔒 ${t('kk.err.wsCap', { n: ws + 2 })}`);
  const label = ws === 0 ? `🔨 ${t('kk.ws.build')}` : `⬆ ${levelText(ws + 1)}`;
  return row(upgradeKey('wsup', '', label, WORKSHOP_PRICE[ws + 1] ?? 0, city.treasury));
}

function workshopHtml(city: City, court: Court, now: number): string {
  const { ws = 0, fix } = court;
  const engines = ENGINE_KINDS.map((kind, i) => {
    const state = engineUnderRepair(court, kind, now)
      ? `<span class="warn">🛠 ${fmtLeft((fix?.[kind] ?? 0) - now)}</span>`
      : '✓';
    // Engines open in the order of ENGINE_KINDS, one per workshop level. With ws = 2 the first two
    // show their state and the third shows a lock with level 3, so reordering the table changes
    // what is unlocked.
    const right = i < ws ? state : `🔒 ${levelText(i + 1)}`;
    return dimLine(i >= ws, ENGINE_ICONS[kind], engineName(kind), t(`kk.ed.${kind}`, engineFigures()), right);
  });
  const slots = ws ? para(t('kk.ws.slots', { n: workshopSlots(ws) })) : '';
  return `${cxHead(`🛠 ${t('kk.ws.title')}`, ws ? levelText(ws) : '')}${cxDesc(t('kk.ws.hint', { time: hoursInWords(ENGINE_REPAIR_MS) }))}${workshopStep(city, court)}${slots}${cxLines(engines)}`;
}

export function towersHtml({ host }: CourtDesigner, city: City, court: Court): string {
  const { lv } = court;
  const limits = para(t('kk.ui.limits', { lv, ...courtAllowance(lv) }));
  return `${cxDesc(t('kk.ui.towersHint'))}${cxLines(towerRows(city, court))}${cxHead(capital(kindName('trap')))}${cxDesc(capital(t('kk.ui.traps', { n: inWords(TRAP_SCOUTS.length) })))}${cxLines(trapRows(court))}${limits}${workshopHtml(city, court, host.now())}`;
}
