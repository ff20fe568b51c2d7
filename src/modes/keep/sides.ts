import {
  Color,
  CylinderGeometry,
  InstancedMesh,
  Matrix4,
  MeshDepthMaterial,
  MeshLambertMaterial,
  Quaternion,
  Vector3,
} from 'three';
import { clamp } from '../../core/math';
import type { Side } from '../../core/types/battle';
import { rigOf } from '../battles/mechblows';
import type { BattleShow } from '../battles/show';
import type { ShowFighter } from '../battles/types';
import { showSlots } from './crowd';
import { makeFeet } from './feet';
import { Livery, makeStandards } from './livery';
import { TOKEN_COLORS } from './looks';
import type { ShownWave } from './records';
import type { KeepLiveView } from './view';
import { groundY } from './walk';

/** Who fights whom, at a glance: everybody in the fight that is shown stands on a base in the colour of his side. */

const FRIEND = 0x3aa0ff;
const FOE = 0xff3f2e;
const MOST = 160;
const BASE = { top: 0.64, foot: 0.74, over: 0.16, under: 0.3 } as const;
/** Giants hide less of the ground behind them. */
const LARGEST = 1.9;
/** What throws a fighter's shadow: its width in shares of his base, and its height on a base of size 1. */
const COLUMN = { wide: 0.6, high: 2.4 } as const;
/** Room that everybody has around him. */
const ROOM = 0.6;
/** On stairs a base lies on the slope; what is steeper is the edge of a wall. */
const SLOPE = { reach: 0.5, most: 1.3 } as const;
/**
 * Seconds that the fallen lie there, and until they are gone: they would hide who still fights, but in a wide court. Who
 * falls by the buttons goes so much faster.
 */
const FALLEN = { lies: 1.6, court: 7, goes: 0.5, haste: 4 } as const;
/** Pixels at the lower edge that the zones' buttons take, and a body beyond them. */
const ZONES = 104;
/** What is left of the size of who has gone. */
const GONE = 0.001;
/** In a court's wide field who walks is drawn so much larger, and a machine so much smaller, that neither hides the other. */
const TALL = { onFoot: 1.3, mech: 0.85 } as const;
/** One in so many bears a standard, so far beyond him that it hides nobody; who walks bears a smaller one. */
const STANDARD = { each: 8, beyond: 0.8, small: 0.8 } as const;
/** In a larger crowd only the player's own, wardens and what was built have bars. */
const BARS_MOST = 20;

/** The player's own fighters in a battle. */
export const ownIn = ({ cfg: { me } }: Pick<KeepLiveView, 'cfg'>, { own }: ShownWave) => own?.[String(me)];

/** The side that he takes to be his: that of his heroes, else of his alliance. A stranger is with the attackers. */
export const friendsIn = (view: Pick<KeepLiveView, 'cfg'>, wave: ShownWave): Side =>
  ownIn(view, wave)?.s ?? (view.cfg.ally && wave.input.b.tag === view.cfg.ally ? 1 : 0);

interface Feet {
  readonly fighter: ShowFighter;
  readonly size: number;
  readonly tall: number;
  readonly tone: Color;
  readonly bears: boolean;
  /** Seconds since he fell. */
  down: number;
}

export interface KeepSides {
  readonly bases: InstancedMesh<CylinderGeometry, MeshLambertMaterial>;
  /** In a court, where light around bodies says who is who, they are no more than a shadow and a thin arc. */
  readonly spots: InstancedMesh;
  readonly standards: InstancedMesh;
  readonly livery: Livery;
  feet: readonly Feet[];
  /** Seconds that the fallen lie there. */
  lies: number;
  court: boolean;
}

/** A base throws the shadow of a column as tall as who stands on it: a whole crowd's shadows in one draw. */
function columnShade(): MeshDepthMaterial {
  const shade = new MeshDepthMaterial();
  const { wide, high } = COLUMN;
  shade.onBeforeCompile = (shader) => {
    shader.vertexShader = shader.vertexShader.replace(
      '#include <begin_vertex>',
      `vec3 transformed = position * vec3(${wide}, 1.0, ${wide});
      if (position.y > 0.0) transformed.y = ${high} * length(instanceMatrix[0].xyz);`,
    );
  };
  return shade;
}

export function makeSides(): KeepSides {
  const { top, foot, over, under } = BASE;
  const base = new CylinderGeometry(top, foot, over + under, 18).translate(0, (over - under) / 2, 0);
  const bases = new InstancedMesh(base, new MeshLambertMaterial(), MOST);
  bases.frustumCulled = false;
  bases.castShadow = true;
  bases.customDepthMaterial = columnShade();
  showSlots(bases, 0);
  const parts = { spots: makeFeet(MOST), standards: makeStandards(), livery: new Livery() };
  return { bases, ...parts, feet: [], lies: FALLEN.lies, court: false };
}

