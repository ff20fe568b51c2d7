import { hillDayWindow } from '../../core/calendar';
import { esc } from '../../core/esc';
import { capital, fmtNum, t } from '../../core/i18n';
import { percent } from '../../core/math';
import { HOUR_MS, MINUTE_MS } from '../../core/spans';
import { agoText, durationText, hoursText, pvpDateText } from '../../core/timefmt';
import type { City } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';
import { FEUD } from '../../game/online/alliance';
import { mayEnter, signUpOpen } from '../../game/online/entry';
import { fieldOdds } from '../../game/online/odds';
import {
  DECLARE_COST,
  DECLARE_MAX_PREP_MS,
  DECLARE_MIN_PREP_MS,
  declareCost,
  FIELD_LEAST,
  FIELD_OWN,
  FIELD_PRIZES,
  FIELD_SIDE,
  FIELD_WOUND_MS,
  HILLS,
  HILLS_BONUS_MAX,
  heldGain,
  opensBefore,
  pastMost,
  SIGN_UP_ENDS_MS,
  victoryPrize,
} from '../../game/online/pvp';
import type { FieldEntry, HillState, PvpState } from '../../net/records/pvp';
import { askingButton, cxDesc, cxHead, cxLine, cxLines, firstName } from '../kit/kit';
import { hillName, oldCityPays, pvpTacticLabel } from '../kit/labels';
import { homeAt, isLate, missing, whyLate } from './fit';
import { alliesText, asKnown, attackText, chanceIfAll, chanceText, comers, isFew, isGuarded, oddsText } from './odds';
import type { PvpPanel } from './panel';
import { heroCard, heroGrid, inOrder, muted, prepHours, pvpButton, tacticButtons, tagged } from './pieces';
import { isOfficer, minutesGold, paidBy } from './terms';

/** Battles between alliances: the one of the week, and those that somebody has declared. */

const MIN_PREP_HOURS = DECLARE_MIN_PREP_MS / HOUR_MS;
const MAX_PREP_HOURS = DECLARE_MAX_PREP_MS / HOUR_MS;
/** With less time than that to choose heroes it stands beside the choice. */
const HURRY_MS = 10 * MINUTE_MS;

/** What declaring a war costs and whether it is time for one. */
export interface Declaring {
  readonly price: number;
  /** Time until the alliance may declare again. */
  readonly wait: number;
  /** Why it can't be declared now. */
  readonly block: string;
}

export function declaring(win: PvpPanel, { declareAt }: PvpState): Declaring {
  const { host } = win;
  // It goes by the last minutes' income: while a button asks, its price stands.
  if (!win.armed || !win.price) win.price = declareCost(host.root, DECLARE_COST.mins, DECLARE_COST.min);
  const { price } = win;
  const wait = Math.max(0, declareAt - host.now());
  const poor = host.root.treasury < price ? t('pvp.err.goldN', { n: fmtNum(price) }) : '';
  const block = !mayEnter('field', host.realms()) ? t('pvp.err.nobody') : wait > 0 ? t('pvp.err.cd') : poor;
  return { price, wait, block };
}

/** By what their price goes, and who pays it; the prize beside it is counted by the other city's income. */
export function declaringNote({ host: { root } }: PvpPanel, { price }: Declaring): string {
  const { mins: n, min } = DECLARE_COST;
  const key = root.realm ? 'pvp.d.income' : 'ui.common.income';
  const income = price > min && t(key, { n, gold: fmtNum(price / n) });
  const note = [income, oldCityPays(root)].filter(Boolean).join('. ');
  return note && `<small class="muted">${note}</small>`;
}

/** The question before the second press; `name` stands for "Sure" where several could be meant, and makes the button no wider. */
export const sureOf = ({ price }: Declaring, name = ''): string =>
  `${name ? `${name}?<br>` : `${t('ally.sure')} `}${fmtNum(price)}\u00a0💰`;

/** When the alliance may declare war again, or what it has to do once it has paid. */
export const termsHtml = ({ wait }: Declaring): string =>
  wait > 0
    ? `<p class="bad">${t('pvp.d.cd', { time: durationText(wait) })}</p>`
    : muted(`${t('pvp.d.once')} <span class="warn">${t('pvp.f.least', { n: FIELD_LEAST })}</span>`);

