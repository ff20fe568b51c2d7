import { fmtNum, fmtPct, inWords, t } from '../../core/i18n';
import { mapBoss } from '../../core/map/land';
import { percent, rounded } from '../../core/math';
import { hallLevel, isRealm } from '../../core/state/city';
import { TOP_HALL } from '../../core/tables/buildings';
import type { City } from '../../core/types/city';
import type { Monster } from '../../core/types/monster';
import { heroBattleSnapshot } from '../../game/battles/snapshot';
import { wantedBy } from '../../game/heroes/wanted';
import { asFoe, fightGold, healedBy, usualBlow } from '../../game/online/blows';
import { lordsLoot, marchers, marchSeconds, SQUADS_MAX, squadSize } from '../../game/online/war';
import { hallBossNeed } from '../../game/town/build';
import type { WorldBossEntry } from '../../net/records/world';
import { fmtDecimal, roughly } from '../kit/kit';
import { type Step, stepTo } from './steps';

/** A boss on the map of the world whom a squad of the city can hurt: a lord who waits at home may not know of him. */

let lairs: readonly WorldBossEntry[] = [];
/** When the server told of them: they have healed since. */
let toldAt = 0;

/** As the lord comes, the server has told of the world. He is led there once a visit. */
export function notePrey(bosses: readonly WorldBossEntry[] = []): void {
  toldAt = performance.now();
  lairs = bosses.filter((one) => one.state === 'idle' && !one.hunt && !one.ally).sort((a, b) => a.hp - b.hp);
}

/** Squads that take less of his health would only lose their heroes: he has healed before they can come again. */
const WORTH_A_MARCH = 0.5;

interface Hunt {
  readonly boss: WorldBossEntry;
  /** Part of his health that the strongest take, one squad after the other, as the map foretells it for each. */
  readonly part: number;
  /** What it brings: a share for the blows, and for his fall as much as others leave. */
  readonly gold: number;
  /** What his fall would bring besides, where he may outlive them. */
  readonly more: number;
  /** So many go, and so many of them fall. */
  readonly squads: number;
  readonly n: number;
  readonly fall: number;
}

function hunt(city: City, boss: WorldBossEntry): Hunt {
  const { tier, max, atk = 0, x, y } = boss;
  // He heals until they are there.
  const { site = boss } = city;
  const road = 1000 * marchSeconds(Math.hypot(x - site.x, y - site.y));
  const hp = healedBy(tier, boss.hp, max, performance.now() - toldAt + road);
  const size = squadSize(hallLevel(city));
  const free = marchers(city);
  let [left, gold, more, n, fall] = [hp, 0, 0, 0, 0];
  for (let from = 0; from < SQUADS_MAX * size && from < free.length && left > 1; from += size) {
    const squad = free.slice(from, from + size).map((hero) => heroBattleSnapshot(city, hero));
    const blow = usualBlow(squad, asFoe(left, atk, mapBoss(tier)));
    const won = fightGold(city, boss, hp, left, blow);
    gold += won.prize + lordsLoot(won.blows, blow.fall < squad.length);
    more = won.more;
    left = blow.fells ? 0 : Math.max(1, left - blow.deals);
    fall += blow.fall;
    n += squad.length;
  }
  return { boss, part: 1 - left / hp, gold, more, squads: Math.ceil(n / size), n, fall };
}

/** For a smaller part of the treasury nobody sends away his best, of whom many fall. */
const WORTH_THE_HEROES = 0.1;

/** `sent`: as many squads as were out together since then. */
let tried: { city: City; at: number; from: typeof lairs; best: Hunt | undefined; sent: number } | undefined;
/** City seconds for which a trial is kept: fights take their time, and heroes grow slowly. */
const TRIED_FOR = 300;

/** The weakest are tried first: where one holds out, greater ones do, too. */
function bestHunt(city: City): Hunt | undefined {
  let best: Hunt | undefined;
  for (const boss of lairs) {
    const found = hunt(city, boss);
    if (found.part < WORTH_A_MARCH) break;
    if (!best || found.gold > best.gold) best = found;
  }
  return best;
}

/** Most of them have just been given gold for gear: on the road nobody could spend it. */
const shopping = (city: City): boolean =>
  2 * city.heroes.filter(({ outfit }) => outfit).length > SQUADS_MAX * squadSize(hallLevel(city));

/** Who is being fought and has yet to fall for the first time, or for the castle: without the strongest he heals. */
export function keyFight(city: City): Monster | undefined {
  const hall = hallLevel(city);
  const [ground, falls] = (hall < TOP_HALL && hallBossNeed(city, hall + 1)) || [];
  return city.monsters.find(({ id, boss, zone, hp }) => {
    const bars = (city.zones[zone]?.bossKills ?? 1) < (zone === ground ? (falls ?? 1) : 1);
    return boss && hp > 0 && bars && city.heroes.some(({ target }) => target === id);
  });
}

/** Squads are out for half an hour: who sets out so many seconds before a giant comes misses him. */
const GIANT_S = 300;
const giantNear = ({ worldBoss }: City): boolean => worldBoss.timer > 0 && worldBoss.timer < GIANT_S;

export function prey(city: City): Step | null {
  // A party in the Abyss has a number below zero, and is no squad.
  const out = new Set(city.heroes.flatMap(({ raid = 0 }) => (raid > 0 ? raid : []))).size;
  if (isRealm(city) || keyFight(city) || wantedBy(city) || giantNear(city) || shopping(city)) return null;
  // How many squads it takes was reckoned before the first of them left.
  const known =
    tried?.city === city && (out > 0 || (tried.from === lairs && Math.abs(city.time - tried.at) < TRIED_FOR));
  if (!known && (out > 0 || lairs.length === 0)) return null;
  if (!known || !tried) tried = { city, at: city.time, from: lairs, best: bestHunt(city), sent: 0 };
  // The first may be home again before the last.
  tried.sent = out && Math.max(out, tried.sent);
  const { best, sent } = tried;
  if (!best || sent >= best.squads || best.gold < WORTH_THE_HEROES * city.treasury) return null;
  const { boss, part, more, squads, n, fall } = best;
  const { tier, icon, name, regen } = mapBoss(boss.tier);
  const why = [
    t('rira.now.preyWhy', { squads, pct: fmtPct(percent(part)), heals: fmtPct(fmtDecimal(percent(regen))) }),
    more > 0 && t('rira.now.preyMore', { gold: fmtNum(rounded(more)) }),
    fall > 0 && `${t('plan.fall', { fall, n })} ${t('plan.raised')}`,
  ];
  const about = { n: inWords(squads), squads, gold: roughly(best.gold, best.gold + more) };
  const adds = out > 0 ? t('rira.now.preyNext') : t('rira.now.prey', about);
  return {
    ...stepTo(`prey:${tier}`, `${icon} ${name}`, 'mapBoss', tier, { why: why.filter(Boolean).join(' ') }),
    adds,
  };
}
