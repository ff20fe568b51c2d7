import { fmtNum, t } from '../../core/i18n';
import { said, spoken, type Words, words } from '../../core/said';
import { GOOD_BY_ID } from '../../core/tables/goods';
import { MATERIAL_BY_ID } from '../../core/tables/materials';
import { TOWER_SHOT_CD } from '../../core/tables/tuning';
import type { Fighter } from '../../core/types/battle';
import type { BattleRecord, BattleSummary, BattleWave, EpicRecord } from '../../core/types/battlerecord';
import type { Gain } from '../../core/types/news';
import { movesBySide, seenFrom } from '../../game/battles/replay';
import { battleSummary } from '../../game/battles/summary';
import { defenceFame, type RaidWhy } from '../../game/defence/raiddefence';
import { foeName, signedWeapon } from '../../game/online/foes';
import { DEFENCE_MOVE_SHARE, HERO_LOOT_CUT, lordsLoot } from '../../game/online/war';
import type { Loot } from '../../game/orders/args';
import type { WarReport } from '../../net/records/reports';

/** What makes a reported battle a great one: who met whom, whose troops came, what was at stake, and who shone. */

const called = (fighters: readonly Fighter[]): Fighter[] =>
  fighters.map((fighter) => ({ ...fighter, name: foeName(fighter.name) }));

/** Both sides as we see them. */
export const sidesOf = ({ side, att = [], def = [], timeline = [], won = false }: WarReport) =>
  seenFrom(side === 'att' ? 0 : 1, [called(att), called(def)], timeline, won);

/** Of the defenders those who live in the city and those who came to help are heroes; guards and towers aren't. */
const heroesAtHome = ({ why, def = [] }: WarReport): number => (why ? why.home + why.help : def.length);
const isPerson = (fighter: Fighter | undefined): boolean =>
  fighter !== undefined && fighter.mon === undefined && !('st' in fighter && fighter.st);

/** Goods and materials, each with its picture. */
export const spoils = ({ goods = {}, mats = {} }: Partial<Loot>): string[] => [
  ...Object.entries(goods).map(([id, n]) => `${GOOD_BY_ID[id]?.icon ?? '📦'} ${n}`),
  ...Object.entries(mats).map(([id, n]) => `${MATERIAL_BY_ID[id]?.icon ?? '📦'} ${n}`),
];

const partyShare = (gold: number) => t('war.fight.share', { gold: fmtNum(Math.floor(gold * HERO_LOOT_CUT)) });

/** What a raid has moved from one city to the other. */
export function plunder({ side, loot, fame = 0, rally = 0, noneLeft }: WarReport): string {
  const { gold = 0 } = loot ?? {};
  const own = rally > 1 ? 'war.fight.own' : 'war.fight.loot';
  const coins =
    side === 'att'
      ? [t(own, { gold: fmtNum(lordsLoot(gold, !noneLeft)), fame }), gold > 0 && !noneLeft ? partyShare(gold) : '']
      : [t('war.fight.lostGold', { gold: fmtNum(gold) })];
  return [...coins.filter(Boolean), ...spoils(loot ?? {})].join(' · ');
}

/** What the lord's moves have cost him, a single one by its name, and what they `saved`; nothing when none was played. */
export function movesPaid(played: readonly string[], fee = 0, saved = 0): Gain<Words>[] {
  if (!(fee > 0)) return [];
  const [only = '', ...more] = new Set(played);
  const name = said(only && !more.length ? `war.mv.${only}` : 'war.mv.several');
  const paid = { icon: '🎺', text: words`${name} −${fee}`, lost: true } as const;
  return saved > 0 ? [paid, { icon: '🛡️', text: said('war.mv.saved', { gold: saved }) }] : [paid];
}

/** Why moves of the lord who was attacked have cost him nothing, or some of them; nothing when he has paid for all. */
export function movesFree({
  free,
  won,
  why,
  timeline = [],
}: Pick<WarReport, 'free' | 'won' | 'why' | 'timeline'>): Words {
  if (free) return said(won ? 'war.mv.vain' : 'war.mv.needless');
  const played = movesBySide(timeline)[1];
  const n = why?.mv[1].filter((id) => !played.includes(id)).length;
  return n ? said('result.moves', { n }) : '';
}

/**
 * How strong raiders and defenders were: as the city's lord has read before, with his moves. It is a party's power, which counts
 * health, too: beside a hero's name ⚡ tells how hard he strikes.
 */
export const powersOf = ({ pa, pd, mv }: RaidWhy): [att: number, def: number] => [
  Math.round(pa),
  Math.round(pd * (1 + DEFENCE_MOVE_SHARE * mv[1].length)),
];

/** The same in a line of the report, for whoever has paid. */
export const feeText = ({ side, timeline = [], fee, saved }: WarReport): string =>
  movesPaid(movesBySide(timeline)[side === 'att' ? 0 : 1], fee, side === 'att' ? 0 : saved)
    .map(({ icon, text }) => `${icon}\u00a0${spoken(text)}`)
    .join(' · ');

/** What a battle has brought or cost, and after it his moves. */
export const withFee = (gain: string, report: WarReport): string => [gain, feeText(report)].filter(Boolean).join(' · ');

/** What a defence has earned that held. */
export const heldGain = ({ prize, why }: WarReport): string =>
  [t('war.fight.heldFame', { fame: defenceFame(why) }), prize ? t('war.fight.heldPrize', { gold: fmtNum(prize) }) : '']
    .filter(Boolean)
    .join(' · ');

function raidGain(report: WarReport): string {
  const { side, won } = report;
  const gain = won ? plunder(report) : side === 'def' ? heldGain(report) : '';
  return withFee(gain, report);
}

