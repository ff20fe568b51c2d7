import { steadyIncome } from '../../core/formulas/income';
import { clamp } from '../../core/math';
import { randPick } from '../../core/rand';
import { called, listed, said, type Words, words } from '../../core/said';
import { HOUR_S } from '../../core/spans';
import { citiesOf, cityChanged, isRealm } from '../../core/state/city';
import { line, pushLog } from '../../core/state/log';
import { GOODS } from '../../core/tables/goods';
import { RELIC_BY_ID, RELICS, relicLevel } from '../../core/tables/relics';
import type { City, DailyRecord, Reward, Worth } from '../../core/types/city';
import type { Gain } from '../../core/types/news';
import { addMedals } from '../heroes/partycmd';
import { pushEvent } from '../step/events';
import { addGoods } from '../town/goods';
import { luckOf } from './luck';

/** Rewards of every kind are written the same way and paid here; one that can't be paid as it stands turns into another. */

/** Gold in a reward counts minutes of the city's income. Each is worth what a city earns in its first minutes, or more. */
const LEAST_MINUTE = 30;
const RELIC_GOLD = 120;
const FREEZE_GOLD = 30;

/** Streak freezes, and one-hour speed-ups, that fit into the store. */
export const FREEZE_MAX = 2;
const H1_MAX = 20;
export const SHARDS_PER_RELIC = 10;

/** The best weapons that come out of a Master Weapon Chest, at home and in the New Realm. */
export const CHEST_TIERS = [5, 8] as const;
/** For each chest that no hero can use. */
const CHEST_SWAP_REWARD = { ni: 2, sh: 5, goods: { ley: 2 } } as const;

/** Seconds until a first city gets its rewards in full. Before, one spin would pay for all that there is to build. */
const YOUNG_TIME = 2 * HOUR_S;
const YOUNGEST_SHARE = 0.1;
const growth = (city: City): number => (isRealm(city) ? 1 : clamp(city.time / YOUNG_TIME, YOUNGEST_SHARE, 1));

const minuteWorth = (city: City): number => Math.max(LEAST_MINUTE, growth(city) * steadyIncome(city));

/**
 * What a day or a week brings goes where it is worth most, whichever city its lord looks at. The morning decides for all day: by
 * what it was worth then the login is paid.
 */
export function rewardCity(root: City): City {
  const worth = (city: City): number => root.daily?.worth?.[isRealm(city) ? 1 : 0] ?? minuteWorth(city);
  return citiesOf(root).reduce((best, city) => (worth(city) > worth(best) ? city : best));
}

/** What is earned now keeps this worth: whoever takes it later neither gains nor loses. */
export const worthNow = (root: City): Worth => citiesOf(root).map(minuteWorth) as Worth;

const notesOf = ({ daily }: City): { worth?: Worth }[] =>
  [daily, daily?.week, ...(daily?.quests ?? []), ...(daily?.week?.quests ?? [])].filter((note) => note !== undefined);

/** A new age is poor: what the old one has earned is worth in it what it can pay. */
export function forgetWorths(root: City): void {
  for (const note of notesOf(root)) delete note.worth;
  // Its last report may still be open somewhere: nothing of it is left to be doubled.
  if (root.daily) root.daily.gain = [0, 0];
}

/** What was noted once for a New Realm that wasn't there yet. */
const NO_REALM = 6;

/** Once worths went along into a new age, and a New Realm that wasn't there yet had one, too. */
export function mendWorths(root: City): void {
  const lostRealm = (noted: Worth): boolean => !root.realm && (noted[1] ?? 0) > NO_REALM;
  for (const note of notesOf(root)) {
    if (note.worth && lostRealm(note.worth)) delete note.worth;
    else if (note.worth?.[1] === NO_REALM) note.worth.length = 1;
  }
  if (root.daily?.gain && lostRealm(root.daily.gain)) root.daily.gain = [0, 0];
}

const rewardGold = (city: City, minutes: number, worth?: Worth): number =>
  Math.round(minutes * (worth?.[isRealm(city) ? 1 : 0] ?? minuteWorth(city)));

