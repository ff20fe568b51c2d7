/*
 * Builds the HTML for a hero's gear and skills, with heroGear as the way in. Gear becomes cards
 * that unfold on touch, skills become small chips with a title, and either block is put together
 * from strings that may be empty when there is nothing to show. The city supplies building levels,
 * the price factor and the time against which cooldowns are measured. Hero and city are read but
 * not changed, so the result holds just for the moment of drawing.
 */
import { esc } from '../../core/esc';
import { hasSpaceTech } from '../../core/formulas/cityrules';
import { effLevel, itemAtkMul, itemHpMul, plusMul, runeMul } from '../../core/formulas/formulas';
import { fmtNum, t } from '../../core/i18n';
import { clamp } from '../../core/math';
import { buildingLevel, isRealm } from '../../core/state/city';
import { CLASS_BY_ID } from '../../core/tables/classes';
import { ARTIFACT_BY_ID, FINE_TIER, LEGEND_BY_ID } from '../../core/tables/materials';
import {
  CLASS_KIT,
  type Combo,
  combosOfClass,
  SKILL_BY_ID,
  SKILL_PRICES,
  SKILLS_MAX,
  type Skill,
  skillChoices,
  skillCooldown,
} from '../../core/tables/skills';
import {
  ARMOR_TIER_MUL,
  plusCap,
  plusChance,
  plusPrice,
  RUNE_SMITH,
  RUNES_MAX,
  runePrice,
  TIER_COLORS,
  TIER_NAMES,
  WEAPON_TIER_MUL,
} from '../../core/tables/tuning';
import { fmtClock } from '../../core/timefmt';
import type { City } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';
import { mercCanShield } from '../../game/hunt/monstertick';
import { barHtml, cxHead, fmtDecimal } from '../kit/kit';

/** What a hero carries and what he has learned. Each card tells more when it is touched. */

const PLAIN = '#5a4a3a';
const GOLD = '#ffd24a';

interface Card {
  cls?: string;
  color: string;
  label: string;
  icon: string;
  name: string;
  badge?: string;
  mul?: string;
  /** What opens on touch. */
  lines?: readonly string[];
}

/**
 * The part that unfolds starts with label, name and multiplier and then takes the lines that
 * aren't empty. Callers can therefore pass '' for a line that doesn't apply.
 */
function card({ cls = '', color, label, icon, name, badge = '', mul = '', lines = [] }: Card): string {
  const told = [`${label}: <b>${name}</b>${mul && ` ${mul}`}`, ...lines.filter(Boolean)];
  const more = `<span class="hqp">${told.map((line) => `<span>${line}</span>`).join('')}</span>`;
  // The small text shows the multiplier, or the label when there is none.
  return `<div class="hqc ${cls}" style="--q:${color}" tabindex="0"><span class="hqs">${icon}${badge && `<u>${badge}</u>`}</span><em>${name}</em><small>${mul || label}</small>${more}</div>`;
}

// Weapon, armour, runes

const WEAPON_ICONS: Readonly<Record<string, string>> = {
  axe: '🪓',
  blunderbuss: '🔫',
  crossbow: '🏹',
  dagger: '🗡️',
  fist: '🥊',
  hammer: '🔨',
  lightning: '⚡',
  lute: '🪕',
  megaphone: '📣',
  pistol: '🔫',
  pitchfork: '🔱',
  raygun: '🔦',
  rocket: '🚀',
  sunstaff: '🌞',
  syringe: '💉',
  totem: '🗿',
  wand: '🪄',
  wrench: '🔧',
};

