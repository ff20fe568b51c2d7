/*
 * Builds the HTML of the cards and lists for bosses, nests, hills, caravans and declared battles
 * from what a WorldMapWindow holds at the moment of the call. The functions return strings and
 * attach no handlers; a button carries its action in `data-w` and, where it needs one, its target
 * in `data-v`. Positions and remaining times are worked out from `map.now()`, so a card is right
 * only for the moment it was built. The cards of bosses, nests and caravans share `map.compose`,
 * the party being put together: they first drop one meant for another target and then show either
 * its form or the usual actions.
 */
import { beastPicture, bossFigure } from '../../art/pictures/lord';
import { ALLY_BOSS_AKCE, hillDayWindow, isHuntBoss } from '../../core/calendar';
import { esc } from '../../core/esc';
import { capital, fmtNum, fmtPct, inWords, t } from '../../core/i18n';
import { mapBoss } from '../../core/map/land';
import { percent } from '../../core/math';
import { DAY_MS, HOUR_MS } from '../../core/spans';
import { hallLevel } from '../../core/state/city';
import { isAllianceBossTier, MAP_BOSS_RANK_SHARES, MAP_BOSS_SHARE, MAP_BOSS_TROPHIES } from '../../core/tables/mapboss';
import { MATERIAL_BY_ID } from '../../core/tables/materials';
import { RELIC_BY_ID } from '../../core/tables/relics';
import { agoText, durationText } from '../../core/timefmt';
import { ALLY_BOSS_LEVELS } from '../../game/online/alliance';
import { signUpOpen } from '../../game/online/entry';
import {
  DECLARE_COST,
  DECLARE_MIN_PREP_MS,
  declareCost,
  guardShare,
  HILL_DAY_CALL,
  HILL_HELD_MS,
  HILLS,
  hillBattleAt,
  hillGold,
  hillGuard,
  victoryPrize,
} from '../../game/online/pvp';
import { nestName } from '../../game/online/season';
import { HURT_SPAN } from '../../game/online/war';
import { REALM_HALL } from '../../game/town/lord';
import { CARAVAN_ROB_SHARE } from '../../game/town/newage';
import type { FieldEntry } from '../../net/records/pvp';
import type { CaravanEntry, DamageRow, FinalRanking, NestEntry, WorldBossEntry } from '../../net/records/world';
import { barHtml, firstName, tipped } from '../../windows/kit/kit';
import { bossTierLabel, hillGain, hillName } from '../../windows/kit/labels';
import { heldText, mostText, safeText, strengthText } from '../../windows/pvp/field';
import { missing } from '../../windows/pvp/fit';
import { asKnown, attackText, chanceIfAll, chanceText } from '../../windows/pvp/odds';
import { tagged } from '../../windows/pvp/pieces';
import { aheadText, minutesGold } from '../../windows/pvp/terms';
import { composeHtml } from './compose';
import { nestCardHtml, placeActs, rallyButton } from './nests';
import { armySection, rallyLine, rallyOn } from './parties';
import { bossPos, caravanPos } from './places';
import { toCaravan } from './plan';
import type { WorldMapWindow } from './window';

/** The cards of what stands or travels on the map besides cities: bosses, nests, hills and caravans. */

export interface Point {
  readonly x: number;
  readonly y: number;
}

/**
 * Neither part is escaped here, since values may contain markup of their own. Whoever passes a
 * player's text must escape it first.
 */
const row = (label: string, value: string | number): string => `<span>${label}</span><b>${value}</b>`;

/** Whole kilometres from the own city. */
const distanceTo = ({ mine }: WorldMapWindow, { x, y }: Point): number | null =>
  mine ? Math.round(Math.hypot(x - mine.x, y - mine.y)) : null;

/**
 * Only null, for a map without an own city, leaves the row out. A distance of 0 is still shown.
 */
const distRow = (dist: number | null): string =>
  dist === null ? '' : row(t('world.card.dist'), t('world.card.km', { n: dist }));

// Bosses

