/*
 * Draws the sheet for the order being drafted, from the panel's draft and the server's overview.
 * draftHtml picks a description from SHEETS by the draft's mode; if it has a send label, hero
 * cards, a count and a foot with a forecast from PLANS are added, otherwise there is just a button
 * to save. Choices and cards are buttons that carry an action and a value, and nothing here alters
 * the draft. The one thing kept between two drawings is the last boss trial, as it is slow to work
 * out. isHopeless uses the same march forecast as the sheet, so both judge alike.
 */
import { esc } from '../../core/esc';
import { heroPower } from '../../core/formulas/heropower';
import { fmtNum, hoursInWords, t } from '../../core/i18n';
import { rounded } from '../../core/math';
import { CLASS_BY_ID } from '../../core/tables/classes';
import {
  DELVE,
  KEEP_FOCI,
  KEEP_FOCUS_ICONS,
  KEEP_PASS_ICON,
  KEEP_PLAN_MINUTES,
  KEEP_ROOM_BOSSES,
  KEEP_SEAL_BONUS,
  KEEP_SEAL_ICON,
  KEEP_WOUND_MS,
  type KeepId,
  keepGateCount,
  keepMarchTime,
  keepName,
  keepZoneCount,
  SQUAD_HEROES,
} from '../../core/tables/keep';
import { durationText } from '../../core/timefmt';
import type { FieldBattleInput } from '../../core/types/battle';
import type { City } from '../../core/types/city';
import { fieldPower, resolveField, STANCE_WORDS } from '../../game/battles/resolve';
import { KEEP_BATTLE, ROOM_STANCE } from '../../game/keep/wave';
import { GATE_HOLDS } from '../../game/online/odds';
import { bestPvpTitle, PVP_TACTIC_ICONS, PVP_TACTICS, PVP_TITLE_ICONS, pvpFighter } from '../../game/online/pvp';
import type { KeepOverview } from '../../net/records/keep';
import { cxCard, firstName, levelLabel } from '../kit/kit';
import { hopeless, type Plan, planColour, planHtml } from '../kit/plancard';
import { refusalText } from '../kit/refusals';
import { heroGrid } from '../pvp/pieces';
import { type Candidate, candidates, type KeepDraft, lockedGuards, pickLimit, placesAt } from './draft';
import { bossLabel, keepZoneName, passageRules, zoneIcon } from './keeplabels';
import type { KeepWarPanel } from './panel';
import { button, buttons, guardsAt, percentOf, zonesOf } from './pieces';
import { type Fight, fightsOf, worstOf } from './way';

/** The sheet on which the lord writes an order; it lies over the panel, and over the live view. */

interface Sheet {
  readonly title: string;
  readonly top?: string;
  readonly heroes?: boolean;
  /** What sends the heroes: its label, and whether anybody must be picked. */
  readonly send?: string;
}

const row = (label: string, content: string): string => `<div class="kps-r"><small>${label}</small>${content}</div>`;
const note = (text: string): string => `<p class="kps-n">${text}</p>`;

// Choices

interface Choice {
  /**
   * Compared with the current choice by ===, so both must be of the same type: the number 0 would
   * not be marked if the draft held the string.
   */
  readonly value: string | number;
  /**
   * Inserted as markup, because postRow puts a small tag into it; the title, in contrast, is plain
   * text and gets escaped.
   */
  readonly label: string;
  readonly title?: string;
}

const choices = (cls: string, action: string, current: string | number, all: readonly Choice[]): string =>
  `<div class="${cls}">${all
    .map(({ value, label, title = '' }) => {
      const tip = title && ` title="${esc(title)}"`;
      return `<button${value === current ? ' class="on"' : ''} data-y="${action}" data-v="${value}"${tip}>${label}</button>`;
    })
    .join('')}</div>`;

function stanceRows({ tac, focus }: KeepDraft): string {
  const tactics = PVP_TACTICS.map((id) => ({
    value: id,
    label: `${PVP_TACTIC_ICONS[id]} ${t(`pvp.tac.${id}`)}`,
    title: t(`pvp.tacDesc.${id}`, STANCE_WORDS),
  }));
  const foci = KEEP_FOCI.map((id) => ({
    value: id,
    label: `${KEEP_FOCUS_ICONS[id]} ${t(`keep.focus.${id}`)}`,
    title: t(`keep.focus.${id}.d`, STANCE_WORDS),
  }));
  // Tactics explain themselves only in their tooltips, while the chosen focus is also described in
  // a note below the chips.
  return (
    row(t('keep.ui.tacSel'), choices('cxsort', 'ktac', tac, tactics)) +
    row(t('keep.ui.focusSel'), choices('kp-chips', 'kfocus', focus, foci)) +
    note(t(`keep.focus.${focus}.d`, STANCE_WORDS))
  );
}