function enhancement(city: City, hero: Hero): string[] {
  const anvil = buildingLevel(city, 'anvil');
  const { plus = 0, weapon } = hero;
  const fine = weapon >= FINE_TIER;
  // An enhanced weapon keeps its line even without an anvil. One without any plus gets it when
  // there is an anvil and the weapon is of FINE_TIER or better.
  if (!isRealm(city) || !(plus > 0 || (anvil > 0 && fine))) return [];
  const cap = plusCap(anvil);
  // The chance is a share, so 0.35 is shown as 35; the price follows the city's price factor.
  const next = { pct: Math.round(plusChance(plus) * 100), cost: fmtNum(plusPrice(plus) * city.priceMul) };
  return [
    `🔥 ${t('ui.hero.plus')}: +${plus} / ${cap} ×${fmtDecimal(plusMul(hero))}`,
    plus < cap && fine ? `🎲 ${t('ui.hero.plusNext', next)}` : '',
  ];
}

function runeCard(city: City, hero: Hero): string {
  const label = t('ui.hero.rune');
  // Both pieces must reach FINE_TIER: a fine weapon with plain armour still shows the lock.
  if (hero.weapon < FINE_TIER || hero.armor < FINE_TIER) {
    const lines = [t('ui.hero.runeLock', { tier: TIER_NAMES[FINE_TIER] ?? '' })];
    return card({ cls: 'r lk', color: PLAIN, label, icon: '🔒', name: '—', lines });
  }
  const runes = hero.rune ?? 0;
  const full = runes >= RUNES_MAX;
  // With a smith below RUNE_SMITH the card names the level he needs in place of the price. At
  // RUNES_MAX neither matters, since the card then says that this is the best.
  const smith = effLevel(city, 'blacksmith') >= RUNE_SMITH;
  const next = smith
    ? t('ui.hero.nextCost', { n: fmtNum(runePrice(runes) * city.priceMul) })
    : t('ui.hero.runeSmith', { n: RUNE_SMITH });
  return card({
    cls: 'r',
    color: full ? GOLD : '#c9a2ff',
    label,
    icon: '✨',
    name: `${runes} / ${RUNES_MAX}`,
    mul: `×${fmtDecimal(runeMul(hero))}`,
    lines: [full ? t('ui.hero.best') : next],
  });
}

// Treasures

function treasureBonus({ atk, hp }: { atk: number; hp: number }): string {
  const attack = atk > 0 ? t('ui.hero.artAtk', { n: Math.round(atk * 100) }) : '';
  // The two texts are joined without a separator of their own, and the trim removes space left at
  // the ends when one of them is missing.
  return (attack + (hp > 0 ? t('ui.hero.artHp', { n: Math.round(hp * 100) }) : '')).trim();
}

function treasureCards(city: City, { art, leg }: Hero): string[] {
  // An id that the table doesn't know is treated like no treasure at all.
  const ancient = art === undefined ? undefined : ARTIFACT_BY_ID[art];
  const legend = leg === undefined ? undefined : LEGEND_BY_ID[leg];
  const label = t('ui.hero.artifact');
  return [
    ancient
      ? card({ cls: 't', color: GOLD, label, icon: ancient.icon, name: ancient.name, lines: [treasureBonus(ancient)] })
      : isRealm(city)
        ? card({ cls: 't lk', color: PLAIN, label, icon: '💠', name: '—', lines: [t('ui.hero.artNone')] })
        : '',
    legend
      ? card({
          cls: 't',
          color: '#ff9a4a',
          label: t('ui.hero.legend'),
          icon: legend.icon,
          name: legend.name,
          lines: [treasureBonus(legend)],
        })
      : '',
  ];
}

