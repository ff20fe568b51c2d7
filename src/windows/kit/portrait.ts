import {
  type BufferGeometry,
  DirectionalLight,
  Group,
  HemisphereLight,
  Mesh,
  type Object3D,
  PerspectiveCamera,
  Scene,
  Vector3,
  WebGLRenderer,
} from 'three';
import { buildHeroGeometry } from '../../art/models/heroes/assembly';
import { handHeight } from '../../art/models/heroes/poses';
import { weaponGeometry, weaponReach } from '../../art/models/heroes/weapons';
import { figureMaterial } from '../../art/models/herolook';
import { CLASS_BY_ID } from '../../core/tables/classes';
import { heroSex } from '../../core/tables/names';
import type { Hero } from '../../core/types/hero';

/**
 * Heroes drawn outside the city: still portraits for lists of looks, and the figure on a hero's sheet, which the player
 * can turn. One renderer draws them all; panels get pictures.
 */

const SUN_COLOR = 0xfff0d8;
const SUN = new Vector3(2.5, 4, 3);
const SKY_COLOR = 0xcfe0ff;
const GROUND_COLOR = 0x6a5238;

/** Pixels of a still portrait and of a figure, at twice the size at which panels show them. */
const PORTRAIT_SIZE = 168;
const FIGURE_SIZE = 192;
/** How a figure stands before anybody turns it: half towards the player. */
const REST_YAW = -0.95;
const TURN_PER_PIXEL = 0.014;
/** Figures at rest that are kept as pictures. */
const KEPT_FIGURES = 24;
/** Nobody has looked at a hero for so long: the graphics memory goes back to the city. */
const IDLE_MS = 60_000;

// The renderer

let renderer: WebGLRenderer | null | undefined;
let idle = 0;

/** Null on devices that can't have a second one. */
export function sharedRenderer(): WebGLRenderer | null {
  if (renderer !== undefined) return renderer;
  try {
    renderer = new WebGLRenderer({ antialias: true, alpha: true });
  } catch {
    renderer = null;
  }
  return renderer;
}

export function afterRender(): void {
  clearTimeout(idle);
  idle = window.setTimeout(() => {
    renderer?.dispose();
    renderer?.forceContextLoss();
    renderer = undefined;
    figure = undefined;
  }, IDLE_MS);
}

// The scene

let sharedMaterial: ReturnType<typeof figureMaterial> | undefined;
const material = (): ReturnType<typeof figureMaterial> =>
  (sharedMaterial ??= figureMaterial(SUN_COLOR, GROUND_COLOR, 1, SUN.clone().normalize()));

interface PortraitScene {
  readonly scene: Scene;
  /** Holds the weapon. */
  readonly body: Mesh;
  /** To be disposed of by whoever asked for the scene. */
  readonly geos: readonly BufferGeometry[];
}

function portraitScene(classId: string, skin: string | null, lash: boolean, armed: boolean): PortraitScene | undefined {
  const kind = CLASS_BY_ID[classId];
  if (!kind) return;
  const scene = new Scene();
  const sun = new DirectionalLight(SUN_COLOR, 2.4);
  sun.position.copy(SUN);
  scene.add(new HemisphereLight(SKY_COLOR, GROUND_COLOR, 1.7), sun);
  const { weapon, attack, color, body: shape } = kind;
  const body = new Mesh(buildHeroGeometry(classId, color, shape, lash, skin), material());
  scene.add(body);
  if (!armed) return { scene, body, geos: [body.geometry] };
  const held = new Mesh(weaponGeometry(weapon), material());
  held.position.set(0.25, handHeight(shape), 0.45);
  held.scale.setScalar(weaponReach(weapon, attack));
  if (attack === 'melee') held.rotation.set(0, 0.4, 0.2);
  body.add(held);
  return { scene, body, geos: [body.geometry, held.geometry] };
}

// Still portraits

const portraits = new Map<string, string>();

/** A picture of a class or one of its looks as a data address; empty when the device can't draw it. */
export function heroPortraitUrl(classId: string, skin: string | null = null, lash = false): string {
  const key = `${classId}|${skin ?? ''}|${lash ? 1 : 0}`;
  const known = portraits.get(key);
  if (known) return known;
  const painter = sharedRenderer();
  const portrait = painter && portraitScene(classId, skin, lash, false);
  if (!painter || !portrait) return '';
  painter.setSize(PORTRAIT_SIZE, PORTRAIT_SIZE, false);
  portrait.body.rotation.y = -0.55;
  const camera = new PerspectiveCamera(30, 1, 0.1, 20);
  camera.position.set(0, 1.25, 4.3);
  camera.lookAt(0, 0.85, 0);
  painter.render(portrait.scene, camera);
  const url = painter.domElement.toDataURL('image/png');
  for (const geometry of portrait.geos) geometry.dispose();
  portraits.set(key, url);
  afterRender();
  return url;
}

