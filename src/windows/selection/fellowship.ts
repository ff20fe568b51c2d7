/*
 * Renders the panel of the lodge: the medal balance, the upgrades it pays for, and a box for each
 * party with its state, strength and members. lodgeRows joins the parts. Upgrades are driven by
 * PARTY_UPGRADES, whose keys give the lines and whose costs give both price and top level. A party
 * stores only hero ids, so members are looked up among the city's heroes each time. Buttons that
 * change something are left out or disabled while ui.watching is set.
 */
import { esc } from '../../core/esc';
import { heroPower } from '../../core/formulas/heropower';
import { fmtNum, t } from '../../core/i18n';
import { percent } from '../../core/math';
import { CLASS_BY_ID } from '../../core/tables/classes';
import { KILL_XP_SHARE_MUL, PARTY_AURA_STEP, PARTY_MUSTER_WAIT, PARTY_UPGRADES } from '../../core/tables/tuning';
import { cityZones } from '../../core/tables/zones';
import type { City, Party } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';
import type { HearthUpgrade } from '../../game/heroes/partycmd';
import { hearthUpgrade, partyName } from '../../game/heroes/partyinfo';
import { ELITE_GOLD, ELITE_XP } from '../../game/hunt/loot';
import { cxHead } from '../kit/kit';
import type { Ui } from '../ui';
import { button, heroLink, muted, pair, wide } from './parts';

/** The Fellowship Hearth: the parties that gather there, and what their medals buy. */

// Upgrades

const UPGRADES = Object.keys(PARTY_UPGRADES) as HearthUpgrade[];

function upgradeDesc(id: HearthUpgrade, level: number) {
  // The text describes the level to be bought, held at the last entry of PARTY_MUSTER_WAIT. With
  // four entries, level 3 would ask for index 4 and gets 3. Both values are passed whichever
  // upgrade it is.
  const next = Math.min(level + 1, PARTY_MUSTER_WAIT.length - 1);
  return t(`party.up.${id}Desc`, { n: PARTY_MUSTER_WAIT[next], pct: percent(PARTY_AURA_STEP) });
}

function upgradeLine({ s, watching }: Ui, id: HearthUpgrade): string {
  const { icon, costs } = PARTY_UPGRADES[id];
  const level = hearthUpgrade(s, id);
  // The current level is the index of the next price: level 0 pays costs[0]. At a level equal to
  // costs.length there is no entry, and the line shows the maximum instead of a button.
  const cost = costs[level];
  const buy = (price: number): string => {
    // Either false or the sentence that tells how many medals are needed; the button takes it as
    // its reason for being disabled.
    const short = (s.ocak?.n ?? 0) < price && t('party.err.nisan', { n: price });
    return button('ptUp', id, t('party.ui.buy', { n: price }), { cls: 'sm gold', dis: watching !== null || short });
  };
  const right = cost === undefined ? muted(t('party.ui.max')) : buy(cost);
  return `<div class="ptup"><i>${icon}</i><b>${t(`party.up.${id}`)} ${muted(`${level}/${costs.length}`)}</b><small>${upgradeDesc(id, level)}</small>${right}</div>`;
}

function hearthUpgradeRows(ui: Ui): string {
  const { n = 0, got = 0 } = ui.s.ocak ?? {};
  const title = t('party.ui.nisanTitle', { n: got });
  const lines = UPGRADES.map((id) => upgradeLine(ui, id)).join('');
  return `${pair(t('party.ui.nisan'), `🎖️ ${n}`, { title })}<div>${muted(t('party.ui.ups'))}${lines}</div>`;
}

// Parties

