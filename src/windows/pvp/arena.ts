/*
 * Builds the HTML strings for the arena league and its ranking, and works out the new pick when a
 * hero is put into the team or taken out. arenaHtml derives one Team from the player's city and
 * hands it to the team and foe sections, so both reckon with the same power; the league and the
 * fight history need no city and appear without one. Nothing here changes the panel or the city:
 * fields of the panel such as armed, busy, editTeam and fighting decide how rows and buttons are
 * drawn. The cards flag picks between two layouts of the same facts.
 */
import { heroPicture, lordPicture } from '../../art/pictures/lord';
import { esc } from '../../core/esc';
import { fmtNum, t } from '../../core/i18n';
import { CLASS_BY_ID } from '../../core/tables/classes';
import { agoText, durationText } from '../../core/timefmt';
import type { City } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';
import { fieldPower } from '../../game/battles/resolve';
import {
  ARENA_TEAM,
  ARENA_TICKETS,
  ARENA_WIN,
  ARENA_WOUND_MS,
  isPvpTactic,
  LEAGUE_BELOW,
  PVP_LEAGUES,
  type PvpTactic,
  pvpFighter,
  pvpTeamOf,
  START_RATING,
} from '../../game/online/pvp';
import { fmtDuration } from '../../game/town/build';
import type { ArenaFight, ArenaFoe, PvpState } from '../../net/records/pvp';
import { cxChip, cxDesc, cxHead, cxLine, cxLines, cxStat, firstName, levelLabel, splitEmoji } from '../kit/kit';
import { leagueLabel, leagueOf } from '../kit/labels';
import { missedText } from '../kit/missed';
import type { PvpPanel } from './panel';
import { bannerFlag, heroCard, heroGrid, inOrder, muted, pvpButton, tacticButtons, tagged } from './pieces';

/** The arena league: the own team, whom it can meet, and what came of it. */

/** A started fight counts as under way for no longer than this. */
const FIGHT_WAIT_MS = 15_000;
/** From here on a foe is told to be stronger or weaker than the own team. */
const STRONGER = 1.15;
/**
 * Nearly 1 / 1.15, so the middle band reaches about equally far both ways. With an own power of
 * 1000, a foe above 1150 is told as stronger, one below 870 as weaker, and both limits themselves
 * still count as even.
 */
const WEAKER = 0.87;

/**
 * The two lists can differ: heroes are those who would fight now, as pvpTeamOf gives them, while
 * chosen holds the stored ids picked by hand and is empty without a pick. A fighter missing from
 * chosen is drawn as filled in automatically.
 */
interface Team {
  readonly heroes: readonly Hero[];
  readonly chosen: readonly number[];
  readonly power: number;
  readonly tac: PvpTactic;
}

/**
 * Worked out anew on each call, with nothing kept between calls, so a change in the city shows at
 * the next drawing. Code that draws many rows should pass the Team along.
 */
function teamOf(city: City): Team {
  const heroes = pvpTeamOf(city);
  // The stored value is tested before use; a missing or unknown tactic becomes 'charge', so tac
  // can be relied on as a PvpTactic.
  const tac = city.pvp?.tac;
  return {
    heroes,
    chosen: city.pvp?.team ?? [],
    power: fieldPower(heroes.map((hero) => pvpFighter(city, hero))),
    tac: isPvpTactic(tac) ? tac : 'charge',
  };
}

/**
 * fighting is the time at which the fight began, or 0 for none. The limit frees the buttons even
 * if that field is never reset: a start at 100000 counts at 114999 and no longer at 115000.
 */
const inRing = ({ fighting, host }: PvpPanel): boolean => fighting > 0 && host.now() - fighting < FIGHT_WAIT_MS;

/** The rating at which a league begins now. */
const leagueStart = ({ cuts }: PvpState, league: number): number => cuts?.[league] ?? PVP_LEAGUES[league]?.min ?? 0;

// League and season

/** Who has it coming by now isn't told any more. */
const prizeNote = ({ w, l }: PvpState): string => (w + l ? '' : muted(t('pvp.a.prizeIf')));

