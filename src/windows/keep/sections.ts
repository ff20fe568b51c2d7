/*
 * Turns the server's overview of the keep war into strings of markup, one per section of the
 * panel. The exported functions read the overview, and where needed the panel for its clock, realm
 * and buttons, and return an empty string when there is nothing to show, so a caller can simply
 * join them. They change nothing: a click is carried by a button's action name and value. Who sees
 * which button follows from the lord's role, the state of the war and who owns a keep. Rows go
 * through item and table, which insert their text as it is, so names are escaped before they get
 * there.
 */
import { esc } from '../../core/esc';
import { fmtNum, t } from '../../core/i18n';
import { DAY_MS } from '../../core/spans';
import {
  CITIES_LEAST,
  GALLERY_SLOTS,
  KEEP_NICK_PRICE,
  KEEP_OIL,
  KEEP_PASS_ICON,
  KEEP_REPAIR,
  KEEP_ROOM_BOSSES,
  KEEP_SEAL_BONUS,
  KEEP_SEAL_ICON,
  KEEP_SHARE,
  KEEP_UPGRADE_STEP,
  KEEP_UPGRADES,
  KEEP_ZONES,
  type KeepId,
  type KeepUpgrade,
  keepName,
  keepWarWindow,
  keepZoneCount,
  TRIES_A_DAY,
  UPGRADE_TOP,
  WARDEN_LEVELS,
} from '../../core/tables/keep';
import { keepDateText } from '../../core/timefmt';
import { ROOM_SKILL_CHANCE } from '../../game/keep/keeps';
import { SHARE_AFTER_MS } from '../../game/online/alliance';
import type { KeepLife, KeepOverview, KeepRecord } from '../../net/records/keep';
import { nativeBuild } from '../../settings/power';
import { cxHead, shareText } from '../kit/kit';
import { refusalText } from '../kit/refusals';
import { muted, tagged } from '../pvp/pieces';
import { bossLabel, keepZoneName, upgradeLabel, zoneIcon } from './keeplabels';
import type { KeepWarPanel } from './panel';
import {
  attackBlock,
  bar,
  button,
  buttons,
  eventLine,
  healthText,
  heroIcons,
  isOurs,
  isStaff,
  left,
  percentOf,
  squadState,
  stanceText,
  tagText,
} from './pieces';
import { squadButtons } from './zone';

/** What an alliance does between and during the wars: life in its keep, plans, pacts, and the lord's own forces. */

const hint = (text: string): string => `<div class="wnote muted">${text}</div>`;
/**
 * Text, action and more are inserted as markup without escaping. A name typed by a player has to
 * pass through esc first, as it does in pacts.
 */
const item = (text: string, action = '', more = '', cls = ''): string =>
  `<div class="kp-row${cls && ` ${cls}`}"><span>${text}</span>${action}${more}</div>`;
/**
 * Cells and headings are inserted unescaped, and a row must have as many cells as there are heads,
 * since nothing pads or cuts it. An empty head gives a blank heading cell.
 */
const table = (heads: readonly string[], rows: readonly (readonly (string | number)[])[]): string => {
  const cells = rows.map((row) => `<tr>${row.map((cell) => `<td>${cell}</td>`).join('')}</tr>`);
  return `<table class="kp-rank"><tr>${heads.map((head) => `<th>${head}</th>`).join('')}</tr>${cells.join('')}</table>`;
};

// Life in the keep

