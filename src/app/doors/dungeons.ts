import { DUNGEONS } from '../../core/tables/dungeons';
import type { City } from '../../core/types/city';
import type { DungeonRunRecord, RunSetup } from '../../core/types/dungeon';
import { readyGate } from '../../game/dungeon/dungeongate';
import { dungeonPower } from '../../game/dungeon/talismans';
import type { DungeonViewConfig } from '../../modes/dungeon/types';
import type { Shell } from '../context';
import { dungeonName } from '../news/ends';

/** The ways into the Talisman Dungeons: to a run under way, to one that is over, or on a visit. */

type Told = Pick<DungeonViewConfig, 'set' | 'clock' | 'loot'>;

/** The run under way; its record comes once it is over. */
function liveRun(city: City): Told | undefined {
  const run = city.zin?.run;
  if (!run) return undefined;
  const { id, t0, set } = run;
  const isIt = ({ set: { seed, d } }: DungeonRunRecord): boolean => seed === set.seed && d === set.d;
  return {
    set,
    clock: () => (city.zin?.run?.id === id ? city.time - t0 : Number.POSITIVE_INFINITY),
    loot: () => city.zin?.last.slice(0, 1).find(isIt),
  };
}

function storedRun(city: City, index: number): Told | undefined {
  const record = city.zin?.last[index];
  return record && { set: record.set, loot: () => record };
}

function titleOf({ d }: RunSetup): string {
  const { icon = '', name = '' } = DUNGEONS[d] ?? {};
  return `${icon} ${name}`;
}

/** Heroes as the city knows them, unless they have become others since. */
function heroesOf(city: City): Pick<DungeonViewConfig, 'inside' | 'known'> {
  const find = (id: number) => city.heroes.find((hero) => hero.id === id);
  const same = (id: number, cls: string) => {
    const hero = find(id);
    return hero?.cls === cls ? hero : undefined;
  };
  return {
    inside: (id) => find(id)?.state === 'away',
    known: same,
  };
}

export function wireDungeons({ ui, root, stage, watchId }: Shell): void {
  const realm = (): City | undefined => root.realm ?? undefined;
  const load = () => import('../../modes/dungeon/open');

  ui.windows.tours.tzWatch = (index) => {
    const city = realm();
    const run = city && (index < 0 ? liveRun(city) : storedRun(city, index));
    if (!run) return;
    const next = () => {
      // The gates of another lord's city aren't his to open.
      if (watchId !== null) return;
      const d = readyGate(city);
      const dungeon = DUNGEONS[d];
      return dungeon && { icon: dungeon.icon, gate: dungeon.gate, go: () => ui.act('focusDungeon', `${d}`) };
    };
    // As soon as it is there he reads of it in the dungeon.
    const loot = (): DungeonRunRecord | undefined => {
      const record = run.loot?.();
      if (record) ui.heard(dungeonName(record));
      return record;
    };
    const cfg = { ...run, ...heroesOf(city), loot, title: titleOf(run.set), next };
    void stage.open(load, ({ openTzView }, host) => openTzView(host, cfg));
  };
  ui.windows.tours.tzTour = (dungeon) =>
    void stage.open(load, ({ openTzTour }, host) => {
      const city = realm();
      // The list of places, where the next one waits.
      return openTzTour(host, dungeon, city ? dungeonPower(city, dungeon) : 1, () => ui.windows.tours.open());
    });
}
