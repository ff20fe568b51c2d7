/*
 * Builds and updates the field underground: a painted floor within walls of rock, strewn stones
 * and crystals, ore veins, and shafts of light under the open mouths. The constructor makes what
 * stays fixed, from set seeds, and empty instanced meshes for the veins. After that, setMouths
 * adds or drops landings as the list of mouths changes, and update refills the vein meshes and
 * lets the light waver. Everything hangs in one group at DEPTHS_CENTER that starts hidden, so
 * positions inside it are metres from the middle of the field.
 */
import {
  AdditiveBlending,
  type BufferGeometry,
  CanvasTexture,
  Color,
  CylinderGeometry,
  DoubleSide,
  Group,
  InstancedMesh,
  type Material,
  Mesh,
  MeshBasicMaterial,
  MeshLambertMaterial,
  Object3D,
  PlaneGeometry,
  SRGBColorSpace,
  type Texture,
} from 'three';
import { blotCluster, canvasPen, glowBlot } from '../../art/drawing/paint';
import { crystalCluster } from '../../art/models/buildings/cityprops';
import { hashPair } from '../../art/models/buildings/kit/color';
import { inLand, withGroundDetail } from '../../art/models/detail';
import { LandLook, type LandTones } from '../../art/models/landlook';
import { rockClusterGeometry } from '../../art/models/scenery';
import { polarPoint } from '../../core/map/layout';
import { clamp } from '../../core/math';
import { seededRandom } from '../../core/rand';
import { DEPTHS_CENTER, DEPTHS_HALF, DEPTHS_MOUTHS, depthsPos } from '../../core/tables/depths';
import type { Point } from '../../core/types/hero';
import type { Vein } from '../../game/hunt/veins';
import { depthsOreGeometry, landingGeometry, landingLight } from './depthsparts';

/** The dig field below the land: rock floor and walls, the veins, and a landing under every open mouth. */

const FLOOR_PIXELS = 2048;
const FAR_DARK = 1600;
/** Instances of each kind of vein. */
const MOST_VEINS = 128;
const KINDS = [0, 1, 2, 3] as const;
/** Cold stone, and ore that glows in its seams. */
const ROCK: LandTones = { earth: [0x564e66, 0.6], cracks: 0x0f424c, reach: 1e6 };
const CRYSTAL_COLORS = [0x6ae0ff, 0xb07aff, 0x7affc0] as const;

/**
 * `key` is the mouth's rounded place, by which setMouths tells a landing that can stay. `beams`
 * has the outer shaft first, which update relies on.
 */
interface Landing {
  readonly key: string;
  readonly g: Group;
  readonly beams: readonly MeshBasicMaterial[];
}

interface Stone {
  readonly x: number;
  readonly z: number;
  readonly s: number;
  readonly c?: number;
}

/**
 * Read as metres from the middle of the field, both for the picture and for keeping stones away.
 */
const landingSpots: readonly Point[] = DEPTHS_MOUTHS.map(([r, a]) => polarPoint(r, a));

/** The floor's picture; its middle is the middle of the field. */
function paintFloor(): HTMLCanvasElement {
  const rng = seededRandom(7171);
  const g = canvasPen(FLOOR_PIXELS);
  // Pixels per metre. Sizes multiplied by it are metres; those of the specks and cracks are plain
  // pixels.
  const k = FLOOR_PIXELS / (2 * DEPTHS_HALF);
  const any = (): number => FLOOR_PIXELS * rng();
  g.fillStyle = '#332c27';
  g.fillRect(0, 0, FLOOR_PIXELS, FLOOR_PIXELS);
  const specks = ['84,72,62', '27,23,20', '98,82,70', '66,62,62'] as const;
  for (let i = 0; i < 9000; i++) {
    glowBlot(g, any(), any(), 3 + 9 * rng(), specks[Math.floor(4 * rng())] ?? specks[0], 0.35);
  }
  for (let i = 0; i < 700; i++) {
    const pick = rng();
    const rgb = pick < 0.35 ? '110,64,40' : pick < 0.7 ? '62,64,74' : '120,100,62';
    blotCluster(g, any(), any(), (4 + 14 * rng()) * k, rgb, 0.18, rng);
  }
  for (let i = 0; i < 500; i++) glowBlot(g, any(), any(), (1 + 4 * rng()) * k, '200,210,230', 0.05);
  g.strokeStyle = 'rgba(14,11,9,0.7)';
  for (let i = 0; i < 260; i++) {
    let [x, y, angle] = [any(), any(), 2 * Math.PI * rng()];
    g.lineWidth = 0.6 + 1.6 * rng();
    g.beginPath();
    g.moveTo(x, y);
    for (let n = 3 + Math.floor(5 * rng()); n > 0; n--) {
      angle += 1.2 * (rng() - 0.5);
      const step = 6 + 14 * rng();
      x += step * Math.cos(angle);
      y += step * Math.sin(angle);
      g.lineTo(x, y);
    }
    g.stroke();
  }
  for (const [x, z] of landingSpots) {
    glowBlot(g, (x + DEPTHS_HALF) * k, (z + DEPTHS_HALF) * k, 16 * k, '120,104,84', 0.35);
  }
  return g.canvas;
}

