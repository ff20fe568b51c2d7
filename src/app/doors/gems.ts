import { call } from '../../net/api';
import type { Behind } from '../../windows/doors';
import { GemWindow } from '../../windows/gems/window';
import { ownMarch } from '../../windows/war/war';
import { closeWindows } from '../../windows/window';
import type { Shell } from '../context';

/** The gem shop, and the question that every panel asks before gems are spent. */
export function gemShop({ session, ui, root, watchId }: Shell): Behind<'gems'> | undefined {
  if (watchId !== null) return;
  const shop = new GemWindow({
    info: () => session.news.last.gems ?? null,
    home: () => root,
    now: () => session.serverNow(),
    toast: (text, kind) => ui.toast(text, kind),
    async refresh() {
      const answer = await call('gemInfo');
      if (answer.err === undefined) session.news.take({ t: 'gems', g: answer });
    },
    buy: (item, options) => call('gemSpend', { item, ...options }),
    march(key) {
      const { war } = session.news.last;
      const own = war?.marches.map((march) => ownMarch(march, war.me)) ?? [];
      return own.find((march) => march?.key === key) ?? null;
    },
    async hurry(key, how, cost) {
      const answer = await call('gemHurry', { key, how, cost });
      if (!answer.err) ui.track('hurry', { how, key: key[0] });
      return answer;
    },
  });
  session.listen('gems', () => {
    shop.onInfo();
    ui.dirty = true;
  });
  return {
    open() {
      closeWindows();
      shop.open();
    },
    n: () => shop.n(),
    left: (item) => shop.left(item),
    bag: () => session.news.last.gems?.bag ?? {},
    hurry: (march) => shop.askHurry(march),
    used() {
      shop.used++;
    },
    ask(item, arg, price) {
      // A build stands in the city on screen; a stone has its look only in the New Realm.
      const w = item === 'finish' ? ui.w : item === 'kkLook' ? 1 : 0;
      shop.ask(item, w, arg, price);
    },
  };
}
