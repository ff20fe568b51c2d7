/*
 * Draws short-lived combat effects with a few three.js primitives and HTML elements. Calls such as
 * `burst`, `ring` or `projectile` put records into lists; `update` then ages every record, moves
 * it and drops it at the end of its life. Sparks share a single point cloud, while rings and marks
 * own a mesh each and texts a `div`. Shots draw nothing but the sparks they trail, so they move
 * first in each update. On the way `seen` collects whether something was in view.
 */
import {
  AdditiveBlending,
  BufferAttribute,
  BufferGeometry,
  type Camera,
  CircleGeometry,
  Color,
  DoubleSide,
  type Frustum,
  Mesh,
  MeshBasicMaterial,
  PlaneGeometry,
  Points,
  PointsMaterial,
  RingGeometry,
  type Scene,
  Vector3,
} from 'three';
import { glowSprite } from '../lamps';
import type { EffectsEngine } from '../types';

/** Plain effects until the engine of all combat effects stands: sparks, rings, shots and floating texts. */

const MAX_SPARKS = 600;
const MAX_RINGS = 24;
const MAX_TEXTS = 40;
const GRAVITY = 18;

interface Spark {
  x: number;
  y: number;
  z: number;
  vx: number;
  vy: number;
  vz: number;
  /**
   * Downward acceleration: `GRAVITY` for bursts, 1.5 for dust, 0 for sparks that float.
   */
  weight: number;
  age: number;
  life: number;
  color: Color;
}

interface Ring {
  mesh: Mesh<RingGeometry, MeshBasicMaterial>;
  age: number;
  life: number;
  radius: number;
}

interface Shot {
  from: Vector3;
  to: Vector3;
  arc: number;
  age: number;
  life: number;
  color: number;
  land: (() => void) | undefined;
}

interface FloatingText {
  element: HTMLElement;
  at: Vector3;
  age: number;
  life: number;
  rise: number;
}

/**
 * Scratch vector shared by the methods here; `look` may overwrite it, so its values have to be
 * read out before that call.
 */
const spot = new Vector3();

class PlainEffects implements EffectsEngine {
  shots = 0;
  seen = false;
  private readonly sparks: Spark[] = [];
  private readonly rings: Ring[] = [];
  private readonly marks: { mesh: Mesh<BufferGeometry, MeshBasicMaterial>; age: number; life: number }[] = [];
  private readonly flying: Shot[] = [];
  private readonly texts: FloatingText[] = [];
  private readonly cloud: Points<BufferGeometry, PointsMaterial>;
  /**
   * Fixed buffers with room for `MAX_SPARKS` points; `moveSparks` refills them from the start in
   * each update.
   */
  private readonly places = new BufferAttribute(new Float32Array(MAX_SPARKS * 3), 3);
  private readonly colors = new BufferAttribute(new Float32Array(MAX_SPARKS * 3), 3);

  constructor(
    private readonly scene: Scene,
    private readonly camera: Camera,
    private readonly layer: HTMLElement,
  ) {
    const geometry = new BufferGeometry().setAttribute('position', this.places).setAttribute('color', this.colors);
    const material = new PointsMaterial({
      size: 0.55,
      map: glowSprite(),
      vertexColors: true,
      transparent: true,
      depthWrite: false,
      blending: AdditiveBlending,
    });
    this.cloud = new Points(geometry, material);
    // The points move inside the buffer, and the bounding sphere that three.js computes once would
    // not follow them, so culling could hide sparks in view.
    this.cloud.frustumCulled = false;
    geometry.setDrawRange(0, 0);
    scene.add(this.cloud);
  }