/** All bosses of the world: those that stand, and those that will be back. */
export function bossList(map: WorldMapWindow): string {
  const { data } = map;
  const now = map.now();
  // The entries are copied before sorting, because `sort` works in place and would reorder the
  // list that the map keeps.
  const live = [...(data?.bosses ?? [])].sort((a, b) => a.tier - b.tier);
  // A fallen boss stays listed while its return lies ahead or as long as there is a final ranking
  // to open.
  const fallen = (data?.bossDead ?? []).filter(({ respawn, fin }) => respawn > now || fin);
  if (!live.length && !fallen.length) return '';
  const buttons = live.map((boss) => {
    const { tier } = boss;
    const { icon, mon, name } = mapBoss(tier);
    const called = [esc(name), bossTierLabel(tier)].filter(Boolean).join(' · ');
    // Hunt bosses show no health at all, hence null and not 0, which would draw an empty bar. The
    // lower bound of 1 avoids a division by zero.
    const share = isHuntBoss(tier) ? null : healthNow(map, boss) / Math.max(1, boss.max);
    const health = share === null ? '' : ` · ${fmtPct(percent(share))}`;
    const bar = share === null ? '' : barHtml(100 * share, 'red');
    return `<button class="btn sm wbb" data-w="boss" data-v="${tier}"><i>${beastPicture(icon, mon)}</i><span>${called}${health}${bar}</span></button>`;
  });
  const gone = [...fallen]
    .sort((a, b) => a.tier - b.tier)
    .map(({ tier, respawn, fin }) => {
      const back = t('wb.card.respawn', { time: durationText(respawn - now) });
      const { icon } = mapBoss(tier);
      // Only a boss with a final ranking becomes a button, as its card would have nothing to tell
      // without one.
      return fin
        ? `<button class="btn sm" data-w="fin" data-v="${tier}">${icon} 🏆 · ${back}</button>`
        : `<span class="muted">${icon} ${back}</span>`;
    });
  const part = (rows: readonly string[]): string =>
    rows.length ? `<div class="wparts wbl">${rows.join('')}</div>` : '';
  return `<div class="wsec"><b>${t('wb.list')}</b>${part(buttons)}${part(gone)}</div>`;
}

/**
 * `last` is the name of whoever struck the last blow, so the mark is set by comparing names. Left
 * out, it is empty and no row is marked, as in the ranking of a boss that still stands.
 */
function rankRows(map: WorldMapWindow, rows: readonly DamageRow[], total: number, last = ''): string {
  const cells = rows.map(({ id, name, dmg }, i) => {
    const own = id === map.data?.me;
    const tag = map.cityOf(id)?.tag;
    const place = ['🥇', '🥈', '🥉'][i] ?? `${i + 1}.`;
    const you = own ? ` <small>(${t('wb.card.you')})</small>` : '';
    const blow = last && name === last ? ` <span title="${t('wb.card.lastHit')}">🗡️</span>` : '';
    const cls = own ? ' class="goldc"' : '';
    // With a total of 0 the share is 0 instead of the result of a division by zero. A row of 9 out
    // of a total of 36 is a share of 0.25.
    const share = t('wb.card.pct', { n: total ? percent(dmg / total) : 0 });
    return `<span${cls}>${place} ${tag ? `[${esc(tag)}] ` : ''}${esc(name)}${you}${blow}</span><b${cls}>${fmtNum(dmg)} <small class="muted">${share}</small></b>`;
  });
  return `<div class="kv">${cells.join('')}</div>`;
}

/**
 * The order of the checks matters: a march or a fight is reported first, whatever kind of boss it
 * is. Only then come the deadlines of hunt and alliance bosses, and last the others, which either
 * stay where they are or have a time at which their rage comes.
 */
function bossStatus(map: WorldMapWindow, boss: WorldBossEntry): string {
  const now = map.now();
  const { state, toName = '?', arrive = 0, tier, until = 0, ally, rage = 0 } = boss;
  const def = esc(toName);
  const left = (end: number): { time: string } => ({ time: durationText(end - now) });
  if (state === 'march') return `<div class="wnote bad">${t('wb.card.march', { def, ...left(arrive) })}</div>`;
  if (state === 'fight') return `<div class="wnote bad">${t('wb.card.fight', { def })}</div>`;
  if (isHuntBoss(tier)) return `<div class="wnote goldc">${t('hunt.card.until', left(until))}</div>`;
  if (ally) return `<div class="wnote goldc">${t('aboss.tier')} · ${t('aboss.card.until', left(until))}</div>`;
  return `<div class="wnote muted">${mapBoss(tier).still ? t('wb.card.still') : t('wb.card.rage', left(rage))}</div>`;
}

