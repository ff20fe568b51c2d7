/*
 * Builds the towers with everything that belongs to them, and rebuilds the lot when a text key
 * made from the teams and the chosen looks changes. A rebuild removes the old towers, makes a view
 * for each team, resizes the instanced meshes that all towers share, and then adds heroes and
 * pennants. Each tower owns its cube mesh and its tag; piles, flags, lamps and the like live in
 * shared meshes with a fixed number of slots. Finally keys are cleared and marks set for what must
 * be laid out again.
 */
import { type InstancedMesh, MeshBasicMaterial, Sprite } from 'three';
import type { Point3, Spot } from '../../art/models/kit';
import { cssColor } from '../../core/color';
import type { CubeTeam } from '../../core/types/cube';
import { ringAngles } from './bridges';
import { chooseLadder } from './climb';
import { SHINE_HALOS } from './deco';
import { SEATS } from './heroaim';
import { heroFigure } from './herofigure';
import { CUBE_SIZE, snapToCell } from './kit';
import { ladderFootCost } from './ladders';
import { FLYING_CUBES, PILE_CUBES } from './piles';
import { pickParts } from './props/picks';
import { spikeGeometry } from './props/turrets';
import { raiseTower } from './tower';
import { dropTurret } from './turret';
import type { Ground, RelicTeams, TierRise, TowerView } from './types';
import type { CubeRealmView } from './view';
import { grow, instances, LIGHT } from './viewkit';
import { WINDOWS_MOST } from './windows';

/** One tower for each team; they are built anew when the teams change, not when the towers grow. */

const LADDER_BOXES = 64;

/** What stands around the towers and tells how they fare. */
export class Site {
  /** Changes when the towers are built anew. */
  key = '';
  /** The last event's towers, while there are no others. */
  relic: RelicTeams | null = null;
  /** The tower in the lead, -1 before one is known. */
  leader = -1;
  /** The pickaxes' look, '' for the plain one. */
  pickLook = '';
  /** Towers that have just reached a higher sky tier. */
  rises: TierRise[] = [];
  /** What is to be laid out anew. */
  decoStale = true;
  pilesStale = true;
  laddersStale = true;
  /**
   * Meshes that are not readonly may be swapped for others, as happens on a rebuild, so read them
   * from here each time instead of keeping a reference.
   */
  piles: InstancedMesh;
  foundations: InstancedMesh;
  flags: InstancedMesh;
  lamps: InstancedMesh;
  /** Lit at night. */
  windows: InstancedMesh;
  ladders: InstancedMesh;
  obelisks: InstancedMesh;
  thunderclouds: InstancedMesh;
  /** Columns of light that show the towers from afar. */
  pillars: InstancedMesh;
  /** In the teams' colours, and seen from afar as well. */
  readonly roofs: InstancedMesh;
  readonly pillarMat = new MeshBasicMaterial(LIGHT);
  /** Cubes on their way into a wall. */
  readonly flying: InstancedMesh;

  /**
   * All these meshes share the look's box geometry and go straight into the scene. One that asks
   * to cast a shadow does so only where shadows are on at all.
   */
  constructor({ scene, look, shadows }: Ground) {
    const boxes = (slots: number, casts = false, material: InstancedMesh['material'] = look.cubes): InstancedMesh => {
      const mesh = instances(look.box, material, slots, casts && shadows);
      scene.add(mesh);
      return mesh;
    };
    // The towers make room in these.
    this.piles = boxes(1);
    this.foundations = boxes(1);
    this.flags = boxes(1);
    this.lamps = boxes(1, false, look.glow);
    this.windows = boxes(1, false, look.windows);
    this.ladders = boxes(LADDER_BOXES, true);
    // Room for sixteen towers from the start, at the fifteen obelisks and eleven thunderclouds
    // that a rebuild reckons for each.
    this.obelisks = boxes(240, true);
    this.thunderclouds = boxes(176);
    this.pillars = boxes(16, false, this.pillarMat);
    this.pillars.renderOrder = 3;
    // Roofs and flying cubes are never resized here, so whoever fills them must keep within these
    // slots.
    this.roofs = boxes(64, false, look.walls);
    this.flying = boxes(FLYING_CUBES, true);
  }
}

const RING_RADIUS = 62;
/**
 * Given out by place and starting over after sixteen, so a seventeenth team would share the first
 * colour.
 */
