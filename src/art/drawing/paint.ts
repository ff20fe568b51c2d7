import {
  CanvasTexture,
  Color,
  DataTexture,
  LinearFilter,
  LinearMipmapLinearFilter,
  type Material,
  RedFormat,
  RepeatWrapping,
  type RGBAFormat,
  SRGBColorSpace,
  Vector2,
} from 'three';
import type { Rgb } from '../../core/color';
import { inWorker } from '../../core/language';

/** How the ground's textures are painted on canvases, and how far scenery fades into the fog. */

export type Pen = CanvasRenderingContext2D;

/** Letters in a picture that leaves the page. */
export const PICTURE_FONT = 'system-ui, -apple-system, "Segoe UI", sans-serif';

/** What the home land is dappled with. */
export const DEFAULT_BLOTS = ['rgba(80,140,60,0.35)', 'rgba(110,170,70,0.3)', 'rgba(150,170,80,0.25)'] as const;

/** Beside the page there is another kind, which is drawn on in the same way. */
function newCanvas(width: number, height: number): HTMLCanvasElement {
  if (inWorker) return new OffscreenCanvas(width, height) as unknown as HTMLCanvasElement;
  return Object.assign(document.createElement('canvas'), { width, height });
}

/** The pen of a new canvas, which hangs on it. */
export function canvasPen(width: number, height = width): CanvasRenderingContext2D {
  const canvas = newCanvas(width, height);
  // Thousands of small strokes and then one upload: the processor is done with them sooner than the graphics card.
  const pen = canvas.getContext('2d', { willReadFrequently: true });
  if (!pen) throw new Error('this browser gives no canvas to paint on');
  return pen;
}

/** What has been painted, to be laid as tiles. */
export function tileTexture({ canvas }: CanvasRenderingContext2D, sRGB = true): CanvasTexture {
  const texture = new CanvasTexture(canvas);
  texture.wrapS = texture.wrapT = RepeatWrapping;
  if (sRGB) texture.colorSpace = SRGBColorSpace;
  return texture;
}

export function canvasTexture(
  width: number,
  height: number,
  painter: (pen: CanvasRenderingContext2D) => void,
  sRGB = true,
): CanvasTexture {
  const pen = canvasPen(width, height);
  painter(pen);
  return tileTexture(pen, sRGB);
}

/** For ground that is seen at a slant. */
export function groundTexture<T extends HTMLCanvasElement | ImageBitmap>(picture: T, anisotropy = 4): CanvasTexture<T> {
  const texture = new CanvasTexture(picture);
  texture.colorSpace = SRGBColorSpace;
  texture.anisotropy = anisotropy;
  // What was painted beside the page lies as the graphics card wants it.
  texture.flipY = 'getContext' in picture;
  return texture;
}

/**
 * Bare pixels of a square, row by row, for ground that comes into sight while somebody looks: the frame that first shows them
 * only hands them over, while it would have to convert a canvas.
 */
export function pixelTexture(pixels: Uint8Array, format: typeof RedFormat | typeof RGBAFormat): DataTexture {
  const side = Math.sqrt(pixels.length / (format === RedFormat ? 1 : 4));
  const texture = new DataTexture(pixels, side, side, format);
  texture.magFilter = LinearFilter;
  texture.minFilter = LinearMipmapLinearFilter;
  texture.generateMipmaps = true;
  texture.needsUpdate = true;
  return texture;
}

/** A soft disc; with a wrap size it goes on at the tile's other side. */
export function radialBlot(
  pen: CanvasRenderingContext2D,
  x: number,
  y: number,
  radius: number,
  inner: string,
  outer: string,
  wrap = 0,
): void {
  const steps = wrap ? [-wrap, 0, wrap] : [0];
  for (const dx of steps) {
    for (const dy of steps) {
      const [cx, cy] = [x + dx, y + dy];
      if (wrap && (cx + radius < 0 || cy + radius < 0 || cx - radius > wrap || cy - radius > wrap)) continue;
      const fade = pen.createRadialGradient(cx, cy, 0, cx, cy, radius);
      fade.addColorStop(0, inner);
      fade.addColorStop(1, outer);
      pen.fillStyle = fade;
      pen.beginPath();
      pen.arc(cx, cy, radius, 0, 2 * Math.PI);
      pen.fill();
    }
  }
}

const glows = new Map<string, HTMLCanvasElement>();

