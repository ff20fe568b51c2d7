import { lordPicture } from '../../art/pictures/lord';
import { esc } from '../../core/esc';
import { fmtNum, type TextParams, t } from '../../core/i18n';
import { DAY_S } from '../../core/spans';
import {
  WONDER_DAYS,
  WONDER_MAX,
  WONDERS,
  wonderCost,
  wonderDesc,
  wonderLevel,
  wonderName,
  wondersOpen,
  wonderTotalDays,
} from '../../core/tables/wonders';
import type { City } from '../../core/types/city';
import { awayEarnings } from '../../game/step/away';
import { WONDER_HALL } from '../../game/town/wonder';
import type { WonderBoard } from '../../net/records/ranks';
import { cxCard, cxDesc, cxPodium, cxRankLine } from '../kit/kit';

/** The great works of a lord, and who has built most. */

/** The server's answer, checked before it is drawn. */
export const isWonderBoard = (answer: unknown): answer is WonderBoard =>
  typeof answer === 'object' && answer !== null && 'top' in answer && Array.isArray(answer.top);

const TOP_SCORE = WONDERS.length * WONDER_DAYS.reduce((sum, days) => sum + days, 0);
const SHOWN = 10;

const hint = (key: string, params?: TextParams): string => `<p class="muted">${t(key, params)}</p>`;
const stageStars = (stage: number): string => '★'.repeat(stage) + '☆'.repeat(WONDER_MAX - stage);

/** What a night brings grows with the city: farther ahead nobody can tell. */
const DAYS_AHEAD = 10;
/** When the gold will be there, by what a night brings: a day of income is more than a day leaves in the treasury. */
function goldDue(city: City, cost: number): string {
  const { gold, cap } = awayEarnings(city);
  const days = Math.ceil(((cost - city.treasury) * cap) / (DAY_S * Math.max(1, gold)));
  return days > 0 && days <= DAYS_AHEAD ? ` <small>${t('lv.ui.due', { n: days })}</small>` : '';
}

/** `sp` without a server, `busy` until it answers, `err` when it can't be reached. */
export function wonderRankHtml(board: WonderBoard | 'sp' | 'busy' | 'err'): string {
  if (board === 'sp') return hint('lv.ui.rankMp');
  if (board === 'busy') return hint('lv.ui.rankBusy');
  if (board === 'err') return hint('net.err.net');
  if (board.top.length === 0) return hint('lv.ui.rankEmpty');
  const { me, top } = board;
  const rows = top
    .slice(0, SHOWN)
    .map(({ name, tag, score, face }, i) =>
      cxRankLine(i, esc(name), tag ? `[${esc(tag)}]` : '', fmtNum(score), me?.rank === i + 1, '', (sign) =>
        lordPicture(face, sign),
      ),
    );
  if (me && me.rank > SHOWN) rows.push(cxRankLine(me.rank - 1, t('lv.ui.rankMe'), '', fmtNum(me.score), true));
  return cxPodium(rows);
}

/** The home city owns the wonders; the shown city pays. Those of an earlier Age stand before a new city may build any. */
export function wondersHtml(lord: City, city: City, board: WonderBoard | 'sp' | 'busy' | 'err' | null = null): string {
  const total = wonderTotalDays(lord.wonders);
  const closed = wondersOpen(lord) ? '' : hint('lv.ui.locked', { n: WONDER_HALL });
  if (closed && total === 0) return closed;
  const score = t('lv.ui.score', { n: total, max: TOP_SCORE });
  const rank = `<button class="btn sm" data-act="wrank">🏆 ${t('lv.ui.rank')}</button>`;
  const cards = WONDERS.map(({ id, icon }) => {
    const stage = wonderLevel(lord, id);
    const full = stage >= WONDER_MAX;
    const cost = wonderCost(lord, id);
    const now = !full && stage > 0 ? ` <small>${t('lv.ui.now', { v: wonderDesc(id, stage) })}</small>` : '';
    const due = full || closed ? '' : goldDue(city, cost);
    const days = !due && t('lv.ui.days', { n: WONDER_DAYS[stage] ?? 0 });
    const price = closed ? '' : [`💰${fmtNum(cost)}`, days].filter(Boolean).join(' · ');
    return cxCard('wonder', id, icon, wonderName(id), wonderDesc(id, full ? stage : stage + 1) + now + due, {
      sub: `<span class="goldc">${stageStars(stage)}</span>`,
      tag: full ? t('lv.ui.full') : price,
      dis: full || (closed && t('lv.w.err.hall', { n: WONDER_HALL })) || city.treasury < cost,
      title: wonderName(id),
    });
  });
  return `${closed}${cxDesc(t('lv.ui.hint'))}<div class="acts lvw-top"><b>${score}</b>${rank}</div>${board ? wonderRankHtml(board) : ''}<div class="cxcg">${cards.join('')}</div>`;
}
