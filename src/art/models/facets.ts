import { BufferGeometry, type Color, Float32BufferAttribute } from 'three';
import type { Point3 } from './kit';

const BOUNCE = -0.3;

/** A rough surface: each triangle has one colour, one material and its own light. */
export class Facets {
  private readonly positions: number[] = [];
  private readonly colors: number[] = [];
  private readonly materials: number[] = [];

  /** Corners go round against the clock, seen from outside. */
  tri(a: Point3, b: Point3, c: Point3, color: Color, material: number): void {
    this.positions.push(...a, ...b, ...c);
    for (let i = 0; i < 3; i++) {
      this.colors.push(color.r, color.g, color.b);
      this.materials.push(material);
    }
  }

  geometry(): BufferGeometry {
    const geometry = new BufferGeometry();
    geometry.setAttribute('position', new Float32BufferAttribute(this.positions, 3));
    geometry.setAttribute('color', new Float32BufferAttribute(this.colors, 3));
    geometry.setAttribute('mat', new Float32BufferAttribute(this.materials, 1));
    geometry.computeVertexNormals();
    // The clouds below throw light up: what looks down is lit as if it looked up a little.
    const normal = geometry.getAttribute('normal');
    for (let i = 0; i < normal.count; i++) if (normal.getY(i) < 0) normal.setY(i, BOUNCE * normal.getY(i));
    geometry.normalizeNormals();
    return geometry;
  }
}