/** How long both sides have to prepare; `hillDay` offers the next Hill Day, too. */
export function hoursSelect(name: string, hillDay: boolean): string {
  const options: string[] = [];
  for (let n = MIN_PREP_HOURS; n <= MAX_PREP_HOURS; n += 2)
    options.push(`<option value="${n}">⏳ ${t('pvp.d.hours', { n })}</option>`);
  if (hillDay) options.push(`<option value="hd">${t('pvp.hd.opt', hoursText(hillDayWindow(Date.now())))}</option>`);
  return `<select name="${name}" title="${esc(t('pvp.d.prep'))}">${options.join('')}</select>`;
}

// One battle

const ICONS = { week: '⚔️', war: '📜', hill: '🚩' } as const;

function foeName({ kind, hill, state, mine, a, b }: FieldEntry): string {
  const foe = mine === 'a' ? b : a;
  if (foe) return tagged(foe);
  if (kind === 'hill') return t('pvp.guard', { hill: hillName(hill) });
  return t(state === 'open' ? 'pvp.f.unpaired' : 'pvp.aiArmy');
}

function titleOf(field: FieldEntry): string {
  const foe = foeName(field);
  if (isGuarded(field)) return foe;
  const attack = field.state !== 'done' && attackText(field);
  if (attack) return esc(attack);
  if (field.kind === 'hill') return `${hillName(field.hill)}: ${foe}`;
  const own = field.mine === 'a' ? field.a : field.b;
  return field.id && own ? `${tagged(own)} ⚔️ ${foe}` : t('pvp.f.next');
}

/** What heroes sign up for. This week's battle has a number only since the first of them did: it is always 0. */
export const signId = ({ id, kind }: FieldEntry): number => (kind === 'week' ? 0 : id);

/** Why no heroes can be named for it any more. */
export const signUpFault = ({ at }: Pick<FieldEntry, 'at'>, now: number) =>
  signUpOpen(at, now) ? '' : t('pvp.err.closed');

/** How strong they are whom he will meet there: before enough heroes have been named, as far as their lords tell. */
export function strengthText(field: FieldEntry, signs: boolean): string {
  const { mine, k, come, rivals, signed } = field;
  const told = oddsText(field, signs);
  const best = come?.could ? ` ${t('pvp.f.could')}` : '';
  const odds = told && come?.k && !rivals ? `${told} ${chanceText(come.k)}.${best}` : told;
  if (!k) return odds;
  const n = percent(k);
  const guards = isGuarded(field);
  // Who is attacked is met by nobody as long as so few of the others can come.
  if (!odds && mine === 'b' && come?.n) return t('pvp.f.fewFoes');
  const few = (come?.n ?? signed) < FIELD_LEAST;
  // Too late for others: there is no battle.
  if (!odds && few && !signs && mine === 'a') return '';
  const early = few ? 'pvp.f.foeYet' : 'pvp.f.foe';
  const chance = few && mine === 'a' && !guards ? chanceIfAll : chanceText;
  if (!odds) return `${t(guards ? 'pvp.f.guards' : early, { n })} ${chance(k)}.`;
  if (guards) return !rivals && (come?.k ?? 0) > k ? `${odds} ${t('pvp.f.best', { n })}` : odds;
  // They may have named nobody yet, and are strong all the same.
  return signs && mine === 'a' && isFew(field) ? `${odds} ${t('pvp.f.theirs', { n: FIELD_LEAST })}` : odds;
}

/** When the war would be, what it brings, and what speaks against it, in the question before it; `share`: their power beside ours. */
export function warText({ host, realm }: PvpPanel, info: PvpState, share: number, at: number): string {
  const now = host.now();
  const low = fieldOdds(share) === 0 && t('pvp.h.low');
  const { mins } = victoryPrize(paidBy(info, at, now));
  const prize = mins ? realm && t('pvp.h.win', { gold: minutesGold(realm, mins) }) : t('pvp.h.unpaid');
  const lines = [t('pvp.h.in', { time: durationText(at - now) }), prize, low].filter(Boolean);
  return `<br><small>${lines.join('<br>')}</small>`;
}

