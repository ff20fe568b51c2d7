import { t } from '../../core/i18n';
import { allyMarchBonus } from '../../game/online/alliance';
import type { WorldMapOptions, WorldMapWindow } from '../../modes/worldmap/window';
import { call } from '../../net/api';
import type { WorldSnapshot } from '../../net/records/world';
import { pageClock } from '../../net/serverclock';
import { introStore } from '../../windows/advice/intro';
import { notePrey } from '../../windows/advice/prey';
import { closeModal } from '../../windows/dialogs/frame';
import { enter, openDoor } from '../../windows/doors';
import { isOfficer, noWarText, paidBy } from '../../windows/pvp/terms';
import { entered, showAgain } from '../../windows/stepback';
import type { MapFocus } from '../../windows/uitypes';
import { closeWindows, type Overlay, openWindows, putOnTop } from '../../windows/window';
import { addWindow } from '../../windows/windows';
import type { Shell } from '../context';
import { outlookOf } from '../hud/rallyodds';
import { track } from '../news/telemetry';
import { lastFight } from './fights';
import { addFriend, likeCity, visitCity } from './kindness';

/** The map of the world: the way there from all over the game. */

/** Nobody waits longer than this for the answer whether his city has a place. */
const PLACE_WAIT_MS = 8000;
/** A device that was busy building up the city has missed the answer; it is asked for again. */
const PLACE_AGAIN_MS = 5000;
/** A lord without a place is shown the map again after so long when it couldn't be had. */
const MAP_AGAIN_MS = 30_000;
/** A snapshot of the world serves all who ask for one within this time. */
const SNAPSHOT_MS = 3000;

export interface WorldDoor {
  /** Shows the map, in place of the one that is open. */
  open(focus?: MapFocus): void;
  /** Shows it to a lord who has to choose a place for his city. */
  place(): void;
  /** The map that is open now. */
  readonly shown: WorldMapWindow | null;
  /** What the server tells of the world; nothing when it can't be reached. */
  snapshot(): Promise<WorldSnapshot | null>;
  join(rally: number): void;
}

/** Plays the newest of the lord's fights against a boss; when it can't be had, the list of all. `back` shows the map again. */
async function tellBossFight({ ui, fights }: Shell, tier: number, back: () => void): Promise<void> {
  const fight = await lastFight(fights, `boss ${tier}`);
  if (!fight) return enter(ui, 'reports', (reports) => reports.open());
  if (!fight.show) return fights?.tell(fight, back);
  closeWindows();
  fights?.returnTo(back);
  ui.onWatchFight?.(fight);
}

/** What the map asks about the lord's alliance, and where its members lead. */
function ownAlliance({ session, ui }: Shell): NonNullable<WorldMapOptions['ally']> {
  const ally = () => session.news.last.ally?.ally;
  return {
    id: () => ally()?.id ?? 0,
    members: () => ally()?.members.length ?? 0,
    staff: () => !['member', undefined].includes(ally()?.role),
    march() {
      const own = ally();
      return own ? allyMarchBonus(own.level, own.hearth.kind) : 0;
    },
    night() {
      const { ok = false, next = 0 } = ally()?.rnight ?? {};
      return ok ? next : 0;
    },
    onDm: (id, name) => ui.windows.chat?.openDm(id, name),
    onProfile: (id) => ui.windows.social?.openProfile(id),
  };
}

