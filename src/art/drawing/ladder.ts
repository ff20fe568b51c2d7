import { type BufferGeometry, type Mesh, Vector3 } from 'three';
import { joinParts } from '../models/kit';
import { askFarForms, focalOf, formAt, type LightForms } from './forms';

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

/** Has somebody who is drawn on his own, and whose shape has an index, drawn by fewer triangles from afar. */
export function lightenAfar(mesh: Mesh): void {
  mesh.onBeforeRender = (renderer, _, camera, geometry) => {
    const steps = runs.get(geometry);
    if (!steps) {
      runs.set(geometry, []);
      askFarForms(geometry, (forms) => extend(geometry, forms));
      return;
    }
    const distance = eye
      .setFromMatrixPosition(camera.matrixWorld)
      .distanceTo(spot.setFromMatrixPosition(mesh.matrixWorld));
    const run = steps[formAt(distance, focalOf(renderer, camera))];
    if (run) geometry.setDrawRange(...run);
  };
  mesh.onAfterRender = (_renderer, _scene, _camera, geometry) => {
    const whole = runs.get(geometry)?.[0];
    if (whole) geometry.setDrawRange(...whole);
  };
}
