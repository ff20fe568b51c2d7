import {
  AdditiveBlending,
  type BufferGeometry,
  DoubleSide,
  GreaterDepth,
  Group,
  type Material,
  Mesh,
  MeshBasicMaterial,
  RingGeometry,
} from 'three';
import type { BodyKind, KnockRecord } from '../../../art/figures/knock';
import { handHeight, weaponReach } from '../../../art/models/heroes/poses';
import type { HeroClass } from '../../../core/tables/classes';
import { REVIVE } from '../../../game/vale/numbers';
import type { WeaponTrail } from './arcs';
import type { SwingName } from './swings';

/** The figure of a hero, or of a guard who was one: what it is made of and what its movements remember. */

export const HERO_SCALE = 1.25;
export const REVIVE_SEGMENTS = 48;

export interface HeroFigure {
  id: number;
  /** 0 for heroes of the party, 3 for guards. */
  readonly kind: 0 | 3;
  readonly cls: HeroClass;
  /** Where it is drawn in this frame, and where it looks. */
  x: number;
  z: number;
  f: number;
  /** Phase of the steps, and how much of a step it takes. */
  walk: number;
  stride: number;
  swing: number;
  /** Sets idle movements of neighbours apart. */
  t0: number;
  /** 1 lies on the ground. */
  dead: number;
  /** The running blow: its clock (-1 when idle), its length and its name. */
  aT: number;
  aD: number;
  aS: SwingName | '';
  combo: number;
  aLast: number;
  arced: boolean;
  aCol: number;
  /** 1 stands on guard. */
  guard: number;
  /** The running knock-back, the speed that began it, and how such a body falls. */
  kn: KnockRecord | null;
  kk: number;
  readonly kb: BodyKind;
  readonly root: Group;
  readonly body: Mesh<BufferGeometry, Material | Material[]>;
  /** Turns with the body; the arm inside it swings. */
  readonly weapon: Group;
  readonly arm: Group;
  readonly wm: Mesh<BufferGeometry, Material | Material[]>;
  readonly trail: WeaponTrail;
  readonly ring: Mesh<BufferGeometry, MeshBasicMaterial>;
  readonly rev: Mesh;
  readonly revBase: Mesh;
}

/** Where the hand is, seen from the middle of the feet. */
export const HAND = { x: 0.08, y: 0.04, z: 0.42 } as const;

const flat = <T extends BufferGeometry>(geometry: T): T => geometry.rotateX(-Math.PI / 2) as T;

export const selectionRing = (): BufferGeometry => flat(new RingGeometry(0.62, 0.8, 40));
export const reviveBase = (): BufferGeometry => flat(new RingGeometry(0.97, 1, REVIVE_SEGMENTS));
/** Each figure has its own: how much of it is drawn tells how far the friend is up. */
const reviveProgress = (): BufferGeometry =>
  flat(new RingGeometry(1, 1.16, REVIVE_SEGMENTS, 1, Math.PI / 2, 2 * Math.PI));

const glowing = (color: number, opacity: number): MeshBasicMaterial =>
  new MeshBasicMaterial({
    color,
    transparent: true,
    opacity,
    blending: AdditiveBlending,
    depthWrite: false,
    side: DoubleSide,
  });

/** What all hero figures of a view share, or what was made for this one. */
interface HeroParts {
  readonly body: BufferGeometry;
  readonly weapon: BufferGeometry;
  readonly solid: Material;
  readonly ring: BufferGeometry;
  readonly ringColour: number;
  readonly reviveBase: BufferGeometry;
  readonly reviveMaterial: Material;
  readonly reviveBaseMaterial: Material;
  readonly trail: WeaponTrail;
}

/** Puts a figure together. The ring materials are its own: the view keeps them to dispose them. */
export function makeHeroFigure(kind: 0 | 3, cls: HeroClass, parts: HeroParts): HeroFigure {
  const root = new Group();
  root.scale.setScalar(HERO_SCALE);
  const body = new Mesh<BufferGeometry, Material | Material[]>(parts.body, parts.solid);
  body.rotation.order = 'YXZ';
  const wm = new Mesh<BufferGeometry, Material | Material[]>(parts.weapon, parts.solid);
  wm.position.set(0.17, -0.04, 0.03);
  wm.scale.setScalar(weaponReach(cls.weapon, cls.attack));
  const arm = new Group().add(wm);
  arm.rotation.order = 'YZX';
  arm.position.set(HAND.x, handHeight(cls.body) + HAND.y, HAND.z);
  const weapon = new Group().add(arm);
  weapon.rotation.order = 'YXZ';

  const ring = new Mesh(parts.ring, glowing(parts.ringColour, 0.9));
  ring.position.y = 0.04;
  ring.renderOrder = 3;
  const hidden = glowing(parts.ringColour, 0.75);
  // Shows only where a wall or a rock stands before it: it is drawn after them and before all heroes, who cover it again.
  hidden.depthFunc = GreaterDepth;
  hidden.transparent = false;
  const through = new Mesh(parts.ring, hidden);
  through.renderOrder = 1;
  ring.add(through);
  for (const solid of [body, wm]) solid.renderOrder = 2;

  const rev = new Mesh(reviveProgress(), parts.reviveMaterial);
  rev.position.y = 0.06;
  rev.renderOrder = 4;
  const revBase = new Mesh(parts.reviveBase, parts.reviveBaseMaterial);
  revBase.position.y = 0.05;
  revBase.renderOrder = 3;
  for (const mark of [rev, revBase]) {
    mark.visible = false;
    mark.scale.setScalar(REVIVE.r / HERO_SCALE);
  }
  root.add(body, weapon, ring, rev, revBase);
  return {
    id: -1,
    kind,
    cls,
    x: 0,
    z: 0,
    f: 0,
    walk: 0,
    stride: 0,
    swing: 0,
    t0: 0,
    dead: 0,
    aT: -1,
    aD: 0.3,
    aS: '',
    combo: 0,
    aLast: -9,
    arced: false,
    aCol: 0xffffff,
    guard: 0,
    kn: null,
    kk: 0,
    kb: cls.body ?? 'human',
    root,
    body,
    weapon,
    arm,
    wm,
    trail: parts.trail,
    ring,
    rev,
    revBase,
  };
}
