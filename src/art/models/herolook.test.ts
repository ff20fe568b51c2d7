/*
 * Checks the hero materials against three's own Phong shader text and the shadow spots against a
 * real scene, without a working renderer. The materials go through their compile hook, so a
 * missing shader chunk makes the splice throw and the test fail; the spots go through begin, put,
 * end and dispose in the order their use requires.
 */
import {
  InstancedMesh,
  Matrix4,
  Scene,
  ShaderLib,
  Vector3,
  type WebGLProgramParametersWithUniforms,
  type WebGLRenderer,
} from 'three';
import { describe, expect, it } from 'vitest';
import { BLOB_GROW, BLOB_SHIFT, figureMaterial, heroMaterial, ShadowDecals } from './herolook';

describe('hero material', () => {
  it.each([
    ['heroes', heroMaterial(), true],
    ['portraits', figureMaterial(0xffffff, 0x808080, 1, new Vector3(0, 1, 0)), false],
  ])('finds its places in the shader: %s', (_name, material, detail) => {
    const { vertexShader, fragmentShader } = ShaderLib.phong;
    const shader = { uniforms: {}, vertexShader, fragmentShader } as unknown as WebGLProgramParametersWithUniforms;
    material.onBeforeCompile(shader, {} as WebGLRenderer);
    expect(Object.keys(shader.uniforms)).toContain('uRimCol');
    expect('uDetailTex' in shader.uniforms).toBe(detail);
    expect(shader.vertexShader).toContain('transformed += shift');
    expect(shader.fragmentShader.indexOf('uRimCol * rimTint')).toBeLessThan(
      shader.fragmentShader.indexOf('<opaque_fragment>'),
    );
  });
});

describe('ShadowDecals', () => {
  const layerOf = (scene: Scene): InstancedMesh => {
    const layer = scene.children.find((child) => child instanceof InstancedMesh);
    if (!(layer instanceof InstancedMesh)) throw new Error('no layer');
    return layer;
  };
  const blob = (scene: Scene, i: number): number[] => {
    const matrix = new Matrix4();
    layerOf(scene).getMatrixAt(i, matrix);
    const { elements: m } = matrix;
    return [m[0], m[12], m[13], m[14]].map((v) => Number((v ?? 0).toFixed(4)));
  };

  it('shifts blobs from the sun, grows past its capacity and hides when empty', () => {
    const scene = new Scene();
    const blobs = new ShadowDecals(scene, 2);
    blobs.begin(BLOB_GROW, BLOB_SHIFT, 0);
    for (const x of [0, 1, 2]) blobs.put(x, 0, 0, 0.52, 1);
    blobs.end(0.5);
    // Three puts into a capacity of 2 double it once; the old layer must leave the scene, hence
    // one child.
    expect([layerOf(scene).visible, layerOf(scene).count, scene.children.length]).toEqual([true, 3, 1]);
    // Size is 2 × 0.52 × 1.35 = 1.404, and the shift is 0.45 of the grown radius 0.702, which is
    // 0.3159. The first spot must have survived the move to the larger layer.
    expect([blob(scene, 0), blob(scene, 2)]).toEqual([
      [1.404, 0.3159, 0.03, 0],
      [1.404, 2.3159, 0.03, 0],
    ]);
    blobs.begin();
    blobs.end(1);
    expect(layerOf(scene).visible).toBe(false);
    blobs.dispose();
    expect(scene.children).toHaveLength(0);
  });
});
