import { SCOUT_TIME_FACTOR, SCOUT_VIEW_LEVEL } from '../../../src/rules/assist';
import { fieldPower } from '../../../src/rules/field/resolve';
import { raidDefence } from '../../../src/rules/raiddefence';
import type { Operation, Operations } from '../../http';
import type { Play } from '../play';
import type { World } from '../world';
import type { WarLords } from './lords';
import type { WarReports } from './reports';
import { cityOf } from './rivals';
import { roadMs } from './road';

/** Scouts on the road, and what they have seen. */

/** Nobody scouts the same city again so soon. */
const PAUSE_MS = 600_000;
const PRICE = { minutes: 5, least: 200 } as const;

interface Scout {
  readonly id: number;
  readonly account: number;
  readonly to: number;
  readonly toName: string;
  readonly depart: number;
  readonly arrive: number;
  readonly lv: number;
}

interface Camp {
  readonly play: Play;
  readonly world: World;
  readonly lords: WarLords;
  readonly reports: WarReports;
  tellLord(...accounts: number[]): void;
}

export interface Scouts extends Operations<'sendScout'> {
  of(account: number): Scout[];
  tick(now: number): void;
}

export function openScouts({ play, world, lords, reports, tellLord }: Camp): Scouts {
  const scouts = new Map<number, Scout>();
  const scouted = new Map<string, number>();
  let last = 0;

  const sendScout: Operation<'sendScout'> = (who, { to }) => {
    if (!who) return { err: 'auth' };
    const home = world.site(who.id);
    const site = Number.isSafeInteger(to) ? world.site(to as number) : null;
    const lv = play.towns.card(who.id)?.lookout ?? 0;
    const now = Date.now();
    if (!home) return { err: 'unplaced' };
    if (!site || site.id === who.id) return { err: 'target' };
    if (lv < 1) return { err: 'scoutTower' };
    if ([...scouts.values()].some(({ account }) => account === who.id)) return { err: 'scoutMax' };
    const pair = `${who.id} ${site.id}`;
    if ((scouted.get(pair) ?? 0) > now) return { err: 'scoutCd' };
    const toName = play.accounts.byId(site.id)?.name ?? '?';
    return play.ask(who.id, 1, '_scoutPay', { ...PRICE, foe: toName }).then((paid) => {
      if (typeof paid === 'string') return { err: 'bad' };
      scouted.set(pair, now + PAUSE_MS);
      const arrive = now + Math.round(roadMs(home, site, true) * SCOUT_TIME_FACTOR);
      const scout = { id: ++last, account: who.id, to: site.id, toName, depart: now, arrive, lv };
      scouts.set(scout.id, scout);
      tellLord(who.id);
      return {};
    });
  };

  /** What a scout sees; a higher tower sees more. */
  function intelOf({ to, lv }: Scout, now: number): object {
    const { shield, kind, def } = lords.get(to);
    if (shield > now) return { lv, shieldLeft: shield - now, sleep: kind === 'sleep' };
    const city = cityOf(play, to);
    if (!city) return { lv };
    const { list, home, help, watch, towers } = raidDefence(city, 'treasury', [], 0);
    const seen: Record<keyof typeof SCOUT_VIEW_LEVEL, unknown> = {
      heroes: home,
      wall: city.wall?.lv ?? 0,
      tower: [towers, Math.max(0, ...city.plots.map(({ type, level }) => (type === 'tower' ? level : 0)))],
      muster: (city.muster ?? 0) > city.time,
      tac: def,
      guards: watch,
      help,
      treasury: Math.round(city.treasury),
      top: [...list]
        .sort((a, b) => fieldPower([b]) - fieldPower([a]))
        .slice(0, 5)
        .map((fighter) => ({ cls: fighter.cls, lv: fighter.level, pow: Math.round(fieldPower([fighter])) })),
    };
    const told = Object.entries(seen).filter(([key]) => lv >= SCOUT_VIEW_LEVEL[key as keyof typeof SCOUT_VIEW_LEVEL]);
    return { lv, ...Object.fromEntries(told) };
  }

  function tick(now: number): void {
    for (const scout of scouts.values()) {
      if (scout.arrive > now) continue;
      scouts.delete(scout.id);
      const { account, to, toName } = scout;
      const more = { defName: toName, foeId: to, intel: intelOf(scout, now) };
      reports.add(account, { side: 'att', foe: toName, scout: 1 }, more);
      reports.add(to, { side: 'def', foe: play.accounts.byId(account)?.name ?? '', scout: 2 }, {});
      tellLord(account, to);
    }
  }

  return { of: (account) => [...scouts.values()].filter((scout) => scout.account === account), tick, sendScout };
}
