import {
  BoxGeometry,
  type BufferGeometry,
  Color,
  DoubleSide,
  Group,
  InstancedMesh,
  type Material,
  Mesh,
  MeshBasicMaterial,
  Object3D,
  PlaneGeometry,
  type Scene,
  ShaderMaterial,
} from 'three';
import { UV_VARYING } from '../../art/combat/combo';
import { boxPrim, coloredMesh, joinParts, type Placement, SIDES } from '../../art/models/kit';
import type { City } from '../../core/types/city';
import type { Selection } from '../../core/types/selection';
import { cubeGateShown, cubeGateSpot } from '../../game/cube/record';

/**
 * The gate through which heroes volunteer for the Cube Realm. It stands in the city, and once more at the end of the
 * path on the realm's island. It loads with the city and so knows nothing of that island.
 */

export const GATE_GOLD = 0xffc85a;
export const GATE_TEAL = 0x4fd8c8;

const PALE = 0xd6cfbf;
const SAND = 0xc2a882;
const SLATE = 0x6f7884;
const DARK_SLATE = 0x59616c;
const MOSS = 0x7d9a5e;
const DULL_RUNE = 0x8a96a4;
const DULL_ORB = 0x5a5e66;

/** Middle of a pillar, and the edge of its cubes. */
const PILLAR = 3.6;
const BLOCK = 1.6;
/** The sheet of light between the pillars. */
export const GATE_CURTAIN = { width: 2 * PILLAR - BLOCK, height: 11.4, y: 6.5 } as const;

/** Strokes around a glyph's middle: place across and up, width and height. */
// biome-ignore format: one glyph a line
const GLYPHS = [
  [[0, 0, 0.12, 0.9], [0.2, 0.22, 0.4, 0.1], [-0.2, -0.22, 0.4, 0.1]],
  [[-0.22, 0, 0.1, 0.8], [0.22, 0, 0.1, 0.8], [0, 0.35, 0.5, 0.1], [0, -0.1, 0.25, 0.1]],
  [[0, 0.3, 0.55, 0.1], [0, 0, 0.1, 0.6], [0, -0.3, 0.35, 0.1]],
] as const;
const RUNE_LEVELS = [3.2, 5.6, 8] as const;

export function gateBodyGeometry(): BufferGeometry {
  const parts: BufferGeometry[] = [];
  const box = (width: number, height: number, depth: number, color: number, at: Placement): void => {
    parts.push(coloredMesh(boxPrim(width, height, depth), color, at));
  };
  for (const s of SIDES) {
    box(2.3, 0.8, 2.3, DARK_SLATE, { x: PILLAR * s, y: 0.4 });
    for (let n = 0; n < 5; n++) {
      // The cubes were set by hand: none stands quite true.
      const off = ((7 * n + (s > 0 ? 3 : 0)) % 5) / 5 - 0.4;
      const at = { x: PILLAR * s + 0.12 * off, y: BLOCK * (1 + n), z: -0.1 * off, ry: 0.05 * off };
      box(BLOCK, BLOCK, BLOCK, n % 2 ? SAND : PALE, at);
    }
    box(BLOCK, 1.2, BLOCK, PALE, { x: PILLAR * s, y: 10.2 });
    box(1.25, 1.2, 1.45, SAND, { x: 2.4 * s, y: 10.2 });
    box(1.25, 1.2, 1.4, PALE, { x: 2.4 * s, y: 11.4 });
    box(1.25, 1.2, 1.35, SAND, { x: 1.2 * s, y: 11.4 });
    box(1.25, 1.2, 1.3, PALE, { x: 1.2 * s, y: 12.6 });
    box(0.6, 0.6, 0.6, MOSS, { x: 4.9 * s, y: 0.25, z: 0.7 * s, ry: 0.4 });
    box(0.9, 0.9, 0.9, SLATE, { x: 5.5 * s, y: 0.45, z: -1.1 * s, ry: 0.6 * s, rz: 0.12 });
  }
  for (const n of [-1, 0, 1]) box(1.8, 0.16, 2, n ? SLATE : DARK_SLATE, { x: 1.85 * n, y: 0.08 });
  return joinParts(parts);
}

/** The glowing signs on both faces of the pillars, and the keystone. */
export function gateRuneGeometry(): BufferGeometry {
  const parts = [coloredMesh(boxPrim(1.3, 1.3, 1.5), 0xffffff, { y: 12.65 })];
  for (const s of SIDES) {
    for (const [i, level] of RUNE_LEVELS.entries()) {
      const glyph = GLYPHS[(s > 0 ? i + 1 : i) % GLYPHS.length] ?? [];
      for (const face of SIDES) {
        for (const [dx, dy, width, height] of glyph) {
          const at = { x: PILLAR * s + dx * face, y: level + dy, z: 0.82 * face };
          parts.push(coloredMesh(boxPrim(width, height, 0.04), 0xffffff, at));
        }
      }
    }
  }
  return joinParts(parts);
}

