/*
 * Turns picture names such as `beast|wolf|1.4` into WebP blobs, answering null where nothing can
 * be drawn. The first word picks a sitter function, which builds the meshes. `frame` then fits the
 * shared camera around them, `shoot` renders and encodes, and `draw` removes the meshes and frees
 * their geometry. A `figure` brings its own scene and camera and skips the framing. Renderer and
 * canvas serve all pictures, and the page sends its next name only after an answer.
 */
import {
  type BufferGeometry,
  type Camera,
  DirectionalLight,
  HemisphereLight,
  Mesh,
  MeshBasicMaterial,
  MeshLambertMaterial,
  type Object3D,
  OrthographicCamera,
  Scene,
  Vector3,
  WebGLRenderer,
} from 'three';
import { FACE_SLOTS } from '../../core/face';
import { COSMETIC_BY_ID } from '../../core/tables/cosmetics';
import { sizeOf } from '../../core/tables/courtgrid';
import { MONSTERS } from '../../core/tables/monsters';
import { ownThread } from '../../settings/sidethread';
import { atOnce } from '../../settings/slices';
import { loadGlb } from '../figures/glb';
import { bodyKind } from '../figures/monsterbody';
import { makeProcBoss } from '../figures/procboss';
import { hasBossModel, monsterGeometry } from '../models/bosses/registry';
import { bannerPole, castleLook } from '../models/buildings/castlelook';
import { lairMound } from '../models/buildings/cityprops';
import { defenceGlowGeometry } from '../models/buildings/defence';
import { buildBuildingMesh } from '../models/buildings/dispatch';
import { labGlowGeometry } from '../models/buildings/labglow';
import { stoneGeometry, veinGeometry } from '../models/buildings/stonegeo';
import { wallSegmentGeometry, wallTowerGeometry } from '../models/buildings/wall';
import { hasPlinth, plinthParts, raiseStructure } from '../models/courtpieces';
import { joinParts } from '../models/kit';
import { armedBody, dispose, makeFigure } from './figure';
import type { Answer } from './pictures';

/** Draws the game's models beside the page: the name of a picture in, the picture out, with nothing behind it. */

const SIZE = 256;
const QUALITY = 0.86;

const thread = ownThread<string, Answer>();

const canvas = new OffscreenCanvas(SIZE, SIZE);
/**
 * The cast only satisfies the types. With `alpha` and no scene background, the ground behind a
 * picture stays clear. Without WebGL this throws before `ready` is sent, and the page's `onerror`
 * takes over.
 */
const renderer = new WebGLRenderer({ canvas: canvas as unknown as HTMLCanvasElement, antialias: true, alpha: true });

const scene = new Scene();
const sun = new DirectionalLight(0xfff0d8, 3);
sun.position.set(2.5, 4, 3.4);
scene.add(new HemisphereLight(0xdfe9ff, 0x8a7358, 2), sun);
const stone = new MeshLambertMaterial({ vertexColors: true });

const shining = (glow: BufferGeometry): Mesh => new Mesh(glow, new MeshBasicMaterial({ vertexColors: true }));

interface Sitter {
  readonly parts: readonly Object3D[];
  /** Where the painter stands. */
  readonly from: readonly [x: number, y: number, z: number];
  /** How many times as wide as high the picture is, where it isn't square. */
  readonly wide?: number;
  /** What he holds may reach out of the picture, so that all faces are of one size. */
  readonly close?: true;
}

// Who sits for a picture: the words of its name after the first

function castle(level = '1', ...worn: string[]): Sitter {
  // Looks come in the order of `FACE_SLOTS`, as `castleOf` writes them; a missing word becomes an
  // empty choice.
  const sel = Object.fromEntries(FACE_SLOTS.map((slot, i) => [slot, worn[i] ?? '']));
  const look = castleLook({ own: [], sel });
  const pole = new Mesh(bannerPole(look), stone);
  pole.position.set(4.6, 0, -2.6);
  pole.scale.setScalar(1.35);
  const keep = new Mesh(buildBuildingMesh('townhall', Number(level), undefined, false, look), stone);
  return { parts: [keep, pole], from: [34, 17, 30] };
}

function hero(cls = '', skin = '', sex = ''): Sitter | null {
  const body = armedBody(cls, skin, sex);
  if (!body) return null;
  body.rotation.y = -0.6;
  return { parts: [body], close: true, from: [0, 9, 40] };
}

/** The body that the monster has in the city: an artist's, one that moves by itself, or one built of code. */
async function beastBody(type: string): Promise<Object3D | null> {
  const kind = MONSTERS[type];
  if (!kind) return null;
  const { mob, proc, model, color } = kind;
  // A model file comes first, then the lair's mound, then a moving boss, and last the plain
  // geometry.
  if (mob && bodyKind(type, hasBossModel) === 'file') {
    const body = (await loadGlb(mob)).copy();
    body.rotation.y = Math.PI / 2;
    // The shared material replaces the file's own, so the colours come from its vertices.
    body.traverse((part) => {
      if (part instanceof Mesh) part.material = stone;
    });
    return body;
  }
  if (model === 'lair') return new Mesh(lairMound(), stone);
  return proc ? makeProcBoss(proc, false) : new Mesh(monsterGeometry(type, model, color), stone);
}

async function beast(type = '', wide = '1'): Promise<Sitter | null> {
  const body = await beastBody(type);
  return body && { parts: [body], from: [30, 12, 34], wide: Number(wide) };
}

