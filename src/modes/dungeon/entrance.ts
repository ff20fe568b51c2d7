import {
  type BufferGeometry,
  Group,
  IcosahedronGeometry,
  Mesh,
  MeshBasicMaterial,
  MeshLambertMaterial,
  PlaneGeometry,
} from 'three';
import { gateArchGeometry } from '../../art/models/dungeongate';
import { boxPrim, coloredMesh, cylinderPrim, joinParts } from '../../art/models/kit';
import { PORTAL_SHEET, portalMaterial, setUniform } from '../../city/gates/dungeongates';
import { DUNGEON_POWER_MAX } from '../../game/dungeon/talismans';
import { powLv } from './hud';
import type { DungeonView } from './types';

/** What stands where a dungeon begins: the gate that the heroes come through, and the stone that tells its power. */

const GATE_SCALE = 0.6;
const GEM_HEIGHT = 2.95;
const STONE = 0x6d7378;
/** Metres around the middle of the stone that it needs for itself. */
const PLINTH = 1.3;
const DULL_RUNE = 0x2c3135;

export function buildGate({ scene, mat, cast, dungeon, gate, land, shaders }: DungeonView): void {
  const place = new Group();
  const arch = new Mesh(gateArchGeometry(), mat);
  arch.castShadow = arch.receiveShadow = cast;
  const light = portalMaterial(dungeon.hue);
  setUniform(light, 'uOpen', 1);
  shaders.push(light);
  const sheet = new Mesh(new PlaneGeometry(PORTAL_SHEET.width, PORTAL_SHEET.height), light);
  sheet.position.y = PORTAL_SHEET.y;
  place.add(arch, sheet);
  place.scale.setScalar(GATE_SCALE);
  place.position.set(gate.x, land?.heightAt(...dungeon.start) ?? 0, gate.z);
  place.rotation.y = Math.PI / 2 - (dungeon.face ?? 0);
  scene.add(place);
}

/** Green, amber, red. */
const runeColor = (level: number): number => (level < 3 ? 0x7dffb0 : level < 6 ? 0xffc040 : 0xff5a40);

/** Ten pairs of signs up two faces of the stone; as many shine as the dungeon is strong. */
function runes(power: number, shining: boolean): BufferGeometry[] {
  const parts: BufferGeometry[] = [];
  for (let i = shining ? 0 : power; i < (shining ? power : DUNGEON_POWER_MAX); i++) {
    const y = 0.42 + 0.205 * i;
    // The stone grows slimmer toward its top.
    const out = 0.4 - (y / 2.7) * 0.13;
    for (const side of [-1, 1]) {
      const at = { y, z: side * out, sx: 1 - 0.04 * i };
      parts.push(coloredMesh(boxPrim(0.34, 0.12, 0.1), shining ? runeColor(i) : DULL_RUNE, at));
    }
  }
  return parts;
}

export function buildPowerStone(view: DungeonView): void {
  const { scene, cast, dungeon, land, cfg } = view;
  const power = powLv(cfg);
  const face = dungeon.face ?? 0;
  const [cos, sin] = [Math.cos(face), Math.sin(face)];
  const [sx, sz] = dungeon.start;
  const shaft = coloredMesh(cylinderPrim(0.38, 0.56, 2.7, 4), STONE, { y: 1.35, ry: Math.PI / 4 });
  const plinth = coloredMesh(cylinderPrim(0.8, 0.95, 0.3, 6), STONE, { y: 0.15 });
  const body = new Mesh(
    joinParts([shaft, plinth, ...runes(power, false)]),
    new MeshLambertMaterial({ vertexColors: true, flatShading: true }),
  );
  body.castShadow = body.receiveShadow = cast;
  const signs = new Mesh(joinParts(runes(power, true)), new MeshBasicMaterial({ vertexColors: true }));
  const gem = new Mesh(new IcosahedronGeometry(0.26), new MeshBasicMaterial({ color: runeColor(power - 1) }));
  const stone = new Group();
  stone.add(body, signs, gem);
  stone.scale.setScalar(1.35);
  stone.rotation.y = -face;
  const beside = [sx - 1.6 * cos - 4 * sin, sz - 1.6 * sin + 4 * cos] as const;
  // A heap of rocks would hide its lower signs.
  const [x, z] = land?.blocked(...beside, PLINTH) ? land.resolve(...beside, PLINTH) : beside;
  stone.position.set(x, land?.heightAt(x, z) ?? 0, z);
  scene.add(stone);
  view.gem = gem;
}

export function turnGem({ gem, time }: DungeonView): void {
  if (!gem) return;
  gem.rotation.y = 0.8 * time;
  gem.position.y = GEM_HEIGHT + 0.06 * Math.sin(2 * time);
}