/** A hired sword at his side, or the place for one. */
function mercCard(city: City, hero: Hero): string {
  const { merc } = hero;
  const row = (cls: string, icon: string, label: string, rest: string): string =>
    `<div class="hqm ${cls}"><i>${icon}</i><b>${t(label)}</b>${rest}</div>`;
  // Someone who is fit to shield the hero is shown whatever the city is; the conditions further
  // down concern just the empty place.
  if (merc && mercCanShield(city, hero)) {
    // The divisor is at least 1, so a `max` of 0 can't divide by zero, and the clamp keeps the bar
    // between empty and full: 30 of 120 gives 0.25, a bar of 25.
    const share = clamp(merc.hp / Math.max(1, merc.max), 0, 1);
    const life = { hp: fmtNum(merc.hp), max: fmtNum(merc.max), time: fmtClock(merc.end - city.time) };
    const title = t(merc.d ? 'uzay.ui.droneVal' : 'ui.hero.mercVal', life);
    const rest = `${barHtml(share * 100)}<span title="${title}">${life.hp} / ${life.max} · ⏳ ${life.time}</span>`;
    return merc.d ? row('d', '🛸', 'uzay.ui.drone', rest) : row('', '🪖', 'ui.hero.merc', rest);
  }
  if (!isRealm(city) || buildingLevel(city, 'merc') === 0) return '';
  const none = `<span class="muted">${t('ui.hero.mercNone')}</span>`;
  // The empty place shows what the city would supply now: a drone once that technology is there, a
  // mercenary before.
  return hasSpaceTech(city, 'drone')
    ? row('d off', '🛸', 'uzay.ui.drone', none)
    : row('off', '🪖', 'ui.hero.merc', none);
}

/** Attack, defence and health in percent, only those that there are. */
export function bonusLine(icon: string, title: string, atk: number, def: number, hp: number): string {
  const part = (key: string, share: number) => {
    // Rounding comes before the test, so a share of 0.004 becomes 0 and is left out instead of
    // being shown as 0%.
    const n = Math.round(share * 100);
    return n > 0 ? t(key, { n }) : '';
  };
  const parts = [part('ui.hero.statAtk', atk), part('ui.hero.statDef', def), part('ui.hero.statHp', hp)];
  const text = parts.filter(Boolean).join(' · ');
  // With no parts left the result is '', not an empty box.
  return text && `<div class="hwb-line good" title="${title}">${icon} ${text}</div>`;
}

function itemsBlock(city: City, hero: Hero, weaponNext: string, armorNext: string): string {
  const { weapon, armor, plus = 0, cls } = hero;
  const cards = [
    card({
      cls: 'w',
      color: TIER_COLORS[weapon] ?? PLAIN,
      label: t('ui.hero.weapon'),
      icon: WEAPON_ICONS[CLASS_BY_ID[cls]?.weapon ?? ''] ?? '⚔️',
      name: TIER_NAMES[weapon] ?? '',
      badge: plus > 0 ? `+${plus}` : '',
      mul: `×${fmtDecimal(WEAPON_TIER_MUL[weapon] ?? 1)}`,
      lines: [weaponNext, ...enhancement(city, hero)],
    }),
    card({
      color: TIER_COLORS[armor] ?? PLAIN,
      label: t('ui.hero.armor'),
      icon: '🛡️',
      name: TIER_NAMES[armor] ?? '',
      mul: `×${fmtDecimal(ARMOR_TIER_MUL[armor] ?? 1)}`,
      lines: [armorNext],
    }),
    ...treasureCards(city, hero),
    runeCard(city, hero),
  ];
  // The factors include the hero's own 1, which has to come off: a factor of 1.35 is a bonus of
  // 0.35, shown as 35. Gear passes 0 for defence, so that part is left out.
  const sum = bonusLine('🧿', t('ui.hero.statTitle'), itemAtkMul(hero) - 1, 0, itemHpMul(hero) - 1);
  return `${cxHead(t('ui.hero.gearTitle'))}<div class="hqg">${cards.join('')}</div>${mercCard(city, hero)}${sum}`;
}

// Skills

function chip(state: string, title: string, icon: string, name: string): string {
  // The title stands inside an attribute, so a quotation mark in a description would end it early
  // without the escaping. A chip without a name is just its icon.
  return `<span class="hqt ${state}" title="${esc(title)}"><i>${icon}</i>${name && `<em>${name}</em>`}</span>`;
}

const iconsOf = (ids: readonly string[]): string => ids.map((id) => SKILL_BY_ID[id]?.icon ?? '').join('/');