  private spark(x: number, y: number, z: number, speed: number, up: number, weight: number, color: number): void {
    // The oldest spark makes room, which keeps the list within the size of the buffers.
    if (this.sparks.length >= MAX_SPARKS) this.sparks.shift();
    const a = Math.random() * 2 * Math.PI;
    const flat = speed * (0.4 + 0.8 * Math.random());
    this.sparks.push({
      x,
      y,
      z,
      vx: Math.cos(a) * flat,
      vy: up,
      vz: Math.sin(a) * flat,
      weight,
      age: 0,
      life: 0.4 + 0.5 * Math.random(),
      color: new Color(color),
    });
  }

  burst(x: number, z: number, color: number, count: number, speed = 4, _size = 0.2, y = 0.5): void {
    for (let i = 0; i < count; i++) this.spark(x, y, z, speed, 2 + 4 * Math.random(), GRAVITY, color);
  }

  sparkle(x: number, z: number, color: number, count: number, radius = 0.8, y = 0.2): void {
    for (let i = 0; i < count; i++) {
      const a = Math.random() * 2 * Math.PI;
      const r = radius * Math.random();
      this.spark(x + r * Math.cos(a), y, z + r * Math.sin(a), 0, 1.5 + 2 * Math.random(), 0, color);
    }
  }

  dust(x: number, z: number, radius: number, color = 0x9a8a70, count = 18): void {
    for (let i = 0; i < count; i++) this.spark(x, 0.2, z, 2 * radius, 0.6 + Math.random(), 1.5, color);
  }

  ring(x: number, z: number, color: number, radius = 2, seconds = 0.8): void {
    // At the limit a new ring is skipped, while sparks and texts push out their oldest.
    if (this.rings.length >= MAX_RINGS) return;
    const material = new MeshBasicMaterial({ color, transparent: true, depthWrite: false, side: DoubleSide });
    // Built with outer radius 1 and laid flat, so the mesh scale is the ring's radius in world
    // units.
    const mesh = new Mesh(new RingGeometry(0.88, 1, 40).rotateX(-Math.PI / 2), material);
    mesh.position.set(x, 0.1, z);
    mesh.scale.setScalar(0.01);
    this.scene.add(mesh);
    this.rings.push({ mesh, age: 0, life: seconds, radius });
  }

  swing(x: number, z: number, _angle: number, scale: number, color = 0xffffff, y = 0.7): void {
    this.burst(x, z, color, Math.ceil(3 * scale), 2.5, 0.12, y);
  }

  crack(x: number, z: number, size: number): void {
    this.dust(x, z, size);
  }

  flash(x: number, y: number, z: number, color: number): void {
    this.burst(x, z, color, 5, 2, 0.2, y);
  }

  shock(x: number, z: number, radius: number, color: number, dustColor: number): void {
    this.ring(x, z, color, radius, 0.6);
    this.dust(x, z, radius / 2, dustColor, 30);
  }

  text(x: number, y: number, z: number, text: string, style: string, life = 0.8, rise = 1.6): void {
    if (this.texts.length >= MAX_TEXTS) this.texts.shift()?.element.remove();
    const element = document.createElement('div');
    element.className = `fl ${style}`;
    element.textContent = text;
    this.layer.append(element);
    this.texts.push({ element, at: new Vector3(x + 0.6 * (Math.random() - 0.5), y, z), age: 0, life, rise });
  }

  projectile(
    x0: number,
    y0: number,
    z0: number,
    x1: number,
    y1: number,
    z1: number,
    color: number,
    _size = 0.2,
    speed = 14,
    arc = 0.5,
    onLand?: () => void,
  ): void {
    const from = new Vector3(x0, y0, z0);
    const to = new Vector3(x1, y1, z1);
    // Flight time follows from the distance: 7 units at speed 14 take 0.5 s. The lower bound keeps
    // a shot onto its own start from dividing by zero later.
    const life = Math.max(0.05, from.distanceTo(to) / speed);
    this.flying.push({ from, to, arc, age: 0, life, color, land: onLand });
  }

  /**
   * The same function under a second name; it relies on `this`, so call it on the object.
   */
  readonly fireball = this.projectile;

