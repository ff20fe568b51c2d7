/*
 * Builds the HTML of the keep tab and of the single keep cards. tabHtml chooses between two
 * layouts, cardTab and classicTab, which put much the same sections from the neighbouring modules
 * in a different order and dress. The functions read the panel and the overview and return
 * strings; an empty string stands for a section with nothing to show. Buttons carry an action name
 * and a value, which KEEP_ACTIONS parses, so the form of a value must change in both places
 * together.
 */
import { esc } from '../../core/esc';
import { capital, fmtNum, fmtPct, NUM_LOCALE, t } from '../../core/i18n';
import { HOUR_MS, MINUTE_MS } from '../../core/spans';
import {
  CITIES_LEAST,
  KEEP_MUSTER_MS,
  KEEP_OWN_BONUS,
  KEEP_REWARDS,
  KEEP_SEAL_ICON,
  KEEP_SEAL_MS,
  KEEP_SHARE,
  KEEP_TAX,
  KEEP_UPGRADE_ICONS,
  KEEP_UPGRADES,
  KEEP_WOUND_MS,
  keepName,
  SQUAD_HEROES,
  SQUADS_LORD,
  UPGRADE_TOP,
  WAVE_HEROES,
} from '../../core/tables/keep';
import { hoursText, keepDateText } from '../../core/timefmt';
import type { KeepOverview, KeepRecord } from '../../net/records/keep';
import { cxChip, cxDesc, cxHead, cxLine, cxRestyle, cxStat } from '../kit/kit';
import { protoOn } from '../proto';
import { muted, tagged } from '../pvp/pieces';
import { digPanelHtml } from './dig';
import { keepZoneName, nickHtml } from './keeplabels';
import { keepMap } from './map';
import type { KeepWarPanel } from './panel';
import {
  attackButton,
  bar,
  button,
  buttons,
  guardButton,
  healthText,
  isOurs,
  isWarOn,
  left,
  lookAt,
  percentOf,
  shortName,
  tooFew,
  zonesOf,
} from './pieces';
import { keepLife, ownForces, pacts, rankHtml, warLog, warPlan } from './sections';
import { draftHtml } from './sheet';
import { tapesHtml } from './tapes';

/** The keep tab of the battles window, and the card of each keep. */

const OWN_BONUS = { own0: percentOf(KEEP_OWN_BONUS[0]), own1: percentOf(KEEP_OWN_BONUS[1]) };

// How the war works

const HOW = [
  ['🗓️', 'week'],
  ['⚔️', 'go'],
  ['🚪', 'path'],
  ['💎', 'stone'],
  ['👑', 'own'],
  ['🛡️', 'hold'],
] as const;

/**
 * The cards "week" and "go" have numbers of their own; the others share the two bonus percentages.
 */
function howHtml(hours: { readonly from: number; readonly to: number }): string {
  const words = {
    ...OWN_BONUS,
    week: { ...hoursText(hours), min: KEEP_MUSTER_MS / MINUTE_MS, n: CITIES_LEAST },
    go: { n: SQUAD_HEROES },
  };
  const cards = HOW.map(([icon, name]) => {
    const args = name === 'week' || name === 'go' ? words[name] : OWN_BONUS;
    return `<div class="kp-how"><i>${icon}</i><b>${t(`keep.how.${name}.t`)}</b><span>${t(`keep.how.${name}.d`, args)}</span></div>`;
  });
  return `<div class="kp-hows">${cards.join('')}</div>`;
}

/**
 * A function and not a constant, so t runs at each drawing instead of once when the module loads.
 */
const rulesText = () =>
  t('keep.ui.how', {
    cities: CITIES_LEAST,
    squads: SQUADS_LORD,
    heroes: SQUAD_HEROES,
    wave: WAVE_HEROES,
    h: KEEP_WOUND_MS / HOUR_MS,
    seal: KEEP_SEAL_MS / MINUTE_MS,
    share: percentOf(KEEP_SHARE),
    take: KEEP_REWARDS.take.honor,
    ...OWN_BONUS,
    tax0: percentOf(KEEP_TAX[0]),
    tax1: percentOf(KEEP_TAX[1]),
  });

// One keep

