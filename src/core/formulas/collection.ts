import { t } from '../i18n';
import { called, said } from '../said';
import { line, pushLog } from '../state/log';
import { BASE_CLASSES, CLASS_BY_ID, ROCKET_CHANCE } from '../tables/classes';
import { MONSTERS } from '../tables/monsters';
import { COLLECTION_SETS, RELIC_BY_ID, type RelicSet, relicLevel } from '../tables/relics';
import { REALM_ZONES, ZONES, type Zone } from '../tables/zones';
import type { City } from '../types/city';

/** The city's album: every species it has hunted, a badge for each class, its relic sets, and the titles for them. */

type BeastCategory = 'mob' | 'boss' | 'rare';

export interface Beast {
  readonly id: string;
  readonly cat: BeastCategory;
  /** 0 the home land, 1 the New Realm, 2 neither. */
  readonly group: 0 | 1 | 2;
  /** Names of the places where it lives. */
  readonly zones: readonly string[];
  readonly icon: string;
}

/** Species that live in no zone of their own: kind, category, icon, and the text of their place. */
const STRAYS: readonly (readonly [id: string, cat: BeastCategory, icon: string, place: string])[] = [
  ['lair', 'rare', '🕳️', 'lair'],
  ['turtle', 'rare', '🐢', 'turtle'],
  ['wraith', 'mob', '👻', 'wraith'],
  ['worldboss', 'rare', '👹', 'worldboss'],
  ['wb_frost', 'rare', '🧊', 'wb_frost'],
  ['wb_reaper', 'rare', '💀', 'wb_reaper'],
  ['wb_lich', 'rare', '☠️', 'wb_lich'],
  ['bloodcrawler', 'mob', '🌕', 'moon'],
  ['crimsonwraith', 'mob', '🌕', 'moon'],
  ['moonhorror', 'mob', '🌕', 'moon'],
  ['moonseer', 'mob', '🌕', 'moon'],
  ['bloodmoon', 'rare', '🌕', 'moon'],
];

function bestiaryList(): Beast[] {
  const found = new Map<string, Beast & { zones: string[] }>();
  const add = (id: string, cat: BeastCategory, group: Beast['group'], place: string, icon: string) => {
    if (!Object.hasOwn(MONSTERS, id)) return;
    const known = found.get(id);
    if (!known) found.set(id, { id, cat, group, zones: [place], icon });
    else if (!known.zones.includes(place)) known.zones.push(place);
  };
  const addZones = (zones: readonly Zone[], group: Beast['group']) => {
    for (const zone of zones) {
      for (const id of zone.monsters) add(id, 'mob', group, zone.name, zone.icon);
      add(zone.boss, 'boss', group, zone.name, zone.icon);
    }
  };
  addZones(ZONES, 0);
  addZones(REALM_ZONES, 1);
  for (const [id, cat, icon, place] of STRAYS) add(id, cat, 2, t(`col.zone.${place}`), icon);
  return [...found.values()];
}

export const BESTIARY: readonly Beast[] = bestiaryList();
const BESTIARY_BY_ID: ReadonlyMap<string, Beast> = new Map(BESTIARY.map((beast) => [beast.id, beast]));

/** Kills for bronze, silver and gold, and the extra damage that each medal stands for. */
export const MEDAL_STEPS: Readonly<
  Record<BeastCategory, { readonly at: readonly number[]; readonly dmg: readonly number[] }>
> = {
  mob: { at: [25, 100, 500], dmg: [0.01, 0.02, 0.03] },
  boss: { at: [3, 10, 30], dmg: [0.02, 0.03, 0.05] },
  rare: { at: [1, 5, 15], dmg: [0.02, 0.03, 0.05] },
};
export const MEDAL_ICONS = ['', '🥉', '🥈', '🥇'] as const;

/** The medal earned by that many kills: 0 none, 3 gold. */
export function bestiaryGrade(kills: number, cat: BeastCategory): number {
  const { at } = MEDAL_STEPS[cat];
  let grade = 0;
  while (grade < at.length && kills >= (at[grade] ?? 0)) grade++;
  return grade;
}

