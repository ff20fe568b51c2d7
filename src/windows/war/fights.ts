/*
 * Builds from a war report the title, the markup of the result and the settings of the replay.
 * `fightFromReport` hands it to one of four builders, asking for a nest first, then a caravan,
 * then a boss, and taking it for a raid otherwise. Each builder gets the two sides from `sidesOf`
 * and strings its result together from pieces that are empty where they don't apply.
 * `raidDefenceLog` puts a battle at the own city into the shape of a report and goes the same way.
 * Throughout, `won` in a report speaks of the attackers, whoever reads it.
 */
import { isHuntBoss } from '../../core/calendar';
import { esc } from '../../core/esc';
import { fmtNum, fmtPct, t } from '../../core/i18n';
import { mapBoss } from '../../core/map/land';
import { percent } from '../../core/math';
import { listed, said, spoken, type Words, words } from '../../core/said';
import { HOUR_MS } from '../../core/spans';
import { MAP_BOSSES, mapBossModel } from '../../core/tables/mapboss';
import type { Fighter } from '../../core/types/battle';
import type { BattleRecord } from '../../core/types/battlerecord';
import type { NewsRow } from '../../core/types/news';
import { SIEGE_ENGINES, WAR_MOVES } from '../../game/battles/moves';
import { eachDamage, movesBySide } from '../../game/battles/replay';
import { defenceFame, type RaidBattle, type RaidWhy } from '../../game/defence/raiddefence';
import { foeName } from '../../game/online/foes';
import { DEAD_LOCK_MS, HURT_MS, lordsLoot, RICH_MUL, SPOILS, TACTIC_EDGE } from '../../game/online/war';
import type { Helper, RallyMate } from '../../game/orders/war';
import type { CaravanLoad, WarReport } from '../../net/records/reports';
import { raidPartLabel } from '../kit/labels';
import { betterWords, tacticLabel } from './plan';
import { revengeButton, revengePerks } from './reports';
import {
  epicOf,
  feeText,
  heldGain,
  movesFree,
  plunder,
  powersOf,
  sidesOf,
  siegeLook,
  spoils,
  withFee,
} from './summary';
import { weakness } from './war';

/** Turns a report into a fight that can be replayed: we are always on the left. */

const para = (cls: string, text: string): string => (text ? `<div class="${cls}">${text}</div>` : '');
/**
 * An empty text gives no element at all, so callers can join optional parts without asking first.
 */
const small = (text: string): string => (text ? `<small class="muted">${text}</small>` : '');
/**
 * Escapes the joined list, so the outcome is ready for markup and mustn't be escaped again.
 */
const names = (list: readonly string[] = []): string => esc(list.map(foeName).join(', '));

/** Of all who fell in a rally those of the lord's allies: one of them may be called like one of his. */
function alliesDead(attDead: readonly string[], ownDead: readonly string[]): string[] {
  // A copy, as names are struck from it below and the report has to stay whole.
  const own = [...ownDead];
  // Each own name strikes out one of the fallen only: Kaya, Ece, Kaya less one Kaya leaves Ece and
  // Kaya. A plain test for the name would lose the ally's Kaya too.
  return attDead.filter((name) => {
    const place = own.indexOf(name);
    if (place >= 0) own.splice(place, 1);
    return place < 0;
  });
}

/**
 * Without `ownDead` all fallen attackers count as the reader's, which leaves no allies. Helpers
 * read the list from the defenders' side.
 */
function fallenHtml({ side, attDead = [], defDead = [], ownDead = attDead }: WarReport, locked: boolean): string {
  const [ours, theirs] = side === 'att' ? [ownDead, defDead] : [defDead, attDead];
  const allies = side === 'att' ? alliesDead(attDead, ownDead) : [];
  const key = locked ? 'war.fight.deadLocked' : 'war.fight.dead';
  const lost = ours.length ? t(key, { names: names(ours), h: Math.round(DEAD_LOCK_MS / HOUR_MS) }) : '';
  // Nobody counts the guards who come after them.
  const back = side !== 'att' && ours.some((name) => foeName(name) === name) ? ` (${t('result.revive')})` : '';
  // `back` can only be filled where `ours` has names, so it never stands without the list before
  // it.
  return [
    para('bad', lost + back),
    para('muted', allies.length ? t('war.fight.allyDead', { names: names(allies) }) : ''),
    para('muted', theirs.length ? t('war.fight.foeDead', { names: names(theirs) }) : ''),
  ].join('');
}

