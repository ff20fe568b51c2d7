import './testpage';
import { afterEach, beforeAll, expect, test, vi } from 'vitest';
import { HOUR_MS } from '../../core/spans';
import type { OfflineReport } from '../../core/types/report';
import { reportGains } from '../../game/goals/daily';
import { packOrder } from '../../game/orders/commands';
import { comeHome } from '../../windows/dialogs/offline';
import { onSys } from './serverresults';
import { begin, realm, root, shell, ui } from './testpage';

beforeAll(() => void vi.useFakeTimers({ toFake: ['Date', 'performance'] }));
afterEach(() => void vi.unstubAllGlobals());

const loot = { gold: 77_000, goods: {}, mats: {} };
const battle = { k: 'hill', won: false, foe: 'Fox', hl: 1, hurt: [], until: 0, mins: 20, fame: 5, ttl: [], win: [] };

test.each([
  ['the prize of a battle', 1, '_pvpRes', packOrder('_pvpRes', { result: battle } as never)],
  ['a raid’s loot', 0, '_raidBack', packOrder('_raidBack', { trip: 4, loot, fame: 0, foe: 'Kara' } as never)],
  ['a raid’s loot in the New Realm', 1, '_raidBack', packOrder('_raidBack', { trip: 4, loot, fame: 0 } as never)],
  ['the price of moves', 1, '_raidRep', packOrder('_raidRep', { trip: 4, won: true, moves: ['horn'] } as never)],
] as const)(
  'a page that has slept counts in its report, once, what the server orders when it wakes: %s',
  async (_, w, c, a) => {
    begin();
    class Line {
      static OPEN = 1;
      readyState = 1;
      send(): void {}
      close(): void {}
    }
    vi.stubGlobal('WebSocket', Line);
    vi.stubGlobal('location', { href: 'http://localhost/', protocol: 'http:', host: 'localhost' });
    const { session } = shell;
    session.onOffline = (report) => comeHome(ui, report);
    session.onSys = (...order) => onSys(shell, ...order);
    for (const city of [root, realm]) {
      city.treasury = 500_000;
      city.incomeHist = [{ ...city.income, tax: 1000 }];
    }
    const had = [root.treasury, realm.treasury];
    const says = async (message: object): Promise<void> => {
      session.ws?.onmessage?.({ data: JSON.stringify(message) } as MessageEvent);
      for (let turn = 0; turn < 5; turn++) await Promise.resolve();
    };
    const told = (): OfflineReport | undefined => ui.desk.list.find(({ rank }) => rank === 'home')?.report;

    session.at = Date.now() - HOUR_MS;
    session.open();
    await says({ t: 'live', now: Date.now() });
    const earned = told() && reportGains(told() as OfflineReport);
    const before = [root.treasury, realm.treasury];
    await says({ t: 'ev', e: { n: 1, w, c, a: JSON.parse(JSON.stringify(a)) } });
    session.close();

    const now = [root.treasury, realm.treasury];
    expect(now).not.toEqual(before);
    expect(told()?.cities.map(({ treasury }) => treasury)).toEqual(now.map((gold, i) => gold - (had[i] ?? 0)));
    // Only what the cities have earned by themselves can be doubled.
    expect(reportGains(told() as OfflineReport)).toEqual(earned);
  },
);