// Framing

/** All corners of an object in the world, a flat list x, y, z. */
function cornersOf(object: Object3D): Float32Array {
  const meshes: Mesh[] = [];
  object.traverse((part) => {
    if (part instanceof Mesh) meshes.push(part);
  });
  const count = meshes.reduce((sum, { geometry }) => sum + geometry.getAttribute('position').count, 0);
  const corners = new Float32Array(3 * count);
  const corner = new Vector3();
  let at = 0;
  for (const { geometry, matrixWorld } of meshes) {
    const positions = geometry.getAttribute('position');
    for (let i = 0; i < positions.count; i++, at += 3) {
      corner.fromBufferAttribute(positions, i).applyMatrix4(matrixWorld).toArray(corners, at);
    }
  }
  return corners;
}

const CENTRE_STEPS = 48;

/** The middle of the smallest circle around the corners, seen from above: each step goes towards the farthest one. */
function turningAxis(corners: Float32Array): [x: number, z: number] {
  const count = corners.length / 3;
  let [x, z] = [0, 0];
  for (let i = 0; i < corners.length; i += 3) {
    x += (corners[i] as number) / count;
    z += (corners[i + 2] as number) / count;
  }
  for (let step = 1; step <= CENTRE_STEPS; step++) {
    let far = 0;
    let most = -1;
    for (let i = 0; i < corners.length; i += 3) {
      const distance = ((corners[i] as number) - x) ** 2 + ((corners[i + 2] as number) - z) ** 2;
      if (distance > most) [far, most] = [i, distance];
    }
    x += ((corners[far] as number) - x) / (step + 1);
    z += ((corners[far + 2] as number) - z) / (step + 1);
  }
  return [x, z];
}

const BANDS = 40;
const BAND_POINTS = 24;

/** How far the figure reaches from its axis at each height. */
function radiusProfile(corners: Float32Array, [x, z]: readonly [number, number], low: number, high: number): number[] {
  const radii = new Array<number>(BANDS + 1).fill(0);
  for (let i = 0; i < corners.length; i += 3) {
    const band = Math.floor((((corners[i + 1] as number) - low) / (high - low)) * BANDS);
    const radius = Math.hypot((corners[i] as number) - x, (corners[i + 2] as number) - z);
    for (const near of [band, Math.min(BANDS, band + 1)]) radii[near] = Math.max(radii[near] ?? 0, radius);
  }
  return radii;
}

/** Puts an object on its own axis and lets it fill the camera's picture, however it is turned. */
function frameFigure(camera: PerspectiveCamera, object: Object3D): void {
  object.position.set(0, 0, 0);
  camera.updateMatrixWorld(true);
  object.updateMatrixWorld(true);
  const corners = cornersOf(object);
  let [low, high] = [Number.POSITIVE_INFINITY, Number.NEGATIVE_INFINITY];
  for (let i = 1; i < corners.length; i += 3) {
    low = Math.min(low, corners[i] as number);
    high = Math.max(high, corners[i] as number);
  }
  if (!(high > low)) return;
  const axis = turningAxis(corners);
  object.position.set(-axis[0], 0, -axis[1]);

  const point = new Vector3();
  let [side, bottom, top] = [0, Number.POSITIVE_INFINITY, Number.NEGATIVE_INFINITY];
  radiusProfile(corners, axis, low, high).forEach((radius, band) => {
    const y = low + ((high - low) * band) / BANDS;
    for (let i = 0; i < BAND_POINTS; i++) {
      const angle = (2 * Math.PI * i) / BAND_POINTS;
      point.set(radius * Math.cos(angle), y, radius * Math.sin(angle)).project(camera);
      side = Math.max(side, Math.abs(point.x));
      bottom = Math.min(bottom, point.y);
      top = Math.max(top, point.y);
    }
  });
  const size = Math.max(2 * side, top - bottom) * 1.04;
  const upper = bottom - 0.02 * size + size;
  const half = size / 2;
  camera.setViewOffset(1000, 1000, ((1 - half) / 2) * 1000, ((1 - upper) / 2) * 1000, half * 1000, half * 1000);
}

// Figures that turn

interface Figure {
  readonly key: string;
  readonly portrait: PortraitScene;
  readonly camera: PerspectiveCamera;
  readonly turntable: Group;
}

/** The one that was drawn last; a sheet shows one hero. */
let figure: Figure | undefined;

/** Keys are class, look and lashes, as for portraits. */
function figureOf(key: string): Figure | undefined {
  if (figure?.key === key) return figure;
  const [classId = '', skin = '', lash] = key.split('|');
  const portrait = portraitScene(classId, skin || null, lash === '1', true);
  if (!portrait) return;
  for (const geometry of figure?.portrait.geos ?? []) geometry.dispose();
  const camera = new PerspectiveCamera(24, 1, 0.1, 30);
  camera.position.set(0, 1.7, 6.4);
  camera.lookAt(0, 0.95, 0);
  const turntable = new Group();
  portrait.scene.add(turntable);
  frameFigure(camera, portrait.body);
  turntable.add(portrait.body);
  figure = { key, portrait, camera, turntable };
  return figure;
}

