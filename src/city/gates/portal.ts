/*
 * Builds the shape, the light and the motion of a round gate. portalArchGeometry joins the
 * standing parts into one geometry and portalSwirlTexture paints one picture, so both can be made
 * once and handed to several SkyPortal objects. Each SkyPortal clones the texture and makes its
 * own glow materials, because update turns and dims them with a phase of its own. The origin lies
 * on the ground under the ring, so a caller only has to place and turn the group.
 */
import {
  AdditiveBlending,
  type BufferGeometry,
  type CanvasTexture,
  CircleGeometry,
  DoubleSide,
  Group,
  type Material,
  Mesh,
  MeshBasicMaterial,
  OctahedronGeometry,
  RingGeometry,
  TorusGeometry,
} from 'three';
import { canvasTexture } from '../../art/drawing/paint';
import { boxAt, drumAt } from '../../art/models/buildings/kit/forms';
import { DETAIL_MAT } from '../../art/models/detail';
import { coloredMesh, joinParts, type Placement } from '../../art/models/kit';

/** The round gates between the land and the great isle in the sky; one walks through along x. */

const { MARBLE, STONE } = DETAIL_MAT;
const [WHITE, GOLD, ICE] = [0xe4e8f0, 0xd0a850, 0x9ad8ff];
/** Middle of the ring over the ground, and its radius. */
const RING = { y: 4.4, r: 3.4 } as const;

const gem = (r: number, stretch: number, at: Placement): BufferGeometry =>
  coloredMesh(new OctahedronGeometry(r), ICE, { sx: 1, sy: stretch, sz: 1, ...at });

/**
 * A torus lies in the plane of x and y; the quarter turn about y makes its hole face along x. A ry
 * in the placement would replace that turn, since it is spread last.
 */
const hoop = (radius: number, tube: number, color: number, at: Placement): BufferGeometry =>
  coloredMesh(new TorusGeometry(radius, tube, 8, 40), color, { ry: Math.PI / 2, ...at });

export function portalArchGeometry(): BufferGeometry {
  const parts = [
    drumAt(5.2, 5.7, 0.7, 32, 0xd6dae2, 0, 0.35, 0, { m: MARBLE }),
    drumAt(4.7, 4.7, 0.04, 32, GOLD, 0, 0.71, 0),
    drumAt(4.45, 4.45, 0.04, 32, 0xe8ecf2, 0, 0.73, 0, { m: MARBLE }),
    hoop(RING.r, 0.42, WHITE, { y: RING.y, m: MARBLE }),
    hoop(RING.r, 0.11, GOLD, { x: 0.34, y: RING.y }),
    hoop(RING.r, 0.11, GOLD, { x: -0.34, y: RING.y }),
    boxAt(0.8, 1.1, 1, GOLD, 0, 8.1, 0),
    gem(0.42, 1.6, { y: 9.05 }),
  ];
  for (const side of [-1, 1]) {
    parts.push(
      boxAt(1.4, 0.36, 3.6, 0xccd0d8, 5.9 * side, 0.18, 0, { m: STONE }),
      boxAt(1, 1.2, 1.3, WHITE, 0, 1.2, 3 * side, { m: MARBLE }),
      drumAt(0.42, 0.55, 5.2, 12, WHITE, 0, 3.3, 5.4 * side, { m: MARBLE }),
      drumAt(0.7, 0.6, 0.3, 12, GOLD, 0, 5.95, 5.4 * side),
      gem(0.55, 1.7, { y: 6.9, z: 5.4 * side }),
    );
  }
  // Eight places around the ring, without the two lowest: k = 3 gives 157.5 degrees from the top
  // and a cosine of -0.92, below -0.6. The turn about x points the long axis of each gem outward.
  for (let k = 0; k < 8; k++) {
    const angle = ((k + 0.5) / 8) * 2 * Math.PI;
    if (Math.cos(angle) < -0.6) continue;
    parts.push(gem(0.26, 1.5, { y: RING.y + 3.9 * Math.cos(angle), z: 3.9 * Math.sin(angle), rx: angle }));
  }
  return joinParts(parts);
}

export const portalSwirlTexture = (): CanvasTexture => {
  const swirl = canvasTexture(256, 256, (pen) => {
    const light = pen.createRadialGradient(128, 128, 0, 128, 128, 128);
    light.addColorStop(0, 'rgba(255,255,255,0.95)');
    light.addColorStop(0.25, 'rgba(170,225,255,0.7)');
    light.addColorStop(0.7, 'rgba(70,140,230,0.35)');
    light.addColorStop(1, 'rgba(40,80,200,0)');
    pen.fillStyle = light;
    pen.fillRect(0, 0, 256, 256);
    // Four arms of 90 dots wind outward by 5.2 radians. Dot 45 has s = 0.5: 65 pixels from the
    // middle, radius 7.5, opacity 0.36.
    for (let n = 0; n < 360; n++) {
      const s = (n % 90) / 90;
      const angle = (Math.floor(n / 90) / 4) * 2 * Math.PI + 5.2 * s;
      const away = 8 + 114 * s;
      const [x, y, r] = [128 + away * Math.cos(angle), 128 + away * Math.sin(angle), 3 + 9 * s];
      const dot = pen.createRadialGradient(x, y, 0, x, y, r);
      dot.addColorStop(0, `rgba(235,250,255,${0.55 * (1 - 0.7 * s)})`);
      dot.addColorStop(1, 'rgba(235,250,255,0)');
      pen.fillStyle = dot;
      pen.fillRect(x - r, y - r, 2 * r, 2 * r);
    }
  });
  // Texture rotation turns about this point, by default a corner; the clones take it over.
  swirl.center.set(0.5, 0.5);
  return swirl;
};

const shine = (opacity: number, map: CanvasTexture | null): MeshBasicMaterial =>
  new MeshBasicMaterial({
    map,
    opacity,
    transparent: true,
    blending: AdditiveBlending,
    depthWrite: false,
    side: DoubleSide,
  });

export class SkyPortal {
  readonly group = new Group();
  private readonly swirls: readonly [CanvasTexture, CanvasTexture];
  private readonly rune = shine(0.5, null);

  constructor(material: Material, arch: BufferGeometry, swirl: CanvasTexture) {
    const frame = new Mesh(arch, material);
    frame.castShadow = frame.receiveShadow = true;
    // Rotation belongs to the texture, so each disc needs a clone to turn by itself.
    this.swirls = [swirl.clone(), swirl.clone()];
    const discs = this.swirls.map((map, k) => {
      const disc = new Mesh(new CircleGeometry(k ? 2.6 : 3.1, 48).rotateY(Math.PI / 2), shine(k ? 0.6 : 0.85, map));
      disc.position.set(0.04 * k, RING.y, 0);
      return disc;
    });
    this.rune.color.set(ICE);
    const ring = new Mesh(new RingGeometry(3.3, 3.75, 40).rotateX(-Math.PI / 2), this.rune);
    ring.position.y = 0.76;
    this.group.add(frame, ...discs, ring);
  }

  /**
   * Both angles follow from the time itself, so a skipped frame loses nothing. The discs turn
   * against each other, and the rune's opacity swings between 0.1 and 0.6.
   */
  update(time: number, phase: number): void {
    this.swirls[0].rotation = 0.9 * time + phase;
    this.swirls[1].rotation = phase - 1.3 * time;
    this.rune.opacity = 0.35 + 0.25 * Math.sin(2.1 * time + phase);
  }
}
