import { Color } from 'three';
import { esc } from '../../core/esc';
import { fmtNum, t } from '../../core/i18n';
import { BAZAAR_SECTOR, BAZAAR_STALLS, polarPoint, WORLD_BOSS_SPOT } from '../../core/map/layout';
import { passLabelPoint, sectorPoint } from '../../core/map/zonegeo';
import { hallLevel } from '../../core/state/city';
import { CLASS_BY_ID } from '../../core/tables/classes';
import { DUNGEONS } from '../../core/tables/dungeons';
import { sharedKind, type Zone } from '../../core/tables/zones';
import { fmtClock } from '../../core/timefmt';
import type { City } from '../../core/types/city';
import type { Point } from '../../core/types/hero';
import { cubeHeroesInside, cubePhaseNumber, cubeRealmOpen } from '../../game/cube/record';
import { STEWARD_HALL, stewardOpen, TRADE_SPOT } from '../../game/town/goods';
import { bazaarOpen, missionsOpen } from '../../game/town/opened';
import { cubeClock } from '../../net/cubeclock';
import { serverClock } from '../../net/serverclock';
import type { CityView } from '../city';
import type { Label } from '../types';
import { flagLabel, placeLabel, proj, spells, writeLabel } from './labelkit';
import { underName } from './namegrid';

/** Names of zones, gates, stalls and the few fixed places of the city. */

const SMALL_PLACE_DIST = 70;
const STONE_DIST = 110;
const STALL_DIST = 45;
const BAZAAR_BAND = [30, 110] as const;
const VOLUNTEERS = 8;
const SKY_LABEL_HEIGHT = 49;
const PASS_LABEL_HEIGHT = 9;

const BOARD: Point = polarPoint(7.6, 278);
const BAZAAR: Point = polarPoint((BAZAAR_SECTOR.r0 + BAZAAR_SECTOR.r1) / 2, (BAZAAR_SECTOR.a0 + BAZAAR_SECTOR.a1) / 2);

const AWNING_PLAIN = 0xc0392b;
const WHITE = new Color(0xffffff);

function zoneAnchor(zone: Zone): Point {
  if (zone.belt === undefined) return sectorPoint(zone, 0.12, 0);
  return sectorPoint(zone, zone.edge ? 0.05 : 0.5, 0.06);
}

function zoneText(city: City, zone: Zone, index: number, open: boolean, pvp: boolean): string {
  const levels = zone.wild ? t('zr.lvWild') : t('view.view.zoneLevels', { min: zone.minL, max: zone.maxL });
  const kind = pvp ? ' · ⚔️ PvP' : zone.shared ? ` · ${t('view.view.zoneShared')}` : '';
  const bounty = city.zones[index]?.bounty;
  const icon = zone.front ? `${zone.icon} ` : '';
  return `${open ? '' : '🔒 '}${icon}<b>${esc(zone.name)}</b><small>${levels}${kind}${bounty ? ` · 💰${fmtNum(bounty)}` : ''}</small>`;
}

function labelZones(view: CityView, city: City): void {
  const { labels, cam } = view;
  view.zones.forEach((zone, index) => {
    const open = city.zones[index]?.unlocked === true || zone.shared !== undefined;
    const pvp = sharedKind(city, index) === 'pvp';
    const lock = labels.zoneLocks[index];
    if (lock) lock.visible = !open && !labels.hideLocks;
    const label = labels.zoneLabels[index];
    const [x, z] = zoneAnchor(zone);
    if (label && placeLabel(view, label, x, 6, z) && spells(view, label)) {
      writeLabel(label, zoneText(city, zone, index, open, pvp));
      flagLabel(label, 'lock', !open);
      flagLabel(label, 'pvp', pvp);
    }
    const pass = labels.passLabel;
    if (!zone.front || !pass || cam.inFront) return;
    const [px, pz] = passLabelPoint(zone, cam.target.x, cam.target.z);
    const height = zone.front.sky ? SKY_LABEL_HEIGHT : PASS_LABEL_HEIGHT;
    // Several passes may share it.
    if (!placeLabel(view, pass, px, height, pz)) return;
    writeLabel(pass, zoneText(city, zone, index, open, pvp));
    flagLabel(pass, 'lock', !open);
    flagLabel(pass, 'pvp', pvp);
  });
}

function dungeonState(city: City, d: number) {
  const state = city.zin;
  const run = state?.run;
  const dungeon = DUNGEONS[d];
  if (run?.d === d) {
    if (city.time >= run.t0) return t('tz.lbl.in');
    const away = city.heroes.some((hero) => hero.state === 'away' && run.heroes.includes(hero.id));
    return t(away ? 'tz.lbl.prep' : 'tz.lbl.walk', { time: fmtClock(run.t0 - city.time) });
  }
  if (state?.gate?.d === d) return t('tz.lbl.open', { n: state.gate.heroes.length, max: VOLUNTEERS });
  return t('tz.lbl.keys', { n: (dungeon && state?.keys[dungeon.key]) || 0 });
}