function bossRewards(tier: number): string {
  if (isHuntBoss(tier)) return t('hunt.card.rewards');
  if (isAllianceBossTier(tier)) return `${t('aboss.card.rewards')} 🪙 ${t('plan.coins', { n: ALLY_BOSS_AKCE.base })}`;
  // `cap` falls back to `hitMins`, which works only because `hitMins` is taken out before it in
  // the same pattern.
  const { relic, mats, titan, hitMins, cap = hitMins } = mapBoss(tier);
  const trophy = RELIC_BY_ID[relic];
  return t('wb.card.rewards', {
    relic: trophy ? `${trophy.icon} ${trophy.name}` : '',
    mats: Object.entries(mats)
      .map(([id, n]) => `${n}${MATERIAL_BY_ID[id]?.icon ?? '?'}`)
      .join(' '),
    titan,
    cap: fmtNum(cap),
    share: percent(MAP_BOSS_SHARE),
    best: inWords(MAP_BOSS_TROPHIES),
    rank: percent(MAP_BOSS_RANK_SHARES[0]),
  });
}

/** What becomes of boss materials as long as he has no New Realm. */
const keptText = ({ opts: { war } }: WorldMapWindow): string => (war && !war.home.realm ? ` ${t('wb.card.kept')}` : '');

/** It has healed since the map was drawn. */
function healthNow(map: WorldMapWindow, { tier, hp, max }: WorldBossEntry): number {
  // `regen` is the share of full health regained per hour. With `max` 1000 and `regen` 0.02, half
  // an hour brings 1000 × 0.02 × 0.5 = 10 points. A clock behind the time of the map data counts
  // as no time passed, so health never drops here.
  const healed = (max * mapBoss(tier).regen * Math.max(0, map.now() - (map.data?.now ?? 0))) / HOUR_MS;
  // The cap matters near full health: 995 points and 10 healed give 1000, not 1005.
  return Math.min(max, hp + healed);
}

/** The boss, and beside it what is known of it. */
const portrait = (tier: number, health: number | undefined, ...lines: string[]): string =>
  `<div class="wboss">${bossFigure(tier, health)}<div>${lines.join('')}</div></div>`;

/**
 * Hunt bosses return early, before lair, healing and health are read, and their figure gets no
 * health. For the others, the number and the figure both use the healed value, so they agree with
 * each other.
 */
function bossBody(map: WorldMapWindow, boss: WorldBossEntry): string {
  const { tier, max, fin } = boss;
  const status = bossStatus(map, boss);
  if (isHuntBoss(tier)) {
    return portrait(tier, undefined, `<div class="wnote muted">${t('hunt.card.desc', HURT_SPAN)}</div>`, status);
  }
  const { lair, regen } = mapBoss(tier);
  const now = healthNow(map, boss);
  const pct = percent(regen);
  const heals = pct ? `<small class="muted">(${t('wb.card.regen', { n: pct })})</small>` : '';
  const health = `<div class="wnote">❤️ ${fmtNum(Math.round(now))} / ${fmtNum(max)} ${heals}</div>`;
  // `fin.total` is the damage that felled it the last time. A maximum above that means it has come
  // back stronger.
  const grown = fin && max > fin.total ? `<div class="wnote muted">${t('wb.card.grown')}</div>` : '';
  const place = `<div class="wnote muted">📍 ${lair}</div>`;
  return portrait(tier, (100 * now) / Math.max(1, max), place, health, grown, status);
}

const bossTitle = (tier: number, more = ''): string =>
  `<div class="wname"><b>${mapBoss(tier).icon} ${esc(mapBoss(tier).name)}</b> <small class="goldc">${bossTierLabel(tier)}${more}</small></div>`;

const watchButton = (tier: number): string =>
  `<button class="btn gold" data-w="bossWatch" data-v="${tier}">${t('wb.card.watch')}</button>`;

