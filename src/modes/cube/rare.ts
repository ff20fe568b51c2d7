import { type BufferGeometry, Group, Mesh } from 'three';
import { t } from '../../core/i18n';
import { clamp } from '../../core/math';
import type { CubeRoundResult } from '../../core/types/cube';
import { feed } from './hud';
import { snapToCell } from './kit';
import { PHASE_SECONDS, passes } from './marks';
import { addBox, type Boxes, merged } from './props/boxes';
import { caravanGeometry, starCraterGeometry } from './props/wonders';
import { addRubble, burstCubes } from './rubble';
import type { CubeRealmView, SolidGlow, TowerView, Xyz } from './types';
import { fxOk, sfx, tn } from './viewkit';

/** What rare days bring: a star that falls beside a tower, a caravan from the sky, and a rain of gold. */

const rand = Math.random;

function model({ mat, glowVC, cast }: CubeRealmView, [solid, glow]: SolidGlow): Group {
  const body = new Mesh(solid, mat);
  body.castShadow = cast;
  return new Group().add(body, new Mesh(glow, glowVC));
}

// The falling star

const IMPACT = 0.045 * PHASE_SECONDS;
const STREAK_SECONDS = 1.6;
/** Where it comes from, as seen from its crater. */
const HIGH: Xyz = [70, 95, -55];
const SPLINTERS = [0xfff0a0, 0x8ae4ff, 0xffd84a, 0x4a4038] as const;

/** A head of light with a long tail behind it; flies along +z. */
function streakGeometry(): BufferGeometry {
  const parts: Boxes = [];
  addBox(parts, 0.7, 0.7, 9, 0xfff4c0, { z: -4.5 });
  addBox(parts, 1.4, 1.4, 1.4, 0xffffff, { rz: 0.78 });
  return merged(parts);
}

function starParts(view: CubeRealmView): NonNullable<CubeRealmView['starG']> {
  if (view.starG) return view.starG;
  const crater = model(view, starCraterGeometry());
  const streak = new Group().add(new Mesh(streakGeometry(), view.glowVC));
  view.scene.add(crater, streak);
  view.starG = { crater, streak };
  return view.starG;
}

function craterSpot(view: CubeRealmView, { x, z, a, bd }: TowerView): Xyz {
  const [angle, far] = [a + Math.PI / 2, bd.half + 4.5];
  const [cx, cz] = [snapToCell(x + far * Math.cos(angle)), snapToCell(z + far * Math.sin(angle))];
  return [cx, view.heightAt(cx, cz), cz];
}

function flyStreak(view: CubeRealmView, streak: Group, [x, y, z]: Xyz, s: number): void {
  const p = (s - IMPACT + STREAK_SECONDS) / STREAK_SECONDS;
  streak.visible = p >= 0 && p < 1;
  if (!streak.visible) return;
  const left = 1 - p * p;
  streak.position.set(x + HIGH[0] * left, y + HIGH[1] * left, z + HIGH[2] * left);
  streak.lookAt(x, y, z);
  if (view.lo || view.frameNo % 2) return;
  view.fx.sparkle(streak.position.x, streak.position.z, 0xfff0a0, 3, 0.8, streak.position.y);
}

function land(view: CubeRealmView, tv: TowerView, [x, y, z]: Xyz): void {
  const near = fxOk(view, x, z);
  view.shake = Math.max(view.shake, near ? 0.55 : 0.2);
  view.flash = Math.max(view.flash, 0.7);
  burstCubes(view, x, y + 0.4, z, view.lo ? 10 : 24, SPLINTERS, 6, 9);
  if (near) {
    view.fx.smoke(x, z, 2.5, 0x8a7f70, view.lo ? 5 : 10);
    view.fx.sparkle(x, z, 0xfff0a0, view.lo ? 8 : 18, 2, y + 0.6);
  }
  sfx(view, 'explode');
  sfx(view, 'kupRare');
  feed(view, t('kupv.f.star', { team: tn(tv) }), tv.k);
}

export function stepFallStar(
  view: CubeRealmView,
  s: number,
  round: CubeRoundResult | null,
  starDay: boolean,
  jump: boolean,
): void {
  const tv = starDay && round ? view.towers.find(({ ph }) => ph?.sr === 1) : undefined;
  if (!tv) {
    if (view.starG) view.starG.crater.visible = view.starG.streak.visible = false;
    return;
  }
  const { crater, streak } = starParts(view);
  const spot = craterSpot(view, tv);
  crater.position.set(...spot);
  crater.visible = s >= IMPACT;
  flyStreak(view, streak, spot, s);
  if (passes(view, s, jump, IMPACT)) land(view, tv, spot);
}

// The Sky Caravan

const ORBIT = { far: 26, high: 9, climb: 40, size: 2.2 } as const;

function caravan(view: CubeRealmView): Group {
  if (view.kvG) return view.kvG;
  const group = model(view, caravanGeometry());
  group.scale.setScalar(ORBIT.size);
  view.scene.add(group);
  const tag = document.createElement('div');
  tag.className = 'kupv-tag kupv-kvt';
  tag.textContent = t('kupv.kv');
  view.hud.tags.append(tag);
  view.kvG = group;
  view.kvTag = tag;
  return group;
}

export function stepCaravan(view: CubeRealmView, dt: number, caravanDay: boolean): void {
  view.kvA = clamp(view.kvA + (caravanDay ? 0.5 : -0.5) * dt, 0, 1);
  if (view.kvA <= 0.01) {
    if (view.kvG) view.kvG.visible = false;
    return;
  }
  const group = caravan(view);
  const { kvA, time } = view;
  const angle = Math.PI / 2 + 1.9 + 0.012 * time;
  const near = kvA * kvA * (3 - 2 * kvA);
  group.visible = true;
  group.position.set(
    ORBIT.far * Math.cos(angle),
    ORBIT.high + ORBIT.climb * (1 - near) + 0.4 * Math.sin(0.7 * time),
    ORBIT.far * Math.sin(angle),
  );
  group.rotation.set(0.03 * Math.sin(0.5 * time), -angle - Math.PI / 2, 0.03 * Math.sin(0.6 * time + 1));
}

// The Golden Cube Rain

export function stepGoldDay(view: CubeRealmView, dt: number): void {
  const { focus, dist, lo } = view;
  const count = Math.floor(dt * (lo ? 3 : 7) + rand());
  for (let n = 0; n < count; n++) {
    const angle = 2 * Math.PI * rand();
    const far = 3 + Math.sqrt(rand()) * Math.min(55, 0.55 * dist);
    addRubble(view, {
      ...{ x: focus.x + far * Math.cos(angle), y: 24 + 14 * rand(), z: focus.z + far * Math.sin(angle) },
      ...{ vx: 0, vy: -2.5, vz: 0, r: 6 * rand(), life: 3.6, c: rand() < 0.7 ? 0xffd84a : 0xfff0a0 },
    });
  }
  if (lo || rand() >= 2 * dt) return;
  const [x, z] = [focus.x + 30 * (rand() - 0.5), focus.z + 30 * (rand() - 0.5)];
  view.fx.sparkle(x, z, 0xffd84a, 4, 1.2, view.heightAt(x, z) + 1);
}