function gateRow({ keep, gate }: KeepDraft): string {
  // Gates are numbered from 0, so a keep with three offers 0, 1 and 2. marchPlan compares this
  // number with the gates of squads already on their way.
  const gates = Array.from({ length: keepGateCount(keep) }, (_, g) => ({
    value: g,
    label: `🚪 ${t(`keep.dir.${g}`)}`,
  }));
  return row(t('keep.ui.gateSel'), choices('kp-chips', 'kgate', gate, gates));
}

function arrivalRow({ at }: KeepDraft): string {
  const minutes = KEEP_PLAN_MINUTES.map((value) => ({ value, label: `${value}′` }));
  return row(t('keep.ui.atSelK'), choices('kp-chips', 'kat', at, minutes)) + note(t('keep.ui.atSel', { n: at }));
}

function postRow(info: KeepOverview, { keep, zone }: KeepDraft): string {
  // The zones come from zonesOf, so the passage is among them only when it is open to this player.
  // The small figure counts the lord's own guards there.
  const zones = zonesOf(keep).map((value) => {
    const posted = guardsAt(info, keep, value).length;
    const label = `${zoneIcon(keep, value)} ${keepZoneName(keep, value)}${posted ? ` <small>👤${posted}</small>` : ''}`;
    return { value, label };
  });
  // True if some post of his in this keep still has a non-empty free list. It matters only outside
  // peace, because the peace hint is chosen first.
  const free = info.guards.some((row) => row.keep === keep && row.free?.length);
  const locked = free ? 'keep.map.guardOnce' : 'keep.ui.zoneLocked';
  const rule = t(info.state === 'idle' ? 'keep.map.guardHint' : locked, { n: SQUAD_HEROES });
  const passage = zone === keepZoneCount(keep) ? note(t('keep.ui.passGuard', { cap: DELVE.cap })) : '';
  return row(t('keep.ui.zoneSel'), choices('kp-chips', 'kzone', zone, zones)) + note(rule) + passage;
}

function passageNotes(info: KeepOverview, keep: KeepId): string {
  // No guards and an unknown number are treated alike: both give the text about the passage's own
  // defenders.
  const guards = info.keeps[keep]?.pass?.n ?? 0;
  return (
    note(passageRules()) +
    note(`🛡️ ${guards ? t('keep.ui.passDefs', { n: guards, cap: DELVE.cap }) : t('keep.ui.passNpc')}`)
  );
}

/**
 * Takes the first open room in the list. The title, the forecast and the button in the keep's life
 * therefore all mean the same room, as long as no more than one is open.
 */
const openRoom = ({ life }: KeepOverview, keep: KeepId) =>
  life.find((one) => one.keep === keep)?.rooms.find(({ st }) => st === 'open');

function openBoss(info: KeepOverview, keep: KeepId): string {
  const room = openRoom(info, keep);
  const boss = room && KEEP_ROOM_BOSSES[keep]?.[room.i];
  return boss ? bossLabel(boss.id) : '?';
}

// By the kind of order

