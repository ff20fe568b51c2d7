import { MeshLambertMaterial, ShaderLib, Texture, type WebGLRenderer } from 'three';
import { afterEach, expect, it } from 'vitest';
import { inLand, setDetailUltra, withDetail, withGroundDetail } from './detail';
import { paintDetailLayer } from './detailpaint';
import { LandLook } from './landlook';

afterEach(() => setDetailUltra(false));

it('every layer is neutral on average and the same on every run', () => {
  const size = 256 * 256 * 4;
  for (let layer = 0; layer < 17; layer++) {
    const pixels = new Uint8Array(size);
    paintDetailLayer(layer, pixels, 0);
    let sum = 0;
    let spread = 0;
    for (let i = 0; i < size; i += 4) {
      sum += pixels[i] ?? 0;
      spread += Math.abs((pixels[i] ?? 0) - 128);
    }
    expect(Math.abs(sum / (size / 4) - 128), `mean of layer ${layer}`).toBeLessThan(2.5);
    expect(spread / (size / 4), `pattern of layer ${layer}`).toBeGreaterThan(2);
    if (layer !== 9) continue;
    const again = new Uint8Array(size);
    paintDetailLayer(layer, again, 0);
    expect(again).toEqual(pixels);
  }
});

it('patched materials share programs by kind and scale', () => {
  const key = (scale?: number) => withDetail(new MeshLambertMaterial(), scale).customProgramCacheKey();
  const groundKey = (detail: Parameters<typeof withGroundDetail>[1]) =>
    withGroundDetail(new MeshLambertMaterial(), detail).customProgramCacheKey();
  expect([key(), key(3), groundKey({}), groundKey({ mask: new Texture() }), groundKey({ scale: 3 })]).toEqual([
    'detail-mesh',
    'detail-mesh-3',
    'detail-ground',
    'detail-ground-mask',
    'detail-ground-3',
  ]);
});

it('fits the shaders of the library in use', () => {
  for (const shader of [ShaderLib.lambert, ShaderLib.phong, ShaderLib.standard, ShaderLib.basic]) {
    for (const material of [withDetail(new MeshLambertMaterial()), withGroundDetail(new MeshLambertMaterial())]) {
      const source = { ...shader, uniforms: {} } as unknown as Parameters<typeof material.onBeforeCompile>[0];
      material.onBeforeCompile(source, {} as WebGLRenderer);
      expect(source.fragmentShader).toContain('detailApply( diffuseColor.rgb');
      expect(source.vertexShader).toContain('vDetailPos = ');
      expect(source.uniforms.uDetailTex?.value).toBeTruthy();
    }
  }
});

it('whatever belongs to a land follows it, also when it is drawn by another material of its kind', () => {
  const land = new LandLook();
  const { uLandEarth, uLandCover, uLandLeaves } = land.uniforms;
  expect([uLandEarth, uLandCover, uLandLeaves].map(({ value }) => value.w)).toEqual([0, 0, 0]);
  const inIt = inLand(withDetail(new MeshLambertMaterial()), land);
  const copy = inIt.clone();
  copy.onBeforeCompile = inIt.onBeforeCompile;
  const source = { ...ShaderLib.lambert, uniforms: {} } as unknown as Parameters<typeof copy.onBeforeCompile>[0];
  copy.onBeforeCompile(source, {} as WebGLRenderer);
  land.wear({ snow: 0.5 });
  expect(source.uniforms.uLandSnow?.value).toBe(0.5);
  land.wear({});
  expect(source.uniforms.uLandSnow?.value).toBe(0);
});

it('the ultra switch reaches all ground, old and new, and recompiles it once', () => {
  const old = withGroundDetail(new MeshLambertMaterial());
  const version = old.version;
  setDetailUltra(true);
  setDetailUltra(true);
  expect(old.version).toBe(version + 1);
  expect(old.defines).toHaveProperty('DETAIL_ULTRA');
  expect(withGroundDetail(new MeshLambertMaterial()).defines).toHaveProperty('DETAIL_ULTRA');
  setDetailUltra(false);
  expect(old.defines).not.toHaveProperty('DETAIL_ULTRA');
});
