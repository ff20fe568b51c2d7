/*
 * Turns the state of a siege into the HTML that lies over it. hudHtml picks a screen by the
 * battle's phase, and each screen joins a top bar with boxes, cards and buttons, all as strings.
 * Nothing is kept or changed here, so the result depends only on the battle and the settings at
 * that moment. Buttons carry an action name in data-a, and these names must match what the
 * battle's press handler understands. Live battles and recordings share the screens, but a
 * recording gets no controls that would give orders.
 */
import { heroPicture } from '../../art/pictures/lord';
import { cssColor } from '../../core/color';
import { esc } from '../../core/esc';
import { fmtNum, t } from '../../core/i18n';
import { CLASS_BY_ID } from '../../core/tables/classes';
import { isScored, SIEGE_AIMS, SIEGE_FLAGS_MAX, SIEGE_GROUPS, SIEGE_HZ, SIEGE_TIME } from '../../core/tables/courtgrid';
import { firstName } from '../../core/tables/names';
import { drainedShare } from '../../game/court/siege/state';
import type { CourtState, CourtUnit } from '../../game/court/siege/types';
import { touch } from '../../settings/gfx';
import { textButton } from '../../windows/kit/kit';
import type { CourtBattle } from './battle';
import { clock, resultHtml, starsHtml } from './resultcard';
import { flagHint, unitName } from './taps';
import { groupColor } from './types';

/** What lies over the picture of a siege. */

const ENGINE_ICONS = { cat: '☄️', ram: '🐏', bal: '🏹', tower: '🪜' } as const;
/** Seconds from which on a clock warns. */
const HURRY = { prep: 15, fight: 20 } as const;

/**
 * The leading space lets it be added straight after another class name.
 */
const on = (set: boolean): string => (set ? ' on' : '');

/**
 * Warns only below the limit: with a hurry of 15, a clock at 15 is still calm and one at 14.9
 * warns.
 */
const clockHtml = (left: number, hurry: number): string =>
  `<b class="kkvclock${left < hurry ? ' warn' : ''}">${clock(left)}</b>`;

interface Button {
  readonly kind?: string;
  readonly title?: string;
  readonly off?: boolean;
}

/**
 * A title doubles as the aria-label, so that a button with nothing but a sign on it still has a
 * name to be read out.
 */
function button(action: string, label: string, { kind = '', title, off }: Button = {}): string {
  const attrs = title ? ` aria-label="${esc(title)}"` : '';
  return textButton('a', action, '', label, { cls: `sm ${kind}`, title, dis: off, attrs });
}

/**
 * Walkers of the mech kind get a robot before their class's icon; a class that is not in the table
 * falls back to crossed swords.
 */
function iconOf({ spec }: CourtUnit): string {
  if (spec.eng) return ENGINE_ICONS[spec.eng];
  return `${spec.mech ? '🤖' : ''}${CLASS_BY_ID[spec.cls]?.icon ?? '⚔️'}`;
}

/** The big skill of each role. */
const SKILL_ICONS = { tank: '🛡️', melee: '🌀', ranged: '🎯', heal: '💚', buff: '📯', ward: '🔮' } as const;
/**
 * Returns finished HTML with the text already escaped, so callers put it in as it is.
 */
const skillName = ({ spec: { role } }: CourtUnit): string =>
  `${SKILL_ICONS[role]} <span>${esc(t(`kk.ult.${role}`))}</span>`;

/** His face, or his class's sign until it is drawn; engines have their own sign. */
function faceOf({ spec }: CourtUnit): string {
  if (spec.eng) return ENGINE_ICONS[spec.eng];
  return heroPicture(CLASS_BY_ID[spec.cls]?.icon ?? '⚔️', spec.cls, spec.name, spec.skin);
}

/**
 * Plain text, which card escapes. Engines have no name of their own and go by their kind.
 */
