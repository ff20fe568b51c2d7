import { esc } from '../../core/esc';
import { frontier, housingCap, warpFee } from '../../core/formulas/cityrules';
import { altered, rootOf } from '../../core/formulas/formulas';
import { embattled } from '../../core/formulas/wall';
import { fmtNum, fmtPct, t } from '../../core/i18n';
import { percent } from '../../core/math';
import { isRealm } from '../../core/state/city';
import { BUILDING_IDS, buildingCost, buildingName, REALM_ONLY_BUILDINGS } from '../../core/tables/buildings';
import { depthsFindMul } from '../../core/tables/depths';
import { buffActive, GOOD_BY_ID, TOME_SOFTCAP } from '../../core/tables/goods';
import { moonWindow } from '../../core/tables/moon';
import { SKILL_PRICES } from '../../core/tables/skills';
import {
  HOME_ONLY_BUILDINGS,
  isTowerType,
  lootSaleRate,
  partySizeBase,
  REALM_FOUND_COST,
  reviveDelay,
} from '../../core/tables/tuning';
import { PROJECTS, projectCost } from '../../core/tables/wonders';
import { cityZones } from '../../core/tables/zones';
import { durationText } from '../../core/timefmt';
import type { City, Plot } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';
import { musterOn } from '../../game/defence/muster';
import { seesRaids } from '../../game/defence/raidside';
import { rewardAhead } from '../../game/goals/citygoals';
import { questGold } from '../../game/goals/claims';
import { dailyQuestProgress } from '../../game/goals/quests';
import { rewardCity } from '../../game/goals/rewards';
import { lastScout, tomeBrings } from '../../game/heroes/scouts';
import { bossOf } from '../../game/hunt/bossdare';
import { isPlayerOrder } from '../../game/orders/commands';
import { awayCap, innLevel } from '../../game/step/away';
import { serverTime } from '../../game/step/clock';
import { bountyStep, plotBuildBlock } from '../../game/town/build';
import { goodCount } from '../../game/town/goods';
import { type Edict, edictReady, FESTIVAL, TOWN_CRIER } from '../../game/town/lord';
import { newAgeReq, SPACE_CENTER_LEVEL } from '../../game/town/newage';
import { bankEarns } from '../../game/town/purse';
import { ageFlag } from '../../net/flags';
import { firstName, fmtDecimal } from '../kit/kit';
import type { Way } from './goalway';
import { DEAR_PRICES, DEAR_TAX, ESSENTIALS, iconOf, stands } from './look';

/** Things that a lord can do now, each with the way to the button that does it. */

/** The button at the end of a way, which is ringed there. */
type StepMark =
  '' | 'build' | 'upgrade' | 'unlock' | 'bounty' | 'lair' | 'wall' | 'crier' | 'festival' | 'warp' | 'warpAll' | 'room';

export interface Step {
  /** What it does, and to what: `raise:0` raises the building on plot 0. `orderOf` in tools/play has to know each kind. */
  readonly key: string;
  /** What the gold button says. */
  readonly label: string;
  /** Why he should; empty where that goes without saying, as for most that a goal asks for. */
  readonly why: string;
  readonly way: Way;
  readonly mark: StepMark;
  readonly cost: number;
  /** By how many percent it brings a fight nearer that all wait for. */
  readonly gain?: number;
  /** To what, when that isn't the fight that all wait for; or what it adds, in words. */
  readonly adds?: string;
  /** For whoever asks why it stands there: the row of the agenda that offers it, and the thought of the advisor. */
  readonly from?: string;
}

export const stepTo = (
  key: string,
  label: string,
  act: string,
  v: string | number = '',
  { why = '', mark = '', cost = 0 }: Partial<Step> = {},
): Step => ({ key, label, why, mark, cost, way: { act, v: String(v) } });

/** To be done for its own sake, once a day. */
export const isPastime = ({ key }: Step): boolean => key.startsWith('pastime:');

/** Nothing comes of it but that he has seen it; the turtle doesn't stay for long. */
export const isIdle = (step: Step): boolean =>
  isPastime(step) || (['watch', 'look'].includes(step.key) && step.way.act !== 'focusTurtle');

