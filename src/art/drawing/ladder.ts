import { BufferAttribute, type BufferGeometry, type Camera, type Mesh, Vector3, type WebGLRenderer } from 'three';
import { joinParts } from '../models/kit';
import { askFarForms, focalOf, formAt, type LightForms, shadowOf } from './forms';

/** What is drawn of a geometry, form by form. */
type Runs = readonly (readonly [start: number, count: number])[];

/** Where a shape and its forms lie, one behind the other; the shape itself stands in for a form that isn't made yet. */
function runsOf(whole: number, forms: readonly (number | undefined)[]): Runs {
  let end = whole;
  const runs = forms.map((count) => {
    if (!count) return [0, whole] as const;
    end += count;
    return [end - count, count] as const;
  });
  return [[0, whole], ...runs];
}

/** A shape and its lighter forms in one geometry: which of them is drawn is a matter of range. */
export class FormLadder {
  readonly geometry: BufferGeometry;
  private readonly steps: Runs;

  constructor(shape: BufferGeometry, forms: LightForms) {
    const all = [shape, ...forms];
    const [whole = 0, ...rest] = all.map((form) => form?.getAttribute('position').count);
    this.steps = runsOf(whole, rest);
    this.geometry = joinParts(all.filter((form) => form !== undefined));
    this.geometry.userData.patch = shape.userData.patch;
    this.show(0);
  }

  /** 0 is the shape itself. */
  show(form: number): void {
    const [start, count] = this.steps[form] ?? [0, 0];
    this.geometry.setDrawRange(start, count);
  }
}

/** Where the forms of a shape lie in its index; none as long as they are being made. */
const runs = new WeakMap<BufferGeometry, Runs>();
const [eye, spot] = [new Vector3(), new Vector3()];

/** Adds the forms behind the index of the shape; whoever knows nothing of them draws the shape itself. */
function extend(geometry: BufferGeometry, forms: LightForms): void {
  const all = [geometry, ...forms].map((form) => form?.index?.array);
  const [whole = 0, ...rest] = all.map((corners) => corners?.length);
  const steps = runsOf(whole, rest);
  const index = new Uint32Array(all.reduce((sum, corners) => sum + (corners?.length ?? 0), 0));
  let end = 0;
  for (const corners of all) {
    if (!corners) continue;
    index.set(corners, end);
    end += corners.length;
  }
  geometry.setIndex(new BufferAttribute(index, 1)).setDrawRange(0, whole);
  runs.set(geometry, steps);
}

/** Leaves the form that looks right from the camera, or that throws its shadow. */
function choose(mesh: Mesh, renderer: WebGLRenderer, camera: Camera, geometry: BufferGeometry, lit: boolean): void {
  const steps = runs.get(geometry);
  if (!steps) {
    runs.set(geometry, []);
    askFarForms(geometry, (forms) => extend(geometry, forms));
    return;
  }
  eye.setFromMatrixPosition(camera.matrixWorld);
  const form = formAt(eye.distanceTo(spot.setFromMatrixPosition(mesh.matrixWorld)), focalOf(renderer, camera));
  const run = steps[lit && form ? shadowOf(form) : form];
  if (run) geometry.setDrawRange(...run);
}

function showWhole(geometry: BufferGeometry): void {
  const whole = runs.get(geometry)?.[0];
  if (whole) geometry.setDrawRange(...whole);
}

/** Has somebody who is drawn on his own, and whose shape has an index, drawn by fewer triangles from afar. */
export function lightenAfar(mesh: Mesh): void {
  mesh.onBeforeRender = (renderer, _scene, camera, geometry) => choose(mesh, renderer, camera, geometry, false);
  mesh.onAfterRender = (_renderer, _scene, _camera, geometry) => showWhole(geometry);
  mesh.onBeforeShadow = (renderer, _scene, camera, _sun, geometry) => choose(mesh, renderer, camera, geometry, true);
  mesh.onAfterShadow = (_renderer, _scene, _camera, _sun, geometry) => showWhole(geometry);
}