/** Standards are spread over a side's whole width. */
function bearersOf({ sides, axis: [nx, nz] }: BattleShow): ReadonlySet<ShowFighter> {
  const aside = ({ homeX, homeZ }: ShowFighter): number => homeZ * nx - homeX * nz;
  const bearing = sides.flatMap((side) =>
    side
      .filter(({ fixed, structure }) => !fixed && !structure)
      .sort((a, b) => aside(a) - aside(b))
      .filter((_, i) => i % STANDARD.each === 3),
  );
  return new Set(bearing);
}

/** A fight has begun. */
export function markSides(view: KeepLiveView, wave: ShownWave, show: BattleShow): void {
  const { sides } = show;
  // Elsewhere gate, stone or stairs say who is who, and cloth would hide them.
  const court = view.world.zones[wave.zone]?.kind === 'out';
  view.sides.lies = court ? FALLEN.court : FALLEN.lies;
  view.sides.court = court;
  const bearers = court ? bearersOf(show) : null;
  const friends = friendsIn(view, wave);
  const own = ownIn(view, wave);
  const all = sides.flat();
  const tones = { mine: new Color(TOKEN_COLORS.mine), friend: new Color(FRIEND), foe: new Color(FOE) };
  view.sides.feet = all.slice(0, MOST).flatMap((fighter) => {
    const { side, index, ring, structure, of, mech, root } = fighter;
    fighter.ring = 0;
    fighter.radius = Math.max(ROOM, fighter.radius);
    const mine = own?.s === side && own.i.includes(index);
    if (all.length > BARS_MOST && !mine && !structure && !of.mon) fighter.barWide = 0;
    if (!ring) return [];
    if (court && !of.mon) {
      view.sides.livery.dress(root, side === friends ? 'friend' : 'foe', rigOf(fighter));
    }
    const tall = court && !of.mon ? TALL[mech ? 'mech' : 'onFoot'] : 1;
    if (tall !== 1) root.scale.setScalar(tall);
    fighter.radius *= tall;
    const tone = mine ? tones.mine : side === friends ? tones.friend : tones.foe;
    return {
      fighter,
      size: Math.min(tall * ring, LARGEST),
      tall,
      tone,
      bears: bearers?.has(fighter) ?? false,
      down: fighter.fall < 1 ? 0 : view.sides.lies,
    };
  });
}

const at = new Matrix4();
const place = new Vector3();
const scale = new Vector3();
const up = new Vector3(0, 1, 0);
const normal = new Vector3();
const tilt = new Quaternion();

/** How the ground leans along the line of battle, which is the way of all stairs. */
function lean({ world, show }: KeepLiveView, { x, y, z }: Vector3): Quaternion {
  const [nx, nz] = show.axis;
  const { reach, most } = SLOPE;
  const rise = groundY(world, x + reach * nx, z + reach * nz, y) - groundY(world, x - reach * nx, z - reach * nz, y);
  const slope = rise / (2 * reach);
  if (Math.abs(slope) > most) return tilt.identity();
  return tilt.setFromUnitVectors(up, normal.set(-slope * nx, 1, -slope * nz).normalize());
}

/** Who falls there would look out from under the buttons. */
function belowZones({ free, camera, height }: KeepLiveView, { x, y, z }: Vector3): boolean {
  return !free && place.set(x, y, z).project(camera).y < (2 * ZONES) / height - 1;
}

/** Each frame. */
export function moveSides(view: KeepLiveView, dt: number): void {
  const { show } = view;
  const { bases, spots, standards, feet, lies, court } = view.sides;
  const under = court ? spots : bases;
  const [nx, nz] = show.axis;
  const across = Math.atan2(nx, nz);
  let [n, raised] = [0, 0];
  for (const one of show.active ? feet : []) {
    const { fighter, size, tall, tone, bears } = one;
    const { root, fall, hidden, ending, mech } = fighter;
    const below = court && fall > 0 && belowZones(view, root.position);
    if ((fall >= 1 || below) && !ending) {
      one.down = below ? Math.max(one.down, lies) + FALLEN.haste * dt : one.down + dt;
      const left = clamp(1 - (one.down - lies) / FALLEN.goes, 0, 1);
      // His shadow goes with him.
      root.scale.setScalar(tall * Math.max(left, GONE));
      root.visible = left > 0;
    }
    if (fall > 0 || hidden) continue;
    place.set(root.position.x, fighter.groundY, root.position.z);
    if (court) tilt.setFromAxisAngle(up, across + Math.PI);
    else lean(view, place);
    under.setMatrixAt(n, at.compose(place, tilt, scale.set(size, court ? size : 1, size)));
    under.setColorAt(n++, tone);
    // Cloth would hide who fights there.
    if (!bears || show.front.pairs.has(fighter) || raised >= standards.instanceMatrix.count) continue;
    place.x += STANDARD.beyond * nx;
    place.z += STANDARD.beyond * nz;
    tilt.setFromAxisAngle(up, across);
    standards.setMatrixAt(raised, at.compose(place, tilt, scale.setScalar(mech ? 1 : STANDARD.small)));
    standards.setColorAt(raised++, tone);
  }
  showSlots(bases, court ? 0 : n);
  showSlots(spots, court ? n : 0);
  showSlots(standards, raised);
}
