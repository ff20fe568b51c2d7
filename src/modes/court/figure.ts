import { type BufferGeometry, Group, type Material, Mesh } from 'three';
import type { BodyKind, KnockRecord } from '../../art/figures/knock';
import { handHeight, type SwingKind, swingKind, weaponReach } from '../../art/models/heroes/poses';
import { boxPrim, coloredMesh, conePrim, cylinderPrim, joinParts, RIGHT_ANGLE } from '../../art/models/kit';
import { CLASS_BY_ID, type HeroClass } from '../../core/tables/classes';
import { COURT_ENGINES } from '../../core/tables/courtgrid';
import type { CourtUnit } from '../../game/court/siege/types';
import { EngRig } from './engines/rig';
import type { UnitWorkshop } from './unitworkshop';

/** The figure of a hero, a soldier or a siege engine in a court: what it is made of, and what its movements remember. */

interface AnyFigure {
  readonly i: number;
  /** At the figure's place; the rig in it turns. */
  readonly root: Group;
  readonly rig: Group;
  /** Height of its top, and size of its shadow and of its ring. */
  readonly top: number;
  readonly s: number;
  readonly rs: number;
  /** Its point of the grid, which follows the siege smoothly, and its height. */
  x: number;
  z: number;
  y: number;
  /** How far it leans from there toward whom it fights, how far it stands aside for others, and where it is drawn. */
  ax: number;
  az: number;
  sx: number;
  sz: number;
  rx: number;
  rz: number;
  face: number;
  /** Seconds for which it flashes, and since it fell; gone for good. */
  flash: number;
  down: number;
  gone: boolean;
  /** Drawn pale: hidden, or not there yet. */
  ghost: boolean;
  mat: Material;
  hp: number;
  /** Damage that no number has shown yet, seconds until one may, and until it throws embers again. */
  dmg: number;
  dmgT: number;
  burnT: number;
  /** When it last struck. */
  hitT: number;
}

export interface FighterFigure extends AnyFigure {
  readonly er: null;
  readonly body: Mesh;
  /** Follows the body; the weapon in it swings. */
  readonly wpn: Group;
  readonly inner: Mesh;
  readonly harness: Mesh | null;
  readonly bubble: Mesh;
  readonly stars: Mesh;
  readonly cls: HeroClass | undefined;
  readonly kb: BodyKind;
  readonly hand: number;
  readonly isMelee: boolean;
  readonly style: SwingKind;
  /** Sets idle movements of neighbours apart. */
  readonly seed: number;
  fem: boolean;
  walk: number;
  stride: number;
  /** The running swing: its clock (-1 when there is none), its length, and when it strikes. */
  mu: number;
  md: number;
  mw: number;
  /** A shot's recoil and the big skill's leap, from 1 to 0. */
  rec: number;
  ult: number;
  ultSpin: boolean;
  kn: KnockRecord | null;
  /** How far it leans into its fight, 0 to 1. */
  eng: number;
}

export interface EngineFigure extends AnyFigure {
  readonly er: EngRig;
  /** Seconds until a damaged one smokes again. */
  rec: number;
}

export type UnitView = FighterFigure | EngineFigure;

/** Heroes who strike from farther than this shoot. */
export const RANGED_FROM = 2.5;
export const HERO_H = 1.25;
const MECH = 1.2;
const SOLDIER = 0.85;
const ENGINE = 2.4;
const HAND = { x: 0.25, z: 0.45 } as const;

export const mechHarness = (): BufferGeometry =>
  joinParts([
    coloredMesh(boxPrim(0.6, 0.55, 0.9), 0x8a949c, { y: 0.75 }),
    ...[-0.55, 0.55].map((z) => coloredMesh(boxPrim(0.2, 0.5, 0.2), 0x6a747c, { y: 0.6, z })),
    coloredMesh(cylinderPrim(0.1, 0.1, 0.3, 6), 0x47c2ff, { x: 0.2, y: 1.1, rz: RIGHT_ANGLE }),
    coloredMesh(conePrim(0.08, 0.25, 6), 0xffb040, { x: -0.38, y: 0.55, rz: RIGHT_ANGLE }),
  ]);