const TEAM_COLORS = [
  ...[0xe0574a, 0x4aa3e0, 0xe0b84a, 0x5ac46a, 0xb46ae0, 0xe08a3a, 0x3ac4c0, 0xe06aa8],
  ...[0x9aa04a, 0x6a7ae0, 0xd8d8d8, 0x8a5a3a, 0x4ae08a, 0xe0e04a, 0x7a4ae0, 0x4a7a5a],
] as const;
const SPIKES = 14;
/** Trees that a team fells. */
const OWN_TREES = 3;

/**
 * Whatever is in this text forces a rebuild when it changes: a team's id, shape, `br` or the order
 * of its heroes, and the two looks of the city. Floors are left out on purpose of growth. A team
 * with id 3, shape 0, no `br` and heroes 7 and 9 gives "3:0::7.9##" when no looks are set. The
 * relic's prefix keeps a past event apart from a running one with equal teams.
 */
function layoutKey({ city }: CubeRealmView, teams: readonly CubeTeam[], relic: RelicTeams | null): string {
  const rows = teams.map(({ id, sh, br, h }) => [id, sh || 0, br ?? '', h.join('.')].join(':'));
  const old = relic ? `R${relic.event}.${relic.known}#` : '';
  return [old + rows.join('|'), city.kup?.pal ?? '', city.kup?.pk ?? ''].join('#');
}

// One tower

const byDistance =
  (x: number, z: number) =>
  (a: Spot, b: Spot): number =>
    (a[0] - x) ** 2 + (a[1] - z) ** 2 - (b[0] - x) ** 2 - (b[1] - z) ** 2;

/** Half the width of the foundation around a tower. */
const footing = (w: number): number => ((w + 2) / 2) * CUBE_SIZE;

/** Wood and ore lie side by side, towards the middle of the island. */
function pileSpots(view: CubeRealmView, x: number, z: number, a: number, w: number): [Point3, Point3] {
  // The bearing points away from the island's middle, so half a turn more points inwards. For
  // bearing 0 both piles lie at x minus `far`, the first at z + 1.05 and the second at z - 1.05,
  // before snapping. Height is asked for after snapping, at the spot where the pile really lies.
  const far = footing(w) + 1.35;
  const [cos, sin] = [Math.cos(a + Math.PI), Math.sin(a + Math.PI)];
  const spot = (side: number): Point3 => {
    const px = snapToCell(x + cos * far - sin * side * 1.05);
    const pz = snapToCell(z + sin * far + cos * side * 1.05);
    return [px, view.heightAt(px, pz), pz];
  };
  return [spot(-1), spot(1)];
}

/** Traps fan out over the tower's outer side, the first in the middle. */
function spikeSpots(view: CubeRealmView, x: number, z: number, a: number, w: number): Point3[] {
  // Odd numbers go to one side and even ones to the other: j = 0, 1, 2, 3 gives n = 0, 1, -1, 2,
  // up to 7 for the last. A step is about 0.19 radians. Traps with an odd n stand 0.55 farther
  // out, which makes a zigzag of two rows.
  return Array.from({ length: SPIKES }, (_, j) => {
    const n = j % 2 === 1 ? (j + 1) / 2 : -j / 2;
    const angle = a + (2.6 / SPIKES) * n;
    const far = footing(w) + 1.5 + (n % 2 === 0 ? 0 : 0.55);
    const [sx, sz] = [x + Math.cos(angle) * far, z + Math.sin(angle) * far];
    return [sx, view.heightAt(sx, sz), sz];
  });
}

/**
 * The tag enters the page at once, so it has to be removed together with its tower. `data-tw`
 * holds the tower's place in the list.
 */
function makeTag(view: CubeRealmView, k: number, color: number): HTMLElement {
  const tag = document.createElement('div');
  tag.className = 'kupv-tag';
  tag.dataset.tw = String(k);
  tag.style.setProperty('--c', cssColor(color));
  view.hud.tags.append(tag);
  return tag;
}

/**
 * Not a mere calculation: the mesh joins the scene and the tag joins the page. Every view made
 * here must therefore go through clearTowers before it is dropped.
 */