export function wireWorldMap(shell: Shell): WorldDoor {
  const { ui, session, root, watchId } = shell;
  let shown: WorldMapWindow | null = null;
  let asked: { at: number; answer: Promise<WorldSnapshot | null> } | null = null;

  function snapshot(): Promise<WorldSnapshot | null> {
    const now = pageClock();
    if (!asked || now - asked.at > SNAPSHOT_MS) {
      const answer = call('fetchWorld').then((world) => {
        if (world.err !== undefined) return null;
        notePrey(world.bosses);
        return world;
      });
      asked = { at: now, answer };
    }
    return asked.answer;
  }

  function options(place: boolean, focus?: MapFocus): WorldMapOptions {
    const own = watchId === null;
    return {
      place,
      watching: watchId,
      onWatch: (id) => void visitCity(shell, id),
      onHome: () => (own ? ui.act('focusCity') : ui.onHome?.()),
      ...(focus && { focus }),
      onPlaced(region, site) {
        shell.placed = true;
        ui.toast(t('world.place.done', { region, site }), 'ok');
      },
      ...(!place && (root.realm ? root.realm.sky : own) && { onSky: () => ui.act('skyMap') }),
      ...(!place &&
        own &&
        root.realm && { realm: { cur: root.active === 1 ? 1 : 0, go: (w: 0 | 1) => ui.onCity?.(w) } }),
      ...(own && {
        war: {
          home: root,
          now: () => session.serverNow(),
          info: () => session.news.last.war ?? null,
          outlook: (march, rally) => outlookOf(ui, march, rally),
          race: () => session.news.last.raceMe ?? null,
          onReports: () => enter(ui, 'reports', (reports) => reports.open()),
          onBossFight: (tier) =>
            void tellBossFight(shell, tier, () => {
              left = { boss: tier };
              showAgain(overlay);
            }),
          toast: (text: string, kind?: 'ok' | 'err') => ui.toast(text, kind),
          onHurry: (key: string) => ui.act('hurry', key),
          onTactic: (choice: string) => ui.act('tactic', choice),
          tes(tile: number, id: string | null) {
            const result = id
              ? session.exec(0, 'tesis', { hex: tile, kind: id })
              : session.exec(0, 'tesisYik', { hex: tile });
            return typeof result === 'string' ? result : undefined;
          },
        },
        ally: ownAlliance(shell),
        neigh: {
          get: () => session.news.last.neigh ?? null,
          ask: () => session.neighAsk(),
          open: () => ui.act('neigh'),
        },
        pvp: {
          onTab: (tab) => enter(ui, 'pvp', (pvp) => pvp.open(tab)),
          fields: () => session.news.last.pvp?.state?.fields ?? [],
          watch: (battle) => ui.act('fieldFight', String(battle)),
          beside: (ally) => session.news.last.pvp?.state?.allies.find(({ id }) => id === ally)?.k ?? 0,
          paid: (at) => paidBy(session.news.last.pvp?.state ?? {}, at, ui.serverNow()),
          declares: () => isOfficer(session.news.last.pvp?.state ?? { role: '' }),
          warFrom: () => session.news.last.pvp?.state?.declareAt ?? 0,
          noWar() {
            const state = session.news.last.pvp?.state;
            return state ? noWarText(state, ui.serverNow()) : '';
          },
        },
      }),
      friends: {
        add: (id, name) => addFriend(shell, id, name),
        like: (id) => void likeCity(shell, id, shown?.cityOf(id)?.name ?? ''),
        ...(own && { open: () => openDoor(ui, 'friends'), dot: () => ui.windows.friends?.dot() ?? 0 }),
      },
      track,
    };
  }

  async function show(place: boolean, focus?: MapFocus): Promise<void> {
    const put = (map: typeof import('../../modes/worldmap/window')): void => {
      shown?.close();
      // On a desk the open chat would lie over the buttons by which he founds his city.
      if (place) closeWindows();
      const opened = new map.WorldMapWindow(options(place, focus));
      shown = opened;
      opened.place = overlay;
      opened.onClose = () => {
        noteCard();
        shown = null;
      };
      putOnTop(overlay);
    };
    const isOpen = await shell.stage.fetch(import('../../modes/worldmap/window'), put, 'world.err');
    if (!isOpen && place) setTimeout(() => ui.later(door.place), MAP_AGAIN_MS);
  }

  function open(focus?: MapFocus): void {
    // A lord without a city goes nowhere before he has one.
    if (shown?.placing) return;
    entered(overlay);
    closeModal(ui);
    // Whoever goes to the map from a dialog doesn't go back to where he had opened that one.
    shell.fights?.returnTo(null);
    // What was opened over the map would hide where he is led.
    const windows = openWindows();
    if (shown?.open) for (const over of windows.slice(windows.indexOf(overlay) + 1)) over.close();
    if (!shown?.open) show(false, focus);
    else if (focus?.city && !focus.mode) shown.showCity(focus.city, focus.shields);
    else if (focus) show(false, focus);
  }

  /** Whose card was open when the map was closed. */
  let left: MapFocus | undefined;
  function noteCard(): void {
    if (!shown) return;
    const { sel, selBoss } = shown;
    left = typeof selBoss === 'number' ? { boss: selBoss } : sel ? { city: sel.id } : undefined;
  }
  const overlay: Overlay = {
    name: 'world',
    get isOpen() {
      return shown?.open === true;
    },
    open: () => open(left),
    close() {
      noteCard();
      if (shown?.placing) ui.later(door.place);
      shown?.close();
    },
    back: () => shown?.back(),
  };

  const door: WorldDoor = {
    open,
    // No dialog slips in while the map loads.
    place: () => ui.hold(show(true)),
    get shown() {
      return shown?.open ? shown : null;
    },
    snapshot,
    join(id) {
      const rally = session.news.last.war?.rallies?.find((one) => one.id === id && one.state === 'gather');
      if (!rally) return ui.toast(t('war.req.rally'), 'err');
      const { to, nest, boss } = rally;
      const target = nest !== undefined ? { nest } : boss !== undefined ? { boss } : {};
      open({ city: to, mode: 'join', rally: id, ...target });
    },
  };

  shell.placingProbe = () => shown?.placing ?? false;
  addWindow(ui, 'world', {
    open,
    join: door.join,
    actions: {
      world: { waits: true, leaves: true, run: (land) => open(land ? { land } : undefined) },
      mapBoss: {
        waits: true,
        leaves: true,
        run: (tier) => {
          notePrey();
          open({ boss: Number(tier) });
        },
      },
      mapCity: { waits: true, leaves: true, run: (city) => open({ city: Number(city) }) },
      scoutRaid: (city) => open({ city: Number(city), mode: 'raid' }),
      caravan: { waits: true, leaves: true, run: (id) => open({ caravan: Number(id) }) },
      rivals: () => open({ rivals: true }),
      shields: {
        waits: true,
        leaves: true,
        run: () => open({ city: session.news.last.war?.me ?? 0, shields: true }),
      },
    },
  });
  session.listen('war', () => shown?.refresh());
  session.listen('ally', () => shown?.refresh());
  session.listen('neigh', () => shown?.neighChanged());
  return door;
}

/** Insists: a city without a place stands outside the world for good. */
async function reachWorld({ session }: Shell, door: WorldDoor): Promise<WorldSnapshot | null> {
  while (!session.halted) {
    const world = await door.snapshot();
    if (world) return world;
    await new Promise((done) => setTimeout(done, PLACE_AGAIN_MS));
  }
  return null;
}

/** Asks a lord whose city has no place on the map yet to choose one. */
export function askForPlace(shell: Shell, door: WorldDoor): void {
  let answered = false;
  shell.placed = false;
  const answer = reachWorld(shell, door).then((world) => {
    if (!world) return;
    answered = true;
    shell.placed = world.placed;
    if (shell.placed) return;
    introStore.unmark('place');
    // After the advisor's welcome.
    void shell.ui.complete.then(() => shell.ui.later(door.place));
  });
  const patience = new Promise((done) => setTimeout(done, PLACE_WAIT_MS)).then(() => {
    // Whoever can't be asked plays on; a late answer still brings the map.
    if (!answered) shell.placed = true;
  });
  shell.ui.hold(Promise.race([answer, patience]));
}
