import { t, UI_LANG } from '../../core/i18n';
import { COMMONS_PLOT, isHomeLot, isWallSlot, PORTAL_PLOT, plotFree } from '../../core/map/layout';
import { buildingLevel, districtOpen, isRealm } from '../../core/state/city';
import { BUILDINGS, buildingName } from '../../core/tables/buildings';
import { DUNGEONS } from '../../core/tables/dungeons';
import { cityZones } from '../../core/tables/zones';
import type { City } from '../../core/types/city';
import { readyGate } from '../../game/dungeon/dungeongate';
import { textButton } from '../../windows/kit/kit';
import type { GameUi } from '../gameui';

/** Where a defence can stand on the wall. */
const SLOT = 'slot';

interface Place {
  readonly act: string;
  readonly v?: number;
  readonly icon: string;
  readonly name: string;
  /** The camera is there, or something happens there. */
  readonly hot?: boolean;
  readonly title?: string;
}

const placeHtml = ({ act, v, icon, name, hot, title }: Place): string =>
  textButton('act', act, v ?? '', `<i>${icon}</i><span>${name}</span>`, { cls: hot ? 'sm gold' : 'sm', title });

/** To the gate that is in use, or else to one that could be opened. */
function dungeonPlace(city: City): Place {
  const { zin } = city;
  const busy = zin?.gate ?? zin?.run;
  const ready = readyGate(city);
  const held = DUNGEONS.findIndex(({ key }) => (zin?.keys[key] ?? 0) > 0);
  const [icon = '', ...name] = t('tz.btn').split(' ');
  const v = busy?.d ?? (ready < 0 ? Math.max(0, held) : ready);
  return { act: 'focusDungeon', v, icon, name: name.join(' '), hot: busy !== undefined, title: t('tz.gate') };
}

/** What an empty plot is for, '' for any building; nothing where nobody can build. */
function kindOfFree(city: City, id: number): string | undefined {
  if (id === PORTAL_PLOT) return 'warp';
  if (id === COMMONS_PLOT) return isRealm(city) ? undefined : 'commons';
  if (isHomeLot(id)) return districtOpen(city) ? 'home' : undefined;
  if (isWallSlot(id)) return isRealm(city) ? SLOT : undefined;
  return plotFree(city, id) ? '' : undefined;
}

/** One button for all of a kind: each press goes on to the next. */
function plotPlaces({ s, view }: GameUi): Place[] {
  const kinds = new Map<string, number[]>();
  s.plots.forEach(({ type }, id) => {
    const kind = type ?? kindOfFree(s, id);
    if (kind !== undefined) kinds.set(kind, [...(kinds.get(kind) ?? []), id]);
  });
  const { selected } = view;
  const places = [...kinds].map(([kind, ids]): Place => {
    const at = selected?.kind === 'plot' ? ids.indexOf(selected.id) : -1;
    const what = kind === SLOT ? t('def.view.slot') : kind ? buildingName(kind, isRealm(s)) : t('ui.nav.free');
    const name = ids.length > 1 ? `${what} ×${ids.length}` : what;
    const icon = kind === SLOT ? '🛡️' : (BUILDINGS[kind]?.icon ?? '➕');
    return { act: 'focusPlot', v: ids[(at + 1) % ids.length] ?? 0, icon, name, hot: at >= 0 };
  });
  return places.sort((a, b) => a.name.localeCompare(b.name, UI_LANG));
}

/** The places of the shown city, as short cuts for the camera. */
export function renderNav(ui: GameUi): void {
  const list = ui.nav.firstElementChild;
  if (!list || !ui.nav.classList.contains('show')) return;
  const { s, view } = ui;
  const places: Place[] = [{ act: 'focusCity', icon: '🏰', name: t('ui.nav.city') }];
  if (buildingLevel(s, 'mining') > 0) {
    const title = t('maden.view.go');
    places.push({ act: 'deepView', icon: '⛏️', name: t('maden.nav'), hot: view.inDeepCam === true, title });
  }
  if (isRealm(s)) places.push(dungeonPlace(s));
  cityZones(s).forEach(({ icon, name, shared }, v) => {
    const open = s.zones[v]?.unlocked || shared;
    places.push({ act: 'focusZone', v, icon, name: open ? name : `🔒 ${name}` });
  });
  if (!isRealm(s)) places.push({ act: 'focusWB', icon: '🐉', name: t('ui.zone.altar'), hot: s.worldBoss.active });
  places.push({ act: 'focusBazaar', icon: '🏪', name: t('bazaar.ui.name') });
  const rows = [places, plotPlaces(ui)].map((row) => row.map(placeHtml).join(''));
  ui.set(list, rows.join(`<h3>${t('ui.nav.plots')}</h3>`));
}

export function closeNav(ui: GameUi): void {
  ui.nav.classList.remove('show');
  ui.dirty = true;
}