function roomsHtml(war: KeepWarPanel, info: KeepOverview, { keep, rooms, rows }: KeepLife): string {
  // The count of tries sits in the overview and not in the life of one keep, so an alliance with
  // two keeps sees the same count in both.
  const { tries } = info;
  // Either false or the text of the reason why the button is disabled. The war's reason comes
  // first, so spent tries are only named in peace.
  const dis =
    (info.state !== 'idle' && t('keep.err.lifeWar')) || (tries >= TRIES_A_DAY && refusalText('keep', 'tries'));
  // A room that is neither down nor shut counts as open and gets the health bar and the button.
  // The button's value is the keep alone, without the room: the order sheet looks up the first
  // open room of that keep by itself.
  const lines = rooms.map(({ i, st, hp, max }) => {
    const name = bossLabel(KEEP_ROOM_BOSSES[keep]?.[i]?.id ?? '');
    if (st === 'down') return item(name, `<span class="good">✅ ${t('keep.ui.roomDown')}</span>`, '', 'kp-room');
    if (st === 'shut') return item(name, `<span class="muted">🔒 ${t('keep.ui.roomShut')}</span>`, '', 'kp-room');
    const label = `⚔️ ${t('keep.ui.bossGo', { n: tries, max: TRIES_A_DAY })}`;
    const go = button(war, 'kboss', keep, label, { cls: 'gold', dis });
    return item(`${name} ${healthText([hp, max])}`, go, bar(hp, max, 'stone'), 'kp-room open');
  });
  // The length is tested because every() is true for an empty list, which would otherwise announce
  // that all rooms are done where none are listed.
  const done = rooms.length > 0 && rooms.every(({ st }) => st === 'down');
  // Places are numbered by the order in which the rows arrive; nothing is sorted here.
  const hunters = rows.map(({ name, dmg, n }, i) => [i + 1, esc(name), fmtNum(dmg), n]);
  return [
    `<h4>👹 ${t('keep.ui.rooms')}</h4>`,
    ...lines,
    done ? `<div class="wnote good">${t('keep.ui.roomsDone')}</div>` : '',
    hunters.length ? table(['#', '', '⚔️', '🎯'], hunters) : '',
  ].join('');
}

/**
 * The index i is the upgrade's position in KEEP_UPGRADES and also picks its level and its price,
 * so the three lists must keep the same order. A missing level or price is read as 0.
 */
function upgradeRow(war: KeepWarPanel, info: KeepOverview, life: KeepLife, kind: KeepUpgrade, i: number): string {
  const { keep, cost } = life;
  const { lv = [], treasury = 0 } = info.keeps[keep] ?? {};
  const [level, price] = [lv[i] ?? 0, cost[i] ?? 0];
  const step = KEEP_UPGRADE_STEP[kind];
  // The archer step is passed as a plain number and the other steps as shares: a step of 0.05
  // reaches the text as 5, and the sign has to come from the text itself.
  const effect = t(`keep.upg.${kind}.d`, {
    n: kind === 'archer' ? step : percentOf(step),
    s: GALLERY_SLOTS.perLevel,
    lv: WARDEN_LEVELS,
  });
  const text = `${upgradeLabel(kind)} <b>${level}/${UPGRADE_TOP}</b> <small class="muted">${effect}</small>`;
  // The order of these exits matters. Members without a rank see the level only, staff at the top
  // level see a badge, and the button is left for staff who still have a step to buy.
  if (!isStaff(info)) return item(text);
  if (level >= UPGRADE_TOP) return item(text, `<span class="good">${t('keep.ui.upgMax')}</span>`);
  const dis = (info.state !== 'idle' && t('keep.err.lifeWar')) || (treasury < price && t('keep.err.treasury'));
  // Keep and upgrade travel in one number: keep 1 with upgrade 2 gives 12. This can be told apart
  // only while there are at most ten upgrades.
  return item(text, button(war, 'kupg', 10 * keep + i, `⬆️ 💰${fmtNum(price)}`, { dis, cost: price }));
}

/**
 * What differs between the two texts a leader can set for his keep; proclamation draws both from
 * it.
 */
interface Proclamation {
  readonly icon: string;
  /**
   * Serves three purposes: it picks the translation keys, it is the end of the button's action
   * (kdecree, knick), and for nick it switches on the price check.
   */
  readonly name: 'decree' | 'nick';
  /**
   * Start of the input's name. The number of the keep is added to it, so kd becomes kd1 for keep
   * 1, and whoever reads the input has to build the same name.
   */
  readonly field: string;
  readonly most: number;
  readonly label: string;
  readonly done: boolean;
}

