import {
  type BufferGeometry,
  DirectionalLight,
  HemisphereLight,
  type Material,
  Mesh,
  MeshLambertMaterial,
  OrthographicCamera,
  Scene,
  Vector3,
  WebGLRenderer,
} from 'three';
import { monsterGeometry } from '../../art/models/bosses/registry';
import { bannerPole } from '../../art/models/buildings/castlelook';
import { buildBuildingMesh } from '../../art/models/buildings/dispatch';
import { wallSegmentGeometry, wallTowerGeometry } from '../../art/models/buildings/wall';
import { buildHeroGeometry } from '../../art/models/heroes/assembly';
import { handHeight } from '../../art/models/heroes/poses';
import { weaponGeometry, weaponReach } from '../../art/models/heroes/weapons';
import { figureMaterial } from '../../art/models/herolook';
import { CLASS_BY_ID } from '../../core/tables/classes';
import { COSMETIC_BY_ID, DEFAULT_KEEP_COLORS } from '../../core/tables/cosmetics';

/** Draws the game's models beside the page: the name of a picture in, the picture out, with nothing behind it. */

const SIZE = 256;
const SUN_COLOR = 0xfff0d8;
const SKY_COLOR = 0xdfe9ff;
const GROUND_COLOR = 0x8a7358;
const SUN = new Vector3(2.5, 4, 3.4);

interface Thread {
  onmessage: ((event: MessageEvent<string>) => void) | null;
  postMessage(message: unknown): void;
}
const thread = self as unknown as Thread;

const canvas = new OffscreenCanvas(SIZE, SIZE);
const renderer = new WebGLRenderer({ canvas: canvas as unknown as HTMLCanvasElement, antialias: true, alpha: true });
renderer.setSize(SIZE, SIZE, false);
const sheet = new OffscreenCanvas(SIZE, SIZE);
const pen = sheet.getContext('2d');

const scene = new Scene();
const sun = new DirectionalLight(SUN_COLOR, 3);
sun.position.copy(SUN);
scene.add(new HemisphereLight(SKY_COLOR, GROUND_COLOR, 2), sun);
const stone = new MeshLambertMaterial({ vertexColors: true });
const skin = figureMaterial(SUN_COLOR, GROUND_COLOR, 1, SUN.clone().normalize());

interface Sitter {
  readonly parts: readonly Mesh[];
  /** What they hold may reach out of the picture, so that all faces are of one size. */
  readonly close?: true;
  /** Where the painter stands. */
  readonly from: readonly [x: number, y: number, z: number];
}

const part = (geometry: BufferGeometry, material: Material): Mesh => new Mesh(geometry, material);

// Who sits for a picture: the words of its name after the first

function castle(level = '1', keep = '', banner = '', pat = '', orn = ''): Sitter {
  const colors = COSMETIC_BY_ID[`keep.${keep}`]?.skin ?? DEFAULT_KEEP_COLORS;
  const look = {
    skin: colors,
    banner: COSMETIC_BY_ID[`banner.${banner}`]?.color ?? colors.roof,
    pat: pat || 'plain',
    orn: orn || 'none',
  };
  const pole = part(bannerPole(look), stone);
  pole.position.set(4.6, 0, -2.6);
  pole.scale.setScalar(1.35);
  return {
    parts: [part(buildBuildingMesh('townhall', Number(level), undefined, false, look), stone), pole],
    from: [34, 17, 30],
  };
}

function hero(cls = '', look = '', lash = ''): Sitter {
  const kind = CLASS_BY_ID[cls];
  if (!kind) return { parts: [], from: [0, 0, 1] };
  const { weapon, attack, color, body: shape } = kind;
  const body = part(buildHeroGeometry(cls, color, shape, lash === 'f', look || null), skin);
  const held = part(weaponGeometry(weapon), skin);
  held.position.set(0.25, handHeight(shape), 0.45);
  held.scale.setScalar(weaponReach(weapon, attack));
  if (attack === 'melee') held.rotation.set(0, 0.4, 0.2);
  body.add(held);
  body.rotation.y = -0.6;
  return { parts: [body], close: true, from: [0, 9, 40] };
}

const beast = (type = '', model = '', color = '0'): Sitter => ({
  parts: [part(monsterGeometry(type, model, Number(color)), stone)],
  from: [30, 12, 34],
});

function wall(look = ''): Sitter {
  const tint = COSMETIC_BY_ID[`wall.${look}`]?.tint ?? 0xffffff;
  const paint = new MeshLambertMaterial({ vertexColors: true, color: tint });
  const [body, tower] = [part(wallSegmentGeometry(6, 1), paint), part(wallTowerGeometry(1), paint)];
  tower.position.x = 3.4;
  return { parts: [body, tower], from: [24, 13, 34] };
}

const house = (type = '', level = '1', variant = '', realm = ''): Sitter => ({
  parts: [part(buildBuildingMesh(type, Number(level), variant || undefined, realm === '1'), stone)],
  from: [26, 27, 40],
});

const SITTERS: Readonly<Record<string, (...words: string[]) => Sitter>> = { castle, hero, beast, wall, house };

// The picture

const camera = new OrthographicCamera();
const corner = new Vector3();

/** Lets them fill the picture, feet near its lower edge; gives the width of what stands on the ground. */
function frame({ parts, from, close }: Sitter): void {
  camera.position.set(...from);
  camera.lookAt(0, 0, 0);
  camera.near = 1;
  camera.far = 140;
  camera.updateMatrixWorld();
  let [left, right, low, high] = [99, -99, 99, -99];
  for (const whole of parts) {
    whole.updateMatrixWorld(true);
    whole.traverse((one) => {
      if (!(one instanceof Mesh) || (close && one !== whole)) return;
      const corners = one.geometry.getAttribute('position');
      for (let i = 0; i < corners.count; i += 3) {
        corner.fromBufferAttribute(corners, i).applyMatrix4(one.matrixWorld).applyMatrix4(camera.matrixWorldInverse);
        left = Math.min(left, corner.x);
        right = Math.max(right, corner.x);
        low = Math.min(low, corner.y);
        high = Math.max(high, corner.y);
      }
    });
  }
  const half = (close ? 0.56 : 0.52) * Math.max(right - left, high - low);
  const middle = (left + right) / 2;
  Object.assign(camera, {
    left: middle - half,
    right: middle + half,
    bottom: low - 0.04 * half,
    top: low + 1.96 * half,
  });
  camera.updateProjectionMatrix();
}

async function draw(name: string): Promise<Blob | null> {
  const [kind = '', ...words] = name.split('|');
  const sitter = SITTERS[kind]?.(...words);
  if (!sitter?.parts.length || !pen) return null;
  frame(sitter);
  scene.add(...sitter.parts);
  renderer.render(scene, camera);
  scene.remove(...sitter.parts);
  for (const whole of sitter.parts) {
    whole.traverse((one) => {
      if (one instanceof Mesh) one.geometry.dispose();
    });
  }
  pen.clearRect(0, 0, SIZE, SIZE);
  pen.drawImage(canvas, 0, 0);
  return sheet.convertToBlob({ type: 'image/webp', quality: 0.86 });
}

thread.onmessage = async ({ data: name }) => {
  thread.postMessage({ picture: await draw(name).catch(() => null) });
};
thread.postMessage({ ready: true });