const CURTAIN_FRAGMENT = /* glsl */ `
uniform float uT;
uniform float uOpen;
uniform vec3 uA;
uniform vec3 uB;
varying vec2 vUv;
float hash(vec2 p) { return fract(sin(dot(p, vec2(127.1, 311.7))) * 43758.5453); }
void main() {
  float px = (vUv.x - 0.5) * ${GATE_CURTAIN.width.toFixed(2)};
  float py = vUv.y * ${GATE_CURTAIN.height.toFixed(2)} + 0.8;
  // The steps of the crown.
  float top = abs(px) < 0.6 ? 12.0 : abs(px) < 1.8 ? 10.8 : 9.6;
  if (py > top) discard;
  float column = floor(px / 0.42);
  float row = (py - uT * (0.6 + 1.4 * hash(vec2(column, 3.1)))) / 0.42;
  vec2 cell = vec2(column, floor(row));
  vec2 at = vec2(fract(px / 0.42), fract(row));
  float inside = step(0.1, at.x) * step(at.x, 0.92) * step(0.1, at.y) * step(at.y, 0.92);
  float h = hash(cell);
  float twinkle = 0.5 + 0.5 * sin(uT * (1.5 + 3.0 * h) + 40.0 * h);
  float lit = step(0.55 - 0.35 * uOpen, h);
  vec3 glow = mix(uA, uB, smoothstep(0.2, 0.8, fract(3.7 * h + 0.05 * py)));
  vec3 color = mix(vec3(0.55, 0.58, 0.62), glow, uOpen) * (0.55 + 0.6 * twinkle);
  float alpha = lit * inside * mix(0.12, 0.55 + 0.35 * twinkle, uOpen);
  alpha *= 0.15 + 0.85 * smoothstep(0.0, 0.6, top - py);
  if (alpha <= 0.01) discard;
  gl_FragColor = vec4(color, alpha);
  #include <colorspace_fragment>
}`;

/** Small cubes of light that rise between the pillars: grey and few when shut, coloured and dense when open. */
export function gateCurtainMaterial(): ShaderMaterial {
  return new ShaderMaterial({
    uniforms: {
      uT: { value: 0 },
      uOpen: { value: 0 },
      uA: { value: new Color(GATE_TEAL) },
      uB: { value: new Color(GATE_GOLD) },
    },
    vertexShader: UV_VARYING,
    fragmentShader: CURTAIN_FRAGMENT,
    transparent: true,
    side: DoubleSide,
    depthWrite: false,
  });
}

interface Orb {
  /** Orbit, phase, speed, size and tilt. */
  readonly r: number;
  readonly a: number;
  readonly w: number;
  readonly s: number;
  readonly tilt: number;
}

const GRIP = { width: 8, height: 13, depth: 6 } as const;
const ORBS = 10;
const LOW_ORBS = 6;
const ORB_COLORS = [GATE_GOLD, GATE_TEAL, 0xf4ecd8, GATE_GOLD, 0x9fe8d8] as const;
/** Frames between two looks at where the gate belongs, and between two moves of the orbs on weak devices. */
const PLACE_EVERY = 64;
const LOW_ORBS_EVERY = 4;

const dullRune = new Color(DULL_RUNE);
const gold = new Color(GATE_GOLD);
const teal = new Color(GATE_TEAL);
const shine = new Color();
const seat = new Object3D();

export class CubeRealmGate {
  readonly pick: Selection = { kind: 'kup', id: 0 };
  readonly group = new Group();
  built = false;
  x = 0;
  z = 0;
  /** How far it has opened, 0 to 1. */
  open = 0;
  private gate = new Group();
  private curtain = gateCurtainMaterial();
  private rune = new MeshBasicMaterial({ color: DULL_RUNE, toneMapped: false });
  private orbMat = new MeshBasicMaterial({ color: DULL_ORB, toneMapped: false });
  private orbs: InstancedMesh | null = null;
  private orbData: readonly Orb[] = [];
  private tick = 0;

  constructor(
    private readonly lambert: Material,
    private readonly low: boolean,
  ) {}