function proclamation(war: KeepWarPanel, { keep }: KeepLife, what: Proclamation): string {
  const { icon, name, field, most, label, done } = what;
  const about = t(`keep.ui.${name}Hint`, { n: KEEP_NICK_PRICE });
  const head = `<h4>${icon} ${t(`keep.ui.${name}Title`)}</h4>${hint(about)}`;
  // Once the text has been set, only a line saying so remains, without input or button.
  if (done) return `${head}<p class="muted">${icon} ${t(name === 'nick' ? 'keep.ui.nicked' : 'keep.ui.decreed')}</p>`;
  // Tokens are not spent in the packaged app.
  if (name === 'nick' && nativeBuild) return `${head}<p class="muted">${t('keep.ui.nickApp')}</p>`;
  // An alliance may own both keeps: each has fields of its own.
  const input = `<input type="text" name="${field}${keep}" maxlength="${most}" autocomplete="off" placeholder="${esc(t(`keep.ui.${name}Ph`))}">`;
  // The balance is counted in thousandths of the unit of the price, so a price of 5 would need a
  // balance of 5000. A decree never gets this check.
  const dis = name === 'nick' && war.doors.tokens() < KEEP_NICK_PRICE * 1000 && t('keep.err.tok');
  return `${head}<div class="fradd">${input}${button(war, `k${name}`, keep, label, { cls: 'gold', dis })}</div>`;
}

/** What fills the treasury, and when its owners have their part of it. */
function duesHtml(war: KeepWarPanel, info: KeepOverview, keep: KeepId): string {
  // Only a missing value hides the line; dues of 0 are still shown.
  const dues = info.keeps[keep]?.dues;
  if (dues === undefined) return '';
  // Outside peace the search starts from the end of the present window instead of now, so that the
  // date given is meant for the war after this one.
  const next = keepWarWindow(info.state === 'idle' ? war.now() : info.win.to).muster;
  const share = { pct: percentOf(KEEP_SHARE), days: SHARE_AFTER_MS / DAY_MS, when: keepDateText(next) };
  return hint(t('keep.ui.dues', { n: fmtNum(dues), ...share }));
}

function lifeOf(war: KeepWarPanel, info: KeepOverview, life: KeepLife): string {
  const { keep, decreed, nicked } = life;
  const peace = info.state === 'idle';
  // A hidden upgrade becomes an empty string instead of being filtered out beforehand. Filtering
  // first would shift the index of those after it, and they would show and buy with the wrong
  // level and price.
  const upgrades = KEEP_UPGRADES.map((kind, i) =>
    kind === 'depth' && !info.digOn ? '' : upgradeRow(war, info, life, kind, i),
  );
  // Proclamations are for the leader alone, while upgrades are open to officers too. The nick also
  // depends on digOn, like the depth upgrade.
  const leads = info.role === 'leader';
  const decree: Proclamation = {
    icon: '📜',
    name: 'decree',
    field: 'kd',
    most: 120,
    done: decreed,
    label: `📜 ${t('keep.ui.decree')}`,
  };
  const nick: Proclamation = {
    icon: '🏰',
    name: 'nick',
    field: 'kn',
    most: 40,
    done: nicked,
    label: `🌠 ${t('keep.ui.nick', { n: fmtNum(KEEP_NICK_PRICE) })}`,
  };
  return [
    cxHead(`🏰 ${t('keep.ui.life', { keep: keepName(keep) })}`),
    peace
      ? hint(t('keep.ui.lifeHint', { n: TRIES_A_DAY, pct: shareText(ROOM_SKILL_CHANCE) }))
      : `<p class="muted">${t('keep.ui.lifeWar')}</p>`,
    duesHtml(war, info, keep),
    roomsHtml(war, info, life),
    `<h4>🔨 ${t('keep.ui.upgs')} <small class="muted">${t('keep.ui.upgHint')}</small></h4>`,
    ...upgrades,
    leads ? proclamation(war, life, decree) : '',
    leads && info.digOn ? proclamation(war, life, nick) : '',
  ].join('');
}

