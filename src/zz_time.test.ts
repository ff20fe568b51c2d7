/*
 * Times how long TownsFolk takes to build, enable and update, and prints the milliseconds without
 * asserting anything.
 */
import { MeshLambertMaterial, Scene } from 'three';
import { test, vi } from 'vitest';
import { newCity } from './core/newcity';
import { TownsFolk } from './scenery/townsfolk';
// Vitest hoists this above the imports, so the scenery gets this fixed quality from the start.
vi.mock('./view/pace/gfx', () => ({ quality: () => ({ ultra: false }), onQualityChange: () => undefined }));
test('t', () => {
  const city = newCity(7);
  // Plots 1 to 17 become inns; plot 0 keeps its type.
  city.plots.forEach((plot, i) => { if (i && i < 18) plot.type = 'inn'; });
  for (let k = 0; k < 3; k++) {
    let t = performance.now();
    const f = new TownsFolk(new Scene(), new MeshLambertMaterial());
    const t0 = performance.now() - t; t = performance.now();
    f.setEnabled(true);
    console.log('new', t0.toFixed(1), 'enable', (performance.now() - t).toFixed(1));
    for (let j = 0; j < 4; j++) { t = performance.now(); for (let i = 0; i < 2000; i++) f.update(city, 0.033, 1, 0); console.log('per update ms', ((performance.now() - t) / 2000).toFixed(4)); }
  }
});