  build(scene: Scene, city: City): void {
    if (this.built) return;
    this.built = true;
    const body = new Mesh(gateBodyGeometry(), this.lambert);
    body.castShadow = !this.low;
    body.receiveShadow = true;
    const sheet = new Mesh(new PlaneGeometry(GATE_CURTAIN.width, GATE_CURTAIN.height), this.curtain);
    sheet.position.y = GATE_CURTAIN.y;
    sheet.renderOrder = 2;
    this.gate.userData.pick = this.pick;
    this.gate.add(body, new Mesh(gateRuneGeometry(), this.rune), sheet, this.makeOrbs(), this.makeGrip());
    this.group.add(this.gate);
    this.place(city);
    this.layOrbs(0);
    scene.add(this.group);
  }

  update(city: City, time: number, dt: number): void {
    if (!this.built) return;
    this.group.visible = cubeGateShown(city);
    if (!this.group.visible) return;
    if (this.tick % PLACE_EVERY === 0) this.place(city);
    const target = city.kup?.run ? 1 : 0;
    this.open += (target - this.open) * Math.min(1, 1.5 * dt);
    const { uT, uOpen } = this.curtain.uniforms;
    if (uT) uT.value = time;
    if (uOpen) uOpen.value = this.open;
    shine.copy(gold).lerp(teal, 0.5 + 0.5 * Math.sin(0.7 * time));
    this.rune.color.copy(dullRune).lerp(shine, this.open * (0.75 + 0.25 * Math.sin(2.4 * time)));
    this.orbMat.color.setScalar(0.38 + 0.62 * this.open);
    if (!this.low || this.tick % LOW_ORBS_EVERY === 0) this.layOrbs(time);
    this.tick++;
  }

  /** Gives back all it made; it can be built anew. */
  dispose(): void {
    this.group.removeFromParent();
    this.orbs?.dispose();
    this.gate.traverse((part) => {
      if (part instanceof Mesh) part.geometry.dispose();
    });
    for (const material of [this.curtain, this.rune, this.orbMat]) material.dispose();
    this.group.clear();
    this.gate = new Group();
    this.orbs = null;
    this.built = false;
    this.x = this.z = this.open = this.tick = 0;
  }

  /** Seen from the side the arch is a thin post: taps meet this instead, which nobody sees. */
  private makeGrip(): Mesh {
    const { width, height, depth } = GRIP;
    const grip = new Mesh(new BoxGeometry(width, height, depth), this.lambert);
    grip.position.y = height / 2;
    grip.visible = false;
    return grip;
  }

  private makeOrbs(): InstancedMesh {
    const count = this.low ? LOW_ORBS : ORBS;
    const orbs = new InstancedMesh(new BoxGeometry(1, 1, 1), this.orbMat, count);
    orbs.frustumCulled = false;
    this.orbData = Array.from({ length: count }, (_, k) => ({
      r: 1.1 + 0.42 * (k % 4),
      a: (k / count) * Math.PI * 2,
      w: (k % 2 ? 0.35 : -0.28) * (1 + 0.15 * (k % 3)),
      s: 0.32 + 0.05 * ((5 * k) % 7),
      tilt: 0.7 * (k % 3),
    }));
    for (let k = 0; k < count; k++) orbs.setColorAt(k, shine.set(ORB_COLORS[k % ORB_COLORS.length] ?? GATE_GOLD));
    this.orbs = orbs;
    return orbs;
  }

  /** Its arch stands across the way to the city's middle. */
  private place(city: City): void {
    const { x, z } = cubeGateSpot(city);
    if (x === this.x && z === this.z && this.gate.position.lengthSq() > 0) return;
    this.x = x;
    this.z = z;
    this.gate.position.set(x, 0, z);
    this.gate.rotation.y = -Math.atan2(z, x) - Math.PI / 2;
  }

  private layOrbs(time: number): void {
    const { orbs, open } = this;
    if (!orbs) return;
    const size = 0.8 + 0.2 * (0.35 + 0.65 * open);
    this.orbData.forEach(({ r, a, w, s, tilt }, i) => {
      const angle = a + time * w * (0.6 + 1.4 * open);
      const bob = 0.15 * Math.sin(0.9 * time + i);
      seat.position.set(
        Math.cos(angle) * r,
        5.6 + Math.sin(angle) * r * 1.45 + bob,
        0.35 * Math.sin(0.7 * angle + tilt),
      );
      seat.rotation.set(0.6 * time + i, 0.4 * time + tilt, 0);
      seat.scale.setScalar(s * size);
      seat.updateMatrix();
      orbs.setMatrixAt(i, seat.matrix);
    });
    orbs.instanceMatrix.needsUpdate = true;
  }
}