/** What a battle brings him if he sends heroes; of what the day's declared ones have `paid` nothing comes twice. */
export function prizeText(realm: City, paid: PvpState['paid']): string {
  const { won, lost } = FIELD_PRIZES;
  const gold = (mins: number): string => minutesGold(realm, mins);
  const rest = victoryPrize(paid);
  const more = { ...rest, gold: gold(rest.mins) };
  if (paid) return `<span class="warn">${t(`pvp.f.paid.${paid}`, more)}</span>`;
  return t('pvp.f.prize', {
    ...won,
    mins2: lost.mins,
    gold: gold(won.mins),
    less: gold(lost.mins),
    fame2: lost.fame,
    honor2: lost.honor,
  });
}

/** Whom he has named for it and who won't be there. */
export const absent = ({ realm, host }: PvpPanel, field: FieldEntry): number[] =>
  realm && field.state === 'open' ? missing(realm, field, host.marches(), host.now()) : [];

function stateHtml(win: PvpPanel, field: FieldEntry, cards: boolean): [string, string] {
  const { id, at, state, signed, my, mine, won, end, come } = field;
  const now = win.host.now();
  if (state === 'open') {
    const left = durationText(at - now);
    const full = t('pvp.f.signed', { n: signed, max: FIELD_SIDE });
    const note = cards
      ? `<span title="${esc(`${pvpDateText(at)} · ${full}`)}">⏳\u00a0${left} · 👥 ${come?.called ? come.n : signed}/${FIELD_SIDE}</span>`
      : [pvpDateText(at), t('pvp.f.left', { time: left }), full].join(' · ');
    if (!win.realm) return [note, ''];
    const dis = signUpFault(field, now);
    const edit = cards ? `✏️ ${my.length}` : `✏️ ${t('pvp.f.signEdit', { n: my.length })}`;
    const button = my.length
      ? pvpButton(win, 'sign', signId(field), edit, {
          title: t('pvp.f.signEdit', { n: my.length }),
          dis,
          cls: absent(win, field).length ? 'gold' : '',
        })
      : pvpButton(win, 'sign', signId(field), `➕ ${t('pvp.f.sign')}`, { cls: 'gold', dis });
    return [note, button];
  }
  if (state === 'live') {
    const watch = pvpButton(win, 'field', id, `👁️ ${t('pvp.watch')}`, { cls: 'gold' });
    return [`<span class="bad">🔴 ${t('pvp.live')}</span>`, watch];
  }
  if (!won) return [`${t(mine === 'a' ? 'pvp.f.shunned' : 'pvp.f.stayed')} · ${agoText(now - at)}`, ''];
  const ours = won === (mine === 'a' ? 1 : 2);
  const result = `<span class="${ours ? 'good' : 'bad'}">${t(ours ? 'pvp.a.won' : 'pvp.a.lost')}</span>`;
  const replay = pvpButton(win, 'field', id, cards ? '▶' : `▶ ${t('pvp.replay')}`, { title: t('pvp.replay') });
  return [`${result} · ${agoText(now - (end ?? at))}`, replay];
}

/** The enemy, or the hill, in a word. */
function shortFoe({ kind, hill, mine, a, b }: FieldEntry): string {
  const foe = mine === 'a' ? b : a;
  return kind === 'hill' ? hillName(hill) : foe?.tag ? `[${esc(foe.tag)}]` : t('pvp.f.kind.week');
}

/**
 * The other battles for which he has been named, and those of them whose wounds would keep him from this one. Whoever defends a
 * hill does so against all who want it.
 */
function promisedTo({ host }: PvpPanel, { id, at, hill }: FieldEntry, hero: number) {
  const others = (host.info()?.fields ?? [])
    .filter((one) => {
      return one.state !== 'done' && one.id !== id && (hill < 0 || one.hill !== hill) && one.my.includes(hero);
    })
    .sort((one, other) => one.at - other.at);
  return { others, first: others.filter((one) => one.at < at && at - one.at < FIELD_WOUND_MS) };
}

/** Wounds from one of the two would keep him from the other. */
const isNextTo = (one: FieldEntry, other: FieldEntry): boolean => Math.abs(one.at - other.at) < FIELD_WOUND_MS;

/** Whether somebody who is out or hurt can be there, and where else he is to fight. */
function wayHome(win: PvpPanel, city: City, hero: Hero, battle: FieldEntry): string {
  const { host } = win;
  const [now, marches] = [host.now(), host.marches()];
  if (isLate(city, hero, marches, battle.at, now)) return `<span class="bad">${t('pvp.f.tooLate')}</span>`;
  const { others, first } = promisedTo(win, battle, hero.id);
  const foe = (first.length ? first : others).map(shortFoe).join(', ');
  if (first.length) return `<span class="bad">${t('pvp.f.first', { foe })}</span>`;
  const also = foe && `<span>${t('pvp.f.also', { foe })}</span> `;
  // From a mission he comes all the same, however long that takes.
  const home = homeAt(city, hero, marches, now);
  return also + (home > now && home <= battle.at ? `<span class="good">🐎 ${durationText(home - now)}</span>` : '');
}

