import type { ChannelProbe, TerrainField } from './field';

/** The land sampled on a grid, once for the ground and the water on it. Rows run along x. */
export interface Surface {
  readonly columns: number;
  readonly rows: number;
  readonly x0: number;
  readonly z0: number;
  readonly dx: number;
  readonly dz: number;
  readonly height: Float32Array;
  readonly tier: Float32Array;
  readonly path: Float32Array;
  /** To ponds and streams; to surge channels. */
  readonly still: Float32Array;
  readonly channel: Float32Array;
  /** Three numbers a point: index of the nearest channel, how far along it, and to which side. */
  readonly flow: Float32Array;
}

export function* sampleSurface(field: TerrainField, margin: number, step: number): Generator<void, Surface> {
  const width = field.size[0] + margin * 2;
  const depth = field.size[1] + margin * 2;
  const columns = Math.ceil(width / step) + 1;
  const rows = Math.ceil(depth / step) + 1;
  const count = columns * rows;
  const surface: Surface = {
    columns,
    rows,
    x0: -width / 2,
    z0: -depth / 2,
    dx: width / (columns - 1),
    dz: depth / (rows - 1),
    height: new Float32Array(count),
    tier: new Float32Array(count),
    path: new Float32Array(count),
    still: new Float32Array(count),
    channel: new Float32Array(count),
    flow: new Float32Array(count * 3),
  };
  const probe: ChannelProbe = { index: -1, d: 0, along: 0, lat: 0 };
  for (let row = 0, i = 0; row < rows; row++) {
    const z = surface.z0 + row * surface.dz;
    for (let column = 0; column < columns; column++, i++) {
      const x = surface.x0 + column * surface.dx;
      const still = field.staticDist(x, z);
      field.channelAt(x, z, probe);
      const tier = field.tierAt(x, z);
      surface.still[i] = still;
      surface.channel[i] = probe.d;
      surface.flow.set([Math.max(0, probe.index), probe.along, probe.lat], i * 3);
      surface.path[i] = field.pathDist(x, z);
      surface.tier[i] = tier;
      surface.height[i] = tier + field.dip(still, probe.d);
    }
    yield;
  }
  return surface;
}