function towerView(
  view: CubeRealmView,
  team: CubeTeam,
  place: number,
  bearing: number,
  relic: TowerView['relic'],
): TowerView {
  // Snapped before anything else is derived, so that cubes, piles, traps and ladder all start from
  // the same middle.
  const x = snapToCell(Math.cos(bearing) * RING_RADIUS);
  const z = snapToCell(Math.sin(bearing) * RING_RADIUS);
  const color = TEAM_COLORS[place % TEAM_COLORS.length] ?? TEAM_COLORS[0];
  const cubes = raiseTower(view, view.look.walls, team.sh, x, z, view.city.kup?.pal);
  // Leads from the mesh back to the tower's index in `view.towers`.
  cubes.mesh.userData.tower = place;
  view.scene.add(cubes.mesh);
  const { width } = cubes.blueprint;
  // Piles and traps are placed before the ladder's lane is chosen, because the cost of a ladder's
  // foot takes both into account.
  const piles = pileSpots(view, x, z, bearing, width);
  const spikes = spikeSpots(view, x, z, bearing, width);
  const near = byDistance(x, z);
  // Trees and pits are copied before sorting, as sort would reorder the island's own lists.
  // Nothing is reserved, so two teams can be given the same tree. On an island without pits the
  // tower's own spot takes the pit's place.
  return {
    id: team.id,
    place,
    x,
    z,
    bearing,
    color,
    team,
    relic,
    cubes,
    piles,
    spikes,
    result: null,
    lastResult: null,
    depth: team.dep,
    star: false,
    held: false,
    top: team.fl,
    floors: -1,
    base: team.base,
    baseStep: -1,
    tag: makeTag(view, place, color),
    tagKey: '',
    trees: [...view.island.trees].sort(near).slice(0, OWN_TREES),
    pit: [...view.island.pits].sort(near)[0] ?? [x, z],
    plan: null,
    planKey: '',
    wood: -1,
    ore: -1,
    nightBuilder: -1,
    defenceAt: [2, 2, 2],
    defenceWork: [],
    lane: chooseLadder(cubes.blueprint, bearing + Math.PI / 2, ladderFootCost(x, z, bearing, cubes, piles, spikes)),
    route: null,
    routeCubes: -1,
    stands: [],
    roof: new Map(),
    defences: [-1, -1, -1],
    turret: null,
    turretSpot: [x, 0, z],
    turretFloor: -1,
    spikeHeights: Array.from({ length: SPIKES }, () => 0),
    spikeTimes: Array.from({ length: SPIKES }, () => Number.POSITIVE_INFINITY),
    foes: [],
    dustIn: 0,
    scheduleKey: '',
    chests: [],
    chestSpots: [],
    hoppers: [],
    strikeAt: -1,
  };
}

// All of them

function clearTowers(view: CubeRealmView): void {
  // Disposing of the mesh frees its instance data only; box and material are shared with other
  // towers and must live on. `view.towers` still holds the old views afterwards, so the caller has
  // to assign a new list.
  for (const tower of view.towers) {
    tower.tag.remove();
    tower.cubes.mesh.removeFromParent();
    tower.cubes.mesh.dispose();
    if (tower.turret) dropTurret(tower);
  }
  for (const fig of view.people.heroes) fig.root.removeFromParent();
  for (const sprite of view.favour.pennants) sprite.removeFromParent();
  view.people.heroes = [];
  view.favour.pennants = [];
  view.bridges.key = null;
}

/**
 * An instanced mesh cannot gain slots once made, hence a new one with the old geometry and
 * material. Its contents are not carried over, nor are settings such as receiveShadow, and the
 * caller must store the result, since the old mesh is disposed of.
 */
function replace(view: CubeRealmView, old: InstancedMesh, slots: number, cast = false): InstancedMesh {
  const mesh = instances(old.geometry, old.material, slots, cast && view.shadows);
  old.removeFromParent();
  old.dispose();
  view.scene.add(mesh);
  return mesh;
}