/** To look on, into something new, or at who hunts where, is no task: it can wait. */
export const isPleasure = (step: Step): boolean =>
  isIdle(step) ||
  step.way.act === 'newRoom' ||
  ['giant', 'match', 'wear'].includes(step.key) ||
  step.key.startsWith('left:');

/** In percent: less than that would read as nothing. */
export const LEAST_SHOWN = 0.1;

/** Rounded down, but for what is worth less than one percent. */
export const shownGain = (gain: number): string =>
  fmtPct(gain < 1 ? fmtDecimal(Math.floor(10 * gain) / 10) : Math.floor(gain));
const gainOf = ({ gain = 0 }: Step): string => (gain > 0 ? `+${shownGain(gain)}` : '');

/** Together they are one figure. */
const brought = (step: Step): string => [gainOf(step), step.adds].filter(Boolean).join(' ');

export function withGain(step: Step): string {
  const adds = brought(step);
  return adds ? `${step.label} (${adds})` : step.label;
}

/** Its press pays; any other leads to the button that does, and has no price on it. */
export const pays = ({ way }: Step): boolean => isPlayerOrder(way.act);

/** What is said beside the button: why, and the price that waits at the end of the way, unless it stands there already. */
export function reason(step: Step): string {
  const gold = fmtNum(step.cost);
  if (step.cost === 0 || pays(step) || step.why.includes(gold)) return step.why;
  return `${step.why} <span class="price">${t('rira.now.cost', { gold })}</span>`.trim();
}

/** With its price, and what it brings nearer, or adds: on a narrow button that has its own line. */
export function priced(step: Step): string {
  const { label, cost, gain = 0, adds } = step;
  const price = cost > 0 && pays(step) && `💰${fmtNum(cost)}`;
  const all = brought(step);
  // Right behind the label it would read as part of it: "to 8 18 h a night".
  const parts = !price ? [all && `(${all})`] : gain > 0 ? [`${price} · ${all}`] : [adds ? `${price} ·` : price, adds];
  const tags = parts.filter(Boolean).map((tag) => `<span class="whole">${tag}</span>`);
  return tags.length > 0 ? `<span>${label} ${tags.join(' ')}</span>` : label;
}

/** Why nobody would go to a land under the Crimson Moon. It shines for weeks, and a switch lets all of them go. */
export function moonText(city: City, zone: string): string {
  const now = serverTime(city);
  const about = now !== undefined && { time: durationText(moonWindow(now).to - now), tab: t('ui.msub.zones') };
  return [t('rira.now.moon', { zone }), about && t('rira.now.moonSets', about)].filter(Boolean).join(' · ');
}

/** What an ordinary plot of the city takes. */
export function ordinaryKinds(city: City): string[] {
  const elsewhere: readonly string[] = isRealm(city) ? ['arena', ...HOME_ONLY_BUILDINGS] : REALM_ONLY_BUILDINGS;
  return BUILDING_IDS.filter((kind) => kind !== 'commons' && !isTowerType(kind) && !elsewhere.includes(kind));
}

/** Where a watchtower sees raids, the best first: once the next boss has fallen they come from his land, and those of now still count. */
function towerSites(city: City): ((plot: number) => boolean)[] {
  const next = frontier(city) + 1;
  const then = {
    ...city,
    zones: city.zones.map((zone, i) => (i === next ? { ...zone, unlocked: true, bossKills: 1 } : zone)),
  };
  const now = (plot: number): boolean => seesRaids(city, plot);
  return [(plot) => now(plot) && seesRaids(then, plot), now];
}

/** Where it could be built now, -1 for nowhere. */
export function spotFor(city: City, kind: string, fits: (plot: number) => boolean = () => true): number {
  const free = ({ type }: Plot, i: number): boolean => i > 0 && !type && fits(i) && !plotBuildBlock(city, i, kind);
  const sites = kind === 'tower' ? towerSites(city) : [];
  const best = sites.map((sees) => city.plots.findIndex((site, i) => sees(i) && free(site, i))).find((i) => i >= 0);
  // Another one that sees no raids would be of no use.
  return best ?? (kind === 'tower' && stands(city, kind) ? -1 : city.plots.findIndex(free));
}

