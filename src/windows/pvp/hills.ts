/*
 * Turns the online state of the hills and the throne into the markup of one tab. hillsHtml first
 * fixes a single battle time from the chosen preparation hours, then hands it to the rows, so that
 * refusal, enemy strength and warnings speak of the same moment. Each row settles on one thing to
 * offer, in the order watching, signing up, declaring. The throne part shows the lord his means of
 * granting titles, and others a form to ask for one. Buttons carry just an action name and a
 * value; the panel's ACTIONS table carries them out and reads the fields "hh", "tn" and "tq" by
 * those names.
 */
import { esc } from '../../core/esc';
import { TITLE_BONUS } from '../../core/formulas/citymods';
import { capital, fmtNum, t } from '../../core/i18n';
import { percent } from '../../core/math';
import { DAY_MS, HOUR_MS, WEEK_MS } from '../../core/spans';
import { durationText, hoursText } from '../../core/timefmt';
import type { City } from '../../core/types/city';
import {
  DECLARE_MIN_PREP_MS,
  FIELD_LEAST,
  FIELD_OWN,
  FIELD_SIDE,
  guardShare,
  HILL_DAY_CALL,
  HILL_HELD_MS,
  HILL_REST_MS,
  HILL_SAFE_MS,
  HILLS,
  HILLS_BONUS_MAX,
  hillBattleAt,
  hillBonus,
  hillGold,
  hillGuard,
  hillRefusal,
  hourTax,
  JEST_MS,
  THRONE_TITLES,
  type ThroneTitle,
  TITLE_ICONS,
  TITLE_MS,
  TITLE_REST_MS,
} from '../../game/online/pvp';
import type { HillState, PvpState } from '../../net/records/pvp';
import { askingButton, changeNote, cxDesc, cxHead, cxLine, cxLines } from '../kit/kit';
import { hillGain, hillName } from '../kit/labels';
import { refusalText } from '../kit/refusals';
import {
  absent,
  type Declaring,
  declaring,
  declaringNote,
  hoursSelect,
  mostText,
  prizeText,
  safeText,
  signId,
  signUpFault,
  sureOf,
  termsHtml,
  warText,
} from './field';
import { asKnown, chanceIfAll, chanceText } from './odds';
import type { PvpPanel } from './panel';
import { muted, prepHours, pvpButton, tagged } from './pieces';
import { isOfficer, noWarText, paidBy } from './terms';

/** The five Banner Hills, and the throne that stands on the first. */

interface HillDay {
  /**
   * Both ends are times in milliseconds, already moved on by whole weeks, so `to` lies after the
   * `now` they were worked out for.
   */
  readonly from: number;
  readonly to: number;
  /**
   * True from the start onwards; as `to` is still ahead, this means that the day is under way.
   */
  readonly open: boolean;
}

/** This week's Hill Day, or the next one when it is over. */
export function hillDayOf({ hillDay }: Pick<PvpState, 'hillDay'>, now: number): HillDay | null {
  const { from, to } = hillDay ?? {};
  // A zero at either end counts as no Hill Day, the same as a missing record.
  if (!from || !to) return null;
  // Moves a past day on by as many weeks as bring its end beyond now. Eight days after the end,
  // floor(8 / 7) + 1 gives 2 weeks, so the new end is 6 days ahead. Before the end the result is 0
  // or less and the day stays; exactly at the end it already moves on by one week.
  const weeks = Math.max(0, Math.floor((now - to) / WEEK_MS) + 1) * WEEK_MS;
  return { from: from + weeks, to: to + weeks, open: now >= from + weeks };
}

/**
 * Both bounds of HILL_DAY_CALL are waits before the day's start, not times of day: `from` is the
 * longer and `to` the shorter, and both still count as within.
 */
export function canCallHillDay(day: HillDay | null, now: number): boolean {
  if (!day || day.open) return false;
  const wait = day.from - now;
  return wait >= HILL_DAY_CALL.to && wait <= HILL_DAY_CALL.from;
}

/** Why "Hill Day" can't be chosen just now, or which other choice comes to the same. */
function otherwise(day: HillDay, now: number): string {
  const from = day.from - HILL_REST_MS;
  // Too late to call the day itself, yet a battle declared now with the least preparation would
  // still come before the day ends. Only then are hours named; otherwise the ordinary refusal is
  // given.
  const soon = day.from - now < HILL_DAY_CALL.to && now + DECLARE_MIN_PREP_MS < day.to;
  return soon ? t('pvp.hd.late', hoursText({ from, to: day.to })) : refusalText('pvp', 'hd');
}

