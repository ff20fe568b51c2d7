/*
 * Keeps the drawn plots, mine tunnels and running machines in step with the city's state.
 * syncPlots compares a key string for each plot with the one last drawn and, where they differ,
 * clears the group and rebuilds it through slotPlot or buildPlot. growPlots then raises what was
 * just built, and updateBldLive advances the machines in view. Meshes either own their geometry,
 * marked by userData.ownGeo and freed on clearing, or borrow a cached one that other plots may
 * still use. syncMine places the tunnels, showDepths makes the cave when it is first looked into,
 * and defMuzzle finds where a wall tower's shot begins.
 */
import { type BufferGeometry, Group, Mesh, type MeshBasicMaterial, type Object3D, type PointsMaterial } from 'three';
import { settle } from '../../art/drawing/quietscene';
import { castleLook } from '../../art/models/buildings/castlelook';
import { constructionSite, ROUND_TOWER_HEIGHT, roundTower, sundial } from '../../art/models/buildings/cityprops';
import { joinParts, meshCache } from '../../art/models/kit';
import { wallLevel } from '../../core/formulas/wall';
import { t } from '../../core/i18n';
import {
  CITY_RADII,
  COMMONS_PLOT,
  coveringPlot,
  isDistrictSlot,
  isDoublePlot,
  isWallSlot,
  PLOT_SLOTS,
  PORTAL_PLOT,
  polarPoint,
  siteNeighbours,
} from '../../core/map/layout';
import { buildingLevel, districtOpen, isRealm, plotOfKind } from '../../core/state/city';
import { BUILDINGS, buildingName } from '../../core/tables/buildings';
import type { City, Plot } from '../../core/types/city';
import type { Point } from '../../core/types/hero';
import { depthsMouths } from '../../game/hunt/mouths';
import { chosen } from '../../settings/switches';
import type { CityView } from '../city';
import { emptyPlotBed } from '../ground/groundgeo';
import { lightPoolSprite } from '../ground/lamps';
import { grownParts } from '../grown';
import type { GrownParts } from '../grownparts';
import { writeLabel } from '../labels/labelkit';
import type { CityStone, DepthsCave, Label, LiveMachinery, PlotView, ShadowBlobs, Stall } from '../types';
import { castleKey, dressCastle } from './castledress';
import { buildingModel, hasModel } from './models';
import { WALL_SCALE } from './wall';
import { setGate } from './warp';

/** The buildings on their plots. A plot is built anew only when something about it has changed. */

/** Buildings, street and market. */
export class Town {
  /**
   * Indexed by plot id, in step with the city's own plots.
   */
  readonly plots: PlotView[] = [];
  /**
   * By plot id, with entries just for plots that have moving machinery.
   */
  readonly bldLive = new Map<number, LiveMachinery>();
  /** Trees inside the outer ring road. */
  cityTrees: Point[] = [];
  stalls: Stall[] = [];
  bazaarLabel: Label | null = null;
  /** Painted on the ground while the sun casts none. */
  shades: ShadowBlobs | null = null;
  cstone: CityStone | null = null;
  districtDeco: Group | null = null;
  districtShown = false;
  cityGroundDraw: () => void = () => {};
  roadRepaint: () => void = () => {};
  roadLook: 'stone' | 'light' = chosen('road');
  lampGlow: PointsMaterial | null = null;
  lampPool: MeshBasicMaterial | null = null;
  lampGlass: MeshBasicMaterial | null = null;
  stakeTier = 0;
}

/** The mine below the city. */
export class Depths {
  tunnels: Group[] = [];
  mouthKey = '';
  mouthAt: readonly Point[] = [];
  cave: DepthsCave | null = null;
  /** The Depths are drawn, not the land above. */
  deepOn = false;
}

/**
 * Share of the growth per unit of dt, so full height is reached after 0.4.
 */
const GROW_SPEED = 2.5;
const DUST = 0xc8b89a;
const MOTES = 0xffe9a8;
/** Height of the towers under the wall's defences, by the wall's level. */
const SLOT_BASE_HEIGHT = [0.8, 0.9, 1, 1.1, 1.2, 1.3] as const;

/**
 * A wall level beyond the table leaves the tower unstretched.
 */
const slotStretch = (city: City): number => SLOT_BASE_HEIGHT[wallLevel(city)] ?? 1;
/** Top of the towers under the wall's defences. */
export const slotLift = (city: City): number => ROUND_TOWER_HEIGHT * WALL_SCALE * slotStretch(city) + 0.1;

/**
 * Borrowed from the cache, so it must not be added as owned geometry.
 */
