/*
 * Each call of drawHeroes splits the heroes by distance from the camera. Near ones with a built
 * body stay visible and only have their pickaxes laid into instanced meshes; the rest are hidden
 * and laid as instances of a coat and a head. A Crowd kept for each view holds those meshes, and
 * crowdOf has to run first, since it replaces them all when there are more heroes than slots.
 * Slots are refilled from zero on each call, and commit gets the number in use at the end.
 */
import {
  type BufferGeometry,
  Color,
  Euler,
  type InstancedMesh,
  type Material,
  Matrix4,
  Quaternion,
  Vector3,
} from 'three';
import { boxPrim, coloredMesh, joinParts } from '../../art/models/kit';
import { embody } from './herofigure';
import { pickGlows, pickParts } from './props/picks';
import type { HeroFigure } from './types';
import type { CubeRealmView } from './view';
import { commit, instances } from './viewkit';

/** Draws many heroes with few calls: pickaxes by tier, and one small cube figure for everybody whom the camera sees from afar. */

/** Beyond this a hero is a few pixels tall. */
const NEAR = 85;
const NEAR_LOW = 55;
const SKIN = 0xffd6a8;

interface Crowd {
  /** Solid and glowing pickaxes by tier. */
  readonly picks: (InstancedMesh | undefined)[];
  readonly glows: (InstancedMesh | undefined)[];
  coats: InstancedMesh;
  heads: InstancedMesh;
  look: string;
}

const crowds = new WeakMap<CubeRealmView, Crowd>();

function added(view: CubeRealmView, geometry: BufferGeometry, material: Material, size: number): InstancedMesh {
  const mesh = instances(geometry, material, size);
  view.scene.add(mesh);
  return mesh;
}

const coatGeometry = () =>
  joinParts([
    coloredMesh(boxPrim(0.22, 0.3, 0.13), 0x8a8a8a, { y: 0.15, z: 0.08 }),
    coloredMesh(boxPrim(0.22, 0.3, 0.13), 0x8a8a8a, { y: 0.15, z: -0.08 }),
    coloredMesh(boxPrim(0.28, 0.42, 0.36), 0xffffff, { y: 0.5 }),
    coloredMesh(boxPrim(0.16, 0.34, 0.12), 0xd8d8d8, { y: 0.52, z: 0.25 }),
    coloredMesh(boxPrim(0.16, 0.34, 0.12), 0xd8d8d8, { y: 0.52, z: -0.25 }),
  ]);

const headGeometry = () =>
  joinParts([
    coloredMesh(boxPrim(0.34, 0.3, 0.34), SKIN, { y: 0.87 }),
    coloredMesh(boxPrim(0.36, 0.12, 0.38), 0x4a3426, { x: -0.02, y: 1.04 }),
  ]);

/**
 * Returns the view's meshes while they have room for every hero, else builds a larger set: 16
 * slots serve up to 16 heroes, and a 17th makes a set of 17.
 */
function crowdOf(view: CubeRealmView): Crowd {
  const known = crowds.get(view);
  const size = Math.max(16, view.people.heroes.length);
  if (known && known.coats.instanceMatrix.count >= size) return known;
  // This frees what belongs to the instances only; the coat and head shapes stay in
  // view.look.shapes and go into the new meshes. Tiers never drawn are holes in the lists, hence
  // the optional calls.
  for (const mesh of known ? [...known.picks, ...known.glows, known.coats, known.heads] : []) {
    mesh?.removeFromParent();
    mesh?.dispose();
  }
  let coat = view.look.shapes.get('coat');
  let head = view.look.shapes.get('head');
  if (!coat) view.look.shapes.set('coat', (coat = coatGeometry()));
  if (!head) view.look.shapes.set('head', (head = headGeometry()));
  const crowd: Crowd = {
    picks: [],
    glows: [],
    coats: added(view, coat, view.look.lit, size),
    heads: added(view, head, view.look.lit, size),
    look: view.site.pickLook,
  };
  crowds.set(view, crowd);
  return crowd;
}

/**
 * Pickaxes laid so far in this call, by tier. All views share it, so drawHeroes clears it before
 * laying.
 */