/** Where nobody dies. */
const hurtHtml = (n: number): string => (n > 0 ? para('muted', t('nest.fight.hurt', { n, h: HURT_MS / HOUR_MS })) : '');

// Why it ended so

function defenceBreakdown(why: RaidWhy, attacked: boolean): string {
  const { tac, edge, home, help, watch, towers, defs, wall, ally, site, muster } = why;
  // The edge is counted from the attacker: above 0 his tactic prevailed, below 0 the defender's.
  const ours = attacked ? edge > 0 : edge < 0;
  const verdict =
    edge === 0
      ? t('war.fight.tacEven')
      : t(ours ? 'war.fight.tacUs' : 'war.fight.tacThem', { n: percent(TACTIC_EDGE) });
  // Whoever prevailed needs no advice. Otherwise, after a draw too, he is told what beats the
  // tactic of the other side: the attacker looks at tac[1], the defender at tac[0].
  const better = ours ? '' : ` · ${spoken(betterWords(attacked ? tac[1] : tac[0]))}`;
  // The heroes at home are named even when there are none, so the list is never empty; the other
  // parts drop out at zero. `site` can go either way, so its sign is written by hand before the
  // absolute value: -0.1 becomes −10%.
  const parts = [
    t('war.fight.whyHome', { n: home }),
    help ? t('war.fight.whyHelp', { n: help }) : '',
    watch ? t('war.fight.whyWatch', { n: watch }) : '',
    towers ? t('war.fight.whyTowers', { n: towers }) : '',
    defs ? t('war.fight.whyDefs', { n: defs }) : '',
    wall > 0 ? t('war.fight.whyWall', { n: percent(wall) }) : '',
    ally > 0 ? t('war.fight.whyAlly', { n: percent(ally) }) : '',
    site ? t('war.fight.whySite', { n: `${site > 0 ? '+' : '−'}${fmtPct(percent(Math.abs(site)))}` }) : '',
    muster ? t('war.fight.whyMuster') : '',
  ].filter(Boolean);
  const tactics = `${t('war.fight.tac', { att: tacticLabel(tac[0]), def: tacticLabel(tac[1]) })} → ${verdict}${better}`;
  // `powersOf` gives the attackers first, whoever reads the report.
  const [att, def] = powersOf(why).map((power) => `⚔️\u00a0${fmtNum(power)}`);
  const power = t('war.fight.whyPow', { att, def });
  return `${small(tactics)}<br>${small(t('war.fight.why', { list: parts.join(' · ') }))}<br>${small(power)}`;
}

function movesPlayed(report: WarReport, attacked: boolean): string {
  const { side: part, timeline = [], why, unplayed } = report;
  const played = movesBySide(timeline);
  // Helpers fight on the side of the city and so share place 1 with the defender.
  const us = attacked ? 0 : 1;
  // Unites what was readied with what was played, each move once. What was readied but never
  // played is shown muted further down.
  const ours = [...new Set([...(why?.mv[us] ?? []), ...played[us]])];
  // Of the foe only the moves that were played are told; those he held ready in vain stay unknown
  // to the reader.
  const theirs = [...new Set(played[1 - us])];
  if (!ours.length && !theirs.length) return '';
  const label = (id: string): string => `${WAR_MOVES[id]?.icon ?? ''} ${t(`war.mv.${id}`)}`;
  const own = ours.map((id) =>
    played[us].includes(id) ? label(id) : `<span class="muted" title="${esc(t('war.mv.idle'))}">${label(id)}</span>`,
  );
  const side = (cls: string, list: readonly string[]): string =>
    `<span class="${cls}">${list.join(', ') || t('war.mv.none')}</span>`;
  // An attacker reads how many moves were left over, a defender what `movesFree` makes of his. A
  // helper reads nothing about costs.
  const spared = { att: unplayed ? said('result.moves', { n: unplayed }) : '', def: movesFree(report), help: '' }[part];
  const free = spared && ` ${small(`(${spoken(spared)})`)}`;
  return para('', t('war.mv.played', { list: `${side('own', own)}${free} ⚔ ${side('foe', theirs.map(label))}` }));
}

