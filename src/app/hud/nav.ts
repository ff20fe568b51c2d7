import { t } from '../../core/i18n';
import { buildingLevel, isRealm } from '../../core/state/city';
import { DUNGEONS } from '../../core/tables/dungeons';
import { cityZones } from '../../core/tables/zones';
import type { City } from '../../core/types/city';
import { readyGate } from '../../game/dungeon/dungeongate';
import type { GameUi } from '../gameui';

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
  `<button class="btn sm${hot ? ' gold' : ''}" data-act="${act}"${v === undefined ? '' : ` data-v="${v}"`}${title ? ` title="${title}"` : ''}><i>${icon}</i><span>${name}</span></button>`;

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
  ui.set(list, places.map(placeHtml).join(''));
}

export function closeNav(ui: GameUi): void {
  ui.nav.classList.remove('show');
  ui.dirty = true;
}