/**
 * There is one block for each entry of info.life, followed by the seals. The seals do not depend
 * on that list, so an alliance without a keep can still use those it has.
 */
export function keepLife(war: KeepWarPanel, info: KeepOverview): string {
  if (!info.ally || !war.realm) return '';
  const { seals } = info;
  const own = info.life.map((life) => lifeOf(war, info, life));
  const stamp = button(war, 'kstamp', 0, t('keep.ui.stamp'), { cls: 'gold' });
  const sealed = seals
    ? item(`<b>${KEEP_SEAL_ICON} ${t('keep.ui.seals', { n: seals })}</b>`, stamp) +
      hint(t('keep.ui.sealHint', { n: percentOf(KEEP_SEAL_BONUS) }))
    : '';
  return own.join('') + sealed;
}

// Plans and pacts

function defencePlan(war: KeepWarPanel, info: KeepOverview, { id }: KeepRecord): string {
  // The rows come from the zone table, which does not contain the passage, so no order can be
  // written for it here. As with upgrades, keep 1 and zone 3 are sent as 13.
  const rows = (KEEP_ZONES[id] ?? []).map(({ id: zone }) => {
    const order = stanceText(info.def[id]?.[zone]);
    const edit = isStaff(info) ? button(war, 'kdef', 10 * id + zone, t('keep.ui.sqEdit')) : '';
    const name = `${zoneIcon(id, zone)} ${keepZoneName(id, zone)}`;
    return item(`${name}${order && ` <small class="muted">${order}</small>`}`, edit);
  });
  return `<h4>🏰 ${keepName(id)} · ${t('keep.ui.def')}</h4>${rows.join('')}`;
}

function attackPlan(war: KeepWarPanel, info: KeepOverview, keep: KeepRecord): string {
  const { id } = keep;
  const plan = info.atk[id];
  const joined = info.join?.keep === id;
  const staff = isStaff(info);
  // Empty when the alliance may attack, otherwise the reason. It serves as the switch, the tooltip
  // and the red line below the buttons.
  const few = attackBlock(info, keep);
  // Takes apart what stanceText has joined, so the separator must be the same in both places.
  // Without a plan the text is empty and both parts stay empty.
  const [tac = '', focus = ''] = stanceText(plan).split(' · ');
  const line = plan
    ? `<p>${t('keep.ui.planLine', { gate: `🚪 ${t(`keep.dir.${plan.gate}`)}`, tac, focus, at: plan.at })} <small class="muted">· ${t('keep.ui.joined', { n: info.joined[id] ?? 0 })}</small></p>`
    : `<p class="muted">${t('keep.ui.noPlan')}</p>`;
  // Having joined does not need a plan: without one the text speaks of the next.
  const goes = t(plan ? 'keep.ui.joinedMe' : 'keep.ui.joinedNext', { keep: keepName(id) });
  const mine = joined ? `<div class="wnote good">${goes}</div>` : '';
  // A block on attacking disables only joining and planning. Whoever has joined can still leave,
  // and change his heroes while a plan stands; staff can still call a plan off.
  return [
    `<h4>🏰 ${keepName(id)} · ${t('keep.ui.atk')}</h4>`,
    line,
    mine,
    buttons(
      plan && !joined
        ? button(war, 'kjoin', id, `✋ ${t('keep.ui.join')}`, { cls: 'gold', dis: few !== '', title: few })
        : '',
      plan && joined ? button(war, 'kjoin', id, t('keep.ui.joinEdit')) : '',
      joined ? button(war, 'kunjoin', id, t('keep.ui.unjoin')) : '',
      staff
        ? button(war, 'kplan', id, `📋 ${t(plan ? 'keep.ui.planEdit' : 'keep.ui.planSet')}`, {
            dis: few !== '',
            title: few,
          })
        : '',
      staff && plan ? button(war, 'katoff', id, t('keep.ui.planOff')) : '',
      staff && info.state !== 'idle' ? button(war, 'korder', id, `📣 ${t('keep.ui.order')}`) : '',
    ),
    few && (staff || (plan && !joined)) ? `<small class="bad">${few}</small>` : '',
  ].join('');
}