const scaffold = (large: boolean): BufferGeometry => meshCache(`scaffold ${large}`, () => constructionSite(large));

/**
 * Pass own just for geometry made for this one mesh: clearPlot will dispose of it.
 */
function addMesh(view: CityView, parent: Object3D, geometry: BufferGeometry, own = false): Mesh {
  const mesh = new Mesh(geometry, view.lambert);
  mesh.castShadow = mesh.receiveShadow = true;
  if (own) mesh.userData.ownGeo = true;
  parent.add(mesh);
  return mesh;
}

function clearPlot(group: Group): void {
  group.traverse((node) => {
    if (node instanceof Mesh && node.userData.ownGeo) node.geometry.dispose();
  });
  group.clear();
  // A leftover counter would make the next content of the plot grow.
  delete group.userData.grow;
}

// What a plot says of itself

function plotLabel(city: City, plot: Plot, slot: boolean): string {
  const icon = BUILDINGS[plot.type ?? '']?.icon ?? '';
  if (!plot.type) return `${slot ? '🛡️' : ''}<span class="plus">+</span>`;
  if (!plot.build) return `${icon}<b>${plot.level}</b>`;
  // An upgrade from level 3 reads 3→4, while a first build shows the target level alone.
  const from = plot.level > 0 ? `${plot.level}→` : '';
  return `🏗️${icon}<b title="${buildingName(plot.type, isRealm(city))}">${from}${plot.build.to}</b>`;
}

function showLabel(city: City, site: PlotView, plot: Plot, slot: boolean): void {
  writeLabel(site.label, plotLabel(city, plot, slot));
  site.label.classList.toggle('empty', !plot.type);
  // The label element is reused, so the hint has to be emptied once the slot is taken.
  if (slot) site.label.title = plot.type ? '' : t('def.view.slot');
}

// Growing

function celebrate(view: CityView, id: number, y: number, big: boolean): void {
  const { r, a } = PLOT_SLOTS[id] ?? { r: 0, a: 0 };
  const [x, z] = polarPoint(r, a);
  view.fx.sparkle(x, z, MOTES, big ? 40 : 24, big ? 3 : 1.4, y);
  view.fx.burst(x, z, DUST, big ? 20 : 12, big ? 4 : 3, big ? 0.25 : 0.2, y);
}

/** Newly built, a house rises from the ground. */
export function growPlots(view: CityView, dt: number): void {
  for (const { group } of view.town.plots) {
    if (group.userData.grow === undefined) continue;
    view.drawing.act.anim = true;
    group.userData.grow += dt;
    const share = Math.min(1, group.userData.grow * GROW_SPEED);
    // Fast at first and slow at the end: half of the time already gives 0.05 + 0.95 × 0.875, about
    // 0.88 of the height.
    const high = 0.05 + 0.95 * (1 - (1 - share) ** 3);
    // Growth overwrites the vertical scale and ends at 1, so a direct child with a height scale of
    // its own has to be marked as fixed.
    for (const child of group.children) if (!child.userData.fixed) child.scale.y = high;
    // Groups with automatic matrix updates switched off wouldn't show the new scale by themselves.
    if (!group.matrixWorldAutoUpdate) settle(group);
    if (share === 1) delete group.userData.grow;
  }
}

// Building one plot

/** A tower of the wall: its base belongs to the wall, its defence stands on top. */
function slotPlot(view: CityView, city: City, id: number, site: PlotView, plot: Plot, grow: boolean): void {
  const base = new Mesh(
    meshCache('slot tower', () => roundTower(WALL_SCALE)),
    view.slotMat,
  );
  base.castShadow = base.receiveShadow = true;
  base.scale.y = slotStretch(city);
  // Keeps growPlots from replacing the stretch that fits the base to the wall's level.
  base.userData.fixed = true;
  const top = new Group();
  // defMuzzle uses the same lift, so shots start where the defence stands.
  const lift = slotLift(city);
  top.position.y = lift;
  site.group.add(base, top);
  let high = 0.1;
  // An empty slot, or one still at level 0, gets the sundial mark instead of a model.
  const model = plot.type && plot.level > 0 ? buildingModel(plot.type, plot.level, plot.focus, true) : null;
  if (plot.type && model) {
    addMesh(view, top, model, true);
    model.computeBoundingBox();
    high = model.boundingBox?.max.y ?? high;
    const lit = grownParts()?.defenceGlowGeometry(plot.type, plot.level);
    if (lit) {
      const glow = new Mesh(lit, view.glowMat);
      glow.userData.ownGeo = true;
      top.add(glow);
    }
  } else addMesh(view, top, meshCache('slot mark', sundial)).castShadow = false;
  if (plot.build) {
    addMesh(view, top, scaffold(false)).scale.set(0.4, 0.38, 0.4);
    // The scaffold may be taller than a small defence or the bare mark, and the plot's top has to
    // clear both.
    high = Math.max(high, 2.1);
  }
  site.top = lift + high;
  if (grow) {
    celebrate(view, id, lift, false);
    // Lowered at once, so the new defence isn't seen at full height before growPlots first runs.
    top.scale.y = 0.05;
    site.group.userData.grow = 0;
  }
  showLabel(city, site, plot, true);
}

