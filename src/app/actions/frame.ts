import { HOME_DIST } from '../../city/camera';
import { t } from '../../core/i18n';
import { WORLD_BOSS_SPOT } from '../../core/map/layout';
import { isRealm } from '../../core/state/city';
import { DUNGEONS } from '../../core/tables/dungeons';
import { cityZones } from '../../core/tables/zones';
import { CITY_EVENTS } from '../../game/goals/cityevents';
import { lairBountyStep } from '../../game/hunt/lairs';
import { costly, ordering } from '../../windows/action';
import { enterRoom } from '../../windows/advice/rooms';
import { closeModal, dismissModal } from '../../windows/dialogs/frame';
import { LEFT_TABS } from '../../windows/kit/labels';
import { renderLeft } from '../../windows/manage/frame';
import type { LeftTab } from '../../windows/uitypes';
import { musterTime } from '../../windows/war/banners';
import { type ActionTable, command, giving } from '../action';
import type { GameUi } from '../gameui';
import { ALL, isListed } from '../hud/dangerline';
import { clearCity } from '../hud/escape';
import { hideHallCard } from '../hud/hallcard';
import { shows } from '../hud/hud';
import { onPhone } from '../hud/places';
import { callHunters } from '../hud/raidnote';
import { openWaiting } from '../hud/speak';
import { leaveCity } from '../leave';
import { toggleMenu } from '../menu/menu';

/** What the buttons of the HUD and of the cards above the city do. */

const isLeftTab = (tab: string): tab is LeftTab => Object.hasOwn(LEFT_TABS, tab);

/** A drop-down opens under its button and closes by the same button. It takes the place of the panel of what is chosen. */
function toggle(ui: GameUi, element: Element): void {
  if (element.classList.toggle('show') && shows(ui.side)) ui.select(null);
  ui.cache.delete(ui.hud.tr);
  // Its first picture has everything in it.
  ui.dirty = true;
  ui.update(0);
}

function openTab(ui: GameUi, tab: string): void {
  if (!isLeftTab(tab)) return;
  if (ui.modalOpen) closeModal(ui);
  ui.tab = tab;
  ui.windows.heroes.sortAnew();
  ui.windows.log.page = 'log';
  ui.openLeft();
  if (tab !== 'missions') return;
  // On a low screen the mission that the golden button means may lie below the edge.
  renderLeft(ui);
  ui.leftBody.querySelector('[data-act^="mis"].up')?.scrollIntoView({ block: 'nearest' });
}

function focusZone(ui: GameUi, value: string): void {
  const id = Number(value);
  if (!cityZones(ui.s)[id]) return;
  if (ui.modalOpen) closeModal(ui);
  ui.select({ kind: 'zone', id }, true);
}

/** The camera stands before the city as at the start. */
function lookHome(ui: GameUi): void {
  if (!clearCity(ui)) return;
  ui.select(null);
  ui.view.focus(0, 0, HOME_DIST);
}

/** The gate of a Talisman Dungeon; they lie around the New Realm's city. */
function focusDungeon(ui: GameUi, value: string): void {
  const id = Number(value);
  if (!DUNGEONS[id]) return;
  if (!isRealm(ui.s)) {
    ui.onCity?.(1, `tz ${id}`);
    return;
  }
  if (ui.modalOpen) closeModal(ui);
  ui.select({ kind: 'tz', id }, true);
}

/** Selects a monster and moves the camera to it; nothing when it is gone. */
export function focusMonster(ui: GameUi, id: number | undefined): void {
  const monster = id === undefined ? undefined : ui.s.monsters.find((one) => one.id === id);
  if (!monster) return;
  ui.select({ kind: 'monster', id: monster.id }, true);
}

/** `hero 12`, `plot 5`: chooses it and moves the camera there. */
function lookAt(ui: GameUi, value: string): void {
  const [kind, id] = value.split(' ');
  if (ui.modalOpen) closeModal(ui);
  if (kind === 'hero' || kind === 'plot') ui.select({ kind, id: Number(id) }, true);
}

/** Where the wall is attacked: a place, and how far the camera stands from it. */
function lookAtWall(ui: GameUi, value: string): void {
  const [x = 0, z = 0, distance = 50] = value.split(' ').map(Number);
  ui.view.focus(x, z, distance);
  ui.select({ kind: 'wall', id: 0 });
}

const eventTitle = (id: string): string => CITY_EVENTS.find((kind) => kind.id === id)?.title ?? '';

