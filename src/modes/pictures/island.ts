/*
 * Keeps the ground, sea, sky and props of a scene, first with looks painted in code and then with
 * picture files, one layer at a time. plainIsland paints the tiles in steps, and the constructor
 * lays them on the ground as textures. load runs the layers side by side; each loader waits for
 * its file, looks at closed, and only then changes the scene and notes the result in state. update
 * moves water, GIF, sky and props on by one frame, whether or not pictures are still coming.
 * dispose sets closed, which makes late loaders give up.
 */
import {
  type Camera,
  CanvasTexture,
  type InstancedMesh,
  type Material,
  RepeatWrapping,
  type Scene,
  SRGBColorSpace,
  type Texture,
  VideoTexture,
} from 'three';
import type { ShadowDecals } from '../../art/models/herolook';
import { inSlices } from '../../settings/slices';
import { SpriteCrowd } from './crowd';
import { drawProps, type Prop, placeProps, plainDeco } from './decoration';
import { Ground } from './ground';
import { loadFitted, makeCanvas, type Picture } from './image';
import { aspectOf, decodeGif, type GifFrame, type Seams, seamBlend, seamTest, skyHorizon } from './pictures';
import { cutSheets, type WalkAtlas } from './sheetcut';
import { Sky } from './sky';

/** The island with its sea and sky. It has looks of its own, and pictures replace them as they arrive. */

export const SCENERY_LAYERS = ['zemin', 'kum', 'deniz', 'gok', 'suslar'] as const;
type SceneryLayer = (typeof SCENERY_LAYERS)[number];

/** Without a kind the layer shows its own look. */
export interface LayerState {
  readonly kind?: 'img' | 'gif' | 'video';
  /** The picture's edges don't meet. */
  readonly seam?: boolean;
  /** A moving picture that could only be shown still. */
  readonly still?: boolean;
}

const FILES = import.meta.glob<string>('../../assets/resim/manzara/*.{png,jpg,jpeg,webp,gif,mp4,webm}', {
  query: '?url',
  import: 'default',
  eager: true,
});

interface SceneryFile {
  readonly url: string;
  readonly extension: string;
}

/**
 * Films rank above GIFs and GIFs above still pictures. Between equal ranks sceneryFiles keeps the
 * file it met first, since only a higher rank replaces it.
 */
const rankOf = (extension: string): number => (/mp4|webm/.test(extension) ? 3 : extension === 'gif' ? 2 : 1);

/** A layer's picture is the file of its name; of several, the one that moves most. */
export function sceneryFiles(files: Readonly<Record<string, string>>): Map<string, SceneryFile> {
  const found = new Map<string, SceneryFile>();
  for (const [path, url] of Object.entries(files)) {
    // The path is lower-cased first, so Deniz.mp4 and deniz.webp compete for the same layer, and
    // later checks of the extension need only lower case. A path that doesn't match is filed under
    // an empty name, which no layer asks for.
    const [, name = '', extension = ''] = /([^/]+)\.(\w+)$/.exec(path.toLowerCase()) ?? [];
    const known = found.get(name);
    if (!known || rankOf(extension) > rankOf(known.extension)) found.set(name, { url, extension });
  }
  return found;
}

const TILE = 256;
const TILE_PICTURE = 1024;
const SKY_PICTURE = 4096;
const PROPS = 512;

/** A tile of soft dots on one colour; it meets itself at all edges. */
function noiseTile(base: string, dark: string, light: string, dots: number, rnd: () => number): HTMLCanvasElement {
  const [canvas, pen] = makeCanvas(TILE, TILE);
  pen.fillStyle = base;
  pen.fillRect(0, 0, TILE, TILE);
  for (let i = 0; i < dots; i++) {
    // Either branch draws one more number, so a dot always uses five of them. Changing that count
    // shifts everything that is drawn later from the same generator.
    const [color, alpha] = rnd() < 0.5 ? [dark, 0.08 + 0.1 * rnd()] : [light, 0.05 + 0.08 * rnd()];
    const [x, y, r] = [TILE * rnd(), TILE * rnd(), 2 + 9 * rnd()];
    for (let k = 0; k < 9; k++) {
      // Nine copies of the dot are laid one tile apart, and those that can't touch the tile are
      // skipped. With x = 250 and r = 10 the dot runs over the right edge by 4; its copy at x = -6
      // paints those 4 pixels at the left edge, which makes the tile repeat without a seam.
      const [px, py] = [x + TILE * ((k % 3) - 1), y + TILE * (Math.floor(k / 3) - 1)];
      if (px < -r || py < -r || px > TILE + r || py > TILE + r) continue;
      const dot = pen.createRadialGradient(px, py, 0, px, py, r);
      dot.addColorStop(0, `rgba(${color},${alpha})`);
      dot.addColorStop(1, `rgba(${color},0)`);
      pen.fillStyle = dot;
      pen.fillRect(px - r, py - r, 2 * r, 2 * r);
    }
  }
  return canvas;
}

