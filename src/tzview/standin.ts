/*
 * Builds a capsule that behaves like a creature. The calls attack, hit, die and revive only set
 * numbers shared by the closure; update lets them run down and turns them into scale, position,
 * lean and glow, so nothing shows until it is called.
 */
import { CapsuleGeometry, Group, Mesh, MeshLambertMaterial } from 'three';
import type { DungeonMob } from '../core/dungeons';
import { SPIRIT_COLOR } from './looks';
import type { Beast } from './types';

/** Seconds until a fallen one has faded. */
const FADE = 1;

/** A plain spirit, as large as the creature whose shape isn't known. */
export function standIn({ r, boss }: Pick<DungeonMob, 'r' | 'boss'>, castShadow: boolean): Beast {
  const height = r * (boss ? 2.4 : 2);
  const material = new MeshLambertMaterial({ color: 0x5f8f86, emissive: SPIRIT_COLOR, emissiveIntensity: 0.15 });
  // The round ends add 0.9 r to the straight part, so the whole is exactly height: for r = 1 and
  // no boss, 1.1 + 0.9 = 2.
  const body = new Mesh(new CapsuleGeometry(0.45 * r, height - 0.9 * r, 4, 10), material);
  body.position.y = height / 2;
  body.castShadow = castShadow;
  const object = new Group();
  object.add(body);
  // A fall of -1 means alive, and 0 to 1 is the progress of fading. The random time keeps several
  // spirits from bobbing in step.
  let [time, shock, fall, lunge] = [Math.random() * 6, 0, -1, 0];
  return {
    object,
    def: { radius: r, height, attacks: [] },
    attack() {
      lunge = 1;
    },
    hit(amount = 1) {
      shock = amount;
    },
    die() {
      // A second call doesn't start the fading anew.
      if (fall < 0) fall = 0;
    },
    revive() {
      fall = -1;
      object.visible = true;
    },
    update(dt, { moving = false } = {}) {
      time += dt;
      shock = Math.max(0, shock - 3 * dt);
      lunge = Math.max(0, lunge - 2.5 * dt);
      if (fall >= 0) fall = Math.min(1, fall + dt / FADE);
      const left = 1 - Math.max(0, fall);
      body.scale.set(left * (1 + 0.1 * shock), left, left * (1 + 0.1 * shock));
      body.position.y =
        left * (height / 2 + (moving ? 0.12 * Math.abs(Math.sin(7 * time)) : 0.04 * Math.sin(2 * time)));
      // As lunge runs from 1 to 0 in 0.4 s, the sine leans the body to 0.5 radians halfway and
      // brings it back upright.
      body.rotation.x = 0.5 * Math.sin(Math.PI * lunge);
      material.emissiveIntensity = 0.15 + 0.6 * shock;
      object.visible = left > 0;
    },
    dispose() {
      body.geometry.dispose();
      material.dispose();
      object.removeFromParent();
    },
  };
}