function answerEvent(ui: GameUi, choice: number, element: Element): void {
  const event = ui.s.cityEvent;
  if (!event) return;
  const always = element.closest('.evcard')?.querySelector<HTMLInputElement>('input[type=checkbox]')?.checked;
  if (!ui.order('evChoice', { choice, event: event.id })) return;
  if (always && ui.order('evPick', { event: event.id, choice }))
    ui.toast(t('ui.ev.remembered', { title: eventTitle(event.id) }), 'ok');
}

/** The card folds and unfolds itself; whoever is led to it by the name of its story finds it open. */
function toggleEventCard(ui: GameUi, wanted: string): void {
  const id = ui.s.cityEvent?.id ?? '';
  ui.eventCard.evOpen = ui.eventCard.evOpen === id && wanted !== id ? '' : id;
  if (!ui.eventCard.evOpen || !onPhone()) return;
  // There the bar of what he has picked would lie over its last button, and a raid's orders leave no room above it.
  ui.select(null);
  foldSiegeCard(ui);
  ui.dangers.picked = { k: '', open: false };
}

function toggleSiegeCard(ui: GameUi): void {
  const id = ui.siege?.id;
  if (id === undefined) return;
  const { picked } = ui.dangers;
  if (!ui.siegeCard.sgShut.delete(id)) {
    ui.siegeCard.sgShut.add(id);
    // Those for the next raid would unfold in their place.
    if (picked.k === `in${id}`) ui.dangers.picked = { ...picked, k: '', open: false };
  } else if (onPhone()) {
    ui.eventCard.evOpen = '';
    ui.dangers.picked = { k: '', open: false };
  }
}

/** On a phone it would lie over what it is about to show, or over the orders for another danger. */
function foldSiegeCard({ siege, siegeCard }: GameUi): void {
  if (siege && onPhone()) siegeCard.sgShut.add(siege.id);
}

/** Calls the heroes to the wall for an attack that comes then, by the server's clock. */
function muster(ui: GameUi, arrive: number): void {
  const now = ui.serverNow();
  if (arrive > now) ui.order('muster', { seconds: musterTime(arrive, now) });
  else ui.toast(t('war.muster.late'), 'err');
}

function forgetAnswers(ui: GameUi, id: string): void {
  const ids = id === '*' ? Object.keys(ui.home.evPick ?? {}) : [id];
  for (const one of ids) ui.order('evPick', { event: one });
}

/** The road ahead loads when somebody asks for it. */
function showRoad(ui: GameUi, source: string): void {
  import('../hud/horizon').then(
    ({ showRira }) => showRira(ui, source),
    () => ui.toast(t('shell.noView'), 'err'),
  );
}