const SHEETS: Readonly<Record<KeepDraft['mode'], (info: KeepOverview, draft: KeepDraft, keep: string) => Sheet>> = {
  // The modes plan, def, order and sq have no send label. That is how draftHtml knows that no
  // heroes are picked for them.
  plan: (_, draft, keep) => ({
    title: t('keep.ui.planTitle', { keep }),
    top: gateRow(draft) + stanceRows(draft) + arrivalRow(draft),
  }),
  def: (_, draft, keep) => ({
    title: t('keep.ui.defTitle', { keep, zone: keepZoneName(draft.keep, draft.zone) }),
    top: note(t('keep.ui.defHint')) + stanceRows(draft),
  }),
  order: (_, draft, keep) => ({ title: t('keep.ui.orderTitle', { keep }), top: stanceRows(draft) }),
  sq: (_, draft, keep) => ({
    title: `${t('keep.ui.sqTitle')} · ${keep} · ${keepZoneName(draft.keep, draft.zone)}`,
    top: stanceRows(draft),
  }),
  go: (_, draft, keep) => ({
    title: t('keep.ui.goTitle', { keep }),
    top: gateRow(draft) + stanceRows(draft),
    send: `⚔️ ${t('keep.ui.send')}`,
  }),
  guard: (info, draft, keep) => ({
    title: t('keep.ui.guardTitle', { keep }),
    top: postRow(info, draft),
    send: `🛡️ ${t('keep.ui.save')}`,
  }),
  // Offers neither gate nor tactic, and it is the one mode with heroes that may be sent with
  // nobody picked.
  join: (_, __, keep) => ({
    title: t('keep.ui.joinTitle', { keep }),
    top: note(t('keep.ui.joinHint', { n: SQUAD_HEROES })),
    send: `✅ ${t('keep.ui.save')}`,
  }),
  boss: (info, draft) => ({
    title: t('keep.ui.bossTitle', { boss: openBoss(info, draft.keep) }),
    top: stanceRows(draft),
    send: `⚔️ ${t('keep.ui.bossSend')}`,
  }),
  stamp: () => ({
    title: `${KEEP_SEAL_ICON} ${t('keep.ui.stampTitle')}`,
    top: note(t('keep.ui.sealHint', { n: percentOf(KEEP_SEAL_BONUS) })),
    send: `${KEEP_SEAL_ICON} ${t('keep.ui.stamp')}`,
  }),
  delve: (info, { keep: id }, keep) => ({
    title: `${KEEP_PASS_ICON} ${t('keep.ui.delveTitle', { keep })}`,
    top: passageNotes(info, id),
    send: `${KEEP_PASS_ICON} ${t('keep.ui.delve')}`,
  }),
};

// Heroes

interface Picked {
  /**
   * Not null here: draftHtml has already returned if there is no realm.
   */
  readonly realm: City;
  readonly draft: KeepDraft;
  /**
   * Heroes that belong to the draft but can't be taken out of it again; their cards are disabled.
   */
  readonly locked: readonly number[];
  readonly now: number;
}

function heroHtml({ hero, why, from }: Candidate, { realm, draft, locked, now }: Picked): string {
  const { id, cls, level, glad = 0, hurt = 0, hk, pt } = hero;
  const on = draft.ids.includes(id);
  const title = bestPvpTitle(pt);
  const name = `${esc(firstName(hero))}${title ? ` ${PVP_TITLE_ICONS[title]}` : ''}`;
  // Marks that don't apply are empty strings and get filtered out, so no stray separators appear.
  // A wound counts only until its time has passed.
  const marks = [
    levelLabel(level),
    `⚡ ${fmtNum(heroPower(realm, hero))}`,
    glad ? `🛡️${glad}` : '',
    hk ? KEEP_SEAL_ICON : '',
    hurt > now ? `🩹 ${durationText(hurt - now)}` : '',
  ].filter(Boolean);
  // Compared with undefined because zone 0 is a real post. For a hero who stands elsewhere in this
  // keep, the icon shows from where he would be moved.
  const post = from === undefined ? '' : zoneIcon(draft.keep, from);
  const moves = post && t('keep.map.moveHere', { zone: keepZoneName(draft.keep, from ?? 0) });
  // A reason against a hero disables his card only while he is not picked; otherwise he could not
  // be taken out again. The tag of a picked hero shows his old post and a tick, or just the tick;
  // that of others shows the short reason, or else their present post.
  return cxCard('kpick', id, CLASS_BY_ID[cls]?.icon ?? '❔', name, marks.join(' · '), {
    at: 'y',
    on,
    dis: (!on && why !== undefined) || locked.includes(id),
    cls: why && !on ? 'off' : '',
    tag: on ? (post ? `${post}→✓` : '✓') : (why?.[0] ?? post),
    title: why?.[1] ?? moves,
  });
}

/** Each place where it fights on its way, and who waits there. */
function wayText(keep: KeepId, fights: readonly Fight[], worst: Fight) {
  const place = ({ zone, n }: Fight): string =>
    `${zoneIcon(keep, zone)} ${keepZoneName(keep, zone)}${n ? ` (${n})` : ''}`;
  return t('keep.ui.way', { list: fights.map(place).join(' → '), zone: keepZoneName(keep, worst.zone) });
}