/** A soft spot of a colour like `58,108,62`, painted once and then only scaled. */
function glowBlotCanvas(rgb: string): HTMLCanvasElement {
  const known = glows.get(rgb);
  if (known) return known;
  const pen = canvasPen(32);
  const fade = pen.createRadialGradient(16, 16, 0, 16, 16, 16);
  fade.addColorStop(0, `rgba(${rgb},1)`);
  fade.addColorStop(0.5, `rgba(${rgb},0.45)`);
  fade.addColorStop(1, `rgba(${rgb},0)`);
  pen.fillStyle = fade;
  pen.fillRect(0, 0, 32, 32);
  glows.set(rgb, pen.canvas);
  return pen.canvas;
}

export function glowBlot(
  pen: CanvasRenderingContext2D,
  x: number,
  y: number,
  radius: number,
  rgb: string,
  alpha: number,
): void {
  const before = pen.globalAlpha;
  pen.globalAlpha = before * alpha;
  pen.drawImage(glowBlotCanvas(rgb), x - radius, y - radius, 2 * radius, 2 * radius);
  pen.globalAlpha = before;
}

/** Four to seven spots that run together into one patch, longer one way when stretched. */
export function blotCluster(
  pen: CanvasRenderingContext2D,
  x: number,
  y: number,
  radius: number,
  rgb: string,
  alpha: number,
  random: () => number,
  stretch = 1,
): void {
  const image = glowBlotCanvas(rgb);
  const count = 4 + Math.floor(4 * random());
  const angle = Math.PI * random();
  const [cx, cy] = [Math.cos(angle), Math.sin(angle)];
  const before = pen.globalAlpha;
  pen.globalAlpha = before * alpha;
  for (let i = 0; i < count; i++) {
    const along = (random() - 0.5) * radius * 1.2 * stretch;
    const across = (random() - 0.5) * radius * 0.9;
    const r = radius * (0.3 + 0.4 * random());
    pen.drawImage(image, x + along * cx - across * cy - r, y + along * cy + across * cx - r, 2 * r, 2 * r);
  }
  pen.globalAlpha = before;
}

export type Noise = (x: number, y: number) => number;

export const twoOctaveNoise = (noise: Noise, x: number, y: number): number =>
  0.65 * noise(x, y) + 0.35 * noise(2.03 * x + 17.1, 2.03 * y + 9.4);

export function parseRgb(color: number | string): Rgb {
  const value = typeof color === 'number' ? color : Number.parseInt(color.slice(1), 16);
  return [(value >> 16) & 255, (value >> 8) & 255, value & 255];
}

export function rgbaText([r, g, b]: Rgb, alpha = 1): string {
  return `rgba(${Math.round(r)},${Math.round(g)},${Math.round(b)},${alpha})`;
}

export const mixRgb = (from: Rgb, to: Rgb, t: number): Rgb => [
  from[0] + (to[0] - from[0]) * t,
  from[1] + (to[1] - from[1]) * t,
  from[2] + (to[2] - from[2]) * t,
];

/** A colour for vertices, in linear light, brighter or darker by a factor. */
export function rgbColor([r, g, b]: Rgb, factor = 1): Color {
  const channel = (value: number): number => Math.min(1, (value / 255) * factor);
  return new Color().setRGB(channel(r), channel(g), channel(b), SRGBColorSpace);
}

export function colorHex([r, g, b]: Rgb): number {
  return Math.round(r) * 65536 + Math.round(g) * 256 + Math.round(b);
}

/** Lets what stands far out fade into the fog over distances of its own. */
export function withFarFog<T extends Material>(material: T, near: number, far: number): T {
  const uFarFog = { value: new Vector2(near, far) };
  material.onBeforeCompile = (shader) => {
    shader.uniforms.uFarFog = uFarFog;
    shader.fragmentShader = shader.fragmentShader
      .replace('#include <fog_pars_fragment>', '#include <fog_pars_fragment>\nuniform vec2 uFarFog;')
      .replace(
        '#include <fog_fragment>',
        `#ifdef USE_FOG
  gl_FragColor.rgb = mix( gl_FragColor.rgb, fogColor, smoothstep( uFarFog.x, uFarFog.y, vFogDepth ) );
#endif`,
      );
  };
  material.customProgramCacheKey = () => `farfog-${near}-${far}`;
  return material;
}
