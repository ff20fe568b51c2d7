import { BufferGeometry, Float32BufferAttribute, InstancedMesh, MeshBasicMaterial, MeshDepthMaterial } from 'three';
import type { Point3 } from '../../art/models/kit';
import { TAU } from '../../core/math';
import { showSlots } from './crowd';

/** What is on the ground under those who fight in a court: a soft shadow, and a thin arc in the colour of their side. */

/** Higher parts are nobody's but the sun's: what throws his shadow, from his feet to his hat. */
const LOW = 0.15;
const FIGURE = [
  [0.34, 0.2],
  [0.42, 0.75],
  [0.46, 1.05],
  [0.2, 1.2],
  [0.36, 1.45],
  [0.34, 1.85],
  [0.05, 2.15],
] as const;
const SIDES = 7;
const SHADOW = { r: 1.05, dark: 0.62, rays: 14 } as const;
/** Toward the camera; it thins out at both ends. */
const ARC = { from: 0.76, to: 0.86, wide: 2.3, steps: 12, clear: 0.85 } as const;

function shape(): BufferGeometry {
  const [at, tones]: [number[], number[]] = [[], []];
  const put = (points: readonly Point3[], light: number, alphas: readonly number[]): void => {
    points.forEach((point, i) => {
      at.push(...point);
      tones.push(light, light, light, alphas[i] as number);
    });
  };
  const on = (a: number, r: number, y: number): Point3 => [r * Math.sin(a), y, r * Math.cos(a)];
  for (let i = 0; i < SHADOW.rays; i++) {
    const [a, b] = [(i / SHADOW.rays) * TAU, ((i + 1) / SHADOW.rays) * TAU];
    put([[0, 0.05, 0], on(a, SHADOW.r, 0.05), on(b, SHADOW.r, 0.05)], 0, [SHADOW.dark, 0, 0]);
  }
  for (let i = 0; i < ARC.steps; i++) {
    const [a, b] = [i, i + 1].map((n) => ARC.wide * (n / ARC.steps - 0.5)) as [number, number];
    const [p, q, r, s] = [on(a, ARC.from, 0.07), on(a, ARC.to, 0.07), on(b, ARC.to, 0.07), on(b, ARC.from, 0.07)];
    const [from, to] = [i, i + 1].map((n) => ARC.clear * Math.sin((Math.PI * n) / ARC.steps)) as [number, number];
    put([p, q, r, p, r, s], 1, [from, from, to, from, to, to]);
  }
  for (let ring = 0; ring + 1 < FIGURE.length; ring++) {
    const [[r0, y0], [r1, y1]] = FIGURE.slice(ring, ring + 2) as [readonly [number, number], readonly [number, number]];
    for (let i = 0; i < SIDES; i++) {
      const [a, b] = [(i / SIDES) * TAU, ((i + 1) / SIDES) * TAU];
      const [p, q, r, s] = [on(a, r0, y0), on(b, r0, y0), on(b, r1, y1), on(a, r1, y1)];
      put([p, q, r, p, r, s], 0, [0, 0, 0, 0, 0, 0]);
    }
  }
  const geometry = new BufferGeometry();
  geometry.setAttribute('position', new Float32BufferAttribute(at, 3));
  geometry.setAttribute('color', new Float32BufferAttribute(tones, 4));
  return geometry;
}

/** Leaves out the parts that aren't meant: those above or below `LOW`. */
const only = (shader: { vertexShader: string }, unwanted: string): void => {
  shader.vertexShader = shader.vertexShader.replace(
    '#include <project_vertex>',
    `#include <project_vertex>\nif (position.y ${unwanted} ${LOW}) gl_Position = vec4(0.0, 0.0, 2.0, 1.0);`,
  );
};

export function makeFeet(most: number): InstancedMesh {
  const look = new MeshBasicMaterial({ vertexColors: true, transparent: true, depthWrite: false });
  look.onBeforeCompile = (shader) => only(shader, '>');
  const shade = new MeshDepthMaterial();
  shade.onBeforeCompile = (shader) => only(shader, '<');
  const feet = new InstancedMesh(shape(), look, most);
  feet.customDepthMaterial = shade;
  feet.frustumCulled = false;
  feet.castShadow = true;
  feet.renderOrder = -1;
  showSlots(feet, 0);
  return feet;
}