function leagueHtml(win: PvpPanel, info: PvpState): string {
  const { lg, season, seasonEnd, rating, w, l, best, lastLg } = info;
  const { color, fame, honor } = leagueOf(lg);
  const name = `<b style="color:${color}">${leagueLabel(lg)}</b>`;
  const ends = t('pvp.a.season', { n: season, time: durationText(seasonEnd - win.host.now()) });
  // In the highest league there is no entry above, so next is undefined and the record leaves that
  // part out. A rating already past the start gives 0 instead of a negative gap: start 1200 and
  // rating 1250 show 0.
  const next = PVP_LEAGUES[lg + 1] && {
    lg: leagueLabel(lg + 1),
    n: Math.max(0, leagueStart(info, lg + 1) - rating),
  };
  // Empty parts are dropped before joining, or the highest league would end in a stray separator.
  const record = [t('pvp.a.record', { w, l, best }), next ? t('pvp.a.next', next) : ''].filter(Boolean).join(' · ');
  // League 0 is a real league, so the test is for a negative number, which stands for no earlier
  // league.
  const last = lastLg >= 0 ? ` · ${t('pvp.a.lastLg', { lg: leagueLabel(lastLg) })}` : '';
  const prize = t('pvp.a.prize', { lg: leagueLabel(lg), fame, honor });
  return `${cxHead(name, `<small>${ends}</small>`)}<p>${record}</p>${muted(prize + last)}${prizeNote(info)}`;
}

function leagueTiles(win: PvpPanel, info: PvpState): string {
  const { lg, season, seasonEnd, rating, w, l, best, lastLg, tickets } = info;
  const { icon, color, fame, honor } = leagueOf(lg);
  const after = PVP_LEAGUES[lg + 1];
  // Without a higher league this number has no use; the rating tile reads it only when after
  // exists.
  const start = leagueStart(info, lg + 1);
  const left = durationText(seasonEnd - win.host.now());
  const name = splitEmoji(leagueLabel(lg))[1];
  const tiles = [
    cxStat(icon, t('proto.pv.league'), `<span style="color:${color}">${name}</span>`, { title: leagueLabel(lg) }),
    cxStat('📈', t('proto.pv.rating'), rating, {
      ...(after && {
        sub: `${after.icon} ${start}+`,
        title: t('pvp.a.next', { n: Math.max(0, start - rating), lg: leagueLabel(lg + 1) }),
      }),
    }),
    cxStat('⚔️', t('proto.ar.wl'), `${w}/${l}`, { sub: t('proto.pv.best', { n: String(best) }) }),
    cxStat('🎟️', t('proto.pv.tickets'), `${tickets}/${ARENA_TICKETS}`, { alert: tickets <= 0 }),
    cxStat('📅', `⏳\u00a0${left}`, t('proto.pv.season', { n: season }), {
      title: t('pvp.a.season', { n: season, time: left }),
    }),
    cxStat('🏆', t('proto.pv.prize'), `⭐${fame}`, {
      sub: `🎖️${honor}`,
      title: t('pvp.a.prize', { lg: leagueLabel(lg), fame, honor }),
    }),
  ];
  const last = lastLg >= 0 ? cxDesc(t('pvp.a.lastLg', { lg: leagueLabel(lastLg) })) : '';
  return `<div class="cxg">${tiles.join('')}</div>${prizeNote(info)}${last}`;
}

// The team

function editorHtml(win: PvpPanel, city: City, { chosen }: Team): string {
  // One reading of the clock serves all cards, so they agree on who is still wounded.
  const now = win.host.now();
  const cards = inOrder(win, city, chosen).map((hero) =>
    heroCard(city, hero, 'pick', { on: chosen.includes(hero.id), dis: win.busy, now }),
  );
  return muted(t('pvp.a.pickHint', { n: ARENA_TEAM })) + heroGrid(cards);
}