/** What a squad has before it that marches on a gate; its alliance's squads that are there by then strike with it. */
function marchPlan(info: KeepOverview, { realm, draft }: Pick<Picked, 'realm' | 'draft'>): Plan {
  const { keep, gate, ids } = draft;
  const there = keepMarchTime(realm, keep);
  const tip = t('keep.ui.march', { t: durationText(there) });
  if (!ids.length) return { n: 0, no: t('keep.ui.noSquad') };
  // Never below zero, even if the overview is older than the end of the war.
  const left = Math.max(0, info.win.to - info.now);
  // Arriving exactly at the end is already too late: with 10 minutes left, a march of 10 minutes
  // is refused. Before the war this is not tested.
  if (info.state === 'war' && there >= left)
    return { n: ids.length, no: t('keep.ui.late', { left: durationText(left), way: durationText(there) }) };
  const record = info.keeps[keep];
  const party = realm.heroes.filter(({ id }) => ids.includes(id)).map((hero) => pvpFighter(realm, hero));
  // Squads bound for the same gate that arrive no later than this one. With a march of 6 minutes,
  // one that is due in 4 is counted and one due in 8 is not.
  const coming = record?.way?.filter((squad) => squad.gate === gate && squad.at <= info.now + there) ?? [];
  // Here blows adds up attack divided by cooldown, so a hero with attack 30 and cooldown 2
  // contributes 15. If the keep is missing from the overview there are no fights, and the plan
  // carries neither odds nor losses.
  const fights = record
    ? fightsOf(record, gate, {
        n: ids.length,
        power: fieldPower(party),
        before: coming.reduce((sum, { n }) => sum + n, 0),
        blows: party.reduce((sum, { atk, cd }) => sum + atk / cd, 0),
      })
    : [];
  // The two can differ: first is where the fighting begins and decides the notes on the gate, end
  // is the worst fight and decides odds and losses.
  const [first] = fights;
  const end = worstOf(fights);
  const notes = first && first.zone !== gate ? [t('keep.ui.wayOpen', { zone: keepZoneName(keep, first.zone) })] : [];
  if (end && fights.length > 1) notes.push(wayText(keep, fights, end));
  if (end?.mates) notes.push(t('keep.ui.mates', { n: end.mates }));
  // Whoever sends first reads the worst, and the keep falls to all of them.
  if (end && end.odds < 2 && info.cities > 1) notes.push(t('plan.alone'));
  if (first && first.gate >= GATE_HOLDS) notes.push(t('keep.ui.gateHolds'));
  if (end?.fall) notes.push(t('plan.hurt', { time: hoursInWords(KEEP_WOUND_MS) }));
  // When there is no worst fight, both are undefined, and the key fall is then left out of the
  // plan altogether.
  const { odds, fall } = end ?? {};
  return { n: ids.length, there, tip, odds, ...(fall !== undefined && { fall }), notes: [...notes, t('plan.twice')] };
}

/**
 * More trials make a steadier average but a slower one, as each is a whole battle fought when the
 * input changes.
 */
const TRIALS = 5;
/** The sheet is drawn every second, and to fight it out takes several frames. */
let tried = { key: '', fall: 0, left: 0 };

/** How many of a squad usually fall, and what is left of the boss. */
function tryRoom(sides: Pick<FieldBattleInput, 'a' | 'b'>): typeof tried {
  // Holds both sides completely, so another hero, tactic or focus, or a new wound of the boss,
  // leads to new trials. Only the last result is kept; going back to an earlier choice computes it
  // again.
  const key = JSON.stringify(sides);
  if (tried.key === key) return tried;
  let [fall, left] = [0, 0];
  for (let seed = 1; seed <= TRIALS; seed++) {
    const { hp } = resolveField({ ...KEEP_BATTLE, seed, ...sides });
    // Adds a fifth of each trial's losses, which makes an average: 1, 0, 2, 1 and 1 fallen heroes
    // give 1.
    fall += hp[0].filter((health) => health <= 0).length / TRIALS;
    // The boss is the first of the second side. What is left is cut at zero in each trial, so a
    // clear win can't hide the health left over in another.
    left += Math.max(0, hp[1][0] ?? 0) / TRIALS;
  }
  tried = { key, fall, left };
  return tried;
}

/** What a squad usually does to the boss of the open room; his wounds stay. */
function roomPlan(info: KeepOverview, { realm, draft }: Picked): Plan {
  const { keep, ids, tac, focus } = draft;
  const foes = openRoom(info, keep)?.foes ?? [];
  const [boss] = foes;
  // With nobody picked there is a reason not to send; with no open room the plan is just a count,
  // without forecast.
  if (!ids.length) return { n: 0, no: t('keep.ui.noSquad') };
  if (!boss) return { n: ids.length };
  const party = realm.heroes.filter(({ id }) => ids.includes(id)).map((hero) => pvpFighter(realm, hero));
  const { fall, left } = tryRoom({ a: { f: party, tac, focus }, b: { f: [...foes], ...ROOM_STANCE } });
  // Measured from the boss's present health: if he has 8000 and 100 are left on average, the squad
  // deals about 7900.
  const deals = rounded(boss.hp - left);
  const notes = fall > 0 ? [t('plan.hurt', { time: hoursInWords(KEEP_WOUND_MS) })] : [];
  // The better odds need the boss dead in all five trials: 500 health left in a single one
  // averages 100 and gives 1. The warning about wounds is finer than the number shown, since an
  // average of 0.2 falls triggers it but is rounded to 0.
  return { n: ids.length, odds: left > 0 ? 1 : 2, fall: Math.round(fall), deals, notes };
}

