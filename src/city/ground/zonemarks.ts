import { BufferGeometry, Color, Float32BufferAttribute, type Material, ShaderChunk } from 'three';
import type { Point } from '../../core/types/hero';

/** Flat bands of light along a zone's outline, and what closes a land. */

function mesh(positions: readonly number[]): BufferGeometry {
  const geometry = new BufferGeometry();
  geometry.setAttribute('position', new Float32BufferAttribute(positions, 3));
  geometry.computeBoundingSphere();
  return geometry;
}

/** Each point with the next; the last one closes the line. */
function pairs(line: readonly Point[]): (readonly [Point, Point])[] {
  return line.map((point, i) => [point, line[(i + 1) % line.length] ?? point]);
}

/** What a red veil of light adds to what lies behind it, and what cold mist does; each with the share that it hides. */
const LIGHT = [new Color(0xff5050), 0.7] as const;
const MIST = [new Color(0xb6c8fa), 1] as const;

/** From the border to the land's heart: metres behind it, height, how bright the light is there, and how thick the mist. */
const ACROSS = [
  [-3.4, 0.06, 0, 0],
  [-1.3, 0.07, 0.22, 0],
  [0, 0.1, 1, 0.14],
  [0.3, 1.7, 0.46, 0],
  [0.8, 5.5, 0, 0],
  [1, 0.1, 0, 0.06],
  [8, 2.2, 0, 0.48],
  [Number.POSITIVE_INFINITY, 3.4, 0, 0.3],
] as const;
const ROWS = ACROSS.map(([into, up, light, mist]) => {
  // Blending happens in the colours of the screen.
  const shone = LIGHT[0].clone().multiplyScalar(light ** 2.2);
  const { r, g, b } = MIST[0]
    .clone()
    .multiplyScalar(mist ** 2.2)
    .add(shone);
  return { into, up, r, g, b, misty: mist > 0.2, hides: LIGHT[1] * light ** 2 + MIST[1] * mist };
});
const FOG = ShaderChunk.fog_fragment.replace('fogColor,', 'gl_FragColor.a * fogColor,');

const [{ r: red, g: green, b: blue }, hidden] = LIGHT;
/** By day a pure red would outshine the land: half of it goes, with what it hides. What is redder than blue belongs to the light. */
const DAYLIT = /* glsl */ `
  float veil = max( 0.0, vColor.r - vColor.b ) / ${(red - blue).toFixed(3)};
  vec3 light = vec3( ${[red, green, blue].map((part) => part.toFixed(3)).join()} );
  diffuseColor -= 0.5 * uDay * veil * vec4( diffuse * light, ${hidden.toFixed(2)} * opacity );
`;

/**
 * What closes a land shines less by `day`, 0 to 1. It is added to the land, and takes as much of the air's colour as it hides: all of
 * it would shine from afar.
 */
export function veilLook(material: Material, uDay: { value: number }): void {
  material.onBeforeCompile = (shader) => {
    shader.uniforms['uDay'] = uDay;
    shader.fragmentShader = `uniform float uDay;\n${shader.fragmentShader
      .replace('#include <color_fragment>', (chunk) => chunk + DAYLIT)
      .replace('#include <fog_fragment>', FOG)}`;
  };
}

/** Metres between two of its posts at most, and how far mist reaches into a ring. */
const STEP = 7;
const RING = 48;

/** Waves that cross each other, -1 to 1. */
const billows = (x: number, z: number): number =>
  (Math.sin(x / 2.7 + Math.sin(z / 4.1)) + Math.sin(z / 2.3 + 1.7 * Math.sin(x / 5.3)) + Math.sin((x + z) / 7.9)) / 3;

/**
 * A veil of light stands on the outline of a land, and mist lies over the land behind it: one inside the line, or one that
 * begins `beyond` it. Its colours are added to what each corner's alpha leaves of those behind them.
 */
export function lockMarker(line: readonly Point[], beyond: boolean): BufferGeometry {
  const n = line.length;
  const [hx = 0, hz = 0] = [0, 1].map((axis) => line.reduce((sum, point) => sum + (point[axis] ?? 0), 0) / n);
  const positions: number[] = [];
  const colors: number[] = [];
  const index: number[] = [];
  for (const [[ax, az], [bx, bz]] of pairs(line)) {
    const steps = Math.ceil(Math.hypot(bx - ax, bz - az) / STEP);
    for (let i = 0; i < steps; i++) {
      const [x, z] = [ax + ((bx - ax) * i) / steps, az + ((bz - az) * i) / steps];
      const [dx, dz] = [hx - x, hz - z];
      const away = Math.hypot(dx, dz) || 1;
      const wander = 1.5 * billows(z / 1.6, x / 1.6);
      const own = billows(x, z);
      const first = positions.length / 3;
      for (const [k, { into, up, r, g, b, hides, misty }] of ROWS.entries()) {
        const far = beyond ? -Math.min(into + wander, RING) / away : Math.min((into + wander) / away, 1);
        const [px, pz] = [x + dx * far, z + dz * far];
        const swell = misty ? billows(px, pz) : own;
        const thick = beyond && into > RING ? 0 : 1 + 0.3 * swell;
        positions.push(px, up * (1 + 0.35 * swell), pz);
        colors.push(thick * r, thick * g, thick * b, thick * hides);
        const next = first + ROWS.length;
        if (k > 0) index.push(first + k - 1, first + k, next + k - 1, first + k, next + k, next + k - 1);
      }
    }
  }
  const count = positions.length / 3;
  return mesh(positions)
    .setAttribute('color', new Float32BufferAttribute(colors, 4))
    .setIndex(index.map((at) => at % count));
}

/** Lies flat, its middle on the outline. */
export function outlineRing(line: readonly Point[], width: number): BufferGeometry {
  const n = line.length;
  const side = (i: number, offset: number): Point => {
    const [x, z] = line[i % n] ?? [0, 0];
    const [ax, az] = line[(i + n - 1) % n] ?? [x, z];
    const [bx, bz] = line[(i + 1) % n] ?? [x, z];
    const length = Math.hypot(bx - ax, bz - az) || 1;
    return [x - ((bz - az) / length) * offset, z + ((bx - ax) / length) * offset];
  };
  return mesh(
    line.flatMap((_, i) => {
      const [ax, az] = side(i, -width / 2);
      const [bx, bz] = side(i, width / 2);
      const [cx, cz] = side(i + 1, width / 2);
      const [dx, dz] = side(i + 1, -width / 2);
      return [ax, 0, az, bx, 0, bz, cx, 0, cz, ax, 0, az, cx, 0, cz, dx, 0, dz];
    }),
  );
}

/** A ring along both edges of a belt. */
export function beltRings(edges: readonly [readonly Point[], readonly Point[]], width: number): BufferGeometry {
  const [inner, outer] = edges.map((edge) => outlineRing(edge, width).getAttribute('position').array);
  return mesh([...(inner ?? []), ...(outer ?? [])]);
}
