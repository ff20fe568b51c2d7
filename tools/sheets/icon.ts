import {
  DirectionalLight,
  HemisphereLight,
  Mesh,
  MeshLambertMaterial,
  OrthographicCamera,
  PCFSoftShadowMap,
  Scene,
  WebGLRenderer,
} from 'three';
import { castleLook } from '../../src/art/models/buildings/castlelook';
import { buildBuildingMesh } from '../../src/art/models/buildings/dispatch';
import { canvas } from '../../src/modes/mapkit/canvas';

/** The castle before an evening sky: alone, so that one knows it in the tab of a browser. */

const SIDE = 512;
const LEVEL = 8;
/** Below this many pixels the castle would be a blot: there its great tower and roof stand alone. */
const SMALL = 64;
/** Where they are in the whole picture, and how wide that is. */
const TOWER = [166, 42, 190] as const;
/** From the sky's top to the hill on which the castle stands. */
const SKY = ['#243a7c', '#4a4c96', '#a8668e', '#ffb872'] as const;

function castle(): HTMLCanvasElement {
  const renderer = new WebGLRenderer({ antialias: true, alpha: true, preserveDrawingBuffer: true });
  renderer.setSize(2 * SIDE, 2 * SIDE, false);
  renderer.shadowMap.enabled = true;
  renderer.shadowMap.type = PCFSoftShadowMap;
  const stone = new MeshLambertMaterial({ vertexColors: true });
  const look = castleLook({ own: [], sel: {} });
  const keep = new Mesh(buildBuildingMesh('townhall', LEVEL, undefined, false, look), stone);
  keep.castShadow = keep.receiveShadow = true;
  // Its gate looks at us.
  keep.rotation.y = -Math.PI / 2;
  const sun = new DirectionalLight(0xffc078, 4.4);
  sun.position.set(-16, 12, 20);
  sun.castShadow = true;
  sun.shadow.mapSize.set(2048, 2048);
  Object.assign(sun.shadow.camera, { left: -12, right: 12, top: 14, bottom: -6 });
  sun.shadow.normalBias = 0.05;
  const scene = new Scene().add(keep, sun, new HemisphereLight(0xb8b0ff, 0xa86a50, 2));
  keep.geometry.computeBoundingBox();
  const { min, max } = keep.geometry.boundingBox ?? { min: { y: 0 }, max: { y: 10 } };
  const half = 0.54 * (max.y - min.y);
  const eye = new OrthographicCamera(-half, half, half, -half, 1, 100);
  eye.position.set(-9, 12, 34);
  eye.lookAt(0, (min.y + max.y) / 2, 0);
  renderer.render(scene, eye);
  return renderer.domElement;
}

let whole: HTMLCanvasElement | undefined;

function draw(): HTMLCanvasElement {
  const icon = canvas(SIDE, SIDE);
  const pen = icon.getContext('2d') as CanvasRenderingContext2D;
  const sky = pen.createLinearGradient(0, 0, 0, 0.8 * SIDE);
  for (const [i, color] of SKY.entries()) sky.addColorStop(i / (SKY.length - 1), color);
  pen.fillStyle = sky;
  pen.fillRect(0, 0, SIDE, SIDE);
  pen.fillStyle = '#3d5a34';
  pen.beginPath();
  pen.ellipse(SIDE / 2, 1.12 * SIDE, 0.95 * SIDE, 0.36 * SIDE, 0, 0, 2 * Math.PI);
  pen.fill();
  pen.imageSmoothingQuality = 'high';
  // A phone may cut it round: the corners of its base lie within.
  pen.drawImage(castle(), 0.07 * SIDE, 0.05 * SIDE, 0.86 * SIDE, 0.86 * SIDE);
  return icon;
}

export function iconPicture(side: number): HTMLCanvasElement {
  whole ??= draw();
  const icon = canvas(side, side);
  const pen = icon.getContext('2d') as CanvasRenderingContext2D;
  pen.imageSmoothingQuality = 'high';
  const [x, y, part] = side < SMALL ? TOWER : [0, 0, SIDE];
  pen.drawImage(whole, x, y, part, part, 0, 0, side, side);
  return icon;
}