/** What stands around the towers needs room for each of them. */
function makeRoom(view: CubeRealmView, heroes: number): void {
  // Counts the new towers, so it must run after they are assigned. At least one is assumed, which
  // keeps the meshes from having no slots.
  const n = Math.max(1, view.towers.length);
  // Stones are reckoned by the widest tower, for a ring around it with its corners: a width of 7
  // needs 9 * 4 + 4 = 40, and every tower gets that many slots.
  const stones = view.towers.reduce((most, { cubes }) => Math.max(most, (cubes.blueprint.width + 2) * 4 + 4), 1);
  view.site.piles = replace(view, view.site.piles, n * 2 * PILE_CUBES, true);
  view.site.piles.receiveShadow = view.shadows;
  view.site.foundations = replace(view, view.site.foundations, n * stones);
  view.site.foundations.receiveShadow = view.shadows;
  view.site.flags = replace(view, view.site.flags, n * 46);
  view.site.lamps = replace(view, view.site.lamps, n * 27);
  view.site.windows = replace(view, view.site.windows, n * WINDOWS_MOST);
  view.defence.spikes = replace(view, view.defence.spikes, n * SPIKES, true);
  // The spike's shape is made once and kept with the look. It is set after the swap, which only
  // passes on the geometry that the old mesh had.
  let spike = view.look.shapes.get('spike');
  if (!spike) {
    spike = spikeGeometry();
    view.look.shapes.set('spike', spike);
  }
  view.defence.spikes.geometry = spike;
  view.people.rings = grow(view, view.people.rings, n * heroes);
  view.site.pillars = grow(view, view.site.pillars, 3 * n);
  view.site.thunderclouds = grow(view, view.site.thunderclouds, n * 11);
  view.site.obelisks = grow(view, view.site.obelisks, n * 15);
  view.night.rifts = grow(view, view.night.rifts, n);
  // Halos that belong to no tower share this mesh, so their number comes on top.
  view.light.halos = grow(view, view.light.halos, view.light.fixedHalos.length + n * (14 + SHINE_HALOS));
}

/**
 * Only the first few of each team get a figure, the same number that the rings were sized for. A
 * hero no longer in the city is passed on as undefined. The last argument counts through all
 * towers and wraps at SEATS, which relies on the list having been emptied before.
 */
function callHeroes(view: CubeRealmView, each: number): void {
  const known = new Map(view.city.heroes.map((hero) => [hero.id, hero]));
  for (const tower of view.towers) {
    for (const [j, id] of tower.team.h.slice(0, each).entries()) {
      view.people.heroes.push(heroFigure(view, id, known.get(id), tower, j, view.people.heroes.length % SEATS));
    }
  }
}

/**
 * One pennant for each tower, in the same order as the towers, and hidden at first.
 */
function hangMarkers(view: CubeRealmView): void {
  view.favour.pennants = view.towers.map(() => {
    const sprite = new Sprite(view.favour.looks[0]);
    sprite.scale.set(1.1, 1.45, 1);
    sprite.visible = false;
    view.scene.add(sprite);
    return sprite;
  });
  view.favour.job = -2;
}

/**
 * A missing look counts as the plain one. The thrown pickaxes get new geometry only when the look
 * differs from the last, and the smith's tier is reset along with it.
 */
function changePicks(view: CubeRealmView): void {
  const look = view.city.kup?.pk ?? '';
  if (look === view.site.pickLook) return;
  view.site.pickLook = look;
  view.people.thrown.geometry = pickParts(view.look, view.site.pickLook, 1)[0];
  view.smith.tier = -1;
}

/** Keeps the towers in step with the teams; `relic` is the record that they come from when the event is over. */
export function syncTowers(view: CubeRealmView, teams: readonly CubeTeam[], relic: RelicTeams | null): void {
  // Cheap to call again and again: with an equal key nothing is touched.
  const key = layoutKey(view, teams, relic);
  if (key === view.site.key) return;
  view.site.key = key;
  view.site.leader = -1;
  changePicks(view);
  // Order matters from here on: the old list is needed for clearing, the new one for sizing the
  // meshes, and the figures need finished towers.
  clearTowers(view);
  const angles = ringAngles(teams);
  view.towers = teams.map((team, k) => towerView(view, team, k, angles[k] ?? 0, relic?.known ?? 0));
  // Weak devices show three heroes a team, others five.
  const each = view.low ? 3 : 5;
  makeRoom(view, each);
  callHeroes(view, each);
  hangMarkers(view);
  view.pits.key = '';
  // Rises and shards left from the old towers are dropped with them.
  view.site.rises = [];
  view.defence.shards = [];
  view.site.decoStale = true;
  view.site.laddersStale = true;
  // The choice is an index, so it is kept as long as it still fits the new list, even if another
  // team now stands there.
  if (view.cam.chosen >= teams.length) view.cam.chosen = -1;
}