function skillChip(skill: Skill, state: string, key: string): string {
  const { name, desc, icon, w } = skill;
  // The cooldown is rounded to tenths first, so 7.46 goes on as 7.5.
  const title = t(key, { name, desc, cd: fmtDecimal(Math.round(skillCooldown(skill) * 10) / 10) });
  return chip(state, title + (w ? t('ui.hero.skillWind', { w }) : ''), icon, name);
}

/** The skill that he can buy next, and the places that wait for a better school. */
function openSlots(city: City, cls: string, learned: number): string[] {
  const school = buildingLevel(city, 'school');
  // A class without a kit has 0 slots and gets no chips here.
  const slots = Math.min(SKILLS_MAX, CLASS_KIT[cls]?.length ?? 0);
  const chips: string[] = [];
  // With 2 skills learned, 5 slots and a school of level 3, slot 2 shows its price and slots 3 and
  // 4 are locked. With a school of level 2, slot 2 says instead that it needs level 3.
  for (let slot = learned; slot < slots; slot++) {
    const icon = iconsOf(skillChoices(cls, slot));
    const n = slot + 1;
    const need = t('ui.hero.needSchool', { icon, n });
    // Skills are bought in order, so every slot after the next one is locked, however good the
    // school is.
    if (slot > learned) chips.push(chip('lk', need, '🔒', ''));
    else if (school > learned) {
      const price = fmtNum((SKILL_PRICES[slot] ?? 0) * city.priceMul);
      chips.push(chip('nx', t('ui.hero.nextSkill', { icon, n: price }), icon, `💰 ${price}`));
    } else chips.push(chip('nx', need, icon, t('ui.hero.skNeed', { n })));
  }
  return chips;
}

function comboChip({ a, b, name, desc, icon, cd }: Combo, cooling: boolean): string {
  // A class that isn't in the table is shown by its id.
  const names = (classes: readonly string[]): string => classes.map((id) => CLASS_BY_ID[id]?.name ?? id).join(' / ');
  const title = t('ui.hero.comboTitle', { pair: `${names(a)} + ${names(b)}`, desc, cd });
  return chip(cooling ? 'cb cd' : 'cb', `${name}. ${title}`, icon, name);
}

function skillsBlock(city: City, hero: Hero): string {
  const { cls, sk = [], skT = [], an, anT = 0, cbT = 0 } = hero;
  const realm = isRealm(city);
  // Outside the realm the block appears only for a hero who already has a skill, be it a learned
  // one or `an`.
  if (!realm && sk.length === 0 && !an) return '';
  // `skT` runs parallel to `sk`: the same index gives the time until which that skill rests. An
  // unknown skill id yields no chip, but its slot still counts as learned below.
  const chips = sk.flatMap((id, slot) => {
    const skill = SKILL_BY_ID[id];
    return skill ? skillChip(skill, (skT[slot] ?? 0) > city.time ? 'cd' : '', 'ui.hero.skillTitle') : [];
  });
  if (realm || sk.length > 0) chips.push(...openSlots(city, cls, sk.length));
  // A hero without learned skills has his combos drawn as resting, since `cbT` alone would make
  // them look ready.
  const resting = sk.length === 0 || cbT > city.time;
  chips.push(...combosOfClass(cls).map((combo) => comboChip(combo, resting)));
  const ancient = an === undefined ? undefined : SKILL_BY_ID[an];
  if (ancient) chips.push(skillChip(ancient, anT > city.time ? 'kd cd' : 'kd', 'ui.hero.kadimTitle'));
  if (chips.length === 0) return '';
  // Only rows of five or six chips get a size class of their own, "n5" or "n6"; other counts use
  // the plain layout.
  const size = chips.length === 5 || chips.length === 6 ? ` n${chips.length}` : '';
  return `${cxHead(t('ui.hero.skills'), `${sk.length} / ${SKILLS_MAX}`)}<div class="hqk${size}">${chips.join('')}</div>`;
}

/** Gear, then skills; the two texts say what the next weapon and armour would take. */
export const heroGear = (city: City, hero: Hero, weaponNext: string, armorNext: string): string =>
  itemsBlock(city, hero, weaponNext, armorNext) + skillsBlock(city, hero);
