/*
 * Builds the side panel of a hunting ground and the window of the neighbour lords as HTML strings.
 * zonePanel is the way in: shared grounds go to a panel of their own, the others show either their
 * figures and settings or the offer to explore them. Rows are built from the city and its rule
 * functions and change nothing; their buttons carry an action and a value, often the zone and a
 * number joined by a colon. A watching that isn't null means that no orders may be given, so such
 * buttons are dropped or disabled.
 */
import { esc } from '../../core/esc';
import { killGoldRef } from '../../core/formulas/formulas';
import { roundPrice } from '../../core/formulas/income';
import { fmtNum, fmtPct, t } from '../../core/i18n';
import { isRealm } from '../../core/state/city';
import { huntsAt } from '../../core/state/hero';
import { RIVAL_GOLD_TAKE, SHARED_PARTY_ODDS } from '../../core/tables/tuning';
import { cityZones, type Zone } from '../../core/tables/zones';
import { fmtClock } from '../../core/timefmt';
import type { City, LordRecord } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';
import type { Monster } from '../../core/types/monster';
import { RIVAL_LORDS } from '../../game/defence/lords';
import { sharedZoneOdds } from '../../game/defence/rivals';
import {
  moonKeepsOut,
  ZONE_CAP_STEPS,
  zoneAllows,
  zoneHeroCount,
  zoneRuleCap,
  zoneRuleMode,
} from '../../game/heroes/zonerules';
import { bossOf, nearestTo } from '../../game/hunt/bossdare';
import { bountyEnough } from '../../game/hunt/odds';
import { isOutgrown } from '../../game/hunt/outgrown';
import { bossDue, bossLevelDrop, realmBossChance } from '../../game/hunt/spawn';
import {
  SKY_CAP_STEPS,
  TENURE_BONUS,
  tensionCap,
  tensionHitMul,
  tensionKind,
  tensionRewardMul,
  tensionShownMul,
  zoneTension,
} from '../../game/hunt/tension';
import {
  bountyStep,
  GRAND_BOUNTY_FEE,
  GRAND_MINUTES,
  grandBountyPrice,
  grandBountyReady,
  zoneUnlockBlock,
} from '../../game/town/build';
import { openModal } from '../dialogs/frame';
import { moonPanelHtml } from '../dialogs/moonevent';
import {
  cxChip,
  cxDesc,
  cxDescState,
  cxInfoButton,
  cxLine,
  errHtml,
  firstName,
  fmtDecimal,
  levelLabel,
  splitEmoji,
  statChip,
  statChips,
} from '../kit/kit';
import { inMinutes } from '../kit/labels';
import { protoOn } from '../proto';
import type { Ui } from '../ui';
import { button, desc, heroChips, pair, pairs, sideHead, wide } from './parts';

/** Where heroes hunt: what lives there, what its boss is worth, and how many may go. */

const monstersOf = (city: City, zone: number): Monster[] =>
  city.monsters.filter((monster) => monster.zone === zone && monster.hp > 0);
/**
 * Monsters with no hit points left may still be in the city's list; monstersOf leaves them out, so
 * they aren't counted here.
 */
const zoneAlive = (city: City, zone: number): number => monstersOf(city, zone).length;
/** Of how many a ground fills up to by itself; with the moon's creatures, elites and bosses there may be more. */
const aliveText = (alive: number, { count }: Zone): string => (alive > count ? `${alive}` : `${alive} / ${count}`);

const boundFor = (city: City, zone: number): Hero[] => city.heroes.filter((hero) => huntsAt(hero, zone));

const goTo = (zone: number): string => button('focusZone', zone, t('ui.zp.goTo'), { cls: 'sm' });

// Rows of buttons