/** He is choosing, or has been until it was too late. */
const isChosenFor = (sign: PvpPanel['sign'], field: FieldEntry): boolean =>
  sign?.id === signId(field) && sign.week === (field.kind === 'week' ? field.at : undefined);

/** The strongest of those who can be at the battle that he chooses for, and whom no other one waits for. */
export function strongestFor(win: PvpPanel, city: City): number[] {
  const { host, sign } = win;
  const info = host.info();
  if (!info) return [];
  const battle = info.fields.find((field) => isChosenFor(sign, field)) ?? unsigned(info);
  const free = inOrder(win, city).filter(
    (hero) =>
      !isLate(city, hero, host.marches(), battle.at, host.now()) &&
      !promisedTo(win, battle, hero.id).others.some((one) => isNextTo(one, battle)),
  );
  return free.slice(0, FIELD_OWN).map(({ id }) => id);
}

/** Who hasn't given enough heroes fights with his best: he is attacked. */
const fillText = ({ kind, mine }: FieldEntry): string =>
  kind !== 'week' && mine === 'b' ? t('pvp.f.fill', { n: FIELD_LEAST }) : '';

/** Sign-ups have closed while he was choosing: who comes instead stands there until he closes it. */
function shutHtml(
  win: PvpPanel,
  city: City,
  what: string,
  battle: FieldEntry,
  { id, had, ids }: NonNullable<PvpPanel['sign']>,
): string {
  const dis = t('pvp.err.closed');
  const instead = capital(t(fillText(battle) ? 'pvp.note.best' : 'pvp.note.noneOfYours'));
  // Once it has begun, `my` names those who fight.
  const lost = ids.length !== had.length || ids.some((hero) => !had.includes(hero));
  const save = pvpButton(win, 'signSave', '', t('pvp.f.save'), { dis });
  const close = pvpButton(win, 'signOff', id, '✕', { title: t('ui.common.close'), back: true });
  const now = win.host.now();
  const cards = inOrder(win, city, ids).map((hero) =>
    heroCard(city, hero, 'signPick', { on: battle.my.includes(hero.id), dis, now }),
  );
  return [
    cxHead(
      `<span class="warn">${had.length ? dis : `${dis} ${instead}.`}</span>`,
      `<span class="acts">${save}${close}</span>`,
    ),
    muted(`${what}${lost ? ` · <span class="warn">${t('pvp.f.unsaved')}</span>` : ''}`),
    heroGrid(cards, String(id)),
  ].join('');
}

/** Chooses the heroes for a battle. */
function signHtml(
  win: PvpPanel,
  city: City,
  what: string,
  battle: FieldEntry,
  { id, ids }: NonNullable<PvpPanel['sign']>,
): string {
  // Whoever has named nobody yet has nothing to take back either.
  const none = !ids.length && !battle.my.length && t('pvp.a.pickHint', { n: FIELD_OWN });
  const best = pvpButton(win, 'signBest', '', `⚡ ${t('keep.ui.autoPick', { n: FIELD_OWN })}`, { cls: 'sm' });
  const save = pvpButton(win, 'signSave', '', t('pvp.f.save'), { cls: 'gold', dis: none });
  const close = pvpButton(win, 'signOff', id, '✕', { title: t('ui.common.close'), back: true });
  const now = win.host.now();
  const left = battle.at - SIGN_UP_ENDS_MS - now;
  const closes =
    left < HURRY_MS ? `<small class="warn">${t('pvp.f.closes', { time: durationText(left) })}</small>` : '';
  const heroes = inOrder(win, city, ids);
  const risky = heroes.some((hero) => promisedTo(win, battle, hero.id).others.some((one) => isNextTo(one, battle)));
  const hint = risky
    ? `<span class="warn">${t('pvp.f.risk', { h: FIELD_WOUND_MS / HOUR_MS })}</span>`
    : t('pvp.f.pickHint', { n: FIELD_OWN });
  const cards = heroes.map((hero) =>
    heroCard(city, hero, 'signPick', {
      on: ids.includes(hero.id),
      dis: win.busy,
      now,
      extra: wayHome(win, city, hero, battle),
    }),
  );
  return [
    cxHead(
      `${what} · ${t('hud.realmNew')}: ${t('pvp.f.pick', { n: ids.length, max: FIELD_OWN })}`,
      `${closes}<span class="acts">${save}${close}</span>`,
    ),
    muted(`${hint} ${fillText(battle)} ${best}`),
    heroGrid(cards, String(id)),
  ].join('');
}

