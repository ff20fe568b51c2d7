/*
 * Builds the HTML for the details of special town buildings, from the school and the smithies to
 * the halls of war and the motel. Each exported builder reads the city in `s`, usually with the
 * building's level, turns counts, prices and timers into text, and returns the strings grouped in
 * a `BuildingExtra`. The builders assign nothing to the city: a button just carries an action name
 * and its argument. Prices, odds and limits come from the shared core tables, and running effects
 * are judged by comparing their time stamps with `s.time`.
 */
import { hasSpaceTech } from '../../core/formulas/cityrules';
import { fmtNum, fmtPct, t } from '../../core/i18n';
import { sum } from '../../core/math';
import {
  FINE_TIER,
  FORGE_EASY,
  FORGE_TIER_STEPS,
  forgeMats,
  type GearKind,
  MAT_SUBSTITUTE,
  MATERIAL_BY_ID,
  PARAGON_TIER,
} from '../../core/tables/materials';
import { SKILL_PRICES, SKILLS_MAX, skillPow, skillSlots } from '../../core/tables/skills';
import {
  ARMOR_TIER_MUL,
  ARMOR_TIER_PRICE,
  bastionTheftGuard,
  DRONE_HIT_MUL,
  DRONE_HP_MUL,
  FLEET_HELP_MUL,
  GUARD_ASSAULT_HELP,
  GUARD_HIRE_TIME,
  guardCount,
  guardHireCost,
  guestCap,
  helpRange,
  PARAGON_ARMOR_LEVEL,
  PARAGON_MATS,
  PLUS_SAFE,
  paragonDiscount,
  plusCap,
  plusChance,
  plusPrice,
  rivalWeakness,
  statPointCap,
  TIER_NAMES,
  WEAPON_TIER_MUL,
  WEAPON_TIER_PRICE,
} from '../../core/tables/tuning';
import { fmtClock } from '../../core/timefmt';
import type { City } from '../../core/types/city';
import { guardsActive } from '../../game/defence/guardinfo';
import { lordPower, RIVAL_LORDS } from '../../game/defence/lords';
import { FIRST_SIEGE, GRUDGE_MAX, SIEGE_HEROES } from '../../game/defence/sieges';
import { mercCanShield } from '../../game/hunt/monstertick';
import { assaultOpen, missionTitle } from '../../game/missions/missions';
import { guardHireBlock, guestsPay } from '../../game/town/guests';
import { fmtDecimal, matsText, statChip, tierIcon } from '../kit/kit';
import type { Ui } from '../ui';
import type { BuildingExtra } from './extra';
import { button, muted, pair, present, wide } from './parts';

/** The New Realm's own buildings: schools, smithies and halls of war. */

const share = (part: number, all: number): string => `${part} / ${all}`;

// Schooling

const SKILL_COUNTS = Array.from({ length: SKILLS_MAX + 1 }, (_, n) => n);

export function schoolExtra({ s }: Ui, level: number): BuildingExtra {
  const heroes = present(s);
  // The position in this list is the number of skills known, from 0 to SKILLS_MAX, and a hero
  // without `sk` counts as 0. Heroes with 0, 1 and 1 skills give 1 · 2 and then zeros, in the same
  // order as the header list built from SKILL_COUNTS.
  const learned = SKILL_COUNTS.map((n) => heroes.filter(({ sk }) => (sk?.length ?? 0) === n).length);
  const fees = SKILL_PRICES.map((price, i) => `${i + 1}. ${fmtNum(price * s.priceMul)}`);
  const slots = t('ui.bx.slotsVal', { n: skillSlots(level), max: SKILLS_MAX, pow: fmtDecimal(skillPow(level)) });
  return {
    c:
      statChip('🎯', t('ui.bx.slots'), slots) +
      statChip('👥', t('ui.bx.skillHeroes', { list: SKILL_COUNTS.join(' · ') }), learned.join(' · ')),
    r: wide(`${t('ui.bx.fees', { list: fees.join(' · ') })}<br>${t('ui.bx.feesOwn')}`, 'muted sdx'),
  };
}