/** The reward as that city gets it, by what it was worth when it was earned, or else by now. */
export function scaleReward(city: City, reward: Reward, worth?: Worth): Reward {
  return reward.gold ? { ...reward, gold: rewardGold(city, reward.gold, worth) } : { ...reward };
}

// Relics

/** Gives a relic that isn't complete yet: trophies only once all else is, and the last of each is its boss's alone to leave. */
export function grantRelic(city: City, why: Words, chance: Pick<City, 'rng'> = city): string | undefined {
  const open = RELICS.filter(({ id, max, trophy }) => relicLevel(city, id) < (trophy ? max - 1 : max));
  if (open.length === 0) return undefined;
  const finds = open.filter(({ trophy }) => !trophy);
  const relic = randPick(chance, finds.length > 0 ? finds : open);
  const { id, icon } = relic;
  const n = relicLevel(city, id) + 1;
  city.relics[id] = n;
  cityChanged();
  pushLog(city, line('game.arena.relic', { icon, name: called(relic), why, desc: relic.descWords(n) }), 'good');
  pushEvent({ t: 'relic', id });
  return id;
}

/** One that is a prize: which it is depends on how many he has, and on nothing that goes on in the city. */
export function winRelic(root: City, why: Words): string | undefined {
  const owned = Object.values(root.relics).reduce((all, n) => all + n, 0);
  return grantRelic(root, why, luckOf(root, `relic ${owned}`));
}

/** Whole relics from the shards in store; who has them all gets crystals. */
function mergeShards(root: City, city: City, daily: DailyRecord, granted: Reward): void {
  let ley = 0;
  while ((daily.sh ?? 0) >= SHARDS_PER_RELIC) {
    daily.sh = (daily.sh ?? 0) - SHARDS_PER_RELIC;
    const relic = winRelic(root, said('daily.why.shard'));
    if (relic) {
      granted.relic ??= relic;
      continue;
    }
    ley++;
    pushLog(city, line('daily.log.shardLey', { k: SHARDS_PER_RELIC }), 'good');
  }
  if (ley === 0) return;
  addGoods(city, 'ley', ley);
  granted.goods = { ...granted.goods, ley: (granted.goods?.['ley'] ?? 0) + ley };
}

// The store

function chestsUseful(root: City): boolean {
  for (const city of [root, root.realm]) {
    const top = CHEST_TIERS[city && isRealm(city) ? 1 : 0];
    if (city?.heroes.some(({ state, weapon }) => state !== 'gone' && weapon < top)) return true;
  }
  return false;
}

function logSwap(city: City, n: number): void {
  pushLog(city, line('daily.log.chestSwap', { n }), 'good');
}

/** What is too much for the store, or of no use in it, turns into something else. */
export function capStorage(root: City, city: City = root): void {
  const { daily } = root;
  const inv = daily?.inv;
  if (!daily || !inv) return;
  const extra = (inv.h1 ?? 0) - H1_MAX;
  if (extra > 0) {
    inv.h1 = H1_MAX;
    daily.sh = (daily.sh ?? 0) + extra;
    pushLog(city, line('daily.log.h1Cap', { n: extra, max: H1_MAX }), 'good');
  }
  const chests = inv.chest ?? 0;
  if (chests === 0 || chestsUseful(root)) return;
  delete inv.chest;
  addGoods(city, 'ley', chests * CHEST_SWAP_REWARD.goods.ley);
  addMedals(root, chests * CHEST_SWAP_REWARD.ni);
  daily.sh = (daily.sh ?? 0) + chests * CHEST_SWAP_REWARD.sh;
  logSwap(city, chests);
}

// Payment

function swapChests({ chest = 0, ...rest }: Reward): Reward {
  const { ni, sh, goods } = CHEST_SWAP_REWARD;
  return {
    ...rest,
    ni: (rest.ni ?? 0) + chest * ni,
    sh: (rest.sh ?? 0) + chest * sh,
    goods: { ...rest.goods, ley: (rest.goods?.['ley'] ?? 0) + chest * goods.ley },
  };
}

