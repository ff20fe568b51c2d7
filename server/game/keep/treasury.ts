import { HOUR_MS, MINUTE_MS, WEEK_MS } from '../../../src/core/spans';
import { KEEP_IDS, KEEP_REWARDS, KEEP_SHARE, KEEP_TAX, type KeepId } from '../../../src/core/tables/keep';
import { SHARE_AFTER_MS } from '../../../src/game/online/alliance';
import { GEM_SOURCES } from '../../../src/game/online/gems';
import type { PvpResult } from '../../../src/game/orders/args';
import { due } from '../../../src/game/orders/known';
import { attempt, complain } from '../faults';
import type { Give } from '../owed';
import type { KeepDesk } from './desk';
import { bestAt, bonusOf, type Result, resultsOf } from './taking';
import { calledIn, lordIn, type Siege, type War } from './war';

/** What the keeps take from the cities of the New Realm, and what they and the war give back. */

/** A city may have put aside so many times what its present income would have brought: it may have earned more before. */
const DUE_TRUST = 2;
/** What the week's Parvelite for the war is shared out by. */
const WAR_SHARES: Readonly<Record<Result['tier'], number>> = { take: 3, hold: 2, try: 1 };

/** Of each keep, and the bonus of his own. */
function sharesOf(war: War, ally: number): readonly [great: number, sister: number, bonus: number] {
  const tax = (k: KeepId): number => {
    const { owner } = war.keeps[k];
    return owner && owner !== ally ? KEEP_TAX[k] : 0;
  };
  return [tax(0), tax(1), Math.round(bonusOf(war, ally) * 100) / 100];
}

export interface Treasury {
  /** Collects what the cities of those who play have put aside. */
  collect(now: number): void;
  /** The weekly part of the owners' members. */
  shareOut(siege: Siege): void;
  payWar(siege: Siege): void;
}

// Dues

/** What the cities of others put aside in an hour for whoever holds a keep. */
export function duesOf(desk: KeepDesk, k: KeepId): number {
  const { owner } = desk.war().keeps[k];
  const taxed = desk.realm().filter(({ ally }) => ally !== owner);
  const tax = taxed.reduce((sum, { card: { lands } }) => sum + (lands?.tax ?? 0), 0);
  return Math.round((KEEP_TAX[k] * tax * HOUR_MS) / MINUTE_MS);
}

function credit(desk: KeepDesk, account: number, [great, sister]: readonly [number, number]): void {
  desk.change(({ war, now }) => {
    const his = lordIn(war, account);
    const income = desk.realm().find(({ id }) => id === account)?.card.lands?.income ?? 0;
    const minutes = Math.min(WEEK_MS, now - his.dueAt) / MINUTE_MS;
    KEEP_IDS.forEach((k) => {
      const most = DUE_TRUST * KEEP_TAX[k] * income * minutes;
      const due = k === 0 ? great : sister;
      war.keeps[k].treasury += Math.max(0, Math.floor(Math.min(due, most)));
    });
    Object.assign(his, { due: 0, dueAt: now });
  });
}

interface TaxDesk extends KeepDesk {
  /** Lords whose cities are being asked. */
  readonly asking: Set<number>;
  readonly prize: Give<WarPrize>;
}

async function hear(desk: TaxDesk, account: number, n: number): Promise<void> {
  const { play, asking } = desk;
  asking.add(account);
  try {
    const answer = await play.sureOf(account, '_keepDue', n);
    credit(desk, account, typeof answer === 'string' || !answer ? [0, 0] : answer);
  } finally {
    asking.delete(account);
  }
}
const hearSoon = (desk: TaxDesk, account: number, n: number): void =>
  void hear(desk, account, n).catch((error) => complain(`Dues of ${account}`, error));

function askDue(desk: TaxDesk, account: number, now: number): void {
  const { due: asked = 0, dueAt = 0 } = desk.war().lords[account] ?? {};
  if (desk.asking.has(account) || !desk.play.towns.card(account)?.lands?.taxed) return;
  if (asked) hearSoon(desk, account, asked);
  else if (!dueAt) desk.change(({ war }) => void Object.assign(lordIn(war, account), { dueAt: now }));
  else if (now - dueAt >= HOUR_MS) {
    const n = desk.change(({ war }) => {
      const order = desk.play.order(account, 1, '_keepDue', {});
      lordIn(war, account).due = order;
      return order;
    });
    hearSoon(desk, account, n);
  }
}

/** Taxes go to whoever holds a keep in the end, not to each who takes it. */
function tellShares({ play, members, war }: KeepDesk): void {
  play.standing.push(({ id }) => {
    const now = war();
    if (now.state !== 'idle' && !now.paid) return [];
    const [great, sister, bonus] = sharesOf(now, members.of(id)?.ally ?? 0);
    return [due(1, '_keep', { great, sister, bonus })];
  });
}

// Rewards

interface WarPrize extends Result {
  readonly week: string;
  /** Who holds the keep now, and who has broken its stone. */
  readonly holder?: string;
  readonly breaker?: string;
  /** He isn't in the alliance any more for which he has fought: he has his reward, but no keep. */
  readonly out?: boolean;
}

