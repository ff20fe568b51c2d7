import { playCue } from '../../art/sound/mixer';
import { t } from '../../core/i18n';
import { PORTAL_PLOT } from '../../core/map/layout';
import { niceStep } from '../../core/tables/tuning';
import { cityZones } from '../../core/tables/zones';
import { arenaBattle } from '../../game/battles/arenabattle';
import { zoneRuleCap } from '../../game/heroes/zonerules';
import type { PlayerOrderName } from '../../game/orders/commands';
import { grandBountyPrice } from '../../game/town/build';
import { casinoPotCap, casinoStake } from '../../game/town/casino';
import { giftPrice, retireBlock } from '../../game/town/lord';
import { type Button, costly, ordering, orderOf, partsOf } from '../../windows/action';
import { closeModal, openModal } from '../../windows/dialogs/frame';
import { retireHtml } from '../../windows/dialogs/retire';
import { openLords } from '../../windows/selection/zone';
import { type ActionTable, command, type FrameAction, giving } from '../action';
import type { GameUi } from '../gameui';
import { focusMonster } from './frame';

/** Orders that need no more than the button's value: one or more whole numbers or ids. */
const COMMANDS = [
  'assault',
  'focus',
  'hireGuard',
  'mechSub',
  'minePrim',
  'moatUp',
  'oil',
  'orbit',
  'pick',
  'ptKick',
  'ptLead',
  'ptUp',
  'spikeUp',
  'tzOpen',
  'unlock',
  'wallUp',
  'warpHold',
] as const;

/** The panel gives way to a bar: a plot that the camera was sent to moves from beside it to the middle. */
function build(ui: GameUi, value: string): void {
  if (!orderOf(ui, 'build', value)) return;
  const { selected, cam } = ui.view;
  // He looks elsewhere by now.
  if (cam?.cleared && cam.cleared.since !== cam.camUser) return;
  if (selected?.at) ui.select({ kind: selected.kind, id: selected.id }, true);
}

/** Uses something up; the dialog it came from shows what is left. */
const spend = (name: PlayerOrderName): Button<FrameAction> =>
  ordering((ui, value) => {
    orderOf(ui, name, value);
    ui.pxModal?.re();
  });

function askRetire(ui: GameUi, value: string): void {
  const hero = ui.s.heroes.find((one) => one.id === Number(value));
  if (!hero) return;
  // Nobody takes leave who then has to stay.
  const block = retireBlock(ui.s, hero.id);
  if (block) ui.toast(block, 'err');
  else openModal(ui, retireHtml(ui.s, hero));
}

/** The camera keeps to a hero until the same button is pressed again. */
function follow(ui: GameUi, value: string): void {
  const id = Number(value);
  const { view } = ui;
  const ends = view.follow === id;
  view.follow = ends ? null : id;
  // Nor does it go on with him because a list had led there.
  if (ends && view.selected) view.selected = { kind: view.selected.kind, id: view.selected.id };
}

/** So near that one sees what he does. */
const VISIT_DIST = 34;

/** The camera comes down to a hero and goes along with him. */
function visit(ui: GameUi, id: number): void {
  const hero = ui.s.heroes.find((one) => one.id === id);
  if (!hero) return;
  ui.select({ kind: 'hero', id });
  ui.view.focus(hero.x, hero.z, VISIT_DIST);
  ui.view.follow = id;
}

function capZone(ui: GameUi, value: string): void {
  const [zone = 0, cap = 0] = value.split(':').map(Number);
  // The same limit once more would be an order to open the ground.
  if (cap === zoneRuleCap(ui.s, zone)) return;
  // The stored mode: what holds during a Crimson Moon must not become the rule for good.
  if (!ui.order('zRule', { zone, mode: ui.s.zr?.[zone]?.m ?? 0, cap })) return;
  const name = cityZones(ui.s)[zone]?.name ?? '';
  ui.toast(cap ? t('zr.capSet', { zone: name, n: cap }) : t('zr.capOff', { zone: name }), 'ok');
}

/** Entry fee or jackpot of the Gambling Hall: a step down or up, or left to follow the heroes' purses. */
function setCasino(ui: GameUi, field: 'f' | 'j', value: string): void {
  const now = { f: ui.s.cas?.f ?? null, j: ui.s.cas?.j ?? null };
  const current = field === 'f' ? casinoStake(ui.s) : casinoPotCap(ui.s);
  now[field] = value === 'auto' ? null : niceStep(current, value === '1' ? 1 : -1);
  ui.order('casino', { fee: now.f, pot: now.j });
}