/** The island's own looks. */
export interface PlainIsland {
  readonly grass: HTMLCanvasElement;
  readonly sand: HTMLCanvasElement;
  readonly water: HTMLCanvasElement;
  readonly deco: readonly InstancedMesh[];
}

/**
 * It pauses after each tile so that the caller can spread the painting over time. The tiles and
 * the props draw from one generator in this order, so swapping two steps changes how the island
 * looks under the same seed.
 */
export function* plainIsland(rnd: () => number): Generator<void, PlainIsland> {
  const grass = noiseTile('#6fae4a', '40,80,20', '200,230,140', 900, rnd);
  yield;
  const sand = noiseTile('#e2cf98', '150,120,70', '255,250,225', 700, rnd);
  yield;
  const water = noiseTile('#3f93c4', '20,70,120', '170,225,245', 500, rnd);
  yield;
  return { grass, sand, water, deco: plainDeco(rnd) };
}

/**
 * The ground's uniform that holds each layer's texture; SEAM_FLAGS gives the same layer's place in
 * uSeam. Both need an entry for every layer that lay can be given.
 */
const TILES = { zemin: 'tG', kum: 'tS', deniz: 'tW' } as const;
const SEAM_FLAGS = { zemin: 0, kum: 1, deniz: 2 } as const;
type TileLayer = keyof typeof TILES;

interface MovingSea {
  readonly frames: readonly GifFrame[];
  readonly texs: readonly Texture[];
  i: number;
  /** Milliseconds that the frame has been shown. */
  acc: number;
}

const hasSeam = ({ across, down }: Seams): boolean => across || down;

/**
 * Owns the textures it makes and the objects it adds to the scene. The entries in state change
 * only when a picture is in place, so an empty entry means that the layer still shows its own
 * look.
 */
export class IslandScenery {
  readonly state: Record<SceneryLayer, LayerState> = { zemin: {}, kum: {}, deniz: {}, gok: {}, suslar: {} };
  propAtlas: WalkAtlas | null = null;
  private propCrowd: SpriteCrowd | null = null;
  private props: readonly Prop[] = [];
  private deco: readonly InstancedMesh[];
  private readonly ground: Ground;
  private readonly sky = new Sky();
  private gif: MovingSea | null = null;
  private video: HTMLVideoElement | null = null;
  private readonly tex = new Set<Texture>();
  private t = 0;
  /**
   * Set once by dispose. Loaders must look at it after their last wait and before they make
   * textures or touch the scene, because nothing would free what they add later.
   */
  private closed = false;

  constructor(
    private readonly scene: Scene,
    { grass, sand, water, deco }: PlainIsland,
    private readonly rnd: () => number,
    private readonly aniso: number,
  ) {
    this.ground = new Ground(this.tile(grass), this.tile(sand), this.tile(water));
    scene.add(this.ground.mesh, this.sky.mesh);
    this.haze(this.sky.plainSky());
    this.deco = deco;
    scene.add(...deco);
  }

  private haze(color: string): void {
    this.ground.uniforms.uHaze.value.set(color);
  }

  /**
   * Sets up a repeating colour texture and enters it in tex, the set that dispose empties from the
   * graphics card. Textures for the ground must come through here, or they outlive the room.
   */
  private own<T extends Texture>(texture: T): T {
    texture.colorSpace = SRGBColorSpace;
    texture.wrapS = texture.wrapT = RepeatWrapping;
    texture.anisotropy = this.aniso;
    this.tex.add(texture);
    return texture;
  }

