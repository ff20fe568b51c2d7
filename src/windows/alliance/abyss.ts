import { esc } from '../../core/esc';
import { capital, fmtNum, inWords, t } from '../../core/i18n';
import { MINUTE_MS } from '../../core/spans';
import { buildingLevel } from '../../core/state/city';
import { CLASS_BY_ID } from '../../core/tables/classes';
import { agoText, durationText, hoursText } from '../../core/timefmt';
import type { Party } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';
import { partyMaxSize, partyName } from '../../game/heroes/partyinfo';
import { ABYSS_TRIPS } from '../../game/online/alliance';
import {
  ABYSS_CREW,
  ABYSS_FLOORS,
  ABYSS_NO_ROLES,
  ABYSS_PRIZE,
  ABYSS_ROLES_FROM,
  abyssChance,
  abyssExpected,
  abyssTripMinutes,
  abyssWins,
  partyMembers,
  partyRoles,
} from '../../game/online/trips';
import { HURT_SPAN } from '../../game/online/war';
import type { AbyssState } from '../../net/records/alliance';
import { chanceTone, dgComp } from '../dialogs/crew';
import { barHtml, cxLines, firstName, fmtDecimal, muted } from '../kit/kit';
import { cityMark } from '../kit/labels';
import { abyssErrText } from './errors';
import { type AllianceView, btn, head, leftText, line, note, percent, signBtn } from './view';
import { damageRows } from './weekly';

/** The Abyss: five floors that the whole alliance wears down together. */

const LOG_SHOWN = 8;

const ago = (ms: number) => agoText(Math.max(MINUTE_MS, ms));

function floorHtml({ k, st, hp, max }: AbyssState['floors'][number]): string {
  const name = `${t('aby.floor', { k })} · ${t(`aby.boss.${k}`)}`;
  if (st === 'down') return line('✔', name, t('aby.down'), '', 'done');
  if (st === 'shut') return line('🔒', name);
  return `${line('⬇', name, '', `${fmtNum(hp)} / ${fmtNum(max)}`, 'on')}${barHtml(percent(hp, max), 'red')}`;
}

const clearedText = ({ ends }: AbyssState) =>
  capital(t('aby.cleared', { ...hoursText({ from: ends }), n: inWords(ABYSS_FLOORS) }));

/** Why nobody can be sent now, empty when somebody can. */
function whyShut(v: AllianceView, abyss: AbyssState) {
  const { cur, myDay, myWeek, ends } = abyss;
  if (!cur) return clearedText(abyss);
  if (v.now + abyssTripMinutes(cur) * MINUTE_MS >= ends) return abyssErrText('late');
  if (buildingLevel(v.home, 'lodge') < 1) return t('aby.noLodge');
  if (myWeek >= ABYSS_TRIPS.week) return abyssErrText('week');
  return myDay >= ABYSS_TRIPS.day ? abyssErrText('day') : '';
}

// The party

interface Candidate {
  readonly party: Party;
  readonly crew: readonly Hero[];
  /** The damage to expect of it. */
  readonly worth: number;
  /** Somebody is missing from the floor on which each party needs both. */
  readonly lame: boolean;
}

const isAway = ({ dg, ab }: Party): boolean => dg !== undefined || ab !== undefined;

/** The best first; those who are out below can't be sent. */
function candidates({ home }: AllianceView, { cur, need }: AbyssState): Candidate[] {
  const list = (home.parties ?? []).map((party) => {
    const crew = partyMembers(home, party);
    const { tank, heal } = partyRoles(crew);
    const worth = isAway(party) ? -1 : abyssExpected(home, crew, cur, need);
    return { party, crew, worth, lame: cur >= ABYSS_ROLES_FROM && !(tank && heal) };
  });
  return list.filter(({ party, crew }) => crew.length >= ABYSS_CREW || isAway(party)).sort((a, b) => b.worth - a.worth);
}

function partyRow(v: AllianceView, abyss: AbyssState, { party, crew, worth, lame }: Candidate): string {
  const { cur, need } = abyss;
  const { home } = v;
  const name = esc(partyName(party));
  if (isAway(party)) return line('🚩', name, '', t('party.ui.dungeon'));
  const chance = abyssChance(home, crew, cur, need);
  const heroes = crew.map(
    (hero) => `${CLASS_BY_ID[hero.cls]?.icon ?? ''} ${esc(firstName(hero))} <b>${hero.level}</b>`,
  );
  const facts = [
    heroes.join(' · '),
    dgComp(crew),
    `<span class="${chanceTone(chance)}">${t('mission.ui.chance', { n: Math.round(chance * 100) })}</span> · ${t('aby.expect', { n: fmtNum(worth) })} · ${t('aby.ifWon', { n: fmtNum(abyssWins(home, crew, cur)) })}`,
    lame ? `<span class="bad">⚠ ${t('aby.roleWarn', { x: fmtDecimal(ABYSS_NO_ROLES) })}</span>` : '',
  ];
  const go = btn(v, 'abyGo', party.id, `🕳 ${t('aby.go')}`, { cls: 'gold', dis: whyShut(v, abyss) });
  return line('🚩', name, facts.filter(Boolean).join('<br>'), go);
}

