import { BasicShadowMap, PCFShadowMap, WebGLRenderer } from 'three';
import { canvasAntialias, quality, SHADOW, touch } from '../../settings/gfx';
import { byProgram, installDrawHook } from './variants';

/** What the library finds out about the card only while it draws. */
const LATER_ASKED = ['EXT_texture_filter_anisotropic', 'KHR_parallel_shader_compile', 'WEBGL_multi_draw'];

/** The one renderer of the page; other views borrow it. */
export function makeRenderer(canvas: HTMLCanvasElement): WebGLRenderer {
  const renderer = new WebGLRenderer({
    canvas,
    antialias: canvasAntialias(),
    powerPreference: touch ? 'low-power' : 'high-performance',
  });
  // Each is asked for once, and the card answers when it has done everything else: later it has programs to make.
  for (const name of LATER_ASKED) renderer.extensions.has(name);
  // Asking for a shader's faults waits until it is linked, which holds up whole frames.
  renderer.debug.checkShaderErrors = false;
  installDrawHook(renderer);
  renderer.setOpaqueSort(byProgram);
  const { pixelRatio, ultra } = quality();
  renderer.setPixelRatio(pixelRatio);
  renderer.shadowMap.enabled = true;
  renderer.shadowMap.type = SHADOW.type === 'basic' && !ultra ? BasicShadowMap : PCFShadowMap;
  renderer.shadowMap.autoUpdate = false;
  renderer.localClippingEnabled = true;
  return renderer;
}