const isBig = (id: number): boolean => id === 0 || id === PORTAL_PLOT;

/** All free plots share theirs. */
const plotBed = (big: boolean): BufferGeometry => meshCache(`plot bed ${big}`, () => emptyPlotBed(big));

function modelOf(city: City, id: number, plot: Plot): BufferGeometry {
  if (plot.type && plot.level > 0) {
    // Homes take their plot id as variant, so the shape depends on where the house stands; other
    // kinds use their focus.
    const variant = plot.type === 'home' ? String(id) : plot.focus;
    const look = id === 0 ? castleLook(city.cosm) : undefined;
    const model = buildingModel(plot.type, plot.level, variant, isRealm(city), look);
    if (model) return model;
  }
  return plot.build ? constructionSite(isBig(id) || isDoublePlot(id), true) : plotBed(isBig(id));
}

/** Models of single plots stretch over the ground of two. */
function stretch(mesh: Mesh): void {
  mesh.scale.set(0.85, 1, 1.45);
  mesh.position.x = -0.8;
}

/** What moves and shines on the research center and the Mech Works. */
function addMachinery(view: CityView, id: number, { type, level }: Plot, site: PlotView): void {
  const parts = grownParts();
  const { mechs } = view;
  // Without the loaded parts the building stands there, but nothing on it moves or shines.
  if (!type || !parts || !mechs) return;
  const lit = parts.labGlowGeometry(type, level);
  // Building types without a glow geometry end here, so this also decides which ones get a
  // machine.
  if (!lit) return;
  const glow = new Mesh(lit, view.glowMat);
  glow.userData.ownGeo = true;
  const machine = new parts.LabMachinery(type, level, view.lambert, mechs.puffs);
  site.group.add(glow, machine.group);
  // The entry makes updateBldLive run the machine and makes syncPlots leave matrix updates
  // switched on for this plot.
  view.town.bldLive.set(id, machine);
  if (type === 'mechworks') site.top = parts.mechworksLayout(level).top;
}

function buildPlot(view: CityView, city: City, id: number, site: PlotView, plot: Plot, grow: boolean): void {
  const { group } = site;
  const built = plot.type !== null && plot.level > 0;
  const double = isDoublePlot(id);
  const geometry = modelOf(city, id, plot);
  geometry.computeBoundingBox();
  // Measured on the unscaled geometry, so neither growth nor stretching changes it.
  site.top = geometry.boundingBox?.max.y ?? 0;
  // A free plot without a build borrows the shared bed, which must survive clearPlot.
  const model = addMesh(view, group, geometry, plot.type !== null || plot.build !== undefined);
  model.castShadow = plot.type !== null;
  if (double && !built) stretch(model);
  // An upgrade puts a frame around the standing building; for a first build modelOf already
  // returned the construction site.
  if (plot.build && built) {
    const frame = addMesh(view, group, scaffold(isBig(id) || double));
    frame.receiveShadow = false;
    if (double) {
      stretch(frame);
      frame.userData.fixed = true;
    }
  }
  if (id === 0 && built) dressCastle(view, city, group);
  if (built) addMachinery(view, id, plot, site);
  if (id === PORTAL_PLOT) setGate(view, group, built && plot.type === 'warp' ? plot.level : 0);
  if (grow) {
    celebrate(view, id, 0, true);
    // The other unfixed children of the group rise along with the model once growPlots runs.
    model.scale.y = 0.05;
    group.userData.grow = 0;
  }
  showLabel(city, site, plot, false);
}

// Keeping them in step with the city

/** Whether the plot has its place in the scene now. */
function stands(city: City, id: number, plot: Plot, open: boolean): boolean | null {
  // The commons may stand on their plot even while the district is closed.
  if (isDistrictSlot(id)) return open || (id === COMMONS_PLOT && plot.type === 'commons');
  if (isDoublePlot(id)) return isRealm(city) && (plot.type !== null || plot.build !== undefined);
  // Covered plots of a realm leave the scene; null means that there is no verdict and the plot
  // mostly stays as it is.
  return isRealm(city) && coveringPlot(city, id) >= 0 ? false : null;
}

