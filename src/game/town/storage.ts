/*
 * Spends the lord's stored speed-ups and weapon chests, and books the gifts that reach him. The
 * stock lies in the daily record of the root city, even when the build or the hero belongs to the
 * other city of the pair. The two spending functions return a translated message when they refuse
 * and nothing when they succeed, and they lower the stock only after their checks. receiveGift
 * instead returns what was granted, or 'dup'.
 */
import { t, UI_LANG } from '../../core/i18n';
import { said } from '../../core/said';
import { HOUR_S } from '../../core/spans';
import { isRealm } from '../../core/state/city';
import { presentHero } from '../../core/state/hero';
import { type Line, line, pushLog } from '../../core/state/log';
import { buildingCalled } from '../../core/tables/buildings';
import { WORTH_SKIPPING } from '../../core/tables/goods';
import { firstName } from '../../core/tables/names';
import { tierCalled } from '../../core/tables/tuning';
import type { City, Plot, Reward } from '../../core/types/city';
import { chestMaxTier, dailyRecord } from '../goals/daily';
import { prizeOf, prizeWords } from '../goals/prizes';
import { grantReward, rewardWords, scaleReward, winRelic } from '../goals/rewards';
import { countGear } from '../heroes/gain';
import { addMedals } from '../heroes/partycmd';
import { pushEvent } from '../step/events';

/** What the lord keeps in store, and the gifts that fill it. */

export const SKIP_SECS = { h1: HOUR_S, h6: 6 * HOUR_S } as const;
type SkipKind = keyof typeof SKIP_SECS;

// Speed-ups

interface Job {
  city: City;
  plot: Plot;
}

function longestJob(city: City): Job | undefined {
  let last: Plot | undefined;
  for (const plot of city.plots) {
    // Homes are left out, and so are builds with no more than WORTH_SKIPPING left, so that a
    // speed-up chosen automatically is not wasted on them.
    if (!plot.type || plot.type === 'home' || !plot.build || plot.build.end - city.time <= WORTH_SKIPPING) continue;
    // Strictly later, so of two builds that end together the first plot wins.
    if (plot.build.end > (last?.build?.end ?? 0)) last = plot;
  }
  return last && { city, plot: last };
}

function findJob(root: City, city: City, index: number): Job | string {
  if (index === -1) {
    // The other city is searched only when this one has nothing worth skipping: a short build here
    // goes before a longer one there. The job therefore carries its city, which the log line
    // needs.
    const other = isRealm(city) ? root : root.realm;
    return longestJob(city) ?? (other && longestJob(other)) ?? t('game.actions.noBuild');
  }
  const plot = city.plots[index];
  // A plot picked by hand is not held to WORTH_SKIPPING; any running build will do, except at a
  // home.
  if (!plot?.type || !plot.build) return t('game.actions.noBuild');
  return plot.type === 'home' ? t('game.actions.heroHome') : { city, plot };
}

/** Shortens a build; with plot -1 the one that takes longest. */
export function useSkip(root: City, city: City, kind: SkipKind, index = -1): string | undefined {
  const inv = (dailyRecord(root).inv ??= {});
  const held = inv[kind] ?? 0;
  if (held < 1) return t('daily.err.noSkip');
  const job = findJob(root, city, index);
  if (typeof job === 'string') return job;
  const { type, build } = job.plot;
  if (!type || !build) return t('game.actions.noBuild');
  inv[kind] = held - 1;
  // The end may land in the past: with 20 minutes left, h1 puts it 40 minutes before now. Nothing
  // of the surplus is given back here.
  build.end -= SKIP_SECS[kind];
  const name = buildingCalled(type, isRealm(job.city));
  pushLog(job.city, line('daily.log.skipBuild', { h: SKIP_SECS[kind] / HOUR_S, name, n: build.to }), 'build');
}

// Master Weapon Chests

export function openWeaponChest(root: City, city: City, id: number): string | undefined {
  const inv = (dailyRecord(root).inv ??= {});
  const held = inv.chest ?? 0;
  if (held < 1) return t('daily.err.noChest');
  const hero = presentHero(city, id);
  if (!hero) return t('game.actions.pickHero');
  const name = firstName(hero.name);
  // Tested before the chest is used up, so a hero at the top tier does not cost the lord one.
  if (hero.weapon >= chestMaxTier(city)) return t('daily.err.chestMax', { name });
  inv.chest = held - 1;
  hero.weapon++;
  countGear(city);
  pushLog(city, line('daily.log.chest', { name: hero.name, tier: tierCalled(hero.weapon) }), 'hero');
  pushEvent({ t: 'buy', id, item: 'weapon' });
}

// Gifts

/** A gift can come twice when the line breaks; so many are remembered. */
const GIFTS_KNOWN = 60;
/**
 * Paid, scaled to the city, for each promised relic that winRelic does not deliver.
 */
const RELIC_GOLD: Reward = { gold: 120 };

interface Gift extends Reward {
  relics: string[];
  msg: string;
  from: string;
}

interface GiftWords {
  readonly tr: string;
  readonly en: string;
  readonly from: string;
  readonly why?: string | undefined;
  readonly place?: number | undefined;
}

function giftLine({ from, why = '', place = 0 }: GiftWords, gift: Gift): Line {
  // A known prize decides the wording first, then a named sender; with neither, the line names
  // nobody.
  const prize = prizeOf(why);
  const lies = { list: rewardWords(gift), gold: gift.gold ?? 0 };
  if (prize) {
    const about = { icon: prize.icon, prize: said(prize.of), why: prizeWords(why, place) };
    return line('prize.log', { ...about, ...lies });
  }
  return from ? line('fr.log.gift', { name: from, ...lies }) : line('daily.log.gift', lies);
}

/** A prize, or a gift from the team or from a friend; `dup` when it has come before. */
export function receiveGift(
  root: City,
  city: City,
  id: number,
  { coin = 0, relic, ni = 0, ...rest }: Reward,
  words: GiftWords,
): Gift | string {
  // Anything other than a list counts as no gifts known yet.
  const known = Array.isArray(root.gifts) ? root.gifts : [];
  if (known.includes(id)) return 'dup';
  // Remembered before anything is granted. The slice keeps the newest: with 60 known, one more
  // pushes out the oldest.
  root.gifts = [...known, id].slice(-GIFTS_KNOWN);

  // Coin, relic and ni were taken out of the reward and are booked below, so grantReward does not
  // see them.
  const granted = grantReward(root, city, rest, '');
  const relics: string[] = typeof granted.relic === 'string' ? [granted.relic] : [];
  delete granted.relic;
  let gold = coin;
  // Relic is a count here; missing or not a number, it means no rounds at all.
  for (let i = 0; i < (Number(relic) || 0); i++) {
    const won = winRelic(root, said('daily.why.gift'));
    if (won) relics.push(won);
    else gold += scaleReward(city, RELIC_GOLD).gold ?? 0;
  }
  city.treasury += gold;
  // The treasury already has this gold. Adding it to granted makes the log line and the returned
  // gift show the full sum.
  if (gold > 0) granted.gold = (granted.gold ?? 0) + gold;
  if (ni > 0) {
    addMedals(root, ni);
    granted.ni = (granted.ni ?? 0) + ni;
  }

  const { tr, en, from } = words;
  // An English interface prefers the English text; otherwise the other one comes first, and
  // English serves when that is empty.
  const gift: Gift = { ...granted, relics, msg: (UI_LANG === 'en' && en) || tr || en, from };
  pushLog(city, giftLine(words, gift), 'good');
  return gift;
}
