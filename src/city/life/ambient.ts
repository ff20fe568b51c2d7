/*
 * Decides how much small life the city shows, and moves it frame by frame. The quality settings
 * give a level from 0 to 2, and the meshes are first built by an update at a level above 0. Each
 * update then advances one clock, eases the creatures in or out by daylight and rain, looks for
 * chimneys now and then, and moves what the camera is close enough to see. The answer tells the
 * caller whether the movement deserves a new picture.
 */
import { type Camera, type Frustum, type Scene, Sphere, Vector3 } from 'three';
import { CITY_RADII } from '../../core/map/layout';
import { clamp, smoothstep } from '../../core/math';
import { seededRandom } from '../../core/rand';
import { isRealm } from '../../core/state/city';
import type { City } from '../../core/types/city';
import type { Point } from '../../core/types/hero';
import { BIRDS, FEW_BIRDS, flyBirds } from './birds';
import { Fireflies, Insects } from './insects';
import { PIGEONS, Pigeons } from './pigeons';
import { ChimneySmoke } from './smoke';
import { Swarm } from './swarm';
import { birdGeometry, wingFlapMaterial, wingTime } from './wings';

/** The city's small life: birds, butterflies and fireflies in their hours, and smoke over the chimneys. */

type AmbientLevel = 0 | 1 | 2;

interface AmbientQuality {
  readonly folk: boolean;
  readonly saver: boolean;
  readonly shadows: boolean;
  readonly ultra: boolean;
}

const ambientLevel = ({ folk, saver, shadows, ultra }: AmbientQuality): AmbientLevel =>
  !folk || saver || !shadows ? 0 : ultra ? 2 : 1;

/**
 * Both are distances along the line of sight. Beyond FAR the smoke is hidden and the flocks keep
 * their last places; insects need NEAR or less.
 */
const FAR = 120;
const NEAR = 70;
const CHIMNEYS_EVERY = 1.5;
const PIGEON_GREY = 0xa4aab8;

/** Moves a fade toward its aim, by at most so much. */
const toward = (from: number, to: number, step: number): number => from + clamp(to - from, -step, step);

const ahead = new Vector3();
const citySphere = new Sphere(new Vector3(0, 6, 0), CITY_RADII.wallR + 12);

/** How far the camera is from the ground that it looks at; infinite when the city isn't in its picture. */
function viewDistance(camera: Camera, frustum: Frustum): number {
  camera.getWorldDirection(ahead);
  // A view that is nearly level or upward has no useful meeting with the ground, and the test also
  // keeps the division below away from zero.
  if (ahead.y > -0.05 || !frustum.intersectsSphere(citySphere)) return Number.POSITIVE_INFINITY;
  // The direction has length 1, so height over descent is the way to y = 0: from 40 up at 45
  // degrees, 40 / 0.707 is about 57.
  return camera.position.y / -ahead.y;
}

class Life {
  readonly birds: Swarm;
  readonly pigeons: Pigeons;
  readonly insects: Insects;
  readonly fireflies: Fireflies;
  readonly smoke: ChimneySmoke;

  constructor(scene: Scene, trees: readonly Point[], walkerNear: (x: number, z: number, r: number) => boolean) {
    // Flocks and pigeons share one swarm: numbers below BIRDS are the flocks', and the pigeons
    // start at BIRDS.
    this.birds = new Swarm(scene, birdGeometry(), wingFlapMaterial(0.08), BIRDS + PIGEONS);
    for (let i = 0; i < BIRDS + PIGEONS; i++) {
      this.birds.flap(i, 6.28 * Math.random(), 9 + 3 * Math.random(), 0.62, true);
      this.birds.paint(i, i < BIRDS ? 0xffffff : PIGEON_GREY);
    }
    // The seed is fixed, and the three below draw from the same sequence, so changing their order
    // changes what each of them gets.
    const random = seededRandom(4242);
    this.pigeons = new Pigeons(scene, random, this.birds, BIRDS, walkerNear);
    this.insects = new Insects(scene, random);
    this.fireflies = new Fireflies(scene, random, trees);
    this.smoke = new ChimneySmoke(scene);
  }

  setLevel(level: AmbientLevel): void {
    const rich = level === 2;
    this.birds.visible = level > 0;
    this.birds.count = rich ? BIRDS + PIGEONS : FEW_BIRDS;
    // At level 1 the frame's moves return before they reach these, so they must be switched off
    // here.
    this.pigeons.ground.visible = this.insects.swarm.visible = this.fireflies.lights.visible = rich;
    this.smoke.setLevel(level);
  }
}