/** The measure of a fight doesn't count skills: their lord reads who would have one at once. */
function firstSkills({ heroes, priceMul }: City): string {
  const fee = SKILL_PRICES[0] * priceMul;
  const n = heroes.filter(({ state, gold, sk }) => state !== 'gone' && !sk?.length && gold >= fee).length;
  return n > 0 ? t('rira.now.skills', { n }) : t('rira.now.skillFee', { gold: fmtNum(fee) });
}

export const prizeOf = (gold: number): string => (gold > 0 ? t('rira.now.prize', { gold: fmtNum(gold) }) : '');
/** The gold of a goal of the New Realm that is reached by it. */
export const goalPrize = (city: City, goal: string): string => prizeOf(rewardAhead(city, goal));

export function adding(step: Step, ...all: readonly (string | false)[]): Step {
  const adds = all.filter(Boolean).join(' · ');
  return adds ? { ...step, adds } : step;
}

/** What the Space Center is for, until a New Age may begin. */
const towardAge = (city: City): string =>
  ageFlag() && !newAgeReq(rootOf(city)).ok ? t('rira.now.ageNeeds', { n: SPACE_CENTER_LEVEL }) : '';

/** What heroes miss as long as a city lacks one of its first shops. */
function missed(city: City, kind: string): string {
  if (!ESSENTIALS.some((one) => one === kind)) return '';
  const why = t(`game.advisor.why.${kind}`, { pct: percent(lootSaleRate(0)), sec: reviveDelay(0) });
  return t('game.advisor.missing', { name: buildingName(kind, isRealm(city)), why, cost: buildingCost(kind, 1) });
}

export function buildHere(city: City, plot: number, kind: string): Step {
  const label = `${iconOf(kind)} ${t('rira.do.build', { name: buildingName(kind, isRealm(city)) })}`;
  const step = stepTo(`build:${kind}`, label, 'advShow', `${plot}:${kind}`, {
    why: missed(city, kind),
    mark: 'build',
    cost: buildingCost(kind, 1),
  });
  const what: Readonly<Record<string, () => string>> = {
    school: () => firstSkills(city),
    lookout: () => t('rira.now.bosses'),
    spacetech: () => towardAge(city),
  };
  return adding(step, what[kind]?.() ?? '', goalPrize(city, kind));
}

/** What the next level brings where no fight shows it. */
function yields(city: City, plot: number): string {
  const { type, level = 0 } = city.plots[plot] ?? {};
  if (type === 'mining') {
    return t('rira.now.finds', { n: fmtPct(percent(depthsFindMul(level + 1) / depthsFindMul(level) - 1)) });
  }
  if (type === 'lodge' && partySizeBase(level + 1) > partySizeBase(level)) {
    return t('party.bld.effect', { n: partySizeBase(level + 1) });
  }
  if (type === 'lookout') return t('rira.now.bosses');
  if (type === 'spacetech') return towardAge(city);
  if (type === 'inn' && level >= innLevel(rootOf(city)))
    return t('rira.now.innHours', { cap: durationText(1000 * awayCap(rootOf(city), level + 1)) });
  if (type !== 'bank') return '';
  const plots = city.plots.map((site, i) => (i === plot ? { ...site, level: level + 1 } : site));
  const gold = Math.round(bankEarns(altered(city, { plots })) - bankEarns(city));
  return gold > 0 ? t('rira.now.interest', { gold: fmtNum(gold) }) : '';
}

export function raise(city: City, plot: number, why = ''): Step {
  const { type, level = 0 } = city.plots[plot] ?? {};
  const kind = type ?? '';
  const lv = level + 1;
  const label =
    plot === 0 ? t('rira.do.hall', { lv }) : t('rira.now.raise', { name: buildingName(kind, isRealm(city)), lv });
  const cost = buildingCost(kind, lv);
  const step = stepTo(`raise:${plot}`, `${iconOf(kind)} ${label}`, 'focusPlot', plot, { why, mark: 'upgrade', cost });
  return adding(step, yields(city, plot), plot === 0 && goalPrize(city, `hall${lv}`));
}