/** The Strength Hall and the Endurance Track, by the field that holds their points. */
export function trainingExtra(field: 'fs' | 'fe') {
  // The field is fixed when the builder is created, while level and plot arrive with each call, so
  // one factory serves both buildings.
  return ({ s }: Ui, level: number, plot: number): BuildingExtra => {
    const heroes = present(s);
    const cap = statPointCap(level);
    const points = heroes.map((hero) => hero[field] ?? 0);
    // Multiplying by ten before rounding and dividing afterwards keeps one decimal: 3, 4 and 4
    // points give 110 / 3, which rounds to 37 and shows 3.7. With no heroes the division would be
    // 0 / 0, hence the fixed 0.
    const mean = heroes.length > 0 ? Math.round((10 * sum(points)) / heroes.length) / 10 : 0;
    const full = points.filter((own) => own >= cap).length;
    // The plot must match as well, because a busy hero with a buying goal may be at another
    // building. Testing `goal.k` first means the plot is compared for buying goals alone.
    const here = heroes.filter(({ state, goal }) => state === 'busy' && goal.k === 'buy' && goal.plot === plot).length;
    return {
      c:
        statChip('📊', t('ui.bx.gymAvg'), `${fmtDecimal(mean)} / ${cap}`) +
        statChip('✅', t('ui.bx.gymFull'), share(full, heroes.length)) +
        statChip('🏋️', t('ui.bx.gymHere'), here),
    };
  };
}

// Smithies

export function workshopExtra({ s }: Ui): BuildingExtra {
  // Everything above FINE_TIER counts, the paragon tier included. The chip sets weapon owners
  // beside armor owners, so its two numbers are separate counts and not a part of a whole.
  const mythic = (kind: GearKind): number => s.heroes.filter((hero) => hero[kind] > FINE_TIER).length;
  const tiers = FORGE_TIER_STEPS.map((_, i) => {
    // Forge steps start right after FINE_TIER: index 0 is FINE_TIER + 1. `nextGear` in the hero
    // sheet turns the same offset round to find the step for a tier, so both must change together.
    const tier = FINE_TIER + 1 + i;
    const mats = (['weapon', 'armor'] as const).map((kind) => matsText(forgeMats(s, tier, kind)));
    return `${tierIcon(tier)} ${mats.join(' / ')}`;
  });
  const { mat, pay, n } = MAT_SUBSTITUTE;
  const swap = { to: MATERIAL_BY_ID[mat]?.icon, from: MATERIAL_BY_ID[pay]?.icon, n };
  return {
    c: statChip('✨', t('ui.bx.mythic'), share(mythic('weapon'), mythic('armor'))),
    r:
      pair(t('ui.bx.stock'), matsText(s.mats ?? {}) || '—') +
      wide(`${t('ui.bx.tierMats')} ${tiers.join(' · ')}`) +
      wide(t('ui.bx.forgeEasy', FORGE_EASY), 'muted sdx') +
      wide(t('ui.bx.matSub', swap)),
  };
}

export function anvilExtra({ s }: Ui, level: number): BuildingExtra {
  const steps = present(s).map(({ plus = 0 }) => plus);
  // A step is the enhancement the item already has, so `price(0)` is what going from +0 to +1
  // costs.
  const price = (step: number): string => fmtNum(plusPrice(step) * s.priceMul);
  // Steps 0, 1 and 2 lead to +1, +2 and +3, which the row below spells out as fixed text. The odds
  // list starts at PLUS_SAFE instead, so the two meet without a gap or overlap only while
  // PLUS_SAFE is 3.
  const safe = [0, 1, 2].map(price).join(' / ');
  const top = plusCap(level);
  const odds: string[] = [];
  // The cap itself is excluded because each line names the step after the current one. Starting at
  // 3 with a cap of 5, the loop visits 3 and 4 and prints +4 and +5. A cap no higher than
  // PLUS_SAFE leaves the list empty, and the folded row is then dropped.
  for (let step = PLUS_SAFE; step < top; step++) {
    odds.push(`+${step + 1} ${fmtPct(Math.round(plusChance(step) * 100))} · 💰${price(step)}`);
  }
  // The leading 0 matters when no hero is present: Math.max without arguments would give
  // -Infinity.
  const label = `${t('ui.bx.plusHeroes')} · ${t('ui.bx.plusTop', { n: Math.max(0, ...steps) })}`;
  const enhanced = steps.filter((step) => step > 0).length;
  return {
    c: statChip('🔥', label, `${share(enhanced, steps.length)} · +${Math.max(0, ...steps)}`),
    r:
      pair(t('ui.bx.plusSafe'), `+1…+3 · 💰${safe}`) +
      (odds.length > 0 ? pair(t('ui.bx.plusOdds'), odds.join('<br>'), { folded: true }) : ''),
  };
}