function enginesPlayed({ timeline = [], why }: WarReport, attacked: boolean): string {
  const fired = new Set(timeline.flatMap(({ en }) => en ?? []));
  // The attacker sees all engines he brought, the idle ones muted. The defender sees only those
  // that fired, so he doesn't learn what else stood before his wall.
  const engines = (why?.sg ?? []).filter(([kind]) => attacked || fired.has(kind));
  if (!engines.length) return '';
  const list = engines.map(([kind, lv]) => {
    const text = `${SIEGE_ENGINES[kind]?.icon ?? ''} ${t('war.eng.lvName', { name: t(`kk.eng.${kind}`), lv })}`;
    return fired.has(kind) ? `<b>${text}</b>` : `<span class="muted" title="${esc(t('war.eng.idle'))}">${text}</span>`;
  });
  return para(attacked ? 'own' : 'foe', t('war.eng.played', { list: list.join(', ') }));
}

// Raids

type Turned = Pick<WarReport, 'sleep' | 'turned' | 'unplayed'>;

/** Why our own party turned back, and that it has cost us nothing. */
export function turnedLines(foe: string, { sleep, turned, unplayed }: Turned): Words[] {
  // When the party turned back for 'ally' or 'gone', no shield was the reason, and that line falls
  // away.
  const shield =
    turned === 'ally' || turned === 'gone' ? '' : said(`war.fight.${sleep ? 'sleep' : 'bounced'}`, { foe });
  const why = turned ? said(`war.fight.turned.${turned}`, { foe }) : '';
  const moves = unplayed ? said('war.fight.unplayed') : '';
  // The reasons share one line. After it comes that nobody was hurt, and then, if there were any,
  // the unplayed moves.
  return [listed([shield, why].filter(Boolean), ' '), said('war.fight.unhurt'), moves].filter(Boolean);
}

type Mate = Pick<RallyMate, 'name' | 'noneLeft'> & { readonly gold?: number };

/** One of those who have shared a victory, and what comes to him of it. */
export const mateWords = ({ name, gold = 0, noneLeft }: Mate): Words =>
  gold > 0 ? words`${name}\u00a0(+${lordsLoot(gold, !noneLeft)})` : name;

/** What each lord of a rally has won; an older report doesn't tell. */
function sharesHtml({ who = [] }: WarReport): string {
  // A single lord has nobody to share with, and where no gold is noted there is nothing to tell.
  const shared = who.length > 1 && who.some(({ gold = 0 }) => gold > 0);
  return shared ? para('muted', t('war.fight.shares', { names: esc(spoken(listed(who.map(mateWords)))) })) : '';
}

/** Whose heroes stood by the city of that name, or by ours, and how many in all. */
export function stoodRow(stood: readonly Helper[] = [], city: Words = ''): NewsRow<Words>[] {
  const n = stood.reduce((sum, lord) => sum + lord.n, 0);
  // No helpers, no row: callers can spread or map the result without a check.
  if (!n) return [];
  const label = city ? said('war.fight.stood', { foe: city }) : said('war.fight.stoodOwn');
  return [[words`🤝 ${label}`, words`${listed(stood.map(({ name }) => name))} (${said('ally.helpN', { n })})`]];
}

/**
 * The words of the row hold names as they were given, so the finished line is escaped here, once.
 * The defender gets an empty city, which chooses the wording for his own.
 */
const stoodHtml = ({ side, stood, defName }: WarReport): string =>
  stoodRow(stood, side === 'def' ? '' : defName)
    .map(([label, value]) => para('muted', esc(`${spoken(label)}: ${spoken(value)}`)))
    .join('');