type Start = Pick<AnyFigure, 'x' | 'y' | 'z'>;

function common(unit: CourtUnit, { x, y, z }: Start, mat: Material): Omit<AnyFigure, 'top' | 's' | 'rs'> {
  const root = new Group();
  const rig = new Group();
  root.add(rig);
  return {
    i: unit.i,
    root,
    rig,
    x,
    y,
    z,
    ax: 0,
    az: 0,
    sx: 0,
    sz: 0,
    rx: x,
    rz: z,
    face: unit.side ? Math.PI : 0,
    flash: 0,
    down: 0,
    gone: false,
    ghost: false,
    mat,
    hp: unit.hp,
    dmg: 0,
    dmgT: 0,
    burnT: 0,
    hitT: -9,
  };
}

export function makeEngine(shop: UnitWorkshop, unit: CourtUnit, start: Start): EngineFigure {
  const kind = unit.spec.eng ?? 'cat';
  const figure = common(unit, start, shop.mat);
  const er = new EngRig(kind, shop.mat, shop.engineGeo, COURT_ENGINES[kind].cd);
  er.setShadow(shop.shadows);
  figure.rig.add(er.root);
  return { ...figure, er, top: er.h, s: shop.unit * ENGINE, rs: 1.7, rec: 0 };
}

/** Of the class that he is, if the game knows it; soldiers and strangers look like warriors. */
function classOf({ npc, spec }: CourtUnit): HeroClass | undefined {
  return !npc && Object.hasOwn(CLASS_BY_ID, spec.cls) ? CLASS_BY_ID[spec.cls] : CLASS_BY_ID.warrior;
}

export function makeFighter(shop: UnitWorkshop, unit: CourtUnit, fem: boolean, start: Start): FighterFigure {
  const { npc, spec } = unit;
  const cls = classOf(unit);
  const kb = cls?.body ?? 'human';
  const isMelee = spec.range <= RANGED_FROM;
  const grown = spec.mech ? MECH : npc ? SOLDIER : 1;
  const top = HERO_H * grown;
  const s = shop.unit * grown;
  const figure = common(unit, start, shop.mat);
  const hand = handHeight(cls?.body);
  const weapon = cls?.weapon ?? '';

  const body = new Mesh(shop.bodyGeo(unit, cls, fem), shop.mat);
  body.rotation.order = 'YXZ';
  const inner = new Mesh(shop.weaponGeo(weapon), shop.mat);
  inner.scale.setScalar(weaponReach(weapon, cls?.attack ?? 'melee') * (isMelee || npc ? 1.55 : 1.15));
  inner.position.set(HAND.x, hand, HAND.z);
  const wpn = new Group().add(inner);
  wpn.rotation.order = 'YXZ';
  const harness = spec.mech ? new Mesh(shop.harness, shop.mat) : null;
  if (harness) body.add(harness);
  body.castShadow = shop.shadows;
  figure.rig.scale.setScalar(s);
  figure.rig.add(body, wpn);

  const bubble = new Mesh(shop.bubble, shop.bubbleMat);
  bubble.scale.set(0.62, 0.62 * top, 0.62);
  bubble.position.y = 0.48 * top;
  const stars = new Mesh(shop.stars, shop.starMat);
  stars.position.y = top + 0.12;
  bubble.visible = stars.visible = false;
  figure.root.add(bubble, stars);
  return {
    ...figure,
    er: null,
    top,
    s,
    rs: spec.mech ? 1.3 : 1,
    body,
    wpn,
    inner,
    harness,
    bubble,
    stars,
    cls,
    kb,
    hand,
    isMelee,
    fem,
    style: swingKind(weapon),
    seed: (unit.i * 1.37) % 6.28,
    walk: 0,
    stride: 0,
    mu: -1,
    md: 0.4,
    mw: 0.12,
    rec: 0,
    ult: 0,
    ultSpin: false,
    kn: null,
    eng: 0,
  };
}

/** Puts a swung or lifted weapon back beside the body. */
export function holdWeapon({ inner, hand }: FighterFigure, forward: number, yaw: number, roll: number): void {
  inner.position.set(HAND.x + forward, hand, HAND.z);
  inner.rotation.set(0, yaw, roll);
}
