import {
  Color,
  DirectionalLight,
  HemisphereLight,
  Mesh,
  MeshBasicMaterial,
  MeshLambertMaterial,
  PerspectiveCamera,
  PlaneGeometry,
  Scene,
  WebGLRenderer,
} from 'three';
import { EffectsEngine } from '../../src/art/combat/engine';
import { HeroEffects } from '../../src/art/combat/hero';
import { MonsterEffects } from '../../src/art/combat/monster';
import { loadEffectModule } from '../../src/art/combat/settings';
import { LandLook } from '../../src/art/models/landlook';
import { Frame } from '../../src/city/battles/showeye';
import type { CityView } from '../../src/city/city';
import { fetchBodies, makeFighter } from '../../src/city/heroes/fighter';
import { People } from '../../src/city/heroes/heroes';
import { loadBossModels } from '../../src/city/monsters/bossmodels';
import { Beasts } from '../../src/city/monsters/monsters';
import { mulberry32 } from '../../src/core/rand';
import { CLASS_BY_ID } from '../../src/core/tables/classes';
import type { FieldFighter } from '../../src/core/types/battle';
import type { BattleRecord, EpicRecord } from '../../src/core/types/battlerecord';
import { fieldBattle } from '../../src/game/battles/resolve';
import { twoTeamBattle } from '../../src/game/battles/twoteam';
import { BattleShow } from '../../src/modes/battles/show';
import type { SiegeFormation } from '../../src/modes/battles/types';

/** A recorded battle on a meadow at several moments: arena, raid, allies, field, or a boss by its name. */

interface BattleShot {
  readonly kind: string;
  /** Seconds of the show, with commas; `end` is the last moment before it closes. */
  readonly at: string;
  /** Fighters on each side. */
  readonly many: number;
}

const STEP = 1 / 30;
const CENTER = { x: 0, z: 8 } as const;
const YAW = 0.7;
const PITCH = 0.5;

const CLASSES = Object.keys(CLASS_BY_ID);
const team = (n: number, side: number): FieldFighter[] =>
  Array.from({ length: n }, (_, i) => ({
    name: `${side ? 'Foe' : 'Friend'} ${i}`,
    cls: CLASSES[(i * 5 + 3 * side) % CLASSES.length] ?? 'warrior',
    level: 20,
    hp: 700,
    atk: side ? 50 : 62,
    cd: 1,
    u: 1 + (i % 2),
  }));

const SIEGE = { px: -Math.sin(YAW), pz: -Math.cos(YAW), att: 0, walk: 13, wall: 15 } as const;

function staged(kind: string, many: number): { record: BattleRecord; siege: false | SiegeFormation } {
  const draw = mulberry32(5);
  const [ours, theirs] = [team(many, 0), team(many, 1)];
  const epic = (of: EpicRecord['kind']): EpicRecord => ({ kind: of, names: ['We', 'They'], gold: 4200, att: 0 });
  if (kind === 'field') {
    const { timeline, won } = fieldBattle(draw, { f: ours, tac: 'charge' }, { f: theirs, tac: 'wall' }, 150, 4);
    const record = { title: 'The field', ours, theirs, timeline, won, formation: true, epic: epic('field') };
    return { record, siege: false };
  }
  if (kind === 'arena' || kind === 'raid' || kind === 'allies') {
    const { timeline, won } = twoTeamBattle(draw, ours, theirs, 90, [{ s: 0, id: 'volley' }]);
    const record = { title: kind, ours, theirs, timeline, won };
    if (kind === 'arena') return { record, siege: false };
    const waves = kind === 'allies' ? [{ u: 1, name: 'Ada', bn: 4 }, { u: 2, name: 'Bora' }] : []; // biome-ignore format: two lords
    return { record: { ...record, epic: { ...epic('raid'), waves } }, siege: SIEGE };
  }
  const boss = { name: kind, cls: 'warrior', level: 40, hp: 9000, atk: 240, cd: 1.4, cleave: 3, mon: kind };
  const { timeline, won } = twoTeamBattle(draw, ours, [boss]);
  return { record: { title: kind, ours, theirs: [boss], timeline, won, epic: epic('boss') }, siege: false };
}

