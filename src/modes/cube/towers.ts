import { type InstancedMesh, Sprite } from 'three';
import { cssColor } from '../../core/csscolor';
import type { CubeTeam } from '../../core/types/cube';
import { ringAngles } from './bridges';
import { chooseLadder } from './climb';
import { heroView } from './herofigure';
import { CUBE_SIZE, snapToCell } from './kit';
import { ladderFootCost } from './ladders';
import { PILE_CUBES } from './piles';
import { pickGeo } from './props/picks';
import { spikeGeometry } from './props/turrets';
import { raiseTower } from './tower';
import { turDrop } from './turret';
import type { CubeRealmView, RelicTeams, TowerView, Xyz, Xz } from './types';
import { grow, instances } from './viewkit';

/** One tower for each team; they are built anew when the teams change, not when the towers grow. */

const RING_RADIUS = 62;
const TEAM_COLORS = [
  ...[0xe0574a, 0x4aa3e0, 0xe0b84a, 0x5ac46a, 0xb46ae0, 0xe08a3a, 0x3ac4c0, 0xe06aa8],
  ...[0x9aa04a, 0x6a7ae0, 0xd8d8d8, 0x8a5a3a, 0x4ae08a, 0xe0e04a, 0x7a4ae0, 0x4a7a5a],
] as const;
const SPIKES = 14;
const SEATS = 16;
/** Trees that a team fells. */
const OWN_TREES = 3;

function layoutKey({ s }: CubeRealmView, teams: readonly CubeTeam[], relic: RelicTeams | null): string {
  const rows = teams.map(({ id, sh, br, h }) => [id, sh || 0, br ?? '', h.join('.')].join(':'));
  const old = relic ? `R${relic.e}.${relic.rel}#` : '';
  return [old + rows.join('|'), s.kup?.pal ?? '', s.kup?.pk ?? ''].join('#');
}

// One tower

const byDistance =
  (x: number, z: number) =>
  (a: Xz, b: Xz): number =>
    (a[0] - x) ** 2 + (a[1] - z) ** 2 - (b[0] - x) ** 2 - (b[1] - z) ** 2;

/** Half the width of the foundation around a tower. */
const footing = (w: number): number => ((w + 2) / 2) * CUBE_SIZE;

/** Wood and ore lie side by side, towards the middle of the island. */
function pileSpots(view: CubeRealmView, x: number, z: number, a: number, w: number): [Xyz, Xyz] {
  const far = footing(w) + 1.35;
  const [cos, sin] = [Math.cos(a + Math.PI), Math.sin(a + Math.PI)];
  const spot = (side: number): Xyz => {
    const px = snapToCell(x + cos * far - sin * side * 1.05);
    const pz = snapToCell(z + sin * far + cos * side * 1.05);
    return [px, view.heightAt(px, pz), pz];
  };
  return [spot(-1), spot(1)];
}

/** Traps fan out over the tower's outer side, the first in the middle. */
function spikeSpots(view: CubeRealmView, x: number, z: number, a: number, w: number): Xyz[] {
  return Array.from({ length: SPIKES }, (_, j) => {
    const n = j % 2 === 1 ? (j + 1) / 2 : -j / 2;
    const angle = a + (2.6 / SPIKES) * n;
    const far = footing(w) + 1.5 + (n % 2 === 0 ? 0 : 0.55);
    const [sx, sz] = [x + Math.cos(angle) * far, z + Math.sin(angle) * far];
    return [sx, view.heightAt(sx, sz), sz];
  });
}

function makeTag(view: CubeRealmView, k: number, color: number): HTMLElement {
  const tag = document.createElement('div');
  tag.className = 'kupv-tag';
  tag.dataset.tw = String(k);
  tag.style.setProperty('--c', cssColor(color));
  view.hud.tags.append(tag);
  return tag;
}

function towerView(view: CubeRealmView, team: CubeTeam, k: number, a: number, rel: TowerView['rel']): TowerView {
  const x = snapToCell(Math.cos(a) * RING_RADIUS);
  const z = snapToCell(Math.sin(a) * RING_RADIUS);
  const col = TEAM_COLORS[k % TEAM_COLORS.length] ?? TEAM_COLORS[0];
  const bd = raiseTower(view, view.boxMat, team.sh, x, z, view.s.kup?.pal);
  bd.mesh.userData.tower = k;
  view.scene.add(bd.mesh);
  const { w } = bd.d;
  const pile = pileSpots(view, x, z, a, w);
  const spk = spikeSpots(view, x, z, a, w);
  const near = byDistance(x, z);
  return {
    ...{ id: team.id, k, x, z, a, col, team, ph: null, ep: null, rel, bd, pile, spk },
    ...{ top: team.fl, fl: -1, b: team.base, bq: -1, tag: makeTag(view, k, col), tagKey: '' },
    trees: [...view.isle.trees].sort(near).slice(0, OWN_TREES),
    pit: [...view.isle.pits].sort(near)[0] ?? [x, z],
    ...{ plan: null, planKey: '', pw: -1, po: -1, nb: -1, dIn: [2, 2, 2], dTo: [] },
    lad: chooseLadder(bd.d, a + Math.PI / 2, ladderFootCost(x, z, a, bd, pile, spk)),
    ...{ rt: null, rtN: -1, stand: [], roof: new Map(), dLv: [-1, -1, -1], tur: null, turP: [x, 0, z], turF: -1 },
    spH: Array.from({ length: SPIKES }, () => 0),
    blkT: Array.from({ length: SPIKES }, () => Number.POSITIVE_INFINITY),
    ...{ foes: [], dustT: 0, evKey: '', ch: [], chPos: [], hop: [], stU: -1, star: false, hold: false },
    dep: team.dep,
  };
}