export function warPlan(war: KeepWarPanel, info: KeepOverview): string {
  if (!info.ally || !war.realm) return '';
  // Each keep shows one side only: orders for its zones if the alliance owns it, a plan of attack
  // if not.
  const plans = info.keeps.map((keep) => {
    const plan = isOurs(info, keep) ? defencePlan(war, info, keep) : attackPlan(war, info, keep);
    return `<div class="kp-plan">${plan}</div>`;
  });
  const costs = t('keep.ui.oilHint', { dmg: percentOf(KEEP_OIL.dmg), fix: percentOf(KEEP_REPAIR.pct) });
  // The costs and the stock are shown to staff of an alliance that holds at least one keep.
  const owns = info.keeps.some((keep) => isOurs(info, keep)) && isStaff(info);
  const oil = owns ? hint(`${costs} ${t('keep.ui.akce', { n: fmtNum(info.akce) })}`) : '';
  return [
    cxHead(`📋 ${t('keep.ui.plan')}`),
    hint(t('keep.ui.planHint')),
    `<div class="cx2">${plans.join('')}</div>`,
    oil,
  ].join('');
}

export function pacts(war: KeepWarPanel, info: KeepOverview): string {
  const { ally, foes, pacts: all, state, sworn } = info;
  // An absent list of foes differs from an empty one. Absent and without pacts, the section is
  // hidden; empty, it stays and the note at the end explains why there is nobody to ask. In war
  // only existing pacts and offers are worth showing.
  if (!ally || (all.length === 0 && !foes) || (state === 'war' && all.length === 0)) return '';
  const staff = isStaff(info);
  // Pacts can be answered or broken in peace and during the muster, but not in war or while it is
  // settled. Withdrawing one's own offer needs only the rank.
  const free = staff && state !== 'war' && state !== 'settle';
  const agreed = all.map(({ ally: { id, tag, name }, ok, mine }) => {
    const who = { tag: esc(tag), ally: esc(name) };
    // Breaking a pact, withdrawing an offer and refusing one are the same action with the same
    // value; only the label differs.
    const no = (key: string): string => button(war, 'kpactno', id, t(key));
    if (ok) return item(`<b class="good">${t('keep.ui.pactOn', who)}</b>`, free ? no('keep.ui.pactBreak') : '');
    if (mine) {
      return item(`<span class="muted">${t('keep.ui.pactOut', who)}</span>`, staff ? no('keep.ui.pactCancel') : '');
    }
    const answer = button(war, 'kpactok', id, t('keep.ui.pactOk'), { cls: 'gold' }) + no('keep.ui.pactNo');
    return item(`<span class="goldc">${t('keep.ui.pactIn', who)}</span>`, free ? answer : '');
  });
  const others = (state === 'war' ? [] : (foes ?? [])).map((foe) =>
    item(tagged(foe), button(war, 'kpact', foe.id, `📜 ${t('keep.ui.pactOffer')}`)),
  );
  const nobody =
    foes?.length === 0 && all.length === 0
      ? muted(t(sworn ? 'keep.ui.pactTaken' : 'keep.ui.pactNone', { n: CITIES_LEAST }))
      : '';
  return cxHead(t('keep.ui.pacts')) + hint(t('keep.ui.pactDesc')) + agreed.join('') + others.join('') + nobody;
}

// His own