const closeButton = (): string =>
  `<button class="btn sm" data-w="unselect" data-back title="${t('ui.common.close')}">✕</button>`;

/** Whoever has been sent comes first; what they have fought can be watched, and more can follow them. */
function bossActions(map: WorldMapWindow, { tier, mine }: WorldBossEntry): string {
  const parties = armySection(map, ({ boss }) => boss === tier);
  // Returning an empty array from `flatMap` drops a march, so this keeps the ids of parties that
  // go to this boss and have not turned back. The comparison is strict because tier 0 is a real
  // boss: a march without a boss must not count for it.
  const trips = new Set(
    map.info()?.marches.flatMap(({ id, boss, state }) => (boss === tier && state === 'out' ? id : [])),
  );
  const root = map.opts.war?.home;
  // Heroes of the first city and of the New Realm are both looked through, as either may be on the
  // way. A hero without a raid counts as 0.
  const going = [...(root?.heroes ?? []), ...(root?.realm?.heroes ?? [])].filter(({ raid = 0 }) => trips.has(raid));
  const names = esc(going.map(firstName).join(', '));
  const hint = trips.size ? `<div class="wnote goldc">${t('wb.card.coming', { names })}</div>` : '';
  // Gold marks the one button to press next. It is on the attack only while no party is listed and
  // no damage is done; after damage the watch button has it. `parties` is HTML, so an empty string
  // means there are none.
  const gold = parties || mine > 0 ? '' : ' gold';
  const attack = `<button class="btn${gold}" data-w="bossAtk" data-v="${tier}">${t(parties ? 'wb.card.more' : 'wb.card.attack')}</button>`;
  return `${parties}${hint}${rallyLine(map, { to: 0, boss: tier })}${placeActs(attack + (mine > 0 ? watchButton(tier) : '') + closeButton())}`;
}

export function bossCard(map: WorldMapWindow, boss: WorldBossEntry): string {
  const { tier, ally, lv, players, total, mine, fell, rank, top, fin } = boss;
  // Opening this card gives up a party that was being formed for something else. It has to happen
  // before `map.compose` is read further down, or the form for another target would appear on this
  // boss.
  if (map.compose && map.compose.boss !== tier) map.compose = null;
  // The place is taken for this very moment and then used both for the distance and for the form,
  // so the two cannot disagree.
  const at = bossPos(boss, map.now());
  const dist = distanceTo(map, at);
  const rows = [
    distRow(dist),
    row(t('wb.card.players'), players),
    total ? row(t('wb.card.total'), fmtNum(total)) : '',
    row(t('wb.card.mine'), fmtNum(mine)),
    fell ? row(t('wb.card.fell'), `<span class="bad">💀 ${fell}</span>`) : '',
    rank ? row(t('wb.card.rank'), t('wb.card.rankVal', { rank, n: players })) : '',
  ];
  const ranking = top?.length ? `<div class="wsec"><b>${t('wb.card.top')}</b>${rankRows(map, top, total)}</div>` : '';
  const last = fin ? `<button class="btn sm" data-w="fin" data-v="${tier}">${t('wb.card.finBtn')}</button>` : '';
  const war = map.compose ? composeHtml(map, { name: mapBoss(tier).name, ...at }) : bossActions(map, boss);
  // The note on what becomes of materials is left out for hunt and alliance bosses, whose rewards
  // are described by texts of their own.
  const ownBoss = isHuntBoss(tier) || isAllianceBossTier(tier);
  return `${bossTitle(tier, ally && lv ? ` · ${t('aboss.lv', { lv, max: ALLY_BOSS_LEVELS })}` : '')}${bossBody(map, boss)}
    <div class="kv">${rows.join('')}</div>${ranking}${last}<div class="wnote muted">${bossRewards(tier)}${ownBoss ? '' : keptText(map)}</div>${map.opts.war ? war : ''}`;
}

