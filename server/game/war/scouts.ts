import { SCOUT_TIME_FACTOR, SCOUT_VIEW_LEVEL } from '../../../src/game/online/assist';
import { SCOUT_PAUSE_MS, squadSize } from '../../../src/game/online/war';
import type { ScoutIntel } from '../../../src/net/records/reports';
import type { Operation, Operations } from '../../http';
import { statements } from '../../statements';
import { attempt, complain, Stopped } from '../faults';
import { asOf } from '../moment';
import { isStoreFault } from '../orders';
import type { Site } from '../sitestore';
import { heroesWith } from './aid';
import type { WarDesk } from './desk';
import { roadMs } from './road';

/** Scouts on the road, and what they have seen. */

const SCHEMA = `
  CREATE TABLE IF NOT EXISTS scouts (
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    account INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
    target INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
    depart INTEGER NOT NULL,
    arrive INTEGER NOT NULL,
    lv INTEGER NOT NULL
  );
`;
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

interface ScoutRow extends Omit<Scout, 'to' | 'toName'> {
  readonly target: number;
}

export interface Scouts extends Operations<'sendScout'> {
  of(account: number): Scout[];
  tick(now: number): void;
}

interface ScoutDesk extends WarDesk {
  /** A lord's own ones. */
  own(account: number): Scout[];
  due(now: number): Scout[];
  add(account: number, to: number, depart: number, arrive: number, lv: unknown): void;
  remove(id: number): void;
  /** Until when a lord may not scout a city again. */
  readonly pauses: Map<string, number>;
}

function openStore({ db, nameOf }: WarDesk): Pick<ScoutDesk, 'own' | 'due' | 'add' | 'remove'> {
  db.exec(SCHEMA);
  const { change, all } = statements(db);
  const select = (where: string) => {
    const rows = all<ScoutRow>(`SELECT * FROM scouts WHERE ${where}`);
    return (value: number): Scout[] =>
      rows(value).map(({ target, ...row }) => ({ ...row, to: target, toName: nameOf(target) }));
  };
  return {
    own: select('account = ?'),
    due: select('arrive <= ?'),
    add: change('INSERT INTO scouts (account, target, depart, arrive, lv) VALUES (?, ?, ?, ?, ?)'),
    remove: change('DELETE FROM scouts WHERE id = ?'),
  };
}

const roadOf = ({ allied }: ScoutDesk, account: number, home: Site, site: Site): number =>
  Math.round((roadMs(home, site, true) * SCOUT_TIME_FACTOR) / (1 + allied.perks(account).march));

const sendScout =
  (desk: ScoutDesk): Operation<'sendScout'> =>
  async (who, { to }) => {
    const { play, world, dues, nameOf, own, pauses } = desk;
    if (!who) return { err: 'auth' };
    const home = world.site(who.id);
    const site = Number.isSafeInteger(to) ? world.site(to as number) : null;
    const lv = play.towns.card(who.id)?.lookout ?? 0;
    if (!home) return { err: 'unplaced' };
    if (!site || site.id === who.id) return { err: 'target' };
    if (lv < 1) return { err: 'scoutTower' };
    if (own(who.id).length || dues.open(who.id, 'scout').length) return { err: 'scoutMax' };
    if ((pauses.get(`${who.id} ${site.id}`) ?? 0) > Date.now()) return { err: 'scoutCd' };
    const args = { ...PRICE, foe: nameOf(site.id), road: roadOf(desk, who.id, home, site) };
    const order = { w: 1, name: '_scoutPay', args } as const;
    const paid = await dues.ask(who.id, 'scout', { to: site.id, lv }, order);
    return typeof paid === 'string' ? { err: 'told' } : {};
  };

/** His city has paid for him. */
function depart(desk: ScoutDesk, account: number, to: number, lv: unknown): void {
  const { world, add, pauses, told } = desk;
  const [home, site] = [world.site(account), world.site(to)];
  if (!home || !site) return;
  const now = Date.now();
  for (const [pair, until] of pauses) if (until <= now) pauses.delete(pair);
  pauses.set(`${account} ${to}`, now + SCOUT_PAUSE_MS);
  add(account, site.id, now, now + roadOf(desk, account, home, site), lv);
  told(account);
}

/** What a scout sees; a higher tower sees more. */
async function intelOf(
  { play, lords, trips }: ScoutDesk,
  { account, to, lv }: Scout,
  now: number,
): Promise<ScoutIntel> {
  const { shield, kind, def } = lords.get(to);
  if (shield > now) return { lv, shieldLeft: shield - now, sleep: kind === 'sleep' };
  // Those whom a party of his lord's would meet.
  const raiders = squadSize(play.towns.card(account)?.hall ?? 1);
  const city = await play.look(to, { about: 'defence', part: 'treasury', raiders });
  if (!city) return { lv };
  const { heroes, wall, towers, tower, muster, guards, treasury, top } = city;
  const help = heroesWith(trips, to);
  // What has been chosen against the raid of his own lord counts for that.
  const raid = trips.all().find((trip) => trip.account === account && trip.to === to && trip.state === 'out');
  const seen: Record<keyof typeof SCOUT_VIEW_LEVEL, unknown> = {
    heroes,
    wall,
    muster,
    guards,
    help,
    treasury,
    top,
    tower: [towers, tower],
    tac: raid?.dtac ?? def,
  };
  const shown = Object.entries(seen).filter(([key]) => lv >= SCOUT_VIEW_LEVEL[key as keyof typeof SCOUT_VIEW_LEVEL]);
  return { lv, ...Object.fromEntries(shown) };
}

async function report(desk: ScoutDesk, scout: Scout, now: number): Promise<void> {
  const { play, reports, race, told } = desk;
  const { id, account, to, toName } = scout;
  const intel = await intelOf(desk, scout, now);
  const { heroes, shieldLeft } = intel;
  const found = shieldLeft ? { shielded: true } : heroes === undefined ? {} : { heroes };
  // Only from a tower of one's own can one tell whose he is.
  const known = (play.towns.card(to)?.lookout ?? 0) > 0;
  const foe = (known && play.accounts.byId(account)?.name) || '';
  play.together(() => {
    desk.remove(id);
    reports.add(account, { side: 'att', foe: toName, scout: 1, ...found }, { defName: toName, foeId: to, intel });
    reports.add(to, { side: 'def', foe, scout: 2 }, {});
    race.score(account, 'scout');
  });
  told(account, to);
}

export function openScouts(war: WarDesk): Scouts {
  const desk: ScoutDesk = { ...war, ...openStore(war), pauses: new Map() };
  /** Scouts who are at their goal right now. */
  const looking = new Set<number>();
  war.dues.onAnswer('scout', (account, { to, lv }, answer) => () => {
    if (typeof answer !== 'string') depart(desk, account, Number(to), lv);
  });
  return {
    of: desk.own,
    sendScout: sendScout(desk),
    tick(now) {
      for (const scout of desk.due(now)) {
        if (looking.has(scout.id)) continue;
        looking.add(scout.id);
        asOf(scout.arrive, () => report(desk, scout, now))
          .catch((error) => {
            complain(`Scout ${scout.id}`, error);
            // After a stop he looks again, and when the disk is no longer full.
            if (error instanceof Stopped || isStoreFault(error)) return;
            attempt(`Scout ${scout.id}`, () => desk.remove(scout.id));
          })
          .finally(() => looking.delete(scout.id));
      }
    },
  };
}