const cardName = ({ spec }: CourtUnit): string => (spec.eng ? t(`kk.engS.${spec.eng}`) : firstName(spec.name));

// Parts of the bar

const topBar = (title: string, buttons: string): string =>
  `<div class="kkvtop"><div class="kkvttl">${title}</div><div class="kkvbtns">${buttons}</div></div>`;

/**
 * The scout and the plan screen both count down this same remainder.
 */
const prepClock = ({ cfg, prepT }: CourtBattle): string => clockHtml(cfg.planT - prepT, HURRY.prep);

function flagButton(battle: CourtBattle): string {
  // The count is shown against the maximum, and the price only when a flag costs something.
  const flags = battle.flagsInUse();
  const { flagCost } = battle.cfg;
  const cost = flagCost > 0 ? ` · 💰${fmtNum(flagCost)}` : '';
  // In the plan a flag can still be taken back.
  const off = flags >= SIEGE_FLAGS_MAX && battle.phase !== 'plan';
  const label = `🚩 ${t('kk.v.flag')} ${flags}/${SIEGE_FLAGS_MAX}${cost}`;
  return button('flag', label, { kind: `kkvflag${on(battle.flagMode)}`, title: flagHint(), off });
}

function camButton({ scene }: CourtBattle): string {
  // Without a scene this counts as following nobody, which is -1, and the button stays unlit.
  const follows = (scene?.eye.follow ?? -1) !== -1;
  return button('cam', '⟲', { kind: `kkvcam${on(follows)}`, title: t('kk.v.camHome') });
}

/** Whole percent of what counts, and the stars that they are worth. */
function scoreOf({ b, stone }: CourtState): { readonly pct: number; readonly stars: number } {
  let all = 0;
  let fallen = 0;
  for (const { k, dead } of b) {
    // Kinds that do not score are left out of both counts, so they cannot hold the percentage
    // down.
    if (!isScored(k)) continue;
    all++;
    if (dead) fallen++;
  }
  // With nothing to score the share is 0 rather than a division by zero.
  const pct = all ? Math.round((100 * fallen) / all) : 0;
  // One star each for half, for the stone and for everything. Five of ten fallen with the stone
  // among the dead makes 50 percent and two stars; a stone index that finds no building gives
  // none.
  return { pct, stars: (pct >= 50 ? 1 : 0) + (b[stone]?.dead ? 1 : 0) + (pct >= 100 ? 1 : 0) };
}

function potChip({ cfg, st }: CourtBattle): string {
  if (st.stone < 0) return '';
  const share = drainedShare(st);
  const { pot } = cfg;
  // Without a pot there is only a percentage to show, so the chip waits until something has been
  // drained. With a pot it is there from the start, unlit.
  if (!pot && share <= 0) return '';
  // The pot's maximum caps the amount: 900 open at a share of 0.5 would be 450, but a max of 400
  // shows +400.
  const amount = pot ? `+${fmtNum(Math.min(pot.max, Math.floor(pot.open * share)))}` : `${Math.round(share * 100)} %`;
  return `<span class="kkvpot${on(share > 0)}" title="${esc(t('kk.v.potTip'))}">🪨 ${amount}</span>`;
}

// Groups and what they go for

function groupChips({ selG, st, phase }: CourtBattle, action: string, chosen = selG): string {
  const chip = (g: number): string => {
    // Seconds until the group may be sent again, rounded up: ready at 42.3 and now at 40 shows 3.
    // Outside the fight no wait is shown.
    const wait = phase === 'fight' ? Math.ceil((st.focusCd[g] ?? 0) - st.t) : 0;
    const color = `style="--gc:${cssColor(groupColor(g))}"`;
    const left = wait > 0 ? `<small>${wait}</small>` : '';
    // Groups count from 0 in the action and from 1 on the button.
    return `<button class="btn sm kkvg${on(g === chosen)}" ${color} data-a="${action}:${g}">${g + 1}${left}</button>`;
  };
  return Array.from({ length: SIEGE_GROUPS }, (_, g) => chip(g)).join('');
}

