import { beastPicture } from '../../art/pictures/lord';
import { esc } from '../../core/esc';
import { fmtNum, fmtPct, t } from '../../core/i18n';
import { CLASS_BY_ID } from '../../core/tables/classes';
import { MONSTERS } from '../../core/tables/monsters';
import { MOON_LORD } from '../../core/tables/moon';
import { LAIR_BURST } from '../../core/tables/tuning';
import { ALTAR, bossDisplayName, cityZones, WALLS } from '../../core/tables/zones';
import { fmtClock } from '../../core/timefmt';
import type { City } from '../../core/types/city';
import type { Monster } from '../../core/types/monster';
import { lordName, RIVAL_LORDS } from '../../game/defence/lords';
import { currentWorldBoss } from '../../game/defence/worldboss';
import { ENRAGE_AT } from '../../game/defence/worldbosstick';
import { isHarmless, LAIR_BOUNTY, lairBountyStep, lairFight, lairMinutes } from '../../game/hunt/lairs';
import { ELITE_GOLD, ELITE_XP, lootGold } from '../../game/hunt/loot';
import { adLeft, adPrice, goodAdvertised, goodBasePrice, goodOffer, goodPrice } from '../../game/town/goods';
import { growing, toBoss, unexplored } from '../advice/goalplan';
import { remedies } from '../advice/remedies';
import { placeName } from '../kit/herostatus';
import { cxDesc, levelLabel, statChip, statChips } from '../kit/kit';
import { incomeNote } from '../kit/labels';
import { planHtml } from '../manage/advice';
import type { Ui } from '../ui';
import { button, desc, lifeBar, sideHead } from './parts';
import { bountyRow } from './zone';

/** The panel of a monster: a lair, the Crystal Turtle, a rival lord's hero, or any other beast. */

const health = ({ hp, maxHp }: Monster): string =>
  statChip('❤️', t('ui.common.hp'), `${fmtNum(Math.max(0, hp))} / ${fmtNum(maxHp)}`);
const attackers = (city: City, { id }: Monster): string =>
  statChip('⚔️', t('ui.mon.attackers'), city.heroes.filter(({ target }) => target === id).length);
/** Whoever stands before the wall is there to rob the city. */
const zoneName = (city: City, zone: number) => (zone === WALLS ? t('ui.mon.raid') : placeName(city, zone));

function preyChip(city: City, { target }: Monster): string {
  const hero = city.heroes.find(({ id }) => id === target);
  return statChip('🎯', t('ui.mon.target'), hero ? esc(hero.name) : '—');
}

// Lair

const LAST_MINUTE = 60;

function lairPanel({ s, watching }: Ui, lair: Monster): string {
  const left = Math.max(0, LAIR_BURST - s.lair.grow);
  const step = lairBountyStep(s);
  const label = t('ui.lair.addBounty', { n: fmtNum(step) });
  const poor = watching !== null || s.treasury < step;
  return [
    sideHead('🕳️', t('ui.lair.name'), `${levelLabel(lair.level)} · ${zoneName(s, lair.zone)}`),
    lifeBar(lair),
    desc(t('ui.lair.desc', { n: LAIR_BURST / 60 }) + incomeNote(step, lairMinutes(s), LAIR_BOUNTY.least)),
    `<p>${t(isHarmless(s, lair) ? 'ui.lair.harmless' : 'ui.lair.danger')} ${t(`ui.lair.fight.${lairFight(s, lair)}`)}</p>`,
    statChips(
      health(lair),
      statChip('⏳', t('ui.lair.fuse'), fmtClock(left), left < LAST_MINUTE ? 'bad' : ''),
      attackers(s, lair),
      statChip('💰', t('ui.arena.reward'), fmtNum(s.lair.bounty), 'goldc'),
    ),
    `<div class="acts">${button('lairBounty', '', label, { cls: 'gold', dis: poor })}</div>`,
    `<p class="muted">${t('ui.lair.back')}</p>`,
  ].join('');
}

// Crystal Turtle