/** What has changed hands, and why it was more than usual. */
function plunderWhy(report: WarReport): string {
  // An hour of 1 means no surcharge and says nothing; 1.5 is told as +50%.
  const { hour = 1, rich } = report.why ?? {};
  const more = [
    hour > 1 ? t('war.fight.whyHour', { n: percent(hour - 1) }) : '',
    rich ? t('war.fight.whyRich', { n: percent(RICH_MUL - 1) }) : '',
  ].filter(Boolean);
  return plunder(report) + (more.length ? ` (${more.join(' · ')})` : '');
}

/** So many border hexes have changed hands, until the banner comes down. */
export const landWords = (n: number, attacked: boolean): Words =>
  said(`war.fight.land.${attacked ? 'won' : 'lost'}`, { n, h: SPOILS.ms / HOUR_MS });

/** Whoever came for our city has found a shield before it. */
const shutOutHtml = ({ sleep }: WarReport, foe: string): string =>
  para('muted', t(`war.fight.${sleep ? 'sleepDef' : 'shieldDef'}`, { foe }));

function raidOutcome(report: WarReport, attacked: boolean): string {
  const { won, bounced, mul = 1, attName, defName, land = 0, noneLeft } = report;
  // Escaped at the start, since the branches below put it into markup, partly by way of
  // `turnedLines`, which doesn't escape.
  const foe = esc(attacked ? defName : attName);
  // Has to come before `won` is asked: at a shield there was no fight, so neither victory nor
  // loot, land or fee may be told.
  if (bounced) {
    if (!attacked) return shutOutHtml(report, foe);
    return turnedLines(foe, report)
      .map((line) => para('muted', spoken(line)))
      .join('');
  }
  const border = land > 0 ? para(attacked ? 'goldc' : 'bad', spoken(landWords(land, attacked))) : '';
  if (attacked) {
    // `mul` of 0.5 gives 50 and a line that the victory or defeat was worth less; 1 gives 100 and
    // no line.
    const weak =
      percent(mul) < 100
        ? para('muted', t(weakness(mul) === 'less' ? 'war.fight.weak' : 'war.fight.weaker', { n: percent(mul) }))
        : '';
    if (!won) return para('bad', t('war.fight.repelled')) + para('muted', feeText(report)) + weak;
    // The other wording needs both: nobody left to carry the loot, and gold that came all the
    // same.
    const end = t(noneLeft && report.loot?.gold ? 'result.raid.paid' : 'war.fight.raided');
    return para('good', end) + para('goldc', withFee(plunderWhy(report), report)) + border + sharesHtml(report) + weak;
  }
  // From here on the reader stood in the city, so `won` is bad news for him.
  if (won) return para('bad', t('war.fight.lost')) + para('muted', withFee(plunderWhy(report), report)) + border;
  // A helper learns that the city has held; fame and fee belong to its lord and aren't shown to
  // him.
  if (report.side === 'help') return para('good', t('war.fight.held'));
  return para('good', t('war.fight.held')) + para('goldc', withFee(heldGain(report), report));
}

/** The grounds before a besieged city, by day and by night. */
const SIEGE_LAIR = { day: 9, night: 10 } as const;

/** What a siege looks like to those who lay it. */
function siegeOf(report: WarReport): Partial<BattleRecord> {
  const { why, defName } = report;
  const watch = { watch: t('war.fight.watchSiege'), watchTitle: t('war.fight.watchSiegeT', { foe: defName }) };
  // A report without `why` doesn't tell the tactics, so it gets the ground by day and no siege
  // details.
  if (!why) return { ...watch, lair: SIEGE_LAIR.day };
  const [tac, dtac] = why.tac;
  // Only the attacker's 'night' makes it dark. The engines are left out when there are none, and
  // `siegeLook` comes last, so its fields win over those above.
  return {
    ...watch,
    lair: tac === 'night' ? SIEGE_LAIR.night : SIEGE_LAIR.day,
    siege: { tac, dtac, ...(why.sg.length > 0 && { eng: why.sg }) },
    ...siegeLook(report),
  };
}