export function epicExtra({ s }: Ui, level: number): BuildingExtra {
  const owners = (kind: GearKind): number => s.heroes.filter((hero) => hero[kind] === PARAGON_TIER).length;
  // The discount is multiplied in, so it is the share still to be paid, not the share taken off. A
  // tier without an entry in the price table falls back to 0 gold.
  const price = (gold = 0): string => fmtNum(gold * paragonDiscount(level) * s.priceMul);
  // Below PARAGON_ARMOR_LEVEL the armor price gives way to the level that is needed, while the
  // weapon price is shown at every level.
  const armor =
    level >= PARAGON_ARMOR_LEVEL
      ? `🛡️ ${price(ARMOR_TIER_PRICE[PARAGON_TIER])}`
      : t('ui.bx.epicArmor', { n: PARAGON_ARMOR_LEVEL });
  const mats = `⚔️ ${matsText(PARAGON_MATS.weapon)} · 🛡️ ${matsText(PARAGON_MATS.armor)}`;
  const muls = `×${WEAPON_TIER_MUL[PARAGON_TIER]} / ×${ARMOR_TIER_MUL[PARAGON_TIER]}`;
  return {
    c:
      statChip(tierIcon(PARAGON_TIER), t('ui.bx.epicOwners'), share(owners('weapon'), owners('armor'))) +
      statChip('💪', t('ui.bx.epicMul'), muls),
    r:
      pair(t('ui.bx.epicPrice'), `⚔️ ${price(WEAPON_TIER_PRICE[PARAGON_TIER])} · ${armor}`) +
      pair(t('ui.bx.epicMats', { tier: TIER_NAMES[7] ?? '' }), mats),
  };
}

// War

function lordRow({ s, watching }: Ui, index: number, shut: boolean): string {
  // An index outside the table falls back to the first lord, so the row always has a name and a
  // color.
  const { name, color } = RIVAL_LORDS[index] ?? RIVAL_LORDS[0];
  // A city may have no record for this lord yet; he then counts as having no grudge, no raids and
  // a `heal` of 0.
  const { grudge = 0, raided = 0, heal = 0 } = s.lords?.[index] ?? {};
  const weak = Math.round(rivalWeakness(heal, s.time) * 100);
  const power = `⚡ ${fmtPct(Math.round(lordPower(s, index) * 100))}`;
  const weaker = weak > 0 ? ` <small class="good">-${fmtPct(weak)}</small>` : '';
  const past = raided > 0 ? ` · ${t('ui.bx.raided', { n: raided })}` : '';
  const notes = muted(t('ui.bx.grudge', { n: grudge, max: GRUDGE_MAX }) + past);
  // Only the owner of the city gets the button. When an assault can't be declared it stays visible
  // but disabled.
  const declare = watching === null ? button('assault', index, t('ui.bx.declare'), { cls: 'sm gold', dis: shut }) : '';
  return `<div class="lordrow"><span><b style="color:${color}">🏰 ${name}</b> ${power}${weaker}<br>${notes}</span>${declare}</div>`;
}

export function warhallExtra(ui: Ui): BuildingExtra {
  const { s } = ui;
  const mission = s.missions.list.find(({ kind }) => kind === 'assault');
  // Rounding up keeps the assault closed through the last fraction of a second: 0.2 left counts as
  // 1. Once the stamp has passed, the result is zero or negative and no longer blocks.
  const wait = Math.ceil((s.assaultReady ?? 0) - s.time);
  // One answer serves all lords: a listed assault, a running wait or a closed `assaultOpen`
  // disables every row.
  const shut = mission !== undefined || wait > 0 || !assaultOpen(s);
  // The hint is the default and is replaced by the mission first, or else by the countdown. If
  // only `assaultOpen` says no, the hint stays under the disabled buttons.
  let note = wide(t('ui.bx.assaultHint'), 'muted sdx');
  if (mission)
    note = wide(t(mission.out ? 'ui.bx.assaultOn' : 'ui.bx.assaultWaits', { title: missionTitle(mission) }), 'muted');
  else if (wait > 0) note = wide(t('ui.bx.assaultCd', { time: fmtClock(wait) }), 'muted');
  return { r: RIVAL_LORDS.map((_, i) => lordRow(ui, i, shut)).join('') + note };
}

