import {
  DirectionalLight,
  HemisphereLight,
  Mesh,
  MeshLambertMaterial,
  OrthographicCamera,
  Scene,
  Vector3,
} from 'three';
import { buildBuildingMesh } from '../../art/models/buildings/dispatch';
import { afterRender, sharedRenderer } from './portrait';

/** Buildings as they stand in the city, painted once each for the panels that speak of them. */

const SIZE = 208;
const KEPT = 30;
/** Between two paintings, each of which takes longer than a frame. */
const REST_MS = 80;
const SUN_COLOR = 0xfff0d8;
const SKY_COLOR = 0xdfe9ff;
const GROUND_COLOR = 0x8a7358;
/** Every so many corners are enough to tell how much room a model takes. */
const SAMPLE = 5;

/** The frame of a picture, with the building's sign until it is painted. */
export function buildingPicture(icon: string, type: string, level: number, variant = '', realm = false): string {
  const key = `${type}|${level}|${variant}|${realm ? 1 : 0}`;
  return `<i class="pic">${icon}<canvas width="${SIZE}" height="${SIZE}" data-bld="${key}"></canvas></i>`;
}

const scene = new Scene();
const camera = new OrthographicCamera();
const material = new MeshLambertMaterial({ vertexColors: true });

function light(): void {
  if (scene.children.length) return;
  const sun = new DirectionalLight(SUN_COLOR, 3);
  sun.position.set(2.5, 4, 3.4);
  scene.add(new HemisphereLight(SKY_COLOR, GROUND_COLOR, 2), sun);
  camera.position.set(26, 27, 40);
  camera.lookAt(0, 0, 0);
  camera.near = 1;
  camera.far = 120;
  camera.updateMatrixWorld();
}

/** Lets the model fill the picture. */
function frame({ geometry }: Mesh): void {
  const corners = geometry.getAttribute('position');
  const corner = new Vector3();
  let [left, right, low, high] = [9, -9, 9, -9];
  for (let i = 0; i < corners.count; i += SAMPLE) {
    corner.fromBufferAttribute(corners, i).applyMatrix4(camera.matrixWorldInverse);
    left = Math.min(left, corner.x);
    right = Math.max(right, corner.x);
    low = Math.min(low, corner.y);
    high = Math.max(high, corner.y);
  }
  const half = 0.51 * Math.max(right - left, high - low);
  const middle = (left + right) / 2;
  Object.assign(camera, {
    left: middle - half,
    right: middle + half,
    bottom: low - 0.02 * half,
    top: low + 1.98 * half,
  });
  camera.updateProjectionMatrix();
}

/** Sky and meadow; they also cover the sign that stood in for the picture. */
function backdrop(pen: CanvasRenderingContext2D): void {
  const sky = pen.createLinearGradient(0, 0, 0, SIZE);
  sky.addColorStop(0, '#6fa9dc');
  sky.addColorStop(0.62, '#d5e6dc');
  pen.fillStyle = sky;
  pen.fillRect(0, 0, SIZE, SIZE);
  const meadow = pen.createLinearGradient(0, 0.5 * SIZE, 0, SIZE);
  meadow.addColorStop(0, '#93bd66');
  meadow.addColorStop(1, '#5c8c45');
  pen.fillStyle = meadow;
  pen.beginPath();
  pen.ellipse(SIZE / 2, 1.05 * SIZE, 0.95 * SIZE, 0.56 * SIZE, 0, 0, 2 * Math.PI);
  pen.fill();
}

const pictures = new Map<string, HTMLCanvasElement>();

/** False when the device can't. */
function paint(key: string): boolean {
  const painter = sharedRenderer();
  if (!painter) return false;
  light();
  const [type = '', level, variant, realm] = key.split('|');
  const model = new Mesh(buildBuildingMesh(type, Number(level), variant || undefined, realm === '1'), material);
  frame(model);
  scene.add(model);
  painter.setSize(SIZE, SIZE, false);
  painter.render(scene, camera);
  scene.remove(model);
  model.geometry.dispose();
  afterRender();
  const copy = document.createElement('canvas');
  copy.width = copy.height = SIZE;
  const pen = copy.getContext('2d');
  if (pen) backdrop(pen);
  pen?.drawImage(painter.domElement, 0, 0);
  pictures.set(key, copy);
  const oldest = pictures.keys().next().value;
  if (pictures.size > KEPT && oldest !== undefined) pictures.delete(oldest);
  return true;
}

/** What each frame of a panel holds. */
const shown = new WeakMap<HTMLCanvasElement, string>();
let resting = false;

/** Whether the player could see it: what is folded away or below the edge waits. */
function inSight(canvas: HTMLCanvasElement): boolean {
  const { top, height } = canvas.getBoundingClientRect();
  return height > 0 && top < innerHeight;
}

/** Fills the frames of a panel: known pictures at once, the others one by one, so that the panel opens without them. */
export function paintBuildings(panel: Element): void {
  let next = '';
  for (const canvas of panel.querySelectorAll<HTMLCanvasElement>('.pic > canvas')) {
    const key = canvas.dataset.bld ?? '';
    if (shown.get(canvas) === key) continue;
    const pen = canvas.getContext('2d');
    const picture = pictures.get(key);
    pen?.clearRect(0, 0, SIZE, SIZE);
    if (picture) {
      pen?.drawImage(picture, 0, 0);
      shown.set(canvas, key);
    } else if (!next && inSight(canvas)) next = key;
  }
  if (!next || resting) return;
  resting = true;
  setTimeout(() => {
    resting = false;
    if (paint(next)) paintBuildings(panel);
  }, REST_MS);
}
