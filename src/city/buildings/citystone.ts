/*
 * Draws a city's stone as a group of meshes, with a stream of light points running into it, and
 * drives both from one repeated call to sync. That call hides everything when the city has no
 * court, rebuilds the meshes when level or look differ from what was last built, and otherwise
 * changes just colour, visibility and position. Level and look together are the rebuild key; drop
 * sets both to -1 so that the next sync builds again. Mesh geometries are freed on each rebuild,
 * while the glow and scar materials live until dispose and the body material comes from outside.
 */
import {
  AdditiveBlending,
  BufferAttribute,
  BufferGeometry,
  Color,
  Group,
  type Material,
  Mesh,
  MeshBasicMaterial,
  MeshLambertMaterial,
  Points,
  PointsMaterial,
  type Scene,
} from 'three';
import { scarGeometry, stoneGeometry } from '../../art/models/buildings/stonegeo';
import type { Point3 } from '../../art/models/kit';
import { clamp } from '../../core/math';
import type { City } from '../../core/types/city';
import { stoneCap } from '../../game/court/court';
import { serverClock } from '../../net/serverclock';
import { glowSprite } from '../ground/lamps';
import type { CityStone } from '../types';

/** The City Stone beside the castle: the fuller, the brighter; red while a siege threatens it. */

export interface StoneLook {
  /** Light of the runes, and the stone itself. */
  readonly ley: number;
  readonly stone: number;
  /** The banners of its court. */
  readonly cloth: number;
}

const LEY_LOOK: StoneLook = { ley: 0x6fe8ff, stone: 0x4a5068, cloth: 0x2e6fc0 };
/** In the order of the court's looks. */
const STONE_LOOKS: readonly StoneLook[] = [
  LEY_LOOK,
  { ley: 0xff7a3a, stone: 0x4b3d3b, cloth: 0xc23a24 },
  { ley: 0xd6deff, stone: 0x5b5f72, cloth: 0x6a5aa8 },
  { ley: 0x4be08a, stone: 0x3d5047, cloth: 0x2a8a54 },
  { ley: 0xffd257, stone: 0x5a4a37, cloth: 0xd99a1e },
];

/**
 * An index outside the table falls back to the first look: with five entries, 7 gives the same as
 * 0.
 */
export const stoneLook = (look = 0): StoneLook => STONE_LOOKS[look] ?? LEY_LOOK;

const SPOT = [2.1, 0, 6.47] as const;
const SCALE = 0.6;
const MOTES = 9;

export class CityStoneView implements CityStone {
  private readonly g = new Group();
  private readonly glowMat = new MeshBasicMaterial({ vertexColors: true, toneMapped: false });
  private readonly scarMat = new MeshLambertMaterial({ vertexColors: true });
  private readonly motes: Points<BufferGeometry, PointsMaterial>;
  private scar: Mesh | null = null;
  private lv = -1;
  private look = -1;
  private top = 4;

  /** Gold flows in from the point `from`. */
  constructor(
    private readonly mat: Material,
    private readonly from: Point3,
    private readonly shadows: boolean,
  ) {
    this.g.position.set(...SPOT);
    this.g.rotation.y = -0.5;
    const places = new BufferAttribute(new Float32Array(MOTES * 3), 3);
    const material = new PointsMaterial({
      map: glowSprite(),
      size: 0.32,
      transparent: true,
      opacity: 0.85,
      blending: AdditiveBlending,
      depthWrite: false,
    });
    this.motes = new Points(new BufferGeometry().setAttribute('position', places), material);
    // flow keeps rewriting the positions, but three.js computes the bounding sphere once, so
    // culling would judge by an outdated place.
    this.motes.frustumCulled = false;
    this.motes.visible = false;
  }

  build(level: number, look: number): void {
    // Has to come before the key is set below, because drop resets it to -1.
    this.drop();
    const { ley, stone } = stoneLook(look);
    this.motes.material.color = new Color(ley);
    const geometry = stoneGeometry(level, ley, stone);
    this.lv = level;
    this.look = look;
    // The meshes are scaled, so the height must be too: a geometry top of 5 becomes 3.
    this.top = geometry.top * SCALE;
    const body = new Mesh(geometry.body, this.mat);
    body.castShadow = body.receiveShadow = this.shadows;
    this.scar = new Mesh(scarGeometry(level), this.scarMat);
    for (const mesh of [body, new Mesh(geometry.glow, this.glowMat), this.scar]) {
      mesh.scale.setScalar(SCALE);
      this.g.add(mesh);
    }
  }

