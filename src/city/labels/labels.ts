import { Matrix4, type Mesh } from 'three';
import { esc } from '../../core/esc';
import { holdCityFactors, releaseCityFactors } from '../../core/formulas/formulas';
import { buildingSpot, isWallSlot } from '../../core/map/layout';
import { clamp } from '../../core/math';
import { heroMaxHp } from '../../core/state/hero';
import { CLASS_BY_ID } from '../../core/tables/classes';
import { firstName } from '../../core/tables/names';
import type { City } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';
import { hasMech } from '../../game/heroes/mechstate';
import type { CityView } from '../city';
import type { HeroFigure, Label, LabelBox, ScreenBox } from '../types';
import { chatter, updateBarks } from './barks';
import { flagLabel, placeLabel, proj, setHealth, showLbl, spells, unpaint, writeLabel } from './labelkit';
import { labelMonsters } from './monsterlabels';
import { clearNames, takeRoom, underName } from './namegrid';
import { labelPlaces } from './placelabels';

/** Names, levels and health over everything in the city. */

/** Names over things, and which of them the last pass showed. */
export class Labels {
  showLabels = true;
  showHeroLabels = true;
  hideLocks = false;
  labelHz = 20;
  labelAcc = 0;
  lblSelK = '';
  lblSelI = -1;
  lblShow = 0;
  lblHeroes = 0;
  labelGen = 0;
  /** Quarters of a second: in each of them the words of a label are looked up once. */
  spelling = 0;
  labelShown: Label[] = [];
  labelNext: Label[] = [];
  /** Where chips and buttons lie over the picture, in its pixels. */
  hudBoxes: readonly ScreenBox[] = [];
  readonly heroOrder: City['heroes'] = [];
  readonly lblOut: LabelBox = { wx: 0, wz: 0, vis: false, x: 0, y: 0, w: 0, h: 0 };
  readonly labelCam = new Matrix4();
  zoneLabels: Label[] = [];
  zoneLocks: Mesh[] = [];
  zoneRings: Mesh[] = [];
  passLabel: Label | null = null;
  tzLabels: Label[] = [];
  tzStoneLabel: Label | null = null;
  cubeLabel: Label | null = null;
  wbLabel: Label | null = null;
  kahyaLabel: Label | null = null;
  boardLabel: Label | null = null;
}

export const LABEL_HZ = 20;
export const SAVER_LABEL_HZ = 10;
const SPELL_EVERY = 0.25;

const HERO_DIST = 75;
const PLOT_DIST = 110;

function camMoved({ camera, labels: { labelCam } }: CityView): boolean {
  if (camera.matrixWorld.equals(labelCam)) return false;
  labelCam.copy(camera.matrixWorld);
  return true;
}

function mechBar({ label }: HeroFigure, share: number): void {
  const { lc } = label;
  if (lc.mkw === share) return;
  lc.mkw = share;
  if (!lc.mkb) {
    if (share < 0) return;
    const bar = document.createElement('div');
    bar.className = 'hp mkb';
    lc.mkb = document.createElement('i');
    bar.append(lc.mkb);
    label.append(bar);
  }
  if (lc.mkb.parentElement) lc.mkb.parentElement.style.display = share < 0 ? 'none' : '';
  lc.mkb.style.width = `${Math.max(0, share)}%`;
}

function labelHero(view: CityView, city: City, hero: Hero, chosen: boolean): void {
  const figure = view.people.heroes.get(hero.id);
  if (!figure || hero.state === 'away' || figure.inside || figure.veil) return;
  const inBand = view.cam.dist < HERO_DIST && view.labels.showHeroLabels;
  if (!chosen && !inBand) return;
  if (view.people.walkers.some((walker) => walker.id === hero.id)) return;
  const dead = hero.state === 'dead';
  const { label, group, kx, kz } = figure;
  const height = group.position.y + figure.body.position.y + (dead ? 1.6 : 2.25);
  if (!proj(view, label, figure.x + kx, height, figure.z + kz) || !takeRoom(label.lc, chosen)) return;
  showLbl(view, label);
  if (spells(view, label)) {
    const icon = CLASS_BY_ID[hero.cls]?.icon ?? '';
    writeLabel(label, `${icon} ${esc(firstName(hero.name))} <b>${hero.level}</b>`);
  }
  setHealth(label, figure.hpBar, hero.hp / heroMaxHp(city, hero));
  mechBar(figure, hero.mech && hasMech(city, hero) ? Math.round(clamp(hero.mech.f, 0, 1) * 100) : -1);
  flagLabel(label, 'sel', chosen);
  flagLabel(label, 'dead', dead);
}