/** How a boss fell the last time; `respawn` while it lies. */
export function finCard(map: WorldMapWindow, tier: number, fin: FinalRanking, respawn?: number): string {
  const now = map.now();
  // Without `respawn` the boss is not lying dead now, and the card is only a look back at its last
  // fall.
  const back = respawn ? `<div class="wnote">${t('wb.card.dead', { time: durationText(respawn - now) })}</div>` : '';
  const about = t('wb.card.finAgo', { ago: agoText(now - fin.at), last: esc(fin.last), n: fin.players });
  // Only someone with a rank took part, so without one the rows on his own result are left out,
  // and so is the watch button below.
  const own = fin.rank
    ? row(t('wb.card.rank'), t('wb.card.rankVal', { rank: fin.rank, n: fin.players })) +
      row(t('wb.card.mine'), fmtNum(fin.mine ?? 0))
    : '';
  return `${bossTitle(tier)}${portrait(tier, undefined, `<div class="wnote muted">📍 ${mapBoss(tier).lair}</div>`, back)}
    <div class="wsec"><b>${t('wb.card.fin')}</b><div class="wnote muted">${about}</div><div class="kv">${row(t('wb.card.total'), fmtNum(fin.total))}${own}</div>${rankRows(map, fin.top, fin.total, fin.last)}</div>
    <div class="acts"><button class="btn" data-w="finClose" data-back>${t('ui.common.close')}</button>${fin.rank && map.opts.war ? watchButton(tier) : ''}</div>`;
}

// Nests and hills

export function nestCard(map: WorldMapWindow, nest: NestEntry): string {
  const { compose, opts } = map;
  const { id, star } = nest;
  // This clears the field on the map, while the local `compose` still holds the old party. That is
  // why the next check reads `map.compose` again.
  if (compose && compose.nest !== id) map.compose = null;
  const context = { now: map.now(), dist: distanceTo(map, nest), kept: keptText(map) };
  if (map.compose) return nestCardHtml(nest, context) + composeHtml(map, { ...nest, name: nestName(star) });
  const goal = { to: 0, nest: id };
  const parties = armySection(map, (march) => march.nest === id) + rallyLine(map, goal);
  const close = closeButton();
  // While a rally on this nest is on, or where there is no war, only the close button remains.
  // Otherwise the number of members decides what `rallyButton` says; without an alliance it is 0,
  // which reads as having no ally.
  const open = rallyOn(map, goal) || !opts.war ? placeActs(close) : rallyButton(nest, opts.ally?.members() ?? 0, close);
  return nestCardHtml(nest, context) + parties + open;
}

/** The declared battles that his alliance has before it, with the way there. */
export function ownBattles(map: WorldMapWindow): string {
  // `filter` makes a new array, so the sort below leaves the order of the shared list alone.
  // `hillCard` relies on that list being latest first.
  const ahead = (map.opts.pvp?.fields() ?? []).filter(({ kind, state }) => kind !== 'week' && state !== 'done');
  ahead.sort((one, other) => one.at - other.at);
  const realm = map.opts.war?.home.realm;
  const rows = ahead.map((field) => {
    const { hill, state, at, mine, a, b } = field;
    const foe = mine === 'a' ? b : a;
    // A war has no hill (below 0) and is named after the foe. Everything else goes the way of the
    // hills, where the text on the attack comes first and the bare name of the hill stands in when
    // that text is empty.
    const [icon, name, way] =
      hill < 0 && foe ? ['📜', tagged(foe), 'wars'] : ['🚩', esc(attackText(field)) || hillName(hill), 'hillGo'];
    // Without a New Realm this is no text but an empty value, which is why it is tested before it
    // is joined on below.
    const about = realm && aheadText(field, realm, map.opts.pvp?.paid(at), map.info()?.marches ?? [], map.now());
    const left = `⚔️ ${durationText(at - map.now())}${about ? ` · ${about}` : ''}`;
    const when = state === 'live' ? `🔴 ${t('pvp.live')}` : left;
    return `<div class="wrep" role="button" tabindex="0" data-w="${way}" data-v="${hill}"><span class="wico">${icon}</span><div><b>${name}</b><small class="muted">${when}</small></div></div>`;
  });
  return rows.length
    ? `<div class="wsec"><b>${t('pvp.f.list')}</b><div class="wreps">${rows.join('')}</div></div>`
    : '';
}

