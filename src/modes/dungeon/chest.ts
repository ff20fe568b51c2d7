/*
 * Builds the boss's chest from simple shapes and plays its fall, hop and opening from one clock,
 * chest.t. spawnChest stores the model on the view, chestStep then moves it on by each dt, and
 * riseLoot sends up queued texts once they are due. A chest that already stood starts late on that
 * clock, so it is open at once and silent.
 */
import {
  BoxGeometry,
  CylinderGeometry,
  DoubleSide,
  Group,
  type Material,
  Mesh,
  MeshBasicMaterial,
  MeshLambertMaterial,
  PlaneGeometry,
} from 'three';
import { clamp } from '../../core/math';
import { snd } from './sound';
import type { DungeonView, Spot } from './types';

/** The boss's chest drops where he fell and opens. */

const LANDS = 0.45;
const RESTS = 0.7;
const OPENS = 1.3;
const OPENING = 0.8;
/** A chest that was there when the view opened. */
const STOOD = 9;
/** Later than this it opens and tells without a show. */
const SHOW_UNTIL = 5;
const GOLD_LIGHT = 0xffe08a;

// The model

function band(radius: number, length: number, material: Material): Mesh {
  const mesh = new Mesh(new CylinderGeometry(radius, radius, length, 10, 1, false, 0, Math.PI), material);
  // It lies along x with its round side up.
  mesh.rotation.z = Math.PI / 2;
  mesh.position.z = 0.4;
  return mesh;
}

function chestModel(cast: boolean) {
  const wood = new MeshLambertMaterial({ color: 0x7a4a22, flatShading: true, side: DoubleSide });
  const gold = new MeshLambertMaterial({ color: 0xe8b830, emissive: 0x3a2800 });
  const shine = new MeshBasicMaterial({ color: GOLD_LIGHT, transparent: true, opacity: 0, depthWrite: false });
  const group = new Group();
  const lid = new Group();
  const body = new Mesh(new BoxGeometry(1.2, 0.62, 0.8), wood);
  body.position.y = 0.31;
  const lock = new Mesh(new BoxGeometry(0.18, 0.2, 0.06), gold);
  lock.position.set(0, 0.5, 0.42);
  const glow = new Mesh(new PlaneGeometry(1.05, 0.65), shine);
  glow.position.y = 0.63;
  glow.rotation.x = -Math.PI / 2;
  const vault = band(0.4, 1.2, wood);
  body.castShadow = vault.castShadow = cast;
  // The lid's origin is the upper back edge of the body, so turning the group works as a hinge;
  // the 0.4 in band brings the vault back over the middle.
  lid.position.set(0, 0.62, -0.4);
  lid.add(vault);
  group.add(body, lock, glow, lid);
  for (const x of [-0.42, 0.42]) {
    const strap = new Mesh(new BoxGeometry(0.1, 0.66, 0.84), gold);
    strap.position.set(x, 0.31, 0);
    const over = band(0.42, 0.1, gold);
    over.position.x = x;
    group.add(strap);
    lid.add(over);
  }
  group.scale.setScalar(1.25);
  return { group, lid, glow: shine };
}

// Its place

function placeOf({ mobs, dungeon, land }: DungeonView): Spot {
  const last = dungeon.rooms[dungeon.rooms.length - 1];
  const { x = 0, z = 0 } = mobs.find(({ mob }) => mob?.boss)?.u ?? last ?? {};
  const [rx, rz] = land?.resolve(x, z, 0.9) ?? [x, z];
  return { x: rx, z: rz };
}

export function spawnChest(view: DungeonView, stood: boolean): void {
  const { scene, heroes, cast } = view;
  const { x, z } = placeOf(view);
  const model = chestModel(cast);
  let [mx, mz] = [0, 0];
  for (const { vx, vz } of heroes) {
    mx += vx / heroes.length;
    mz += vz / heroes.length;
  }
  // The lock sits on the +z side, which this turns toward the heroes' middle: if that lies 3 along
  // +x, atan2(3, 0) is a quarter turn.
  model.group.rotation.y = Math.atan2(mx - x, mz - z);
  scene.add(model.group);
  view.chest = { ...model, x, z, t: stood ? STOOD : 0, open: false };
  // A step of no time puts the model in its place before the next frame.
  chestStep(view, 0);
}

// What it does

function heightAt(t: number): number {
  // Starts at 4, is down to 1 at half of LANDS and reaches 0 there; one hop of 0.18 follows until
  // RESTS.
  if (t < LANDS) return 4 * (1 - t / LANDS) ** 2;
  return t < RESTS ? 0.18 * Math.sin(((t - LANDS) / (RESTS - LANDS)) * Math.PI) : 0;
}

export function chestStep(view: DungeonView, dt: number): void {
  const { chest, fx, land, time } = view;
  if (!chest) return;
  const { group, lid, glow, x, z } = chest;
  const before = chest.t;
  chest.t += dt;
  group.position.set(x, (land?.heightAt(x, z) ?? 0) + heightAt(chest.t), z);
  // Comparing the clock before and after the step gives one thud, however long the frame; at STOOD
  // it is past LANDS already.
  if (before < LANDS && chest.t >= LANDS) {
    fx.burst(x, z, 0xc8a070, 10, 3, 0.18, 0.2);
    snd(view, 'thud', 0.2, chest);
  }
  const p = clamp((chest.t - OPENS) / OPENING, 0, 1);
  const e = 1 - (1 - p) ** 3;
  lid.rotation.x = -1.95 * e;
  glow.opacity = 0.85 * e * (0.85 + 0.15 * Math.sin(4 * time));
  // The open flag lets this run once. In steady play it comes at 2.1, before SHOW_UNTIL, while a
  // chest from STOOD skips the show.
  if (p >= 1 && !chest.open) {
    chest.open = true;
    if (chest.t < SHOW_UNTIL) {
      fx.sparkle(x, z, GOLD_LIGHT, 26, 1.1, 0.6);
      fx.burst(x, z, 0xffd040, 18, 5, 0.16, 0.9);
      snd(view, 'coin', 0.1, chest);
      snd(view, 'level', 0.2, chest);
    }
  }
}

/** What is in it rises from the chest, one thing after the other. */
export function riseLoot({ chest, lootQ, fx, time }: DungeonView): void {
  // Only the head is tested, so lootQ has to be in order of at; without a chest the entries wait.
  while (chest && lootQ[0] && lootQ[0].at <= time) {
    const due = lootQ.shift();
    if (!due) return;
    fx.text(chest.x, 2.2, chest.z, due.text, due.style, 2.4, 2.2);
    fx.sparkle(chest.x, chest.z, GOLD_LIGHT, 6, 0.6, 0.8);
  }
}