function place(view: CityView, site: PlotView, wanted: boolean): void {
  if ((site.group.parent !== null) === wanted) return;
  if (wanted) view.scene.add(site.group);
  else site.group.removeFromParent();
  // An emptied key forces a rebuild on return, and syncPlots takes it as not seen before, so
  // nothing is celebrated.
  site.key = '';
  view.drawing.dirty = true;
}

/**
 * Lists what the drawing of a plot depends on; anything new that changes its looks has to go in
 * here. A realm's home of level 3 gives home:3:::1. Type and level must stay in front, as
 * syncPlots compares that beginning to tell whether a building has risen.
 */
function plotKey(view: CityView, city: City, id: number, plot: Plot): string {
  const { type, level, focus = '', build } = plot;
  const key = `${type}:${level}:${focus}:${build?.to ?? ''}:${isRealm(city) ? 1 : 0}`;
  if (id === 0) return `${key}:${castleKey(city)}:g${view.town.stakeTier}`;
  // The tower under a defence is stretched by the wall's level, so a wall upgrade has to rebuild
  // the slots as well.
  return isWallSlot(id) ? `${key}|w${wallLevel(city)}` : key;
}

function syncDistrict(view: CityView, open: boolean): void {
  const { town } = view;
  if (town.districtShown === open) return;
  town.districtShown = open;
  if (town.districtDeco) town.districtDeco.visible = open;
  town.cityGroundDraw();
  view.drawing.dirty = true;
}

export function syncPlots(view: CityView, city: City): void {
  const { town } = view;
  const open = districtOpen(city);
  syncDistrict(view, open);
  for (let id = 0; id < city.plots.length; id++) {
    const plot = city.plots[id];
    const site = town.plots[id];
    if (!plot || !site) continue;
    const wanted = stands(city, id, plot, open);
    // Without a verdict the plot keeps its place, except that in a realm one without neighbours is
    // put back if it was missing.
    if (wanted !== null) place(view, site, wanted);
    else if (siteNeighbours(id).length === 0 && isRealm(city) && !site.group.parent) place(view, site, true);
    if (!site.group.parent) continue;
    const key = plotKey(view, city, id, plot);
    if (key === site.key) continue;
    // Until its model is there, a plot keeps what stood on it.
    if (plot.type && plot.level > 0 && !hasModel(plot.type, isRealm(city))) continue;
    const before = site.key;
    // What nobody has seen yet hasn't just been built.
    const seen = before !== '' && view.drawing.drawn > 0;
    // A finished upgrade from 3 to 4 has an old key with level 3 in front, so it grows; a
    // cancelled one still has the same level in front and doesn't.
    const risen = plot.type !== null && plot.level > 0 && !plot.build;
    // A new banner or a work that was called off is nothing to celebrate.
    const grow = seen && risen && !before.startsWith(`${plot.type}:${plot.level}:`);
    site.key = key;
    // The machine is disposed of separately, because clearPlot frees nothing but geometry marked
    // as owned.
    town.bldLive.get(id)?.dispose();
    town.bldLive.delete(id);
    clearPlot(site.group);
    view.drawing.dirty = true;
    if (isWallSlot(id)) slotPlot(view, city, id, site, plot, grow);
    else buildPlot(view, city, id, site, plot, grow);
    settle(site.group);
    // Only these move by themselves.
    site.group.matrixWorldAutoUpdate = id === PORTAL_PLOT || town.bldLive.has(id);
  }
}

// The Depths

function makeCave(view: CityView, parts: GrownParts): DepthsCave {
  const cave = new parts.MineEntrance(view.lambert, view.glowMat, lightPoolSprite());
  // syncMine passes on mouths only when they change, so a cave made later needs the present ones
  // here.
  cave.setMouths(view.depths.mouthAt);
  view.scene.add(cave.group);
  return cave;
}

