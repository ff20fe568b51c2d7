import { steadyIncome } from '../../src/core/formulas/income';
import { spoken } from '../../src/core/said';
import { DAY_MINUTES } from '../../src/core/spans';
import { citiesOf, isRealm } from '../../src/core/state/city';
import { newCity } from '../../src/core/state/newcity';
import type { City, LogEntry } from '../../src/core/types/city';
import { creditAbsence } from '../../src/net/ticks';
import { table } from './chronicle';
import { follow } from './follower';
import { sit } from './sitting';

/**
 * How often each kind of thing comes, how well it goes and what it is worth, as long as a lord is there:
 * `npm run play -- count [days] [lords] [seed of the first]`. They follow the golden button. What can't be won is seen here, and by nobody else.
 */

const FIRST_VISIT = 60;
const VISITS: readonly (readonly [from: number, minutes: number])[] = [
  [0, 15],
  [600, 10],
];
/** On every third evening he stays so long. */
const LONG_VISIT = 50;

/** Lines of the log by which a kind of thing comes, goes well or goes ill; `by`: what each of them is called. */
interface Kind {
  readonly name: string;
  readonly came?: readonly string[];
  readonly well: readonly string[];
  readonly ill: readonly string[];
  readonly by?: string;
}

const KINDS: readonly Kind[] = [
  {
    name: 'giant',
    came: ['sim.log.wbArrived', 'sim.log.lichArrived'],
    well: ['sim.log.wbDefeated', 'sim.log.lichDefeated'],
    ill: ['sim.log.wbLeft'],
    by: 'boss',
  },
  {
    name: 'raid of monsters',
    came: ['sim.log.raidStarted'],
    well: ['sim.log.raidRepelled', 'sim.log.raidRepelledSkim'],
    ill: ['sim.log.raidLooted'],
  },
  { name: 'its boss', came: ['sim.log.raidBoss'], well: ['sim.log.raidBossDown'], ill: ['sim.log.raidBossFled'] },
  {
    name: 'lair',
    came: ['sim.log.lairAppeared'],
    well: ['sim.log.lairDestroyed', 'sim.log.lairDestroyedBounty', 'sim.log.lairGuarded'],
    ill: ['sim.log.lairBurst', 'sim.log.lairBurstRefund'],
  },
  {
    name: 'horde',
    came: ['def.log.horde'],
    well: ['def.log.repelled', 'def.log.scatter'],
    ill: ['def.log.looted'],
  },
  {
    name: 'siege by a lord',
    came: ['sim.log.siegeStarted'],
    well: ['sim.log.siegeRepelled'],
    ill: ['sim.log.siegeLooted'],
  },
  {
    name: 'boss of a ground',
    came: ['sim.log.bossAppeared'],
    well: ['sim.log.bossDefeated', 'sim.log.bossDefeatedBounty'],
    ill: ['sim.log.bossWithdrew', 'sim.log.bossKilledByNeighbor'],
  },
  {
    name: 'Crystal Turtle',
    came: ['sim.log.turtleSpotted'],
    well: ['sim.log.turtleKilledSells', 'sim.log.turtleKilledHeld'],
    ill: ['sim.log.turtleEscaped', 'sim.log.turtleUnclaimed'],
  },
  { name: 'mission', came: ['mission.log.out'], well: ['mission.log.ok'], ill: ['mission.log.fail'] },
  { name: 'Talisman Dungeon', came: ['tz.log.out'], well: ['tz.log.ok'], ill: ['tz.log.fail'] },
  { name: 'arena match', well: ['game.arena.won'], ill: ['game.arena.lost'] },
  { name: 'tournament', well: ['game.arena.wonGrand'], ill: ['game.arena.lostGrand'] },
  { name: 'duel with a lord’s hero', well: ['sim.log.pvpWon'], ill: ['sim.log.pvpLost'] },
];

