import type { BufferGeometry } from 'three';
import { brokenStoneGeometry, stoneGeometry, veinGeometry } from '../../art/models/buildings/stonegeo';
import { boxOf, raiseStructure } from '../../art/models/courtpieces';
import { type StoneLook, stoneLook } from '../../city/buildings/citystone';
import type { CourtKind } from '../../game/court/siege/types';
import { atOnce } from '../../settings/slices';

/** What a court's structures look like: city buildings brought to the court's measure, the stone, and plain shapes. */

/** The City Stone or the ley vein: what shines of it is a part of its own. */
interface StonePair {
  readonly body: BufferGeometry;
  readonly glow: BufferGeometry;
  readonly top: number;
  /** The scale that was applied. */
  readonly sc: number;
}

export class StructureModels {
  readonly look: StoneLook;
  private readonly stone: number | undefined;
  private readonly bgeo = new Map<string, BufferGeometry>();
  private readonly spair = new Map<string, StonePair>();

  constructor(look: number) {
    this.look = stoneLook(look);
    this.stone = look ? this.look.stone : undefined;
  }

  /** Builds what isn't there yet. */
  once(key: string, build: () => BufferGeometry): BufferGeometry {
    const known = this.bgeo.get(key) ?? build();
    this.bgeo.set(key, known);
    return known;
  }

  /** Piece by piece, so that it is there when `geoOf` is asked. */
  *raise(kind: CourtKind, level: number, size: number): Generator<void, BufferGeometry> {
    if (kind === 'hq' || kind === 'store') return this.pairOf(kind, level, size).body;
    const key = `${kind}:${level}`;
    const known = this.bgeo.get(key) ?? (yield* raiseStructure(kind, level));
    this.bgeo.set(key, known);
    return known;
  }

  geoOf(kind: CourtKind, level: number, size: number): BufferGeometry {
    return atOnce(this.raise(kind, level, size));
  }

  pairOf(kind: 'hq' | 'store', level: number, size: number, broken = false): StonePair {
    const key = `${kind}:${level}:${broken}`;
    const known = this.spair.get(key);
    if (known) return known;
    const made = this.buildPair(kind, level, size, broken);
    this.spair.set(key, made);
    return made;
  }

  private buildPair(kind: 'hq' | 'store', level: number, size: number, broken: boolean): StonePair {
    const { ley } = this.look;
    const build = broken ? brokenStoneGeometry : stoneGeometry;
    const { body, glow, top } = kind === 'store' ? veinGeometry(ley) : build(level, ley, this.stone);
    const { min, max } = boxOf(body);
    const low = min.y;
    const wide = Math.max(0.01, max.x - min.x, max.z - min.z);
    // The broken stone keeps the place and the measure of the one that stood there.
    const sc = broken ? this.pairOf(kind, level, size).sc : (size * (kind === 'hq' ? 0.95 : 0.9)) / wide;
    const [x, z] = broken ? [0, 0] : [(min.x + max.x) / 2, (min.z + max.z) / 2];
    for (const part of [body, glow]) part.translate(-x, -low, -z).scale(sc, sc, sc).computeBoundingSphere();
    return { body, glow, top: (top - low) * sc, sc };
  }

  dispose(): void {
    for (const geometry of this.bgeo.values()) geometry.dispose();
    for (const { body, glow } of this.spair.values()) {
      body.dispose();
      glow.dispose();
    }
    this.bgeo.clear();
    this.spair.clear();
  }
}