/** Its own title, unless we only stood by another city. */
const titleOf = ({ side, attName, defName }: WarReport, own: string): string =>
  side === 'help' ? `🤝 ${t('ally.rep.help', { ally: defName, foe: attName })}` : own;

function raidFight(report: WarReport): BattleRecord {
  const {
    side,
    part = 'treasury',
    bounced,
    perk,
    why,
    rv,
    attName,
    defName,
    timeline = [],
    loot,
    att = [],
    own = [],
  } = report;
  const attacked = side === 'att';
  const foe = attacked ? defName : attName;
  // Without blows there is nothing to replay, and neither an epic nor a siege is added below.
  const fought = !bounced && timeline.length > 0;
  // A raid that a shield turned away has no tactics, engines or moves to explain.
  const details = bounced
    ? ''
    : para('', revengePerks(perk)) +
      stoodHtml(report) +
      (why ? defenceBreakdown(why, attacked) : '') +
      (side === 'def' && report.won && why?.all
        ? para('muted', t('result.raided.uncalled', { n: why.home, all: why.all }))
        : '') +
      enginesPlayed(report, attacked) +
      movesPlayed(report, attacked);
  const { gold = 0 } = loot ?? {};
  const revenge = !attacked && rv ? revengeButton(report) : '';
  // For the defender `won` means that the raiders got through: then it is 'defTitle', otherwise
  // 'heldTitle'. The shield is asked first, as nobody has won there.
  const name = attacked ? 'attTitle' : bounced ? 'shutTitle' : report.won ? 'defTitle' : 'heldTitle';
  const title = t(`war.fight.${name}`, { foe, part: raidPartLabel(part) });
  // The title gets the plain names, as it is a text; only `result` is markup. `own` is passed on
  // only where it is a part of the party, such as 2 places of 12, so a lone lord isn't told apart
  // from allies he doesn't have.
  return {
    title: titleOf(report, title),
    ...sidesOf(report),
    ...(attacked && own.length < att.length && { own }),
    result: raidOutcome(report, attacked) + details + revenge + fallenHtml(report, attacked),
    ...(fought && { epic: epicOf(report, 'raid', attacked ? lordsLoot(gold, !report.noneLeft) : gold) }),
    ...(fought && attacked && siegeOf(report)),
  };
}

// Bosses

/** Who of ours did how much of what counted: a shield stops a part of their blows, and an alliance adds to them. */
function damageTables({ att = [], timeline = [], own, who = [], attDead = [], dealt = 0 }: WarReport): string {
  // Damage by place in the party, not by name, as two heroes may be called alike. Healing and the
  // blows of the other side don't count.
  const blows = new Map<number, number>();
  eachDamage(timeline, ({ side, heal }, fighter, amount) => {
    if (side === 0 && !heal) blows.set(fighter, (blows.get(fighter) ?? 0) + amount);
  });
  const table = (title: string, rows: readonly (readonly [name: string, damage: number])[]): string => {
    // The 1 keeps the shares at 0 where nobody did any damage, instead of dividing by zero.
    const total = rows.reduce((sum, [, damage]) => sum + damage, 0) || 1;
    // Sorts a copy, so the order of the caller's rows stays. The medals go to the first three, the
    // rest get their number.
    const cells = [...rows]
      .sort((a, b) => b[1] - a[1])
      .map(([name, damage], i) => {
        const share = t('wb.card.pct', { n: percent(damage / total) });
        return `<span>${['🥇', '🥈', '🥉'][i] ?? `${i + 1}.`} ${name}</span><span>${fmtNum(Math.round(damage))} <small class="muted">${share}</small></span>`;
      });
    return `<h3>${title}</h3><div class="kv">${cells.join('')}</div>`;
  };
  const places = own ?? [...att.keys()];
  const all = places.reduce((sum, i) => sum + (blows.get(i) ?? 0), 0);
  // Spreads what counted in the proportion of the raw blows. With blows of 300 and 100 and `dealt`
  // at 200 the factor is 0.5, so the heroes are credited with 150 and 50. If either sum is 0, the
  // blows stand as they are.
  const counted = all > 0 && dealt > 0 ? dealt / all : 1;
  // The names are escaped here because `table` puts them into the markup unchanged. A place
  // without a fighter is left out.
  const ours = places.flatMap((i) => {
    const name = att[i]?.name;
    if (name === undefined) return [];
    return [[esc(name) + (attDead.includes(name) ? ' 💀' : ''), counted * (blows.get(i) ?? 0)] as const];
  });
  const lords =
    who.length > 1
      ? table(
          t('wb.fight.byPlayer'),
          who.map(({ name, dmg }) => [esc(name), dmg] as const),
        )
      : '';
  return table(t('wb.fight.byHero'), ours) + lords;
}