function pickHtml(v: AllianceView, abyss: AbyssState): string {
  const { cur } = abyss;
  const parties = candidates(v, abyss);
  const list = parties.map((one) => partyRow(v, abyss, one));
  // Where every party lacks somebody, its lord puts one together himself.
  const lame = parties.every((one) => one.lame);
  // Nobody joins a party that its lord has formed: what a greater hearth holds he puts together anew.
  const most = partyMaxSize(v.home);
  const small = parties.length > 0 && parties.every(({ party }) => party.ids.length < most);
  // Parties of the old city alone go down: the way to them leads there.
  const there = cityMark({ world: v.home.active ?? 0 }, 0) + t('party.ui.pickTitle');
  const form = lame || small ? btn(v, 'party', 0, there, { cls: lame ? 'gold' : '' }) : '';
  const roles = t('aby.roleHint', { k: ABYSS_ROLES_FROM, x: fmtDecimal(ABYSS_NO_ROLES) });
  return [
    head(`🚩 ${t('aby.pick')}`, signBtn(v, 'abyPick', 0, '✕', t('ui.common.close'), { back: true })),
    muted(t('aby.pickHint', { n: ABYSS_CREW, min: abyssTripMinutes(cur) })),
    `<p class="${cur >= ABYSS_ROLES_FROM ? 'bad' : 'muted'}">${roles}</p>`,
    small ? muted(t('aby.larger', { n: most })) : '',
    form && `<div class="acts">${form}</div>`,
    list.length ? cxLines(list) : muted(t('mission.ui.dgNone', { min: ABYSS_CREW })),
  ].join('');
}

// What has happened

function eventText({ t: kind, u, k, ok, d }: AbyssState['log'][number]) {
  const words = { name: esc(u), k, d: fmtNum(d ?? 0) };
  return t(kind === 'hit' ? (ok ? 'aby.ev.hit' : 'aby.ev.miss') : `aby.ev.${kind}`, words);
}

function newsHtml(v: AllianceView, { cur, rows: dealt, log, top }: AbyssState): string {
  const ranking = dealt.length
    ? head(`⚔️ ${t('aby.rank', { k: cur || ABYSS_FLOORS })}`) + damageRows(v, dealt, 'aby.trips')
    : '';
  const events = log.slice(0, LOG_SHOWN).map((event) => line('•', eventText(event), ago(v.now - event.at)));
  const best = top.map(({ tag, name, down, ms }, i) =>
    line(`${i + 1}.`, `[${esc(tag)}] ${esc(name)}`, leftText(ms), t('aby.depth', { n: down })),
  );
  return [
    ranking,
    events.length ? head(`📜 ${t('aby.log')}`) + cxLines(events) : '',
    head(`🏆 ${t('aby.top')}`),
    best.length ? cxLines(best) : muted(t('aby.topNone')),
  ].join('');
}

export function abyssHtml(v: AllianceView, abyss: AbyssState): string {
  const { cur, floors, myDay, myWeek, trips, ends } = abyss;
  const shut = whyShut(v, abyss);
  const own = cur
    ? t('aby.mine', { d: myDay, dm: ABYSS_TRIPS.day, w: myWeek, wm: ABYSS_TRIPS.week })
    : `<span class="good">${clearedText(abyss)}</span>`;
  const out = trips.map(({ k, end }) => {
    const back = end > v.now ? t('aby.back', { time: durationText(end - v.now) }) : t('aby.soon');
    return line('🚶', t('aby.trip', { k }), back);
  });
  const send = btn(v, 'abyPick', 1, `🚩 ${t('aby.send')}`, { cls: 'gold', dis: shut !== '', title: shut });
  return [
    head(`🕳 ${t('aby.title')}`, `<small>${t('aby.ends', { time: leftText(ends - v.now) })}</small>`),
    note(v, t('aby.desc', { ...hoursText({ from: ends }), n: ABYSS_FLOORS, ...HURT_SPAN })),
    cxLines(floors.map(floorHtml)),
    `<p>${own}</p>`,
    out.length ? cxLines(out) : '',
    `<div class="acts">${send}</div>`,
    note(v, t('aby.reward', { ...ABYSS_PRIZE, n: ABYSS_FLOORS })),
    v.abyPick && cur ? pickHtml(v, abyss) : '',
    newsHtml(v, abyss),
  ].join('');
}