/** Whether it is worth a war, before he goes to declare one. */
function worthHtml(map: WorldMapWindow, { id, tier }: (typeof HILLS)[number], ally = 0, until = 0): string {
  const { pvp, war } = map.opts;
  const { home } = war ?? {};
  const gold = home?.realm ? hillGold(home.realm, tier) : 0;
  if (!home?.realm || !pvp || gold <= 0) return '';
  // On Hill Day its guards are weaker, and prizes count by the day.
  const at = hillBattleAt(Math.max(map.now(), pvp.warFrom()) + DECLARE_MIN_PREP_MS);
  // Whose week is up by then has it no more.
  const holder = until > at ? ally : 0;
  // The foe depends on `holder`: a holding alliance is measured by `beside`, a hill that is free
  // by then by its guards on that date. The label and the wording of the chance below must follow
  // the same choice.
  const share = holder ? pvp.beside(holder) : guardShare(id, at);
  const strength = t(holder ? 'pvp.h.power' : 'pvp.h.guards', { n: percent(share) });
  const chance = (holder ? chanceIfAll : chanceText)(share);
  const { mins } = victoryPrize(pvp.paid(at));
  const facts = {
    price: fmtNum(declareCost(home, DECLARE_COST.mins, DECLARE_COST.min)),
    mins,
    prize: minutesGold(home.realm, mins),
    gold: fmtNum(gold),
    days: HILL_HELD_MS / DAY_MS,
  };
  const { from } = hillDayWindow(map.now());
  // Waiting pays only against guards, and only if the battle would come before Hill Day begins.
  // The hint also needs Hill Day to be nearer than the span in `HILL_DAY_CALL.from`.
  const easier = !holder && at < from && from - map.now() < HILL_DAY_CALL.from;
  const later = easier ? `<br>${t('pvp.h.easier', { time: durationText(from - map.now()) })}` : '';
  // Only who declares it pays.
  const worth = t(`pvp.h.${pvp.declares() ? 'worth' : 'spoils'}${mins > 0 ? 'Now' : ''}`, facts);
  // The text may be empty; then `less` is empty too, and no lone full stop is printed.
  const most = capital(mostText(home.realm, tier));
  const less = most && ` ${most}.`;
  return `<div class="wnote">${share > 0 ? `${chance} · ${strength}<br>` : ''}${worth}${less}${later}</div>`;
}

/** Who fights for it on our side, or against it. */
function battleText({ mine, a, my, state }: FieldEntry): string {
  if (state === 'live') return t('pvp.h.live');
  const facts = { tag: esc(a.tag), n: my.length };
  // We are attacked if we are side `b` and the attacker has a tag to show. Otherwise the text is
  // about our own battle and counts the heroes in `my`, so two entries read as two heroes signed
  // up.
  return t(mine === 'b' && a.tag ? 'pvp.h.attacked' : 'pvp.h.ourBattle', facts);
}

/** How strong they are who will meet there, by what his own city knows of his heroes, too. */
function strengthHtml(map: WorldMapWindow, battle: FieldEntry): string {
  const now = map.now();
  const realm = map.opts.war?.home.realm;
  // Signed heroes who will not be back in time are counted from the marches, and `asKnown` gets
  // their number so that the strength shown allows for them. Without a New Realm there is nothing
  // to check, and the count is 0.
  const late = realm ? missing(realm, battle, map.info()?.marches ?? [], now) : [];
  const text = strengthText(asKnown(battle, late.length), signUpOpen(battle.at, now));
  return text && `<div class="wnote">${text}</div>`;
}