/** Where a boss of the map is fought. */
function lairOf(boss: number): Partial<BattleRecord> {
  const model = mapBossModel(boss);
  const lair = MAP_BOSSES[model]?.lair;
  // A boss without a lair of its own leaves ground and labels unset.
  if (lair === undefined) return {};
  return { lair: model, watch: t('wb.fight.watch', { lair }), watchTitle: t('wb.fight.watchTitle', { lair }) };
}

/** Who comes out of a nest, by its stars. */
const NEST_GUARDS = ['atkopek', 'fenyra', 'ogrechief', 'blackhorn', 'demon'] as const;

/** A boss or a nest by its name and in its own body; the server only says that it is a beast. */
function inOwnWords(report: WarReport): WarReport {
  const { side, boss, star = 1, att = [], def = [] } = report;
  const name = boss === undefined ? foeName(report.defName) : mapBoss(boss).name;
  // Stars count from 1, so 3 stars take the third guard. A number outside the list, or a boss
  // without a body, falls back to the first. Boss 0 is a boss as well, hence the test for
  // undefined.
  const mon = (boss === undefined ? NEST_GUARDS[star - 1] : mapBoss(boss).mon) ?? NEST_GUARDS[0];
  const called = (foes: readonly Fighter[]): Fighter[] => foes.map((foe) => ({ ...foe, name, mon }));
  // The foe is `def` when we attacked, and `att` when it came to a city. Fighters and report are
  // copied, so the one passed in keeps its names.
  return side === 'att'
    ? { ...report, defName: name, def: called(def) }
    : { ...report, attName: name, att: called(att) };
}

function bossFight(told: WarReport): BattleRecord {
  // Must come first: the names taken below are those that `inOwnWords` has put in.
  const report = inOwnWords(told);
  const { side, boss = 0, won = false, bounced, apart, dealt = 0, loot, noneLeft, timeline = [] } = report;
  const { attName, defName } = report;
  const attacked = side === 'att';
  const foe = esc(attacked ? defName : attName);
  // An attacker reads the gold as `lordsLoot` gives it, a city that was struck its whole loss.
  const gold = fmtNum(attacked ? lordsLoot(loot?.gold ?? 0, !noneLeft) : (loot?.gold ?? 0));
  const damage = t('wb.fight.dmg', { dmg: fmtNum(dealt), gold });
  const fought = won
    ? para('good', t('wb.fight.killed', { foe })) + para('goldc', damage)
    : para('goldc', t('wb.fight.fought', { foe })) + para('goldc', damage);
  // Seen from the city, where `won` means that the boss got through. Then gold is lost; otherwise
  // the defence earns fame. The fee is told in both cases.
  const struck = won
    ? para('bad', t('wb.fight.lost', { foe })) +
      para('muted', withFee(t('war.fight.lostGold', { gold }), report)) +
      para('muted', t('wb.fight.spend'))
    : para('good', t('wb.fight.held', { foe })) +
      para('goldc', withFee(t('war.fight.heldFame', { fame: defenceFame() }), report));
  const helped = para(won ? 'bad' : 'good', t(won ? 'war.ep.subBossRaided' : 'war.ep.subBossHeld', { foe }));
  const met = bounced ? para('muted', t(apart ? 'wb.log.apart' : 'wb.fight.gone', { foe })) : fought;
  // All three texts are ready and the side of the reader picks one, so a new side needs an entry
  // here.
  const outcome = { att: met, def: bounced ? shutOutHtml(report, foe) : struck, help: helped }[side];
  // The tables add up the blows of side 0, which are ours only when we attacked.
  const tables = attacked && timeline.length ? damageTables(report) : '';
  const { attDead = [], ownDead = attDead } = report;
  // Against a boss of the hunt nobody dies: the fallen are told as a number of hurt heroes,
  // without names.
  const lost = isHuntBoss(boss) ? hurtHtml(ownDead.length) : fallenHtml(report, false);
  const part = raidPartLabel('treasury');
  const came = t(bounced ? 'war.fight.shutTitle' : 'wb.fight.defTitle', { foe: attName, part });
  const title = attacked ? t('wb.fight.attTitle', { foe: defName }) : came;
  // The last line gives the replay its own closing words for an attack that the boss outlived,
  // which isn't an ordinary defeat.
  return {
    title: titleOf(report, title),
    ...sidesOf(report),
    result: outcome + stoodHtml(report) + lost + tables,
    ...(!bounced && timeline.length > 0 && { epic: epicOf(report, 'boss', 0) }),
    ...(attacked && lairOf(boss)),
    ...(attacked && !won && { ends: [t('view.arenashow.victory'), t('view.arenashow.stands')] as const }),
  };
}