const addGold = (granted: Reward, gold: number): void => {
  granted.gold = (granted.gold ?? 0) + gold;
};

function payRelics(root: City, city: City, count: number, why: Words, granted: Reward): void {
  for (let i = 0; i < count; i++) {
    const relic = winRelic(root, why);
    if (relic) granted.relic = relic;
    else addGold(granted, rewardGold(city, RELIC_GOLD));
  }
}

function payFreezes(city: City, daily: DailyRecord, count: number, granted: Reward): void {
  const kept = Math.min(count, FREEZE_MAX - (daily.freeze ?? 0));
  if (kept > 0) {
    daily.freeze = (daily.freeze ?? 0) + kept;
    granted.freeze = kept;
  }
  const over = count - Math.max(0, kept);
  if (over > 0) addGold(granted, over * rewardGold(city, FREEZE_GOLD));
}

/** Pays a reward into a city and the lord's store; gives what it came to. `why` stands beside a relic in the log. */
export function grantReward(root: City, city: City, reward: Reward, why: Words, worth?: Worth): Reward {
  const daily = (root.daily ??= {});
  const swapped = reward.chest && !chestsUseful(root) ? reward.chest : 0;
  const { relic, freeze, sh, ...rest } = scaleReward(city, swapped ? swapChests(reward) : reward, worth);
  const granted: Reward = rest;
  payRelics(root, city, Number(relic) || 0, why, granted);
  payFreezes(city, daily, freeze ?? 0, granted);
  city.treasury += granted.gold ?? 0;
  const inv = (daily.inv ??= {});
  for (const kind of ['h1', 'h6', 'chest'] as const) {
    const n = granted[kind] ?? 0;
    if (n > 0) inv[kind] = (inv[kind] ?? 0) + n;
  }
  if (granted.ni) addMedals(root, granted.ni);
  if (granted.goods) {
    granted.goods = { ...granted.goods };
    for (const { id } of GOODS) if (granted.goods[id]) addGoods(city, id, granted.goods[id]);
  }
  if (swapped) logSwap(city, swapped);
  const shards = daily.sh ?? 0;
  const over = Math.max(0, (inv.h1 ?? 0) - H1_MAX);
  capStorage(root, city);
  // He is told of the shards instead.
  if (granted.h1) granted.h1 = Math.max(0, granted.h1 - over);
  if (sh) daily.sh = (daily.sh ?? 0) + sh;
  const grown = (daily.sh ?? 0) - shards;
  if (grown > 0) granted.sh = grown;
  mergeShards(root, city, daily, granted);
  return granted;
}

/** What lies in a reward that has been paid. */
export function rewardItems(reward: Reward & { relics?: readonly string[] }): Gain<Words>[] {
  const { gold, h1, h6, chest, relic, relics, ni, sh, goods } = reward;
  const items: Gain<Words>[] = [];
  const add = (icon: string, text: Words): number => items.push({ icon, text });
  if (gold) add('💰', gold);
  if (h1) add('⏩', said('daily.r.skip', { h: 1, n: h1 }));
  if (h6) add('⏩', said('daily.r.skip', { h: 6, n: h6 }));
  if (chest) add('⚔️', said('daily.r.chest', { n: chest }));
  for (const id of relics ?? [relic]) {
    const won = typeof id === 'string' ? RELIC_BY_ID[id] : undefined;
    if (won) add(won.icon, called(won));
  }
  if (ni) add('🎖', said('aby.r.ni', { n: ni }));
  if (sh) add('🧩', said('daily.r.shard', { n: sh }));
  for (const good of GOODS) {
    const n = goods?.[good.id] ?? 0;
    if (n > 0) add(good.icon, n > 1 ? words`${called(good)} ×${n}` : called(good));
  }
  return items;
}
type Paid = Parameters<typeof rewardItems>[0];
/** The same in one line. */
export const rewardWords = (reward: Paid): Words =>
  listed(
    rewardItems(reward).map(({ icon, text }) => words`${icon} ${text}`),
    ' · ',
  );
