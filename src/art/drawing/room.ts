import {
  BufferGeometry,
  type ColorRepresentation,
  type DirectionalLight,
  InstancedMesh,
  Material,
  Mesh,
  NoToneMapping,
  type Object3D,
  Scene,
  ShaderMaterial,
  SRGBColorSpace,
  Texture,
  type WebGLRenderer,
} from 'three';
import type { HeroPalette } from '../../core/tables/cosmetics';
import type { City } from '../../core/types/city';
import { shadowsRest } from '../../settings/gfx';
import { inSlices } from '../../settings/slices';
import type { CueName } from '../sound/cues';
import type { MusicMood } from '../sound/mood';
import { canvasPen } from './paint';
import { type Drawing, readyPrograms } from './programs';
import { QuietScene } from './quietscene';

/**
 * A room is a place that is watched in place of the city. Here stands what a room is, what it may ask of the game around
 * it, and what all of them do with their picture.
 */

/** The stage of the shell opens it, gives it its frames, its size and the way out, and takes it away. */
export interface Room {
  /** Lies over the page. A button in it that carries `data-leave` leads back to the city. */
  readonly el: HTMLElement;
  /** Shown inside the open window, which stays, and sees to the keys. */
  readonly within?: true;
  /** A sheet of its own lies over it, such as a result: nobody speaks over that. */
  readonly reads?: boolean;
  /** Its element is on the page and the screen is free: builds what is seen. What takes longer may end later. */
  start?(): void | Promise<void>;
  frame(dt: number): void;
  /** The window has another size. Called first before the start. */
  resize?(): void;
  /** Escape or Back was pressed: true when there was a step to take back inside the room. */
  back?(): boolean;
  /** The city has its screen again: gives back all else. */
  close(): void;
  /** Leads the player on, who has left; `broken`: after a fault. */
  left?(broken: boolean): void;
}

/** What a place sounds like to whoever looks at it. */
export interface Soundscape {
  /** Key of its ambience, or nothing. */
  readonly amb: string;
  /** Daylight, 0 to 1. */
  readonly day: number;
  readonly mood: MusicMood;
  readonly x: number;
  readonly z: number;
  readonly dist: number;
  readonly yaw: number;
}

/** The game around the rooms. */
export interface GameHost {
  readonly renderer: WebGLRenderer;
  root(): City;
  readonly mp: boolean;
  sfx(cue: CueName, at?: { readonly x: number; readonly z: number }): void;
  readonly audio: { frame(dt: number, place: Soundscape): void };
  /** Shows a dialog over the room; gives its box. */
  openModal(html: string): HTMLElement;
  closeModal(): void;
  modalOpen(): boolean;
  toast(text: string): void;
  track(event: string, fields?: Readonly<Record<string, unknown>>): void;
  /** The colours that the player has chosen for his heroes. */
  pal(): HeroPalette | undefined;
  /** Nothing moves: the room may be drawn slowly while nobody touches it. */
  quiet(on: boolean): void;
}

/** The same for one room, as long as it is open. */
export interface RoomHost extends GameHost {
  /** Ends with the room: what it listens to ends by itself. */
  readonly signal: AbortSignal;
  /** The city comes back. */
  leave(): void;
  /** The same after a fault, of which the player is told. */
  fail(error: unknown): void;
}

interface Picture extends Omit<Drawing, 'scene'> {
  width: number;
  height: number;
}

/** The picture shows its own colours as they are, over a sky of its own. */
export function plainPicture(renderer: WebGLRenderer, sky: ColorRepresentation, shadows: boolean): void {
  renderer.setRenderTarget(null);
  renderer.setClearColor(sky, 1);
  renderer.toneMapping = NoToneMapping;
  renderer.outputColorSpace = SRGBColorSpace;
  renderer.autoClear = true;
  renderer.shadowMap.enabled = shadows;
}