export const speciesFound = (city: City): number => {
  let n = 0;
  for (const { id } of BESTIARY) if ((city.col.kills[id] ?? 0) > 0) n++;
  return n;
};

/** Writes a kill into the bestiary; a new medal is news. */
export function countBeast(city: City, type: string): void {
  const beast = BESTIARY_BY_ID.get(type);
  if (!beast) return;
  const before = city.col.kills[type] ?? 0;
  city.col.kills[type] = before + 1;
  const grade = bestiaryGrade(before + 1, beast.cat);
  if (grade === bestiaryGrade(before, beast.cat)) return;
  const pct = Math.round((MEDAL_STEPS[beast.cat].dmg[grade - 1] ?? 0) * 100);
  const news = { name: called(MONSTERS[type]), tier: said(`col.tier.${grade}`), pct };
  pushLog(city, line('col.log.beast', news), 'good');
}

/** What the city's heroes have learned about a species, as a factor of their damage. */
export function beastDamageMul(city: City, type: string): number {
  const beast = BESTIARY_BY_ID.get(type);
  if (!beast) return 1;
  return 1 + (MEDAL_STEPS[beast.cat].dmg[bestiaryGrade(city.col.kills[type] ?? 0, beast.cat) - 1] ?? 0);
}

// Class badges

export const BADGE_LEVEL = 40;
export const COL_CLASS_BONUS = 0.003;
export const COL_CLASS_FULL_BONUS = 0.02;

export function classBadges(city: City): number {
  let n = 0;
  for (const { id } of BASE_CLASSES) if ((city.col.cls[id] ?? 0) >= BADGE_LEVEL) n++;
  return n;
}

/** What the badges add to every hero's health and damage. */
export function classBonusFactor(city: City): number {
  const badges = classBadges(city);
  return 1 + COL_CLASS_BONUS * badges + (badges === BASE_CLASSES.length ? COL_CLASS_FULL_BONUS : 0);
}

// Relic sets

/** 2 with all three relics complete, 1 with all three held, else 0. */
export function setState(city: City, set: RelicSet): 0 | 1 | 2 {
  let state: 1 | 2 = 2;
  for (const id of set.relics) {
    const held = relicLevel(city, id);
    if (held <= 0) return 0;
    if (held < (RELIC_BY_ID[id]?.max ?? 0)) state = 1;
  }
  return state;
}

export const setBonus = (set: RelicSet, state: 0 | 1 | 2): number =>
  state === 0 ? 0 : set.have + (state === 2 ? set.full : 0);

/** What the relic sets of a kind are worth together. */
export function relicSetFactor(city: City, kind: RelicSet['kind']): number {
  let factor = 1;
  for (const set of COLLECTION_SETS) if (set.kind === kind) factor += setBonus(set, setState(city, set));
  return factor;
}

// Titles

type TitleSource = 'beast' | 'boss' | 'maxed' | 'badge' | 'set' | 'setmax';
export interface Title {
  readonly id: string;
  readonly icon: string;
  readonly src: TitleSource;
  readonly n: number;
}
export const TITLES: readonly Title[] = [
  { id: 'scout', icon: '🔍', src: 'beast', n: 10 },
  { id: 'hunter', icon: '🏹', src: 'beast', n: 30 },
  { id: 'sage', icon: '🦉', src: 'beast', n: 60 },
  { id: 'beastlord', icon: '🦁', src: 'beast', n: 100 },
  { id: 'bossbane', icon: '⚔️', src: 'boss', n: 25 },
  { id: 'bosslord', icon: '👑', src: 'boss', n: 250 },
  { id: 'master', icon: '🥇', src: 'maxed', n: 10 },
  { id: 'exterminator', icon: '💀', src: 'maxed', n: 50 },
  { id: 'guildmaster', icon: '⚜️', src: 'badge', n: 4 },
  { id: 'adept', icon: '🎓', src: 'badge', n: 8 },
  { id: 'allpaths', icon: '🌟', src: 'badge', n: 16 },
  { id: 'seeker', icon: '🏺', src: 'set', n: 1 },
  { id: 'keeper', icon: '💎', src: 'set', n: 4 },
  { id: 'legend', icon: '🏆', src: 'setmax', n: 4 },
];
export const TITLE_BY_ID: Readonly<Record<string, Title>> = Object.fromEntries(TITLES.map((row) => [row.id, row]));