const counts = [0, 0, 0, 0, 0, 0];

/** Two hands a hero. */
function pickMesh(view: CubeRealmView, crowd: Crowd, tier: number, glow: boolean): InstancedMesh {
  const list = glow ? crowd.glows : crowd.picks;
  const material: Material = glow ? view.look.shine : view.look.lit;
  // Taken from the coats, so that pickaxe meshes made later have room for the same heroes: 16
  // coats give 32 slots.
  const size = crowd.coats.instanceMatrix.count * 2;
  return (list[tier] ??= added(view, pickParts(view.look, view.site.pickLook, tier)[glow ? 1 : 0], material, size));
}

function followLook(view: CubeRealmView, crowd: Crowd): void {
  if (crowd.look === view.site.pickLook) return;
  crowd.look = view.site.pickLook;
  for (const [tier, mesh] of crowd.picks.entries())
    if (mesh) mesh.geometry = pickParts(view.look, view.site.pickLook, tier)[0];
  for (const [tier, mesh] of crowd.glows.entries())
    if (mesh) mesh.geometry = pickParts(view.look, view.site.pickLook, tier)[1];
}

function layPick(view: CubeRealmView, crowd: Crowd, tier: number, at: Matrix4): void {
  // The glowing part takes the slot of the solid part, so one count serves both meshes of a tier.
  const slot = counts[tier] ?? 0;
  counts[tier] = slot + 1;
  pickMesh(view, crowd, tier, false).setMatrixAt(slot, at);
  if (!view.low && pickGlows(tier, view.site.pickLook)) pickMesh(view, crowd, tier, true).setMatrixAt(slot, at);
}

const matrix = new Matrix4();
const place = new Vector3();
const turn = new Quaternion();
/**
 * With this order the lean around z acts in the hero's own frame, before the turn around y.
 */
const euler = new Euler(0, 0, 0, 'YXZ');
const one = new Vector3(1, 1, 1);
const tone = new Color();

function layFar(crowd: Crowd, fig: HeroFigure, slot: number): void {
  const { position, rotation } = fig.rig;
  place.set(fig.root.position.x, fig.root.position.y + position.y, fig.root.position.z);
  matrix.compose(place, turn.setFromEuler(euler.set(0, rotation.y, rotation.z)), one);
  crowd.coats.setMatrixAt(slot, matrix);
  crowd.coats.setColorAt(slot, tone.setHex(fig.color));
  crowd.heads.setMatrixAt(slot, matrix);
}

export function drawHeroes(view: CubeRealmView): void {
  const crowd = crowdOf(view);
  followLook(view, crowd);
  counts.fill(0);
  const reach = view.low ? NEAR_LOW : NEAR;
  let far = 0;
  /** A body takes a while to build: one a frame. */
  let mayBuild = true;
  for (const fig of view.people.heroes) {
    const near = view.camera.position.distanceToSquared(fig.root.position) < reach * reach;
    // A body that still has the shared box is not built yet. A true result from embody uses up
    // this frame's turn, and the others wait as small figures.
    if (near && mayBuild && fig.body.geometry === view.look.box) mayBuild = !embody(view, fig);
    const whole = near && fig.body.geometry !== view.look.box;
    fig.root.visible = whole;
    fig.body.visible = whole;
    if (!whole) {
      layFar(crowd, fig, far++);
      continue;
    }
    // The world matrices of the pickaxes are read below, before the renderer would bring them up
    // to date.
    fig.root.updateMatrixWorld();
    if (fig.pick.visible) layPick(view, crowd, fig.tier, fig.pick.matrixWorld);
    if (fig.otherPick) layPick(view, crowd, fig.tier, fig.otherPick.matrixWorld);
  }
  // Tiers that nobody carries now are included: their count of 0 clears what an earlier frame
  // laid.
  for (const [tier, mesh] of crowd.picks.entries()) if (mesh) commit(mesh, counts[tier] ?? 0);
  for (const [tier, mesh] of crowd.glows.entries()) {
    if (mesh) commit(mesh, pickGlows(tier, view.site.pickLook) ? (counts[tier] ?? 0) : 0);
  }
  commit(crowd.coats, far);
  commit(crowd.heads, far);
}