/** HUD, banners, cards and drop-downs. */
export const frameActions: ActionTable = {
  tab: { waits: true, run: openTab },
  leftClose: (ui) => ui.leaveLeft(),
  cxDesc: (ui) => {
    ui.cxOn = !ui.cxOn;
    ui.modalBox.classList.toggle('cxon', ui.cxOn);
    ui.pxModal?.re();
  },
  advice: (ui, _value, button) => {
    // From the flag over a window it leads out of it.
    if (!ui.flags.over.contains(button) || clearCity(ui)) toggle(ui, ui.advice);
  },
  alerts: { stays: true, run: (ui) => toggle(ui, ui.alerts) },
  danger: {
    stays: true,
    run: (ui, value) => {
      const { dangers, flags, onScreen } = ui;
      const [k = '', open, beside] = value.split(':');
      if (open === '1') {
        foldSiegeCard(ui);
        if (ui.eventCard.evOpen && onPhone()) ui.eventCard.evOpen = '';
      }
      // What he has folded has been seen: it doesn't unfold by itself again.
      else dangers.met.set(k, Number.NEGATIVE_INFINITY);
      // Over a window there is no room for the one that he has chosen and all others.
      const listed = (isListed(dangers) || beside === ALL) && flags.place === 'city';
      dangers.picked = { k, open: open === '1', listed, at: performance.now() };
      // Over a map or a room it has its place with the next picture: its buttons don't move away from under a finger.
      flags.lookedAt = Number.NEGATIVE_INFINITY;
      onScreen.fresh = true;
    },
  },
  waiting: { leaves: true, run: openWaiting },
  hxMore: (ui) => toggle(ui, ui.more),
  menu: (ui) => toggleMenu(ui),
  navMenu: (ui) => toggle(ui, ui.nav),

  closeModal: dismissModal,
  wall: { waits: true, leaves: true, run: (ui) => ui.select({ kind: 'wall', id: 0 }) },

  quest: (ui) => {
    const { goal } = ui;
    if (ui.root.classList.contains('hx')) {
      // On a phone only the goal's button stays beside an open panel.
      const folded = shows(ui.side) && onPhone();
      if (folded) ui.select(null);
      if (goal.quiet && !folded) goal.peek = !goal.peek;
      else goal.questOpen = !folded && !goal.questOpen;
    } else goal.questMin = !goal.questMin;
  },
  // What a card tells of leads out of it.
  onward: (ui, value) => {
    closeModal(ui);
    const [act = ''] = value.split(':', 1);
    ui.act(act, value.slice(act.length + 1));
  },
  // It is named once.
  newRoom: (ui, value) => {
    const way = enterRoom(ui.s, value);
    if (way) ui.act(way.act, way.v);
  },
  look: { waits: true, leaves: true, run: lookAt },
  lookWall: { waits: true, leaves: true, run: lookAtWall },
  focusZone: { waits: true, leaves: true, run: focusZone },
  focusDungeon: { waits: true, leaves: true, run: focusDungeon },
  focusCity: {
    waits: true,
    leaves: true,
    run: (ui, value) => (value === 'raid' ? ui.onLookFight?.() : lookHome(ui)),
  },
  focusBazaar: { waits: true, leaves: true, run: (ui) => ui.select({ kind: 'bazaar', id: 0 }, true) },
  cityZoom: { stays: true, run: (ui, value) => ui.view.zoomBy?.(Number(value)) },
  focusLair: { waits: true, leaves: true, run: (ui) => focusMonster(ui, ui.s.lair.id) },
  focusWB: {
    waits: true,
    leaves: true,
    run: (ui) => {
      if (isRealm(ui.s)) ui.onCity?.(0, 'wb');
      else if (ui.s.worldBoss.active) focusMonster(ui, ui.s.worldBoss.id);
      else ui.view.focus(...WORLD_BOSS_SPOT);
    },
  },
  focusGuest: {
    waits: true,
    leaves: true,
    run: (ui) => {
      // The camera stays with whatever is chosen.
      ui.select(null);
      ui.view.lookAtGuest?.();
    },
  },
  // It roams the land of the home city, too.
  focusTurtle: {
    waits: true,
    leaves: true,
    run: (ui) => (ui.s === ui.home ? focusMonster(ui, ui.s.turtle?.id) : ui.onCity?.(0, 'turtle')),
  },
  lairBounty: { ...giving('lairBounty', lairBountyStep), stays: true },
  announce: { ...command('announce'), stays: true },
  moveCancel: (ui) => {
    ui.moveFrom = -1;
    ui.cache = new WeakMap();
  },
  like: (ui) => ui.onLike?.(),
  goHome: (ui) => ui.onHome?.(),
  tutGo: (ui) => ui.onWelcome?.('full'),
  // Nobody is led who has pressed it in passing.
  tutShort: costly((ui) => ui.onWelcome?.('short')),

  evOpen: toggleEventCard,
  evChoice: ordering((ui, value, element) => answerEvent(ui, Number(value), element)),
  evHide: (ui) => {
    const id = ui.s.cityEvent?.id;
    if (id && ui.order('evPick', { event: id, choice: -1 }))
      ui.toast(t('ui.ev.hiddenToast', { title: eventTitle(id) }), 'ok');
  },
  evPickDel: forgetAnswers,

  sgOpen: toggleSiegeCard,
  sgMuster: (ui) => muster(ui, ui.serverNow() + (ui.siege?.left ?? 0)),
  muster: { stays: true, run: (ui, value) => muster(ui, Number(value)) },
  // It comes where the call was: the other half of a double tap isn't for it.
  musterOff: { stays: true, run: costly((ui) => ui.order('muster', { seconds: 0 })) },
  raidCall: { stays: true, run: callHunters },
  sgLook: (ui) => {
    foldSiegeCard(ui);
    ui.onLookGate?.();
  },

  hallCardX: hideHallCard,
  hallCardGo: (ui) => {
    hideHallCard(ui);
    showRoad(ui, 'hall');
  },
  rira: showRoad,

  // Only a page that has ended offers it: nobody can play on there.
  reloadPage: (ui) => void leaveCity({ toast: () => ui.toast(t('net.err.net'), 'err') }, () => location.reload()),
};