/** What these lines name has been taken from the treasury. */
const STOLEN: readonly string[] = [
  'sim.log.raidRepelledSkim',
  'sim.log.raidLooted',
  'sim.log.siegeLooted',
  'def.log.looted',
];

interface Count {
  came: number;
  well: number;
  ill: number;
  /** Minutes of the city's income. */
  worth: number;
}

class Tally {
  readonly counts = new Map<string, Count>();
  /** The last line of each city that has been read. */
  readonly #read = new WeakMap<City, LogEntry | undefined>();

  of(name: string): Count {
    const count = this.counts.get(name) ?? { came: 0, well: 0, ill: 0, worth: 0 };
    this.counts.set(name, count);
    return count;
  }

  /** What has happened without him doesn't count. */
  skip(root: City): void {
    for (const city of citiesOf(root)) this.#read.set(city, city.log.at(-1));
  }

  read(root: City): void {
    for (const city of citiesOf(root)) {
      const last = this.#read.get(city);
      for (const entry of city.log.slice(last ? city.log.lastIndexOf(last) + 1 : 0)) this.#add(city, entry);
    }
    this.skip(root);
  }

  #add(city: City, { k = '', p = {} }: LogEntry): void {
    for (const { name, came = [], well, ill, by } of KINDS) {
      if (![...came, ...well, ...ill].includes(k)) continue;
      const what = by ? `${name}: ${spoken(p[by] ?? '')}` : name;
      const count = this.of(isRealm(city) ? `${what}, New Realm` : what);
      if (came.includes(k)) count.came++;
      if (well.includes(k)) count.well++;
      if (ill.includes(k)) count.ill++;
      const gold = Number(p['gold'] ?? p['reward'] ?? 0);
      count.worth += ((STOLEN.includes(k) ? -1 : 1) * gold) / Math.max(1, steadyIncome(city));
    }
  }

  /** As the day ends: which of its quests are done. */
  quests({ daily }: City): void {
    for (const { id, got } of daily?.quests ?? []) {
      const count = this.of(`quest of the day: ${id}`);
      count.came++;
      if (got) count.well++;
      else count.ill++;
    }
  }
}

function live(seed: number, days: number, tally: Tally): void {
  const root = newCity(seed);
  // Each lord begins on another day of the week.
  const offset = (seed % 7) * DAY_MINUTES;
  let left = 0;
  for (let day = 0; day < days; day++) {
    for (const [from, usual] of VISITS) {
      const start = day * DAY_MINUTES + from;
      if (start > left) creditAbsence(root, (start - left) * 60);
      tally.skip(root);
      const late = from === 0 && day % 3 === 0 ? LONG_VISIT : usual;
      const minutes = start === 0 ? FIRST_VISIT : late;
      sit(root, minutes, {
        from: offset + start,
        press(lord, city, listen) {
          tally.read(lord);
          return follow(lord, city, listen);
        },
      });
      tally.read(root);
      left = start + minutes;
    }
    tally.quests(root);
    console.error(`  lord ${seed}, day ${day + 1}`);
  }
}

const FEW = 4;

export function play([days = '16', lords = '5', seed = '7']: readonly string[] = []): void {
  const tally = new Tally();
  for (let lord = 0; lord < Number(lords); lord++) live(Number(seed) + 16 * lord, Number(days), tally);
  const rows = [...tally.counts].sort(([a], [b]) => a.localeCompare(b));
  table(
    ['', 'came', 'well', 'ill', 'went well', 'minutes of income for each'],
    rows.map(([name, { came, well, ill, worth }]) => {
      const ended = well + ill;
      const share = ended ? well / ended : 1;
      const percent = ended ? `${ended >= FEW && share < 0.5 ? '! ' : ''}${Math.round(100 * share)}%` : '–';
      return [name, `${came || ended}`, `${well}`, `${ill}`, percent, (worth / Math.max(1, ended)).toFixed(1)];
    }),
  );
}