/** Too few heroes will come for a battle; `late`: those of his who won't. Of whoever is attacked the best are called up. */
const lacksHeroes = (field: FieldEntry, late: number): boolean =>
  field.mine === 'a' && comers(field, late) < FIELD_LEAST;

/** What becomes of a declared one then. */
function fewText(field: FieldEntry, signs: boolean, late: number): string {
  if (field.kind === 'week' || !lacksHeroes(field, late)) return '';
  return t(signs ? 'pvp.f.least' : 'pvp.f.off', { n: FIELD_LEAST });
}

/** For how long nobody can want a hill. */
export function safeText(safe: number, now: number): string {
  const opens = opensBefore(safe, now);
  const text = t('pvp.h.safe', { time: durationText(safe - now) });
  return opens ? `${text} · ${t('pvp.h.opens', { time: durationText(opens - now) })}` : text;
}

/** Why one more hill brings him less than it says. */
export const mostText = (realm: City, tier: number): string =>
  pastMost(realm, tier) ? t('pvp.h.most', { n: percent(HILLS_BONUS_MAX) }) : '';

/** What a hill that his alliance holds brings him: beyond the most that all together may, another one is worth nothing. */
export function heldText(realm: City, hill: number, hills: readonly Pick<HillState, 'id' | 'ally'>[] = []): string {
  const holderOf = (one: number): number | undefined => hills.find(({ id }) => id === one)?.ally?.id;
  const others = HILLS.filter(({ id }) => id !== hill && holderOf(id) === holderOf(hill));
  const { share, gold } = heldGain(realm, others);
  return gold > 0 ? t('pvp.h.held', { n: percent(share), gold: fmtNum(gold) }) : '';
}

/** What a defeat costs him in a declared battle. */
function costText({ host, realm }: PvpPanel, { kind, mine, hill }: FieldEntry): string {
  const loss = mine === 'a' ? 'ours' : kind === 'hill' ? 'hill' : 'war';
  const cost = kind === 'week' ? '' : t(`pvp.f.cost.${loss}`, { h: FIELD_WOUND_MS / HOUR_MS });
  return [cost, loss === 'hill' && realm && heldText(realm, hill, host.info()?.hills)].filter(Boolean).join(' ');
}

/** What a battle against the rival of the week's feud means there. */
const feudText = ({ feud }: FieldEntry): string =>
  feud ? (feud.us > 0 && feud.them > 0 ? t('pvp.f.feud', feud) : t('pvp.f.feudEach', { n: FEUD.field })) : '';

/** Whose heroes come, if not only his own. */
function lordsHtml({ come }: FieldEntry): string {
  const lords = come?.lords ?? [];
  const who = lords.map(([name, n]) => `${esc(name)} ${n}`).join(', ');
  return lords.length > 1 ? muted(t('pvp.f.lords', { who })) : '';
}

/** While they can still send others he may ask them to. */
function writeButtons(win: PvpPanel, { id: battle, come }: FieldEntry): string {
  const lords = new Map((come?.out ?? []).map(({ id, by }) => [id, by]));
  const buttons = [...lords].map(([id, by]) =>
    pvpButton(win, 'write', `${battle}:${id}`, `💬 ${esc(by)}`, { cls: 'sm' }),
  );
  return `<div class="acts">${buttons.join('')}</div>`;
}

/** How our side will fight: who may choose that does so here, and the others read it. */
function tacticHtml(win: PvpPanel, field: FieldEntry, chooses: boolean): string {
  const { id, tac } = field;
  if (!chooses) return muted(`${t('pvp.f.tactic')}: ${pvpTacticLabel(tac)}`);
  const theirs = t(isGuarded(field) ? 'pvp.f.guardTactic' : 'pvp.f.theirTactic');
  return tacticButtons(win, 'ftac', tac, (one) => `${id}:${one}`, theirs);
}