/**
 * Shows and sets the priority of the selected group, not of a single unit.
 */
function priorityRow({ selG, gpri }: CourtBattle): string {
  const chips = SIEGE_AIMS.map((one) =>
    button(`pri:${one}`, esc(t(`kk.upri.${one}`)), { kind: `kkvp${on(gpri[selG] === one)}` }),
  );
  return `<small>${esc(t('kk.v.pri', { g: selG + 1 }))}</small><div class="kkvrow">${chips.join('')}</div>`;
}

const hint = (key: string): string => `<p>${esc(t(key))}</p>`;
const box = (inner: string): string => `<div class="kkvbox">${inner}</div>`;
const headOf = (battle: CourtBattle, unit: CourtUnit): string =>
  `<b class="kkvhead">${iconOf(unit)} ${esc(unitName(battle, unit.i))}</b>`;
const groupRow = (battle: CourtBattle, chosen?: number): string =>
  `<div class="kkvrow"><small>${esc(t('kk.v.grp'))}</small>${groupChips(battle, 'grp', chosen)}</div>`;

function planBox(battle: CourtBattle): string {
  const { sel, st, drops, aims, su } = battle;
  const unit = st.u[sel];
  // With no unit selected the box offers the groups as such.
  if (!unit) return box(hint('kk.v.planHint') + groupRow(battle) + priorityRow(battle));
  const landed = drops.has(sel);
  const parts = [headOf(battle, unit)];
  // Engines belong to no group and have no skill; they can be given an aim, but only once they
  // have been placed.
  if (unit.spec.eng) {
    parts.push(hint('kk.v.engAuto'));
    if (landed) parts.push(aims.has(sel) ? button('unaim', `🎯✖ ${esc(t('kk.v.unaim'))}`) : hint('kk.v.aimHint'));
  } else parts.push(`<small>${skillName(unit)}</small>`, groupRow(battle, su.grp[sel]), priorityRow(battle));
  // The last line is either the way to take the unit back or the hint on how to place it.
  parts.push(landed ? button('rm', `✖ ${esc(t('kk.v.rm'))}`) : hint('kk.v.placeHint'));
  return box(parts.join(''));
}

/** Heroes may all be gone; engines need nobody to go on. */
function enginesAlone({ u, nHero, nAtt }: CourtState): boolean {
  // Units are ordered: heroes first, then engines up to nAtt.
  const heroes = u.slice(0, nHero);
  const engines = u.slice(nHero, nAtt);
  // A hero still waiting to be dropped is neither back nor out, so he keeps this false. At least
  // one engine must be on the field and still in action.
  return heroes.every(({ back, out }) => back || out > 0) && engines.some(({ dep, out }) => dep && out === 0);
}

function fightBox(battle: CourtBattle): string {
  // A recording takes no orders, so it has no box.
  if (!battle.live) return '';
  const { sel, st } = battle;
  const unit = st.u[sel];
  if (!unit) {
    // Checked before the group hint, since there would be no hero left to send.
    if (enginesAlone(st)) return box(hint('kk.v.engAlone'));
    const back = button('backall', `↩ ${esc(t('kk.v.backAll'))}`);
    // Whoever has sent a group knows how.
    const known = st.focusCd.some((until) => until > 0);
    return box(
      `<p${known ? ' class="known"' : ''}>${esc(t('kk.v.focusHint'))}</p><div class="kkvrow">${groupChips(battle, 'g')}</div>${back}`,
    );
  }
  const parts = [headOf(battle, unit)];
  if (unit.spec.eng) {
    // Seconds until the engine may be aimed again; zero or less shows no hourglass.
    const wait = Math.ceil(unit.aimCd - st.t);
    parts.push(`<p>${esc(t('kk.v.aimHint'))}${wait > 0 ? ` ⏳${wait}` : ''}</p>`);
  } else {
    parts.push(`<p>${esc(t(`kk.ultd.${unit.spec.role}`))}</p>`);
    parts.push(button(`ult:${sel}`, skillName(unit), { kind: 'gold', off: !battle.hasUlt(sel) }));
  }
  return box(parts.join(''));
}