  crescent(
    x0: number,
    y0: number,
    z0: number,
    x1: number,
    y1: number,
    z1: number,
    color: number,
    size: number,
    speed = 16,
    onLand?: () => void,
  ): void {
    this.projectile(x0, y0, z0, x1, y1, z1, color, size, speed, 0, onLand);
  }

  /** Lies on the ground until the blow lands, and grows stronger towards it. */
  private mark(shape: BufferGeometry, x: number, z: number, angle: number, seconds: number, color: number): void {
    const material = new MeshBasicMaterial({ color, transparent: true, depthWrite: false, side: DoubleSide });
    // `rotateX` changes the passed geometry in place, and `fadeMarks` disposes of it later, so
    // each call needs a shape of its own.
    const mesh = new Mesh(shape.rotateX(-Math.PI / 2), material);
    mesh.position.set(x, 0.09, z);
    mesh.rotation.y = angle;
    mesh.renderOrder = 2;
    this.scene.add(mesh);
    this.marks.push({ mesh, age: 0, life: seconds });
  }

  warn(x: number, z: number, radius: number, seconds: number, color: number): void {
    this.mark(new CircleGeometry(radius, 40), x, z, 0, seconds, color);
  }

  warnCone(x: number, z: number, angle: number, reach: number, half: number, seconds: number, color: number): void {
    this.mark(new CircleGeometry(reach, 28, -half, 2 * half), x, z, angle, seconds, color);
  }

  warnLine(x0: number, z0: number, x1: number, z1: number, width: number, seconds: number, color: number): void {
    const length = Math.hypot(x1 - x0, z1 - z0);
    // Shifted by half its length so that the strip starts at the origin and turns about (`x0`,
    // `z0`) instead of its centre.
    const strip = new PlaneGeometry(length, width).translate(length / 2, 0, 0);
    // A positive turn about y swings +x towards -z, hence the swapped z order: a line from (0, 0)
    // to (0, 3) gets -π/2 and points to +z.
    this.mark(strip, x0, z0, Math.atan2(z0 - z1, x1 - x0), seconds, color);
  }

  pour(x: number, y: number, z: number, gx: number, gz: number, _delay = 0, _radius = 0.16, onLand?: () => void): void {
    this.projectile(x, y, z, gx, 0.1, gz, 0x3a2410, 0.2, 6, 0, onLand);
  }

  /**
   * Shots come before sparks and rings, so trails and what a landing sets off are moved in the
   * same update. Without a `frustum` whatever is still alive counts as seen.
   */
  update(dt: number, width: number, height: number, frustum?: Frustum): void {
    this.shots = 0;
    this.seen = false;
    this.moveShots(dt, frustum);
    this.moveSparks(dt, frustum);
    this.growRings(dt, frustum);
    this.fadeMarks(dt, frustum);
    this.moveTexts(dt, width, height);
  }

  private look(x: number, y: number, z: number, frustum: Frustum | undefined): void {
    this.seen ||= !frustum || frustum.containsPoint(spot.set(x, y, z));
  }

  private moveShots(dt: number, frustum: Frustum | undefined): void {
    // Runs over a copy, since landed shots leave the list and their callbacks may launch new ones,
    // which then wait for the next update.
    for (const shot of [...this.flying]) {
      shot.age += dt;
      const t = Math.min(1, shot.age / shot.life);
      spot.lerpVectors(shot.from, shot.to, t);
      const { x, z } = spot;
      // The factor 4t(1 - t) is 0 at both ends and 1 halfway, so the lift peaks at exactly `arc`
      // and the shot still meets its target.
      const y = spot.y + shot.arc * 4 * t * (1 - t);
      this.look(x, y, z, frustum);
      this.spark(x, y, z, 0.1, 0, 0, shot.color);
      if (t < 1) continue;
      this.flying.splice(this.flying.indexOf(shot), 1);
      shot.land?.();
    }
  }