// All of them

function clearTowers(view: CubeRealmView): void {
  for (const tv of view.towers) {
    tv.tag.remove();
    tv.bd.mesh.removeFromParent();
    tv.bd.mesh.dispose();
    if (tv.tur) turDrop(tv);
  }
  for (const fig of view.heroes) fig.root.removeFromParent();
  for (const sprite of view.focSp) sprite.removeFromParent();
  view.heroes = [];
  view.focSp = [];
  view.brKey = '';
}

function replace(view: CubeRealmView, old: InstancedMesh, slots: number, cast = false): InstancedMesh {
  const mesh = instances(old.geometry, old.material, slots, cast && view.cast);
  old.removeFromParent();
  old.dispose();
  view.scene.add(mesh);
  return mesh;
}

/** What stands around the towers needs room for each of them. */
function makeRoom(view: CubeRealmView, heroes: number): void {
  const n = Math.max(1, view.towers.length);
  const stones = view.towers.reduce((most, { bd }) => Math.max(most, (bd.d.w + 2) * 4 + 4), 1);
  view.pileMesh = replace(view, view.pileMesh, n * 2 * PILE_CUBES, true);
  view.pileMesh.receiveShadow = view.cast;
  view.baseMesh = replace(view, view.baseMesh, n * stones);
  view.baseMesh.receiveShadow = view.cast;
  view.flagMesh = replace(view, view.flagMesh, n * 46);
  view.lampMesh = replace(view, view.lampMesh, n * 27);
  view.spikeMesh = replace(view, view.spikeMesh, n * SPIKES, true);
  let spike = view.geoCache.get('spike');
  if (!spike) {
    spike = spikeGeometry();
    view.geoCache.set('spike', spike);
  }
  view.spikeMesh.geometry = spike;
  view.footMesh = grow(view, view.footMesh, n * heroes);
  view.pillarMesh = grow(view, view.pillarMesh, n);
  view.cloudMesh = grow(view, view.cloudMesh, n * 11);
  view.oblMesh = grow(view, view.oblMesh, n * 15);
  view.riftMesh = grow(view, view.riftMesh, n);
  view.haloMesh = grow(view, view.haloMesh, view.haloFix.length + n * 14);
}

function callHeroes(view: CubeRealmView, each: number): void {
  const known = new Map(view.s.heroes.map((hero) => [hero.id, hero]));
  for (const tv of view.towers) {
    for (const [j, id] of tv.team.h.slice(0, each).entries()) {
      view.heroes.push(heroView(view, id, known.get(id), tv, j, view.heroes.length % SEATS));
    }
  }
}

function hangMarkers(view: CubeRealmView): void {
  view.focSp = view.towers.map(() => {
    const sprite = new Sprite(view.focMats[0]);
    sprite.scale.set(1.1, 1.45, 1);
    sprite.visible = false;
    view.scene.add(sprite);
    return sprite;
  });
  view.foc = -2;
}

function changePicks(view: CubeRealmView): void {
  const look = view.s.kup?.pk ?? '';
  if (look === view.pickLook) return;
  view.pickLook = look;
  view.throwMesh.geometry = pickGeo(view, 1)[0];
  view.anvilWt = -1;
}

/** Keeps the towers in step with the teams; `relic` is the record that they come from when the event is over. */
export function syncTowers(view: CubeRealmView, teams: readonly CubeTeam[], relic: RelicTeams | null): void {
  const key = layoutKey(view, teams, relic);
  if (key === view.towerKey) return;
  view.towerKey = key;
  view.leadK = -1;
  changePicks(view);
  clearTowers(view);
  const angles = ringAngles(teams);
  view.towers = teams.map((team, k) => towerView(view, team, k, angles[k] ?? 0, relic?.rel ?? 0));
  const each = view.lo ? 3 : 5;
  makeRoom(view, each);
  callHeroes(view, each);
  hangMarkers(view);
  view.pitKey = '';
  view.cere = [];
  view.dShards = [];
  view.decoDirty = true;
  view.ladDirty = true;
  if (view.sel >= teams.length) view.sel = -1;
}
