import {
  type AnimationAction,
  AnimationMixer,
  Color,
  Group,
  LoopOnce,
  Mesh,
  MeshStandardMaterial,
  PointLight,
} from 'three';
import { FLASH_PAUSE_MS, MAX_STEP } from './acts';
import type { Fighter } from './fighter';
import { hasGlb, type LoadedModel, loadGlb, type ModelLoader } from './glb';
import { FLASH_MS } from './sprite';

/** A boss that plays the clips of its model file. */

interface GlbBossLook {
  /** Height at which its health hangs, in metres. */
  readonly bar: number;
  readonly scale: number;
  /** Names of clips. */
  readonly idle: string;
  readonly die: string;
  readonly hits: readonly [first: string, second?: string];
  readonly skill?: string;
  /** How fast attacks play. */
  readonly speed: number;
}

/** By the name of the file, of which the catalogue's `glb` tells. None are part of the game yet. */
const GLB_BOSSES = new Map<string, GlbBossLook>();

const FADE = 0.18;
const OWN_LIGHT = new Color(0x404040);
const FLASH = new Color(0xff5040);

export class GlbBoss extends Group implements Fighter {
  readonly barY: number;
  dead = false;
  private readonly inner = new Group();
  private readonly looks: MeshStandardMaterial[] = [];
  private readonly clips = new Map<string, AnimationAction>();
  private mixer: AnimationMixer | null = null;
  private current: AnimationAction | null = null;
  /** Asked for before the file was there. */
  private wanted: string | null = null;
  private strikes = 0;
  private last = performance.now();
  private flashAt = Number.NEGATIVE_INFINITY;

  constructor(
    id: string,
    private readonly look: GlbBossLook,
    load: ModelLoader = loadGlb,
  ) {
    super();
    this.barY = look.bar;
    this.inner.rotation.y = Math.PI / 2;
    this.inner.scale.setScalar(look.scale);
    this.add(this.inner);
    load(id).then(
      (model) => this.wear(model),
      (error: unknown) => console.warn('boss modeli yüklenemedi', error),
    );
  }

  private wear(model: LoadedModel): void {
    const body = model.copy();
    body.traverse((part) => {
      if (!(part instanceof Mesh)) return;
      part.castShadow = true;
      // In a pose it reaches beyond its box at rest.
      part.frustumCulled = false;
      part.onBeforeRender = () => this.tick();
      if (part.material instanceof MeshStandardMaterial) part.material = this.lit(part.material);
    });
    const lamp = new PointLight(0xd8c0ff, 30, 14, 1.6);
    lamp.position.set(2.2, 5.5, 0);
    this.inner.add(body);
    this.add(lamp);
    this.mixer = new AnimationMixer(body);
    for (const clip of model.clips) this.clips.set(clip.name, this.mixer.clipAction(clip));
    this.mixer.addEventListener('finished', () => {
      if (!this.dead) this.rest();
    });
    if (this.wanted) this.start(this.wanted);
    else this.rest();
  }

  /** A copy of a model's material that shows in the dark, and can flash without the others of its kind. */
  private lit(plain: MeshStandardMaterial): MeshStandardMaterial {
    const material = plain.clone();
    material.metalness = Math.min(0.35, material.metalness);
    material.envMapIntensity = 0;
    material.emissiveMap = material.map;
    material.emissive.copy(OWN_LIGHT);
    this.looks.push(material);
    return material;
  }

  private fadeTo(action: AnimationAction): void {
    action.reset().play();
    action.setLoop(LoopOnce, 1);
    action.clampWhenFinished = true;
    if (this.current && this.current !== action) this.current.crossFadeTo(action, FADE, false);
    this.current = action;
  }

  /** Stands still in the first picture of its idle clip. */
  private rest(): void {
    const action = this.clips.get(this.look.idle);
    if (!action) return;
    this.fadeTo(action);
    action.time = 0;
    action.timeScale = 0;
  }

  private start(name: string): void {
    const action = this.clips.get(name);
    if (!action) return;
    this.fadeTo(action);
    action.timeScale = name === this.look.die ? 1 : this.look.speed;
  }

  /** Whoever shows a battle says `die`, whatever the file calls it. */
  play(name: string): void {
    if (this.dead) return;
    const clip = name === 'die' ? this.look.die : name;
    if (clip === this.look.die) this.dead = true;
    if (this.mixer) this.start(clip);
    else this.wanted = clip;
  }

  get busy(): boolean {
    return this.current !== null && this.current.timeScale > 0 && this.current.isRunning();
  }

  strike(): boolean {
    if (this.busy || this.dead) return false;
    const { hits, skill } = this.look;
    const k = this.strikes++;
    const great = skill !== undefined && k % 4 === 3;
    this.play(great ? skill : ((k % 2 === 1 ? hits[1] : undefined) ?? hits[0]));
    return great;
  }

  hurt(): void {
    const now = performance.now();
    if (now - this.flashAt > FLASH_PAUSE_MS) this.flashAt = now;
  }

  tick(): void {
    const now = performance.now();
    const dt = Math.min(MAX_STEP, (now - this.last) / 1000);
    if (dt <= 0) return;
    this.last = now;
    this.mixer?.update(dt);
    const flash = 0.7 * Math.max(0, 1 - (now - this.flashAt) / FLASH_MS);
    for (const { emissive } of this.looks) emissive.lerpColors(OWN_LIGHT, FLASH, flash);
    const still = this.current?.timeScale === 0;
    this.inner.position.y = still ? 0.05 * Math.sin(now / 700) * this.look.scale : 0;
  }
}

/** Nothing for a boss without a model file. */
export function makeGlbBoss(id: string | undefined): GlbBoss | null {
  const look = id === undefined ? undefined : GLB_BOSSES.get(id);
  return id !== undefined && look && hasGlb(id) ? new GlbBoss(id, look) : null;
}