  private tile(picture: HTMLCanvasElement): Texture {
    return this.own(new CanvasTexture(picture));
  }

  /**
   * Replaces a layer's texture and frees the old one right away, taking it out of tex so that it
   * isn't held any longer. The seam flag changes together with the texture, as it describes that
   * picture alone.
   */
  private lay(layer: TileLayer, texture: Texture, seam: boolean): void {
    const slot = this.ground.uniforms[TILES[layer]];
    slot.value.dispose();
    this.tex.delete(slot.value);
    slot.value = texture;
    this.ground.uniforms.uSeam.value[SEAM_FLAGS[layer]] = seam ? 1 : 0;
  }

  /** Settles when every picture has arrived or failed. A layer whose picture fails keeps its own look. */
  async load(cellSide: number, files = sceneryFiles(FILES)): Promise<void> {
    const steps: Readonly<Record<SceneryLayer, (file: SceneryFile) => Promise<void>>> = {
      zemin: (file) => this.loadTile('zemin', file),
      kum: (file) => this.loadTile('kum', file),
      deniz: (file) => this.loadSea(file),
      gok: (file) => this.loadSky(file),
      suslar: ({ url }) => this.loadProps(url, cellSide),
    };
    // Each layer catches its own error, so one broken file neither stops the others nor makes load
    // fail.
    const loads = SCENERY_LAYERS.map(async (layer) => {
      const file = files.get(layer);
      if (!file) return;
      try {
        await steps[layer](file);
      } catch (error) {
        console.warn('manzara', layer, error);
      }
    });
    await Promise.all(loads);
  }

  private async loadTile(layer: 'zemin' | 'kum', { url }: SceneryFile): Promise<void> {
    const picture = await loadFitted(url, TILE_PICTURE);
    if (this.closed) return;
    const seam = hasSeam(seamTest(picture));
    this.lay(layer, this.tile(picture), seam);
    this.state[layer] = { kind: 'img', seam };
  }

  /**
   * Common end of all ways to load the sea. The seam is measured on the picture itself, while the
   * texture may be one of several, as with a GIF. Films and GIFs that play bring their own motion
   * and pass flow as false; a still picture passes true.
   */
  private floodWith(picture: Picture, texture: Texture, flow: boolean, state: LayerState): void {
    const seam = hasSeam(seamTest(picture));
    this.lay('deniz', texture, seam);
    this.ground.uniforms.uFlow.value = flow ? 1 : 0;
    this.ground.uniforms.uWAsp.value = aspectOf(picture);
    this.state.deniz = { ...state, seam };
  }

  private async loadSea({ url, extension }: SceneryFile): Promise<void> {
    if (extension === 'mp4' || extension === 'webm') return this.loadFilm(url);
    // An empty list is not an error: a GIF that gives no frames goes on to the still picture
    // below, and its state then says still.
    const frames = extension === 'gif' ? await decodeGif(url) : [];
    if (this.closed) return;
    const [first] = frames;
    if (first) {
      // Every frame gets a texture of its own, entered in tex, so playing needs no new uploads of
      // old frames but holds all of them in memory until dispose.
      const texs = frames.map(({ picture }) => this.tile(picture));
      this.gif = { frames, texs, i: 0, acc: 0 };
      if (texs[0]) this.floodWith(first.picture, texs[0], false, { kind: 'gif' });
      return;
    }
    const picture = await loadFitted(url, TILE_PICTURE);
    if (this.closed) return;
    const state: LayerState = extension === 'gif' ? { kind: 'gif', still: true } : { kind: 'img' };
    this.floodWith(picture, this.tile(picture), true, state);
  }

  private async loadFilm(url: string): Promise<void> {
    const video = document.createElement('video');
    Object.assign(video, { muted: true, loop: true, playsInline: true, preload: 'auto', src: url });
    await new Promise((done, fail) => {
      video.addEventListener('loadeddata', done, { once: true });
      video.addEventListener('error', () => fail(video.error), { once: true });
    });
    // The field is set before closed is looked at, because releaseFilm works on the field. If
    // dispose ran during the wait it found no video there, so the release has to happen here.
    this.video = video;
    if (this.closed) {
      this.releaseFilm();
      return;
    }
    // Without leave to play it stands still.
    void video.play().catch(() => {});
    this.floodWith(video, this.own(new VideoTexture(video)), false, { kind: 'video' });
  }

