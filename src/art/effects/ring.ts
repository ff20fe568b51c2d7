import {
  type BufferGeometry,
  DynamicDrawUsage,
  InstancedBufferGeometry,
  InstancedInterleavedBuffer,
  InterleavedBufferAttribute,
} from 'three';

/** More pieces than this are sent as one; a hidden pool is never drawn and would collect them for ever. */
const MOST_RANGES = 8;

/**
 * Records that are written one after the other, round and round. Nothing is ever freed: the shader hides what is over,
 * and the oldest record makes room for the next.
 */
export class InstanceRing {
  readonly array: Float32Array;
  readonly buffer: InstancedInterleavedBuffer;
  /** When each record is over. */
  readonly ends: Float32Array;
  /** One more than the highest slot ever written. */
  used = 0;
  lastEnd = 0;
  private cursor = 0;
  /** Slots written since the last flush: pairs of first and one past the last. The last pair still grows. */
  private readonly dirty: number[] = [];

  constructor(
    readonly stride: number,
    readonly capacity: number,
  ) {
    this.array = new Float32Array(stride * capacity);
    this.buffer = new InstancedInterleavedBuffer(this.array, stride, 1);
    this.buffer.setUsage(DynamicDrawUsage);
    this.ends = new Float32Array(capacity);
  }

  attribute(itemSize: number, offset: number): InterleavedBufferAttribute {
    return new InterleavedBufferAttribute(this.buffer, itemSize, offset);
  }

  /** Where in `array` the next record starts. */
  alloc(end: number): number {
    const { dirty, cursor: slot } = this;
    this.cursor = slot + 1 === this.capacity ? 0 : slot + 1;
    if (slot >= this.used) this.used = slot + 1;
    if (dirty.length && dirty[dirty.length - 1] === slot) dirty[dirty.length - 1] = slot + 1;
    else dirty.push(slot, slot + 1);
    this.ends[slot] = end;
    if (end > this.lastEnd) this.lastEnd = end;
    return slot * this.stride;
  }

  /** Sends what was written since the last time. */
  flush(geometry: InstancedBufferGeometry): void {
    const { dirty, buffer, stride } = this;
    if (!dirty.length) return;
    for (let i = 0; i < dirty.length; i += 2) {
      const [from = 0, to = 0] = [dirty[i], dirty[i + 1]];
      buffer.addUpdateRange(from * stride, (to - from) * stride);
    }
    dirty.length = 0;
    if (buffer.updateRanges.length > MOST_RANGES) {
      buffer.clearUpdateRanges();
      buffer.addUpdateRange(0, this.used * stride);
    }
    buffer.needsUpdate = true;
    geometry.instanceCount = this.used;
  }

  countAlive(now: number): number {
    let alive = 0;
    for (let slot = 0; slot < this.used; slot++) if ((this.ends[slot] ?? 0) > now) alive++;
    return alive;
  }
}

/** Name, number of floats and first float of each part of a record. */
export type RecordLayout = readonly (readonly [name: string, itemSize: number, offset: number])[];

/** The shape that each record of a ring draws once. */
export function instancedGeometry(
  base: BufferGeometry,
  ring: InstanceRing,
  layout: RecordLayout,
): InstancedBufferGeometry {
  const geometry = new InstancedBufferGeometry();
  geometry.setIndex(base.index);
  for (const [name, attribute] of Object.entries(base.attributes)) geometry.setAttribute(name, attribute);
  for (const [name, itemSize, offset] of layout) geometry.setAttribute(name, ring.attribute(itemSize, offset));
  geometry.instanceCount = 0;
  return geometry;
}
