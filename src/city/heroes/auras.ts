import { Color, DoubleSide, DynamicDrawUsage, InstancedMesh, MeshBasicMaterial, Object3D, RingGeometry } from 'three';
import { commitInstances } from '../../art/combat/kit';
import { TIER_COLORS } from '../../core/tables/tuning';
import type { Hero } from '../../core/types/hero';
import type { CityView } from '../city';
import type { HeroFigure } from '../types';

/** Glowing rings at the feet of the finely armed, all drawn at once. */

const MOST = 128;
const AURA_FROM = 3;
const COLOURS = TIER_COLORS.slice(AURA_FROM).map((tone) => new Color(tone));
const RUNES_SHOW = 5;

const spot = new Object3D();

function makeAuras(view: CityView): InstancedMesh {
  const ring = new RingGeometry(0.62, 0.78, 28).rotateX(-Math.PI / 2);
  // With both sides, as under monsters, they need no program of their own.
  const glow = new MeshBasicMaterial({ opacity: 0.45, transparent: true, depthWrite: false, side: DoubleSide });
  const auras = new InstancedMesh(ring, glow, MOST);
  auras.instanceMatrix.setUsage(DynamicDrawUsage);
  auras.frustumCulled = false;
  auras.renderOrder = 1;
  auras.count = 0;
  view.scene.add(auras);
  return auras;
}

/** Lays a ring around a figure that stands in its place already; false when he has none. */
export function layAura(view: CityView, hero: Hero, { group }: HeroFigure): boolean {
  const runes = hero.rune ?? 0;
  const tier = Math.max(hero.weapon, hero.armor, runes >= RUNES_SHOW ? 6 : 0);
  const color = COLOURS[Math.min(COLOURS.length - 1, tier - AURA_FROM)];
  if (!color) return false;
  view.people.auras ??= makeAuras(view);
  const { auras } = view.people;
  if (auras.count === MOST) return false;
  const grown = tier >= 6 ? 1 + 0.04 * Math.max(0, runes - RUNES_SHOW) + 0.08 * (tier - 6) : 1;
  const size = grown + 0.08 * Math.sin(2.5 * view.time + hero.id);
  spot.position.copy(group.position);
  spot.position.y += 0.04 * group.scale.y;
  spot.scale.copy(group.scale).multiplyScalar(size);
  spot.updateMatrix();
  auras.setMatrixAt(auras.count, spot.matrix);
  auras.setColorAt(auras.count++, color);
  return true;
}

export function showAuras({ people: { auras } }: CityView): void {
  if (auras) commitInstances(auras, auras.count);
}