/** Nobody can fight: when the first of the wounded is well again. */
function nobodyHtml({ host }: PvpPanel, { heroes }: City): string {
  // An empty list passes every() too, so a city without heroes gets this text as well.
  if (heroes.every(({ state }) => state === 'gone')) return `<p>${t('pvp.a.empty')}</p>`;
  const now = host.now();
  const wounded = heroes.filter(({ hurt = 0, state }) => hurt > now && state !== 'gone');
  // filter() has made a new array, so sorting leaves the city's own order of heroes alone. If
  // nobody is wounded, first is undefined and the line about a return is left out.
  const first = wounded.sort((a, b) => (a.hurt ?? 0) - (b.hurt ?? 0))[0];
  const time = durationText((first?.hurt ?? 0) - now);
  const back = first ? `<p class="goldc">${t('pvp.a.back', { name: esc(firstName(first)), time })}</p>` : '';
  return `<p class="bad">${t('pvp.err.empty')}</p>${back}`;
}

function teamHtml(win: PvpPanel, city: City, team: Team, cards: boolean): string {
  const { heroes, chosen, power, tac } = team;
  const { editTeam } = win;
  // Offered only while a hand-made pick exists, since without one the team is already filled
  // automatically.
  const auto = chosen.length
    ? pvpButton(win, 'auto', '', cards ? '🔄' : t('pvp.a.auto'), { title: t('pvp.a.auto') })
    : '';
  const word = t(editTeam ? 'pvp.a.done' : 'pvp.a.edit');
  const edit = pvpButton(win, 'edit', '', cards ? (editTeam ? '✔' : '✏️') : word, {
    cls: editTeam ? 'gold' : '',
    title: word,
  });
  const chips = heroes.map((hero) =>
    cxChip(
      heroPicture(CLASS_BY_ID[hero.cls]?.icon ?? '❔', hero.cls, hero.name, hero.skin),
      esc(firstName(hero)),
      levelLabel(hero.level),
      chosen.includes(hero.id) ? 'on' : 'auto',
    ),
  );
  const strength = `<small>${cards ? `⚔️ ${fmtNum(power)}` : t('pvp.a.power', { n: fmtNum(power) })}</small>`;
  return [
    cxHead(
      t('pvp.a.team', { n: heroes.length, max: ARENA_TEAM }),
      `${strength}<span class="acts">${auto}${edit}</span>`,
    ),
    heroes.length ? `<div class="cxdcs">${chips.join('')}</div>` : nobodyHtml(win, city),
    cards ? cxDesc(t('pvp.a.teamHint')) : muted(t('pvp.a.teamHint')),
    editTeam ? editorHtml(win, city, team) : '',
    cxHead(t('pvp.a.tactic')),
    tacticButtons(win, 'tac', tac),
  ].join('');
}

// Whom it can meet

function strengthTone(power: number, own: number): string {
  // An own power of 0 counts as even, which avoids a division by zero; an empty team therefore
  // doesn't turn foes red.
  const ratio = own > 0 ? power / own : 1;
  if (ratio > STRONGER) return 'bad';
  return ratio < WEAKER ? 'good' : 'goldc';
}

/** Against this one a ticket is probably lost. */
function isTooStrong({ host, realm }: PvpPanel, foe: number): boolean {
  // A foe who is no longer in the list, or a state not loaded yet, gives power 0 and so raises no
  // doubt.
  const power = host.info()?.foes.find(({ id }) => id === foe)?.power ?? 0;
  return realm !== null && strengthTone(power, teamOf(realm).power) === 'bad';
}

/** Who of the team will be missed in a battle while wounds from here heal; he reads it before the second press. */
const promisedText = ({ host, realm }: PvpPanel): string =>
  realm
    ? missedText(
        realm,
        teamOf(realm).heroes.map(({ id }) => id),
        host.now(),
        ARENA_WOUND_MS,
      )
    : '';

/** Against this one a ticket is probably lost, or somebody will be missed elsewhere: he is asked once more. */
export const isDoubtful = (win: PvpPanel, foe: number): boolean => isTooStrong(win, foe) || promisedText(win) !== '';

/**
 * Escapes the name itself, so callers must pass it raw or it would be escaped twice.
 */
const shadow = (name: string) => t('pvp.ai', { name: esc(name) });

/** How both sides stand beside each other; the second press is asked for because of this. */
const sidesText = ({ heroes, power }: Team, foe: number): string =>
  t('pvp.a.doubt', { n: heroes.length, own: fmtNum(power), foe: fmtNum(foe) });