/** Orders to the city, and what the selection's panel leads to. */
export const cityActions: ActionTable = {
  ...Object.fromEntries(COMMANDS.map((name) => [name, command(name)])),
  build: ordering(build),

  wallFix: { ...command('wallFix'), stays: true },
  secFix: { ...command('secFix'), stays: true },
  gates: (ui) => void ui.order('gates'),
  bell: (ui) => void ui.order('bell', { on: !ui.home.bell }),

  casFee: (ui, value) => setCasino(ui, 'f', value),
  casJack: (ui, value) => setCasino(ui, 'j', value),
  mechSale: (ui, value) => void ui.order('mechSale', { on: value === '1' }),

  // The machine stands in the home city; its far end sends for heroes, too.
  warpSend: ordering((ui, value) => void ui.orderHome('warpSend', { hero: Number(value) })),
  warpAll: ordering((ui, value) => void ui.orderHome('warpAll', { heroes: value.split(',').map(Number) })),

  // The next press on a plot pays for it.
  moveStart: {
    leaves: true,
    run: costly((ui, value) => {
      const plot = Number(value);
      if (ui.moveFrom === plot) ui.moveFrom = -1;
      else if (!ui.windows.side.asksFirst('moveStart', plot)) ui.moveFrom = plot;
    }),
  },
  swap: (ui, value) => {
    closeModal(ui);
    if (orderOf(ui, 'move', value)) playCue('build');
  },
  focusPlot: { waits: true, leaves: true, run: (ui, value) => ui.select({ kind: 'plot', id: Number(value) }, true) },

  /** The Warp Machine, or its far end, with those who can be sent. */
  travellers: {
    waits: true,
    leaves: true,
    run: (ui) => {
      ui.select({ kind: 'plot', id: PORTAL_PLOT }, true);
      if (!ui.windows.side.sideFull) ui.act('sideInfo');
      // On a low screen the list begins below the edge.
      ui.side.querySelector('[data-act="warpAll"], [data-act="warpSend"]:enabled')?.scrollIntoView({ block: 'center' });
    },
  },

  /** The hearth, with what its medals buy. */
  hearth: {
    waits: true,
    leaves: true,
    run: (ui, value) => {
      ui.select({ kind: 'plot', id: Number(value) }, true);
      if (!ui.windows.side.sideFull) ui.act('sideInfo');
      ui.side.querySelector('[data-act="ptUp"]')?.scrollIntoView({ block: 'center' });
    },
  },

  useGood: spend('useGood'),
  openChest: spend('openChest'),
  retireAsk: askRetire,
  retire: (ui, value) => {
    if (ui.order('retire', { hero: Number(value) })) closeModal(ui);
  },
  follow,
  heroWatch: {
    leaves: true,
    run: (ui, value) => {
      closeModal(ui);
      ui.view.follow = Number(value);
    },
  },
  heroVisit: { waits: true, leaves: true, run: (ui, value) => visit(ui, Number(value)) },
  selHero: {
    waits: true,
    leaves: true,
    run: (ui, value) => {
      if (ui.modalOpen) closeModal(ui);
      ui.select({ kind: 'hero', id: Number(value) }, true);
    },
  },

  bounty: giving('bounty', (_city, value) => Number(partsOf(value)[1])),
  gbounty: giving('grandBounty', grandBountyPrice),
  casFund: giving('casFund', (_city, value) => Number(value)),
  gift: giving('gift', ({ heroes }, value) => giftPrice(heroes.find(({ id }) => id === Number(value))?.level ?? 0)),
  // No question: what heroes pay for gear comes back through the shops.
  gear: ordering((ui, value) => {
    const key = value === '' ? 'gear' : `gear:${value}`;
    // As the goal card and the advisor's list have last shown it.
    const read = ui.now.agenda?.steps.find((step) => step.key === key)?.cost;
    const paid = ui.order('gear', {
      ...(value !== '' && { hero: Number(value) }),
      ...(read !== undefined && { read }),
    });
    if (paid && value === '') ui.toast(t('rira.now.gearPaid'), 'ok');
  }),
  zCap: capZone,
  skyCap: (ui, value, element) => {
    const zone = element instanceof HTMLElement ? element.dataset.z : undefined;
    ui.order('skyCap', { cap: Number(value), ...(zone !== undefined && { zone: Number(zone) }) });
  },
  focusMon: { leaves: true, run: (ui, value) => focusMonster(ui, Number(value)) },
  lords: openLords,
  city: { waits: true, run: (ui, value) => ui.onCity?.(value === '1' ? 1 : 0) },

  advShow: {
    leaves: true,
    run: (ui, value) => {
      const [plot, type] = partsOf(value);
      if (typeof plot !== 'number') return;
      ui.windows.side.advRec = { plot, type: String(type) };
      ui.select({ kind: 'plot', id: plot }, true);
    },
  },

  // It stands in the home city; the card of a tournament leads here from the other one, too.
  watchArena: (ui) => {
    const { pending, last } = ui.home.arena;
    if (pending && ui.watching === null) ui.orderHome('arenaSeen');
    if (last) ui.onWatchFight?.(arenaBattle(last));
  },
};