function raidSummary(report: WarReport): BattleSummary {
  const { side, def = [], won = false, attDead = [], defDead = [], why } = report;
  const { ours, theirs, timeline } = sidesOf(report);
  const attacked = side === 'att';
  const home = heroesAtHome(report);
  const everybody = (): boolean => true;
  const defends = (i: number): boolean => i < home && isPerson(def[i]);
  const [attFell, defFell] = [attDead.length, defDead.length];
  return battleSummary([ours, theirs], timeline, {
    heroes: attacked ? [everybody, defends] : [defends, everybody],
    fell: attacked ? [attFell, defFell] : [defFell, attFell],
    gain: raidGain(report),
    good: attacked || !won,
    engines: why?.sg ?? [],
  });
}

/** What a fight with a boss or a nest brought or cost. */
function bossGain(report: WarReport): string {
  const { side, won, nest, dealt = 0, left = 0, loot, noneLeft, gold: prize = 0 } = report;
  const { gold = 0 } = loot ?? {};
  if (nest) {
    const blows = t('nest.fight.dmg', { dmg: fmtNum(dealt), left: fmtNum(Math.round(left)) });
    return prize ? `💰 +${fmtNum(prize)} · ${blows}` : blows;
  }
  if (side === 'att') return t('wb.fight.dmg', { dmg: fmtNum(dealt), gold: fmtNum(lordsLoot(gold, !noneLeft)) });
  if (won) return withFee(t('war.fight.lostGold', { gold: fmtNum(gold) }), report);
  return side === 'help' ? '' : withFee(t('war.fight.heldFame', { fame: defenceFame() }), report);
}

function bossSummary(report: WarReport): BattleSummary {
  const { side, won = false, why, attName, defName, attDead = [], defDead = [], deadAtt = 0 } = report;
  const { ours, theirs, timeline } = sidesOf(report);
  const attacked = side === 'att';
  const heroes = attacked || !why ? ours.length : heroesAtHome(report);
  const down = attacked ? won : !won && deadAtt + attDead.length > 0;
  const fell = [(attacked ? attDead : defDead).length, down ? 1 : 0] as const;
  const sum = battleSummary([ours, theirs], timeline, {
    heroes: [(i) => i < heroes && isPerson(ours[i]), () => false],
    fell,
    gain: bossGain(report),
    good: attacked || !won,
  });
  const fought = down ? 'war.ep.subBossDown' : 'war.ep.subBossStand';
  const suffered = won ? 'war.ep.subBossRaided' : 'war.ep.subBossHeld';
  return {
    ...sum,
    heroes: [sum.heroes[0], Math.max(1, theirs.filter(({ mon }) => mon !== undefined).length)],
    sub: t(attacked ? fought : suffered, { foe: attacked ? defName : attName }),
    ...(attacked && !down && { head: t('war.ep.bossHit') }),
  };
}

/** The lords of a rally, whose troops come one after another; nothing when a lord came alone. */
function rallyPlayers({ att = [], ral = [], attName }: WarReport): BattleWave[] {
  const came = new Set(att.flatMap(({ u }) => (Number.isFinite(Number(u ?? '')) && u !== '' ? Number(u) : [])));
  if (came.size < 2) return [];
  const known = ral.map(({ u }) => u).filter((u) => came.has(u));
  return [...new Set([...known, ...came])].map((u, i) => {
    const lord = ral.find((one) => one.u === u);
    // A rally goes by its leader's name and the number of those who came along.
    const leader = i === 0 && attName.replace(/ \+\d+$/, '');
    return { u, name: lord?.n ?? (leader || t('war.epic.ally', { n: i + 1 })), bn: lord?.bn ?? 0 };
  });
}

/** Of a rally's losses those of the lord who reads of it. */
function ownLosses({ att = [], own = [], ownDead }: WarReport): Pick<BattleSummary, 'own'> {
  return ownDead && own.length < att.length ? { own: [ownDead.length, own.length] } : {};
}

export function epicOf(report: WarReport, kind: 'raid' | 'boss', gold: number): EpicRecord {
  const { side, attName, defName, why } = report;
  const waves = kind === 'raid' ? rallyPlayers(report) : [];
  const sum = { ...(kind === 'raid' ? raidSummary(report) : bossSummary(report)), ...ownLosses(report) };
  return {
    kind,
    gold,
    sum,
    ...(side === 'att' ? { names: [attName, defName], att: 0 } : { names: [defName, attName], att: 1 }),
    ...(waves.length > 0 && { waves }),
    ...(why?.sg.length && { eng: why.sg }),
  };
}

// How the defenders look from outside

/** In older reports a weapon has a name in the defender's language: there it is known by its pace. */
const weaponKind = ({ name, cd }: Fighter): string =>
  signedWeapon(name) ?? Object.entries(TOWER_SHOT_CD).find(([, pace]) => pace === cd)?.[0] ?? 'ballista';

/** The defenders with towers and weapons as the buildings they are; nothing when the counts don't tell which they are. */
export function siegeLook({ why, def = [] }: WarReport): Pick<BattleRecord, 'look'> {
  if (!why) return {};
  const { home, help, watch, towers, defs } = why;
  const people = home + help + watch;
  if (towers + defs === 0 || people + towers + defs !== def.length) return {};
  const kindOf = (fighter: Fighter, i: number): string => (i < people + towers ? 'tower' : weaponKind(fighter));
  const names = called(def);
  const look = names.map((one, i) => (i < people ? one : { ...one, mon: `bld:${kindOf(def[i] ?? one, i)}` }));
  return { look };
}