  private releaseFilm(): void {
    // Removing the address and calling load again makes the element drop its film and stop
    // downloading; pausing alone would keep both. Without a video all of this does nothing.
    this.video?.pause();
    this.video?.removeAttribute('src');
    this.video?.load();
    this.video = null;
  }

  private async loadSky({ url }: SceneryFile): Promise<void> {
    const picture = await loadFitted(url, SKY_PICTURE);
    await inSlices(this.hangSky(picture));
  }

  private *hangSky(picture: HTMLCanvasElement): Generator<void> {
    // Only the sides are tested, since the sky meets itself going round and not from top to
    // bottom. The state keeps this first finding, so it reports a seam even though the picture
    // shown has been blended.
    const seam = seamTest(picture).across;
    yield;
    const whole = seam ? seamBlend(picture) : picture;
    yield;
    const horizon = skyHorizon(whole);
    yield;
    // The room may have closed during any of the pauses above, so this check belongs after the
    // last one.
    if (this.closed) return;
    // setSky gives back the colour for the haze, which keeps the ground's distance in step with
    // the sky that is shown.
    this.haze(this.sky.setSky(whole, true, horizon));
    this.state.gok = { kind: 'img', seam };
  }

  private async loadProps(url: string, cellSide: number): Promise<void> {
    const atlas = await cutSheets([{ id: 'suslar', url }], cellSide);
    const [sheet] = atlas.sheets;
    // An unusable sheet leaves the island's own props standing. The atlas texture was made here
    // and isn't in tex, so it must be freed on this path; after success dispose does it through
    // propAtlas.
    if (this.closed || !sheet?.ok) {
      atlas.tex.dispose();
      if (!this.closed) console.warn('manzara', 'suslar', sheet?.notes);
      return;
    }
    this.propAtlas = atlas;
    this.propCrowd = new SpriteCrowd(atlas, PROPS, { a2c: true });
    this.scene.add(this.propCrowd.mesh);
    // The drawn props take the place of the plain ones, whose buffers and materials are freed here
    // because, once out of the scene, they are no longer reached through it.
    for (const mesh of this.deco) {
      mesh.removeFromParent();
      mesh.dispose();
      mesh.geometry.dispose();
      (mesh.material as Material).dispose();
    }
    this.deco = [];
    this.props = placeProps(sheet.cells, this.rnd);
    this.state.suslar = { kind: 'img' };
  }

  private playGif(dt: number): void {
    const { gif } = this;
    if (!gif) return;
    const before = gif.i;
    gif.acc += 1000 * dt;
    // Steps over as many frames as the time covers and keeps the rest. With frames of 40 ms, 30 ms
    // saved and dt = 0.1 there are 130 ms: three frames pass and 10 ms remain. A frame that lasts
    // 0 ms ends the loop, which otherwise might never finish.
    for (let ms = gif.frames[gif.i]?.ms ?? 0; ms > 0 && gif.acc >= ms; ms = gif.frames[gif.i]?.ms ?? 0) {
      gif.acc -= ms;
      gif.i = (gif.i + 1) % gif.frames.length;
    }
    const next = gif.texs[gif.i];
    // The uniform is set directly and not through lay, which would dispose of the frame just shown
    // although it is needed again on the next round.
    if (gif.i !== before && next) this.ground.uniforms.tW.value = next;
  }

  update(dt: number, camera: Camera, shadows: Pick<ShadowDecals, 'put'>): void {
    this.t += dt;
    this.ground.uniforms.uT.value = this.t;
    this.playGif(dt);
    this.sky.follow(camera);
    if (this.propAtlas && this.propCrowd) drawProps(this.props, this.propAtlas, this.propCrowd, shadows);
  }

  /** Geometries and materials go with the scene. */
  dispose(): void {
    // Loads that are still under way see this when they wake, and free or drop what they brought.
    this.closed = true;
    this.propCrowd?.dispose();
    this.propAtlas?.tex.dispose();
    for (const texture of this.tex) texture.dispose();
    this.sky.dispose();
    this.releaseFilm();
    this.gif = null;
  }
}