function foeRow(win: PvpPanel, info: PvpState, team: Team, foe: ArenaFoe, cards: boolean): string {
  const { id, lg, ai, name, banner, power, rating, n, face } = foe;
  const who = `${bannerFlag(banner)}${ai ? `${shadow(name)} <small>🌑</small>` : tagged(foe)}`;
  const strength = `<span class="${strengthTone(power, team.power)} price">⚔️ ${fmtNum(power)}</span>`;
  const standing = cards ? `📈 ${rating} · 👥 ${n}` : t('pvp.a.foeSub', { rating, n });
  // The warning about heroes missed elsewhere comes before the comparison of strength; only one of
  // them is shown.
  const doubt = `<span class="bad">${promisedText(win) || sidesText(team, power)}</span>`;
  // The armed key must match the action and id given to the button below, or the row wouldn't show
  // the doubt after the first press.
  const note = win.armed === `fight:${id}` ? doubt : `${standing} · ${strength}`;
  // The first reason that holds becomes the value of dis: a fight under way, then no tickets, then
  // an empty team. If none holds, it is false and the button works.
  const go = pvpButton(win, 'fight', id, `⚔️ ${t('pvp.a.fight')} · 🎟️1`, {
    cls: 'gold',
    dis:
      (inRing(win) && t('pvp.err.busy')) ||
      (info.tickets <= 0 && t('pvp.err.tickets')) ||
      (!team.heroes.length && t('pvp.err.empty')),
  });
  return cxLine(lordPicture(face, leagueOf(lg).icon), who, note, go);
}

function foesHtml(win: PvpPanel, info: PvpState, team: Team, cards: boolean): string {
  const tickets = t('pvp.a.tickets', { n: info.tickets, max: ARENA_TICKETS });
  const right = `<small class="${info.tickets > 0 ? 'goldc' : 'bad'}">🎟️ ${cards ? `${info.tickets}/${ARENA_TICKETS}` : tickets}</small>`;
  const list = info.foes.map((foe) => foeRow(win, info, team, foe, cards));
  // The wound time is kept in milliseconds, while fmtDuration is given seconds.
  return [
    cxHead(t('pvp.a.foes'), right),
    inRing(win) ? `<p>⏳ ${t('pvp.a.fighting')}</p>` : '',
    list.length ? cxLines(list) : muted(t('pvp.a.foesNone')),
    muted(`${t('pvp.a.rewards', { ...ARENA_WIN, time: fmtDuration(ARENA_WOUND_MS / 1000) })} ${t('plan.leave')}`),
  ].join('');
}

// What came of it

const signed = (n: number): string => `${n > 0 ? '+' : ''}${n}`;

function fightRow(win: PvpPanel, fight: ArenaFight, cards: boolean): string {
  const { id, mine, att, attName, def, defName, canRev, power, rev, time } = fight;
  // won and d are told from the attacker's side and turned round for the defender. An attacker's
  // win with d 12 reads as lost and -12 in the defender's list.
  const won = mine ? fight.won : !fight.won;
  const change = (mine ? fight.d : -fight.d) || 0;
  const names = `${esc(attName)} → ${def === 0 ? shadow(defName) : esc(defName)}${rev ? ' 🔥' : ''}`;
  const result = `<span class="${won ? 'good' : 'bad'}">${t(won ? 'pvp.a.won' : 'pvp.a.lost')}</span>`;
  // The team is worked out only for the one row waiting for its second press; the key holds the
  // attacker's id and the fight's id, as on the revenge button.
  const armed = win.realm && win.armed === `rev:${att}:${id}` ? teamOf(win.realm) : null;
  const given = armed ? promisedText(win) : '';
  // Without a promised absence, the strengths are compared only if the fight carries a power;
  // otherwise the row keeps its usual result.
  const doubt = given || (armed && power ? sidesText(armed, power) : '');
  const note = doubt
    ? `<span class="${given ? 'bad' : strengthTone(power ?? 0, armed?.power ?? 0)}">${doubt}</span>`
    : `${result} · ${signed(change)} · ${agoText(win.host.now() - time)}`;
  const revenge =
    canRev && win.realm
      ? pvpButton(win, 'rev', `${att}:${id}`, `🔥 ${t('pvp.a.revenge')}`, {
          cls: 'gold',
          title: t('pvp.a.revHint'),
          dis: inRing(win) && t('pvp.err.busy'),
        })
      : '';
  const replay = pvpButton(win, 'arena', id, cards ? '▶' : `▶ ${t('pvp.replay')}`, { title: t('pvp.replay') });
  return cxLine(mine ? '⚔️' : '🛡️', names, note, revenge + replay, won ? 'won' : 'lost');
}