/** What the lord pays for the zone's boss, and ways to pay more. */
export function bountyRow({ s, watching }: Ui, zone: number): string {
  const chip = statChip('💰', t('ui.zp.bossBounty'), fmtNum(s.zones[zone]?.bounty ?? 0), 'goldc');
  if (watching !== null) return `<div class="zsrow">${chip}</div>`;
  // The three offers are multiples of one step: a step of 50 gives 50, 150 and 500. Each is
  // disabled by itself once the treasury can't pay it.
  const step = bountyStep(s, zone);
  const buttons = [1, 3, 10].map((times) => {
    const n = step * times;
    return `<button data-act="bounty" data-v="${zone}:${n}" title="${t('ui.bounty.add', { n: fmtNum(n) })}"${s.treasury < n ? ' disabled' : ''}>💰${fmtNum(n)}</button>`;
  });
  if (grandBountyReady(s)) {
    const price = grandBountyPrice(s);
    // The fee comes off what is paid: at a fee of 0.2, a price of 1000 would put 800 on the boss.
    // The treasury must still hold the full price.
    const put = fmtNum(Math.round(price * (1 - GRAND_BOUNTY_FEE)));
    const title = `${t('gb.btn', { n: fmtNum(price), put })} (${inMinutes(price, GRAND_MINUTES)})`;
    buttons.push(
      `<button data-act="gbounty" data-v="${zone}" title="${title}"${s.treasury < price ? ' disabled' : ''}>🏴 ${fmtNum(price)}</button>`,
    );
  }
  return `<div class="zsrow">${chip}<span class="zseg gold">${buttons.join('')}</span></div>`;
}

/** How many heroes are there, and how many may go. */
function capRow({ s, watching }: Ui, zone: number): string {
  const n = zoneHeroCount(s, zone);
  const cap = zoneRuleCap(s, zone);
  const mode = zoneRuleMode(s, zone);
  const modeText = t(`zr.mode${mode}`);
  const sign = mode === 0 ? '' : `<span title="${modeText}">${splitEmoji(modeText)[0]}</span> `;
  // A bare count beside the word "limit" would read as the limit itself.
  const count = `${n}/${cap > 0 ? cap : '∞'}`;
  // A cap of 0 means no limit: it shows as ∞ and never turns the chip red. With a cap of 3 the
  // chip is red from the third hero on, since a full ground counts as well as an overfull one.
  const chip = statChip('👥', t('zr.capLbl'), sign + count, cap > 0 && n >= cap ? 'bad' : '');
  // Ground 0 has no cap to choose, and a watcher may not choose one, so both see the chip alone.
  if (zone <= 0 || watching !== null) return `<div class="zsrow">${chip}</div>`;
  const buttons = ZONE_CAP_STEPS.map((step) => {
    const title = step > 0 ? t('zr.capN', { n: step }) : t('zr.cap0');
    return `<button${step === cap ? ' class="on"' : ''} data-act="zCap" data-v="${zone}:${step}" title="${title}">${step > 0 ? step : '♾️'}</button>`;
  });
  const hint = t('zr.capT');
  return `<div class="zsrow" title="${hint}">${chip}<span class="zseg">${buttons.join('')}</span></div>${cxDesc(hint)}`;
}

const TENSION_ICONS = { sky: '☁️', pve: '🌲', pvp: '⚔️' } as const;