function fieldRow(win: PvpPanel, entry: FieldEntry, officer: boolean, cards: boolean): string {
  const gone = absent(win, entry);
  const field = asKnown(entry, gone.length);
  const { id, kind, hill, by, my, state } = field;
  const { realm, sign } = win;
  const [note, button] = stateHtml(win, field, cards);
  const way = kind === 'war' && hill >= 0;
  const what = way ? t('pvp.f.kind.way', { hill: hillName(hill) }) : t(`pvp.f.kind.${kind}`);
  // Several wars may be to come.
  const whom = kind === 'week' ? '' : ` · ${kind === 'hill' ? hillName(hill) : foeName(field)}`;
  const named = esc(attackText(field)) || what + whom;
  const final = kind === 'week' && state === 'open' ? t('pvp.f.final') : '';
  const about = [what, final, by ? t('pvp.f.by', { by: esc(by) }) : ''].filter(Boolean).join(' · ');
  const namesOf = (ids: readonly number[], more: (hero: Hero) => string = () => ''): string =>
    (realm?.heroes ?? [])
      .flatMap((hero) => (ids.includes(hero.id) ? esc(firstName(hero)) + more(hero) : []))
      .join(', ');
  const own = namesOf(my);
  const late = namesOf(gone, (hero) => {
    return realm ? ` (${whyLate(realm, hero, win.host.marches(), field.at, win.host.now())})` : '';
  });
  const open = state === 'open';
  const signs = open && signUpOpen(field.at, win.host.now());
  const strength = open ? strengthText(field, signs) : '';
  const closes = durationText(field.at - SIGN_UP_ENDS_MS - win.host.now());
  const few = open && fewText(field, signs, gone.length);
  const room = signs && kind !== 'week' && field.signed < FIELD_SIDE;
  const cost = open && costText(win, field);
  const prize =
    open && realm && kind !== 'week' ? prizeText(realm, paidBy(win.host.info() ?? {}, field.at, win.host.now())) : '';
  const feud = feudText(field);
  const allies = open ? alliesText(field) : '';
  const fill = fillText(field);
  const choose = signs ? signHtml : shutHtml;
  const choice = realm && sign && isChosenFor(sign, field) ? choose(win, realm, named, field, sign) : '';
  return [
    cxLines([cxLine(ICONS[kind], titleOf(field), `${about} · ${note}`, button)]),
    strength && (signs && isFew(field) ? `<p class="bad">${strength}</p>` : muted(strength)),
    open ? tacticHtml(win, field, officer && signs) : '',
    own && muted(t(open ? 'pvp.f.my' : 'pvp.f.fought', { names: own })),
    open && kind !== 'week' ? lordsHtml(field) : '',
    late && `<p class="bad">${t(signs ? 'pvp.f.late' : 'pvp.f.out', { names: late })}</p>`,
    allies && `<p class="bad">${t('pvp.f.allies', { who: allies })}</p>`,
    allies && signs ? writeButtons(win, field) : '',
    // Without enough of them there is no battle, and others who want the hill don't grow with them.
    room && isGuarded(field) && !field.rivals && !few ? muted(t('pvp.f.guardAll')) : '',
    room ? `<div class="acts">${pvpButton(win, 'chat', id, `💬 ${t('pvp.f.callAll')}`, { cls: 'sm' })}</div>` : '',
    open && !signs ? muted(t('pvp.err.closed') + (lacksHeroes(field, gone.length) ? '' : ` ${t('pvp.f.itself')}`)) : '',
    signs && kind !== 'week' ? muted(t('pvp.f.closes', { time: closes })) : '',
    few ? `<p class="bad">${few}</p>` : '',
    // While he chooses he reads it there.
    fill && open && !(choice && signs) ? muted(fill) : '',
    cost || prize ? muted(`${prize} ${cost}`.trim()) : '',
    feud ? muted(feud) : '',
    choice,
  ].join('');
}

// The tab

const ofWeek = ({ fields, weekly }: PvpState): FieldEntry | undefined =>
  fields.find(({ kind, state, at }) => kind === 'week' && state === 'open' && at === weekly);

