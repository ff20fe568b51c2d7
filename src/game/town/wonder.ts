/*
 * Works out whether a wonder can be raised, takes its price from one city and records the new
 * stage on another. Every check comes before the first change, so a refusal leaves both untouched.
 */
import { payGold } from '../../core/formulas/income';
import { t } from '../../core/i18n';
import { said } from '../../core/said';
import { line, pushLog } from '../../core/state/log';
import {
  holdWonderPrice,
  isWonderId,
  WONDER_BY_ID,
  WONDER_MAX,
  wonderCost,
  wonderDescWords,
  wonderLevel,
  wondersOpen,
} from '../../core/tables/wonders';
import type { City } from '../../core/types/city';

export const WONDER_HALL = 10;

/** Raises a wonder of the home city by one stage; either city may pay for it. */
export function buildWonder(root: City, city: City, id: string): string | null {
  // A returned text is the refusal, null means success. Stage and price come from `root`, while
  // gold and log entry belong to `city`.
  if (!isWonderId(id)) return t('net.cmd.bad');
  if (!wondersOpen(root)) return t('lv.w.err.hall', { n: WONDER_HALL });
  const stage = wonderLevel(root, id) + 1;
  if (stage > WONDER_MAX) return t('lv.w.err.max');
  const cost = wonderCost(root, id);
  if (cost > city.treasury) return t('game.err.noGold');
  payGold(city, cost);
  root.wonders = { ...root.wonders, [id]: stage };
  holdWonderPrice(root);
  const icon = WONDER_BY_ID[id]?.icon ?? '';
  pushLog(
    city,
    line('lv.w.log', { icon, name: said(`lv.w.${id}.name`), n: stage, desc: wonderDescWords(id, stage) }),
    'build',
  );
  return null;
}