/** How tense a front or shared ground has grown, and how far it may go. */
function skyTenBox({ s, watching }: Ui, zone: number): string {
  const row = cityZones(s)[zone];
  // An unknown zone and one without a kind of tension both end in an empty string, so callers
  // needn't check first.
  const kind = row && tensionKind(row);
  if (!kind) return '';
  const k = zoneTension(s, zone);
  const x = fmtDecimal(tensionShownMul(s, zone, k));
  const name = t(`ui.zp.ten.${kind}`);
  const { step, hit, loot } = TENURE_BONUS;
  const sky = kind === 'sky';
  const hint = sky
    ? t('ui.zp.skyTenHint')
    : t('ui.zp.tenHint', { hp: fmtDecimal(step), hit: fmtDecimal(hit), loot: fmtDecimal(loot) });
  // Sky grounds show only the level and one multiplier; the other kinds add those for hits and for
  // rewards, all worked out for the same level k.
  const value = sky
    ? t('ui.zp.skyTenV', { k, x })
    : t('ui.zp.tenV', {
        k,
        x,
        h: fmtDecimal(tensionHitMul(s, zone, k)),
        g: fmtDecimal(tensionRewardMul(s, zone, k)),
      });
  const cap = tensionCap(s, zone);
  // A limit of 0 is falsy and so shows the word for "off" instead of a number. Watchers see these
  // buttons disabled, not left out, so that the chosen limit can still be read.
  const buttons = SKY_CAP_STEPS.map(
    (limit) =>
      `<button${limit === cap ? ' class="on"' : ''} data-act="skyCap" data-v="${limit}" data-z="${zone}" title="${t('ui.zp.skyCapT', { name })}"${watching === null ? '' : ' disabled'}>${limit || t('ui.zp.skyCapOff')}</button>`,
  );
  const limits = `<div class="zsrow"><span>${t('ui.zp.skyCap')}</span><span class="zseg">${buttons.join('')}</span></div>`;
  return pairs(pair(`${TENSION_ICONS[kind]} ${name}`, value, { title: hint })) + limits + cxDesc(hint);
}

// The boss

const bossLink = ({ id }: Monster, { bossName }: Zone): string =>
  `<button class="lnk bad" data-act="focusMon" data-v="${id}">${t('ui.zp.bossHere', { name: bossName })}</button>`;

const small = (text: string): string => ` <small class="muted">${text}</small>`;

function bossValue(city: City, index: number, zone: Zone): string {
  const boss = bossOf(city, index);
  if (boss) {
    // The time until it leaves is shown only for a boss with life left on its clock and no target.
    // A life of 90 with target -1 gets the note; with target 0 it doesn't, because 0 is a valid
    // target.
    const stays = boss.life === undefined || boss.life <= 0 || boss.target >= 0;
    return bossLink(boss, zone) + (stays ? '' : small(t('ui.zp.bossLeaves', { time: fmtClock(boss.life ?? 0) })));
  }
  const time = `${zone.bossName} · ${fmtClock(bossDue(city, index))}`;
  // Only in the New Realm is it uncertain that a boss comes when its time is up, so only there a
  // chance follows. It is capped first: 1.3 reads as 100.
  if (!isRealm(city)) return time;
  return time + small(t('ui.zp.chance', { n: Math.round(Math.min(1, realmBossChance(city, index)) * 100) }));
}

// A zone of the city's own

/** What a bounty there does, or why it does nothing. */
function bountyHint(city: City, index: number, { name, bossName, boss, bossLevel }: Zone): string {
  // Closed, or kept for picked heroes of whom there are none, as the Crimson Moon leaves it.
  const mode = zoneRuleMode(city, index);
  // Mode 2 shuts the ground to all. Mode 1 shuts it only if no hero of the city passes zoneAllows,
  // which is also so for a city without heroes.
  const shut = mode === 2 || (mode === 1 && !city.heroes.some((hero) => zoneAllows(city, hero, index)));
  if (shut) {
    const line = mode === 2 ? 'rira.now.closed' : 'rira.now.picked';
    return `<p class="muted">${t(line, { zone: name, boss: bossName })}</p>`;
  }
  // Asked only after the closed case, so a shut ground names its rule as the reason even if it is
  // outgrown as well.
  if (isOutgrown(city, index)) return `<p class="muted">${t('ui.zp.bountyFar')}</p>`;
  // Only whoever may post a Grand Bounty would pay far more than that.
  const enough = bountyEnough(killGoldRef(boss, bossLevel));
  const most = grandBountyReady(city) ? ` ${t('ui.zp.bountyMost', { n: fmtNum(roundPrice(enough)) })}` : '';
  return cxDesc(t('ui.zp.bountyHint') + most);
}

