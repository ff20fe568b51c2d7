import {
  ColorManagement,
  HalfFloatType,
  type PerspectiveCamera,
  type Scene,
  SRGBColorSpace,
  SRGBTransfer,
  Vector2,
  type WebGLRenderer,
  WebGLRenderTarget,
} from 'three';
import { GTAOPass } from 'three/examples/jsm/postprocessing/GTAOPass.js';
import { FullScreenQuad } from 'three/examples/jsm/postprocessing/Pass.js';
import { UnrealBloomPass } from 'three/examples/jsm/postprocessing/UnrealBloomPass.js';
import { copyMaterial, GradeLook, gradeAt, POST_SETTINGS, SAFE_COPY } from './postgrade';
import { NormalPass } from './postnormals';

/** The finishing touches of the ultra look: shade in corners, glow around lights, and the grade of the day. */

const SAMPLES = 4;

export class PostPipeline {
  /** Whether colours follow the time of day, and whether a low sun is rosy, as at dawn. */
  phase = true;
  dawn = false;
  private readonly sceneRT: WebGLRenderTarget;
  private readonly outRT = new WebGLRenderTarget(1, 1, { type: HalfFloatType, depthBuffer: false });
  private readonly normals = new NormalPass();
  private readonly ao: GTAOPass;
  private readonly bloom: UnrealBloomPass;
  private readonly look = new GradeLook();
  private readonly fin = new FullScreenQuad(this.look.material);
  private srgb: boolean | null = null;

  constructor(
    private readonly renderer: WebGLRenderer,
    scene: Scene,
    camera: PerspectiveCamera,
    multisample: boolean,
  ) {
    const { shade, bloom } = POST_SETTINGS;
    this.sceneRT = new WebGLRenderTarget(1, 1, { type: HalfFloatType, samples: multisample ? SAMPLES : 0 });
    this.ao = new GTAOPass(scene, camera, 1, 1, {
      depthTexture: this.normals.depth,
      normalTexture: this.normals.target.texture,
    });
    this.ao.blendIntensity = shade.blend;
    this.ao.updateGtaoMaterial({
      radius: shade.radius,
      samples: shade.samples,
      distanceExponent: 1.4,
      thickness: 2,
      distanceFallOff: 1,
      scale: 1,
    });
    this.ao.updatePdMaterial({ samples: shade.smoothing, radius: shade.smoothRadius });
    this.ao.copyMaterial.fragmentShader = SAFE_COPY;
    this.bloom = new UnrealBloomPass(new Vector2(1, 1), bloom.strength, bloom.radius, bloom.threshold);
  }

  setSize(width: number, height: number, ratio: number): void {
    const w = Math.max(1, Math.floor(width * ratio));
    const h = Math.max(1, Math.floor(height * ratio));
    this.sceneRT.setSize(w, h);
    this.outRT.setSize(w, h);
    this.bloom.setSize(w, h);
    const { scale } = POST_SETTINGS.shade;
    const [aw, ah] = [Math.max(1, Math.round(w * scale)), Math.max(1, Math.round(h * scale))];
    this.ao.setSize(aw, ah);
    this.normals.target.setSize(aw, ah);
  }

  /** What the scene is drawn into. */
  get target(): WebGLRenderTarget {
    return this.sceneRT;
  }

  /** Draws a frame; `strength` is the daylight, or what stands for it. */
  render(scene: Scene, camera: PerspectiveCamera, strength = 1): void {
    const { renderer, sceneRT, outRT, bloom } = this;
    const grade = gradeAt(strength, this.dawn, this.phase);
    bloom.strength = grade.bloom;
    bloom.threshold = grade.threshold;

    renderer.setRenderTarget(sceneRT);
    renderer.render(scene, camera);
    this.normals.render(renderer, scene, camera);
    this.ao.scene = scene;
    this.ao.camera = camera;
    this.ao.render(renderer, outRT, sceneRT, 0, false);
    bloom.render(renderer, outRT, outRT, 0, false);

    this.encodeFor(renderer);
    this.look.set(outRT.texture, grade);
    renderer.setRenderTarget(null);
    this.fin.render(renderer);
  }

  private encodeFor(renderer: WebGLRenderer): void {
    const srgb = ColorManagement.getTransfer(renderer.outputColorSpace) === SRGBTransfer;
    if (srgb === this.srgb) return;
    this.srgb = srgb;
    this.look.encode(srgb);
  }

  dispose(): void {
    this.ao.dispose();
    this.ao.gtaoMaterial.dispose();
    this.ao.blendMaterial.dispose();
    this.bloom.dispose();
    this.bloom.materialHighPassFilter.dispose();
    this.normals.dispose();
    this.look.material.dispose();
    this.fin.dispose();
    this.sceneRT.dispose();
    this.outRT.dispose();
  }
}

/** Smooth edges for pictures drawn outside the pipeline, on a canvas that has none of its own. */
export class ResolvePass {
  private readonly target = new WebGLRenderTarget(1, 1, {
    samples: SAMPLES,
    colorSpace: SRGBColorSpace,
    // Colours arrive encoded and must not be decoded when they are copied.
    internalFormat: 'RGBA8',
  });
  private readonly copy = new FullScreenQuad(copyMaterial(this.target.texture));
  private readonly size = new Vector2();

  constructor() {
    // The renderer maps tones and encodes colours only for the screen, or for what it takes for one.
    Object.assign(this.target, { isXRRenderTarget: true });
  }

  /** Whoever paints nothing this time leaves the screen as it is. */
  draw(renderer: WebGLRenderer, paint: () => void): void {
    const { target, size, copy } = this;
    const { render } = renderer.info;
    renderer.getDrawingBufferSize(size);
    if (target.width !== size.x || target.height !== size.y) target.setSize(size.x, size.y);
    renderer.setRenderTarget(target);
    const before = render.frame;
    let painted = false;
    try {
      paint();
      painted = render.frame !== before && renderer.getRenderTarget() === target;
    } finally {
      renderer.setRenderTarget(null);
    }
    if (painted) copy.render(renderer);
  }

  dispose(): void {
    this.target.dispose();
    this.copy.material.dispose();
    this.copy.dispose();
  }
}