function dayHtml(day: HillDay | null, now: number): string {
  if (!day) return '';
  const line = day.open
    ? `<b class="bad">${t('pvp.hd.now', { time: durationText(day.to - now) })}</b>`
    : `<b class="goldc">${t('pvp.hd.next', { time: durationText(day.from - now) })}</b>`;
  // The reason is added just when the choice is missing: not once the day has begun, nor while it
  // can be called.
  const early = day.open || canCallHillDay(day, now) ? '' : ` ${otherwise(day, now)}`;
  return `<p>${line}</p>${muted(capital(t('pvp.hd.desc', hoursText(day))) + early)}`;
}

/**
 * What the rows share, worked out once per drawing by hillsHtml; hillRow passes it on to the
 * helpers.
 */
interface HillView {
  readonly info: PvpState;
  readonly day: HillDay | null;
  /** When a battle would be that he declares as soon as he may. */
  readonly at: number;
  readonly declare: Declaring;
  readonly cards: boolean;
}

/** Declares war on it, unless there is none to declare. */
function declareButton(win: PvpPanel, hill: HillState, { info, at, declare }: HillView): string {
  const { id, ally, safe } = hill;
  // An attack of ours on this hill that hasn't begun yet; hillRefusal is told of it along with the
  // holder, whose number is 0 for a free hill.
  const awaits = info.fields.some((one) => one.hill === id && one.state === 'open' && one.mine === 'a');
  const refusal = hillRefusal(win.host.ally(), { holder: ally?.id ?? 0, safe, awaits }, win.host.now(), at);
  // These two refusals leave no button at all, while others leave a disabled one that tells its
  // reason. hillRow relies on the empty string to drop the notes that belong to a declaration.
  if (!isOfficer(info) || refusal === 'target' || refusal === 'pending') return '';
  // What keeps him from declaring at all goes before what speaks against this hill.
  const dis = declare.block || (refusal && refusalText('pvp', refusal));
  const look = { cls: 'gold', dis, cost: declare.price };
  const more = warText(win, info, shareOf(hill, { info, at }), at);
  const question = sureOf(declare, hillName(id)) + more;
  // The lines that say when he may, and what it costs, stand far above.
  const price = changeNote(`${fmtNum(declare.price)} 💰`);
  // While he has to wait the label is a countdown, and the price is left out of it.
  const label = declare.wait > 0 ? `⏳ ${durationText(declare.wait)}` : `🚩 ${t('pvp.h.declare')}${price}`;
  // "hill" is among the actions that the panel asks twice: the first press arms it, and the second
  // declares.
  return askingButton(win, 'y', 'hill', id, label, look, question);
}

/** Whose week is up by then has it no more. */
const holderAt = ({ ally, until }: HillState, at: number) => (until > at ? ally : undefined);

/** The power of those who would be met there, beside ours; 0 while nobody knows. */
function shareOf(hill: HillState, { info, at }: Pick<HillView, 'info' | 'at'>): number {
  const holder = holderAt(hill, at);
  // Judged at the time of battle, not now: if the holder's time runs out before `at`, the guards
  // are what counts. An alliance that isn't in the list gives 0, and holderStrength then says
  // nothing.
  return holder ? (info.allies.find(({ id }) => id === holder.id)?.k ?? 0) : guardShare(hill.id, at);
}

/** How strong they are who would be met there; `known`: beside those who come, once that is known of a battle. */
function holderStrength(hill: HillState, view: Pick<HillView, 'info' | 'at'>, known = 0): string {
  // A `known` of 0 means not known, and falls back on the estimate.
  const k = known || shareOf(hill, view);
  const holder = holderAt(hill, view.at);
  const beside = known || holder ? 'pvp.h.power' : 'pvp.h.guards';
  // Only an estimate for a holding alliance gets the wording "if all come"; guards and a known
  // share get the plain one.
  const chance = holder && !known ? chanceIfAll : chanceText;
  return k > 0 ? ` · ${t(beside, { n: percent(k) })} · ${chance(k)}` : '';
}

/**
 * Picks what stands at the right of the row. A live battle returns first, then an open one if he
 * has a realm; without a realm an open battle falls through to the part about declaring.
 */