function openGround(ui: Ui, index: number, zone: Zone): string {
  const { s } = ui;
  const state = s.zones[index];
  const { kills = 0, bossKills = 0, help = 0 } = state ?? {};
  // A wild ground has no fixed boss level to show. Elsewhere a drop takes off 2, so a level 20
  // boss is shown as 18.
  const level = zone.wild ? '?' : zone.bossLevel - (bossLevelDrop(s, index) ? 2 : 0);
  const figures = statChips(
    statChip('👾', t('ui.zp.alive'), aliveText(zoneAlive(s, index), zone)),
    statChip('💀', t('ui.zp.killed'), fmtNum(kills)),
    help > s.time ? statChip('📯', t('ui.zp.help'), fmtClock(help - s.time), 'bad') : '',
    statChip('🎚️', t('ui.zp.bossLevel'), level),
    statChip('🏆', t('ui.hero.bossWins'), bossKills),
  );
  const boss = pairs(pair(`👑 ${t('ui.zp.boss')}`, bossValue(s, index, zone)));
  const tension = zone.front?.sky ? skyTenBox(ui, index) : '';
  return (
    boss +
    bountyRow(ui, index) +
    bountyHint(s, index, zone) +
    capRow(ui, index) +
    figures +
    tension +
    heroChips(boundFor(s, index))
  );
}

/** Who comes nearest to hunting on a ground for which all heroes are still too weak. */
function tooStrong({ s }: Ui, index: number): string {
  const best = nearestTo(s, index);
  // One hero at full share is enough to need no warning, and without any candidate there is nobody
  // to name.
  if (!best || best.share >= 1) return '';
  // Rounded down so that a hero who falls just short never reads as ready: 0.999 gives 99%, not
  // 100%.
  const about = { name: esc(firstName(best.hero)), pct: fmtPct(Math.floor(100 * best.share)) };
  return `<p>${t('ui.zp.newNone', about)}</p>`;
}

function lockedGround(ui: Ui, index: number, { unlockCost }: Zone): string {
  const { s, watching } = ui;
  const block = zoneUnlockBlock(s, index);
  // zoneUnlockBlock answers undefined when nothing stands in the way, unlike the rule functions
  // that answer null, so the comparison must be with undefined. A treasury that is too small
  // disables the button without a text of its own.
  const dis = block !== undefined || s.treasury < unlockCost || watching !== null;
  const explore = button('unlock', index, t('ui.zp.explore', { n: fmtNum(unlockCost) }), { cls: 'gold', dis });
  // He knows before he pays.
  const alone = block === undefined && watching === null && !moonKeepsOut(s, index) ? tooStrong(ui, index) : '';
  return `<p>${t('ui.zp.locked')}</p><div class="acts">${explore}</div>${block ? errHtml(block) : alone}`;
}

/** Under the Crimson Moon nobody hunts there whom his lord hasn't picked: said before he pays, with the way to the rules. */
function moonRule({ s, watching }: Ui, index: number): string {
  if (watching !== null || !moonKeepsOut(s, index)) return '';
  return `<p class="goldc">${t('ui.zp.moonOnly')}</p><div class="acts">${button('mtab', 'zones', t('ui.msub.zones'), { cls: 'sm' })}</div>`;
}

/** Said of a ground that was explored, until the first creature has fallen there. */
function newGround(ui: Ui, index: number): string {
  const { s, watching } = ui;
  const { unlocked, kills = 0 } = s.zones[index] ?? {};
  // Ground 0 never counts as new. The missing kills of a fresh record count as 0, so the note
  // stands until the first kill is recorded.
  const isNew = unlocked && index > 0 && kills === 0 && watching === null;
  if (!isNew || moonKeepsOut(s, index)) return '';
  // The warning that all are too weak takes the place of the usual note; tooStrong returns an
  // empty string when somebody is strong enough, and then the usual note follows.
  return tooStrong(ui, index) || `<p>${t('ui.zp.new')}</p>`;
}