function partyStatusText(city: City, { dg, ab, z, ids, ready }: Party): string {
  // The order decides when several fields are set: dg first, then ab, then z, and ready only for a
  // party with none of them. All are compared with undefined, so zone 0 counts as a zone.
  if (dg !== undefined) return t('party.ui.dungeon');
  if (ab !== undefined) return t('aby.status.party');
  if (z !== undefined) {
    // A member counts as in the field only while hunting in the party's own zone. If one of four
    // is elsewhere or not hunting, the status says 3 of 4.
    const there = ({ id, state, zone }: Hero): boolean => state === 'hunting' && zone === z && ids.includes(id);
    const n = city.heroes.filter(there).length;
    const facts = { n, all: ids.length };
    const where = t('party.ui.out', { zone: esc(cityZones(city)[z]?.name ?? '?') });
    return `${where} <span class="muted" title="${t('party.ui.fieldTitle', facts)}">${t('party.ui.field', facts)}</span>`;
  }
  return t(ready === undefined ? 'party.ui.town' : 'party.ui.gather');
}

function memberLine(party: Party, hero: Hero, away: boolean): string {
  // Leadership is nothing but the first place in ids, so reordering that list changes the leader.
  const leads = party.ids[0] === hero.id;
  const crown = leads ? `<span title="${t('party.ui.leader')}">👑</span> ` : '';
  const level = muted(`${t('ui.common.lvShort')} ${hero.level}`);
  const act = (name: string, icon: string, title: string): string =>
    button(name, `${party.id}:${hero.id}`, icon, { cls: 'sm', title: t(title) });
  // The leader gets no button to be made leader, but can be removed like the others.
  const lead = leads ? '' : act('ptLead', '👑', 'party.ui.lead');
  const acts = away ? '' : lead + act('ptKick', '✖️', 'party.ui.kick');
  return `<div class="ptmem"><span>${crown}${CLASS_BY_ID[hero.cls]?.icon ?? ''} ${heroLink(hero)} ${level}</span>${acts}</div>`;
}

function partyBlock({ s, watching, windows }: Ui, party: Party): string {
  const { id, ids, lord, kills, elites = 0, bosses, dung = 0 } = party;
  const away = watching !== null;
  const badge = lord ? ` <small class="goldc" title="${t('party.ui.lordTitle')}">${t('party.ui.lord')}</small>` : '';
  // The side state holds a single party id, so at most one party's button asks for confirmation at
  // a time. Arming another party releases the first.
  const sure = windows.side.partyArm === id;
  const look = { cls: sure ? 'sm red' : 'sm', sure };
  const drop = away ? '' : button('ptDrop', id, t(sure ? 'ui.sel.sure' : 'party.ui.drop'), look);
  const stats = t('party.ui.stats', { kills, elites, bosses }) + (dung > 0 ? t('party.ui.dung', { n: dung }) : '');
  // Going through ids rather than filtering the heroes keeps the party's order, with the leader on
  // top. An id without a hero is skipped and adds nothing to the power below.
  const members = ids.flatMap((one) => s.heroes.find((hero) => hero.id === one) ?? []);
  const power = members.reduce((sum, hero) => sum + heroPower(s, hero), 0);
  const lines = members.map((hero) => memberLine(party, hero, away)).join('');
  return `<div class="ptbox">${cxHead(`🚩 ${esc(partyName(party))}${badge}`, drop)}<small title="${t('party.ui.statsTitle')}"><b title="${t('ui.heroes.power')}">⚡ ${fmtNum(power)}</b> · ${partyStatusText(s, party)} · ${stats}</small>${lines}</div>`;
}

export function lodgeRows(ui: Ui): string {
  const parties = ui.s.parties ?? [];
  const list = parties.map((party) => partyBlock(ui, party)).join('');
  const found = button('ptNew', '', t('party.ui.new'), { cls: 'gold' });
  // The share is a multiplier, so 1 is taken off to show the gain alone: 1.25 would be shown from
  // 0.25. The hint about removing members appears only when there is a party.
  return [
    hearthUpgradeRows(ui),
    pair(t('party.ui.list'), `🚩 ${parties.length}`),
    list || wide(t('party.ui.none'), 'muted'),
    ui.watching === null ? `<div class="acts keep">${found}</div>` : '',
    wide(t('party.ui.hint', { gold: ELITE_GOLD, xp: ELITE_XP, share: percent(KILL_XP_SHARE_MUL - 1) }), 'muted sdx'),
    parties.length > 0 ? wide(t('party.ui.kickHint'), 'muted sdx') : '',
  ].join('');
}