export function fitPicture(view: Picture): void {
  const { R, camera } = view;
  view.width = Math.max(1, R.domElement.clientWidth);
  view.height = Math.max(1, R.domElement.clientHeight);
  camera.aspect = view.width / view.height;
  camera.updateProjectionMatrix();
}

/** The sun's shadows in the next picture: drawn anew when they are due, unless the device saves its strength. */
export function renewShadows({ shadowMap }: WebGLRenderer, { shadow }: DirectionalLight, due: boolean): void {
  const rest = shadowsRest();
  shadow.intensity = rest ? 0 : 1;
  if (due && !rest) shadowMap.needsUpdate = true;
}

interface Disposable {
  dispose(): void;
}

interface Drawn extends Object3D {
  readonly geometry?: BufferGeometry;
  readonly material?: Material | Material[];
}

/** What a material has painted on it. */
function paintingsOf(part: object): Texture[] {
  const uniforms = part instanceof ShaderMaterial ? Object.values(part.uniforms).map(({ value }) => value) : [];
  return [...Object.values(part), ...uniforms].filter((value) => value instanceof Texture);
}

/** Where nobody sees it: a single point will do. */
function drawUnseen({ R, scene, camera }: Drawing): void {
  R.setScissorTest(true);
  R.setScissor(0, 0, 1, 1);
  R.render(scene, camera);
  R.setScissorTest(false);
}

/** A list of so many numbers takes the card a moment of its own. */
const LONG_LIST = 30_000;

/** Long lists that the card holds, until their shape is given back. */
const sent = new WeakSet<object>();

/** Sends the long lists of a shape one by one: it is drawn without its material, so that nothing else is needed yet. */
function* sendLists({ R, camera }: Drawing, shape: BufferGeometry): Generator<void> {
  const carrier = new Mesh(shape, new Material());
  carrier.frustumCulled = carrier.material.visible = false;
  const scene = new Scene().add(carrier);
  for (const list of Object.values(shape.attributes)) {
    if (list.array.length < LONG_LIST || sent.has(list)) continue;
    yield;
    const parcel = new BufferGeometry().setAttribute('list', list);
    carrier.geometry = parcel;
    drawUnseen({ R, scene, camera });
    sent.add(list);
    // A shape that never comes into the picture itself takes nothing back from the card: its parcels do.
    const takeBack = (): void => {
      shape.removeEventListener('dispose', takeBack);
      sent.delete(list);
      parcel.dispose();
    };
    shape.addEventListener('dispose', takeBack);
  }
}

/** What the library notes of a painting that the card holds. */
interface Held {
  readonly __version?: number;
  readonly __webglTexture?: WebGLTexture;
}

/** The card takes a large painting in bands of so many points. */
const BAND = 150_000;