export function bastionExtra({ s }: Ui, level: number): BuildingExtra {
  const { active = false, lord = 0, timer = FIRST_SIEGE, won = 0, lost = 0 } = s.siege ?? {};
  // The countdown is shown only from SIEGE_HEROES heroes upwards; a smaller city sees a dash. An
  // active siege overrides both with the name of its lord.
  const calm = s.heroes.length >= SIEGE_HEROES ? fmtClock(timer) : '—';
  const siege = active ? t('ui.bx.siegeOn', { lord: RIVAL_LORDS[lord]?.name ?? '' }) : calm;
  const kept = fmtPct(Math.round(bastionTheftGuard(level) * 100));
  return {
    c:
      statChip('⚔️', t('ui.bx.siege'), siege, active ? 'bad' : '') +
      statChip('🏆', t('ui.bx.siegeRecord'), t('ui.bx.siegeWL', { won, lost })) +
      statChip('🛡️', t('ui.bx.keep'), kept, 'good'),
  };
}

export function beaconExtra({ s }: Ui, level: number): BuildingExtra {
  // `help` is a time stamp, so a call counts until the city clock reaches it. Zones without one
  // default to 0.
  const calls = s.zones.filter(({ help = 0 }) => help > s.time).length;
  return {
    c:
      statChip('📯', t('ui.bx.calls'), calls || '—', calls > 0 ? 'bad' : '') +
      statChip('📡', t('ui.bx.reach'), t('ui.bx.steps', { n: helpRange(level) })),
  };
}

function companyChip({ guard, time }: City, active: boolean, drones: boolean): string {
  // A running company is drawn by its own `d` flag and not by the city's technology, so guards
  // without it keep the shield even where drones are known. With no company active, the technology
  // decides which kind is named.
  const fleet = active ? Boolean(guard?.d) : drones;
  const facts = { n: guard?.n ?? 0, time: fmtClock((guard?.end ?? 0) - time), kills: guard?.kills ?? 0 };
  const value = active ? t(fleet ? 'uzay.ui.fleetOn' : 'ui.bx.guardOn', facts) : '—';
  return statChip(fleet ? '🛸' : '🛡️', t(fleet ? 'uzay.ui.fleet' : 'ui.bx.guard'), value, active ? 'good' : '');
}

export function mercExtra({ s, watching }: Ui, level: number): BuildingExtra {
  const drones = hasSpaceTech(s, 'drone');
  const heroes = present(s);
  // Once drones are known, a shielding companion without the `d` flag no longer counts here.
  const hired = heroes.filter((hero) => mercCanShield(s, hero) && (!drones || hero.merc?.d)).length;
  const n = guardCount(level);
  // The help grows with the number of guards and is a fraction, shown as a percentage below: 4
  // guards at 0.05 each would give 0.2, or 20%.
  const help = GUARD_ASSAULT_HELP * n * (drones ? FLEET_HELP_MUL : 1);
  const drone = { atk: fmtDecimal(DRONE_HIT_MUL), hp: fmtDecimal(DRONE_HP_MUL) };
  const offer = { n, min: GUARD_HIRE_TIME / 60, cost: fmtNum(guardHireCost(level)) };
  // Undefined means hiring is allowed. Anything else both disables the button and becomes its
  // tooltip, so the player sees the reason.
  const block = guardHireBlock(s);
  // The button is built in any case, but it reaches the result only when the owner is looking.
  const hire = button('hireGuard', '', t(drones ? 'uzay.ui.fleetHire' : 'ui.bx.guardHire', offer), {
    cls: 'gold sm',
    title: block,
    dis: block !== undefined,
  });
  return {
    c:
      statChip(
        drones ? '🛸' : '🪖',
        t(drones ? 'uzay.ui.droneHeroes' : 'ui.bx.mercHeroes'),
        share(hired, heroes.length),
      ) + companyChip(s, guardsActive(s), drones),
    r:
      wide(`${t('ui.bx.guardFor')} ${t('ui.bx.guardHint', { pct: Math.round(help * 100) })}`, 'muted sdx') +
      (drones ? wide(t('uzay.ui.droneHint', drone), 'muted sdx') : ''),
    a: watching === null ? hire : '',
  };
}

// Guests

export function motelExtra({ s }: Ui, level: number): BuildingExtra {
  // A city without guest records shows an empty list and zero totals.
  const { list = [], total = 0, spent = 0 } = s.guests ?? {};
  const spend = t('ui.bx.guestSpend', { n: fmtNum(guestsPay(s)) });
  return {
    c:
      statChip('🐪', `${t('ui.bx.guests')} · ${spend}`, share(list.length, guestCap(level))) +
      statChip('📥', t('ui.bx.guestTotal'), `${fmtNum(total)} · <span class="goldc price">💰${fmtNum(spent)}</span>`),
    r: (s.wall?.shut ? wide(t('wall.shut.1'), 'warn') : '') + wide(t('ui.bx.guestHint'), 'muted sdx'),
  };
}
