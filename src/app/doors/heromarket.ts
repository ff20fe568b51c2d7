import { hasBed } from '../../game/heroes/transfer';
import { housingFullText } from '../../game/town/inn';
import { call, callOp } from '../../net/api';
import type { Behind } from '../../windows/doors';
import { TransferMarketWindow } from '../../windows/social/market';
import { closeWindows } from '../../windows/window';
import type { Shell } from '../context';

/** The market where heroes look for another lord. */
export function heroMarket({ session, ui, root, watchId }: Shell): Behind<'xfer'> | undefined {
  if (watchId !== null) return;
  const cities = () => (root.realm ? [root, root.realm] : [root]);
  const window = new TransferMarketWindow({
    now: () => session.serverNow(),
    toast: (text, kind) => ui.toast(text, kind),
    async info() {
      const answer = await call('xferInfo');
      return answer.err === undefined ? answer : null;
    },
    op: (op, args) => callOp('xferOp', op, args),
    gold: () => [root.treasury, root.realm?.treasury ?? null],
    full(w) {
      const city = cities()[w];
      return city && !hasBed(city) ? housingFullText(city) : '';
    },
    hero: (w, id) => cities()[w]?.heroes.find((hero) => hero.id === id),
    waiting: () => cities().reduce((n, { heroes }) => n + heroes.filter(({ sale }) => sale?.o && !sale.go).length, 0),
  });
  return {
    open() {
      closeWindows();
      window.open();
    },
    dot: () => window.dot(),
  };
}