function turtlePanel({ s, watching }: Ui, turtle: Monster): string {
  const offer = goodOffer(s, 'ley');
  const price = adPrice(s, 'ley');
  const running = goodAdvertised(s, 'ley');
  const [pays, usual] = [goodPrice(s, 'ley'), goodBasePrice(s, 'ley')].map((gold) => fmtNum(gold));
  const market = pays === usual ? '' : ` <small class="muted">${t('ui.turtle.market', { n: usual })}</small>`;
  const paid = offer > 0 ? pays + market : t('ui.kahya.notBuying');
  const leaving = turtle.target >= 0 ? t('ui.turtle.fighting') : fmtClock(turtle.life ?? 0);
  const away = watching !== null;
  const announce = running ? `📣 ${fmtClock(adLeft(s, 'ley'))}` : t('ui.turtle.announce', { n: fmtNum(price) });
  const buttons =
    button('announce', 'ley', announce, {
      cls: running ? 'on' : 'gold',
      dis: away || running || offer < 1 || s.treasury < price,
    }) + button('offer', 'ley:1', t('ui.turtle.raise'), { dis: away });
  return [
    sideHead(
      beastPicture('🐢', turtle.type),
      MONSTERS.turtle?.name ?? '',
      `${levelLabel(turtle.level)} · ${t('ui.turtle.openLand')}`,
    ),
    lifeBar(turtle),
    desc(t('ui.turtle.desc')),
    statChips(
      health(turtle),
      attackers(s, turtle),
      statChip('⏳', t('ui.turtle.leaving'), leaving),
      statChip('💰', t('ui.turtle.offer'), paid, 'goldc'),
    ),
    `<div class="acts">${buttons}</div>`,
  ].join('');
}

// Heroes of neighbour lords

function rivalPanel({ s }: Ui, rival: Monster): string {
  const { lord = 0, cls = 'warrior', nm, level, zone, peace, purse = 0, ttl = 0 } = rival;
  const kind = CLASS_BY_ID[cls];
  const sub = t('ui.rival.sub', {
    color: RIVAL_LORDS[lord]?.color ?? '#ccc',
    lord: esc(lordName(s, lord)),
    lv: levelLabel(level),
    cls: kind?.name ?? '',
    zone: zoneName(s, zone),
  });
  const stance = peace
    ? statChip('🕊️', t('ui.rival.stance'), t('ui.rival.peaceful'), 'good')
    : statChip('⚔️', t('ui.rival.stance'), t('ui.rival.hostile'), 'bad');
  return [
    sideHead(kind?.icon ?? '', nm ? esc(nm) : (MONSTERS.rival?.name ?? ''), sub),
    lifeBar(rival),
    statChips(
      health(rival),
      stance,
      peace ? '' : statChip('💰', `${t('ui.rival.purse')} ${t('ui.rival.purseNote')}`, fmtNum(purse), 'goldc'),
      preyChip(s, rival),
      statChip('⏳', t('ui.rival.leaving'), fmtClock(ttl)),
    ),
    `<div class="acts">${button('lords', '', t('ui.lords.button'), { cls: 'sm' })}</div>`,
  ].join('');
}

// Beasts

function beastName(city: City, monster: Monster): string {
  const { type, boss, el, ag } = monster;
  const plain = MONSTERS[type]?.name ?? type;
  const name = boss ? bossDisplayName(city, monster) : el ? t('party.elite.name', { name: plain }) : plain;
  return ag ? t('def.ag.name', { name }) : name;
}

function lootChip(city: City, monster: Monster): string {
  return statChip('💰', t('ui.mon.loot'), `~${fmtNum(lootGold(city, monster))}${monster.el ? ' · 🎖 1' : ''}`, 'goldc');
}