function hillRow(win: PvpPanel, id: number, tier: number, view: HillView): string {
  const { info, day, cards } = view;
  const now = win.host.now();
  // A hill of which the state says nothing is drawn as free and without protection.
  const hill = info.hills.find((one) => one.id === id) ?? { id, until: 0, safe: 0 };
  const ours = hill.ally !== undefined && hill.ally.id === win.host.ally();
  // The shield isn't shown while Hill Day is open, even if its time is still running.
  const safe = hill.safe > now && !day?.open;
  const left = durationText(hill.until - now);
  const holder = hill.ally
    ? `${tagged(hill.ally)} · ${cards ? `⏳\u00a0${left}` : t('pvp.h.until', { time: left })}`
    : t('pvp.h.free', { n: hillGuard(tier).n });
  const guarded = safe ? ` · <span class="goldc">🛡️ ${safeText(hill.safe, now)}</span>` : '';
  const gold = win.realm && !ours ? hillGold(win.realm, tier) : 0;
  const hour = gold > 0 ? ` · ${t('pvp.h.hour', { gold: fmtNum(gold) })}` : '';
  const bonus = `<small class="goldc">${hillGain(tier)}${hour}</small>`;
  const name = `${hillName(id)} ${bonus}${ours ? ` <small class="good">${t('pvp.h.ours')}</small>` : ''}`;
  // The panel's showHill looks for this data-hill to scroll to the row, so the attribute has to
  // stay. The highlight marks hills of ours and the one he came to from the map.
  const row = (about: string, right: string): string =>
    cxLine('🚩', name, about, right, ours || win.hill === id ? 'me' : '', `data-hill="${id}"`);
  const live = info.fields.find((field) => field.hill === id && field.state === 'live');
  if (live) {
    const watch = pvpButton(win, 'field', live.id, `👁️ ${t('pvp.watch')}`, { cls: 'gold' });
    return row(holder + guarded, watch);
  }
  // Several may want it: the next of their battles is the last of the list.
  const open = info.fields
    .filter(({ kind, hill: at, state }) => kind === 'hill' && at === id && state === 'open')
    .at(-1);
  if (open && win.realm) {
    const label = open.my.length ? `✏️ ${t('pvp.f.signEdit', { n: open.my.length })}` : `➕ ${t('pvp.f.sign')}`;
    // The value must be signId and not the plain number: signFor compares it with signId of the
    // open battles to find who is already named.
    const sign = pvpButton(win, 'signHill', signId(open), label, {
      cls: open.my.length ? '' : 'gold',
      dis: signUpFault(open, now),
    });
    // Corrects the server's count by those of his own heroes who won't arrive. For a held hill
    // with 10 signed and 10 coming, 2 late ones leave 8, and an enemy share of 0.8 becomes 0.8 ×
    // 10 / 8 = 1, provided that 8 still reaches FIELD_LEAST.
    const { come, rivals } = asKnown(open, absent(win, open).length);
    // Uses this battle's own time instead of the one chosen for a new war. Where there are rivals,
    // or where we defend, no strength is given here.
    const strength = open.mine === 'a' && !rivals ? holderStrength(hill, { info, at: open.at }, come?.k) : '';
    const foe = open.mine === 'b' && open.a.tag ? `[${esc(open.a.tag)}] ` : '';
    return row(`${holder}${strength}${guarded} · ⚔️ ${foe}${durationText(open.at - now)}`, sign);
  }
  const pending = hill.fight ? t('pvp.h.pending') : '';
  const button = declareButton(win, hill, view);
  // Others may want it, too: that keeps nobody from it.
  const others = button && pending ? ` · ⚔️ ${pending}` : '';
  const unpaid =
    button && paidBy(info, view.at, now) === 'won' ? ` · <span class="warn">${t('pvp.h.unpaid')}</span>` : '';
  const most = button && win.realm ? mostText(win.realm, tier) : '';
  // Without an alliance he has nobody whose strength could be compared.
  const strength = ours || !win.host.ally() ? '' : holderStrength(hill, view);
  // Kept to the hill he was led to from the map, so that the other rows stay short.
  const terms = button && win.hill === id ? termsFor(hill, view, now) : '';
  const about =
    holder + strength + guarded + others + unpaid + (most && ` · <span class="warn">${most}</span>`) + terms;
  // A pending fight takes the button's place only when there is no button; otherwise it has
  // already gone into the text as `others`.
  return row(about, button || (pending && `<small>${pending}</small>`));
}

/** Whoever comes from the map has before him what else stands far above the list. */
function termsFor({ ally }: HillState, { day, at }: HillView, now: number): string {
  const least = t('pvp.f.least', { n: FIELD_LEAST });
  // The hint is for a free hill whose battle would come before Hill Day. Once he chooses Hill Day,
  // `at` equals day.from and the hint goes away by itself.
  const easier = day && !ally && at < day.from && canCallHillDay(day, now);
  const later = easier ? `<br>${t('pvp.h.easier', { time: durationText(day.from - now) })} ${t('pvp.h.choose')}` : '';
  return `<br><span class="warn">${least}</span>${later}`;
}