function payResult(desk: KeepDesk, account: number, prize: WarPrize): void {
  const { week, keep, tier, lost, win, titles, holder, breaker, out } = prize;
  const { play, gifts, coins, gems } = desk;
  const { mins, honor, akce, chest } = KEEP_REWARDS[tier];
  const key = `keep:${week}:${keep}`;
  const result: PvpResult = {
    k: 'keep' as const,
    won: tier !== 'try',
    foe: '',
    hurt: [],
    until: 0,
    mins,
    fame: 0,
    win: [...win],
    ttl: titles.map(([hero, bit]): [number, number] => [hero, bit]),
    kp: keep,
    tier: out ? 'try' : tier,
    ...(lost && !out && { lost }),
    ...(holder && { holder }),
    ...(breaker && { breaker }),
  };
  if (play.towns.card(account)?.realm) play.order(account, 1, '_pvpRes', { result });
  // His New Realm went with its age since he fought.
  else gifts.give(account, `keepwar:${week}:${keep}`, { gold: mins });
  coins.earn(account, akce, key);
  desk.honour?.(account, 'keep', honor);
  if (tier === 'take') {
    gifts.give(account, key, { chest }, { w: 1 });
    gems.earn(account, 'keep', GEM_SOURCES.keep, key);
  }
}

function tellEnd({ members }: KeepDesk, siege: Siege, k: KeepId): void {
  const { war } = siege;
  // An alliance that has broken up holds nothing.
  const owner = members.alliance(war.keeps[k].owner)?.id ?? 0;
  for (const [what, line] of [
    ['stone', 'breaker'],
    ['kills', 'warden'],
  ] as const) {
    const best = bestAt(war, k, what);
    if (best) siege.say(best.ally, `keep.sys.${line}`, { name: best.name, kp: k });
  }
  if (!owner) {
    siege.say(0, 'keep.sys.world.endNpc', { kp: k });
    return;
  }
  const { tag, name } = calledIn(war, owner);
  const before = war.owners[k];
  siege.say(owner, before === owner ? 'keep.sys.held' : 'keep.sys.won', { kp: k });
  if (before && before !== owner) siege.say(before, 'keep.sys.over', { tag, ally: name, kp: k });
  siege.say(0, 'keep.sys.world.end', { tag, ally: name, kp: k });
  const lord = members.list(owner).find(({ role }) => role === 'leader');
  if (lord) siege.say(0, 'keep.sys.world.lord', { name: lord.name, tag, kp: k });
}

function shareOut(desk: KeepDesk, siege: Siege): void {
  const { war, now } = siege;
  /** By whom each lord has been paid: who was thrown out to and fro between two owners has one share. */
  const paidBy = new Map<number, number>();
  for (const k of KEEP_IDS) {
    const keep = war.keeps[k];
    const since = desk.members.sharers(keep.owner, SHARE_AFTER_MS);
    const isDue = (id: number): boolean =>
      (since.get(id) ?? now) <= now - SHARE_AFTER_MS && (paidBy.get(id) ?? keep.owner) === keep.owner;
    const lords = desk.realm().filter(({ id }) => isDue(id));
    const gold = keep.owner && lords.length ? Math.floor((KEEP_SHARE * keep.treasury) / lords.length) : 0;
    if (gold < 1) continue;
    keep.treasury -= gold * lords.length;
    for (const { id } of lords) {
      paidBy.set(id, keep.owner);
      desk.gifts.award(id, { key: `keepshare:${war.week}:${k}`, reward: { coin: gold }, w: 1 });
    }
    siege.say(keep.owner, 'keep.sys.share', { kp: k, gold, n: lords.length });
  }
}

function fateOf(war: War, k: KeepId): Pick<WarPrize, 'holder' | 'breaker'> {
  const { owner, broke } = war.keeps[k];
  const { tag, name } = calledIn(war, owner);
  return {
    ...(owner && name && { holder: `[${tag}] ${name}` }),
    ...(owner !== war.owners[k] && broke && { breaker: broke }),
  };
}

function payWar(desk: TaxDesk, siege: Siege): void {
  const { play, members, tokens, prize } = desk;
  const { war } = siege;
  const there = resultsOf(war, (account, ally) => members.sharers(ally).has(account)).filter(({ lord }) =>
    play.accounts.byId(lord),
  );
  for (const result of there) {
    const { lord, tier, keep } = result;
    const out = members.of(lord)?.ally !== war.lords[lord]?.ally;
    prize(lord, { ...result, ...fateOf(war, keep), week: war.week, ...(out && { out }) });
    if (tier !== 'try') lordIn(war, lord).seals++;
  }
  const parts = new Map<number, number>();
  for (const { lord, tier } of there) parts.set(lord, Math.max(parts.get(lord) ?? 0, WAR_SHARES[tier]));
  if (parts.size) tokens?.payDeeds('war', parts, `keepwar:${war.week}`);
  for (const k of KEEP_IDS) {
    const [foe, ally] = [war.owners[k], war.keeps[k].owner];
    if (ally !== foe) desk.feuds.keepWon({ id: -++war.count, ally, foe });
    tellEnd(desk, siege, k);
  }
}

export function openTreasury(room: KeepDesk): Treasury {
  const prize: TaxDesk['prize'] = room.play.owed('keep war', (account, result) => payResult(room, account, result));
  const desk: TaxDesk = { ...room, asking: new Set(), prize };
  tellShares(desk);
  return {
    collect(now) {
      for (const account of desk.play.playing()) attempt(`The taxes of ${account}`, () => askDue(desk, account, now));
    },
    shareOut: (siege) => shareOut(desk, siege),
    payWar: (siege) => payWar(desk, siege),
  };
}