/**
 * Modes without an entry have no forecast; pickFoot then shows the buttons alone, with a golden
 * one to send.
 */
const PLANS: Partial<Record<KeepDraft['mode'], (info: KeepOverview, picked: Picked) => Plan>> = {
  go: marchPlan,
  boss: roomPlan,
  delve: (_, { draft }) => ({ n: draft.ids.length, wait: t('plan.lead') }),
};

/** The order sends a squad to where hardly anybody comes back from. */
export function isHopeless({ draft, realm }: KeepWarPanel, info: KeepOverview): boolean {
  // Applies only to a squad being sent at a gate; any other draft, or none, is not hopeless.
  return draft?.mode === 'go' && realm !== null && hopeless(marchPlan(info, { realm, draft })) !== '';
}

function pickFoot(war: KeepWarPanel, info: KeepOverview, picked: Picked, label: string): string {
  const { draft, locked } = picked;
  const { mode, ids } = draft;
  // False, or the text that the zone has no places left. It is used only while nobody is picked,
  // so a draft that already has heroes can still be saved in a full zone.
  const full =
    mode === 'guard' &&
    placesAt(info, draft) === 0 &&
    refusalText('keep', draft.zone === keepZoneCount(draft.keep) ? 'passFull' : 'full');
  // Whoever joins a plan without a choice sends his strongest.
  const none = mode !== 'join' && ids.length === 0 && (full || t('keep.ui.noSquad'));
  // The passage takes exactly DELVE.n heroes, so both too few and too many are refused.
  const four = ids.length !== DELVE.n && refusalText('keep', 'four');
  const plan = PLANS[mode]?.(info, picked);
  // A delve has rules of its own: the right number, and no other delve under way. For the rest,
  // missing heroes are named before the forecast's own objection.
  const dis = mode === 'delve' ? four || info.delve !== undefined : none || plan?.no;
  // Asked for as if only the locked heroes were picked. Automatic picking is offered only if there
  // is room beyond them, and clearing only if somebody other than them is picked.
  const limit = pickLimit(info, { ...draft, ids: locked });
  const row = buttons(
    limit > locked.length ? button(war, 'kauto', 0, `⚡ ${t('keep.ui.autoPick', { n: limit })}`) : '',
    ids.length > locked.length ? button(war, 'kclear', 0, t('keep.ui.clearPick')) : '',
    button(war, 'ksend', 0, label, { cls: plan ? planColour(plan) : 'gold', dis }),
  );
  return plan ? planHtml(plan) + row : row;
}

export function draftHtml(war: KeepWarPanel, info: KeepOverview): string {
  const { draft, realm } = war;
  // With no draft there is no sheet, so a caller may add the result to its markup without asking
  // first.
  if (!draft || !realm) return '';
  const { title, top = '', send } = SHEETS[draft.mode](info, draft, keepName(draft.keep));
  const picked: Picked = { realm, draft, locked: lockedGuards(info, draft), now: war.now() };
  const cards = send ? candidates(war, info, draft).map((one) => heroHtml(one, picked)) : [];
  const count = send ? `<span>${t('keep.ui.pick', { n: draft.ids.length, max: pickLimit(info, draft) })}</span>` : '';
  const close = `<button class="mclose" data-y="kcancel" data-v="0" data-back title="${esc(t('ui.common.close'))}">✕</button>`;
  // Orders without heroes need no forecast and have nothing that could disable them, so their
  // button is always active.
  const foot = send
    ? pickFoot(war, info, picked, send)
    : buttons(button(war, 'ksend', 0, `✅ ${t('keep.ui.save')}`, { cls: 'gold' }));
  const body = `<div class="kps-b"><div class="kps-t">${top}</div>${send ? heroGrid(cards) : ''}</div>`;
  return `<div class="kpsheet"><div class="kps panel"><div class="kps-h"><b>${title}</b>${count}${close}</div>${body}<div class="kps-f">${foot}</div></div></div>`;
}