export function explore(city: City, z: number): Step {
  const { icon = '🧭', name = '', unlockCost = 0 } = cityZones(city)[z] ?? {};
  const label = `${icon} ${t('rira.now.explore', { zone: name })}`;
  const step = stepTo(`zone:${z}`, label, 'focusZone', z, { mark: 'unlock', cost: unlockCost });
  return adding(step, goalPrize(city, `zone${z + 1}`));
}

/** By what a step is known that its lord passes over: in his other city he may want the same, and whoever would cross changes by the hour. */
export function passedKey(city: City, { key }: Step): string {
  const what = key.startsWith('warp:') ? 'warp' : key;
  return isRealm(city) ? `realm ${what}` : what;
}

/** The project whose next stage is the cheapest. */
export function nextProject({ projects }: City) {
  const stages = PROJECTS.map((project) => {
    const done = projects[project.id] ?? 0;
    return { project, stage: done + 1, cost: projectCost(project, done) };
  });
  return stages.reduce((best, one) => (one.cost < best.cost ? one : best));
}

export function chooseProject(city: City): Step {
  const { project, stage, cost } = nextProject(city);
  const [a, b] = [project.a, project.b].map(({ icon, text }) => `${icon} ${t(text)}`);
  const why = t('game.advisor.project', { name: project.name, n: stage, cost: fmtNum(cost), a, b });
  return stepTo('projects', `🏗️ ${t('rira.now.project')}`, 'mtab', 'projects', { why, cost });
}

export const foundRealm = (): Step =>
  stepTo('found', `🌍 ${t('rira.now.found')}`, 'realmMap', '', { cost: REALM_FOUND_COST });

/** Each is half a level: as many as bring him to the one for which he is wanted. */
const tomesFor = (city: City, hero: Hero, level: number): number =>
  Math.min(goodCount(city, 'tome'), Math.max(1, 2 * (level - hero.level)));

/** Tomes out of the store, for whoever is wanted at that level; else for the greatest whom they still teach half a level each. */
export function giveTome(city: City, wanted?: Hero, level = TOME_SOFTCAP): Step | null {
  if (goodCount(city, 'tome') === 0) return null;
  const pupils = (wanted ? [wanted] : city.heroes).filter(
    (hero) => hero.level < level && !['dead', 'gone'].includes(hero.state),
  );
  const [best] = pupils.sort((a, b) => b.level - a.level || b.xp - a.xp);
  if (!best) return null;
  const n = tomesFor(city, best, level);
  const label = `📘 ${t('rira.now.tome', { n, name: esc(firstName(best)) })}`;
  return stepTo('use:tome', label, 'useGood', n > 1 ? `tome:${best.id}:${n}` : `tome:${best.id}`);
}

/** The same for the last of those whose levels a land waits for, with how much nearer it brings them. */
export function teachScout(city: City, z: number): Step | null {
  const last = lastScout(city);
  const { minL = 1, name: zone } = cityZones(city)[z] ?? {};
  const tome = last ? giveTome(city, last, minL) : null;
  const gain = last ? tomeBrings(city, minL, last, tomesFor(city, last, minL)) : 0;
  return tome && gain >= LEAST_SHOWN ? { ...tome, gain, adds: t('rira.now.toward', { zone }) } : tome;
}

/** A drum out of the store: for some minutes everybody hits harder. */
export const beatDrum = (city: City): Step | null =>
  goodCount(city, 'drum') > 0 && !buffActive(city, 'drum')
    ? stepTo('use:drum', `🥁 ${t('rira.now.drum')}`, 'useGood', 'drum')
    : null;

/** A charm out of the store: for some minutes heroes bring home more, and spend it in the city. */
export function useCharm(city: City): Step | null {
  if (goodCount(city, 'charm') === 0 || buffActive(city, 'charm')) return null;
  const { icon = '', name = '', desc = '' } = GOOD_BY_ID['charm'] ?? {};
  return stepTo('use:charm', `${icon} ${name}`, 'useGood', 'charm', { why: desc });
}