// Nests

function nestFight(told: WarReport): BattleRecord {
  const report = inOwnWords(told);
  const { won = false, bounced, apart, dealt = 0, left = 0, star = 1, split, hurt = 0, gold = 0 } = report;
  const { timeline = [], defName } = report;
  const foe = esc(defName);
  // What is left of the nest is rounded, as blows can leave a fraction.
  const damage = para('muted', t('nest.fight.dmg', { dmg: fmtNum(dealt), left: fmtNum(Math.round(left)) }));
  const prize = gold ? para('goldc', `💰 +${fmtNum(gold)}`) : '';
  const outcome = won ? para('good', t('nest.fight.killed', { foe })) : para('goldc', t('nest.fight.fought', { foe }));
  const fought = !bounced && timeline.length > 0;
  // These lines follow whether the party fought or turned back; each is empty where its field is
  // missing.
  const details = [
    split ? para('bad', t('nest.log.split')) : '',
    hurtHtml(hurt),
    timeline.length ? damageTables(report) : '',
  ];
  return {
    title: t('nest.fight.title', { foe: defName }),
    ...sidesOf(report),
    result:
      (bounced ? para('muted', t(apart ? 'nest.fight.few' : 'nest.fight.gone', { foe })) : outcome + prize + damage) +
      details.join(''),
    ...(fought && { epic: epicOf(report, 'boss', 0) }),
    // The more stars, the deeper the den.
    lair: star - 1,
    watch: t('wb.fight.watch', { lair: defName }),
    watchTitle: t('wb.fight.watchTitle', { lair: defName }),
    ...(!won && { ends: [t('view.arenashow.victory'), t('view.arenashow.stands')] as const }),
  };
}

// Caravans

function loadText({
  gold,
  goods,
}: {
  readonly gold: number;
  readonly goods: Readonly<Record<string, number>>;
}): string {
  // Gives an empty string for an empty load, and both callers put their own words in its place.
  return [...(gold > 0 ? [`💰 ${fmtNum(gold)}`] : []), ...spoils({ goods })].join(' · ');
}

