import { steadyIncome } from '../../core/formulas/income';
import { fmtNum, fmtPct, t } from '../../core/i18n';
import { mapBoss } from '../../core/map/land';
import { percent } from '../../core/math';
import { mulberry32 } from '../../core/rand';
import { hallLevel, isRealm } from '../../core/state/city';
import type { City } from '../../core/types/city';
import { heroBattleSnapshot } from '../../game/battles/snapshot';
import { twoTeamBattle } from '../../game/battles/twoteam';
import { heroAvailable } from '../../game/heroes/roster';
import { HERO_LOOT_CUT, SQUADS_MAX, squadSize } from '../../game/online/war';
import type { WorldBossEntry } from '../../net/records/world';
import { fmtDecimal } from '../kit/kit';
import { type Step, stepTo } from './steps';

/** A boss on the map of the world whom a squad of the city can hurt: a lord who waits at home may not know of him. */

let lairs: readonly WorldBossEntry[] = [];

/** As the lord comes, the server has told of the world. He is led there once a visit. */
export function notePrey(bosses: readonly WorldBossEntry[] = []): void {
  lairs = bosses.filter(({ state, hunt, ally }) => state === 'idle' && !hunt && !ally);
}

/** Squads that take less of his health would only lose their heroes: he has healed before they can come again. */
const WORTH_A_MARCH = 0.5;

/** Part of his health that the strongest take, one squad after the other. */
function dealt(city: City, { tier, hp, atk = 0 }: WorldBossEntry): number {
  const { cd, cleave } = mapBoss(tier);
  const size = squadSize(hallLevel(city));
  const free = city.heroes.filter(heroAvailable).sort((a, b) => b.level - a.level);
  let left = hp;
  for (let from = 0; from < SQUADS_MAX * size && from < free.length && left > 0; from += size) {
    const squad = free.slice(from, from + size).map((hero) => heroBattleSnapshot(city, hero));
    const foe = { name: '', cls: 'warrior', level: 1, mon: 'wb', hp: left, atk, cd, cleave };
    left = Math.max(0, twoTeamBattle(mulberry32(1), squad, [foe]).hp[1][0] ?? 0);
  }
  return 1 - left / hp;
}

/** Minutes of income that it brings: a share for the blows, and for his fall as much as others leave. */
function minutesFor({ tier, hp, max, mine, total }: WorldBossEntry, part: number): number {
  const { hitMins, cap = hitMins, killMins } = mapBoss(tier);
  const blows = (1 - HERO_LOOT_CUT) * Math.min(cap, (hitMins * part * hp) / max);
  return blows + (part < 1 ? 0 : (killMins * (mine + hp)) / (total + hp));
}

/** For a smaller part of the treasury nobody sends away his best, of whom many fall. */
const WORTH_THE_HEROES = 0.1;

let tried: { city: City; at: number; from: typeof lairs; step: Step | null } | undefined;
/** City seconds for which a trial is kept. */
const TRIED_FOR = 60;

function find(city: City): Step | null {
  // One squad is on the road already, or they would be missed at the altar.
  if (city.heroes.some(({ raid }) => raid !== undefined) || city.worldBoss.active) return null;
  const able = lairs.map((boss) => ({ boss, part: dealt(city, boss) })).filter(({ part }) => part >= WORTH_A_MARCH);
  const [best] = able
    .map(({ boss, part }) => ({ boss, part, minutes: minutesFor(boss, part) }))
    .sort((a, b) => b.minutes - a.minutes);
  if (!best) return null;
  const { tier, icon, name, regen } = mapBoss(best.boss.tier);
  const why = t('rira.now.preyWhy', { pct: fmtPct(percent(best.part)), heals: fmtPct(fmtDecimal(percent(regen))) });
  const gold = Number((best.minutes * steadyIncome(city)).toPrecision(2));
  if (gold < WORTH_THE_HEROES * city.treasury) return null;
  return {
    ...stepTo(`prey:${tier}`, `${icon} ${name}`, 'mapBoss', tier, { why }),
    adds: t('rira.now.prey', { gold: fmtNum(gold) }),
  };
}

export function prey(city: City): Step | null {
  if (lairs.length === 0 || isRealm(city)) return null;
  const known = tried?.city === city && tried.from === lairs && Math.abs(city.time - tried.at) < TRIED_FOR;
  if (!known) tried = { city, at: city.time, from: lairs, step: find(city) };
  return tried?.step ?? null;
}