export function syncMine(view: CityView, city: City): void {
  const { depths } = view;
  const open = buildingLevel(city, 'mining') > 0;
  // A closed mine goes on from here if something was drawn before, because its tunnels still have
  // to be hidden.
  if (!open && !depths.cave && !depths.tunnels.length) return;
  const parts = grownParts();
  if (!parts) return;
  const mouths = open ? depthsMouths(city) : [];
  // Rounded to a tenth, so smaller shifts move nothing: a mouth at 12.34 and -5 gives 12.3,-5.0.
  const key = mouths.map(([x, z]) => `${x.toFixed(1)},${z.toFixed(1)}`).join(';');
  if (key !== depths.mouthKey) {
    depths.mouthKey = key;
    depths.mouthAt = mouths;
    // Tunnels are added but not removed; surplus ones are hidden below and wait for the next
    // mouth.
    while (depths.tunnels.length < mouths.length) {
      const tunnel = new Group();
      addMesh(
        view,
        tunnel,
        meshCache('mine mouth', () => joinParts(parts.mineMouthGeometry())),
      );
      view.scene.add(tunnel);
      depths.tunnels.push(tunnel);
      view.pickables.push(tunnel);
    }
    depths.tunnels.forEach((tunnel, i) => {
      const mouth = mouths[i];
      tunnel.visible = mouth !== undefined;
      if (!mouth) return;
      tunnel.position.set(mouth[0], 0, mouth[1]);
      // Turns the tunnel's own x axis towards the city's centre: a mouth at x 10, z 0 is turned by
      // half a circle.
      tunnel.rotation.y = Math.atan2(mouth[1], -mouth[0]);
    });
    depths.cave?.setMouths(mouths);
    view.drawing.dirty = true;
  }
  // Done on every call, since the building may stand on another plot while the mouths stay the
  // same.
  const guild = plotOfKind(city, 'mining');
  depths.tunnels.forEach((tunnel, mouth) => {
    tunnel.userData.pick = tunnel.visible && guild >= 0 ? { kind: 'plot', id: guild, mouth } : undefined;
  });
}

/** What lies below the tunnels; nobody pays for it before he has looked into it. */
export function showDepths(view: CityView, city: City): void {
  const { depths } = view;
  // While the parts are still missing no cave is made, and the next call tries again.
  const parts = depths.deepOn && !depths.cave ? grownParts() : null;
  if (parts) depths.cave = makeCave(view, parts);
  const { cave } = depths;
  if (!cave) return;
  cave.group.visible = depths.deepOn;
  if (!depths.deepOn) return;
  cave.update(city.mine?.veins ?? [], view.time, !view.fxLow);
  if (!view.fxLow) view.drawing.act.anim = true;
}

// Machines that run

export function updateBldLive(view: CityView, city: City, dt: number): void {
  // Looked up at most once a call, and just when a mechworks is in view.
  let buying: boolean | undefined;
  for (const [id, machine] of view.town.bldLive) {
    const site = view.town.plots[id];
    if (!site?.group.parent) continue;
    const { x, z } = site.group.position;
    const works = machine.type === 'mechworks';
    // Machines out of view stand still; a mechworks is given a wider margin.
    if (!view.inView(x, 3, z, works ? 9 : 5)) continue;
    if (works) {
      buying ??= city.heroes.some(({ state, goal }) => state === 'busy' && goal.k === 'buy' && goal.item === 'mech');
      machine.busy = buying;
    }
    machine.update(dt, view.fxLow);
    view.drawing.act.anim = true;
  }
}

// Shots from the wall

interface TowerShot {
  x: number;
  y: number;
  z: number;
  /** Kind of tower, and which of a missile tower's tubes. */
  k: string;
  j?: number | undefined;
}

/** Where a wall tower's shot leaves its barrel. */
export function defMuzzle(view: CityView, city: City, { x, y, z, k, j = 0 }: TowerShot): [number, number, number] {
  const far = Math.hypot(x, z);
  // Anything lower than 3, or more than 0.8 away from the wall's radius, isn't taken for a wall
  // tower's shot and keeps its start.
  if (y < 3 || Math.abs(far - CITY_RADII.wallR) > 0.8) return [x, y, z];
  const id = view.town.plots.findIndex(
    ({ group }, plot) => isWallSlot(plot) && Math.hypot(group.position.x - x, group.position.z - z) < 0.5,
  );
  const parts = grownParts();
  if (!parts) return [x, y, z];
  // If no slot is near, the index is -1 and level 1 is assumed.
  const level = Math.max(1, city.plots[id]?.level ?? 1);
  const [ux, uz] = [x / far, z / far];
  const [high, out] = parts.towerMuzzle(k, level);
  const lift = slotLift(city) + high;
  if (k !== 'missile') return [x + ux * out, lift, z + uz * out];
  // The lowest bit of the tube number picks the side and the next one the row: tube 0 is minus
  // side and lower row, tube 3 plus side and upper row, and tube 4 is like 0 again.
  const side = parts.missileSpread(level) * (j % 2 ? 1 : -1);
  const row = (j >> 1) % 2 ? 0.13 : -0.13;
  return [x + ux * out - uz * side, lift + row, z + uz * out + ux * side];
}
