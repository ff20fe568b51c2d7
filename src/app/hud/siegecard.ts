import { fmtNum, t } from '../../core/i18n';
import { fmtClock } from '../../core/timefmt';
import { lordCalls } from '../../game/defence/muster';
import type { Scene } from '../../game/news/turns';
import { moveFee, movesAgainst } from '../../game/online/war';
import { alliesText, helpersOf, siegeCardHtml } from '../../windows/selection/siegecard';
import type { GameUi } from '../gameui';
import { riskOf } from './dangerline';
import { setBar, setText } from './eventcard';
import { onPhone } from './places';
import { raidCall } from './raiders';
import { callEnds } from './raidodds';
import { shieldButton } from './shield';

const HOT_MS = 30_000;

export class SiegeCard {
  sgKey = '';
  /** Raids whose card is folded, by the player or for want of room. */
  readonly sgShut = new Set<string>();
  /** The last one whose card has come. */
  sgMet = '';
}

/**
 * A phone has no room for all the orders: they come folded, unless he has just had them before him on its flag, or those for the raid
 * before it in the same place.
 */
function meet({ siegeCard, dangers: { picked } }: GameUi, id: string): void {
  const { sgKey, sgMet, sgShut } = siegeCard;
  if (sgMet === id) return;
  siegeCard.sgMet = id;
  const had = sgKey !== '' && !sgShut.has(sgMet);
  if (onPhone() && !had && !(picked.open && picked.k === `in${id}`)) sgShut.add(id);
}

/** The orders for the defence lie open. */
export const showsOrders = ({ siege, siegeCard }: GameUi): boolean =>
  siege !== null && siege.left > 0 && siegeCard.sgKey !== '' && !siegeCard.sgShut.has(siege.id);

/** The raid on its way to the city: rebuilt at a change of stage, its clock and bar every time. Elsewhere its flag tells of it. */
export function renderSiegeCard(ui: GameUi, place: Scene['place']): void {
  const { siegeCard } = ui;
  const { siege, war } = ui;
  if (!siege || !war || ui.watching !== null || place !== 'city') {
    if (siegeCard.sgKey) ui.set(ui.sgSlot, '');
    siegeCard.sgKey = '';
    return;
  }
  const still = siegeCard.sgMet === siege.id;
  meet(ui, siege.id);
  const open = siege.left > 0 && !siegeCard.sgShut.has(siege.id);
  const now = ui.serverNow();
  const mustered = lordCalls(ui.home, Math.max(0, callEnds(war, siege.arrive, now) - now) / 1000);
  const { tac, mv } = war;
  const gold = moveFee(ui.home);
  const { carded } = ui.dangers;
  const known = ui.dangers.odds.get(siege.id);
  const shield = carded ? shieldButton(ui, now, carded.saves ?? 0) : '';
  const call = open ? raidCall(ui, war, siege.arrive, known, `${t('war.sg.mustered')} ✕`) : '';
  // He holds without it, or is beaten all the same.
  const vain = known && (known.odds === 0 || known.call.odds[1] === 2);
  const helps = siege.left > 0 && !mustered && !vain;
  const { sides: who = '', fall = '' } = carded ?? {};
  const sides = who && who + (fall && `<small>${fall}</small>`);
  const allies = !sides && helpersOf(war).length > 0 ? alliesText(war, siege.arrive, now) : '';
  const key = [
    siege.id,
    open,
    siege.left > 0,
    mustered,
    siege.dtac,
    mv?.slots,
    (mv && movesAgainst(siege.key, mv.def, mv.once)?.join()) ?? 'auto',
    fmtNum(gold),
    tac?.def,
    shield,
    call,
    sides,
    allies,
    helps,
  ].join('|');
  if (key !== siegeCard.sgKey) {
    siegeCard.sgKey = key;
    ui.set(
      ui.sgSlot,
      siegeCardHtml(siege, war, { open, helps, sides, allies, call, shield, still, look: ui.s === ui.home, gold }),
    );
  }
  const card = ui.sgSlot.firstElementChild;
  if (!card) return;
  card.classList.toggle('sghot', siege.left > 0 && siege.left < HOT_MS);
  const risk = carded ? riskOf(carded) : '';
  setText(card.querySelector('.risk'), risk && `\u00a0· ${risk}`);
  setText(card.querySelector('.t'), siege.left > 0 ? fmtClock(siege.left / 1000) : '⚔️');
  setBar(card, 1 - siege.p);
}
