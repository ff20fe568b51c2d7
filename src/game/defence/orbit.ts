import { hasSpaceTech } from '../../core/formulas/cityrules';
import { t } from '../../core/i18n';
import { dist2 } from '../../core/math';
import { line, pushLog } from '../../core/state/log';
import {
  ORBIT_STRIKE_BOSS_SHARE,
  ORBIT_STRIKE_CD,
  ORBIT_STRIKE_SHARE,
  SPACE_TECH_LEVEL,
} from '../../core/tables/tuning';
import { bossCalled } from '../../core/tables/zones';
import type { City } from '../../core/types/city';
import type { Monster } from '../../core/types/monster';
import type { Refusal } from '../orders/order';
import { pushEvent } from '../step/events';
import { fmtDuration } from '../town/build';
import { towerHit } from './defencetowers';
import { isAttacker } from './moat';

/** A beam from orbit strikes those who attack the city, or else the boss that its heroes fight. */

const SIEGE_R = 12;
const BOSS_R = 4;
/** The elders of the Timeless Lands are too vast to notice a beam. */
const SPARED: readonly string[] = ['ageelder', 'skyelder'];

interface OrbitTarget {
  readonly siege: boolean;
  readonly targets: readonly [Monster, ...Monster[]];
}

function nearestAttacker(city: City): Monster | undefined {
  let best: Monster | undefined;
  let least = Number.POSITIVE_INFINITY;
  for (const monster of city.monsters) {
    if (monster.hp <= 0 || !isAttacker(monster)) continue;
    const d2 = dist2(0, 0, monster.x, monster.z);
    if (d2 >= least) continue;
    least = d2;
    best = monster;
  }
  return best;
}

/** The boss that most heroes are fighting. */
function foughtBoss(city: City): Monster | undefined {
  const hunters = new Map<number, number>();
  for (const { state, target } of city.heroes) {
    if (state === 'hunting' && target >= 0) hunters.set(target, (hunters.get(target) ?? 0) + 1);
  }
  let best: Monster | undefined;
  let most = 0;
  for (const monster of city.monsters) {
    const n = hunters.get(monster.id) ?? 0;
    if (n <= most || !monster.boss || monster.zone < 0 || monster.hp <= 0 || SPARED.includes(monster.type)) continue;
    most = n;
    best = monster;
  }
  return best;
}

function orbitTarget(city: City): OrbitTarget | null {
  const first = nearestAttacker(city);
  if (first) {
    const others = city.monsters.filter(
      (monster) =>
        monster !== first &&
        monster.hp > 0 &&
        isAttacker(monster) &&
        dist2(first.x, first.z, monster.x, monster.z) <= SIEGE_R * SIEGE_R,
    );
    return { siege: true, targets: [first, ...others] };
  }
  const boss = foughtBoss(city);
  return boss ? { siege: false, targets: [boss] } : null;
}

export function orbitError(city: City): Refusal {
  if (!hasSpaceTech(city, 'orbit')) return t('uzay.orbit.err.lv', { n: SPACE_TECH_LEVEL.orbit });
  const wait = (city.cd.orbit ?? 0) - city.time;
  if (wait > 0) return t('uzay.orbit.err.cd', { time: fmtDuration(Math.ceil(wait)) });
  return orbitTarget(city) ? undefined : t('uzay.orbit.err.none');
}

export function orbitalStrike(city: City): Refusal {
  const refusal = orbitError(city);
  const aim = orbitTarget(city);
  if (refusal || !aim) return refusal;
  const { siege, targets } = aim;
  const [first] = targets;
  city.cd.orbit = city.time + ORBIT_STRIKE_CD;
  pushEvent({ t: 'orbit', x: first.x, z: first.z, r: siege ? SIEGE_R : BOSS_R });
  let kills = 0;
  for (const monster of targets) {
    const share = monster.boss ? ORBIT_STRIKE_BOSS_SHARE : ORBIT_STRIKE_SHARE;
    towerHit(city, monster, Math.min(monster.hp, monster.maxHp * share), true);
    if (monster.hp <= 0) kills++;
  }
  const boss = { boss: bossCalled(city, first), pct: Math.round(ORBIT_STRIKE_BOSS_SHARE * 100) };
  const news = siege ? line('uzay.orbit.log.siege', { n: targets.length, kills }) : line('uzay.orbit.log.boss', boss);
  pushLog(city, news, 'good');
}
