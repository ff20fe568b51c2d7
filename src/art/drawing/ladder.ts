import type { BufferGeometry } from 'three';
import { joinParts } from '../models/kit';
import type { LightForms } from './forms';

/** A shape and its lighter forms, one behind the other in one geometry: which of them is drawn is a matter of range. */
export class FormLadder {
  readonly geometry: BufferGeometry;
  private readonly steps: readonly (readonly [start: number, count: number])[];

  constructor(shape: BufferGeometry, forms: LightForms) {
    const all = [shape, ...forms];
    let start = 0;
    this.steps = all.map((form) => {
      const count = form.getAttribute('position').count;
      start += count;
      return [start - count, count];
    });
    this.geometry = joinParts(all);
    this.show(0);
  }

  /** 0 is the shape itself. */
  show(form: number): void {
    const [start, count] = this.steps[form] ?? [0, 0];
    this.geometry.setDrawRange(start, count);
  }
}