function wallStones(): Stone[] {
  const rng = seededRandom(9090);
  const stones: Stone[] = [];
  for (let t = 0; t < 3; t++) {
    // Runs 20 m past both corners so that the rows of neighbouring sides cross there. The three
    // rows stand 9 m apart and the outer ones are larger: sizes go from 4.5 to 9.5 in the first
    // and from 10.5 to 15.5 in the third.
    for (let along = -DEPTHS_HALF - 20; along < DEPTHS_HALF + 20; along += 4.5 + 2 * rng()) {
      for (let side = 0; side < 4; side++) {
        const away = (DEPTHS_HALF - 6 + 9 * t + 5 * (rng() - 0.5)) * (side % 2 ? 1 : -1);
        const s = 4.5 + 3 * t + 5 * rng();
        stones.push(side < 2 ? { x: along, z: away, s } : { x: away, z: along, s });
      }
    }
  }
  return stones;
}

function strewFloor(): { boulders: Stone[]; pebbles: Stone[]; crystals: Stone[] } {
  const rng = seededRandom(9091);
  const lists = { boulders: [] as Stone[], pebbles: [] as Stone[], crystals: [] as Stone[] };
  const half = DEPTHS_HALF - 8;
  for (let i = 0; i < 2600; i++) {
    const x = (2 * rng() - 1) * half;
    const z = (2 * rng() - 1) * half;
    // Keeps 14 m around each landing spot free, since 196 is 14 squared.
    if (landingSpots.some(([lx, lz]) => (lx - x) ** 2 + (lz - z) ** 2 < 196)) continue;
    const e = Math.max(Math.abs(x), Math.abs(z)) / DEPTHS_HALF;
    const pick = rng();
    // Boulders crowd toward the walls and take over from pebbles: halfway out, at e = 0.5, 36
    // percent of the spots get a boulder, 19 a pebble and 5 a crystal, and the rest stay empty.
    if (pick < 0.26 + 0.2 * e) lists.boulders.push({ x, z, s: 0.7 + 1.6 * rng() + 1.5 * e });
    else if (pick < 0.55) lists.pebbles.push({ x, z, s: 0.4 + 1.1 * rng() });
    else if (pick < 0.6) {
      const c = CRYSTAL_COLORS[rng() < 0.6 ? 0 : rng() < 0.7 ? 1 : 2];
      lists.crystals.push({ x, z, s: 0.6 + 0.9 * rng(), c });
    }
  }
  return lists;
}

/** A shaft of light has no edge: it thins out to the sides and toward the ground. */
function softShaft(material: MeshBasicMaterial): MeshBasicMaterial {
  material.onBeforeCompile = (shader) => {
    // The added lines come after project_vertex, because that is where three declares mvPosition.
    shader.vertexShader = shader.vertexShader
      .replace(
        '#include <common>',
        '#include <common>\nvarying vec3 vShaftNormal;\nvarying vec3 vShaftEye;\nvarying float vShaftUp;',
      )
      .replace(
        '#include <project_vertex>',
        `#include <project_vertex>
  vShaftNormal = normalMatrix * normal;
  vShaftEye = - mvPosition.xyz;
  vShaftUp = uv.y;`,
      );
    // Where the side of the cylinder faces the eye the opacity doubles; at 60 degrees off it the
    // factor is 2 * 0.125 = 0.25, and at the outline it is 0. Along the height, v is 0 at the
    // foot, so the light fades out over the lowest 16 percent.
    shader.fragmentShader = shader.fragmentShader
      .replace(
        '#include <common>',
        '#include <common>\nvarying vec3 vShaftNormal;\nvarying vec3 vShaftEye;\nvarying float vShaftUp;',
      )
      .replace(
        '#include <color_fragment>',
        `#include <color_fragment>
  float facing = abs( dot( normalize( vShaftNormal ), normalize( vShaftEye ) ) );
  diffuseColor.a *= 2.0 * facing * facing * facing * smoothstep( 0.0, 0.16, vShaftUp );`,
      );
  };
  // The shafts all get the same patch, so one fixed key lets three share one program among them. A
  // patch that differed by material would need a key of its own.
  material.customProgramCacheKey = () => 'light-shaft';
  return material;
}