/** Sends heroes of the home city to the New Realm; it pays for the way. */
export function sendOver(home: City, heroes: readonly Hero[]): Step {
  const [one, ...more] = heroes;
  const who =
    one && more.length === 0
      ? t('rira.now.warp', { name: esc(firstName(one)) })
      : t('rira.now.warpAll', { n: heroes.length });
  const cost = heroes.reduce((sum, hero) => sum + warpFee(home, hero), 0);
  return stepTo(`warp:${heroes.map(({ id }) => id).join()}`, `🌀 ${who}`, 'travellers', '', {
    mark: more.length ? 'warpAll' : 'warp',
    cost,
  });
}

/** All that heroes come to a city for. */
export const settled = (city: City): boolean =>
  ESSENTIALS.every((kind) => city.plots.some(({ type }) => type === kind));

/** Whoever waits at the inn can stay, if there is a bed. */
export const traveller = (city: City): Step | null =>
  city.innQ?.length && city.heroes.length < housingCap(city)
    ? stepTo('inn', `🍺 ${t('rira.now.inn')}`, 'innOpen')
    : null;

const decree = (city: City, mark: StepMark, { icon, name, desc, cost }: Edict): Step =>
  stepTo(mark, `${icon} ${t('rira.now.decree', { name })}`, 'mtab', 'edicts', { why: desc, mark, cost: cost(city) });

/** What a quest of the day still asks for, and what it pays: such a one costs less than that. */
function dailyWish(city: City, id: 'edict' | 'bounty'): Pick<Step, 'why' | 'adds'> | null {
  const root = rootOf(city);
  const quests = root.daily?.quests ?? [];
  const i = quests.findIndex((one) => one.id === id && !one.got);
  const quest = quests[i];
  if (!quest || dailyQuestProgress(root, i) >= quest.goal) return null;
  return {
    why: `${t('daily.ui.redoDaily')}: ${t(`daily.q.${id}`, { n: quest.goal })}.`,
    adds: prizeOf(questGold(rewardCity(root), quest)),
  };
}

export function questEdict(city: City): Step | null {
  const wish = dailyWish(city, 'edict');
  return wish && edictReady(city, FESTIVAL.id) ? { ...decree(city, 'festival', FESTIVAL), ...wish } : null;
}

/** A price on the boss of the farthest ground that has one. */
export function questBounty(city: City): Step | null {
  const boss = city.zones.flatMap(({ unlocked }, z) => (unlocked && bossOf(city, z)) || []).at(-1);
  const wish = dailyWish(city, 'bounty');
  if (!boss || !wish) return null;
  const { id, zone } = boss;
  const label = `👑 ${t('rira.now.bounty', { boss: cityZones(city)[zone]?.bossName })}`;
  const step = stepTo(`boss:${zone}`, label, 'focusMon', id, { mark: 'bounty', cost: bountyStep(city, zone) });
  return { ...step, ...wish };
}

/** The Town Crier brings a hero at once. */
export const callCrier = (city: City): Step => decree(city, 'crier', TOWN_CRIER);

/** He has had them shut by hand, and then nobody new comes. */
export const openGates = (city: City): Step | null =>
  city.wall?.shut && !embattled(city) && !musterOn(city)
    ? stepTo('gates', t('wall.btn.auto'), 'gates', '', {
        why: t(isRealm(city) ? 'wall.shut.1' : 'game.advisor.gates'),
      })
    : null;

/** What the lord can do for unhappy heroes now. */
export function cheerUp(city: City): Step | null {
  if (city.taxRate > DEAR_TAX || city.priceMul > DEAR_PRICES) {
    return stepTo('mood', `😟 ${t('rira.now.mood')}`, 'mtab', 'main');
  }
  if (!city.plots.some(({ type }) => type === 'tavern')) {
    const spot = spotFor(city, 'tavern');
    return spot < 0 ? null : buildHere(city, spot, 'tavern');
  }
  const feast = decree(city, 'festival', FESTIVAL);
  return edictReady(city, FESTIVAL.id) && city.treasury >= feast.cost ? feast : null;
}