const setsAt = (city: City, least: 1 | 2): number =>
  COLLECTION_SETS.filter((set) => setState(city, set) >= least).length;

/** How far the city has come in what a title asks for. */
export function titleProgress(city: City, source: TitleSource): number {
  const { kills } = city.col;
  switch (source) {
    case 'beast':
      return speciesFound(city);
    case 'boss':
      return BESTIARY.reduce((sum, { id, cat }) => sum + (cat === 'boss' ? (kills[id] ?? 0) : 0), 0);
    case 'maxed':
      return BESTIARY.filter(({ id, cat }) => bestiaryGrade(kills[id] ?? 0, cat) === 3).length;
    case 'badge':
      return classBadges(city);
    case 'set':
      return setsAt(city, 1);
    case 'setmax':
      return setsAt(city, 2);
  }
}

/** The title shown beside the city's name. */
export function shownTitle(city: City): string | null {
  const { show, tt } = city.col;
  return show && tt.includes(show) ? show : null;
}

/** Shows an earned title beside the city's name, or none for an empty id. */
export function pickTitle(root: City, id: string): string | null {
  if (id && !root.col.tt.includes(id)) return t('col.err.title');
  if (id) root.col.show = id;
  else delete root.col.show;
  return null;
}

type Progress = readonly [have: number, total: number];

export function collectionProgress(city: City): { beasts: Progress; classes: Progress; sets: Progress } {
  return {
    beasts: [speciesFound(city), BESTIARY.length],
    classes: [classBadges(city), BASE_CLASSES.length],
    sets: [setsAt(city, 1), COLLECTION_SETS.length],
  };
}

const collectionComplete = (city: City): boolean =>
  Object.values(collectionProgress(city)).every(([have, total]) => have >= total);

/** Remembers the best level that a class has reached; the fortieth earns its badge. */
function recordClass(city: City, cls: string, level: number): void {
  const best = city.col.cls[cls] ?? 0;
  if (level <= best) return;
  city.col.cls[cls] = level;
  if (best >= BADGE_LEVEL || level < BADGE_LEVEL || !isBaseClass(cls)) return;
  const kind = CLASS_BY_ID[cls];
  pushLog(
    city,
    line('col.log.badge', {
      icon: kind?.icon ?? '',
      name: called(kind),
      lv: BADGE_LEVEL,
      n: classBadges(city),
      max: BASE_CLASSES.length,
    }),
    'good',
  );
}

const isBaseClass = (cls: string): boolean => BASE_CLASSES.some(({ id }) => id === cls);

/** Once a minute: classes, titles, and the rocketeers that a complete album brings. */
export function updateCollection(city: City): void {
  const { col } = city;
  for (const hero of city.heroes) if (hero.state !== 'gone') recordClass(city, hero.cls, hero.level);
  for (const { cls, level } of city.legends) {
    if (level > (col.cls[cls] ?? 0) && isBaseClass(cls)) col.cls[cls] = level;
  }
  for (const { id, icon, src, n } of TITLES) {
    if (col.tt.includes(id) || titleProgress(city, src) < n) continue;
    col.tt.push(id);
    pushLog(city, line('col.log.title', { icon, name: said(`col.title.${id}`) }), 'good');
  }
  if (col.rocket || !collectionComplete(city)) return;
  col.rocket = true;
  pushLog(city, line('col.log.rocket', { pct: Math.round(ROCKET_CHANCE * 100) }), 'good');
}
