import { Color, Group, type Mesh, type Texture, UniformsLib, UniformsUtils } from 'three';
import { SPRITE_ART } from '../../city/heroes/heroart';
import { type Anatomy, sheetAnatomy } from './anatomy';
import { FIGURE_PIXEL, pixelUniforms, Squares } from './crowd';
import { CELLS, foot, type SheetReport } from './cutter';
import { readPixels } from './image';
import { BLANK, cropped, cutGrid, gripPoint, mirrored, packSprites, type Rect } from './pieces';
import type { SheetImage } from './pixels';
import { cutSheets } from './sheetcut';
import { rowSeen } from './units';

/** Heroes as paper dolls: a drawn body, with a helmet and a weapon that follow their tiers. */

/** A doll next to the body that it stands in for. */
export const SPR_SCALE = 0.85;

type PerRow<T> = readonly [front: T, left: T, right: T, back: T];

interface WeaponFit {
  /** Share of the figure's height. */
  readonly len: number;
  /** Where it is held, as a share of its length from the top. */
  readonly grip: number;
  /** Radians, counter-clockwise. */
  readonly rot: PerRow<number>;
  readonly flip: PerRow<boolean>;
  /** Before the body, or behind it. */
  readonly front: PerRow<boolean>;
  readonly atkRot: PerRow<PerRow<number>>;
  readonly atkFront: PerRow<PerRow<boolean>>;
}

interface HeroSpriteDef {
  readonly walk: string;
  readonly atk: string;
  readonly wpn: string;
  readonly wpnCols: number;
  readonly fit: WeaponFit;
  /** Hands that the eye finds better than the rules: attack sheet `v` or walk sheet `y`, row, frame. */
  readonly hand?: Readonly<Record<string, readonly [x: number, y: number]>>;
}

export const HERO_SPRITES: ReadonlyMap<string, HeroSpriteDef> = new Map([
  [
    'berserker',
    {
      walk: 'baltaci-yumurta.jpeg',
      atk: 'baltaci-yumurta-vurus.jpeg',
      wpn: 'balta-3.jpeg',
      wpnCols: 3,
      fit: {
        len: 0.95,
        grip: 0.74,
        rot: [0.38, -0.45, 0.45, -0.38],
        flip: [true, false, true, false],
        front: [true, false, true, false],
        atkRot: [
          [0.38, 0.15, 2.7, 2.3],
          [-0.45, -0.9, 1.9, 1.2],
          [0.45, 0.9, -1.9, -1.2],
          [-0.38, -0.15, -2.7, -2.3],
        ],
        atkFront: [
          [true, false, true, true],
          [false, false, false, false],
          [true, true, true, true],
          [false, true, false, false],
        ],
      },
      hand: { v11: [0.63, 0.14], v21: [0.37, 0.14] },
    },
  ],
]);

/** Leather, steel and gold; each drawn from the front, from its right side and from behind. */
const HELMET_SHEETS = ['migfer-1-deri.jpeg', 'migfer-2-celik.jpeg', 'migfer-3-altin.jpeg'] as const;
/** By row: share above the brow, how much of the picture the head fills, how tight it sits; then for all rows. */
const HELMET_FIT = {
  brow: [0.6, 0.6, 0.6, 0.66],
  band: [0.86, 0.9, 0.9, 0.86],
  fit: [1, 0.95, 0.95, 1],
  at: 0.13,
  sy: 0.55,
} as const;

// Drawing

const VERTEX = /* glsl */ `
attribute vec3 iPos;
attribute vec4 iRect;
attribute vec4 iBox;
attribute vec4 iPiv;
attribute vec2 iZf;
uniform float uLean;
varying vec2 vAt;
varying float vFlash;
#include <fog_pars_vertex>
void main() {
  vec2 arm = (position.xy - iPiv.xy) * iBox.zw;
  float c = cos(iPiv.z);
  float s = sin(iPiv.z);
  vec2 off = iBox.xy + vec2(c * arm.x - s * arm.y, s * arm.x + c * arm.y);
  vec4 mvPosition = modelViewMatrix * vec4(iPos, 1.0);
  mvPosition.xy += off;
  gl_Position = projectionMatrix * mvPosition;
  // It is as deep as a figure that stands upright: its head nearer than its feet. Depth grows evenly with height, so
  // that no part of a doll sinks into another.
  vec2 feet = projectionMatrix[2].zw * mvPosition.z + projectionMatrix[3].zw;
  vec2 ahead = projectionMatrix[2].zw * (mvPosition.z + 1.0) + projectionMatrix[3].zw;
  float metre = ahead.x / ahead.y - feet.x / feet.y;
  gl_Position.z = (feet.x / feet.y + (off.y * uLean + iZf.x) * metre) * gl_Position.w;
  vAt = mix(iRect.xy, iRect.zw, vec2(iPiv.w > 0.5 ? 1.0 - position.x : position.x, position.y));
  vFlash = iZf.y;
  #include <fog_vertex>
}`;