function liveHtml(war: KeepWarPanel, info: KeepOverview, keep: KeepRecord): string {
  const { id, stone, zones } = keep;
  // Without zones there is nothing to tell of the fight, so the stone's line is left out as well.
  if (!zones) return '';
  const now = war.now();
  // The third number of stone is a time: the seal is shown, with what is left of it, as long as
  // that time lies ahead of war.now().
  const sealed = stone[2] > now ? ` · 🔒 ${t('keep.ui.sealed', { left: left(stone[2], now) })}` : '';
  const places = zonesOf(id).map((zone) => {
    const { icon, foes, hot, down, held = 0 } = lookAt(info, keep, zone);
    // Both keep and zone must match, since the two keeps use the same zone numbers.
    const on = war.shownKeep === id && war.zone === zone;
    const cls = ['km-c', hot && 'hot', down && 'down', on && 'on'].filter(Boolean).join(' ');
    // The value has the form "1:3", with a colon, so kmz selects the zone in this keep and not in
    // whichever is shown.
    return `<button class="${cls}" data-y="kmz" data-v="${id}:${zone}" title="${esc(keepZoneName(id, zone))}">${icon} ${shortName(id, zone)} <b>${held}</b>${foes ? ` <small>⚔️${foes}</small>` : ''}</button>`;
  });
  // On the tab the map above has them.
  const strip = war.live ? `<div class="km-strip">${places.join('')}</div>` : '';
  return `<div class="kp-line">💠 ${t('keep.ui.stone')} ${healthText([stone[0], stone[1]])}${sealed}</div>${bar(stone[0], stone[1], 'stone')}${strip}`;
}

/**
 * Joins the buttons that fit the keep at this moment; those that don't are empty strings. The
 * caller decides by watch whether the way to the live view may be among them.
 */
function keepButtons(war: KeepWarPanel, info: KeepOverview, { id, owner }: KeepRecord, watch: boolean): string {
  const ours = isOurs(info, { owner });
  // Attacking takes a war that is on, a loaded realm, the overview's leave in info.can, and a keep
  // that isn't ours.
  const attack = isWarOn(info) && war.realm && info.can && !ours;
  // Guards can be withdrawn from here just while the state is idle, and if the lord has a row of
  // guards in this very keep.
  const leave = ours && info.state === 'idle' && info.guards.some(({ keep }) => keep === id);
  // The value for klive ends in a bare colon: it names the keep but no zone.
  return buttons(
    attack ? attackButton(war, info, id, t('keep.ui.attack')) : '',
    ours && war.realm ? guardButton(war, info, `${id}`, t('keep.ui.guard')) : '',
    leave ? button(war, 'kungd', id, t('keep.ui.unguard')) : '',
    watch && info.state !== 'idle'
      ? button(war, 'klive', `${id}:`, t('klv.watch'), { cls: 'red', title: t('klv.watchTip') })
      : '',
  );
}

const sinceText = ({ since }: KeepRecord): string => {
  // A since of 0 would read as a day in 1970; the check in the next step drops the date before it
  // can be seen.
  const when = new Date(since).toLocaleDateString(NUM_LOCALE, { day: 'numeric', month: 'long' });
  return since ? `<small>${t('keep.ui.since', { when })}</small>` : '';
};
/**
 * The decree is free text, so it must pass through esc before it goes into the page.
 */
const decreeHtml = ({ decree }: KeepRecord): string =>
  decree ? `<p class="kp-decree">📜 <i>“${esc(decree)}”</i></p>` : '';

function classicKeep(war: KeepWarPanel, info: KeepOverview, keep: KeepRecord): string {
  const { id, owner, lord, lv, treasury } = keep;
  const ours = isOurs(info, keep);
  // The levels in lv follow the order of KEEP_UPGRADES. Levels of 0 vanish: 2, 0, 1 gives two
  // icons, the first with a 2 and the third with a 1.
  const upgrades = KEEP_UPGRADES.flatMap((kind, i) => (lv[i] ? `${KEEP_UPGRADE_ICONS[kind]}${lv[i]}` : []));
  // With no upgrades the second text is empty; the filter drops it, or a lone dot would trail
  // behind the treasury.
  const wealth = [`💰 ${t('keep.ui.treasury', { n: fmtNum(treasury) })}`, upgrades.join(' ')].filter(Boolean);
  const who = owner
    ? `${t('keep.ui.owner', { ally: `<b>${tagged(owner)}</b>` })} ${sinceText(keep)}`
    : muted(t('keep.ui.npcOwn'));
  const yours = ours ? ` · <b class="good">${t('keep.ui.yours')}</b>` : '';
  const ruler = owner && lord ? `<p>👑🏰 ${t('keep.ui.lord', { name: `<b>${esc(lord)}</b>` })}</p>` : '';
  const head = `<h3>🏰 ${keepName(id)}${nickHtml(keep)} <small class="muted">${wealth.join(' · ')}</small></h3>`;
  // A keep without an owner shows neither lord nor decree, even if the record still carries them.
  const rule = owner ? ruler + decreeHtml(keep) : '';
  return `<section class="kp-keep${ours ? ' mine' : ''}">${head}<div>${who}${yours}</div>${rule}${liveHtml(war, info, keep)}${keepButtons(war, info, keep, true)}</section>`;
}