function caravanOutcome(report: WarReport, load: CaravanLoad): string {
  const { side, car, won, bounced, fame = 0, foe: name } = report;
  const foe = esc(name);
  // Of what robbers carry home, they keep a part.
  const taken = load.took && { ...load.took, gold: side === 'att' ? lordsLoot(load.took.gold) : load.took.gold };
  // Three cases: no `took` gives no line, a `took` with nothing in it says so, and anything else
  // is listed.
  const took = taken ? para('goldc', loadText(taken) || t('car.tookNone')) : '';
  // 2 stands for a caravan that has arrived. It is asked first, since what follows speaks of a
  // robbery from one side or the other.
  if (car === 2) {
    const come = t(load.role === 'to' ? 'car.fight.got' : 'car.fight.sent', { foe });
    const way = load.safe ? para('good', t('car.fight.safe')) : para('muted', t('car.fight.wasRobbed'));
    return para('good', `${come} ${loadText(load) || '—'}${fame > 0 ? ` · ⭐ +${fame}` : ''}`) + way;
  }
  if (side === 'att') {
    // A robbery that never came to blows gives its reason, with 'gone' where the report names
    // none.
    if (bounced) return para('muted', t(`car.fight.why.${load.why ?? 'gone'}`));
    return won ? para('good', t('car.fight.robbed')) + took : para('bad', t('car.fight.repelled'));
  }
  return won ? para('bad', t('car.fight.lost', { foe })) + took : para('good', t('car.fight.held', { foe }));
}

function caravanFight(report: WarReport): BattleRecord {
  const { side, car, cv, foe, foeId, won } = report;
  const load: CaravanLoad = cv ?? { from: report.defName, to: '', esc: [], gold: 0, goods: {} };
  const attacked = side === 'att';
  const riders = load.esc.length ? ` · 🛡️ ${names(load.esc)}` : '';
  const robbery = attacked ? 'car.fight.attTitle' : 'car.fight.defTitle';
  // Only an owner whose caravan was robbed gets the button, and only if the robber has an id to
  // send with it.
  const answer = car === 1 && !attacked && won && foeId;
  // A robbery gives no right of revenge.
  const raid =
    answer && `<button class="btn sm gold" data-act="revenge" data-v="${foeId}">${t('world.card.raid')}</button>`;
  // `won` stands after `sidesOf` to override it: an arrival is always good news. The fallen are
  // listed for robberies only.
  return {
    title: t(car === 2 ? 'car.fight.arriveTitle' : robbery, { foe }),
    ...sidesOf(report),
    ...(car === 2 && { won: true }),
    result: [
      caravanOutcome(report, load),
      para('', small(`🐫 ${[load.from, load.to].filter(Boolean).map(esc).join(' → ')}${riders}`)),
      car === 1 ? fallenHtml(report, attacked) : '',
      raid || '',
    ].join(''),
  };
}

export function fightFromReport(report: WarReport): BattleRecord {
  const { nest, cv, boss } = report;
  // Compares with undefined because the number 0 belongs to a boss too.
  const other = boss === undefined ? raidFight : bossFight;
  // The order decides where a report carries several of these fields: the nest wins over the
  // caravan, and both over a boss.
  const fight = (nest ? nestFight : cv ? caravanFight : other)(report);
  // A road has no ground of its own to show.
  return { ...fight, show: !cv && fight.timeline.length > 0 };
}

/** A raid on the own city, from what the battle left there. */
export function raidDefenceLog(
  battle: RaidBattle,
  foe: string,
  city: string,
  part: string,
  now: number,
  rally: WarReport['ral'] = [],
): BattleRecord {
  const { won, loot, deadAtt, deadDef, att } = battle;
  // `deadAtt` holds places in the attacking party, while `deadDef` already holds names. A place
  // that nobody fills gives an empty name.
  const fallen = (i: number): string => (att[i] as Fighter | undefined)?.name ?? '';
  // The battle is spread first, so the fields below replace its lists of the dead with counts.
  // Loot, timeline and `why` pass through as they are. A rally is noted only from two lords on.
  return fightFromReport({
    ...battle,
    id: 0,
    time: now,
    side: 'def',
    foe,
    part,
    won,
    gold: loot.gold,
    seen: true,
    deadAtt: deadAtt.length,
    deadDef: deadDef.length,
    attName: foe,
    defName: city,
    attDead: deadAtt.map(fallen),
    defDead: deadDef,
    ...(rally.length > 1 && { rally: rally.length, ral: rally }),
  });
}
