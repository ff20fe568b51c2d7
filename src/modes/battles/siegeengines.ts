import { type BufferGeometry, type Material, type Object3D, Vector3 } from 'three';
import type { Point3 } from '../../art/models/kit';
import type { EngineOfSiege } from '../../core/types/battlerecord';
import { axisPoint } from './backdrop/kit';
import { SIEGE_ENGINE_SCALE, SIEGE_ENGINE_SPOTS, SIEGE_YAW } from './backdrop/siegekit';
import type { BattleGround } from './battleground';

/** Catapults and ballistas of the attackers: they stand before the wall and fire when the record says so. */

interface EngineRig {
  readonly root: Object3D;
  fire(): void;
  muzzle(out: Vector3): Vector3;
  setShadow(on: boolean): void;
  step(dt: number, speed: number, bridge: number): void;
}
type Geometries = (key: string, build: () => BufferGeometry) => BufferGeometry;
interface RigModule {
  readonly EngRig: new (kind: string, material: Material, shapes: Geometries, reload: number) => EngineRig;
}

/** The Stone Court builds the rigs; they load with the first siege that brings some. */
const RIGS = import.meta.glob<RigModule>('../court/engines/rig.ts');
const RELOAD = 4;

const point = new Vector3();

export class SiegeEngines {
  private rigs: { readonly k: string; readonly rig: EngineRig }[] = [];
  private readonly shapes = new Map<string, BufferGeometry>();
  /** Counts the sieges: what loads too late for its own stays away. */
  private siege = 0;

  constructor(private readonly ground: BattleGround) {}

  async place(engines: readonly EngineOfSiege[]): Promise<void> {
    for (const { rig } of this.rigs) rig.root.removeFromParent();
    this.rigs = [];
    const siege = ++this.siege;
    const kinds = engines.map(([kind]) => kind).filter((kind) => Object.hasOwn(SIEGE_ENGINE_SPOTS, kind));
    const load = Object.values(RIGS)[0];
    if (!kinds.length || !load) return;
    const room = await load().catch(() => null);
    if (!room || siege !== this.siege) return;
    this.rigs = kinds.map((k) => ({ k, rig: this.build(room, k) }));
  }

  private build({ EngRig }: RigModule, kind: string): EngineRig {
    const [u, v, turn] = SIEGE_ENGINE_SPOTS[kind] ?? [0, 0, 0];
    const shape: Geometries = (key, build) => {
      const known = this.shapes.get(key) ?? build();
      this.shapes.set(key, known);
      return known;
    };
    const rig = new EngRig(kind, this.ground.solidMat, shape, RELOAD);
    const [x, z] = axisPoint(u, v);
    rig.root.position.set(x, 0, z);
    rig.root.rotation.y = SIEGE_YAW + Math.PI + turn;
    rig.root.scale.setScalar(SIEGE_ENGINE_SCALE);
    rig.setShadow(true);
    this.ground.root.add(rig.root);
    return rig;
  }

  /** Fires an engine of a kind; tells where its shot starts, or null when none stands there. */
  fire(kind: string): Point3 | null {
    const one = this.rigs.find(({ k }) => k === kind);
    if (!one) return null;
    one.rig.fire();
    one.rig.root.updateWorldMatrix(true, true);
    const { x, y, z } = one.rig.muzzle(point);
    return [x, y, z];
  }

  step(dt: number): void {
    for (const { rig } of this.rigs) rig.step(dt, 0, 0);
  }
}