export class AmbientLife {
  private level: AmbientLevel = 0;
  private life: Life | null = null;
  private time = 0;
  private birdsShown = 0;
  private bugsShown = 0;
  private fliesShown = 0;
  private chimneysDue = 0;
  /**
   * Below any real daylight, it marks that no update has run yet.
   */
  private lastDay = -1;
  /**
   * Null equals neither answer, so the first update paints the insects and fireflies.
   */
  private realm: boolean | null = null;

  constructor(
    private readonly scene: Scene,
    private readonly trees: () => readonly Point[],
    private readonly walkerNear: (x: number, z: number, r: number) => boolean,
  ) {}

  apply(quality: AmbientQuality): void {
    this.level = ambientLevel(quality);
    this.life?.setLevel(this.level);
  }

  private build(): Life {
    const life = new Life(this.scene, this.trees(), this.walkerNear);
    life.setLevel(this.level);
    return life;
  }

  /** Day and weather call some creatures out and send others home; a sudden change of light does it at once. */
  private fade(dt: number, daylight: number, rain: number): void {
    // With 9 even the slowest fade, 0.25 * 9, covers the whole range at once; with dt it takes 4
    // seconds.
    const step = this.lastDay < 0 || Math.abs(daylight - this.lastDay) > 0.1 ? 9 : dt;
    this.lastDay = daylight;
    // Even the heaviest rain leaves 30 percent of the flight.
    const flight = smoothstep(0.18, 0.3, daylight) * (1 - Math.min(0.7, rain));
    this.birdsShown = toward(this.birdsShown, flight, 0.35 * step);
    this.bugsShown = toward(this.bugsShown, daylight > 0.42 && rain < 0.3 ? 1 : 0, 0.4 * step);
    // Overlaps the birds' hours: at daylight 0.18 the fireflies are half out and the birds are
    // just about to come.
    const dusk = rain < 0.2 ? 1 - smoothstep(0.12, 0.24, daylight) : 0;
    this.fliesShown = toward(this.fliesShown, dusk, 0.25 * step);
  }

  /** Answers whether something moved that is worth a new picture. */
  update(city: City, dt: number, daylight: number, rain: number, camera: Camera, frustum: Frustum): boolean {
    if (!this.level) return false;
    this.life ??= this.build();
    const { life } = this;
    this.time += dt;
    wingTime.value = this.time;
    if (this.realm !== isRealm(city)) {
      this.realm = isRealm(city);
      life.insects.paint(this.realm);
      life.fireflies.paint(this.realm);
    }
    this.fade(dt, daylight, rain);
    this.chimneysDue -= dt;
    // Due at the first update, then every 1.5 seconds, so a change of buildings may wait that long
    // for its smoke.
    if (this.chimneysDue <= 0) {
      this.chimneysDue = CHIMNEYS_EVERY;
      life.smoke.sync(city);
    }
    return this.move(life, city, dt, daylight, rain, viewDistance(camera, frustum));
  }

  private move(life: Life, city: City, dt: number, daylight: number, rain: number, distance: number): boolean {
    const rich = this.level === 2;
    const far = distance > FAR;
    const near = rich && distance <= NEAR;
    let moved = false;
    if (far) life.smoke.hide();
    else {
      flyBirds(life.birds, this.time, this.birdsShown, rich);
      // The smoke stands first because || would skip its update whenever birds are out.
      moved = life.smoke.update(this.time, dt, daylight, rain) || this.birdsShown > 0.01;
    }
    // The poorer level moves its birds and smoke, but never asks for a picture on their account.
    if (!rich) return false;
    // Pigeons are updated even from afar; only their answer is then ignored.
    if (life.pigeons.update(city, dt, daylight, rain, near) && !far) moved = true;
    const { swarm } = life.insects;
    swarm.visible = near && this.bugsShown > 0;
    if (swarm.visible) life.insects.update(this.time, dt, this.bugsShown);
    const { lights } = life.fireflies;
    lights.visible = !far && this.fliesShown > 0;
    if (lights.visible) life.fireflies.update(this.time, this.fliesShown);
    return moved || swarm.visible || lights.visible;
  }
}