function stateChips(city: City, { ag, sl, slk = 1, bn }: Monster): string[] {
  const burning = (bn?.e ?? 0) - city.time;
  return [
    ag ? statChip('😡', t('def.ag.tag'), t(ag === 2 ? 'def.ag.march' : 'def.ag.tag'), 'bad') : '',
    (sl ?? 0) > city.time ? statChip('❄️', t('def.st.slow'), `−${fmtPct(Math.round((1 - slk) * 100))}`) : '',
    burning > 0 ? statChip('🔥', t('def.st.burn'), fmtClock(burning), 'bad') : '',
  ];
}

function worldBossNotes(city: City): string {
  const { shield } = city.worldBoss;
  const rage = t('ui.mon.enrage', { p: 100 * ENRAGE_AT });
  const notes = cxDesc([currentWorldBoss(city).tip, t('ui.mon.match'), rage].join('<br>'));
  const guarded = shield > 0 ? `<div>${t('ui.mon.shield', { n: fmtNum(shield) })}</div>` : '';
  const fighters = city.heroes.filter(({ zone, state }) => zone === ALTAR && state === 'hunting').length;
  return notes + guarded + statChips(statChip('⚔️', t('ui.mon.fighters'), fighters));
}

/** How near the heroes are to a fight with him, and the one thing that brings them nearer; the bounty has its own buttons. */
function hopeHtml(ui: Ui, zone: number): string {
  const plan = toBoss(ui.s, zone);
  if (!plan) return '';
  const { line, foe } = plan.wait ?? {};
  const now = 'step' in plan && plan.step.mark !== 'bounty' ? plan.step : undefined;
  const cures = foe?.weak ? remedies(ui.s, foe) : [];
  const step = now ?? cures.find(({ cost }) => cost <= ui.s.treasury);
  const text = `<p>${[unexplored(ui.s, zone, plan.wait), line].filter(Boolean).join(' ')}</p>`;
  if (step) return text + planHtml(ui, { step: { ...step, why: '' } });
  return foe?.weak ? `${text}<p class="muted">${growing(ui.s, cures)}</p>` : text;
}

function beastPanel(ui: Ui, monster: Monster): string {
  const { s } = ui;
  const { type, zone, level, boss, el, ag, wx } = monster;
  const icon = boss ? '👑' : el ? '💀' : ag ? '😡' : '👾';
  const { range, fly } = MONSTERS[type] ?? {};
  const ranged = range !== undefined;
  const attack = t(ranged ? 'ui.mon.ranged' : 'ui.mon.melee') + (fly ? t('ui.mon.flying') : '');
  const notes =
    (el ? t('party.elite.desc', { gold: ELITE_GOLD, xp: ELITE_XP }) : '') +
    (el && ag ? '<br>' : '') +
    (ag ? t('def.ag.desc') : '');
  // The bounty is on the lord of the ground, not on the one that the Crimson Moon brings there.
  const groundLord = boss && type !== MOON_LORD && zone >= 0 && !cityZones(s)[zone]?.shared;
  return [
    sideHead(
      beastPicture(icon, type),
      beastName(s, monster),
      `${wx ? t('ui.mon.lvWild') : levelLabel(level)} · ${zoneName(s, zone)}`,
    ),
    lifeBar(monster),
    groundLord ? hopeHtml(ui, zone) : '',
    groundLord && s.zones[zone]?.unlocked ? bountyRow(ui, zone) : '',
    groundLord && s.zones[zone]?.bounty ? `<p class="muted">${t('ui.mon.tempted')}</p>` : '',
    statChips(
      health(monster),
      lootChip(s, monster),
      statChip(ranged ? '🏹' : '⚔️', t('ui.mon.attack'), attack),
      preyChip(s, monster),
      ...stateChips(s, monster),
    ),
    cxDesc(notes),
    boss && zone === ALTAR ? worldBossNotes(s) : '',
  ].join('');
}

const PANELS: Readonly<Record<string, (ui: Ui, monster: Monster) => string>> = {
  lair: lairPanel,
  turtle: turtlePanel,
  rival: rivalPanel,
};

export const monsterPanel = (ui: Ui, monster: Monster): string => (PANELS[monster.type] ?? beastPanel)(ui, monster);