export function zonePanel(ui: Ui, index: number): string {
  const { s } = ui;
  const zone = cityZones(s)[index];
  if (!zone) return '';
  // Must come before the look at unlocked: shared grounds have no offer to explore and get their
  // own set of rows.
  if (zone.shared) return sharedPanel(ui, index);
  const { icon, name, minL, maxL, wild } = zone;
  const sub = wild
    ? t('ui.zp.wildLevel', { min: fmtNum(wild.pow[0]), max: fmtNum(wild.pow[1]) })
    : t('ui.zp.monsterLevel', { min: minL, max: maxL });
  const body = s.zones[index]?.unlocked ? openGround(ui, index, zone) : lockedGround(ui, index, zone);
  const moon = s.zones[index]?.moon ? moonPanelHtml(s, ui.serverNow(), ui.watching === null) : '';
  return `${sideHead(icon, name, sub)}${desc(zone.desc)}${newGround(ui, index)}${moonRule(ui, index)}${moon}${body}<div class="acts">${goTo(index)}</div>`;
}

// Grounds shared with the neighbour lords

const lordTag = (lord: number): string => {
  const row = RIVAL_LORDS[lord];
  return `<b style="color:${row?.color ?? '#ccc'}">${row?.name ?? ''}</b>`;
};

function rivalsThere(monsters: readonly Monster[]): string {
  // One count for each lord, in the order of RIVAL_LORDS, since the index is the lord's number. A
  // rival without a lord is counted for lord 0.
  const counts = RIVAL_LORDS.map(
    (_, lord) => monsters.filter((monster) => monster.type === 'rival' && (monster.lord ?? 0) === lord).length,
  );
  const shown = counts.flatMap((n, lord) => (n > 0 ? `${lordTag(lord)} ${n}` : []));
  return shown.join(' · ') || '—';
}

/** What part of the damage to a boss our heroes have dealt. */
function ourShare({ dmgBy }: Monster): string {
  let all = 0;
  let ours = 0;
  // The keys are the ids of those who dealt the damage; ids from 0 up are our heroes, negative
  // ones aren't. With 300 from id 3 and 100 from id -1 our share is 75%.
  for (const [id, damage] of Object.entries(dmgBy ?? {})) {
    all += damage;
    if (Number(id) >= 0) ours += damage;
  }
  // Without any damage yet nothing is said, which also avoids dividing by zero.
  return all > 0 ? small(t('ui.shared.ourShare', { n: Math.round((ours / all) * 100) })) : '';
}

/**
 * Used only in the texts about going as a party; the odds themselves come from sharedZoneOdds and
 * don't depend on it here.
 */
const PARTY_SIZE = 3;

function sharedPanel(ui: Ui, index: number): string {
  const { s } = ui;
  const zone = cityZones(s)[index];
  const kind = zone?.shared;
  if (!zone || !kind) return '';
  const duels = kind === 'pvp';
  const there = monstersOf(s, index);
  const odds = sharedZoneOdds(s, index);
  const need = SHARED_PARTY_ODDS[kind];
  // Odds that just reach the need count as strong. This one answer sets the wording, the colour of
  // the chip and whether the advice to go as a party appears.
  const strong = odds >= need;
  const { kills = 0, bossKills = 0 } = s.zones[index] ?? {};
  const boss = there.find((monster) => monster.boss);
  const sub = t('ui.shared.sub', {
    kind: duels ? '<span class="bad">PvP</span>' : 'PvE',
    lv: levelLabel(zone.minL, zone.maxL),
  });
  const measure = `${t(strong ? 'ui.shared.strong' : 'ui.shared.weak')} (×${odds < 10 ? fmtDecimal(odds) : fmtNum(odds)})`;
  const price = t('ui.shared.deathCostVal', { n: Math.round(RIVAL_GOLD_TAKE * 100) });
  const figures = statChips(
    statChip('👾', t('ui.zp.alive'), aliveText(there.length, zone)),
    statChip('💪', t('ui.shared.strength'), measure, strong ? 'good' : 'bad'),
    duels ? statChip('☠️', t('ui.shared.deathCost'), price, 'bad') : '',
    statChip('💀', t('ui.zp.killed'), t('ui.shared.killedVal', { kills: fmtNum(kills), bosses: bossKills })),
  );
  // The share of the damage makes sense only for a boss that is there; otherwise the line gives
  // the name and the time until the next one is due.
  const bossText = boss ? bossLink(boss, zone) + ourShare(boss) : `${zone.bossName} · ${fmtClock(bossDue(s, index))}`;
  const rows =
    pair(t('ui.shared.rivals'), rivalsThere(there)) +
    pair(`👑 ${t('ui.zp.boss')}`, bossText) +
    (strong ? '' : wide(t('ui.shared.party', { n: PARTY_SIZE }), 'muted'));
  const rules = t('ui.shared.rules') + t(duels ? 'ui.shared.rulesPvp' : 'ui.shared.rulesPve');
  return [
    sideHead(zone.icon, zone.name, sub),
    desc(zone.desc),
    capRow(ui, index),
    figures,
    cxDesc(t('ui.shared.strengthT', { n: fmtDecimal(need), k: PARTY_SIZE })),
    pairs(rows),
    skyTenBox(ui, index),
    cxDesc(rules),
    heroChips(boundFor(s, index)),
    `<div class="acts">${goTo(index)}${button('lords', '', t('ui.lords.button'), { cls: 'sm' })}</div>`,
  ].join('');
}

