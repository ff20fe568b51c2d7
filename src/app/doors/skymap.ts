import { playCue } from '../../art/sound/mixer';
import { paintAhead } from '../../city/ground/pictures';
import { warpFee } from '../../core/formulas/cityrules';
import { fmtNum, t } from '../../core/i18n';
import { SKY_BOSS_TIER } from '../../core/tables/mapboss';
import { REALM_FOUND_COST, WARP_LEVEL } from '../../core/tables/tuning';
import type { City } from '../../core/types/city';
import { lordPower } from '../../game/defence/lords';
import { realmHeroes } from '../../game/heroes/warp';
import { REALM_HALL, REALM_PEOPLE, realmFoundBlock } from '../../game/town/lord';
import type { SkyBoss, SkyCity, SkyFounding, SkyMapOptions, SkyMapWindow } from '../../modes/skymap/window';
import { call } from '../../net/api';
import type { WorldSnapshot } from '../../net/records/world';
import { closeModal } from '../../windows/dialogs/frame';
import { refusalText } from '../../windows/kit/refusals';
import { entered } from '../../windows/stepback';
import { type Overlay, putOnTop } from '../../windows/window';
import { addWindow } from '../../windows/windows';
import type { Shell } from '../context';
import type { WorldDoor } from './worldmap';

/** The map of the Sky Isles: the ways to it, and the founding of the second city there. */

/** The lord hears that his city is founded before he is taken there. */
const DEPART_MS = 1600;

// What the world knows of the sky

function skyBoss(world: WorldSnapshot): SkyBoss | null {
  const live = world.bosses?.find(({ tier }) => tier === SKY_BOSS_TIER);
  if (live) return { hp: live.hp, max: live.max };
  const dead = world.bossDead?.find(({ tier }) => tier === SKY_BOSS_TIER);
  return dead ? { hp: 0, max: 0, respawn: dead.respawn } : null;
}

/** All cities of the New Realm but the one that the map shows as its own. */
const skyOthers = (world: WorldSnapshot, shown: number | null): SkyCity[] =>
  world.cities.flatMap(({ id, sky, name, tag }) => {
    if (!sky || id === (shown ?? world.me)) return [];
    const [x, y] = sky;
    return { x, y, name, ...(tag && { tag }) };
  });

export function wireSkyMap(shell: Shell, world: WorldDoor): void {
  const { ui, root, watchId } = shell;
  let shown: SkyMapWindow | null = null;
  /** What the map that was opened last is for. */
  let again: () => SkyMapOptions = browse;
  const overlay: Overlay = {
    name: 'sky',
    get isOpen() {
      return shown?.open === true;
    },
    open: () => void show(again),
    close: () => shown?.close(),
    back: () => shown?.back(),
  };
  const ask =
    <T>(read: (snapshot: WorldSnapshot) => T) =>
    async (): Promise<T | null> => {
      const snapshot = await world.snapshot();
      return snapshot && read(snapshot);
    };

  const others = ask((snapshot) => skyOthers(snapshot, watchId));

  async function show(options: () => SkyMapOptions): Promise<void> {
    again = options;
    entered(overlay);
    closeModal(ui);
    const put = (map: typeof import('../../modes/skymap/window')): void => {
      shown?.close();
      shown = new map.SkyMapWindow(options());
      shown.place = overlay;
      shown.onClose = () => {
        shown = null;
      };
      putOnTop(overlay);
    };
    await shell.stage.fetch(import('../../modes/skymap/window'), put, 'world.err');
  }

  /** The map to look around in. */
  function browse(): SkyMapOptions {
    const realm: City | undefined = root.realm;
    const { tours } = ui.windows;
    const name = ui.watching || ui.account || t('ui.gate.realm');
    return {
      ...(realm?.sky && { mine: { ...realm.sky, name } }),
      visit: watchId !== null,
      ...(!realm && watchId === null && { note: t('rira.sky.note', { lv: REALM_HALL }) }),
      ...(realm && { lordPow: (lord: number) => lordPower(realm, lord) }),
      others,
      boss: ask(skyBoss),
      async keeps() {
        const info = await call('fetchKeepInfo');
        return info.err === undefined ? info : null;
      },
      ...(ui.onKeepTab && { onKeep: ui.onKeepTab }),
      ...(realm && realm !== ui.s && { onCity: () => ui.onCity?.(1) }),
      onWorld: () => world.open(),
      onBoss: () => world.open({ city: 0, boss: SKY_BOSS_TIER }),
      ...(tours.keepLive && { onKeepLive: tours.keepLive }),
    };
  }

  function founding(): SkyFounding {
    const people = (): number => root.heroes.filter(({ state }) => state !== 'gone').length;
    const fares = (): number[] => realmHeroes(root).map((hero) => warpFee(root, hero));
    // He may wait there for the last hero, or for gold.
    return {
      cost: fmtNum(REALM_FOUND_COST),
      get costOk() {
        return root.treasury >= REALM_FOUND_COST;
      },
      get pop() {
        return `${people()} / ${REALM_PEOPLE}`;
      },
      get popOk() {
        return people() >= REALM_PEOPLE;
      },
      get cross() {
        return fares().length;
      },
      get doubt() {
        const best = root.heroes.reduce((top, { level }) => Math.max(top, level), 1);
        const left = fmtNum(Math.max(0, root.treasury - REALM_FOUND_COST));
        return fares().length
          ? t('sky.place.fare', { fare: fmtNum(Math.min(...fares())), left })
          : t('sky.place.doubt', { n: WARP_LEVEL, best });
      },
      err: () => realmFoundBlock(root),
      expect: (x, y) => void paintAhead(1, { x, y }),
      async found(x, y) {
        const { err } = await call('claimSkySite', { x, y });
        if (err !== undefined) return refusalText('skySite', err);
        const refusal = ui.exec(0, 'found', { place: `${x},${y}` });
        if (typeof refusal === 'string') return refusal;
        // Much of what the server is asked from now on needs that city.
        void ui.onFlush?.();
        ui.toast(t('ui.toast.realmFounded'), 'ok');
        playCue('horn');
        ui.cache = new WeakMap();
        ui.dirty = true;
        setTimeout(() => ui.onCity?.(1), DEPART_MS);
        return undefined;
      },
    };
  }

  const open = (): void => void show(browse);
  addWindow(ui, 'sky', {
    open,
    actions: {
      skyMap: { leaves: true, run: open },
      realmMap: {
        leaves: true,
        run: () => void (root.realm ? open() : show(() => ({ place: founding(), others }))),
      },
    },
  });
}