function passageRow(war: KeepWarPanel, { delve, delveAt = 0 }: KeepOverview): string {
  // A running delve hides the waiting time. Without one, the row shows how long until the next may
  // start, and vanishes at that very moment; a missing delveAt counts as 0, thus as long past.
  const now = war.now();
  if (delve) {
    const going = t('keep.ui.delving', { left: left(delve.dl, now) });
    const quit = button(war, 'kdelvequit', delve.id, t('keep.ui.delveQuit'), { cls: 'red' });
    const text = `${KEEP_PASS_ICON} <b>${keepName(delve.keep)}</b> · ${t('keep.zone.pass')} <small class="muted">${going}</small>`;
    return item(text, quit);
  }
  if (delveAt <= now) return '';
  return item(`${KEEP_PASS_ICON} <small class="muted">${t('keep.ui.delveCd', { left: left(delveAt, now) })}</small>`);
}

export function ownForces(war: KeepWarPanel, info: KeepOverview): string {
  const { realm } = war;
  const now = war.now();
  const squads = info.squads.map((squad) => {
    const { keep, zone, st, heroes, hp, max } = squad;
    // Set only while the squad fights and its zone has a wave. It is compared with undefined
    // below, so a wave numbered 0 could be watched too.
    const wave = st === 'fight' ? info.keeps[keep]?.zones?.[zone]?.w : undefined;
    const watch =
      wave === undefined
        ? ''
        : button(war, 'klive', `${keep}:${zone}`, '🎥', { cls: 'red', title: t('klv.watchTip') }) +
          button(war, 'kwatch', wave, `👁️ ${t('keep.ui.watch')}`);
    const text = `${heroIcons(realm, heroes)} <b>${keepName(keep)}</b> · ${keepZoneName(keep, zone)} ${squadState(squad, now)}`;
    return item(text, '', bar(hp, max) + buttons(squadButtons(war, info, squad), watch));
  });
  const guards = info.guards.map(({ keep, zone, heroes }) => {
    // The passage has no entry among the zones; its number is the one after the last, so with 5
    // zones (0 to 4) it is 5.
    const icon = zone === keepZoneCount(keep) ? KEEP_PASS_ICON : '🛡️';
    const who = `<small class="muted">${heroIcons(realm, heroes)} ${t('keep.ui.heroes', { n: heroes.length })}</small>`;
    return item(`${icon} <b>${keepName(keep)}</b> · ${keepZoneName(keep, zone)} ${who}`);
  });
  const rows = passageRow(war, info) + squads.join('') + guards.join('');
  // Without any rows this gives the empty string, and so no heading either.
  return rows && cxHead(t('keep.ui.mine')) + rows;
}

const LOG_LINES = 30;

export function warLog({ log }: KeepOverview): string {
  if (log.length === 0) return '';
  // The list is copied because sort works in place and the log belongs to the overview. It is
  // sorted before it is cut, so of 45 events the 15 oldest are dropped.
  const lines = [...log].sort((a, b) => b.t - a.t).slice(0, LOG_LINES);
  return `${cxHead(t('keep.ui.log'))}<div class="kp-log">${lines.map(eventLine).join('')}</div>`;
}

export function rankHtml({ last, rank }: KeepOverview): string {
  // The position in owners is the number of the keep, and took runs parallel to it. A keep without
  // an owner is shown with a dash.
  const owners = last?.owners.map((owner, keep) => {
    const took = last.took[keep] ? ` <small class="goldc">${t('keep.ui.took')}</small>` : '';
    return `${keepName(keep)}: ${tagText(owner?.tag)}${took}`;
  });
  const line = owners ? `<p>${t('keep.ui.last')} ${owners.join(' · ')}</p>` : '';
  // Before anybody is ranked, the line about the last war stands alone, without heading or table.
  if (rank.length === 0) return line;
  const rows = rank.map((row, i) => {
    const { kp, stone, kills, waves } = row;
    return [i + 1, tagged(row), keepName(kp), fmtNum(stone), kills, waves];
  });
  return cxHead(t('keep.ui.rank')) + line + table(['#', '', '', '💠', '💀', '🌊'], rows);
}