function meadow(): Scene {
  const scene = new Scene();
  scene.background = new Color(0xa8c4d4);
  const sun = new DirectionalLight(0xfff1dc, 2.6);
  sun.position.set(30, 60, 30);
  const ground = new Mesh(new PlaneGeometry(160, 160), new MeshLambertMaterial({ color: 0x7c9a58 }));
  ground.rotation.x = -Math.PI / 2;
  scene.add(new HemisphereLight(0xdfeaf2, 0x8f866f, 1.6), sun, ground);
  return scene;
}

/** As much of a city as its figures are made with. */
async function workshop(): Promise<CityView> {
  const lambert = new MeshLambertMaterial({ vertexColors: true });
  const glowMat = new MeshBasicMaterial({ vertexColors: true });
  const beasts = new Beasts(new LandLook());
  beasts.bosses = await loadBossModels();
  const parts = { lambert, slotMat: lambert, glowMat, beasts, people: new People(), fieldShadow: false };
  return parts as unknown as CityView;
}

function aim(camera: PerspectiveCamera, show: BattleShow): void {
  const side = Math.tan((camera.fov * Math.PI) / 360);
  const frame = new Frame({
    yaw: YAW,
    pitch: PITCH,
    side: 0.85 * side * camera.aspect,
    up: 0.9 * side,
    down: 0.9 * side,
  });
  show.eachSeen((x, y, z) => frame.add(x, y, z));
  const { x, z, dist } = frame.look(10, 60) ?? { ...CENTER, dist: 26 };
  const flat = Math.cos(PITCH) * dist;
  camera.position.set(x + Math.sin(YAW) * flat, Math.sin(PITCH) * dist, z + Math.cos(YAW) * flat);
  camera.lookAt(x, 0, z);
  camera.updateMatrixWorld();
}

export async function showBattle({ kind, at, many }: BattleShot): Promise<void> {
  const moments = at.split(',').map((one) => (one === 'end' ? Number.POSITIVE_INFINITY : Number(one)));
  const columns = Math.ceil(Math.sqrt(moments.length));
  const [width, height] = [innerWidth / columns, innerHeight / Math.ceil(moments.length / columns)].map(Math.floor);
  if (!width || !height) return;
  await loadEffectModule();
  const scene = meadow();
  const camera = new PerspectiveCamera(50, width / height, 0.5, 300);
  const renderer = new WebGLRenderer({ antialias: true, preserveDrawingBuffer: true });
  renderer.localClippingEnabled = true;
  renderer.setSize(width, height);
  const layer = document.createElement('div');
  const fx = new EffectsEngine(scene, camera, layer);
  const shop = await workshop();
  const show = new BattleShow(
    scene,
    fx,
    (id, mon, mk) => makeFighter(shop, id, mon, mk),
    () => false,
  );
  show.monsterFx = new MonsterEffects(scene, camera, fx);
  show.monsterFx.warm();
  show.heroFx = new HeroEffects(scene, camera, { shake: () => {}, follow: () => null }, 1, false);
  const { record, siege } = staged(kind, many);
  show.start(record, CENTER.x, CENTER.z, siege);
  await fetchBodies(shop, record.theirs);
  show.keep(true);
  let time = 0;
  for (const moment of moments) {
    while (time < moment && !show.frozen) {
      time += STEP;
      show.update(STEP);
      aim(camera, show);
      fx.update(STEP, width, height);
      show.monsterFx.update(STEP);
      show.heroFx.update(STEP);
    }
    renderer.render(scene, camera);
    const tile = document.createElement('div');
    tile.style.cssText = `position:relative;float:left;overflow:hidden;width:${width}px;height:${height}px`;
    const picture = document.createElement('img');
    picture.src = renderer.domElement.toDataURL();
    const words = layer.cloneNode(true) as HTMLElement;
    words.style.cssText = 'position:absolute;inset:0';
    const { calls, triangles } = renderer.info.render;
    const label = document.createElement('div');
    label.className = 'shelf-label';
    label.style.cssText = 'position:absolute;left:6px;top:4px';
    label.textContent = `${time.toFixed(1)} s · ${show.phase ?? '-'} · ${calls} calls · ${Math.round(triangles / 1000)}k`;
    tile.append(picture, words, label);
    document.body.append(tile);
  }
}