/** This week's battle before anybody has signed up for it. */
const unsigned = ({ weekly }: PvpState): FieldEntry => ({
  id: 0,
  kind: 'week',
  hill: -1,
  a: { id: 0, name: '', tag: '' },
  mine: 'a',
  at: weekly,
  state: 'open',
  tac: 'charge',
  signed: 0,
  my: [],
});

/** The same for whoever looks over all battles of his alliance. */
export const unsignedWeek = (info: PvpState): FieldEntry[] => (info.role && !ofWeek(info) ? [unsigned(info)] : []);

/** When a war would be fought that is declared as soon as it may be. */
const warAt = (win: PvpPanel, { declareAt }: PvpState): number =>
  Math.max(win.host.now(), declareAt) + prepHours(win.chosen('dh')) * HOUR_MS;

function declareHtml(win: PvpPanel, info: PvpState, cards: boolean, prize: string): string {
  const now = declaring(win, info);
  const n = fmtNum(now.price);
  const about = t('pvp.d.hint', { min: MIN_PREP_HOURS, max: MAX_PREP_HOURS, n });
  const options = info.allies.map((ally) => `<option value="${ally.id}">${tagged(ally)} (${ally.n})</option>`);
  // The list may have changed since he has chosen: the button names whom it is for.
  const foe = info.allies.find(({ id }) => String(id) === win.chosen('dto')) ?? info.allies[0];
  const whom = foe ? ` [${esc(foe.tag)}]` : '';
  const meets = info.fields.some(({ kind, state, a, b }) => {
    return kind === 'war' && state === 'open' && foe !== undefined && [a.id, b?.id].includes(foe.id);
  });
  const look = { cls: 'gold', dis: now.block || (meets && t('pvp.err.pending')), cost: now.price };
  const label = `📜 ${t('pvp.d.btn')}${whom}`;
  const question = sureOf(now) + whom + warText(win, info, foe?.k ?? 0, warAt(win, info));
  const go = askingButton(win, 'y', 'declare', foe?.id ?? 0, label, look, question);
  const form = `<div class="fradd"><select name="dto">${options.join('')}</select>${hoursSelect('dh', false)}${go}</div>`;
  return [
    cxHead(`📜 ${t('pvp.d.title')}`, cards ? `<small class="goldc">💰 ${n}</small> ${declaringNote(win, now)}` : ''),
    cards ? cxDesc(about) : muted(`${about} ${declaringNote(win, now)}`),
    prize,
    termsHtml(now),
    options.length ? form : muted(t('pvp.d.none')),
    foe?.k ? muted(`[${esc(foe.tag)}]: ${t('pvp.f.foe', { n: percent(foe.k) })}`) : '',
    meets && !now.block ? muted(t('pvp.err.pending')) : '',
  ].join('');
}

const isOver = ({ state }: FieldEntry): boolean => state === 'done';
/** What comes next first; after all that the latest that is over. */
const inTurn = (one: FieldEntry, other: FieldEntry): number =>
  Number(isOver(one)) - Number(isOver(other)) || (isOver(one) ? other.at - one.at : one.at - other.at);

export function fieldHtml(win: PvpPanel, info: PvpState, cards: boolean): string {
  const rules = { own: FIELD_OWN, side: FIELD_SIDE, min: SIGN_UP_ENDS_MS / MINUTE_MS };
  const about = capital(t('pvp.f.weeklyHint', { ...hoursText({ from: info.weekly }), ...rules }));
  if (!info.role) return muted(t('pvp.f.noAlly')) + muted(about);
  const officer = isOfficer(info);
  const week = ofWeek(info);
  const others = info.fields.filter((field) => field !== week).sort(inTurn);
  const list = others.map((field) => fieldRow(win, field, officer, cards));
  const over = others.every(isOver);
  // What one would bring: as long as there is none, only whoever can declare it needs to know.
  const prize =
    over && officer && win.realm && info.allies.length
      ? muted(prizeText(win.realm, paidBy(info, warAt(win, info), win.host.now())))
      : '';
  const ours = cxHead(t('pvp.f.list')) + (list.join('') || muted(t('pvp.f.none')));
  const weekly = [
    cxHead(`⚔️ ${t('pvp.f.weekly')}`),
    cards ? cxDesc(about) : muted(about),
    fieldRow(win, week ?? unsigned(info), officer, cards),
  ].join('');
  return [...(over ? [weekly, ours] : [ours, weekly]), officer ? declareHtml(win, info, cards, prize) : ''].join('');
}