function labelHeroes(view: CityView, city: City): void {
  const { selected } = view;
  const { heroOrder: order } = view.labels;
  const chosen = selected?.kind === 'hero' ? selected.id : -1;
  clearNames();
  order.length = 0;
  for (const hero of city.heroes) order.push(hero);
  order.sort((a, b) => Number(b.id === chosen) - Number(a.id === chosen) || b.level - a.level);
  // What the city adds to their health isn't worked out again for each of them.
  holdCityFactors(city);
  for (const hero of order) labelHero(view, city, hero, hero.id === chosen);
  releaseCityFactors();
}

function labelGuest(view: CityView): void {
  const { guest } = view.people;
  if (!guest?.group.visible || view.cam.dist >= HERO_DIST || !view.labels.showHeroLabels) return;
  const { x, y, z } = guest.group.position;
  placeLabel(view, guest.label, x, y + guest.body.position.y + 2.25, z);
}

function labelPlots(view: CityView, city: City): void {
  if (!view.labels.showLabels || view.cam.dist >= PLOT_DIST) return;
  view.town.plots.forEach(({ group, label, top }, index) => {
    if (!group.parent) return;
    const type = city.plots[index]?.type;
    const spot = buildingSpot(index);
    const height = isWallSlot(index)
      ? top + 0.7
      : !type
        ? 1
        : index === 0
          ? top + 0.8
          : type === 'warp'
            ? 8.2
            : Math.max(2, top + 0.2);
    // Who passes a house is read first; its number comes back behind him.
    if (type && proj(view, label, spot[0], height, spot[1]) && underName(label.lc)) return;
    placeLabel(view, label, spot[0], height, spot[1]);
  });
}

/** Whether what is chosen, or which names are wanted, is another since the last pass. */
function wishesChanged(view: CityView, city: City): boolean {
  const { labels } = view;
  const kind = view.selected?.kind ?? '';
  const id = view.selected?.id ?? -1;
  const flags = (labels.showLabels ? 1 : 0) + (labels.showHeroLabels ? 2 : 0);
  const count = city.heroes.length;
  if (kind === labels.lblSelK && id === labels.lblSelI && flags === labels.lblShow && count === labels.lblHeroes)
    return false;
  labels.lblSelK = kind;
  labels.lblSelI = id;
  labels.lblShow = flags;
  labels.lblHeroes = count;
  return true;
}

export function updateLabels(view: CityView, city: City, dt: number): void {
  const { labels } = view;
  const moved = camMoved(view);
  chatter(view, city);
  const changed = wishesChanged(view, city);
  labels.labelAcc += dt;
  const period = labels.labelHz > 0 ? 1 / labels.labelHz : 0;
  if (!moved && !changed && labels.labelAcc < period) return;
  labels.labelAcc = moved || changed ? 0 : Math.min(labels.labelAcc - period, period);
  labels.labelGen++;
  labels.spelling = Math.floor(view.time / SPELL_EVERY);
  labels.labelNext.length = 0;
  updateBarks(view);
  labelHeroes(view, city);
  labelGuest(view);
  labelMonsters(view, city);
  labelPlots(view, city);
  labelPlaces(view, city);
  for (const label of labels.labelShown) if (label.lc.gen !== labels.labelGen) unpaint(label);
  const shown = labels.labelShown;
  labels.labelShown = labels.labelNext;
  labels.labelNext = shown;
}

/** Where a plot or hero and its label are, for fingers that point at them. One record serves all calls. */
export function labelBox(view: CityView, kind: 'plot' | 'hero', id: number, withSize = false): LabelBox | null {
  const { lblOut: out } = view.labels;
  const hero = kind === 'hero' ? view.people.heroes.get(id) : undefined;
  const plot = kind === 'plot' ? view.town.plots[id] : undefined;
  if (hero && !hero.inside && !hero.away) {
    out.wx = hero.x;
    out.wz = hero.z;
  } else if (plot?.group.parent) [out.wx, out.wz] = buildingSpot(id);
  else return null;
  const label = (hero ?? plot)?.label;
  if (!label) return null;
  // One that makes room for a button or for its neighbours isn't drawn.
  out.vis = label.lc.vis && label.lc.gen !== 0;
  out.x = label.lc.wpx;
  out.y = label.lc.wpy;
  out.w = withSize && out.vis ? label.offsetWidth : 0;
  out.h = withSize && out.vis ? label.offsetHeight : 0;
  return out;
}