/** Deep veins are the largest; no two are quite alike. */
const veinSize = ({ id, k }: Vein): number => (k === 3 ? 1.35 : 1) * (0.9 + 0.3 * hashPair(id, 8));

export class MineEntrance {
  readonly group = new Group();
  readonly body: readonly InstancedMesh[];
  readonly ore: readonly InstancedMesh[];
  readonly mouths: (Landing | undefined)[] = [];
  private readonly spot = new Object3D();
  private readonly counts = [0, 0, 0, 0];

  /** Both materials stay the city's; `beamTex` is the pool of light on the ground. */
  constructor(
    private readonly lambert: Material,
    private readonly glow: Material,
    private readonly beamTex: Texture,
  ) {
    const { group } = this;
    group.visible = false;
    group.position.set(DEPTHS_CENTER[0], 0, DEPTHS_CENTER[1]);
    this.layFloor();
    const boulder = rockClusterGeometry(0x4a423c);
    const { boulders, pebbles, crystals } = strewFloor();
    this.strew(rockClusterGeometry(0x3e3732), this.lambert, wallStones());
    this.strew(boulder, this.lambert, boulders);
    this.strew(rockClusterGeometry(0x5c5248).scale(0.5, 0.5, 0.5), this.lambert, pebbles);
    this.strew(crystalCluster(0xffffff), this.glow, crystals).castShadow = false;
    this.body = KINDS.map((kind) => this.veins(rockClusterGeometry(kind === 3 ? 0x4c4a66 : 0x6a5c50), this.lambert));
    this.ore = KINDS.map((kind) => this.veins(depthsOreGeometry(kind), this.glow));
    for (const mesh of this.ore) mesh.castShadow = false;
  }

  private layFloor(): void {
    const map = new CanvasTexture(paintFloor());
    map.colorSpace = SRGBColorSpace;
    map.anisotropy = 8;
    const lay = (size: number, y: number, material: Material): void => {
      const plane = new Mesh(new PlaneGeometry(size, size).rotateX(-Math.PI / 2), material);
      plane.position.y = y;
      plane.receiveShadow = true;
      this.group.add(plane);
    };
    const rock = new LandLook();
    rock.wear(ROCK);
    lay(2 * DEPTHS_HALF, 0, inLand(withGroundDetail(new MeshLambertMaterial({ map })), rock));
    lay(FAR_DARK, -0.06, new MeshLambertMaterial({ color: 0x14100e }));
  }

  private strew(geometry: BufferGeometry, material: Material, stones: readonly Stone[]): InstancedMesh {
    const { spot } = this;
    const mesh = new InstancedMesh(geometry, material, stones.length);
    const color = new Color();
    stones.forEach(({ x, z, s, c }, i) => {
      spot.position.set(x, 0, z);
      // The turn comes from the place, so it takes no draw from a random stream, and a stone at
      // the same spot stands the same way.
      spot.rotation.set(0, 6 * hashPair(x, z), 0);
      spot.scale.setScalar(s);
      spot.updateMatrix();
      mesh.setMatrixAt(i, spot.matrix);
      if (c !== undefined) mesh.setColorAt(i, color.set(c));
    });
    mesh.castShadow = mesh.receiveShadow = true;
    this.group.add(mesh);
    return mesh;
  }

  private veins(geometry: BufferGeometry, material: Material): InstancedMesh {
    const mesh = new InstancedMesh(geometry, material, MOST_VEINS);
    // Room for 128 is set aside once; count says how many are drawn, none until the first update.
    mesh.count = 0;
    // three does not renew an instanced mesh's bounds when its matrices change, so culling by old
    // ones could hide veins that are in view.
    mesh.frustumCulled = false;
    mesh.castShadow = mesh.receiveShadow = true;
    this.group.add(mesh);
    return mesh;
  }

