import { isHuntBoss } from '../../core/calendar';
import { championOf, FACE_SLOTS, type Face, readFace } from '../../core/face';
import { selectedCosmetic } from '../../core/formulas/cosmrules';
import { mapBoss } from '../../core/map/land';
import { clamp } from '../../core/math';
import { hallLevel, isRealm } from '../../core/state/city';
import { CLASS_BY_ID } from '../../core/tables/classes';
import { COS_SLOT_ICONS, type Cosmetic } from '../../core/tables/cosmetics';
import { mapBossModel } from '../../core/tables/mapboss';
import { MONSTERS } from '../../core/tables/monsters';
import { heroSex } from '../../core/tables/names';
import type { City } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';
import { foresee, layer, picture, picturesDrawn } from './pictures';

/** What the windows show pictures of: lords, their heroes, their looks and their foes. */

// Lords: the strongest hero before his castle

const castleOf = ({ hall, looks }: Pick<Face, 'hall' | 'looks'>): string => `castle|${[hall, ...looks].join('|')}`;

function championHtml({ champion }: Face): string {
  return champion ? layer(`hero|${champion.cls}|${champion.skin}|${champion.sex}`) : '';
}

/** The lord alone; nothing where no pictures can be drawn. */
export function lordHtml(told: string | undefined, cls = ''): string {
  const face = picturesDrawn() ? readFace(told) : null;
  return face ? `<span class="lordpic ${cls}">${layer(castleOf(face))}${championHtml(face)}</span>` : '';
}

/** In a row: `sign` is what stood there before there were pictures: a medal, a place, an office. */
export function lordPicture(told: string | undefined, sign: string, cls = ''): string {
  const lord = lordHtml(told, cls);
  return lord ? `<b>${sign}</b>${lord}` : sign;
}

/** Only his hero, as he runs a race. */
export function runnerPicture(told: string | undefined, sign: string): string {
  const face = picturesDrawn() ? readFace(told) : null;
  return face?.champion ? `<b>${sign}</b><span class="runs">${championHtml(face)}</span>` : sign;
}

// Looks for sale

/** The castle in the looks that its lord has chosen, or in one that he tries on. */
function ownCastle({ cosm }: City, hall: number, tried?: Cosmetic): string {
  const looks = FACE_SLOTS.map((slot) => (tried?.slot === slot ? tried : selectedCosmetic(cosm, slot)).id);
  return castleOf({ hall, looks });
}

/** On the own castle, wall or flag; until it is drawn a sign tells which of them. */
export const lookPicture = (root: City, look: Cosmetic): string =>
  picture(
    look.slot === 'wall' ? `wall|${look.id}` : ownCastle(root, hallLevel(root), look),
    COS_SLOT_ICONS[look.slot],
    'meadow',
  );

// Heroes, houses, beasts

/** Head and shoulders. */
export function heroPicture(sign: string, cls: string, name: string, skin?: string): string {
  const hero = championOf(cls, skin, heroSex({ name }));
  return hero ? picture(`hero|${cls}|${hero.skin}|${hero.sex}`, sign, 'bust') : sign;
}

/** From head to foot. */
export const classPicture = (sign: string, cls: string, skin = ''): string => picture(`hero|${cls}|${skin}|m`, sign);

export const beastPicture = (sign: string, type: string, wide = 1): string =>
  Object.hasOwn(MONSTERS, type) ? picture(`beast|${type}|${wide}`, sign, 'beast') : sign;

/** A beast that has fallen, and the faces of those who felled it; nothing where no pictures can be drawn. */
export function trophyPicture(type: string, heroes: readonly Hero[]): string {
  if (!picturesDrawn()) return '';
  const faces = heroes.map(({ cls, name, skin }) => heroPicture(CLASS_BY_ID[cls]?.icon ?? '', cls, name, skin));
  return `<div class="trophy">${beastPicture('👑', type)}<div>${faces.join('')}</div></div>`;
}

/** A trophy will be shown in a moment. */
export const foreseeBeast = (type: string): void => foresee(`beast|${type}|1`);

const BOSS_WIDE = 1.4;

/** A boss of the map on the ground of his land, with his health in percent below him. */
export function bossFigure(tier: number, health?: number): string {
  const { mon, icon } = mapBoss(tier);
  const bar = health === undefined ? '' : `<u><s style="width:${clamp(health, 0, 100).toFixed(1)}%"></s></u>`;
  return `<span class="bossfig land${isHuntBoss(tier) ? 'hunt' : mapBossModel(tier)}">${beastPicture(icon, mon, BOSS_WIDE)}${bar}</span>`;
}

/** As it stands in the city. Its panel keeps the place for it on every device. */
export function housePicture(city: City, sign: string, type: string, level: number, variant = ''): string {
  const house = `house|${type}|${level}|${variant}|${isRealm(city) ? 1 : 0}`;
  return `<i class="pic meadow"><em>${sign}</em>${layer(type === 'townhall' ? ownCastle(city, level) : house)}</i>`;
}

/** Its picture will be wanted when the castle's work has ended. */
export const foreseeCastle = (city: City, level: number): void => foresee(ownCastle(city, level));
