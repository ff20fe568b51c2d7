/*
 * Shows a monster as a flat sprite cut from a sheet of cells, chosen by view angle, running clip
 * and time. Calls such as play and hurt only record a clip or a flash with its start time. The
 * sprite's onBeforeRender runs face, which turns that state into texture offset, tint, place and
 * size, and there a finished clip also falls back to idle. Loaded pictures are shared by id, but
 * each monster clones its own for a separate offset.
 */
import {
  type Camera,
  CircleGeometry,
  Color,
  Group,
  Mesh,
  MeshBasicMaterial,
  NearestFilter,
  Sprite,
  SpriteMaterial,
  SRGBColorSpace,
  type Texture,
  TextureLoader,
  Vector3,
} from 'three';
import { clamp } from '../../core/math';
import { FLASH_PAUSE_MS } from './acts';
import type { Fighter } from './fighter';

/** A monster that was drawn by hand: a picture that always looks at the camera, from eight sides. */

export const SIDES = ['E', 'NE', 'N', 'NW', 'W', 'SW', 'S', 'SE'] as const;

interface SpriteClip {
  /** The first cell of each side. */
  readonly at: Readonly<Record<(typeof SIDES)[number], number>>;
  readonly n: number;
  readonly fps: number;
  /**
   * Without it a clip runs once and gives way to idle, except 'die', which holds its last frame.
   */
  readonly loop: boolean;
}

export interface SpriteSheet {
  readonly cols: number;
  readonly rows: number;
  /** A cell, and where the feet stand in it, in pixels from its upper left. */
  readonly w: number;
  readonly h: number;
  readonly ox: number;
  readonly oy: number;
  /** Metres to a pixel. */
  readonly px: number;
  readonly clips: Readonly<Partial<Record<string, SpriteClip>>> & { readonly idle: SpriteClip };
}

/** By the monster's type; its picture lies in `/mon/`. None are part of the game yet. */
export const SPRITE_SHEETS = new Map<string, SpriteSheet>();

const TINT = new Color(0xe4ddd6);
const FLASH = new Color(0xff5040);
export const FLASH_MS = 220;
const HIT_PAUSE_MS = 2500;
const SECTOR = Math.PI / 4;
/**
 * Far enough back that the first blow passes both pauses, and that a new monster shows no flash.
 */
const LONG_AGO = -1e9;

const pictures = new Map<string, Texture>();
function pictureOf(id: string): Texture {
  const known = pictures.get(id);
  if (known) return known;
  const picture = new TextureLoader().load(`/mon/${id}.png`);
  picture.magFilter = picture.minFilter = NearestFilter;
  picture.generateMipmaps = false;
  picture.colorSpace = SRGBColorSpace;
  pictures.set(id, picture);
  return picture;
}

/**
 * Scratch vectors shared by all monsters; their values hold only within one call of face.
 */
const [facing, right, look, eye, place] = [0, 1, 2, 3, 4].map(() => new Vector3()) as [
  Vector3,
  Vector3,
  Vector3,
  Vector3,
  Vector3,
];

export class SpriteMonster extends Group implements Fighter {
  readonly sprite: Sprite;
  clip = 'idle';
  private readonly size: number;
  private since = performance.now();
  private hitAt = LONG_AGO;
  private flashAt = LONG_AGO;

  constructor(
    id: string,
    private readonly sheet: SpriteSheet,
    scale = 1,
    picture: Texture = pictureOf(id),
  ) {
    super();
    const { w, h, ox, oy, cols, rows, px } = sheet;
    this.size = scale * px;
    const map = picture.clone();
    map.repeat.set(1 / cols, 1 / rows);
    this.sprite = new Sprite(new SpriteMaterial({ map, color: TINT, alphaTest: 0.5 }));
    // A sprite's centre counts from the lower left, the sheet from the upper left: feet at 16, 30
    // in a 32-pixel cell give 0.5, 0.0625.
    this.sprite.center.set(ox / w, 1 - oy / h);
    this.sprite.scale.set(w * this.size, h * this.size, 1);
    this.sprite.renderOrder = 2;
    this.sprite.onBeforeRender = (_renderer, _scene, camera) => this.face(camera, performance.now());
    const dark = new MeshBasicMaterial({ color: 0, transparent: true, opacity: 0.35, depthWrite: false });
    const shadow = new Mesh(new CircleGeometry(1, 24).rotateX(-Math.PI / 2), dark);
    shadow.scale.setScalar(0.36 * w * this.size);
    shadow.position.y = 0.04;
    this.add(this.sprite, shadow);
  }