// The throne

const titleName = (title: ThroneTitle): string => `${TITLE_ICONS[title]} ${t(`pvp.th.${title}`)}`;
/**
 * A function rather than a constant, so the text is looked up at each drawing.
 */
const hillRules = () =>
  t('pvp.h.desc', {
    hill: percent(hillBonus(1)),
    throne: percent(hillBonus(2)),
    most: percent(HILLS_BONUS_MAX),
    rest: HILL_REST_MS / HOUR_MS,
  });
const throneRules = () => t('pvp.t.desc', { h: TITLE_MS / HOUR_MS, rest: TITLE_REST_MS / HOUR_MS });
const titleEffect = (title: ThroneTitle) => t(`pvp.th.fx.${title}`, { n: percent(TITLE_BONUS) });

function titleRow(
  { id, user, name, until, next }: PvpState['throne']['titles'][number],
  me: boolean,
  now: number,
): string {
  // A title whose time has run out reads as free, even if the record still names its last holder.
  const holder =
    user > 0 && until > now ? t('pvp.t.holder', { name: esc(name), time: durationText(until - now) }) : t('pvp.t.free');
  // Shown to the lord alone. A title can be free and still resting, so both facts may stand in one
  // row.
  const rest = me && next > now ? ` · ${t('pvp.t.cd', { time: durationText(next - now) })}` : '';
  const title = `${t(`pvp.th.${id}`)} <small class="goldc">${titleEffect(id)}</small>`;
  return cxLine(TITLE_ICONS[id], title, holder + rest);
}

/** What the Realm Lord himself can do. */
function lordHtml(win: PvpPanel, { titles, reqs }: PvpState['throne'], cards: boolean): string {
  const now = win.host.now();
  // A title that isn't in the list counts as ready.
  const resting = (title: ThroneTitle): boolean => titles.some(({ id, next }) => id === title && next > now);
  // The button sends just the title; the name comes from the field "tn" beside it, and if that is
  // empty the panel puts the cursor there instead of sending.
  const give = THRONE_TITLES.map((title) =>
    pvpButton(win, 'tgive', title, cards ? TITLE_ICONS[title] : titleName(title), {
      title: `${titleName(title)}: ${titleEffect(title)}`,
      dis: resting(title) && refusalText('pvp', 'thcd'),
    }),
  );
  // Here the value holds both lord and title, which the panel splits at the colon, so no name has
  // to be typed.
  const asked = reqs.map(({ title, user, name }) =>
    cxLine(
      TITLE_ICONS[title],
      esc(name),
      t(`pvp.th.${title}`),
      pvpButton(win, 'treq', `${user}:${title}`, t('pvp.t.give'), {
        cls: 'gold',
        dis: resting(title) && refusalText('pvp', 'thcd'),
      }),
    ),
  );
  return [
    `<div class="fradd"><input name="tn" maxlength="24" autocomplete="off" placeholder="${esc(t('pvp.t.giveTo'))}">${give.join('')}</div>`,
    muted(t('pvp.t.jestHint', { h: JEST_MS / HOUR_MS })),
    cxHead(t('pvp.t.reqs', { n: reqs.length })),
    asked.length ? cxLines(asked) : muted(t('pvp.t.noReqs')),
  ].join('');
}

function askHtml(win: PvpPanel, asked: ThroneTitle | undefined): string {
  // While a request stands, it takes the place of the form.
  if (asked) return muted(t('pvp.t.asked', { title: titleName(asked) }));
  // The jester is left out of what one may ask for, though the lord has a button for each title.
  const options = THRONE_TITLES.filter((title) => title !== 'jester').map(
    (title) => `<option value="${title}">${titleName(title)} (${titleEffect(title)})</option>`,
  );
  const ask = pvpButton(win, 'task', '', t('pvp.t.ask'), { cls: 'gold' });
  return `<div class="fradd"><select name="tq">${options.join('')}</select>${ask}</div>${muted(t('pvp.t.askHint'))}`;
}