function historyHtml(win: PvpPanel, { fights }: PvpState, cards: boolean): string {
  const list = fights.map((fight) => fightRow(win, fight, cards));
  return cxHead(t('pvp.a.history')) + (list.length ? cxLines(list) : muted(t('pvp.a.histNone')));
}

export function arenaHtml(win: PvpPanel, info: PvpState, cards: boolean): string {
  const { realm } = win;
  const top = cards ? leagueTiles(win, info) : leagueHtml(win, info);
  // Team and foes both need the own heroes, so without a city only league and history remain.
  if (!realm) return top + historyHtml(win, info, cards);
  const team = teamOf(realm);
  const own = teamHtml(win, realm, team, cards);
  const foes = foesHtml(win, info, team, cards);
  const middle = cards ? `<div class="cx2"><div>${own}</div><div>${foes}</div></div>` : own + foes;
  return top + middle + historyHtml(win, info, cards);
}

// Ranking

/** How many of a hundred lords each league takes, as the text's `{p0}` to `{p4}`. */
const LEAGUE_PERCENT = Object.fromEntries([
  ['start', START_RATING],
  ...LEAGUE_BELOW.map((below, lg) => [`p${lg}`, Math.round(100 * ((LEAGUE_BELOW[lg + 1] ?? 1) - below))]),
]);

export function rankHtml(win: PvpPanel, info: PvpState, cards: boolean): string {
  const list = info.rank.map(({ id, lg, name, tag, w, l, rating, face }, place) => {
    const row = t('pvp.r.row', { rating, w, l });
    const right = cards ? `<small>${w}-${l}</small> <b>${rating}</b>` : row;
    const own = id === win.host.me();
    return cxLine(
      lordPicture(face, leagueOf(lg).icon),
      `${place + 1}. ${tagged({ tag, name })}`,
      '',
      right,
      own ? 'me' : '',
      `title="${esc(row)}"`,
    );
  });
  // place counts from 1 and may be missing. With 50 rows listed, place 73 adds this line, while
  // place 50 is already in the table and a missing place counts as 0.
  const beyond = (info.place ?? 0) > info.rank.length ? muted(t('pvp.r.me', { rank: info.place ?? 0 })) : '';
  const lords = list.length ? cxLines(list) : muted(t('pvp.r.none'));
  const table = cxHead(t('pvp.r.title', { n: info.season })) + lords + beyond;
  const leagues = PVP_LEAGUES.map(({ color }, lg) =>
    cxLine(
      leagueOf(lg).icon,
      `<span style="color:${color}">${splitEmoji(leagueLabel(lg))[1]}</span>`,
      '',
      `${leagueStart(info, lg)}+`,
    ),
  );
  // Each percentage is the gap between neighbouring bounds, the last one reaching up to 1: bounds
  // of 0.4 and then 0.7 would give 30.
  const about = `${cxHead(t('pvp.r.leagues'))}${cxLines(leagues)}${muted(t('pvp.r.hint', LEAGUE_PERCENT))}`;
  return cards ? `<div class="cx2"><div>${table}</div><div>${about}</div></div>` : table + about;
}

// Actions

/** Puts a hero into the team or takes him out; nothing when it is full. */
export function pickForTeam(city: City, id: number): number[] | null {
  // Heroes who are gone are dropped from the stored pick first, so they don't hold a place. With
  // room for three, a pick of 1, 2, 3 where 2 is gone takes in 4 and becomes 1, 3, 4.
  const living = new Set(city.heroes.filter(({ state }) => state !== 'gone').map((hero) => hero.id));
  const team = (city.pvp?.team ?? []).filter((one) => living.has(one));
  // Tested before the limit, so a hero can still be taken out of a full team. The result is a new
  // array; storing it is left to the caller.
  if (team.includes(id)) return team.filter((one) => one !== id);
  return team.length >= ARENA_TEAM ? null : [...team, id];
}
