import { t } from '../../core/i18n';
import { bestTeam, dgCrew, missionModal } from '../../panels/dialogs/crew';
import { openReplay } from '../../panels/dialogs/fight';
import { closeModal, openModal } from '../../panels/dialogs/frame';
import { retireHtml } from '../../panels/dialogs/retire';
import { speedModal } from '../../panels/dialogs/speed';
import { renderSide } from '../../panels/side/frame';
import { openRealmMap, openSkyMap } from '../../panels/side/gate';
import { openLords } from '../../panels/side/zone';
import type { HeroSort } from '../../panels/uitypes';
import { nameArgs, type PlayerOrderName } from '../../rules/commands';
import { type Action, type ActionTable, command, flip, partsOf, redraw } from '../action';
import type { GameUi } from '../gameui';
import { focusMonster } from './frame';

/** The first press asks, the second one acts. */
const armed =
  (field: 'demolishArm' | 'cancelArm', name: 'demolish' | 'cancelBuild'): Action =>
  (ui, value) => {
    const plot = Number(value);
    if (ui[field] !== plot) {
      ui[field] = plot;
      return;
    }
    ui[field] = -1;
    ui.order(name, { plot });
  };

/** Uses something up; the dialog it came from shows what is left. */
const spend =
  (name: PlayerOrderName): Action =>
  (ui, value) => {
    ui.order(name, ...nameArgs(name, partsOf(value)));
    redraw(ui);
  };

function askRetire(ui: GameUi, value: string): void {
  const hero = ui.s.heroes.find((one) => one.id === Number(value));
  if (!hero) return;
  openModal(ui, retireHtml(hero));
}

/** The camera keeps to a hero until the same button is pressed again. */
function follow(ui: GameUi, value: string): void {
  const id = Number(value);
  ui.view.follow = ui.view.follow === id ? null : id;
}

function capZone(ui: GameUi, value: string): void {
  const [zone = 0, cap = 0] = value.split(':').map(Number);
  // The stored mode: what holds during a Crimson Moon must not become the rule for good.
  ui.order('zRule', { zone, mode: ui.s.zr?.[zone]?.m ?? 0, cap });
}

function pickCrew(ui: GameUi, value: string): void {
  if (!ui.misSel) return;
  flip(ui.misSel.sel, Number(value));
  ui.pxModal?.re();
}

function pickParty(ui: GameUi, value: string): void {
  const { s, misSel } = ui;
  const party = s.parties?.find((one) => one.id === Number(value));
  const mission = s.missions.list.find((one) => one.id === misSel?.id);
  if (!party || !mission || !misSel) return;
  misSel.sel = dgCrew(s, mission, party).map((hero) => hero.id);
  ui.pxModal?.re();
}

function sendTeam(ui: GameUi, mission: number, team: readonly number[]): boolean {
  if (team.length === 0) {
    ui.toast(t('mission.ui.autoNone'), 'err');
    return false;
  }
  const sent = ui.order('misSend', { mission, heroes: team });
  if (sent) ui.toast(t('mission.ui.sent'), 'ok');
  return sent;
}

const HERO_SORTS: readonly string[] = ['level', 'power', 'gold', 'happy'] satisfies HeroSort[];

/** Management window, selection bar and panel. */
export const cityActions: ActionTable = {
  close: (ui) => {
    if (ui.compactSel()) ui.sideFull = false;
    else ui.select(null);
  },
  deselect: (ui) => ui.select(null),
  sideInfo: (ui) => {
    ui.sideFull = !ui.sideFull;
    renderSide(ui);
    ui.onPanelUp?.();
  },
  sideDesc: (ui) => {
    ui.sideDesc = !ui.sideDesc;
    ui.side.classList.toggle('sdesc', ui.sideDesc);
  },

  build: command('build'),
  upgrade: command('upgrade'),
  finishNow: command('finishNow'),
  speedUp: (ui, value) => speedModal(ui, Number(value)),
  demolish: armed('demolishArm', 'demolish'),
  cancelBuild: armed('cancelArm', 'cancelBuild'),
  moveStart: (ui, value) => {
    const plot = Number(value);
    ui.moveFrom = ui.moveFrom === plot ? -1 : plot;
  },
  focus: command('focus'),
  blater: (ui) => {
    ui.laterOpen = !ui.laterOpen;
  },
  focusPlot: (ui, value) => ui.select({ kind: 'plot', id: Number(value) }, true),

  useGood: spend('useGood'),
  openChest: spend('openChest'),
  gift: command('gift'),
  pick: command('pick'),
  retireAsk: askRetire,
  retire: (ui, value) => {
    if (ui.order('retire', { hero: Number(value) })) closeModal(ui);
  },
  warpHold: command('warpHold'),
  warpSend: command('warpSend'),
  follow,
  heroWatch: (ui, value) => {
    closeModal(ui);
    ui.view.follow = Number(value);
  },
  selHero: (ui, value) => {
    if (ui.modalOpen) closeModal(ui);
    ui.select({ kind: 'hero', id: Number(value) }, true);
  },

  unlock: command('unlock'),
  bounty: command('bounty'),
  gbounty: command('grandBounty'),
  zCap: capZone,
  skyCap: (ui, value, element) => {
    const zone = element instanceof HTMLElement ? element.dataset.z : undefined;
    ui.order('skyCap', { cap: Number(value), ...(zone !== undefined && { zone: Number(zone) }) });
  },
  focusMon: (ui, value) => focusMonster(ui, Number(value)),
  hireGuard: command('hireGuard'),
  assault: command('assault'),
  lords: openLords,
  city: (ui, value) => ui.onCity?.(value === '1' ? 1 : 0),
  skyMap: openSkyMap,
  realmMap: openRealmMap,

  mtab: (ui, value) => {
    ui.mtab = value;
    ui.act('tab', 'manage');
  },
  mbld: (ui, value) => {
    ui.mbld = value;
  },
  edict: command('edict'),
  project: command('project'),
  offer: command('offer'),
  advShow: (ui, value) => {
    const [plot, type] = partsOf(value);
    if (typeof plot !== 'number') return;
    ui.closeLeft();
    ui.advRec = { plot, type: String(type) };
    ui.select({ kind: 'plot', id: plot }, true);
  },

  heroPick: (ui, value) => {
    ui.heroPick = Number(value);
    ui.heroDetAt = 0;
  },
  heroRefresh: (ui) => {
    ui.heroResort = true;
    ui.heroesHtml = '';
  },
  sort: (ui, value) => {
    if (!HERO_SORTS.includes(value)) return;
    ui.sortKey = value as HeroSort;
    ui.heroResort = true;
    ui.heroesHtml = '';
  },

  misPick: (ui, value) => missionModal(ui, Number(value)),
  misToggle: pickCrew,
  misParty: pickParty,
  misSend: (ui) => {
    if (ui.misSel && sendTeam(ui, ui.misSel.id, ui.misSel.sel)) closeModal(ui);
  },
  misAuto: (ui) => {
    if (ui.misSel) ui.misSel.sel = bestTeam(ui, ui.misSel.id);
    ui.pxModal?.re();
  },
  misAutoSend: (ui, value) => void sendTeam(ui, Number(value), bestTeam(ui, Number(value))),
  misPrize: command('misPrize'),
  misRush: command('misRush'),

  replay: (ui) => {
    if (ui.s.arena.pending) ui.order('arenaSeen');
    if (ui.s.arena.last) openReplay(ui, ui.s.arena.last);
  },
  watchArena: (ui) => {
    if (ui.s.arena.pending) ui.order('arenaSeen');
    ui.onWatchArena?.();
  },
};