const FRAGMENT = /* glsl */ `${FIGURE_PIXEL}
#include <fog_pars_fragment>
void main() {
  gl_FragColor = figurePixel();
  #include <colorspace_fragment>
  #include <fog_fragment>
}`;

/** One part of a doll. */
interface SpriteLayer {
  readonly rect: Rect;
  /** From the feet to the pivot, and the size, in metres. */
  readonly offset: readonly [x: number, y: number];
  readonly size: readonly [w: number, h: number];
  /** Shares of the picture from its lower left. */
  readonly pivot: readonly [x: number, y: number];
  readonly rotation?: number;
  readonly mirror?: boolean;
  /** Metres toward the camera. */
  readonly depth?: number;
  readonly flash?: number;
}

class SpriteBatch {
  private readonly squares: Squares;
  private readonly uniforms;

  constructor(texture: Texture, cap = 2048, { a2c = false } = {}) {
    this.uniforms = {
      ...UniformsUtils.clone(UniformsLib.fog),
      ...pixelUniforms(texture, a2c),
      uLean: { value: 0 },
    };
    this.squares = new Squares(
      cap,
      { iPos: 3, iRect: 4, iBox: 4, iPiv: 4, iZf: 2 },
      { vertexShader: VERTEX, fragmentShader: FRAGMENT, alphaToCoverage: a2c, fog: true, uniforms: this.uniforms },
    );
    this.squares.mesh.userData.noAo = this.squares.mesh.userData.noBatch = true;
  }

  get mesh(): Mesh {
    return this.squares.mesh;
  }

  light(lean: number, tint: Color): void {
    this.uniforms.uLean.value = lean;
    this.uniforms.uTint.value.copy(tint);
  }

  begin(): void {
    this.squares.begin();
  }

  put(x: number, y: number, z: number, layer: SpriteLayer): void {
    const { rect, offset, size, pivot, rotation = 0, mirror = false, depth = 0, flash = 0 } = layer;
    this.squares.put(x, y, z, ...rect, ...offset, ...size, ...pivot, rotation, mirror ? 1 : 0, depth, flash);
  }

  end(): void {
    this.squares.end();
  }

  dispose(): void {
    this.squares.dispose();
  }
}

// Loading

interface Piece {
  readonly w: number;
  readonly h: number;
  readonly rect: Rect;
}

interface Sheet {
  readonly rects: readonly Rect[];
  readonly an: readonly Anatomy[];
  /** Height of a cell in metres. */
  readonly S: number;
}

export interface HeroDoll {
  readonly def: HeroSpriteDef;
  readonly px: number;
  /** The walk, and the attack. */
  readonly sh: readonly [walk: Sheet, attack: Sheet];
  /** By tier and row. */
  readonly helm: readonly (readonly (Piece | null)[])[];
  readonly wpn: readonly ((Piece & { readonly grip: readonly [x: number, y: number] }) | null)[];
  readonly tex: Texture;
  readonly crowd: SpriteBatch;
}

function artUrl(file: string): string {
  const url = SPRITE_ART[`../../assets/ham/${file}`];
  if (!url) throw new Error(`There is no drawing ${file}.`);
  return url;
}

async function loadBodies(def: HeroSpriteDef, px: number): Promise<[SheetImage, readonly SheetReport[]]> {
  const atlas = await cutSheets(
    [
      { id: 'yurume', url: artUrl(def.walk), mirror: 'left' },
      { id: 'vurus', url: artUrl(def.atk), mirror: 'left' },
    ],
    px,
  );
  atlas.tex.dispose();
  for (const { id, ok, notes } of atlas.sheets) if (!ok) throw new Error(`${id}: ${JSON.stringify(notes)}`);
  return [readPixels(atlas.preview()), atlas.sheets];
}

