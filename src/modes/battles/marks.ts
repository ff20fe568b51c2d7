/*
 * Draws rings, health bars and shadow shapes for all fighters with three instanced meshes, and
 * leaves names to `NameTags`. Each `update` walks through the sides, packs the visible marks into
 * the front of each mesh's buffers and sets how many are drawn. The meshes are built on the first
 * `update` and again when the fighters outgrow them. `clear` only hides them for reuse, while
 * `dispose` also frees them.
 */
import {
  CapsuleGeometry,
  Color,
  DynamicDrawUsage,
  InstancedBufferAttribute,
  InstancedMesh,
  Matrix4,
  MeshBasicMaterial,
  PlaneGeometry,
  RingGeometry,
  type Scene,
  ShaderMaterial,
} from 'three';
import { NameTags } from './nametags';
import type { ShowFighter } from './types';

/** The ring under each fighter, the bar above him and, in a crowd, his shadow: one draw call for all of a kind. */

const RING_COLORS = [new Color(0x4aa8ff), new Color(0xff5a4a)] as const;
/** Heroes of whoever watches stand on gold. */
const OWN_RING = new Color(0xffc83a);
const BAR_COLORS = [new Color(0x5ab8ff), new Color(0xff6a5a)] as const;
/**
 * Lifts the rings clear of the ground they lie on.
 */
const RING_HEIGHT = 0.16;
/** A bar's frame is this much larger than what it holds. */
const FRAME = 0.06;

/** Bars face the screen; what is empty of them is dark. */
const BAR_VERTEX = /* glsl */ `
attribute vec3 aTone;
attribute float aShare;
varying vec2 vUv;
varying vec3 vTone;
varying float vShare;
varying vec2 vFrame;
void main() {
  vUv = uv;
  vTone = aTone;
  vShare = aShare;
  vec2 size = vec2(length(instanceMatrix[0].xyz), length(instanceMatrix[1].xyz));
  vFrame = ${(FRAME / 2).toFixed(3)} / size;
  vec4 at = modelViewMatrix * instanceMatrix * vec4(0.0, 0.0, 0.0, 1.0);
  at.xy += position.xy * size;
  gl_Position = projectionMatrix * at;
}`;
/**
 * Stretches the quad's coordinates so that 0 to 1 covers the bar inside its frame. With a share of
 * 0.4, everything left of 0.4 gets the side's tone, brightening from 0.82 at the bottom to 1.12 at
 * the top; the rest and the frame are dark.
 */
const BAR_FRAGMENT = /* glsl */ `
varying vec2 vUv;
varying vec3 vTone;
varying float vShare;
varying vec2 vFrame;
void main() {
  vec2 inner = (vUv - vFrame) / (1.0 - 2.0 * vFrame);
  bool full = inner.x >= 0.0 && inner.x <= vShare && inner.y >= 0.0 && inner.y <= 1.0;
  gl_FragColor = vec4(full ? vTone * (0.82 + 0.3 * inner.y) : vec3(0.010, 0.007, 0.005), 1.0);
  #include <colorspace_fragment>
}`;

/**
 * Scratch space for every mark; `setMatrixAt` copies the numbers out, so it can be overwritten
 * straight away.
 */
const matrix = new Matrix4();

export class FighterMarks {
  private rings: InstancedMesh | null = null;
  private bars: InstancedMesh | null = null;
  private shades: InstancedMesh | null = null;
  /**
   * Bar colours first, then health shares: `update` takes them out in this order.
   */
  private readonly tones: InstancedBufferAttribute[] = [];
  private tags: NameTags | null = null;

  constructor(private readonly scene: Scene) {}

  /**
   * `room` is the most fighters the buffers can hold. Old meshes go first, so there is never a
   * second set in the scene.
   */
  private build(room: number): void {
    this.drop();
    const ringShape = new RingGeometry(0.42, 0.62, 20).rotateX(-Math.PI / 2);
    const look = { transparent: true, opacity: 0.75, depthWrite: false };
    this.rings = new InstancedMesh(ringShape, new MeshBasicMaterial(look), room);
    this.rings.renderOrder = 1;
    const quad = new PlaneGeometry(1, 1);
    const tone = new InstancedBufferAttribute(new Float32Array(3 * room), 3);
    const share = new InstancedBufferAttribute(new Float32Array(room), 1);
    this.tones.push(tone, share);
    quad.setAttribute('aTone', tone);
    quad.setAttribute('aShare', share);
    const material = new ShaderMaterial({
      vertexShader: BAR_VERTEX,
      fragmentShader: BAR_FRAGMENT,
      depthTest: false,
      depthWrite: false,
      transparent: true,
    });
    this.bars = new InstancedMesh(quad, material, room);
    // Without a depth test and late in the order, bars show through whatever stands before them.
    this.bars.renderOrder = 10;
    // Seen by the sun alone.
    const unseen = new MeshBasicMaterial({ colorWrite: false, depthWrite: false });
    // A capsule 1.64 high, raised by 0.84 so that it stands just above the body's origin, from
    // 0.02 to 1.66.
    this.shades = new InstancedMesh(new CapsuleGeometry(0.42, 0.8, 2, 8).translate(0, 0.84, 0), unseen, room);
    this.shades.castShadow = true;
    for (const mesh of [this.rings, this.bars, this.shades]) {
      // The instances move with the fighters, so bounds worked out once would go stale and whole
      // meshes could vanish from view.
      mesh.frustumCulled = false;
      // Keeps the marks out of picking: a ray passes through to what lies behind.
      mesh.raycast = () => {};
      mesh.instanceMatrix.setUsage(DynamicDrawUsage);
      this.scene.add(mesh);
    }
  }

