import { esc } from '../../core/esc';
import { t } from '../../core/i18n';
import { pitDepth } from '../../core/map/zonegeo';
import { LAIR_BURST } from '../../core/tables/tuning';
import { bossDisplayName, WALLS } from '../../core/tables/zones';
import { fmtClock } from '../../core/timefmt';
import type { City } from '../../core/types/city';
import type { Monster } from '../../core/types/monster';
import { goodAdvertised } from '../../game/town/goods';
import type { CityView } from '../city';
import { bodyTop, labelFigure } from '../monsters/monsterlook';
import { labelThieves } from '../monsters/thieves';
import type { MonsterFigure } from '../types';
import { flagLabel, placeLabel, setHealth, spells, writeLabel } from './labelkit';
import { takeRoom } from './namegrid';

/** Which monsters show a name or their health, and what it says. */

const HERO_DIST = 75;
const RIVAL_DIST = 110;
const BOSS_DIST = 160;
const DEEP_PIT = 0.6;

const isPlace = ({ type }: Monster): boolean => type === 'lair' || type === 'turtle';
const isNamed = ({ who, def }: MonsterFigure): boolean =>
  who.boss || isPlace(who) || who.el !== undefined || def?.mini === true;

const isChosen = ({ selected }: CityView, { id }: Monster): boolean =>
  selected?.kind === 'monster' && selected.id === id;

function isShown(view: CityView, figure: MonsterFigure): boolean {
  const monster = figure.who;
  const { cam } = view;
  // Whoever attacks the city is seen from everywhere.
  if (monster.zone === WALLS) return true;
  const near = cam.dist < HERO_DIST && view.labels.showHeroLabels;
  if (isChosen(view, monster)) return true;
  if (monster.type === 'rival') {
    const zone = view.zones[monster.zone];
    const sunk = zone?.pit ? pitDepth(zone, monster.x, monster.z) : 0;
    return cam.dist < RIVAL_DIST && view.labels.showHeroLabels && sunk <= DEEP_PIT;
  }
  if (isNamed(figure)) return cam.dist < BOSS_DIST;
  if (monster.ag) return monster.ag === 2 ? cam.dist < BOSS_DIST : near;
  return near && monster.hp < monster.maxHp - 0.5;
}

/** Just above the head, however large it is drawn. */
function anchorHeight(monster: Monster, figure: MonsterFigure): number {
  const bar = figure.mesh.userData.barY as number | undefined;
  return 0.3 + (monster.boss && bar !== undefined ? bar * figure.mesh.scale.y : bodyTop(figure));
}

function nameOf(city: City, figure: MonsterFigure): string | null {
  const monster = figure.who;
  const name = figure.def?.name ?? monster.type;
  const level = `<b>${monster.wx ? '?' : monster.level}</b>`;
  if (monster.type === 'turtle') return `🐢 ${esc(name)} ${level}${goodAdvertised(city, 'ley') ? ' 📣' : ''}`;
  if (monster.type === 'lair') {
    const left = Math.max(0, Math.ceil(LAIR_BURST - city.lair.grow));
    return `${t('view.view.lair', { time: fmtClock(left) })}${city.lair.bounty ? ' 💰' : ''}`;
  }
  if (monster.el) return `💀 ${esc(t('party.elite.name', { name }))} ${level}`;
  if (isNamed(figure)) return `${esc(monster.boss ? bossDisplayName(city, monster) : name)} ${level}`;
  if (monster.ag) return `${monster.ag === 2 ? '🐺 ' : ''}${esc(t('def.ag.name', { name }))} ${level}`;
  return null;
}

export function labelMonsters(view: CityView, city: City): void {
  const { shown, own } = view.beasts;
  for (let i = 0; i < own; i++) {
    const figure = shown[i];
    if (!figure || !isShown(view, figure)) continue;
    const monster = figure.who;
    const label = figure.label ?? labelFigure(view, monster, figure);
    const height = figure.mesh.position.y + anchorHeight(monster, figure);
    if (!placeLabel(view, label, figure.x, height, figure.z)) continue;
    if (monster.type === 'rival' || figure.agl) {
      const always = monster.zone === WALLS || isChosen(view, monster);
      flagLabel(label, 'tight', !takeRoom(label.lc, always, 'lines'));
    }
    // A rival's name was written when he came.
    if (monster.type !== 'rival' && (isNamed(figure) || figure.agl) && spells(view, label)) {
      const name = nameOf(city, figure);
      if (name !== null) writeLabel(label, name);
    }
    setHealth(label, figure.hpBar, monster.hp / monster.maxHp);
    flagLabel(label, 'raid', monster.zone === WALLS);
  }
  labelThieves(view);
}