export function hillCard(map: WorldMapWindow, id: number): string {
  const hill = HILLS.find((one) => one.id === id);
  if (!hill) return '';
  // A hill without an entry in the map data falls back to an empty object: nobody holds it,
  // nothing protects it and no fight is reported.
  const { ally, until = 0, safe = 0, fight } = map.data?.hills?.find((one) => one.id === id) ?? {};
  const now = map.now();
  const own = ally && ally.id === map.opts.ally?.id();
  const holder = ally
    ? `<span class="${own ? 'allyc' : 'bad'}">[${esc(ally.tag)}] ${esc(ally.name)}</span> · ${t('pvp.h.until', { time: durationText(until - now) })}`
    : `<span class="muted">${t('pvp.h.free', { n: hillGuard(hill.tier).n })}</span>`;
  // Protection is shown only while it lasts and never while Hill Day is open. An empty value also
  // matters further down, where `guarded` helps decide whether the attack rests.
  const guarded =
    safe > now && !hillDayWindow(now).open ? `<div class="wnote goldc">🛡️ ${safeText(safe, now)}</div>` : '';
  // Several may want it: the next of their battles is the last of the list.
  const ours = map.opts.pvp
    ?.fields()
    .filter((field) => field.hill === id && field.state !== 'done')
    .at(-1);
  const live = ours?.state === 'live';
  const when = ours && !live ? ` · ${durationText(ours.at - now)}` : '';
  const pending = ours ? battleText(ours) : t('pvp.h.pending');
  const odds = ours && !live ? strengthHtml(map, ours) : '';
  // `fight` comes with the map data and `ours` from his alliance's own battles. If only the first
  // is set, others are fighting for the hill, and the note is the general one without time or
  // strength.
  const battle = fight || ours ? `<div class="wnote bad">⚔️ ${pending}${when}</div>${odds}` : '';
  const hills = t('pvp.tab.hills');
  // He is asked to sign up only if none of his heroes has, and only as long as signing up is open.
  const asks = ours && !ours.my.length && signUpOpen(ours.at, now);
  // Who has no New Realm yet would find nothing but that there.
  const home = map.opts.war?.home;
  // This needs a home that is known to lack the New Realm. Without any home at all the button is
  // not locked.
  const shut = home && !home.realm;
  // Where no war can be declared nothing calls him to one.
  const theirs = !own && !ours;
  const barred = theirs && !shut ? (map.opts.pvp?.noWar() ?? '') : '';
  const rests = theirs && Boolean(barred || guarded);
  // "Attack" is offered only for a hill that is not ours, has no battle of ours pending and can be
  // attacked now. When it is protected or `noWar` gives a reason, the button still leads to the
  // hills but loses its gold and the word.
  const attack = theirs && !rests ? `${t('wb.card.attack')} ·` : '⚔️';
  const label = asks ? `➕ ${t('pvp.f.sign')}` : `${attack} ${hills}`;
  const watch = live ? `<button class="btn gold" data-w="fight" data-v="${ours.id}">👁️ ${t('pvp.watch')}</button>` : '';
  const button = `<button class="btn${rests ? '' : ' gold'}" data-w="hills"${tipped('', shut && t('ui.warp.noRealm'))}>${shut ? '🔒 ' : ''}${label}</button>`;
  const opens = shut && t('pvp.realmFrom', { lv: REALM_HALL, n: hallLevel(home) });
  // The missing New Realm goes before any other reason, which is why `barred` is not even looked
  // up in that case.
  const reason = shut ? `${t('ui.warp.noRealm')} ${opens}` : barred;
  const why = reason && `<div class="wnote">${reason}</div>`;
  const worth = own && home?.realm ? heldText(home.realm, id, map.data?.hills) : '';
  const held = worth && `<div class="wnote">${worth}</div>`;
  // Our own hill tells what holding it brings, a pending battle tells nothing more here, and any
  // other hill tells what a war for it is worth. During a live battle the watch button takes the
  // place of the usual one.
  const go = map.opts.pvp
    ? `${own ? held : ours ? '' : worthHtml(map, hill, ally?.id, until)}${why}<div class="acts">${watch || button}</div>`
    : '';
  return `<div class="wname"><b>🚩 ${hillName(id)}</b> <small class="goldc">${hillGain(hill.tier)}</small></div>
    <div class="wloc">${holder}</div>${guarded}${battle}<div class="wnote"><span class="muted">${t('pvp.h.short')}</span></div>${go}`;
}

// Caravans