/** The title that the lord himself wears. */
function ownTitle(win: PvpPanel, titles: PvpState['throne']['titles']): string {
  const now = win.host.now();
  // The check for user > 0 keeps a title without a holder from matching, and one that has run out
  // isn't worn any more.
  const own = titles.find(({ user, until }) => user > 0 && user === win.host.me() && until > now);
  if (!own) return '';
  const facts = { title: titleName(own.id), fx: titleEffect(own.id), time: durationText(own.until - now) };
  return `<p class="goldc">${t('pvp.t.chip', facts)}</p>`;
}

function throneHtml(win: PvpPanel, { throne }: PvpState, cards: boolean): string {
  const { lord, me, titles, asked } = throne;
  const now = win.host.now();
  const name = lord && t('pvp.t.lord', { name: esc(lord.name), tag: esc(lord.ally.tag) });
  const seat = name
    ? `<p><b class="goldc">${name}</b>${me ? ` · <span class="good">${t('pvp.t.me')}</span>` : ''}</p>`
    : muted(t('pvp.t.empty'));
  // Asking needs both a lord on the throne and a realm of one's own; otherwise nothing follows the
  // list.
  const more = me ? lordHtml(win, throne, cards) : lord && win.realm ? askHtml(win, asked) : '';
  return [
    cxHead(t('pvp.t.title')),
    cards ? cxDesc(throneRules()) : muted(throneRules()),
    seat,
    ownTitle(win, titles),
    cxLines(titles.map((title) => titleRow(title, me, now))),
    more,
  ].join('');
}

// The tab

/** What a hill is to him, before he pays for a war. */
function gainText(realm: City): string {
  // Bonus and gold are those of a hill of tier 1; the rows give the figures for their own tier.
  const facts = { days: HILL_HELD_MS / DAY_MS, safe: HILL_SAFE_MS / HOUR_MS, n: percent(hillBonus(1)) };
  const gold = hillGold(realm, 1);
  return (
    t('pvp.h.brings', facts) +
    (gold > 0 ? ` ${t('pvp.h.forYou', { tax: fmtNum(hourTax(realm)), gold: fmtNum(gold) })}` : '')
  );
}

export function hillsHtml(win: PvpPanel, info: PvpState, cards: boolean): string {
  const now = win.host.now();
  const day = hillDayOf(info, now);
  const offered = canCallHillDay(day, now);
  const declare = declaring(win, info);
  // Read from the window as it stands before this drawing replaces it; it is empty when the field
  // hasn't been drawn yet.
  const when = win.chosen('hh');
  // Hill Day counts only while it is still offered, so a choice left over from before falls back
  // to the hours. Preparation starts at declareAt if that is still ahead: with 3 hours to wait and
  // 12 to prepare, hillBattleAt gets now + 15 hours.
  const at =
    offered && day && when === 'hd'
      ? day.from
      : hillBattleAt(Math.max(now, info.declareAt) + prepHours(when) * HOUR_MS);
  const view = { info, day, at, declare, cards };
  const bonus = win.realm?.pvp?.hill ?? 0;
  const price = fmtNum(declare.price);
  const cost = cards ? `<small class="goldc">💰 ${price}</small>` : `<small>${t('pvp.h.cost', { n: price })}</small>`;
  // Also serves as a flag below: empty for whoever may not declare, who reads why there is no war
  // for him instead.
  const officer = isOfficer(info)
    ? `<div class="fradd"><span>${t('pvp.d.prep')}</span>${hoursSelect('hh', offered)}${cost} ${declaringNote(win, declare)}</div>${termsHtml(declare)}`
    : '';
  const list = cxLines(HILLS.map(({ id, tier }) => hillRow(win, id, tier, view)));
  const head = [
    dayHtml(day, now),
    cards ? cxDesc(hillRules()) : muted(hillRules()),
    bonus > 0 ? `<p class="good">${t('pvp.h.myBonus', { n: percent(bonus) })}</p>` : '',
    officer,
    officer ? '' : muted(noWarText(info, now)),
  ].join('');
  // Whoever opens the page wants to see hills first.
  const about = [
    win.realm && info.role ? muted(`${gainText(win.realm)} ${prizeText(win.realm, paidBy(info, at, now))}`) : '',
    officer && muted(t('pvp.h.who', { n: FIELD_OWN, max: FIELD_SIDE })),
  ].join('');
  const throne = throneHtml(win, info, cards);
  if (!cards) return head + list + about + throne;
  // With cards, the hills and the throne stand in two blocks under the shared head; without them
  // the same pieces simply follow one another.
  return `${head}<div class="cx2"><div>${cxHead(`🚩 ${t('pvp.tab.hills')}`)}${list}${about}</div><div>${throne}</div></div>`;
}
