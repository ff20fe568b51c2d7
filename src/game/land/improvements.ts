import { payGold, priceIncome, roundPrice } from '../../core/formulas/income';
import { t } from '../../core/i18n';
import {
  IMPROVEMENT_BY_ID,
  IMPROVEMENTS,
  improvementFit,
  improvementSlots,
  improvementSlotsNextHall,
  isImprovementId,
  siteTile,
} from '../../core/map/hexres';
import { clamp } from '../../core/math';
import { said } from '../../core/said';
import { hallLevel } from '../../core/state/city';
import { line, pushLog } from '../../core/state/log';
import { buildingCost } from '../../core/tables/buildings';
import type { City } from '../../core/types/city';

/** Markets, mines and harbours on the home city's own land. */

type Improvement = NonNullable<City['tes']>[number];

const MAX_LEVEL = 3;
/** Minutes of income that each level costs, and the least share of a castle's price. */
const MINUTES = [30, 90, 240] as const;
const CASTLE_SHARE = [0.2, 0.5, 1] as const;

const improvementAt = (root: City, hex: number): Improvement | undefined => root.tes?.find(({ i }) => i === hex);

/** Minutes of income that a level costs, and the gold that it costs at least. */
export function improvementTerms(root: City, level: number): readonly [minutes: number, least: number] {
  const k = clamp(level, 1, MAX_LEVEL) - 1;
  const castle = buildingCost('townhall', Math.max(1, hallLevel(root)));
  return [MINUTES[k] ?? 0, Math.round((CASTLE_SHARE[k] ?? 0) * castle)];
}

export function improvementCost(root: City, level: number): number {
  const [minutes, least] = improvementTerms(root, level);
  return Math.max(roundPrice(minutes * priceIncome(root)), least);
}

/** Half of what it cost, or of what it would cost today when that is less. */
export function improvementRefund(root: City, { lv, g }: Improvement): number {
  let worth = 0;
  for (let level = 1; level <= lv; level++) worth += improvementCost(root, level);
  return Math.floor(Math.min(g, worth) / 2);
}

/** Why an improvement can't be built or raised on a hex, gold aside. */
function improvementCheck(root: City, hex: number, kind: string): string | null {
  const row = isImprovementId(kind) ? IMPROVEMENT_BY_ID[kind] : undefined;
  if (!row || !Number.isInteger(hex) || hex < 0) return t('net.cmd.bad');
  const { terr } = root;
  if (!terr) return t('world.tes.err.noTerr');
  if (hex === 0) return t('world.tes.err.center');
  if (terr.con?.includes(hex)) return t('world.tes.err.con');
  if (!terr.own.includes(hex)) return t('world.tes.err.own');
  if (terr.won?.includes(hex)) return t('world.tes.claim');
  const tile = siteTile(terr, hex);
  if (!tile || improvementFit(row, tile.cls, tile.coast) === null) {
    return t(row.coast ? 'world.tes.err.coast' : 'world.tes.err.land');
  }
  const standing = improvementAt(root, hex);
  if (standing) {
    if (standing.id !== kind) return t('world.tes.err.taken');
    return standing.lv >= MAX_LEVEL ? t('world.tes.err.max') : null;
  }
  const n = improvementSlots(hallLevel(root));
  if ((root.tes?.length ?? 0) < n) return null;
  const h = improvementSlotsNextHall(hallLevel(root));
  return h ? t('world.tes.err.slotsNext', { n, h }) : t('world.tes.err.slots', { n });
}

const titleOf = (id: string) => ({ icon: IMPROVEMENT_BY_ID[id]?.icon ?? '', name: said(`world.tes.n.${id}`) });

/** Whether anything new could stand on that hex. */
export const hexFree = (root: City, hex: number): boolean =>
  !improvementAt(root, hex) && IMPROVEMENTS.some(({ id }) => improvementCheck(root, hex, id) === null);

/** Free land on which such an improvement yields all that it can. */
export const goodHex = (root: City, kind: string): number | undefined =>
  root.terr?.own.find((hex) => {
    const [row, tile] = [IMPROVEMENT_BY_ID[kind], siteTile(root.terr, hex)];
    const fits = row && tile && improvementFit(row, tile.cls, tile.coast) === 1;
    return fits && !improvementAt(root, hex) && improvementCheck(root, hex, kind) === null;
  });

/** Whether anything new could stand somewhere on the city's land. */
export function landFree(root: City): boolean {
  if (!root.terr || (root.tes?.length ?? 0) >= improvementSlots(hallLevel(root))) return false;
  return root.terr.own.some((hex) => hexFree(root, hex));
}

export function buildImprovement(root: City, hex: number, kind: string): string | null {
  const block = improvementCheck(root, hex, kind);
  if (block !== null) return block;
  const standing = improvementAt(root, hex);
  const lv = (standing?.lv ?? 0) + 1;
  const price = improvementCost(root, lv);
  if (root.treasury < price) return t('game.err.noGold');
  payGold(root, price);
  root.tes ??= [];
  if (standing) Object.assign(standing, { lv, g: standing.g + price });
  else root.tes.push({ i: hex, id: kind, lv, g: price });
  pushLog(root, line(lv > 1 ? 'world.tes.log.up' : 'world.tes.log.build', { ...titleOf(kind), lv }), 'build');
  return null;
}

export function removeImprovement(root: City, hex: number): string | null {
  const standing = improvementAt(root, hex);
  if (!standing) return t('world.tes.err.none');
  const gold = improvementRefund(root, standing);
  root.treasury += gold;
  root.tes = root.tes?.filter((one) => one !== standing);
  if (!root.tes?.length) delete root.tes;
  pushLog(root, line('world.tes.log.raze', { ...titleOf(standing.id), gold }), 'build');
  return null;
}

/** A city that has to go elsewhere gets back all that it has paid for what it leaves behind. */
export function leaveLand(root: City): void {
  if (!root.tes) return;
  const gold = root.tes.reduce((sum, { g }) => sum + g, 0);
  delete root.tes;
  root.treasury += gold;
  pushLog(root, line('world.tes.log.left', { gold }), 'build');
}