// Cards

function planMark({ drops, aims }: CourtBattle, card: number): string {
  // A dot until the unit is placed, then a tick, or a target if it was also given an aim.
  if (!drops.has(card)) return '·';
  return aims.has(card) ? '🎯' : '✓';
}

function fightMark(battle: CourtBattle, { i, out, back, dep }: CourtUnit): string {
  // The order matters: a unit that fell or went back was also deployed once, so its end is tested
  // before dep.
  if (out === 2) return '✝';
  if (out === 1 || back) return '↩';
  if (dep) return '';
  const { pending, pi, st } = battle;
  // Orders before pi are passed over. What is found is this unit's drop still to come, and its
  // ticks are turned into seconds and rounded up. With no such order the arrow says that the unit
  // is free to be placed.
  const landing = pending.find((order, n) => n >= pi && order.k === 'drop' && order.u === i);
  return landing ? `⏳${Math.ceil((landing.t - st.tick) / SIEGE_HZ)}` : '⬇';
}

/** Tells whose skill does what, and lets it happen. */
function skillKey(battle: CourtBattle, unit: CourtUnit): string {
  const { i, spec, ult, wantUlt } = unit;
  // A skill that is only asked for already counts as spent, so the button changes at once and not
  // first when the skill happens.
  const spent = ult > 0 || wantUlt;
  const title = `${t('kk.v.ult')}: ${t(spent ? 'kk.v.used' : `kk.ultd.${spec.role}`)}`;
  return button(`ult:${i}`, skillName(unit), { kind: `kkvult${spent ? ' spent' : ''}`, title, off: !battle.hasUlt(i) });
}

function card(battle: CourtBattle, unit: CourtUnit): string {
  const { sel, su, phase, drops } = battle;
  const { i, spec, dep, hp, mx, out } = unit;
  const planning = phase === 'plan';
  // Engines get -1, which gives them a colour outside the numbered groups.
  const group = spec.eng ? -1 : (su.grp[i] ?? 0);
  // Planning marks units that have a place, the fight those that are out; a false from either side
  // ends as an empty string.
  const state = (planning ? drops.has(i) && ' put' : out > 0 && ' off') || '';
  // Full until deployed. Afterwards 130 of 200 gives 65, and health below zero is held at 0 so the
  // bar's width stays valid.
  const health = dep ? Math.round((100 * Math.max(0, hp)) / mx) : 100;
  const foot = planning
    ? `<small>${i + 1}</small>`
    : `<small>${spec.eng ? '⚙' : group + 1}</small><u><i style="width:${health}%"></i></u>`;
  const mark = planning ? planMark(battle, i) : fightMark(battle, unit);
  // The skill key stands beside the card's button and not in it, as buttons cannot be nested.
  const skill = !planning && battle.live && !spec.eng ? skillKey(battle, unit) : '';
  return `<div class="kkvslot"><button class="watch-key kkvcard${i === sel ? ' sel' : ''}${state}" data-a="unit:${i}"
    style="--gc:${cssColor(groupColor(group))}"><span>${faceOf(unit)}</span><b>${esc(cardName(unit))}</b><em>${mark}</em>${foot}</button>${skill}</div>`;
}

function cards(battle: CourtBattle): string {
  // Only the first units, as many as battle.cards says, get a card; the index in data-a is the
  // unit's own.
  const all = battle.st.u.slice(0, battle.cards).map((unit) => card(battle, unit));
  return `<div class="watch-row kkvcards">${all.join('')}</div>`;
}

// Screens