function wall(look = ''): Sitter {
  // The tint multiplies the vertex colours, so white, for an unknown look, leaves them unchanged.
  const paint = new MeshLambertMaterial({ vertexColors: true, color: COSMETIC_BY_ID[look]?.tint ?? 0xffffff });
  const [body, tower] = [new Mesh(wallSegmentGeometry(6, 1), paint), new Mesh(wallTowerGeometry(1), paint)];
  tower.position.x = 3.4;
  return { parts: [body, tower], from: [24, 13, 34] };
}

function house(type = '', level = '1', variant = '', realm = ''): Sitter {
  const parts = [new Mesh(buildBuildingMesh(type, Number(level), variant || undefined, realm === '1'), stone)];
  // The laboratory's glow is asked for only if there is no defence glow; with neither, the house
  // is a single mesh.
  const glow = defenceGlowGeometry(type, Number(level)) ?? labGlowGeometry(type, Number(level));
  return { parts: glow ? [...parts, shining(glow)] : parts, from: [26, 27, 40] };
}

/** What stands in a Stone Court: a building of the city, or a piece that no city has. */
function court(kind = '', level = '1'): Sitter {
  const from = [22, 24, 34] as const;
  if (kind !== 'hq' && kind !== 'store') {
    const shapes = [atOnce(raiseStructure(kind, Number(level)))];
    if (hasPlinth(kind)) shapes.push(joinParts(plinthParts(sizeOf(kind), Number(level))));
    return { parts: shapes.map((shape) => new Mesh(shape, stone)), from };
  }
  // The level shapes only the `hq`; a `store` ignores it.
  const { body, glow } = kind === 'hq' ? stoneGeometry(Number(level)) : veinGeometry();
  return { parts: [new Mesh(body, stone), shining(glow)], from };
}

type Sitting = Sitter | null | Promise<Sitter | null>;
const SITTERS: Readonly<Record<string, (...words: string[]) => Sitting>> = { castle, hero, beast, wall, house, court };

// The picture

const camera = new OrthographicCamera();
const corner = new Vector3();

/** Lets them fill the picture, feet near its lower edge. */
function frame({ parts, from, close, wide = 1 }: Sitter): void {
  // In an orthographic view the distance doesn't change the size, but the model must lie between
  // `near` and `far`.
  camera.position.set(...from);
  camera.lookAt(0, 0, 0);
  camera.near = 1;
  camera.far = 140;
  // Also renews `matrixWorldInverse`, which the measuring below reads before any render would
  // update it.
  camera.updateMatrixWorld();
  // The limits start inside out, so the first corner measured replaces them.
  let [left, right, low, high] = [99, -99, 99, -99];
  for (const whole of parts) {
    whole.updateMatrixWorld(true);
    // With `close` only the part itself counts: the weapon is a child of the hero's body and
    // doesn't shrink him.
    whole.traverse((one) => {
      // Mist and shadows need no room.
      if (!(one instanceof Mesh) || one.material.transparent || (close && one !== whole)) return;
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
  // Half the picture's height, with a small margin. A beast 14 wide and 8 high at `wide` 1.4 needs
  // max(10, 8), so `half` is 5.2 and the view is 14.56 by 10.4. Spare height goes above the head,
  // since `bottom` hangs on `low`.
  const half = (close ? 0.56 : 0.52) * Math.max((right - left) / wide, high - low);
  const middle = (left + right) / 2;
  Object.assign(camera, {
    left: middle - wide * half,
    right: middle + wide * half,
    bottom: low - 0.04 * half,
    top: low + 1.96 * half,
  });
  // Without this the render would still use the edges of the picture before.
  camera.updateProjectionMatrix();
}

function shoot(stage: Scene, from: Camera, wide = 1): Promise<Blob> {
  renderer.setSize(Math.round(wide * SIZE), SIZE, false);
  renderer.render(stage, from);
  // A lost context draws nothing and raises no error by itself, so a blank picture would be sent
  // and stored.
  if (renderer.getContext().isContextLost()) throw new Error('The graphics memory is gone.');
  // Must follow the render in the same task, as the browser may clear the drawing buffer
  // afterwards.
  return canvas.convertToBlob({ type: 'image/webp', quality: QUALITY });
}

async function draw(name: string): Promise<Blob | null> {
  // `hero|mage||f` gives the words `mage`, an empty skin and `f`; defaults fill only words missing
  // at the end.
  const [kind = '', ...words] = name.split('|');
  if (kind === 'figure') {
    const figure = makeFigure(...words);
    const picture = figure && (await shoot(figure.scene, figure.camera));
    if (figure) dispose(figure.scene);
    return picture;
  }
  const sitter = await SITTERS[kind]?.(...words);
  if (!sitter) return null;
  frame(sitter);
  scene.add(...sitter.parts);
  // Not awaited: the rendering is done when `shoot` returns, and only the encoding goes on while
  // the parts leave.
  const picture = shoot(scene, camera, sitter.wide);
  scene.remove(...sitter.parts);
  sitter.parts.forEach(dispose);
  return picture;
}

thread.onmessage = async ({ data: name }) => {
  // A failure is answered too, or the page would wait out its patience and dismiss the painter.
  thread.postMessage({ picture: await draw(name).catch(() => null) });
};
// Comes last, when the handler is in place: the page sends its first name on this word.
thread.postMessage({ ready: true });