  /** Points of the city map; each has its landing at the same spot below. */
  setMouths(list: readonly Point[]): void {
    for (let i = 0; i < Math.max(list.length, this.mouths.length); i++) {
      const mouth = list[i];
      const key = mouth ? `${mouth[0].toFixed(1)},${mouth[1].toFixed(1)}` : '';
      const old = this.mouths[i];
      // Mouths that agree to a tenth of a metre keep their landing, which spares rebuilding its
      // meshes and materials.
      if (old?.key === key) continue;
      if (old) this.drop(old.g);
      this.mouths[i] = mouth ? this.landing(i, mouth, key) : undefined;
    }
    this.mouths.length = list.length;
  }

  private landing(index: number, [x, z]: Point, key: string): Landing {
    const g = new Group();
    const [wx, wz] = depthsPos(x, z);
    g.position.set(wx - DEPTHS_CENTER[0], 0, wz - DEPTHS_CENTER[1]);
    const frame = new Mesh(landingGeometry(index), this.lambert);
    frame.castShadow = frame.receiveShadow = true;
    g.add(frame);
    const light = { transparent: true, blending: AdditiveBlending, depthWrite: false, side: DoubleSide } as const;
    const beams = [
      [4.5, 8, 20, 0.075],
      [1.8, 3.6, 16, 0.1],
    ].map(([top = 0, foot = 0, sides, opacity = 0]) => {
      const material = softShaft(new MeshBasicMaterial({ ...light, color: 0xffe2a8, opacity, fog: false }));
      const shaft = new Mesh(new CylinderGeometry(top, foot, 46, sides, 1, true), material);
      // Half of the 46 m height, since a cylinder is centred on its origin; the foot rests at 0.
      shaft.position.y = 23;
      g.add(shaft);
      return material;
    });
    const look = new MeshBasicMaterial({ ...light, color: 0xffa848, opacity: 0.7, map: this.beamTex });
    const pool = new Mesh(landingLight(index), look);
    pool.position.y = 0.06;
    pool.renderOrder = 1;
    // Little as it is, it would come after all rocks.
    pool.userData.neverWaits = true;
    g.add(pool);
    this.group.add(g);
    return { key, g, beams };
  }

  /**
   * Frees what the landing made for itself. The two materials shared with the rest must stay
   * alive, and disposing of the pool's material leaves beamTex untouched. The entry in `mouths` is
   * not changed here, so the caller has to replace it or cut it off.
   */
  drop(group: Group): void {
    group.removeFromParent();
    for (const part of group.children) {
      if (!(part instanceof Mesh)) continue;
      part.geometry.dispose();
      if (part.material !== this.lambert && part.material !== this.glow) part.material.dispose();
    }
  }

  /**
   * Refills the vein meshes from slot 0 each time, so a vein that has left the list vanishes
   * without being removed.
   */
  update(veins: readonly Vein[], time: number, animate: boolean): void {
    const { spot, counts } = this;
    counts.fill(0);
    for (const vein of veins) {
      const kind = clamp(vein.k, 0, 3);
      const place = counts[kind] ?? 0;
      // Skipped before the count grows, so the slots stay without gaps. Beyond 128 of one kind,
      // the later veins in the list are not drawn.
      if (vein.w <= 0 || place >= MOST_VEINS) continue;
      counts[kind] = place + 1;
      const size = veinSize(vein);
      spot.position.set(vein.x - DEPTHS_CENTER[0], 0, vein.z - DEPTHS_CENTER[1]);
      spot.rotation.set(0, 2 * Math.PI * hashPair(vein.id, 3), 0);
      spot.scale.setScalar(size);
      spot.updateMatrix();
      // Written before the scale is changed below, so the rock holds still while the ore of kind 3
      // pulses by 7 percent, each vein shifted by its id.
      this.body[kind]?.setMatrixAt(place, spot.matrix);
      if (animate && kind === 3) {
        spot.scale.setScalar(size * (1 + 0.07 * Math.sin(2.6 * time + vein.id)));
        spot.updateMatrix();
      }
      this.ore[kind]?.setMatrixAt(place, spot.matrix);
    }
    for (const meshes of [this.body, this.ore]) {
      meshes.forEach((mesh, kind) => {
        mesh.count = counts[kind] ?? 0;
        // Without this flag the new matrices would not reach the graphics card.
        mesh.instanceMatrix.needsUpdate = true;
      });
    }
    if (!animate) return;
    this.mouths.forEach((landing, i) => {
      const [outer] = landing?.beams ?? [];
      // Swings between 0.055 and 0.095 around the 0.075 the beam was made with; 1.7 * i keeps
      // neighbours out of step.
      if (outer) outer.opacity = 0.075 + 0.02 * Math.sin(0.8 * time + 1.7 * i);
    });
  }
}