async function loadDoll(def: HeroSpriteDef, modelHeight: number, px: number, a2c: boolean): Promise<HeroDoll> {
  const [preview, reports] = await loadBodies(def, px);
  const cells = Array.from({ length: 2 * CELLS }, (_, i) =>
    cropped(preview, (i % CELLS) * px, Math.floor(i / CELLS) * px, px, px),
  );
  const walk = sheetAnatomy(cells.slice(0, CELLS));
  const attack = sheetAnatomy(cells.slice(CELLS), walk);
  for (const [key, [x, y]] of Object.entries(def.hand ?? {})) {
    const of = (key.startsWith('v') ? attack : walk).cells[4 * Number(key[1]) + Number(key[2])];
    if (of) of.hand = [x * px, y * px];
  }
  const weapons = await cutGrid(artUrl(def.wpn), def.wpnCols, 1, 2 * px);
  const helmets: (SheetImage | null)[] = [];
  for (const file of HELMET_SHEETS) {
    const [front, , side, back] = await cutGrid(artUrl(file), 2, 2, px);
    helmets.push(front ?? null, side ? mirrored(side) : null, side ?? null, back ?? null);
  }
  const pieces = [...helmets, ...weapons];
  const { tex, rects } = packSprites([...cells, ...pieces.map((piece) => piece ?? BLANK)]);
  const packed = pieces.map((piece, i): Piece | null => {
    const rect = rects[2 * CELLS + i];
    return piece && rect ? { w: piece.w, h: piece.h, rect } : null;
  });
  const sheet = (r: 0 | 1, an: readonly Anatomy[]): Sheet => ({
    rects: rects.slice(CELLS * r, CELLS * (r + 1)),
    an,
    S: modelHeight / (reports[r]?.fig ?? 1),
  });
  return {
    def,
    px,
    sh: [sheet(0, walk.cells), sheet(1, attack.cells)],
    helm: HELMET_SHEETS.map((_, tier) => packed.slice(4 * tier, 4 * tier + 4)),
    wpn: weapons.map((piece, i) => {
      const place = packed[helmets.length + i];
      return piece && place ? { ...place, grip: gripPoint(piece, def.fit.grip) } : null;
    }),
    tex,
    crowd: new SpriteBatch(tex, 2048, { a2c }),
  };
}

// Dressing

/** What a doll looks like at a moment. */
interface DollPose {
  readonly row: 0 | 1 | 2 | 3;
  /** 0 for the walk sheet, 1 for the attack sheet. */
  readonly mode: 0 | 1;
  readonly frame: 0 | 1 | 2 | 3;
  /** Tiers of helmet and weapon; -1 without. */
  readonly helm: number;
  readonly weapon: number;
}

/** The layers of a doll in pixels of its cell, from the feet; the body comes first. */
export function layersOf(doll: Omit<HeroDoll, 'tex' | 'crowd'>, pose: DollPose): SpriteLayer[] {
  const { def, px, sh, helm, wpn } = doll;
  const { row, mode, frame } = pose;
  const { fit } = def;
  const cell = 4 * row + frame;
  const [an, rect] = [sh[mode].an[cell], sh[mode].rects[cell]];
  if (!an || !rect) return [];
  const from = (x: number, y: number): readonly [number, number] => [x - px / 2, px * (1 - foot) - y];
  const layers: SpriteLayer[] = [{ rect, offset: [0, 0], size: [px, px], pivot: [0.5, foot] }];
  const hat = pose.helm < 0 ? null : helm[Math.min(pose.helm, 2)]?.[row];
  if (hat) {
    const w = (an.headW * HELMET_FIT.fit[row]) / HELMET_FIT.band[row];
    layers.push({
      rect: hat.rect,
      offset: from(an.headX, an.top + HELMET_FIT.at * an.figH),
      size: [w, (w * hat.h * HELMET_FIT.sy) / hat.w],
      pivot: [0.5, 1 - HELMET_FIT.brow[row]],
      depth: 0.02,
    });
  }
  const arm = pose.weapon < 0 ? null : wpn[Math.min(pose.weapon, wpn.length - 1)];
  if (arm) {
    const mirror = fit.flip[row];
    const h = an.figH * fit.len;
    const grip = arm.grip[0] / arm.w;
    layers.push({
      rect: arm.rect,
      offset: from(...an.hand),
      size: [(h * arm.w) / arm.h, h],
      pivot: [mirror ? 1 - grip : grip, 1 - arm.grip[1] / arm.h],
      rotation: mode === 1 ? fit.atkRot[row][frame] : fit.rot[row],
      mirror,
      depth: (mode === 1 ? fit.atkFront[row][frame] : fit.front[row]) ? 0.04 : -0.04,
    });
  }
  return layers;
}