/** The card of a keep, also beside its live view. */
export function keepCard(war: KeepWarPanel, info: KeepOverview, keep: KeepRecord): string {
  const { id, owner, lord, lv, treasury } = keep;
  const ours = isOurs(info, keep);
  const holder = owner ? tagged(owner) : t('keep.ui.npcOwn');
  const wealth = t('keep.ui.treasury', { n: fmtNum(treasury) });
  // Unlike the classic card this one also shows upgrades at level 0, and marks those that have
  // reached UPGRADE_TOP as done.
  const tiles = KEEP_UPGRADES.flatMap((kind, i) => {
    const level = lv[i] ?? 0;
    // The depth is hidden while digging is off, unless the keep already has a level of it. An
    // empty array makes flatMap leave the tile out.
    if (kind === 'depth' && !info.digOn && !level) return [];
    return cxStat(KEEP_UPGRADE_ICONS[kind], t(`keep.upg.${kind}`), `${level}/${UPGRADE_TOP}`, {
      done: level >= UPGRADE_TOP,
    });
  });
  const ruler = owner && lord ? cxLine('👑', esc(lord), t('proto.kp.lord')) : '';
  // The last part passes !war.live as watch, so a card that stands beside the live view has no
  // button leading to that same view.
  const parts = [
    cxHead(`🏰 ${keepName(id)}${nickHtml(keep)}`, ours ? `<b class="good">${t('keep.ui.yours')}</b>` : ''),
    `<div class="kp-line">${owner ? '🛡️' : '🗿'} <b>${holder}</b> ${sinceText(keep)}</div>`,
    `<div class="cxg">${cxStat('💰', t('proto.kp.treasury'), fmtNum(treasury), { title: wealth, cls: 'goldc' })}${tiles.join('')}</div>`,
    ruler,
    owner ? decreeHtml(keep) : '',
    liveHtml(war, info, keep),
    keepButtons(war, info, keep, !war.live),
  ];
  return `<div class="kp-keep${ours ? ' mine' : ''}">${parts.join('')}</div>`;
}

// The tab

function statusHtml(war: KeepWarPanel, info: KeepOverview): string {
  // The window gives two times: during war the clock runs to its end, in muster and in peace to
  // its beginning.
  const { from, to } = war.window(info);
  const now = war.now();
  if (info.state === 'war') return `<b class="bad">🔴 ${t('keep.ui.war', { left: left(to, now) })}</b>`;
  if (info.state === 'muster') return `<b class="goldc">📯 ${t('keep.ui.muster', { left: left(from, now) })}</b>`;
  return t('keep.ui.next', { when: keepDateText(from), left: left(from, now) });
}

/** What keeps the lord from fighting for the keeps. */
function noteHtml(war: KeepWarPanel, info: KeepOverview): string {
  const toAlly = (text: string): string =>
    `<div class="kp-row"><span>${text}</span>${button(war, 'kally', 0, `🤝 ${t('ally.btn')}`, { cls: 'gold' })}</div>`;
  // The reasons are tried in order and the first one that holds is shown: no alliance, no realm,
  // too few in the alliance. The first and the last come with a button to the alliance, as that is
  // where they can be mended.
  if (!info.ally) return toAlly(t('keep.ui.noAlly'));
  if (!war.realm) return `<div class="wnote bad">${t('keep.ui.noRealm')}</div>`;
  const few = tooFew(info);
  // An empty text from tooFew means that nothing stands in the way, and it is passed on as the
  // empty note.
  return few && toAlly(few);
}

const aboutText = (war: KeepWarPanel, info: KeepOverview) => capital(t('keep.ui.desc', hoursText(war.window(info))));

/** How it works, to be read and to be seen. */
const howButton = (war: KeepWarPanel): string =>
  button(war, 'ktour', 0, `🎥 ${t('rira.kt.btn')}`) +
  button(war, 'khow', 0, `❓ ${t(war.how ? 'keep.how.hide' : 'keep.how.btn')}`);