// Neighbour lords

const lordText = ({ pow = 1, wins = 0, losses = 0, loot = 0, taken = 0 }: LordRecord) =>
  t('ui.lords.row', { pow: fmtDecimal(pow), wins, losses, loot: fmtNum(loot), taken: fmtNum(taken) });

function lordChips(lord: LordRecord): string {
  const { pow = 1, wins = 0, losses = 0, loot = 0, taken = 0 } = lord;
  const title = lordText(lord);
  // The colours take the player's side: what the lord has won or looted is bad for us, what he has
  // lost or we have taken is good.
  return [
    cxChip('💪', `×${fmtDecimal(pow)}`, title),
    cxChip('⚔️', `<span class="bad">${wins}</span>–<span class="good">${losses}</span>`, title),
    cxChip('💰', `<span class="bad">${fmtNum(loot)}</span>/<span class="good">${fmtNum(taken)}</span>`, title),
  ].join('');
}

function lordsK(lords: City['lords']): string {
  // Fills the row text with dots instead of numbers, so that the same sentence serves as the key
  // to the chips below.
  const all = { pow: '…', wins: '…', losses: '…', loot: '…', taken: '…' };
  const about = cxDesc(`${t('ui.lords.desc')}<br><small>${t('ui.lords.row', all)}</small>`);
  const rows = RIVAL_LORDS.map((_, i) => {
    // A lord without a record still gets his row, with a dash, so the list keeps the length and
    // order of RIVAL_LORDS.
    const lord = lords?.[i];
    return cxLine('🏰', lordTag(i), lord ? '' : '—', lord ? lordChips(lord) : '');
  });
  const head = `<div class="cxmh"><b>${t('ui.lords.button')}</b><span class="cxdcs"></span>${cxInfoButton(cxDescState.on)}</div>`;
  return `${head}${about}<div class="cxlns one">${rows.join('')}</div>`;
}

function lordsHtml(lords: City['lords']): string {
  const rows = RIVAL_LORDS.map((_, i) => {
    const lord = lords?.[i];
    return pair(`🏰 ${lordTag(i)}`, lord ? lordText(lord) : '—');
  });
  const close = `<div class="acts">${button('closeModal', '', t('ui.common.close'))}</div>`;
  return `<h2>${t('ui.lords.button')}</h2><p class="muted">${t('ui.lords.desc')}</p>${pairs(rows.join(''))}${close}`;
}

/** Who the neighbours are, how strong, and what lies between us. */
export function openLords(ui: Ui): void {
  const { lords } = ui.s;
  openModal(ui, protoOn('lords') ? lordsK(lords) : lordsHtml(lords));
  // Runs the whole function again instead of keeping the markup, so each call reads the lords
  // afresh from ui.s and chooses the layout anew.
  const again = (): void => openLords(ui);
  ui.pxSet('lords', again, '', again);
}