function labelDungeons(view: CityView, city: City): void {
  const { labels } = view;
  const { tzg } = view.places;
  if (!tzg?.built || !labels.showLabels) return;
  for (const { d, x, z } of tzg.gates) {
    const dungeon = DUNGEONS[d];
    const label = labels.tzLabels[d];
    if (!dungeon || !label || !placeLabel(view, label, x, 13.5, z) || !spells(view, label)) continue;
    const state = dungeonState(city, d);
    writeLabel(label, `${dungeon.icon} <b>${esc(dungeon.gate)}</b><small>${esc(dungeon.name)} · ${state}</small>`);
  }
  const gate = city.zin?.gate;
  const stone = labels.tzStoneLabel;
  if (!gate || !stone || view.cam.dist >= STONE_DIST) return;
  if (!placeLabel(view, stone, tzg.stone[0], 6, tzg.stone[1]) || !spells(view, stone)) return;
  const volunteers = t('tz.lbl.open', { n: gate.heroes.length, max: VOLUNTEERS });
  writeLabel(stone, `🗿 <b>${t('tz.stone')}</b><small>${volunteers}</small>`);
}

function cubeState(city: City) {
  if (city.kup?.run) return t('kupv.lbl.in', { n: cubeHeroesInside(city).length });
  return t(cubeRealmOpen(cubePhaseNumber(cubeClock(serverClock()))) ? 'kupv.lbl.open' : 'kupv.lbl.shut');
}

function labelCubeGate(view: CityView, city: City): void {
  const { cubeGate } = view.places;
  const { cubeLabel } = view.labels;
  if (!cubeLabel || !cubeGate?.built || !cubeGate.group.visible || !view.labels.showLabels) return;
  if (!placeLabel(view, cubeLabel, cubeGate.x, 14.2, cubeGate.z) || !spells(view, cubeLabel)) return;
  writeLabel(cubeLabel, `🧊 <b>${t('kupv.gate')}</b><small>${cubeState(city)}</small>`);
}

/** Each stall wears the colour of the hero who rents it. */
function updateBazaar(view: CityView, city: City): void {
  const { town, cam } = view;
  let owned = 0;
  town.stalls.forEach((stall, i) => {
    const id = city.bazaar?.stalls[i] ?? -1;
    const owner = id >= 0 ? city.heroes.find((hero) => hero.id === id) : undefined;
    if (owner) owned++;
    const now = owner?.id ?? -1;
    if (stall.owner !== now) {
      stall.owner = now;
      stall.awning.visible = owner !== undefined;
      stall.mat.color.set((owner && CLASS_BY_ID[owner.cls]?.color) ?? AWNING_PLAIN).lerp(WHITE, 0.15);
      view.drawing.dirty = true;
    }
    const spot = BAZAAR_STALLS[i];
    if (!owner || !spot || cam.dist > STALL_DIST || !view.labels.showHeroLabels) return;
    const [x, z] = polarPoint(spot.r, spot.a);
    if (placeLabel(view, stall.label, x, 3.1, z) && spells(view, stall.label)) {
      writeLabel(stall.label, esc(t('bazaar.view.owner', { name: owner.name })));
    }
  });
  const label = town.bazaarLabel;
  if (!label || !bazaarOpen(city) || !view.labels.showLabels) return;
  if (cam.dist < BAZAAR_BAND[0] || cam.dist > BAZAAR_BAND[1]) return;
  if (placeLabel(view, label, BAZAAR[0], 4.5, BAZAAR[1]) && spells(view, label)) {
    writeLabel(label, t('bazaar.view.label', { n: owned, max: town.stalls.length }));
  }
}

/** Heroes who stand there are read first, as before a house. */
const placeBehindNames = (view: CityView, label: Label, [x, z]: Point, height: number): boolean =>
  !(proj(view, label, x, height, z) && underName(label.lc, 'lines')) && placeLabel(view, label, x, height, z);

function labelFixed(view: CityView, city: City): void {
  const { labels } = view;
  if (labels.showLabels && view.cam.dist < SMALL_PLACE_DIST) {
    const { kahyaLabel, boardLabel } = labels;
    // Who founds a city is told that those with names are his heroes.
    const named = stewardOpen(city) || hallLevel(city) > 1;
    if (kahyaLabel && named && placeBehindNames(view, kahyaLabel, TRADE_SPOT, 3.4) && spells(view, kahyaLabel)) {
      const key = stewardOpen(city) ? 'view.view.kahyaLabel' : 'view.view.kahyaSoon';
      writeLabel(kahyaLabel, t(key, { n: STEWARD_HALL }));
    }
    if (boardLabel && missionsOpen(city)) placeBehindNames(view, boardLabel, BOARD, 3.8);
  }
  if (view.realm || !labels.wbLabel) return;
  if (placeLabel(view, labels.wbLabel, WORLD_BOSS_SPOT[0], 7, WORLD_BOSS_SPOT[1]) && spells(view, labels.wbLabel)) {
    writeLabel(labels.wbLabel, t(city.worldBoss.active ? 'view.view.altarActive' : 'view.view.altarIdle'));
  }
}

export function labelPlaces(view: CityView, city: City): void {
  labelZones(view, city);
  labelDungeons(view, city);
  labelCubeGate(view, city);
  labelFixed(view, city);
  updateBazaar(view, city);
}