  /** Writes the heroes' names over their heads until the next `clear`. */
  name(sides: readonly (readonly ShowFighter[])[]): void {
    this.tags?.dispose();
    const heroes = sides.flat().filter(({ of, structure }) => !of.mon && !structure && !of.name.startsWith('#'));
    this.tags = heroes.length ? new NameTags(this.scene, heroes) : null;
  }

  update(sides: readonly (readonly ShowFighter[])[]): void {
    const count = sides.reduce((sum, side) => sum + side.length, 0);
    // Room for at least 16, and it never shrinks here: 10 fighters get 16 places, and the
    // seventeenth causes a rebuild with 17.
    if (!this.rings || this.rings.instanceMatrix.count < count) this.build(Math.max(16, count));
    const { rings, bars, shades } = this;
    const [tone, share] = this.tones;
    if (!rings || !bars || !shades || !tone || !share) return;
    // Separate counters, since a fighter may have a bar but no ring. Skipped ones leave no gaps,
    // so each count is also the next free place.
    let [ringCount, barCount, shadeCount] = [0, 0, 0];
    for (const side of sides) {
      for (const fighter of side) {
        if (fighter.hidden) continue;
        const { x, y, z } = fighter.root.position;
        if (fighter.ring > 0 && fighter.fall < 1) {
          matrix.makeScale(fighter.ring, 1, fighter.ring).setPosition(x, fighter.groundY + RING_HEIGHT, z);
          rings.setMatrixAt(ringCount, matrix);
          rings.setColorAt(ringCount++, fighter.of.mine ? OWN_RING : RING_COLORS[fighter.side]);
        }
        // A body being split gets no shadow shape, as one whole capsule would not fit its parts.
        if (fighter.shade && fighter.ending?.kind !== 'split') {
          // Brings the body and its parents up to date first; otherwise the matrix could still be
          // that of the last frame drawn.
          fighter.body.updateWorldMatrix(true, false);
          shades.setMatrixAt(shadeCount++, fighter.body.matrixWorld);
        }
        if (!fighter.bar || !fighter.barWide) continue;
        matrix.makeScale(fighter.barWide + FRAME, fighter.barHigh + FRAME, 1);
        matrix.setPosition(x, y + fighter.groundY + fighter.barY, z);
        bars.setMatrixAt(barCount, matrix);
        const { r, g, b } = BAR_COLORS[fighter.side];
        tone.setXYZ(barCount, r, g, b);
        // The counter moves on only here, after matrix, tone and share have all been written to
        // the same place.
        share.setX(barCount++, fighter.share);
      }
    }
    rings.count = ringCount;
    bars.count = barCount;
    shades.count = shadeCount;
    rings.visible = ringCount > 0;
    bars.visible = barCount > 0;
    shades.visible = shadeCount > 0;
    for (const { instanceMatrix } of [rings, bars, shades]) instanceMatrix.needsUpdate = true;
    // Three.js creates the colour buffer at the first `setColorAt`, so it is missing until some
    // ring has been drawn.
    if (rings.instanceColor) rings.instanceColor.needsUpdate = true;
    tone.needsUpdate = share.needsUpdate = true;
    this.tags?.update();
  }

  clear(): void {
    this.tags?.dispose();
    this.tags = null;
    for (const mesh of [this.rings, this.bars, this.shades]) if (mesh) mesh.visible = false;
  }

  dispose(): void {
    this.clear();
    this.drop();
  }

  /**
   * Removing a mesh from the scene does not free its memory on the graphics card, so geometry,
   * material and instance buffers are each disposed of.
   */
  private drop(): void {
    for (const mesh of [this.rings, this.bars, this.shades]) {
      if (!mesh) continue;
      mesh.removeFromParent();
      mesh.geometry.dispose();
      (mesh.material as MeshBasicMaterial).dispose();
      mesh.dispose();
    }
    this.rings = this.bars = this.shades = null;
    // `build` appends to this list and `update` reads its first two entries, so old ones must not
    // remain.
    this.tones.length = 0;
  }
}