/** The frame of the attack sheet for the share of a strike that has passed. */
export const atkFrame = (progress: number): 0 | 1 | 2 | 3 =>
  progress < 0.15 ? 0 : progress < 0.5 ? 1 : progress < 0.75 ? 2 : 3;

/** The row that shows a figure which faces this way, by the camera's directions on the ground. */
export function spriteDir(
  face: number,
  rightX: number,
  rightZ: number,
  forwardX: number,
  forwardZ: number,
  pitch: number,
): 0 | 1 | 2 | 3 {
  const [x, z] = [Math.cos(face), -Math.sin(face)];
  return rowSeen(x * rightX + z * rightZ, x * forwardX + z * forwardZ, pitch);
}

const DEPTH_SHARE = 0.2;

export class HeroSprites {
  readonly group = new Group();
  /** `wait` while it loads, `bad` when there can't be one. */
  private readonly dolls = new Map<string, HeroDoll | 'wait' | 'bad'>();
  private lean = 0.8;
  private readonly tint = new Color(1, 1, 1);
  private closed = false;

  constructor(
    /** Height of a class's body in metres. */
    private readonly h3: (cls: string) => number,
    private readonly px = 256,
    private readonly a2c = true,
  ) {
    this.group.name = 'heroSprites';
  }

  private *loaded(): Generator<HeroDoll> {
    for (const doll of this.dolls.values()) if (typeof doll !== 'string') yield doll;
  }

  private async load(cls: string, def: HeroSpriteDef): Promise<void> {
    try {
      const doll = await loadDoll(def, this.h3(cls), this.px, this.a2c);
      if (this.closed) {
        doll.crowd.dispose();
        doll.tex.dispose();
        return;
      }
      doll.crowd.light(this.lean, this.tint);
      this.group.add(doll.crowd.mesh);
      this.dolls.set(cls, doll);
    } catch (error) {
      console.warn('[herosprite]', cls, error);
      this.dolls.set(cls, 'bad');
    }
  }

  /** The first question about a class begins to load its doll. */
  ready(cls: string): boolean {
    const doll = this.dolls.get(cls);
    if (doll) return typeof doll !== 'string';
    const def = HERO_SPRITES.get(cls);
    this.dolls.set(cls, def ? 'wait' : 'bad');
    if (def) void this.load(cls, def);
    return false;
  }

  begin(pitch: number, tint: Color): void {
    this.lean = Math.sin(pitch);
    this.tint.copy(tint);
    for (const { crowd } of this.loaded()) {
      crowd.begin();
      crowd.light(this.lean, tint);
    }
  }

  put(cls: string, x: number, y: number, z: number, scale: number, pose: DollPose, flash = 0): void {
    const doll = this.dolls.get(cls);
    if (!doll || typeof doll === 'string') return;
    const { S } = doll.sh[pose.mode];
    const m = (S / doll.px) * scale;
    for (const layer of layersOf(doll, pose)) {
      const { offset, size, depth = 0 } = layer;
      doll.crowd.put(x, y, z, {
        ...layer,
        offset: [offset[0] * m, offset[1] * m],
        size: [size[0] * m, size[1] * m],
        depth: depth * S * scale * DEPTH_SHARE,
        flash,
      });
    }
  }

  end(): void {
    for (const { crowd } of this.loaded()) crowd.end();
  }

  dispose(): void {
    this.closed = true;
    for (const { crowd, tex } of this.loaded()) {
      crowd.dispose();
      tex.dispose();
    }
    this.dolls.clear();
    this.group.removeFromParent();
  }
}