/** The last button of a recording, in all of its screens. */
const leaveButton = (): string => button('home', '✖', { title: t('kk.v.home') });

function scoutHtml(battle: CourtBattle): string {
  const title = `<span>🔭 ${esc(t('kk.v.scout'))} · ${esc(battle.cfg.title)}</span>`;
  // A recording can be skipped ahead or left; it has no clock, since nobody has to decide
  // anything.
  if (!battle.live) return topBar(title, button('deploy', `${esc(t('kk.v.skip'))} ⏭`) + leaveButton());
  const next = button('deploy', `${esc(t('kk.v.deploy'))} ▶`, { kind: 'gold' });
  return (
    topBar(title + prepClock(battle), next) +
    box(hint(touch ? 'kk.v.scoutTouch' : 'kk.v.scoutHint')) +
    camButton(battle)
  );
}

function planHtml(battle: CourtBattle): string {
  const title = `<span>🗺️ ${esc(t('kk.v.plan'))} · ${esc(battle.cfg.title)}</span>${prepClock(battle)}`;
  const buttons = [
    flagButton(battle),
    button('ai', `✨ ${esc(t('kk.v.ai'))}`),
    button('clear', '↺', { title: t('kk.v.rm') }),
    button('go', `⚔️ ${esc(t('kk.v.go'))}`, { kind: 'gold' }),
  ];
  return topBar(title, buttons.join('')) + planBox(battle) + cards(battle) + camButton(battle);
}

function fightHtml(battle: CourtBattle): string {
  const { st, cfg, speed, live } = battle;
  const { pct, stars } = scoreOf(st);
  const percent = `<span>${esc(t('kk.ui.pct', { n: pct }))}</span>`;
  const title = clockHtml(SIEGE_TIME - st.t, HURRY.fight) + starsHtml(stars) + percent + potChip(battle);
  const faster = button('speed', `⏩ ×${speed}`);
  // A live battle may be sped up only in a trial, while a recording always offers it and can be
  // left without being asked.
  const buttons = live
    ? [flagButton(battle), cfg.trial ? faster : '', button('end', `🏳️ ${esc(t('kk.v.end'))}`)]
    : [`<span class="kkvtape">📼 ${esc(cfg.title)}</span>`, faster, leaveButton()];
  const bar = topBar(title, buttons.join(''));
  // The question about quitting comes last, so it follows everything else in the page.
  return bar + fightBox(battle) + cards(battle) + camButton(battle) + (battle.quits ? quitHtml(battle) : '');
}

function quitHtml({ st }: CourtBattle): string {
  // One star or anything drained is enough for the milder text.
  const won = scoreOf(st).stars > 0 || drainedShare(st) > 0;
  const stay = `<button class="btn gold" data-a="stay">⚔️ ${esc(t('kk.v.stay'))}</button>`;
  const end = `<button class="btn red" data-a="endok" data-sure>🏳️ ${esc(t('kk.v.end'))}</button>`;
  return `<div class="kkvres panel" role="alertdialog"><h2>${esc(t('kk.v.endAsk'))}</h2>
    ${hint(won ? 'kk.v.endWon' : 'kk.v.endLost')}<div class="kkvbtns">${end}${stay}</div></div>`;
}

function openHtml({ st }: CourtBattle): string {
  // Whether the stone has fallen decides both sign and text; this screen has no buttons.
  const fallen = st.b[st.stone]?.dead;
  return topBar(`<span>${fallen ? '💰' : '⌛'} ${esc(t(fallen ? 'kk.v.open' : 'kk.v.wait'))}</span>`, '');
}

/**
 * Every phase needs an entry here, as hudHtml calls whatever it finds without a check.
 */
const SCREENS = { scout: scoutHtml, plan: planHtml, fight: fightHtml, open: openHtml, result: resultHtml } as const;

export const hudHtml = (battle: CourtBattle): string => SCREENS[battle.phase](battle);