function caravanAction(map: WorldMapWindow, caravan: CaravanEntry, friendly: boolean, state: string): string {
  const { id, robbed, safe } = caravan;
  // A party on its way back no longer counts, so the button returns once the squad has turned
  // round.
  const going = armySection(map, (march) => march.car === id && march.state !== 'back');
  // One squad of each lord finds it.
  if (going) return going;
  if (!map.opts.war?.home.realm) return `<div class="wnote">${t('car.card.noRealm')}</div>`;
  const [action, text] = friendly ? ['carEsc', `🛡️ ${t('car.card.escort')}`] : ['carAtk', `⚔️ ${t('car.card.rob')}`];
  // A robbed caravan is closed to both sides, a safe one only to robbers: friends may still escort
  // it.
  const spared = robbed || (!friendly && safe);
  const { late } = toCaravan(map, caravan, !friendly);
  // The reason why the caravan is spared wins over being too late. If neither applies the text is
  // empty and the button stays usable.
  const off = tipped('', (spared && state) || (late && t('car.card.late')));
  // There is nobody else to guard it from.
  const robbers = (friendly && map.info()?.robbers?.filter((one) => one.car === id)) || [];
  // An escort is in vain when no robber reaches his goal after now. The check on the length is
  // needed because `every` is true for an empty list. With arrivals at 0 and 9 and the clock at 0,
  // the second can still be met, so it is not in vain.
  const vain = robbers.length > 0 && robbers.every(({ escort = 0 }) => escort <= map.now());
  // For a spared caravan the lateness is not mentioned, as its state already stands on the card.
  const note = late && !spared ? t('car.card.late') : vain ? t('car.note.late') : '';
  const why = note && `<div class="wnote">${note}</div>`;
  // A vain escort loses the gold and gets a warning, but it is not forbidden; only `off` disables
  // the button.
  return `${why}<div class="acts"><button class="btn${vain ? '' : ' gold'}" data-w="${action}" data-v="${id}"${off}>${text}</button></div>`;
}

export function caravanCard(map: WorldMapWindow, caravan: CaravanEntry): string {
  // The field `esc` is renamed because the card also needs the imported `esc` function for the
  // names.
  const { id, from, to, fa, ta, fromName, toName, gold, goods, guard, esc: escorts, escOut, arrive } = caravan;
  if (map.compose && map.compose.car !== id) map.compose = null;
  const { war, ally } = map.opts;
  const now = map.now();
  const me = map.data?.me;
  const own = from === me || to === me;
  // The alliance id must exist before it is compared. Otherwise a lord without an alliance would
  // pass as a mate of caravans whose sides have none either.
  const friendly = own || Boolean(ally?.id() && (fa === ally.id() || ta === ally.id()));
  const at = caravanPos(caravan, now);
  const dist = distanceTo(map, at);
  const load =
    [gold > 0 ? `💰 ~${fmtNum(gold)}` : '', goods > 0 ? `📦 ${goods}` : ''].filter(Boolean).join(' · ') || '—';
  // Being robbed outranks being safe. The same text goes to `caravanAction`, which gives it as the
  // reason for a disabled button.
  const state = caravan.robbed ? `💸 ${t('car.card.robbed')}` : caravan.safe ? `🛡️ ${t('car.card.safe')}` : '';
  const mark = own
    ? ` <small class="goldc">(${t('world.card.you')})</small>`
    : friendly
      ? ` <small class="allyc">(${t('ally.mate')})</small>`
      : '';
  const coming = escOut ? ` <small class="muted">(+${escOut} ${t('car.card.coming')})</small>` : '';
  const guards = `🛡️ ${guard}${escorts ? ` + ${t('car.card.escN', { n: escorts })}` : ''}${coming}`;
  const hint = friendly ? t('car.card.hintSide') : t('car.card.hintFoe', { pct: percent(CARAVAN_ROB_SHARE) });
  // The form replaces the actions: as soon as it is there, the line at the end leaves out
  // `caravanAction`, so escort or rob is not offered twice.
  const form = map.compose ? composeHtml(map, { name: `🐫 ${fromName}`, ...at }) : '';
  return `<div class="wname"><b>🐫 ${t('car.card.title')}</b>${mark}</div>
    <div class="wnote"><b>${esc(fromName)}</b> → <b>${esc(toName)}</b></div>
    ${state && `<div class="wnote ${caravan.robbed ? 'bad' : 'goldc'}">${state}</div>`}
    <div class="kv">${row(t('car.card.load'), load)}${row(t('car.card.arrive'), durationText(arrive - now))}${row(t('car.card.guard'), guards)}${distRow(dist)}</div>
    <div class="wnote muted">${hint}</div>${war && !form ? caravanAction(map, caravan, friendly, state) : ''}${form}`;
}