/** Pictures of figures at rest, the one used last at the end. */
const resting = new Map<string, HTMLCanvasElement>();

function keep(key: string, picture: CanvasImageSource): void {
  const copy = document.createElement('canvas');
  copy.width = copy.height = FIGURE_SIZE;
  copy.getContext('2d')?.drawImage(picture, 0, 0, FIGURE_SIZE, FIGURE_SIZE);
  resting.set(key, copy);
  const oldest = resting.keys().next().value;
  if (resting.size > KEPT_FIGURES && oldest !== undefined) resting.delete(oldest);
}

function figurePicture(key: string, yaw: number): HTMLCanvasElement | undefined {
  const kept = yaw === REST_YAW ? resting.get(key) : undefined;
  if (kept) {
    resting.delete(key);
    resting.set(key, kept);
    return kept;
  }
  const painter = sharedRenderer();
  const shown = painter && figureOf(key);
  if (!painter || !shown) return;
  painter.setSize(FIGURE_SIZE, FIGURE_SIZE, false);
  shown.turntable.rotation.y = yaw;
  painter.render(shown.portrait.scene, shown.camera);
  afterRender();
  if (yaw === REST_YAW) keep(key, painter.domElement);
  return painter.domElement;
}

/** Draws a figure turned to an angle; false when the device can't. */
function drawFigure(canvas: HTMLCanvasElement, key: string, yaw: number): boolean {
  const pen = canvas.getContext('2d');
  const picture = pen && figurePicture(key, yaw);
  if (!pen || !picture) return false;
  pen.clearRect(0, 0, FIGURE_SIZE, FIGURE_SIZE);
  pen.drawImage(picture, 0, 0, FIGURE_SIZE, FIGURE_SIZE);
  return true;
}

// On the sheet

interface FigureState {
  readonly key: string;
  yaw: number;
}

const states = new WeakMap<HTMLCanvasElement, FigureState>();

/** The frame of a hero's figure; `paintFigures` fills it once it is on the page. */
export function figureHtml(hero: Hero, title: string): string {
  if (renderer === null) return '';
  const key = `${hero.cls}|${hero.skin ?? ''}|${heroSex(hero) === 'f' ? 1 : 0}`;
  return `<span class="hqf" title="${title}"><canvas width="${FIGURE_SIZE}" height="${FIGURE_SIZE}" data-fig="${key}"></canvas></span>`;
}

let listening = false;

/** Draws the figures of a panel that are new or show somebody else; a turned one stays as it is. */
export function paintFigures(panel: Element): void {
  for (const canvas of panel.querySelectorAll<HTMLCanvasElement>('.hqf > canvas')) {
    const key = canvas.dataset.fig ?? '';
    if (states.get(canvas)?.key === key || !drawFigure(canvas, key, REST_YAW)) continue;
    states.set(canvas, { key, yaw: REST_YAW });
    if (!listening) document.addEventListener('pointerdown', figureDragStart);
    listening = true;
  }
}

let dragging = false;

/** Sideways the figure turns, up and down the sheet scrolls; a tap turns it back. */
function figureDragStart(event: PointerEvent): void {
  const canvas = event.target;
  if (dragging || event.button !== 0 || !(canvas instanceof HTMLCanvasElement)) return;
  const state = states.get(canvas);
  if (!state || !canvas.parentElement?.classList.contains('hqf')) return;
  const { pointerId, clientX } = event;
  const from = state.yaw;
  let moved = false;
  dragging = true;
  try {
    canvas.setPointerCapture(pointerId);
  } catch {
    // The pointer is gone already; its end will be told to the window.
  }
  const turn = (yaw: number): void => {
    state.yaw = yaw;
    drawFigure(canvas, state.key, yaw);
  };
  const move = (next: PointerEvent): void => {
    if (next.pointerId !== pointerId) return;
    const dx = next.clientX - clientX;
    moved ||= Math.abs(dx) > 3;
    if (moved) turn(from + dx * TURN_PER_PIXEL);
  };
  const end = (last: PointerEvent): void => {
    if (last.pointerId !== pointerId) return;
    dragging = false;
    window.removeEventListener('pointermove', move);
    window.removeEventListener('pointerup', end);
    window.removeEventListener('pointercancel', end);
    if (!moved && last.type === 'pointerup') turn(REST_YAW);
  };
  window.addEventListener('pointermove', move);
  window.addEventListener('pointerup', end);
  window.addEventListener('pointercancel', end);
}
