import type { Fighter } from '../../../src/core/types/battle';
import { RAID_FAME, type RaidBattle } from '../../../src/game/defence/raiddefence';
import { PARTY_MAX, RAID_HOUR_MUL } from '../../../src/game/online/war';
import { fighterListArg, type Loot } from '../../../src/game/orders/args';
import type { OrderOutcome } from '../../../src/game/orders/commands';
import type { StoredParty } from './questions';

/**
 * What a lord's client answers for his city. Others fight against it and read it in their reports, so it is held against
 * what the server itself has stored of the city.
 */

// A party that sets out

function asStored(told: Fighter, stored: Fighter): Fighter {
  const full = stored.max ?? stored.hp;
  const { max: _max, ...hero } = stored;
  return told.hp < full ? { ...hero, hp: told.hp, max: full } : { ...hero, hp: full };
}

/** Somebody whom no save holds yet: no better than the city's best. */
const asNewcomer = (told: Fighter, best: Fighter): Fighter => ({
  name: told.name,
  cls: told.cls,
  level: Math.min(told.level, best.level),
  hp: Math.min(told.hp, best.max ?? best.hp),
  atk: Math.min(told.atk, best.atk),
  cd: Math.max(told.cd, best.cd),
  heroId: told.heroId,
});

/** The party that the city has sent, as strong as its stored heroes are; empty when it refused. */
export function partyAnswer(answer: unknown, ids: readonly number[], { party, best }: StoredParty): Fighter[] {
  const sent = new Map(fighterListArg(answer, PARTY_MAX).map((told) => [told.heroId, told]));
  return [...sent].flatMap(([id, told]) => {
    if (id === undefined || !ids.includes(id)) return [];
    const stored = party.find(({ heroId }) => heroId === id);
    if (stored) return asStored(told, stored);
    return best ? asNewcomer(told, best) : [];
  });
}

// A battle in the city

function lootOf({ gold, goods, mats }: Loot, stock: Loot): Loot {
  const held = (taken: Readonly<Record<string, number>>, from: Readonly<Record<string, number>>) =>
    Object.fromEntries(
      Object.entries(taken)
        .map(([id, n]) => [id, Math.min(n, from[id] ?? 0)] as const)
        .filter(([, n]) => n > 0),
    );
  return {
    gold: Math.floor(Math.min(gold, stock.gold)),
    goods: held(goods, stock.goods),
    mats: held(mats, stock.mats),
  };
}

/** The battle that a city says it has fought against so many attackers; null when it has fought none. */
export function battleAnswer(
  battle: OrderOutcome<'_raidHit'> | null,
  attackers: number,
  stock: Loot,
): RaidBattle | null {
  if (!battle || typeof battle === 'string' || battle.att.length !== attackers) return null;
  return {
    ...battle,
    deadAtt: [...new Set(battle.deadAtt)].filter((i) => i >= 0 && i < attackers),
    loot: battle.won ? lootOf(battle.loot, stock) : { gold: 0, goods: {}, mats: {} },
    fame: Math.min(RAID_FAME * RAID_HOUR_MUL, battle.fame),
    mul: Math.min(1, battle.mul),
  };
}