  /**
   * Stays true after a clip's time is up until cellAt next runs, and for good after 'die'.
   */
  get busy(): boolean {
    return this.clip !== 'idle' && this.clip !== 'walk';
  }

  /**
   * Death is final: later names are ignored. Any other call restarts the clock, even for the clip
   * already running.
   */
  play(name: string): void {
    if (this.clip === 'die') return;
    this.clip = name;
    this.since = performance.now();
  }

  strike(): boolean {
    this.play('attack');
    return false;
  }

  /**
   * A sheet with a 'hit' clip plays it, but not over another action and not within 2.5 s of the
   * last. A sheet without one flashes and shakes instead.
   */
  hurt(): void {
    const now = performance.now();
    if (!this.sheet.clips['hit']) {
      if (now - this.flashAt >= FLASH_PAUSE_MS) this.flashAt = now;
    } else if (!this.busy && now - this.hitAt >= HIT_PAUSE_MS) {
      this.hitAt = now;
      this.play('hit');
    }
  }

  /** The cell that shows this moment from the camera's side. */
  private cellAt(side: number, now: number): number {
    const { clips } = this.sheet;
    let clip = clips[this.clip] ?? clips.idle;
    let frame = Math.floor(((now - this.since) / 1000) * clip.fps);
    if (frame >= clip.n) {
      if (clip.loop) frame %= clip.n;
      else if (this.clip === 'die') frame = clip.n - 1;
      else {
        this.clip = 'idle';
        this.since = now;
        clip = clips.idle;
        frame = 0;
      }
    }
    return clip.at[SIDES[side] ?? 'S'] + frame;
  }

  /** Before each picture: side, cell, and a place a little nearer to the camera, so that grass doesn't cover the feet. */
  face(camera: Camera, now: number): void {
    facing.set(1, 0, 0).transformDirection(this.matrixWorld);
    right.setFromMatrixColumn(camera.matrixWorld, 0);
    camera.getWorldDirection(look).setY(0).normalize();
    // Angle of the monster's own +x as seen on the screen: heading right gives 0 and 'E', heading
    // away gives a quarter turn and 'N'. Rounding yields -4 to 4, so adding 8 before the remainder
    // keeps the index positive.
    const turn = Math.atan2(facing.x * look.x + facing.z * look.z, facing.dot(right));
    const cell = this.cellAt((Math.round(turn / SECTOR) + 8) % 8, now);
    const { cols, rows, w, h } = this.sheet;
    const { material } = this.sprite;
    // Texture rows count from the bottom: cell 25 of an 8 by 8 sheet is column 1, row 3, so the
    // offset is 0.125, 0.5.
    material.map?.offset.set((cell % cols) / cols, 1 - (Math.floor(cell / cols) + 1) / rows);

    this.getWorldPosition(place);
    eye.setFromMatrixPosition(camera.matrixWorld).sub(place);
    const away = eye.length();
    const pull = Math.min(3, 0.3 * away);
    // Shrinks the sprite as much as the pull brings it nearer, so its size on the screen stays the
    // same: 20 m away, it moves 3 m and is drawn at 0.85.
    const near = (away - pull) / Math.max(1e-6, away);
    const k = (now - this.flashAt) / FLASH_MS;
    material.color.copy(FLASH).lerp(TINT, clamp(k, 0, 1));
    place.addScaledVector(eye, pull / Math.max(1e-6, away));
    // While the flash lasts, a sideways shake of at most 0.12 m dies away along the camera's
    // right.
    if (k < 1) place.addScaledVector(right, Math.sin(30 * k) * 0.12 * (1 - k));
    // The place was worked out in world space, but the sprite hangs in a group that may be moved
    // and turned.
    this.sprite.position.copy(this.worldToLocal(place));
    this.sprite.scale.set(w * this.size * near, h * this.size * near, 1);
  }
}