/** Sends a painting; a large one comes in bands, and doesn't hold up the page until all of it is there. */
export function* sendPainting(R: WebGLRenderer, painting: Texture): Generator<void> {
  const { image, source, version } = painting;
  const { width, height } = image as ImageBitmap;
  const { __version: known } = R.properties.get(painting) as Held;
  // The library makes those smaller that the card can't hold.
  const fits = Math.max(width, height) <= R.capabilities.maxTextureSize;
  const inBands = image instanceof HTMLCanvasElement || image instanceof ImageBitmap;
  if (width * height <= BAND || !fits || known === version || !inBands) {
    R.initTexture(painting);
    return;
  }
  // First only its place, and its smaller copies after the last band.
  painting.mipmapsAutoUpdate = source.dataReady = false;
  R.initTexture(painting);
  painting.mipmapsAutoUpdate = source.dataReady = true;
  const gl = R.getContext() as WebGL2RenderingContext;
  const most = Math.floor(BAND / width);
  // A bitmap lies as the card wants it, and is cut there. A canvas may live on the card: its bands are copied on the spot.
  const pen = image instanceof HTMLCanvasElement ? canvasPen(width, most) : null;
  const flips = pen !== null && painting.flipY;
  let sent = 0;
  try {
    while (sent < height) {
      yield;
      const { state, properties } = R;
      const { __webglTexture: place } = properties.get(painting) as Held;
      // Given back meanwhile, or lost with all that the card had.
      if (!place) return;
      const rows = Math.min(most, height - sent);
      if (pen) {
        // A new height clears it, too.
        pen.canvas.height = rows;
        pen.drawImage(image, 0, -sent);
      }
      state.bindTexture(gl.TEXTURE_2D, place);
      state.pixelStorei(gl.UNPACK_FLIP_Y_WEBGL, flips);
      state.pixelStorei(gl.UNPACK_PREMULTIPLY_ALPHA_WEBGL, painting.premultiplyAlpha);
      state.pixelStorei(gl.UNPACK_SKIP_ROWS, pen ? 0 : sent);
      const to = [0, flips ? height - sent - rows : sent, width, rows] as const;
      gl.texSubImage2D(gl.TEXTURE_2D, 0, ...to, gl.RGBA, gl.UNSIGNED_BYTE, pen?.canvas ?? (image as ImageBitmap));
      state.pixelStorei(gl.UNPACK_SKIP_ROWS, 0);
      sent += rows;
      if (sent === height && painting.generateMipmaps) gl.generateMipmap(gl.TEXTURE_2D);
      state.unbindTexture();
    }
  } finally {
    // Left in the middle: whoever shows it next sends it anew.
    if (sent < height) painting.needsUpdate = true;
  }
}

/** Sends each painting and each long list, then draws each shape once, alone: the others are `hidden`. */
function* drawApart(drawing: Drawing, hidden: Drawn[]): Generator<void> {
  const { R, scene } = drawing;
  if (scene instanceof QuietScene) {
    // What draws many together joins the scene only now.
    scene.updateMatrixWorld();
    scene.prepare();
    yield;
  }
  const apart = new Map<BufferGeometry, Drawn>();
  const paintings = new Set<Texture>();
  scene.traverseVisible((object: Drawn) => {
    if (!object.geometry) return;
    hidden.push(object);
    if (!apart.has(object.geometry)) apart.set(object.geometry, object);
    for (const material of [object.material ?? []].flat()) {
      for (const painting of paintingsOf(material)) paintings.add(painting);
    }
  });
  for (const painting of paintings) {
    yield;
    if (painting.image && !painting.isRenderTargetTexture) yield* sendPainting(R, painting);
  }
  for (const shape of apart.keys()) yield* sendLists(drawing, shape);
  for (const object of hidden) object.visible = false;
  // Once, which makes the shadow maps.
  R.shadowMap.needsUpdate = true;
  for (const object of apart.values()) {
    yield;
    object.visible = true;
    drawUnseen(drawing);
    object.visible = false;
  }
}

/**
 * Gives a scene to the graphics card before its first frame, which would otherwise hold up the page: the programs are made
 * side by side, then the paintings and shapes come one by one. No frame may be drawn meanwhile.
 */
export async function handOver(drawing: Drawing, signal?: AbortSignal): Promise<void> {
  drawing.R.setRenderTarget(null);
  await readyPrograms(drawing, signal);
  const hidden: Drawn[] = [];
  await inSlices(drawApart(drawing, hidden), signal).finally(() => {
    for (const object of hidden) object.visible = true;
  });
}

/** A scene's instances, shapes and materials, each once. */
export function sceneParts(scene: Object3D): Set<Disposable> {
  const parts = new Set<Disposable>();
  scene.traverse((object: Drawn) => {
    if (object instanceof InstancedMesh) parts.add(object);
    if (object.geometry) parts.add(object.geometry);
    for (const material of [object.material ?? []].flat()) parts.add(material);
  });
  return parts;
}

export function giveBack(parts: Iterable<Disposable>): void {
  for (const part of parts) part.dispose();
}

/** For a room that shares its materials' textures with nobody. */
export function giveBackPainted(parts: Iterable<Disposable>): void {
  for (const part of parts) {
    for (const painting of paintingsOf(part)) painting.dispose();
    part.dispose();
  }
}
