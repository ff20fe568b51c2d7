import { type BufferGeometry, type Camera, type Mesh, Vector3, type WebGLRenderer } from 'three';
import { joinParts } from '../models/kit';
import { askFarForms, focalOf, formAt, type LightForms, shadowOf } from './forms';

/** What is drawn of a geometry, form by form. */
type Runs = readonly (readonly [start: number, count: number])[];

/** A shape and its lighter forms, one behind the other in one geometry: which of them is drawn is a matter of range. */
export class FormLadder {
  readonly geometry: BufferGeometry;
  /** Where each form lies; the shape itself stands in for one that isn't made yet. */
  private readonly steps: Runs;

  constructor(shape: BufferGeometry, forms: LightForms) {
    const all = [shape];
    let end = shape.getAttribute('position').count;
    const whole = [0, end] as const;
    const steps = Array.from(forms, (form) => {
      if (!form) return whole;
      all.push(form);
      const { count } = form.getAttribute('position');
      end += count;
      return [end - count, count] as const;
    });
    this.steps = [whole, ...steps];
    this.geometry = joinParts(all);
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
  const all = Array.from(geometry.index?.array ?? []);
  const whole = [0, all.length] as const;
  const steps = Array.from(forms, (form) => {
    if (!form?.index) return whole;
    all.push(...form.index.array);
    return [all.length - form.index.count, form.index.count] as const;
  });
  geometry.setIndex(all).setDrawRange(...whole);
  runs.set(geometry, [whole, ...steps]);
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
