import { Box3, type Material, Mesh, MeshBasicMaterial, MeshLambertMaterial } from 'three';
import { flameGeometry } from '../../art/combat/shapes';
import { registerVariants } from '../../art/drawing/variants';
import { inLand, withDetail } from '../../art/models/detail';
import type { LandLook } from '../../art/models/landlook';
import { esc } from '../../core/esc';
import { MONSTERS } from '../../core/tables/monsters';
import { WALLS } from '../../core/tables/zones';
import type { City } from '../../core/types/city';
import type { Monster } from '../../core/types/monster';
import { RIVAL_LORDS } from '../../game/defence/lords';
import type { CityView } from '../city';
import { makeLabel } from '../labels/labelkit';
import type { Label, MonsterFigure } from '../types';

/** What a monster's state looks like: frozen, furious, burning, one of the elite; and its name. */

const EMBER = 0xffa040;
const AGGRESSIVE = '#ff7a5a';

export interface MonsterLook {
  /** By the figure's tint. */
  readonly tints: readonly [plain: Material, angry: Material, frost: Material];
  readonly flame: Material;
}

/** At night an edge of light sets them off from the ground. */
const tinted = (land: LandLook, color: number, emissive: number): Material =>
  registerVariants(
    inLand(withDetail(new MeshLambertMaterial({ vertexColors: true, color, emissive })), land, { alive: true }),
  );

export const makeMonsterLook = (land: LandLook): MonsterLook => ({
  tints: [tinted(land, 0xffffff, 0), tinted(land, 0xffb0a0, 0x4a0c04), tinted(land, 0x9fd4ff, 0x0c2c4a)],
  flame: new MeshBasicMaterial({ vertexColors: true, transparent: true, opacity: 0.88, depthWrite: false }),
});

export const agLabel = ({ type, boss, el, ag }: Monster): boolean =>
  type !== 'rival' && !boss && !el && !MONSTERS[type]?.mini && Boolean(ag);

const BAR = '<div class="hp"><i></i></div>';
const NAMED = `<span class="nm"></span>${BAR}`;

function monLabel(view: CityView, monster: Monster): Label {
  const { type, boss, el } = monster;
  if (type === 'rival') {
    const lord = RIVAL_LORDS[monster.lord ?? 0] ?? RIVAL_LORDS[0];
    const name = `${monster.peace ? '' : '⚔️ '}${esc(monster.nm ?? '')} <b>${monster.level}</b>`;
    const html = `<span class="nm">${name}</span><small>${esc(lord.name)}</small>${BAR}`;
    const label = makeLabel(view, monster.peace ? 'lbl rival' : 'lbl rival pvp', html);
    label.style.setProperty('--c', lord.color || '#fff');
    return label;
  }
  if (agLabel(monster)) {
    const label = makeLabel(view, 'lbl rival ag', NAMED);
    label.style.setProperty('--c', AGGRESSIVE);
    return label;
  }
  const named = boss || el || MONSTERS[type]?.mini || type === 'lair' || type === 'turtle';
  return named ? makeLabel(view, 'lbl boss', NAMED) : makeLabel(view, 'lbl mon', BAR);
}

/** Most monsters never need a name: theirs is made when it is first shown. */
export function labelFigure(view: CityView, monster: Monster, figure: MonsterFigure): Label {
  const label = monLabel(view, monster);
  figure.label?.remove();
  figure.label = label;
  figure.hpBar = label.querySelector('.hp i');
  return label;
}

function tint(view: CityView, figure: MonsterFigure, wanted: MonsterFigure['mt']): void {
  if (figure.mt === wanted) return;
  figure.mt = wanted;
  const [plain, angry, frost] = view.beasts.monLook.tints;
  // Rivals are people, who look like all others until something happens to them.
  const looks = [figure.who.type === 'rival' ? view.lambert : plain, angry, frost];
  figure.mesh.traverse((part) => {
    if (part instanceof Mesh && looks.includes(part.material)) part.material = looks[wanted];
  });
  view.drawing.dirty = true;
}

const box = new Box3();

/** How high the body reaches above its feet. */
export function bodyTop(figure: MonsterFigure): number {
  const { mesh, sc } = figure;
  if (figure.fy === undefined) {
    // It may still be growing up or cower under a blow, or its model be on its way.
    const high = (box.setFromObject(mesh).max.y - mesh.position.y) / mesh.scale.y;
    if (!Number.isFinite(high)) return 2 * sc;
    figure.fy = high;
  }
  return figure.fy * sc;
}

function burn(view: CityView, figure: MonsterFigure, size: number): void {
  if (!figure.fire) {
    figure.fire = new Mesh(flameGeometry(), view.beasts.monLook.flame);
    figure.fire.renderOrder = 3;
    view.scene.add(figure.fire);
  }
  const { fire, mesh, x, z } = figure;
  const l = Math.max(0.6, 0.9 * size);
  const y = mesh.position.y + Math.max(0.5, 0.86 * bodyTop(figure));
  fire.visible = true;
  fire.position.set(x, y, z);
  fire.scale.set(l, l * (0.85 + 0.25 * Math.sin(19 * view.time)), l);
  fire.rotation.y = 2.5 * view.time;
  if (Math.random() < 0.06) view.fx.sparkle(x, z, EMBER, 1, 0.4 * l, y);
  if (view.inView(x, y, z, l + 0.5)) view.drawing.act.anim = true;
}

/** Brings tint, ring, label and flames in line with the monster's state. */
export function monDef(view: CityView, city: City, monster: Monster, figure: MonsterFigure, size: number): void {
  tint(view, figure, (monster.sl ?? 0) > city.time ? 2 : monster.ag ? 1 : 0);
  figure.ring = monster.el ? 'elite' : monster.ag === 2 || monster.zone === WALLS ? 'fury' : null;
  const angry = agLabel(monster);
  if (angry !== figure.agl && figure.label) labelFigure(view, monster, figure);
  figure.agl = angry;
  if (monster.bn && monster.bn.e > city.time) burn(view, figure, size);
  else if (figure.fire?.visible) {
    figure.fire.visible = false;
    view.drawing.dirty = true;
  }
}