  private moveSparks(dt: number, frustum: Frustum | undefined): void {
    let n = 0;
    for (let i = this.sparks.length - 1; i >= 0; i--) {
      const spark = this.sparks[i];
      if (!spark) continue;
      spark.age += dt;
      if (spark.age >= spark.life) {
        this.sparks.splice(i, 1);
        continue;
      }
      spark.vy -= spark.weight * dt;
      spark.x += spark.vx * dt;
      spark.y = Math.max(0.05, spark.y + spark.vy * dt);
      spark.z += spark.vz * dt;
      // Additive blending adds black as nothing, so darkening the colour fades a single spark
      // without an opacity of its own.
      const fade = 1 - spark.age / spark.life;
      this.places.setXYZ(n, spark.x, spark.y, spark.z);
      this.colors.setXYZ(n, spark.color.r * fade, spark.color.g * fade, spark.color.b * fade);
      this.look(spark.x, spark.y, spark.z, frustum);
      n++;
    }
    this.cloud.geometry.setDrawRange(0, n);
    this.cloud.visible = n > 0;
    if (n) this.places.needsUpdate = this.colors.needsUpdate = true;
  }

  private growRings(dt: number, frustum: Frustum | undefined): void {
    for (const ring of [...this.rings]) {
      ring.age += dt;
      const t = ring.age / ring.life;
      const { mesh } = ring;
      if (t >= 1) {
        mesh.removeFromParent();
        // Each ring has its own geometry and material, and three.js frees their GPU memory only on
        // `dispose`.
        mesh.geometry.dispose();
        mesh.material.dispose();
        this.rings.splice(this.rings.indexOf(ring), 1);
        continue;
      }
      // Grows fast and then slows: at half its life it has 75% of its radius.
      const size = ring.radius * (1 - (1 - t) ** 2);
      mesh.scale.set(size, 1, size);
      mesh.material.opacity = 0.8 * (1 - t);
      this.look(mesh.position.x, 0, mesh.position.z, frustum);
    }
  }

  private fadeMarks(dt: number, frustum: Frustum | undefined): void {
    for (const mark of [...this.marks]) {
      mark.age += dt;
      const t = mark.age / mark.life;
      const { mesh } = mark;
      if (t >= 1) {
        mesh.removeFromParent();
        mesh.geometry.dispose();
        mesh.material.dispose();
        this.marks.splice(this.marks.indexOf(mark), 1);
        continue;
      }
      // Rises from 0.16 to 0.46 over the mark's life, with a pulse of 0.08 either way on top.
      mesh.material.opacity = 0.16 + 0.3 * t + 0.08 * Math.sin(14 * mark.age);
      this.look(mesh.position.x, 0, mesh.position.z, frustum);
    }
  }

  private moveTexts(dt: number, width: number, height: number): void {
    for (const text of [...this.texts]) {
      text.age += dt;
      if (text.age >= text.life) {
        text.element.remove();
        this.texts.splice(this.texts.indexOf(text), 1);
        continue;
      }
      const t = text.age / text.life;
      spot
        .copy(text.at)
        .setY(text.at.y + text.rise * t)
        .project(this.camera);
      // `project` gives -1 to 1 across the view: 0.5 at a width of 800 becomes 600 px. The y line
      // is mirrored because CSS counts downwards.
      const x = ((0.5 + 0.5 * spot.x) * width).toFixed(1);
      const y = ((0.5 - 0.5 * spot.y) * height).toFixed(1);
      text.element.style.transform = `translate(${x}px, ${y}px) translate(-50%, -50%)`;
      // Full until two thirds of the life, then down towards 0: at `t` 0.9 it is 0.3.
      text.element.style.opacity = String(Math.min(1, 3 * (1 - t)));
      this.seen = true;
    }
  }
}

export const makeEffects = (scene: Scene, camera: Camera, layer: HTMLElement): EffectsEngine =>
  new PlainEffects(scene, camera, layer);