/**
 * Bonus, dues and seals appear when they are above zero. The akce chip depends on the alliance
 * instead, so a member sees it at 0 too.
 */
function chipsHtml(info: KeepOverview): string {
  const { ally, akce, bonus, seals, tax } = info;
  // The rates of both keeps are added before they become a percentage, so one chip covers them
  // together.
  const dues = tax[0] + tax[1];
  const [gain, loss] = [percentOf(bonus), percentOf(dues)];
  return [
    bonus > 0 ? cxChip('📈', `+${fmtPct(gain)}`, t('keep.ui.bonus', { n: gain }), 'good') : '',
    dues > 0 ? cxChip('💸', fmtPct(loss), t('keep.ui.tax', { n: loss })) : '',
    ally ? cxChip('🪙', fmtNum(akce), t('keep.ui.akce', { n: fmtNum(akce) })) : '',
    seals > 0 ? cxChip(KEEP_SEAL_ICON, seals, t('keep.ui.seals', { n: seals })) : '',
  ].join('');
}

/**
 * Two columns are made when both sides have something. If one is empty the other takes the full
 * width, and two empty ones leave no frame behind.
 */
const beside = (one: string, other: string): string =>
  one && other ? `<div class="cx2"><div>${one}</div><div>${other}</div></div>` : one + other;

function cardTab(war: KeepWarPanel, info: KeepOverview): string {
  const cards = info.keeps.map((keep) => keepCard(war, info, keep));
  const how = war.how ? howHtml(war.window(info)) : '';
  const life = keepLife(war, info) + digPanelHtml(war, info);
  // Built once and placed once: below the note while squads are out, otherwise in front of the war
  // log. Both places ask the same flag, so the block neither doubles nor disappears.
  const mine = ownForces(war, info);
  // Whoever has just sent a squad sees it on its way.
  const out = info.squads.length > 0;
  // The order of this list is the order on the page. The draft's sheet follows the keep cards,
  // whose buttons open it.
  const parts = [
    `<div class="kp-top${info.state === 'war' ? ' on' : ''}"><span>🏰 ${statusHtml(war, info)}</span><span class="cxdcs">${chipsHtml(info)}${howButton(war)}</span></div>`,
    cxDesc(aboutText(war, info)),
    noteHtml(war, info),
    out ? cxRestyle(mine) : '',
    how,
    keepMap(war, info),
    `<div class="cx2">${cards.join('')}</div>`,
    draftHtml(war, info),
    beside(cxRestyle(life), cxRestyle(warPlan(war, info) + pacts(war, info))),
    beside(cxRestyle((out ? '' : mine) + warLog(info) + tapesHtml(war)), cxRestyle(rankHtml(info))),
    cxDesc(rulesText()),
  ];
  return `<div class="cxkeep">${parts.join('')}</div>`;
}

function classicTab(war: KeepWarPanel, info: KeepOverview): string {
  const { bonus, tax } = info;
  const tithe = tax[0] + tax[1];
  // Empty entries are filtered out so that the dot stands between two texts and never beside one.
  const dues = [
    bonus > 0 ? `<span class="good">${t('keep.ui.bonus', { n: percentOf(bonus) })}</span>` : '',
    tithe > 0 ? `<span class="muted">${t('keep.ui.tax', { n: percentOf(tithe) })}</span>` : '',
  ].filter(Boolean);
  // Here the sections have fixed places: own forces stay below the pacts whether or not squads are
  // out.
  const parts = [
    `<section><h3>🏰 ${t('keep.ui.title')}</h3><p>${statusHtml(war, info)}</p>${muted(aboutText(war, info))}<p>${dues.join(' · ')}</p>${noteHtml(war, info)}${buttons(howButton(war))}</section>`,
    war.how ? howHtml(war.window(info)) : '',
    keepMap(war, info),
    ...info.keeps.map((keep) => classicKeep(war, info, keep)),
    draftHtml(war, info),
    keepLife(war, info),
    digPanelHtml(war, info),
    warPlan(war, info),
    pacts(war, info),
    ownForces(war, info),
    warLog(info),
    tapesHtml(war),
    rankHtml(info),
    `<div class="howbox">${rulesText()}</div>`,
  ];
  return `<div class="cxkeep">${parts.join('')}</div>`;
}

/**
 * The layout is asked for at each drawing, so a change of the setting needs no new panel.
 */
export const tabHtml = (war: KeepWarPanel, info: KeepOverview): string =>
  protoOn('keep') ? cardTab(war, info) : classicTab(war, info);