  drop(): void {
    // Walks over a copy, since removing a part changes the children list.
    for (const part of [...this.g.children]) {
      if (part instanceof Mesh) part.geometry.dispose();
      part.removeFromParent();
    }
    this.scar = null;
    this.lv = this.look = -1;
  }

  dispose(): void {
    this.drop();
    this.g.removeFromParent();
    this.motes.removeFromParent();
    this.motes.geometry.dispose();
    this.motes.material.dispose();
    this.glowMat.dispose();
    this.scarMat.dispose();
  }

  sync(city: City, time: number, low: boolean, scene: Scene): void {
    const { g, motes } = this;
    const court = city.kk;
    if (!court) {
      g.visible = motes.visible = false;
      return;
    }
    if (!g.parent) scene.add(g, motes);
    g.visible = true;
    // A missing look counts as 0 in both places; otherwise such a court would be rebuilt on every
    // call.
    if (court.lv !== this.lv || (court.sk ?? 0) !== this.look) this.build(court.lv, court.sk ?? 0);

    const cap = stoneCap(city, court);
    // Without capacity the stone counts as empty, which also avoids dividing by zero.
    const full = cap > 0 ? clamp(Math.max(0, court.st) / cap, 0, 1) : 0;
    const scarred = (court.sc ?? 0) > serverClock();
    if (this.scar) this.scar.visible = scarred;
    const alarm = court.an !== undefined || court.lk !== undefined;
    // A half-full stone gets 0.25 + 0.475 = 0.725, and 0.3625 while the scar lasts.
    this.shine((0.25 + 0.95 * full) * (scarred ? 0.5 : 1), alarm, time);
    // The tremble stays within 0.05 and is added to the fixed spot, so it can't drift and ends
    // exactly there.
    const u = alarm && !low ? 0.03 * Math.sin(37 * time) + 0.02 * Math.sin(23.7 * time) : 0;
    g.position.set(SPOT[0] + u, 0, SPOT[2] - 0.7 * u);

    motes.visible = !low && court.ak > 0 && court.st < cap;
    if (motes.visible) this.flow(time);
  }

  private shine(bright: number, alarm: boolean, time: number): void {
    const { color } = this.glowMat;
    if (!alarm) {
      color.setScalar(bright);
      return;
    }
    const pulse = 0.7 + 0.45 * (0.5 + 0.5 * Math.sin(5 * time));
    // Red never falls below a brightness of 0.6, so even an empty stone shows the alarm; green and
    // blue fade with the filling.
    color.setRGB(1.5 * pulse * Math.max(bright, 0.6), 0.55 * pulse * bright, 0.45 * pulse * bright);
  }

  /** The motes follow each other in a high arc. */
  private flow(time: number): void {
    const [x0, y0, z0] = this.from;
    const places = this.motes.geometry.getAttribute('position');
    const y2 = 0.9 * this.top;
    const y1 = Math.max(y0, y2) + 2.2;
    for (let k = 0; k < MOTES; k++) {
      // The motes are a ninth of the way apart, and one trip takes 1 / 0.22, about 4.5 seconds.
      const t = (0.22 * time + k / MOTES) % 1;
      // Weights of a quadratic curve; they add up to 1, and its middle control point lies halfway
      // between both ends, 2.2 above the higher one.
      const [a, b, c] = [(1 - t) ** 2, 2 * t * (1 - t), t * t];
      const x = a * x0 + (b * (x0 + SPOT[0])) / 2 + c * SPOT[0];
      const z = a * z0 + (b * (z0 + SPOT[2])) / 2 + c * SPOT[2];
      const wobble = 3 * time + k;
      places.setXYZ(k, x + 0.08 * Math.sin(wobble), a * y0 + b * y1 + c * y2, z + 0.08 * Math.cos(wobble));
    }
    places.needsUpdate = true;
  }
}
